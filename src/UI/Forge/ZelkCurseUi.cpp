/*
 * Runs the window in which a curse is lifted from an item. Items reach the module through
 * HandleUse; OkClicked then either calls Undo directly or puts up the question, and ConfirmOk
 * calls it after a yes. The module answers through the events subscribed to in the constructor,
 * where Done leads to OnDone and a panel change only marks the window for redrawing. The module
 * can be absent, so the methods that work with it test Mod() first.
 */
#include "UI/Forge/ZelkCurseUi.h"

#include "Engine/Core/Time.h"
#include "Features/Running.h"
#include "Game/Notices/ZelkNotice.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5UiHoxWiring.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Audio::ZelkAudio;
using Curse::ZelkCurse;
using ZelkPanelWindowKit::Fmt;

namespace {

constexpr int32_t DoneEffect = 80977;

// The claim exists from program start, before any window is built, hence the test of Instance in
// both functions.
const ZelkItemClaim curseClaim(
    ZelkItemClaim::Curse, [](ZelkItemCell& cell) { return ZelkCurseUi::Instance && ZelkCurseUi::Instance->HandleUse(cell); },
    [](ZelkItemCell& cell) { return ZelkCurseUi::Instance && ZelkCurseUi::Instance->Takes(cell); });

}

ZelkCurse* ZelkCurseUi::Mod() { return Systems::Running<ZelkCurse>(); }

ZelkCurseUi::ZelkCurseUi()
    : _module(Mod, [this](ZelkCurse& curse) {
          return AllOf(curse.Done.Subscribe([this](const Curse::ZelkCurseResult& result) { OnDone(result); }),
                       curse.PanelChanged.Subscribe([this] { Dirty(); }), curse.Opened.Subscribe([this] { ShowWindow(); }),
                       curse.Roll.Subscribe(Say), curse.MessageBox.Subscribe(Say));
      })
{}

const UiPart legacyCursePart =
    OnCanvas<ZelkCurseUi>(440, [](ZelkGameUi& ui) { ui.Curse = ZelkCurseUi::Build(ui.canvas, ui.client, ui.Items); });

Ref<ZelkCurseUi> ZelkCurseUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag)
{
    const Ref<ZelkCurseUi> ui = Instance = Hold<ZelkCurseUi>("JieChuZuZhou", canvas, client);
    ui->_bag = bag;
    ui->BuildWindow();
    // The question and the window are registered apart, so that Esc can take down the question
    // alone and leave the window open.
    ZelkW5Esc::Register(
        ui, ZelkW5Esc::Modal, [ui] { return ui->ConfirmOpen(); },
        [ui] {
            ui->HideConfirm();
            return true;
        });
    ZelkW5Esc::Register(
        ui, ZelkW5Esc::Window, [ui] { return ui->Open(); },
        [ui] {
            ui->CloseWindow();
            return true;
        },
        [ui] { return ui->_openedAt; });
    return ui;
}

void ZelkCurseUi::Update()
{
    Hook();
    ZelkSlotWindow::Update();
}

void ZelkCurseUi::Destroyed()
{
    _module.Leave();
    // The Esc entries hold functions that use this window, so they have to go when it does.
    ZelkW5Esc::Unregister(this);
}

void ZelkCurseUi::ShowWindow()
{
    // A window that opens again must not show a question left over from last time, which would be
    // about old contents.
    HideConfirm();
    ZelkSlotWindow::ShowWindow();
    _openedAt = Engine::Time::Unscaled();
}

void ZelkCurseUi::Redraw()
{
    if (!Mod())
        return;
    ZelkSlotWindow::Redraw();
    _tip->SetText(Fmt(ZelkCurse::TipText()));
    const ItemPtr item = Mod()->Equip();
    // Without an item the line is cleared. An item without a curse line shows just its name.
    _info->SetText(item ? Markup("{0}  {1}").With(item->Name(), ZelkCurse::TooltipLine(item).value_or(Markup())) : Markup());
}

// Without both the item and the water a click does nothing. An item of curse level 0 skips the
// question, and the module's answer is told at once.
void ZelkCurseUi::OkClicked()
{
    ZelkCurse* const curse = Mod();
    if (!curse || !curse->Equip() || !curse->Water())
        return;
    if (ZelkCurse::LevelOf(curse->Equip()) == 0) {
        ZelkNotice::Tell("lanet", curse->Undo());    // there is no curse
        return;
    }
    // Keeps what lies in the panel at the moment of asking, for ConfirmOk to compare with.
    _askedAbout = Ztl::ContentsOf(curse->Items, ZelkCurse::Panel);
    _question->SetText(Fmt(ZelkCurse::ConfirmText()));
    _confirm->SetActive(true);
    _confirm->MyNode().SetLastSibling();
}

void ZelkCurseUi::HideConfirm()
{
    _askedAbout.reset();
    _confirm->SetActive(false);
}

void ZelkCurseUi::ConfirmOk()
{
    ZelkCurse* const curse = Mod();
    // Copied before HideConfirm, which resets _askedAbout; read afterwards it would be empty and
    // the comparison below would never take place.
    const auto asked = _askedAbout;
    HideConfirm();
    if (!curse)
        return;
    // The bag can be used while the question is up: about other items it is asked anew.
    if (asked && curse->Equip() && curse->Water() && *asked != Ztl::ContentsOf(curse->Items, ZelkCurse::Panel))
        return OkClicked();
    // Also reached when the item or the water was taken out meanwhile: with item A swapped for B
    // the question comes again, with A simply gone Undo is called and its answer told.
    ZelkNotice::Tell("lanet", curse->Undo());
}

void ZelkCurseUi::TakeBack()
{
    if (Mod())
        ZelkNotice::Tell("lanet", Mod()->ReturnToBag());
}

bool ZelkCurseUi::HandleUse(const ZelkItemCell& cell)
{
    // False is returned only for a cell that Takes refuses. An accepted one counts as handled even
    // if it is empty or there is no module to put the item into.
    if (!Takes(cell))
        return false;
    const ItemPtr item = cell.Item();
    if (item && Mod())
        ZelkNotice::Tell("lanet", Mod()->AutoPut(item));
    Dirty();
    return true;
}

void ZelkCurseUi::OnDone(const Curse::ZelkCurseResult& result)
{
    LastResult = result.ToString();
    // The sound is noted even when there is no audio to play it. The effect over the window
    // belongs to success only, while the redraw follows either way.
    LastSound = result.ClientSeesError() ? ZelkAudio::UiRefineFail : ZelkAudio::UiRefineOk;
    if (!result.ClientSeesError())
        ZelkW5UiHoxWiring::Result(DoneEffect, Win, _effect);
    if (const auto& audio = ZelkAudio::Instance)
        audio->PlayUi(LastSound);
    Dirty();
}

}
