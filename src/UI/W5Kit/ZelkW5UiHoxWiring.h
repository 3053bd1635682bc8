#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <map>
#include <optional>
#include <set>

namespace Zelk::UI {

class ZelkW5UiHox;

/// Puts the legacy client's particle effects on windows. Whoever plays one keeps a handle for it: a second one waits until the
/// first is over.
namespace ZelkW5UiHoxWiring {

extern const std::map<int32_t, Vec2> Size;    // at which known effects stand
extern const std::set<int32_t> Wired;         // those that windows play

Ref<ZelkW5UiHox> Result(int32_t id, const Ref<Box>& win, Ref<ZelkW5UiHox>& h);    // over the upper part of a window
Ref<ZelkW5UiHox> OnCtrl(int32_t id, const Ref<Box>& win, const Ref<Box>& ctrl, Ref<ZelkW5UiHox>& h, float nW = 10, float nH = 8,
                        Vec2 off = {4, 4}, float sx = 1, float sy = 1, bool repeat = false);

float K(const Ref<Box>& r);    // units for an effect pixel
Vec2 Local(const Box& host, const Box& ctrl,
           Vec2 at);    // effect pixels of a place on a control: shares from its upper left corner
bool Busy(const Ref<ZelkW5UiHox>& h);

}

}
