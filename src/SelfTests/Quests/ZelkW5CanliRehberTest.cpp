/*
 * Plays a fresh character through its opening minutes and judges by what is on the screen whether
 * each guide balloon and its effect appears and goes away in time. Steps starts Listen and Watch
 * beside the main path, where they write events and balloon changes to the log. It then awaits
 * FirstTalk, HearOut, FindPath and OpenBag in that order, since each one begins from the screen
 * that the one before has left. Outcomes gather in _results under effect and text numbers, and
 * Conclude prints them, with a separate word for those that were not reached.
 */
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Quests/Newcomer.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudHoxFx.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Quests/ZelkW5FirstGuides.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/ZelkGameUi.h"

#include <array>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Box;
using Quests::ZelkFirstFlags;
using Quests::ZelkQuests;
using UI::ZelkW5DialogUi;
using UI::ZelkW5FirstGuides;
using UI::ZelkW5GuideBalloon;
using BalloonRef = Engine::Ref<ZelkW5GuideBalloon>;

/// A new character's first minutes on a server: the film of the first talk, the link to the next goal, the bag. Each has its
/// balloon at its control.
class ZelkW5CanliRehberTest final : public Scenario {
    Routine Steps() override;
    Routine FirstTalk();
    Routine HearOut();
    Routine FindPath();
    Routine OpenBag();
    void Conclude() override;

    // True while either window is up. The film may outlast the old dialog window, so HearOut waits
    // for this to turn false before it calls the talk closed.
    bool Talks() const { return client->ui->Dialog->IsOpen() || ZelkW5DialogUi::Instance->FilmOpen(); }
    // Can be null early on: Listen waits until it is there, and Steps tests it before reading the
    // flags.
    static ZelkFirstFlags* Flags() { return Systems::ZelkSystems::Instance->FirstFlags(); }
    static ZelkQuests::Quest NextQuest(bool followed);
    // A null effect counts as not playing, and so does one that runs under another id.
    static bool Plays(const Engine::Ref<UI::ZelkW5UiHox>& effect, int32_t id)
    {
        return effect && effect->EffectId == id && effect->Playing();
    }

    /// How much of a balloon can be seen.
    struct Sight {
        bool IsShown = false;    // with the data that was asked for
        // The product of the alphas of the box's own group and of the groups above it, so a
        // balloon inside a faded parent counts as faded too.
        float Alpha = 0;
        bool IsOnScreen = false;
        std::string Text;

        // The limit of 0.99 instead of 1 leaves room for rounding in the product. A balloon still
        // fading in at 0.9 does not pass.
        bool IsWhole() const { return IsShown && Alpha > 0.99f && IsOnScreen; }
    };
    static Sight Look(const BalloonRef& balloon, int32_t data);

    // What happened, and how things stand, for the report.
    Routine Listen();
    Routine Watch();
    void Tell(const std::string& at);
    int32_t Links() const;
    static std::string Quests();
    // A later call for the same key replaces the earlier one. FindPath relies on this: it enters a
    // failure for the link first and overwrites it after the click.
    void Result(const std::string& key, bool isRight, const char* right = "ÇIKTI", const char* wrong = "ÇIKMADI")
    {
        _results[key] = isRight ? right : wrong;
    }
    std::map<std::string, std::string> _results;
    // Kept in the test and not in Listen, because that routine ends after subscribing while the
    // events go on coming.
    std::vector<Base::Subscription> _heard;
};

namespace {

constexpr int32_t FrameFx = 80308;

const Scenario::Entry<ZelkW5CanliRehberTest> w5CanliRehberTest({.Switch = "-zelkW5CanliRehberTest",
                                                                .Tag = "[W5-CANLI-REHBER]",
                                                                .Report = "canli_ilk_rehber.txt",
                                                                .Form = ReportForm::Lines,
                                                                .Files = "canli_ilk_rehber_",
                                                                .Folder = "canli_rehber",
                                                                .Width = 1920,
                                                                .Height = 1080,
                                                                .LogsInItself = true});

}

