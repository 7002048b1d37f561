#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Shared.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace engine {
class Download;
}

namespace client {

class CWebUpdateVo;
class WebReqState;

/// Downloads one file into the local folder. If an earlier run of the client was interrupted, the download
/// continues where it stopped. AsyDownLoad() may be called only once, on the main thread. Afterwards, either
/// onComplete or onError is called. All callbacks run on background threads.
class CWebUpdateDown : public engine::Shared {
public:
    using Entry = std::shared_ptr<CWebUpdateVo>;
    using HttpCompleteDelegate = engine::Callback<void(const Entry& param)>;
    /// This callback gets the size of the latest chunk, and of all chunks so far, in bytes.
    using HttpProgressDelegate = engine::Callback<void(std::int64_t chunkSize, std::int64_t receivedSize)>;

    /// `limitSpeed` is in KB/s. Below 1, there is no limit.
    CWebUpdateDown(Entry paramObj, std::int32_t limitSpeed, HttpCompleteDelegate onComplete,
                   HttpCompleteDelegate onError, HttpProgressDelegate onProgress);
    ~CWebUpdateDown() override;

    void AsyDownLoad(const std::string& serverUrl, const std::string& localDir, std::int32_t timestamp);

    /// Size of the buffer for received data, in bytes. The server's version file sets it.
    static inline std::atomic<std::int32_t> BufferSize = 2048;

private:
    void StartDownLoad(const std::string& address);
    void ResponseCallback(engine::Download& response);
    void finish();
    void error(const std::string& reason);
    void throttle(double chunkMilliseconds) const;
    std::shared_ptr<CWebUpdateDown> self() {
        return std::static_pointer_cast<CWebUpdateDown>(shared_from_this());
    }

    const Entry paramObj;
    const double limitRateTime;  // shortest time between two chunks, in ms; 0 if the speed isn't limited
    const HttpCompleteDelegate onComplete;
    const HttpCompleteDelegate onError;
    const HttpProgressDelegate onProgress;
    std::string localPath;
    std::unique_ptr<WebReqState> reqState;
};

}  // namespace client
