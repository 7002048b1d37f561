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
        std::ifstream descriptorFile(COMPILED_PROTOCOL, std::ios::binary);
        google::protobuf::FileDescriptorSet descriptorSet;
        if (!descriptorSet.ParseFromIstream(&descriptorFile))
            throw std::runtime_error(COMPILED_PROTOCOL " can't be read");
        return pool.BuildFile(descriptorSet.file(0));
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
class MessageCopier {
public:
    MessageCopier(const ProtoMessage& clientMessage, Message& protobufMessage)
        : protobufMessage(protobufMessage), reflection(*protobufMessage.GetReflection()) {
        const ProtoClass& type = clientMessage.getClass();
        EXPECT_EQ(static_cast<int>(type.m_field_size), protobufMessage.GetDescriptor()->field_count())
            << type.name;
        for (std::uint64_t i = 0; i < type.m_field_size; ++i) {
            const ProtoField& clientField = type.m_field_list[i];
            field = protobufMessage.GetDescriptor()->FindFieldByNumber(static_cast<int>(i) + 1);
            EXPECT_EQ(field->name(), clientField.name);
            EXPECT_EQ(field->is_repeated(), clientField.is_array()) << type.name << "." << clientField.name;
            clientField.visit([&](const auto& member) { copyField(member, clientField); }, clientMessage);
        }
    }

private:
    void copyField(const ProtoMessage& member, const ProtoField&) {
        if (MessageCopier(member, *reflection.MutableMessage(&protobufMessage, field))
                .protobufMessage.ByteSizeLong() == 0)
            reflection.ClearField(&protobufMessage, field);
    }
    void copyField(const ProtoListBase& list, const ProtoField& clientField) {
        for (std::size_t i = 0; i < list.size(); ++i) {
            const ProtoMessage& element = *elementAt(list.data(), *clientField.messageClass, i);
            if (MessageCopier(element, *reflection.AddMessage(&protobufMessage, field))
                    .protobufMessage.ByteSizeLong() == 0)
                reflection.RemoveLast(&protobufMessage, field);
        }
    }
    template <class T>
    void copyField(const std::vector<T>& list, const ProtoField&) {
        for (const T& value : list) writeValue(value, true);
    }
    template <class T>
    void copyField(const T& value, const ProtoField&) {
        writeValue(value, false);
    }

    template <class T>
    void writeValue(const T& value, bool isListElement) {
        const auto callReflection = [&](auto setMember, auto addElement) {
            isListElement ? (reflection.*addElement)(&protobufMessage, field, value)
                          : (reflection.*setMember)(&protobufMessage, field, value);
        };
        if constexpr (std::is_same_v<T, std::int32_t>)
            callReflection(&Reflection::SetInt32, &Reflection::AddInt32);
        if constexpr (std::is_same_v<T, std::int64_t>)
            callReflection(&Reflection::SetInt64, &Reflection::AddInt64);
        if constexpr (std::is_same_v<T, std::uint32_t>)
            callReflection(&Reflection::SetUInt32, &Reflection::AddUInt32);
        if constexpr (std::is_same_v<T, std::uint64_t>)
            callReflection(&Reflection::SetUInt64, &Reflection::AddUInt64);
        if constexpr (std::is_same_v<T, float>) callReflection(&Reflection::SetFloat, &Reflection::AddFloat);
        if constexpr (std::is_same_v<T, double>)
            callReflection(&Reflection::SetDouble, &Reflection::AddDouble);
        if constexpr (std::is_same_v<T, bool>) callReflection(&Reflection::SetBool, &Reflection::AddBool);
        if constexpr (std::is_same_v<T, std::string>)
            callReflection(&Reflection::SetString, &Reflection::AddString);
    }

    Message& protobufMessage;
    const Reflection& reflection;
    const FieldDescriptor* field = nullptr;
};

void compareEveryMessageWithLibrary(SampleValues values) {
    EXPECT_GE(ProtoFactory::classes.size(), 1139u);  // no message may be removed
    EXPECT_EQ(protocol().message_type_count(), std::ssize(ProtoFactory::classes) + 2);
    for (int i = 0; i < protocol().message_type_count(); ++i) {
        const std::string& name = protocol().message_type(i)->name();
        const auto clientMessage = newClientMessage(name);
        ASSERT_TRUE(clientMessage) << name;
        SampleMessages(values).fill(*clientMessage);
        const auto protobufMessage = newProtobufMessage(name);
        MessageCopier(*clientMessage, *protobufMessage);

        const std::string body = ProtoFactory::Serialize(*clientMessage);
        ASSERT_EQ(body, protobufMessage->SerializeAsString()) << name;

        const auto parsedMessage = newProtobufMessage(name);
        ASSERT_TRUE(parsedMessage->ParseFromString(body)) << name;
        ASSERT_EQ(parsedMessage->SerializeAsString(), body) << name;

        // Decodes into a message that already has other values.
        const auto decodedMessage = newClientMessage(name);
        SampleMessages(SampleValues::ordinary).fill(*decodedMessage);
        decodedMessage->Deserialize(ProtoReaderStream(body));
        ASSERT_EQ(ProtoFactory::Serialize(*decodedMessage), body) << name;
    }
}

TEST(ProtobufLibrary, theProtobufLibraryEncodesOrdinaryValuesLikeTheClient) {
    compareEveryMessageWithLibrary(SampleValues::ordinary);
}
TEST(ProtobufLibrary, theProtobufLibraryEncodesExtremeValuesLikeTheClient) {
    compareEveryMessageWithLibrary(SampleValues::extreme);
}
TEST(ProtobufLibrary, theProtobufLibraryEncodesEmptyValuesLikeTheClient) {
    compareEveryMessageWithLibrary(SampleValues::empty);
}

}  // namespace
}  // namespace client
