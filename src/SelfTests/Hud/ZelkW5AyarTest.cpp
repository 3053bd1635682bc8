/*
 * Walks through the settings window as a player would and compares, after each move, what the
 * window shows with what the settings and their file hold. Steps runs the parts in a fixed order,
 * and later parts build on what earlier ones leave behind: a box still pending, a value already
 * applied, a window closed. Most edits wait inside the window until the apply or confirm button is
 * clicked, while music takes effect at once. The parts share the window in _ui, the hook counter
 * in _flagCalls and the settings file, so moving one part changes what the next one finds.
 */
#include "SelfTests/Hud/ZelkW5AyarTest.h"

#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Base/Turkish.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/EscWinner.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Activity/ZelkW5AutoCure.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <filesystem>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Key;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Label;
namespace Settings = Settings::ZelkSettings;
namespace KeyBindings = Zelk::Settings::ZelkKeyBindings;

namespace {

// Names the settings file this run may write to; without a value for it Steps fails before it
// touches anything.
constexpr const char* FileArgument = "-zelkSettings";

const Scenario::Entry<ZelkW5AyarTest> w5AyarTest({.Switch = "-zelkW5AyarTest",
                                                  .Tag = "[W5-AYAR-TEST]",
                                                  .Kind = ScenarioKind::Offline,
                                                  .World = {.Place = {454, 763}, .Crid = 7, .Detail = "çevrimdışı ayar testi"},
                                                  .Form = ReportForm::Lines,
                                                  .Files = "ui_ayar_",
                                                  .FilesNameLanguage = true,
                                                  .Folder = "b_ayar",
                                                  .CountsGlyphs = true});

// Longer than the single frame Click waits. It follows moves that open or close a window, so that
// the checks after it see the window settled.
Routine Pause() { co_await Seconds(0.4f); }

}

// The order is part of the test. Waiting leaves box 1 pending and Personal expects it on; Personal
// applies it and DefaultsAndEscape expects it kept; DefaultsAndEscape closes the window and Keys
// opens it again.
Routine ZelkW5AyarTest::Steps()
{
    const std::string file = Engine::Application::Argument(FileArgument);
    if (file.empty())
        co_return Fail(
            "-zelkSettings <geçici dosya> verilmedi — test hiçbir dosyaya dokunmadan durdu (gerçek ayar dosyası korunur)");
    // Both paths are made canonical before they are compared, so a relative argument still equals
    // the full path of the same file. The weak form also accepts a file that does not exist yet.
    Check(std::filesystem::weakly_canonical(file) == std::filesystem::weakly_canonical(Settings::FilePath()),
          "ayar dosyası test kopyası: " + Settings::FilePath());
    // The lambda holds this while the hook is static, so it is set through undo rather than
    // assigned directly. It has to stand before the first check in OpenByMenu, which needs a count
    // that began at zero.
    undo.Set(Window::FlagsHook, [this] { _flagCalls++; });
    // The wait can also end by its limit of 6 seconds, so the same three conditions are tested
    // again below before anything is dereferenced.
    co_await Await([this] { return Window::Instance && UI::ZelkW5SystemMenuUi::Instance && client->ui->Settings; }, 6);
    _ui = Window::Instance;
    if (!_ui || !UI::ZelkW5SystemMenuUi::Instance || !client->ui->Settings)
        co_return Fail("W5 ayarlar + eski pencere kancaları (SkinShow / SkinOpen / SkinHitPanels) yok");
    // Opening and closing still go through the old settings object, and these hooks tie the W5
    // window to it. OpenByMenu and Reopen depend on that tie.
    const auto& legacy = *client->ui->Settings;
    Check(legacy.SkinShow && legacy.SkinOpen && legacy.SkinHitPanels,
          "W5 ayarlar + eski pencere kancaları (SkinShow / SkinOpen / SkinHitPanels)");
    co_await Seconds(1);
    co_await OpenByMenu();
    co_await Quality();
    co_await Waiting();
    co_await Personal();
    co_await HudNumbers();
    co_await DefaultsAndEscape();
    co_await Keys();
}

