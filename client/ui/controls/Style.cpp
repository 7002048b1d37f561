#include "client/ui/controls/Style.h"

#include "engine/core/Error.h"

#include <utility>

namespace client {

Style& Style::getInstance() {
    static Style& instance = *new Style;
    return instance;
}

const StyleStruct& Style::getStyleSkin(std::int32_t number) const {
    const auto found = styles.find(number);
    if (found == styles.end()) throw engine::ArgumentError("there is no style {}", number);
    return found->second;
}

void Style::addStyle(std::int32_t number, std::vector<std::string> spriteNames) {
    styles[number] = {"commonAtlas", std::move(spriteNames)};
}

void Style::setStyleUIAtlas(std::int32_t number, const std::string& atlas) {
    if (const auto found = styles.find(number); found != styles.end()) found->second.uiatlas = atlas;
}

}  // namespace client
