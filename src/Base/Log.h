#pragma once

#include "Base/Format.h"

#include <exception>
#include <functional>
#include <string>
#include <string_view>

/// The client's log. Safe from any thread.
namespace Zelk::Base::Log {

enum class Kind { Error, Assertion, Warning, Information, Exception };

struct Line {
    Log::Kind Kind = Kind::Information;
    std::string Text;
    std::string Context;    // the name of the object that the line is about, if any
    std::string Trace;      // call stack, a call a line, for the kinds that ask for one
};

using Handler = std::function<void(const Line&)>;
/// One line at a time. Returns the handler before. Unset, lines go to the standard streams.
Handler SetHandler(Handler handler);
void Print(const Line& line);           // to the standard streams
void SetTrace(Kind kind, bool on);      // whether lines of the kind carry a call stack

void Write(Kind kind, std::string_view text, std::string_view context = {});
void Exception(std::string_view where, const std::exception_ptr& error);    // "where: DataFormatError: message <- inner errors"

// Without values the text is no pattern and may hold braces.
template <typename... Args>
std::string Fill(std::string_view pattern, const Args&... args)
{
    if constexpr (sizeof...(args) == 0)
        return std::string(pattern);
    else
        return Format(pattern, args...);
}

template <typename... Args>
void Info(std::string_view pattern, const Args&... args) { Write(Kind::Information, Fill(pattern, args...)); }
template <typename... Args>
void Warning(std::string_view pattern, const Args&... args) { Write(Kind::Warning, Fill(pattern, args...)); }
template <typename... Args>
void Error(std::string_view pattern, const Args&... args) { Write(Kind::Error, Fill(pattern, args...)); }

}
