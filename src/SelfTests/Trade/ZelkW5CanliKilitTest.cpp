/*
 * Plays the player's lock through against the server, by way of the W5 menu, depot and lock
 * windows. The lock is set, opened and removed with the depot's password, so Steps first clears a
 * lock left from before, then sees to that password, and only then runs TryLock and Clean. Most
 * branches go by the module's lock switch and by which windows are open, not by what an earlier
 * step meant to do. Clean has to take the lock off before it deletes the password.
 */
#include "Engine/Core/Application.h"
#include "Engine/Ui/InputField.h"
#include "Features/Social/ZelkPlayerLock.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/Social/ZelkW5PlayerLockUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

namespace {

/// The player's lock from its setting to its removal: with the depot's password, over another log-in, and past a wrong guess.
class ZelkW5CanliKilitTest final : public Scenario {
    Routine Steps() override;
    Routine OpenDepot();
    Routine SetDepotPassword();
    Routine TryLock();
    Routine Lock();
    Routine Return();
    Routine Enter();
    Routine Unlock(bool wrongFirst);
    Routine RemoveLock();
    Routine Clean();
    Routine OpenMenu();
    Routine AskPin(int32_t type);    // in the system menu
    Routine Answer(std::string password, std::string key, std::string what);

    static constexpr const char *Password = "r4m8", *Wrong = "r4q1";
    Social::ZelkPlayerLock& Module() const { return *Systems::ZelkSystems::Instance->PlayerLock(); }
    Economy::ZelkDepot& Depot() const { return *Systems::ZelkSystems::Instance->Depot(); }
    // Steps fills these three and gives up if one is missing; the other routines use them without
    // asking.
    Engine::Ref<UI::ZelkW5PlayerLockUi> box;
    Engine::Ref<UI::ZelkW5DepotUi> depot;
    Engine::Ref<UI::ZelkW5SystemMenuUi> menu;
    bool hasOurPassword = false;    // on the depot
};

const Scenario::Entry<ZelkW5CanliKilitTest> w5CanliKilitTest({.Switch = "-zelkW5CanliKilitTest",
                                                              .Tag = "[W5-CANLI-KILIT]",
                                                              .Report = "canli_oyuncu_kilidi.txt",
                                                              .Form = ReportForm::Lines,
                                                              .SaysItRan = true,
                                                              .Pictures = "canli_oyuncu_kilidi_{0:00}_{1}.png",
                                                              .Folder = "canli_kilit",
                                                              .Width = 1920,
                                                              .Height = 1080});

Routine ZelkW5CanliKilitTest::Steps()
{
    // The menu isn't waited for, only checked together with the other two afterwards.
    co_await Await([] { return UI::ZelkW5PlayerLockUi::Instance && UI::ZelkW5DepotUi::Instance; }, 10);
    box = UI::ZelkW5PlayerLockUi::Instance;
    depot = UI::ZelkW5DepotUi::Instance;
    menu = UI::ZelkW5SystemMenuUi::Instance;
    Check(box && depot && menu, "ZelkPlayerLock + ZelkDepot + W5 kilit / depo / ESC pencereleri");
    if (!box || !depot || !menu)
        co_return;
    // Returning true swallows the path, so pressing the window's buttons only leaves a step in the
    // report.
    undo.Set(UI::ZelkW5PlayerLockUi::PathHook, [this](std::string_view path) {
        Step(Format("PK yolu «{0}» (testte yutuldu)", path));
        return true;
    });
    // The lock switch says something only once the flags have come, and the branches below depend
    // on it.
    co_await WaitFor([this] { return Module().SpecialFlags.has_value(); }, 8, "özel bayraklar (13860)");
    // A locked character gets the window on entry, though maybe later than the flags. Without this
    // wait the test for a leftover lock could miss it.
    if (Module().LockSwitch())
        co_await WaitFor([this] { return box->Open(); }, 15, "kilitli karaktere PK penceresi");
    Step(Format("başlangıç: bayrak 24 {0}, depo şifresi {1}, PK penceresi {2}", Module().LockSwitch(), Depot().HasPassword,
                box->Open()));
    // The window also comes up for a character without a lock. It is dismissed here, so that the
    // later checks on the open window speak of the locked entry alone.
    if (box->Open() && !box->LockMode()) {
        Step("girişteki kilitsiz PK penceresi → «ANLADIM»");
        box->PressRight();
    }
    if (box->Open() && box->LockMode()) {    // one that broke off
        Step("önceki koşudan kilitli: önce aç");
        co_await Unlock(/*wrongFirst*/ false);
        Module().AutoUnlock = false;    // at the next entry it is to ask again
    }
    co_await SetDepotPassword();
    // Without the password there is nothing to lock with, and nothing to clean up either.
    if (!hasOurPassword)
        co_return;
    // Ends with the lock and the password still set, past Clean. The next run then goes through
    // the branch for a leftover lock above.
    if (Engine::Application::HasArgument("-zelkKilitliBirak"))    // for the next run to find
        co_return co_await Lock();
    co_await Guard(TryLock(), "kilit");
    // Runs whether or not the lock came about, since TryLock merely passes over its later steps
    // when the switch stayed off.
    co_await Clean();
}

// RemoveLock goes first because Lock expects an empty box. If Return fails to get back in, a
// second entry is made just to unlock, and the wrong guess is left out.
Routine ZelkW5CanliKilitTest::TryLock()
{
    co_await RemoveLock();
    co_await Lock();
    if (Module().LockSwitch()) {
        co_await Return();
        const bool isBack = InWorld();
        if (!isBack) {
            Step("temizlik için yeniden giriş");
            co_await Await([this] { return AtMenu(); }, 20);
            co_await Enter();
        }
        co_await Unlock(/*wrongFirst*/ isBack);
    }
}

Routine ZelkW5CanliKilitTest::OpenDepot()
{
    std::string why;
    co_await Goto(1);
    co_await Tp({456, 763});
    // Both are needed before the depot can be opened: the NPC in sight and the key map of the
    // items.
    const auto isThere = [this] { return Depot().NearestNpc(Economy::ZelkDepot::DefaultNpcExcel) != 0 && Depot().Items.KeyMap; };
    co_await Await(isThere, 15);
    Check(isThere(),
          Format("depo NPC {0} görüldü, matris {1}", Economy::ZelkDepot::DefaultNpcExcel, Depot().Items.KeyMap ? "var" : "yok"));
    why = Depot().OpenAtNpc(0).Why();
    // Either answer will do: the depot opens, or it asks for its password first.
    co_await WaitFor([this] { return Depot().IsOpen() || Depot().NeedPassword; }, 8, "depo cevabı " + why);
    if (Depot().NeedPassword) {
        Step("depo şifreli (bu oturumda girilmedi) → test şifresiyle doğrula");
        // No key, so Answer doesn't wait for a message; the wait below watches for the open depot
        // instead.
        co_await Answer(Password, "", "şifreli depo");
    }
    co_await Await([this] { return Depot().IsOpen(); }, 6);
    Check(Depot().IsOpen(), "depo açık " + why);
}

Routine ZelkW5CanliKilitTest::SetDepotPassword()
{
    std::string why;
    co_await OpenDepot();
    if (!Depot().IsOpen())    // somebody else's password is on it
        co_return;
    if (Depot().HasPassword) {
        Step("QA P3-5: önceki bir koşudan kalan test şifresi — sonda silinecek");
    } else {
        const bool isSent = Taken(Depot().SetPassword(Password), why);
        Check(isSent, "depo şifresi kur (4264) " + why);
        co_await Await([this] { return Depot().HasPassword; }, 6);
        Check(Depot().HasPassword, "depo şifresi kuruldu (bu koşu kurdu, sonda silinecek)");
    }
    // Goes by what the depot reports, not by whether the request was sent. If the password didn't
    // take, this stays false and Steps stops before it locks anything.
    hasOurPassword = Depot().HasPassword;
    Try(Depot().Close());
    co_await Seconds(0.6f);
    UI::ZelkW5EscOrder::PressForTest();    // the word about it
}

Routine ZelkW5CanliKilitTest::OpenMenu()
{
    // Toggle would close a menu that is already open.
    if (!menu->Open())
        client->ui->SystemMenu->Toggle();
    co_await WaitFor([this] { return menu->Open(); }, 3, "ESC menüsü");
    co_await Seconds(0.3f);
}

// Clicks the menu's lock box and expects the depot's entry box to come up for the given type: 1
// sets the lock, 2 removes it. Type 3, which opens it, is asked for from the lock window in
// Unlock.
Routine ZelkW5CanliKilitTest::AskPin(int32_t type)
{
    co_await OpenMenu();
    menu->ClickLock();    // the menu has no control for it
    co_await Await([=, this] { return depot->LockPinType == type; }, 3);
    Check(depot->LockPinType == type && menu->LastLockAction == Format("pin{0}", type),
          Format("kutu → şifre girişi tür {0} «{1}»", type, Short(depot->DialogView())));
    co_await Shot(Format("esc_tur{0}", type));
}

/// Types it into the depot's entry box, and waits for what the player is told.
Routine ZelkW5CanliKilitTest::Answer(std::string password, std::string key, std::string what)
{
    // Made before the typing, so that a quick answer falls within the records searched below.
    const Records since(*this);
    co_await Hands::Click(depot->DialogFields().at(0));
    co_await Hands::Type(password);
    co_await Hands::Click("W5DepoModal/SifreGir/Bn_OK");
    // With an empty key the caller has to watch for the outcome itself.
    if (!key.empty())
        co_await WaitFor([&] { return since.ToldKey(key) != nullptr; }, 8, std::move(what));
}

Routine ZelkW5CanliKilitTest::Lock()
{
    co_await OpenMenu();
    Check(!menu->LockChecked && !Module().LockSwitch(),
          Format("ESC menüsü açık, kutu boş (bayrak 24 {0})", Module().LockSwitch()));
    // Stands before AskPin, so that the count below covers the click as well as the entry.
    const Records since(*this);
    co_await AskPin(1);
    co_await Answer(Password, "25726:KILIT", "4733 {1} → 13911 {1, 1} 25726");
    co_await Await([this] { return Module().LockSwitch(); }, 4);
    // Exactly one request may have been noted; a second one fails the check, even if the lock is
    // on.
    Check(since.Noted("oyuncu kilidi kur") == 1 && menu->LockChecked && Module().LockSwitch(),
          Format("4733 {{1}} → 13911 {{1, 1}} 25726, kutu işaretli, bayrak 24 {0}", Module().LockSwitch()));
    co_await Shot("esc_kilitli");
    menu->Close();
    co_await Seconds(0.3f);
}

/// Who comes back to a locked character is kept from the game.
Routine ZelkW5CanliKilitTest::Return()
{
    Step("çıkış + yeniden giriş");
    co_await LeaveToMenu(40);
    co_await Seconds(1.5f);
    co_await Enter();
    // No check fails here: TryLock sees for itself that the character isn't in the world and
    // enters again.
    if (!InWorld())
        co_return;
    co_await Await([this] { return box->Open() && box->LockMode(); }, 15);
    Check(box->Open() && box->LockMode(),
          Format("girişte 13897 → W5 PK penceresi kilit kipinde (açık {0}, kilit {1})", box->Open(), box->LockMode()));
    Step(Format("PK: üst «{0}» alt «{1}» sol «{2}» sağ «{3}»", Short(box->UpperText()), Short(box->LowerText()), box->LeftText(),
                box->RightText()));
    // A point close to the corner has to count as UI too, which shows that the whole picture is
    // covered and not just the window's own area.
    Check(client->ui->IsOverUi({10, 10}), "kilitliyken dünyaya tık yok");
    co_await Shot("pk_kilit");
}

Routine ZelkW5CanliKilitTest::Enter()
{
    // A negative slot means that none was chosen, and the first is taken: -1 enters slot 0, 2
    // enters slot 2.
    client->EnterGame(client->autoEnterSlot < 0 ? 0 : client->autoEnterSlot);
    co_await WaitFor([this] { return InWorld(); }, 120, "yeniden giriş");
}

// Needs the lock window open in its lock mode. It opens the lock for this session but doesn't
// remove it; that is left to RemoveLock.
Routine ZelkW5CanliKilitTest::Unlock(bool wrongFirst)
{
    // A coroutine lambda reaches its captures through the closure, so the closure has to outlive
    // each call. As a named local it lies in the frame of Unlock, which awaits both calls.
    const auto ask = [this]() -> Routine {
        co_await Hands::Click(box->LeftRect());
        co_await Await([this] { return depot->LockPinType == 3; }, 3);
        Check(depot->LockPinType == 3, "«ŞİFRE GİR» → şifre girişi tür 3 «" + Short(depot->DialogView()) + "»");
    };
    if (wrongFirst) {
        co_await ask();
        co_await Shot("sifre_tur3");
        co_await Answer(Wrong, "92337:KILIT", "yanlış şifre → 92337");
        Check(box->Open(), "yanlış şifre → 13911 {3, 5} 92337 «Hatalı Şifre», PK açık");
        co_await Shot("yanlis_sifre");
        // Dismisses the message about the wrong password, so that the left button can be clicked
        // again for the second try.
        UI::ZelkW5EscOrder::PressForTest();
        co_await Frames(2);
    }
    co_await ask();
    co_await Answer(Password, "25713:KILIT", "doğru şifre → 25713");
    // Both have to go: the lock window and the password entry over it.
    const auto areClosed = [this] { return !box->Open() && depot->DialogKind().empty(); };
    co_await Await(areClosed, 4);
    Check(areClosed(), "doğru şifre → 13911 {3, 3} 25713, PK + şifre penceresi kapandı");
    co_await Shot("acildi");
    UI::ZelkW5EscOrder::PressForTest();
    co_await Seconds(0.3f);
}

/// Where there is one: it outlasts its opening, and asks again at the next entry.
Routine ZelkW5CanliKilitTest::RemoveLock()
{
    if (!Module().LockSwitch())
        co_return;
    co_await OpenMenu();
    Check(menu->LockChecked, "ESC kutusu işaretli (kilit açık kalan karakter)");
    co_await AskPin(2);
    co_await Answer(Password, "25739:KILIT", "4733 {2} → 13911 {2, 2} 25739");
    // The switch and the box are waited for together, since the box may follow the switch a little
    // later.
    co_await Await([this] { return !Module().LockSwitch() && !menu->LockChecked; }, 4);
    Check(!menu->LockChecked, Format("4733 {{2}} → 13911 {{2, 2}} 25739, kutu boş, bayrak 24 {0}", Module().LockSwitch()));
    co_await Shot("kilit_kaldirildi");
    menu->Close();
    UI::ZelkW5EscOrder::PressForTest();
    co_await Seconds(0.3f);
}

Routine ZelkW5CanliKilitTest::Clean()
{
    // Has to come before ClearPassword, because removing the lock asks for the depot's password.
    co_await RemoveLock();
    Check(!Module().LockSwitch(), "SONUÇ: karakter kilitsiz bırakıldı");
    // Opened again because SetDepotPassword closed it, and after a new entry the depot may ask for
    // its password once more.
    co_await OpenDepot();
    Try(Depot().ClearPassword(Password));
    co_await Await([this] { return !Depot().HasPassword; }, 6);
    Check(!Depot().HasPassword, "SONUÇ: bu koşunun kurduğu depo şifresi silindi");
    Try(Depot().Close());
}

}

}
