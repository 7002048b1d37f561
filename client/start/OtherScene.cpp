#include "client/start/OtherScene.h"

#include "client/core/Deployment.h"
#include "client/core/SignedFile.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/UrlManager.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/net/WebRequest.h"

namespace client {
namespace {

using engine::WebRequest;

std::shared_ptr<WebRequest> download(const std::string& address) {
    return WebRequest::get(address + UrlManager::getNewTime(), {.timeLimit = 30, .maxBytes = 64 << 20});
}

std::string bytesOrThrow(const WebRequest& request) {
    if (!request.error().empty()) throw engine::Error("{}: {}", request.address(), request.error());
    return request.bytes();
}

/// True if the publisher's signed list has a line for this file: "/maps/town/town.ab,781e5e24...,10,1,1".
bool isInSignedFileList(const std::string& path, std::string_view bytes, const std::string& versionFile,
                        const std::string& fileList) {
    const engine::Json versions = engine::Json::read(versionFile);
    const std::string signature = versions["resSign"].toText();
    const SignedFile signedFileList{
        .kind = "res", .version = versions["res"].toInt64(), .signature = signature};
    const std::string line = "\n" + path + "," + engine::toHex(engine::md5(bytes)) + ",";
    return signedFileList.hasValidSignature(engine::sha256(fileList)) &&
           ("\n" + fileList).find(line) != std::string::npos;
}

}  // namespace

engine::Routine openSceneBundle(std::string name) {
    const std::string path = UrlManager::fixFileSuffix("/maps/" + name + "/" + name);
    if (UrlManager::isPathTraversal(path)) throw engine::FormatError("'{}' can't be a scene", name);

    const auto packageRequest = WebRequest::get(UrlManager::GetInlayFilePath(UrlManager::FIX_RESNAME + path));
    co_await packageRequest;
    std::string bytes;
    if (packageRequest->error().empty()) {
        bytes = packageRequest->takeBytes();
        if (UrlManager::isEncryptUrl(packageRequest->address()))
            bytes = UrlManager::ResDecryptEx(std::move(bytes), packageRequest->address());
    } else {
        const auto downloadRequest = download(UrlManager::getUrl() + path);
        co_await downloadRequest;
        bytes = bytesOrThrow(*downloadRequest);
        if (!Deployment::getInstance().codePatchKey.empty()) {
            const auto versionsRequest = download(CWebUpdateDefine::serverVersionFile());
            const auto fileListRequest = download(CWebUpdateDefine::serverAllFile());
            co_await versionsRequest;
            co_await fileListRequest;
            if (!isInSignedFileList(path, bytes, bytesOrThrow(*versionsRequest),
                                    bytesOrThrow(*fileListRequest)))
                throw engine::Error("the scene '{}' isn't the publisher's", name);
        }
    }
    const auto openingTask = engine::Bundle::openInBackground(std::move(bytes));
    co_await openingTask;
    if (!engine::Bundle::findByScene(name)) throw engine::Error("{} has no scene '{}'", path, name);
}

}  // namespace client
