/*
 * Runs the panel that looks a person up by name and the panel that answers incoming requests. A
 * search is sent by ClickSearch and answered later through OnLookupResult; ClickSend then works on
 * the result that is shown. Requests appear one at a time: _req holds the one on show, and while
 * it is set others wait in the module's Requests. Answering, or the loss of that request noticed
 * in Update, leads to ShowNextRequest, which takes the first that waits or leaves the panel
 * hidden.
 */
#include "UI/Social/ZelkW5FriendUi.h"

#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Social/Comrades.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using Social::ZelkFriends;

// ---- searching

bool ZelkW5FriendUi::LookupShown() const { return _lookup->MyNode().ActiveSelf(); }
void ZelkW5FriendUi::HideLookup() { _lookup->SetActive(false); }

void ZelkW5FriendUi::ToggleLookup()
{
    if (!PressEscLookup())
        ShowLookup();
}

bool ZelkW5FriendUi::PressEscLookup()
{
    const bool shown = LookupShown();
    HideLookup();
    return shown;
}

void ZelkW5FriendUi::ShowLookup()
{
    LookupOpenedAt = Engine::Time::Unscaled();
    _lookup->SetActive(true);
    _lookup->MyNode().SetLastSibling();
    _apply->MyNode().SetLastSibling();    // a request that waits stays in sight
    const auto corners = WindowRect()->WorldCorners();
    const Vec3 left = Scaled->MyNode().ToLocal(corners[0]), right = Scaled->MyNode().ToLocal(corners[3]);
    // The panel is 420 wide. With the frame's right edge at 600 and the area ending at 960 it
    // would reach 1020, so it goes to the left of the frame instead.
    const bool fitsRight = right.X + M::Lookup.X <= Scaled->Area().X + Scaled->Width();
    _lookup->SetPosition({fitsRight ? right.X : left.X - M::Lookup.X, left.Y});
    if (ZelkW5Mobil::On())    // there may be no room on either side
        ZelkW5Mobil::KeepInside(_lookup, Scaled->Area(), ZelkW5Mobil::PanelRoom(Scaled->Area()));
    else {
        ZelkW5WindowDrag::KeepInside(_lookup);
        _lkName->Activate();    // a finger would raise the keyboard over it
    }
}

void ZelkW5FriendUi::ClickSearch()
{
    // The old result goes before the new search is sent, so it is not taken for the answer while
    // that is on its way.
    ClearResult();
    if (!F())
        return;
    Call("Lookup " + _lkName->Text());
    F()->Lookup(_lkName->Text());
}

void ZelkW5FriendUi::ClearResult()
{
    for (const Ref<Label>& label : {_lkNameLbl, _lkPro, _lkLevel})
        label->SetText("");
    _lkIcon->SetSprite(nullptr);
    _lkIcon->SetEnabled(false);
}

void ZelkW5FriendUi::OnLookupResult()
{
    if (!F() || !F()->LookupFound)
        return;
    const auto shown = [](const std::string& text) { return ZelkW5Wording::Stretch(Game::ZelkTexts::Format(text), TextStretch); };
    _lkNameLbl->SetText(F()->LookupName);    // the field may hold another name by now
    _lkPro->SetText(shown(ZelkFriends::LookupProfessionText(F()->LookupProfession)));
    _lkLevel->SetText(shown(ZelkFriends::LookupLevelText(F()->LookupLevel)));
    _lkIcon->SetSprite(Comrades::Portrait(F()->LookupProfession));
    // A profession without a portrait leaves the icon switched off.
    _lkIcon->SetEnabled(bool(_lkIcon->Sprite()));
}

void ZelkW5FriendUi::ClickSend()
{
    if (!F() || !F()->LookupFound)
        return;
    Call("SendLookupRequest");
    // Sends the name of the result and not that of the field, which may have been edited since the
    // search.
    F()->SendLookupRequest(_lkNameLbl->Text());
}

std::string ZelkW5FriendUi::LookupView() const
{
    return Base::Join(
        {_lkNameLbl->ShownText(), _lkPro->ShownText(), _lkLevel->ShownText(), _lkIcon->Sprite() ? _lkIcon->Sprite()->Name : ""},
        "|");
}

// ---- requests of others

bool ZelkW5FriendUi::RequestShown() const { return _apply->MyNode().ActiveSelf(); }
std::string ZelkW5FriendUi::RequestText() const { return RequestShown() ? ZelkW5Pieces::TextOf(_applyText) : ""; }

void ZelkW5FriendUi::OnRequest(const FriendInfo& request)
{
    if (!_req)
        ShowRequest(request);
}

void ZelkW5FriendUi::ShowRequest(const FriendInfo& request)
{
    // A copy, since the reference may point into F()->Requests, which can change while the panel
    // stands.
    _req = request;
    _applyText->SetText(ZelkW5Wording::Stretch(ZelkFriends::RequestText(request.Name), TextStretch));
    _apply->SetActive(true);
    _apply->MyNode().SetLastSibling();
    ZelkW5Front::RaiseFeature(&MyNode());
    const Ref<Box> bar = HudPlaces::Instance ? HudPlaces::Instance->BarRect() : nullptr;
    // Without a visible bar, a spot 100 above the bottom edge stands in for its top: with the edge
    // at -540 the panel goes to -540 + 100 + 240 = -200.
    const float barTop =
        bar && bar->MyNode().Active() ? Scaled->MyNode().ToLocal(bar->WorldCorners()[1]).Y : Scaled->Area().Y + 100;
    _apply->SetPosition({0, barTop + M::ApplyAbove});
}

void ZelkW5FriendUi::AnswerRequest(bool accept, bool mutual)
{
    if (_req && F()) {
        // In the record mutual counts only together with accept.
        Call(!accept ? "Answer(0)" : mutual ? "Answer(3)" : "Answer(1)");
        ZelkNotice::Tell(FriendLog, F()->Answer(*_req, accept, mutual, Protocol::Game::FriendListType::Friend));
    }
    // Goes on even after a refusal. A request that is still first in Requests is then shown again.
    ShowNextRequest();
}

void ZelkW5FriendUi::ShowNextRequest()
{
    _req.reset();
    _apply->SetActive(false);
    if (F() && !F()->Requests.empty())
        ShowRequest(F()->Requests.front());
}

}
