/*
 * Takes a VIP pet through its whole life on a live server: hatched from an item, used for money,
 * grown, its remote shop opened, fed, shown in the window and let go. The steps after hatching run
 * only when there is a pet, and some of them read it without a further test. Result codes pile up
 * in Returns; a step remembers the size before sending and looks at what came after. The client
 * switch is overridden for the button and the window, and the server switches are turned on at the
 * start and off at the end.
 */
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkVipPet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "SelfTests/Records.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::VipPetInfo;
using Vip::VipPetFunInfo;
using Vip::ZelkVipPet;
namespace VipPetFun = Protocol::Game::VipPetFun;

namespace {

constexpr int32_t PetItem = 660600, PetFood = 651233, RemoteShop = 33, ShopGroup = 505;

/// A VIP pet is hatched, brings money, grows, opens its shop, eats, shows itself in its window, and is let go.
class VipPetTest final : public CraftPart {
    Routine Play() override;
    void Tables();
    Routine Hatch();
    Routine Money();
    Routine Grow();
    Routine Shop();
    Routine Feed();
    Routine Window();
    Routine Release();

    /// Waits for a result with that code.
    Routine Result(size_t before, int32_t code);
    // before has to be a size of Returns read earlier, because subspan must not start beyond the
    // end.
    std::string Results(size_t before) const { return List(std::span(P().Returns).subspan(before), ","); }

