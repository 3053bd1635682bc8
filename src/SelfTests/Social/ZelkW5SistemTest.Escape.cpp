/*
 * Presses Escape and clicks the menu's buttons as a player would, then checks which layer took the
 * key and where each exit leads. The routines run in the order Steps gives and hand their state
 * on: CloseWindowsFirst expects the menu open, StopHuntFirst and LeaveTyping need it closed, and
 * the button routines open it through OpenMenu. Confirmed exits land in _paths through the hook
 * Steps installs, so a click is judged by what that list holds.
 */
#include "SelfTests/Social/ZelkW5SistemTest.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkSystemMenuUi;
using UI::ZelkW5Modal;
using UI::ZelkW5RankUi;

namespace {

constexpr uint32_t Ok = 1333, Cancel = 1334;
constexpr float MenuSettles = 0.6f;

// A layer is recognised by its address, so the argument has to be the shared ZelkW5EscOrder object
// itself; a copy would have another owner.
bool Closed(const UI::ZelkW5EscOrder::Layer& layer) { return UI::ZelkW5Esc::LastWinner() == UI::ZelkW5Esc::Owner(&layer); }

constexpr uint32_t AskQuit = 15542;
struct Exit {
    const char* Button;
    uint32_t Question;
    const char* Path;
};
// Question is the text id the box must show, and Path is the string PathHook must receive after
// OK, compared letter by letter.
constexpr Exit Exits[] = {{"Bn_XueZe", 10788, "charselect"}, {"BN_TuiChu", AskQuit, "quit"}, {"BN_QieXian", 1110, "login"}};

}

// Selects the new unit but leaves its node to the caller, who must destroy it, or it stays in the
// scene for the following checks.
Scenario::Npc ZelkW5SistemTest::Target(std::string_view name)
{
    const Npc npc = Engine::Node::Create(std::string(name))->Add<Game::ZelkNpc>();
    client->combat->SelectTarget(npc);
    return npc;
}

/// What opened last closes first, and nothing that closes opens the menu.
Routine ZelkW5SistemTest::CloseWindowsFirst()
{
    // CheckLoginPanel leaves the menu open, so this first Escape has to close it. Were the key
    // handled twice, once to close and once to open, IsOpen would still be true.
    co_await Escape();
    Check(!IsOpen() && Closed(UI::ZelkW5EscOrder::SysMenu), "ESC (menü açık) → menü kapandı, yeniden açılmadı (katman SysMenu)");
    const auto ranks = ZelkW5RankUi::Instance;
    if (!ranks)
        co_return Fail("W5 sıralama penceresi yok");
    co_await Hands::Click("bn_bang");
    co_await Seconds(MenuSettles);
    Check(ranks->Open(), "radar bn_bang → sıralama");
    co_await Escape();
    Check(!ranks->Open() && !IsOpen() && Closed(UI::ZelkW5EscOrder::RankWin),
          "sıralama açıkken ESC → yalnız sıralama kapandı, menü açılmadı (katman RankWin)");

    // Now two layers at once, ranks opened first and the menu second. The Escapes must take them
    // off in reverse order, one layer a press.
    co_await Hands::Click("bn_bang");
    co_await Seconds(MenuSettles);
    co_await Hands::Click("BN_FUNC_12");
    co_await Seconds(MenuSettles);
    Check(ranks->Open() && IsOpen(), "sıralama açıkken BN_FUNC_12 → menü açıldı");
    co_await Escape();
    Check(ranks->Open() && !IsOpen(), "ESC 1 → en son açılan menü kapandı");
    co_await Escape();
    Check(!ranks->Open() && !IsOpen(), "ESC 2 → sıralama kapandı, menü açılmadı");
}

