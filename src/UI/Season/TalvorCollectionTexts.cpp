/*
 * Finds the words for titles, frames and badges: their names, where they come from, how a title is
 * earned and how far the player has got. Names are looked up by id in the collection data and fall
 * back to something printable when a text or a definition is missing. Conditions that count
 * something borrow their wording from the tasks, so both read alike. An empty string means that
 * there is nothing to show.
 */
#include "UI/Season/TalvorCollectionTexts.h"

#include "Base/Text.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Season/TalvorCollectionRules.h"
#include "Features/Season/TalvorSeasonData.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Protocol/Game/Season/TalvorTaskMessages.h"
#include "UI/Season/TalvorTaskTexts.h"

namespace Zelk::UI::TalvorCollectionTexts {

using namespace Talvor;
namespace Data = TalvorCollectionData;
using ZelkUiText::Num;

namespace {

// The key comes from the art name, so "cerceve_2_ay" with the prefix "FRAME_" asks for
// "FRAME_CERCEVE_2_AY". Both an unknown id and a missing text end as the number, such as "#7".
std::string LookName(std::string_view prefix, const auto* def, int32_t id)
{
    const std::string unknown = "#" + std::to_string(id);
    return def ? Named(std::string(prefix) + Base::ToUpper(def->art), unknown) : unknown;
}

/// Worded as the task that counts the same.
std::string Counted(const TalvorTitleCond& condition, uint8_t event)
{
    // This task exists only to get its name; just the fields set here differ from their defaults.
    Protocol::Game::TalvorTaskInfo task;
    task.Event = event;
    task.Target = condition.min;
    // Any negative argument becomes -1 and then 65535 in the unsigned field, so -5 and -1 give the
    // same task.
    task.Arg = uint16_t(std::max(condition.arg, -1));
    // The task's name holds the target as bare digits, which are swapped for the form that Num
    // gives.
    return Base::Replace(TalvorTaskTexts::Name(task), std::to_string(condition.min), Num(condition.min));
}

// The first source that is set wins, so the order of the tests is a ranking: with both a
// collection and a title, only the collection is named. Default, plat and season have one wording
// for brief and long alike.
std::string Describe(const TalvorLookSource* s, bool brief)
{
    if (!s)
        return {};
    if (s->default_)
        return T("SRC_DEFAULT");
    if (s->collection > 0)
        return T(brief ? "SRC_COLLECTION" : "SRC_COLLECTION_LONG", s->collection);
    if (s->title > 0)
        return T(brief ? "SRC_SHORT_TITLE" : "SRC_TITLE", TitleName(s->title));
    if (!s->category.empty())
        return T(brief ? "SRC_SHORT_CATEGORY" : "SRC_CATEGORY", Category(s->category));
    if (s->plat)
        return T("SRC_PLAT");
    if (s->season > 0)
        return T("SRC_SEASON", s->season);
    return s->gm ? T(brief ? "SRC_SHORT_GM" : "SRC_GM") : "";
}

}

std::string Category(std::string_view key) { return T("CAT_" + Base::ToUpper(key)); }

std::string TitleName(int32_t id)
{
    // The name is trimmed after Plain, so one that leaves only blanks counts as missing and the
    // catalogue's name is used.
    const std::string name(Base::Trim(Titles::ZelkTitles::Plain(Titles::ZelkTitles::NameOf(id))));
    return name.empty() ? Data::NameOf(id) : name;
}

std::string FrameName(int32_t id) { return LookName("FRAME_", Data::Frame(id), id); }
std::string BadgeName(int32_t id) { return LookName("BADGE_", Data::Badge(id), id); }

std::string Condition(int32_t titleId)
{
    // Unknown titles and those marked gm skip all the tests and end at the "special" text, even if
    // other conditions are set.
    if (const TalvorTitleDef* const title = Data::Title(titleId); title && !title->condition.gm) {
        const TalvorTitleCond& condition = title->condition;
        if (condition.collection > 0)
            return T("COND_COLLECTION", condition.collection);
        if (condition.season < 1) {
            // Code 0 means that no task event fits the counter; the title then falls through to
            // the "special" text.
            if (const uint8_t event = TalvorCollectionRules::EventCode(condition.counter))
                return Counted(condition, event);
        } else if (const int32_t top = TalvorSeasonData::TopOfTitle(titleId); top >= 1) {
            return top == 1 ? T("COND_SEASON_1") : T("COND_SEASON_TOP", top);
        }
    }
    return T("COND_SPECIAL");
}

std::string Source(const TalvorLookSource* s) { return Describe(s, /*brief*/ false); }
std::string SourceShort(const TalvorLookSource* s) { return Describe(s, /*brief*/ true); }

std::string Progress(const TalvorCatalogTitle* t)
{
    constexpr uint32_t Hour = 60;
    if (!t || t->Target == 0)
        return {};
    // Capped so that the text can't run past its goal: 130 of 120 is shown as 120 of 120.
    const uint32_t done = std::min(t->Progress, t->Target);
    const TalvorTitleDef* const title = Data::Title(t->Id);
    // Hours are used only if the target is a whole number of them. A target of 600 with 119 done
    // reads 1 of 10, as started hours are dropped; a target of 90 stays in minutes.
    if (title && title->condition.counter == "OnlineMinutes" && t->Target % Hour == 0)
        return T("PROGRESS_H", Num(done / Hour), Num(t->Target / Hour));
    return T("PROGRESS", Num(done), Num(t->Target));
}

std::string Result(uint8_t kind, uint16_t res)
{
    namespace Code = Protocol::Game::TalvorCollectionResult;
    if (res == Code::Ok)
        return T(kind == TalvorLookKind::Frame ? "RES_OK_FRAME" : "RES_OK_BADGE");
    // Must come before the range test below, which would otherwise look up a numbered text or
    // return nothing.
    if (res == ZelkTalvorCollection::NoAnswer)
        return T("RES_TIMEOUT");
    return res <= Code::Busy ? T("RES_" + std::to_string(res)) : "";
}

}
