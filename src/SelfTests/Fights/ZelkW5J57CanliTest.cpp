/*
 * Plays real deaths of one character against a running server and checks each way back to life. A
 * stage kills the character through Die, waits out the button lock, presses a button, answers the
 * question box if one comes, and lets Alive wait for the return. Readings taken before the press
 * (requests, money, points, water, place) are then compared with those after it. The stages share
 * the character and its bag, so their order counts: the points stages need a bag without water,
 * and the healer and arena stages need the second player, B.
 */
#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkRelive.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Fights/DeathFacts.h"
#include "SelfTests/Fights/PairScenario.h"
#include "SelfTests/Fights/Questions.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Activity/ZelkW5AutoCure.h"
#include "UI/Hud/ZelkW5ReliveAskUi.h"
#include "UI/Hud/ZelkW5ReliveUi.h"
#include "UI/Social/ZelkW5KilledTipsUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Questions::Answer;
using Questions::Asked;
using Questions::Wording;
using UI::ZelkW5ReliveAskUi;
using UI::ZelkW5ReliveUi;
namespace Facts = DeathFacts;
namespace Rules = Game::ZelkRelive;

/// Death, and every way back: the city, the relive point, for points, with water, in the automatic hunt, by a healer, and out of the
/// arena's prison.
class ZelkW5J57CanliTest final : public PairScenario {
    Routine Steps() override;
    Routine Prepare();
    Routine InCity();
    Routine AtSpot();
    Routine ForPoints();
    Routine HereForPoints(const char* purse, bool withPicture = false);
    Routine BackForPoints(int64_t before);
    Routine WithoutPoints();
    Routine WithWater();
    Routine WaterBrings(const char* which);
    Routine WhileHunting();
    Routine ByHealer();
    Routine OutOfArena();
    Routine Prison(size_t records);

    // Taken by value, so the coroutine owns its text across the waits even when the caller passed
    // a temporary.
    Routine Die(std::string when);
    Routine Unlocked();
    // The default leaves time for a scene change; stages that return on the spot pass 15.
    Routine Alive(double patience = 30);
    Routine GiveWater(int32_t count);
    Routine ClearWater();
    // Not a coroutine itself: the button is looked up at once, so the name need not outlive the
    // call.
    Routine Press(std::string_view name) { return Hands::Click(Panel().ButtonOf(name)); }

    static ZelkW5ReliveUi& Panel() { return *ZelkW5ReliveUi::Instance; }
    static Zelk::Shop::ZelkGameShop& Mall() { return *Systems::ZelkSystems::Modules()->Shop; }
    static std::string Plain(std::string_view raw) { return Game::ZelkTexts::Format(raw).Shown(); }
    // Sums what Find returns for the bag. At zero, "here" asks about points; above zero it uses
    // the item instead.
    static int32_t Water() { return Rules::Total(Rules::Find(Items::ZelkInventory::Instance)); }
    // Read before and after a press: an unchanged number means that no relive request went out,
    // one more means exactly one did.
    int32_t Requests() const { return client->combat->ReliveRequests; }
    std::string Where() const
    {
        return Format("sahne {0} ({1:0.0}, {2:0.0}) HP {3:0}/{4:0}", client->SceneId, Here().X, Here().Y, client->combat->Hp,
                      client->combat->MaxHp);
    }

    // The item id that the chat commands give and delete, and that the bag is searched for.
    const int32_t _water = Questions::ReliveItem();
};

namespace {

constexpr int32_t Village = 31;
constexpr uint32_t Revival = 1001309;

// Constructing this entry at namespace scope is what ties the switch to the class; no function
// here has to be called for it.
const Scenario::Entry<ZelkW5J57CanliTest> w5J57CanliTest({.Switch = "-zelkW5J57Canli",
                                                          .Tag = "[W5-J57-CANLI]",
                                                          .Report = "j57canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Files = "j57canli_",
                                                          .Pictures = "j57canli_{0:00}_{1}.png",
                                                          .Folder = "j57_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .Who = "A ",
                                                          .MostSeconds = 1500,
                                                          .PlaysHighest = true});

}

