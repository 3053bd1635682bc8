/*
 * Checks the hand cursor on quest links, first in the tracker on the HUD and then in the quest
 * log, and runs the wider link tests after them. Steps waits for the HUD, chooses a quest, injects
 * it with Tell and takes the link's screen point, which the tracker routines aim at through Point.
 * The cursor is shared static state, and three separate pointer overrides feed it, so the order
 * matters: each routine starts from the pointer, window and button state the one before it left.
 * Look takes the pictures and logs the cursor along with them.
 */
#include "SelfTests/Quests/ZelkW5GorevImlecTest.h"

#include "Base/EnumName.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/EventSystem.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Quests/QuestSamples.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/Kit/ZelkLinkHover.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/ZelkGameUi.h"

#include <set>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::HudPlaces;
using UI::ZelkQuestTrace;
using UI::ZelkQuestUi;
namespace Cursor = UI::ZelkLinkCursor;

namespace {

// Built at program start as a namespace constant, this entry ties the class to its command line
// switch and describes the offline world it runs in.
const Scenario::Entry<ZelkW5GorevImlecTest>
    w5GorevImlecTest({.Switch = "-zelkW5GorevImlecTest",
                      .Tag = "[W5-IMLEC]",
                      .Report = "ui_gorev_imlec.txt",
                      .Kind = ScenarioKind::Offline,
                      .World = {.Place = {454, 763}, .Detail = "çevrimdışı görev imleci testi"},
                      .Form = ReportForm::Lines,
                      .Files = "gorev_imlec_",
                      .Folder = "j36_imlec"});

std::string At(const std::optional<Base::Vec2>& spot) { return spot ? Format("({0:0}, {1:0})", spot->X, spot->Y) : "yok"; }
// Keeps a report entry on one line: a text of two lines, a and b, becomes a | b.
std::string OneLine(std::string_view text) { return Base::Replace(text, "\n", " | "); }
// An empty tip fails too, so a tip that never appeared cannot pass as well written. Two spaces in
// a row would hint at a blank left where a value was to be filled in.
bool ReadsWell(std::string_view tip) { return !tip.empty() && tip.find("  ") == tip.npos; }

}

bool ZelkW5GorevImlecTest::IsNormal() { return Cursor::Current == Cursor::Kind::Normal; }
bool ZelkW5GorevImlecTest::IsHand() { return Cursor::Current == Cursor::Kind::Hand; }

std::string ZelkW5GorevImlecTest::State()
{
    // A null picture is printed as sistem.
    const auto shown = Cursor::Shown();
    return Format("imleç={0} kare={1} doku={2}", Base::EnumName(Cursor::Current), Cursor::Frame, shown ? shown->Name : "sistem");
}

Routine ZelkW5GorevImlecTest::Steps()
{
    // The HUD may not exist yet when the test starts, so it gets up to 6 to appear and one more
    // second to settle before its parts are fetched.
    co_await Await([] { return bool(HudPlaces::Instance); }, 6);
    co_await Seconds(1);
    _hud = HudPlaces::Instance;
    _trace = client->ui->MainHud ? client->ui->MainHud->QuestTrace : nullptr;
    Check(IsReady(), "W5 HUD + görev izi kartı");
    if (!IsReady())
        co_return;
    // Registered before any override is set, so the early returns below are covered as well. A
    // leftover override would keep steering the cursor after the test.
    undo.Later([] {
        ZelkQuestTrace::PointerOverride.reset();
        ZelkQuestUi::PointerOverride.reset();
        UI::ZelkLinkHover::PointerOverride.reset();
        Cursor::ButtonOverride.reset();
    });
    CheckPictures();
    Cursor::ResetForTest();
    // Flow and done are narrowed to a byte, so 257 would arrive as 1. A quest of 0 means none was
    // given, and FindQuest picks one.
    _flow = uint8_t(IntArg("-zelkFlow", 1));
    _done = uint8_t(IntArg("-zelkDone", 0));
    _quest = IntArg("-zelkQuest", 0);
    if (_quest == 0)
        _quest = FindQuest();
    const auto* const def = Quests::ZelkQuests::Def(_quest);
    Check(_quest != 0, Format("hedefli görev bulundu: {0} «{1}»", _quest, def ? def->Name : ""));
    co_await Tell(false);

    // The closing quote in the searched text matters: without it, quest 5 would also match a link
    // to q51. With no point to aim at, nothing after this can work, so the run ends.
    _link = _trace->LinkPoint(_quest);
    Check(_trace->Shown().find(Format("<link=\"q{0}\"", _quest)) != std::string::npos && _link,
          Format("izleyicide görev linki var (nokta {0})", At(_link)));
    if (!_link)
        co_return;
    co_await Tracker();
    co_await QuestWindow();
    // Tracker left this override at a spot off its link, which kept the tracker from adding a hand
    // of its own while the quest log was tested. Drag then starts without it.
    ZelkQuestTrace::PointerOverride.reset();
    _ptr.reset();
    co_await Drag();
    co_await Chat();
    co_await Private();
    co_await Tianyin();
    co_await Stall();
    co_await Activity();
    co_await Glow();
    Step(Format("geçişler (normal↔el): {0}", Cursor::Switches));
}

