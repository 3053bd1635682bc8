/*
 * Plays through the first-use guide of the forge in its five kinds and checks which control the
 * balloon points at, what it says and when it has to go away. StartGuide feeds the command that
 * begins a guide, MoveOn and PressGuided play the player's part, and Says or Tells judge the
 * balloon after some redraws. FirstGuides runs the five in turn. They share one guide, the current
 * balloon and the forge window, so each expects the window open and has to leave it open for the
 * next.
 */
#include "SelfTests/Forge/ZelkW5ZtlTest.h"
#include "Engine/Ui/Button.h"
#include "Features/Forge/ZelkFirstGuide.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/ScriptMessages.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Windows/ZelkW5VurguCheck.h"
#include "UI/Forge/ZelkW5FirstOpGuide.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Items::ItemPtr;
using Items::ZelkPanels::Bag;
using UI::ZelkW5FirstOpGuide;
using UI::ZelkW5GuideBalloon;
using Ztl::ZelkFirstGuide;
using Ztl::ZelkGuideKind;
namespace Pages = Ztl::ZelkZtlPages;

namespace {

constexpr uint32_t GuideStone = 424816, Material = 424701, Product = 424702;
// Seconds to wait after the forge is opened or closed, before its state is checked.
constexpr float Settling = 0.6f;

ZelkFirstGuide& Guide() { return *Systems::ZelkSystems::Instance->FirstGuide(); }
UI::ZelkW5BagWin& BagWin() { return *UI::ZelkW5Windows::Instance->Find<UI::ZelkW5BagWin>(); }
std::string Told() { return ZelkW5FirstOpGuide::Last; }
// Stricter than "no balloon on screen": a balloon that only waits for its target is still pending
// and could come back.
bool IsQuiet() { return !ZelkW5FirstOpGuide::Shown() && !ZelkW5FirstOpGuide::Instance->Pending(); }

// Effect ids of the frames: the first is expected around a bag cell, the second around the «Tek»
// button.
constexpr int32_t SquareFrame = 80304, WideFrame = 80308;

/// What the balloons say.
namespace StepText {
constexpr uint32_t Click = 18083, Identify = 73746, Decompose = 67064, TakeBack = 66983, CloseForge = 25501;
constexpr uint32_t ComposeFrom = 67072, Compose = 67074, ComposeBack = 67075;
constexpr uint32_t EmbedInto = 4498, EmbedStone = 67069, Embed = 67070, EmbedHigher = 81150, EmbedBack = 67071;
}

/// The balloon says that, of that control.
bool Tells(const Engine::Ref<ZelkW5GuideBalloon>& balloon, const Engine::Ref<Engine::Ui::Box>& target, uint32_t text)
{
    // Both texts are compared as they are shown, with markup resolved, so only the visible words
    // count. A missing target gives false, so a control that wasn't found fails the check.
    return balloon && balloon->IsShown() && target && balloon->Target() == target
           && Engine::Ui::Markup::Trusted(balloon->Text()).Shown() == Game::ZelkTexts::Format(Game::ZelkTexts::Get(text)).Shown();
}
bool Says(int32_t data, const Engine::Ref<Engine::Ui::Box>& target, uint32_t text)
{
    // Tells goes first because it also makes sure there is a current balloon before its data is
    // read. Four steps of SealGuide share text 18083, so the text alone wouldn't tell which step
    // is reached.
    return Tells(ZelkW5GuideBalloon::Current, target, text) && ZelkW5GuideBalloon::Current->Data() == data;
}
bool HasFrame(int32_t effect)
{
    // Reads the current balloon without a check, so it belongs behind Says in the same condition,
    // where && stops early if there is none.
    const auto shown = ZelkW5GuideBalloon::Current->Effect();
    return shown && shown->EffectId == effect;
}

}

Engine::Ref<Engine::Ui::Box> ZelkW5ZtlTest::BagSlot(int32_t x) const
{
    // Cell x of the bag's first row, looked up at each call, so no slot is kept from before a
    // redraw.
    return BagWin().SlotOf(client->ui->Items->FindCell(Bag, x, 0));
}

Routine ZelkW5ZtlTest::Refreshed(int32_t frames)
{
    // Bag and forge are both redrawn before each frame, so that things just laid or taken are on
    // screen when the caller checks. With 0 frames nothing is redrawn or awaited.
    while (frames-- > 0) {
        client->ui->Items->Redraw();
        _ui->Redraw();
        co_await Frames(1);
    }
}

