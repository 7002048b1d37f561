#pragma once

#include "client/proto/ProtoMessage.h"
#include "client/proto/ProtoReaderStream.h"

#include <memory>
#include <string>
#include <string_view>

namespace client {

/// Converts messages to the bodies of packets, and back.
///
///     const auto reply = ProtobufNet::unSerialize<Proto50100001>(body);
///     if (reply && !reply->role_list.empty()) enterGame(reply->role_list[0].role_id);
///
/// A body is decoded even if it is damaged. The result is null, and an error is logged, only if the memory is
/// exhausted or no message class has the given name.
class ProtobufNet {
public:
    static std::string Serialize(const ProtoMessage& message);

    template <class Message>
    static std::unique_ptr<Message> unSerialize(std::string_view body) {
        try {
            auto message = std::make_unique<Message>();
            message->unserialize_stream(ProtoReaderStream(body));
            return message;
        } catch (...) {
            logCurrentException();
            return nullptr;
        }
    }
    static std::unique_ptr<ProtoMessage> unSerialize(std::string_view body, std::string_view className);

private:
    static void logCurrentException();
};

}  // namespace client
