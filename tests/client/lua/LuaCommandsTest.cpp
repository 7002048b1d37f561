#include "client/Recording.h"
#include "client/actor/RolePlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/camera/CameraGyroController.h"
#include "client/config/ConfigManager.h"
#include "client/core/Deployment.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/core/crypto/AESClass.h"
#include "client/data/AnKind.h"
#include "client/data/UsData.h"
#include "client/effect/ParticleLOD.h"
#include "client/fight/FightPlayManager.h"
#include "client/login/servers/ServerListData.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/FileLists.h"
#include "client/resource/UploadManager.h"
#include "client/resource/holders/ShaderMananger.h"
#include "client/sdk/DeviceQuality.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/WinParam.h"
#include "client/ui/windows/WindowMananger.h"
#include "client/update/CWebUpdateBackMgr.h"
#include "engine/app/StoredSettings.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/input/Input.h"
#include "engine/physics/BoxCollider.h"
#include "engine/render/volume/Volume.h"
#include "standin/content/WebServer.h"
#include "tests/client/media/SoundsTest.h"

#include <chrono>
#include <utility>

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

/// A phone whose scripts call LuaUtil.setValue(), which runs a command by its number.
class LuaCommandsTest : public SoundsTest {
protected:
    void startTestScripts() {
        cameraObject.tag("MainCamera");
        ConfigManager::getInstance().firstConfigLoaded = 1;
        defineSounds({{"song", "player_id = 1, kind = 1, loop = 1"}});
        MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [this](const engine::Value& value) {
            const auto windowParam = value.asShared<WinParam>();
            windowEvents.push_back(fmt::format("{} {}", windowParam->type, windowParam->action));
        });
    }
    void run(const std::string& script) { luaManager.lua()->runCode(script, "test"); }
    std::string errorThrownBy(const std::string& script) {
        try {
            run(script);
            return "none";
        } catch (const engine::script::ScriptError& error) {
            return error.what();
        }
    }

    /// Runs frames until the condition is true. The clock runs in real time, like the servers.
    template <class Condition>
    void waitFor(Condition condition) {
        using Clock = std::chrono::steady_clock;
        for (auto previousTime = Clock::now(); !condition();) {
            const auto now = Clock::now();
            runFrame(std::chrono::duration<double>(now - std::exchange(previousTime, now)).count());
        }
    }
    void waitForLog(const char* text) {
        waitFor([&] { return loggedText.find(text) != loggedText.npos; });
        loggedText.clear();
    }

    /// Adds the player's own role to the scene, with a model.
    static std::shared_ptr<RolePlayer> addHero() {
        struct Hero : RolePlayer {
            Hero() { _avatar = engine::SceneObject::make("hero", root()); }
        };
        const auto hero = engine::make<Hero>();
        const auto data = engine::make<UsData>();
        data->roleId = GlobalVar::roleId = 9007199254740993;
        data->kind = AnKind::USER;
        data->hp = 1;
        data->mustShow = true;
        hero->loadState = ThingPlayer::ready;
        hero->data(data);
        ThingUtil::instance().add(0, hero);
        return hero;
    }

    std::vector<std::string> windowEvents;  ///< "NAME 1" for each opened window, "NAME 2" for each closed one
};

