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

    /// Once a frame: does what is due. The times count from the first call on.
    void play();

private:
    struct Step {
        double time;
        std::string line;  ///< as it was written, for the log
        std::function<void()> act;
    };

    std::vector<Step> steps;
    std::size_t next = 0;
    double start = -1;
};

}  // namespace client
