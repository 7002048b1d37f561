#pragma once

#include "engine/core/Shared.h"

#include <string_view>

namespace client {

// A comment behind an event describes its argument; events without such a comment may have an argument, too.
// Never correct a misspelt name, because scripts and content use these names. clang-format is off because it
// would align the backslashes.
// clang-format off
#define CLIENT_EVENTS(EVENT) \
    EVENT(UPDATE_END) \
    EVENT(WIN_SHOW_HIDE) /* WinParam: the window, and whether to show or hide it */ \
    EVENT(SELECTE_SERVER) \
    EVENT(CONNECT_SUCCESS) /* socket type: 1 main, 2 chat, 3 cross-server, 4 validation */ \
    EVENT(START_LOGIN_GAME) /* id of the role that enters the game */ \
    EVENT(SERVER_LOGIN_ORDER) \
    EVENT(SETTING_UPDATE) \
    EVENT(NETWORK_CHANGE) \
    EVENT(SERVER_PROXY_CONNECT) \
    EVENT(GET_RANDOM_NAME) /* gender */ \
    EVENT(BACK_RANDOM_NAME) /* the random name */ \
    EVENT(CONFIG_LOADED) \
    EVENT(SCENE_LOADED) \
    EVENT(FIRST_ENTER_GAME) \
    EVENT(INIT_SCENE_CONFIG_OBJECT) \
    EVENT(HOOK_STATE_CHANGE) \
    EVENT(PLAYER_MAP_JUMP) \
    EVENT(ANGRY_CHANGE) \
    EVENT(SKILL_COOLDOWN) \
    EVENT(PLAYER_ATTACK) \
    EVENT(PLAYER_JUMP) \
    EVENT(MOVE_TO_TARGET) \
    EVENT(SCENE_CHANGE) \
    EVENT(SCENE_CHANGE_IN_SAMEMAP) \
    EVENT(ENTER_MIRROR_MAP) \
    EVENT(ENTER_OR_EXIT_MIRROR_MAP) \
    EVENT(SCENE_MAIN_LOADCOMPLETE) \
    EVENT(SCENE_MAIN_INITCOMPLETE) \
    EVENT(ENTER_OTHER_SCENE) \
    EVENT(EXIT_OTHER_SCENE) \
    EVENT(LIGHTMAP_DATTIME_OR_NIGHT) \
    EVENT(ON_SCENE_CLICK) \
    EVENT(MOVE_END) \
    EVENT(JOYSTICK_MOVE) \
    EVENT(CAMERA_CONTROL_MOVE) \
    EVENT(JOYSTICK_STOP_MOVE) \
    EVENT(PLAYER_MOVE) \
    EVENT(PLAYER_TEST_MOVE) \
    EVENT(PLAYER_JOY_RUN) \
    EVENT(SHADOW_STATE_CHANGE) \
    EVENT(REFRESH_ROLE_HP) \
    EVENT(REFRESH_TARGET_DATA) \
    EVENT(RESET_ISRETURNLOGIN) \
    EVENT(RELOGIN) \
    EVENT(LOGIN_BACK_SEVER_SELECTED) \
    EVENT(REQUEST_RECOMMOND_SERVER) \
    EVENT(CHAT_VTT) \
    EVENT(BACKGROUND_DOWNLOAD_END) \
    EVENT(UPDATE_SKILL_ICON_LIST) \
    EVENT(R_SKILL_UPGRADE) \
    EVENT(UI_CLICK) \
    EVENT(R_VOICR_MSG) \
    EVENT(CHAT_MSG_NORMAL) \
    EVENT(CHAT_MSG_PRIVATE) \
    EVENT(R_PRIVHISTORY_MSG) \
    EVENT(S_SENDMSG_PRIVATE) \
    EVENT(S_SENDMSG_PUBLIC) \
    EVENT(CONNECT_CHAT_SERVER) \
    EVENT(CHAT_NOTICE_CHANGE) \
    EVENT(CHAT_PRIVATE_CHANGE) \
    EVENT(ADD_CHECK_CHAT_SOCKET) /* always 0 */ \
    EVENT(FUNCTION_OPEN_UPDATE) /* list of the newly opened function ids */ \
    EVENT(CONSTRUCTION_UPDATE_SINGLE) \
    EVENT(CONSTRUCTION_UPDATE_ALL) \
    EVENT(CONSTRUCTION_UPDATE_EVENT) \
    EVENT(CONSTRUCTION_UPDATE_PROFIT) \
    EVENT(FIGHTPLAY_PLAY_RECORD) \
    EVENT(FIGHTPLAY_PLAY_START) \
    EVENT(FIGHTPLAY_PLAY_ROTATION) \
    EVENT(FIGHTPLAY_PLAY_ROUND) \
    EVENT(FIGHTPLAY_PLAY_COMPLETE) \
    EVENT(FIGHTPLAY_PLAY_SCENELOADED) \
    EVENT(FIGHTPLAY_PLAY_HIDE) \
    EVENT(FIGHTPLAY_PLAY_USESKILL) \
    EVENT(FIGHTPLAY_RECORD_SPEED_CHANGE) \
    EVENT(FIGHTPLAY_RECORD_SPEED_UPDATE) \
    EVENT(FIGHTPLAY_PLAY_END) \
    EVENT(PLOTWINDOW_BG_LOADED) \
    EVENT(UPDATE_RECONNECT_TIMES) /* number of the attempt to reconnect */

#define CLIENT_UNBOUND_EVENTS(EVENT) \
    EVENT(AnimationCalculusManager_AnimationCalculusUIEvent) \
    EVENT(AnimationCalculusManager_onAnimationEnd) \
    EVENT(AnnouncementInfoUpdate) /* the announcement */ \
    EVENT(App_OnApplicationPause) \
    EVENT(CAM_ROOT_JUST_CHANGE_POS) \
    EVENT(CHAPTER_rPassNewPoint) \
    EVENT(CHAT_PLAY_SOUND) \
    EVENT(CHECKIMG_UPLOAD) \
    EVENT(CHECK_DIS) \
    EVENT(CIRCLE_CHANGE) \
    EVENT(CLOSE_SOCKET) \
    EVENT(CREATE_ROLE_BACK) \
    EVENT(DISPOSE_SCENE_DONE) \
    EVENT(END_POINT) \
    EVENT(FIEL_VERSION_LOADED) \
    EVENT(FIGHTPLAY_RECORD_UPDATE_INFO) \
    EVENT(FILE_PACK_INIT) \
    EVENT(FINISH_ACT) \
    EVENT(GOLD_ARRIVE) \
    EVENT(GetAnnouncementServerInfo) \
    EVENT(INIT_LUA_COMPELETE) \
    EVENT(LOGINWIN_LOADED) \
    EVENT(LOGIN_BG_CHANGE) \
    EVENT(LOGIN_VIDEO_LOADED) \
    EVENT(LUA_OBJECT_NUM) \
    EVENT(LuaUtil_OnRequestServerListBack) \
    EVENT(MSG_TRACE) /* MsgPacket */ \
    EVENT(MoveCompleteCallBack) \
    EVENT(MsgUtil_showResetCamIcon) \
    EVENT(NEWBIE_GUIDE) \
    EVENT(NIGHT_PUSH) \
    EVENT(ON_HIDE_WINDOWN) \
    EVENT(ON_PLAY_ULTRA_SKILL_SHOW_HIDE_WINDOW) \
    EVENT(OPEN_ROOM_DOOR_COMPLETE) \
    EVENT(PLAYER_LEVEL_UP) \
    EVENT(PLAYER_STOP_WALK) \
    EVENT(PLOT_CONTENT_UPDATE) \
    EVENT(POINT_DIS) \
    EVENT(Polt_Playable_LoadComplete) \
    EVENT(Polt_Playable_PlayEnd) \
    EVENT(RECONNECT_SUCCESS) /* role id */ \
    EVENT(SCREEN_AUTO_DARK) \
    EVENT(SCREEN_RESIZE) \
    EVENT(SDK_LOGIN_OUT) \
    EVENT(SDK_ON_CHANGE_NET_STATE) \
    EVENT(SELECTE_CREATEROLE_CAREER) \
    EVENT(SELECTE_ROLEDATA_UPDATE) \
    EVENT(SELECTE_SERVER_INDEX) \
    EVENT(SELECT_FILE) \
    EVENT(SELECT_ROLE_BACK) \
    EVENT(SERVER_ENTER_CLCIK) \
    EVENT(SERVER_SELECT_BACK) \
    EVENT(SET_GAUSSIAN_BLUR) \
    EVENT(SHADOW_CAREAM_POS_UPDATE) \
    EVENT(SHOW_CAM_INFO) \
    EVENT(SHOW_CIRCLE) \
    EVENT(SHOW_FPS) \
    EVENT(SHOW_LOG_CHANGE) \
    EVENT(SHOW_NPC_TALK) \
    EVENT(START_POINT) \
    EVENT(Socket_Dis) \
    EVENT(TOP_WINDOW_CHANGE) \
    EVENT(TOP_WINDOW_NAME) \
    EVENT(TWEEN_CAMERA_CALLBACK) \
    EVENT(Text_Check_Pass) \
    EVENT(UICAMERA_CLICK) \
    EVENT(UI_SHOW_STATE) \
    EVENT(UPDATE_MAIN_MODEL_VISIBLE) \
    EVENT(UPDATE_TOTAL_HURT) \
    EVENT(UpDate_BatteryStatus) \
    EVENT(VIP_LEVEL_UP) \
    EVENT(VOICE_DONE) \
    EVENT(gatewayAdderssSuccess) \
    EVENT(userInfoComplete) \
    EVENT(windowComplettt)
// clang-format on

#define CLIENT_EVENT_CONSTANT(name) static constexpr std::string_view name = #name;
#define CLIENT_EVENT_NAME(name) #name,

/// The names of the events that MsgUtil distributes. Each constant has its own name as its value. A message
/// from a game server is an event, too: its name is the message number, like "50100001", and its argument the
/// ByteCode.
struct EventsDefine : engine::Permanent {
    CLIENT_EVENTS(CLIENT_EVENT_CONSTANT)

    /// The names of all events above. EventsDefineBinding.cpp makes them constants for scripts.
    static constexpr const char* allNames[] = {CLIENT_EVENTS(CLIENT_EVENT_NAME)};
};

/// More events that MsgUtil distributes. Scripts have no constants for them, and write their names as texts.
struct EventNames {
    CLIENT_UNBOUND_EVENTS(CLIENT_EVENT_CONSTANT)
};

#undef CLIENT_EVENT_NAME
#undef CLIENT_EVENT_CONSTANT
#undef CLIENT_UNBOUND_EVENTS
#undef CLIENT_EVENTS

}  // namespace client
