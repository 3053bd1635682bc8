/*
 * Runs stall trading for the player: renting a place, offering goods on it, and browsing and
 * buying at other stalls. A request is checked here and sent over Link; the answers come back
 * through OnEvent and OnMessage, which update Mode and MyIndex and raise the events. For an own
 * stall the order is a click on a place, the reply that starts preparing, Open with the goods,
 * then the opening message. For buying, Browse comes first, and Buy needs both the listed good and
 * an open buyer window. The walk class at the end keeps its own small state and leaves the moving
 * to its caller.
 */
#include "Features/Trade/ZelkStall.h"

#include "Base/Bytes.h"
#include "Base/Guard.h"
#include "Base/LocalTime.h"
#include "Base/Text.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Map/ZelkSceneMaps.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkWordFilter.h"
#include "GameData/Maps/GameMapReader.h"
#include "Protocol/Game/World/SoldierInitData.h"

namespace Zelk::Economy {

using namespace Protocol::Game;
using namespace FmiCmd;
using ArchiveExtensions::Pack;
using Base::Format;
using Base::Refusal;
using Base::Vec2;
using UI::ZelkNoticeOut::T;
using UI::ZelkUiNotify::Kind;

namespace {

constexpr const char* Source = "tezgah";

// Matches by Erid, the key by which goods are replaced, removed and looked up in Browsing. Item
// must not be null, which holds for the entries that OnGoods adds.
auto Holds(uint32_t erid)
{
    return [erid](const ZelkStallGood& good) { return good.Item->Erid == erid; };
}

}

std::string ZelkStallPlace::ToString() const
{
    return Format("#{0} {1} ({2:0.#}, {3:0.#})", Index, HasOwner() ? Format("'{0}' sahip {1}", Name, Owner) : "boş", X, Z);
}
std::string ZelkStallGood::ToString() const { return Format("{0} @{1}", Item ? Item->ToString() : "", UnitPrice); }

// try_emplace leaves an existing place untouched, so a message about a known index keeps its
// position. An index that the map didn't give gets a place without a position, which Pick and
// Nearest pass over. The reference is valid until LoadPlaces clears the map.
ZelkStallPlace& ZelkStall::Place(int32_t index) { return Places.try_emplace(index, ZelkStallPlace{index}).first->second; }

const ZelkStallPlace* ZelkStall::Pick(Vec2 ground, Vec2 self, const HalfSize& halfSize) const
{
    for (const auto& [index, place] : Places) {
        if (!place.HasPosition() || (place.Pos() - self).Length() >= ClickRange)
            continue;
        // Without a callback, or when it gives no size for this index, a place counts as 3 by 3
        // units.
        const Vec2 half = (halfSize ? halfSize(index) : std::nullopt).value_or(Vec2{1.5f, 1.5f});
        if (std::abs(std::floor(ground.X) + 0.5f - place.X) < std::max(half.X, 1.0f)
            && std::abs(std::floor(ground.Y) + 0.5f - place.Z) < half.Y)
            return &place;
    }
    return nullptr;
}

// The strict comparison keeps the lower index when two places are equally far. Null means that no
// place with a position qualified.
const ZelkStallPlace* ZelkStall::Nearest(Vec2 point, bool freeOnly) const
{
    const ZelkStallPlace* nearest = nullptr;
    for (const auto& [index, place] : Places)
        if (place.HasPosition() && !(freeOnly && place.HasOwner())
            && (!nearest || (place.Pos() - point).Length() < (nearest->Pos() - point).Length()))
            nearest = &place;
    return nearest;
}

Refusal ZelkStall::InRange(int32_t index) const
{
    const auto place = Places.find(index);
    // A place that is unknown or has no position counts as distance 0, so the range alone doesn't
    // refuse it.
    const float distance = place != Places.end() && place->second.HasPosition() ? (place->second.Pos() - SelfPos()).Length() : 0;
    return distance <= ClickRange ? "" : Format("tezgâh {0} çok uzak ({1:0.#} m > {2})", index, distance, ClickRange);
}

bool ZelkStall::InClickRange(int32_t index) const { return !InRange(index); }

// Shows the text to the player and hands back a ToldNo, which the callers return as false, as text
// id 0 or as a Refusal. One line thus both explains and refuses.
Base::ToldNo ZelkStall::Warn(uint32_t text, std::string_view rule)
{
    UI::ZelkNotice::Tell(Kind::Warning, Source, text, rule);
    return {};
}

// Tests the conditions one after the other and stops at the first that fails, so the player gets
// one warning at a time. Being out of the world or already preparing gives 0 without a warning.
uint32_t ZelkStall::RentCheck(int32_t index)
{
    constexpr uint32_t askSuper = 66389, askWithLicense = 1188, askWithout = 66388;
    const auto& ride = Game::ZelkRide::Instance;
    if (Link.InWorld && Mode == ZelkStallMode::Preparing)
        Ev("tezgâh: hazırlık penceresi açık (sessiz)");
    if (!Link.InWorld || Mode == ZelkStallMode::Preparing)
        return 0;
    // The state of the ride module comes first; SelfInit is asked only when there is no such
    // module.
    if (ride ? ride->SelfState != 0 : Link.SelfInit && Link.SelfInit->RideState > 0)
        return Warn(18525, "TZ.41");
    if (MyIndex >= 0)
        return Warn(7334, "TZ.42");
    // Items left in the stall store have to be taken back before the next rental. Open tests the
    // same again.
    if (!BakItems().empty())
        return Warn(7329, "TZ.43");
    // The level comes from Items, else from SelfInit, else it is 0. The limit is 0 until the
    // server sends one, so at first nobody is refused; with a limit of 30, a player whose level
    // isn't known yet is.
    if ((Items.Level > 0 ? Items.Level : Link.SelfInit ? Link.SelfInit->Level : 0) < StallLevelLimit)
        return Warn(7333, "TZ.44");
    // A missing licence doesn't refuse the rental, it only changes the question.
    if (Items.Count(Items::ZelkPanels::Special, LicenseExcelId) == 0)
        return askWithout;
    // at would throw on an unknown index, so contains is asked first, and such an index gets the
    // ordinary question.
    return Places.contains(index) && IsSuper(Places.at(index).HoxId) ? askSuper : askWithLicense;
}

// The flags of the item itself outrank those of its definition. With neither at hand they count as
// 0 and the item passes; a null item doesn't.
bool ZelkStall::P2PTradable(const ItemPtr& item)
{
    return item
           && !((item->Raw     ? item->Raw->DealType
                 : item->Def() ? item->Def()->DealFlags
                               : 0)
                & Items::ItemDealFlags::NoTrade);
}

bool ZelkStall::CanPlace(const ItemPtr& item) const
{
    // A null item gives false without a warning, because the right side of && isn't reached.
    if (!P2PTradable(item))
        return item && Warn(16053, "TZ.52");
    // Without raw data the flags are 0 and the item may be placed. The value 2 is tested before 1
    // and 4, so flags of 3 give text 24954 and flags of 5 give 24953.
    const int32_t active = item->Raw ? item->Raw->FunItemActiveFlag : 0;
    return active & 2 ? Warn(24954, "TZ.53") : !(active & (1 | 4)) || Warn(24953, "TZ.54");
}

bool ZelkStall::CanBuy(const ZelkStallGood& good) const
{
    // The good must still be in Browsing: once a sold message has removed it there, a copy that
    // the caller kept can't be bought any more.
    if (!BuyDialogOpen || !good.Item || std::ranges::none_of(Browsing, Holds(good.Item->Erid)))
        return false;
    const int64_t points = Shop::ZelkGameShop::OwnPoints();
    return Items.FreeMoney < 0 || points < 0 || Items.FreeMoney >= good.UnitPrice || points >= good.UnitPoint
           || Warn(5054, "TZ.85");
}

// Fills the time, the price and the item name into one line of text. The result is empty when the
// item has no definition or no name.
std::string ZelkStall::SaleLogText(const StallSellInfo& sale, const std::function<std::string(const std::string&)>& link)
{
    using UI::ZelkNoticeOut::CFormat;
    constexpr uint32_t timeText = 7812, pointsText = 92410, lineText = 64901;
    const auto* def = Items::ZelkItemDb::Get(sale.ExcelId);
    if (!def || def->Name.empty())
        return {};
    // The clamp keeps the time within 32 bits of unsigned seconds before it is converted; a
    // negative one becomes 0, the start of 1970.
    const auto at = Base::ToLocal(Base::DateTime::FromUnixSeconds(std::clamp<int64_t>(sale.BuyTime, 0, UINT32_MAX)));
    std::string line = Base::Replace(T(lineText), "&001", CFormat(T(timeText), {at.Hour(), at.Minute(), at.Second()}));
    line = Base::Replace(line, "&003",
                         sale.Type == 0 ? std::string(Base::Trim(UI::ZelkNoticeOut::MoneyJyt(sale.Cost)))
                                        : CFormat(T(pointsText), {sale.Cost}));
    // The name goes in last, so that a marker such as &003 inside it isn't replaced in turn.
    return Base::Replace(line, "&002", link ? link(def->Name) : "<color=#00FF00>" + def->Name + "</color>");
}

std::string ZelkStall::ShowInfoText(int32_t code) { return ZelkTrade::ShowInfoText(code); }
std::string ZelkStall::PrepareText(int32_t code) { return T(PrepareTextId(code)); }
std::string ZelkStall::BuyDialogCloseText(int32_t reason) { return T(BuyDialogCloseTextId(reason)); }

// Renting, clicking the own stall and browsing send this same command; the note is all that
// differs. Outside the world nothing is sent and the result is false.
bool ZelkStall::Click(int32_t index, const char* note)
{
    if (Link.InWorld)
        Link.Obj(CmdUnit::CMD_UNIT_STALL, Pack(index), Format(note, index));
    return Link.InWorld;
}

// Takes a nonzero question id as a yes, so the checks and their warnings still apply although
// nobody is asked.
Refusal ZelkStall::Rent(int32_t index) { return RentCheck(index) && RentConfirmed(index) ? Refusal() : Refusal::Told(); }
bool ZelkStall::RentConfirmed(int32_t index) { return Click(index, "tezgâh {0} kirala"); }
bool ZelkStall::ClickOwnStall(int32_t index) { return Click(index, "kendi tezgâhım {0}"); }

// Filters and checks the goods, has Stock move them, then sends the name and the price list.
// Success means that both were sent; Mode turns to Open when the opening message arrives.
Refusal ZelkStall::Open(const std::string& name, std::vector<Offer> goods)
{
    constexpr uint32_t stallOf = 6709;
    constexpr size_t longestName = 199;
    if (Mode != ZelkStallMode::Preparing)
        return Ev("AÇ: hazırlıkta değil (sessiz)"), Refusal::Told();    // the window is open only then
    // An empty request is told apart from one whose goods all drop out below, which reaches the
    // later test and gets text 5048.
    if (goods.empty())
        return Warn(7330, "TZ.62");
    if (!BakItems().empty())
        return Warn(7331, "TZ.63");
    const size_t given = goods.size();
    // Unfit entries are dropped instead of refusing the whole offer: those without an item, with a
    // negative price, with no price at all, or lying in neither the bag nor the stall panel. The
    // null test stands first because the panel tests read the item.
    std::erase_if(goods, [](const Offer& good) {
        return !good.Item || good.Money < 0 || good.Point < 0 || (good.Money == 0 && good.Point == 0)
               || (good.Item->Panel != Items::ZelkPanels::Bag && good.Item->Panel != StallLimits::Panel);
    });
    // Cutting after the filter keeps unfit entries from using up slots. The count logged below
    // covers both losses.
    goods.resize(std::min<size_t>(goods.size(), StallLimits::MaxItems));
    if (goods.size() < given)
        Ev(Format("AÇ: {0} kayıt sessizce düştü (IsBadItem)", given - goods.size()));
    if (!std::ranges::all_of(goods, P2PTradable, &Offer::Item))
        return Warn(16053, "TZ.65");
    // A blank name is replaced by the player's own name followed by text 6709.
    std::string sign = Base::IsBlank(name) ? Link.SelfName() + T(stallOf) : std::string(Base::Trim(name));
    if (Game::ZelkWordFilter::IsHardcore(sign))
        return Warn(26786, "TZ.67");
    if (goods.empty())
        return Warn(5048, "TZ.68");
    // The items go to the stall panel before the list that names them is sent. When a move is
    // refused, neither name nor list goes out.
    if (Refusal no = Stock(goods))
        return no;

    std::vector<StallItemPrice> prices;
    std::vector<std::string> listed;
    // The Erid ties a price to its item. emplace_back returns the new entry, so the text in the
    // note describes the very entry that is sent.
    for (const Offer& good : goods)
        listed.push_back(prices.emplace_back(StallItemPrice{{}, int32_t(good.Item->Erid), good.Money, good.Point}).ToString());
    // The cut comes after the word filter, which therefore sees the whole sign. MyName keeps the
    // shortened form that is sent.
    MyName = Base::Utf16Substring(sign, 0, longestName);
    Link.Raw(FMI_CTOS_ER_STALLINFO, None, StallInfoType::Name, None, FeatureWire::TerminatedText(MyName),
             "tezgâh adı '" + MyName + "'");
    Link.Raw(FMI_CTOS_ER_STALLINFO, 0, StallInfoType::Items, uint16_t(prices.size()), StallInfoRequest::ItemsPayload(prices),
             "tezgâh listesi [" + Base::Join(listed, ", ") + "]");
    return {};
}

/// Gives each good a cell of its own: moving onto an occupied one would swap a listed good back into the bag.
Refusal ZelkStall::Stock(std::vector<Offer>& goods)
{
    std::array<bool, StallLimits::MaxItems> taken = {};
    // Claims a cell and tells whether it was free. A negative cell becomes a huge size_t and fails
    // the range test, so -1 gives false without touching the array.
    const auto take = [&](int32_t cell) { return size_t(cell) < taken.size() && !std::exchange(taken[size_t(cell)], true); };
    // Goods already in the stall panel stay where they are, so their cells are claimed before the
    // others choose.
    for (const Offer& good : goods)
        if (good.Item->Panel == StallLimits::Panel)
            take(good.Item->X + good.Item->Y * StallLimits::PanelWidth);
    std::vector<Offer> moving;
    std::ranges::copy_if(goods, std::back_inserter(moving),
                         [](const Offer& good) { return good.Item->Panel != StallLimits::Panel; });
    // The wishes of all moving goods are settled before free cells are handed out. On an empty
    // panel, goods asking for -1 and 0 end up in cells 1 and 0; in a single pass the first would
    // have taken 0 from the second. Of two goods that ask for the same cell, the later one falls
    // back to -1.
    for (Offer& good : moving)
        good.Cell = take(good.Cell) ? good.Cell : -1;
    for (Offer& good : moving) {
        // There is a free cell to find, because Open has cut the goods to MaxItems and each of
        // them claims at most one.
        if (good.Cell < 0)
            take(good.Cell = int32_t(std::ranges::find(taken, false) - taken.begin()));
        // The remainder is the column and the quotient the row, the reverse of the sum above.
        // Moves made before a refusal aren't undone.
        if (Refusal no = Items.Move(good.Item, StallLimits::Panel, good.Cell % StallLimits::PanelWidth,
                                    good.Cell / StallLimits::PanelWidth)) {
            Ev("AÇ: taşıma olmadı (" + no.Why() + ")", true);
            return no;
        }
    }
    return {};
}

// Asks to go back from selling to preparing. Mode stays as it is until OnPrepare gets the reply.
Refusal ZelkStall::Reprepare()
{
    if (Mode != ZelkStallMode::Open)
        return "açık tezgâh yok";
    Link.Raw(FMI_CTOS_ER_PREPARESTALL, 1, None, None, {}, "yeniden hazırlık");
    return {};
}

// Works while preparing as well as while open. The 0 means the own stall, where CloseBrowse sends
// 1 with the same command. Mode and MyIndex are reset when OnEnd gets the reply.
Refusal ZelkStall::Close()
{
    if (Mode == ZelkStallMode::None)
        return "tezgâhın yok";
    Link.Raw(FMI_CTOS_ER_ENDSTALL, 0, None, None, {}, "tezgâhı kapat");
    return {};
}

void ZelkStall::TakeFromBak() { Link.Raw(FMI_CTOS_ER_GETITEMFROMSTALLBAK, 0, 0, 0, {}, "tezgâh deposundan al"); }

void ZelkStall::BakPanelState(bool open)
{
    if (Link.InWorld)
        Link.Raw(FMI_CTOS_ER_PANELSTATE, StallLimits::BakPanel, open, None, {},
                 Format("tezgâh deposu {0} (4215 {{40}})", open ? "açık" : "kapalı"));
}

Refusal ZelkStall::Browse(int32_t index)
{
    // A known place without an owner is refused, but an index that isn't in Places goes through.
    if (!Link.InWorld || (Places.contains(index) && !Places.at(index).HasOwner()))
        return Link.InWorld ? "tezgâh boş" : "oyunda değil";
    if (Refusal no = InRange(index))
        return no;
    // The old list is dropped and the index set before the click, because OnInfo then takes goods
    // for this stall alone. A late list from the stall browsed before is ignored.
    Browsing.clear();
    BrowsingIndex = index;
    Click(index, "tezgâh {0} göz at");
    return {};
}

// Names the item by cell, Erid and count, so the whole stack is asked for. The good must have an
// item.
void ZelkStall::SendBuy(const ZelkStallGood& good, bool byPoints, std::string note)
{
    Link.Raw(FMI_CTOS_ER_BUYSTALLITEM, byPoints, uint16_t(good.Item->X), uint16_t(good.Item->Y),
             Pack(good.Item->Erid, good.Item->Count), std::move(note));
}

// Points are used whenever a point price is set: a good at 500 money and 20 points goes out as
// type 1.
Refusal ZelkStall::Buy(const ZelkStallGood& good)
{
    if (!CanBuy(good))
        return Refusal::Told();
    SendBuy(good, good.UnitPoint > 0, Format("tezgâhtan al {0} (tür {1})", good.ToString(), int(good.UnitPoint > 0)));
    return {};
}

// Skips CanBuy and asks to pay with money, even if the good has a point price.
void ZelkStall::BuyUnchecked(const ZelkStallGood& good) { SendBuy(good, false, "tezgâhtan al (denetimsiz) " + good.ToString()); }

Refusal ZelkStall::CloseBrowse()
{
    if (BrowsingIndex < 0)
        return "göz atılan tezgâh yok";
    Link.Raw(FMI_CTOS_ER_ENDSTALL, 1, None, None, {}, "alıcı penceresini kapat");
    // The local state ends at once, without waiting for a closing message.
    EndBrowsing();
    return {};
}

void ZelkStall::EndBrowsing()
{
    BuyDialogOpen = false;
    BrowsingIndex = -1;
    Browsing.clear();
}

// Rebuilds Places from the map file of the scene. A stall's index is its position in that file, so
// the order must be kept. Places is cleared first and filled after the whole map has been read, so
// an unreadable map leaves it empty and the error is logged.
void ZelkStall::LoadPlaces(int32_t scene)
try {
    Places.clear();
    SceneStallCount = -1;
    const auto name = Game::ZelkSceneMaps::MapFor(scene, Game::ZelkClientData::Root).Map;
    const auto file =
        name && !Game::ZelkClientData::Root.empty() ? Game::ZelkClientData::Read("map/" + *name + ".map") : std::nullopt;
    if (!file)
        return;
    const auto map = GameData::Maps::GameMapReader::Read(*file, *name);
    for (int32_t index = 0; const auto& stall : map.Stalls()) {
        Places[index] = {index, stall.X, stall.Z, stall.Dir, stall.PersonX, stall.PersonZ, stall.HoxId};
        index++;
    }
    if (!Places.empty())
        Ev(Format("sahne {0} ({1}): {2} tezgâh yeri haritadan", scene, *name, Places.size()));
} catch (const std::exception& error) {
    Ev(std::string("tezgâh yerleri okunamadı: ") + error.what(), true);
}

void ZelkStall::OnEvent(const Net::NetEvent& e)
{
    if (const auto* room = e.As<Net::EnterRoomEvent>()) {
        // Loading wipes the owners and names known so far, so it has to come before the messages
        // about the new scene.
        LoadPlaces(room->Info.Scene.Phy());
        EndBrowsing();
    } else if (const auto* raw = e.As<Net::RawGameEvent>()) {
        OnMessage(raw->Msg);
    }
}

void ZelkStall::OnMessage(const Message& m)
{
    using namespace StallShowInfo;
    constexpr uint16_t refusals[] = {NoMoney, NoSpace, PointOverflow, AlreadySold, NoPoint, SellerMoneyOverflow};
    switch (m.Cmd) {
    case FMI_STOC_SHOWSTALLBUYITEMDLG: return OnBuyDialog(m);
    case FMI_STOC_STALLPREPARE: return OnPrepare(m);
    case FMI_STOC_STALLEND: return OnEnd(m.Para1);
    case FMI_STOC_STALLINFO: return OnInfo(m);
    case FMI_STOC_STALLOPENING:
        // The message isn't read for an index; MyIndex was set when the place was rented.
        Mode = ZelkStallMode::Open;
        Ev(Format("13126 tezgâh {0} açıldı", MyIndex));
        return Opened.Raise(MyIndex);
    case FMI_STOC_SHOWINFO:
        // These codes concern the player here only if he has a stall or browses one. Otherwise,
        // and for codes not in the list, nothing happens.
        if ((Mode == ZelkStallMode::None && BrowsingIndex < 0) || std::ranges::count(refusals, m.Para1) == 0)
            return;
        LastShowInfo = m.Para1;
        Ev(Format("13128 {{{0}}} {1}", m.Para1, ShowInfoText(m.Para1)));
        return Notice.Raise(m.Para1, ShowInfoText(m.Para1));
    case FMI_STOC_TRADE_LEVEL_LIMIT:
        TradeLevelLimit = m.Para1;
        StallLevelLimit = m.Para2;
        return Ev(Format("13303 ticaret sv {0}, tezgâh sv {1}", m.Para1, m.Para2));
    case FMI_STOC_OPEN_PLAYER_PANEL:
        if (m.Para1 == StallLimits::Panel) {
            Ev("13523 {39} kendi tezgâh penceresi");
            OwnWindowRequested.Raise(MyIndex);
        } else if (m.Para1 == StallLimits::BakPanel) {
            Ev("13523 {40} tezgâh deposu penceresi");
            BakWindowRequested.Raise();
        }
    }
}

void ZelkStall::OnBuyDialog(const Message& m)
{
    BuyDialogOpen = m.Para1 == 1;
    if (BuyDialogOpen) {
        BrowsingIndex = m.Para2;
        Ev(Format("13015 {{1, {0}}} alıcı penceresi: {1} mal", BrowsingIndex, Browsing.size()));
        return BuyDialogOpened.Raise(BrowsingIndex);
    }
    // Read as a signed 16-bit number, so 65535 becomes -1, which has no text and gives no warning.
    const int32_t reason = int16_t(m.Para2);
    Ev(Format("13015 {{0, {0}}} alıcı penceresi kapandı", reason));
    if (m.Para1 == 0 && BuyDialogCloseTextId(reason))
        Tell(Kind::Warning, Source, BuyDialogCloseTextId(reason), "I.TEZGAH.ALICI");
    // The list and BrowsingIndex are left in place, but CanBuy refuses as long as the flag is
    // down.
    BuyDialogClosed.Raise(reason);
}

void ZelkStall::OnPrepare(const Message& m)
{
    if (m.Para1 == StallPrepareKind::Rented || m.Para1 == StallPrepareKind::Reprepare) {
        Mode = ZelkStallMode::Preparing;
        MyIndex = m.Para2;
        Ev(Format("13125 {{{0}, {1}}} {2}", m.Para1, m.Para2,
                  m.Para1 == StallPrepareKind::Rented ? "kiralandı" : "yeniden hazırlık"));
        // The guard keeps an exception from a subscriber from skipping the message to the player
        // below.
        Base::Guard::Run("13125 Rented abonesi fırlattı", [this] { Rented.Raise(MyIndex); });
    } else if (m.Para1 == StallPrepareKind::Failed) {
        Ev("13125 {0} kiralama başarısız", true);
        Notice.Raise(-1, PrepareText(m.Para1));
    }
    if (PrepareTextId(m.Para1))
        Tell(Kind::Warning, Source, PrepareTextId(m.Para1), "I.TEZGAH.HAZIRLIK");
}

void ZelkStall::OnEnd(uint16_t kind)
{
    // This kind hides the window while the stall goes on, so Mode and MyIndex must stay.
    if (kind == StallEndKind::PanelOnly) {
        Ev("13176 {3} yalnız pencere + çanta kapanır");
        return PanelHidden.Raise();
    }
    Ev(Format("13176 {{{0}}} tezgâh kapandı", kind));
    Tell(kind < StallEndKind::Closed ? Kind::Modal : Kind::Warning, Source, EndTextId(kind), "I.TEZGAH.BITTI");
    // Reset before Ended is raised, so that a subscriber already sees no stall and RentCheck
    // doesn't stop a new rental on MyIndex.
    Mode = ZelkStallMode::None;
    MyIndex = -1;
    Ended.Raise(kind);
}

void ZelkStall::OnInfo(const Message& m)
{
    constexpr uint32_t soldText = 25723;
    switch (m.Para2) {
    case StallInfoType::Name: return m.Data.size() >= 4 ? OnName(m) : void();
    // Goods of a stall other than the browsed one are dropped. While none is browsed, a list is
    // taken from whichever stall it names.
    case StallInfoType::Items: return BrowsingIndex == m.Para1 || BrowsingIndex < 0 ? OnGoods(m) : void();
    case StallInfoType::Buyers: Place(m.Para1).Buyers = m.Para3; return;
    case StallInfoType::Count: SceneStallCount = m.Para3; return;
    case StallInfoType::Sold:
        if (m.Data.size() >= 4) {
            const auto erid = Base::Load<uint32_t>(m.Data);
            // The log line depends on the good being listed, but the notice and GoodSold go out
            // either way.
            if (std::erase_if(Browsing, Holds(erid)))
                Ev(Format("13179 {{{0}, 3}} satıldı ERID {1}", m.Para1, erid));
            Tell(Kind::Floating, Source, soldText, "I.TEZGAH.SATILDI");
            GoodSold.Raise(erid);
        }
        return;
    case StallInfoType::SellLog: try { SellLog.push_back(StallSellInfo::Read(m.Data));
        } catch (const std::exception& error) {
            return Ev(std::string("satış kaydı okunamadı: ") + error.what(), true);
        }
        // A copy, because a subscriber of ItemSold may clear or extend SellLog, and a reference
        // would then dangle.
        const StallSellInfo sale = SellLog.back();
        Ev(Format("satış: {0}×{1} = {2} → '{3}'", sale.ExcelId, sale.Count, sale.Cost, sale.BuyerName));
        ItemSold.Raise(sale);
    }
}

void ZelkStall::OnName(const Message& m)
{
    auto [owner, name] = StallMessages::ParseName(m);
    // A free place has no name; a leftover one would otherwise stay with it and count as a change.
    if (owner < 0)
        name.clear();
    ZelkStallPlace& place = Place(m.Para1);
    // A repeat of what is known raises no event and leaves SeqVersion alone, so the signs aren't
    // gone through again for it.
    if (place.Owner == owner && place.Name == name)
        return;
    place.Owner = owner;
    place.Name = name;
    SeqVersion++;
    if (place.HasOwner() || Verbose)
        Ev(Format("13179 {{{0}, 0}} {1}", place.Index, place.ToString()));
    PlaceChanged.Raise(place);
}

void ZelkStall::OnGoods(const Message& m)
{
    // Prices arrive unsigned but are kept signed: 3000000000 becomes 2147483647 instead of turning
    // negative.
    const auto price = [](uint32_t told) { return int32_t(std::min<uint32_t>(told, INT32_MAX)); };
    const auto records = Items::ReadItemRecords(m.Data, m.Para3);
    for (const ItemWholeInfo& record : records) {
        const ItemPtr item = Items::ZelkItem::From(record);
        item->Panel = StallLimits::Panel;
        // A record with a known Erid replaces the old entry and moves to the end. The list isn't
        // emptied first, so it may come in several messages.
        std::erase_if(Browsing, Holds(item->Erid));
        Browsing.push_back({item, price(record.Price), price(record.Point)});
    }
    if (records.size() < m.Para3)
        Ev(Format("13179 liste kaydı {0} okunamadı", records.size()), true);
}

// Forgets the own stall and the browsed one. Places stays until the next scene is loaded, and
// SellLog until another character is used.
void ZelkStall::OnLeftWorld()
{
    MyName.clear();
    EndBrowsing();
    MyIndex = LastShowInfo = -1;
    // Ended is raised only if a stall was being prepared or open, and after Mode has been reset.
    if (std::exchange(Mode, ZelkStallMode::None) == ZelkStallMode::None)
        return;
    Ev("dünyadan çıkış: tezgâh durumu sıfırlandı");
    Base::Guard::Run("Ended abonesi fırlattı", [this] { Ended.Raise(StallEndKind::Closed); });
}

// Aims two units beside the stall on both axes, on the player's side. A stall at (10, 10) and a
// player at (0, 20) give (8, 12), about 2.8 units from the stall and so well within the reach of 6
// that InReach asks for.
Vec2 ZelkStallWalk::WalkPoint(Vec2 self, Vec2 stall)
{
    return stall + Vec2{self.X > stall.X ? Offset : -Offset, self.Y > stall.Y ? Offset : -Offset};
}

bool ZelkStallWalk::InReach(Vec2 self, Vec2 stall)
{
    const Vec2 way = self - stall;
    return way.X * way.X + way.Y * way.Y <= ReachSq;
}

// Starting from a fresh object also gives back the one retry and clears LastDrop. A negative index
// would leave the walk inactive.
void ZelkStallWalk::Begin(int32_t index, Act what, Vec2 stall)
{
    *this = {};
    std::tie(Index, What, Stall) = std::tie(index, what, stall);
}

// The reason is kept only for a running walk, so a second call can't overwrite it.
void ZelkStallWalk::Drop(const std::string& reason)
{
    if (Active())
        LastDrop = reason;
    Done();
}

void ZelkStallWalk::Done()
{
    Index = -1;
    What = Act::None;
}

// Called repeatedly by the code that does the moving. A block or another command ends the walk
// even within reach. Arrived doesn't end it: until the caller uses Done, the next call gives
// Arrived again. A player who stands still out of reach gets one Retry per walk, and the next
// standstill drops it, even if he moved in between.
ZelkStallWalk::Step ZelkStallWalk::Tick(Vec2 self, bool moving, bool sentElsewhere, bool blocked)
{
    if (!Active())
        return Step::Idle;
    if (blocked || sentElsewhere)
        Drop(blocked ? "engellendi" : "başka komut");
    else if (InReach(self, Stall))
        return Step::Arrived;
    else if (moving)
        return Step::Walk;
    else if (!std::exchange(_retried, true))
        return Step::Retry;
    else
        Drop("varılamadı");
    return Step::Dropped;
}

}
