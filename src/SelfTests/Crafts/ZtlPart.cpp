/*
 * Tests the refining and sealing of a helm on a live server, after checking the formulas, prices
 * and message reading locally. Play gives the helm and a counted set of stones, refines it twice
 * with certain success and once with a forced failure, then seals it twice. The helm is found
 * again by its Erid, because it moves between the bag and the panels. A request notes the size of
 * History, is sent, and waits in Answer for the new entry in _result. The prices and chances
 * expected from the server are the ones the local checks have established.
 */
#include "Features/Forge/ZelkZtl.h"
#include "Features/Forge/ZelkZtlParams.h"
#include "Features/Items/ZelkItemDb.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "SelfTests/Crafts/CraftPart.h"

#include <numeric>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using Protocol::Game::SPackMessage;
using Ztl::SlotEffect;
using Ztl::ZelkZtl;
using Ztl::ZelkZtlParams;
using Ztl::ZelkZtlResult;

namespace {

constexpr uint32_t FirstColour = 0x10000;    // of an item's effect flags
constexpr int32_t Helm = 290017, Gem10 = 423128, Gem6 = 423129, SealStone = 424739;

std::string ZtlFx(const std::vector<SlotEffect>& effects)
{
    std::vector<std::string> texts;
    for (const SlotEffect& effect : effects)
        texts.push_back(Format("{0}:{1}={2:0.###}", effect.Slot, effect.EffectId, effect.Value));
    return Base::Join(texts, " ");
}

/// Refines a helm twice for certain and once in vain, and seals it twice. The formulas come first: they need no server.
class ZtlTest final : public CraftPart {
    Routine Play() override;
    void Chances();
    void Prices();
    void Answers();
    Routine Refine(int32_t attempt);
    int64_t _money = 0;    // before the last refining
    void CheckRefined(int32_t attempt, int32_t cost, const ZelkZtlResult& result);
    Routine RefineWithoutGems();
    Routine Seal(int32_t round);
    Routine SealWithoutStones();
    Routine TakeBack(int32_t panel);

    ZelkZtl& Z() const { return *SA->Ztl; }
    ItemPtr Piece() const { return Mine().Find(_erid); }
    Routine Answer(size_t before, std::string what) { return NextAnswer(Z().History, before, _result, std::move(what), 6); }
    std::optional<ZelkZtlResult> _result;

