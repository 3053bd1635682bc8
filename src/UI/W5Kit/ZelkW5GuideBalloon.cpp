/*
 * Shows a balloon that explains a control, with an arrow and a pulsing frame or particles at the
 * target. The public ways to show one end in ShowIn, which takes the balloon of one of two slots,
 * ends its old step and lays out the new one. LateUpdate then follows the target in each frame and
 * about every 0.2 seconds checks whether something covers the balloon. A covered balloon only
 * turns transparent; HideInternal is what ends a step and tells the listeners. Rectangles from
 * RectIn have Y growing upwards, while PlaceTL and OnScreen count downwards from the upper left
 * corner.
 */
#include "UI/W5Kit/ZelkW5GuideBalloon.h"

#include "Engine/Core/Rects.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkJoystick.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkMobileItemMenu.h"
#include "UI/Hud/ZelkW5HudMenu.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Login/ZelkLoginScreens.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/Trade/ZelkW5VipPetUi.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5GuideUser.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::UI {

using Engine::Rect;

namespace {

constexpr float Width = 230, Pad = 10, ArrowH = 12;
constexpr int32_t SortingOrder = 30000;    // the other one lies right below

/// The lower end counts when there is no room between them.
float Within(float value, float low, float high) { return value < low ? low : std::min(value, std::max(low, high)); }

/// Places count from the upper left corner of the room, downwards.
Vec2 OnScreen(Vec2 place, const Rect& room, Vec2 size)
{
    // In a room 1000 wide, a box 230 wide may start anywhere from 0 to 770. One that is higher
    // than the room ends up at its upper edge, because Within then falls back to the low end.
    const Rect free = ZelkW5Mobil::On() ? ZelkW5Mobil::PanelRoom(room) : room;
    return {Within(place.X, free.X - room.X, free.Right() - room.X - size.X),
            Within(place.Y, room.Top() - free.Top(), room.Top() - free.Y - size.Y)};
}

/// What the player has to press first, where the target is folded away in the menu.
Ref<Box> WayTo(const Ref<Box>& target)
{
    const Ref<HudPlaces> hud = target ? target->MyNode().FindAbove<HudPlaces>() : nullptr;
    // Folded away means that there is a menu, that it is closed and that the target sits in its
    // rows. A null target comes back as null.
    const bool isFolded = hud && hud->MobileMenuTop && !hud->MobileMenuOpen() && hud->InRows(target);
    return isFolded && hud->Touch() ? hud->Touch()->MenuButton : target;
}

/// None of what is scrolled away.
std::optional<Rect> SeenPart(const Box& target, const Box& space)
{
    Rect part = ZelkW5GuideBalloon::RectIn(target, space);
    for (Ref<Node> node = target.MyNode().Parent(); node; node = node->Parent())
        if (const auto mask = node->Find<Engine::Ui::RectMask>(); mask && mask->Enabled() && Box::Of(*node)) {
            // Each enabled mask above cuts the part down further. Of a row 40 high that a list
            // shows by a quarter, 10 remain; once nothing remains the answer is empty.
            part = Common(part, ZelkW5GuideBalloon::RectIn(*Box::Of(*node), space));
            if (part.Width <= 0 || part.Height <= 0)
                return {};
        }
    return part;
}

/// What a balloon hides of the HUD: on a small screen there is hardly room beside it.
enum class Hides : uint8_t { Nothing, Quests, Vitals };

bool IsOfThePlayersFrame(const Ref<Box>& target)
{
    const Ref<HudPlaces>& hud = HudPlaces::Instance;
    return target && hud && hud->PlayerRect() && target->MyNode().IsBelow(hud->PlayerRect()->MyNode());
}

bool IsOfAPhonesQuests(const Ref<Box>& target)
{
    const Ref<HudPlaces>& hud = HudPlaces::Instance;
    return target && hud && hud->Touch() && target->MyNode().IsBelow(hud->TrackerRect()->MyNode());
}

/// The chat takes their place while it is open.
Ref<Box> QuestsOrChat()
{
    // Needs a HUD: the callers get here only after they have found one.
    const Ref<HudPlaces>& hud = HudPlaces::Instance;
    return hud->ChatOpen() ? hud->ChatRect() : hud->TrackerRect();
}

// The results are ranked, Nothing below Quests below Vitals: FindPlace looks for the lowest, and
// IsCovered hides the balloon at Vitals. The bars and the frame of the player's target are tested
// for any balloon, while the team, the menu's button and the quests count only if the balloon
// points into the player's frame.
Hides HiddenBy(const Box& balloon, const Ref<Box>& target, const Box& space)
{
    const Ref<HudPlaces>& hud = HudPlaces::Instance;
    const auto& player = ZelkW5HudPlayer::Instance;
    const auto& tracker = ZelkW5HudTracker::Instance;
    if (!ZelkW5Mobil::On() || !hud || !player || !tracker)
        return Hides::Nothing;
    const Rect place = ZelkW5GuideBalloon::RectIn(balloon, space);
    // A piece that is not shown, or that the menu covers, cannot be hidden by the balloon.
    const auto liesOn = [&](const Ref<Box>& piece) {
        return ZelkW5Pieces::IsShown(piece) && !ZelkW5HudMenu::Covers(piece)
               && Overlap(place, ZelkW5GuideBalloon::RectIn(*piece, space));
    };
    const Ref<Box> health = player->HpBar ? Box::Of(player->HpBar->MyNode()) : nullptr;
    const bool hasFrame = !ZelkW5HudMenu::Covers(hud->PlayerRect());
    if ((hasFrame && (liesOn(health) || liesOn(player->ManaBarRect()))) || liesOn(hud->TargetRect()))    // or whom he fights
        return Hides::Vitals;
    if (!IsOfThePlayersFrame(target))    // which has the menu's button beside it, and the quests below
        return Hides::Nothing;
    const auto& team = ZelkW5TeamUi::Instance;
    const bool hidesTeam = team && team->FramesTop() && Overlap(place, ZelkW5GuideBalloon::RectIn(team->FramesRect(), space));
    if (hidesTeam || (hud->Touch() && liesOn(hud->Touch()->MenuButton)))
        return Hides::Vitals;
    if (!liesOn(QuestsOrChat()))
        return Hides::Nothing;
    return tracker->PillShown() ? Hides::Vitals : Hides::Quests;    // the line that ends the hunt
}

/// The player's frame has no room beside its bars, but for what stands at its side.
Rect WithSides(const Ref<Box>& aim, const Rect& target, const Box& space)
{
    if (!ZelkW5Mobil::On() || !IsOfThePlayersFrame(aim))
        return target;
    float right = ZelkW5GuideBalloon::RectIn(*HudPlaces::Instance->PlayerRect(), space).Right();
    if (const auto& pet = ZelkW5VipPetUi::Instance; pet && pet->ButtonShown())
        right = std::max(right, ZelkW5GuideBalloon::RectIn(*pet->HudButton->Rect(), space).Right());
    // Starts at the left edge of the space, so PlaceBeside finds no room on the left and goes to
    // the right of all of it. With a frame that ends at 300 and a pet's button that ends at 350,
    // the balloon starts at 350 plus the arrow.
    return {space.Area().X, target.Y, right - space.Area().X, target.Height};
}

/// Or a guide's. The hunt's window is built inside the HUD.
bool IsOfTheHud(const Box& panel)
{
    const Node& node = panel.MyNode();
    return (node.FindAbove<HudPlaces>() && !node.Find<ZelkW5Window>()) || node.FindAbove<ZelkMobileHud>()
           || node.FindAbove<ZelkW5GuideBalloon>() || panel.Canvas()->SortingOrder() < 0;
}

}

