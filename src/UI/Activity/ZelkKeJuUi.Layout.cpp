/*
 * Builds the boxes of the exam window once: the invitation, the exam itself and the question asked
 * before leaving it. Build makes the quit question last, because it is a child of Win, which
 * BuildExam sets up. The labels for changing texts start empty and the buttons only call handlers;
 * what they show comes later from Redraw and from the exam's events.
 */
#include "UI/Activity/ZelkKeJuUi.h"

#include "Engine/Core/Node.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OldBoxes.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace PanelKit = ZelkPanelWindowKit;
using ZelkUiKit::OptionColor;
using ZelkUiKit::PlacedButton;

namespace {

// Names for bool arguments, so that the calls below can be read.
constexpr bool Wraps = true, WithFrame = true;

}

const UiPart legacyKeJuPart =
    OnCanvas<ZelkKeJuUi>(450, [](ZelkGameUi& ui) { ui.KeJu = ZelkKeJuUi::Build(ui.canvas, ui.client); });

Ref<ZelkKeJuUi> ZelkKeJuUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const auto window = Hold<ZelkKeJuUi>("KeJu", canvas, client);
    window->BuildInvite();
    window->BuildExam();
    window->BuildQuit();
    PanelKit::UseGameFont(&window->MyNode());
    // The quit question is read from its own active flag, which says nothing about Win, so it
    // counts only while the window is open. The exam window itself isn't part of this entry;
    // Update handles Esc for it.
    ZelkW5Esc::Register(
        window, ZelkW5Esc::Modal, [window] { return window->InviteOpen() || (window->Open() && window->QuitConfirmOpen()); },
        [window] {
            // With both open the invitation goes first, and Esc counts as declining it. The quit
            // question then waits for the next press.
            window->InviteOpen() ? window->InviteCancel() : window->_quit->SetActive(false);
            return true;
        });
    ZelkW5OldBoxes::Drawn(*window, window->Title, {window->Win, window->InviteBox, window->_quit});
    return Instance = window;
}

void ZelkKeJuUi::BuildInvite()
{
    // Hangs on the component's own node and not on Win, so an invitation can show while the exam
    // window is closed.
    InviteBox = ZelkW5Ui::R("Davet", Box::Of(MyNode()), Middle, {0, 120}, {340, 130});
    ZelkUiKit::Panel(InviteBox, ZelkUiKit::PanelColor, WithFrame);
    _inviteText = PanelKit::Label(InviteBox, "", 14, Color(), Align::Center, 12, -14, 316, 64, Wraps);
    PlacedButton(InviteBox, "Tamam", {BottomCenter, {-62, 12}, {110, 26}}, [this] { InviteOk(); });
    PlacedButton(InviteBox, "Vazgeç", {BottomCenter, {62, 12}, {110, 26}}, [this] { InviteCancel(); });
    InviteBox->SetActive(false);
}

void ZelkKeJuUi::BuildExam()
{
    UsePanel("SinavPenceresi", Middle, {0, 30}, {560, 480});
    const bool isPhone = ZelkMobileHud::Wanted();
    if (isPhone)
        Win->SetPosition({});
    Title = PanelKit::Label(Win, "KEJU SINAVI", 18, OptionColor, Align::Center, 0, -10, 560, 24);
    const Ref<Button> close = PlacedButton(Win, "X", {{1, 1}, {-8, -8}, {26, 22}}, [this] { CloseClicked(); });
    close->MyNode().FindBelow<Label>(true)->Box().Stretch();    // the usual margins leave no room for the letter
    _qno = PanelKit::Label(Win, "", 14, OptionColor, Align::TopLeft, 16, -42, 260, 20);
    _count = PanelKit::Label(Win, "", 14, {1, 0.85f, 0.4f, 1}, Align::TopRight, 284, -42, 260, 20);
    _question = PanelKit::Label(Win, "", 15, Color(), Align::TopLeft, 16, -68, 528, 60, Wraps);
    const float answerHeight = isPhone ? 36 : 28;
    for (int32_t i = 0; i < std::ssize(_opts); i++) {
        // Even indices go left, odd ones right, and each pair shares a row. Off the phone, D has
        // index 3 and gets x 284 and y -134 - 34 = -168.
        const Vec2 place{i % 2 ? 284.0f : 16.0f, -134 - (answerHeight + 6) * float(i / 2)};
        // The handler and the exam count options from 1, the arrays from 0.
        _opts[i] = PlacedButton(Win, std::string(1, char('A' + i)), {TopLeft, place, {260, answerHeight}},
                                [this, i] { OptionClicked(i + 1); });
        // The button's own label is kept because DrawOptions replaces the bare letter with the
        // whole answer.
        _optText[i] = _opts[i]->MyNode().FindBelow<Label>(true);
        _optText[i]->Box().Stretch(8, 0, 8, 0);
        _optText[i]->SetAlign(Align::MidlineLeft);
        _optText[i]->SetWrap(false);
        _optText[i]->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    }
    _reward = PanelKit::Label(Win, "", 12, {0.62f, 0.84f, 1, 1}, Align::TopLeft, 16, isPhone ? -222 : -240, 528, 36, Wraps);
    const float firstHelp = isPhone ? 258 : 280, helpPitch = isPhone ? 43 : 26, lower = isPhone ? 28 : 0;
    for (int32_t i = 0; i < std::ssize(_helpLbl); i++) {
        // Off the phone the rows start at -280, -306 and -332, and the last ends at -354, just
        // above the refusal at -360. The phone's taller rows end at -383, so lower moves the two
        // labels below them down by 28.
        const float y = -firstHelp - helpPitch * float(i), height = helpPitch - 4;
        _helpLbl[i] = PanelKit::Label(Win, "", 12, Color(), Align::MidlineLeft, 16, y, 450, height);
        // The index must match the Helps table, from which HelpClicked takes the call.
        PlacedButton(Win, "Kullan", {TopLeft, {476, y}, {68, height}, 12}, [this, i] { HelpClicked(i); });
    }
    _helpRet = PanelKit::Label(Win, "", 12, {1, 0.6f, 0.5f, 1}, Align::TopLeft, 16, -360 - lower, 528, 18);
    _totals = PanelKit::Label(Win, "", 13, Color(), Align::TopLeft, 16, -386 - lower, 528, 70, Wraps);
}

void ZelkKeJuUi::BuildQuit()
{
    _quit = ZelkW5Ui::R("CikisOnayi", Win, Middle, {0, -20}, {320, 110});
    ZelkUiKit::Panel(_quit, {0.1f, 0.08f, 0.06f, 0.97f}, WithFrame);
    _quitText = PanelKit::Label(_quit, "", 13, Color(), Align::Center, 10, -12, 300, 50, Wraps);
    PlacedButton(_quit, "Tamam", {BottomCenter, {-55, 10}, {96, 24}}, [this] { QuitOk(); });
    PlacedButton(_quit, "Vazgeç", {BottomCenter, {55, 10}, {96, 24}}, [this] { _quit->SetActive(false); });
    ZelkW5Mobil::GrowMenu(_quit);
    _quit->SetActive(false);
}

}
