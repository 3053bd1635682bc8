/*
 * Tests the dialogue's film pages, which cover the game's interface with a curtain, and what can
 * meet them: server boxes, shortcuts, ESC, the first talk guide and a lost connection. FilmPages
 * runs the routines in a fixed order on shared state, mainly ui, dw, client and npc. The first
 * ones work on a film that is already open; EscapeFromFilm closes it, and the later ones open
 * their own. FadeSeconds carries over from one routine to the next, and their waits are chosen to
 * outlast it. LostLine comes last because it destroys the NPC.
 */
#include "SelfTests/Quests/ZelkW5DiyalogTest.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Renderer.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Windows/ZelkW5VurguCheck.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::RealSeconds;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using Quests::ZelkFirstFlags;
using UI::ZelkMsgBallUi;
using UI::ZelkW5DialogUi;
using UI::ZelkW5GuideBalloon;
using Phase = ZelkW5DialogUi::FilmPhase;

namespace {

constexpr int32_t Film = UI::ZelkDialogWindow::FilmPage;

// Asks for the present balloon on each call, as it may be replaced or absent; users of it have to
// test for null.
Engine::Ref<ZelkW5GuideBalloon> Balloon() { return ZelkW5GuideBalloon::Current; }
// A balloon alone isn't enough: its data has to be the first talk flag, or another guide's balloon
// would count too.
bool TalkTipShown() { return Balloon() && Balloon()->IsShown() && Balloon()->Data() == ZelkFirstFlags::FirstTalkToNpc; }

}

Routine ZelkW5DiyalogTest::FilmPages()
{
    // Expects the film stage to be up already; nothing above this line opens it.
    Inside(ui->FilmStage, "film");
    co_await LongOptions();
    // Leaves two rows open for BoxesInFilm and RowsOfOldPages, which use the film as they find it.
    co_await Send(Page(FilmText, Film, 0, {1420, 1198}));
    co_await Leave();
    co_await Hands::Press(Engine::Key::B);
    co_await Frames(1);
    // Two proofs in one: shortcuts count as held back, and the key pressed before did not open the
    // bag.
    Check(Settings::ZelkKeyBindings::Typing() && !client->ui->Items->BagOpen(),
          "ND.46 film açıkken pencere kısayolları ölü (ZelkKeyBindings engelli)");
    co_await BoxesInFilm();
    co_await RowsOfOldPages();
    co_await EscapeFromFilm();
    co_await LongList();
    co_await BoxAfterFilm();
    co_await FirstTalkNewPage();
    co_await LostLine();
}

Routine ZelkW5DiyalogTest::AwaitFilm()
{
    // Waits for the phase and not for a fixed time, so it suits different fade lengths. The frame
    // and the canvas update after it make sizes and places ready to be measured.
    co_await Await([this] { return ui->Phase == Phase::Shown; }, 3);
    co_await Frames(1);
    Engine::Ui::Canvas::UpdateAll();
}

// ---- long choices

Routine ZelkW5DiyalogTest::LongOptions()
{
    // Smallest font size accepted: text may shrink to fit its row, but not below this.
    constexpr float smallest = 19.5f;
    co_await Send(Page(FilmText, Film, 0, {64385, 64585, 1198}));
    const auto& rows = ui->FilmRows();
    std::vector<std::string> faults;
    std::string told;
    for (size_t i = 0; i < rows.size(); i++) {
        const Label& label = *rows[i].label;
        told += Format(" [{0}: {1} satır, {2:0.#}, {3:0} px]", i, label.Layout().Lines.size(), label.FontSizeInUse(),
                       rows[i].rect->Height());
        const float wanted = label.PreferredHeight(label.Box().Width());
        // Three ways to lose text: the label cuts it off, it needs more height than the row has,
        // or it fits only because the font became too small.
        if (label.CutOff() || wanted > rows[i].rect->Height() + 1.5f || label.FontSizeInUse() < smallest)
            faults.push_back(
                Format("[{0}] kesik ({1:0} > {2:0}, {3:0.#})", i, wanted, rows[i].rect->Height(), label.FontSizeInUse()));
        // Y is a row's top edge and falls down the list. With the row above at 0 and 60 high, this
        // one may start at -59.5 at the highest.
        if (i > 0 && rows[i].rect->Position().Y > rows[i - 1].rect->Position().Y - rows[i - 1].rect->Height() + 0.5f)
            faults.push_back(Format("[{0}] üst üste", i));
    }
    // The first row must really wrap onto a second line, or the check would pass without having
    // tested a long answer.
    Check(rows.size() == 3 && faults.empty() && rows[0].label->Layout().Lines.size() > 1,
          "uzun yanıt satırı sarılıyor, kesilmiyor, alttaki onun altından başlıyor:" + told + Judges::Named(faults));
    co_await Look("film_uzun_secenek");
}

