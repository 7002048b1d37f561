#include "engine/core/Error.h"

#include "engine/core/CallStack.h"

namespace engine {

std::string describe(const std::exception& error) {
    return shortTypeName(typeid(error)) + ": " + error.what();
}

std::string describeCurrentException() {
    try {
        throw;
    } catch (const std::exception& error) {
        return describe(error);
    } catch (...) {
        return "unknown exception";
    }
}

}  // namespace engine
