/*
 * Turns messages about the player's data, tasks, deaths, guide, VIP level and server errors into
 * events for the reporter. The handlers share no state; each works from its message alone. Player
 * data is posted even if its structure can't be read, whereas an unreadable task list or kill
 * message is dropped with a warning.
 */
#include "Net/GameEvents.h"

#include "Base/Bytes.h"
#include "Base/Text.h"
#include "Protocol/Game/World/PkMessages.h"
#include "Protocol/Game/World/PlayerDataInitData.h"

/// The player's numbers, tasks and troubles.
namespace Zelk::Net {

using namespace Protocol::Game;
using Base::LoadOr;

void GameEvents::PlayerData(const SPackMessage& msg, NetReporter& to)
{
    PlayerDataEvent event{.Bytes = int32_t(msg.Data.size())};
    try {
        // Decodes the whole structure just for Exp. If that throws, the catch takes Exp from its
        // fixed offset instead, with 0 as the fallback, and keeps the reason in Error.
        event.Exp = int64_t(ArchiveExtensions::FromBytes<PlayerDataInitData>(msg.Data).Exp);
    } catch (const std::exception& error) {
        event.Error = error.what();
        event.Exp = LoadOr<int64_t>(msg.Data, PlayerDataInitData::ExpAt, 0);
    }
    // These fields come from fixed offsets, so they are filled even when the structure above
    // couldn't be read. Data that ends before EquipSet does leaves all three at their defaults.
    if (msg.Data.size() >= PlayerDataInitData::EquipAt + 4) {
        event.Money = Base::Load<uint32_t>(msg.Data, PlayerDataInitData::MoneyAt);
        event.DepotMoney = Base::Load<int64_t>(msg.Data, PlayerDataInitData::DepotMoneyAt);
        event.EquipSet = Base::Load<int32_t>(msg.Data, PlayerDataInitData::EquipAt);
    }
    to.Log("GS ← INIT_PLAYERDATA ({0} bayt) deneyim {1}{2}", event.Bytes, event.Exp,
           event.Error.empty() ? "" : " (yapı okunamadı: " + event.Error + ")");
    to.Post(std::move(event));
}

void GameEvents::TaskList(const SPackMessage& msg, NetReporter& to)
{
    TaskListEvent list{.Type = msg.Para2, .Para3 = msg.Para3};
    std::vector<std::string> texts;
    try {
        ArchiveReader reader(msg.Data);
        // Entries have no lengths of their own here; each Read leaves the reader at the start of
        // the next, so one failure spoils all that follow. The catch therefore drops the whole
        // list, including tasks already read.
        for (uint16_t i = 0; i < msg.Para1; i++) {
            TaskListEntry& task = list.Tasks.emplace_back();
            task.Read(reader);
            texts.push_back(Base::Format("{0}{1}{2} f{3:X2}/d{4:X2} v{5}", task.Id, task.IsDel ? " sil" : "",
                                         task.Complete ? " bitti" : "", task.Flow, task.Done, task.Value));
        }
    } catch (const std::exception& error) {
        return to.Warn("GS ← görev listesi (13364) okunamadı: {0}", error.what());
    }
    to.Log("GS ← görev listesi (13364) olay {0} p3 {1}: {2}", list.Type, list.Para3, Base::Join(texts, ", "));
    to.Post(std::move(list));
}

// Para1 tells who killed whom and so how the data is laid out. Only the fields of that kind are
// filled, so receivers must look at Kind first. An unknown kind is ignored without a log line or
// an event.
void GameEvents::Kill(const SPackMessage& msg, NetReporter& to)
{
    enum : uint16_t { ByNpc = 0, ByPlayer = 1, ByOwn = 2 };
    PlayerKilledEvent kill{.Kind = msg.Para1};
    try {
        switch (msg.Para1) {
        case ByNpc:
            // The victim's id and the NPC's take four bytes each; a shorter message is dropped
            // silently.
            if (msg.Data.size() < 8)
                return;
            kill.VictimGlobalId = Base::Load<uint32_t>(msg.Data, 0);
            kill.NpcExcelId = Base::Load<uint32_t>(msg.Data, 4);
            to.Log("GS ← 13702 NPC {0} öldürdü: kurban {1}", kill.NpcExcelId, kill.VictimGlobalId);
            break;
        case ByPlayer: {
            const PkMessages::Killer killer = PkMessages::ParseKilledBy(msg);
            kill.VictimGlobalId = killer.VictimGlobalId;
            kill.Name = killer.Name;
            to.Log("GS ← 13702 öldürüldün/öldürüldü: kurban {0}, katil '{1}'", kill.VictimGlobalId, kill.Name);
            break;
        }
        case ByOwn:
            kill.Name = WholeText(msg.Data);
            to.Log("GS ← 13702 öldürdün: '{0}'", kill.Name);
            break;
        default: return;
        }
    } catch (const std::exception& error) {
        return to.Warn("13702 okunamadı ({0} B): {1}", msg.Data.size(), error.what());
    }
    to.Post(std::move(kill));
}

void GameEvents::MoveGuide(const SPackMessage& msg, NetReporter& to)
{
    // Without a readable number of seconds the guide is still posted, with 0.
    const MoveGuideEvent guide{msg.Para1, LoadOr<int32_t>(msg.Data, 0, 0)};
    to.Log("GS ← kılavuz (13247) kip {0} {1} sn", guide.Mode, guide.Seconds);
    to.Post(guide);
}

void GameEvents::VipLevel(const SPackMessage& msg, NetReporter& to)
{
    // Shorter data posts nothing, so the receiver keeps the level it had.
    if (msg.Data.size() >= sizeof(int32_t))
        to.Post(VipLevelEvent{Base::Load<int32_t>(msg.Data)});
}

void GameEvents::ServerError(const SPackMessage& msg, NetReporter& to)
{
    to.Warn("GS ← hata (13798) kod {0}", msg.Para1);
    to.Post(ServerErrorEvent{msg.Para1});
}

}
