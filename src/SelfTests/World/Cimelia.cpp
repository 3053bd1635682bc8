/*
 * Drives the furnace window through opening, waking, refining, a new star and closing, and then
 * the window of the pet bag from opening to destruction. Both steps lay vessels into panels
 * themselves, play server messages in with Say, and compare what the window shows and what was
 * sent since the last Mark. The phases of the furnace must keep their order: WakeUp needs the
 * window that Open has opened, and NewStar works on the main vessel that Refine leaves behind.
 * Vessels are removed before the window closes, so that one phase does not disturb the next.
 */
#include "Engine/Core/Component.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/World/VesselStep.h"
#include "UI/Forge/ZelkJiLianUi.h"
#include "UI/Forge/ZelkW5CimeliaUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Services/ZelkW5QianKunUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using JiLian::ZelkJiLian;
using JiLian::ZelkQianKun;
using UI::ZelkMsgBallUi;
using UI::ZelkW5CimeliaUi;
using UI::ZelkW5QianKunUi;

namespace {

// Request is looked for among the messages sent, Returned is played in as the answer of the
// server. Both steps use the pair.
constexpr uint16_t Request = 4557, Returned = 13790;

// Tells a resolved text from an empty or raw one: "" and "#96705" are refused, "96705" passes. A
// leading '#' is the only mark of a raw text that it knows.
bool IsWord(std::string_view text) { return !text.empty() && !text.starts_with('#'); }

/// The furnace in which vessels wake and are refined.
class Cimelia final : public VesselStep {
    using Page = ZelkW5CimeliaUi::Page;
    // Taken when the step is built, and possibly null, so Play tests both before anything uses
    // them. The vessels are shown by this window, while opening and closing by hand goes through
    // Toggle of the other one.
    const Ref<ZelkW5CimeliaUi> _ui = ZelkW5CimeliaUi::Instance;
    const Ref<UI::ZelkJiLianUi> _legacy = UI::ZelkJiLianUi::Instance;

    Routine Play() override
    {
        // The phases use these three without testing them again, so a missing one is recorded as a
        // failed check and ends the step.
        const bool isBuilt = _ui && _legacy && modules->JiLian;
        Check(isBuilt, "p00 W5 Pangu penceresi + modül");
        if (!isBuilt)
            co_return;
        // Registered before the first phase, so that the window is hidden even when NewStar gives
        // up early.
        undo.Later([this] { _ui->Hide(); });
        co_await Open();
        co_await WakeUp();
        co_await Refine();
        co_await NewStar();
    }

    // Tries the door twice: without any flag it must stay shut and say why, and with the flag for
    // waking it must open.
    Routine Open()
    {
        Allow({});
        co_await Frames(1);
        // The mark precedes the toggle, so that a notice from before cannot satisfy the check for
        // 81113.
        Mark();
        _legacy->Toggle();
        co_await Seconds(0.2);
        // Both windows are asked, because a refusal that still opened one of them would otherwise
        // go unseen.
        Check(!_ui->Shown() && !_legacy->Open() && Told("81113:"), "p01 bayrak 11 yok → pencere açılmaz (81113)");
        Allow({ZelkJiLian::FlagWakeUp});
        AllowSlots();
        co_await Frames(1);
        OpenPanel(Hatching);
        co_await Seconds(0.5);
        Check(_ui->Shown() && _legacy->Open(), "p02 13523 {46} → pencere açık (eski pencere değil)");
        CheckWindow("p02 Pangu", _ui->WindowRect, "BN_CLOSE");
        Check(KeepsClicks(_ui->WindowRect), "p02 pencere dünya tıklamasını keser");
        CheckInside("p02 düğmeler", _ui->WindowRect, ButtonsOf(_ui->WindowRect, true));
        // One letter for each slot, x for locked and o for open. "ooooxx" therefore wants slots 0
        // to 3 open and 4 and 5 locked, and a different number of slots fails too, since the
        // lengths would differ.
        std::string locks;
        for (size_t i = 0; i < ZelkW5CimeliaUi::SlotCount; i++)
            locks += _ui->SlotLocked(i) ? 'x' : 'o';
        Check(locks == "ooooxx" && _ui->TabWakeActive() && !_ui->TabComposeActive() && !_ui->TabStudyActive(),
              "p02 yuva 4-5 kilitli; sekmeler: uyanış açık, öbürleri pasif");
    }

