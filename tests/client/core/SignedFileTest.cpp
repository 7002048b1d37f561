#include "client/core/Deployment.h"
#include "client/core/SignedFile.h"
#include "engine/app/Files.h"
#include "engine/core/Digest.h"
#include "engine/core/Json.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tools/publish/Publication.h"
#include "tools/publish/SigningKey.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace client {
namespace {

using tools::SigningKey;

bool hasValidSignature(std::string_view kind, std::int64_t version, std::string_view signature,
                       std::string_view file) {
    return SignedFile{kind, version, signature}.hasValidSignature(engine::sha256(file));
}

TEST(SignedFile, onlyThePublishersSignaturesAreValid) {
    const SigningKey key;
    std::string& trustedKey = Deployment::getInstance().codePatchKey;
    trustedKey = key.publicKey();
    const std::string signature = key.sign("dll", 6, "patch");
    EXPECT_TRUE(hasValidSignature("dll", 6, signature, "patch"));

    EXPECT_FALSE(hasValidSignature("dll", 6, signature, "Patch"));
    EXPECT_FALSE(hasValidSignature("dll", 7, signature, "patch"))
        << "the signature of an old version must not be valid for a new one";
    EXPECT_FALSE(hasValidSignature("app", 6, signature, "patch"));
    EXPECT_FALSE(hasValidSignature("dll", 6, SigningKey().sign("dll", 6, "patch"), "patch"))
        << "a signature made with another key must be invalid";
    for (const char* invalidSignature : {"", "AAAA", "no Base64!"})
        EXPECT_FALSE(hasValidSignature("dll", 6, invalidSignature, "patch"));

    for (const char* invalidKey : {"", "AAAA", "no Base64!"}) {
        trustedKey = invalidKey;
        EXPECT_FALSE(hasValidSignature("dll", 6, signature, "patch"));
    }
}

TEST(SignedFile, theVersionFileOfAPublishedFolderHasValidSignatures) {
    const engine::TemporaryFolder folder;
    engine::files::write(folder / "lua/main", "script");
    engine::files::write(folder / "Tolk/patch", "patch");
    engine::files::write(folder / "_app/game.apk", "package");
    const SigningKey key;
    Deployment::getInstance().codePatchKey = key.publicKey();
    const auto publication = tools::publish(folder.path, {.res = 41, .app = 3, .dll = 6, .signingKey = &key});
    const engine::Json versions = engine::Json::read(publication.versionJson);
    EXPECT_TRUE(hasValidSignature("res", 41, versions["resSign"].toText(), publication.contentList));
    EXPECT_TRUE(hasValidSignature("dll", 6, versions["dllSign"].toText(), "patch"));
    EXPECT_TRUE(hasValidSignature("app", 3, versions["appSign"].toText(), "package"));

    EXPECT_EQ(tools::publish(folder.path + "/", {}).contentList, publication.contentList)
        << "a slash after the folder's name must not change the list";
    engine::files::write(folder / "lua/a,b", "");
    EXPECT_THROW(tools::publish(folder.path, {}), std::invalid_argument);
}

TEST(SignedFile, theDocumentedCommandsMakeAValidSignature) {
    const engine::TemporaryFolder folder;
    engine::files::write(folder / "FILE", "patch");
    const std::string commands = "cd " + folder.path + R"( &&
        openssl genpkey -algorithm ed25519 -out secret.pem &&
        openssl pkey -in secret.pem -pubout | sed -n 2p | tr -d '\n' > public &&
        printf 'dll 6 %s' $(sha256sum < FILE | cut -c -64) > signed.txt &&
        openssl pkeyutl -sign -inkey secret.pem -rawin -in signed.txt | base64 -w 0 > signature)";
    ASSERT_EQ(std::system(commands.c_str()), 0);
    Deployment::getInstance().codePatchKey = engine::files::read(folder / "public");
    EXPECT_TRUE(hasValidSignature("dll", 6, engine::files::read(folder / "signature"), "patch"));
}

}  // namespace
}  // namespace client
