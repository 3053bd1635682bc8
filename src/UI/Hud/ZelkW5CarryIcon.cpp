/*
 * Runs two icons: one among the windows for the item that ZelkRide carries, and one on the canvas
 * that follows the pointer with the item or action held there. The window host builds both through
 * Hosted and ticks them, and each Tick reads the state anew from ZelkRide or ZelkCursorItem, so
 * the icons merely mirror it. A right click on the first puts the load down. The second also
 * receives taps into the world through ZelkGameClient::CarriedItemTap and can hide the system
 * pointer.
 */
#include "UI/Hud/ZelkW5CarryIcon.h"

#include <cmath>

#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/InGame.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Hud/HudParts.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5UiHoxWiring.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Game::ZelkRide;

namespace {

/// Lets the host build and tick an icon.
template <typename T>
struct Hosted : ZelkW5HostedWin {
    // Hosted holds no data and reaches the icon through T::Instance. If T::Build returns nothing,
    // the host gets nothing to tick.
    static std::unique_ptr<Hosted> Build(ZelkW5Windows& host) { return T::Build(host) ? std::make_unique<Hosted>() : nullptr; }

    void Tick() override
    {
        if (T::Instance)
            T::Instance->Tick();
    }

    Ref<Box> HitRect() const override { return T::Instance && T::Instance->Shown() ? T::Instance->Rect() : nullptr; }
};

const UiPart carriedPart = OnWindows<Hosted<ZelkW5CarryIcon>>(ZelkW5Windows::Place::Carry);
const UiPart heldPart = OnWindows<Hosted<ZelkW5CursorIcon>>(ZelkW5Windows::Place::CursorIcon);

std::shared_ptr<Sprite> IconOf(int32_t item)
{
    constexpr bool asWorn = true;
    return Items::ZelkItemDb::Icon(item, asWorn);
}

}

// ---- what is carried

Ref<ZelkW5CarryIcon> ZelkW5CarryIcon::Build(ZelkW5Windows& host)
{
    const Ref<Box> box = Square("W5TasinanEsya", host.Scaled, Size, {100, -12});
    Img(box, Kit().slotBackground, Kit().slotBackground ? Color() : Color{0, 0, 0, 0.5f})->PointerTarget = true;
    Instance = box->Add<ZelkW5CarryIcon>();
    Instance->_icon = Icon(Inset("Simge", box, (Size - IconSize) / 2), nullptr);
    Instance->_edges = ZelkW5Ui::Edges(Inset("Vurgu", box, -2), Th().goldHi, 2);
    box->SetActive(false);
    ZelkRide::CarryIconBuilt = true;
    return Instance;
}

Ref<Box> ZelkW5CarryIcon::Rect() const { return Box::Of(MyNode()); }

void ZelkW5CarryIcon::Tick()
{
    constexpr int32_t sparks = 80304;
    constexpr bool repeat = true;
    // A test item goes before the real load; -1 means that nothing is carried, which is also the
    // answer without a ride system.
    Show(_testItem >= 0 ? _testItem : ZelkRide::Instance ? ZelkRide::Instance->CarriedItem() : -1);
    if (!Shown())
        return;
    // As long as there is no effect, it is asked for again at each Tick, and the pulsing edges
    // below take its place.
    if (!Effect)
        ZelkW5UiHoxWiring::OnCtrl(sparks, Rect(), &_icon->Box(), Effect, 10, 8, {4, 4}, 1, 1, repeat);
    for (const Ref<Image>& edge : _edges) {
        edge->SetEnabled(!Effect);
        // The alpha swings between 0.10 and 1.00 about once a second, as a full turn of the sine
        // takes 2π / 6, or 1.05 seconds.
        edge->SetAlpha(float(0.55f + 0.45f * std::sin(6 * Engine::Time::Unscaled())));
    }
}

void ZelkW5CarryIcon::Show(int32_t item)
{
    // Tick calls this every time, so the picture and the effect are touched only when the item
    // changes.
    if (std::exchange(ShownItem, item) == item)
        return;
    MyNode().SetActive(Shown());
    if (Shown())
        ShowSprite(*_icon, IconOf(item));
    else
        ZelkW5UiHox::Delete(Effect);
}

void ZelkW5CarryIcon::RightClick()
{
    // A missing ride system becomes a refusal with its own reason, so both cases are told the same
    // way.
    const Base::Refusal refusal = ZelkRide::Instance ? ZelkRide::Instance->PutDown() : "binek yok";
    LastWhy = refusal.Why();
    PutDowns += !ZelkNotice::Tell("binek", refusal);
    _testItem = -1;
    // Hides the icon at once. If the item is still carried after a refusal, the next Tick shows it
    // again.
    Show(-1);
}

void ZelkW5CarryIcon::PointerClicked(PointerEvent& e)
{
    if (e.Button == Engine::Ui::PointerButton::Right)
        RightClick();
}

void ZelkW5CarryIcon::Destroyed()
{
    // An old icon that goes after a new one was built must not clear the flag for its successor.
    if (Instance == Ref<ZelkW5CarryIcon>(this))
        ZelkRide::CarryIconBuilt = false;
}

