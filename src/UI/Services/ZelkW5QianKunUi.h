/*
 * Declares the pet bag window: drawing, rules and clicks in one class over a module that it does
 * not own. Code reaches the module through Model() and must expect null. Update and the clicks
 * work on the same slot numbers, from 0 upwards for the hatch slots, with CopySlot for the copied
 * item. The functions that can be set from outside replace values of the game; where one is empty,
 * the game's own value is used.
 */
#pragma once

#include "Base/ConfigKey.h"
#include "UI/Forge/SoulCell.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::JiLian {
class ZelkQianKun;
}

namespace Zelk::UI {

/// The window of the pet bag: on the left the awakened cimelia that is copied, on the right those that hatch with its effects.
/// It draws the module every frame.
class ZelkW5QianKunUi : public ZelkW5Feature<ZelkW5QianKunUi> {
public:
    using ItemPtr = Items::ItemPtr;
    using Module = JiLian::ZelkQianKun;

    // MaxSlots is the length of _slots and _tints, and CellOf reads with at(), so a slot of 30 or
    // more throws. CopySlot has to stay negative, because CellOf and ItemOf know the copy by that.
    static constexpr int32_t MaxSlots = 30, CopySlot = -1;
    static constexpr float Height = 580, GridW = 314, Pitch = 52, MinLeftW = 180;
    static constexpr Base::ConfigKey SwitchName = "PetBag"_key;
    // WuXingText0 is the first of five texts in a row; the element's number is added to it, so
    // element 3 gives 54453. PutShapeText serves both put checks.
    static constexpr uint32_t CopyCaption = 91818, StartCaption = 91819, BackCaption = 92491, DestroyCaption = 91820,
                              CopyNameText = 91821, ExplainTitleText = 91822, ExplainText = 16567, WuXingText0 = 54450,
                              NotCimeliaText = 10834, AwakenedText = 10826, LevelText = 10831, CancelConfirmText = 40263,
                              DoneText = 9346, CancelFailText = 9354, NoneAwakeText = 1244, DestroyConfirmText = 21446,
                              HasCopyText = 91823, NotActiveText = 92500, ExpiredText = 92501, CopyStartedText = 91824,
                              CopiedText = 91825, PutCopyFirstText = 91826, CopyShapeText = 91827, HatchStartedText = 91828,
                              NotCopiedText = 91829, SlotsNotFullText = 91836, UseLevelText = 91830, UseRefusedText = 91831,
                              ActiveConfirmText = 91832, SwitchOffText = 91833, HasActiveText = 91834, NoWakeFlagText = 91835,
                              Put55NotPetText = 25567, Put55OpenText = 25577, Put55StartedText = 25584, Put55EndedText = 25588,
                              PutShapeText = 25565, Put55WuXingText = 25589, Put55AwakenedText = 11458, Put55LevelText = 11141,
                              Put55SlotText = 11142, Put56NotPetText = 25559, Put56StateText = 25590, Put56OwnerText = 25562,
                              Put56AsleepText = 25578, Put56TrainText = 25580;

    // What tests put in the place of the game's own values.
    std::function<bool()> Dead;
    // May answer with no value; CheckPut56 then leaves out the owner test.
    std::function<std::optional<uint32_t>()> SelfGid;
    // Has three answers: yes, no and unknown. Only a clear no keeps a bag from being woken.
    std::function<std::optional<bool>()> WakeFlag;
    // Replaces the whole of UseErrorOf, so the item it is given may be null.
    std::function<int32_t(const ItemPtr&)> UseErrorOverride;
    // Null goes back to the module that is running. The pointer is not owned and must stay valid
    // while it is set here.
    void SetModel(Module* module) { _module = module; }

    ZelkW5QianKunUi();
    Module* Model() const;    // null while there is none
    bool IsDead() const;
    std::optional<uint32_t> Gid() const { return SelfGid ? SelfGid() : SoulOwner::Gid(); }
    std::optional<bool> MayWake() const;
    // Update does this on each call; calling it directly ties the window to its module without
    // waiting for one.
    void BindNow() { _bound.Now(); }

    void Show();
    void Hide();
    void Refresh();
    void Hover(int32_t slot, bool on);

