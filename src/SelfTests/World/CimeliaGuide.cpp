/*
 * Plays the three parts of the guide in turn and checks after each action which step it has
 * reached, which text its balloon shows and which control the balloon points at. Play brings the
 * windows and flags into a known state, and then Waking, Refined and Wearing each start their own
 * guide by a message. The first two end by forgetting it, so that no balloon or step leaks into
 * the next part. Waking and Refined look at Balloon::Current, Wearing at Balloon::Other.
 */
#include "Engine/Ui/Box.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Items/ZelkFaBaoGuide.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "SelfTests/Judges.h"
#include "SelfTests/World/VesselStep.h"
#include "UI/Forge/ZelkW5CimeliaUi.h"
#include "UI/Forge/ZelkW5FaBaoGuide.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5HebiUi.h"
#include "UI/Services/ZelkW5ServerPanels.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Box;
using Items::ZelkFaBaoGuide;
using Tip = Items::ZelkFaBaoTip;
using UI::ZelkW5CimeliaUi;
using UI::ZelkW5FaBaoGuide;
using Balloon = UI::ZelkW5GuideBalloon;
using Panels = UI::ZelkW5ServerPanels;

namespace {

/// The balloons that lead a player through awakening, refining and wearing his first vessel.
class CimeliaGuide final : public VesselStep {
    const Ref<ZelkW5CimeliaUi> _ui = ZelkW5CimeliaUi::Instance;
    // Set in Play once the inventory and the windows are known to exist; the helpers below rely on
    // that.
    Ref<UI::ZelkBagUi> _bagUi;
    // Points at the guide inside the inventory and does not own it. It is null until Play sets it,
    // so Forget and CheckTip may not be called earlier.
    ZelkFaBaoGuide* _guide = nullptr;

    // The value travels packed in the data of the message, not in its parameters, which are None
    // apart from the kind.
    void StartGuide(uint16_t kind, uint32_t value) const
    {
        constexpr uint16_t guide = 13239;
        Say(guide, kind, None, None, Protocol::Game::ArchiveExtensions::Pack(value));
    }
    // Brings the guide, both balloons and the furnace window back to nothing. It runs before the
    // first part, after Waking and Refined, and once more in the undo.
    void Forget() const
    {
        _guide->ResetAll();
        Balloon::Hide();
        Balloon::HideOther();
        bag->EndBagGuides();
        _ui->Hide();
    }

    // For messages only: a missing balloon and a balloon without a target both read "yok".
    static std::string Target(const Ref<Balloon>& balloon)
    {
        return balloon && balloon->Target() ? balloon->Target()->MyNode().Name : "yok";
    }
    /// Of a balloon over the first cell, where the item lies.
    bool IsInBag(int32_t data, uint32_t text) const
    {
        const Ref<Balloon> balloon = Balloon::Current;
        const auto cell = _bagUi->FindCell(Items::ZelkPanels::Bag, 0, 0);
        const Engine::Rect at = balloon ? Judges::ScreenRect(balloon->Target()) : Engine::Rect();
        // A missing cell leaves an empty rectangle. The comparison of the widths then cannot hold,
        // so the check fails instead of reading through null.
        const Engine::Rect own = cell ? Judges::ScreenRect(cell->Rect()) : Engine::Rect();
        // The target must contain the centre of the cell and be narrower than one and a half
        // cells. With a cell 40 wide, a target of 44 passes and one of 60 does not, so a balloon
        // over the whole bag is not taken for one over the item.
        return balloon && at.Contains(own.Center()) && at.Width < 1.5f * own.Width && balloon->IsShown()
               && balloon->Data() == data && balloon->Text() == Tx(text) && Judges::IsOnScreen(balloon->BoxRect());
    }
    // The caller passes the step, since waking and refining are counted separately in WakeUpStep
    // and UpdateStep.
    static std::string TellBag(int32_t step)
    {
        return Format("adım {0}, balon «{1}», {2}", step, Balloon::Current ? Balloon::Current->Text() : "",
                      UI::ZelkW5Windows::Instance->Find<Panels>()->LastGuide);
    }
    /// Of a balloon over a control of the furnace, and how far the guide is.
    void CheckTip(const std::string& what, int32_t step, int32_t wantedStep, Tip tip, uint32_t text, const Ref<Box>& target)
    {
        const Ref<Balloon> balloon = Balloon::Current;
        // Comparing the texts is not enough: if the text were missing, both sides could be empty
        // and still be equal. Therefore the balloon must also have something to say.
        const bool isRight = _guide->Tip == tip && ZelkW5FaBaoGuide::Instance->TipShown() && balloon->Target() == target
                             && balloon->Text() == Tx(text) && !balloon->Text().empty();
        Check(isRight && step == wantedStep && Judges::IsOnScreen(balloon->BoxRect()),
              Format("{0} {1}, balon {2}, hedef {3}", what, step, int32_t(_guide->Tip), Target(balloon)));
    }

