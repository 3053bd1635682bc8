/*
 * Runs the soul master's stone making against the game server, after checking the recipe table,
 * rate words and answer layout without it. One state of panel 83 is then handed from step to step:
 * three stones go in, one product comes out, it returns to the bag, new stones go in beside an
 * additive that fits no recipe, and closing the window empties the cells. The order matters,
 * because later steps expect the items or empty cells that earlier ones left. New answers are told
 * from old ones by the length of the module's History.
 */
#include "Features/Forge/ZelkCrystalParams.h"
#include "Features/Forge/ZelkGemCompose.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "UI/Forge/ZelkGemComposeUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using GemCompose::ZelkGemCompose;
using GemCompose::ZelkGemResult;
using Items::ItemPtr;
using UI::ZelkGemComposeUi;

namespace {

// The product's id is the stone's less 32: 582540 − 32 = 582508. Recipes holds the table to that
// rule, so another stone here needs its product moved by the same distance.
constexpr int32_t GcStone = 582540, GcProduct = 582508, GcExtra = 586100;    // the last one fits no recipe of soul stones

/// The soul master makes one stone of three, in his window.
class GemComposeTest final : public CraftPart {
    Routine Play() override;
    void Recipes();
    Routine Open();
    Routine GcPut(int32_t kind, int32_t cell);
    Routine Compose();
    Routine ReturnToBag();
    Routine WithAdditive();
    Routine Close();

    // Waits for an entry of History beyond the first ones counted in before, and leaves it in
    // _result. Read that count ahead of sending, or a quick answer would already pass for an old
    // one.
    Routine Answer(size_t before, std::string what) { return NextAnswer(G().History, before, _result, std::move(what)); }
    std::string Told() const { return _result ? _result->ToString() : std::string(); }
    // May be empty when no answer came in time, so the checks test it before reading a code from
    // it.
    std::optional<ZelkGemResult> _result;

