#pragma once

#include "Base/Guard.h"
#include "Engine/Core/Time.h"

#include <optional>

namespace Zelk::UI {

/// Redraws a panel only when what it shows has changed. The signature is a few numbers and flags that tell.
///
///     ZelkW5Signature<int32_t, bool> _drawn;
///     _drawn.Redraw({module.Version, module.Loading()}, [&] { Rebuild(module); });    // every frame
template <typename... Values>
class ZelkW5Signature {
public:
    static constexpr float RetrySeconds = 2;

    void Clear() { _drawn.reset(); }    // the next one redraws whatever it finds
    bool Changed(const std::tuple<Values...>& now) { return std::exchange(_drawn, now) != now; }
    /// A drawing that throws is logged, and tried again a little later.
    template <typename Draw>
    void Redraw(const std::tuple<Values...>& now, Draw draw)
    {
        if (Engine::Time::Unscaled() < _retryAt || !Changed(now) || Base::Guard::Run("ZelkW5Signature.Redraw", draw))
            return;
        Clear();
        _retryAt = Engine::Time::Unscaled() + RetrySeconds;
    }

private:
    std::optional<std::tuple<Values...>> _drawn;
    double _retryAt = 0;
};

}