    // Lays a vessel that is still counting beside one that is awake, so that each action can be
    // seen to move the right one and leave the other alone.
    Routine WakeUp()
    {
        const ItemPtr counting = Vessel(Young, {Hatching, 0, 0}, 880001, /*awake*/ false);
        const ItemPtr awake = Vessel(Grown, {Hatching, 1, 0}, 880002, /*awake*/ true);
        // The count is begun for slot 0 alone. After 0.4 s its clock must stand above 0.5, while
        // slot 1, whose vessel is awake, must show exactly 0.
        Try(modules->JiLian->BeginSuck(0));
        co_await Seconds(0.4);
        Check(_ui->SlotClock(0) > 0.5f && _ui->SlotClock(1) == 0,
              Format("p03 sayan yuvada saat örtüsü ({0:0.00}), uyanmışta yok", _ui->SlotClock(0)));
        co_await Shot("p03_pangu_uyanis");

        Mark();
        _ui->ClickPutBack();
        co_await Frames(1);
        // Two vessels lie in the furnace, but the button may take just the awake one: its panel
        // changes, the counting one stays in Hatching, and the note comes exactly once, so two
        // notes fail as well as none.
        Check(Noted("4212") == 1 && awake->Panel != Hatching && counting->Panel == Hatching,
              "p04 «çantaya al»: yalnız uyanmış eşya 4212 ile çantaya");
        // A vessel that still counts leaves only after a question. The first check wants the
        // question open with the vessel still in place, the second wants it gone after the answer
        // yes.
        _ui->ClickSlot(0, /*right*/ true);
        co_await Seconds(0.3);
        Check(ZelkMsgBallUi::ModalOpen() && counting->Panel == Hatching, "p05 sayan yuvaya sağ tık → 40263 onayı (eşya yerinde)");
        co_await Shot("p05_pangu_onay");
        ZelkMsgBallUi::AnswerPending(true);
        co_await Seconds(0.3);
        Check(counting->Panel != Hatching, "p05 onay → eşya çantaya");
        // Both are removed before the window closes, because Refine begins by checking an empty
        // page.
        Drop(counting);
        Drop(awake);
        _legacy->Toggle();
        co_await Seconds(0.3);
        Check(!_ui->Shown() && !_legacy->Open(), "p06 N / düğme kapatır");
    }