Routine ZelkW5ZtlTest::StartGuide(ZelkGuideKind kind, std::vector<uint32_t> items)
{
    constexpr int32_t placing = 6;
    // The item ids travel in the order given, so position matters: EmbedGuide passes 0 in second
    // place to keep its stone third. Feeding the command again starts over, which IdentifyGuide
    // relies on.
    Feed(Protocol::Game::FmiCmd::FMI_STOC_FIRST_DECOMPOSE, uint16_t(kind), Protocol::Game::NoPara, Protocol::Game::NoPara,
         Protocol::Game::ScriptMessages::U32s(items));
    co_await Refreshed(placing);
}

/// The frame of the balloon shown lies around what it speaks of.
Routine ZelkW5ZtlTest::Framed(std::string what, Engine::Ref<Engine::Ui::Box> target)
{
    // A copy, not a reference to Current, so that the same balloon is meant throughout even if
    // another becomes current during the wait.
    const auto balloon = ZelkW5GuideBalloon::Current;
    const bool isShown = balloon && balloon->IsShown() && target;
    Check(isShown && balloon->FitTarget() == target, what + ": balon onu çerçeveliyor");
    // The effect is only looked at for a balloon on screen; otherwise the failed check above is
    // the whole result.
    if (isShown)
        co_await ZelkW5VurguCheck::Check(this, what, balloon->Effect(), target, 0);
}

/// Puts things where the guide wants them.
Routine ZelkW5ZtlTest::MoveOn(ItemPtr from, int32_t panel, std::initializer_list<int32_t> cells, int32_t count)
{
    // Takes the whole stack away and lays new items of the same kind, count to a cell, so the
    // caller's pointer doesn't stand for what lies in the panel. ComposeGuide turns one stack of 9
    // into three cells of 3.
    const uint32_t kind = uint32_t(from->ExcelId);
    _items.Take(from->Erid);
    for (const int32_t cell : cells)
        Lay(kind, panel, cell, count);
    // Told once, after the last cell is filled, so the guide doesn't judge a half-filled panel.
    Guide().Advance();
    co_await Refreshed(3);
}

Routine ZelkW5ZtlTest::PressGuided(int32_t page, std::string_view name)
{
    // Presses the button directly, without the mouse. If the page has no such control, nothing is
    // pressed and only the redraws happen, so the caller's next check has to show whether the
    // guide moved.
    if (const auto control = _ui->GuideControl(page, name))
        control->MyNode().Find<Engine::Ui::Button>()->Press();
    co_await Refreshed(3);
}

/// Who uses a page of the forge for the first time is led through it, from the bag to the last button.
Routine ZelkW5ZtlTest::FirstGuides()
{
    Check(bool(ZelkW5FirstOpGuide::Instance), "13866: modül, W5 bağlayıcı, çanta");
    if (!ZelkW5FirstOpGuide::Instance)
        co_return;
    // Toggle would close a forge that is already open, hence the question first.
    if (!_ui->Open()) {
        _legacy->Toggle();
        co_await Engine::Seconds(Settling);
    }
    co_await SealGuide();
    co_await IdentifyGuide();
    co_await DecomposeGuide();
    co_await ComposeGuide();
    co_await EmbedGuide();
    // Leaves no balloon, open bag or test item behind for the tests that follow.
    ZelkW5GuideBalloon::Hide();
    client->ui->Items->HideBag();
    _items.TakeAll();
}