// The button is looked up by name at each click, and one frame passes so that the window can react
// before the caller checks. The name comes by value because a coroutine keeps its parameters in
// its own frame, where they stay valid across the waits.
Routine ZelkW5AyarTest::Click(std::string button) const
{
    co_await Hands::Click(_ui->ButtonNamed(button));
    co_await Frames(1);
}

// Toggle works both ways, so the window must be closed when this is called: Waiting calls it after
// the close button, Keys after ESC.
Routine ZelkW5AyarTest::Reopen() const
{
    client->ui->Settings->Toggle();
    co_await Pause();
}

// Adds its own size test to the faults the judge finds and reports them together, so that one
// failed check names each bad label.
void ZelkW5AyarTest::CheckTexts(const std::string& what)
{
    constexpr float smallest = 8.5f;
    auto faults = Judges::TextsIn(*_ui->WindowRect()).Faults;
    // The size test covers labels that are seen and lie under a scroll view. A size of exactly 8.5
    // passes, 8.4 is a fault.
    for (const auto& label : _ui->WindowRect()->MyNode().All<Label>())
        if (Judges::IsSeen(*label) && label->MyNode().FindAbove<Engine::Ui::ScrollView>() && label->FontSizeInUse() < smallest)
            faults.push_back(label->MyNode().Name + "(küçük)");
    Check(faults.empty(), what + ": yazılar pencere içinde, ipucusuz kesik yok" + Judges::Named(faults));
}

// A missing node or label gives an empty string instead of a crash. Callers must therefore test
// for empty as well, or a missing label would equal a missing game text.
std::string ZelkW5AyarTest::LabelOn(int32_t tab, std::string_view name) const
{
    const auto node = _ui->Page(tab)->MyNode().FindDeep(name);
    const auto label = node ? node->FindBelow<Label>(true) : nullptr;
    return label ? Judges::Shown(*label) : "";
}

void ZelkW5AyarTest::CheckBoxes(std::vector<std::pair<int32_t, bool>> wanted, const std::string& text)
{
    std::vector<std::string> wrong;
    // The message names the state that was found, not the one wanted: a box wanted on but found
    // off is listed as "kapalı". Boxes that match add nothing, and an empty list passes.
    for (const auto& [number, on] : wanted)
        if (_ui->BoxOn(number) != on)
            wrong.push_back(Format("{0} {1} {2}", number, Window::BoxKey(number), on ? "kapalı" : "açık"));
    Check(wrong.empty(), text + Judges::Named(wrong));
}

// ---- view

