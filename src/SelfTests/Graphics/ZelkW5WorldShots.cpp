/*
 * Takes the character to each target place, photographs it there in each requested size and brings
 * it back to where it began. Steps reads sizes and places from the arguments; Visit travels, then
 * either takes plain pictures or hands over to ShootLayout, which fixes the view for comparing
 * HUDs. Both ways end in Picture, which lends the camera a render target of the wanted size for
 * the time of one shot. _isFixed is set anew by each Visit and tells Picture whether measuring is
 * allowed.
 */
#include "SelfTests/Graphics/ZelkW5WorldShots.h"

#include "Base/Clock.h"
#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Pixels.h"
#include "SelfTests/Preview/ZelkW5Olcu720.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5HudCast.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkFollowCamera;
using UI::ZelkW5Hud;
using UI::ZelkW5HudCast;
using UI::ZelkW5HudRadar;
namespace Application = Engine::Application;

namespace {

const Scenario::Entry<ZelkW5WorldShots> w5WorldShots({.Switch = "-zelkW5WorldShots",
                                                      .Tag = "[W5-OYUN]",
                                                      .Report = "oyun.txt",
                                                      .Form = ReportForm::Lines,
                                                      .Passed = "BİTTİ",
                                                      .Failed = "KALDI ({0} hata)"});

// How far from the start, in metres, the character may end up. It is wider than the 0.5 m at which
// Go stops correcting, so a small offset after the return is no failure.
constexpr float NearEnough = 3;

}

// Splits at commas, then at the x: "1920x1080,3840x2160" gives two sizes. One bad entry throws for
// the whole list, so no shorter list is ever returned.
std::vector<ZelkW5WorldShots::Size> ZelkW5WorldShots::ParseSizes(std::string_view text)
{
    std::vector<Size> sizes;
    for (const std::string_view entry : Base::Split(text, ',')) {
        const auto parts = Base::Split(entry, 'x');
        // The second part is read only if there are exactly two, so "1920" and "1x2x3" are left
        // without a height and refused below.
        const auto width = Base::ParseInt(parts[0]), height = parts.size() == 2 ? Base::ParseInt(parts[1]) : std::nullopt;
        if (!width || !height || *width < 1 || *height < 1)
            throw Base::ArgumentError(Format("'{0}': GENİŞLİKxYÜKSEKLİK bekleniyordu", entry));
        sizes.push_back({*width, *height});
    }
    return sizes;
}

Routine ZelkW5WorldShots::Steps()
{
    // Taken before the first journey, since both the return and the final check go by it.
    const Place home{client->SceneId, Here()};
    // Parsed before anything moves, so a wrong argument ends the round while the character still
    // stands at its start.
    _sizes = ParseSizes(Application::Argument("-zelkSizes", "1920x1080,3840x2160"));
    std::vector<Place> places;
    const std::string targets = Application::Argument("-zelkTargets", "1:193,728;31:174,119");
    // Places are separated by semicolons because the comma already stands inside each one, between
    // its coordinates.
    for (const std::string_view text : Base::Split(targets, ';'))
        places.push_back(Place::Parse(text));
    // With several places ShootLayout adds the scene to the file names, or pictures of the second
    // scene would replace those of the first.
    _hasSeveral = places.size() > 1;
    Step(Format("oyunda '{0}' sahne {1} ({2}) konum {3:0.0},{4:0.0} — sonunda buraya dönülecek", client->Self->displayName,
                home.Scene, client->MapName, home.At.X, home.At.Y));
    // FixCamera writes to this static, so its value is handed to undo before the first visit.
    undo.Keep(ZelkFollowCamera::EyeStateOverride);
    for (const Place place : places)
        co_await Visit(place);
    co_await Go(home);
    const float off = (Here() - home.At).Length();
    Check(client->SceneId == home.Scene && off < NearEnough,
          Format("geri dönüldü: sahne {0} (fark {1:0.0} m)", client->SceneId, off));
}

