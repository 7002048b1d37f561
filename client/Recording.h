#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace client {

/// Plays the game in place of a person. The recording is a text of timed lines, which the README explains.
class Recording {
public:
    /// A FormatError names the line that makes no sense.
    explicit Recording(std::string_view text);
    ~Recording();
    Recording(const Recording&) = delete;

    /// Called once a frame. Carries out the lines that are due; their times count from the first call on. A
    /// long frame delays later lines, or a button could be released before anything has moved.
    void play();
    /// True if a line has waited in vain for a window, which ends the client, or if the log has an exception
    /// of a script or the client. Always false without any lines, because a person plays then.
    bool hasFailed() const { return failed; }

private:
    struct Step {
        double time;
        std::string line;  ///< the text of the line, for the log
        std::function<void()> act;
        std::string window;  ///< the step waits until this window is there; empty for none
    };

    /// Whether the step still has to wait for its window. The time of the recording stands still meanwhile.
    bool waits(const Step& step, double frame);

    std::vector<Step> steps;
    std::size_t next = 0;
    double lastFrame = -1;  ///< real time
    double passed = 1e-6;   ///< time of the recording; above 0, so that rounding delays no step by a frame
    double waited = 0;      ///< real time of waiting for the present window
    int seenFrames = 0;     ///< for how many frames that window has been visible
    bool failed = false;
    int logListener = 0;
};

}  // namespace client
