#include "client/core/LogManager.h"
#include "client/core/crypto/AESClass.h"
#include "client/core/crypto/CryptoBase.h"
#include "client/core/crypto/RSAClass.h"
#include "engine/core/Encoding.h"

#include <gtest/gtest.h>

namespace client {
namespace {

using engine::Bytes;

TEST(AESClass, encryptedTextsAreDecryptedAndPlainOnesStayUnchanged) {
    for (const std::string text : {"{}", "{\"name\":\"\xE7\x8E\x8B\"}", "a"}) {
        const std::string token = AESClass::randomKeyAndEncryContent(text);
        EXPECT_EQ((token.substr(0, 8) + token.substr(token.size() - 8)).find_first_of("Z+/="),
                  std::string::npos);
        EXPECT_EQ(AESClass::getDecryptPhpContent(token), text);
    }
    for (const std::string plainText : {"", "short", "{\"code\":1,\"msg\":\"no token at all\"}",
                                        "abcdefgh0123456789012345678901234567890123456789ABCDEFGH"})
        EXPECT_EQ(AESClass::getDecryptPhpContent(plainText), plainText);
    EXPECT_EQ(AESClass::randomKeyAndEncryContent(""), "");
}

TEST(AESClass, aesMatchesTheStandardTestVector) {
    const std::string key = engine::fromHex("000102030405060708090a0b0c0d0e0f");
    const Bytes plainBytes{engine::fromHex("00112233445566778899aabbccddeeff")};
    const auto encryptedBytes =
        AESClass::AesEncrypt(plainBytes, key, AESClass::Mode::ecb, AESClass::Padding::zeros);
    EXPECT_EQ(engine::toHex(encryptedBytes->data), "69c4e0d86a7b0430d8cdb78070b4c55a");
    EXPECT_EQ(AESClass::AesDecrypt(*encryptedBytes, key, AESClass::Mode::ecb, AESClass::Padding::zeros),
              plainBytes);

    EXPECT_EQ(AESClass::AesDecrypt(Bytes{"0123456789abcdef"}, key), std::nullopt);
    EXPECT_NE(LogManager::getInstance().list.back().find("\nDe fail: 48,49,"), std::string::npos);
    EXPECT_EQ(AESClass::AesDecrypt(*AESClass::AesEncrypt("text", key), key), "text");
}

TEST(AESClass, queryStringsAreConvertedToJson) {
    EXPECT_EQ(AESClass::decodeSdkStrToJson("func=notice&package=3"), R"({"func":"notice","package":"3"})");
    EXPECT_EQ(AESClass::decodeSdkStrToJson("a=QQ==&b=\"},&c&d="), R"({"a":"QQ==","b":"\"},","d":""})");
    EXPECT_EQ(AESClass::decodeSdkStrToJson(""), "{}");
}

TEST(RC4Crypto, rc4MatchesThePublishedTestVectors) {
    EXPECT_EQ(RC4Crypto::RC4.Encrypt("Plaintext", "Key", true), "BBF316E8D940AF0AD3");
    EXPECT_EQ(RC4Crypto::RC4.Encrypt("Attack at dawn", "Secret", true), "45A01F645FC35B383552544B9BF5");
    EXPECT_EQ(RC4Crypto::RC4.Decrypt("BBF316E8D940AF0AD3", "Key", true), "Plaintext");
    EXPECT_EQ(RC4Crypto::RC4.Decrypt(*RC4Crypto::RC4.Encrypt("text", "k"), "k"), "text");
}

TEST(CryptoBase, bytesAreConvertedToTextAndBack) {
    EXPECT_EQ(CryptoBase::HexToByte("0AFF"), Bytes{"\x0A\xFF"});
    for (const char* invalidHex : {"", "0", "0a", "GG"})
        EXPECT_EQ(CryptoBase::HexToByte(invalidHex), std::nullopt) << invalidHex;
    EXPECT_EQ(CryptoBase::ByteToHex({}), std::nullopt);
    EXPECT_EQ(RC4Crypto::ConvertStringToHex("AB", "-"), "41-42-");
    EXPECT_EQ(RC4Crypto::ConvertHexToString("41-42-", "-"), "AB");
    EXPECT_EQ(EncryptUtil::convertToMd5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(StringEncrypt::Decrypt(StringEncrypt::Encrypt("text", "key"), "key"), "text");
    DESKey des;
    des.setPassWord("12345678");
    EXPECT_EQ(des.Decrypt(des.Encrypt(Bytes{"text"})).data, std::string("text\0\0\0\0", 8));
}

TEST(RSAClass, rsaEncryptsAndSignsTexts) {
    std::string privateKey, publicKey, digest, signature;
    RSAClass::RSAKey(privateKey, publicKey);
    EXPECT_EQ(RSAClass::RSADecrypt(RSAClass::RSAEncrypt("\xE7\x8E\x8B", publicKey), privateKey),
              "\xE7\x8E\x8B");
    EXPECT_TRUE(RSAClass::GetHash("text", digest) &&
                RSAClass::SignatureFormatter(privateKey, digest, signature));
    EXPECT_TRUE(RSAClass::SignatureDeformatter(publicKey, digest, signature));
    RSAClass::GetHash("another", digest);
    EXPECT_FALSE(RSAClass::SignatureDeformatter(publicKey, digest, signature));
}

}  // namespace
}  // namespace client
