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

/// A building in a town. The scripts draw its name and the signs above it.
class ConstructionPlayer final : public ThingPlayer {
public:
    using ThingPlayer::ThingPlayer;
    void dispose() override;

    /// The building's record. Null if the record isn't a StructureData.
    std::shared_ptr<StructureData> sData() const;

    /// Reacts to a click. `clickObjName` is "erectSpr" or "eventSpr" if the player has clicked a sign above
    /// the building, otherwise the building's id.
    void showClickInfo(const std::string& clickObjName) const;
    void refreshHeadShowInfo() const { callLuaFunIfNameShown("refreshHeadShowInfo"); }
    void showEventInfo() const { callLuaFunIfNameShown("showEventInfo"); }

    /// A building that the player can't use is locked: grey and without light.
    void setIsLock(bool isLocked);
    /// Sets the colour `property`, like "_EmissionColor", of the visible parts called targetName inside the
    /// part objName. If targetName is empty, objName itself gets the colour. `rgb` goes from 0 to 255. The
    /// colour stays when the building is unlocked.
    void setPartColour(const char* property, const std::string& objName, const std::string& targetName,
                       const engine::Vector3& rgb);

    /// Shows a firework every 4 seconds, until cancelFirework().
    void playFirework();
    void cancelFirework();
    void doFirework(float seconds = 0);

    std::string getBodyUrl() const override;
    void loadBodyComplete() override;

private:
    std::string getLuaTableStr() const override { return "ConstructionPlayer"; }
    void initData(const std::shared_ptr<ThingData>& record) override;
    void initBody() override;
    void callLuaFunIfNameShown(const char* function) const;
    void setShowIsLockInTransform(const engine::SceneObject& part, bool isLocked);

    bool _isLock = false;
    using ColoursByProperty = std::map<std::string, engine::Vector4>;
    /// The colours that the grey materials of a locked building had before.
    std::unordered_map<engine::Handle<engine::Material>, ColoursByProperty> coloursBeforeLock;
};

}  // namespace client
