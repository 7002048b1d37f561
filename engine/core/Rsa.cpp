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

template <auto free>
struct Free {
    template <class T>
    void operator()(T* object) const {
        free(object);
    }
};
using Number = std::unique_ptr<BIGNUM, Free<BN_clear_free>>;
using KeyContext = std::unique_ptr<EVP_PKEY_CTX, Free<EVP_PKEY_CTX_free>>;

struct Part {
    const char* element;
    const char* parameter;
    int share;  ///< size of the number: 1 is the key's size, 2 is half of it, 0 is as short as possible
};
constexpr Part publicKeyParts[] = {{"Modulus", OSSL_PKEY_PARAM_RSA_N, 1},
                                   {"Exponent", OSSL_PKEY_PARAM_RSA_E, 0}};
constexpr Part privateKeyParts[] = {{"P", OSSL_PKEY_PARAM_RSA_FACTOR1, 2},
                                    {"Q", OSSL_PKEY_PARAM_RSA_FACTOR2, 2},
                                    {"DP", OSSL_PKEY_PARAM_RSA_EXPONENT1, 2},
                                    {"DQ", OSSL_PKEY_PARAM_RSA_EXPONENT2, 2},
                                    {"InverseQ", OSSL_PKEY_PARAM_RSA_COEFFICIENT1, 2},
                                    {"D", OSSL_PKEY_PARAM_RSA_D, 1}};

void check(int status, const char* what) {
    if (status != 1) throw FormatError("an RSA key can't {}", what);
}

Number readBigNumber(std::string_view xml, std::string_view element) {
    const std::string opening = '<' + std::string(element) + '>';
    const std::size_t start = xml.find(opening);
    const std::size_t end = xml.find("</" + std::string(element) + '>');
    if (start == xml.npos || end == xml.npos || end < start) return nullptr;
    const std::string bytes = fromBase64(xml.substr(start + opening.size(), end - start - opening.size()));
    return Number(BN_bin2bn(reinterpret_cast<const unsigned char*>(bytes.data()),
                            static_cast<int>(bytes.size()), nullptr));
}

unsigned char* raw(std::string& bytes) {
    return reinterpret_cast<unsigned char*>(bytes.data());
}
const unsigned char* raw(std::string_view bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.data());
}

using Operation = int (*)(EVP_PKEY_CTX*, unsigned char*, std::size_t*, const unsigned char*, std::size_t);

/// Encrypts, decrypts or signs, since all three take the same steps. The first call of `operation` only
/// returns the size of the result.
std::string run(EVP_PKEY* key, int (*start)(EVP_PKEY_CTX*), Operation operation, std::string_view bytes,
                const char* what, const EVP_MD* digest = nullptr) {
    const KeyContext context(EVP_PKEY_CTX_new(key, nullptr));
    check(start(context.get()), what);
    check(EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING), what);
    if (digest) check(EVP_PKEY_CTX_set_signature_md(context.get(), digest), what);
    std::size_t size = 0;
    check(operation(context.get(), nullptr, &size, raw(bytes), bytes.size()), what);
    std::string result(size, 0);
    check(operation(context.get(), raw(result), &size, raw(bytes), bytes.size()), what);
    result.resize(size);
    return result;
}

}  // namespace

struct RsaKey::Key {
    std::unique_ptr<EVP_PKEY, Free<EVP_PKEY_free>> key;

    void write(std::string& xml, const Part& part) const {
        BIGNUM* read = nullptr;
        check(EVP_PKEY_get_bn_param(key.get(), part.parameter, &read), "be written without its private part");
        const Number number(read);
        const int size = part.share ? EVP_PKEY_get_size(key.get()) / part.share : BN_num_bytes(read);
        std::string bytes(static_cast<std::size_t>(size), 0);
        if (BN_bn2binpad(read, raw(bytes), size) < 0) throw FormatError("an RSA key of an odd shape");
        xml += '<' + std::string(part.element) + '>' + toBase64(bytes) + "</" + part.element + '>';
    }
};

RsaKey::RsaKey(std::shared_ptr<const Key> key) : key(std::move(key)) {}

RsaKey RsaKey::generate() {
    auto made = std::make_shared<Key>();
    made->key.reset(EVP_RSA_gen(2048));
    if (!made->key) throw Error("no RSA key could be made");
    return RsaKey(std::move(made));
}

RsaKey::RsaKey(std::string_view xml) {
    const std::unique_ptr<OSSL_PARAM_BLD, Free<OSSL_PARAM_BLD_free>> builder(OSSL_PARAM_BLD_new());
    std::vector<Number> numbers;  // must live as long as the builder, which refers to them
    const auto add = [&](const Part& part) {
        Number number = readBigNumber(xml, part.element);
        if (!number) return false;
        check(OSSL_PARAM_BLD_push_BN(builder.get(), part.parameter, number.get()), "be read");
        numbers.push_back(std::move(number));
        return true;
    };
    for (const Part& part : publicKeyParts)
        if (!add(part)) throw FormatError("an RSA key has no {}", part.element);
    bool isPrivate = true;
    for (const Part& part : privateKeyParts) isPrivate = isPrivate && add(part);

    const std::unique_ptr<OSSL_PARAM, Free<OSSL_PARAM_free>> parameters(
        OSSL_PARAM_BLD_to_param(builder.get()));
    const KeyContext context(EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr));
    EVP_PKEY* made = nullptr;
    check(EVP_PKEY_fromdata_init(context.get()), "be read");
    check(EVP_PKEY_fromdata(context.get(), &made, isPrivate ? EVP_PKEY_KEYPAIR : EVP_PKEY_PUBLIC_KEY,
                            parameters.get()),
          "be read");
    auto holder = std::make_shared<Key>();
    holder->key.reset(made);
    key = std::move(holder);
}

std::string RsaKey::publicKeyXml() const {
    std::string xml = "<RSAKeyValue>";
    for (const Part& part : publicKeyParts) key->write(xml, part);
    return xml + "</RSAKeyValue>";
}

std::string RsaKey::privateKeyXml() const {
    std::string xml = "<RSAKeyValue>";
    for (const Part& part : publicKeyParts) key->write(xml, part);
    for (const Part& part : privateKeyParts) key->write(xml, part);
    return xml + "</RSAKeyValue>";
}

std::string RsaKey::encrypt(std::string_view bytes) const {
    return run(key->key.get(), EVP_PKEY_encrypt_init, EVP_PKEY_encrypt, bytes, "encipher this");
}

std::string RsaKey::decrypt(std::string_view bytes) const {
    return run(key->key.get(), EVP_PKEY_decrypt_init, EVP_PKEY_decrypt, bytes, "decipher this");
}

std::string RsaKey::sign(std::string_view md5Digest) const {
    return run(key->key.get(), EVP_PKEY_sign_init, EVP_PKEY_sign, md5Digest, "sign this", EVP_md5());
}

bool RsaKey::verify(std::string_view md5Digest, std::string_view signature) const {
    const KeyContext context(EVP_PKEY_CTX_new(key->key.get(), nullptr));
    check(EVP_PKEY_verify_init(context.get()), "verify");
    check(EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING), "verify");
    check(EVP_PKEY_CTX_set_signature_md(context.get(), EVP_md5()), "verify");
    return EVP_PKEY_verify(context.get(), raw(signature), signature.size(), raw(md5Digest),
                           md5Digest.size()) == 1;
}

}  // namespace engine
