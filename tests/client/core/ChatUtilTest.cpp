#include "client/core/ChatUtil.h"
#include "tests/client/lua/ScriptsTest.h"

namespace client {
namespace {

TEST(ChatUtil, aChatLineIsNeverCutInsideACharacter) {
    const struct {
        const char* text;
        std::int32_t maxLength;
        const char* line;
    } cases[]{{"   abc", 2, "ab"}, {"a  b", 2, "a "}, {" \t　", 5, ""}, {"", 5, ""},        {"a", -1, ""},
              {"你好", 1, "你"},   {"a😀b", 2, "a"},   {"a😀b", 3, "a😀"}, {"a b ", 9, "a b "}};
    for (const auto& [text, maxLength, line] : cases)
        EXPECT_EQ(ChatUtil::getFilterStr(text, maxLength), line) << text << maxLength;
}

TEST(ChatUtil, textsThatEndWithAChineseCharacterAreRecognised) {
    for (const char* text : {"好", "a好", "一", "龻"})
        EXPECT_TRUE(ChatUtil::checkStringisChineseReg(text)) << text;
    for (const char* text : {"", "好a", "好。", "龼"})
        EXPECT_FALSE(ChatUtil::checkStringisChineseReg(text)) << text;
}

class ChatScriptsTest : public ScriptsTest {};

TEST_F(ChatScriptsTest, scriptsCanUseAllChatFunctions) {
    startScripts("function addLuaWindow() end");
    luaManager.lua()->runCode(R"(
        assert(ChatUtil.maxChatLength == 100 and ChatUtil.maxChatFace == 10)
        assert(ChatUtil.getCheckLenth "a好þÿ" == 6)
        assert(ChatUtil.CheckInput(100, ("a"):rep(99), 97) == 97)
        assert(ChatUtil.CheckInput(100, ("a"):rep(99), 0x597D) == 0)
        assert(ChatUtil.getFilterStr("  hello", 4) == "hell")
        assert(ChatUtil.checkStringisChineseReg "你好")

        local faces = ChatUtil.getRegExp()
        assert(faces:find "^%(/00|/01|" and faces:find "|/37|vip100|" and faces:find "|vip110%)$")
        assert(select(2, faces:gsub("|", "")) == 48 and ChatUtil.chatSpriteArray.count == 49)

        ChatUtil.FriendIdList:add(7)
        assert(ChatUtil.FriendIdList:contains(7))
        ChatUtil.maxChatFace = 3
        assert(ChatUtil.maxChatFace == 3)
    )",
                              "test");
}

}  // namespace
}  // namespace client
