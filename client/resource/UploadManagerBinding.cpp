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
                        const PhpPostCompleteCallBack& done, const PhpPostErrorCallBack& failed,
                        const Value& param) {
    manager.uploadPhpPost(url, jsonFromTable(form), done, failed, param);
}
void postEncryptedForm(UploadManager& manager, const std::string& url, const std::string& token,
                       const PhpPostCompleteCallBack& done, const PhpPostErrorCallBack& failed,
                       const Value& param) {
    manager.uploadPhpPost(url, token, done, failed, param);
}
void postUnencryptedForm(UploadManager& manager, const std::string& url, const Table& form,
                         const PhpPostCompleteCallBack& done, const PhpPostErrorCallBack& failed,
                         const Value& param) {
    manager.uploadSignaturePost(url, jsonFromTable(form), done, failed, param);
}

/// Scripts pass the picture's bytes or the path of its file, both as a string.
void uploadFile(UploadManager& manager, const std::string& url, const std::string& picture,
                const std::string& name, const Table& table, const Function& done, const Function& failed) {
    const auto answered = engine::script::makeMethodCallback<const std::string&, const Value&>(table, done);
    const auto refused = engine::script::makeMethodCallback<const std::string&, const Value&>(table, failed);
    if (UploadManager::isPicture(picture))
        manager.uploadFile(url, engine::Bytes{picture}, name, answered, refused);
    else
        manager.uploadFile(url, picture, name, answered, refused);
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
