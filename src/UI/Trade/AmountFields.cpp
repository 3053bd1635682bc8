/*
 * Builds the fields for gold, silver, copper and points, and turns their texts into numbers and
 * back. Build must come first, as the other methods use the fields without a check. Limit may be
 * called from the `typed` callback: its corrections are silent and don't start the callback again.
 */
#include "UI/Trade/AmountFields.h"

#include "Base/Numbers.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

void AmountFields::Build(const Ref<Box>& parent, const std::array<Line, 4>& lines, FieldLook look,
                         const std::function<void()>& typed)
{
    constexpr float coin = 14, gap = 2;
    look.align = Align::MidlineRight;
    look.content = InputField::Content::Integer;
    const auto& kit = ZelkW5Ui::Th().win;
    const std::array coins{kit ? kit->coinGold : nullptr, kit ? kit->coinSilver : nullptr, kit ? kit->coinCopper : nullptr};
    for (size_t i = 0; i < size(); i++) {
        look.limit = lines[i].Digits;
        at(i) = FramedField(ZelkW5Pieces::Area(parent, lines[i].Name, lines[i].At), look);
        at(i)->SelectsAllOnPress = true;
        at(i)->Changed.Add([typed](const std::string&) { typed(); });
        // Only the first three lines may name a coin; for the fourth, coins.at(i) would throw.
        if (!*lines[i].Coin)
            continue;
        const Engine::Rect &field = lines[i].At, &own = lines[i].CoinAt;
        const Engine::Rect at = own.Width > 0 ? own : Engine::Rect{field.Right() + gap, field.Center().Y - coin / 2, coin, coin};
        ZelkW5Pieces::Drawn(ZelkW5Pieces::Area(parent, lines[i].Coin, at), coins.at(i))->SetKeepsAspect(true);
    }
}

// Text that can't be read counts as 0 and larger numbers stop at INT32_MAX, which leaves Money far
// from overflowing 64 bits.
int64_t AmountFields::Number(size_t field) const
{
    return std::clamp<int64_t>(Base::ParseLong(at(field)->Text()).value_or(0), 0, INT32_MAX);
}

// 2 gold, 5 silver and 7 copper make 20000 + 500 + 7 = 20507.
int64_t AmountFields::Money() const { return Number(Gold) * 10000 + Number(Silver) * 100 + Number(Copper); }
std::string AmountFields::Coins() const { return at(Gold)->Text() + "/" + at(Silver)->Text() + "/" + at(Copper)->Text(); }

void AmountFields::Write(const std::array<std::string, 4>& texts) const
{
    for (size_t i = 0; i < size(); i++)
        at(i)->SetText(texts[i], /*tell*/ false);
}

void AmountFields::Put(size_t field, int64_t value) const
{
    if (const std::string text = std::to_string(value); !at(field)->Text().empty() && at(field)->Text() != text)
        at(field)->SetText(text, /*tell*/ false);
}

// With 50 as the most gold, "80" becomes "50". Within the limit "007" still becomes "7", as Put
// compares texts.
void AmountFields::Limit(int64_t mostGold, int64_t mostPoints) const
{
    const int64_t most[] = {mostGold, 99, 99, mostPoints};
    for (size_t i = 0; i < size(); i++)
        Put(i, std::min(Number(i), most[i]));
}

}