Routine ZelkW5AyarTest::OpenByMenu()
{
    // This holds only before the first apply, since Personal later makes the hook fire on purpose.
    Check(_flagCalls == 0, Format("KARAR 6 (orijinal): dünyaya girişte kişisel bayrak gönderilmedi ({0})", _flagCalls));
    const auto menu = UI::ZelkW5SystemMenuUi::Instance;
    client->ui->SystemMenu->Toggle();
    co_await Pause();
    co_await Hands::Click(menu->ButtonNamed("BN_SheZhi"));
    co_await Pause();
    const auto window = _ui->WindowRect();
    // The old settings object must count as open while its own panel node is inactive: it keeps
    // the open state, and the W5 window is what the player sees.
    Check(_ui->Open() && client->ui->Settings->Open() && !client->ui->Settings->Win->MyNode().Active() && !menu->Open(),
          "ESC menüsü «Oyun ayarları» → W5 ayarlar açıldı, eski panel gizli, menü kapandı");
    // The size must match exactly; the position may lie less than one unit away from the centre.
    Check(window->Size() == Window::M::Win && window->Position().Length() < 1, "AY.1 (U2 kit v2: boy M) ortada");
    Check(_ui->Tab == Window::TabView, "KARAR 1: açılış «Görüntü» sekmesi");
    std::vector<std::string> wrong;
    for (const char* name : {"Sekme0", "Sekme1", "Sekme2", "BN_DEFAULT", "BN_SAVE", "BN_EXIT"}) {
        const auto button = _ui->ButtonNamed(name);
        const auto label = button ? button->MyNode().FindBelow<Label>() : nullptr;
        const auto picture = button ? button->MyNode().FindDeep("Yazi") : nullptr;
        const auto image = picture ? picture->Find<Engine::Ui::Image>() : nullptr;
        // A missing button or label counts as wrong, but a missing "Yazi" node does not. That node
        // is a fault only when it still has an enabled image with a sprite, which would draw a
        // picture of the text beside the label.
        if (!label || Judges::Shown(*label).empty() || (image && image->Enabled() && image->Sprite()))
            wrong.emplace_back(name);
    }
    Check(wrong.empty(),
          "AY.2 / 4-6: sekme ve düğme yazıları W5 metin, pikselli resim yok (Görüntü / Kişisel / Ayarlar / Varsayılan / Uygula / "
          "Onayla)"
              + Judges::Named(wrong));
    const std::string title = Judges::Shown(*window->MyNode().Find<UI::ZelkW5Window>()->TitleText);
    // In the pseudo language the title cannot be compared with the game text, so it just has to
    // show something. Otherwise both sides are raised by Turkish rules, where i becomes İ and ı
    // becomes I; plain upper case would mix the two up.
    Check(UI::ZelkUiText::Pseudo() ? !title.empty() : Base::Turkish::ToUpper(title) == Base::Turkish::ToUpper(Window::Tx(2096)),
          "başlık W5.WIN.AYARLAR = TxtRes 2096 «" + title + "»");
    constexpr std::pair<const char*, uint32_t> captions[] = {{"Cozunurluk", 9491},  {"Parlaklik", 18241}, {"Goris", 4916},
                                                             {"GorusAcisi", 35504}, {"Muzik", 2121},      {"SesAyari", 4924}};
    // The game text is tested for empty first, because LabelOn also gives an empty string for a
    // node it cannot find, and the two would count as equal.
    for (const auto& [name, text] : captions)
        if (Window::Tx(text).empty() || LabelOn(Window::TabView, name) != Window::Tx(text))
            wrong.push_back(Format("{0} «{1}»", name, LabelOn(Window::TabView, name)));
    Check(wrong.empty(), "AY.8-26 satır başlıkları TxtRes (9491 / 18241 / 4916 / 35504 / 2121 / 4924)" + Judges::Named(wrong));
    co_await Shot("goruntu");
    CheckTexts("Görüntü");
}

