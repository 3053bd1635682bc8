/*
 * Drives the window that moves a refine level into a reel (ToReel) and out of it (FromReel), using
 * made items, clicks and fed server answers, and checks slots, texts, sounds and sent packets.
 * Impart runs three routines in a fixed order. The first two walk through one panel each, and the
 * third opens rival windows in turn to see which one closes. All of them share the one window and
 * the one Impart module, so slots and the Points function carry over between steps, and many
 * checks rely on what an earlier step left lying there.
 */
#include "SelfTests/Forge/ZelkW5Sv49Test.h"
#include "Features/Items/ZelkImpart.h"
#include "Features/Items/ZelkUnbind.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Forge/MadeItems.h"
#include "SelfTests/Records.h"
#include "UI/Contest/ZelkW5MasterExchangeUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ImpartUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Services/ZelkW5UnbindUi.h"
#include "UI/Services/ZelkW5WarFlagUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game::FmiCmd;
using Base::Format;
using Engine::Routine;
using Items::ItemPtr;
using Items::ZelkImpart;
using Items::ZelkInventory;
using Items::ZelkPanels::Bag;
using Protocol::Game::NoPara;
using UI::ZelkMsgBallUi;
using UI::ZelkW5ImpartUi;

namespace {

constexpr int32_t ToReel = ZelkImpart::ImpartPanel, FromReel = ZelkImpart::InheritPanel;
constexpr uint32_t Sword = 150001, Card = 651452, Reel15 = 423206, Potion = 411000;

// The refine level stands before y because most callers leave y at 0, so a caller that needs a row
// must also pass a level. In the two windows' own panels x is the slot number. Panel, x and y are
// narrowed to one byte, so they must stay within 0 to 255.
ItemPtr Put(MadeItems& items, uint32_t kind, int32_t panel, int32_t x, int32_t upgrade = 0, int32_t y = 0)
{
    Items::ItemWholeInfo what;
    what.ExcelId = kind;
    what.Panel = uint8_t(panel);
    what.X = uint8_t(x);
    what.Y = uint8_t(y);
    what.LevelupItemLevel = upgrade;
    return items.Put(what);
}

// Only empty cells get a potion, so items already in the bags keep their places.
void FillBags(MadeItems& items)
{
    for (const int32_t bag : ZelkInventory::FlagPanels)
        for (int32_t y = 0; y < Items::ZelkPanels::BagHeight; y++)
            for (int32_t x = 0; x < Items::ZelkPanels::BagWidth; x++)
                if (!ZelkInventory::Instance->At(bag, x, y))
                    Put(items, Potion, bag, x, 0, y);
}

const ZelkImpart& Module() { return *Systems::ZelkSystems::Instance->Impart(); }

}

/// A refine level goes into a reel, and from a reel to other equipment.
Routine ZelkW5Sv49Test::Impart()
{
    co_await Built<ZelkW5ImpartUi>("#24-25 传功 / 继承 kuruldu, doku 61 / 696 içe aktarılmış", ZelkW5ImpartUi::ArtLoaded);
    if (!ZelkW5ImpartUi::Instance || !Systems::ZelkSystems::Instance->Impart())
        co_return Fail("aktarım penceresi ya da modülü yok");
    // ImpartToReel replaces Points with made-up balances, so the module's own function has to be
    // handed over before that routine starts.
    Restores later;
    later.Keep(Systems::ZelkSystems::Instance->Impart()->Points);
    co_await ImpartToReel();
    co_await InheritFromReel();
    co_await ImpartAmongWindows();
}

