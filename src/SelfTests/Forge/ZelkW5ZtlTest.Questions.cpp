/*
 * Tests the confirmation box that stands between a click on the card or crystal page and the call
 * to the module. ModuleCalls is read before each step: cancelling must leave it unchanged, and
 * accepting must raise it by exactly one. The card questions all use one laid-out piece of
 * equipment that loses its card and is then removed, so their order matters. The crystal questions
 * lay out a fresh crystal for each question, and the last step closes the forge window while a box
 * is open.
 */
#include "SelfTests/Forge/ZelkW5ZtlTest.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkCrystalParams.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

#include <algorithm>
#include <set>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Items::ItemWholeInfo;
using UI::ZelkW5ZtlUi;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

// Puts value in the place of &001; without a value the place is simply removed. Said(4468, "7")
// thus gives the text with a 7 in it.
std::string Said(uint32_t id, std::string_view value = {})
{
    return ZelkTexts::Format(Base::Replace(ZelkTexts::Get(id), "&001", value)).Shown();
}

}

/// The lowest crystal of these levels that passes; 0: none.
uint32_t ZelkW5ZtlTest::Crystal(int32_t from, int32_t to, const std::function<bool(int32_t id)>& passes)
{
    int32_t found = 0;
    // Both level limits are inclusive. Keeping the smallest id makes the choice independent of the
    // order in which the table is walked, so repeated runs use the same crystal. An empty passes
    // accepts each candidate.
    for (const auto& [id, level] : Ztl::ZelkZtlCrystal::Params().GemLevel)
        if (level >= from && level <= to && (found == 0 || id < found) && (!passes || passes(id)))
            found = id;
    return uint32_t(found);
}

// True if the box is open with this kind and each given line is the start of some displayed line.
// Order and additional lines don't matter, and an empty list tests the kind alone.
bool ZelkW5ZtlTest::Asks(std::string_view kind, std::initializer_list<std::string> lines) const
{
    const auto box = _ui->ConfirmBox();
    return box->Shown() && box->Kind == kind && std::ranges::all_of(lines, [&](const std::string& line) {
               return std::ranges::any_of(box->Lines, [&](const std::string& shown) { return shown.starts_with(line); });
           });
}

