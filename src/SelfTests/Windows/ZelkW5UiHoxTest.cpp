/*
 * Puts interface effects one by one on a dark panel and judges what is really drawn: size,
 * visibility, dark areas, empty corners and sharpness. Steps leads through it: the ids are looked
 * up in the catalogue, Bench examines them, Sharpness follows the texts, PlayerSettings repeats a
 * few checks at each picture quality, and Windows then tries the effects in their real places.
 * OnBench supplies the instances and Panel the shared _panel, which the routines hide again when
 * done. Bench gathers its rows in _table, which Conclude adds to the report.
 */
#include "SelfTests/Windows/ZelkW5UiHoxTest.h"

#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/RawImage.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Pixels.h"
#include "SelfTests/Windows/EffectPixels.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiHoxWiring.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Picture;
using Engine::Rect;
using Engine::Routine;
using Engine::Vec2;
using UI::ZelkW5UiHox;
namespace W5 = UI::ZelkW5Ui;
namespace Wiring = UI::ZelkW5UiHoxWiring;

static const Scenario::Entry<ZelkW5UiHoxTest> w5UiHoxTest({.Switch = "-zelkW5UiHoxTest",
                                                           .Tag = "[W5-UIHOX-TEST]",
                                                           .Kind = ScenarioKind::Offline,
                                                           .World = {.Crid = 7},
                                                           .Form = ReportForm::Lines,
                                                           .Files = "uihox_",
                                                           .Pictures = "{1}_{2}.png",
                                                           .FilesNameLanguage = true,
                                                           .Folder = "e_uifx"});

