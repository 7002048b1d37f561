#pragma once

#include <fmt/core.h>

#include <exception>
#include <stdexcept>
#include <string>

namespace engine {

/// Base of our own exceptions. Logs and scripts show the class name, ": " and the message. A new subclass is
/// needed only if some code catches it separately from the others.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;

    template <class... Args>
    requires(sizeof...(Args) > 0) explicit Error(fmt::format_string<Args...> format, Args&&... args)
        : std::runtime_error(fmt::format(format, std::forward<Args>(args)...)) {}
};

/// Thrown when code uses a reference whose object was destroyed, or which never had one.
class MissingObjectError : public Error {
public:
    using Error::Error;
};

/// Thrown for an index, a key or a format that makes no sense, mostly because of a mistake in a script or a
/// table.
class ArgumentError : public Error {
public:
    using Error::Error;
};

/// Thrown if bytes or a text aren't what they should be: a number, JSON, an archive, encrypted data.
class FormatError : public Error {
public:
    using Error::Error;
};

/// The class name and the message of any exception, like "MissingObjectError: the door is gone".
std::string describe(const std::exception& error);

/// describe() for the exception that is being handled. May only be called inside a catch block.
std::string describeCurrentException();

}  // namespace engine
