#include "client/proto/ProtoFactory.h"

#include "client/proto/ProtoClass.h"
#include "client/proto/ProtoReaderStream.h"
#include "client/proto/ProtoWriterStream.h"
#include "engine/core/Error.h"

#include <algorithm>
#include <new>

namespace client {

int ProtoFactory::find_key_index(std::string_view name) {
    const auto classNameOf = [](const ProtoClass* type) { return std::string_view(type->name); };
    const auto found = std::ranges::lower_bound(classes, name, {}, classNameOf);
    return found != classes.end() && classNameOf(*found) == name ? static_cast<int>(found - classes.begin())
                                                                 : -1;
}

std::unique_ptr<ProtoMessage> ProtoFactory::create_instance(std::string_view name) {
    const int index = find_key_index(name);
    if (index < 0) return nullptr;
    const ProtoClass& type = *classes[static_cast<std::size_t>(index)];
    return std::unique_ptr<ProtoMessage>(type.construct(::operator new(type.size), 1));
}

int ProtoFactory::recycle_instance(std::string_view name, ProtoMessage& message) {
    if (find_key_index(name) < 0) return -1;
    message.reset();
    return 0;
}

std::string ProtoFactory::Serialize(const ProtoMessage& message) {
    ProtoWriterStream writer;
    message.Serialize(writer);
    return std::string(writer.bytes());
}

std::unique_ptr<ProtoMessage> ProtoFactory::Deserialize(std::string_view body, std::string_view name) {
    auto message = create_instance(name);
    if (!message) throw engine::ArgumentError("no message is called \"{}\"", name);
    message->unserialize_stream(ProtoReaderStream(body));
    return message;
}

}  // namespace client