Routine ZelkW5Sv49Test::ImpartToReel()
{
    const auto window = ZelkW5ImpartUi::Instance;
    ZelkImpart& module = *Systems::ZelkSystems::Instance->Impart();
    MadeItems items;
    Records since(*this);
    // Marking before the item is placed limits the next check to what this placing caused, and the
    // frame gives the window time to react. The captures live in the lambda object and not in the
    // coroutine, so the lambda must stay a named local for as long as it is awaited.
    const auto put = [&](const ItemPtr& item) -> Routine {
        since.Mark();
        window->PutFromBag(ToReel, item);
        co_await Frames(1);
    };
    const auto ok = [&](int64_t points) -> Routine {
        // The balance is captured by value because this function stays in the module after the
        // routine and its parameter are gone.
        module.Points = [points] { return points; };
        since.Mark();
        window->Click(ToReel, "ok");
        co_await Frames(1);
    };

    Open(uint16_t(ToReel));
    co_await Engine::Seconds(0.4);
    // Read while the slots are still empty: the label is then the bare text without a number, and
    // the price checks below build on it, as in empty + "176 Puan".
    const std::string empty = window->CostText();
    // Braces are doubled here because this text goes through Format; the plain strings further
    // down write them once.
    Check(window->ImpartOpen() && window->Text(ToReel, 0) == UI::ZelkNoticeOut::T(94712) && empty == UI::ZelkNoticeOut::T(42904)
              && window->Text(ToReel, 2).size() > 40,
          Format("13523 {{85}} → açıldı: «{0}» / «{1}» / 42933 «{2}»", window->Text(ToReel, 0), empty,
                 Short(window->Text(ToReel, 2), 22)));
    const ItemPtr card = Put(items, Card, Bag, 1);
    // The card comes first on purpose: without equipment in the main slot it must be refused. It
    // stays in the bag and is used again once a sword lies there.
    co_await put(card);
    Check(since.ToldKey("94713:SV49.85-86") && !module.At(ToReel, ZelkImpart::CardCell),
          "ekipmansız indirim kartı → 94713, yuvaya girmedi");
    // One level below the module's minimum, so the refusal is tried right at the boundary.
    co_await put(Put(items, Sword, Bag, 2, module.MinRefineLevel() - 1));
    Check(since.ToldKey("21150:SV49.85-86") && !module.At(ToReel, ZelkImpart::MainCell),
          "+9 ekipman → kutu 21150, yuvaya girmedi");
    // The refusal above left a message box open, which has to go before the next item is placed.
    ZelkMsgBallUi::EscCancel();
    co_await put(Put(items, Sword, Bag, 3, 12));
    const std::string plain = module.CostLabel(false);
    Check(module.At(ToReel, ZelkImpart::MainCell) && window->CostText() == plain && plain == empty + "176 Puan",
          "+12 kılıç → yuva 0, «" + window->CostText() + "»");
    co_await put(card);
    // Both comparisons are needed: the first ties the label to the module's own reckoning, the
    // second pins the number, 88 instead of the 176 without a card.
    Check(module.At(ToReel, ZelkImpart::CardCell) && window->CostText() == module.CostLabel(true)
              && window->CostText() == empty + "88 Puan",
          Format("indirim kartı 651452 (0.9) → yuva 2, «{0}» (kartsız «{1}»)", window->CostText(), plain));
    co_await put(Put(items, Sword, Bag, 4, 12));
    // Placing equipment writes the price without the card, even though the card still lies in its
    // slot. The last condition makes sure that the two labels really differ, as otherwise the
    // middle one would prove nothing.
    Check(module.At(ToReel, ZelkImpart::CardCell) && window->CostText() == module.CostLabel(false)
              && window->CostText() != module.CostLabel(true),
          Format("kart dururken yeni ekipman → etiket kartsız (orijinal tuhaflık) «{0}», onay / yenileme kartlı «{1}»",
                 window->CostText(), module.CostLabel(true)));
    // Opening the panel again while it is already open works the label out anew, this time with
    // the card.
    Open(uint16_t(ToReel));
    co_await Frames(1);
    Check(window->CostText() == module.CostLabel(true), "yeniden gösterim (RefreshData) → kartlı maliyet");
    co_await Shot("aktarim_aritma");

    co_await ok(0);
    Check(since.ToldKey("91838:SV49.85-86") && since.Sent(FMI_CTOS_ER_IMPART_REEL) == 0, "Puan 0 → 91838, gönderim yok");
    // A balance far above the price, where the 0 before it fell short, so this click gets as far
    // as the question.
    co_await ok(INT64_MAX / 4);
    // The operands must keep this order: the packet leaves only once the box has been answered, so
    // counting first would find none.
    Check(ZelkMsgBallUi::AnswerPending(true) && since.Sent(FMI_CTOS_ER_IMPART_REEL) == 1,
          "Puan yeterli → kutu 91840 → Tamam → 11998");
    // Both answers are fed one after the other without a new request: 1 stands for success with
    // sound 320, 2 for failure with sound 321.
    for (const bool succeeds : {true, false}) {
        Feed(FMI_STOC_ITEM_IMPART_REEL_RETURN, succeeds ? 1 : 2, NoPara, NoPara);
        co_await Frames(1);
        Check(window->LastSound == (succeeds ? 320 : 321) && window->EffectMissing == 0 && Fx::ZelkFx::Has(75456),
              succeeds ? Format("13258 {{1}} → ses 320, efekt 75456 FxCatalog'da var (eksik {0})", window->EffectMissing)
                       : "13258 {2} → ses 321");
    }
    window->HandleUse(*window->Cells(ToReel)[ZelkImpart::CardCell]);
    co_await Frames(1);
    // CostLabel(true) counts a card only if one lies in the slot, so with the slot empty it gives
    // the full price.
    Check(!module.At(ToReel, ZelkImpart::CardCell) && window->CostText() == module.CostLabel(true),
          "kart yuvası sağ tık → çantaya, kartsız maliyet");
    since.Mark();
    window->Click(ToReel, "close");
    co_await Frames(1);
    Check(!window->ImpartOpen() && since.Sent(FMI_CTOS_ER_CLOSEDLG, ZelkImpart::ImpartCloseDlg) == 1
              && since.Sent(FMI_CTOS_ER_PANELSTATE, ToReel) == 1,
          "X → kapandı: 4553 {27} + 4215 {85, 0}");
}

