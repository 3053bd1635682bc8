/*
 * Tests the rose window offline with four items laid side by side in the bag: three that open it
 * and one that must not. Open, Write and Shown tell one story about the first item and need that
 * order: Write fills and sends the window Open leaves on the screen, and Shown injects the answers
 * to it. OtherKinds then takes the other three items through the same window.
 */
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Social/Chat2Messages.h"
#include "Protocol/Game/Social/ChatStoC.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Items/TezgahStep.h"
#include "SelfTests/Judges.h"
#include "UI/Chat/ZelkW5EnounceUi.h"
#include "UI/Chat/ZelkW5TianyinUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5EnounceUi;
using UI::ZelkW5TianyinUi;

/// Roses in the bag: each opens the window in which a player writes to whom it goes. What a server answers is injected.
class ZelkW5J73Test final : public TezgahStep {
    Routine Play() override;
    Routine Open();
    Routine Write();
    Routine Shown();
    Routine OtherKinds();
    Routine Use(int32_t column);
    void CheckWindow(const std::string& what);
    static ZelkW5EnounceUi& Window() { return *ZelkW5EnounceUi::Instance; }
};

namespace {

// 65538 is 1 × 65536 + 2. As the halves differ, Write can also tell whether they were sent in the
// right order.
constexpr uint32_t Hunter = 0x7EEC7301, First = 65538;    // its halves are 1 and 2
constexpr const char *Me = "Gökçe", *To = "Tuğrul", *Words = "Güller senin için, iyi ki varsın!";
constexpr const char* Announcements = "sohbet [22]";

struct Kind {
    int32_t Item, Type;
    const char* Name;
};
constexpr Kind Medium{660065, 7, "中束 gül"}, Small{660060, 6, "küçük gül"}, Large{660070, 8, "büyük gül"},
    Dead{660000, -1, "ölü 宣言 (Aşk ilanı)"};
// The index here is also the bag column and the step added to First, so Large, at 2, gets ERID
// 65540. Open and OtherKinds pass these columns as plain numbers, so a change of order here must
// be followed there.
constexpr Kind Kinds[] = {Medium, Small, Large, Dead};

const Scenario::Entry<ZelkW5J73Test>
    w5J73Test({.Switch = "-zelkW5J73Test",
               .Tag = "[W5-J73]",
               .Kind = ScenarioKind::Offline,
               .World = {.Place = {454, 763}, .Name = Me, .Crid = Hunter, .CameraDistance = 13, .Detail = "çevrimdışı J73 testi"},
               .Form = ReportForm::Lines,
               .Files = "j73_",
               .Folder = "j73_test",
               .CountsGlyphs = true});

}

Routine ZelkW5J73Test::Play()
{
    co_await WaitFor([] { return ZelkW5EnounceUi::Instance && ZelkW5TianyinUi::Instance; }, 8,
                     "W5 HUD, gül ilanı penceresi ve gül gösterimi kuruldu");
    if (!ZelkW5EnounceUi::Instance || !ZelkW5TianyinUi::Instance)
        co_return;
    for (int32_t column = 0; const Kind& kind : Kinds) {
        Put(kind.Item, {Items::ZelkPanels::Bag, column, 0}, First + uint32_t(column));
        column++;
    }
    client->ui->Items->OpenBag();
    co_await Seconds(0.8);
    co_await Open();
    co_await Write();
    co_await Shown();
    co_await OtherKinds();
}

// The column picks both the bag cell and the name in the report. A missing cell fails the check
// and is not clicked, but the wait runs all the same.
Routine ZelkW5J73Test::Use(int32_t column)
{
    const auto cell = BagCell(column, 0);
    Check(cell && cell->Item(), Format("{0}: çanta hücresi ({1}, 0)", Kinds[column].Name, column));
    if (cell)
        co_await Hands::Click(cell, Hands::RightButton);
    co_await Seconds(0.45);
}

void ZelkW5J73Test::CheckWindow(const std::string& what)
{
    Check(Judges::IsOnScreen(Window().Window), Format("{0}: pencere ekran içinde ({1}, ekran {2}×{3})", what,
                                                      Judges::Text(Judges::ScreenRect(Window().Window)), width, height));
    CheckTexts(*Window().Window, what);
}

Routine ZelkW5J73Test::Open()
{
    std::vector<std::string> names;
    for (const Kind& kind : Kinds)
        names.push_back(Items::ZelkItemDb::Name(kind.Item));
    Step("eşyalar: " + Base::Join(names, " / "));
    Mark();
    const int32_t uses = bag->UsesSent;
    co_await Use(0);
    Check(Window().Open() && Window().Type == Medium.Type && Window().Erid == First,
          Format("pencere açık (tür {0}, ERID {1:X})", Window().Type, Window().Erid));
    Check(bag->UsesSent == uses, Format("kullanım paketi (4218) gitmedi ({0} → {1})", uses, bag->UsesSent));
    // An untouched box gives its prompt as its text. The OK pressed further down must therefore be
    // refused although both texts have something in them.
    Check(Window().NameText() == Tx(25278) && Window().ContentText() == Tx(25282),
          "kutu başlıkları 25278 «" + Window().NameText() + "» / 25282 «" + Window().ContentText() + "»");
    Check(Window().SendToLabel->ShownText() == Tx(25277) && Window().PraiseLabel->ShownText() == Tx(25281),
          "etiketler 25277 «" + Window().SendToLabel->ShownText() + "» / 25281 «" + Window().PraiseLabel->ShownText() + "»");
    Check(Window().OkCaption() == Upper(Tx(7192)) && Window().CancelCaption() == Upper(Tx(1334)),
          "düğmeler «" + Window().OkCaption() + "» / «" + Window().CancelCaption() + "» (resimdeki «Onayla» / «iptal»)");
    const auto bouquet = Window().Bouquet->MyNode().Find<Engine::Ui::Image>();
    Check(Window().Bouquet->MyNode().Active() && bouquet && bouquet->Sprite(), "yazısız buket resmi (orijinal, doğal boyut)");
    CheckWindow(Medium.Name);
    co_await Shot("1_acik");
    Mark();
    co_await Hands::Click(Window().OkButton);
    co_await Frames(3);
    Check(Told("25279") && Window().Open() && Noted(Announcements) == 0,
          "dokunulmamış kutular → 25279 «" + Tx(25279) + "», pencere açık, paket yok");
    co_await ShotWithNotices("2_ret");
}

