/*
 * Drives an NPC's recipe window from the opening server message to closing, with bag contents and
 * money supplied by the step. Play replaces the module's two lookup hooks, opens the window and
 * takes the first recipe of page 0; then Look, Choose, Make, Turn and Close run in that order. The
 * order matters, because each part builds on the selection, count or stock left by the one before.
 * Fill sets how many times the recipe can be made, and Mark with Told and Noted tells which notice
 * or command a press led to.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkNpcCompound.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "UI/Forge/ZelkW5NpcCompoundUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Craft::ZelkNpcCompound;
using Items::ZelkItemDb;
using UI::ZelkW5NpcCompoundUi;

namespace {

/// An NPC's recipes, with a bag and a purse that the step fills as it likes.
class NpcCompounds final : public TezgahStep {
    static constexpr uint32_t NoId = ZelkNpcCompound::NoId;
    // The NoId entries in the first set leave tabs 1 and 4 without a group, which the tests for
    // hidden tabs need. The second set fills all five tabs and so tests the widest row of
    // captions.
    static constexpr std::array<uint32_t, 5> Three{135, NoId, 134, 127, NoId}, Five{127, 128, 129, 130, 131};
    static constexpr const char *Order = "4801 NPC birleştirme ", *End = "4801 NPC birleştirme kapandı";

    Engine::Ref<ZelkW5NpcCompoundUi> ui = ZelkW5NpcCompoundUi::Instance;
    ZelkNpcCompound* module = nullptr;
    // Item id to number of pieces; this is what the replaced Bag1Pieces hook answers from, in
    // place of the real bag.
    std::map<uint32_t, int32_t> have;
    int64_t money = 5'000'000;
    // A copy of the first recipe on page 0, taken in Play before the parts that use it.
    ZelkNpcCompound::Item recipe;

    // Feeds in the message with which the server opens the window, its five group ids packed as
    // payload, and gives the window three frames to react.
    Routine Open(const std::array<uint32_t, 5>& groups)
    {
        Say(FmiCmd::FMI_STOC_NPC_COMMONCOMPOUD_BEGINE, 0, None, None,
            ArchiveExtensions::Pack(groups[0], groups[1], groups[2], groups[3], groups[4]));
        co_await Frames(3);
    }
    // Marks before pressing, so a following Told or Noted judges this press and not an earlier
    // one.
    Routine Press()
    {
        Mark();
        ui->PressCompose();
        co_await Frames(1);
    }
    // Stocks exactly enough for the given number of rounds. Counts are added up because one
    // material may fill several slots: 2 and 3 pieces of the same id make 10 for two rounds. With
    // 0 the ids stay in the map at zero.
    void Fill(int32_t times)
    {
        have.clear();
        for (size_t i = 0; i < recipe.StuffIds.size(); i++)
            if (recipe.StuffIds[i] != NoId)
                have[recipe.StuffIds[i]] += times * recipe.StuffCounts[i];
    }
    bool Uses(int32_t i) const { return recipe.StuffIds[size_t(i)] != NoId; }
    // Runs the test on each material slot, used or not, and stops at the first that fails.
    bool EachStuff(auto test) const
    {
        for (int32_t i = 0; i < ZelkNpcCompound::Stuffs; i++)
            if (!test(i))
                return false;
        return true;
    }

    Routine Play() override
    {
        module = modules->NpcCompound;
        Check(ui && module, "W5 NPC birleştirme penceresi + ZelkNpcCompound");
        if (!ui)
            co_return;
        // Both hooks are saved before they are replaced, and the lambdas that take their place
        // refer to this step, so the old ones have to come back afterwards.
        undo.Keep(module->Bag1Pieces);
        undo.Keep(module->SysAvMoney);
        undo.Later([this] { module->Close(); });
        // An id that was not stocked counts as 0; contains is asked first because at() throws for
        // a missing key.
        module->Bag1Pieces = [this](uint32_t id) { return have.contains(id) ? have.at(id) : 0; };
        module->SysAvMoney = [this] { return money; };
        Check(ZelkNpcCompound::TableRows() > 0, Format("TR NpcCompondItemsTable {0} satır", ZelkNpcCompound::TableRows()));

        co_await Open(Three);
        Check(ui->Open() && module->IsOpen() && module->CurrentPage == 0, "13281 → pencere açık, sayfa 0 (Show CC:358-363)");
        // Everything after this works with the first recipe of page 0, so an empty page ends the
        // step as a failure.
        if (module->Pages[0].Items.empty())
            co_return Fail("135 grubunun tarifi yok");
        recipe = module->Pages[0].Items[0];
        // Look has to come first, since it checks the window while nothing is chosen yet.
        co_await Look();
        co_await Choose();
        co_await Make();
        co_await Turn();
        co_await Close();
    }

    Routine Look()
    {
        // Two pixels of deviation are allowed, as halving an odd size does not give whole pixels.
        const Engine::Vec2 middle = Judges::ScreenRect(ui->WindowRect()).Center();
        Check(std::abs(middle.X - float(width) / 2) < 2 && std::abs(middle.Y - float(height) / 2) < 2,
              "çanta kapalıyken pencere ortada");
        Check(Upper(ui->Title()) == Upper(UI::ZelkUiText::T("W5.NPC_SENTEZ.TITLE")),
              "başlık «" + ui->Title() + "» (compound_titel_pic «SENTEZ»)");
        // The visible tabs follow from the group list of Three: entries 0, 2 and 3 hold a group, 1
        // and 4 hold NoId.
        Check(ui->TabShown(0) && !ui->TabShown(1) && ui->TabShown(2) && ui->TabShown(3) && !ui->TabShown(4),
              "sekmeler: başlıklı sayfalar 0/2/3 görünür, −1 grupları 1/4 gizli (ShowItemPage)");
        Check(!ui->TabText(0).empty() && ui->TabText(0) == Tx(module->Pages[0].TitleId) && ui->TabSelected() == 0,
              Format("sekme 0 «{0}» = TxtRes {1}, seçili", ui->TabText(0), module->Pages[0].TitleId));
        // Counts the cells that show an icon, each true adding 1. The grid has 32 cells, so a page
        // of 40 products should show 32 icons and one of 12 should show 12.
        int32_t shown = 0;
        for (int32_t i = 0; i < 32; i++)
            shown += ui->CellIcon(i);
        const int32_t products = int32_t(module->Pages[0].Items.size());
        Check(shown == std::min(products, 32), Format("ızgara 8 × 4: 135 → {0} ürün, {1} simge", products, shown));
        Check(ui->NeedText() == Tx(90777) && ui->MoneyLabel() == Tx(90778) && ui->CountLabel() == Tx(90779)
                  && EachStuff([&](int32_t i) { return ui->XText(i) == Tx(90785); }),
              Format("etiketler 90777 «{0}», 90778 «{1}», 90779 «{2}», 90785 «{3}»", ui->NeedText(), ui->MoneyLabel(),
                     ui->CountLabel(), ui->XText(0)));
        Check(EachStuff([&](int32_t i) { return ui->StuffNum(i) == "0" && !ui->StuffIcon(i); }) && ui->MoneyText() == "0"
                  && ui->CountText() == "1",
              "seçim yok: malzeme sayıları 0, para 0, adet 1");
        Check(ui->ComposeText() == Upper("SENTEZ") && ui->CloseText() == Upper(Tx(2119)),
              "düğmeler «" + ui->ComposeText() + "» / «" + ui->CloseText() + "» (resim yazıları SENTEZ / KAPAT = 2119)");
        Check(ui->Coin && ui->Coin->Sprite() && std::abs(ui->Coin->Box().Width() - 20) < 0.01f && ui->SubButton
                  && std::abs(Engine::Ui::Box::Of(ui->SubButton->MyNode())->Width() - 18) < 0.01f,
              "yazısız çizimler doğal boyda: para DefPE63 20×19, ± 18×18");
        CheckTexts(*ui->WindowRect(), "NPC birleştirme penceresi");
        co_await Shot("npc_birlestir_acik");
        // Nothing is chosen at this point, so the press must end in a notice and no order may go
        // out.
        co_await Press();
        Check(Told("35491:I.NPC_SENTEZ") && Noted(Order) == 0, "seçim yokken SENTEZ → 35491, 4801 yok");
        // With an item on the cursor, a click on the grid must not choose a recipe; the item is
        // removed afterwards so that the click in Choose can work.
        const ItemPtr held = Put(AnyIcon(5)->Id, {0, 0, 0}, 889001);
        ui->ClickCell(0);
        co_await Frames(1);
        Check(UI::ZelkCursorItem::Held() == held && !module->Chosen,
              "imleçte eşya varken ızgaraya tık → seçim yok (pMouseItem == NULL şartı)");
        Drop(held);
    }

    Routine Choose()
    {
        // The stock is set before the click, because choosing the recipe is what makes the module
        // work out the possible count of 2.
        Fill(2);
        ui->ClickCell(0);
        co_await Frames(2);
        Check(module->Chosen && module->Chosen->Row == recipe.Row && module->PossibleCount == 2,
              Format("hücre 0 seçildi, malzeme 2 kez yetiyor ({0})", module->PossibleCount));
        int32_t stuffs = 0;
        std::vector<std::string> numbers;
        for (int32_t i = 0; i < ZelkNpcCompound::Stuffs; i++) {
            stuffs += Uses(i);
            numbers.push_back(ui->StuffNum(i));
        }
        // A used slot shows its icon and the amount for one round; an unused one shows no icon and
        // the text 0. None may be tinted, since there is enough for two rounds.
        Check(EachStuff([&](int32_t i) {
                  const int32_t needed = Uses(i) ? recipe.StuffCounts[size_t(i)] : 0;
                  return ui->StuffIcon(i) == Uses(i) && ui->StuffNum(i) == std::to_string(needed) && !ui->StuffTinted(i);
              }),
              Format("{0} malzeme simgesi, sayıları {1}, kırmızı yok", stuffs, List(numbers, "/")));
        Check(ui->MoneyText() == std::to_string(recipe.Money), Format("para {0} (tablo {1})", ui->MoneyText(), recipe.Money));
        constexpr int32_t ring = 12100;
        // The ring can only be tested if the effect is available; if it is listed as missing or
        // blocked, the test is skipped instead of failing.
        if (UI::ZelkW5UiHox::MissingIds.contains(ring) || UI::ZelkW5UiHox::BlockedAsked.contains(ring))
            Skip("seçili hücrede 12100 halkası", "efekt kataloğunda yok");
        else
            Check(ui->EffectCell() == 0 && ui->Effect->EffectId == ring,
                  Format("seçili hücrede 12100 halkası (hücre {0})", ui->EffectCell()));
        const std::string product = ZelkItemDb::Name(int32_t(recipe.ProductId)),
                          stuff = ZelkItemDb::Name(int32_t(recipe.StuffIds[0]));
        ui->HoverCell(0, true);
        co_await Frames(1);
        Check(UI::ZelkW5ItemTip::IsShown() && Base::Contains(ShownTip(), product), "ızgara ipucu: " + product);
        ui->HoverCell(0, false);
        ui->HoverStuff(0, true);
        co_await Frames(1);
        Check(UI::ZelkW5ItemTip::IsShown() && Base::Contains(ShownTip(), stuff), "malzeme ipucu: " + stuff);
        // Box 0 is still hovered when box 1 is entered, and both are then left. These three calls
        // must cause exactly two recounts, so the difference is compared and not the total.
        const int32_t recounts = ui->Recounts;
        ui->HoverStuff(1, true);
        ui->HoverStuff(1, false);
        ui->HoverStuff(0, false);
        Check(ui->Recounts == recounts + 2,
              Format("malzeme kutusu değişince ve çıkınca yeniden sayım (CC:200-257) ({0})", ui->Recounts - recounts));
        co_await Shot("npc_birlestir_secili");

        // Compares the number shown with the one the module holds, so the two cannot drift apart
        // unnoticed.
        const auto counts = [&](int32_t number, const std::string& what) {
            Check(ui->CountText() == std::to_string(number) && module->InputCount == number, what);
        };
        // The count is already at its lowest value, so a step down has to leave it at 1.
        ui->PressStep(false);
        counts(1, "− 1'de → 1");
        ui->PressStep(true);
        ui->PressStep(true);
        counts(3, "+ + → 3");
        // Typed numbers are limited from above, 80 becoming 49, and the empty field below falls
        // back to 1.
        ui->TypeCount("80");
        counts(49, "80 yazıldı → 49 (" + ui->CountText() + ")");
        ui->TypeCount("");
        counts(1, "boş → 1 (GetNumb 0 → SetCompoudNum)");
    }

    Routine Make()
    {
        // The stock from Choose still covers two rounds, so a count of 3 is one too many and must
        // be refused before any order goes out.
        ui->TypeCount("3");
        co_await Press();
        Check(Told("81567:I.NPC_SENTEZ") && Noted(Order) == 0, "adet 3 > yeterli 2 → 81567, 4801 yok");
        ui->TypeCount("2");
        // The price of two rounds in the unit of the purse: recipe money times 2 times 10000, so
        // 300 becomes 6,000,000. The product is formed in 64 bits because a recipe money of
        // 200,000 already gives 4,000,000,000, too much for int32_t.
        const int64_t price = int64_t(recipe.Money) * 20'000;
        if (recipe.Money > 0) {
            // One less than the price must be refused, while the exact price further down must be
            // enough; together they fix the limit.
            money = price - 1;
            co_await Press();
            Check(Told("1812:I.NPC_SENTEZ") && Noted(Order) == 0,
                  Format("para {0} < {1} × 2 × 10000 → 1812", money, recipe.Money));
        } else {
            // A recipe that costs nothing cannot run short of money, so there is nothing to test
            // in that case.
            Skip("para yetmiyor → 1812", "tarif para istemiyor");
        }
        money = price;
        co_await Press();
        const std::string note = Format("{0}{1} × 2 (satır {2}, sayfa 0)", Order, recipe.ProductId, recipe.Row);
        // Exactly one order may be logged, with the product, the count of 2, the table row and the
        // page.
        Check(Noted(note) == 1, "SENTEZ → «" + note + "»");

        // The stock is emptied before the server's answer arrives, so the recount it sets off has
        // to find nothing left.
        Fill(0);
        Mark();
        // The product id travels as two 16-bit halves, the low one first: 70000 is sent as 4464
        // and 1.
        Say(FmiCmd::FMI_STOC_NPC_COMMONCOMPOUD_DEAL, 0, uint16_t(recipe.ProductId), uint16_t(recipe.ProductId >> 16));
        co_await Frames(2);
        // With no stock, a slot turns red only if it is used and asks for at least one piece; the
        // others must stay untinted.
        Check(module->PossibleCount == 0 && EachStuff([&](int32_t i) {
                  return ui->StuffTinted(i) == (Uses(i) && recipe.StuffCounts[size_t(i)] > 0);
              }) && Told("90791:I.NPC_SENTEZ.SONUC"),
              "13282 {0} → malzeme yeniden sayıldı (0), yetmeyen kırmızı (0x40C90606), 90791 kayan yazı");
        co_await Shot("npc_birlestir_yetersiz");
    }

    Routine Turn()
    {
        // Page 2 has a group in Three, so the change goes through, and it must clear everything
        // that belonged to the old selection.
        ui->PressTab(2);
        co_await Frames(2);
        Check(module->CurrentPage == 2 && !module->Chosen && ui->CountText() == "1" && ui->MoneyText() == "0"
                  && ui->EffectCell() < 0 && ui->TabSelected() == 2,
              "sekme 2 «" + ui->TabText(2) + "» → seçim / adet / para / halka temizlendi");
        // Tab 1 has no group, so pressing it must leave page 2 in place.
        ui->PressTab(1);
        co_await Frames(1);
        Check(module->CurrentPage == 2, "başlıksız sayfa seçilemez");
        co_await Shot("npc_birlestir_sayfa2");
        // The stock is still the empty one from Make, so choosing the recipe again gives a
        // possible count of 0.
        ui->PressTab(0);
        ui->ClickCell(0);
        co_await Frames(1);
        Check(module->PossibleCount == 0, "malzeme yok → yetmiyor");
        Fill(3);
        // Fill changes just the step's own map; the bag's change event is what makes the module
        // count again.
        bag->PanelChanged.Raise(Items::ZelkPanels::Bag);
        co_await Frames(1);
        Check(module->PossibleCount == 3 && EachStuff([&](int32_t i) { return !ui->StuffTinted(i); }),
              Format("çanta değişti (panel 1) → yeniden sayıldı: 3 kez, kırmızı yok ({0})", module->PossibleCount));
        Check(client->CommandsBlocked(), "açıkken CommandsBlocked (DP.78)");

        // Taken while three tabs are shown; the window must return to this width after it has been
        // widened for five.
        const float narrow = ui->WindowRect()->Width();
        ui->PressClose();
        co_await Open(Five);
        bool whole = true;
        // A tab has to be visible exactly when its page has a title, whichever groups the table
        // really fills.
        for (int32_t i = 0; i < 5; i++)
            whole = whole && ui->TabShown(i) == (module->Pages[size_t(i)].TitleId != NoId);
        // Hidden tabs are passed over; a visible one needs a caption that is not empty and not cut
        // off.
        for (const auto& label : ui->TabLabels)
            whole = whole && (!label->Active() || (!label->CutOff() && !label->ShownText().empty()));
        std::vector<std::string> captions;
        for (const auto& label : ui->TabLabels)
            if (label->Active())
                captions.push_back(label->ShownText());
        Check(whole && !captions.empty(),
              Format("127-131: {0} sekme, kesik yok — «{1}»", captions.size() == 5 ? "beş" : "başlıklı", List(captions, " | ")));
        const float wide = ui->WindowRect()->Width();
        const auto body = ui->WindowRect()->MyNode().FindChild("Govde");
        // The body keeps its width of 376 and sits in the middle of the wider window: at 456 it
        // starts at (456 - 376) / 2 = 40.
        Check(wide >= 376 && body && std::abs(Engine::Ui::Box::Of(*body)->Position().X - (wide - 376) / 2) < 0.5f,
              Format("pencere başlıklar için genişledi ({0:0}), gövde ortada", wide));
        co_await Shot("npc_birlestir_bes_sekme");
        ui->PressClose();
        co_await Open(Three);
        Check(std::abs(ui->WindowRect()->Width() - narrow) < 0.5f,
              Format("üç sekmede pencere yeniden daraldı ({0:0})", ui->WindowRect()->Width()));
    }

    Routine Close()
    {
        // Four ways to close that must all come to the same end. They are stored as functions so
        // that one loop can put each through the same checks.
        const std::pair<const char*, std::function<void()>> ways[] = {{"KAPAT", [this] { ui->PressClose(); }},
                                                                      {"×", [this] { ui->PressX(); }},
                                                                      {"ESC", [] { UI::ZelkW5EscOrder::Press(); }},
                                                                      {"başka LEFT pencere", [this] { OpenOther(0); }}};
        for (const auto& [name, close] : ways) {
            Mark();
            close();
            co_await Frames(1);
            // Closing has to reach window, module and client alike: no current page, commands free
            // again, and the closing note logged exactly once.
            Check(!ui->Open() && !module->IsOpen() && module->CurrentPage == -1 && Noted(End) == 1 && !client->CommandsBlocked(),
                  std::string(name) + " → kapandı, 4801 {1}, CommandsBlocked false");
            // Reopened after each way, the last included, so the test of leaving the world below
            // also starts with an open window.
            co_await Open(Three);
        }
        // Here the event closes the window without any button; the closing note is not part of
        // this check.
        link->LeftWorld.Raise();
        co_await Frames(2);
        Check(!ui->Open() && !module->IsOpen() && !client->CommandsBlocked(),
              "dünyadan çıkış → pencere gizli, IsOpen false, CommandsBlocked false");
    }
};

const TezgahStep::Entry<NpcCompounds> npcCompounds(17, "npcsentez");

}

}
