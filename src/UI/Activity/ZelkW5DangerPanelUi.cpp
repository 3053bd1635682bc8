#include "UI/Activity/ZelkW5DangerPanelUi.h"

#include "Base/Log.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RawImage.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

namespace {

const UiPart dangerPanelPart = OnOwnRoot<ZelkW5DangerPanelUi>("W5TehlikePaneli");

}

ZelkW5DangerPanelUi::ZelkW5DangerPanelUi()
    : _dg(&Dungeon::ZelkDungeon::Current, [this](Dungeon::ZelkDungeon& dungeon) {
          return dungeon.DangerPanel.Subscribe(
              [this](uint32_t picture, uint32_t text, uint32_t effect) { OnPanel(picture, text, effect); });
      })
{}

bool ZelkW5DangerPanelUi::Shown() const { return _layer->MyNode().ActiveSelf(); }
bool ZelkW5DangerPanelUi::EffectPlaying() const { return _fx && _fx->Playing(); }
Ref<Box> ZelkW5DangerPanelUi::Image() const { return _fx && _fx->Image() ? &_fx->Image()->Box() : nullptr; }

void ZelkW5DangerPanelUi::Build()
{
    _layer = ZelkW5Ui::Stretch("Katman", Root);
    _layer->SetActive(false);
    _dg.Now();
    Base::Log::Info("[W5-TEHLIKE] kuruldu");
}

void ZelkW5DangerPanelUi::OnPanel(uint32_t picture, uint32_t text, uint32_t effect)
{
    StopFx();
    if (picture != Nothing)
        LastPicture = picture;
    if (text != Nothing)
        LastText = text;
    _layer->SetActive(true);
    if (effect == Nothing)
        return;
    if (EffectId < 0)
        EffectId = int32_t(effect);
    StartFx(EffectId);
}

void ZelkW5DangerPanelUi::StartFx(int32_t id)
{
    const float scale = _layer->Height() > 1 ? ZelkW5Scale::Of(_layer->Area(), _layer->Canvas()) : 1;
    _fx = ZelkW5UiHox::Create(id, _layer, {_layer->Width() / scale / 2, CentreFromTop}, 15, 12);
    if (_fx)
        return;
    Missing++;
    Base::Log::Info("[W5-TEHLIKE] efekt {0} dönüştürülmüş efektlerde yok — gösterilemedi", id);
}

void ZelkW5DangerPanelUi::StopFx() { ZelkW5UiHox::Delete(_fx); }

void ZelkW5DangerPanelUi::LateUpdate()
{
    _dg.Now();
    const bool isLoading = _fx && !_fx->Fx;
    if (!Shown() || isLoading || EffectPlaying())
        return;
    StopFx();
    _layer->SetActive(false);
}

}
