#include "engine/core/Digest.h"

#include "engine/core/Error.h"

#include <openssl/evp.h>
#include <zlib.h>

#include <array>
#include <cstdio>

namespace engine {

struct Digest::State {
    EVP_MD_CTX* context = EVP_MD_CTX_new();
    ~State() { EVP_MD_CTX_free(context); }
};

Digest::Digest(Kind kind) : state(std::make_unique<State>()) {
    if (EVP_DigestInit_ex(state->context, kind == Kind::md5 ? EVP_md5() : EVP_sha256(), nullptr) != 1)
        throw Error("this machine's OpenSSL refuses the digest");
}
Digest::Digest(Digest&&) noexcept = default;
Digest& Digest::operator=(Digest&&) noexcept = default;
Digest::~Digest() = default;

void Digest::add(std::string_view bytes) {
    if (EVP_DigestUpdate(state->context, bytes.data(), bytes.size()) != 1) throw Error("a digest failed");
}

std::string Digest::finish() {
    unsigned char bytes[EVP_MAX_MD_SIZE];
    unsigned int size = 0;
    if (EVP_DigestFinal_ex(state->context, bytes, &size) != 1) throw Error("a digest failed");
    return {reinterpret_cast<const char*>(bytes), size};
}

std::string md5(std::string_view bytes) {
    Digest digest(Digest::Kind::md5);
    digest.add(bytes);
    return digest.finish();
}

std::string sha256(std::string_view bytes) {
    Digest digest(Digest::Kind::sha256);
    digest.add(bytes);
    return digest.finish();
}

std::string digestOfFile(const std::string& path, Digest::Kind kind) {
    // std::ifstream isn't used, since on phones it reports a read error as the end of the file.
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rb"), &std::fclose);
    Digest digest(kind);
    std::array<char, 65536> buffer;
    while (const std::size_t count = file ? std::fread(buffer.data(), 1, buffer.size(), file.get()) : 0)
        digest.add({buffer.data(), count});
    if (!file || std::ferror(file.get())) throw Error("can't read {}", path);
    return digest.finish();
}

std::uint32_t crc32(std::string_view bytes, std::uint32_t previousChecksum) {
    return static_cast<std::uint32_t>(
        ::crc32_z(previousChecksum, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

}  // namespace engine
