/*
 * Plays a character through up to three contests on a running server and compares the summary the
 * server pushes with what the windows show. Steps picks one of three courses: no season, a freshly
 * started client, or the full run, in which the chosen contests come first and ComeBack last.
 * Battle and Duel both hand over to ReadResult, which ends the match by chat command, checks the
 * window and writes the summary to a file. StartAgain reads that file in a later process, so a
 * full run has to come before it. Match state lives in shared singletons, so counters are read
 * before an action and compared after it.
 */
#include "Base/Clock.h"
#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Chosen.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Season/ZelkW5HellEntryWin.h"
#include "UI/Season/ZelkW5J71dUi.h"
#include "UI/Season/ZelkW5MatchResultWin.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Talvor::ZelkTalvorEvents;
using UI::ZelkW5J71dUi;
using UI::ZelkW5RankUi;

/// A player fights in the hell arena, on the battlefield and in the arena, and is shown how it went, also when he comes back. With
/// "-zelkKapali" the server has no season, and everything stays as it was without one. "-zelkJ71dYeniden" starts the client anew
/// after such a run.
class ZelkW5J71dCanliTest final : public Scenario {
    Routine Steps() override;
    Routine Hell();
    Routine Battle();
    Routine Duel();
    // The command is taken by value, so the routine's own frame holds it however long it stays
    // suspended.
    Routine ReadResult(uint8_t kind, int32_t scene, std::string command);
    Routine ComeBack();
    Routine EnterAgain();
    Routine StartAgain();
    Routine Without();
    std::string SummaryFile(uint8_t kind) const;

    // Dereferences without a test, so the first wait of a course asks Get() before it calls this.
    static ZelkTalvorEvents& M() { return *ZelkTalvorEvents::Get(); }
    static ZelkW5J71dUi& Ui() { return *ZelkW5J71dUi::Instance; }
    static bool OldResultShown() { return UI::ZelkContestUi::Instance->ArenaResult->MyNode().Active(); }
    static Systems::ZelkSystemSet& Modules() { return *Systems::ZelkSystems::Modules(); }
    // Not a coroutine itself: it returns the routine of WaitFor, and its parameter is gone by
    // then. That is why the lambda copies the scene instead of referring to it.
    Routine Reach(int32_t scene)
    {
        // The scene id alone isn't enough; the steps that follow act in the world, so InWorld()
        // has to hold as well.
        return WaitFor([=, this] { return client->SceneId == scene && InWorld(); }, 40, Format("sahne {0}", scene));
    }
};

namespace {

constexpr int32_t HellScene = 147, BattleScene = 57, ArenaScene = 112;

// Flattens a summary into one line, with rewards as kind:amount pairs parted by commas. ReadResult
// writes this line and StartAgain compares it as a whole, so a change of wording or field order
// makes files written earlier differ.
std::string Tell(const Protocol::Game::TalvorMatchSummary& s)
{
    std::vector<std::string> rewards;
    for (const auto& reward : s.Rewards)
        rewards.push_back(Format("{0}:{1}", reward.Kind, reward.Amount));
    return Format(
        "tür {0} sonuç {1} kamp {2} {3}-{4} sıra {5}/{6} puan {7} {8}/{9} npc {10} seri {11} bayrak {12} başlangıç {13} "
        "bitiş {14} dönüş {15} ödül {16}",
        s.Kind, s.Result, s.Camp, s.MyCampScore, s.OtherCampScore, s.Rank, s.Total, s.Score, s.Kills, s.Deaths, s.Npc, s.Streak,
        s.Flags, s.BeginUnix, s.EndUnix, s.ReturnUnix, Base::Join(rewards, ","));
}

// MostSeconds has to leave room for the long waits: the way home alone may take 90 seconds in each
// of the two matches.
const Scenario::Entry<ZelkW5J71dCanliTest> w5J71dCanliTest({.Switch = "-zelkW5J71dCanli",
                                                            .Tag = "[W5-J71d-CANLI]",
                                                            .Form = ReportForm::Lines,
                                                            .Files = "j71dcanli_",
                                                            .Folder = "j71d_canli",
                                                            .Width = 1920,
                                                            .Height = 1080,
                                                            .MostSeconds = 600});

}

