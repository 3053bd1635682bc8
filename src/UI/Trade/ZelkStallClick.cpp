/*
 * Turns taps on market stalls into walks and requests, and marks the stall under the pointer.
 * OnTap finds a stall by its sign, its body or the ground; TryStall chooses between browsing, the
 * player's own stall and renting, and BeginWalk records that choice in Walk. Update ticks the walk
 * until Arrive sends the request. Hovering uses the same lookup but sends nothing. Stall() is null
 * when the system isn't running, so Update and OnTap test for that before they go deeper.
 */
#include "UI/Trade/ZelkStallClick.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/Trade/ZelkStallVisual.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/UiPart.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Base::Format;
using Economy::ZelkStallPlace;
using Economy::ZelkStallWalk;

const UiPart stallClickPart = OnCanvas<ZelkStallClick>(230, [](ZelkGameUi& ui) {
    ui.StallClick = ui.MyNode().AddChild("TezgahTiklama")->Add<ZelkStallClick>();
    ui.StallClick->client = ui.client;
    ui.StallClick->sell = ui.StallSell;
});

Economy::ZelkStall* ZelkStallClick::Stall() { return Systems::Running<Economy::ZelkStall>(); }

void ZelkStallClick::Start()
{
    visual = Node::Create("Tezgahlar")->Add<Economy::ZelkStallVisual>();
    visual->client = client;
}

const ZelkStallPlace* ZelkStallClick::PickAt(float x, float z) const
{
    const auto halfSize = [this](int32_t index) { return visual ? visual->BodyHalfSize(index) : std::nullopt; };
    return Stall() ? Stall()->Pick({x, z}, Stall()->SelfPos(), halfSize) : nullptr;
}

int32_t ZelkStallClick::SignAt(Vec2 screen) const { return Stall() && visual ? visual->SignAt(screen) : -1; }

/// A keeper stands right behind his stall: who points at its sign wants to buy.
bool ZelkStallClick::HidesKeeper(const Game::ZelkAvatar& player, Vec2 screen) const
{
    const int32_t sign = SignAt(screen);
    return sign >= 0 && Stall()->Place(sign).HasOwner() && uint32_t(Stall()->Place(sign).Owner) == player.crid;
}

bool ZelkStallClick::OnTap(Vec2 screen)
{
    // Each tap ends the walk under way, even one that hits no stall.
    Walk.Drop("yeni tık");
    // The ground behind a sign is far away. Who points at the sign means its stall.
    if (const int32_t index = SignAt(screen); index >= 0) {
        const ZelkStallPlace& place = Stall()->Place(index);
        // If no stall can be picked there, the player just walks up: OrderWalk doesn't call
        // Walk.Begin, so no request is tied to this walk.
        return TryStall(place.X, place.Z) || OrderWalk(index);
    }
    const auto at = Stall() && !Stall()->Places.empty() ? PointedAt(screen) : std::nullopt;
    return at && TryStall(at->X, at->Y);
}

/// The ground behind an awning lies beyond the stall that the player sees there.
std::optional<Vec2> ZelkStallClick::PointedAt(Vec2 screen) const
{
    if (const int32_t body = visual ? visual->BodyAt(screen) : -1; body >= 0)
        return Stall()->Place(body).Pos();
    const auto ground = client->TryPickGround(screen);
    return ground ? std::optional(Vec2{ground->X, ground->Z}) : std::nullopt;
}

bool ZelkStallClick::TryStall(float x, float z)
{
    const ZelkStallPlace* place = PickAt(x, z);
    if (!place)
        return false;
    const int32_t index = place->Index;
    if (place->HasOwner()) {
        const bool own = index == Stall()->MyIndex;
        // Within reach, BeginWalk arrives at once and Arrive has already written LastResult; the
        // Active test keeps that text.
        if (BeginWalk(*place, own ? Act::Own : Act::Browse) && Walk.Active())
            LastResult = Format(own ? "kendi tezgâhın #{0} — yürünüyor" : "tezgâh #{0} '{1}' — yürünüyor", index, place->Name);
    } else if (const uint32_t question = Stall()->RentCheck(index)) {
        ZelkNotice::Ask("tezgah", question, "TZ.45-47", {}, [this, index, scene = client->SceneId] {
            // The answer may come after a change of scene, where the same index would mean another
            // stall, so the scene and Stall() are checked again.
            if (Stall() && client->SceneId == scene)
                BeginWalk(Stall()->Place(index), Act::Rent);
        });
        LastResult = Format("tezgâh #{0} kiralama onayı {1}", index, question);
    } else {
        LastResult = "kiralama reddi / sessiz";
    }
    // True even when nothing could be started: it says that a stall was hit, not that a request
    // went out.
    return true;
}

bool ZelkStallClick::BeginWalk(const ZelkStallPlace& place, Act what)
{
    // Must come first: Arrive and the retries in TickWalk read the index and the choice from Walk.
    Walk.Begin(place.Index, what, place.Pos());
    if (ZelkStallWalk::InReach(Stall()->SelfPos(), place.Pos()))
        return Arrive(), true;
    if (OrderWalk(place.Index))
        return true;
    LastResult = Format("tezgâh #{0}: yürünemez (sessiz)", place.Index);
    return false;
}

