#include "client/login/ChatUtil.h"

#include "engine/core/Text.h"

namespace client {

std::int32_t ChatUtil::getCheckLenth(const std::string& text) {
    std::int32_t length = 0;
    for (const char16_t unit : engine::text::units(text)) length += unit > 0xFE ? 2 : 1;
    return length;
}

char32_t ChatUtil::CheckInput(std::int32_t max, const std::string& text, char32_t character) {
    const std::int32_t length = getCheckLenth(text) + getCheckLenth(engine::text::fromCharacter(character));
    return length <= max ? character : 0;
}

}  // namespace client