/// What is asked before an enchantment costs something.
Routine ZelkW5ZtlTest::CardQuestions()
{
    const auto box = _ui->ConfirmBox();
    const auto& rules = Ztl::ZelkZtlCard::Params();
    const auto lines = [&box] { return Base::Join(box->Lines, " | "); };
    // Clicks a hole and waits a frame, so the box can be examined straight afterwards.
    const auto hole = [this](int32_t number) -> Routine {
        _ui->ClickHole(number);
        co_await Frames(1);
    };
    co_await GoTo(CardPage);
    Check(!box->Shown(), "onay penceresi kuruldu, kapalı");
    Check(_ui->HoleCaption(1) == UI::ZelkW5Ui::Up(UI::ZelkUiText::T("W5.ZTL.SOCKET")),
          "delik düğmesi W5 yazısı «Soket Aç» (resim EQUIPCARD_STILETTOTEXT_BK): " + _ui->HoleCaption(1));
    // The order matters: ending on false leaves the blessing off for the questions that follow.
    for (const bool bless : {true, false}) {
        _legacy->Bless = bless;
        _ui->Redraw();
        Check(_ui->BlessBoxTicked() == bless && _ui->BlessBoxSprite().ends_with(bless ? "_checked" : "_unchecked"),
              (bless ? "kutsama kutusu açık: işaretli kutu (" : "kutsama kutusu kapalı: boş kutu (") + _ui->BlessBoxSprite()
                  + ")");
    }
    const auto withHoles = [](ItemWholeInfo& what) {
        what.CardHoleCount = 2;
        what.CardHoleIndex[0] = 1;
        what.Gems.emplace_back();
        what.Gems.back().HoleIndex = 1;
        what.Gems.back().ExcelId = SoulStone;
    };
    const auto main = Lay(_equipment, CardPanel, 0, 1, withHoles);
    const auto waiting = Lay(SoulStone, CardPanel, 2);
    // Puts 7 of the cost item into the bag; the socket question must report that amount as owned.
    Lay(uint32_t(rules.StilettoCostItemId), Items::ZelkPanels::Bag, 5, 7);
    co_await Drawn();

    int32_t calls = _ui->ModuleCalls;
    co_await hole(3);
    // Two holes are open already, so hole 3 is the next one, and the price expected is the one for
    // the third hole.
    const std::string stones = std::to_string(rules.StilettoItemNum(3));
    Check(Asks("delik", {Said(4186, stones), Said(92208), Said(4467, stones), Said(4468, "7")}) && box->IconAt(0),
          "«Soket Aç» → L.51 onayı: " + lines());
    co_await Shot("onay_soket");
    // The cancel button lies outside the forge window, so a click there would land in the world if
    // the box didn't count as UI.
    const Vec2 cancel = Judges::ScreenRect(box->CancelRect()).Center();
    Check(client->ui->IsOverUi(cancel) && !Judges::ScreenRect(_ui->WindowRect()).Contains(cancel),
          Format("onay açıkken İPTAL noktası ({0:0},{1:0}) sandık dışında ve dünyaya tıklama engelli", cancel.X, cancel.Y));
    co_await Hands::Click(box->CancelRect());
    co_await Frames(1);
    Check(!box->Shown() && _ui->ModuleCalls == calls, "İptal → kapandı, modüle bir şey gitmedi");
    // Cancelling has closed the box, so the question must be raised again before it can be
    // accepted.
    co_await hole(3);
    box->ClickOk();
    co_await Frames(1);
    Check(!box->Shown() && _ui->ModuleCalls == calls + 1 && box->OkCount > 0, "Tamam → kapandı, modül bir kez çağrıldı");

    calls = _ui->ModuleCalls;
    co_await hole(1);
    Check(Asks("sokme", {Said(4187), Said(92775)}), "«Kaldır» → L.71 onayı: " + lines());
    co_await Shot("onay_kaldir");
    Check(UI::ZelkW5EscOrder::TopModalOpen(), "kutu açıkken TopModalOpen (çanta ESC'yi almaz)");
    const auto bag = client->ui->Items;
    bag->OpenBag();
    co_await Frames(1);
    // The key press comes first in the && chain, so the other conditions see the state right after
    // it, with no frame in between. Only the box may close; the forge window and the bag have to
    // stay open.
    Check(UI::ZelkW5Esc::PressForTest() && !box->Shown() && _ui->Open() && bag->BagOpen() && _ui->ModuleCalls == calls,
          "ESC → yalnız onay kutusu kapandı (sandık açık, aynı karede çanta ESC'si tutuldu, gönderim yok)");
    co_await hole(2);
    // Ends at "LV:" because Asks compares the start of a line, which leaves the level behind it
    // open.
    const std::string card = ZelkTexts::Format(Items::ZelkItemDb::Name(SoulStone)).Shown() + " LV:";
    // 100 copper make a silver and 100 silver a gold, so gold is 10000. A price of 12345 is split
    // into 1 gold and 12345 % 10000 / 100 = 23 silver; the remaining copper is not part of the
    // question.
    constexpr int64_t silver = 100, gold = 100 * silver;
    const auto* const row = rules.Row(SoulStone);
    // Without a row for the card the price is 0, and the check on price > 0 below then fails.
    const int64_t price = row ? row->Cost() : 0;
    const std::string question =
        ZelkTexts::Format(ZelkTexts::Get(4185), {std::to_string(price / gold), std::to_string(price % gold / silver)}).Shown();
    Check(price > 0 && Asks("kakma", {Said(4458), card, question}), "«Yerleştir» → L.61 onayı: " + lines());
    co_await Shot("onay_yerlestir");
    box->Hide();

    _ui->ClickHoleUp(1);
    co_await Frames(1);
    Check(Asks("yukselt", {Said(92217), card}), "«Yükselt» → L.81-L.83 onayı: " + lines());
    co_await Shot("onay_yukselt");
    calls = _ui->ModuleCalls;
    box->ClickOk();
    co_await Frames(1);
    // Unlike the socket question, this box stays open after it is accepted, to wait for the
    // result. Until that comes, a second click must not reach the module again.
    Check(box->Shown() && _ui->ModuleCalls == calls + 1, "yükseltme onayı: Tamam → modül bir kez, pencere açık kaldı (L.15)");
    box->ClickOk();
    Check(_ui->ModuleCalls == calls + 1, "yanıt gelmeden ikinci Tamam → gönderim yok");
    // Collects the font sizes of the content labels in a set, where equal sizes merge; one entry
    // left means one size throughout.
    std::set<float> sizes;
    for (const auto& label : box->MyNode().All<Engine::Ui::Label>())
        if (label->MyNode().Name == "Yazi" && label->MyNode().Parent() && label->MyNode().Parent()->Name == "Icerik")
            sizes.insert(label->Style().Size);
    Check(sizes.size() == 1, "onayda tek yazı boyutu (" + List(sizes, ",") + ")");
    const int32_t rebuilds = box->Rebuilds;
    co_await Engine::Seconds(0.8);
    Check(box->Rebuilds == rebuilds,
          Format("açık kalan onay, içerik değişmeyince yeniden kurulmuyor ({0})", box->Rebuilds - rebuilds));
    _legacy->Bless = true;
    // The argument is the number of blessings left after an upgrade. With blessing switched on, 2
    // keeps the box open for another try and 0 closes it.
    _ui->TestCardUpResult(2);
    co_await Frames(1);
    Check(box->Shown(), "13906 {4}, kutsama hakkı 2 kaldı → yükseltme onayı açık kaldı");
    _ui->TestCardUpResult(0);
    co_await Frames(1);
    Check(!box->Shown(), "13906 {4}, kutsama hakkı 0 → yükseltme onayı kapandı (L.103)");
    _legacy->Bless = false;
    box->Hide();

    // Hole 2 is still open but no card is waiting any more, so the click must raise neither a
    // question nor a module call.
    _items.Take(waiting->Erid);
    co_await Drawn();
    calls = _ui->ModuleCalls;
    co_await hole(2);
    Check(!box->Shown() && _ui->ModuleCalls == calls, "kartsız açık delik → onay yok (66492 uyarısı)");
    _items.Take(main->Erid);
    co_await Drawn();
    co_await hole(1);
    // The empty list means that only the kind is compared. The question appears even without
    // equipment.
    Check(Asks("delik", {}), "ekipman yokken «Soket Aç» → L.51 onayı açıldı (Tamam'da modül 15773)");
    box->Hide();
    _items.TakeAll();
}