Routine ZelkW5ZtlTest::SealGuide()
{
    constexpr int32_t page = Pages::Compound;
    const auto& bag = client->ui->Items;
    // The cells matter: later checks look for the equipment in cell 0 and the stones in cell 1.
    const ItemPtr equipment = Lay(_equipment, Bag, 0), stones = Lay(GuideStone, Bag, 1, ZelkFirstGuide::StonesForGuide);
    co_await GoTo(1);
    co_await StartGuide(ZelkGuideKind::Compound, {_equipment, GuideStone});
    Check(bag->BagOpen() && Says(ZelkW5FirstOpGuide::DataRightClickEquip, BagSlot(0), StepText::Click) && HasFrame(SquareFrame)
              && ZelkW5GuideBalloon::Current->Direction() == ZelkW5GuideBalloon::Dir::Up,
          "13866 {2} → çanta açık, ekipman hücresinde 18083, ok ortada üstte (Up), 80304 — " + Told());
    // A reference this time: it follows Current from step to step, so the later checks see
    // whichever balloon is up by then. Without a balloon the rest can't be judged, and the routine
    // ends here.
    const auto& balloon = ZelkW5GuideBalloon::Current;
    if (!balloon || !balloon->IsShown())
        co_return;
    co_await Framed("13866 ekipman hücresi (80304)", BagSlot(0));
    const Engine::Rect target = Judges::ScreenRect(BagSlot(0)), shown = Judges::ScreenRect(balloon->BoxRect());
    // A box pushed in by the screen's edge can't be centred under its target. So one within half a
    // pixel of either side is excused; elsewhere the centres may differ by less than 2 pixels.
    const bool isAtEdge = shown.X <= 0.5f || shown.Right() >= float(width) - 0.5f;
    Check(Judges::AreClear(target, shown) && Judges::IsOnScreen(balloon->BoxRect())
              && (isAtEdge || std::abs(shown.Center().X - target.Center().X) < 2),
          Format("balon hedefin altında ortalı (ekran px: hedef x {0:0}, balon x {1:0}, balon üst {2:0} ≤ hedef alt {3:0})",
                 target.Center().X, shown.Center().X, shown.Top(), target.Y));
    co_await Shot("rehber_muhurleme_1_ekipman");

    // Clicks the stones, not the cell the balloon points at, since a click on another item must
    // hide it too. PutBack then returns what the cursor holds, so that the stones are in cell 1
    // for the next steps.
    co_await Hands::Click(bag->FindCell(Bag, 1, 0));
    Try(UI::ZelkCursorItem::PutBack());
    co_await Refreshed(3);
    Check(IsQuiet(), "çantada bir eşyaya tık → ekipman balonu gizlendi, geri gelmiyor — " + Told());
    // A hidden balloon doesn't end the guide: once the equipment lies in its panel, the next step
    // shows a balloon again.
    co_await MoveOn(equipment, ZelkFirstGuide::CompoundPanel, {0});
    Check(Says(ZelkW5FirstOpGuide::DataRightClickStone, BagSlot(1), StepText::Click) && !balloon->Effect(),
          "ekipman yuvada → taşın çanta hücresinde 18083, efekt yok — " + Told());
    co_await Shot("rehber_muhurleme_2_tas");
    // Closing the bag must hide the balloon, and opening it again must not bring it back, not even
    // as pending. That is why the second check asks IsQuiet and the first only Shown.
    bag->HideBag();
    co_await Refreshed(2);
    Check(!ZelkW5FirstOpGuide::Shown(), "çanta kapandı → taş balonu gizlendi");
    bag->ToggleBag();
    co_await Refreshed(3);
    Check(IsQuiet(), "çanta yeniden açıldı → balon geri gelmedi");
    co_await MoveOn(stones, ZelkFirstGuide::CompoundPanel, {1}, ZelkFirstGuide::StonesForGuide);
    Check(Says(ZelkW5FirstOpGuide::DataCompoundOk, _ui->GuideControl(page, "Tek"), StepText::Click) && HasFrame(WideFrame),
          "5 taş yuvada → «Tek» düğmesinde 18083, 80308 — " + Told());
    // The button's balloon must also keep clear of the bag window, which is still open beside the
    // forge.
    Check(Judges::AreClear(Judges::ScreenRect(balloon->BoxRect()), Judges::ScreenRect(BagWin().Win->Rect())),
          "«Tek» balonu çanta penceresini örtmüyor — QA P3-11");
    co_await Framed("13866 «Tek»", _ui->GuideControl(page, "Tek"));
    co_await Shot("rehber_muhurleme_3_tek");
    co_await PressGuided(page, "Tek");
    Check(Says(ZelkW5FirstOpGuide::DataCompoundGetBack, _ui->GuideControl(page, "Geri"), StepText::Click),
          "«Tek» tıklandı → OkClicked → «Geri» düğmesinde 18083 — " + Told());
    co_await Framed("13866 幻化 «Geri»", _ui->GuideControl(page, "Geri"));
    co_await Shot("rehber_muhurleme_4_geri");
    co_await PressGuided(page, "Geri");
    // Step 0 together with no balloon, shown or pending, is how the end of this guide is
    // recognised.
    Check(IsQuiet() && Guide().Step == 0, "«Geri» tıklandı → BackClicked → balon yok, rehber bitti — " + Told());
    _items.TakeAll();
}

