/*
 * Checks three pieces of display in a live session: the gathering bar over the online prize
 * window, the rings and frame of a friendly and a hostile monster, and the line over an NPC that
 * names the holder of its post. Steps runs them in turn, starting in the home city, where the
 * first part finds its herbs. The parts share no fields; the last two set up their situation with
 * chat commands and then poll NearestOf until the unit they need has appeared. The camera is left
 * on a monster by Meet and is brought back by Sides.
 */
#include "Engine/Core/Scene.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Character/ZelkTitles.h"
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
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudCast.h"
#include "UI/Hud/ZelkW5HudTarget.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Fx::ZelkHedefHalka;
using UI::HudPlaces;
using UI::ZelkW5HudCast;
using UI::ZelkW5HudTarget;
using UI::ZelkW5OnlinePrizeUi;

/// The bar of gathering above the prize for being online; a monster that is a friend beside one that isn't; and whose guild holds an
/// NPC's post.
class ZelkW5J72CanliTest final : public Scenario {
    Routine Steps() override;
    Routine Gathering();
    Routine Sides();
    Routine Meet(uint32_t kind, ZelkHedefHalka::Iliski relation);
    Routine Owners();

    // The list is sorted by distance, so the first living match is the nearest one. An empty
    // handle means none is there yet, which lets callers poll this while a unit is still on its
    // way.
    Npc NearestOf(uint32_t kind) const
    {
        for (const Npc& npc : NearestFirst(Npcs(), Here()))
            if (npc->excelId == kind && !npc->dead)
                return npc;
        return {};
    }
};

namespace {

constexpr int32_t HomeCity = 1;
constexpr Base::Vec2 Herbs{604, 676};
// Compared with excelId in NearestOf and also written into the chat commands, so that the unit
// asked for and the one looked for agree.
constexpr uint32_t FriendNpc = 12065, EnemyNpc = 18108, KeeperNpc = 30424;

const Scenario::Entry<ZelkW5J72CanliTest> w5J72CanliTest({.Switch = "-zelkW5J72Canli",
                                                          .Tag = "[W5-J72-CANLI]",
                                                          .Report = "j72canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Files = "j72canli_",
                                                          .Folder = "j72_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 600,
                                                          .PlaysHighest = true});

}

Routine ZelkW5J72CanliTest::Steps()
{
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    co_await Goto(HomeCity, 3);
    co_await Gathering();
    co_await Sides();
    co_await Owners();
}

Routine ZelkW5J72CanliTest::Gathering()
{
    const auto hud = ZelkW5HudCast::Instance;
    const auto prize = ZelkW5OnlinePrizeUi::Instance;
    Check(hud && prize,
          Format("W5 HUD ve çevrimiçi ödül penceresi (sahne {0}, ben ({1:0.0}, {2:0.0}))", client->SceneId, Here().X, Here().Y));
    if (!hud || !prize)
        co_return;
    // Stands slightly beside the spot, well inside the radius of 6 in which a box is looked for
    // below.
    co_await Tp(Herbs + Vec2{0, 1.2f}, 2);
    UI::ZelkW5SystemMenuUi::Instance->ClickOnlinePrizeTemp();
    co_await WaitFor([&] { return prize->Open(); }, 6, "sunucu ödül penceresini açtı (13523 {45})");
    // The current preference is read here, when the capture is made, and not when the undo runs.
    // It therefore has to come before the Swap that may follow.
    undo.Later([compact = ZelkW5OnlinePrizeUi::PreferCompact()] { ZelkW5OnlinePrizeUi::SetPreferCompact(compact); });
    // The bar is to be compared with the item form of the window, so the window is switched only
    // if that form isn't already open.
    if (!prize->ItemOpen())
        prize->Swap(/*toBar*/ false);

    const auto* const gather = Systems::ZelkSystems::Modules()->Gather;
    const auto visual = Engine::FindAny<World::ZelkGatherVisual>();
    const World::ZelkItemBox* box = nullptr;
    // The lambda fills box while it polls and stops at the first one that can be collected. Null
    // after ten seconds means nothing lay within reach, and the part ends there.
    co_await Await([&] { return (box = gather->Nearest(Here(), 0, 6)) && box->CanCollect(); }, 10);
    Check(box, "yakında toplanabilir kutu");
    if (!box || !visual)
        co_return;
    std::string why;
    const bool isAsked = Taken(visual->CollectAt(box->Crid), why);
    Check(isAsked, Format("toplama isteği: {0} {1}", isAsked, why));
    co_await Await([&] { return hud->CastShown(); }, 8);
    Check(hud->CastShown(), "orijinal toplama çubuğu açıldı «" + hud->CastShownText() + "»");
    co_await Seconds(0.8);
    const auto bar = hud->CastCanvas();
    const auto under = prize->ShownRect()->MyNode().FindAbove<Engine::Ui::Canvas>();
    // The bar has to sort by its own order and lie strictly higher: 20 over 10 passes, 10 over 10
    // doesn't. In the report -1 stands for a canvas that wasn't found.
    Check(bar && under && bar->OverridesSorting() && bar->SortingOrder() > under->SortingOrder(),
          Format("çubuk kendi tuvalinde ({0}) ödül penceresinin ({1}) üstünde", bar ? bar->SortingOrder() : -1,
                 under ? under->SortingOrder() : -1));
    // Progress beyond a fifth shows that the bar moves and isn't merely open. It also makes sure
    // that gathering is under way when the older bar is looked for.
    co_await WaitFor([&] { return visual->BarProgress() > 0.2f; }, 6, "çubuk doluyor");
    // A node that doesn't exist and one that is inactive are equally good; only an active one
    // would put a second bar on the screen.
    const auto older = visual->MyNode().FindDeep("ZelkGatherBar");
    Check(!older || !older->Active(), "başın üstünde eski toplama çubuğu yok");
    co_await Shot("toplama_odul");
    co_await WaitFor([&] { return !hud->CastShown(); }, 12, "toplama bitti, çubuk kapandı");
    prize->TestHide();
}

