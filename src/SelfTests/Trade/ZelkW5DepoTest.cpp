/*
 * Runs the offline depot test from end to end and holds the helpers that its routines share. Play
 * stocks the depot with known items and money, then runs the routines one after another on the
 * same window, module and bag. They change that state directly, by clicks or by injected server
 * messages, and redraw or wait before they check it. Slots, open tabs, chosen tab and items carry
 * over from one routine to the next, so a routine that changes them has to leave what the
 * following ones expect.
 */
#include "SelfTests/Trade/ZelkW5DepoTest.h"

#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkCursorItem;
using UI::ZelkMsgBallUi;
using UI::ZelkW5DepotUi;
using UI::ZelkUiText::T;

namespace {

// Follows the order in which the money box shows its amounts. The enum is unscoped so that a name
// converts to the number TypeMoney takes.
enum Field : size_t { Gold, Silver, Copper, Points };
constexpr int32_t FirstTab = DepotLimits::Panels[0], SecondTab = DepotLimits::Panels[1];
constexpr float OpeningTime = 0.6f;

// Nothing refers to this object by name; its construction is what ties the command-line switch to
// the test class.
const Scenario::Entry<ZelkW5DepoTest>
    w5DepoTest({.Switch = "-zelkW5DepoTest",
                .Tag = "[W5-DEPO-TEST]",
                .Kind = ScenarioKind::Offline,
                .World = {.Place = {454, 763}, .Crid = 800002, .Detail = "çevrimdışı depo testi"},
                .Form = ReportForm::Lines,
                .Files = "ui_depo_",
                .FilesNameLanguage = true,
                .Folder = "b_depo",
                .CountsGlyphs = true});

}

// Checks first that the windows exist, since the routines use these pointers without testing them
// again. Values to be put back are noted before the first change to them.
Routine ZelkW5DepoTest::Play()
{
    depot = modules->Depot;
    ui = ZelkW5DepotUi::Instance;
    bagWin = client->ui->Items;
    Check(ui && client->ui->Depot && bagWin, "W5 depo + eski pencere + modül kuruldu");
    if (!ui || !client->ui->Depot || !bagWin)
        co_return;
    undo.Set(Game::ZelkSystemSwitcher::Override["AddWearHouse"], 0);    // no further tabs can be bought
    undo.Keep(depot->HasPassword);
    undo.Keep(depot->Items.FreeMoney);
    undo.Keep(depot->Items.KeyMap);
    undo.Later([this] {
        depot->Close().Drop();    // a whole run has closed it already
        bagWin->HideBag();
    });
    // Eight cells make a row, so 24 slots give the three rows that Tabs expects.
    depot->Slots = 24;
    // The last two digits are copper, the two before them silver and the rest gold: 1234567 is
    // shown as 123/45/67.
    depot->DepotMoney = 1234567;
    depot->DepotPoint = 345;
    // Two items go into the first tab and one into the second, and Opening and Tabs count exactly
    // these. The 7 is the stack size that Opening reads at (3,1).
    Put(AnyIcon(0)->Id, {FirstTab, 0, 0}, 880001);
    Put(AnyIcon(5)->Id, {FirstTab, 3, 1}, 880002, 7);
    Put(AnyIcon(5)->Id, {SecondTab, 1, 0}, 880003);
    co_await Opening();
    co_await Moves();
    CheckButtons();
    co_await Tabs();
    co_await Rows();
    co_await Money();
    co_await Expanding();
    co_await Menu();
    co_await Setting();
    co_await Changing();
    co_await Wire();
    co_await Entering();
    co_await Neighbours();
    co_await Closing();
    co_await Guide();
}

// Opens the depot the way the server does, by a message that says how many tabs are open, instead
// of calling the window. The wait covers the opening; the redraw then shows what the test has
// changed directly in the module.
Routine ZelkW5DepoTest::Open(int32_t tabs)
{
    Inject(Net::RawGameEvent{.Msg = DepotMessages::Opened(tabs)});
    co_await Seconds(OpeningTime);
    ui->Redraw();
    co_await Frames(1);
}

