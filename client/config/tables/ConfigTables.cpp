// All configuration tables: first the functions that read their rows, then those that search in them.

#include "client/config/tables/BodilyConfigData.h"
#include "client/config/tables/BusConfigData.h"
#include "client/config/tables/ErrorCodeConfigData.h"
#include "client/config/tables/FirstConfigData.h"
#include "client/config/tables/IosReplaceConfigData.h"
#include "client/config/tables/LangConfigData.h"
#include "client/config/tables/LoadingTipsConfigData.h"
#include "client/config/tables/ModuleReData.h"
#include "client/config/tables/RoleConfigData.h"
#include "client/config/tables/SoundConfigData.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

constexpr float secondsPerTip = 5;

template <class Table>
std::shared_ptr<IConfigDataBase> makeTable() {
    return engine::make<Table>();
}

engine::Vector3 readVector(TableRowReader& reader) {
    const float x = reader.readFloat32();
    const float y = reader.readFloat32();
    return {x, y, reader.readFloat32()};
}

std::vector<std::string> readTexts(TableRowReader& reader) {
    std::vector<std::string> texts;
    while (reader.next()) texts.push_back(reader.readText());
    return texts;
}

}  // namespace

const std::unordered_map<std::string, ConfigRelevance::TableFactory>& ConfigRelevance::getConfig() {
    static const std::unordered_map<std::string, TableFactory> tableFactories{
        {"moduleRe", &makeTable<ModuleReData>},
        {"first", &makeTable<FirstConfigData>},
        {"error", &makeTable<ErrorCodeConfigData>},
        {"sound", &makeTable<SoundConfigData>},
        {"lang", &makeTable<LangConfigData>},
        {"role", &makeTable<RoleConfigData>},
        {"roleName", &makeTable<RoleConfigData>},
        {"bodily", &makeTable<BodilyConfigData>},
        {"ios_replace", &makeTable<IosReplaceConfigData>},
        {"loadingTips", &makeTable<LoadingTipsConfigData>},
    };
    return tableFactories;
}

void FirstConfigData::read(TableRowReader& reader) {
    std::vector<FirstConfigStruct> list;
    while (reader.next()) {
        FirstConfigStruct& row = list.emplace_back();
        row.fileName = reader.readText();
        row.sort = reader.readInt16();
        row.type = reader.readInt16();
    }
    fileList = std::move(list);
}

void LangConfigData::read(TableRowReader& reader) {
    std::pmr::unordered_map<std::int32_t, std::string> texts(&memory);
    while (reader.next()) {
        const std::int32_t key = reader.readInt32();
        if (!texts.insert_or_assign(key, withLineBreaks(reader.readText())).second)
            engine::log::error("same lang:{}", key);
    }
    lanDic = std::move(texts);
}

void ErrorCodeConfigData::read(TableRowReader& reader) {
    std::unordered_map<std::int32_t, std::string> messages;
    while (reader.next()) {
        const std::int32_t code = reader.readInt32();
        messages[code] = reader.readMultilineText();
    }
    configs = std::move(messages);
}

void SoundConfigData::read(TableRowReader& reader) {
    std::unordered_map<std::string, SoundStruct> sounds;
    while (reader.next()) {
        SoundStruct sound;
        sound.id = reader.readText();
        for (std::int32_t* number :
             {&sound.play_rate, &sound.kind, &sound.loop, &sound.player_id, &sound.unique})
            *number = reader.readInt16();
        for (float* number :
             {&sound.px, &sound.py, &sound.delay_time, &sound.maxDistance, &sound.minDistance})
            *number = static_cast<float>(reader.readInt16());
        sound.fileName = reader.readText();
        sounds[sound.id] = std::move(sound);
    }
    configs = std::move(sounds);
}

void RoleConfigData::read(TableRowReader& reader) {
    list = readTexts(reader);
}
void BusConfigData::read(TableRowReader& reader) {
    std::vector<BusConfigStruct> list;
    while (reader.next()) {
        BusConfigStruct& row = list.emplace_back();
        row.p = reader.readFloat32();
        row.r = reader.readText();
    }
    _list = std::move(list);
}

void LoadingTipsConfigData::read(TableRowReader& reader) {
    _list = readTexts(reader);
}

void IosReplaceConfigData::read(TableRowReader& reader) {
    std::unordered_map<std::int32_t, std::unordered_map<std::string, std::string>> fileNamesByEdition;
    while (reader.next()) {
        auto& replacementNames = fileNamesByEdition[reader.readInt32()];
        replacementNames.clear();
        for (std::int32_t entriesLeft = reader.entryCountStoredAsInt32(2); entriesLeft > 0; --entriesLeft) {
            const std::string name = reader.readText();
            replacementNames[name] = reader.readText();
        }
    }
    dic = std::move(fileNamesByEdition);
}

void ModuleReData::read(TableRowReader& reader) {
    std::vector<ModuleReStruct> modules;
    while (reader.next()) {
        ModuleReStruct& row = modules.emplace_back();
        row.moduleName = reader.readText();
        for (std::int32_t entriesLeft = reader.entryCountStoredAsInt16(1); entriesLeft > 0; --entriesLeft)
            row.wins.push_back(reader.readText());
    }
    configs = std::move(modules);
}

void BodilyConfigData::read(TableRowReader& reader) {
    std::unordered_map<std::string, BodilyConfigStruct> bodies;
    while (reader.next()) {
        const std::string id = reader.readText();
        BodilyConfigStruct body;
        if ((body.hasCenter = reader.readByte()) != 0) body._center = readVector(reader);
        if ((body.hasSize = reader.readByte()) != 0) body._size = readVector(reader);
        bodies[id] = std::move(body);
    }
    configs = std::move(bodies);
}

std::vector<FirstConfigStruct> FirstConfigData::rowsWhere(std::int32_t FirstConfigStruct::*field,
                                                          std::int32_t value) const {
    std::vector<FirstConfigStruct> rows;
    std::ranges::copy_if(fileList, std::back_inserter(rows),
                         [&](const FirstConfigStruct& row) { return row.*field == value; });
    return rows;
}

const FirstConfigStruct& FirstConfigData::getFileData(const std::string& name) const {
    const auto row = std::ranges::find(fileList, name, &FirstConfigStruct::fileName);
    return row == fileList.end() ? staticFcs : *row;
}

std::string LoadingTipsConfigData::getShowTipsByRandom() {
    if (_list.empty()) return {};
    const float now = engine::Clock::getInstance().realTime();
    if (!lastTips || now - lastSetTime > secondsPerTip) {
        lastTips = _list[engine::random::integer(0, static_cast<std::int32_t>(_list.size()))];
        lastSetTime = now;
    }
    return *lastTips;
}

std::string IosReplaceConfigData::getReplaceName(std::int32_t editionId,
                                                 const std::string& configName) const {
    const auto edition = dic.find(editionId);
    if (edition == dic.end()) return configName;
    const auto name = edition->second.find(configName);
    return name == edition->second.end() ? configName : name->second;
}

std::optional<std::string> ModuleReData::getModuleByWin(const std::string& winName) const {
    for (const ModuleReStruct& module : configs)
        if (std::ranges::count(module.wins, winName) > 0) return module.moduleName;
    return std::nullopt;
}

const BodilyConfigStruct* BodilyConfigData::getConfig(const std::string& id) const {
    const auto body = configs.find(id);
    return body == configs.end() ? nullptr : &body->second;
}

}  // namespace client