Routine ZelkW5J57CanliTest::Steps()
{
    co_await Prepare();
    co_await InCity();
    co_await AtSpot();
    co_await ForPoints();
    co_await WithWater();
    co_await WhileHunting();
    co_await BringB(Archer);
    // The remaining two stages are played with B, so without it the run ends here and keeps the
    // results so far.
    if (!b->InWorld())
        co_return;
    co_await ByHealer();
    co_await OutOfArena();
}

// Brings the character to the state that the later stages take for granted, and checks it at the
// end.
Routine ZelkW5J57CanliTest::Prepare()
{
    constexpr int32_t level = 30;
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    EndAtHome();
    co_await Goto(City, 3);
    co_await EnsureLevel(level);
    for (const char* const command : {".god 0", ".pk set 0", ".itibar reputation 1000"})
        Chat(command);
    co_await ClearWater();
    // Each part picks a branch. A PK level above zero would bring the red panel instead of the
    // three buttons, the free VIP level would make "here" send its own request instead of asking
    // about points, and water would be used before points.
    Check(Rules::PkLevel() == 0 && Rules::VipLevel() != Facts::FreeVipLevel && Water() == 0,
          "A hazır (sv ≥ 30, beyaz isim, VIP 4 değil) " + Where());
}

// ---- life and death

Routine ZelkW5J57CanliTest::Die(std::string when)
{
    // A box left over from an earlier stage would be taken for the answer to the next press, so
    // all are declined first. It is a loop because one answer can lead to another box.
    while (!Asked().empty())
        co_await Answer(false);
    Chat(".die");
    // The death is known to the combat module and the buttons belong to the panel, so both must be
    // there before a stage goes on.
    co_await Await([this] { return client->combat->Dead() && Panel().Open(); }, 10);
    Check(client->combat->Dead() && Panel().Open(),
          when + ": .die → öldü, diriliş penceresi açık (" + (Panel().RedOpen() ? "kırmızı" : "normal") + ")");
}

// Call it after Die, while the panel is open. The lock lasts 10 seconds, so 14 leave some room for
// delay.
Routine ZelkW5J57CanliTest::Unlocked()
{
    co_await WaitFor([] { return Panel().Unlocked(); }, 14, "diriliş kilidi açıldı");
}

Routine ZelkW5J57CanliTest::Alive(double patience)
{
    // Not being dead is not enough: a return to another scene also has to be finished before place
    // and scene mean anything.
    co_await WaitFor([this] { return !client->combat->Dead() && InWorld(); }, patience, "dirildi");
    // Gives the panel time to close, and the purse and bag time to follow, before this check and
    // the caller's comparisons.
    co_await Seconds(2.5);
    Check(!Panel().Open(), Format("diriliş penceresi kapandı (tip {0}) {1}", client->combat->LastReliveType, Where()));
}

Routine ZelkW5J57CanliTest::GiveWater(int32_t count)
{
    // The wait below wants the exact count. With one water left over, giving 2 would make 3 and
    // the wait would run out.
    co_await ClearWater();
    Chat(Format(".item {0} {1}", _water, count));
    co_await WaitFor([=] { return Water() == count; }, 8, Format("{0} Dirilme Suyu", count));
}

Routine ZelkW5J57CanliTest::ClearWater()
{
    // With an empty bag no command is sent, and the wait below is fulfilled at once.
    if (Water() > 0)
        Chat(Format(".delitem {0}", _water));
    co_await WaitFor([] { return Water() == 0; }, 6, "çantada su kalmadı");
}

// ---- from the three buttons

Routine ZelkW5J57CanliTest::InCity()
{
    co_await Die("1) Jiangdu");
    Check(Panel().NormalOpen() && !Panel().Unlocked(), "1) üç düğmeli pencere, kilitli; başlık «" + Plain(Panel().Title()) + "»");
    co_await Seconds(1);
    co_await Shot("1_olum_kilitli");
    // Taken before the locked press and used for both checks. If it is 4, the locked press must
    // leave 4 and the open one must make 5.
    const int32_t before = Requests();
    co_await Press("city");
    Check(Requests() == before, "1) kilitliyken tık gönderilmez");
    co_await Unlocked();
    Check(Panel().Unlocked(), Format("1) 10 sn sonra açık (kalan {0:0.0})", Panel().LockLeft()));
    co_await Shot("1_acik");
    co_await Press("city");
    // Checked right after the press, with no wait: the city button sends its request directly and
    // asks nothing.
    Check(Requests() == before + 1 && Asked().empty(), "1) «Jiangdu» → 4309 {2}, kutu yok");
    co_await Alive();
    // The scene and the relive type are both compared, since coming back to life alone would not
    // show which way was taken.
    Check(client->SceneId == City && client->combat->LastReliveType == Facts::InCity && !Panel().Open(),
          Format("1) dirildi (NUCL_RELIVE tip {0}), pencere kapandı, {1}", client->combat->LastReliveType, Where()));
}

