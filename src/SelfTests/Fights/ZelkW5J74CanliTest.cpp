/*
 * Kills a character on a server with the chat command .die, brings him back through the revival
 * window, and checks the state, the value and the pictures of the grey fade on the way. Dead
 * leaves the player dead for InCity; the later sections start from a living player and kill him
 * themselves. Die, Revive and Compare are the steps they share: Die waits for the death, Revive
 * for the unlocked button and the return, Compare takes the pictures. All of them read the one
 * static ZelkOlumGri::State, so each section lets its fade run out before the next death.
 */
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkRelive.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Grafik/ZelkOlumGri.h"
#include "SelfTests/Fights/DeathFacts.h"
#include "SelfTests/Fights/GreyPictures.h"
#include "SelfTests/Fights/Questions.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Hud/ZelkW5ReliveUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Grafik::ZelkOlumGri;
using Kip = ZelkOlumGri::Kip;
using UI::ZelkW5ReliveUi;

/// On a server the world is grey from a player's death to his return, through the load of another scene, and not once he has left.
class ZelkW5J74CanliTest final : public Scenario {
    Routine Steps() override;
    Routine Dead();
    Routine InCity();
    Routine AtSpot();
    Routine ElsewhereToCity();
    Routine Reentry();

    Routine Die(std::string when);
    Routine Revive(std::string when, std::string_view way);    // by that button
    Routine Compare(std::string what);
    static ZelkOlumGri::Durum& S() { return ZelkOlumGri::State; }
    static bool IsGrey() { return S().State == Kip::Gri; }
    // Waits up to patience seconds for the grey pass to stop and then reads the state again for
    // the check. The default of 5 leaves one second beyond the four that the fade takes.
    Routine Coloured(std::string what, double patience = 5)    // "…" the fade is over
    {
        co_await Await([] { return !S().Renders(); }, patience);
        Check(!S().Renders(), Format("{0} ({1})", what, S().State));
    }
    std::string Where() const { return Format("sahne {0} ({1:0.0}, {2:0.0})", client->SceneId, Here().X, Here().Y); }
};

namespace {

constexpr int32_t CapitalCity = 1;
// Serves twice: it names the button for ButtonOf, and Revive compares it to know that a question
// must come first.
constexpr std::string_view AtItsSpot = "spot";

const Scenario::Entry<ZelkW5J74CanliTest> w5J74CanliTest({.Switch = "-zelkW5J74Canli",
                                                          .Tag = "[W5-J74-CANLI]",
                                                          .Report = "j74canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .Files = "j74c_",
                                                          .Folder = "j74_canli",
                                                          .MostSeconds = 900,
                                                          .PlaysHighest = true});

}

Routine ZelkW5J74CanliTest::Steps()
{
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    if (client->combat->Dead())    // an earlier run has broken off
        co_await Revive("0)", "city");
    co_await Goto(CapitalCity, 3);
    for (const char* const command : {".god 0", ".pk set 0"})
        Chat(command);
    client->camRig->distance = 14;
    client->camRig->SnapNow();
    co_await Seconds(1);
    co_await DrawnFrame();
    // Must come before the first death, as that death could load the shader itself and hide a
    // missing preload.
    Check(ZelkOlumGri::Preloaded(), "J78: gri gölgelendirici dünya hazır olunca önceden yüklendi (ilk ölümde derleme yok)");
    Check(!S().Renders() && !S().DeathMode, Format("1) canlı: renk, geçiş yok ({0})", S().State));
    co_await Dead();
    co_await InCity();
    co_await AtSpot();
    co_await ElsewhereToCity();
    co_await Reentry();
}

Routine ZelkW5J74CanliTest::Die(std::string when)
{
    Chat(".die");
    // Combat state, window and grey mode need not change in the same frame, so all three are
    // awaited together and then checked once more.
    const auto isDead = [this] { return client->combat->Dead() && ZelkW5ReliveUi::Instance->Open() && S().DeathMode; };
    co_await Await(isDead, 10);
    Check(isDead(), Format("{0}: .die → öldü, diriliş penceresi açık, gri kip ({1})", when, S().State));
}

