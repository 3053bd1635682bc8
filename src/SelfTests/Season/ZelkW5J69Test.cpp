/*
 * Tests the guide book offline, with the state of the season's features supplied by the test
 * instead of a server. Steps replaces the store, the intro switch and the status function through
 * undo, then runs its parts against one shared window. The status function reads _states, so
 * changing that map changes what the guide believes about a feature. SwitchedOff alters it for a
 * while and puts it back before Shows runs. Intro comes last because it replaces the store and
 * turns the intro switch off and on again.
 */
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Guide/ZelkGuideContent.h"
#include "UI/Guide/ZelkW5GuideHighlight.h"
#include "UI/Guide/ZelkW5GuideIntro.h"
#include "UI/Guide/ZelkW5GuideStage.h"
#include "UI/Guide/ZelkW5GuideTargets.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/Guide/ZelkW5GuideWin.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Window.h"

#include <map>

namespace Zelk::SelfTests {

using Base::Contains;
using Base::Format;
using Engine::Key;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Talvor::TalvorAvail;
using UI::GuideFeature;
namespace Content = UI::ZelkGuideContent;
namespace Targets = UI::ZelkW5GuideTargets;

/// The guide book: every page, its demos, the search, what the server has switched off, and what its buttons point at.
class ZelkW5J69Test final : public Scenario {
    Routine Steps() override;
    Routine OpenByRadar();
    Routine EveryPage();
    Routine Demos();
    Routine Search();
    Routine SwitchedOff();
    Routine Shows();
    Routine Intro();

    void Switch(TalvorAvail state);    // all features of the season
    void CheckPage(const UI::GuidePage& page);

