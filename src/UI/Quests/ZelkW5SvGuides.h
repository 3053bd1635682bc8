/*
 * Declares the component that shows a player guide pictures, a shortcut tip for an item and
 * first-time tips. OnGuide, OnShortcutItem and OnFirstTip take what comes in from outside, and
 * ShowFirstTip and ShowFirstHelp can be called directly. The walking and attack guides are two
 * values of the same private Tip struct, and the small public getters only read them, so their
 * windows are null until built. Instance is one static reference shared by the whole program.
 */
#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>
#include <vector>

namespace Zelk::Quests {
// A declaration is enough here because the tip is only passed by reference; code that reads its
// fields has to include the full type.
struct ZelkFirstTip;
class ZelkQuests;
}

namespace Zelk::UI {

/// What the server shows a beginner: how to walk and to attack, a shortcut for a new item, and first-time tips.
class ZelkW5SvGuides : public Engine::Component {
public:
    static constexpr const char *AttackPicResource = "Zelk/W5/Rehber/attack_pic", *AttackCursorResource = "Zelk/Imlec/saldiri_";
    static constexpr float PicX = 32, PicY = 56, PicW = 252, PicH = 146, CursorX = 186, CursorY = 74, CursorSize = 32,
                           BandAlpha = 0.48f;
    static constexpr int32_t ItemTipLayer = 2;                                          // among what lies above all windows
    // Nine durations, one per cursor frame: 24 + 9 + 6 * 6 + 9 = 78 sixtieths, so a full round
    // takes 1.3 seconds.
    static constexpr std::array<float, 9> CursorJiffies{24, 9, 6, 6, 6, 6, 6, 6, 9};    // sixtieths of a second
    static constexpr Color CursorRim{1, 0.84f, 0.32f};
    // Unlike its constexpr neighbours this is only declared here, so exactly one source file has
    // to define it.
    static const std::array<const char*, 12> KeyNames;
    static constexpr uint32_t PutToBarText = 10965, FirstHelpText = 1178;
    static constexpr int32_t TipBloodBar = 138651, TipZtl = 138652, TipFirstHelp = 138653, FirstHelpLevel = 20;

    static inline Ref<ZelkW5SvGuides> Instance;
    static Ref<ZelkW5SvGuides> Attach(const Ref<Box>& scaledRoot, const Ref<ZelkGameUi>& ui);
    ZelkW5SvGuides();

    void OnGuide(int32_t mode, int32_t seconds);
    void OnShortcutItem(uint32_t itemId);
    void OnFirstTip(const Quests::ZelkFirstTip& tip);
    void ShowFirstTip(int32_t type);    // hides it for any but 0 to 8
    void ShowFirstHelp();
    void ItemTipOk();
    static int32_t PrepareEmptyPos();    // 0 to 9 on the quick bar, 100 to 109 on the second one; -1: both are full
    static std::string KeyName(int32_t pos);
    std::vector<Ref<Box>> HitPanels() const;

    // What is seen.
    Ref<Box> ItemTipRect, FirstTipRect;
    Ref<Image> AttackPic;
    // -1 lies outside the 0 to 8 that ShowFirstTip accepts, so it stands for no tip.
    int32_t FirstTipType = -1;
    bool KitDressed = false;
    Ref<Box> MoveRect() const { return _move.Window; }
    Ref<Box> AttackRect() const { return _attack.Window; }
    bool MoveShown() const { return _move.Shown(); }
    bool AttackShown() const { return _attack.Shown(); }
    Ref<Image> AttackCursor() const { return _attack.Cursor; }
    // The frame is an unsigned index, so it is cast to a signed type to leave -1 free for "no
    // window yet".
    int32_t AttackCursorFrame() const { return _attack.Window ? int32_t(_attack.CursorFrame) : -1; }
    bool ItemTipShown() const;
    std::string ItemTipText() const;
    std::string ItemTipKey() const;
    // Reports the stored position only while the tip is seen, so a value left in _tipPos by an
    // earlier tip doesn't get out here.
    int32_t ItemTipSlot() const { return ItemTipShown() ? _tipPos : -1; }
    std::string ItemTipIconInfo() const;
    bool FirstTipShown() const;
    std::string FirstTipText() const;
    static std::string W5View(const Ref<Box>& rect);

    // Empty until someone sets it; calling an empty std::function throws, so test it first.
    static inline std::function<int32_t()> TestLevelSource;
    void TestItemTipOk() { ItemTipOk(); }
    // Goes straight to OnLevel and so doesn't pass through WatchLevel.
    void TestLevel(int32_t level) { OnLevel(level); }

    void Update() override;

private:
    /// A picture above the shortcuts, on a band across the screen.
    struct Tip {
        Ref<Box> Window = {}, Band = {};
        bool BesideStick = false;
        double Deadline = -1;
        Ref<Image> Cursor = {};
        std::vector<std::shared_ptr<Sprite>> Frames = {};
        float Jiffies = 0;
        size_t CursorFrame = 0;

        bool Shown() const;
        void Set(bool on, int32_t seconds = 0);
        void Tick();
        // Being const, it can't replace the Tip's own references or values, only act on the
        // objects they refer to.
        void PointAtStick() const;    // clear of the team
    };

    // ZelkW5SvGuides.Layout.cpp
    Tip CreateTip(const std::string& name, Vec2 size, const Ref<Box>& top);
    void BuildMoveTip(const Ref<Box>& top);
    void BuildStickTip(const Ref<Box>& top);
    void BuildAttackTip(const Ref<Box>& top);
    void BuildItemTip(const Ref<Box>& scaled);
    void BuildFirstTip(const Ref<Box>& scaled);
    void FillPictures(int32_t type);
    void Dress();

    void WatchLevel();
    void OnLevel(int32_t level);
    Ref<Box> Assistant() const;

    Ref<ZelkGameUi> _ui;
    ZelkW5Follower<Quests::ZelkQuests> _quests;
    Tip _move, _attack;
    Ref<Label> _key, _sentence, _description;
    Ref<Image> _icon;
    int32_t _tipPos = -1, _tipItem = -1, _lastLevel = -1;
    Ref<Button> _assistant;
};

}
