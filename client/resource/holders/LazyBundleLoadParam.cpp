#include "client/resource/holders/LazyBundleLoadParam.h"

#include "engine/assets/Bundle.h"

#include <utility>

namespace client {

const std::vector<engine::Handle<engine::Asset>>& LazyBundleLoadParam::objects() {
    open();
    if (!_objects) _objects = _ab ? _ab->all() : std::vector<engine::Handle<engine::Asset>>();
    return *_objects;
}

void LazyBundleLoadParam::open() {
    if (!_bytes) return;
    _ab = engine::Bundle::open(std::move(*std::exchange(_bytes, std::nullopt)));
    if (_ab)
        saveToSd();
    else
        rejectFile("it is no bundle");
}

void LazyBundleLoadParam::initByBytes(std::string bytes) {
    decode(std::move(bytes));
    open();
}

void LazyBundleLoadParam::Destroy(bool removeAll) {
    DecodingLoadParam::Destroy(removeAll);
    if (_ab) _ab->unload();
    _bytes.reset();
}

}  // namespace client
