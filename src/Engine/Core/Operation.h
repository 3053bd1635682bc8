#pragma once

#include "Engine/Core/Routine.h"

#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace Zelk::Engine {

/// Work that ends in a later frame with a value or an error. Both sides hold it; callbacks run on the main thread.
template <typename T>
class Operation {
public:
    bool Done() const { return _value || _error; }
    bool Ok() const { return _value.has_value(); }
    const T& Result() const    // throws the operation's error
    {
        if (_error)
            std::rethrow_exception(_error);
        return _value.value();
    }
    std::exception_ptr Error() const { return _error; }
    float Progress = 0;    // 0 .. 1

    void Then(std::function<void(const Operation&)> callback)    // at once when it is done
    {
        if (Done())
            callback(*this);
        else
            _callbacks.push_back(std::move(callback));
    }

    void Finish(T value)
    {
        _value = std::move(value);
        Call();
    }
    void Fail(std::exception_ptr error)
    {
        _error = std::move(error);
        Call();
    }

private:
    void Call()
    {
        Progress = 1;
        for (const auto& callback : std::exchange(_callbacks, {}))
            Base::Guard::Run("Operation", [&] { callback(*this); });
    }

    std::optional<T> _value;
    std::exception_ptr _error;
    std::vector<std::function<void(const Operation&)>> _callbacks;
};

template <typename T>
using Task = std::shared_ptr<Operation<T>>;

/// `co_await Finished(load);`
template <typename T>
Wait Finished(Task<T> operation)
{
    return Until([operation] { return operation->Done(); });
}

}
