#include "engine/script/EngineBindings.h"
#include "engine/script/List.h"

namespace engine {
namespace {

/// `library.collections.Int32List()` or, from a Lua table, `Int32List({1, 2, 3})`.
template <class T>
std::shared_ptr<std::vector<T>> makeList(std::shared_ptr<std::vector<T>> entries) {
    return entries ? std::move(entries) : std::make_shared<std::vector<T>>();
}

using Pair = std::pair<std::string, std::int32_t>;

}  // namespace

void bindPair(const script::Module& module) {
    module.function<[](std::string key, std::int32_t value) { return Pair(std::move(key), value); }>("Pair");
}
void bindPairList(const script::Module& module) {
    module.function<&makeList<Pair>>("PairList");
}
void bindInt64List(const script::Module& module) {
    module.function<&makeList<std::int64_t>>("Int64List");
}
void bindVector3List(const script::Module& module) {
    module.function<&makeList<Vector3>>("Vector3List");
}
void bindTextList(const script::Module& module) {
    module.function<&makeList<std::string>>("TextList");
}
void bindInt32List(const script::Module& module) {
    module.function<&makeList<std::int32_t>>("Int32List");
}

}  // namespace engine
