#pragma once

#include "client/actor/ThingPlayer.h"
#include "engine/render/Material.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>

namespace client {

class StructureData;

/// A building of a town. The scripts draw what shows above it.
class ConstructionPlayer final : public ThingPlayer {
public:
    using ThingPlayer::ThingPlayer;
    void dispose() override;

    /// Its record; null when it is of another class.
    std::shared_ptr<StructureData> sData() const;

    /// Whoever clicks one of the signs above it passes "erectSpr" or "eventSpr".
    void showClickInfo(const std::string& clickObjName) const;
    void refreshHeadShowInfo() const { tellHead("refreshHeadShowInfo"); }
    void showEventInfo() const { tellHead("showEventInfo"); }

    /// Grey and without light, as long as the player can't use it.
    void setIsLock(bool val);
    /// The colour of all live parts called targetName, or else objName, from the first part called objName on
    /// down. From 0 to 255; they stay opaque. A locked one keeps it when it is unlocked.
    void setPartColour(const char* property, const std::string& objName, const std::string& targetName,
                       const engine::Vector3& rgb);

    /// One every 4 seconds.
    void playFirework();
    void cancelFirework();
    void doFirework(float seconds = 0);

    std::string getBodyUrl() const override;
    void loadBodyComplete() override;

private:
    std::string getLuaTableStr() const override { return "ConstructionPlayer"; }
    void initData(const std::shared_ptr<ThingData>& record) override;
    void initBody() override;
    void tellHead(const char* function) const;
    void setShowIsLockInTransform(const engine::SceneObject& part, bool isLock);

    bool _isLock = false;
    using Look = std::map<std::string, engine::Vector4>;                       // colours by property
    std::unordered_map<engine::Handle<engine::Material>, Look> unlockedLooks;  ///< of what is grey now
};

}  // namespace client
