/*
 * Keeps two things the server reports: one pending offer of revival and the last known relive
 * point. OnEvent sorts the messages; an offer fills Pending and may raise Asked, a changed point
 * raises RelivePointChanged. The question's text is then fetched through TextAt, which fills in
 * the countdown and drops the offer when its time is over. Accept takes the offer out and sends
 * its skill back. Pending is also cleared by Decline, by leaving the world and by the own
 * character's relive event.
 */
#include "Features/Combat/ZelkReliveAsk.h"

#include "Base/Bytes.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Combat/ZelkBattleScenes.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/ArchiveWriter.h"

namespace Zelk::Game {

using Base::Format;
using Base::Load;
using Base::Refusal;
using namespace Protocol::Game::FmiCmd;

void ZelkReliveAsk::OnEvent(const Net::NetEvent& e)
{
    if (const auto* offer = Is(e, FMI_STOC_BEUSERRELIVESKILL_INFO))
        OnOffer(offer->Data);
    else if (const auto* point = Is(e, FMI_STOC_UPDATE_RELIVE_POSITION))
        OnPoint(*point);
    else if (const auto* life = e.As<Net::DeathEvent>(); life && life->Relive && life->Crid == Link.SelfCrid)
        Pending.reset();
}

void ZelkReliveAsk::OnOffer(std::string_view payload)
{
    // The payload is two 32-bit values, caster at 0 and skill at 4. Any other size is logged and
    // leaves an earlier offer as it was.
    if (payload.size() != 8)
        return Ev(Format("13200 boy {0} ≠ 8 (sessiz)", payload.size()));
    const uint32_t caster = Load<uint32_t>(payload), skill = Load<uint32_t>(payload, 4);
    const auto* player = Link.Players.Find(caster);
    if (!player || !*player)
        return Ev(Format("13200 diriltici {0} görüşte değil (sessiz)", caster));

    const std::string name = ZelkBattleScenes::IsMasked(Link.Scene) ? "****" : (*player)->PlayerName;
    const std::string text = Base::Replace(UI::ZelkNoticeOut::T(AskText), "&001", ZelkTexts::Literal(name));
    // A newer offer replaces the older one and restarts the countdown. It is stored before the
    // Shows check, so Accept works even where Asked isn't raised. The text still holds "&002" for
    // TextAt.
    Pending = {caster, skill, text, Link.Now()};
    Asks++;
    Ev(Format("13200 {0} diriltmek istiyor (beceri {1})", name, skill));
    if (UI::ZelkNoticeOut::Shows(&Link))
        Asked.Raise(caster, text);
}

void ZelkReliveAsk::OnPoint(const Protocol::Game::SPackMessage& m)
{
    // The payload needs 12 bytes: the scene, then two floats at 4 and 8.
    if (m.Para1 != 1 || m.Para2 != 1 || m.Data.size() < 12)
        return;
    const Point point{Load<uint32_t>(m.Data), Load<float>(m.Data, 4), Load<float>(m.Data, 8)};
    // The exchange stores the new point and hands back the old one, so a repeated position raises
    // no event, while the first one differs from the empty optional.
    if (std::exchange(RelivePoint, point) == point)
        return;
    Ev(Format("13367 diriliş noktası sahne {0} ({1:0.#}, {2:0.#})", point.Scene, point.A, point.B));
    RelivePointChanged.Raise(point.Scene, point.A, point.B);
}

std::string ZelkReliveAsk::TextAt(double now)
{
    if (!Pending)
        return {};
    // A clock behind At counts as 0 seconds. With 3 seconds elapsed the text shows 7, with 10 it
    // shows 0, and 11 drops the offer.
    const int32_t elapsed = Base::ToInt(std::max(float(now - Pending->At), 0.0f));
    if (elapsed <= ShowSeconds)
        return Base::Replace(Pending->Text, "&002", std::to_string(ShowSeconds - elapsed));
    Pending.reset();
    return {};
}

Refusal ZelkReliveAsk::Accept()
{
    if (!Pending)
        return "bekleyen diriltme yok";
    // Pending is emptied before sending, so a second call gets the refusal above instead of
    // sending twice.
    const uint32_t skill = std::exchange(Pending, std::nullopt)->Skill;
    Link.Raw(FMI_CTOS_ER_ONRELIVE, None, None, None, Protocol::Game::ArchiveExtensions::Pack(skill),
             Format("4741 diriltmeyi kabul (beceri {0})", skill));
    return {};
}

}