// Coming back at the relive point costs money, so the panel asks first and the request goes out on
// agreement.
Routine ZelkW5J57CanliTest::AtSpot()
{
    const auto inventory = Items::ZelkInventory::Instance;
    co_await Die("2) Diril");
    co_await Unlocked();
    // Must be read before agreeing, as the price is worked out from the difference once the
    // character is alive.
    const int64_t money = inventory->TotalMoney();
    const int32_t before = Requests();
    co_await Press("spot");
    Check(Asked() == Wording(Facts::TxtSpotConfirm, {Facts::SpotCostText(City)}),
          "2) 68796 «" + Asked() + "» (ücret «" + Panel().CostText() + "»)");
    Check(Requests() == before, "2) onaydan önce 4309 yok");
    co_await Shot("2_diril_onay");
    co_await Answer(true);
    Check(Requests() == before + 1, "2) Tamam → 4309 {1}");
    co_await Alive();
    // Money before minus money after: 10000 and then 9400 would make 600 paid, which must equal
    // the table's price for this scene.
    const int64_t paid = money - inventory->TotalMoney(), price = Facts::SpotCost(City);
    Check(client->combat->LastReliveType == Facts::AtSpot,
          Format("2) diriliş noktasında dirildi (tip {0}) {1}", client->combat->LastReliveType, Where()));
    // A price of zero would match a payment of zero and prove nothing, hence the second condition.
    Check(paid == price && price > 0, Format("2) ödenen {0} (tablo {1})", paid, price));
}

// ---- here, for points: first the own ones, then the bound ones, until there are none

Routine ZelkW5J57CanliTest::ForPoints()
{
    // Enough for one return and not for two: 150 less the price of 100 leaves 50.
    constexpr int64_t some = Facts::InPlacePoints + 50;
    // A negative balance stands for one not yet known, and the difference sent below would be
    // wrong if worked out from it.
    co_await WaitFor([] { return Mall().TongBao >= 0 && Mall().BindTongBao >= 0; }, 8, "3) puanlar biliniyor");
    // The command adds, so the difference is sent: 30 points get 120 more, and 400 get −250.
    Chat(Format(".tongbao {0}", some - Mall().TongBao));
    co_await WaitFor([] { return Mall().TongBao == some; }, 8, "3) .tongbao 150 → 通宝 150");
    co_await HereForPoints("通宝 var", /*withPicture*/ true);
    // The own points are below the price by now, so these rounds draw on the bound ones. A bound
    // balance of 250 takes two rounds and leaves 50, which gives WithoutPoints the empty purses it
    // needs.
    while (Mall().BindTongBao >= Facts::InPlacePoints)
        co_await HereForPoints("通宝 harca");
    co_await WithoutPoints();
}

// One full round of dying and paying. It needs a bag without water and at least the price in one
// of the two purses.
Routine ZelkW5J57CanliTest::HereForPoints(const char* purse, bool withPicture)
{
    // Both purses are added up, so the same comparison holds whichever of them pays.
    const int64_t before = Mall().TongBao + Mall().BindTongBao;
    const int32_t requests = Requests();
    co_await Die(Format("3) Burada / puan ({0})", purse));
    co_await Unlocked();
    co_await Press("here");
    Check(Asked() == Wording(Facts::TxtNoWater, {std::to_string(Facts::InPlacePoints)}), "3) su yok → 68795 «" + Asked() + "»");
    if (withPicture)
        co_await Shot("3_burada_puan_onayi");
    co_await Answer(true);
    // Doubled braces print as single ones, so the report shows {3} while {0} and {1} are filled
    // in.
    Check(Requests() == requests + 1 && Asked().empty(), Format("3) {0} {1} ≥ 100 → 4309 {{3}}", purse, before));
    co_await BackForPoints(before);
}

