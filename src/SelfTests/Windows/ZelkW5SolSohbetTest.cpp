/*
 * Checks how windows give way to the chat box, and how they and the HUD follow the size of the
 * screen. Steps measures the listed windows, then changes one thing at a time: the height of the
 * chat box, the life of a placed window, its size, and the resolution. The placing itself is done
 * by LeftPlace, and the checks compare its records with the rectangles and scales that are really
 * shown. Chat box and screen are shared by the routines, so one that changes them sets them back
 * before the next begins.
 */
#include "SelfTests/Windows/ZelkW5SolSohbetTest.h"

#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Pixels.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5QuestWin.h"
#include "UI/W5Kit/ZelkW5LeftPlace.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using Engine::Vec2;
using UI::ZelkW5Hud;
using UI::ZelkW5Windows;
namespace LeftPlace = UI::ZelkW5LeftPlace;
namespace W5 = UI::ZelkW5Ui;

static const Scenario::Entry<ZelkW5SolSohbetTest> w5SolSohbetTest({.Switch = "-zelkW5SolSohbetTest",
                                                                   .Tag = "[W5-SOLSOHBET-TEST]",
                                                                   .Kind = ScenarioKind::Offline,
                                                                   .World = {.Place = {454, 763}, .Crid = 7},
                                                                   .Form = ReportForm::Lines,
                                                                   .Files = "ui_solsohbet_",
                                                                   .FilesNameLanguage = true,
                                                                   .Folder = "j17_solsohbet"});

namespace {

constexpr float Largest = 1000;    // the chat box grows no further than the theme allows
constexpr float Exact = 0.002f;    // of a scale

bool Near(float a, float b, float by = Exact) { return std::abs(a - b) < by; }

}

// Null as long as there is no HUD, which is how Steps notices that it has to wait.
UI::Ref<UI::Box> ZelkW5SolSohbetTest::Chat() { return ZelkW5Hud::Instance ? ZelkW5Hud::Instance->ChatRect() : nullptr; }
// Dereferences Instance unchecked, so it may be called only after the wait in Steps has succeeded.
UI::Ref<UI::Box> ZelkW5SolSohbetTest::Forge() { return UI::ZelkW5ZtlUi::Instance->WindowRect(); }
std::string ZelkW5SolSohbetTest::Place(const Ref<Box>& rect) const { return Judges::Text(Judges::ScreenRect(rect)); }

// Finds the smallest body text in screen pixels. Labels count by their nominal size, before
// scaling: size 14 at 0.75 pixels per unit gives 10.5, while a label of size 12 is left out
// however large it appears.
float ZelkW5SolSohbetTest::BodyPx(const Ref<Box>& window)
{
    constexpr float body = 13;    // what is smaller is no text to read
    // Also the result for a window without such a label, which therefore passes the checks for a
    // smallest size.
    float smallest = 999;
    // Labels that are empty or have practically no height show nothing, so they must not lower the
    // result.
    for (const Ref<UI::Label>& label : window->MyNode().All<UI::Label>())
        if (const float size = label->Style().Size; !label->Text().empty() && size >= body && label->Box().Height() > 1)
            smallest = std::min(smallest, size * Eyes::PixelsPerUnit(label->Box()));
    return smallest;
}

Routine ZelkW5SolSohbetTest::Steps()
{
    const auto stands = [] { return Chat() && UI::ZelkW5ZtlUi::Instance && ZelkW5Windows::Instance; };
    co_await WaitFor(stands, 10, "W5 arayüzü");
    // Asked again because the wait can run out, and what follows uses these instances without
    // testing them.
    if (!stands())
        co_return;
    Check(Chat()->MyNode().Active(), "W5 HUD sohbet kutusu var");
    Step(Format("sohbet ekran dikdörtgeni {0} (ekran {1}×{2})", Place(Chat()), width, height));
    undo.Set(Systems::ZelkSystems::Modules()->Link.InWorld, true);

    // The list lives until the loop ends, also across the waits inside it.
    for (const Win& window : Windows())
        co_await Measure(window);
    // The order matters for Records, which expects that no window is placed any more. It has to
    // come after ChatResize has closed the forge window.
    co_await ChatResize();
    co_await Records();
    co_await BigWindow();
    co_await QuestStable();
    co_await Resolution();
    Step("ÖZET (pencere | evde sohbete biner | şimdi biner | itildi | sınırda | ölçek | en küçük gövde yazısı px):");
    for (const std::string& row : _table)
        Step("  " + row);
    Step(Format("eksik glif toplam {0} (pencere içerikleri; bu testin konusu değil)", missingGlyphs));
}

