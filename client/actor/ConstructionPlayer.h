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

    /// Reacts to a click. The name is "erectSpr" or "eventSpr" for a sign, else the id of the building.
    void showClickInfo(const std::string& clickObjName) const;
    void refreshHeadShowInfo() const { tellHead("refreshHeadShowInfo"); }
    void showEventInfo() const { tellHead("showEventInfo"); }

    /// A building that the player can't use is locked: grey and without light.
    void setIsLock(bool val);
    /// Gives an opaque colour to the visible parts called targetName, or objName if that is empty, at and
    /// below the first part called objName. `rgb` goes from 0 to 255. Unlocking keeps the colour.
    void setPartColour(const char* property, const std::string& objName, const std::string& targetName,
                       const engine::Vector3& rgb);

    /// A firework every 4 seconds, until cancelFirework().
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
    std::unordered_map<engine::Handle<engine::Material>, Look> unlockedLooks;  ///< of grey materials
};

}  // namespace client
