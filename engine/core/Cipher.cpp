#include "engine/core/Cipher.h"

#include "engine/core/Error.h"

#include <openssl/evp.h>

#include <algorithm>

namespace engine {
namespace {

struct CipherDeleter {
    void operator()(EVP_CIPHER* cipher) const { EVP_CIPHER_free(cipher); }
    void operator()(EVP_CIPHER_CTX* context) const { EVP_CIPHER_CTX_free(context); }
};

const unsigned char* unsignedBytes(std::string_view bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.data());
}

}  // namespace

struct Cipher::Key {
    std::unique_ptr<EVP_CIPHER, CipherDeleter> cipher;
    std::string key;
    std::string iv;
    Padding padding;
};

Cipher::Cipher(Kind kind, std::string_view keyBytes, Options options) {
    const std::size_t size = keyBytes.size();
    std::string key(keyBytes);
    std::string name;
    if (kind == Kind::aes && (size == 16 || size == 24 || size == 32)) {
        name = "AES-" + std::to_string(size * 8);
    } else if ((kind == Kind::des && size == 8) || (kind == Kind::tripleDes && (size == 16 || size == 24))) {
        // OpenSSL keeps plain DES in a module that a machine may lack. Triple DES with three equal keys gives
        // the same result. If there are only two keys, the first one is also the third.
        name = "DES-EDE3";
        while (key.size() < 24) key += keyBytes.substr(0, 8);
    } else {
        throw ArgumentError("no cipher of this kind takes a key of {} bytes", size);
    }
    name += options.mode == Mode::cbc ? "-CBC" : "-ECB";

    std::unique_ptr<EVP_CIPHER, CipherDeleter> cipher(EVP_CIPHER_fetch(nullptr, name.c_str(), nullptr));
    if (!cipher) throw Error("this machine's OpenSSL has no {}", name);
    std::string iv(options.iv);
    const auto ivSize = static_cast<std::size_t>(EVP_CIPHER_get_iv_length(cipher.get()));
    if (iv.empty()) iv.resize(ivSize);
    if (iv.size() != ivSize)
        throw ArgumentError("{} takes an iv of {} bytes, not {}", name, ivSize, iv.size());
    this->key =
        std::make_shared<const Key>(Key{std::move(cipher), std::move(key), std::move(iv), options.padding});
}

std::string Cipher::encrypt(std::string_view bytes) const {
    if (key->padding == Padding::pkcs7) return run(bytes, true);
    const auto block = static_cast<std::size_t>(EVP_CIPHER_get_block_size(key->cipher.get()));
    std::string padded(bytes);
    padded.resize((bytes.size() + block - 1) / block * block);
    return run(padded, true);
}

std::string Cipher::decrypt(std::string_view bytes) const {
    return run(bytes, false);
}

std::string Cipher::run(std::string_view bytes, bool encrypts) const {
    constexpr std::size_t step = std::size_t{1} << 30;  // OpenSSL takes sizes as int
    const std::unique_ptr<EVP_CIPHER_CTX, CipherDeleter> context(EVP_CIPHER_CTX_new());
    bool succeeded = EVP_CipherInit_ex2(context.get(), key->cipher.get(), unsignedBytes(key->key),
                                        unsignedBytes(key->iv), encrypts ? 1 : 0, nullptr) == 1 &&
                     EVP_CIPHER_CTX_set_padding(context.get(), key->padding == Padding::pkcs7) == 1;

    std::string result(bytes.size() + EVP_MAX_BLOCK_LENGTH, 0);
    auto* const out = reinterpret_cast<unsigned char*>(result.data());
    std::size_t size = 0;
    int written = 0;
    for (; succeeded && !bytes.empty(); bytes.remove_prefix(std::min(step, bytes.size()))) {
        succeeded = EVP_CipherUpdate(context.get(), out + size, &written, unsignedBytes(bytes),
                                     static_cast<int>(std::min(step, bytes.size()))) == 1;
        size += static_cast<std::size_t>(written);
    }
    if (!succeeded || EVP_CipherFinal_ex(context.get(), out + size, &written) != 1)
        throw FormatError("bytes that can't be {}", encrypts ? "enciphered" : "deciphered");
    result.resize(size + static_cast<std::size_t>(written));
    return result;
}

}  // namespace engine
