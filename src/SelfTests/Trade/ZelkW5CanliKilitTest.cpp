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
    Routine Lock();
    Routine Return();
    Routine Unlock();
    Routine Clean();
    Routine OpenMenu();
    Routine AskPin(int32_t type, std::string what);    // in the system menu
    Routine Answer(std::string password, std::string key, std::string what);

    static constexpr const char *Password = "r4m8", *Wrong = "r4q1";
    Social::ZelkPlayerLock& Module() const { return *Systems::ZelkSystems::Instance->PlayerLock(); }
    Economy::ZelkDepot& Depot() const { return *Systems::ZelkSystems::Instance->Depot(); }
    Engine::Ref<UI::ZelkW5PlayerLockUi> box;
    Engine::Ref<UI::ZelkW5DepotUi> depot;
    Engine::Ref<UI::ZelkW5SystemMenuUi> menu;
};

const Scenario::Entry<ZelkW5CanliKilitTest> entry({.Switch = "-zelkW5CanliKilitTest",
                                                   .Tag = "[W5-CANLI-KILIT]",
                                                   .Form = ReportForm::Lines,
                                                   .Files = "canli_oyuncu_kilidi_",
                                                   .Width = 1920,
                                                   .Height = 1080});

Routine ZelkW5CanliKilitTest::Steps()
{
    co_await Await([] { return UI::ZelkW5PlayerLockUi::Instance && UI::ZelkW5DepotUi::Instance; }, 10);
    box = UI::ZelkW5PlayerLockUi::Instance;
    depot = UI::ZelkW5DepotUi::Instance;
    menu = UI::ZelkW5SystemMenuUi::Instance;
    Check(box && depot && menu, "W5 kilit / depo / ESC pencereleri");
    if (!box || !depot || !menu)
        co_return;
    undo.Set(UI::ZelkW5PlayerLockUi::PathHook, [this](std::string_view path) {
        Step(Format("PK yolu «{0}» (testte yutuldu)", path));
        return true;
    });
    co_await WaitFor([this] { return Module().SpecialFlags.has_value(); }, 8, "özel bayraklar (13860)");
    if (box->Open() && !box->LockMode())
        box->PressRight();
    co_await SetDepotPassword();
    if (!Depot().HasPassword)
        co_return;
    co_await Lock();
    if (Module().LockSwitch()) {
        co_await Return();
        co_await Unlock();
    }
    co_await Clean();
}

Routine ZelkW5CanliKilitTest::OpenDepot()
{
    std::string why;
    co_await Goto(1);
    co_await Tp({456, 763});
    co_await WaitFor([this] { return Depot().NearestNpc(Economy::ZelkDepot::DefaultNpcExcel) != 0 && Depot().Items.KeyMap; }, 15,
                     "depo NPC'si ve klavye matrisi");
    Depot().OpenAtNpc(0, why);
    co_await WaitFor([this] { return Depot().IsOpen() || Depot().NeedPassword; }, 8, "depo cevabı " + why);
    if (Depot().NeedPassword)
        co_await Answer(Password, "", "şifreli depo");
    co_await WaitFor([this] { return Depot().IsOpen(); }, 6, "depo açık");
}

Routine ZelkW5CanliKilitTest::SetDepotPassword()
{
    std::string why;
    co_await OpenDepot();
    Depot().SetPassword(Password, why);
    co_await WaitFor([this] { return Depot().HasPassword; }, 6, "depo şifresi kuruldu (4264)");
    Depot().Close(why);
    co_await Seconds(0.6f);
    UI::ZelkW5EscOrder::PressForTest();    // the word about it
}

Routine ZelkW5CanliKilitTest::OpenMenu()
{
    if (!menu->Open())
        client->ui->SystemMenu->Toggle();
    co_await WaitFor([this] { return menu->Open(); }, 3, "ESC menüsü");
    co_await Seconds(0.3f);
}