Routine ZelkW5J74CanliTest::Revive(std::string when, std::string_view way)
{
    // The lock lasts longer than the four-second fade, so by the time it opens the world must be
    // fully grey, even if Die has only just returned.
    co_await WaitFor([] { return ZelkW5ReliveUi::Instance->Unlocked(); }, 14, "diriliş kilidi açıldı");
    Check(IsGrey(), when + " 10 sn kilit boyunca gri sürer");
    co_await Hands::Click(ZelkW5ReliveUi::Instance->ButtonOf(way));
    // Only the revival on the spot costs something and asks first. For the city the expected
    // question is empty, so a box that appears there fails the check.
    const std::string question =
        way == AtItsSpot ? Questions::Wording(DeathFacts::TxtSpotConfirm, {DeathFacts::SpotCostText(client->SceneId)}) : "";
    Check(Questions::Asked() == question, when + (question.empty() ? " kutu yok" : " 68796 «" + Questions::Asked() + "»"));
    co_await Questions::Answer(true);
    const auto isBack = [this] { return !client->combat->Dead() && InWorld() && !S().DeathMode; };
    co_await Await(isBack, 40);
    // Gives the fade back a moment to begin. Its result is not checked here; the callers look at
    // the state themselves.
    co_await Await([] { return S().State == Kip::GridenRenge; }, 2);
    Check(isBack() && !ZelkW5ReliveUi::Instance->Open(),
          Format("{0} dirildi (tip {1}), pencere kapandı, gri kip bitti; {2}", when, client->combat->LastReliveType, Where()));
}

Routine ZelkW5J74CanliTest::Compare(std::string what)
{
    co_await DrawnFrame();
    const GreyPictures pictures(*this);
    pictures.Check(*this, what);
    Check(ZelkOlumGri::Marked2D() > 0,
          Format("{0}: 2B levhalar (ad / unvan / halka) renkli kalsın maskesinde ({1} çizici)", what, ZelkOlumGri::Marked2D()));
    co_await Shot(what);
}

Routine ZelkW5J74CanliTest::Dead()
{
    co_await Die("2) ölüm");
    co_await Seconds(1);
    // The value falls from 1 to 0 in four seconds, so one second should give 0.75. The range
    // allows for server and frame delays: 0.85 is reached after 0.6 seconds, 0.6 after 1.6.
    Check(S().State == Kip::RenktenGriye && S().Value > 0.6f && S().Value < 0.85f,
          Format("2) BeginTime + 1 sn: renkten griye, v {0:0.000}", S().Value));
    co_await Compare("2_olum_1sn");
    co_await Seconds(3.5);
    Check(IsGrey() && S().Value == 0, Format("2) 4.5 sn: kalıcı gri ({0})", S().State));
    co_await Compare("2_olum_gri");
}

Routine ZelkW5J74CanliTest::InCity()
{
    // Noted before the revival, so that the checks below count only mask and copy frames drawn
    // since then.
    const int masks = ZelkOlumGri::MaskFrames, copies = ZelkOlumGri::CopyFrames;
    co_await Revive("3)", "city");
    Check(S().State == Kip::GridenRenge || !S().Renders(), Format("3) griden renge ({0}, v {1:0.000})", S().State, S().Value));
    co_await Compare("3_dirilis");
    Check(ZelkOlumGri::MaskFrames > masks && ZelkOlumGri::LastMaskRenderers > 0,
          Format("3) birimler renkli ({0} çizici)", ZelkOlumGri::LastMaskRenderers));
    Check(ZelkOlumGri::CopyFrames > copies,
          Format("3) J78: diriliş boyunca saydamlar (su / efekt / hava) renkli — saydamlar öncesi kopya {0} kare",
                 ZelkOlumGri::CopyFrames - copies));
    co_await Coloured("3) 4 sn sonra renk");
}

