#include "client/core/ChatUtil.h"

#include "engine/core/Text.h"

#include <fmt/format.h>

#include <algorithm>

namespace client {
namespace {

std::vector<std::string> emoticonCodes() {
    std::vector<std::string> codes;
    for (int face = 0; face <= 37; ++face) codes.push_back(fmt::format("/{:02}", face));
    for (int face = 100; face <= 110; ++face) codes.push_back(fmt::format("vip{}", face));
    return codes;
}

}  // namespace

std::vector<std::string> ChatUtil::chatSpriteArray = emoticonCodes();

std::int32_t ChatUtil::getCheckLenth(const std::string& text) {
    std::int32_t length = 0;
    for (const char16_t unit : engine::text::toUtf16Units(text)) length += unit > 0xFE ? 2 : 1;
    return length;
}

char32_t ChatUtil::CheckInput(std::int32_t maxLength, const std::string& text, char32_t character) {
    const std::int32_t length = getCheckLenth(text) + getCheckLenth(engine::text::fromCharacter(character));
    return length <= maxLength ? character : 0;
}

std::string ChatUtil::getFilterStr(const std::string& text, std::int32_t maxLen) {
    const char* const firstNonSpace = engine::text::trim(text).data();
    const std::string_view trimmedText(firstNonSpace,
                                       static_cast<std::size_t>(text.data() + text.size() - firstNonSpace));
    return std::string(engine::text::slice(trimmedText, 0, static_cast<std::size_t>(std::max(maxLen, 0))));
}

const std::string& ChatUtil::getRegExp() {
    static const std::string emoticonPattern = fmt::format("({})", fmt::join(chatSpriteArray, "|"));
    return emoticonPattern;
}

bool ChatUtil::checkStringisChineseReg(const std::string& text) {
    const std::u16string units = engine::text::toUtf16Units(text);
    return !units.empty() && units.back() >= 0x4E00 && units.back() <= 0x9FBB;
}

}  // namespace client
