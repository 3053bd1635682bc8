// One screen takes the place of another: through black, and its pieces slide in.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Base/Guard.h"
#include "Engine/Core/RunningRoutine.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Login/ZelkW5Character.h"
#include "UI/Login/ZelkW5Overlay.h"
#include "UI/W5Fx/ZelkW5Fx.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Motion.h"

namespace Zelk::UI {

namespace {

constexpr float CurtainIn = 0.28f, CurtainOut = 0.45f;
constexpr float SlideSeconds = 0.35f;
constexpr float CreateMaskTop = 170;    // the heading stays free

}

// A wish that comes during a fade is dropped, not queued, so the caller must ask again. The fade
// is used only between two real screens of an active object, otherwise the change is immediate.
void ZelkW5LoginUi::SwitchTo(Screen wanted)
{
    if (wanted == _current)
        return;
    if (_current == Screen::None || wanted == Screen::None || !Active())
        Show(wanted);
    else if (!_dipping)
        Run(DipTo(wanted, {}));
}

void ZelkW5LoginUi::Show(Screen s)
{
    // _current changes first because SetVisible below reads it. Show may also be called with the
    // screen that is already up: it is entered again, but gets no curtain and no entrances.
    const Screen old = std::exchange(_current, s);
    if (s != old) {
        _msgUntil = 0;
        _msg->Box().SetActive(false);
    }
    // With no screen the canvas stays on as long as the loading picture needs it.
    SetVisible(s != Screen::None || LoadingShown());
    _login->SetActive(s == Screen::Login);
    _select->SetActive(s == Screen::Select);
    _create->SetActive(s == Screen::Create);
    PlaceStage(s);
    if (s != Screen::None)
        Enter(s);
    if (s == old || !Active())
        return;
    // Coming from None there is no curtain to lift. The routine is kept so that DipTo can stop it.
    if (s != Screen::None && old != Screen::None)
        _rising = Run(Curtain());
    if (std::vector<Entrance>* entrances = EntrancesOf(s))
        for (Entrance& entrance : *entrances) {
            Play(entrance, entrance.From, SlideSeconds, entrance.Delay);
            entrance.Dissolve = Run(ZelkW5Fx::DissolveIn(entrance.What, entrance.Delay));
        }
}

void ZelkW5LoginUi::PlaceStage(Screen s)
{
    const bool isCreate = s == Screen::Create;
    _stage->SetActive(isCreate || s == Screen::Select);
    if (s == Screen::Select)
        _stage->SetPosition({-270, 175});
    else if (isCreate)
        _stage->SetPosition({50, 0});
    const bool isCut = isCreate && !ZelkW5Mobil::On();    // phones are so low that the figure would lose its head
    _charMask->SetInsets({.Top = isCut ? CreateMaskTop : 0});
    _charMask->SetEnabled(isCut);
    ZelkW5Character::StageScale = s == Screen::Select ? 270 : 330;
    _char->Refit();
}

void ZelkW5LoginUi::Enter(Screen s)
{
    if (!_embers->Playing())
        _embers->Play();
    if (s == Screen::Login) {
        _logo->Play();
        // The still logo stands in when the film is missing. UpdateStage goes on matching the two
        // afterwards.
        _logoImg->SetEnabled(!_logo->Available());
        if (_gate != Net::ZelkLoginGate::LauncherOnly)
            FocusForm();
    } else if (s == Screen::Select) {
        RefreshCharacters();
    } else if (s == Screen::Create) {
        _heading->Play();
        const bool isFilm = _heading->Available() && ZelkUiText::Language() == "tr";    // it shows Turkish words
        // The written heading shows whenever the film does not, so there is one of them and not
        // both.
        if (!isFilm)
            _heading->Stop();
        _headingText->Box().SetActive(!isFilm);
        _newName->SetText(_testName);
        FocusForm();
        RefreshCreateButton();
    }
}

// The pointer leads to the member list itself, so that Play can keep the running slide in the
// entrance. None has no list, and Show then skips the entrances.
std::vector<ZelkW5LoginUi::Entrance>* ZelkW5LoginUi::EntrancesOf(Screen s)
{
    return s == Screen::Login    ? &_enterLogin
           : s == Screen::Select ? &_enterSelect
           : s == Screen::Create ? &_enterCreate
                                 : nullptr;
}

/// An entrance under way ends first, so that nothing takes a place on the way for its home.
void ZelkW5LoginUi::Play(Entrance& entrance, Vec2 from, float seconds, float delay)
{
    if (entrance.Slide)
        entrance.Slide->Stop();
    entrance.Slide = Run(ZelkW5Motion::SlideIn(entrance.What, from, seconds, delay));
}

// atBlack runs before the new screen is shown, under the curtain if there is a fade. If s is
// already up or another fade is running, the call is dropped and atBlack does not run at all.
void ZelkW5LoginUi::GoTo(Screen s, Action atBlack)
{
    if (s == _current)
        return;
    if (Active() && s != Screen::None && _current != Screen::None) {
        if (!_dipping)
            Run(DipTo(s, std::move(atBlack)));
        return;
    }
    if (atBlack)
        atBlack();
    Show(s);
}

Engine::Routine ZelkW5LoginUi::DipTo(Screen s, Action atBlack)
{
    {
        // The destructor clears _dipping even if an exception leaves the block or the coroutine is
        // destroyed while it waits. A flag left set would make SwitchTo and GoTo drop every later
        // fade.
        struct Dip {
            bool& Under;
            ~Dip() { Under = false; }
        } dip{_dipping};
        _dipping = true;
        // A curtain still rising from the last change would set the same alpha as this one.
        if (_rising)
            _rising->Stop();
        co_await ZelkW5Motion::Tween(CurtainIn, [this](float t) { ShowCurtain(ZelkW5Motion::Smooth(t)); });
        // One more frame, so that full black is on the screen before atBlack does its work.
        co_await Engine::NextFrame();
        if (atBlack)
            Base::Guard::Run("ZelkW5LoginUi.DipTo", atBlack);
    }
    // atBlack may already have brought up s itself. Then only the curtain has to lift, as Show
    // would enter the screen a second time.
    if (_current == s)
        _rising = Run(Curtain());
    else
        Show(s);
    // The curtain hid the change, so a background fade is ended here. At 1 UpdateStage no longer
    // goes on with it.
    _bgFadeT = 1;
    _bg->SetColor({});
    _bgOld->SetEnabled(false);
}

Engine::Routine ZelkW5LoginUi::Curtain()
{
    // The squared t lifts the black slowly at first: at t = 0.5 the alpha is still 0.75.
    co_await ZelkW5Motion::Tween(CurtainOut, [this](float t) { ShowCurtain(1 - t * t); });
    _curtain->Box().SetActive(false);
}

void ZelkW5LoginUi::ShowCurtain(float alpha)
{
    // Made on first use, then moved to the end of its siblings on each call, so that it is drawn
    // over the screens.
    if (!_curtain)
        _curtain = LoginKit::Img(LoginKit::Full("Perde", _root), Color{0, 0, 0, 1});
    _curtain->MyNode().SetLastSibling();
    _curtain->Box().SetActive(true);
    _curtain->SetAlpha(alpha);
}

bool ZelkW5LoginUi::Visible() const { return _root->Canvas()->Enabled(); }

void ZelkW5LoginUi::SetVisible(bool on)
{
    const Ref<Canvas> canvas = _root->Find<Canvas>();
    // Only the step from shown to hidden stops the embers. Enter starts them again.
    if (!on && canvas->Enabled())
        _embers->Stop();
    canvas->SetEnabled(on);
    // A canvas that is on only for the loading picture takes the pointer just when that picture
    // blocks it.
    canvas->SetCatchesPointer(on && (_current != Screen::None || _loadCg->BlocksPointer()));
}

}
