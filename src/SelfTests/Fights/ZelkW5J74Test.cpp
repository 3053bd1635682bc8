/*
 * Plays deaths and revivals offline by injecting network events, and measures the grey fade
 * against a clock that the scenario sets itself. Die and Live note the start in _begin and send
 * the event; At moves _now to a chosen time after it and lets two frames pass, and then the state,
 * the pictures and the frame counters are checked. The order of the sections matters: Alive keeps
 * the picture that Revival compares with, and Death leaves a dead player for Signs, the first
 * Transparent and Revival. The later sections begin with a living player and kill him anew.
 */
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
#include "UI/Login/ZelkW5LoginUi.h"
#include "UI/ZelkGameUi.h"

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
    Routine DieToGrey(const char* what = "ölüm: gri");
    Routine Compare(std::string what);
    Routine Costs(const char* colour, const char* free);
    Engine::Ref<Engine::SpriteRenderer> Sign(Vec3 place, const Engine::Color& colour) const;
    Engine::Rect Around(const Engine::Component& thing, float half = 3, float up = 0) const;

    static ZelkOlumGri::Durum& S() { return ZelkOlumGri::State; }
    static bool IsGrey() { return S().State == Kip::Gri; }
    // The tolerance of 0.011 equals 0.044 seconds of a four-second fade. It covers the extra 0.01
    // second in At(2.01), which moves the value by only 0.0025.
    void CheckFade(Kip direction, float since, float wanted)
    {
        Check(S().State == direction && std::abs(S().Value - wanted) < 0.011f,
              Format("t = {0:0} sn → v {1:0.000} (beklenen {2:0.000})", since, S().Value, wanted));
    }
    static std::string V() { return Base::ToText(S().Value, "0.000"); }
    // _now is the time that the fade reads through the Clock hook, _begin the moment of the last
    // death or revival. Both are in seconds.
    float _now = 500, _begin = 500;
    // Given to the window through PkLevelHook: with 0 a death opens the normal window, with 1 the
    // red one.
    int32_t _pk = 0;
    // The living world as Alive saw it, kept until Revival compares the recoloured frame with it.
    Engine::Picture _alive;
};

namespace {

// Mourner is the player's own id in the offline world, so the injected deaths and revivals concern
// him. Other is the neighbour whose name plate Compare examines.
constexpr uint32_t Mourner = 0x7EEC7401, Other = 0x7EEC7402;
constexpr Base::Vec2 Graveside{454, 763};

const Scenario::Entry<ZelkW5J74Test> w5J74Test(
    {.Switch = "-zelkW5J74Test",
     .Tag = "[W5-J74]",
     .Kind = ScenarioKind::Offline,
     .World = {.Place = Graveside, .Level = 30, .Crid = Mourner, .CameraDistance = 14, .Detail = "çevrimdışı J74 testi"},
     .Form = ReportForm::Lines,
     .Files = "j74_",
     .Folder = "j74_tezgah",
     .CountsGlyphs = true});

}

Routine ZelkW5J74Test::Steps()
{
    co_await WaitFor([] { return bool(ZelkW5ReliveUi::Instance); }, 6, "W5 diriliş penceresi ve savaş modülü hazır");
    // The sections below use the window without asking again whether it exists.
    if (!ZelkW5ReliveUi::Instance)
        co_return;
    // These hooks go through undo because some of them read members of this scenario and must not
    // outlive it.
    undo.Set(ZelkOlumGri::Clock, [this] { return _now; });
    undo.Set(ZelkW5ReliveUi::NowHook, [] { return 1000.0f; });
    undo.Set(ZelkW5ReliveUi::PkLevelHook, [this] { return _pk; });
    undo.Set(ZelkW5ReliveUi::SceneHook, [] { return 1; });
    client->camRig->target = &client->Self->MyNode();
    client->camRig->SnapNow();
    const auto other = std::make_shared<Net::SoldierInitData>();
    other->PlayerName = "Işıl";
    // Destination and position are equal, so the neighbour has nowhere to walk and stays beside
    // the player.
    other->PosX = other->DestX = Graveside.X + 2.2f;
    other->PosZ = other->DestZ = Graveside.Y + 1.5f;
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
    // Time counts from _begin and not from the previous call: At(4.2) after At(0.01) means 4.2
    // seconds in all. The two frames let the fade take up the new time.
    _now = _begin + since;
    co_await Frames(2);
}

// The clock first leaps 1000 seconds, so that no earlier fade reaches into this death. It starts
// at 500, so the first death falls at 1500 and At(1) then sets 1501.
Routine ZelkW5J74Test::Die()
{
    _begin = _now += 1000;
    Inject(
        Net::DeathEvent{.Crid = Mourner, .Info = {.PosX = Graveside.X, .PosZ = Graveside.Y, .ReliveTime = 0, .ReliveType = 0}});
    co_await Frames(2);
}

