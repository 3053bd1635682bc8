#pragma once

#include "Engine/Core/Time.h"

namespace Zelk::UI {

/// When a window fills itself anew: after a change, and now and then for what changes silently.
///
///     ZelkW5Refresh _refresh{0.25f};    // mail.Changed marks it
///     if (Win->IsShown() && _refresh.Due())
///         Fill();
class ZelkW5Refresh {
public:
    explicit ZelkW5Refresh(float every) : _every(every) {}

    void Mark() { _marked = true; }
    bool Due()
    {
        if (!_marked && Engine::Time::Unscaled() < _next)
            return false;
        _marked = false;
        _next = Engine::Time::Unscaled() + _every;
        return true;
    }

private:
    double _next = 0;
    float _every;
    bool _marked = true;
};

}
