/*
 * Watches the pointer over the game world and changes its look above gates and above targets that
 * can be attacked. Two components, created once after the first scene, do this in LateUpdate, and
 * both need a client with a loaded map. The gate one also shows the destination's name beside the
 * pointer. Each keeps its last result to save work: the gate one until pointer, camera or scene
 * changes, the other until the pointer moves or a short time has passed.
 */
#include "UI/Hud/ZelkW5Hovers.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Travel/ZelkGateFx.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Hud/HudLook.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkCombatUi.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
namespace Gates = World::ZelkGates;

namespace {

const Engine::StartHook bootGate("ZelkW5GateHover", Engine::Wave::AfterFirstScene, &ZelkW5GateHover::Boot);
const Engine::StartHook bootAttack("ZelkW5AttackHover", Engine::Wave::AfterFirstScene, &ZelkW5AttackHover::Boot);

template <typename Hover>
void KeepForGood(const char* name)
{
    // At most one instance exists, and none with the legacy HUD. Surviving scene loads matters
    // because Boot is hooked to the first scene only.
    if (Hover::Instance || HudLook::Legacy())
        return;
    Hover::Instance = Node::Create(name)->Add<Hover>();
    Hover::Instance->MyNode().SurviveSceneLoads();
}

/// Unset until there is a map to point at.
Ref<ZelkGameClient> ClientWithMap()
{
    const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
    return ui && ui->client && ui->client->cam && ui->client->MapLoaded ? ui->client : nullptr;
}

}

// ---- gates

void ZelkW5GateHover::Boot() { KeepForGood<ZelkW5GateHover>("W5GecitFare"); }
std::string ZelkW5GateHover::ShownName() const { return IsOn(Label()) ? _label->ShownText() : std::string(); }
Ref<Box> ZelkW5GateHover::Label() const { return BoxOf(_label); }

void ZelkW5GateHover::Hide()
{
    Hovered.reset();
    if (_label)
        _label->MyNode().SetActive(false);
    // The exchange withdraws the pointer's look only if it was set, so calling Hide on every frame
    // costs little.
    if (std::exchange(OnJump, false))
        ZelkLinkCursor::SetChangeScene(this, false);
}

void ZelkW5GateHover::LateUpdate()
{
    const Ref<ZelkGameClient> client = ClientWithMap();
    if (!client || !(client->Self || PointerOverride)) {
        // Forgetting the scene forces a new Pick once a map is there again, even if pointer and
        // camera have not moved.
        _scene.reset();
        return Hide();
    }
    // Without a finger on the screen there is nothing that hovers.
    if (!PointerOverride && Engine::Input::FingerHasLeft())
        return Hide();
    const Vec2 pointer = PointerOverride.value_or(Engine::Input::Mouse());
    const Vec3 eye = client->cam->MyNode().WorldPosition();
    const int32_t scene = World::ZelkGateFx::SceneHook ? World::ZelkGateFx::SceneHook() : client->SceneId;
    // The distance is squared, so 1e-4 stands for a camera movement of 0.01.
    if (pointer != _pointer || (eye - _eye).LengthSquared() > 1e-4f || scene != _scene) {
        _pointer = pointer;
        _eye = eye;
        _scene = scene;
        Pick(*client, Gates::ForScene(scene), pointer);
    }
    // Checked on every frame, unlike the gate itself, because characters and windows can come
    // under a resting pointer. _jump stands first, so the other picks are spared away from gates.
    if (!_jump || (!PointerOverride && client->ui && client->ui->IsOverUi(pointer)) || client->PickNpc(pointer)
        || client->PickPlayer(pointer))
        return Hide();

    Hovered = _gate;
    OnJump = true;
    ZelkLinkCursor::SetChangeScene(this, true);
    // A jump block may have no gate found for it; the pointer still changes, but no name is shown.
    if (_gate && client->ui)
        ShowName(*client, pointer);
    else if (_label)
        _label->MyNode().SetActive(false);
}

