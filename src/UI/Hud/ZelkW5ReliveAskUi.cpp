/*
 * Shows an offer of revival in a small window and passes the answer to ZelkReliveAsk. The module's
 * Asked signal opens the window; while it is open, Update redraws the text each frame from the
 * module and the clock. The module owns the offer: Redraw shows or hides the window by whether
 * Pending is set, and Ok and Close go through Accept and Decline. Build has to run before the
 * methods that reach into _win.
 */
#include "UI/Hud/ZelkW5ReliveAskUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkReliveAsk.h"
#include "Features/Running.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkW5ReliveUi.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"

namespace Zelk::UI {

using Game::ZelkReliveAsk;
namespace Kit = ZelkW5KitYapi;

namespace {

const UiPart reliveAskPart = OnOwnRoot<ZelkW5ReliveAskUi>("W5Diriltme");

constexpr const char* Dialog = "QX_BeUseReliveDlg";

ZelkReliveAsk* Module() { return Systems::Running<ZelkReliveAsk>(); }

}

ZelkW5ReliveAskUi::ZelkW5ReliveAskUi()
    : _m(&Module,
         [this](ZelkReliveAsk& offers) { return offers.Asked.Subscribe([this](uint32_t, const std::string&) { OnAsked(); }); })
{}

bool ZelkW5ReliveAskUi::ArtLoaded() { return ZelkLayouts::Exists(Dialog); }
bool ZelkW5ReliveAskUi::Ready(const ZelkGameUi&) { return Module() && ArtLoaded(); }

void ZelkW5ReliveAskUi::Build()
{
    constexpr Vec2 size{324, 139}, middle{0.5f, 0.5f};
    _win = Kit::Window(Scaled, Dialog, size, middle, middle);
    if (ZelkMobileHud::Wanted()) {    // there it would cover the choices of the dead, which grow to 1.4 times their size
        // Half of 1.4 W is 0.7 W, so the window's left edge starts 12 units to the right of the
        // enlarged one in the middle.
        ZelkW5Ui::Place(WindowRect(), middle, {0, 0.5f}, {0.7f * ZelkW5ReliveUi::W + 12, -20});
        WindowRect()->SetScale(1.25f);
    }
    // BackRect looks the plate up by this name.
    _win->MyNode().FindChild("W5Plaka")->Name = "PIC_BAK";
    _text = Kit::Label(WindowRect(), "Lable", 16, 16, 292, 69, Align::TopLeft);
    _text->SetWrap(true);
    _text->SetOverflow(Engine::Ui::Overflow::Cut);
    Kit::ButtonRow(WindowRect(), 95,
                   {{"BN_OK", ZelkUiText::T("W5.DIRILT.KABUL"), [this] { Ok(); }, Kit::Primary},
                    {"BN_COLSE", ZelkUiText::T("W5.DIRILT.IPTAL"), [this] { Close(); }}});
    _win->MyNode().SetActive(false);
    KeepDressed();
    // Names the window of the dead as the one to stay above while an offer is open, and nothing at
    // other times.
    ZelkW5Front::KeepAbove(&MyNode(), [this]() -> Ref<Node> {
        return Open() && ZelkW5ReliveUi::Instance ? &ZelkW5ReliveUi::Instance->MyNode() : nullptr;
    });
    Base::Log::Info("[W5-DIRILTME] kuruldu");
}

double ZelkW5ReliveAskUi::Now() { return NowHook ? NowHook() : Systems::ZelkLink::Now(); }
bool ZelkW5ReliveAskUi::Open() const { return _win && _win->MyNode().ActiveSelf(); }
std::string ZelkW5ReliveAskUi::Text() const { return _text ? _text->ShownText() : ""; }
// Needs a built window, unlike Open and Text, which cope with none.
Ref<Box> ZelkW5ReliveAskUi::WindowRect() const { return &_win->Rect(); }
Ref<Box> ZelkW5ReliveAskUi::BackRect() const { return _win->Get("PIC_BAK"); }
std::vector<Ref<Box>> ZelkW5ReliveAskUi::HitPanels() const
{
    return Open() ? std::vector{WindowRect()} : std::vector<Ref<Box>>();
}

std::string ZelkW5ReliveAskUi::ButtonText(std::string_view control) const
{
    const Ref<Box> box = _win->Get(control);
    const Ref<ZelkW5Button> button = box ? box->MyNode().Find<ZelkW5Button>() : nullptr;
    return button ? button->label->ShownText() : "";
}

void ZelkW5ReliveAskUi::OnAsked()
{
    // Shown first, then redrawn: Redraw hides it again if the offer is no longer pending.
    _win->MyNode().SetActive(true);
    ZelkW5Front::RaiseFeature(&MyNode());
    Redraw();
}

void ZelkW5ReliveAskUi::Update()
{
    if (_m.Now() && Open())
        Redraw();
    // Open is asked a second time because Redraw may just have closed the window on an offer that
    // ran out.
    if (!Open())
        Engine::Rest();
}

void ZelkW5ReliveAskUi::Redraw()
{
    // Without the module there is neither text nor offer to go by, so the window is left as it is.
    if (!Module())
        return;
    _text->SetText(Game::ZelkTexts::Format(Module()->TextAt(Now())));
    _win->MyNode().SetActive(Module()->Pending.has_value());
}

void ZelkW5ReliveAskUi::Click(std::string_view name)
{
    if (name == "ok")
        Ok();
    else if (name == "close")
        Close();
}

void ZelkW5ReliveAskUi::Ok()
{
    // Accept has to come first, since Close goes on to call Decline.
    if (Module())
        ZelkNotice::Tell("diriltme", Module()->Accept());
    Close();
}

void ZelkW5ReliveAskUi::Close()
{
    // Tells the module too; hiding the window alone would leave the offer pending, and it is
    // Pending that Redraw goes by.
    if (Module())
        Module()->Decline();
    _win->MyNode().SetActive(false);
}

}
