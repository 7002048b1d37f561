#pragma once

#include "client/config/views/ConfigRow.h"
#include "engine/math/Colour.h"

#include <cstdint>
#include <string>
#include <unordered_map>
#include <utility>

namespace client {

/// A row of the table "tb_monster", "tb_hero" or "tb_hero_clothes". It describes how an actor looks and acts.
/// Each of these tables has only some of the columns below.
class ActorRow : protected ConfigRow {
public:
    ActorRow(const char* table, std::int64_t id) : ConfigRow(table, id) {}

    Column<std::string> name{this, "name"};
    Column<std::int32_t> monster_type{this, "monster_type"};
    Column<bool> boss{this, "boss", [](TableCell& cell) { return cell.as<std::int32_t>() > 0; }};
    Column<std::int32_t> camp{this, "camp"};
    Column<std::int32_t> gender{this, "gender"};

    // Names of the model and its files.
    Column<std::string> model_folder{this, "model_folder", folderOrDefault};
    Column<std::string> default_model{this, "default_model", readNameOrId};
    Column<std::string> jid{this, "jid", readNameOrId};
    Column<std::string> model_prefab{this, "model_prefab"};
    Column<float> scale{this, "scale", positiveOrOne};
    Column<float> nameHight{this, "nameHight", heightOrDefault};
    // The model that is shown in the game's windows.
    Column<std::string> lihui_model{this, "lihui_model", readNameOrId};
    Column<std::string> lihui_model_prefab{this, "lihui_model_prefab"};

    Column<float> spd{this, "spd"};
    Column<std::int32_t> sky_hit{this, "sky_hit"};
    Column<bool> repelled{this, "repelled", [](TableCell& cell) { return cell.as<std::int32_t>() == 0; }};
    Column<std::int32_t> career{this, "career", hurtType};
    /// Like `career`, but for the table "tb_hero", where the column has this spelling.
    Column<std::int32_t> carrer{this, "carrer", hurtType};
    Column<bool> show_flash{this, "show_flash"};
    Column<engine::Colour> flashColor{this, "flashColor", colourOrWhite};
    Column<float> flashWidth{this, "flashWidth", widthOrDefault};
    Column<std::int32_t> volume{this, "volume"};

private:
    static std::string folderOrDefault(TableCell& cell) {
        const std::string folder = cell.as<std::string>();
        return (folder.empty() ? "monster" : folder) + "/";
    }
    static float positiveOrOne(TableCell& cell) {
        const auto scale = cell.as<float>();
        return scale > 0 ? scale : 1;
    }
    static float heightOrDefault(TableCell& cell) {
        const auto height = cell.as<float>();
        return height != 0 ? height : 1.7f;
    }
    static std::int32_t hurtType(TableCell& cell) {
        const auto career = cell.as<std::int32_t>();
        return career == 3 || career == 5 ? 8 : 0;
    }
    static engine::Colour colourOrWhite(TableCell& cell) {
        if (cell.length() == 0) return {};
        const auto channel = [&](std::int32_t index) {
            return static_cast<float>(cell[index].as<std::int32_t>() & 0xff) / 255;
        };
        return {channel(1), channel(2), channel(3), channel(4)};
    }
    static float widthOrDefault(TableCell& cell) {
        const auto width = cell.as<float>();
        return width != 0 || cell.exists() ? width : 0.5f;
    }
};

/// The rows of one table that have been requested so far. They are never removed.
class ActorTable {
public:
    explicit ActorTable(const char* tableName) : tableName(tableName) {}

    const ActorRow& row(std::int64_t id) {
        // Callers mostly read several columns of the same row, so the latest row can be returned without a
        // search.
        if (!latestRow.second || latestRow.first != id)
            latestRow = {id, &rows.try_emplace(id, tableName, id).first->second};
        return *latestRow.second;
    }

private:
    const char* const tableName;
    std::unordered_map<std::int64_t, ActorRow> rows;
    std::pair<std::int64_t, const ActorRow*> latestRow{};
};

}  // namespace client
