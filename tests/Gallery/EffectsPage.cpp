/*
 * Renders one courtyard four times, plain and then under three screen effects, and shows the four
 * pictures together. The effects keep their state in statics, so each is started, photographed and
 * reset before the next begins; otherwise one would show in the following picture.
 */
#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Core/Scene.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Features/ZelkSystems.h"
#include "Presentation/Grafik/ZelkOlumGri.h"
#include "Presentation/Grafik/ZelkSceneHdr.h"
#include "Presentation/Grafik/ZelkSceneZonke.h"

using namespace Zelk::Engine;
using namespace Zelk::Grafik;

namespace {

/// The living picture, the death grey around a sign that keeps its colour, a graded picture, a stunned one.
void Build()
{
    const Ref<Camera> camera = Gallery::Courtyard();
    const auto sign = Node::Create("Sign")->Add<SpriteRenderer>();
    sign->Sprite = Sprite::Of(Texture::White(), {0, 0, 1, 1}, {0.5f, 0.5f}, 1);
    sign->Color = Color::Of(230, 60, 40);
    sign->MyNode().SetPosition({0, 2.6f, 2.5f});
    sign->MyNode().SetScale(Vec3{2.4f, 0.7f, 1});

    ZelkOlumGri::Init();
    ZelkSceneZonke::Init();
    ZelkSceneHdr::Init();
    std::vector<std::shared_ptr<Texture>> pictures;
    // Gives the camera a fresh texture on each call, so earlier pictures are not drawn over.
    const auto take = [&] {
        const auto picture = std::make_shared<RenderTexture>(474, 264);
        camera->Target = picture;
        camera->Render();
        pictures.push_back(picture);
        return picture;
    };
    take();

    ZelkOlumGri::Register2D(&sign->MyNode());
    // Both the present and the next state are set, which leaves no change between them pending.
    ZelkOlumGri::State.State = ZelkOlumGri::State.NewState = ZelkOlumGri::Kip::Gri;
    ZelkOlumGri::State.DeathMode = true;
    take();
    ZelkOlumGri::ResetForTests();

    // The scene reported here has to match SceneRaw below, hence 1 in both.
    ZelkSceneHdr::CurrentScene = [] { return ZelkSceneHdr::SceneId{1}; };
    ZelkSceneHdr::Start(
        {.Start = {12, 2, -10, 1.15f, 1.3f, 8, 1}, .Delay = 1000000, .SceneRaw = 1, .Mode = ZelkSceneHdr::ModeConst});
    take();
    ZelkSceneHdr::Init();

    Node::Create("Game")->Add<Zelk::Systems::ZelkSystems>();    // stuns end without one
    // A clock that stands still keeps the stun from running on between the renders.
    ZelkSceneZonke::Clock = [] { return 0.0f; };
    ZelkSceneZonke::Start(10);
    ZelkSceneZonke::Insts[0].Remaining = 6;
    // Five renders with the camera moving from x 0 to 1 in steps of 0.25. The first four are taken
    // off the list again, so the stun adds one picture, the one at x 1.
    for (int i = 0; i < 5; i++) {
        camera->MyNode().SetPosition({float(i) * 0.25f, 4.2f, -11});
        const auto picture = take();
        if (i < 4)
            pictures.pop_back();
        else
            pictures.back() = picture;
    }
    ZelkSceneZonke::Init();
    // The camera still has the last stun picture as its target, and the effect has been reset by
    // now.
    camera->SetEnabled(false);
    Gallery::Show(pictures, 2);
}

const Gallery::Page page("effects", &Build);

}
