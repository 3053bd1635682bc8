/*
 * Drives the W5 forge window through a scripted check, together with the older window behind it,
 * whose Toggle, ShowTab and Put still steer it. Steps waits for both windows, stores them with a
 * sample equipment id in members, and then awaits one routine after another. The order counts:
 * Opening leaves the window open for Placing, Tabs and Flags, and Closing shuts it by each of its
 * ways out. Positions are measured in screen pixels, and captions are compared with the game's own
 * text tables. With the live switch, Live runs in place of the whole sequence.
 */
#include "SelfTests/Forge/ZelkW5ZtlTest.h"

#include "Engine/Core/Application.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkRepair.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using UI::HudPlaces;
using UI::ZelkW5HudChat;
using UI::ZelkW5ZtlUi;

namespace {

constexpr int32_t TabCount = 6;
// Seconds waited after the forge is toggled or closed, before the next step relies on its state.
constexpr float OpeningTime = 0.6f;

const Scenario::Entry<ZelkW5ZtlTest> w5ZtlTest({.Switch = "-zelkW5ZtlTest",
                                                .Tag = "[W5-ZTL-TEST]",
                                                .Kind = ScenarioKind::Offline,
                                                .LiveSwitch = "-zelkW5ZtlLive",
                                                .World = {.Crid = 0x7EEC5501, .Detail = "çevrimdışı kutsal sandık testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "ui_ztl_",
                                                .FilesNameLanguage = true,
                                                .Folder = "b_ztl",
                                                .CountsGlyphs = true});

// The expected side of the caption checks. It reads the text by id from the loaded table, so no
// caption is written out here.
std::string SourceOf(uint32_t id) { return Game::ZelkTexts::Format(Game::ZelkTexts::Get(id)).Source(); }

// Returns the lowest id that qualifies, whatever order the item table is walked in, or 0 when
// nothing does. Qualifying ids 500, 300 and 400 leave 500, then 300, then still 300.
uint32_t FindEquipment()
{
    constexpr int32_t least = 10;    // below it nothing costs anything
    uint32_t found = 0;
    // The icon is asked for last, so it is looked up only for an item that would replace the one
    // found so far.
    for (const Items::ZelkItemDef* const item : Items::ZelkItemDb::All())
        if (item->IsEquipment() && item->NeedLevel >= least && (found == 0 || uint32_t(item->Id) < found)
            && Items::ZelkItemDb::Icon(int32_t(item->Id), true))
            found = uint32_t(item->Id);
    return found;
}

// Icon names use both spellings, so either one marks a disabled tab.
bool IsGrey(const std::string& icon) { return Base::Contains(icon, "_GRAY") || Base::Contains(icon, "_GREY"); }

}

Routine ZelkW5ZtlTest::Steps()
{
    // A window that never appears is reported by isBuilt below.
    co_await Await([] { return bool(ZelkW5ZtlUi::Instance); }, 6);
    co_await Engine::Seconds(1);
    _ui = ZelkW5ZtlUi::Instance;
    _legacy = client->ui->Ztl;
    _equipment = FindEquipment();
    // HudPlaces counts as part of the setup because Placing dereferences it without asking again.
    const bool isBuilt = _ui && _legacy && HudPlaces::Instance;
    Check(isBuilt, "W5 kutsal sandık + eski pencere kuruldu");
    Check(_equipment != 0, Format("deneme ekipmanı: {0}", _equipment));
    // The checks above have already recorded what is missing. Going on would dereference empty
    // references or lay an item of kind 0.
    if (!isBuilt || _equipment == 0)
        co_return;
    // Starts with no override, which Opening needs: it expects every tab enabled while the flags
    // are unknown. Flags() assigns the override directly and leaves it set, so it is registered
    // with undo here.
    undo.Set(ZelkW5ZtlUi::FlagsOverride, std::nullopt);
    undo.Keep(ZelkW5ZtlUi::TextStretch);
    if (Engine::Application::HasArgument("-zelkW5ZtlLive"))
        co_return co_await Live();
    co_await Opening();
    co_await Placing();
    co_await Tabs();
    co_await Flags();
    co_await Identify();
    co_await FromTheCursor();
    co_await Seal();
    co_await Refine();
    co_await Decompose();
    co_await Cards();
    co_await Crystals();
    co_await CardQuestions();
    co_await CrystalQuestions();
    co_await SuccessBoosts();
    co_await Longer();
    co_await FirstGuides();
    co_await Closing();
}

// Redraws and lets two frames pass, so that checks read the window after its layout has caught up.
// Call it after each change of state that is to be measured.
Routine ZelkW5ZtlTest::Drawn()
{
    _ui->Redraw();
    co_await Frames(2);
}

// Clicks a tab and then compares every tab's label colour with its selected state: highlighted
// without being selected fails, and so does the reverse. Whether the click was accepted is left to
// the caller, which lets Flags() use it on a disabled tab.
Routine ZelkW5ZtlTest::GoTo(int32_t tab)
{
    _ui->ClickTab(tab);
    co_await Drawn();
    for (int32_t other = 0; other < int32_t(ZelkW5ZtlUi::Tabs.size()); other++)
        if ((_ui->TabLabelText(other)->Color() == UI::ZelkW5Theme::Current().goldHi) != _ui->TabSelected(other))
            Fail(Base::Format("sekme {0} tıklandı, {1}. sekmenin yazısı yanlış renkte", tab, other));
}

// True when the named page is active and the other six are not, so a page left visible under the
// new one fails as surely as a missing page.
bool ZelkW5ZtlTest::ShowsOnly(std::string_view page) const
{
    return std::ranges::all_of(std::initializer_list<std::string_view>{"intro", "chk", "seal", "ref", "dec", "card", "cry"},
                               [&](std::string_view each) { return _ui->PageRect(each)->MyNode().Active() == (each == page); });
}

Routine ZelkW5ZtlTest::Opening()
{
    Check(_legacy->SkinShow && _legacy->SkinOpen && _legacy->SkinHitPanels,
          "eski pencerede W5 kancaları (SkinShow / SkinOpen / SkinHitPanels)");
    const auto bag = client->ui->Items;
    // Read before Toggle, because the last check of this routine wants the bag to go from closed
    // to open. A bag that is open already fails it.
    const bool hadBag = bag->BagOpen();
    _legacy->Toggle();
    co_await Engine::Seconds(OpeningTime);
    co_await Drawn();
    // The older window must count as open while its node is inactive: it keeps the state and the
    // new one does the showing.
    Check(_ui->Open() && _legacy->Open() && !_legacy->Win->MyNode().Active(), "Toggle → W5 pencere açık, eski pencere gizli");
    // Tab -1 stands for the introduction, which belongs to none of the six tabs.
    Check(_ui->Tab() == -1 && ShowsOnly("intro") && _ui->IntroText() == SourceOf(4023) && !_ui->IntroText().empty(),
          Format("her açılış tanıtım sayfası, 4023 ({0} harf)", Base::Utf16Length(_ui->IntroText())));
    Check(_ui->TitleText() == UI::ZelkW5Ui::Up(UI::ZelkUiText::T("W5.WIN.ZTL")), "başlık 4006 «" + _ui->TitleText() + "»");
    // In tab order, so the index is the tab. The first id lies apart from the run that follows, so
    // the ids cannot be computed from the index.
    constexpr uint32_t captions[TabCount] = {25207, 72520, 72521, 72522, 72523, 72524};
    std::vector<std::string> labels;
    bool named = true, open = true;
    for (int32_t tab = 0; tab < TabCount; tab++) {
        labels.push_back(_ui->TabLabel(tab));
        named &= labels.back() == SourceOf(captions[tab]) && !labels.back().empty();
        open &= _ui->TabEnabled(tab) && !_ui->TabSelected(tab);
    }
    Check(named, "sekme yazıları sırayla 25207/72520/72521/72522/72523/72524: " + Base::Join(labels, " · "));
    Check(open, "açılışta seçili sekme yok, bayrak bilinmiyor → hepsi açık");
    Check(!hadBag && bag->BagOpen(), "çanta kapalıydı → sandıkla açıldı");
}

Routine ZelkW5ZtlTest::Placing()
{
    const auto hud = HudPlaces::Instance;
    const auto hudChat = ZelkW5HudChat::Instance;
    // Both are functions rather than stored rectangles, since the window and the chat move during
    // this routine and have to be measured afresh each time.
    const auto place = [this] { return Judges::ScreenRect(_ui->WindowRect()); };
    const auto chat = [&hud] { return Judges::ScreenRect(hud->ChatRect()); };
    const float middle = float(width) / 2;
    // The window sits in the left half with its right edge near the middle. At a width of 1280 the
    // middle is 640, and an edge above 600 and up to 641 passes. Vertical centring is asked for
    // only if the chat has not pushed the window up.
    Check(place().Right() <= middle + 1 && place().Right() > middle - 40
              && (_ui->PushedUp || std::abs(place().Center().Y - float(height) / 2) < 2),
          Format("LEFT konum: sağ kenar {0:0} (merkez {1:0}), dikey orta {2:0}{3}", place().Right(), middle, place().Center().Y,
                 _ui->PushedUp ? " — sohbet çubuğunun üstüne itildi" : ""));
    Check(
        Judges::AreClear(place(), chat()),
        Format("pencere sohbet çubuğuyla kesişmiyor (ekran px: pencere alt {0:0}, sohbet üst {1:0}; itildi {2}, ölçek {3:0.00})",
               place().Y, chat().Top(), _ui->PushedUp, _ui->FitScale));
    Check(Judges::IsOnScreen(_ui->WindowRect()),
          Format("pencere ekranın içinde (alt {0:0}, üst {1:0} / {2})", place().Y, place().Top(), height));
    // Kept so that the chat can be given back its height below.
    const float before = hud->ChatRect()->Height();
    // ResizeChat takes a change of height, not a height. The huge value asks for more than fits,
    // which drives the chat to its limit.
    hudChat->ResizeChat(10000);
    _ui->AvoidChat();
    co_await Frames(2);
    Check(hud->ChatRect()->Height() > before && Judges::AreClear(place(), Judges::ScreenRect(hud->PlayerRect()), 0.5f),
          Format("P3-10: sohbet en büyük ({0:0}) → pencere üst {1:0} ≤ oyuncu çerçevesi alt {2:0}; sohbet üst {3:0}, sınırda {4}",
                 hud->ChatRect()->Height(), place().Top(), Judges::ScreenRect(hud->PlayerRect()).Y, chat().Top(),
                 _ui->PushLimited));
    co_await Shot("sohbet_en_buyuk");
    // Undoes the growth with the difference: a chat that went from 200 to 500 gets -300. AvoidChat
    // has to follow again, so that the window is placed for the smaller chat.
    hudChat->ResizeChat(before - hud->ChatRect()->Height());
    _ui->AvoidChat();
    co_await Frames(2);
    Check(std::abs(hud->ChatRect()->Height() - before) < 0.5f,
          Format("sohbet eski boyuna döndü ({0:0} / {1:0})", hud->ChatRect()->Height(), before));
    const Engine::Rect plate = Judges::ScreenRect(_ui->PagePlate());
    // Screen pixels per layout unit. A window 500 units wide that covers 750 pixels gives 1.5, and
    // a margin of 15 pixels then counts as 10 units.
    const float scale = place().Width / _ui->WindowRect()->Width();
    const float left = (plate.X - place().X) / scale, right = (place().Right() - plate.Right()) / scale;
    // The plate has to fill the window with narrow margins on both sides that differ by less than
    // 2 units.
    Check(left >= 8 && left < 30 && std::abs(left - right) < 2,
          Format("sayfa plakası pencereye yayılı: sol {0:0}, sağ {1:0} ref (pencere {2:0}; önce 79 / 79)", left, right,
                 _ui->WindowRect()->Width()));
    // The smallest legible height is 10 pixels on a screen 720 high and grows with it: 1080 gives
    // 15, less 0.05 for rounding. The 14.99 below allows for rounding in the same way.
    const float least = float(height) * 10 / 720 - 0.05f, size = _ui->IntroLabel()->Style().Size;
    Check(size >= 14.99f && size * scale >= least,
          Format("tanıtım yazısı {0:0.#} ref, {1:0.0} px ekranda (≥ {2:0.0})", size, size * scale, least));
    Check(_ui->LayoutFixed() && _ui->WindowRect()->Width() >= 463 && _ui->WindowRect()->Height() >= 453,
          Format("boyut {0:0} × {1:0} (RTX-6c: açılışta bir kez sabitlendi)", _ui->WindowRect()->Width(),
                 _ui->WindowRect()->Height()));
}

Routine ZelkW5ZtlTest::Tabs()
{
    // Taken before the first tab is clicked and compared after the last, to show that pages of
    // different content do not move or widen the window.
    const Engine::Rect before = Judges::ScreenRect(_ui->WindowRect());
    const float least = float(height) * 10 / 720 - 0.05f;
    for (int32_t tab = 0; tab < TabCount; tab++) {
        co_await GoTo(tab);
        const auto texts = Judges::TextsIn(*_ui->WindowRect());
        Check(_ui->TabSelected(tab) && texts.Faults.empty() && texts.Smallest >= least,
              Format("sekme yazıları tam (sıkıştırma yok), kutularına sığıyor: {0}, en küçüğü {1:0.0} px (≥ {2:0.0})", tab,
                     texts.Smallest, least)
                  + Judges::Named(texts.Faults));
        // The underline is as wide as the caption, rounded up, but at least 24: a caption of 61.3
        // expects 62, one of 10 expects 24.
        const float needed = std::max(24.0f, std::ceil(_ui->TabLabelText(tab)->PreferredWidth())),
                    line = _ui->SelectedRule(tab)->Box().Width();
        Check(std::abs(line - needed) < 1, Format("seçili sekme alt çizgisi yazı genişliğinde: {0:0}", line));
    }
    const Engine::Rect after = Judges::ScreenRect(_ui->WindowRect());
    Check(std::abs(after.X - before.X) < 0.1f && std::abs(after.Top() - before.Top()) < 0.1f
              && std::abs(after.Width - before.Width) < 0.1f,
          "sekme değişince pencere köşeleri yerinde");
    // The introduction has no tab to click, so the older window is asked for it. Flags() relies on
    // this too, as it expects to begin with no tab selected.
    _legacy->ShowTab(UI::ZelkZtlUi::TabIntro);
    co_await Drawn();
    co_await Shot("giris");
    const auto item = Lay(_equipment, Items::ZelkPanels::Bag, 0);
    // With no forge page open there is no slot to receive the item, so it has to stay in the bag
    // and no checkup may begin.
    _legacy->Put(item);
    co_await Frames(1);
    Check(item->Panel == Items::ZelkPanels::Bag && !Systems::ZelkSystems::Instance->Repair()->InCheckup(),
          "tanıtım sayfasında sağ tık: hiçbir yuvaya konmadı (sessiz)");
    // Removes the made item, so that it is not lying in the bag when the later pages are tested.
    _items.TakeAll();
}

/// What the server allows.
Routine ZelkW5ZtlTest::Flags()
{
    constexpr uint64_t onlyIdentifying = 1 << 3;
    std::vector<std::string> icons;
    // Compares each tab with its own bit and refills icons for the message. With flags 8, a tab
    // whose FlagBit is 3 gives 8 >> 3 & 1 = 1 and must be enabled and coloured; one with bit 4
    // gives 0 and must be disabled and grey. A missing icon fails.
    const auto match = [&](uint64_t flags) {
        bool all = true;
        icons.clear();
        for (int32_t tab = 0; tab < TabCount; tab++) {
            const bool on = flags >> ZelkW5ZtlUi::Tabs[size_t(tab)].FlagBit & 1;
            const auto icon = _ui->TabIcon(tab);
            icons.push_back(icon ? icon->Name : "yok");
            all &= icon && _ui->TabEnabled(tab) == on && IsGrey(icon->Name) != on;
        }
        return all;
    };
    ZelkW5ZtlUi::FlagsOverride = onlyIdentifying;
    co_await Drawn();
    // Kept apart from the Check call because match() fills icons, which the message joins, and the
    // order in which arguments are evaluated is unspecified.
    const bool isOnlyOne = match(onlyIdentifying);
    Check(isOnlyOne,
          "yalnız bayrak 3: Tanımlama açık, diğer 5 sekme gri / pasif; simge rengi: Tanımlama renkli (_UP), diğer 5 gri "
          "(_GRAY) — "
              + Base::Join(icons, " "));
    // Tab 1 is disabled under these flags, so the page has to remain the introduction.
    co_await GoTo(1);
    Check(_ui->Tab() == -1, "gri sekmeye tık → sayfa değişmedi");
    co_await Shot("gri");
    // Every bit set. This stays in force for the routines that come after, which need all six tabs
    // to be clickable.
    ZelkW5ZtlUi::FlagsOverride = UINT64_MAX;
    co_await Drawn();
    const bool areAll = match(UINT64_MAX);
    Check(areAll, "bütün bayraklar: altı sekme simgesi renkli (_UP, gri değil) — " + Base::Join(icons, " "));
}

Routine ZelkW5ZtlTest::Closing()
{
    // Cleared here and again after the change to the introduction, because that change can itself
    // record a page that was left.
    _ui->LeftPages.clear();
    _legacy->ShowTab(UI::ZelkZtlUi::TabIntro);
    co_await Frames(1);
    _ui->LeftPages.clear();
    for (const int32_t tab : {2, 3, 0})
        co_await GoTo(tab);
    // The list holds page numbers, not tab indices: leaving the introduction records -1, leaving
    // tab 2 records 2 and leaving tab 3 records 5. Tab 0 is still open at the end and so adds
    // nothing.
    Check(_ui->LeftPages == std::vector{-1, 2, 5},
          "sekme değişiminde bırakılan sayfanın kapanış çağrısı: " + List(_ui->LeftPages, ","));
    Check(ZelkW5ZtlUi::AskConfirmSignatureOk() && _ui->ConfirmBound(),
          "ZelkZtl.AskConfirm imzası uyuyor ve sandık açıkken bağlı");
    client->ui->Items->HideBag();    // it came later, so the key would close it first
    co_await Frames(1);
    // The key is pressed first and the window read second; && guarantees that order.
    Check(UI::ZelkW5Esc::PressForTest() && !_ui->Open(), "ESC → kapandı");
    // A coroutine made from a lambda reads its captures through the lambda object, so it is held
    // in a named local that outlives every wait.
    const auto toggle = [this]() -> Routine {
        _legacy->Toggle();
        co_await Engine::Seconds(OpeningTime);
        co_await Drawn();
    };
    // Lets the closing finish before the window is toggled again.
    co_await Engine::Seconds(OpeningTime);
    co_await toggle();
    Check(_ui->Open() && _ui->Tab() == -1, "yeniden açılış: yine tanıtım sayfası, seçili sekme yok");
    const auto quests = client->ui->Quests;
    quests->Toggle();
    co_await Engine::Seconds(1);
    // Both windows claim the left place, so opening one must close the other, and this is tried in
    // both directions. The older forge window has to be closed as well, or the Toggle that follows
    // would close it instead of opening it.
    Check(quests->Open() && !_ui->Open(), "görev penceresi (LEFT) açıldı → kutsal sandık kapandı");
    co_await toggle();
    Check(_ui->Open() && !quests->Open(), "kutsal sandık açıldı → görev penceresi kapandı");
    // Clicks the real button instead of calling a method, and the check then covers both windows,
    // since the older one holds the open state.
    co_await Hands::Click(_ui->WindowRect()->MyNode().Find<UI::ZelkW5Window>()->CloseButton);
    co_await Engine::Seconds(OpeningTime);
    Check(!_ui->Open() && !_legacy->Open(), "kapat düğmesi → kapandı (eski kapanış yolu)");
}

}
