/*
 * Puts the login screens together once and then keeps them in step with the game client. Build
 * creates the canvas, has the parts built one after another and subscribes OnNet to the client's
 * events. From then on Update does the work of each frame: it reads the client's phase, has
 * WantedScreen turn it into a screen, deals with failures and lost lines, and then takes the keys.
 * OnNet partly just leaves notes, such as _thrownOut or _charListSeen, which the next frames act
 * upon. The order inside Update matters, since the keys depend on whether a box was open at the
 * end of the frame before.
 */
#include "UI/Login/ZelkW5LoginUi.h"

#include "Base/Bytes.h"
#include "Base/Log.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Font.h"
#include "Game/Client/DamagedMap.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Icerik/ZelkIcerik.h"
#include "Game/Map/ZelkSceneMaps.h"
#include "Game/Modules/ZelkScreenMsgs.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Login/ZelkLoginScreens.h"
#include "UI/Login/ZelkW5DownloadPanel.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Letters.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5UiPost.h"

namespace Zelk::UI {

using Engine::Key;
using Engine::Input::KeyDown;
using Net::ZelkLoginGate;

// ---- building

Ref<ZelkW5LoginUi> ZelkW5LoginUi::Build(const Ref<ZelkGameClient>& client, const Ref<Canvas>& gameCanvas)
{
    EnsureTexts(client);
    const auto& kit = ZelkW5Kit::Load();
    // The caller gets an unset reference here and must have other screens ready. Nothing has been
    // created or subscribed up to this point.
    if (!kit || !kit->buttonYellow || !kit->windowBackground) {
        Base::Log::Warning("[W5] kit varlığı yok → eski giriş ekranı");
        return {};
    }
    const Ref<Canvas> canvas = Canvas::Create("W5Giris");
    const Ref<ZelkW5LoginUi> ui = canvas->MyNode().Add<ZelkW5LoginUi>();
    ui->_client = client;
    ui->_root = &canvas->Box();
    ui->BuildCanvas(gameCanvas);
    if (client) {
        client->debugGui = false;
        client->NetEventSeen.Subscribe<&ZelkW5LoginUi::OnNet>(ui.Get());
    }
    ui->FitScale();
    ui->BuildCommon();
    ui->BuildLogin();
    ui->BuildSelect();
    ui->BuildCreate();
    ui->BuildLoading();
    ui->BuildDelete();
    ui->BuildModal();
    ui->_core = canvas->MyNode().Add<ZelkW5CoreContent>();
    ui->_core->Enter.Subscribe<&ZelkW5LoginUi::DoBegin>(ui.Get());
    ui->_download = canvas->MyNode().Add<ZelkW5DownloadPanel>();
    ui->_download->Serve(ui->_core, ui->_begin, ui->_plate);
    ZelkW5CoreContent::SahteIndirme = ZelkW5CoreContent::SahteArg();
    if (Game::ZelkMobileMode::On())
        ui->MobileLayout();

    // Must stand before MobileTestFill, which acts only for the mobile gate, and before the choice
    // below. Until now _gate holds its default, Developer.
    ui->_gate = Net::ZelkLoginPolicy::Current();
    Base::Log::Info("[W5] {0}", Net::ZelkLoginPolicy::CurrentDescription());
    ui->MobileTestFill();
    ui->Show(Screen::Login);
    if (ui->_gate == ZelkLoginGate::LauncherOnly) {
        ui->ShowLauncherOnly();
    } else if (LaunchMode()) {
        // The form gives way to a message; the login itself starts later, from Update, when the
        // phase is Idle and CanLaunch agrees.
        ui->_loginPanel->SetActive(false);
        ui->_launchMsg->SetActive(true);
    }
    ZelkLoginScreens::Active = ui;
    return ui;
}

void ZelkW5LoginUi::BuildCanvas(const Ref<Canvas>& gameCanvas)
{
    constexpr int aboveGame = 30;
    constexpr float behindNear = 0.02f, beforeGame = 0.05f;
    const Ref<Canvas> canvas = _root->Canvas();
    canvas->SetSortingOrder(aboveGame);
    if (gameCanvas)    // a higher layer would lie above it, whatever the order
        canvas->SetSortingLayer(gameCanvas->SortingLayer());
    if (const Ref<Engine::Camera> camera = gameCanvas ? gameCanvas->Camera() : nullptr) {
        // A little nearer to the camera than the game's canvas, but never in front of the near
        // plane, where it would be cut off. With Near 0.3 and a distance of 10 it lies at 9.95;
        // with a distance of 0.3 it lies at 0.32 instead of 0.25.
        canvas->SetCamera(camera, std::max(camera->Near + behindNear, gameCanvas->PlaneDistance() - beforeGame));
        // Replaces the fixed order from above by one relative to the game's canvas: 5 there gives
        // 35 here.
        canvas->SetSortingOrder(gameCanvas->SortingOrder() + aboveGame);
        ZelkW5UiPost::Register(canvas);
    }
    Engine::Ui::EventSystem::Ensure();
    if (const auto& title = LoginKit::Kit().title)
        Engine::Ui::Font::Register(title->Name(), title);
}

/// As many units as the smallest text needs to be read, on any screen.
void ZelkW5LoginUi::FitScale()
{
    const Ref<Canvas> canvas = _root->Canvas();
    const float own = canvas->PixelRect().Height;
    // A canvas that has no size yet is measured by the screen. If that gives nothing either, the
    // scale stays, as a height of 0 would make a useless reference size. Update tries again in the
    // next frame.
    const float px = own > 1 ? own : float(Engine::Screen::Height());
    if (px <= 1)
        return;
    const float onPhones = px / ZelkW5Scale::RefH() * Game::ZelkMobileMode::LoginMul();
    const float perUnit = ZelkW5Mobil::On() ? onPhones : std::max(onPhones, ZelkW5Scale::PxPerRef(px));
    // The height in units, rounded to hundredths: 1080 pixels at 1.5 pixels per unit give 720, and
    // 1000 give 666.67. A larger perUnit means fewer units and so larger letters.
    canvas->SetReferenceSize({1920, std::nearbyint(px / perUnit * 100) / 100});
    if (ZelkW5Mobil::On())
        ZelkW5Letters::Keep(_root, px / perUnit * ZelkW5Letters::Smallest);
    PlaceNameInput();
    FitStage();
}

// ---- every frame

ZelkW5LoginUi::Screen ZelkW5LoginUi::WantedScreen(NetPhase phase, Screen current, bool launchMode, bool charListSeen,
                                                  bool& launchCreateDone, int32_t characters)
{
    // The phase decides alone, except in the choice of a character, where creation may stay open.
    // Phases that aren't named here keep the current screen.
    switch (phase) {
    case NetPhase::Idle:
    case NetPhase::Closed:
    case NetPhase::Failed: return Screen::Login;
    case NetPhase::EnteringGame:
    case NetPhase::LoadingScene:
    case NetPhase::InWorld: return Screen::None;
    case NetPhase::CharSelect: break;
    default: return current;
    }
    // Someone who came by a launch and has no character is taken to creation, but only once: the
    // flag is the caller's and stays set, so after Escape the next call answers Select. Without
    // charListSeen, a list that hasn't arrived would look like an empty one.
    if (launchMode && charListSeen && characters == 0 && !launchCreateDone) {
        launchCreateDone = true;
        return Screen::Create;
    }
    return current == Screen::Create ? Screen::Create : Screen::Select;
}

void ZelkW5LoginUi::Update()
{
    FitScale();
    UpdateStage();
    if (!_client)
        return;
    FollowContent();
    // Read once, so that the steps below that take it judge by the same phase, even if one of them
    // changes the client's.
    const NetPhase phase = _client->Phase;
    if (LaunchMode() && phase == NetPhase::Idle && !_launchTried && CanLaunch() && _gate != ZelkLoginGate::LauncherOnly)
        StartLaunch();
    const Screen wanted =
        WantedScreen(phase, _current, LaunchMode(), _charListSeen, _launchCreateDone, int32_t(_client->Characters.size()));
    FollowPhase(phase);
    SwitchTo(wanted);
    UpdateLoading();
    SetVisible(_current != Screen::None || LoadingShown());
    if (KeyLaunch() || _gate == ZelkLoginGate::LauncherOnly)
        UpdateLaunchProbe();
    if (_dialogClosed)    // a frame later, so that its key doesn't send the form again
        FocusForm();
    TakeKeys();
    UpdateDelete();
    TakeDialogKeys();
    EndBusy(phase);
    UpdateMessage();
    SyncPreview();
    // True for just the frame after a box has closed. exchange gives the old value and stores the
    // new one before the right side is read: open before and closed now gives true, and one frame
    // later false.
    _dialogClosed = std::exchange(_dialogWasOpen, DialogOpen()) && !_dialogWasOpen;
    if (_current == Screen::None && !LoadingShown())
        Engine::Rest();
}

void ZelkW5LoginUi::FollowContent()
{
    const Net::CharSlot* const character = _selectedSlot >= 0 ? Character(_selectedSlot) : nullptr;
    const bool isSelect = _current == Screen::Select;
    // Without a character in the chosen slot the scenario is -1.
    _core->Follow(_selectedSlot, character ? character->Info.Scenario : -1, _client->clientRoot);
    _core->CekirdekTick(isSelect && !_client->Characters.empty());
    if (Engine::Application::IsMobile() || ZelkW5CoreContent::SahteIndirme >= 0)
        _download->IndirmePaneli(isSelect);
}

void ZelkW5LoginUi::FollowPhase(NetPhase phase)
{
    constexpr float longest = 10;
    if (phase == NetPhase::CharSelect && _launching)
        EndLaunch(false);
    // While a new login still sees the Closed or Failed of the old connection, that phase must not
    // be reported as its own failure. OnNet ends this grace with the next phase event; without one
    // it ends here after 10 seconds, and the failure is handled after all.
    if (_oldPhaseSince && Engine::Time::Real() - *_oldPhaseSince > longest) {
        Base::Log::Warning("[W5] yeniden giriş: 10 sn'de yeni faz gelmedi ({0})",
                           phase == NetPhase::Closed ? "Closed" : "Failed");
        _oldPhaseSince.reset();
    }
    FollowMapEntering(phase);
    FollowLaunchEnd(phase);
}

void ZelkW5LoginUi::FollowMapEntering(NetPhase phase)
{
    constexpr int32_t none = -1, notKnownYet = -2;
    if (phase == NetPhase::EnteringGame) {
        // Only the first frame of entering takes the chosen map. It leaves -2 behind, so the
        // following frames find that value and keep the name.
        if (std::exchange(_girisSahne, notKnownYet) != notKnownYet)
            _girisHarita = _core->SeciliHarita();
        if (_girisHarita.empty())
            _girisHarita = Icerik::ZelkIcerik::CekirdekHaritalar.front();
        return;
    }
    // The phase stays Failed over many frames; remembering its detail keeps the same failure from
    // being shown again in each of them.
    if (phase == NetPhase::Failed && _client->PhaseDetail != _lastFail && !_oldPhaseSince) {
        _lastFail = _client->PhaseDetail;
        if (_client->PhaseFail == NetFail::Other && _client->PhaseCode == Game::DamagedMapCode)
            ShowMapDamaged();
        else if (KeyLaunch() && _client->PhaseFail == NetFail::Other)
            LoseLine();
        else
            ShowNetFail(_client->PhaseFail, _client->PhaseCode, _client->PhaseDetail);
    }
    // The scene tells more exactly than the choice which map is entered. As it is at least 0 here,
    // it always differs from the -1 and -2 of _girisSahne, so the first one known is taken.
    if (_client->MapEntering() && _client->SceneId >= 0 && _client->SceneId != _girisSahne) {
        _girisSahne = _client->SceneId;
        _girisHarita = Game::ZelkSceneMaps::MapFor(_girisSahne, _client->clientRoot).Map.value_or(_client->MapName);
    } else if (phase == NetPhase::InWorld && _client->MapLoaded) {
        // Once the map stands, a break is no longer one on the way into it: LoseLine finds the
        // name empty and takes its other branch.
        _girisHarita.clear();
        _girisSahne = none;
    }
}

/// A connection that a launcher, or the form, has started ends the program with it.
void ZelkW5LoginUi::FollowLaunchEnd(NetPhase phase)
{
    if (_oldPhaseSince)
        return;
    switch (LaunchCloseFor(KeyLaunch(), _launchTried, phase, _launchFailShown, _client->ClosedByPlayer)) {
    case LaunchClose::None: break;
    case LaunchClose::QuitSilently:
        // Handed to LaunchCloseFor as already shown, should another frame run before the program
        // ends.
        _launchFailShown = true;
        Base::Wipe(_mobilPw);
        Base::Log::Info("[W5] oyuncu çıkışı: uyarısız kapanış");
        ZelkW5SystemMenuUi::QuitImmediately(0);
        break;
    case LaunchClose::LostModal: LoseLine(); break;
    }
}

void ZelkW5LoginUi::LoseLine()
{
    // Another login is offered only if the line broke on the way into a map and the server gave no
    // reason for throwing the player out. Else the launch ends as failed.
    if (_gate == ZelkLoginGate::Mobile && !_girisHarita.empty() && _thrownOut.empty())
        MobilHaritaKopmasi(_girisHarita);
    else
        ShowLaunchFail(NetFail::Other, 0);
}

void ZelkW5LoginUi::EndBusy(NetPhase phase)
{
    const bool isOver = phase == NetPhase::Closed || phase == NetPhase::Failed;
    const bool isIn = phase == NetPhase::CharSelect || phase == NetPhase::EnteringGame || phase == NetPhase::InWorld;
    // The form is freed in two cases: the connection is over and the phase is no longer the old
    // one's, or the player is in and the login screen has gone. While the service is still being
    // asked it stays locked, since the client's phase says nothing about that.
    if (_connecting && !_mobileBusy && (isOver ? !_oldPhaseSince : isIn && _current != Screen::Login)) {
        if (isIn)
            _msgUntil = 0;
        _connecting = false;
        SetLoginBusy(false);
    }
    if (!isOver && phase != NetPhase::Idle)
        return;
    // No answer can come any more on a connection that is over, so requests still marked as sent
    // are released, and with them the create button.
    _enterSent = false;
    if (std::exchange(_createSent, false))
        SetCreateBusy(false);
}

// ---- keys

namespace {

bool ReturnDown() { return KeyDown(Key::Return) || KeyDown(Key::PadEnter); }

}

void ZelkW5LoginUi::TakeKeys()
{
    // The last frame counts too: the key that has just closed a box would otherwise also enter the
    // game or leave creation.
    const bool isFree = !DialogOpen() && !_dialogWasOpen;
    if (_current == Screen::Login && isFree && _gate != ZelkLoginGate::LauncherOnly && KeyDown(Key::Tab)) {
        (_user->IsFocused() ? _pass : _user)->Activate();
    } else if (_current == Screen::Select) {
        // Besides a changed number, the -1 that OnNet sets leads here, so a new list of the same
        // length is drawn as well.
        if (_charsShown != int32_t(_client->Characters.size()))
            RefreshCharacters();
        if (KeyDown(Key::Delete) && DeleteKeyAllowed())
            AskDelete();
        if (isFree && ReturnDown())
            DoBegin();
        if ((KeyDown(Key::Left) || KeyDown(Key::Up)) && !SelectionLocked())
            Cycle(-1);
        if ((KeyDown(Key::Right) || KeyDown(Key::Down)) && !SelectionLocked())
            Cycle(1);
    } else if (_current == Screen::Create && isFree && KeyDown(Key::Escape)) {
        GoTo(Screen::Select);
    }
}

void ZelkW5LoginUi::FocusForm()
{
    if (DialogOpen() || ZelkMobileHud::Wanted())    // there it would open the keyboard
        return;
    // With a name already there, the player goes on at the password.
    if (_current == Screen::Login && _loginPanel->MyNode().Active())
        (_user->Text().empty() ? _user : _pass)->Activate();
    else if (_current == Screen::Create)
        _newName->Activate();
}

/// Only for a box that the player has seen already.
void ZelkW5LoginUi::TakeDialogKeys()
{
    if (!_dialogWasOpen || _modalFrame == Engine::Time::Frame())    // the key that asked must not close the answer
        return;
    const bool escape = KeyDown(Key::Escape);
    // Such a box asks for a decision, so Escape does nothing and Return presses its button, which
    // runs the action.
    if (ModalShown() && _modalAction) {
        if (ReturnDown())
            _modalYes->Press();
    } else if (ModalShown()) {
        if (escape || KeyDown(Key::Return))
            _modal->SetActive(false);
    } else if (escape) {
        (DeleteConfirmShown() ? _delConfirm : _delPw)->SetActive(false);
    }
}

bool ZelkW5LoginUi::DialogOpen() const { return ModalShown() || DeleteConfirmShown() || DeletePasswordShown(); }

// ---- events

void ZelkW5LoginUi::OnNet(const Net::NetEvent& e)
{
    if (e.As<Net::PhaseEvent>()) {
        // The client has reported a phase since the login began, so Closed and Failed count again
        // from here on.
        _oldPhaseSince.reset();
        Engine::Stir();    // every window minds whether there is a world
    }
    if (e.As<Net::CharListEvent>()) {
        _charListSeen = true;
        _charsShown = -1;    // as many as before, but they may have grown
        // A new list means that the player is connected again; the old reason would spoil the
        // judgement of the next break in LoseLine.
        _thrownOut.clear();
    }
    // The reason comes as a message of its own and is kept, because the lost line is dealt with
    // later, in Update.
    if (const auto* raw = e.As<Net::RawGameEvent>(); raw && raw->Msg.Cmd == Protocol::Game::FmiCmd::FMI_STOC_CLOSE_RETURN)
        _thrownOut = Game::ZelkScreenMsgs::KickText(raw->Msg.Para1, raw->Msg.Para2);
    if (e.As<Net::LeftGameEvent>())
        _enterSent = false;
    if (const auto* entered = e.As<Net::EnterGameEvent>(); entered && !entered->Ok) {
        // Entering was refused, so the request is no longer under way and the player may try
        // again.
        _enterSent = false;
        Message(EnterRejectText(entered->ErrorCode));
    }
    // The result of a deletion is always taken. That of a creation counts only if one was sent or
    // its screen is open.
    if (const auto* deleted = e.As<Net::DeleteCharResultEvent>())
        OnDeleteResult(*deleted);
    else if (const auto* created = e.As<Net::CreateCharResultEvent>(); created && (_createSent || _current == Screen::Create))
        OnCreateResult(*created);
}

}