// ---- the chat box grows

Routine ZelkW5SolSohbetTest::ChatTo(float height)
{
    // ResizeChat takes a difference: from a height of 200 to 1000 it is asked for +800. The box
    // may stop earlier, so callers read the height it really reached.
    UI::ZelkW5HudChat::Instance->ResizeChat(height - Chat()->Height());
    co_await Seconds(0.6f);
    // Callers compare rectangles right after this, so the layout has to be up to date.
    Engine::Ui::Canvas::UpdateAll();
}

/// What the placing has reckoned is what the player sees.
void ZelkW5SolSohbetTest::CheckShown(const Ref<Box>& window, const std::string& when)
{
    // Compares the record with the node itself. If something else sets the scale after the
    // placing, the two differ and the check fails. The scale may be off by 0.002, the lower edge
    // by half a pixel.
    const LeftPlace::Result last = LeftPlace::Last(window);
    const float scale = window->MyNode().Scale().X, bottom = Judges::ScreenRect(window).Y;
    Check(Near(last.Scale, scale) && Near(last.Bottom, bottom, 0.5f) && LeftPlace::Holds(window),
          Format("{0}: yerleşim ölçeği {1:0.000} = gösterilen {2:0.000}, yerleşimde ölçülen alt {3:0} = gösterilen {4:0}", when,
                 last.Scale, scale, last.Bottom, bottom));
}

void ZelkW5SolSohbetTest::CheckClear(const Ref<Box>& window, const std::string& when)
{
    // The same exception as in CheckBesideChat: at the limit, with text below AtFloor, the window
    // cannot be expected to shrink further, and an overlap is accepted.
    const bool isAtFloor = LeftPlace::Last(window).PushLimited && BodyPx(window) < AtFloor;
    Check(isAtFloor || Judges::AreClear(Judges::ScreenRect(window), Judges::ScreenRect(Chat())),
          Format("{0}: pencere sohbetle kesişmiyor ya da yazı tabanında (pencere {1}, sohbet {2}, tabanda {3})", when,
                 Place(window), Place(Chat()), isAtFloor));
}

/// The forge window follows it up, and comes back down.
Routine ZelkW5SolSohbetTest::ChatResize()
{
    client->ui->Ztl->Toggle();
    co_await Seconds(0.6f);
    const Ref<Box> forge = Forge();
    if (!forge || !forge->MyNode().Active())
        co_return Fail("sohbet boyu: kutsal sandık açılmadı");
    const float before = Chat()->Height();
    // The place at the normal chat height, to which the window has to return at the end.
    const Rect home = Judges::ScreenRect(forge);
    CheckShown(forge, "açılışta");
    // Looks a second time after a while, to catch a scale that is right on opening but overwritten
    // later.
    co_await Seconds(1.1f);
    CheckShown(forge, "1,1 sn sonra");
    // The counter runs on over the whole test, so it is read before a change and just the
    // difference tells something.
    int64_t placed = LeftPlace::ReplacedCount;
    co_await ChatTo(Largest);
    Step(Format("sohbet en büyük: yükseklik {0:0} → {1:0} ref, sohbet {2}, pencere {3} → {4}, yeniden yerleşim {5}", before,
                Chat()->Height(), Place(Chat()), Judges::Text(home), Place(forge), LeftPlace::ReplacedCount - placed));
    // The chat box has to have grown by more than a unit. If it were at its largest already, a
    // placing would prove nothing about growing.
    Check(Chat()->Height() > before + 1 && LeftPlace::ReplacedCount > placed,
          Format("açık pencerede sohbet büyüdü → yeniden yerleşti (sayaç {0} → {1})", placed, LeftPlace::ReplacedCount));
    CheckShown(forge, "sohbet en büyük");
    CheckClear(forge, "sohbet en büyük");
    co_await Shot("sohbet_en_buyuk");

    placed = LeftPlace::ReplacedCount;
    co_await ChatTo(before);
    const Rect now = Judges::ScreenRect(forge);
    // Position and height are both compared, since the window may have been pushed up as well as
    // shrunk, and both have to be undone.
    Check(Near(Chat()->Height(), before, 0.5f) && LeftPlace::ReplacedCount > placed && Near(now.Y, home.Y, 1)
              && Near(now.Height, home.Height, 1),
          Format("sohbet eski boyunda → pencere ilk yerine döndü ({0} / {1})", Judges::Text(home), Judges::Text(now)));
    client->ui->Ztl->CloseWindow();
    co_await Seconds(0.4f);
}

// ---- what the placing remembers

