#pragma once

#include "client/config/views/BuffConfigData.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace client {

/// A buff that an actor has.
class BuffVo : public engine::Shared {
public:
    explicit BuffVo(std::int32_t buffUid) : _buffUid(buffUid) {}

    /// Distinguishes the buff from others with the same buffId.
    std::int32_t buffUid() const { return _buffUid; }
    /// The id of the buff's row in the table "tb_buff".
    std::int32_t buffId() const { return _buffId; }
    void buffId(std::int32_t id) {
        auto row = BuffConfigData::getBuffConfig(id);
        // Reads these columns now, so that they are cached. Otherwise a loop over a list of buffs would read
        // them from the scripts, which could change the list during the loop.
        row->buffType(), row->show_sort(), row->showAction(), row->hangerId();
        _buffId = id;
        config = std::move(row);
    }

    std::int32_t buffType() const { return config->buffType(); }
    std::int32_t show_sort() const { return config->show_sort(); }
    bool showState() const { return config->showState(); }
    std::int32_t showAction() const { return config->showAction(); }
    const std::string& hangerId() const { return config->hangerId(); }
    bool isStealth() const { return buffType() == 203; }
    // No buff stops an actor from moving or attacking.
    bool canMove() const { return true; }
    bool canAttack() const { return true; }

    /// Puts buffs in the order in which they are shown: by show_sort, then by buffId.
    static std::vector<std::shared_ptr<BuffVo>>& sort(std::vector<std::shared_ptr<BuffVo>>& list) {
        std::ranges::stable_sort(
            list, {}, [](const auto& buff) { return std::pair(buff->show_sort(), buff->buffId()); });
        return list;
    }

private:
    const std::int32_t _buffUid;
    std::int32_t _buffId = 0;
    std::shared_ptr<const BuffConfigData> config = BuffConfigData::getBuffConfig(0);
};

}  // namespace client
