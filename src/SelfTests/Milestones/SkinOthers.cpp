/*
 * Walks through a row of game windows, opening each one, judging it, taking a shot and closing it
 * again. Windows name their methods differently, so each is first reduced to a record of callbacks
 * that one routine can drive. Play builds the records and hands them in order to Look, which calls
 * them in a fixed sequence: open, wait, judge, shoot, close. The callbacks find their window
 * through its static instance at the moment they run, so nothing is held between pages.
 */
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Milestones/SkinPage.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Activity/ZelkW5AssistantUi.h"
#include "UI/Activity/ZelkW5AutoKillUi.h"
#include "UI/Character/ZelkW5StarChartUi.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Forge/ZelkW5AuguryUi.h"
#include "UI/Forge/ZelkW5CimeliaUi.h"
#include "UI/Forge/ZelkW5ProSelectUi.h"
#include "UI/Map/ZelkW5VillageUi.h"
#include "UI/Services/ZelkW5LotteryUi.h"
#include "UI/Services/ZelkW5QianKunUi.h"
#include "UI/Services/ZelkW5SuperBoxUi.h"
#include "UI/Settings/ZelkW5ViewModeUi.h"
#include "UI/Social/ZelkMailUi.h"
#include "UI/Social/ZelkW5MailUi.h"
#include "UI/Trade/ZelkW5VipPetUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Engine::Routine;
using UI::ZelkGameUi;

namespace {

/// Windows that need nothing to show something.
class SkinOthers final : public SkinPage {
    // The callbacks are meant to be called in order: IsOpen is asked before IsDressed, Rect and
    // Close, which all assume that the window exists.
    struct Window {
        std::string Name;
        std::function<void()> Open, Close;
        std::function<bool()> IsOpen, IsDressed;
        std::function<Ref<Box>()> Rect;
    };
    Routine Play() override;
    Routine Look(Window window);

    // Chooses at compile time how to drive T, from the methods that T offers. The window has to be
    // built before Open is called; IsOpen is the one callback that tests the instance for null.
    template <typename T>
    static Window Own(std::string name)    // opened by itself
    {
        return {.Name = std::move(name),
                .Open =
                    [] {
                        T& window = *T::Instance;
                        // The first form that compiles wins. Toggle comes last because its effect
                        // depends on the current state: on a window that is already shown it would
                        // close it.
                        if constexpr (requires { window.Show(true); })
                            window.Show(true);
                        else if constexpr (requires { window.Show(); })
                            window.Show();
                        else
                            window.Toggle();
                    },
                .Close =
                    [] {
                        T& window = *T::Instance;
                        // The same choice in reverse. Toggle can serve as a close here because
                        // Look gets this far only after it has seen the window open.
                        if constexpr (requires { window.CloseNow(); })
                            window.CloseNow();
                        else if constexpr (requires { window.Show(false); })
                            window.Show(false);
                        else if constexpr (requires { window.Hide(); })
                            window.Hide();
                        else
                            window.Toggle();
                    },
                .IsOpen = [] { return T::Instance && SkinPage::IsOpen(*T::Instance); },
                .IsDressed = [] { return SkinPage::IsDressed(*T::Instance); },
                .Rect = [] { return SkinPage::RectOf(*T::Instance); }};
    }
    // Opening and closing go through the legacy window, while the state, the dressing and the
    // rectangle are still read from T. This way the page also proves that T follows the window it
    // replaced.
    template <typename T, typename Legacy>
    Window Followed(std::string name, Ref<Legacy> ZelkGameUi::* legacy) const    // opened by the one that it has replaced
    {
        Window window = Own<T>(std::move(name));
        // Both callbacks are the same Toggle, so the pair works only if the window is shut when
        // Look begins. The member pointer is resolved at each call, not when the record is built.
        window.Open = window.Close = [ui = client->ui, legacy] { ((*ui).*legacy)->Toggle(); };
        return window;
    }
};

// Order 207, inside the range from First to Last that the scenario plays.
const TezgahStep::Entry<SkinOthers> skinOthers(SkinPage::First + 7, "diger");

Routine SkinOthers::Play()
{
    // Each name is used for the shot, for the guard and as the prefix of the check messages, so it
    // should stay unique. Mail, rank and activity are opened by their legacy windows, the rest by
    // themselves.
    const Window windows[] = {Followed<UI::ZelkW5MailUi>("o1_posta", &ZelkGameUi::Mail),
                              Followed<UI::ZelkW5RankUi>("o2_siralama", &ZelkGameUi::Rank),
                              Own<UI::ZelkW5AssistantUi>("o3_asistan"),
                              Followed<UI::ZelkW5ActivityUi>("o4_etkinlik", &ZelkGameUi::Activity),
                              Own<UI::ZelkW5AutoKillUi>("o5_otobot"),
                              Own<UI::ZelkW5AuguryUi>("o6_kehanet"),
                              Own<UI::ZelkW5CimeliaUi>("o7_pangu"),
                              Own<UI::ZelkW5QianKunUi>("o8_qiankun"),
                              Own<UI::ZelkW5StarChartUi>("o9_yildiz"),
                              Own<UI::ZelkW5VipPetUi>("o10_vipevcil"),
                              Own<UI::ZelkW5ViewModeUi>("o11_oyunmodu"),
                              Own<UI::ZelkW5ProSelectUi>("o12_meslek"),
                              Own<UI::ZelkW5LotteryUi>("o13_piyango"),
                              Own<UI::ZelkW5SuperBoxUi>("o14_hazine"),
                              Own<UI::ZelkW5VillageUi>("o15_koy")};
    for (const Window& window : windows)
        co_await Guard(Look(window), window.Name);
}

// Takes the record by value, so that the coroutine keeps its own copy across its waits.
Routine SkinOthers::Look(Window window)
{
    CloseOthers();
    // Gives the closing windows some frames to go before the next one opens.
    co_await Frames(6);
    window.Open();
    co_await Settle();
    Check(window.IsOpen(), window.Name + ": açık");
    // A failed Check doesn't end the routine, so it leaves by hand: everything below reads from an
    // open window.
    if (!window.IsOpen())
        co_return;
    // These windows needn't stand in the middle, and with no Size and no Legacy given, CheckLook
    // skips those two checks.
    CheckLook(window.Name, {.Window = window.Rect(), .IsDressed = window.IsDressed(), .IsCentred = false});
    CheckReading(window.Name, window.Rect());
    co_await Shot(window.Name);
    window.Close();
    co_await Settle();
    Check(!window.IsOpen(), window.Name + ": kapandı");
}

}

}
