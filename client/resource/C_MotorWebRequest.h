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

/// Web requests in one call each, answered by a callback in a later frame. Nothing is logged and nothing
/// tried again. Main thread only.
class C_MotorWebRequest : public engine::Component {
public:
    /// Made on first use; outlives scenes.
    static C_MotorWebRequest& Instance();

    using Text = const std::string&;
    /// Gets the request also when that has failed: then its error() says why.
    using RequestCallback = engine::Callback<void(const std::shared_ptr<engine::WebRequest>&)>;

    void Get(Text url, const RequestCallback& actionResult);
    void DownloadFile(Text url, Text downloadFilePathAndName, const RequestCallback& actionResult);
    void Post(Text serverURL, std::vector<engine::FormPart> lstformData, const RequestCallback& actionResult);
    /// Enciphers the form as the centre server expects it.
    void Post(Text serverURL, const engine::Json::Members& formData, const RequestCallback& actionResult);

    /// These two call back with none when the request has failed.
    void GetTexture(Text url,
                    const engine::Callback<void(const engine::Handle<engine::Texture>&)>& actionResult);
    void GetAssetBundle(Text url,
                        const engine::Callback<void(const engine::Handle<engine::Bundle>&)>& actionResult);
    /// Doesn't call back when the request has failed or has brought no sound.
    void GetAudioClip(Text url,
                      const engine::Callback<void(const engine::Handle<engine::AudioClip>&)>& actionResult);

    void UploadByPut(Text url, std::string contentBytes, const engine::Callback<void(bool)>& actionResult);

private:
    static engine::Routine finish(std::shared_ptr<engine::WebRequest> request, RequestCallback actionResult);

    static inline engine::Handle<C_MotorWebRequest> instance;
};

}  // namespace client
