/*
 * Turns a material and a shader's pass into a Paint, which Draw writes into a draw command. Of
 * keeps an entry per shader, pass and variant on the material and redoes just what is stale: the
 * program when material or device changed, the values also when globals known to the shader
 * changed, their copy in the command list once per list. Blocks on top go into further copies, so
 * that the entry stays free of them. Programs are compiled at first need, from the shader's text
 * behind a generated head.
 */
#include "Engine/Render/Programs.h"

#include "Base/Numbers.h"
#include "Engine/Core/Scratch.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/ShaderPrelude.h"
#include "Engine/Render/Texture.h"

namespace Zelk::Engine {

namespace {
// It reads names that materials set too, so a material drawn with it can keep its cutout and
// culling. Without _ALPHATEST_ON no pixel is discarded.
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

/// Where the names of a shader lead, and which of the global values it would see.
struct ShaderPlaces {
    struct Place {
        int16_t Value = -1, Texture = -1;
        uint8_t Numbers = 0;
        bool IsSetting = false;    // it decides how pixels are written
    };
    std::vector<Place> ByName;

    // Some global value changes several times a frame, but few shaders know that one.
    std::vector<std::pair<Property, Vec4>> GlobalValues;
    std::vector<std::pair<Property, const Texture*>> GlobalTextures;
    uint32_t LookedAt = 0;    // the version of the global values
    uint32_t Globals = 0;     // another number once one of those above has changed

    Place Of(Property name) const { return name.Id() < ByName.size() ? ByName[name.Id()] : Place(); }
    bool Knows(Property name) const { return Of(name).Value >= 0 || Of(name).Texture >= 0 || Of(name).IsSetting; }
    Place& Add(Property name)
    {
        ByName.resize(std::max<size_t>(ByName.size(), name.Id() + 1));
        return ByName[name.Id()];
    }
    void FollowGlobals()
    {
        static uint32_t changes = 0;
        const PropertyBlock& globals = Shader::Globals();
        if (std::exchange(LookedAt, globals.Version()) == globals.Version())
            return;
        Scratch<std::pair<Property, Vec4>> values;
        Scratch<std::pair<Property, const Texture*>> textures;
        globals.EachValue([&](Property name, const Vec4* numbers, uint32_t count) {
            for (uint32_t i = 0; i < count && Knows(name); i++)
                values.emplace_back(name, numbers[i]);
        });
        globals.EachTexture([&](Property name, const Texture& texture) {
            if (Knows(name))
                textures.emplace_back(name, &texture);
        });
        // Unknown names were left out of both lists, so a change to those keeps the old number and
        // the filled materials stay valid. The counter is shared by all shaders.
        if (values == GlobalValues && textures == GlobalTextures)
            return;
        GlobalValues = values, GlobalTextures = textures;
        Globals = ++changes;
    }
};

/// Where a value comes from: the blocks on top, the material, its shader's defaults, the global values, the drawn shader's
/// own defaults.
struct Programs::Lookup {
    const Material& Material;
    const Shader& Shader;
    std::span<const PropertyBlock* const> Over;

