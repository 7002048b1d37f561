#pragma once

namespace client {

/// A way into the game without any server: with the flag on and no SDK, the start window takes it.
class NoServerUtil {
public:
    static void init() {}
    static void enterGame();

    static inline bool noServer = false;
};

}  // namespace client
