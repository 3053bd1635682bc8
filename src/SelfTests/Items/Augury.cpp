/*
 * Drives the augury window inside the game client and checks what it displays, refuses and sends.
 * Play sets known money, level and cast count, places three souls of different colours, opens the
 * window from the star chart and runs the stages in sequence. The stages share the grid, the
 * single slot and the cursor, and they build on what earlier stages left there, so their order
 * matters. The usual pattern is Mark, a click, a wait of one frame, then a look for a told message
 * or a noted command. Server replies are imitated by feeding raw events to the link.
 */
#include "SelfTests/Items/SoulStep.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkXingHunParams.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "UI/Character/ZelkStarChartUi.h"
#include "UI/Character/ZelkW5StarChartUi.h"
#include "UI/Forge/ZelkW5AuguryUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Seconds;
using Engine::Ui::Box;
using Engine::Ui::Label;
using UI::ZelkCursorItem;
using UI::ZelkW5AuguryUi;
using UI::ZelkW5StarChartUi;

namespace {

/// Augury: casts, what they bring, and each reason for which something is refused.
class Augury final : public SoulStep {
    // Both windows are taken from their singletons when the step is constructed, so they may be
    // null; Play tests them before anything else uses them.
    Engine::Ref<ZelkW5AuguryUi> ui = ZelkW5AuguryUi::Instance;
    Engine::Ref<ZelkW5StarChartUi> chart = ZelkW5StarChartUi::Instance;
    Souls* souls = nullptr;
    // At least four kinds are needed: 0 to 2 become the three named souls, and 3 is the filler for
    // full grids and a full store.
    std::vector<const Items::ZelkItemDef*> kinds = Kinds();
    // The three cover different rules: white is refused by click, drag and pick, blue can be
    // lifted and put back, and yellow goes into the single slot.
    ItemPtr white, blue, yellow;

    // Waits one frame after the press, so that a caller can check the result as soon as this
    // returns.
    Routine Press(const char* button)
    {
        ui->ButtonNamed(button)->Press();
        co_await Frames(1);
    }
    bool Held(const ItemPtr& item) const { return ZelkCursorItem::Held() == item; }
    // Fills just the free cells, so souls that are already placed keep their cell and identity.
    // Ids start at 888000, apart from the 886000 and 887000 ranges used elsewhere in this step.
    void FillGrid()
    {
        // Turns a running index into a cell, row by row: with a width of 8, for example, index 11
        // gives x = 3 and y = 1.
        for (int32_t i = 0; i < Souls::AugurySize.Cells(); i++)
            if (const int32_t x = i % Souls::AugurySize.Width, y = i / Souls::AugurySize.Width; !At(Souls::Augury, x, y))
                Soul(kinds[3]->Id, {Souls::Augury, x, y}, uint32_t(888000 + i), Blue);
    }

