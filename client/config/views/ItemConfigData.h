#pragma once

#include "client/config/views/ConfigRow.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// An item: its model on the ground ("drop_..."), and its model on an actor, with separate bones and offsets
/// for fights ("Fight") and for all other times ("Normal").
class ItemConfigData : public engine::Shared, protected ConfigRow {
public:
    /// The result is never null, even for an unknown id.
    static std::shared_ptr<ItemConfigData> getItemConfig(std::int32_t id) {
        return findOrCreateRowView(itemDic, id);
    }
    explicit ItemConfigData(std::int32_t id) : ConfigRow("item", id) {}

    Column<std::string> name{this, "name"};
    Column<std::int32_t> type{this, "type"};
    Column<std::int32_t> color{this, "color"};

    Column<std::string> drop_file{this, "drop_file", nameOrDefault};
    Column<std::string> drop_model{this, "drop_model", nameOrDefault};
    Column<std::string> drop_effect{this, "drop_effect"};

    Column<std::string> modelFile{this, "modelFile"};
    Column<std::string> model{this, "model"};
    Column<std::string> boneNameNormal{this, "boneNameNormal"};
    Column<std::string> boneNameFight{this, "boneNameFight"};
    // Lists with one element for each bone to which the item is attached.
    Column<std::vector<std::string>> boneNameNormals{this, "boneNameNormal"};
    Column<std::vector<std::string>> boneNameFights{this, "boneNameFight"};
    Column<std::vector<engine::Vector3>> offsetNorPos{this, "normalPos"};
    Column<std::vector<engine::Vector3>> offsetFightPos{this, "fightPos"};
    Column<std::vector<engine::Vector3>> offsetNorSca{this, "normalSca"};
    Column<std::vector<engine::Vector3>> offsetFightSca{this, "fightSca"};
    Column<std::vector<engine::Rotation>> offsetNorRot{this, "normalRot"};
    Column<std::vector<engine::Rotation>> offsetFightRot{this, "fightRot"};

private:
    static std::string nameOrDefault(TableCell& cell) {
        const std::string text = cell.as<std::string>();
        return text.empty() ? "drop_box" : text;
    }

    static inline RowViews<ItemConfigData> itemDic;
};

}  // namespace client
