// OpenSSL calls the functions for DES deprecated, but the protocol needs this cipher.
#define OPENSSL_SUPPRESS_DEPRECATED

#include "standin/game/Wire.h"

#include <openssl/des.h>
#include <zlib.h>

#include <cstdlib>
#include <cstring>
#include <ctime>
#include <stdexcept>

namespace standin {
namespace {

template <class T>
T read(std::string_view bytes, std::size_t position) {
    T value;
    std::memcpy(&value, bytes.data() + position, sizeof(value));
    return value;
}

void append(std::string& bytes, std::int32_t value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof(value));
}

std::uint32_t checksumOf(const std::string& bytes) {
    return static_cast<std::uint32_t>(
        crc32(0, reinterpret_cast<const unsigned char*>(bytes.data()), static_cast<unsigned>(bytes.size())));
}

void require(bool condition, const std::string& error) {
    if (!condition) throw std::runtime_error(error);
}

}  // namespace

std::optional<Message> RequestReader::next() {
    constexpr std::size_t headerSize = 24;
    if (receivedBytes.size() < 4) return std::nullopt;
    const auto length = read<std::int32_t>(receivedBytes, 0);
    require(length >= 20 && length <= 10'000'000, "a length of " + std::to_string(length));
    const std::size_t frameSize = 4 + static_cast<std::size_t>(length);
    if (receivedBytes.size() < frameSize) return std::nullopt;

    const std::string frame = receivedBytes.substr(0, frameSize);
    receivedBytes.erase(0, frameSize);
    const auto number = read<std::int32_t>(frame, 16);
    const std::string name = "message " + std::to_string(number);
    require(read<std::uint32_t>(frame, 4) == checksumOf(settings.checksumPrefix + frame.substr(8)),
            name + ": a wrong checksum");
    require(read<std::int32_t>(frame, 20) == 0, name + ": no zero behind its number");
    checkToken(std::string_view(frame).substr(8, 8));
    return Message{number, frame.substr(headerSize)};
}

void RequestReader::checkToken(std::string_view token) {
    DES_key_schedule key;
    DES_cblock block;
    std::memcpy(block, settings.tokenKey.data(), sizeof(block));
    DES_set_key_unchecked(&block, &key);
    std::memcpy(block, token.data(), sizeof(block));
    DES_ecb_encrypt(&block, &block, &key, DES_DECRYPT);
    for (int i = 0; i < 8; ++i)
        block[i] ^= static_cast<unsigned char>(static_cast<std::uint64_t>(settings.tokenStartVector) >>
                                               (8 * (7 - i)));

    const std::string_view decryptedToken(reinterpret_cast<const char*>(block), sizeof(block));
    const auto serialNumber = read<std::int32_t>(decryptedToken, 4);
    ++requestCount;
    require(serialNumber == requestCount,
            "serial number " + std::to_string(serialNumber) + " in place of " + std::to_string(requestCount));
    // The packet has only the lowest 32 bits of the time. Their signed value overflows in 2038, but the
    // difference stays right.
    const auto clockDifference =
        static_cast<std::int32_t>(std::time(nullptr) - read<std::int32_t>(decryptedToken, 0));
    require(std::llabs(clockDifference) <= settings.maxClockDifferenceSeconds,
            "a clock that differs by " + std::to_string(clockDifference) + " s");
}

std::string encodeReply(std::int32_t number, std::int32_t error, std::string_view body) {
    std::string frame;
    append(frame, static_cast<std::int32_t>(body.size()) + 8);
    append(frame, number);
    append(frame, error);
    return frame.append(body);
}

}  // namespace standin
