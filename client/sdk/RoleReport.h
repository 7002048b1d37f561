#pragma once

#include <string>

namespace client {

/// Texts about the player's role, which the client reports to the platform's SDK. Each SDK needs other
/// values, or another order. A text has blanks between the values, so the values themselves contain no
/// blanks.
namespace roleReport {

std::string playerText();
std::string levelText();
std::string serverText();

/// The first two words of the server's name: "S1-East" for "S1 East Gate".
std::string serverName();

}  // namespace roleReport
}  // namespace client