// ---- showing and hiding

Ref<ZelkW5GuideBalloon> ZelkW5GuideBalloon::Show(const Ref<Box>& target, const Step& step)
{
    return ShowIn(Current, target ? target->Canvas() : nullptr, target, {}, step);
}

Ref<ZelkW5GuideBalloon> ZelkW5GuideBalloon::ShowAt(const Ref<Canvas>& canvas, const Rect& at, const Step& step)
{
    return ShowIn(Current, canvas, {}, at, step);
}

Ref<ZelkW5GuideBalloon> ZelkW5GuideBalloon::ShowOther(const Ref<Box>& target, const Step& step)
{
    return ShowIn(Other, target ? target->Canvas() : nullptr, target, {}, step);
}

Ref<ZelkW5GuideBalloon> ZelkW5GuideBalloon::ShowOtherAt(const Ref<Canvas>& canvas, const Rect& at, const Step& step)
{
    return ShowIn(Other, canvas, {}, at, step);
}

Ref<ZelkW5GuideBalloon> ZelkW5GuideBalloon::ShowIn(Slot& slot, const Ref<Canvas>& canvas, const Ref<Box>& target,
                                                   std::optional<Rect> at, const Step& step)
{
    // A null target has no canvas either; the balloon that is shown then stays as it is.
    if (!canvas)
        return {};
    const Ref<Canvas> root = canvas->Root();
    // A balloon hangs below one root canvas and cannot serve another. The slot has to test as
    // empty right after this, or the step would go to the old canvas.
    if (slot && !(slot->_canvas == root))
        slot->MyNode().DestroyNow();
    if (!slot)
        slot = Build(root, &slot == &Other);
    // A copy, so that the lines below stay with this balloon even if a listener of the closing
    // event changes the slot.
    const Slot balloon = slot;
    // Has to come before the new values: it reports the old step's data and then clears the
    // target, the fixed place and the direction.
    balloon->HideInternal();
    ZelkW5UiHox::Delete(balloon->_fx);    // also of one that went out of sight with its canvas
    balloon->_fxFit = {};
    balloon->_target = target;
    balloon->_fixed = at;
    balloon->_avoid = step.avoid;
    balloon->_dir = step.dir;
    balloon->_data = step.data;
    balloon->_text->SetText(step.text);
    balloon->SetHint(step.hint);
    balloon->_pulse->SetActive(step.pulse && target);
    if (std::optional<TipFx> fx = target ? step.fx : std::nullopt) {
        // The offsets of an effect that is not fitted suit a desktop only, so on a small screen it
        // is turned into a fitted one. An id for which FrameUnits knows no frame could not be
        // fitted and gives way to the square one.
        if (!fx->Fit && ZelkW5Mobil::On())    // it has the place and size of a desktop's control
            fx = TipFx::Fitted(FrameUnits(fx->Id) ? fx->Id : ZelkW5GuideUser::SquareFx, fx->Ctrl, 0, 11, 8);
        const Ref<Box> host = fx->Ctrl ? fx->Ctrl : target;
        balloon->_fx = ZelkW5UiHox::Create(fx->Id, host, fx->Off, fx->W, fx->H, 1, 1, false, true);
        if (balloon->_fx) {
            // The pulsing frame gives way only once the particles really exist; if Create returns
            // nothing, it stays.
            balloon->_pulse->SetActive(false);
            // Without a box to fit, Layout leaves the effect where Create has put it.
            balloon->_fxFit = !fx->Fit ? nullptr : fx->FitTo ? fx->FitTo : host;
            balloon->_fxPad = fx->Pad;
        }
    }
    balloon->_box->SetActive(true);
    balloon->MyNode().SetLastSibling();
    balloon->Layout(true);
    // Makes the next LateUpdate look around at once, so a balloon that was transparent in its last
    // step does not wait up to 0.2 seconds to be seen.
    balloon->_nextLook = 0;
    return balloon;
}

