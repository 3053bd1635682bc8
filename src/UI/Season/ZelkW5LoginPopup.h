/*
 * Declares the login popup as a component on its own window, polled through Update. Callers use
 * Build once and then Open and Hide; the handlers and the filling stay private.
 */
#pragma once

#include "UI/Season/TalvorPieces.h"
#include "UI/Season/ZelkW5DayCell.h"
#include "UI/W5Kit/ZelkW5Signature.h"

namespace Zelk::Talvor {
class ZelkTalvorTasks;
}

namespace Zelk::UI {

class ZelkW5TalvorUi;

/// A small window with the week of the login calendar around today.
class ZelkW5LoginPopup : public Engine::Component {
public:
    // The outer size; the content is laid out 32 narrower.
    static constexpr Vec2 Size{720, 420};

    static Ref<ZelkW5LoginPopup> Build(const Ref<ZelkW5Windows>& host, const Ref<ZelkW5TalvorUi>& u);    // closed

    void Open();
    void Hide();    // at once
    bool IsShown() const;
    void Refresh();
    void Update() override { Refresh(); }

    Ref<ZelkW5Window> Win;
    std::array<Ref<ZelkW5DayCell>, 7> Strip;

    // For tests.
    bool ClaimOn() const { return TalvorPieces::IsUsable(_claim); }
    std::string ResultText() const { return TalvorPieces::TextOf(_result); }
    std::string Caption() const { return TalvorPieces::TextOf(_caption); }
    void ClickClaim() const { TalvorPieces::PressButton(_claim); }
    void ClickOpen() const { TalvorPieces::PressButton(_open); }

private:
    void BuildBackdrop();
    void BuildBody();
    Talvor::ZelkTalvorTasks* Tasks() const;
    void OnDay(int32_t day);
    void OnClaim();
    void OnOpen();
    void Fill(const Talvor::ZelkTalvorTasks& m);

    // May be null: then there are no tasks, so nothing is filled or claimed.
    Ref<ZelkW5TalvorUi> _u;
    Ref<Label> _sub, _caption, _result;
    Ref<ZelkW5Button> _claim, _open;
    ZelkW5RewardCell::Three _rewards;
    // The tasks object, its change count and the turning flag as last drawn. The pointer is for
    // comparing and isn't followed.
    ZelkW5Signature<const void*, int32_t, bool> _sig;
};

}
