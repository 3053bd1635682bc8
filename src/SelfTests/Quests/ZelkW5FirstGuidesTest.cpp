/*
 * Plays a beginner's hints one after another and checks each balloon, its highlight, its flag and
 * the message sent to the server. Steps clears the flags, replaces level and clock, and follows a
 * quest that has a link; the steps then build on each other's state. The first film sets
 * StartFindPathTip, a quest refresh trades it for SecondFindPath, and a click on the tracker's
 * link trades that for the bag hint, so their order matters. Talk, bag and chat hints use the
 * balloon slot Current, the path hint uses Other, and both can be open together.
 */
#include "UI/Quests/ZelkW5FirstGuides.h"
#include "Base/EnumName.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Quests/QuestSamples.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/Windows/ZelkW5TaskTipTest.h"
#include "SelfTests/Windows/ZelkW5VurguCheck.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Hud/ZelkW5HudHoxFx.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Box;
using Quests::ZelkFirstFlags;
using UI::ZelkW5DialogUi;
using UI::ZelkW5FirstGuides;
using UI::ZelkW5GuideBalloon;
using BalloonRef = Ref<ZelkW5GuideBalloon>;

/// What leads a beginner through his first minutes: the first film, the link to his next goal, the bag, and the chat. Each hint
/// comes once.
class ZelkW5FirstGuidesTest final : public Scenario {
    Routine Steps() override;
    Routine FirstFilm();
    Routine TwoBalloons();
    Routine SecondFilm();
    Routine PathToGoal();
    Routine OpenBag();
    Routine ChatGuide();
    Routine ChatSteps();

    // Counts over the whole log, so callers compare two counts instead of expecting a fixed
    // number.
    size_t Sent(int32_t flag) const;    // how often the server was told, since the beginning
    Routine Film();
    Routine EndFilm();
    static std::string T(uint32_t id) { return Game::ZelkTexts::Format(UI::ZelkNoticeOut::T(id)).Source(); }
    // Looks at the first slot alone. The path hint sits in Other and is asked for with PathShown
    // instead.
    static bool Shown(int32_t data) { return IsAt(ZelkW5GuideBalloon::Current, data); }
    // A missing balloon, a hidden one and one that belongs to another hint all give false; Data
    // tells the hints apart.
    static bool IsAt(const BalloonRef& balloon, int32_t data) { return balloon && balloon->IsShown() && balloon->Data() == data; }
    // Report texts are put together even when the check fails, so this and the helpers below have
    // to cope with a missing balloon.
    static std::string Said(const BalloonRef& balloon) { return "«" + (balloon ? balloon->Text() : "") + "»"; }
    static int32_t Effect(const BalloonRef& balloon) { return balloon && balloon->Effect() ? balloon->Effect()->EffectId : 0; }
    static float Alpha(const Ref<Box>& box);
    static std::string FirstLink(const Ref<Engine::Ui::Label>& text);
    static Ref<Box> BoxOf(const BalloonRef& balloon) { return balloon ? balloon->BoxRect() : nullptr; }

    Ref<ZelkW5FirstGuides> _guides;
    ZelkFirstFlags* _flags = nullptr;
    int32_t _quest = -1;
    std::array<size_t, 3> _sent{};    // before the first hint
    // What ClockHook returns during the test. It stands still until ChatSteps moves it on.
    float _clock = 0;
};

