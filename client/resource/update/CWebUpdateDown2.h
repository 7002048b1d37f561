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

/// Downloads one mandatory file into memory. Any thread may start it and any may ask how far it is. Exactly
/// one of onComplete and onError follows each start, on another thread.
class CWebUpdateDown2 : public engine::Shared {
public:
    using HttpCompleteDelegate = engine::Callback<void(const std::shared_ptr<CWebUpdateDown2>&)>;

    /// `onReceived` comes before onComplete: the line is free, but the bytes are still to be checked. A file
    /// that isn't what the list promises is a failure like any other.
    CWebUpdateDown2(std::string url, std::shared_ptr<CWebUpdateVo> param, HttpCompleteDelegate onReceived,
                    HttpCompleteDelegate onComplete, HttpCompleteDelegate onError)
        : url(std::move(url)),
          param(std::move(param)),
          onReceived(std::move(onReceived)),
          onComplete(std::move(onComplete)),
          onError(std::move(onError)) {}

    /// Again after a failure. What is good of the bytes needn't come again.
    void AsyDownLoad();

    /// Up to the size in the list. Never goes back, also when something has to come again.
    std::int64_t curSize() const;

    const std::string url;
    const std::shared_ptr<CWebUpdateVo> param;
    std::string stream;  ///< the file, once it is complete

private:
    /// A run that ended suddenly has stored files that its list doesn't tell of.
    bool takeStored();
    void request();
    void ResponseCallback(engine::Download& answer);
    void finish();
    void error(const std::string& reason);

    const HttpCompleteDelegate onReceived;
    const HttpCompleteDelegate onComplete;
    const HttpCompleteDelegate onError;
    std::atomic<std::int64_t> loadedSize = 0;
    bool hasLooked = false;
};

}  // namespace client
