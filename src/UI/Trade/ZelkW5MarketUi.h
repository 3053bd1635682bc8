#pragma once

#include "Engine/Ui/Handlers.h"
#include "Features/Trade/ZelkGameShop.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::Game {
class ZelkCharacterPreview;
}

namespace Zelk::UI {

/// On the icon of a card: shows the tooltip of its goods.
class ZelkW5MarketTip : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    const std::optional<Shop::ZelkShopGoods>* goods = nullptr;    // the card's

    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent&) override { Disable(); }
    void Disable() override;
};

/// On a card of the page: lights it under the pointer.
class ZelkW5MarketKeen : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    int32_t k = 0;

    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent&) override { Disable(); }
    void Disable() override;
};

/// The item mall of the second generation, with a room to try clothes on.
class ZelkW5MarketUi : public Engine::Component {
public:
    using Wares = Shop::ZelkShopGoods;
    static constexpr Vec2 Size{1113, 682};
    static constexpr float CardW = 185, HotW = 190, CardGapX = 4, GridX = 345, CardH = 108, CardPitch = 111, OpenShiftX = 90;
    static constexpr int32_t PerPage = 15, PageButtons = 6, HotCards = 5;
    static inline Ref<ZelkW5MarketUi> Instance;
    static inline int64_t EnterFrame = -1;    // in which Enter confirmed a purchase

    struct Card {
        Ref<Box> r;
        Ref<Label> name, price;
        Ref<Image> icon, coin, keen;
        Ref<ZelkW5Button> buy, tryOn;
        std::optional<Wares> goods;
    };

    ZelkW5MarketUi();
    static Ref<ZelkW5MarketUi> Build(ZelkW5Windows& host);

    Ref<ZelkW5Window> Win;
    std::array<Card, PerPage> Cards;
    std::array<Card, HotCards> Hot;
    int32_t Category = 1, Page = 0, SuitClass = -1, KeenIndex = -1;

    bool Shown() const;
    int32_t ShownCards() const;
    std::vector<Wares> HotShown() const;
    int32_t PagesShown() const;
    std::string KeenShown() const;    // "A0,S0": the page's first card and the first best seller
    std::string BalanceShown() const;
    bool SideButtonsLive() const;
    bool FitsRightOfChat() const;
    std::vector<Wares> Goods();
    void SetCategory(int32_t category);
    void SetPage(int32_t page);
    void SetSuitClass(int32_t suit);
    void OpenSuitList();
    void Keen(int32_t card);
    void Tip(const Wares* goods, const Ref<Box>& at);    // null hides it, if it is shown at that box
    void Fill();
    void TestShow();
    void TestHide() { OnClosed(); }
    void Update() override;
    void Destroyed() override;

    // ---- Trying on, and buying: ZelkW5MarketUi.Buying.cpp
    std::map<int32_t, int32_t> Tries;    // items, by where they are worn

    bool RoomShown() const;
    void TryOn(const std::optional<Wares>& goods);
    void ResetRoom();
    bool ConfirmOpen() const;
    int64_t ConfirmCount() const;
    void Ask(const std::optional<Wares>& goods);
    void Step(int32_t by);
    void TestSetCount(std::string_view text);
    void CloseConfirm();
    void ConfirmBuy();

private:
    void BuildWindow(const Ref<Box>& scaled);
    void BuildCard(Card& card, const Ref<Box>& rect, bool onPage);
    void BuildRoom();
    void BuildConfirm(const Ref<Box>& scaled);
    void OnOpened();
    void OnClosed();
    void Dress();
    std::optional<float> ChatEdge() const;    // from the middle of the screen
    void ClearChat();
    static void Set(Card& card, const std::vector<Wares>& goods, size_t index);
    void ShowRoom();
    void ApplyLook();
    void RoomLight();
    void ReleasePreview();

    Ref<ZelkGameUi> _ui;
    ZelkW5Follower<Shop::ZelkGameShop> _mall;
    std::vector<Ref<ZelkW5Button>> _categories, _pages, _side;
    Ref<ZelkW5Button> _suitDrop;
    Ref<Label> _boundPoints, _points;
    Ref<Box> _tipOwner;
    int32_t _firstPage = 0;    // of the first page button
    bool _dirty = true, _testShown = false;

    Ref<Engine::Ui::RawImage> _room;
    Ref<Game::ZelkCharacterPreview> _preview;    // while it is borrowed
    std::tuple<bool, bool, float> _previewWas;
    Ref<Node> _roomLight;
    float _turn = 0, _yaw = 0;

    Ref<Box> _confirm, _confirmCard;
    std::vector<Ref<Image>> _grounds;    // behind the best sellers, and behind what stands at the right
    Ref<Image> _confirmIcon;
    Ref<Label> _confirmName, _confirmPrice;
    Ref<ZelkW5Input> _count;
    std::optional<Wares> _asked;
};

}
