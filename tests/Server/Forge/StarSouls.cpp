// Each augury brings a star soul and may open the next sky. Souls are sold, collected, fed to each other and set on the chart.

#include "Base/Format.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Forge/ZelkXingHunParams.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Core/Area.h"
#include "Server/Core/Spoken.h"
#include "Server/Forge/Smith.h"
#include "Server/Forge/Stargazer.h"
#include "Server/Items/Bag.h"
#include "Server/Items/WorkPanel.h"

namespace Server {

using Zelk::Base::Format;
using namespace Zelk::Protocol::Game;
using namespace Zelk::GameData::Tables;
using Souls = Zelk::XingHun::ZelkXingHun;

namespace {

// The last two numbers are width and height, which FreeCell walks through: the results hold 8 × 2
// = 16 souls, the store 4 × 6 = 24.
const KeptPanels pages(Souls::Page1, Souls::Page7, 3, 3), store(Souls::Main, Souls::Main, 4, 6),
    results(Souls::Augury, Souls::Augury, 8, 2), single(Souls::Single, Souls::Single, 1),
    auguryOne(Souls::AuguryOne, Souls::AuguryOne, 1);

struct Tables {
    XingHunUpdateTable Levels;
    ExchangeTable Shop;
    XingHunConfig Cfg;

