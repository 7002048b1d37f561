#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Json.h"
#include "engine/net/WebRequest.h"
#include "engine/scene/Component.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class AudioClip;
class Bundle;
class Texture;
}  // namespace engine

namespace client {

/// Sends web requests. Each function calls back in a later frame, when the answer is complete. Failures
/// aren't logged, and failed requests aren't repeated. Main thread only.
class C_MotorWebRequest : public engine::Component {
public:
    /// Created at the first call. Stays alive when the scene changes.
    static C_MotorWebRequest& Instance();

    using StringRef = const std::string&;
    /// Receives the finished request, even if that has failed. Then the request's error() says why.
    using RequestCallback = engine::Callback<void(const std::shared_ptr<engine::WebRequest>&)>;

    void Get(StringRef url, const RequestCallback& callback);
    void DownloadFile(StringRef url, StringRef outputPath, const RequestCallback& callback);
    void Post(StringRef serverURL, std::vector<engine::FormPart> formParts, const RequestCallback& callback);
    /// Sends the form encrypted, as the centre server expects it.
    void Post(StringRef serverURL, const engine::Json::Members& formData, const RequestCallback& callback);

    /// If the request has failed, GetTexture() and GetAssetBundle() call back with null.
    void GetTexture(StringRef url,
                    const engine::Callback<void(const engine::Handle<engine::Texture>&)>& callback);
    void GetAssetBundle(StringRef url,
                        const engine::Callback<void(const engine::Handle<engine::Bundle>&)>& callback);
    /// Doesn't call back if the request has failed or the answer isn't a sound.
    void GetAudioClip(StringRef url,
                      const engine::Callback<void(const engine::Handle<engine::AudioClip>&)>& callback);

    void UploadByPut(StringRef url, std::string contentBytes, const engine::Callback<void(bool)>& callback);

private:
    static engine::Routine callBackWhenDone(std::shared_ptr<engine::WebRequest> request,
                                            RequestCallback callback);

    static inline engine::Handle<C_MotorWebRequest> instance;
};

}  // namespace client