// Both switches are looked at before the first wait. Without a season Enabled() wouldn't come
// true, and a client started anew already has a match, which the MatchNone check below would
// refuse.
Routine ZelkW5J71dCanliTest::Steps()
{
    if (Engine::Application::HasArgument("-zelkKapali"))
        co_return co_await Without();
    if (Engine::Application::HasArgument("-zelkJ71dYeniden"))
        co_return co_await StartAgain();
    co_await WaitFor([] { return ZelkTalvorEvents::Get() && M().Enabled() && M().MatchVersion > 0; }, 25,
                     "Talvor açık, J71d kurulu");
    // Expects a character with no earlier match on the server, and a single question with
    // operation 7 since the client connected.
    Check(M().MatchNone && !Ui().ResultOpen() && std::ranges::count(M().Sent, 7, &ZelkTalvorEvents::SentRequest::Op) == 1,
          "19910/7 bir kez soruldu → {1} (son maç yok)");
    co_await EnsureLevel(40);
    co_await Goto(1);
    // The contests can be run singly; each one finds its own way into its scene and depends on no
    // result of the others.
    const Chosen plays(*this, "-zelkJ71dAdim", {"cehennem", "savas", "ejder"});
    if (plays("cehennem"))
        co_await Hell();
    if (plays("savas"))
        co_await Battle();
    if (plays("ejder"))
        co_await Duel();
    // ComeBack dereferences LastMatch at once, so it runs just when a summary is there.
    if (M().LastMatch)
        co_await ComeBack();
}

// Sets a known fame first, then opens the entry window through the rank window's button and
// compares it with the module data, and at last goes in for real.
Routine ZelkW5J71dCanliTest::Hell()
{
    constexpr int32_t fame = 500;
    Records since(*this);
    co_await since.Ask(Format(".itibar reputation {0}", fame), "itibar");
    co_await WaitFor([] { return Modules().Repute->Reputation == fame; }, 8, "13914");
    // Marked after the fame is set and before the click, because the check below wants exactly one
    // 4812, the one that opening the window brings.
    since.Mark();
    ZelkW5RankUi::Instance->ClickEnter();
    // This wait has no text of its own; the check after it repeats the condition and so reports a
    // timeout.
    co_await Await([] { return Ui().HellOpen() && Modules().Repute->ReputationRankKnown; }, 6);
    Check(Ui().HellOpen() && !ZelkW5RankUi::Instance->CampShown() && since.Noted("4812") == 1
              && Modules().Repute->ReputationRankKnown,
          "PvP «Giriş» (J54 yolu) → MODERN Cehennem girişi, eski VS kutusu kapalı, 4812 soruldu");
    co_await Seconds(1.2);
    const auto& ranks = Modules().Repute->ReputationRank;
    const auto own = std::ranges::find(ranks, Ui().SelfGid(), &Protocol::Game::ReputationRankRow::Gid);
    // Zero stands for a player who isn't in the list, and the window is then expected to show a
    // dash instead of a number.
    const int32_t place = own == ranks.end() ? 0 : own->Rank;
    // The doubled braces in the text come out as single ones, so the report reads {30} there and
    // not an argument.
    Check(Ui().Hell->FameText() == Base::ToText(fame) && Ui().Hell->RankText() == (place > 0 ? Base::ToText(place) : "—"),
          Format("Şöhret {0} (13914 {1}), günlük sıra {2} (13863 {{30}}: {3} satır, ben {4}), unvan «{5}»", Ui().Hell->FameText(),
                 Modules().Repute->Reputation, Ui().Hell->RankText(), ranks.size(), place, Ui().Hell->TitleValue()));
    // These are the choices the window opens with; the click on the button further down relies on
    // them, since nothing is selected here.
    Check(Ui().Hell->Kind == 0 && Ui().Hell->RedSelected
              && Ui().Hell->GoButton->label->ShownText() == UI::ZelkW5Ui::Up(UI::ZelkUiText::T("W5.CEH.GO", "SUN WUKONG")),
          "Tek başına + Sun Wukong (kırmızı) seçili");
    co_await Shot("01_cehennem");
    co_await Hands::Click(Ui().Hell->GoButton);
    co_await Reach(HellScene);
    // The count must be one: a missing request and one sent twice both fail.
    Check(since.Noted("(kamp 5) {tür 1, zorunlu 0, lonca 0}") == 1 && !Ui().HellOpen(),
          "«Gir · Sun Wukong» → 4999 {5, 1, 0, 0} (J54 isteği), pencere kapandı");
    Check(client->SceneId == HellScene,
          Format("Cehennem Arenası'na girildi (sahne {0}, kamp {1})", client->SceneId, Modules().Battlefield->SelfCamp()));
    co_await Seconds(2);
    // Back to the scene Steps started from, so that the next contest sets out from the same place.
    co_await Goto(1);
}

