/*
 * Runs the two windows between the player and the ZelkImpart module, which decides what may be
 * opened, put in and sent. The module's events open a pane, redraw it or report a result; clicks
 * on cells and buttons go the other way as calls on the module. The module is fetched anew for
 * each use because it may not be running. P() maps a panel number to its pane, and any number
 * other than the inherit panel's gives the impart pane.
 */
#include "UI/Items/ZelkW5ImpartUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkImpart.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "Presentation/Fx/ZelkFx.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5UiHoxWiring.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Items::ZelkImpart;

namespace {

constexpr const char* ImpartLog = "aktarim";

ZelkImpart* Impart() { return Systems::Running<ZelkImpart>(); }

const UiPart impartPart = OnOwnRoot<ZelkW5ImpartUi>("W5Aktarim");
// The first function acts on a used cell, the second only says whether a pane would take it and
// drops the own flag.
const ZelkItemClaim impartClaim(
    ZelkItemClaim::Impart,
    [](ZelkItemCell& cell) { return ZelkW5ImpartUi::Instance && ZelkW5ImpartUi::Instance->HandleUse(cell); },
    [](ZelkItemCell& cell) {
        bool own = false;
        return ZelkW5ImpartUi::Instance && ZelkW5ImpartUi::Instance->Takes(cell, own);
    });

}

ZelkW5ImpartUi::ZelkW5ImpartUi()
    : _m(Impart, [this](ZelkImpart& impart) {
          return AllOf(impart.WindowRequested.Subscribe([this](int32_t panel) { Show(panel); }),
                       impart.Result.Subscribe([this](int32_t panel, int32_t, bool ok) { OnResult(panel, ok); }),
                       impart.Items.PanelChanged.Subscribe([this](int32_t panel) {
                           // P() falls back to the impart pane for unknown numbers, so without
                           // this test a change in any other panel would redraw it.
                           if (P(panel).panel == panel)
                               RefreshData(P(panel));
                       }));
      })
{}

bool ZelkW5ImpartUi::Ready(const ZelkGameUi& ui) { return bool(ui.Items); }

void ZelkW5ImpartUi::Update()
{
    _m.Now();
    // The panes survive a scene change but no other phase. They are hidden directly here, without
    // the call to Closed() that Hide(Pane&) makes.
    if (Ui->client->Phase != Net::NetPhase::InWorld && Ui->client->Phase != Net::NetPhase::LoadingScene) {
        _imp.Hide();
        _inh.Hide();
    }
    Engine::Rest();
}

void ZelkW5ImpartUi::Destroyed()
{
    Hide(_imp);
    Hide(_inh);
}

ZelkW5ImpartUi::Pane* ZelkW5ImpartUi::TopPage()
{
    // On equal times the impart pane wins. Opened at 12.0 and 15.5, the inherit pane is on top.
    return _imp.Open() && (!_inh.Open() || _imp.openedAt >= _inh.openedAt) ? &_imp : _inh.Open() ? &_inh : nullptr;
}

void ZelkW5ImpartUi::Show(int32_t panel)
{
    // The module may refuse, and then no window appears.
    if (!Impart() || !Impart()->Opening(panel))
        return;
    P(panel).Show(Ui);
    // Has to follow Show, as RefreshData does nothing for a closed pane.
    RefreshData(P(panel));
}

void ZelkW5ImpartUi::Hide(Pane& pane)
{
    // The module is told only when the pane reports that it really was hidden, so repeated calls
    // are harmless to it.
    if (pane.Hide() && Impart())
        Impart()->Closed(pane.panel);
}

/// The cost follows the cells, whether an item came by a click or was dragged there.
void ZelkW5ImpartUi::RefreshData(Pane& pane)
{
    if (!pane.Open())
        return;
    pane.Refresh();
    if (&pane == &_imp && Impart())
        SetCost(Impart()->CostLabel(true));
}

void ZelkW5ImpartUi::Click(int32_t panel, std::string_view name)
{
    if (name == "ok")
        ClickOk(P(panel));
    else if (name == "bag" && Impart())
        Impart()->ToBag(P(panel).panel);
    else if (name == "close")
        Hide(P(panel));
}

void ZelkW5ImpartUi::ClickOk(Pane& pane)
{
    const bool imparting = &pane == &_imp;
    // 0 means that there is nothing to ask, either because no module runs or because the module
    // gave no question. Past the return below, Impart() is therefore not null.
    const uint32_t question = !Impart() ? 0 : imparting ? Impart()->ImpartConfirm() : Impart()->InheritConfirm();
    if (question == 0)
        return;
    // The answer comes later, so the lambda keeps only which action was meant and fetches the
    // module again.
    ZelkNotice::Ask(ImpartLog, question, "SV49." + std::to_string(pane.panel), {},
                    WhileUnmoved(Impart()->Items.InPanel(pane.panel), [imparting] {
                        if (Impart())
                            imparting ? Impart()->SendImpart() : Impart()->SendInherit();
                    }));
}

