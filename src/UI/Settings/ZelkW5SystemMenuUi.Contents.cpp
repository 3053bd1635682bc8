/*
 * Fills the system menu with the player's data and handles the clicks on its activities and
 * rewards. Refresh reads character, guild, money and activities from the running modules into
 * labels that Build has made, so Build must come first; a missing module leads to an empty text, a
 * fallback or a zero bar. Rewards are separate: RefreshTake sets their cards through SetTake, and
 * ClickTake passes a click on to the gifts module. The clock is rewritten when its second changes,
 * with _clockSecond remembering the one last shown. The readers at the end give tests the state as
 * the player sees it.
 */
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "Base/Numbers.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Character/ZelkBattleAbility.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkDailyTask.h"
#include "Features/Running.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Trade/ZelkGifts.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "GameData/Tables/CircleTaskParams.h"
#include "UI/Activity/ZelkW5AssistantUi.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Social/Comrades.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Systems::ZelkSystems;

namespace {

enum PageText : uint32_t { Ok = 1333, SwitchedOff = 10916, LevelFormat = 91848, ClockFormat = 91849, NoCorps = 92578 };
constexpr int32_t NoProfession = 255;

// 0 stands for a level not known yet; Refresh then leaves level and battle power empty.
int32_t LevelOf(const Ref<ZelkGameClient>& client) { return client && client->combat ? client->combat->Level : 0; }

/// The length of the place for a number that the text begins with; 0: none.
size_t PlaceAt(std::string_view text) { return text.starts_with("%d") ? 2 : text.starts_with("%02d") ? 4 : 0; }

template <typename Items, typename Read>
auto ReadEach(const Items& items, Read read)
{
    // The expression in decltype is never evaluated, so an empty container is fine here and gives
    // an empty vector.
    std::vector<decltype(read(items[0]))> values;
    for (const auto& item : items)
        values.push_back(read(item));
    return values;
}

}

// ---- the character

void ZelkW5SystemMenuUi::Refresh()
{
    const Ref<ZelkGameClient>& client = Ui->client;
    Systems::ZelkSystemSet* const modules = ZelkSystems::Modules();
    const std::string name = modules ? modules->Link.SelfName() : "";
    // The link module's name comes first; the unit's display name steps in while that is empty.
    // With neither, the label is cleared.
    _val[Name]->SetText(name.empty() && client && client->Self ? client->Self->displayName : name);

    // -1 means that there is no client. It and NoProfession both leave the class name empty.
    const int32_t level = LevelOf(client), profession = client ? client->SelfProfession() : -1;
    _val[Level]->SetText(level > 0 ? Stretch(ZelkNoticeOut::CFormat(Raw(LevelFormat), {level})) : "");
    _levelBadge->SetText(level > 0 ? std::to_string(level) : "");
    _val[Power]->SetText(level > 0 ? Stretch(BattlePowerText(uint32_t(Character::ZelkBattleAbility::Current(level)))) : "");
    _className->SetText(profession < 0 || profession == NoProfession ? "" : ZelkLoginUi::ClassName(profession));
    SetPortrait(profession);

    if (Social::ZelkGuild* guild = modules ? modules->Guild : nullptr; guild && guild->InGuild())
        _val[Corps]->SetText(guild->Name().empty() ? guild->CorpsNameOf(guild->CorpsId) : guild->Name());
    else
        _val[Corps]->SetText(Tx(NoCorps));
    const auto& bag = Items::ZelkInventory::Instance;
    // A negative amount means that the money isn't known, and -1 carries this on: the text becomes
    // empty, while the money row is handed the -1 itself.
    const int64_t money = bag && bag->Money >= 0 ? bag->TotalMoney() : -1;
    _val[Wealth]->SetText(money >= 0 ? Stretch(ZelkNoticeOut::MoneyJyt(money)) : "");
    _money->Set(money);

    RefreshActivities();
    // Forgetting the last second makes UpdateClock write the text even if that second is still
    // running.
    _clockSecond.reset();
    UpdateClock();
}

