#include "client/core/crypto/AESClass.h"
#include "engine/script/List.h"

namespace client {

void bindAESClass(const engine::script::Module& module) {
    using Text = const std::string&;

    // Scripts can't choose a mode or a padding.
    module.bindClass<AESClass>("AESClass")
        .function<&AESClass::randomKeyAndEncryContent>("randomKeyAndEncryContent")
        .function<&AESClass::getDecryptPhpContent>("getDecryptPhpContent")
        .function<&AESClass::getRandomChats>("getRandomChats")
        .function<[](Text str, Text key) { return AESClass::AesEncrypt(str, key); }>("AesEncrypt")
        .function<[](Text str, Text key) { return AESClass::AesDecrypt(str, key); }>("AesDecrypt")
        .function<static_cast<std::string (*)(Text)>(&AESClass::decodeSdkStrToJson),
                  static_cast<std::string (*)(const engine::OrderedMap<std::string, std::string>&)>(
                      &AESClass::decodeSdkStrToJson)>("decodeSdkStrToJson");
}

}  // namespace client
