/*
 * Holds the state of the team's HUD and declares its methods, whose code is split into the frames,
 * the menu with its boxes, and the layout. The public fields and the small getters tell what is on
 * screen at the moment. The private Frame remembers what was last drawn in a place of the column,
 * which lets a click find its member and a redraw decide what to animate. The team is not kept
 * here but asked for through Team(), while _hooked holds the tie to its events.
 */
#pragma once

#include "Engine/Core/Component.h"
#include "Features/Social/ZelkTeam.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

#include <array>

namespace Zelk::UI {

/// The team on the HUD: a frame for each member, their menu, and the boxes that go with a team.
class ZelkW5TeamUi : public Engine::Component {
public:
    using ZelkTeam = Social::ZelkTeam;
    using Member = Social::ZelkTeamMember;
    using Ask = Social::ZelkTeamAsk;

    static constexpr float X0 = 24, FlexY = 146, FramesY = 168, FrameW = 244, FrameH = 64, Gap = 6;
    // The square of a distance, for IsFar to hold against another square: a member counts as far
    // from 50 units on.
    static constexpr float FarDistance2 = 2500;
    static constexpr float DistribW = 400, DistribH = 400, AskW = 440, AskH = 190;
    static constexpr Color MenuText{0.4f, 1, 0.8f, 1};

    static inline Ref<ZelkW5TeamUi> Instance;
    // While it is set, TargetMember calls it in place of ZelkW5PlayerMenuUi.
    static inline std::function<void(uint32_t crid)> TargetOverride;    // takes the member who was clicked

    ZelkW5TeamUi();
    static Ref<ZelkW5TeamUi> Build(const Ref<Box>& scaledRoot, const Ref<ZelkGameUi>& ui);
    // Asked anew at each use; the result may be null and has to be tested.
    static ZelkTeam* Team();

    // ---- The frames: ZelkW5TeamUi.cpp
    bool Collapsed = false;
    // The gid of the member whose frame is marked. It goes by member and not by place, so the mark
    // moves along when the order changes.
    uint32_t Selected = 0;
    // How many frames the last Redraw filled. StandIn computes the column's height from it, so it
    // must be set before the column is fitted into its room.
    int32_t FramesShown = 0;
    void SetCollapsed(bool on);
    void Select(uint32_t gid);
    void TargetMember(uint32_t gid);
    void Redraw();
    void StandIn(const Engine::Rect& room, bool shown);    // on phones; in units of the HUD, where they stand at its foot
    std::optional<float> FramesTop() const;                // there; none while nothing of them is seen
    const Box& FramesRect() const { return *_col; }
    static void ShowZhenFa();    // says that there are no formations
    std::vector<Ref<Box>> HitPanels() const;

    bool FramesVisible() const;
    std::string FrameName(size_t i) const;
    bool FrameGrey(size_t i) const { return i < _frames.size() && _frames[i].grey; }
    bool FrameLeader(size_t i) const;
    // -1 if there is no such frame, so that it can't be taken for an empty bar.
    float FrameHp(size_t i) const;
    int32_t FrameStates(size_t i) const;

    void Update() override;
    void Destroyed() override;

    // ---- The menu and the boxes: ZelkW5TeamUi.Boxes.cpp
    void OpenMenu(uint32_t gid, Vec2 screen, const Ref<Engine::Camera>& camera = {});
    void CloseMenu();
    bool PressMenuRow(size_t i);
    void ShowAssign(const Ref<Box>& row = {});    // how the team shares, beside that row
    void Chat(const Member& member);
    void Friend(const Member& member);
    void MakeLeader(const Member& member);
    void OpenRename();
    void OpenDistrib();
    void AnswerAsk(bool accept);
    void TestShowAsk(const Ask& ask);
    void CloseBoxes();

    std::vector<std::string> MenuLabels;
    uint32_t LastChatOpen = 0;
    bool Dressed = false;
    Ref<Box> MenuRect, AskRect;
    Ref<Box> DistribRect() const;
    bool MenuOpen() const;
    bool AssignShown() const;
    bool AskOpen() const;
    std::string AskText() const;
    bool DistribOpen() const;
    // The ticket's box itself tells whether the question is open, so there is no flag that could
    // fall out of step with it.
    bool RenameOpen() const { return bool(_rename.Box()); }
    bool ConfirmOpen() const { return bool(_handover.Box()); }
    std::string ConfirmText() const;

