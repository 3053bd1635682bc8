/*
 * Works through the PvP page of the ranking window: its renown list and rules, the choice of a
 * camp, the button's other face inside the battle, and the closing and reopening of the window.
 * Messages go in through Hear, clicks through Press and PressIn, and the requests sent in return
 * are counted with Asked. The routines build on each other in the order written here: ShowRenown
 * brings up the page, ChooseCamp ends with it open again, StandInBattle uses it, and CloseInOrder
 * leaves the window closed, as BeAskedForCamp requires.
 */
#include "SelfTests/Social/ZelkW5SiralamaTest.h"

#include "Engine/Ui/Box.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Protocol/Game/Contest/ReputeMessages.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Season/ZelkW5J71dUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5RankUi;
using namespace Protocol::Game;

namespace {

// OpenPanel and RenownIs are commands of messages; CampPanel is the first parameter of OpenPanel
// and says which panel is meant.
constexpr uint16_t OpenPanel = 13523, CampPanel = 169, RenownIs = 13914;
constexpr uint32_t CampQuestion = 94758;
constexpr float Rests = 0.6f;

}

Routine ZelkW5SiralamaTest::ShowRenown()
{
    // Builds the expected wording from the game's own text by putting the number in place of %d.
    const auto Points = [](int32_t value) { return Base::Replace(Tx(94740), "%d", std::to_string(value)); };
    co_await PressIn("Sekme3");
    Check(Asked("4812 ün sıralaması") == 1, "PvP: 4812 bir kez, ağaç yok");
    CheckView("", View::Reputation, "", "başlıklar Sıra / İsim / Svy / Sınıf / Unvan / Şöhret P. — ",
              "SR_H_Index|SR_H_Name|SR_H_Level|SR_H_Pro|SR_H_Chenghao|SR_H_Repute");
    Check(Window().ReputationText() == Points(0),
          "13914 gelmeden 94740 « Şöhret Puanı: 0» — «" + Window().ReputationText() + "»");
    // A negative value must be shown as 0, so −5 also proves that the 345 before it was replaced.
    // The records start anew for each value, so each message has to bring its own chat line.
    for (const int32_t value : {345, -5}) {
        const Records since(*this);
        co_await Hear(
            {.Cmd = RenownIs, .Para1 = NoPara, .Para2 = NoPara, .Para3 = NoPara, .Data = ArchiveExtensions::Pack(value)});
        Check(Window().ReputationText() == Points(std::max(value, 0)),
              value < 0 ? "değer < 0 → 0 (SR.45)" : "13914 345 → «" + Window().ReputationText() + "»");
        Check(since.ToldKey("94769:I.UN.PUANI"), "13914 → modülün 94769 sohbet satırı");
    }

    std::vector<ReputationRankRow> rows;
    // Row i has rank i + 1, and level and points fall evenly, so any row can be worked out from
    // its place. The eighth is the own player, which gives the 8 expected below; 25 rows are five
    // more than the list may show.
    for (int32_t i = 0; i < 25; i++)
        rows.push_back({.Rank = i + 1,
                        .Level = 60 - i,
                        .Profession = i == 0 ? 9 : 12,
                        .Gid = i == 7 ? Spec.World.GlobalId : uint32_t(i + 9000),
                        .Value = 5000 - 37 * i,
                        .Name = i == 7 ? std::string(Spec.World.Name) : Person(i + 3)});
    co_await Hear(RankMessages::Reputation(3, rows));
    Check(Window().RowCount() == 20, Format("en çok 20 satır (25 geldi) — {0}", Window().RowCount()));
    Check(Window().MyText() == "8", "kendi sıram 8 «" + Window().MyText() + "»");
    // Takes places on both sides of a change of title: 4 and 10 share 94736, 11 already has 94738.
    // Place 8 is avoided, as it bears the own name and not a Person.
    const std::pair<int32_t, uint32_t> titles[] = {{1, 94730}, {2, 94732}, {3, 94734}, {4, 94736}, {10, 94736}, {11, 94738}};
    for (const auto& [place, title] : titles)
        CheckRow(place == 1 ? "satır: %d · ad · svy · sınıf · unvan 94730 · şöhret — "
                            : "unvan sırası 94732 / 94734 / 94736 (4-10) / 94738 (11-20): ",
                 place,
                 Format("{0}|{1}|{2}|{3}|{4}|{5}", place, Person(place + 2), 61 - place, Tx(place == 1 ? 7843 : 7845), Tx(title),
                        5037 - 37 * place));
    Check(Window().EnterCaption() == "SR_Pvp_Enter", "sahne 147 değil → «Giriş» resmi");
    co_await Shot("pvp");
    CheckPage("PvP");

    co_await PressIn("bn_GuiZe_PvP");
    Check(Window().PvpRuleText() == Tx(94728), "«Kurallar» → 94728 kaydırmalı listede");
    // The point (8, 8) lies by the corner of the screen, so finding UI there shows that the box
    // blocks the whole view and not just its own area.
    Check(Window().PvpRuleRect->Width() == 308 && client->ui->IsOverUi({8, 8}), "PvP kural kutusu 308×206, modal");
    const auto rules = Judges::TextsIn(*Window().PvpRuleRect);
    Check(rules.Faults.empty(), "PvP kural kutusu: yazılar içinde" + Judges::Named(rules.Faults));
    co_await Shot("pvp_kurallar");
    co_await Press("NUIHonorReputationRuleDlg/btn_close");
    Check(!Window().PvpRuleShown(), "«KAPAT» → kutu kapandı");
}