Routine ZelkW5CanliKilitTest::AskPin(int32_t type, std::string what)
{
    co_await OpenMenu();
    menu->ClickLock();    // the menu has no control for it
    co_await WaitFor([=, this] { return depot->LockPinType == type; }, 3, std::move(what));
    co_await Shot(Format("esc_tur{0}", type));
}

/// Types it into the depot's entry box, and waits for what the player is told.
Routine ZelkW5CanliKilitTest::Answer(std::string password, std::string key, std::string what)
{
    const Records since(*this);
    co_await Hands::Click(depot->DialogFields().at(0));
    co_await Hands::Type(password);
    co_await Hands::Click("W5DepoModal/SifreGir/Bn_OK");
    if (!key.empty())
        co_await WaitFor([&] { return since.ToldKey(key) != nullptr; }, 8, std::move(what));
}

Routine ZelkW5CanliKilitTest::Lock()
{
    co_await OpenMenu();
    Check(!menu->LockChecked && !Module().LockSwitch(), "ESC menüsü: kilit kutusu boş");
    const Records since(*this);
    co_await AskPin(1, "kutu → şifre girişi tür 1");
    co_await Answer(Password, "25726:KILIT", "4733 {1} → 13911 {1, 1} 25726");
    co_await WaitFor([this] { return Module().LockSwitch(); }, 4, "bayrak 24 açık");
    Check(since.Noted("oyuncu kilidi kur") == 1 && menu->LockChecked, "bir istek, kutu işaretli");
    co_await Shot("esc_kilitli");
    menu->Close();
    co_await Seconds(0.3f);
}

/// Who comes back to a locked character is kept from the game.
Routine ZelkW5CanliKilitTest::Return()
{
    co_await LeaveToMenu(40);
    co_await Seconds(1.5f);
    client->EnterGame(client->autoEnterSlot < 0 ? 0 : client->autoEnterSlot);
    co_await WaitFor([this] { return InWorld(); }, 120, "yeniden giriş");
    co_await WaitFor([this] { return box->Open() && box->LockMode(); }, 15, "girişte 13897 → kilit kutusu");
    Check(client->ui->IsOverUi({10, 10}), "kilitliyken dünyaya tık yok");
    co_await Shot("pk_kilit");
}

Routine ZelkW5CanliKilitTest::Unlock()
{
    const auto ask = [this]() -> Routine {
        co_await Hands::Click(box->LeftRect());
        co_await WaitFor([this] { return depot->LockPinType == 3; }, 3, "«ŞİFRE GİR» → şifre girişi tür 3");
    };
    co_await ask();
    co_await Shot("sifre_tur3");
    co_await Answer(Wrong, "92337:KILIT", "yanlış şifre → 92337");
    Check(box->Open(), "yanlış şifreden sonra kutu açık");
    co_await Shot("yanlis_sifre");
    UI::ZelkW5EscOrder::PressForTest();
    co_await Frames(2);
    co_await ask();
    co_await Answer(Password, "25713:KILIT", "doğru şifre → 25713");
    co_await WaitFor([this] { return !box->Open() && depot->DialogKind().empty(); }, 4, "kilit ve şifre kutusu kapandı");
    co_await Shot("acildi");
    UI::ZelkW5EscOrder::PressForTest();
    co_await Seconds(0.3f);
}

Routine ZelkW5CanliKilitTest::Clean()
{
    std::string why;
    if (Module().LockSwitch()) {
        co_await OpenMenu();
        Check(menu->LockChecked, "ESC kutusu işaretli");
        co_await AskPin(2, "kutu → şifre girişi tür 2");
        co_await Answer(Password, "25739:KILIT", "4733 {2} → 13911 {2, 2} 25739");
        co_await WaitFor([this] { return !Module().LockSwitch() && !menu->LockChecked; }, 4, "karakter kilitsiz bırakıldı");
        menu->Close();
        UI::ZelkW5EscOrder::PressForTest();
        co_await Seconds(0.3f);
    }
    co_await OpenDepot();
    Depot().ClearPassword(Password, why);
    co_await WaitFor([this] { return !Depot().HasPassword; }, 6, "depo şifresi silindi");
    Depot().Close(why);
}

}

}
