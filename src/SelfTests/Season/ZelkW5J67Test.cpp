/*
 * Plays the title part of the season collection offline: the test injects the server's messages
 * itself, then checks what the character window, the HUD portrait and the plate over the head
 * show. Steps finds the interface, builds a SeasonStage and runs the parts in a fixed order,
 * because they lean on state left behind. Off lists the titles and has the collection refused,
 * Catalogue has it accepted and leaves the window open, and Titles, Locked and WearTitle work on
 * that open page. Answer replies to the module's latest request, so a request has to come before
 * it.
 */
#include "SelfTests/Season/ZelkW5J67Test.h"
#include "Engine/Render/LineRenderer.h"
#include "GameData/Tables/TitleTable.h"
#include "UI/W5Kit/ZelkW5Bar.h"

#include "Engine/Render/SpriteRenderer.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Protocol/Game/Season/TalvorMessages.h"
#include "Protocol/Game/Season/TalvorProfileMessages.h"
#include "Protocol/Game/World/TitleMessages.h"
#include "SelfTests/Records.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Season/TalvorCollectionTexts.h"
#include "UI/Season/ZelkNameplateRing.h"
#include "UI/Season/ZelkW5ProfileFrame.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <set>

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Contains;
using Base::Format;
using Collections::SelfCrid;
using Engine::Routine;
using Engine::Seconds;
namespace KolTexts = UI::TalvorCollectionTexts;

namespace {

// Goes into the scenario's world below and into the stage's player in Steps, as do the name and
// the crid. The two places have to agree, or the injected messages would concern another character
// than the one on screen.
constexpr uint32_t OwnGid = 900671;
constexpr const char* Name = "Gülşığın";
// 10019 minutes are 6 days, 22 hours and 59 minutes. Locked looks for a 6 in the remaining time of
// the Traveller title, so a value below six days or from seven days up would break that check.
constexpr int32_t Forever = -1, AWeek = 10019;    // minutes
// Flag, Veteran, Traveller and Collector are owned from the start; Hunter stays locked and serves
// as the example of a title in progress.
constexpr int32_t Flag = 2001, Veteran = 2002, Traveller = 173, Hunter = 2008, Collector = 2011;

// The kind is offline, so no server answers during the run: a reply the steps wait for has to be
// injected by them, and leaving one out is how WearTitle brings about a timeout.
const Scenario::Entry<ZelkW5J67Test> w5J67Test({.Switch = "-zelkW5J67Test",
                                                .Tag = "[W5-J67]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Place = {454, 763},
                                                          .Name = Name,
                                                          .Level = 42,
                                                          .Crid = SelfCrid,
                                                          .GlobalId = OwnGid,
                                                          .CameraDistance = 9,
                                                          .Detail = "çevrimdışı J67 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j67_",
                                                .Folder = "j67_ekran",
                                                .CountsGlyphs = true});

// Builds the property update that says which titles the own character wears. A world title of -1
// stands for none, as in Off; WearTitle later sends the same honour title together with Veteran.
Net::PropUpdateEvent Wears(int32_t honor, int32_t world)
{
    return {.Crid = SelfCrid,
            .Props = {{.Id = TitleLimits::NuplPraiseDisplay, .Raw = TitleMessages::PraiseDisplay(1, honor, world, -1)}}};
}

}