// The scene comes first, since a position means something only within its scene. The jump to the
// point is left out if the character already stands within half a metre.
Routine ZelkW5WorldShots::Go(Place place)
{
    co_await Goto(place.Scene, 1.5);
    if ((Here() - place.At).Length() >= 0.5f)
        co_await Tp(place.At, 1);
}

Routine ZelkW5WorldShots::Visit(Place place)
{
    co_await Go(place);
    // The counts of NPCs, models and players told below come from the running client; the pause
    // gives them time to arrive.
    co_await Seconds(5);
    const auto hud = ZelkW5Hud::Instance;
    const auto hudRadar = ZelkW5HudRadar::Instance;
    Step(Format(
        "sahne {0} ({1}) konum {2:0.0},{3:0.0}: NPC {4} (modelli toplam {5}), oyuncu {6}, W5 HUD {7}, bölge '{8}', radar {9}",
        client->SceneId, client->MapName, Here().X, Here().Y, Npcs().size(), client->NpcModels, client->Others.Count(),
        hud && hud->Shown() ? "görünür" : "YOK", hud ? hudRadar->ZoneText() : std::string(),
        hud && hudRadar->RadarView() && hudRadar->RadarView()->HasMap() ? "var" : "YOK"));
    // Without a HUD the switch has no effect and the place gets the plain pictures.
    _isFixed = hud && Application::HasArgument("-zelkHudLayouts");
    if (_isFixed)
        co_return co_await ShootLayout(place);
    for (const Size size : _sizes)
        co_await Picture(Format("oyun_s{0}_{1}x{2}.png", place.Scene, size.Width, size.Height), size);
}

Routine ZelkW5WorldShots::ShootLayout(Place place)
{
    const auto hud = ZelkW5Hud::Instance;
    const auto cast = ZelkW5HudCast::Instance;
    if (Application::HasArgument("-zelkCastDemo"))
        cast->TestCast("Toplanıyor…", 0.6f);
    // SelectNearest goes by where the NPCs appear on the screen, so the fixed view must be in
    // place, two frames on, before it runs.
    FixCamera();
    co_await Frames(2);
    if (Application::HasArgument("-zelkSelectTarget"))
        SelectNearest();
    if (Application::HasArgument("-zelkChatWait"))
        co_await FillChat(FloatArg("-zelkChatWait", 20));
    const std::string layouts = Application::Argument("-zelkHudLayouts");
    for (const std::string_view layout : Base::Split(layouts, ',')) {
        // Only layout 1 gives pictures. The list "1,2" yields those of 1 and a line saying that 2
        // is gone.
        if (Base::Trim(layout) != "1") {
            Step(Format("HUD düzeni {0}: kaldırıldı (yalnız seçenek 1)", Base::Trim(layout)));
            continue;
        }
        // Fixed again, as FillChat may have waited for many seconds and an earlier entry may have
        // taken its pictures in between.
        FixCamera();
        co_await Seconds(0.5);
        Step(Format("HUD düzeni 1: engel dikdörtgeni {0}", hud->HudScreenRects().size()));
        const std::string where = _hasSeveral ? Format("_s{0}", place.Scene) : "";
        for (const Size size : _sizes)
            co_await Picture(Format("secenek1_{0}x{1}{2}.png", size.Width, size.Height, where), size);
    }
    cast->TestCast("", 0);
}

// The name and the size are taken by value, so the coroutine owns them through all its waits.
Routine ZelkW5WorldShots::Picture(std::string name, Size size)
{
    // Frames in which the UI can lay itself out for the new target size before it is measured or
    // drawn.
    constexpr int32_t layouting = 6;
    ZelkW5Olcu720::Measure("ZelkW5WorldShots", name);
    // The camera's own target is put back at the end; until then all that is drawn goes to the
    // picture's size.
    const auto before = client->cam->Target;
    client->cam->Target = std::make_shared<Engine::RenderTexture>(size.Width, size.Height, 24, 4);
    co_await Frames(layouting);
    co_await Seconds(0.3);
    Engine::Ui::Canvas::UpdateAll();
    // Measured before the batch check, so the figures are also there where drawing is off and the
    // picture itself is skipped.
    if (_isFixed && Application::HasArgument("-zelkHudMeasure"))
        Measure(name, size);
    if (Application::IsBatch()) {
        Skip(name, "çizim kapalı");
    } else {
        // The pixels are read from the camera's target, so a frame must first have been drawn into
        // it.
        co_await DrawnFrame();
        Base::Files::Write(ShotPath(name), Pixels::SeenBy(*client->cam).Png(false));
        AddShot(ShotPath(name));
    }
    client->cam->Target = before;
}

