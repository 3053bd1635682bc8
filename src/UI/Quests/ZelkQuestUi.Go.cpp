/*
 * Sends the player to the goal of a quest or to a clicked place link. Both ways end in GoTo, which
 * settles the scene and either starts the walk at once or first offers a transport. In the second
 * case the call returns before anything moves, and the answer arrives later through callbacks that
 * look up client and path finder afresh. An empty Refusal means success, a set one carries the
 * reason for the message.
 */
#include "UI/Quests/ZelkQuestUi.h"
#include "Engine/Ui/PointerEvent.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Running.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/World/AutoPathMessages.h"
#include "UI/Hud/ZelkMainHud.h"

namespace Zelk::UI {

using Base::Format;
using Systems::ZelkSystems;
using World::AutoPathTarget;
using World::ZelkAutoPath;

namespace {

constexpr const char *NoAutoPath = "otomatik yol yok", *Asked = "90695 soruldu", *NoWay = "[görev] yol:";
constexpr uint32_t GoToThatScene = 11546, QuestItemStays = 25350;

// May be unset, so it is asked for again at each use instead of being kept.
ZelkAutoPath* AutoPath() { return Systems::Running<ZelkAutoPath>(); }
Ref<ZelkGameClient> Client() { return ZelkSystems::Instance ? ZelkSystems::Instance->client : nullptr; }
int32_t CurrentScene() { return Client() ? Client()->SceneId : -1; }
bool IsVillageCopy(int32_t scene) { return scene >= 99 && scene <= 101; }
void Warn(uint32_t text) { ZelkNotice::Tell(ZelkNotice::Kind::Warning, "gorev", text, "W-10"); }

/// Sets out, or asks first whether to be taken there: then that is `done`.
Base::Refusal GoTo(int32_t taskId, const ZelkQuestUi::Link& place, std::string& done)
{
    if (!AutoPath())
        return NoAutoPath;
    // In scenes 99 to 101 the player's own scene replaces that of the link: from 100, a link to
    // scene 5 leads to the same X and Z in 100.
    const AutoPathTarget target{.Scene = ZelkQuestUi::LinkScene(place.Scene, CurrentScene()),
                                .X = place.X,
                                .Z = place.Z,
                                .NpcNameTextId = place.Npc,
                                .HuntOnArrival = place.Type == Quests::ZelkQuestText::LinkTypeMonster};
    // Holds its own copy of the target, because it can run long after GoTo has returned.
    const auto walk = [target] {
        if (AutoPath())
            ZelkNotice::Tell(NoWay, AutoPath()->GoTo(target));
    };
    // A replaced scene is passed as -1, which MainTaskTransOk refuses with a warning before it
    // walks instead.
    if (!ZelkQuestUi::AskMainTaskTrans(taskId, target, walk, place.Scene == target.Scene ? place.Scene : -1))
        return AutoPath()->GoTo(target);
    done = Asked;
    return {};
}

}

int32_t ZelkQuestUi::LinkScene(int32_t linkScene, int32_t current) { return IsVillageCopy(current) ? current : linkScene; }
bool ZelkQuestUi::SceneTransType(int32_t scene) { return scene == 31 || IsVillageCopy(scene); }

bool ZelkQuestUi::GoToQuest(const Quest* quest, std::string& message)
{
    const auto go = [&]() -> Base::Refusal {
        const auto goal = quest ? quest->TryGetGoal() : std::nullopt;
        // Tells a step without a place apart from having no quest or no path finder.
        if (!goal)
            return quest && AutoPath() ? "görev adımında konum yok" : NoAutoPath;
        // Set before GoTo, which may replace it by the note that the question was asked; a refusal
        // overwrites either.
        message = Format("yürünüyor → {0} ({1}, {2}) sahne {3}", goal->Npc ? Game::ZelkTexts::Get(goal->Npc) : "", goal->X,
                         goal->Z, LinkScene(goal->Scene, CurrentScene()));
        return GoTo(quest->Id, {goal->Scene, goal->X, goal->Z, goal->Npc, goal->Type}, message);
    };
    const Base::Refusal refusal = go();
    if (refusal)
        message = refusal.Why();
    return !ZelkNotice::Tell(NoWay, refusal);
}

void ZelkQuestUi::GoToSelected()
{
    // The pointer from Find holds until the call is over, and GoToQuest takes a null quest as a
    // refusal.
    GoToQuest(Quests::ZelkQuests::Instance ? Quests::ZelkQuests::Instance->Find(Selected).get() : nullptr, LastGo);
}

bool ZelkQuestUi::GoLink(int32_t index)
{
    if (index < 0 || index >= LinkCount())
        return false;
    // A copy, as it is still read after GoTo, whatever has become of _links by then.
    const Link link = _links[size_t(index)];
    LastGo = Format("yürünüyor → sahne {0} ({1}, {2})", link.Scene, link.X, link.Z);
    Base::Refusal refusal = GoTo(_linkQuestId, link, LastGo);
    if (!refusal)
        return true;
    LastGo = refusal.Why();
    // Names the other scene to the player. In 99 to 101 LinkScene gives the present scene, so this
    // does not apply there.
    if (_client && LinkScene(link.Scene, _client->SceneId) != _client->SceneId) {
        ZelkNotice::Tell(ZelkNotice::Kind::Warning, "gorev", GoToThatScene, "G.38", {ZelkMainHud::SceneName(link.Scene, "")});
        refusal = Base::Refusal::Told(LastGo);
    }
    ZelkNotice::Tell(NoWay, refusal);
    return false;
}

bool ZelkQuestUi::MainTaskTransOffered(int32_t taskId)
{
    using namespace Protocol::Game::AutoPathMessages;
    constexpr int32_t QuestBag = 2;
    const auto& bag = Items::ZelkInventory::Instance;
    // Both ends of the task range count as inside.
    if (taskId < MainTaskMin || taskId > MainTaskMax || !Game::ZelkSystemSwitcher::On("MainTaskTrans"_key, false) || !bag)
        return false;
    const auto items = bag->InPanel(QuestBag);
    return std::any_of(items.begin(), items.end(), [](const auto& item) { return item->ExcelId == MainTransItem; });
}

// True means the question is out and the caller must not start the walk itself.
bool ZelkQuestUi::AskMainTaskTrans(int32_t taskId, const AutoPathTarget& target, const std::function<void()>& walk,
                                   int32_t linkScene)
{
    if (!MainTaskTransOffered(taskId))
        return false;
    const int32_t current = CurrentScene();
    // If no way between the scenes can be planned, nothing is asked and GoTo tries the walk, whose
    // refusal gives the reason. An unknown scene skips this test.
    if (std::string why;
        current >= 0 && target.Scene >= 0 && target.Scene != current && !ZelkAutoPath::PlanScenes(current, target.Scene, why))
        return false;
    // The lambda copies target and walk, which are references here and may be gone when the answer
    // comes.
    ZelkNotice::Ask("gorev", MainTransAskText, "W-10", {}, [=] { MainTaskTransOk(taskId, target, walk, linkScene); }, walk);
    return true;
}

void ZelkQuestUi::MainTaskTransOk(int32_t taskId, const AutoPathTarget& target, const std::function<void()>& walk,
                                  int32_t linkScene)
{
    const Ref<ZelkGameClient> client = Client();
    // Time has passed since the question, so the state is tested anew.
    if (!client || !AutoPath())
        return;
    if (client->combat && client->combat->Dead()) {
        Warn(MainTransDeadText);
    } else if (linkScene != client->SceneId && !(SceneTransType(linkScene) && SceneTransType(client->SceneId))) {
        // Another scene passes only if both are 31 or 99 to 101: from 31 a link to 100 goes
        // through, one to 12 ends here. Unlike the dead and the flying, this player is still sent
        // on foot.
        Warn(MainTransRefusedText);
        if (walk)
            walk();
    } else if (Items::ZelkInventory::SelfFlying()) {
        Warn(MainTransRefusedText);
    } else {
        ZelkNotice::Tell(NoWay, AutoPath()->MainTaskTransport(taskId, linkScene, target.X, target.Z));
    }
}

void ZelkW5QuestBagClick::PointerClicked(PointerEvent& e)
{
    if (e.Button == Engine::Ui::PointerButton::Left)
        ZelkNotice::Tell(ZelkNotice::Kind::Warning, "canta", QuestItemStays, "Ç.33");
}

}