    // The key by which Piece finds the helm after each move; 0 until the helm has been given.
    uint32_t _erid = 0;
    std::vector<SlotEffect> _plain;    // its effects before the first refining
};

const SocialPart::Entry<ZtlTest> ztlTest("ztl");

Routine ZtlTest::Play()
{
    co_await Begin([this] { Chances(), Prices(), Answers(); }, ".ztl", "ztl:");
    const std::optional<bool> isAllowed = Z().WindowFlag();
    Step(Format("pencere kapısı (13860 bit 3): {0} — sunucu 4331/4319'da bakmaz", !isAllowed   ? "bilinmiyor"
                                                                                  : *isAllowed ? "açık"
                                                                                               : "kapalı"));
    co_await EcoClearIfFull(nullptr);
    co_await NeedMoney(2000);
    co_await Give(Helm);
    const ItemPtr helm = given;
    if (!helm)
        co_return;
    _erid = helm->Erid;
    // Kept from before any refining, because CheckRefined works out the expected values from these
    // and not from the last refined ones.
    _plain = ZelkZtl::BaseEffects(helm);
    Check(helm->Star == 3 && ZelkZtl::RefineLevelOf(helm) == 0 && !_plain.empty(),
          Format("290017 #{0}: yıldız {1}, arıtma {2}, temel etkiler {3}", _erid, helm->Star, ZelkZtl::RefineLevelOf(helm),
                 ZtlFx(_plain)));
    // Counted to be used up: two attempts with three Gem10 make 6 and the third takes one more, 7
    // in all, along with two Gem6. Sealing takes two rounds of five stones. The requests without
    // stones then really have none.
    co_await Give(Gem10, 7);
    co_await Give(Gem6, 2);
    co_await Give(SealStone, 10);

    Sends("ana → (16,0)", [&] { return Z().PutRefineMain(helm); });
    co_await WaitFor([this] { return Z().RefineMain() != nullptr; }, 4, "(16,0) miğfer");
    for (const int32_t attempt : {1, 2, 3})
        co_await Refine(attempt);
    // Comes while the helm still lies in (16,0), so that the missing stones are the reason for the
    // refusal.
    co_await RefineWithoutGems();
    co_await TakeBack(ZelkZtl::PanelUpdate);
    // The lines below read the piece directly, so a lost helm has to end the part here.
    if (!Piece())
        co_return Fail("miğfer kayboldu");
    Check(ZelkZtl::RefineLevelOf(Piece()) == 2, Format("çantada arıtma {0}", ZelkZtl::RefineLevelOf(Piece())));

    Sends("ana → (8,0)", [this] { return Z().PutCompoundMain(Piece(), !Piece()->IsIdentified()); });
    co_await WaitFor([this] { return Z().CompoundMain() != nullptr; }, 4, "(8,0) miğfer");
    co_await Seal(1);
    co_await Seal(2);
    co_await SealWithoutStones();
    co_await TakeBack(ZelkZtl::PanelCompound);
    // The refining has to survive the sealing, with one round counted towards the second colour.
    // Raw is tested before its flag is read.
    if (const ItemPtr piece = Piece())
        Check(ZelkZtl::RefineLevelOf(piece) == 2 && ZelkZtl::RoundsOf(piece) == 1 && piece->Raw
                  && (piece->Raw->SubEffectFlag & FirstColour) != 0,
              Format("çantada iz: arıtma {0}, tur {1}, bayrak 0x{2:X}", ZelkZtl::RefineLevelOf(piece), ZelkZtl::RoundsOf(piece),
                     piece->Raw ? piece->Raw->SubEffectFlag : 0));
    co_await Wipe({Helm, Gem10, Gem6, SealStone});
    co_await ReturnMoney();
    Mark("restored", !Piece() && HasMoneyBack(),
         Format("geri alma: bağlı para {0} (önce {1}), miğfer {2}", Mine().BoundMoney, boundBefore, Piece() ? "kaldı" : "yok"));
    json.Set("params", ZelkZtl::Params().Source);
}

// ---- without the server

void ZtlTest::Chances()
{
    const ZelkZtlParams& params = ZelkZtl::Params();
    Step("ZTL tabloları: " + params.Source);
    const std::array needs = {params.NeedScoreFor(0), params.NeedScoreFor(1), params.NeedScoreFor(2), params.NeedScoreFor(3)};
    Check(params.UpdateScorePow == 7 && params.MaxRefineLevel == 20 && needs == std::array{12, 18, 27, 41},
          Format("cfg: P {0}, üst sınır {1}, M[0..3] {2}", params.UpdateScorePow, params.MaxRefineLevel, List(needs, "/")));
    const std::array scores = {params.GemScoreOf(423128), params.GemScoreOf(423129), params.GemScoreOf(423130),
                               params.GemScoreOf(423131)};
    Check(scores == std::array{10, 6, 9, 14} && !params.IsRefineGem(SealStone),
          Format("GemItemUpdate.bin: 423128={0}, 423129={1}, 423130={2}, 423131={3}; 424739 taş değil", scores[0], scores[1],
                 scores[2], scores[3]));

    // (score / needed score)^7; nothing below a fifth counts, and certainty is no limit
    const float sure = params.UpdateChance(30, 0), next = params.UpdateChance(30, 1);
    Check(sure >= 1 && next >= 1, Format("Z0: 30/12 → {0:0.##} ≥ 1, sv 1: 30/18 → {1:0.##}", sure, next));
    // 9 of 12 gives 0.1335 and 30 of 41 about 0.112; both lie below 0.2 and become 0.
    Check(params.UpdateChance(9, 0) == 0 && params.UpdateChance(30, 3) == 0,
          "Z1: 9/12 → 0,1335 → 0 (taban kuralı); sv 3 30/41 → 0");
    // The third of these returns in the last refining: 22 of 27 gives 0.2385.
    const std::array chances = {params.UpdateChance(11, 0), params.UpdateChance(36, 3), params.UpdateChance(22, 2),
                                params.UpdateChance(37, 3)};
    Check(std::ranges::equal(chances, std::array{0.5439f, 0.4024f, 0.2385f, 0.4874f},
                             [](float a, float b) { return ZtlNear(a, b); }),
          Format("Z2/Z3/Z6/Z7: {0:0.0000} {1:0.0000} {2:0.0000} {3:0.0000}", chances[0], chances[1], chances[2], chances[3]));
}

void ZtlTest::Prices()
{
    const ZelkZtlParams& params = ZelkZtl::Params();
    // These come out whole and are compared exactly, while the multiplying effect gets a
    // tolerance. A negative effect grows away from zero: -10 becomes -26 at level 3.
    const std::array refined = {params.RefineValue(100, false, 1), params.RefineValue(100, false, 6),
                                params.RefineValue(100, false, 14), params.RefineValue(100, false, 16),
                                params.RefineValue(-10, false, 3)};
    const float multiplied = params.RefineValue(1.05f, true, 3);
    Check(refined == std::array{116.0f, 231.0f, 794.0f, 1171.0f, -26.0f} && ZtlNear(multiplied, 1.0659856f, 0.000001f),
          Format("GetItemUpdateValue: 100→ L1 {0}, L6 {1}, L14 {2}, L16 {3}; −10 L3 {4}; 1,05 çarpımsal L3 {5:0.0000000}",
                 refined[0], refined[1], refined[2], refined[3], refined[4], multiplied));
    const auto* const helm = Items::ZelkItemDb::Get(Helm);
    // Refine expects the same costs as 15 + 5 × attempt: 20, 25 and 30 for levels 0, 1 and 2.
    const std::array costs = {params.UpdateCost(1, Helm, 0), params.UpdateCost(1, Helm, 1), params.UpdateCost(1, Helm, 2)};
    Check(costs == std::array{20, 25, 30}, Format("精炼 ücreti 290017 (gereken sv {0}, tür {1}): {2}",
                                                  helm ? helm->NeedLevel : -1, ZelkZtlParams::EquipType(Helm), List(costs, "/")));
    // The cost is optional: level 60 has no bracket and gives no value, which is not the same as a
    // cost of 0. Seal expects the 140 of star 3.
    const auto fourth = params.CompoundCost(20, 3), fifth = params.CompoundCost(20, 6), first = params.CompoundCost(1, 3);
    Check(fourth == 140 && fifth == 600 && first == 140 && !params.CompoundCost(60, 3),
          Format("幻化 ücreti: Z4 {0}, Z5 {1}, C1 {2}, sv 60 dilim yok", fourth.value_or(-1), fifth.value_or(-1),
                 first.value_or(-1)));
    const std::array scores = {params.CompoundScoreFor(1), params.CompoundScoreFor(2), params.CompoundScoreFor(5)};
    Check(scores == std::array{5, 15, 45}, Format("Compound_needScore: {0}, {1}, … {2}", scores[0], scores[1], scores[2]));
    // The colour is a count of set bits, not a number stored in them: 0x30000 has two and gives 2,
    // while 0xE00000 lies above the counted range and gives 0.
    Check(ZelkZtl::ColorOf(0x10000u) == 1 && ZelkZtl::ColorOf(0x30000u) == 2 && ZelkZtl::ColorOf(0x1F0000u) == 5
              && ZelkZtl::ColorOf(0xE00000u) == 0,
          "renk = bit 16–20 sayısı (21–23 sayılmaz)");
    Check(params.NoticeTextId(8) == 68200 && params.NoticeTextId(15) == 68201 && params.NoticeTextId(7) == -1,
          "duyuru aralıkları (8–12 → 68200, 13–15 → 68201)");
}

void ZtlTest::Answers()
{
    constexpr uint16_t refined = 13397, money = 13012, none = 0xFFFF;
    const std::string ones(4, '\xFF');
    uint16_t code = 0;
    const bool isRefined = ZelkZtl::TryReadReturn({refined, 2, none, none, ones}, code) && code == 2;
    const bool isSealed = ZelkZtl::TryReadReturn(Protocol::Game::EquipStoveMessages::CompoundReturn(11), code) && code == 11;
    const bool isEmpty = ZelkZtl::TryReadReturn({refined, 1, none, none}, code);

    // The length is given because the data holds zero bytes, at which a plain C string would end.
    const std::string spent("\x11\0\0\0\x74\x13\0\0\xEC\xFF\xFF\xFF\0\0\0\0\0\0\0\0", 20);
    uint32_t type = 0;
    int64_t copper = 0;
    const bool isPaid = ZelkZtl::TryReadMoney({money, 0, none, none, spent}, type, copper) && type == 17 && copper == 20;
    Check(isRefined && isSealed && !isEmpty && isPaid && !ZelkZtl::TryReadMoney({money, none, none, none, spent}, type, copper),
          "bayt: 13397 {2}+FFFFFFFF, 13393 {11} (Shared kodlayıcı), boş veri ret, 13012 tür 17 −20, giriş biçimi yok sayılır");
}

// ---- refining

Routine ZtlTest::Refine(int32_t attempt)
{
    // Three Gem10 score 30, enough for certainty at levels 0 and 1. The third attempt offers 10 +
    // 6 + 6 = 22 of 27, which could go either way, so the server's roll is fixed to make it fail.
    const bool fails = attempt == 3;
    const std::array gems = fails ? std::array{Gem10, Gem6, Gem6} : std::array{Gem10, Gem10, Gem10};
    if (fails)
        co_await Gm(".ztl roll 1", "zar");
    // Gem i goes to cell i + 1, as the helm holds cell 0. gems has three entries, so GemSlots must
    // not be larger. Each stone is waited for, so that the next InBag does not search a bag still
    // changing.
    for (int32_t i = 0; i < ZelkZtl::GemSlots; i++) {
        Puts(Format("R{0}: taş {1} → (16,{2})", attempt, gems[size_t(i)], i + 1),
             [&] { return Z().PutRefineGem(InBag(gems[size_t(i)]), i); });
        co_await WaitFor([&] { return Z().RefineGem(i) != nullptr; }, 3, Format("(16,{0}) taş", i + 1));
    }
    const auto preview = Z().PreviewRefine();
    const int32_t cost = 15 + 5 * attempt;
    Check(!preview.Block && preview.Level == attempt - 1 && preview.Cost == cost
              && (fails ? ZtlNear(preview.Chance, 0.2385f) : preview.Chance >= 1),
          Format("R{0} önizleme: {1} (gösterilen %{2:0.#})", attempt, preview.ToString(), 100 * preview.DisplayChance()));
    _money = Mine().BoundMoney;
    const size_t before = Z().History.size();
    Sends(Format("R{0}: 4331", attempt), [this] { return Z().Refine(); });
    co_await Answer(before, Format("R{0} sonucu (13397 + 13324 + 13012)", attempt));
    if (_result)
        CheckRefined(attempt, cost, *_result);
    if (fails)
        co_await Gm(".ztl roll off", "zar");
}

void ZtlTest::CheckRefined(int32_t attempt, int32_t cost, const ZelkZtlResult& result)
{
    const int32_t level = std::min(attempt, 2);    // a failure takes no level
    const bool cellsEmpty = !Z().RefineGem(0) && !Z().RefineGem(1) && !Z().RefineGem(2);
    // fails is the inherited list of failures here; in Refine a local flag hides that name. Its
    // size tells at the end whether one of the two checks below added to it.
    const size_t failures = fails.size();
    // Code 1 is success and 2 is failure. A failure still costs its 30 and takes the gems, while
    // the level stays at 2.
    Check(result.Code == (attempt == 3 ? 2 : 1) && result.LevelBefore == attempt - 1 && result.LevelAfter == level
              && result.Cost == cost && result.PanelArrived && result.MoneyArrived && cellsEmpty,
          Format("R{0}: {1}; taşlar silindi, para {2}→{3}", attempt, result.ToString(), _money, Mine().BoundMoney));
    // Goes from the plain effects straight to the level, so a wrong value in one attempt does not
    // carry over into the next expectation.
    const auto now = ZelkZtl::BaseEffects(result.Item), formula = ZelkZtl::RefinedEffects(_plain, level);
    Check(std::ranges::equal(
              now, formula,
              [](const SlotEffect& a, const SlotEffect& b) { return a.EffectId == b.EffectId && ZtlNear(a.Value, b.Value); }),
          Format("R{0} değerler (arıtma {1}): {2} = formül {3}", attempt, level, ZtlFx(now), ZtlFx(formula)));
    json.Set(attempt == 3 ? "r3Fail" : Format("r{0}", attempt), fails.size() == failures);
}

Routine ZtlTest::RefineWithoutGems()
{
    Refuses("taşsız 精炼", [this] { return Z().Refine(); });
    const size_t before = Z().History.size();
    // The plain call above is refused by the client. With true the request goes out all the same
    // and shows the server's own answer: code 8, no cost and no panel update.
    Try(Z().Refine(true));
    co_await Answer(before, "taşsız 4331 → 13397 {8}");
    if (_result)
        Mark("noGem8", _result->Code == 8 && _result->Cost == 0 && !_result->PanelArrived, "taşsız: " + _result->ToString());
    co_await ShotOfWork("ztl_aritma_sonuc");
    Step(Format("ekran anı: {0}; .ztl → {1}", Z().PreviewRefine().ToString(), reply));
}

Routine ZtlTest::TakeBack(int32_t panel)
{
    const bool refines = panel == ZelkZtl::PanelUpdate;
    Sends(refines ? "4553 {3}" : "4553 {2}", [&] { return refines ? Z().CloseRefineDialog() : Z().CloseCompoundDialog(); });
    co_await WaitFor([this] { return Piece() && Piece()->Panel == Items::ZelkPanels::Bag; }, 4,
                     Format("4553 {{{0}}} → miğfer çantada", refines ? 3 : 2));
}

// ---- sealing

/// Each time with five stones: the first five open a colour, the next ones are a third of the way to the second.
Routine ZtlTest::Seal(int32_t round)
{
    const bool first = round == 1;
    Puts(round == 1 ? "幻化 taşı" : "C2 taşı",
         [&] { return Z().PutCompoundStone(InBag(SealStone), round - 1, ZelkZtl::StonesPerRound); });
    // Adds up the counts of all stacks in the panel. In round 2 a sum of five also requires that
    // the first five are gone. The list is kept in a local, so that both iterators belong to the
    // same one.
    const auto stones = [this] {
        const Items::ItemList in = Z().CompoundStones();
        return std::accumulate(in.begin(), in.end(), 0, [](int32_t sum, const ItemPtr& item) { return sum + item->Count; });
    };
    co_await WaitFor([&] { return stones() == ZelkZtl::StonesPerRound; }, 3, Format("(8,{0}) 5 taş", round));
    const auto preview = Z().PreviewCompound();
    Check(!preview.Block && preview.Star == 3 && preview.Color == round - 1 && preview.NeedScore == (first ? 5 : 15)
              && preview.CostPerRound == 140 && preview.RoundsAll() == 1,
          Format("C{0} önizleme: {1}", round, preview.ToString()));
    const size_t before = Z().History.size();
    // Round 2 asks for all rounds at once, but five stones make just one.
    Sends(first ? "C1: 4319 {0}" : "C2: 4319 {1 hepsi}", [&] { return Z().Compound(!first); });
    co_await Answer(before, Format("C{0} sonucu (13393 + 13324 + 13012)", round));
    // Five of five open the first colour, and the rounds start again at 0. Five of fifteen leave
    // the colour at 1 with one round counted, so the progress shows 33%.
    if (_result)
        Mark(Format("c{0}", round),
             _result->Code == (first ? 1 : 11) && _result->Cost == 140 && _result->ColorAfter == 1
                 && _result->RoundsAfter == (first ? 0 : 1),
             Format("C{0}: {1}; ilerleme {2:0}% (5/15)", round, _result->ToString(), 100 * Z().PreviewCompound().Progress()));
}

Routine ZtlTest::SealWithoutStones()
{
    Refuses("taşsız 幻化", [this] { return Z().Compound(false); });
    const int32_t before = Z().Returns;
    Try(Z().Compound(false, true));
    // No answer is expected here, so there is nothing to wait for: a fixed pause has to pass
    // before an unchanged count means anything.
    co_await Seconds(2);
    Mark("silent", Z().Returns == before, "taşsız 4319 → sunucu sessiz (< 5 taş)");
    co_await Shot("ztl_huanhua_sonuc");
}

}

}
