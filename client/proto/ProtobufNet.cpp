#include "client/proto/ProtobufNet.h"

#include "client/proto/ProtoFactory.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"

namespace client {

std::string ProtobufNet::Serialize(const ProtoMessage& message) {
    return ProtoFactory::Serialize(message);
}

std::unique_ptr<ProtoMessage> ProtobufNet::unSerialize(std::string_view body, std::string_view className) {
    try {
        return ProtoFactory::Deserialize(body, className);
    } catch (...) {
        logCurrentException();
        return nullptr;
    }
}

void ProtobufNet::logCurrentException() {
    engine::log::error("{}", engine::describeCurrentException());
}

}  // namespace client
