#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Modal.h"

#include <span>

// The shops that take points instead of money. Each says what it offers, and what happens when something is chosen.
namespace Zelk::UI {

struct ExchangeOffer {
    int32_t Id = 0;    // by which the server knows it
    int32_t Item = 0, Price = 0;
};

/// A page of offers as a grid of icons, with the tooltips and the question that belong to them.
class ExchangeGrid : public Engine::Component {
public:
    static constexpr int32_t Columns = 6, Cells = 30;
    static constexpr float Pitch = 48;
    enum class Currency { Honour, Master };

    /// `makeCell` makes the frame of a cell with that name, so far from the first one.
    static Ref<ExchangeGrid> Create(const Ref<Box>& window, const Ref<Box>& scaled, Currency currency, float iconInset,
                                    const std::function<Ref<Box>(const std::string& name, Vec2 offset)>& makeCell);

    std::function<void(int32_t cell, bool right)> Clicked;

    void Show(std::vector<ExchangeOffer> page);
    const ExchangeOffer* At(int32_t cell) const;    // null: it is empty
    Ref<Box> CellRect(int32_t cell) const;
    std::shared_ptr<Sprite> Icon(int32_t cell) const;

    void Hover(int32_t cell, bool on);
    int32_t TipShown = -1;    // the offer's id
    std::string TipText(int32_t cell) const;

    void Ask(const Markup& question, std::function<void()> yes);    // it goes with the shop
    Ref<ZelkW5Modal> Question() const;                              // while it is the one that is shown

    void Disable() override;

private:
    void Press(int32_t cell, bool left);

    struct Cell {
        Ref<Box> Rect, Frame;
        Ref<Image> Icon;
    };
    std::array<Cell, Cells> _cells;
    std::vector<ExchangeOffer> _page;
    Ref<Box> _scaled;
    Currency _currency = Currency::Honour;
    ZelkW5Ticket _ticket;
};

/// An offer in a legacy window: a line of text and its button.
struct ExchangeLine {
    Ref<Label> Text;
    Ref<UI::Button> Button;

    void Show(const std::optional<Markup>& text, bool affordable = true) const;    // none: there is no offer here
};

}