// Needs the window that Open left untouched on the screen; it does not open one itself.
Routine ZelkW5J73Test::Write()
{
    co_await Hands::Click(Window().NameField);
    co_await Hands::Type(To);
    co_await Hands::Click(Window().ContentField);
    co_await Hands::Type(Words);
    // Both flags must be true although the second box was clicked last, so they tell that a box
    // has been entered, not where the cursor is now. The exact texts show that nothing of the
    // prompts stayed behind.
    Check(Window().NameFocused && Window().TextFocused && Window().NameText() == To && Window().ContentText() == Words,
          "yazıldı: «" + Window().NameText() + "» / «" + Window().ContentText() + "»");
    co_await Shot("3_yazili");
    Mark();
    co_await Hands::Click(Window().OkButton);
    co_await Frames(3);
    Check(!Window().Open() && Noted(Announcements) == 1, "gönderildi, pencere gizlendi: " + std::string(Announcements));
    // The ERID goes out as two halves, 1 and 2 for 65538. Doubled braces print as single ones, so
    // the note looked for holds three values within one pair of braces.
    Check(Noted(Format("→ {0}", To)) == 1 && Noted(Format("{{{0}, 1, 2}}", None)) == 1,
          "kanal 22, alıcı adı, ERID para2 / para3 (1, 2)");
}

Routine ZelkW5J73Test::Shown()
{
    constexpr uint16_t accepted = 29;
    const auto display = ZelkW5TianyinUi::Instance;
    Mark();
    // The two answers lead to different places: code 29 to the notice 25715, the line on the Super
    // channel to the rose display. Each is checked by itself below.
    Inject(Net::RawGameEvent{.Msg = Protocol::Game::Chat2Messages::RollResult(accepted)});
    const Protocol::Game::ChatStoC line{.Channel = Protocol::Game::ChatChannel::Super,
                                        .Text = Words,
                                        .SpeakerCrid = Hunter,
                                        .SpeakerName = Me,
                                        .ListenerGlobalId = 900732,
                                        .ListenerName = To,
                                        .NoticeType = uint8_t(Medium.Type)};
    Inject(Net::RawGameEvent{.Msg = line.ToSPack(Protocol::Game::ChatShowPos::None)});
    co_await Frames(4);
    Check(Told("25715"), "13372 {29} → 25715 «" + Tx(25715) + "»");
    Check(display->RoseShown() && display->RoseType() == Medium.Type && Base::Contains(display->RoseName(), Me)
              && Base::Contains(display->RoseName(), To),
          "gül gösterimi: «" + Bare(display->RoseName()) + "» «" + Bare(display->RoseLine1()) + "»");
    co_await Seconds(1.6);
    co_await Shot("4_gonderildi");
    display->ClearAll();
}

Routine ZelkW5J73Test::OtherKinds()
{
    co_await Use(1);
    Check(Window().Open() && Window().Type == Small.Type && !Window().ContentActive() && Window().ContentText() == Tx(21215),
          "küçük gül: içerik 21215 sabit, kutu etkisiz «" + Window().ContentText() + "»");
    CheckWindow(Small.Name);
    co_await Shot("5_kucuk");
    // The small rose's window is still open here, so this also shows that one window is taken over
    // by the next rose: new type and ERID, the entered flag cleared, the content box active again.
    co_await Use(2);
    Check(Window().Open() && Window().Type == Large.Type && Window().Erid == First + 2 && !Window().NameFocused
              && Window().ContentActive(),
          "büyük gül: aynı pencere, yeni ERID / tür, metinler sıfırlandı");
    co_await Shot("6_buyuk");
    // Closed before the last item is used; otherwise a window left over from the large rose could
    // not be told from one opened by the dead item.
    UI::ZelkW5Esc::PressForTest();
    co_await Frames(3);
    Check(!Window().Open(), "ESC pencereyi gizledi");
    const int32_t uses = bag->UsesSent, dead = Window().DeadClicks;
    co_await Use(3);
    // A closed window alone would also fit a click that never arrived. DeadClicks going up by one
    // shows that it did arrive and was turned down, with no use sent.
    Check(!Window().Open() && Window().DeadClicks == dead + 1 && bag->UsesSent == uses,
          "ölü 宣言 eşyası: pencere yok, kullanım paketi yok");
    co_await Shot("7_olu");
}

}