// Expects the request to be out already, and the balance passed in to have been read before it
// was.
Routine ZelkW5J57CanliTest::BackForPoints(int64_t before)
{
    // Read while still dead, so that Alive's result can be measured against the place of death.
    const Vec2 place = Here();
    co_await Alive();
    // For example, 150 own and 200 bound points make 350 before; 250 after means that 100 were
    // paid, the exact price.
    const int64_t paid = before - Mall().TongBao - Mall().BindTongBao;
    Check(client->combat->LastReliveType == 0 && (Here() - place).Length() < 3 && paid == Facts::InPlacePoints,
          Format("3) yerinde dirildi (tip {0}) {1}; 通宝 −{2}", client->combat->LastReliveType, Where(), paid));
}

// Plays the refusal first and then, in the same death, the payment that goes through once points
// arrive.
Routine ZelkW5J57CanliTest::WithoutPoints()
{
    co_await Die("3) Burada / 通宝 yok");
    co_await Unlocked();
    const int32_t requests = Requests();
    co_await Press("here");
    Check(Asked() == Wording(Facts::TxtNoWater, {std::to_string(Facts::InPlacePoints)}), "3) 68795 «" + Asked() + "»");
    // Agreeing to pay without the points leads to a second box with one button, and no request may
    // leave.
    co_await Answer(true);
    Check(Asked() == Wording(Facts::TxtNoPoints) && Questions::HasOneButton() && Requests() == requests,
          Format("3) 通宝 {0} < 100 → 1067 «{1}» (tek düğme), 4309 yok", Mall().TongBao, Asked()));
    co_await Shot("3_puan_yetersiz");
    co_await Answer(true);
    // Closing the refusal must leave the panel usable, because the second try below presses the
    // same button.
    Check(Asked().empty() && Panel().NormalOpen() && client->combat->Dead(), "3) 1067 kapandı, pencere açık, hâlâ ölü");
    Chat(Format(".tongbao {0}", Facts::InPlacePoints));
    co_await WaitFor([] { return Mall().TongBao >= Facts::InPlacePoints; }, 8, "3) GM 通宝 verildi");
    // Read after the gift; read earlier, the 100 points given would cancel the 100 paid and the
    // difference would be 0.
    const int64_t before = Mall().TongBao + Mall().BindTongBao;
    co_await Press("here");
    co_await Answer(true);
    // Still measured from the reading before the refusal, so it also shows that the refused try
    // sent nothing.
    Check(Requests() == requests + 1, "3) şimdi 通宝 ≥ 100 → 4309 {3}");
    co_await BackForPoints(before);
}

// ---- with water

Routine ZelkW5J57CanliTest::WithWater()
{
    const auto inventory = Items::ZelkInventory::Instance;
    // One for each of the two deaths below, so the count goes from 2 to 1 to 0.
    co_await GiveWater(2);
    const int32_t uses = inventory->UsesSent, confirmed = inventory->UsesConfirmed;
    std::string why;
    why = inventory->Use(Rules::FindById(inventory, _water)).Why();
    // A silent refusal leaves nothing to wait for, so a fixed pause gives a confirmation the time
    // to show up if there were one.
    co_await Seconds(2.5);
    // The use goes out but stays unconfirmed, and both waters are still there: a living character
    // cannot spend them.
    Check(inventory->UsesSent == uses + 1 && inventory->UsesConfirmed == confirmed && Water() == 2 && !client->combat->Dead(),
          Format("4) canlıyken 4218 ({0}) → sessiz ret: su {1}", why, Water()));
    co_await WaterBrings("2 tane");
    co_await WaterBrings("son tane");
    // The total being zero is not the whole point: the item itself must be gone from the bag.
    Check(!Rules::FindById(inventory, _water), "4) son su çantadan kalktı (13327)");
}

