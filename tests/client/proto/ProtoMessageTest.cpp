#include "client/proto/ProtoClass.h"
#include "client/proto/ProtoFactory.h"
#include "client/proto/ProtobufNet.h"
#include "client/proto/messages/Proto10110028.h"
#include "client/proto/messages/Proto10115007.h"
#include "client/proto/messages/Proto10115012.h"
#include "client/proto/messages/Proto10122009.h"
#include "client/proto/messages/Proto50100001.h"
#include "client/proto/messages/Proto50100003.h"
#include "client/proto/messages/Proto50115001.h"
#include "client/proto/messages/Proto50115002.h"
#include "client/proto/messages/Proto50118017.h"
#include "client/proto/messages/Proto50122004.h"
#include "client/proto/messages/Proto50131044.h"
#include "client/proto/messages/Proto50137002.h"
#include "client/proto/messages/Proto50150002.h"
#include "client/proto/messages/Proto80101001.h"
#include "client/proto/messages/Proto80119001.h"
#include "client/proto/messages/Proto80129002.h"
#include "client/proto/messages/ProtoActionVo.h"
#include "engine/core/Encoding.h"
#include "engine/core/Log.h"

#include <gmock/gmock.h>

#include <bit>

namespace client {
namespace {

using testing::ElementsAre;

/// The encoded bytes, in hex, of a message that `fill` has filled.
template <class Message>
std::string encodeMessageToHex(void (*fill)(Message&)) {
    Message message;
    fill(message);
    return engine::toHex(ProtobufNet::Serialize(message));
}

template <class Message>
std::unique_ptr<Message> decodeMessageFromHex(std::string_view hex) {
    return ProtobufNet::unSerialize<Message>(engine::fromHex(hex));
}

TEST(ProtoMessage, messagesAreEncodedToTheBytesThatServersExpect) {
    // Integers: 0 isn't encoded at all, and a negative number takes ten bytes.
    EXPECT_EQ(encodeMessageToHex<Proto10115007>([](auto& request) { request.id = 300; }), "08ac02");
    EXPECT_EQ(encodeMessageToHex<Proto10115007>([](auto& request) { request.id = -1; }),
              "08ffffffffffffffffff01");
    EXPECT_EQ(encodeMessageToHex<Proto10115007>([](auto&) {}), "");
    EXPECT_EQ(encodeMessageToHex<Proto10110028>([](auto& request) { request.script_type = ~0u; }),
              "08ffffffff0f");
    EXPECT_EQ(encodeMessageToHex<Proto50131044>([](auto& reply) { reply.total_score = ~0ull; }),
              "10ffffffffffffffffff01");
    EXPECT_EQ(encodeMessageToHex<Proto80129002>([](auto& push) { push.is_have_open = true; }), "1001");
    EXPECT_EQ(encodeMessageToHex<Proto10122009>([](auto& request) { request.delete_ = 1; }), "2001");

    // Floating-point numbers are encoded even if they are 0, and even inside an otherwise empty structure.
    EXPECT_EQ(encodeMessageToHex<Proto80119001>([](auto& push) { push.money_value = 6; }),
              "090000000000001840");
    EXPECT_EQ(encodeMessageToHex<Proto50150002>([](auto&) {}), "0a09190000000000000000");

    // Lists: the key of the list, like 08, is repeated before each element. Empty structures are left out.
    EXPECT_EQ(encodeMessageToHex<Proto10115012>([](auto& request) {
                  request.hero_list = {101, 0};
              }),
              "08650800");
    EXPECT_EQ(encodeMessageToHex<Proto50122004>([](auto& reply) {
                  reply.server_list = {"a", "", "b"};
              }),
              "1a01611a001a0162");
    EXPECT_EQ(encodeMessageToHex<Proto50115002>([](auto& reply) {
                  reply.reward_list.emplace_back().key = 1;
                  reply.reward_list.emplace_back();
                  reply.reward_list.emplace_back().value = 2;
              }),
              "0a0208010a021002");
}

struct EncodedMessage {
    const char* messageName;
    const char* hex;
};

TEST(ProtoMessage, emptyMessagesStillEncodeTheirFloatingPointMembers) {
    for (const auto& [messageName, hex] : std::initializer_list<EncodedMessage>{
             {"Proto10100001", ""},
             {"Proto50139015", "1500000000"},
             {"Proto50143001", "090000000000000000"},
             {"Proto50164022", "210000000000000000"},
             {"Proto50164029", "1a094900000000000000002209490000000000000000"},
             {"Proto80102011", "7500000000"},
             {"Proto80102021", "110000000000000000"},
             {"ProtoBelongEquipGift", "1209210000000000000000"},
             {"ProtoGalaxyTeamSimple", "490000000000000000"},
         })
        EXPECT_EQ(engine::toHex(ProtoFactory::Serialize(*ProtoFactory::create_instance(messageName))), hex)
            << messageName;
}

TEST(ProtoMessage, encodingADecodedMessageGivesTheSameBytes) {
    for (const auto& [messageName, hex] : std::initializer_list<EncodedMessage>{
             {"Proto10115005", "08ac02"},
             {"Proto10116013", "1000"},
             {"Proto10122009", "08ffffffffffffffffff012001"},
             {"Proto10164002", "080308000803"},
             {"Proto50115002", "0a0408011002"},
             {"Proto50116003", "2209190000000000000000"},
             {"Proto50117021", "38013800"},
             {"Proto50119007", "19000000000000e03f"},
             {"Proto50120001", "188080808010"},
             {"Proto50170003", "18001805"},
             {"Proto80122001", "0800"},
             {"ProtoArenaRival", "78037805"},
             {"ProtoChapterShow", "1801"},
             {"ProtoRecharge", "0801110000000000001840183c"},
             {"ProtoScriptTimeCloister", "10ffffffffffffffffff01"},
         })
        EXPECT_EQ(engine::toHex(
                      ProtoFactory::Serialize(*ProtoFactory::Deserialize(engine::fromHex(hex), messageName))),
                  hex)
            << messageName;
}

TEST(ProtoMessage, nestedStructuresOfAnyLengthCanBeEncoded) {
    Proto50100001 reply;
    for (const std::size_t length : {1, 127, 128, 2, 3'000'000, 20000, 16000, 3})
        reply.role_list.emplace_back().name = std::string(length, 'x');
    const auto decodedReply = ProtobufNet::unSerialize<Proto50100001>(ProtobufNet::Serialize(reply));
    ASSERT_EQ(decodedReply->role_list.size(), reply.role_list.size());
    for (std::size_t i = 0; i < decodedReply->role_list.size(); ++i)
        EXPECT_EQ(decodedReply->role_list[i].name, reply.role_list[i].name);
}

TEST(ProtoMessage, aMessageClassDescribesItsMembers) {
    const ProtoClass& type = ProtoActionVo::protoClass;
    std::vector<int> fieldTypes;
    std::string structures;
    for (const ProtoField& field : std::span(type.m_field_list, type.m_field_size)) {
        fieldTypes.push_back(static_cast<int>(field.field_type));
        if (field.messageClass) structures += field.name + std::string(" ") + field.messageClass->name + "; ";
    }
    EXPECT_THAT(fieldTypes, ElementsAre(1, 1, 108, 8, 1, 1, 108, 1, 108, 9, 1, 1));
    EXPECT_EQ(structures, "hurts ProtoHurtVo; buffs ProtoBuffVo; buffs2 ProtoBuffVo; energies ProtoPair; ");
}

TEST(ProtoMessage, unknownMembersAreSkippedDuringDecoding) {
    const std::string unknownMembers =
        "5005"                // a number
        "510102030405060708"  // eight bytes
        "5202aabb"            // a text
        "5501020304"          // four bytes
        "0005"                // member 0 doesn't exist
        "5354";               // an empty group
    EXPECT_EQ(decodeMessageFromHex<Proto10115007>(unknownMembers + "0807")->id, 7);
}

TEST(ProtoMessage, theTypeOfAMemberDecidesHowItsValueIsDecoded) {
    EXPECT_TRUE(decodeMessageFromHex<Proto80129002>("1002")->is_have_open);
    EXPECT_FALSE(decodeMessageFromHex<Proto80129002>("10808080808001")->is_have_open)
        << "only the lowest 32 bits may be used";
    EXPECT_THAT(decodeMessageFromHex<Proto50137002>("2a020102")->core_skill, ElementsAre(2))
        << "packed lists aren't supported";
    EXPECT_EQ(decodeMessageFromHex<Proto50100003>("120361ff62")->role_name, "a\uFFFDb");
    EXPECT_THAT(decodeMessageFromHex<Proto50118017>("1a01011a001a02ff80")->fights,
                ElementsAre("\x01", "", "\xFF\x80"));
}

TEST(ProtoMessage, aTruncatedValueIsDecodedFromItsRemainingBytes) {
    EXPECT_EQ(decodeMessageFromHex<Proto10115007>("08")->id, 0);
    EXPECT_EQ(decodeMessageFromHex<Proto10115007>("0887")->id, 7);
    EXPECT_EQ(decodeMessageFromHex<Proto50100003>("12056162")->role_name, "ab");
    EXPECT_EQ(decodeMessageFromHex<Proto80119001>("09000000000000f0")->money_value,
              std::bit_cast<double>(0xF0ull << 48));
}

TEST(ProtoMessage, ifAMemberHasSeveralValuesTheLastOneIsUsed) {
    EXPECT_EQ(decodeMessageFromHex<Proto10115007>("08050806")->id, 6);
    // The bytes have three values for `self_rival`. The last one is empty and doesn't count.
    const auto reply = decodeMessageFromHex<Proto50115001>("4a0208054a0210064a00");
    EXPECT_EQ(reply->self_rival.id, 0);
    EXPECT_EQ(reply->self_rival.type, 6);
}

TEST(ProtoMessage, decodingResetsAllOldValuesOfAMessage) {
    const auto push = decodeMessageFromHex<Proto80101001>("0807");
    EXPECT_EQ(push->show.name, "") << "a structure must exist even if the server didn't send it";
    push->show.name = "Aria";
    push->max_pass_point.emplace_back().key = 3;
    push->Deserialize(ProtoReaderStream("\x18\x09"));
    EXPECT_EQ(push->id, 0);
    EXPECT_EQ(push->open_days, 9);
    EXPECT_EQ(push->show.name, "");
    EXPECT_TRUE(push->max_pass_point.empty());
}

TEST(ProtoMessage, copyingAMessageAlsoCopiesItsLists) {
    Proto50100001 reply;
    for (int id = 1; id <= 100; ++id) {
        ProtoGateRole role;
        role.role_id = id;
        role.name = "a name too long to lie inside the text itself";
        reply.role_list.push_back(role);
    }
    const Proto50100001 copy = reply;
    reply.role_list[99].name = "another";
    reply.role_list.clear();
    ASSERT_EQ(copy.role_list.size(), 100u);
    EXPECT_EQ(copy.role_list[99].role_id, 100);
    EXPECT_EQ(copy.role_list[99].name, "a name too long to lie inside the text itself");
}

TEST(ProtoFactory, messagesAreCreatedByTheirClassNames) {
    for (const ProtoClass* type : ProtoFactory::classes)
        EXPECT_EQ(&ProtoFactory::create_instance(type->name)->getClass(), type);
    for (const char* name : {"", "protopair", "ProtoPai", "ProtoPairs", "Proto99999999"}) {
        EXPECT_EQ(ProtoFactory::find_key_index(name), -1) << name;
        EXPECT_EQ(ProtoFactory::create_instance(name), nullptr) << name;
    }
}

TEST(ProtoFactory, recyclingAMessageResetsItsValues) {
    ProtoPair pair;
    pair.key = 5;
    EXPECT_EQ(ProtoFactory::recycle_instance("ProtoPear", pair), -1);
    EXPECT_EQ(pair.key, 5);
    EXPECT_EQ(ProtoFactory::recycle_instance("ProtoPair", pair), 0);
    EXPECT_EQ(pair.key, 0);
}

TEST(ProtobufNet, anUnknownMessageNameGivesNullAndLogsOneError) {
    std::vector<std::string> errors;
    engine::log::startListening([&](const engine::LogLine& line) {
        if (line.kind == engine::LogKind::error) errors.push_back(line.text);
    });
    EXPECT_EQ(ProtobufNet::unSerialize("\x08\x01", "Proto10119001"), nullptr);
    EXPECT_THAT(errors, ElementsAre("ArgumentError: no message is called \"Proto10119001\""));
    EXPECT_NE(ProtobufNet::unSerialize("\x08\x01", "ProtoPair"), nullptr);
    EXPECT_EQ(errors.size(), 1u);
}

}  // namespace
}  // namespace client
