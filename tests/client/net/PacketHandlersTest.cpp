#include "client/config/tables/ErrorCodeConfigData.h"
#include "client/core/MsgUtil.h"
#include "client/net/ByteCode.h"
#include "client/net/Connection.h"
#include "engine/core/Log.h"
#include "standin/game/Wire.h"
#include "tests/engine/script/ScriptTest.h"

#include <gmock/gmock.h>

namespace client {

void bindLuaUtil(const engine::script::Module& module);
void bindMsgPacket(const engine::script::Module& module);

namespace {

using engine::script::ScriptError;

/// The scripts' packet handlers add their name and the packet's body to the text `heard`.
class PacketHandlersTest : public engine::script::ScriptTest {
protected:
    PacketHandlersTest() {
        const engine::script::Module root(state.lua());
        bindLuaUtil(root);
        bindMsgPacket(root);
        MsgUtil::addEventListener("50105001", [this](const engine::Value& packet) {
            bodiesReceivedByCpp += ByteCode::of(packet)->getBody();
        });
        run(R"(
            heard = ""
            function class(name) return {classname = name} end
            function note(name)
                return function(self, packet) heard = heard .. name .. packet.data .. " " end
            end
            bag, mail, shop = class "bag", class "mail", class "shop"
        )");
    }

    void receive(const std::string& body, std::int32_t errorCode = 0) {
        Connection::handler(standin::encodeReply(50105001, errorCode, body));
    }
    std::string heard() { return state.findTable("_G").get<std::string>("heard"); }
    template <class T>
    void setGlobal(const char* name, const T& value) {
        state.findTable("_G").set(name, value);
    }

    std::string bodiesReceivedByCpp;  // bodies of the packets that reach the client's C++ code
};

TEST_F(PacketHandlersTest, packetHandlersAreCalledInOrderWithTheirTableAndPacket) {
    run(R"(
        LuaUtil.addLuaMsg(50105001, bag, function(self, packet)
            assert(self == bag and packet.id == 50105001 and packet.errno == -7 and packet.data == "a")
            assert(packet.msgStr == "09000000" .. "A98AFC02" .. "F9FFFFFF" .. "61")
            heard = heard .. "bag "
        end)
        mail.onMail = note "mail"
        LuaUtil.addLuaMsg(50105001, mail, "onMail")
        LuaUtil.addLuaMsg(50105001, shop, "onMail")
        LuaUtil.addLuaMsg(50105002, shop, note "other")
    )");
    receive("a", -7);
    EXPECT_EQ(heard(), "bag maila ");
    EXPECT_EQ(bodiesReceivedByCpp, "a");
}

TEST_F(PacketHandlersTest, scriptsGetPositiveErrorNumbersAfterTheErrorTableIsLoaded) {
    run("LuaUtil.addLuaMsg(50105001, bag, function(self, packet) heard = heard .. packet.errno .. ' ' end)");
    std::int32_t errorCodeForCpp = 0;
    MsgUtil::addEventListener("50105001", [&](const engine::Value& packet) {
        errorCodeForCpp = ByteCode::of(packet)->getErrorCode();
    });
    receive("", -7);
    ConfigManager::getInstance().configs["error"] = engine::make<ErrorCodeConfigData>();
    receive("", -7);
    EXPECT_EQ(heard(), "-7 7 ");
    EXPECT_EQ(errorCodeForCpp, -7);
}

TEST_F(PacketHandlersTest, eachScriptClassHasOneHandlerPerPacketType) {
    run(R"(
        local first, second = note "first", note "second"
        LuaUtil.addLuaMsg(50105001, bag, first)
        LuaUtil.addLuaMsg(50105001, mail, note "mail")
        LuaUtil.addLuaMsg(50105001, bag, second, true)
        LuaUtil.addLuaMsg(50105001, bag, second)
    )");
    receive("a");
    EXPECT_EQ(heard(), "maila seconda ");
    EXPECT_EQ(bodiesReceivedByCpp, "") << "a packet that a script handler keeps has reached the C++ code";

    // The function `shared` can be registered only once. So `mail` gets it, and `bag` keeps its old function.
    run("local shared = note 'shared'\n"
        "LuaUtil.addLuaMsg(50105002, bag, note 'old')\n"
        "LuaUtil.addLuaMsg(50105002, mail, shared)\n"
        "LuaUtil.addLuaMsg(50105002, bag, shared)\n"
        "heard = ''");
    Connection::handler(standin::encodeReply(50105002, 0, "b"));
    EXPECT_EQ(heard(), "oldb sharedb ");
}

TEST_F(PacketHandlersTest, aPacketHandlerMayRegisterMoreHandlers) {
    run(R"(
        local function again(self, packet)
            heard = heard .. "again" .. packet.data .. " "
            LuaUtil.addLuaMsg(50105001, bag, function(...) collectgarbage(); again(...) end)
            collectgarbage()
        end
        LuaUtil.addLuaMsg(50105001, bag, again)
        LuaUtil.addLuaMsg(50105001, mail, function(self, packet)
            heard = heard .. "mail" .. packet.data .. " "
            LuaUtil.addLuaMsg(50105001, shop, note "shop")
        end)
    )");
    receive("a");
    EXPECT_EQ(heard(), "againa maila shopa ") << "each script class must handle a packet only once";
    receive("b");
    EXPECT_EQ(heard(), "againa maila shopa mailb againb shopb ");
}

TEST_F(PacketHandlersTest, anErrorInAPacketHandlerDoesntAffectTheNextPacket) {
    run(R"(
        LuaUtil.addLuaMsg(50105001, bag, function(self, packet) if packet.data == "bad" then error "broken" end end)
        LuaUtil.addLuaMsg(50105001, mail, note "mail")
    )");
    try {
        receive("bad");
        ADD_FAILURE();
    } catch (const ScriptError& error) {
        EXPECT_THAT(error.what(), testing::StartsWith("message 50105001: test:2: broken"));
    }
    receive("a");
    EXPECT_EQ(heard(), "maila ");
    EXPECT_EQ(bodiesReceivedByCpp, "a");
    EXPECT_THAT(errorThrownBy("LuaUtil.addLuaMsg(50105001, {}, note 'x')"), testing::HasSubstr("classname"));
    run("LuaUtil.addLuaMsg(50105002, {}, note 'x') LuaUtil.addLuaMsg(50105002, bag, note 'bag')");
    std::string loggedText;
    const int key =
        engine::log::startListening([&](const engine::LogLine& line) { loggedText += line.text; });
    run("LuaUtil.addLuaMsg(50105001, bag, bag.onMial)");  // a misspelt name is nil, which only logs an error
    engine::log::stopListening(key);
    EXPECT_EQ(loggedText, "test:1: add msg empty:50105001");
    receive("b");
}

TEST_F(PacketHandlersTest, scriptsCanDecodeAPacketThemselves) {
    setGlobal("frame", engine::Bytes{standin::encodeReply(50105001, -3, "body")});
    run(R"(
        local packet = LuaUtil.decodeProtoBufByteArray(frame)
        assert(packet.id == 50105001 and packet.errno == -3 and packet.data == "body" and packet.msgStr == nil)
        assert(LuaUtil.decodeProtoBufByteArray(frame:sub(1, 12)).data == "")
        assert(LuaUtil.decodeProtoBufByteArray("") == nil and LuaUtil.decodeProtoBufByteArray(nil) == nil)
    )");
    EXPECT_NE(errorThrownBy("LuaUtil.decodeProtoBufByteArray(frame:sub(1, 11))"), "no error");
}

}  // namespace
}  // namespace client
