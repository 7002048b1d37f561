#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace client {

struct ProtoClass;
class ProtoReaderStream;
class ProtoWriterStream;

/// Base of the messages between client and game server, and of the structures in them: plain data, copied and
/// kept like any value. Member k of a class is field k of the encoded message. A structure that a message
/// holds is always there.
class ProtoMessage {
public:
    virtual ~ProtoMessage() = default;

    /// Its name and its members.
    virtual const ProtoClass& getClass() const = 0;

    /// Adds the encoded message to what the writer holds. A new message adds nothing, unless it has
    /// floating-point numbers, which are always sent.
    void Serialize(ProtoWriterStream& writer) const;

    /// Replaces the whole content by what the reader holds. Nothing that a server sends makes it fail.
    void Deserialize(ProtoReaderStream reader);
    /// The same for a message that is new, which needs no reset().
    void unserialize_stream(ProtoReaderStream reader);

    /// Makes it a new message again, but keeps the memory of its texts and lists.
    void reset();
    void Dispose() { reset(); }

protected:
    ProtoMessage() = default;
    ProtoMessage(const ProtoMessage&) = default;
    ProtoMessage& operator=(const ProtoMessage&) = default;
};

}  // namespace client
