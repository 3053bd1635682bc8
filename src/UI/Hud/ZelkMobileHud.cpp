/*
 * Runs the touch controls during play. Once the player's character exists, Update first moves the
 * HUD's panels out of the way of the stick and buttons, then repaints the pad, then turns the
 * stick's tilt into walk requests. The pad has no skills of its own: its slots hold an index into
 * the skill bar, and icon, cooldown and colour are read from there and from the HUD's bar.
 * Positions are compared by bringing rectangles into the space of one common box, where Y is the
 * lower edge and Top() the upper one. The panel code counts on the HUD instance and skips its work
 * while there is none.
 */
#include "UI/Hud/ZelkMobileHud.h"

#include <cmath>

#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkStance.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkHud.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkJoystick.h"
#include "UI/Hud/ZelkW5CountdownTips.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Skills::ZelkSkillBar;

void ZelkMobileHud::Update()
{
    // WalkStep reads _client and Self without testing them, so this early return is what guards
    // it.
    const bool inWorld = _client && _client->Self;
    _safe->SetActive(inWorld);
    if (!inWorld)
        return;
    // The flag is set before the calls, so this runs in the first frame in the world and not
    // again. LayoutDesktopPanels shifts and scales from the current values, and a second run would
    // shift the chat twice.
    if (!std::exchange(_laidOut, true)) {
        LayoutDesktopPanels();
        if (Shown)
            Shown(*this);
    }
    MobileTick();
    PaintPad();
    WalkStep();
}

// ---- where things stand

void ZelkMobileHud::ApplySafeArea()
{
    // Kept so that MobileTick can tell when the area changes. Anchors are fractions of the parent:
    // from 0.05 to 0.95 leaves a twentieth free on either side, and the zero offsets make the box
    // fill just that.
    _safeFrac = ZelkW5Mobil::SafeFrac();
    _safe->SetAnchors({_safeFrac.X, _safeFrac.Y}, {_safeFrac.Right(), _safeFrac.Top()});
    _safe->SetOffsets({}, {});
}

void ZelkMobileHud::MobileTick()
{
    const Ref<ZelkW5Hud> hud = ZelkW5Hud::Instance;
    // Compared in every frame, since the usable area can change while the game runs, for instance
    // when the device is turned.
    if (ZelkW5Mobil::SafeFrac() != _safeFrac) {
        ApplySafeArea();
        if (hud)
            hud->MobileSafe();
    }
    // The title font may arrive later than the pad is built, so this waits for it and then dresses
    // the pad once.
    if (!_kitFont && ZelkW5Skin::On() && ZelkW5Skin::TitleFont()) {
        _kitFont = true;
        Dress();
    }
    if (!hud)
        return;
    hud->PlaceMobileTop(MenuButton);
    hud->MobileGuideOpen();
    // The team comes last because its room is measured from the tracker and the bar, which the
    // calls before it may have moved or scaled.
    MakeRoomForChat(*hud);
    MakeRoomForTracker(*hud);
    MakeRoomForBar(*hud);
    MakeRoomForRadar(*hud);
    MakeRoomForTeam(*hud);
    // A sibling index means something only under a common parent, so the ordering waits until both
    // hang on the same node.
    if (!_ordered && hud->MyNode().Parent() == MyNode().Parent()) {
        _ordered = true;
        MyNode().SetLastSibling();    // so that the HUD's index is its final one
        // Say this node is at 2 and the HUD at 5. Going last lets the HUD drop to 4, and 5 is then
        // the place right behind it. Without that step the index would be counted with this node
        // still in front.
        MyNode().SetSiblingIndex(hud->MyNode().SiblingIndex() + 1);
        ZelkW5OnWorld::KeepBelowWindows(Box::Of(MyNode()));    // some windows are built inside the HUD
    }
    // Unscaled time keeps this going once a second even when game time is slowed or stopped.
    if (Engine::Time::Unscaled() >= _nextPad) {
        _nextPad = Engine::Time::Unscaled() + 1;
        ZelkW5Mobil::Pad(hud->MobileScaled());
    }
}

