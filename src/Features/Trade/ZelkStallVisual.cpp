/*
 * Shows the stalls of the scene: a body at each place whose model is at hand, and a sign with the
 * name where there is an owner. Update compares the places of ZelkStall with the nodes made so far
 * and adds or removes what differs, at once after a change and otherwise once a second. Signs then
 * turn and resize themselves towards the view. SignAt and BodyAt go the other way and turn a
 * screen point into a stall index, or -1.
 */
#include "Features/Trade/ZelkStallVisual.h"

#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkStall.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkCameraBoxes.h"
#include "Game/Units/MainView.h"
#include "Game/Units/Posing.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkWorldModels.h"
#include "Presentation/Grafik/ZelkOlumGri.h"
#include "Presentation/ZelkSheets.h"

namespace Zelk::Economy {

using Engine::Material;
using Engine::Node;
using Engine::Ref;
using Engine::Vec3;

namespace {

// Null covers both a missing catalog and a HoxId without an entry. AddBody then adds nothing, and
// ShowSign puts up the boxes instead.
const Game::ZelkWorldModels::Entry* ModelOf(const ZelkStallPlace& place)
{
    const auto* const catalog = Game::ZelkWorldModels::Instance();
    return catalog ? catalog->Stall(place.HoxId) : nullptr;
}

/// Stalls that don't move are plain meshes.
std::optional<Engine::Bounds> RoomOf(const Node& body)
{
    // Starts with what SeenBounds finds and widens it by the plain meshes. The result is empty
    // when neither gives anything, and BodyAt passes over such a body.
    std::optional<Engine::Bounds> bounds = Game::Posing::SeenBounds(body);
    for (const auto& part : body.All<Engine::MeshRenderer>())
        if (bounds)
            bounds->Include(part->WorldBounds());
        else
            bounds = part->WorldBounds();
    return bounds;
}

}

// The parts hang under one node, so the single turn and scale that LateUpdate sets move the board,
// the mark and the text together.
Ref<ZelkStallSign> ZelkStallSign::Create(const Ref<Node>& parent, float height, const Ref<Game::ZelkGameClient>& client)
{
    const Ref<Node> node = parent->AddChild("TezgahLevhasi");
    node->SetPosition({0, height, 0});
    node->SetScale(0);    // its size comes with the next view
    const auto part = [&](const char* name, Vec3 at) {
        const Ref<Node> child = node->AddChild(name);
        child->SetPosition(at);
        return child;
    };
    const Ref<ZelkStallSign> sign = node->Add<ZelkStallSign>();
    sign->_client = client;
    sign->_back = part("Zemin", {0, -0.22f, 0})->Add<Engine::SpriteRenderer>();
    sign->_back->Sprite = UI::ZelkSheets::Cut(30, {685, 544, 184, 44});
    sign->_mark = part("YuanBao", {0, 0.255f, 0})->Add<Engine::SpriteRenderer>();
    sign->_mark->Sprite = UI::ZelkSheets::Cut(3, {807, 610, 59, 37});
    for (const auto& picture : {sign->_back, sign->_mark})
        picture->SetMaterial(Engine::SpriteRenderer::LabelMaterial());
    sign->_text = part("Ad", {0, -0.22f, -0.001f})->Add<Engine::Ui::WorldLabel>();
    sign->_text->SetMaterial(Game::ZelkLabel::SharedOutlined());
    sign->_text->SetFont(Game::ZelkLabel::Font());
    sign->_text->SetFontSize(1.3f);
    sign->_text->SetColor({0, 0, 0});
    sign->_text->SetAlign(Engine::Ui::Align::Center);
    sign->_text->SetRoom({1.84f, 0.44f});
    sign->_text->SetWrap(false);
    sign->_text->SortingOrder = 2;
    return sign;
}

void ZelkStallSign::Set(std::string_view name, bool own)
{
    _text->SetText(name);
    Own = own;
    // Called even if the visibility stays the same, because it asks MarkShown again after Own has
    // been set.
    Show(Visible);
}

std::string ZelkStallSign::Name() const { return _text->Text(); }

// Turns the distance on the screen into sign units, with the same ratio by which LateUpdate scales
// the sign, and compares it with the board. The margin of 0.2 widens the target on all sides: a
// half width of 0.9 accepts up to 1.1. A depth of 0 or less is behind the camera, where a
// projected point means nothing.
bool ZelkStallSign::IsAt(const Engine::Camera& camera, Engine::Vec2 screen) const
{
    constexpr float finger = 0.2f;
    const float unit = camera.PixelRect().Height / RefScreen * Ppu;
    const Vec3 place = camera.WorldToScreen(MyNode().WorldPosition());
    const Engine::Vec3 board = _back->MyNode().Position(), half = _back->LocalBounds().Extents;
    return Visible && place.Z > 0 && std::abs((screen.X - place.X) / unit - board.X) < half.X + finger
           && std::abs((screen.Y - place.Y) / unit - board.Y) < half.Y + finger;
}

// Registers the address of the node, so Disable has to take it out again before the node is gone.
void ZelkStallSign::Enable() { Grafik::ZelkOlumGri::Register2D(&MyNode()); }
void ZelkStallSign::Disable() { Grafik::ZelkOlumGri::Unregister2D(&MyNode()); }

void ZelkStallSign::Show(bool visible)
{
    Visible = visible;
    _back->SetEnabled(visible);
    _text->SetEnabled(visible);
    _mark->SetEnabled(MarkShown());
}

void ZelkStallSign::LateUpdate()
{
    const Game::MainView* view = Game::MainView::Now();
    if (!view)
        return;
    // Measured from the player, or from the eye of the view while there is no player. Height is
    // left out of the range test below.
    const Vec3 at = MyNode().WorldPosition(),
               way = at - (_client && _client->Self ? _client->Self->MyNode().WorldPosition() : view->Eye);
    const bool visible = way.X * way.X + way.Z * way.Z <= VisibleRange * VisibleRange && !Game::ZelkLabel::ScreenHiddenNow();
    if (visible != Visible)
        Show(visible);
    if (!visible)
        return;
    MyNode().SetWorldRotation(view->Turn);
    // The scale grows with the height of the view at that distance, so the sign keeps its size on
    // the screen: where the view is twice as high, the sign is made twice as large.
    MyNode().SetScale(view->HeightAt(at) / RefScreen * Ppu);
}

// When several signs lie under the point, the one with the least depth wins, as it covers the
// others.
int32_t ZelkStallVisual::SignAt(Engine::Vec2 screen) const
{
    int32_t nearest = -1;
    float least = 0;
    for (const auto& [index, stand] : _shown) {
        if (!client->cam || !stand.Sign->IsAt(*client->cam, screen))
            continue;
        const float away = client->cam->WorldToScreen(stand.Sign->MyNode().WorldPosition()).Z;
        if (nearest < 0 || away < least) {
            nearest = index;
            least = away;
        }
    }
    return nearest;
}

// Tests a line of 100 units from the camera through the point against the box of each body. Among
// those hit, the one whose box centre is nearest to the camera wins, so a box centred 100 or more
// units away isn't found.
int32_t ZelkStallVisual::BodyAt(Engine::Vec2 screen) const
{
    constexpr float farthest = 100;
    int32_t nearest = -1;
    float least = farthest;
    const Engine::Ray ray = client->cam ? client->cam->ScreenRay(screen) : Engine::Ray();
    for (const auto& [index, body] : _bodies) {
        if (!client->cam || !body.Room)
            continue;
        const float away = (body.Room->Center - ray.Origin).Length();
        if (away < least
            && Game::ZelkCameraBoxes::SegmentMeetsBox(ray.Origin, ray.Direction, farthest, body.Room->Min(), body.Room->Max())) {
            nearest = index;
            least = away;
        }
    }
    return nearest;
}

// The maps are emptied before the nodes are destroyed, so they hold no node that is going away.
// SeqVersion counts up from 0, so -1 differs from it and the next Update rebuilds without waiting
// for the timer.
void ZelkStallVisual::Clear()
{
    for (const auto& [index, body] : std::exchange(_bodies, {}))
        body.Root->Destroy();
    for (const auto& [index, stand] : std::exchange(_shown, {}))
        stand.Root->Destroy();
    _seen = -1;
}

// Dir is in radians and Euler takes degrees: half of pi becomes 90. The place must have a
// position.
void ZelkStallVisual::Put(Node& node, const ZelkStallPlace& place) const
{
    node.SetPosition({place.X, client->HeightAt(place.X, place.Z), place.Z});
    node.SetRotation(Engine::Quat::Euler(0, place.Dir * 180 / std::numbers::pi_v<float>, 0));
}

void ZelkStallVisual::AddBody(const ZelkStallPlace& place)
{
    const auto* const entry = ModelOf(place);
    if (!entry)
        return;
    const auto model = entry->Template();
    // Until the model is loaded no entry goes into _bodies, and that missing entry is what makes
    // Update call again.
    if (!model)
        return entry->LoadModel([](const auto&) {});    // it is tried again in a second
    const Ref<Node> root = model->Clone(&MyNode());
    root->Name = Base::Format("TezgahGovde_{0}_HOX{1}_{2}", place.Index, place.HoxId, entry->name);
    // Measured before Put turns the body, so these extents follow the model's own axes. A body
    // with extents 2 by 1 keeps them here, while its box in the world after a turn of 90 degrees
    // is 1 by 2. BodyAt needs the second one, measured after Put.
    const auto unturned = RoomOf(*root);
    Put(*root, place);
    _bodies[place.Index] = {root, unturned ? std::optional(Engine::Vec2{unturned->Extents.X, unturned->Extents.Z}) : std::nullopt,
                            RoomOf(*root)};
    HoxBodies++;
}

/// For a kind of stall that has no model: a counter under an awning.
void ZelkStallVisual::AddBoxes(const Ref<Node>& stand)
{
    // Each material is made at first use and then shared by the boxes of later stalls.
    const auto paint = [](std::shared_ptr<Material>& material, const Engine::Color& color) {
        if (!material) {
            material = std::make_shared<Material>(Engine::Shader::Find("ZELK/Ortam"));
            material->SetColor("_BaseColor", color);
        }
    };
    const auto add = [&stand](const char* name, const std::shared_ptr<Material>& material, Vec3 at, Vec3 size) {
        Node& box = Engine::MeshRenderer::Create(name, Engine::Mesh::Cube(), material, stand)->MyNode();
        box.SetPosition(at);
        box.SetScale(size);
        return &box;
    };
    constexpr float awningTilt = 12;
    paint(_wood, {0.45f, 0.29f, 0.15f});
    paint(_cloth, {0.72f, 0.16f, 0.12f});
    // Positions are box centres, so the parts stack up: the counter reaches from 0 to 0.9, the top
    // lies on it from 0.9 to 0.96, and the posts stand from 0.9 to 2.1, just under the awning.
    add("Tezgah", _wood, {0, 0.45f, 0}, {1.8f, 0.9f, 0.9f});
    add("Tabla", _wood, {0, 0.93f, 0}, {1.95f, 0.06f, 1});
    for (const float side : {-0.9f, 0.9f})
        add("Direk", _wood, {side, 1.5f, -0.4f}, {0.07f, 1.2f, 0.07f});
    add("Tente", _cloth, {0, 2.15f, -0.05f}, {2.1f, 0.05f, 1.25f})->SetRotation(Engine::Quat::Euler(awningTilt, 0, 0));
}

// Builds the stand once and afterwards only refreshes the name. The boxes belong to the stand, so
// a place without a model shows nothing until it has an owner. While a model is still loading
// there is an entry for it, and no boxes are made.
void ZelkStallVisual::ShowSign(const ZelkStallPlace& place, bool own)
{
    Stand& stand = _shown[place.Index];
    if (!stand.Root) {
        stand.Root = MyNode().AddChild(Base::Format("Tezgah_{0}", place.Index));
        Put(*stand.Root, place);
        if (!ModelOf(place))
            AddBoxes(stand.Root);
        stand.Sign = ZelkStallSign::Create(
            stand.Root, ZelkStall::IsSuper(place.HoxId) ? ZelkStallSign::SuperHeight : ZelkStallSign::Height, client);
    }
    stand.Sign->Set(place.Name, own);
}

void ZelkStallVisual::Update()
{
    const auto* stall = Systems::Running<ZelkStall>();
    // A change of scene clears everything and ends this call; the new places are built from the
    // next one on. _scene is updated only once the map is loaded, because the tests before it end
    // the condition early.
    if (!stall || !client || !client->MapLoaded || std::exchange(_scene, client->SceneId) != client->SceneId)
        return Clear();
    // A new SeqVersion gets through at once. Without one, the pass once a second picks up models
    // that have finished loading.
    if (std::exchange(_seen, stall->SeqVersion) == stall->SeqVersion && Engine::Time::Real() < _next)
        return;
    _next = Engine::Time::Real() + 1;
    for (const auto& [index, place] : stall->Places) {
        if (!place.HasPosition())
            continue;
        if (!_bodies.contains(index))
            AddBody(place);
        // The owner isn't negative here, so the cast to unsigned keeps its value. MyIndex marks
        // the own stall even while the owner told for it doesn't match.
        if (place.HasOwner())
            ShowSign(place, uint32_t(place.Owner) == stall->Link.SelfCrid || index == stall->MyIndex);
        else if (const auto freed = _shown.extract(index))
            freed.mapped().Root->Destroy();
    }
}

}
