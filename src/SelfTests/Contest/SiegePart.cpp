/*
 * Plays a city siege from start to end between two players in rival guilds, with a third beside
 * the defender if he is there, and compares what their clients hold along the way. Play keeps a
 * fixed order, because the siege lives on the server and a step starts from the state the one
 * before it left. Chat commands move the siege on and their replies are checked; what reached the
 * players is then read from their ZelkSiege objects and, for A, from his window. Message counters
 * are noted before a trigger, so that a wait can tell a new message from an old one.
 */
#include "Features/Combat/ZelkCombat.h"
#include "Features/Contest/ZelkSiege.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Trade/ZelkTrade.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "SelfTests/Records.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Contains;
using Base::Format;
using Contest::ZelkSiege;
using Engine::Routine;
using Engine::Seconds;

namespace {

// The stage numbers equal the "durum" values in the command replies: 2 after "basla", 3 after
// "evre2". Camp 1 is the guild that owns the city, camp 2 the one that attacks it.
constexpr int32_t SgCity = 86, SgTally = 650879, Defenders = 1, Attackers = 2, FirstStage = 2, SecondStage = 3;
constexpr uint32_t Gates[] = {50, 51, 52};

/// A's guild owns a city, and B's guild takes it: both see the same siege, each from his side. If C is of A's guild, as after the
/// part "lonca", he stands with him.
class SiegeTest final : public CraftPart {
    Routine Play() override;
    void SiegeUnit();
    void Records600();
    Routine Found(OtherPlayer* player, std::string name);
    Routine Siege(std::string command, std::string fragment, std::string what = {});
    std::string GateText() const;
    Routine Arrive();
    Routine ArriveWithA();
    Routine Map();
    Routine Breach();
    Routine Fall();    // A dies by B's hand
    Routine Take();
    Routine Result();
    Routine GoAndReturn();

