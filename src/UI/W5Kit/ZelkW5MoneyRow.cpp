/*
 * Shows an amount as three right-aligned numbers with coins, next to a caption. Create measures
 * the caption, spaces the coins by it and may add a tooltip; Set then splits the amount through
 * Texts and fills the labels. Split and Texts are static and keep no state, so they also work
 * without a row.
 */
#include "UI/W5Kit/ZelkW5MoneyRow.h"

#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

namespace {

constexpr float coinSize = 14, coinRoom = 16, numberWidth = 44, height = 20;
constexpr Color numberColor{246 / 255.0f, 200 / 255.0f, 0, 1};

/// From coin to coin: in a short row they leave the caption room, and stay within it with seven digits of gold.
float StepFor(const Box& row, const Ref<Label>& caption)
{
    constexpr float usual = 64, least = 40, gold = 80, beside = 14 + 4;
    const float taken = caption->PreferredWidth() + beside + gold + coinRoom;
    // Two steps share what the caption, the gold number and its coin leave. With a caption of 60
    // in a row 300 wide 174 are taken, so each step is 63.
    return std::clamp((row.Width() - taken) / 2, least, usual);
}

/// The coin at x from the right end, its number left of it.
Ref<Label> Coin(const Ref<Box>& r, const std::string& name, const std::shared_ptr<Sprite>& coin, float x)
{
    const Ref<Box> icon = ZelkW5Ui::R(name + "Simge", r, {1, 0.5f}, {x, 0}, {coinSize, coinSize}, {1, 0.5f});
    ZelkW5Ui::Img(icon, coin)->SetKeepsAspect(true);
    const Ref<Box> number = ZelkW5Ui::R(name, r, {1, 0.5f}, {x - coinRoom, 0}, {numberWidth, height}, {1, 0.5f});
    return ZelkW5Ui::Text(number, "", ZelkW5Ui::Th().sizeSecondary, numberColor, Align::MidlineRight);
}

}

Ref<ZelkW5MoneyRow> ZelkW5MoneyRow::Create(const Ref<Box>& r, std::string_view captionText, float captionW,
                                           const Ref<ZelkW5Tooltip>& tip)
{
    constexpr float captionSize = 12.5f;
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const auto& win = look.win;
    const Ref<ZelkW5MoneyRow> row = r->Add<ZelkW5MoneyRow>();
    ZelkW5Ui::Img(r, Color{0, 0, 0, 0.28f})->PointerTarget = true;
    const Ref<Box> name = ZelkW5Ui::R("Ad", r, {0, 0.5f}, {8, 0}, {captionW, height}, {0, 0.5f});
    row->caption = ZelkW5Ui::Title(ZelkW5Ui::Text(name, captionText, captionSize, look.gold), captionSize, look.gold, 2);
    // Measures the caption's label, so that has to be made and styled first.
    const float step = StepFor(*r, row->caption);
    row->copper = Coin(r, "Bakir", win ? win->coinCopper : nullptr, -4);
    row->silver = Coin(r, "Gumus", win ? win->coinSilver : nullptr, -4 - step);
    row->gold = Coin(r, "Altin", win ? win->coinGold : nullptr, -4 - 2 * step);
    if (tip)
        ZelkW5TipOn::Add(r, tip, [row] {
            // Read when the tooltip asks, so it tells the amount of the latest Set; before the
            // first one the negative Value gives zeros.
            const auto [g, s, c] = Split(row->Value);
            return MoneyTipText(g, s, c);
        });
    return row;
}

// 123456 becomes 12, 34 and 56.
ZelkW5MoneyRow::Coins ZelkW5MoneyRow::Split(int64_t m) { return m < 0 ? Coins{} : Coins{m / 10000, m % 10000 / 100, m % 100}; }

std::array<std::string, 3> ZelkW5MoneyRow::Texts(int64_t m)
{
    const auto [g, s, c] = Split(m);
    // A 0 is left out only ahead of the first coin that counts: 250 gives "", "2", "50", while
    // 10000 gives "1", "0", "0". Copper is always there.
    return {g ? std::to_string(g) : "", g || s ? std::to_string(s) : "", std::to_string(c)};
}

std::string ZelkW5MoneyRow::MoneyTipText(int64_t g, int64_t s, int64_t c)
{
    constexpr uint32_t text = 92418;
    return Game::ZelkTexts::Format(ZelkNoticeOut::T(text), {std::to_string(g), std::to_string(s), std::to_string(c)}).Shown();
}

void ZelkW5MoneyRow::Set(int64_t v)
{
    // Value starts at INT64_MIN, so a first call with 0 still writes the labels.
    if (std::exchange(Value, v) == v)
        return;
    const auto texts = Texts(v);
    gold->SetText(texts[0]);
    silver->SetText(texts[1]);
    copper->SetText(texts[2]);
}

// Empty labels leave their slashes: 250 shows as "/2/50".
std::string ZelkW5MoneyRow::Shown() const { return gold->Text() + "/" + silver->Text() + "/" + copper->Text(); }

}
