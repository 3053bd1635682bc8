/*
 * Plays a whole sale at a stall from both sides: B rents a place and lays out two swords and five
 * potions, and A browses, buys, and is refused what he can't pay. The place and the goods are kept
 * in members that the later steps use, and the play ends early without them. The expected sums
 * build on the money handed out during preparation, so the steps can't be reordered. A second part
 * repeats the sale and then looks at the stall models from close by.
 */
#include "Base/Find.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/Trade/ZelkStallVisual.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkWorldModels.h"
#include "SelfTests/Social/EconomyPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Economy::StallSellInfo;
using Economy::ZelkStall;
using Economy::ZelkStallGood;
using Economy::ZelkStallMode;
using Economy::ZelkStallPlace;
using Engine::Routine;
using Engine::Seconds;

namespace {

constexpr const char* EcoStallName = "K7 Tezgah";
constexpr uint32_t NoLicenseText = 66388;
constexpr int32_t SellerLevel = 15;

/// B sells at a stall of his own, and A buys what he can pay.
class EcoStall final : public EconomyPart {
    Routine Play() override;
    Routine ChoosePlace();
    Routine Prepare();
    Routine OpenStall();
    Routine LookAtStall();
    Routine BuyFromB();
    Routine CheckSales();
    Routine CloseStall();

    ZelkStall& A() const { return *SA->Stall; }
    ZelkStall& B() const { return *SB->Stall; }
    const ZelkStallGood* OnSale(const Items::ItemPtr& item) const;    // null: it isn't
    const StallSellInfo* Sale(uint32_t erid) const;                   // null: it wasn't sold

