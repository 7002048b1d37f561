#include "engine/core/Cipher.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/Rsa.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

using Kind = Cipher::Kind;
using Mode = Cipher::Mode;
using Padding = Cipher::Padding;

TEST(Cipher, ciphersMatchThePublishedTestVectors) {
    const std::string aesKey = "000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f";
    const struct {
        Kind kind;
        std::string key, iv, plaintext, ciphertext;
    } cases[] = {
        {Kind::aes, aesKey.substr(0, 32), "", "00112233445566778899aabbccddeeff",
         "69c4e0d86a7b0430d8cdb78070b4c55a"},
        {Kind::aes, aesKey.substr(0, 48), "", "00112233445566778899aabbccddeeff",
         "dda97ca4864cdfe06eaf70a0ec0d7191"},
        {Kind::aes, aesKey, "", "00112233445566778899aabbccddeeff", "8ea2b7ca516745bfeafc49904b496089"},
        {Kind::aes, "2b7e151628aed2a6abf7158809cf4f3c", "000102030405060708090a0b0c0d0e0f",
         "6bc1bee22e409f96e93d7e117393172a", "7649abac8119b246cee98e9b12e9197d"},
        {Kind::des, "133457799bbcdff1", "", "0123456789abcdef", "85e813540f0ab405"},
        {Kind::des, "0123456789abcdef", "1234567890abcdef", "4e6f77206973207468652074696d6520",
         "e5c7cdde872bf27c43e934008c389c0f"},
        {Kind::tripleDes, "0123456789abcdef23456789abcdef01456789abcdef0123", "", "5468652071756663",
         "a826fd8ce53b855f"},
    };
    for (const auto& [kind, key, iv, plaintext, ciphertext] : cases) {
        const std::string ivBytes = fromHex(iv);
        const Cipher cipher(
            kind, fromHex(key),
            {.mode = iv.empty() ? Mode::ecb : Mode::cbc, .padding = Padding::zeros, .iv = ivBytes});
        EXPECT_EQ(toHex(cipher.encrypt(fromHex(plaintext))), ciphertext);
        EXPECT_EQ(toHex(cipher.decrypt(fromHex(ciphertext))), plaintext);
    }
}

TEST(Cipher, textIsPaddedToWholeBlocksBeforeEncryption) {
    const Cipher cipher(Kind::des, "12345678");
    const Cipher zeroPaddingCipher(Kind::des, "12345678", {.padding = Padding::zeros});
    for (std::size_t size = 0; size < 20; ++size) {
        const std::string plaintext(size, 'a');
        EXPECT_EQ(cipher.encrypt(plaintext).size(), size / 8 * 8 + 8);
        EXPECT_EQ(cipher.decrypt(cipher.encrypt(plaintext)), plaintext);
        std::string paddedPlaintext = plaintext;
        paddedPlaintext.resize((size + 7) / 8 * 8);
        EXPECT_EQ(zeroPaddingCipher.decrypt(zeroPaddingCipher.encrypt(plaintext)), paddedPlaintext)
            << "the zeros of the padding must remain after decryption";
    }
    const std::string iv(8, '\0');
    EXPECT_EQ(Cipher(Kind::des, "12345678", {.mode = Mode::cbc}).encrypt("ab"),
              Cipher(Kind::des, "12345678", {.mode = Mode::cbc, .iv = iv}).encrypt("ab"));
}

TEST(Cipher, ciphersRefuseInvalidKeysAndInvalidData) {
    EXPECT_THROW(Cipher(Kind::aes, "short"), ArgumentError);
    EXPECT_THROW(Cipher(Kind::des, std::string(16, 'a')), ArgumentError);
    EXPECT_THROW(Cipher(Kind::aes, std::string(16, 'a'), {.mode = Mode::cbc, .iv = "short"}), ArgumentError);
    const Cipher cipher(Kind::aes, std::string(16, 'a'));
    EXPECT_THROW(cipher.decrypt("not even a block"), FormatError);
    EXPECT_THROW(cipher.decrypt("odd"), FormatError);
    EXPECT_THROW(cipher.decrypt(""), FormatError);
}

TEST(Digest, digestsMatchThePublishedTestVectors) {
    EXPECT_EQ(toHex(md5("abc")), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(toHex(sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(crc32("123456789"), 0xcbf43926u);
    EXPECT_EQ(crc32("56789", crc32("1234")), 0xcbf43926u);
    Digest digest(Digest::Kind::md5);
    digest.add("a");
    digest.add("bc");
    EXPECT_EQ(digest.finish(), md5("abc"));
}

TEST(Digest, theDigestOfAnUnreadableFileThrows) {
    // A folder can be opened like a file, but not read.
    EXPECT_THROW(digestOfFile("engine", Digest::Kind::md5), Error);
}

TEST(Rsa, rsaEncryptsAndSignsWithKeysFromXml) {
    const RsaKey generatedKey = RsaKey::generate();
    const RsaKey publicKey(generatedKey.publicKeyXml());
    const RsaKey privateKey("<?xml version=\"1.0\"?>\n" + generatedKey.privateKeyXml());
    EXPECT_EQ(privateKey.privateKeyXml(), generatedKey.privateKeyXml());

    EXPECT_EQ(privateKey.decrypt(publicKey.encrypt("secret")), "secret");
    const std::string signature = privateKey.sign(md5("text"));
    EXPECT_TRUE(publicKey.verify(md5("text"), signature));
    EXPECT_FALSE(publicKey.verify(md5("other"), signature));
    EXPECT_FALSE(publicKey.verify(md5("text"), "short"));

    EXPECT_THROW(publicKey.privateKeyXml(), FormatError);
    EXPECT_THROW(publicKey.sign(md5("text")), FormatError);
    EXPECT_THROW(publicKey.encrypt(std::string(246, 'a')), FormatError);
    EXPECT_THROW(privateKey.decrypt("short"), FormatError);
    EXPECT_THROW(RsaKey("<RSAKeyValue><Modulus>AQAB</Modulus></RSAKeyValue>"), FormatError);
    EXPECT_THROW(RsaKey("no key"), FormatError);
}

}  // namespace
}  // namespace engine