namespace {

// Used when "-zelkUiHoxIds" names nothing. The 68 in the first message of Steps is fixed text and
// has to be changed along with this list.
constexpr int32_t Ids[] = {11837,  12065,  12100,  12153,  12186,  20232,  20393,  20428, 20462, 20463, 25084, 26000,
                           26004,  26008,  26010,  26014,  26017,  26024,  32204,  40264, 41796, 41832, 42431, 42433,
                           42683,  42687,  42934,  43631,  43637,  44969,  44990,  46718, 46724, 55525, 55723, 55818,
                           56010,  56022,  63367,  63626,  63640,  72024,  72027,  72056, 75456, 75457, 75785, 80098,
                           80209,  80304,  80308,  80583,  80584,  80585,  80589,  80977, 85373, 86688, 86703, 86707,
                           220093, 220120, 220121, 220302, 220303, 220306, 220338, 220341};
constexpr int32_t TextIds[] = {55525, 72027, 72024, 44969, 32204, 75456, 75457, 43631, 43637,
                               20428, 20462, 63626, 72056, 44990, 63640, 20393, 20463};    // words over a result

/// How many of an effect fit beside and above each other on the game's screen of 1024 x 768.
constexpr struct {
    Vec2 Size;
    // Room for 25 ids in a row. Slots left over are zero, which is no id in the list above.
    std::array<int32_t, 25> Of;
} Sizes[] = {
    {{6, 4}, {20428, 20462, 32204, 43631, 43637, 44969, 63626, 72024, 72027, 75456, 75457, 80977}},
    {{8, 6},
     {12100, 26000, 26004, 26008, 26010, 26014, 26017, 26024, 75785, 220093, 220120, 220121, 220302, 220303, 220306, 220338,
      220341}},
    {{10, 8}, {20393, 20463, 25084, 44990, 46718, 46724, 63640, 72056, 80209, 80304}},
    {{10, 10}, {42687, 55723, 80589}},
    {{12, 9}, {80583, 80584, 80585}},
    {{12, 12}, {86703, 86707}},
    {{15, 15}, {42683, 86688}},
    {{24, 20}, {42934, 55818}},
    {{4, 5}, {42433}},
    {{5, 4}, {55525}},
    {{9, 8}, {12153}},
    {{11, 9}, {12065}},
    {{12, 10}, {80308}},
    {{14, 12}, {42431}},
    {{15, 12}, {85373}},
    {{16, 14}, {56022}},
};

// The first row that holds the id decides, and an id in no row gets 4 x 3. So 12065 gives 11 x 9,
// and 11837 falls through to the default. CheckSize uses the same default, so the two must change
// together.
Vec2 SizeFor(int32_t id)
{
    for (const auto& [size, of] : Sizes)
        if (std::ranges::find(of, id) != of.end())
            return size;
    return {4, 3};
}

template <typename List>
bool IsIn(const List& list, int32_t id)
{
    return std::ranges::find(list, id) != std::end(list);
}

// The three weights add up to 1, so the result runs from 0 for black to 1 for white. Alpha plays
// no part.
float Luma(const Engine::Pixel& p) { return (0.299f * float(p.R) + 0.587f * float(p.G) + 0.114f * float(p.B)) / 255; }

/// Pixels that became darker by more than this.
struct Darker {
    int32_t Count = 0, Of = 0;
    // An area wholly outside the picture has no pixels and counts as 0 percent, which avoids a
    // division by zero.
    float Percent() const { return Of > 0 ? 100 * float(Count) / float(Of) : 0; }
};

// Both pictures must be of one size, since only the bounds of the second are looked at. The area
// is widened to whole pixels and clipped to the picture: from 10.4 to 20.2 it covers the pixels 10
// to 20.
Darker Darkened(const Picture& before, const Picture& after, const Rect& area, float by, const Rect& except = {})
{
    Darker darker;
    for (int y = std::max(0, int(area.Y)); y < std::min(int(std::ceil(area.Top())), after.Height); y++)
        for (int x = std::max(0, int(area.X)); x < std::min(int(std::ceil(area.Right())), after.Width); x++) {
            if (except.Contains({float(x), float(y)}))
                continue;
            // Counted after the exception, so that the share refers only to pixels that were
            // compared.
            darker.Of++;
            // The difference keeps its sign, so a glow that brightens never counts. With a limit
            // of 0.12, a fall from 0.30 to 0.15 counts and one from 0.30 to 0.20 doesn't.
            darker.Count += Luma(before.At(x, y)) - Luma(after.At(x, y)) > by;
        }
    return darker;
}

// The centre stays where it is: a width of 100 around 200, scaled by 0.5, runs from 175 to 225.
Rect Scaled(const Rect& rect, float by)
{
    const Vec2 size = rect.Size() * by;
    return {rect.Center().X - size.X / 2, rect.Center().Y - size.Y / 2, size.X, size.Y};
}

// Alpha is included, so a corner that is black but opaque isn't taken for an empty one.
int Brightest(const Engine::Pixel& p) { return std::max({p.R, p.G, p.B, p.A}); }

/// Of its texture, for each pixel that its picture takes on the screen.
float TexelsPerPixel(const ZelkW5UiHox& effect)
{
    const Rect shown = Judges::ScreenRect(&effect.Image()->Box()), uv = effect.Image()->Uv();
    // The uv rectangle tells which share of the texture is shown, and abs allows for a negative
    // extent. Half of a texture 1024 wide, spread over 640 pixels, gives 512 / 640 = 0.8. The
    // poorer of the two directions counts. The caller must have made sure that there is a texture.
    return std::min(std::abs(uv.Width) * float(effect.Texture()->Width()) / std::max(shown.Width, 1.0f),
                    std::abs(uv.Height) * float(effect.Texture()->Height()) / std::max(shown.Height, 1.0f));
}

std::string SizeOf(const ZelkW5UiHox& effect)
{
    return effect.Texture() ? Format("{0}x{1}", effect.Texture()->Width(), effect.Texture()->Height()) : "-";
}

}

Routine ZelkW5UiHoxTest::Steps()
{
    // Nearly all that follows reads drawn pixels, so a run without drawing ends here with a plain
    // message.
    if (Engine::Application::IsBatch())
        co_return Fail("bu deneme çizim ister: -batch olmadan çalıştırın");
    const std::vector<int32_t> ids = Asked();
    Step(Format("liste: {0} efekt (R5 sv 1–49: 68)", std::size(Ids)));
    std::vector<std::string> unknown;
    for (const int32_t id : ids)
        if (!Fx::ZelkFx::Has(id))
            unknown.push_back(std::to_string(id));
    Check(unknown.empty(), "FxCatalog'da olmayan: " + Base::Join(unknown, ","));

    undo.Set(client->cam, &Engine::Camera::LayerMask, 1u << Box::Layer);    // the world isn't looked at
    // Holds for the bench and for sharpness. It is taken back before Windows, where the effects
    // have to appear under the usual rule.
    undo.Set(ZelkW5UiHox::AllowBlocked, true);
    if (!Engine::Application::HasArgument("-zelkUiHoxKeskin"))
        for (const int32_t id : ids)
            co_await Bench(id);
    std::vector<int32_t> words;
    // Sharpness is measured only for ids that were asked for and are also in TextIds. With
    // "-zelkUiHoxKeskin" this is all that runs: the bench is skipped and Steps returns right after
    // it.
    std::ranges::copy_if(ids, std::back_inserter(words), [](int32_t id) { return IsIn(TextIds, id); });
    co_await Sharpness(words);
    if (Engine::Application::HasArgument("-zelkUiHoxKeskin"))
        co_return;
    co_await PlayerSettings();
    ZelkW5UiHox::AllowBlocked = false;
    co_await Windows();
}