// Marks before the click, so that since holds only what this click caused. The name is taken by
// value because a coroutine keeps its parameters across waits, while a reference to a temporary
// could dangle.
Routine ZelkW5DepoTest::Click(std::string button)
{
    Mark();
    co_await Hands::Click(button);
    co_await Frames(1);
}

// Answers the password or money dialog through the window itself, without the pointer, and marks
// first like Click.
Routine ZelkW5DepoTest::Confirm(bool ok)
{
    Mark();
    ok ? ui->ClickDialogOk() : ui->ClickDialogCancel();
    co_await Frames(1);
}

// Cells are stored row by row: with eight to a row, (3,1) is index 3 + 1 * 8 = 11. An index past
// the list makes at() throw.
Engine::Ref<UI::ZelkItemCell> ZelkW5DepoTest::Cell(int32_t x, int32_t y) const
{
    return ui->Cells.at(size_t(x + y * DepotLimits::Width));
}

// Names the pictures that still come from a "ui_" texture. Images without a sprite are passed over
// before the texture is read, and whatever lies inside an item cell is left out, since item icons
// are no part of the window's own drawing.
std::vector<std::string> ZelkW5DepoTest::OldPictures(const Engine::Ui::Box& window)
{
    std::vector<std::string> old;
    for (const auto& image : window.MyNode().All<Engine::Ui::Image>(true))
        if (const auto& picture = image->ShownSprite();
            picture && picture->Texture->Name.starts_with("ui_") && !image->MyNode().FindAbove<UI::ZelkItemCell>())
            old.push_back(picture->Name);
    return old;
}

// An empty list passes too, so this allows the ingot picture but does not demand it.
static bool AreIngots(const std::vector<std::string>& pictures)
{
    return std::ranges::all_of(pictures, [](const std::string& name) { return name.ends_with("YUANBAOA_A"); });
}

// The list also holds cells that are hidden at the current depot size, so both the cell and its
// icon must be active to count.
int32_t ZelkW5DepoTest::ShownItems() const
{
    return int32_t(std::ranges::count_if(ui->Cells, [](const auto& cell) { return cell->Active() && cell->icon->Active(); }));
}

