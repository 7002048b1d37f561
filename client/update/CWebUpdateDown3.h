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

/// Downloads the application package, going on where an earlier run was cut off. Started once, by the main
/// thread; any thread may ask how far it is. Exactly one of the callbacks follows, on any thread.
class CWebUpdateDown3 : public engine::Shared {
public:
    CWebUpdateDown3(engine::VoidCallback onComplete, engine::VoidCallback onError);
    ~CWebUpdateDown3() override;

    /// `md5` is the version of the package. A part of another version from an earlier run is deleted.
    void AsyDownLoad(const std::string& serverUrl, const std::string& localUrl, const std::string& md5);

    /// Bytes that have arrived, and of the whole package once isTotalInit().
    std::int64_t length() const { return _oldDownTotal + _length; }
    std::int64_t total() const { return _oldDownTotal + _total; }
    bool isTotalInit() const { return _total > 0; }

    /// Bytes read and written at once; the server's version file sets it.
    static inline std::atomic<std::int32_t> AppBufferSize = 4096;

private:
    void start();
    void ResponseCallback(engine::Download& answer);
    void error(const std::string& reason);

    const engine::VoidCallback onComplete;
    const engine::VoidCallback onError;
    std::string address;
    std::unique_ptr<WebReqState> reqState;
    std::atomic<std::int64_t> _oldDownTotal = 0;  // from an earlier run
    std::atomic<std::int64_t> _length = 0;        // by this request
    std::atomic<std::int64_t> _total = 0;         // promised for this request
};

}  // namespace client