UI::Ref<UI::Box> ZelkW5SolSohbetTest::TestWindow(const char* name, const Ref<Box>& parent, Vec2 size) const
{
    return W5::R(name, parent, {0.5f, 0.5f}, {}, size);
}

Routine ZelkW5SolSohbetTest::Records()
{
    // Looks at all three traces of a placed window: its entry, its last result, and the watcher,
    // which has to rest when there is nothing to watch.
    const auto isEmpty = [] { return LeftPlace::PlacedCount() == 0 && LeftPlace::LastCount() == 0 && LeftPlace::WatchIdle(); };
    // A function and not a text, so that the message shows the figures at the time of the check.
    const auto counts = [] {
        return Format("yerleşim {0}, son sonuç {1}, gözcü boşta {2}", LeftPlace::PlacedCount(), LeftPlace::LastCount(),
                      LeftPlace::WatchIdle());
    };
    // Gives the watcher time to drop the windows that were closed last.
    co_await Seconds(0.6f);
    Check(isEmpty(), "kapatılan pencereler kayıtlardan düştü (" + counts() + ")");

    const Ref<Box> window = TestWindow("GeciciPencere", Forge()->Parent(), {300, 200});
    LeftPlace::AvoidChat(window, {-20, 0}, 13);
    // Read before the window is destroyed. Without this, empty records at the end could also mean
    // that the window had never been entered.
    const bool isHeld = LeftPlace::Holds(window), isWatched = !LeftPlace::WatchIdle();
    // LeftPlace is not told about this. It has to notice by itself that the window is gone.
    window->MyNode().Destroy();
    co_await Seconds(0.6f);
    Check(isHeld && isWatched && isEmpty(),
          Format("yok edilen pencere kayıtlardan düştü (yerleşimde {0}, gözcü uyandı {1}): {2}", isHeld, isWatched, counts()));
}

/// One that is too large for its room is shrunk by the scale cap first, then to clear the chat box.
Routine ZelkW5SolSohbetTest::BigWindow()
{
    // The test window needs the same scale cap as the real ones, so it is built under the cap that
    // is found above the forge window.
    const Ref<UI::ZelkW5ScaleCap> cap = Forge()->MyNode().FindAbove<UI::ZelkW5ScaleCap>();
    if (!cap)
        co_return Fail("büyük pencere: ZelkW5ScaleCap kökü yok");
    constexpr float share = 0.95f;    // of the screen, at most
    const Ref<Box> root = Box::Of(cap->MyNode());
    const Vec2 room = root->Size();
    // The height exceeds the room, so the cap has to come to 0.95 / 1.05, about 0.905. The width
    // of 0.4 of the room is no limit.
    const Ref<Box> window = TestWindow("BuyukPencere", root, {0.4f * room.X, 1.05f * room.Y});
    // Gives BodyPx something to measure: size 14 is above its lower bound of 13. Without a label
    // it would return 999, and CheckClear could never find the text at its floor.
    W5::Text(W5::TL("Yazi", window, 10, 10, 100, 20), "J31", 14, {});
    const auto scale = [&] { return window->MyNode().Scale().X; };
    // The scale shown has to be the product of both steps: a cap of 0.905 and a fit of 0.8 give
    // 0.724.
    const auto isPlacedBy = [&](float wanted) {
        const LeftPlace::Result last = LeftPlace::Last(window);
        return Near(last.CapScale, wanted) && Near(scale(), last.CapScale * last.FitScale) && LeftPlace::Holds(window);
    };
    const auto tell = [&](float wanted) {
        const LeftPlace::Result last = LeftPlace::Last(window);
        return Format("tavan {0:0.000} (beklenen {1:0.000}) × sığdırma {2:0.000} = ölçek {3:0.000}", last.CapScale, wanted,
                      last.FitScale, scale());
    };

    LeftPlace::AvoidChat(window, {-0.3f * room.X, 0}, 14);    // over the chat box
    // Read without a wait, so AvoidChat has to have placed the window by the time it returns.
    const float first = scale();
    Check(isPlacedBy(share / 1.05f), Format("büyük pencere ({0:0} / kök {1:0} ref): yerleşim tavanı aldı — {2}", window->Height(),
                                            room.Y, tell(share / 1.05f)));
    // The cap sets scales too, and might bring the window back to its own value. The scale has to
    // be unchanged after the wait, with a tolerance far below the usual one.
    co_await Seconds(1.1f);
    Check(Near(scale(), first, 0.0001f) && LeftPlace::Holds(window),
          Format("büyük pencere: 1,1 sn sonra ScaleCap ölçeğe dokunmadı ({0:0.000} → {1:0.000})", first, scale()));

    // Kept so that the chat box can be given its old height before the window itself is changed.
    const float chat = Chat()->Height();
    int64_t placed = LeftPlace::ReplacedCount;
    co_await ChatTo(Largest);
    Check(LeftPlace::ReplacedCount > placed && LeftPlace::Holds(window),
          Format("büyük pencere: sohbet büyüyünce yeniden yerleşti (sayaç {0} → {1}), unutulmadı {2}", placed,
                 LeftPlace::ReplacedCount, LeftPlace::Holds(window)));
    // A fit below 1 shows that the window was shrunk for the chat box, in addition to the cap.
    Check(LeftPlace::Last(window).FitScale < 0.999f, "büyük pencere: sohbetin üstüne sığmak için küçüldü");
    CheckShown(window, "büyük pencere");
    CheckClear(window, "büyük pencere");
    co_await ChatTo(chat);

    placed = LeftPlace::ReplacedCount;
    // Only the height is changed and AvoidChat is not called again, so the placing has to notice
    // the new size. The cap then becomes 0.95 / 1.25 = 0.76.
    window->SetHeight(1.25f * room.Y);
    co_await Seconds(0.6f);
    Engine::Ui::Canvas::UpdateAll();
    Check(LeftPlace::ReplacedCount > placed && isPlacedBy(share / 1.25f),
          "büyük pencere büyüdü → yeni tavanla yeniden yerleşti: " + tell(share / 1.25f));
    const Rect now = Judges::ScreenRect(window);
    // Y is the lower edge, so this tests the bottom and the top of the screen, with one pixel for
    // rounding.
    Check(now.Y >= -1 && now.Top() <= float(height) + 1,
          Format("büyük pencere ekranın içinde ({0} / {1})", Place(window), height));
    // Removed with a wait, so that its record is gone before the next routine.
    window->MyNode().Destroy();
    co_await Seconds(0.6f);
}