/// Without the season's own way in.
Routine ZelkW5SiralamaTest::ChooseCamp()
{
    // With this hook answering false, the entry button leads to the camp window, which all the
    // checks below read.
    undo.Set(UI::ZelkW5J71dUi::ModernHook, [] { return false; });
    co_await PressIn("bn_LingJiang_PvP");
    Check(Window().CampText() == Tx(CampQuestion), "«Giriş» → kamp penceresi 94758 «" + Window().CampText() + "»");
    Check(client->ui->IsOverUi({8, 8}), "kamp penceresi modal");
    co_await Shot("kamp");
    const auto texts = Judges::TextsIn(*Window().CampRect);
    Check(texts.Faults.empty(), "kamp penceresi: yazılar içinde" + Judges::Named(texts.Faults));
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(2);
    // Escape must take the topmost window and leave the ranking open beneath it.
    Check(!Window().CampShown() && Window().Open(), "ESC → yalnız kamp penceresi");

    co_await PressIn("bn_LingJiang_PvP");
    Window().ClickTab(Page::Sira);    // the box is in the way of the pointer
    co_await Frames(2);
    Check(!Window().CampShown(), "PvP sayfası gizlenince kamp penceresi kapanır");
    // The page was left a moment ago, so it has to be chosen again before its button can be
    // clicked.
    co_await PressIn("Sekme3");
    co_await PressIn("bn_LingJiang_PvP");
    co_await Press("CBn_Pojun");
    co_await Seconds(Rests);
    // The first button has choice 0 and asks for camp 6; the second, used in BeAskedForCamp, has
    // choice 1 and asks for camp 5. The number in the request is therefore not the index of the
    // button.
    Check(!Window().CampShown() && !Window().Open() && Window().CampChoice == 0 && Asked("4999 PvP girişi (kamp 6)") == 1,
          "EnterBattlefield(6): 4999 bir kez, kutu + sıralama penceresi kapandı");
    co_await Press("bn_bang");
    co_await Seconds(Rests);
    Check(Window().Open() && Window().CurrentPage == Page::Pvp, "yeniden açılış → son sekme (PvP)");
}

