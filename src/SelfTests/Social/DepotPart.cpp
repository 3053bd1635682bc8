/*
 * Takes two players through the depot at its keeper. A stores, splits and takes back potions,
 * moves money, tries to open a further tab, and sets and clears a password. B sets one, logs in
 * again and has to be asked for it. Requests go through the ZelkDepot module, and the waits watch
 * its state until the server's answer shows there. The steps for items, money and tabs need the
 * depot open, so A's Password(), which closes it, follows them. Leftovers of earlier runs are
 * counted or unlocked before the checks rely on them.
 */
#include "Features/Trade/ZelkDepot.h"
#include "SelfTests/Social/EconomyPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Economy::ZelkDepot;
using Engine::Routine;
using Engine::Seconds;
namespace DepotMessages = Protocol::Game::DepotMessages;

namespace {

constexpr int32_t Keeper = ZelkDepot::DefaultNpcExcel, Tab = 5;    // the panel of the first tab
// Both players use it, and a depot still locked from an earlier run is opened with it. If it
// changes, such a depot can't be opened here any more.
constexpr const char* EcoDepotPwd = "kiv4";
constexpr Base::Vec2 AtKeeper{456, 763};

/// A stores things and money; then both try the password.
class EcoDepot final : public EconomyPart {
    Routine Play() override;
    Routine OpenDepot();
    Routine StoreItems();
    Routine StoreMoney();
    Routine OpenTab();
    Routine TakeBack();
    Routine Password();
    Routine EcoDepotPasswordPeer();
    Routine PeerReturns();

