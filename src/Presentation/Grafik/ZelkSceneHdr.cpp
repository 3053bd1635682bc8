/*
 * Grades the game camera's picture for a limited time in one scene: ink balance, contrast,
 * saturation, hue and brightness. Start stores a request and its starting time; before each camera
 * draws, Begin has BeginHdr evaluate it, turn the seven values into a vector and a matrix for the
 * shader, and queue the pass. Once the time is over, the scene is another or the shader is
 * missing, the request is dropped. Apply computes the same grading for a single colour without the
 * graphics device.
 */
#include "Presentation/Grafik/ZelkSceneHdr.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Material.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Grafik/ZelkOlumGri.h"

namespace Zelk::Grafik {

using namespace Engine;

namespace {

const StartHook sceneHdrHook("ZelkSceneHdr", Wave::Earliest, &ZelkSceneHdr::Init);
const Property CmykId("_ZelkHdrCmyk"), MatrixId("_ZelkHdrMatrix");
constexpr float Degree = 0.017453292f;

// All or nothing: any other count than eight, or one part that isn't a number, gives no result.
std::optional<std::array<float, 8>> ReadArgument(std::string_view text)
{
    const auto parts = Base::Split(text, ',');
    std::array<float, 8> numbers;
    if (parts.size() != numbers.size())
        return {};
    for (size_t i = 0; i < numbers.size(); i++) {
        const auto number = Base::ParseFloat(parts[i]);
        if (!number)
            return {};
        numbers[i] = *number;
    }
    return numbers;
}

}

std::optional<ZelkSceneHdr::HdrInfo> ZelkSceneHdr::Current;
int ZelkSceneHdr::Frames = 0;
std::function<double()> ZelkSceneHdr::Clock = &Time::Real;
std::function<std::optional<ZelkSceneHdr::SceneId>()> ZelkSceneHdr::CurrentScene = &DefaultScene;
double ZelkSceneHdr::_start = 0;
std::shared_ptr<Material> ZelkSceneHdr::_mat;
std::optional<std::array<float, 8>> ZelkSceneHdr::_debugArg;

std::optional<ZelkSceneHdr::SceneId> ZelkSceneHdr::DefaultScene()
{
    const Ref<Game::ZelkGameClient> client = ZelkOlumGri::Client();
    const bool isThere = client && client->LastEnterRoom && ZelkOlumGri::InWorld();    // it is kept at the character screen
    return isThere ? std::optional(client->LastEnterRoom->Scene) : std::nullopt;
}

const Base::Switch gradedBy("-zelkHdr", "how the picture is graded: r,g,b,contrast,saturation,hue,brightness,milliseconds",
                            "VALUES");

void ZelkSceneHdr::Init()
{
    Current = {};
    Frames = 0;
    Clock = &Time::Real;
    CurrentScene = &DefaultScene;
    _debugArg = {};
    // If the switch is the last word, no values follow it and there is nothing to read.
    if (const auto& words = Application::Arguments(); gradedBy.IsGiven() && words.back() != gradedBy.Name) {
        _debugArg = ReadArgument(gradedBy.Value());
        if (!_debugArg)
            Base::Log::Warning("[ZELK-HDR] -zelkHdr biçimi: r,g,b,kontrast,doygunluk,ton,parlaklık,ms");
    }
    // Static, so that the subscription outlives this call.
    static Base::Subscription begin;
    begin = Camera::BeforeRender.Subscribe(&Begin);
}

void ZelkSceneHdr::Start(const HdrInfo& h)
{
    const auto areFinite = [](const Seven& values) {
        return std::ranges::all_of(values, [](float x) { return std::isfinite(x); });
    };
    // End is checked only for ModeChange, the one mode that reads it. A refused request leaves the
    // running one untouched.
    if ((h.Mode != ModeConst && h.Mode != ModeChange) || !areFinite(h.Start) || (h.Mode == ModeChange && !areFinite(h.End)))
        return;
    Current = h;
    _start = Clock();
    const SceneId scene{h.SceneRaw};
    const Seven& s = h.Start;
    Base::Log::Info("[ZELK-HDR] 13830 görev: kip {0}, {1} + {2} ms, sahne {3}/{4}, "
                    "RGB {5:0.##}/{6:0.##}/{7:0.##} kontrast {8:0.##} doygunluk {9:0.##} ton {10:0.##} parlaklık {11:0.##}",
                    h.Mode, h.Delay, h.EndDelay, scene.Phy(), scene.Grp(), s[0], s[1], s[2], s[3], s[4], s[5], s[6]);
}

void ZelkSceneHdr::Stop()
{
    if (Current)
        Base::Log::Info("[ZELK-HDR] görev bitti → sahnenin kendi rengi");
    Current = {};
}

// False means over, or in the wrong scene, and BeginHdr then stops the grading for good. In
// ModeChange the values move evenly during Delay and hold End during EndDelay. With 2000 and 1000
// ms, from 1 to 2: 1.25 at 500 ms, 2 from 2000 to 3000 ms, and false after that.
bool ZelkSceneHdr::Evaluate(const HdrInfo& h, double elapsedMs, std::optional<SceneId> scene, Seven& values)
{
    // Converted before adding, so two large delays can't wrap around.
    if (double(h.Delay) + double(h.EndDelay) < elapsedMs || !scene || !(*scene == SceneId{h.SceneRaw}))
        return false;
    values = h.Start;
    if (h.Mode != ModeChange)
        return true;
    // A Delay of 0 goes straight to the end values and is never divided by.
    const float share = elapsedMs < h.Delay ? float(elapsedMs / h.Delay) : 1;
    for (size_t i = 0; i < values.size(); i++)
        values[i] = share < 1 ? h.Start[i] + (h.End[i] - h.Start[i]) * share : h.End[i];
    return true;
}

void ZelkSceneHdr::Begin(Camera& camera)
{
    BeginHdr(camera);
    ZelkOlumGri::EnqueueGrey(camera);    // so that the grey is made of the graded picture
}

bool ZelkSceneHdr::EnsureMaterial()
{
    if (_mat)
        return true;
    auto shader = Shader::Find("Zelk/Shaders/ZelkSceneHdr");
    if (!shader)
        shader = Shader::Find("Hidden/ZELK/SceneHdr");
    if (!shader)
        return false;
    _mat = std::make_shared<Material>(shader);
    return true;
}

void ZelkSceneHdr::BeginHdr(Camera& camera)
{
    // The values from the command line wait until a scene is known, because a request is tied to
    // one. They are cleared before Start, so they are used a single time.
    if (const auto scene = _debugArg ? CurrentScene() : std::nullopt) {
        HdrInfo h{.Delay = uint32_t(std::max(0, Base::ToInt((*_debugArg)[7]))), .SceneRaw = scene->Raw, .Mode = ModeConst};
        std::copy_n(_debugArg->begin(), h.Start.size(), h.Start.begin());
        _debugArg = {};
        Start(h);
    }
    if (!Current || !ZelkOlumGri::GameCamera(camera))
        return;
    Seven values{};
    if (!Evaluate(*Current, double(Clock() - _start) * 1000, CurrentScene(), values))
        return Stop();
    if (!EnsureMaterial()) {
        Base::Log::Warning("[ZELK-HDR] gölgelendirici yok: Zelk/Shaders/ZelkSceneHdr");
        // Stopping also keeps the warning from coming back with every frame.
        return Stop();
    }

    Vec4 cmyk;
    Matrix4 matrix;
    ToShader(values, cmyk, matrix);
    _mat->SetVector(CmykId, cmyk);
    _mat->SetMatrix(MatrixId, matrix.Transposed());
    static HdrPass pass;
    pass.Mat = _mat;
    camera.Enqueue(pass);
    Frames++;
}

// ---- colours

// A colour is a row, multiplied with these matrices from the left.

Matrix4 ZelkSceneHdr::Rows(const Vec4& a, const Vec4& b, const Vec4& c, const Vec4& d)
{
    return Matrix4(a, b, c, d).Transposed();
}
Matrix4 ZelkSceneHdr::Scale(float s) { return Rows({s, 0, 0, 0}, {0, s, 0, 0}, {0, 0, s, 0}, {0, 0, 0, 1}); }
// The offset sits in the last row and takes effect through the colour's fourth component, which
// therefore has to be 1, as Apply sets it.
Matrix4 ZelkSceneHdr::Translate(float t) { return Rows({1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {t, t, t, 1}); }

// The angle is in radians. The axis may have any length but zero, as it is normalized first.
Matrix4 ZelkSceneHdr::Rotate(const Vec3& axis, float angle)
{
    const Vec3 a = axis.Normalized();
    const float c = std::cos(angle), n = std::sin(angle), k = 1 - c;
    return Rows({c + k * a.X * a.X, k * a.X * a.Y - n * a.Z, k * a.X * a.Z + n * a.Y, 0},
                {k * a.X * a.Y + n * a.Z, c + k * a.Y * a.Y, k * a.Y * a.Z - n * a.X, 0},
                {k * a.X * a.Z - n * a.Y, k * a.Y * a.Z + n * a.X, c + k * a.Z * a.Z, 0}, {0, 0, 0, 1});
}

// The factors work from left to right: brightness, contrast around 0.5, saturation, hue. With
// contrast 2, 0.75 becomes 0.25, 0.5 and then 1, while 0.5 stays. Saturation 1 changes nothing and
// 0 leaves plain grey; the weights add up to 1, so greys keep their level. Turning around the axis
// 1, 1, 1 moves hues and leaves greys in place.
Matrix4 ZelkSceneHdr::HsbMatrixRows(float contrast, float s, float hue, float brightness)
{
    constexpr float R = 0.3086f, G = 0.6094f, B = 0.0820f;
    const float r = (1 - s) * R, g = (1 - s) * G, b = (1 - s) * B;
    const Matrix4 saturation = Rows({r + s, r, r, 0}, {g, g + s, g, 0}, {b, b, b + s, 0}, {0, 0, 0, 1});
    return Scale(brightness) * Translate(-0.5f) * Scale(contrast) * Translate(0.5f) * saturation
           * Rotate({1, 1, 1}, hue * Degree);
}

void ZelkSceneHdr::ToShader(const Seven& values, Vec4& cmyk, Matrix4& matrix)
{
    // The first three values are percentages, so 10 becomes 0.1. The fourth number shifts the
    // black part in Apply and stays 0 here.
    cmyk = {values[0] / 100, values[1] / 100, values[2] / 100, 0};
    matrix = HsbMatrixRows(values[3], values[4], values[5], values[6]);
}

// Splits the colour into inks and a common black, lowers each ink by its balance and puts them
// together again. For 0.8, 0.6, 0.4 the inks are 0.2, 0.4, 0.6 and black is 0.2; with no balance
// the colour comes back unchanged, while 0.1 on the first raises red to 0.88. The matrix follows.
Color ZelkSceneHdr::Apply(const Color& color, const Vec4& k, const Matrix4& matrix)
{
    const float c = 1 - Base::Clamp01(color.R), m = 1 - Base::Clamp01(color.G), y = 1 - Base::Clamp01(color.B);
    // For pure black, 1 - black is 0; the lower limit keeps the division below finite.
    const float black = std::min({c, m, y}), d = std::max(1 - black, 0.00001f), black2 = black - k.W;
    const auto back = [&](float ink, float balance) { return 1 - (black2 + (1 - black2) * ((ink - black) / d - balance)); };
    const Vec4 out = matrix.Transposed() * Vec4{back(c, k.X), back(m, k.Y), back(y, k.Z), 1};
    return {Base::Clamp01(out.X), Base::Clamp01(out.Y), Base::Clamp01(out.Z), color.A};
}

// The grey pass has the same number, 601, so the order in which Begin queues the two matters.
ZelkSceneHdr::HdrPass::HdrPass() : Pass(601, "ZELK 13830 HDR") {}

void ZelkSceneHdr::HdrPass::Run(CameraFrame& frame)
{
    // The pass reads the present picture, so it draws into a second texture, which then takes that
    // picture's place for later passes.
    const auto graded = Graphics::Temporary(frame.Like()), source = frame.Color();
    frame.DrawInto(graded);
    frame.FullScreen(source, *Mat);
    frame.SetColor(graded);
}

}
