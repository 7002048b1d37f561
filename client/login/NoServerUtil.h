#pragma once

namespace client {

/// Lets developers start the game without any server. If `noServer` is set and there is no platform SDK,
/// StartWindow calls enterGame() instead of showing the login.
class NoServerUtil {
public:
    static void init() {}
    static void enterGame();

    static inline bool noServer = false;
};

}  // namespace client
