#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Engine/Core/Routine.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

class ZelkJoystick;
class HudPlaces;

/// What fingers have in place of keys and mouse: a stick, a pad of skills, and buttons for the chat and the menu.
class ZelkMobileHud : public Engine::Component {
public:
    static constexpr float StepMeters = 3, StepInterval = 0.25f, CaptionSize = 16, ClearGap = 8;
    static constexpr size_t ArcCount = 5;

    // ZelkMobileHud.Layout.cpp
    static bool Wanted();    // on phones, and with "-zelkMobile"
    static Ref<ZelkMobileHud> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);    // unset unless it is wanted
    static std::shared_ptr<Sprite> Art(std::string_view name);
    static Color Gold();

    Ref<ZelkJoystick> Stick;
    Ref<Box> ChatButton, MenuButton;

    // ZelkMobileHud.cpp
    void Attack();    // the target, else the nearest monster
    void Jump();
    int32_t MovesSent = 0;
    std::string LastAttack;    // whom
    std::vector<Ref<Box>> HitPanels() const;

    /// Moves a panel that hangs at the right end of its parent to the left, until it is clear of the pad.
    static void KeepClear(const Ref<Box>& panel, float fromRight);
    static float ClearRight(float right, float w, float y0, float y1, std::span<const Engine::Rect> obstacles, float gap);

    /// Where the lower right corner of a blinking sign stands, in the world: beside the menu's button. None without a stick.
    static std::optional<Vec3> SignCorner();

    static Engine::Routine Capture(std::string name);    // what the screen shows, as a file in the folder "m2tur"

    // A tour of all windows with pictures, which the self-tests bring along
    static inline void (*Shown)(ZelkMobileHud&) = nullptr;    // called when it is in the world for the first time
    static bool TourWanted();                                 // "-zelkM2Tur"
    Engine::Routine Tour();
    static inline bool TurKesildi = false;    // the line broke while a map was entered: the tour ends

    void Update() override;

private:
    struct Slot {
        Ref<Box> rt, cd;
        Ref<Image> icon;
        Ref<Label> cap, seconds;
        int32_t bar = -1;    // its entry of the skill bar
    };

    void BuildPad();
    Ref<Label> Round(const Ref<Box>& button, std::string_view art, std::string_view caption, std::function<void()> action);
    Slot SkillButton(std::string_view name, Vec2 center, float size, std::string_view caption, std::function<void()> action);
    void Disc(const Ref<Box>& button);
    Ref<Label> Caption(const Ref<Box>& button, std::string_view text, float size);
    static void SetCaption(const Ref<Label>& caption, std::string_view text);
    void Dress();

    void ApplySafeArea();
    void MobileTick();
    void LayoutDesktopPanels();
    void MakeRoomForChat(HudPlaces& hud) const;
    void MakeRoomForTracker(const HudPlaces& hud) const;
    void MakeRoomForBar(const HudPlaces& hud) const;
    void MakeRoomForRadar(const HudPlaces& hud) const;
    void MakeRoomForTeam(const HudPlaces& hud) const;
    void Throw(int32_t bar, Vec2 screen);    // a skill for the ground, to where a finger has drawn it
    bool SeeksEnemy() const;
    void PaintPad();
    void Paint(const Slot& slot) const;
    void WalkStep();

    Ref<ZelkGameClient> _client;
    Ref<Box> _safe, _skillRoot, _jumpBtn;
    Slot _attack;
    std::vector<Slot> _arc;
    std::vector<Ref<Label>> _captions;
    std::vector<Ref<Image>> _glows;
    bool _kitFont = false, _ordered = false, _laidOut = false;    // done once each
    Engine::Rect _safeFrac;
    double _nextPad = 0, _nextStep = 0;
};

}
