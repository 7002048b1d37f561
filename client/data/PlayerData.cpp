#include "client/data/PlayerData.h"

#include "client/actor/ThingPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/core/GlobalVar.h"
#include "client/data/ConstructionData.h"
#include "client/data/RoleData.h"
#include "client/data/VipData.h"
#include "client/proto/messages/Proto80101001.h"
#include "engine/app/StoredSettings.h"

#include <utility>

namespace client {
namespace {

constexpr std::pair<const char*, std::int32_t> defaultSettings[]{
    {SettingDefine::IS_PLAY_MUSIC, 1},      {SettingDefine::MUSIC_VOLUME, 100},
    {SettingDefine::IS_PLAY_SOUND, 1},      {SettingDefine::SOUND_VOLUME, 100},
    {SettingDefine::VOICE_VOLUME, 100},     {SettingDefine::SCREEN_TYPE, 1},
    {SettingDefine::FLUENCY_TYPE, 2},       {SettingDefine::SHOW_QUALITY, 30},
    {SettingDefine::SHOW_PLAYER_NUM, 10},   {SettingDefine::SHOW_MONSTER_NUM, 10},
    {SettingDefine::SHIELD_OTHER_SKILL, 0}, {SettingDefine::SHIELD_OTHER_PET, 0},
    {SettingDefine::SHIELD_MYEFFECT, 0},    {SettingDefine::IS_SHOCK, 0},
    {SettingDefine::POST_PROCESS_VOLUME, 1}};

}  // namespace

void PlayerData::readFromProto80101001(const Proto80101001& msg) {
    data().readFromServerLoginInfo(msg);
    openServerDays = msg.open_days;
}

void PlayerData::dispose() {
    settingDic.reset();
    _data.reset();
    _vipData.reset();
    funcOpenData.clear();
}

RoleData& PlayerData::data() {
    if (!_data) _data = engine::make<RoleData>();
    return *_data;
}

VipData& PlayerData::vipData() {
    if (!_vipData) _vipData = engine::make<VipData>();
    return *_vipData;
}

ConstructionData& PlayerData::constructionData() {
    if (!_constructionData) _constructionData = engine::make<ConstructionData>(data().roleId);
    return *_constructionData;
}

void PlayerData::selectedId(std::int64_t id) {
    const auto notifyThing = [](std::int64_t thingId, bool isSelected) {
        const auto thing = thingId == 0 ? nullptr : ThingUtil::instance().getThingById(thingId);
        if (thing) thing->selected(isSelected);
    };
    if (id != _selectedId) notifyThing(std::exchange(_selectedId, id), false);
    // Notifies the thing even if `id` was already selected, because a new thing may have got the same id, for
    // example the first monster of the next fight.
    notifyThing(id, true);
}

std::unordered_map<std::string, std::int32_t>& PlayerData::settings() {
    if (!settingDic) {
        settingDic.emplace();
        for (const auto& [key, defaultValue] : defaultSettings)
            (*settingDic)[key] = engine::StoredSettings::getInstance().getInt(key, defaultValue);
    }
    return *settingDic;
}

}  // namespace client