Routine ZelkW5DepoTest::Opening()
{
    // Has to be read before the depot opens, because opening it brings up the bag as well.
    const bool hadBag = bagWin->BagOpen();
    co_await Open(1);
    const auto& legacy = client->ui->Depot;
    Check(ui->Open() && legacy->Open() && !legacy->Win->MyNode().Active(), "Opened → W5 depo açık, eski pencere gizli");
    Check(ui->TitleText() == Upper(T("W5.WIN.DEPO")) && ui->TitleText() == Upper(Tx(25767)),
          "başlık 25767 «" + ui->TitleText() + "»");
    Check(!hadBag && bagWin->BagOpen(), "çanta kapalıydı → depoyla açıldı");
    const Rect place = Judges::ScreenRect(ui->WindowRect);
    const float bagLeft = Judges::ScreenRect(UI::ZelkW5Windows::Instance->Find<UI::ZelkW5BagWin>()->HitRect()).X;
    Check(place.Right() <= bagLeft + 1 && place.X >= -1 && std::abs(place.Center().Y - float(height) / 2) < 2,
          Format("U2 kit v2: depo ortada ya da çantanın solunda (sağ kenar {0:0} ≤ çanta {1:0}), dikey orta", place.Right(),
                 bagLeft));
    Check(ShownItems() == 2 && Eyes::Read(Cell(3, 1)->count->MyNode()) == "7", "depo 1: iki eşya simgesi, (3,1) ×7");
    // The names of the states are not fixed here; an occupied and an empty cell just have to
    // differ, and the occupied one must have a name.
    const std::string full = ui->SlotOf(*Cell(0, 0))->State, empty = ui->SlotOf(*Cell(1, 0))->State;
    Check(!full.empty() && full != empty, Format("W5 yuva durumu: dolu «{0}» / boş «{1}»", full, empty));

    Check(ui->MoneyView() == "123/45/67|345", "depo parası 123/45/67, puan 345 — " + ui->MoneyView());
    // The expected tip is built from the game's own text by filling in the three amounts. If that
    // text is missing the result is empty, and the check rejects this instead of matching it with
    // an empty tip.
    std::string words = Game::ZelkTexts::TryGet(92418).value_or("");
    for (const auto& [code, amount] : {std::pair("&001", "123"), {"&002", "45"}, {"&003", "67"}})
        words = Base::Replace(words, code, amount);
    co_await Hands::Point(ui->MoneyZone);
    co_await Frames(2);
    Check(!words.empty() && Bare(ui->TipShown()) == Plain(words), "para ipucu 92418 «" + Bare(ui->TipShown()) + "»");
    const Rect tip = Judges::ScreenRect(ui->TipBox), row = Judges::ScreenRect(ui->MoneyZone);
    const Judges::Texts texts = Judges::TextsIn(*ui->TipBox);
    // Y grows upwards and a rectangle's Y is its lower edge, so the tip stands above the row when
    // its Y is not below the row's top, with 1 allowed for rounding.
    Check(tip.Y >= row.Top() - 1,
          Format("para ipucu para satırının ÜSTÜNE açılıyor (ipucu altı {0:0.#} ≥ satır üstü {1:0.#}): PP satırını örtmüyor",
                 tip.Y, row.Top()));
    const auto ground = ui->TipBox->MyNode().FindChild("OpakZemin");
    Check(ground && ground->Find<Engine::Ui::Image>()->Color().A >= 0.9f && texts.Faults.empty(),
          Format("para ipucu opak zeminli, yazı tam sığıyor (kutu {0:0} × {1:0})", tip.Width, tip.Height)
              + Judges::Named(texts.Faults));
    co_await Shot("acilis");
    // Moves the pointer off the money row, so that its tip does not stay up during the next
    // routines.
    co_await Hands::Point(Engine::Vec2{1, 1});
    UI::ZelkW5GuideBalloon::Hide();    // it would end with the first thing that is taken out
}

/// What is taken up in the depot can be put into the bag, and the other way round.
Routine ZelkW5DepoTest::Moves()
{
    const ItemPtr moved = Put(AnyIcon(0)->Id, {FirstTab, 7, 0}, 990777);
    // Either step can come back empty. Testing target covers both, so free may be read without a
    // test afterwards.
    const auto free = bag->FreeBagCell(Items::ZelkPanels::Bag);
    const auto target = free ? bagWin->FindCell(free->Panel, free->X, free->Y) : nullptr;
    if (!target)
        co_return Fail("çantada boş hücre yok");
    // The item was put straight into the depot; its cell has to show it before it can be clicked.
    ui->Redraw();
    co_await Hands::Click(Cell(7, 0));
    co_await Frames(1);
    // Compares the item object itself, not its kind, and wants the cell it came from remembered
    // while it is carried.
    Check(ZelkCursorItem::Held() == moved && ZelkCursorItem::OldPos == Items::ZelkCell{FirstTab, 7, 0},
          Format("depo eşyasına sol tık → imleçte (fare paneli 0) [{0}, ({1},{2},{3})]", ZelkCursorItem::LastWhy, moved->Panel,
                 moved->X, moved->Y));
    co_await Shot("imlec_depo");
    co_await Hands::Click(target);
    co_await Frames(1);
    Check(At(free->Panel, free->X, free->Y) == moved && !ZelkCursorItem::Carrying(),
          Format("imleçteki eşya çanta hücresine → ({0},{1},{2}): ({3},{4},{5}) {6}", free->Panel, free->X, free->Y, moved->Panel,
                 moved->X, moved->Y, ZelkCursorItem::LastWhy));
    co_await Hands::Click(target);
    co_await Hands::Click(Cell(7, 0));
    co_await Frames(1);
    Check(At(FirstTab, 7, 0) == moved && !ZelkCursorItem::Carrying(), "geri: çanta → imleç → depo (5,7,0)");

    // The moves by cursor above may have sent position updates of their own; the new mark leaves
    // just the one from the right click.
    Mark();
    co_await Hands::Click(Cell(7, 0), Hands::RightButton);
    co_await Frames(1);
    Check(moved->Panel == Items::ZelkPanels::Bag && since->Sent(FmiCmd::FMI_CTOS_ER_UPDATEUIITEMPOS) == 1,
          "depo hücresinde sağ tık → depo yolu (ZelkDepotUi.HandleUse → Withdraw)");
    // The item ended up in the bag and is removed, so the depot keeps only what Play put there.
    Drop(moved);
}

