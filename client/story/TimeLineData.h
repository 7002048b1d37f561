#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

class AnimalPlayer;
class TimedItem;

/// Something that happens at its time in an act, see ActingManager: an element of "timeList" in the act's
/// table. Places are those of the map, of which 100 units are one of the scene.
class TimeLineData : public engine::Shared {
public:
    /// What "actType" says.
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
    /// Null for those that no class carries out.
    static std::shared_ptr<TimeLineData> makeOf(std::int32_t actType);

    /// The element of this number, from 1 on.
    void decodeConfig(const std::string& table, std::int32_t index);
    /// Nothing happens when whom it concerns isn't there.
    virtual void doAction() {}

    float startTime = 0;        ///< seconds since the act began; the table has milliseconds
    std::int64_t targetId = 0;  ///< whom it concerns; -1 is the player's own role

protected:
    /// What only this kind has in its element.
    virtual void read(const TimedItem& /*item*/) {}
    /// In the scene that is shown; null unless he can walk.
    static std::shared_ptr<AnimalPlayer> getAnimalPlayer(std::int64_t id);
};

/// Somebody comes, and goes again with the act.
class TimeLineCreateObject final : public TimeLineData {
public:
    void read(const TimedItem& item) override;
    void doAction() override;

    engine::Vector3 pos{};
    std::int32_t objId = 0;  ///< a row of "tb_monster"
    std::int32_t dir = 0;    ///< degrees
};

class TimeLineDisposeObj final : public TimeLineData {
public:
    void doAction() override;
};

class TimeLineMoveTo final : public TimeLineData {
public:
    void read(const TimedItem& item) override;
    void doAction() override;

    std::int32_t speed = 0;  ///< in a second; 0 is his own
    engine::Vector3 pos{};
};

/// He does something, see ThingPlayer::setAction().
class TimeLineSetAct final : public TimeLineData {
public:
    void read(const TimedItem& item) override;
    void doAction() override;

    std::int32_t action = 0;
    std::int32_t actTime = 0;  ///< how often; -1 for ever
    std::int32_t endAct = 0;
    std::string endActionName;
    std::string actionName;
};

/// An effect hangs on him, in place of the one of its type.
class TimeLineAddEffect final : public TimeLineData {
public:
    void read(const TimedItem& item) override;
    void doAction() override;

    std::string effectName;
    std::int32_t effectType = 0;  ///< a PlayerEffect's
};

class TimeLineRemoveEffect final : public TimeLineData {
public:
    void read(const TimedItem& item) override;
    void doAction() override;

    std::int32_t effectType = 0;
};

/// A row of "tb_effect" plays on him.
class TimeLinePlayEffect final : public TimeLineData {
public:
    void read(const TimedItem& item) override;
    void doAction() override;

    std::string effectName;
};

/// An effect before the camera, which `targetId` numbers.
class TimeLineAddCamEffect final : public TimeLineData {
public:
    void read(const TimedItem& item) override;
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
    void read(const TimedItem& item) override;
    void doAction() override;

    std::string winName;
    std::int32_t action = 0;  ///< a WinParam's
    std::int32_t tobjId = 0;  ///< for the window
};

/// The scripts know what happens.
class TimeLineLuaEvent final : public TimeLineData {
public:
    void read(const TimedItem& item) override;
    void doAction() override;

    std::string eventName;
};

class TimeLineEnd final : public TimeLineData {
public:
    void doAction() override;
};

}  // namespace client