    static std::shared_ptr<Sprite> LeaderSprite();

private:
    // One place in the column: its boxes, and what the last redraw put into them. Another member
    // may take the place at the next redraw, so nothing lasting about a member belongs here.
    struct Frame {
        Ref<Box> r;
        Ref<Image> sel, portrait, leader;
        Ref<Label> name, level;
        Ref<ZelkW5Bar> hp, mp;
        // Further states than these eight are not shown.
        std::array<Ref<Image>, 8> states;
        // Written by DrawBars after it has compared it with the new member, and read by
        // OnFrameClick.
        uint32_t gid = 0;
        // Draw loads a portrait only when this differs from the member's profession, so the first
        // value must be one that no member has.
        int32_t profession = -2;    // that the portrait shows
        bool grey = false;
        bool seen = false;    // the bars show real values, so that a change is worth animating
    };
    struct MenuRow {
        const char* Key;
        std::function<void()> Run;    // none: the row that shows how the team shares
    };
    class FramePointer;
    class SubHover;

    // ZelkW5TeamUi.Layout.cpp
    void BuildColumn();
    Frame NewFrame(size_t i);
    static Ref<Image> BuildPortrait(const Ref<Box>& frame);
    void BuildMenu();
    void FillMenu();
    void BuildDistrib();
    void Group(const char* name, float y, const char* titleKey);
    void Radio(size_t index, float y, const char* key, std::function<void()> pick);
    void BuildAsk();
    void DressBoxes();
    void Lift(const Ref<Box>& box) const;

    std::vector<Base::Subscription> Follow(ZelkTeam& team);
    void Dirty();
    void OnGone();
    void OnFrameClick(size_t i, const PointerEvent& e);
    void Draw(Frame& frame, const Member& member, const ZelkTeam& team) const;
    void DrawBars(Frame& frame, const Member& member, bool self, bool present) const;
    bool IsFar(const Member& member) const;

    std::vector<MenuRow> RowsFor(const Member& member, const ZelkTeam& team);
    void CloseMenuOnOutsidePress();
    void SyncRadios();
    void ConfirmDistrib();
    bool MayHandOver(uint32_t gid) const;
    void OnAsk(const Ask& ask);
    bool AskValid(const Ask& ask) const;
    void ShowAsk(const Ask& ask);
    void NextAsk();
    void Revalidate();

    Ref<ZelkGameUi> _ui;
    Ref<ZelkGameClient> _client;
    ZelkW5Follower<ZelkTeam> _hooked;
    // Marked by Dirty, SetCollapsed and Select, tested by Update. Code that changes what the
    // frames show has to mark it, or the change waits for the next event.
    ZelkW5Refresh _refresh{0.25f};
    // _col holds the frames and is what collapsing hides. _flex is switched apart from it and
    // stays while there are members, so that the column can be opened again.
    Ref<Box> _root, _col, _flex, _flexArrow;
    std::vector<Frame> _frames;

    Ref<Box> _sub;
    std::array<Ref<Label>, 2> _subLines;
    std::vector<MenuRow> _menuRows;
    std::vector<Ref<Box>> _menuBoxes;

    Ref<ZelkW5Window> _distrib;
    std::array<Ref<Image>, 4> _radio;
    std::vector<Ref<Image>> _radioRings, _radioPlates, _distribPlates;
    std::vector<Ref<Label>> _radioTexts, _distribCaps;
    Ref<ZelkW5Button> _distribOk, _distribNo, _askOk, _askNo;
    int32_t _itemSel = 0, _expSel = 0;

    std::array<Ref<Label>, 4> _askLines;
    // _askShown is empty while no ask is on screen, so it has to be tested before its Requester is
    // read.
    std::optional<Ask> _askShown, _testAsk;

    ZelkW5Ticket _rename, _handover;
    uint32_t _handoverGid = 0;
};

}
