#pragma once

#include <array>
#include <functional>
#include <span>
#include <vector>

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Game {
class ZelkNpc;
}

namespace Zelk::UI {

class ZelkChatBox;
class ZelkMobileHud;
class ZelkQuestTrace;
class ZelkRadarView;
class ZelkUiBar;
class ZelkW5HudTip;

/// The interface around the world. It is built over the legacy HUD, which goes on working unseen: it borrows that one's controls
/// with their actions, and mirrors its values ten times a second. Lengths are units of Root().
///
/// Each section names its source; how a piece is put together stands in the ".Layout.cpp" of the same name. A piece that could
/// not be built is unset, and what asks about it gets nothing.
class ZelkW5Hud : public Engine::Component {
public:
    // ---- The whole: ZelkW5Hud.cpp

    static inline Ref<ZelkW5Hud> Instance;
    static bool Legacy();                              // the legacy interface is wanted
    static inline std::optional<bool> LegacyWanted;    // by the command line; none: the next one who asks decides
    static inline bool J72Eski = false;                // for comparisons: monsters that are friends have enemies' colours

    static void Boot();
    static Ref<ZelkW5Hud> Build(const Ref<ZelkGameUi>& ui);    // unset when the theme lacks its pictures
    void Restore();                                            // gives the legacy HUD back, with all that was borrowed
    void Hide(const Ref<Engine::Component>& legacy);           // it goes on running unseen
    std::vector<std::string> Missing;                          // pieces whose building failed

    /// What other features build on the HUD, in this order. One line in their source registers it:
    /// `const ZelkW5Hud::AddOn addOn(ZelkW5Hud::AddOn::Team, &ZelkW5TeamUi::Build);`
    struct AddOn {
        enum Place { AutoCure, Guides, PrivateChat, Team, AutoKill, PlayerMenu, Count };
        AddOn(Place place, std::function<void(const Ref<Box>& scaled, const Ref<ZelkGameUi>& ui)> build);
    };

    Ref<Box> Root() const { return _scaled; }
    Ref<Box> PlayerRect() const { return _frame; }
    Ref<Box> BarRect() const { return _bar; }
    Ref<Box> Bar2Rect() const { return _bar2; }
    Ref<Box> MenuRect() const { return _menu; }
    Ref<Box> MenuExtraRect() const { return _menuExtra; }
    Ref<Box> RadarRect() const { return _mini; }
    Ref<Box> TrackerRect() const { return _tracker; }
    Ref<Box> TargetRect() const { return _target; }
    Ref<Box> CastRect() const { return _cast; }
    Ref<Box> ChatRect() const { return _chat; }
    Ref<Box> ManaBarRect() const;
    Ref<Box> _chat, _frame;        // lower left, upper left
    float ActionBarTop() const;    // of the shortcuts that are shown, above the bottom

    bool Shown() const;
    const std::vector<Ref<Box>>& HitRects() const { return _hits; }
    std::vector<Ref<Box>> HitPanels() const;             // those of them that keep taps from the world now
    std::vector<Engine::Rect> HudScreenRects() const;    // in pixels, with those of the legacy chat
    void FitNow();                                       // to the screen
    float HudScale() const;
    float HudScaleExpected() const;
    float NeedRefW() const;    // the width at which the pieces along the top keep apart

    Ref<ZelkW5HudTip> Tip(const Ref<Box>& control, std::function<std::string()> text);
    void ShowTip(const Ref<Box>& at, std::string_view text);
    void ShowTip(const Ref<Box>& at, const Markup& text);
    void HideTip();
    std::string TipShown() const;

    // For tests.
    static constexpr int32_t HudLayout = 1;
    static constexpr float Apart = 8;    // between two pieces
    std::string AutoStatusText() const { return {}; }
    bool LegacyHidden() const;
    std::vector<std::string> Labels() const;
    std::pair<std::vector<std::string>, int32_t> Ornaments() const;    // of the old style, and how many glows there are
    int32_t SlotsAdopted = 0, MenuAdopted = 0;
    bool RadarAdopted = false, QuestTraceAdopted = false;

    // ---- The player's frame and the shortcuts: ZelkW5Hud.Player.cpp

