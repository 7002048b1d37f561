#pragma once

#include "engine/core/Shared.h"

#include <string>

namespace client {

/// Imitates the phone on which the client runs: the platform's SDK with its own windows, the notch and the
/// battery. Like a real SDK, this one answers a call later, by sending a text to SDKInterface. A Recording
/// can do what the player would do on the phone, for example log in. Main thread only.
class PhoneStandIn : public engine::Permanent {
public:
    static PhoneStandIn& getInstance();

    /// Registers this phone's answers with JavaStandIn, which receives the client's calls to Java.
    void connect();

    /// Sets the account that the player enters in the SDK's login window. If he is already logged in, he
    /// changes to this account at once. If the name is empty, he closes the window without a login, and the
    /// game gets no answer.
    void chooseAccount(const std::string& accountName);
    void logOut();

    void setNotchWidth(int pixels);
    void setBatteryPercent(int percent);

    /// Lists the game's latest calls to the SDK and to the crash-report service, one per line with its
    /// arguments: "Login null".
    static std::string callsAsText();

private:
    PhoneStandIn() = default;
    std::string deviceInfoAsJson() const;
    std::string loginResultAsJson() const;
    void pay(const std::string& orderJson) const;

    std::string account = "player";
    bool isLoggedIn = false;
    int notchWidth = 0;
    bool isNotchWidthRequested = false;
};

}  // namespace client
