#include "engine/core/CallStack.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <array>
#include <cstdlib>
#include <memory>

namespace engine {
namespace {

std::string demangle(const char* name) {
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> text(
        abi::__cxa_demangle(name, nullptr, nullptr, &status), &std::free);
    return status == 0 ? text.get() : name;
}

}  // namespace

std::string callStack(int skip) {
    std::array<void*, 64> frames;
    const int count = backtrace(frames.data(), static_cast<int>(frames.size()));
    std::string text;
    for (int i = skip + 1; i < count; ++i) {
        Dl_info info{};
        if (!dladdr(frames[i], &info) || !info.dli_sname) continue;
        text += demangle(info.dli_sname) + '\n';
    }
    return text;
}

std::string shortTypeName(const std::type_info& type) {
    std::string name = demangle(type.name());
    const size_t end = name.find('<');  // the namespaces of template arguments don't count
    const size_t colon = name.rfind("::", end);
    return colon == std::string::npos ? name : name.substr(colon + 2);
}

}  // namespace engine
