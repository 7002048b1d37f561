#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace client {

/// The record of a thing in a scene: what it is, where it stands and how it is shown. Scripts fill most
/// records, and ThingPlayer reads them. Derived classes read some of the values from tables.
class ThingData : public engine::Shared {
public:
    std::int64_t roleId = 0;  ///< id of the thing in the scene
    std::int64_t objId = 0;   ///< id of the thing's row in a table
    std::int32_t kind = 0;    ///< a constant of AnKind
    std::int32_t camp_id = 0;
    virtual const std::string& nickname() const { return _nickname; }
    /// If `name` has no value, a monster or a hero gets back the name from the table. Other things then have
    /// no name.
    virtual void nickname(std::optional<std::string> name) { _nickname = std::move(name).value_or(""); }
    virtual bool isBoss() const { return false; }

    std::int32_t scene_id = 0;
    float px = 0, py = 0, pz = 0;
    /// The direction in degrees.
    virtual float dir() const { return _dir; }
    void dir(float degrees) { _dir = degrees; }
    std::int32_t spd = 900;
    void resetSpd() { spd = 650; }

    // The model is the template modelName() in the bundle "/model/" + modelFolder() + srcCid(). Buildings,
    // rooms and effects have folders of their own.
    virtual const std::string& modelFolder() const { return emptyText; }
    virtual const std::string& srcCid() const { return emptyText; }
    virtual const std::string& modelSrc() const { return emptyText; }
    virtual const std::string& modelName() const { return emptyText; }
    virtual const std::string& defaultSrcCid() const { return emptyText; }
    virtual const std::string& defaultModelSrc() const { return emptyText; }
    virtual engine::Vector3 position() const { return {}; }  ///< the model's position relative to the thing
    virtual engine::Vector3 scale() const { return engine::Vector3(1); }
    virtual engine::Vector3 rot() const { return {}; }
    bool mustShow = false;  ///< loads the model even when the thing is out of view
    bool noDelay = false;   ///< shows the model as soon as it is loaded, without waiting for other models
    bool IsUI = false;      ///< the thing is shown in a window
    std::int32_t displayLayer = 0;
    std::int32_t defaultAction = 0;  ///< the first action, a constant of AnConst
    float aniSpeed = 1;

    // What is shown with the thing. PlayerData::uiShowState can hide all names and bars at once.
    virtual bool isShowName() const { return _isShowName && isUiShown(); }
    void isShowName(bool isShown) { _isShowName = isShown; }
    virtual bool isShowHpBar() const { return _isShowHpBar; }
    void isShowHpBar(bool isShown) { _isShowHpBar = isShown; }
    virtual bool showShadow() const { return _showShadow; }
    void showShadow(bool isShown) { _showShadow = isShown; }
    bool isShowBuffIcon = false;
    virtual float nameHight() const { return 0; }  ///< height of the name above the ground, at scale 1
    virtual std::string_view nameColor() const { return "[FFFFFF]"; }

    // How the thing reacts to clicks and fights.
    virtual bool canBeClick() const { return _canBeClick; }
    void canBeClick(bool isClickable) { _canBeClick = isClickable; }
    bool talkFaceTarget = true;  ///< the thing turns to a player who talks to it
    bool isFightData = false;
    std::int32_t fightPlayRecordId = -1;  ///< id of the fight in which the thing takes part; below 0: none
    bool canChangeDir() const { return fightPlayRecordId < 0; }
    virtual bool canBeAttacked() const { return true; }
    virtual bool isDead() const { return false; }
    /// The look of the damage numbers when this thing hits: a TextTweenDefine::FLY_TYPE_...
    virtual std::int32_t flyHurtType() const { return 0; }
    virtual std::int32_t checkBuffAction() const { return -1; }  ///< the action that a buff causes, or -1

    virtual std::int32_t volume() const { return 1; }
    // An empty text means no sound.
    virtual const std::string& deadSound() const { return emptyText; }
    virtual const std::string& strikeSound() const { return emptyText; }

    // Only scripts read these.
    std::int32_t colorId = 0;
    std::int32_t space_id = 0;
    std::int32_t fight_state = 0;
    std::int32_t cid = 0;
    std::int64_t online_time = 0;
    std::int64_t sub_id = 0;
    std::int32_t createDays = 0;  ///< days since the role was created

protected:
    static bool isUiShown();
    static inline const std::string emptyText;

private:
    std::string _nickname;
    float _dir = 0;
    bool _isShowName = true, _isShowHpBar = false, _showShadow = false, _canBeClick = true;
};

}  // namespace client