bool ZelkStallClick::OrderWalk(int32_t index)
{
    const ZelkStallPlace& place = Stall()->Place(index);
    Base::Refusal refusal;
    // Tries the computed walk point first, then the place's Person position. NaN marks a missing
    // point and is skipped; the Y of each Vec2 carries the world's z.
    for (const Vec2 to : {ZelkStallWalk::WalkPoint(Stall()->SelfPos(), place.Pos()), Vec2{place.PersonX, place.PersonZ}})
        if (!std::isnan(to.X)
            && !(refusal = client->RequestMoveTo(Game::Errand::Stall, {to.X, client->HeightAt(to.X, to.Y), to.Y})))
            return true;
    ZelkNotice::Tell(Format("[tezgâh] #{0} yürüme:", index), refusal);
    Walk.Drop("yürünemez");
    return false;
}

void ZelkStallClick::TickWalk()
{
    using Step = ZelkStallWalk::Step;
    // A Retry whose order fails ends like a drop: OrderWalk has dropped the walk itself, so the
    // log below finds the reason in LastDrop.
    const Step step = Walk.Tick(Stall()->SelfPos(), client->OnTheWay(), !client->IsOn(Game::Errand::Stall),
                                client->CommandsBlocked() || !client->SelfReady);
    if (step == Step::Arrived)
        Arrive();
    else if (step == Step::Dropped || (step == Step::Retry && !OrderWalk(Walk.Index)))
        client->AddLog("[tezgâh] yürüme bırakıldı (" + Walk.LastDrop + ")");
}

void ZelkStallClick::Arrive()
{
    // Copied before Walk.Done ends the walk, as both are needed for the request.
    const int32_t index = Walk.Index;
    const Act what = Walk.What;
    Walk.Done();
    client->Begin(Game::Errand::Stall);
    client->StandStill();
    ArrivedSends++;
    LastResult = Format(what == Act::Rent  ? "tezgâh #{0} kirala"
                        : what == Act::Own ? "kendi tezgâhın #{0}"
                                           : "tezgâh #{0} — göz atılıyor",
                        index);
    // Only Browse reports a refusal here; its reason replaces the text set above.
    if (what != Act::Browse)
        what == Act::Rent ? Stall()->RentConfirmed(index) : Stall()->ClickOwnStall(index);
    else if (const Base::Refusal refusal = Stall()->Browse(index); ZelkNotice::Tell("tezgah", refusal))
        LastResult = refusal.Why();
}

int32_t ZelkStallClick::Hovered(Vec2 pointer) const
{
    const ZelkStallPlace* nearest = Stall()->Nearest(Stall()->SelfPos());
    // Out of range, dead or carrying an item, the player gets no hover mark, so the picking below
    // is skipped.
    if (!nearest || !Stall()->InClickRange(nearest->Index) || (client->combat && client->combat->Dead())
        || ZelkCursorItem::Carrying())
        return -1;
    const int32_t sign = SignAt(pointer);
    const auto at = sign < 0 ? PointedAt(pointer) : std::nullopt;
    const ZelkStallPlace* place = sign >= 0 ? &Stall()->Place(sign) : at ? PickAt(at->X, at->Y) : nullptr;
    if (!place || (!PointerOverride && client->ui->IsOverUi(pointer)))
        return -1;
    const Ref<Game::ZelkNpc> npc = client->PickNpc(pointer);    // a click goes through pets
    const Ref<Game::ZelkAvatar> player = client->PickPlayer(pointer);
    // Anyone under the pointer takes the click from the stall, apart from pets and a keeper whose
    // own sign is pointed at.
    return (npc && !npc->isPet) || (player && !HidesKeeper(*player, pointer)) ? -1 : place->Index;
}

void ZelkStallClick::HoverOff()
{
    HoverIndex = -1;
    ZelkLinkCursor::SetPick(this, false);
}

void ZelkStallClick::Update()
{
    constexpr float hoverSeconds = 0.15f;
    const bool inWorld = Stall() && client && client->Self && client->MapLoaded;
    // Comes before the early return below, so a still pointer doesn't hold up the walk.
    if (inWorld && Walk.Active())
        TickWalk();
    const Vec2 pointer = PointerOverride.value_or(Engine::Input::Mouse());
    // The exchange stands left of && so that _lastMouse is stored every time. A moved pointer is
    // tested at once; a still one is tested again after 0.15 s, since a stall may come under it as
    // the player moves.
    if (std::exchange(_lastMouse, pointer) == pointer && Engine::Time::Real() < _nextHover)
        return Engine::Rest();
    _nextHover = Engine::Time::Real() + hoverSeconds;
    HoverIndex = inWorld ? Hovered(pointer) : -1;
    ZelkLinkCursor::SetPick(this, HoverIndex >= 0);
}

}