void ZelkW5GuideBalloon::HideIn(const Slot& slot)
{
    if (slot)
        slot->HideInternal();
}

void ZelkW5GuideBalloon::HideInternal()
{
    // A balloon that is already hidden tells nobody, so a step is reported as closed only once.
    // The report comes last, when the target and the particles have been let go, and carries the
    // step's data, which falls back to -1.
    if (!IsShown())
        return;
    _box->SetActive(false);
    _pulse->SetActive(false);
    ZelkW5UiHox::Delete(_fx);
    _target = _avoid = _fxFit = {};
    _fixed.reset();
    _dir = Dir::LeftUp;
    (_isOther ? OtherClosed : Closed).Raise(std::exchange(_data, -1));
}

bool ZelkW5GuideBalloon::Refit(const Ref<Box>& fitTo)
{
    if (!Current || !Current->IsShown() || !fitTo)
        return false;
    if (Current->_fx)
        Current->_fxFit = fitTo;
    // True means that a balloon is shown, even when it has no particles to fit.
    return true;
}

// Asks for the box's own switch: a balloon in a hidden canvas, or one that SetSeen has made
// transparent, still counts as shown.
bool ZelkW5GuideBalloon::IsShown() const { return _box && _box->MyNode().ActiveSelf(); }
std::string ZelkW5GuideBalloon::Text() const
{
    return IsShown() && !ZelkW5Pieces::TextOf(_text).empty() ? _text->Text() : std::string();
}

// ---- what it is made of