    Routine Play() override
    {
        souls = modules->XingHun;
        Check(ui && chart && kinds.size() > 3, "W5 fal penceresi (LookStarDlg) + yıldız haritası + ruh türleri");
        // Leaves before any state is touched, because everything below dereferences the windows
        // and indexes kinds up to 3.
        if (!ui || !chart || kinds.size() <= 3)
            co_return;
        undo.Set(souls->Items.BoundMoney, 1234567);
        // With no free money, the bound money alone decides whether a cast can be paid, which the
        // shortage check in Cast depends on.
        undo.Set(souls->Items.FreeMoney, 0);
        undo.Set(souls->AuguryLevel, 2);
        // 35 casts lie past the threshold at 30, so the rate has a bonus to show: 108.00% instead
        // of a plain 100%.
        undo.Set(souls->AuguryNum, 35);
        // Kept because Full feeds a reply that overwrites the score.
        undo.Keep(souls->Score);
        undo.Later([this] {
            ui->Hide();
            chart->Hide();
        });
        // These cells are referred to by coordinates throughout the later stages; moving a soul
        // here means changing the clicks and expected commands there too.
        white = Soul(kinds[0]->Id, {Souls::Augury, 0, 0}, 886000, White);
        blue = Soul(kinds[1]->Id, {Souls::Augury, 3, 1}, 886001, Blue);
        yellow = Soul(kinds[2]->Id, {Souls::Augury, 7, 0}, 886002, Yellow);
        chart->Show();
        co_await Frames(1);
        // Opens the window by the player's own route, through the chart, because the check below
        // also wants the chart to have closed in exchange.
        chart->ButtonNamed("BTNZhanxin")->Press();
        co_await Seconds(0.3f);
        ui->Redraw();
        co_await Frames(1);
        Check(ui->Open() && !chart->Open(), "«Tahmin» → fal penceresi açık, yıldız haritası kapandı (LEFT kaydı)");
        CheckLook();
        co_await Shot("fal");
        // Results must put blue back at (3,1) for Slot, Slot leaves yellow in the single slot for
        // Full, and Full leaves a crowded grid that Empty clears. Leave closes the windows and so
        // has to come last.
        co_await Cast();
        co_await Results();
        co_await Slot();
        co_await Full();
        co_await Empty();
        co_await Leave();
    }

    // Searches the whole window below its root by node name and gives null when there is no such
    // node, which lets callers test for optional parts.
    Engine::Ref<Box> F(std::string_view name) const
    {
        const auto node = ui->WindowRect->MyNode().FindDeep(name);
        return node ? Engine::Ref<Box>(Box::Of(*node)) : nullptr;
    }