/// It stands beside its button, and ends below the player's frame.
void ZelkMobileHud::MakeRoomForChat(HudPlaces& hud) const
{
    if (!hud.ChatOpen() || !hud.PlayerRect())
        return;
    Box& chat = *hud.ChatRect();
    const Box& space = *hud.Root();
    // The chat's position counts from the left edge of its space, so that edge is subtracted. With
    // the edge at -960 and the button ending at -800, the chat starts at 160 + 8 = 168.
    chat.SetPosition({RectIn(*ChatButton, space).Right() - space.Area().X + ClearGap, chat.Position().Y});
    // How far the chat reaches into the gap under the player's frame. A chat top of 200 under a
    // frame that begins at 190 gives 200 + 8 - 190 = 18, and the chat gets 18 lower.
    const float tooHigh = RectIn(chat, space).Top() + ClearGap - RectIn(*hud.PlayerRect(), space).Y;
    const float leastHeight = Th().chatTabH + Th().chatMinLog + Th().chatInputH;
    // The half unit of tolerance stops rounding from resizing the chat in every frame. Once only
    // the tabs, the shortest log and the input line are left, it is not shrunk further.
    if (tooHigh > 0.5f && chat.Height() > leastHeight)
        ZelkW5HudChat::Instance->ResizeChat(-tooHigh);
}

/// Where even its least height reaches the chat's button, it stands beside that. Neither a hunt nor a team moves it.
void ZelkMobileHud::MakeRoomForTracker(const HudPlaces& hud) const
{
    const Ref<Box> tracker = hud.TrackerRect();
    if (!tracker)
        return;
    const Box& space = *hud.Root();
    const Engine::Rect button = RectIn(*ChatButton, space);
    // The tracker's position counts down from the top edge, so this is where its foot would be at
    // least height. Asking without hunts keeps it from jumping sideways when one begins or ends.
    if (space.Area().Top() + tracker->Position().Y - ZelkW5HudTracker::Instance->RoomOverChat(/*hunts*/ false) < button.Top())
        tracker->SetPosition(
            {std::max(tracker->Position().X, button.Right() - space.Area().X + ClearGap), tracker->Position().Y});
}

/// On a narrow screen it moves away from the pad, and shrinks if it would then reach the stick.
void ZelkMobileHud::MakeRoomForBar(const HudPlaces& hud) const
{
    const Ref<Box> bar = hud.BarRect();
    if (!bar)
        return;
    const Box& space = *hud.Root();
    const Engine::Rect stick = RectIn(*BoxOf(Stick), space);
    // Only a bar whose top rises above the stick's lower edge has to avoid the stick. One that
    // lies wholly beneath it may use the width from the screen's left edge.
    const bool besideStick = space.Area().Y + bar->Position().Y + bar->Height() > stick.Y;
    const float left = (besideStick ? stick.Right() : space.Area().X) + ClearGap;
    const float right = RectIn(*_jumpBtn, space).X - ClearGap;
    // With room from -500 to 300 and a bar 1000 wide, the scale is 0.8. It does not go below half
    // size or above full size.
    const float scale = std::clamp((right - left) / bar->Width(), 0.5f, 1.0f);
    bar->SetScale(scale);
    // The position is the bar's centre, counted from the middle of the space. In the same example
    // 300 - 400 = -100, so the bar spans -500 to 300. The 0 keeps it centred where there is room
    // enough.
    bar->SetPosition({std::min(0.0f, right - bar->Width() * scale / 2 - space.Area().Center().X), bar->Position().Y});
}

/// It ends above the pad, as high as that is with all its buttons.
void ZelkMobileHud::MakeRoomForRadar(const HudPlaces& hud) const
{
    const Ref<Box> radar = hud.RadarRect();
    if (!radar)
        return;
    const Box& space = *hud.Root();
    // Starting at the lower edge gives a sound height even when the arc has no slots.
    float padTop = space.Area().Y;
    for (const Slot& slot : _arc)
        padTop = std::max(padTop, RectIn(*slot.rt, space).Top());
    // The height between the radar's top and the pad, divided by the radar's own. With the space
    // ending at 540, an offset of -10 and a pad up to 350, 179 units remain; a radar 200 high is
    // scaled to 0.895.
    radar->SetScale(std::clamp((space.Area().Top() + radar->Position().Y - padTop - 1) / radar->Height(), 0.7f, 1.0f));
}