    // The last block wins over earlier ones. Defaults of the material's own shader count when
    // another shader draws it: with the caster, its own _Cutoff default comes before a global one,
    // and the caster's 0.5 comes last.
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
    // A name that has no texture anywhere gets the white one, so each slot of the shader is
    // filled.
    const Texture* Texture(Property name) const
    {
        const auto* found = First([&](const PropertyBlock& block) {
            const auto* texture = block.FindTexture(name);
            return texture && *texture ? texture : nullptr;    // an empty slot shows the default
        });
        return found ? found->get() : Texture::White().get();
    }
    // A name found nowhere falls back to the number in the pass. Clamping comes before the cast,
    // which would wrap: 300 becomes 255, not 44.
    uint8_t Setting(const Shader::Setting& setting) const
    {
        const Vec4* value = setting.From ? Value(*setting.From) : nullptr;
        return uint8_t(std::clamp(Base::RoundToInt(value ? value->X : setting.Value), 0, 255));
    }
    Device::State State(const Shader::Pass& pass) const
    {
        Device::State state;
        state.SrcColor = Setting(pass.SrcColor), state.DstColor = Setting(pass.DstColor);
        state.SrcAlpha = Setting(pass.SrcAlpha), state.DstAlpha = Setting(pass.DstAlpha);
        state.Test = Setting(pass.Test);
        state.Cull = Setting(pass.Cull);
        state.Write = Setting(pass.Write);
        state.ColorWrite = Setting(pass.ColorWrite);
        state.AlphaToMask = Setting(pass.AlphaToMask);
        return state;
    }
};

void Programs::Fill(MaterialPaint& paint, const Lookup& from)
{
    paint.Paint.State = from.State(from.Shader.Passes()[paint.Pass]);
    paint.Values.clear();
    // The order here must match the places counted in PlacesOf and the _v numbers written by Head.
    // It relies on the drawn shader's defaults, the last source of the lookup, holding each value
    // that the shader declares.
    for (const Shader::Value& value : from.Shader._values) {
        const Vec4* numbers = from.Value(value.Name);
        for (int i = 0; i < (value.Type == Shader::Value::Matrix ? 4 : 1); i++)
            paint.Values.push_back(numbers[i]);
    }
    paint.Textures.clear();
    for (const Property name : from.Shader._textures)
        paint.Textures.push_back(from.Texture(name));
}

uint32_t Programs::Put(const std::vector<const Texture*>& textures)
{
    auto& list = Device::Recorder::Get().List.Textures;
    const size_t first = list.size();
    for (const Texture* texture : textures)
        list.push_back(texture->Handle());
    return uint32_t(first);
}

const ShaderPlaces& Programs::PlacesOf(const Shader& shader)
{
    // The places are worked out once per shader; the look at the globals below happens at each
    // call.
    if (!shader._places) {
        ShaderPlaces& places = *(shader._places = std::make_shared<ShaderPlaces>());
        int16_t at = 0;
        for (const Shader::Value& value : shader._values) {
            // The reference holds until the next Add, which may move the entries.
            ShaderPlaces::Place& place = places.Add(value.Name);
            place.Value = at;
            place.Numbers = value.Type == Shader::Value::Matrix ? 4 : 1;
            // Places count in Vec4: a float, a matrix and a color start at 0, 1 and 5.
            at += place.Numbers;
        }
        for (size_t i = 0; i < shader._textures.size(); i++)
            places.Add(shader._textures[i]).Texture = int16_t(i);
        for (const Shader::Pass& pass : shader._passes)
            for (const Shader::Setting* setting : {&pass.SrcColor, &pass.DstColor, &pass.SrcAlpha, &pass.DstAlpha, &pass.Test,
                                                   &pass.Cull, &pass.Write, &pass.ColorWrite, &pass.AlphaToMask})
                if (setting->From)
                    places.Add(*setting->From).IsSetting = true;
    }
    shader._places->FollowGlobals();
    return *shader._places;
}

/// Copies of the material's values and textures, with those of the blocks written into them.
Programs::Paint Programs::Overlaid(const MaterialPaint& plain, const Lookup& from, const ShaderPlaces& places)
{
    Device::CommandList& list = Device::Recorder::Get().List;
    Paint paint = plain.Paint;
    // Going forwards lets later blocks overwrite earlier ones, which agrees with the backward
    // search in Lookup.
    for (const PropertyBlock* block : from.Over) {
        if (!block)
            continue;
        block->EachValue([&](Property name, const Vec4* numbers, uint32_t count) {
            const ShaderPlaces::Place place = places.Of(name);
            // The state is looked up afresh through all blocks, so the order in which settings
            // turn up here does not matter.
            if (place.IsSetting)
                paint.State = from.State(from.Shader.Passes()[plain.Pass]);
            if (place.Value < 0)
                return;
            // The first value that the shader knows takes a copy, and later ones write into the
            // same copy. Writing into the plain block would change other draws that share it.
            if (paint.Values == plain.Paint.Values)
                paint.Values = list.AddBlock(plain.Values);
            // The smaller count keeps neighbours intact: a matrix laid over a vector writes one
            // Vec4, a vector laid over a matrix replaces its first column.
            std::copy_n(numbers, std::min<uint32_t>(count, place.Numbers), &list.Uniforms[paint.Values + uint32_t(place.Value)]);
        });
        block->EachTexture([&](Property name, const Texture& texture) {
            const ShaderPlaces::Place place = places.Of(name);
            if (place.Texture < 0)
                return;
            if (paint.Textures == plain.Paint.Textures)
                paint.Textures = Put(plain.Textures);
            const Device::Handle handle = texture.Handle();
            list.Textures[paint.Textures + uint32_t(place.Texture)] = handle;
        });
    }
    return paint;
}

MaterialPaints& Programs::PaintsOf(const Material& material)
{
    if (!material._paints)
        material._paints = std::make_shared<MaterialPaints>();
    return *material._paints;
}

const Material* Programs::CasterOf(const Material& material, const PropertyBlock* over)
{
    static const Property cullName("_Cull");
    // The list is indexed by the rounded _Cull, so its order must be that of the numbers in Cull.
    // It is never freed, as the paints of materials keep bare pointers into it.
    static const auto& plain = *new auto([] {
        std::vector<std::shared_ptr<Material>> all;
        for (const Cull cull : {Cull::Off, Cull::Front, Cull::Back}) {
            all.push_back(std::make_shared<Material>(Caster()));
            all.back()->SetFloat(cullName, float(cull));
        }
        return all;
    }());

    MaterialPaints& paints = PaintsOf(material);
    // The field starts at UINT32_MAX, so a fresh material at version 0 is still looked at.
    if (std::exchange(paints.CasterOf, material.Version()) != material.Version()) {
        const float cull = material.Has(cullName) ? material.Float(cullName) : float(Cull::Back);
        // A pass of its own or a cutout makes the shadow depend on the material's values, so it
        // must cast by itself. Otherwise culling alone matters, and a shared one will do.
        if (!material.PassOn("ShadowCaster"))
            paints.Caster = nullptr;
        else if (material.Shader()->PassNamed("ShadowCaster") >= 0 || material.Keyword("_ALPHATEST_ON"))
            paints.Caster = &material;
        else
            paints.Caster = plain[size_t(std::clamp(Base::RoundToInt(cull), 0, 2))].get();
    }
    // The block is no part of the material's version, so its effect is decided at each call and
    // not stored. A material that casts nothing stays null.
    return paints.Caster && over && over->Has(cullName) ? &material : paints.Caster;
}

Programs::Paint Programs::Of(const Material& material, const Shader& shader, size_t pass, Variant variant,
                             std::span<const PropertyBlock* const> over, Turned turned)
{
    Device::Recorder& recorder = Device::Recorder::Get();
    // Dropping the bits that an unlit shader ignores lets its variants share one entry and
    // program: Skinned with SoftShadows, 9, becomes 1.
    if (!shader._lit)
        variant = Variant(variant & (Skinned | Canvas));

    auto& entries = PaintsOf(material).Entries;
    auto entry = std::find_if(entries.begin(), entries.end(), [&](const MaterialPaint& each) {
        return each.Shader == &shader && each.Pass == pass && each.Variant == variant;
    });
    if (entry == entries.end())
        entry = entries.insert(entry, {&shader, uint32_t(pass), variant});

    // This must come before the comparison below, as it brings places.Globals up to date.
    const ShaderPlaces& places = PlacesOf(shader);
    const bool isOld = entry->Version != material.Version() || entry->Device != recorder.DeviceNumber();
    if (isOld) {
        // One bit per keyword, in the shader's order, which Head reads back; there is room for 32.
        // Keywords the shader does not list make no new program.
        uint32_t keywords = 0;
        for (size_t i = 0; i < shader.Keywords().size(); i++)
            keywords |= uint32_t(material.Keyword(shader.Keywords()[i])) << i;
        entry->Paint.Program = Compiled(shader, pass, variant, keywords);
    }
    if (isOld || entry->Globals != places.Globals) {
        // Filled without the blocks, so the entry can serve draws with other ones. Setting List to
        // 0 makes the next step copy the values anew, even within the same list, where draws
        // already recorded keep the former copy.
        Fill(*entry, {material, shader, {}});
        entry->Version = material.Version(), entry->Globals = places.Globals, entry->Device = recorder.DeviceNumber();
        entry->List = 0;
    }
    // Places in a list mean nothing in the next one, so the first use in each list adds the data
    // again; later draws reuse it.
    if (entry->List != recorder.ListNumber()) {
        entry->Paint.Values = recorder.List.AddBlock(entry->Values);
        entry->Paint.Textures = Put(entry->Textures);
        entry->List = recorder.ListNumber();
    }
    Paint paint = Overlaid(*entry, {material, shader, over}, places);
    // Changed in the local copy, not in the entry. TwoSided goes before Mirrored; a mirrored thing
    // swaps front and back, while Off stays Off.
    uint8_t& cull = paint.State.Cull;
    if (turned.TwoSided)
        cull = uint8_t(Cull::Off);
    else if (turned.Mirrored && cull)
        cull = cull == uint8_t(Cull::Front) ? uint8_t(Cull::Back) : uint8_t(Cull::Front);
    return paint;
}

// The paint must come from the list now being recorded, since its values and textures are places
// in that list. Those four fields of the shape are overwritten; the others are kept.
void Programs::Draw(const Paint& paint, const Device::Draw& shape)
{
    Device::Draw& draw = Device::Recorder::Get().Add(shape);
    draw.Program = paint.Program;
    draw.Material = paint.Values;
    draw.Textures = paint.Textures;
    draw.State = paint.State;
}

const std::shared_ptr<Shader>& Programs::Caster()
{
    static const auto& caster = *new std::shared_ptr<Shader>(Shader::Parse(CasterText, "engine"));
    return caster;
}

// Writes the defines and declarations that fit a variant and its keywords. Each value takes whole
// vec4s, even a float, so the std140 block has the layout of a plain array of Vec4. A float, a
// matrix and a vector become _v[0].x, mat4 of _v[1] to _v[4], and _v[5], in a block of six.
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
    // GLSL knows no arrays of length zero, so a shader without values gets no block.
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
    // Handles belong to the device they were made on, so a new device number empties the cache.
    if (shader._device != recorder.DeviceNumber()) {
        shader._programs.clear();
        shader._device = recorder.DeviceNumber();
    }
    // Pass, variant and keywords have bits of their own: pass 1, Skinned and keywords 2 give
    // 0x10100000002. The reference stays valid below, since the nested call adds to another
    // shader's map.
    Device::Handle& program = shader._programs[uint64_t(pass) << 40 | uint64_t(variant) << 32 | keywords];
    if (program)
        return program;

