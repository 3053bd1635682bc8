/*
 * Registers pages that show figures in rows, as strips of clip samples and as a crowd on a map.
 * The builders place figures through the helpers of the stage and either let their controllers
 * run, start a clip by the ending of its name, or pose them once without an animator. Two small
 * components move figures while the frames of a page run: one ties a rider to a horse, the other
 * leads a figure round a circle. The static array at the end registers all of it.
 */
#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Animation/Animator.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Environment.h"
#include "Engine/Terrain/Terrain.h"

using namespace Zelk::Engine;

namespace {

const char* const Classes[] = {"C_ZhuJue_NanZhanShi_001", "C_ZhuJue_NvZhanShi_001", "C_ZhuJue_NanFaShi_001",
                               "C_ZhuJue_NvFaShi_001",    "C_ZhuJue_NvYiSheng_001", "C_ZhuJue_NanYiSheng_001",
                               "C_ZhuJue_HuoFaShi_001",   "C_ZhuJue_NvQuanShi_001"};
const char* const Locals[] = {"Sakin_Hanci_001",   "Sakin_Tuccar_001",      "Sakin_Ihtiyar_001", "Sakin_Cicekci_001",
                              "Sakin_Nobetci_001", "Sakin_Ciftci_001",      "Sakin_Demirci_001", "Sakin_Otaci_001",
                              "Sakin_Katip_001",   "Sakin_SenlikBasi_001",  "Sakin_Depocu_001",  "Sakin_Muneccim_001",
                              "Sakin_Tellal_001",  "Sakin_KilicUstasi_001", "Sakin_Usta_001",    "Sakin_Zanaatkar_001"};
const char* const Foes[] = {"Canavar_Haydut_001",     "Canavar_Reis_001",   "Canavar_Golge_001", "Canavar_Talebe_001",
                            "Canavar_AtesDansci_001", "Canavar_TasDev_001", "Ruh_001",           "Karabasan_001"};
const char* const Wonders[] = {"Masal_DevGozu_001", "Masal_DevBurnu_001", "Masal_DevKulagi_001",
                               "Masal_DevAgzi_001", "Masal_Gong_001",     "Canavar_Solucan_001"};

// Takes the camera that Yard has made and aims it anew, so the sun, sky and floor of the yard come
// along. The position is set before LookAt, which turns the camera from where it then stands.
Ref<Camera> LookFrom(const Vec3& eye, const Vec3& at, float fieldOfView)
{
    const Ref<Camera> camera = Gallery::Yard();
    camera->FieldOfView = fieldOfView;
    camera->MyNode().SetPosition(eye);
    camera->MyNode().LookAt(at);
    return camera;
}

/// Those that one can play, at ease.
void BuildClasses()
{
    LookFrom({0, 1.6f, -9.2f}, {0, 1.0f, 0}, 26);
    for (size_t i = 0; i < std::size(Classes); i++) {
        // Eight figures stand at x from -2.94 to 2.94, centred on 3.5. The outer ones come up to
        // 0.29 nearer to the camera and turn by up to about 12 degrees, which bends the row into a
        // shallow arc.
        const float x = (float(i) - 3.5f) * 0.84f;
        const Ref<Animator> figure = Gallery::Figure(Classes[i], {x, 0, std::abs(x) * -0.1f}, 180 + x * 4);
        for (const auto& clip : figure->Controller()->Clips())
            if (clip->Name.ends_with("_HuXi_001"))
                figure->Play(NameHash(clip->Name), float(i) * 0.3f);
    }
}

/// Keeps the rider in the saddle.
struct Seat : Component {
    Ref<Node> Back, Rider;
    void LateUpdate() override
    {
        constexpr Vec3 saddle{0, 0.13f, -0.1f};    // from the horse's back
        constexpr float hips = 0.94f;              // of the rider, above his own place
        // The saddle offset turns with the bone, while the hips are taken off straight down in the
        // world. Only the position is written, so the rider keeps the yaw that he was created
        // with; it has to match the horse's.
        Rider->SetPosition(Back->ToWorld(saddle) - Vec3{0, hips, 0});
    }
};

/// Who lives in the villages, and how one leaves them.
void BuildLocals()
{
    LookFrom({0, 3.6f, -12.5f}, {0, 0.9f, 0}, 26);
    // Two locals share a column: i / 2 picks the column and the odd one stands behind. Numbers 0
    // and 1 get x = -4.325, numbers 14 and 15 get x = 2.325, which leaves the right side to the
    // horse.
    for (size_t i = 0; i < std::size(Locals); i++)
        Gallery::Figure(Locals[i], {(float(i / 2) - 3.5f) * 0.95f - 1.0f, 0, i % 2 ? 1.4f : -0.8f}, 180);

    const Ref<Animator> horse = Gallery::Figure("Binek_At_001", {3.6f, 0, 0}, 125);
    // Uses a riding controller in place of the figure's own. The empty position does not matter,
    // since Seat sets it.
    const Ref<Animator> rider = Gallery::Figure(Classes[0], {}, 125, std::string(Classes[0]) + "_Binici");
    for (const Ref<Animator>& each : {horse, rider})
        each->SetBool(NameHash("Kos"), true);
    const Ref<Seat> seat = horse->MyNode().Add<Seat>();
    seat->Back = horse->MyNode().FindDeep("Bip01 Spine");
    seat->Rider = &rider->MyNode();
}

/// What lurks outside, and what stories tell of.
void BuildFoes()
{
    LookFrom({0, 5, -14}, {0, 1, 0}, 30);
    // Centred on 2.5 although there are eight, so the row runs from -2.625 to 4.725 and leaves
    // room on the left for the two animals. A foe without a clip of that ending stays as its
    // controller has it.
    for (size_t i = 0; i < std::size(Foes); i++)
        Gallery::Play(*Gallery::Figure(Foes[i], {(float(i) - 2.5f) * 1.05f, 0, -1.6f}, 180), "ZhanDouHuXi", 0);
    for (size_t i = 0; i < std::size(Wonders); i++)
        Gallery::Figure(Wonders[i], {(float(i) - 2.5f) * 2 - 0.6f, 0, 2.2f}, 180);
    Gallery::Figure("Canavar_Kurt_001", {-4.6f, 0, -0.6f}, 130);
    Gallery::Figure("Canavar_YabanDomuzu_001", {-4.2f, 0, -2.2f}, 130);
    Gallery::Figure("Masal_Tunel_001", {6.2f, 0, 5}, 190);
}

/// Every clip of a figure as a strip, from its beginning to its end.
void BuildMoves(const char* name, float width, float height)
{
    const Ref<Camera> camera = Gallery::Yard();
    // Found by the name that Yard gives its floor; renaming it there would break this.
    FindNode("Ground")->Destroy();
    const auto clips = Assets::LoadAll<AnimationClip>(std::string("Figures/") + name);
    // Rounds up, so a last column may stay partly empty: 11 clips make 2 columns of 6 rows, 9
    // clips make 1 column of 9.
    const int columns = clips.size() > 9 ? 2 : 1, rows = (int(clips.size()) + columns - 1) / columns;
    // As many samples as fit a picture 1.7 times as wide as high. With 6 rows of 2.3 and 2 columns
    // of 1.25 wide figures this is 23.46 / 2.5, cut to 9 samples for each clip.
    const int samples = int(1.7f * float(rows) * height / (float(columns) * width));
    camera->Orthographic = true;
    // Half of the visible height, so the rows fill the picture from top to bottom.
    camera->OrthographicSize = float(rows) * height / 2;
    camera->MyNode().SetPosition({0, 0, -40});
    camera->MyNode().SetRotation({});
    camera->ClearMode = Camera::Clear::Color;
    camera->Background = Color::Of(150, 172, 182);
    // The camera stands 40 away, beyond the 20 at which the yard's fog begins, so the figures
    // would be tinted.
    Environment::Active().FogMode = Environment::Fog::Off;
    for (size_t i = 0; i < clips.size(); i++)
        for (int sample = 0; sample < samples; sample++) {
            const Ref<Node> figure = Assets::Load<Template>(std::string("Figures/") + name)->Clone();
            // Clips run down the first column, then down the second. With 6 rows and 9 samples,
            // clip 7 starts at place 9 in row 1.
            const int column = int(i) / rows * samples + sample;
            // Centres the strip on x = 0. The 0.94 puts the feet 6 % of a row above its lower
            // edge: row 0 of 6 spans 4.6 to 6.9 and its figure stands at 4.738.
            figure->SetPosition({(float(column) - float(columns * samples - 1) / 2) * width,
                                 (float(rows) / 2 - float(int(i) % rows) - 0.94f) * height, 0});
            figure->SetRotation(Quat::Euler(0, 130, 0));
            // Poses the clone once, with no animator to move it on. Dividing by samples - 1 makes
            // the last pose fall on the very end of the clip.
            Sample(*clips[i], clips[i]->Length * float(sample) / float(samples - 1), *figure);
        }
}

/// People come and go.
struct Stroller : Component {
    Ref<Terrain> Ground;
    Vec3 Middle;
    float Radius = 5, Speed = 1.7f, Angle = 0;
    void Update() override
    {
        // Speed is along the ground, so dividing by the radius gives radians: 1.7 on a radius of 5
        // is 0.34 a second. A speed of 0 leaves the figure standing at its first angle.
        Angle += Speed / Radius * Time::Delta();
        Vec3 at = Middle + Vec3{std::cos(Angle), 0, std::sin(Angle)} * Radius;
        at.Y = Ground->SampleHeight(at);
        MyNode().SetPosition(at);
        // The direction is the derivative of the circle, so he looks where he walks.
        MyNode().SetRotation(Quat::Look({-std::sin(Angle), 0, std::cos(Angle)}));
    }
};

/// Market day: everybody in a phase of his own.
void BuildCrowd()
{
    PackagedScenes::Register();
    // The scene has to be active before the terrain is looked up and the camera and figures are
    // created in it.
    Scene::SetActive(Scene::Load("Pinarbasi"));
    const auto ground = FindAny<Terrain>();
    const Vec3 square{236, 0, 112};
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->MainCamera = true;
    camera->FieldOfView = 46;
    camera->MyNode().SetPosition({236, ground->SampleHeight({236, 0, 96}) + 3.6f, 96});
    camera->MyNode().LookAt({236, ground->SampleHeight(square) + 0.8f, 112});
    for (int i = 0; i < 150; i++) {
        // Every third one is a class, the others are locals: 3 gives Classes[1], 4 gives
        // Locals[4].
        const std::string name = i % 3 ? Locals[size_t(i) % std::size(Locals)] : Classes[size_t(i) / 3 % std::size(Classes)];
        // The square is only a first place; Stroller moves the figure to its circle at the first
        // Update.
        const Ref<Animator> animator = Gallery::Figure(name, square, 0);
        const auto walks = [&](const char* ending) {
            for (const auto& clip : animator->Controller()->Clips())
                if (clip->Name.ends_with(ending))
                    animator->Play(NameHash(clip->Name), float(i) * 0.37f);
        };
        const Ref<Stroller> stroller = animator->MyNode().Add<Stroller>();
        stroller->Ground = ground;
        // A grid of 13 columns, 1.9 apart, and 12 rows, 2.1 apart, around the square. Number 149
        // falls in column 6 and row 11, so its middle lies 11.4 - 1.9 * 6 = 0 across and 12.6
        // further on.
        stroller->Middle = square + Vec3{float(i % 13 - 6) * 1.9f, 0, float(i / 13 - 5) * 2.1f};
        stroller->Radius = 1.2f + float(i % 4) * 0.9f;
        stroller->Angle = float(i) * 2.4f;
        // Two of five stand still; the clip chosen below depends on this, so the speed has to be
        // set first.
        stroller->Speed = i % 5 < 2 ? 0 : 1.7f;
        walks(stroller->Speed > 0 ? "_Zou_001" : "_HuXi_001");
    }
}

// The registry keeps the addresses of these elements, so they must live as long as the program and
// not be copied elsewhere.
const Gallery::Page pages[] = {
    {"people-classes", &BuildClasses},
    {"people-locals", &BuildLocals},
    {"people-foes", &BuildFoes},
    {"people-crowd", &BuildCrowd},
    {"moves-guardian", [] { BuildMoves("C_ZhuJue_NanZhanShi_001", 1.25f, 2.3f); }},
    {"moves-fighter", [] { BuildMoves("C_ZhuJue_NvQuanShi_001", 1.25f, 2.3f); }},
    {"moves-healer", [] { BuildMoves("C_ZhuJue_NvYiSheng_001", 1.25f, 2.3f); }},
    {"moves-bandit", [] { BuildMoves("Canavar_Haydut_001", 1.25f, 2.3f); }},
    {"moves-wolf", [] { BuildMoves("Canavar_Kurt_001", 1.7f, 1.8f); }},
    {"moves-horse", [] { BuildMoves("Binek_At_001", 2.5f, 2.6f); }},
    {"moves-cart", [] { BuildMoves("Kervan_Araba_001", 5.5f, 2.8f); }},
};

}
