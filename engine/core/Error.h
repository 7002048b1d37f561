#pragma once

#include <fmt/core.h>

#include <exception>
#include <stdexcept>
#include <string>

namespace engine {

/// Base of our own exceptions. Logs and scripts show the class name, ": " and the message. A new subclass is
/// needed only when somebody catches it apart from the others.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;

    template <class... Args>
    requires(sizeof...(Args) > 0) explicit Error(fmt::format_string<Args...> format, Args&&... args)
        : std::runtime_error(fmt::format(format, std::forward<Args>(args)...)) {}
};

/// A reference was used whose object has been destroyed, or which never had one.
class MissingObjectError : public Error {
public:
    using Error::Error;
};

/// An index, a key or a format that makes no sense, mostly by a mistake in a script or a table.
class ArgumentError : public Error {
public:
    using Error::Error;
};

/// Bytes or text from outside that aren't what they should be: a number, JSON, an archive, a cipher text.
class FormatError : public Error {
public:
    using Error::Error;
};

/// "MissingObjectError: the door is gone", for any exception.
std::string describe(const std::exception& error);

/// The same for the exception being handled; only inside a catch block.
std::string describeCurrentException();

}  // namespace engine