void ZelkW5DepoTest::CheckButtons()
{
    std::vector<Rect> places;
    // The order matters: entries 0 and 1 form the column beside the money, and 2 to 4 the bottom
    // row.
    for (const auto& [name, key] : {std::pair("Yatir", "W5.DEPO.DEPOSIT"),
                                    {"Cek", "W5.DEPO.WITHDRAW"},
                                    {"Duzenle", "W5.DEPO.SORT"},
                                    {"Genislet", "W5.DEPO.EXPAND"},
                                    {"Sifre", "W5.DEPO.LOCK"}}) {
        const auto button = ui->ButtonNamed(name);
        const float tall = button ? Engine::Ui::Box::Of(button->MyNode())->Height() : 0;
        // The pointer is tested first, so a button that was not found fails the check without
        // being read.
        const bool isRight =
            button && Upper(Caption(button)) == Upper(T(key)) && std::abs(tall - 28) < 0.1f && Eyes::IsUncovered(*button);
        Check(isRight, Format("«{0}» W5 düğme «{1}» (resim «{2}»), yükseklik {3:0.#}", name, button ? Caption(button) : "",
                              Upper(T(key)), tall));
        if (isRight)
            places.push_back(Judges::ScreenRect(Engine::Ui::Box::Of(button->MyNode())));
    }
    // Only buttons that passed are in the list, so with one missing the fixed indices below would
    // point at the wrong button or past the end.
    if (places.size() < 5)
        return;
    const auto alike = [](float a, float b) { return std::abs(a - b) < 1; };
    const float gap = places[3].X - places[2].Right();
    Check(alike(places[0].X, places[1].X) && alike(places[0].Width, places[1].Width), "YATIR / ÇEK aynı sütun, aynı genişlik");
    Check(alike(places[2].Y, places[3].Y) && alike(places[3].Y, places[4].Y) && alike(places[2].Width, places[3].Width)
              && alike(places[3].Width, places[4].Width) && places[2].Width >= 96 && alike(gap, 16)
              && alike(places[4].X - places[3].Right(), 16),
          Format("alt sıra DÜZENLE / GENİŞLET / ŞİFRE: tek hizada, eşit genişlik {0:0}, aralık {1:0} / {2:0}", places[2].Width,
                 gap, places[4].X - places[3].Right()));

    const std::vector<std::string> old = OldPictures(*ui->WindowRect);
    Check(AreIngots(old), "pencerede kalan özgün çizim yalnız yazısız külçe YUANBAOA_A: " + Base::Join(old, ","));
    CheckTexts(*ui->WindowRect, "açılış");
}