    // Has the shape that Smith::Rules expects of its parameter types, which loads it on first use
    // and then shares it within the world. An empty root gives default tables instead of an
    // attempt to read files.
    static Tables Load(const std::filesystem::path& root)
    {
        if (root.empty())
            return {};
        const auto folder = root / "erdata" / "Data";
        return {XingHunUpdateTable::Load(folder), ExchangeTable::Load(folder, "AuguryShopScoreTable.bin"),
                XingHunConfig::Load(root / "erdata" / "FormulaParameter.cfg")};
    }
};

// One character's progress. Sky counts from 0 and is an index into the configured prices and
// chances; Today makes further auguries dearer.
struct Stars {
    int32_t Sky = 0, Score = 0, Today = 0;
    Zelk::Base::DateTime Day;
    std::deque<int32_t> Dice;    // as a game master has fixed them: colour, kind and the next sky, for each augury
};

Stars& StarsOf(const Player& player)
{
    Stars& stars = player.Who.More.Get<Stars>();
    // The daily count is reset on access, not by a timer. Code that reached Stars in another way
    // could still see yesterday's count.
    if (player.World.IsNewDay(stars.Day))
        stars.Today = 0;
    return stars;
}

const Tables& Rules(Player& player) { return Smith::Rules<Tables>(player); }

void SendState(Player& player)
{
    player.Send(XingHunMessages::AuguryReturn(StarsOf(player).Sky, StarsOf(player).Score));
    player.Send(XingHunMessages::AuguryNum(StarsOf(player).Today));
}

// Fixed values are used up one by one, and once they run out the dice are free again. They are
// returned as typed, even beyond the sides, so callers have to limit what they use as an index or
// a kind.
int32_t Roll(Player& player, int32_t sides)
{
    std::deque<int32_t>& fixed = StarsOf(player).Dice;
    if (fixed.empty())
        return player.World.Dice.Range(1, sides + 1);
    const int32_t roll = fixed.front();
    fixed.pop_front();
    return roll;
}

std::optional<XingHunPos> FreeCell(Player& player, const KeptPanels& panel)
{
    // Goes row by row: in a panel 4 wide, index 5 is x 1, y 1. Only the first panel of a range is
    // searched.
    for (int32_t i = 0; i < panel.Width * panel.Height; i++)
        if (!Bag::At(player.Who, panel.First, i % panel.Width, i / panel.Width))
            return XingHunPos{i % panel.Width, i / panel.Width};
    return std::nullopt;
}

// Turns a soul into another kind together with all that follows from it. Experience is left alone
// and nothing is sent, so the caller does both.
void Become(Player& player, Item& soul, uint32_t kind)
{
    constexpr int32_t firstEffect = 801;
    const XingHunRow* row = Rules(player).Levels.Find(int32_t(kind));
    soul.ExcelId = kind;
    // The level comes from the kind's remainder by 4000: below 210 it is 1, 210 gives (210 - 150)
    // / 30 = 2, and 240 to 269 give 3. Selling, picking and composing compare this level.
    soul.MatchingLevel = uint8_t(kind % 4000 < 210 ? 1 : (kind % 4000 - 150) / 30);
    // The effect id follows the type, so type 1 gives 801. Without a row or a positive valuation,
    // slot 16 keeps what it had.
    if (row && row->Valuation > 0)
        soul.SetEffect(16, firstEffect - 1 + Souls::TypeOf(int32_t(kind)), float(row->Valuation), 0, 1);
}

bool Cast(Player& player, int32_t sky)
{
    constexpr int32_t kinds = 5, picksPerKind = 3, bestColour = 4;
    const XingHunConfig& cfg = Rules(player).Cfg;
    Stars& stars = StarsOf(player);
    const auto cell = FreeCell(player, results);
    // The price grows with the number of auguries today, up to a ceiling: a maximum rate of 200
    // stops it at twice the base price.
    const float factor = std::min(float(std::pow(1 + cfg.AuguryMoneyAddRate / 100, stars.Today / cfg.AuguryNumPerDay)),
                                  cfg.AuguryMoneyAddMaxRate / 100);
    // Sky 0 is open at any time, any other only if the last augury led there. This also keeps a
    // number from the request from indexing outside the tables below, and it refuses a full
    // results panel before money is taken.
    if ((sky != 0 && sky != stars.Sky) || !cell)
        return false;
    if (!Bag::Spend(player, int64_t(factor * float(cfg.AuguryMoney[size_t(sky)])))) {
        player.Call(Spoken("Paran yetmiyor.", "You don't have enough money."));    // also where "All" ends for want of it
        return false;
    }

    // The order of the rolls is part of the command's contract: first colour, then kind, and the
    // next sky below. The clamp is there for fixed rolls, which can lie outside 1 to 15.
    const int32_t luck = Roll(player, 100), pick = std::clamp(Roll(player, kinds * picksPerKind), 1, kinds * picksPerKind);
    // Counts the chances that the roll stays within. With chances of 100, 40, 15 and 5, a roll of
    // 10 gives colour 3.
    const auto colour =
        int32_t(std::ranges::count_if(cfg.CreatePro[size_t(sky)], [luck](int32_t chance) { return luck <= chance; }));
    // Three picks share each kind: 1 to 3 give kind 1, and 13 to 15 give kind 5.
    Stargazer::PutSoul(player, Stargazer::SoulId((pick - 1) / picksPerKind + 1, std::min(colour, bestColour)), Souls::Augury,
                       cell->X, cell->Y);
    // The probability is in hundredths of a percent: 2500 lets rolls up to 25 pass. Success leads
    // one sky above the one asked for, at most to the last, and failure back to 0. An augury at
    // sky 0 therefore gives up a higher sky that was open.
    stars.Sky = 100 * Roll(player, 100) <= cfg.AuguryProbability[size_t(sky)] ? std::min(sky + 1, Souls::Skies - 1) : 0;
    stars.Score += sky + 1;
    stars.Today++;
    return true;
}

void Sell(Player& player, const Item& soul)
{
    // 10,000 for each level, so a soul of level 3 brings 30,000.
    const int32_t money = 10'000 * soul.MatchingLevel;
    player.Send(XingHunMessages::Sold(soul.X, soul.Y, money));
    Bag::Pay(player, money);
    Bag::Remove(player, soul, 1, Bag::Reason::Other);
}

void Pick(Player& player, const Item& which)
{
    const auto cell = FreeCell(player, store);
    // Souls of level 1 can't be collected. With them, or with a full store, the soul silently
    // stays among the results.
    if (!cell || which.MatchingLevel < 2)
        return;
    // The argument is a copy from the caller's list, so the stored soul is looked up by its Erid;
    // changes to the copy would be lost.
    Item& soul = *Bag::Find(player.Who, which.Erid);
    soul.Panel = Souls::Main;
    soul.X = uint8_t(cell->X);
    soul.Y = uint8_t(cell->Y);
    Bag::Show(player, soul);
}

// Adds the experience of the food to the eater and raises it as far as that reaches. All refusals
// come before the first removal, so a failed call eats nothing.
uint16_t Feed(Player& player, const Item* eater, const std::vector<Item>& food)
{
    const XingHunUpdateTable& levels = Rules(player).Levels;
    const XingHunRow* row = eater ? levels.Find(int32_t(eater->ExcelId)) : nullptr;
    if (!row || food.empty())
        return XingHunUpdateResult::DataError;
    // At the highest level the food would be wasted, so it is refused.
    if (!levels.Find(row->NextId))
        return XingHunUpdateResult::MaxLevel;

    // Removing food can shift the stored items and leave the eater pointer wrong. Its Erid and
    // experience are taken now, and it is found again after the loop.
    const uint32_t erid = eater->Erid;
    int64_t exp = eater->XingHunExp;
    // Each soul brings its kind's experience and what it had gathered itself. One without a row in
    // the table is neither counted nor removed.
    for (const Item& soul : food)
        if (const XingHunRow* eaten = levels.Find(int32_t(soul.ExcelId))) {
            exp += eaten->Exp + soul.XingHunExp;
            Bag::Remove(player, soul, 1, Bag::Reason::Other);
        }
    // Several levels can be gained at once: 250 experience against costs of 100 and 120 gives two
    // levels and leaves 30. At the last level the rest is kept.
    for (; levels.Find(row->NextId) && exp >= row->UpdateExp; row = levels.Find(row->NextId))
        exp -= row->UpdateExp;
    Item& grown = *Bag::Find(player.Who, erid);
    Become(player, grown, uint32_t(row->Id));
    grown.XingHunExp = exp;
    Bag::Show(player, grown);
    return XingHunUpdateResult::Success;
}

void OnAugury(Player& player, const HPackMessage& request)
{
    if (Cast(player, request.Para1))
        SendState(player);
}

void OnDialog(Player& player, const HPackMessage& request)
{
    // A copy, because selling and picking change the player's items while the loop below runs.
    const std::vector<Item> souls = Bag::In(player.Who, Souls::Augury);
    if (request.Para1 == AuguryOp::AuguryAll) {
        // Each round uses the sky that the one before it led to. It ends when the 16 result cells
        // are full or the money is gone, and the state is sent once for all of them.
        while (Cast(player, StarsOf(player).Sky)) {}
        return SendState(player);
    }
    if (request.Para1 == AuguryOp::Compose)
        return player.Send(XingHunMessages::UpdateLevelResult(Feed(player, Bag::At(player.Who, Souls::AuguryOne, 0, 0), souls)));
    for (const Item& soul : souls) {
        const bool named = XingHunMessages::ParsePos(request.Data) == XingHunPos{soul.X, soul.Y};
        // A sale of all goes by level alone: a limit of 2 sells levels 1 and 2. Souls above it
        // fall through to the picking branch, which doesn't match that request either.
        if (request.Para1 == AuguryOp::SellAll ? soul.MatchingLevel <= request.Para2
                                               : request.Para1 == AuguryOp::SellOne && named)
            Sell(player, soul);
        else if (request.Para1 == AuguryOp::PickAll || (request.Para1 == AuguryOp::PickOne && named))
            Pick(player, soul);
    }
}

// With a place, the soul there meets the one on the pointer, and the better colour stays; else the single slot's eats the store.
void OnStarCompose(Player& player, const HPackMessage& request)
{
    const auto at = XingHunMessages::ParsePos(request.Data);
    if (!at)
        return player.Send(XingHunMessages::UpdateLevelResult(
            Feed(player, Bag::At(player.Who, Souls::Single, 0, 0), Bag::In(player.Who, Souls::Main))));
    Item *there = Bag::At(player.Who, Souls::Main, at->X, at->Y), *held = Bag::At(player.Who, 0, 0, 0);
    if (!there || !held || !Souls::IsSoul(int32_t(held->ExcelId)))
        return player.Send(XingHunMessages::UpdateLevelResult(XingHunUpdateResult::DataError));
    // Exchanges the places first and then the pointers, so that afterwards "there" is again the
    // soul in the store, now the better one. On equal levels the one already there stays.
    if (held->MatchingLevel > there->MatchingLevel) {
        std::swap(held->Panel, there->Panel);
        std::swap(held->X, there->X);
        std::swap(held->Y, there->Y);
        std::swap(held, there);
        Bag::Show(player, *there);
        Bag::Show(player, *held);
    }
    // The food is passed as a copy, since Feed removes the stored soul while it still reads from
    // the list.
    player.Send(XingHunMessages::UpdateLevelResult(Feed(player, there, {*held})));
}

void OnBuy(Player& player, const HPackMessage& request)
{
    const ExchangeRow* offer = Rules(player).Shop.FindId(XingHunMessages::ShopId(request.Para2, request.Para3));
    // A reference, so the subtraction below changes the stored score.
    int32_t& score = StarsOf(player).Score;
    // Score is taken only in the last branch, after the item has found room. A full bag therefore
    // costs nothing.
    if (!offer || score < offer->Value)
        player.Send(XingHunMessages::ShopResult(AuguryShopResult::Short));
    else if (!Smith::Give(player, uint32_t(offer->ItemId)))
        player.Send(XingHunMessages::ShopResult(AuguryShopResult::BagFull));
    else
        player.Send(
            XingHunMessages::ShopResult(AuguryShopResult::Success, uint32_t(offer->Value), uint32_t(score -= offer->Value)));
}

void SetScore(Player& player, int32_t score)
{
    player.Send(XingHunMessages::ShopResult(AuguryShopResult::ScoreSet, uint32_t(StarsOf(player).Score = score)));
}

void OnStarCommand(Player& player, const GmWords& words)    // nothing, "temizle", "zar N N N …|off" or "ver KIND PANEL X Y"
{
    Stars& stars = StarsOf(player);
    if (words.Text(0) == "temizle") {
        // Also forgets the fixed dice and the day.
        stars = {};
        // Loops over a copy, because removing changes the list. The range covers each panel number
        // from Page1 to AuguryOne.
        for (const Item& item : std::vector(player.Who.Items))
            if (item.Panel >= Souls::Page1 && item.Panel <= Souls::AuguryOne)
                Bag::Remove(player, item, item.Count, Bag::Reason::Other);
        SendState(player);
    } else if (words.Text(0) == "zar") {
        stars.Dice.clear();
        // "off" adds nothing after the clearing above, which leaves the dice free. "zar 5 13 100"
        // fixes one augury: luck 5, kind 5, and 100 for the next sky.
        for (size_t i = 1; i < words.Count() && words.Text(1) != "off"; i++)
            stars.Dice.push_back(words.Int(i));
    } else if (words.Text(0) == "ver") {
        Stargazer::PutSoul(player, uint32_t(words.Int(1)), words.Int(2), words.Int(3), words.Int(4));
    }
    std::string state = Format("yildiz sv={0} puan={1} bugun={2}", stars.Sky, stars.Score, stars.Today);
    // Every form of the command ends with this report, which leaves out empty panels.
    for (int32_t panel = Souls::Page1; panel <= Souls::AuguryOne; panel++) {
        std::string list;
        for (const Item& soul : Bag::In(player.Who, panel))
            list += Format("{0}{1}@{2}.{3}", list.empty() ? "" : ",", soul.ExcelId, soul.X, soul.Y);
        state += list.empty() ? "" : Format(" {0}=[{1}]", panel, list);
    }
    player.Tell(state);
}

void GiveSouls(Player& player)
{
    constexpr int32_t chartLevel = 49;
    Stargazer::RaiseTo(player, chartLevel);
    // Eight souls that run through kinds 1 to 5 and colours 2 to 4. Those that find no free cell
    // are left out.
    for (int32_t i = 0; i < 8; i++)
        if (const auto cell = FreeCell(player, store))
            Stargazer::PutSoul(player, Stargazer::SoulId(i % 5 + 1, i % 3 + 2), Souls::Main, cell->X, cell->Y);
    Bag::Pay(player, 3'000'000);
    SetScore(player, StarsOf(player).Score + 100);
}

const Smith::Craft starCraft({.Word = "yildiz", .Name = Stargazer::AskStars, .NpcId = Stargazer::Id, .GiveSamples = GiveSouls});

const Area starSouls("StarSouls", {.Requests = {{FmiCmd::FMI_CTOS_ER_XINGHUN_AUGURY, OnAugury},
                                                {FmiCmd::FMI_CTOS_ER_AUGURYDLG_DO, OnDialog},
                                                {FmiCmd::FMI_CTOS_ER_XINGHUN_UPDATELEVEL, OnStarCompose},
                                                {FmiCmd::FMI_CTOS_ER_AUGURYVAL_OPERATE, OnBuy}},
                                   .GmCommands = {{".yildiz", OnStarCommand},
                                                  {".auguryval",
                                                   [](Player& player, const GmWords& words) {
                                                       // Without a number the current score is the default,
                                                       // so the command only sends and tells it again.
                                                       SetScore(player, words.Int(0, StarsOf(player).Score));
                                                       player.Tell(Format("change auguryval {0}", StarsOf(player).Score));
                                                   }}},
                                   .Describe = [](const Player& player, PlayerSpawn& spawn) {
                                       // Going through StarsOf means that somebody who enters on a
                                       // new day is shown a count of 0.
                                       const Stars& stars = StarsOf(player);
                                       spawn.AuguryLevel = stars.Sky;
                                       spawn.ShoppingScore = stars.Score;
                                       spawn.AuguryNum = stars.Today;
                                   }});

}

void Stargazer::PutSoul(Player& player, uint32_t kind, int32_t panel, int32_t x, int32_t y)
{
    // Anything that isn't a soul, a place outside the panel and an occupied cell are ignored
    // without a word. The narrowing to uint8_t below relies on this check.
    if (!Souls::IsSoul(int32_t(kind)) || !KeptPanels::IsCell(panel, x, y) || Bag::At(player.Who, panel, x, y))
        return;
    Item soul = Bag::New(player.World.Rows, kind);
    Become(player, soul, kind);
    // The soul goes directly into Items and not through Bag::Add, so it is given its Erid here.
    // Pick and Feed find souls by it.
    soul.Erid = player.World.NewErid();
    soul.Panel = uint8_t(panel);
    soul.X = uint8_t(x);
    soul.Y = uint8_t(y);
    // Shows the stored item, not the local one. Adding can move the other items in memory, so
    // callers mustn't keep pointers to them across this call.
    Bag::Show(player, player.Who.Items.emplace_back(soul));
}

}