    void CheckLook()
    {
        const float gap = 16, buttonHeight = 28, sphere = 88;
        Check(ui->Size().X >= 697 && std::abs(ui->Size().Y - 533) < 0.01f,
              Format("{0}×533 (orijinal 697×513; 16 px ritmi + düğme satırı; genişlik ≥ 697, beş primary düğmenin satırı kadar)",
                     ui->Size().X));
        // Type 0 is open at any rate and the current level, 2, is the other one; 1, 3 and 4 must
        // stay shut, so being below the current level is not enough.
        Check(ui->SkyEnabled(0) && ui->SkyEnabled(2) && !ui->SkyEnabled(1) && !ui->SkyEnabled(3) && !ui->SkyEnabled(4),
              "gök düğmeleri: tür 0 + şimdiki seviye (2) etkin");
        const std::string tip = Bare(ui->SkyTipText(2));
        Check(Base::Contains(tip, Base::Trim(Tx(92170))) && Base::Contains(tip, "27"), "ipucu: «" + Line(tip) + "»");
        Check(ui->RateText() == "108.00%", "katsayı (35 fal, 30'da +8%) «" + ui->RateText() + "»");
        // The amount is shown in units of ten thousand, rounded to two decimals: 1234567 / 10000 =
        // 123.4567, which gives 123.46.
        Check(Base::Contains(ui->MoneyText(), "123.46"), "bağlı para 92174 «" + ui->MoneyText() + "»");
        Check(ui->DropText() == Tx(92161), "renk listesi açılışta «" + ui->DropText() + "»");
        Check(ui->LinksShown(3, 1) && !ui->LinksShown(1, 0) && !ui->NameText(3, 1).empty() && ui->PickText(3, 1) == Tx(92160)
                  && ui->SellText(3, 1) == Tx(92159),
              Format("dolu hücrede ad «{0}» + «{1}» / «{2}», boşta yok", ui->NameText(3, 1), ui->PickText(3, 1),
                     ui->SellText(3, 1)));

        // Collects the vertical positions of the buttons, not their sizes; five equal values prove
        // a single row.
        std::vector<float> heights;
        for (const auto& [name, word] : {std::pair("BTNHeCheng", std::string("Toplu Sentez")),
                                         {"BTNHeZhanBu", "Toplu Tahmin"},
                                         {"BTNHeSold", "Toplu Sat"},
                                         {"BTNHeShiQu", Tx(92160)},
                                         {"BTNHeShop", "Puan Marketi"}}) {
            const auto box = F(name);
            Check(box && box->Find<UI::ZelkW5Button>() && ui->ButtonText(name) == Upper(word) && box->Height() >= buttonHeight,
                  Format("{0}: W5 düğmesi «{1}» (beklenen «{2}»), kelime resmi kapalı, yükseklik {3}", name, ui->ButtonText(name),
                         Upper(word), box ? box->Height() : 0));
            heights.push_back(box ? box->Position().Y : 0);
        }
        Check(std::ranges::count(heights, heights[0]) == 5, "beş düğme tek satırda");

        const auto pick = F("LabelShiQu12"), sell = F("LabelSold12"), name = F("LabelName12");
        // A label is whole when it is neither squeezed horizontally nor cut off. A missing box
        // counts as not whole, so the positions compared below are read from boxes that exist.
        const auto isWhole = [](const Engine::Ref<Engine::Ui::Box>& box) {
            return box && box->MyNode().Scale().X == 1 && !box->Find<Label>()->CutOff();
        };
        // Positions run negative downwards, so a box's bottom edge is its height minus its Y. A
        // name at Y -4 with height 40 ends at 44, and the links may begin no higher than that.
        Check(isWhole(pick) && isWhole(sell) && isWhole(name) && name->MyNode().Find<Label>()->Style().Wrap
                  && pick->Position().Y == sell->Position().Y && sell->Position().X + sell->Width() <= pick->Position().X + 0.01f
                  && name->Height() - name->Position().Y <= -pick->Position().Y + 0.01f,
              "«Satıldı» solda / «Topla» sağda tek satır, adın altında; ad sarılır, hiçbiri ezilmez (yatay ölçek 1)");
        std::vector<float> x;
        for (const char* const sky : ZelkW5AuguryUi::Sky)
            x.push_back(F(sky)->Position().X);
        // The first two spheres set the reference distance, so the comparison starts with the
        // third.
        bool even = true;
        for (size_t i = 2; i < x.size(); i++)
            even = even && std::abs((x[i] - x[i - 1]) - (x[1] - x[0])) < 0.01f;
        // Subtracting the sphere's width of 88 turns the distance between left edges into the
        // visible gap. The plate button is measured from the right edge of the fifth sphere and
        // must stand farther off than that gap.
        const float between = x[1] - x[0] - sphere, plate = F("BTNStarPlate")->Position().X - (x[4] + sphere);
        Check(even && plate > between, Format("küreler eşit aralıklı ({0} px), Usturlap ayrı ({1} px)", between, plate));
        const auto bar = F("W5BilgiCubugu");
        const float row = heights[0], spheres = F(ZelkW5AuguryUi::Sky[0])->Position().Y;
        // Both gaps run from the bottom of one row to the top of the next. With buttons at Y -100,
        // their bottom is at 128, so spheres at Y -144 leave the wanted 16.
        const float above = -row - (bar->Height() - bar->Position().Y), below = -spheres - (buttonHeight - row);
        Check(std::abs(above - gap) < 0.01f && std::abs(below - gap) < 0.01f,
              Format("dikey ritim 16: bilgi çubuğu → düğmeler {0}, düğmeler → küreler {1}", above, below));
        const auto legacy = F("LookStarBK");
        const auto picture = legacy ? legacy->Find<Engine::Ui::Image>() : nullptr;
        // The legacy picture may be absent or merely disabled; either passes, provided that the
        // new frame and sky nodes exist.
        Check((!picture || !picture->Enabled()) && F("W5Cerceve") && F("W5Gokyuzu"),
              "eski çerçeve resmi kapalı; W5 çerçeve + gökyüzü içerik resmi");
    }