// ---- what hangs on the pointer

Ref<ZelkW5CursorIcon> ZelkW5CursorIcon::Build(ZelkW5Windows& host)
{
    if (!host.Ui->canvas)
        return {};
    const Ref<Box> box = ZelkW5Ui::R("W5Imlec", &host.Ui->canvas->Box(), Middle, {}, {IconSize, IconSize}, TopLeft);
    Instance = box->Add<ZelkW5CursorIcon>();
    Instance->_icon = Icon(box, nullptr);
    Instance->_scaled = host.Scaled;
    box->SetActive(false);
    ZelkGameClient::CarriedItemTap = WorldTap;
    return Instance;
}

Ref<Box> ZelkW5CursorIcon::Rect() const { return Box::Of(MyNode()); }
bool ZelkW5CursorIcon::Shown() const { return MyNode().ActiveSelf(); }
std::shared_ptr<Sprite> ZelkW5CursorIcon::Sprite() const { return _icon->Sprite(); }

void ZelkW5CursorIcon::Tick()
{
    const bool inWorld = ZelkCursorItem::Link() && Systems::InGame(*ZelkCursorItem::Link());
    // True for a single Tick, the one that finds the world left.
    const bool hasLeft = std::exchange(_wasInWorld, inWorld) && !inWorld;    // the next character gets nothing of it
    if (ZelkCursorItem::HoldingAction() && (hasLeft || Engine::Input::MouseDown(1)))
        ZelkCursorItem::DropAction();
    const ItemPtr item = ZelkCursorItem::Held();
    const bool shown = (item || ZelkCursorItem::HoldingAction()) && inWorld;
    MyNode().SetActive(shown);
    if (!PointerOverride)
        HideSystemPointer(shown);
    // Its fall from true to false sends a held item back. As shown is part of it, leaving the
    // world with a window open counts too, which is why the return for a hidden icon comes after
    // this step.
    const bool isAtWindows = shown && ZelkW5Esc::AnyOpen();
    if (std::exchange(_isAtWindows, isAtWindows) && !isAtWindows && item)    // else the next click into the world means it
        ZelkNotice::Tell("imlec", ZelkCursorItem::PutBackOrFree());
    if (!shown)
        return;

    // This hook may be unset; a held action then has no picture. A held item goes before an
    // action.
    const auto& actionIcon = Skills::ZelkSkillBar::ActionIcon;
    ShowSprite(*_icon, item ? IconOf(item->ExcelId) : actionIcon ? actionIcon(ZelkCursorItem::HeldActionX) : nullptr);
    // Keeps the icon above its siblings on the canvas, including those added later.
    MyNode().SetLastSibling();
    // The box hangs on the canvas and not under the host's scaled node, so that node's scale is
    // copied to keep the sizes alike.
    Rect()->SetScale(_scaled ? _scaled->MyNode().Scale().X : 1);
    const Box& canvas = *Rect()->Parent();
    // The box is placed from the canvas's middle, so the centre is taken off the point: in an area
    // that runs from 0 to 1920, an x of 1000 becomes 40.
    if (const auto at = canvas.FromScreen(PointerOverride.value_or(Engine::Input::Mouse()), canvas.CanvasCamera()))
        Rect()->SetPosition(*at - canvas.Area().Center());
}

void ZelkW5CursorIcon::HideSystemPointer(bool hide)
{
    // Hides a pointer only if it is visible, and gives back only one that was hidden here. A
    // pointer that other code has hidden stays hidden.
    if (hide ? !Engine::Screen::CursorVisible() : !_hidPointer)
        return;
    _hidPointer = hide;
    Engine::Screen::SetCursorVisible(!hide);
}

bool ZelkW5CursorIcon::WorldTap(ZelkGameClient& client, Vec2 screen)
{
    if (!ZelkCursorItem::HoldingAction() && !ZelkCursorItem::Carrying())
        return false;
    // An action has no use in the world, so the tap just lets go of it and counts as handled.
    if (ZelkCursorItem::HoldingAction()) {
        ZelkCursorItem::DropAction();
        return true;
    }
    // A tap that meets no ground counts as one at the player's own position, or at the origin if
    // there is no player. The ground plane is x and z, so the height is dropped.
    const std::optional<Vec3> ground = client.TryPickGround(screen);
    return ZelkCursorItem::WorldClick(ground        ? Vec2{ground->X, ground->Z}
                                      : client.Self ? client.Self->Pos2()
                                                    : Vec2(),
                                      ZelkCursorItem::ShopOrDepotOpen());
}

void ZelkW5CursorIcon::Destroyed()
{
    // Comes without a condition, since otherwise the pointer could stay hidden after the icon is
    // gone. The tap hook is cleared only by the current icon, as a newer one may already rely on
    // it.
    HideSystemPointer(false);
    if (Instance == Ref<ZelkW5CursorIcon>(this))
        ZelkGameClient::CarriedItemTap = nullptr;
}

}