// One death and return by water. It needs at least one in the bag and uses up exactly one.
Routine ZelkW5J57CanliTest::WaterBrings(const char* which)
{
    const auto inventory = Items::ZelkInventory::Instance;
    const auto combat = client->combat;
    const int32_t before = Water(), scene = client->SceneId, uses = inventory->UsesSent, requests = Requests();
    const Vec2 place = Here();
    co_await Die(Format("4) su ({0})", which));
    co_await Unlocked();
    Check(Panel().CountText() == std::to_string(before), "4) su sayısı «" + Panel().CountText() + "»");
    co_await Shot("4_su_var");
    // Made before the press, so that the relive event answering it falls within this record.
    const Records since(*this);
    co_await Press("here");
    // With water in the bag the item goes first: one use is sent, no box opens and the relive
    // counter stands still.
    Check(inventory->UsesSent == uses + 1 && Asked().empty() && Requests() == requests,
          "4) su önce: 4218 eşya kullan, kutu yok, 4309 yok");
    co_await Alive(15);
    // The same event type reports deaths and returns, and other characters' too, so both the flag
    // and A's id are compared.
    const auto relive = std::ranges::find_if(since.received, [this](const Net::NetEvent& event) {
        const auto* const death = event.As<Net::DeathEvent>();
        return death && death->Relive && death->Crid == ACrid();
    });
    // Stays null when no such event came; the check then fails and the report prints −1 for both
    // values.
    const auto* const back = relive == since.received.end() ? nullptr : relive->As<Net::DeathEvent>();
    Check(back && back->Info.ReliveType == 0 && back->Info.ReliveTime == 0,
          Format("4) SUNUCU NUCL_RELIVE {{tip {0}, süre {1}}}", back ? back->Info.ReliveType : -1,
                 back ? back->Info.ReliveTime : -1));
    Check(combat->LastReliveType == 0 && client->SceneId == scene && (Here() - place).Length() < 4,
          Format("4) yerinde dirildi: sahne {0} → {1}, ölüm ({2:0.0}, {3:0.0}) → {4}, pencere kapandı", scene, client->SceneId,
                 place.X, place.Y, Where()));
    // Half a point of slack, as the values are floats and may fall a fraction short of the
    // maximum.
    Check(combat->Hp >= combat->MaxHp - 0.5f && combat->Mp >= combat->MaxMp - 0.5f,
          Format("4) HP/MP tam: {0:0}/{1:0}, {2:0}/{3:0}", combat->Hp, combat->MaxHp, combat->Mp, combat->MaxMp));
    Check(Water() == before - 1, Format("4) su {0} → {1}", before, Water()));
    co_await Shot("4_su_dirildi");
}

// Nobody presses a button in this stage: the running hunt has to notice the death and use the
// water by itself.
Routine ZelkW5J57CanliTest::WhileHunting()
{
    constexpr Vec2 field{174, 119};
    constexpr int32_t revive = AutoKill::ZelkAutoKill::PisAutoRelive;
    const auto inventory = Items::ZelkInventory::Instance;
    const auto combat = client->combat;
    const auto hunt = client->ui->AutoKill;
    auto* const permission = UI::ZelkAutoKillUi::AutoKill();
    co_await GiveWater(1);
    co_await Goto(Village, 3);
    co_await Tp(field, 2);
    // The settings are copied next, and a copy made before they have loaded would later be saved
    // back over the real ones.
    co_await WaitFor([&] { return permission->SettingsLoaded(); }, 8, "4b) av ayarları");
    auto settings = permission->EditableSettings();
    // The lambda keeps its own copy from before the change, so it must be registered ahead of the
    // next line to restore the old flags.
    undo.Later([permission, settings] { permission->SaveSettings(settings).Drop(); });
    // Sets one bit and leaves the others alone: for 13 it is 1 << 13, that is 8192.
    settings.PickFlags |= 1u << revive;
    Try(permission->SaveSettings(settings));
    co_await WaitFor([&] { return permission->Wants(revive); }, 6, "4b) PIS 13 (Diril) açık");
    // The client's loop and the permission's running state are separate, and the hunt counts as on
    // when both are set.
    const auto hunts = [&] { return hunt->LoopActive && permission->Running; };
    hunt->Toggle();
    co_await WaitFor(hunts, 10, Format("4b) av açık (sahne {0})", client->SceneId));
    co_await Seconds(3);

    const int32_t uses = inventory->UsesSent, requests = Requests();
    const Vec2 place = Here();
    co_await Die("4b) avda");
    co_await Shot("4b_otoav_olum");
    co_await WaitFor([&] { return !combat->Dead(); }, 40, "4b) avda dirildi");
    // More than before, not exactly one more, because the hunt may send a use again before the
    // return arrives.
    Check(inventory->UsesSent > uses && Requests() == requests && combat->LastReliveType == 0,
          Format("4b) oto-av suyu kullandı (4218 ×{0}, 4309 yok) → NUCL_RELIVE tip {1}", inventory->UsesSent - uses,
                 combat->LastReliveType));
    const float moved = (Here() - place).Length();
    Check(moved < 4 && Water() == 0, Format("4b) yerinde dirildi (diriliş anında {0:0.0} m), su 0 {1}", moved, Where()));
    // Read once alive again, so attacks from before the death cannot pass for a hunt that goes on.
    const int32_t attacks = combat->AttacksSent;
    co_await Await([&] { return hunts() && combat->AttacksSent > attacks; }, 20);
    Check(hunts() && combat->AttacksSent > attacks, Format("4b) av sürüyor: döngü {0}, sunucu {1}, diriliş sonrası {2} saldırı",
                                                           hunt->LoopActive, permission->Running, combat->AttacksSent - attacks));
    co_await Shot("4b_otoav_dirildi");
    hunt->Toggle();
    co_await WaitFor([&] { return !hunt->LoopActive && !permission->Running; }, 6, "4b) av kapandı");
    // The hunt went on with no water left, so it may have ended in another death. Going back to
    // the city needs a living character.
    if (combat->Dead()) {
        co_await Unlocked();
        co_await Press("city");
        co_await Alive();
    }
    co_await Goto(City, 3);
}