Ref<ZelkW5GuideBalloon> ZelkW5GuideBalloon::Build(const Ref<Canvas>& canvas, bool other)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const Ref<Box> root = ZelkW5Ui::Stretch("W5RehberBalonu", &canvas->Box());
    const Ref<Canvas> layer = root->Add<Canvas>();
    layer->SetSortingOrder(other ? SortingOrder - 1 : SortingOrder);
    layer->SetCatchesPointer(true);
    ZelkW5UiPost::Nested(layer);
    const Slot balloon = root->Add<ZelkW5GuideBalloon>();
    balloon->_root = root;
    balloon->_canvas = canvas;
    balloon->_isOther = other;

    balloon->_pulse = ZelkW5Ui::TL("Vurgu", root, 0, 0, 10, 10);
    balloon->_pulseEdges = ZelkW5Ui::Edges(balloon->_pulse, look.goldHi, 2);
    balloon->_pulse->SetActive(false);

    const Ref<Box> box = balloon->_box = ZelkW5Ui::TL("Balon", root, 0, 0, Width, 60);
    const auto& picture = look.hud ? look.hud->tooltipBackground : nullptr;
    ZelkW5Ui::Img(box, picture, picture ? Color() : Color{0.06f, 0.05f, 0.04f, 0.94f})->PointerTarget = true;
    ZelkW5Ui::Edges(ZelkW5Ui::Stretch("Cerceve", box), look.gold.WithAlpha(0.85f));
    balloon->_arrow = ZelkW5Ui::TL("Ok", box, 0, 0, 16, ArrowH);
    balloon->_arrowText = ZelkW5Ui::Text(ZelkW5Ui::Stretch("Yazi", balloon->_arrow, -4, -4, -4, -4), "▲",
                                         ZelkW5Mobil::On() ? 21 : 14, look.gold, Align::Midline);
    balloon->_hint = ZelkW5Ui::TL("Ipucu", box, Pad, Pad, 22, 30);
    balloon->_text = ZelkW5Ui::Text(ZelkW5Ui::TL("Metin", box, Pad, Pad, 196, 20), "", ZelkW5Mobil::Legible(13),
                                    {0.8f, 1, 0.8f, 1}, Align::TopLeft);
    balloon->_text->SetWrap(true);

    const Ref<Box> close = ZelkW5Ui::TR("Kapat", box, 3, 3, 14, 14);
    const float reach = ZelkMobileHud::Wanted() ? 17 : 0;    // a finger needs more than the cross
    MakeClickable(close, [balloon] { balloon->HideInternal(); });
    // Negative insets widen the area that is hit: 14 plus 17 on both sides makes 48 for a finger,
    // while the cross keeps its size.
    close->Find<Image>()->SetHitInsets({-reach, -reach, -reach, -reach});
    ZelkW5Ui::Text(ZelkW5Ui::Stretch("X", close), "×", ZelkW5Mobil::Legible(14), look.goldHi, Align::Midline);
    box->SetActive(false);
    return balloon;
}

// Draws the hint anew for each step. _hintBtn is the piece that Layout lets blink, so it is
// dropped together with the old children. The blood bar is tested first and therefore appears on
// phones too, where a finger's spot replaces the key and the mouse.
void ZelkW5GuideBalloon::SetHint(Hint h)
{
    const Color gold = ZelkW5Ui::Th().goldHi, gray{0.25f, 0.25f, 0.25f, 1};
    _hint->MyNode().ClearChildren();
    _hintBtn = {};
    _hint->SetActive(h != Hint::None);
    if (h == Hint::BloodBar) {
        const auto bar = [&](const char* name, float y, const Color& ground, float right, const Color& fill) {
            const Ref<Box> box = ZelkW5Ui::TL(name, _hint, 0, y, 22, 6);
            ZelkW5Ui::Img(box, ground);
            return ZelkW5Ui::Img(ZelkW5Ui::Stretch("Dolu", box, 1, 1, right, 1), fill);
        };
        // Of the 22 units the filling keeps 22 - 1 - 6 = 15, and 18 in the bar below. Only this
        // upper one blinks.
        _hintBtn = bar("Can", 8, {0.15f, 0.04f, 0.04f, 1}, 6, {0.86f, 0.12f, 0.1f, 1});
        bar("Mana", 16, {0.03f, 0.06f, 0.16f, 1}, 3, {0.16f, 0.42f, 0.95f, 1});
    } else if (h != Hint::None && ZelkMobileHud::Wanted()) {    // where a finger goes
        const Ref<Box> spot = ZelkW5Ui::Stretch("Parmak", _hint, 0, 4, 0, 4);
        ZelkW5Ui::Img(spot, ZelkW5Ui::Ring(94), gold);
        _hintBtn = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Uc", spot, 5, 5, 5, 5), ZelkW5Ui::Circle(), gold);
    } else if (h == Hint::KeyB) {
        const Ref<Box> key = ZelkW5Ui::Stretch("Tus", _hint, 0, 4, 0, 4);
        ZelkW5Ui::Img(key, Color{1, 1, 1, 0.15f});
        ZelkW5Ui::Text(ZelkW5Ui::Stretch("B", key), "B", 14, Color(), Align::Center, true);
    } else if (h != Hint::None) {
        const Ref<Box> mouse = ZelkW5Ui::Stretch("Fare", _hint, 2, 2, 2, 2);
        ZelkW5Ui::Img(mouse, ZelkW5Ui::Circle(), {0.85f, 0.85f, 0.85f, 0.9f});
        // The buttons are 7 wide and lie side by side, the left from 2 to 9 and the right from 9
        // to 16.
        _hintBtn = ZelkW5Ui::Img(ZelkW5Ui::TL("Tus", mouse, h == Hint::LeftClick ? 2 : 9, 2, 7, 10), gold);
        ZelkW5Ui::Img(ZelkW5Ui::TL("Ayrac", mouse, 8, 0, 1, 12), gray);
        ZelkW5Ui::Img(ZelkW5Ui::TL("Cizgi", mouse, 1, 12, 16, 1), gray);
    }
}