/// Its frames stand beside the stick and above the bar, where the prizes may be open for a moment. Where there are many, the
/// tracker keeps a few lines above them.
void ZelkMobileHud::MakeRoomForTeam(const HudPlaces& hud) const
{
    constexpr float leastTracker = 68;
    const Ref<ZelkW5TeamUi> team = ZelkW5TeamUi::Instance;
    if (!team || !hud.TrackerRect() || !hud.BarRect())
        return;
    const Box& space = *hud.Root();
    // The tracker's top less the 68 units it keeps for itself and a gap: the team's frames may
    // reach up to here.
    const float top = space.Area().Top() + hud.TrackerRect()->Position().Y - leastTracker - ClearGap;
    const float foot = RectIn(*hud.BarRect(), space).Top() + ClearGap;
    const Engine::Rect room{RectIn(*BoxOf(Stick), space).Right() + ClearGap, foot, ZelkW5TeamUi::FrameW, top - foot};
    // The second argument is true only while neither the chat nor the menu is open and neither the
    // prizes nor a private chat covers this room.
    team->StandIn(room, !hud.ChatOpen() && !hud.MobileMenuOpen() && !ZelkW5OnlinePrizeUi::Covers(room, space)
                            && !ZelkW5PrivateChat::Covers(room, space));
}

std::optional<Vec3> ZelkMobileHud::SignCorner()
{
    const Ref<ZelkMobileHud> touch = ZelkW5Hud::Instance ? ZelkW5Hud::Instance->Touch() : nullptr;
    if (!touch)
        return {};
    const Engine::Rect button = touch->MenuButton->Area();
    // The point lies a gap to the left of the button's lower left corner. It is given in world
    // space, so the sign may hang on any other node.
    return touch->MenuButton->MyNode().ToWorld({button.X - ClearGap, button.Y, 0});
}

void ZelkMobileHud::LayoutDesktopPanels()
{
    const Ref<ZelkChatBox> chat = _client->ui ? _client->ui->Chat : nullptr;
    // With the newer HUD present the chat is left alone here, because MakeRoomForChat then places
    // it in every frame.
    if (chat && chat->Panel && !ZelkW5Hud::Instance) {    // it makes room for the stick
        chat->Panel->SetPosition(chat->Panel->Position() + Vec2{0, 330});
        chat->Panel->SetSize(chat->Panel->Size() * Vec2{0.8f, 0.6f});
    }
    if (const auto debugText = MyNode().FindAbove<Game::ZelkHud>()) {
        debugText->showHint = false;
        if (debugText->hint)
            debugText->hint->MyNode().SetActive(false);
    }
}

std::vector<Ref<Box>> ZelkMobileHud::HitPanels() const
{
    std::vector<Ref<Box>> panels = SeenOf({BoxOf(Stick), ChatButton, MenuButton});
    // Read from the live nodes, so a slot that PaintPad has hidden does not count as something a
    // finger can hit.
    for (const auto& button : _skillRoot->MyNode().Children())
        if (button->Active())
            panels.push_back(Box::Of(*button));
    return panels;
}

void ZelkMobileHud::KeepClear(const Ref<Box>& panel, float fromRight)
{
    const Ref<ZelkMobileHud> touch = ZelkW5Hud::Instance ? ZelkW5Hud::Instance->Touch() : nullptr;
    const Ref<Box> parent = panel ? panel->Parent() : nullptr;
    if (!Game::ZelkMobileMode::On() || !parent || !touch)
        return;
    // Kept between calls to reuse its memory. It is shared by all callers, so this must not run on
    // two threads at once.
    static std::vector<Engine::Rect> obstacles;
    obstacles.clear();
    for (const auto& button : touch->_skillRoot->MyNode().Children())
        if (button->Active())
            obstacles.push_back(RectIn(*Box::Of(*button), *parent));
    // The countdown stack is an obstacle for other panels but not for itself, or it would flee
    // from its own rectangle. An empty stack has no height and takes no room.
    if (const auto& countdowns = ZelkW5CountdownTips::Instance;
        countdowns && countdowns->Stack != panel && countdowns->Stack->Height() > 0)
        obstacles.push_back(RectIn(*countdowns->Stack, *parent));

    const Engine::Rect place = RectIn(*panel, *parent);
    const float end = parent->Area().Right();
    // The search starts from the wanted place, not the present one, so the panel moves back once
    // an obstacle has gone. The position counts from the parent's right end: with the end at 960
    // and a result of 700 it becomes -260.
    const float x = ClearRight(end - fromRight, place.Width, place.Y, place.Top(), obstacles, ClearGap) - end;
    if (std::abs(x - panel->Position().X) > 0.05f)
        panel->SetPosition({x, panel->Position().Y});
}