    Routine Cast()
    {
        Mark();
        // One coin below the base cost is the nearest amount that must still be refused.
        souls->Items.BoundMoney = souls->Cost(0, 0) - 1;
        ui->ClickSky(0);
        co_await Frames(1);
        Check(Told("90638:YH.71"), "para < taban ücret → 90638");
        souls->Items.BoundMoney = 1234567;
        // Starts counting afresh after the refused cast, so the exact counts below belong to the
        // next two clicks.
        Mark();
        ui->ClickSky(2);
        // Clicked in the same frame as the enabled sky, so one check shows both that the open
        // button sends and that the shut one stays silent.
        ui->ClickSky(3);
        co_await Frames(1);
        Check(Noted("4793 fal tür 2") == 1 && Noted("4793 fal tür 3") == 0,
              "şimdiki seviye → 4793 {2}; kapalı düğme gönderilmez");
    }

    Routine Results()
    {
        Mark();
        ui->ClickResult(ui->GridCell(0, 0));
        co_await Frames(1);
        Check(Told("92444:YH.75") && white->Panel == Souls::Augury, "beyaz sonuca sol tık → 92444 (LS:339-342)");
        Mark();
        ui->ClickResult(ui->GridCell(3, 1));
        co_await Frames(1);
        Check(!Told("92444:YH.75") && Held(blue), "beyaz olmayan sonuca sol tık → ileti yok, ruh imlece alınır (ui-c14)");
        // Blue has to return to (3,1): the pick commands below and the occupied-cell click in Slot
        // rely on finding it there.
        Try(ZelkCursorItem::PutBack());
        co_await Frames(1);
        Check(At(Souls::Augury, 3, 1) == blue && !ZelkCursorItem::Carrying(), "geri koyma → (3,1)");

        Mark();
        // Refused with the same text as the click on the white result but under a different key,
        // YH.73 instead of YH.75, so the two refusals are told apart.
        ui->ClickPick(0, 0);
        co_await Frames(1);
        Check(Told("92444:YH.73"), "beyaz ruha «Topla» → 92444");
        // Picking and selling share command 4795 and differ in the first number, 5 or 6. The souls
        // stay where they are, since no reply is fed; later clicks depend on that.
        ui->ClickPick(3, 1);
        ui->ClickSell(7, 0);
        co_await Frames(1);
        Check(Noted("4795 {5, 65535} (3,1)") == 1, "«Topla» → 4795 {5} (3,1)");
        Check(Noted("4795 {6, 65535} (7,0)") == 1, "«Sat» → 4795 {6} (7,0)");

        // Occupies every cell of the main store, so that both the single and the collective pick
        // run into the lack of space.
        for (int32_t i = 0; i < Souls::MainSize.Cells(); i++)
            Soul(kinds[3]->Id, {Souls::Main, i % Souls::MainSize.Width, i / Souls::MainSize.Width}, uint32_t(887000 + i), Blue);
        Mark();
        ui->ClickPick(3, 1);
        co_await Press("BTNHeShiQu");
        Check(Told("92587:YH.73") && Told("92587:YH.78"), "Usturlap deposu dolu → 92587 (tek + toplu)");
        // Removes the filler again, so that the full store does not affect the stages that follow.
        DropPanels({Souls::Main});
        Mark();
        // The chosen colour must appear in the collective sale's command: selection 1, blue, is
        // sent as the 2 in {1, 2}.
        ui->SelectColour(1);
        co_await Press("BTNHeSold");
        Check(Noted("4795 {1, 2}") == 1, "renk «Mavi» + toplu sat → 4795 {1, 2}");
    }

