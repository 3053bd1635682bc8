/*
 * Decides whether a player may speak on a channel, what he is told if not, and how long the
 * channel then rests. Check asks the channel's requirements in order, then the item, then the
 * cooldown, and returns the first refusal, which Format turns into a sentence. ClockOf gives the
 * clock of a channel, ClockMs its length and ZelkChatClocks its end. Check doesn't look at the
 * clocks itself: the caller passes their state as inClock.
 */
#include "Features/Chat/ZelkChatTalkRules.h"

#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Contest/ZelkRepute.h"

namespace Zelk::Chat {

using namespace ZelkChatTalkRules;

namespace {

struct Requirement {
    bool Met;
    Refusal Otherwise;
};

/// In the order in which they are asked.
std::vector<Requirement> RequirementsOf(ChatChannel channel, const ChatTalkState& who, const ChatTalkConfig& config,
                                        const Repute::ReputeConfig& repute)
{
    // Only 0 fails; an unknown state, -1, passes.
    const Requirement activated{who.Vip != 0, {NoVip}};
    // The least level goes into the refusal too, where Format finds the number for its text.
    const auto level = [&](int32_t least, uint32_t text) { return Requirement{who.Level >= least, {text, least}}; };
    const auto prestige = [&](int32_t least, uint32_t text) { return Requirement{who.PrestigeLevel >= least, {text, least}}; };
    switch (channel) {
    // Keeps the condition but swaps the refusal for an empty one, whose TextId 0 makes Format use
    // the literal.
    case ChatChannel::Near: return {{activated.Met, {}}};
    case ChatChannel::Team: return {{who.InTeam, {NotInTeam}}};
    case ChatChannel::World: return {level(config.ShoutMinLevel, ShoutLevel), activated};
    case ChatChannel::Country: return {prestige(repute.WorldCallLevel[0], CountryPrestige), activated};
    case ChatChannel::Scene:
        // In a birth scene the level doesn't count. This refusal carries no number, and Format
        // returns its text as it stands.
        return {prestige(repute.SceneCallLevel[0], ScenePrestige),
                {config.IsBirthScene(who.Scene) || who.Level >= config.SceneMinLevel, {SceneLevel}}};
    case ChatChannel::Corps: return {{who.InGuild, {NoGuild}}};
    case ChatChannel::Enounce: return {activated, level(config.EnounceMinLevel, EnounceLevel)};
    case ChatChannel::Room: return {{who.InRoom, {NotInRoom}}};
    case ChatChannel::Kindred: return {{who.InKindred, {NoKindred}}, activated};
    case ChatChannel::SpanZone: return {level(config.SpanZoneMinLevel, EnounceLevel), activated};
    // Channels without requirements, such as Private or GateShout, go straight on to the item and
    // the clock.
    default: return {};
    }
}

}

std::string Refusal::ToString() const
{
    // Zero parts are left out: a missing team gives "26529", level 30 for Enounce "4482 n=30".
    return Base::Format("{0}{1}{2}", TextId, Number ? Base::Format(" n={0}", Number) : "",
                        Item ? Base::Format(" eşya={0}", Item) : "");
}

std::optional<Refusal> ZelkChatTalkRules::Check(ChatChannel channel, const ChatTalkState& state, const ChatTalkConfig& config,
                                                const Repute::ReputeConfig& repute, bool inClock)
{
    for (const Requirement& requirement : RequirementsOf(channel, state, config, repute))
        if (!requirement.Met)
            return requirement.Otherwise;
    const NeededItem needed = ItemOf(channel, config);
    // With no ItemCount set, the item counts as missing.
    if (needed.Item != 0 && (!state.ItemCount || state.ItemCount(needed.Item) == 0))
        return Refusal{.TextId = NoItem, .Item = needed.Item, .ChannelName = needed.ChannelName};
    // Asked last, so that a player who lacks something hears of that rather than of the wait.
    return inClock ? std::optional(Refusal{InClock}) : std::nullopt;
}

std::string ZelkChatTalkRules::Format(const Refusal& refusal, const std::function<std::string(uint32_t)>& text,
                                      const std::function<std::string(int32_t)>& itemName)
{
    switch (refusal.TextId) {
    case 0: return NearNoVipLiteral;
    case EnounceLevel:
    case ScenePrestige:
    case CountryPrestige: return ReplaceFirst(text(refusal.TextId), "&001", std::to_string(refusal.Number));
    case ShoutLevel: return Base::Replace(text(ShoutLevel), "%d", std::to_string(refusal.Number));
    case NoItem:
        // The item's name goes in first, then the channel's name into the result. Without itemName
        // the first place becomes empty.
        return ReplaceFirst(ReplaceFirst(text(NoItem), "&001", itemName ? itemName(refusal.Item) : ""), "&002",
                            text(refusal.ChannelName));
    default: return text(refusal.TextId);
    }
}

NeededItem ZelkChatTalkRules::ItemOf(ChatChannel channel, const ChatTalkConfig& config)
{
    // A configured item of 0 makes the channel free, since Check takes 0 for none.
    switch (channel) {
    case ChatChannel::GateShout: return {config.GateItem, GateName};
    case ChatChannel::ZoneShout: return {config.ZoneItem, ZoneName};
    case ChatChannel::Enounce: return {config.EnounceItem, EnounceName};
    case ChatChannel::SpanZone: return {config.SpanZoneItem, SpanZoneName};
    default: return {};
    }
}

int32_t ZelkChatTalkRules::ClockOf(ChatChannel channel)
{
    switch (channel) {
    case ChatChannel::Team: return TeamClock;
    case ChatChannel::World: return WorldClock;
    case ChatChannel::Private: return PrivateClock;
    case ChatChannel::Corps: return CorpsClock;
    case ChatChannel::GateShout:
    case ChatChannel::ZoneShout:
    case ChatChannel::Enounce: return AnnounceClock;
    case ChatChannel::Kindred: return KindredClock;
    case ChatChannel::SpanZone: return SpanZoneClock;
    // Near, Scene, Country and Room all end here, so a line on one of them holds back the others.
    default: return NearClock;
    }
}

int32_t ZelkChatTalkRules::ClockMs(int32_t clock, int32_t prestigeLevel, const ChatTalkConfig& config,
                                   const Repute::ReputeConfig& repute, float shoutFactor)
{
    const auto milliseconds = [](int32_t seconds) { return Base::ToInt(seconds * 1000.0); };
    switch (clock) {
    case AnnounceClock:
    case SpanZoneClock: return milliseconds(config.AnnounceTime);
    case CorpsClock: return milliseconds(config.CorpsTime);
    // Kindred takes its length from GateShoutTime, while GateShout itself runs on AnnounceClock.
    case KindredClock: return milliseconds(config.GateShoutTime);
    case TeamClock: return milliseconds(config.TeamTime);
    case PrivateClock: return milliseconds(config.PrivateTime);
    case WorldClock: break;
    default: return milliseconds(config.NearTime);
    }
    int32_t seconds = config.ShoutTime;
    // The last tier reached wins, so the levels have to rise. With levels 1, 3, 5 and cooldowns
    // 30, 20, 10, prestige 3 gives 20 seconds; below 1 ShoutTime stays. WorldCallLevel needs at
    // least as many entries as WorldCallCooldown.
    for (size_t tier = 0; tier < config.WorldCallCooldown.size(); tier++)
        if (repute.WorldCallLevel[tier] <= prestigeLevel)
            seconds = config.WorldCallCooldown[tier];
    // A factor of zero or below counts as 1, not as no cooldown. 20 seconds at 0.5 give 10000 ms.
    return Base::ToInt((shoutFactor < 0.0001f ? 1 : shoutFactor) * float(seconds) * 1000);
}

std::string ZelkChatTalkRules::ReplaceFirst(std::string text, std::string_view what, std::string_view with)
{
    // Text without the placeholder comes back unchanged.
    if (const size_t at = text.find(what); at != text.npos)
        text.replace(at, what.size(), with);
    return text;
}

void ZelkChatClocks::Begin(ChatChannel channel, int32_t cycleMs, double now)
{
    // Overwrites the end of a running cooldown, even with an earlier one. 1500 ms begun at 10 end
    // at 11.5; now must come from the same time source as in Running.
    _until[size_t(ClockOf(channel))] = now + float(cycleMs) / 1000;
}

bool ZelkChatClocks::Running(ChatChannel channel, double now) const { return now < _until[size_t(ClockOf(channel))]; }

}
