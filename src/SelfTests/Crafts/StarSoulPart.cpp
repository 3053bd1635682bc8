/*
 * Plays the star soul feature through on a live server, after table and price checks that send
 * nothing. Two auguries with rigged dice and a bulk one fill the augury panel; the sales, the
 * pick, the merges and the chart then work on what the step before them left, so their order
 * matters. A typical step notes a counter or a panel's state, sends its request, waits for the
 * change and marks the result. The score shop stands apart, and a last reset clears the souls, the
 * level and the score.
 */
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Forge/ZelkXingHunParams.h"
#include "Protocol/Game/Items/XingHunMessages.h"
#include "SelfTests/Crafts/CraftPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using XingHun::ZelkXingHun;

namespace {

constexpr int32_t Blue = 800210, White = 800000, SameType = 800270;

/// Star souls, with dice that are told what to show: won by augury, sold, picked up, merged and set on the chart.
class XingHunTest final : public CraftPart {
    Routine Play() override;
    void Tables();
    void Prices();
    Routine Reset();
    Routine Cast(int32_t sky, std::string dice, int32_t wanted);
    Routine CastAll();
    Routine Sell();
    Routine Pick();
    Routine Compose();
    Routine Chart();
    Routine ScoreShop();

    Routine Merged(int32_t before, int32_t panel);    // waits for the next result of a merge, which empties the panel
    // Code 1 alone is not enough: the panel whose souls were eaten has to be empty too.
    // LastUpdateCode holds the latest result, so ask this right after Merged.
    bool HasMerged(int32_t panel) const { return X().LastUpdateCode == 1 && Mine().InPanel(panel).empty(); }

