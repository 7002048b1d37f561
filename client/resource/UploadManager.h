#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Json.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace client {

class UpdateRequest;

/// Called with the server's answer, or the reason why there is none, and with the caller's own parameter.
using PhpPostCompleteCallBack = engine::Callback<void(const std::string& text, const engine::Value& param)>;
using PhpPostErrorCallBack = PhpPostCompleteCallBack;

/// Sends requests to the centre server. Each request is sent at once. One of its two callbacks is called in a
/// later frame, after 10 s at the latest. Failed requests aren't repeated. Main thread only.
///
///     UploadManager::getInstance().uploadPhpPost(UrlManager::prefixRequestReportUrl(),
///         engine::Json::Members{{"func", "notice"}, {"package", ServerConfig::market}},
///         {this, &Notices::onLoaded}, {this, &Notices::onError});
class UploadManager : public engine::Permanent {
public:
    static UploadManager& getInstance();

    /// Sends the form encrypted, as one text. The form must not have the field "gzencode", because this
    /// function adds it.
    void uploadPhpPost(const std::string& uploadUrl, engine::Json::Members formData,
                       const PhpPostCompleteCallBack& completeFun = {},
                       const PhpPostErrorCallBack& errorFun = {}, const engine::Value& customParam = {});
    /// The same for a form that the caller has already encrypted, see AESClass::randomKeyAndEncryContent().
    void uploadPhpPost(const std::string& uploadUrl, const std::string& tokenstr,
                       const PhpPostCompleteCallBack& completeFun = {},
                       const PhpPostErrorCallBack& errorFun = {}, const engine::Value& customParam = {});
    /// Sends the form without encryption, so that any web server can read it.
    void uploadSignaturePost(const std::string& uploadUrl, const engine::Json::Members& formData,
                             const PhpPostCompleteCallBack& completeFun = {},
                             const PhpPostErrorCallBack& errorFun = {},
                             const engine::Value& customParam = {});

    /// Uploads a picture of the player, with a signature. Refuses all files except PNG and JPEG, so that
    /// nobody can use this function to steal other files from the phone. For a refused file, `errorFun` is
    /// called at once.
    void uploadFile(const std::string& uploadUrl, const engine::Bytes& bytes, const std::string& saveName,
                    const PhpPostCompleteCallBack& completeFun, const PhpPostErrorCallBack& errorFun);
    /// The same for a picture in a local file. If the file can't be read, `errorFun` is called at once. If it
    /// is already being uploaded, the new upload replaces the old one.
    void uploadFile(const std::string& uploadUrl, const std::string& filePath, const std::string& saveName,
                    const PhpPostCompleteCallBack& completeFun, const PhpPostErrorCallBack& errorFun);

    /// The running upload of this local file, or null.
    std::shared_ptr<UpdateRequest> getByUploadFile(const std::string& filePath) const;
    /// Whether the first bytes are those of a PNG or a JPEG.
    static bool isPicture(std::string_view bytes);

    /// Sends a request and ignores the answer.
    void httpGet(const std::string& url);

    /// Forgets all running requests. Their callbacks aren't called.
    void dispose();

    /// Whether the server may compress its answers.
    static inline bool responseByGZip = true;
    /// Only answers from these addresses are decompressed.
    static inline std::vector<std::string> GzipDecompressUrls{
        "/single/login", "/single/servers", "/single/recom", "/single/state", "/connector/client"};

private:
    using Request = std::shared_ptr<UpdateRequest>;

    UploadManager() = default;
    void add(const Request& request);
    void onCheckUpload(float elapsed);

    std::vector<Request> uploadList;  // in the order in which they were sent
    bool isRunning = false;           // the timer that checks uploadList is running
};

}  // namespace client