// A revival begins where the clock stands, without a leap. After a death at 1500 and At(4.2) it
// begins at 1504.2, and At counts from there.
Routine ZelkW5J74Test::Live()
{
    _begin = _now;
    Inject(Net::ObjPosEvent{.Crid = Mourner, .X = Graveside.X, .Z = Graveside.Y, .Nucl = Protocol::Game::Nucl::NUCL_IDLE});
    co_await Frames(2);
}

Routine ZelkW5J74Test::DieToGrey(const char* what)
{
    co_await Die();
    // At 0.01 the fade is already running, as Death checks on its own. The step to 4.2 then passes
    // its end at 4.
    co_await At(0.01f);
    co_await At(4.2f);
    Check(S().DeathMode && IsGrey(), what);
}

Routine ZelkW5J74Test::Compare(std::string what)
{
    co_await DrawnFrame();
    const GreyPictures pictures(*this);
    pictures.Check(*this, what);
    // The neighbour's plate is examined only in full grey, where its colours must stand out from
    // the world. The box is centred on the name across and grows with the picture: 1920 by 1080
    // gives 96 by 27 pixels.
    if (const auto other = client->Others.Find(Other); other && S().Value == 0) {
        const auto plate = (*other)->MyNode().FindBelow<Game::ZelkLabel>();
        const Vec3 name = client->cam->WorldToScreen(plate->MyNode().WorldPosition());
        const float width = float(pictures.Colour.Width) / 20, height = float(pictures.Colour.Height) / 40;
        Check(pictures.KeepsLetters({name.X - width / 2, name.Y - 4, width, height}),
              what + ": «Işıl» levhası aynı renkte (en parlak 30 piksel)");
    }
    co_await Shot(what);
}

// The frame counter must not move while a frame is drawn, which shows that the pass was not even
// queued. Alive asks this before the first death, Revival after the fade back.
Routine ZelkW5J74Test::Costs(const char* colour, const char* free)
{
    const int before = ZelkOlumGri::Frames;
    co_await DrawnFrame();
    Check(!S().Renders() && !S().DeathMode, colour);
    Check(ZelkOlumGri::Frames == before, free);
}

// ---- the fades

Routine ZelkW5J74Test::Alive()
{
    Check(ZelkOlumGri::Registered2D() > 0, Format("canlı: 2B levhalar kayıtlı ({0})", ZelkOlumGri::Registered2D()));
    co_await Costs("canlı: renk, gri geçişi yok", "canlıyken geçiş kuyruğa girmiyor (performans: sıfır maliyet)");
    // Taken before any death and before the test's own signs exist, so it shows the plain living
    // world.
    _alive = Pixels::SeenBy(*client->cam);
    co_await Shot("01_canli");
}

Routine ZelkW5J74Test::Death()
{
    co_await Die();
    Check(ZelkW5ReliveUi::Instance->NormalOpen() && S().DeathMode,
          Format("ölüm → diriliş penceresi + gri kip (ReliveBegin :522-524): kip {0}", S().State));
    co_await At(0.01f);
    Check(S().State == Kip::RenktenGriye, "renkten griye geçiş başladı (v " + V() + ")");
    // The wanted values follow 1 - t / 4: one second gives 0.75, two give 0.5.
    for (const auto& [since, wanted, picture] : {std::tuple(1.0f, 0.75f, "02_olum_1sn"), {2.0f, 0.5f, "03_olum_2sn"}}) {
        co_await At(since);
        CheckFade(Kip::RenktenGriye, since, wanted);
        co_await Compare(picture);
    }
    co_await At(4.2f);
    Check(IsGrey() && S().Value == 0, "4 sn sonra kalıcı gri");
    co_await Compare("04_olum_gri");
    // Grey has no time limit of its own; only a revival, a closed window or leaving the game ends
    // it.
    co_await At(60);
    Check(IsGrey() && S().Renders(), "ölüyken 60 sn sonra da gri");
}

