#include "client/PhoneStandIn.h"

#include "client/sdk/JsonObject.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/device/Device.h"
#include "engine/java/JavaStandIn.h"
#include "engine/scene/Scenes.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace client {
namespace {

using engine::JavaStandIn;
using engine::Json;
using engine::Value;

void notifyGame(const char* function, const std::string& text) {
    engine::Scenes::callComponentFunction("SDKInterface", function, text);
}
void notifyGame(int type, const std::string& payload = {}) {
    notifyGame("OnMessage", std::to_string(type) + ";" + payload);
}

/// True for a call to Android itself, and not to the SDK or to the crash-report service.
bool isAndroidMethodCall(const JavaStandIn::Call& call) {
    constexpr std::string_view androidMethods[]{"getContentResolver", "getWindow", "registerReceiver"};
    return call.className.starts_with("android.") ||
           std::ranges::find(androidMethods, call.method) != std::end(androidMethods);
}

}  // namespace

PhoneStandIn& PhoneStandIn::getInstance() {
    static PhoneStandIn& instance = *new PhoneStandIn;
    return instance;
}

void PhoneStandIn::connect() {
    const auto registerAnswer = [](const char* method, std::function<void(const std::string& text)> handler) {
        JavaStandIn::getInstance().setAnswer(
            JavaStandIn::activityClassName, method,
            [handler = std::move(handler)](auto&, const std::vector<Value>& arguments) {
                handler(arguments.empty() ? "" : arguments[0].text());
                return Value();
            });
    };
    registerAnswer("Init", [this](const std::string&) { notifyGame(3, deviceInfoAsJson()); });
    registerAnswer("Login", [this](const std::string&) {
        if (account.empty()) return engine::log::info("phone: the player closes the login window");
        isLoggedIn = true;
        notifyGame(2, loginResultAsJson());
    });
    for (const char* method : {"LoginOut", "loginout"})
        registerAnswer(method, [this](const std::string&) { logOut(); });
    registerAnswer("GetScreenHight", [this](const std::string&) {
        isNotchWidthRequested = true;
        setNotchWidth(notchWidth);
    });
    registerAnswer("Pay", [this](const std::string& order) { pay(order); });
    registerAnswer("Exit", [](const std::string&) { engine::log::info("phone: leave the game?"); });
}

void PhoneStandIn::chooseAccount(const std::string& accountName) {
    account = accountName;
    if (isLoggedIn && !account.empty()) notifyGame(6, loginResultAsJson());
}

void PhoneStandIn::logOut() {
    isLoggedIn = false;
    notifyGame(4);
}

void PhoneStandIn::setNotchWidth(int pixels) {
    notchWidth = pixels;
    if (isNotchWidthRequested) notifyGame("ScreenHight", std::to_string(pixels));
}

void PhoneStandIn::setBatteryPercent(int percent) {
    constexpr int discharging = 3;
    JavaStandIn::getInstance().batteryLevel = static_cast<float>(percent) / 100;
    JavaStandIn::getInstance().batteryStatus = discharging;
}

std::string PhoneStandIn::deviceInfoAsJson() const {
    return Json(Json::Members{{"sys_model", engine::deviceInfo().model},
                              {"sys_version", "stand-in"},
                              {"mac", "02:00:00:00:00:00"},
                              {"AvailMemory", engine::deviceInfo().memoryMb / 2},
                              {"custom_device", "stand-in"},
                              {"package_name", "org.example.game"},
                              {"uuid", engine::deviceInfo().uniqueId},
                              {"gameid", 0}})
        .write();
}

std::string PhoneStandIn::loginResultAsJson() const {
    return Json(Json::Members{{"userId", account},
                              {"sdkUserId", account},
                              {"token", "secret-of-" + account},
                              {"isCanShowAccountCenter", 1},
                              {"isShowServericer", 1}})
        .write();
}

/// The shop reports a payment to the game server and not to the client. The server then notifies the client.
void PhoneStandIn::pay(const std::string& orderJson) const {
    const Json order = readJsonObject(orderJson);
    if (order["orderId"].isNull() || order["myParam"].toText().empty())
        throw engine::JavaError("IllegalArgumentException: this is no order");
    // The order contains the account's name on the centre server: "channel05_alma" for "alma".
    const std::string buyerAccount = order["userId"].toText();
    if (!isLoggedIn || (buyerAccount != account && !buyerAccount.ends_with("_" + account)))
        throw engine::JavaError("IllegalStateException: somebody else is logged in");
    engine::log::info("phone: the player pays for order {}", order["orderId"].toText());
}

std::string PhoneStandIn::callsAsText() {
    std::string lines;
    for (const JavaStandIn::Call& call : JavaStandIn::getInstance().calls()) {
        if (isAndroidMethodCall(call)) continue;
        lines += call.method;
        for (const Value& argument : call.arguments)
            lines += " " + (argument.isNull() ? "null" : argument.text());
        lines += "\n";
    }
    return lines;
}

}  // namespace client