TEST_F(LuaCommandsTest, wrongArgumentsOfACommandCauseAnErrorWithItsNumber) {
    startTestScripts();
    addHero();
    run(R"(
        local bad = {"many", 1e300, 0 / 0, {}, print}  -- refused by all kinds of arguments except texts
        local whole = {7, "7", bad = {0.5, 1e12, true}}
        local large = {int64 "9007199254740993", bad = {0.5, true}}
        local decimal = {0.5, "0.5", 2, bad = {true}}
        local flag = {true, false, bad = {1}}
        local text = {"a", 5, bad = {}}
        local list = {
            [20] = {7, "7", bad = {0, -5, 0.5, 1e12, true}},
            [29] = whole, [50] = {7, 7.5, "7", bad = {1e12, "7.5"}}, [61] = whole,
            [62] = {true, "False", bad = {1}}, [63] = whole, [64] = whole, [65] = decimal, [100] = text,
            [101] = whole, [102] = flag, [103] = whole, [105] = flag, [109] = flag, [116] = whole, [119] = whole,
            [122] = decimal, [127] = decimal, [131] = text, [10000] = text, [10003] = text, [108] = text,
            [107] = text,
            [1] = {uid = large, type1 = whole, rest = {type2 = whole, upTime = decimal, downTime = decimal,
                height = decimal, doAction = whole}},
            [51] = {type = whole, path = text, md5 = text, size = whole, isModel = whole, loadLv = whole,
                state = whole},
            [104] = {maxValue = large, curValue = large, tips = text, rest = {type = whole}},
            [106] = {roomId = whole, rest = {showLoading = flag}},
            [112] = {target = large, alpha = decimal},
            [130] = {roomName = text, goName = text, shaderName = text},
            [10105] = {type = whole, content = text},
        }
        local function try(code, value) return pcall(LuaUtil.setValue, code, value) end
        local function refuse(code, value, why)
            local isDone, message = try(code, value)
            local said = ("%d: %s %s: %s"):format(code, why or "", tostring(value), tostring(message))
            assert(not isDone and message:find(("ArgumentError: command %d ("):format(code), 1, true), said)
        end
        local function refuseAll(kind, refused)
            for _, value in ipairs(kind.bad) do refused(value) end
            if kind ~= text then for _, value in ipairs(bad) do refused(value) end end
        end
        for code, kind in pairs(list) do
            refuse(code, nil)
            if kind.bad then
                refuseAll(kind, function(value) refuse(code, value) end)
                for _, value in ipairs(kind) do assert(try(code, value)) end
            else
                local rest, fields = kind.rest or {}, {}
                kind.rest = nil
                for _, value in ipairs {5, "a", true, print} do refuse(code, value) end
                for name, field in pairs(kind) do fields[name] = field[1] end
                assert(try(code, fields))
                for name in pairs(kind) do
                    local before = fields[name]
                    fields[name] = nil
                    refuse(code, fields, name)
                    fields[name] = before
                end
                for name, field in pairs(rest) do
                    fields[name], kind[name] = field[1], field
                end
                assert(try(code, fields))
                for name, field in pairs(kind) do
                    refuseAll(field, function(value)
                        fields[name] = value
                        refuse(code, fields, name)
                    end)
                    fields[name] = field[1]
                end
            end
        end

        -- These commands ignore their value.
        for _, code in ipairs {52, 53, 54, 55, 56, 57, 58, 59, 60, 66, 67, 110, 113, 114, 115, 118, 120, 123, 124,
                125, 126, 129, 10001, 10002} do
            list[code] = true
            for _, value in ipairs {false, {}, 1e300, print} do assert(try(code, value)) end
        end
        for _, code in ipairs {111, 117, 121} do  -- there is no scene 5, no map and no shown scene
            list[code] = true
            refuse(code, 5)
        end
        list[0], list[28] = true, true
        for code = -10, 10200 do
            assert(list[code] or LuaUtil.setValue(code, {}) == nil)
            assert(LuaUtil.getValue(code) == nil)
        end
    )");
}

TEST_F(LuaCommandsTest, command0ReturnsTheTypeOfAValue) {
    startTestScripts();
    run(R"(
        local types = {number = 0.5, string = "a", boolean = false, table = {}, ["function"] = print,
            int64 = int64 "5", Vector3 = Vector3(1), SceneObject = engine.SceneObject.make "a", WinParam = WinParam("a", 1),
            PlayerData = PlayerData.getInstance()}
        for name, value in pairs(types) do assert(LuaUtil.setValue(0, value) == name, name) end
    )");
    EXPECT_THAT(errorThrownBy("LuaUtil.setValue(0, nil)"), HasSubstr("command 0 "));
}

TEST_F(LuaCommandsTest, commandsConfigureTheBackgroundDownloads) {
    startTestScripts();
    CWebUpdateBackMgr& downloadManager = CWebUpdateBackMgr::getInstance();
    FileLists& fileLists = FileLists::getInstance();
    downloadManager.m_totalSize = 9'000'000'000;
    fileLists.inlayFileParam = engine::make<FileListLoadParam>();
    run(R"(
        LuaUtil.setValue(50, 12.5)
        LuaUtil.setValue(63, "5")
        LuaUtil.setValue(65, 0.5)
        assert(tostring(LuaUtil.setValue(57)) == "9000000000" and LuaUtil.setValue(53) == false)
        local file = {type = 2, path = "/made/by/a/script", md5 = "a", size = 2, isModel = 0, loadLv = 0, state = 0}
        LuaUtil.setValue(51, file)
        file.path = "/../../outside"
        LuaUtil.setValue(51, file)
        LuaUtil.setValue(20, "15")
    )");
    EXPECT_EQ(fileLists.SAVE_INTERVAL, 12);
    EXPECT_EQ(downloadManager.maxErrorDownNum, 5);
    EXPECT_EQ(downloadManager.calcDownIntervalTime, 0.5f);
    EXPECT_EQ(fileLists.getInlayFileVo("/made/by/a/script")->size(), 2);
    // A path outside the resource folder isn't listed.
    EXPECT_EQ(fileLists.getInlayFileVo("/../../outside")->size(), -1);
    EXPECT_THAT(loggedText, HasSubstr("/../../outside isn't listed"));
    EXPECT_EQ(LoadRequest::TIME_OUT, 15);
}