// _hud is tested first, so the tracker instance is dereferenced only once the HUD exists.
bool ZelkW5GorevImlecTest::IsReady() const { return _hud && UI::ZelkW5HudTracker::Instance->QuestTraceAdopted && _trace; }

void ZelkW5GorevImlecTest::CheckPictures()
{
    constexpr size_t frames = 6;
    const auto& pictures = Cursor::Frames(Cursor::Kind::Hand);
    const auto& jiffies = Cursor::Jiffies(Cursor::Kind::Hand);
    const Vec2 hot = Cursor::HotSpot(Cursor::Kind::Hand);
    // The size comparison comes first and stops the rest when it fails, so pictures[0] is read
    // only when there are six pictures. Each must match the first in size and have pixels. The hot
    // spot must equal a default Vec2.
    const bool isWhole = pictures.size() == frames && std::ranges::all_of(pictures, [&](const auto& picture) {
                             return picture->Size() == pictures[0]->Size() && !picture->Pixels().Empty();
                         });
    Check(isWhole && jiffies.size() == frames && hot == Vec2(),
          Format("orijinal el imleci: {0} kare {1} (HandHyperlink.ani 6×39×39), süreler {2} jiffy, sıcak nokta ({3:0}, {4:0})",
                 pictures.size(), pictures.empty() ? "-" : Format("{0}×{1}", pictures[0]->Width(), pictures[0]->Height()),
                 List(jiffies, ","), hot.X, hot.Y));
}

int32_t ZelkW5GorevImlecTest::FindQuest() const
{
    // 0 doubles as nothing found, which Steps reports as a failure. Otherwise the lowest positive
    // id that leads somewhere wins, so the choice does not depend on the order of the samples: 12,
    // 7, 9 gives 7, or 9 if 7 leads nowhere.
    int32_t lowest = 0;
    for (const auto& quest : QuestSamples::Named())
        if ((lowest == 0 || quest.Id < lowest) && quest.Id > 0 && quest.LeadsSomewhere())
            lowest = quest.Id;
    return lowest;
}

Routine ZelkW5GorevImlecTest::Tell(bool complete)
{
    auto quest = QuestSamples::Followed(_quest);
    quest.Flow = _flow;
    quest.Done = _done;
    quest.Complete = complete;
    // The injected list holds this single quest. Passing complete as true makes the tracker hide
    // its quest section, and false brings it back; the wait lets the HUD catch up.
    Inject(Net::TaskListEvent{.Tasks = {quest}});
    co_await Seconds(0.5);
}

Routine ZelkW5GorevImlecTest::Point(Spot at)
{
    // The tracker has an override of its own, apart from the one Hov sets. _ptr is kept in step so
    // that Look marks the right spot.
    _ptr = ZelkQuestTrace::PointerOverride = at;
    return Frames(3);
}

// ---- the tracker

Routine ZelkW5GorevImlecTest::Tracker()
{
    co_await Point(Mid0());
    Check(IsNormal() && _trace->HoverQuest == 0, "izleyici dışında: normal imleç — " + State());
    co_await Look("1_disarida");
    // These four depend on their order. TrackerLink leaves the pointer on the link, where
    // TrackerTip expects a tip; TrackerTip and TrackerHides both end on the link again, which
    // HeldAction needs to see the hand go and return.
    co_await TrackerLink();
    co_await TrackerTip();
    co_await TrackerHides();
    co_await HeldAction();
    co_await Point(Mid0());
    Check(IsNormal(), "dışarı: normal — " + State());
}