/// First the auto-hunt, then the target, then the menu.
Routine ZelkW5SistemTest::StopHuntFirst()
{
    // The hook reports whether it stopped a hunt. With none running it must say false, otherwise
    // it would use up the Escape meant for the target or the menu.
    Check(ZelkSystemMenuUi::AutoHuntStop && !ZelkSystemMenuUi::AutoHuntStop(),
          "oto-av kapalıyken E1 adımı hiçbir şey yapmıyor (modül Stop çağrılmadı)");
    const Npc alone = Target("TestHedefNpc2");
    co_await Escape();
    Check(!client->combat->Target() && !IsOpen(), "hedef seçiliyken ESC → yalnız hedef bırakıldı, menü açılmadı (E1)");
    alone->MyNode().Destroy();
    Restores turned;
    bool hunts = true;
    // std::exchange gives back the old value: the first call returns true and sets hunts to false,
    // the second returns false. So the first Escape ends at the hunt and the next one gets through
    // to the target.
    turned.Set(ZelkSystemMenuUi::AutoHuntStop, [&hunts] { return std::exchange(hunts, false); });
    const Npc target = Target("TestHedefNpc");
    co_await Escape();
    Check(!hunts && client->combat->Target() == target && !IsOpen(),
          "oto-av açıkken ESC → yalnız oto-av durdu (hedef seçili kaldı, menü açılmadı)");
    co_await Escape();
    Check(!client->combat->Target() && !IsOpen(), "ESC 2 → hedef bırakıldı, menü açılmadı");
    target->MyNode().Destroy();
    co_await Escape();
    Check(IsOpen(), "ESC 3 → menü açıldı (sıra: oto-av → hedef → menü)");
    co_await Escape();
}

Routine ZelkW5SistemTest::LeaveTyping()
{
    Restores turned;
    bool wasAsked = false;
    // The assignment doubles as the return value, so a single call leaves its mark in wasAsked
    // even though it would also swallow the Escape before it reached the target.
    turned.Set(ZelkSystemMenuUi::AutoHuntStop, [&wasAsked] { return wasAsked = true; });
    const Npc target = Target("TestHedefNpc3");
    const auto box = UI::ZelkW5Ui::TL("TestYaziAlani", Menu().Scaled, 800, 300, 300, 40);
    UI::ZelkW5Input::Create(box);
    co_await Hands::Click(box);
    co_await Frames(2);
    Check(Settings::ZelkKeyBindings::Typing(), "yazı alanı odakta");
    co_await Escape();
    Check(!IsOpen() && !wasAsked && client->combat->Target() == target,
          "yazı alanı odaktayken ESC → menü açılmadı, oto-av / hedef dokunulmadı (gerçek odak)");
    client->combat->SelectTarget({});
    target->MyNode().Destroy();
    box->MyNode().Destroy();
    co_await Frames(2);
    Check(!Settings::ZelkKeyBindings::Typing(), "yazı alanı bırakıldı");
}

Routine ZelkW5SistemTest::PressButtons()
{
    co_await OpenMenu();
    const Records since(*this);
    co_await Hands::Click(Menu().ButtonNamed("BN_ZhiZuo"));
    co_await Frames(2);
    Check(Menu().CreditClicks == 1 && IsOpen() && !ZelkW5Modal::IsOpen() && since.told.empty(),
          "E8 «REHBER» (yapımcılar): sessiz, menü açık");
    co_await Hands::Click(Menu().ButtonNamed("BN_FanHui"));
    co_await Seconds(MenuSettles);
    Check(!IsOpen(), "E3 «Oyuna dön» → menü kapandı");

    co_await OpenMenu();
    const auto settings = client->ui->Settings;
    Check(!settings->Open(), "ayarlar kapalı");
    co_await Hands::Click(Menu().ButtonNamed("BN_SheZhi"));
    co_await Seconds(MenuSettles);
    Check(settings->Open() && !IsOpen(), "E4 «Oyun ayarları» → ayarlar açıldı, menü kapandı");
    // Settings is open here, so the toggle closes it. OpenMenu works by Escape and needs that no
    // other window takes the key first.
    settings->Toggle();
    co_await Seconds(MenuSettles);
}

