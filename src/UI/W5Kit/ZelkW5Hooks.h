#pragma once

#include "Base/Event.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>

/// What controls tell whoever wants to hear of it. A subscriber that fails is logged.
namespace Zelk::UI::ZelkW5Hooks {

using Engine::Component;

bool EffectsEnabled();
Base::Event<>& EffectsChanged();
inline Base::Event<ZelkW5Bar&, float, float> BarChanged;    // old value, new value
inline Base::Event<Component&, bool> ButtonHover;           // the pointer came, or left
inline Base::Event<ZelkW5Slot&> SlotReady;
inline Base::Event<int32_t, int32_t> LevelUp;    // old level, new level

void RaiseBar(ZelkW5Bar& b, float o, float n);
void RaiseHover(Component& c, bool over);
void RaiseReady(ZelkW5Slot& s);
void RaiseLevelUp(int32_t o, int32_t n);

/// When set, it shows how windows open (true) and close, and calls `done` at the end of a close. Returns false for a close that
/// needs no time.
inline std::function<bool(ZelkW5Window& window, bool open, std::function<void()> done)> WindowTransition;

}
