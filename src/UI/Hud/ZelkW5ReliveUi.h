#pragma once

#include "Features/Combat/ZelkRelive.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

#include <array>
#include <limits>

namespace Zelk::Game {
class ZelkCombat;
}
namespace Zelk::Items {
class ZelkInventory;
}
namespace Zelk::Net {
class NetEvent;
}
namespace Zelk::Systems {
class ZelkLink;
}
namespace Zelk::Vip {
class ZelkVip;
}

namespace Zelk::UI {

class ZelkUiWindow;

/// What the dead see: three ways back to life, or a single one for criminals and in arenas and battles. Buttons go by the names
/// "here", "spot", "city" and "red".
class ZelkW5ReliveUi : public ZelkW5Feature<ZelkW5ReliveUi> {
public:
    using RedKind = Game::ZelkRelive::RedKind;

    static constexpr float W = 300, Icon = 40, RowGap = 10, TitleH = 40;

    // In place of the game's own values, for tests.
    static inline std::function<double()> NowHook;
    static inline std::function<int32_t()> VipHook, PkLevelHook, SceneHook;
    static inline std::function<int64_t()> PointsHook, BindPointsHook;

    ZelkW5ReliveUi();
    void Build() override;    // ZelkW5ReliveUi.Layout.cpp
    void Update() override;
    std::vector<Ref<Box>> HitPanels() const;

    bool Open() const { return NormalOpen() || RedOpen(); }
    bool NormalOpen() const;
    bool RedOpen() const;
    bool Unlocked() const;
    float LockLeft() const;
    bool AutoRelive();    // one step of the automatic hunt's way back; whether it has done something
    static bool HasReliveItem();

    void OnDied();
    void ShowOnDeath();    // the panel that fits the place and the character
    void HideAlive();
    void ClosePanel();    // as the server asks
    void OnVip();
    void ClickHere();
    void ClickSpot();
    void ClickCity();
    void ClickRed();

    // What is shown.
    std::string Title() const;
    std::string Desc() const;
    std::string CountText() const;
    const std::string& CostText() const { return _costStr; }
    float TimeRate() const { return _timeRate; }
    int32_t ItemTotal() const { return Game::ZelkRelive::Total(_items); }
    RedKind Kind() const { return _kind; }
    Ref<Button> ButtonOf(std::string_view name) const;
    float ClockFill(std::string_view name) const;
    std::string CaptionOf(int32_t i) const;            // in the order of the names above
    std::string TipOf(std::string_view name) const;    // as a game text
    std::string HereTip() const { return TipOf("here"); }
    std::string SpotTip() const { return TipOf("spot"); }
    void TipTest(std::string_view name) const;    // shows it at once; no name hides it
    Ref<Box> NormalRect() const;
    Ref<Box> RedRect() const;
    int32_t Scene() const;
    Ref<Game::ZelkCombat> Combat() const;
    static bool PkBoxOpen();

    int32_t Sent1 = 0, Sent2 = 0, Sent3 = 0, VipAsks = 0, ItemUses = 0, Boxes = 0, Blocked = 0;

private:
    enum Which : size_t { Here, Spot, City, Red };
    struct Choice {
        Ref<ZelkW5Button> Button;
        Ref<Image> Picture, Clock;
        std::string Caption;
    };

    static Which Named(std::string_view name);
    static double Now();
    static int32_t VipLevel();

    void BuildNormal();
    void BuildRed();
    void BuildChoice(Which which, const Ref<Box>& panel, const char* iconName, const char* buttonName, float y,
                     void (ZelkW5ReliveUi::*click)());
    static std::shared_ptr<Sprite> PictureOf(Which which, RedKind kind);

    std::vector<Base::Subscription> Follow(Game::ZelkCombat& combat);
    void OnNet(const Net::NetEvent& e);
    bool IsAlive() const;
    void BeginNormal();
    void BeginRed();
    void RedrawNormal();
    void RedrawRed();
    bool HasNews(float since);    // for the texts
    void SetOn(Which which, bool on) const;
    void SetClock(Which which, bool runs) const;
    bool TakesClick(Which which);
    void HereItemOrPoints(Game::ZelkRelive::HereStep step);
    bool UseItem(int32_t excelId);
    void PayPoints();
    void AskVip();
    void Send(uint16_t type);
    void LeaveTheFight() const;
    void Ask(const std::string& text, std::function<void()> yes);    // without `yes` it only tells

    ZelkW5Follower<Game::ZelkCombat> _combat;
    ZelkW5Follower<Systems::ZelkLink> _link;
    ZelkW5Follower<Vip::ZelkVip> _vip;
    ZelkW5Follower<Items::ZelkInventory> _bag;

    Ref<ZelkUiWindow> _n, _r;
    std::array<Choice, 4> _choices;
    Ref<Label> _title, _count, _rTitle, _rDesc;

    double _begin = -1;
    float _lock = 10, _timeRate = 1;
    double _deathAt = -1, _autoBegin = -1;
    double _lastVipAsk = -std::numeric_limits<float>::infinity();
    RedKind _kind = RedKind::Prison;
    bool _reliving = false;                              // the red panel's lock runs
    std::optional<std::pair<int32_t, int32_t>> _told;    // seconds until help comes, and of the lock; unset: tell them anew
    std::vector<Game::ZelkRelive::ReliveItem> _items;
    std::string _costStr;
};

}
