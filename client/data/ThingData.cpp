#include "client/data/ThingData.h"

#include "client/data/PlayerData.h"

namespace client {

bool ThingData::isUiShown() {
    return PlayerData::getInstance().uiShowState == 1;
}

}  // namespace client
