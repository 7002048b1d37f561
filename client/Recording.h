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

    /// Once a frame: does what is due. The times count from the first call on. A frame that takes long holds
    /// the hands up, too, so that no button is pressed and released before anything has moved.
    void play();

private:
    struct Step {
        double time;
        std::string line;  ///< as it was written, for the log
        std::function<void()> act;
    };

    std::vector<Step> steps;
    std::size_t next = 0;
    double lastFrame = -1;  ///< real time
    double passed = 1e-6;   ///< what rounding may have taken away
};

}  // namespace client
