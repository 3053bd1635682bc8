/*
 * Shows a map without a game around it and draws pictures of it. The constructor sets the
 * arguments, then the graphics and a camera that outlives the scenes; Show loads a map and aims
 * the camera, and Draw returns the picture. Both go through Settle, which runs frames until no
 * content is pending.
 */
#include "MapStage.h"

#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/World.h"
#include "Engine/Terrain/Terrain.h"
#include "Game/Icerik/ZelkIcerik.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "Presentation/Grafik/ZelkWeatherBridge.h"
#include "Presentation/Grafik/ZelkWeatherFeature.h"

#include <unistd.h>

using namespace Zelk::Engine;
namespace Grafik = Zelk::Grafik;

MapStage::MapStage(std::vector<std::string> arguments) : _before(Application::Arguments())
{
    // Set before the Init calls below, so that these already find them.
    arguments.insert(arguments.end(), {"-zelkMobilKalite", "0", "-zelkGrafik", "0"});
    Application::SetArguments(std::move(arguments));
    PackagedScenes::Register();
    Grafik::Weather::ZelkWeatherBridge::Kaydol();
    Grafik::Weather::ZelkWeatherFeature::Init();
    Grafik::ZelkGrafik::Init();

    const Ref<Node> eye = Node::Create("Camera");
    eye->SurviveSceneLoads();
    Camera = eye->Add<Zelk::Engine::Camera>();
    Camera->MainCamera = true;
    Camera->FieldOfView = 50;
    Grafik::ZelkGrafik::ConfigureCamera(Camera);
}

MapStage::~MapStage()
{
    // The camera's node survives scene loads, so no unload would remove it.
    if (Camera)
        Camera->MyNode().DestroyNow();
    Application::SetArguments(_before);
}

void MapStage::Show(const Place& place)
{
    // The new map is loaded and active before the old one goes.
    const Ref<Scene> before = std::exchange(Map, Scene::Load(place.Map));
    Scene::SetActive(Map);
    if (before)
        before->Unload();
    Settle();

    const Ref<Terrain> ground = FindAny<Terrain>();
    // Heights in a place count from the ground: 2 above ground at 10 gives 12. The map must have a
    // terrain.
    const auto lifted = [&](const Vec3& at) { return at + Vec3{0, ground->SampleHeight(at), 0}; };
    Camera->MyNode().SetPosition(lifted(place.From));
    Camera->MyNode().LookAt(lifted(place.To));
}

void MapStage::Settle()
{
    namespace Content = Zelk::Icerik::ZelkIcerik;
    // Nothing needs to be drawn while the frames only drive the loading.
    Camera->SetEnabled(false);
    World::Frame(0);
    // Failed and unknown content counts as done: 5 started are settled by 3 loaded, 1 failed and 1
    // unknown. The limit is at least 30 seconds.
    for (int frames = 0; Content::Started > Content::Loaded + Content::Failed + Content::Unknown; frames++) {
        if (frames > 30000)
            throw std::runtime_error("never came: " + Content::Summary());
        usleep(1000);
        World::Frame(0);
    }
    Camera->SetEnabled(true);
}

std::shared_ptr<RenderTexture> MapStage::Draw(int width, int height)
{
    constexpr int UntilAllIsThere = 2;    // frames: the grass grows as it is seen
    Settle();
    // The first frames only make things appear, so they are cheap: 1920 x 1080 becomes 240 x 135,
    // without shadows.
    Camera->Target = std::make_shared<RenderTexture>(width / 8, height / 8);
    Camera->Shadows = false;
    for (int frame = 0; frame < UntilAllIsThere; frame++)
        World::Frame(0);
    Camera->Shadows = true;
    Camera->Target = std::make_shared<RenderTexture>(width, height);
    World::Frame(0);
    // The caller gets the picture, and the camera no longer draws into it.
    return std::exchange(Camera->Target, nullptr);
}
