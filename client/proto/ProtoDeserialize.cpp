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

    void members(const ProtoClass& type, ProtoMessage& message) {
        while (reader.readable_bytes() > 0) {
            const std::uint64_t key = reader.read_uint64();
            const std::uint64_t number = key >> 3;
            if (number - 1 < type.m_field_size) {
                const ProtoField& field = type.m_field_list[number - 1];
                if (field.field_type == ProtoType::int32)  // faster; two thirds of all members are int32
                    element(field, field.in<std::int32_t>(message));
                else
                    field.visit([&](auto& value) { member(number, field, value); }, message);
            } else {
                reader.skip(key);
            }
        }
    }

private:
    template <Number T>
    void element(const ProtoField&, T& value) {
        if constexpr (std::same_as<T, float>)
            value = reader.read_float();
        else if constexpr (std::same_as<T, double>)
            value = reader.read_double();
        else if constexpr (std::same_as<T, bool>)
            value = static_cast<std::uint32_t>(reader.read_uint64()) != 0;
        else
            value = static_cast<T>(reader.read_uint64());
    }
    void element(const ProtoField& field, std::string& value) {
        const std::string_view bytes = reader.read_message_byte();
        if (field.base_field_type() == static_cast<int>(ProtoType::string))
            assignAsUtf8(value, bytes);
        else
            value.assign(bytes);
    }

    template <class T>
    void member(std::uint64_t, const ProtoField& field, T& value) {
        element(field, value);
    }
    void member(std::uint64_t, const ProtoField& field, ProtoMessage& value) {
        const std::string_view content = reader.read_message_byte();
        if (content.empty()) return;
        // If a message contains this member twice, the second value replaces the first completely.
        value.reset();
        Decoder(ProtoReaderStream(content)).members(*field.message, value);
    }
    template <class T>
    void member(std::uint64_t number, const ProtoField& field, std::vector<T>& list) {
        const Run run = findConsecutiveElements(number, [&](Decoder& ahead) {
            if constexpr (Number<T>) {
                T value;
                ahead.element(field, value);
            } else {
                ahead.reader.read_message_byte();
            }
            return true;
        });
        const std::size_t first = list.size();
        list.resize(first + run.count);
        for (std::size_t i = first; i < list.size(); ++i) {
            if (i > first) reader.read_uint64();
            element(field, list[i]);
        }
    }
    void member(std::uint64_t number, const ProtoField& field, ProtoListBase& list) {
        const ProtoClass& type = *field.message;
        const auto isNonEmptyMessage = [](Decoder& ahead) {
            return !ahead.reader.read_message_byte().empty();
        };
        const Run run = findConsecutiveElements(number, isNonEmptyMessage);
        ProtoMessage* next = run.count > 0 ? list.append(type, run.count) : nullptr;
        for (std::size_t left = run.count; left > 0;) {
            const std::string_view content = reader.read_message_byte();
            if (!content.empty()) {
                Decoder(ProtoReaderStream(content)).members(type, *next);
                next = elementAt(next, type, 1);
                --left;
            }
            if (left > 0) reader.read_uint64();
        }
        reader = run.end;
    }

    /// Elements of one list that follow one another in the encoded message. They are counted before they are
    /// read, so that the list allocates its memory only once.
    struct Run {
        std::size_t count;
        ProtoReaderStream end;
    };
    template <class Skip>
    Run findConsecutiveElements(std::uint64_t number, Skip skip) const {
        Decoder ahead = *this;
        Run run{0, reader};
        do {
            if (skip(ahead)) ++run.count;
            run.end = ahead.reader;
        } while (ahead.reader.readable_bytes() > 0 && ahead.reader.read_uint64() >> 3 == number);
        return run;
    }

    ProtoReaderStream reader;
};

}  // namespace

void ProtoMessage::Deserialize(ProtoReaderStream stream) {
    reset();
    unserialize_stream(stream);
}

void ProtoMessage::unserialize_stream(ProtoReaderStream stream) {
    Decoder(stream).members(getClass(), *this);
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
