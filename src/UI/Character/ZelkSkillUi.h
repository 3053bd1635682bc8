#pragma once

#include "Engine/Ui/Handlers.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Game {
class ZelkCombat;
}
namespace Zelk::Skills {
class ZelkSkills;
struct ZelkSkillSlot;
}

namespace Zelk::UI {

class ZelkSkillUi;

/// A skill's picture in a window, which can be dragged to a shortcut. Drop targets read DragSlot.
class ZelkSkillDrag : public Engine::Component,
                      public Engine::Ui::BeginDragHandler,
                      public Engine::Ui::DragHandler,
                      public Engine::Ui::EndDragHandler {
public:
    static inline int32_t DragSlot = -1;    // -1: none is being dragged

    int32_t slot = -1;
    Ref<ZelkSkillUi> owner;
    Ref<Image> icon;

    void DragBegan(PointerEvent& e) override;
    void Dragged(PointerEvent& e) override;
    void DragEnded(PointerEvent&) override { EndDrag(); }
    void Disable() override;

private:
    static void EndDrag();

    static inline Ref<ZelkSkillDrag> _dragged;
    static inline Ref<Image> _ghost;
};

/// One that a click selects, too.
class ZelkSkillRow : public ZelkSkillDrag, public Engine::Ui::ClickHandler {
public:
    Ref<Image> selBg;
    Ref<Label> name, level;
    Ref<Button> learn;

    /// Grey where the skill can't be used yet; hidden without a picture.
    static void ShowIcon(Image& icon, int32_t skillId, int32_t level, bool isLearnt);

    void PointerClicked(PointerEvent& e) override;
};

/// The legacy skill window: the profession's skills on two pages, and learning them. It keeps whether it is open and what is
/// selected also while ZelkW5SkillWin draws in its place.
class ZelkSkillUi : public ZelkLegacyWindow {
public:
    static constexpr float RowH = 46;
    static Ref<ZelkSkillUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);

    Ref<Box> CanvasRoot;
    int32_t Selected = -1, Page = 0;

    void ShowWin(bool on) override;
    void Select(int32_t slot);
    void LearnSelected() { Learn(Selected); }
    void Learn(int32_t slot) const;    // a refusal goes to the log
    void Redraw();
    int32_t RowCount() const { return int32_t(_rows.size()); }
    std::string DetailText() const;

    static Markup Colorize(std::string_view text);
    static std::string LevelNumber(int32_t level);
    static std::string StripExp(const Ref<Game::ZelkCombat>& combat);

    ZelkSkillUi();
    void Update() override;

protected:
    void Refresh() override;

private:
    std::vector<Base::Subscription> Follow(Skills::ZelkSkills& skills);
    void ShowPage(int32_t page);
    void ShowProfession() const;
    void ShowDetail(const Skills::ZelkSkillSlot& slot) const;

    // ZelkSkillUi.Layout.cpp
    void BuildWin();
    void BuildList();
    Ref<ZelkSkillRow> BuildRow(const Skills::ZelkSkillSlot& slot, size_t position);
    Ref<Button> BuildLearnButton(const Ref<Box>& row, int32_t slot);

    ZelkW5Follower<Skills::ZelkSkills> _sk;
    Ref<Box> _content;
    std::vector<Ref<ZelkSkillRow>> _rows;
    Ref<Label> _name, _desc, _subName, _subRank, _exp;
    std::array<Ref<Label>, 3> _coins;    // gold, silver, copper
    Ref<Image> _subIcon;
};

}