// Sets the override and the rig's values without snapping the view; ShootLayout waits after each
// call so that the camera can take them up.
void ZelkW5WorldShots::FixCamera()
{
    constexpr float pitch = 34.950428f;
    ZelkFollowCamera::EyeStateOverride = ZelkFollowCamera::Eye3D;
    client->camRig->yaw = FloatArg("-zelkCamYaw", 0);
    client->camRig->pitch = pitch;
    client->camRig->distance = ZelkFollowCamera::DefaultDistance;
}

/// Only here: the server hears nothing of it.
void ZelkW5WorldShots::SelectNearest()
{
    // An NPC must stand clear of the edge by 2 % of the view, about 38 pixels of a width of 1920.
    constexpr float margin = 0.02f;
    const auto isSeen = [&](const Npc& npc) {
        const Base::Vec3 at = client->cam->WorldToViewport(npc->MyNode().WorldPosition());
        // A point behind the camera can also project into the view, hence the test of Z.
        return at.Z > 0 && at.X > margin && at.X < 1 - margin && at.Y > margin && at.Y < 1 - margin;
    };
    // The NPCs come nearest first, so the first one that is alive, no pet and on the screen is the
    // one wanted, and the search ends there.
    for (const Npc& npc : NearestFirst(Npcs(), Here())) {
        if (npc->dead || npc->isPet || !isSeen(npc))
            continue;
        client->combat->SelectTarget(npc);
        return Step(Format("hedef seçildi (yalnız istemci): '{0}' sv {1} {2}, {3:0.0} m", npc->displayName, npc->level,
                           npc->isMonster ? "canavar" : "NPC", DistanceTo(npc)));
    }
    Fail("hedef: ekranda NPC yok");
}

Routine ZelkW5WorldShots::FillChat(float wait)
{
    // The wait ends early at 6 lines. Afterwards 4 or more leave the chat as it is, while 3 or
    // fewer get the client's own lines added.
    constexpr int64_t full = 6, enough = 3;
    const auto chat = client->ui->Chat;
    if (!chat)
        co_return Fail("sohbet kutusu yok");
    // Counts what the chat really holds: empty lines and the standing hint about the Enter key
    // don't count.
    const auto lines = [chat] {
        const std::string log = chat->LogText();
        return std::ranges::count_if(Base::Split(log, '\n'), [](std::string_view line) {
            return !line.empty() && !Base::Contains(line, "Sohbet: Enter ile yaz.");
        });
    };
    co_await Await([&] { return lines() >= full; }, wait);
    Step(Format("sohbet: {0:0} sn içinde sunucudan {1} satır", wait, lines()));
    if (lines() > enough)
        co_return;
    const auto hud = ZelkW5HudRadar::Instance;
    chat->AddSystem((hud ? hud->ZoneText() : std::string()) + " bölgesine girdiniz.");
    chat->AddSystem(Format("Konum: {0:0}, {1:0}", Here().X, Here().Y));
    chat->AddSystem(Format("Çevrede {0} NPC, {1} oyuncu.", Npcs().size(), client->Others.Count()));
    if (const Npc target = client->combat->Target())
        chat->AddSystem(Format("Hedef: {0} (Sv {1})", target->displayName, target->level));
    chat->AddSystem("HUD karşılaştırması: aynı nokta, aynı kamera.");
    Step("sohbet: istemci içi sistem satırları eklendi (gönderilmedi)");
}

}