// ---- other screens

void ZelkW5SolSohbetTest::SetScreen(int w, int h)
{
    constexpr int depthBits = 24, samples = 4;
    // The screen is the camera's target, so a new texture is a new resolution. The fields have to
    // change along with it: the checks reckon with width and height, and sizeTag goes into the
    // file names.
    client->cam->Target = std::make_shared<Engine::RenderTexture>(w, h, depthBits, samples);
    width = w;
    height = h;
    sizeTag = Format("{0}_{1}x{2}", UI::ZelkUiText::Language(), w, h);
}

Routine ZelkW5SolSohbetTest::ShotOfScreen(std::string name)
{
    // Nothing is drawn in batch mode, so there would be no picture to write.
    if (Engine::Application::IsBatch())
        co_return;
    co_await DrawnFrame();
    // Language and size are part of the name, so pictures of different screens don't overwrite one
    // another.
    const std::string path = ShotPath(Format("ui_solsohbet_{0}_{1}.png", name, sizeTag));
    Base::Files::Write(path, Pixels::SeenBy(*client->cam).Png(false));
    AddShot(path);
    Step("ekran: " + path);
}

/// The quest log stands in the middle of any screen.
Routine ZelkW5SolSohbetTest::QuestStable()
{
    Step("görev: U1 kit v2 penceresi ekran ortasında — sohbet kaçınma denetimi yok");
    const int w = width, h = height;
    // Begins with the size the test is running at, then takes a smaller one.
    for (const auto& [x, y] : {std::pair(w, h), std::pair(1280, 720)}) {
        SetScreen(x, y);
        client->ui->Items->HideBag();    // it would stand beside that
        co_await Seconds(0.9f);
        client->ui->Quests->Toggle();
        co_await Seconds(0.6f);
        // Looked up after the toggle that opens it. If there is none, the middle stays at (0, 0)
        // and the check fails on the null pointer.
        const auto* const quests = ZelkW5Windows::Instance->Find<UI::ZelkW5QuestWin>();
        const Vec2 middle = quests ? Judges::ScreenRect(quests->Rect()).Center() : Vec2();
        Check(quests && quests->IsOpen() && Near(middle.X, float(x) / 2, 2) && Near(middle.Y, float(y) / 2, 2),
              Format("görev {0}×{1}: pencere ekran ortasında ({2:0}, {3:0})", x, y, middle.X, middle.Y));
        client->ui->Quests->Toggle();
        co_await Seconds(0.5f);
    }
    // The routines after this one reckon with the former size.
    SetScreen(w, h);
}

