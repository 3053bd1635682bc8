#include "Features/Activity/ZelkDungeon.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Social/ZelkTeam.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "SelfTests/Records.h"

namespace Zelk::SelfTests {

using Base::Format;
using Dungeon::FubenSceneRow;
using Dungeon::ZelkDungeon;
using Engine::Routine;
using Engine::Seconds;

namespace {

constexpr int32_t AloneScene = 38, TeamScene = 10;
constexpr uint16_t MoneyShort = 5;

/// A enters a dungeon alone once he can pay for it. Then he asks B into one for teams, who refuses, is silent, and agrees.
class Dungeon2Test final : public CraftPart {
    Routine Play() override;
    Routine Alone();
    Routine Invite(bool isNew = true);
    Routine Refuse();
    Routine LetWait();
    Routine EnterTogether();
    Routine Dissolve();
    Routine Counts();

    ZelkDungeon& A() const { return *SA->Dungeon; }
    ZelkDungeon& B() const { return *SB->Dungeon; }
    static const FubenSceneRow& Row(int32_t scene) { return *ZelkDungeon::RowOfScene(scene); }
    bool Ask(int32_t scene);
    bool IsIn(int32_t scene) const { return client->SceneId == scene && InWorld(); }
    int64_t Wealth(const OtherPlayer* player) const { return ItemsOf(player).BoundMoney + ItemsOf(player).FreeMoney; }
};

const SocialPart::Entry<Dungeon2Test> entry("zindan2");

Routine Dungeon2Test::Play()
{
    if (!ZelkDungeon::RowOfScene(AloneScene) || !ZelkDungeon::RowOfScene(TeamScene))
        co_return Fail("FubenSceneTable: sahne 38 ya da 10 yok");
    const int32_t level = std::max(Row(AloneScene).MinLevel, Row(TeamScene).MinLevel);
    Step(Format("seviye A {0}, B {1}; gereken ≥ {2}", client->combat->Level, PB->Level, level));
    co_await EnsureLevel(level);
    co_await PB->EnsureLevel(level);
    Chat(".resetfbtime");
    PB->Command(".resetfbtime");
    Chat(".fbteam off");
    co_await Alone();
    co_await Gm(".fbteam " + NameB(), "takım kuruldu");
    co_await WaitFor([this] { return SA->Team->InTeam() && SB->Team->InTeam(); }, 5, "takım iki tarafta");
    for (OtherPlayer* const player : {(OtherPlayer*)nullptr, PB})
        co_await EcoMoney(player, 2 * Row(TeamScene).Money);
    co_await Refuse();
    co_await LetWait();
    co_await EnterTogether();
    co_await Dissolve();
    co_await Counts();
}

bool Dungeon2Test::Ask(int32_t scene)
{
    return Sends(Format("4696 sahne {0}", scene),
                 [=, this](std::string& why) { return A().PanelEnter(Row(scene).TableIndex, scene, why); });
}

Routine Dungeon2Test::Alone()
{
    const int64_t fee = Row(AloneScene).Money;
    const int32_t home = client->SceneId;
    co_await Gm(Format(".money {0}", -Mine().BoundMoney), "para 0");
    co_await EcoMoney(nullptr, fee - 1);
    size_t before = A().EntryResults.size();
    Ask(AloneScene);
    co_await WaitFor([&] { return A().EntryResults.size() > before; }, 4, "13856");
    Mark("fee", A().EntryResults.back().Error == MoneyShort && client->SceneId == home,
         Format("para {0} < {1} → 13856 {{2, {2}}} ({3})", fee - 1, fee, A().EntryResults.back().Error,
                ZelkDungeon::PanelErrorText(MoneyShort, AloneScene)));
    co_await EcoMoney(nullptr, fee + 1);
    before = A().EntryResults.size();
    Ask(AloneScene);
    co_await WaitFor([this] { return IsIn(AloneScene); }, 30, "ENTERROOM 38");
    co_await WaitFor([this] { return Wealth(nullptr) == 1 && A().CountOf(AloneScene) == 1; }, 3, "ücret alındı, bugünkü sayı 1");
    Mark("enter38", A().EntryResults.size() == before + 1 && A().EntryResults.back().Code == 0,
         Format("sahne 38'e girildi: 13856 {{0}}, ücret −{0}, 13815 {{2}} sayı {1}", fee, A().CountOf(AloneScene)));
    Frame(7, 30, 35);
    co_await Shot("zindan2_sahne38");
    Chat(".fbleave");
    co_await WaitFor([&] { return IsIn(home); }, 45, ".fbleave → geldiği yer");
}

// ---- with a team

Routine Dungeon2Test::Invite(bool isNew)
{
    const size_t before = B().Asks.size();
    Ask(TeamScene);
    if (!isNew)
        co_return;
    co_await PeerWait([&] { return B().Asks.size() > before; }, 6, "B 13815 {5} onay sorusu");
    const auto ask = B().PendingAsk;
    Check(ask && ask->Info.SceneId == TeamScene && ask->Info.Name == NameA() && ask->SecondsLeft() > 15,
          "B soru: " + (ask ? ask->ToString() : "yok"));
}

Routine Dungeon2Test::Refuse()
{
    const Records since(*this);
    co_await Invite();
    std::string why;
    Check(B().Answer(false, why), "B 4757 ret");
    co_await WaitFor([&] { return !since.ServerLine("reddetti").empty(); }, 8, "A 'reddetti' bildirimi");
    Mark("reject", !IsIn(TeamScene), "ret → başvuru düştü: '" + since.ServerLine("reddetti") + "'");
}

Routine Dungeon2Test::LetWait()
{
    const Records since(*this);
    co_await Invite();
    co_await Invite(/*isNew*/ false);
    co_await Await([&] { return !since.ServerLine("henüz bitmedi").empty(); }, 4);
    Mark("busy", !since.ServerLine("henüz bitmedi").empty(),
         "bekleyen başvuru varken yeni başvuru reddi: '" + since.ServerLine("henüz bitmedi") + "'");
    co_await WaitFor([&] { return !since.ServerLine("cevap vermedi").empty(); }, 26, "20 sn → 'cevap vermedi'");
    co_await PeerWait([this] { return !B().PendingAsk || !B().PendingAsk->Waits(); }, 1, "B'de soru süresi doldu");
    Mark("timeout", !IsIn(TeamScene), "zaman aşımı: '" + since.ServerLine("cevap vermedi") + "'; B'de soru süresi doldu");
}

Routine Dungeon2Test::EnterTogether()
{
    const int64_t fee = Row(TeamScene).Money, wealthA = Wealth(nullptr), wealthB = Wealth(PB);
    co_await Invite();
    std::string why;
    Check(B().Answer(true, why), "B 4757 kabul");
    co_await WaitFor([this] { return IsIn(TeamScene) && PB->Scene == TeamScene && PB->InWorld(); }, 30,
                     "A ENTERROOM 10, B ENTERROOM 10");
    const auto havePaid = [&] { return Wealth(nullptr) == wealthA - fee && Wealth(PB) == wealthB - fee; };
    co_await Await(havePaid, 4);
    Mark("accept", IsIn(TeamScene) && PB->Scene == TeamScene && havePaid(),
         Format("kabul → ikisi sahne 10 örneğinde; ücret A {0} B {1}", wealthA - Wealth(nullptr), wealthB - Wealth(PB)));
    co_await WaitFor([this] { return SA->Link.Players.Has(PB->SelfCrid); }, 6, "B örnekte görünüyor");
    Frame(7, 30, 35);
    co_await Shot("zindan2_takim_sahne10");
}

Routine Dungeon2Test::Dissolve()
{
    const size_t closedA = A().ClosedScenes.size(), closedB = B().ClosedScenes.size();
    Chat(".fbteam off");
    co_await WaitFor([this] { return !IsIn(TeamScene) && InWorld() && PB->InWorld() && PB->Scene != TeamScene; }, 45,
                     "A ana şehre, B ana şehre");
    Mark("disband", A().ClosedScenes.size() > closedA && B().ClosedScenes.size() > closedB,
         Format("takım dağıldı → örnek kapandı, ana şehir (A {0}, B {1}); 13798 {{107}} geldi", client->SceneId, PB->Scene));
    co_await Seconds(1);
}

Routine Dungeon2Test::Counts()
{
    co_await Gm(".fbcount", "'");
    for (const int32_t scene : {AloneScene, TeamScene})
        Check(A().CountOf(scene) == 1 && Base::Contains(reply, Format(" {0}:1/", scene)),
              Format(".fbcount '{0}' = istemci {1}:{2}", reply, scene, A().CountOf(scene)));
    Mark("counts", B().CountOf(TeamScene) == 1 && B().CountOf(AloneScene) == 0,
         Format("B 13815 {{2}} sahne 10 sayısı {0}", B().CountOf(TeamScene)));
}

}

}