    static constexpr int32_t SlotCount = 10;
    Ref<ZelkW5Bar> HpBar, MpBar;
    bool ExpPercentShown = false;
    void SetBar2Open(bool open);
    std::string ExpTip() const;
    static std::string Spaced(std::string_view text);    // "1/2" as "1 / 2"
    static int32_t Mods();                               // the modifier keys that are held

    // For tests.
    std::string NameText() const;
    std::string HpText() const;
    std::string MpText() const;
    std::string LevelText() const;
    std::string ZoneText() const;
    std::string CoordText() const;
    std::string ExpText() const;
    float HpFill() const;    // -1 without the bar
    float ExpFill() const;
    Ref<Image> HpFillImage() const;
    std::string SlotState(int32_t i) const;
    std::string Bar2SlotState(int32_t i) const;
    std::string Bar2State(int32_t i) const;
    Ref<Box> Bar2SlotRect(int32_t i) const;
    bool SlotFar(int32_t i) const;
    int32_t SlotCooldownShown() const;
    struct TopLine {
        bool Ok = false;    // the glow lies below the strip of experience, the light above it
        int32_t Glow = -1, Light = -1, Strip = -1;
        float StripTop = 0, StripHeight = 0, LineInset = 0;
    };
    TopLine BarTopLine() const;
    void TestPlayerHp(float v) { _testHp = v; }     // negative: the real one again
    void TestSlotState(int32_t i, int32_t mode);    // 1 no mana, 2 dead, 3 far, 4 common cooldown, 5 far and no mana
    void TestBar2State(int32_t i, int32_t mode);
    void TestPointer(int32_t i, bool over, bool down);

    // ---- The menu: ZelkW5Hud.Menu.cpp

    static constexpr float RingInner = 25.0f / 31;    // share of a spot that its icon may fill
    static constexpr float MenuIconFill = 1.05f, ExtraIconFill = 1;
    static constexpr const char* ArtPath = "Zelk/W5/Ikon/Hud/W5Hud_";
    static constexpr uint32_t WarFlagTipText = 10581, StarSoulLowLevelText = 79179;
    static constexpr int32_t StarSoulMinLevel = 49;

    struct MenuEntry {
        const char *Button, *TipKey;
        const char *TipHotkey = "", *Badge = "";
    };
    static const std::span<const MenuEntry> MenuOrder, RadarTips;    // the two rows

    static std::shared_ptr<Sprite> Art(std::string_view button, bool gray);
    static bool UseArt(const Ref<Box>& button);
    static void SetArtStates(const Ref<Button>& button, std::shared_ptr<Sprite> gray);
    static void FitInRing(const Ref<Box>& icon, const Ref<Box>& spot, float fill);
    static Engine::Rect SpriteContent(const Sprite& sprite);
    static std::string MenuKey(std::string_view button);    // empty: none
    static void KeyBadge(const Ref<Box>& spot, std::string_view key);
    static Ref<Image> ToolbarArt(const Ref<Button>& button, const Ref<Box>& spot, std::string_view name);

    Ref<Button> WarFlagButton, StarSoulButton;
    bool StarSoulActive = false;
    void WarFlagClick();
    void StarSoulClick();
    static bool StarSoulEnabledAtInit(bool switchOn, int32_t level) { return switchOn && level >= StarSoulMinLevel; }

    // For tests.
    struct RingFit {
        std::string Name;
        float Fill;
        Vec2 Offset, HitSize;
    };
    std::vector<RingFit> RingFits() const;
    std::string MenuBadges() const;
    std::shared_ptr<Sprite> WarFlagIconSprite() const;
    void TestStarSoulState(bool on) { SetStarSoul(on); }

    // ---- The target: ZelkW5Hud.Target.cpp

    static constexpr int32_t SkullLevelGap = 10;
    static float NpcHpFill(const Ref<Game::ZelkNpc>& npc);
    static bool HostileRing(const Ref<Game::ZelkNpc>& npc, uint32_t ownId);
    static std::string NpcName(std::string_view name);
    static const std::shared_ptr<Sprite>& Wing(int32_t blades);
    static const std::shared_ptr<Sprite>& PortraitFill();
    int32_t TargetRank = -1;

