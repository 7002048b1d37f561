#pragma once

#include <cstdint>
#include <string>

namespace client {

/// The version of the program, not of its content. Main thread only.
struct ProgramVersion {
    static constexpr std::int64_t PROGRAM_VERSION = 202208050001;
    static inline std::string SHOW_VERSION = "1.0.1.1";  ///< "sdkConfig.txt" may replace it
    static constexpr std::int32_t SHOW_VERSION_NUM = 1011;
};

}  // namespace client