Routine ZelkW5CanliRehberTest::Steps()
{
    // Both are started without being awaited, and before the character enters, so that what
    // happens during the entry is logged as well. Watch has no end, so awaiting it would stop the
    // test here.
    Run(Listen());
    Run(Watch());
    co_await EnterAsNewcomer(this);
    if (!InWorld() || !client->Self)
        co_return;
    // Empty both when there is no flags object and when it holds no value yet; the log then shows
    // "yok".
    const auto flags = Flags() ? Flags()->Flags : std::nullopt;
    Step(Format("oyunda '{0}' sahne {1} {2} ({3:0},{4:0}); bayraklar 13860 {5}", client->Self->displayName, client->SceneId,
                client->MapName, Here().X, Here().Y, flags ? Format("0x{0:X}", *flags) : "yok"));
    Step(Format("görevler: {0}; izleyici bağlantısı {1}; rehber {2}", Quests(), Links(), bool(ZelkW5FirstGuides::Instance)));
    // The later parts expect to see these three flags being used for the first time, so they have
    // to be clear now. Testing the local value first also keeps Flags() from being dereferenced
    // when it is null.
    Check(flags && !Flags()->Has(ZelkFirstFlags::FirstTalkToNpc) && !Flags()->Has(ZelkFirstFlags::FindPathFlag)
              && !Flags()->Has(ZelkFirstFlags::OpenBagFlag),
          "bayraklar 19, 28, 29 boş");
    co_await Shot("oyunda");
    co_await FirstTalk();
    // HearOut reads its pages from this window. Without it the later results stay out of _results,
    // and Conclude reports them as not reached.
    if (!client->ui->Dialog->IsOpen())
        co_return;
    co_await HearOut();
    co_await FindPath();
    co_await OpenBag();
    co_await LeaveToMenu();
}

void ZelkW5CanliRehberTest::Conclude()
{
    // The keys stand in the order in which the steps enter them. Looking with contains first tells
    // a step that failed from one that never ran.
    for (const char* const key : {"66962", "66963", "80308", "link-ray", "66964", "12065"})
        Step(Format("SONUÇ {0}: {1}", key, _results.contains(key) ? _results[key] : "ulaşılmadı"));
}

// ---- what goes on meanwhile

Routine ZelkW5CanliRehberTest::Listen()
{
    // Generic because the events pass different arguments: a number, a quest, both or none.
    const auto hear = [this](auto& event, auto tell) { _heard.push_back(event.Subscribe(std::move(tell))); };
    hear(ZelkW5GuideBalloon::Closed, [this](int32_t data) { Step(Format("BALON-1 kapandı data {0}", data)); });
    hear(ZelkW5GuideBalloon::OtherClosed, [this](int32_t data) { Step(Format("BALON-2 kapandı data {0}", data)); });
    hear(UI::ZelkQuestTrace::LinkClicked, [this](int32_t quest) { Step(Format("izleyici LinkClicked {0}", quest)); });
    // The subscriptions above are to static events and can be made at once; those below need the
    // quest and flag objects, which come later. The wait holds up nothing else, as Steps runs on
    // its own.
    co_await Engine::Until([] { return ZelkQuests::Instance && Flags(); });
    // Looks the instance up at each event, so guides that are created after the subscription are
    // still seen.
    const auto start = [] { return ZelkW5FirstGuides::Instance && ZelkW5FirstGuides::Instance->StartFindPathTip; };
    const auto quests = ZelkQuests::Instance;
    using Quest = ZelkQuests::Quest;
    // The link count is taken while the event is being handled, before the tracker has drawn the
    // new quest, so it may still be the old count.
    hear(quests->Accepted, [this, start](const Quest& quest) {
        Step(Format(
            "GÖREV Accepted {0} iz {1} tamam {2}; izleyici bağlantısı şu an {3} (izleyici henüz yenilenmedi); rehber Start {4}",
            quest->Id, quest->Trace, quest->Complete, Links(), start()));
    });
    hear(quests->StepChanged, [this, start](const Quest& quest, int32_t number) {
        Step(Format("GÖREV StepChanged {0} p3 {1} iz {2} tamam {3}; bağlantı {4}; Start {5}", quest->Id, number, quest->Trace,
                    quest->Complete, Links(), start()));
    });
    hear(quests->CountChanged, [this](const Quest& quest) {
        Step(Format("GÖREV CountChanged {0} iz {1}; bağlantı {2}", quest->Id, quest->Trace, Links()));
    });
    hear(quests->Completed, [this](const Quest& quest) { Step(Format("GÖREV Completed {0}", quest->Id)); });
    hear(quests->Removed, [this](int32_t id) { Step(Format("GÖREV Removed {0}", id)); });
    hear(quests->ListChanged, [this] { Step("GÖREV ListChanged: " + Quests()); });
    hear(Flags()->Taken, [this](int32_t flag) { Step(Format("BAYRAK Taken {0} (4705)", flag)); });
    hear(Flags()->ChatGuideRequested, [this] { Step("13872 sohbet rehberi"); });
}

