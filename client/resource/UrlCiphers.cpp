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
    const auto pieces = engine::text::split(text, ":");
    if (pieces.size() < 2) return;
    _encryptType = engine::readNumber<std::int32_t>(pieces[0]);
    _resKey = std::string(pieces[1]);
}

void UrlManager::ReadPandoraBox() {
    pandoraBox = engine::readTextResource("PandoraBox").value_or("");
}

void UrlManager::ReadEpimetheus() {
    const auto text = engine::readTextResource("Epimetheus");
    if (!text) return;
    const auto plain = AESClass::AesDecrypt(*text, pandoraBox);
    if (!plain) throw engine::FormatError("the packaged names can't be read");
    for (const std::string_view line : engine::text::split(*plain, "\n")) {
        if (line.empty()) continue;
        const std::size_t bar = line.find('|');
        if (bar == line.npos) throw engine::FormatError("a line of the packaged names has no \"|\"");
        const bool isNew = inlayResPathRefDic.emplace(line.substr(0, bar), line.substr(bar + 1)).second;
        if (!isNew) throw engine::FormatError("a packaged name is listed twice");
    }
}

bool UrlManager::isEncryptUrl(const std::string& url) {
    return isEncrypt && url.find("!/assets/") != url.npos && url.find("login_ui_logo") == url.npos;
}

std::string UrlManager::ResDecryptEx(std::string data, const std::string& filePath) {
    if (!isEncrypt) return data;
    if (_encryptType == 2) {
        auto plain = AESClass::AesDecrypt(engine::Bytes{std::move(data)}, _resKey);
        if (!plain) throw engine::FormatError("{} can't be decrypted with the packaged key", filePath);
        return std::move(plain->data);
    }
    if (_encryptType != 1 && _encryptType != 3) return data;
    std::string plain = std::move(RC4Crypto::RC4.EncryptEx({std::move(data)}, _resKey)->data);
    if (_encryptType == 1) return plain;
    const auto inserted = UnpackFileManager::getInstance().getInlayFileDecryptStruct(filePath);
    if (!inserted) return plain;
    const std::int64_t start = std::int64_t(inserted->insertIdx) - 1;
    if (start < 0 || inserted->insertLen < 0 || start + inserted->insertLen > std::int64_t(plain.size()))
        throw engine::FormatError("{} is shorter than what was put into it", filePath);
    return plain.erase(static_cast<std::size_t>(start), static_cast<std::size_t>(inserted->insertLen));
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