// Returns the rightmost edge, not beyond the given one, at which a panel of width w between y0 and
// y1 keeps its gap to all obstacles. It only moves left.
float ZelkMobileHud::ClearRight(float right, float w, float y0, float y1, std::span<const Engine::Rect> obstacles, float gap)
{
    // Evading one obstacle can run into another that was already checked, hence the repeats. With
    // right 940, width 200, gap 8 and obstacles at 600-700 and 800-900, the first pass gives 792,
    // the second 592, the third changes nothing. Each obstacle pushes at most once, so one pass
    // more than there are obstacles is enough.
    for (size_t pass = 0; pass <= obstacles.size(); pass++) {
        const float before = right;
        for (const Engine::Rect& other : obstacles)
            if (y0 < other.Top() + gap && y1 > other.Y - gap && right > other.X - gap + 0.01f && right - w < other.Right() + gap)
                right = other.X - gap;
        if (right == before)
            break;
    }
    return right;
}

// ---- the pad

void ZelkMobileHud::PaintPad()
{
    const Ref<ZelkSkillBar> bar = ZelkSkillBar::Instance;
    if (!bar)
        return;
    Paint(_attack);
    const auto isItemAt = [&](int32_t at) { return bar->Entries[size_t(at)].kind == Skills::ZelkQuickKind::Item; };
    // Entry 0 belongs to the attack button. If 1 has an icon, 2 is empty, 3 is an item that ran
    // out and 4 has an icon, the arc's slots show 1, 3 and 4.
    int32_t entry = 1;
    for (Slot& slot : _arc) {
        // What has run out keeps its place: the others would move under the thumb.
        while (entry < ZelkW5HudBars::SlotCount && !bar->IconAt(entry) && !isItemAt(entry))
            entry++;
        slot.bar = entry < ZelkW5HudBars::SlotCount ? entry++ : -1;
        const bool isItem = slot.bar >= 0 && isItemAt(slot.bar);
        std::string caption = isItem ? ZelkUiText::T("W5.HUD.PAD_POTION") : "";
        const auto& bag = Items::ZelkInventory::Instance;
        if (isItem && bag) {
            // Without an item at this entry the caption shows 0, which tells the player that it
            // has run out.
            const auto item = bar->ItemAt(slot.bar);
            caption += " " + Base::ToText(item ? bag->CountInBag(item->ExcelId) : 0);
        }
        // The label is written only when its text changes, not in every frame.
        if (slot.cap->Text() != caption)
            SetCaption(slot.cap, caption);
        // A slot left over has -1 and is hidden. It must not reach Paint, which uses the number as
        // an index.
        slot.rt->SetActive(slot.bar >= 0);
        if (slot.bar >= 0)
            Paint(slot);
    }
}

void ZelkMobileHud::Paint(const Slot& slot) const
{
    const auto icon = ZelkSkillBar::Instance->IconAt(slot.bar);
    ShowSprite(*slot.icon, icon);
    ShowCooldown(*slot.cd, icon ? ZelkSkillBar::Instance->CooldownFractionAt(slot.bar) : 0);
    // Whether a skill can be used is decided by the HUD's own slot, so the pad and the bar cannot
    // disagree. Without that bar, icon and cooldown are still shown.
    const Ref<ZelkW5Slot> same = ZelkW5HudBars::Instance ? ZelkW5HudBars::Instance->SlotAt(slot.bar) : nullptr;
    if (!same)
        return;
    using Use = ZelkW5Slot::Use;
    // The attack button keeps its normal colour while Attack would look for a new enemy: a dead
    // target does not stop it from being useful.
    const bool isOff = (same->Now == Use::TooFar || same->Now == Use::Dead) && !(slot.bar == 0 && SeeksEnemy());
    slot.icon->SetColor(same->Now == Use::NoMana ? Th().noMp : isOff ? Th().unusable : Color());
    slot.seconds->SetText(same->Now == Use::Cooling ? same->cdNum->Text() : "");
}