Routine ZelkW5DepoTest::Tabs()
{
    std::vector<std::string> captions;
    bool named = true;
    for (int32_t tab = 0; tab < int32_t(DepotLimits::Panels.size()); tab++) {
        captions.push_back(ui->TabCaption(tab));
        // Tabs count from 0 but their text keys from 1: tab 0 uses "W5.DEPO.TAB1".
        named &= captions.back() == Upper(T("W5.DEPO.TAB" + std::to_string(tab + 1)));
    }
    Check(named, "W5 sekmeler (TY_cangku1…6 resim yazıları): " + Base::Join(captions, " "));
    Check(ui->Tab() == 0 && ui->TabSelected(0) && !ui->TabSelected(1), "sekme 1 seçili (W5 sekme çubuğu)");
    // Opening was given one open tab, so the second is still locked and the click must be refused.
    Mark();
    ui->ClickTab(1);
    co_await Frames(1);
    Check(ui->Tab() == 0 && Told("6513:DP.44"), "kapalı sekme 2 → 6513 «Özellik aktif değil!» uyarısı, sekme 1 kaldı");
    co_await Shot("kapali_sekme");

    // Opened directly in the module, without a purchase. The one item expected in it is the one
    // that Play put at (1,0).
    depot->OpenTabs = 2;
    ui->ClickTab(1);
    co_await Frames(1);
    Check(ui->Tab() == 1 && ui->TabSelected(1) && ui->Rows == 3 && ShownItems() == 1 && Cell(1, 0)->icon->Active()
              && std::ranges::all_of(ui->Cells, [](const auto& cell) { return cell->panel == SecondTab; }),
          "açık sekme 2 → seçili, hücreler panel 26, sekme 1 ile aynı satır sayısı, bir eşya");
    co_await Shot("sekme2");
    const bool took = ui->PressEsc();
    co_await Seconds(OpeningTime);
    Check(took && !ui->Open() && !depot->IsOpen(), "ESC (kutu yok) → depo kapandı");
    co_await Open(2);
    Check(ui->Open() && ui->Tab() == 1, "yeniden açılış: son sekme (2) hatırlandı (DP.30)");
    // The window remembers its last tab, so the first is chosen again before the routines that
    // follow.
    ui->ClickTab(0);
    co_await Frames(1);
}

/// The window is as high as the player's depot is large.
Routine ZelkW5DepoTest::Rows()
{
    constexpr float paintedHeader = 56;
    // A dressed window has a painted header of another height than the theme's, and the difference
    // is added to the expected height. With a theme header of 40, for instance, it would be 56 -
    // 40 = 16.
    const float dressing = UI::IsDressed(*ui) ? paintedHeader - UI::ZelkW5Ui::Th().windowHeaderH : 0;
    // The sizes run from the largest to the smallest and end at 24, so the window also has to
    // shrink and grow again, and Expanding finds the size it expects.
    for (const auto& [slots, rows] : {std::pair(80, 10), {16, 2}, {24, 3}}) {
        depot->Slots = slots;
        ui->Redraw();
        co_await Frames(1);
        const auto cells = std::ranges::count_if(ui->Cells, [](const auto& cell) { return cell->Active(); });
        Check(ui->Rows == rows && cells == slots
                  && std::abs(ui->WindowRect->Height() - ZelkW5DepotUi::HeightFor(rows) - dressing) < 0.6f
                  && std::abs(ui->WindowRect->Width() - 389) < 0.1f && Judges::IsOnScreen(ui->WindowRect),
              Format("{0} hücre → {1} satır, pencere {2:0.#} × {3:0.#}, ekranın içinde", slots, ui->Rows, ui->WindowRect->Width(),
                     ui->WindowRect->Height()));
        CheckTexts(*ui->WindowRect, Format("{0} satır", rows));
        co_await Shot(Format("{0}satir", rows));
    }
}

