#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace client {

/// Stands in for a person's hands: a text of timed lines, which the README explains.
class Recording {
public:
    /// A FormatError names the line that makes no sense.
    explicit Recording(std::string_view text);
    ~Recording();
    Recording(const Recording&) = delete;

    /// Once a frame: does what is due. The times count from the first call on. A frame that takes long holds
    /// the hands up, too, so that no button is pressed and released before anything has moved.
    void play();
    /// A window that it waited for never came, and it has ended the client; or a script or the client itself
    /// has thrown something meanwhile, which the log tells. Without any lines it is a person who plays.
    bool hasFailed() const { return failed; }

private:
    struct Step {
        double time;
        std::string line;  ///< as it was written, for the log
        std::function<void()> act;
        std::string window;  ///< it waits for this one, unless empty
    };

    /// Holds the hands up until the step's window is there.
    bool waits(const Step& step, double frame);

    std::vector<Step> steps;
    std::size_t next = 0;
    double lastFrame = -1;  ///< real time
    double passed = 1e-6;   ///< what rounding may have taken away
    double waited = 0;      ///< real time, for a window
    int seenFrames = 0;     ///< that window, without anything above it
    bool failed = false;
    int logListener = 0;
};

}  // namespace client
