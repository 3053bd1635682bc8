/*
 * Tests cards set into the holes of a ring, first with local tables, rules and message bytes, then
 * against the server on panel 65. One ring and one card go through the whole chain: second hole
 * opened, card set into hole 1, upgraded there, taken out, set into hole 2, and the ring closed
 * back into the bag. Each step relies on the state the previous one left, so the order matters.
 * The four operations share a pattern: preview locally, note the History size, send, wait for the
 * answer in _result, then check the outcome.
 */
#include "Features/Forge/ZelkCardParams.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Features/Forge/ZelkZtlParams.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "SelfTests/Crafts/CraftPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using Ztl::ItemChildInfo;
using Ztl::SlotEffect;
using Ztl::ZelkCardOp;
using Ztl::ZelkCardParams;
using Ztl::ZelkCardResult;
using Ztl::ZelkLingShiRow;
using Ztl::ZelkZtlCard;

namespace {

constexpr int32_t ZcRing = 310201, ZcCard1 = 582000, ZcCard2 = 582001, ZcHole = 586300, ZcHammer = 586000;
constexpr int32_t Attack = 73, Second = 700;    // effects of a card
// Bits 16 and 17 together, 0x10000 + 0x20000; CheckGem wants both set on a card in the ring.
constexpr uint32_t BothSlots = 0x30000;
constexpr int32_t Bound = 8;    // of a deal type

std::string ZcFx(const ItemChildInfo* card)
{
    std::vector<std::string> texts;
    for (const SlotEffect& effect : ZelkZtlCard::CardEffects(card))
        texts.push_back(Format("{0}:{1}={2:0.##}", effect.Slot, effect.EffectId, effect.Value));
    return Base::Join(texts, " ");
}

// Order does not matter and further effects are ignored, but both entries must exist: a second of
// 0 passes when effect 700 is listed with value 0, not when it is missing.
bool HasEffects(const ItemChildInfo* card, float attack, float second)
{
    const auto effects = ZelkZtlCard::CardEffects(card);
    const auto has = [&](int32_t slot, int32_t id, float value) {
        return std::ranges::any_of(effects, [&](const SlotEffect& effect) {
            return effect.Slot == slot && effect.EffectId == id && ZtlNear(effect.Value, value, 0.001f);
        });
    };
    return has(ZelkZtlCard::EffectSlot1, Attack, attack) && has(ZelkZtlCard::EffectSlot2, Second, second);
}

/// A ring gets a second hole; a card is set into the first one, upgraded, taken out and set into the second.
class ZtlCardTest final : public CraftPart {
    Routine Play() override;
    void Numbers();
    void Rows();
    void Answers();
    Routine OpenHole();
    Routine Embed(int32_t hole, ItemPtr card);
    Routine UpLevel();
    Routine Clear();
    Routine TakeBack();

    void CheckGem(std::string_view flag, int32_t hole, int32_t kind, float attack, float second);
    Routine CheckAttack(std::string what, int32_t first, int32_t second);    // as the server sums it up
    // The caller reads before from History.size() ahead of sending, so an answer that arrives
    // quickly still counts as new.
    Routine Answer(size_t before, std::string what) { return NextAnswer(Z().History, before, _result, std::move(what)); }
    // False when no answer came, so it also guards the reads of _result that follow it in the same
    // condition.
    bool Did(ZelkCardOp op, uint16_t code) const { return _result && _result->Op == op && _result->Code == code; }
    std::string Told() const { return _result ? _result->ToString() : std::string(); }
    std::optional<ZelkCardResult> _result;

