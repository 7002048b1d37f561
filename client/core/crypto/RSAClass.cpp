#include "client/core/crypto/RSAClass.h"

#include "engine/app/Files.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Rsa.h"

namespace client {

using engine::Bytes;
using engine::fromBase64;
using engine::RsaKey;
using engine::toBase64;

void RSAClass::RSAKey(std::string& xmlKeys, std::string& xmlPublicKey) {
    const RsaKey key = RsaKey::generate();
    xmlKeys = key.privateKeyXml();
    xmlPublicKey = key.publicKeyXml();
}

std::string RSAClass::RSAEncrypt(const std::string& plaintext, const std::string& xmlPublicKey) {
    return RSAEncrypt(Bytes{engine::toUtf16le(plaintext)}, xmlPublicKey);
}
std::string RSAClass::RSAEncrypt(const Bytes& plainBytes, const std::string& xmlPublicKey) {
    return toBase64(RsaKey(xmlPublicKey).encrypt(plainBytes.data));
}
std::string RSAClass::RSADecrypt(const std::string& encryptedText, const std::string& xmlPrivateKey) {
    return RSADecrypt(Bytes{fromBase64(encryptedText)}, xmlPrivateKey);
}
std::string RSAClass::RSADecrypt(const Bytes& encryptedBytes, const std::string& xmlPrivateKey) {
    return engine::fromUtf16le(RsaKey(xmlPrivateKey).decrypt(encryptedBytes.data));
}

bool RSAClass::GetHash(const std::string& text, Bytes& digest) {
    digest = {engine::md5(engine::toGb2312(text))};
    return true;
}
bool RSAClass::GetHash(const std::string& text, std::string& digestInBase64) {
    digestInBase64 = toBase64(engine::md5(engine::toGb2312(text)));
    return true;
}
bool RSAClass::GetFileHash(const std::string& path, Bytes& digest) {
    digest = {engine::md5(engine::files::read(path))};
    return true;
}
bool RSAClass::GetFileHash(const std::string& path, std::string& digestInBase64) {
    digestInBase64 = toBase64(engine::md5(engine::files::read(path)));
    return true;
}

bool RSAClass::SignatureFormatter(const std::string& xmlPrivateKey, const Bytes& digest, Bytes& signature) {
    signature = {RsaKey(xmlPrivateKey).sign(digest.data)};
    return true;
}
bool RSAClass::SignatureFormatter(const std::string& xmlPrivateKey, const Bytes& digest,
                                  std::string& signatureInBase64) {
    signatureInBase64 = toBase64(RsaKey(xmlPrivateKey).sign(digest.data));
    return true;
}
bool RSAClass::SignatureFormatter(const std::string& xmlPrivateKey, const std::string& digestInBase64,
                                  Bytes& signature) {
    return SignatureFormatter(xmlPrivateKey, Bytes{fromBase64(digestInBase64)}, signature);
}
bool RSAClass::SignatureFormatter(const std::string& xmlPrivateKey, const std::string& digestInBase64,
                                  std::string& signatureInBase64) {
    return SignatureFormatter(xmlPrivateKey, Bytes{fromBase64(digestInBase64)}, signatureInBase64);
}

bool RSAClass::SignatureDeformatter(const std::string& xmlPublicKey, const Bytes& digest,
                                    const Bytes& signature) {
    return RsaKey(xmlPublicKey).verify(digest.data, signature.data);
}
bool RSAClass::SignatureDeformatter(const std::string& xmlPublicKey, const std::string& digestInBase64,
                                    const Bytes& signature) {
    return SignatureDeformatter(xmlPublicKey, Bytes{fromBase64(digestInBase64)}, signature);
}
bool RSAClass::SignatureDeformatter(const std::string& xmlPublicKey, const Bytes& digest,
                                    const std::string& signatureInBase64) {
    return SignatureDeformatter(xmlPublicKey, digest, Bytes{fromBase64(signatureInBase64)});
}
bool RSAClass::SignatureDeformatter(const std::string& xmlPublicKey, const std::string& digestInBase64,
                                    const std::string& signatureInBase64) {
    return SignatureDeformatter(xmlPublicKey, Bytes{fromBase64(digestInBase64)},
                                Bytes{fromBase64(signatureInBase64)});
}

}  // namespace client
