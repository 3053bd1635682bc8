/*
 * Words and pictures for tasks, claims, the login calendar, rewards and bonus hours. Text keys are
 * mostly put together from a prefix and a numeric code, so the protocol's numbers and the text
 * table must stay in step. Where a key may lack a text, the code tests for it or falls back to a
 * general one. Both reward functions collect their items first and let Line put experience and
 * money in front. The one thing kept between calls is the cache of sliced pictures in Art9.
 */
#include "UI/Season/TalvorTaskTexts.h"

#include "Base/Text.h"
#include "Engine/Ui/Text/Markup.h"
#include "Features/Season/TalvorData.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Protocol/Game/Season/TalvorMessages.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Season/TalvorTexts.h"

namespace Zelk::UI::TalvorTaskTexts {

using namespace Protocol::Game;
using namespace TalvorEventCode;
using std::to_string;
using TalvorTexts::Art;

namespace {

constexpr uint16_t NoAnswer = Talvor::ZelkTalvorTasks::NoAnswer;
constexpr uint16_t AnyArg = 0xFFFF, RingQuests = 3;
constexpr uint16_t ArenaActivity = 2, HellArenaActivity = 3;

bool ScoresBattles(const TalvorExtraInfo& extra) { return extra.Kind == TalvorExtraKind::BattleScore; }

// Each insert goes to the front, so experience is added before money to get the order money,
// experience, items.
std::string Line(int64_t money, int64_t exp, std::vector<std::string> parts)
{
    if (exp > 0)
        parts.insert(parts.begin(), Exp(exp));
    if (money > 0)
        parts.insert(parts.begin(), TalvorTexts::Money(money));
    return Base::Join(parts, " · ");
}

}

std::string Name(const TalvorTaskInfo& task)
{
    const std::string key = "EV_" + to_string(task.Event);
    // A Target of 0 or 1 takes the plain key, 2 and more the one ending in _N.
    const std::string byCount = task.Target < 2 ? key : key + "_N";
    switch (task.Event) {
    case Login:
    case BgJoin:
    case BgWin:
    case BgFlagCapture: return T(byCount, task.Target);
    case QuestDone: {
        const std::string ofKind = key + "_" + to_string(task.Arg);
        // A quest kind without a text of its own falls back to the general quest text, as does a
        // task that accepts any kind.
        return T(task.Arg != AnyArg && Has(ofKind) ? ofKind : key, task.Target);
    }
    case ArenaJoin: return T(byCount, task.Target, TalvorTexts::Name(ArenaActivity));
    case HellArenaJoin: return T(byCount, task.Target, TalvorTexts::Name(HellArenaActivity));
    // Whole hours are shown as hours: 120 gives 2 with the _H key, while 90 stays at 90 minutes.
    case OnlineMinutes: return task.Target >= 60 && task.Target % 60 == 0 ? T(key + "_H", task.Target / 60) : T(key, task.Target);
    // An event without a text shows the task's id, so the row is not left blank.
    default: return Has(key) ? T(key, task.Target) : T("EV_X", task.Id);
    }
}

std::string Desc(const TalvorTaskInfo& task)
{
    if (task.Event == Login && task.Target >= 2)
        return T("D_1_N");
    return task.Event == QuestDone && task.Arg == RingQuests ? T("D_3_3") : T.Or("D_" + to_string(task.Event), "");
}

std::string Progress(const TalvorTaskInfo& task)
{
    // A task no longer in progress counts as full, whatever its Progress says. One in progress is
    // capped: 7 of 5 shows 5 of 5.
    const uint32_t done = task.State == TalvorTaskState::InProgress ? std::min(task.Progress, task.Target) : task.Target;
    return T(task.Event == OnlineMinutes ? "PROGRESS_MIN" : "PROGRESS", done, task.Target);
}

std::shared_ptr<Sprite> Icon(const TalvorTaskInfo& task)
{
    switch (task.Event) {
    case Login:
    case OnlineMinutes: return Art("gorev_sure");
    case MonsterKill: return Art("gorev_oldur");
    case Gather: return Art("gorev_toplama");
    case BgJoin:
    case BgWin: return Art("ikon_savas_alani");
    case BgFlagCapture: return Art("ikon_zafer_bayragi");
    case ArenaJoin:
    case HellArenaJoin: return Art("ikon_cehennem_arenasi");
    case DungeonClear: return Art("gorev_zindan");
    default: return Art(task.Period == TalvorTaskPeriod::Weekly ? "gorev_haftalik" : "gorev_gunluk");
    }
}

bool HasGo(const TalvorTaskInfo& task)
{
    // Relies on the order of the event codes: a code numbered between BgJoin and HellArenaJoin
    // counts as an event to queue for.
    return task.State == TalvorTaskState::InProgress && task.Event >= BgJoin && task.Event <= HellArenaJoin;
}

std::string Result(uint16_t code)
{
    if (code == TalvorTaskResult::Ok || code == NoAnswer)
        return T(code == NoAnswer ? "RES_TIMEOUT" : "RES_OK");
    return code >= TalvorTaskResult::UnknownTask && code <= TalvorTaskResult::Busy ? T("RES_" + to_string(code)) : "";
}

// Four refusals have wording of their own for chests that names the points; a timeout and other
// codes read as they do for tasks.
std::string ChestResult(uint16_t code, int32_t points)
{
    switch (code) {
    case TalvorTaskResult::Ok: return T("CH_RES_OK");
    case TalvorTaskResult::UnknownTask:
    case TalvorTaskResult::NotDone:
    case TalvorTaskResult::AlreadyClaimed:
    case TalvorTaskResult::Busy: return T("CH_RES_" + to_string(code), Num(points));
    default: return Result(code);
    }
}

std::string CalResult(uint16_t code)
{
    // Result compares with the task's Ok, so the two Ok codes must have the same value for this to
    // give the success text.
    if (code == TalvorLoginResult::Ok || code == NoAnswer)
        return Result(code);
    return code >= TalvorLoginResult::NotToday && code <= TalvorLoginResult::Busy ? T("CAL_RES_" + to_string(code)) : "";
}

std::string Exp(int64_t exp) { return T("EXP", Num(exp)); }
std::string Left(int64_t seconds) { return Talvor::TalvorTaskRules::Left(seconds, T("DAY_WORD")); }

std::string ItemLine(uint32_t itemId, int64_t count)
{
    return Base::Format("{0} ×{1}", ZelkUiKit::ItemName(int32_t(itemId)).Shown(), count);
}

// Entries with id 0 are skipped and a count below 1 becomes 1. RewardLine does neither and writes
// its items as they come.
std::string RewardText(const Talvor::TalvorRewardDef* def)
{
    if (!def)
        return {};
    std::vector<std::string> items;
    for (const Talvor::TalvorItemDef& item : def->items)
        if (item.id != 0)
            items.push_back(ItemLine(item.id, std::max(1, item.count)));
    return Line(def->money, def->exp, std::move(items));
}

std::string RewardLine(const Talvor::TalvorReward& reward)
{
    std::vector<std::string> items;
    for (const TalvorRewardItem& item : reward.Items)
        items.push_back(ItemLine(item.Id, item.Count));
    return Line(reward.Money, reward.Exp, std::move(items));
}

// Dividing by 100.0 keeps the fraction; with whole numbers 150 would give 1.
std::string Factor(int32_t percent) { return Num(percent / 100.0, "0.##"); }

// Names the gain, not the factor: 150 percent gives 50. Double has its own text, and below 100 the
// gain stays at 0.
std::string ExtraName(const TalvorExtraInfo& extra)
{
    const std::string key = ScoresBattles(extra) ? "X_NAME_2" : "X_NAME_1";
    return extra.Percent == 200 ? T(key + "_200") : T(key, std::max(0, extra.Percent - 100));
}

std::string ExtraDesc(const TalvorExtraInfo& extra)
{
    return T(ScoresBattles(extra) ? "X_DESC_2" : "X_DESC_1", Factor(extra.Percent));
}
std::shared_ptr<Sprite> ExtraIcon(const TalvorExtraInfo& extra)
{
    return Art(ScoresBattles(extra) ? "ikon_savas_alani" : "ekstra_fisek");
}
// An extra that is not active is still shown if it has a start time.
bool Shows(const TalvorExtraInfo& extra) { return extra.Active || extra.StartUnix > 0; }

// The cache goes by name alone, so the border of the first successful call holds for later ones
// too.
std::shared_ptr<Sprite> Art9(const std::string& name, float border)
{
    static std::map<std::string, std::shared_ptr<Sprite>> sliced;
    std::shared_ptr<Sprite>& sprite = sliced[name];
    // A null entry does not count as cached, so a picture that was not found is looked up again at
    // the next call.
    if (sprite)
        return sprite;
    sprite = Art(name);
    // A picture that is already sliced keeps its own border.
    if (sprite && !sprite->Sliced() && sprite->Texture)
        sprite = Sprite::Of(sprite->Texture, sprite->Area, {0.5f, 0.5f}, 100, {border, border, border, border});
    return sprite;
}

}