    ZelkVipPet& P() const { return *SA->VipPet; }
    std::optional<VipPetFunInfo> Function(const std::function<bool(const VipPetFunInfo&)>& test) const;
};

const SocialPart::Entry<VipPetTest> vipPetTest("vipevcil");

Routine VipPetTest::Play()
{
    Tables();
    // The override belongs to the class and outlives this test object, so its reset is put into
    // undo before the first change.
    undo.Later([] { ZelkVipPet::ClientSwitchOverride.reset(); });
    ZelkVipPet::ClientSwitchOverride = 0;
    co_await Frames(2);
    Check(!ZelkVipPet::ButtonVisible() && !client->ui->Contest->PetButtonShown(),
          "VipPetSwitch 0 → HUD düğmesi gizli (orijinal gibi)");
    ZelkVipPet::ClientSwitchOverride.reset();
    Mark("login", P().ListMessages > 0, Format("girişte 13271 {{1}} geldi ({0}; {1} evcil)", P().ListMessages, P().Pets.size()));
    co_await EcoClearIfFull(nullptr);
    co_await Gm(".vippet switch 1 1", "VipPetSwitch 1, PetShowSwitch 1");
    json.Set("server", !reply.empty());
    // Starts without a pet, so that the one Hatch finds is the one it hatched.
    co_await Gm(".vippet clear", "VIP evcil yok");
    co_await Hatch();
    // The order matters: Shop looks for its function in the grown pet, and Release comes last
    // since it leaves no pet.
    if (P().Pet()) {
        co_await Money();
        co_await Grow();
        co_await Shop();
        co_await Feed();
        co_await Window();
        co_await Release();
    }
    co_await Gm(".vippet switch 0 0", "VipPetSwitch");
    Check(reply.starts_with("VipPetSwitch 0, PetShowSwitch 0"), "anahtarlar geri: " + reply);
    co_await Wipe({PetItem, PetFood});
    // The flags are looked up by the names given to Mark, so a renamed mark has to be renamed here
    // too.
    const auto went = [this](const char* flag) { return json[flag].Bool(); };
    Step(Format("VIP evcil: giriş {0} sunucu {1} ekleme {2} para {3} büyüme {4} ", went("login"), went("server"), went("added"),
                went("money"), went("grow"))
         + Format("dükkân {0} besleme {1} pencere {2} salma {3}; olaylar: {4}", went("shop"), went("food"), went("window"),
                  went("release"), LastLines(P().Events, 10)));
}

void VipPetTest::Tables()
{
    const auto& tables = ZelkVipPet::Tables();
    Step(Format("{0}; istemci VipPetSwitch = {1}", ZelkVipPet::Source(), ZelkVipPet::ClientSwitch()));
    Check(!tables.Pets.Rows.empty() && !tables.Infos.Rows.empty() && tables.InfoOrZero(RemoteShop).UiId == ShopGroup,
          Format("tablolar: {0} evcil, {1} işlev, işlev 33 = panel 505", tables.Pets.Count(), tables.Infos.Count()));
    const VipPetInfo young{.Id = 1, .TypeId = PetItem, .Level = 1};
    std::vector<std::string> functions;
    for (const VipPetFunInfo& function : ZelkVipPet::Functions(&young))
        functions.push_back(Format("{0}(tür {1})", function.Id, function.FunType));
    Check(!functions.empty(), "660600 sv 1 işlevleri: " + Base::Join(functions, ", "));
}

std::optional<VipPetFunInfo> VipPetTest::Function(const std::function<bool(const VipPetFunInfo&)>& test) const
{
    // Asks for the list anew, since it is drawn from the pet as it is now. The first match is
    // returned as a copy, which stays valid over later waits; nullopt means that no function
    // passes the test.
    for (const VipPetFunInfo& function : ZelkVipPet::Functions(P().Pet()))
        if (test(function))
            return function;
    return std::nullopt;
}

Routine VipPetTest::Result(size_t before, int32_t code)
{
    // Counts from before on, so that an older result with the same code does not end the wait. The
    // iterators are taken again at each poll, because a growing Returns may move its storage.
    co_await WaitFor([&] { return std::count(P().Returns.begin() + std::ptrdiff_t(before), P().Returns.end(), code) > 0; }, 5,
                     Format("13272 {{{0}}} {1}", code, ZelkVipPet::ReturnText(code)));
}

Routine VipPetTest::Hatch()
{
    co_await Give(PetItem);
    const int32_t before = P().AddMessages;
    const size_t told = P().RollTexts.size();
    std::string why = "eşya yok";
    // given may be null when the item did not arrive; Use is then not called and why keeps its
    // first text.
    const bool used = given && Taken(inventory->Use(given), why);
    Check(used, Format("{0} kullanıldı ({1})", PetItem, why));
    co_await WaitFor([&] { return P().AddMessages > before; }, 6, "13271 {3}");
    const VipPetInfo* const pet = P().Pet();
    Mark("added", pet && pet->TypeId == PetItem && pet->Level == 1 && P().RollTexts.size() > told,
         Format("evcil eklendi: #{0} tür {1} sv {2}; '{3}'", pet ? pet->Id : 0, pet ? pet->TypeId : 0, pet ? pet->Level : 0,
                P().RollTexts.empty() ? "" : P().RollTexts.back()));
}

Routine VipPetTest::Money()
{
    const auto brings = Function([](const VipPetFunInfo& function) { return function.FunType == VipPetFun::GetMoney; });
    if (!brings)
        co_return Fail("sv 1'de para işlevi yok");
    const int64_t money = Mine().BoundMoney;
    const size_t first = P().Returns.size();
    Sends(Format("GET_MONEY işlev {0}", brings->Id), [&] { return P().Use(&*brings); });
    // The use is done when both hold: the function is marked as used today and the bound money has
    // risen by the exact sum. Either may show first.
    co_await WaitFor(
        [&] { return ZelkVipPet::UsedToday(P().Pet(), brings->Id) && Mine().BoundMoney == money + brings->GetMoney; }, 5,
        "13271 {2} (para)");
    Step(Format("GET_MONEY işlev {0}: 13271 {{2}}, 13272 [{1}], kullanılan [{2}]", brings->Id, Results(first),
                List(P().Pet()->Used, ",")));
    // The second request still has to be sent and answered, but must not pay: the mark below
    // compares with one payment, not two.
    const size_t before = P().Returns.size();
    Sends("aynı gün ikinci para isteği", [&] { return P().Use(&*brings); });
    co_await WaitFor([&] { return P().Returns.size() > before; }, 5, "13272 (ikinci kullanım)");
    UI::ZelkMsgBallUi::EscCancel();    // the box that says so
    Mark("money", Mine().BoundMoney == money + brings->GetMoney,
         Format("aynı gün ikinci para isteği → 13272 [{0}] ({1})", Results(before), ZelkVipPet::ReturnText(P().LastReturn)));
}

Routine VipPetTest::Grow()
{
    const size_t before = P().Returns.size();
    co_await Gm(".vippet grow 2500", "VIP evcil: sv");
    co_await Result(before, Protocol::Game::VipPetReturn::LevelUp);
    // The result carries the new level by itself, while the pet's own record follows in another
    // message and needs its own wait.
    co_await WaitFor([this] { return P().Pet() && P().Pet()->Level > 2; }, 3, "13271 {2}");
    Mark("grow", P().LevelUpLevel > 2,
         Format("büyüme: 13272 {{16}} sv {0}, evcil sv {1}", P().LevelUpLevel, P().Pet() ? P().Pet()->Level : 0));
}

Routine VipPetTest::Shop()
{
    const auto opens = Function([](const VipPetFunInfo& function) { return function.Id == RemoteShop; });
    if (!opens)
        co_return Fail("büyüyen evcilde işlev 33 yok");
    Sends("işlev 33", [&] { return P().Use(&*opens); });
    // Compares the group as well, since any other open shop would fill the same field.
    co_await WaitFor([this] { return inventory->Shop && inventory->Shop->Group == ShopGroup; }, 5, "13193 {9, 505}");
    std::vector<std::string> goods;
    if (inventory->Shop)
        for (const Items::ZelkShopRow& row : inventory->Shop->Rows)
            goods.push_back(Format("{0}:{1}", row.ItemId, row.UnitPrice));
    Mark("shop", P().RemoteShopGroup == ShopGroup && !goods.empty(),
         Format("işlev 33 → 13193 {{9, {0}}} → uzak dükkân grup {1}, {2} mal ({3})", P().RemoteShopGroup,
                inventory->Shop ? inventory->Shop->Group : 0, goods.size(), Base::Join(goods, ", ")));
    co_await Shot("vipevcil_dukkan");
    inventory->CloseShop();
    co_await WaitFor([this] { return !inventory->Shop; }, 4, "dükkân kapandı");
}

Routine VipPetTest::Feed()
{
    co_await Give(PetFood);
    // Read without a null test: Play comes here only if hatching gave a pet, and no step before
    // this one releases it.
    const int32_t food = P().Pet()->Food;
    const size_t before = P().Returns.size();
    Sends("besle", [this] { return P().AddFood(); });
    co_await Result(before, Protocol::Game::VipPetReturn::EatOk);
    // A good result code alone does not pass. The food value has to rise too, and it may arrive
    // after the code.
    co_await WaitFor([&] { return P().Pet() && P().Pet()->Food > food; }, 3, "yem");
    const int32_t now = P().Pet() ? P().Pet()->Food : 0;
    Mark("food", now > food, Format("besleme: 13272 [{0}], yem {1} → {2}", Results(before), food, now));
}

Routine VipPetTest::Window()
{
    ZelkVipPet::ClientSwitchOverride = 1;
    const auto& contest = client->ui->Contest;
    co_await Frames(2);
    // A toggle: this call opens the window and the one at the end closes it, so the calls have to
    // stay paired.
    contest->TogglePet();
    co_await Frames(2);
    contest->RedrawAll();
    const bool tellsLevel =
        Base::Contains(contest->PetHead(), "sv") || Base::Contains(contest->PetHead(), UI::ZelkNoticeOut::T(2740));
    Mark("window", contest->PetButtonShown() && contest->PetOpen() && tellsLevel && !contest->PetRow(0).empty(),
         Format("evcil penceresi: '{0}', ilk satır '{1}'", Short(contest->PetHead()), contest->PetRow(0)));
    co_await Shot("vipevcil_pencere");
    contest->TogglePet();
    ZelkVipPet::ClientSwitchOverride.reset();
}

Routine VipPetTest::Release()
{
    const size_t before = P().Returns.size();
    Sends("sal", [this] { return P().Release(); });
    co_await Result(before, Protocol::Game::VipPetReturn::DeleteOk);
    // The code reports the deletion; the empty list shows that the client has dropped the pet as
    // well.
    Mark("release", P().Pets.empty(), Format("salındı: 13272 [{0}], evcil {1}", Results(before), P().Pets.size()));
}

}

}