Routine ZelkW5J74CanliTest::AtSpot()
{
    co_await Seconds(2);
    co_await Die("4) Diril");
    co_await Revive("4)", AtItsSpot);
    co_await Coloured("4) 4 sn sonra renk");
    co_await Shot("4_diril_renk");
}

Routine ZelkW5J74CanliTest::ElsewhereToCity()
{
    const int32_t scene = IntArg("-zelkDigerSahne", 2);
    co_await Goto(scene, 3);
    // If the other scene was not reached, the section ends here: a death in the capital would
    // bring no load of another scene.
    if (client->SceneId != scene)
        co_return;
    co_await Die(Format("6) sahne {0}", scene));
    co_await WaitFor([] { return IsGrey(); }, 7, Format("6) sahne {0}: gri", scene));
    co_await Compare("6_diger_sahne_gri");
    // sawLoad keeps the result honest: without it, a run in which no event came during the load
    // would leave isGreyThroughout true and pass.
    bool isGreyThroughout = true, sawLoad = false;
    // The handler writes to local variables of this routine, so the subscription is held as a
    // local too and stays alive throughout Revive.
    const Base::Subscription heard = client->NetEventSeen.Subscribe([&](const Net::NetEvent&) {
        isGreyThroughout &= client->Phase != Net::NetPhase::CharSelect;
        // Only the load itself counts: the scene is already the capital, but its map is not ready.
        // Events before and after it are passed over.
        if (client->MapLoaded || client->SceneId != CapitalCity)
            return;
        sawLoad = true;
        isGreyThroughout &= S().DeathMode || IsGrey();
    });
    co_await Revive("6)", "city");
    Check(client->SceneId == CapitalCity, "6) Jiangdu → başka sahneye diriliş: " + Where());
    Check(sawLoad && isGreyThroughout,
          Format("6) yükleme boyunca gri sürdü (yükleme görüldü {0}, gri {1})", sawLoad, isGreyThroughout));
    // Colour is accepted as well, because the fade may already have ended when Revive returns.
    Check(S().State == Kip::GridenRenge || S().State == Kip::Renk,
          Format("6) yükleme bitti → griden renge ({0}, v {1:0.000})", S().State, S().Value));
    co_await Compare("6_diger_sahne_dirilis");
    co_await Coloured("6) 4 sn sonra renk", 7);
}

Routine ZelkW5J74CanliTest::Reentry()
{
    co_await Seconds(2);
    co_await Die("5) yeniden giriş");
    co_await WaitFor([] { return IsGrey(); }, 7, "5) ölü: gri");
    // Remembered before leaving, so that the same character is entered again.
    const int32_t slot = client->EnteredSlot;
    co_await LeaveToMenu();
    co_await Frames(2);
    Check(!S().Renders(), Format("5) karakter seçimine dönüş → renk (OnLeaveGame): {0}", S().State));
    co_await Seconds(2);
    client->EnterGame(slot);
    co_await WaitFor([this] { return InWorld(); }, 60, "5) yeniden giriş");
    // Longer than the four-second fade, so a character who comes back dead must be fully grey by
    // now.
    co_await Seconds(6);
    // The server decides whether he returns dead or alive, and both are valid. Dead, he must have
    // window and grey again; alive, there must be no grey at all.
    if (client->combat->Dead()) {
        Check(ZelkW5ReliveUi::Instance->Open() && S().DeathMode,
              Format("5) ölü yeniden giriş → pencere + gri kip ({0})", S().State));
        Check(IsGrey(), "5) yeniden girişte gri");
        co_await Compare("5_yeniden_giris_gri");
        co_await Revive("5)", "city");
        co_await Coloured("5) Jiangdu → renk", 7);
    } else {
        Step("  sunucu karakteri canlı getirdi (" + Where() + ") — yeniden girişte ölü durum yok");
        co_await Coloured("5) canlı yeniden giriş → renk", 0);
        co_await Shot("5_yeniden_giris_canli");
    }
}

}
