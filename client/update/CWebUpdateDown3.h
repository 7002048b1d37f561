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

class WebReqState;

/// Downloads the application package. If an earlier run of the client was interrupted, the download continues
/// where it stopped. AsyDownLoad() may be called only once, on the main thread. Any thread may ask for the
/// progress. At the end, one of the two callbacks is called, on any thread.
class CWebUpdateDown3 : public engine::Shared {
public:
    CWebUpdateDown3(engine::VoidCallback onComplete, engine::VoidCallback onError);
    ~CWebUpdateDown3() override;

    /// If an earlier run has left a part of another version, that part is deleted.
    void AsyDownLoad(const std::string& serverUrl, const std::string& localPath,
                     const std::string& packageVersion);

    /// Bytes that have arrived, and bytes of the whole package. total() is only valid if isTotalInit() is
    /// true.
    std::int64_t length() const { return _oldDownTotal + _length; }
    std::int64_t total() const { return _oldDownTotal + _total; }
    bool isTotalInit() const { return _total > 0; }

    /// Size of the buffer for received data, in bytes. The server's version file sets it.
    static inline std::atomic<std::int32_t> AppBufferSize = 4096;

private:
    void start();
    void ResponseCallback(engine::Download& response);
    void error(const std::string& reason);

    const engine::VoidCallback onComplete;
    const engine::VoidCallback onError;
    std::string address;
    std::unique_ptr<WebReqState> reqState;
    std::atomic<std::int64_t> _oldDownTotal = 0;  // bytes received by an earlier run
    std::atomic<std::int64_t> _length = 0;        // bytes received by the current request
    std::atomic<std::int64_t> _total = 0;         // bytes that the server has announced for this request
};

}  // namespace client