/// Whoever lives and is the target stays it, also a villager.
bool ZelkMobileHud::SeeksEnemy() const
{
    // True only while the player's character lives and has no target or a dead one.
    const Ref<Game::ZelkCombat> combat = _client ? _client->combat : nullptr;
    return combat && !combat->Dead() && (!combat->target || combat->target->dead);
}

void ZelkMobileHud::Attack()
{
    if (!_client || !_client->combat || !_client->Self)
        return;
    Game::ZelkCombat& combat = *_client->combat;
    // The target has to be chosen before entry 0 is pressed, so that the press goes to it. If no
    // enemy is found, the old target, even none, stays.
    if (const auto& skills = Skills::ZelkSkills::Instance; skills && SeeksEnemy())
        if (const Ref<Game::ZelkNpc> nearest = skills->NearestEnemy())
            combat.SelectTarget(nearest);
    LastAttack = combat.target ? combat.target->displayName : "hedef yok";
    if (ZelkSkillBar::Instance)
        ZelkSkillBar::Instance->Press(0);
}

void ZelkMobileHud::Throw(int32_t bar, Vec2 screen)
{
    const Ref<ZelkSkillBar> entries = ZelkSkillBar::Instance;
    const auto* const skill = entries ? entries->SkillAt(bar) : nullptr;
    // Only skills aimed at the ground may be drawn to a place; an empty entry or any other skill
    // ends here.
    if (!skill || !skill->IsGround() || !_client)
        return;
    // Where the finger is not over ground, nothing is cast. The height is dropped: the skill takes
    // only X and Z.
    if (const auto ground = _client->TryPickGround(screen))
        entries->PressAt(bar, {ground->X, ground->Z});
}

void ZelkMobileHud::Jump()
{
    auto* const stance = Systems::Running<Character::ZelkStance>();
    if (!stance || !_client || !_client->Self || (_client->combat && _client->combat->Dead()))
        return;
    ZelkNotice::Log("duruş", stance->Jump());
}

// ---- the stick

void ZelkMobileHud::WalkStep()
{
    // 0.04 is a tilt of 0.2. A tilt of (0.15, 0.1) gives 0.0325 and does not walk.
    constexpr float deadZone = 0.04f;    // squared
    const Vec2 tilt = Stick->Value();
    // Returning here leaves _nextStep as it is, so after a rest the first tilt walks at once.
    if (tilt.X * tilt.X + tilt.Y * tilt.Y <= deadZone + 1e-8f || Engine::Time::Unscaled() < _nextStep)
        return;
    _nextStep = Engine::Time::Unscaled() + StepInterval;

    // The camera looks down at the ground; without levelling, part of the step would go into the
    // height and be lost.
    const auto level = [](const Vec3& way) { return Vec3{way.X, 0, way.Z}.Normalized(); };
    const Vec3 forward = _client->cam ? level(_client->cam->MyNode().Forward()) : Vec3{0, 0, 1};
    const Vec3 right = _client->cam ? level(_client->cam->MyNode().Right()) : Vec3{1, 0, 0};
    // The direction is normalized, so a slight tilt walks as far as a full one. Each goal is
    // measured from where the character is now, so requests do not add up, even at four a second.
    const Vec3 step = (forward * tilt.Y + right * tilt.X).Normalized() * StepMeters;
    const Vec2 goal = _client->Self->Pos2() + Vec2{step.X, step.Z};
    // A result that is set means the move was refused, so MovesSent counts only accepted steps. In
    // the Vec2 goal, Y holds the world's Z.
    if (!_client->RequestMoveTo(Game::Errand::Walk,
                                {goal.X, _client->HeightAt(goal.X, goal.Y), goal.Y}))    // the stick asks on with every step
        MovesSent++;
}

}