/// What hides a balloon, and what doesn't.
Routine ZelkW5ZtlTest::IdentifyGuide()
{
    constexpr int32_t page = Pages::Checkup;
    const std::vector<uint32_t> items{_equipment};
    const auto pointsAtBag = [this] { return Says(ZelkW5FirstOpGuide::DataRightClickEquip, BagSlot(0), StepText::Click); };
    const auto toggle = [this]() -> Routine {
        _legacy->Toggle();
        co_await Engine::Seconds(Settling);
    };
    // Not const, because the equipment is taken and laid again further down, and MoveOn needs the
    // latest one.
    ItemPtr equipment = Lay(_equipment, Bag, 0);
    co_await GoTo(0);
    co_await StartGuide(ZelkGuideKind::CheckUp, items);
    const bool shown = pointsAtBag();
    // Looks for the close button below the balloon's own box, and only if the balloon is right.
    // Otherwise close stays null and the check fails without a press.
    const auto close = shown ? ZelkW5GuideBalloon::Current->BoxRect()->MyNode().FindBelow<Engine::Ui::Button>(true) : nullptr;
    if (close)
        close->Press();
    co_await Refreshed(4);
    Check(close && IsQuiet(), "× → balon kapandı, kendiliğinden geri gelmedi — " + Told());

    co_await StartGuide(ZelkGuideKind::CheckUp, items);
    Check(pointsAtBag() && BagWin().Tabs->Selected == 0, "13866 {6} yeniden → balon, çanta sekmesi 0");
    BagWin().Tabs->Select(1);
    co_await Refreshed(3);
    Check(!ZelkW5FirstOpGuide::Shown(), "çanta sekmesi değişti → ekipman balonu gizlendi");
    // Started while tab 1 is selected. The guide may either switch back to tab 0 itself or hold
    // its balloon back; both count as right, but a balloon over the wrong tab doesn't.
    co_await StartGuide(ZelkGuideKind::CheckUp, items);
    const bool waits = BagWin().Tabs->Selected == 0 || !ZelkW5FirstOpGuide::Shown();
    BagWin().Tabs->Select(0);
    co_await Refreshed(3);
    Check(waits && pointsAtBag(), "eşyanın sekmesi kapalı → balon bekler, açılınca gösterir — " + Told());

    // The same cell number in a panel the bag window doesn't show. The tip must name panel 25
    // while no balloon appears, or it would point at whatever lies in cell 0 of the visible bag.
    constexpr int32_t secondBag = 25;
    _items.Take(equipment->Erid);
    equipment = Lay(_equipment, secondBag, 0);
    co_await StartGuide(ZelkGuideKind::CheckUp, items);
    Check(!ZelkW5FirstOpGuide::Shown() && Guide().Tip && Guide().Tip->Panel == secondBag,
          "eşya pencerenin göstermediği 25. panelde → balon başka bir eşyayı göstermiyor, bekliyor — " + Told());
    _items.Take(equipment->Erid);
    equipment = Lay(_equipment, Bag, 0);

    co_await StartGuide(ZelkGuideKind::CheckUp, items);
    co_await GoTo(5);
    // Noted just before the press, so that the comparison shows this press alone. The button
    // belongs to the page that ComposeGuide uses and must not move a guide of another kind.
    const int32_t step = Guide().Step;
    co_await PressGuided(Pages::Crystal, "Birleştir");
    Check(Guide().Kind == ZelkGuideKind::CheckUp && Guide().Step == step,
          Format("鉴定 adım {0}: «Birleştir» tıklaması rehberi ilerletmedi (adım {1}) — QA 2 P3-1", step, Guide().Step));
    co_await GoTo(0);
    co_await StartGuide(ZelkGuideKind::CheckUp, items);
    // Recorded before the forge closes, to show that there was a balloon to hide. It points into
    // the bag, yet it has to go along with the forge window.
    const bool inBag = pointsAtBag();
    co_await toggle();
    Check(inBag && !_ui->Open() && !ZelkW5FirstOpGuide::Shown(),
          "hücre balonu açıkken sandık kapandı → hücre balonu da gizlendi (QA P3-8)");
    co_await toggle();
    co_await GoTo(0);
    co_await StartGuide(ZelkGuideKind::CheckUp, items);
    co_await MoveOn(equipment, ZelkFirstGuide::CheckupPanel, {0});
    Check(Says(ZelkW5FirstOpGuide::DataCheckupOk, _ui->GuideControl(page, "Tanımla"), StepText::Identify),
          "eşya tanımlama yuvasında → «Tanımla» düğmesinde 73746 — " + Told());
    co_await Framed("13866 «Tanımla»", _ui->GuideControl(page, "Tanımla"));
    co_await Shot("rehber_tanimlama_tanimla");
    // Closes the forge in the middle of the guide: balloon and tip must go, while the step reached
    // is only reported in the message. The toggle after the check opens the forge again for
    // DecomposeGuide.
    co_await toggle();
    Check(!ZelkW5FirstOpGuide::Shown() && !Guide().Tip,
          Format("sandık kapandı → WindowClosed, balon yok (adım {0} kalır) — {1}", Guide().Step, Told()));
    co_await toggle();
    _items.TakeAll();
}