// ---- with another player

Routine ZelkW5J57CanliTest::ByHealer()
{
    const auto offer = ZelkW5ReliveAskUi::Instance;
    // Four units beside A, so that the healer is near when the skill is cast.
    co_await PutB(Here() + Vec2{4, 0});
    co_await TeamUp();
    Check(Systems::ZelkSystems::Modules()->Team->InTeam(), "5) B ile aynı takım");
    co_await Die("5) diriltme");
    co_await Seconds(1.5);
    co_await b->UseSkill(Revival, ACrid(), Here());
    co_await WaitFor([&] { return offer->Open(); }, 8, "5) B'nin 1001309 → A'ya 13200 teklif kutusu");
    // Without the offer there is no box to read or click, and the rest of the stage would have
    // nothing to work on.
    if (!offer->Open())
        co_return;
    // Climbs from both nodes until two ancestors share a parent, then compares their places among
    // its children. Child 5 lies above child 2; without a common parent the answer is false.
    const auto isAbove = [](Engine::Ref<Engine::Node> upper, Engine::Ref<Engine::Node> lower) {    // within what holds both
        for (; upper && upper->Parent(); upper = upper->Parent())
            for (Engine::Ref<Engine::Node> under = lower; under && under->Parent(); under = under->Parent())
                if (upper->Parent() == under->Parent())
                    return upper->SiblingIndex() > under->SiblingIndex();
        return false;
    };
    // Being uncovered at this moment and being later in the order are checked separately, along
    // with the healer's name in the text.
    Check(Eyes::IsUncovered(*offer->WindowRect()) && isAbove(&offer->WindowRect()->MyNode(), &Panel().NormalRect()->MyNode())
              && Base::Contains(Plain(offer->Text()), b->SelfInit->PlayerName),
          "5) teklif kutusu diriliş penceresinin üstünde: «" + Plain(offer->Text()) + "»");
    co_await Shot("5_diriltme_teklifi");
    co_await Hands::Click(Eyes::Find("BN_OK"));
    co_await Alive(15);
    Check(!client->combat->Dead() && !Panel().Open(), "5) 4741 → dirildi, pencere kapandı " + Where());
    co_await Shot("5_dirildi");
    co_await LeaveTeam();
}

