#pragma once

#include "client/resource/loader/Held.h"
#include "client/resource/loader/PreLoadManager.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace client {

class AnData;
class TimeLineData;

/// Plays acts: little scenes among the people of the world, during which the player only watches. Act 7 is
/// the table "act_7" of the scripts:
///
///     return {
///         preLoad = {{type = 1, resName = "/model/monster/moss_imp"}},  -- bundles that must be there first
///         timeList = {
///             {startTime = 0, actType = 3, targetId = 901, objId = 2001, pos = {300, 0, 0}, dir = 180},
///             {startTime = 500, actType = 5, targetId = 901, speed = 300, pos = {0, 0, 0}},
///             {startTime = 3000, actType = 6},
///         },
///     }
///
/// If the scripts have a function "c_startAct", it plays the act and calls endAct(). Otherwise ActingManager
/// runs the timed actions, see TimeLineData, and ends the act after the last one. Main thread only.
class ActingManager : public engine::Permanent {
public:
    static ActingManager& getInstance();

    /// Replaces an act that is still playing. Its actors and effects stay until the new act ends.
    /// GlobalVar::isActing is true from now on.
    void startAct(std::int32_t actId);
    /// Removes the actors and effects that were made for the act, then raises "FINISH_ACT" with its number.
    void endAct();
    /// The same without "FINISH_ACT", for a player who leaves the world.
    void dispose();
    /// True while timed actions are still to come. They need no server, so they go on without a connection.
    bool goesOn() const { return !timeList.empty(); }

    // What the end of the act removes or changes back.
    void addCreateThing(std::int64_t rid) { createThingList.push_back(rid); }
    void addCreateCamEffect(std::int32_t rid) { createCamEffectList.push_back(rid); }
    /// Until the end of the act.
    void changeSpeed(const std::shared_ptr<AnData>& actor, std::int32_t speed);

private:
    ActingManager() = default;

    std::string table() const { return "act_" + std::to_string(_curAct); }
    void decodeData();
    void doProload();
    void onDownloaded(LoadRequest& lr, const engine::Value& param);
    void onFailed(LoadRequest& lr);
    void markUnavailable(const PreLoadData& file);
    void checkAllLoadedStart();
    void doStart();

    void readTimeList();
    void playTimeList(float deltaTime);

    void stopPlaying();
    void clear();

    std::int32_t _curAct = 0;  ///< 0 is none
    bool hasStarted = false;
    std::vector<PreLoadData> preLoadList;
    /// The loaded files by their paths; empty for a file that can't be loaded.
    std::map<std::string, Held<LoadParam>> loadedDic;

    std::vector<std::int64_t> createThingList;
    std::vector<std::int32_t> createCamEffectList;
    struct Hurry {
        std::shared_ptr<AnData> actor;
        std::int32_t usual, inAct;
    };
    std::vector<Hurry> usualSpeeds;

    std::deque<std::shared_ptr<TimeLineData>> timeList;  ///< what is still to come, in its order
    double startedAt = 0;                                ///< game time
};

}  // namespace client