Routine ZelkW5Sv49Test::InheritFromReel()
{
    const auto window = ZelkW5ImpartUi::Instance;
    ZelkImpart& module = *Systems::ZelkSystems::Instance->Impart();
    MadeItems items;
    Records since(*this);
    const auto put = [&](const ItemPtr& item) -> Routine {
        since.Mark();
        window->PutFromBag(FromReel, item);
        co_await Frames(1);
    };

    Open(uint16_t(FromReel));
    co_await Engine::Seconds(0.4);
    Check(window->InheritOpen() && window->Text(FromReel, 0) == UI::ZelkNoticeOut::T(42903)
              && window->Text(FromReel, 2).size() > 40,
          "13523 {86} → açıldı: «" + window->Text(FromReel, 0) + "» / 42934");
    // The reel goes in first, since equipment is measured against the level that the reel holds.
    co_await put(Put(items, Reel15, Bag, 5));
    Check(bool(module.At(FromReel, ZelkImpart::ReelCell)), "parşömen 423206 (sv 15) → yuva 1");
    // Equal levels are refused as well: the equipment must be below the reel, so +15 against 15
    // fails and +12 below passes.
    co_await put(Put(items, Sword, Bag, 6, 15));
    Check(since.ToldKey("21152:SV49.85-86") && !module.At(FromReel, ZelkImpart::MainCell),
          "+15 ekipman ≥ parşömen 15 → kutu 21152");
    ZelkMsgBallUi::EscCancel();
    co_await put(Put(items, Sword, Bag, 7, 12));
    Check(bool(module.At(FromReel, ZelkImpart::MainCell)), "+12 ekipman → yuva 0");
    co_await Shot("aktarim_aktar");

    // Nothing fits into the bags, and the last result still lies in the window.
    {
        MadeItems filling;
        // The results are put straight into the result slots of both panels, as if an earlier
        // transfer had left them there. This has to happen before the bags are filled, so that
        // neither has anywhere to go.
        Put(filling, Sword, FromReel, ZelkImpart::InheritResultCell, 14);
        Put(filling, Reel15, ToReel, ZelkImpart::ImpartResultCell);
        FillBags(filling);
        Check(std::ranges::none_of(ZelkInventory::FlagPanels, [&](int32_t bag) { return module.FreeBagCell(bag).has_value(); }),
              "çanta sekmeleri dolu (test hazırlığı)");
        // One cell is emptied so that the item under test can lie in it. The item then fills that
        // cell itself, and the bags are full again at the moment of placing.
        const ItemPtr last = ZelkInventory::Instance->At(Bag, 0, 9);
        filling.Take(last->Erid);
        since.Mark();
        const ItemPtr reel = Put(filling, Reel15 + 1, Bag, 0, 0, 9);
        // This call and PutImpart below go to the module directly and not through PutFromBag.
        module.PutInherit(reel);
        co_await Frames(1);
        Check(since.ToldKey("2904:SV49.85-86") && module.At(FromReel, ZelkImpart::InheritResultCell),
              "sonuç yuvası dolu + çanta dolu → 2904, durdu (86)");
        // The reel has to leave cell (0, 9) before the sword can take its place.
        filling.Take(reel->Erid);
        since.Mark();
        const ItemPtr sword = Put(filling, Sword, Bag, 0, 13, 9);
        module.PutImpart(sword);
        co_await Frames(1);
        // The two directions differ here: PutInherit stops at the full bags, while PutImpart gives
        // the same notice and still places the sword. The old result must survive in both cases.
        Check(since.ToldKey("2904:SV49.85-86") && module.At(ToReel, ZelkImpart::MainCell) == sword
                  && module.At(ToReel, ZelkImpart::ImpartResultCell),
              "sonuç yuvası dolu + çanta dolu → 2904, ekipman yine de yuva 0'a (85 devam eder)");
    }

    since.Mark();
    window->Click(FromReel, "ok");
    co_await Frames(1);
    Check(ZelkMsgBallUi::AnswerPending(true) && since.Sent(FMI_CTOS_ER_INHERIT_REEL) == 1,
          "«Aktar» → kutu 91844 → Tamam → 11999");
    Feed(FMI_STOC_ITEM_INHERIT_RETURN, ZelkImpart::InheritSuccess, NoPara, NoPara);
    co_await Frames(1);
    Check(window->LastSound == 320, "13259 {3} → ses 320");
    // Counts from the latest Mark. There is none between the button and ESC, so the count goes
    // from 1 to 2.
    const auto returns = [&since] { return since.Sent(FMI_CTOS_ER_CLOSEDLG, ZelkImpart::InheritCloseDlg); };
    since.Mark();
    window->Click(FromReel, "bag");
    co_await Frames(1);
    Check(returns() == 1, "«Çantaya» → 4553 {28}");
    Check(UI::ZelkW5Esc::PressForTest() && !window->InheritOpen() && returns() == 2
              && since.Sent(FMI_CTOS_ER_PANELSTATE, FromReel) == 1,
          "ESC → kapandı: 4553 {28} + 4215 {86, 0}");
}

