/*
 * Plays one errand with two players, A and B, and records the outcomes as numbered results. A buys
 * seven of a good in a shop, splits three off a stack of it in the bag, then walks to a stall that
 * B has just rented and opened. The steps lean on each other: splitting needs the bought goods,
 * and the visit needs the place and the starting point that FindWay chose. Boxes, cursor and split
 * mode are read back through shared static state, so each box has to be answered before the next
 * one is looked at.
 */
#include "Base/EnumName.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Button.h"
#include "Features/Items/ZelkCountRules.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkStall.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "SelfTests/Social/StallWindowsTest.h"
#include "UI/Items/ZelkBagSplit.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkStallClick.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Economy::ZelkStallMode;
using Economy::ZelkStallPlace;
using Engine::Routine;
using Engine::Seconds;
using Items::ZelkPanels::Bag;
using UI::ZelkCursorItem;
using UI::ZelkMsgBallUi;
using UI::ZelkStallClick;
using UI::ZelkW5Modal;
using Cursor = UI::ZelkLinkCursor::Kind;
namespace Split = UI::ZelkBagSplit;

namespace {

/// A buys a few potions, takes some off the stack, and walks to B's stall.
class ZelkW5J55CanliTest final : public StallWindowsTest {
    Routine Play() override;
    Routine ShopStep();
    Routine SplitStep();
    Routine StallStep();
    bool FindWay();
    Routine OpenB();
    Routine Visit();

