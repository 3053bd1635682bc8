/*
 * Settles whether a name shows, from the Alt keys, three hide settings and who the unit is. The
 * overloads without those wishes fetch them from Now() and hand them to the longer ones, which
 * look at their arguments alone. All answers within a frame rest on the same reading.
 */
#include "Game/Units/ZelkNameRules.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Game/Settings/ZelkSettings.h"

namespace Zelk::Game {

namespace {

struct Wishes {
    bool Alt = false, HideMonster = false, HideNpc = false, HidePlayer = false;
};

/// They are asked for every name, and looked up once a frame.
const Wishes& Now()
{
    using Engine::Key;
    static Wishes wishes;
    static int64_t frame = -1;
    // The exchange stores the new frame number and yields the old one, so the first call of a
    // frame reads and later ones reuse. The -1 makes the very first call read.
    if (std::exchange(frame, Engine::Time::Frame()) != Engine::Time::Frame())
        wishes = {.Alt = Engine::Input::KeyHeld(Key::LeftAlt) || Engine::Input::KeyHeld(Key::RightAlt),
                  .HideMonster = Settings::ZelkSettings::GetBool("ui_HideMonsterName"),
                  .HideNpc = Settings::ZelkSettings::GetBool("ui_HideNPCName"),
                  .HidePlayer = Settings::ZelkSettings::GetBool("ui_HidePlayerName")};
    return wishes;
}

}

bool ZelkNameRules::ShowNpc(bool monster, bool funcNpc, bool selected)
{
    const Wishes& now = Now();
    return ShowNpc(monster, funcNpc, selected, now.Alt, now.HideMonster, now.HideNpc);
}

bool ZelkNameRules::ShowNpc(bool monster, bool funcNpc, bool selected, bool alt, bool hideMonster, bool hideNpc)
{
    // A funcNpc heeds hideNpc alone, even if it is a monster too; who is neither is not hidden.
    // Being selected brings a hidden name back, but not a funcNpc's.
    const bool isHidden = !alt && (funcNpc ? hideNpc : monster && hideMonster);
    return !isHidden || (selected && !funcNpc);
}

bool ZelkNameRules::ShowPlayer(bool self)
{
    const Wishes& now = Now();
    return ShowPlayer(self, now.Alt, now.HidePlayer);
}

bool ZelkNameRules::ShowPlayer(bool self, bool alt, bool hidePlayer) { return self || alt || !hidePlayer; }

bool ZelkNameRules::ShowsAll() { return Now().Alt; }

bool ZelkNameRules::NpcHideActive()
{
    const Wishes& now = Now();
    return !now.Alt && (now.HideMonster || now.HideNpc);
}

}
