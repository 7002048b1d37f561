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

/// Called when the file is loaded. LoadManager::getResource() returns it for this request.
using DownCompleteDelegate = engine::Callback<void(LoadRequest& param, const engine::Value& paramObj)>;
/// Called after each failure. The loader tries again automatically.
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

/// Loads one path: finds its newest copy, fetches it, decodes it into a LoadParam and calls back those who
/// wait for it. LoadManager starts it, calls Check() in each tick, and may start it again after a failure.
class LoadRequest : public engine::Shared {
public:
    /// Seconds without a further byte after which a load fails. They are game time, which stops when the game
    /// is paused.
    static inline float TIME_OUT = 30;

    LoadRequest(std::string url, std::int32_t type, std::int32_t priority, bool isReal,
                std::int32_t timestamp);

    /// The path below the resource root, or a full address.
    const std::string& url() const { return _url; }
    /// The full address. It is determined when it is first needed, and again for each try.
    const std::string& requestURl();
    const std::shared_ptr<engine::WebRequest>& wwwObj() const { return _wwwObj; }
    void keepTime(float seconds) { _keepTime = seconds; }

    const std::int32_t fileType;
    const std::int32_t priority;
    bool isTimeOut = false;
    bool isThrowError = true;           ///< log it when the download fails
    std::optional<float> timeOut = {};  ///< in place of TIME_OUT
    /// See LoadOptions.
    std::optional<std::int64_t> mostBytes = {};

    // The callers who wait, in the order in which they joined.
    void AddRequester(const DownCompleteDelegate& completeFun, const engine::Value& customParam = {},
                      const ErrorDelegate& errorFun = {}, const ProcessDelegate& proFun = {});
    bool hasCompleteFun(const DownCompleteDelegate& completeFun) const;
    /// Removes the first caller with this callback. Returns whether nobody waits any more.
    bool DelRequester(const DownCompleteDelegate& completeFun);
    void CopyRequester(const LoadRequest& src);
    std::int32_t getRequestListCount() const { return static_cast<std::int32_t>(requestersList.size()); }

    void startLoad();
    enum State { running = 0, finished = 1, failed = 2 };
    State Check();

    /// These call back everybody who waits. Callers may join or leave meanwhile. After a failure they go on
    /// waiting; after the completion they are removed.
    void ErrorCallBack();
    void ProcessCallBack();
    /// Stops and returns false when the real time has passed `loadStartTime`.
    bool CompleteCallBack(double loadStartTime);

    /// Stops the download.
    void clear();

    /// The loaded file, once it is finished. None when the answer comes from the cache.
    const std::shared_ptr<LoadParam>& getResource() const { return _param; }
    /// Whether nothing is being decoded.
    bool isAsyncComplete() const;

private:
    enum { LOAD_NORMAL = 0, LOAD_ZIP = 1 };

    /// Starts to load from the address in `_realUrl`.
    void fetch();
    std::shared_ptr<engine::WebRequest> getLoadHandler(std::int32_t t, const std::string& rurl);
    State checkZip();
    State checkWww();
    State fail(std::string_view reason) const;
    bool checkTimeOut(std::string_view message);
    /// Whether the player waits for a file that is stuck on the way and that the package has, too.
    bool keepsThePlayerWaiting() const;

    bool isLocal() const { return !_isReal && _us.type == 1; }
    /// Whether the file is compared with the lists before it is used.
    bool mustBePublished() const;
    bool isPublished() const;
    /// For a file that isn't the published one: tries another copy, or fails.
    State onUnpublished();
    /// For a local copy that was deleted: loads the file from elsewhere.
    State readElsewhere();
    State startAnew();
    void saveToSd();
    void genResource();
    std::shared_ptr<LoadParam> genLoadParam() const;
    void discardPartialResult();

    void onZipLoaded(LoadRequest& lr, const engine::Value& o);
    void onZipLoadedError(LoadRequest& request);

    std::string _url;
    bool _isReal;
    std::int32_t _timestamp;
    UrlStruct _us;
    std::string _realUrl;
    double startTime = 0;
    float arrived = 0;  // portion of the file that was there at startTime
    float _keepTime = 2;

    std::map<std::uint64_t, Requester> requestersList;  // numbered by order of joining, across all requests

    std::int32_t loadFromType = LOAD_NORMAL;
    bool isBackLoad = false;  // from the content server
    std::shared_ptr<engine::WebRequest> _wwwObj;
    std::string videoFile;  // the file for a video that is too large for the memory
    std::optional<std::string> zipBytes;
    std::shared_ptr<LoadParam> _param;
    bool isFinished = false;
};

}  // namespace client