// ---- where it stands

void ZelkW5GuideBalloon::LateUpdate()
{
    if (!IsShown())
        return;
    // A target that is gone or inactive ends the step just as the cross does. A fixed place has no
    // target to lose and stays until it is hidden.
    if (!_fixed && !(_target && _target->MyNode().Active()))
        return HideInternal();
    constexpr float aLook = 0.2f;
    const bool looksAround = Engine::Time::Unscaled() >= _nextLook;
    Layout(looksAround);
    if (!looksAround)
        return;
    _nextLook = Engine::Time::Unscaled() + aLook;
    // Comes after Layout, because IsCovered judges the box where it stands now.
    SetSeen(!IsCovered());
}

bool ZelkW5GuideBalloon::LiesOver(const Box& panel) const { return Overlap(RectIn(*_box, *_root), RectIn(panel, *_root)); }

/// By a window over its target or, if that is in the HUD, over this one; or by the shared balloon over this one.
bool ZelkW5GuideBalloon::IsCovered() const
{
    if (ZelkLoginScreens::Loading())
        return true;
    if (!ZelkMobileHud::Wanted())    // only a phone has no room for both
        return false;
    if (_isOther && Current && Current->IsSeen() && LiesOver(*Current->_box))
        return true;
    const Ref<Engine::Ui::EventSystem> events = Engine::Ui::EventSystem::Current();
    // A fixed place has no target, so the tests below do not apply to it.
    if (!_target || !events)
        return false;
    if (ZelkMobileItemMenu::Shown())    // the player reads what the item is
        return true;
    const Ref<HudPlaces> hud = _target->MyNode().FindAbove<HudPlaces>();
    if (hud && hud->MobileMenuTop && hud->MobileMenuOpen() && !hud->InRows(_target))    // the menu takes the place of the frames
        return true;
    const Ref<Box> aim = WayTo(_target);
    if ((aim != _target && ZelkW5DialogUi::Talks()) || !SeenPart(*aim, *_root) || HiddenBy(*_box, aim, *_root) == Hides::Vitals)
        return true;
    // Open panels count only against a target in the HUD. For one inside a window, what lies over
    // its middle decides below.
    if (const Ref<ZelkGameUi> ui = hud ? ZelkGameUi::Bul() : nullptr)
        for (const Ref<Box>& panel : ui->OpenPanels())
            if (!IsOfTheHud(*panel) && LiesOver(*panel))
                return true;
    constexpr float visible = 0.05f, most = 0.95f;
    for (const Engine::Ui::Hit& hit : events->HitsAt(aim->ToScreen(aim->Area().Center(), aim->CanvasCamera()))) {
        if (hit.Node->FindAbove<ZelkW5GuideBalloon>())
            continue;
        // Climbs from the hit to the nearest node that also holds the target. At the end shared is
        // that node, or null if there is none, and own is its child on the hit's side.
        Ref<Node> shared = hit.Node, own = hit.Node;    // by what lies there and the target
        while (shared && !aim->MyNode().IsBelow(*shared))
            own = std::exchange(shared, shared->Parent());
        if (shared == hit.Node)
            return false;    // the target lies on it
        // A shared node that is clearly smaller than the screen is taken for the target's own
        // window. On a root of 1920 by 1080, one 800 wide stays below 1824 and ends the search:
        // nothing covers the target.
        const Rect part = shared && Box::Of(*shared) ? RectIn(*Box::Of(*shared), *_root) : _root->Area();
        if (part.Width < most * _root->Width() || part.Height < most * _root->Height())
            return false;    // from here on all lies below the target's window
        if (hit.Graphic->Color().A < visible)
            continue;
        Ref<Node> targets = &aim->MyNode();
        // Finds the shared node's child on the target's side, the counterpart of own.
        while (targets->Parent() != shared && targets->Parent())
            targets = targets->Parent();
        // Within one canvas the later sibling is drawn on top. Between canvases the indices say
        // nothing, so a hit from another canvas counts as covering.
        return hit.Graphic->Box().Canvas() != aim->Canvas() || own->SiblingIndex() > targets->SiblingIndex();
    }
    return false;
}

