#pragma once

#include <exception>
#include <stdexcept>
#include <string>
#include <utility>

namespace Zelk::Base {

/// The family of errors that the client raises on purpose. `Inner` is the error that caused this one, if any.
struct Error : std::runtime_error {
    explicit Error(const std::string& message, std::exception_ptr inner = nullptr)
        : runtime_error(message), Inner(std::move(inner))
    {}
    std::exception_ptr Inner;
};

struct MissingObject : Error { using Error::Error; };        // an unset or destroyed object was used
struct InvalidState : Error { using Error::Error; };         // the object lacks what the call needs
struct NotSupported : Error { using Error::Error; };
struct Cancelled : Error { using Error::Error; };
struct TimedOut : Error { using Error::Error; };

struct ArgumentError : Error { using Error::Error; };        // a caller passed a bad value
struct ArgumentNull : ArgumentError {
    explicit ArgumentNull(const std::string& parameter) : ArgumentError(parameter), Parameter(parameter) {}
    std::string Parameter;
};
struct ArgumentOutOfRange : ArgumentError {
    explicit ArgumentOutOfRange(const std::string& parameter, const std::string& message = {})
        : ArgumentError(message.empty() ? parameter : message), Parameter(parameter)
    {}
    std::string Parameter;
};

struct DataFormatError : Error { using Error::Error; };      // a file or text does not match its format
struct UnsupportedFormat : Error { using Error::Error; };    // recognised, but of a kind that is not read here
struct EndOfData : Error { using Error::Error; };            // the data ended before the promised length
struct MissingKey : Error { using Error::Error; };           // a look-up that must succeed found nothing
struct IoError : Error { using Error::Error; };              // the file system or the network refused
struct MissingFile : IoError { using IoError::IoError; };
struct ProtocolError : Error { using Error::Error; };        // a peer broke the rules of the line

/// The message of any exception, for a log line.
std::string Message(const std::exception_ptr& error);

/// The type's name of any exception, without its namespace: "DataFormatError".
std::string KindOf(const std::exception_ptr& error);

/// The error that caused this one, if any.
std::exception_ptr InnerOf(const std::exception_ptr& error);

/// Kind and message, with those of the inner errors: "DataFormatError: rain.bin <- EndOfData: row 7".
std::string Describe(std::exception_ptr error);

}
