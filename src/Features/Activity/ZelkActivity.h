#pragma once

#include "Base/DateTime.h"
#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"
#include "GameData/Tables/ActivityTable.h"
#include "Protocol/Game/Activity/ActivityMessages.h"

namespace Zelk::Activity {

using Base::DateTime;
using GameData::Tables::ActivityRow;
using GameData::Tables::ActivityTable;
using Protocol::Game::ActivityListEntry;

enum class ActivityStatus : int32_t { Closed, NotToday, NotStarted, Running, Ended };    // closed: not on the server's list
const char* NameOf(ActivityStatus status);

/// An activity as the table and the server have it together, at one moment.
struct ZelkActivityEntry {
    struct Place {
        int32_t Scene, X, Z;
    };

    int32_t Id = 0, Group = 0;
    uint32_t NameTextId = 0, DescTextId = 0;
    int32_t BeginHour = 0, BeginMinute = 0, EndHour = 0, EndMinute = 0;
    bool AllDay = false;
    uint32_t DayMask = UINT32_MAX;    // bit 0 is Sunday
    bool InServerList = false, ServerOpen = false;
    ActivityStatus Status = ActivityStatus::Closed;
    std::optional<ActivityRow> Row;    // none: only the server knows it
    std::optional<Place> Goto;         // of a teleport
    uint32_t TipTextId = 0;
    std::optional<Place> NpcPos;

    std::string Name() const;
    std::string Desc() const;
    int32_t MinLevel() const { return Row ? Row->MinLevel : -1; }
    int32_t MaxLevel() const { return Row ? Row->MaxLevel : -1; }
    int32_t MaxDegree() const { return Row ? Row->MaxDegree : -1; }
    int32_t Importance() const { return Row ? Row->Importance : 0; }
    uint32_t NpcTextId() const { return Row ? std::max(0, Row->NpcTextId) : 0; }
    int32_t Begin() const { return BeginHour * 60 + BeginMinute; }
    int32_t End() const { return EndHour * 60 + EndMinute; }    // before the begin: on the next day
    bool RunsOn(Base::Weekday day) const { return DayMask >> int(day) & 1; }
    bool RunsSinceYesterday(Base::DateTime now) const;
    std::string TimeText() const;
    std::string ToString() const;
};

/// The calendar of activities. Until the server has sent its list, the table and the clock alone say what runs.
class ZelkActivity : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static constexpr int32_t GotoMinLevel = 20, LieHunMax = 2;

    static ZelkActivity* Current();                       // of the player's own connection; null while there is none
    static const ActivityTable* Table();                  // null: the client has none
    static int32_t ActivityOfTipText(uint32_t textId);    // 0: none
    static std::optional<ZelkActivityEntry::Place> PlaceInText(uint32_t textId);    // the first that it links to
    static ActivityStatus StatusOf(const ZelkActivityEntry& entry, bool hasServerList, DateTime now);
    static ActivityStatus LocalWindow(const ZelkActivityEntry& entry, DateTime now);

    std::optional<std::vector<ActivityListEntry>> ServerList;
    int32_t ListCount = 0, OldReplies = 0;
    bool QueryPending = false;
    double LastListAt = -1;
    std::vector<std::pair<uint32_t, int32_t>> Announcements;    // text and activity; the last 50
    int32_t LieHunNum = 0;                                      // joins of the soul hunt
    int32_t SpecialTips = 0, LastSpecialTip = -1;

    Base::Event<> ListChanged;
    Base::Event<uint32_t, int32_t> Announced;
    Base::Event<int32_t, const std::string&> JoinStarted;    // by "4769" or "npc"
    static inline Base::Event<int32_t> SpecialTip;

    // Without a time: at the server's.
    std::vector<ZelkActivityEntry> Entries(std::optional<DateTime> now = {}) const;
    std::optional<ZelkActivityEntry> Get(int32_t id, std::optional<DateTime> now = {}) const;
    std::vector<ZelkActivityEntry> Running() const;

    Base::Refusal Query(uint16_t version = 0);
    Base::Refusal Join(int32_t id, bool allowClosed = false);
    Base::Refusal ClaimReward(int32_t id);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    ZelkActivityEntry Make(int32_t id, const ActivityRow* row, const ActivityListEntry* listed, DateTime now) const;
    Base::Refusal Teleport(const ZelkActivityEntry& entry, int32_t level);
    Base::Refusal Walk(const ZelkActivityEntry& entry);
    void OnList(const Protocol::Game::SPackMessage& m);
    void OnAnnouncement(uint32_t textId);
    void OnPlayerData(std::string_view data);
    void OnSpecialTip(std::string_view data);
};

}