Routine ZelkW5SiralamaTest::StandInBattle()
{
    // Pretends that the player stands in the battle scene. The caption is chosen when the window
    // is drawn, hence the Redraw.
    ZelkW5RankUi::SceneOverride = [] { return ZelkW5RankUi::PvpScene; };
    Window().Redraw();
    co_await Frames(1);
    Check(Window().EnterCaption() == "SR_Pvp_Leave", "sahne 147 → «Çıkış» resmi");
    co_await PressIn("bn_LingJiang_PvP");
    // Inside the battle the same button must bring a box with a single answer, and not the camp
    // window.
    Check(UI::ZelkMsgBallUi::ModalOpen() && !UI::ZelkMsgBallUi::BoxButton(/*ok*/ false)->Active() && !Window().CampShown()
              && _since->ToldKey("94779:"),
          "sahne 147'de tık → 94779 kutusu (yalnız Tamam)");
    co_await Shot("pvp_cikis");
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(2);
    Check(!UI::ZelkMsgBallUi::ModalOpen() && Window().Open(), "ESC → yalnız 94779 kutusu");
    // The override is static and would outlast this routine; BeAskedForCamp expects to be outside
    // the battle scene.
    ZelkW5RankUi::SceneOverride = {};
}

Routine ZelkW5SiralamaTest::CloseInOrder()
{
    co_await PressIn("Sekme2");
    const auto window = Window().WindowRect();
    const Engine::Rect rect = Judges::ScreenRect(window);
    // Takes hold 15 below the top edge, in the title bar; Y grows upwards, hence the minus.
    const Vec2 title{rect.Center().X, rect.Top() - 15}, centre = window->Position();
    co_await Hands::Drag(title, title + Vec2{-180, 60});
    co_await Frames(2);
    const Vec2 place = window->Position();
    // The drag is about 190 long (180 across and 60 up), and more than 100 is enough to count as
    // moved.
    Check((place - centre).Length() > 100, "başlığından sürüklenir");
    co_await PressIn("bn_GuiZe");
    // Two presses, one window each: the first closes the rules and leaves the ranking, the second
    // closes the ranking. The system menu must stay shut both times, although Escape may open it
    // when nothing else is there to close.
    for (const bool isWindowLeft : {true, false}) {
        co_await Hands::Press(Engine::Key::Escape);
        co_await Seconds(Rests);
        Check(!Window().RuleShown() && Window().Open() == isWindowLeft && !UI::ZelkW5SystemMenuUi::Instance->Open(),
              isWindowLeft ? "ESC 1 → kural kutusu" : "ESC 2 → sıralama penceresi (sistem menüsü değil)");
    }
    co_await Press("bn_bang");
    co_await Seconds(Rests);
    // The position is compared with the place after the drag, not with the first one, and may
    // differ by less than one unit.
    Check(Window().Open() && Window().CurrentPage == Page::Veldran && Window().CurrentView() == View::CorpsPower
              && (window->Position() - place).Length() < 1,
          "yeniden açılış: son sekme, liste ve konum korunur");
    co_await PressIn("Kapat");
    co_await Seconds(Rests);
    Check(!Window().Open(), "X → kapandı");
}

/// By the server, with the window closed.
Routine ZelkW5SiralamaTest::BeAskedForCamp()
{
    const Records since(*this);
    // The camp box has to appear by itself. A request 4997 would mean that the ranking window had
    // been brought up or asked for along with it.
    co_await Hear({.Cmd = OpenPanel, .Para1 = CampPanel, .Para2 = NoPara, .Para3 = 1});
    Check(Window().CampText() == Tx(CampQuestion) && !Window().Open() && since.Noted("4997") == 0,
          "13523 {169} (sahne 147 dışı) → kamp kutusu tek başına 94758 «" + Window().CampText()
              + "», sıralama penceresi kapalı, 4997 yok");
    const auto texts = Judges::TextsIn(*Window().CampRect);
    Check(texts.Faults.empty(), "kamp kutusu (169): yazılar içinde" + Judges::Named(texts.Faults));
    co_await Shot("kamp_169");
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(2);
    Check(!Window().CampShown(), "ESC → kamp kutusu kapandı");
    // Escape closed the box without a choice, so the server asks again, this time to be answered.
    co_await Hear({.Cmd = OpenPanel, .Para1 = CampPanel, .Para2 = NoPara, .Para3 = 1});
    co_await Press("CBn_Tanlang");
    Check(!Window().CampShown() && Window().CampChoice == 1 && Asked("4999 PvP girişi (kamp 5)") == 1,
          "EnterBattlefield(5): 4999 bir kez, kutu kapandı");
}

}
