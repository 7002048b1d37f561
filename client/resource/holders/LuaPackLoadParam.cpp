#include "client/resource/holders/LuaPackLoadParam.h"

#include "engine/assets/Bundle.h"

namespace client {

void LuaPackLoadParam::decode(std::string bytes) {
    if (url.find(".lua") == url.npos) _ab = engine::Bundle::open(bytes);
    if (_ab)
        onBundleOpened();
    else
        _bytes = std::move(bytes);
}

std::vector<std::string> LuaPackLoadParam::scripts() const {
    std::vector<std::string> texts;
    if (_bytes) texts.push_back(*_bytes);
    if (_ab)
        for (const auto& asset : _ab->all())
            if (const auto* text = dynamic_cast<engine::TextAsset*>(asset.get()))
                texts.push_back(text->bytes());
    return texts;
}

}  // namespace client
