/*
 * Chooses, opens and shows the clips of the login screens, telling packed ones by their .mp4
 * extension alone. Pick decides which file is used, Open only prepares it, so the owner has to
 * call Play when the player is ready, and Show pairs the picture with the right material. Failures
 * of players made by AddPlayer end in LogError.
 */
#include "UI/Login/ZelkW5PackedVideo.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Node.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Video/VideoPlayer.h"
#include "UI/W5Kit/ZelkW5Time.h"

#include <set>

namespace Zelk::UI {

namespace {

constexpr std::string_view Scheme = "file://";

// Kept until the program ends, so a clip that fails again later stays silent.
std::set<std::string> reported;    // addresses

}

std::string ZelkW5PackedVideo::Pick(std::string webm)
{
    if (!Use() || webm.empty())
        return webm;
    const std::string packed = Base::Files::Path(webm).replace_extension(".mp4").string();
    // The .webm path comes back even when that file is missing too, so existence is for the caller
    // to check.
    return Base::Files::Exists(packed) ? packed : webm;
}

bool ZelkW5PackedVideo::IsPacked(std::string_view path)
{
    constexpr std::string_view Extension = ".mp4";
    return path.size() >= Extension.size() && Base::EqualsIgnoreCase(path.substr(path.size() - Extension.size()), Extension);
}

std::shared_ptr<Engine::Material> ZelkW5PackedVideo::Material()
{
    static std::shared_ptr<Engine::Material> material;
    // Only a success is kept: while the shader can't be found, each call searches again.
    if (!material)
        if (const auto shader = Engine::Shader::Find("Zelk/PaketAlfaVideo")) {
            material = std::make_shared<Engine::Material>(shader);
            material->Name = "PaketAlfaVideo";
        }
    return material;
}

void ZelkW5PackedVideo::Show(const Ref<Engine::Ui::RawImage>& img, std::shared_ptr<Engine::Texture> t, bool packed)
{
    if (!img)
        return;
    img->SetTexture(std::move(t));
    // Going back to an unpacked clip takes off the packed material only; one set by somebody else
    // stays.
    if (packed && Material())
        img->SetMaterial(Material());
    else if (!packed && img->Material() == Material())
        img->SetMaterial(nullptr);
}

Ref<Engine::VideoPlayer> ZelkW5PackedVideo::AddPlayer(Node& node)
{
    const Ref<Engine::VideoPlayer> player = node.Add<Engine::VideoPlayer>();
    player->Stretch = true;
    player->Keep(player->Failed.Subscribe(&LogError));
    ZelkW5Time::Setup(*player);
    return player;
}

void ZelkW5PackedVideo::Open(Engine::VideoPlayer& player, std::string_view path)
{
    player.Address = std::string(Scheme) + Base::Replace(path, "\\", "/");
    player.Prepare();
}

void ZelkW5PackedVideo::LogError(Engine::VideoPlayer& v, const std::string& msg)
{
    if (v.Address.empty() || !reported.insert(v.Address).second)
        return;
    const Base::Files::Path file = v.Address.starts_with(Scheme) ? v.Address.substr(Scheme.size()) : v.Address;
    std::error_code error;
    // The overload with an error code doesn't throw for a missing file; the size is then logged as
    // -1.
    const auto size = std::filesystem::file_size(file, error);
    Base::Log::Warning("[W5] video çözülemedi: {0} {1}x{2} {3} B paket {4}: {5}", file.filename().string(), v.Width(), v.Height(),
                       error ? -1 : int64_t(size), IsPacked(v.Address), msg);
}

}
