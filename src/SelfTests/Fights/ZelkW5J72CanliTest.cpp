#include "Engine/Core/Scene.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkGather.h"
#include "Features/Travel/ZelkGatherVisual.h"
#include "Features/ZelkSystems.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Presentation/Fx/ZelkHedefHalka.h"
#include "SelfTests/Fights/Questions.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Fx::ZelkHedefHalka;
using UI::ZelkW5Hud;
using UI::ZelkW5OnlinePrizeUi;

/// The bar of gathering above the prize for being online; a monster that is a friend beside one that isn't; and whose guild holds an
/// NPC's post.
class ZelkW5J72CanliTest final : public Scenario {
    Routine Steps() override;
    Routine Gathering();
    Routine Sides();
    Routine Meet(uint32_t kind, ZelkHedefHalka::Iliski relation);
    Routine Owners();

    Npc NearestOf(uint32_t kind) const
    {
        for (const Npc& npc : NearestFirst(Npcs(), Here()))
            if (npc->excelId == kind && !npc->dead)
                return npc;
        return {};
    }
};

namespace {

constexpr int32_t City = 1;
constexpr Base::Vec2 Herbs{604, 676};
constexpr uint32_t Friend = 12065, Enemy = 18108, Keeper = 30424;

const Scenario::Entry<ZelkW5J72CanliTest> entry({.Switch = "-zelkW5J72Canli",
                                                 .Tag = "[W5-J72-CANLI]",
                                                 .Report = "j72canli.txt",
                                                 .Form = ReportForm::Lines,
                                                 .Files = "j72canli_",
                                                 .Width = 1920,
                                                 .Height = 1080,
                                                 .MostSeconds = 600});

}

Routine ZelkW5J72CanliTest::Steps()
{
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    co_await Goto(City, 3);
    co_await Gathering();
    co_await Sides();
    co_await Owners();
}

Routine ZelkW5J72CanliTest::Gathering()
{
    const auto hud = ZelkW5Hud::Instance;
    const auto prize = ZelkW5OnlinePrizeUi::Instance;
    Check(hud && prize, "W5 HUD ve çevrimiçi ödül penceresi");
    if (!hud || !prize)
        co_return;
    co_await Tp(Herbs + Vec2{0, 1.2f}, 2);
    UI::ZelkW5SystemMenuUi::Instance->ClickOnlinePrizeTemp();
    co_await WaitFor([&] { return prize->Open(); }, 6, "sunucu ödül penceresini açtı (13523 {45})");
    undo.Later([compact = ZelkW5OnlinePrizeUi::PreferCompact()] { ZelkW5OnlinePrizeUi::SetPreferCompact(compact); });
    if (!prize->ItemOpen())
        prize->Swap(/*toBar*/ false);

    const auto* const gather = Systems::ZelkSystems::Modules()->Gather;
    const auto visual = Engine::FindAny<World::ZelkGatherVisual>();
    const World::ZelkItemBox* box = nullptr;
    co_await WaitFor([&] { return (box = gather->Nearest(Here(), 0, 6)) && box->CanCollect(); }, 10, "yakında toplanabilir kutu");
    if (!box || !visual)
        co_return;
    std::string why;
    Check(visual->CollectAt(box->Crid, why), "toplama isteği " + why);
    co_await WaitFor([&] { return hud->CastShown(); }, 8, "toplama çubuğu açıldı");
    co_await Seconds(0.8);
    const auto bar = hud->CastCanvas();
    const auto under = prize->ShownRect()->MyNode().FindAbove<Engine::Ui::Canvas>();
    Check(bar && under && bar->SortingOrder() > under->SortingOrder(), "çubuk kendi tuvalinde, ödül penceresinin üstünde");
    co_await Shot("toplama_odul");
    co_await WaitFor([&] { return !hud->CastShown(); }, 12, "toplama bitti, çubuk kapandı");
    prize->TestHide();
}

// ---- friend and enemy

Routine ZelkW5J72CanliTest::Sides()
{
    co_await Meet(Friend, ZelkHedefHalka::Dost);
    co_await Meet(Enemy, ZelkHedefHalka::Dusman);
    client->combat->SelectTarget({});
    client->camRig->target = &client->Self->MyNode();
    Chat(".kill all");
    co_await Seconds(1.5);
}

Routine ZelkW5J72CanliTest::Meet(uint32_t kind, ZelkHedefHalka::Iliski relation)
{
    Chat(Format(".birthmonster {0}", kind));
    co_await WaitFor([=, this] { return bool(NearestOf(kind)); }, 10, Format("canavar {0} doğdu", kind));
    const Npc monster = NearestOf(kind);
    if (!monster)
        co_return;
    client->combat->SelectTarget(monster);
    co_await Seconds(0.8);
    const auto hud = ZelkW5Hud::Instance;
    const bool isEnemy = relation == ZelkHedefHalka::Dusman;
    Check(hud->TargetShown() && !hud->TargetPercentText().empty() && hud->TargetRedRingShown() == isEnemy
              && ZelkHedefHalka::Instance->Renk() == relation,
          Format("{0} canavar «{1}» (taraf {2}): hedef çerçevesi, kırmızı halka {3}, ayak halkası {4}",
                 isEnemy ? "düşman" : "dost", monster->displayName, monster->gameSide, hud->TargetRedRingShown(),
                 ZelkHedefHalka::Instance->Renk()));
    client->camRig->target = &monster->MyNode();
    client->camRig->SnapNow();
    co_await Seconds(0.4);
    co_await Shot(isEnemy ? "dusman_canavar" : "dost_canavar");
}

// ---- who holds a post

Routine ZelkW5J72CanliTest::Owners()
{
    constexpr uint32_t nobody = 24882, occupied = 24886;
    constexpr const char* guild = "Bozkurtlar";
    Chat(Format(".isgal lonca {0}", guild));
    Chat(Format(".isgal git {0}", Keeper));
    co_await WaitFor([this] { return InWorld() && NearestOf(Keeper); }, 40, "işgal NPC'si 30424");
    co_await Seconds(2);
    const Npc keeper = NearestOf(Keeper);
    if (!keeper)
        co_return;
    const auto line = [crid = keeper->crid] {
        const auto visual = Systems::ZelkSystems::Modules()->Title->Visual;
        visual->Refresh();
        return Engine::Ui::Markup::Trusted(visual->DrawnNpcCorps(crid)).Shown();
    };
    for (const auto& [owner, wanted] :
         {std::pair("-1", Questions::Wording(nobody)), std::pair("ben", Questions::Wording(occupied, {guild}))}) {
        Chat(Format(".isgal sahip {0} {1}", Keeper, owner));
        co_await WaitFor([&] { return line() == wanted; }, 8, Format("sahip {0} → muhafızın başında «{1}»", owner, wanted));
        Step("satır: «" + line() + "»");
        co_await Shot(std::string("isgal_npc_") + owner);
    }
    Chat(Format(".isgal sahip {0} -1", Keeper));
    co_await Seconds(1);
}

}