Routine ZelkW5SistemTest::AskBeforeLeaving()
{
    for (const auto& [name, id, path] : Exits) {
        const std::string of = name;
        co_await OpenMenu();
        _paths.clear();
        co_await Hands::Click(Menu().ButtonNamed(name));
        co_await Frames(2);
        if (!ZelkW5Modal::IsOpen()) {
            Fail(of + ": onay sorulmadı");
            continue;
        }
        const auto question = ZelkW5Modal::Current;
        const std::string yes = question->ok->label->ShownText(), no = question->cancel->label->ShownText();
        Check(Judges::Asked() == Tx(id) && yes == UI::ZelkW5Ui::Up(Tx(Ok)) && no == UI::ZelkW5Ui::Up(Tx(Cancel)),
              Format("{0}: onay {1} «{2}» «{3}» 1333 / «{4}» 1334", of, id, Short(Judges::Asked(), 16), yes, no));
        co_await Hands::Press(Engine::Key::Return);
        co_await Frames(2);
        // Comparing with the stored question shows that the same box is still up, not closed and
        // asked anew. OkEnabled guards against the key press leaving the button switched off.
        Check(ZelkW5Modal::Current == question && question->OkEnabled() && _paths.empty(),
              of + ": Enter onaylamıyor (Tamam yalnız tıkla; Enter karesinden sonra düğme yine etkin)");
        if (id == AskQuit) {
            const auto texts = Judges::TextsIn(*question->Card);
            Check(texts.Faults.empty(), "çıkış onayı: yazılar yerinde" + Judges::Named(texts.Faults));
            co_await Shot("onay_cikis");
        }
        co_await Hands::Click(question->cancel);
        co_await Frames(2);
        Check(!ZelkW5Modal::IsOpen() && _paths.empty() && IsOpen(), of + ": İptal → hiçbir şey, menü açık");

        co_await Hands::Click(Menu().ButtonNamed(name));
        co_await Frames(2);
        co_await Escape();
        Check(!ZelkW5Modal::IsOpen() && _paths.empty() && IsOpen(), of + ": ESC → yalnız onay kapandı (geri çağrısız)");

        co_await Hands::Click(Menu().ButtonNamed(name));
        co_await Frames(2);
        co_await Hands::Click(ZelkW5Modal::Current->ok);
        co_await Seconds(MenuSettles);
        // Equality with a one-element list proves both the right path and a single call; a second
        // call would add an entry and fail.
        Check(_paths == std::vector<std::string>{path} && !IsOpen(),
              of + ": Tamam → istemci yolu «" + path + "» bir kez, menü kapandı");
    }
    // The counterpart to the Enter check in the loop: an ordinary box does accept Return, which
    // shows that the key arrives and that the exit boxes turn it down themselves.
    bool isAnswered = false;
    ZelkW5Modal::Show(Menu().Scaled, {.message = UI::Markup::Plain(Tx(Ok)),
                                      .okText = Tx(Ok),
                                      .cancelText = Tx(Cancel),
                                      .onOk = [&isAnswered](const std::string&) { isAnswered = true; }});
    co_await Frames(2);
    co_await Hands::Press(Engine::Key::Return);
    co_await Frames(2);
    Check(isAnswered && !ZelkW5Modal::IsOpen(), "zararsız onay kutusu: koruma yok, Enter = Tamam kalıyor");
}

/// Nobody leaves the battlefield by the menu.
Routine ZelkW5SistemTest::RefuseInBattle()
{
    constexpr uint32_t notHere = 94779;
    // Pretends to be in the battlefield scene. The override is emptied again after the loop, so
    // closing by the X runs outside battle.
    UI::ZelkW5SystemMenuUi::SceneOverride = [] { return ZelkW5RankUi::PvpScene; };
    for (const Exit& exit : Exits) {
        const std::string of = exit.Button;
        co_await OpenMenu();
        _paths.clear();
        // A new collector for each button, because all three are refused under the same key and an
        // earlier notice would otherwise pass for this one.
        const Records since(*this);
        co_await Hands::Click(Menu().ButtonNamed(exit.Button));
        co_await Frames(2);
        const auto* const told = since.ToldKey("94779:E5-E7");
        Check(!ZelkW5Modal::IsOpen() && UI::ZelkMsgBallUi::ModalOpen() && told && told->Text == UI::ZelkNoticeOut::T(notHere)
                  && _paths.empty(),
              of + ": PvP sahnesi 147 → 94779 kutusu, onay yok");
        if (exit.Question == AskQuit)
            co_await Shot("pvp");
        co_await Escape();
        Check(!UI::ZelkMsgBallUi::ModalOpen() && IsOpen(), of + ": ESC → yalnız 94779 kutusu kapandı");
    }
    UI::ZelkW5SystemMenuUi::SceneOverride = {};
    co_await Hands::Click("W5Sistem/Kapat");
    co_await Seconds(MenuSettles);
    Check(!IsOpen(), "X → kapandı");
}

}
