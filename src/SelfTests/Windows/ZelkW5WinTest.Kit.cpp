/*
 * Tests how windows that lie over each other share out Escape and clicks, and how a list keeps its
 * rows. W5KitChecks piles up a question, the bag, the chat line and a popup, then takes them away
 * press by press, so each step relies on what the one before left open. EscapeOrder does the same
 * with a message box over a talk. The callbacks set a flag called said, which must stay false:
 * Escape has to close a question without giving an answer. CheckListPool needs no other window
 * than the host.
 */
#include "SelfTests/Windows/ZelkW5WinTest.h"

#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "SelfTests/EscWinner.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5List.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkMsgBallUi;
using UI::ZelkW5Modal;
using UI::ZelkW5Popup;
using UI::ZelkW5Windows;
using UI::ZelkNoticeOut::T;
namespace Esc = UI::ZelkW5Esc;

/// A question lies over all windows and keeps clicks from the world. Escape closes one thing a press, the topmost first.
Routine ZelkW5WinTest::W5KitChecks()
{
    const Ref<ZelkW5Windows> host = ZelkW5Windows::Instance;
    UI::ZelkBagUi& bag = *Ui().Items;
    // Ends when no box is left, or when one refuses to be cancelled. Without that second
    // condition, a box that Escape can't close would hold the test here for good.
    while (ZelkMsgBallUi::ModalOpen() && ZelkMsgBallUi::EscCancel())    // the server may have asked something
        co_await Frames(1);
    Step(Format("açık sunucu kutusu kapatıldı (9507 vb.), modal: {0}", ZelkMsgBallUi::ModalOpen()));
    const auto blocks = [=](const Ref<Box>& box) { return std::ranges::count(host->HitPanels(), box) > 0; };
    // Both callbacks write to this local by reference, so the question must be gone before the
    // routine ends. One flag is enough, as neither answer may be reported at any point.
    bool said = false;
    ZelkW5Modal::Show(host->Scaled, {.message = UI::Markup::Plain("W5 kütüphane sınaması"),
                                     .okText = T(2087),
                                     .cancelText = T(2088),
                                     .onOk = [&](const std::string&) { said = true; },
                                     .onCancel = [&] { said = true; },
                                     .okEnabled = false});
    const Ref<ZelkW5Modal> question = ZelkW5Modal::Current;
    co_await Frames(1);
    // The bag is opened after the question on purpose: by order of opening it would come in front,
    // so the question must win by its own sorting order.
    bag.OpenBag();
    co_await Seconds(0.3f);
    const Ref<UI::Canvas> above = question->MyNode().FindAbove<UI::Canvas>();
    const Ref<UI::Canvas> below = Win<UI::ZelkW5BagWin>()->Win->MyNode().FindAbove<UI::Canvas>();
    Check(above->OverridesSorting() && above->SortingOrder() > below->SortingOrder(),
          Format("modal üst katmanda (sıra {0}), sonra açılan pencere örtmüyor", above->SortingOrder()));
    Check(blocks(Box::Of(question->MyNode())), "modal karartması dünya tıkını engelliyor (HitPanels)");
    // Answers yes while okEnabled is false. The question must ignore it, so the same object is
    // still the current one a frame later.
    question->Finish(true);
    co_await Frames(1);
    Check(ZelkW5Modal::Current == question && !said, "gri «Evet»: Tamam/Enter yok sayılıyor (geri çağrı yok)");

    // The chat line is opened over the question and must take the next press for itself.
    Ui().Chat->Open();
    co_await Frames(1);
    Check(Esc::PressForTest() && !Ui().Chat->Typing() && ZelkW5Modal::Current == question,
          "sohbet yazarken ESC: yalnız yazma iptal, modal açık");
    // There is no wait between the press and the other conditions, because EscUsedThisFrame speaks
    // of the current frame alone. The press has to stand first in the condition, as the rest
    // describes its effect.
    Check(Esc::PressForTest() && UI::ZelkSystemMenuUi::EscUsedThisFrame() && !ZelkW5Modal::IsOpen() && !said && bag.BagOpen(),
          "ESC: yalnız modal kapandı (geri çağrısız), çanta açık, sistem menüsü açılmaz (tüketildi)");
    ZelkW5Popup::Show(host->Scaled, Win<UI::ZelkW5BagWin>()->Win->Rect(), {{"A", {}}, {"B", {}}});
    Check(ZelkW5Popup::Current && blocks(Box::Of(ZelkW5Popup::Current->MyNode())), "popup açık, dünya tıkını engelliyor");
    Check(Esc::PressForTest() && !ZelkW5Popup::Current && bag.BagOpen(), "ESC: yalnız popup kapandı");
    // The press is stored before the check. The order in which arguments are evaluated is not
    // fixed, so a press inside the call could come after EscWinner had built its text from the
    // press before.
    const bool isTaken = Esc::PressForTest();
    Check(isTaken && Esc::LastWinner() == Esc::Owner(Ui().Items),
          "ikinci ESC: en son açılan pencere (çanta/karakter) alıyor (" + EscWinner() + ")");
    co_await Frames(1);
    CheckListPool();
    co_await Frames(1);
}