    // Read by the function that Steps() installs as Content::Status; a new value counts from the
    // guide's next question on.
    std::map<GuideFeature, TalvorAvail> _states;
    Ref<UI::ZelkW5GuideUi> _ui;
    Ref<UI::ZelkW5GuideWin> _win;
};

namespace {

const Scenario::Entry<ZelkW5J69Test> w5J69Test({.Switch = "-zelkW5J69Test",
                                                .Tag = "[W5-J69]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Place = {454, 763},
                                                          .Name = "Gülşığın",
                                                          .Crid = 2129422593,
                                                          .GlobalId = 900691,
                                                          .CameraDistance = 18,
                                                          .Detail = "çevrimdışı J69 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j69_",
                                                .Folder = "j69_ekran",
                                                .CountsGlyphs = true});

constexpr GuideFeature Features[] = {GuideFeature::Events,     GuideFeature::LastStand, GuideFeature::Tasks, GuideFeature::Corps,
                                     GuideFeature::Collection, GuideFeature::Season,    GuideFeature::Plat};

// Reduced to plain text, because the texts it is compared with go through the same reduction or
// come as plain list rows.
std::string OffText() { return SeasonStage::Plain(UI::ZelkUiText::T("W5.REHBER.OFF")); }

}

void ZelkW5J69Test::Switch(TalvorAvail state)
{
    for (const GuideFeature feature : Features)
        _states[feature] = state;
}

Routine ZelkW5J69Test::Steps()
{
    undo.Set(UI::ZelkW5GuideUi::IntroAuto, false);
    undo.Set(UI::ZelkW5GuideUi::Store, std::make_shared<UI::ZelkGuideMemoryStore>());
    undo.Set(UI::ZelkW5GuideWin::SiteOpenForReal, false);
    UI::ZelkW5GuideUi::UseTestIntroSwitch(true);
    undo.Later([] { UI::ZelkW5GuideUi::UseTestIntroSwitch({}); });
    // Filled before the function below is installed, since that one reads the map with operator[],
    // which would insert a default state for a missing feature.
    Switch(TalvorAvail::Enabled);
    // None is answered before the map is touched: pages without a feature count as enabled even
    // while SwitchedOff() has features disabled.
    undo.Set(Content::Status,
             [this](GuideFeature feature) { return feature == GuideFeature::None ? TalvorAvail::Enabled : _states[feature]; });
    co_await Await([] { return UI::ZelkW5GuideUi::Instance && UI::HudPlaces::Instance; }, 8);
    co_await Seconds(1);
    _ui = UI::ZelkW5GuideUi::Instance;
    _win = _ui ? _ui->Win : nullptr;
    // _win is tested first; it is null when the interface did not come up, and _ui is then not
    // read.
    Check(_win && _ui->Intro, "J69 arayüzü kuruldu (rehber penceresi, tanıtım)");
    if (!_win)
        co_return;
    co_await OpenByRadar();
    co_await EveryPage();
    co_await Demos();
    co_await Search();
    co_await SwitchedOff();
    co_await Shows();
    co_await Intro();
}

Routine ZelkW5J69Test::OpenByRadar()
{
    const auto& errors = Content::Current().Errors;
    Check(errors.empty(), Format("içerik hatasız ({0})", errors.size()) + Judges::Named(errors));
    const auto hud = UI::ZelkW5HudRadar::Instance;
    const auto button = hud->RadarButtonRect("Rehber");
    // The season's button is hidden here, so the arc must hold 7 buttons; Shows() allows for the
    // same hidden button.
    Check(button && button->MyNode().Active() && hud->RadarButtonCount() == 7,
          Format("radar «Rehber» düğmesi; yay 7 düğme («Sezon» gizli) ({0})", hud->RadarButtonCount()));
    co_await Frames(1);
    // With the intro switch on and a fresh store there must be something new to count. Intro()
    // checks the opposite: an equally fresh store with the switch off gives 0.
    Check(_ui->RadarDot && _ui->NewCount > 0 && _ui->RadarDot->Count == _ui->NewCount,
          Format("YENİ sayısı radar noktasında ({0})", _ui->NewCount));
    Check(Content::Key("HELP1") == "H", "kısayol HELP1 = «" + Content::Key("HELP1") + "»");
    co_await Shot("00_radar");
    co_await Hands::Click(button);
    co_await Seconds(0.5);
    const auto stage = _win->Stage;
    Check(_win->IsShown() && _win->Page && _win->Page->Id == "launcher", "radar düğmesi açtı: «" + _win->TitleText() + "»");
    Check(SeasonStage::Reads(_win->CaptionText(), "Başlarken") && stage->HasDemo() && stage->StepCount() == 3,
          Format("bölüm «{0}», gösterim {1} ({2} adım)", _win->CaptionText(), stage->Anim, stage->StepCount()));
    // Steps count from 0, so this halts in the middle of the second one, whose text is Steps.at(1)
    // below.
    stage->Seek(1, 0.5f);
    co_await Frames(1);
    // Both sides are brought to bare text before they are compared: the caption loses its markup,
    // and the page's source text is turned into what it shows and trimmed.
    Check(SeasonStage::Plain(stage->Caption()) == std::string(Base::Trim(Content::Rich(_win->Page->Steps.at(1)).Shown())),
          "adım yazısı: «" + SeasonStage::Plain(stage->Caption()) + "»");
    co_await Shot("01_acildi");
}

// Judges the page that the window shows at the moment, so the caller must have opened it and let a
// frame pass. Faults are collected by name and reported in one check, so a page with three faults
// still gives one line that lists the three.
void ZelkW5J69Test::CheckPage(const UI::GuidePage& page)
{
    const auto stage = _win->Stage;
    // A page without an animation must show its still picture and no demo. One with an animation
    // needs as many demo steps as it has written steps: three texts with a demo of two steps is a
    // fault.
    const bool picture = page.Anim.empty() ? !stage->HasDemo() && stage->StillShown()
                                           : stage->HasDemo() && size_t(stage->StepCount()) == page.Steps.size();
    std::vector<std::string> faults = Judges::TextsIn(*_win->Win->Rect()).Faults;
    if (!picture)
        faults.push_back("gösterim");
    // Equality is the fault here: the button is shown although the page names no target, or it is
    // missing although the page names one.
    if (_win->ShowShown() == page.Show.empty())
        faults.push_back("Göster");
    // A page may take its site entry from its section, so the button is wrong when shown with both
    // empty or hidden with either one filled. Without a site address the button is not judged.
    if (!Content::SiteUrl().empty() && _win->SiteShown() == (page.Site.empty() && page.Section->Site.empty()))
        faults.push_back("Sitede oku");
    if (!SeasonStage::Reads(_win->TitleText(), page.Title))
        faults.push_back("başlık");
    // Counted in UTF-16 units after the markup is gone: a body of 20 units is a fault, one of 21
    // passes.
    if (Base::Utf16Length(SeasonStage::Plain(_win->BodyText())) <= 20)
        faults.push_back("metin");
    Check(faults.empty(), page.ToString() + ": «" + page.Title + "» gösterim " + (page.Anim.empty() ? "durgun" : page.Anim)
                              + Judges::Named(faults));
}

// Opens the visible pages one after another in the shared window, moves the demo to a telling
// moment and passes the page to CheckPage().
Routine ZelkW5J69Test::EveryPage()
{
    int number = 0;
    for (const UI::GuideSection& section : Content::Current().Sections) {
        // Counts sections from 1 for the picture names, so that the files sort in the order of the
        // book.
        number++;
        for (const UI::GuidePage* const page : Content::VisiblePages(&section)) {
            _win->ShowPage(page);
            co_await Frames(1);
            // Prefers the second step but stays within the demo: with one step min(0, 1) gives 0,
            // with three steps min(2, 1) gives 1.
            if (_win->Stage->HasDemo())
                _win->Stage->Seek(std::min(_win->Stage->StepCount() - 1, 1), 0.6f);
            co_await Frames(1);
            CheckPage(*page);
            // Compared by address, so one picture is taken per section; a section whose first page
            // is not visible gets none.
            if (page == &section.Pages[0])
                co_await Shot(Format("b{0:00}_{1}", number, section.Id));
        }
    }
}

// Goes through chosen demos step by step, then lets one run without help.
Routine ZelkW5J69Test::Demos()
{
    const auto stage = _win->Stage;
    for (const char* const id : {"rehber", "merkez", "saldiri", "zafer-bayragi", "kaleler", "koleksiyon-sekme", "sezon-karti",
                                 "sezon-siralama", "tuslar"}) {
        _win->ShowPage(std::string_view(id));
        co_await Frames(1);
        Check(_win->Page && _win->Page->Id == id && stage->StepCount() > 0, Format("gösterim: {0}", id));
        for (int32_t step = 0; step < stage->StepCount(); step++) {
            // Stops at 0.8 of the step, late enough for the picture to show most of its movement.
            stage->Seek(step, 0.8f);
            co_await Frames(1);
            const std::string caption = SeasonStage::Plain(stage->Caption());
            Check(stage->Step() == step && !caption.empty(), Format("{0} adım {1}: «{2}»", id, step + 1, caption));
            // The picture is named after the animation and not the page, with the step counted
            // from 1.
            co_await Shot(Format("k_{0}_{1}", stage->Anim, step + 1));
        }
    }
    _win->ShowPage(std::string_view("merkez"));
    // Nothing moves the demo during the next 3.2 seconds, so a step above 0 shows that it advances
    // by itself.
    stage->Jump(0);
    co_await Seconds(3.2);
    Check(stage->Step() > 0, Format("gösterim kendiliğinden ilerliyor (adım {0})", stage->Step() + 1));
}

Routine ZelkW5J69Test::Search()
{
    // Typed without Turkish letters on purpose of the check: the search has to find the siege page
    // first all the same.
    _win->SetQuery("kusatma");
    co_await Seconds(0.2);
    // The empty test stands first because Hits[0] is read right after it; the message guards its
    // own access in the same way.
    Check(
        !_win->Hits.empty() && _win->Hits[0].Page->Id == "kaleler" && size_t(_win->RowCount()) == _win->Hits.size(),
        Format("arama «kusatma»: {0} sonuç, ilk «{1}»", _win->Hits.size(), _win->Hits.empty() ? "" : _win->Hits[0].Page->Title));
    _win->ClickRow(0);
    co_await Frames(1);
    Check(_win->Page && _win->Page->Id == "kaleler", "sonuca tıklayınca sayfa açıldı");
    co_await Shot("20_arama");
    _win->SetQuery("qqzz");
    co_await Seconds(0.2);
    // The text for no result must repeat what was typed, so the query is looked for in it.
    Check(_win->Hits.empty() && _win->EmptyShown() && Contains(SeasonStage::Plain(_win->EmptyText()), "qqzz"),
          "sonuç yok: «" + _win->EmptyText() + "»");
    co_await Shot("21_arama_yok");
    // Ends the search before the next part opens a page by its id.
    _win->SetQuery("");
    co_await Frames(1);
    _win->ShowPage(std::string_view("tuslar"));
    co_await Frames(2);
    const auto rows = Content::KeyRows();
    const auto has = [&](std::string_view binding, std::string_view key) {
        return std::ranges::any_of(rows, [&](const auto& row) { return row.Binding == binding && row.Key == key; });
    };
    // The window must draw as many rows as the content supplies, and two known bindings are
    // checked by value, so a table of the right length with wrong keys still fails.
    Check(size_t(_win->KeyRowsShown()) == rows.size() && has("HELP1", "H") && has("ITEM1", "B"),
          Format("tuş tablosu {0} satır (H rehber, B çanta)", _win->KeyRowsShown()));
    co_await Shot("22_kisayollar");
}

Routine ZelkW5J69Test::SwitchedOff()
{
    // Three of the seven features go off and the others stay on, so the guide has to tell them
    // apart.
    for (const GuideFeature feature : {GuideFeature::Season, GuideFeature::Events, GuideFeature::LastStand})
        _states[feature] = TalvorAvail::Disabled;
    _win->ShowPage(std::string_view("sezon-karti"));
    co_await Frames(2);
    const bool hasSite = !Content::SiteUrl().empty();
    // The notice must open the body, not just occur in it. The site button is demanded only where
    // a site address was given.
    Check(SeasonStage::Plain(_win->BodyText()).starts_with(OffText()) && !_win->ShowShown() && (!hasSite || _win->SiteShown()),
          "kapalı özellik: «Bu sunucuda henüz açık değil», Göster yok, Sitede oku var");
    Check(std::ranges::any_of(_win->ListRows(), [](const std::string& row) { return Contains(row, OffText()); }),
          "listede kapalı etiketi");
    // Rows for a disabled feature must be gone from the key table, not merely marked.
    Check(std::ranges::none_of(Content::KeyRows(),
                               [](const auto& row) { return row.Binding == "TalvorSeason1" || row.Binding == "TalvorEvents1"; }),
          "kapalıyken L / U satırı yok");
    // The notice makes the texts longer than in EveryPage(), so the window is searched for cut
    // texts again.
    const auto cut = Judges::TextsIn(*_win->Win->Rect()).Faults;
    Check(cut.empty(), "kapalı görünümde kesik / taşan yok" + Judges::Named(cut));
    co_await Shot("23_kapali");
    if (hasSite) {
        _win->ClickSite();
        co_await Frames(1);
        // SiteOpenForReal is false, so the click leaves its address in LastSiteUrl. The text fixes
        // both the base and the page's anchor: a run with another base address needs another
        // expected value.
        Check(UI::ZelkW5GuideWin::LastSiteUrl == "https://site.invalid/rehber#rehber-sezon-karti",
              "Sitede oku: " + UI::ZelkW5GuideWin::LastSiteUrl);
    } else {
        Skip("Sitede oku", "-zelkGuideUrl verilmedi");
    }
    // Shows() presses show buttons of season pages, and a disabled feature has none.
    Switch(TalvorAvail::Enabled);
}

Routine ZelkW5J69Test::Shows()
{
    using Balloon = UI::ZelkW5GuideBalloon;
    _win->ShowPage(std::string_view("rehber"));
    co_await Frames(1);
    _win->ClickShow();
    co_await Seconds(0.6);
    // The guide must step aside, and the highlight must lie on the very rectangle the radar
    // reports for its button, not just on one with the same name.
    Check(!_win->IsShown() && Targets::LastResult == "vurgu"
              && Targets::LastRect == UI::ZelkW5HudRadar::Instance->RadarButtonRect("Rehber") && UI::ZelkW5GuideHighlight::Current
              && UI::ZelkW5GuideHighlight::Current->Shown() && Balloon::Other && Balloon::Other->IsShown(),
          "Göster «radar.Rehber»: " + Targets::LastResult + ", balon «" + (Balloon::Other ? Balloon::Other->Text() : "") + "»");
    co_await Shot("24_goster_hud");
    // Cleared so that this balloon does not stay over the next target and its picture.
    Balloon::HideOther();
    // Walks Pages and not VisiblePages, so targets of pages that are hidden at the moment are
    // resolved too.
    for (const UI::GuideSection& section : Content::Current().Sections)
        for (const UI::GuidePage& page : section.Pages) {
            if (page.Show.empty())
                continue;
            const auto target = Targets::Rect(page.Show);
            // A target may be missing only if its name starts with "pencere.sezon", because the
            // season's button is hidden in this world.
            Check(target || page.Show.starts_with("pencere.sezon"),
                  "Göster hedefi " + page.Show + " → " + (target ? target->MyNode().Name : "sezon düğmesi gizli"));
        }
    _ui->Open("koleksiyon-sekme");
    co_await Seconds(0.4);
    _win->ClickShow();
    co_await Seconds(0.6);
    // Two outcomes are right: the window opens, or the guide falls back to highlighting the menu
    // button. A highlight on something else fails.
    Check(Targets::LastResult == "pencere"
              || (Targets::LastResult == "vurgu" && Targets::LastRect && Targets::LastRect->MyNode().Name == "Menu_BN_FUNC_0"),
          "Göster «pencere.koleksiyon»: " + Targets::LastResult);
    co_await Shot("25_goster_yedek");
    Balloon::HideOther();
}

Routine ZelkW5J69Test::Intro()
{
    using Ui = UI::ZelkW5GuideUi;
    // The store from Steps() is still unmarked, since no earlier part has shown the intro.
    Check(Content::IntroDue(Ui::Store.get(), Ui::IntroOn()), "tanıtım ilk kez gösterilecek");
    _ui->ShowIntro();
    co_await Seconds(0.6);
    // IntroDue gets true for the switch, so its false answer shows that the store has recorded the
    // intro.
    Check(_ui->Intro->IsShown() && !Content::IntroDue(Ui::Store.get(), true) && _ui->RadarPulse->MyNode().Active(),
          "tanıtım açıldı, bir daha gösterilmez, radar düğmesi nabız");
    const auto cut = Judges::TextsIn(*_ui->Intro->Win->Rect()).Faults;
    Check(cut.empty(), "tanıtımda kesik metin yok" + Judges::Named(cut));
    _ui->Intro->Stage->Seek(0, 0.75f);
    co_await Frames(1);
    co_await Shot("26_tanitim");
    _ui->Intro->Close();
    co_await Seconds(0.4);
    Ui::UseTestIntroSwitch(false);
    // A fresh store would make the intro due again, so the false answer below can be put down to
    // the switch alone.
    Ui::Store = std::make_shared<UI::ZelkGuideMemoryStore>();
    co_await Frames(1);
    Check(!Content::IntroDue(Ui::Store.get(), Ui::IntroOn()) && _ui->NewCount == 0, "anahtar kapalı: tanıtım yok, YENİ sayısı 0");
    _ui->Open();
    co_await Seconds(0.4);
    Check(!_win->IntroSwitchOn(), "pencerede anahtar kapalı görünüyor");
    co_await Shot("27_tanitim_kapali");
    _win->ClickIntroSwitch();
    co_await Frames(1);
    // Both sides are checked: what the window draws, and the setting that other code asks for.
    Check(_win->IntroSwitchOn() && Ui::IntroOn(), "anahtar yeniden açıldı");
    co_await Hands::Press(Key::Escape);
    co_await Seconds(0.5);
    Check(!_win->IsShown(), "ESC kapattı");
    co_await Shot("28_esc");
}

}
