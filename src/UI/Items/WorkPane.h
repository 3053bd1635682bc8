#pragma once

#include "Features/Items/ZelkItem.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

class ZelkItemCell;

/// A window beside the bag whose cells are those of a panel at the server: the player lays items there to have them worked on.
struct WorkPane {
    static constexpr float CenterGap = 20;

    int32_t panel = 0;
    Ref<Box> win;
    std::vector<Ref<ZelkItemCell>> cells;    // by their place in the panel
    double openedAt = -1;                    // unscaled time

    void BuildWindow(const Ref<Box>& scaled, std::string_view name, Vec2 size);    // a bare panel
    void AddCell(std::string_view name, Vec2 at, float size, const Ref<ZelkGameUi>& ui);

    bool Open() const;
    void Show(const Ref<ZelkGameUi>& ui);    // in front; one that is open stays where it is
    bool Hide();                             // whether it was open
    void Refresh() const;

    bool Owns(const ZelkItemCell& cell) const;
    bool Takes(const ZelkItemCell& cell) const;    // its own cells, and items of the bags unless the depot was opened later
    bool ToBag(const Items::ItemPtr& item, std::string_view source) const;    // tells the player when the bags are full
};

/// Pictures of the legacy sheets in such a window, from its upper left corner. A missing one leaves its place empty.
namespace SheetArt {

using Picture = std::shared_ptr<Sprite>;
struct ButtonPictures {
    Picture Up, Down, Light, Gray;
};

void Ground(const Ref<Box>& window, std::string_view name, const Picture& picture);
Ref<Image> Pic(const Ref<Box>& parent, std::string_view name, const Picture& picture, Vec2 at);
void PicBtn(const Ref<Box>& place, const ButtonPictures& pictures, std::function<void()> click);
void Word(const Ref<Box>& place, const char* key, float size);    // a title or a caption
Ref<Label> Text(const Ref<Box>& place);                           // one line
Ref<Label> Paragraph(const Ref<Box>& place);                      // cut off at its lower edge

}

}
