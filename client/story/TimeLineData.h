#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

class AnimalPlayer;
class TimeListItem;

/// A timed action of an act, see ActingManager. The list "timeList" in the act's table has an element for
/// each action. Positions are in units of the map; 100 of them are one unit of the scene.
class TimeLineData : public engine::Shared {
public:
    /// The values of the field "actType".
    enum ActType : std::int32_t {
        JUMP_TO_TF = 1,
        JUMP_TO_POINT = 2,
        CREATE_OBJ = 3,
        DO_ACTION = 4,
        MOVE_TO = 5,
        END = 6,
        DISPOSE_OBJ = 7,
        SET_ACT = 8,
        LUA_EVENT = 9,
        OPEN_WIN = 10,
        ADD_CAM_EFFECT = 11,
        REMOVE_CAM_EFFECT = 12,
        ADD_EFFECT = 13,
        REMOVE_EFFECT = 14,
        DO_COLLECT = 15,
        PLAY_EFFECT = 16
    };
    /// Returns null if there is no class for this type.
    static std::shared_ptr<TimeLineData> makeByType(std::int32_t actType);

    /// Reads the action from the element `index` of "timeList", counted from 1.
    void decodeConfig(const std::string& table, std::int32_t index);
    /// Executes the action. Does nothing if the action needs the actor `targetId` and there is no such actor.
    virtual void doAction() {}

    float startTime = 0;        ///< seconds since the act began; the table has milliseconds
    std::int64_t targetId = 0;  ///< id of the actor; -1 is the player's own role

protected:
    /// Reads the fields that only actions of this type have.
    virtual void read(const TimeListItem& /*item*/) {}
    /// The actor with this id in the current scene; null if there is none, or if it can't walk.
    static std::shared_ptr<AnimalPlayer> getAnimalPlayer(std::int64_t id);
};

/// Adds an actor, who is removed at the end of the act.
class TimeLineCreateObject final : public TimeLineData {
public:
    void read(const TimeListItem& item) override;
    void doAction() override;

    engine::Vector3 pos{};
    std::int32_t objId = 0;  ///< id of a row of "tb_monster"
    std::int32_t dir = 0;    ///< direction in degrees
};

class TimeLineDisposeObj final : public TimeLineData {
public:
    void doAction() override;
};

class TimeLineMoveTo final : public TimeLineData {
public:
    void read(const TimeListItem& item) override;
    void doAction() override;

    std::int32_t speed = 0;  ///< units of the map per second; 0 leaves the speed as it is
    engine::Vector3 pos{};
};

/// Plays an action of the actor, see ThingPlayer::setAction().
class TimeLineSetAct final : public TimeLineData {
public:
    void read(const TimeListItem& item) override;
    void doAction() override;

    std::int32_t action = 0;
    std::int32_t actTime = 0;  ///< how often the action is played; -1: endlessly
    std::int32_t endAct = 0;
    std::string endActionName;
    std::string actionName;
};

/// Attaches an effect, a row of "tb_playerHanger", to the actor.
class TimeLineAddEffect final : public TimeLineData {
public:
    void read(const TimeListItem& item) override;
    void doAction() override;

    std::string effectName;
    std::int32_t effectType = 0;  ///< one of the types in PlayerEffect
};

class TimeLineRemoveEffect final : public TimeLineData {
public:
    void read(const TimeListItem& item) override;
    void doAction() override;

    std::int32_t effectType = 0;
};

/// Plays an effect, a row of "tb_effect", on the actor.
class TimeLinePlayEffect final : public TimeLineData {
public:
    void read(const TimeListItem& item) override;
    void doAction() override;

    std::string effectName;
};

/// Shows an effect in front of the camera. `targetId` is the id of the effect, with which
/// TimeLineRemoveCamEffect removes it.
class TimeLineAddCamEffect final : public TimeLineData {
public:
    void read(const TimeListItem& item) override;
    void doAction() override;

    engine::Vector3 pos{};  ///< in units of the scene
    std::string path;
    std::string modelName;
};

class TimeLineRemoveCamEffect final : public TimeLineData {
public:
    void doAction() override;
};

class TimeLineOpenWin final : public TimeLineData {
public:
    void read(const TimeListItem& item) override;
    void doAction() override;

    std::string winName;
    std::int32_t action = 0;  ///< one of the actions in WinParam
    std::int32_t tobjId = 0;  ///< an id that is passed to the window
};

/// Raises an event for the scripts.
class TimeLineLuaEvent final : public TimeLineData {
public:
    void read(const TimeListItem& item) override;
    void doAction() override;

    std::string eventName;
};

class TimeLineEnd final : public TimeLineData {
public:
    void doAction() override;
};

}  // namespace client
