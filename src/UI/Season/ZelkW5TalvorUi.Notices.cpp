/*
 * Turns what the event, task, corps and screen message modules report into band notices, chat
 * lines and radar pulses. The Listen overloads subscribe to one module each and return the
 * subscriptions to the follower that asked for them. Most handlers speak at once through Notify,
 * but a corps tier may have to wait: its handler stores it in _tierWait, and FollowUpTier, also
 * run from Update, settles it once the corps info is there or the time is up.
 */
#include "UI/Season/ZelkW5TalvorUi.h"

#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Season/TalvorData.h"
#include "Features/Season/ZelkTalvorCorps.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Game/Modules/ZelkScreenMsgs.h"
#include "UI/Season/TalvorCorpsTexts.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"

namespace Zelk::UI {

using namespace Talvor;
using namespace Protocol::Game;

namespace {

// Names for the bool that Notify and Say take, so that a call shows where its text goes.
constexpr bool OnBand = true, ChatOnly = false;
constexpr float PulseSoon = 60, PulseOpen = 30, PulseReward = 20;    // seconds

// Asks the live list first, then the static table, and falls back to the number: id 7 known to
// neither gives "#7". The text is thus never empty for want of data.
std::string ExtraName(uint16_t id)
{
    const ZelkTalvorEvents* const events = ZelkTalvorEvents::Get();
    if (const TalvorExtraInfo* listed = events ? events->Extra(id) : nullptr)
        return TalvorTaskTexts::ExtraName(*listed);
    const TalvorExtraDef* const row = TalvorData::Extra(id);
    if (!row)
        return "#" + std::to_string(id);
    // Any kind in the table other than the exact text BattleScore counts as KillExp, a misspelt
    // one included.
    const uint8_t kind = row->kind == "BattleScore" ? TalvorExtraKind::BattleScore : TalvorExtraKind::KillExp;
    return TalvorTaskTexts::ExtraName({.Id = id, .Kind = kind, .Percent = uint16_t(row->percent)});
}

}

std::string ZelkW5TalvorUi::ExtraNotice(TalvorNoticeKind kind, uint16_t id, int32_t minutes)
{
    // An ended extra ignores the minutes. A started one names them only above zero: 30 picks
    // N_X_ON_MIN, while 0 or less picks N_X_ON.
    const char* const key = kind == TalvorNoticeKind::ExtraEnded ? "N_X_OFF" : minutes > 0 ? "N_X_ON_MIN" : "N_X_ON";
    return TalvorTaskTexts::T(key, ExtraName(id), minutes);
}

ZelkW5TalvorUi::Subscriptions ZelkW5TalvorUi::Listen(ZelkTalvorEvents& events)
{
    // The handler outlives this call, so it keeps a reference to the module's link, not to a
    // local, and reads the scene anew at each entry into the world.
    const auto onMap = [this, &link = events.Link] {
        if (Center && link.Scene == Repute::ZelkRepute::BattlefieldScene)    // the hell arena, of which no notice tells
            Center->Hide();
    };
    return AllOf(events.Notice.Subscribe([this](const TalvorNotice& notice) { OnNotice(notice); }),
                 events.ReadyStarted.Subscribe([this](uint16_t) { PulseFor(PulseOpen); }),
                 events.Link.EnteredWorld.Subscribe(onMap));
}

void ZelkW5TalvorUi::OnNotice(const TalvorNotice& notice)
{
    using enum TalvorNoticeKind;
    using TalvorTexts::T;
    const std::string name = TalvorTexts::Name(notice.Activity);
    switch (notice.Kind) {
    case Starting: Notify(T("STARTING", name, notice.Arg), OnBand); return PulseFor(PulseSoon);
    case Opened: Notify(T("OPENED", name), OnBand); return PulseFor(PulseOpen);
    case Joined: return Notify(T("JOINED", name), ChatOnly);
    case Entered: {
        if (Center)    // it would cover the fight
            Center->Hide();
        // Without a model or a matching activity the plain ENTERED_1 text is used, which needs no
        // name.
        const TalvorActivityInfo* const activity = Model() ? Model()->Activity(notice.Activity) : nullptr;
        return Notify(activity && activity->Kind == TalvorActivityKind::Arena ? T("ENTERED_2", name) : T("ENTERED_1"), ChatOnly);
    }
    case Left: return Notify(T("LEFT"), ChatOnly);
    // Arg is signed, and a negative one would wrap to a huge number in the cast: -1 would become
    // 4294967295. It is raised to 0 first.
    case Refused: return Notify(TalvorTexts::Refusal(notice.Code, uint32_t(std::max<int64_t>(notice.Arg, 0))), ChatOnly);
    case ExtraStarted: PulseFor(PulseOpen); [[fallthrough]];
    // For the two extra kinds, Activity holds the id of an extra, not of an activity, so the name
    // worked out above the switch isn't used here.
    case ExtraEnded: return Notify(ExtraNotice(notice.Kind, notice.Activity, int32_t(notice.Arg)), OnBand);
    case None:
    case Public: return;
    }
}

Base::Subscription ZelkW5TalvorUi::Listen(Game::ZelkScreenMsgs& messages)
{
    using enum Game::ZelkScreenMsgs::PublicKind;
    return messages.PublicMessage.Subscribe([this](Game::ZelkScreenMsgs::PublicKind kind, const std::string& text, uint16_t) {
        // The model is looked up when a message arrives, not when subscribing, so messages are
        // dropped while it is absent or disabled. Those kept become news entries; OnNotice stays
        // silent on their kind.
        if (Model() && Model()->Enabled() && !text.empty() && (kind == Publish || kind == ActivityScroll || kind == NewPublic))
            Model()->AddNews({.Kind = TalvorNoticeKind::Public, .Text = text});
    });
}

ZelkW5TalvorUi::Subscriptions ZelkW5TalvorUi::Listen(ZelkTalvorTasks& tasks)
{
    const auto invite = [this](const char* key, const std::string& what) {
        Notify(TalvorTaskTexts::T(key, what), OnBand);
        PulseAtLeast(PulseReward);
    };
    // The lambdas copy invite, which itself holds just this. Capturing it by reference would leave
    // them with a dead local once Listen returns.
    return AllOf(tasks.TaskReady.Subscribe([=](const TalvorTaskInfo& task) { invite("N_READY", TalvorTaskTexts::Name(task)); }),
                 tasks.ChestReady.Subscribe(
                     [=](const TalvorWeeklyChestInfo& chest) { invite("N_CHEST", TalvorTaskTexts::Num(chest.Points)); }),
                 tasks.RewardGiven.Subscribe([this](const TalvorReward& reward) { OnReward(reward); }));
}

// One reward can give two chat lines: the reward line, unless it is empty, and a list of the boxed
// items. If the first and third of three items are boxed, the second line names those two.
void ZelkW5TalvorUi::OnReward(const TalvorReward& reward)
{
    using TalvorTaskTexts::T;
    if (const std::string line = TalvorTaskTexts::RewardLine(reward); !line.empty())
        Notify(T("N_REWARD", line), ChatOnly);
    std::vector<std::string> boxed;
    for (const TalvorRewardItem& item : reward.Items)
        if (item.Boxed)
            boxed.push_back(TalvorTaskTexts::ItemLine(item.Id, item.Count));
    if (!boxed.empty())
        Notify(T("N_BOXED", Base::Join(boxed, ", ")), ChatOnly);
}

ZelkW5TalvorUi::Subscriptions ZelkW5TalvorUi::Listen(ZelkTalvorCorps& corps)
{
    using TalvorCorpsTexts::T;
    const auto onTier = [this, &corps](uint8_t tier, uint32_t) {
        constexpr float patience = 10;
        if (corps.Shows())
            Say(T("N_TIER", tier), OnBand, /*toChat*/ false);
        // A new tier replaces one still waiting, so if 2 and then 3 are reached during the wait,
        // only 3 is followed up. The call below settles it at once if the info is already there.
        _tierWait = {tier, Engine::Time::Unscaled() + patience};
        FollowUpTier();
    };
    const auto onSlot = [this, &corps](const TalvorCorpsSlotInfo& slot) {
        if (corps.Shows())
            Notify(T("N_READY", TalvorTaskTexts::Name(TalvorCorpsRules::AsTask(slot))), OnBand);
    };
    const auto onWeek = [this, &corps] {
        if (corps.Shows())
            Notify(T("N_WEEK"), ChatOnly);
    };
    // Lost rights are told whether or not the corps Shows, unlike the other three.
    return AllOf(corps.TierReached.Subscribe(onTier), corps.SlotReady.Subscribe(onSlot), corps.WeekTurned.Subscribe(onWeek),
                 corps.RightsLost.Subscribe([this] { Notify(T("N_LOST"), ChatOnly); }));
}

// Tells in chat that a reached tier can be claimed, once the corps info can confirm it. Returning
// early keeps the wait for the next Update; reaching the end drops it, told or not. For a tier
// reached at second 100, info that arrives at 103 is judged then, while at 111 the wait just ends.
void ZelkW5TalvorUi::FollowUpTier()
{
    const ZelkTalvorCorps* const corps = _tierWait ? _corps.Now() : nullptr;
    if (!corps)
        return;
    if (Engine::Time::Unscaled() <= _tierWait->Until && corps->Shows()) {
        if (corps->Loading() || !corps->Info)
            return;
        if (TalvorCorpsRules::TierState(corps->Info.get(), _tierWait->Tier) == TalvorTierState::Claimable)
            Notify(TalvorCorpsTexts::T("N_TIER_CLAIM", _tierWait->Tier), ChatOnly);
    }
    _tierWait.reset();
}

}
