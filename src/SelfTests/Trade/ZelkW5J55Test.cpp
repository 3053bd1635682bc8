/*
 * Tries the count box of the shop, the splitting of stacks and the walk to a stall without a
 * server, by playing the server's part where an answer is needed: it changes stacks, puts items
 * into panels and feeds in messages. Play fetches the windows and runs three groups in order.
 * Splitting fills the cells and items that its three parts share, and each part starts from what
 * the one before left behind; likewise FindPlaces sets the positions for hovering and walking.
 * Mark begins a fresh record, and the checks after it look at what was told, noted or sent since
 * then.
 */
#include "Base/EnumName.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkGhostPot.h"
#include "Features/Items/ZelkCountRules.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkStall.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Items/TezgahStep.h"
#include "SelfTests/Judges.h"
#include "UI/Hud/ZelkW5CarryIcon.h"
#include "UI/Items/ZelkBagSplit.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkStallClick.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ZelkItemDb;
using Items::ZelkShopRow;
using UI::ZelkCursorItem;
using UI::ZelkMsgBallUi;
using UI::ZelkStallClick;
using UI::ZelkW5Modal;
using UI::ZelkUiText::T;
using Cursor = UI::ZelkLinkCursor::Kind;
namespace CountRules = Items::ZelkCountRules;
namespace Split = UI::ZelkBagSplit;

namespace {

/// How many to buy, how many to take off a stack, and the way to a stall, all without a server.
class ZelkW5J55Test final : public TezgahStep {
    Routine Play() override;

    // ---- The shop
    Routine Shop();
    // The rows are taken by value, so each routine keeps its own copy in its frame. The shop is
    // handed a pointer to that copy, which stays good while the routine waits for frames.
    Routine BuySome(ZelkShopRow goods);
    Routine BuyTooMany(ZelkShopRow goods);
    Routine BuyOne(ZelkShopRow goods);

    // ---- The bag
    Routine Splitting();
    Routine TakePart();
    Routine Refusals();
    Routine TakeAll();

    // ---- The world
    Routine Stalls();
    bool FindPlaces();
    Routine Hover();
    Routine WalkToBrowse();
    Routine WalkToRent();
    Vec2 OnPicture(Vec2 ground) const;

    static std::string Asked() { return Bare(Judges::Asked()); }
    // Empty when no box is shown, so a comparison with an expected number fails instead of reading
    // through a null pointer.
    static std::string Typed() { return ZelkW5Modal::Current ? ZelkW5Modal::Current->input->Text() : ""; }
    Routine Answer(std::string_view number);
    // Takes an index into free, not a position in the bag, and needs Splitting to have found all
    // the cells. The cell is looked up again on each call.
    Engine::Ref<UI::ZelkItemCell> BagPlace(size_t i) const
    {
        return bagWin->FindCell(Items::ZelkPanels::Bag, free[i].X, free[i].Y);
    }