/// Raising a crystal, and putting it into equipment.
Routine ZelkW5ZtlTest::CrystalQuestions()
{
    const auto box = _ui->ConfirmBox();
    const auto lines = [&box] { return Base::Join(box->Lines, " | "); };
    // Clears all items first, so each question is about this one crystal, and waits for the redraw
    // before clicking.
    const auto ask = [this](uint32_t crystal, bool enchants) -> Routine {
        _items.TakeAll();
        Lay(crystal, CrystalPanel, ProductCell);
        co_await Drawn();
        _ui->ClickCrystal(enchants);
        co_await Frames(1);
    };
    co_await GoTo(CrystalPage);
    struct Action {
        bool Enchants;
        int32_t From;
        std::string_view Kind, Name, Picture;
        uint32_t Title, Cost;
    };
    for (const Action& action : {Action{false, 5, "kristal_yukselt", "Yükselt", "onay_kristal_yukselt", 92240, 82666},
                                 Action{true, 10, "kristal_buyule", "Büyüle", "onay_buyule", 92242, 82674}}) {
        // Not every data set has a suitable crystal. 0 means none was found, and the case is then
        // reported as skipped, not failed.
        const uint32_t crystal = Crystal(action.From, 19);
        if (crystal == 0) {
            Skip(Format("{0} onayı", action.Name), Format("sv ≥ {0} kristal verisi yok", action.From));
            continue;
        }
        int32_t calls = _ui->ModuleCalls;
        co_await ask(crystal, action.Enchants);
        const std::string needed = Said(4467);    // so many of something
        // Only the first word of the amount text is compared, because the numbers behind it depend
        // on the crystal. If there is no space, find returns npos and substr keeps the whole text.
        Check(Asks(action.Kind, {Said(action.Title), Said(action.Cost), needed.substr(0, needed.find(' '))}),
              Format("«{0}» → X.16-X.25 onayı: {1}", action.Name, lines()));
        co_await Shot(std::string(action.Picture));
        box->Cancel();
        co_await Frames(1);
        Check(!box->Shown() && _ui->ModuleCalls == calls, "İptal → gönderim yok");
        co_await ask(crystal, action.Enchants);
        box->ClickOk();
        co_await Frames(1);
        Check(box->Shown() && _ui->ModuleCalls == calls + 1, "Tamam → modül bir kez, pencere açık kaldı (X.24)");
        box->Hide();
    }
    const auto& rules = Ztl::ZelkZtlCrystal::Params();
    // Looks for a crystal that has no row in the upgrade list, to reach the limit message. The
    // value 0 for none found also serves as the false branch.
    if (const uint32_t crystal = Crystal(5, 19, [&](int32_t id) { return !rules.FindUpdate(id); })) {
        co_await ask(crystal, false);
        Check(Asks("kristal_yukselt", {Said(82665, ZelkTexts::Get(92241))}),
              Format("yükseltme listesinde satırı olmayan kristal {0} → 92241 (:2144-2145): {1}", crystal, lines()));
        co_await Shot("onay_kristal_yukselt_sinir");
        box->Hide();
    } else
        Skip("92241 adımı", "yükseltme listesinde satırı olmayan sv 5-19 kristal yok");
    if (const uint32_t crystal = Crystal(10, 19, [&](int32_t id) { return !rules.FindZhuLing(id); })) {
        co_await ask(crystal, true);
        // A missing enchantment row must show the zero chance word and not the limit message that
        // the upgrade uses, so the absence of 92241 is checked as well.
        Check(Asks("kristal_buyule", {Said(82665, ZelkTexts::Get(81332))}) && !Base::Contains(lines(), Said(92241)),
              Format("büyüleme tablosunda satırı olmayan kristal {0} → oran 0 sözcüğü, 92241 yok (:2373-2374 yorum satırı): {1}",
                     crystal, lines()));
        box->Hide();
    } else
        Skip("oran 0 sözcüğü", "büyüleme tablosunda satırı olmayan sv 10-19 kristal yok");
    if (const uint32_t crystal = Crystal(1, 4)) {
        co_await ask(crystal, false);
        Check(!box->Shown(), "sv < 5 kristal → onay yok (81321)");
    } else
        Skip("sv < 5 kristal", "örnek veride yok");
    _items.TakeAll();

    co_await GoTo(CardPage);
    co_await Drawn();
    // No item is needed here, since hole 3 raises its question without equipment.
    _ui->ClickHole(3);
    co_await Frames(1);
    // Remembered before the window closes; otherwise a box that had never opened would pass the
    // check below.
    const bool wasShown = box->Shown();
    _legacy->Toggle();
    co_await Engine::Seconds(0.6);
    Check(wasShown && !box->Shown(), "sandık kapanınca açık onay kutusu İptal olarak kapandı");
    // Opens the window again, so the test leaves it in the state it found it in.
    _legacy->Toggle();
    co_await Engine::Seconds(0.6);
}

}