/// Notes each change of the two balloons as it is drawn.
Routine ZelkW5CanliRehberTest::Watch()
{
    // Alpha is rounded to one decimal to keep a fade from filling the log: 0.52 and 0.54 both read
    // "a0.5" and give one line, not two.
    const auto state = [](const BalloonRef& balloon) {
        return balloon && balloon->IsShown() ? Format("{0} a{1:0.#}", balloon->Data(), Look(balloon, balloon->Data()).Alpha)
                                             : "-";
    };
    std::string first, second;
    // The first pass comes before any wait. As both remembered states start out empty and a hidden
    // balloon reads "-", that pass writes a line for each balloon, which gives the log its
    // starting point.
    for (;; co_await Engine::EndOfFrame()) {
        if (const std::string now = state(ZelkW5GuideBalloon::Current); now != first)
            Step("balon-1 durum " + std::exchange(first, now) + " → " + now);
        if (const std::string now = state(ZelkW5GuideBalloon::Other); now != second)
            Step("balon-2 durum " + std::exchange(second, now) + " → " + now);
    }
}

// Gives -1 when the tracker or its text is not there, to tell that from 0, a tracker without
// links.
int32_t ZelkW5CanliRehberTest::Links() const
{
    const auto& hud = client->ui->MainHud;
    return hud && hud->QuestTrace && hud->QuestTrace->Text ? int32_t(hud->QuestTrace->Text->Layout().Links.size()) : -1;
}

std::string ZelkW5CanliRehberTest::Quests()
{
    if (!ZelkQuests::Instance)
        return "yok";
    std::vector<std::string> all;
    for (const auto& quest : ZelkQuests::Instance->Active())
        all.push_back(Format("{0} iz {1} adım {2}", quest->Id, quest->Trace, quest->CurrentStep()));
    return Base::Join(all, "; ");
}

void ZelkW5CanliRehberTest::Tell(const std::string& at)
{
    // Asks Look about the data the balloon itself holds, so this describes whichever balloon is
    // up, not one that was expected.
    const auto describe = [](const BalloonRef& balloon) -> std::string {
        if (!balloon || !balloon->IsShown())
            return "kapalı";
        const Sight sight = Look(balloon, balloon->Data());
        return Format("data {0} «{1}» etkin {2} alfa {3:0.##} ekran {4} {5} efekt {6}", balloon->Data(), balloon->Text(),
                      balloon->MyNode().Active(), sight.Alpha, sight.IsOnScreen, sight.Text,
                      balloon->Effect() ? balloon->Effect()->EffectId : 0);
    };
    // Each of these may be null at the time of the call. The line then shows false or 0 for it, so
    // Tell can be used at any stage of the talk.
    const auto dialog = ZelkW5DialogUi::Instance;
    const auto guides = ZelkW5FirstGuides::Instance;
    const auto has = [](int32_t flag) { return Flags() && Flags()->Has(flag); };
    const auto hud = UI::ZelkW5HudTracker::Instance;
    Step(
        "DURUM [" + at + "] balon-1 " + describe(ZelkW5GuideBalloon::Current) + " | balon-2 "
        + describe(ZelkW5GuideBalloon::Other)
        + Format(" | film {0} perde {1:0.##} | Start {2} Second {3} | bayrak 19/28/29 {4}/{5}/{6}", dialog && dialog->FilmOpen(),
                 dialog ? dialog->CurtainAlpha() : 0, guides && guides->StartFindPathTip, guides && guides->SecondFindPath,
                 has(ZelkFirstFlags::FirstTalkToNpc), has(ZelkFirstFlags::FindPathFlag), has(ZelkFirstFlags::OpenBagFlag))
        + Format(" | izleyici bağlantı {0} görev bölümü {1} | görevler {2}", Links(), hud && hud->QuestSectionShown(), Quests()));
}