/// Rows of a list are used again when it shrinks and grows.
void ZelkW5WinTest::CheckListPool()
{
    // The list shrinks from five to three and then grows to six, past its first size. The first
    // five boxes must be the very same objects as before, and only the sixth may be new.
    constexpr int few = 3, some = 5, more = 6;
    const Ref<Box> box = UI::ZelkW5Ui::TL("KitSinama", ZelkW5Windows::Instance->Scaled, 0, 0, 200, 200);
    const Ref<UI::ZelkW5List> list = UI::ZelkW5List::Create(box);
    list->Bind = [](UI::ZelkW5List::Row& row, int index) { row.text->SetText("satır " + std::to_string(index)); };
    const auto rows = [&] {
        std::vector<Ref<Box>> found;
        for (int i = 0; i < some; i++)
            found.push_back(list->Rows().at(size_t(i)).rect);
        return found;
    };
    list->SetCount(some);
    const std::vector<Ref<Box>> before = rows();
    list->SetCount(few);
    list->SetCount(more);
    // The test for null is needed because two lists of empty references would compare equal as
    // well.
    Check(list->Rows().size() == more && rows() == before
              && std::ranges::all_of(before, [](const auto& row) { return bool(row); }),
          "havuzlu liste: satırlar yeniden kullanılıyor, yok edilmiyor");
    box->MyNode().Destroy();
}

/// A question over a talk: the first press ends the question alone, the second the talk.
Routine ZelkW5WinTest::EscapeOrder()
{
    const Ref<UI::ZelkDialogWindow> talk = Ui().Dialog;
    bool said = false;
    talk->ShowPreview("ESC", "ESC sırası", {"—"}, false);
    co_await Frames(2);
    ZelkMsgBallUi::Ask("ESC?", [&] { said = true; }, "test", "esc:TUR3-P1-1");
    co_await Frames(2);
    // Noted before the press, because afterwards a box that never opened looks the same as one
    // that was closed.
    const bool areOpen = ZelkMsgBallUi::ModalOpen() && talk->IsOpen();
    const bool first = UI::ZelkW5EscOrder::PressForTest();
    co_await Frames(1);
    Check(areOpen && first && talk->IsOpen() && !ZelkMsgBallUi::ModalOpen() && !said,
          "ESC 1: yalnız ileti kutusu kapandı, NPC diyaloğu açık, «Evet» çalışmadı (kazanan " + EscWinner() + ")");
    const bool second = UI::ZelkW5EscOrder::PressForTest();
    co_await Frames(1);
    Check(second && !talk->IsOpen() && !said, "ESC 2: NPC diyaloğu kapandı (kazanan " + EscWinner() + ")");
    // Clears the talk away if the second press failed, so that it does not stay over the windows
    // of later tests.
    if (talk->IsOpen())
        talk->HidePreview();
}

}
