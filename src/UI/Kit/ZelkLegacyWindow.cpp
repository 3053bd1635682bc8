/*
 * Keeps a legacy window's state while letting another component draw it. Wear stores the skin's
 * hooks, and Open, ShowWin and HitPanels go through them when they are set; otherwise they use the
 * window's own panel. A derived window first calls UseLayout and Wire, or UsePanel and
 * AddTitleBar, which fill Win and leave it hidden. Update then closes the window when the
 * character is gone and refreshes a visible panel when that is due.
 */
#include "UI/Kit/ZelkLegacyWindow.h"

#include "Engine/Core/Rest.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Hud/HudLook.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Skin.h"

namespace Zelk::UI {

namespace {

/// Stands beside the owner of a skin, and takes the skin off when both go.
class SkinKeeper : public Engine::Component {
public:
    Ref<ZelkSkinned> Window;
    std::function<bool()> IsWorn;

    void Destroyed() override
    {
        // Window is tested first because IsWorn captures the window's bare pointer and must not
        // run after the window has gone.
        if (Window && IsWorn())
            Window->TakeOffSkin();
    }
};

}

void ZelkSkinned::Wear(Engine::Component& owner, Skin skin)
{
    // An owner that already wears the skin has its keeper, so wearing again only replaces the
    // hooks.
    if (!Wears(owner)) {
        const Ref<SkinKeeper> keeper = owner.MyNode().Add<SkinKeeper>();
        keeper->Window = this;
        // An unset wearer still counts as worn, so that hooks into a vanished owner get cleared.
        // If another owner has taken over, the old keeper leaves the new skin on.
        keeper->IsWorn = [this, wearer = Ref<Engine::Component>(&owner)] { return !_wearer || _wearer == wearer; };
    }
    _wearer = &owner;
    SkinRoot = skin.root;
    SkinShow = std::move(skin.show);
    SkinOpen = std::move(skin.open);
    SkinHitPanels = std::move(skin.hitPanels);
}

void ZelkSkinned::TakeOffSkin()
{
    _wearer = {};
    SkinRoot = {};
    SkinShow = {};
    SkinOpen = {};
    SkinHitPanels = {};
}

Ref<Node> ZelkLegacyWindow::Holder(std::string_view name, const Ref<Canvas>& canvas)
{
    return &ZelkUiKit::Stretch(name, &canvas->Box(), 0, 0, 0, 0)->MyNode();
}

bool ZelkLegacyWindow::UseLayout(std::string_view dialog, Vec2 anchor, Vec2 offset)
{
    Layout = ZelkLayouts::Place(Box::Of(MyNode()), dialog, anchor, offset);
    // On failure Win stays unset, and Wire must not be called, as it uses Layout and Win
    // unchecked.
    if (!Layout)
        return false;
    Win = &Layout->Rect();
    Win->SetActive(false);
    return true;
}

void ZelkLegacyWindow::Wire(std::string_view title)
{
    Title = Layout->Text("TITLE");
    if (Title)
        Title->SetText(ZelkUiText::T(title));
    ZelkLayouts::OnClick(Layout, "BN_CLOSE", [this] { CloseWindow(); });
    ZelkPanelWindowKit::UseGameFont(&Win->MyNode());
}

void ZelkLegacyWindow::UsePanel(std::string_view name, Vec2 anchor, Vec2 position, Vec2 size)
{
    Win = ZelkUiKit::Rect(name, Box::Of(MyNode()), anchor, anchor, anchor, position, size);
    ZelkUiKit::Panel(Win, ZelkUiKit::PanelColor, /*frame*/ true);
    Win->SetActive(false);
}

void ZelkLegacyWindow::AddTitleBar(std::string_view title, float fontSize)
{
    const Ref<Box> bar = ZelkUiKit::Rect("BaslikZemini", Win, {0, 1}, {1, 1}, {0.5f, 1}, {0, -3}, {-6, 32});
    ZelkUiKit::Ornament(bar, "title");
    // The title's width is taken from the panel as it is now, so UsePanel comes first. A panel 400
    // wide gives a title of 344, which keeps clear of the 28 wide button at the right edge.
    Title = ZelkPanelWindowKit::Label(Win, title, fontSize, ZelkUiKit::OptionColor, Align::MidlineLeft, 12, -6, Win->Width() - 56,
                                      26);
    ZelkPanelWindowKit::Btn(Win, "X", {1, 1}, {-6, -6}, {28, 26}, [this] { CloseWindow(); });
}

// While a skin draws the window, Win is kept inactive, so its state would wrongly read as closed.
bool ZelkLegacyWindow::Open() const { return SkinOpen ? SkinOpen() : Win && Win->MyNode().ActiveSelf(); }

void ZelkLegacyWindow::Toggle()
{
    if (Open())
        CloseWindow();
    else
        ShowWin(true);
}

void ZelkLegacyWindow::ShowWin(bool on)
{
    if (Win) {
        // A skinned window never activates its legacy panel here, or both would be seen together.
        Win->SetActive(on && !SkinShow);
        Layout ? void(ZelkW5Mobil::Pad(Win)) : ZelkW5Mobil::GrowPanel(Win);
        if (on)
            ZelkW5Front::ToTop(&Win->MyNode());
        if (Title && ZelkW5Skin::TitleFont() && !HudLook::Legacy())    // it stands among windows with such titles
            Title->SetFont(ZelkW5Skin::TitleFont());
    }
    // Marked before the skin's hook runs, so the window is already due for a refresh when the skin
    // appears.
    MarkDirty();
    if (SkinShow)
        SkinShow(on);
}

bool ZelkLegacyWindow::Owns(const Ref<Node>& node) const
{
    return node && (node == SkinRoot || (Win && node.Get() == &Win->MyNode()));
}

std::vector<Ref<Box>> ZelkLegacyWindow::HitPanels() const
{
    if (SkinHitPanels)
        return SkinHitPanels();
    return Win && Win->MyNode().ActiveSelf() ? std::vector{Win} : std::vector<Ref<Box>>();
}

bool ZelkLegacyWindow::HasCharacter() const { return client && client->Self; }

void ZelkLegacyWindow::Update()
{
    if (!Open())
        return Engine::Rest();
    // This calls ShowWin directly, so what a derived CloseWindow adds does not run when the
    // character disappears.
    if (!HasCharacter())
        ShowWin(false);
    else if (Win && Win->MyNode().ActiveSelf() && _refresh.Due())
        Refresh();
}

}
