#include "client/world/KeyBoardEvent.h"

#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/core/OutLog.h"
#include "client/core/SessionState.h"
#include "client/login/servers/ServerListData.h"
#include "client/lua/LuaUtil.h"
#include "client/net/ConnectionManager.h"
#include "client/ui/windows/WinParam.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/render/Quality.h"
#include "engine/render/TextureReport.h"
#include "engine/scene/SceneObject.h"

namespace client {
namespace {

using engine::Key;

constexpr std::int32_t townSceneId = 10104;

struct Direction {
    Key letter, arrow;
    float x, z;
};
constexpr Direction directions[] = {
    {Key('a'), Key::left, -1, 0},
    {Key('d'), Key::right, 1, 0},
    {Key('w'), Key::up, 0, 1},
    {Key('s'), Key::down, 0, -1},
};

void toggleWindow(const char* name) {
    MsgUtil::callFunc(EventsDefine::WIN_SHOW_HIDE, WinParam::getWinParam(name, WinParam::ACTION_AUTO));
}

void logTextureCounts() {
    const engine::TextureReport report = engine::textureReport();
    // The first count is 0, because textures are always loaded as a whole, with all mipmap levels.
    engine::log::info(
        "streamingMipmapUploadCount:{}     Texture.nonStreamingTextureCount:{}     "
        "Texture.streamingTextureCount:{}     Texture.streamingRendererCount:{}",
        0, report.notStreamedTextureCount, report.streamedTextureCount, report.streamingRendererCount);
}

}  // namespace

void KeyBoardEvent::onDeveloperWindow(std::optional<Key> pressed) {
    if (pressed && bOpen) onGameKey(*pressed);
    if (pressed) onFunctionKey(*pressed);

    FrameTimerManager& timers = FrameTimerManager::getInstance();
    if (moveStep > 0 && bOpen) {
        if (!bRegisterTimer) timers.add("Joystick", 0.01f, {this, &KeyBoardEvent::onMove});
        bRegisterTimer = true;
        return;
    }
    moveStep = 0;
    if (!bRegisterTimer) return;
    timers.removeCallback({this, &KeyBoardEvent::onMove});
    bRegisterTimer = false;
    MsgUtil::callFunc(EventsDefine::JOYSTICK_STOP_MOVE);
}

void KeyBoardEvent::onGameKey(Key key) {
    for (const Direction& direction : directions) {
        if (key != direction.letter && key != direction.arrow) continue;
        ++moveStep;
        position = {direction.x, 0, direction.z};
    }
    if (key >= Key('1') && key <= Key('3'))
        MsgUtil::callFunc(EventNames::SELECTE_CREATEROLE_CAREER, static_cast<std::int32_t>(key) - '0');
    if (key == Key('c')) MsgUtil::callFunc(EventNames::SHOW_CAM_INFO);
    if (key == Key('q')) MsgUtil::callFunc(EventsDefine::ENTER_OTHER_SCENE, townSceneId);
    if (key == Key('e')) MsgUtil::callFunc(EventsDefine::EXIT_OTHER_SCENE, townSceneId);
}

void KeyBoardEvent::onFunctionKey(Key key) {
    switch (key) {
        case Key::f1: return MsgUtil::callFunc(EventNames::SHOW_LOG_CHANGE);
        case Key::f2: return toggleWindow("Lua_DebugWindow");
        case Key::f4: return ServerListData::DelLastLoginInfoInPlayerPrefs();
        case Key::f5: GlobalVar::testHeartBeat = !GlobalVar::testHeartBeat; return;
        case Key::f6:
            logTextureCounts();
            engine::Quality::getInstance().streaming.unloadsUnusedMipLevels = true;
            return FrameTimerManager::getInstance().add("streamingwait", 0.1f,
                                                        {this, &KeyBoardEvent::stopUnloadingMipmaps});
        case Key::f7: return toggleWindow("Lua_AllEntranceWindow");
        case Key::f8:
            bOutLog = !bOutLog;
            if (const auto log = object().get<OutLog>()) log->enabled(bOutLog);
            return;
        case Key::f10: return LuaUtil::relogin();
        case Key::f11: {
            ConnectionManager& connections = ConnectionManager::getInstace();
            connections.closeAllSocket();
            SessionState::endConnectionInterruption();
            return connections.errorAlert("测试重连", true);
        }
        default: return;
    }
}

void KeyBoardEvent::onMove(float /*elapsed*/) {
    MsgUtil::callFunc(EventsDefine::CAMERA_CONTROL_MOVE, position);
}

void KeyBoardEvent::stopUnloadingMipmaps(float /*elapsed*/) {
    engine::Quality::getInstance().streaming.unloadsUnusedMipLevels = false;
}

}  // namespace client
