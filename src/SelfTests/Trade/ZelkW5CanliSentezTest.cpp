/*
 * Crafts one item at an NPC with a real character on a running server and checks every stage in
 * the window, the module and the bag. Steps finds the window and then runs the stages in a fixed
 * order, each starting from what the one before left behind: the open page, the chosen cell, the
 * materials in the bag. CheckPage copies the first recipe of the page, and choosing, supplying and
 * making all work on that copy. The stages first expect the materials to be short, then just
 * enough for one piece, then short again after the making.
 */
#include "Features/Forge/ZelkNpcCompound.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Hands.h"
#include "SelfTests/NpcTalk.h"
#include "SelfTests/Records.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Forge/ZelkW5NpcCompoundUi.h"
#include "UI/W5Kit/ZelkW5Slot.h"

namespace Zelk::SelfTests {

using Base::Format;
using Craft::ZelkNpcCompound;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5NpcCompoundUi;

namespace {

constexpr Base::Vec2 Market{470, 757};
constexpr uint32_t Makers[] = {649742, 30430};    // who offers to make things, on different servers

/// Has one thing made by an NPC, from the talk with her to the piece in the bag.
class ZelkW5CanliSentezTest final : public Scenario {
    Routine Steps() override;
    Routine Talk();
    void CheckPage();
    Routine Choose();
    Routine GiveMaterials();
    Routine Make();
    Routine Close();

