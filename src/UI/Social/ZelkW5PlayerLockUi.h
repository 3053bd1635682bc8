/*
 * Declares one UI feature that owns two independent boxes, each with its own open state, show and
 * hide calls and opening time. The lock's events and the button clicks enter through public
 * methods, so they can also be called directly. Further accessors expose the widgets' texts and
 * states; those that read labels or buttons need Build to have run, as the references are empty
 * before it.
 */
#pragma once

#include "Features/Social/ZelkPlayerLock.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Stack.h"

namespace Zelk::UI {

/// The box that keeps a locked character's player from the game until he gives the password or quits, and the one that explains
/// the lock.
class ZelkW5PlayerLockUi : public ZelkW5Feature<ZelkW5PlayerLockUi> {
public:
    struct M {
        static constexpr float PkW = 435, InfoW = 308, Pad = 10, TextX = 20, ParaGap = 12;
    };
    static constexpr float RefH = 1080, TextPx = 15;
    // A modal shown over either box is raised to at least ModalOver, 200 above the boxes.
    static constexpr int32_t Sorting = 27500, ModalOver = 27700;
    static constexpr const char* Indent = "    ";

    static Social::ZelkPlayerLock* Lock();
    // The pointer turns into the answer: ready means that a lock feature is running.
    static bool Ready(const ZelkGameUi&) { return Lock(); }
    ZelkW5PlayerLockUi();
    void Build() override;

    bool Open() const;
    void OnPk(bool leave, bool lockMode, uint32_t textId);
    void OnUnlocked();
    void OnModal(const Ref<ZelkW5Modal>& modal);
    void ClickLeft();
    void ClickRight();
    void HidePk();

    bool InfoOpen() const;
    void ShowInfo();
    void HideInfo();

    // Unscaled engine time of the last showing; -1 until the box has been shown once. Hiding does
    // not reset it.
    double OpenedAt = -1, InfoOpenedAt = -1;

    // For tests.
    static inline std::function<bool(std::string_view path)> PathHook;    // true: it has taken "quit" or "charselect"
    // Quits counts confirmed quits, InfoSkipped the requests that came without lock mode.
    int32_t Quits = 0, InfoSkipped = 0;
    bool LockMode() const { return _lockMode; }
    bool Leave() const { return _leave; }
    bool Dimmed() const;
    bool LeftShown() const;
    bool LeftInteractable() const;
    std::string Title() const;
    std::string UpperText() const;
    std::string LowerText() const;
    std::string InfoText() const;
    std::string LeftText() const;
    std::string RightText() const;
    std::string InfoOkText() const;
    Ref<Box> WindowRect() const { return _pk; }
    Ref<Box> InfoRect() const { return _info; }
    Ref<Box> LeftRect() const;
    Ref<Box> RightRect() const;
    void PressLeft();
    void PressRight();
    void PressInfoOk();

    void Update() override;

private:
    void BuildPk();
    void BuildInfo();
    void Lay();

    ZelkW5Follower<Social::ZelkPlayerLock> _k;
    // _dim is a box of its own, not a child of _pk, so the two have to be shown and hidden
    // together.
    Ref<Box> _dim, _pk, _info;
    ZelkW5Stack _pkLines, _infoLines;
    Ref<Label> _pkTitle, _upper, _lower, _infoText;
    Ref<ZelkW5Button> _left, _right, _infoOk;
    // HidePk leaves both as they are, so they describe the last request shown, not whether the box
    // is open.
    bool _lockMode = false, _leave = false;
};

}
