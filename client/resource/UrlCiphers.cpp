#include "client/core/crypto/AESClass.h"
#include "client/core/crypto/CryptoBase.h"
#include "client/resource/UnpackFileManager.h"
#include "client/resource/UrlManager.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"

namespace client {

void UrlManager::ReadResKey() {
    if (const auto text = engine::readTextResource("resKey")) resKey(*text);
}

void UrlManager::resKey(const std::string& text) {
    _resKey = text;
    isEncrypt = !text.empty();
    _encryptType = -1;
    const auto typeAndKey = engine::text::split(text, ":");
    if (typeAndKey.size() < 2) return;
    _encryptType = engine::readNumber<std::int32_t>(typeAndKey[0]);
    _resKey = std::string(typeAndKey[1]);
}

void UrlManager::ReadPandoraBox() {
    pandoraBox = engine::readTextResource("PandoraBox").value_or("");
}

void UrlManager::ReadEpimetheus() {
    const auto text = engine::readTextResource("Epimetheus");
    if (!text) return;
    const auto plainText = AESClass::AesDecrypt(*text, pandoraBox);
    if (!plainText) throw engine::FormatError("the packaged names can't be read");
    for (const std::string_view line : engine::text::split(*plainText, "\n")) {
        if (line.empty()) continue;
        const std::size_t separatorIndex = line.find('|');
        if (separatorIndex == line.npos)
            throw engine::FormatError("a line of the packaged names has no \"|\"");
        const bool isNew =
            inlayResPathRefDic.emplace(line.substr(0, separatorIndex), line.substr(separatorIndex + 1))
                .second;
        if (!isNew) throw engine::FormatError("a packaged name is listed twice");
    }
}

bool UrlManager::isEncryptUrl(const std::string& url) {
    return isEncrypt && url.find("!/assets/") != url.npos && url.find("login_ui_logo") == url.npos;
}

std::string UrlManager::ResDecryptEx(std::string data, const std::string& filePath) {
    if (!isEncrypt) return data;
    if (_encryptType == 2) {
        auto decryptedData = AESClass::AesDecrypt(engine::Bytes{std::move(data)}, _resKey);
        if (!decryptedData)
            throw engine::FormatError("{} can't be decrypted with the packaged key", filePath);
        return std::move(decryptedData->data);
    }
    if (_encryptType != 1 && _encryptType != 3) return data;
    std::string decryptedData = std::move(RC4Crypto::RC4.EncryptEx({std::move(data)}, _resKey)->data);
    if (_encryptType == 1) return decryptedData;
    const auto insertedBytes = UnpackFileManager::getInstance().getInlayFileDecryptStruct(filePath);
    if (!insertedBytes) return decryptedData;
    const std::int64_t start = std::int64_t(insertedBytes->insertIdx) - 1;
    if (start < 0 || insertedBytes->insertLen < 0 ||
        start + insertedBytes->insertLen > std::int64_t(decryptedData.size()))
        throw engine::FormatError("{} is shorter than what was put into it", filePath);
    return decryptedData.erase(static_cast<std::size_t>(start),
                               static_cast<std::size_t>(insertedBytes->insertLen));
}

std::string UrlManager::ResEncrypt(const std::string& content) {
    return isEncrypt ? RC4Crypto::ConvertStringToHex(StringEncrypt::Encrypt(content, _resKey)) : content;
}
std::string UrlManager::ResDecrypt(const std::string& content) {
    return isEncrypt ? StringEncrypt::Decrypt(RC4Crypto::ConvertHexToString(content), _resKey) : content;
}
std::string UrlManager::ResEncryptEx(std::string data) {
    return isEncrypt ? std::move(RC4Crypto::RC4.EncryptEx({std::move(data)}, _resKey)->data) : data;
}

}  // namespace client
