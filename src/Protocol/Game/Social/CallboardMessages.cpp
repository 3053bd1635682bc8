/*
 * Writes and reads the one command that all callboard actions share, with the action in its first
 * parameter. Add encodes text through Request and hands the bytes to AddRaw, which puts them on
 * the chain; AddRaw can also be used directly for data that is not text. Parse turns a message
 * back into a CallboardRequest.
 */
#include "Protocol/Game/Social/CallboardMessages.h"

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

using FmiCmd::FMI_CTOS_ER_CALLBOARD_ACTION;

std::string CallboardAction::Name(uint16_t action)
{
    constexpr std::pair<uint16_t, const char*> names[] = {
        {GetInfo, "GETBULLETINFO"}, {Add, "ADDBULLET"},           {Update, "UPDATEBULLETINFO"}, {Close, "CLOSECALLBOARD"},
        {Show, "SHOWCALLBOARD"},    {SendInfo, "SENDBULLETINFO"}, {Append, "APPENDBULLETINFO"}, {AddResult, "ADDBULLET_RESULT"}};
    for (const auto& [each, name] : names)
        if (each == action)
            return name;
    // IsReward spans the whole range, including the unused gap from 208 to 299, so that gap is cut
    // out here. 202 gives REWARD_202, 250 gives ?250.
    const bool known = IsReward(action) && (action <= RewardUnitInfoEnd || action >= RewardUpdateBoard);
    return (known ? "REWARD_" : "?") + std::to_string(action);
}

HPackMessage CallboardMessages::Request(uint16_t action, uint16_t bulletinId, uint16_t more, std::optional<std::string_view> text)
{
    return {.Cmd = FMI_CTOS_ER_CALLBOARD_ACTION,
            .Para1 = action,
            .Para2 = bulletinId,
            .Para3 = more,
            .Data = text ? FeatureWire::TerminatedText(*text) : ""};
}

HPackMessage CallboardMessages::Add(HPackChainWriter& w, uint16_t action, uint16_t bulletinId, uint16_t more,
                                    std::optional<std::string_view> text)
{
    // Request is built only for its encoded data, so both ways of sending encode text alike.
    return AddRaw(w, action, bulletinId, more, Request(action, bulletinId, more, text).Data);
}

HPackMessage CallboardMessages::AddRaw(HPackChainWriter& w, uint16_t action, uint16_t bulletinId, uint16_t more,
                                       std::string_view data)
{
    return w.Add(FMI_CTOS_ER_CALLBOARD_ACTION, action, bulletinId, more, data);
}

std::optional<CallboardRequest> CallboardMessages::Parse(const HPackMessage& m)
{
    if (m.Cmd != FMI_CTOS_ER_CALLBOARD_ACTION)
        return std::nullopt;
    CallboardRequest request{.Action = m.Para1, .BulletinId = m.Para2, .Continue = m.Para3, .DataLength = int32_t(m.Data.size())};
    // Text needs at least one UTF-16 unit. With 0 or 1 byte it stays empty as an optional, while
    // DataLength still tells how much came.
    if (m.Data.size() >= sizeof(char16_t))
        request.Text = FeatureWire::ReadTerminatedText(m.Data);
    return request;
}

}
