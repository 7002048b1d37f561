#pragma once

#include "engine/core/Json.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string>

namespace client {

/// Asks a web service whether a text that the player wrote may be shown to others. Its account is a part of
/// the settings. Main thread only.
class SignatureUtil : public engine::Permanent {
public:
    static SignatureUtil& Instance();

    /// The answer is the event "Text_Check_Pass" with what to do, a number of the service. The type goes
    /// along as it is.
    void CheckContent(std::int32_t type, const std::string& content);

    /// Of this device, the last one that leads outside.
    static std::string GetIP();
    /// Over all fields in the order of their names.
    static std::string genSignature(const std::string& key, const engine::Json::Members& fields);

private:
    SignatureUtil() = default;
    void checkComplete(const std::string& text, const engine::Value& param);
};

}  // namespace client
