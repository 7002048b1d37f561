#pragma once

#include "client/resource/loader/HeldFile.h"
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

/// Plays acts. An act is a short scene with actors in the game world, which the player only watches. Act 7 is
/// the Lua table "act_7":
///
///     return {
///         preLoad = {{type = 1, resName = "/model/monster/moss_imp"}},  -- bundles to load first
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

    /// Sets GlobalVar::isActing and starts an act. If another act is still playing, it is replaced, but its
    /// actors and effects stay until the new act ends.
    void startAct(std::int32_t actId);
    /// Removes the actors and effects that were created for the act, then raises the event "FINISH_ACT" with
    /// the act's id.
    void endAct();
    /// Ends the act like endAct(), but without "FINISH_ACT". Called when the player leaves the game world.
    void dispose();
    /// An act with pending actions continues even if the connection to the server is lost.
    bool hasPendingActions() const { return !timeList.empty(); }

    // The actors and effects with these ids are removed at the end of the act.
    void addCreateThing(std::int64_t thingId) { createThingList.push_back(thingId); }
    void addCreateCamEffect(std::int32_t effectId) { createCamEffectList.push_back(effectId); }
    /// Changes the speed of an actor until the end of the act.
    void changeActorSpeed(const std::shared_ptr<AnData>& actor, std::int32_t speed);

private:
    ActingManager() = default;

    std::string actTableName() const { return "act_" + std::to_string(_curAct); }
    void decodeData();
    void doProload();
    void onDownloaded(LoadRequest& request, const engine::Value& param);
    void onDownloadFailed(LoadRequest& request);
    void markUnavailable(const PreLoadData& file);
    void checkAllLoadedStart();
    void doStart();

    void readTimedActions();
    void runTimedActions(float deltaTime);

    void stopPlaying();
    void cleanUpAct();

    std::int32_t _curAct = 0;  ///< id of the act that is playing; 0: none
    bool hasActStarted = false;
    std::vector<PreLoadData> preLoadList;
    /// The loaded files by their paths. The value is empty if the file can't be loaded.
    std::map<std::string, HeldFile<LoadParam>> loadedDic;

    std::vector<std::int64_t> createThingList;
    std::vector<std::int32_t> createCamEffectList;
    struct SpeedChange {
        std::shared_ptr<AnData> actor;
        std::int32_t usualSpeed, speedInAct;
    };
    std::vector<SpeedChange> changedSpeeds;

    /// The actions that are still to be played, in the order of their times.
    std::deque<std::shared_ptr<TimeLineData>> timeList;
    double actStartTime = 0;  ///< game time at the start of the act
};

}  // namespace client