    // For tests.
    bool TargetShown() const;
    std::string TargetText() const;
    std::string TargetLevelText() const;
    std::string TargetPercentText() const;
    float TargetFill() const;
    bool TargetSkullShown() const;
    bool TargetRedRingShown() const;
    bool TargetCrestShown() const;
    bool TargetMpShown() const;
    bool TargetGhostShown() const;
    std::string TargetOrnament() const;
    std::string TargetPortraitContent() const;
    std::optional<int32_t> TestRank;
    std::optional<bool> TestSkull;

    // ---- The bar of mounting and gathering: ZelkW5Hud.Cast.cpp

    static constexpr int32_t CastBelowOverlay = 100;
    static constexpr float CastPlatePad = 6, MountFailShow = 1;
    static int32_t CastSorting();
    void OnMountFailed();

    // For tests.
    bool CastShown() const;
    std::string CastText() const;
    std::string CastShownText() const { return CastText(); }
    Ref<Canvas> CastCanvas() const;
    void TestCast(std::string_view text, float value);    // until the text is empty
    void TestMountFail(float value);
    void TestMountFailLate(float value);

    // ---- The radar: ZelkW5Hud.Radar.cpp

    // Set by the windows that these buttons open.
    static inline std::function<void()> FindPathButtonClick, GuideButtonClick, SeasonButtonClick;
    static inline std::function<bool()> ActivityButtonOverride;    // true: it has taken the click

    struct RadarMarkRow {
        const char* Setting;
        uint32_t WhileHidden, WhileShown;    // texts
    };
    static const std::span<const RadarMarkRow> RadarMarkRows;

    Ref<ZelkRadarView> RadarView() const;
    float RadarDiameter() const { return _flashD; }
    void Zoom(float k);    // below 1: nearer
    Ref<Box> RadarButtonRect(std::string_view name) const;
    bool SetRadarButtonShown(std::string_view name, bool on);    // false: there is no such button
    void ShowRadarMarkMenu(Vec2 screen);
    std::vector<std::string> LastRadarMenu;
    int32_t RadarButtonsAdopted() const { return int32_t(_radarBtns.size()); }
    int32_t RadarButtonCount() const;    // that are shown

    // Clicks on its map: units from the middle of a disc of that width.
    static constexpr float MoveFlashSeconds = 3, TeamFlashSeconds = 10, TaskFlashSeconds = 2;
    static constexpr int32_t TaskFlashSound = 740;
    bool RadarMoveClick(float dx, float dy, float diameter);
    bool RadarAltClick(float dx, float dy, float diameter);
    bool MarkTeamWhither(float x, float z);    // whether it was sent
    void TeamFlash(float x, float z);
    void OnTeamWhither(int32_t scene, int32_t x, int32_t z);
    std::string LastRadarMove;
    int32_t TeamMarksSent = 0;

    // Where quests lead.
    struct ScenePoint {
        int32_t Scene = 0;
        float X = 0, Z = 0;
        bool operator==(const ScenePoint&) const = default;
    };
    struct RadarTaskPoint {
        uint32_t TaskId = 0;
        int32_t Scene = 0;
        float X = 0, Z = 0;
        uint32_t NameId = 0;    // for one without a name
        std::optional<std::string> Name;
    };
    void InsertRadarTask(uint32_t taskId, uint32_t nameId, std::span<const ScenePoint> points, std::optional<std::string> name);
    void RemoveRadarTask(uint32_t taskId);
    void RemoveRadarTaskAll();
    bool FlashRadarTaskPoint(int32_t scene, float x, float z);
    const std::vector<RadarTaskPoint>& RadarTasks() const { return _radarTasks; }

    // For tests.
    Ref<Box> TeamFlashRect() const { return _flash.Rect; }
    bool TeamFlashShown() const;
    bool TeamFlashOn() const;
    Vec2 TeamFlashAt() const { return _flash.At; }
    void TestClearFlash() { _flash.Until = -1; }
    bool TaskFlashShown() const;
    bool TaskFlashOn() const;
    Vec2 TaskFlashAt() const { return _taskFlash.At; }
    int32_t TaskFlashScene = -1;
    int32_t TaskFlashes = 0, TaskMarksShown = 0, TaskMarksFar = 0;
    std::string TaskMarkName(size_t i) const;
    Ref<Box> TaskMarkRect(size_t i) const;

