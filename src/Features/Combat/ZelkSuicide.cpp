/*
 * Works in two steps. Request checks that the character is in the world, alive, idle and in state
 * 0, then raises ConfirmAsked and sends nothing. Confirm sends the action and counts it in Sent.
 */
#include "Features/Combat/ZelkSuicide.h"

#include "Features/Character/ZelkStance.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Core/ArchiveWriter.h"

namespace Zelk::Game {

using Base::Refusal;
using UI::ZelkNoticeOut::T;

// Without a Stance the state counts as 0, which doesn't block Request.
int8_t ZelkSuicide::State() const { return Stance ? Stance->SelfState() : int8_t(0); }

Refusal ZelkSuicide::Request()
{
    const auto warn = [&](uint32_t text, std::string reason) {
        Tell(UI::ZelkUiNotify::Kind::Warning, "intihar", T(text), Base::Format("{0}:I.INTIHAR", text));
        return Refusal::Told(std::move(reason));
    };
    if (!Link.InWorld)
        return "oyunda değil";
    // Death is checked before idleness, so the dead get their own text and not the busy one.
    if (Dead())
        return warn(DeadText, "ölü");
    if (!Idle())
        return warn(BusyText, "boşta değil");
    if (State() != 0)
        return warn(State() == Character::ZelkStance::Fighting ? FightText : BusyText, Base::Format("durum {0}", int(State())));
    ConfirmAsked.Raise(ConfirmText, T(ConfirmText));
    return {};
}

Refusal ZelkSuicide::Confirm()
{
    constexpr uint32_t doAction = 32;
    if (!Link.InWorld)
        return "oyunda değil";
    Link.Obj(doAction, Protocol::Game::ArchiveExtensions::Pack(UmbSuicide, int32_t(-1), int32_t(1)),
             "18107 UMB_A_SUICIDE (dirilmeye zorla)");
    Sent++;
    return {};
}

}