void ZelkW5GuideBalloon::SetSeen(bool seen)
{
    if (std::exchange(_seen, seen) == seen)
        return;
    // Alpha and not SetActive, since an inactive box would make IsShown false and end the
    // following in LateUpdate. The pointer has to be let through as well, or an invisible balloon
    // would catch clicks.
    for (const Ref<Box>& part : {_box, _pulse}) {
        const Ref<Engine::Ui::Group> group = part->Get<Engine::Ui::Group>();
        group->SetAlpha(seen ? 1 : 0);
        group->SetBlocksPointer(seen);
    }
}

/// Returns the height of the box.
float ZelkW5GuideBalloon::LayText()
{
    constexpr float closeRoom = 12, hintRoom = 38, hintHeight = 30;
    const bool hinted = _hint->MyNode().ActiveSelf();
    const float x = hinted ? hintRoom : Pad, width = Width - x - Pad - closeRoom;
    const float text = std::max(_text->PreferredHeight(width), hinted ? hintHeight : 0);
    const float height = text + 24;
    ZelkW5Ui::PlaceTL(&_text->Box(), x, 12, width, text);
    _box->SetSizeDelta({Width, height});
    return height;
}

void ZelkW5GuideBalloon::Layout(bool looksAround)
{
    if (!_target && !_fixed)
        return;
    const Rect& room = _root->Area();
    // A canvas that has no real height yet offers nothing to scale by, so 1 serves until then.
    const float height = LayText(), f = room.Height > 1 ? ZelkW5Scale::Of(room, _canvas) : 1;
    _box->SetScale(f);
    const Ref<Box> aim = WayTo(_target);
    // A target that is scrolled out of view has no seen part; its full rectangle still gives the
    // balloon a defined place.
    const Rect target = _fixed ? *_fixed : SeenPart(*aim, *_root).value_or(RectIn(*aim, *_root));
    const Spot spot{room, target, height};
    // The search runs only when the room, the target or the height has changed, or when it is time
    // to look around. The exchange has to stay on the left of the condition, so that _spot is
    // renewed in either case.
    if (std::exchange(_spot, spot) != spot || looksAround)
        FindPlace(aim, target, f, height);

    const double now = Engine::Time::Unscaled();
    if (_pulse->MyNode().ActiveSelf()) {
        ZelkW5Ui::PlaceTL(_pulse, target.X - room.X - 2, room.Top() - target.Top() - 2, target.Width + 4, target.Height + 4);
        // Swings between 0.1 and 1, about once a second.
        for (const Ref<Image>& edge : _pulseEdges)
            edge->SetAlpha(float(0.55f + 0.45f * std::sin(6 * now)));
    }
    if (_fx && _fxFit)
        FitFx(_fx, _fxFit, _fxPad);
    // Bright in the middle half of every second and dim in the rest.
    if (_hintBtn)
        _hintBtn->SetAlpha(std::fmod(now, 1.0f) > 0.25f && std::fmod(now, 1.0f) < 0.75f ? 1 : 0.45f);
}

/// On a small screen it tries several places, until one hides nothing that the player needs.
void ZelkW5GuideBalloon::FindPlace(const Ref<Box>& aim, const Rect& target, float f, float height)
{
    const Rect& room = _root->Area();
    if (IsOfAPhonesQuests(aim)) {    // the game's notices come beside them
        PlaceBelowQuests(room);
        return _arrow->SetActive(false);
    }
    enum { AsWanted, Beside, OnTheOtherSide, BelowQuests, Ways };
    const auto place = [&](int way) {
        if (way == BelowQuests)
            PlaceBelowQuests(room);
        else if (way == Beside)
            PlaceBeside(WithSides(aim, target, *_root), room, f, height);
        else if (way == OnTheOtherSide) {
            const bool isAbove = _dir == Dir::LeftDown || _dir == Dir::RightDown;
            // PlaceAboveOrBelow reads the side from _dir, so the opposite one is put there for the
            // call and the wanted one restored after it. Otherwise the next layout would start
            // from the wrong side.
            const Dir wanted = std::exchange(_dir, isAbove ? Dir::LeftUp : Dir::LeftDown);
            PlaceAboveOrBelow(target, room, f, height);
            _dir = wanted;
        } else if (aim != _target)    // below the menu's button are the target and notices, left of it the player
            PlaceBeside({room.X, target.Y, target.Right() - room.X, target.Height}, room, f, height);
        else if (_dir == Dir::LeftOf)
            PlaceBeside(target, room, f, height);
        else
            PlaceAboveOrBelow(target, room, f, height);
    };
    place(AsWanted);
    Hides least = HiddenBy(*_box, aim, *_root);
    int best = AsWanted, last = AsWanted;
    // The end of the loop is exclusive: for the player's frame it tries ways 1 to 3, for other
    // targets 1 and 2. On a desktop HiddenBy finds nothing hidden, so the wanted place stands
    // without a search.
    const int ways = IsOfThePlayersFrame(aim) ? Ways : BelowQuests;    // which the quests hang below
    for (int way = Beside; least != Hides::Nothing && way < ways; way++) {
        place(last = way);
        // Only a strictly better place replaces the best, so among equals the earlier way wins.
        if (const Hides hidden = HiddenBy(*_box, aim, *_root); hidden < least) {
            least = hidden;
            best = way;
        }
    }
    // The loop leaves the box at the last place tried, which need not be the best one.
    if (last != best)
        place(best);
    _arrow->SetActive(best != BelowQuests);
}

