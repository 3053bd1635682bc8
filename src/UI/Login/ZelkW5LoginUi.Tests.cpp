// In the player's place, for tests.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "UI/Login/ZelkW5Character.h"
#include "UI/Login/ZelkW5LoginTexts.h"
#include "UI/W5Kit/ZelkW5Time.h"

namespace Zelk::UI {

void ZelkW5LoginUi::TestLogin(std::string_view user)
{
    _user->SetText(user);
    // Outside a capture the password is emptied, so the press below sends the form with the given
    // name alone.
    if (!ZelkW5Time::Capture)
        _pass->SetText("");
    _ok->Press();
}

void ZelkW5LoginUi::TestDeleteAnswer(bool yes)
{
    if (!DeleteConfirmShown())
        return;
    if (yes)
        OnDeleteYes();
    else
        _delConfirm->SetActive(false);
}

// Goes into the handler that OnNet calls for a DeleteCharResultEvent, so an answer can be tried
// without a server.
void ZelkW5LoginUi::TestDeleteResult(bool ok, int32_t slotOrCode) { OnDeleteResult({.Ok = ok, .SlotOrCode = slotOrCode}); }

void ZelkW5LoginUi::TestDeleteTimeout()
{
    _delPending = true;
    // One second past the limit: with a limit of 10 the request would look 11 seconds old, and so
    // overdue.
    _delSentAt = ZelkW5Time::Now() - ZelkW5LoginTexts::DeleteTimeoutSeconds - 1;
}

void ZelkW5LoginUi::TestDeletePasswordWindow(bool show)
{
    _delPwField->SetText(show ? "12345" : "");
    _delPw->SetActive(show);
    if (show)
        _delPw->MyNode().SetLastSibling();
}

void ZelkW5LoginUi::TestDeleteWhilePending()
{
    // Both values are put back below, so that a real request under way keeps its state and its
    // time.
    const bool pending = std::exchange(_delPending, true);
    const double sentAt = std::exchange(_delSentAt, ZelkW5Time::Now());
    SendDelete({});
    _delPending = pending;
    _delSentAt = sentAt;
}

void ZelkW5LoginUi::TestDeleteNoSlot()
{
    constexpr int32_t behindTheLast = 6;
    const int32_t slot = std::exchange(_delSlot, behindTheLast);
    SendDelete({});
    _delSlot = slot;
}

void ZelkW5LoginUi::TestSetDeletePending(bool on)
{
    _delPending = on;
    _delSentAt = ZelkW5Time::Now();
}

void ZelkW5LoginUi::TestCloseModal()
{
    // The action goes first: TakeDialogKeys takes a box with an action for one that only OK may
    // close.
    _modalAction = {};
    _modal->SetActive(false);
}

void ZelkW5LoginUi::DemoAct() { _char->Act(); }

void ZelkW5LoginUi::DemoHideLoginPanel()
{
    _loginPanel->SetActive(false);
    _cornerExit->SetActive(false);
}

void ZelkW5LoginUi::DemoCreate(std::string_view name, uint8_t profession)
{
    OpenCreate();
    PickClass(profession);
    _newName->SetText(name);
    DoCreate();
}

}
