#include "client/core/SignedFile.h"

#include "client/core/Deployment.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"

#include <openssl/evp.h>
#include <openssl/x509.h>

#include <memory>

namespace client {
namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;

const unsigned char* asUnsignedBytes(std::string_view bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.data());
}

Key publisherKey() {
    const std::string bytes = engine::fromBase64(Deployment::getInstance().codePatchKey);
    const unsigned char* start = asUnsignedBytes(bytes);
    Key key(d2i_PUBKEY(nullptr, &start, static_cast<long>(bytes.size())), &EVP_PKEY_free);
    if (!key || EVP_PKEY_get_id(key.get()) != EVP_PKEY_ED25519)
        throw engine::FormatError("the setting \"codePatchKey\" is no public Ed25519 key");
    return key;
}

}  // namespace

bool SignedFile::hasValidSignature(std::string_view sha256) const {
    if (signature.empty() || Deployment::getInstance().codePatchKey.empty()) return false;
    try {
        const Key key = publisherKey();
        const std::string signatureBytes = engine::fromBase64(signature);
        const std::string signedText = fmt::format("{} {} {}", kind, version, engine::toHex(sha256));
        const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> verifyContext(EVP_MD_CTX_new(),
                                                                                    &EVP_MD_CTX_free);
        return EVP_DigestVerifyInit(verifyContext.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
               EVP_DigestVerify(verifyContext.get(), asUnsignedBytes(signatureBytes), signatureBytes.size(),
                                asUnsignedBytes(signedText), signedText.size()) == 1;
    } catch (const engine::FormatError& error) {
        engine::log::error("signature of \"{}\": {}", kind, error.what());
        return false;
    }
}

}  // namespace client
