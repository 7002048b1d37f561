#pragma once

#include <string>

namespace client {

/// Reports about the player's role for the platform's SDK. Each channel needs other values, or another order.
/// A report is one text with blanks between the values, so the values themselves contain no blanks.
namespace roleReport {

std::string player();
std::string level();
std::string server();

/// The first two words of the server's name: "S1-East" for "S1 East Gate".
std::string serverName();

}  // namespace roleReport
}  // namespace client
