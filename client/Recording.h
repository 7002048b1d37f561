#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace client {

/// Plays the game in place of a person. The recording is a text of timed lines, which docs/running.md
/// explains.
class Recording {
public:
    /// Throws a FormatError that names the line if a line makes no sense.
    explicit Recording(std::string_view text);
    ~Recording();
    Recording(const Recording&) = delete;

    /// Called once a frame. Carries out the lines whose time has come; times count from the first call of
    /// play(). A frame counts for at most 0.25 s. Otherwise, after a long frame, a button could be released
    /// before anything on the screen has moved.
    void play();
    /// True if a script or the client has logged an exception, or if a window for which the recording waited
    /// hasn't opened within two minutes. Always false for an empty recording.
    bool hasFailed() const { return failed; }

private:
    struct Step {
        double time;
        std::string line;  ///< the text of the line, for the log
        std::function<void()> action;
        std::string window;  ///< the step waits until this window is open; empty if it doesn't wait
    };

    /// True if the step still has to wait for its window. The recording's time stands still meanwhile.
    bool mustWait(const Step& step, double frameSeconds);

    std::vector<Step> steps;
    std::size_t nextStep = 0;
    double realTimeOfPreviousFrame = -1;  ///< in seconds; -1 before the first frame
    /// how many seconds of the recording have been played; above 0 at first, or rounding errors could delay a
    /// step by a frame
    double playedSeconds = 1e-6;
    double waitedSeconds = 0;  ///< for how many seconds the current step has waited for its window
    int framesSinceWindowIsReady = 0;
    bool failed = false;
    int logListenerId = 0;
};

}  // namespace client
