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

/// Called when a file is loaded. LoadManager::getResource() returns the file for this request.
using DownCompleteDelegate = engine::Callback<void(LoadRequest& param, const engine::Value& paramObj)>;
/// Called each time a load has failed. LoadManager tries it again automatically.
using ErrorDelegate = engine::Callback<void(LoadRequest& request)>;
/// Called while a file is loading, with the portion that has arrived, from 0 to 1.
using ProcessDelegate = engine::Callback<void(LoadRequest& request, float processValue)>;

/// One caller who waits for a file.
struct Requester {
    DownCompleteDelegate completeFun = {};
    ErrorDelegate errorFun = {};
    ProcessDelegate processFun = {};
    engine::Value customParam = {};
    std::shared_ptr<LoadRequest> loadRes = {};  ///< only used by LoadCallBackData
};

/// Loads the file of one path: finds its newest copy, fetches it, decodes it into a LoadParam and calls back
/// all callers who wait for it. LoadManager starts the request, calls Check() in each frame, and may start
/// the request again after a failure.
class LoadRequest : public engine::Shared {
public:
    /// A load fails if WebRequest::progress() hasn't grown for this many seconds. They are measured in game
    /// time, which stops when the game is paused.
    static inline float TIME_OUT = 30;

    LoadRequest(std::string url, std::int32_t type, std::int32_t priority, bool isReal,
                std::int32_t timestamp);

    /// The path below the resource root, or a full address.
    const std::string& url() const { return _url; }
    /// The full address of the file. It is determined at the first call of each try.
    const std::string& requestURl();
    const std::shared_ptr<engine::WebRequest>& wwwObj() const { return _wwwObj; }
    void keepTime(float seconds) { _keepTime = seconds; }

    const std::int32_t fileType;
    const std::int32_t priority;
    bool isTimeOut = false;
    bool isThrowError = true;           ///< whether a failed download is logged; a timeout always is
    std::optional<float> timeOut = {};  ///< if set, replaces TIME_OUT
    /// Maximum size of the file in bytes, see LoadOptions.
    std::optional<std::int64_t> maxBytes = {};

    // The callers who wait for the file.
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

    /// These functions call back all callers who wait for the file. Callers may join or leave during the
    /// callbacks. After a failure they wait for the next try, after a success they are removed.
    void ErrorCallBack();
    void ProcessCallBack();
    /// Returns false as soon as the real time is later than `deadline`. The next call goes on with the other
    /// callers.
    bool CompleteCallBack(double deadline);

    /// Stops the download.
    void clear();

    /// The loaded file, when this request is finished. Null if LoadManager already had the file in its cache.
    const std::shared_ptr<LoadParam>& getResource() const { return _param; }
    /// False while the file is being decoded.
    bool isAsyncComplete() const;

private:
    enum { LOAD_NORMAL = 0, LOAD_ZIP = 1 };

    /// Starts to load from the address in `_realUrl`.
    void fetch();
    std::shared_ptr<engine::WebRequest> getLoadHandler(std::int32_t type, const std::string& address);
    State checkArchiveLoad();
    State checkWebRequest();
    State fail(std::string_view reason) const;
    bool checkTimeOut(std::string_view message);
    /// Whether the player waits for a download that doesn't advance, although the package has the file, too.
    bool keepsThePlayerWaiting() const;

    bool loadsFromLocalFolder() const { return !_isReal && _us.type == 1; }
    /// Whether the file's digest must be compared with the file lists before the file is used.
    bool needsDigestCheck() const;
    /// Whether the file's digest is the published one. Also moves a downloaded video from its temporary file
    /// into the local folder, or deletes it.
    bool acceptIfDigestMatches() const;
    /// Tries another copy, or fails.
    State onDigestMismatch();
    /// Called if a damaged file was deleted from the local folder.
    State loadFromElsewhere();
    State restart();
    void saveToSd();
    void genResource();
    std::shared_ptr<LoadParam> genLoadParam() const;
    void discardPartialResult();

    void onZipLoaded(LoadRequest& request, const engine::Value& customParam);
    void onZipLoadedError(LoadRequest& request);

    std::string _url;
    bool _isReal;
    std::int32_t _timestamp;
    UrlStruct _us;
    std::string _realUrl;
    double startTime = 0;
    float arrivedFraction = 0;  // whenever it grows, startTime is set again
    float _keepTime = 2;

    // The callers, by a number that increases with each caller of any request. So they stay in the order in
    // which they joined, even if CopyRequester() adds the callers of another request.
    std::map<std::uint64_t, Requester> requestersList;

    std::int32_t loadFromType = LOAD_NORMAL;
    bool isBackLoad = false;  // loads from the content server
    std::shared_ptr<engine::WebRequest> _wwwObj;
    std::string videoDownloadPath;  // temporary path of a video that is downloaded into a file; else empty
    std::optional<std::string> zipBytes;
    std::shared_ptr<LoadParam> _param;
    bool isFinished = false;
};

}  // namespace client
