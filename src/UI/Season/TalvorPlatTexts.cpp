/*
 * Turns the state of the season pass into words, colours and picture names. The functions that
 * take the season object first check that it exists and has a pass stage, and answer with empty
 * texts otherwise; the remaining ones work from the values they are given. The phase picks the
 * text key, and a trial has wording of its own for most phases. Durations come from the season
 * texts' Span, and claim codes without pass wording are handed on to the season's Result.
 */
#include "UI/Season/TalvorPlatTexts.h"

#include "Base/Text.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI::TalvorPlatTexts {

using enum TalvorPlatPhase;
using Talvor::ZelkTalvorSeason;
using Talvor::TalvorPlatRules::IsActive;
using TalvorSeasonTexts::Span;

namespace {

std::string EndDate(const ZelkTalvorSeason& m) { return Date(Talvor::TalvorPlatRules::EndOf(m.Plat.get(), m.Info.get())); }

}

Engine::Color ColorOf(TalvorPlatPhase phase)
{
    return phase == Active ? ZelkW5Ui::Th().goldHi : phase == Ending ? Warn : ZelkW5Ui::Th().txt2;
}

// A time below 1 means that there is no date, and gives a dash instead of a day in 1970.
std::string Date(int64_t unix) { return unix < 1 ? "—" : Base::Format("{0:dd.MM.yyyy HH:mm}", ZelkTalvorSeason::Wall(unix)); }

std::string Pill(TalvorPlatPhase phase, int64_t left, bool trial)
{
    // A trial outranks the ending phase: its pill reads PILL_TRIAL up to the end.
    if (IsActive(phase))
        return T(trial ? "PILL_TRIAL" : phase == Ending ? "PILL_ENDING" : "PILL_ACTIVE", Span(left));
    return phase == Off ? "" : T(phase == Ended ? "PILL_ENDED" : "PILL_NONE");
}

std::string PillTip(const ZelkTalvorSeason* m)
{
    if (!m || !m->PlatStage())
        return {};
    if (!m->PlatActive())
        return T(m->PlatPhase() == Ended ? "TIP_ENDED" : "TIP_NONE");
    return T(m->PlatTrial() ? "TIP_TRIAL" : "TIP_ACTIVE", Span(m->PlatSecondsLeft()), EndDate(*m));
}

std::string Result(uint8_t tier, uint16_t res)
{
    namespace Code = Protocol::Game::TalvorSeasonResult;
    // T is this namespace's area, so success and a missing pass get the pass's own words. Other
    // codes, a timeout among them, read as they do on the season card.
    return res == Code::Ok ? T("RES_OK", tier) : res == Code::NoPlat ? T("RES_7") : TalvorSeasonTexts::Result(tier, res);
}

StatusText Status(const ZelkTalvorSeason* m)
{
    if (!m || !m->PlatStage())
        return {};
    const TalvorPlatPhase phase = m->PlatPhase();
    const bool trial = m->PlatTrial();
    if (IsActive(phase))
        return {T(trial             ? "ST_TRIAL"
                  : phase == Ending ? "ST_ENDING"
                                    : "ST_ACTIVE",
                  Span(m->PlatSecondsLeft())),
                T("ST_END", EndDate(*m)) + "\n" + T(trial ? "ST_TRIAL_BODY" : "ST_ACCOUNT")};
    // Either sign of a trial is enough here: the record that the ended pass was one, or a trial
    // flag that is still set.
    if (phase == Ended)
        return {T("ST_ENDED"), T(m->PlatEndedTrial || trial ? "ST_ENDED_TRIAL_BODY" : "ST_ENDED_BODY")};
    return {T("ST_NONE"), T("ST_ACCOUNT_NONE")};
}

// Compares two phases and names the change, if it deserves a notice. A start is tested first, then
// the step from Active to Ending, then the loss, where `natural` separates running out from being
// taken away. The last test accepts Ended and None, so a move to Off is not announced as a loss.
std::optional<std::string> Notice(TalvorPlatPhase old, TalvorPlatPhase now, int64_t left, bool natural, bool trial)
{
    if (!IsActive(old) && IsActive(now))
        return T(trial ? "N_TRIAL" : "N_GIVEN", Span(left));
    if (old == Active && now == Ending)
        return T("N_ENDING", Span(left));
    if (IsActive(old) && (now == Ended || now == None))
        return T(natural ? "N_ENDED" : "N_TAKEN");
    return std::nullopt;
}

// Four perks carry a number, which is read through a member pointer: "hiz" with an ExpPercent of
// 50 gives PERK_HIZ with 50. Without pass info the number is 0. Other keys take their text without
// a number.
std::string PerkTitle(std::string_view key, const TalvorPlatInfo* p)
{
    static constexpr std::pair<std::string_view, uint8_t TalvorPlatInfo::*> Amounts[] = {
        {"hiz", &TalvorPlatInfo::ExpPercent},
        {"altin", &TalvorPlatInfo::MoneyPercent},
        {"ek_hak", &TalvorPlatInfo::DungeonExtra},
        {"isinlanma", &TalvorPlatInfo::TeleportDiscount}};
    const std::string text = "PERK_" + Base::ToUpper(key);
    // The 0 in the conditional also turns the uint8_t into an int, so the amount is handed on as a
    // number and not as a character type.
    for (const auto& [perk, amount] : Amounts)
        if (perk == key)
            return T(text, p ? p->*amount : 0);
    return T(text);
}

// The depot text needs a tab of 2 or more but no active pass; the reroll text needs the pass to be
// active, since it tells how many are left.
std::string PerkBody(std::string_view key, const TalvorPlatInfo* p, bool active)
{
    if (key == "depo")
        return p && p->DepotTab >= 2 ? T("PERK_DEPO_D", p->DepotTab) : T("PERK_DEPO_D0");
    if (key == "yenileme")
        return p && active ? T("PERK_YENILEME_D", p->RerollsLeft) : T("PERK_YENILEME_D0");
    return T("PERK_" + Base::ToUpper(key) + "_D");
}

// The key enters the picture's name as it is, without the upper case that text keys get.
std::shared_ptr<Engine::Sprite> PerkIcon(std::string_view key) { return TalvorTexts::Art("plat_" + std::string(key)); }

}