    /// Souls are fed to the one in the single slot.
    Routine Slot()
    {
        Mark();
        co_await Press("BTNHeCheng");
        Check(Told("90641:YH.79"), "birleştirme yuvası boş → 90641");
        Mark();
        // Tries the whole drag, not just a click: the white soul must be refused when lifted, so
        // the drop has nothing to deliver and the cursor stays empty.
        ui->DragDrop(ui->GridCell(0, 0), ui->SingleCell);
        co_await Frames(1);
        Check(Told("92444:YH.75") && white->Panel == Souls::Augury && !ZelkCursorItem::Carrying(),
              Format("beyaz ruh imlece alınmaz → 92444 (92444 {0}, panel {1}, imleç {2})", Told("92444:YH.75"), white->Panel,
                     ZelkCursorItem::Held() ? std::to_string(ZelkCursorItem::Held()->Erid) : ""));
        // Moves yellow out of (7,0) for good; from here on that cell is free, and FillGrid closes
        // it later.
        ui->DragDrop(ui->GridCell(7, 0), ui->SingleCell);
        co_await Frames(1);
        Check(yellow->Panel == Souls::AuguryOne && !ZelkCursorItem::Carrying(), "sonuç → imleç → birleştirme yuvası (98)");
        Mark();
        co_await Press("BTNHeCheng");
        // Compares just the beginning of the command, leaving the value after the 3 unchecked.
        Check(Noted("4795 {3") == 1, "yuva + ızgara dolu → 4795 {3}");
        ui->ClickSlot();
        co_await Frames(1);
        Check(Held(yellow) && Noted("4212 (98,0,0) → (0,0,0)") == 1, "yuvaya sol tık → ruh imlece (4212 98 → 0)");
        co_await Shot("imlec_fal");
        // Tries an occupied cell and one this step left empty, because a carried soul must be
        // neither swapped nor laid down in the result grid.
        ui->LeftClick(ui->GridCell(3, 1));
        ui->LeftClick(ui->GridCell(5, 1));
        co_await Frames(1);
        Check(Held(yellow) && At(Souls::Augury, 3, 1) == blue,
              "imleçteyken sonuç hücrelerine tık → bir şey olmaz (yalnız yuva kabul eder)");
        ui->ClickSlot();
        co_await Frames(1);
        Check(yellow->Panel == Souls::AuguryOne && !ZelkCursorItem::Carrying(), "imleçteki ruh yuvaya tıkla → geri yuvada");
        // Turns the soul already in the slot white by changing its raw level, because a white one
        // cannot be brought there by hand. The level is put back below for the stages after this
        // one.
        yellow->Raw->MatchingLevel = White;
        Mark();
        ui->ClickSlot();
        co_await Frames(1);
        Check(Told("92444:YH.75") && yellow->Panel == Souls::AuguryOne && !ZelkCursorItem::Carrying(),
              "yuvada beyaz ruh → sol tık 92444, alınmaz");
        yellow->Raw->MatchingLevel = Yellow;
    }

    Routine Full()
    {
        // Taken as a baseline, so that the later checks count just the sale texts that this stage
        // causes.
        const int32_t flying = ui->FlyingCount();
        // Set away from 2 on purpose: a reply that was ignored would leave 0 here and fail the
        // check.
        souls->AuguryLevel = 0;
        link->Feed(Net::RawGameEvent{.Msg = {.Cmd = FmiCmd::FMI_STOC_XINGHUN_AUGURY_RETURN,
                                             .Para1 = 2,
                                             .Para2 = None,
                                             .Para3 = None,
                                             .Data = ArchiveExtensions::Pack(321)}});
        // The second reply carries level 5, outside the types 0 to 4, and must be dropped whole:
        // the level stays at 2 and the score at 321, not 9.
        link->Feed(Net::RawGameEvent{.Msg = {.Cmd = FmiCmd::FMI_STOC_XINGHUN_AUGURY_RETURN,
                                             .Para1 = 5,
                                             .Para2 = None,
                                             .Para3 = None,
                                             .Data = ArchiveExtensions::Pack(9)}});
        co_await Frames(1);
        Check(souls->AuguryLevel == 2 && souls->Score == 321 && ui->FlyingCount() == flying,
              Format("13273 {{2}} 4 bayt → seviye 2 / puan {0}; {{5}} yok sayıldı; satış yazısı yok", souls->Score));
        Mark();
        co_await Press("BTNHeZhanBu");
        Check(Noted("4795 {2, 2}") == 1, "toplu fal → 4795 {2, 2}");

        // Must follow the collective cast above, which needs free cells; once the grid is full,
        // the same button is expected to refuse.
        FillGrid();
        Mark();
        ui->ClickSky(0);
        co_await Press("BTNHeZhanBu");
        Check(Told("90639:YH.72") && Told("90643:YH.77"), "ızgara dolu → 90639 (gök) / 90643 (toplu fal)");
        ui->Redraw();
        co_await Frames(1);
        // 52000 / 10000 is 5.2, which the format without decimals shows as 5. The space after the
        // digit in the check rules out a longer number such as 52.
        ui->OnSold(3, 1, 52000);
        co_await Frames(1);
        Check(ui->FlyingCount() == flying + 1 && ui->FlyingText().starts_with("5 "),
              "satış yazısı 92175 (TR biçimi %0.0f) «" + ui->FlyingText() + "»");
        co_await Shot("fal_dolu");
        CheckTexts(*ui->WindowRect, "fal penceresi");
        const Engine::Rect shown = Judges::ScreenRect(ui->WindowRect);
        Check(Judges::IsOnScreen(ui->WindowRect),
              Format("fal penceresi ekranın içinde ({0:0}…{1:0} / {2})", shown.X, shown.Right(), width));
        CheckCells();
        CheckNames();
        // Waits a little longer than the text's half second, then expects no flying text at all.
        co_await Seconds(0.6f);
        Check(ui->FlyingCount() == 0, "satış yazısı 0,5 sn sonra silindi");
    }

