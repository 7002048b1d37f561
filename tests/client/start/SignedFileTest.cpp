#include "client/start/Deployment.h"
#include "client/start/SignedFile.h"
#include "engine/app/Files.h"
#include "engine/core/Digest.h"
#include "tests/client/start/SigningKey.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace client {
namespace {

bool isGenuine(std::string_view kind, std::int64_t version, std::string_view signature,
               std::string_view file) {
    return SignedFile{kind, version, signature}.isGenuine(engine::sha256(file));
}

TEST(SignedFile, isGenuineOnlyAsThePublisherMadeIt) {
    const SigningKey key;
    std::string& setting = Deployment::getInstance().codePatchKey;
    setting = key.publicHalf();
    const std::string signature = key.sign("dll", 6, "patch");
    EXPECT_TRUE(isGenuine("dll", 6, signature, "patch"));

    EXPECT_FALSE(isGenuine("dll", 6, signature, "Patch"));
    EXPECT_FALSE(isGenuine("dll", 7, signature, "patch")) << "an old patch under a new version";
    EXPECT_FALSE(isGenuine("app", 6, signature, "patch"));
    EXPECT_FALSE(isGenuine("dll", 6, SigningKey().sign("dll", 6, "patch"), "patch")) << "somebody else";
    for (const char* wrong : {"", "AAAA", "no Base64!"}) EXPECT_FALSE(isGenuine("dll", 6, wrong, "patch"));

    for (const char* wrong : {"", "AAAA", "no Base64!"}) {
        setting = wrong;
        EXPECT_FALSE(isGenuine("dll", 6, signature, "patch"));
    }
}

TEST(SignedFile, isSignedWithTheCommandsOfItsHeader) {
    const engine::TemporaryFolder folder;
    engine::files::write(folder / "FILE", "patch");
    const std::string commands = "cd " + folder.path + R"( &&
        openssl genpkey -algorithm ed25519 -out secret.pem &&
        openssl pkey -in secret.pem -pubout | sed -n 2p | tr -d '\n' > public &&
        printf 'dll 6 %s' $(sha256sum < FILE | cut -c -64) > signed.txt &&
        openssl pkeyutl -sign -inkey secret.pem -rawin -in signed.txt | base64 -w 0 > signature)";
    ASSERT_EQ(std::system(commands.c_str()), 0);
    Deployment::getInstance().codePatchKey = engine::files::read(folder / "public");
    EXPECT_TRUE(isGenuine("dll", 6, engine::files::read(folder / "signature"), "patch"));
}

}  // namespace
}  // namespace client