// ---- friend and enemy

Routine ZelkW5J72CanliTest::Sides()
{
    co_await Meet(FriendNpc, ZelkHedefHalka::Dost);
    co_await Meet(EnemyNpc, ZelkHedefHalka::Dusman);
    // Meet left the camera pointing at a monster's node, so the selection is cleared and the
    // camera returned to the player before the command that kills the monsters.
    client->combat->SelectTarget({});
    client->camRig->target = &client->Self->MyNode();
    Chat(".kill all");
    co_await Seconds(1.5);
}

// Brings one monster into the world, selects it and compares its frame and rings with the given
// relation. Selecting is done directly, without a tap, as only the display is being tested.
Routine ZelkW5J72CanliTest::Meet(uint32_t kind, ZelkHedefHalka::Iliski relation)
{
    Chat(Format(".birthmonster {0}", kind));
    // The birth takes effect some time after the chat line, so the unit is polled for. One of the
    // same kind that already stands nearby would satisfy this at once.
    co_await Await([=, this] { return bool(NearestOf(kind)); }, 10);
    const Npc monster = NearestOf(kind);
    const bool isEnemy = relation == ZelkHedefHalka::Dusman;
    Check(bool(monster),
          Format(isEnemy ? "KÖTÜ taraf canavar {0} «{1}» (taraf {2})" : "İYİ taraf canavar {0} doğdu «{1}» (taraf {2})", kind,
                 monster ? monster->displayName : "", monster ? monster->gameSide : 0));
    if (!monster)
        co_return;
    client->combat->SelectTarget(monster);
    // Frame and rings get time to follow the new target before they are read.
    co_await Seconds(0.8);
    const auto hud = ZelkW5HudTarget::Instance;
    const auto ring = ZelkHedefHalka::Instance->Renk();
    const bool isRed = hud->TargetRedRingShown();
    Check(hud->TargetShown() && !hud->TargetPercentText().empty(),
          Format("{0} canavar → canavar çerçevesi «{1}» {2}", isEnemy ? "düşman" : "dost", hud->TargetText(),
                 hud->TargetPercentText()));
    // Two displays must agree: the ring in the target frame and the one at the feet. A hostile
    // monster needs both to be right in one check; a friendly one gets two, so the report tells
    // which of them was wrong.
    if (isEnemy)
        Check(isRed && ring == relation, Format("düşman canavar → kırmızı halka ({0}, {1})", isRed, ring));
    else {
        Check(!isRed, Format("kırmızı (düşman) halka yok ({0})", isRed));
        Check(ring == relation, Format("ayak halkası yeşil ({0})", ring));
    }
    // The target is a pointer to the monster's own node, so it must not outlive the monster; Sides
    // replaces it afterwards.
    client->camRig->target = &monster->MyNode();
    client->camRig->SnapNow();
    co_await Seconds(0.4);
    co_await Shot(isEnemy ? "dusman_canavar" : "dost_canavar");
}

// ---- who holds a post

Routine ZelkW5J72CanliTest::Owners()
{
    // Numbers of the two texts that may stand over the keeper. The wanted wording is built from
    // them, with the guild's name filled into the second.
    constexpr uint32_t nobody = 24882, occupied = 24886;
    constexpr const char* guild = "Bozkurtlar";
    Chat(Format(".isgal lonca {0}", guild));
    Chat(Format(".isgal git {0}", KeeperNpc));
    // The journey may lead through a scene change, so being in the world is tested before the
    // units are searched.
    co_await Await([this] { return InWorld() && NearestOf(KeeperNpc); }, 40);
    co_await Seconds(2);
    const Npc keeper = NearestOf(KeeperNpc);
    Check(bool(keeper), Format("işgal NPC'si 30424 «{0}» (sahne {1})", keeper ? keeper->displayName : "", client->SceneId));
    if (!keeper)
        co_return;
    // Refreshes the display on each call, so that polling sees a new owner, and takes the text as
    // shown, without its markup, for comparison with the plain wording. Only the crid is captured,
    // so it doesn't hold on to the keeper's handle.
    const auto line = [crid = keeper->crid] {
        const auto visual = Systems::ZelkSystems::Modules()->Title->Visual;
        visual->Refresh();
        return Engine::Ui::Markup::Trusted(visual->DrawnNpcCorps(crid)).Shown();
    };
    struct Case {
        const char *Owner, *What, *Picture;
        uint32_t Text;
        std::string Wanted;
    };
    // The ownerless case comes first, so the second has to show a real change of the line from the
    // empty post to the guild's.
    for (const Case& each :
         {Case{"-1", "sahipsiz muhafızın başında", "isgal_npc_sahipsiz", nobody, Questions::Wording(nobody)},
          Case{"ben", "12109 sonrası muhafızın başında", "isgal_npc", occupied, Questions::Wording(occupied, {guild})}}) {
        Chat(Format(".isgal sahip {0} {1}", KeeperNpc, each.Owner));
        // The wait only gives the new owner time to arrive; the check after it reads the line
        // again and delivers the verdict.
        co_await Await([&] { return line() == each.Wanted; }, 8);
        Check(line() == each.Wanted, Format("{0} «{1}» ({2})", each.What, line(), each.Text));
        co_await Shot(each.Picture);
    }
    // Leaves the post without an owner again, as the first case had set it.
    Chat(Format(".isgal sahip {0} -1", KeeperNpc));
    co_await Seconds(1);
}

}