ZelkW5ImpartUi::Pane* ZelkW5ImpartUi::PaneFor(const ZelkItemCell& cell)
{
    // A cell inside a pane belongs to that pane even if the other is on top. A cell from
    // elsewhere, such as the bag, goes to the page opened last.
    Pane* pane = _imp.Owns(cell) ? &_imp : _inh.Owns(cell) ? &_inh : TopPage();
    return pane && Impart() && pane->Takes(cell) ? pane : nullptr;
}

bool ZelkW5ImpartUi::Takes(const ZelkItemCell& cell, bool& own)
{
    const Pane* pane = PaneFor(cell);
    // Set in every case, and false when no pane takes the cell.
    own = pane && pane->Owns(cell);
    return pane != nullptr;
}

bool ZelkW5ImpartUi::HandleUse(ZelkItemCell& cell)
{
    Pane* pane = PaneFor(cell);
    // A used cell of the pane goes back to the bag, any other is put into the pane. The click
    // counts as handled even if nothing moved.
    if (pane)
        pane->Owns(cell) ? CellToBag(*pane, cell.x) : PutFromBag(pane->panel, cell.Item());
    return pane != nullptr;
}

void ZelkW5ImpartUi::PutFromBag(int32_t panel, const Items::ItemPtr& item)
{
    ZelkImpart* const impart = Impart();
    if (!impart || !item)
        return;
    // The inherit pane shows no cost, so nothing is left to do after the put.
    if (panel == _inh.panel) {
        impart->PutInherit(item);
        return;
    }
    // PutImpart is tried for cards and equipment alike; isCard matters only for the cost shown
    // afterwards.
    const bool isCard = ZelkImpart::IsCard(item->ExcelId), moved = impart->PutImpart(item);
    // Both ends of the refine range are included. Equipment outside it leaves the cost text as it
    // was.
    const bool isEquip = !isCard && ZelkImpart::IsEquip(item->ExcelId) && item->Upgrade >= ZelkImpart::MinRefineLevel()
                         && item->Upgrade <= ZelkImpart::MaxPlus;
    if (isEquip)    // its own price, also when it could not be put there; a card counts from the next look on
        SetCost(impart->CostLabel(item, false));
    else if (isCard && moved)
        SetCost(impart->CostLabel(true));
}

void ZelkW5ImpartUi::SetCost(std::string_view cost)
{
    // The label is null until BuildImpart has made it.
    if (_imp.tishi1)
        _imp.tishi1->SetText(Game::ZelkTexts::Format(cost));
}

void ZelkW5ImpartUi::CellToBag(Pane& pane, int32_t x)
{
    // The card goes back before the equipment it was added for, so emptying the main cell empties
    // both.
    if (&pane == &_imp && x == ZelkImpart::MainCell)
        ToBag(pane, ZelkImpart::CardCell);
    ToBag(pane, x);
}

bool ZelkW5ImpartUi::ToBag(Pane& pane, int32_t x)
{
    const Items::ItemPtr item = Impart() ? Impart()->At(pane.panel, x) : nullptr;
    const bool moved = pane.ToBag(item, ImpartLog);
    // An empty cell stays silent; the failure sound is for an item that was there and could not be
    // moved.
    if (item && !moved)
        Sound(Audio::ZelkAudio::UiRefineFail);
    return moved;
}

void ZelkW5ImpartUi::OnResult(int32_t panel, bool ok)
{
    Pane& pane = P(panel);
    // The cells are redrawn for failures too, before any effect is played.
    RefreshData(pane);
    const int32_t effect = &pane == &_imp ? ZelkImpart::EffectImpart : ZelkImpart::EffectInherit;
    // An effect that is not available is counted and logged instead, and the success sound still
    // plays.
    if (ok && Fx::ZelkFx::Has(effect)) {
        ZelkW5UiHoxWiring::Result(effect, pane.win, pane.fx);
    } else if (ok) {
        EffectMissing++;
        Base::Log::Info("[W5-AKTARIM] arayüz efekti {0} dönüştürülmüş efektlerde yok — gösterilemedi", effect);
    }
    Sound(ok ? Audio::ZelkAudio::UiRefineOk : Audio::ZelkAudio::UiRefineFail);
}

void ZelkW5ImpartUi::Sound(int32_t box)
{
    // Recorded even when there is no audio instance to play it.
    LastSound = box;
    if (Audio::ZelkAudio::Instance)
        Audio::ZelkAudio::Instance->PlayUi(box);
}

std::string ZelkW5ImpartUi::Text(int32_t panel, int32_t i)
{
    const Ref<Label> label = i == 0 ? P(panel).tishi0 : i == 1 ? P(panel).tishi1 : P(panel).caption;
    return label ? label->Text() : "";
}

// Empty while the impart pane is closed, although its label keeps the last cost.
std::string ZelkW5ImpartUi::CostText() { return ImpartOpen() ? Text(_imp.panel, 1) : ""; }

}
