/*
 * Sends the hunt settings and the side services (repair, reward task, decomposing) to the server
 * and handles their answers. Requests are refused with a reason while the player is outside the
 * world. Settings go out through Request, the services through Service. Answers arrive later,
 * settings by way of OnReply and the rest through OnService, and are passed on as events.
 */
#include "Features/Activity/ZelkAutoKill.h"

#include "Features/Items/ZelkInventory.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::AutoKill {

using namespace Protocol::Game;
using ArchiveExtensions::Pack;
using Base::Format;
using Base::Refusal;

bool ZelkAutoKill::PotionSlotAccepts(int32_t itemId)
{
    return !Zelk::Items::ZelkInventory::IsAlcohol(itemId) && !Zelk::Items::ZelkInventory::IsFood(itemId);
}

Refusal ZelkAutoKill::RequestSettings()
{
    if (!Link.InWorld)
        return "oyunda değil";
    Request(AutoKillOp::Query, "ayarı sor");
    return {};
}

// Takes a copy so that IsSet can be raised without touching the caller's object. Nothing is sent
// if an interval is negative; zero passes. Settings is replaced as soon as the request is out,
// without waiting for an answer, so Wants follows the new choice at once.
Refusal ZelkAutoKill::SaveSettings(AutoKillSetInfo s, bool markSet)
{
    if (!Link.InWorld)
        return "oyunda değil";
    for (size_t i = 0; i < s.SkillInterval.size(); i++)
        if (s.SkillInterval[i] < 0)
            return Format("beceri {0} aralığı < 0", i);
    for (size_t i = 0; i < s.MedicInterval.size(); i++)
        if (s.MedicInterval[i] < 0)
            return Format("iksir {0} aralığı < 0", i);
    if (markSet)
        s.IsSet = 1;
    Request(AutoKillOp::SaveSet, Format("ayarı kaydet (bayrak 0x{0:X}, kurulu {1})", s.PickFlags, s.IsSet), s.ToArray());
    Settings = s;
    return {};
}

Refusal ZelkAutoKill::Service(uint16_t op, uint16_t para2, std::string data, std::string_view note)
{
    if (!Link.InWorld)
        return "oyunda değil";
    Link.Raw(FmiCmd::FMI_CTOS_ER_AUTO_KILL_ADVANCE_FUNC, op, para2, None, std::move(data), Format("4713 {{{0}}} {1}", op, note));
    return {};
}

Refusal ZelkAutoKill::Repair() { return Service(AutoKillAdvanceOp::Repair, None, {}, "onarım"); }

Refusal ZelkAutoKill::RewardTask(uint32_t taskId, uint16_t para2)
{
    return Service(AutoKillAdvanceOp::RewardTask, para2, Pack(taskId), Format("ödül görevi {0}", taskId));
}

Refusal ZelkAutoKill::Decompose(const Zelk::Items::ItemPtr& item, uint16_t para2)
{
    if (!Link.InWorld)
        return "oyunda değil";
    if (!item)
        return "eşya yok";
    if (item->Panel != Zelk::Items::ZelkPanels::Bag && item->Panel != Zelk::Items::ZelkPanels::Special)
        return "eşya çantada değil";
    // OnService takes a decompose answer as its own only within five seconds of this: sent at 100,
    // an answer at 104.9 counts and one at 105 does not.
    _decomposeAt = Link.Now();
    return Service(AutoKillAdvanceOp::Decompose, para2, Pack(item->Erid),
                   Format("ayrıştır {0} (ERID {1})", item->ExcelId, item->Erid));
}

// OnReply must have stored LastReturn before this reads it. A reply without settings is still
// counted, but leaves the earlier Settings in place.
void ZelkAutoKill::OnSettings(const SPackMessage& m)
{
    QueryReplies++;
    if (!LastReturn->Set)
        return Ev(Format("13833 {{0}} ayarsız ({0} B)", m.Data.size()), true);
    Settings = LastReturn->Set;
    SettingsReceived.Raise(*Settings);
}

void ZelkAutoKill::OnService(const SPackMessage& m)
{
    constexpr float decomposeAnswersWithin = 5;    // the forge gets the same message
    if (m.Cmd == FmiCmd::FMI_STOC_AUTO_KILL_TIP) {
        Ev("13210 oto-av ipucu");
        GuideTip.Raise();
    } else if (m.Cmd == FmiCmd::FMI_STOC_DECOMPOSE_RETURN && Link.Now() - _decomposeAt < decomposeAnswersWithin) {
        Ev(Format("13383 {{{0}}} ayrıştırma", m.Para1));
        DecomposeResult.Raise(m.Para1);
    } else if (m.Cmd == FmiCmd::FMI_STOC_ER_REPAIRITEM_RETURN) {
        // The parameter carries a signed result: 65535 is read as -1.
        Ev(Format("13564 onarım sonucu {0}", int16_t(m.Para1)));
        RepairResult.Raise(int16_t(m.Para1));
    }
}

}
