/*
 * Puts the state and the events of the last stand into words. Card describes the running state in
 * three lines, while Notice words a single flag event. LastStandRules decides which line applies,
 * and the code here picks the text key and fills in camps, names and clocks. The caller passes in
 * the current time and the player's own id, so nothing is kept between calls.
 */
#include "UI/Season/LastStandTexts.h"

#include "Base/Text.h"
#include "Features/Season/LastStandRules.h"
#include "Game/Texts/ZelkUiNumbers.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI::LastStandTexts {

using namespace Talvor;
using LastStandRules::Clock;

namespace {

constexpr int32_t RedCamp = LastStandCamp::Red, BlueCamp = LastStandCamp::Blue;

// Text keys are built from the camp number, so callers test it here before they ask for such a
// key.
bool IsCamp(int32_t camp) { return camp == RedCamp || camp == BlueCamp; }

// The text is fetched without arguments and With fills its places afterwards, which lets an
// argument be Markup itself, such as a coloured camp name. Player names belong in the arguments
// and not in the key's text, which is taken as markup.
template <typename... Args>
Markup Rich(std::string_view key, const Args&... args)
{
    return Markup::Trusted(T(key)).With(args...);
}

Markup FlagLine(const LastStandState& s, int64_t now, uint32_t selfCrid)
{
    using enum LastStandRules::FlagLine;
    // The moment itself no longer counts as waiting: with FlagTimeUnix 1000, a now of 970 leaves
    // 30 seconds, and 1000 leaves 0 and picks the "_NOW" texts.
    const bool waits = now < s.FlagTimeUnix;
    const std::string left = Clock(waits ? s.FlagTimeUnix - now : 0);
    const Markup camp = Colored(s.CarrierCamp, Camp(s.CarrierCamp));
    switch (LastStandRules::FlagOf(&s, selfCrid)) {
    case NotYet: return Rich("FLAG_NOTYET");
    case Spawning: return Rich(waits ? "FLAG_SPAWN" : "FLAG_SPAWN_NOW", left);
    case Center: return Rich("FLAG_CENTER");
    case Mine: return Colored(s.CarrierCamp, T("FLAG_MINE"));
    // Without a carrier's name the line falls back to naming only the army.
    case Carried:
        return s.CarrierName.empty() ? Rich("FLAG_WITH_ARMY", camp)
                                     : Rich("FLAG_CARRIED", Colored(s.CarrierCamp, s.CarrierName), camp);
    case Ground: return Rich(waits ? "FLAG_GROUND" : "FLAG_GROUND_NOW", left);
    // Once the wait is over the camp no longer matters; before that, a delivery without a valid
    // camp is worded as a plain respawn.
    case Delivered:
        return !waits                  ? Rich("FLAG_SPAWN_NOW")
               : IsCamp(s.CarrierCamp) ? Rich("FLAG_DELIVERED", camp, left)
                                       : Rich("FLAG_RESPAWN", left);
    case Gone: return Rich("FLAG_GONE");
    case Hidden: break;
    }
    return {};
}

Markup PhaseLine(const LastStandState& s, int64_t now)
{
    using enum LastStandRules::Line;
    const auto [line, seconds] = LastStandRules::Countdown(&s, now);
    const int32_t phase = LastStandRules::PhaseShown(&s);
    switch (line) {
    case Wait: return Rich("PH_WAIT", Clock(seconds));
    case Hold: return Rich("PH_HOLD", phase, s.PhaseCount, Clock(seconds));
    case Shrink: return Rich("PH_SHRINK", phase, s.PhaseCount, Clock(seconds));
    case Done: return Rich("PH_DONE", phase, s.PhaseCount);
    // Negative seconds mean that no end is known, which has a text of its own. Clock is evaluated
    // either way, with the negative number too.
    case Final: return Rich(seconds < 0 ? "PH_FINAL_NOEND" : "PH_FINAL", Clock(seconds));
    case Over: return Rich("PH_OVER");
    case NoData: break;
    }
    return Rich("NO_DATA");
}

}

std::string Camp(int32_t camp) { return IsCamp(camp) ? T("CAMP_" + std::to_string(camp)) : ""; }
Color CampColor(int32_t camp) { return camp == RedCamp ? Red : camp == BlueCamp ? Blue : ZelkW5Ui::Th().goldHi; }
// The same colours as Red and Blue in the header, so change them together: FF7A66 is 255, 122, 102
// and 74B4FF is 116, 180, 255.
std::string_view Hex(int32_t camp) { return camp == RedCamp ? "FF7A66" : camp == BlueCamp ? "74B4FF" : "F2D58A"; }
Markup Colored(int32_t camp, std::string_view text) { return Markup("<color=#{0}>{1}</color>").With(Hex(camp), text); }
// A zero-width space after the less-than sign parts it from the letters that would make it a tag,
// while the name looks unchanged.
std::string Safe(std::string_view name) { return Base::Replace(name, "<", "<\u200B"); }

// Returns a plain string instead of Markup, so each player name has to pass through Safe here.
std::string Notice(const FlagEvent& e, uint32_t selfCrid)
{
    using enum FlagEventKind;
    switch (e.Kind) {
    case Spawned: return T("N_SPAWN");
    case Picked: return T("N_PICK", Camp(e.Camp), Safe(e.Name));
    // An id of 0 is ruled out first; otherwise an event without an id would match a player whose
    // own id is still 0.
    case Dropped: return e.Crid != 0 && e.Crid == selfCrid ? T("N_DROP_SELF") : T("N_DROP", Safe(e.Name));
    case Delivered: return IsCamp(e.Camp) ? T("N_DELIVER_" + std::to_string(e.Camp), Safe(e.Name)) : "";
    case Returned: return T("N_RETURN");
    case Removed: return T("N_END");
    case None: break;
    }
    return {};
}

CardLines Card(const LastStandState* s, int64_t now, uint32_t selfCrid, bool flagSeen)
{
    // Without a state the score and the phase both say that there is no data, and the flag line
    // stays empty.
    if (!s)
        return {Rich("NO_DATA"), {}, Rich("NO_DATA")};
    const auto score = [](int32_t camp, int64_t points) { return Colored(camp, ZelkUiText::Num(points)); };
    const auto army = [](int32_t camp) { return Colored(camp, Camp(camp)); };
    // The order of the arguments is the order of the places in the SCORE text: red army, red
    // score, blue score, blue army.
    return {Rich("SCORE", army(RedCamp), score(RedCamp, s->ScoreRed), score(BlueCamp, s->ScoreBlue), army(BlueCamp)),
            flagSeen ? FlagLine(*s, now, selfCrid) : Markup(), PhaseLine(*s, now)};
}

std::shared_ptr<Engine::Sprite> CampFlag(int32_t camp, int32_t px)
{
    // Anything but blue gets the red flag, so an unknown camp still has a picture. Blue at 24
    // gives "bayrak_mavi_24".
    return Art((camp == BlueCamp ? "bayrak_mavi_" : "bayrak_kirmizi_") + std::to_string(px));
}

std::shared_ptr<Engine::Sprite> FlagMedal() { return Art("ikon_zafer_bayragi"); }

}
