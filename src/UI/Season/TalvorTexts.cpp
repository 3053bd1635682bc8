/*
 * Puts the season's ids, amounts, dates and refusal codes into words for the windows, and loads
 * their art. Nearly all wording is looked up in the text area T. Activity names fall back step by
 * step, from the text of the id to that of the kind and then to the bare number, so an unknown
 * activity still has a name. Nothing is kept between calls; only the lookup by id asks the current
 * ZelkTalvorEvents.
 */
#include "UI/Season/TalvorTexts.h"

#include "Base/Text.h"
#include "Features/Season/TalvorRules.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Items/ZelkW5ItemTip.h"

namespace Zelk::UI::TalvorTexts {

using Base::DateTime;
using Engine::Sprite;

namespace {

namespace Refused = Protocol::Game::TalvorQueueResult;

/// The battlefield's own reason for a refusal, with a blank before it.
std::string BattlefieldReason(uint32_t reason)
{
    static constexpr std::pair<uint32_t, uint32_t> TextIds[] = {{3, 25707}, {4, 25718}, {5, 25706}, {9, 25736}};
    // A reason without an id here, or whose text is absent or starts with "#", adds nothing, not
    // even the blank.
    for (const auto& [code, id] : TextIds)
        if (code == reason)
            if (const auto raw = Game::ZelkTexts::TryGet(id); raw && !raw->starts_with('#'))
                return " " + Game::ZelkTexts::Format(*raw).Shown();
    return {};
}

}

std::shared_ptr<Sprite> Art(std::string_view name) { return Engine::Assets::Load<Sprite>(std::string(ArtFolder).append(name)); }

std::string Name(const TalvorActivityInfo* a)
{
    // Id 12 of kind 3 tries NAME_ID_12, then NAME_3, and ends as "#12".
    return a ? T.Or("NAME_ID_" + std::to_string(a->Id), NameOfKind(a->Kind, a->Id)) : "";
}

std::string Name(uint16_t id)
{
    const auto* const events = Talvor::ZelkTalvorEvents::Get();
    if (const auto listed = events ? events->Activity(id) : nullptr)
        return Name(*listed);
    // For an unlisted activity the id also stands in for the kind. Kind is one byte, so the id is
    // capped: 300 becomes 255 instead of wrapping to 44.
    TalvorActivityInfo guessed;
    guessed.Id = id;
    guessed.Kind = uint8_t(std::min<uint16_t>(id, 255));
    return Name(guessed);
}

std::string NameOfKind(uint8_t kind, uint16_t id) { return T.Or("NAME_" + std::to_string(kind), "#" + std::to_string(id)); }

std::string Money(int64_t copper) { return std::string(Base::Trim(ZelkW5ItemTip::Money(copper).Shown())); }

std::string Day(int32_t mondayIndex)
{
    const std::string all = T("DAYS");
    const auto days = Base::Split(all, '|');
    // The cast turns a negative index into a huge one, so a single comparison guards both ends.
    return size_t(mondayIndex) < days.size() ? std::string(days[size_t(mondayIndex)]) : "";
}

// DayOfWeek counts from Sunday as 0; Monday's 1 becomes 0 and Sunday's 0 becomes 6.
int32_t MondayIndex(DateTime date) { return (int32_t(date.DayOfWeek()) + 6) % 7; }

std::string HourMin(DateTime date) { return Base::Format("{0:HH:mm}", date); }

std::string When(DateTime wall, DateTime wallNow)
{
    return wall.Date() == wallNow.Date() ? HourMin(wall) : T("DAY_TIME", Day(MondayIndex(wall)), HourMin(wall));
}

std::string Refusal(uint16_t code, uint32_t extra)
{
    const std::string key = "RET_" + std::to_string(code), clock = Talvor::TalvorRules::Clock(extra);
    switch (code) {
    case Refused::Level: return T(key, extra);
    case Refused::OtherQueue: return T(key, Name(uint16_t(extra)));
    case Refused::NoTicket: return T(key, Money(extra));
    case Refused::Cooldown: return T(key, clock);
    // An extra of 0 carries no time, so the text without a clock is used.
    case Refused::Closed: return extra == 0 ? T(key) : T("RET_10_OPEN", clock);
    case Refused::ApplyRefused: return T(key) + BattlefieldReason(extra);
    case Refused::Declined: return extra == 0 ? T(key) : T("RET_14_WAIT", clock);
    default: return code >= 1 && code <= Refused::InTeam ? T(key) : "";
    }
}

}