// ---- boxes that the server sends meanwhile

void ZelkW5DiyalogTest::ShowServerBox(const char* key) const
{
    constexpr uint32_t text = 94779;
    // The text is the same each time; the callers below each pass a key of their own to keep the
    // boxes apart.
    UI::ZelkNoticeOut::Show(UI::ZelkNoticeOut::Kind::Modal, "diyalog", UI::ZelkNoticeOut::T(text), key);
}

Routine ZelkW5DiyalogTest::BoxesInFilm()
{
    ShowServerBox("test:film-kutu");
    co_await Frames(4);
    const auto group = client->ui->MsgBalls->MyNode().Find<Engine::Ui::Group>();
    // The box has to be there without being seen: it is modal, its layer lies above the curtain
    // with alpha 0, and it still takes the pointer. Were it not to block, clicks would reach the
    // film rows below it.
    Check(ZelkMsgBallUi::ModalOpen() && ui->BoxHiddenModal() && ui->BoxRaised && ui->CurtainSorting() < ui->BoxSorting() && group
              && group->Alpha() == 0 && group->BlocksPointer(),
          Format("film açıkken gelen sunucu kutusu çizilmiyor ama modal (alfa {0}, ışın {1}, tutucu, sıra {2} > {3})",
                 group ? group->Alpha() : -1, group && group->BlocksPointer(), ui->BoxSorting(), ui->CurtainSorting()));
    const auto& rows = ui->FilmRows();
    // Asks what a click on the middle of the first film row would hit. Without rows the hit stays
    // empty and the check fails instead of reading past the end.
    const Engine::Ui::Hit hit =
        rows.empty() ? Engine::Ui::Hit() : Engine::Ui::EventSystem::Current()->TopHit(Eyes::MiddleOf(*rows[0].rect));
    Check(hit && hit.Node->IsBelow(client->ui->MsgBalls->MyNode()),
          "kutu açıkken film satırına tık kutu katmanına gidiyor (en üst: " + (hit ? hit.Node->Name : "yok") + ")");
    co_await Look("film_kutu");
    co_await Hands::Press(Engine::Key::Y);
    co_await Frames(1);
    Check(!ZelkMsgBallUi::ModalOpen() && ui->FilmOpen() && ui->Phase == Phase::Shown && !ui->BoxHiddenModal(),
          "Y → kutu Tamam ile kapandı, film açık");

    // Each key closes the box it is pressed for, so each round opens a new one. wasOpen is read
    // before the key, or a box that never came would pass for one that closed.
    for (const auto& [box, key, what] :
         {std::tuple("test:film-kutu1b", Engine::Key::Return, "Enter → kutu Tamam ile kapandı, film açık"),
          {"test:film-kutu2", Engine::Key::N, "N → kutu İptal ile kapandı, film açık"}}) {
        ShowServerBox(box);
        co_await Frames(3);
        const bool wasOpen = ZelkMsgBallUi::ModalOpen();
        co_await Hands::Press(key);
        co_await Frames(1);
        Check(wasOpen && !ZelkMsgBallUi::ModalOpen() && ui->FilmOpen(), what);
    }

    ShowServerBox("test:film-kutu3");
    co_await Frames(3);
    // One ESC may close one thing only. The box is on top and takes it; the film must neither
    // close nor begin to.
    const bool isTaken = UI::ZelkW5EscOrder::PressForTest();
    co_await Frames(1);
    Check(isTaken && !ZelkMsgBallUi::ModalOpen() && ui->FilmOpen() && ui->Phase == Phase::Shown,
          "ESC 1 → yalnız kutu kapandı, film açık");
    co_await Frames(1);
    // With the box gone its layer must stop taking clicks, which the next routine needs to reach
    // the film rows. A layer without a group passes as well.
    Check(!group || (group->Alpha() == 0 && !group->BlocksPointer()), "kutu gidince katman yine gizli, tık almıyor");
}

