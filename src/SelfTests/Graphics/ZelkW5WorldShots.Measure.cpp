/*
 * Measures how much of a picture the HUD hides and appends the result as one JSON line per shot.
 * Measure takes the HUD rectangles once, samples the whole screen, then has MeasureAt try each
 * requested camera distance against the same rectangles. CharacterBox supplies the screen box of
 * the character, in the same coordinates as the rectangles. The camera rig is shared with the rest
 * of the client: MeasureAt leaves it at the distance it was given, and Measure puts the old one
 * back after the last call.
 */
#include "SelfTests/Graphics/ZelkW5WorldShots.h"
#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Renderer.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Judges.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Engine::Rect;
using Engine::Renderer;
using Engine::Vec3;

namespace {

bool IsCovered(const std::vector<Rect>& by, Base::Vec2 point)
{
    return std::ranges::any_of(by, [point](const Rect& rect) { return rect.Contains(point); });
}

/// How many points of a grid over the picture are covered, in per cent.
float Share(int32_t width, int32_t height, int32_t first, int32_t step, const std::function<bool(Base::Vec2)>& isCovered)
{
    // With first 1 and step 2, a picture of 1920 x 1080 gives 960 x 540 = 518400 points.
    int32_t covered = 0, points = 0;
    for (int32_t y = first; y < height; y += step)
        for (int32_t x = first; x < width; x += step) {
            covered += isCovered({float(x), float(y)});
            points++;
        }
    // A grid without a single point gives -1, which can't be mistaken for a share and avoids a
    // division by zero.
    return points > 0 ? 100 * float(covered) / float(points) : -1;
}

Json Numbers(std::initializer_list<float> values)
{
    Json all = Json::MakeArray();
    for (const float value : values)
        all.Add(Scenario::F(value));
    return all;
}

}

void ZelkW5WorldShots::Measure(const std::string& shot, Size size)
{
    const auto hud = UI::ZelkW5Hud::Instance;
    const auto& rig = client->camRig;
    // Without a HUD, a camera rig or an own character there is nothing to compare, and the shot
    // gets no line.
    if (!hud || !rig || !client->Self)
        return;
    if (Base::Contains(shot, "1920x1080"))
        ListCovers();
    // Kept because each call of MeasureAt overwrites it.
    const float before = rig->distance;
    const std::vector<Rect> rects = hud->HudScreenRects();
    const float screen = Share(size.Width, size.Height, 1, 2, [&](Base::Vec2 p) { return IsCovered(rects, p); });
    // IsOverUi is asked at every fourth pixel in each direction, 480 x 270 = 129600 times at 1920
    // x 1080, a quarter of the points used for the plain rectangles.
    const float ui = Share(size.Width, size.Height, 2, 4, [&](Base::Vec2 p) { return client->ui->IsOverUi(p); });
    Json boxes = Json::MakeArray(), zooms = Json::MakeArray();
    for (const Rect& rect : rects)
        boxes.Add(Numbers({rect.X, rect.Y, rect.Right(), rect.Top()}));
    // The default gives two entries, for the distances 20 and 8. An entry that can't be read as a
    // number is passed over.
    const std::string distances = Engine::Application::Argument("-zelkMeasureZooms", "20,8");
    for (const std::string_view text : Base::Split(distances, ','))
        if (const auto distance = Base::ParseFloat(text))
            zooms.Add(MeasureAt(*distance, size, rects));
    // Picture draws after this has returned, so the view must be back at its old distance by then.
    rig->distance = before;
    rig->SnapNow();
    Step(Format("ölçüm {0}: ekran HUD %{1:0.0} (IsOverUi %{2:0.0})", shot, screen, ui));
    const Json line = Json::MakeObject()
                          .Set("shot", shot)
                          .Set("layout", 1)
                          .Set("w", size.Width)
                          .Set("h", size.Height)
                          .Set("screenPct", F(screen))
                          .Set("isOverUiPct", F(ui))
                          .Set("rects", std::move(boxes))
                          .Set("zooms", std::move(zooms));
    const std::string path = ShotPath("hud_olcum.jsonl");
    // The file is read whole and written back with one more line, so the lines already in it stay.
    Base::Files::Write(path, (Base::Files::Exists(path) ? Base::Files::ReadText(path) : "") + line.Write() + "\n");
}

/// What the shares come from, for when one of them has changed.
void ZelkW5WorldShots::ListCovers()
{
    client->ui->Panels([this](const Engine::Ref<Engine::Ui::Box>& panel) {
        const Rect at = Judges::ScreenRect(panel);
        Step(Format("IsOverUi paneli '{0}' {1} etkin {2}", panel->MyNode().Name, Judges::Text(at), panel->MyNode().Active()));
        return true;
    });
    for (const auto& renderer : client->Self->MyNode().All<Renderer>())
        if (renderer->Active()) {
            const Vec3 size = renderer->WorldBounds().Size();
            Step(Format("karakter çizicisi '{0}' sınır ({1:0.00}, {2:0.00}, {3:0.00})", renderer->MyNode().Name, size.X, size.Y,
                        size.Z));
        }
}