// ---- the first talk

ZelkQuests::Quest ZelkW5CanliRehberTest::NextQuest(bool followed)
{
    // The unfinished quest with the lowest id, or null. With 5 complete, 7 not followed and 9
    // followed, false gives 7 and true gives 9.
    ZelkQuests::Quest next;
    for (const auto& quest : ZelkQuests::Instance->Active())
        if (!quest->Complete && (!followed || quest->Trace) && (!next || quest->Id < next->Id))
            next = quest;
    return next;
}

ZelkW5CanliRehberTest::Sight ZelkW5CanliRehberTest::Look(const BalloonRef& balloon, int32_t data)
{
    // Without a box the other fields keep their defaults, hidden, alpha 0 and off the screen, so
    // IsWhole is false.
    if (!balloon || !balloon->BoxRect())
        return {.Text = "yok"};
    // Alpha starts at 1 because the loop multiplies into it: groups of 0.5 and 0.8 on the way up
    // leave 0.4, and no group at all leaves 1.
    Sight sight{.IsShown = balloon->IsShown() && balloon->Data() == data, .Alpha = 1};
    for (Engine::Ref<Engine::Node> node = &balloon->BoxRect()->MyNode(); node; node = node->Parent())
        if (const auto group = node->Find<Engine::Ui::Group>())
            sight.Alpha *= group->Alpha();
    sight.IsOnScreen = Judges::IsOnScreen(balloon->BoxRect());
    sight.Text = Judges::Text(Judges::ScreenRect(balloon->BoxRect()));
    return sight;
}

Routine ZelkW5CanliRehberTest::FirstTalk()
{
    // Three tries, each of which either asks for the quest list and gives it 3 seconds, or sets
    // off and waits up to 60 for a talk to begin. A walk that leads to no talk is thus tried again
    // from where he stands.
    for (int32_t attempt = 0; attempt < 3 && !Talks(); attempt++) {
        const auto quest = NextQuest(false);
        if (!quest) {
            ZelkQuests::Instance->RequestList();
            co_await Seconds(3);
            continue;
        }
        std::string why;
        const bool walks = UI::ZelkQuestUi::GoToQuest(quest.get(), why);
        Step(Format("ilk görev {0} '{1}' adım '{2}' → otomatik yol: {3} {4}", quest->Id, quest->Name(), quest->CurrentStepText(),
                    walks, why));
        co_await WaitFor([this] { return Talks(); }, 60, "NPC diyaloğu", Soft);
    }
    const auto dialog = ZelkW5DialogUi::Instance;
    // Talks is also true for the film alone, but from here on the old window itself is needed,
    // because it holds the title, the texts and the page counters.
    Check(client->ui->Dialog->IsOpen(),
          Format("NPC diyaloğu açıldı (film {0}, başlık '{1}')", dialog->FilmOpen(), client->ui->Dialog->CurrentTitle()));
    if (!client->ui->Dialog->IsOpen())
        co_return co_await Shot("diyalog_yok");
    co_await Seconds(0.3);
    Tell("film açılışı (perde açılıyor)");
    // The balloon is judged after the curtain has come up, with half a second more, since it has
    // to be above 0.99 to count as whole.
    co_await WaitFor([dialog] { return dialog->CurtainAlpha() >= 0.8f; }, 6, "film perdesi");
    co_await Seconds(0.5);
    Tell("film perde tam");
    const BalloonRef& balloon = ZelkW5GuideBalloon::Current;
    const Sight sight = Look(balloon, ZelkFirstFlags::FirstTalkToNpc);
    const auto effect = balloon ? balloon->Effect() : nullptr;
    // The result speaks of the balloon alone, while the check below also wants its frame effect. A
    // balloon without the effect is therefore reported as shown and still fails the check.
    Result("66962", sight.IsWhole());
    Check(sight.IsWhole() && Plays(effect, FrameFx),
          Format("66962 ekranda: gösterili {0}, metin «{1}», alfa {2:0.##}, ekran içi {3} {4}, efekt {5} oynuyor {6}",
                 sight.IsShown, balloon ? balloon->Text() : "", sight.Alpha, sight.IsOnScreen, sight.Text,
                 effect ? effect->EffectId : 0, effect && effect->Playing()));
    co_await Shot("66962_film");
}