Routine ZelkW5J74Test::Revival()
{
    co_await Live();
    Check(!ZelkW5ReliveUi::Instance->Open() && !S().DeathMode,
          "NUCL_IDLE → pencere kapandı, gri kip bitti (ShowWindow(FALSE) :416-419)");
    // The way back rises from 0 at the same pace, so 0.01 second gives 0.0025, well under the
    // limit.
    co_await At(0.01f);
    Check(S().State == Kip::GridenRenge && S().Value < 0.01f, "griden renge geçiş v 0'dan (v " + V() + ")");
    // Read when the fade back has already begun, so the mask frames counted below belong to it.
    const int masks = ZelkOlumGri::MaskFrames;
    co_await At(0.05f);
    co_await Compare("05_dirilis_0sn");
    co_await At(2.01f);
    CheckFade(Kip::GridenRenge, 2, 0.5f);
    co_await Compare("06_dirilis_2sn");
    Check(ZelkOlumGri::MaskFrames > masks && ZelkOlumGri::LastMaskRenderers > 0,
          Format("diriliş maskesi: {0} birim çizicisi renkli kalıyor", ZelkOlumGri::LastMaskRenderers));
    // The clock still stands at 2.01, so the transparent sign is tried with the world half grey,
    // when a sign greyed along with it would show.
    co_await Transparent(/*colour*/ true);
    co_await At(4.2f);
    co_await Costs("4 sn sonra renk, geçiş kalktı", "dirildikten sonra geçiş kuyruğa girmiyor");
    const double alike = GreyPictures::WorldAlike(_alive, Pixels::SeenBy(*client->cam));
    // A share of the pixels is compared and not all of them, which leaves room for things that
    // moved between the two pictures.
    Check(alike >= 0.85, Format("renge dönen kare canlı kareyle aynı (dünya piksellerinin %{0:0} eşleşiyor)", 100 * alike));
    co_await Shot("07_dirilis_renk");
}

Routine ZelkW5J74Test::RedName()
{
    const auto panel = ZelkW5ReliveUi::Instance;
    // Must be set before the death, since it is the death that opens the window.
    _pk = 1;
    co_await DieToGrey("kırmızı pencerede de 4 sn sonra gri");
    Check(panel->RedOpen(), "kırmızı isim → kırmızı pencere + gri kip (RedNameRelive)");
    co_await Compare("08_kirmizi_gri");
    panel->ClosePanel();
    co_await Frames(1);
    Check(!panel->RedOpen() && client->combat->Dead() && !S().DeathMode,
          "13728 kırmızı pencereyi kapatır → ölüyken bile gri kip biter (:1302-1304, canlılık denetimi yok)");
    // _begin is still the death, and the clock stood at 4.2 when the window closed. So 4.3 is only
    // a tenth of a second into the fade back, which must still be running.
    co_await At(4.3f);
    Check(S().State == Kip::GridenRenge, Format("griden renge geçiş başladı ({0})", S().State));
    co_await Live();
    _pk = 0;
    // Live has set _begin anew, so this is ten seconds after the revival, far past the end of the
    // fade.
    co_await At(10);
    Check(!S().Renders(), "dirilince renk");
}

// ---- what keeps its colours

Engine::Ref<Engine::SpriteRenderer> ZelkW5J74Test::Sign(Vec3 place, const Engine::Color& colour) const
{
    // The sign takes the camera's rotation and so faces it, and the white texture lets the given
    // colour show unchanged. The caller must destroy the node, or it would appear in later
    // pictures.
    const auto node = Engine::Node::Create("J74Simge");
    node->SetPosition(place);
    node->SetRotation(client->cam->MyNode().WorldRotation());
    const auto sign = node->Add<Engine::SpriteRenderer>();
    sign->Sprite = Engine::Sprite::Of(Engine::Texture::White(), {0, 0, 1, 1}, {0.5f, 0.5f}, 1);
    sign->Color = colour;
    return sign;
}

// A square on the screen around the thing's position, 6 by 6 pixels with the default half. The
// small size keeps the surroundings out of the measurement. up raises the point in the world, not
// on the screen.
Engine::Rect ZelkW5J74Test::Around(const Engine::Component& thing, float half, float up) const
{
    const Vec3 at = client->cam->WorldToScreen(thing.MyNode().WorldPosition() + Vec3{0, up, 0});
    return {at.X - half, at.Y - half, 2 * half, 2 * half};
}