void ZelkW5SystemMenuUi::SetPortrait(int32_t profession)
{
    const auto picture = Comrades::Portrait(profession);
    _portrait->SetSprite(picture);
    // Without a picture for this profession the image is switched off rather than left on with no
    // sprite.
    _portrait->SetEnabled(bool(picture));
}

// Values above the signed range are capped: 3000000000 is shown as 2147483647.
std::string ZelkW5SystemMenuUi::BattlePowerText(uint32_t value) { return std::to_string(std::min<uint32_t>(value, INT32_MAX)); }

// ---- today's activities

std::array<std::optional<std::string>, ZelkW5SystemMenuUi::Rows>
ZelkW5SystemMenuUi::ActivityCounts(int32_t level, Dungeon::ZelkDungeon* dg, Quests::ZelkDailyTask* dt)
{
    // The index is the row on the page, in the order in which BuildActivities lays out its cards.
    // An entry stays empty when its module isn't there, which gives an empty count and an empty
    // bar.
    std::array<std::optional<std::string>, Rows> counts;
    if (dg) {
        counts[0] = Base::Format("{0}/{1}", dg->ShareGroupEntered(dg->DailyGroup), dg->DailyDungeonMax(level));
        counts[2] = Base::Format("{0}/1", dg->ShareGroupEntered(dg->TrialGroup));
    }
    if (dt) {
        const Quests::ZelkCircleTask& master = dt->Master();
        // Remain counts down, so what is done is the difference: a DailyNum of 20 with 5 remaining
        // gives 15. A Remain of -1 counts as nothing done, where the subtraction would give 21.
        counts[1] = Base::Format("{0}/{1}", master.Remain == -1 ? 0 : master.DailyNum() - master.Remain,
                                 Quests::ZelkDailyTask::Params().ZhuShouEveryDayMasterNum);
    }
    return counts;
}

float ZelkW5SystemMenuUi::Share(std::string_view text)
{
    // "3/5" gives 0.6 and "7/5" is held at 1. A text without a slash, a part that isn't a number,
    // or a total of 0 gives 0, so there is no division by zero.
    const size_t slash = text.find('/');
    if (slash == text.npos)
        return 0;
    const int32_t done = Base::ParseInt(text.substr(0, slash)).value_or(0),
                  all = Base::ParseInt(text.substr(slash + 1)).value_or(0);
    return all > 0 ? Base::Clamp01(float(done) / float(all)) : 0;
}

void ZelkW5SystemMenuUi::RefreshActivities()
{
    _actDirty = false;
    const auto counts = ActivityCounts(LevelOf(Ui->client), _dungeons.Now(), _dailyTask.Now());
    int32_t finished = 0;
    for (size_t i = 0; i < Rows; i++) {
        const Row& row = _activities[i];
        // The share is read back from the text that is displayed, so bar, tick and count can't
        // disagree.
        const float share = Share(counts[i].value_or(""));
        const bool done = share >= 1;
        finished += done;
        row.count->SetText(Stretch(counts[i].value_or("")));
        // The right anchor is the share of the track: at 0.6 the bar ends at 60% of its width.
        // ActivityFill reads this anchor back. At 0 the bar is hidden.
        row.fill->SetAnchors({0, 0}, {share, 1});
        row.fill->SetActive(share > 0);
        row.fill->Find<Image>()->SetColor(done ? ZelkW5Ui::Th().jade : Color());
        row.tick->SetActive(done);
        row.medal->SetColor(Color().WithAlpha(done ? 0.6f : 1));
    }
    _todayCount->SetText(ZelkUiText::T("W5.SM.TODAY_DONE", finished, int32_t(Rows)));
}

void ZelkW5SystemMenuUi::ClickFind()
{
    FindClicks++;
    if (ZelkW5AssistantUi::Instance)
        ZelkW5AssistantUi::Instance->OpenFromEnterGame();
}

// ---- rewards

static Gifts::ZelkGifts* Rewards() { return Systems::Running<Gifts::ZelkGifts>(); }