/// Next to the stick: between a phone's quests and what it is about there is no room.
void ZelkW5GuideBalloon::PlaceBelowQuests(const Rect& room)
{
    const Ref<HudPlaces>& hud = HudPlaces::Instance;
    if (!hud->Touch() || !QuestsOrChat())
        return;
    const Rect stick = RectIn(*HudParts::BoxOf(hud->Touch()->Stick), *_root), quests = RectIn(*QuestsOrChat(), *_root);
    // Measured in the root's units, so the scale of the box is already included.
    const Vec2 size = RectIn(*_box, *_root).Size();
    const float top = quests.Y - HudPlaces::Apart;
    const bool isAboveStick = top - size.Y >= stick.Top();    // there it leaves notices their place in the middle
    const float besideChat = RectIn(*hud->Touch()->ChatButton, *_root).Right() + HudPlaces::Apart;
    // Above the stick the box ends flush with the quests but keeps clear of the chat's button:
    // with quests up to 300, a box 230 wide and a button that ends at 90 with its gap, it starts
    // at 90 and not at 70. Otherwise it goes to the right of the stick. The subtraction turns the
    // place into an offset from the room's upper left corner.
    _box->SetPosition(Vec2{isAboveStick ? std::max(quests.Right() - size.X, besideChat) : stick.Right() + HudPlaces::Apart, top}
                      - Vec2{room.X, room.Top()});
}

void ZelkW5GuideBalloon::PlaceBeside(const Rect& target, const Rect& room, float f, float height)
{
    float left = target.X - room.X, right = target.Right() - room.X;
    // Widens the target by the box to be avoided, so that the balloon passes both on either side.
    if (_avoid) {
        const Rect other = RectIn(*_avoid, *_root);
        left = std::min(left, other.X - room.X);
        right = std::max(right, other.Right() - room.X);
    }
    // At scale 1, a target from 100 to 160 gives 100 - 242 = -142, which is off the screen, so the
    // balloon starts at 160 + 12 = 172 instead.
    float x = left - (Width + ArrowH) * f;
    const bool onTheRight = x < 0;    // no room on the left
    if (onTheRight)
        x = right + ArrowH * f;
    const float middle = room.Top() - target.Center().Y;
    const Vec2 at = OnScreen({x, middle - height * f / 2}, room, {Width * f, height * f});
    _box->SetPosition({at.X, -at.Y});
    // OnScreen may have moved the box, so the arrow is aimed from its final place. Dividing by f
    // leads back to the box's own units, 8 is half the arrow, and the limits keep it off the
    // corners.
    ZelkW5Ui::PlaceTL(_arrow, onTheRight ? -10 : 228, Within((middle - at.Y) / f - 8, 2, height - 18), ArrowH, 16);
    _arrowText->SetText("▲");
    // The sign points upwards and is turned towards the target.
    _arrowText->Box().Turn(onTheRight ? 90 : -90);
}

