#include "client/media/AudioVo.h"

#include "client/config/ConfigManager.h"
#include "client/config/views/ConfigRow.h"
#include "client/lua/LuaManager.h"
#include "client/media/AudioDefine.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"

namespace client {
namespace {

constexpr const char* musicTable = "tb_music";
constexpr std::int32_t alwaysPlayRate = 100;
constexpr const char* defaultLoginMusicFile = "10000";

std::string loginMusicFile() {
    const auto table = ConfigManager::getInstance().getConfig<SoundConfigData>("sound");
    if (!table) return defaultLoginMusicFile;
    const auto row = table->configs.find("denglubgm");
    return row == table->configs.end() ? defaultLoginMusicFile : row->second.fileName;
}

void readSoundRow(SoundStruct& sound) {
    const ConfigRow row(musicTable, sound.id);
    const auto readColumn = [&row]<class T>(const char* column, T& value) {
        value = TableCell(row, column).as<T>();
    };
    readColumn("kind", sound.kind);
    readColumn("player_id", sound.player_id);
    readColumn("fileName", sound.fileName);
    readColumn("play_rate", sound.play_rate);
    readColumn("unique", sound.unique);
    readColumn("loop", sound.loop);
    readColumn("px", sound.px);
    readColumn("py", sound.py);
    readColumn("pz", sound.pz);
    readColumn("minDistance", sound.minDistance);
    readColumn("maxDistance", sound.maxDistance);
    readColumn("delay_time", sound.delay_time);
    readColumn("noDestroy", sound.noDestroy);
    // If `overlook` is true, the sound ignores the speed of the fight. The table can only change this for
    // sounds of skills.
    sound.overlook = true;
    if (sound.player_id == AudioDefine::SKILL_PLAYER) readColumn("overlook", sound.overlook);
}

}  // namespace

std::optional<AudioVo> AudioVo::of(const std::string& id) {
    AudioVo sound;
    sound.id = id;
    sound.play_rate = alwaysPlayRate;
    sound.overlook = true;
    if (id == AudioDefine::LOGIN_WIN_BG) {
        sound.kind = AudioDefine::MUSIC;
        sound.player_id = AudioDefine::BG_PLAYER;
        sound.fileName = loginMusicFile();
        sound.loop = 1;
    } else if (id == AudioDefine::LOGIN_CLICK) {
        sound.kind = AudioDefine::SOUND;
        sound.player_id = AudioDefine::UI_PLAYER;
        sound.fileName = "login_click";
    } else if (!LuaManager::getInstance().isBind()) {
        return {};
    } else if (!LuaConfigUtil::hasConfig({musicTable, id})) {
        engine::log::error("no tb_music:{}", id);
        return {};
    } else if (!engine::runGuarded("the sound " + id, [&] { readSoundRow(sound); })) {
        return {};
    }
    return sound;
}

bool AudioVo::canPlay() const {
    return play_rate == alwaysPlayRate || play_rate >= engine::random::integer(0, 100);
}

}  // namespace client
