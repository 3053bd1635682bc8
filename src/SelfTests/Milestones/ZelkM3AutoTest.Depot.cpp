// The depot, and its password.

#include "SelfTests/Milestones/ZelkM3AutoTest.h"

#include "Engine/Core/Scene.h"
#include "Engine/Ui/Button.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Trade/ZelkDepotPasswordUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Mode = UI::ZelkDepotPasswordUi::Mode;

namespace {

// The two must differ, because AskedForPassword types the wrong one first and expects a refusal.
constexpr const char *Password = "sor8", *WrongPassword = "bortel";

}

Economy::ZelkDepot& ZelkM3AutoTest::Store() { return *Modules().Depot; }

// The parts depend on their order. SetPassword presses the lock of an open depot, AskedForPassword
// closes the depot and opens it again under that password, and RemovePassword clears it so that a
// later run can again start from a depot without one.
Routine ZelkM3AutoTest::Depot()
{
    constexpr int32_t town = 1;
    constexpr Vec2 keeper{456, 763};
    co_await Goto(town);
    co_await Tp(keeper);
    // NearestNpc gives 0 as long as no keeper is found, so opening waits until one is there after
    // the teleport.
    co_await WaitFor([] { return Store().NearestNpc(Store().DefaultNpcExcel) != 0; }, 10, "depocu görüldü");
    co_await OpenDepot();
    // OpenDepot also ends when the password window comes up. A password that is already set
    // therefore stops the test here, before anything is moved.
    if (!Ui().Depot->Open())
        co_return Fail("depo açılmadı");
    Ui().Depot->Redraw();
    Step(Format("depo: {0} eşya, sekme {1}, para {2} ({3}), hücre {4}", Ui().Depot->ShownItems, Store().OpenTabs,
                Store().DepotMoney, Ui().Depot->MoneyText(), Store().Slots));
    co_await MoveItem();
    co_await MoveMoney();
    co_await SetPassword();
    co_await AskedForPassword();
    co_await RemovePassword();
    Try(Store().Close());
    co_await WaitFor([this] { return !Ui().Depot->Open(); }, 5, "depo kapandı");
}

Routine ZelkM3AutoTest::OpenDepot()
{
    std::string why;
    if (!Taken(Store().OpenAtNpc(0), why))
        co_return Fail("depo açılmadı: " + why);
    // Either window ends the wait, as the depot may ask for a password first. The callers have to
    // look which of the two is open.
    co_await Await([this] { return Ui().Depot->Open() || Ui().DepotPassword->Open(); }, 8);
    co_await Frames(1);
}

// Takes a stack to the depot and back. The bag's count is the measure: it has to fall on the way
// in and be exactly the old one at the end.
Routine ZelkM3AutoTest::MoveItem()
{
    const int32_t count = Bag().CountInBag(Potion);
    RightClick(Potion);
    // Looks in tab 0 anew at each call and gives null when no potion is there. A fall in the bag's
    // count alone would also fit a potion that was drunk, so the wait asks for both.
    const auto stored = [] {
        const auto items = Store().Tab(0);
        const auto found = std::ranges::find(items, Potion, [](const auto& item) { return item->ExcelId; });
        return found == items.end() ? nullptr : *found;
    };
    co_await WaitFor([&] { return Bag().CountInBag(Potion) < count && stored(); }, 10, "iksir depoya");
    Ui().Depot->Redraw();
    Check(Ui().Depot->ShownItems > 0,
          Format("yatır: çanta {0} → {1}, depoda {2} eşya", count, Bag().CountInBag(Potion), Ui().Depot->ShownItems));
    co_await Shot("depo");
    const auto item = stored();
    if (!item)
        co_return;
    // The cell is found by the item object itself and not by its ExcelId, so a potion still in the
    // bag can't be taken for the one in the depot. Stopping at the first match uses the item once.
    for (const auto& cell : Engine::FindAll<UI::ZelkItemCell>(/*withInactive*/ true))
        if (cell->Item() == item) {
            cell->UseOrEquip();
            break;
        }
    co_await WaitFor([&] { return Bag().CountInBag(Potion) == count; }, 10, "çek: iksir çantaya döndü");
}

