/*
 * Builds the messages about automatic hunting and reads some of them back. Requests put the
 * operation in the first parameter; the reply carries its kind there, then two small numbers, and
 * as data three times or results that the player's settings may follow. Settings have a fixed
 * size, which is how a reader knows whether they are present.
 */
#include "Protocol/Game/Activity/AutoKillMessages.h"

#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::Protocol::Game {

AutoKillSetInfo::AutoKillSetInfo()
{
    // Unset slots must hold NoSkill, since 0 would be a position like others.
    SkillPos.fill(NoSkill);
    SkillInterval.fill(1);
}

void AutoKillSetInfo::Fields(ArchiveFields& f)
{
    // 4 + 4 + 1 bytes, then 16 skills of 5 bytes, then 4 intervals of 4 bytes: 105, which is Size.
    // Position and interval alternate skill by skill, not array after array.
    f(PickFlags, StarLv, IsSet);
    for (size_t i = 0; i < SkillCount; i++)
        f(SkillPos[i], SkillInterval[i]);
    f(MedicInterval);
}

std::optional<AutoKillSetInfo> AutoKillSetInfo::Parse(std::string_view b)
{
    // Exactly 105 bytes are taken; a shorter or longer text gives none.
    return b.size() == Size ? std::optional(FromBytes(b)) : std::nullopt;
}

std::string AutoKillVipReturn::ToString() const
{
    return Base::Format("13833 {{{0}, {1}, {2}}} kalan {3} gelişmiş {4} sonuç {5}{6}", Type, IsVip, PearlSeconds, LeftSeconds,
                        AdvanceSeconds, Result, Set ? " +ayar" : "");
}

namespace AutoKillMessages {

using ArchiveExtensions::Pack;

void AddQuery(HPackChainWriter& w, uint16_t op, uint16_t para2, std::string_view data)
{
    w.Add(FmiCmd::FMI_CTOS_ER_QUERY_AUTO_KILL_VIP, op, para2, N, data);
}

void AddAdvance(HPackChainWriter& w, uint16_t op, uint16_t para2, std::optional<uint32_t> d0)
{
    // None sends no data at all, while 0 sends four bytes, so AdvanceData can tell them apart.
    w.Add(FmiCmd::FMI_CTOS_ER_AUTO_KILL_ADVANCE_FUNC, op, para2, N, d0 ? Pack(*d0) : "");
}

std::optional<uint32_t> AdvanceData(const HPackMessage& m)
{
    // Only the first four bytes count; more are ignored.
    return m.Data.size() < 4 ? std::nullopt : std::optional(ArchiveReader(m.Data).U32());
}

SPackMessage VipReturn(uint16_t type, uint16_t isVip, uint16_t pearlSeconds, uint32_t left, uint32_t advance, uint32_t result,
                       const std::optional<AutoKillSetInfo>& set)
{
    // The data is 12 bytes without settings and 117 with them.
    return {FmiCmd::FMI_STOC_QUERY_AUTO_KILL_VIP_RETURN, type, isVip, pearlSeconds,
            Pack(left, advance, result) + (set ? set->ToArray() : "")};
}

SPackMessage QueryReturn(uint16_t pearlSeconds, uint32_t left, const std::optional<AutoKillSetInfo>& set)
{
    return VipReturn(AutoKillReturn::Query, 1, pearlSeconds, left, 0, 0, set);
}

SPackMessage SceneForbidden(uint16_t err)
{
    // The error code stands where VipReturn puts isVip. There is no data, so ParseVipReturn leaves
    // the times at 0.
    return {FmiCmd::FMI_STOC_QUERY_AUTO_KILL_VIP_RETURN, AutoKillReturn::SceneForbidden, err, N};
}
// A negative result wraps: -1 goes out as 65535.
SPackMessage RepairReturn(int32_t result) { return {FmiCmd::FMI_STOC_ER_REPAIRITEM_RETURN, uint16_t(result), N, N}; }
SPackMessage Tip() { return {FmiCmd::FMI_STOC_AUTO_KILL_TIP, N, N, N}; }

std::optional<AutoKillVipReturn> ParseVipReturn(const SPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_STOC_QUERY_AUTO_KILL_VIP_RETURN)
        return std::nullopt;
    // Without all three numbers none is read, and only the parameters are kept.
    if (m.Data.size() < TimesSize)
        return AutoKillVipReturn{m.Para1, m.Para2, m.Para3};
    ArchiveReader r(m.Data);
    // Braces evaluate from left to right, so the three reads follow the wire. The substr cannot
    // throw, as at least 12 bytes are there; cut settings give none, and bytes after them are
    // ignored.
    return AutoKillVipReturn{m.Para1,
                             m.Para2,
                             m.Para3,
                             r.U32(),
                             r.U32(),
                             r.U32(),
                             AutoKillSetInfo::Parse(std::string_view(m.Data).substr(TimesSize, AutoKillSetInfo::Size))};
}

}

}
