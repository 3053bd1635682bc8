#include "UI/Items/ZelkW5ImpartUi.h"

#include "Base/Log.h"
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
#include "UI/ZelkGameUi.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5UiHoxWiring.h"

namespace Zelk::UI {

using Items::ZelkImpart;
using Self = ZelkW5ImpartUi;

namespace {

constexpr const char* Source = "aktarim";

ZelkImpart* Module() { return Systems::Running<ZelkImpart>(); }

const ZelkW5FeatureHook<Self> hook("W5Aktarim");
const ZelkItemClaim claim(
    ZelkItemClaim::Impart, [](ZelkItemCell& cell) { return Self::Instance && Self::Instance->HandleUse(cell); },
    [](ZelkItemCell& cell) {
        bool own = false;
        return Self::Instance && Self::Instance->Takes(cell, own);
    });

}

Self::ZelkW5ImpartUi()
    : _m(Module, [this](ZelkImpart& impart) {
          return AllOf(impart.WindowRequested.Subscribe([this](int32_t panel) { Show(panel); }),
                       impart.Result.Subscribe([this](int32_t panel, int32_t, bool ok) { OnResult(panel, ok); }),
                       impart.Items.PanelChanged.Subscribe([this](int32_t panel) {
                           if (P(panel).panel == panel)
                               RefreshData(P(panel));
                       }));
      })
{}

bool Self::Ready(const ZelkGameUi& ui) { return bool(ui.Items); }

void Self::Update()
{
    _m.Now();
    if (Ui->client->Phase != Net::NetPhase::InWorld && Ui->client->Phase != Net::NetPhase::LoadingScene) {
        _imp.Hide();
        _inh.Hide();
    }
}

void Self::Destroyed()
{
    Hide(_imp);
    Hide(_inh);
}

Self::Pane* Self::TopPage()
{
    return _imp.Open() && (!_inh.Open() || _imp.openedAt >= _inh.openedAt) ? &_imp : _inh.Open() ? &_inh : nullptr;
}

void Self::Show(int32_t panel)
{
    if (!Module() || !Module()->Opening(panel))
        return;
    P(panel).Show(Ui);
    RefreshData(P(panel));
}

void Self::Hide(Pane& pane)
{
    if (pane.Hide() && Module())
        Module()->Closed(pane.panel);
}

/// The cost follows the cells, whether an item came by a click or was dragged there.
void Self::RefreshData(Pane& pane)
{
    if (!pane.Open())
        return;
    pane.Refresh();
    if (&pane == &_imp && Module())
        SetCost(Module()->CostLabel(true));
}

void Self::Click(int32_t panel, std::string_view name)
{
    if (name == "ok")
        ClickOk(P(panel));
    else if (name == "bag" && Module())
        Module()->ToBag(P(panel).panel);
    else if (name == "close")
        Hide(P(panel));
}

void Self::ClickOk(Pane& pane)
{
    const bool imparting = &pane == &_imp;
    const uint32_t question = !Module() ? 0 : imparting ? Module()->ImpartConfirm() : Module()->InheritConfirm();
    if (question == 0)
        return;
    ZelkNotice::Ask(Source, question, "SV49." + std::to_string(pane.panel), {},
                    WhileUnmoved(Module()->Items.InPanel(pane.panel), [imparting] {
                        if (Module())
                            imparting ? Module()->SendImpart() : Module()->SendInherit();
                    }));
}

Self::Pane* Self::PaneFor(const ZelkItemCell& cell)
{
    Pane* pane = _imp.Owns(cell) ? &_imp : _inh.Owns(cell) ? &_inh : TopPage();
    return pane && Module() && pane->Takes(cell) ? pane : nullptr;
}

bool Self::Takes(const ZelkItemCell& cell, bool& own)
{
    const Pane* pane = PaneFor(cell);
    own = pane && pane->Owns(cell);
    return pane != nullptr;
}

bool Self::HandleUse(ZelkItemCell& cell)
{
    Pane* pane = PaneFor(cell);
    if (pane)
        pane->Owns(cell) ? CellToBag(*pane, cell.x) : PutFromBag(pane->panel, cell.Item());
    return pane != nullptr;
}

void Self::PutFromBag(int32_t panel, const Items::ItemPtr& item)
{
    ZelkImpart* const impart = Module();
    if (!impart || !item)
        return;
    if (panel == _inh.panel) {
        impart->PutInherit(item);
        return;
    }
    const bool isCard = ZelkImpart::IsCard(item->ExcelId), moved = impart->PutImpart(item);
    const bool isEquip = !isCard && ZelkImpart::IsEquip(item->ExcelId) && item->Upgrade >= ZelkImpart::MinRefineLevel()
                         && item->Upgrade <= ZelkImpart::MaxPlus;
    if (isEquip)    // its own price, also when it could not be put there; a card counts from the next look on
        SetCost(impart->CostLabel(item, false));
    else if (isCard && moved)
        SetCost(impart->CostLabel(true));
}

void Self::SetCost(std::string_view cost)
{
    if (_imp.tishi1)
        _imp.tishi1->SetText(Game::ZelkTexts::Format(cost));
}

void Self::CellToBag(Pane& pane, int32_t x)
{
    if (&pane == &_imp && x == ZelkImpart::MainCell)
        ToBag(pane, ZelkImpart::CardCell);
    ToBag(pane, x);
}

bool Self::ToBag(Pane& pane, int32_t x)
{
    const Items::ItemPtr item = Module() ? Module()->At(pane.panel, x) : nullptr;
    const bool moved = pane.ToBag(item, Source);
    if (item && !moved)
        Sound(Audio::ZelkAudio::UiRefineFail);
    return moved;
}

void Self::OnResult(int32_t panel, bool ok)
{
    Pane& pane = P(panel);
    RefreshData(pane);
    const int32_t effect = &pane == &_imp ? ZelkImpart::EffectImpart : ZelkImpart::EffectInherit;
    if (ok && Fx::ZelkFx::Has(effect)) {
        ZelkW5UiHoxWiring::Result(effect, pane.win, pane.fx);
    } else if (ok) {
        EffectMissing++;
        Base::Log::Info("[W5-AKTARIM] arayüz efekti {0} dönüştürülmüş efektlerde yok — gösterilemedi", effect);
    }
    Sound(ok ? Audio::ZelkAudio::UiRefineOk : Audio::ZelkAudio::UiRefineFail);
}

void Self::Sound(int32_t box)
{
    LastSound = box;
    if (Audio::ZelkAudio::Instance)
        Audio::ZelkAudio::Instance->PlayUi(box);
}

std::string Self::Text(int32_t panel, int32_t i)
{
    const Ref<Label> label = i == 0 ? P(panel).tishi0 : i == 1 ? P(panel).tishi1 : P(panel).caption;
    return label ? label->Text() : "";
}

std::string Self::CostText() { return ImpartOpen() ? Text(_imp.panel, 1) : ""; }

}