void ZelkW5SystemMenuUi::RefreshTake()
{
    const Gifts::ZelkGifts* gifts = Rewards();
    // Without the gifts module nothing counts as taken, so the buttons stay enabled; a click on
    // them then does nothing.
    for (const size_t daily : {0u, 1u})
        SetTake(daily, gifts && (daily == 0 ? gifts->DailyGiftTaken : gifts->DailyPayTaken), "W5.SM.TAKE", "W5.SM.TAKEN",
                "W5.SM.READY", "W5.SM.DONE");
    // An unset PrizeStarted is treated as not started.
    SetTake(2, gifts && gifts->PrizeStarted.value_or(false), "W5.SM.OPEN", "W5.SM.OPENED", "W5.SM.PRIZE_READY",
            "W5.SM.PRIZE_DONE");
}

void ZelkW5SystemMenuUi::SetTake(size_t i, bool taken, std::string_view up, std::string_view done, std::string_view lineUp,
                                 std::string_view lineDone)
{
    const Row& row = _rewards.at(i);
    row.button->label->SetText(ZelkUiText::T(taken ? done : up));
    row.button->button->SetInteractable(!taken);
    row.line->SetText(ZelkUiText::T(taken ? lineDone : lineUp));
    row.line->SetColor(taken ? ZelkW5Skin::TextDim : ZelkW5Skin::Good);
    row.glow->SetEnabled(!taken);
    row.tick->SetActive(taken);
    row.medal->SetColor(Color().WithAlpha(taken ? 0.55f : 1));
    // Counts the cards whose button can still be clicked, so the buttons of all rewards must exist
    // before the first call. During RefreshTake the number may still include old states; the last
    // of its three calls leaves it right. With one reward taken it is 2.
    const auto ready =
        std::count_if(_rewards.begin(), _rewards.end(), [](const Row& each) { return each.button->button->Interactable(); });
    _prizeCount->SetText(ZelkUiText::T("W5.SM.PRIZE_READY_N", int32_t(ready)));
}

void ZelkW5SystemMenuUi::ClickTake(int32_t k)
{
    // k is the index of the reward card: 0 is the daily gift, 1 the daily pay, and any other value
    // opens the prize. The switches guard the first two and count as on unless told otherwise.
    if (k != 0 && k != 1)
        ClickOnlinePrizeTemp();
    else if (!Game::ZelkSystemSwitcher::On(k == 0 ? "GiftPerDaySwitch"_key : "PayPerDaySwitch"_key, true))
        OffBox();
    else if (Gifts::ZelkGifts* gifts = Rewards())
        k == 0 ? gifts->TakeDailyGiftUnchecked() : gifts->TakeDailyPayUnchecked();
}

void ZelkW5SystemMenuUi::ClickOnlinePrizeTemp()
{
    if (Gifts::ZelkGifts* gifts = Rewards())
        ZelkNotice::Tell("ödül", gifts->OpenPrize());
}

void ZelkW5SystemMenuUi::OffBox()
{
    ZelkW5Modal::Question notice;
    notice.message = Tx(SwitchedOff);
    notice.okText = TextOf(Ok);
    ZelkW5Modal::Show(Scaled, std::move(notice));
}

// ---- the clock

void ZelkW5SystemMenuUi::UpdateClock()
{
    const Base::DateTime now = ClockTime();
    // This may be called in every frame: the text is built just when the second differs from the
    // stored one, or when none is stored.
    if (const int64_t second = now.Ticks() / Base::DateTime::TicksPerSecond; std::exchange(_clockSecond, second) != second)
        _clock->SetText(Markup::Trusted(ClockFor(now)));
}

/// The server's, for its timetables; its seconds are not known as well as the device's.
Base::DateTime ZelkW5SystemMenuUi::ClockTime()
{
    const Base::DateTime wall = Game::ZelkServerClock::LocalNow(), server = Game::ZelkServerClock::CorrectedNow();
    // Hour and minute come from the server and the second from the device: with 14:05:20 there and
    // a local second of 48, the clock shows 14:05:48.
    return {server.Year(), server.Month(), server.Day(), server.Hour(), server.Minute(), wall.Second()};
}

