#pragma once

#include "Engine/Ui/Text/Markup.h"

#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

/// Which text explains what goes wrong on the way into the game. Safe from any thread.
namespace Zelk::UI::ZelkW5LoginTexts {

// Ids of game texts.
constexpr uint32_t LsRejectBall = 92348;
constexpr uint32_t LsRejectOtherBall = 92592;    // with "%d" for the code
constexpr uint32_t EnterRejectUnknown = 94776;
constexpr const char* EnterRejectUnknownText = "Kanal'a giriş için seviyeniz uygun değildir";
constexpr uint32_t EnterMaintenanceScene = 34218;    // with the scene's name
constexpr uint32_t EnterMaintenance = 34849;
constexpr uint32_t ConnectFailedBall = 15528;
constexpr uint32_t ConnectFailedModal = 78437;
constexpr uint32_t LoginTimeoutModal = 78433;
constexpr uint32_t CreateNoLinkModal = 5080;
constexpr uint32_t DeletePasswordLabel = 5093;
constexpr uint32_t DeletePendingModal = 2332;
constexpr uint32_t DeleteNoSlotInfo = 7008;
constexpr uint32_t DeleteSentInfo = 2333;
constexpr uint32_t DeleteTimeoutModal = 2328;
constexpr uint32_t DeleteFailWindowLabel = 5103;

// Codes.
constexpr int32_t LaunchKeyInvalid = 516;    // of the login server
constexpr int32_t LaunchTypeInvalid = 517;
constexpr int32_t EnterPlayNoStart = 1019;    // the character's scene does not run

constexpr float DeleteTimeoutSeconds = 10;

using Engine::Ui::Markup;
using Lookup = std::function<Markup(uint32_t id, std::string_view fallback)>;    // of a game text

// The login server refuses.
uint32_t LsRejectTextId(int32_t code);
bool LsRejectUsesFailedDialog(int32_t code);                   // no such account, or a wrong password
bool LsRejectIsOther(int32_t code);                            // there is no text for it,
Markup OtherRejectText(int32_t code, const Lookup& lookup);    // but this one with the code

// It refuses a launcher's key.
uint32_t LaunchRejectTextId(int32_t code);    // 0: there is no text for it
std::string_view LaunchRejectFallback(uint32_t id);
Markup LaunchRejectText(int32_t code, const Lookup& lookup);

// The gate refuses, or the game.
uint32_t GateRejectTextId(int32_t code);
uint32_t EnterRejectTextId(int32_t code);

// A character can't be deleted.
uint32_t DeletePrecheckTextId(bool slotFilled, bool crossServer);    // 0: it can be tried
std::string DeleteFailText(int32_t code);                            // may be empty
bool DeleteFailOpensWindow(int32_t code);                            // the password was wrong

/// What the create screen tells of a class.
struct ClassCard {
    uint32_t TextId;
    const char *Main, *Side;          // pictures of its weapons
    std::array<int32_t, 4> Scores;    // 0 .. 10
};
constexpr int32_t Slots = 6;                         // characters of an account
extern const std::array<ClassCard, 5> ClassCards;    // in the order of CreateClasses
constexpr std::array<uint32_t, 4> StarLabelIds = {73529, 73530, 73531, 73532};
const std::array<int32_t, 4>& CardScores(int32_t classIndex);

struct StarCount {
    int32_t Full, Half;
    bool operator==(const StarCount&) const = default;
};
constexpr StarCount Stars(int32_t score)
{
    const int32_t s = score < 0 ? 0 : score > 10 ? 10 : score;
    return {s / 2, s % 2};
}

}
