#include "client/PhoneStandIn.h"

#include "engine/core/Json.h"
#include "engine/device/Device.h"
#include "engine/java/JavaStandIn.h"
#include "engine/scene/Scenes.h"

namespace client {
namespace {

using engine::Json;

std::string deviceRecord() {
    Json record;
    record.set("sys_model", engine::deviceFacts().model).set("sys_version", "stand-in").set("gameid", 0);
    return "3;" + record.write();
}

std::string loginResult() {
    Json result;
    result.set("userId", "player").set("sdkUserId", "player");
    return "2;" + result.write();
}

struct Answer {
    const char* method;    ///< of the host activity
    const char* function;  ///< of "SDKInterface", which gets the text
    std::string (*text)();
};
constexpr Answer answers[] = {
    {"Init", "OnMessage", deviceRecord},
    {"Login", "OnMessage", loginResult},
    {"GetScreenHight", "ScreenHight", [] { return std::string("0"); }},
};

}  // namespace

void answerLikeAPhone() {
    using engine::JavaStandIn;
    for (const Answer& answer : answers)
        JavaStandIn::getInstance().answer(
            JavaStandIn::activity, answer.method, [&answer](auto&, const auto&) {
                engine::Scenes::sendText("SDKInterface", answer.function, answer.text());
                return engine::Value();
            });
}

}  // namespace client
