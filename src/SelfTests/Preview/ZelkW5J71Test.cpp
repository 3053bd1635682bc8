/*
 * Waits for the W5 windows and then runs either the catalogue of pictures or, with
 * -zelkPencereAnim, the tests of the window animations. Those close a window by click and by ESC
 * while it still opens, film windows opening and closing, and finally compare the work per frame
 * with and without animation. The three setters bring windows into a wanted state and are shared
 * by all of this. Global overrides are registered with undo before they are changed.
 */
#include "SelfTests/Preview/ZelkW5J71Test.h"

#include "App/FastClock.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/W5Fx/ZelkW5FxWindow.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

#include <filesystem>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5FxWindow;
using UI::ZelkW5SettingsUi;
namespace Fx = UI::ZelkW5UiFx;

namespace {

// At 60 frames a second these are about 0.43 and 0.5 seconds.
constexpr int32_t SoonOpen = 26, SoonClosed = 30;    // frames

const Scenario::Entry<ZelkW5J71Test>
    w5J71Test({.Switch = "-zelkW5J71Test",
               .Tag = "[W5-J71]",
               .Kind = ScenarioKind::Offline,
               .World = {.Place = {454, 763}, .Level = 42, .Crid = 2129424641, .GlobalId = 900711, .CameraDistance = 18},
               .Form = ReportForm::Lines,
               .Files = "j71_",
               .Folder = "j71_ekran"});

Ref<Engine::Ui::Box> SettingsRect() { return ZelkW5SettingsUi::Instance->WindowRect(); }

}

Routine ZelkW5J71Test::Steps()
{
    co_await Await([] { return UI::ZelkW5Windows::Instance && ZelkW5SettingsUi::Instance; }, 8);
    co_await Seconds(1);
    // Asked again because the wait above is limited to 8 seconds and may end without the windows.
    // SettingsRect and the setters dereference these instances unguarded.
    const bool isReady = UI::ZelkW5Windows::Instance && ZelkW5SettingsUi::Instance;
    Check(isReady, "W5 pencereleri kuruldu");
    if (isReady)
        co_await (Engine::Application::HasArgument("-zelkPencereAnim") ? Animate() : Catalogue());
}

// ---- windows in a wanted state

void ZelkW5J71Test::SetSettings(bool on) const
{
    // Toggle flips, so without this comparison a second call with the same value would undo the
    // first. The state is read from the W5 window, while the toggle goes through
    // client->ui->Settings.
    if (ZelkW5SettingsUi::Instance->Open() != on)
        client->ui->Settings->Toggle();
}

// Bag and equipment are compared and toggled apart. If only the bag is open, switching on opens
// just the equipment.
void ZelkW5J71Test::SetBag(bool on) const
{
    const auto& bag = client->ui->Items;
    if (bag->BagOpen() != on)
        bag->ToggleBag();
    if (bag->EquipOpen() != on)
        bag->ToggleEquip();
}

void ZelkW5J71Test::SetActivity(bool on) const
{
    if (client->ui->Activity && client->ui->Activity->Open() != on)
        client->ui->Activity->Toggle();
}

// ---- how they move

