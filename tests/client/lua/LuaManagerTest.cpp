#include "client/Recording.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/lua/LuaManager.h"
#include "client/lua/LuaMsgList.h"
#include "client/lua/LuaUtil.h"
#include "client/net/ConnectionManager.h"
#include "client/net/MsgPacket.h"
#include "client/proto/ProtobufNet.h"
#include "client/proto/messages/Proto50100001.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WinParam.h"
#include "engine/core/Error.h"
#include "engine/scene/Frame.h"
#include "tests/client/resource/LoaderTest.h"
#include "tools/pack/Packing.h"

namespace client {
namespace {

using testing::HasSubstr;

/// LuaManager on a phone, with the loader, timers and frames that it needs.
class LuaManagerTest : public LoaderTest {
protected:
    LuaManagerTest() { engine::SceneObject::make("Main Camera"); }
    ~LuaManagerTest() override { luaManager.dispose(); }

    tools::ScriptPack packScripts(const std::map<std::string, std::string>& scripts) const {
        engine::files::removeFolder(folder / "scripts");
        for (const auto& [name, text] : scripts) engine::files::write(folder / "scripts/" + name, text);
        return tools::makeScriptPack(folder / "scripts");
    }
    static void storeScriptPack(const tools::ScriptPack& pack) {
        storeResource("/lua/casual.gl", pack.scripts);
        storeResource("/lua/casualDes.gl", pack.index);
    }

    void runFrame() {
        tick(0.02);
        engine::Frame::getInstance().run();
        FrameTimerManager::getInstance().frameHandle(true);
    }
    void runUntilScriptsAreReady() {
        while (!luaManager.isBind()) {
            runFrame();
            std::this_thread::yield();
        }
    }
    std::size_t timesLogged(const std::string& text) const {
        std::size_t count = 0;
        for (std::size_t position = 0; (position = loggedText.find(text, position)) != loggedText.npos;
             ++position)
            ++count;
        return count;
    }

