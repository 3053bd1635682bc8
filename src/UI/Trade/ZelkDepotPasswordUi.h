#pragma once

#include "Features/Trade/ZelkDepot.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// Where the depot's password is typed. It stands in the field only until the depot module has it.
class ZelkDepotPasswordUi : public ZelkLegacyWindow {
public:
    enum class Mode { Enter, Set, Clear };

    ZelkDepotPasswordUi();
    static Ref<ZelkDepotPasswordUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);

    Mode Current = Mode::Enter;    // a skin reads it when it is shown
    std::string LastResult;

    void Show(Mode mode);
    void ShowForLock();
    void Type(std::string_view text);
    void Confirm();
    void Cancel();
    void ShowWin(bool on) override;
    void Update() override;

private:
    void OnVerified(bool ok);
    void Complain(std::string_view text);

    ZelkW5Follower<Economy::ZelkDepot> _depot;
    Ref<Label> _hint;
    Ref<InputField> _field;
};

}
