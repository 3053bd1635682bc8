/*
 * Shows the guide's balloons for the furnace and for the two slots of the character window.
 * ZelkFaBaoGuide decides which tip is due; this class tells it what is on screen and whether a
 * balloon was closed, then makes the balloons agree. Window tips use Balloon::Current and address
 * tips Balloon::Other, both shared with other guides, so each step asks whose balloon is up. Tick
 * must keep its order: notice losses, report what is drawn, then show or withdraw. The records
 * _tip and _address carry the last state into the next tick.
 */
#include "UI/Forge/ZelkW5FaBaoGuide.h"

#include "Base/Format.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Items/ZelkInventory.h"
#include "UI/Forge/ZelkW5CimeliaUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkW5HebiUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Items::ZelkFaBaoGuide;
using Balloon = ZelkW5GuideBalloon;
using Tip = ZelkW5FaBaoGuide::Tip;

namespace {

const Engine::StartHook faBaoGuideHook("ZelkW5FaBaoGuide", Engine::Wave::AfterFirstScene, ZelkW5FaBaoGuide::Boot);

/// The number of what a balloon shows; none while it is hidden.
std::optional<int32_t> DataOf(const Ref<Balloon>& balloon)
{
    return balloon && balloon->IsShown() ? std::optional(balloon->Data()) : std::nullopt;
}

// None is ruled out first, so that a balloon carrying the same number as None is not taken for one
// of ours.
bool Shows(const Ref<Balloon>& balloon, Tip tip) { return tip != Tip::None && DataOf(balloon) == int32_t(tip); }

bool ForeignTipShown()
{
    const auto data = DataOf(Balloon::Current);
    return data && !ZelkW5FaBaoGuide::IsWindowTip(*data);
}

/// `target` is unset for a balloon that only stands in its place.
Balloon::Step StepOf(Tip tip, const Ref<Box>& target, Balloon::Dir dir, Balloon::Hint hint)
{
    Balloon::Step step;
    step.text = ZelkW5FaBaoGuide::TextOf(tip);
    step.dir = dir;
    step.hint = ZelkW5FaBaoGuide::PlainForTest ? Balloon::Hint::None : hint;
    step.data = int32_t(tip);
    // Pulse and effect need a real target. A balloon that merely stands in its place gets neither.
    step.pulse = bool(target);
    if (target && ZelkW5FaBaoGuide::EffectOf(tip) != 0 && !ZelkW5FaBaoGuide::PlainForTest)
        step.fx = Balloon::TipFx::Fitted(ZelkW5FaBaoGuide::EffectOf(tip), target, 0, 12, 8);
    return step;
}

}

void ZelkW5FaBaoGuide::Boot()
{
    // A second call does nothing, and the node survives scene loads, so one guide serves the whole
    // run.
    if (Instance)
        return;
    const Ref<Node> node = Node::Create("W5PanguRehber");
    node->SurviveSceneLoads();
    Instance = node->Add<ZelkW5FaBaoGuide>();
}

ZelkFaBaoGuide* ZelkW5FaBaoGuide::Model()
{
    // The pointer leads into the inventory, so it is fetched on every tick and not kept. Without
    // an override and an inventory it is null.
    return ModelOverride ? ModelOverride : Items::ZelkInventory::Instance ? &Items::ZelkInventory::Instance->FaBao : nullptr;
}

std::string ZelkW5FaBaoGuide::TextOf(Tip tip) { return ZelkW5Wording::Text(ZelkFaBaoGuide::TextId(tip)).Shown(); }
bool ZelkW5FaBaoGuide::TipShown() const { return Model() && Shows(Balloon::Current, Model()->Tip); }
bool ZelkW5FaBaoGuide::AddressShown() const { return Model() && Shows(Balloon::Other, Model()->AddressTip); }

bool ZelkW5FaBaoGuide::CharacterOpen()
{
    if (CharacterOpenOverride)
        return CharacterOpenOverride();
    const Ref<ZelkGameUi> ui = ZelkW5Windows::Instance ? ZelkW5Windows::Instance->Ui : nullptr;
    return ui && ui->Items && ui->Items->EquipOpen();
}

