/*
 * Turns messages about skills, cooldowns, refused attacks and states into events for the reporter.
 * Values come partly from the message's 16-bit parameters and partly from fixed offsets in its
 * data, so each handler decides what short data means: a warning, a silent return, or an event
 * with fallback values. The handlers keep nothing between messages.
 */
#include "Net/GameEvents.h"

#include "Base/Bytes.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Protocol/Game/Core/ArchiveReader.h"

namespace Zelk::Net {

using namespace Protocol::Game;
using Base::LoadOr;

void GameEvents::SkillList(const SPackMessage& msg, NetReporter& to)
{
    constexpr size_t EntrySize = 12;
    const size_t count = msg.Para1;
    // Limits the count before the lists grow, and makes sure that every entry can be read: 3 slots
    // need 36 bytes. Longer data is accepted and its surplus ignored.
    if (count > SkillMessages::SkillSlots || msg.Data.size() < count * EntrySize)
        return to.Warn("GS ← beceri listesi geçersiz ({0} yuva, {1} B)", count, msg.Data.size());

    SkillListEvent list;
    size_t filled = 0;
    for (size_t at = 0; at < count * EntrySize; at += EntrySize) {
        // The three lists grow together, so the same index in each belongs to one slot.
        list.Erid.push_back(Base::Load<int32_t>(msg.Data, at));
        list.Level.push_back(Base::Load<int32_t>(msg.Data, at + 4));
        list.ExtraLevel.push_back(Base::Load<int32_t>(msg.Data, at + 8));
        // An ERID of -1 marks an empty slot; the comparison adds 1 for each other one.
        filled += list.Erid.back() != -1;
    }
    constexpr size_t CloseAttack = CombatMessages::CloseSkillSlot;
    // A list too short to reach this slot logs -1 instead of reading past its end.
    to.Log("GS ← beceri listesi (13360) {0} yuva, {1} dolu; yuva {2} ERID 0x{3:X}", count, filled, CloseAttack,
           count > CloseAttack ? list.Erid[CloseAttack] : -1);
    to.Post(std::move(list));
}

void GameEvents::SkillStep(const SPackMessage& msg, NetReporter& to)
{
    constexpr size_t WholeSize = 16;
    // Level and SkillPoint come from the parameters, so they are posted even with short data; Slot
    // then stays -1.
    SkillStepEvent step{.Slot = -1, .Level = int16_t(msg.Para2), .SkillPoint = int16_t(msg.Para3)};
    if (msg.Data.size() >= WholeSize) {
        step.Slot = Base::Load<int32_t>(msg.Data, 0);
        step.WashPoint = Base::Load<int32_t>(msg.Data, 8);
        step.ExtraLevel = Base::Load<int32_t>(msg.Data, 12);
    }
    to.Log("GS ← beceri seviyesi (13013) yuva {0} → sv {1} ({2} B)", step.Slot, step.Level, msg.Data.size());
    to.Post(step);
}

void GameEvents::SkillWindow(const SPackMessage& msg, NetReporter& to)
{
    // Any value other than 1 counts as an upgrade.
    const bool newSkill = msg.Para1 == 1;
    to.Log("GS ← beceri penceresi simgesi (13208) {0}", newSkill ? "yeni beceri" : "yükseltme");
    to.Post(OpenSkillDlgEvent{newSkill});
}

void GameEvents::SkillBook(const SPackMessage& msg, NetReporter& to)
{
    to.Write(msg.Para1 != 0, Base::Format("GS ← beceri kitabı/öğrenme cevabı (13793) kod {0}", msg.Para1));
    to.Post(SkillBookReturnEvent{msg.Para1});
}

void GameEvents::CooldownsCleared(const SPackMessage& msg, NetReporter& to)
{
    // Short data falls back to Para1 with its sign kept, so 0xFFFF becomes -1 and not 65535.
    const int32_t except = LoadOr<int32_t>(msg.Data, 0, int16_t(msg.Para1));
    to.Log("GS ← beklemeler sıfırlandı (13358) hariç ERID 0x{0:X}", except);
    to.Post(CooldownClearEvent{except});
}

void GameEvents::CooldownChanged(const SPackMessage& msg, NetReporter& to)
{
    if (msg.Data.size() < 8)
        return;
    // The ERID arrives as a float too, which holds whole numbers exactly only up to 16777216.
    const float delta = Protocol::Game::Finite(Base::Load<float>(msg.Data, 0)), erid = Base::Load<float>(msg.Data, 4);
    // As a float, INT32_MAX rounds up to 2147483648, which no int32_t can hold. That value and
    // greater ones become INT32_MIN instead of being converted.
    const CooldownChangeEvent change{delta, erid >= float(INT32_MAX) ? INT32_MIN : Base::ToInt(erid)};
    to.Log("GS ← beceri beklemesi değişti (13847) ERID 0x{0:X} {1:+0.##;-0.##} sn", change.Erid, change.Delta);
    to.Post(change);
}

void GameEvents::Refused(const SPackMessage& msg, NetReporter& to)
{
    const int32_t erid = LoadOr<int32_t>(msg.Data, 0, -1);
    to.Warn("GS ← saldırı reddedildi (13561) ERID 0x{0:X}", erid);
    to.Post(UseItemReturnEvent{erid});
}

void GameEvents::Abnormity(const SPackMessage& msg, NetReporter& to)
{
    if (msg.Data.size() < sizeof(uint32_t))
        return to.Warn("GS ← 13391 kesik ({0} B)", msg.Data.size());
    const SkillMessages::Abnormity state = SkillMessages::ParseAbnormity(msg);
    const bool infinite = state.Seconds == SkillMessages::AbnormityInfinite;
    // An endless state gets -1 seconds and the flag, so the special number of the message doesn't
    // reach receivers as a duration.
    const AbnormityEvent event{state.TargetId, state.StateId, infinite ? -1 : state.Seconds, infinite, state.Effects};

    std::vector<std::string> effects;
    for (const auto& effect : event.Effects)
        effects.push_back(Base::Format("{0}:{1}", effect.Id, effect.Value));
    // Removal is tested first, as such an event has no duration to show.
    const std::string time = event.Remove() ? "SİL" : infinite ? "sonsuz" : Base::Format("{0} sn", event.Seconds);
    to.Log("GS ← durum (13391) CRID {0} durum {1} {2} ek etki [{3}] ({4} B)", event.Crid, event.StateId, time,
           Base::Join(effects, ","), msg.Data.size());
    to.Post(event);
}

}
