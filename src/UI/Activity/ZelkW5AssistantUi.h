/*
 * Declares the assistant window: a fixed set of daily rows, a schedule list that is filled from a
 * pool, and separate boxes for offline lines, a message and information. The layout calls create
 * the boxes that the remaining methods show, fill or read. The public getters read texts back from
 * the controls, so they tell what the player sees rather than what was last requested. Clicks have
 * public methods of their own, which lets a caller drive the window without a pointer.
 */
#pragma once

#include "Base/DateTime.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Pool.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

namespace Zelk::Gifts {
// A declaration is enough here, because the type is named just as a pointer, a reference and a
// template argument. Code that calls into it has to include its header.
class ZelkGifts;
}
namespace Zelk::Quests {
class ZelkDailyTask;
}
namespace Zelk::Dungeon {
class ZelkDungeon;
}

namespace Zelk::UI {

/// The assistant: what can be fetched or done each day, and today's activities.
class ZelkW5AssistantUi : public ZelkW5Feature<ZelkW5AssistantUi> {
public:
    // RowCount is the length of _rows and not a row itself. A new kind therefore goes before it,
    // or its index would fall outside the array.
    enum RowKind : int32_t { Pay, Gift, Master, Dungeon, Trial, Offline, RowCount };
    struct ScheduleLine {
        int32_t Id;
        std::string Time, Place;
    };

    ZelkW5AssistantUi();
    static bool ArtLoaded();
    static Zelk::Gifts::ZelkGifts* Gifts();
    static Quests::ZelkDailyTask* Daily();

    // For tests.
    static inline std::function<int32_t()> LevelHook, SceneHook;
    // The hooks are static, so one that is set outlives the window and stays in force until it is
    // assigned again.
    static inline std::function<Base::DateTime()> ClockHook;
    static inline std::function<std::string()> NameHook;
    static inline Base::Event<> RadarClicked;

    int32_t Tab = 0;    // daily, schedule
    double OpenedAt = -1;
    int32_t OfflineLines = 0;

    void Show(bool on);
    void RadarClick();
    void OpenFromEnterGame();
    bool PressEsc();
    void ShowInfo(const Markup& text);
    void SelectTab(int32_t tab, bool force = false);
    // Leaves force at false.
    void SetTab(int32_t tab) { SelectTab(tab); }
    void CloseOffline();
    void CloseInfoForTest();
    void PressRow(int32_t k);
    bool ClickRowBody(int32_t k);    // tells the level that is needed; whether the player has it
    void LoadSchedule();
    void PressSchedule(int32_t i);

    // What is shown. A box whose layout is missing is closed and empty.
    int32_t Level() const;
    int32_t Scene() const;
    // Derived from the box on each call, so there is no separate flag to keep in step with it.
    bool Open() const { return IsShown(_win); }
    bool OfflineOpen() const { return IsShown(_off); }
    bool OfflineMsgOpen() const { return IsShown(_msg); }
    bool InfoOpen() const { return IsShown(_info); }
    Ref<Box> WindowRect() const;
    Ref<Box> TabStrip;
    Ref<Image> GirlImage;
    std::string TalkTextNow() const { return TextOf(_win, "talk_txt"); }
    std::string InfoText() const { return TextOf(_info, "text"); }
    std::string OfflineMsgText() const { return TextOf(_msg, "label"); }
    std::string OfflineCur() const { return TextOf(_off, "CurExp"); }
    std::string OfflineMax() const { return TextOf(_off, "ExpMax"); }
    // The row getters that use at() throw std::out_of_range for an index of RowCount or more, here
    // 6 and up.
    std::string RowTitle(size_t k) const { return TextOf(_rows.at(k).Unit, "title"); }
    std::string RowNum(size_t k) const { return TextOf(_rows.at(k).Unit, "num"); }
    // Returns the remembered name, not something read back from the image, so whatever changes the
    // picture has to update ShownPic as well.
    std::string RowPic(size_t k) const { return _rows.at(k).ShownPic; }
    bool RowIcon(size_t k) const;
    bool RowCanPress(size_t k) const;
    Ref<ZelkW5Button> RowButton(size_t k) const { return _rows.at(k).Action; }
    Ref<Label> RowDesc(size_t k) const;
    std::string TabCaption(size_t i) const;
    bool TabSelected(int32_t i) const { return Tab == i; }
    std::vector<ScheduleLine> Schedule() const;
    Ref<ZelkW5Button> SchedButton(int32_t i) const;
    std::vector<Ref<Box>> HitPanels() const;

    // Gifts() is asked first, so ArtLoaded() isn't called while there are no gifts. The game UI
    // that is passed in plays no part in the answer.
    static bool Ready(const ZelkGameUi&) { return Gifts() && ArtLoaded(); }
    void Build() override;
    void Update() override;

private:
    // Serves the daily rows and the schedule lines alike, which is why the array and the pool
    // below share it.
    struct Row {
        Ref<ZelkUiWindow> Unit;
        Ref<ZelkW5Button> Action;
        std::string ShownPic = {};
    };

    static bool IsShown(const Ref<ZelkUiWindow>& box);
    static std::string TextOf(const Ref<ZelkUiWindow>& box, std::string_view control);

    // ZelkW5AssistantUi.Layout.cpp
    void BuildWindow();
    void BuildRow(RowKind kind);
    void BuildBoxes();
    Row BuildSchedRow(size_t index);
    void ShowPicture(RowKind kind, std::string_view picture);

    std::vector<Base::Subscription> Follow(Zelk::Gifts::ZelkGifts& gifts);
    void BringUp(const Ref<ZelkUiWindow>& box);
    bool OldEnough();
    void Tell(uint32_t text);
    void OfferTeleport(RowKind kind);
    void SetCanTake(RowKind kind, bool can);
    void OnFlags();
    void OnPool();
    void ShowPool();
    void Greet();
    void ShowCounts();
    void LeaveGame();

    ZelkW5Follower<Zelk::Gifts::ZelkGifts> _g;
    Ref<ZelkUiWindow> _win, _off, _msg, _info;
    Ref<Box> _richang, _richeng, _schedContent;
    Ref<ZelkW5TabBar> _tabs;
    // Indexed by RowKind. Its length is fixed, unlike that of the schedule, whose lines come from
    // a pool.
    std::array<Row, RowCount> _rows;
    ZelkW5Pool<Row> _sched;
    std::vector<int32_t> _schedIds;
    ZelkW5Refresh _counts{0.5f};
    bool _talkSet = false, _offMsgShown = false, _wasInWorld = false;
    Base::Subscription _trip, _failedTrip;    // that was agreed to here: its end, or that it comes to nothing
};

}