/// A sign in the world keeps its colours, but makes no hole in a wall before it.
Routine ZelkW5J74Test::Signs()
{
    const Engine::Color red = Engine::Color::Of(230, 30, 30);
    // Two rays at the same height, one to each side. On the left the wall at distance 6 covers the
    // sign at 10; on the right the sign at 10 has no wall before it.
    const auto left = client->cam->ViewportRay({0.15f, 0.5f}), right = client->cam->ViewportRay({0.85f, 0.5f});
    const auto wall = Engine::MeshRenderer::Create("J74Duvar", Engine::Mesh::Cube(),
                                                   std::make_shared<Engine::Material>(Engine::Shader::Find("ZELK/Unlit")));
    wall->MyNode().SetPosition(left.At(6));
    wall->MyNode().SetRotation(client->cam->MyNode().WorldRotation());
    wall->MyNode().SetScale({3, 3, 0.3f});
    const auto hidden = Sign(left.At(10), red), open = Sign(right.At(10), red);
    // Both signs are registered alike, so only the wall's depth can make the difference between
    // them.
    for (const auto& sign : {hidden, open})
        ZelkOlumGri::Register2D(&sign->MyNode());
    co_await Seconds(0.5);
    co_await DrawnFrame();
    const GreyPictures pictures(*this);
    // The same measure is asked for opposite results: true wants the grey that the formula gives,
    // false the colours of the living world.
    const double wallGrey = pictures.AsWanted(Around(*hidden), true), signKept = pictures.AsWanted(Around(*open), false);
    Check(wallGrey > 0.89,
          Format("duvar arkasındaki derinlik sınamalı simge maskede delik açmıyor: duvar gri (%{0:0} formülle eşleşiyor)",
                 100 * wallGrey));
    // The mean colour shows that the sign really is in view: a patch of plain ground that kept its
    // colours would not be this red.
    const Engine::Pixel seen = Pixels::Mean(pictures.Colour, Around(*open));
    Check(signKept > 0.89 && seen.R > 150 && seen.G < 100,
          Format("açıktaki simge renkli kalıyor (%{0:0} canlıyla aynı; {1}/{2}/{3})", 100 * signKept, seen.R, seen.G, seen.B));
    co_await Shot("10_gizli_simge");
    // Removed before Revival, whose last picture is compared with one that held none of them.
    for (const Engine::Component* const thing :
         std::initializer_list<const Engine::Component*>{wall.Get(), hidden.Get(), open.Get()})
        thing->MyNode().Destroy();
}

/// Effects, water and weather are grey with the world of the dead, and coloured while it comes back.
Routine ZelkW5J74Test::Transparent(bool colour)
{
    // This sign is not registered with Register2D, so it is drawn as an ordinary transparent thing
    // and not kept in colour like a name plate.
    const auto effect = Sign(client->cam->ViewportRay({0.85f, 0.35f}).At(8), Engine::Color::Of(40, 90, 235, 200));
    const int copies = ZelkOlumGri::CopyFrames;
    co_await DrawnFrame();
    const GreyPictures pictures(*this);
    const bool copied = ZelkOlumGri::CopyFrames > copies;
    const double wanted = pictures.AsWanted(Around(*effect), !colour);
    const Engine::Pixel seen = Pixels::Mean(pictures.Colour, Around(*effect));
    const std::string name = colour ? "06b_dirilis_saydam" : "11_saydam_olu";
    // copied == colour works both ways: the copy must be made during the revival and must not be
    // made for the dead. The blue is measured in pictures.Colour in both cases and shows that the
    // sign is in view.
    Check(wanted > 0.89 && seen.B > seen.R + 60 && copied == colour,
          Format(colour ? "{0}: dirilişte saydam çizim (efekt / su / hava) renkli (%{1:0} canlıyla aynı)"
                        : "{0}: ölüyken saydam çizim sahneyle birlikte gri (v {2}: %{1:0} formülle eşleşiyor; kopya yok)",
                 name, 100 * wanted, V()));
    co_await Shot(name);
    effect->MyNode().Destroy();
}

// ---- along with others

