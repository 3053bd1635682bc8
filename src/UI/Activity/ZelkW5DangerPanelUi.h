#pragma once

#include "Features/Activity/ZelkDungeon.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

class ZelkW5UiHox;

/// Plays an effect over the screen when the server warns of a dungeon's danger. Picture and text are only noted.
class ZelkW5DangerPanelUi : public ZelkW5Feature<ZelkW5DangerPanelUi> {
public:
    static constexpr float CentreFromTop = 373;
    static constexpr uint32_t Nothing = UINT32_MAX;
    static inline int32_t EffectId = -1;    // the first that came serves for all
    static void ResetForTest() { EffectId = -1; }

    ZelkW5DangerPanelUi();

    uint32_t LastPicture = Nothing, LastText = Nothing;
    int32_t Missing = 0;

    bool Shown() const;
    bool EffectPlaying() const;
    Ref<Box> Image() const;

    void OnPanel(uint32_t picture, uint32_t text, uint32_t effect);
    void StartFx(int32_t id);
    void StopFx();

    void Build() override;
    void LateUpdate() override;

private:
    ZelkW5Follower<Dungeon::ZelkDungeon> _dg;
    Ref<Box> _layer;
    Ref<ZelkW5UiHox> _fx;
};

}