Routine ZelkW5DepoTest::Money()
{
    const auto view = [this] { return ui->MoneyBoxView(); };
    // Builds the first four parts of the box's view, including the bar after them, so that a
    // caller can append the amounts: kind, title, two captions, then gold/silver/copper and
    // points.
    const auto captions = [](const char* kind, const char* title, const char* money, const char* points) {
        return Format("{0}|{1}|{2}|{3}|", kind, Upper(T(title)), Upper(T(money)), Upper(T(points)));
    };
    // The text is only a view and is held by a coroutine; the callers pass literals, which outlive
    // its wait.
    const auto type = [this](Field field, std::string_view text) -> Routine {
        ui->TypeMoney(field, text);
        co_await Frames(1);
    };
    // 50000 is 5 gold at 10000 copper each. Points of -1 stand for an amount that is not known
    // yet.
    depot->Items.FreeMoney = 50000;
    depot->SetPlayerPoints(-1);
    int32_t calls = ui->ModuleCalls;
    co_await Click("W5Depo_Pencere/Yatir");
    Check(ui->DialogKind() == "money"
              && view() == captions("yatir", "W5.DEPO.DEPOSIT", "W5.DEPO.IN_GOLD", "W5.DEPO.IN_POINTS") + "0/0/0|0"
              && UI::ZelkW5EscOrder::TopModalOpen(),
          "«YATIR» → para kutusu: W5 başlık YATIR, GİRİLEN ALTIN / GİRİLEN PUAN yazıları, alanlar 0 — " + view());
    const auto box = ui->DialogRect();
    if (!box)
        co_return;
    // The steps build on each other. Silver is cut from 150 to 99; then 9 gold and 99 silver make
    // 99900, more than the free 50000, so the fields drop to 5/0/0. Points fall to 0 because the
    // player's amount is unknown.
    const struct {
        Field Where;
        const char *Typed, *Shown, *What;
    } limits[] = {{Silver, "150", "|0/99/0|", "gümüş 150 → 99 (kırpma)"},
                  {Gold, "9", "|5/0/0|", "9 altın 99 gümüş > serbest para 50 000 → 5/0/0"},
                  {Points, "999999999", "/0|0", "oyuncu Puanı bilinmiyor → yatırılacak Puan 0'a kırpıldı (DEPO-QA-1 P2-7)"}};
    for (const auto& limit : limits) {
        co_await type(limit.Where, limit.Typed);
        Check(Base::Contains(view(), limit.Shown), std::string(limit.What) + " — " + view());
    }
    co_await Shot("para_yatir");
    CheckTexts(*box, "para kutusu");
    const Rect place = Judges::ScreenRect(box), ok = Judges::ScreenRect(Eyes::Find("W5DepoModal/ensurebtn")),
               cancel = Judges::ScreenRect(Eyes::Find("W5DepoModal/cancelbtn"));
    const std::vector<std::string> old = OldPictures(*box);
    // Works whichever button stands on the left: for 100 to 200 and 216 to 316 it is 216 - 200 =
    // 16.
    const float gap = std::max(ok.X, cancel.X) - std::min(ok.Right(), cancel.Right());
    Check(place.Width >= 280 && place.Width <= 340 && std::abs(ok.Y - cancel.Y) < 1 && std::abs(ok.Width - cancel.Width) < 1
              && std::abs(gap - 16) < 1 && AreIngots(old),
          Format("para kutusu {0:0} × {1:0}: ONAYLA / İPTAL W5, tek hizada; özgün çizim yalnız külçe ({2})", place.Width,
                 place.Height, Base::Join(old, ",")));
    const auto layer = box->MyNode().FindAbove<Engine::Ui::Canvas>();
    constexpr int32_t aboveWindows = 28000;
    Check(layer && layer->OverridesSorting() && layer->SortingOrder() == aboveWindows
              && Eyes::IsUncovered(*Eyes::Find("W5DepoModal/ensurebtn")),
          Format("kutu katmanı kendi sırasında ({0}): çanta ve öteki pencerelerin üstünde", layer ? layer->SortingOrder() : -1));
    const auto events = Engine::Ui::EventSystem::Current();
    // The centre alone would miss a window that covers just the side of the box, so a point 4
    // inside the right edge is tried as well.
    for (const Engine::Vec2 point : {place.Center(), {place.Right() - 4, place.Center().Y}}) {
        const Engine::Ui::Hit hit = events->TopHit(point);
        Check(hit && (hit.Node == &box->MyNode() || hit.Node->IsBelow(box->MyNode())),
              Format("para kutusu üstte: ({0:0},{1:0}) en üst {2}", point.X, point.Y, hit ? hit.Node->Name : "yok"));
    }
    // Lies away from the box, so being over the UI there shows that the whole screen is shielded
    // while the box is open.
    const Engine::Vec2 corner{float(width) - 8, 8};
    Check(client->ui->IsOverUi(corner),
          Format("kutu açıkken ekran köşesi ({0:0},{1:0}) dünyaya tıklamıyor (tam ekran tutucu)", corner.X, corner.Y));

    // Silver and copper are still 0 from the earlier cut, so 1 gold and 5 copper make 10000 + 5 =
    // 10005.
    co_await type(Gold, "1");
    co_await type(Copper, "5");
    co_await Click("W5DepoModal/ensurebtn");
    Check(ui->ModuleCalls == calls + 1 && ui->LastCall == "DepositMoney(10005,0)" && Noted("depo yatır 10005") == 1
              && !ui->ModalShown(),
          "ONAYLA → modül DepositMoney(10005, 0), 4725 gitti, kutu kapandı (" + ui->LastCall + ")");
    // With the amount known, 7 of 50 points are not cut. No money is typed, so the call carries 0
    // and 7.
    depot->SetPlayerPoints(50);
    co_await Click("W5Depo_Pencere/Yatir");
    co_await type(Points, "7");
    co_await Click("W5DepoModal/ensurebtn");
    Check(ui->LastCall == "DepositMoney(0,7)" && !ui->ModalShown(), "7 Puan → " + ui->LastCall);
    depot->SetPlayerPoints(-1);
    co_await Click("W5Depo_Pencere/Yatir");
    co_await Confirm();
    Check(Told("25063:DP.54") && ui->ModalShown(), "boş ONAYLA → modülün 25063 uyarısı, kutu açık kaldı");
    // Counted anew after the deposits and the refused empty confirm; it serves both the Escape
    // below and the cancelled withdrawal at the end.
    calls = ui->ModuleCalls;
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(1);
    Check(!ui->ModalShown() && ui->Open() && ui->ModuleCalls == calls,
          "ESC → yalnız para kutusu kapandı (depo açık, gönderim yok)");

    co_await Click("W5Depo_Pencere/Cek");
    // Withdrawing is limited by the depot's money instead: 999 gold is 9990000, more than the
    // 1234567 stored, so all of it is filled in.
    co_await type(Gold, "999");
    Check(view() == captions("cek", "W5.DEPO.WITHDRAW", "W5.DEPO.OUT_GOLD", "W5.DEPO.OUT_POINTS") + "123/45/67|0",
          "«ÇEK» → ÇEK başlığı, ÇIKAN ALTIN / PUAN GİR; 999 altın → depo parası 123/45/67 — " + view());
    co_await type(Points, "1000");
    Check(view().ends_with("|345"), "çekme puanı > depo puanı → 345 — " + view());
    co_await Shot("para_cek");
    co_await Click("W5DepoModal/cancelbtn");
    Check(!ui->ModalShown() && ui->ModuleCalls == calls, "İPTAL → kapandı, gönderim yok");
}