/// Always the first answer.
Routine ZelkW5CanliRehberTest::HearOut()
{
    // Keeps a conversation that leads back to itself from going on for ever. What is still open
    // after twelve pages is closed below the loop.
    constexpr int32_t mostPages = 12;
    const auto dialog = ZelkW5DialogUi::Instance;
    const auto legacy = client->ui->Dialog;
    for (int32_t page = 0; page < mostPages && legacy->IsOpen(); page++) {
        // Remembered before the click: the page counts as answered once either counter has grown
        // or the window has closed.
        const int32_t pages = legacy->Pages, ends = legacy->Ends;
        co_await Await([&] { return !dialog->FilmOpen() || dialog->CurtainAlpha() >= 0.8f; }, 5);
        // The film and the plain window have rows of their own, and only those of the one in use
        // can be clicked. The texts come from the old window in both cases.
        const auto& rows = dialog->FilmOpen() ? dialog->FilmRows() : dialog->Rows();
        std::vector<std::string> options;
        for (const auto& option : legacy->OptionTexts)
            options.push_back(Short(option.Shown()));
        Step(Format("sayfa {0}: '{1}' seçenekler [{2}] film {3}", page, Short(legacy->CurrentText()), Base::Join(options, " | "),
                    dialog->FilmOpen()));
        if (rows.empty())
            break;
        co_await Hands::Click(rows[0].rect);
        // One frame after the first answer the balloon of the first talk has to be gone. It may
        // still be up if it holds other data by then.
        if (page == 0) {
            co_await Frames(1);
            Tell("ilk tıktan sonra (66962 gizlenmeli)");
            const BalloonRef& balloon = ZelkW5GuideBalloon::Current;
            Check(!balloon || !balloon->IsShown() || balloon->Data() != ZelkFirstFlags::FirstTalkToNpc,
                  "ilk tıktan sonra 66962 gizlendi");
        }
        co_await WaitFor([&] { return legacy->Pages > pages || legacy->Ends > ends || !legacy->IsOpen(); }, 8, "sonraki sayfa");
        co_await Seconds(0.6);    // he reads it: the second press of a double click answers nothing
    }
    // Reached with an open window when the page limit has run out or a page had no rows to click.
    if (legacy->IsOpen()) {
        Step("diyalog hâlâ açık → kapat");
        legacy->CloseByUser();
    }
    co_await WaitFor([this] { return !Talks(); }, 10, "filmin kapanması");
    Tell("film kapandı");
    co_await Shot("film_kapandi");
}

// ---- the next goal