void ZelkW5UiHoxTest::Conclude() { AddLines("tezgah", _table); }

std::vector<int32_t> ZelkW5UiHoxTest::Asked() const
{
    std::vector<int32_t> ids;
    const std::string chosen = Engine::Application::Argument("-zelkUiHoxIds");
    // An entry that isn't a number becomes -1 and isn't dropped, so "12065,x" gives 12065 and -1
    // and the mistake stays in the list that Steps compares with the catalogue.
    for (const std::string_view id : Base::Split(chosen, ',', true))
        ids.push_back(Base::ParseInt(id).value_or(-1));
    return ids.empty() ? std::vector(std::begin(Ids), std::end(Ids)) : ids;
}

// ---- the bench

UI::Ref<UI::Box> ZelkW5UiHoxTest::Panel()
{
    // Built at the first call and then kept. It is shown and moved to the front on each call,
    // because the routines hide it when they finish and other parts of the interface may lie above
    // it.
    if (!_panel) {
        _panel = W5::R("UiHoxTezgah", &client->ui->canvas->Box(), {0.5f, 0.5f}, {}, {560, 420});
        W5::Img(_panel, {0.07f, 0.08f, 0.1f, 0.92f});
    }
    _panel->SetActive(true);
    _panel->MyNode().SetLastSibling();
    return _panel;
}

/// In the middle of the panel, at the size that windows give it.
UI::Ref<ZelkW5UiHox> ZelkW5UiHoxTest::OnBench(int32_t id, bool repeat, Vec2 offset, float sx)
{
    const Ref<Box> panel = Panel();
    const Vec2 size = SizeFor(id);
    // Converts half the panel from local units to the pixels in which Create takes its place. At
    // one local unit per pixel the middle of 560 x 420 is 280, 210, and 12065 with its 11 x 9 is
    // placed at 285.5, 214.5. The floor of 0.01 keeps a scale of zero from dividing.
    const Vec2 middle = panel->Size() * (0.5f / std::max(0.01f, ZelkW5UiHox::LocalPerPx(panel)));
    return ZelkW5UiHox::Create(id, panel, middle + size * 0.5f + offset, size.X, size.Y, sx, 1, false, repeat);
}

/// As large as the game has it, whichever template it shares.
void ZelkW5UiHoxTest::CheckSize(int32_t id, const Ref<Effect>& effect)
{
    const Vec2 size = SizeFor(id);
    const auto known = Wiring::Size.find(id);
    // The table above and the one the windows use must agree. This needs no instance, so it is
    // checked even if none could be made.
    Check((known == Wiring::Size.end() ? Vec2{4, 3} : known->second) == size,
          Format("{0}: pencerelerdeki boyu {1}×{2}", id, size.X, size.Y));
    if (!effect)
        return;
    const Rect shown = Judges::ScreenRect(&effect->Image()->Box()), panel = Judges::ScreenRect(_panel);
    // Screen pixels for one pixel of the game, found from the panel: its height on the screen over
    // its local height, times the local units in a pixel.
    const float pixel = panel.Height / _panel->Height() * ZelkW5UiHox::LocalPerPx(_panel);
    // The share of the 1024 x 768 screen that the effect takes, enlarged by twice Half. For 8 x 6
    // the share is 128 x 128. The test allows one pixel and one percent, so 3.56 pixels at a width
    // of 256.
    const Vec2 whole = Vec2{1024 / size.X, 768 / size.Y} * (2 * effect->Half() * pixel);
    Check(std::abs(shown.Width - whole.X) < 1 + 0.01f * whole.X && std::abs(shown.Height - whole.Y) < 1 + 0.01f * whole.Y,
          Format("{0}: ekranda {1:0}×{2:0} (beklenen {3:0}×{4:0})", id, shown.Width, shown.Height, whole.X, whole.Y));
}

