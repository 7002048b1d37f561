#pragma once

#include "client/actor/ThingPlayer.h"
#include "client/config/views/UIRoomConfigData.h"
#include "client/data/AnKind.h"
#include "client/data/ThingData.h"
#include "client/resource/UrlManager.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

class UIRoomData final : public ThingData {
public:
    explicit UIRoomData(const std::shared_ptr<UIRoomConfigData>& room) : room(room) {
        objId = room->uiroomId();
        roleId = roleIdOf(objId);
        kind = AnKind::UIROOM;
        mustShow = noDelay = true;
        isShowName(false);
        canBeClick(false);
    }
    static std::int64_t roleIdOf(std::int64_t roomId) { return 80000 + roomId; }

    const std::string& srcCid() const override { return room->modelSrc(); }
    const std::string& modelSrc() const override { return room->modelSrc(); }
    const std::string& modelName() const override { return room->modelName(); }

private:
    const std::shared_ptr<UIRoomConfigData> room;
};

/// A room in the main hall. The model contains the room's position, so root() stays where its parent is.
class UIRoomPlayer final : public ThingPlayer {
public:
    explicit UIRoomPlayer(const Object& parent = {}) : ThingPlayer(parent) { resetPointToZero = true; }

    std::string getBodyUrl() const override {
        return data() ? UrlManager::fixFileSuffix("/model/uiroom/" + data()->srcCid()) : "";
    }
};

}  // namespace client
