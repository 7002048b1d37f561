#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace client {

/// The record of a thing in a scene: who it is, where it stands and how it shows. Scripts fill most of them,
/// and the thing's actor asks. Here every answer is the plain one; what derives from it looks into the
/// tables, the clothes or the fight.
class ThingData : public engine::Shared {
public:
    std::int64_t roleId = 0;  ///< its id in the scene
    std::int64_t objId = 0;   ///< its row in the tables
    std::int32_t kind = 0;    ///< an AnKind
    std::int32_t camp_id = 0;
    virtual const std::string& nickname() const { return _nickname; }
    /// None is the name that a table has for it, if there is one.
    virtual void nickname(std::optional<std::string> name) { _nickname = std::move(name).value_or(""); }
    virtual bool isBoss() const { return false; }

    // Where it is.
    std::int32_t scene_id = 0;
    float px = 0, py = 0, pz = 0;
    /// In degrees.
    virtual float dir() const { return _dir; }
    void dir(float degrees) { _dir = degrees; }
    std::int32_t spd = 900;
    void resetSpd() { spd = 650; }

    // Its model: "/model/", the folder with its "/", the bundle srcCid, and in there modelName.
    virtual const std::string& modelFolder() const { return noText; }
    virtual const std::string& srcCid() const { return noText; }
    virtual const std::string& modelSrc() const { return noText; }
    virtual const std::string& modelName() const { return noText; }
    virtual const std::string& defaultSrcCid() const { return noText; }
    virtual const std::string& defaultModelSrc() const { return noText; }
    virtual engine::Vector3 position() const { return {}; }  ///< within the thing
    virtual engine::Vector3 scale() const { return engine::Vector3(1); }
    virtual engine::Vector3 rot() const { return {}; }
    bool mustShow = false;  ///< also out of view
    bool noDelay = false;   ///< it shows as soon as it is loaded, past the queue
    bool IsUI = false;      ///< it stands in a window
    std::int32_t displayLayer = 0;
    std::int32_t defaultAction = 0;  ///< its first one, an AnConst
    float aniSpeed = 1;

    // What shows with it. Names and bars can be hidden for all at once, by PlayerData::uiShowState.
    virtual bool isShowName() const { return _isShowName && isUiShown(); }
    void isShowName(bool isShown) { _isShowName = isShown; }
    virtual bool isShowHpBar() const { return _isShowHpBar; }
    void isShowHpBar(bool isShown) { _isShowHpBar = isShown; }
    virtual bool showShadow() const { return _showShadow; }
    void showShadow(bool isShown) { _showShadow = isShown; }
    bool isShowBuffIcon = false;
    virtual float nameHight() const { return 0; }  ///< above its place, for a model of size 1
    virtual std::string_view nameColor() const { return "[FFFFFF]"; }

    // Clicks and fights.
    virtual bool canBeClick() const { return _canBeClick; }
    void canBeClick(bool can) { _canBeClick = can; }
    bool talkFaceTarget = true;  ///< it turns to whoever comes to talk
    bool isFightData = false;
    std::int32_t fightPlayRecordId = -1;  ///< below 0 outside of fights
    bool canChangeDir() const { return fightPlayRecordId < 0; }
    virtual bool canBeAttacked() const { return true; }
    virtual bool isDead() const { return false; }
    virtual std::int32_t flyHurtType() const { return 0; }       ///< how a hit on it shows
    virtual std::int32_t checkBuffAction() const { return -1; }  ///< what a buff makes it do; -1 is nothing

    virtual std::int32_t volume() const { return 1; }
    // Empty is silence.
    virtual const std::string& deadSound() const { return noText; }
    virtual const std::string& strikeSound() const { return noText; }

    // The scripts' own.
    std::int32_t colorId = 0;
    std::int32_t space_id = 0;
    std::int32_t fight_state = 0;
    std::int32_t cid = 0;
    std::int64_t online_time = 0;
    std::int64_t sub_id = 0;
    std::int32_t createDays = 0;  ///< since the role was made

protected:
    static bool isUiShown();
    static inline const std::string noText;

private:
    std::string _nickname;
    float _dir = 0;
    bool _isShowName = true, _isShowHpBar = false, _showShadow = false, _canBeClick = true;
};

}  // namespace client
