#include "client/resource/UploadManager.h"

#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/data/PlayerData.h"
#include "client/login/ServerConfig.h"
#include "client/net/crypto/AESClass.h"
#include "client/resource/ZipManager.h"
#include "client/start/Deployment.h"
#include "engine/app/Clock.h"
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

constexpr float secondsBetweenChecks = 0.1f;
constexpr float mostSeconds = 10;

/// The centre server makes the same text from the form and the salt that it shares.
std::string getSign(const std::string& roleId, const std::string& time) {
    return engine::toHex(engine::md5(roleId + time + Deployment::getInstance().uploadSalt));
}

}  // namespace

/// One post under way.
class UpdateRequest : public engine::Shared {
public:
    enum State { pending, failed, done, timedOut };

    UpdateRequest(std::shared_ptr<WebRequest> www, PhpPostCompleteCallBack completeFun,
                  PhpPostErrorCallBack errorFun, engine::Value customParam = {})
        : www(std::move(www)),
          completeFun(std::move(completeFun)),
          errorFun(std::move(errorFun)),
          customParam(std::move(customParam)) {}

    /// With the result, or the reason why there is none.
    State isDone() {
        if (!www->isDone()) {
            if (engine::Clock::getInstance().realTime() - st <= mostSeconds) return pending;
            engine::log::plain("isDone:ot");
            resultStr = "upload time out";
            return timedOut;
        }
        if (!www->error().empty()) {
            resultStr = www->error();
            engine::log::plain("isDone:error {} \n {}", www->address(), resultStr);
            return failed;
        }
        try {
            resultStr = isPacked() ? ZipManager::unGZipString(www->bytes()) : www->text();
            return done;
        } catch (const engine::FormatError&) {
            resultStr = "Error decompressing byte array";
            return failed;
        }
    }

    std::shared_ptr<WebRequest> www;
    PhpPostCompleteCallBack completeFun;
    PhpPostErrorCallBack errorFun;
    engine::Value customParam;
    std::string uploadFileName;  // of a local file
    std::string resultStr;

private:
    bool isPacked() const {
        return UploadManager::responseByGZip &&
               std::ranges::any_of(UploadManager::GzipDecompressUrls, [this](const std::string& url) {
                   return www->address().find(url) != std::string::npos;
               });
    }

    float st = engine::Clock::getInstance().realTime();
};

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
    engine::log::plain("requrl = {}", uploadUrl);
    engine::FormFields fields{{"tokenstr", tokenstr}};
    if (responseByGZip) fields.emplace_back("gzencode", "1");
    add(engine::make<UpdateRequest>(WebRequest::post(uploadUrl, fields), completeFun, errorFun, customParam));
}

void UploadManager::uploadSignaturePost(const std::string& uploadUrl, const engine::Json::Members& formData,
                                        const PhpPostCompleteCallBack& completeFun,
                                        const PhpPostErrorCallBack& errorFun,
                                        const engine::Value& customParam) {
    engine::log::plain("requrl = {}", uploadUrl);
    engine::FormFields fields;
    for (const auto& [name, value] : formData) fields.emplace_back(name, value.toText());
    add(engine::make<UpdateRequest>(WebRequest::post(uploadUrl, fields), completeFun, errorFun, customParam));
}

void UploadManager::uploadFile(const std::string& uploadUrl, const engine::Bytes& bytes,
                               const std::string& saveName, const PhpPostCompleteCallBack& doneFun,
                               const PhpPostErrorCallBack& errorFun) {
    const std::string roleId = std::to_string(PlayerData::getInstance().data.roleId);
    const std::string time = GlobalVar::serverTimeStr();
    std::vector<FormPart> parts{{"file", bytes.data, saveName, "image/png"},
                                {"channel", ServerConfig::channel},
                                {"server", ServerConfig::sign},
                                {"role_name", PlayerData::getInstance().data.nickname},
                                {"role_id", roleId},
                                {"time", time},
                                {"sign", getSign(roleId, time)}};
    add(engine::make<UpdateRequest>(WebRequest::postMultipart(uploadUrl, std::move(parts)), doneFun,
                                    errorFun));
}

void UploadManager::uploadFile(const std::string& uploadUrl, const std::string& str,
                               const std::string& saveName, const PhpPostCompleteCallBack& doneFun,
                               const PhpPostErrorCallBack& errorFun) {
    engine::Bytes bytes;
    try {
        bytes.data = engine::files::read(str);
    } catch (const engine::FileError&) {
        return errorFun("no file", {});
    }
    // The path comes from outside, and so may be that of the settings.
    if (!bytes.data.starts_with("\x89PNG") && !bytes.data.starts_with("\xff\xd8"))
        return errorFun("no picture", {});
    std::erase(uploadList, getByUploadFile(str));
    uploadFile(uploadUrl, bytes, saveName, doneFun, errorFun);
    uploadList.back()->uploadFileName = str;
}

UploadManager::Request UploadManager::getByUploadFile(const std::string& str) const {
    const auto found = std::ranges::find(uploadList, str, &UpdateRequest::uploadFileName);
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
    FrameTimerManager::getInstance().add("upload", secondsBetweenChecks,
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
        // Before its callbacks, which may fail, send the same file again or drop everything.
        uploadList.erase(uploadList.begin() + static_cast<std::ptrdiff_t>(i));
        const auto& answer = state == UpdateRequest::done ? request->completeFun : request->errorFun;
        answer(request->resultStr, request->customParam);
    }
    if (!uploadList.empty()) return;
    isRunning = false;
    FrameTimerManager::getInstance().removeCallback({this, &UploadManager::onCheckUpload});
}

}  // namespace client