    // Goods is bought by ShopStep and split by SplitStep, so both must use the same id, and the
    // shop opened with Grocer must have a row for it.
    static constexpr int32_t Goods = 412000, Grocer = 505;
    /// Types a number into the question that is shown, which has the keys.
    Routine Answer(std::string number, std::string shot)
    {
        co_await Hands::Type(number);
        // The picture comes between typing and Return, so that it shows the number while it still
        // stands in the box.
        co_await Shot(std::move(shot));
        co_await Hands::Press(Engine::Key::Return);
        co_await Frames(1);
    }
    Engine::Ref<UI::ZelkItemCell> Cell(const Items::ZelkCell& at) const { return Ui().Items->FindCell(at.Panel, at.X, at.Y); }
    // FindWay writes this for each candidate that it tries, so it is a usable starting point only
    // once FindWay has returned true.
    Vec2 _from;    // where A sets off
};

const Scenario::Entry<ZelkW5J55CanliTest> w5J55CanliTest({.Switch = "-zelkW5J55Canli",
                                                          .Tag = "[W5-J55-CANLI]",
                                                          .Report = "log.txt",
                                                          .Form = ReportForm::Lines,
                                                          .Pictures = "{0:00}_{1}.png",
                                                          .Folder = "j55_canli",
                                                          .Table = "tablo.tsv",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .LogInSeconds = 120,
                                                          .MostSeconds = 600});

Routine ZelkW5J55CanliTest::Play()
{
    co_await Goto(1);
    co_await ShopStep();
    co_await SplitStep();
    // A step that leaves by a plain co_return does not hold back the next one, so each step tests
    // again what it needs.
    co_await StallStep();
}

Routine ZelkW5J55CanliTest::ShopStep()
{
    // Seven is more than the default of 1, which shows that the typed number counts, and more than
    // the 3 that SplitStep takes off: a fresh stack of 7 leaves 4 behind.
    constexpr int32_t count = 7;
    co_await AddMoney(100000);
    Chat(Format(".shop {0}", Grocer));
    co_await WaitFor([this] { return inventory->Shop && Ui().Shop->Open(); }, 8, "dükkân açık");
    const auto& cells = Ui().Shop->GoodsCells;
    // A cell may have no row, so that is tested before the item id is read.
    const auto cell = std::ranges::find_if(cells, [](const auto& each) { return each->row && each->row->ItemId == Goods; });
    if (cell == cells.end())
        co_return Fail(Format("dükkân {0} açık, mal {1} yok", Grocer, Goods));
    // A copy, so that the price and the row number stay at hand without holding on to the shop's
    // cells.
    const Items::ZelkShopRow row = *(*cell)->row;
    Step(Format("dükkân {0} açık, mal {1} satır {2} birim {3}", Grocer, Goods, row.Row, row.UnitPrice));
    // Both are read after the money was added and before anything is bought, so 1c can ask for
    // exact differences: 7 more potions, and less money by exactly the total.
    const int32_t held = inventory->CountInBag(Goods);
    const int64_t money = inventory->TotalMoney();
    co_await Hands::Click(*cell);
    co_await Frames(2);
    const auto box = ZelkW5Modal::Current;
    // Without a box both texts stay empty, so 1a is recorded as failed before the step leaves.
    const std::string typed = box ? box->input->Text() : "", asked = box ? box->text->ShownText() : "";
    Result("1a adet kutusu", typed == "1" && asked == UI::ZelkNoticeOut::T(1822),
           Format("«{0}», alan «{1}», aralık 1…{2} (CanPutItemNum {3})", asked, typed, Ui().Shop->LastCountMax,
                  inventory->CanPutItemNum(Goods)));
    if (!box)
        co_return;
    co_await Shot("dukkan_adet_varsayilan");
    co_await Answer(std::to_string(count), "dukkan_adet");
    // Worked out from the unit price, the count and the two factors, not read from the box. 1b
    // only asks whether a box is open; 1c holds the money that was really paid against this
    // number.
    const int64_t total =
        Items::ZelkCountRules::BuyTotal(row.UnitPrice, count, UI::ZelkShopUi::PkSellRate(), UI::ZelkShopUi::VipBuyFactor());
    Result("1b D.41 onayı", ZelkMsgBallUi::ModalOpen(),
           Format("gösterilen toplam {0} ({1})", total, UI::ZelkNoticeOut::MoneyJyt(total)));
    co_await Shot("dukkan_onay");
    co_await Hands::Click(ZelkMsgBallUi::BoxButton(/*ok*/ true));
    // This waits for at least seven more and then one second longer, while 1c asks for exactly
    // seven, so a purchase that brings too many is noticed as well.
    co_await Await([&] { return inventory->CountInBag(Goods) >= held + count; }, 8);
    co_await Seconds(1);
    Result("1c 7 iksir alındı", inventory->CountInBag(Goods) == held + count && inventory->TotalMoney() == money - total,
           Format("çanta {0} → {1}; para {2} → {3} (onayda {4})", held, inventory->CountInBag(Goods), money,
                  inventory->TotalMoney(), total));
    co_await Shot("dukkan_sonra");
    inventory->CloseShop();
    co_await WaitFor([this] { return !inventory->Shop; }, 5, "dükkân kapandı");
}

Routine ZelkW5J55CanliTest::SplitStep()
{
    constexpr int32_t part = 3;
    Ui().Items->OpenBag();
    co_await Seconds(0.5f);
    const ItemPtr stack = inventory->FirstInBag(Goods);
    const auto free = inventory->FreeBagCell();
    // A stack of exactly 3 will not do: something has to stay at the source, or 2c would find no
    // rest to count.
    Check(stack && stack->Count > part && free, Format("bölünecek yığın {0} ve boş hücre {1}", stack ? stack->ToString() : "",
                                                       free ? Format("({0}, {1})", free->X, free->Y) : ""));
    if (!stack || !free)
        co_return;
    // Kept as plain values, because the item behind the pointer is itself expected to change when
    // the stack is split.
    const int32_t before = stack->Count, total = inventory->CountInBag(Goods);
    const Items::ZelkCell from{stack->Panel, stack->X, stack->Y};
    co_await Hands::Click("Dugme_BN_TRIM1");
    co_await Frames(3);
    Result("2a Ayır → bölme kipi + SPLIT imleci", Split::Active && UI::ZelkLinkCursor::Current == Cursor::Split,
           "imleç " + Base::EnumName(UI::ZelkLinkCursor::Current));
    co_await Hands::Click(Cell(from));
    co_await Frames(2);
    const std::string typed = ZelkW5Modal::Current ? ZelkW5Modal::Current->input->Text() : "";
    Result("2b yığına tık → bölme kutusu", typed == "1" && Split::LastMax == before,
           Format("alan «{0}», aralık 1…{1} (yığın {2})", typed, Split::LastMax, before));
    if (!ZelkW5Modal::Current)
        co_return;
    co_await Shot("bolme_kutusu_varsayilan");
    co_await Answer(std::to_string(part), "bolme_kutusu");
    // Nothing is carried right after Return. Once it is, the two halves must add up: with 7
    // before, 3 are on the mouse and 4 are left at the source.
    co_await Await([] { return ZelkCursorItem::Carrying(); }, 6);
    const ItemPtr held = ZelkCursorItem::Held(), rest = inventory->At(from.Panel, from.X, from.Y);
    Result("2c 4323 → 3 farede, yığın −3", held && held->Count == part && rest && rest->Count == before - part,
           Format("fare {0}, kaynak {1}", held ? held->ToString() : "", rest ? rest->ToString() : ""));
    co_await Shot("bolunen_farede");
    co_await Hands::Click(Cell(*free));
    co_await Await([] { return !ZelkCursorItem::Carrying(); }, 5);
    // One more second before judging, since 2d also wants the mode switched off and the number in
    // the bag back at what it was before the split.
    co_await Seconds(1);
    const ItemPtr put = inventory->At(free->Panel, free->X, free->Y);
    Result("2d boş hücreye kondu, kip kapandı",
           !ZelkCursorItem::Carrying() && put && put->Count == part && !Split::Active && inventory->CountInBag(Goods) == total,
           Format("hücre ({0}, {1}) → {2}; toplam {3} → {4}; kip {5}", free->X, free->Y, put ? put->ToString() : "", total,
                  inventory->CountInBag(Goods), Split::Active));
    co_await Shot("bolme_sonra");
    Ui().Items->HideBag();
}

/// A sets off from a point that is out of reach, and can be walked.
bool ZelkW5J55CanliTest::FindWay()
{
    const auto walkable = [this](Vec2 place) { return client->IsWalkable(place.X, place.Y); };
    for (const auto& [_, place] : A().Places)
        for (const Vec2 offset : {Vec2{11.5f, 0}, {-11.5f, 0}, {0, 11.5f}, {0, -11.5f}, {8, 8}, {-8, -8}}) {
            // The straight offsets are 11.5 long and the slanted ones about 11.3 (the root of 8² +
            // 8²), so each start lies well beyond the 6.2 that Visit allows at the end of the
            // walk.
            _from = place.Pos() + offset;
            // The place must be free, as B is going to rent it. Both ends of the walk are tested,
            // the start and the point where A would stop, but not the ground between them.
            if (place.HasOwner() || !place.HasPosition() || !walkable(_from)
                || !walkable(Economy::ZelkStallWalk::WalkPoint(_from, place.Pos())))
                continue;
            _place = place;
            return true;
        }
    return false;
}

Routine ZelkW5J55CanliTest::OpenB()
{
    std::string why;
    // B gets the licence and the sword first and then stands at the seller's point, all before
    // asking to rent.
    co_await GiveB(Economy::ZelkStall::LicenseExcelId);
    co_await GiveB(PeerGift);
    co_await PB->Tp(SellerPoint(*_place));
    why = B().Rent(_place->Index).Why();
    co_await Await([this] { return B().Mode == ZelkStallMode::Preparing; }, 10);
    Check(B().Mode == ZelkStallMode::Preparing,
          Format("B kiraladı #{0} ({1} {2})", _place->Index, Base::EnumName(B().Mode), why));
    ItemPtr sword;
    // With several such items the last one in the bag is taken, and with none the pointer stays
    // null.
    for (const ItemPtr& item : B().Items.Bag())
        if (item->ExcelId == PeerGift)
            sword = item;
    // One good at 12345: Visit expects to find exactly this offer in the buyer's window.
    why = B().Open("J55 Tezgah", {{sword, 12345}}).Why();
    // Both sides have to agree: B's own mode says open, and A's list shows that the place has an
    // owner.
    const auto isOpen = [this] { return A().Place(_place->Index).HasOwner() && B().Mode == ZelkStallMode::Open; };
    co_await Await(isOpen, 10);
    Check(isOpen(), Format("B tezgâhı açtı ({0} {1})", Base::EnumName(B().Mode), why));
}

Routine ZelkW5J55CanliTest::StallStep()
{
    co_await PB->Goto(1);
    // FindWay goes through A's list, and an empty one would look the same as having no free place.
    co_await WaitFor([this] { return !A().Places.empty() && !B().Places.empty(); }, 10, "tezgâh yerleri");
    const bool found = FindWay();
    Check(found, Format("boş tezgâh yeri {0}, A için ({1:0.0}, {2:0.0})", found ? _place->ToString() : "", _from.X, _from.Y));
    if (!found)
        co_return;
    co_await OpenB();
    if (B().Mode != ZelkStallMode::Open)
        co_return;
    // A is moved only after the stall is open, so that the walk begins from _from with something
    // to visit.
    co_await Tp(_from, 1.5);
    co_await Visit();
    // A stops browsing before B closes, so the stall is not taken away under an open window.
    Try(A().CloseBrowse());
    co_await Seconds(1);
    Try(B().Close());
    co_await WaitFor([this] { return B().Mode == ZelkStallMode::None; }, 8, "B tezgâhı kapattı");
}

Routine ZelkW5J55CanliTest::Visit()
{
    constexpr float reach = 6.2f, aboveGround = 0.3f;
    const Vec2 place = _place->Pos();
    const auto& click = Ui().StallClick;
    // The camera has to be at rest before the stall is projected, because the same screen point is
    // used later for the tap.
    client->camRig->distance = 20;
    client->camRig->SnapNow();
    co_await Seconds(0.5f);
    // Ground positions have two coordinates; the second becomes the depth here, and the height
    // goes in between.
    const auto point = client->cam->WorldToScreen({place.X, client->HeightAt(place.X, place.Y) + aboveGround, place.Y});
    const Vec2 screen{point.X, point.Y};
    undo.Set(ZelkStallClick::PointerOverride, screen);
    co_await Seconds(0.5f);
    const float away = (place - Here()).Length();
    Result("3a imleç tezgâhın üstünde", click->HoverIndex == _place->Index && UI::ZelkLinkCursor::Current == Cursor::Pick,
           Format("#{0}, {1}, uzaklık {2:0.0} m", click->HoverIndex, Base::EnumName(UI::ZelkLinkCursor::Current), away));
    // The pointer is moved off the picture once hovering has been judged. The tap is not affected,
    // as it is given its own point.
    ZelkStallClick::PointerOverride = Vec2{-50, -50};

    const std::string note = Format("tezgâh {0} göz at", _place->Index);
    // Made before the tap, so that the command of this visit is counted and an earlier one is not.
    const Records since(*this);
    input->Tap(screen);
    co_await Frames(3);
    // Three frames after the tap A must be walking with nothing sent: the command belongs to the
    // arrival, not to the click.
    Result("3b tık → yürüyüş (18107 henüz yok)", click->Walk.Active() && since.Noted(note) == 0,
           Format("«{0}», uzaklık {1:0.0} m", click->LastResult, away));
    co_await Seconds(0.6f);
    co_await Shot("tezgah_yuruyus");
    co_await Await([&] { return since.Noted(note) > 0; }, 15);
    // Measured as soon as the command is noted and before waiting for the window, so that it is
    // the distance at the time of sending.
    const float distance = (place - Here()).Length();
    const auto isShown = [this] { return A().BuyDialogOpen && UI::ZelkW5StallUi::Instance->BuyShown(); };
    co_await Await(isShown, 8);
    co_await Seconds(0.8f);
    std::vector<std::string> goods;
    for (const Economy::ZelkStallGood& good : A().Browsing)
        goods.push_back(Format("{0}:{1}", good.Item ? good.Item->ExcelId : 0, good.UnitPrice));
    // The command must have gone out exactly once, and from within reach, so neither a repeated
    // one nor one sent on the way passes.
    Result("3c varınca 18107 → alıcı penceresi",
           since.Noted(note) == 1 && distance <= reach && isShown() && A().Browsing.size() == 1
               && A().Browsing[0].UnitPrice == 12345,
           Format("gönderimde uzaklık {0:0.00} m, pencere {1}, mallar {2}", distance, isShown(), Base::Join(goods, ", ")));
    co_await Shot("tezgah_alici_penceresi");
}

}

}
