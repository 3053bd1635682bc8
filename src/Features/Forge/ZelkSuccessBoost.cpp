/*
 * Keeps one list of running boosts per BoostKind and turns the number of running entries into a
 * bonus on a success rate. A server message passes from OnEvent to Take, which has Read decode the
 * entries, changes the list and has Sort order and shorten it; Changed then tells the listeners.
 * Nothing counts down: an entry holds its duration and local start time, and the time left is
 * worked out against Clock when asked. Ended entries go when Entries is next called, so even a
 * plain query can change a list and raise Changed.
 */
#include "Features/Forge/ZelkSuccessBoost.h"

#include "Base/Bytes.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Running.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Protocol/Game/Core/SPackMessage.h"

namespace Zelk::Ztl {

using Base::Format;
using Base::Load;
using BoostKind = ZelkSuccessBoost::BoostKind;
using namespace Protocol::Game::FmiCmd;

namespace {

// Ties each message command to its list and log label. The BoostKind value is also the index into
// _lists, which holds three vectors, so a new kind needs a row here and a larger array.
constexpr struct {
    BoostKind Kind;
    uint16_t Cmd;
    const char* Label;
} Lists[] = {{BoostKind::LingShi, FMI_STOC_LINGSHI_SUCCESSRATE_INFO, "13268 灵石"},
             {BoostKind::JingShi, FMI_STOC_JINGSHI_SUCCESSRATE_INFO, "13269 晶石"},
             {BoostKind::Rose, FMI_STOC_ENOUNCEEX_ROSE_INFO, "13903 gül"}};

}

uint32_t ZelkSuccessBoost::Entry::LeftMs(double now) const
{
    // Clock counts in seconds, the entry in milliseconds. A clock that reads earlier than the
    // start counts as no time gone.
    const float gone = std::max(0.0f, float((now - StartedAt) * 1000));
    // The comparison must come before the subtraction, which is unsigned and would wrap to a huge
    // time once the boost has ended. With 60000 at the start and 1.5 s gone, 58500 is left.
    return double(gone) >= LeftAtStart ? 0 : LeftAtStart - uint32_t(gone);
}

std::string ZelkSuccessBoost::Entry::LeftText() const
{
    // Whole minutes are split into days, hours and minutes: 1501 minutes give 1, 1 and 1. Less
    // than a minute left shows as three zeros.
    const uint32_t minutes = LeftMs() / 60'000;
    return UI::ZelkNotice::Text(LeftFormat, {minutes / 60 / 24, minutes / 60 % 24, minutes % 60});
}

void ZelkSuccessBoost::Sort(std::vector<Entry>& list)
{
    // The clock is read once for the whole sort, so that all entries are compared at the same
    // moment.
    std::ranges::stable_sort(list, std::greater(), [now = Clock()](const Entry& entry) { return entry.LeftMs(now); });
    // Cuts from the end, so the entries with the least time left are lost once there are more than
    // MaxIcons.
    list.resize(std::min(list.size(), MaxIcons));
}

const std::vector<ZelkSuccessBoost::Entry>& ZelkSuccessBoost::Entries(BoostKind kind)
{
    std::vector<Entry>& list = _lists.at(size_t(kind));
    // Changed is raised only when something was removed. A listener that calls Entries again finds
    // those entries already gone, so they do not set off another round.
    if (std::erase_if(list, [](const Entry& entry) { return entry.LeftMs() == 0; }) > 0) {
        Sort(list);
        Changed.Raise(kind);
    }
    return list;
}

float ZelkSuccessBoost::SuccessRate(BoostKind kind)
{
    // Goes through Entries first, even for Rose, so that ended boosts are dropped and do not
    // count.
    const auto running = float(Entries(kind).size());
    if (kind == BoostKind::Rose)
        return 0;
    const bool stars = kind == BoostKind::LingShi;
    const float each = Game::ZelkFormulaCfg::GetFloat(stars ? "PerLingShiSuccessRate"_key : "PerJingShiSuccessRate"_key, 5);
    const float most =
        Game::ZelkFormulaCfg::GetFloat(stars ? "LingShiSuccessRateTotalMax"_key : "JingShiSuccessRateTotalMax"_key, 25);
    // The bonus grows by a fixed step per entry up to a cap. With 5 each and a cap of 25, three
    // entries give 15 and five reach the cap.
    return std::min(each * running, most);
}

bool ZelkSuccessBoost::SwitchOn(BoostKind kind)
{
    return Game::ZelkSystemSwitcher::On(kind == BoostKind::LingShi ? "LinsShiSuccessUp"_key : "JingShiSuccessUp"_key, true);
}

int32_t ZelkSuccessBoost::Boost(BoostKind kind, int32_t rate)
{
    auto* const boosts = Systems::Running<ZelkSuccessBoost>();
    // Without a running module, or with the switch off, the bonus is 0 and the rate passes through
    // Apply with nothing but the clamp.
    return Apply(boosts && SwitchOn(kind) ? boosts->SuccessRate(kind) : 0, rate);
}

int32_t ZelkSuccessBoost::Apply(float bonus, int32_t rate)
{
    // The bonus scales the rate and is not added to it: 25 on a rate of 40 gives 50, not 65. A
    // rate of 90 would pass 100 and is clamped. A zero bonus skips the float arithmetic.
    return std::clamp(bonus == 0 ? rate : Base::ToInt((bonus / 100 + 1) * float(rate)), 0, 100);
}

std::optional<std::vector<ZelkSuccessBoost::Entry>> ZelkSuccessBoost::Read(std::string_view payload)
{
    // Two bytes of head, the second being the number of entries. An entry has 17 fixed bytes: id
    // at 0, time left at 4, use time at 8 and name length at 16, followed by the name.
    constexpr size_t head = 2, fixedPart = 17;
    if (payload.size() < head)
        return std::nullopt;
    std::vector<Entry> entries(uint8_t(payload[1]), Entry{.StartedAt = Clock()});
    payload.remove_prefix(head);
    for (Entry& entry : entries) {
        if (payload.size() < fixedPart)
            return std::nullopt;
        // The length counts UTF-16 units of two bytes, so a length of 4 means 8 bytes of name and
        // 25 for the entry. Both size checks are needed before anything is loaded; one truncated
        // entry rejects the whole payload.
        const size_t nameBytes = 2 * size_t(uint8_t(payload[fixedPart - 1]));
        if (payload.size() < fixedPart + nameBytes)
            return std::nullopt;
        entry.PlayerId = Load<uint32_t>(payload);
        entry.LeftAtStart = Load<uint32_t>(payload, 4);
        entry.UseTime = Load<int64_t>(payload, 8);
        entry.Name = Base::FromUtf16Bytes(payload.substr(fixedPart, nameBytes));
        payload.remove_prefix(fixedPart + nameBytes);
    }
    return entries;
}

bool ZelkSuccessBoost::Take(std::vector<Entry>& list, const Protocol::Game::SPackMessage& m)
{
    constexpr size_t deletionSize = 12;
    const auto read = Read(m.Data);
    if (m.Para1 == InfoAll && read) {
        list = *read;
    } else if (m.Para1 == InfoAdd && m.Data.size() > InfoSize && read && read->size() == 1) {
        list.push_back(read->front());
    } else if (m.Para1 == InfoDel && m.Data.size() == deletionSize) {
        // A player can have several entries, so the use time must match as well as the id. A
        // deletion that matches nothing still counts as handled.
        const auto ended = std::ranges::find_if(list, [&](const Entry& entry) {
            return entry.PlayerId == Load<uint32_t>(m.Data) && entry.UseTime == Load<int64_t>(m.Data, 4);
        });
        if (ended != list.end())
            list.erase(ended);
    } else if (m.Para1 == InfoCla) {
        list.clear();
    } else {
        return false;
    }
    Sort(list);
    return true;
}

void ZelkSuccessBoost::OnEvent(const Net::NetEvent& e)
{
    for (const auto& [kind, cmd, label] : Lists) {
        const auto* const m = Is(e, cmd);
        if (!m || !UI::ZelkNoticeOut::Shows(&Link))
            continue;
        // The closed notice is told to the player and leaves the list as it is.
        if (m->Para1 == InfoClosed) {
            const bool roses = kind == BoostKind::Rose;
            Tell(UI::ZelkNotice::Kind::Floating, roses ? "gul" : "basari", ClosedText, roses ? "I.GUL.KAPALI" : "I.BASARI.ARTIS");
        } else if (Take(_lists[size_t(kind)], *m)) {
            const size_t count = _lists[size_t(kind)].size();
            Ev(Format("{0} {{{1}}}: {2} kayıt, oran %{3}", label, m->Para1, count, SuccessRate(kind)));
            Changed.Raise(kind);
        }
    }
}

}