/// A preset hides the details; a detail of its own makes it the player's own choice.
Routine ZelkW5AyarTest::Quality()
{
    // The lambda needs its name: a coroutine made from a lambda reaches its captures through the
    // lambda object, so that object must live until the routine has ended.
    const auto choose = [this](int32_t quality) -> Routine {
        _ui->UserQuality(quality);
        co_await Frames(1);
    };
    co_await choose(Window::Low);
    Check(_ui->Quality == Window::Low && !_ui->AdvancedShown() && _ui->Val(Window::TabView, "r_GrafikKademe") == 0
              && _ui->Val(Window::TabView, "r_ShadowLevel") == 0,
          "«Düşük» → kademe 0 + düşük listeler (bekleyen), gelişmiş blok gizli");
    // Read while the advanced block is hidden, as the base for the shift measured next.
    const float sound = _ui->SoundY();
    co_await choose(Window::Custom);
    // The difference is the room the advanced block takes. With the sound block at 300 before,
    // anything between 388.5 and 389.5 passes.
    Check(_ui->Quality == Window::Custom && _ui->AdvancedShown() && std::abs(_ui->SoundY() - sound - 89) < 0.5f,
          Format("«Varsayılan» (özel) → gelişmiş blok görünür, ses bloğu 89 px aşağıda ({0} → {1})", sound, _ui->SoundY()));
    co_await Shot("goruntu_ozel");
    CheckTexts("Görüntü özel");

    constexpr float apart = 6;    // units of the window
    // The rectangles below are read at once, with no frame in between, so the canvases are brought
    // up to date here.
    Engine::Ui::Canvas::UpdateAll();
    const auto ink = [this](const char* name) {
        return Judges::InkOnScreen(*_ui->Page(Window::TabView)->MyNode().FindDeep(name)->FindBelow<Label>(true));
    };
    // Screen pixels for one unit of the window, which keeps the limit independent of the
    // resolution. If the window is drawn at twice its own width, unit is 2, and a distance of 14
    // pixels becomes a gap of 7, just over the limit of 6.
    const float unit = Judges::ScreenRect(_ui->WindowRect()).Width / Window::M::Win.X;
    const float gap = (ink("Katilimcilar").X - ink("KisiSayisi").Right()) / unit;
    Check(gap > apart,
          Format("QA P2: «{0}» değeri «Katılımcılar»dan ayrık ({1:0} px)", LabelOn(Window::TabView, "KisiSayisi"), gap));

    // Going through medium first fills the lists with its values, so custom starts out equal to
    // that preset and the particle level is the one difference made below.
    co_await choose(Window::Medium);
    co_await choose(Window::Custom);
    _ui->UserSet("r_ParticleLevel", 2);
    co_await Frames(1);
    Check(_ui->Quality == Window::Custom, "özel kipte bir liste hazır değerden ayrılınca radyo «Varsayılan» (özel) kalır");
    // With 1 the list is back at the value of the medium preset, and the window is expected to
    // leave custom by itself and hide the block again.
    _ui->UserSet("r_ParticleLevel", 1);
    co_await Frames(1);
    Check(_ui->Quality == Window::Medium && !_ui->AdvancedShown(),
          Format("listeler yine «Aktif» hazır değerine uyunca radyo kendiliğinden «Aktif» ({0})", _ui->Quality));
}

/// Music counts at once, all else waits: "×" forgets it, "apply" writes the tab that is seen.
Routine ZelkW5AyarTest::Waiting()
{
    const float range = Settings::VisibleRange();
    constexpr float music = 33, far = 200;
    // Music takes effect without apply, so closing the window does not bring it back. Its old
    // value is handed to undo before the edit.
    undo.Setting(Settings::KMusicVolume, Settings::MusicVolume());
    _ui->UserSet(Settings::KMusicVolume, music);
    _ui->UserSet(Settings::KVisibleRange, far);
    co_await Frames(1);
    // Pending shows here as a difference: the window already gives 200 for the range while the
    // settings still hold the old value.
    Check(Settings::MusicVolume() == music && Settings::VisibleRange() == range
              && _ui->Val(Window::TabView, Settings::KVisibleRange) == far,
          "AY.68 müzik canlı uygulandı; görüş Uygula'yı bekliyor");
    // The box is changed on the personal tab, and then the view tab is shown again. Closing must
    // therefore drop pending edits on the tab out of sight too.
    co_await Click("Sekme1");
    _ui->UserBox(1);
    _ui->ShowTab(Window::TabView);
    co_await Hands::Click(_ui->WindowRect()->MyNode().Find<UI::ZelkW5Window>()->CloseButton);
    co_await Pause();
    Check(!_ui->Open() && Settings::VisibleRange() == range && Settings::MusicVolume() == music
              && !Settings::GetBool("ui_RejectSwap"),
          "AY.3 X → kaydetmeden kapandı (görüş / kutu bekleyenleri gitti, canlı müzik kaldı)");
    co_await Reopen();
    Check(_ui->Open() && _ui->Tab == Window::TabView && !_ui->HasPending(Window::TabView)
              && !_ui->HasPending(Window::TabPersonal),
          "yeniden açılış: «Görüntü», bekleyen yok (değerler yeniden okundu)");

    // Both tabs get a pending edit again, since closing dropped the earlier ones. Apply is then
    // clicked on the view tab, and the box must go on waiting for Personal to apply it.
    _ui->UserSet(Settings::KVisibleRange, far);
    _ui->ShowTab(Window::TabPersonal);
    _ui->UserBox(1);
    _ui->ShowTab(Window::TabView);
    co_await Click("BN_SAVE");
    Check(Settings::VisibleRange() == far && !Settings::GetBool("ui_RejectSwap") && _ui->HasPending(Window::TabPersonal)
              && _ui->Open() && Base::Contains(Base::Files::ReadText(Settings::FilePath()), Settings::KVisibleRange),
          "KARAR 5: «Uygula» yalnız görünen sekmeyi uyguladı (görüş yazıldı, Kişisel bekliyor), açık kaldı, dosyaya yazıldı "
          "(sapma)");
}