    // ---- What the player follows: ZelkW5Hud.Tracker.cpp

    static constexpr float CardHead = 26, CardGap = 10, TrackerShadeAlpha = 0.62f, MobileTrackerScale = 1.3f;
    static constexpr const char* LegacyNoQuest = "<color=#999>Süren görev yok</color>";

    /// A feature's card: a child of TrackerRect(). One that is gone is passed over.
    struct Card {
        Ref<Box> Rect;
        std::function<float()> Height;    // 0 or less hides it
    };
    static inline std::vector<Card> TopCards, ActivityCards;    // above the quests; below the heading of activities
    static inline bool ActivityTrackOn = true;
    static bool QuestTraceOn();

    void Stack();
    float TrackerRoom() const;
    void MobileTrackerScroll(float dy);
    static const std::shared_ptr<Sprite>& TrackerShade();
    static const std::shared_ptr<Sprite>& Pill();
    std::string PillText() const;
    static std::string CFormat(std::string_view format, std::initializer_list<int64_t> args);    // only "%d"

    // For tests.
    Ref<Image> TrackerShadeImage;
    bool PillShown() const;
    std::string PillLabel() const;
    bool QuestSectionShown() const;
    float MobileTrackerHeightShown() const;
    float MobileTraceCap() const { return _mTraceRoom < _mTraceContent ? _mTraceRoom : -1; }    // -1: nothing is cut off

    // ---- The chat: ZelkW5Hud.Chat.cpp

    static constexpr float GfxButtonW = 26, ChatMinW = 300;
    static constexpr const char* OwnTabPref = "zelk.ui.sohbet.ozel";
    static constexpr std::array ChatTabKeys{"W5.HUD.CHAT_ALL", "W5.HUD.CHAT_VEL", "W5.HUD.CHAT_SYSTEM", "W5.HUD.CHAT_OWN"};
    struct ChatChannel {
        uint16_t Channel;
        const char* Key;
    };
    static const std::span<const ChatChannel> ChatChannels;    // that the player can choose

    static std::vector<uint16_t> OwnChannels();
    static bool InTab(int32_t tab, uint16_t channel, std::span<const uint16_t> own);
    static int32_t MenuIndex(uint16_t channel);
    static Color ChannelColor(uint16_t channel, const Color& fallback);

    float ChatW() const;
    void SetChatWidth(float w);
    void ResizeChat(float dy);
    int32_t ChatTab() const;
    void SetChatTab(int32_t k);
    void ShowChannelMenu(bool on);
    bool ChannelMenuOpen() const;
    void ToggleChatGfx();
    Ref<Button> ChatGfxButton;

    // For tests.
    std::string ChatShown() const;
    Ref<Label> ChatTextComponent() const { return _chatText; }
    float ChatBackgroundAlpha() const;
    int32_t ChannelMenuMarked() const;
    float ChannelMenuBackgroundAlpha() const;
    bool SendButtonSingleIcon() const;
    void TestChannelMenu(bool on) { ShowChannelMenu(on); }
    void TestChatIdle(bool on) { _chatForceIdle = on; }
    void TestChatSnap();

    // ---- Narrow windows and phones: ZelkW5Hud.Placement.cpp

    static constexpr float MobileMenuScale = 1.35f;
    bool MenuRaised = false;                               // there is no room for it beside the shortcuts
    bool MobileMenuTop = false;                            // the layout for fingers
    bool StackTop(Vec3& topRight, Vec3& topLeft) const;    // of the two rows of the menu, in the world
    static void LiftAboveMenu(const Ref<Box>& rt, float baseY);

    void MobileSafe();
    void PlaceMobileTop(const Ref<Box>& topBtn);
    bool MobileMenuOpen() const { return _mMenuOpen; }
    void ToggleMobileMenu();
    bool MobileGuideOpen();    // keeps it open for a guide that points into it
    bool InRows(const Ref<Box>& t) const;
    bool MenuRowClosed(const Ref<Box>& r) const;
    bool ChatOpen() const;
    void ToggleMobileChat(const Ref<Box>& above);
    Ref<Box> MobileScaled() const { return _scaled; }
    Ref<ZelkMobileHud> Touch() const;

