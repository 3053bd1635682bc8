/*
 * Runs the system menu window and decides whether the program may close. Update drives it: it
 * dresses ZelkSystemMenuUi with this window, keeps the lock hook alive, and redraws what changed
 * while the menu is shown. Subscriptions only raise dirty flags, so a burst of changes costs one
 * redraw. The ways out go through Ask, which refuses or puts a question, and call ZelkSystemMenuUi
 * only after a yes. The quit guard set in Skin leads to WantsToQuit, which answers for closing the
 * program itself.
 */
#include "UI/Settings/ZelkW5SystemMenuUi.h"

#include "Base/Regex.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Quests/ZelkDailyTask.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Trade/ZelkGifts.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Quests/ZelkW5MovieScreenUi.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Social/ZelkW5PlayerLockUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::UI {

using Systems::ZelkSystems;

namespace {

const UiPart systemMenuPart = OnOwnRoot<ZelkW5SystemMenuUi>("W5Sistem");

enum Text : uint32_t { AskLogin = 1110, AskCharSelect = 10788, AskQuit = 15542, AskClose = 15298, NotHere = 94779 };
constexpr int32_t PvpScene = 147;

std::string WithoutTags(std::string_view text)
{
    // Static, so the pattern is compiled once. "<b>Hi</b>" becomes "Hi"; a "<" with no ">" after
    // it matches nothing and stays.
    static const Base::Regex tag("<[^>]*>");
    return tag.Replace(text, "");
}

}

// Each follower gets a way to find its system and a function that subscribes to it. The handlers
// capture this and only set flags; drawing waits for Update, so a change that arrives while the
// menu is closed does no drawing work.
ZelkW5SystemMenuUi::ZelkW5SystemMenuUi()
    : _dungeons(
          &Dungeon::ZelkDungeon::Current,
          [this](Dungeon::ZelkDungeon& dungeons) { return dungeons.CountsChanged.Subscribe([this] { _actDirty = true; }); }),
      _dailyTask(Systems::Running<Quests::ZelkDailyTask>,
                 [this](Quests::ZelkDailyTask& tasks) {
                     return tasks.MasterInfoChanged.Subscribe([this](int32_t, int32_t) { _actDirty = true; });
                 }),
      _gifts(Systems::Running<Gifts::ZelkGifts>, [this](Gifts::ZelkGifts& gifts) {
          // Two events feed the same flag, so both subscriptions are joined into the one value the
          // follower keeps.
          return AllOf(gifts.PerDayChanged.Subscribe([this] { _takeDirty = true; }),
                       gifts.PrizeStateChanged.Subscribe([this](bool) { _takeDirty = true; }));
      })
{}

bool ZelkW5SystemMenuUi::Ready(const ZelkGameUi& ui) { return bool(ui.SystemMenu); }

// Called from Update whenever the current ZelkSystemMenuUi has no SkinShow, so a menu object that
// appears later is dressed as well. Needs _win, since its node is handed over.
void ZelkW5SystemMenuUi::Skin()
{
    Ui->SystemMenu->Wear(*this, &_win->MyNode());
    ZelkW5EscOrder::SysMenu.Set(*this);
    _quitGuard = Engine::Application::GuardQuit([this] { return WantsToQuit(); });
}

void ZelkW5SystemMenuUi::Update()
{
    if (!Ui)
        return;
    // The exchange stores the new size and yields the old one. The first pass sees the zero size
    // and does nothing; later a change, say from 1920x1080 to 1280x720, closes the menu.
    if (const Vec2 before = std::exchange(_lastSize, Root->Size()); before != Vec2() && before != _lastSize)
        Close();
    if (Ui->SystemMenu && !Ui->SystemMenu->SkinShow)
        Skin();
    // Comes before the test for an open menu, so LockChecked also follows the lock while the menu
    // is closed.
    HookLock();
    if (!Open())
        return Engine::Rest();
    UpdateClock();
    if (_actDirty)
        RefreshActivities();
    // The follower is tested first: with no gifts system the exchange is not reached, and the flag
    // stays raised until there is one.
    if (_gifts.Now() && std::exchange(_takeDirty, false))
        RefreshTake();
}

// ---- opening and closing

bool ZelkW5SystemMenuUi::Open() const { return _win && _win->IsShown(); }

std::vector<Ref<Box>> ZelkW5SystemMenuUi::HitPanels() const
{
    return _win && _win->IsOpen() ? std::vector{_win->Rect()} : std::vector<Ref<Box>>();
}