Routine ZelkW5J71Test::Animate()
{
    // The override starts out empty so that the check on WindowAnim below sees the real setting
    // and quality; it is forced on only after that.
    undo.Set(Fx::WindowAnimOverride, std::nullopt);
    undo.Later([] { Fx::ForceEnabled({}); });
    Fx::ForceEnabled(true);
    Check(!Fx::TestRun(), "test kipi bayrağı: -zelkPencereAnim ile pencereler canlanır");
    Check(Fx::WindowAnim() == !Fx::LowGraphics(),    // the lowest quality goes without
          Format("animasyon açık (efekt {0}, ayar {1}, düşük {2})", Fx::Enabled(), Fx::WindowAnimSetting(), Fx::LowGraphics()));
    Fx::WindowAnimOverride = true;
    undo.Set(client->cam, &Engine::Camera::LayerMask, 1u << Box::Layer);    // films are quicker without the world
    co_await OpenUnderClicks();

    co_await Clip("ayarlar", [this](bool on) { SetSettings(on); }, &SettingsRect);
    const auto bagRect = []() -> Ref<Box> {
        auto* const bag = UI::ZelkW5Windows::Instance->Find<UI::ZelkW5BagWin>();
        return bag ? bag->Win->Rect() : nullptr;
    };
    co_await Clip("canta_karakter", [this](bool on) { SetBag(on); }, bagRect);
    const auto activityRect = [] {
        return UI::ZelkW5ActivityUi::Instance ? UI::ZelkW5ActivityUi::Instance->WindowRect : nullptr;
    };
    co_await Clip("etkinlik_w5", [this](bool on) { SetActivity(on); }, activityRect);
    // This opens four windows, as SetBag stands for two of them. Clip follows just the settings
    // window among them.
    const auto setAll = [this](bool on) {
        SetSettings(on);
        SetBag(on);
        SetActivity(on);
    };
    co_await Clip("dort_pencere", setAll, &SettingsRect);
    co_await MeasureFrames();
}

Routine ZelkW5J71Test::OpenUnderClicks()
{
    // No frame passes between this and the check on Opening, so the window is caught at the very
    // start of its animation.
    SetSettings(true);
    const auto window = SettingsRect()->MyNode().Find<UI::ZelkW5Window>();
    const auto moving = SettingsRect()->MyNode().Find<ZelkW5FxWindow>();
    Check(window && window->IsShown() && moving && moving->Opening(), "ayarlar açılıyor (animasyon sürüyor)");
    if (!window || !moving)
        co_return;
    const auto group = SettingsRect()->MyNode().Find<Engine::Ui::Group>();
    // A window without a group has nothing that could hold back clicks, so it passes.
    Check(!group || (group->BlocksPointer() && group->Interactable()), "ilk karede tıklama alır");
    co_await NextFrame();
    // Noted before the click, because the click starts the closing; otherwise the check couldn't
    // tell that it landed in mid-opening.
    const bool wasOpening = moving->Opening();
    co_await Hands::Click(window->CloseButton);
    Check(wasOpening && !window->IsShown(), "açılış sürerken kapat düğmesi tıkı pencereyi kapatır");
    // The closing has to finish before the window is opened again, or Opening could not be told
    // from the rest of the last movement.
    co_await Await([&] { return !moving->Busy(); }, 1);

    SetSettings(true);
    co_await NextFrame();
    const bool opensAgain = moving->Opening();
    UI::ZelkW5Esc::PressForTest();
    co_await NextFrame();
    // One frame after ESC the window may be closed already or still be closing; both count.
    Check(opensAgain && (!ZelkW5SettingsUi::Instance->Open() || window->IsClosing()), "açılış sürerken ESC pencereyi kapatır");
    for (int32_t frame = 0; frame < SoonClosed && moving->Busy(); frame++)
        co_await NextFrame();
    const Engine::Vec3& scale = SettingsRect()->MyNode().Scale();
    Check(!window->IsOpen() && !moving->Busy() && std::abs(scale.X - scale.Y) < 1e-4f, "kapandı, ölçü geri");
}

/// One picture a frame, where any are drawn.
Routine ZelkW5J71Test::ClipFrame(std::string folder, int32_t number)
{
    if (!Engine::Application::IsBatch())
        co_await Shot(Format("{0}/f{1:000}.png", folder, number));
    else
        co_await NextFrame();
}