Routine ZelkM3AutoTest::MoveMoney()
{
    constexpr int32_t amount = 100;
    // With less than 100 at hand, 1000 is asked for first, so the deposit doesn't fail for want of
    // money.
    if (Store().Items.FreeMoney < amount) {
        Chat(".freemoney 1000");
        co_await WaitFor([] { return Store().Items.FreeMoney >= amount; }, 10, ".freemoney");
    }
    // Copied before the deposit, as the wait compares with it: 250 in the depot must become
    // exactly 350. Nothing takes the 100 out again.
    const int64_t before = Store().DepotMoney;
    Check(Ui().Depot->MoveMoney(/*deposit*/ true, amount), Format("YATIR 100 gönderildi (serbest {0})", Store().Items.FreeMoney));
    co_await WaitFor([=] { return Store().DepotMoney == before + amount; }, 10, Format("para yatır: depo {0} + 100", before));
}

/// As it is also heard while a newer window covers it.
void ZelkM3AutoTest::PressLock() { Ui().Depot->Layout->Button("BN_SmallLock")->Clicked.Raise(); }

/// The lock sets a password, or takes it away when there is one.
Routine ZelkM3AutoTest::SetPassword()
{
    UI::ZelkDepotPasswordUi& window = *Ui().DepotPassword;
    PressLock();
    co_await Frames(1);
    Check(window.Open() && window.Current == Mode::Set, "kilit düğmesi → şifre koy penceresi");
    co_await Shot("depo_sifre");
    window.Type(Password);
    window.Confirm();
    co_await WaitFor([] { return Store().HasPassword; }, 6, "şifre kuruldu");
    Step("şifre kuruldu: '" + window.LastResult + "'");
}

/// Whoever has set it is not asked again before he has logged out.
Routine ZelkM3AutoTest::AskedForPassword()
{
    UI::ZelkDepotPasswordUi& window = *Ui().DepotPassword;
    // The closing has to be seen first. Otherwise OpenDepot would find the old window still open
    // and return at once, without having tried the password.
    Try(Store().Close());
    co_await WaitFor([this] { return !Ui().Depot->Open(); }, 5, "depo kapandı");
    co_await Seconds(0.5);
    co_await OpenDepot();
    // Not being asked is an accepted outcome, provided that the depot is open. The wrong password
    // is then not tried at all.
    if (!window.Open())
        co_return Check(Ui().Depot->Open(),
                        "yeniden açılışta şifre sorulmadı (sunucu aynı oturumda kuran oyuncuya sormuyor) — depo açık");
    Check(window.Current == Mode::Enter && !Ui().Depot->Open(), "yeniden açılışta şifre soruldu, depo kapalı");
    window.Type(WrongPassword);
    window.Confirm();
    // Compares the whole text, so this wait has to change along with the window's message.
    co_await WaitFor([&] { return window.LastResult == "şifre yanlış"; }, 6, "yanlış şifre");
    Check(window.Open() && !Ui().Depot->Open(), "yanlış şifre → depo kapalı, pencere açık");
    window.Type(Password);
    window.Confirm();
    co_await WaitFor([&] { return Ui().Depot->Open() && !window.Open(); }, 8, "doğru şifre → depo açıldı");
}

Routine ZelkM3AutoTest::RemovePassword()
{
    UI::ZelkDepotPasswordUi& window = *Ui().DepotPassword;
    PressLock();
    co_await Frames(1);
    // The same button led to Mode::Set in SetPassword. That it now leads to Mode::Clear shows that
    // the window follows the password's state.
    Check(window.Current == Mode::Clear, "şifre varken kilit düğmesi → kaldır penceresi");
    window.Type(Password);
    window.Confirm();
    co_await WaitFor([] { return !Store().HasPassword; }, 6, "şifre kaldırıldı");
    Step("şifre kaldırıldı: '" + window.LastResult + "'");
}

}
