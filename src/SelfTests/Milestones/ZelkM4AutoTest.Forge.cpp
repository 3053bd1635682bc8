// The forge in its legacy window: refining, sealing, cards and crystals.

#include "SelfTests/Milestones/ZelkM4AutoTest.h"

#include "Features/Forge/ZelkRepair.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystemSet.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Contains;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;

namespace {

constexpr int32_t Ring = 310201, Card = 582000, Gem = 423128, BetterGem = 423129, Helm = 290017, SealStone = 424739;
constexpr int32_t CardTab = 0, CrystalTab = 1;

}

Routine ZelkM4AutoTest::Forge()
{
    // The six gems serve two parts: Refine puts one into each of its GemSlots, and MakeCrystal
    // takes three.
    constexpr std::pair<int32_t, int32_t> needed[] = {{Ring, 1}, {Card, 1}, {Gem, 6}, {Helm, 1}, {SealStone, 5}};
    // Asks again for an item while the bag still holds it, but at most 8 times, so that one which
    // can't be deleted doesn't hold up the test for good. BetterGem is on the list because
    // MakeCrystal produces it. The lambda is a coroutine that uses its captured `this`, so `clean`
    // has to live until it has been awaited.
    const auto clean = [this]() -> Routine {
        for (const int32_t item : {Ring, Card, Gem, BetterGem, Helm, SealStone})
            for (int32_t stack = 0; Bag().CountInBag(item) > 0 && stack < 8; stack++) {
                Chat(Format(".delitem {0}", item));
                co_await Seconds(0.3);
            }
    };
    Chat(".money 5000");
    // Old leftovers have to go first. They would satisfy the waits below before the items just
    // asked for have come.
    co_await clean();
    for (const auto& [item, count] : needed) {
        Chat(Format(".ztl give {0} {1}", item, count));
        co_await WaitFor([=] { return Bag().CountInBag(item) >= count; }, 8, Format("test eşyası {0}", item));
    }
    UI::ZelkZtlUi& window = *Ui().Ztl;
    window.Toggle();
    co_await Seconds(0.5);
    Check(window.Open() && window.Tab == window.TabRefine, Format("pencere Arıtma sekmesiyle açıldı ({0})", window.Tab));
    co_await Refine();
    co_await Seal();
    window.Toggle();
    co_await Seconds(0.5);
    window.Toggle();
    co_await SetCard();
    co_await MakeCrystal();
    window.Toggle();
    const auto& cards = *Modules().ZtlCard;
    const auto& crystals = *Modules().ZtlCrystal;
    // Everything must be back in the bag before the last cleaning, which counts and deletes by
    // what the bag holds. An item still lying in a slot would be missed.
    co_await WaitFor([&] { return !cards.Main() && crystals.PanelCount() == 0; }, 5, "Kapat → yuvalar çantaya");
    co_await clean();
}

Routine ZelkM4AutoTest::Refine()
{
    UI::ZelkZtlUi& window = *Ui().Ztl;
    Ztl::ZelkZtl& forge = *Modules().Ztl;
    window.Put(Bag().FirstInBag(Helm));
    co_await WaitFor([&] { return forge.RefineMain() != nullptr; }, 6, "arıtma ana yuva");
    // One gem at a time: each has to arrive in its slot before the next is taken from the bag, as
    // FirstInBag might otherwise give the same stack again.
    for (int32_t i = 0; i < forge.GemSlots; i++) {
        window.Put(Bag().FirstInBag(Gem));
        co_await WaitFor([&] { return forge.RefineGem(i) != nullptr; }, 6, Format("arıtma taşı {0}", i + 1));
    }
    window.Redraw();
    // Read before the press, as it describes the refining that is still to come.
    const std::string preview = window.PreviewText();
    Press(window.Win, "Arıt");
    co_await WaitFor([&] { return forge.RefineLevelOf(forge.RefineMain()) == 1; }, 6,
                     "Arıt → arıtma 1");    // such gems never fail
    // Success leaves LastResult empty, so any text there fails the check.
    Check(window.LastResult.empty(), Format("Arıt (önizleme '{0}'): başarının metni yok", Short(preview)));
    co_await Shot("ztl_aritma");
    Try(forge.CloseRefineDialog());
    // The helmet has to be in the bag again, because Identify and Seal fetch it from there.
    co_await WaitFor([&] { return !forge.RefineMain() && Bag().CountInBag(Helm) > 0; }, 6, "arıtma yuvası çantaya");
}

/// Nothing else can be sealed.
Routine ZelkM4AutoTest::Identify()
{
    UI::ZelkZtlUi& window = *Ui().Ztl;
    const Repair::ZelkRepair& repair = *Modules().Repair;
    window.ShowTab(window.TabCheckup);
    co_await Frames(1);
    window.Put(Bag().FirstInBag(Helm));
    co_await WaitFor([&] { return repair.InCheckup() != nullptr; }, 6, "tanımlama yuvası");
    Press(window.Win, "Tanımla");
    // The slot is asked for null at each look, as it needn't stay filled while the answer is
    // awaited.
    co_await WaitFor([&] { return repair.InCheckup() && repair.InCheckup()->IsIdentified(); }, 6, "Tanımla → etkileri belli");
}

