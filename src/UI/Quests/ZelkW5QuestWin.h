/*
 * Ties the legacy log in Legacy to the kit window in Win: static measures give the layout, the
 * references hold the controls, and the private Mirror methods bring the log's state over when
 * Tick runs. Objects come from Build or Create, and both may give null. The members with a leading
 * underscore include what the last frame left behind, by which Tick and MirrorDetail tell a change
 * from a repeat.
 */
#pragma once

#include "Engine/Core/Math.h"
#include "UI/W5Kit/ZelkW5Form.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Windows.h"

#include <array>

namespace Zelk::UI {

class ZelkQuestUi;

/// The face of the quest log. It takes the legacy log's controls into a window of the kit, mirrors that one's state every frame
/// and passes every click back to it.
class ZelkW5QuestWin : public ZelkW5HostedWin {
public:
    using Area = Engine::Rect;    // from the window's upper left corner, y down

    // Slots of 56 at a pitch of 66 leave 10 between them, so the five reward slots take 4 * 66 +
    // 56 = 320 in width.
    static constexpr float TabY = 62, Top = 112, ListW = 300, ColGap = 16, Slot = 56, SlotPitch = 66, CapH = 26, Inset = 8;
    static constexpr float RowLabelLeft = 34, RowLabelRight = 16;
    static float RootRowH();    // higher where fingers hit them
    static float LeafRowH();
    static constexpr size_t RewardSlots = 5;
    // Decorate knows finished text by these openers, and each closer ends its tags in reverse
    // order.
    static constexpr const char *HeadOpen = "<size=14><color=#E0B76A><cspace=1>", *HeadClose = "</cspace></color></size>";
    static constexpr const char *TitleOpen = "<size=22><color=#F6D898>", *TitleClose = "</color></size>";

    static float W();
    static float H();
    static float FootY();
    static float BodyBottom() { return FootY() - 14; }
    static Area ListRect();
    static Area RightRect();
    static Area RewardRect();
    static Area DetailRect();

    static std::unique_ptr<ZelkW5QuestWin> Build(ZelkW5Windows& host);
    static std::unique_ptr<ZelkW5QuestWin> Create(const Ref<Box>& parent,
                                                  const Ref<ZelkQuestUi>& legacy);    // null without either
    ~ZelkW5QuestWin() override { Dispose(); }
    void Dispose();
    void Tick() override;
    // Null while the log is closed, so a hidden window offers no area to hit.
    Ref<Box> HitRect() const override { return IsOpen() ? Rect() : nullptr; }

    Ref<ZelkQuestUi> Legacy;
    Ref<ZelkW5Window> Win;
    Ref<ZelkW5TabBar> Tabs;
    Ref<ZelkW5Button> Abandon;
    Ref<ScrollBar> ListBar, DetailBar;
    Ref<Engine::Ui::ScrollView> DetailScrollRect;
    std::array<Ref<ZelkW5Slot>, RewardSlots> RewardSlotsShown;
    std::vector<std::string> Adopted;

    Ref<Box> Rect() const;
    bool IsOpen() const;
    float WindowScale() const;

    void StyleRow(const Ref<Box>& rect, const Ref<Label>& label, bool leaf);
    static std::string Decorate(std::string_view raw, std::string_view nameCaption, std::string_view goalCaption,
                                std::string_view storyCaption);
    static std::string Tx(uint32_t id, std::string_view fallback);
    static float AbandonWidth(float libraryWidth, float labelWidth, float rightEdge, float checkBoxRight);

private:
    // One row of the list with its legacy nodes. MirrorRows uses label and crown of a leaf and
    // mark of any other row without a check, so these must be set for their kind; rt, hover, sel,
    // zhu and open may be empty.
    struct Row {
        Ref<Box> rt = {};
        Ref<Label> label = {}, mark = {};
        bool leaf = false;
        Ref<Image> plate = {}, hover = {}, accent = {}, crown = {};
        Ref<Node> sel = {}, zhu = {}, open = {};    // the legacy log tells the row's state by these
    };

    // ZelkW5QuestWin.Layout.cpp
    void BuildWindow(const Ref<Box>& parent);
    Ref<Box> Adopt(std::string_view control, const Ref<Box>& parent, float left = 0, float top = 0, float right = 0,
                   float bottom = 0);
    void BuildList();
    void BuildDetail();
    void BuildRewards();
    void BuildFooter();
    void PlaceAbandon();
    void Dress();
    static void Restyle(const Row& row);

    void ClickLegacy(std::string_view button) const;
    void MirrorRows();
    void MirrorRewards();
    void MirrorDetail();

    Ref<Image> _listPlate, _rightPlate, _divider;
    // _award may stay empty; MirrorRewards then goes by the detail view.
    Ref<Label> _award, _empty, _traceLabel;
    ZelkW5Form::Switch _trace;
    // Index i here, in RewardSlotsShown and in the log's RewardItem means the same reward. Entries
    // may be empty.
    std::array<Ref<Image>, RewardSlots> _pics;
    std::vector<Row> _rows;
    // The open state at the last Tick, which is how the frame of opening is found.
    bool _wasOpen = false;
    // The text this window last wrote into the legacy detail label, with the phone's larger
    // headings already in it.
    std::string _decorated;
};

}
