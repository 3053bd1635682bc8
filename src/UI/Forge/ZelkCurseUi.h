#pragma once

#include "Features/Forge/ZelkCurse.h"
#include "UI/Forge/ZelkSlotWindow.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

/// A cursed item and the holy water for it. One window for both generations; in the second it wears that one's dress.
class ZelkCurseUi : public ZelkSlotWindow {
public:
    static inline Ref<ZelkCurseUi> Instance;
    static Ref<ZelkCurseUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag);
    static Curse::ZelkCurse* Mod();
    ZelkCurseUi();

    std::string LastResult;
    int32_t LastSound = 0;
    bool ConfirmOpen() const { return ZelkW5Pieces::IsShown(_confirm); }
    std::string InfoText() const { return ZelkW5Pieces::TextOf(_info); }

    void ShowWindow() override;
    void Redraw() override;
    void OkClicked();
    void ConfirmOk();
    bool HandleUse(const ZelkItemCell& cell);
    void OnDone(const Curse::ZelkCurseResult& result);

    void Hook() { _module.Now(); }
    void Update() override;
    void Destroyed() override;

private:
    Ztl::ZelkPanelService* Service() const override { return Mod(); }
    void TakeBack();
    void HideConfirm();

    // ZelkCurseUi.Layout.cpp
    void BuildWindow();
    void W5Skin();

    ZelkW5Follower<Curse::ZelkCurse> _module;
    Ref<Label> _tip, _info, _question;
    Ref<Box> _confirm;
    Ref<Button> _ok, _back, _yes, _no;
    double _openedAt = -1;
    std::optional<std::vector<std::array<uint32_t, 4>>> _askedAbout;    // what lay in the slots when the question came up
};

}
