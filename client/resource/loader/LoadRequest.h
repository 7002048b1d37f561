#pragma once

#include "client/resource/UrlStruct.h"
#include "engine/core/Callback.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace engine {
class WebRequest;
}

namespace client {

class CWebUpdateVo;
class LoadParam;
class LoadRequest;

/// The file is there: take it from the loader by this request, which tells the path.
using DownCompleteDelegate = engine::Callback<void(LoadRequest& param, const engine::Value& paramObj)>;
/// It failed. The loader tries again by itself; each new failure is told, too.
using ErrorDelegate = engine::Callback<void(LoadRequest& request)>;
/// How much has arrived, from 0 to 1.
using ProcessDelegate = engine::Callback<void(LoadRequest& request, float processValue)>;

/// One caller who waits for a path.
struct Requester {
    DownCompleteDelegate completeFun = {};
    ErrorDelegate errorFun = {};
    ProcessDelegate processFun = {};
    engine::Value customParam = {};
    std::shared_ptr<LoadRequest> loadRes = {};  ///< for LoadCallBackData alone
};

/// One load of one path: finds out where its newest copy lies, fetches it, makes its holder, and tells those
/// who wait for it. LoadManager starts it, asks it once a frame, and may start it again after a failure.
class LoadRequest : public engine::Shared {
public:
    /// Seconds without a further byte until a load fails; of game time, so that it waits while the game
    /// stands still.
    static inline float TIME_OUT = 30;

    LoadRequest(std::string url, std::int32_t type, std::int32_t priority, bool isReal,
                std::int32_t timestamp);

    /// The path below the resource root, or a full address.
    const std::string& url() const { return _url; }
    /// The full address, settled when it is first needed, and anew for each try.
    const std::string& requestURl();
    const std::shared_ptr<engine::WebRequest>& wwwObj() const { return _wwwObj; }
    void keepTime(float seconds) { _keepTime = seconds; }

    const std::int32_t fileType;
    const std::int32_t priority;
    bool isTimeOut = false;
    bool isThrowError = true;           ///< a failed download is worth a line in the log
    std::optional<float> timeOut = {};  ///< in place of TIME_OUT
    /// See LoadOptions.
    std::optional<std::int64_t> mostBytes = {};

    // Who waits, in the order in which they joined.
    void AddRequester(const DownCompleteDelegate& completeFun, const engine::Value& customParam = {},
                      const ErrorDelegate& errorFun = {}, const ProcessDelegate& proFun = {});
    bool hasCompleteFun(const DownCompleteDelegate& completeFun) const;
    /// The first one with this callback. Tells whether nobody waits any more.
    bool DelRequester(const DownCompleteDelegate& completeFun);
    void CopyRequester(const LoadRequest& src);
    std::int32_t getRequestListCount() const { return static_cast<std::int32_t>(requestersList.size()); }

    void startLoad();
    enum State { running = 0, finished = 1, failed = 2 };
    State Check();

    /// These tell everybody who waits. A callback may let others join or leave meanwhile. Whoever was told of
    /// a failure goes on waiting; the completion comes once.
    void ErrorCallBack();
    void ProcessCallBack();
    /// False when the real time has passed `loadStartTime` before everybody was told.
    bool CompleteCallBack(double loadStartTime);

    /// Stops the download.
    void clear();

    /// Once it is finished; none in an answer from the cache.
    const std::shared_ptr<LoadParam>& getResource() const { return _param; }
    /// Nothing of it is being decoded.
    bool isAsyncComplete() const;

private:
    enum { LOAD_NORMAL = 0, LOAD_ZIP = 1 };

    /// From wherever `_realUrl` leads.
    void fetch();
    std::shared_ptr<engine::WebRequest> getLoadHandler(std::int32_t t, const std::string& rurl);
    State checkZip();
    State checkWww();
    State fail(std::string_view reason) const;
    bool checkTimeOut(std::string_view message);
    /// Without its sprites a box or the login has nothing to press, and those of the package would do.
    bool keepsThePlayerWaiting() const;

    bool isLocal() const { return !_isReal && _us.type == 1; }
    /// It is compared with the lists before it is used.
    bool mustBePublished() const;
    bool isPublished() const;
    /// The lists don't know it so, wherever it came from.
    State onUnpublished();
    /// The local copy is gone.
    State readElsewhere();
    State startAnew();
    void saveToSd();
    void genResource();
    std::shared_ptr<LoadParam> genLoadParam() const;
    void dropHalfMade();

    void onZipLoaded(LoadRequest& lr, const engine::Value& o);
    void onZipLoadedError(LoadRequest& request);

    std::string _url;
    bool _isReal;
    std::int32_t _timestamp;
    UrlStruct _us;
    std::string _realUrl;
    double startTime = 0;
    float arrived = 0;  // of the file by then
    float _keepTime = 2;

    std::map<std::uint64_t, Requester> requestersList;  // by a number that grows with each who joins anywhere

    std::int32_t loadFromType = LOAD_NORMAL;
    bool isBackLoad = false;  // from the content server
    std::shared_ptr<engine::WebRequest> _wwwObj;
    std::string videoFile;  // where a video lands that is too large for the memory
    std::optional<std::string> zipBytes;
    std::shared_ptr<LoadParam> _param;
    bool isFinished = false;
};

}  // namespace client
