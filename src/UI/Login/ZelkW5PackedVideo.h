#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>
#include <string>
#include <string_view>

namespace Zelk::Engine {
class RenderTexture;
class VideoPlayer;
}
namespace Zelk::Engine::Ui {
class RawImage;
}

/// Videos of the interface. Many phones can't decode transparency: packed ones carry it beside the picture, and are preferred.
namespace Zelk::UI::ZelkW5PackedVideo {

constexpr bool Use() { return true; }
std::string Pick(std::string webm);    // the packed video of the same name, where there is one
bool IsPacked(std::string_view path);

std::shared_ptr<Engine::Material> Material();    // null without its shader
void Show(const Ref<Engine::Ui::RawImage>& img, std::shared_ptr<Engine::Texture> t, bool packed);

Ref<Engine::VideoPlayer> AddPlayer(Node& node);    // as all of the login screens' are
void Open(Engine::VideoPlayer& player, std::string_view path);
void LogError(Engine::VideoPlayer& v, const std::string& msg);    // once a file

}
