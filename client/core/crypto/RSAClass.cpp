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

std::string RSAClass::RSAEncrypt(const std::string& encryptString, const std::string& xmlPublicKey) {
    return RSAEncrypt(Bytes{engine::toUtf16le(encryptString)}, xmlPublicKey);
}
std::string RSAClass::RSAEncrypt(const Bytes& EncryptString, const std::string& xmlPublicKey) {
    return toBase64(RsaKey(xmlPublicKey).encrypt(EncryptString.data));
}
std::string RSAClass::RSADecrypt(const std::string& decryptString, const std::string& xmlPrivateKey) {
    return RSADecrypt(Bytes{fromBase64(decryptString)}, xmlPrivateKey);
}
std::string RSAClass::RSADecrypt(const Bytes& DecryptString, const std::string& xmlPrivateKey) {
    return engine::fromUtf16le(RsaKey(xmlPrivateKey).decrypt(DecryptString.data));
}

bool RSAClass::GetHash(const std::string& strSource, Bytes& HashData) {
    HashData = {engine::md5(engine::toGb2312(strSource))};
    return true;
}
bool RSAClass::GetHash(const std::string& strSource, std::string& strHashData) {
    strHashData = toBase64(engine::md5(engine::toGb2312(strSource)));
    return true;
}
bool RSAClass::GetFileHash(const std::string& path, Bytes& HashData) {
    HashData = {engine::md5(engine::files::read(path))};
    return true;
}
bool RSAClass::GetFileHash(const std::string& path, std::string& strHashData) {
    strHashData = toBase64(engine::md5(engine::files::read(path)));
    return true;
}

bool RSAClass::SignatureFormatter(const std::string& strKeyPrivate, const Bytes& HashbyteSignature,
                                  Bytes& EncryptedSignatureData) {
    EncryptedSignatureData = {RsaKey(strKeyPrivate).sign(HashbyteSignature.data)};
    return true;
}
bool RSAClass::SignatureFormatter(const std::string& strKeyPrivate, const Bytes& HashbyteSignature,
                                  std::string& strEncryptedSignatureData) {
    strEncryptedSignatureData = toBase64(RsaKey(strKeyPrivate).sign(HashbyteSignature.data));
    return true;
}
bool RSAClass::SignatureFormatter(const std::string& strKeyPrivate, const std::string& strHashbyteSignature,
                                  Bytes& EncryptedSignatureData) {
    return SignatureFormatter(strKeyPrivate, Bytes{fromBase64(strHashbyteSignature)}, EncryptedSignatureData);
}
bool RSAClass::SignatureFormatter(const std::string& strKeyPrivate, const std::string& strHashbyteSignature,
                                  std::string& strEncryptedSignatureData) {
    return SignatureFormatter(strKeyPrivate, Bytes{fromBase64(strHashbyteSignature)},
                              strEncryptedSignatureData);
}

bool RSAClass::SignatureDeformatter(const std::string& strKeyPublic, const Bytes& HashbyteDeformatter,
                                    const Bytes& DeformatterData) {
    return RsaKey(strKeyPublic).verify(HashbyteDeformatter.data, DeformatterData.data);
}
bool RSAClass::SignatureDeformatter(const std::string& strKeyPublic, const std::string& digestInBase64,
                                    const Bytes& DeformatterData) {
    return SignatureDeformatter(strKeyPublic, Bytes{fromBase64(digestInBase64)}, DeformatterData);
}
bool RSAClass::SignatureDeformatter(const std::string& strKeyPublic, const Bytes& HashbyteDeformatter,
                                    const std::string& signatureInBase64) {
    return SignatureDeformatter(strKeyPublic, HashbyteDeformatter, Bytes{fromBase64(signatureInBase64)});
}
bool RSAClass::SignatureDeformatter(const std::string& strKeyPublic, const std::string& digestInBase64,
                                    const std::string& signatureInBase64) {
    return SignatureDeformatter(strKeyPublic, Bytes{fromBase64(digestInBase64)},
                                Bytes{fromBase64(signatureInBase64)});
}

}  // namespace client