Routine ZelkW5ZtlTest::DecomposeGuide()
{
    constexpr int32_t page = Pages::Decompose;
    const ItemPtr equipment = Lay(_equipment, Bag, 0);
    co_await GoTo(3);
    co_await StartGuide(ZelkGuideKind::Decompose, {_equipment});
    Check(Says(ZelkW5FirstOpGuide::DataRightClickEquip, BagSlot(0), StepText::Click), "13866 {1} → ekipman hücresi — " + Told());
    co_await MoveOn(equipment, ZelkFirstGuide::DecomposePanel, {0});
    Check(Says(ZelkW5FirstOpGuide::DataDecomposeOk, _ui->GuideControl(page, "Ayır"), StepText::Decompose),
          "ayrıştırma yuvasında → «Ayır» düğmesinde 67064 — " + Told());
    co_await Framed("13866 «Ayır»", _ui->GuideControl(page, "Ayır"));
    co_await Shot("rehber_ayristirma_ayir");
    co_await PressGuided(page, "Ayır");
    Check(Says(ZelkW5FirstOpGuide::DataDecomposeGetBack, _ui->GuideControl(page, "Geri"), StepText::TakeBack),
          "«Ayır» → OkClicked → «Geri» 66983 — " + Told());
    co_await Framed("13866 分解 «Geri»", _ui->GuideControl(page, "Geri"));
    co_await PressGuided(page, "Geri");
    // This guide has one step more than the others with a «Geri» button: its last balloon points
    // at the close button of the forge window itself.
    const auto close = _ui->WindowRect()->MyNode().Find<UI::ZelkW5Window>()->CloseButton;
    Check(Says(ZelkW5FirstOpGuide::DataDecomposeClose, Engine::Ui::Box::Of(close->MyNode()), StepText::CloseForge),
          "«Geri» → BackClicked → pencere × düğmesinde 25501 — " + Told());
    co_await Shot("rehber_ayristirma_kapat");
    // A click through Hands, since closing the window is the step being tested. The forge is then
    // opened again, because ComposeGuide and EmbedGuide need it.
    co_await Hands::Click(close);
    co_await Engine::Seconds(Settling);
    Check(!_ui->Open() && !ZelkW5FirstOpGuide::Shown() && !Guide().Tip, "sandık kapandı → × balonu gitti, rehber bitti");
    _legacy->Toggle();
    co_await Engine::Seconds(Settling);
    _items.TakeAll();
}

