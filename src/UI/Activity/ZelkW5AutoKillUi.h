#pragma once

#include "Features/Activity/ZelkAutoKill.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// Edits a copy of the hunt's settings, and starts and stops the hunt. What was not saved is lost at the next opening.
class ZelkW5AutoKillUi : public ZelkW5Feature<ZelkW5AutoKillUi>, public Protocol::Game::AutoKillBits {
public:
    using AutoKillSetInfo = Protocol::Game::AutoKillSetInfo;

    static constexpr size_t SkillSlots = 12, Lists = 4;
    static constexpr int32_t BasicPick[] = {PisMoney, PisEquip, PisGem,
                                            PisMedic, PisOther, PisUpdate};    // what PisAll stands for
    static constexpr int32_t GuideRadar = 132101, GuideSave = 132102, GuideStart = 132103;

    ZelkW5AutoKillUi();
    void Build() override;
    static AutoKillSetInfo Default();

    int32_t GuideStep = 0;

    bool IsOpen() const;
    Ref<Box> Rect() const;
    uint32_t Flags() const { return _edit.PickFlags; }
    int32_t Star(size_t i) const { return _edit.StarLv.at(i); }
    int32_t SkillAt(size_t i) const { return _edit.SkillPos.at(i); }
    std::string StartLabel() const;
    bool Dirty() const;
    bool Running() const;
    std::vector<Ref<Box>> HitPanels() const;

    void Toggle();
    void ToggleHunt();
    void Close();
    bool Save();    // whether something was sent
    void StartStop();
    void PutSkill(int32_t position, int32_t slot);
    void OfferSkills() const;

    void TestPutSkill(int32_t position, int32_t slot) { Place(position, slot); }
    void TestFlag(int32_t bit, bool on) { SetFlag(bit, on); }
    void TestStar(size_t i, int32_t v);
    void TestOpenList(size_t i) { OpenDrop(i); }
    void TestScroll(float v);

    void Update() override;

private:
    class SkillTarget;

    // ZelkW5AutoKillUi.Layout.cpp
    void BuildWindow(const Ref<Box>& parent);
    void BuildChoices();
    void BuildSkill(size_t i);
    void AddCheck(int32_t bit, float x, float y);
    Ref<Label> AddCheckLabel(int32_t bit, const char* key, float x, float y, float width);
    void AddList(size_t index, float x, float y);
    void OpenDrop(size_t list);
    void Refresh();

    void Load();
    AutoKillSetInfo Collect() const;
    void ClickCheck(int32_t bit);
    void SetFlag(int32_t bit, bool on);
    void Place(int32_t position, int32_t slot);    // whatever the skill is
    void ClickSave();
    void ShowRunning();
    void HideDrop();
    bool DropOpen() const;
    void HideDropOnPress();
    void ShowRadarGuide();

    ZelkW5Follower<AutoKill::ZelkAutoKill> _guide;
    AutoKillSetInfo _edit;
    Ref<ZelkW5Window> _win;
    Ref<Box> _content, _drop;
    Ref<Engine::Ui::ScrollView> _scroll;
    size_t _dropOwner = 0;
    std::map<int32_t, Ref<Label>> _marks;
    std::array<Ref<Label>, Lists> _lists;
    std::array<Ref<ZelkW5Slot>, SkillSlots> _slots;
    std::array<Ref<ZelkW5Input>, SkillSlots> _intervals;
    Ref<ZelkW5Button> _save, _start;
};

}