    /// Names stand above their links, and a cell's own links are nearer to each other than to the next cell's.
    void CheckCells()
    {
        constexpr int32_t row = Souls::AugurySize.Width;
        constexpr float apart = 12;
        // Faults are gathered over the whole grid and reported by one check, so a single run names
        // each bad cell.
        std::string faults;
        for (int32_t j = 1; j <= Souls::AugurySize.Cells(); j++) {
            const auto name = F(Format("LabelName{0}", j)), pick = F(Format("LabelShiQu{0}", j)),
                       sell = F(Format("LabelSold{0}", j));
            // Measures the height that the text needs at the box's real width. Half a unit of
            // tolerance absorbs rounding; inactive and empty names are passed over.
            if (const auto label = name && name->Active() ? name->Find<Label>() : nullptr;
                label && !label->Text().empty() && label->PreferredHeight(name->Width()) > name->Height() + 0.5f)
                faults +=
                    Format(" {0}: {1} {2:0}>{3:0}", j, label->ShownText(), label->PreferredHeight(name->Width()), name->Height());
            for (const auto& link : {pick, sell})
                if (link && link->Active() && link->Find<Label>()->PreferredWidth() > link->Width() + 0.5f)
                    faults += Format(" {0}: «{1}» kutusundan taşar", j, link->Find<Label>()->ShownText());
            // Label numbers start at 1, so a number divisible by the width is the last in its row
            // and has no right-hand neighbour to compare.
            const auto next = j % row ? F(Format("LabelSold{0}", j + 1)) : nullptr;
            if (!next || !next->Active() || !pick || !sell)
                continue;
            // In a cell the sell link is on the left and the pick link on the right. If they leave
            // 8 between them, the next cell must begin more than 12 after the pick link;
            // overlapping links fail too.
            const float inside = pick->Position().X - (sell->Position().X + sell->Width()),
                        between = next->Position().X - (pick->Position().X + pick->Width());
            if (between <= inside + 4 || inside < 0 || between < apart)
                faults += Format(" {0}|{1} hücre içi {2:0} / hücreler arası {3:0} ref", j, j + 1, inside, between);
        }
        Check(
            faults.empty(),
            Format(
                "fal hücre adları kutusunda (≤ 3 satır, bağlantıların üstüne taşmaz), bağlantı kutuları yazıyı içerir, hücreler "
                "arası ≥ 12 ref ve hücre içinden büyük (aralık {0:0}){1}",
                F("LabelName2")->Position().X - F("LabelName1")->Position().X, faults));
    }