    ZelkDepot& A() const { return *SA->Depot; }
    ZelkDepot& B() const { return *SB->Depot; }
    Items::ItemPtr _potions;
    // Lets TakeBack() tell this run's potions from those that already lay in the depot.
    int32_t _storedBefore = 0;
};

const SocialPart::Entry<EcoDepot> ecoDepot("depo");

Routine EcoDepot::Play()
{
    co_await Goto(1);
    co_await Tp(AtKeeper);
    co_await WaitFor([this] { return A().NearestNpc(Keeper) != 0; }, 8, Format("depo NPC'si {0} görüldü", Keeper));
    // These values are expected before the depot is opened, since they come with the entry into
    // the world.
    Check(A().Slots >= 16 && A().DepotMoney >= 0 && A().Items.KeyMap,
          Format("girişte 13215 {0} hücre, 13899 {{0}} depo parası {1}, şifre matrisi {2}", A().Slots, A().DepotMoney,
                 A().Items.KeyMap ? "24 B" : "yok"));
    // Makes room first, or the potions given next might not fit into the bag.
    co_await EcoClearIfFull(nullptr, EcoBagLimit, EcoPotion);
    co_await EcoMoney(nullptr, 3000);
    co_await EcoGive(nullptr, EcoPotion, 10);
    // Kept at once, because given belongs to the last gift. The later steps recognise the pile by
    // its Erid.
    _potions = given;
    if (!_potions)
        co_return;
    co_await OpenDepot();
    if (!A().IsOpen())
        co_return;
    co_await StoreItems();
    co_await StoreMoney();
    co_await OpenTab();
    co_await TakeBack();
    co_await Password();
    co_await EcoDepotPasswordPeer();
    Check(A().Items.BadRecords == 0, Format("eşya kayıtları temiz ({0} bozuk)", A().Items.BadRecords));
    co_await Goto(31);
    json.Set("slots", A().Slots).Set("tabs", A().OpenTabs);
    json.Set("depotMoney", A().DepotMoney).Set("free", A().Items.FreeMoney);
}

Routine EcoDepot::OpenDepot()
{
    std::string why;
    const uint32_t keeper = A().NearestNpc(Keeper);
    const bool talks = Taken(A().OpenAtNpc(keeper), why);
    Check(talks, Format("depo NPC'si {0} → diyalog satır 0 {1}", keeper, why));
    // The keeper's answer has two good outcomes, an open depot or a demand for the password.
    // Waiting for the first alone would run out of time on a locked one.
    co_await WaitFor([this] { return A().IsOpen() || A().NeedPassword; }, 8, "13523 {5}");
    if (A().NeedPassword) {
        Warn("depo önceki koşudan şifreli → doğrula + sil");
        Try(A().Verify(EcoDepotPwd));
        co_await WaitFor([this] { return A().IsOpen(); }, 5, "eski şifreyle açıldı");
        // Opening isn't enough: the old password must also go, so that Password() can begin
        // without one.
        Try(A().ClearPassword(EcoDepotPwd));
        co_await WaitFor([this] { return A().LastPasswordResult == DepotMessages::PwdCleared; }, 5, "eski şifre silindi");
    }
    Check(A().IsOpen(), Format("depo açık: {0} sekme, {1} hücre, depo parası {2}", A().OpenTabs, A().Slots, A().DepotMoney));
    Frame(7, 26, 160);
    co_await Seconds(0.4);
    co_await Shot("depo");
}

Routine EcoDepot::StoreItems()
{
    const auto& items = A().Items;
    _storedBefore = items.Count(Tab, EcoPotion);
    std::string why;
    const bool isStored = Taken(A().Deposit(_potions), why);
    Check(isStored, "iksir çanta → depo (4212) " + why);
    // There is no state to wait for here. The potions are given time, and a refusal would show in
    // the check below because they wouldn't be in the depot's panel.
    co_await Seconds(1.2);
    const Items::ItemPtr stored = items.Find(_potions->Erid);
    Check(stored && stored->Panel == Tab && stored->Count == 10,
          "iksir depoda kaldı (ret/yenileme yok): " + (stored ? stored->ToString() : ""));
    // Gives nothing when the first tab is full. The split is then left out.
    const auto cell = A().FreeCell(0);
    if (stored && cell) {
        const bool isSplit = Taken(A().Split(stored, Tab, cell->X, cell->Y, 3), why);
        Check(isSplit, Format("depoda böl 3 → ({0},{1}) {2}", cell->X, cell->Y, why));
        co_await WaitFor(
            [&] {
                // The old pile keeps its Erid and has 10 - 3 = 7 left, and the new one is found by
                // its cell. Both must be right at the same time.
                const Items::ItemPtr part = items.At(Tab, cell->X, cell->Y), rest = items.Find(_potions->Erid);
                return part && part->Count == 3 && rest && rest->Count == 7;
            },
            5, "depoda bölme 7 + 3 (13329 + 13324)");
    }
    // Cells count from 0 with 8 in a row, so the number of usable cells is also the index of the
    // first locked one. With 16 cells that is column 16 % 8 = 0, row 16 / 8 = 2, the 17th cell.
    const int32_t locked = A().Slots;    // the first one that isn't his
    Check(!A().IsUsableCell(Tab, locked % 8, locked / 8), Format("{0}. hücre kilitli (istemci ön denetimi)", locked + 1));
}

Routine EcoDepot::StoreMoney()
{
    enum { withdrawn = 1, depotHasLess = 2, deposited = 4 };
    const int64_t own = A().Items.FreeMoney, stored = A().DepotMoney;
    // The amount is the net sum since the start, not the last step. With 3000 carried and 0
    // stored, moved(1000) means 2000 and 1000, and after 400 are taken out moved(600) means 2400
    // and 600.
    const auto moved = [=, this](int64_t amount) {
        return A().Items.FreeMoney == own - amount && A().DepotMoney == stored + amount;
    };
    std::string why;
    const bool pays = Taken(A().DepositMoney(1000), why);
    Check(pays, "1000 yatır (4725 {1})");
    co_await WaitFor([&] { return A().LastMoneyResult == deposited && moved(1000); }, 5, "13899 {4} yatırıldı");
    const bool takes = Taken(A().WithdrawMoney(400), why);
    Check(takes, "400 çek (4725 {0})");
    co_await WaitFor([&] { return A().LastMoneyResult == withdrawn && moved(600); }, 5, "13899 {1} çekildi");
    // Asks for one more than is there, past the client's own check, so that the server has to
    // refuse. The sum is formed in 64 bits and capped before the cast, so it can't overflow. An
    // unchanged moved(600) shows that nothing was paid.
    A().WithdrawMoneyUnchecked(int32_t(std::min<int64_t>(A().DepotMoney + 1, INT32_MAX)));
    co_await WaitFor([&] { return A().LastMoneyResult == depotHasLess && moved(600); }, 5, "fazla çekme 13899 {2}");
    Step(Format("para: serbest {0} → {1}, depo {2} → {3}", own, A().Items.FreeMoney, stored, A().DepotMoney));
}

Routine EcoDepot::OpenTab()
{
    constexpr int32_t enough = 100'000;
    Chat(Format(".tongbao {0}", enough));
    co_await Seconds(0.5);
    int32_t opened = 0, listed = 0;
    const Base::Subscription heard = A().TabOpened.Subscribe([&](int32_t) { opened++; });
    const Base::Subscription seen = A().Opened.Subscribe([&](int32_t) { listed++; });
    std::string why;
    // With all tabs open, OpenNextTab() isn't called and why stays empty. That or a refusal skips
    // the step instead of failing the test.
    if (A().OpenTabs >= int32_t(Protocol::Game::DepotLimits::Panels.size()) || !Taken(A().OpenNextTab(), why))
        co_return Skip("depo: yeni sekme", why);
    co_await WaitFor([&] { return opened > 0; }, 4, "13287 sekme açıldı");
    // At VIP level 0 the second condition holds from the start, so no new listing is awaited.
    co_await WaitFor([&] { return listed > 0 || A().UserVipLevel == 0; }, 4, "depo yeni sekmesiyle açıldı (13523)");
    Step(Format("sekme biti açıldı: {0}", A().TabSwitch));
}

Routine EcoDepot::TakeBack()
{
    const auto& items = A().Items;
    for (const Items::ItemPtr& item : items.InPanel(Tab)) {
        // Takes the original pile by its Erid and the split one by its count of 3. Other potions
        // stay, so the depot should return to its former number.
        if (item->ExcelId != EcoPotion || (item->Erid != _potions->Erid && item->Count != 3))
            continue;
        // Written down before the move, so that the message tells where the item lay.
        const std::string text = item->ToString();
        std::string why;
        const bool isTaken = Taken(A().Withdraw(item), why);
        Check(isTaken, Format("depo → çanta {0} {1}", text, why));
        co_await Seconds(0.4);
    }
    co_await Seconds(0.8);
    const int32_t stored = items.Count(Tab, EcoPotion);
    // The depot must match exactly, but the bag may hold more than these 10 because it could have
    // had potions before.
    Check(stored == _storedBefore && items.CountInBag(EcoPotion) >= 10,
          Format("iksirler çantaya döndü (çanta {0}, depo {1})", items.CountInBag(EcoPotion), stored));
}

Routine EcoDepot::Password()
{
    std::string why;
    const bool isAsked = Taken(A().SetPassword(EcoDepotPwd), why);
    Check(isAsked, "şifre kur (4264) " + why);
    // Waits for the result and the flag together, since the step is complete only when both have
    // changed.
    co_await WaitFor([this] { return A().LastPasswordResult == DepotMessages::PwdSet && A().HasPassword; }, 5,
                     "13885 + 13523 {5, 0, 1} şifre kuruldu");
    const bool isCleared = Taken(A().ClearPassword(EcoDepotPwd), why);
    Check(isCleared, "aynı oturumda şifreyi sil (4742)");
    co_await WaitFor([this] { return A().LastPasswordResult == DepotMessages::PwdCleared && !A().HasPassword; }, 5,
                     "13523 {5, 0, 3} şifre silindi");
    const bool closes = Taken(A().Close(), why);
    Check(closes, "depoyu kapat (4215 × 6)");
    co_await Seconds(0.5);
}

/// B's password outlasts his stay.
Routine EcoDepot::EcoDepotPasswordPeer()
{
    std::string why;
    const auto answered = [this] { return B().IsOpen() || B().NeedPassword; };
    co_await PB->Goto(1);
    co_await PB->Tp(AtKeeper);
    co_await WaitFor([this] { return B().NearestNpc(Keeper) != 0; }, 8, "B depo NPC'sini gördü");
    Try(B().OpenAtNpc(B().NearestNpc(Keeper)));
    co_await WaitFor(answered, 8, "B depo 13523");
    // Unlike in OpenDepot(), the old password isn't cleared. Opening is enough, as the same one is
    // set again right after.
    if (B().NeedPassword) {
        Warn("B deposu önceki koşudan şifreli");
        Try(B().Verify(EcoDepotPwd));
        co_await WaitFor([this] { return B().IsOpen(); }, 5, "B eski şifreyle açtı");
    }
    const bool isAsked = Taken(B().SetPassword(EcoDepotPwd), why);
    Check(isAsked, "B şifre kur " + why);
    co_await WaitFor([this] { return B().LastPasswordResult == DepotMessages::PwdSet; }, 5, "B şifre kuruldu");
    Try(B().Close());
    // The new login drops what B had unlocked in this session. Without it, PeerReturns() couldn't
    // show that the depot is locked again.
    co_await PB->Relog();
    co_await PeerReturns();
}

Routine EcoDepot::PeerReturns()
{
    std::string why;
    // Has to be known from the login itself, before B goes to the keeper.
    co_await WaitFor([this] { return B().HasPassword; }, 6, "yeniden girişte 13885 (şifre kalıcı)");
    co_await PB->Goto(1);
    co_await PB->Tp(AtKeeper);
    // The key map is awaited along with the NPC, because passwords are sent after this and the new
    // session brings its own.
    co_await WaitFor([this] { return B().NearestNpc(Keeper) != 0 && B().Items.KeyMap; }, 8, "B NPC + yeni şifre matrisi");
    Try(B().OpenAtNpc(B().NearestNpc(Keeper)));
    co_await WaitFor([this] { return B().IsOpen() || B().NeedPassword; }, 8, "B 13523 {5, 0, −1} + 1");
    Check(B().NeedPassword && !B().IsOpen(), "yeni oturumda şifreli depo açılmadı, şifre istendi (13523 {5, 0, −1} + 1)");

    int32_t wrong = 0;
    {
        // A right answer adds 0, so only a rejection ends the wait below.
        const Base::Subscription heard = B().PasswordVerified.Subscribe([&](bool isRight) { wrong += !isRight; });
        // The wrong password goes first: once the right one has opened the depot, a rejection
        // could no longer show that it stays shut.
        Try(B().Verify("bortel"));
        co_await WaitFor([&] { return wrong > 0; }, 5, "yanlış şifre: 13523 {5, 0, 1} + 1");
        Check(!B().IsOpen(), "yanlış şifre depoyu açmadı");
        Try(B().Verify(EcoDepotPwd));
        co_await WaitFor([this] { return B().IsOpen(); }, 5, "doğru şifre: depo açıldı");
    }
    // Cleared at the end, so that the next run doesn't find B's depot locked.
    const bool isCleared = Taken(B().ClearPassword(EcoDepotPwd), why);
    Check(isCleared, "B şifreyi sil (4742)");
    co_await WaitFor([this] { return B().LastPasswordResult == DepotMessages::PwdCleared; }, 5, "B 13523 {5, 0, 3}");
    Try(B().Close());
    co_await PB->Goto(31);
}

}

}
