#pragma once

#include "client/config/tables/ConfigTable.h"
#include "client/data/AnConst.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// The click box and the sounds of a model.
struct BodilyConfigStruct {
    std::int32_t hasCenter = 0, hasSize = 0, hasPosition = 0;
    engine::Vector3 _center, _size, _position;
    std::string deadSound, strikeSound;

    const engine::Vector3& center() const { return hasCenter == 1 ? _center : AnConst::BASE_CENTER; }
    const engine::Vector3& size() const { return hasSize == 1 ? _size : AnConst::BASE_SIZE; }
    const engine::Vector3& position() const { return hasPosition == 1 ? _position : AnConst::BASE_POSITION; }
};

/// The table "bodily", by the ids of the models.
class BodilyConfigData : public IConfigDataBase {
public:
    BodilyConfigData() : IConfigDataBase(TableTextFormat::commaSeparated, RowCountType::int16) {}

    /// Null if the table has no row with this id.
    const BodilyConfigStruct* getConfig(const std::string& id) const;

    std::unordered_map<std::string, BodilyConfigStruct> configs;

private:
    void read(TableRowReader& reader) override;
};

}  // namespace client