Routine ZelkW5J57CanliTest::OutOfArena()
{
    // An upper limit for the strikes below, so that hits which do no harm cannot keep the loop
    // going.
    constexpr int32_t mostAttacks = 40;
    co_await EnterArena();
    Check(CampOf(ACrid()) == Red, Format("6) A 147'de kırmızı kampta ({0})", CampOf(ACrid())));
    co_await BEntersArena(Blue);
    co_await MeetInArena(3);
    Check(CampOf(BCrid()) == Blue, Format("6) B mavi kampta yanında (kamp {0})", CampOf(BCrid())));
    if (!B())
        co_return;
    const auto cure = UI::ZelkW5AutoCure::Instance;
    // The old threshold is captured now, before it is changed, and put back without saving, so the
    // player's stored setting stays as it was.
    undo.Later([cure, before = cure->HpThreshold] {
        if (cure)
            cure->SetThreshold(/*hp*/ true, before, /*save*/ false);
    });
    // At zero the automatic cure no longer works against the low health that the next command
    // sets.
    cure->SetThreshold(/*hp*/ true, 0, /*save*/ false);
    Chat(".pk hp 1");
    // Five percent of the maximum: with 2000 it waits for 100 or less, which a few strikes can
    // finish.
    co_await WaitFor([this] { return client->combat->Hp <= 0.05f * client->combat->MaxHp; }, 6,
                     "A ön hazırlık: oto-iksir kapalı, .pk hp 1");
    // Read before the first strike, as Prison expects exactly one record more.
    const size_t records = UI::ZelkW5KilledTipsUi::Instance->Records();
    for (int32_t attack = 0; attack < mostAttacks && !client->combat->Dead(); attack++)
        co_await b->Strike(ACrid(), Here());
    co_await WaitFor([] { return Panel().Open(); }, 5, "6) diriliş penceresi");
    Check(client->combat->Dead() && Panel().RedOpen() && Panel().Kind() == Rules::RedKind::Prison,
          Format("6) B'nin vuruşuyla öldü → kırmızı pencere ({0}) HP {1:0}", Panel().RedOpen() ? "Prison" : "kapalı",
                 client->combat->Hp));
    // Prison reads and presses the red button, so it makes sense only while that panel is open.
    if (Panel().RedOpen())
        co_await Prison(records);
    co_await b->Goto(City);
    co_await Goto(City);
}

// Follows the red panel from locked to used, with the killer's icon and list in between. The
// argument is the number of killer records before the fight.
Routine ZelkW5J57CanliTest::Prison(size_t records)
{
    const auto killers = UI::ZelkW5KilledTipsUi::Instance;
    const std::string killer = b->SelfInit->PlayerName;
    const std::string caption = Eyes::Read(Panel().ButtonOf("red")->MyNode());
    // The title counts down, so just the word for seconds is looked for; the description does not
    // change and is compared whole.
    Check(caption == "ÜCRETLİ" && !Panel().ButtonOf("red")->Interactable() && Base::Contains(Plain(Panel().Title()), "saniye")
              && Plain(Panel().Desc()) == Wording(Facts::TxtPrisonDesc),
          "6) «" + caption + "» gri; «" + Plain(Panel().Title()) + "» / «" + Plain(Panel().Desc()) + "»");
    co_await WaitFor([&] { return killers->IconShown(); }, 4, "6) katil simgesi");
    Check(killers->Records() == records + 1 && Base::Contains(Plain(killers->Tip()), killer),
          "6) katil simgesi, ipucu «" + Plain(killers->Tip()) + "»");
    killers->TipTest(true);
    co_await Shot("6_147_olum");
    killers->TipTest(false);
    const int32_t requests = Requests();
    co_await Press("red");
    Check(Requests() == requests, "6) kilitliyken tık gönderilmez");
    // Clicking the icon opens the list of killers while the button lock is still running.
    co_await Hands::Click(killers->IconRect());
    // The emptiness test comes before front(), which must not be called on an empty list.
    Check(killers->ListOpen() && !killers->Shown().empty() && Base::Contains(Plain(killers->Shown().front()), killer),
          "6) kayıt penceresi «" + (killers->Shown().empty() ? "" : Plain(killers->Shown().front())) + "»");
    co_await Shot("6_katil_kayit");
    killers->Close();
    co_await Unlocked();
    co_await Shot("6_147_acik");
    co_await Press("red");
    // Measured from before the locked press, so both presses together may have sent a single
    // request.
    Check(Requests() == requests + 1, "6) 10 sn sonra → 4309 {1}");
    co_await Alive();
    Check(!client->combat->Dead() && !Panel().Open(), Format("6) dirildi (tip {0}, 声誉 {1}) {2}", client->combat->LastReliveType,
                                                             Systems::ZelkSystems::Modules()->Repute->Reputation, Where()));
    co_await Shot("6_147_dirildi");
}

}