// Asking for the state it already has does nothing, which makes Close harmless before Build, when
// Open is false. Closing also ends the login state, so the next plain opening has its button row
// again.
void ZelkW5SystemMenuUi::Show(bool on)
{
    if (on == Open())
        return;
    if (!on) {
        _win->Close();
        return SetLoginState(false);
    }
    OpenedAt = Engine::Time::Unscaled();
    ZelkW5Skin::Centre(_win);
    _win->Open();
    Refresh();
    RefreshTake();
    // Asks again only if a day is already recorded and differs from today on the server clock, as
    // when midnight passed since the last answer. The reply is not awaited; PerDayChanged raises
    // the flag that redraws the rewards.
    if (auto* const gifts = Systems::Running<Gifts::ZelkGifts>();
        gifts && gifts->PerDayOf && *gifts->PerDayOf != Game::ZelkServerClock::CorrectedNow().Date())
        gifts->QueryPerDay().Drop();    // outside the world there is nobody to ask
}

// The state is read before closing, because the result tells the caller whether there was a menu
// to close.
bool ZelkW5SystemMenuUi::PressEsc()
{
    const bool wasOpen = Open();
    Close();
    return wasOpen;
}

// The state is set first because Show refreshes the contents, and they should already find
// LoginState true. If the menu is open, Show returns at once and only the button row goes.
void ZelkW5SystemMenuUi::ShowLogin()
{
    SetLoginState(true);
    Show(true);
}

void ZelkW5SystemMenuUi::SetLoginState(bool on)
{
    LoginState = on;
    _buttonRow->SetActive(!on);
}

bool ZelkW5SystemMenuUi::LoginPanelFor(int32_t level)
{
    return level >= Game::ZelkFormulaCfg::Get("ShowLoginoutLevelMin"_key, 20);
}

// ---- the buttons

void ZelkW5SystemMenuUi::ClickBack()
{
    Calls.emplace_back("back");
    Close();
}

void ZelkW5SystemMenuUi::ClickCredits()
{
    CreditClicks++;
    Calls.emplace_back("credits");
}

void ZelkW5SystemMenuUi::ClickSettings()
{
    Calls.emplace_back("settings");
    Close();
    // Toggle would shut settings that are already open, hence the test.
    if (Ui->Settings && !Ui->Settings->Open())
        Ui->Settings->Toggle();
}

void ZelkW5SystemMenuUi::ClickCharSelect()
{
    Ask(AskCharSelect, /*needPlayer*/ true, "charselect", &ZelkSystemMenuUi::ToCharSelect);
}
void ZelkW5SystemMenuUi::ClickQuit() { Ask(AskQuit, /*needPlayer*/ false, "quit", &ZelkSystemMenuUi::Quit); }
void ZelkW5SystemMenuUi::ClickLogin() { Ask(AskLogin, /*needPlayer*/ false, "login", &ZelkSystemMenuUi::ToLogin); }

// Creates the follower on first use and returns the current lock, or null if there is none. The
// switch is read once on attaching, because the event reports only later changes.
Social::ZelkPlayerLock* ZelkW5SystemMenuUi::HookLock()
{
    if (!_lock)
        _lock.emplace(&ZelkW5PlayerLockUi::Lock, [this](Social::ZelkPlayerLock& lock) {
            LockChecked = lock.LockSwitch();
            return lock.LockBoxChanged.Subscribe([this](bool on) { LockChecked = on; });
        });
    return _lock->Now();
}

void ZelkW5SystemMenuUi::ClickLock()
{
    using Social::ZelkPlayerLock;
    LockClicks++;
    LastLockAction.clear();
    if (!HookLock())
        return;
    // Setting a lock needs a depot password, so without one the player gets the information
    // window. Removing a lock skips this test.
    if (!LockChecked && !Systems::ZelkSystems::Instance->Depot()->HasPassword) {
        LastLockAction = "info";
        if (ZelkW5PlayerLockUi::Instance)
            ZelkW5PlayerLockUi::Instance->ShowInfo();
        return;
    }
    // The click does not flip LockChecked. It opens the PIN window for removing or setting, and
    // the flag changes when LockBoxChanged arrives.
    LastLockAction = LockChecked ? "pin2" : "pin1";
    if (ZelkW5DepotUi::Instance)
        ZelkW5DepotUi::Instance->ShowLockPin(LockChecked ? ZelkPlayerLock::OpRemove : ZelkPlayerLock::OpSet);
}

// Refuses with a notice in the PvP scene, or when a player is needed and none is present.
// Otherwise the answer comes later, so the handlers copy path and action instead of referring to
// the arguments. For "quit", Calls gains "ask:quit", then "ok:quit" or "cancel:quit".
void ZelkW5SystemMenuUi::Ask(uint32_t textId, bool needPlayer, const std::string& path, void (ZelkSystemMenuUi::*action)())
{
    Calls.push_back("ask:" + path);
    if (InPvpScene() || (needPlayer && !PlayerPresent()))
        return ZelkNotice::Tell(ZelkNotice::Kind::Modal, "sistem", NotHere, "E5-E7");
    const auto yes = [this, path, action] {
        Calls.push_back("ok:" + path);
        Close();
        // SystemMenu is tested again because it may have gone while the question stood open. A
        // PathHook that returns true stops the action, but the menu has closed by then.
        if (!(PathHook && PathHook(path)) && Ui->SystemMenu)
            (*Ui->SystemMenu.*action)();
    };
    auto question =
        ZelkW5Modal::YesOrNo(Tx(textId), ZelkW5Modal::OkOrCancel(), yes, [this, path] { Calls.push_back("cancel:" + path); });
    question.enterAnswers = false;
    ZelkW5Modal::Show(Scaled, std::move(question));
}

