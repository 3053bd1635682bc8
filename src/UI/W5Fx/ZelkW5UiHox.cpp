/*
 * Plays particle effects on hidden stages and films them into textures that the interface shows as
 * pictures. Create checks the request and adds a box with an image that is still off; Build, at
 * once or after the template has loaded, clones the effect and sets up its camera. LateUpdate then
 * runs a fixed chain: Grow sets the extent, Lay derives size and visible part from it, FitTexture
 * provides pixels for that part, and Film aims the camera and decides whether it draws. All
 * instances share the stage slots and the list of live effects, and Destroyed gives up its entries
 * in both.
 */
#include "UI/W5Fx/ZelkW5UiHox.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Renderer.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/RawImage.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxCatalog.h"
#include "Presentation/Fx/ZelkFxEffect.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"

#include <cmath>

namespace Zelk::UI {

using Engine::Camera;
using Engine::Material;
using Engine::RenderTexture;
using Fx::ZelkFxEffect;
using Icerik::ZelkIcerik::Get;

namespace {

constexpr float screenWidth = 1024, screenHeight = 768;    // that effects were made for
constexpr float nothing = 1e-6f;

/// Stages stand in rows, far from each other.
struct Slots {
    int32_t Next = 0;
    std::vector<int32_t> Free;

    // The slot freed last goes out first, and a new number is used only when none is free: with 0,
    // 1 and 2 given out and 1 returned, the next calls give 1, then 3.
    int32_t Take()
    {
        if (Free.empty())
            return Next++;
        const int32_t slot = Free.back();
        Free.pop_back();
        return slot;
    }
} slots;

// In order of creation, which Newest relies on.
std::vector<Ref<ZelkW5UiHox>> live;

// Looked up on the first call and kept for good. A missing shader is kept too, as null, so the
// warning is logged once.
const std::shared_ptr<Material>& Composite()
{
    static const auto material = []() -> std::shared_ptr<Material> {
        const auto shader = Engine::Shader::Find("Zelk/Shaders/W5_UiHox");
        if (shader)
            return std::make_shared<Material>(shader);
        Base::Log::Warning("[W5-UIHOX] ZELK/W5/UiHox gölgelendiricisi yok — varsayılan UI karışımı");
        return nullptr;
    }();
    return material;
}

// Zero counts as positive, so the factor is never 0.
float Sign(float value) { return value < 0 ? -1.0f : 1.0f; }

}

// ---- making

Ref<ZelkW5UiHox> ZelkW5UiHox::Create(int32_t id, const Ref<Box>& host, Vec2 px, float nW, float nH, float sx, float sy,
                                     bool circle, bool repeat)
{
    // NW and NH are divisors in PxPerUnit, so neither may reach zero.
    constexpr float least = 0.01f;
    if (!host || id < 0)
        return {};
    const auto catalog = Fx::ZelkFx::Catalog();
    const Fx::ZelkFxCatalog::Entry* entry = catalog ? catalog->Get(id) : nullptr;
    // Counts requests, not effects: those refused below are included, while a null host or
    // negative id has already returned.
    CreatedIds[id]++;
    if (!entry || !entry->HasTemplate()) {
        MissingIds.insert(id);
        Base::Log::Info("[W5-UIHOX] efekt {0} FxCatalog'da yok", id);
        return {};
    }
    if (Blocked.contains(id) && !AllowBlocked) {
        BlockedAsked.insert(id);
        Base::Log::Info("[W5-UIHOX] efekt {0} kara listede (R5 VuziRed şerit kusuru) — oynatılmadı", id);
        return {};
    }
    if (!host->MyNode().Active()) {
        Base::Log::Info("[W5-UIHOX] efekt {0}: pencere gizli ({1}) — kurulmadı", id, host->MyNode().Name);
        return {};
    }

    // Anchored to the host's upper left corner but with its pivot in the middle, so Lay places the
    // centre and Visible can measure from it.
    const Ref<Box> box = Box::Create("UiHox_" + std::to_string(id), host, {{0, 1}, {0, 1}, {0.5f, 0.5f}, {}, {}});
    box->IgnoresLayout = true;
    const Ref<ZelkW5UiHox> effect = box->Add<ZelkW5UiHox>();
    effect->EffectId = id;
    effect->CreatedFrame = Engine::Time::Frame();
    effect->CreatedReal = Engine::Time::Real();
    effect->Host = host;
    effect->Px = px;
    effect->NW = std::max(least, nW);
    effect->NH = std::max(least, nH);
    effect->SX = sx;
    effect->SY = sy;
    effect->Circle = circle;
    effect->Repeat = repeat;
    effect->_img = box->Add<Engine::Ui::RawImage>();
    effect->_img->PointerTarget = false;
    effect->_img->SetMaterial(Composite());
    // Off until Film, because there is no texture before the first FitTexture.
    effect->_img->SetEnabled(false);
    live.push_back(effect);
    if (const auto made = entry->Template()) {
        effect->Build(*made);
    } else {
        // Set before the call, so that a load which answers at once still leaves the flag false.
        effect->_loading = true;
        // The effect may be gone by the time the template arrives, hence the test. A failed load
        // removes the node, since nothing would ever play.
        Icerik::ZelkIcerik::Load<Engine::Template>(entry->templateRef, [effect](std::shared_ptr<Engine::Template> loaded) {
            if (!effect)
                return;
            effect->_loading = false;
            if (loaded)
                effect->Build(*loaded);
            else
                effect->MyNode().Destroy();
        });
    }
    // Listeners may get an effect whose template is still loading, with Fx and the camera unset.
    Created.RaiseGuarded("ZelkW5UiHox", *effect);
    return effect;
}

// Clears the caller's reference too; one that is already unset is fine.
void ZelkW5UiHox::Delete(Ref<ZelkW5UiHox>& h)
{
    if (h)
        h->MyNode().Destroy();
    h = {};
}

Ref<ZelkW5UiHox> ZelkW5UiHox::Newest(int32_t id)
{
    // Searches from the end, where Create appends. An effect that is still loading can be found as
    // well.
    const auto found = std::find_if(live.rbegin(), live.rend(), [&](const auto& one) { return one && one->EffectId == id; });
    return found == live.rend() ? nullptr : *found;
}

// ---- the stage

void ZelkW5UiHox::Build(const Engine::Template& effect)
{
    constexpr int32_t inRow = 256;
    constexpr float apart = 1000;
    _slotId = slots.Take();
    _stage = Engine::Scene::Active()->AddRoot("UiHoxSahne_" + std::to_string(EffectId));
    // Slot 257 is column 1 of row 1, so its stage stands 1000 units along X and 1000 along Z from
    // StageBase. Grow stops at 60 units and the camera sees 50 deep, so neighbouring stages stay
    // out of the picture.
    _stage->SetPosition(StageBase + Vec3{float(_slotId % inRow) * apart, 0, float(_slotId / inRow) * apart});
    const Ref<Node> copy = effect.Clone(_stage);
    // The whole copy goes onto the one layer that the camera's mask lets through. The lambda
    // receives itself as an argument because it cannot name itself.
    const auto mark = [](const auto& self, Node& node) -> void {
        node.Layer = Layer;
        node.EachChild([&](Node& child) { self(self, child); });
    };
    mark(mark, *copy);
    _rends = copy->All<Engine::Renderer>(true);
    OwnMaterials();

    const Ref<Node> eye = _stage->AddChild("UiHoxKamera_" + std::to_string(EffectId));
    // From 10 in front of the stage, looking along negative Z, the far plane of 50 takes in depths
    // down to -40.
    eye->SetPosition({0, 0, 10});
    eye->SetRotation(Engine::Quat::Look({0, 0, -1}));
    _cam = eye->Add<Camera>();
    // Film switches it on for just those frames that are to be drawn.
    _cam->SetEnabled(false);
    _cam->Kind = Camera::Kind::Preview;
    _cam->Orthographic = true;
    _cam->ClearMode = Camera::Clear::Color;
    _cam->LayerMask = 1u << Layer;
    _cam->Near = 0.01f;
    _cam->Far = 50;
    _cam->Depth = -100;    // before what shows it
    _cam->Aspect = 1;
    _cam->Multisampling = _cam->PostProcessing = _cam->Shadows = false;
    _cam->Secluded = true;

    // Without this component nothing can play, and the next LateUpdate removes the effect.
    Fx = copy->Find<ZelkFxEffect>();
    // The first extent follows the radius: 1 gives 1.8, 0 is raised to 1, and anything above about
    // 30.4 stays at 40. _half0 keeps this start value as the measure for Grow's limit.
    if (Fx)
        _half = _half0 = std::clamp(Fx->radius * 1.3f + 0.5f, 1.0f, 40.0f);
    Restart();
}

/// In the picture, alpha tells what covers; light that is only added leaves it alone.
void ZelkW5UiHox::OwnMaterials()
{
    using Engine::Blend;
    for (const Ref<Engine::Renderer>& renderer : _rends)
        for (size_t slot = 0; slot < renderer->Materials().size(); slot++) {
            const auto material = renderer->OwnMaterial(slot);
            // Materials that lack these properties keep their blending.
            if (!material || !material->Has("_DstBlend") || !material->Has("_SrcBlendAlpha"))
                continue;
            // A destination factor of One marks added light. Its alpha factors Zero and One leave
            // the target's alpha as it was; the others cover normally, so 0.5 over 0.5 gives 0.75.
            const bool adds = Base::RoundToInt(material->Float("_DstBlend")) == int32_t(Blend::One);
            material->SetFloat("_SrcBlendAlpha", float(adds ? Blend::Zero : Blend::One));
            material->SetFloat("_DstBlendAlpha", float(adds ? Blend::One : Blend::OneMinusSrcAlpha));
        }
}

// Serves the first run and each repeat. The generation is read after Play, so that Playing asks
// about the run just started and not an earlier one.
void ZelkW5UiHox::Restart()
{
    if (!Fx)
        return;
    Fx->viewCamera = _cam;
    Fx->forceStopAt = Fx->killAt = -1;
    Fx->MyNode().SetActive(true);
    Fx->Play();
    _gen = Fx->Generation;
    if (const auto& audio = Audio::ZelkAudio::Instance)
        audio->OnEffect(EffectId, Fx, false);
}

bool ZelkW5UiHox::Playing() const { return Fx && Fx->Alive(_gen); }

// ---- every frame

void ZelkW5UiHox::LateUpdate()
{
    if (!Host)
        return MyNode().Destroy();
    // Has to come before the Playing test, which is false while Fx is unset and would remove an
    // effect that still waits for its template.
    if (_loading)
        return;
    // A finished run starts again if it repeats; otherwise the node goes, and the picture with it.
    if (!Playing()) {
        if (!Repeat || !Fx)
            return MyNode().Destroy();
        Restart();
    }
    // Without a canvas the defaults stay: 1920 x 1080 at scale 1 and no root, which makes Lay
    // treat the whole picture as visible.
    Surface surface;
    if (const Ref<Canvas> canvas = Box::Of(MyNode())->Canvas()) {
        surface.Root = &canvas->Root()->Box();
        surface.Size = surface.Root->Size();
        surface.Scale = canvas->ScaleFactor();
    }
    // The order matters: Lay computes the size from _half, and FitTexture needs the ScreenPx that
    // Lay leaves behind.
    Grow();
    Lay(surface);
    // Off the canvas nothing is filmed, though the run goes on and can still end. This also keeps
    // Film from dividing by a width or height of zero.
    if (View.Width < 0.0001f || View.Height < 0.0001f) {
        _img->SetEnabled(false);
        _cam->SetEnabled(false);
        return;
    }
    Film(FitTexture(surface));
}

/// Wide enough for all that flies about.
void ZelkW5UiHox::Grow()
{
    // The extent never shrinks and stops at three times its first value or at 60, whichever is
    // less: a start of 1.8 can reach 5.4, a start of 40 only 60.
    constexpr float slack = 1.05f, absurd = 500, widest = 60;
    if (!Fx)
        return;
    const Vec3 middle = _stage->WorldPosition();
    float most = _half;
    for (const Ref<Engine::Renderer>& renderer : _rends) {
        if (!renderer || !renderer->Active())
            continue;
        const Engine::Bounds bounds = renderer->WorldBounds();
        const Vec3 size = bounds.Size();
        const float largest = std::max({size.X, size.Y, size.Z});
        // Empty bounds say nothing, and a single absurd box would drive the view to its limit.
        if (largest <= 0 || largest > absurd)
            continue;
        // Two opposite corners are enough, because distances are taken along X and Y separately.
        // Depth doesn't count for an orthographic camera that looks along Z.
        for (const Vec3& corner : {bounds.Min(), bounds.Max()})
            most = std::max({most, std::fabs(corner.X - middle.X), std::fabs(corner.Y - middle.Y)});
    }
    _half = std::min({3 * _half0, widest, std::max(slack * most, _half)});
}

// Divides the size of a design pixel by the world scale of the node that carries the layout units,
// or of the host if there is none. A scale of 1.5 over a node scaled to 0.75 gives 2 local units a
// pixel.
float ZelkW5UiHox::LocalPerPx(const Ref<Box>& host)
{
    const Ref<Canvas> canvas = host ? host->Canvas() : nullptr;
    if (!canvas)
        return 1;
    const Box& root = canvas->Root()->Box();
    const float scale = (root.Height() > 1 ? ZelkW5Scale::Of(root.Area(), canvas->Root()) : 1) * root.MyNode().WorldScale().Y;
    // A window that opens or has grown on a phone takes its effects along.
    const Ref<ZelkW5LayoutUnits> units = host->MyNode().FindAbove<ZelkW5LayoutUnits>();
    const float own = (units ? units->MyNode() : host->MyNode()).WorldScale().Y;
    // A window that is scaled to nothing would cause a division by zero, so the scale is returned
    // undivided.
    return own > nothing ? scale / own : scale;
}

Vec2 ZelkW5UiHox::PxPerUnit(const Vec2& canvas) const
{
    // NW 32 and NH 24 give 32 design pixels a unit both ways.
    if (!Circle)
        return {screenWidth / NW, screenHeight / NH};
    // The canvas height, measured in units of which 1024 span its width: 1920 x 1080 gives 576.
    // Using this one side for both axes keeps a circle round as long as NW equals NH.
    const float side = canvas.X > 1 ? canvas.Y / canvas.X * screenWidth : screenHeight;
    return {side / NW, side / NH};
}

void ZelkW5UiHox::Lay(const Surface& surface)
{
    const float unit = LocalPerPx(Host);
    const Vec2 basis = PxPerUnit(surface.Size);
    // The picture spans twice the half extent: 32 pixels a unit, a unit scale of 1 and a half of 3
    // make 192. Sizes stay positive; mirroring is left to the node's scale below.
    const Vec2 size{basis.X * unit * 2 * _half * std::fabs(SX), basis.Y * unit * 2 * _half * std::fabs(SY)};
    Box& box = _img->Box();
    // Y is negated because design pixels count downwards: Px 100, 50 with NW and NH of 20 and a
    // unit scale of 1 lands at 90, -40.
    box.SetPosition({unit * (Px.X - NW / 2), -unit * (Px.Y - NH / 2)});
    box.SetSizeDelta(size);
    box.MyNode().SetScale(Vec3{Sign(SX), Sign(SY), 1});
    // Position, size and scale must be set by now, as Visible converts the canvas corners into
    // this box's space. A repeating effect is always filmed whole.
    View = Repeat || !surface.Root ? Rect{0, 0, 1, 1} : Visible(*surface.Root, box, size);

    // Converts local units to screen pixels through the root: a host at world scale 1 under a root
    // at 0.5 counts double, and a canvas factor of 1.5 makes that 3. A picture 192 wide of which
    // half shows then covers 288 pixels.
    const float rootScale = surface.Root ? surface.Root->MyNode().WorldScale().X : 0;
    const float inRoot = rootScale > nothing ? Host->MyNode().WorldScale().X / rootScale : 1;
    const float pixels = std::fabs(surface.Scale * inRoot);
    ScreenPx = {pixels * size.X * View.Width, pixels * size.Y * View.Height};
}

Engine::Rect ZelkW5UiHox::Visible(const Box& root, const Box& image, const Vec2& size)
{
    constexpr float least = 0.001f;
    // Too small to divide by, so it counts as fully visible.
    if (size.X < least || size.Y < least)
        return {0, 0, 1, 1};
    // Starts inside out, so that the first corner sets both ends. With a picture 200 wide, canvas
    // edges at -40 and 900 give shares of 0.3 and 1, hence X 0.3 and width 0.7. If the canvas lies
    // wholly to one side, both ends clamp to the same value and the width is 0.
    Vec2 low{1, 1}, high{0, 0};
    for (const Vec3& corner : root.WorldCorners()) {
        const Vec3 at = image.MyNode().ToLocal(corner);
        const Vec2 share{Base::Clamp01(at.X / size.X + 0.5f), Base::Clamp01(at.Y / size.Y + 0.5f)};
        low = {std::min(low.X, share.X), std::min(low.Y, share.Y)};
        high = {std::max(high.X, share.X), std::max(high.Y, share.Y)};
    }
    return {low.X, low.Y, high.X - low.X, high.Y - low.Y};
}

// ---- the picture

int ZelkW5UiHox::Step(float pixels, int cap)
{
    // Rounds up to whole steps of 64, at least one: 100 pixels become 128. Limiting the float
    // first keeps a huge value from overflowing the integer.
    const int steps = Base::ToInt(std::ceil(std::min(pixels, float(MaxTexOneShot)) / TexStep));
    return std::min(std::max(steps, 1) * TexStep, cap);
}

float ZelkW5UiHox::OneShotScale(const Vec2& canvasPixels)
{
    const float all = std::max(1.0f, canvasPixels.X) * std::max(1.0f, canvasPixels.Y);
    // The root spreads the reduction over both sides: 1920 x 1080 fits the budget and stays at 1,
    // while 3840 x 2160 gets about 0.58.
    return all <= OneShotBudgetPx ? 1 : std::sqrt(OneShotBudgetPx / all);
}

bool ZelkW5UiHox::FitTexture(const Surface& surface)
{
    constexpr float growth = 1.25f;
    const Vec2 canvas = surface.Size * surface.Scale;
    TexScale = Repeat ? 1 : OneShotScale(canvas);
    // A single run needs no more than the scaled canvas, rounded up: a side of 1080 allows 1088.
    // Repeating ones, and those without a canvas, take the fixed cap.
    const auto cap = [&](float side) { return Repeat || !surface.Root ? TexCap() : Step(side * TexScale, TexCap()); };
    const int capX = cap(canvas.X), capY = cap(canvas.Y);
    int width = Step(TexScale * ScreenPx.X, capX), height = Step(TexScale * ScreenPx.Y, capY);
    // A texture that is larger than needed is kept, so shrinking costs no new one.
    if (_rt && _rt->Width() >= width && _rt->Height() >= height)
        return false;
    if (_rt) {
        // A side that still fits keeps its length. For a single run the other grows by at least a
        // quarter, which spares allocations while the effect spreads: from 512 with 576 needed it
        // goes to 640, if the cap allows.
        const auto grown = [&](int before, int now, int most) {
            return now <= before ? before : Repeat ? now : std::max(now, Step(float(before) * growth, most));
        };
        width = grown(_rt->Width(), width, capX);
        height = grown(_rt->Height(), height, capY);
    }
    _rt = std::make_shared<RenderTexture>(RenderTexture::Description{.Width = width, .Height = height, .DepthBits = 16},
                                          "UiHoxRT_" + std::to_string(EffectId));
    TexAllocs++;
    // Camera and image must change together, or the image would go on showing the old texture.
    _cam->Target = _rt;
    _img->SetTexture(_rt);
    return true;
}

Engine::Rect ZelkW5UiHox::ViewUnits() const
{
    // Shares run from 0 to 1, units from -_half to _half: with a half of 3, X 0.3 and width 0.7
    // start at -1.2 and span 4.2.
    return {_half * (2 * View.X - 1), _half * (2 * View.Y - 1), 2 * _half * View.Width, 2 * _half * View.Height};
}

void ZelkW5UiHox::Film(bool anew)
{
    constexpr float whole = 0.9999f, step = 1.0f / MaxRenderHz, early = 0.0005f;
    _img->SetEnabled(true);
    _cam->OrthographicSize = _half;
    _cam->Projection.reset();
    // When part of the picture is cut off, the projection covers just the visible part, so all
    // texels go to what can be seen.
    if (View.Width < whole || View.Height < whole) {
        const Rect seen = ViewUnits();
        _cam->Projection = Engine::Matrix4::Orthographic(seen.X, seen.Right(), seen.Y, seen.Top(), _cam->Near, _cam->Far);
    }
    // The box still stands for the whole picture while the texture holds only the view, so the
    // coordinates undo the crop. X 0.3 and width 0.7 run from about -0.43 to 1, and what falls
    // below 0 lies off the canvas.
    _img->SetUv({-View.X / View.Width, -View.Y / View.Height, 1 / View.Width, 1 / View.Height});

    const double now = Engine::Time::Unscaled() * CapClockScale, next = _lastRender + step;
    // A new texture is empty and must be drawn at once, as must the first picture and each one
    // during a capture. Otherwise the camera waits its turn, and the image keeps the last picture.
    const bool films = anew || Engine::Time::CaptureStep() > 0 || _lastRender < 0 || now >= next - early;
    _cam->SetEnabled(films);
    if (!films)
        return;
    // On time, the schedule moves on by one whole step, so small delays don't add up: due at
    // 1.0083 and drawn at 1.0100, it counts from 1.0083. Drawn early or more than a step late, it
    // starts afresh from now.
    _lastRender = now < next || now > next + step ? now : next;
    RenderCount++;
}

// ---- what tests read

float ZelkW5UiHox::TexelPerPx() const
{
    // The worse axis decides: 256 x 256 texels over 200 x 300 pixels give about 0.85. The result
    // is 0 while there is no texture or less than a pixel to cover.
    return !_rt || ScreenPx.X < 1 || ScreenPx.Y < 1
               ? 0
               : std::min(float(_rt->Width()) / ScreenPx.X, float(_rt->Height()) / ScreenPx.Y);
}

std::string ZelkW5UiHox::Diag() const
{
    // A set, so a shader used by several materials is named once.
    std::set<std::string> shaders;
    int32_t materials = 0, unsupported = 0;
    for (const Ref<Engine::Renderer>& renderer : _rends)
        for (size_t slot = 0; renderer && slot < renderer->Materials().size(); slot++)
            if (const auto& material = renderer->Materials()[slot]) {
                const bool supported = material->Shader()->Supported();
                shaders.insert(material->Shader()->Name() + (supported ? "" : "(desteksiz)"));
                materials++;
                unsupported += !supported;
            }
    return Base::Format("efekt {0}: malzeme {1} gölgelendirici [{2}] desteksiz {3}; ", EffectId, materials,
                        Base::Join(std::vector(shaders.begin(), shaders.end()), ", "), unsupported)
           + Base::Format("kamera etkin {0}; kamera çizimi {1}; ", _cam && _cam->Enabled(), RenderCount)
           + Base::Format("parçacık {0}; efekt zamanı {1:0} ms / süre {2:0.00} s; ", Fx ? Fx->AliveParticles() : -1,
                          Fx ? Fx->Time0() * 1000 : -1, Fx ? Fx->duration : -1)
           + Base::Format("yaş {0} kare, {1:0} ms gerçek", Engine::Time::Frame() - CreatedFrame,
                          (Engine::Time::Real() - CreatedReal) * 1000);
}

std::string ZelkW5UiHox::SizeDiag() const
{
    // Screen pixels for a texel on each axis, so above 1 means enlarged.
    const Vec2 blownUp = _rt ? Vec2{ScreenPx.X / float(_rt->Width()), ScreenPx.Y / float(_rt->Height())} : Vec2();
    return Base::Format("efekt {0}: {1}, RT {2} (tavan {3}, {4} ayırma), ekrandaki çizim {5:0}x{6:0} px ", EffectId,
                        Repeat ? "tekrarlı" : "tek seferlik", _rt ? Base::Format("{0}x{1}", _rt->Width(), _rt->Height()) : "yok",
                        TexCap(), TexAllocs, ScreenPx.X, ScreenPx.Y)
           + Base::Format("(kutunun %{0:0}×%{1:0}'i), ", View.Width * 100, View.Height * 100)
           + Base::Format("yarı kutu {0:0.00} (ilk {1:0.00}) birim, nW×nH {2:0.#}×{3:0.#} → büyütme {4:0.00}×{5:0.00} "
                          "(doku/ekran {6:0.00}, hedef {7:0.00})",
                          _half, _half0, NW, NH, blownUp.X, blownUp.Y, TexelPerPx(), TexScale);
}

// ---- the end

void ZelkW5UiHox::Disable()
{
    if (_cam)
        _cam->SetEnabled(false);
    MyNode().Destroy();    // its window is hidden
}

// The stage is a root of the scene and not a child of this node, so it has to be removed here. The
// slot is still -1 if Build never ran.
void ZelkW5UiHox::Destroyed()
{
    std::erase_if(live, [this](const auto& one) { return !one || one == this; });
    if (_slotId >= 0)
        slots.Free.push_back(_slotId);
    if (_stage)
        _stage->Destroy();
}

}
