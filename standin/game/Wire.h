#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace standin {

/// What the game servers share with their clients.
struct WireSettings {
    std::string checksumPrefix = "sample-";
    std::string tokenKey = "sample--";
    std::int64_t tokenStartVector = 1;
    std::int64_t secondsOfDifference = 300;  ///< between the two clocks
};

struct Message {
    std::int32_t number;
    std::string body;

    bool operator==(const Message&) const = default;
};

/// Takes one client's stream apart and looks at every detail: length, checksum, token and the zero behind the
/// number.
class RequestReader {
public:
    explicit RequestReader(const WireSettings& settings) : settings(settings) {}

    void add(std::string_view bytes) { stream += bytes; }
    /// The next message, or none until it is complete. Throws a std::runtime_error that says what is wrong
    /// with it.
    std::optional<Message> next();

private:
    void checkToken(std::string_view token);

    const WireSettings& settings;
    std::string stream;
    std::int32_t served = 0;
};

/// The bytes that a server sends.
std::string reply(std::int32_t number, std::int32_t error, std::string_view body);

}  // namespace standin