// Signs up on the red side and goes in by chat commands, then leaves the end of the battle to
// ReadResult.
Routine ZelkW5J71dCanliTest::Battle()
{
    Records since(*this);
    // The order matters: reset, sign up, enter. Each command waits for its answer before the next
    // one is sent.
    for (const char* const command : {".savas sifirla", ".savas basvur kirmizi", ".savas gir"})
        co_await since.Ask(command, "savaş alanı saat=");
    co_await Reach(BattleScene);
    Check(client->SceneId == BattleScene,
          Format("savaş alanına girildi (sahne {0}, kamp {1})", client->SceneId, Modules().Battlefield->SelfCamp()));
    co_await Seconds(4);
    co_await ReadResult(Protocol::Game::TalvorMatch::Battlefield, BattleScene, ".savas kapat 1");
}

// The two answers show the state moving from 1 to 2 before the scene change is awaited. ReadResult
// hides the window at its end, which is what the last check here builds on.
Routine ZelkW5J71dCanliTest::Duel()
{
    Records since(*this);
    co_await since.Ask(".arena kayit", "durum=1");
    co_await since.Ask(".arena basla", "durum=2");
    co_await Reach(ArenaScene);
    Check(client->SceneId == ArenaScene && Modules().Arena->InMatch,
          Format("ejder-kaplan maçı başladı (sahne {0}, maçta {1})", client->SceneId, Modules().Arena->InMatch));
    co_await Seconds(3);
    co_await ReadResult(Protocol::Game::TalvorMatch::DragonTiger, ArenaScene, ".arena bitir");
    Check(!Modules().Arena->ResultOpen, "modern pencere kapanınca ZelkArena.ResultOpen kapandı");
}