    static constexpr int Order = 10;    // the legacy HUD has its values
    void LateUpdate() override;
    void Destroyed() override;

private:
    // The whole.
    void BuildPieces();
    void HideLegacyWindows();
    Ref<Box> Borrow(const Ref<Box>& legacy);    // Restore puts it back as it is now; returns it
    void Conceal(const Ref<Box>& legacy);       // switches it off until then
    void Fit();
    float BarHalfWidth() const;

    Ref<ZelkGameUi> _ui;
    Ref<ZelkMainHud> _hud;
    Ref<Box> _root, _scaled;
    Ref<ZelkW5Tooltip> _tip;
    std::vector<Ref<Group>> _hidden;
    std::vector<std::function<void()>> _giveBack;
    std::vector<Ref<Box>> _hits;
    std::vector<Ref<Label>> _labels;
    std::array<float, 5> _fitted{-1, -1, -1, -1, -1};    // what the scale depends on
    float _next = 0;

    // The player.
    struct SlotLook;
    void BuildPlayer();
    void BuildPortrait();
    void BuildVitals();
    void BuildActionBar();
    void BuildExperience(const Ref<Box>& plate);
    void AdoptSlot(int32_t index);
    void BuildBar2();
    void Refresh();
    void RefreshLevel();
    void UpdateSlots();
    void UpdateBar2();

    Ref<Image> _portrait;
    Ref<Label> _level, _name, _xp, _zone, _coord;
    Ref<Box> _bar, _barPlate, _barGlow, _barLight, _xpStrip, _bar2, _bar2Arrow;
    Ref<ZelkW5Bar> _xpBar;
    std::array<Ref<ZelkW5Slot>, SlotCount> _slots, _slots2;
    std::array<bool, SlotCount> _lastFar{};
    std::array<int32_t, SlotCount> _testSlot{}, _testSlot2{};
    std::array<std::string, 2> _mirrored;    // the legacy texts of health and mana
    float _testHp = -1;
    int32_t _lastLevel = -1, _lastScene = -1;

    // The menu.
    void BuildMenu();
    void BuildExtraRow();
    Ref<Box> AddSpot(const Ref<Box>& row, std::string_view name, Vec2 at, float size);
    void UpdateStarSoul(bool inWorld);
    void SetStarSoul(bool active);

    Ref<Box> _menu, _menuExtra;
    Ref<Image> _starGround, _starFallback;    // the icon only where it has no gray picture
    bool _starSoulDecided = false;

    // The target.
    void BuildTarget();
    void BuildTargetPortrait(const Ref<Box>& ring);
    void UpdateTarget();
    void ShowLegacyTarget(bool changed);
    void ShowTargetUnit(const Ref<Game::ZelkNpc>& npc, bool changed);
    void ShowTargetMarks(const Ref<Game::ZelkNpc>& fought, bool friendly);
    void SetTargetHp(float share, bool instant);
    void NpcPortrait(uint32_t excelId, bool capable);

    Ref<Box> _target, _tWings, _tBigWings, _tUpperWings, _tDragon, _tCrest, _tSkull, _tRedRing, _tNpcMask, _tNpcSil;
    Ref<Label> _tName, _tLevel, _tPct;
    Ref<ZelkW5Bar> _tHpBar, _tMpBar;
    Ref<Image> _tIcon;
    Ref<Engine::Ui::RawImage> _tNpcPic;
    uint32_t _tNpcPicId = 0;
    Ref<Game::ZelkNpc> _tWas;
    std::string _tNameWas;
    int32_t _tPctWas = -1;

    // The cast bar.
    void BuildCast();
    void UpdateCast();

    Ref<Box> _cast, _legacyCast;
    Ref<Label> _castText, _legacyCastText;
    Ref<ZelkW5Bar> _castBar;
    Ref<ZelkUiBar> _legacyCastBar;
    Ref<Engine::Component> _rideHooked;
    Base::Subscription _mountFailed;
    float _castFailUntil = -1, _castFailValue = 0, _mountSeenAt = -99;
    bool _castWasMount = false;
    std::string _testCastText;
    float _testCastValue = 0;

