/*
 * Puts together the scene "Game": a camera, one node that carries the client and the features
 * around it, a preview of the character, and a canvas with the debug text and the game's windows.
 * Registration happens before main starts, and main later loads the scene by its name. The client
 * is what ties the parts together: Build creates it early, gives it the camera and the combat
 * component, and then hands it to the components that have a field for it.
 */
#include "Engine/Animation/Controller.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkShortcutSync.h"
#include "Features/Character/ZelkStanceVisual.h"
#include "Features/Character/ZelkWeaponStance.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemHotkeys.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkillFx.h"
#include "Features/Skills/ZelkSkillStates.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Social/ZelkSocialWorld.h"
#include "Features/Travel/ZelkAutoPathRunner.h"
#include "Features/Travel/ZelkFollowPet.h"
#include "Features/Travel/ZelkGatherVisual.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/ZelkSystems.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkHud.h"
#include "Game/Units/ZelkCharacterPreview.h"
#include "Presentation/Fx/ZelkCameraShake.h"
#include "Presentation/Fx/ZelkCombatFx.h"
#include "UI/ZelkGameUi.h"

// What stands in the game from the beginning to the end. Maps come and go beside it.
namespace Zelk::App {

using namespace Engine;

namespace {

// Listener, follower and shake all sit on the camera's own node, so they share its place in the
// world. Build looks the ZelkFollowCamera up there again.
Ref<Camera> AddCamera(Scene& scene)
{
    const Ref<Camera> camera = scene.AddRoot("Kamera")->Add<Camera>();
    camera->MainCamera = true;
    camera->Far = 600;
    camera->MyNode().Add<AudioListener>();
    camera->MyNode().Add<Game::ZelkFollowCamera>();
    camera->MyNode().Add<Fx::ZelkCameraShake>();
    return camera;
}

/// Where developers read how the game stands.
void AddDebugText(Ui::Canvas& canvas, const Ref<Game::ZelkGameClient>& client)
{
    const auto addLabel = [&](const char* name, float y, float height) {
        // `y` counts downwards from the top and is therefore negated. The status begins at 12 and
        // is 130 high, which puts the hint at 142: a change to one height must move what stands
        // below it.
        const auto box = Ui::Box::Create(name, &canvas.Box(), {{0, 1}, {0, 1}, {0, 1}, {12, -y}, {900, height}});
        const Ref<Ui::Label> label = box->Add<Ui::Label>();
        label->SetFontSize(15);
        label->SetOutline(0.2f, {0, 0, 0});
        // Otherwise a box 900 wide would catch clicks meant for what lies beneath it.
        label->PointerTarget = false;
        return label;
    };
    const Ref<Game::ZelkHud> hud = canvas.MyNode().Add<Game::ZelkHud>();
    hud->client = client;
    hud->status = addLabel("Durum", 12, 130);
    hud->hint = addLabel("Ipucu", 142, 20);
    // Turkish for "hide / show this text".
    hud->hint->SetText("Ctrl+F3: bu yazıyı gizle / göster");
}

void Build(Scene& scene)
{
    const Ref<Camera> camera = AddCamera(scene);
    const Ref<Node> game = scene.AddRoot("Oyun");

    // Must come before the components below that are given it. Fields are filled in only after Add
    // has returned, so a component can't count on them while it is being added.
    const Ref<Game::ZelkGameClient> client = game->Add<Game::ZelkGameClient>();
    client->cam = camera;
    // AddCamera returns only the camera, so the rig is fetched from its node; it has to be added
    // there for this to find it.
    client->camRig = camera->MyNode().Find<Game::ZelkFollowCamera>();
    client->combat = game->Add<Game::ZelkCombat>();
    // Figure and controller share one path; the type asked for tells the two loads apart.
    client->warriorTemplate = Assets::Load<Template>("Figures/C_ZhuJue_NanZhanShi_001");
    client->warriorController = Assets::Load<AnimationController>("Figures/C_ZhuJue_NanZhanShi_001");
    client->markerMaterial = std::make_shared<Material>(Shader::Find("ZELK/Ortam"));

    game->Add<Fx::ZelkCombatFx>();
    // From here on, a component that needs the client from outside gets it in the statement that
    // adds it. The others, such as ZelkSkills, are given nothing here.
    game->Add<Systems::ZelkSystems>()->client = client;
    game->Add<Game::ZelkPk>();
    game->Add<Skills::ZelkSkills>();
    game->Add<Skills::ZelkSkillBar>();
    game->Add<Skills::ZelkSkillFx>();
    game->Add<Skills::ZelkSkillStates>();
    game->Add<Character::ZelkShortcutSync>();
    game->Add<Character::ZelkWeaponStance>();
    game->Add<Character::ZelkStanceVisual>();
    game->Add<Social::ZelkSocialWorld>()->client = client;
    game->Add<Game::ZelkRide>()->client = client;
    game->Add<Game::ZelkFollowPet>()->client = client;
    // Written out in full because `using namespace Engine` brings in Engine::World, with which a
    // bare World would clash.
    game->Add<Zelk::World::ZelkAutoPathRunner>()->client = client;
    game->Add<Zelk::World::ZelkGatherVisual>()->client = client;
    game->Add<Items::ZelkInventory>()->client = client;
    game->Add<Items::ZelkGroundItems>()->client = client;
    game->Add<Items::ZelkEquipAppearance>()->client = client;
    game->Add<Items::ZelkItemHotkeys>()->showShopList = false;
    // On a root of its own, apart from the node that carries the game's features.
    scene.AddRoot("Onizleme")->Add<Game::ZelkCharacterPreview>()->client = client;

    const Ref<Ui::Canvas> canvas = scene.AddRoot("Arayuz")->Add<Ui::Canvas>();
    canvas->SetReferenceSize({1280, 720});    // the legacy windows were made for such screens
    AddDebugText(*canvas, client);
    const Ref<UI::ZelkGameUi> ui = canvas->MyNode().AddChild("ArayuzKoku")->Add<UI::ZelkGameUi>();
    ui->client = client;
    ui->canvas = canvas;
}

// The comma calls Register for its effect and leaves true as the value. Nothing else refers to
// this constant, so from a static library the linker could drop the whole object, and "Game" would
// be unknown.
const bool isRegistered = (Scene::Register("Game", &Build), true);

}

}