bool ZelkW5SystemMenuUi::InPvpScene() const
{
    // The override wins over the link; with neither, -1 stands for no scene and cannot equal 147.
    return (SceneOverride ? SceneOverride() : Systems::OwnLink() ? Systems::OwnLink()->Scene : -1) == PvpScene;
}
bool ZelkW5SystemMenuUi::PlayerPresent() const
{
    return (Ui->client && Ui->client->Self) || (Systems::OwnLink() && Systems::OwnLink()->InWorld);
}

// ---- the end of the program

bool ZelkW5SystemMenuUi::WantsToQuit()
{
    if (BypassQuitConfirm || _quitOk || !Ui || !Ui->client || (Ui->SystemMenu && Ui->SystemMenu->QuitRequested))
        return true;
    if (Ui->client->Self) {
        if (Ui->Dialog && ZelkW5DialogUi::Instance && ZelkW5DialogUi::Instance->FilmOpen())    // it would hide the menu
            Ui->Dialog->CloseByUser();
        if (ZelkW5MovieScreenUi::Instance)
            ZelkW5MovieScreenUi::Instance->Skip();
        if (!Open() && Ui->SystemMenu)
            Ui->SystemMenu->Toggle();
        return false;
    }
    ZelkW5Modal::Show(Scaled, ZelkW5Modal::YesOrNo(Tx(AskClose), ZelkW5Modal::OkOrCancel(), [this] {
                          // Must be set before Quit, or the guard would refuse again and repeat
                          // the question.
                          _quitOk = true;
                          Engine::Application::Quit();
                      }));
    return false;
}

void ZelkW5SystemMenuUi::QuitImmediately(int32_t exitCode)
{
    // Set first, so that the guard agrees if it is consulted on the way out.
    BypassQuitConfirm = true;
    Engine::Application::QuitNow(exitCode);
}

// ---- texts

std::string ZelkW5SystemMenuUi::Raw(uint32_t id) { return ZelkW5Wording::Raw(id); }

// Formats the raw text, stretches its markup source and wraps the result as markup again, so tags
// survive here. FirstLine is the one that strips them.
Markup ZelkW5SystemMenuUi::Tx(uint32_t id) { return Markup::Trusted(Stretch(Game::ZelkTexts::Format(Raw(id)).Source())); }

std::string ZelkW5SystemMenuUi::Stretch(std::string s)
{
    return ZelkW5Wording::Stretch(Markup::Trusted(std::move(s)), TextStretch).Source();
}

std::string ZelkW5SystemMenuUi::FirstLine(std::string_view s)
{
    // With no line break, find gives npos and substr keeps the whole text. "<b> Rest </b>\nmore"
    // gives "Rest".
    return std::string(Base::Trim(WithoutTags(s.substr(0, s.find('\n')))));
}

// Maps a word id to a key under "W5.SM.": "SM_Saat" looks up "W5.SM.CLOCK". An id outside the
// table gives an empty string, not an error.
std::string ZelkW5SystemMenuUi::WordOf(std::string_view word)
{
    static const std::map<std::string_view, std::string> WordKey{
        {"SM_FanHuiYouXi", "BACK"}, {"SM_ZhiZuoQun", "GUIDE"},    {"SM_JueSeXuanZe", "CHANGE"}, {"SM_SheZhiYouXi", "SETTINGS"},
        {"SM_TuiChuYouXi", "QUIT"}, {"SM_QieHuanXianLu", "LINE"}, {"SM_Karakter", "CHAR"},      {"SM_Adi", "NAME"},
        {"SM_Seviye", "LEVEL"},     {"SM_Veldran", "CORPS"},      {"SM_Varlik", "WEALTH"},      {"SM_Savas", "POWER"},
        {"SM_Yapilacak", "TODO"},   {"SM_Bugun", "TODAY"},        {"SM_Giris1", "MASTERS"},     {"SM_Bolge", "ZONE_TASK"},
        {"SM_Odul", "PRIZE_LIST"},  {"SM_Paket", "DAILY_PACK"},   {"SM_Maas", "DAILY_PAY"},     {"SM_Giris2", "LOGIN_PRIZE"},
        {"SM_Saat", "CLOCK"}};
    const auto key = WordKey.find(word);
    return key == WordKey.end() ? "" : ZelkUiText::T("W5.SM." + key->second);
}

}
