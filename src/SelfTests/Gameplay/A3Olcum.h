#pragma once

#include "Engine/Core/Background.h"
#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Game {
class ZelkGameClient;
}

/// "-zelkA3Olcum SECONDS" times the frames of the login screen until then, the loads of some maps and the first loads of some
/// effects. It needs no server, judges nothing, and tells all in the log.
namespace Zelk::SelfTests::A3Olcum {

constexpr const char* Switch = "-zelkA3Olcum";

void Boot();
Engine::Routine Run(Engine::Ref<Game::ZelkGameClient> client, float wait);
void L(const std::string& text);

const std::vector<std::string>& Args();
std::optional<std::string> Arg(std::string_view name, std::optional<std::string> otherwise = {});    // the one behind it
bool Bayrak(std::string_view name);
Engine::Background::Priority OnOncelik(Engine::Background::Priority otherwise);    // of loading, while the program starts

}
