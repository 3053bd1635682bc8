/*
 * Shows an amount as three number boxes and reads it back in copper, and draws a row of stars.
 * Create gives each box a coin and passes its edits on as Changed, while Value and Set convert
 * between the one number and the three boxes. Stars are made as they are needed and kept for later
 * calls.
 */
#include "UI/W5Kit/ZelkW5MoneyInput.h"

#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

Ref<ZelkW5MoneyInput> ZelkW5MoneyInput::Create(const Ref<Box>& r, int64_t mostGold)
{
    constexpr float coinSize = 16, coinRoom = 26;
    constexpr int64_t mostSmall = 99;
    const Ref<ZelkW5MoneyInput> money = r->Add<ZelkW5MoneyInput>();
    const auto& kit = ZelkW5Ui::Th().win;
    // Each box ends 26 short of its slice, and the coin sits in the middle of that room. In a row
    // 300 wide gold has 0 to 132, so its box is 106 wide.
    const auto add = [&](const std::string& name, float from, float to, int64_t most, const std::shared_ptr<Sprite>& coin) {
        const Ref<Box> box = Box::Create(name, r, {.AnchorMin = {from, 0}, .AnchorMax = {to, 1}});
        box->SetOffsets({0, 0}, {-coinRoom, 0});
        const Ref<Box> icon = ZelkW5Ui::R(name + "Simge", r, {to, 0.5f}, {-coinRoom / 2, 0}, {coinSize, coinSize});
        ZelkW5Ui::Img(icon, coin)->SetKeepsAspect(true);
        const Ref<ZelkW5Input> input = ZelkW5Input::Create(box, "0", /*numeric*/ true, 0, most);
        input->field->Changed.Add([money](const std::string&) { money->Changed.Raise(); });
        return input;
    };
    money->gold = add("Altin", 0, 0.44f, mostGold, kit ? kit->coinGold : nullptr);
    money->silver = add("Gumus", 0.44f, 0.72f, mostSmall, kit ? kit->coinSilver : nullptr);
    money->copper = add("Bakir", 0.72f, 1, mostSmall, kit ? kit->coinCopper : nullptr);
    return money;
}

int64_t ZelkW5MoneyInput::Value() const
{
    // An entry below 0 counts as nothing. 1 gold, 2 silver and 3 copper make 10203.
    const auto count = [](const Ref<ZelkW5Input>& input) { return std::max<int64_t>(input->Number(), 0); };
    return count(gold) * 10000 + count(silver) * 100 + count(copper);
}

void ZelkW5MoneyInput::Set(int64_t value)
{
    const auto texts = ZelkW5MoneyRow::Texts(value);
    size_t i = 0;
    // The order must be that of Texts. Leading boxes may be left empty: 50 fills only copper.
    // Silver and copper cannot pass 99 after the split, but gold can exceed its limit.
    for (const Ref<ZelkW5Input>& input : {gold, silver, copper}) {
        input->field->SetText(texts[i++], false);
        input->ClampHigh();
    }
}

bool ZelkW5MoneyInput::Focused() const
{
    return gold->field->IsFocused() || silver->field->IsFocused() || copper->field->IsFocused();
}

Ref<ZelkW5Stars> ZelkW5Stars::Create(const Ref<Box>& r, float size, float gap)
{
    const Ref<ZelkW5Stars> stars = r->Add<ZelkW5Stars>();
    stars->_size = size;
    stars->_gap = gap;
    return stars;
}

void ZelkW5Stars::Set(int32_t lit, int32_t all)
{
    constexpr int32_t most = 32;
    constexpr Color unlit{0.3f, 0.3f, 0.3f, 0.8f};
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    // Stars are only added, up to 32, and spare ones are hidden: Set(2, 5) and then Set(1, 3)
    // leave five, with three shown and one lit.
    while (std::ssize(_stars) < std::min(all, most)) {
        const Vec2 at{float(_stars.size()) * (_size + _gap), 0};
        const Ref<Box> box = ZelkW5Ui::R("Yildiz", Box::Of(MyNode()), {0, 0.5f}, at, {_size, _size}, {0, 0.5f});
        _stars.push_back(ZelkW5Ui::Img(box, look.hud ? look.hud->iconStar : nullptr));
    }
    for (int32_t i = 0; i < std::ssize(_stars); i++) {
        _stars[size_t(i)]->MyNode().SetActive(i < all);
        _stars[size_t(i)]->SetColor(i < lit ? look.goldHi : unlit);
    }
}

}