/// The window shows what the summary says, and when the player will be taken home.
Routine ZelkW5J71dCanliTest::ReadResult(uint8_t kind, int32_t scene, std::string command)
{
    // Read before the command goes out, since the checks below ask for a newer version, one more
    // showing and one more arena end than these.
    const int32_t version = M().MatchVersion, shows = Ui().Shows, ends = Modules().Arena->Ends;
    const Records since(*this);
    // Sent without waiting for an answer, so that the polling below starts at once and can catch
    // the old box if it flashes up.
    Chat(command);
    const bool isBattle = kind == Protocol::Game::TalvorMatch::Battlefield;
    bool oldShown = false;    // even for a single frame
    // The condition also takes a sample: each time it is polled it looks for the old box, and the
    // |= keeps a sighting even if the box is gone at the next poll.
    const auto hasCome = [&] {
        oldShown |= OldResultShown();
        return M().MatchVersion > version && M().LastMatchPushed && Ui().ResultOpen();
    };
    co_await Await(hasCome, 15);
    Check(M().LastMatch && M().LastMatchPushed, isBattle ? "14916 itmesi: tür 1" : "13263 + 14916 itmesi: tür 2");
    Check(Ui().ResultOpen(), isBattle ? "→ modern SAVAŞ SONUCU açıldı" : "→ modern MAÇ SONUCU; eski kutu hiç görünmedi");
    // The check above has already reported the failure, and everything from here on reads the open
    // window.
    if (!Ui().ResultOpen())
        co_return;
    // Held locally, so the checks after the waits still speak of this match even if LastMatch is
    // set again meanwhile.
    const auto summary = M().LastMatch;
    // Written ahead of the detailed checks, so the file is there for StartAgain even when one of
    // them fails.
    Base::Files::Write(SummaryFile(kind), Tell(*summary));
    auto& result = *Ui().Result;
    // The row list comes separately from the summary; a row index of zero or more means that it
    // has arrived and the player was found in it.
    co_await WaitFor([&] { return result.MeRow() >= 0; }, 8, "liste geldi, ben içindeyim");
    // The space after the score keeps a short number from passing for the start of a longer one:
    // "48 " isn't found in "480 puan".
    Check(summary->Kind == kind && Ui().Shows == shows + 1
              && result.WordText() == UI::ZelkW5Ui::Up(UI::ZelkW5MatchModel::Word(summary->Result))
              && Base::Contains(result.StatTexts().at(0), Format("{0} ", summary->Score))
              && result.RewardTexts().size() == summary->Rewards.size(),
          Format("bant «{0}», kutular {1}; ödüller {2}", result.WordText(), Base::Join(result.StatTexts(), " | "),
                 Base::Join(result.RewardTexts(), " | ")));
    const std::vector<std::string> stats = result.StatTexts();
    // The number of boxes is tested first, which makes the indexing after it valid. A battle has
    // six boxes, with 12 kills the second begins "12 öldürme"; an arena match has three.
    if (isBattle)
        Check(stats.size() == 6 && stats[1].starts_with(Format("{0} öldürme", summary->Kills)),
              "kutular " + Base::Join(stats, " | "));
    else
        Check(stats.size() == 3 && stats[1].ends_with("+60") && stats[2].ends_with("+10")
                  && result.LeftButton->label->ShownText().starts_with(UI::ZelkW5Ui::Up("Yeniden kayıt")),
              "kutular " + Base::Join(stats, " | ") + "; «" + result.LeftButton->label->ShownText() + "»");
    // A summary without a return time passes. Otherwise the "0:" asks for a countdown with less
    // than a minute to go.
    Check(!summary->ReturnUnix || Base::Contains(result.HeaderInfo(), "ana şehre 0:"), "başlık «" + result.HeaderInfo() + "»");
    if (isBattle)
        Check(since.Noted("4703 {3}") > 0,
              Format("4703 {{3}} → 13863 {{3}}: {0} satır, ben {1}", result.RowTexts().size(), result.MeRow()));
    else {
        // Rows with a GlobalId of zero are left out of the count, so just the filled places have
        // to appear in the window.
        const auto& match = Modules().Arena->Result;
        Check(match && Modules().Arena->Ends == ends + 1
                  && std::ranges::count_if(match->Rows, [](const auto& row) { return row.GlobalId != 0; })
                         == std::ssize(result.RowTexts()),
              "maç listesi (13263): " + Base::Join(result.RowTexts(), " / "));
    }
    // Goes on sampling for thirty more frames, because the old box could still appear after the
    // new window has opened.
    for (int32_t frame = 0; frame < 30; frame++, co_await Frames(1))
        oldShown |= OldResultShown();
    Check(!oldShown, "eski kutu hiç görünmedi");
    co_await Shot(isBattle ? "02_savas" : "03_ejder");
    // The match was ended early by command, so the waiting time still runs and a click must leave
    // the number of requests with operation 2 unchanged.
    if (!isBattle) {
        const auto joins = [] { return std::ranges::count(M().Sent, 2, &ZelkTalvorEvents::SentRequest::Op); };
        const auto before = joins();
        co_await Hands::Click(result.LeftButton);
        co_await Frames(1);
        Check(joins() == before, "bekleme sürerken «Yeniden kayıt» istek yollamaz (uyarı)");
    }
    // The countdown is read and the stopwatch started side by side, so both measure from the same
    // moment. With 8 seconds left, a return after 11.5 seconds passes and one after 14.5 fails.
    const int64_t left = UI::ZelkW5MatchModel::ReturnLeftOf(*result.View, M().ServerNow(), result.ClientNow());
    const Base::Clock::Stopwatch watch;
    co_await WaitFor([&] { return client->SceneId != scene; }, 90, "ana şehre dönüş");
    Check(std::abs(watch.Elapsed() - double(left)) <= 6,
          Format("ana şehre dönüş {0:0} sn sonra (geri sayım {1} sn), sahne {2}", watch.Elapsed(), left, client->SceneId));
    // The scene id can change before the world is ready, so this is awaited apart from it.
    co_await WaitFor([&] { return InWorld(); }, 40, "ana şehir");
    // Closed here so that the next match can show its window opening afresh, and so that Duel can
    // check what closing does to the arena module.
    result.Hide();
    co_await Seconds(0.5);
}

// Leaves to the menu and enters again with the character slot from the command line, or slot 0 if
// none is given.
Routine ZelkW5J71dCanliTest::EnterAgain()
{
    co_await LeaveToMenu();
    client->EnterGame(IntArg("-zelkSlot", 0));
    // A summary that came as a push doesn't satisfy this wait; it must be the server's answer to
    // the question asked on entering.
    co_await WaitFor([&] { return InWorld() && M().MatchVersion > 0 && M().LastMatch && !M().LastMatchPushed; }, 40,
                     "yeniden girişte 19910 {7} cevabı");
    co_await Seconds(2);
}

