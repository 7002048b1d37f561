#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace client {

struct ProtoClass;
class ProtoReaderStream;
class ProtoWriterStream;

/// Base class of the messages between client and game server, and of the structures in them: plain data,
/// copied and stored like any value. Member number k of a class is field number k of the encoded message. A
/// member that is a structure always exists, even if nothing was received for it.
class ProtoMessage {
public:
    virtual ~ProtoMessage() = default;

    virtual const ProtoClass& getClass() const = 0;

    /// Encodes this message and appends it to the writer's bytes. A new message adds nothing, unless it has
    /// floating-point members, which are always sent.
    void Serialize(ProtoWriterStream& writer) const;

    /// Replaces this message with the one in the reader. Never fails, whatever the server has sent.
    void Deserialize(ProtoReaderStream reader);
    /// Like Deserialize(), but only for a new message, which needs no reset().
    void unserialize_stream(ProtoReaderStream reader);

    /// Sets all members to 0 or empty, as in a new message. Texts and lists keep their memory.
    void reset();
    void Dispose() { reset(); }

protected:
    ProtoMessage() = default;
    ProtoMessage(const ProtoMessage&) = default;
    ProtoMessage& operator=(const ProtoMessage&) = default;
};

}  // namespace client