Routine ZelkW5GorevImlecTest::TrackerLink()
{
    // Text and colour are taken while the pointer is still outside, so the later comparison shows
    // that hovering changes neither.
    const std::string text = _trace->Shown();
    const Engine::Color color = _trace->Text->Color();
    co_await Point(_link);
    Check(IsHand() && _trace->HoverQuest == _quest && Cursor::Shown() == Cursor::Frames(Cursor::Kind::Hand).at(0),
          "link üstünde: el imleci (ilk kare el_0) — " + State());
    Check(_trace->Shown() == text && _trace->Text->Color() == color,
          "link üstünde metin / renk aynı (orijinal: hover rengi yok, alt çizgi hep var)");
    co_await Frames(1);
    co_await Look("2_link");

    // Collects the distinct frame numbers seen in one second of unscaled time. Repeats do not
    // count, so 0, 1, 2, 0 is three and fails; at least four different frames are needed.
    std::set<size_t> seen;
    for (const double end = Engine::Time::Unscaled() + 1; Engine::Time::Unscaled() < end; co_await Engine::NextFrame())
        seen.insert(Cursor::Frame);
    Check(seen.size() > 3 && IsHand(), "el imleci canlanıyor: 1 s'de görülen kareler {" + List(seen, ",") + "}");
}

Routine ZelkW5GorevImlecTest::TrackerTip()
{
    // Read without moving the pointer, which TrackerLink left on the link. The tip on screen must
    // also be the very one the tracker holds.
    const std::string tip = UI::HudTips::TipShown();
    Check(ReadsWell(tip) && _trace->TipText == tip, "link ipucu 73649 görünüyor, çift boşluk yok (J39): «" + tip + "»");
    const Engine::Ui::Hit hit = Engine::Ui::EventSystem::Current()->TopHit(*_link);
    Check(hit && hit.Node->IsBelow(_trace->MyNode()),
          "ışın link noktasında izleyiciye ulaşıyor (ilk: " + (hit ? hit.Node->Name : "yok") + ")");

    constexpr Vec2 intoTheTitle{20, 0};
    // Aims a little to the right of the first letter, on the title line. This is inside the
    // tracker but on no link, so it shows that the hand belongs to the link and not to the whole
    // card.
    const Spot title = TextPoints::OfLetter(_trace->Text, 0, intoTheTitle);
    co_await Point(title);
    Check(IsNormal() && _trace->HoverQuest == 0,
          Format("izleyicide başlık satırı (link yok, {0}): normal imleç — ", At(title)) + State());
    Check(_trace->TipText.empty() && UI::HudTips::TipShown().empty(), "başlıkta link ipucu kapandı");
    co_await Look("3_baslik");

    co_await Point(_link);
    int32_t clicked = 0;
    {
        // The handler writes to a local, so its subscription lives only within these braces and is
        // gone before the later steps.
        const auto heard = ZelkQuestTrace::LinkClicked.Subscribe([&](int32_t quest) { clicked = quest; });
        co_await Hands::Click(*_link);
        co_await Frames(2);
    }
    Check(clicked == _quest && IsHand(), Format("link tıklaması çalışıyor (LinkClicked {0}), imleç el kaldı", clicked));
    if (auto* const path = Systems::ZelkSystems::Instance->AutoPath())
        path->Cancel("imleç testi");    // a real link leads away
    // With the override gone, the pointer moved by Hands decides, so leaving the tracker is tested
    // by that way too.
    co_await Point({});
    constexpr Vec2 corner{5, 5};
    co_await Hands::Point(corner);
    co_await Frames(2);
    Check(IsNormal(), "izleyiciden çıkınca normal imleç — " + State());
    co_await Point(_link);
    Check(IsHand(), "linke dönünce yine el — " + State());
}

Routine ZelkW5GorevImlecTest::TrackerHides()
{
    // The pointer stays on the link while the quest completes, so the hand and the tip must go
    // because the link vanished, not because of a move.
    co_await Tell(true);
    co_await Frames(2);
    Check(IsNormal() && !UI::ZelkW5HudTracker::Instance->QuestSectionShown() && UI::HudTips::TipShown().empty(),
          "görev bitti, izleyici gizlendi → normal imleç, ipucu kapalı — " + State());
    co_await Look("4_gizli");
    co_await Tell(false);
    // The point is taken afresh, since the link may lie elsewhere once the tracker is shown again.
    _link = _trace->LinkPoint(_quest);
    co_await Point(_link);
    Check(_link && IsHand(), "izleyici geri geldi, link üstünde el — " + State());
}