// Builds a whole catalogue from a few switches and injects it as the reply to the last request.
// Locked entries are sent as well as owned ones, since the panel shows both.
void ZelkW5J67Test::Answer(const Owned& owned)
{
    struct Title {
        uint16_t Id;
        uint32_t Progress, Target;
    };
    _owned = owned;
    // These four titles are the ones Off puts into the title list. Keep the two in step, or the
    // collection would call a title owned that the title system does not know. With 2 frames and 3
    // badges the base set comes to 9, the number Titles expects.
    std::set<uint16_t> titles{2001, 2002, 173, 2011}, frames{1, 2}, badges{1, 4, 6};
    // Late adds one title and two frames, which takes the base set from 9 to 12 and so past the
    // target of 10 that title 2012 has.
    if (owned.Late) {
        titles.insert(2012);
        frames.insert({3, 5});
    }
    if (owned.Beta) {
        titles.insert(2013);
        badges.insert(9);
    }
    if (owned.Special)
        badges.insert(7);
    TalvorCollectionInfo info;
    info.Frame = owned.Frame;
    info.Badge = owned.Badge;
    // Has to follow the inserts above, because it counts the sets. The same number is used as the
    // progress of 2011 and 2012, so those two move with whatever is owned.
    info.Collection = uint16_t(titles.size() + frames.size() + badges.size());
    const uint32_t collected = info.Collection;
    for (const Title& title : {Title{2001, 20, 20},
                               {2002, 50, 50},
                               {2003, 9, 25},
                               {2004, 4, 30},
                               {2005, 21, 50},
                               {2006, 6, 30},
                               {2007, 0, 0},
                               {2008, 4100, 10000},
                               {2009, 47, 300},
                               {2010, 0, 500},
                               {2011, collected, 5},
                               {2012, collected, 10},
                               {2013, 0, 0},
                               {173, 3000, 3000},
                               {180, 0, 0},
                               {254, 0, 0}}) {
        const bool owns = titles.contains(title.Id);
        // An owned title reports its target as progress, so it never reads above it: 2011 has 9
        // collected against a target of 5 and is sent as 5 of 5. A locked one keeps its own
        // figure, such as 2012 with 9 of 10. A target of 0 has nothing to fill up to, so the
        // progress is sent as it stands.
        info.Titles.push_back({title.Id, owns, owns && title.Target != 0 ? title.Target : title.Progress, title.Target});
    }
    for (uint16_t id = 1; id <= 5; id++)
        info.Frames.push_back({id, frames.contains(id)});
    for (uint16_t id = 1; id <= 10; id++)
        info.Badges.push_back({id, badges.contains(id)});
    // The reply carries the id of the latest request. Call this after the request it is meant to
    // answer; a newer request in between would get the reply instead.
    _module->Inject(TalvorProfileMessages::Collection(0, _module->LastRequestId(), info));
}

Routine ZelkW5J67Test::Open()
{
    // ToggleEquip flips the window, so calling it on an open one would close it. The guard lets a
    // step ask for the open window without knowing what the step before left; Close has the
    // matching guard.
    if (!_win->Win->IsOpen())
        client->ui->Items->ToggleEquip();
    co_await Seconds(0.7);
}

Routine ZelkW5J67Test::Close()
{
    if (client->ui->Items->EquipOpen())
        client->ui->Items->ToggleEquip();
    co_await Seconds(0.5);
}

// Fails when the panel reports cut-off texts and lists them in the message. The argument names the
// picture or state being looked at, so a failure can be traced to its step.
void ZelkW5J67Test::CheckTexts(const std::string& where)
{
    const auto cut = _panel->Truncated();
    Check(cut.empty(), where + ": kesik metin yok" + (cut.empty() ? "" : " — " + Base::Join(cut, " | ")));
}