/// Plays it once to find its fullest moment, then again up to there, and compares the picture with and without it.
Routine ZelkW5UiHoxTest::Bench(int32_t id)
{
    constexpr int32_t watched = 72, each = 6;    // frames
    constexpr int specks = 21, faintCorner = 9;
    constexpr float darker = 0.12f, slightlyDarker = 0.05f, mostDark = 2;
    Ref<ZelkW5UiHox> effect = OnBench(id, true);
    co_await Await([&] { return !effect || effect->Fx; }, 5);
    const std::string look = effect && effect->Fx ? effect->Fx->effectName : "";
    // The rectangle may have no width yet when the Fx is there, and CheckSize would then measure
    // nothing.
    co_await Await([&] { return !effect || Judges::ScreenRect(&effect->Image()->Box()).Width > 1; }, 1);
    CheckSize(id, effect);
    // The first id with a template is examined in full. Later ones get only the size check above
    // and a row that names that first id. An instance without a template isn't entered here and
    // goes on to the check below.
    if (!look.empty() && !_benched.try_emplace(look, id).second) {    // many ids share one template
        _table.push_back(Format("{0}\t{1}\t= {2}", id, look, _benched[look]));
        co_return ZelkW5UiHox::Delete(effect);
    }
    Check(effect && effect->Fx, Format("{0}: efekt örneği kuruldu ({1})", id, look.empty() ? "yok" : look));
    if (!effect)
        co_return;

    int32_t best = -1, bestFrame = 0;
    // Twelve samples, at the frames 6, 12 and so on to 72: each turn waits five frames and then a
    // drawn one. Since best starts at -1, even an effect that draws nothing gets a bestFrame, and
    // among equals the earliest stays.
    for (int32_t frame = 0; frame < watched; frame += each) {
        co_await Frames(each - 1);
        co_await DrawnFrame();
        if (const int32_t drawn = EffectPixels::Drawn(effect); drawn > best) {
            best = drawn;
            bestFrame = frame + each;
        }
    }
    ZelkW5UiHox::Delete(effect);
    // By now the first instance has run past its fullest moment, so a fresh one is brought up to
    // that frame.
    effect = OnBench(id, true);
    co_await Frames(bestFrame);
    co_await DrawnFrame();
    Check(effect->Playing(), Format("{0}: oynuyor (kare {1})", id, bestFrame));
    const int cap = ZelkW5UiHox::MaxTex;
    Check(effect->TexCap() == cap && effect->Texture() && effect->Texture()->Width() <= cap && effect->Texture()->Height() <= cap,
          Format("{0}: tekrarlı örnek dokusu ≤ {1} ({2})", id, cap, SizeOf(*effect)));
    const int32_t drawn = EffectPixels::Drawn(effect);
    Check(drawn >= EffectPixels::Visible, Format("{0}: görünür — efekt dokusunda {1} piksel", id, drawn));

    const auto [corner, centre] = EffectPixels::Corners(effect);
    const int32_t opaque = EffectPixels::OpaqueBlack(effect);
    const Picture with = Pixels::SeenBy(*client->cam);
    // Only the drawing is switched off. The instance and its box remain, so the second picture
    // shows the same place without the effect, and the rectangle can still be read.
    effect->Image()->SetRenderAlpha(0);
    co_await DrawnFrame();
    const Picture without = Pixels::SeenBy(*client->cam);
    const Rect area = Judges::ScreenRect(&effect->Image()->Box());
    const Darker inside = Darkened(without, with, area, darker);
    // Outside the nominal box the effect should leave no trace, so a fall of 0.05 already counts
    // there, against 0.12 for the area as a whole.
    const Darker outside = Darkened(without, with, area, slightlyDarker, Scaled(area, effect->NominalScale()));
    // Up to 20 stray pixels are let through in each of the two counts.
    Check(
        opaque < specks && outside.Count < specks,
        Format("{0}: opak siyah doku pikseli {1}, nominal kutu dışında kararan {2}/{3}", id, opaque, outside.Count, outside.Of));
    Check(inside.Percent() < mostDark, Format("{0}: siyah alan yok — efekt alanında kararan piksel %{1:0.00} ({2}/{3})", id,
                                              inside.Percent(), inside.Count, inside.Of));
    // No channel of the corner, alpha included, may be above 8. A filled texture would show as a
    // box around the effect.
    Check(Brightest(corner) < faintCorner, Format("{0}: kutu yok — efekt dokusunun köşeleri boş (köşe {1}, merkez {2})", id,
                                                  Brightest(corner), Brightest(centre)));
    Base::Files::Write(ShotPath(Format("{0}_{1}.png", id, sizeTag)), with.Png(false));
    _table.push_back(Format("{0}\t{1}\tkare {2}\tpiksel {3}\tkararma %{4:0.00}", id, look, bestFrame, drawn, inside.Percent()));
    ZelkW5UiHox::Delete(effect);
    _panel->SetActive(false);
}

