/*
 * Shows one window after another, takes pictures and checks that the texts fit and the panel is on
 * screen. The contest panels come first, filled with sample texts, then the message box, the older
 * windows and at last the newer ones. Most panels pass through ShowPanel, which puts back the
 * active state it found, so whoever opened a window beforehand must also close it. The message box
 * and the newer windows are opened and closed by their own calls.
 */
#include "SelfTests/Preview/ZelkW5J71Test.h"

#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Judges.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Contest/ZelkReputeUi.h"
#include "UI/Forge/ZelkJiLianUi.h"
#include "UI/Forge/ZelkPharmacyUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Engine::NextFrame;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;

Routine ZelkW5J71Test::Catalogue()
{
    const auto contest = UI::ZelkContestUi::Instance;
    Check(bool(contest), "ZelkContestUi kuruldu");
    if (contest) {
        // The order of Texts matters: Fill hands them out one by one to the empty labels of the
        // panel.
        struct {
            const char* Step;
            Ref<Box> Panel;
            std::vector<const char*> Texts;    // that a server would fill in
        } const panels[] = {
            {"e01_eskiyalniz_savas_raporu",
             contest->Report,
             {"Savaş raporu (örnek veri)\nKızıl Ordu 1840 · Mavi Ordu 1625",
              "1   Örnek Oyuncu 1          Kızıl     12        3      410",
              "2   Örnek Oyuncu 2          Mavi      9         5      372",
              "3   Örnek Oyuncu 3          Kızıl     7         2      301"}},
            {"e02_eskiyalniz_ejderkaplan_bekleme",
             contest->Wait,
             {"Ejder-Kaplan arenası (örnek)", "Sıradaki: 3", "Bekleme 01:24"}},
            {"e03_eskiyalniz_ejderkaplan_onay", contest->Confirm, {"Rakip bulundu. Arenaya girilsin mi? (örnek)"}},
            {"e04_eskiyalniz_ejderkaplan_mac", contest->Tip, {"Maç sürüyor (örnek)", "Ejder 2 – Kaplan 1", "Kalan 04:12"}},
            {"e05_eskiyalniz_ejderkaplan_sonuc",
             contest->ArenaResult,
             {"Maç sonucu (örnek)\nKazanan: Ejder", "1  Örnek Oyuncu 1   Ejder   5 öldürme",
              "2  Örnek Oyuncu 2   Kaplan  3 öldürme"}},
            {"e06_eskiyalniz_savas_puani_takas", contest->Exchange, {"Savaş puanı takası (örnek)\nPuan: 1240"}},
            {"e07_eskiyalniz_vip_evcil", contest->PetWin, {"VIP evcil (örnek)"}},
        };
        // All panels are checked in a pass of their own, before the contest interface is switched
        // off and ShowPanel starts to activate them. A missing panel fails here as well.
        for (const auto& each : panels)
            Check(each.Panel && !each.Panel->MyNode().Active(), std::string(each.Step) + ": W5 görünümde gizli");
        undo.SwitchOff(contest);    // else it hides them again
        for (const auto& each : panels) {
            if (each.Panel)
                Fill(*each.Panel, each.Texts);
            co_await ShowPanel(each.Panel, each.Step);
        }
    }
    UI::ZelkMsgBallUi::Ask("Bu eşyayı tamir etmek istiyor musun? (örnek)", [] {}, "J71", "j71");
    co_await Seconds(0.3);
    Check(bool(UI::ZelkMsgBallUi::BoxButton(true)), "mesaj kutusu soruyor");
    co_await Shot("e08_mesaj_kutusu_w5");
    UI::ZelkMsgBallUi::HideBox();

    // A window that doesn't exist gives an empty Ref, which the checks report instead of a
    // dereference.
    const auto panelOf = [](const auto& window) { return window ? Ref<Box>(window->Win) : Ref<Box>(); };
    // The window is opened through its own member function, Show or Toggle, and not by activating
    // the panel. A Toggle opens only what was closed, so the window must be closed before this.
    const auto opened = [this, panelOf](const auto& window, auto operation, const char* step) {
        const Ref<Box> panel = panelOf(window);
        if (window)
            ((*window).*operation)();
        Check(panel && panel->MyNode().Active(), std::string(step) + ": kendi işlemiyle açılıyor");
        return panel;
    };
    const Ref<Box> production = opened(client->ui->Pharmacy, &UI::ZelkPharmacyUi::Show, "e09_uretim_O");
    co_await ShowPanel(production, "e09_uretim_O");
    // opened left the panel active, so ShowPanel restored it to active; it has to be hidden by
    // hand before the next window.
    production->SetActive(false);
    co_await ShowPanel(panelOf(client->ui->JiLian), "e10_ruh_kabi");    // its key opens the newer window
    const Ref<Box> repute = opened(client->ui->Repute, &UI::ZelkReputeUi::Toggle, "e11_itibar");
    co_await ShowPanel(repute, "e11_itibar");
    repute->SetActive(false);
    co_await ShowNewer();
}

/// Its empty labels, from the top.
void ZelkW5J71Test::Fill(const Box& panel, std::span<const char* const> texts)
{
    for (const auto& label : panel.MyNode().All<Engine::Ui::Label>(true))
        if (label->Text().empty() && !texts.empty()) {
            // Each text is used once. With four texts and six empty labels the last two stay
            // empty; with fewer labels than texts the rest is dropped.
            label->SetText(texts.front());
            texts = texts.subspan(1);
        }
}

Routine ZelkW5J71Test::ShowPanel(Ref<Box> panel, std::string step)
{
    Check(bool(panel), step + ": panel var");
    if (!panel)
        co_return;
    const bool wasActive = panel->MyNode().ActiveSelf();
    UI::ZelkMsgBallUi::ClearFloating();
    panel->SetActive(true);
    co_await Shot(step + "_yerinde");
    // The first picture shows the panel at its own place among its siblings, the second on top of
    // them. It is activated again in case something hid it during the first shot. The sibling
    // order isn't put back.
    panel->SetActive(true);
    panel->MyNode().SetLastSibling();
    co_await Shot(step);
    const Judges::Texts texts = Judges::TextsIn(*panel);
    Check(texts.Faults.empty() && Judges::IsOnScreen(panel),
          step + ": yazılar panelde, panel ekranda" + Judges::Named(texts.Faults));
    panel->SetActive(wasActive);
}

Routine ZelkW5J71Test::ShowNewer()
{
    SetBag(true);
    co_await Seconds(0.5);
    co_await Shot("e20_w5_canta_karakter");
    SetBag(false);
    co_await Seconds(0.3);

    constexpr int32_t windowAnimations = 26;
    const auto settings = UI::ZelkW5SettingsUi::Instance;
    SetSettings(true);
    co_await Seconds(0.3);
    settings->ShowTab(UI::ZelkW5SettingsUi::TabPersonal);
    co_await NextFrame();
    // Either value passes as long as box and setting agree, so the check doesn't depend on how the
    // player left the setting.
    Check(settings->BoxOn(windowAnimations) == UI::ZelkW5UiFx::WindowAnimSetting(),
          "kutu 26 «Pencere animasyonları» ayarı gösteriyor");
    co_await Shot("e21_w5_ayarlar_kisisel");
    SetSettings(false);
    co_await Seconds(0.3);

    SetActivity(true);
    co_await Seconds(0.5);
    co_await Shot("e22_w5_etkinlik_takvimi");
    SetActivity(false);
}

}