TEST_F(LuaCommandsTest, commandsCanMoveActorsAndRestrictTheirActions) {
    startTestScripts();
    const engine::SceneObject& actorContainer = engine::SceneObject::make("Thing");
    const auto hero = addHero();
    run(R"(
        local me = GlobalVar.roleId
        LuaUtil.setValue(1, {uid = me, type1 = 2, type2 = 3, upTime = 0.5, height = "4", doAction = 1})
        LuaUtil.setValue(112, {target = me, alpha = 0.25})
        LuaUtil.setPlayerState {isOn = true, state = 3, canMove = true, canFight = false, canRush = "true",
            canJump = false, canChangeAction = true, canJoyMove = false, noMoveSpeed = true, lastTime = -1}
    )");
    EXPECT_TRUE(hero->ac->getCanDoAction(ActionState::CAN_MOVE));
    EXPECT_FALSE(hero->ac->getCanDoAction(ActionState::CAN_FIGHT));
    run("LuaUtil.setPlayerState {isOn = false, state = 3}");
    EXPECT_TRUE(hero->ac->getCanDoAction(ActionState::CAN_FIGHT));
    runFramesFor(0.5);
    EXPECT_GT(hero->avatar()->transform().localPosition().y, 3);
    EXPECT_THAT(errorThrownBy("LuaUtil.setValue(1, {uid = 5, type1 = 2})"), HasSubstr("there is no actor 5"));
    EXPECT_THAT(errorThrownBy("LuaUtil.setPlayerState {isOn = true, state = 3}"),
                HasSubstr("the table has no"));

    const auto isFlyingNumberShown = [&] { return actorContainer.find("NumberSprite"); };
    run("LuaUtil.setValue(105, true) LuaUtil.setValue(105, true)");
    runFramesFor(1.2);
    EXPECT_TRUE(isFlyingNumberShown());
    run("LuaUtil.setValue(105, false) LuaUtil.setValue(105, false)");
    runFramesFor(1.2);
    EXPECT_FALSE(isFlyingNumberShown());
}

TEST_F(LuaCommandsTest, commandsCanControlTheSceneAndItsCamera) {
    startTestScripts();
    engine::Input::getInstance().gyroscope.isPresent = true;
    engine::SceneObject& smoke = engine::SceneObject::make("smoke");
    const ParticleLOD& particleDetail = smoke.add<ParticleLOD>();
    smoke.shown(false);  // LuaUtil.setValue(29, 1) must change hidden effects, too
    struct EmptyAssetResolver : engine::ReferenceResolver {
        engine::Tracked* find(std::string_view, Filter) const override { return nullptr; }
    };
    engine::Scenes::getInstance().load("town", engine::Json::read(R"({"objects": [{"name": "scene"}]})"),
                                       EmptyAssetResolver());
    run(R"(
        assert(LuaUtil.setValue(100, "town").name == "scene")
        assert(LuaUtil.setValue(100, "nowhere") == nil)
        LuaUtil.setValue(29, 1)
        LuaUtil.setValue(110)
    )");
    EXPECT_EQ(particleDetail.LODLevel, 1);
    EXPECT_FALSE(engine::Input::getInstance().gyroscope.isOn);
    cameraObject.get<engine::Camera>()->enabled(false);  // a window covers the world
    run("LuaUtil.setValue(110) LuaUtil.setValue(127, 0.5) LuaUtil.setValue(122, '0.25')");
    cameraObject.get<engine::Camera>()->enabled(true);
    EXPECT_TRUE(engine::Input::getInstance().gyroscope.isOn);
    EXPECT_EQ(cameraObject.get<CameraGyroController>()->restoreRate, 0.5f);
    EXPECT_EQ(cameraObject.get<CameraGyroController>()->restoreRateFollower, 0.25f);

    run(R"(
        LuaUtil.setValue(104, {maxValue = 5, curValue = 1, tips = "soon"})
        LuaUtil.setShakeScreen {Vx = 1, Vy = "2", Vz = 0, timeLasts = 0.5, frequency = 10}
        LuaUtil.lensAnimation(false)
        LuaUtil.lensAnimation(true, {})
        LuaUtil.lensAnimation(false, {antName = "turn"})
        LuaUtil.setBlurVolumeValue(2, 2, 1)
        assert(LuaUtil.getCurRoomId() == 0 and LuaUtil.curShowSceneId == 0 and LuaUtil.curFightRecordId == 0)
        assert(not pcall(function() LuaUtil.curShowSceneId = 5 end))
    )");
    EXPECT_THAT(windowEvents, ElementsAre("LoadingScreenWindow 1"));
    EXPECT_THAT(errorThrownBy("LuaUtil.setShakeScreen {Vx = 1}"), HasSubstr("the table has no"));
    EXPECT_THAT(errorThrownBy("LuaUtil.lensAnimation(false, {})"), HasSubstr("the table has no 'antName'"));
}

