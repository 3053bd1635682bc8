#pragma once

#include "Features/Chat/ChatTalkConfig.h"
#include "Protocol/Game/Social/ChatChannel.h"

#include <functional>
#include <optional>
#include <string>

namespace Zelk::Repute {
struct ReputeConfig;
}

namespace Zelk::Chat {

using Protocol::Game::ChatChannel;

/// Who wants to speak.
struct ChatTalkState {
    bool InTeam = false, InGuild = false, InKindred = false, InRoom = false;
    int32_t Level = 0;
    int32_t Scene = -1;
    int32_t PrestigeLevel = 0;
    int32_t Vip = -1;    // 0: the account is not activated; -1: not known
    std::function<int32_t(int32_t excelId)> ItemCount = {};
};

/// Whether the player may speak on a channel now.
namespace ZelkChatTalkRules {

// Texts of refusals, and the names of channels in them.
constexpr uint32_t NotInTeam = 26529, ShoutLevel = 9412, NoVip = 92835, CountryPrestige = 32974, ScenePrestige = 26531,
                   SceneLevel = 34974, NoGuild = 26532, NoKindred = 3954, NotInRoom = 35244, EnounceLevel = 4482, NoItem = 34961,
                   InClock = 5062, PrivateNoName = 5060, PrivateNoText = 26528;
constexpr uint32_t GateName = 35078, ZoneName = 34822, EnounceName = 35120, SpanZoneName = 43780;
constexpr const char* NearNoVipLiteral = "Chat'i kullanmak icin Hesabinizi Aktiflestirmeniz Gerekmektedir";
constexpr ChatChannel Country = ChatChannel::Country;

struct Refusal {
    uint32_t TextId = 0;    // 0: NearNoVipLiteral
    int32_t Number = 0;     // the level that is needed
    int32_t Item = 0;
    uint32_t ChannelName = 0;
    std::string ToString() const;
};

std::optional<Refusal> Check(ChatChannel channel, const ChatTalkState& state, const ChatTalkConfig& config,
                             const Repute::ReputeConfig& repute, bool inClock);
std::string Format(const Refusal& refusal, const std::function<std::string(uint32_t)>& text,
                   const std::function<std::string(int32_t)>& itemName);

struct NeededItem {
    int32_t Item = 0;    // 0: none
    uint32_t ChannelName = 0;
};
NeededItem ItemOf(ChatChannel channel, const ChatTalkConfig& config);

// Channels with the same clock share their cooldown.
enum : int32_t {
    AnnounceClock,
    SpanZoneClock,
    WorldClock,
    CorpsClock,
    KindredClock,
    TeamClock,
    PrivateClock,
    NearClock,
    ClockCount
};
int32_t ClockOf(ChatChannel channel);
int32_t ClockMs(int32_t clock, int32_t prestigeLevel, const ChatTalkConfig& config, const Repute::ReputeConfig& repute,
                float shoutFactor);

std::string ReplaceFirst(std::string text, std::string_view what, std::string_view with);

}

/// The cooldowns of the channels, in unscaled seconds.
class ZelkChatClocks {
public:
    void Begin(ChatChannel channel, int32_t cycleMs, double now);
    bool Running(ChatChannel channel, double now) const;
    void Clear() { _until = {}; }

private:
    std::array<double, ZelkChatTalkRules::ClockCount> _until = {};
};

}
