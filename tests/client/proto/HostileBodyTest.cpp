#include "client/proto/ProtoFactory.h"
#include "client/proto/ProtoReaderStream.h"
#include "client/proto/messages/Proto50105008.h"
#include "client/proto/messages/Proto50129002.h"
#include "client/proto/messages/ProtoEveryKind.h"
#include "tests/client/proto/SampleMessages.h"

#include <gtest/gtest.h>

namespace client {
namespace {

std::vector<std::unique_ptr<ProtoMessage>> messagesOfAllClasses() {
    std::vector<std::unique_ptr<ProtoMessage>> messages;
    for (const ProtoClass* type : ProtoFactory::classes)
        messages.push_back(ProtoFactory::create_instance(type->name));
    messages.push_back(std::make_unique<ProtoEveryKind>());
    return messages;
}

/// Checks that these bytes can be decoded. Encoding the message and decoding it again must not change it.
void expectStableEncoding(std::string_view body, ProtoMessage& message) {
    // The bytes are copied into their own memory, so that the sanitizer notices a read beyond their end.
    const std::vector<char> bytes(body.begin(), body.end());
    message.Deserialize(ProtoReaderStream({bytes.data(), bytes.size()}));
    const std::string encoded = ProtoFactory::Serialize(message);
    message.Deserialize(ProtoReaderStream(encoded));
    ASSERT_EQ(ProtoFactory::Serialize(message), encoded) << message.getClass().name;
}

TEST(HostileBody, truncatedMessagesCanBeDecoded) {
    for (const auto& message : messagesOfAllClasses()) {
        SampleMessages(SampleValues::ordinary).fill(*message);
        const std::string body = ProtoFactory::Serialize(*message);
        // Long bodies repeat the same structures, so the beginning is enough.
        for (std::size_t truncatedSize = 0; truncatedSize < std::min<std::size_t>(body.size(), 250);
             ++truncatedSize)
            expectStableEncoding(std::string_view(body).substr(0, truncatedSize), *message);
    }
}

TEST(HostileBody, randomBytesCanBeDecodedAsAMessage) {
    std::minstd_rand random;
    for (const auto& message : messagesOfAllClasses()) {
        for (int round = 0; round < 40; ++round) {
            std::string randomBytes(random() % 100, 0);
            // Every second round has only small bytes, because many of them are valid keys and lengths.
            for (char& byte : randomBytes) byte = static_cast<char>(random() % (round % 2 ? 256 : 64));
            expectStableEncoding(randomBytes, *message);
        }
    }
}

TEST(HostileBody, aMessageWithAFalseLengthAllocatesLittleMemory) {
    Proto50105008 message;
    message.Deserialize(ProtoReaderStream("\x22\xFF\xFF\xFF\xFF\x07"));  // announces a value of two gigabytes
    EXPECT_LT(message.content.capacity(), 100u);
    message.Deserialize(ProtoReaderStream("\x22\xFF\xFF\xFF\xFF\x07sound"));
    EXPECT_EQ(message.content, "sound");
}

// If the decoding time grew with the square of the length, this test would take hours.
TEST(HostileBody, decodingTimeGrowsLinearlyWithTheMessageLength) {
    const auto repeat = [](std::string_view records) {
        std::string body;
        while (body.size() < 4'000'000) body += records;
        return body;
    };
    Proto50129002 message;
    message.Deserialize(ProtoReaderStream(repeat(std::string_view("\x12\x00", 2))));
    EXPECT_EQ(message.points.size(), 0u);
    message.Deserialize(ProtoReaderStream(repeat("\x12\x02\x08\x01\x32\x02\x08\x01")));
    EXPECT_EQ(message.points.size(), 500'000u);
    EXPECT_EQ(message.pass_points.size(), 500'000u);
    message.Deserialize(ProtoReaderStream(repeat("\x22\x02\x08\x01")));
    EXPECT_EQ(message.stars.key, 1);
}

}  // namespace
}  // namespace client