    /// Every soul's name fits above its links, whatever the server gives.
    void CheckNames()
    {
        // Borrows the first cell's label as a measuring tool: every name in the table is set in
        // turn, measured against the box, and the original text is restored afterwards.
        const auto box = F("LabelName1");
        const auto label = box ? box->Find<Label>() : nullptr;
        Check(bool(label), "fal hücresinde ad");
        if (!label)
            return;
        // Longer names count as sentences in the data; they are listed as an oddity and do not
        // fail the check.
        constexpr size_t sentence = 60;
        std::vector<std::string> high, sentences;
        std::string tallest;
        float most = 0;
        size_t names = 0;
        const std::string shown = label->Text();
        for (const auto& row : Souls::Params().Update.Rows) {
            const std::string name = ui->SoulNameText(row.Id);
            label->SetText(Engine::Ui::Markup::Trusted(name));
            names++;
            // Updated before sentences are sorted out, so the tallest name reported may exceed the
            // box although the check passes.
            if (label->PreferredHeight() > most) {
                most = label->PreferredHeight();
                tallest = Bare(name);
            }
            if (label->PreferredHeight() <= box->Height() + 0.5f)
                continue;
            if (Base::Utf16Length(Bare(name)) > sentence)
                sentences.push_back(std::to_string(row.Id));
            else
                high.push_back(Format("{0} «{1}» {2:0}>{3:0}", row.Id, Bare(name), label->PreferredHeight(), box->Height()));
        }
        label->SetText(Engine::Ui::Markup::Trusted(shown));
        if (!sentences.empty())
            Step(Format("  veri tuhaflığı: {0} ruhun ad metni bir cümle (ad kutusunda 3. satırda «…»): ", sentences.size())
                 + Judges::Named(sentences, 10));
        // An empty table would produce no faults either, hence the demand for at least one name.
        Check(names > 0 && high.empty(), Format("Astroloji: XingHunUpdateTable'daki {0} yıldız ruhu adının hepsi 3 satıra sığar "
                                                "(en uzun «{1}» {2:0} / {3:0} ref)",
                                                names, tallest, most, box->Height())
                                             + Judges::Named(high, 8));
    }

    Routine Empty()
    {
        // Clears the slot as well as the grid, since Slot left yellow there.
        DropPanels({Souls::Augury, Souls::AuguryOne});
        Mark();
        co_await Press("BTNHeSold");
        co_await Press("BTNHeShiQu");
        Check(Told("90640:YH.76") && Told("90642:YH.78"), "ızgara boş → 90640 (toplu sat) / 90642 (toplu topla)");
    }

    Routine Leave()
    {
        const auto shop = client->ui->StarChart;
        const auto bagWin = client->ui->Items;
        // Remembered so that a bag opened by the shop button is closed again, while one that was
        // already open stays.
        const bool hadBag = bagWin->BagOpen();
        co_await Press("BTNHeShop");
        Check(ui->Open(), "«Puan Marketi» → kehanet penceresi açık kaldı");
        Step(Format("  (çevrimdışı: eski panelin dükkân sekmesi {0}, çanta {1} — W5 puan dükkânı penceresi henüz yok)",
                    shop->Open(), bagWin->BagOpen()));
        if (shop->Open())
            shop->ToggleLegacy();
        if (!hadBag && bagWin->BagOpen())
            bagWin->ToggleBag();
        co_await Press("BTNStarPlate");
        Check(chart->Open() && !ui->Open(), "«Usturlap» → yıldız haritası, fal penceresi kapandı");
        // Hides the chart and brings the augury window back, so that the ESC press has this window
        // to close.
        chart->Hide();
        ui->Show();
        co_await Frames(1);
        Check(UI::ZelkW5EscOrder::PressForTest() && !ui->Open(), "ESC → kapandı");
    }
};

// The class sits in an unnamed namespace, out of reach of other source files; this object, built
// during static initialisation, hands it to TezgahStep.
const TezgahStep::Entry<Augury> augury(12, "fal");

}

}
