#include "engine/core/Rsa.h"

#include "engine/core/Encoding.h"
#include "engine/core/Error.h"

#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/param_build.h>
#include <openssl/rsa.h>

#include <vector>

namespace engine {
namespace {

template <auto freeFunction>
struct Deleter {
    template <class T>
    void operator()(T* object) const {
        freeFunction(object);
    }
};
using BigNumber = std::unique_ptr<BIGNUM, Deleter<BN_clear_free>>;
using KeyContext = std::unique_ptr<EVP_PKEY_CTX, Deleter<EVP_PKEY_CTX_free>>;

struct KeyPart {
    const char* xmlElement;
    const char* opensslParameter;
    int keySizeDivisor;  ///< size of the number: 1 is the key's size, 2 is half of it, 0 is as short as
                         ///< possible
};
constexpr KeyPart publicKeyParts[] = {{"Modulus", OSSL_PKEY_PARAM_RSA_N, 1},
                                      {"Exponent", OSSL_PKEY_PARAM_RSA_E, 0}};
constexpr KeyPart privateKeyParts[] = {{"P", OSSL_PKEY_PARAM_RSA_FACTOR1, 2},
                                       {"Q", OSSL_PKEY_PARAM_RSA_FACTOR2, 2},
                                       {"DP", OSSL_PKEY_PARAM_RSA_EXPONENT1, 2},
                                       {"DQ", OSSL_PKEY_PARAM_RSA_EXPONENT2, 2},
                                       {"InverseQ", OSSL_PKEY_PARAM_RSA_COEFFICIENT1, 2},
                                       {"D", OSSL_PKEY_PARAM_RSA_D, 1}};

void checkStatus(int status, const char* action) {
    if (status != 1) throw FormatError("an RSA key can't {}", action);
}

BigNumber readBigNumber(std::string_view xml, std::string_view element) {
    const std::string openingTag = '<' + std::string(element) + '>';
    const std::size_t start = xml.find(openingTag);
    const std::size_t end = xml.find("</" + std::string(element) + '>');
    if (start == xml.npos || end == xml.npos || end < start) return nullptr;
    const std::string bytes =
        fromBase64(xml.substr(start + openingTag.size(), end - start - openingTag.size()));
    return BigNumber(BN_bin2bn(reinterpret_cast<const unsigned char*>(bytes.data()),
                               static_cast<int>(bytes.size()), nullptr));
}

unsigned char* rawBytes(std::string& bytes) {
    return reinterpret_cast<unsigned char*>(bytes.data());
}
const unsigned char* rawBytes(std::string_view bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.data());
}

using Operation = int (*)(EVP_PKEY_CTX*, unsigned char*, std::size_t*, const unsigned char*, std::size_t);

/// Encrypts, decrypts or signs, since all three take the same steps. The first call of `operation` only
/// returns the size of the result.
std::string runKeyOperation(EVP_PKEY* key, int (*initialize)(EVP_PKEY_CTX*), Operation operation,
                            std::string_view bytes, const char* action, const EVP_MD* digest = nullptr) {
    const KeyContext context(EVP_PKEY_CTX_new(key, nullptr));
    checkStatus(initialize(context.get()), action);
    checkStatus(EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING), action);
    if (digest) checkStatus(EVP_PKEY_CTX_set_signature_md(context.get(), digest), action);
    std::size_t size = 0;
    checkStatus(operation(context.get(), nullptr, &size, rawBytes(bytes), bytes.size()), action);
    std::string result(size, 0);
    checkStatus(operation(context.get(), rawBytes(result), &size, rawBytes(bytes), bytes.size()), action);
    result.resize(size);
    return result;
}

}  // namespace

struct RsaKey::Key {
    std::unique_ptr<EVP_PKEY, Deleter<EVP_PKEY_free>> handle;

    void write(std::string& xml, const KeyPart& part) const {
        BIGNUM* rawNumber = nullptr;
        checkStatus(EVP_PKEY_get_bn_param(handle.get(), part.opensslParameter, &rawNumber),
                    "be written without its private part");
        const BigNumber number(rawNumber);
        const int size = part.keySizeDivisor ? EVP_PKEY_get_size(handle.get()) / part.keySizeDivisor
                                             : BN_num_bytes(rawNumber);
        std::string bytes(static_cast<std::size_t>(size), 0);
        if (BN_bn2binpad(rawNumber, rawBytes(bytes), size) < 0)
            throw FormatError("an RSA key of an odd shape");
        xml += '<' + std::string(part.xmlElement) + '>' + toBase64(bytes) + "</" + part.xmlElement + '>';
    }
};

