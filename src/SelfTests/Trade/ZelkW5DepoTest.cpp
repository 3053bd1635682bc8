#include "SelfTests/Trade/ZelkW5DepoTest.h"

#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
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
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using Self = ZelkW5DepoTest;
using UI::ZelkCursorItem;
using UI::ZelkMsgBallUi;
using UI::ZelkW5DepotUi;
using UI::ZelkUiText::T;

namespace {

enum Field : size_t { Gold, Silver, Copper, Points };
constexpr int32_t FirstTab = DepotLimits::Panels[0], SecondTab = DepotLimits::Panels[1];
constexpr float OpeningTime = 0.6f;

const Scenario::Entry<Self> entry({.Switch = "-zelkW5DepoTest",
                                   .Tag = "[W5-DEPO-TEST]",
                                   .Kind = ScenarioKind::Offline,
                                   .World = {.Place = {454, 763}, .Crid = 800002, .Detail = "çevrimdışı depo testi"},
                                   .Form = ReportForm::Lines,
                                   .Files = "ui_depo_",
                                   .FilesNameLanguage = true,
                                   .CountsGlyphs = true});

}

Routine Self::Play()
{
    depot = modules->Depot;
    ui = ZelkW5DepotUi::Instance;
    bagWin = client->ui->Items;
    Check(ui && client->ui->Depot && bagWin, "W5 depo + eski pencere + çanta kuruldu");
    if (!ui || !client->ui->Depot || !bagWin)
        co_return;
    undo.Set(Game::ZelkSystemSwitcher::Override["AddWearHouse"], 0);    // no further tabs can be bought
    undo.Keep(depot->HasPassword);
    undo.Keep(depot->Items.FreeMoney);
    undo.Keep(depot->Items.KeyMap);
    undo.Later([this] {
        std::string why;
        depot->Close(why);
        bagWin->HideBag();
    });
    depot->Slots = 24;
    depot->DepotMoney = 1234567;
    depot->DepotPoint = 345;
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

Routine Self::Open(int32_t tabs)
{
    Inject(Net::RawGameEvent{.Msg = DepotMessages::Opened(tabs)});
    co_await Seconds(OpeningTime);
    ui->Redraw();
    co_await Frames(1);
}

Routine Self::Click(std::string button)
{
    Mark();
    co_await Hands::Click(button);
    co_await Frames(1);
}

Routine Self::Confirm(bool ok)
{
    Mark();
    ok ? ui->ClickDialogOk() : ui->ClickDialogCancel();
    co_await Frames(1);
}

Engine::Ref<UI::ZelkItemCell> Self::Cell(int32_t x, int32_t y) const { return ui->Cells.at(size_t(x + y * DepotLimits::Width)); }

int32_t Self::ShownItems() const
{
    return int32_t(std::ranges::count_if(ui->Cells, [](const auto& cell) { return cell->Active() && cell->icon->Active(); }));
}

Routine Self::Opening()
{
    const bool hadBag = bagWin->BagOpen();
    co_await Open(1);
    const auto& legacy = client->ui->Depot;
    Check(ui->Open() && legacy->Open() && !legacy->Win->MyNode().Active(), "13523 {5, 1} → W5 depo açık, eski pencere gizli");
    Check(ui->TitleText() == Upper(T("W5.WIN.DEPO")) && ui->TitleText() == Upper(Tx(25767)), "başlık «" + ui->TitleText() + "»");
    Check(!hadBag && bagWin->BagOpen(), "çanta kapalıydı → depoyla açıldı");
    const Rect place = Judges::ScreenRect(ui->WindowRect);
    const float bagLeft = Judges::ScreenRect(UI::ZelkW5Windows::Instance->Find<UI::ZelkW5BagWin>()->HitRect()).X;
    Check(place.Right() <= bagLeft + 1 && place.X >= -1 && std::abs(place.Center().Y - float(height) / 2) < 2,
          Format("depo çantanın solunda ({0:0} ≤ {1:0}), dikey orta", place.Right(), bagLeft));
    Check(ShownItems() == 2 && Cell(3, 1)->count->ShownText() == "7", "depo 1: iki eşya simgesi, (3,1) ×7");
    const std::string full = ui->SlotOf(*Cell(0, 0))->State, empty = ui->SlotOf(*Cell(1, 0))->State;
    Check(!full.empty() && full != empty, Format("yuva durumu: dolu «{0}», boş «{1}»", full, empty));

    Check(ui->MoneyView() == "123/45/67|345", "depo parası ve puanı: " + ui->MoneyView());
    std::string words = Game::ZelkTexts::TryGet(92418).value_or("");
    for (const auto& [code, amount] : {std::pair("&001", "123"), {"&002", "45"}, {"&003", "67"}})
        words = Base::Replace(words, code, amount);
    co_await Hands::Point(ui->MoneyZone);
    co_await Frames(2);
    Check(!words.empty() && Bare(ui->TipShown()) == Plain(words), "para ipucu: «" + Bare(ui->TipShown()) + "»");
    const Rect tip = Judges::ScreenRect(ui->TipBox), row = Judges::ScreenRect(ui->MoneyZone);
    const Judges::Texts texts = Judges::TextsIn(*ui->TipBox);
    Check(tip.Y >= row.Top() - 1 && texts.Faults.empty(),
          Format("ipucu para satırının üstünde ({0:0} ≥ {1:0}), yazısı sığıyor", tip.Y, row.Top()) + Judges::Named(texts.Faults));
    co_await Shot("acilis");
    co_await Hands::Point(Engine::Vec2{1, 1});
    UI::ZelkW5GuideBalloon::Hide();    // it would end with the first thing that is taken out
}

/// What is taken up in the depot can be put into the bag, and the other way round.
Routine Self::Moves()
{
    const ItemPtr moved = Put(AnyIcon(0)->Id, {FirstTab, 7, 0}, 990777);
    const auto free = bag->FreeBagCell(Items::ZelkPanels::Bag);
    const auto target = free ? bagWin->FindCell(free->Panel, free->X, free->Y) : nullptr;
    if (!target)
        co_return Fail("çantada boş hücre yok");
    ui->Redraw();
    co_await Hands::Click(Cell(7, 0));
    co_await Frames(1);
    Check(ZelkCursorItem::Held() == moved && ZelkCursorItem::OldPos == Items::ZelkCell{FirstTab, 7, 0},
          "depo eşyasına tık → imleçte " + ZelkCursorItem::LastWhy);
    co_await Shot("imlec_depo");
    co_await Hands::Click(target);
    co_await Frames(1);
    Check(At(free->Panel, free->X, free->Y) == moved && !ZelkCursorItem::Carrying(),
          "imleçteki eşya çanta hücresine → " + moved->ToString());
    co_await Hands::Click(target);
    co_await Hands::Click(Cell(7, 0));
    co_await Frames(1);
    Check(At(FirstTab, 7, 0) == moved && !ZelkCursorItem::Carrying(), "çanta → imleç → depo");

    Mark();
    co_await Hands::Click(Cell(7, 0), Hands::RightButton);
    co_await Frames(1);
    Check(moved->Panel == Items::ZelkPanels::Bag && since->Sent(FmiCmd::FMI_CTOS_ER_UPDATEUIITEMPOS) == 1,
          "depo hücresinde sağ tık → çantaya");
    Drop(moved);
}

void Self::CheckButtons()
{
    std::vector<std::string> faults;
    std::vector<Rect> places;
    for (const auto& [name, key] : {std::pair("Yatir", "W5.DEPO.DEPOSIT"),
                                    {"Cek", "W5.DEPO.WITHDRAW"},
                                    {"Duzenle", "W5.DEPO.SORT"},
                                    {"Genislet", "W5.DEPO.EXPAND"},
                                    {"Sifre", "W5.DEPO.LOCK"}}) {
        const auto button = ui->ButtonNamed(name);
        if (!button || Upper(Caption(button)) != Upper(T(key)) || !Eyes::IsUncovered(*button))
            faults.emplace_back(name);
        else
            places.push_back(Judges::ScreenRect(Engine::Ui::Box::Of(button->MyNode())));
    }
    Check(faults.empty(), "beş düğme yazılı ve tıklanabilir" + Judges::Named(faults));
    if (places.size() < 5)
        return;
    const auto alike = [](float a, float b) { return std::abs(a - b) < 1; };
    const float gap = places[3].X - places[2].Right();
    Check(alike(places[0].X, places[1].X) && alike(places[0].Width, places[1].Width), "YATIR / ÇEK aynı sütun, aynı genişlik");
    Check(alike(places[2].Y, places[3].Y) && alike(places[3].Y, places[4].Y) && alike(places[2].Width, places[3].Width)
              && alike(places[3].Width, places[4].Width) && gap > 0 && alike(gap, places[4].X - places[3].Right()),
          Format("DÜZENLE / GENİŞLET / ŞİFRE: tek hizada, eşit genişlik {0:0}, aralık {1:0}", places[2].Width, gap));

    std::vector<std::string> old;
    for (const auto& image : ui->WindowRect->MyNode().All<Engine::Ui::Image>(true))
        if (const auto& picture = image->ShownSprite();
            picture && picture->Texture->Name.starts_with("ui_") && !image->MyNode().FindAbove<UI::ZelkItemCell>())
            old.push_back(picture->Name);
    Check(std::ranges::all_of(old, [](const std::string& name) { return name.ends_with("YUANBAOA_A"); }),
          "eski çizimlerden yalnız külçe kaldı: " + Base::Join(old, ", "));
    CheckTexts(*ui->WindowRect, "depo");
}

Routine Self::Tabs()
{
    std::vector<std::string> captions;
    bool named = true;
    for (int32_t tab = 0; tab < int32_t(DepotLimits::Panels.size()); tab++) {
        captions.push_back(ui->TabCaption(tab));
        named &= captions.back() == Upper(T("W5.DEPO.TAB" + std::to_string(tab + 1)));
    }
    Check(named && ui->Tab() == 0 && ui->TabSelected(0) && !ui->TabSelected(1), "sekmeler: " + Base::Join(captions, " "));
    Mark();
    ui->ClickTab(1);
    co_await Frames(1);
    Check(ui->Tab() == 0 && Told("6513:DP.44"), "kapalı sekme 2 → 6513 uyarısı, sekme 1 kaldı");
    co_await Shot("kapali_sekme");

    depot->OpenTabs = 2;
    ui->ClickTab(1);
    co_await Frames(1);
    Check(ui->Tab() == 1 && ui->TabSelected(1) && ui->Rows == 3 && ShownItems() == 1 && Cell(1, 0)->panel == SecondTab
              && Cell(1, 0)->icon->Active(),
          "açık sekme 2 → seçili, eşyası hücresinde, 3 satır");
    co_await Shot("sekme2");
    const bool took = ui->PressEsc();
    co_await Seconds(OpeningTime);
    Check(took && !ui->Open() && !depot->IsOpen(), "kapandı");
    co_await Open(2);
    Check(ui->Open() && ui->Tab() == 1, "yeniden açılış: son sekme hatırlandı");
    ui->ClickTab(0);
    co_await Frames(1);
}

/// The window is as high as the player's depot is large.
Routine Self::Rows()
{
    constexpr float paintedHeader = 56;
    const float dressing = ui->Dressed() ? paintedHeader - UI::ZelkW5Ui::Th().windowHeaderH : 0;
    for (const auto& [slots, rows] : {std::pair(80, 10), {16, 2}, {24, 3}}) {
        depot->Slots = slots;
        ui->Redraw();
        co_await Frames(1);
        const auto cells = std::ranges::count_if(ui->Cells, [](const auto& cell) { return cell->Active(); });
        Check(ui->Rows == rows && cells == slots
                  && std::abs(ui->WindowRect->Height() - ZelkW5DepotUi::HeightFor(rows) - dressing) < 0.6f
                  && std::abs(ui->WindowRect->Width() - 389) < 0.1f && Judges::IsOnScreen(ui->WindowRect),
              Format("{0} hücre → {1} satır, ekranda: {2:0} × {3:0}", slots, ui->Rows, ui->WindowRect->Width(),
                     ui->WindowRect->Height()));
        CheckTexts(*ui->WindowRect, Format("{0} satır", rows));
        co_await Shot(Format("{0}satir", rows));
    }
}

Routine Self::Money()
{
    const auto view = [this] { return ui->MoneyBoxView(); };
    const auto captions = [](const char* kind, const char* title, const char* money, const char* points) {
        return Format("{0}|{1}|{2}|{3}|", kind, Upper(T(title)), Upper(T(money)), Upper(T(points)));
    };
    const auto type = [this](Field field, std::string_view text) -> Routine {
        ui->TypeMoney(field, text);
        co_await Frames(1);
    };
    depot->Items.FreeMoney = 50000;
    depot->SetPlayerPoints(-1);
    int32_t calls = ui->ModuleCalls;
    co_await Click("W5Depo_Pencere/Yatir");
    Check(ui->DialogKind() == "money"
              && view() == captions("yatir", "W5.DEPO.DEPOSIT", "W5.DEPO.IN_GOLD", "W5.DEPO.IN_POINTS") + "0/0/0|0"
              && UI::ZelkW5EscOrder::TopModalOpen(),
          "«YATIR» → para kutusu, alanlar 0: " + view());
    const auto box = ui->DialogRect();
    if (!box)
        co_return;
    const struct {
        Field Where;
        const char *Typed, *Shown, *What;
    } limits[] = {{Silver, "150", "|0/99/0|", "gümüş 150 → 99"},
                  {Gold, "9", "|5/0/0|", "9 altın 99 gümüş > serbest para 50 000 → 5 altın"},
                  {Points, "999999999", "/0|0", "oyuncunun puanı bilinmiyor → 0"}};
    for (const auto& limit : limits) {
        co_await type(limit.Where, limit.Typed);
        Check(Base::Contains(view(), limit.Shown), std::string(limit.What) + " — " + view());
    }
    co_await Shot("para_yatir");
    CheckTexts(*box, "para kutusu");
    const Rect place = Judges::ScreenRect(box);
    Check(client->ui->IsOverUi({float(width) - 8, 8}) && Eyes::IsUncovered(*Eyes::Find("W5DepoModal/ensurebtn")),
          "kutu her şeyin üstünde, dünyaya tık yok: " + Judges::Text(place));

    co_await type(Gold, "1");
    co_await type(Copper, "5");
    co_await Click("W5DepoModal/ensurebtn");
    Check(ui->ModuleCalls == calls + 1 && ui->LastCall == "DepositMoney(10005,0)" && Noted("depo yatır 10005") == 1
              && !ui->ModalShown(),
          "ONAYLA → 4725 bir kez, kutu kapandı (" + ui->LastCall + ")");
    co_await Click("W5Depo_Pencere/Yatir");
    co_await Confirm();
    Check(Told("25063:DP.54") && ui->ModalShown(), "boş ONAYLA → 25063 uyarısı, kutu açık kaldı");
    calls = ui->ModuleCalls;
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(1);
    Check(!ui->ModalShown() && ui->Open() && ui->ModuleCalls == calls, "ESC → yalnız para kutusu kapandı");

    co_await Click("W5Depo_Pencere/Cek");
    co_await type(Gold, "999");
    Check(view() == captions("cek", "W5.DEPO.WITHDRAW", "W5.DEPO.OUT_GOLD", "W5.DEPO.OUT_POINTS") + "123/45/67|0",
          "«ÇEK», 999 altın → deponun parası: " + view());
    co_await type(Points, "1000");
    Check(view().ends_with("|345"), "1000 puan → deponun puanı: " + view());
    co_await Shot("para_cek");
    co_await Click("W5DepoModal/cancelbtn");
    Check(!ui->ModalShown() && ui->ModuleCalls == calls, "İPTAL → kapandı, gönderim yok");
}

Routine Self::Expanding()
{
    co_await Click("W5Depo_Pencere/Genislet");
    const auto* const asked = since->ToldKey("73654:DP.52");
    Check(asked && Base::Contains(Bare(asked->Text), "100") && UI::ZelkW5EscOrder::TopModalOpen(),
          "«GENİŞLET» (24 hücre) → onay, bedeli 100: «" + (asked ? Bare(asked->Text) : "") + "»");
    co_await Shot("genislet_onay");
    ZelkMsgBallUi::AnswerPending(true);
    co_await Frames(1);
    Check(Noted("depo satırı ekle") == 1, "Tamam → 4756");
    depot->Slots = DepotLimits::MaxSlots;
    for (const auto& [tabs, key, what] :
         {std::tuple(1, "6513:DP.44", "sekme 2 kapalı → 6513"), {6, "73652:DP.51", "bütün sekmeler açık → 73652"}}) {
        depot->OpenTabs = tabs;
        Mark();
        ui->ClickExpand();
        co_await Frames(1);
        Check(Told(key), std::string("80 hücre, ") + what);
        CloseNotices();
    }
    depot->Slots = 24;
    depot->OpenTabs = 2;
    ui->Redraw();
}

}
