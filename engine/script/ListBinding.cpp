#include "engine/script/EngineBindings.h"
#include "engine/script/List.h"

namespace engine {
namespace {

using Pair = std::pair<std::string, std::int32_t>;

}  // namespace

void bindPair(const script::Module& module) {
    module.function<[](std::string key, std::int32_t value) { return Pair(std::move(key), value); }>("Pair");
}
void bindPairList(const script::Module& module) {
    module.function<&script::makeList<Pair>>("PairList");
}
void bindInt64List(const script::Module& module) {
    module.function<&script::makeList<std::int64_t>>("Int64List");
}
void bindVector3List(const script::Module& module) {
    module.function<&script::makeList<Vector3>>("Vector3List");
}
void bindTextList(const script::Module& module) {
    module.function<&script::makeList<std::string>>("TextList");
}
void bindInt32List(const script::Module& module) {
    module.function<&script::makeList<std::int32_t>>("Int32List");
}

}  // namespace engine