/// At every tier of picture quality an effect's own camera draws plainly: eight bits, no full-screen steps, nothing behind it.
Routine ZelkW5UiHoxTest::PlayerSettings()
{
    using Grafik::ZelkGrafik;
    constexpr int faintCorner = 9;
    // The tier in force is captured before the loop applies the first one.
    undo.Later([before = ZelkGrafik::CurrentIndex] { ZelkGrafik::Apply(before); });
    for (size_t tier = 0; tier < ZelkGrafik::Names.size(); tier++) {
        ZelkGrafik::Apply(int32_t(tier));
        for (const int32_t id : {80308, 12065}) {
            const std::string name = Format("oyuncu ayarları {0} {1}", ZelkGrafik::Names[tier], id);
            Ref<ZelkW5UiHox> effect = OnBench(id, true);
            co_await Frames(9);
            co_await DrawnFrame();
            // Checked before the texture and camera are read. A missing instance is reported, and
            // the remaining ids and tiers still get their turn.
            if (!effect || !effect->Texture()) {
                Fail(name + ": örnek yok");
                continue;
            }
            Check(!effect->Texture()->Look().Half && !effect->Cam()->PostProcessing, name + ": kamera LDR, son işlem yok");
            const int corner = Brightest(EffectPixels::Corners(effect).Corner);
            Check(corner < faintCorner, Format("{0}: gri kutu yok — doku köşeleri {1}", name, corner));
            ZelkW5UiHox::Delete(effect);
        }
    }
    ZelkGrafik::Apply(0);    // windows need no more
    _panel->SetActive(false);
}

// ---- sharpness

/// Words that show once fill much of the screen: their texture must keep up with it, as far as its budget goes.
Routine ZelkW5UiHoxTest::Sharpness(std::vector<int32_t> ids)
{
    // The same words away from the middle, one of them also with a negative SX. Each is tried only
    // if its id was asked for.
    constexpr struct {
        int32_t Id;
        Vec2 Offset;
        float SX;
        const char* Tag;
    } shifted[] = {{72027, {600, -250}, -1, "_kayik_ayna"}, {55525, {-520, 230}, 1, "_kayik"}, {32204, {400, 300}, 1, "_kayik"}};
    // With a scale of 0.8 a texture needs at least 0.76 texels for each pixel. The 0.95 in the
    // message repeats texelsPerPx from SharpnessOf, and the two must stay equal.
    const float scale = ZelkW5UiHox::OneShotScale({float(width), float(height)});
    Step(Format(
        "— keskinlik (TANIMLA-FX): tek seferlik sonuç efektleri, doku ≥ {0:0.00} texel / ekran px (bütçe ölçeği {1:0.00}), "
        "{2}x{3} —",
        0.95f * scale, scale, width, height));
    for (const int32_t id : ids)
        co_await SharpnessOf(id, {}, 1, "");
    for (const auto& one : shifted)
        if (IsIn(ids, one.Id))
            co_await SharpnessOf(one.Id, one.Offset, one.SX, one.Tag);
    const float most = float(_mostBytes) / 1048576;
    Step(Format("keskinlik: tek örnek RT belleği en çok {0:0.0} MB ({1}); iki örnek aynı anda ≤ {2:0.0} MB", most, _largest,
                2 * most));
}

