#pragma once

#include "client/config/FontConfig.h"
#include "client/config/views/ItemConfigData.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// One or more items of the same kind, in a slot of a bag.
class ToolVO : public engine::Shared {
public:
    ToolVO(std::int32_t id, std::int32_t counts, std::int32_t bind)
        : id(id), counts(counts), bind(bind), config(ItemConfigData::getItemConfig(id)) {}

    std::int32_t id;
    std::int32_t counts;
    std::int32_t bind;  ///< a bound item can't be given away
    std::int32_t index = 0;
    std::int32_t packType = 0;  ///< number of the bag

    // Values from the item's row in the table. They belong to the id that was passed to the constructor, even
    // if `id` has changed since.
    const std::string& name() const { return config->name(); }
    std::int32_t type() const { return config->type(); }
    std::int32_t color() const { return config->color(); }
    const std::string& drop_file() const { return config->drop_file(); }
    const std::string& drop_model() const { return config->drop_model(); }
    const std::string& drop_effect() const { return config->drop_effect(); }

    /// The name in the colour of the item's grade, for labels: "[18c828]Lamp Oil[-]".
    std::string colorName() const {
        const auto grade = static_cast<std::size_t>(std::max(color(), 0));
        const auto& colours = FontConfig::PROP_COLORS_STR;
        return "[" + std::string(colours[std::min(grade, colours.size() - 1)]) + "]" + name() + "[-]";
    }

private:
    const std::shared_ptr<const ItemConfigData> config;
};

/// An item that is neither worn nor used as a weapon.
class PropsVO : public ToolVO {
    using ToolVO::ToolVO;
};

}  // namespace client
