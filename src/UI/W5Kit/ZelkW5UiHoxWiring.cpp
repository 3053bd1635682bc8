/*
 * Works out where an effect goes on a window and asks ZelkW5UiHox::Create for it. The caller owns
 * the handle: Result() and OnCtrl() overwrite it with what Create gives, and Busy() reads it to
 * refuse a second start. Places are passed on in effect pixels, so sizes and corners of the
 * interface are first divided by K().
 */
#include "UI/W5Kit/ZelkW5UiHoxWiring.h"

#include "Engine/Ui/Box.h"
#include "UI/W5Fx/ZelkW5UiHox.h"

namespace Zelk::UI::ZelkW5UiHoxWiring {

// clang-format off
const std::map<int32_t, Vec2> Size{
    {12065, {11, 9}}, {12100, {8, 6}}, {12153, {9, 8}}, {20393, {10, 8}}, {20428, {6, 4}}, {20462, {6, 4}}, {20463, {10,
    8}}, {25084, {10, 8}}, {26000, {8, 6}}, {26004, {8, 6}}, {26008, {8, 6}}, {26010, {8, 6}}, {26014, {8, 6}}, {26017,
    {8, 6}}, {26024, {8, 6}}, {32204, {6, 4}}, {42431, {14, 12}}, {42433, {4, 5}}, {42683, {15, 15}}, {42687, {10, 10}},
    {42934, {24, 20}}, {43631, {6, 4}}, {43637, {6, 4}}, {44969, {6, 4}}, {44990, {10, 8}}, {46718, {10, 8}}, {46724,
    {10, 8}}, {55525, {5, 4}}, {55723, {10, 10}}, {55818, {24, 20}}, {56010, {4, 3}}, {56022, {16, 14}}, {63626, {6,
    4}}, {63640, {10, 8}}, {72024, {6, 4}}, {72027, {6, 4}}, {72056, {10, 8}}, {75456, {6, 4}}, {75457, {6, 4}}, {75785,
    {8, 6}}, {80209, {10, 8}}, {80304, {10, 8}}, {80308, {12, 10}}, {80583, {12, 9}}, {80584, {12, 9}}, {80585, {12,
    9}}, {80589, {10, 10}}, {80977, {6, 4}}, {85373, {15, 12}}, {86688, {15, 15}}, {86703, {12, 12}}, {86707, {12, 12}},
    {220093, {8, 6}}, {220120, {8, 6}}, {220121, {8, 6}}, {220302, {8, 6}}, {220303, {8, 6}}, {220306, {8, 6}}, {220338,
    {8, 6}}, {220341, {8, 6}}};
// clang-format on

const std::set<int32_t> Wired{12065, 12100, 12153, 20393, 20428, 20462, 20463, 26000, 26004, 26008, 26010,
                              26014, 26017, 26024, 32204, 43631, 43637, 44969, 44990, 55525, 63626, 63640,
                              72024, 72027, 72056, 75456, 75457, 75785, 80209, 80304, 80308, 80977, 85373};

float K(const Ref<Box>& r) { return ZelkW5UiHox::LocalPerPx(r); }

Vec2 Local(const Box& host, const Box& ctrl, Vec2 at)
{
    // The corners come as lower left, upper left, upper right, so X runs along the top edge and Y
    // down the left one. Two edges are enough even for a turned control.
    const auto corners = ctrl.WorldCorners();
    const Vec3 &low = corners[0], &top = corners[1], &right = corners[2];
    const Vec3 point = host.MyNode().ToLocal(top + (right - top) * at.X + (low - top) * at.Y);
    const float k = K(&const_cast<Box&>(host));
    // Effect pixels count downwards while the box counts upwards, so Y is taken from the top edge.
    // With Area().X -200, Top() 150 and k 2, the point (0, 50) becomes (100, 50).
    return {(point.X - host.Area().X) / k, (host.Area().Top() - point.Y) / k};
}

bool Busy(const Ref<ZelkW5UiHox>& h) { return h && h->Playing(); }

Ref<ZelkW5UiHox> Result(int32_t id, const Ref<Box>& win, Ref<ZelkW5UiHox>& h)
{
    // While h plays, the call gives h back and starts nothing; the new id is not kept for later.
    if (!win || Busy(h))
        return h;
    const Vec2 size = win->Size() / K(win);
    return h = ZelkW5UiHox::Create(id, win, {size.X / 2, size.Y / 3}, 6, 4, 1, 1, false, false);
}

Ref<ZelkW5UiHox> OnCtrl(int32_t id, const Ref<Box>& win, const Ref<Box>& ctrl, Ref<ZelkW5UiHox>& h, float nW, float nH, Vec2 off,
                        float sx, float sy, bool repeat)
{
    if (!win || !ctrl || Busy(h))
        return h;
    // The offset is added after the division by K(), so it is in effect pixels, right and down: a
    // centre at (100, 50) with the default offset gives (104, 54).
    return h = ZelkW5UiHox::Create(id, win, Local(*win, *ctrl, {0.5f, 0.5f}) + off, nW, nH, sx, sy, false, repeat);
}

}