// ---- what can still be chosen

Routine ZelkW5DiyalogTest::RowsOfOldPages()
{
    if (ui->FilmRows().empty())
        co_return Fail("film satırı yok");
    int32_t chosen = dw->Selections;
    const Records since(*this);
    // Chosen is compared with the index of the clicked row, which is 0 here; Selections shows that
    // just one choice was made.
    co_await Hands::Click(ui->FilmRows()[0].rect);
    co_await Frames(1);
    Check(dw->Selections == chosen + 1 && Chosen(since) == 0 && ui->FilmLocked(),
          "film satırına tık → 4277 bir kez, film listesi kilitli");
    // A normal page doesn't close the film, so both are open now, and the film's rows still belong
    // to the earlier page.
    co_await Send(Page(1308, 0, 0, {1198}));
    Check(ui->Open() && ui->FilmOpen(),
          "KARAR 7 (orijinal): film açıkken normal sayfa → normal pencere açıldı, film penceresi kapanmadı");
    chosen = dw->Selections;
    // This row was already answered. If the click went through, it would answer the normal page
    // hidden behind the film, so Selections must stay and the normal list must not lock.
    co_await Hands::Click(ui->FilmRows()[0].rect);
    co_await Frames(1);
    Check(dw->Selections == chosen && ui->FilmLocked() && !ui->NormalLocked(),
          "eski film satırına tık → hiçbir şey gitmedi (gizli normal sayfaya 4277 yok)");
}

Routine ZelkW5DiyalogTest::EscapeFromFilm()
{
    co_await Send(Page(FilmText, Film, 0, {1420}));
    // Long enough for the closing to be caught halfway, one frame after ESC. The waits of 0.8 and
    // 0.9 seconds around it are longer than this fade.
    ZelkW5DialogUi::FadeSeconds = 0.6f;
    co_await RealSeconds(0.8);
    const Records since(*this);
    const bool isTaken = UI::ZelkW5EscOrder::PressForTest();
    co_await Frames(1);
    // ESC only starts the closing: the content goes at once, while dw stays open and the end
    // command waits until the curtain has closed.
    Check(isTaken && dw->IsOpen() && ui->Phase == Phase::Closing && !ui->FilmContentShown()
              && since.Sent<Net::CmdInquiryEnd>() == 0,
          "ND.41 film ESC → perde kapanıyor, 4273 henüz yok");
    // Pressed again in the middle of closing. The count of exactly one end command further down
    // also shows that this press sent none of its own.
    UI::ZelkW5EscOrder::PressForTest();
    co_await Frames(1);
    Check(ui->Phase == Phase::Closing, "kapanırken ikinci ESC etkisiz");
    co_await RealSeconds(0.9);
    std::vector<std::string> changed;
    // Compares the interface parts with the alpha noted earlier. A part that has since been
    // destroyed is skipped, and one without a group counts as alpha 1.
    for (const auto& [part, alpha] : before) {
        const auto group = part ? part->Find<Engine::Ui::Group>() : nullptr;
        if (part && std::abs((group ? group->Alpha() : 1) - alpha) > 1e-5f)
            changed.push_back(part->Name);
    }
    Check(!ui->FilmOpen() && !ui->Open() && !dw->IsOpen() && !ui->OthersHidden() && changed.empty()
              && since.Sent<Net::CmdInquiryEnd>() == 1,
          "perde kapandı → 4273, diyalog kapalı, arayüz geri geldi" + Judges::Named(changed));
    const auto pet = petPlate->MyNode().All<Engine::Renderer>(true);
    // The pet's plate was hidden before the film, so the film must neither switch its renderers on
    // nor leave them forced off.
    const bool isPetAsBefore =
        std::ranges::none_of(pet, [](const auto& renderer) { return renderer->Enabled() || renderer->ForcedOff; });
    // One plate fewer is right, because midPlate was hidden while the film ran and must not come
    // back: 12 before means 11 now.
    Check(Plates() == platesBefore - 1 && !petPlate->DrawnNow() && !midPlate->DrawnNow() && isPetAsBefore,
          Format("film kapanınca ad plakaları geri geldi ({0} / {1} − 1), gizli evcil plakası gizli kaldı ({2}), film sırasında "
                 "gizlenen gizli "
                 "kaldı ({3})",
                 Plates(), platesBefore, !petPlate->DrawnNow(), !midPlate->DrawnNow()));
}

