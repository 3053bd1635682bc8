/*
 * Clicks two transfer stones in the bag, presses the buttons of their windows and checks what
 * opens, what is sent and which notice refuses a request. Play puts both stones, runs the
 * single-place part, then the seven-place part, and last feeds a server reply to see its notice.
 * State is carried along: the level raised in the first part stays in force for the second, which
 * also clicks the first stone again. A button press is expected to close its window, so a Click on
 * the stone comes before the next press.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Base/Bytes.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkTransferStone.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Services/ZelkW5TransferUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using UI::ZelkW5TransferUi;

namespace {

/// Stones that remember a place, or seven: their windows, what is recorded, and what is refused.
class TransferStones final : public TezgahStep {
    static constexpr int32_t One = 619001, Seven = 619002;
    static constexpr uint32_t OneErid = 772001, SevenErid = 772002, NoStone = Items::ZelkTransferStone::NoStone;

    // This and the stones pointer may be null; Play tests both before it uses either.
    Engine::Ref<ZelkW5TransferUi> ui = ZelkW5TransferUi::Instance;
    Items::ZelkTransferStone* stones = nullptr;
    ItemPtr one, seven;

    Routine Click(const ItemPtr& stone)
    {
        stones->Clicked(stone);
        co_await Frames(2);
    }
    // The mark is set before the press, so that Noted and Told judge what this press caused and
    // not an earlier one.
    Routine PressOne(const char* name)
    {
        Mark();
        ui->PressOne(name);
        co_await Frames(1);
    }
    Routine PressSeven(const char* name)
    {
        Mark();
        ui->PressMul(name);
        co_await Frames(1);
    }

    Routine Play() override
    {
        stones = modules->TransferStone;
        Check(ui && stones, "W5 ışınlanma taşı pencereleri (NUI_TransferItem_Dlg / NUI_MulTransferItem_Dlg) + ZelkTransferStone");
        if (!ui || !stones)
            co_return;
        // ASinglePlace overwrites the level twice, so its value is kept before anything changes
        // it.
        undo.Keep(stones->Items.Level);
        undo.Later([this] { stones->Close(); });
        one = Put(One, {1, 5, 3}, OneErid);
        seven = Put(Seven, {1, 6, 3}, SevenErid);
        // Only the slot at index 2 is filled. SevenPlaces thus has a recorded slot and empty ones
        // side by side to compare.
        seven->Raw->MulTransfer[2] = {.Grp = 0, .Phy = 1, .X = 120, .Z = 80};
        co_await ASinglePlace();
        co_await SevenPlaces();

        Mark();
        // x and z are two bytes per slot: the seven x values fill 28 to 41, the seven z values 42
        // to 55, which gives the size of 56. For index 2 the offsets are 28 + 2 * 2 = 32 and 42 +
        // 2 * 2 = 46, as written below.
        std::string places(56, '\0');    // of seven: scenes from 4 on, x from 28, z from 42
        places[8] = 1;
        Base::Store<int16_t>(places, 32, 120);
        Base::Store<int16_t>(places, 46, 80);
        link->Feed(Net::RawGameEvent{
            .Msg = {.Cmd = FmiCmd::FMI_STOC_ITEM_MUL_TRANSPORT_RET, .Para1 = 0, .Para2 = 1, .Para3 = 2, .Data = places}});
        co_await Frames(1);
        Check(Told("92506:I.TUDUN"), "13912 kayıt sonucu → 92506 kutusu");
        co_await Shot("tasima_sonuc");
    }

    Routine ASinglePlace()
    {
        // A stone without a definition counts as having no level limit, and the low-level test is
        // then skipped.
        const int32_t need = one->Def() ? one->Def()->NeedLevel : 0;
        Step(Format("  619001 seviye sınırı {0}", need));
        co_await Click(one);
        Check(ui->OneOpen() && !ui->MulOpen(), "619001 sağ tık → tek noktalı pencere");
        const Engine::Vec2 middle = Judges::ScreenRect(ui->OneRect()).Center();
        Check(std::abs(middle.X - float(width) / 2) < 2 && std::abs(middle.Y - float(height) / 2) < 2,
              "ortada (WINDOW_POS_TYPE_CENTER)");
        Check(!ui->ShownChild(false, "ChildWin0") && !ui->ShownChild(false, "ChildWin1"), "ChildWin0/1 gizli (:46-47)");
        const std::string record = ui->Caption(false, "MemorizeHere"), go = ui->Caption(false, "GotoHere"),
                          cancel = ui->Caption(false, "Canel");
        Check(record == "KOORDİNATLAR" && go == Upper(Tx(91941)) && cancel == Upper(Tx(1334)),
              Format("düğme yazıları resimlerden (W5): {0} / {1} / {2}", record, go, cancel));
        CheckLook(*ui->OneRect(), "tek noktalı");
        // A point near the corner, away from the centred window: being over the UI there means
        // that the window blocks clicks beyond its own area.
        Check(client->ui->IsOverUi({10, 10}), "kipli: dünya tıklaması yutulur (SetDialogModel)");
        co_await Shot("tasima_tek");
        // Clicking the same stone again must neither close its window nor change which stone it
        // belongs to.
        co_await Click(one);
        Check(ui->OneOpen() && !ui->MulOpen() && stones->OpenEridOne == OneErid,
              "tek noktalı açıkken ikinci tek taş tıklaması yeni pencere açmaz (kendi IsShowWindow)");

        // From 2 up, need - 1 is still a level of at least 1. Both branches end with the window
        // open: the refused save closes it and the stone is clicked again, while the skipped
        // branch never closed it. The next press relies on that.
        if (need >= 2) {
            stones->Items.Level = need - 1;
            co_await PressOne("MemorizeHere");
            Check(Told("25497:I.TUDUN") && !ui->OneOpen() && Noted("4708 {1}") == 0,
                  "seviye düşük «Kaydet» → 25497 kutusu, pencere kapandı, gönderim yok");
            CloseNotices();
            co_await Click(one);
        } else {
            Skip("seviye düşük «Kaydet» → 25497", "taşın seviye sınırı yok");
        }
        // High enough for the stone whatever its limit: a need of 40 gives 60, a need of 75 gives
        // 75.
        stones->Items.Level = std::max(need, 60);
        co_await PressOne("MemorizeHere");
        Check(Noted("4708 {1}") == 1 && !ui->OneOpen(), "«Kaydet» → 4708 {1} + ERID, pencere kapandı");
        // Nothing has filled the stone's Transfer yet, since the save above is expected to send a
        // request and no more. Going there must therefore be refused.
        co_await Click(one);
        co_await PressOne("GotoHere");
        Check(Told("25499:I.TUDUN") && !ui->OneOpen() && Noted("4708 {2}") == 0, "kayıt yokken «Git» → 25499");
        CloseNotices();
        // Writes the record straight into the item, so the same button that was just refused must
        // now send its request.
        one->Raw->Transfer = {.Grp = 0, .Phy = 1, .X = 300, .Z = 400};
        co_await Click(one);
        co_await PressOne("GotoHere");
        Check(Noted("4708 {2}") == 1 && !ui->OneOpen(), "kayıtlıyken «Git» → 4708 {2}");
        co_await Click(one);
        co_await PressOne("Canel");
        Check(!ui->OneOpen() && stones->OpenErid == NoStone, "«İptal» → kapandı (modül de bıraktı)");
        co_await Click(one);
        // The return value says whether the key was used; both that and the closed window are
        // required.
        const bool took = UI::ZelkW5EscOrder::PressForTest();
        Check(took && !ui->OneOpen() && stones->OpenErid == NoStone, "ESC → en üstteki kipli pencere kapandı");
    }

    Routine SevenPlaces()
    {
        co_await Click(seven);
        Check(ui->MulOpen() && !ui->OneOpen(), "619002 sağ tık → çok noktalı pencere");
        // The first test keeps a missing text 25374 from passing as an equal pair of empty
        // strings.
        Check(!Tx(25374).empty() && ui->RecordText(0) == Tx(25374) && ui->RecordText(6) == Tx(25374),
              "satır etiketi 25374 «" + ui->RecordText(0) + "»");
        Check(ui->PosText(0) == Tx(25375) && ui->PosText(2).ends_with("[120, 80]") && ui->PosText(2) != Tx(25375),
              "boş yuva 25375 «" + ui->PosText(0) + "», kayıtlı «" + ui->PosText(2) + "»");
        // The colours are the byte values divided by 255: 204 / 255 = 0.8 and 153 / 255 = 0.6.
        Check(ui->PosColor(0) == Engine::Color{0.8f, 0.8f, 0.8f, 1} && ui->PosColor(2) == Engine::Color{0.6f, 1, 0.6f, 1},
              "renkler (204,204,204) / (153,255,153)");
        const std::string record = ui->Caption(true, "Bn_Record_0"), renew = ui->Caption(true, "Bn_Record_2"),
                          go = ui->Caption(true, "Bn_Transfer_0");
        Check(record == Upper(UI::ZelkUiText::T("W5.TASI.KAYDET")) && renew == Upper(Tx(1997)) && go == Upper(Tx(25763)),
              Format("boş yuvada JILU «{0}», kayıtlıda GENGGAI «{1}», aktar «{2}»", record, renew, go));
        const auto title = ui->MulRect()->MyNode().FindDeep("Baslik");
        const auto word = title ? title->FindBelow<Engine::Ui::Label>() : nullptr;
        Check(word && word->ShownText() == Upper(Tx(19978)),
              "başlık resmi «RUVI TÜYÜ» → W5 başlık «" + (word ? word->ShownText() : "") + "»");
        Check(!ui->MulWin->Get("MainTitle") && !ui->MulWin->Get("Title_Tips"),
              "MainTitle / Title_Tips yok (düzende gizli, kodda yorum)");
        CheckLook(*ui->MulRect(), "çok noktalı");
        co_await Shot("tasima_cok");
        CheckTexts(*ui->MulRect(), "çok noktalı pencere");
        // Escape is expected to leave this window open, and the next press depends on it: no Click
        // comes in between.
        UI::ZelkW5EscOrder::PressForTest();
        Check(ui->MulOpen(), "ESC çok noktalı pencereyi kapatmaz (kapanacaklar listesinde yok)");

        // Button names count slots from 0, the messages from 1, so Bn_Record_1 is slot 2. In the
        // request the first number is the action, 1 to record and 2 to go, and the second the slot
        // index: {1, 1} here, {2, 2} for Bn_Transfer_2.
        co_await PressSeven("Bn_Record_1");
        Check(Noted("4734 {1, 1}") == 1 && !ui->MulOpen(), "yuva 2 «Kaydet» → 4734 {1, 1}, kapandı");
        co_await Click(seven);
        co_await PressSeven("Bn_Transfer_0");
        Check(Told("25499:I.TUDUN") && !ui->MulOpen(), "boş yuva «Git» → 25499");
        CloseNotices();
        co_await Click(seven);
        co_await PressSeven("Bn_Transfer_2");
        Check(Noted("4734 {2, 2}") == 1, "kayıtlı yuva 3 «Git» → 4734 {2, 2}");

        constexpr Engine::Vec2 dragged{-150, 60};
        co_await Click(seven);
        // Moves the window as a drag would. The position is judged only after it has been closed
        // and opened again below.
        ui->MulRect()->SetPosition(dragged);
        co_await Click(one);
        // Each window keeps the id of its own stone, so both can be open together and closing one
        // must leave the other's id alone.
        Check(ui->OneOpen() && ui->MulOpen() && stones->OpenEridOne == OneErid && stones->OpenEridMul == SevenErid,
              "çok noktalı açıkken tek noktalı taş → ikisi de açık, ayrı ERID");
        co_await PressOne("Canel");
        Check(ui->MulOpen() && !ui->OneOpen() && stones->OpenEridMul == SevenErid && stones->OpenEridOne == NoStone,
              "tek noktalı «İptal» yalnız kendini kapatır");
        co_await PressSeven("Bn_Close");
        Check(!ui->MulOpen() && stones->OpenErid == NoStone, "X → kapandı");
        // Reopens the window for the position check alone; the press at the end closes it again,
        // so the routine leaves no window behind.
        co_await Click(seven);
        Check(ui->MulRect()->Position() == dragged,
              "C13-QA P3-1: yeniden açılışta sürüklenen konum korunur (ortalama yalnız ilk kurulumda)");
        co_await PressSeven("Bn_Close");
    }

    /// The kit's fonts, and buttons of one size.
    void CheckLook(const Engine::Ui::Box& window, const std::string& what)
    {
        const auto foreign = Judges::ForeignFonts(window.MyNode());
        Check(foreign.empty(), what + ": yalnız W5 fontları" + Judges::Named(foreign));
        // Stays negative until a button has been measured. A window without buttons, apart from
        // Bn_Close, therefore fails the width test below and doesn't pass for want of anything to
        // compare.
        float common = -1;
        bool alike = true;
        for (const auto& button : window.MyNode().All<UI::ZelkW5Button>(true)) {
            if (button->MyNode().Name == "Bn_Close")
                continue;
            const auto box = Engine::Ui::Box::Of(button->MyNode());
            // The first button sets the width that the others must match to within 0.01.
            common = common < 0 ? box->Width() : common;
            alike = alike && std::abs(box->Width() - common) < 0.01f && std::abs(box->Height() - 28) < 0.01f;
        }
        Check(alike && common >= 96, Format("{0}: W5 düğmeler {1}×28, tek ortak genişlik", what, common));
    }
};

const TezgahStep::Entry<TransferStones> transferStones(14, "tasima");

}

}