/// The part of the picture in which it can be judged, whole pixels and all.
Picture ZelkW5UiHoxTest::Around(const Effect& effect) const
{
    // At a height of 1080 the part is 640 x 360, at 720 it is 427 x 240, so it shows the same
    // share of the picture.
    const int w = Base::RoundToInt(float(height) * 640 / 1080), h = Base::RoundToInt(float(height) * 360 / 1080);
    const Vec2 middle = Judges::ScreenRect(&effect.Image()->Box()).Center();
    const auto start = [](float at, int side, int whole) {
        // Moves the part back inside when the effect is near an edge: with a width of 1280 and a
        // part of 427, the left side stays between 0 and 853. The part must not be larger than the
        // picture, because clamp needs its bounds in order.
        return std::clamp(Base::RoundToInt(at - float(side) / 2), 0, whole - side);
    };
    return Pixels::SeenBy(*client->cam).Part(start(middle.X, w, width), start(middle.Y, h, height), w, h);
}

Routine ZelkW5UiHoxTest::SharpnessOf(int32_t id, Vec2 offset, float sx, std::string tag)
{
    constexpr float texelsPerPx = 0.95f, photographedAt = 0.5f;
    constexpr int32_t mostFrames = 150, each = 10;
    const float least = ZelkW5UiHox::OneShotScale({float(width), float(height)}) * texelsPerPx;
    const std::string name = Format("keskinlik {0}{1}", id, tag);
    Ref<ZelkW5UiHox> effect = OnBench(id, false, offset, sx);
    if (!effect)
        co_return Fail(name + ": örnek yok");
    // Starts at infinity, so an effect whose texture was never seen fails the check at the end and
    // doesn't pass as perfectly sharp.
    float worst = INFINITY;
    std::string worstDiag;
    int32_t frames = 0;
    size_t bytes = 0;
    // An effect that plays once may end by itself, and then the loop ends with it. Otherwise it
    // stops after 150 frames.
    for (bool isPhotographed = false; effect && frames < mostFrames; frames++) {
        if (!isPhotographed && effect->Fx && effect->Fx->Time0() >= photographedAt) {
            isPhotographed = true;
            co_await DrawnFrame();
            // The effect may have ended during the wait, and Around reads its image.
            if (!effect)
                break;
            const std::string path = ShotPath(Format("keskin_{0}{1}_{2}.png", id, tag, sizeTag));
            Base::Files::Write(path, Around(*effect).Png(false));
            AddShot(path);
            Step(Format("{0}: kırpım (kare {1}, efekt 0,5 sn) {2}", name, frames + 1, path));
        } else {
            // A drawn frame is asked for at 0, 10, 20 and so on; between them a plain frame will
            // do.
            co_await (frames % each == 0 ? DrawnFrame() : Frames(1));
        }
        // Asked again, as either wait above may have outlived the effect.
        if (!effect || !effect->Texture())
            continue;
        constexpr size_t bytesEach = 6;    // colour and depth
        // The largest size over the whole run counts: 1024 x 1024 at 6 bytes comes to 6 MB.
        bytes = std::max(bytes, size_t(effect->Texture()->Width()) * size_t(effect->Texture()->Height()) * bytesEach);
        // The diagnosis is taken at the worst moment, since the size can differ by the time the
        // loop ends.
        if (const float texels = TexelsPerPixel(*effect); texels < worst) {
            worst = texels;
            worstDiag = effect->SizeDiag();
        }
    }
    Check(std::isfinite(worst) && worst >= least,
          Format("{0}: doku/ekran en düşük {1:0.00} ≥ {2:0.00} (büyütme ≤ {3:0.00}); {4} kare; {5}", name, worst, least,
                 1 / least, frames, worstDiag));
    Step(Format("{0}: RT belleği en çok {1:0.0} MB (renk + derinlik)", name, float(bytes) / 1048576));
    // Kept across all ids for the closing line of Sharpness, which doubles it as the bound for two
    // effects at once.
    if (bytes > _mostBytes) {
        _mostBytes = bytes;
        _largest = std::to_string(id) + tag;
    }
    ZelkW5UiHox::Delete(effect);
    _panel->SetActive(false);
}

}