// ---- a first page with more than fits

Routine ZelkW5DiyalogTest::LongList()
{
    // The dialogue was closed by the routine before, so this page opens the film itself instead of
    // following another one.
    Inject(Page(1039, Film, 0, {64385, 64585, 1198}));
    co_await AwaitFilm();
    FilmListCheck("ilk film sayfası uzun yanıtlar");
    co_await Look("film_ilk_uzun");
    const auto& list = ui->FilmListScroll();
    // Position 0 is the lower end. The frame and the canvas update have to come before the last
    // row's place is measured.
    list->SetVerticalPosition(0);
    co_await Frames(1);
    Engine::Ui::Canvas::UpdateAll();
    Check(Scrolls(list) && LastRowInView(list, ui->FilmRows()),
          Format("uzun liste kayıyor: içerik {0:0} > görünüm {1:0}, en alttaki satır kaydırınca görünüyor",
                 list->Content()->Height(), list->Viewport()->Height()));
    co_await Look("film_ilk_uzun_kaydirildi");
    UI::ZelkW5EscOrder::PressForTest();
    // The fade is still the 0.6 seconds set in EscapeFromFilm, so 0.9 is enough for the curtain to
    // go.
    co_await RealSeconds(0.9);
    Check(!ui->FilmOpen() && !dw->IsOpen(), "uzun film sayfası ESC ile kapandı");
}

void ZelkW5DiyalogTest::FilmListCheck(const std::string& what)
{
    constexpr float slack = 1.5f;
    const auto& rows = ui->FilmRows();
    // Rows, text and highlights are compared on the screen, where their different parents and
    // scales no longer matter.
    const Rect view = Judges::ScreenRect(ui->FilmListScroll()->Viewport());
    std::vector<std::string> faults;
    if (!Judges::IsOnScreen(ui->FilmListScroll()->Viewport()))
        faults.push_back("liste ekran dışında (" + Judges::Text(view) + ")");
    for (size_t i = 0; i < rows.size(); i++) {
        const Rect row = Judges::ScreenRect(rows[i].rect), ink = Judges::InkOnScreen(*rows[i].label);
        // Compares the drawn letters with the row, at both edges. A row from 100 to 140 with
        // letters reaching 143 is reported, one with letters reaching 141 is not.
        if (ink.Top() > row.Top() + slack || ink.Y < row.Y - slack)
            faults.push_back(Format("[{0}] yazı satır dışına taşıyor ({1:0}–{2:0} / {3:0}–{4:0}, {5} satır)", i, ink.Y, ink.Top(),
                                    row.Y, row.Top(), rows[i].label->Layout().Lines.size()));
        if (i > 0 && rows[i].rect->Position().Y > rows[i - 1].rect->Position().Y - rows[i - 1].rect->Height() + 0.5f)
            faults.push_back(Format("[{0}] üst üste", i));
        // Only the first row is held against the view's top; later ones may lie outside it, as the
        // list scrolls.
        if (i == 0 && ink.Top() > view.Top() + slack)
            faults.push_back(Format("[0] ilk satırın üstü listenin üstünde kesiliyor ({0:0} > {1:0})", ink.Top(), view.Top()));
        const auto band = rows[i].line ? rows[i].line->MyNode().Parent() : nullptr;
        if (!band) {
            faults.push_back(Format("[{0}] vurgu yok", i));
            // The tests below need the highlight's node, so a row without one is reported once and
            // left.
            continue;
        }
        const Rect lit = Judges::ScreenRect(Box::Of(*band));
        // Siblings are drawn in order, later ones on top, so the highlight has to come before the
        // label or it would cover the text.
        if (rows[i].label->MyNode().SiblingIndex() < band->SiblingIndex())
            faults.push_back(Format("[{0}] vurgu yazının önünde", i));
        if (std::abs(lit.Top() - row.Top()) > slack)
            faults.push_back(Format("[{0}] vurgu öğenin üstünde değil ({1:0} / {2:0})", i, lit.Top(), row.Top()));
        if (lit.Height > row.Height + 1)
            faults.push_back(Format("[{0}] vurgu öğeden uzun", i));
    }
    const Label& reply = *ui->FilmReplyLabel();
    if (const float wanted = reply.PreferredHeight(reply.Box().Width()); wanted > reply.Box().Height() + slack)
        faults.push_back(Format("NPC metni kutusu kısa ({0:0} < {1:0})", reply.Box().Height(), wanted));
    // Holds the number of lines in the first answer. With a single line the page would say nothing
    // about wrapped text, so that fails too.
    const size_t lines = rows.empty() ? 0 : rows[0].label->Layout().Lines.size();
    Check(faults.empty() && rows.size() > 1 && lines > 1,
          Format("{0}: {1} satır, ilki {2} satır, yazı kesilmiyor, liste ekranda, vurgu yazının arkasında", what, rows.size(),
                 lines)
              + Judges::Named(faults));
}

