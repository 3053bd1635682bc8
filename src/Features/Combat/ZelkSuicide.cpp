#include "Features/Combat/ZelkSuicide.h"

#include "Features/Character/ZelkStance.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Core/ArchiveWriter.h"

namespace Zelk::Game {

using UI::ZelkNoticeOut::T;

int8_t ZelkSuicide::State() const { return Stance ? Stance->SelfState() : int8_t(0); }

bool ZelkSuicide::Request(std::string& why)
{
    const auto warn = [&](uint32_t text, std::string reason) {
        UI::ZelkNoticeOut::Show(&Link, UI::ZelkUiNotify::Kind::Warning, "intihar", T(text), Base::Format("{0}:I.INTIHAR", text));
        why = std::move(reason);
        return false;
    };
    if (why = Link.InWorld ? "" : "oyunda değil"; !why.empty())
        return false;
    if (Dead())
        return warn(DeadText, "ölü");
    if (!Idle())
        return warn(BusyText, "boşta değil");
    if (State() != 0)
        return warn(State() == Character::ZelkStance::Fighting ? FightText : BusyText, Base::Format("durum {0}", int(State())));
    ConfirmAsked.Raise(ConfirmText, T(ConfirmText));
    return true;
}

bool ZelkSuicide::Confirm(std::string& why)
{
    constexpr uint32_t doAction = 32;
    if (why = Link.InWorld ? "" : "oyunda değil"; !why.empty())
        return false;
    Link.Obj(doAction, Protocol::Game::ArchiveExtensions::Pack(UmbSuicide, int32_t(-1), int32_t(1)),
             "18107 UMB_A_SUICIDE (dirilmeye zorla)");
    Sent++;
    return true;
}

}