// ---- personal

Routine ZelkW5AyarTest::Personal()
{
    // Box numbers as the window counts them. The enum is unscoped so that they can be passed where
    // an int32_t is expected.
    enum : int32_t { Trade = 1, OthersHidden = 2, Exp = 8, Ping = 13 };
    co_await Click("Sekme1");
    constexpr std::pair<const char*, uint32_t> labels[] = {{"LABEL_01", 5242}, {"LABEL_03", 15369}, {"LABEL_18", 81129}};
    std::vector<std::string> wrong;
    // Equality with the game text is not enough: two empty strings would be equal, and an
    // ampersand standing in the game text itself would slip through.
    for (const auto& [name, text] : labels)
        if (const std::string shown = LabelOn(Window::TabPersonal, name);
            shown.empty() || shown != Window::Tx(text) || Base::Contains(shown, "&"))
            wrong.push_back(Format("{0} «{1}»", name, shown));
    Check(wrong.empty(), "KARAR 3: etiketler TxtRes aynen («" + LabelOn(Window::TabPersonal, "LABEL_03") + "», «"
                             + Short(LabelOn(Window::TabPersonal, "LABEL_18"), 18) + "»)" + Judges::Named(wrong));
    CheckBoxes(
        {{14, false}, {12, false}, {17, false}, {4, false}, {3, false}, {5, false}, {18, true}},
        "KARAR 7: ilk değerler TR GameOption.cfg (potansiyel / canavar HP / kendi HP gizli, takip açık, adlar görünür, ret yok)");
    // Box 1 is on because Waiting changed it and applied only the view tab. The picture is
    // compared only while the skin is on.
    Check(_ui->BoxOn(Trade)
              && (!UI::ZelkW5Skin::On() || _ui->BoxImages.at(Trade)->ShownSprite() == UI::ZelkW5Skin::S("anahtar_acik")),
          "kutu 1 açık (bekleyen) = ticaret reddi; U2 kit v2: kit anahtar açık");
    Check(!_ui->BoxOn(OthersHidden), "öbür oyuncular kutusu gerçek durumu gösterir (görünürler)");
    // The ping box must stand on a key that the settings know and that is no session key, or apply
    // could not keep it. The keys for other players and for FPS are expected to last for this
    // session only.
    Check(Window::BoxKey(Ping) == "ui_ShowPing" && !Window::IsSessionKey("ui_ShowPing") && Settings::Find("ui_ShowPing")
              && _ui->BoxOn(Ping) == Settings::GetBool("ui_ShowPing") && Window::IsSessionKey("bRenderOtherPlayer")
              && Window::IsSessionKey("bShowFps"),
          "PING kutusu [UI] ui_ShowPing (kalıcı); öbür oyuncular ve FPS yalnız bu oturumda");
    co_await Shot("kisisel");
    CheckTexts("Kişisel");

    // The count is compared with this base, so the check measures one apply alone.
    const int32_t calls = _flagCalls;
    // Whatever the box showed before, it ends on: if on, it goes off here and on again below; if
    // off, the one call below turns it on.
    if (_ui->BoxOn(Ping))
        _ui->UserBox(Ping);
    _ui->UserBox(Exp);
    _ui->UserBox(Ping);
    co_await Click("BN_SAVE");
    // Several boxes are pending, yet the hook may run just once for the whole apply, not once for
    // each box.
    Check(Settings::GetBool("ui_RejectSwap") && _flagCalls == calls + 1,
          "AY.64 Kişisel «Uygula» → bayraklar bir kez gönderildi, ret yazıldı");
    Check(_ui->BoxOn(Ping) && Settings::GetBool("ui_ShowPing"), "PING kutusu işaretli + «Uygula» → ui_ShowPing = 1");
}