// ---- a box that is still open when the film has gone

Routine ZelkW5DiyalogTest::BoxAfterFilm()
{
    // The layer's sorting order when no film has raised it.
    constexpr int32_t usualOrder = 29000;
    Inject(Page(FilmText, Film, 0, {1420}));
    co_await RealSeconds(0.8);
    // The box comes before the dialogue ends, so that it is still open when the curtain has gone.
    ShowServerBox("test:film-kutu4");
    co_await Frames(3);
    Check(ui->BoxHiddenModal(), "perde kapanmadan önce kutu: çizilmiyor, modal");
    Inject(Net::DialogEndEvent{});
    co_await Frames(1);
    // When the server ends the dialogue, dw closes at once and only the curtain takes its time.
    // With ESC it is the other way round: dw stays open until the curtain has closed.
    Check(!dw->IsOpen() && ui->FilmOpen() && ui->Phase == Phase::Closing, "film açıkken 13017 → perde kapanıyor");
    co_await RealSeconds(0.9);
    const auto& layer = client->ui->MsgBalls->MyNode();
    const auto group = layer.Find<Engine::Ui::Group>();
    const auto canvas = layer.Find<Engine::Ui::Canvas>();
    // Whatever the film borrowed has to be given back: shortcuts work, and the box is drawn at
    // full alpha, takes clicks and lies at its usual order. A layer without a group counts as
    // drawn.
    Check(!ui->FilmOpen() && !ui->BoxRaised && !Settings::ZelkKeyBindings::Typing() && ZelkMsgBallUi::ModalOpen()
              && (!group || (group->Alpha() == 1 && group->BlocksPointer())) && canvas && canvas->SortingOrder() == usualOrder,
          Format("perde gitti: kısayollar eski hâlinde, hâlâ açık kutu yeniden çiziliyor, katman kendi sırasında ({0})",
                 canvas ? canvas->SortingOrder() : -1));
    co_await Look("film_sonrasi_kutu");
    // Closes the box, or it would still be modal when the next routine opens its film.
    ZelkMsgBallUi::EscCancel();
}

// ---- the first talk's guide follows the pages

