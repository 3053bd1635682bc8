/*
 * Draws glowing frames around parts of the HUD, with materials shared through a counted cache. Add
 * hangs an image a little larger than its host, and Sync gives it the material for its kind and
 * present size, again after a resize. Get finds or makes that material but counts no use. Sync
 * adds the use and gives back the former one through Release, which drops an entry with its last
 * use.
 */
#include "UI/Hud/ZelkW5HudGlow.h"

#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Engine/Render/Material.h"
#include "UI/Hud/HudParts.h"
#include "UI/W5Kit/ZelkW5ModernFrame.h"

namespace Zelk::UI {

namespace {

// Users counts the glows that hold the material, not the calls of Get.
struct Shared {
    std::shared_ptr<Engine::Material> Material;
    int Users = 0;
};

using Key = std::tuple<ZelkW5HudGlow::Kind, int32_t, int32_t>;    // with width and height in half units

std::map<Key, Shared>& Cache()
{
    static auto& cache = *new std::map<Key, Shared>;    // glows are released while the program ends
    return cache;
}

// Searches by material, since Release gets no key. A null one is never found, because Get stores
// none.
auto Find(const std::shared_ptr<Engine::Material>& material)
{
    return std::ranges::find_if(Cache(), [&](const auto& entry) { return entry.second.Material == material; });
}

ZelkW5ModernFrame::Look LookOf(ZelkW5HudGlow::Kind kind, Vec2 size, float pad)
{
    constexpr auto tone = [](std::string_view hex, float alpha) { return ZelkW5Theme::H(hex, alpha); };
    // The dark inner shade takes 7% of the diameter without the padding, but at least 3: a box of
    // 116 with a pad of 8 leaves 100 and gets 7, one of 46 leaves 30 and gets 3 instead of 2.1.
    if (kind == ZelkW5HudGlow::Kind::Ring)
        return {.Radius = 9999,
                .FillTop = Unseen,
                .FillBottom = Unseen,
                .GradH = 0,
                .Sheen = 0,
                .SheenH = 1,
                .Inner = tone("#000000", 0.5f),
                .InnerW = std::max(3.0f, 0.07f * (std::min(size.X, size.Y) - 2 * pad)),
                .BorderTop = tone("#D8B66A", 0.95f),
                .BorderBottom = tone("#6B5434", 0.9f),
                .BorderW = 1.5f,
                .Line = tone("#F2D58A", 0.7f),
                .LineInset = 2.5f,
                .Glow = tone("#C9A24A", 0.3f),
                .GlowW = 4};
    // BarEdge has both the frame and the line of light, BarBase the frame alone, BarLine the line
    // alone. A factor of 0 makes the colours of the other part transparent.
    const float frame = kind == ZelkW5HudGlow::Kind::BarLine ? 0 : 1, line = kind == ZelkW5HudGlow::Kind::BarBase ? 0 : 1;
    return {.Radius = 5,
            .FillTop = Unseen,
            .FillBottom = Unseen,
            .GradH = 0,
            .Sheen = 0,
            .SheenH = 16,
            .Inner = tone("#C9A24A", 0.035f * frame),
            .InnerW = 10,
            .BorderTop = tone("#C9A24A", 0.5f * frame),
            .BorderBottom = tone("#3A2E22", 0.5f * frame),
            .BorderW = frame,
            .Line = tone("#F2D58A", 0.8f * line),
            .LineInset = ZelkW5HudGlow::BarLineInset,
            .Glow = tone("#E0B860", 0.22f * frame),
            .GlowW = 4};
}

}

const Base::Switch withoutGlow(ZelkW5HudGlow::FlagEski, "the HUD has its older ornaments");

// Without the shader Get returns null and a glow would have no material, so the older look takes
// over then too.
bool ZelkW5HudGlow::Eski() { return VarsayilanEski || withoutGlow.IsGiven() || !ZelkW5ModernFrame::ShaderReady(); }

Ref<Image> ZelkW5HudGlow::Add(const Ref<Box>& host, std::string_view name, ZelkW5HudGlow::Kind kind)
{
    const float pad = kind == ZelkW5HudGlow::Kind::Ring ? RingPad : BarPad;
    // The negative inset lets the box stand out by the pad on each side, which leaves room for the
    // glow outside the host.
    const Ref<Box> box = HudParts::Inset(name, host, -pad);
    const Ref<ZelkW5HudGlow> glow = box->Add<ZelkW5HudGlow>();
    // Sync reads kind, pad and image, so all three are set before it is called below.
    glow->_kind = kind;
    glow->_pad = pad;
    glow->_image = ZelkW5Ui::Img(box, Color());
    box->Resized.Subscribe<&ZelkW5HudGlow::Sync>(glow.Get());
    glow->Sync();
    return glow->_image;
}

Ref<Image> ZelkW5HudGlow::Base(const Ref<Box>& ring, float inset)
{
    return HudParts::Disc(HudParts::Inset("Taban", ring, inset), {0.045f, 0.035f, 0.03f});
}

std::shared_ptr<Engine::Material> ZelkW5HudGlow::Get(ZelkW5HudGlow::Kind kind, Vec2 size, float pad)
{
    static constexpr const char* names[] = {"BarEdge", "Ring", "BarBase", "BarLine"};
    // Sizes count in half units: 40.3 and 40.4 both give 81 and share a material, 40.2 gives 80
    // and gets another. The pad isn't in the key, so one kind must come with one pad, as it does
    // from Add.
    const int32_t width = Zelk::Base::RoundToInt(2 * size.X), height = Zelk::Base::RoundToInt(2 * size.Y);
    if (const auto known = Cache().find({kind, width, height}); known != Cache().end())
        return known->second.Material;
    const auto shader = Engine::Shader::Find(ZelkW5ModernFrame::ShaderName);
    // Nothing is stored here, so the next call looks for the shader again.
    if (!shader)
        return {};

    const auto material = std::make_shared<Engine::Material>(shader);
    material->Name = Zelk::Base::Format("W5HudGlow_{0}_{1}x{2}", names[size_t(kind)], width / 2, height / 2);
    material->SetVector("_RectSize", {size.X, size.Y, 0, 0});
    material->SetFloat("_Pad", pad);
    ZelkW5ModernFrame::Set(*material, LookOf(kind, size, pad));
    material->SetFloat("_LineArc", kind == ZelkW5HudGlow::Kind::Ring ? 1 : 0);
    material->SetFloat("_GlowTop", kind == ZelkW5HudGlow::Kind::Ring ? 0.5f : 1);
    // The entry starts with no users; Sync counts the first one.
    return Cache()[{kind, width, height}].Material = material;
}

void ZelkW5HudGlow::Release(const std::shared_ptr<Engine::Material>& material)
{
    // An entry that Get made and no glow took has no users, and the check keeps its count from
    // falling below zero.
    if (const auto entry = Find(material); entry != Cache().end() && entry->second.Users > 0 && --entry->second.Users == 0)
        Cache().erase(entry);
}

size_t ZelkW5HudGlow::MaterialCount() { return Cache().size(); }
Color ZelkW5HudGlow::C(std::string_view hex, float a) { return ZelkW5ModernFrame::C(hex, a); }

void ZelkW5HudGlow::Sync()
{
    // Too small a box gets no material; a later resize or Enable tries again.
    if (!_image || _image->Box().Width() < 1 || _image->Box().Height() < 1)
        return;
    const auto material = Get(_kind, _image->Box().Size(), _pad);
    if (!material || material == _material)
        return;
    // The entry surely exists, because Get has just found or stored it.
    Find(material)->second.Users++;
    _image->SetMaterial(material);
    Release(std::exchange(_material, material));
}

}
