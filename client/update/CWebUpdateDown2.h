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

/// Downloads one mandatory file into the local folder, going on where an earlier run or an earlier try was
/// cut off. Any thread may start it and any may ask how far it is. Exactly one of onComplete and onError
/// follows each start, on another thread.
class CWebUpdateDown2 : public engine::Shared {
public:
    using HttpCompleteDelegate = engine::Callback<void(const std::shared_ptr<CWebUpdateDown2>&)>;

    /// `onReceived` comes before onComplete: all bytes have arrived, so another download can start, but they
    /// aren't checked yet. A file that isn't what the list promises is a failure like any other.
    CWebUpdateDown2(std::string url, std::shared_ptr<CWebUpdateVo> param, HttpCompleteDelegate onReceived,
                    HttpCompleteDelegate onComplete, HttpCompleteDelegate onError);
    ~CWebUpdateDown2() override;

    /// May be called again after a failure. Bytes that are good aren't downloaded again.
    void AsyDownLoad();

    /// Bytes that have arrived, up to the size in the list. Never decreases, even if some must come again.
    std::int64_t curSize() const;

    const std::string url;
    const std::shared_ptr<CWebUpdateVo> param;
    bool hasTimedOut = false;  ///< the last try has ended with a timeout

private:
    void StartDownLoad();
    void ResponseCallback(engine::Download& answer);
    void finish();
    void error(const std::string& reason);
    std::shared_ptr<CWebUpdateDown2> self() {
        return std::static_pointer_cast<CWebUpdateDown2>(shared_from_this());
    }

    const HttpCompleteDelegate onReceived;
    const HttpCompleteDelegate onComplete;
    const HttpCompleteDelegate onError;
    std::unique_ptr<WebReqState> reqState;
    std::atomic<std::int64_t> loadedSize = 0;
};

}  // namespace client