/// What the player has seen isn't shown again; what he has missed is, for some minutes.
Routine ZelkW5J71dCanliTest::ComeBack()
{
    // A copy of the values and not of the handle, because entering again replaces LastMatch.
    const auto before = *M().LastMatch;
    const int32_t shows = Ui().Shows;
    co_await EnterAgain();
    Check(M().LastMatch && M().LastMatch->EndUnix == before.EndUnix && M().LastMatch->Score == before.Score && Ui().Shows == shows
              && !Ui().ResultOpen(),
          "19910/7 cevabı (itme değil): önceki koşunun itilen özetiyle aynı; bir daha gösterilmedi");
    // With the mark gone the same match counts as not yet shown, so the second entry must open the
    // window that the first one had to leave closed.
    Engine::Preferences::Delete(Ui().SeenKey());
    co_await EnterAgain();
    const int64_t ago = M().ServerNow() - before.EndUnix;
    Check(ago <= Ui().ReplayWindow && Ui().ResultOpen(), Format("maç {0} sn önce bitti → pencere {1} (sınır {2} sn)", ago,
                                                                Ui().ResultOpen() ? "açıldı" : "açılmadı", Ui().ReplayWindow));
    co_await Shot("04_yeniden_giris");
}

// The one place where the file is named, so that writer and reader agree. Any kind other than the
// arena match goes to the battle file.
std::string ZelkW5J71dCanliTest::SummaryFile(uint8_t kind) const
{
    return ShotPath(kind == Protocol::Game::TalvorMatch::DragonTiger ? "son_ozet_ejder.txt" : "son_ozet_savas.txt");
}

/// A client that knows nothing of the match but what the server says, and the run before has written down.
Routine ZelkW5J71dCanliTest::StartAgain()
{
    // Deleted before the answer is awaited, since the mark has to be gone when the summary
    // arrives.
    Engine::Preferences::Delete(Ui().SeenKey());
    Step(Format("«gösterildi» işareti silindi (gid {0})", Ui().SelfGid()));
    co_await WaitFor([] { return ZelkTalvorEvents::Get() && M().MatchVersion > 0; }, 25, "19910/7 cevabı");
    const auto summary = M().LastMatch;
    Check(summary && !M().LastMatchPushed, "19910/7 cevabı (itme değil): " + (summary ? Tell(*summary) : "yok"));
    if (!summary)
        co_return;
    const std::string file = SummaryFile(summary->Kind);
    // The whole line is compared, times and rewards included, so the file must stem from the run
    // that played this very match.
    Check(Base::Files::ReadText(file) == Tell(*summary), "önceki koşunun itilen özetiyle aynı (" + file + ")");
    const int64_t ago = M().ServerNow() - summary->EndUnix;
    co_await Await([] { return Ui().ResultOpen(); }, 4);
    // Both outcomes are right, depending on age: a match within the replay window must open, an
    // older one must stay closed after the wait above has run out.
    Check(Ui().ResultOpen() == (ago <= Ui().ReplayWindow), Format("maç {0} sn önce bitti → pencere {1} (sınır {2} sn)", ago,
                                                                  Ui().ResultOpen() ? "açıldı" : "açılmadı", Ui().ReplayWindow));
    co_await Seconds(2);
    co_await Shot("04_yeniden_giris");
}

// The counterpart of Hell and Duel with the season switched off: the same button and the same
// commands must lead to the old boxes.
Routine ZelkW5J71dCanliTest::Without()
{
    co_await WaitFor([] { return ZelkTalvorEvents::Get() && M().Avail == Talvor::TalvorAvail::Disabled; }, 25, "Talvor kapalı");
    // Looked at after the state is known to be Disabled; a question sent before that would still
    // stand in the list.
    Check(std::ranges::count(M().Sent, 7, &ZelkTalvorEvents::SentRequest::Op) == 0, "19910 {7} gitmedi");
    ZelkW5RankUi::Instance->ClickEnter();
    co_await Seconds(0.8);
    Check(ZelkW5RankUi::Instance->CampShown() && !Ui().HellOpen(), "PvP «Giriş» → ESKİ VS kamp kutusu (94758), modern giriş yok");
    co_await Shot("05_kapali_cehennem");
    ZelkW5RankUi::Instance->HideBoxes();

    Records since(*this);
    co_await since.Ask(".arena kayit", "durum=1");
    co_await since.Ask(".arena basla", "durum=2");
    co_await Reach(ArenaScene);
    co_await Seconds(3);
    co_await since.Ask(".arena bitir", "arena saat=");
    // Both are asked for, the module's flag and the visible box, because with the season on the
    // flag can be up while the box is held back.
    co_await WaitFor([] { return Modules().Arena->ResultOpen && OldResultShown(); }, 8, "13263 → ESKİ sonuç kutusu");
    Check(!Ui().ResultOpen(), "Talvor kapalı: 13263 → ESKİ NUIHappyFightingDlg hemen, modern pencere yok");
    co_await Shot("06_kapali_ejder");
    Modules().Arena->CloseResult();
}

}
