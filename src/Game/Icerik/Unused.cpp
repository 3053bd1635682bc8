/*
 * Frees loaded assets that nobody has asked for lately, either from a frame step or by a direct
 * call. LetGo drops the slots' own references, has the unused assets released and then takes back
 * those that somebody else still holds. Each call starts the half hour anew.
 */
#include "Game/Icerik/Unused.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Core/LowMemory.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Game/Icerik/Slots.h"

namespace Zelk::Icerik::Unused {

using namespace Engine;

namespace {

constexpr double Every = 30 * 60;    // seconds

double since = 0;
bool memoryRunsLow = false;

const Base::Subscription warning =
    Application::MemoryRunsLow.Subscribe([] { memoryRunsLow = true; });    // others drop theirs first

const FrameStep step("Layout", "Unused assets", {.After = "Particles"}, [] {
    // Low memory comes first and allows no patience; the last branch starts the count, also after
    // a clock that went back.
    const double now = Time::Real();
    if (std::exchange(memoryRunsLow, false))
        LetGo(0);
    else if (since > 0 && now - since > Every)
        LetGo();
    else if (since == 0 || now < since)
        since = now;
});

}

void LetGo(double patience)
{
    since = Time::Real();
    auto& slots = ZelkIcerik::AllSlots();
    std::map<std::string, std::weak_ptr<void>> released;
    for (const auto& [name, slot] : slots)
        if (slot->done && slot->asset.Held && since - slot->AskedAt >= patience) {
            // Only a weak pointer stays, so it shows after the release whether the asset survived.
            released[name] = slot->asset.Held;
            slot->asset.Held = nullptr;
            slot->handle = nullptr;
        }
    Assets::ReleaseUnused();
    for (const auto& [name, asset] : released)
        if (!(slots[name]->asset.Held = asset.lock()))
            slots.erase(name);
}

}
