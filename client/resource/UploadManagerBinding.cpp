#include "client/lua/LuaForm.h"
#include "client/resource/UpdateRequest.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"
#include "engine/script/List.h"

namespace client {
namespace {

using engine::Value;
using engine::script::Function;
using engine::script::Table;

void encryptAndPostForm(UploadManager& manager, const std::string& url, const Table& form,
                        const PhpPostCompleteCallBack& completeFun, const PhpPostErrorCallBack& errorFun,
                        const Value& param) {
    manager.uploadPhpPost(url, jsonFromTable(form), completeFun, errorFun, param);
}
void postEncryptedForm(UploadManager& manager, const std::string& url, const std::string& token,
                       const PhpPostCompleteCallBack& completeFun, const PhpPostErrorCallBack& errorFun,
                       const Value& param) {
    manager.uploadPhpPost(url, token, completeFun, errorFun, param);
}
void postUnencryptedForm(UploadManager& manager, const std::string& url, const Table& form,
                         const PhpPostCompleteCallBack& completeFun, const PhpPostErrorCallBack& errorFun,
                         const Value& param) {
    manager.uploadSignaturePost(url, jsonFromTable(form), completeFun, errorFun, param);
}

/// Scripts pass the picture's bytes or the path of its file, both as a string.
void uploadFile(UploadManager& manager, const std::string& url, const std::string& picture,
                const std::string& saveName, const Table& table, const Function& onComplete,
                const Function& onError) {
    const auto completeFun =
        engine::script::makeMethodCallback<const std::string&, const Value&>(table, onComplete);
    const auto errorFun =
        engine::script::makeMethodCallback<const std::string&, const Value&>(table, onError);
    if (UploadManager::isPicture(picture))
        manager.uploadFile(url, engine::Bytes{picture}, saveName, completeFun, errorFun);
    else
        manager.uploadFile(url, picture, saveName, completeFun, errorFun);
}

}  // namespace

void bindUploadManager(const engine::script::Module& module) {
    module.bindClass<UploadManager>("UploadManager")
        .function<&UploadManager::getInstance>("getInstance")
        .method<&encryptAndPostForm, &postEncryptedForm>("uploadPhpPost")
        .method<&postUnencryptedForm>("uploadSignaturePost")
        .method<&uploadFile>("uploadFile")
        .method<&UploadManager::getByUploadFile>("getByUploadFile")
        .method<&UploadManager::httpGet>("httpGet")
        .method<&UploadManager::dispose>("dispose")
        .variable<&UploadManager::responseByGZip>("responseByGZip")
        .variable<&UploadManager::GzipDecompressUrls>("GzipDecompressUrls");
}

}  // namespace client
