/*
 * Closes the PK confirmation box as a player would: it waits for the box, logs its texts and taps
 * the right button through the event system. If the box is still open afterwards, the button's
 * method is called directly, and the log tells which way it went. A box in lock mode is logged and
 * left alone.
 */
#include "SelfTests/ZelkW5PkOnayTest.h"

#include "Base/Text.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "SelfTests/Scenario.h"
#include "UI/Social/ZelkW5PlayerLockUi.h"

namespace Zelk::SelfTests::ZelkW5PkOnayTest {

using Base::Format;
using Engine::NextFrame;
using UI::ZelkW5PlayerLockUi;
namespace Ui = Engine::Ui;

namespace {

std::string Kisa(std::string_view text) { return Scenario::Short(Base::Trim(text), 60); }

/// Goes the way of a finger, and tells where that led.
std::string Tikla(const Engine::Ref<Ui::Box>& rect)
{
    const auto events = Ui::EventSystem::Current();
    if (!rect || !events)
        return rect ? "EventSystem yok" : "düğme yok";
    Ui::PointerEvent tap;
    tap.Position = tap.PressPosition = Scenario::ScreenCentre(*rect);
    // The hit test decides what gets the tap, so a node that covers the button appears in the log
    // by name instead of being clicked through.
    tap.Over = tap.PressedOver = events->TopHit(tap.Position);
    tap.Clicks = 1;
    const auto handler = Ui::FindHandler<Ui::ClickHandler>(tap.Over.Node);
    const std::string way = Format("tık ({0:0},{1:0}) → ışın {2} → işleyici {3}", tap.Position.X, tap.Position.Y,
                                   tap.Over ? tap.Over.Node->Name : "boşluk", handler ? handler->Name : "yok");
    // The click is sent only when its handler is the button's node or lies below it; another
    // handler would set off a different control.
    if (!handler || !(handler.Get() == &rect->MyNode() || handler->IsBelow(rect->MyNode())))
        return way;
    Ui::Send(handler, &Ui::ClickHandler::PointerClicked, tap);
    return way + " (gerçek tık)";
}

}

Engine::Routine Kapat(float sure, std::function<void(const std::string&)> log)
{
    // Calling an empty std::function throws, and the header's default is an empty one.
    if (!log)
        log = [](const std::string&) {};
    const auto isOpen = [] { return ZelkW5PlayerLockUi::Instance && ZelkW5PlayerLockUi::Instance->Open(); };
    co_await Scenario::Await(isOpen, sure);
    if (!isOpen())
        co_return log(Format("PK onay penceresi (Ultra Güvenlik DUYURU) açılmadı ({0:0.#} sn)", sure));

    const auto ui = ZelkW5PlayerLockUi::Instance;
    co_await Scenario::Frames(2);
    Ui::Canvas::UpdateAll();
    log(Format("PK onay penceresi açık: başlık «{0}», alt metin «{1}», kilit kipi {2}, sağ «{3}»", ui->Title(),
               Kisa(ui->LowerText()), ui->LockMode(), ui->RightText()));
    if (ui->LockMode())
        co_return log("PK onay penceresi kilit kipinde (ŞİFRE GİR / ÇIKIŞ) → dokunulmadı");
    std::string nasil = Tikla(ui->RightRect());
    // The state of the window decides on the fallback, not the text that Tikla returned.
    if (ui->Open()) {
        ui->PressRight();
        nasil += " → ışın düğmeye ulaşmadı, YEDEK: PressRight";
    }
    co_await NextFrame();
    log(Format("PK onay penceresi «{0}» ile kapatıldı: {1}; açık {2}", ui->RightText(), nasil, ui->Open()));
}

}
