#pragma once

#include "client/config/tables/ConfigTable.h"

#include <optional>
#include <string>
#include <vector>

namespace client {

/// The table "loadingTips": tips that players read while a scene is loading.
class LoadingTipsConfigData : public IConfigDataBase {
public:
    LoadingTipsConfigData() : IConfigDataBase(TableTextFormat::everySecondLine) {}

    /// A random tip, which stays the same for 5 seconds. Empty if the table has no tips.
    std::string getShowTipsByRandom();

private:
    void read(TableRowReader& reader) override;

    std::vector<std::string> _list;
    std::optional<std::string> lastTips;
    float lastSetTime = 0;  // in seconds of real time
};

}  // namespace client
