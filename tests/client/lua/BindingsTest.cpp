#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/lua/LuaBinder.h"
#include "client/proto/messages/ProtoGateRole.h"
#include "engine/EngineClasses.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/image/Image.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/EventCamera.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tests/engine/script/ScriptTest.h"

#include <fmt/format.h>

#include <algorithm>
#include <tuple>

namespace client {
namespace {

/// A Lua state in which all classes of the client are registered.
class BindingsTest : public engine::script::ScriptTest {
protected:
    BindingsTest() {
        engine::Clock::getInstance().freeze();
        engine::Clock::getInstance().beginFrame();
        LuaBinder::Bind();
        // firstBind() stops after 5 ms, but here the clock stands still. So one call registers everything.
        EXPECT_TRUE(LuaBinder::firstBind(state.lua()));
        LuaBinder::sencondBind(state.lua());
    }

    static void runTimers(double seconds) {
        engine::Clock::getInstance().advance(seconds);
        engine::Clock::getInstance().beginFrame();
        FrameTimerManager::getInstance().frameHandle(true);
    }
};

TEST_F(BindingsTest, scriptTypesAreRegisteredInTheirFixedOrder) {
    const std::vector<BindingStep>& steps = bindingSteps();
    // No type may be removed, because scripts may use it.
    ASSERT_GE(steps.size(), 293u);
    EXPECT_GE(std::ranges::count(steps, BindingStep::boundClass, &BindingStep::kind), 200);
    // These names have a fixed position in the list, counted from 1.
    const std::pair<std::size_t, const char*> expectedPositions[]{{28, "LuaUtil"},
                                                                  {131, "ReportedTypeV2"},
                                                                  {133, "SimpleComponent"},
                                                                  {138, "CheckBoxChange"},
                                                                  {148, "UnloadSceneAsyncCompleted"},
                                                                  {288, "funcDelegate"},
                                                                  {291, "InitCallback"}};
    for (const auto& [position, name] : expectedPositions)
        EXPECT_STREQ(steps[position - 1].name, name) << position;
    // Ranges of positions in `steps`. All types in a range belong to the same Lua module.
    const std::tuple<std::size_t, std::size_t, std::vector<std::string>> moduleRanges[]{
        {1, 148, {}},
        {149, 186, {"engine"}},
        {213, 251, {"library"}},
        {252, 263, {"library", "collections"}}};
    for (const auto& [first, last, modulePath] : moduleRanges)
        for (std::size_t position = first; position <= last; ++position)
            EXPECT_EQ(steps[position - 1].modulePath, modulePath) << position;

    for (const BindingStep& step : steps) {
        EXPECT_EQ(step.bind != nullptr, step.kind == BindingStep::boundClass) << step.name;
        std::string modulePrefix;
        for (const std::string& module : step.modulePath) modulePrefix += module + ".";
        run(fmt::format("assert({0}{1}, '{0}{1}')", modulePrefix, step.name));
    }
    EXPECT_EQ(lazyBindingSteps().size(), 12u);
    for (const BindingStep& step : lazyBindingSteps())
        run(fmt::format("assert(rawget(engine, '{0}') == nil and require 'engine.{0}' == engine.{0})",
                        step.name));
    run(R"(
        local function press() end
        assert(MsgUtil.funcDelegate(press) == press and library.Int32Action(press) == press)
    )");
}

TEST_F(BindingsTest, aScriptComponentIsUpdatedInEveryFrame) {
    engine::registerEngineClasses();
    run(R"(
        lamp = engine.SceneObject.make "lamp"
        local steps = {}
        local sway = {onDestroyed = function() steps[#steps + 1] = "gone" end}
        function sway:onStarted() self.turn = 0 end
        function sway:onUpdate()
            self.turn = self.turn + 10
            lamp.transform.localEuler = Vector3(0, self.turn, 0)
        end
        lamp:add("ScriptComponent").table = sway
        lamp:add "ScriptComponent"  -- a component without a table does nothing
        function turn() return math.floor(lamp.transform.localEuler.y + 0.5) end
        function ended() return steps[1] == "gone" and #steps == 1 end
    )");
    engine::Frame::getInstance().run();
    engine::Frame::getInstance().run();
    run("assert(turn() == 20) lamp:get('ScriptComponent').enabled = false");
    engine::Frame::getInstance().run();
    run("assert(turn() == 20 and not ended()) lamp:destroy()");
    engine::Frame::getInstance().run();
    run("assert(ended())");
}

TEST_F(BindingsTest, scriptsCanSetAndReadPhysicsProperties) {
    engine::registerEngineClasses();
    run(R"(
        local door = engine.SceneObject.make "door"
        for _, name in ipairs {"SphereCollider", "CapsuleCollider", "CharacterController"} do
            require("engine." .. name)
            local part = door:add(name)
            part.centre, part.radius, part.trigger = Vector3(1, 2, 3), 4, true
            assert(part.centre.z == 3 and part.radius == 4 and part.trigger)
            if name ~= "SphereCollider" then part.height = 5 assert(part.height == 5) end
        end
        require "engine.PhysicsBody"
        local body = door:add "PhysicsBody"
        body.kinematic, body.mass = true, 3
        assert(body.kinematic and body.mass == 3 and body.gravity)

        require "engine.SkinWeights"
        local quality = engine.Quality.getInstance()
        quality.skinWeights = engine.SkinWeights.two
        assert(quality.skinWeights == engine.SkinWeights.two)
    )");
}

TEST_F(BindingsTest, scriptsCanCreateTexturesAndListsOfActors) {
    std::string bytes;
    for (const char byte : engine::Image(3, 2).encodePng())
        bytes += fmt::format("\\{:03}", static_cast<unsigned char>(byte));
    run(fmt::format("local picture = engine.PictureTexture '{}' assert(picture.width == 3) picture:destroy()",
                    bytes));
    run(R"(
        assert(engine.PictureTexture("no picture").width == 0)
        local npc = NpcPlayer()
        local actors, fighters = library.collections.ThingPlayerList(), library.collections.AnimalPlayerList({npc})
        actors:add(npc)
        assert(#actors == 1 and actors[0] == npc and fighters:contains(npc))
        assert(not pcall(actors.add, actors, WriteByteArray()))
    )");
}

TEST_F(BindingsTest, boundFunctionsAcceptTheSameArgumentInSeveralTypes) {
    run(R"(
        local npc, item = NpcPlayer(), CamEffectItem()
        for _, isHp in ipairs {1, 0, true, false} do npc:callLuaHpOrMpHandle(5, 0, isHp) end
        item:setPos(1, 2, 3)
        item:setPos(Vector3(1, 2, 3))
        for _, isExit in ipairs {1, 0, true, false} do LuaUtil.lensAnimation(isExit) end
    )");
}

TEST_F(BindingsTest, scriptsCanUseTheConstantsForTheStatesOfActors) {
    run(R"(
        local control = NpcPlayer().ac
        control:setActionState(ActionControl.STATE_FLY, false, true, true, true, true, true, true)
        assert(control:isDoingAction(ActionControl.STATE_FLY))
        assert(AnConst.DEATH == 10 and PlayerEffect.SKILL_EFFECT == 3)
        assert(not control:getCanDoAction(ActionState.CAN_MOVE) and control:getCanDoAction(ActionState.CAN_FIGHT))
    )");
}

TEST_F(BindingsTest, scriptsCanReplaceAndRestoreTheShaderOfAModel) {
    engine::registerEngineClasses();
    run(R"(
        local model = engine.SceneObject.make "model"
        local part = engine.SceneObject.make("part", model):add "MeshRenderer"
        part.material = engine.Material.make "Model/Unlit"
        local function shader() return part.material.shader.name end

        local before = {}
        EffectUitl.setShader(model.transform, before, engine.Shader.named "Model/Glow", 0, nil, true, nil)
        assert(shader() == "Model/Glow")
        EffectUitl.setShader(model, before, nil, 0, nil, true)
        assert(shader() == "Model/Unlit")
        EffectUitl.resetAddDepth(model.transform, 3100)
        assert(part.material.queue == 3100)
    )");
}

TEST_F(BindingsTest, scriptsReadAndWriteIdsWithAll64Bits) {
    run(R"(
        GlobalVar.roleId = int64 "9007199254740993"
        assert(GlobalVar.roleId == int64 "9007199254740993" and tostring(GlobalVar.roleId) == "9007199254740993")
    )");
    EXPECT_EQ(GlobalVar::roleId, 9007199254740993);
}

TEST_F(BindingsTest, valuesThatAreNotSetYetAreNilInScripts) {
    run(R"(
        for _, name in ipairs {"single_server", "single_chatServer", "IMEI", "IMSI", "IDFA", "IDFV", "switchingUserInfo"} do
            assert(ServerConfig[name] == nil, name)
        end
        assert(not (SDKPlatform.ChannelID or SDKPlatform.TopTips or SDKPlatform.QualificationInfo))
        assert(not (GlobalVar.serverRoleData or GlobalVar.gameWorld or GlobalVar.mainUIModel))
        local icons = engine.SceneObject.make "icons"
        assert(not (Image(icons).url or AtlasImage(icons).atlas or AtlasImage(icons).spiteName))
        assert(not (AnData().deadSound or AnData().strikeSound or StructureData().lightMapInfoSrc))
        assert(Scene3DManager.instance.curGlobalVolume == nil)
        ServerConfig.IMEI = ""
        assert(ServerConfig.IMEI == "")
    )");
    auto roles = std::make_shared<ProtoList<ProtoGateRole>>();
    roles->emplace_back().name = "Ada";
    GlobalVar::serverRoleData = roles;
    run("assert(GlobalVar.serverRoleData.count == 1 and GlobalVar.serverRoleData[0].name == 'Ada')");
}

TEST_F(BindingsTest, scriptsCanShowAndHideThe3DUserInterface) {
    run(R"(
        assert(GlobalVar.uiCam3D == nil)
        GlobalVar.showUIRoot(false)
    )");
    engine::SceneObject& cameraObject = engine::SceneObject::make("Camera3D");
    const engine::EventCamera& camera = cameraObject.add<engine::EventCamera>();
    run("GlobalVar.showUIRoot(false, false)");
    EXPECT_FALSE(camera.enabled());
    run(R"(
        GlobalVar.showUIRoot(false)
        local camera = GlobalVar.uiCam3D
        GlobalVar.uiCam3D = nil
        assert(camera and GlobalVar.uiCam3D == camera)
    )");
    EXPECT_TRUE(camera.enabled());
    cameraObject.destroyNow();
}

TEST_F(BindingsTest, scriptsCanWriteFilesOnlyInTheClientsFolders) {
    const engine::TemporaryFolder folder;
    engine::Application::getInstance().persistentDataPath(folder / "data");
    const std::string path = folder / "data/notes.txt";
    run(fmt::format("assert(CommonUtil.saveFileToLocale('{}', 'kept', false))", path));
    run(fmt::format("assert(not CommonUtil.saveFileToLocale('{}', nil, false))", path));
    EXPECT_EQ(engine::files::readText(path), "kept");

    for (const char* outsidePath : {"notes.txt", "data/../notes.txt", "data-2/notes.txt"}) {
        run(fmt::format("assert(not CommonUtil.saveFileToLocale('{}', 'lost', false))",
                        folder / outsidePath));
        EXPECT_FALSE(engine::files::exists(folder / outsidePath));
    }
}

TEST_F(BindingsTest, scriptListenersReceiveTheirTableAndTheEventsValue) {
    run(R"(
        heard = {}
        function heard:hear(value) self[#self + 1] = value end
        local key = MsgUtil.addEventListener("bell", heard, heard.hear)
        assert(MsgUtil.addEventListener("bell", heard, heard.hear) == key)
        assert(MsgUtil.addEventListener("bell", {}, heard.hear) ~= key)
        MsgUtil.addEventListener("bell", function(value) last = value end)
    )");
    MsgUtil::callFunc("bell", 9007199254740993);
    run(R"(
        assert(#heard == 1 and heard[1] == int64 "9007199254740993" and last == heard[1])
        MsgUtil.callFunc("bell", {5})
        assert(heard[2][1] == 5)
        MsgUtil.callFunc("bell", PlayerData.getInstance())
        assert(last == PlayerData.getInstance() and last.data)
        MsgUtil.removeEventListener("bell", MsgUtil.addEventListener("bell", heard, heard.hear))
        MsgUtil.checkDispose()
        MsgUtil.callFunc("bell")
        assert(#heard == 3 and last == nil)

        -- A listener that raises its own event again, endlessly.
        MsgUtil.addEventListener("echo", function() MsgUtil.callFunc "echo" end)
        assert(not pcall(MsgUtil.callFunc, "echo"))
    )");
    run("MsgUtil.addEventListener('broken', function() error 'no luck' end)");
    EXPECT_THROW(MsgUtil::callFunc("broken"), engine::script::ScriptError);
    EXPECT_NE(errorThrownBy("MsgUtil.callFunc 'broken'").find("test:1: no luck"), std::string::npos);
}

TEST_F(BindingsTest, theScriptExamplesInTheReadmeWork) {
    run(R"(
        local door = engine.SceneObject.make "door"
        door.transform.localPosition.x = 5
        assert(door.transform.localPosition.x == 0)
        door.transform.localPosition = Vector3(5)
        assert(door.transform.localPosition.x == 5)
        door.transform.localPosition = {x = 1, y = 2, z = 3}
        assert(door.transform.localPosition.z == 3)
        assert(Vector2(1, 2).y == 2 and Vector4(1).x == 1 and Rotation().w == 1 and Rect(1).x == 1)
        assert(Colour(0.5).r == 0.5 and Colour(0.5).a == 1)

        local list = library.collections.Int32List()
        list:add(7)
        local sum = 0
        list:forEach(function(number) sum = sum + number end)
        assert(#list == 1 and list[0] == 7 and sum == 7 and not pcall(ipairs, list))

        local id = int64 "9007199254740993"
        assert(id - 1 == int64 "9007199254740992" and ({[id] = 1})[id + 0] == 1)
        assert(int64(5) == int64 "5" and not (int64(5) == 5))

        door.name = misspelt
        assert(door.name == "" and engine.SceneObject.make("window", misspelt).parent == nil)
        door:destroyNow()
        assert(not engine.Tracked.isAlive(door) and not pcall(function() return door.name end))
    )");
}

TEST_F(BindingsTest, theEaseOfATweenIsSetByNameOrNumber) {
    engine::SceneObject::make("door");
    run(R"(
        local rise = Tween.moveY(engine.SceneObject.find "door", 1, 1)
        rise.ease = "outCubic"
        assert(rise.ease == 9)
        rise.ease = 1
        assert(rise.ease == 1)
    )");
    EXPECT_EQ(errorThrownBy("Tween.moveY(engine.SceneObject.find 'door', 1, 1).ease = 'outCubik'"),
              "test:1: ArgumentError: there is no ease 'outCubik'");
}

TEST_F(BindingsTest, aTweenCallsItsCallbackAtTheEnd) {
    engine::SceneObject& door = engine::SceneObject::make("door");
    run(R"(
        door = engine.SceneObject.find "door"
        room = {ends = 0}
        function room:onDoorOpen() self.ends = self.ends + 1 end
        TweenUtil.addTweenTargetPos(door, 0.5, 0, 0, 2, 0, room, room.onDoorOpen)
        TweenUtil.addTween(door, 0.5, 0, nil, nil, Vector3(2, 2, 2), function() room:onDoorOpen() end)
        assert(TweenUtil.getTweenStruct(door) == 0)
    )");
    runTimers(0.25);
    EXPECT_FLOAT_EQ(door.transform().localPosition().y, 1);
    runTimers(0.5);
    run(R"(
        assert(room.ends == 2 and door.transform.localPosition.y == 2 and door.transform.localScale.x == 2)
        TweenUtil.addTweenTargetPos(door, 0.5, 0, 0, 0, 0, room, room.onDoorOpen)
        door:destroyNow()
        assert(not engine.Tracked.isAlive(door))
    )");
    runTimers(1);
    run("assert(room.ends == 2)");
}

TEST_F(BindingsTest, scriptsCanUseByteArraysAndHelperClasses) {
    run(R"(
        local bytes = WriteByteArray()
        bytes:writeInt16(258)
        bytes:writeString "é"
        bytes:writeString ""
        bytes:writeIntLong(int64 "-2")
        assert(bytes:getBytes() == "\2\1\2\0é\0\0\254" .. ("\255"):rep(7))
        assert(not pcall(bytes.writeString, bytes, nil) and #bytes:getBytes() == 16)

        assert(FormulaUtil.createFormula("100 + level * 5"):getRsValue({level = "3"}) == 115)
        assert(LanUtil.formateStr({"{1} of {2}", "one", 2}) == "one of 2")
        assert(LanUtil.formateStr("{name} {0}", {name = "Ada"}) == "Ada {0}")
        assert(LanUtil.formateStr("{name} {0}", {7}) == "{name} 7")
        assert(LanUtil.decodeSdkString("a=1&b=2"):get "b" == "2")
        assert(AESClass.getDecryptPhpContent(AESClass.randomKeyAndEncryContent "secret") == "secret")
        assert(TimeTransform.getInstance():transSeconds6(3725, false, true) == "01:02:05")

        local param = WinParam.getWinParam("Bag", nil, {tab = 2})
        assert(param.type == "Bag" and param.action == WinParam.ACTION_AUTO and param.data.tab == 2)
        assert(WinParam("Bag", WinParam.ACTION_OPEN).action == 1)
        MainWinDefine.V_width = 1560
        assert(MainWinDefine.V_width == 1560 and not pcall(function() MainWinDefine.colour = 1 end))

        local ids = library.collections.Int64List({1, int64 "9007199254740993"})
        assert(ids.count == 2 and ids:contains(int64 "9007199254740993"))
    )");
}

TEST_F(BindingsTest, wrongArgumentsFromScriptsNeverCrashTheClient) {
    engine::TemporaryFolder folder;
    engine::Application::getInstance().dataPath(folder.path);
    engine::Application::getInstance().persistentDataPath(folder.path);
    engine::registerEngineClasses();
    run(R"lua(
        math.randomseed(1)
        -- Values to pass where an error says "number expected", "string expected" and so on.
        local values = {
            number = {-1, 0, 3, 0.5, 0 / 0, 1e300, "7", int64 "5"},
            string = {"", "text", "7", 0.5},
            boolean = {true, false},
            table = {{}, {"a"}, {x = 1}, _G},
            ["function"] = {function() end, function() error "no" end, coroutine.create(function() end), io.stdout}}
        -- The tables of the classes are in the registry, under negative numbers.
        local classes = {}
        for key, class in pairs(debug.getregistry()) do
            if type(key) == "number" and key < 0 then table.insert(classes, class) end
        end

        local objects
        local function makeObjects()
            if objects then objects[3].data = nil end  -- this WinParam may contain itself by now
            local object = engine.SceneObject.make "thing"
            local gone = engine.SceneObject.make "gone"
            gone:destroyNow()
            objects = {object, object.transform, WinParam("a", 1, nil), WriteByteArray(),
                FormulaUtil.createFormula "a + 1", Tween.moveY(object, 1, 1), GlobalVar,
                library.collections.TextList({"a"}), engine.Material.make "Unlit/Transparent Colored",
                RoleData(), MpData(), StarData(), StructureData(), ActionState(),
                FightHurtVo(), FightHurtListVo(), FightBuffVo(), FightEnergyVo(), PauseTimeRecording(1), FightConst}
            for _, class in ipairs {"Panel", "Label", "Sprite", "Picture", "InputField", "Camera", "MeshRenderer", "ScriptComponent"} do
                objects[#objects + 1] = engine.SceneObject.make(class, object):add(class)
            end
            -- Adds all managers.
            for _, class in ipairs(classes) do
                for _, get in ipairs {function() return class.getInstance() end, function() return class.instance end} do
                    local isManager, manager = pcall(get)
                    if getmetatable(class) and isManager then objects[#objects + 1] = manager end
                end
            end
            values.object = {gone, unpack(objects)}
            for _, each in ipairs(objects) do values[tostring(each)] = {gone, each} end
            values.anything = {}
            for _, kind in ipairs {"number", "string", "boolean", "table", "function", "object"} do
                for _, value in ipairs(values[kind]) do table.insert(values.anything, value) end
            end
        end
        makeObjects()

        local members, functions, methods = {}, {}, {}
        for place in ipairs(objects) do members[place] = {} end
        for _, class in ipairs(classes) do
            local names = {}
            for name in pairs(class) do
                if name:sub(1, 2) ~= "__" then table.insert(names, name) end
            end
            table.sort(names)
            for _, name in ipairs(names) do
                local member = rawget(class, name)
                if type(member) == "function" then table.insert(getmetatable(class) and functions or methods, member) end
            end
            for place, object in ipairs(objects) do
                for _, name in ipairs(names) do
                    local isRead, message = pcall(function() return object[name] end)
                    if not isRead and message:find "has no member" then break end
                    if not members[place][name] then table.insert(members[place], name) end
                    members[place][name] = true
                end
            end
        end
        assert(#functions > 150 and #members[1] > 15 and #members[2] > 20, "the objects have lost their members")

        -- A function that refuses an argument names the expected type. Then it gets all values of that type.
        local wishes = {}
        local function try(member, call, ...)
            wishes[member] = wishes[member] or {{left = {}}, {left = {}}, {left = {}}, {left = {}}}
            local given = {...}
            for place = select("#", ...) + 1, 4 do
                local wish = wishes[member][place]
                local fitting = values[wish.kind or "anything"]
                if #wish.left == 0 then for i = 0, #fitting do wish.left[i + 1] = i end end  -- index 0 gives nil
                given[place] = fitting[table.remove(wish.left, math.random(#wish.left))]
                -- Most objects have the wrong class, but nil is often accepted.
                if wish.kind == "object" and math.random(3) == 1 then given[place] = nil end
            end
            local _, message = pcall(call, unpack(given, 1, 4))
            local kind = tostring(message):match "(%a+)[%a ]* expected"
            local wish = kind and wishes[member][tonumber(message:match "#(%d)") or 1]
            if kind and not values[kind] then kind = "object" end
            if wish and wish.kind ~= kind then wish.kind, wish.left = kind, {} end
        end

        for _ = 1, 8 do
            for place, names in ipairs(members) do
                for _, name in ipairs(names) do
                    if tostring(objects[place]):find "^destroyed" then makeObjects() end
                    local object = objects[place]
                    local _, member = pcall(function() return object[name] end)
                    if type(member) == "function" then
                        try(member, member, object)
                    else
                        try(place .. name, function(value) object[name] = value end)
                    end
                end
            end
            for _, call in ipairs(functions) do try(call, call) end
            for _, call in ipairs(methods) do try(call, call, nil) end  -- called without their object
        end
    )lua");
}

}  // namespace
}  // namespace client