    // ---- The rules and what clicks do: ZelkW5QianKunUi.Rules.cpp
    enum UseErrors : int32_t {
        // Zero means no refusal, so no member may be 0. BagItemClick has a text of its own for
        // UseLevelLow and one common text for the rest.
        UseDead = -1001,
        UseUnknown = -1004,
        UseLevelLow = -1005,
        UseSex = -1006,
        UseLevelHigh = -1007,
        UseProfession = -1008
    };
    static int32_t UseError(const ItemPtr& item, bool dead, int32_t level, int32_t profession, int32_t sex);    // 0: none
    int32_t UseErrorOf(const ItemPtr& item) const;
    static bool BagItemClick(const ItemPtr& item);    // a pet bag
    static bool BagClick(const ItemPtr& item);        // a cimelia
    // Both checks give the same answer whatever show is; it only decides whether the player is
    // told.
    bool CheckPut55(const ItemPtr& item, int32_t x, bool show) const;
    bool CheckPut56(const ItemPtr& item, bool show) const;
    void ClickSlot(int32_t x, bool right);
    void ClickCopySlot(bool right);
    void ClickCopy();
    void ClickStart();
    void ClickBack();
    void ClickDestroy();
    // Meant to run after the player's yes, with the erid taken before the question, so it finds
    // the item anew and may find none.
    void CancelConfirmed(uint32_t erid, bool right);
    void ActiveConfirmed();

    // What is seen.
    int32_t Opens = 0;
    Ref<Box> WindowRect;
    Ref<ZelkW5Button> CopyButton, StartButton, BackButton, DestroyButton;
    bool Shown() const;
    std::vector<Ref<Box>> HitPanels() const;
    int32_t GridCount() const;
    // Null for an empty slot and also when there is no module.
    ItemPtr ItemOf(int32_t slot) const;
    Ref<Box> CopyRect() const { return _copySlot.frame; }
    // Null past the end, whereas SlotHasIcon, SlotLocked and SlotClock below throw for such an
    // index.
    Ref<Box> SlotRect(size_t i) const { return i < _slots.size() ? _slots[i].frame : nullptr; }
    bool SlotVisible(size_t i) const;
    bool SlotHasIcon(size_t i) const { return _slots.at(i).HasIcon(); }
    bool SlotLocked(size_t i) const { return _slots.at(i).Locked(); }
    float SlotClock(size_t i) const { return _slots.at(i).Clock(); }
    bool CopyHasIcon() const { return _copySlot.HasIcon(); }
    std::string CopyRowText(size_t i) const;
    std::string TitleText() const;
    std::string WuXingLabel() const;

    void Build() override;    // ZelkW5QianKunUi.Layout.cpp
    void Update() override;

private:
    void BuildCopyColumn(float width);
    void PlaceButtons(float left);
    void Layout(int32_t count);

    std::vector<Base::Subscription> Join(Module& module);
    // Any negative slot means the copy's cell.
    const SoulCell& CellOf(int32_t slot) const { return slot < 0 ? _copySlot : _slots.at(size_t(slot)); }
    void DrawCopy(const Module& module);
    void ShowTip(int32_t slot);
    void DropOnSlot(const ItemPtr& held, int32_t x);
    void Ask(uint32_t id, std::string_view row, std::function<void()> yes);

    Module* _module = nullptr;
    // Stands after _module because members are set up in this order, and the function given to it
    // reads _module.
    ZelkW5Follower<Module> _bound;
    std::shared_ptr<bool> _deathTest;    // the module asks this window only as long as it exists
    Ref<Box> _grid;
    Ref<Label> _title, _wuXing;
    std::array<Ref<Label>, 5> _rows;
    std::array<SoulCell, MaxSlots> _slots;
    std::array<Ref<Image>, MaxSlots> _tints;
    SoulCell _copySlot;
    CellTip _tip;
    // Below 0 while the tip holds no countdown, which keeps Refresh from rewriting it.
    double _tipAt = -1;    // when a countdown was last written into it
    // At -1 nothing has been laid out or drawn; the loop in Refresh ends at _laidOut, so until
    // Layout has set it no cell is touched.
    int32_t _laidOut = -1, _seenVersion = -1;
    // Empty until an unwoken pet bag has been clicked; ActiveConfirmed activates nothing without
    // it.
    std::optional<uint32_t> _lastBagErid;
};

}