/// Only one of the windows on the left is open.
Routine ZelkW5Sv49Test::ImpartAmongWindows()
{
    const auto window = ZelkW5ImpartUi::Instance;
    const auto unbind = UI::ZelkW5UnbindUi::Instance;
    const auto flag = UI::ZelkW5WarFlagUi::Instance;
    const auto master = UI::ZelkW5MasterExchangeUi::Instance;
    // Each of these windows takes part in the chain below, so the routine ends here if one is
    // missing.
    if (!unbind || !flag || !master)
        co_return Fail("bağ çözme, savaş yazıtı ya da usta takası penceresi yok");
    Records since(*this);
    // The mark comes before the opening, so packets from a window that gets pushed out count
    // towards the check that follows.
    const auto open = [&](int32_t panel) -> Routine {
        since.Mark();
        Open(uint16_t(panel));
        co_await Engine::Seconds(0.4);
    };
    const auto returned = [&since](uint16_t dialog) { return since.Sent(FMI_CTOS_ER_CLOSEDLG, dialog) > 0; };
    const auto closed = [&since](int32_t panel) { return since.Sent(FMI_CTOS_ER_PANELSTATE, uint16_t(panel)) == 1; };
    constexpr uint16_t masterPanel = Repute::ZelkRepute::MasterValExchangePanel;

    co_await open(ToReel);
    co_await open(FromReel);
    Check(window->InheritOpen() && !window->ImpartOpen() && returned(ZelkImpart::ImpartCloseDlg) && closed(ToReel),
          "85 açıkken 86 → 85 kapandı (4553 {27} + 4215 {85, 0})");
    // This opening does not go through the open helper, so it needs its own mark. A bare node
    // announced as a Left window is enough to push out the panel, and no real depot has to be
    // built.
    since.Mark();
    const auto depot = Engine::Node::Create("DepoYerine");
    UI::ZelkWindowKinds::Opened(client->ui, UI::ZelkWindowKinds::Kind::Left, depot);
    co_await Frames(1);
    Check(!window->InheritOpen() && returned(ZelkImpart::InheritCloseDlg), "depo (LEFT) açılınca → 86 kapandı (4553 {28})");
    depot->Destroy();

    // From here on each window opened is also the starting point for the next check, so the steps
    // can't be reordered or dropped singly.
    co_await open(Items::ZelkUnbind::Panel);
    co_await open(Ztl::ZelkWarFlag::Panel);
    Check(flag->Open() && !unbind->Open() && returned(Items::ZelkUnbind::CloseDlgId),
          "bağ çözme açıkken Savaş Yazıtı → bağ çözme kapandı (4553 {36})");
    co_await open(ToReel);
    Check(window->ImpartOpen() && !flag->Open(), "Savaş Yazıtı açıkken 85 → Savaş Yazıtı kapandı");
    co_await open(masterPanel);
    Check(master->Open() && !window->ImpartOpen() && returned(ZelkImpart::ImpartCloseDlg),
          "85 açıkken usta takası → 85 kapandı (4553 {27})");
    co_await open(ToReel);
    Check(window->ImpartOpen() && !master->Open() && closed(masterPanel),
          "usta takası açıkken 85 → usta takası kapandı (4215 {84, 0})");
    co_await open(masterPanel);
    Check(UI::ZelkW5Esc::PressForTest() && !master->Open() && closed(masterPanel), "usta takası ESC → kapandı");
    co_await open(ToReel);

    // On the way to another map nothing moves, but the price is told.
    MadeItems items;
    const ItemPtr sword = Put(items, Sword, Bag, 6, 18);
    {
        Restores away;
        // The phase is changed only within this block, around the single attempt to place the
        // sword.
        away.Set(client, &Game::ZelkGameClient::Phase, Net::NetPhase::LoadingScene);
        window->PutFromBag(ToReel, sword);
    }
    // With nothing in the slot the price has to come from the bag item itself, hence the CostLabel
    // that takes the sword.
    Check(!Module().At(ToReel, ZelkImpart::MainCell) && window->CostText() == Module().CostLabel(sword, false),
          "yerleştirme başarısız → etiket çanta eşyasından (+18) «" + window->CostText() + "»");
    window->Click(ToReel, "close");
    co_await Frames(1);
}

}
