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
    /// The request also when it failed: its error() tells.
    using RequestCallback = engine::Callback<void(const std::shared_ptr<engine::WebRequest>&)>;

    void Get(Text url, const RequestCallback& actionResult);
    void DownloadFile(Text url, Text downloadFilePathAndName, const RequestCallback& actionResult);
    void Post(Text serverURL, std::vector<engine::FormPart> lstformData, const RequestCallback& actionResult);
    /// Enciphered as the centre server wants it.
    void Post(Text serverURL, const engine::Json::Members& formData, const RequestCallback& actionResult);

    /// None when the request failed.
    void GetTexture(Text url,
                    const engine::Callback<void(const engine::Handle<engine::Texture>&)>& actionResult);
    void GetAssetBundle(Text url,
                        const engine::Callback<void(const engine::Handle<engine::Bundle>&)>& actionResult);
    /// Not called when the request failed, or when it brought no sound.
    void GetAudioClip(Text url,
                      const engine::Callback<void(const engine::Handle<engine::AudioClip>&)>& actionResult);

    void UploadByPut(Text url, std::string contentBytes, const engine::Callback<void(bool)>& actionResult);

private:
    static engine::Routine finish(std::shared_ptr<engine::WebRequest> request, RequestCallback actionResult);

    static inline engine::Handle<C_MotorWebRequest> instance;
};

}  // namespace client
