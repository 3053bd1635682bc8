#pragma once

#include "Base/Log.h"

#include <deque>
#include <memory>

namespace Zelk::SelfTests {

/// Counts the errors and exceptions that any thread writes to the log while it lives.
class LogWatch {
public:
    static constexpr size_t MostLines = 40;
    struct Seen {
        int32_t Errors = 0, Exceptions = 0;
        std::deque<std::string> Lines;    // the first of them
        std::string Exception;            // the latest one
    };

    /// Lines that begin with the tag don't count.
    explicit LogWatch(std::string ownTag, size_t mostLines = MostLines);
    LogWatch(const LogWatch&) = delete;
    ~LogWatch();

    Seen SoFar() const;

private:
    struct State;
    std::shared_ptr<State> _state;
};

}