    ZelkXingHun& X() const { return *SA->XingHun; }
    Items::ItemList Augury() const { return Mine().InPanel(ZelkXingHun::Augury); }
    ItemPtr OfKind(int32_t panel, int32_t kind) const;
    int64_t Money() const { return X().Money(); }
    int64_t _spent = 0;    // on the last augury
    std::string Standing() const { return Format("sv {0}, puan {1}, bugün {2}", X().AuguryLevel, X().Score, X().AuguryNum); }
};

const SocialPart::Entry<XingHunTest> xingHunTest("yildiz");

Routine XingHunTest::Play()
{
    co_await Begin([this] { Tables(), Prices(); }, ".yildiz", "yildiz sv=");
    constexpr int32_t firstPage = 40;
    co_await EnsureLevel(firstPage);
    co_await EcoClearIfFull(nullptr);
    co_await NeedMoney(1'000'000);
    Check(X().AuguryLevel >= 0 && X().Score >= 0 && X().AuguryNum >= 0, "INIT_PLAYERDATA: fal " + Standing());
    co_await Reset();
    // At augury level 0 type 1 has to be refused. This needs the level that Reset left, since the
    // next cast raises it to 1.
    json.Set("wrongType", Refuses("tür 1 (sv 0)", [this] { return X().AuguryOnce(1); }));
    // The dice make this cast yield the blue soul and lift the augury level to 1, which lets the
    // type 1 cast after it go through. That second cast drops the level back to 0, while the day's
    // count goes on to 2.
    co_await Cast(0, "22 2 30", Blue);
    Mark("blue",
         ZelkXingHun::ColorOf(OfKind(ZelkXingHun::Augury, Blue)) == 2 && X().AuguryLevel == 1 && X().Score == 1
             && X().AuguryNum == 1,
         Format("mavi 800210, {0}, ücret {1}", Standing(), _spent));
    co_await Cast(1, "101 1 41", White);
    Mark("white", ZelkXingHun::IsWhite(OfKind(ZelkXingHun::Augury, White)) && X().AuguryLevel == 0 && X().AuguryNum == 2,
         Format("beyaz 800000, {0}, ücret {1}", Standing(), _spent));
    // From here the steps use up the souls of the panel: 16 after the bulk augury, 15 after the
    // single sale, 14 after the sale by colour, 13 after the pick. Compose takes one of those 13
    // as the eater.
    co_await CastAll();
    co_await Sell();
    co_await Pick();
    co_await Compose();
    co_await Chart();
    co_await ScoreShop();
    // The shop leaves a score of 1, so the mark below needs this second reset to see 0.
    co_await Reset();
    co_await ReturnMoney();
    Mark("restored", X().AuguryLevel == 0 && X().Score == 0, "temizlik: yıldız panelleri boş, sv 0, puan 0");
}

// ---- without the server

void XingHunTest::Tables()
{
    const XingHun::ZelkXingHunParams& params = ZelkXingHun::Params();
    Step("星魂 tabloları: " + params.Source);
    const std::string rows = Format("tablo: XingHunUpdate {0} (3960), XingPanData {1} (49), dükkân {2} (30), cfg {3}",
                                    params.Update.Rows.size(), params.Pan.Rows.size(), params.Shop.Rows.size(), params.CfgLoaded);
    Check(params.CfgLoaded && !params.Update.Rows.empty() && !params.Pan.Rows.empty() && !params.Shop.Rows.empty(), rows);
    CheckWhole(params.Update.Rows.size(), 3960, rows, params.Pan.Rows.size() == 49 && params.Shop.Rows.size() == 30);
    Check(params.Cfg.XingPanOpenLevel == std::array{40, 50, 60, 70, 80, 90, 90} && params.Cfg.MaxXingHunLevel == 30
              && ZtlNear(params.Cfg.AuguryPoint, 0.5f, 1e-6f),
          "cfg: açılış 40…90, tavan 30, AuguryPoint 0,5");
    // Counts the cells that the client's and the server's rules both call open. Cells run row by
    // row, three to a row: i = 5 is row 1, column 2.
    const auto open = [](int32_t page) {
        int32_t count = 0;
        for (int32_t i = 0; i < ZelkXingHun::PageSize.Cells(); i++)
            count += ZelkXingHun::SlotOpen(page, i / 3, i % 3) && ZelkXingHun::ServerSlotOpen(page, i / 3, i % 3);
        return count;
    };
    Check(!ZelkXingHun::SlotOpen(1, 0, 0) && ZelkXingHun::SlotOpen(1, 0, 1) && open(1) == 5,
          "sayfa 1: (0,0) kapalı, (0,1) açık, 5 açık yuva");
    Check(open(ZelkXingHun::Pages) == 2,
          Format("sayfa 7 hatası: istemci + sunucunun ortak açık yuvası {0} (2 → set ölü)", open(ZelkXingHun::Pages)));
    Check(ZelkXingHun::TypeOf(Blue) == 1 && ZelkXingHun::TypeOf(804030) == 2 && ZelkXingHun::TypeOf(819999) == 5
              && ZelkXingHun::TypeOf(820000) == 0,
          "tür aralıkları");
}

void XingHunTest::Prices()
{
    // Count 30 is the first with a raise: 30,000 × 1.08 = 32,400. Count 900 has had 30 raises, and
    // 1.08^30 is about 10, so the cap of five times the base applies: 4,000,000 from a base of
    // 800,000.
    const int64_t later = ZelkXingHun::Cost(0, 30), most = ZelkXingHun::Cost(4, 900);    // 8% more after each 30
    Check(ZelkXingHun::Cost(0, 0) == 30'000 && ZelkXingHun::Cost(1, 29) == 100'000 && later == 32'400 && most == 4'000'000,
          Format("ücret: 30000, 100000, ×1.08 → {0}, tavan ×5 → {1}", later, most));

    using namespace Protocol::Game::XingHunMessages;
    const auto sold = Sold(3, 1, 20'000), bought = ShopResult(3, 25'000, 5'000);
    Check(sold.Data.size() == 12 && sold.Para1 == 2 && UpdateLevelResult(1).Cmd == 13274 && bought.Data.size() == 8
              && ShopId(0, 1) == 1,
          "bayt: 13273 {2} 12 B, 13274, 13275 {3} 8 B, 4796 kimlik");
}

// ---- augury

ItemPtr XingHunTest::OfKind(int32_t panel, int32_t kind) const
{
    // The first match wins, and null means that no such soul is in the panel. The waits use this
    // both ways, for a soul to come and for one to go.
    for (const ItemPtr& soul : Mine().InPanel(panel))
        if (soul->ExcelId == kind)
            return soul;
    return nullptr;
}

Routine XingHunTest::Reset()
{
    // Both counters are read before the command, so that an older 13273 or 13278 cannot end the
    // wait.
    const int32_t returns = X().AuguryReturns, updates = X().NumUpdates;
    co_await Gm(".yildiz temizle", "yildiz sv=0");
    co_await WaitFor([&] { return X().AuguryReturns > returns && X().NumUpdates > updates; }, 5, "13273 {0} + 13278");
    const auto isEmpty = [this] {
        for (int32_t panel = ZelkXingHun::Page1; panel <= ZelkXingHun::AuguryOne; panel++)
            if (!Mine().InPanel(panel).empty())
                return false;
        return true;
    };
    Mark("reset", X().AuguryLevel == 0 && X().Score == 0 && X().AuguryNum == 0 && isEmpty(),
         "temizle: " + Standing() + ", yıldız panelleri boş");
}

Routine XingHunTest::Cast(int32_t sky, std::string dice, int32_t wanted)
{
    const int64_t money = Money(), price = X().CurrentCost(sky);
    co_await Gm(".yildiz zar " + dice, "yildiz");
    Sends(Format("4793 tür {0}", sky), [&] { return X().AuguryOnce(sky); });
    co_await WaitFor([&] { return OfKind(ZelkXingHun::Augury, wanted) != nullptr; }, 5, Format("13273 + {0}", wanted));
    // The soul and the payment may arrive apart; without this wait _spent could come out as 0.
    co_await WaitFor([&] { return Money() == money - price; }, 3, "ücret");
    _spent = money - Money();
}

Routine XingHunTest::CastAll()
{
    // One triple of dice for each augury to come: 16 cells less the two souls already there make
    // 14.
    std::string dice;
    for (int32_t i = 0; i < 14; i++)    // the free cells
        dice += " 1 1 31";
    co_await Gm(".yildiz zar" + dice, "yildiz");
    // The whole bulk augury has to bring exactly one more 13273, not one for each soul.
    const int32_t returns = X().AuguryReturns;
    Sends("4795 {2}", [this] { return X().AuguryAll(); });
    co_await WaitFor([this] { return Augury().size() == 16 && X().AuguryNum == 16; }, 6, "97 dolu + 13278");
    Mark("all", Augury().size() == 16 && X().AuguryNum == 16 && X().AuguryReturns == returns + 1,
         Format("toplu fal: 97'de {0}, bugün {1}, 13273 ×{2}", Augury().size(), X().AuguryNum, X().AuguryReturns - returns));
    co_await Gm(".yildiz zar off", "yildiz");
}

Routine XingHunTest::Sell()
{
    const ItemPtr white = OfKind(ZelkXingHun::Augury, White);
    const size_t before = X().Sales.size();
    // The place is copied now, because the sale record is compared with it after the soul has left
    // the panel.
    const int32_t x = white ? white->X : -1, y = white ? white->Y : -1;
    Sends("4795 {6}", [&] { return X().SellOne(white); });
    co_await WaitFor([&] { return X().Sales.size() > before && !OfKind(ZelkXingHun::Augury, White); }, 5, "13273 {2}");
    const auto& sales = X().Sales;
    Mark("sellOne", !sales.empty() && sales.back().X == x && sales.back().Y == y && sales.back().Money > 0,
         Format("tek satış: ({0}, {1}) {2}", x, y, sales.empty() ? 0 : sales.back().Money));

    const size_t sold = sales.size();
    Sends("4795 {1, 2}", [this] { return X().SellAll(2); });
    // Counts afresh at each poll. The white soul is gone already and the blue one has colour 2, so
    // this sale takes the panel from 15 to 14; the souls of the bulk augury have to lie above
    // colour 2.
    const auto cheap = [this] {
        return std::ranges::count_if(Augury(), [](const ItemPtr& soul) { return ZelkXingHun::ColorOf(soul) <= 2; });
    };
    co_await WaitFor([&] { return cheap() == 0; }, 5, "renk ≤ 2 satıldı");
    Mark("sellAll", Augury().size() == 14 && sales.size() > sold,
         Format("toplu satış: {0} satış, 97'de {1}", sales.size() - sold, Augury().size()));
}

Routine XingHunTest::Pick()
{
    if (Augury().size() < 2)
        co_return Fail("97'de alınacak ruh yok");
    const Items::ItemList souls = Augury();
    // Takes the soul with the smallest Y, then the smallest X. The list is a named local because
    // min_element returns an iterator into it.
    const ItemPtr first = *std::ranges::min_element(souls, {}, [](const ItemPtr& soul) { return std::pair(soul->Y, soul->X); });
    const int32_t kind = first->ExcelId;
    const size_t before = Augury().size();
    Sends("4795 {5}", [&] { return X().PickOne(first); });
    co_await WaitFor([&] { return OfKind(ZelkXingHun::Main, kind) != nullptr; }, 5, "95'e alındı");
    Mark("pick", Mine().InPanel(ZelkXingHun::Main).size() == 1 && Augury().size() == before - 1,
         Format("tek toplama: {0} → 95 ({1})", kind, X().RollTexts.empty() ? "" : X().RollTexts.back()));
}

// ---- merging

Routine XingHunTest::Merged(int32_t before, int32_t panel)
{
    // The caller has to read before ahead of its send; read later, it could already include the
    // answer, and the wait would time out.
    co_await WaitFor([&] { return X().UpdateResults > before; }, 5, "13274");
    co_await WaitFor([&] { return Mine().InPanel(panel).empty(); }, 3, Format("{0} boşaldı", panel));
}

Routine XingHunTest::Compose()
{
    if (Augury().empty())
        co_return Fail("97'de birleştirilecek ruh yok");
    // The eater leaves panel 97 first, since the merge empties that panel into it.
    const ItemPtr eater = Augury()[0];
    const int32_t kind = eater->ExcelId;
    Sends("97 → 98", [&] { return X().MoveTo(eater, ZelkXingHun::AuguryOne, 0, 0); });
    const auto grown = [this] { return Mine().At(ZelkXingHun::AuguryOne, 0, 0); };
    co_await WaitFor([&] { return grown() != nullptr; }, 4, "98 dolu");
    int32_t before = X().UpdateResults;
    Sends("4795 {3}", [this] { return X().ComposeAugury(); });
    co_await Merged(before, ZelkXingHun::Augury);
    const auto experience = grown() ? ZelkXingHun::ExpOf(grown()) : 0;
    // Growth shows in one of two ways: the eater turns into another ExcelId, or it keeps its own
    // and gains experience.
    Mark("augCompose", HasMerged(ZelkXingHun::Augury) && grown() && (grown()->ExcelId != kind || experience > 0),
         Format("fal birleştirme: 13274 {{{0}}}, 98 {1} → {2} +{3}", X().LastUpdateCode, kind, grown() ? grown()->ExcelId : 0,
                experience));

    Sends("98 → 96", [&] { return X().MoveTo(grown(), ZelkXingHun::Single, 0, 0); });
    co_await WaitFor([this] { return Mine().At(ZelkXingHun::Single, 0, 0) != nullptr; }, 4, "96 dolu");
    // Taken again, since the first merge has moved the count and the old value would end the wait
    // at once.
    before = X().UpdateResults;
    Sends("4794 {95}", [this] { return X().ComposeAllIntoSingle(); });
    co_await Merged(before, ZelkXingHun::Main);
    const ItemPtr all = Mine().At(ZelkXingHun::Single, 0, 0);
    Mark("mainCompose", HasMerged(ZelkXingHun::Main),
         Format("depo birleştirme: 13274 {{{0}}}, 96 = {1}", X().LastUpdateCode, all ? all->ExcelId : 0));
}

// ---- the chart

Routine XingHunTest::Chart()
{
    const ItemPtr soul = Mine().At(ZelkXingHun::Single, 0, 0);
    if (!soul)
        co_return Fail("sayfaya konacak ruh yok");
    const uint32_t erid = soul->Erid;
    json.Set("pageClosed", Refuses("sayfa 1 (0,0) kapalı yuva", [&] { return X().PutOnPage(soul, 1, 0, 0); }));
    Sends("sayfa 1 (0,1)", [&] { return X().PutOnPage(soul, 1, 0, 1); });
    const auto placed = [this] { return Mine().At(ZelkXingHun::Page1, 0, 1); };
    co_await WaitFor([&] { return placed() && placed()->Erid == erid; }, 4, "88 (0,1) dolu");
    // Asks for the server's own view, whose reply has to list this soul in panel 88 at 0.1.
    co_await Gm(".yildiz", Format(" 88=[{0}@0.1", placed() ? placed()->ExcelId : 0));    // as the server has it too
    Mark("pageOk", placed() && !reply.empty(), "sayfaya kondu: " + reply);

    // A second soul of the same type provokes the refusal. It is aimed at (0,2) and not at the
    // taken cell, so that the type is what stands in the way.
    co_await Gm(Format(".yildiz ver {0} 95 0 0", SameType), "yildiz");
    const auto same = [this] { return OfKind(ZelkXingHun::Main, SameType); };
    co_await WaitFor([&] { return same() != nullptr; }, 4, "95 (0,0) = 800270");
    const size_t told = X().RollTexts.size();
    const bool refused = Refuses("aynı tür", [&] { return X().PutOnPage(same(), 1, 0, 2); });
    Mark("sameType", refused && X().RollTexts.size() > told, "aynı tür: oyuncuya söylendi");
    Check(X().PageSetRow(1) == -1, Format("tek ruhlu sayfa: set satırı yok; savaş gücü +{0:0.#}", X().BattleBonus()));
}

Routine XingHunTest::ScoreShop()
{
    const auto* const offer = ZelkXingHun::Params().Shop.FindId(1);
    if (!offer)
        co_return Skip("puan dükkânı", "tabloda 1 numaralı satır yok");
    X().OpenShop();
    // One point above the price splits the two rounds: with a price of 50, say, 51 points leave 1
    // after the first purchase, and the second falls short.
    co_await Gm(Format(".auguryval {0}", offer->Value + 1), "change");
    co_await WaitFor([&] { return X().Score == offer->Value + 1; }, 5, "13275 {4}");
    for (const bool enough : {true, false}) {
        const int32_t before = X().ShopResults;
        Sends("4796 kimlik 1", [this] { return X().Buy(1); });
        co_await WaitFor([&] { return X().ShopResults > before; }, 5, "13275");
        if (enough)
            Mark("shop", X().LastShopCode == 3 && X().LastShopCost == uint32_t(offer->Value) && X().Score == 1,
                 Format("dükkân: {{{0}}} bedel {1}, kalan {2}, eşya {3}", X().LastShopCode, X().LastShopCost, X().Score,
                        offer->ItemId));
        else
            Mark("short", X().LastShopCode == 1, Format("puan yetmez → {{{0}}}", X().LastShopCode));
    }
    co_await Wipe({offer->ItemId});
}

}

}