void ZelkW5GuideBalloon::PlaceAboveOrBelow(const Rect& target, const Rect& room, float f, float height)
{
    bool above = _dir == Dir::LeftDown || _dir == Dir::RightDown;
    // Where along the width of 230 the arrow sits: the middle, or 24 from the left or right end.
    // With the target's middle at 500 and the arrow at 206, the box starts at 294 at scale 1.
    const float arrowAt = _dir == Dir::Up ? 115 : _dir == Dir::LeftUp || _dir == Dir::LeftDown ? 24 : 206;
    const float middle = target.Center().X - room.X;
    const auto place = [&] {
        return Vec2{middle - f * arrowAt,
                    above ? room.Top() - target.Top() - (height + ArrowH) * f : room.Top() - target.Y + ArrowH * f};
    };
    // A shift by more than the arrow's height would push the box onto its target.
    const auto isMoved = [&] { return std::fabs(OnScreen(place(), room, {Width * f, height * f}).Y - place().Y) > ArrowH * f; };
    if (ZelkW5Mobil::On() && isMoved()) {    // on a low screen it would lie over its target: the other side may have room
        above = !above;
        // If the other side has no room either, the wanted one is kept.
        if (isMoved())
            above = !above;
    }
    Vec2 at = OnScreen(place(), room, {Width * f, height * f});
    if (const Ref<ZelkMobileHud> touch = HudPlaces::Instance ? HudPlaces::Instance->Touch() : nullptr) {    // it closes the menu
        const Rect button = RectIn(*touch->MenuButton, *_root);
        const float left = button.X - HudPlaces::Apart - Width * f - room.X, right = button.Right() + HudPlaces::Apart - room.X;
        const auto reachesTarget = [&](float x) { return x < middle - 12 * f && middle + 12 * f < x + Width * f; };
        // True when the box would lie over the menu's button. It then moves to the left of the
        // button, or else to the right, but only where it still spans the target's middle with 12
        // to spare on both sides for the arrow. If neither works, it stays.
        if (at.X > left && at.X < button.Right() - room.X && at.Y < room.Top() - button.Y) {
            if (reachesTarget(left))
                at.X = left;
            else if (reachesTarget(right) && right + Width * f <= room.Width)
                at.X = right;
        }
    }
    _box->SetPosition({at.X, -at.Y});
    // Aimed anew, as the box may have been moved since place was computed. The upper limit 210
    // leaves 4 beside an arrow 16 wide.
    ZelkW5Ui::PlaceTL(_arrow, Within((middle - at.X) / f - 8, 4, 210), above ? height - 2 : -10, 16, ArrowH);
    _arrowText->SetText(above ? "▼" : "▲");
    _arrowText->Box().Turn(0);
}

Rect ZelkW5GuideBalloon::RectIn(const Box& target, const Box& space)
{
    Vec2 low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
    // Goes through world corners, so the two boxes may be in different canvases and scales. A
    // turned box yields the upright rectangle around it.
    for (const Vec3& corner : target.WorldCorners()) {
        const Vec3 at = space.MyNode().ToLocal(corner);
        low = {std::min(low.X, at.X), std::min(low.Y, at.Y)};
        high = {std::max(high.X, at.X), std::max(high.Y, at.Y)};
    }
    return {low.X, low.Y, high.X - low.X, high.Y - low.Y};
}

// ---- the particles around the target

std::optional<Rect> ZelkW5GuideBalloon::FrameUnits(int32_t id)
{
    if (id == 80308)
        return Rect{-0.391f, -0.135f, 0.782f, 0.27f};
    if (id == 80304)
        return Rect{-0.235f, -0.235f, 0.47f, 0.47f};
    return {};
}

bool ZelkW5GuideBalloon::FitFx(const Ref<ZelkW5UiHox>& fx, const Ref<Box>& target, float pad)
{
    const std::optional<Rect> frame = fx ? FrameUnits(fx->EffectId) : std::nullopt;
    // On failure the effect keeps its size and place.
    if (!frame || !target || !fx->Host)
        return false;
    const Rect& host = fx->Host->Area();
    const Rect covered = RectIn(*target, *fx->Host);
    const float width = covered.Width + 2 * pad, height = covered.Height + 2 * pad, unit = ZelkW5UiHox::LocalPerPx(fx->Host);
    if (width < 1 || height < 1 || unit <= 1e-6f)
        return false;
    constexpr Vec2 stage{1024, 768};    // effect pixels
    const Vec2 scale{width / frame->Width, height / frame->Height};
    // A larger scale means fewer stage pixels across. A target 86 wide with a pad of 4 gives 94,
    // which over a frame of 0.47 is a scale of 200; with a unit of 1, NW becomes 1024 / 200 =
    // 5.12.
    fx->NW = unit * stage.X / scale.X;
    fx->NH = unit * stage.Y / scale.Y;
    // Both known frames are centred on zero, so the origin falls on the middle of the covered box.
    // Px then counts it from the host's upper left corner, downwards, with half the stage added.
    const Vec2 origin = covered.Center() - scale * frame->Center();
    fx->Px = {fx->NW / 2 + (origin.X - host.X) / unit, fx->NH / 2 + (host.Top() - origin.Y) / unit};
    return true;
}

}