    ZelkSiege& A() const { return *SA->Siege; }
    ZelkSiege& B() const { return *SB->Siege; }
    // The order of the tests matters: SC is read only once CReady holds. The steps ask again
    // before they touch C.
    bool CDefends() const { return CReady() && SC->Guild->InGuild() && SC->Guild->CorpsId == SA->Guild->CorpsId; }
    UI::ZelkContestUi& Window() const { return *client->ui->Contest; }
    // A gate counts as open when its State is not 0. One that has not been received makes the
    // result false for either argument, so a false from GatesAre(true) does not mean that the
    // gates are shut.
    bool GatesAre(bool open) const
    {
        return std::ranges::all_of(Gates, [=, this](uint32_t gate) {
            const auto found = A().Buildings.find({SgCity, gate});
            return found != A().Buildings.end() && (found->second.State != 0) == open;
        });
    }
};

const SocialPart::Entry<SiegeTest> siegeTest("kusatma");

Routine SiegeTest::Play()
{
    constexpr int32_t level = 30;
    co_await Begin([this] { SiegeUnit(); }, ".kusatma", "kusatma sahne");
    co_await EnsureLevel(level);
    co_await PB->EnsureLevel(level);
    co_await Together(1, {601.5f, 681.5f});
    co_await Found(nullptr, "P24KusA");
    co_await Found(PB, "P24KusB");
    Check(SA->Guild->InGuild() && SB->Guild->InGuild() && SA->Guild->CorpsId != SB->Guild->CorpsId,
          Format("iki ayrı lonca: A #{0}, saldıran #{1}", SA->Guild->CorpsId, SB->Guild->CorpsId));
    if (!SA->Guild->InGuild() || !SB->Guild->InGuild())
        co_return;
    // Two formats meet here: the "{0}" in the command is left for Siege to fill with the city,
    // while the expected fragment already holds A's guild id.
    co_await Siege("sahip {0} ben", Format("sahip={0}", SA->Guild->CorpsId), "86 sahibi A'nın loncası");
    Step(Format("savunan A '{0}' (lonca #{1}), saldıran {2} (lonca #{3})", NameA(), SA->Guild->CorpsId, PB->user,
                SB->Guild->CorpsId));
    co_await Siege("minbayrak 1", "durum=0");
    co_await Siege("hazirlik {0}", "durum=1", "hazırlık (durum 1)");
    // A reference, so that this wait and the one near the end read B's bag as it is at that
    // moment. The count has to be exactly 1, which presumes that B starts without the tally.
    const auto& thingsOfB = SB->Trade->Items;
    Say(PB, Format(".item {0} 1", SgTally));
    co_await PeerWait([&] { return thingsOfB.CountInBag(SgTally) == 1; }, 5, "saldıranın kuşatma nişanı");
    co_await Siege("basla {0}", "durum=2", "1. evre (durum 2)");
    co_await Arrive();
    co_await Map();
    co_await Breach();
    co_await Take();
    co_await Result();
    co_await GoAndReturn();
    // From here on the siege is undone: the owner goes back to -1, the state to 0, and B's tally
    // is taken, so that another run finds the same start. The guilds stay, which Found allows for.
    co_await Siege("sahip {0} -1", "sahip=-1", "geri alındı");
    co_await Siege("minbayrak off", "kusatma");
    co_await Siege("kapa {0}", "durum=0");
    Say(PB, Format(".delitem {0}", SgTally));
    co_await PeerWait([&] { return thingsOfB.CountInBag(SgTally) == 0; }, 5, "kuşatma nişanı geri alındı");
    co_await PB->Goto(1);
    if (CDefends())
        co_await PC->Goto(1);
    co_await Goto(1);
    Step("kuşatma; olaylar: " + LastLines(A().Events, 12));
}

// ---- without the server

void SiegeTest::SiegeUnit()
{
    Records600();
    std::vector<std::string> missing;
    for (const uint32_t id : {81358u, 77612u, 77613u, 81721u, 81856u, 78450u, 78451u, 78452u, 78453u, 78457u, 25504u})
        if (Game::ZelkTexts::Get(id).starts_with('#'))
            missing.push_back(Base::ToText(id));
    Check(missing.empty(), Format("metinler: 81358 '{0}', 77612 '{1}', 77613 '{2}', 81721 '{3}' (eksik [{4}])",
                                  Game::ZelkTexts::Get(81358), Game::ZelkTexts::Get(77612), Game::ZelkTexts::Get(77613),
                                  Game::ZelkTexts::Get(81721), Base::Join(missing, ",")));
    // City 86, the one fought over in this part, is of type 3. 84 and 89 share type 2, so the type
    // does not simply grow with the scene number.
    Check(ZelkSiege::TypeOf(83) == 1 && ZelkSiege::TypeOf(84) == 2 && ZelkSiege::TypeOf(SgCity) == 3
              && ZelkSiege::TypeOf(89) == 2,
          "şehir türleri 83 王城 / 84 州城 / 86 镇城 / 89 州城");
    std::vector<std::string> names;
    for (int32_t city = ZelkSiege::FirstScene; city <= ZelkSiege::LastScene; city++)
        names.push_back(ZelkSiege::CityName(city));
    Step("şehir adları: " + Base::Join(names, ", "));
}

void SiegeTest::Records600()
{
    using namespace Protocol::Game;
    // Index 0 is the defending side and index 1 the attacking one: guild 5 defends, guild 7
    // attacks and wins, so VictoryCorps has to equal Corps[1] after parsing. Take expects the same
    // order in the server's result.
    SiegeResultInfo made{.SceneId = 86, .VictoryCorps = 7, .DefenceCorps = 5, .UpdateTime = 1'700'000'000};
    made.Corps[0] = 5;
    made.Corps[1] = 7;
    made.Point[1] = 16;
    made.Kill[0] = 3;
    made.CorpsName[1] = "Saldıran";
    made.KingName[0] = "Başkan";
    made.MvpName[1] = "Mvp";
    made.KingProfession[1] = 9;
    const std::string bytes = made.ToBytes();
    const auto result = SiegeResultInfo::Parse(bytes);
    // The size is checked as well, since a round trip alone would pass with whatever layout
    // ToBytes and Parse agree on. The parsed result is tested before its fields are read.
    Check(bytes.size() == 600 && result && result->VictoryCorps == 7 && result->Corps[1] == 7 && result->Point[1] == 16
              && result->CorpsName[1] == "Saldıran" && result->KingName[0] == "Başkan" && result->MvpName[1] == "Mvp"
              && result->KingProfession[1] == 9 && result->UpdateTime == made.UpdateTime,
          "600 B sonuç gidiş-dönüş");
    const std::string leader =
        SiegeKingInfo{.KingName = "Ad", .CorpsName = "Lonca", .CorpsLevel = 2, .MemberNum = 3, .CorpsId = 12}.ToBytes();
    const auto king = SiegeKingInfo::Parse(leader);
    Check(leader.size() == 104 && king && king->CorpsName == "Lonca" && king->CorpsId == 12 && king->MemberNum == 3,
          "104 B başkan bilgisi gidiş-dönüş");
}

// ---- two guilds

Routine SiegeTest::Found(OtherPlayer* player, std::string name)
{
    const auto* const guild = player ? SB->Guild : SA->Guild;
    // A null player stands for A. Someone already in a guild keeps it, whatever its name, so a
    // repeated run founds no second one.
    if (guild->InGuild())
        co_return;
    Say(player, ".kusatma lonca " + name);
    co_await PeerWait([=] { return guild->InGuild(); }, 6, name + " kuruldu");
}

Routine SiegeTest::Siege(std::string command, std::string fragment, std::string what)
{
    // The command is itself a format string: "bitir {0} sal" goes out as ".kusatma bitir 86 sal",
    // and one without "{0}", such as "minbayrak 1", goes out unchanged.
    co_await Gm(Format(".kusatma " + command, SgCity), "kusatma sahne");
    Check(Contains(reply, fragment), Format("{0}: {1}", what.empty() ? command : what, reply));
}

std::string SiegeTest::GateText() const
{
    // Gates not yet received are left out: three shut ones give "[50:0, 51:0, 52:0]", and "[]"
    // means that none has arrived.
    std::vector<std::string> gates;
    for (const uint32_t gate : Gates)
        if (const auto found = A().Buildings.find({SgCity, gate}); found != A().Buildings.end())
            gates.push_back(Format("{0}:{1}", gate, found->second.State));
    return "[" + Base::Join(gates, ", ") + "]";
}

// ---- the first stage

Routine SiegeTest::Arrive()
{
    co_await Goto(SgCity);
    co_await PB->Goto(SgCity);
    const auto counts = [](const ZelkSiege& siege, int32_t camp) {
        return siege.CountdownOn && siege.CountdownPhase == FirstStage && siege.Camps.SelfCamp() == camp;
    };
    co_await PeerWait([&] { return counts(A(), Defenders) && counts(B(), Attackers); }, 6,
                      "13249 {0,0,2}: ikisinde geri sayım; A kamp 1, B kamp 2");
    // How A sees B is kept in A's own camp table, apart from the camp B knows for himself, so it
    // is waited for separately.
    co_await WaitFor([this] { return A().Camps.Of(PB->SelfCrid) == Attackers; }, 4, "A saldıranı kamp 2 görüyor");
    co_await Await([this] { return GatesAre(/*open*/ false); }, 3);
    Check(GatesAre(/*open*/ false), "12121 (girişte sahnenin bütün binaları): " + GateText());
    Check(B().CountdownPhase == FirstStage, Format("saldıran: geri sayım evre {0}, kamp {1}; A onu kamp {2} görüyor",
                                                   B().CountdownPhase, B().Camps.SelfCamp(), A().Camps.Of(PB->SelfCrid)));
    // Both clients count down to the same moment, so their remaining times must lie less than 2
    // seconds apart, say 1795.4 and 1794.1. The floor of 60 seconds rules out a countdown that is
    // about to end.
    Check(A().SecondsLeft() > 60 && std::abs(A().SecondsLeft() - B().SecondsLeft()) < 2
              && Contains(Window().CountdownText(), A().PhaseText()),
          Format("A: geri sayım evre {0} {1:0} sn, kamp {2}, HUD '{3}'", A().CountdownPhase, A().SecondsLeft(),
                 A().Camps.SelfCamp(), Short(Window().CountdownText())));
    if (CDefends())
        co_await ArriveWithA();
    Frame(8, 30, 30);
    co_await Shot("kusatma_geri_sayim");
}

Routine SiegeTest::ArriveWithA()
{
    co_await PC->Goto(SgCity);
    const ZelkSiege& c = *SC->Siege;
    co_await PeerWait(
        [&] {
            // Four views are compared: C on himself, A and B on C, and C on B. The last one shows
            // that a player who enters later also learns the camp of somebody already inside.
            return c.CountdownOn && c.Camps.SelfCamp() == Defenders && A().Camps.Of(PC->SelfCrid) == Defenders
                   && B().Camps.Of(PC->SelfCrid) == Defenders && c.Camps.Of(PB->SelfCrid) == Attackers;
        },
        6, "C, A'nın loncasından: kamp 1; A ve B onu kamp 1, o B'yi kamp 2 görüyor");
    Check(std::abs(A().SecondsLeft() - c.SecondsLeft()) < 2,
          Format("C: geri sayım evre {0} {1:0} sn", c.CountdownPhase, c.SecondsLeft()));
}

Routine SiegeTest::Map()
{
    // Noted before the map is opened and B's request goes out, so that even a quick answer counts
    // as new.
    const int32_t maps = B().OccupyInfoMessages, infos = A().InfoMessages;
    Window().OpenPowerMap();
    Try(B().RequestOccupyInfo());
    const auto icon = [](ZelkSiege& siege) { return siege.BattleIcon(siege.City(SgCity)); };
    co_await PeerWait([&] { return B().OccupyInfoMessages > maps && icon(A()) == "savunma" && icon(B()) == "çatışma"; }, 5,
                      "13249 {5}: A savunuyor, B saldırıyor");
    co_await Frames(1);
    Window().RedrawAll();
    Check(Contains(Window().PowerRow(SgCity - ZelkSiege::FirstScene), "savunma"),
          Format("güç haritası: A '{0}', saldıran '{1}'; satır '{2}'", icon(A()), icon(B()),
                 Short(Window().PowerRow(SgCity - ZelkSiege::FirstScene))));
    Window().CityClicked(SgCity);
    co_await WaitFor([&] { return A().InfoMessages > infos; }, 5, "13249 {4}");
    co_await Frames(1);
    Window().RedrawAll();
    // The arguments of the report are evaluated whether or not the check holds, so the uses of
    // Info in them test again for a missing one.
    Check(A().Info && A().Info->CorpsId == SA->Guild->CorpsId && A().InfoType == ZelkSiege::TypeOf(SgCity) && A().CanReturn()
              && Window().ReturnActive(),
          Format("şehir bilgisi: lonca '{0}' sv {1} {2} üye, başkan '{3}', tür {4} ({5}), hafta {6} ({7}), dön {8}",
                 A().Info ? A().Info->CorpsName : "", A().Info ? A().Info->CorpsLevel : 0, A().Info ? A().Info->MemberNum : 0,
                 A().Info ? A().Info->KingName : "", A().InfoType, ZelkSiege::ScaleText(A().InfoType), A().InfoWeeks,
                 ZelkSiege::DefenceText(A().InfoWeeks), A().CanReturn()));
    co_await Shot("kusatma_guc_haritasi");
    Window().ClosePowerWindows();
}

// ---- the second one, and the end

Routine SiegeTest::Breach()
{
    // "heykel" takes 15 minutes, or 900 seconds, off the countdown, and the siege stays in state
    // 2. With 3000 seconds before and 2097 now, the difference is |3000 - 900 - 2097| = 3, inside
    // the 5 seconds allowed for the time that passes meanwhile.
    constexpr float saved = 15 * 60;
    const float left = A().SecondsLeft();
    co_await Siege("heykel {0}", "durum=2");
    const auto isSaved = [&] { return std::abs(left - saved - A().SecondsLeft()) < 5; };
    co_await Await(isSaved, 5);
    Check(isSaved(), Format("攻方大旗: geri sayım {0:0} → {1:0} sn (−15 dk)", left, A().SecondsLeft()));
    const int32_t outcomesA = A().Outcomes, outcomesB = B().Outcomes;
    co_await Siege("evre2 {0}", "durum=3");
    co_await PeerWait([&] { return A().Outcomes > outcomesA && B().Outcomes > outcomesB && A().CountdownPhase == SecondStage; },
                      5, "13249 {0,0,3}, 13249 {0,4}/{0,5}");
    // An empty phase text would be found in whatever the HUD shows, so it is ruled out first.
    const auto isShown = [this] { return !A().PhaseText().empty() && Contains(Window().CountdownText(), A().PhaseText()); };
    co_await Await(isShown, 2);
    Check(A().CountdownPhase == SecondStage && isShown(),
          Format("2. evre: geri sayım evre {0} {1:0} sn ({2}), HUD '{3}'", A().CountdownPhase, A().SecondsLeft(), reply,
                 Short(Window().CountdownText())));
    // 0 is defeat and 1 is victory. The defender has lost the first stage here, although the city
    // changes hands only later, in Take.
    Check(A().LastOutcome == 0 && B().LastOutcome == 1 && !Window().BannerText().empty(),
          "resimler: A (savunan) yenilgi, saldıran zafer; afiş '" + Window().BannerText() + "'");
    if (CDefends())
        Check(SC->Siege->CountdownPhase == SecondStage && SC->Siege->LastOutcome == 0, "C (savunan) da yenilgiyi görüyor");
    co_await Shot("kusatma_evre2");
}

Routine SiegeTest::Fall()
{
    PB->Send(Net::CmdPkSwitch{2});
    co_await PB->Tp(Here() + Vec2{1.2f, 0});
    Chat(".pk hp 1");
    co_await Seconds(1);
    // At most six blows, and none once A has fallen: Take expects the result to show exactly one
    // kill for B's side.
    for (int32_t blow = 0; blow < 6 && !client->combat->Dead(); blow++)    // some miss
        co_await PB->Strike(SA->Link.SelfCrid, Here());
    Check(client->combat->Dead(), "B, A'yı öldürdü");
}

Routine SiegeTest::Take()
{
    const uint32_t attackers = SB->Guild->CorpsId;
    // A has to die before "bitir" ends the siege, because the result checked below must contain
    // this kill.
    co_await Fall();
    Records b(*this, *PB);
    co_await b.Ask(".kusatma bayrak 1", "teslim=1");
    Step("saldıran bayrak teslimi: " + b.answer);
    const int32_t resultsA = A().ResultsWithData, resultsB = B().ResultsWithData;
    co_await Siege("bitir {0} sal", Format("sahip={0}", attackers));
    co_await PeerWait([&] { return A().ResultsWithData > resultsA && B().ResultsWithData > resultsB; }, 6, "13249 {3} + 600 B");
    co_await Await([this] { return GatesAre(/*open*/ true); }, 3);
    Check(GatesAre(/*open*/ true), "CityBattleEnd sonrası 12121 kapılar: " + GateText());
    const auto result = A().ShownResult;
    // An empty result stands in when none came, so that the report can be written even if the
    // check fails.
    const auto shown = result.value_or(ZelkSiege::SiegeResultInfo());
    Window().RedrawAllThen();
    Check(
        result && A().ShownScene == SgCity && result->VictoryCorps == attackers && result->Corps[1] == attackers
            && result->DefenceCorps == SA->Guild->CorpsId && Window().ResultOpen() && Window().ResultWinner() == 1,
        Format("sonuç penceresi: kazanan {0}, savunan '{1}' öldürme {2}, 1. '{3}' puan {4} MVP '{5}'; kazanan sütun {6} (J64: W5 "
               "ya da eski görünüm)",
               shown.VictoryCorps, shown.CorpsName[0], shown.Kill[0], shown.CorpsName[1], shown.Point[1], shown.MvpName[1],
               Window().ResultWinner()));
    Check(result && result->Kill[1] == 1 && result->Kill[0] == 0 && result->MvpName[1] == NameB() && !client->combat->Dead(),
          "B bir kez öldürdü, A ayakta");
    Check(result && A().City(SgCity).OwnerName == result->CorpsName[1], "13249 {6, 86} sahip adı '" + A().City(SgCity).OwnerName
                                                                            + "' (saldıran lonca '"
                                                                            + (result ? result->CorpsName[1] : "") + "')");
    if (CDefends())
        Check(SC->Siege->ShownResult && SC->Siege->ShownResult->VictoryCorps == attackers, "C aynı sonucu aldı");
    co_await Shot("kusatma_sonuc");
}

Routine SiegeTest::Result()
{
    // Asking again for a known result must bring a message without the 600 bytes: the count of
    // messages rises, the count of those with data stays, and what is shown is the cached result
    // from Take.
    const int32_t messages = A().ResultMessages, withData = A().ResultsWithData;
    Sends("4781 {7} sonuç yeniden", [this] { return A().RequestResult(SgCity); });
    co_await WaitFor([&] { return A().ResultMessages > messages; }, 5, "4781 {7} → 13249 {3}");
    Check(A().CachedVersion(SgCity) > 0 && A().ResultsWithData == withData && A().ShownResult
              && A().ShownResult->VictoryCorps == SB->Guild->CorpsId,
          Format("önbellek: 4781 {{7, 86, {0}}} → veri yok, gösterilen önbellekteki sonuç", A().CachedVersion(SgCity)));
    Window().CloseResult();
    Check(A().ShownScene == -1 && !Window().ResultOpen(), "sonuç penceresi kapandı (4215 {168, 0})");
}

Routine SiegeTest::GoAndReturn()
{
    co_await PB->Goto(1);
    // The wait is content with a camp below 1, while the check after it asks for exactly -1, the
    // value without a camp.
    co_await PeerWait([this] { return !B().CountdownOn && B().Camps.SelfCamp() < 1; }, 5, "13249 {0,6}");
    Check(!B().CountdownOn && B().Camps.SelfCamp() == -1,
          Format("saldıran şehirden çıktı: geri sayım kapalı ({0}), kamp {1}", B().CountdownOn, B().Camps.SelfCamp()));
    std::string why;
    // The return is tried while B owns the city and stands outside it, so both Take and his trip
    // to scene 1 have to come first.
    Check(Taken(B().ReturnCity(SgCity), why), "4781 {10}");
    co_await PeerWait([this] { return PB->Scene == SgCity && PB->InWorld(); }, 8, "4781 {10} → şehre dönüş");
    Check(PB->Scene == SgCity, Format("4781 {{10, 86}}: yeni sahip şehre döndü (sahne {0}), başkan bilgisi {1}", PB->Scene,
                                      B().LeaderInfo ? "'" + B().LeaderInfo->CorpsName + "'" : "yok"));
}

}

}
