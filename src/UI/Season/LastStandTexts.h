#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Ui/Text/Markup.h"
#include "Features/Season/LastStandState.h"
#include "UI/Season/TalvorTexts.h"

/// Words, colours and pictures of the last stand.
namespace Zelk::UI::LastStandTexts {

using Engine::Color;
using Engine::Ui::Markup;

inline constexpr TalvorTextArea T{"SC"};
constexpr Color Red{1, 122 / 255.0f, 102 / 255.0f}, Blue{116 / 255.0f, 180 / 255.0f, 1};

std::string Camp(int32_t camp);    // empty: there is no such one
Color CampColor(int32_t camp);
std::string_view Hex(int32_t camp);
Markup Colored(int32_t camp, std::string_view text);
std::string Safe(std::string_view name);    // no tag can begin in it, wherever it is shown

std::string Notice(const Talvor::FlagEvent& e, uint32_t selfCrid);    // empty: nothing to say

struct CardLines {
    Markup Score, Flag, Phase;
};
CardLines Card(const Talvor::LastStandState* s, int64_t now, uint32_t selfCrid, bool flagSeen);

using TalvorTexts::Art;
std::shared_ptr<Engine::Sprite> CampFlag(int32_t camp, int32_t px);    // 16, 24 or 64
std::shared_ptr<Engine::Sprite> FlagMedal();

}
