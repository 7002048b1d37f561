// Compares the client's codec with the standard protobuf library, which gets the same catalogue of messages.
// Both must encode each message to the same bytes.

#include "client/proto/ProtoFactory.h"
#include "client/proto/ProtoReaderStream.h"
#include "client/proto/messages/ProtoEveryKind.h"
#include "tests/client/proto/SampleMessages.h"

#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>
#include <gtest/gtest.h>

#include <fstream>

namespace client {
namespace {

using google::protobuf::DescriptorPool;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;

const google::protobuf::FileDescriptor& protocol() {
    static DescriptorPool& pool = *new DescriptorPool;
    static const auto* file = [] {
        std::ifstream compiled(COMPILED_PROTOCOL, std::ios::binary);
        google::protobuf::FileDescriptorSet set;
        if (!set.ParseFromIstream(&compiled)) throw std::runtime_error(COMPILED_PROTOCOL " can't be read");
        return pool.BuildFile(set.file(0));
    }();
    return *file;
}

std::unique_ptr<Message> newProtobufMessage(const std::string& name) {
    static auto& factory = *new google::protobuf::DynamicMessageFactory;
    return std::unique_ptr<Message>(factory.GetPrototype(protocol().FindMessageTypeByName(name))->New());
}

std::unique_ptr<ProtoMessage> newClientMessage(const std::string& name) {
    if (name == "ProtoEveryKind") return std::make_unique<ProtoEveryKind>();
    if (name == "ProtoInner") return std::make_unique<ProtoInner>();
    return ProtoFactory::create_instance(name);
}

/// Copies a message of the client into a message of the protobuf library. Empty structures are left out, even
/// in lists, because our codec doesn't write them. This is the only difference between the two codecs.
class Copy {
public:
    Copy(const ProtoMessage& from, Message& to) : to(to), reflection(*to.GetReflection()) {
        const ProtoClass& type = from.getClass();
        EXPECT_EQ(static_cast<int>(type.m_field_size), to.GetDescriptor()->field_count()) << type.name;
        for (std::uint64_t i = 0; i < type.m_field_size; ++i) {
            const ProtoField& ours = type.m_field_list[i];
            field = to.GetDescriptor()->FindFieldByNumber(static_cast<int>(i) + 1);
            EXPECT_EQ(field->name(), ours.name);
            EXPECT_EQ(field->is_repeated(), ours.is_array()) << type.name << "." << ours.name;
            ours.visit([&](const auto& member) { set(member, ours); }, from);
        }
    }

private:
    void set(const ProtoMessage& member, const ProtoField&) {
        if (Copy(member, *reflection.MutableMessage(&to, field)).to.ByteSizeLong() == 0)
            reflection.ClearField(&to, field);
    }
    void set(const ProtoListBase& list, const ProtoField& ours) {
        for (std::size_t i = 0; i < list.size(); ++i) {
            const ProtoMessage& element = *elementAt(list.data(), *ours.message, i);
            if (Copy(element, *reflection.AddMessage(&to, field)).to.ByteSizeLong() == 0)
                reflection.RemoveLast(&to, field);
        }
    }
    template <class T>
    void set(const std::vector<T>& list, const ProtoField&) {
        for (const T& value : list) put(value, true);
    }
    template <class T>
    void set(const T& value, const ProtoField&) {
        put(value, false);
    }

    template <class T>
    void put(const T& value, bool isListElement) {
        const auto call = [&](auto setMember, auto addElement) {
            isListElement ? (reflection.*addElement)(&to, field, value)
                          : (reflection.*setMember)(&to, field, value);
        };
        if constexpr (std::is_same_v<T, std::int32_t>) call(&Reflection::SetInt32, &Reflection::AddInt32);
        if constexpr (std::is_same_v<T, std::int64_t>) call(&Reflection::SetInt64, &Reflection::AddInt64);
        if constexpr (std::is_same_v<T, std::uint32_t>) call(&Reflection::SetUInt32, &Reflection::AddUInt32);
        if constexpr (std::is_same_v<T, std::uint64_t>) call(&Reflection::SetUInt64, &Reflection::AddUInt64);
        if constexpr (std::is_same_v<T, float>) call(&Reflection::SetFloat, &Reflection::AddFloat);
        if constexpr (std::is_same_v<T, double>) call(&Reflection::SetDouble, &Reflection::AddDouble);
        if constexpr (std::is_same_v<T, bool>) call(&Reflection::SetBool, &Reflection::AddBool);
        if constexpr (std::is_same_v<T, std::string>) call(&Reflection::SetString, &Reflection::AddString);
    }

    Message& to;
    const Reflection& reflection;
    const FieldDescriptor* field = nullptr;
};

void compareEveryMessageWithLibrary(Values values) {
    EXPECT_GE(ProtoFactory::classes.size(), 1139u);  // no message may be removed
    EXPECT_EQ(protocol().message_type_count(), std::ssize(ProtoFactory::classes) + 2);
    for (int i = 0; i < protocol().message_type_count(); ++i) {
        const std::string& name = protocol().message_type(i)->name();
        const auto ours = newClientMessage(name);
        ASSERT_TRUE(ours) << name;
        SampleMessages(values).fill(*ours);
        const auto protobufMessage = newProtobufMessage(name);
        Copy(*ours, *protobufMessage);

        const std::string body = ProtoFactory::Serialize(*ours);
        ASSERT_EQ(body, protobufMessage->SerializeAsString()) << name;

        const auto read = newProtobufMessage(name);
        ASSERT_TRUE(read->ParseFromString(body)) << name;
        ASSERT_EQ(read->SerializeAsString(), body) << name;

        // Decodes into a message that already has other values.
        const auto decoded = newClientMessage(name);
        SampleMessages(Values::ordinary).fill(*decoded);
        decoded->Deserialize(ProtoReaderStream(body));
        ASSERT_EQ(ProtoFactory::Serialize(*decoded), body) << name;
    }
}

TEST(ProtobufLibrary, theProtobufLibraryEncodesOrdinaryValuesLikeTheClient) {
    compareEveryMessageWithLibrary(Values::ordinary);
}
TEST(ProtobufLibrary, theProtobufLibraryEncodesExtremeValuesLikeTheClient) {
    compareEveryMessageWithLibrary(Values::extreme);
}
TEST(ProtobufLibrary, theProtobufLibraryEncodesEmptyValuesLikeTheClient) {
    compareEveryMessageWithLibrary(Values::empty);
}

}  // namespace
}  // namespace client
