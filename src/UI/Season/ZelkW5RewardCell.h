#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <span>
#include <string>
#include <vector>

namespace Zelk::Talvor {
struct TalvorRewardDef;
}

namespace Zelk::UI {

/// A square that shows money, experience or an item, with a short count and a tooltip. Without any it is hidden.
class ZelkW5RewardCell : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    enum class Kind : int32_t { None, Money, Exp, Item };
    struct Entry {
        Kind What = Kind::None;
        uint32_t ItemId = 0;
        int64_t Count = 0;
        bool operator==(const Entry&) const = default;
    };
    using Three = std::array<Ref<ZelkW5RewardCell>, 3>;

    static Ref<ZelkW5RewardCell> Create(const Ref<Box>& parent, std::string_view name, float x, float y, float size,
                                        float room = 0);    // `room`: that its count has on phones
    static Three CreateThree(const Ref<Box>& parent, const std::string& name, float x, float y, float size,
                             float step);                                // in a row: "Odul0" to "Odul2"
    static std::vector<Entry> Of(const Talvor::TalvorRewardDef* def);    // money, experience, items
    static Entry Main(const Talvor::TalvorRewardDef* def);               // its first item, else whatever comes first
    static size_t Fill(std::span<const Ref<ZelkW5RewardCell>> cells, const Talvor::TalvorRewardDef* def);    // how many show one
    static std::string Short(int64_t value);                                                                 // "1,5 bin"
    static std::string ShortMoney(int64_t copper);                                                           // "1A 23G"

    Kind What = Kind::None;
    uint32_t ItemId = 0;
    int64_t Count = 0;

    void Set(Kind kind, uint32_t itemId, int64_t count);
    void Set(const Entry& entry) { Set(entry.What, entry.ItemId, entry.Count); }
    Ref<Box> Rect() const;
    std::string CountText() const;
    std::string TipText() const;
    void ShowTip();
    void HideTip();

    void PointerEntered(PointerEvent&) override { ShowTip(); }
    void PointerLeft(PointerEvent&) override { HideTip(); }
    void Disable() override;

private:
    Ref<Image> _icon, _frame;
    Ref<Label> _n;
    bool _tipMine = false;    // the tooltip of items was opened here
    bool _tipOpen = false;    // either of the two
};

}
