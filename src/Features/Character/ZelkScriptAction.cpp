/*
 * Plays a numbered action on a player in view. The number becomes a slot name, the figure and slot
 * give a clip, and the avatar's animator plays it. Play logs whether a clip could be started and
 * counts successes.
 */
#include "Features/Character/ZelkScriptAction.h"

#include "Engine/Animation/Animator.h"
#include "Features/Travel/ZelkDurusData.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/UnitInView.h"

namespace Zelk::Character::ZelkScriptAction {

using Base::Format;
namespace Durus = Game::ZelkDurusData;

// Covers 136 to 142: action 138 becomes GUT_ACTION_2.
std::string SlotName(int32_t action)
{
    return action >= GutBegin && action < GutBegin + GutCount ? Format("GUT_ACTION_{0}", action - GutBegin) : "";
}
std::string ClipFor(const std::string& figure, int32_t action) { return Durus::Clip(figure, SlotName(action)).value_or(""); }

void Init()
{
    Plays = 0;
    LastClip.clear();
}

bool Play(uint32_t crid, int32_t action)
{
    const auto& systems = Systems::ZelkSystems::Instance;
    // Actions below ActionEnd end here without a log line, as does a missing client.
    const auto avatar =
        action >= ActionEnd && systems && systems->client ? Game::UnitInView::Player(*systems->client, crid) : nullptr;
    if (!avatar || !avatar->animator)
        return false;
    const std::string figure = Durus::FigureOf(avatar), slot = SlotName(action), clip = ClipFor(figure, action);
    // An action such as 100 gets this far with an empty slot name. On failure Plays and LastClip
    // keep their earlier values.
    if (!Durus::Play(avatar->animator, clip, 0.1f, 0)) {
        systems->client->AddLog(Format("[ZELK-EYLEM] CRID {0} eylem {1} ({2}): {3} figüründe oynatılacak klip yok", crid, action,
                                       slot.empty() ? "yuva yok" : slot, figure));
        return false;
    }
    Plays++;
    LastClip = clip;
    systems->client->AddLog(Format("[ZELK-EYLEM] CRID {0} eylem {1} {2} → {3}", crid, action, slot, clip));
    return true;
}

}