    ZelkGemCompose& G() const { return *SA->GemCompose; }
};

const SocialPart::Entry<GemComposeTest> gemComposeTest("tasbirlestir");

Routine GemComposeTest::Play()
{
    // The same list clears the bag before and after the run. A kind that a new step hands out
    // belongs here too, or its leftovers upset the bag checks of the next run.
    const Kinds all = {GcStone, GcProduct, GcExtra};
    co_await Begin([this] { Recipes(); }, ".ztl gem", "[- - - - -]");
    co_await EcoClearIfFull(nullptr);
    co_await Wipe(all);
    co_await Give(GcStone, 3);
    co_await Give(GcExtra);
    co_await Open();
    // Compose and Close read the window's Instance directly, so they rely on this exit when it did
    // not open.
    if (!G().IsOpen())
        co_return;
    co_await Compose();
    co_await ReturnToBag();
    co_await WithAdditive();
    co_await Close();
    co_await Wipe(all);
    Mark("restored", Left(all).empty(), Format("temizlik: kalan [{0}]", List(Left(all), ",")));
}

// ---- without the server

void GemComposeTest::Recipes()
{
    const Ztl::ZelkCrystalParams& params = ZelkGemCompose::Params();
    int32_t count = 0, odd = 0;
    for (const Ztl::ZelkSmeltRow& row : params.Rows)
        if (ZelkGemCompose::IsSpiritStone(row.Material0)) {
            count++;
            // The whole condition adds at most one, so odd counts rows and not wrong fields. A
            // good row for 582540 has that id as all three materials, 582508 as product, a rate of
            // 1'000'000 (100 %) and no cost.
            odd += row.Material1 != row.Material0 || row.Material2 != row.Material0 || row.Product != row.Material0 - 32
                   || row.Rate != 1'000'000 || row.Cost() != 0;
        }
    Step(Format("灵石合成 tablosu: {0}; ruh taşı satırı {1}", params.Source, count));
    Check(count == 200 && odd == 0, Format("200 satır: 3 × aynı taş → kimlik − 32, %100, ücretsiz ({0})", count));
    // The −1 means no additive. The lookup after it changes only that argument, so its miss is
    // owed to the additive alone.
    const auto* const row = params.FindCompose(GcStone, GcStone, GcStone, -1);
    Check(row && row->Product == GcProduct, Format("3 × {0} → {1}", GcStone, row ? row->Product : 0));
    Check(!params.FindCompose(GcStone, GcStone, GcStone, GcExtra), Format("ek taş {0} → tarif yok (sunucu {{2}})", GcExtra));
    const std::string sure = ZelkGemCompose::RateText(1);
    // Equality with the game's text is not enough: two empty strings would be equal as well, hence
    // the extra conditions.
    Check(sure == Game::ZelkTexts::ByKey("MISC_CHENGXU_XIESI_791_2443") && !sure.empty() && !sure.starts_with('#'),
          Format("oran sözcüğü 1.0 → '{0}', 0.5 → '{1}', 0.1 → '{2}'", sure, ZelkGemCompose::RateText(0.5f),
                 ZelkGemCompose::RateText(0.1f)));
    const auto answer = Protocol::Game::GemComposeMessages::Result(4);
    Check(answer.Cmd == 13229 && answer.Para1 == 4 && answer.Para2 == 0xFFFF && answer.Data.empty(),
          "bayt: 13229 {4, FFFF, FFFF} veri yok");
    // Takes both ends of the range and one id past it: 586100 lies 101 above the last stone.
    Check(ZelkGemCompose::IsSpiritStone(582000) && ZelkGemCompose::IsSpiritStone(585999)
              && !ZelkGemCompose::IsSpiritStone(GcExtra),
          "ruh taşı aralığı 582000–585999");
}

// ---- the soul master's window

Routine GemComposeTest::Open()
{
    co_await Goto(ZelkGemCompose::NpcScene);
    co_await Tp({533, 664});
    co_await WaitFor([this] { return G().Npc.Nearest(ZelkGemCompose::NpcExcel) != 0; }, 8, "灵法仙师 (30343) görüldü");
    Sends("灵法仙师 → satır 0", [this] { return G().OpenAtNpc(); });
    // The module's state and the window are separate objects, and Instance can still be null, so
    // the wait asks for both.
    co_await WaitFor([this] { return G().IsOpen() && ZelkGemComposeUi::Instance && ZelkGemComposeUi::Instance->Open(); }, 8,
                     "13523 {83}");
    Mark("opened", G().IsOpen(), "NPC diyaloğu → 13523 {83} (灵石合成 penceresi)");
    Mark("window", ZelkGemComposeUi::Instance && ZelkGemComposeUi::Instance->Open(), "pencere açıldı (ZelkGemComposeUi)");
}

// Lays one item and waits until the cell shows it. InBag searches the bag anew on each call, so
// without the wait the next call could find the stone that is already on its way.
Routine GemComposeTest::GcPut(int32_t kind, int32_t cell)
{
    Puts(Format("{0} → (83,{1})", kind, cell), [&] { return G().Put(InBag(kind), cell); });
    co_await WaitFor([&] { return G().Cell(cell) && G().Cell(cell)->ExcelId == kind; }, 4, Format("(83,{0}) = {1}", cell, kind));
}

Routine GemComposeTest::Compose()
{
    for (const int32_t cell : {0, 1, 2})
        co_await GcPut(GcStone, cell);
    const auto preview = G().Preview();
    Check(!preview.Block && preview.Product == GcProduct && preview.Chance >= 1, "önizleme: " + preview.ToString());
    const auto& window = ZelkGemComposeUi::Instance;
    // Lets the window draw the new preview before its texts are compared with the module's.
    co_await Frames(2);
    Check(window->RateText() == preview.RateText && window->ProductText() == preview.ProductName && !preview.ProductName.empty(),
          Format("pencere: oran '{0}', ürün '{1}'", window->RateText(), window->ProductText()));
    co_await ShotOfWork("tasbirlestir_pencere");

    const size_t before = G().History.size();
    Sends("4773", [this] { return G().Compose(); });
    co_await Answer(before, "13229 + (83,4)");
    co_await WaitFor([this] { return G().ProductItem() != nullptr; }, 5, "(83,4) dolu");
    // Three stones became one product, so the panel count falls from 3 to 1. No stone may be left
    // in the bag either, as Play gave exactly three.
    Mark("compose",
         _result && _result->Code == 4 && _result->GotExcelId == GcProduct && G().ProductItem()
             && G().ProductItem()->ExcelId == GcProduct && G().PanelCount() == 1 && !InBag(GcStone),
         Format("合成: {0}; panel 83'te {1}", Told(), G().PanelCount()));
    co_await Shot("tasbirlestir_sonuc");

    Refuses("malzemesiz", [this] { return G().Compose(); });
    // The plain call was refused locally; passing true gets the request out all the same. Silence
    // cannot be waited for, so a fixed pause and an unchanged History stand for it. The product
    // stays in its cell for ReturnToBag.
    const size_t then = G().History.size();
    Try(G().Compose(true));
    co_await Seconds(1.5);
    Mark("silent", G().History.size() == then, "ürün hücresi dolu: 4773 → sunucu sessiz");
}

Routine GemComposeTest::ReturnToBag()
{
    Sends("4553 {25}", [this] { return G().ReturnToBag(); });
    co_await WaitFor([this] { return G().PanelCount() == 0 && InBag(GcProduct); }, 5, "归包 → panel 83 boş, 582508 çantada");
    Mark("back", G().PanelCount() == 0 && InBag(GcProduct),
         Format("归包: panel 83 {0}, 582508 çantada {1}", G().PanelCount(), Mine().CountInBag(GcProduct)));
    Refuses("boş panelde 归包", [this] { return G().ReturnToBag(); });
}

/// The client lays no additive that fits no recipe. One that lies there all the same costs nothing.
Routine GemComposeTest::WithAdditive()
{
    co_await Give(GcStone, 3);
    for (const int32_t cell : {0, 1, 2})
        co_await GcPut(GcStone, cell);
    const ItemPtr extra = InBag(GcExtra);
    // Ends this step alone: Play still goes on to Close, which waits for the panel to empty, and
    // to the last Wipe.
    if (!extra)
        co_return Fail("586100 çantada yok");
    const size_t told = G().RollTexts.size();
    const bool refused = Refuses("ek taş hücresi", [&] { return G().Put(extra, ZelkGemCompose::StoneCell); });
    Mark("clientRefused", refused && G().RollTexts.size() > told, "ek taş: oyuncuya söylendi");

    std::string why;
    // Put has just refused the item, so a plain bag move lays it in the cell and brings the server
    // to the case without a recipe.
    if (!Taken(Mine().Move(extra, ZelkGemCompose::Panel, ZelkGemCompose::StoneCell, 0), why))
        co_return Fail("586100 → (83,3) ham taşıma yapılamadı " + why);
    co_await WaitFor([this] { return G().Cell(ZelkGemCompose::StoneCell) != nullptr; }, 4, "(83,3) = 586100 (ham 4212)");
    const size_t before = G().History.size();
    Try(G().Compose(true));
    co_await Answer(before, "13229 {2}");
    // Three stones and the additive make four, so the failed attempt used up nothing. They are
    // left lying for Close.
    Mark("notFound", _result && _result->Code == 2 && G().PanelCount() == 4,
         Format("tarif yok: {0}; malzemeler yerinde ({1})", Told(), G().PanelCount()));
}

Routine GemComposeTest::Close()
{
    // After a full WithAdditive four items still lie on the panel, so finding it empty shows that
    // closing cleared it.
    ZelkGemComposeUi::Instance->CloseWindow();
    co_await WaitFor([this] { return G().PanelCount() == 0; }, 5, "kapanış → panel 83 boş");
    Mark("closed", G().PanelCount() == 0 && !G().IsOpen() && !ZelkGemComposeUi::Instance->Open(),
         Format("pencere kapandı, panel 83 {0}", G().PanelCount()));
}

}

}