Routine ZelkW5DiyalogTest::FirstTalkNewPage()
{
    auto* const flags = Systems::Running<ZelkFirstFlags>();
    if (!flags)
        co_return Fail("J17: FirstFlags yok");
    Restores flagsBefore;
    // Clears the flags so that the first talk is still to come. This has to happen before the page
    // is injected, as that talk is what brings up the guide.
    flagsBefore.Set(flags->Flags, 0);
    ZelkW5DialogUi::FadeSeconds = 0.2f;
    // Looks the row up on each call, because a new page builds new rows.
    const auto firstRow = [this] { return ui->FilmRows().empty() ? nullptr : ui->FilmRows()[0].rect; };
    // The guide is on a row only if the balloon is shown, its effect exists and the effect's
    // target is that very row.
    const auto isOn = [](const Ref<Box>& row) {
        return row && TalkTipShown() && Balloon()->Effect() && Balloon()->FitTarget() == row;
    };

    Inject(Page(FilmText, Film, 0, {1420, 1198}));
    co_await AwaitFilm();
    co_await Frames(2);
    // Kept across the page change on purpose: the check below wants this reference to have become
    // empty, which shows that the old row was destroyed.
    const Ref<Box> oldRow = firstRow();
    Check(isOn(oldRow), "J17: 66962 + 80308 ilk satırda (" + (oldRow ? oldRow->MyNode().Name : "satır yok") + ")");

    // Comes without a choice having been made, so the guide has to follow the page itself and not
    // a click.
    Inject(Page(1308, Film, 0, {1198, 1420, 1420}));
    co_await Frames(2);
    const Ref<Box> newRow = firstRow();
    Check(!oldRow && isOn(newRow),
          Format("J17: Choose'suz yeni film sayfası → eski satır yok oldu, 80308 yeni ilk satıra bağlandı "
                 "(hedef {0}, satır {1})",
                 Balloon() && Balloon()->FitTarget() ? Balloon()->FitTarget()->MyNode().Name : "yok",
                 newRow ? newRow->MyNode().Name : "yok"));
    if (newRow)
        co_await ZelkW5VurguCheck::Check(this, "J17 yeni sayfanın ilk satırı", Balloon()->Effect(), newRow, 0);
    co_await Look("film_ilk_konusma_yeni_sayfa");

    // No options, so no row to point at. The guide must stay all the same, with its effect.
    Inject(Page(1308, Film, 0, {}));
    co_await Frames(2);
    Check(ui->FilmOpen() && ui->FilmRows().empty() && TalkTipShown() && Balloon()->Effect(),
          Format("J18: seçeneksiz film sayfası → 66962 açık kalır, 80308 sürer (satır {0}, balon {1}, veri {2})",
                 ui->FilmRows().size(), Balloon() && Balloon()->IsShown(), Balloon() ? Balloon()->Data() : 0));
    const Ref<Box> place = Balloon() ? Balloon()->FitTarget() : nullptr;
    Check(place && place->MyNode().Name == "IlkSatirYeri" && place->MyNode().Active() && !newRow,
          "J18: çerçeve liste kutusunun ilk satır yerinde (hedef " + (place ? place->MyNode().Name : "yok") + ", eski satır "
              + (newRow ? "duruyor" : "silindi") + ")");
    if (place)
        co_await ZelkW5VurguCheck::Check(this, "J18 seçeneksiz sayfada ilk satır yeri", Balloon()->Effect(), place, 0);
    co_await Look("film_ilk_konusma_seceneksiz");

    Inject(Page(FilmText, Film, 0, {1420}));
    co_await Frames(2);
    Check(isOn(firstRow()), "J18: seçenekli sayfa → 80308 yeniden ilk satırda");
    Inject(Net::DialogEndEvent{});
    co_await Await([this] { return !ui->FilmOpen(); }, 3);
    Check(!ui->FilmOpen(), "J17: film kapandı");
}

// ---- the line drops under a film whose NPC has gone

Routine ZelkW5DiyalogTest::LostLine()
{
    // Two seconds, so a film that is gone one frame after the break can't have faded out: it was
    // closed at once. AwaitFilm's limit of 3 still leaves room for the opening.
    ZelkW5DialogUi::FadeSeconds = 2;
    // The NPC leaves the client's list and the scene before the page arrives, so the film has to
    // open without it. Nothing that needs npc can run after this.
    client->Npcs.Remove(NpcCrid);
    npc->MyNode().Destroy();
    Inject(Page(FilmText, Film, 0, {1420}));
    co_await AwaitFilm();
    // Noted before the connection closes, or a film that never opened would pass for one that was
    // closed.
    const bool wasOpen = ui->FilmOpen() && dw->IsOpen() && Game::ZelkLabel::ScreenHiddenNow();
    Inject(Net::PhaseEvent{.Phase = Net::NetPhase::Closed, .Detail = "test: bağlantı koptu"});
    co_await Frames(1);
    Check(wasOpen && !ui->FilmOpen() && !dw->IsOpen() && !ui->OthersHidden() && !Game::ZelkLabel::ScreenHiddenNow(),
          Format("bağlantı kopunca film perdesi / diyalog hemen kapandı (önce açık {0}; film {1}, diyalog {2}, arayüz gizli {3})",
                 wasOpen, ui->FilmOpen(), dw->IsOpen(), ui->OthersHidden()));
    co_await Look("film_kopma");
}

}