    ZelkZtlCard& Z() const { return *SA->ZtlCard; }
    int32_t Count(int32_t kind) const { return Mine().CountInBag(kind); }
    // Kept as an id so that the ring can be found after it leaves the panel, and its removal
    // confirmed at the end.
    uint32_t _ring = 0;    // the server's id
};

const SocialPart::Entry<ZtlCardTest> ztlCardTest("ztlkart");

Routine ZtlCardTest::Play()
{
    const Kinds all = {ZcRing, ZcCard1, ZcCard2, ZcHole, ZcHammer};
    co_await Begin([this] { Numbers(), Rows(), Answers(); }, ".ztl card", "card:");
    Sends("panel 65", [this] { return Z().Open(); });
    // Clears leftovers first, since later steps check exact counts, such as no ZcHole left after
    // two are spent.
    co_await Wipe(all);
    co_await EcoClearIfFull(nullptr);
    co_await NeedMoney(5000);
    co_await Give(ZcHole, 2);
    co_await Give(ZcHammer);
    co_await Give(ZcRing);
    // The next Give replaces given, so the ring is copied out before the card is asked for.
    const ItemPtr ring = given;
    co_await Give(ZcCard1);
    const ItemPtr card = given;
    if (!ring || !card)
        co_return;    // said already
    _ring = ring->Erid;
    Check(ZelkZtlCard::HolesOf(ring) == 1,
          Format("yeni yüzük #{0}: delik {1} (her yeni eşya 1 delikle doğar)", _ring, ZelkZtlCard::HolesOf(ring)));
    // Outside a ring the second effect is 0. It gets its value when the card is set in, which is
    // why CheckGem later expects 20 and 25 for this same card.
    Check(card->Raw && card->Raw->CardRank == 1 && card->Raw->CardType == 0 && HasEffects(card->Raw.get(), 20, 0),
          Format("582000 #{0}: renk {1} tür {2} etkiler [{3}] (K1: 73=20, 700=0)", card->Erid,
                 card->Raw ? card->Raw->CardRank : -1, card->Raw ? card->Raw->CardType : -1, ZcFx(card->Raw.get())));
    Sends("yüzük → (65,0)", [&] { return Z().PutMain(ring); });
    co_await WaitFor([this] { return Z().Main() && Z().Main()->Erid == _ring; }, 3, "(65,0) yüzük");
    if (!Z().Main())
        co_return;

    co_await OpenHole();
    co_await Embed(1, card);
    CheckGem("embed", 1, ZcCard1, 20, 25);
    Check(Z().Main()->DealType & Bound, Format("yüzük bağlandı, işlem {0}", Z().Main()->DealType));
    const auto second = ZelkZtlCard::ExpectedSecond(20, Z().Main());
    Check(second == 25, Format("istemci beklentisi yuva 17 = {0}", second));
    co_await CheckAttack("K2: kart saldırı katkısı", 20, 25);
    co_await UpLevel();
    co_await Clear();
    // The upgraded card that Clear returned is looked up in the bag again; if it is not there,
    // Embed gets null and reports a failure.
    co_await Embed(2, InBag(ZcCard2));
    CheckGem("embed2", 2, ZcCard2, 26, 32);
    Check(!ZelkZtlCard::HoleFilled(Z().Main(), 1), "delik 1 boş kaldı");
    co_await TakeBack();
    co_await Wipe(all);
    co_await ReturnMoney();
    Mark("restored", Left(all).empty() && !Mine().Find(_ring) && HasMoneyBack(),
         Format("geri alma: bağlı para {0} (önce {1}), test yüzüğü {2}; ", Mine().BoundMoney, boundBefore,
                Mine().Find(_ring) ? "kaldı" : "silindi")
             + Format("kalan 310201 {0}, 灵石 {1}, 开天石 {2}, 破天锤 {3}", Count(ZcRing), Count(ZcCard1) + Count(ZcCard2),
                      Count(ZcHole), Count(ZcHammer)));
    json.Set("params", ZelkZtlCard::Params().Source);
}

// ---- without the server

void ZtlCardTest::Numbers()
{
    const ZelkCardParams& params = ZelkZtlCard::Params();
    Step("灵石 tabloları: " + params.Source);
    CheckWhole(params.UpLevel.size(), 1676, Format("LingShiUpLevel.bin satır {0} (1676 beklenir)", params.UpLevel.size()));
    // The array holds the tool count for holes 1 to 4. Its second entry, 2, is what OpenHole
    // expects in its preview and why Play hands out two.
    Check(params.StilettoMax == 4 && params.StilettoCostItemId == ZcHole && params.ClearCostItemId == ZcHammer
              && params.StilettoCostItemNum == ZelkCardParams::ByHole{1, 2, 8, 16} && params.ClearItemNum(1) == 1
              && params.CostGold(1) == 0,
          Format("cfg: en çok {0} delik, 开天石 {1} ×{2}, 破天锤 {3}, ücret {4}", params.StilettoMax, params.StilettoCostItemId,
                 List(params.StilettoCostItemNum, "/"), params.ClearCostItemId, params.CostGold(1)));
    // The second effect is worked out from the first and a level: 20 at level 1 gives 25, 26 at
    // level 2 gives 32. The same pairs are expected on the ring later.
    const std::array worth = {params.AccountEffect(20, 1), params.AccountEffect(20, 15), params.AccountEffect(20, 17),
                              params.AccountEffect(26, 2)};
    Check(worth == std::array{25, 50, 60, 32}, Format("K2/K3 AccountEffect: 20 sv1 → {0}, sv15 → {1}, sv17 → {2}; 26 sv2 → {3}",
                                                      worth[0], worth[1], worth[2], worth[3]));
    const std::array costs = {params.BlessingCost(0), params.BlessingCost(-1), params.BlessingCost(-2)};
    Check(params.BlessingNum == 5 && costs == std::array{10, 15, 22},
          Format("K7 祝福: hak {0}, 通宝 bedeli {1}", params.BlessingNum, List(costs, "/")));
}

void ZtlCardTest::Rows()
{
    const ZelkCardParams& params = ZelkZtlCard::Params();
    const std::array<const ZelkLingShiRow*, 4> rows = {params.Row(ZcCard1), params.Row(582007), params.Row(582008),
                                                       params.Row(582009)};
    const auto& [first, eighth, ninth, tenth] = rows;
    std::vector<std::string> told;
    for (const ZelkLingShiRow* const row : rows)
        told.push_back(row ? row->ToString() : "");
    // The four pointers are tested first, and && stops there if one is null, so the reads after
    // them need no guard of their own.
    Check(first && eighth && ninth && tenth && first->Succeed == ZcCard2 && ZtlNear(eighth->Rate, 0.4f)
              && eighth->Succeed == 582008 && ZtlNear(ninth->Rate, 0.35f) && ninth->Lost == ZcCard1 && ZtlNear(tenth->Rate, 0.2f)
              && tenth->Lost == 0 && tenth->Cost() == 52500,
          "K5/K6 LingShiUpLevel: " + Base::Join(told, "; "));

    namespace Rules = Ztl::ZelkCardRules;
    // Tries both ends of the card range: 585999 is still a card, while ZcHammer, 586000, lies just
    // past it. For the type, 583100 % 10000 is 3100, divided by 1000 is 3, minus 2 is 1. A rank
    // from 6 is 6 - 2 + 1 = 5.
    Check(Rules::IsCard(ZcCard1) && Rules::IsCard(585999) && !Rules::IsCard(ZcHammer) && Rules::Rank(2) == 1
              && Rules::Rank(6) == 5 && Rules::Type(ZcCard1) == 0 && Rules::Type(583100) == 1 && Rules::Type(584000) == 2
              && Rules::Type(585000) == 3,
          "IsCard 582000–585999, renk = yıldız−2+1, tür = (kimlik % 10000)/1000 − 2");
    // The first argument is the equipment type, the second the card type. ZcRing has type 8, which
    // takes type 0, so ZcCard1 fits it.
    Check(Rules::CanEmbedByType(8, 0) && Rules::CanEmbedByType(2, 0) && Rules::CanEmbedByType(1, 1) && Rules::CanEmbedByType(7, 2)
              && Rules::CanEmbedByType(3, 3) && !Rules::CanEmbedByType(1, 0) && Ztl::ZelkZtlParams::EquipType(ZcRing) == 8,
          Format("IsCanEmbedByType: saldırı kartı yüzük/silah/yan el; 310201 ekipman türü {0}",
                 Ztl::ZelkZtlParams::EquipType(ZcRing)));
}

void ZtlCardTest::Answers()
{
    using Protocol::Game::EquipCardMessages::Result;
    ZelkCardOp op = {};
    uint16_t code = 0;
    int32_t hole = 0;
    std::optional<int32_t> blessings;
    // Finished before the second read, which overwrites the same variables. With no data in the
    // message, blessings has to stay empty.
    const bool plain = ZelkZtlCard::TryReadResult(Result(0, 0, -1), op, code, hole, blessings) && op == ZelkCardOp::Stiletto
                       && code == 0 && hole == -1 && !blessings;
    const auto raised = Result(4, 2, 1, 4);
    // The length 4 is passed because the literal holds zero bytes; without it the string would end
    // after the first byte. The bytes are the number 4, lowest byte first.
    Check(plain && ZelkZtlCard::TryReadResult(raised, op, code, hole, blessings) && op == ZelkCardOp::UpLevel && code == 2
              && hole == 1 && blessings == 4 && raised.Data == std::string("\4\0\0\0", 4),
          "K8 bayt: 13906 {0,0,FFFF} veri yok; 升级 {4,2,1} + 04 00 00 00");
    Check(ZelkZtlCard::CodeText(ZelkCardOp::UpLevel, 4) == UI::ZelkNoticeOut::T(90847)
              && ZelkZtlCard::CodeText(ZelkCardOp::Embed, 1) == UI::ZelkNoticeOut::T(42900),
          "kod metinleri (orijinal TxtRes 90847 / 42900)");
}

// ---- the ring on the panel

void ZtlCardTest::CheckGem(std::string_view flag, int32_t hole, int32_t kind, float attack, float second)
{
    // Reads the card as the ring stores it. The hole itself must also say it is filled, so a card
    // record alone does not pass.
    const ItemChildInfo* const card = ZelkZtlCard::CardAt(Z().Main(), hole);
    Mark(flag,
         card && int32_t(card->ExcelId) == kind && HasEffects(card, attack, second)
             && (card->SubEffectFlag & BothSlots) == BothSlots && card->CardRank == 1 && card->CardType == 0
             && ZelkZtlCard::HoleFilled(Z().Main(), hole),
         card ? Format("delik {0}: {1} [{2}] renk {3} tür {4} bayrak 0x{5:X}", hole, card->ExcelId, ZcFx(card), card->CardRank,
                       card->CardType, card->SubEffectFlag)
              : Format("delik {0}'de çocuk kayıt yok", hole));
}

Routine ZtlCardTest::CheckAttack(std::string what, int32_t first, int32_t second)
{
    co_await Gm(".ztl card", "card:");
    constexpr std::string_view label = "65 kart saldırı +";
    const size_t at = reply.find(label);
    // If "45" follows the label, the sum is 45 and matches 20 + 25. Without the label it is -1,
    // which none of the expected sums equals.
    const int32_t sum = at == std::string::npos ? -1 : std::atoi(reply.c_str() + at + label.size());
    Check(sum == first + second, Format("{0} +{1} ({2} + {3} = {4})", what, sum, first, second, first + second));
}

Routine ZtlCardTest::OpenHole()
{
    // The ring has one hole at this point, so hole 2 is next in order and hole 3 must be refused
    // locally.
    const auto preview = Z().PreviewStiletto(2), tooEarly = Z().PreviewStiletto(3);
    Check(!preview.Block && preview.ToolNeed == 2 && preview.Cost == 0, "打孔 önizleme: " + preview.ToString());
    Check(bool(tooEarly.Block), "sırasız 打孔 yerel ret: " + tooEarly.Block.value_or(""));
    const size_t before = Z().History.size();
    Sends("4729 {0,1,2}", [this] { return Z().Stiletto(2); });
    co_await Answer(before, "13906 {0}");
    co_await WaitFor([this] { return Count(ZcHole) == 0; }, 3, "开天石 harcandı");
    Mark("stiletto", Did(ZelkCardOp::Stiletto, 0) && ZelkZtlCard::HolesOf(Z().Main()) == 2 && _result->Cost == 0,
         Format("打孔: {0}; 开天石 2→{1}", Told(), Count(ZcHole)));

    // The second argument forces the request past the local check. The server is expected to say
    // nothing, so there is no event to wait for; the test sleeps 1.5 seconds and fails if History
    // has grown.
    const size_t then = Z().History.size();
    Try(Z().Stiletto(4, true));
    co_await Seconds(1.5);
    Mark("silent", Z().History.size() == then, "sırasız 打孔 (konum 4, zorla) → sunucu sessiz");
}

Routine ZtlCardTest::Embed(int32_t hole, ItemPtr card)
{
    if (!card)
        co_return Fail(Format("delik {0} için kart yok", hole));
    const uint32_t erid = card->Erid;
    Sends(Format("{0} → (65,{1})", card->ExcelId, hole), [&] { return Z().PutCard(card, hole); });
    co_await WaitFor([&] { return Z().PendingCard(hole) && Z().PendingCard(hole)->Erid == erid; }, 3,
                     Format("(65,{0}) kart", hole));
    const auto preview = Z().PreviewEmbed(hole);
    Check(!preview.Block, "镶嵌 önizleme: " + preview.ToString());
    const size_t before = Z().History.size();
    Sends(Format("4729 {{1,1,{0}}}", hole), [&] { return Z().Embed(hole); });
    co_await Answer(before, "13906 {1}");
    Check(Did(ZelkCardOp::Embed, 0) && !Z().PendingCard(hole), "镶嵌: " + Told());
}

Routine ZtlCardTest::UpLevel()
{
    const auto preview = Z().PreviewUpLevel(1, false);
    Check(!preview.Block && preview.Row && preview.Row->Succeed == ZcCard2, "升级 önizleme: " + preview.ToString());
    // Upgrades have a success rate, so the roll is set first and the check can count on ZcCard1
    // turning into ZcCard2. It has to be switched off again below, once the result is checked.
    co_await Gm(".ztl croll 1", "灵石 zarı");
    const size_t before = Z().History.size();
    Sends("4729 {4,1,1} + [0]", [this] { return Z().UpLevel(1, false); });
    co_await Answer(before, "13906 {4}");
    // An upgrade that works is expected to answer with code 2, where the other operations here
    // expect 0.
    Check(Did(ZelkCardOp::UpLevel, 2) && _result->Hole == 1 && _result->Blessing && _result->CardBefore == ZcCard1
              && _result->CardAfter == ZcCard2,
          "升级: " + Told());
    CheckGem("uplevel", 1, ZcCard2, 26, 32);
    co_await Gm(".ztl croll off", "灵石 zarı");
    co_await CheckAttack("升级 sonrası saldırı", 26, 32);
    co_await ShotOfWork("ztlkart_kakili");
}

Routine ZtlCardTest::Clear()
{
    const auto preview = Z().PreviewClear(1);
    Check(!preview.Block && preview.ToolNeed == 1, "摘除 önizleme: " + preview.ToString());
    const size_t before = Z().History.size();
    Sends("4729 {3,1,1}", [this] { return Z().Clear(1); });
    co_await Answer(before, "13906 {3}");
    // Waits for both the card's return and the hammer's loss, so that the check does not run
    // between the two.
    co_await WaitFor([this] { return InBag(ZcCard2) && Count(ZcHammer) == 0; }, 5, "kart çantada, 破天锤 harcandı");
    const ItemPtr card = InBag(ZcCard2);
    // The card keeps its upgraded 26 and is now bound, while the second effect falls back to 0
    // because it has left the ring.
    Mark("clear",
         Did(ZelkCardOp::ClearEx, 0) && card && (card->DealType & Bound) && HasEffects(card->Raw.get(), 26, 0)
             && !ZelkZtlCard::CardAt(Z().Main(), 1) && !ZelkZtlCard::HoleFilled(Z().Main(), 1),
         Format("摘除: {0}; çıkan kart #{1} işlem {2} [{3}]; 破天锤 1→{4}", Told(), card ? card->Erid : 0,
                card ? card->DealType : 0, card ? ZcFx(card->Raw.get()) : "yok", Count(ZcHammer)));
}

Routine ZtlCardTest::TakeBack()
{
    Sends("4553 {16,65}", [this] { return Z().Close(); });
    // Searches by id at each call, because the ring is expected to leave the panel's main place
    // after Close.
    const auto ring = [this] { return Mine().Find(_ring); };
    co_await WaitFor([&] { return ring() && ring()->Panel == Items::ZelkPanels::Bag; }, 5, "4553 {16,65} → yüzük çantada");
    const ItemChildInfo* const card = ZelkZtlCard::CardAt(ring(), 2);
    Mark("back",
         ZelkZtlCard::HolesOf(ring()) == 2 && card && int32_t(card->ExcelId) == ZcCard2
             && Mine().InPanel(ZelkZtlCard::Panel).empty(),
         Format("iz çantada: delik {0}, delik 2 = {1}; panel 65 boş", ZelkZtlCard::HolesOf(ring()),
                card ? int32_t(card->ExcelId) : 0));
}

}

}