Routine ZelkW5J74Test::Graded()
{
    const auto scene = Protocol::Game::SceneId::Create(1, 0);
    undo.Set(ZelkSceneHdr::CurrentScene, [=] { return std::optional(scene); });
    // The section stops the grade itself at its end; this is for a run that breaks off before
    // that.
    undo.Later(&ZelkSceneHdr::Stop);
    // Start and End get the same values, so the grade stays constant and does not disturb the
    // comparison of the pictures.
    const ZelkSceneHdr::Seven values{0, 0, 0, 1.2f, 0.6f, 0, 0.5f};
    ZelkSceneHdr::Start(
        {.Start = values, .End = values, .Delay = 600'000, .SceneRaw = scene.Raw, .Mode = ZelkSceneHdr::ModeConst});
    int frames = ZelkSceneHdr::Frames;
    co_await DrawnFrame();
    Check(ZelkSceneHdr::Active() && ZelkSceneHdr::Frames > frames,
          Format("13830 görevi çalışıyor (sahne {0}, {1} kare)", 1, ZelkSceneHdr::Frames - frames));
    co_await Die();
    co_await At(0.01f);
    co_await At(2.01f);
    Check(S().State == Kip::RenktenGriye && std::abs(S().Value - 0.5f) < 0.011f,
          "13830 açıkken ölüm: renkten griye (v " + V() + ")");
    // Counted anew here, so the later check shows that the grade is still drawn in the frames that
    // turn grey.
    frames = ZelkSceneHdr::Frames;
    co_await Compare("12_13830_olum_2sn");
    co_await At(4.2f);
    co_await Compare("13_13830_olum_gri");
    Check(ZelkSceneHdr::Active() && ZelkSceneHdr::Frames > frames,
          Format("13830 gri boyunca da çiziliyor (önce 13830, sonra gri: {0} kare)", ZelkSceneHdr::Frames - frames));
    co_await Live();
    co_await At(0.01f);
    co_await At(9);
    Check(!S().Renders() && !client->combat->Dead() && ZelkSceneHdr::Active(),
          Format("13830 açıkken diriliş: gri bitti, 13830 sürüyor ({0})", S().State));
    ZelkSceneHdr::Stop();
    co_await Frames(2);
    Check(!ZelkSceneHdr::Active(), "13830 görevi bitti");
}

Routine ZelkW5J74Test::Loading()
{
    co_await DieToGrey();
    Inject(Net::PhaseEvent{.Phase = Net::NetPhase::LoadingScene, .Detail = "J74 sahne 1"});
    // Set before Live, because with a loaded map the revival would end the grey mode at once, as
    // Revival checks.
    undo.Set(client, &Game::ZelkGameClient::MapLoaded, false);
    co_await Live();
    Check(!ZelkW5ReliveUi::Instance->Open() && S().DeathMode,
          "yükleme sürerken pencere kapandı ama gri kip sürüyor (orijinal: yükleme ekranı kapanınca, LoadingDlg)");
    // A fade back begun by Live would have ended after four seconds, so grey at five shows that
    // none has started.
    co_await At(5);
    Check(IsGrey(), Format("yükleme boyunca gri ({0})", S().State));
    Check(S().DeathMode && S().Renders(), "yükleme fazı oyundan çıkış sayılmıyor (gri sürüyor)");
    client->MapLoaded = true;
    Inject(Net::PhaseEvent{.Phase = Net::NetPhase::InWorld, .Detail = "J74 sahne 1 hazır"});
    co_await Frames(2);
    // The loading screen may already have closed within the two frames, and then there is nothing
    // to check here.
    if (const auto login = client->ui->Login->MyNode().Find<UI::ZelkW5LoginUi>(); login && login->LoadingShown())
        Check(S().DeathMode, "W5 yükleme ekranı sönerken gri sürüyor (pencere yükleme ekranı kapanınca kapanır)");
    // _now stands still at _begin + 5 during this wait, so the fade back cannot begin earlier than
    // that. At 6 it must still be running, and at 12 it is over.
    co_await WaitFor([] { return !S().DeathMode; }, 10, "yükleme ekranı kapandı → gri kip bitti");
    co_await At(6);
    Check(S().State == Kip::GridenRenge, Format("harita yüklendi → griden renge ({0}, v {1})", S().State, V()));
    co_await At(12);
    Check(!S().Renders(), "4 sn sonra renk");
}

Routine ZelkW5J74Test::Reentry()
{
    const auto panel = ZelkW5ReliveUi::Instance;
    co_await DieToGrey();
    Inject(Net::LeftGameEvent());
    Inject(Net::PhaseEvent{.Phase = Net::NetPhase::CharSelect, .Detail = "J74 çıkış"});
    // The clock stood at 4.2 on leaving, so this is only 0.8 seconds later. A fade back would have
    // reached about 0.2, so a value of 1 shows that colour returned without one.
    co_await At(5);
    Check(!S().Renders() && S().Value >= 1, Format("oyundan çıkış → hemen renk (OnLeaveGame, ShellDlg): {0}", S().State));
    Check(!panel->Open(), "çıkışta diriliş penceresi kapandı");
    co_await EnterOffline(Spec.World);
    co_await Die();
    co_await At(0.01f);
    // The new death must start from full colour and not from the grey of the last one: 0.01 second
    // into the fade the value is 0.9975.
    Check(panel->Open() && S().DeathMode && S().State == Kip::RenktenGriye && S().Value >= 0.99f,
          Format("ölü yeniden giriş → pencere + renkten griye baştan ({0}, v {1})", S().State, V()));
    co_await At(4.2f);
    Check(IsGrey(), "yeniden girişte 4 sn sonra gri");
    co_await Compare("09_yeniden_giris_gri");
    co_await Live();
    co_await At(0.01f);
    co_await At(30);
    Check(!S().Renders(), "dirilince renk");
}

}
