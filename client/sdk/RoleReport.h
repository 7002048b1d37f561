#pragma once

#include <string>

namespace client {

/// What the channels want to know of the role, each in its own order. A report is one text with blanks
/// between its values, which therefore hold none.
namespace roleReport {

std::string player();
std::string level();
std::string server();

/// "S1 East Gate" is known as "S1-East".
std::string serverName();

}  // namespace roleReport
}  // namespace client