TEST_F(LuaCommandsTest, aNewVolumeProfileReplacesAndUnloadsThePreviousOne) {
    startTestScripts();
    const auto& volume = engine::SceneObject::make("Global Volume").add<engine::Volume>();
    run(R"(
        local scenes = {[3] = {}, [4] = {}, [10108] = {}}
        function getConfigInLua(_, id, column) return scenes[id][column] end
        function getConfigInLuaContain(table, id) return table == "tb_scene" and scenes[id] ~= nil end
    )");
    const auto profilePath = [](int sceneId) { return fmt::format("/maps/{0}/{0}_profile.ab", sceneId); };
    for (const int sceneId : {3, 4, 10108})
        storeResource(profilePath(sceneId),
                      makeTestBundle({{fmt::format("look {}", sceneId), "volumeProfile", "{}"}}));
    const auto filesLoadedWithProfile = [&](const std::string& name) {
        runFramesUntil([&] { return volume.profile && volume.profile->name() == name; });
        runFramesFor(0.5);
        EXPECT_EQ(volume.profile->name(), name);
        loggedText.clear();
        loader.showResList();
        engine::log::deliverPendingLines();
        return loggedText;
    };
    run("LuaUtil.setValue(111, 3) LuaUtil.setValue(111, '4')");
    EXPECT_THAT(filesLoadedWithProfile("look 4"),
                AllOf(HasSubstr(profilePath(4) + "   1\n"), Not(HasSubstr(profilePath(3)))));
    run("LuaUtil.setValue(111, 4)");
    run("LuaUtil.setValue(111, {})");
    EXPECT_THAT(filesLoadedWithProfile("look 10108"),
                AllOf(HasSubstr(profilePath(10108) + "   1\n"), Not(HasSubstr(profilePath(4)))));
    for (const char* invalidScene : {"5", "nil", "1e12", "'town'"})
        EXPECT_THAT(errorThrownBy(fmt::format("LuaUtil.setValue(111, {})", invalidScene)),
                    HasSubstr("command 111 "));

    run("LuaUtil.setValue(102, false)");
    EXPECT_FALSE(volume.enabled());
    EXPECT_FALSE(DeviceQuality::IsEnablePostProcessing());
}

TEST_F(LuaCommandsTest, aTestScriptRunsOnlyIfItsDigestMatchesTheSettings) {
    const std::string script = "print 'the test script runs'";
    standin::WebServer server(0, [&](const standin::Request& request) {
        return request.path == "/res/aaatest/test.lua" ? standin::Answer{.body = script}
                                                       : standin::Answer{.status = 404};
    });
    UrlManager::serverResourcesPath = "http://" + server.host() + "/res";
    startTestScripts();
    run("function execLoadString(text) assert(loadstring(text))() end");
    const std::string scriptDigest = engine::toHex(engine::sha256(script));
    for (const std::string& digest :
         {std::string(), engine::toHex(engine::sha256("another")), scriptDigest}) {
        Deployment::getInstance().developmentScriptDigest = digest;
        loggedText.clear();
        run("LuaUtil.setValue(28)");
        const char* const expectedLog = digest == scriptDigest ? "the test script runs" : "isn't run";
        waitFor([&] { return loggedText.find(expectedLog) != loggedText.npos; });
        EXPECT_EQ(loggedText.find("the test script runs") != loggedText.npos, digest == scriptDigest);
    }
    EXPECT_TRUE(server.requests().front().query.starts_with("a="));
    loader.showResList();
    EXPECT_THAT(loggedText, Not(HasSubstr("Res:http")));
}

