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

struct Cipher::Parameters {
    std::unique_ptr<EVP_CIPHER, CipherDeleter> cipher;
    std::string key;
    std::string iv;
    Padding padding;
};

Cipher::Cipher(Kind kind, std::string_view keyBytes, Options options) {
    const std::size_t size = keyBytes.size();
    std::string key(keyBytes);
    std::string algorithmName;
    if (kind == Kind::aes && (size == 16 || size == 24 || size == 32)) {
        algorithmName = "AES-" + std::to_string(size * 8);
    } else if ((kind == Kind::des && size == 8) || (kind == Kind::tripleDes && (size == 16 || size == 24))) {
        // OpenSSL keeps plain DES in a module that a machine may lack. Triple DES with three equal keys gives
        // the same result. If there are only two keys, the first one is also the third.
        algorithmName = "DES-EDE3";
        while (key.size() < 24) key += keyBytes.substr(0, 8);
    } else {
        throw ArgumentError("no cipher of this kind takes a key of {} bytes", size);
    }
    algorithmName += options.mode == Mode::cbc ? "-CBC" : "-ECB";

    std::unique_ptr<EVP_CIPHER, CipherDeleter> cipher(
        EVP_CIPHER_fetch(nullptr, algorithmName.c_str(), nullptr));
    if (!cipher) throw Error("this machine's OpenSSL has no {}", algorithmName);
    std::string iv(options.iv);
    const auto ivSize = static_cast<std::size_t>(EVP_CIPHER_get_iv_length(cipher.get()));
    if (iv.empty()) iv.resize(ivSize);
    if (iv.size() != ivSize)
        throw ArgumentError("{} takes an iv of {} bytes, not {}", algorithmName, ivSize, iv.size());
    this->parameters = std::make_shared<const Parameters>(
        Parameters{std::move(cipher), std::move(key), std::move(iv), options.padding});
}

std::string Cipher::encrypt(std::string_view bytes) const {
    if (parameters->padding == Padding::pkcs7) return applyCipher(bytes, true);
    const auto blockSize = static_cast<std::size_t>(EVP_CIPHER_get_block_size(parameters->cipher.get()));
    std::string paddedBytes(bytes);
    paddedBytes.resize((bytes.size() + blockSize - 1) / blockSize * blockSize);
    return applyCipher(paddedBytes, true);
}

std::string Cipher::decrypt(std::string_view bytes) const {
    return applyCipher(bytes, false);
}

std::string Cipher::applyCipher(std::string_view bytes, bool encrypts) const {
    constexpr std::size_t maxChunkSize = std::size_t{1} << 30;  // OpenSSL takes sizes as int
    const std::unique_ptr<EVP_CIPHER_CTX, CipherDeleter> context(EVP_CIPHER_CTX_new());
    bool succeeded =
        EVP_CipherInit_ex2(context.get(), parameters->cipher.get(), unsignedBytes(parameters->key),
                           unsignedBytes(parameters->iv), encrypts ? 1 : 0, nullptr) == 1 &&
        EVP_CIPHER_CTX_set_padding(context.get(), parameters->padding == Padding::pkcs7) == 1;

    std::string result(bytes.size() + EVP_MAX_BLOCK_LENGTH, 0);
    auto* const out = reinterpret_cast<unsigned char*>(result.data());
    std::size_t outputSize = 0;
    int writtenSize = 0;
    for (; succeeded && !bytes.empty(); bytes.remove_prefix(std::min(maxChunkSize, bytes.size()))) {
        succeeded = EVP_CipherUpdate(context.get(), out + outputSize, &writtenSize, unsignedBytes(bytes),
                                     static_cast<int>(std::min(maxChunkSize, bytes.size()))) == 1;
        outputSize += static_cast<std::size_t>(writtenSize);
    }
    if (!succeeded || EVP_CipherFinal_ex(context.get(), out + outputSize, &writtenSize) != 1)
        throw FormatError("bytes that can't be {}", encrypts ? "enciphered" : "deciphered");
    result.resize(outputSize + static_cast<std::size_t>(writtenSize));
    return result;
}

}  // namespace engine
