/*
 * Checks the crystal tables and a few message layouts locally, then works panel 60 against the
 * server: a composition, one with a stone that has no recipe, three upgrades, two infusions, and
 * requests on an empty cell. For a request that gets an answer, the size of History is noted
 * first, and the entry that appears at that index becomes `_result`. A command fixes the dice, so
 * each outcome is known beforehand. The steps depend on their order, since the expected counts of
 * stones and crystals follow from what the earlier ones used up.
 */
#include "Features/Forge/ZelkCrystalParams.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "SelfTests/Crafts/CraftPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using Ztl::ZelkCrystalOp;
using Ztl::ZelkCrystalParams;
using Ztl::ZelkCrystalPreview;
using Ztl::ZelkCrystalResult;
using Ztl::ZelkZtlCrystal;

namespace {

// Three of the first make one of the second.
constexpr int32_t Plain = 423128, Composed = 423129;
constexpr int32_t UpLow = 423133, UpStart = 423134, UpNext = 423135;    // what an upgrade makes of the middle one
constexpr int32_t ZlLow = 423141, ZlStart = 423142, ZlNext = 423143;    // and an infusion
constexpr int32_t UpStone = ZelkZtlCrystal::UpStone, UpStoneBound = ZelkZtlCrystal::UpStoneBound,
                  ZlStone = ZelkZtlCrystal::ZlStone15;

/// Three crystals become one; another is upgraded and a third infused, each with dice that fail it and dice that don't.
class ZtlCrystalTest final : public CraftPart {
    Routine Play() override;
    void Tables();
    void Answers();
    Routine XcPut(int32_t kind, int32_t cell);
    Routine XcBack();
    Routine Compose();
    Routine ComposeWithAdditive();
    Routine Upgrade();
    Routine Infuse();
    Routine EmptyCell();

    /// With dice that show `roll`, asks for an upgrade or an infusion and waits for its answer.
    Routine Raise(ZelkCrystalOp op, int32_t roll, std::string about = "");
    // Without an answer `_result` is empty, not the one before; Became is then false and Told
    // gives an empty text, so the checks fail without reading an old result.
    Routine Answer(size_t before, std::string what) { return NextAnswer(Z().History, before, _result, std::move(what)); }
    // For upgrades and infusions, code 1 comes with the better crystal and 2 with the lower one; a
    // composition answers 0, or 3 if there is no recipe.
    bool Became(uint16_t code, int32_t kind) const { return _result && _result->Code == code && _result->ProductAfter == kind; }
    std::string Told() const { return _result ? _result->ToString() : std::string(); }
    std::optional<ZelkCrystalResult> _result;
    uint32_t _erid = 0;    // of the crystal before that