    // Leads the page from empty, where the button is off, to a main and a side vessel, where it is
    // on, and then through the confirmation to the request that is sent.
    Routine Refine()
    {
        Allow({ZelkJiLian::FlagWakeUp, ZelkJiLian::FlagCompose});
        co_await Frames(1);
        OpenPanel(Refining);
        co_await Seconds(0.5);
        // Where a text passes through Format, doubled braces stand for plain ones: {{31}} is
        // printed as {31}, while {0} takes the number of the page. Texts that are not formatted
        // write single braces.
        Check(_ui->Shown() && _ui->Tab == Page::Compose && _ui->ComposeShown() && _ui->TabComposeActive(),
              Format("p07 13523 {{31}} → pencere 祭炼 sayfasıyla açık, sekme etkin (sayfa {0})", int32_t(_ui->Tab)));
        Check(!_ui->OkActive() && _ui->ExplainTextId == 8575,
              Format("p07 boş sayfa: «arıt» pasif, açıklama 8575 (şimdi {0})", _ui->ExplainTextId));

        // The main vessel carries Attack and Defence, the side one Attack alone. One effect of two
        // is shared, so the page must count 1 match of 2 and show two rows.
        const ItemPtr main = Vessel(Grown, {Refining, 0, 0}, 880011, /*awake*/ true, {Attack, Defence});
        const ItemPtr side = Vessel(Other, {Refining, 1, 0}, 880012, /*awake*/ true, {Attack});
        // Set before the wait, so that the page is judged with this number in place.
        main->Raw->Hire->EfMatchNum[0] = 40;
        co_await Seconds(0.4);
        Check(_ui->OkActive() && _ui->MatchCount == 1 && _ui->MatchTotal == 2 && _ui->RowsShown == 2
                  && _ui->ExplainTextId == 8562,
              Format("p07 ana + yan: «arıt» etkin, eşleşme {0}/{1}, {2} satır, açıklama {3} (8562)", _ui->MatchCount,
                     _ui->MatchTotal, _ui->RowsShown, _ui->ExplainTextId));
        CheckInside("p07 sayfanın düğmeleri", _ui->WindowRect, ButtonsOf(_ui->ComposeRect));
        CheckWords();
        co_await Shot("p07_pangu_aritma");

        // The window asks for the state of the player through functions that can be replaced.
        // Fixed answers stand in for those of the character at hand, so the click on the button
        // gets as far as the question whatever level, points or experience this run has; undo
        // takes the replacements back.
        undo.Set(_ui, &ZelkW5CimeliaUi::Dead, [] { return false; });
        undo.Set(_ui, &ZelkW5CimeliaUi::LevelNow, [] { return 200; });
        undo.Set(_ui, &ZelkW5CimeliaUi::HunQiExpNow, [] { return int64_t(1'000'000'000); });
        undo.Set(_ui, &ZelkW5CimeliaUi::ExpInLevel, [] { return int64_t(0); });
        undo.Set(_ui, &ZelkW5CimeliaUi::Points, [] { return int64_t(1'000'000); });
        undo.Set(_ui, &ZelkW5CimeliaUi::SelfGid, [] { return std::optional(1u); });
        Say(13260, 0);
        co_await Frames(1);
        // Set just before the click, so that the requests counted after the confirmation come from
        // this click and its answer.
        Mark();
        _ui->ClickOk();
        co_await Seconds(0.3);
        const std::vector<std::string>& lines = _ui->LastAskLines;
        // Four lines are wanted, but only the second and third are compared: 78528 filled with 0,
        // and 78530 as it stands. The first and the last merely appear in the message of the
        // check.
        Check(ZelkMsgBallUi::ModalOpen() && lines.size() == 4 && lines[1] == UI::ZelkNotice::Text(78528, {0})
                  && lines[2] == UI::ZelkNoticeOut::T(78530),
              "p08 «arıt» → onay kutusu (78528 «0» + 78530): " + List(lines, " | "));
        co_await Shot("p08_pangu_aritma_onay");
        ZelkMsgBallUi::AnswerPending(true);
        co_await Seconds(0.3);
        // Null when nothing was sent, hence the test before its fields are read. The data must be
        // the two ERIDs, the main vessel's first; the same two in the other order would fail.
        const auto* const sent = since->LastSent(Request);
        Check(since->Sent(Request, 9) == 1 && sent && sent->P2 == None && sent->P3 == None
                  && sent->Data == Protocol::Game::ArchiveExtensions::Pack(main->Erid, side->Erid),
              Format("p08 onay → 4557 {{9, −1, −1}} + ana ERID + yan ERID (8 B) — giden {0}", since->Sent(Request, 9)));
    }

    /// Its words are texts, and the titles of the two slots stay clear of the explanation.
    void CheckWords()
    {
        // May be null; the loop then lists both titles as faults instead of reading through it.
        const auto explain = _ui->ComposeRect->MyNode().FindDeep("comp_explain");
        std::vector<std::string> faults, words;
        for (const auto& button : {_ui->ComposeOkButton, _ui->PreviewButton, _ui->ComposePutBackButton})
            words.push_back(button->label->ShownText());
        for (const char* const name : {"TITLE_MAIN", "TITLE_ASS"}) {
            const auto node = _ui->ComposeRect->MyNode().FindDeep(name);
            const auto title = node ? node->FindBelow<Engine::Ui::Label>() : nullptr;
            // A missing title adds an empty word, so it fails the check of the words as well as
            // the check of the places.
            words.push_back(title ? title->ShownText() : "");
            // The order of the tests matters, since title and explain must be known to exist
            // before the rest reads them. A title passes when it is seen, not cut off, more than
            // half opaque, with its ink inside the page and clear of the ink of the explanation.
            if (!title || !explain || !Judges::IsSeen(*title) || title->CutOff() || title->Color().A <= 0.5f
                || !Judges::IsInside(Judges::InkOnScreen(*title), Judges::ScreenRect(_ui->ComposeRect))
                || !Judges::AreClear(Judges::InkOnScreen(*title), Judges::InkOnScreen(*explain->FindBelow<Engine::Ui::Label>())))
                faults.push_back(name);
        }
        Check(std::ranges::all_of(words, IsWord),
              "p07 resim sözcükleri (ui_tr 96705 / 96706 / 96712 / 96713): «" + List(words, "», «") + "» — ham «#» yok");
        Check(faults.empty(),
              "p07 yuva etiketleri görünür (mesh dolu, pencere içinde, açıklamayla çakışmıyor)" + Judges::Named(faults));
    }

    // Plays in the rise of a star for the main vessel, checks the window that announces it, and
    // then closes the furnace.
    Routine NewStar()
    {
        constexpr uint16_t closed = 26;
        // Refine put it there; without it there is no ERID to name in the message, so the phase
        // fails and stops.
        const ItemPtr main = At(Refining, 0, 0);
        if (!main)
            co_return Fail("p09 ana eşya yerinde değil");
        Say(Returned, ZelkJiLian::OpChangeStarLevel, 1, 0, Protocol::Game::ArchiveExtensions::Pack(main->Erid));
        co_await Seconds(0.4);
        // The stored level and the shown one differ by one: StarLevel is 1 while the window reads
        // "2".
        Check(_ui->StarShown() && main->Raw->Hire->StarLevel == 1 && _ui->StarText() == "2",
              "p09 13790 {29} → yıldız penceresi, yıldız " + _ui->StarText());
        // Asks what a click in the middle of the star window would meet. The node hit must belong
        // to that window, which proves that nothing lies over it; a window that is merely shown
        // could still be covered.
        const Engine::Ui::Hit hit = Engine::Ui::EventSystem::Current()->TopHit(Eyes::MiddleOf(*_ui->StarRect()));
        // Serves the message alone. Without a canvas the order is printed as -1, and the check
        // itself does not depend on it.
        const auto canvas = _ui->StarRect()->MyNode().FindAbove<Engine::Ui::Canvas>();
        Check(hit && hit.Node->IsBelow(_ui->StarRect()->MyNode()),
              Format("p09 yıldız penceresi en üstte (merkezdeki ilk hedef: {0}, katman sırası {1})", hit ? hit.Node->Name : "yok",
                     canvas ? canvas->SortingOrder() : -1));
        co_await Shot("p09_pangu_yildiz");
        co_await Hands::Click("CIMELIA_STARLV_DLG/CIM_CLOSE");
        Check(!_ui->StarShown(), "p09 yıldız penceresi çarpıyla kapandı");
        // The panel is emptied before the toggle, so the furnace closes with no vessel in it. The
        // mark follows, so that just one closing message with 26 may be counted from here.
        DropPanels({Refining});
        Mark();
        _legacy->Toggle();
        co_await Seconds(0.3);
        Check(!_ui->Shown() && since->Sent(Protocol::Game::FmiCmd::FMI_CTOS_ER_CLOSEDLG, closed) == 1,
              "p10 kapanış: 4553 {26} gitti, pencere kapalı");
    }
};

/// The pet bag, which hatches many vessels with the effects of one.
class PetBag final : public VesselStep {
    using Bag = ZelkQianKun;
    // May be null, as may the module, so Play tests both before it registers the undo or reads the
    // state.
    const Ref<ZelkW5QianKunUi> _ui = ZelkW5QianKunUi::Instance;

    Routine Play() override
    {
        Check(_ui && modules->QianKun, "p11 W5 乾坤袋 penceresi + modül");
        if (!_ui || !modules->QianKun)
            co_return;
        // A reference and not a copy: bag.State is read afresh in each check and so follows the
        // messages played in between.
        const Bag& bag = *modules->QianKun;
        undo.Later([this] { _ui->Hide(); });
        Say(Returned, Bag::OpInitPetCopy, None, Bag::TypeSenior30);
        co_await Seconds(0.5);
        std::vector<Ref<Engine::Ui::Box>> parts = ButtonsOf(_ui->WindowRect);
        parts.push_back(_ui->CopyRect());
        // Each visible slot adds 1, and the sum must be 30, as must GridCount. The rectangles of
        // all slots are collected, hidden ones too, for the check that they lie inside the window.
        size_t slots = 0;
        for (size_t i = 0; i < ZelkW5QianKunUi::MaxSlots; i++) {
            slots += _ui->SlotVisible(i);
            parts.push_back(_ui->SlotRect(i));
        }
        Check(_ui->Shown() && bag.State == Bag::StateOpen && _ui->GridCount() == 30 && slots == 30,
              Format("p11 13790 {{40, −1, 4}} → pencere açık, durum OPEN, 30 yuva (şimdi {0})", slots));
        CheckWindow("p11 乾坤袋", _ui->WindowRect, "BN_CLOSE");
        Check(KeepsClicks(_ui->WindowRect), "p11 pencere dünya tıklamasını keser");
        CheckInside("p11 düğmeler ve yuvalar", _ui->WindowRect, parts);

        // The awake vessel goes into the copy slot, the two others into hatching slots 0 and 7.
        // The gap is wanted: slot 1 must stay without an icon, which shows that vessels keep their
        // places and do not close up.
        Vessel(Grown, {Bag::CopyPanel, 0, 0}, 880021, /*awake*/ true);
        Vessel(Other, {Bag::HatchPanel, 0, 0}, 880022, /*awake*/ false);
        Vessel(490003, {Bag::HatchPanel, 7, 0}, 880023, /*awake*/ false);
        // Carries two effects, so rows 0 and 1 must have text and row 2 must be empty.
        Say(Returned, Bag::OpPetCopyInfo, None, None,
            Bag::InfoBytes(Bag::StateSetedCopy, Bag::TypeSenior30, Grown, {{16, Attack, 1, 20}, {17, Defence, 2, 25}}));
        co_await Seconds(0.4);
        Check(bag.State == Bag::StateSetedCopy && _ui->CopyHasIcon() && _ui->SlotHasIcon(0) && !_ui->SlotHasIcon(1)
                  && _ui->SlotHasIcon(7) && !_ui->CopyRowText(0).empty() && !_ui->CopyRowText(1).empty()
                  && _ui->CopyRowText(2).empty(),
              Format("p11 13790 {{39}} → SETED_COPY, kopya yuvası + 2 yumurta simgeli, 2 etki satırı («{0}», «{1}»), 五行 «{2}»",
                     _ui->CopyRowText(0), _ui->CopyRowText(1), _ui->WuXingLabel()));
        // Collected first, so that one check covers the four buttons; a single empty or raw
        // caption fails it.
        std::vector<std::string> words;
        for (const auto& button : {_ui->CopyButton, _ui->StartButton, _ui->BackButton, _ui->DestroyButton})
            words.push_back(button->label->ShownText());
        Check(IsWord(_ui->TitleText()) && std::ranges::all_of(words, IsWord),
              Format("p11 başlık «{0}» ve düğme yazıları dolu (91818 / 91819 / 92491 / 91820) — ham «#» yok", _ui->TitleText()));
        const Judges::Texts texts = Judges::TextsIn(*_ui->WindowRect);
        Check(texts.Faults.empty(), "p11 etki satırları pencere içinde ve kesilmeden" + Judges::Named(texts.Faults));

        // Two of the thirty slots are filled, so the start must be refused: 91836 is told and no
        // request goes out. The mark keeps earlier messages out of both answers.
        Mark();
        _ui->ClickStart();
        co_await Frames(1);
        Check(since->Sent(Request, Bag::OpSuperHatchBegin) == 0 && Told("91836:"),
              "p11 yuvalar dolu değil → «uyandır» 91836, 4557 {38} gitmez");
        co_await Shot("p11_pangu_qiankun");
        DropPanels({Bag::CopyPanel, Bag::HatchPanel});
        // This time the message of the server closes the window, not a click. The first effect row
        // must be empty again and the state back at StateNoOpen, so that nothing of this bag is
        // left for the next one.
        Say(Returned, Bag::OpDestroyPetBag);
        co_await Seconds(0.3);
        Check(!_ui->Shown() && bag.State == Bag::StateNoOpen && _ui->CopyRowText(0).empty(),
              "p11 13790 {41} → pencere kapalı, bilgi temiz");
    }
};

const TezgahStep::Entry<Cimelia> cimelia(WorldStep::First + 7, "pangu");
const TezgahStep::Entry<PetBag> petBag(WorldStep::First + 8, "ruhtorbasi");

}

}
