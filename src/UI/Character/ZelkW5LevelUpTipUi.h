#pragma once

#include "UI/W5Kit/ZelkW5Feature.h"

namespace Zelk::UI {

class ZelkW5UiHox;

/// Tells the player that the experience is full, and puts the button that takes the level into the character window.
class ZelkW5LevelUpTipUi : public ZelkW5Feature<ZelkW5LevelUpTipUi> {
public:
    static constexpr int32_t IconId = 1770, EffectId = 12065;
    static constexpr uint32_t TipText = 1179, BallText = 75672, ConfirmText = 75614, OkText = 1333, CancelText = 1334;
    static constexpr uint16_t LevelUpCmd = 4774;
    static constexpr float Size = 50, FromRight = 200, FromBottom = 138;
    static constexpr Vec2 PicPos{5, 5}, FxAt{30, 27}, ButtonFxAt{27.5f, 14}, OrigButton{51, 17};
    static constexpr float ButtonFxW = 8, ButtonFxH = 18, ButtonFxScale = 0.95f;

    struct Standing {
        int32_t Level = 0;
        int64_t Exp = 0;
        bool Known = false;
    };

    struct FxPlace {
        Vec2 Point, Scale;
    };

    static inline bool RoleIcon = false;    // the player has not looked at the character since
    static inline std::function<Standing()> SourceHook;
    static inline std::function<void()> SendHook;

    static bool Full(int32_t level, int64_t exp);
    static int32_t LevelUpBySelf();
    static int32_t LevelUpManully();    // from this level on the player is asked first
    static std::string LvUpCaption();
    static std::string TooltipText();
    static std::shared_ptr<Sprite> IconSprite();
    static FxPlace ButtonFx(Vec2 size);

    Ref<Box> WindowRect;
    Ref<Image> Picture;
    Ref<ZelkW5Button> LevelUpButton;
    Ref<ZelkW5UiHox> Effect, ButtonEffect;
    bool Tipped = false;     // for the experience that is full now
    bool CharTip = false;    // the button is to glitter
    int32_t LevelUpSent = 0;

    Standing Source() const;
    bool Shown() const;
    std::string TipShown() const;

    void Show();
    void Hide();
    void Click();
    void OpenCharacter();
    void Check();
    void ResetState();
    void AttachButton();
    void TickButton();
    void ClickLevelUp();
    void DoLevelUp();

    void Build() override;
    void Update() override;
    void Destroyed() override;

private:
    bool IsFull() const;

    bool _fxTried = false, _btnFxTried = false, _wasEquipOpen = false, _wasInWorld = false;
};

}
