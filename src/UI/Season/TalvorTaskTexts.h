#pragma once

#include "Game/Texts/ZelkUiNumbers.h"
#include "UI/Season/TalvorTextArea.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>

namespace Zelk::Protocol::Game {
struct TalvorExtraInfo;
struct TalvorTaskInfo;
}
namespace Zelk::Talvor {
struct TalvorReward;
struct TalvorRewardDef;
}

/// Words and pictures of the season's tasks, its login calendar, its rewards and its hours of bonus.
namespace Zelk::UI::TalvorTaskTexts {

using Protocol::Game::TalvorExtraInfo;
using Protocol::Game::TalvorTaskInfo;
using ZelkUiText::Num;

inline constexpr TalvorTextArea T{"GRV"};
inline bool Has(std::string_view key) { return !T.Or(key, "").empty(); }

std::string Name(const TalvorTaskInfo& task);
std::string Desc(const TalvorTaskInfo& task);
std::string Progress(const TalvorTaskInfo& task);
std::shared_ptr<Sprite> Icon(const TalvorTaskInfo& task);
bool HasGo(const TalvorTaskInfo& task);    // it is done in an event that one queues for

// Answers to claims; empty for a code without words.
std::string Result(uint16_t code);
std::string ChestResult(uint16_t code, int32_t points);
std::string CalResult(uint16_t code);

std::string Exp(int64_t exp);
std::string Left(int64_t seconds);                       // "2 gün 03:15", "03:15:09"
std::string ItemLine(uint32_t itemId, int64_t count);    // "Potion ×3"
std::string RewardText(const Talvor::TalvorRewardDef* def);
std::string RewardLine(const Talvor::TalvorReward& reward);

std::string Factor(int32_t percent);    // 150: "1,5"
std::string ExtraName(const TalvorExtraInfo& extra);
std::string ExtraDesc(const TalvorExtraInfo& extra);
std::shared_ptr<Sprite> ExtraIcon(const TalvorExtraInfo& extra);
bool Shows(const TalvorExtraInfo& extra);

std::shared_ptr<Sprite> Art9(const std::string& name, float border);    // gives that border to a picture that has none

}