/// From below: the name with its ring, the world's title, the ribbon of the honour title.
void ZelkW5J67Test::CheckHead(const std::string& where)
{
    // The ribbon is required and its absence ends the check at once, whereas the title line may be
    // missing, because a character can wear an honour title without a world title.
    const auto plate = client->Self->MyNode().FindBelow<Game::ZelkLabel>(true);
    const auto line = plate ? plate->MyNode().FindChild("Unvan") : nullptr;
    const auto ribbon = plate ? plate->MyNode().FindChild("UnvanSimge") : nullptr;
    if (!ribbon || !ribbon->Active())
        return Fail("baş üstü " + where + ": onur şeridi yok");
    const auto& sprite = ribbon->Find<Engine::SpriteRenderer>()->Sprite;
    // The position is taken as the middle of the sprite, so the lower edge lies half a height
    // below it. The height is turned from pixels into units and then scaled: 64 pixels at 100 per
    // unit and scale 1 would put the edge 0.32 below the middle.
    const float bottom = ribbon->Position().Y - sprite->Area.Height / sprite->PixelsPerUnit * ribbon->Scale().Y / 2;
    const auto ring = _ui->Ring(SelfCrid);
    const auto text = line ? line->Find<Engine::Ui::WorldLabel>() : nullptr;
    // Measured only when a world title is visible. The ink rectangle is relative to the line,
    // hence the line's own height is added before comparing. The order from below is name, title,
    // ribbon, with a tolerance of 0.15 between name and title and 0.05 between title and ribbon.
    if (text && line->Active() && !text->Text().empty()) {
        const Engine::Rect ink = text->Ink();
        const float name = plate->text->Ink().Top();
        Check(bottom >= line->Position().Y + ink.Top() - 0.05f && line->Position().Y + ink.Y >= name - 0.15f,
              Format("baş üstü {0}: ad {1:0.00}, unvan {2:0.00}, şerit {3:0.00} (çakışma yok)", where, name,
                     line->Position().Y + ink.Y, bottom));
    }
    if (!ring || !ring->Drawn())
        return Fail("baş üstü " + where + ": ad halkası yok");
    // The ring's points go from its own space through the world into the plate's space, the one
    // the ribbon is measured in. Half the line width is added because the points run along the
    // middle of the stroke.
    float top = -INFINITY;    // of its line, on the plate
    for (const Engine::Vec3 point : ring->Line->Points)
        top = std::max(top, plate->MyNode().ToLocal(ring->Line->MyNode().ToWorld(point)).Y + ring->Line->Width / 2);
    Check(bottom >= top, Format("baş üstü {0}: şerit ({1:0.00}) ad halkasının ({2:0.00}) üstünde", where, bottom, top));
}

Routine ZelkW5J67Test::Steps()
{
    // The wait can end without the interface being there, so the pointers are checked again below
    // before a step uses them.
    co_await Await([] { return UI::ZelkW5CharWin::Current() && UI::ZelkW5TalvorCollectionUi::Instance; }, 8);
    co_await Seconds(1);
    _win = UI::ZelkW5CharWin::Current();
    _ui = UI::ZelkW5TalvorCollectionUi::Instance;
    _panel = _win ? _win->Collection : nullptr;
    Check(_panel && _ui && _ui->PlayerFrame, "J67 arayüzü kuruldu (karakter penceresi KOLEKSİYON sayfası, HUD portre çerçevesi)");
    if (!_panel || !_ui)
        co_return;
    _season = std::make_unique<SeasonStage>(*this, SeasonStage::Player{.GlobalId = OwnGid, .Name = Name, .Crid = SelfCrid});
    // Put hands back a reference, and the plain pointer kept here owns nothing. The title system
    // has to be fetched before FollowTitles, which ties the collection to the titles worn.
    _module = &_season->Put<Talvor::ZelkTalvorCollection>();
    _titles = Systems::ZelkSystems::Instance->Title();
    _module->FollowTitles(_titles);
    // Started without co_await, so the ticking goes on beside the steps instead of holding them
    // up.
    Run(_season->KeepTicking());
    co_await Off();
    co_await Catalogue();
    co_await Titles();
    co_await Locked();
    co_await WearTitle();
    co_await FramesTab();
    co_await BadgesTab();
    co_await Unlocks();
    co_await World();
    co_await Refusal();
}

