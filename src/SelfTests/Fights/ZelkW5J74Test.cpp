#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Presentation/Grafik/ZelkOlumGri.h"
#include "Presentation/Grafik/ZelkSceneHdr.h"
#include "Protocol/Game/Core/Nucl.h"
#include "SelfTests/Fights/GreyPictures.h"
#include "SelfTests/Fights/Questions.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/ZelkW5ReliveUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Engine::Vec3;
using Grafik::ZelkOlumGri;
using Grafik::ZelkSceneHdr;
using Kip = ZelkOlumGri::Kip;
using UI::ZelkW5ReliveUi;

/// The world fades to grey when the player dies, and back when he lives. Time is the scenario's own, so each value of the fade is
/// known beforehand.
class ZelkW5J74Test final : public Scenario {
    Routine Steps() override;
    Routine Alive();
    Routine Death();
    Routine Signs();
    Routine Transparent(bool colour);
    Routine Revival();
    Routine RedName();
    Routine Graded();
    Routine Loading();
    Routine Reentry();

    Routine Die();
    Routine Live();
    Routine At(float since);    // the last death or revival
    Routine DieToGrey();
    Routine Compare(std::string what);
    Routine Costs(const char* what);
    Engine::Ref<Engine::SpriteRenderer> Sign(Vec3 place, const Engine::Color& colour) const;
    Engine::Rect Around(const Engine::Component& thing, float half = 3) const;

    static ZelkOlumGri::Durum& S() { return ZelkOlumGri::State; }
    static bool IsGrey() { return S().State == Kip::Gri; }
    void CheckFade(Kip direction, float wanted)
    {
        Check(S().State == direction && std::abs(S().Value - wanted) < 0.011f,
              Format("geçiş: v {0:0.000} (beklenen {1:0.000})", S().Value, wanted));
    }
    float _now = 500, _begin = 500;
    int32_t _pk = 0;
};

namespace {

constexpr uint32_t Self = 0x7EEC7401, Other = 0x7EEC7402;
constexpr Base::Vec2 Home{454, 763};

const Scenario::Entry<ZelkW5J74Test>
    entry({.Switch = "-zelkW5J74Test",
           .Tag = "[W5-J74]",
           .Kind = ScenarioKind::Offline,
           .World = {.Place = Home, .Level = 30, .Crid = Self, .CameraDistance = 14, .Detail = "çevrimdışı J74 testi"},
           .Form = ReportForm::Lines,
           .Files = "j74_"});

}

Routine ZelkW5J74Test::Steps()
{
    co_await WaitFor([] { return bool(ZelkW5ReliveUi::Instance); }, 6, "W5 diriliş penceresi");
    if (!ZelkW5ReliveUi::Instance)
        co_return;
    undo.Set(ZelkOlumGri::Clock, [this] { return _now; });
    undo.Set(ZelkW5ReliveUi::NowHook, [] { return 1000.0f; });
    undo.Set(ZelkW5ReliveUi::PkLevelHook, [this] { return _pk; });
    undo.Set(ZelkW5ReliveUi::SceneHook, [] { return 1; });
    client->camRig->target = &client->Self->MyNode();
    client->camRig->SnapNow();
    const auto other = std::make_shared<Net::SoldierInitData>();
    other->PlayerName = "Işıl";
    other->PosX = other->DestX = Home.X + 2.2f;
    other->PosZ = other->DestZ = Home.Y + 1.5f;
    Inject(Net::PlayerObjectEvent{.Crid = Other, .Init = other});
    co_await Seconds(1.5);

    co_await Alive();
    co_await Death();
    co_await Signs();
    co_await Transparent(/*colour*/ false);
    co_await Revival();
    co_await RedName();
    co_await Graded();
    co_await Loading();
    co_await Reentry();
}

// ---- life, death and time

Routine ZelkW5J74Test::At(float since)
{
    _now = _begin + since;
    co_await Frames(2);
}

Routine ZelkW5J74Test::Die()
{
    _begin = _now += 1000;
    Inject(Net::DeathEvent{.Crid = Self, .Info = {.PosX = Home.X, .PosZ = Home.Y, .ReliveTime = 0, .ReliveType = 0}});
    co_await Frames(2);
}

Routine ZelkW5J74Test::Live()
{
    _begin = _now;
    Inject(Net::ObjPosEvent{.Crid = Self, .X = Home.X, .Z = Home.Y, .Nucl = Protocol::Game::Nucl::NUCL_IDLE});
    co_await Frames(2);
}

Routine ZelkW5J74Test::DieToGrey()
{
    co_await Die();
    co_await At(0.01f);
    co_await At(4.2f);
    Check(S().DeathMode && IsGrey(), "ölüm: 4 sn sonra gri");
}