    Routine Play() override
    {
        const bool isBuilt = _ui && bag && ZelkW5FaBaoGuide::Instance;
        Check(isBuilt, "p12 Pangu penceresi + envanter + rehber balonu bileşeni");
        if (!isBuilt)
            co_return;
        _bagUi = client->ui->Items;
        _guide = &bag->FaBao;
        // The windows can only be toggled, so their state is remembered and the undo flips just
        // those that differ from it. Toggling blindly would open a window that was closed before.
        const bool wasBagOpen = _bagUi->BagOpen(), wasEquipOpen = _bagUi->EquipOpen();
        // The two flags are captured by value, because the undo may run when the locals of this
        // routine no longer exist.
        undo.Later([this, wasBagOpen, wasEquipOpen] {
            Forget();
            if (_bagUi->BagOpen() != wasBagOpen)
                _bagUi->ToggleBag();
            if (_bagUi->EquipOpen() != wasEquipOpen)
                _bagUi->ToggleEquip();
        });
        Forget();
        // Refining is allowed from the start, as Refined opens that page without asking for flags
        // again.
        Allow({JiLian::ZelkJiLian::FlagWakeUp, JiLian::ZelkJiLian::FlagCompose});
        AllowSlots();
        co_await Waking();
        co_await Refined();
        co_await Wearing();
    }

    Routine Waking()
    {
        // Two vessels, because the guide reaches step 3 once both have gone into the furnace. The
        // balloon must stand over the one in the first cell.
        const std::array young{Vessel(Young, {Items::ZelkPanels::Bag, 0, 0}, 880031, /*awake*/ false),
                               Vessel(Young, {Items::ZelkPanels::Bag, 1, 0}, 880032, /*awake*/ false)};
        StartGuide(ZelkFaBaoGuide::KindWakeUp, Young);
        co_await Seconds(0.5);
        Check(_guide->WakeUpStep == 1 && IsInBag(Panels::DataFaBaoWakeUp, 1202),
              "p12 13239 {1} → adım 1, çanta balonu 1202 eşyanın hücresinde ve ekranın içinde — " + TellBag(_guide->WakeUpStep));
        // Clicks both as a player would in the bag; that also opens the furnace, and the guide
        // goes from step 1 to 3, where the balloon asks for the window to be closed.
        for (const ItemPtr& item : young)
            ZelkW5CimeliaUi::BagClick(item);
        co_await Seconds(0.4);
        CheckTip("p12 iki eşya yuvaya → pencere açık, adım 3, balon BN_CLOSE'da — adım", _guide->WakeUpStep, 3, Tip::Close, 1208,
                 _ui->CloseRect);
        Check(_ui->Shown() && Balloon::Current && Balloon::Current->Direction() == Balloon::Dir::Up,
              Format("p12 balon metni 1208 «{0}», ok üstte, kutu ekranın içinde",
                     Balloon::Current ? Balloon::Current->Text() : ""));
        co_await Shot("p12_pangu_rehber");

        // An awake vessel takes the place of the young ones, so the end of the waking is tested
        // without waiting for it. The step is then 0, though a balloon still shows the way back to
        // the bag.
        DropPanels({Hatching});
        Vessel(Grown, {Hatching, 0, 0}, 880041, /*awake*/ true);
        co_await Seconds(0.4);
        CheckTip("p12 uyanmış eşya → balon 1209 «çantaya al» düğmesinde, ekranın içinde, adım 0 — adım", _guide->WakeUpStep, 0,
                 Tip::WakePutBack, 1209, _ui->PutBackButton->Rect());
        co_await Shot("p12b_pangu_rehber_geri");
        _ui->ClickPutBack();
        co_await Frames(2);
        Check(_guide->Tip == Tip::None && !Balloon::Current->IsShown(), "p12 «çantaya al» → balon kapandı");
        // The vessel just put back lies in the bag, and Refined wants cell 0, 0 for its own.
        // Clearing the table empties it for certain, wherever the vessel went.
        bag->Table.Clear();
        Forget();
        co_await Frames(1);
    }