Routine ZelkW5CanliRehberTest::FindPath()
{
    const auto guides = ZelkW5FirstGuides::Instance;
    co_await WaitFor([&] { return guides && guides->PathShown(); }, 15, "yol bulma balonu");
    co_await Seconds(0.5);
    Tell("film sonrası yol bulma");
    // The path balloon is the second one, Other; the talk and the bag use Current.
    const BalloonRef& balloon = ZelkW5GuideBalloon::Other;
    const bool isShown = guides && guides->PathShown();
    const Sight sight = Look(balloon, ZelkFirstFlags::FindPathFlag);
    const auto effect = balloon ? balloon->Effect() : nullptr;
    // Balloon and frame are entered separately, so the report can tell a balloon without its
    // effect from no balloon at all.
    Result("66963", isShown && sight.IsWhole());
    Result("80308", isShown && Plays(effect, FrameFx));
    Check(isShown && sight.IsWhole() && Flags()->Has(ZelkFirstFlags::FindPathFlag),
          Format("66963 ekranda: {0} «{1}» alfa {2:0.##} ekran içi {3} {4}; StartFindPathTip {5} SecondFindPath {6} bayrak28 {7}",
                 isShown, balloon ? balloon->Text() : "", sight.Alpha, sight.IsOnScreen, sight.Text,
                 guides && guides->StartFindPathTip, guides && guides->SecondFindPath,
                 Flags()->Has(ZelkFirstFlags::FindPathFlag)));
    Check(Plays(effect, FrameFx),
          "80308 yol bulma bağlantısında: " + (effect ? Format("{0} oynuyor {1}", effect->EffectId, effect->Playing()) : "yok"));
    co_await Shot("66963_yolbulma");

    // Asks for followed quests, unlike the first talk, because the next step needs a link in the
    // tracker.
    const auto quest = NextQuest(true);
    const auto trace = client->ui->MainHud->QuestTrace;
    const std::optional<Vec2> link = quest ? trace->LinkPoint(quest->Id) : std::nullopt;
    Step(Format("izleyici: ilk izlenen görev {0} '{1}', bağlantı noktası {2}, metin «{3}»", quest ? quest->Id : 0,
                quest ? quest->Name() : "", link ? Format("({0:0}, {1:0})", link->X, link->Y) : "",
                Short(trace->Text->ShownText())));
    // Entered as a failure in advance, so that leaving early for want of a link still shows up in
    // the report.
    Result("link-ray", false, "ulaştı", "ulaşmadı");
    if (!link)
        co_return Fail("izleyicide bağlantı yok → tıklanamadı");
    int32_t clicked = 0;
    // The handler writes to the local above. Being declared after it, the subscription is
    // destroyed before it.
    const auto heard = UI::ZelkQuestTrace::LinkClicked.Subscribe([&](int32_t id) { clicked = id; });
    // For the log alone: if something lies over the link, its name explains why the click did not
    // arrive.
    const Engine::Ui::Hit hit = Engine::Ui::EventSystem::Current()->TopHit(*link);
    Step(Format("izleyici bağlantısı: tık ({0:0}, {1:0}) → ışın {2}", link->X, link->Y, hit ? hit.Node->Name : "boşluk"));
    co_await Hands::Click(*link);
    co_await Seconds(0.6);
    // It must be the very quest whose link was pressed. If no event was heard, clicked is still 0
    // and this fails.
    Result("link-ray", clicked == quest->Id, "ulaştı", "ulaşmadı");
    Check(clicked == quest->Id, Format("izleyici bağlantısına tık ulaştı (görev {0}, LastGo «{1}»)", clicked, trace->LastGo));
    Tell("bağlantı tıklandıktan sonra");
}

// ---- the bag

Routine ZelkW5CanliRehberTest::OpenBag()
{
    const BalloonRef& balloon = ZelkW5GuideBalloon::Current;
    // Taken at once, without a wait: the bag's balloon is expected to be up already when FindPath
    // ends. The sparks get two more frames.
    const Sight sight = Look(balloon, ZelkFirstFlags::OpenBagFlag);
    const auto sparks = UI::ZelkW5HudHoxFx::Instance;
    co_await Frames(2);
    const bool plays = sparks && sparks->BagIcon && sparks->BagIcon->Playing();
    Result("66964", sight.IsWhole());
    Result("12065", plays);
    Check(sight.IsWhole() && Flags()->Has(ZelkFirstFlags::OpenBagFlag),
          Format("66964 ekranda: {0} «{1}» alfa {2:0.##} ekran içi {3} {4}; bayrak29 {5}", sight.IsShown,
                 balloon ? balloon->Text() : "", sight.Alpha, sight.IsOnScreen, sight.Text,
                 Flags()->Has(ZelkFirstFlags::OpenBagFlag)));
    Check(plays, "12065 çanta düğmesinde: " + (sparks && sparks->BagIcon ? Format("oynuyor {0}", plays) : "yok"));
    co_await Shot("66964_canta");
    const auto& bag = client->ui->Items;
    const auto button = UI::PlayerActionButton::Of("BN_FUNC_2");
    if (!button)
        co_return Fail("çanta düğmesi yok");
    Step("çanta düğmesi (BN_FUNC_2) tıklandı");
    co_await Hands::Click(button);
    co_await Seconds(0.6);
    Tell("çanta açıldı");
    // A balloon that is up with other data is accepted; just the one for the bag has to be gone
    // once the bag is open.
    Check(bag->BagOpen() && !(balloon->IsShown() && balloon->Data() == ZelkFirstFlags::OpenBagFlag),
          Format("çanta açık {0} → çanta balonu gizli", bag->BagOpen()));
    co_await Shot("canta_acik");
    bag->HideBag();
}

}