TEST_F(LuaCommandsTest, scriptsCanRequestDataFromTheCentreServer) {
    std::string answerBody = R"({"code": 1, "data": {"img_url": "http://host/alma.png"}})";
    std::vector<std::string> forms;
    standin::WebServer centreServer(0, [&](const standin::Request& request) {
        forms.push_back(request.path + AESClass::getDecryptPhpContent(request.form.at("tokenstr")));
        return standin::Answer{.body = answerBody};
    });
    ServerConfig::center_server = centreServer.host();
    UploadManager::responseByGZip = false;
    ServerConfig::userID = "alma";
    ServerConfig::market = 7;
    startTestScripts();
    run(R"(
        assert(LuaUtil.getServerListStr() == nil)
        MsgUtil.addEventListener("LuaUtil_OnRequestServerListBack", function()
            print("list " .. LuaUtil.getServerListStr())
        end)
        LuaUtil.requestAllServerList()
    )");
    waitForLog("list {\"code\"");
    ServerListData::SaveLastLoginInfoToPlayerPrefs("s1", "alma@host");
    run("LuaUtil.requestAllServerList()");
    waitForLog("list {\"code\"");
    const std::string expectedRequestStart =
        R"(/single/servers{"uid":"alma","sdkUserId":"","userId":"","v":"1.0.1.1","package":7,"pefix_ext":"")";
    EXPECT_THAT(forms, ElementsAre(expectedRequestStart + R"(})",
                                   expectedRequestStart + R"(,"server_flag":"s1","account":"alma@host"})"));

    const auto requestHeadIcon = [&](std::string newAnswerBody, const char* expectedLog) {
        answerBody = std::move(newAnswerBody);
        run("LuaUtil.GetCustomHeadIcon('12', function(address) print('head', address) end)");
        waitForLog(expectedLog);
    };
    requestHeadIcon(answerBody, "head\thttp://host/alma.png");
    EXPECT_THAT(forms.back(), HasSubstr(R"({"func":"rolePic","role_id":"12")"));
    requestHeadIcon(R"({"code": "1", "data": {}})", "head\tnil");
    requestHeadIcon("", "GetCustomHeadIcon Error===");
    requestHeadIcon(R"({"code": 1})", "has no data");
    requestHeadIcon("[]", "is no object");
    windowEvents.clear();
    answerBody = R"({"code": 3, "msg": "x"})";
    run("LuaUtil.GetCustomHeadIcon('12', print)");
    waitFor([&] { return !windowEvents.empty(); });
    EXPECT_THAT(windowEvents, ElementsAre("OperateAlertWindow 1"));
}

TEST_F(LuaCommandsTest, preloadedVideosAreUnloadedIfTheyAreNotUsed) {
    startTestScripts();
    const std::string videoPath = "/video/dusk.ab";
    storeResource(videoPath, makeTestBundle({{"dusk", "videoClip", "x"}}));
    const std::string preloadScript = "LuaUtil.preLoadVideos {'/video/dusk', '/../../video/dusk'}";
    run(preloadScript);
    runFramesUntil([&] { return loader.hasResource(videoPath); });
    run(preloadScript + " " + preloadScript);
    EXPECT_THAT(loggedText, HasSubstr("/../../video/dusk isn't loaded"));
    loader.disposeAsset();
    EXPECT_TRUE(loader.hasResource(videoPath));
    runFramesFor(31);
    loader.disposeAsset();
    EXPECT_FALSE(loader.hasResource(videoPath));
}

TEST_F(LuaCommandsTest, scriptsCanCallTheHelperFunctionsOfLuaUtil) {
    startTestScripts();
    run(R"(
        LuaUtil.CopyTemplate "notes"
        assert(LuaUtil.IsQRVVersion())
        LuaUtil.ShowReviewView()
        LuaUtil.openLoadTips()
        LuaUtil.addNeverDisposeRes "town"
        LuaUtil.removeNeverDisposeRes "town"
        LuaUtil.cleanRecordeSubBundles()
        LuaUtil.setRecordeBundleVal(false)
        LuaUtil.saveRecordewriteToFile()
        LuaUtil.log "never written"
        GlobalVar.no_tips = true
        LuaUtil.openUrl "file:///etc/passwd"
        LuaUtil.DropOutGame()
    )");
    EXPECT_THAT(windowEvents, ElementsAre("OperateAlertWindow 1", "LoadTipsWindow 1"));
    EXPECT_EQ(engine::StoredSettings::getInstance().getInt("ShowReviewView_SDK"), 1);
    EXPECT_TRUE(engine::Application::getInstance().isQuitting());
    EXPECT_THAT(loggedText, HasSubstr("isn't opened: file:///etc/passwd"));
}