    ZelkZtlCrystal& Z() const { return *SA->ZtlCrystal; }
    int32_t Count(int32_t kind) const { return Mine().CountInBag(kind); }
};

const SocialPart::Entry<ZtlCrystalTest> ztlCrystalTest("ztlkristal");

Routine ZtlCrystalTest::Play()
{
    // Whatever the test brings in or produces. It is wiped at the start too, because the later
    // checks compare exact counts and leftovers would spoil them.
    const Kinds all = {Plain, Composed, UpLow, UpStart, UpNext, ZlLow, ZlStart, ZlNext, UpStone, UpStoneBound, ZlStone};
    co_await Begin([this] { Tables(), Answers(); }, ".ztl cry", "cry:");
    Sends("panel 60", [this] { return Z().Open(); });
    co_await Wipe(all);
    co_await EcoClearIfFull(nullptr);
    co_await NeedMoney(20'000);
    // Just enough for the steps: 3 of the 6 plain crystals are composed and 3 come back from the
    // refused recipe; 4 stones serve two upgrades at 2 each, the bound one serves the third; 2
    // crystals and 14 stones serve two infusions at 7 each.
    const std::pair<int32_t, int32_t> stock[] = {{Plain, 6},   {UpStone, 4}, {UpStoneBound, 1},
                                                 {UpStart, 1}, {ZlStart, 2}, {ZlStone, 14}};
    for (const auto& [kind, count] : stock)
        co_await Give(kind, count);
    if (!given)
        co_return;    // said already

    co_await Compose();
    co_await ComposeWithAdditive();
    co_await Upgrade();
    co_await Infuse();
    co_await EmptyCell();
    // The dice stay fixed until they are told otherwise, so they are released before the test
    // ends.
    co_await Gm(".ztl sroll off", "zarı");
    co_await Wipe(all);
    co_await ReturnMoney();
    Mark("restored", Left(all).empty() && Z().PanelCount() == 0,
         Format("temizlik: kalan [{0}], panel 60 {1}", List(Left(all), ","), Z().PanelCount()));
    json.Set("params", ZelkZtlCrystal::Params().Source);
}

// ---- without the server

void ZtlCrystalTest::Tables()
{
    const ZelkCrystalParams& params = ZelkZtlCrystal::Params();
    Step("玄晶 tabloları: " + params.Source);
    // The group table decides whether the data are an excerpt; only when it has at least 13 of its
    // 26 rows do the sizes of the other two tables count.
    CheckWhole(params.Groups.size(), 26,
               Format("satır sayıları: 合成/升级 {0} (230), 铸灵 {1} (22), ek grup {2} (26)", params.Rows.size(),
                      params.ZhuLing.size(), params.Groups.size()),
               params.ZhuLing.size() == 22 && params.Rows.size() == 230);
    Check(params.LevelOf(Plain) == 1 && params.LevelOf(UpStart) == 7 && params.LevelOf(ZlStart) == 15,
          Format("GemItemUpdate sv: 423128={0}, 423134={1}, 423142={2}", params.LevelOf(Plain), params.LevelOf(UpStart),
                 params.LevelOf(ZlStart)));
    // The last argument is the added stone, and -1 stands for none.
    const auto* const composed = params.FindCompose(Plain, Plain, Plain, -1);
    Check(composed && composed->Product == Composed && ZelkCrystalParams::UpRate(composed->Rate) == 100,
          "X1 tarif 3 × 423128 → " + (composed ? composed->ToString() : ""));
    // The same three crystals with a stone must find nothing: the search has to take the stone
    // into account, not fall back to the plain recipe. ComposeWithAdditive asks the server the
    // same with another stone.
    Check(!params.FindCompose(Plain, Plain, Plain, 425111), "X3 ek taşlı (grup −1) → tarif yok ({3})");
    // Upgrade relies on this row: 2 stones, 90 percent, 423135 on success and 423133 on failure.
    const auto* const up = params.FindUpdate(UpStart);
    Check(up && up->Product == UpNext && up->FailItem == UpLow && ZelkCrystalParams::UpRate(up->Rate) == 90
              && up->StoneGroup == UpStone && up->StoneGroupNum == 2 && up->StoneGroupEx == UpStoneBound,
          "X4 升级 423134: " + (up ? up->ToString() : ""));
    // Infuse relies on this one: with 50 percent and 7 stones, dice of 50 succeed and 51 fail.
    const auto* const infused = params.FindZhuLing(ZlStart);
    Check(infused && infused->ConsumeItem == ZlStone && infused->ConsumeNum == 7 && ZelkCrystalParams::UpRate(infused->Rate) == 50
              && infused->Succeed == ZlNext && infused->Lost == ZlLow,
          "X7 铸灵 423142: " + (infused ? infused->ToString() : ""));
    Check(!params.FindZhuLing(426010), "X8 426010 tabloda yok (istemci engeller)");
    // A rate counts in millionths and becomes whole percent, rounded down: 49,999 / 10,000 is 4,
    // and 2,000,000 would be 200 but is held at 100.
    Check(ZelkCrystalParams::UpRate(900'000) == 90 && ZelkCrystalParams::UpRate(49'999) == 4
              && ZelkCrystalParams::UpRate(2'000'000) == 100,
          "UpRate 900 000 → 90, 49 999 → 4, kırpma 100");
}

void ZtlCrystalTest::Answers()
{
    using namespace Protocol::Game::CrystalMessages;
    const auto composed = ComposeResult(ComposeOk), raised = UpResult(UpFail), got = ItemGot(Composed);
    // The product is stored with its lowest byte first: D9 74 06 00 is 0x000674D9, or 423129. The
    // length is given because the text ends in a zero byte, which the constructor without a length
    // would cut off.
    Check(composed.Cmd == 13896 && composed.Para1 == 0 && composed.Para2 == 0xFFFF && raised.Cmd == 13252 && raised.Para1 == 2
              && got.Cmd == 13372 && got.Para1 == 2 && got.Para2 == 7 && got.Data.starts_with(std::string("\xD9\x74\x06\0", 4)),
          "bayt: 13896 {0,FFFF,FFFF}, 13252 {2}, 13372 {2,7} + 423129");
}

// ---- the panel

Routine ZtlCrystalTest::XcPut(int32_t kind, int32_t cell)
{
    Puts(Format("{0} → (60,{1})", kind, cell),
         [&] { return Z().Put(InBag(kind), cell, !ZelkZtlCrystal::IsClientCrystal(kind)); });
    // The next call searches the bag again with InBag, so the item must have reached its cell
    // first, or the same one could be picked twice.
    co_await WaitFor([&] { return Z().Cell(cell) && Z().Cell(cell)->ExcelId == kind; }, 4, Format("(60,{0}) = {1}", cell, kind));
}

Routine ZtlCrystalTest::XcBack()
{
    Sends("4722", [this] { return Z().ReturnToBag(); });
    // The next step counts what is in the bag and fills the same cells, so it can't start before
    // the panel is empty.
    co_await WaitFor([this] { return Z().PanelCount() == 0; }, 4, "4722 → panel 60 boş");
}

// ---- composing

Routine ZtlCrystalTest::Compose()
{
    for (const int32_t cell : {0, 1, 2})
        co_await XcPut(Plain, cell);
    // The preview is the client's own calculation; it has to agree with the table before the
    // server is asked.
    const ZelkCrystalPreview preview = Z().PreviewCompose();
    Check(!preview.Block && preview.Product == Composed && preview.Rate == 100 && preview.Cost == 0,
          "合成 önizleme: " + preview.ToString());
    // Both lists keep older entries, so their sizes mark where the news of this composition
    // begins.
    const size_t before = Z().History.size(), got = Z().Got.size();
    Sends("4721", [this] { return Z().Compose(); });
    co_await Answer(before, "13896 + (60,4)");
    co_await WaitFor([this] { return Z().ProductItem() != nullptr; }, 5, "(60,4) dolu");
    // Of 6 plain crystals 3 are left in the bag, and a panel count of 1 means that the materials
    // are gone and the product lies there alone.
    Mark("compose",
         _result && _result->Op == ZelkCrystalOp::Compose && _result->Code == 0 && Z().ProductItem()
             && Z().ProductItem()->ExcelId == Composed && Z().PanelCount() == 1
             && std::count(Z().Got.begin() + std::ptrdiff_t(got), Z().Got.end(), Composed) > 0 && Count(Plain) == 3,
         Format("合成: {0}; panel 60'ta {1}, 423128 çantada {2}", Told(), Z().PanelCount(), Count(Plain)));
    co_await XcBack();
}

Routine ZtlCrystalTest::ComposeWithAdditive()
{
    for (const int32_t cell : {0, 1, 2})
        co_await XcPut(Plain, cell);
    co_await XcPut(ZlStone, ZelkZtlCrystal::StoneCell);
    // The client blocks this by itself; the call with `true` below still puts the question to the
    // server, which has to answer with code 3.
    const auto block = Z().PreviewCompose().Block;
    Check(bool(block), "ek taşlı 合成 yerel ret: " + block.value_or(""));
    const size_t before = Z().History.size();
    Try(Z().Compose(true));
    co_await Answer(before, "13896 {3}");
    // Four items, the three crystals and the stone: a recipe that isn't found uses up nothing.
    Mark("notFound", _result && _result->Code == 3 && Z().PanelCount() == 4,
         Format("tarif yok: {0}; malzemeler yerinde ({1})", Told(), Z().PanelCount()));
    co_await XcBack();
    // The full 14 stones have to be back, for Infuse needs them all.
    Check(Count(Plain) == 3 && Count(ZlStone) == 14, Format("geri: 423128 {0}, 586120 {1}", Count(Plain), Count(ZlStone)));
}

// ---- upgrading and infusing

Routine ZtlCrystalTest::Raise(ZelkCrystalOp op, int32_t roll, std::string about)
{
    co_await Gm(Format(".ztl sroll {0}", roll), "zarı");
    // Noted before the request, because the crystal changes its kind but keeps its Erid, and the
    // answer must name the same one. Whether it rose or fell is left to the caller, with Became.
    _erid = Z().ProductItem() ? Z().ProductItem()->Erid : 0;
    const size_t before = Z().History.size();
    const bool up = op == ZelkCrystalOp::UpLevel;
    Sends((up ? "4780" : "4789") + about, [&] { return up ? Z().UpLevel() : Z().ZhuLing(); });
    co_await Answer(before, "13252");
    Check(_result && _result->Op == op && _result->EridAfter == _erid, Format("zar {0}: {1}", roll, Told()));
}

Routine ZtlCrystalTest::Upgrade()
{
    co_await XcPut(UpStart, ZelkZtlCrystal::ProductCell);
    const ZelkCrystalPreview first = Z().PreviewUpLevel();
    Check(!first.Block && first.StoneId == UpStone && first.StoneNeed == 2 && first.Rate == 90 && first.Product == UpNext
              && !first.WillBind,
          "升级 önizleme: " + first.ToString());
    // Dice up to the rate succeed, so 90 against 90 percent is the last number that does. It takes
    // 2 of the 4 stones.
    co_await Raise(ZelkCrystalOp::UpLevel, 90);
    MarkNext("up", Became(1, UpNext) && Count(UpStone) == 2, Format("升级 zar 90: {0}; 586100 {1}", Told(), Count(UpStone)));
    // One above the 60 percent of the next level: the crystal falls from 423135 to 423133, and the
    // last 2 unbound stones are lost with it.
    co_await Raise(ZelkCrystalOp::UpLevel, 61, " (sv 8, %60)");
    MarkNext("up", Became(2, UpLow) && Count(UpStone) == 0, "升级 zar 61 başarısız: " + Told());

    // With no unbound stones left the preview turns to the bound one, and warns that the crystal
    // will be bound too.
    const ZelkCrystalPreview bound = Z().PreviewUpLevel();
    Check(!bound.Block && bound.StoneId == UpStoneBound && bound.WillBind, "升级 bağlı taşla önizleme: " + bound.ToString());
    co_await Raise(ZelkCrystalOp::UpLevel, 1, " (bağlı taş)");
    MarkNext("up", Became(1, UpStart) && ZelkZtlCrystal::Bound(Z().ProductItem()) && Count(UpStoneBound) == 0,
             Format("升级 bağlı taş: {0}; işlem {1} (bağlandı)", Told(), Z().ProductItem() ? Z().ProductItem()->DealType : 0));
    co_await ShotOfWork("ztlkristal_upgrade");
    co_await XcBack();
}

Routine ZtlCrystalTest::Infuse()
{
    co_await XcPut(ZlStart, ZelkZtlCrystal::ProductCell);
    const ZelkCrystalPreview preview = Z().PreviewZhuLing();
    Check(!preview.Block && preview.StoneId == ZlStone && preview.StoneNeed == 7 && preview.Rate == 50,
          "铸灵 önizleme: " + preview.ToString());
    // 51 and then 50 against 50 percent test both sides of the limit; each try costs 7 stones, so
    // 14 become 7 and then 0.
    co_await Raise(ZelkCrystalOp::ZhuLing, 51);
    MarkNext("zhuling", Became(2, ZlLow) && Count(ZlStone) == 7,
             Format("铸灵 zar 51 başarısız: {0}; 586120 {1}", Told(), Count(ZlStone)));
    // The failure has turned this crystal into 423141, so it makes room for the second 423142.
    co_await XcBack();
    co_await XcPut(ZlStart, ZelkZtlCrystal::ProductCell);
    co_await Raise(ZelkCrystalOp::ZhuLing, 50);
    MarkNext("zhuling", Became(1, ZlNext) && Count(ZlStone) == 0, "铸灵 zar 50: " + Told());
    co_await XcBack();
}

Routine ZtlCrystalTest::EmptyCell()
{
    const size_t before = Z().History.size();
    std::string why, then;
    // Infuse has emptied the panel, so both requests must already fail in the client, each with
    // its own reason.
    const bool raised = Taken(Z().UpLevel(), why), infused = Taken(Z().ZhuLing(), then);
    Check(!raised && !infused, Format("(60,4) boş yerel ret: {0} / {1}", why, then));
    Try(Z().UpLevel(true));
    Try(Z().ZhuLing(true));
    // The server gives no answer to an empty cell; the wait gives a late one time to show up in
    // History.
    co_await Seconds(1.5);
    Mark("silent", Z().History.size() == before, "(60,4) boş: 4780 + 4789 → sunucu sessiz");
    Try(Z().Close());
}

}

}
