/*
 * Finds the folder of the login media and builds the paths of clips, framing texts and background
 * pictures below it. The switch is asked first, then the environment, then the client data, and
 * last the asset roots; the answer is kept until Reset. Clip paths go through
 * ZelkW5PackedVideo::Pick, so a caller may get an .mp4 path for a .webm name. Backgrounds are
 * loaded on demand and shared through a map.
 */
#include "UI/Login/ZelkW5Media.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Program.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Texture.h"
#include "Game/Start/ZelkAndroidClientData.h"
#include "UI/Login/ZelkW5PackedVideo.h"

#include <map>

namespace Zelk::UI {

namespace Program = Base::Program;
using Base::Files::Path;
using Game::ZelkAndroidClientData::MediaFolder;

namespace {

std::optional<std::string> root;
// std::less<> lets Background search by string_view without building a string first.
std::map<std::string, std::shared_ptr<Engine::Texture>, std::less<>> backgrounds;

// The first root that holds the folder wins. If none does, the path below the first root is
// returned all the same, so callers still need Available or a check of the file.
std::string Packaged()
{
    const std::vector<std::string>& folders = Engine::Assets::Roots();
    for (const std::string& folder : folders)
        if (Base::Files::FolderExists(Path(folder) / MediaFolder))
            return (Path(folder) / MediaFolder).string();
    return (Path(folders.front()) / MediaFolder).string();
}

const Base::Switch mediaFolder(ZelkW5Media::FolderArg, "where the interface's media are", "FOLDER");

std::string FindRoot()
{
    std::string folder = mediaFolder.Value();
    if (folder.empty())
        folder = Program::Environment(ZelkW5Media::FolderVar).value_or("");
    if (folder.empty())
        folder = Game::ZelkAndroidClientData::MediaRoot().value_or("");
    return folder.empty() ? Packaged() : folder;
}

std::shared_ptr<Engine::Texture> Read(const Path& file, std::string_view name)
{
    if (!Base::Files::Exists(file))
        return nullptr;
    // A missing picture gives null quietly, a broken one null and a warning, so neither stops the
    // screen that asked.
    try {
        const auto texture = Engine::Texture::Open(file.string(), true);
        texture->Name = name;
        texture->Filter = Engine::Filter::Trilinear;
        texture->Anisotropy = 8;
        return texture;
    } catch (...) {
        Base::Log::Warning("[W5] {0}", Base::Describe(std::current_exception()));
        return nullptr;
    }
}

}

const std::string& ZelkW5Media::Root()
{
    // The reference leads into the cache, so it mustn't be kept across a Reset.
    if (!root)
        root = FindRoot();
    return *root;
}

bool ZelkW5Media::Available() { return Base::Files::FolderExists(Root()); }

void ZelkW5Media::Reset()
{
    root.reset();
    backgrounds.clear();
}

std::string ZelkW5Media::Clip(int32_t profession, std::string_view clip)
{
    return ZelkW5PackedVideo::Pick((Path(Root()) / "karakter" / Base::Format("meslek_{0}_{1}.webm", profession, clip)).string());
}

// Only the "bekleme" clip is looked for; the other clips of the profession may still be missing.
bool ZelkW5Media::HasCharacter(int32_t profession) { return profession >= 0 && Base::Files::Exists(Clip(profession, "bekleme")); }

ZelkW5Media::Framing ZelkW5Media::Frame(int32_t profession)
{
    const auto text = Base::Files::TryRead(Path(Root()) / "karakter" / Base::Format("meslek_{0}_kadraj.txt", profession));
    if (!text)
        return {};
    const std::vector<std::string_view> numbers = Base::Split(Base::Trim(*text), ' ');
    // Each number falls back on its own: "1.8 0.1" gives both values, while "1.8" alone leaves
    // Offset at 0.
    const auto number = [&](size_t i, float otherwise) {
        return i < numbers.size() ? Base::ParseFloat(numbers[i]).value_or(otherwise) : otherwise;
    };
    return {number(0, -1), number(1, 0)};
}

std::string ZelkW5Media::OverlayClip(std::string_view name)
{
    return name.empty() ? "" : ZelkW5PackedVideo::Pick((Path(Root()) / "arayuz" / Base::Format("{0}.webm", name)).string());
}

void ZelkW5Media::ForgetBackgrounds() { backgrounds.clear(); }

std::shared_ptr<Engine::Texture> ZelkW5Media::Background(std::string_view name)
{
    if (name.empty())
        return nullptr;
    const auto found = backgrounds.find(name);
    if (found != backgrounds.end())
        return found->second;
    // A null is stored too, so a missing picture isn't looked for again until ForgetBackgrounds or
    // Reset.
    return backgrounds[std::string(name)] = Read(Path(Root()) / "arkaplan" / Base::Format("{0}_3840x2160.jpg", name), name);
}

}
