#include "client/resource/UploadManager.h"

#include "client/core/Deployment.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/ServerConfig.h"
#include "client/core/crypto/AESClass.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/resource/UpdateRequest.h"
#include "client/resource/ZipManager.h"
#include "engine/app/Files.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/net/WebRequest.h"

#include <algorithm>

namespace client {
namespace {

using engine::FormPart;
using engine::WebRequest;

constexpr float secondsBetweenAnswerChecks = 0.1f;

/// Limits the size of answers. Otherwise an attacker who answers in place of the centre server could fill the
/// memory: parsed JSON can take twenty times as much memory as its text.
const engine::WebRequestOptions webOptionsWithSizeLimit{.maxBytes = ZipManager::maxBytes};

/// Signs an upload. The centre server has the same salt, and computes the same digest to check the upload.
std::string getSign(const std::string& roleId, const std::string& time) {
    return engine::toHex(engine::md5(roleId + time + Deployment::getInstance().uploadSalt));
}

}  // namespace

UploadManager& UploadManager::getInstance() {
    static UploadManager& instance = *new UploadManager;
    return instance;
}

void UploadManager::uploadPhpPost(const std::string& uploadUrl, engine::Json::Members formData,
                                  const PhpPostCompleteCallBack& completeFun,
                                  const PhpPostErrorCallBack& errorFun, const engine::Value& customParam) {
    if (responseByGZip) {
        if (formData.contains("gzencode"))
            throw engine::ArgumentError("the form for {} has the field \"gzencode\" already", uploadUrl);
        formData.set("gzencode", 1);
    }
    uploadPhpPost(uploadUrl, AESClass::randomKeyAndEncryContent(engine::Json(std::move(formData)).write()),
                  completeFun, errorFun, customParam);
}

void UploadManager::uploadPhpPost(const std::string& uploadUrl, const std::string& tokenstr,
                                  const PhpPostCompleteCallBack& completeFun,
                                  const PhpPostErrorCallBack& errorFun, const engine::Value& customParam) {
    engine::log::info("requrl = {}", uploadUrl);
    engine::FormFields fields{{"tokenstr", tokenstr}};
    if (responseByGZip) fields.emplace_back("gzencode", "1");
    add(engine::make<UpdateRequest>(WebRequest::post(uploadUrl, fields, webOptionsWithSizeLimit), completeFun,
                                    errorFun, customParam));
}

void UploadManager::uploadSignaturePost(const std::string& uploadUrl, const engine::Json::Members& formData,
                                        const PhpPostCompleteCallBack& completeFun,
                                        const PhpPostErrorCallBack& errorFun,
                                        const engine::Value& customParam) {
    engine::log::info("requrl = {}", uploadUrl);
    engine::FormFields fields;
    for (const auto& [name, value] : formData) fields.emplace_back(name, value.toText());
    add(engine::make<UpdateRequest>(WebRequest::post(uploadUrl, fields, webOptionsWithSizeLimit), completeFun,
                                    errorFun, customParam));
}

bool UploadManager::isPicture(std::string_view bytes) {
    return bytes.starts_with("\x89PNG\r\n\x1a\n") || bytes.starts_with("\xff\xd8\xff");
}

void UploadManager::uploadFile(const std::string& uploadUrl, const engine::Bytes& bytes,
                               const std::string& saveName, const PhpPostCompleteCallBack& completeFun,
                               const PhpPostErrorCallBack& errorFun) {
    if (!isPicture(bytes.data)) return errorFun("no picture", {});
    const std::string roleId = std::to_string(PlayerData::getInstance().data().roleId);
    const std::string time = GlobalVar::serverTimeStr();
    std::vector<FormPart> parts{{"file", bytes.data, saveName, "image/png"},
                                {"channel", ServerConfig::channel},
                                {"server", ServerConfig::sign},
                                {"role_name", PlayerData::getInstance().data().nickname()},
                                {"role_id", roleId},
                                {"time", time},
                                {"sign", getSign(roleId, time)}};
    add(engine::make<UpdateRequest>(
        WebRequest::postMultipart(uploadUrl, std::move(parts), webOptionsWithSizeLimit), completeFun,
        errorFun));
}

void UploadManager::uploadFile(const std::string& uploadUrl, const std::string& filePath,
                               const std::string& saveName, const PhpPostCompleteCallBack& completeFun,
                               const PhpPostErrorCallBack& errorFun) {
    engine::Bytes bytes;
    try {
        bytes.data = engine::files::read(filePath);
    } catch (const engine::FileError&) {
        return errorFun("no file", {});
    }
    const Request previousUpload = getByUploadFile(filePath);
    const std::size_t previousCount = uploadList.size();
    uploadFile(uploadUrl, bytes, saveName, completeFun, errorFun);
    if (uploadList.size() == previousCount) return;
    uploadList.back()->uploadFileName = filePath;
    std::erase(uploadList, previousUpload);
}

std::shared_ptr<UpdateRequest> UploadManager::getByUploadFile(const std::string& filePath) const {
    const auto found = std::ranges::find(uploadList, filePath, &UpdateRequest::uploadFileName);
    return found == uploadList.end() ? nullptr : *found;
}

void UploadManager::httpGet(const std::string& url) {
    WebRequest::get(url);
}

void UploadManager::dispose() {
    uploadList.clear();
}

void UploadManager::add(const Request& request) {
    uploadList.push_back(request);
    if (isRunning) return;
    isRunning = true;
    FrameTimerManager::getInstance().add("upload", secondsBetweenAnswerChecks,
                                         {this, &UploadManager::onCheckUpload});
}

void UploadManager::onCheckUpload(float /*elapsed*/) {
    for (std::size_t i = 0; i < uploadList.size();) {
        const Request request = uploadList[i];
        const auto state = request->isDone();
        if (state == UpdateRequest::pending) {
            ++i;
            continue;
        }
        // Removed before the callback, because that may throw, send the same file again or call dispose().
        uploadList.erase(uploadList.begin() + static_cast<std::ptrdiff_t>(i));
        const auto& callback = state == UpdateRequest::done ? request->completeFun : request->errorFun;
        callback(request->resultStr, request->customParam);
    }
    if (!uploadList.empty()) return;
    isRunning = false;
    FrameTimerManager::getInstance().removeCallback({this, &UploadManager::onCheckUpload});
}

}  // namespace client