Routine ZelkW5DepoTest::Expanding()
{
    co_await Click("W5Depo_Pencere/Genislet");
    const auto* const asked = since->ToldKey("73654:DP.52");
    Check(asked && Base::Contains(Bare(asked->Text), "100") && UI::ZelkW5EscOrder::TopModalOpen(),
          "«GENİŞLET» (24 hücre) → onay 73654, bedel 100: «" + (asked ? Bare(asked->Text) : "") + "»");
    co_await Shot("genislet_onay");
    // The request for another row may go out only after this answer; the click alone just asks.
    ZelkMsgBallUi::AnswerPending(true);
    co_await Frames(1);
    Check(Noted("depo satırı ekle") == 1, "onay Tamam → AddLine (4756)");
    // A full depot cannot get another row, so expanding turns to the tabs. With one open, the
    // purchase that Play has switched off gives the first message; with all six open, the second
    // one says there is nothing left.
    depot->Slots = DepotLimits::MaxSlots;
    for (const auto& [tabs, key, what] : {std::tuple(1, "6513:DP.44", "80 hücre, sekme 2 kapalı → sekme zinciri: 6513"),
                                          {6, "73652:DP.51", "80 hücre, bütün sekmeler açık → 73652 modal"}}) {
        depot->OpenTabs = tabs;
        Mark();
        ui->ClickExpand();
        co_await Frames(1);
        Check(Told(key), what);
        CloseNotices();
    }
    // Back to three rows and two tabs, the state in which the password routines and Neighbours use
    // the window.
    depot->Slots = 24;
    depot->OpenTabs = 2;
    ui->Redraw();
}

}
