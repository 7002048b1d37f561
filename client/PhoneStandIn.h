#pragma once

#include "engine/core/Shared.h"

#include <string>

namespace client {

/// Stands in for the phone around this client: the platform's SDK with its own windows, the notch and the
/// battery. Like a real one it answers later, by texts to the bridge. What the player does there, a recording
/// plays. Main thread only.
class PhoneStandIn : public engine::Permanent {
public:
    static PhoneStandIn& getInstance();

    /// From now on the stand-in of the Java side answers like this phone.
    void connect();

    /// The SDK's login window lets this account in, from now on. Who is in already changes to it at once.
    /// Without a name the player closes that window, and the game hears nothing.
    void logIn(const std::string& account);
    void logOut();

    void notch(int pixels);
    void battery(int percent);

    /// What the game has asked of the SDK and of the crash reports, a line for each call: "Login null".
    static std::string calls();

private:
    PhoneStandIn() = default;
    std::string deviceRecord() const;
    std::string loginResult() const;
    void pay(const std::string& order) const;

    std::string account = "player";
    bool isIn = false;
    int notchPixels = 0;
    bool isNotchAsked = false;
};

}  // namespace client