    // Follows the guide of refining from the bag to the main slot and then to the side slot.
    Routine Refined()
    {
        Vessel(Grown, {Items::ZelkPanels::Bag, 0, 0}, 880051, /*awake*/ true);
        StartGuide(ZelkFaBaoGuide::KindUpdate, Grown);
        co_await Seconds(0.5);
        Check(_guide->UpdateStep == 1 && IsInBag(Panels::DataFaBaoUpdate, 1210),
              "p12 13239 {2} → adım 1, çanta balonu 1210 — " + TellBag(_guide->UpdateStep));
        // The step changes after 4 s, and this wait leaves a margin. The step must go from 1 to 2
        // while the same balloon stays, since time alone does not close it.
        co_await Seconds(4.6f);
        Check(_guide->UpdateStep == 2 && IsInBag(Panels::DataFaBaoUpdate, 1210),
              Format("p12 4 sn sonra adım 2; 1210 kendiliğinden kapanmaz — adım {0}, balon verisi {1}", _guide->UpdateStep,
                     Balloon::Current->Data()));

        // Opening the page moves the balloon but not the step: it stays 2 until a main vessel lies
        // in the slot, and then becomes 4.
        OpenPanel(Refining);
        co_await Seconds(0.5);
        CheckTip("p12 祭炼 sayfası → balon 1203 ana yuvada (1210'un yerine), ekranın içinde — adım", _guide->UpdateStep, 2,
                 Tip::Main, 1203, _ui->ComposeSlotRect(0));
        Vessel(Grown, {Refining, 0, 0}, 880052, /*awake*/ true);
        co_await Seconds(0.4);
        CheckTip("p12 ana eşya kondu → adım 4, balon 1204 yan yuvada — adım", _guide->UpdateStep, 4, Tip::Second, 1204,
                 _ui->ComposeSlotRect(1));
        co_await Shot("p12c_pangu_rehber_aritma");
        Forget();
    }

    /// The slots stand in the character window; while it is closed, the balloon stands where they would be.
    Routine Wearing()
    {
        const auto overlay = ZelkW5FaBaoGuide::Instance;
        const std::string text = Tx(78045);
        // The character window must be closed at the start, or the balloon without a target would
        // never be tested.
        if (_bagUi->EquipOpen())
            _bagUi->ToggleEquip();
        co_await Frames(2);
        StartGuide(ZelkFaBaoGuide::KindAddress, 1);
        co_await Seconds(0.3);
        // Asked twice, with the character window closed and then open. Balloon::Other is read anew
        // each time, and only after the guide and the overlay say that the address is shown.
        const auto isShown = [&] {
            const Ref<Balloon> other = Balloon::Other;
            return _guide->AddressTip == Tip::Address1 && overlay->AddressShown() && other->Text() == text
                   && Judges::IsOnScreen(other->BoxRect());
        };
        Check(isShown() && Balloon::Other->IsFixed() && !_bagUi->EquipOpen(),
              "p12 13239 {3} + 1, karakter penceresi KAPALI → balon 78045 hemen, yuvanın yerinde (hedefsiz), ekranın içinde ("
                  + overlay->Last + ")");
        co_await Shot("p12d_pangu_rehber_yuva_kapali");
        // With the window open, the same balloon must let go of its fixed place and take the first
        // slot as its target. The text may not change on the way.
        _bagUi->ToggleEquip();
        co_await Seconds(0.7);
        const auto slots = UI::ZelkW5HebiUi::Instance;
        Check(slots && isShown() && !Balloon::Other->IsFixed() && Balloon::Other->Target() == slots->SlotRect(0)
                  && Balloon::Other->Direction() == Balloon::Dir::LeftDown,
              Format("p12 karakter penceresi açıldı → balon 78045 ilk 法宝 yuvasında (ok altta), ekranın içinde — «{0}», hedef "
                     "{1} ({2})",
                     Balloon::Other ? Balloon::Other->Text() : "", Target(Balloon::Other), overlay->Last));
        co_await Shot("p12d_pangu_rehber_yuva");
        // Closing the window ends the guide, although the guide could be started while it was
        // closed: what counts is the change from open to hidden.
        _bagUi->ToggleEquip();
        co_await Seconds(0.3);
        Check(_guide->AddressTip == Tip::None && !Balloon::Other->IsShown(), "p12 karakter penceresi gizlendi → balon kapandı");
    }
};

const TezgahStep::Entry<CimeliaGuide> cimeliaGuide(WorldStep::First + 9, "pangurehberi");

}

}