Routine ZelkW5ZtlTest::ComposeGuide()
{
    constexpr int32_t page = Pages::Crystal, panel = ZelkFirstGuide::StoneComposePanel;
    // Nine in one stack, just enough for the three cells of three that MoveOn fills below.
    const ItemPtr materials = Lay(Material, Bag, 2, 9);
    co_await GoTo(5);
    co_await StartGuide(ZelkGuideKind::StoneCompose, {Material});
    Check(Tells(ZelkW5GuideBalloon::Current, BagSlot(2), StepText::ComposeFrom),
          "13866 {5} → malzeme hücresinde 67072 — " + Told());
    co_await MoveOn(materials, panel, {0, 1, 2}, 3);
    Check(Says(ZelkW5FirstOpGuide::DataStoneComposeOk, _ui->GuideControl(page, "Birleştir"), StepText::Compose),
          "3 malzeme → «Birleştir» 67074 — " + Told());
    co_await Framed("13866 «Birleştir»", _ui->GuideControl(page, "Birleştir"));
    co_await Shot("rehber_birlestir");
    co_await PressGuided(page, "Birleştir");
    // The test lays the product itself and tells the guide to advance, as the balloon on «Geri» is
    // expected only once the product is there.
    Lay(Product, panel, ZelkFirstGuide::StoneComposeProduct);
    Guide().Advance();
    co_await Refreshed(3);
    Check(Says(ZelkW5FirstOpGuide::DataStoneComposeGetBack, _ui->GuideControl(page, "Geri"), StepText::ComposeBack),
          "«Birleştir» → OkClicked, ürün → «Geri» 67075 — " + Told());
    co_await Framed("13866 玄晶 «Geri»", _ui->GuideControl(page, "Geri"));
    co_await PressGuided(page, "Geri");
    Check(IsQuiet() && !Guide().Tip, "«Geri» → BackClicked → bitti");
    _items.TakeAll();
}

Routine ZelkW5ZtlTest::EmbedGuide()
{
    constexpr int32_t page = Pages::Card, panel = ZelkFirstGuide::EmbedPanel;
    const ItemPtr equipment = Lay(_equipment, Bag, 0), stone = Lay(GuideStone, Bag, 3);
    co_await GoTo(4);
    co_await StartGuide(ZelkGuideKind::Embed, {_equipment, 0, GuideStone});
    // Refers to the second balloon, which points at the forge's equipment cell. It must be gone
    // once the equipment lies there, and either no balloon or a hidden one counts as gone.
    const auto& other = ZelkW5GuideBalloon::Other;
    Check(other && Tells(other, _ui->GuideControl(page, "Ekipman"), StepText::EmbedInto)
              && other->Data() == ZelkW5FirstOpGuide::DataEmbedMain,
          "13866 {4} → «Ekipman» hücresinde 4498, ikinci balon (QA 2 P3-3) — " + Told());
    co_await Shot("rehber_kakma_ekipman");
    co_await MoveOn(equipment, panel, {0});
    Check(!other || !other->IsShown(), "ekipman yuvada → 4498 ikinci balonu gitti");
    Check(Tells(ZelkW5GuideBalloon::Current, BagSlot(3), StepText::EmbedStone),
          "ekipman yuvada → 灵石 hücresinde 67069 — " + Told());
    co_await MoveOn(stone, panel, {1});
    Check(Says(ZelkW5FirstOpGuide::DataEmbedOk, _ui->GuideControl(page, "DelikIslem1"), StepText::Embed),
          "灵石 yuvada → «DelikIslem1» 67070 — " + Told());
    co_await Framed("13866 «DelikIslem1»", _ui->GuideControl(page, "DelikIslem1"));
    // Raises the confirmation event directly, with the card's action and the number 1, in place of
    // pressing through a confirm box.
    UI::ZelkW5ZtlUi::CardConfirmed.Raise("kakma", 1);
    co_await Refreshed(3);
    const auto upgrade = _ui->GuideControl(page, "DelikYukselt1");
    // The upgrade button may be missing or inactive. If it is there and active, the balloon must
    // point at it; if not, the guide must still be pending. The && binds before the ?:, so both
    // conditions choose the branch.
    Check(upgrade && upgrade->MyNode().Active() ? Says(ZelkW5FirstOpGuide::DataEmbedLevelUp, upgrade, StepText::EmbedHigher)
                                                : ZelkW5FirstOpGuide::Instance->Pending(),
          "kakma onayı → EmbedConfirmed, adım 4: «Yükselt» — " + Told());
    // Raised whichever branch was taken above, so the guide goes on to «Geri» even if the upgrade
    // button never showed.
    UI::ZelkW5ZtlUi::CardConfirmed.Raise("yukselt", 1);
    co_await Refreshed(3);
    Check(Says(ZelkW5FirstOpGuide::DataEmbedGetBack, _ui->GuideControl(page, "Geri"), StepText::EmbedBack),
          "yükseltme onayı → LevelUpConfirmed → «Geri» 67071 — " + Told());
    co_await Framed("13866 镶嵌 «Geri»", _ui->GuideControl(page, "Geri"));
    co_await PressGuided(page, "Geri");
    Check(IsQuiet() && !Guide().Tip, "«Geri» → BackClicked → bitti");
    _items.TakeAll();
}

}