TEST_F(LuaCommandsTest, developersCanTypeCommandsWhileTheGameRuns) {
    startTestScripts();
    run(R"(
        function command(code) print(("%s gives %s"):format(code, tostring(LuaUtil.setValue(tonumber(code))))) end
        function relogin() LuaUtil.relogin() end
        DataCenter = {isRequiredFuncOpen = true, fightManager = {}}
        function DataCenter.fightManager:doActuallyExitFight()
            self.isOver = true
            error "no luck"
        end
        for line = 1, 2 do LuaUtil.setValue(10000, "attack " .. line) end
    )");
    const auto typeCommand = [](const char* command) { Recording(std::string("0 call ") + command).play(); };

    playSound("song");
    EXPECT_EQ(heardSounds(), "song");
    typeCommand("command 114");
    EXPECT_EQ(heardSounds(), "");
    typeCommand("command 115");
    EXPECT_EQ(heardSounds(), "song");

    typeCommand("command 10002");
    EXPECT_EQ(engine::files::readText(folder / "data/fightLog.txt"), "attack 1\nattack 2\n");

    engine::SceneObject& door = engine::SceneObject::make("door");
    door.add<engine::BoxCollider>();
    const engine::Ray ray =
        cameraObject.get<engine::Camera>()->rayThrough(engine::Input::getInstance().pointer());
    door.transform().position(ray.origin + ray.direction * 50.f);
    typeCommand("command 129");
    EXPECT_THAT(loggedText, HasSubstr("129 gives door\n"));
    door.transform().position(ray.origin + ray.direction * 150.f);
    typeCommand("command 129");
    EXPECT_THAT(loggedText, HasSubstr("129 gives nil\n"));

    FightPlayManager::instance().isInFight = true;
    windowEvents.clear();
    typeCommand("relogin");
    EXPECT_THAT(windowEvents, testing::Contains("StartWindow 1"));
    const auto data = luaManager.getTable("DataCenter");
    EXPECT_FALSE(data.get<bool>("isRequiredFuncOpen"));
    EXPECT_TRUE(data.get<engine::script::Table>("fightManager").get<bool>("isOver"));
}

TEST_F(LuaCommandsTest, reloginLeadsToTheLoginEvenIfScriptsFail) {
    startTestScripts();
    run(R"(
        function fail() error "no luck" end
        MsgUtil.addEventListener("Socket_Dis", fail)
        LuaUtil.setValue(107, "the line is gone")
    )");
    EXPECT_THAT(windowEvents, testing::Contains("TipsWindow 1"));
    FightPlayManager::instance().isInFight = true;
    FightPlayManager::instance().updateGamePause(true);
    run(R"(
        clearLua, LuaGC = fail, fail
        DataCenter = setmetatable({}, {__index = fail, __newindex = fail})
        for _, event in ipairs {"ADD_CHECK_CHAT_SOCKET", "RESET_ISRETURNLOGIN", "WIN_SHOW_HIDE",
                              "ON_PLAY_ULTRA_SKILL_SHOW_HIDE_WINDOW"} do
            MsgUtil.addEventListener(event, fail)
        end
        LuaUtil.relogin()
    )");
    EXPECT_THAT(windowEvents, testing::Contains("StartWindow 1"));
    EXPECT_FALSE(FightPlayManager::instance().isInFight);
    EXPECT_EQ(clock.timeScale(), 1) << "the game is still paused after the logout";
}

TEST_F(LuaCommandsTest, startupFilesStillLoadAfterALogout) {
    startTestScripts();
    run("DataCenter = {} function clearLua() end");
    const std::string shaderBundlePath = "/shader/shaderpackage.ab";
    storeResource(shaderBundlePath, makeTestBundle({{"look", "volumeProfile", "{}"}}));
    storeResource("/configs/first.byte", std::string(6, '\0'));
    ConfigManager& configManager = ConfigManager::getInstance();
    configManager.firstConfigLoaded = 0;
    configManager.loadFirstFileList();
    ShaderMananger::getInstance().init();
    run("LuaUtil.relogin()");
    runFramesUntil(
        [&] { return configManager.firstConfigLoaded == 1 && loader.hasResource(shaderBundlePath); });
}

}  // namespace
}  // namespace client
