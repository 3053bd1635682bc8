/*
 * Tests the inspect window live with two players: A is the client itself, and B is a second player
 * whom the test logs in, dresses and puts beside A. A taps B, the module asks for his data, and
 * the window is compared with the answers and with what B's own side knows. Then the mouse is laid
 * on one worn item to get its tip, and the window is closed. The steps depend on one another, so
 * Steps ends early when B is not seen or the answers do not come.
 */
#include "Engine/Ui/Button.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Social/ZelkPlayerInfo.h"
#include "Features/ZelkSystems.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkModule.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "SelfTests/Records.h"
#include "UI/Items/ZelkW5InspectWin.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
namespace ZelkPanels = Items::ZelkPanels;
using InspectModel = UI::ZelkW5InspectModel;

namespace {

/// A inspects B with a tap on him, and looks at something that he wears.
class ZelkW5CanliInceleTest final : public Scenario {
    Routine Steps() override;
    Routine BringB();
    Routine DressB();
    Routine Look();
    void CheckWindow();
    Routine CheckItem();
    Routine CloseWindow();

    // Valid only after Steps has found the instance.
    UI::ZelkW5InspectWin& Window() const { return *UI::ZelkW5InspectWin::Instance; }
    Social::ZelkPlayerInfo& A() const { return *Systems::ZelkSystems::Instance->PlayerInfo(); }
    // Made in BringB and kept to the end, so that B stays in the world while A looks at him.
    std::unique_ptr<OtherPlayer> _b;
    // Gathered by CheckWindow and read by CheckItem, which therefore has to come later.
    std::vector<int32_t> _filled;    // positions
};

const Scenario::Entry<ZelkW5CanliInceleTest> w5CanliInceleTest({.Switch = "-zelkW5CanliIncele",
                                                                .Tag = "[W5-CANLI-INCELE]",
                                                                .Report = "canli_log.txt",
                                                                .Form = ReportForm::Lines,
                                                                .Files = "canli_",
                                                                .Folder = "g_incele",
                                                                .Width = 1920,
                                                                .Height = 1080,
                                                                .LogInSeconds = 120});

Routine ZelkW5CanliInceleTest::Steps()
{
    co_await WaitFor([] { return UI::ZelkW5InspectWin::Instance && Systems::ZelkSystems::Modules(); }, 30,
                     "W5 inceleme penceresi + modül");
    if (!UI::ZelkW5InspectWin::Instance)
        co_return;
    co_await BringB();
    // BringB may end early. B's SelfInit is read only if he is in the world, and everything after
    // this needs him in A's sight.
    const auto other = _b->InWorld() ? FindOther(_b->SelfInit->PlayerName) : nullptr;
    if (!other)
        co_return Fail("B A'nın görüş alanında değil");
    // The camera follows B, so that he is on the screen when he is tapped. The two seconds give it
    // time to reach him.
    client->camRig->target = &other->MyNode();
    co_await Seconds(2);
    co_await Look();
    // CheckWindow dereferences the basic data and builds the cells from the equipment, so both
    // answers must be there.
    if (!A().InspectBasic || !A().InspectEquip)
        co_return;
    CheckWindow();
    co_await Shot("pencere");
    co_await CheckItem();
    co_await CloseWindow();
}

Routine ZelkW5CanliInceleTest::BringB()
{
    _b = std::make_unique<OtherPlayer>(*this, Seat{std::string(Accounts[1]), 0});
    co_await _b->LogIn("U17Ikinci");
    if (!_b->InWorld())
        co_return;
    // B is dressed before he travels, so he already wears something when A looks at him.
    co_await DressB();
    // First the scene, then the place: the offset of 3 and 2 from A only makes sense once both are
    // in the same scene.
    co_await _b->Goto(client->SceneId);
    co_await _b->Tp(Here() + Vec2{3, 2});
    co_await WaitFor([this] { return FindOther(_b->SelfInit->PlayerName) != nullptr; }, 20, "A B'yi görüyor");
}

Routine ZelkW5CanliInceleTest::DressB()
{
    constexpr int32_t shirt = 280001;
    // Searches B's items afresh at each call. They change while the routine waits, so an iterator
    // from before a wait must not be kept.
    const auto at = [&](int32_t panel) {
        return std::ranges::find_if(_b->Items, [&](const auto& cell) { return cell.Id == shirt && cell.Panel == panel; });
    };
    _b->Command(Format(".item {0}", shirt));
    co_await WaitFor([&] { return at(ZelkPanels::Bag) != _b->Items.end(); }, 5, "B'nin gömleği");
    // The wait may have run out, so the cell is looked up once more. The move takes the shirt from
    // the place where it lies in the bag to the body slot.
    if (const auto cell = at(ZelkPanels::Bag); cell != _b->Items.end())
        _b->Send(Net::CmdMoveItems{{{cell->Panel, cell->X, cell->Y, ZelkPanels::Equipment, Items::ZelkDressPos::Body, 0}}});
}

Routine ZelkW5CanliInceleTest::Look()
{
    // The records start before the tap, or the requests that it sets off would be missed.
    const Records since(*this);
    const auto other = FindOther(_b->SelfInit->PlayerName);
    Window().BeginLook();
    const Base::Vec3 chest = ChestPoint(*other);
    const Vec2 screen{chest.X, chest.Y};
    // Picking is tried apart from the tap, so the report can tell a tap that met no player from
    // one that met him and was not taken.
    const bool isPicked = bool(client->PickPlayer(screen));
    const bool isTaken = Game::ZelkGameClient::LookTap && Game::ZelkGameClient::LookTap(*client, screen);
    Check(
        isPicked && isTaken && A().InspectOpen && A().InspectGid == _b->SelfInit->IdCard,
        Format("«bak» tıkı → inceleme açık (dünya tıkı ile {0}), GID {1}", isPicked ? "seçildi" : "seçilemedi", A().InspectGid));
    // If the tap failed, the check above has already recorded it. Asking by B's Crid still opens
    // the inspection, so that the later steps have something to judge.
    if (!A().InspectOpen)
        Window().LookClickUnit(_b->SelfCrid);
    // Each of the three requests must go out exactly once; a doubled one fails just like a lost
    // one.
    Check(since.Noted("4395 inceleme temel") == 1 && since.Sent(4754) == 1 && since.Noted("4395 inceleme ekipman") == 1,
          "gönderilen: 4395 inceleme temel | 4754 | 4395 inceleme ekipman");
    // The basic data and the equipment come as separate answers, so the wait is for both and for
    // the window itself.
    co_await WaitFor([this] { return A().InspectBasic && A().InspectEquip && Window().Win->IsOpen(); }, 10,
                     "13313 {126,0} ve {126,1} → pencere");
    co_await Seconds(0.8);
}

void ZelkW5CanliInceleTest::CheckWindow()
{
    const auto& info = *A().InspectBasic;
    Step(Format("13313 {{126,0}} → pencere: ad '{0}' sv {1} meslek {2} Kar.Gücü {3} can {4}", info.Name, info.Level,
                int32_t(info.Work), info.FightAbility, info.HpMax));
    // The name and the level are compared twice over, with the answer and with B's own knowledge,
    // so an answer about someone else would not pass. The class is only reported.
    Check(Window().NameShown() == info.Name && info.Name == _b->SelfInit->PlayerName
              && Window().LevelShown() == Format("{0}", info.Level) && int32_t(info.Level) == _b->Level,
          Format("başlık '{0}' / '{1}' / '{2}'", Window().NameShown(), Window().ClassShown(), Window().LevelShown()));
    const auto cells = InspectModel::CellIds(A().InspectEquip);
    // Starts as true and falls with the first filled cell that the window does not show as such.
    // With no filled cell it would stay true, which is why the check also asks that _filled is not
    // empty.
    bool areShown = true;
    for (int32_t i = 0; i < InspectModel::Cells; i++)
        if (InspectModel::Filled(cells[size_t(i)])) {
            _filled.push_back(i);
            areShown &= Window().CellState(i) == "dolu";
        }
    Check(!_filled.empty() && areShown, Format("dolu hücreler pencerede dolu ({0})", List(_filled, ", ")));
    std::vector<std::string> attributes;
    // The attributes are only written to the report, not judged; one that the window does not show
    // appears with an empty value.
    for (const InspectModel::Row& row : InspectModel::Rows)
        attributes.push_back(Format("{0}={1}", row.Key, Window().AttrShown(row.Key).value_or("")));
    Step("nitelikler: " + Base::Join(attributes, " · "));
}

Routine ZelkW5CanliInceleTest::CheckItem()
{
    // Nothing worn means nothing to point at, and CheckWindow has failed by then.
    if (_filled.empty())
        co_return;
    const int32_t place = _filled.front();
    // Counts only answers for this very cell of the equipment. It is declared before the
    // subscription that writes to it, so it outlives that subscription when the routine ends.
    int32_t answers = 0;
    const Records since(*this);
    const Base::Subscription heard = A().InspectItem.Subscribe(
        [&](int32_t panel, int32_t x, const auto&) { answers += panel == ZelkPanels::Equipment && x == place; });
    Window().MouseOn(ZelkPanels::Equipment, place, Window().CellRect(place));
    co_await WaitFor([&] { return answers > 0; }, 8, "13511 eşya cevabı");
    // The pause after the first answer gives the tip time to appear, and a second request or
    // answer time to be counted.
    co_await Seconds(0.4);
    Check(since.Sent(4375) == 1 && answers == 1 && Window().TipShown, Format("hücre {0}: 4375 bir kez → 13511 → ipucu", place));
    co_await Shot("ipucu");
    // The mouse leaves only after the picture is taken, so that the tip is on it.
    Window().MouseOff(ZelkPanels::Equipment, place);
}

Routine ZelkW5CanliInceleTest::CloseWindow()
{
    co_await Hands::Click(Window().Win->CloseButton);
    co_await Seconds(0.6);
    // Closing must reach the module too: a window that vanished while the inspection stayed open
    // there would fail.
    Check(!Window().Win->IsOpen() && !A().InspectOpen, "Button_exit: pencere ve inceleme kapandı (F11 B-2)");
}

}

}
