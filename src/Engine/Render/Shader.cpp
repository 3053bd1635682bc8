/*
 * Finds shaders by name and reads their files on first use. The first Find walks the asset folder
 * once and notes the names; files added later aren't noticed. An unknown name gives null, while a
 * file that fails to read or parse gives the shared broken shader.
 */
#include "Engine/Render/Shader.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Base/OrderedMap.h"
#include "Base/Text.h"
#include "Engine/Core/Folders.h"
#include "Engine/Render/Programs.h"
#include "Engine/Render/ShaderReader.h"

#include <unordered_map>

namespace Zelk::Engine {

namespace {

constexpr std::string_view Extension = ".shader";

constexpr std::string_view BrokenText = R"(shader "Broken"
pass Forward
cull Off
vertex
void main() { gl_Position = clipPosition(fromCamera()); }
fragment
void main() { color = vec4(1, 0, 1, 1); }
)";

/// Every shader file by its path without extension, and by the name in its first lines.
class Library {
public:
    static Library& Get()
    {
        static auto* const library = new Library();
        return *library;
    }

    std::shared_ptr<Shader> Find(std::string_view name)
    {
        const auto known = _files.find(name);
        if (known == _files.end())
            return nullptr;
        // Kept by file, not by name, so both names of a file lead to the same shader. A failure is
        // kept as well, and the file isn't tried again.
        std::shared_ptr<Shader>& shader = _read[known->second];
        if (!shader)
            shader = Read(known->second);
        return shader;
    }

private:
    Library() : _folder(Application::AssetFolder())
    {
        std::error_code error;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(_folder, error))
            if (entry.path().extension() == Extension) {
                const std::string file = entry.path().lexically_relative(_folder).generic_string();
                // A file water/lake.shader is found as "water/lake" and by the name it declares.
                // emplace never replaces, so when names clash the file met first keeps the name.
                _files.emplace(file.substr(0, file.size() - Extension.size()), file);
                _files.emplace(NameIn(Base::Files::TryRead(entry.path()).value_or("")), file);
            }
    }

    static std::string NameIn(std::string_view text)
    {
        const size_t at = text.find("shader \"");
        // The searched text is 8 characters long: in shader "Lit" the name starts at 8 and the
        // next quote is at 11, which leaves 3 characters. Without a match, `first` is the end of
        // the text and the name is empty.
        const size_t first = at == text.npos ? text.size() : at + 8;
        return std::string(text.substr(first, text.find('"', first) - first));
    }

    std::shared_ptr<Shader> Read(const std::string& file) const
    {
        try {
            return Shader::Parse(Base::Files::ReadText(_folder / file), file);
        } catch (...) {
            Base::Log::Exception("shader", std::current_exception());
            return Shader::Broken();
        }
    }

    std::filesystem::path _folder;
    std::unordered_map<std::string, std::string, Base::KeyHash, std::equal_to<>> _files;
    std::unordered_map<std::string, std::shared_ptr<Shader>> _read;
};

}

std::shared_ptr<Shader> Shader::Find(std::string_view name) { return Library::Get().Find(name); }

std::shared_ptr<Shader> Shader::Parse(std::string_view text, const std::string& file) { return ShaderReader::Read(text, file); }

const std::shared_ptr<Shader>& Shader::Broken()
{
    static const auto& broken = *new std::shared_ptr<Shader>(Parse(BrokenText, "engine"));
    return broken;
}

PropertyBlock& Shader::Globals()
{
    static auto* const globals = new PropertyBlock();
    return *globals;
}

std::string Shader::Tag(std::string_view name) const
{
    for (const auto& [tag, value] : _tags)
        if (tag == name)
            return value;
    return {};
}

int Shader::PassNamed(std::string_view name) const
{
    for (size_t i = 0; i < _passes.size(); i++)
        if (_passes[i].Name == name)
            return int(i);
    return -1;
}

void Shader::Prepare() const { Programs::Prepare(*this); }

// Failed files all share the one Broken() object, so comparing the pointer is enough to tell them.
bool Shader::Supported() const { return this != Broken().get() && Programs::Work(*this); }

}