namespace {

// The flag numbers double as the Data of these hints' balloons, which is why Shown(TalkFlag) can
// find one.
constexpr int32_t TalkFlag = 19, PathFlag = 28, BagFlag = 29;
constexpr uint32_t TalkText = 66962, PathText = 66963, BagText = 66964;
constexpr uint32_t ChannelText = 67076, WorldText = 67077, WriteText = 67078, SendText = 67079;
constexpr int32_t ChannelData = 138721, WorldData = 138722, WriteData = 138723, SendData = 138724;    // of their balloons
constexpr int32_t RectFx = 80308, SquareFx = 80304;

const Scenario::Entry<ZelkW5FirstGuidesTest>
    w5FirstGuidesTest({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5SvGuideTest", .Order = 100, .Label = "ilk rehberler: "});

}

size_t ZelkW5FirstGuidesTest::Sent(int32_t flag) const
{
    // Doubled braces print as single ones, so flag 19 gives "4705 {19}". The closing brace keeps a
    // shorter number from matching a longer one, such as 2 in 28.
    const std::string line = Format("4705 {{{0}}}", flag);
    return size_t(
        std::ranges::count_if(_flags->Link.Log, [&](const std::string& logged) { return logged.find(line) != logged.npos; }));
}

// Reads the characters as they were laid out, from First up to but not including End, so markup
// that was left unprocessed shows up in the result. Without a label or a link the result is empty.
std::string ZelkW5FirstGuidesTest::FirstLink(const Ref<Engine::Ui::Label>& text)
{
    std::string shown;
    if (text && !text->Layout().Links.empty())
        for (int i = text->Layout().Links[0].First; i < text->Layout().Links[0].End; i++)
            Base::AppendUtf8(shown, text->Layout().Characters[size_t(i)].Code);
    return shown;
}

float ZelkW5FirstGuidesTest::Alpha(const Ref<Box>& box)
{
    // Multiplies the groups from the box itself up to the root: 0.5 inside a parent of 0.4 gives
    // 0.2. A missing box counts as invisible, with 0.
    float alpha = box ? 1 : 0;
    for (Ref<Engine::Node> node = box ? &box->MyNode() : nullptr; node; node = node->Parent())
        if (const auto group = node->Find<Engine::Ui::Group>())
            alpha *= group->Alpha();
    return alpha;
}

Routine ZelkW5FirstGuidesTest::Steps()
{
    co_await Await([] { return bool(ZelkW5FirstGuides::Instance); }, 5);
    _guides = ZelkW5FirstGuides::Instance;
    _flags = Systems::Running<ZelkFirstFlags>();
    const auto& hud = client->ui->MainHud;
    const bool hasQuests = bool(Quests::ZelkQuests::Instance), hasTrace = hud && hud->QuestTrace;
    // All four are needed, because the steps below use them without asking again.
    const bool isReady = _guides && _flags && hasQuests && hasTrace;
    Check(isReady, Format("ilk rehberler: ZelkW5FirstGuides {0}, FirstFlags {1}, görevler {2}, izleyici {3}", bool(_guides),
                          _flags != nullptr, hasQuests, hasTrace));
    if (!isReady)
        co_return;
    // A hint whose flag is set does not come again, as SecondFilm shows, so the test has to start
    // with none set.
    undo.Set(_flags->Flags, 0);
    undo.Set(ZelkW5FirstGuides::LevelHook, [] { return 1; });
    // Lets the ten seconds of the chat hint pass at once instead of being waited for.
    undo.Set(ZelkW5FirstGuides::ClockHook, [this] { return _clock; });
    // Short enough for the fade to fit into the fixed waits of Film and EndFilm, 0.6 and 0.8
    // seconds.
    undo.Set(ZelkW5DialogUi::FadeSeconds, 0.2f);
    // A balloon left open from earlier would still occupy the first slot.
    ZelkW5GuideBalloon::Hide();
    _quest = QuestSamples::FollowWithLink(*this);
    Check(_quest > 0, Format("izleyicide bağlantılı görev: {0}", _quest));
    if (_quest <= 0)
        co_return;
    // Captures the number itself, so the clean-up forgets this quest whatever happens to _quest
    // later.
    undo.Later([this, quest = _quest] { QuestSamples::Forget(*this, quest); });

    const std::string shown = FirstLink(hud->QuestTrace->Text);
    // Any &, [ or ] among the visible characters means that raw markup reached the player.
    Check(!shown.empty() && shown.find_first_of("&[]") == shown.npos,
          Format("izleyici bağlantısı ham işaretlemesiz: «{0}» (görev {1})", shown, _quest));

    // Taken before the first hint, so that OpenBag can demand exactly one message per flag over
    // the whole run.
    _sent = {Sent(TalkFlag), Sent(PathFlag), Sent(BagFlag)};
    co_await FirstFilm();
    co_await TwoBalloons();
    co_await SecondFilm();
    co_await PathToGoal();
    co_await OpenBag();
    co_await ChatGuide();
    co_await Play<ZelkW5TaskTipTest>("görev ipucu: ");
}

// ---- the first film

Routine ZelkW5FirstGuidesTest::Film()
{
    // The chat type that makes the page open as a film instead of in the window.
    constexpr int32_t film = 1;
    Inject(Net::DialogPageEvent{.NpcCrid = 777001, .ChatType = film, .Options = {{1420}, {1198}}, .ReplyTextId = 1429});
    co_await Seconds(0.6);
}

Routine ZelkW5FirstGuidesTest::EndFilm()
{
    Inject(Net::DialogEndEvent{});
    co_await Seconds(0.8);
}

Routine ZelkW5FirstGuidesTest::FirstFilm()
{
    const size_t before = Sent(TalkFlag);
    co_await Film();
    const auto dialog = ZelkW5DialogUi::Instance;
    const BalloonRef& balloon = ZelkW5GuideBalloon::Current;
    Check(dialog && dialog->FilmOpen() && Shown(TalkFlag) && balloon->Text() == T(TalkText) && Effect(balloon) == RectFx,
          "film diyaloğu ilk açılış → balon 66962 " + Said(balloon) + " seçenek listesinde + 80308");
    // The film fades the interface through its groups, so an open balloon could still be
    // invisible; the product of the alphas tells.
    Check(Alpha(BoxOf(balloon)) > 0.99f,
          Format("66962 balonu perde altında görünür (CanvasGroup alfa {0:0.##})", Alpha(BoxOf(balloon))));
    const Ref<Box> row = dialog && !dialog->FilmRows().empty() ? dialog->FilmRows()[0].rect : nullptr;
    const Ref<Box> fitted = balloon ? balloon->FitTarget() : nullptr;
    // Compares the boxes themselves: the highlight must be fitted to the first answer row, not
    // merely lie near it.
    Check(row && fitted == row, "66962 vurgusu ilk yanıt satırına bağlı (" + (row ? row->MyNode().Name : "satır yok") + ", hedef "
                                    + (fitted ? fitted->MyNode().Name : "yok") + ")");
    if (row && balloon) {
        co_await ZelkW5VurguCheck::Check(this, "66962 film yanıt satırı", balloon->Effect(), row, 0);
        const Engine::Rect box = Judges::ScreenRect(BoxOf(balloon)), answer = Judges::ScreenRect(row);
        Check(Judges::AreClear(box, answer),
              Format("66962 balonu yanıt satırının üstünde, satırı örtmüyor (balon {0}, satır {1})", Judges::Text(box),
                     Judges::Text(answer)));
    }
    // StartFindPathTip is what PathToGoal starts from. The flag has to be stored and told to the
    // server once.
    Check(_flags->Has(TalkFlag) && _guides->StartFindPathTip && Sent(TalkFlag) == before + 1,
          Format("bayrak 19 alındı → yol bulma başlangıcı (m_bStartFindPathTip), 4705 {{19}} ×{0}", Sent(TalkFlag) - before));
    co_await Shot("sv_ilk_film_konusma");
}

Routine ZelkW5FirstGuidesTest::TwoBalloons()
{
    constexpr int32_t belowTheFirst = 29999;
    // Opened directly and not through _guides, so that StartFindPathTip stays set for PathToGoal.
    // Its only purpose here is to have a second balloon while the film is open.
    ZelkW5GuideBalloon::ShowOther(
        ZelkW5FirstGuides::ChannelButton(),
        {.text = T(PathText), .dir = ZelkW5GuideBalloon::Dir::LeftDown, .data = PathFlag, .pulse = true});
    co_await Frames(2);
    const BalloonRef& other = ZelkW5GuideBalloon::Other;
    // The film hides the second balloon but spares the first, so both alphas are needed to tell
    // this from everything being hidden or everything being visible.
    Check(Alpha(BoxOf(other)) < 0.01f && Alpha(BoxOf(ZelkW5GuideBalloon::Current)) > 0.99f,
          Format("perde altında yalnız 66962 görünür, ikinci balon gizli (alfa {0:0.##})", Alpha(BoxOf(other))));
    const auto canvas = other ? other->MyNode().Find<Engine::Ui::Canvas>() : nullptr;
    Check(canvas && canvas->SortingOrder() == belowTheFirst,
          Format("ikinci balon katmanı {0} (29999, ilk 30000)", canvas ? canvas->SortingOrder() : 0));
    ZelkW5GuideBalloon::HideOther();
    // Answering is enough to hide the hint; the film itself is still open and is ended by
    // SecondFilm.
    ZelkW5DialogUi::Instance->Choose(0, true);
    co_await Frames(1);
    Check(!Shown(TalkFlag), "seçenek tıklandı → 66962 gizlendi");
}

Routine ZelkW5FirstGuidesTest::SecondFilm()
{
    const size_t before = Sent(TalkFlag);
    // Closes the film that FirstFilm opened. Without this the next page would not be a second
    // opening.
    co_await EndFilm();
    Check(!ZelkW5DialogUi::Instance->FilmOpen() && !Shown(TalkFlag), "film kapandı → 66962 yok");
    co_await Film();
    // The flag from the first film now holds the hint back, and nothing more goes to the server.
    Check(ZelkW5DialogUi::Instance->FilmOpen() && !Shown(TalkFlag) && Sent(TalkFlag) == before,
          "ikinci film açılışı → balon yok, 4705 {19} tekrar gitmedi");
    // The film has to be gone before PathToGoal, since it would hide the second balloon.
    co_await EndFilm();
}

// ---- the way to the next goal

Routine ZelkW5FirstGuidesTest::PathToGoal()
{
    const size_t before = Sent(PathFlag);
    const auto quest = Quests::ZelkQuests::Instance->Find(_quest);
    // The first refresh after the talk hint: StartFindPathTip is still set, so this one brings the
    // path balloon.
    _guides->OnQuest(quest);
    co_await Seconds(0.4);
    const BalloonRef& balloon = ZelkW5GuideBalloon::Other;
    Check(_guides->PathShown() && balloon->Text() == T(PathText) && balloon->Direction() == ZelkW5GuideBalloon::Dir::LeftOf,
          Format("görev yenilendi → ikinci balonda 66963 {0} izleyicinin ilk bağlantısında, yön {1}", Said(balloon),
                 balloon ? Base::EnumName(balloon->Direction()) : ""));
    // The refresh uses up StartFindPathTip and sets SecondFindPath, which the click in OpenBag
    // depends on.
    Check(_flags->Has(PathFlag) && _guides->SecondFindPath && !_guides->StartFindPathTip && Sent(PathFlag) == before + 1,
          Format("bayrak 28 kondu, 4705 {{28}} ×{0}, SecondFindPath açık", Sent(PathFlag) - before));
    const Ref<Box> anchor = _guides->LinkAnchor;
    if (!anchor || !balloon || !balloon->Effect())
        co_return Fail("80308 bağlantıda yok");
    // The effect must both belong to the link's anchor and be fitted to it; the measured size is
    // only reported.
    Check(Effect(balloon) == RectFx && balloon->Effect()->Playing() && balloon->Effect()->Host == anchor
              && balloon->FitTarget() == anchor,
          Format("80308 dikdörtgen bağlantıda, bağlantının gerçek dikdörtgenine oturtulmuş {0} {1:0.##}×{2:0.##}",
                 Effect(balloon), balloon->Effect()->NW, balloon->Effect()->NH));
    const auto text = anchor->MyNode().FindAbove<Engine::Ui::Label>();
    Check(text && !text->Layout().Links.empty(), "izleyicinin ilk bağlantısı «" + FirstLink(text) + "»");
    co_await ZelkW5VurguCheck::Check(this, "66963 izleyici bağlantısı", balloon->Effect(), anchor, 2);
    const Engine::Rect box = Judges::ScreenRect(BoxOf(balloon)), link = Judges::ScreenRect(anchor);
    const Engine::Rect tracker = Judges::ScreenRect(ZelkW5FirstGuides::Tracker());
    // The height is asked for as well, so that a missing or collapsed tracker does not pass as
    // being clear of the balloon.
    Check(tracker.Height > 0 && Judges::AreClear(box, tracker),
          Format("66963 balonu izleyiciyle kesişmiyor (balon {0}, izleyici {1})", Judges::Text(box), Judges::Text(tracker)));
    // The middle of the link must lie within the balloon's height: with a balloon from 500 to 580,
    // a link centred at 540 is level with it, one at 590 is not.
    Check(link.Center().Y >= box.Y && link.Center().Y <= box.Top(),
          Format("66963 balonu bağlantı hizasında (bağlantı ortası y {0:0.#}, balon {1:0.#}…{2:0.#})", link.Center().Y, box.Y,
                 box.Top()));
    co_await Shot("sv_ilk_yolbulma");

    // Fills the first slot while the path hint is open in the second, to prove that neither pushes
    // the other out.
    ZelkW5GuideBalloon::Show(ZelkW5FirstGuides::ChannelButton(), {.text = T(ChannelText),
                                                                  .dir = ZelkW5GuideBalloon::Dir::LeftDown,
                                                                  .hint = ZelkW5GuideBalloon::Hint::LeftClick,
                                                                  .data = ChannelData});
    co_await Frames(1);
    Check(_guides->PathShown() && Shown(ChannelData),
          "sohbet balonu (ilk balon) açıldı → yol bulma balonu (ikinci balon) yerinde");
    ZelkW5GuideBalloon::Hide();
    co_await Frames(1);
    // The same quest again, but StartFindPathTip has been used up by now, so this refresh hides
    // the balloon instead of showing it.
    _guides->OnQuest(quest);
    co_await Frames(1);
    Check(!_guides->PathShown(), "başlangıçsız yenileme → yol bulma balonu gizlendi");
}

// ---- the bag

Routine ZelkW5FirstGuidesTest::OpenBag()
{
    const size_t before = Sent(BagFlag);
    // PathToGoal ended with this balloon hidden, so it is put back by hand for the click to hide.
    // SecondFindPath is still set from there.
    ZelkW5GuideBalloon::ShowOther(
        _guides->LinkAnchor, {.text = T(PathText), .dir = ZelkW5GuideBalloon::Dir::LeftDown, .data = PathFlag, .pulse = true});
    _guides->OnTraceClick(_quest);
    co_await Seconds(0.4);
    // One click does everything at once: the path balloon goes, the bag balloon comes, the flag is
    // stored and sent, and SecondFindPath is cleared so that a later click finds nothing to
    // continue.
    Check(!_guides->PathShown() && Shown(BagFlag) && ZelkW5GuideBalloon::Current->Text() == T(BagText) && _flags->Has(BagFlag)
              && !_guides->SecondFindPath && Sent(BagFlag) == before + 1,
          Format("izleyici bağlantısı tıklandı → yol bulma gizlendi, çanta balonu 66964 {0}, bayrak 29, 4705 {{29}} ×{1}",
                 Said(ZelkW5GuideBalloon::Current), Sent(BagFlag) - before));
    co_await Frames(2);
    const auto sparks = UI::ZelkW5HudHoxFx::Instance;
    Check(sparks && sparks->BagIcon && sparks->BagIcon->Playing(), "çanta balonu açıkken BN_FUNC_2 üzerinde 12065");
    co_await Shot("sv_ilk_canta");

    const auto& bag = client->ui->Items;
    // Separate from `undo`, so that the bag gets its updates back right after it is closed, before
    // the second click.
    Restores bagUpdates;
    bagUpdates.SwitchOff(bag);
    bag->OpenBag();
    co_await Frames(2);
    Check(!Shown(BagFlag), "çanta açıldı → çanta balonu gizlendi");
    bag->HideBag();
    bagUpdates.Undo();
    // With SecondFindPath cleared and the bag flag set, the same click must now bring no balloon.
    _guides->OnTraceClick(_quest);
    co_await Frames(1);
    const BalloonRef& balloon = ZelkW5GuideBalloon::Current;
    // Measured against the start of the test: a count of 2 then and 3 now gives 1. The second
    // film, the second refresh and this second click are all included, so a repeated message would
    // show here.
    const std::array sent{Sent(TalkFlag) - _sent[0], Sent(PathFlag) - _sent[1], Sent(BagFlag) - _sent[2]};
    Check(
        !balloon->IsShown() && sent == std::array<size_t, 3>{1, 1, 1},
        Format("ikinci tık: yol bulma balonu yok → çanta balonu tekrar gelmez; 4705 toplam {{19}} ×{0}, {{28}} ×{1}, {{29}} ×{2}",
               sent[0], sent[1], sent[2]));
}

// ---- the chat

Routine ZelkW5FirstGuidesTest::ChatGuide()
{
    using Protocol::Game::NoPara;
    // This hint is started by a message from the server, not by something the player does.
    Feed(Protocol::Game::FmiCmd::FMI_STOC_CHAT_GUIDE, NoPara, NoPara, NoPara);
    co_await Seconds(0.3);
    const BalloonRef& balloon = ZelkW5GuideBalloon::Current;
    const Ref<Box> channel = ZelkW5FirstGuides::ChannelButton();
    // Step, Data, text and target are checked together, since the later chat balloons appear in
    // the same slot.
    Check(_guides->ChatStep == 1 && Shown(ChannelData) && balloon->Text() == T(ChannelText) && balloon->Target() == channel,
          "13872 → adım 1, balon 67076 " + Said(balloon) + " kanal düğmesinde");
    if (!balloon || !channel)
        co_return;
    Check(Effect(balloon) == RectFx && balloon->FitTarget() == channel,
          Format("kanal düğmesi 80308 (orij. «+32, +13, 14 × 8») düğmeye oturtulmuş {0}", Effect(balloon)));
    co_await ZelkW5VurguCheck::Check(this, "67076 kanal düğmesi", balloon->Effect(), channel, 0);
    co_await Shot("sv_sohbet_1");
    co_await ChatSteps();
    if (const auto& chat = client->ui->Chat)
        chat->SetChannel(UI::ChatChannel::Near);
}

Routine ZelkW5FirstGuidesTest::ChatSteps()
{
    // Refers to the slot and is not a copy: the hint moves on with each press, and isAt has to see
    // the balloon that is there then.
    const BalloonRef& balloon = ZelkW5GuideBalloon::Current;
    // Goes through the control's own button, as a click would, so that the guides react to the
    // real event. A missing control or button is reported as a failure.
    const auto press = [this](const Ref<Box>& control) {
        const auto button = control ? control->MyNode().Find<Engine::Ui::Button>() : nullptr;
        if (button)
            button->Press();
        else
            Fail("sohbet düğmesi yok");
    };
    const auto isAt = [&](int32_t step, int32_t data, uint32_t text) {
        return _guides->ChatStep == step && Shown(data) && balloon->Text() == T(text);
    };
    press(ZelkW5FirstGuides::ChannelButton());
    co_await Frames(3);
    // Opening the menu takes ChatStep from 1 to 3 in one go; choosing the channel then leads to 4.
    Check(UI::ZelkW5HudChat::Instance->ChannelMenuOpen() && isAt(3, WorldData, WorldText),
          "kanal düğmesi → menü açık, adım 3, balon 67077 " + Said(balloon) + " «Dünya» satırında");
    co_await Shot("sv_sohbet_2");
    press(ZelkW5FirstGuides::WorldItem());
    co_await Frames(3);
    Check(client->ui->Chat->Channel == UI::ChatChannel::World && isAt(4, WriteData, WriteText),
          "«Dünya» seçildi → adım 4, balon 67078 " + Said(balloon) + " yazma satırında");
    Check(Effect(balloon) == RectFx, "yazma satırı 80308 «+132, +20, 5 × 8»");
    co_await Shot("sv_sohbet_3");
    // Moves the replaced clock just past the ten seconds; the two frames after it give the guides
    // the chance to notice.
    _clock += 10.5f;
    co_await Frames(2);
    // Step 0 means that the sequence is over, yet its last balloon stays until the send button is
    // pressed. The highlight changes from the rectangle to the square one here.
    Check(isAt(0, SendData, SendText) && Effect(balloon) == SquareFx,
          "10 sn → adım 0, balon 67079 " + Said(balloon) + " gönder düğmesinde, 80304");
    co_await ZelkW5VurguCheck::Check(this, "67079 gönder düğmesi", balloon->Effect(), ZelkW5FirstGuides::SendButton(), 0);
    co_await Shot("sv_sohbet_4");
    press(ZelkW5FirstGuides::SendButton());
    co_await Frames(1);
    Check(!balloon->IsShown(), "gönder → balon gizlendi");
}

}