Json ZelkW5WorldShots::MeasureAt(float distance, Size size, const std::vector<Rect>& hud)
{
    // The character's box is sampled at 80 x 80 = 6400 points, however large it is on the screen.
    constexpr int32_t cells = 80;
    constexpr float step = 0.02f, farthest = 80;
    const Engine::Camera& camera = *client->cam;
    client->camRig->distance = distance;
    // All projections below use the camera, so it has to stand at the new distance before the
    // first of them.
    client->camRig->SnapNow();

    const Rect box = CharacterBox(), picture{0, 0, float(size.Width), float(size.Height)};
    int32_t hidden = 0;
    // Goes through the cells row by row and takes their centres: i = 81 is column 1 of row 1, at
    // 1.5 / 80 of the width and of the height.
    for (int32_t i = 0; i < cells * cells; i++) {
        const Base::Vec2 p{box.X + box.Width * (float(i % cells) + 0.5f) / cells,
                           box.Y + box.Height * (float(i / cells) + 0.5f) / cells};
        // A point outside the picture counts as hidden too, so a character cut off by the edge
        // raises the share.
        hidden += !picture.Contains(p) || IsCovered(hud, p);
    }
    // A box without width means that no corner was projected; the count is then dropped for -1.
    const float character = box.Width > 0 ? 100 * float(hidden) / (cells * cells) : -1;

    // Along the ground, from the feet towards the viewer.
    const Vec3 feet = client->Self->MyNode().WorldPosition(), ahead = camera.MyNode().Forward();
    // The view direction turned round and laid flat. The ground is thereby taken as level at the
    // height of the feet, whatever the terrain does.
    const Vec3 back = Vec3{-ahead.X, 0, -ahead.Z}.Normalized();
    float toHud = -1, toEdge = -1;
    Base::Vec2 meets;
    // Walks in steps of 2 cm until the point leaves the picture at the bottom or comes to the near
    // plane. The first point under the HUD is kept, and the walk goes on to find the edge as well.
    for (float metres = 0; metres < farthest && toEdge < 0; metres += step) {
        const Vec3 at = camera.WorldToScreen(feet + back * metres);
        if (at.Z <= camera.Near || at.Y < 0) {
            toEdge = metres;
        } else if (toHud < 0 && IsCovered(hud, {at.X, at.Y})) {
            toHud = metres;
            meets = {at.X, at.Y};
        }
    }
    const Vec3 stands = camera.WorldToScreen(feet);
    Step(Format("ölçüm mesafe {0:0.#} m: karakter kutusu HUD altında %{1:0.0}, kameraya doğru zemin HUD'a kadar {2:0.0} m "
                "(ekran kenarına {3:0.0} m)",
                distance, character, toHud < 0 ? toEdge : toHud, toEdge));
    // If the ground meets no HUD before the edge, groundToHud takes the value of groundToEdge and
    // hudPt keeps its initial value. Both distances are -1 if neither was met within 80 m.
    return Json::MakeObject()
        .Set("dist", F(distance))
        .Set("pitch", F(client->camRig->pitch))
        .Set("fov", F(camera.FieldOfView))
        .Set("charBox", Numbers({box.X, box.Y, box.Right(), box.Top()}))
        .Set("charPct", F(character))
        .Set("feet", Numbers({stands.X, stands.Y}))
        .Set("groundToHud", F(toHud < 0 ? toEdge : toHud))
        .Set("groundToEdge", F(toEdge))
        .Set("hudPt", Numbers({meets.X, meets.Y}));
}

Rect ZelkW5WorldShots::CharacterBox() const
{
    // The limits start the wrong way round, so the first projected corner sets all four. If there
    // is none, right - left stays at -2e9, the negative width that MeasureAt tests for.
    constexpr float nowhere = 1e9f;
    float left = nowhere, bottom = nowhere, right = -nowhere, top = -nowhere;
    for (const auto& renderer : client->Self->MyNode().All<Renderer>()) {
        const Renderer::Kind kind = renderer->RendererKind();
        // Only meshes make up the box; what other kinds of renderer draw could widen it far beyond
        // the body.
        if (kind != Renderer::Kind::Mesh && kind != Renderer::Kind::SkinnedMesh)
            continue;
        const Engine::Bounds bounds = renderer->WorldBounds();
        // The three bits of corner choose the side on each axis: 5, binary 101, takes the least X,
        // the greatest Y and the least Z.
        for (int corner = 0; corner < 8; corner++) {
            const Vec3 at = client->cam->WorldToScreen({corner & 1 ? bounds.Min().X : bounds.Max().X,
                                                        corner & 2 ? bounds.Min().Y : bounds.Max().Y,
                                                        corner & 4 ? bounds.Min().Z : bounds.Max().Z});
            // A corner at or behind the camera has no usable place on the screen, so the box rests
            // on the remaining ones.
            if (at.Z <= 0)
                continue;
            left = std::min(left, at.X);
            bottom = std::min(bottom, at.Y);
            right = std::max(right, at.X);
            top = std::max(top, at.Y);
        }
    }
    return {left, bottom, right - left, top - bottom};
}

}
