/*
 * Builds a small window with a running demo on the left and a heading, a text and two buttons on
 * the right. Show fills in the text, opens the window and starts the demo from its beginning. The
 * stage is stopped through the window's own Toggled event, so Close only has to close the window.
 */
#include "UI/Guide/ZelkW5GuideIntro.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Guide/ZelkGuideContent.h"
#include "UI/Guide/ZelkW5GuideStage.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using ZelkUiText::T;
using ZelkW5Pieces::Caption;

Ref<ZelkW5GuideIntro> ZelkW5GuideIntro::Build(const Ref<ZelkW5GuideUi>& u)
{
    const Ref<ZelkW5Window> win = ZelkW5Window::Create(u->Scaled, "W5RehberTanitim", "W5.REHBER.INTRO_TITLE", Size);
    win->escCloses = true;
    win->DockAt(ZelkW5Window::Dock::Single);
    win->Rect()->SetPosition({0, -120});
    const Ref<ZelkW5GuideIntro> intro = win->Rect()->Add<ZelkW5GuideIntro>();
    intro->Win = win;
    // Hands over a plain pointer; the component sits on the window's own box, so the two belong
    // together.
    win->Toggled.Subscribe<&ZelkW5GuideIntro::OnToggled>(&*intro);

    // The width is 620 - 32 = 588. The stage takes 230 of it, and after a gap of 16 the right
    // column starts at 246.
    const float w = Size.X - 32, h = Size.Y - Th().windowHeaderH - 24;
    intro->Stage = ZelkW5GuideStage::Build(TL("Sahne", win->Body, 0, 0, 230, h - 48), 230, h - 48, /*compact*/ true);
    Img(TL("Simge", win->Body, 246, 0, 44, 44), TalvorTexts::Art("ikon_rehber"))->SetKeepsAspect(true);
    const Ref<Label> heading =
        Caption(win->Body, "Baslik", {298, 4, w - 298, 36}, T("W5.REHBER.INTRO_HEAD"), {.size = 20, .color = Th().goldHi});
    Title(heading, 20, Th().goldHi, 2)->SetAutoSize(14, 20);
    intro->_text =
        Caption(win->Body, "Yazi", {246, 50, w - 246, h - 98}, "", {.size = 15, .color = Th().txt, .align = Align::TopLeft});
    intro->_text->SetLineSpacing(4);
    Wrap(intro->_text, true);

    using Kind = ZelkW5Button::Kind;
    const auto open = ZelkW5Button::Create(
        win->Body, "RehberiAc", T("W5.REHBER.INTRO_OPEN"), Kind::Primary, [u] { u->Open("rehber"); }, 160, 34);
    // The buttons are laid out from the right by their actual widths: at 160 and 110, the first
    // starts at 428 and the second at 428 - 12 - 110 = 306.
    const float openX = w - open->Rect()->Width();
    PlaceTL(open->Rect(), openX, h - 38);
    const auto close =
        ZelkW5Button::Create(win->Body, "Kapat", T("W5.REHBER.INTRO_CLOSE"), Kind::Ghost, [intro] { intro->Close(); }, 110, 34);
    PlaceTL(close->Rect(), openX - 12 - close->Rect()->Width(), h - 38);
    return intro;
}

void ZelkW5GuideIntro::Show()
{
    // Build leaves the text empty; it is looked up on each showing.
    _text->SetText(ZelkGuideContent::Rich(T("W5.REHBER.INTRO_BODY")));
    Win->Open();
    // Play also enables the stage again after a Stop, and the restart takes it back to step 0 even
    // if this demo is still loaded.
    Stage->Play("rehber", "", {}, /*restart*/ true);
}

void ZelkW5GuideIntro::Close()
{
    if (IsShown())
        Win->Close();
}

bool ZelkW5GuideIntro::IsShown() const { return Win->IsShown(); }

std::string ZelkW5GuideIntro::Text0() const { return _text->Text(); }

void ZelkW5GuideIntro::OnToggled(bool open)
{
    if (!open)
        Stage->Stop();
}

}