    int32_t Have(uint32_t id) const { return Items::ZelkInventory::Instance->CountInBag(int32_t(id)); }
    ZelkNpcCompound& Module() const { return *Systems::ZelkSystems::Instance->NpcCompound(); }
    std::string Red() const;
    // Red gives one mark per slot, such as "-,K,-", so a single K anywhere means that something is
    // short.
    bool LacksNothing() const { return !Base::Contains(Red(), "K"); }
    // Set at the start of Steps; the other stages use it without a null check.
    Engine::Ref<ZelkW5NpcCompoundUi> ui;
    // A copy of the first item on the page, filled by CheckPage. Choose, GiveMaterials and Make
    // must not run before that.
    ZelkNpcCompound::Item recipe;
};

const Scenario::Entry<ZelkW5CanliSentezTest> w5CanliSentezTest({.Switch = "-zelkW5CanliSentezTest",
                                                                .Tag = "[W5-CANLI-SENTEZ]",
                                                                .Report = "canli_npc_birlestir.txt",
                                                                .Form = ReportForm::Lines,
                                                                .SaysItRan = true,
                                                                .Pictures = "canli_npc_birlestir_{0:00}_{1}.png",
                                                                .Folder = "canli_sentez",
                                                                .Width = 1920,
                                                                .Height = 1080});

Routine ZelkW5CanliSentezTest::Steps()
{
    co_await Await([] { return bool(ZelkW5NpcCompoundUi::Instance); }, 10);
    ui = ZelkW5NpcCompoundUi::Instance;
    Check(bool(ui), "diyalog + W5 SENTEZ penceresi + ZelkNpcCompound");
    if (!ui)
        co_return;
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    co_await Talk();
    // The order of these tests matters: a negative page number would turn into a huge index once
    // cast to size_t. CheckPage relies on both the valid index and the page not being empty, as it
    // reads Items[0].
    if (!ui->Open() || Module().CurrentPage < 0 || Module().Pages[size_t(Module().CurrentPage)].Items.empty())
        co_return Fail("SENTEZ penceresi açılmadı ya da boş");
    CheckPage();
    co_await Choose();
    co_await GiveMaterials();
    co_await Make();
    co_await Close();
}

Routine ZelkW5CanliSentezTest::Talk()
{
    co_await Goto(1);
    // Stands a little off the spot, at {473, 760}.
    co_await Tp(Market + Vec2{3, 3}, 2);
    co_await Shot("npc_yaninda");
    // The option is sought by the title looked up from its text key, so a new wording of the title
    // needs no change here.
    co_await NpcTalk::Choose(*this, {std::begin(Makers), std::end(Makers)}, UI::ZelkUiText::T("W5.NPC_SENTEZ.TITLE"), "diyalog");
    co_await Await([this] { return ui->Open() && Module().IsOpen(); }, 15);
    co_await Seconds(0.5f);
    Check(ui->Open() && Module().IsOpen(), Format("13281 → W5 SENTEZ açık; sayfa {0}", Module().CurrentPage));
    co_await Shot("sentez_acik");
}

void ZelkW5CanliSentezTest::CheckPage()
{
    const ZelkNpcCompound::Page& page = Module().Pages[size_t(Module().CurrentPage)];
    // Only the first 32 items are counted: a page of 40 must show 32 icons, a page of 7 must show
    // 7.
    const int32_t shown = std::min(32, int32_t(page.Items.size()));
    int32_t icons = 0;
    for (int32_t i = 0; i < shown; i++)
        icons += ui->CellIcon(i);
    std::vector<std::string> tabs;
    for (int32_t i = 0; i < 5; i++)
        if (!ui->TabText(i).empty())
            tabs.push_back(ui->TabText(i));
    Check(icons == shown && !tabs.empty(), Format("sekme «{0}» ({1}), ızgarada {2} ürün simgesi; sekmeler [{3}]", ui->TabText(0),
                                                  page.TitleId, icons, Base::Join(tabs, " | ")));
    Check(client->CommandsBlocked(), "açıkken CommandsBlocked (DP.78)");
    // Cell 0 shows this item, which is why Choose clicks that cell and then compares rows.
    recipe = page.Items[0];
}

/// A letter for each material that is short.
std::string ZelkW5CanliSentezTest::Red() const
{
    std::vector<std::string> slots;
    for (int32_t i = 0; i < ZelkNpcCompound::Stuffs; i++)
        slots.push_back(ui->StuffTinted(i) ? "K" : "-");
    return Base::Join(slots, ",");
}

Routine ZelkW5CanliSentezTest::Choose()
{
    co_await Hands::Click(ui->Cell(0));
    co_await Seconds(0.5f);
    // Holds only if the character starts without enough for even one piece. A bag that already has
    // all the materials fails here.
    Check(Module().Chosen && Module().Chosen->Row == recipe.Row && Module().PossibleCount == 0 && !LacksNothing(),
          Format("seçim önce: yeter {0}, kırmızı [{1}]", Module().PossibleCount, Red()));
    co_await Shot("secili_malzeme_yok");
}

Routine ZelkW5CanliSentezTest::GiveMaterials()
{
    // StuffIds and StuffCounts run in parallel: the same index gives a material and how many of it
    // one piece takes.
    for (size_t i = 0; i < recipe.StuffIds.size(); i++) {
        const uint32_t id = recipe.StuffIds[i];
        const int32_t needed = recipe.StuffCounts[i];
        // Unused slots hold NoId. For the others only the gap is asked for: with 2 held of 5
        // needed, the command asks for 3. Topping up to exactly one portion is what lets the count
        // below be 1.
        if (id == ZelkNpcCompound::NoId || Have(id) >= needed)
            continue;
        Chat(Format(".item {0} {1}", id, needed - Have(id)));
        co_await WaitFor([=, this] { return Have(id) >= needed; }, 10, Format("malzeme {0} × {1}", id, needed));
    }
    if (recipe.Money > 0)
        Chat(Format(".money {0}", recipe.Price(2)));
    co_await Seconds(1);
    // Exactly 1, not at least 1: Make counts on one piece using up what was given.
    Check(Module().PossibleCount == 1 && LacksNothing(),
          Format("hücre 0 seçili, malzeme yeter ({0}), kırmızı yok", Module().PossibleCount));
    co_await Shot("secili_malzeme_var");
}

Routine ZelkW5CanliSentezTest::Make()
{
    const int32_t before = Have(recipe.ProductId);
    // Made before the click, so that the request and its answer fall within what it looks at.
    const Records since(*this);
    ui->TypeCount("1");
    co_await Frames(1);
    co_await Hands::Click("Govde/compoundbtn");
    // Either message ends the wait, but only the first can pass the check on the answer below. The
    // other one just saves waiting out the full time.
    co_await WaitFor([&] { return since.ToldKey("90791") || since.ToldKey("25583"); }, 15, "13282 cevabı");
    co_await Seconds(0.5f);
    const std::string note =
        Format("4801 NPC birleştirme {0} × 1 (satır {1}, sayfa {2})", recipe.ProductId, recipe.Row, Module().CurrentPage);
    // The text must match the note to the letter, with product, row and page, and must occur once;
    // a second one would mean that the request went out twice.
    Check(since.Noted(note) == 1, "4801 gitti: «" + note + "»");
    const auto* const told = since.ToldKey("90791:I.NPC_SENTEZ.SONUC");
    Check(told != nullptr, "13282 {0} → 90791 «" + (told ? told->Text : "") + "»");
    Check(Have(recipe.ProductId) == before + 1, Format("ürün çantada: {0} → {1}", before, Have(recipe.ProductId)));
    // The materials covered one piece, so making it must bring the count back to 0 and the red
    // marks with it. This also shows that the window counted again by itself.
    Check(Module().PossibleCount == 0 && !LacksNothing(),
          Format("malzeme yeniden sayıldı: yeter {0}, kırmızı [{1}]", Module().PossibleCount, Red()));
    co_await Shot("sentez_sonuc");
}

Routine ZelkW5CanliSentezTest::Close()
{
    // A new set, so that nothing noted while making counts towards the closing.
    const Records since(*this);
    co_await Hands::Click("Govde/closebtn");
    co_await Seconds(0.8f);
    const int32_t closed = since.Noted("4801 NPC birleştirme kapandı");
    // The doubled braces print as plain ones: with one note the text reads "4801 {1} (1)".
    Check(!ui->Open() && !Module().IsOpen() && closed == 1 && !client->CommandsBlocked(),
          Format("KAPAT → pencere kapalı, 4801 {{1}} ({0}), CommandsBlocked {1}", closed, client->CommandsBlocked()));
    co_await Shot("kapandi");
}

}

}