Routine ZelkW5SolSohbetTest::Resolution()
{
    const int w = width, h = height;
    client->ui->Items->ToggleEquip();
    co_await Seconds(0.6f);
    // This reference is used for the whole routine, also after the window has been closed and
    // opened again.
    const Ref<Box> window = UI::ZelkW5CharWin::Current()->Win->Rect();
    if (!window->MyNode().Active())
        co_return Fail("çözünürlük: karakter penceresi açılmadı");

    const ZelkW5Hud& hud = *ZelkW5Hud::Instance;
    struct Seen {
        float Scale, Text;
    };
    std::optional<Seen> first;
    // Large, small and large again: the second pass shows whether the HUD follows, the third
    // whether it comes back to its first values. The number in the name keeps the two pictures of
    // the same size apart.
    for (const auto& [x, y, name] : {std::tuple(1920, 1080, "1_1080"), {1280, 720, "2_720"}, {1920, 1080, "3_1080"}}) {
        SetScreen(x, y);
        co_await Seconds(0.9f);
        const std::string size = Format("çözünürlük {0}×{1}", x, y);
        const Seen now{hud.HudScale(), Judges::TextsIn(*hud.Root()).Smallest};
        Check(Near(now.Scale, hud.HudScaleExpected()),
              Format("{0}: HUD k {1:0.000} = bu ekranın k'sı {2:0.000} (bayat değil)", size, now.Scale, hud.HudScaleExpected()));
        // The first pass has nothing to compare with and supplies the values for the other two.
        if (!first) {
            first = now;
        } else if (y == 720) {
            // The text may shrink just as far as the pixels per unit do. If the old scale stayed
            // in place, it would shrink with the height alone: 12 px would become 12 · 720 / 1080
            // = 8 px, which is the last figure in the message.
            const float expected = first->Text * UI::ZelkW5Scale::PxPerRef(720) / UI::ZelkW5Scale::PxPerRef(1080);
            Check(now.Text >= expected - 0.3f && now.Scale > first->Scale * 1.1f,
                  Format("{0}: HUD k {1:0.000} → {2:0.000}, en küçük HUD yazısı {3:0.0} px (beklenen ≥ {4:0.0}; bayat ölçekte "
                         "{5:0.0})",
                         size, first->Scale, now.Scale, now.Text, expected, first->Text * 720 / 1080));
        } else {
            Check(Near(now.Scale, first->Scale) && Near(now.Text, first->Text, 0.3f),
                  Format("{0}'e dönüş: HUD k {1:0.000} (ilk {2:0.000}), en küçük yazı {3:0.0} px (ilk {4:0.0})", size, now.Scale,
                         first->Scale, now.Text, first->Text));
        }

        const Rect place = Judges::ScreenRect(window);
        const Rect frame = Judges::ScreenRect(hud.PlayerRect());
        // All windows of its size open in the middle. On a small screen that covers the frame's end, and nothing else may.
        const bool isCentred = Near(place.Center().X, float(x) / 2, 2) && Near(place.Center().Y, float(y) / 2, 2);
        // Room is what is left beside a centred window. One of 700 on a screen of 1280 starts at
        // 290, so a frame that ends at 300 would be covered and being centred is enough. At 1920
        // it starts at 610 and has to be clear of the frame.
        const bool hasRoom = (float(x) - place.Width) / 2 > frame.Right();
        Check(Judges::IsOnScreen(window) && (hasRoom ? Judges::AreClear(place, frame, 1) : isCentred),
              Format("{0}: karakter penceresi oyuncu çerçevesine binmiyor (çerçeve alt {1:0}, pencere üst {2:0}), ekranın içinde",
                     size, frame.Y, place.Top()));
        Check(BodyPx(window) >= Readable,
              Format("{0}: karakter penceresinde gövde yazısı {1:0.0} px ≥ 10", size, BodyPx(window)));
        co_await ShotOfScreen(std::string("cozunurluk_") + name);
        // Two toggles leave the window open, freshly placed for this screen. The comparison below
        // then shows whether it had followed the change of resolution to the place where it would
        // open anew.
        for (int i = 0; i < 2; i++) {    // closed, and opened again
            client->ui->Items->ToggleEquip();
            co_await Seconds(0.7f);
        }
        const Rect fresh = Judges::ScreenRect(window);
        Check(Near(fresh.X, place.X, 1.5f) && Near(fresh.Y, place.Y, 1.5f) && Near(fresh.Height, place.Height, 1.5f),
              Format("{0}: karakter penceresi yerinde {1} = taze açılış {2}", size, Judges::Text(place), Judges::Text(fresh)));
    }
    // Closes the window that was opened at the start, which the pairs of toggles in the loop have
    // left open.
    client->ui->Items->ToggleEquip();
    SetScreen(w, h);
    co_await Seconds(0.5f);
}

}
