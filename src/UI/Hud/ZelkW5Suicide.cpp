/*
 * Connects the suicide action to the skill bar and puts a question before it. Ensure installs the
 * bar's handlers and starts following the running module. Use then sends a request, the module's
 * ConfirmAsked event leads to Ask, and only a yes there reaches OnOk, which confirms.
 */
#include "UI/Hud/ZelkW5Suicide.h"

#include "Features/Combat/ZelkSuicide.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Running.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI::ZelkW5Suicide {

using Game::ZelkSuicide;
using Skills::ZelkSkillBar;
using ZelkNoticeOut::T;

namespace {

ZelkW5Follower<ZelkSuicide> hooked(Systems::Running<ZelkSuicide>,
                                   [](ZelkSuicide& suicide) { return suicide.ConfirmAsked.Subscribe(&Ask); });

}

std::shared_ptr<Engine::Sprite> Icon() { return Items::ZelkItemDb::IconById(ZelkSuicide::Icon); }
std::string Name() { return T(ZelkSuicide::NameText); }
std::string Tip() { return T(ZelkSuicide::TipText); }

void Ensure()
{
    // Set only while unset, so repeated calls change nothing and a handler already there stays.
    if (!ZelkSkillBar::ActionIcon)
        ZelkSkillBar::ActionIcon = [](int32_t action) { return action == ZelkSuicide::ActionType ? Icon() : nullptr; };
    if (!ZelkSkillBar::UseAction)
        ZelkSkillBar::UseAction = &Use;
    hooked.Now();
}

Base::Refusal Use(int32_t action)
{
    if (action != ZelkSuicide::ActionType)
        return "ölü ifade eylemi";
    // Only a request; the act itself waits for Confirm in OnOk.
    return hooked.Now() ? hooked.Now()->Request() : "modül yok";
}

void Ask(uint32_t, const std::string& text)
{
    Asked++;
    // Toggle would open a closed window, hence the test of Open.
    if (const Ref<ZelkGameUi> ui = ZelkGameUi::Bul(); ui && ui->Skills && ui->Skills->Open())
        ui->Skills->Toggle();
    // Without the windows no question appears, and so nothing is confirmed.
    if (!ZelkW5Windows::Instance)
        return;
    ZelkW5Modal::Show(ZelkW5Windows::Instance->Scaled,
                      ZelkW5Modal::YesOrNo(Game::ZelkTexts::Format(text), ZelkW5Modal::OrCancel("W5.ASK.CONTINUE"), &OnOk));
}

void OnOk()
{
    ZelkW5Esc::CloseWindows();
    // The module is looked up again, as it may have gone while the question stood open. Refused
    // confirmations are not counted.
    if (hooked.Now() && !ZelkNotice::Tell("intihar", hooked.Now()->Confirm()))
        Confirmed++;
}

}
