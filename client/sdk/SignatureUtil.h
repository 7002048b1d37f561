#pragma once

#include "engine/core/Json.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string>

namespace client {

/// Asks a web service whether a text that the player wrote may be shown to others. The class Deployment has
/// the address of the service, and the account there. Main thread only.
class SignatureUtil : public engine::Permanent {
public:
    static SignatureUtil& Instance();

    /// Sends a text to the service. The service answers with a number that says what to do with the text.
    /// This number arrives with the event "Text_Check_Pass". `type` is only passed on to the service.
    void CheckContent(std::int32_t type, const std::string& content);

    /// An IP address of this device. It is a loopback address only if the device has no other address.
    static std::string GetIP();
    /// The signature of a request: the MD5 of its fields, sorted by name, with `key` at the end.
    static std::string genSignature(const std::string& key, const engine::Json::Members& fields);

private:
    SignatureUtil() = default;
    void checkComplete(const std::string& text, const engine::Value& param);
};

}  // namespace client
