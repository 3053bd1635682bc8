/*
 * Mirrors the server's ground items in the scene and turns a tap on one into a pick-up request.
 * Network events come in through OnNet, which shows, removes or clears the nodes kept in Items by
 * their crid. A tap goes through PickAt to PickUp, which sends the request at once when the player
 * is near, or else starts a walk and leaves the item in Pending for Update to finish. Sending
 * takes nothing off the ground: the item stays until a removal event arrives. Enable needs a
 * client, so it has to be set by hand or found in Wake beforehand.
 */
#include "Features/Items/ZelkGroundItems.h"

#include "Engine/Assets/Template.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics/Physics.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkEquipCatalog.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/NearSpots.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/MainView.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkFollow.h"
#include "Game/Units/ZelkLabel.h"
#include "Presentation/Fx/ZelkFx.h"

#include <numbers>

namespace Zelk::Items {

using namespace Engine;
using Base::Format;
using Base::Refusal;

namespace {

// Multiplying by it turns degrees into radians, dividing by it does the reverse; Show and
// SendPickUp use it in opposite directions.
constexpr float Radians = std::numbers::pi_v<float> / 180;
constexpr Vec3 Middle{0, 0.3f, 0};    // of an item, where taps aim
constexpr Color MoneyColor{1, 0.85f, 0.3f};

/// The effect may still have to be fetched.
Routine Shine(Ref<ZelkGroundItems> layer, int32_t effect, Vec3 place)
{
    // The layer may be gone once the wait is over, which is why the Ref is tested again before it
    // is used.
    co_await Fx::ZelkFx::Bekle(effect);
    if (layer && Fx::ZelkFx::Spawn(effect, place, {}))
        layer->DropFxSpawned++;
}

/// Named, so that the client's handler can be recognised as this one.
struct TapHandler {
    // A Ref, not a bare pointer: if the layer is destroyed while the client still holds the
    // handler, the tap counts as unhandled.
    Ref<ZelkGroundItems> Layer;
    bool operator()(Vec2 screen) const { return Layer && Layer->TryHandleTap(screen); }
};

}

// The ground plane is X and Z; height is dropped, so a slope doesn't count towards the pick-up
// distance.
Vec2 ZelkGroundItem::Pos2() const { return {MyNode().WorldPosition().X, MyNode().WorldPosition().Z}; }
// Counts down from the absolute time that Show stored: 30 seconds left at time 100 gives
// protectUntil 130, hence 20 at time 110 and 0 from 130 on.
float ZelkGroundItem::ProtectLeft() const { return std::max(0.0f, float(protectUntil - Time::Now())); }

Routine ZelkGroundItem::Hop()
{
    // The height follows 4·s·(1−s), which is 0 at both ends and 1 in the middle, so the item peaks
    // 0.6 above its start after about 0.225 seconds.
    constexpr float seconds = 0.45f, height = 0.6f;
    const Vec3 start = MyNode().Position();
    for (float share = 0; share < 1; share += Time::Delta() / seconds) {
        MyNode().SetPosition(start + Vec3{0, 4 * share * (1 - share) * height, 0});
        co_await NextFrame();
    }
    // The last frame of the loop may stop short of the end, for example at share 0.95, still 0.11
    // above the ground; this puts the item back exactly.
    MyNode().SetPosition(start);
}

void ZelkBillboard::LateUpdate()
{
    // Sets the world rotation, not the local one, so the direction in which the item itself lies
    // doesn't turn its card away.
    if (const Game::MainView* view = Game::MainView::Now())
        MyNode().SetWorldRotation(view->Turn);
}

void ZelkGroundItems::Wake()
{
    Instance = this;
    if (!client)
        client = FindAny<Game::ZelkGameClient>();
}

void ZelkGroundItems::Enable()
{
    if (!client)
        return;
    client->NetEventSeen.Subscribe<&ZelkGroundItems::OnNet>(this);
    client->worldTapHandler = TapHandler{this};
}

void ZelkGroundItems::Disable()
{
    if (!client)
        return;
    client->NetEventSeen.Unsubscribe<&ZelkGroundItems::OnNet>(this);
    // Another owner may have set its own handler since Enable; only a handler that belongs to this
    // very layer is taken away.
    if (const auto* handler = client->worldTapHandler.target<TapHandler>(); handler && handler->Layer.Get() == this)
        client->worldTapHandler = {};
}

void ZelkGroundItems::OnNet(const Net::NetEvent& event)
{
    // An item event without Init has nothing to build from and is passed over.
    if (const auto* item = event.As<Net::GroundItemEvent>(); item && item->Init)
        Show(*item);
    else if (const auto* removed = event.As<Net::ObjRemovedEvent>())
        Remove(removed->Crid);
    else if (event.Is<Net::EnterRoomEvent>() || event.Is<Net::LeftWorldEvent>())
        Clear();
}

void ZelkGroundItems::Show(const Net::GroundItemEvent& event)
{
    const auto& init = *event.Init;
    const Vec3 place{init.PosX, client->HeightAt(init.PosX, init.PosZ), init.PosZ};
    // An item that is already shown is only moved: its count, name and look stay as they were, and
    // neither ItemAppeared nor the counters are touched.
    if (const auto shown = Items.find(event.Crid); shown != Items.end() && shown->second) {
        shown->second->StopAll();    // a hop would take it back
        return shown->second->MyNode().SetPosition(place);
    }
    // One parent for all the items, made on first use, lets Clear drop them together.
    if (!_root)
        _root = MyNode().AddChild("ZelkYerEsyalari");
    const Ref<Node> node = _root->AddChild(Format("YerEsyasi_{0}_{1}", event.Crid, event.ExcelId));
    node->SetPosition(place);
    node->SetRotation(Quat::Euler(0, init.Dir / Radians, 0));
    const Ref<SphereCollider> reach = node->Add<SphereCollider>();
    reach->Trigger = true;
    reach->Radius = 0.6f;
    reach->Center = Middle;

    const Item item = node->Add<ZelkGroundItem>();
    item->crid = event.Crid;
    item->excelId = int32_t(event.ExcelId);
    item->count = std::max(1, init.Count);
    item->star = init.MatchingLevel;
    // Either the message or the item's own definition can make it money; the definition may be
    // missing, so it is tested first.
    item->isMoney = init.IsMoney || (item->Def() && item->Def()->IsMoney());
    item->money = init.Money;
    item->ownerGlobalId = init.OwnerGlobalId;
    // The server sends the time left, which is stored as a moment on the local clock; a negative
    // value counts as no protection.
    item->protectUntil = Time::Now() + std::max(0.0f, init.LeftTime);
    const ZelkItemShape* shape = item->Def() ? ZelkItemDb::Shape(item->Def()->ShapeId) : nullptr;
    // AddLook has to run first, as the label's height comes from the look that it builds.
    AddName(*item, AddLook(*item, shape));
    if (shape && shape->DropFxId >= 0 && Fx::ZelkFx::Has(shape->DropFxId))
        item->Run(Shine(this, shape->DropFxId, place));
    if (init.LiveFirst)
        item->Run(item->Hop());
    Items[event.Crid] = item;
    Spawned++;
    ItemAppeared.Raise(item);
}

float ZelkGroundItems::AddLook(ZelkGroundItem& item, const ZelkItemShape* shape)
{
    // The model needs a shape with a ground mesh, a catalog and a mesh found in it; if one of them
    // is missing, the icon card is used.
    const auto catalog = shape && shape->GroundMesh ? ZelkEquipCatalog::Instance() : nullptr;
    if (const auto model = catalog ? catalog->Ground(*shape->GroundMesh) : nullptr) {
        const Ref<Node> copy = model->Clone(&item.MyNode());
        copy->Name = "Model";
        item.hasModel = true;
        WithModel++;
        float height = labelHeight;
        // The label goes 0.25 above the highest part, but not below labelHeight: a model 1.0 high
        // gets its label at 1.25, one 0.2 high keeps the default 0.55.
        for (const Ref<Renderer>& renderer : copy->All<Renderer>())
            height = std::max(height, renderer->WorldBounds().Max().Y - item.MyNode().WorldPosition().Y + 0.25f);
        return height;
    }
    constexpr float cardSize = 0.5f;
    const Ref<Node> card = item.MyNode().AddChild("Simge");
    const Ref<SpriteRenderer> picture = card->Add<SpriteRenderer>();    // all cards share one material
    picture->Sprite = ZelkItemDb::Icon(item.excelId);
    card->SetPosition({0, 0.35f, 0});
    // Scales icons of different sizes to the same width of 0.5, so a picture 2 wide gets scale
    // 0.25. With no width there is nothing to divide by, and the scale stays.
    if (const float width = picture->LocalBounds().Size().X; width > 0)
        card->SetScale(Vec3{1, 1, 1} * (cardSize / width));
    card->Add<ZelkBillboard>();
    return labelHeight;
}

void ZelkGroundItems::AddName(ZelkGroundItem& item, float height) const
{
    using Ui::Markup;
    const std::string name = ZelkItemDb::Name(item.excelId);
    const Markup text = Game::ZelkTexts::Format(item.isMoney     ? UI::ZelkUiText::T("{0} para", item.money)
                                                : item.count > 1 ? Format("{0} X {1}", name, item.count)
                                                                 : name);
    // Set before the font is tested, because the messages about walking need the name even where
    // no label can be made.
    item.displayName = text.Shown();
    if (!Game::ZelkLabel::Font())
        return;
    const Color color = item.isMoney ? MoneyColor : ZelkItemDb::StarColor(item.star);
    item.label =
        Game::ZelkLabel::Create(&item.MyNode(), height, Markup("<color=#{0}>{1}</color>").With(Markup::Hex(color), text));
    item.label->fontPt = Game::ZelkLabel::ItemPt;
}

void ZelkGroundItems::Remove(uint32_t crid)
{
    // Taking the entry out first means that listeners of ItemVanished no longer find it in Items,
    // while the node itself still exists until they have run.
    const auto found = Items.extract(crid);
    if (!found)
        return;
    const Item item = found.mapped();
    Removed++;
    // The walk's goal is gone, perhaps taken by someone else, so the errand is given up along with
    // Pending.
    if (Pending == item) {
        Pending = {};
        client->GiveUp(Game::Errand::Loot);
    }
    if (!item)
        return;
    ItemVanished.Raise(item);
    item->MyNode().Destroy();
}

void ZelkGroundItems::Clear()
{
    // The nodes go all at once: unlike Remove, this raises no ItemVanished and doesn't add to
    // Removed.
    if (_root)
        _root->ClearChildren();
    Items.clear();
    Pending = {};
}

bool ZelkGroundItems::TryHandleTap(Vec2 screen)
{
    const Item item = PickAt(screen);
    if (item)
        UI::ZelkNotice::Tell("toplama", PickUp(item));
    // The tap is used up as soon as it meets an item, even if the pick-up was refused.
    return bool(item);
}

ZelkGroundItems::Item ZelkGroundItems::PickAt(Vec2 screen) const
{
    constexpr float reach = 400, tapShare = 0.03f;
    if (!client || !client->cam)
        return {};
    Item nearest;
    float least = reach;
    std::array<RayHit, 256> hits;
    // Hits on anything but ground items are skipped, so a collider in front of an item doesn't
    // keep the tap from it. Among items the nearest along the ray wins.
    for (const RayHit& hit : std::span(hits).first(Physics::RayAll(client->cam->ScreenRay(screen), reach, hits)))
        if (const Item item = hit.Collider->MyNode().Find<ZelkGroundItem>(); item && hit.Distance <= least) {
            least = hit.Distance;
            nearest = item;
        }
    if (nearest)
        return nearest;
    // No collider was hit, so the item closest on the screen is taken if it lies within 3% of the
    // view's height, about 32 pixels at 1080. The test of Z leaves out points behind the camera,
    // which would also project onto the screen.
    least = tapShare * client->cam->PixelRect().Height;
    for (const auto& [crid, item] : Items) {
        const Vec3 seen = item ? client->cam->WorldToScreen(item->MyNode().WorldPosition() + Middle) : Vec3();
        if (const float distance = (Vec2{seen.X, seen.Y} - screen).Length(); seen.Z > 0 && distance < least) {
            least = distance;
            nearest = item;
        }
    }
    return nearest;
}

float ZelkGroundItems::DistanceTo(const ZelkGroundItem& item) const { return (client->Self->Pos2() - item.Pos2()).Length(); }

bool ZelkGroundItems::HasRoomFor(const ZelkGroundItem& item)
{
    const auto& bag = ZelkInventory::Instance;
    // Answers yes while the bag isn't there or isn't loaded, so that a lack of data doesn't count
    // as a full bag.
    return item.isMoney || !bag || !bag->BagLoaded() || bag->CanPutItemNum(item.excelId) > 0;
}

Refusal ZelkGroundItems::PickUp(const Item& item)
{
    if (!item)
        return "eşya yok";
    if (!client || !client->Self || !client->SelfReady)
        return "oyunda değil";
    if (DistanceTo(*item) <= pickRange) {
        // Following and fighting are stopped first, as either could move the player on while he
        // picks up.
        Game::ZelkFollow::Stop("eşya toplama");
        if (client->combat)
            client->combat->CancelEngage();
        SendPickUp(*item);
    } else {
        Game::NearSpots spots(*client, item->Pos2());
        // All three rings and the item's own spot lie within the default pickRange of 2, so
        // arriving at any of them is near enough. A smaller pickRange needs smaller rings.
        for (const float radius : {1.2f, 0.8f, 0.4f})
            spots.Ring(radius, Game::NearSpots::Around);
        if (Refusal no = spots.Add(item->Pos2()).Walk(Game::Errand::Loot))
            return no;
        Pending = item;
        client->AddLog(Format("'{0}' için yürünüyor ({1:F1} m)", item->displayName, DistanceTo(*item)));
    }
    return {};
}

void ZelkGroundItems::Update()
{
    // Waits as long as the loot errand is still under way; past this line the walk has ended or
    // another errand has replaced it.
    if (!Pending || !client || !client->Self || (client->IsOn(Game::Errand::Loot) && client->OnTheWay()))
        return;
    // Emptied before the outcome is decided, so each walk is judged once and not again in the next
    // frame.
    const Item item = std::exchange(Pending, {});
    // The player has turned to something else, so the item is dropped without a notice.
    if (!client->IsOn(Game::Errand::Loot))
        return;
    if (DistanceTo(*item) <= pickRange)
        SendPickUp(*item);
    else
        UI::ZelkNotice::Tell("toplama", {Format("'{0}' menzile girilemedi ({1:F1} m)", item->displayName, DistanceTo(*item)),
                                         Game::ZelkGameClient::CannotWalkThere});
}

void ZelkGroundItems::SendPickUp(const ZelkGroundItem& item)
{
    const Vec2 from = client->Self->Pos2();
    client->SendNet(Net::CmdPickupItem{item.crid, from.X, from.Y, client->Self->DirDeg() * Radians});
    PickRequests++;
    // A direct pick-up also cancels an item that an earlier walk was meant for.
    Pending = {};
}

}
