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

    using Text = const std::string&;
    /// Receives the finished request, even if that has failed. Then the request's error() says why.
    using RequestCallback = engine::Callback<void(const std::shared_ptr<engine::WebRequest>&)>;

    void Get(Text url, const RequestCallback& actionResult);
    void DownloadFile(Text url, Text downloadFilePathAndName, const RequestCallback& actionResult);
    void Post(Text serverURL, std::vector<engine::FormPart> lstformData, const RequestCallback& actionResult);
    /// Sends the form encrypted, as the centre server expects it.
    void Post(Text serverURL, const engine::Json::Members& formData, const RequestCallback& actionResult);

    /// If the request has failed, GetTexture() and GetAssetBundle() call back with null.
    void GetTexture(Text url,
                    const engine::Callback<void(const engine::Handle<engine::Texture>&)>& actionResult);
    void GetAssetBundle(Text url,
                        const engine::Callback<void(const engine::Handle<engine::Bundle>&)>& actionResult);
    /// Doesn't call back if the request has failed or the answer isn't a sound.
    void GetAudioClip(Text url,
                      const engine::Callback<void(const engine::Handle<engine::AudioClip>&)>& actionResult);

    void UploadByPut(Text url, std::string contentBytes, const engine::Callback<void(bool)>& actionResult);

private:
    static engine::Routine finish(std::shared_ptr<engine::WebRequest> request, RequestCallback actionResult);

    static inline engine::Handle<C_MotorWebRequest> instance;
};

}  // namespace client
