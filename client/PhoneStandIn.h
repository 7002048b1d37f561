#pragma once

#include "engine/core/Shared.h"

#include <string>

namespace client {

/// Stands in for the phone around this client: the platform's SDK with its own windows, the notch and the
/// battery. Like a real one, it answers later, with texts to SDKInterface. A Recording does what the player
/// would do on the phone. Main thread only.
class PhoneStandIn : public engine::Permanent {
public:
    static PhoneStandIn& getInstance();

    /// Makes JavaStandIn answer like this phone from now on.
    void connect();

    /// Sets the account for the SDK's login window. If the player is logged in already, he changes to it at
    /// once. Without a name, he closes the window instead, and the game gets no answer.
    void logIn(const std::string& account);
    void logOut();

    void notch(int pixels);
    void battery(int percent);

    /// The game's calls to the SDK and to the crash reports, a line for each: "Login null".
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
