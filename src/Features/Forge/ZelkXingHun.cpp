/*
 * Handles souls placed on star pages, the augury that yields them, and the shop that spends the
 * score. Static helpers answer questions of level, price and open slots from the tables in Params;
 * the action methods check their conditions, send one message or move, and return a Refusal that
 * is empty on success. They do not wait for the outcome: the server's answers come in through
 * OnEvent, whose handlers update AuguryLevel, Score and AuguryNum and then raise the events. What
 * the player sees therefore follows the answers, not the requests.
 */
#include "Features/Forge/ZelkXingHun.h"

#include "Base/Bytes.h"
#include "Base/Format.h"
#include "Base/Text.h"
#include "Features/Forge/ZelkXingHunParams.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/Requests.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/World/PlayerDataInitData.h"

namespace Zelk::XingHun {

using Base::Format;
using Base::Load;
using Base::Refusal;
using UI::ZelkNotice::Kind;
using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;

ZelkXingHun::ZelkXingHun(Systems::ZelkLink& link) : ZelkCraftModule(link, "yildiz")
{
    // Passes on the changes of panels from Page1 to AuguryOne, so the numbering of those panels
    // must stay one unbroken range. The callback captures this, so the subscription must not
    // outlive the module.
    Keep(Items.PanelChanged.Subscribe([this](int32_t panel) {
        if (panel >= Page1 && panel <= AuguryOne)
            PanelsChanged.Raise(panel);
    }));
}

const ZelkXingHunParams& ZelkXingHun::Params()
{
    // Created on the first call and shared by all callers, since it is a local static.
    static Game::ZelkClientData::Cached<ZelkXingHunParams> params(ZelkXingHunParams::Load);
    return *params;
}

int32_t ZelkXingHun::LevelOf(int32_t id)
{
    const auto* row = Params().Update.Find(id);
    // An unknown id counts as level 0, which in PageSetRow pulls the lowest level of the page down
    // to 0. Valuation instead tells an unknown id apart with an empty result.
    return row ? row->Level : 0;
}

std::optional<int64_t> ZelkXingHun::Valuation(int32_t id)
{
    const auto* row = Params().Update.Find(id);
    return row ? std::optional<int64_t>(row->Valuation) : std::nullopt;
}

std::string ZelkXingHun::SoulName(int32_t id)
{
    const Items::ZelkItemTipRow* row = Items::ZelkItemTipData::Get(id);
    const auto name = row && row->NameId > 0 ? Game::ZelkTexts::TryGet(uint32_t(row->NameId)) : std::nullopt;
    // Falls back to the item database when there is no tip row, no name id, no text, or a text
    // that begins with '#'.
    return name && !name->starts_with('#') ? *name : Items::ZelkItemDb::Name(id);
}

bool ZelkXingHun::SlotOpen(int32_t page, int32_t x, int32_t y)
{
    // Pages count from 1 but the table from 0, and an entry of 0 marks an open slot. The range
    // tests come first because they guard the indexing after them.
    return page >= 1 && page <= Pages && x >= 0 && x < PageSize.Width && y >= 0 && y < PageSize.Height
           && Params().Cfg.XingPanPos[size_t(page - 1)][size_t(SlotOf(x, y))] == 0;
}

int32_t ZelkXingHun::PageOpenLevel(int32_t page)
{
    // An unknown page gives the highest possible level, so a comparison with a player's level
    // treats it as locked.
    return page >= 1 && page <= Pages ? Params().Cfg.XingPanOpenLevel[size_t(page - 1)] : INT32_MAX;
}

double ZelkXingHun::CostFactor(int32_t steps)
{
    const auto& cfg = Params().Cfg;
    // Compound growth with a ceiling. With an add rate of 100 the factor doubles per step, so
    // three steps give 8; a maximum rate of 500 then holds it at 5.
    return std::min(std::pow(double(1 + cfg.AuguryMoneyAddRate / 100), steps), double(cfg.AuguryMoneyAddMaxRate / 100));
}

int64_t ZelkXingHun::Cost(int32_t sky, int32_t count)
{
    if (sky < 0 || sky >= Skies)
        return 0;
    const auto& cfg = Params().Cfg;
    // The price rises once per full block of AuguryNumPerDay: with 10 per day, a count of 25 makes
    // 2 steps. The lower bound of 1 avoids a division by zero.
    const int32_t steps = count / std::max(1, cfg.AuguryNumPerDay);
    const float price = float(CostFactor(steps)) * float(cfg.AuguryMoney[size_t(sky)]);
    // Converting a float that does not fit into int64_t is undefined, so huge prices become
    // INT64_MAX. So does NaN, as its comparison is false.
    return std::abs(price) < 1e18f ? int64_t(price) : INT64_MAX;
}

ItemList ZelkXingHun::SoulsOf(int32_t page) const
{
    ItemList souls = InPage(page);
    std::erase_if(souls, [](const ItemPtr& item) { return !IsSoul(item->ExcelId); });
    // Orders by row, then by column, whatever order the panel lists them in.
    std::ranges::sort(souls, {}, [](const ItemPtr& item) { return std::pair(item->Y, item->X); });
    return souls;
}

int32_t ZelkXingHun::PageSetRow(int32_t page) const
{
    std::set<int32_t> kinds;
    int32_t lowest = INT32_MAX;
    for (const ItemPtr& item : InPage(page))
        if (IsSoul(item->ExcelId) && kinds.insert(TypeOf(item->ExcelId)).second)
            lowest = std::min(lowest, LevelOf(item->ExcelId));
    // Too few different types give -1, so lowest is not used while it may still be INT32_MAX.
    return kinds.size() < MaxPageSouls ? -1 : Params().Pan.EffectRowId(page, lowest);
}

float ZelkXingHun::BattleBonus() const
{
    int64_t sum = 0;
    for (int32_t page = 1; page <= Pages; page++) {
        int32_t counted = 0;
        for (const ItemPtr& item : InPage(page))
            if (IsSoul(item->ExcelId) && counted++ < MaxPageSouls)
                sum += std::max<int64_t>(0, Valuation(item->ExcelId).value_or(0));
    }
    return Params().Cfg.AuguryPoint * float(sum);
}

std::optional<Economy::ZelkCell> ZelkXingHun::FreePageSlot(int32_t page) const
{
    // Searches row by row from the top left, and gives the first cell that is both open and empty.
    for (int32_t y = 0; y < PageSize.Height; y++)
        for (int32_t x = 0; x < PageSize.Width; x++)
            if (SlotOpen(page, x, y) && !Items.At(PanelOf(page), x, y))
                return Economy::ZelkCell{PanelOf(page), x, y};
    return std::nullopt;
}

Refusal ZelkXingHun::Ready() const { return Link.InWorld ? Refusal() : Outside(); }

void ZelkXingHun::Say(uint32_t textId, std::string_view rule)
{
    // The same text is remembered, logged, raised through Roll and told as a warning, so the
    // callers need to call nothing else to inform the player.
    const std::string text = Game::ZelkTexts::Get(textId);
    Systems::Remember(RollTexts, text);
    Ev("kayan yazı: " + text);
    Roll.Raise(text);
    Tell(Kind::Warning, "yildiz", textId, rule);
}

Refusal ZelkXingHun::RefuseLocked(int32_t source, int32_t target) const
{
    // Without an inventory module there is nothing to ask, and the move is not refused here.
    return Items.Inventory() ? Items.Inventory()->RefuseEquipLocked(source, target) : Refusal();
}

Refusal ZelkXingHun::PutOnPage(const ItemPtr& item, int32_t page, int32_t x, int32_t y, bool checkWhite)
{
    // For the refusals that have a game text: shows it, then returns the reason marked as Told.
    // The other refusals below return a plain reason and show nothing themselves.
    const auto tell = [&](uint32_t textId, std::string reason) {
        Say(textId, "YH.31");
        return Refusal::Told(std::move(reason));
    };
    if (Refusal no = Ready())
        return no;
    if (!item || !IsSoul(item->ExcelId))
        return "yıldız ruhu değil";
    // Must come before PanelOf and PageOpenLevel are used with this page.
    if (page < 1 || page > Pages)
        return "sayfa 1–7";
    if (Refusal no = RefuseLocked(item->Panel, PanelOf(page)))
        return no;
    if (checkWhite && IsWhite(item))
        return tell(WhiteSoulText, "beyaz ruh haritaya konamaz");
    if (!Game::ZelkSystemSwitcher::On("XingHunEquipSwitch"_key, true))
        return "XingHunEquipSwitch kapalı";
    // The level test is skipped while Items.Level is not above 0.
    if (Items.Level > 0 && Items.Level < PageOpenLevel(page))
        return tell(PageLevelText, Format("sayfa {0} seviye {1} ister", page, PageOpenLevel(page)));
    if (!ServerSlotOpen(page, x, y))
        return Format("yuva ({0},{1}) kapalı{2}", x, y, page == Pages ? " (sayfa 7: XingPanPos_6)" : "");
    for (const ItemPtr& other : InPage(page))
        if (other->Erid != item->Erid && (other->X != x || other->Y != y) && TypeOf(other->ExcelId) == TypeOf(item->ExcelId))
            return tell(SameTypeText, "sayfada aynı tür ruh var");
    return Items.Move(item, PanelOf(page), x, y);
}

Refusal ZelkXingHun::MoveTo(const ItemPtr& item, int32_t panel, int32_t x, int32_t y)
{
    if (Refusal no = Ready())
        return no;
    return Items.Move(item, panel, x, y);
}

Refusal ZelkXingHun::AuguryOnce(int32_t sky, bool force)
{
    if (Refusal no = Ready())
        return no;
    // With force, the tests of type, money and room are skipped, and the request goes out once the
    // player is in the world.
    if (!force) {
        // Type 0 is open at any level; another type must equal the current AuguryLevel. The range
        // test also guards the price lookup below.
        if (sky < 0 || sky >= Skies || (sky != 0 && sky != AuguryLevel))
            return Format("fal türü {0} ≠ seviye {1}", sky, AuguryLevel);
        const int32_t price = Params().Cfg.AuguryMoney[size_t(sky)];
        if (Lacks(price)) {
            Say(NoMoneyText, "I.FAL");
            return Refusal::Told(*MoneyBlock(price));
        }
        if (!FreeCell(Augury, AugurySize)) {
            Say(GridFullText, "I.FAL");
            return Refusal::Told("fal paneli dolu");
        }
    }
    Link.Raw(FMI_CTOS_ER_XINGHUN_AUGURY, uint16_t(sky), None, None, {},
             Format("4793 fal tür {0} (ücret {1})", sky, CurrentCost(sky)));
    return {};
}

Refusal ZelkXingHun::DlgDo(uint16_t op, uint16_t p2, std::optional<XingHunPos> at)
{
    if (Refusal no = Ready())
        return no;
    // Without a position the data stays empty; operations on a single cell pass one through DoAt.
    Link.Raw(FMI_CTOS_ER_AUGURYDLG_DO, op, p2, None, at ? XingHunMessages::Pos(at->X, at->Y) : "",
             Format("4795 {{{0}, {1}}}{2}", op, p2, at ? Format(" ({0},{1})", at->X, at->Y) : ""));
    return {};
}

Refusal ZelkXingHun::DoAt(uint16_t op, const ItemPtr& item)
{
    // The position sent is a cell of the augury panel, so an item lying elsewhere would name the
    // wrong cell. A null item gets the same refusal.
    return item && item->Panel == Augury ? DlgDo(op, None, XingHunPos{item->X, item->Y}) : "fal panelinde değil";
}

Refusal ZelkXingHun::SellAll(int32_t highestColour) { return DlgDo(AuguryOp::SellAll, uint16_t(highestColour), {}); }
// A negative level would wrap in the cast, -1 becoming 65535, so it is raised to 0 first.
Refusal ZelkXingHun::AuguryAll() { return DlgDo(AuguryOp::AuguryAll, uint16_t(std::max(0, AuguryLevel)), {}); }
Refusal ZelkXingHun::ComposeAugury() { return DlgDo(AuguryOp::Compose, None, {}); }
Refusal ZelkXingHun::PickAll() { return DlgDo(AuguryOp::PickAll, None, {}); }
Refusal ZelkXingHun::PickOne(const ItemPtr& item) { return DoAt(AuguryOp::PickOne, item); }
Refusal ZelkXingHun::SellOne(const ItemPtr& item) { return DoAt(AuguryOp::SellOne, item); }

Refusal ZelkXingHun::ComposeAllIntoSingle()
{
    if (Refusal no = Ready())
        return no;
    // Uses the same command and panel as ComposeOnto; the empty data, with no target position, is
    // what sets it apart.
    Link.Raw(FMI_CTOS_ER_XINGHUN_UPDATELEVEL, Main, None, None, {}, "4794 {95} toplu birleştirme → 96");
    return {};
}

Refusal ZelkXingHun::ComposeOnto(const ItemPtr& soul, int32_t x, int32_t y)
{
    constexpr int32_t mouse = Items::ZelkPanels::Mouse;
    if (Refusal no = Ready())
        return no;
    if (!soul)
        return "eşya yok";
    // The server consumes whatever hangs on the pointer.
    if (const ItemPtr held = Items.At(mouse, 0, 0); held && held->Erid != soul->Erid)
        return "farede başka eşya var";
    else if (Refusal no = held ? Refusal() : Items.Move(soul, mouse, 0, 0))
        return no;
    Link.Raw(FMI_CTOS_ER_XINGHUN_UPDATELEVEL, Main, None, None, XingHunMessages::Pos(x, y),
             Format("4794 {{95}} fare → ({0},{1})", x, y));
    return {};
}

bool ZelkXingHun::ShopClosed()
{
    if (Link.InWorld)
        Link.Raw(FMI_CTOS_ER_PANELSTATE, ShopPanel, 0, None, {}, "4215 {99, 0} puan dükkânı kapandı");
    // Tells the caller whether the message was sent.
    return Link.InWorld;
}

Refusal ZelkXingHun::Buy(uint32_t id)
{
    if (Refusal no = Ready())
        return no;
    // The 32-bit id is split over two parameters, high part first.
    Link.Raw(FMI_CTOS_ER_AUGURYVAL_OPERATE, None, FeatureWire::High(id), FeatureWire::Low(id), {},
             Format("4796 puan dükkânı kimlik {0}", id));
    return {};
}

uint32_t ZelkXingHun::UpdateTextId(int32_t code)
{
    constexpr uint32_t texts[] = {0, 90646, 90644, 90647, 90645};
    // A negative code turns into a huge size_t and fails the bound, so it gives 0 like a code past
    // the end. Code 2 gives 90644.
    return size_t(code) < std::size(texts) ? texts[code] : 0;
}

uint32_t ZelkXingHun::ShopTextId(int32_t code)
{
    constexpr uint32_t texts[] = {0, 90648, 2904, 90649};
    return size_t(code) < std::size(texts) ? texts[code] : 0;
}

std::string ZelkXingHun::UpdateText(int32_t code) { return UI::ZelkNoticeOut::T(UpdateTextId(code)); }

std::string ZelkXingHun::ShopText(int32_t code, int64_t spent)
{
    const std::string text = UI::ZelkNoticeOut::T(ShopTextId(code));
    // A negative amount means there is none to show, and the placeholder stays in the text.
    return spent < 0 ? text : Base::Replace(text, "&001", std::to_string(spent));
}

void ZelkXingHun::OnEvent(const Net::NetEvent& e)
{
    const auto* raw = e.As<Net::RawGameEvent>();
    if (!raw)
        return;
    switch (const Message& m = raw->Msg; m.Cmd) {
    case FMI_STOC_INIT_PLAYERDATA: return OnSheet(m);
    case FMI_STOC_XINGHUN_AUGURY_RETURN: return OnAugury(m);
    case FMI_CTOS_XINGHUN_UPDATELEVEL_RETURN: return OnUpdate(m);
    case FMI_STOC_AUGURY_OPERATE_RESULT: return OnShop(m);
    case FMI_STOC_GS_UPDATEAUGURYNUM:
        // A message too short for the number is ignored and does not count in NumUpdates.
        if (m.Data.size() >= sizeof(int32_t)) {
            NumUpdates++;
            AuguryNum = Load<int32_t>(m.Data);
            Ev(Format("13278 bugünkü fal {0}", AuguryNum));
            StateChanged.Raise();
        }
    }
}

void ZelkXingHun::OnSheet(const Message& m)
{
    PlayerDataInitData sheet;
    // Read fills a local sheet and may throw on bad data; the members are assigned afterwards, so
    // a failed read leaves them all as they were.
    try {
        ArchiveReader r(m.Data);
        sheet.Read(r);
    } catch (const std::exception& error) {
        return Ev(Format("INIT_PLAYERDATA okunamadı: {0}", error.what()), true);
    }
    AuguryLevel = sheet.AuguryLevel;
    Score = sheet.ShoppingScore;
    AuguryNum = sheet.AuguryNum;
    Ev(Format("INIT: fal sv {0}, puan {1}, bugün {2}", AuguryLevel, Score, AuguryNum));
    StateChanged.Raise();
}

void ZelkXingHun::OnAugury(const Message& m)
{
    // Counts each return, even one that fits neither form below.
    AuguryReturns++;
    if (m.Para1 == XingHunMessages::SoldTag && m.Data.size() == XingHunMessages::SoldSize) {
        ArchiveReader r(m.Data);
        // The braces matter: they fix the evaluation from left to right, so the three reads land
        // in X, Y and Money.
        const Sale sale{r.I32(), r.I32(), r.I32()};
        Sales.push_back(sale);
        Ev(Format("13273 {{2}} satıldı ({0},{1}) {2}", sale.X, sale.Y, sale.Money));
        Sold.Raise(sale.X, sale.Y, sale.Money);
    } else if (m.Para1 < Skies && m.Data.size() == XingHunMessages::AugurySize) {
        AuguryLevel = m.Para1;
        Score = Load<int32_t>(m.Data);
        Ev(Format("13273 fal sv {0}, puan {1}", AuguryLevel, Score));
        StateChanged.Raise();
    }
}

void ZelkXingHun::OnUpdate(const Message& m)
{
    UpdateResults++;
    // Stored before the event is raised, so listeners can already read the new code.
    LastUpdateCode = m.Para1;
    Ev(Format("13274 {{{0}}} {1}", m.Para1, UpdateText(m.Para1)));
    UpdateResult.Raise(m.Para1);
    UI::ZelkNotice::Tell(Kind::Warning, "yildizruhu", UpdateTextId(m.Para1), "I.YILDIZ_RUHU.SONUC");    // on any connection
}

void ZelkXingHun::OnShop(const Message& m)
{
    constexpr size_t number = sizeof(uint32_t);
    ShopResults++;
    LastShopCode = m.Para1;
    // The two answers lay out their data differently: ScoreSet starts with the score, Success with
    // the cost and has the score 4 bytes in. Other codes, or data that is too short, leave Score
    // and LastShopCost unchanged.
    if (m.Para1 == AuguryShopResult::ScoreSet && m.Data.size() >= number) {
        Score = Load<int32_t>(m.Data);
    } else if (m.Para1 == AuguryShopResult::Success && m.Data.size() >= 2 * number) {
        LastShopCost = Load<uint32_t>(m.Data);
        Score = Load<int32_t>(m.Data, number);
    }
    Ev(Format("13275 {{{0}}} puan {1}", m.Para1, Score));
    ShopResult.Raise(m.Para1);
    StateChanged.Raise();
    UI::ZelkNoticeOut::Show(Kind::Floating, "faldukkani", ShopText(m.Para1, LastShopCost),
                            UI::ZelkNotice::Key(ShopTextId(m.Para1), "I.FAL_DUKKANI.SONUC"));    // on any connection
}

}