// Shows the state without the collection: the server's refusal must leave the window, the title
// tab and the portrait as they are without it. It also injects the title list that the later steps
// build on, so it has to run first.
Routine ZelkW5J67Test::Off()
{
    // The table may have no row for this title; the name and info ids then go out as 0 instead of
    // being read through a null pointer.
    const auto row = Titles::ZelkTitles::Row(Traveller);
    Inject(Net::RawGameEvent{.Msg = TitleMessages::List(Flag, -1,
                                                        {{Flag, 0, 0, Forever},
                                                         {Veteran, 0, 0, Forever},
                                                         {Collector, 0, 0, Forever},
                                                         {Traveller, row ? row->NameId : 0, row ? row->InfoId : 0, AWeek}})});
    Inject(Wears(Flag, -1));
    co_await Frames(1);
    Check(_titles->ListKnown && _titles->Main() == Flag && _titles->Find(Flag)
              && _titles->Find(Flag)->Name().Shown() == "Bayraktar" && _titles->Find(Veteran)
              && _titles->Find(Veteran)->Slot() == 1,
          "orijinal liste: 2001 «Bayraktar» onur (titles.json yedek satırı), 2002 dünya");
    // The request comes first because the refusal is addressed to its id. Catalogue repeats the
    // same exchange with a full reply and so switches the collection on.
    _module->RequestInfo();
    _module->Inject(TalvorProfileMessages::Bare(TalvorCollectionResult::Unavailable, _module->LastRequestId()));
    co_await Open();
    Check(!_module->Enabled() && _win->Win->IsOpen() && !_win->CollectionTabShown(),
          "14950 {1} → KOLEKSİYON sekmesi yok, karakter penceresi eskisi gibi (KARAKTER / UNVAN)");
    Check(!_ui->PlayerFrame->FrameShown() && !_ui->PlayerFrame->BadgeShown() && !(_ui->MenuDot && _ui->MenuDot->Shown()),
          "HUD portresinde çerçeve / rozet yok, C düğmesinde nokta yok");
    _win->Tabs->Select(_win->TabTitle);
    co_await Frames(2);
    Check(_win->TitleShown(0) == "Bayraktar", "UNVAN sekmesi aynen: onur yuvasında «" + _win->TitleShown(0) + "»");
    co_await Shot("00_kapali");
    _win->Tabs->Select(_win->TabCharacter);
    co_await Close();
}

Routine ZelkW5J67Test::Catalogue()
{
    _module->RequestInfo();
    Answer({});
    co_await Open();
    Check(_module->Enabled() && _win->CollectionTabShown(), "14950 {0} → üçüncü sekme KOLEKSİYON göründü");
    // Sent counts since the start, so the number is taken before the tab is shown and the check
    // looks for exactly one more. Loading must still be true here, as the second Answer comes only
    // afterwards.
    const int32_t before = Sent(TalvorCollectionOp::Catalog);
    _win->ShowCollection();
    co_await Frames(1);
    Check(Sent(TalvorCollectionOp::Catalog) == before + 1 && _module->Loading(),
          "sekme seçildi → katalog yeniden soruldu (ilerleme taze)");
    Answer({});
    co_await Frames(2);
}

