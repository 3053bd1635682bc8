#pragma once

#include <exception>
#include <memory>
#include <mutex>
#include <optional>

namespace Zelk::Base {

/// A value that is made on first use, once: threads that come at the same time wait for the one making. A failure is
/// kept and raised again. Copies share what was made, so the value must not point into its owner.
template <typename T>
class Lazy {
public:
    template <typename Make>
    const T& Get(Make make) const
    {
        std::call_once(_state->Once, [&] {
            try {
                _state->Value.emplace(make());
            } catch (...) {
                _state->Failure = std::current_exception();
            }
        });
        if (_state->Failure)
            std::rethrow_exception(_state->Failure);
        return *_state->Value;
    }

private:
    struct State {
        std::once_flag Once;
        std::optional<T> Value;
        std::exception_ptr Failure;
    };
    std::shared_ptr<State> _state = std::make_shared<State>();
};

}
