#include "bench/client/proto/SampleFight.h"
#include "client/proto/ProtobufNet.h"
#include "client/proto/messages/Proto50100001.h"
#include "client/proto/messages/Proto80101001.h"
#include "stock.pb.h"

#include <benchmark/benchmark.h>

namespace client {
namespace {

std::string loginReply() {
    Proto50100001 reply;
    for (const char* name : {"Aria", "长弓手阿里", "Captain Longbottom"}) {
        ProtoGateRole& role = reply.role_list.emplace_back();
        role.role_id = 420000010023 + static_cast<std::int64_t>(reply.role_list.size());
        role.name = name;
        role.level = 87;
        role.career = 3;
    }
    reply.tick = 1766428800;
    return ProtobufNet::Serialize(reply);
}

std::string playerDataMessage() {
    Proto80101001 push;
    push.id = 420000010023;
    push.show.id = push.id;
    push.show.name = "长弓手阿里";
    push.show.career = 3;
    push.show.level = 87;
    push.show.head_icon = 120034;
    push.show.vip = 5;
    push.show.force = 1823044;
    push.show.hero = 11024;
    push.show.server_name = "S42 Silver Coast";
    push.show.server_flag = "s42";
    push.show.account = "1002331";
    push.open_days = 312;
    push.create_days = 208;
    push.cur_tick = 1766428800;
    push.legion_id = 42000077;
    push.legion_position = 2;
    push.cur_exp = 99120034;
    push.server_name = push.show.server_name;
    push.server_flag = push.show.server_flag;
    push.army_name = "Night Watch";
    push.play_speed = 2;
    push.fight_auto = 1;
    push.first_recharge_money = 6;
    push.acc_recharge_money = 328.5;
    for (int chapter = 1; chapter <= 4; ++chapter) {
        ProtoPair& point = push.max_pass_point.emplace_back();
        point.key = chapter;
        point.value = 10000 * chapter + 12;
    }
    return ProtobufNet::Serialize(push);
}

/// Adds four benchmarks: a message is encoded and decoded with our own class, and with the protobuf library.
template <class OwnMessage, class LibraryMessage>
void addComparison(const std::string& messageName, const std::string& encodedMessage) {
    const auto addBenchmark = [&](const char* nameSuffix, auto function) {
        benchmark::RegisterBenchmark((messageName + nameSuffix).c_str(), [=](benchmark::State& state) {
            for (auto _ : state) benchmark::DoNotOptimize(function());
        });
    };
    const std::shared_ptr ownMessage = ProtobufNet::unSerialize<OwnMessage>(encodedMessage);
    const auto libraryMessage = std::make_shared<LibraryMessage>();
    libraryMessage->ParseFromString(encodedMessage);
    if (libraryMessage->SerializeAsString() != encodedMessage)
        throw std::logic_error(messageName + ": our class and the protobuf library write different bytes");

    addBenchmark(", encode", [=] { return ProtobufNet::Serialize(*ownMessage); });
    addBenchmark(", encode, protobuf library", [=] { return libraryMessage->SerializeAsString(); });
    addBenchmark(", decode", [=] { return ProtobufNet::unSerialize<OwnMessage>(encodedMessage); });
    addBenchmark(", decode, protobuf library", [=] {
        auto message = std::make_unique<LibraryMessage>();
        message->ParseFromString(encodedMessage);
        return message;
    });
}

const bool isRegistered = [] {
    addComparison<Proto50100001, protocol::Proto50100001>("login reply", loginReply());
    addComparison<Proto80101001, protocol::Proto80101001>("player push", playerDataMessage());
    addComparison<Proto50102002, protocol::Proto50102002>("fight", ProtobufNet::Serialize(sampleFight()));
    return true;
}();

}  // namespace
}  // namespace client
