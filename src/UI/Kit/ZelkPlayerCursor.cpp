/*
 * Lets the player choose first what he wants, a team mate or a friend, and then click on whom.
 * BeginTeam and BeginFriend check whether it is possible now, tell the player what to do and set
 * Active; Tap takes the next clicked player, ends the waiting and sends the request. With fingers,
 * Watch renews the prompt and calls the waiting off. The trade window has a cursor of its own: Arm
 * ends it, and IsWaiting and Watch include it.
 */
#include "UI/Kit/ZelkPlayerCursor.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Running.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/Travel/ZelkFlight.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Notices/ZelkRollMsg.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"

namespace Zelk::UI::ZelkPlayerCursor {

using Game::ZelkAvatar;

namespace {

constexpr uint32_t TradeOpenText = 15365, TeamFullText = 15373, NotLeaderText = 15375, FindTeamText = 15407,
                   FindFriendText = 15408;
constexpr uint32_t SelfText = 6707, SelfDeadText = 15972, TargetDeadText = 15973, SelfFlyingText = 7072, TargetFlyingText = 7075;

/// What the player was asked to do, and what he did before.
struct {
    uint32_t Text = 0;
    double At = 0;
    // WorldTaps as it was at the prompt; any other value later means that there was a tap since.
    int32_t Taps = 0;
    int32_t Windows = 0;
    double ShownAt = 0;
} asked;

/// In the line where it was told at first; an empty text takes it away.
void ShowPrompt(const std::string& text)
{
    asked.ShownAt = Engine::Time::Unscaled();
    if (ZelkRollMsg::Show)
        ZelkRollMsg::Show({.Kind = ZelkUiNotify::Kind::Green, .Text = text});
}

/// Fingers have no right click to call it off.
bool IsForgotten()
{
    constexpr double seconds = 10;
    return Engine::Input::FingerPoints() && Engine::Time::Unscaled() - asked.At > seconds;
}

bool TradeOpen()
{
    const auto* const trade = Systems::Running<Economy::ZelkTrade>();
    return trade && !trade->IsIdle();
}

bool Refuse(uint32_t text, const char* rule)
{
    Warn(text, rule);
    return false;
}

bool Begin(Kind kind, uint32_t prompt, const char* rule)
{
    Warn(prompt, rule);
    // Arm has to come before Prompted, because it calls Prompted(0) and would wipe the text that
    // Watch repeats.
    Arm(kind);
    Prompted(prompt);
    return true;
}

/// Why nothing can be asked of that player; 0: something can.
uint32_t WhyNot(const ZelkGameClient& client, const ZelkAvatar& other)
{
    const auto& flight = Game::ZelkFlight::Instance;
    // The first reason that fits is told, the player's own before the other's: if both are dead,
    // he hears that he is.
    if (client.Self.Get() == &other)
        return SelfText;
    if (client.combat && client.combat->Dead())
        return SelfDeadText;
    if (other.Dead())
        return TargetDeadText;
    if (flight && flight->SelfFlying())
        return SelfFlyingText;
    return flight && flight->IsFlying(other.crid) ? TargetFlyingText : 0;
}

uint32_t GlobalId(uint32_t crid)
{
    const auto& systems = Systems::ZelkSystems::Instance;
    if (!systems || !systems->Set)
        return 0;
    // The entry may be missing, or be there and hold nothing; both give 0.
    const auto* const player = systems->Set->Link.Players.Find(crid);
    return player && *player ? (*player)->IdCard : 0;
}

}

void Warn(uint32_t id, const char* rule)
{
    ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "kisayol", ZelkNoticeOut::T(id), Base::Format("{0}:{1}", id, rule));
}

bool BeginTeam()
{
    constexpr const char* rule = "E2.4.TAKIM";
    if (TradeOpen())
        return Refuse(TradeOpenText, rule);
    // Who has no team passes; only a member who doesn't lead, or whose team is full, is refused.
    if (const auto* const team = Systems::Running<Social::ZelkTeam>(); team && team->InTeam()) {
        if (!team->IsLeader())
            return Refuse(NotLeaderText, rule);
        if (team->Full())
            return Refuse(TeamFullText, rule);
    }
    return Begin(Kind::Team, FindTeamText, rule);
}

bool BeginFriend()
{
    constexpr const char* rule = "E2.4.ARKADAS";
    return TradeOpen() ? Refuse(TradeOpenText, rule) : Begin(Kind::Friend, FindFriendText, rule);
}

void Arm(Kind kind)
{
    Active = kind;
    Prompted(0);
    // Otherwise one click would have two cursors waiting for it.
    if (ZelkTradeUi::Instance)
        ZelkTradeUi::Instance->EndCursor();
}

void Cancel() { Active = Kind::None; }

bool IsWaiting() { return Active != Kind::None || (ZelkTradeUi::Instance && ZelkTradeUi::Instance->CursorMode); }

void Prompted(uint32_t text)
{
    // Taps and windows are counted from here, so those from before the prompt don't call it off.
    asked = {text, Engine::Time::Unscaled(), WorldTaps, ZelkW5Esc::OpenCount(), Engine::Time::Unscaled()};
}

void Watch()
{
    if (!Engine::Input::FingerPoints() || !IsWaiting())
        return;
    const int32_t windows = ZelkW5Esc::OpenCount();
    if (WorldTaps != asked.Taps || windows > asked.Windows || IsForgotten()) {
        Cancel();
        if (ZelkTradeUi::Instance)
            ZelkTradeUi::Instance->EndCursor();
        return ShowPrompt("");
    }
    // With the limit of ten seconds, a prompt shown at 0 comes again shortly after 3, 6 and 9.
    constexpr double beforeItFades = 3;
    // Windows that close lower the count: with two open at the prompt and one closed since,
    // opening it again is 2 against 1 and calls the waiting off.
    asked.Windows = windows;
    if (asked.Text != 0 && Engine::Time::Unscaled() - asked.ShownAt > beforeItFades)
        ShowPrompt(ZelkNoticeOut::T(asked.Text));
}

bool Tap(const Ref<ZelkGameClient>& client, const Ref<ZelkAvatar>& other)
{
    // False leaves the click to whatever else it would do.
    if (Active == Kind::None || !other || !client)
        return false;
    // Active is emptied before the checks, so each arming serves one click, even if that player is
    // refused.
    const Kind kind = std::exchange(Active, Kind::None);
    // Watch may not have run since the time was up; the click then counts as an ordinary one.
    if (IsForgotten())
        return false;
    if (Engine::Input::FingerPoints())
        ShowPrompt("");
    // The player is told why, and the click still counts as used.
    if (const uint32_t text = WhyNot(*client, *other)) {
        Warn(text, "E2.4.IMLEC");
        return true;
    }
    // The requests need the IdCard besides the crid. Without it nothing is sent, and only the log
    // tells.
    const uint32_t id = GlobalId(other->crid);
    if (id == 0) {
        client->AddLog(Base::Format("[kısayol imleci] '{0}' GID yok (sessiz)", other->displayName));
        return true;
    }
    if (kind == Kind::Team) {
        if (auto* const team = Systems::Running<Social::ZelkTeam>())
            ZelkNotice::Tell("kısayol imleci", team->Invite(other->crid, id, other->displayName));
    } else if (auto* const friends = Systems::Running<Social::ZelkFriends>()) {
        ZelkNotice::Tell("kısayol imleci", friends->AddById(id, 0, other->displayName));
    }
    return true;
}

}