Routine ZelkW5J67Test::Titles()
{
    Check(_panel->Sub() == _panel->TabTitles && _panel->Category() == "bg", "Unvanlar · Savaş Alanı");
    Check(_panel->CountText() == UI::TalvorCollectionTexts::T("COUNT", 9),
          "«" + _panel->CountText() + "» (4 unvan + 2 çerçeve + 3 rozet)");
    // Pairs of owned and total. In the battlefield category 2001 and 2002 are owned and 2003 is
    // locked, which gives 2 of 3. The season category is empty on purpose of the data, and Locked
    // uses it for the empty page.
    const std::pair<const char*, std::pair<int, int>> counts[] = {
        {"bg", {2, 3}}, {"season", {0, 0}}, {"special", {0, 2}}, {"collection", {1, 2}}};
    for (const auto& [category, count] : counts)
        Check(_panel->CategoryCount(category) == UI::TalvorCollectionTexts::T("CAT_COUNT", count.first, count.second),
              Format("kategori {0}: «{1}»", category, _panel->CategoryCount(category)));
    // Both rows may come back null. The checks test the pointer first, and the messages do so
    // again, since their text is built even when the check fails.
    const auto *const worn = _panel->Row(Flag), *const locked = _panel->Row(2003);
    Check(worn && worn->NameText() == "Bayraktar" && worn->StateText() == UI::TalvorCollectionTexts::T("ST_WORN") && worn->Owned,
          "2001 takılı: «" + (worn ? worn->StateText() : "") + "»");
    Check(locked && !locked->Owned && locked->StateText() == "9 / 25" && locked->CondText() == "25 kez savaş alanında kazan"
              && locked->Bar->MyNode().Active() && locked->NameText() == "Son Çatışma Kahramanı",
          "2003 kilitli: «" + (locked ? locked->CondText() + "» «" + locked->StateText() : "") + "»");
    Check(SeasonStage::Reads(_panel->PreviewName(), "Bayraktar")
              && _panel->PreviewKind() == UI::TalvorCollectionTexts::T("KIND_HONOR", UI::TalvorCollectionTexts::T("CAT_BG"))
              && _panel->RibbonShown() && _panel->PreviewBonus() == UI::TalvorCollectionTexts::T("BONUS_COSMETIC"),
          "önizleme: «" + _panel->PreviewName() + "» · «" + _panel->PreviewKind() + "», onur şeridi");
    Check(_panel->UnequipShown() && _panel->UnequipOn() && !_panel->EquipShown(), "takılı unvan → «Çıkar»");
    // Frame 1 is the default in Owned, so the plain Answer({}) of Catalogue already has it worn.
    Check(_panel->PreviewFrame->FrameShown() && _panel->PreviewFrame->FrameId == 1 && _panel->PlateRingShown(),
          "önizlemede takılı çerçeve + ad levhası halkası");
    CheckTexts("01");
    const auto visual = _titles->Visual;
    visual->Refresh();
    Check(visual->DrawnIcon(SelfCrid) == Flag, Format("baş üstü onur şeridi = unvan_2001 ({0})", visual->DrawnIcon(SelfCrid)));
    co_await Seconds(0.6);
    visual->Refresh();
    CheckHead("01");
    co_await Shot("01_unvanlar");
}

// Walks through the states a title can have on the page: locked with progress, owned for a limited
// time, and a category with nothing in it.
Routine ZelkW5J67Test::Locked()
{
    _panel->SelectCategory("pve");
    co_await Frames(2);
    const auto rows = _panel->Rows();
    // The owned title leads, then the locked one that has come furthest: Hunter stands at 4100 of
    // 10000, or 41 percent. The size is tested first, so the two indexed rows exist when they are
    // read.
    Check(rows.size() == 5 && rows[0].Id == Traveller && rows[1].Id == Hunter && rows[1].StateText() == "4.100 / 10.000"
              && rows[1].CondText() == "10.000 canavar avla" && _panel->Row(254),
          "PvE: açık önce, sonra en çok ilerlemiş, «" + (rows.size() > 1 ? rows[1].StateText() : "") + "»");
    const auto* const timed = _panel->Row(Traveller);
    // A slash would mean the row still shows progress, like 4.100 / 10.000, where an owned title
    // with an end should show the time left.
    Check(timed && timed->Owned && Contains(timed->StateText(), "6") && !Contains(timed->StateText(), "/"),
          "Seyyah açık ve süreli: satırda kalan süre «" + (timed ? timed->StateText() : "") + "»");
    _panel->SelectTitle(Hunter);
    co_await Frames(2);
    Check(SeasonStage::Reads(_panel->PreviewName(), "Usta Avcı")
              && _panel->PreviewCond() == UI::TalvorCollectionTexts::T("COND_LINE", "10.000 canavar avla")
              && _panel->PreviewBarShown() && _panel->PreviewBarText() == "4.100 / 10.000" && !_panel->EquipOn()
              && !_panel->UnequipShown(),
          "kilitli önizleme: «" + _panel->PreviewCond() + "», çubuk «" + _panel->PreviewBarText() + "», «Tak» pasif");
    CheckTexts("02");
    co_await Shot("02_kilitli");
    _panel->SelectTitle(Traveller);
    co_await Frames(2);
    // Only the fixed wording of the remaining-time text is looked for, so the check does not
    // depend on how much time is left.
    Check(Contains(_panel->PreviewCond(), std::string(Base::Trim(UI::TalvorCollectionTexts::T("LEFT", "")))) && _panel->EquipOn(),
          "süreli unvan önizlemesi: «" + Short(_panel->PreviewCond()) + "», «Tak» etkin");
    CheckTexts("02b");
    co_await Shot("02b_sureli");
    _panel->SelectCategory("season");
    co_await Frames(2);
    Check(_panel->EmptyText() == UI::TalvorCollectionTexts::T("EMPTY_SEASON") && _panel->Rows().empty(),
          "Sezon boş: «" + _panel->EmptyText() + "»");
    CheckTexts("03");
    co_await Shot("03_bos");
}