Ref<Box> ZelkW5FaBaoGuide::TargetOf(Tip tip, const Ref<ZelkW5CimeliaUi>& window, const Ref<ZelkW5HebiUi>& panel)
{
    // Address tips look at the character panel alone. The comparison gives the slot: false is 0
    // for Address1, true is 1 for Address2.
    if (tip == Tip::Address1 || tip == Tip::Address2)
        return panel ? panel->SlotRect(tip == Tip::Address2) : nullptr;
    // Without a window the switch runs on None and falls to the default, so the cases may use the
    // window unchecked.
    switch (window ? tip : Tip::None) {
    case Tip::Main: return window->ComposeSlotRect(0);
    case Tip::Second: return window->ComposeSlotRect(1);
    case Tip::Begin: return window->ComposeOkButton->Rect();
    case Tip::GetBack: return window->ComposePutBackButton->Rect();
    case Tip::Close: return window->CloseRect;
    case Tip::WakePutBack: return window->PutBackButton->Rect();
    default: return {};
    }
}

void ZelkW5FaBaoGuide::Update()
{
    Tick();
    Engine::Rest();
}

void ZelkW5FaBaoGuide::Tick()
{
    ZelkFaBaoGuide* const model = Model();
    if (!model) {
        // With no model there is nobody to tell of a closed balloon, so the records are dropped
        // and cannot be mistaken for a loss later.
        _tip = _address = {};
        return;
    }
    NoticeLost(*model);
    WatchFurnace(*model);

    const bool charOpen = CharacterOpen();
    // The slots are reported while the window is open. Its closing is reported once, on the first
    // tick that finds it closed, and ends the address tip.
    if (charOpen)
        model->CharDrawn(bool(ZelkW5HebiUi::ItemAt(0)), bool(ZelkW5HebiUi::ItemAt(1)));
    else if (_charWasOpen)
        model->AddressClosed();
    _charWasOpen = charOpen;

    // The tips come last, so that what the model decided from the reports above is shown in the
    // same tick.
    SyncWindowTip(*model);
    SyncAddressTip(*model, charOpen);
}

// A balloon that went while its target stayed was closed by the player; one that went with its target comes back with it.
void ZelkW5FaBaoGuide::NoticeLost(ZelkFaBaoGuide& model)
{
    if (_tip.What != Tip::None && !Shows(Balloon::Current, _tip.What)) {
        // The player closed it if no other balloon took its place, the model still wants this tip
        // and the target is on screen. In other cases only the record goes, and SyncWindowTip can
        // show the tip again.
        if (!DataOf(Balloon::Current) && model.Tip == _tip.What && IsShown(_tip.Target)) {
            if (_tip.What == Tip::Main)
                model.UpdateStep = 0;    // else it would be back at once
            model.TipClosed();
        }
        _tip = {};
    }
    if (_address.What != Tip::None && !Shows(Balloon::Other, _address.What)) {
        // Here a foreign balloon in its place also counts as closed. A balloon fixed in place has
        // no target to vanish with, so its loss is the player's doing. If the target itself is
        // hidden, the tip stays due.
        if (model.AddressTip == _address.What && (DataOf(Balloon::Other) || _address.InPlace || IsShown(_address.Target)))
            model.AddressClosed();
        _address = {};
    }
}

// Tells the model what the open furnace shows; a hidden one reports nothing. The slots go first
// and HatchDrawn follows, so the model knows them all by then. MainDrawn closes the report on
// either page.
void ZelkW5FaBaoGuide::WatchFurnace(ZelkFaBaoGuide& model)
{
    using JiLian::ZelkJiLian;
    const Ref<ZelkW5CimeliaUi>& window = ZelkW5CimeliaUi::Instance;
    if (!window || !window->Shown())
        return;
    const ZelkJiLian* const module = window->JiLian();
    if (window->Tab == ZelkW5CimeliaUi::Page::Wake) {
        for (int32_t x = 0; module && x < ZelkFaBaoGuide::HatchSlots; x++)
            model.HatchSlotDrawn(x, ZelkJiLian::IsAwakened(module->Items.At(ZelkJiLian::Panel, x, 0)));
        model.HatchDrawn();
    } else if (module && window->Tab == ZelkW5CimeliaUi::Page::Compose) {
        model.ComposeDrawn(bool(module->ComposeMain()), bool(module->ComposeAss()), ForeignTipShown());
    }
    model.MainDrawn();
}

