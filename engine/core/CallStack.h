#pragma once

#include <string>
#include <typeinfo>

namespace engine {

/// One line a call, the innermost first: function, and file with line where known.
/// `skip` leaves out that many callers, this function not counted.
std::string callStack(int skip = 0);

/// "Floater" for client::Floater: the name by which logs, scripts and content know a class.
std::string shortTypeName(const std::type_info& type);

}  // namespace engine