void ZelkW5GateHover::Pick(const ZelkGameClient& client, const Gates::List& gates, Vec2 pointer)
{
    // Without gates in the scene the ground is not searched at all.
    const std::optional<Vec3> ground = gates.empty() ? std::nullopt : client.TryPickGround(pointer);
    _jump = ground && client.IsWalkable(ground->X, ground->Z) && Gates::OnJumpBlock(gates, ground->X, ground->Z);
    const World::ZelkGate* const gate = _jump ? Gates::At(gates, ground->X, ground->Z) : nullptr;
    // Keeps a copy, so the result does not depend on the list staying in place.
    _gate = gate ? std::optional(*gate) : std::nullopt;
}

void ZelkW5GateHover::ShowName(const ZelkGameClient& client, Vec2 pointer)
{
    const Ref<Canvas> canvas = client.ui->canvas->Root();
    if (!_label) {
        const Ref<Box> box = ZelkW5Ui::R("W5GecitAdi", &canvas->Box(), BottomLeft, {}, {400, 24}, TopLeft);
        box->MyNode().SetFirstSibling();    // below all windows
        _label = ZelkW5Ui::PlainName(Caption(box, "", {.size = Th().sizeBody, .align = Align::TopLeft}));
        // A new label is empty, so the remembered text number has to go, or the comparison below
        // could skip writing the name.
        _named.reset();
    }
    if (std::exchange(_named, _gate->RemoteNameTextId) != _gate->RemoteNameTextId)
        _label->SetText(Game::ZelkTexts::Format(Game::ZelkTexts::Get(_gate->RemoteNameTextId)));
    // The label is pinned to the lower left corner, so the origin of the canvas is taken off: with
    // an area starting at x -960, a local x of -860 becomes 100. If no point is found, the label
    // stays where it was.
    if (const auto at = ZelkCombatUi::ScreenToLocal(canvas, client.cam, pointer + Vec2{NameDx, 0}, &canvas->Box()))
        Label()->SetPosition(*at - Vec2{canvas->Box().Area().X, canvas->Box().Area().Y});
    _label->MyNode().SetActive(true);
}

// ---- attacks

void ZelkW5AttackHover::Boot() { KeepForGood<ZelkW5AttackHover>("W5SaldiriFare"); }

void ZelkW5AttackHover::Show(uint32_t crid, bool player)
{
    HoveredIsPlayer = player;
    // Tells the link cursor only when the target changes; 0 means that there is none.
    if (std::exchange(HoveredCrid, crid) != crid)
        ZelkLinkCursor::SetAttack(this, crid != 0);
}

void ZelkW5AttackHover::LateUpdate()
{
    const Ref<ZelkGameClient> client = ClientWithMap();
    const Ref<Skills::ZelkSkills> skills = Skills::ZelkSkills::Instance;
    if (!client || !client->Self || !client->SelfReady || !skills || (client->combat && client->combat->Dead()))
        return Off();
    const Vec2 pointer = PointerOverride.value_or(Engine::Input::Mouse());
    // A resting pointer keeps the last answer until Recheck has passed. The repeat is needed
    // because a target can walk under it or away from it.
    if (std::exchange(_pointer, pointer) == pointer && Engine::Time::Unscaled() < _next)
        return;
    _next = Engine::Time::Unscaled() + Recheck;
    Checks++;

    const Ref<Game::ZelkNpc> npc = client->PickNpc(pointer);
    // An NPC goes before a player at the same spot, so at most one of the two is set.
    const Ref<Game::ZelkAvatar> player = npc ? nullptr : client->PickPlayer(pointer);
    if (!(npc || player) || !skills->CanNormalAttack(npc, player)
        || (!PointerOverride && client->ui && client->ui->IsOverUi(pointer)))
        return Off();
    Show(npc ? npc->crid : player->crid, bool(player));
}

}
