#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Shared.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>

namespace engine {
class Download;
}

namespace client {

class CWebUpdateVo;
class WebReqState;

/// Downloads one mandatory file into the local folder. If an earlier try or an earlier run of the client was
/// interrupted, the download continues where it stopped. Any thread may start the download and ask for its
/// progress. After each start, either onComplete or onError is called, on another thread.
class CWebUpdateDown2 : public engine::Shared {
public:
    using HttpCompleteDelegate = engine::Callback<void(const std::shared_ptr<CWebUpdateDown2>&)>;

    /// `onAllBytesReceived` is called before onComplete, when all bytes have arrived but aren't checked yet.
    /// The caller can then start another download. If the check finds a wrong file, onError is called. If an
    /// earlier run has received all bytes, `onAllBytesReceived` isn't called.
    CWebUpdateDown2(std::string url, std::shared_ptr<CWebUpdateVo> param,
                    HttpCompleteDelegate onAllBytesReceived, HttpCompleteDelegate onComplete,
                    HttpCompleteDelegate onError);
    ~CWebUpdateDown2() override;

    /// May be called again after a failure.
    void AsyDownLoad();

    /// Bytes that have arrived, at most the size in the list of files. Never decreases, even if some bytes
    /// must be downloaded again.
    std::int64_t curSize() const;

    const std::string url;
    const std::shared_ptr<CWebUpdateVo> param;
    bool hasTimedOut = false;  ///< true if the latest attempt has timed out

private:
    void StartDownLoad();
    void ResponseCallback(engine::Download& response);
    void finish();
    void error(const std::string& reason);
    std::shared_ptr<CWebUpdateDown2> self() {
        return std::static_pointer_cast<CWebUpdateDown2>(shared_from_this());
    }

    const HttpCompleteDelegate onAllBytesReceived;
    const HttpCompleteDelegate onComplete;
    const HttpCompleteDelegate onError;
    std::unique_ptr<WebReqState> reqState;
    std::atomic<std::int64_t> loadedSize = 0;
};

}  // namespace client