Routine ZelkM4AutoTest::Seal()
{
    UI::ZelkZtlUi& window = *Ui().Ztl;
    Ztl::ZelkZtl& forge = *Modules().Ztl;
    // Works on the same helmet, and so has to come before it is put into the sealing slot.
    co_await Identify();
    window.ShowTab(window.TabCompound);
    co_await Frames(1);
    window.Put(Bag().FirstInBag(Helm));
    co_await WaitFor([&] { return forge.CompoundMain() != nullptr; }, 6, "dönüştürme ana yuva");
    window.Put(Bag().FirstInBag(SealStone));
    co_await WaitFor([&] { return !forge.CompoundStones().empty(); }, 6, "dönüştürme taşları");
    window.Redraw();
    const std::string preview = window.PreviewText();
    Press(window.Win, "Dönüştür");
    // A colour or a number of rounds above zero will do, so the wait isn't tied to one particular
    // outcome. Which one it was goes into the report.
    const auto isSealed = [&] { return forge.ColorOf(forge.CompoundMain()) > 0 || forge.RoundsOf(forge.CompoundMain()) > 0; };
    co_await WaitFor(isSealed, 6, "dönüştürme sonucu");
    Step(Format("Dönüştür (önizleme '{0}') → '{1}', renk {2}", Short(preview), window.LastResult,
                forge.ColorOf(forge.CompoundMain())));
    co_await Shot("ztl_donusturme");
    Try(forge.CloseCompoundDialog());
    co_await WaitFor([&] { return !forge.CompoundMain(); }, 6, "dönüştürme yuvası çantaya");
}

Routine ZelkM4AutoTest::SetCard()
{
    UI::ZelkZtlUi& window = *Ui().Ztl;
    const Ztl::ZelkZtlCard& cards = *Modules().ZtlCard;
    window.ShowTab(CardTab);
    co_await Seconds(0.5);
    window.Put(Bag().FirstInBag(Ring));
    co_await WaitFor([&] { return cards.Main() != nullptr; }, 6, "yüzük ana yuvada");
    // Holes are numbered from 1, so the next one to drill is one past those there are: hole 1 on a
    // ring without any.
    window.SelectHole(cards.HolesOf(cards.Main()) + 1);
    window.Redraw();
    Check(Contains(window.PreviewText(), "Delik aç"), "önizleme '" + Short(window.PreviewText()) + "'");
    Press(window.Win, "Delik aç");
    co_await WaitFor([&] { return cards.HolesOf(cards.Main()) > 0; }, 6, "delik açıldı");
    window.Put(Bag().FirstInBag(Card));
    // The card has to lie ready for hole 1 first. Only then are the preview and the button
    // expected to offer setting instead of drilling.
    co_await WaitFor([&] { return cards.PendingCard(1) != nullptr; }, 6, "kart (65,1)");
    window.Redraw();
    Check(Contains(window.PreviewText(), "Kak"), "kak önizleme: '" + Short(window.PreviewText()) + "'");
    Press(window.Win, "Kak");
    co_await WaitFor([&] { return cards.HoleFilled(cards.Main(), 1); }, 6, "kart kakıldı");
    co_await Frames(1);
    window.Redraw();
    // The text must begin with hole 1, and that hole must not be marked as empty. The first test
    // alone would also pass for a hole without a card.
    Check(window.HolesText.starts_with("1:") && !window.HolesText.starts_with("1:boş"),
          Format("delikler: '{0}'; sonuç '{1}'", Short(window.HolesText), window.LastResult));
    co_await Shot("ztl_kart");
}

Routine ZelkM4AutoTest::MakeCrystal()
{
    constexpr int32_t materials = 3;
    UI::ZelkZtlUi& window = *Ui().Ztl;
    const Ztl::ZelkZtlCrystal& crystals = *Modules().ZtlCrystal;
    window.ShowTab(CrystalTab);
    window.SetCrystalMode(/*up*/ false);
    co_await Frames(1);
    for (int32_t i = 0; i < materials; i++) {
        window.Put(Bag().FirstInBag(Gem));
        co_await WaitFor([&] { return crystals.Cell(i) != nullptr; }, 6, Format("malzeme {0}", i + 1));
    }
    window.Redraw();
    // The right word isn't enough: a preview that carries this colour tag is turned down.
    Check(Contains(window.PreviewText(), "Birleştir") && !Contains(window.PreviewText(), "color=#E07060"),
          "birleştir önizleme: '" + Short(window.PreviewText()) + "'");
    Press(window.Win, "Birleştir");
    co_await WaitFor([&] { return crystals.ProductItem() != nullptr; }, 6, "ürün (60,4)");
    const ItemPtr product = crystals.ProductItem();
    // The product is tested for null once more, because the wait may end without one. The name in
    // the message is guarded in the same way.
    Check(product && product->ExcelId == BetterGem,
          Format("Birleştir → {0}; '{1}'", product ? product->Name() : "yok", window.LastResult));
    co_await Shot("ztl_kristal");
}

}