    // Stays -1 until a place that is both free and on the map is found, and Play stops if it still
    // is.
    int32_t _index = -1;    // of the place
    // The first sword and the potions are sold. The second sword is the one A can't pay, and it
    // has to return to B's bag.
    Items::ItemPtr _sword, _second, _potions;
    // A may own such swords from earlier runs, so the end compares with this count and not with
    // zero.
    int32_t _swordsOfA = 0;    // before
    Engine::Ref<Economy::ZelkStallVisual> _visual;
};

const SocialPart::Entry<EcoStall> ecoStall("tezgah");

// Takes any range whose elements have ToString, so places and goods share it. An empty range gives
// an empty text.
std::string Tell(const auto& rows)
{
    std::vector<std::string> texts;
    for (const auto& row : rows)
        texts.push_back(row.ToString());
    return Base::Join(texts, ", ");
}

Routine EcoStall::Play()
{
    co_await Goto(1);
    co_await PB->Goto(1);
    co_await WaitFor([this] { return !A().Places.empty() && !B().Places.empty(); }, 6, "tezgâh yerleri (harita STALL + 13179)");
    co_await ChoosePlace();
    if (_index < 0)
        co_return;
    co_await Prepare();
    if (!_sword || !_second || !_potions)
        co_return;
    co_await OpenStall();
    co_await LookAtStall();
    co_await BuyFromB();
    co_await CheckSales();
    co_await CloseStall();
    co_await Goto(31);
    co_await PB->Goto(31);

    const ZelkStallPlace& place = B().Place(_index);
    const StallSellInfo* const sale = Sale(_sword->Erid);
    json.Set("index", _index).Set("x", F(place.X, 2)).Set("z", F(place.Z, 2));
    json.Set("sale", sale ? int64_t(sale->Cost) : 0).Set("places", int32_t(B().Places.size()));
}

Routine EcoStall::ChoosePlace()
{
    std::vector<ZelkStallPlace> taken;
    int32_t placed = 0, old = -1;
    // One pass counts the places on the map, collects the owned ones, finds a stall that B still
    // has open, and keeps the first free place. If 1 is owned, 2 has no position and 3 is free,
    // _index becomes 3, and a later free place doesn't replace it.
    for (const auto& [index, place] : B().Places) {
        placed += place.HasPosition();
        if (place.HasOwner())
            taken.push_back(place);
        if (place.Owner == int32_t(PB->SelfCrid))
            old = index;
        if (!place.HasOwner() && place.HasPosition() && _index < 0)
            _index = index;
    }
    // The doubled braces come out as single ones, so {{0, 6}} is printed as {0, 6} and is no
    // argument.
    Step(Format("sahne 1 tezgâh yerleri: haritada {0}, 13179 {{0, 6}} sayı {1}; dolu: {2}", placed, B().SceneStallCount,
                Tell(taken)));
    // A stall left open would stand in the way of renting a new one, so it is ended first. Its
    // place was owned during the pass above and is therefore not the one chosen.
    if (old >= 0) {
        Warn(Format("B'nin eski tezgâhı {0} açık → kapatılıyor", old));
        PB->Send(Net::CmdRaw{.Cmd = Protocol::Game::FmiCmd::FMI_CTOS_ER_ENDSTALL, .P1 = 0});
        co_await Seconds(1.5);
    }
    Check(_index >= 0, "boş tezgâh yeri: " + (_index >= 0 ? B().Places.at(_index).ToString() : std::string()));
}

Routine EcoStall::Prepare()
{
    constexpr float nearEnough = 6;
    const ZelkStallPlace place = B().Places.at(_index);
    const Vec2 stand{place.PersonX, place.PersonZ};
    const bool hasStand = (stand - place.Pos()).Length() < nearEnough;    // false for what is no number
    // Without a usable stand, B goes to a point beside the place: for a place at (100, 50) that is
    // (98, 46). A goes to (103, 53), about 4.2 from the stall.
    co_await PB->Tp(hasStand ? stand : place.Pos() - Vec2{2, 4});
    co_await Tp(place.Pos() + Vec2{3, 3});
    // Room is made in both bags before anything is handed out. A null player stands for A in these
    // helpers.
    co_await EcoClearIfFull(PB, EcoBagLimit, EcoPotion);
    co_await EcoClearIfFull(nullptr, EcoBagLimit, EcoPotion);
    co_await EcoMoney(PB, 5000);
    co_await EcoMoney(nullptr, 1600);
    co_await PB->EnsureLevel(SellerLevel);
    const auto hasLicense = [](const ZelkStall& stall) {
        return stall.Items.HasAnywhere(
            [](const Items::ZelkItem& item) { return Protocol::Game::StallLimits::IsLicense(uint32_t(item.ExcelId)); });
    };
    if (!hasLicense(B())) {
        PB->Command(Format(".item {0}", ZelkStall::LicenseExcelId));
        co_await WaitFor([&] { return hasLicense(B()); }, 6, Format("B tezgâh ruhsatı {0}", ZelkStall::LicenseExcelId));
    }
    co_await EcoGive(PB, EcoSword);
    // The next EcoGive puts another item into given, so each one is kept before the next call.
    _sword = given;
    co_await EcoGive(PB, EcoSword);
    _second = given;
    co_await EcoGive(PB, EcoPotion, 5);
    _potions = given;
    _swordsOfA = ItemsOf(nullptr).CountInBag(EcoSword);
    // The refusal can only be seen while A has no licence. If he has one from before, this check
    // is left out.
    if (!hasLicense(A())) {
        const uint32_t text = A().RentCheck(_index);
        Check(text == NoLicenseText, Format("A ruhsatsız → 66388 onay metni ({0})", text));
    }
}

Routine EcoStall::OpenStall()
{
    std::string why;
    const bool isRented = Taken(B().Rent(_index), why);
    Check(isRented, Format("B tezgâh {0} kirala (18107 CMD_UNIT_STALL) {1}", _index, why));
    // The call above only starts the renting. The goods are laid out after the stall has reached
    // Preparing, which comes with the server's answer.
    co_await WaitFor([this] { return B().Mode == ZelkStallMode::Preparing; }, 6, "B 13125 {1} kiralandı");
    // Prices are for one piece, so the five potions bring 5 × 100 = 500.
    const bool isOpened = Taken(B().Open(EcoStallName, {{_sword, 1000}, {_second, 1000}, {_potions, 100}}), why);
    Check(isOpened, "B tezgâhı aç (4212 → panel 39, 4265 ad + liste) " + why);
    co_await WaitFor([this] { return B().Mode == ZelkStallMode::Open; }, 6, "B 13126 tezgâh açıldı");
    // B's own state says nothing about what A has been told. A must know the owner and the name
    // before he looks at the stall and browses it.
    co_await WaitFor(
        [this] {
            const auto place = A().Places.find(_index);
            return place != A().Places.end() && place->second.Owner == int32_t(PB->SelfCrid)
                   && place->second.Name == EcoStallName;
        },
        6, "A'da 13179 {no, 0, 1} sahip B, ad");
}

Routine EcoStall::LookAtStall()
{
    constexpr float samePlace = 0.1f;
    // Reads _visual when it is called and not here, so it can stand before the search that fills
    // it.
    const auto shown = [this] { return _visual ? _visual->Shown(_index) : nullptr; };
    _visual = Engine::FindAny<Economy::ZelkStallVisual>();
    co_await WaitFor([&] { return bool(shown()); }, 4, "A'nın dünyasında tezgâh nesnesi");
    // The wait may have run out without an object, and what follows needs one.
    if (!shown())
        co_return;
    const Vec2 place = B().Place(_index).Pos();
    const auto body = shown()->Position();
    // The place is flat, and its Y is the Z of the world; the height of the body is left out of
    // the comparison.
    Check((Vec2{body.X, body.Z} - place).Length() < samePlace,
          Format("tezgâh nesnesi harita konumunda ({0:0.#}, {1:0.#})", place.X, place.Y));
    LookAt(place, 8, 24);
    co_await Seconds(0.6);
    co_await Shot("tezgah");
}

const ZelkStallGood* EcoStall::OnSale(const Items::ItemPtr& item) const
{
    // The two clients keep their own item objects, so goods are matched by ERID. The pointer leads
    // into A's list and holds only as long as that list is unchanged.
    const auto good =
        std::ranges::find_if(A().Browsing, [&](const ZelkStallGood& each) { return each.Item->Erid == item->Erid; });
    return good == A().Browsing.end() ? nullptr : &*good;
}

Routine EcoStall::BuyFromB()
{
    constexpr int32_t refused = 1;
    const auto& bag = ItemsOf(nullptr);
    // The sums below are differences from this amount, so it has to be read before the first
    // purchase.
    const int64_t before = bag.FreeMoney;
    std::string why;
    const bool browses = Taken(A().Browse(_index), why);
    Check(browses, "A göz at (18107) " + why);
    co_await WaitFor([this] { return A().BuyDialogOpen && A().Browsing.size() == 3; }, 6, "A 13015 {1} + 13179 {no, 1, 3} liste");
    const ZelkStallGood *const sword = OnSale(_sword), *const second = OnSale(_second), *const potions = OnSale(_potions);
    Check(sword && sword->UnitPrice == 1000 && second && potions && potions->UnitPrice == 100 && potions->Item->Count == 5,
          "liste: " + Tell(A().Browsing) + " (birim fiyatlar sunucudan)");
    if (!sword || !second || !potions)
        co_return;

    // Copied before the first purchase, because buying may change the list that the three pointers
    // lead into.
    const ZelkStallGood wanted[] = {*sword, *second, *potions};
    const bool buysSword = Taken(A().Buy(wanted[0]), why);
    Check(buysSword, "A kılıcı al (4266) " + why);
    co_await WaitFor([&] { return bag.Find(_sword->Erid) && bag.FreeMoney == before - 1000; }, 6,
                     "kılıç A'nın çantasında, serbest −1000");
    // Of the 1600 that A was given, 600 are left after the first sword, too little for another at
    // 1000. The client lets the request through all the same, so that the server's refusal can be
    // tested.
    const bool buysSecond = Taken(A().Buy(wanted[1]), why);
    Check(buysSecond, "ikinci kılıç: istemci ön denetimi geçer (puan fiyatı 0), sunucu karar verir");
    co_await WaitFor([this] { return A().LastShowInfo == refused; }, 5, "sunucu reddi 13128 {1}");
    const bool buysPotions = Taken(A().Buy(wanted[2]), why);
    Check(buysPotions, "A 5 iksiri al (5 × 100) " + why);
    // The potions cost 500, so 1500 are gone in all. The exact sum also shows that the refused
    // sword took no money. The count is a lower bound because A may have had potions before.
    co_await WaitFor([&] { return bag.CountInBag(EcoPotion) >= 5 && bag.FreeMoney == before - 1500; }, 6,
                     "iksirler A'da, serbest −1500");
}

const StallSellInfo* EcoStall::Sale(uint32_t erid) const
{
    return Base::FindBy(B().SellLog, &StallSellInfo::Erid, int32_t(erid));
}

Routine EcoStall::CheckSales()
{
    // Two entries and not three, since the second sword was refused. Cost is the sum for the whole
    // entry: 1000 for the sword, 500 for the five potions.
    co_await WaitFor([this] { return B().SellLog.size() >= 2; }, 6, "B iki satış kaydı 13179 {−1, 7}");
    const StallSellInfo *const sale = Sale(_sword->Erid), *const potions = Sale(_potions->Erid);
    Check(sale && sale->Cost == 1000 && sale->BuyerName == NameA() && potions && potions->Cost == 500 && potions->Count == 5,
          sale ? Format("satış: {0}×{1} = {2} → '{3}'", sale->ExcelId, sale->Count, sale->Cost, sale->BuyerName)
               : "satış: × =  → ''");
    // The 5000 from the preparation plus 1000 and 500 from the sales.
    co_await WaitFor([this] { return ItemsOf(PB).FreeMoney == 6500; }, 5, "B serbest 5000 + 1500");
}

Routine EcoStall::CloseStall()
{
    std::optional<int32_t> closedBy;
    {
        // Subscribed before B closes, or the code could arrive unheard. The block ends the
        // subscription after both waits, while closedBy, which the callback writes to, still
        // exists.
        const Base::Subscription heard = A().BuyDialogClosed.Subscribe([&](int32_t code) { closedBy = code; });
        std::string why;
        const bool closes = Taken(B().Close(), why);
        Check(closes, "B tezgâhı kapat (4269 {0})");
        co_await WaitFor([this] { return B().Mode == ZelkStallMode::None; }, 6, "B 13176 {2}");
        co_await WaitFor([&] { return closedBy == 1; }, 5, "A'da 13015 {0, 1} satıcı kapattı");
    }
    co_await WaitFor([this] { return !A().Place(_index).HasOwner(); }, 5, "A'da 13179 {no, 0, 0} tezgâh boş");
    co_await WaitFor([this] { return _visual && !_visual->Shown(_index); }, 3, "tezgâh nesnesi kalktı");
    co_await Seconds(1);

    // Looked up by ERID and not by panel, so the message can tell whether the sword is in the bag,
    // still in panel 40, or gone.
    const Items::ItemPtr unsold = ItemsOf(PB).Find(_second->Erid);
    const bool isInBag = unsold && unsold->Panel == Items::ZelkPanels::Bag;
    const bool isInStore = unsold && unsold->Panel == Protocol::Game::StallLimits::BakPanel;
    Check(isInBag && B().MyGoods().empty() && B().BakItems().empty(),
          Format("satılmayan kılıç çantaya döndü ({0}), panel 39 ve 40 boş", isInBag     ? "çanta"
                                                                             : isInStore ? "panel 40"
                                                                                         : "yok"));
    const int32_t swords = ItemsOf(nullptr).CountInBag(EcoSword);
    // The count alone could come from another sword. The same ERID in the bag shows that it is the
    // very piece B sold.
    const Items::ItemPtr bought = ItemsOf(nullptr).Find(_sword->Erid);
    Check(swords == _swordsOfA + 1 && bought && bought->Panel == Items::ZelkPanels::Bag,
          Format("A kılıç {0} → {1} (aynı ERID {2})", _swordsOfA, swords, _sword->Erid));
}

/// Every stall place has a real model, seen from close by.
class K7bStallVisual final : public SocialPart {
    Routine Play() override;
};

const SocialPart::Entry<K7bStallVisual> k7bStallVisualCloseUp("gorsel_tezgah");

Routine K7bStallVisual::Play()
{
    // The sale comes first and, when it runs to its end, leaves both players on scene 31, so A has
    // to go back to scene 1 for the bodies.
    co_await Repeat("tezgah");
    co_await Goto(1);
    const auto visual = Engine::FindAny<Economy::ZelkStallVisual>();
    co_await WaitFor([&] { return visual && visual->BodyCount() > 0; }, 5, "tezgâh gövdeleri");
    if (!visual || visual->BodyCount() == 0)
        co_return;
    Step(Format("tezgâh gövdeleri: {0} (HOX {1}), sahipli {2}", visual->BodyCount(), visual->HoxBodies, visual->ShownCount()));

    const auto* const catalog = Game::ZelkWorldModels::Instance();
    const ZelkStallPlace* nearest = nullptr;
    bool haveModels = true;
    for (const auto& [index, place] : SA->Stall->Places) {
        constexpr float near = 20;
        if (!visual->BodyOf(index)) {
            // A place without a body is accepted only when it is more than 20 away from A: at 25
            // it passes, at 12 it fails the check. Places with a body need a model in the catalog,
            // and the nearest is picked among these.
            haveModels &= (place.Pos() - Here()).Length() > near;
            continue;
        }
        haveModels &= catalog && catalog->Stall(place.HoxId);
        if (!nearest || (place.Pos() - Here()).Length() < (nearest->Pos() - Here()).Length())
            nearest = &place;
    }
    Check(haveModels, "tezgâh gövdeleri gerçek HOX modeliyle kurulu");
    const Vec2 there = nearest->Pos();
    // Copied before A moves, so the report doesn't depend on the body still being there
    // afterwards.
    const std::string name = visual->BodyOf(nearest->Index)->Name;
    co_await Tp(there + Vec2{3, 1});
    co_await Seconds(1.2);
    LookAt(there, 7, 24);
    co_await Seconds(0.3);
    co_await Shot("tezgah_govde");
    json.Set("part", "gorsel_tezgah_govde").Set("bodies", int32_t(visual->BodyCount())).Set("hox", visual->HoxBodies);
    json.Set("body", name);
}

}

}