/// The HUD's left click on the bars changes the same settings.
Routine ZelkW5AyarTest::HudNumbers()
{
    using UI::ZelkW5AutoCure;
    // Reads the settings afresh at each call, as a pair that can be compared as a whole.
    const auto stored = [] {
        return std::pair(Settings::GetBool(ZelkW5AutoCure::HideHpKey), Settings::GetBool(ZelkW5AutoCure::HideMpKey));
    };
    const auto before = stored();
    ZelkW5AutoCure::ToggleNumbers(true);
    ZelkW5AutoCure::ToggleNumbers(false);
    const auto after = stored();
    // The line as the file has to hold it: the key, an equals sign, and 1 or 0 for the flag.
    const std::string line = Format("{0}={1}", ZelkW5AutoCure::HideHpKey, after.first ? "1" : "0");
    Check(after == std::pair(!before.first, !before.second) && ZelkW5AutoCure::NumbersHidden(true) == after.first
              && Base::Contains(Base::Files::ReadText(Settings::FilePath()), line),
          Format("HUD sol tık: HP / MP sayı gizleme çevrildi ve dosyaya yazıldı (HP {0}→{1}, MP {2}→{3})", before.first,
                 after.first, before.second, after.second));
    // A second change of both puts the player's values back, in the settings as well as on the
    // HUD.
    ZelkW5AutoCure::ToggleNumbers(true);
    ZelkW5AutoCure::ToggleNumbers(false);
    Check(stored() == before, "ikinci sol tık geri çevirir");
    // Nothing in this body waits, so this statement is what makes the function a coroutine;
    // without it no Routine would be returned.
    co_return;
}

// Works on the personal tab, which Personal left on show. Box 1 is expected to stay on, because
// the defaults leave the trade refusal as it is.
Routine ZelkW5AyarTest::DefaultsAndEscape()
{
    co_await Click("BN_DEFAULT");
    CheckBoxes({{1, true}, {13, true}, {16, true}, {7, true}, {4, false}, {18, false}, {12, false}},
               "KARAR 4 «Varsayılan»: ticaret dokunulmadı, adlar görünür, PING + FPS açık, takip kapalı, canavar HP boş; "
               "kaydedilmedi");
    // The window already shows the defaults while the settings keep their former values, so
    // nothing has been written yet.
    Check(_ui->HasPending(Window::TabPersonal) && Settings::GetBool("ui_IsAutoFollow") && Settings::GetBool("ui_RejectSwap"),
          "«Varsayılan» yalnız bekleyen (dosyaya yazmadı)");
    // The W5 windows are offered the key first. The system menu is asked after that whether the
    // same press would fall through to it; it must say no, or one press would close the settings
    // and open the menu.
    const bool isTaken = UI::ZelkW5EscOrder::PressForTest();
    const std::string owner = EscWinner();
    const bool fellThrough = client->ui->SystemMenu->EscFallThrough();
    co_await Pause();
    Check(isTaken && !fellThrough && !_ui->Open() && !UI::ZelkW5SystemMenuUi::Instance->Open()
              && Settings::GetBool("ui_IsAutoFollow") && !Settings::GetBool("ui_HidePlayerName"),
          "AY.62 ESC → kaydetmeden kapandı, sistem menüsü açılmadı (" + owner + ")");
}

