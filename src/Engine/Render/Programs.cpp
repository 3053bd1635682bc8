#include "Engine/Render/Programs.h"

#include "Base/Numbers.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/ShaderPrelude.h"
#include "Engine/Render/Texture.h"

namespace Zelk::Engine {

namespace {
constexpr std::string_view CasterText = R"(shader "Caster"
texture _BaseMap white
color _BaseColor 1 1 1 1
float _Cutoff 0.5
float _Cull 2
keyword _ALPHATEST_ON
pass ShadowCaster
colors Off
cull _Cull
vertex
varying vec2 uv;
void main()
{
    uv = aUv * _BaseMap_ST.xy + _BaseMap_ST.zw;
    gl_Position = clipPosition(fromCamera());
}
fragment
varying vec2 uv;
void main()
{
#ifdef _ALPHATEST_ON
    if (texture(_BaseMap, uv).a * _BaseColor.a < _Cutoff)
        discard;
#endif
    color = vec4(1);
}
)";
}

/// Where a value comes from: the blocks on top, the material, its shader's defaults, the global values, the drawn shader's
/// own defaults.
struct Programs::Lookup {
    const Material& Material;
    const Shader& Shader;
    std::span<const PropertyBlock* const> Over;

    template <typename Find>
    auto First(Find find) const
    {
        for (size_t i = Over.size(); i-- > 0;)
            if (Over[i])
                if (const auto* found = find(*Over[i]))
                    return found;
        if (const auto* found = find(Material.Own()))
            return found;
        if (&Shader != Material.Shader().get())
            if (const auto* found = find(Material.Shader()->Defaults()))
                return found;
        if (const auto* found = find(Engine::Shader::Globals()))
            return found;
        return find(Shader.Defaults());
    }
    const Vec4* Value(Property name) const
    {
        return First([&](const PropertyBlock& block) { return block.FindValue(name); });
    }
    const Texture* Texture(Property name) const
    {
        const auto* found = First([&](const PropertyBlock& block) {
            const auto* texture = block.FindTexture(name);
            return texture && *texture ? texture : nullptr;    // an empty slot shows the default
        });
        return found ? found->get() : Texture::White().get();
    }
    uint8_t Setting(const Shader::Setting& setting) const
    {
        const Vec4* value = setting.From ? Value(*setting.From) : nullptr;
        return uint8_t(std::clamp(Base::RoundToInt(value ? value->X : setting.Value), 0, 255));
    }
};

void Programs::Fill(Paint& paint, const Lookup& from, const Shader::Pass& pass, std::vector<Vec4>& values,
                    std::vector<const Texture*>& textures)
{
    Device::State& state = paint.State;
    state.SrcColor = from.Setting(pass.SrcColor), state.DstColor = from.Setting(pass.DstColor);
    state.SrcAlpha = from.Setting(pass.SrcAlpha), state.DstAlpha = from.Setting(pass.DstAlpha);
    state.Test = from.Setting(pass.Test);
    state.Cull = from.Setting(pass.Cull);
    state.Write = from.Setting(pass.Write);
    state.ColorWrite = from.Setting(pass.ColorWrite);
    state.AlphaToMask = from.Setting(pass.AlphaToMask);

    values.clear();
    for (const Shader::Value& value : from.Shader._values) {
        const Vec4* numbers = from.Value(value.Name);
        values.insert(values.end(), numbers, numbers + (value.Type == Shader::Value::Matrix ? 4 : 1));
    }
    textures.clear();
    for (const Property name : from.Shader._textures)
        textures.push_back(from.Texture(name));
}

uint32_t Programs::Put(const std::vector<const Texture*>& textures)
{
    auto& list = Device::Recorder::Get().List.Textures;
    const size_t first = list.size();
    for (const Texture* texture : textures)
        list.push_back(texture->Handle());
    return uint32_t(first);
}

Programs::Paint Programs::Of(const Material& material, const Shader& shader, size_t pass, Variant variant,
                             std::span<const PropertyBlock* const> over)
{
    Device::Recorder& recorder = Device::Recorder::Get();
    const Lookup from{material, shader, over};
    if (!shader._lit)
        variant = Variant(variant & (Skinned | Canvas));

    if (!material._paints)
        material._paints = std::make_shared<MaterialPaints>();
    auto& entries = material._paints->Entries;
    auto entry = std::find_if(entries.begin(), entries.end(), [&](const MaterialPaints::Entry& each) {
        return each.Shader == &shader && each.Pass == pass && each.Variant == variant;
    });
    if (entry == entries.end())
        entry = entries.insert(entry, {&shader, uint32_t(pass), variant, 0, 0, 0, 0, {}, {}, {}});

    const uint32_t version = material.Version(), globals = Shader::Globals().Version();
    if (entry->Version != version || entry->Globals != globals || entry->Device != recorder.DeviceNumber()) {
        uint32_t keywords = 0;
        for (size_t i = 0; i < shader.Keywords().size(); i++)
            keywords |= uint32_t(material.Keyword(shader.Keywords()[i])) << i;
        entry->Paint.Program = Compiled(shader, pass, variant, keywords);
        Fill(entry->Paint, {material, shader, {}}, shader.Passes()[pass], entry->Values, entry->Textures);
        entry->Version = version, entry->Globals = globals, entry->Device = recorder.DeviceNumber();
        entry->List = 0;
    }
    if (std::any_of(over.begin(), over.end(), [](const PropertyBlock* block) { return block && !block->Empty(); })) {
        static auto& values = *new std::vector<Vec4>();
        static auto& textures = *new std::vector<const Texture*>();
        Paint paint = entry->Paint;
        Fill(paint, from, shader.Passes()[pass], values, textures);
        paint.Values = recorder.List.AddBlock(values);
        paint.Textures = Put(textures);
        return paint;
    }
    if (entry->List != recorder.ListNumber()) {
        entry->Paint.Values = recorder.List.AddBlock(entry->Values);
        entry->Paint.Textures = Put(entry->Textures);
        entry->List = recorder.ListNumber();
    }
    return entry->Paint;
}