Routine ZelkW5J67Test::WearTitle()
{
    _panel->SelectCategory("bg");
    _panel->SelectTitle(Veteran);
    co_await Frames(2);
    Check(_panel->EquipOn()
              && _panel->PreviewKind() == UI::TalvorCollectionTexts::T("KIND_POLITIC", UI::TalvorCollectionTexts::T("CAT_BG"))
              && _panel->PoliticShown() == "<Savaş Alanı Gazisi>",
          "2002: «Tak» etkin, örnek «" + _panel->PoliticShown() + "»");
    // Counts from here on, so earlier selections do not matter. The two clicks come in the same
    // frame, before an answer can arrive, and the second must be swallowed while the first is
    // pending.
    const Records since(*this);
    _panel->ClickEquipForTest();
    _panel->ClickEquipForTest();
    co_await Frames(1);
    Check(since.Noted("seç 2002") == 1, "«Tak» iki tık → tek orijinal 4383 {0, 1}");
    Check(SeasonStage::Reads(_panel->EquipText(), UI::TalvorCollectionTexts::T("WAIT")) && !_panel->EquipOn(), "«BEKLE…»");
    // The server agrees in two messages: the result of the selection, then the property with both
    // titles. Flag has to be repeated in the second, because the property describes the honour and
    // the world title together.
    Inject(Net::RawGameEvent{.Msg = TitleMessages::Selected(1, 0)});
    Inject(Wears(Flag, Veteran));
    co_await Frames(2);
    Check(_titles->Jh() == Veteran && _panel->Row(Veteran)->StateText() == UI::TalvorCollectionTexts::T("ST_WORN")
              && _panel->UnequipShown(),
          Format("13543 {{0, 1}} → 2002 takılı ({0})", _titles->Jh()));
    const auto visual = _titles->Visual;
    visual->Refresh();
    const std::string over = SeasonStage::Plain(visual->DrawnText(SelfCrid));
    Check(Contains(over, "<Savaş Alanı Gazisi>"), "baş üstü dünya satırı «" + over + "»");
    co_await Frames(2);
    visual->Refresh();
    CheckHead("04");
    co_await Shot("04_unvan_tak");

    _panel->SelectCategory("collection");
    _panel->SelectTitle(Collector);
    co_await Frames(2);
    _panel->ClickEquipForTest();
    // Nothing is injected after this click. The wait outlasts the module's own limit by 0.6
    // seconds, so the timeout has to show by then, with the button usable again and the honour
    // title unchanged. Taking the limit from the module keeps the wait right if the limit changes.
    co_await Seconds(Talvor::ZelkTalvorCollection::AnswerSeconds + 0.6f);
    co_await Frames(1);
    Check(_panel->ResultText() == UI::TalvorCollectionTexts::T("RES_TIMEOUT") && _panel->EquipOn() && _titles->Main() == Flag,
          Format("unvan «Tak» cevapsız (8 sn) → «{0}», düğme yeniden etkin, onur yuvası {1}", _panel->ResultText(),
                 _titles->Main()));
    CheckTexts("04b");
    co_await Shot("04b_cevapsiz");
}

}