// ---- keys

Routine ZelkW5AyarTest::Keys()
{
    constexpr int32_t headings = 5, functions = 52;
    co_await Reopen();
    co_await Click("Sekme2");
    const auto& list = Window::KeyList();
    // Headings and functions share one list, 57 rows in all, and only the functions have a cell.
    // The pointer to member serves as the predicate: a row counts when its heading flag is set.
    const auto itsHeadings = std::ranges::count_if(list, &Window::KeyFn::heading);
    Check(itsHeadings == headings && std::ssize(list) == functions + headings && _ui->KeyCells.size() == functions,
          Format("AY.54 52 işlev, 5 TxtRes başlık ({0} / {1})", std::ssize(list) - itsHeadings, itsHeadings));
    Check(std::ranges::none_of(list, [](const auto& row) { return Window::Tx(row.name).empty(); }),
          "bütün işlev / başlık adları TxtRes'te dolu");
    // Builds the wanted cell text by joining game texts in order, as in 5106, 5107 and 5173 for
    // CLEAR_SCREEN1. An empty result fails, so missing texts cannot match an empty cell.
    const auto reads = [this](const char* name, std::initializer_list<uint32_t> texts) {
        std::string wanted;
        for (const uint32_t text : texts)
            wanted += Window::Tx(text);
        return !wanted.empty() && _ui->KeyCells.at(name)->Text() == wanted;
    };
    Check(reads("ITEM1", {5186}) && reads("CLEAR_SCREEN1", {5106, 5107, 5173}) && reads("MAKE_TEAM1", {5107, 5204}),
          Format("AY.70 hücre biçimi: B «{0}», «{1}», «{2}»", _ui->KeyCells.at("ITEM1")->Text(),
                 _ui->KeyCells.at("CLEAR_SCREEN1")->Text(), _ui->KeyCells.at("MAKE_TEAM1")->Text()));
    co_await Shot("tuslar");
    CheckTexts("Ayarlar");
    // AssignKeys leaves its changes pending, and ApplyKeys then writes them and checks the result,
    // so neither works without the other.
    co_await AssignKeys();
    co_await ApplyKeys();
}

Routine ZelkW5AyarTest::AssignKeys()
{
    // A plain letter is stored as its character code, so C is 67. N alone would be 78, and Alt
    // adds 2000, which gives 2078.
    constexpr int32_t c = 67, altN = 2078;
    co_await Click("Tus_ITEM1");
    Check(_ui->Assigning == "ITEM1" && KeyBindings::Typing(), "AY.56 hücreye tık → atama kipi (kısayollar bu sırada çalışmaz)");
    const int32_t before = _ui->KeyVal("ITEM1");
    co_await Hands::Press(Key::LeftControl);
    co_await Hands::Press(Key::Tab);
    // The value alone proves little, since it would also be unchanged if the first press had ended
    // the assignment. So the cell must still be waiting for a key.
    const bool ignored = _ui->KeyVal("ITEM1") == before && _ui->Assigning;
    co_await Hands::Press(Key::C);
    // C belonged to ATTRIBUTE1, and a key serves one function at a time, so taking it leaves 0
    // there.
    Check(ignored && _ui->KeyVal("ITEM1") == c && _ui->KeyVal("ATTRIBUTE1") == 0,
          "yalnız değiştirici / çıplak Tab yok sayıldı; C atandı, C'li «Karakter» uyarısız boşaldı (AY.69)");
    // The cell is not clicked again: it goes on taking keys after C, and the last press counts.
    // That frees C once more, which ApplyKeys relies on.
    co_await Hands::Chord(Key::LeftAlt, Key::N);
    Check(_ui->KeyVal("ITEM1") == altN && _ui->KeyCells.at("ITEM1")->Text() == Window::Tx(5107) + Window::Tx(5198),
          "Alt+N → «" + _ui->KeyCells.at("ITEM1")->Text() + "»");
    co_await Shot("tus_atama");

    const int32_t skill = _ui->KeyVal("SKILL1");
    co_await Click("Tus_SKILL1");
    const bool waits = _ui->Assigning == "SKILL1";
    co_await Hands::Press(Key::Escape);
    co_await Frames(1);
    // ESC has two possible meanings here, and the assignment comes first: it ends with the key
    // unchanged while the window stays open.
    Check(waits && _ui->Open() && !_ui->Assigning && _ui->KeyVal("SKILL1") == skill,
          "QA P2: atama sırasında ESC yalnız atamayı bitirdi (pencere açık, tuş değişmedi)");
}