void Programs::Draw(const Material& material, const Shader& shader, size_t pass, Variant variant,
                    std::span<const PropertyBlock* const> over, Device::Draw draw, bool mirrored, bool twoSided)
{
    Paint paint = Of(material, shader, pass, variant, over);
    uint8_t& cull = paint.State.Cull;
    if (twoSided)
        cull = uint8_t(Cull::Off);
    else if (mirrored && cull)    // its triangles run the other way round
        cull = cull == uint8_t(Cull::Front) ? uint8_t(Cull::Back) : uint8_t(Cull::Front);
    Draw(paint, draw);
}

void Programs::Draw(const Paint& paint, Device::Draw draw)
{
    draw.Program = paint.Program;
    draw.Material = paint.Values;
    draw.Textures = paint.Textures;
    draw.State = paint.State;
    Device::Recorder::Get().Add(draw);
}

const Shader& Programs::Caster()
{
    static const auto& caster = *new std::shared_ptr<Shader>(Shader::Parse(CasterText, "engine"));
    return *caster;
}

std::string Programs::Head(const Shader& shader, Variant variant, uint32_t keywords)
{
    std::string head;
    if (variant & Skinned)
        head += "#define SKINNED\n";
    if (variant & Canvas)
        head += "#define CANVAS\n";
    if (variant & (HardShadows | SoftShadows))
        head += variant & SoftShadows ? "#define SHADOW_SAMPLES 4\n" : "#define SHADOW_SAMPLES 1\n";
    if (variant & SplitShadows)
        head += "#define SHADOW_CASCADES\n";
    if (variant & OneLight)
        head += "#define ONE_LIGHT\n";
    if (variant & PlainLight)
        head += "#define PLAIN_LIGHT\n";
    for (size_t i = 0; i < shader._keywords.size(); i++)
        if (keywords >> i & 1)
            head += "#define " + shader._keywords[i] + "\n";

    uint32_t at = 0;
    std::string names;
    for (const Shader::Value& value : shader._values) {
        const std::string place = "_v[" + std::to_string(at) + "]";
        names += "#define " + value.Name.Name();
        if (value.Type == Shader::Value::Matrix) {
            names += " mat4(" + place;
            for (uint32_t i = 1; i < 4; i++)
                names += ", _v[" + std::to_string(at + i) + "]";
            names += ")\n";
            at += 4;
            continue;
        }
        names += " " + place + (value.Type == Shader::Value::Float ? ".x\n" : "\n");
        at++;
    }
    if (at)
        head += "layout(std140) uniform MaterialBlock { vec4 _v[" + std::to_string(at) + "]; };\n" + names;
    for (const Property texture : shader._textures)
        head += (texture.Name() == ShaderPrelude::ShadowMap ? "uniform sampler2DShadow " : "uniform sampler2D ") + texture.Name()
                + ";\n";
    return head;
}

Device::Handle Programs::Compiled(const Shader& shader, size_t pass, Variant variant, uint32_t keywords)
{
    Device::Recorder& recorder = Device::Recorder::Get();
    if (shader._device != recorder.DeviceNumber()) {
        shader._programs.clear();
        shader._device = recorder.DeviceNumber();
    }
    Device::Handle& program = shader._programs[uint64_t(pass) << 40 | uint64_t(variant) << 32 | keywords];
    if (program)
        return program;

    const Shader& broken = *Shader::Broken();
    const Device::Handle otherwise = &shader == &broken ? 0 : Compiled(broken, 0, variant, 0);
    const Shader::Pass& text = shader._passes[pass];
    const std::string head = Head(shader, variant, keywords);
    std::string textures, files;
    for (const Property texture : shader._textures)
        textures += texture.Name() + '\0';
    for (const std::string& file : shader._files)
        files += file + '\0';
    Device::CommandList& list = recorder.List;
    program = recorder.New(Device::Kind::Program);
    recorder.Add(Device::MakeProgram{
        program, otherwise,
        list.Keep(std::string(ShaderPrelude::Vertex) + head + ShaderPrelude::VertexFunctions + text.Common + text.Vertex),
        list.Keep(std::string(ShaderPrelude::Fragment) + head + ShaderPrelude::FragmentFunctions + text.Common + text.Fragment),
        list.Keep(textures), list.Keep(files)});
    return program;
}

void Programs::Prepare(const Shader& shader)
{
    for (size_t pass = 0; pass < shader._passes.size(); pass++)
        for (const Variant variant : {Plain, Skinned})
            Compiled(shader, pass, variant, 0);
}

bool Programs::Work(const Shader& shader)
{
    Device::Recorder& recorder = Device::Recorder::Get();
    std::vector<char> works(shader._passes.size(), false);
    for (size_t pass = 0; pass < works.size(); pass++)
        recorder.Add(Device::TestProgram{Compiled(shader, pass, Plain, 0), reinterpret_cast<bool*>(&works[pass])});
    recorder.Finish();
    return std::all_of(works.begin(), works.end(), [](char each) { return each; });
}

}
