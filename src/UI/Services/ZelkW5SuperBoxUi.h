#pragma once

#include "Features/Items/ZelkItem.h"
#include "UI/Services/PrizeWheel.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Items {
class ZelkSuperBox;
}

namespace Zelk::UI {

/// A treasure chest that was opened: the light runs round its contents and stops on what the server has drawn.
class ZelkW5SuperBoxUi : public ZelkW5Feature<ZelkW5SuperBoxUi>, public PrizeWheel {
public:
    static constexpr Vec2 Size{427, 527}, Centre{199, 240};
    static constexpr float OrigCell = 38, ButtonY = 453;

    ZelkW5SuperBoxUi();
    void Build() override;

    static bool BagClick(const Items::ItemPtr& item);    // whether it is a chest
    static void OpenBoxItem(uint32_t erid);
    void Show();
    void Hide();
    void ClickStart();
    void ClickStop();
    void ClickGet();
    void ClickClose();

    Items::ZelkSuperBox* Box() const;    // null while there is none
    void SetBox(Items::ZelkSuperBox* box) { _boxOverride = box; }
    Items::ZelkBoxSpin Spin;
    bool StartShown() const;
    bool StopShown() const;
    bool StopActive() const;
    bool GetShown() const;
    bool CloseActive() const;

    void Update() override;

private:
    void Buttons();
    void OverGuess();

    Ref<Label> _title;
    Ref<ZelkW5Button> _start, _stop, _get;
    bool _over = false;    // the prize is shown
    Items::ZelkSuperBox* _boxOverride = nullptr;
    ZelkW5Follower<Items::ZelkSuperBox> _box;
};

}
