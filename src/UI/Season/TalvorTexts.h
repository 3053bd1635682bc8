#pragma once

#include "Base/DateTime.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "UI/Season/TalvorTextArea.h"

namespace Zelk::Protocol::Game {
struct TalvorActivityInfo;
}

/// Texts of the events centre and its queue, and the art of all the season's windows. Times are those of the season's wall clock.
namespace Zelk::UI::TalvorTexts {

using Protocol::Game::TalvorActivityInfo;

inline constexpr TalvorTextArea T{"ETK"};
constexpr std::string_view ArtFolder = "Zelk/W5/Talvor/";

std::shared_ptr<Engine::Sprite> Art(std::string_view name);    // null: there is none; either answer is remembered

std::string Name(const TalvorActivityInfo* a);
inline std::string Name(const TalvorActivityInfo& a) { return Name(&a); }
std::string Name(uint16_t id);
std::string NameOfKind(uint8_t kind, uint16_t id);
std::string Money(int64_t copper);

std::string Day(int32_t mondayIndex);
int32_t MondayIndex(Base::DateTime date);
std::string HourMin(Base::DateTime date);
std::string When(Base::DateTime wall, Base::DateTime wallNow);    // with the weekday, unless it is today

std::string Refusal(uint16_t code, uint32_t extra);

}
