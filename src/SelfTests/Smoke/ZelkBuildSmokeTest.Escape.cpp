/*
 * Checks the ESC menu by giving a press to the window layers first and to the system menu if no
 * layer took it. A round opens the menu, closes it with a second press, then opens it by Toggle
 * and closes it with the back button. The legacy menu still holds an open state of its own while
 * its window stays hidden and the W5 menu does the showing, so both are watched together.
 */
#include "SelfTests/Smoke/ZelkBuildSmokeTest.h"

#include "SelfTests/EscWinner.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using UI::ZelkW5SystemMenuUi;
namespace Esc = UI::ZelkW5Esc;

/// The way of the real key: the layers first, then the system menu.
ZelkBuildSmokeTest::EscPress ZelkBuildSmokeTest::PressEsc()
{
    const bool took = UI::ZelkW5EscOrder::PressForTest();
    // The short-circuit keeps the fall-through from running after a layer has taken the press, so
    // Took and Fell are never both true.
    return {took, !took && Ui().SystemMenu && Ui().SystemMenu->EscFallThrough()};
}

// Writes passed at the very end; a return before that leaves the caller's value, so the caller has
// to set it beforehand.
Routine ZelkBuildSmokeTest::EscMenuRound(bool* passed)
{
    const auto legacy = Ui().SystemMenu;
    const auto menu = ZelkW5SystemMenuUi::Instance;
    if (!legacy)
        co_return Fail("ESC menüsü: sistem menüsü yok");
    if (!menu || !legacy->SkinShow)
        co_return Fail("ESC menüsü: W5 sistem menüsü (ZelkW5SystemMenuUi) kurulmadı");
    const auto close = [&] {
        if (legacy->Open())
            legacy->Toggle();
    };
    const auto isClosed = [&] { return !menu->Open() && !legacy->Open(); };
    close();
    co_await NextFrame();

    int32_t presses = 0;
    co_await EscUntilMenu(&presses);
    const bool opened = menu->Open() && legacy->Open() && !legacy->Win->MyNode().Active() && !Ui().OpenPanels().empty();
    Check(opened, Format("ESC menüsü: ESC {0} → W5 sistem menüsü açıldı, eski panel gizli (düğme {1}, başlık '{2}', saat '{3}')",
                         presses, menu->Buttons.size(), menu->TitleText(), menu->ClockText()));
    if (!opened)
        co_return close();

    std::vector<std::string> texts;
    for (const std::string& text : menu->PlayerTexts())
        if (!text.empty())
            texts.push_back(Short(text));
    Check(!menu->Buttons.empty() && !texts.empty(),
          Format("ESC menüsü: {0} düğme, oyuncu bilgisi: {1}", menu->Buttons.size(), Base::Join(texts, " | ")));
    co_await Engine::Seconds(0.4);
    co_await Shot("build_pencere_esc.png");

    const EscPress second = PressEsc();
    co_await Frames(2);
    const bool closed = second.Took && !second.Fell && isClosed();
    Check(closed, "ESC menüsü: ikinci ESC → kapandı (katman " + EscWinner() + ")");

    // Toggle flips the state, so it opens the menu here just because the second ESC has closed it.
    legacy->Toggle();
    co_await NextFrame();
    const bool viaToggle = menu->Open();
    menu->ClickBack();
    co_await Frames(2);
    Check(viaToggle && isClosed(),
          Format("ESC menüsü: Toggle (radar/kısayol) {0}, «Geri» kapattı", viaToggle ? "açtı" : "AÇMADI"));
    close();
    *passed = closed && viaToggle && !menu->Open();
}

/// The first presses may go to what earlier steps have left open.
Routine ZelkBuildSmokeTest::EscUntilMenu(int32_t* presses)
{
    constexpr int32_t mostWindows = 8, mostOthers = 3;
    const auto menu = ZelkW5SystemMenuUi::Instance;
    // Closing leftover windows has a budget of its own: 8 windows and 3 other presses, with the
    // press that opens the menu among the latter. Two open windows, for instance, give 3 presses
    // and 2 windows, so 1 counts as other. The counter behind presses has to come in as 0 for that
    // subtraction to hold.
    for (int32_t windows = 0; !menu->Open() && windows < mostWindows && *presses - windows < mostOthers;) {
        ++*presses;
        const EscPress press = PressEsc();
        Engine::Object* const winner = press.Took ? Esc::LastWinner().Object() : nullptr;
        if (const auto* const window = dynamic_cast<UI::ZelkW5Window*>(winner)) {
            windows++;
            Step(Format("ESC {0}: açık W5 penceresi kapandı ({1})", *presses, window->MyNode().Name));
        } else if (auto* const bag = dynamic_cast<UI::ZelkBagUi*>(winner)) {
            bag->CloseAll();    // it watches the real key itself
            Step(Format("ESC {0}: çanta katmanı aldı → çanta kapandı (gerçek tuşta ZelkBagUi.Take)", *presses));
        }
        co_await Frames(2);
        if (!menu->Open())
            Step(Format("ESC {0}: menü açılmadı (katman {1})", *presses,
                        press.Took   ? EscWinner()
                        : press.Fell ? "oto-av/hedef"
                                     : "yok"));
    }
}

}
