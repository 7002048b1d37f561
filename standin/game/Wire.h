#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace standin {

/// Settings of the game servers. Clients must use the same ones, except for the clock difference.
struct ConnectionSettings {
    std::string checksumPrefix = "sample-";
    std::string tokenKey = "sample--";
    std::int64_t tokenStartVector = 1;
    std::int64_t maxClockDifferenceSeconds = 300;
};

struct Message {
    std::int32_t number;
    std::string body;

    bool operator==(const Message&) const = default;
};

/// Splits the bytes that one client has sent into messages. It checks every detail: length, checksum, token,
/// and the zero behind the message's number.
class RequestReader {
public:
    explicit RequestReader(const ConnectionSettings& settings) : settings(settings) {}

    void add(std::string_view bytes) { receivedBytes += bytes; }
    /// The next message, or std::nullopt until it has arrived completely. Throws a std::runtime_error if the
    /// message breaks a rule.
    std::optional<Message> next();

private:
    void checkToken(std::string_view token);

    const ConnectionSettings& settings;
    std::string receivedBytes;
    std::int32_t requestCount = 0;
};

/// Encodes a message from a server to a client.
std::string encodeReply(std::int32_t number, std::int32_t error, std::string_view body);

}  // namespace standin