/// Only what the list shows is written; the other bindings sleep until the program ends.
Routine ZelkW5AyarTest::ApplyKeys()
{
    // Two bindings that the window does not list, read from the settings before and after apply to
    // show that their stored values stay the same.
    const auto unlisted = [] {
        return std::pair(Settings::GetShortcut("HideOrShowOtherPlayer2"), Settings::GetShortcut("Pharmacy1"));
    };
    // Apply changes these two, and they belong to the whole program, so they are kept before the
    // click.
    undo.Keep(KeyBindings::Released);
    undo.Keep(KeyBindings::KeptAfterRelease);
    const auto before = unlisted();
    co_await Click("BN_SAVE");
    const auto isActive = [](const char* name) { return KeyBindings::IsActive(name); };
    Check(!isActive("JUMP2") && !isActive("Pharmacy2") && isActive("JUMP1") && isActive("TRADE1"),
          "ReleaseAll: listede olmayan her ad (yalnız GameOption.cfg'de olan JUMP2 dahil) düştü; JUMP1 / TRADE1 kaldı");
    // Both exist for TryGet to write to; the check uses nothing but its return value.
    Key key;
    int32_t flags = 0;
    Check(KeyBindings::Released.contains("HideOrShowOtherPlayer2") && KeyBindings::Released.contains("Pharmacy1")
              && !KeyBindings::Released.contains("ITEM1") && !KeyBindings::TryGet("Pharmacy1", key, flags),
          "KARAR 8 (orijinal ReleaseAll): liste dışı bağlar bu oturum için çalışmıyor (dosyada duruyor)");
    // ITEM1 held C only for a moment before Alt+N replaced it, so ATTRIBUTE1 must be written with
    // its old 67 and not with the 0 seen during the assignment.
    Check(Settings::GetShortcut("ITEM1") == "2078" && Settings::GetShortcut("ATTRIBUTE1") == "67" && unlisted() == before,
          "AY.59 «Uygula»: yalnız listedeki birinci yuvalar yazıldı (ikinci yuva / liste dışı bağlar korundu — ReleaseAll "
          "kopyalanmadı); yalnız denenen C yerine döndü");
    co_await Click("BN_DEFAULT");
    // The window already shows 66, the code of B, while the settings still hold 2078 until the
    // confirm button is clicked.
    Check(_ui->KeyVal("ITEM1") == 66 && _ui->KeyVal("ATTRIBUTE1") == 67 && Settings::GetShortcut("ITEM1") == "2078",
          "AY.58 «Varsayılan» → DefaultOpt değerleri (bekleyen, kaydetmez)");
    co_await Click("BN_EXIT");
    co_await Pause();
    Check(!_ui->Open() && Settings::GetShortcut("ITEM1") == "66" && !KeyBindings::Typing(),
          "«Onayla» → uygulandı ve kapandı (B geri geldi)");
}

}
