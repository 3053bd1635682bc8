#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkVipPet.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "UI/Contest/ZelkContestUi.h"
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

    ZelkVipPet& P() const { return *SA->VipPet; }
    std::optional<VipPetFunInfo> Function(const std::function<bool(const VipPetFunInfo&)>& test) const;
};

const SocialPart::Entry<VipPetTest> entry("vipevcil");

Routine VipPetTest::Play()
{
    Tables();
    Check(P().ListMessages > 0, "girişte 13271 {1} geldi");
    co_await EcoClearIfFull(nullptr);
    co_await Gm(".vippet switch 1 1", "VipPetSwitch 1, PetShowSwitch 1");
    co_await Gm(".vippet clear", "VIP evcil yok");
    co_await Hatch();
    if (P().Pet()) {
        co_await Money();
        co_await Grow();
        co_await Shop();
        co_await Feed();
        co_await Window();
        co_await Release();
    }
    co_await Wipe({PetItem, PetFood});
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
    for (const VipPetFunInfo& function : ZelkVipPet::Functions(P().Pet()))
        if (test(function))
            return function;
    return std::nullopt;
}

Routine VipPetTest::Result(size_t before, int32_t code)
{
    co_await WaitFor([&] { return std::count(P().Returns.begin() + std::ptrdiff_t(before), P().Returns.end(), code) > 0; }, 5,
                     Format("13272 {{{0}}} {1}", code, ZelkVipPet::ReturnText(code)));
}

Routine VipPetTest::Hatch()
{
    co_await Give(PetItem);
    const int32_t before = P().AddMessages;
    const size_t told = P().RollTexts.size();
    Sends("660600 kullanıldı", [this](std::string& why) { return given && inventory->Use(given, why); });
    co_await WaitFor([&] { return P().AddMessages > before; }, 6, "13271 {3}");
    const VipPetInfo* const pet = P().Pet();
    Mark("added", pet && pet->TypeId == PetItem && pet->Level == 1 && P().RollTexts.size() > told,
         Format("evcil eklendi: '{0}'", P().RollTexts.empty() ? "" : P().RollTexts.back()));
}

Routine VipPetTest::Money()
{
    const auto brings = Function([](const VipPetFunInfo& function) { return function.FunType == VipPetFun::GetMoney; });
    if (!brings)
        co_return Fail("sv 1'de para işlevi yok");
    const int64_t money = Mine().BoundMoney;
    Sends(Format("GET_MONEY işlev {0}", brings->Id), [&](std::string& why) { return P().Use(&*brings, why); });
    co_await WaitFor(
        [&] { return ZelkVipPet::UsedToday(P().Pet(), brings->Id) && Mine().BoundMoney == money + brings->GetMoney; }, 5,
        "13271 {2}: kullanıldı, para geldi");
    const size_t before = P().Returns.size();
    Sends("aynı gün ikinci para isteği", [&](std::string& why) { return P().Use(&*brings, why); });
    co_await WaitFor([&] { return P().Returns.size() > before; }, 5, "13272 (ikinci kullanım)");
    Mark("money", Mine().BoundMoney == money + brings->GetMoney,
         "ikinci kez para yok: " + ZelkVipPet::ReturnText(P().LastReturn));
}

Routine VipPetTest::Grow()
{
    const size_t before = P().Returns.size();
    co_await Gm(".vippet grow 2500", "VIP evcil: sv");
    co_await Result(before, Protocol::Game::VipPetReturn::LevelUp);
    co_await WaitFor([this] { return P().Pet() && P().Pet()->Level > 2; }, 3, "13271 {2}");
    Mark("grow", P().LevelUpLevel > 2, Format("büyüme: 13272 {{16}} sv {0}", P().LevelUpLevel));
}

Routine VipPetTest::Shop()
{
    const auto opens = Function([](const VipPetFunInfo& function) { return function.Id == RemoteShop; });
    if (!opens)
        co_return Fail("büyüyen evcilde işlev 33 yok");
    Sends("işlev 33", [&](std::string& why) { return P().Use(&*opens, why); });
    co_await WaitFor([this] { return inventory->Shop && inventory->Shop->Group == ShopGroup; }, 5,
                     "13193 {9, 505} → dükkân penceresi");
    Mark("shop", P().RemoteShopGroup == ShopGroup && inventory->Shop && !inventory->Shop->Rows.empty(),
         Format("uzak dükkân grup {0}", P().RemoteShopGroup));
    co_await Shot("vipevcil_dukkan");
    inventory->CloseShop();
    co_await WaitFor([this] { return !inventory->Shop; }, 4, "dükkân kapandı");
}

Routine VipPetTest::Feed()
{
    co_await Give(PetFood);
    const int32_t food = P().Pet()->Food;
    const size_t before = P().Returns.size();
    Sends("besle", [this](std::string& why) { return P().AddFood(why); });
    co_await Result(before, Protocol::Game::VipPetReturn::EatOk);
    co_await WaitFor([&] { return P().Pet() && P().Pet()->Food > food; }, 3, "yem arttı");
}

Routine VipPetTest::Window()
{
    ZelkVipPet::ClientSwitchOverride = 1;
    undo.Later([] { ZelkVipPet::ClientSwitchOverride.reset(); });
    const auto& contest = client->ui->Contest;
    co_await Frames(2);
    contest->TogglePet();
    co_await Frames(2);
    contest->RedrawAll();
    Mark("window", contest->PetButtonShown() && contest->PetOpen() && !contest->PetHead().empty() && !contest->PetRow(0).empty(),
         Format("evcil penceresi: '{0}', ilk satır '{1}'", Short(contest->PetHead()), contest->PetRow(0)));
    co_await Shot("vipevcil_pencere");
    contest->TogglePet();
    ZelkVipPet::ClientSwitchOverride.reset();
}

Routine VipPetTest::Release()
{
    const size_t before = P().Returns.size();
    Sends("sal", [this](std::string& why) { return P().Release(why); });
    co_await Result(before, Protocol::Game::VipPetReturn::DeleteOk);
    Mark("release", P().Pets.empty(), Format("salındı: evcil {0}", P().Pets.size()));
}

}

}