Routine ZelkW5J71Test::Clip(std::string name, Setter set, std::function<Ref<Box>()> measured)
{
    constexpr int32_t still = 12, closing = 20;
    const std::string folder = Format("anim_{0}_{1}", name, sizeTag);
    std::filesystem::create_directories(ShotPath(folder));
    int32_t frame = 0;
    co_await ClipFrame(folder, frame++);
    set(true);
    co_await ClipFrame(folder, frame++);    // some follow their legacy window, a frame later
    // The rectangle is asked for only now, once the window has had a frame to appear. If there is
    // none, began stays false, which fails the check below before moving is dereferenced.
    const Ref<Box> window = measured();
    const auto moving = window ? window->MyNode().Find<ZelkW5FxWindow>() : nullptr;
    const bool began = moving && moving->Opening();
    // Starts at 1 because one frame since the opening is filmed already: 1 + 25 = 26. With the one
    // before it, 12 at rest and 20 for closing, a clip has 59 frames, f000 to f058.
    for (int32_t i = 1; i < SoonOpen; i++)
        co_await ClipFrame(folder, frame++);
    const auto group = window ? window->MyNode().Find<Engine::Ui::Group>() : nullptr;
    Check(began && !moving->Busy() && (!group || group->Alpha() > 0.999f),
          name + ": 26 karelik (0,43 sn) bekleme sonunda açılış bitmiş, tam görünür");
    for (int32_t i = 0; i < still; i++)
        co_await ClipFrame(folder, frame++);
    set(false);
    for (int32_t i = 0; i < closing; i++)
        co_await ClipFrame(folder, frame++);
    Check(window && !window->MyNode().Active(), name + ": kapanış bitmiş, pencere gizli");
}

/// What else runs on the machine may slow down a whole round, but makes none cheaper.
Routine ZelkW5J71Test::MeasureFrames()
{
    constexpr int32_t rounds = 5, passes = 6;
    constexpr double moreMs = __has_feature(address_sanitizer) ? 10 : 1;    // a build with sanitizers takes ten times as long
    // Indexed by whether windows are animated: [true] with, [false] without. Both keep the
    // smallest mean so far.
    double least[2] = {1e9, 1e9};                                           // the mean of a pass
    int32_t most = 0;
    // With 4 ms for plain windows, animated ones may take 4 * 1.25 + 1 = 6 ms, or 15 ms under the
    // address sanitizer.
    const auto isCheap = [&] { return least[true] <= least[false] * 1.25 + moreMs; };
    // The test for round 0 is needed, since the two starting values of 1e9 already count as cheap.
    // Later rounds run only while the limit is missed, five in all at most.
    for (int32_t round = 0; round == 0 || (round < rounds && !isCheap()); round++)
        for (const bool isAnimated : {true, false}) {
            Fx::WindowAnimOverride = isAnimated;
            // Lets movements from before die down, so that they don't count towards the other
            // mode.
            co_await Frames(30);
            for (int32_t pass = 0; pass < passes; pass++)
                co_await MeasurePass(least[isAnimated], most);
            Check(ZelkW5FxWindow::Running == 0, Format("hepsi bitti (Running {0})", ZelkW5FxWindow::Running));
        }
    // Settings, bag, equipment and activity must all have moved at once, or the times would speak
    // for fewer windows.
    Check(most >= 4, Format("aynı anda en az 4 geçiş ({0})", most));
    const std::string times = Format("kare süresi: animasyonlu {0:0.0} ms, animasyonsuz {1:0.0} ms", least[true], least[false]);
    Check(isCheap(), Format("{0} (en çok %25 + {1} ms)", times, moreMs));
}

Routine ZelkW5J71Test::MeasurePass(double& least, int32_t& most)
{
    constexpr int32_t framesEach = 22;
    double worked = 0;
    for (const bool opens : {true, false}) {
        SetSettings(opens);
        SetBag(opens);
        SetActivity(opens);
        for (int32_t frame = 0; frame < framesEach; frame++) {
            const double before = App::FastClock::WorkMs();
            co_await NextFrame();
            // WorkMs is read before and after the frame and the differences are summed, so the
            // setters' own calls above stay out of the sum.
            worked += App::FastClock::WorkMs() - before;
            most = std::max(most, ZelkW5FxWindow::Running);
        }
    }
    // One pass has 22 frames opening and 22 closing, so 176 ms of work gives a mean of 4 ms. A
    // slower pass leaves least as it was.
    least = std::min(least, worked / (2 * framesEach));
}

}