Routine ZelkW5J74Test::Compare(std::string what)
{
    co_await DrawnFrame();
    const GreyPictures pictures(*this);
    pictures.Check(*this, what);
    if (S().Value < 0.6f)
        Check(pictures.Keeps(Around(*client->Self, 6)) != S().DeathMode,
              what + (S().DeathMode ? ": karakter de gri" : ": karakter renkli"));
    if (const auto other = client->Others.Find(Other); other && S().Value == 0) {
        const auto plate = (*other)->MyNode().FindBelow<Game::ZelkLabel>();
        const Vec3 name = client->cam->WorldToScreen(plate->MyNode().WorldPosition());
        const float width = float(pictures.Colour.Width) / 20, height = float(pictures.Colour.Height) / 40;
        Check(pictures.KeepsLetters({name.X - width / 2, name.Y - 4, width, height}), what + ": «Işıl» levhası aynı renkte");
    }
    co_await Shot(what);
}

Routine ZelkW5J74Test::Costs(const char* what)
{
    const int before = ZelkOlumGri::Frames;
    co_await DrawnFrame();
    Check(!S().Renders() && ZelkOlumGri::Frames == before, std::string(what) + ": renk, geçiş kuyruğa girmiyor");
}

// ---- the fades

Routine ZelkW5J74Test::Alive()
{
    Check(!S().DeathMode && ZelkOlumGri::Registered2D() > 0,
          Format("canlı: 2B levhalar kayıtlı ({0})", ZelkOlumGri::Registered2D()));
    co_await Costs("canlı");
}

Routine ZelkW5J74Test::Death()
{
    co_await Die();
    Check(ZelkW5ReliveUi::Instance->NormalOpen() && S().DeathMode, "ölüm → diriliş penceresi + gri kip");
    co_await At(0.01f);
    for (const auto& [since, wanted] : {std::pair(1.0f, 0.75f), std::pair(2.0f, 0.5f)}) {
        co_await At(since);
        CheckFade(Kip::RenktenGriye, wanted);
    }
    co_await Compare("03_olum_2sn");
    co_await At(4.2f);
    Check(IsGrey() && S().Value == 0, "4 sn sonra kalıcı gri");
    co_await Compare("04_olum_gri");
    co_await At(60);
    Check(IsGrey() && S().Renders(), "ölüyken 60 sn sonra da gri");
}

Routine ZelkW5J74Test::Revival()
{
    co_await Live();
    Check(!ZelkW5ReliveUi::Instance->Open() && !S().DeathMode, "NUCL_IDLE → pencere kapandı, gri kip bitti");
    co_await At(0.01f);
    const int masks = ZelkOlumGri::MaskFrames;
    co_await At(2.01f);
    CheckFade(Kip::GridenRenge, 0.5f);
    co_await Compare("06_dirilis_2sn");
    Check(ZelkOlumGri::MaskFrames > masks && ZelkOlumGri::LastMaskRenderers > 0,
          Format("diriliş maskesi: {0} birim çizicisi renkli kalıyor", ZelkOlumGri::LastMaskRenderers));
    co_await Transparent(/*colour*/ true);
    co_await At(4.2f);
    co_await Costs("dirilişten 4 sn sonra");
}

Routine ZelkW5J74Test::RedName()
{
    const auto panel = ZelkW5ReliveUi::Instance;
    _pk = 1;
    co_await DieToGrey();
    Check(panel->RedOpen(), "kırmızı isim → kırmızı pencere + gri kip");
    panel->ClosePanel();
    co_await Frames(1);
    Check(!panel->RedOpen() && client->combat->Dead() && !S().DeathMode,
          "13728 kırmızı pencereyi kapatır → ölüyken bile gri kip biter");
    co_await At(4.3f);
    Check(S().State == Kip::GridenRenge, "griden renge geçiş başladı");
    co_await Live();
    _pk = 0;
    co_await At(10);
    Check(!S().Renders(), "dirilince renk");
}

// ---- what keeps its colours

Engine::Ref<Engine::SpriteRenderer> ZelkW5J74Test::Sign(Vec3 place, const Engine::Color& colour) const
{
    const auto node = Engine::Node::Create("J74Simge");
    node->SetPosition(place);
    node->SetRotation(client->cam->MyNode().WorldRotation());
    const auto sign = node->Add<Engine::SpriteRenderer>();
    sign->Sprite = Engine::Sprite::Of(Engine::Texture::White(), {0, 0, 1, 1}, {0.5f, 0.5f}, 1);
    sign->Color = colour;
    return sign;
}

Engine::Rect ZelkW5J74Test::Around(const Engine::Component& thing, float half) const
{
    const Vec3 at = client->cam->WorldToScreen(thing.MyNode().WorldPosition());
    return {at.X - half, at.Y - half, 2 * half, 2 * half};
}

