/*
 * Turns the text of a shader file into a Shader, line by line. Line is steered by the code section
 * being read: while there is none, lines describe the shader or its last pass; once one is open,
 * lines are copied as GLSL until a header opens another section or a new pass. Settings therefore
 * have to stand before the code. Marks with #line are woven into the code, so that compiler
 * messages can be traced to a file and line. Finish checks the whole and joins the shared code to
 * each pass, and faults leave through Fail as exceptions.
 */
#include "Engine/Render/ShaderReader.h"

#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Folders.h"
#include "Engine/Render/Device/Commands.h"
#include "Engine/Render/ShaderPrelude.h"
#include "Engine/Render/Texture.h"

namespace Zelk::Engine {

namespace {

constexpr size_t MostTextures = 16;
constexpr size_t MostNumbers = 1024;    // vectors of four that a uniform block surely holds

// Names are matched exactly, case included, and a pass keeps the enum's number: SrcAlpha becomes
// 5.
const std::pair<std::string_view, Blend> Blends[] = {
    {"Zero", Blend::Zero},
    {"One", Blend::One},
    {"DstColor", Blend::DstColor},
    {"SrcColor", Blend::SrcColor},
    {"OneMinusDstColor", Blend::OneMinusDstColor},
    {"SrcAlpha", Blend::SrcAlpha},
    {"OneMinusSrcColor", Blend::OneMinusSrcColor},
    {"DstAlpha", Blend::DstAlpha},
    {"OneMinusDstAlpha", Blend::OneMinusDstAlpha},
    {"SrcAlphaSaturate", Blend::SrcAlphaSaturate},
    {"OneMinusSrcAlpha", Blend::OneMinusSrcAlpha},
};
const std::pair<std::string_view, Compare> Tests[] = {
    {"Off", Compare::Off},
    {"Never", Compare::Never},
    {"Less", Compare::Less},
    {"Equal", Compare::Equal},
    {"LessEqual", Compare::LessEqual},
    {"Greater", Compare::Greater},
    {"NotEqual", Compare::NotEqual},
    {"GreaterEqual", Compare::GreaterEqual},
    {"Always", Compare::Always},
};
const std::pair<std::string_view, Cull> Culls[] = {{"Off", Cull::Off}, {"Front", Cull::Front}, {"Back", Cull::Back}};
const std::pair<std::string_view, int> Switches[] = {{"Off", 0}, {"On", 1}};

// Hands out shared textures of a single pixel, made on first use, so shaders with the same default
// share one.
const std::shared_ptr<Texture>& Plain(Pixel pixel)
{
    // Never deleted, so these textures are not destroyed at exit, when the order against other
    // statics would be uncertain.
    static auto& made = *new std::map<uint32_t, std::shared_ptr<Texture>>();
    auto& texture = made[uint32_t(pixel.R) << 16 | uint32_t(pixel.B) << 8 | pixel.A];
    if (!texture)
        texture = std::make_shared<Texture>(Picture(1, 1, pixel));
    return texture;
}
const std::pair<std::string_view, Pixel> Pictures[] = {
    {"white", {255, 255, 255, 255}},  {"black", {0, 0, 0, 255}}, {"grey", {128, 128, 128, 255}},
    {"normal", {128, 128, 255, 255}}, {"clear", {0, 0, 0, 0}},
};

// Returns a pointer into the table, so that an unknown name (null) differs from a known one whose
// value is zero, such as Off.
template <typename Names>
auto* Named(const Names& names, std::string_view name)
{
    const auto found = std::find_if(std::begin(names), std::end(names), [&](const auto& each) { return each.first == name; });
    return found == std::end(names) ? nullptr : &found->second;
}

/// "LessEqual", "4" or "_ZTest".
template <typename Names>
std::optional<Shader::Setting> ReadSetting(const Names& names, std::string_view word)
{
    // Names are tried first, then numbers, so "LessEqual" and "4" both give 4.
    if (const auto* named = Named(names, word))
        return Shader::Setting(float(*named));
    if (const auto number = Base::ParseFloat(word))
        return Shader::Setting(*number);
    // What is neither a name nor a number must be a material's value. Without the underscore the
    // result is empty, which DescribePass reports as an error.
    if (!word.starts_with('_'))
        return {};
    Shader::Setting setting(0);
    setting.From = Property(word);
    return setting;
}

}

std::shared_ptr<Shader> ShaderReader::Read(std::string_view text, const std::string& file)
{
    ShaderReader reader(text, file);
    return reader._shader;
}

ShaderReader::ShaderReader(std::string_view text, const std::string& file) : _shader(new Shader())
{
    // Set before the first line is read, because Fail takes the file's name from place 1. Included
    // code files get the numbers from 2 on.
    _shader->_files = {"engine", file};
    for (std::string_view line : Base::SplitLines(text)) {
        _line++;
        Line(line);
    }
    // Faults found here are reported with the number of the last line.
    Finish();
}

void ShaderReader::Fail(const std::string& what) const
{
    throw Base::DataFormatError(Base::Format("{0}:{1}: {2}", _shader->File(), _line, what));
}

// The headers are tested before the open section, or a section could never end. A pass line has to
// start in the first column, while common, vertex and fragment may be indented but must stand
// alone: "vertex // main" is no header.
void ShaderReader::Line(std::string_view line)
{
    const std::vector<std::string_view> words = Base::SplitAny(line, " \t", true);
    const std::string_view first = words.empty() ? std::string_view() : words[0];
    const bool alone = words.size() == 1;
    // Appends, so a section that is opened twice goes on where it stopped, with a new line mark.
    const auto begin = [&](std::string& section) {
        _section = &section;
        section += LineAfter();
    };
    auto& passes = _shader->_passes;

    if (first == "pass" && line.starts_with("pass")) {
        passes.emplace_back().Name = words.size() > 1 ? words[1] : "";
        // Adding a pass may move the earlier ones in memory, and the old pointer may lead into one
        // of them.
        _section = nullptr;
    } else if (alone && first == "common")
        begin(passes.empty() ? _common : passes.back().Common);
    else if (alone && (first == "vertex" || first == "fragment")) {
        if (passes.empty())
            Fail("code before the first pass");
        begin(first == "vertex" ? passes.back().Vertex : passes.back().Fragment);
    } else if (_section)
        Code(line);
    else if (!words.empty() && !first.starts_with("//")) {
        // Cuts a trailing comment: "float _Gloss 0.5 // shine" leaves _Gloss and 0.5. Only a word
        // that begins with the slashes counts.
        std::vector<std::string_view> rest(words.begin() + 1, words.end());
        rest.erase(std::find_if(rest.begin(), rest.end(), [](std::string_view word) { return word.starts_with("//"); }),
                   rest.end());
        passes.empty() ? Describe(first, rest) : DescribePass(first, rest);
    }
}

std::string ShaderReader::LineAfter() const { return Base::Format("#line {0}\n", Device::LinesInFile + uint32_t(_line) + 1); }

void ShaderReader::Code(std::string_view line)
{
    // Only an include in the first column is replaced; the rest is copied with its indentation.
    if (line.starts_with("include "))
        Include(Base::Trim(line.substr(8)));
    else
        _section->append(line).append("\n");
}

void ShaderReader::Include(std::string_view name)
{
    const std::string file = "Shaders/" + std::string(name) + ".glsl";
    const auto text = Base::Files::TryRead(Application::AssetFolder() / file);
    if (!text)
        Fail("no file " + file);
    // The count is taken before the file is added, so it is the place the file is about to get.
    // Its text goes in whole: an include inside it is not followed.
    _section->append(Base::Format("#line {0}\n", _shader->_files.size() * Device::LinesInFile + 1)).append(*text);
    // The line break keeps the mark on a line of its own when the included text doesn't end with
    // one.
    _section->append("\n" + LineAfter());
    _shader->_files.push_back(file);
}

void ShaderReader::Describe(std::string_view word, const std::vector<std::string_view>& rest)
{
    if (word == "shader" && !rest.empty()) {
        // The name was split at its blanks, so the words are joined again before the quotes are
        // taken off.
        std::string name(rest[0]);
        for (size_t i = 1; i < rest.size(); i++)
            name.append(" ").append(rest[i]);
        _shader->_name = Base::Trim(name, "\"");
    } else if (word == "queue" && rest.size() == 1 && Base::ParseInt(rest[0]))
        _shader->_queue = *Base::ParseInt(rest[0]);
    else if (word == "tag" && rest.size() == 2)
        _shader->_tags.emplace_back(rest[0], rest[1]);
    else if (word == "keyword" && rest.size() == 1)
        _shader->_keywords.emplace_back(rest[0]);
    else if (word == "include" && rest.size() == 1) {
        const std::string file = "Shaders/" + std::string(rest[0]) + ".values";
        const auto text = Base::Files::TryRead(Application::AssetFolder() / file);
        if (!text)
            Fail("no file " + file);
        // These lines take the same way as those of the main file, so one list of values may
        // include another. The line count stands still meanwhile, and a fault in them is reported
        // at the include.
        for (const std::string_view line : Base::SplitLines(*text))
            Line(line);
    } else if (word == "texture")
        AddTexture(rest);
    else if (word == "float" || word == "color" || word == "vector" || word == "matrix")
        AddValue(word, rest);
    else
        Fail(Base::Format("'{0}' is not understood here", word));
}

void ShaderReader::AddValue(std::string_view type, const std::vector<std::string_view>& rest)
{
    if (rest.empty())
        Fail("a value needs a name");
    const Property name(rest[0]);
    float numbers[4] = {};
    // A name and at most four numbers, which keeps the index into numbers below within its range.
    if (rest.size() > 5)
        Fail("too many numbers");
    for (size_t i = 1; i < rest.size(); i++) {
        const auto number = Base::ParseFloat(rest[i]);
        if (!number)
            Fail(Base::Format("'{0}' is no number", rest[i]));
        numbers[i - 1] = *number;
    }
    // Floats are kept as vectors too, and numbers left out are 0: "float _Gloss 0.5" gives 0.5, 0,
    // 0, 0.
    if (type == "matrix")
        _shader->_defaults.SetMatrix(name, {});
    else
        _shader->_defaults.SetVector(name, {numbers[0], numbers[1], numbers[2], numbers[3]});
    using Value = Shader::Value;
    _shader->_values.push_back({name, type == "matrix" ? Value::Matrix : type == "float" ? Value::Float : Value::Vector});
}

void ShaderReader::AddTexture(const std::vector<std::string_view>& rest)
{
    // A wrong number of words and an unknown picture both end as null, and so in the same message.
    const Pixel* pixel = rest.size() == 2 ? Named(Pictures, rest[1]) : nullptr;
    if (!pixel)
        Fail("a texture has a name, and is white, black, grey, normal or clear");
    const Property name(rest[0]);
    _shader->_textures.push_back(name);
    _shader->_defaults.SetTexture(name, Plain(*pixel));
    _shader->_defaults.SetScaleOffset(name, {1, 1}, {0, 0});
    // Scale and offset travel as a vector of their own, so each texture also counts as a value in
    // Finish.
    _shader->_values.push_back({PropertyBlock::ScaleOffsetOf(name), Shader::Value::Vector});
}

void ShaderReader::DescribePass(std::string_view word, const std::vector<std::string_view>& rest)
{
    Shader::Pass& pass = _shader->_passes.back();
    const auto set = [&](Shader::Setting& setting, const auto& names, size_t at) {
        const auto read = at < rest.size() ? ReadSetting(names, rest[at]) : std::nullopt;
        if (!read)
            Fail(Base::Format("'{0}' needs another value", word));
        setting = *read;
    };
    // Two words serve colour and alpha alike: "blend SrcAlpha OneMinusSrcAlpha" stores 5 and 10
    // for both. Four words set alpha apart, and three fail because the fourth is missing.
    if (word == "blend") {
        set(pass.SrcColor, Blends, 0);
        set(pass.DstColor, Blends, 1);
        set(pass.SrcAlpha, Blends, rest.size() > 2 ? 2 : 0);
        set(pass.DstAlpha, Blends, rest.size() > 2 ? 3 : 1);
    } else if (word == "test")
        set(pass.Test, Tests, 0);
    else if (word == "cull")
        set(pass.Cull, Culls, 0);
    else if (word == "write")
        set(pass.Write, Switches, 0);
    else if (word == "colors")
        set(pass.ColorWrite, Switches, 0);
    else if (word == "alphaToMask")
        set(pass.AlphaToMask, Switches, 0);
    else
        Fail(Base::Format("'{0}' is not understood in a pass", word));
}

void ShaderReader::Finish()
{
    Shader& shader = *_shader;
    if (shader._name.empty())
        Fail("no line with the shader's name");
    if (shader._passes.empty())
        Fail("no pass");
    // A matrix takes four vectors, so 1024 / 4 = 256 values fit even if all of them are matrices.
    if (shader._textures.size() > MostTextures || shader._values.size() > MostNumbers / 4 || shader._keywords.size() > 32)
        Fail("too many textures, values or keywords");
    for (Shader::Pass& pass : shader._passes) {
        // Empty means that the header never came, since opening a section already writes a line
        // mark into it.
        if (pass.Vertex.empty() || pass.Fragment.empty())
            Fail("pass " + pass.Name + " lacks a vertex or fragment part");
        // Joined before the search below, so a shadow map named only in the shared code makes the
        // shader lit as well.
        pass.Common = _common + pass.Common;
        pass.IsPicture = pass.Name == "Forward" || pass.Name == "Unlit" || pass.Name == "ForwardOnly";
        shader._lit = shader._lit || Base::Contains(pass.Common + pass.Fragment, ShaderPrelude::ShadowMap);
    }
    if (shader._lit)    // comes along with the light
        shader._textures.emplace_back(ShaderPrelude::ShadowMap);
}

}
