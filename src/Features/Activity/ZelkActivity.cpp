/*
 * Joins the client's activity table with the server's list into entries that tell what runs at a
 * given moment, and lets the player go to one. Entries and Get build them anew through Make: the
 * row's values first, the server's over them, and the status last. Join then teleports if the
 * entry has a target, and otherwise walks to the place its NPC text links to. Incoming messages
 * pass through OnEvent to handlers that keep the list and the counters, on which later entries
 * depend, and raise events for listeners.
 */
#include "Features/Activity/ZelkActivity.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Ui/Group.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkQuestText.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/Requests.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Net/NetEvent.h"
#include "Protocol/Game/Core/ArchiveReader.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/PlayerDataInitData.h"
#include <filesystem>

namespace Zelk::Activity {

using namespace Protocol::Game;
using Base::Format;
using Base::Refusal;
using Game::ZelkTexts::Get;
using Systems::ZelkSystems;

namespace {

// The Para1 by which OnEvent tells an opening announcement from other public messages.
constexpr uint16_t OpeningAnnouncement = 14;

int32_t MinuteOf(DateTime time) { return time.Hour() * 60 + time.Minute(); }

std::optional<ActivityTable> LoadTable()
{
    // Find locates one file, but Load takes the folder that holds it. A missing file gives no
    // table silently; a Base::Error while reading gives none with a warning.
    const auto file = Game::ZelkClientData::Find(Format("erdata/Data/{0}", ActivityTable::FileName));
    try {
        if (file)
            return ActivityTable::Load(std::filesystem::path(*file).parent_path());
    } catch (const Base::Error& error) {
        Base::Log::Warning("[ZELK-SYS] etkinlik tablosu okunamadı: {0}", error.what());
    }
    return std::nullopt;
}

void TakeRow(ZelkActivityEntry& entry, const ActivityRow& row)
{
    // Row has to be set before the end of this function, where NpcTextId reads it from the entry.
    entry.Row = row;
    entry.NameTextId = std::max(0, row.NameTextId);
    entry.DescTextId = std::max(0, row.DescTextId);
    entry.AllDay = row.AllDay();
    // Times are hours and minutes in one decimal number: 2130 splits into 2130 / 100 = 21 and 2130
    // % 100 = 30. An all-day row gets 0:00 to 23:59, whatever its own times say.
    const int32_t begin = entry.AllDay ? 0 : row.StartTime, end = entry.AllDay ? 2359 : row.EndTime;
    entry.BeginHour = begin / 100;
    entry.BeginMinute = begin % 100;
    entry.EndHour = end / 100;
    entry.EndMinute = end % 100;
    entry.DayMask = uint32_t(row.DayMask);
    if (const auto* const tip = row.TipId >= 0 ? ZelkActivity::Table()->Tip(row.TipId) : nullptr) {
        entry.TipTextId = std::max(0, tip->TooltipTextId);
        // Scene 0 is a valid target; only a negative one means that the tip has no teleport.
        if (tip->GotoScene >= 0)
            entry.Goto = {tip->GotoScene, tip->GotoX, tip->GotoZ};
    }
    entry.NpcPos = ZelkActivity::PlaceInText(entry.NpcTextId());
}

// Runs after TakeRow, so the server's days and times replace the table's. A text id of 0 means
// that the server names none, and the table's text stays.
void TakeListed(ZelkActivityEntry& entry, const ActivityListEntry& listed)
{
    entry.InServerList = true;
    entry.ServerOpen = listed.Enabled;
    if (listed.NameId)
        entry.NameTextId = listed.NameId;
    if (listed.IntroId)
        entry.DescTextId = listed.IntroId;
    entry.DayMask = listed.DayMask;
    entry.BeginHour = listed.BeginHour;
    entry.BeginMinute = listed.BeginMinute;
    entry.EndHour = listed.EndHour;
    entry.EndMinute = listed.EndMinute;
}

template <typename Iterator>
const ActivityListEntry* FindListed(Iterator first, Iterator last, int32_t id)
{
    const auto found = std::find_if(first, last, [id](const ActivityListEntry& listed) { return int32_t(listed.Id) == id; });
    return found == last ? nullptr : &*found;
}

}

const char* NameOf(ActivityStatus status)
{
    // Indexed by the enum's value, so the names must keep the order of ActivityStatus.
    constexpr const char* names[] = {"Closed", "NotToday", "NotStarted", "Running", "Ended"};
    return names[size_t(status)];
}

std::string ZelkActivityEntry::Name() const { return Get(NameTextId); }
std::string ZelkActivityEntry::Desc() const { return Get(DescTextId); }

bool ZelkActivityEntry::RunsSinceYesterday(DateTime now) const
{
    // For a window across midnight the day mask holds the day it began. With 22:00 to 02:00 on
    // Saturdays, Sunday 01:00 is minute 60, below the end at 120, and the day before is in the
    // mask: it still runs. At 02:00 it no longer does.
    return !AllDay && End() < Begin() && MinuteOf(now) < End() && RunsOn(now.AddDays(-1).DayOfWeek());
}

std::string ZelkActivityEntry::TimeText() const
{
    return AllDay ? "gün boyu" : Format("{0:00}:{1:00}–{2:00}:{3:00}", BeginHour, BeginMinute, EndHour, EndMinute);
}

std::string ZelkActivityEntry::ToString() const
{
    return Format("{0} '{1}' {2} {3}{4}", Id, Name(), TimeText(), NameOf(Status), InServerList ? "" : " (listede yok)");
}

// ---- the calendar

ZelkActivity* ZelkActivity::Current() { return Systems::Running<ZelkActivity>(); }

const ActivityTable* ZelkActivity::Table()
{
    // The first star reads the cache, the second the optional inside it, which is empty when
    // loading failed.
    static Game::ZelkClientData::Cached<std::optional<ActivityTable>> table(&LoadTable);
    return *table ? &**table : nullptr;
}

std::optional<ZelkActivityEntry::Place> ZelkActivity::PlaceInText(uint32_t textId)
{
    // Each step needs the one before: the text, a link code in it, and a position in that code.
    // Text id 0 or a failure at any step gives no place.
    const auto text = textId ? Game::ZelkTexts::TryGet(textId) : std::nullopt;
    const auto code = text ? Quests::ZelkQuestText::Loc().Find(*text) : std::nullopt;
    const auto link = code ? Quests::ZelkQuestText::ReadPosition(*code) : std::nullopt;
    if (!link)
        return std::nullopt;
    return ZelkActivityEntry::Place{link->Scene, Base::ToInt(link->X), Base::ToInt(link->Z)};
}

int32_t ZelkActivity::ActivityOfTipText(uint32_t textId)
{
    if (const ActivityTable* const table = Table())
        for (const ActivityRow& row : table->Rows)
            if (const auto* const tip = table->Tip(row.TipId); tip && uint32_t(tip->TooltipTextId) == textId)
                return row.Id;
    return 0;
}

ActivityStatus ZelkActivity::LocalWindow(const ZelkActivityEntry& entry, DateTime now)
{
    using enum ActivityStatus;
    // An all-day entry runs at any minute, so its 23:59 end never closes it for the last minute of
    // the day.
    if (entry.AllDay)
        return Running;
    const int32_t minute = MinuteOf(now), begin = entry.Begin(), end = entry.End();
    // With 22:00 to 02:00 (1320 to 120), minute 1380 runs by its begin and minute 60 by
    // yesterday's start, while noon, 720, is not started. Such a window never reports Ended.
    if (end < begin)    // across midnight
        return minute >= begin || entry.RunsSinceYesterday(now) ? Running : NotStarted;
    return minute < begin ? NotStarted : minute < end ? Running : Ended;
}

ActivityStatus ZelkActivity::StatusOf(const ZelkActivityEntry& entry, bool hasServerList, DateTime now)
{
    using enum ActivityStatus;
    // Yesterday's window is asked for as well, since after midnight today's bit may be unset while
    // the activity still runs.
    if (!hasServerList)
        return entry.RunsOn(now.DayOfWeek()) || entry.RunsSinceYesterday(now) ? LocalWindow(entry, now) : NotToday;
    // Once a list has arrived it decides: what is absent is Closed and what is enabled is Running,
    // even against the clock.
    if (!entry.InServerList)
        return Closed;
    if (entry.ServerOpen)
        return Running;
    // The clock only tells the two shut states apart. If it says Running but the server has not
    // opened the activity, the answer is NotStarted.
    return LocalWindow(entry, now) == Ended ? Ended : NotStarted;
}

ZelkActivityEntry ZelkActivity::Make(int32_t id, const ActivityRow* row, const ActivityListEntry* listed, DateTime now) const
{
    ZelkActivityEntry entry;
    entry.Id = id;
    // Without a table each activity forms a group of its own.
    entry.Group = Table() ? Table()->GroupOf(id) : id;
    if (row)
        TakeRow(entry, *row);
    if (listed)
        TakeListed(entry, *listed);
    // Last, because the status depends on the days, times and server flags filled in above.
    entry.Status = StatusOf(entry, ServerList.has_value(), now);
    return entry;
}

std::vector<ZelkActivityEntry> ZelkActivity::Entries(std::optional<DateTime> time) const
{
    const DateTime now = time.value_or(Game::ZelkServerClock::CorrectedNow());
    const auto firstListed = [this](int32_t id) {
        return ServerList ? FindListed(ServerList->begin(), ServerList->end(), id) : nullptr;
    };
    const ActivityTable* const table = Table();
    std::vector<ZelkActivityEntry> entries;
    if (table)
        for (const ActivityRow& row : table->Rows)
            entries.push_back(Make(row.Id, &row, firstListed(row.Id), now));
    // Adds what only the server knows, after the table's rows. Comparing addresses with the first
    // entry of that id lets a repeated id in just once.
    if (ServerList)
        for (const ActivityListEntry& listed : *ServerList)
            if (const int32_t id = int32_t(listed.Id); (!table || !table->Find(id)) && firstListed(id) == &listed)
                entries.push_back(Make(id, nullptr, &listed, now));
    return entries;
}

std::optional<ZelkActivityEntry> ZelkActivity::Get(int32_t id, std::optional<DateTime> now) const
{
    const ActivityRow* const row = Table() ? Table()->Find(id) : nullptr;
    const ActivityListEntry* const listed = ServerList ? FindListed(ServerList->rbegin(), ServerList->rend(), id) : nullptr;
    if (!row && !listed)
        return std::nullopt;
    return Make(id, row, listed, now.value_or(Game::ZelkServerClock::CorrectedNow()));
}

std::vector<ZelkActivityEntry> ZelkActivity::Running() const
{
    std::vector<ZelkActivityEntry> entries = Entries();
    // Entries was called without a time, so this is what runs by the server's clock now.
    std::erase_if(entries, [](const ZelkActivityEntry& entry) { return entry.Status != ActivityStatus::Running; });
    return entries;
}

// ---- requests

Refusal ZelkActivity::Query(uint16_t version)
{
    if (!Link.InWorld)
        return "oyunda değil";
    // Stays set until a reply arrives or the player leaves the world.
    QueryPending = true;
    Link.Raw(FmiCmd::FMI_CTOS_ER_QUERY_ACTIVETY_LIST, version, None, None, {}, Format("etkinlik listesi (sürüm {0})", version));
    return {};
}

// Refuses every id and sends nothing; the text says that the activity itself gives the reward.
Refusal ZelkActivity::ClaimReward(int32_t) { return "panelden ödül alma orijinalde yok (ödülü etkinliğin kendisi verir)"; }

Refusal ZelkActivity::Join(int32_t id, bool allowClosed)
{
    if (!Link.InWorld)
        return "oyunda değil";
    const auto entry = Get(id);
    if (!entry)
        return Format("etkinlik {0} bilinmiyor", id);
    if (!allowClosed && entry->Status != ActivityStatus::Running)
        return Format("etkinlik {0} şu an açık değil ({1})", id, NameOf(entry->Status));
    // What he came in with is old after a rise.
    const int32_t level = std::max(Economy::ZelkEcoItems::For(Link).Level, Link.SelfInit ? Link.SelfInit->Level : 0);
    // Level 0 means that neither source knows it, and the check is skipped. An entry without a row
    // has a minimum of -1, so it turns nobody away.
    if (level != 0 && level < entry->MinLevel())
        return Format("seviye {0} < {1}", level, entry->MinLevel());
    return entry->Goto ? Teleport(*entry, level) : Walk(*entry);
}

Refusal ZelkActivity::Teleport(const ZelkActivityEntry& entry, int32_t level)
{
    if (level != 0 && level < GotoMinLevel)
        return Format("etkinlik ışınlanması seviye {0} ister", GotoMinLevel);
    // Goto must be set here; Join checks it before calling.
    const auto [scene, x, z] = *entry.Goto;
    // The auto path belongs to the player's own connection. Any other connection packs the scene
    // and position and sends the command itself.
    if (Current() == this)
        ZelkSystems::Instance->AutoPath()->ActivityTransport(scene, x, z);
    else
        Link.Raw(FmiCmd::FMI_CTOS_ER_GOTO_ACTIVITY, None, None, None, ArchiveExtensions::Pack(scene, x, z),
                 Format("etkinlik ışınlanması sahne {0} ({1}, {2})", scene, x, z));
    Ev(Format("katıl {0}: 4769 sahne {1} ({2}, {3})", entry.Id, scene, x, z));
    JoinStarted.Raise(entry.Id, "4769");
    return {};
}

Refusal ZelkActivity::Walk(const ZelkActivityEntry& entry)
{
    if (!entry.NpcPos)
        return Format("etkinlik {0}: ipucunda git hedefi ve NPC konumu yok", entry.Id);
    // Walking needs the auto path, so unlike a teleport it is refused on any other connection.
    if (Current() != this)
        return "otomatik yol yok (görselsiz bağlantı)";
    const auto [scene, x, z] = *entry.NpcPos;
    World::ZelkAutoPath& path = *ZelkSystems::Instance->AutoPath();
    // A Refusal that holds a reason counts as true; the path's own reason is passed on, and
    // JoinStarted is not raised.
    if (Refusal no = path.GoToPos(scene, float(x), float(z), entry.Name()))
        return no;
    Ev(Format("katıl {0}: NPC konumuna yürü sahne {1} ({2}, {3})", entry.Id, scene, x, z));
    JoinStarted.Raise(entry.Id, "npc");
    return {};
}

// ---- what the server says

void ZelkActivity::OnEvent(const Net::NetEvent& e)
{
    // Is gives null for another command, so each branch tries the same event anew. An announcement
    // must hold exactly the 4 bytes of its text id.
    if (const auto* m = Is(e, FmiCmd::FMI_STOC_QUERY_ACTIVETY_LIST_RETURN))
        OnList(*m);
    else if ((m = Is(e, FmiCmd::FMI_STOC_PUBLIC_MESSAGE)) && m->Para1 == OpeningAnnouncement && m->Data.size() == 4)
        OnAnnouncement(ArchiveReader(m->Data).U32());
    else if ((m = Is(e, FmiCmd::FMI_STOC_INIT_PLAYERDATA)))
        OnPlayerData(m->Data);
    else if ((m = Is(e, FmiCmd::FMI_STOC_SPECIAL_TIP)))
        OnSpecialTip(m->Data);
    else if ((m = Is(e, FmiCmd::FMI_STOC_UPDATA_ACTIVE_JOINNUM))) {
        LieHunNum = m->Para2;
        Ev(Format("13246 猎魂 katılım {0}", LieHunNum));
        ListChanged.Raise();
    }
}

void ZelkActivity::OnList(const SPackMessage& m)
{
    // Cleared before parsing, so that a reply which cannot be read also ends the wait.
    QueryPending = false;
    auto reply = ActivityMessages::ParseList(m);
    if (!reply)
        return Ev(Format("13823 çözülemedi ({0} B)", m.Data.size()), true);
    if (reply->IsOld) {
        OldReplies++;
        Ev("13823 eski (liste değişmedi)");
    } else {
        // An empty list still counts as one: from then on StatusOf reports every activity as
        // Closed instead of going by the clock.
        ServerList = std::move(reply->Entries);
        ListCount++;
        LastListAt = Link.Now();
        std::vector<std::string> open;
        for (const ActivityListEntry& listed : *ServerList)
            if (listed.Enabled)
                open.push_back(std::to_string(listed.Id));
        Ev(Format("13823 {0} satır, açık [{1}]", ServerList->size(), Base::Join(open, ",")));
    }
    // Raised for an old reply too, since the query is no longer pending; an unreadable one has
    // returned above.
    ListChanged.Raise();
}

void ZelkActivity::OnAnnouncement(uint32_t textId)
{
    // The id is 0 when no tip has this text. The announcement is remembered and raised all the
    // same.
    const int32_t id = ActivityOfTipText(textId);
    Systems::Remember(Announcements, std::pair(textId, id));
    Ev(Format("13402 açılış duyurusu metin {0}{1}", textId, id >= 1 ? Format(" → etkinlik {0}", id) : ""));
    Announced.Raise(textId, id);
}

void ZelkActivity::OnPlayerData(std::string_view data)
{
    PlayerDataInitData player;
    try {
        ArchiveReader reader(data);
        player.Read(reader);
    } catch (const Base::Error&) {
        // LieHunNum keeps its former value, and listeners hear nothing.
        return;    // the connection has reported it
    }
    LieHunNum = int32_t(player.LieHunActiveNum);
    ListChanged.Raise();
}

void ZelkActivity::OnSpecialTip(std::string_view data)
{
    // The value takes 4 bytes; further ones are ignored.
    if (data.size() < 4)
        return Ev(Format("13209 kısa ({0} B)", data.size()), true);
    SpecialTips++;
    LastSpecialTip = ArchiveReader(data).I32();
    Ev(Format("13209 özel ipucu {0}", LastSpecialTip));
    // The event is static and shared by all connections, so Shows decides whether this one may
    // raise it. The count and the last value are kept either way.
    if (UI::ZelkNoticeOut::Shows(&Link))
        SpecialTip.Raise(LastSpecialTip);
}

void ZelkActivity::OnLeftWorld()
{
    // No reply is awaited any more. The server's list is kept, so statuses still follow it rather
    // than the clock.
    QueryPending = false;
    LieHunNum = 0;
}

}