/// A sign in the world keeps its colours, but makes no hole in a wall before it.
Routine ZelkW5J74Test::Signs()
{
    const Engine::Color red = Engine::Color::Of(230, 30, 30);
    const auto left = client->cam->ViewportRay({0.15f, 0.5f}), right = client->cam->ViewportRay({0.85f, 0.5f});
    const auto wall = Engine::MeshRenderer::Create("J74Duvar", Engine::Mesh::Cube(),
                                                   std::make_shared<Engine::Material>(Engine::Shader::Find("ZELK/Unlit")));
    wall->MyNode().SetPosition(left.At(6));
    wall->MyNode().SetRotation(client->cam->MyNode().WorldRotation());
    wall->MyNode().SetScale({3, 3, 0.3f});
    const auto hidden = Sign(left.At(10), red), open = Sign(right.At(10), red);
    for (const auto& sign : {hidden, open})
        ZelkOlumGri::Register2D(&sign->MyNode());
    co_await Seconds(0.5);
    co_await DrawnFrame();
    const GreyPictures pictures(*this);
    Check(pictures.AsWanted(Around(*hidden), true) > 0.89, "duvar arkasındaki simge maskede delik açmıyor: duvar gri");
    const Engine::Pixel seen = Pixels::Mean(pictures.Colour, Around(*open));
    Check(pictures.AsWanted(Around(*open), false) > 0.89 && seen.R > 150 && seen.G < 100,
          Format("açıktaki simge renkli kalıyor ({0}/{1}/{2})", seen.R, seen.G, seen.B));
    for (const Engine::Component* const thing :
         std::initializer_list<const Engine::Component*>{wall.Get(), hidden.Get(), open.Get()})
        thing->MyNode().Destroy();
}

/// Effects, water and weather are grey with the world of the dead, and coloured while it comes back.
Routine ZelkW5J74Test::Transparent(bool colour)
{
    const auto effect = Sign(client->cam->ViewportRay({0.85f, 0.35f}).At(8), Engine::Color::Of(40, 90, 235, 200));
    const int copies = ZelkOlumGri::CopyFrames;
    co_await DrawnFrame();
    const GreyPictures pictures(*this);
    const bool copied = ZelkOlumGri::CopyFrames > copies;
    Check(pictures.AsWanted(Around(*effect), !colour) > 0.89 && copied == colour,
          colour ? "dirilişte saydam çizim renkli" : "ölüyken saydam çizim sahneyle birlikte gri");
    effect->MyNode().Destroy();
}

// ---- along with others

Routine ZelkW5J74Test::Graded()
{
    const auto scene = Protocol::Game::SceneId::Create(1, 0);
    undo.Set(ZelkSceneHdr::CurrentScene, [=] { return std::optional(scene); });
    undo.Later(&ZelkSceneHdr::Stop);
    const ZelkSceneHdr::Seven values{0, 0, 0, 1.2f, 0.6f, 0, 0.5f};
    ZelkSceneHdr::Start(
        {.Start = values, .End = values, .Delay = 600'000, .SceneRaw = scene.Raw, .Mode = ZelkSceneHdr::ModeConst});
    co_await DieToGrey();
    const int frames = ZelkSceneHdr::Frames;
    co_await Compare("13_13830_olum_gri");
    Check(ZelkSceneHdr::Active() && ZelkSceneHdr::Frames > frames, "13830 gri boyunca da çiziliyor");
    co_await Live();
    co_await At(0.01f);
    co_await At(9);
    Check(!S().Renders() && ZelkSceneHdr::Active(), "13830 açıkken diriliş: gri bitti, 13830 sürüyor");
    ZelkSceneHdr::Stop();
}

Routine ZelkW5J74Test::Loading()
{
    co_await DieToGrey();
    Inject(Net::PhaseEvent{.Phase = Net::NetPhase::LoadingScene, .Detail = "J74 sahne 1"});
    undo.Set(client, &Game::ZelkGameClient::MapLoaded, false);
    co_await Live();
    Check(!ZelkW5ReliveUi::Instance->Open() && S().DeathMode, "yükleme sürerken pencere kapandı ama gri kip sürüyor");
    co_await At(5);
    Check(IsGrey() && S().Renders(), "yükleme boyunca gri");
    client->MapLoaded = true;
    Inject(Net::PhaseEvent{.Phase = Net::NetPhase::InWorld, .Detail = "J74 sahne 1 hazır"});
    co_await WaitFor([] { return !S().DeathMode; }, 10, "yükleme ekranı kapandı → gri kip bitti");
    co_await At(6);
    Check(S().State == Kip::GridenRenge, "harita yüklendi → griden renge");
    co_await At(12);
    Check(!S().Renders(), "4 sn sonra renk");
}

Routine ZelkW5J74Test::Reentry()
{
    const auto panel = ZelkW5ReliveUi::Instance;
    co_await DieToGrey();
    Inject(Net::LeftGameEvent());
    Inject(Net::PhaseEvent{.Phase = Net::NetPhase::CharSelect, .Detail = "J74 çıkış"});
    co_await At(5);
    Check(!S().Renders() && S().Value >= 1 && !panel->Open(), "oyundan çıkış → hemen renk, diriliş penceresi kapandı");
    co_await EnterOffline(Spec.World);
    co_await Die();
    co_await At(0.01f);
    Check(panel->Open() && S().DeathMode && S().State == Kip::RenktenGriye && S().Value >= 0.99f,
          "yeniden girişte ölüm → renkten griye baştan");
    co_await At(4.2f);
    Check(IsGrey(), "yeniden girişte 4 sn sonra gri");
    co_await Live();
    co_await At(0.01f);
    co_await At(30);
    Check(!S().Renders(), "dirilince renk");
}

}
