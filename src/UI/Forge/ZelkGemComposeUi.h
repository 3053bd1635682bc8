/*
 * Declares the gem window as a thin view over its module: slots come from ZelkSlotWindow, while
 * _module keeps the event subscriptions in step with whatever Mod() returns. The public texts read
 * back what the labels show.
 */
#pragma once

#include "Base/Refusal.h"
#include "Features/Forge/ZelkGemCompose.h"
#include "UI/Forge/ZelkSlotWindow.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

/// Three soul stones, an additive, and what comes of them. The soul master opens it; it looks the same in both generations.
class ZelkGemComposeUi : public ZelkSlotWindow {
public:
    using Op = std::function<Base::Refusal()>;

    static inline Ref<ZelkGemComposeUi> Instance;
    static Ref<ZelkGemComposeUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag);
    static GemCompose::ZelkGemCompose* Mod();
    ZelkGemComposeUi();

    std::string LastResult;
    std::string RateText() const { return ZelkW5Pieces::TextOf(_rate); }
    std::string ProductText() const { return ZelkW5Pieces::TextOf(_product); }

    void Redraw() override;
    // Operations that dereference Mod() belong in here, since Run calls them only when it is not
    // null.
    void Run(const Op& op);
    bool HandleUse(const ZelkItemCell& cell);
    void OnDone(const GemCompose::ZelkGemResult& result);
    // Static because it touches no window state; the text goes straight to the notices.
    static void OnRoll(std::string_view text);

    void Hook() { _module.Now(); }
    void Update() override;
    // The subscriptions hold this window's pointer, so they have to go before it does.
    void Destroyed() override { _module.Leave(); }

private:
    Ztl::ZelkPanelService* Service() const override { return Mod(); }
    void BuildWindow();

    ZelkW5Follower<GemCompose::ZelkGemCompose> _module;
    Ref<Label> _info, _rateCaption, _rate, _productCaption, _product;
};

}
