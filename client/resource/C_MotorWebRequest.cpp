#include "client/resource/C_MotorWebRequest.h"

#include "client/core/crypto/AESClass.h"
#include "engine/assets/Bundle.h"
#include "engine/audio/AudioClip.h"
#include "engine/scene/SceneObject.h"

#include <utility>

namespace client {

using engine::WebRequest;

C_MotorWebRequest& C_MotorWebRequest::Instance() {
    if (!instance) {
        engine::SceneObject& object = engine::SceneObject::make("C_MotorWebRequest");
        object.survivesSceneChange = true;
        instance = object.add<C_MotorWebRequest>();
    }
    return *instance;
}

engine::Routine C_MotorWebRequest::finish(std::shared_ptr<WebRequest> request, RequestCallback actionResult) {
    co_await request;
    actionResult(request);
}

void C_MotorWebRequest::Get(Text url, const RequestCallback& actionResult) {
    run(finish(WebRequest::get(url), actionResult));
}

void C_MotorWebRequest::DownloadFile(Text url, Text downloadFilePathAndName,
                                     const RequestCallback& actionResult) {
    run(finish(WebRequest::get(url, {.outputPath = downloadFilePathAndName}), actionResult));
}

void C_MotorWebRequest::Post(Text serverURL, std::vector<engine::FormPart> lstformData,
                             const RequestCallback& actionResult) {
    run(finish(WebRequest::postMultipart(serverURL, std::move(lstformData)), actionResult));
}

void C_MotorWebRequest::Post(Text serverURL, const engine::Json::Members& formData,
                             const RequestCallback& actionResult) {
    const engine::FormPart token{"tokenstr",
                                 AESClass::randomKeyAndEncryContent(engine::Json(formData).write())};
    Post(serverURL, std::vector{token}, actionResult);
}

void C_MotorWebRequest::GetTexture(
    Text url, const engine::Callback<void(const engine::Handle<engine::Texture>&)>& actionResult) {
    Get(url, [actionResult](const std::shared_ptr<WebRequest>& request) {
        actionResult(request->error().empty() ? &engine::Texture::fromBytes(request->bytes()) : nullptr);
    });
}

void C_MotorWebRequest::GetAssetBundle(
    Text url, const engine::Callback<void(const engine::Handle<engine::Bundle>&)>& actionResult) {
    Get(url, [actionResult](const std::shared_ptr<WebRequest>& request) {
        actionResult(request->error().empty() ? engine::Bundle::open(request->takeBytes()) : nullptr);
    });
}

void C_MotorWebRequest::GetAudioClip(
    Text url, const engine::Callback<void(const engine::Handle<engine::AudioClip>&)>& actionResult) {
    Get(url, [url, actionResult](const std::shared_ptr<WebRequest>& request) {
        if (request->error().empty()) actionResult(engine::AudioClip::fromBytes(url, request->takeBytes()));
    });
}

void C_MotorWebRequest::UploadByPut(Text url, std::string contentBytes,
                                    const engine::Callback<void(bool)>& actionResult) {
    run(finish(WebRequest::put(url, std::move(contentBytes)),
               [actionResult](const std::shared_ptr<WebRequest>& request) {
                   actionResult(request->error().empty());
               }));
}

}  // namespace client