int32_t ZelkW5SystemMenuUi::Count(std::string_view pattern)
{
    int32_t places = 0;
    // Each position is tested, and a place can't begin inside another, so none is counted twice.
    for (size_t at = 0; at < pattern.size(); at++)
        places += PlaceAt(pattern.substr(at)) > 0;
    return places;
}

std::string ZelkW5SystemMenuUi::ClockFor(const Base::DateTime& t)
{
    constexpr std::string_view spare = " :%02d";
    std::string pattern = Raw(ClockFormat), text;
    // There are six values to show. A pattern with seven places loses its last " :%02d", which
    // would otherwise leave its blank and colon behind with no number.
    if (const size_t at = pattern.rfind(spare); Count(pattern) == 7 && at != pattern.npos)
        pattern.erase(at, spare.size());
    // The places are filled from left to right, so the pattern must name its parts in this order.
    const int values[] = {t.Year(), t.Month(), t.Day(), t.Hour(), t.Minute(), t.Second()};
    size_t used = 0;
    for (size_t at = 0; at < pattern.size();) {
        // Steps over a whole place, or over one byte of other text, which is copied unchanged. For
        // a value of 7, "%d" becomes "7" and "%02d" becomes "07". A place beyond the sixth value
        // is left out.
        const size_t length = PlaceAt(std::string_view(pattern).substr(at));
        if (length == 0)
            text += pattern[at];
        else if (used < std::size(values))
            text += Base::Format(length == 2 ? "{0}" : "{0:00}", values[used++]);
        at += std::max<size_t>(length, 1);
    }
    // Formatting comes after the numbers are in, so it works on the finished text and not on the
    // places.
    return Stretch(Game::ZelkTexts::Format(text).Source());
}

// ---- for tests

Ref<Box> ZelkW5SystemMenuUi::WindowRect() const { return _win ? _win->Rect() : nullptr; }
std::string ZelkW5SystemMenuUi::TitleText() const { return _win->TitleText->Text(); }
std::string ZelkW5SystemMenuUi::ClassText() const { return ZelkW5Pieces::ReadIfShown(_className); }
std::string ZelkW5SystemMenuUi::ClockText() const { return ZelkW5Pieces::ReadIfShown(_clock); }
std::string ZelkW5SystemMenuUi::TipShown() const { return ZelkW5Tooltip::Of(Scaled)->Shown(); }
std::string ZelkW5SystemMenuUi::MoneyShown() const { return _money->Shown(); }
bool ZelkW5SystemMenuUi::PortraitShown() const { return _portrait->Enabled(); }

Ref<ZelkW5Button> ZelkW5SystemMenuUi::ButtonNamed(std::string_view name) const
{
    // Names are those given in BuildFoot; an unknown one gives null. The buttons on the activity
    // and reward cards aren't in this list.
    const auto found = std::find_if(Buttons.begin(), Buttons.end(), [&](const MenuButton& each) { return each.name == name; });
    return found == Buttons.end() ? nullptr : found->button;
}

std::vector<std::string> ZelkW5SystemMenuUi::PlayerTexts() const
{
    return ReadEach(_val, [](const Ref<Label>& label) { return std::string(label->Text()); });
}

std::vector<std::string> ZelkW5SystemMenuUi::ActivityTexts() const
{
    return ReadEach(_activities, [](const Row& row) { return ZelkW5Pieces::TextOf(row.count); });
}

std::vector<float> ZelkW5SystemMenuUi::ActivityFill() const
{
    return ReadEach(_activities, [](const Row& row) { return row.fill->Place().AnchorMax.X; });
}

std::vector<std::string> ZelkW5SystemMenuUi::TakeLines() const
{
    return ReadEach(_rewards, [](const Row& row) { return ZelkW5Pieces::TextOf(row.line); });
}

std::vector<std::pair<std::string, bool>> ZelkW5SystemMenuUi::TakeStates() const
{
    // The flag is true while the reward can still be taken.
    return ReadEach(_rewards, [](const Row& row) {
        return std::pair(ZelkW5Pieces::TextOf(row.button->label), row.button->button->Interactable());
    });
}

}
