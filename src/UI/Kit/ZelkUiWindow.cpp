/*
 * Finds a layout's controls by name and keeps picture captions in step with their buttons. The
 * typed getters, Show and Place all go through Get and its index, so a missing control yields an
 * unset Ref or no action. In the word button, pointer events set two flags, and Apply makes one
 * picture out of them and the button's own state.
 */
#include "UI/Kit/ZelkUiWindow.h"

#include "Engine/Assets/KnownComponent.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkUiBar.h"

namespace Zelk::UI {

using namespace Engine;
using Engine::Ui::Box;

namespace {
const KnownComponent<ZelkUiWindow> window;
const KnownComponent<ZelkUiControl> control;
const KnownComponent<ZelkUiWordButton> wordButton;
}

// ---- ZelkUiWindow

Box& ZelkUiWindow::Rect() const { return *Box::Of(MyNode()); }

Ref<Box> ZelkUiWindow::Get(std::string_view child)
{
    // The flag is set in the same step as it is tested, so even a window without children is gone
    // through just once.
    if (!std::exchange(_indexed, true))
        for (const auto& each : MyNode().Children())
            if (Box* box = Box::Of(*each))
                _byName.try_emplace(each->Name, box);
    const auto found = _byName.find(child);
    return found == _byName.end() ? Ref<Box>() : found->second;
}

template <typename T>
Ref<T> ZelkUiWindow::Find(std::string_view child)
{
    const Ref<Box> box = Get(child);
    return box ? box->Find<T>() : Ref<T>();
}

void ZelkUiWindow::Show(std::string_view child, bool on)
{
    if (const Ref<Box> box = Get(child))
        box->SetActive(on);
}

void ZelkUiWindow::Place(std::string_view child, float x, float y, float w, float h)
{
    const Ref<Box> box = Get(child);
    if (!box)
        return;
    box->SetPosition({x, -y});
    // Both must be given: a width with the height left at -1 changes no size.
    if (w >= 0 && h >= 0)
        box->SetSizeDelta({w, h});
}

Ref<Engine::Ui::Label> ZelkUiWindow::Text(std::string_view child) { return Find<Engine::Ui::Label>(child); }
Ref<ZelkUiBar> ZelkUiWindow::Bar(std::string_view child) { return Find<ZelkUiBar>(child); }
Ref<Engine::Ui::Button> ZelkUiWindow::Button(std::string_view child) { return Find<Engine::Ui::Button>(child); }
Ref<Engine::Ui::Image> ZelkUiWindow::Image(std::string_view child) { return Find<Engine::Ui::Image>(child); }

std::shared_ptr<Sprite> ZelkUiWindow::SpriteOf(std::string_view child)
{
    const Ref<Engine::Ui::Image> image = Image(child);
    return image ? image->Sprite() : nullptr;
}

// ---- ZelkUiWordButton

void ZelkUiWordButton::Wake() { _b = MyNode().Find<Engine::Ui::Button>(); }

void ZelkUiWordButton::Update()
{
    // Switching the button off calls none of the pointer handlers, so the gray picture is put on
    // from here.
    if (_b && !_b->Interactable())
        Apply();
}

void ZelkUiWordButton::PointerLeft(Engine::Ui::PointerEvent&)
{
    // A press ends when the pointer leaves, even if it is let go elsewhere.
    _down = false;
    Turn(_over, false);
}

void ZelkUiWordButton::Turn(bool& state, bool on)
{
    state = on;
    Apply();
}

void ZelkUiWordButton::Apply()
{
    if (!word)
        return;
    // Gray beats down, and down beats high: a button that is disabled while pressed shows gray.
    const std::shared_ptr<Sprite>& wanted = _b && !_b->Interactable() ? gray : _down ? down : _over ? high : up;
    word->SetSprite(wanted ? wanted : up);
}

}
