/*
 * Draws rounded panels by giving an image a material of the panel shader, filled with one of four
 * fixed looks. Make picks the look, writes it into the material with Set and keeps that material
 * in a component on the same box. From then on Sync passes the box's size to the shader whenever
 * the box is resized. Without the shader there is no material, and the image gets a flat colour
 * instead.
 */
#include "UI/W5Kit/ZelkW5ModernFrame.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Image.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

namespace {

using Kind = ZelkW5ModernFrame::Kind;

// Null both when the shader isn't found and when the device can't run it, so callers have one case
// to handle.
std::shared_ptr<Engine::Shader> PanelShader()
{
    const auto shader = Engine::Shader::Find(ZelkW5ModernFrame::ShaderName);
    return shader && shader->Supported() ? shader : nullptr;
}

const char* NameOf(Kind kind)
{
    // Indexed by the value of Kind, so the names must keep its order.
    static constexpr const char* names[] = {"Window", "PortraitBack", "PortraitGlass", "RowHover"};
    return names[size_t(kind)];
}

// Colours and measures are fixed; only the glow depends on `pad`, as a share of it, so that it
// fits into the room around the panel. A window with a pad of 20 gets a glow of 9.
ZelkW5ModernFrame::Look LookOf(Kind kind, float pad)
{
    constexpr auto c = [](std::string_view hex, float a) { return ZelkW5Theme::H(hex, a); };
    constexpr Color none{0, 0, 0, 0};
    switch (kind) {
    case Kind::Window:
        return {.Radius = 14,
                .FillTop = c("#1D1814", 1),
                .FillBottom = c("#0C0A08", 1),
                .GradH = 0,
                .Sheen = 0.045f,
                .SheenH = 110,
                .Inner = c("#C9A24A", 0.07f),
                .InnerW = 22,
                .BorderTop = c("#8C7350", 0.95f),
                .BorderBottom = c("#4A3B2A", 0.95f),
                .BorderW = 1.2f,
                .Line = c("#F2D58A", 0.55f),
                .LineInset = 3,
                .Glow = c("#C9A24A", 0.13f),
                .GlowW = pad * 0.45f};
    case Kind::PortraitBack:
        return {.Radius = 10,
                .FillTop = c("#241D16", 1),
                .FillBottom = c("#0A0806", 1),
                .GradH = 0,
                .Sheen = 0.03f,
                .SheenH = 120,
                .Inner = none,
                .InnerW = 1,
                .BorderTop = none,
                .BorderBottom = none,
                .BorderW = 0,
                .Line = none,
                .LineInset = 0,
                .Glow = {0, 0, 0, 0.55f},
                .GlowW = pad * 0.5f};
    // The fill is clear at one end and faint black at the other, so what lies behind stays
    // visible.
    case Kind::PortraitGlass:
        return {.Radius = 10,
                .FillTop = none,
                .FillBottom = {0, 0, 0, 0.28f},
                .GradH = 0,
                .Sheen = 0.05f,
                .SheenH = 90,
                .Inner = {0, 0, 0, 0.55f},
                .InnerW = 18,
                .BorderTop = c("#D8B66A", 1),
                .BorderBottom = c("#6B5434", 1),
                .BorderW = 1.5f,
                .Line = c("#F2D58A", 0.6f),
                .LineInset = 3,
                .Glow = c("#C9A24A", 0.28f),
                .GlowW = pad * 0.45f};
    case Kind::RowHover: break;
    }
    return {.Radius = 6,
            .FillTop = c("#C9A24A", 0.15f),
            .FillBottom = c("#C9A24A", 0.01f),
            .GradH = 1,
            .Sheen = 0,
            .SheenH = 1,
            .Inner = c("#F2D58A", 0.08f),
            .InnerW = 6,
            .BorderTop = c("#F2D58A", 0.32f),
            .BorderBottom = c("#C9A24A", 0.1f),
            .BorderW = 1,
            .Line = none,
            .LineInset = 0,
            .Glow = c("#F2D58A", 0.16f),
            .GlowW = pad * 0.6f};
}

}

bool ZelkW5ModernFrame::ShaderReady() { return bool(PanelShader()); }

Ref<Image> ZelkW5ModernFrame::Make(const Ref<Box>& r, Kind k, float pad)
{
    const Ref<Image> image = ZelkW5Ui::Img(r, Color());
    const Ref<ZelkW5ModernFrame> frame = r->Add<ZelkW5ModernFrame>();
    const auto shader = PanelShader();
    if (!shader) {
        Base::Log::Warning("[W5-DIYALOG] ZELK/W5/ModernPanel shader yok — düz mürekkep");
        // Only the two kinds with an opaque fill get ink. The other two lie over something that
        // ink would hide, so they become invisible.
        image->SetColor(k == Kind::Window || k == Kind::PortraitBack ? ZelkW5Ui::Th().inkSolid : Color{0, 0, 0, 0});
        return image;
    }
    // One material for each frame, because it carries the size of its box; a shared one would have
    // the size of whichever box was resized last.
    frame->_m = std::make_shared<Engine::Material>(shader);
    frame->_m->Name = Base::Format("W5ModernPanel_{0}", NameOf(k));
    frame->_m->SetFloat("_Pad", pad);
    Set(*frame->_m, LookOf(k, pad));
    image->SetMaterial(frame->_m);
    // An Enable that ran when the frame was added found no material yet, so the size is written
    // here, or it would be missing until the next resize.
    frame->Sync();
    return image;
}

void ZelkW5ModernFrame::Set(Engine::Material& m, const Look& look)
{
    // Keeps the width above zero for the shader, even with a pad of 0. _Pad and _RectSize are no
    // part of a look: Make and Sync write them.
    constexpr float thinnestGlow = 0.01f;
    m.SetFloat("_Radius", look.Radius);
    m.SetColor("_FillTop", look.FillTop);
    m.SetColor("_FillBottom", look.FillBottom);
    m.SetFloat("_GradH", look.GradH);
    m.SetFloat("_Sheen", look.Sheen);
    m.SetFloat("_SheenH", look.SheenH);
    m.SetColor("_InnerColor", look.Inner);
    m.SetFloat("_InnerW", look.InnerW);
    m.SetColor("_BorderTop", look.BorderTop);
    m.SetColor("_BorderBottom", look.BorderBottom);
    m.SetFloat("_BorderW", look.BorderW);
    m.SetColor("_LineColor", look.Line);
    m.SetFloat("_LineInset", look.LineInset);
    m.SetColor("_GlowColor", look.Glow);
    m.SetFloat("_GlowW", std::max(look.GlowW, thinnestGlow));
}

// Takes only a # and six hex digits. "#FFF" is too short and gives black, with the alpha `a` all
// the same.
Color ZelkW5ModernFrame::C(std::string_view hex, float a)
{
    const bool valid = hex.size() == 7 && hex[0] == '#' && Base::ParseHex(hex.substr(1));
    return valid ? ZelkW5Theme::H(hex, a) : Color{0, 0, 0, a};
}

void ZelkW5ModernFrame::Enable()
{
    // Unsubscribed first, so that a frame which is enabled again doesn't hear each resize twice.
    Box::Of(MyNode())->Resized.Unsubscribe<&ZelkW5ModernFrame::Sync>(this);
    Box::Of(MyNode())->Resized.Subscribe<&ZelkW5ModernFrame::Sync>(this);
    Sync();
}

void ZelkW5ModernFrame::Sync()
{
    const Vec2 size = Box::Of(MyNode())->Size();
    if (_m)
        _m->SetVector("_RectSize", {size.X, size.Y, 0, 0});
}

}