    // The radar.
    struct Flash {    // a ring that pulses at a place
        Ref<Box> Rect;
        Ref<Image> Ring;
        Vec2 At;
        float Until = -1;
    };
    struct TaskMark {
        Ref<Box> Rect, Dot, Arrow;
        Ref<Image> Ring;
        size_t Point = SIZE_MAX;    // among the radar's tasks
    };
    void BuildRadar();
    void BuildZoneStrip();
    void AdoptRadarPicture(const Ref<Box>& mask);
    void BuildRadarButtons();
    void BuildTeamFlash(const Ref<Box>& mask, float diameter);
    void BuildTaskFlash(const Ref<Box>& mask);
    void AddTaskMark();
    void LayoutRadarArc();
    std::optional<Vec2> RadarPoint(float dx, float dy, float diameter) const;
    void UpdateTeamFlash();
    void UpdateTaskMarks();
    void UpdateTaskFlash();
    void ShowFlash(const Flash& flash, bool on) const;

    Ref<Box> _mini, _flashMask;
    std::vector<Ref<Box>> _radarBtns;
    float _arcCy = 0, _arcR = 0, _baseSpan = 0, _flashD = 0;
    Flash _flash, _taskFlash;
    Base::Subscription _teamWhither;
    const void* _whitherTeam = nullptr;
    std::vector<RadarTaskPoint> _radarTasks;
    std::vector<TaskMark> _taskMarks;

    // The tracker.
    void BuildTracker();
    void AdoptQuestTrace();
    void BuildPill();
    float TraceHeight();
    bool UpdatePill();
    void MobileTrackerFit(float height);
    void ShiftTracker(float to);
    void MobileTrackerChatSync();

    Ref<Box> _tracker, _questSec, _actSec, _pill;
    Ref<ZelkQuestTrace> _traceComp;
    Ref<Label> _trace, _pillText;
    std::vector<std::pair<Ref<Box>, float>> _stack, _stackWas;    // with their heights
    std::string _traceTxt;                                        // that was measured last, at this width
    float _traceW = -1, _traceWanted = 0, _traceFull = 0;
    float _roomWas = -1;
    float _mTraceContent = 0, _mTraceRoom = 0, _mTraceScroll = 0, _mTraceApplied = 0;

    // The chat.
    void BuildChat();
    void BuildChatLog();
    void BuildChatRow();
    void BuildChannelMenu();
    void BuildChatGfxButton();
    void AdoptChatInput();
    void UpdateChat();
    void HideChannelMenuOnPress();
    void RebuildChatLog(bool whole);
    float ChatTargetAlpha() const;
    void SetChatFade(float alpha);
    void SizeChat();

    Ref<ZelkW5TabBar> _chatTabs;
    Ref<Box> _chatLogBox, _chatRow, _chanMenu, _send;
    std::array<Ref<Box>, 2> _chanOpeners;    // a click on them opens and closes the menu
    Ref<Image> _chatLogBg;
    Ref<Label> _chatText, _chatChannel;
    Ref<Engine::Ui::ScrollView> _chatScroll;
    std::vector<Ref<Image>> _chanMarks;
    Ref<ZelkChatBox> _chatSrcBox;
    int64_t _chatSrc = -1;    // version of the history, and the tab
    int32_t _chatChannelShown = -1;
    float _chatLogH = 0, _chatW = 0, _chatActive = 0, _chatFade = 1;
    bool _chatForceIdle = false;
    int32_t _chatTabShown = -1;
    bool _chatStale = true, _chatWhole = false;    // the label is behind the history; it holds more than is in view

    // Placement.
    void LayoutDesktop();
    void LayoutMobile();
    void PlaceMenu();
    void PlaceMobileMenu();
    void ShowMobileMenu(bool on);

    bool _mMenuOpen = false;
    float _mTop = 0;
};

/// Shows the HUD's tooltip while the pointer is over a control.
class ZelkW5HudTip : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    Ref<ZelkW5Hud> hud;
    std::function<std::string()> text;    // asked each time that the pointer comes

    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;
    void Disable() override;

private:
    bool _over = false;
};

/// On the upper edge of the chat's log: dragging it makes the log higher or lower.
class ZelkW5ChatGrip : public Engine::Component, public Engine::Ui::DragHandler {
public:
    Ref<ZelkW5Hud> hud;

    void Dragged(PointerEvent& e) override;
};

}