    LuaManager& luaManager = LuaManager::getInstance();
};

TEST_F(LuaManagerTest, scriptsAreLoadedAndTheirStartFunctionIsCalled) {
    storeScriptPack(packScripts({{"main.lua", R"(
        print("started", MsgUtil)
        function addLuaWindow() print("begin", MsgUtil ~= nil) end
        function LuaGC() print "collect" end
        frames, ends, steps = 0, 0, 0
        function onFrame(time, realTime) frames = frames + 1; length = time end
        function onFrameEnd() ends = ends + 1; assert(ends == frames) end
        function onFixedStep(length) steps = steps + 1 end
    )"}}));
    int completionCount = 0;
    MsgUtil::addEventListener("userInfoComplete", [&](const engine::Value&) {
        EXPECT_EQ(timesLogged("begin\ttrue"), 1u);
        ++completionCount;
    });
    EXPECT_FALSE(luaManager.getFuntion("addLuaWindow"));
    luaManager.init();
    luaManager.setWaitBind();
    runUntilScriptsAreReady();
    // The client calls this function again when the player enters the game. It must not call the scripts'
    // addLuaWindow() a second time.
    luaManager.addLuaTimer();
    for (int i = 0; i < 5; ++i) runFrame();

    EXPECT_EQ(timesLogged("started\tnil"), 1u);
    EXPECT_EQ(timesLogged("begin"), 1u);
    EXPECT_EQ(completionCount, 1);
    const auto globals = luaManager.getTable("_G");
    EXPECT_GE(globals.get<int>("frames"), 5);
    EXPECT_GE(globals.get<int>("steps"), 5);
    EXPECT_FLOAT_EQ(globals.get<float>("length"), 0.02f);
    Recording("0 call print a word from outside\n0 call nobody").play();
    EXPECT_EQ(timesLogged("\na word from outside\n"), 1u);
    luaManager.luaGC();
    EXPECT_EQ(timesLogged("collect\n"), 1u);
    luaManager.lua()->runCode("assert(not collectgarbage 'step', 'one step collects everything')", "test");

    // After dispose(), a script function that somebody has stored does nothing.
    const auto storedFunction = luaManager.getFuntion("addLuaWindow");
    luaManager.dispose();
    luaManager.dispose();
    for (int i = 0; i < 3; ++i) runFrame();
    storedFunction.call();
    EXPECT_FALSE(luaManager.getTable("_G"));
    EXPECT_EQ(timesLogged("begin"), 1u);
}

TEST_F(LuaManagerTest, theLoginContinuesEvenIfTheScriptsFailToStart) {
    storeScriptPack(packScripts({{"main.lua", "function addLuaWindow() error 'no bag' end"}}));
    int completionCount = 0;
    MsgUtil::addEventListener("userInfoComplete", [&](const engine::Value&) { ++completionCount; });
    luaManager.init();
    luaManager.setWaitBind();
    runUntilScriptsAreReady();
    EXPECT_EQ(completionCount, 1);
    EXPECT_EQ(timesLogged("main:1: no bag"), 1u);
}

TEST_F(LuaManagerTest, aLogoutDoesNotStopTheLoadingOfTheScripts) {
    storeScriptPack(packScripts({{"main.lua", "function addLuaWindow() end"}}));
    luaManager.init();
    LuaUtil::relogin();
    runUntilScriptsAreReady();
    EXPECT_TRUE(luaManager.getFuntion("addLuaWindow"));
}

TEST_F(LuaManagerTest, anErrorInEveryFrameIsLoggedOnlyEveryTenSeconds) {
    storeScriptPack(packScripts({{"main.lua", R"(
        function addLuaWindow() end
        function onFrame() error(problem) end
        function onFrameEnd() frames = frames + 1 end
        problem, frames = "first", 0
    )"}}));
    luaManager.init();
    runUntilScriptsAreReady();
    luaManager.lua()->runCode("frames = 0", "test");
    for (int i = 0; i < 100; ++i) runFrame();
    EXPECT_EQ(timesLogged("main:3: first"), 1u);
    EXPECT_EQ(luaManager.getTable("_G").get<int>("frames"), 100);
    clock.advance(10);
    runFrame();
    EXPECT_EQ(timesLogged("main:3: first"), 2u);
    luaManager.lua()->runCode("problem = 'second'", "test");
    runFrame();
    EXPECT_EQ(timesLogged("main:3: second"), 1u);
}

TEST_F(LuaManagerTest, aDamagedScriptIndexIsReportedAndDownloadedAgain) {
    const tools::ScriptPack pack = packScripts({{"main.lua", "function addLuaWindow() print 'begin' end"}});
    storeScriptPack({pack.scripts, "damaged"});
    std::shared_ptr<TipsData> tips;
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [&](const engine::Value& value) {
        const auto param = value.asShared<WinParam>();
        EXPECT_EQ(param->type, "TipsWindow");
        tips = param->data.asShared<TipsData>();
    });
    luaManager.init();
    waitUntil([&] { return tips != nullptr; });
    EXPECT_THAT(tips->des, HasSubstr("更新出了问题"));
    EXPECT_FALSE(engine::files::exists(UrlManager::ResourcesRootPath() + "/lua/casualDes.gl"));
    EXPECT_FALSE(luaManager.lua());

    storeResource("/lua/casualDes.gl", pack.index);
    tips->onSubClick(tips);
    runUntilScriptsAreReady();
    EXPECT_EQ(timesLogged("begin"), 1u);
}

TEST_F(LuaManagerTest, aLogoutLoadsTheScriptsAgainAfterADamagedIndex) {
    const tools::ScriptPack pack = packScripts({{"main.lua", "function addLuaWindow() end"}});
    storeScriptPack({pack.scripts, "damaged"});
    luaManager.init();
    waitUntil([&] { return timesLogged("casualDes.gl can't be loaded") == 1; });
    storeResource("/lua/casualDes.gl", pack.index);
    ConnectionManager::getInstace().loginOut();  // an SDK logs the player out like this
    runUntilScriptsAreReady();
    EXPECT_TRUE(luaManager.getFuntion("addLuaWindow"));
}

TEST_F(LuaManagerTest, aLogoutLoadsTheScriptsAgainAfterAllRetriesHaveFailed) {
    luaManager.init();
    while (timesLogged("is loaded no more") < 2) {
        tick(1);
        std::this_thread::yield();
    }
    storeScriptPack(packScripts({{"main.lua", "function addLuaWindow() end"}}));
    LuaUtil::relogin();
    runUntilScriptsAreReady();
}

TEST_F(LuaManagerTest, scriptsAreFoundWithoutTheirFolderAndExtension) {
    const std::pair<const char*, const char*> names[]{
        {"ui/bag/bagWin", "bagWin"}, {"ui/bag/bagWin.lua", "bagWin"}, {"a/b.c/d.lua", "b"}, {"x", "x"}};
    for (const auto& [path, name] : names) EXPECT_EQ(LuaManager::getLuaName(path), name);

    luaManager.onDecompress("cfg/item.lua", "handed over");
    luaManager.onDecompress("cfg/Bag.lua", "never seen");
    luaManager.onDecompress("main.lua", "start");
    EXPECT_EQ(luaManager.getLuaBuffer("main"), "start");
    EXPECT_EQ(luaManager.getLuaBuffer("main"),
              "start");  // "main" is kept; any other script can be taken once
    EXPECT_EQ(luaManager.getLuaBuffer("ITEM"), std::nullopt);
    EXPECT_EQ(luaManager.getLuaBuffer("item"), "handed over");
    EXPECT_EQ(luaManager.getLuaBuffer("item"), std::nullopt);

    const std::string truncatedScript = "-- a script that is long enough to be cut";
    tools::ScriptPack pack = packScripts({{"main.lua", "function addLuaWindow() end"},
                                          {"ui/bag.lua", "return 'bag'"},
                                          {"ui/empty.lua", ""},
                                          {"zz.lua", truncatedScript}});
    pack.scripts.resize(pack.scripts.size() - 30);
    storeScriptPack(pack);
    luaManager.init();
    runUntilScriptsAreReady();
    EXPECT_EQ(luaManager.getLuaBuffer("windows/BAG.lua"), "return 'bag'");
    EXPECT_EQ(luaManager.getLuaBuffer("empty"), "");
    EXPECT_THROW(luaManager.getLuaBuffer("zz"), engine::FormatError);
    EXPECT_THROW(packScripts({{"a/bag.lua", ""}, {"b/Bag.lua", ""}}), engine::ArgumentError);
    luaManager.lua()->runCode("assert(require 'ui.bag' == 'bag' and not pcall(require, 'zz'))", "test");
}

TEST_F(LuaManagerTest, scriptsAreReadFromTheDevelopersFolders) {
    ServerConfig::luaPath = folder / "lua";
    ServerConfig::configPath = folder / "config";
    engine::files::write(folder / "lua/ui/bag.v2.lua", "\xEF\xBB\xBFreturn 1");
    engine::files::write(folder / "lua/.svn/old.lua", "");
    engine::files::write(folder / "config/README", "kept whole");
    luaManager.loadLocalLuaFiles();
    // No line below requests "bag.v2": getLuaBuffer() would cut this name at its first dot and find nothing.
    EXPECT_EQ(luaManager.getLuaBuffer("README"), "kept whole");
    EXPECT_EQ(luaManager.getLuaBuffer("old"), std::nullopt);
    luaManager.loadLocalLuaFiles();
    // getLuaBuffer() returns each script only once, and the second loadLocalLuaFiles() reads no files.
    EXPECT_EQ(luaManager.getLuaBuffer("README"), std::nullopt);
}

TEST_F(LuaManagerTest, theScriptsOfTheSampleGameStart) {
    storeScriptPack({engine::files::read(SAMPLE_SCRIPTS "/casual.gl"),
                     engine::files::read(SAMPLE_SCRIPTS "/casualDes.gl")});
    int startCount = 0;
    MsgUtil::addEventListener("INIT_LUA_COMPELETE", [&](const engine::Value&) { ++startCount; });
    luaManager.init();
    runUntilScriptsAreReady();
    for (int i = 0; i < 3; ++i) runFrame();
    EXPECT_EQ(startCount, 1);
    EXPECT_EQ(timesLogged("getLuaBuffer:main\n"), 1u);
    EXPECT_EQ(
        luaManager.getFuntion("getConfigInLuaInt").call<int>("tb_global_const", "main_ui_scene", "value"),
        10104);
    EXPECT_TRUE(
        luaManager.getFuntion("getConfigInLuaContain").call<bool>("tb_global_const", "reconnect_time"));
    EXPECT_FALSE(
        luaManager.getFuntion("getConfigInLuaContain").call<bool>("tb_global_const", "nothing", "value"));

    Proto50100001 roleListReply;
    ProtoGateRole role;
    role.role_id = 9007199254740993;
    role.name = "Ada";
    roleListReply.role_list.push_back(role);
    const auto packet = engine::make<MsgPacket>();
    packet->id = 50100001;
    packet->data = {ProtobufNet::Serialize(roleListReply)};
    LuaUtil::getLusMsgOperate(50100001)->call(packet);
    luaManager.lua()->runCode(R"(
        local role = require "login".roles[1]
        GlobalVar.roleId = role.role_id
        assert(role.name == "Ada" and role.level == 0)
    )",
                              "test");
    EXPECT_EQ(GlobalVar::roleId, 9007199254740993);
    GlobalVar::roleId = 0;

    engine::SceneObject& door = engine::SceneObject::make("door");
    luaManager.lua()->runCode(R"(
        local bytes = WriteByteArray()
        bytes:writeInt32(1)
        assert(#bytes:getBytes() == 4)
        GlobalVar.roleId = int64 "9007199254740993"
        assert(GlobalVar.roleId == int64 "9007199254740993")

        seen = {beats = 0}
        function seen:onBell(value) self.bell = value end
        function seen:onEnd() self.isOpen = true end
        function onFrame() seen.beats = seen.beats + 1 end
        MsgUtil.addEventListener("bell", seen, seen.onBell)
        TweenUtil.addTweenTargetPos(engine.SceneObject.find "door", 0.1, 0, 0, 3, 0, seen, seen.onEnd)
    )",
                              "test");
    MsgUtil::callFunc("bell", 5);
    for (int i = 0; i < 10; ++i) runFrame();
    const auto seenEvents = luaManager.getTable("seen");
    EXPECT_EQ(seenEvents.get<int>("bell"), 5);
    EXPECT_TRUE(seenEvents.get<bool>("isOpen"));
    EXPECT_EQ(seenEvents.get<int>("beats"), 10);
    EXPECT_EQ(door.transform().localPosition().y, 3);

    // Errors pass from the scripts to the C++ code and back, with file and line.
    try {
        luaManager.lua()->runCode("\nerror 'no luck'", "bag");
        ADD_FAILURE();
    } catch (const engine::script::ScriptError& error) {
        EXPECT_THAT(error.what(), testing::StartsWith("bag:2: no luck\nstack traceback:"));
    }
    MsgUtil::addEventListener("fail", [](const engine::Value&) { throw engine::ArgumentError("full"); });
    luaManager.lua()->runCode("_, message = pcall(function()\n MsgUtil.callFunc 'fail' end)", "bag");
    EXPECT_EQ(luaManager.getTable("_G").get<std::string>("message"), "bag:2: ArgumentError: full");
}

TEST_F(LuaManagerTest, aFightCanLoadAgainAfterALogout) {
    storeScriptPack({engine::files::read(SAMPLE_SCRIPTS "/casual.gl"),
                     engine::files::read(SAMPLE_SCRIPTS "/casualDes.gl")});
    luaManager.init();
    runUntilScriptsAreReady();
    luaManager.lua()->runCode(R"(
        openedScenes = 0
        Scene3DManager = {instance = {OpenSceneBySceneId = function() openedScenes = openedScenes + 1 end}}
        CameraControl = {Instance = {updateFightCameraLoopMovePause = function() end}}
        require "evening".latestInstance = {isBuilt = true}
        local record = {id = 50102025, data = pb.encode("protocol.Proto50102025", {att_side = {{}}})}
        for _ = 1, 2 do
            require "fight".onFightRecord(nil, record)
            clearLua()
        end
    )",
                              "test");
    EXPECT_EQ(luaManager.getTable("_G").get<int>("openedScenes"), 2);
}

}  // namespace
}  // namespace client
