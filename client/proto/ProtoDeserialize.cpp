#include "client/proto/ProtoClass.h"
#include "client/proto/ProtoReaderStream.h"

#include <concepts>

namespace client {
namespace {

template <class T>
concept Number = std::is_arithmetic_v<T>;

/// Decodes a message. The type of the member alone decides how a value is read. The wire type in its key is
/// ignored, so packed lists can't be read. No structure can contain itself, so nesting is never deep.
class Decoder {
public:
    explicit Decoder(ProtoReaderStream reader) : reader(reader) {}

    void readMembers(const ProtoClass& type, ProtoMessage& message) {
        while (reader.readable_bytes() > 0) {
            const std::uint64_t key = reader.read_uint64();
            const std::uint64_t fieldNumber = key >> 3;
            if (fieldNumber - 1 < type.m_field_size) {
                const ProtoField& field = type.m_field_list[fieldNumber - 1];
                if (field.field_type == ProtoType::int32)  // faster; most members are int32
                    readElement(field, field.valueIn<std::int32_t>(message));
                else
                    field.visit([&](auto& value) { readMember(fieldNumber, field, value); }, message);
            } else {
                reader.skip(key);
            }
        }
    }

private:
    template <Number T>
    void readElement(const ProtoField&, T& value) {
        if constexpr (std::same_as<T, float>)
            value = reader.read_float();
        else if constexpr (std::same_as<T, double>)
            value = reader.read_double();
        else if constexpr (std::same_as<T, bool>)
            value = static_cast<std::uint32_t>(reader.read_uint64()) != 0;
        else
            value = static_cast<T>(reader.read_uint64());
    }
    void readElement(const ProtoField& field, std::string& value) {
        const std::string_view bytes = reader.read_message_byte();
        if (field.base_field_type() == static_cast<int>(ProtoType::string))
            assignAsUtf8(value, bytes);
        else
            value.assign(bytes);
    }

    template <class T>
    void readMember(std::uint64_t, const ProtoField& field, T& value) {
        readElement(field, value);
    }
    void readMember(std::uint64_t, const ProtoField& field, ProtoMessage& value) {
        const std::string_view content = reader.read_message_byte();
        if (content.empty()) return;
        // If a message contains this member twice, the second value replaces the first completely.
        value.reset();
        Decoder(ProtoReaderStream(content)).readMembers(*field.messageClass, value);
    }
    template <class T>
    void readMember(std::uint64_t fieldNumber, const ProtoField& field, std::vector<T>& list) {
        const Run elementRun = findConsecutiveElements(fieldNumber, [&](Decoder& lookahead) {
            if constexpr (Number<T>) {
                T value;
                lookahead.readElement(field, value);
            } else {
                lookahead.reader.read_message_byte();
            }
            return true;
        });
        const std::size_t oldSize = list.size();
        list.resize(oldSize + elementRun.count);
        for (std::size_t i = oldSize; i < list.size(); ++i) {
            if (i > oldSize) reader.read_uint64();
            readElement(field, list[i]);
        }
    }
    void readMember(std::uint64_t fieldNumber, const ProtoField& field, ProtoListBase& list) {
        const ProtoClass& type = *field.messageClass;
        const auto isNonEmptyMessage = [](Decoder& lookahead) {
            return !lookahead.reader.read_message_byte().empty();
        };
        const Run elementRun = findConsecutiveElements(fieldNumber, isNonEmptyMessage);
        ProtoMessage* next = elementRun.count > 0 ? list.append(type, elementRun.count) : nullptr;
        for (std::size_t remainingCount = elementRun.count; remainingCount > 0;) {
            const std::string_view content = reader.read_message_byte();
            if (!content.empty()) {
                Decoder(ProtoReaderStream(content)).readMembers(type, *next);
                next = elementAt(next, type, 1);
                --remainingCount;
            }
            if (remainingCount > 0) reader.read_uint64();
        }
        reader = elementRun.end;
    }

    /// Elements of one list that follow one another in the encoded message. They are counted before they are
    /// read, so that the list allocates its memory only once.
    struct Run {
        std::size_t count;
        ProtoReaderStream end;
    };
    template <class Skip>
    Run findConsecutiveElements(std::uint64_t fieldNumber, Skip skipElement) const {
        Decoder lookahead = *this;
        Run elementRun{0, reader};
        do {
            if (skipElement(lookahead)) ++elementRun.count;
            elementRun.end = lookahead.reader;
        } while (lookahead.reader.readable_bytes() > 0 && lookahead.reader.read_uint64() >> 3 == fieldNumber);
        return elementRun;
    }

    ProtoReaderStream reader;
};

}  // namespace

void ProtoMessage::Deserialize(ProtoReaderStream stream) {
    reset();
    unserialize_stream(stream);
}

void ProtoMessage::unserialize_stream(ProtoReaderStream stream) {
    Decoder(stream).readMembers(getClass(), *this);
}

void ProtoMessage::reset() {
    const ProtoClass& type = getClass();
    for (std::uint64_t i = 0; i < type.m_field_size; ++i) {
        const auto resetMember = []<class T>(T& value) {
            if constexpr (Number<T>)
                value = 0;
            else if constexpr (std::same_as<T, ProtoMessage>)
                value.reset();
            else
                value.clear();
        };
        type.m_field_list[i].visit(resetMember, *this);
    }
}

}  // namespace client