    // The broken shader's program goes along as `otherwise`, in the same variant but with pass 0
    // and no keywords. For the broken shader itself it is 0, which ends the recursion.
    const Shader& broken = *Shader::Broken();
    const Device::Handle otherwise = &shader == &broken ? 0 : Compiled(broken, 0, variant, 0);
    const Shader::Pass& text = shader._passes[pass];
    const std::string head = Head(shader, variant, keywords);
    // Each name ends with a zero character. Textures keep the order of _textures, as do the
    // handles that Put lists.
    std::string textures, files;
    for (const Property texture : shader._textures)
        textures += texture.Name() + '\0';
    for (const std::string& file : shader._files)
        files += file + '\0';
    Device::CommandList& list = recorder.List;
    program = recorder.New(Device::Kind::Program);
    // This only records the making, so the handle is returned before anyone knows whether the text
    // compiles; Work finds that out. The head stands before the functions and the pass, whose
    // #ifdefs need its defines.
    recorder.Add(Device::MakeProgram{
        program, otherwise,
        list.Keep(std::string(ShaderPrelude::Vertex) + head + ShaderPrelude::VertexFunctions + text.Common + text.Vertex),
        list.Keep(std::string(ShaderPrelude::Fragment) + head + ShaderPrelude::FragmentFunctions + text.Common + text.Fragment),
        list.Keep(textures), list.Keep(files)});
    return program;
}

void Programs::Prepare(const Shader& shader)
{
    // Variants with shadows, light or canvas, and those with keywords, are left to their first use
    // in Of.
    for (size_t pass = 0; pass < shader._passes.size(); pass++)
        for (const Variant variant : {Plain, Skinned})
            Compiled(shader, pass, variant, 0);
}

bool Programs::Work(const Shader& shader)
{
    Device::Recorder& recorder = Device::Recorder::Get();
    // Chars rather than bools, because vector<bool> packs its bits and has no address for each.
    // The device writes through these addresses, so the vector must keep its size and live until
    // Finish returns.
    std::vector<char> works(shader._passes.size(), false);
    for (size_t pass = 0; pass < works.size(); pass++)
        recorder.Add(Device::TestProgram{Compiled(shader, pass, Plain, 0), reinterpret_cast<bool*>(&works[pass])});
    recorder.Finish();
    return std::all_of(works.begin(), works.end(), [](char each) { return each; });
}

}