RsaKey::RsaKey(std::shared_ptr<const Key> key) : key(std::move(key)) {}

RsaKey RsaKey::generate() {
    auto newKey = std::make_shared<Key>();
    newKey->handle.reset(EVP_RSA_gen(2048));
    if (!newKey->handle) throw Error("no RSA key could be made");
    return RsaKey(std::move(newKey));
}

RsaKey::RsaKey(std::string_view xml) {
    const std::unique_ptr<OSSL_PARAM_BLD, Deleter<OSSL_PARAM_BLD_free>> builder(OSSL_PARAM_BLD_new());
    std::vector<BigNumber> numbers;  // must live as long as the builder, which refers to them
    const auto addPart = [&](const KeyPart& part) {
        BigNumber number = readBigNumber(xml, part.xmlElement);
        if (!number) return false;
        checkStatus(OSSL_PARAM_BLD_push_BN(builder.get(), part.opensslParameter, number.get()), "be read");
        numbers.push_back(std::move(number));
        return true;
    };
    for (const KeyPart& part : publicKeyParts)
        if (!addPart(part)) throw FormatError("an RSA key has no {}", part.xmlElement);
    bool isPrivate = true;
    for (const KeyPart& part : privateKeyParts) isPrivate = isPrivate && addPart(part);

    const std::unique_ptr<OSSL_PARAM, Deleter<OSSL_PARAM_free>> parameters(
        OSSL_PARAM_BLD_to_param(builder.get()));
    const KeyContext context(EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr));
    EVP_PKEY* opensslKey = nullptr;
    checkStatus(EVP_PKEY_fromdata_init(context.get()), "be read");
    checkStatus(EVP_PKEY_fromdata(context.get(), &opensslKey,
                                  isPrivate ? EVP_PKEY_KEYPAIR : EVP_PKEY_PUBLIC_KEY, parameters.get()),
                "be read");
    auto newKey = std::make_shared<Key>();
    newKey->handle.reset(opensslKey);
    key = std::move(newKey);
}

std::string RsaKey::publicKeyXml() const {
    std::string xml = "<RSAKeyValue>";
    for (const KeyPart& part : publicKeyParts) key->write(xml, part);
    return xml + "</RSAKeyValue>";
}

std::string RsaKey::privateKeyXml() const {
    std::string xml = "<RSAKeyValue>";
    for (const KeyPart& part : publicKeyParts) key->write(xml, part);
    for (const KeyPart& part : privateKeyParts) key->write(xml, part);
    return xml + "</RSAKeyValue>";
}

std::string RsaKey::encrypt(std::string_view bytes) const {
    return runKeyOperation(key->handle.get(), EVP_PKEY_encrypt_init, EVP_PKEY_encrypt, bytes,
                           "encipher this");
}

std::string RsaKey::decrypt(std::string_view bytes) const {
    return runKeyOperation(key->handle.get(), EVP_PKEY_decrypt_init, EVP_PKEY_decrypt, bytes,
                           "decipher this");
}

std::string RsaKey::sign(std::string_view md5Digest) const {
    return runKeyOperation(key->handle.get(), EVP_PKEY_sign_init, EVP_PKEY_sign, md5Digest, "sign this",
                           EVP_md5());
}

bool RsaKey::verify(std::string_view md5Digest, std::string_view signature) const {
    const KeyContext context(EVP_PKEY_CTX_new(key->handle.get(), nullptr));
    checkStatus(EVP_PKEY_verify_init(context.get()), "verify");
    checkStatus(EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING), "verify");
    checkStatus(EVP_PKEY_CTX_set_signature_md(context.get(), EVP_md5()), "verify");
    return EVP_PKEY_verify(context.get(), rawBytes(signature), signature.size(), rawBytes(md5Digest),
                           md5Digest.size()) == 1;
}

}  // namespace engine
