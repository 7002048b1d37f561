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

/// The answer, or why there is none, and the caller's own parameter.
using PhpPostCompleteCallBack = engine::Callback<void(const std::string& text, const engine::Value& param)>;
using PhpPostErrorCallBack = PhpPostCompleteCallBack;

/// The one client of the centre server. Each post is sent at once and answered by one of its callbacks in a
/// later frame, after 10 s at the latest; nothing is tried again. Main thread only.
///
///     UploadManager::getInstance().uploadPhpPost(UrlManager::prefixRequestReportUrl(),
///         engine::Json::Members{{"func", "notice"}, {"package", ServerConfig::market}},
///         {this, &Notices::onAnswer}, {this, &Notices::onError});
class UploadManager : public engine::Permanent {
public:
    static UploadManager& getInstance();

    /// The form travels enciphered, as one text. It must not have the field "gzencode", which is added here.
    void uploadPhpPost(const std::string& uploadUrl, engine::Json::Members formData,
                       const PhpPostCompleteCallBack& completeFun = {},
                       const PhpPostErrorCallBack& errorFun = {}, const engine::Value& customParam = {});
    /// The same for a form that the caller has enciphered, see AESClass::randomKeyAndEncryContent().
    void uploadPhpPost(const std::string& uploadUrl, const std::string& tokenstr,
                       const PhpPostCompleteCallBack& completeFun = {},
                       const PhpPostErrorCallBack& errorFun = {}, const engine::Value& customParam = {});
    /// The same for a plain form, which any web server can read.
    void uploadSignaturePost(const std::string& uploadUrl, const engine::Json::Members& formData,
                             const PhpPostCompleteCallBack& completeFun = {},
                             const PhpPostErrorCallBack& errorFun = {},
                             const engine::Value& customParam = {});

    /// Sends a picture of the player, signed. Refuses anything but a PNG or a JPEG, so that nobody can use it
    /// to get other files of the phone.
    void uploadFile(const std::string& uploadUrl, const engine::Bytes& bytes, const std::string& saveName,
                    const PhpPostCompleteCallBack& doneFun, const PhpPostErrorCallBack& errorFun);
    /// The same for a local file. A second upload of it replaces the first while that is under way.
    void uploadFile(const std::string& uploadUrl, const std::string& str, const std::string& saveName,
                    const PhpPostCompleteCallBack& doneFun, const PhpPostErrorCallBack& errorFun);

    /// The upload of a local file that is under way; null when there is none.
    std::shared_ptr<UpdateRequest> getByUploadFile(const std::string& str) const;
    /// Whether the first bytes are those of a PNG or a JPEG.
    static bool isPicture(std::string_view bytes);

    /// Sends a request and ignores the answer.
    void httpGet(const std::string& url);

    /// Forgets what is under way. No callback is called for it.
    void dispose();

    /// Asks for packed answers, and unpacks those that come from one of these addresses.
    static inline bool responseByGZip = true;
    static inline std::vector<std::string> GzipDecompressUrls{
        "/single/login", "/single/servers", "/single/recom", "/single/state", "/connector/client"};

private:
    using Request = std::shared_ptr<UpdateRequest>;

    UploadManager() = default;
    void add(const Request& request);
    void onCheckUpload(float elapsed);

    std::vector<Request> uploadList;  // in the order in which they were sent
    bool isRunning = false;           // the timer that checks them runs
};

}  // namespace client
