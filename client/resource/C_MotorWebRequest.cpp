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

engine::Routine C_MotorWebRequest::callBackWhenDone(std::shared_ptr<WebRequest> request,
                                                    RequestCallback callback) {
    co_await request;
    callback(request);
}

void C_MotorWebRequest::Get(StringRef url, const RequestCallback& callback) {
    run(callBackWhenDone(WebRequest::get(url), callback));
}

void C_MotorWebRequest::DownloadFile(StringRef url, StringRef outputPath, const RequestCallback& callback) {
    run(callBackWhenDone(WebRequest::get(url, {.outputPath = outputPath}), callback));
}

void C_MotorWebRequest::Post(StringRef serverURL, std::vector<engine::FormPart> formParts,
                             const RequestCallback& callback) {
    run(callBackWhenDone(WebRequest::postMultipart(serverURL, std::move(formParts)), callback));
}

void C_MotorWebRequest::Post(StringRef serverURL, const engine::Json::Members& formData,
                             const RequestCallback& callback) {
    const engine::FormPart encryptedForm{"tokenstr",
                                         AESClass::randomKeyAndEncryContent(engine::Json(formData).write())};
    Post(serverURL, std::vector{encryptedForm}, callback);
}

void C_MotorWebRequest::GetTexture(
    StringRef url, const engine::Callback<void(const engine::Handle<engine::Texture>&)>& callback) {
    Get(url, [callback](const std::shared_ptr<WebRequest>& request) {
        callback(request->error().empty() ? &engine::Texture::fromBytes(request->bytes()) : nullptr);
    });
}

void C_MotorWebRequest::GetAssetBundle(
    StringRef url, const engine::Callback<void(const engine::Handle<engine::Bundle>&)>& callback) {
    Get(url, [callback](const std::shared_ptr<WebRequest>& request) {
        callback(request->error().empty() ? engine::Bundle::open(request->takeBytes()) : nullptr);
    });
}

void C_MotorWebRequest::GetAudioClip(
    StringRef url, const engine::Callback<void(const engine::Handle<engine::AudioClip>&)>& callback) {
    Get(url, [url, callback](const std::shared_ptr<WebRequest>& request) {
        if (request->error().empty()) callback(engine::AudioClip::fromBytes(url, request->takeBytes()));
    });
}

void C_MotorWebRequest::UploadByPut(StringRef url, std::string contentBytes,
                                    const engine::Callback<void(bool)>& callback) {
    run(callBackWhenDone(
        WebRequest::put(url, std::move(contentBytes)),
        [callback](const std::shared_ptr<WebRequest>& request) { callback(request->error().empty()); }));
}

}  // namespace client