Routine ZelkW5GorevImlecTest::HeldAction()
{
    // The pointer does not move here either: holding an action must suppress the hand over a link,
    // and dropping it must bring the hand back by itself.
    UI::ZelkCursorItem::TakeAction(0);
    co_await Frames(2);
    Check(IsNormal(), "farede kısayol tutulurken el yok — " + State());
    UI::ZelkCursorItem::DropAction();
    co_await Frames(2);
    Check(IsHand(), "bırakınca el geri — " + State());
}

// ---- the quest log

Routine ZelkW5GorevImlecTest::QuestWindow()
{
    const auto& log = client->ui->Quests;
    if (!log)
        co_return Fail("görev penceresi yok");
    if (!log->Open())
        log->Toggle();
    log->Select(_quest);
    co_await Frames(10);
    const Spot link = log->LinkCount() > 0 ? log->LinkPoint(0) : std::nullopt;
    Check(link && log->Open(), Format("görev penceresi açık, seçili {0}, ayrıntıda {1} link (nokta {2}) «{3}»", log->Selected,
                                      log->LinkCount(), At(link), Short(OneLine(log->DetailText()), 160)));
    if (!link)
        co_return;
    // The quest log reads its own override, so Point, which steers the tracker, is no use here.
    ZelkQuestUi::PointerOverride = _ptr = link;
    co_await Frames(3);
    Check(IsHand() && log->HoverLinkIndex == 0, "görev penceresi linki üstünde el — " + State());
    Step("pencere ayrıntısı (etiketsiz): «" + OneLine(log->DetailLabel->ShownText()) + "»");
    Step("pencere link ipucu: «" + log->TipShown() + "»");
    Check(ReadsWell(log->TipShown()), "pencere link ipucunda çift boşluk yok: «" + log->TipShown() + "»");
    co_await Look("5_pencere_link");
    // Closed with the override still on the link. The cursor must not stay a hand for a link that
    // is no longer shown.
    log->Toggle();
    co_await Frames(2);
    Check(!log->Open() && IsNormal(), "pencere kapanınca normal imleç — " + State());
    ZelkQuestUi::PointerOverride.reset();
}

// ---- a press that began elsewhere

Routine ZelkW5GorevImlecTest::Drag()
{
    UI::ZelkLinkHover::PointerOverride.reset();
    _link = _trace->LinkPoint(_quest);
    if (!_link)
        co_return Fail("sürükleme: izleyici linki yok");
    co_await Point(Mid0());
    // The press begins off the link and gets two frames to be noticed before the pointer moves.
    // Otherwise it could pass for a press on the link itself, which is the opposite case tested
    // further down.
    Cursor::ButtonOverride = true;
    co_await Frames(2);
    co_await Point(_link);
    // HoverQuest is still set, so the tracker does notice the link; only the hand is held back, by
    // DragBlocks.
    Check(IsNormal() && Cursor::DragBlocks() && _trace->HoverQuest == _quest,
          "başka yerde başlayan basış linkin üstünden geçerken el yok (odak basışın başladığı pencerede) — " + State());
    co_await Look("6_surukleme_link_ustu");
    Cursor::ButtonOverride = false;
    co_await Frames(2);
    Check(IsHand(), "bırakınca link üstünde el geri — " + State());
    // Now the press starts on the link, so nothing blocks and the hand must stay.
    Cursor::ButtonOverride = true;
    co_await Frames(3);
    Check(IsHand() && !Cursor::DragBlocks(), "linkin üstünde basılı tutunca el kalıyor — " + State());
    // The button is released for a frame before the override is dropped, so that the release is
    // seen. Point with an empty spot then frees the tracker for the chat tests that follow.
    Cursor::ButtonOverride = false;
    co_await Frames(1);
    Cursor::ButtonOverride.reset();
    co_await Point({});
}

// ---- pictures

Routine ZelkW5GorevImlecTest::Look(std::string step)
{
    // The pointer spot goes along with the picture; the log entry is written only when there is
    // one.
    co_await Shot(step, _ptr);
    if (_ptr)
        Step(State() + ", işaretçi " + At(_ptr));
}

}