void ZelkW5FaBaoGuide::SyncWindowTip(ZelkFaBaoGuide& model)
{
    // Stored on every call, even when no tip is due, so a request counts as new for a single tick.
    const bool askedAnew = std::exchange(_seenShows, model.Shows) != model.Shows;
    const Tip tip = model.Tip;
    if (tip == Tip::None) {
        // Current may belong to another guide; it is hidden only if it carries one of the window
        // tips.
        if (IsWindowTip(DataOf(Balloon::Current).value_or(0)))
            Balloon::Hide();
        _tip = {};
        return;
    }
    const Ref<Box> target = TargetOf(tip, ZelkW5CimeliaUi::Instance, {});
    if (!Shows(Balloon::Current, tip)) {
        if (ForeignTipShown() && !askedAnew)
            return model.TipClosed();    // a fresh request takes the balloon, an old one yields
        if (!IsShown(target))
            return;
        Balloon::Show(target, StepOf(tip, target, Balloon::Dir::Up, Balloon::Hint::LeftClick));
        // Show may not have put the balloon up. Without this second look a balloon that was not
        // there would be recorded and then taken for closed by the player.
        if (!Shows(Balloon::Current, tip))
            return;
        Last = Base::Format("{0} → {1}", ZelkFaBaoGuide::Name(tip), target->MyNode().Name);
    }
    _tip = {tip, target};
}

void ZelkW5FaBaoGuide::SyncAddressTip(ZelkFaBaoGuide& model, bool charOpen)
{
    const bool askedAnew = std::exchange(_seenAddressShows, model.AddressShows) != model.AddressShows;
    const bool own = Shows(Balloon::Other, Tip::Address1) || Shows(Balloon::Other, Tip::Address2);
    const auto foreign = own ? std::nullopt : DataOf(Balloon::Other);
    // True on the tick in which a foreign balloon appears or changes its number. One that was
    // already there does not end our tip.
    const bool foreignIsNew = std::exchange(_otherForeign, foreign) != foreign && foreign;
    // Hides the balloon only if it is ours, and forgets the record so that NoticeLost does not
    // report the withdrawal as a closing.
    const auto withdraw = [&] {
        if (own)
            Balloon::HideOther();
        _address = {};
    };

    const Tip tip = model.AddressTip;
    // A new foreign balloon ends an older request, while a request made in this very tick goes
    // ahead.
    if (tip != Tip::None && foreignIsNew && !askedAnew)
        return model.AddressClosed();
    if (tip == Tip::None || !AddressVisible(charOpen))
        return withdraw();
    const Ref<Box> target = TargetOf(tip, {}, ZelkW5HebiUi::Instance);
    if (!target)
        return;

    // With the character window closed or the slot hidden, the balloon stands fixed where the slot
    // would be.
    const bool inPlace = !charOpen || !IsShown(target);
    // Shown anew also when the slot appears or vanishes: a fixed balloon has to become an attached
    // one, and the reverse.
    if (!Shows(Balloon::Other, tip) || Balloon::Other->IsFixed() != inPlace) {
        const Balloon::Step step = StepOf(tip, inPlace ? nullptr : target, Balloon::Dir::LeftDown, Balloon::Hint::None);
        if (!inPlace)
            Balloon::ShowOther(target, step);
        else if (!ShowAddressWhenClosed)
            return withdraw();
        else if (const Ref<Canvas> canvas = target->MyNode().FindAbove<Canvas>())
            Balloon::ShowOtherAt(canvas, Balloon::RectIn(*target, canvas->Box()), step);
        if (!Shows(Balloon::Other, tip))
            return;
        // Our balloon has replaced the foreign one. If number 12 stood there before and comes
        // back, it must count as new again.
        _otherForeign.reset();
        Last = Base::Format("{0} → {1}{2}", ZelkFaBaoGuide::Name(tip), target->MyNode().Name,
                            inPlace ? " (pencere gizli: yerinde)" : "");
    }
    // The target is left out for a fixed balloon; NoticeLost then goes by InPlace instead of its
    // visibility.
    _address = {tip, inPlace ? nullptr : target, inPlace};
}

}