    Engine::Ref<UI::ZelkBagUi> bagWin;
    // Four empty bag cells in reading order: 0 gets the stack, 1 the single item, 2 receives the
    // part that is split off, and 3 just gives the pointer a place to rest.
    std::vector<Items::ZelkCell> free;
    ItemPtr stack, single;
    Engine::Ref<ZelkStallClick> click;
    // All three are set by FindPlaces. The walks start from home; near is walked to, and far is
    // only pointed at.
    Vec2 home, near, far;
};

// Nobody logs in here, so the character's place and level come from this entry. FindPlaces
// searches around the spot where the character stands, so another Place may leave it without
// walkable ground.
const Scenario::Entry<ZelkW5J55Test> w5J55Test(
    {.Switch = "-zelkW5J55Test",
     .Tag = "[W5-J55]",
     .Kind = ScenarioKind::Offline,
     .World = {.Place = {454, 763}, .Level = 30, .Crid = 0x7EEC5505, .GlobalId = 900551, .Detail = "çevrimdışı J55 testi"},
     .Form = ReportForm::Lines,
     .Files = "j55_",
     .Folder = "j55_test",
     .CountsGlyphs = true});

Routine ZelkW5J55Test::Play()
{
    bagWin = client->ui->Items;
    click = client->ui->StallClick;
    Check(link->InWorld && client->ui->Shop && bagWin && click, "W5 pencereleri + envanter + bağlantı (oyunda)");
    // The steps use these three without testing them again, so the run ends here if one is absent.
    if (!client->ui->Shop || !bagWin || !click)
        co_return;
    // Registered before the first step, so that the split mode, the carried item and the open bag
    // are also cleared when a step leaves early.
    undo.Later([this] {
        Split::ResetForTest();
        ZelkCursorItem::ResetForTest();
        bagWin->HideBag();
    });
    co_await Shop();
    co_await Splitting();
    co_await Stalls();
}

Routine ZelkW5J55Test::Answer(std::string_view number)
{
    // The box is finished directly, without any keys. If there is no box nothing happens, and the
    // caller's next check finds that the effect is absent.
    if (!ZelkW5Modal::Current)
        co_return;
    ZelkW5Modal::Current->input->SetText(number);
    ZelkW5Modal::Current->Finish(/*okPressed*/ true);
    co_await Frames(1);
}

// ---- the shop

Routine ZelkW5J55Test::Shop()
{
    const auto isCounted = [](const ZelkShopRow& row) { return row.Def() && CountRules::IsMultiBuy(row.Def()->TableType); };
    std::optional<ZelkShopRow> some, one;
    // Runs until ShopRow gives null and keeps the first fitting row of each kind: one that asks
    // for a count and stacks, and one that is bought singly. Both need a price above zero, since
    // the purchases are judged by money.
    for (int32_t i = 0; const ZelkShopRow* const row = ZelkItemDb::ShopRow(i); i++) {
        if (!some && isCounted(*row) && row->Def()->Stackable() && row->UnitPrice > 0)
            some = *row;
        if (!one && row->Def() && !isCounted(*row) && row->UnitPrice > 0)
            one = *row;
    }
    Check(some && one, Format("dükkân grubu {0}: çoklu mal {1} '{2}'; tekli mal {3} (grup {4})", some ? some->Group : -1,
                              some ? some->ItemId : 0, some ? ZelkItemDb::Name(some->ItemId) : "", one ? one->ItemId : 0,
                              one ? one->Group : -1));
    if (!some || !one)
        co_return;
    bag->client = client;    // a shop needs the character
    bag->OpenRemoteShop(some->Group);
    co_await Seconds(0.6f);
    Check(client->ui->Shop->Open() && bag->Shop && bagWin->BagOpen(), "dükkân açık");
    co_await BuySome(*some);
    co_await BuyTooMany(*some);
    // The two goods may belong to different groups, so the shop is closed and opened again with
    // the other group.
    bag->CloseShopLocal();
    bag->OpenRemoteShop(one->Group);
    co_await Seconds(0.6f);
    co_await BuyOne(*one);
    bag->CloseShopLocal();
    co_await Seconds(0.4f);
    // The client was lent to the bag for the shop alone; the bag steps that follow run without it.
    bag->client = nullptr;
}

Routine ZelkW5J55Test::BuySome(ZelkShopRow goods)
{
    constexpr int32_t count = 7;
    // The upper bound comes from the room in the bag, passed through BuyMax. It has to be above 7,
    // or the count typed below would be cut and the total would not fit.
    const int32_t room = bag->CanPutItemNum(goods.ItemId), most = CountRules::BuyMax(room);
    UI::ZelkShopUi& shop = *client->ui->Shop;
    Mark();
    shop.Buy(&goods);
    co_await Frames(2);
    const auto box = ZelkW5Modal::Current;
    Check(box && box->input && Asked() == Tx(1822) && Typed() == "1" && shop.LastCountMax == most && most > count
              && Upper(box->ok->label->ShownText()) == Upper(T("W5.SAYI.OK"))
              && Upper(box->cancel->label->ShownText()) == Upper(T("W5.SAYI.CANCEL")),
          Format("adet kutusu: «{0}», alan «{1}», aralık 1…{2} (CanPutItemNum {3}), düğmeler «{4}» / «{5}»", Asked(), Typed(),
                 shop.LastCountMax, room, box ? box->ok->label->ShownText() : "", box ? box->cancel->label->ShownText() : ""));
    // The number comes first and the confirmation second, so nothing may have been asked about the
    // price yet.
    Check(!Told("26807"), "kutu açıkken onay yok (önce adet)");
    co_await Shot("01_dukkan_adet_kutusu_varsayilan");
    if (box)
        box->input->SetText(std::to_string(count));
    co_await Shot("01_dukkan_adet_kutusu");
    co_await Answer(std::to_string(count));
    const int64_t total = goods.UnitPrice * count;    // to a peaceful player without privileges
    const auto* const asked = since->ToldKey("26807:D.41");
    // The shown text must equal the one that the shop's own helper builds. That text is then
    // searched for the count, so a helper that left the count out would not pass.
    const std::string bill = Plain(UI::ZelkShopUi::BuyConfirmTextCount(ZelkItemDb::Name(goods.ItemId), count, total));
    Check(asked && Bare(asked->Text) == bill && Base::Contains(bill, Tx(18765) + std::to_string(count))
              && ZelkMsgBallUi::ModalOpen(),
          Format("D.41 onayı: «{0}» (toplam {1})", asked ? Line(Bare(asked->Text)) : "", total));
    co_await Shot("02_dukkan_onay");

    // Gives row and count of the first purchase sent since the last Mark, or -1 and -1 if there
    // was none. It reads the record anew on each call, so both turns of the loop below can use it.
    const auto bought = [&] {
        for (const Net::NetCommand& command : since->sent)
            if (const auto* trade = command.As<Net::CmdNpcTrade>())
                return std::pair(trade->Row, trade->Count);
        return std::pair(-1, -1);
    };
    // The poor turn must come first, because it answers the confirmation that is still open from
    // above. The second turn has to ask for a new one.
    for (const bool poor : {true, false}) {
        const int64_t price = UI::ZelkShopUi::BuyCheckValue(goods.UnitPrice, count, UI::ZelkShopUi::VipBuyFactor());
        // The bool counts as 1, so the first turn is a single coin short and the second has the
        // exact sum: for a price of 700 that is 699, then 700.
        bag->SetMoney(price - poor, 0, 0, 0);
        if (!poor) {
            shop.Buy(&goods);
            co_await Frames(2);
            co_await Answer(std::to_string(count));
        }
        Mark();
        ZelkMsgBallUi::AnswerPending(true);
        co_await Seconds(0.4f);
        // One coin short must bring the notice and send nothing; the exact sum must send one
        // purchase with the right row and count.
        if (poor)
            Check(Told("5054:D.45") && bought().first < 0, "para yetmez → 5054");
        else
            Check(bought() == std::pair(goods.Row, count) && since->Sent<Net::CmdNpcTrade>() == 1,
                  Format("ONAYLA → 4276 adet 7 (satır {0}, adet {1})", bought().first, bought().second));
        CloseNotices();
    }
}

Routine ZelkW5J55Test::BuyTooMany(ZelkShopRow goods)
{
    UI::ZelkShopUi& shop = *client->ui->Shop;
    shop.Buy(&goods);
    co_await Frames(2);
    if (!ZelkW5Modal::Current)
        co_return Fail("adet kutusu açılmadı");
    // Far above the bound, to show that the field cuts the number as soon as it is set and not
    // only when the box is confirmed.
    ZelkW5Modal::Current->input->SetText("99999");
    const std::string most = std::to_string(shop.LastCountMax);
    Check(Typed() == most, "yazarken kırpıldı: «" + Typed() + "»");
    Mark();
    // Finished here and not through Answer, which would set the text again. What gets confirmed is
    // the number that the field has already cut.
    ZelkW5Modal::Current->Finish(/*okPressed*/ true);
    co_await Frames(1);
    const auto* const asked = since->ToldKey("26807:D.41");
    Check(asked && Base::Contains(Bare(asked->Text), Tx(18765) + most),
          Format("99999 → {0}'e kırpıldı: «{1}»", most, asked ? Line(Bare(asked->Text)) : ""));
    // Declined, so that the next Buy starts with no question open.
    ZelkMsgBallUi::AnswerPending(false);
    co_await Frames(1);

    shop.Buy(&goods);
    co_await Frames(2);
    Mark();
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(1);
    // Escape may close the count box alone: no confirmation follows it, and the shop behind it
    // stays open.
    Check(!ZelkW5Modal::Current && !ZelkMsgBallUi::ModalOpen() && !Told("26807") && shop.Open(), "ESC → kutu kapandı, onay yok");
}

Routine ZelkW5J55Test::BuyOne(ZelkShopRow goods)
{
    Mark();
    client->ui->Shop->Buy(&goods);
    co_await Frames(2);
    // Goods bought singly skip the count box and are asked about under a key of their own, D.40
    // instead of D.41, with a count of 1.
    const auto* const asked = since->ToldKey("26807:D.40");
    Check(!ZelkW5Modal::Current && asked && Base::Contains(Bare(asked->Text), Tx(18765) + "1"),
          "tekli mal: adet kutusu yok, D.40 onayı «" + (asked ? Line(Bare(asked->Text)) : "") + "»");
    ZelkMsgBallUi::AnswerPending(false);
    co_await Frames(1);
}

// ---- the bag

Routine ZelkW5J55Test::Splitting()
{
    const Items::ZelkItemDef* kind = nullptr;
    // Takes the smallest id that fits, so the choice does not hang on the order of the list. A
    // limit of at least 20 leaves room for the stack of 12.
    for (const Items::ZelkItemDef* const each : ZelkItemDb::All())
        if (each->MaxStack >= 20 && !Ghost::ZelkGhostPot::IsGhostItem(each->Id) && ZelkItemDb::Icon(each->Id, true)
            && (!kind || each->Id < kind->Id))
            kind = each;
    bagWin->OpenBag();
    co_await Seconds(0.5f);
    constexpr size_t needed = 4;
    // Goes row by row through open cells without an item. Once four are found the inner loop no
    // longer runs, so free never gets a fifth.
    for (int32_t y = 0; y < 10; y++)
        for (int32_t x = 0; x < 8 && free.size() < needed; x++)
            if (bag->IsCellOpen(Items::ZelkPanels::Bag, x, y) && !At(Items::ZelkPanels::Bag, x, y))
                free.push_back({Items::ZelkPanels::Bag, x, y});
    Check(kind && free.size() == needed, Format("yığılan eşya {0} '{1}' (en çok {2}), 4 boş hücre", kind ? kind->Id : 0,
                                                kind ? ZelkItemDb::Name(kind->Id) : "", kind ? kind->MaxStack : 0));
    if (!kind || free.size() < needed)
        co_return;
    Split::ResetForTest();
    ZelkCursorItem::ResetForTest();
    // Twelve can be split into 5 and 7. The later parts count on the 7 that TakePart leaves in
    // this cell.
    stack = Put(kind->Id, free[0], 955001, 12);
    single = Put(kind->Id, free[1], 955002);
    // The items were put in by hand, so the window is drawn again before any cell is clicked.
    bagWin->Redraw();
    co_await Frames(1);
    co_await TakePart();
    co_await Refusals();
    co_await TakeAll();
}

Routine ZelkW5J55Test::TakePart()
{
    co_await Hands::Click("Dugme_BN_TRIM1");
    co_await Seconds(0.1f);
    Check(Split::Active && UI::ZelkLinkCursor::Current == Cursor::Split,
          Format("Ayır → bölme kipi, imleç SPLIT.ani ({0})", Base::EnumName(UI::ZelkLinkCursor::Current)));
    co_await Shot("03_canta_bolme_kipi", ScreenCentre(*BagPlace(0)->Rect()));
    co_await Hands::Click(BagPlace(0));
    co_await Frames(2);
    const auto box = ZelkW5Modal::Current;
    // The box offers 1 to 12, the whole stack included, and the mode stays on while the question
    // is open.
    Check(box && Asked() == Tx(1823) && Typed() == "1" && Split::LastMax == stack->Count && Split::Active,
          Format("yığına tık → bölme kutusu: başlık «{0}» (1823, TR boş), alan «{1}» (0 → alt sınır 1), aralık 1…{2}, kip açık",
                 Asked(), Typed(), Split::LastMax));
    if (!box)
        co_return;
    co_await Shot("04_canta_bolme_kutusu_varsayilan");
    box->input->SetText("99");
    Check(Typed() == std::to_string(stack->Count), "yazarken üst sınıra kırpılır: 99 → «" + Typed() + "»");
    box->input->SetText("5");
    co_await Shot("04b_canta_bolme_kutusu_5");
    Mark();
    co_await Answer("5");
    // The command must be noted once, from the source cell to the mouse with 5, and the source
    // must be remembered as the old position of what will be carried.
    Check(Noted(Format("4323 böl (1,{0},{1}) → (0,0,0) × 5", free[0].X, free[0].Y)) == 1 && ZelkCursorItem::OldPos == free[0],
          "ONAYLA 5 → 4323 [hücre → fare × 5], eski yer = kaynak");

    stack->Count = 7;    // as the server answers
    // The other half of the answer: 12 − 5 = 7 stay in the cell, and the 5 appear in the mouse
    // panel at 0, 0, which is the target that the command named.
    const ItemPtr part = Put(stack->ExcelId, {Items::ZelkPanels::Mouse, 0, 0}, 955003, 5);
    bagWin->Redraw();
    // The old value is kept before it is changed, so it comes back even if the step ends before
    // the reset below.
    undo.Keep(UI::ZelkW5CursorIcon::PointerOverride);
    UI::ZelkW5CursorIcon::PointerOverride = ScreenCentre(*BagPlace(3)->Rect());
    co_await Frames(2);
    Check(ZelkCursorItem::Held() == part && UI::ZelkLinkCursor::Current != Cursor::Split
              && UI::ZelkW5CursorIcon::Instance->Shown(),
          "ayrılan 5 farede (imleç eşya simgesi, bölme imleci yok)");
    co_await Shot("05_canta_bolunen_farede");
    UI::ZelkW5CursorIcon::PointerOverride.reset();
    co_await Hands::Click(BagPlace(2));
    co_await Frames(2);
    // The very same item must now lie in the third cell, with nothing carried. Putting the part
    // down also ends the mode.
    Check(!Split::Active && !ZelkCursorItem::Carrying() && At(free[2].Panel, free[2].X, free[2].Y) == part,
          "boş hücreye bırakıldı → kip kapandı (CancelCurState)");
}

Routine ZelkW5J55Test::Refusals()
{
    // Each row has one reason to be refused. The stack could be split if no trade were open, and
    // the single item is clicked with no trade open but has nothing to split off.
    struct {
        bool Trading;
        size_t Place;
        const char *Key, *What;
    } const refusals[] = {{true, 0, "10885:Ç.35", "ticaret açıkken Shift + yığın → 10885, kutu yok"},
                          {false, 1, "26788:Ç.36", "Shift + tek adet → 26788, eşya alınmadı"}};
    // Stands in for a held Shift key. It is left on at the end, and the first click in TakeAll
    // relies on that.
    Split::ShiftOverride = true;
    for (const auto& refusal : refusals) {
        Split::TradeOverride = refusal.Trading;
        Mark();
        co_await Hands::Click(BagPlace(refusal.Place));
        co_await Frames(1);
        Check(Told(refusal.Key) && !ZelkW5Modal::Current && !ZelkCursorItem::Carrying(), refusal.What);
    }
    // Removed again, because TakeAll must not be refused for a trade.
    Split::TradeOverride.reset();
}

/// With Shift, and without the mode.
Routine ZelkW5J55Test::TakeAll()
{
    // A counter that goes up when an item is taken up; comparing it with the old value tells a new
    // take from one that was there before.
    const int32_t takes = ZelkCursorItem::Takes;
    Mark();
    co_await Hands::Click(BagPlace(0));
    co_await Frames(2);
    // Seven is everything left after TakePart. Taking the whole stack needs no split, so the item
    // itself goes to the mouse and no split command is noted.
    co_await Answer("7");
    Check(ZelkCursorItem::Takes == takes + 1 && ZelkCursorItem::Held() == stack && Noted("4323 böl") == 0,
          "Shift + yığın, adet = tümü (7) → yığının tamamı farede (TakeupPDItem)");
    // Without Shift the same click puts the carried stack down instead of asking for a number.
    Split::ShiftOverride = false;
    co_await Hands::Click(BagPlace(0));
    co_await Frames(1);
    Check(!ZelkCursorItem::Carrying() && At(free[0].Panel, free[0].X, free[0].Y) == stack, "yığın yerine kondu");
    Split::ShiftOverride = true;
    co_await Hands::Click(BagPlace(0));
    co_await Frames(2);
    Split::ShiftOverride = false;
    // Kept before Escape is pressed, because afterwards there is no telling whether a box had been
    // open at all.
    const bool asked = bool(ZelkW5Modal::Current);
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(1);
    // The record still begins at the Mark above, so this covers both tries: neither the whole
    // stack nor the cancelled box sent a split.
    Check(asked && !ZelkW5Modal::Current && Noted("4323 böl") == 0 && !ZelkCursorItem::Carrying(),
          "ESC → kutu kapandı, bölme yok");

    Split::Toggle();
    co_await Frames(1);
    // Remembered so that the check below cannot pass merely because the mode was never on.
    const bool wasOn = Split::Active;
    bagWin->ToggleBag();
    co_await Frames(2);
    Check(wasOn && !Split::Active && UI::ZelkLinkCursor::Current != Cursor::Split, "çanta kapanınca kip kapandı");
    DropPanels({Items::ZelkPanels::Bag, Items::ZelkPanels::Mouse});
}

// ---- the world

Base::Vec2 ZelkW5J55Test::OnPicture(Vec2 ground) const
{
    // The point is raised a little above the ground. It depends on where the camera stands now, so
    // it has to be worked out again after the camera moves.
    constexpr float aboveGround = 0.3f;
    const auto point = client->cam->WorldToScreen({ground.X, client->HeightAt(ground.X, ground.Y) + aboveGround, ground.Y});
    return {point.X, point.Y};
}

/// One place is within reach of a click, the other is not.
bool ZelkW5J55Test::FindPlaces()
{
    const auto walkable = [this](Vec2 place) { return client->IsWalkable(place.X, place.Y); };
    home = Here();
    for (const Vec2 offset : {Vec2{11, 0}, {0, 11}, {-11, 0}, {0, -11}, {8, 8}, {-8, 8}}) {
        // Moves to the middle of a unit square: from 454 an offset of 11 gives 465, and then
        // 465.5.
        near = {std::floor(home.X + offset.X) + 0.5f, std::floor(home.Y + offset.Y) + 0.5f};
        if (walkable(near) && walkable(Economy::ZelkStallWalk::WalkPoint(home, near))) {
            // The same direction stretched to a length of 40. Since near is about 11 away the
            // division is by no small number, and far is not tested for walking because nobody
            // goes there.
            far = home + (near - home) * (40 / (near - home).Length());
            return true;
        }
    }
    return false;
}

constexpr int32_t Near = 95, Far = 96;
constexpr float Reach = 6.05f;
// The 95 is written out in both notes, so they must be changed together with Near.
constexpr const char *BrowseNote = "tezgâh 95 göz at", *RentNote = "tezgâh 95 kirala";

Routine ZelkW5J55Test::Stalls()
{
    Check(stall && client->Self, "tezgâh modülü + dünya tıklaması");
    const bool found = FindPlaces();
    Check(found, Format("yürünebilir tezgâh yeri ({0:0.0}, {1:0.0})", near.X, near.Y));
    if (!found)
        co_return;
    const auto before = stall->Places;
    // The old list is captured by value, because this runs after the local variable is gone.
    // SeqVersion goes up with each change that is made to the places here, also when they are put
    // back.
    undo.Later([this, before] {
        stall->Places = before;
        stall->SeqVersion++;
        ZelkStallClick::PointerOverride.reset();
    });
    constexpr uint32_t model = 38;
    stall->Places = {{Near, {.Index = Near, .X = near.X, .Z = near.Y, .HoxId = model, .Owner = 4242, .Name = "Usta Tezgahı"}},
                     {Far, {.Index = Far, .X = far.X, .Z = far.Y, .HoxId = model, .Owner = 4343, .Name = "Uzak"}}};
    stall->SeqVersion++;
    // The camera is tied to the character and given time to settle, since Hover turns ground
    // positions into screen points.
    client->camRig->target = &client->Self->MyNode();
    client->camRig->distance = 20;
    client->camRig->SnapNow();
    co_await Seconds(1.5f);
    co_await Hover();
    co_await WalkToBrowse();
    co_await WalkToRent();
}

Routine ZelkW5J55Test::Hover()
{
    // The near stall must be found under the pointer and the far one must give -1. The pick cursor
    // has to agree in both cases: shown for the first, not for the second.
    for (const auto& [place, index] : {std::pair(near, Near), {far, -1}}) {
        ZelkStallClick::PointerOverride = OnPicture(place);
        co_await Seconds(0.4f);
        Check(click->HoverIndex == index && (UI::ZelkLinkCursor::Current == Cursor::Pick) == (index >= 0),
              index >= 0 ? Format("15 m içindeki tezgâhın üstünde CURSOR_PICK ({0}, {1})", click->HoverIndex,
                                  Base::EnumName(UI::ZelkLinkCursor::Current))
                         : Format("40 m'deki tezgâhta imleç yok ({0})", click->HoverIndex));
        if (index >= 0)
            co_await Shot("06_tezgah_imlec", OnPicture(place));
    }
    // Off the picture, so that no stall stays under the pointer while the walks are tried.
    ZelkStallClick::PointerOverride = Vec2{-50, -50};
    co_await Seconds(0.3f);
}

Routine ZelkW5J55Test::WalkToBrowse()
{
    // Also true when a walk was dropped on the way, so the check after the wait asks for the noted
    // command and the distance too.
    const auto arrives = [this] { return !click->Walk.Active(); };
    const auto isHome = [this] { return !client->Self->Moving() && (Here() - home).Length() < 0.5f; };
    // A lambda that is a coroutine finds its captures in the lambda object, not in its own frame.
    // goHome is a named local that outlives each wait on it, so the references stay good.
    const auto goHome = [&, this]() -> Routine {
        WalkTo(home);
        co_await WaitFor(isHome, 10, "geri dönüş");
    };
    Mark();
    const bool taken = click->TryStall(near.X, near.Y);
    // Both the pending stall walk and the character's movement must have begun, with nothing sent
    // so far.
    Check(taken && click->Walk.Active() && client->Self->Moving() && Noted(BrowseNote) == 0,
          Format("tık → yürüyüş başladı, 18107 henüz yok (uzaklık {0:0.0} m)", (near - Here()).Length()));
    Step(Format("tık sonucu: «{0}», bırakma «{1}»", click->LastResult, click->Walk.LastDrop));
    co_await Seconds(0.5f);
    co_await Shot("07_tezgah_yuruyus");
    co_await WaitFor(arrives, 12, "tezgâha varış");
    Check(Noted(BrowseNote) == 1 && (near - Here()).Length() <= Reach,
          Format("varınca 18107 bir kez (uzaklık {0:0.00} m ≤ 6)", (near - Here()).Length()));

    const ItemPtr good = Put(AnyIcon(0)->Id, {Protocol::Game::StallLimits::Panel, 0, 0}, 955101, 3);
    // The goods are in place before the message that opens the window, as a server would have sent
    // them.
    stall->Browsing = {{good, 30507, 0}};
    Say(Protocol::Game::FmiCmd::FMI_STOC_SHOWSTALLBUYITEMDLG, 1, Near);
    co_await Seconds(0.7f);
    Check(UI::ZelkW5StallUi::Instance->BuyShown() && stall->BuyDialogOpen, "13015 {1, 95} → alıcı penceresi açık");
    co_await Shot("08_tezgah_alici_penceresi");
    Say(Protocol::Game::FmiCmd::FMI_STOC_SHOWSTALLBUYITEMDLG, 0, None);
    co_await Seconds(0.5f);
    // Taken away only after the window was told to close, so that it does not show an item that is
    // gone.
    Drop(good);

    co_await goHome();
    Mark();
    click->TryStall(near.X, near.Y);
    co_await Seconds(0.3f);
    const bool walked = click->Walk.Active();
    // Six units straight away from the stall, so this order cannot bring the character within
    // reach by accident.
    WalkTo(home + (home - near) * (6 / (home - near).Length()));
    co_await Seconds(3);
    // That a walk was under way is part of the check; otherwise a click that did nothing would
    // pass as a dropped one.
    Check(walked && !click->Walk.Active() && Noted(BrowseNote) == 0,
          "yolda yeni yürüme emri → tezgâh komutu bırakıldı, 18107 yok (" + click->Walk.LastDrop + ")");
    co_await goHome();
}

Routine ZelkW5J55Test::WalkToRent()
{
    Economy::ZelkStallPlace& place = stall->Place(Near);
    // An owner of -1 makes the near place free, so the same click now means renting instead of
    // browsing.
    place.Owner = -1;
    place.Name.clear();
    stall->SeqVersion++;
    Mark();
    click->TryStall(near.X, near.Y);
    co_await Frames(1);
    // Renting is asked about before a step is taken, so until the answer there is neither a
    // pending walk nor any movement.
    Check(!click->Walk.Active() && Told("66388") && !client->Self->Moving(), "boş yer → önce 66388 onayı, yürüme yok");
    ZelkMsgBallUi::AnswerPending(true);
    co_await Frames(1);
    Check(click->Walk.Active() && client->Self->Moving(), "onay → yürüyüş");
    co_await WaitFor([this] { return !click->Walk.Active(); }, 12, "boş yere varış");
    // The rent command follows the same rule as browsing: sent once, and only from within reach.
    Check(Noted(RentNote) == 1 && (near - Here()).Length() <= Reach, "varınca 18107 (kirala)");
}

}

}
