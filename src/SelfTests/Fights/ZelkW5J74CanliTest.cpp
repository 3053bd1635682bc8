#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkRelive.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Grafik/ZelkOlumGri.h"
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
    Routine Revive(const char* way);    // by that button
    Routine Compare(std::string what);
    static ZelkOlumGri::Durum& S() { return ZelkOlumGri::State; }
    static bool IsGrey() { return S().State == Kip::Gri; }
};

namespace {

constexpr int32_t City = 1;

const Scenario::Entry<ZelkW5J74CanliTest> entry({.Switch = "-zelkW5J74Canli",
                                                 .Tag = "[W5-J74-CANLI]",
                                                 .Report = "j74canli.txt",
                                                 .Form = ReportForm::Lines,
                                                 .Files = "j74c_",
                                                 .MostSeconds = 900});

}

Routine ZelkW5J74CanliTest::Steps()
{
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    co_await Goto(City, 3);
    for (const char* const command : {".god 0", ".pk set 0"})
        Chat(command);
    client->camRig->distance = 14;
    client->camRig->SnapNow();
    co_await Seconds(1);
    co_await DrawnFrame();
    Check(ZelkOlumGri::Preloaded(), "gri gölgelendirici önceden yüklendi (ilk ölümde derleme yok)");
    Check(!S().Renders() && !S().DeathMode, "1) canlı: renk, geçiş yok");
    co_await Dead();
    co_await InCity();
    co_await AtSpot();
    co_await ElsewhereToCity();
    co_await Reentry();
}

Routine ZelkW5J74CanliTest::Die(std::string when)
{
    Chat(".die");
    co_await WaitFor([this] { return client->combat->Dead() && ZelkW5ReliveUi::Instance->Open() && S().DeathMode; }, 10,
                     when + ": öldü, diriliş penceresi açık, gri kip");
}

Routine ZelkW5J74CanliTest::Revive(const char* way)
{
    co_await WaitFor([] { return ZelkW5ReliveUi::Instance->Unlocked(); }, 14, "diriliş kilidi açıldı");
    Check(IsGrey(), "kilit boyunca gri sürer");
    co_await Hands::Click(ZelkW5ReliveUi::Instance->ButtonOf(way));
    co_await Questions::Answer(true);
    co_await WaitFor([this] { return !client->combat->Dead() && InWorld() && !S().DeathMode; }, 40,
                     std::string(way) + ": dirildi, gri kip bitti");
}

Routine ZelkW5J74CanliTest::Compare(std::string what)
{
    co_await DrawnFrame();
    const GreyPictures pictures(*this);
    pictures.Check(*this, what);
    co_await Shot(what);
}

Routine ZelkW5J74CanliTest::Dead()
{
    co_await Die("2) ölüm");
    co_await Seconds(1);
    Check(S().State == Kip::RenktenGriye && S().Value > 0.6f && S().Value < 0.85f,
          Format("2) 1 sn sonra renkten griye, v {0:0.000}", S().Value));
    co_await Seconds(3.5);
    Check(IsGrey() && S().Value == 0, "2) 4.5 sn: kalıcı gri");
    co_await Compare("2_olum_gri");
}

Routine ZelkW5J74CanliTest::InCity()
{
    const int masks = ZelkOlumGri::MaskFrames, copies = ZelkOlumGri::CopyFrames;
    co_await Revive("city");
    co_await Compare("3_dirilis");
    Check(ZelkOlumGri::MaskFrames > masks && ZelkOlumGri::CopyFrames > copies && ZelkOlumGri::LastMaskRenderers > 0,
          Format("3) birimler ({0} çizici) ve saydamlar renkli", ZelkOlumGri::LastMaskRenderers));
    co_await WaitFor([] { return !S().Renders(); }, 5, "3) 4 sn sonra renk");
}

Routine ZelkW5J74CanliTest::AtSpot()
{
    co_await Seconds(2);
    co_await Die("4) Diril");
    co_await Revive("spot");
    co_await WaitFor([] { return !S().Renders(); }, 5, "4) 4 sn sonra renk");
}

Routine ZelkW5J74CanliTest::ElsewhereToCity()
{
    const int32_t scene = IntArg("-zelkDigerSahne", 2);
    co_await Goto(scene, 3);
    if (client->SceneId != scene)
        co_return;
    co_await Die(Format("6) sahne {0}", scene));
    bool isGreyThroughout = true, sawLoad = false;
    const Base::Subscription heard = client->NetEventSeen.Subscribe([&](const Net::NetEvent&) {
        if (client->MapLoaded || client->SceneId != City)
            return;
        sawLoad = true;
        isGreyThroughout &= S().DeathMode || IsGrey();
    });
    co_await Revive("city");
    Check(client->SceneId == City && sawLoad && isGreyThroughout,
          Format("6) başka sahneden şehre: yükleme boyunca gri sürdü (yükleme görüldü {0})", sawLoad));
    co_await WaitFor([] { return !S().Renders(); }, 7, "6) 4 sn sonra renk");
}

Routine ZelkW5J74CanliTest::Reentry()
{
    co_await Seconds(2);
    co_await Die("5) yeniden giriş");
    co_await WaitFor([] { return IsGrey(); }, 7, "5) ölü: gri");
    const int32_t slot = client->EnteredSlot;
    co_await LeaveToMenu();
    co_await Frames(2);
    Check(!S().Renders(), "5) karakter seçimine dönüş → renk");
    co_await Seconds(2);
    client->EnterGame(slot);
    co_await WaitFor([this] { return InWorld(); }, 60, "5) yeniden giriş");
    co_await Seconds(6);
    if (client->combat->Dead()) {
        Check(ZelkW5ReliveUi::Instance->Open() && S().DeathMode && IsGrey(), "5) ölü yeniden giriş → pencere + gri");
        co_await Revive("city");
        co_await WaitFor([] { return !S().Renders(); }, 7, "5) Jiangdu → renk");
    } else {
        Check(!S().Renders(), "5) canlı yeniden giriş → renk");
    }
}

}
