/*
 * Copies small pictures side by side onto a few large pages and remembers where each one lies.
 * Find looks a picture up and, at first sight, takes a cell for it: one given back with the same
 * rounded size, else the next on a page's shelf. Cells come back when their picture is gone or its
 * pixels are rewritten; a rewritten one then stays apart for good.
 */
#include "Engine/Ui/PictureAtlas.h"

#include "Engine/Core/Application.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/Canvas.h"

#include <map>
#include <unordered_map>

namespace Zelk::Engine::Ui::PictureAtlas {

namespace {

constexpr int PageSide = 2048, MostPages = 4;
constexpr int LargestSide = 256;
constexpr int Step = 16;    // sizes are rounded up to it, so that the place of one picture fits another

struct Cell {
    size_t Page;
    int X, Y;
};

// Holds the picture weakly, so being listed keeps none alive. A place without a page marks one
// that was looked at and stays apart.
struct Copy {
    std::weak_ptr<Texture> Picture;
    PictureAtlas::Place Place;
    Cell At{};
    std::pair<int, int> Room;
};

// Filled in rows from Y 0 upwards; only the latest row, the shelf, takes more.
struct Page {
    std::shared_ptr<Texture> Picture;
    int ShelfBottom = 0, ShelfHeight = 0, ShelfUsed = 0;
};

struct Atlas {
    std::vector<Page> Pages;
    std::map<std::pair<int, int>, std::vector<Cell>> Free;
    std::unordered_map<const Texture*, Copy> Copies;
    Base::Subscription Rewritten = Texture::Rewritten.Subscribe([this](const Texture& picture) { Drop(picture); });

    std::optional<Cell> Take(const std::pair<int, int>& room)
    {
        if (std::vector<Cell>& free = Free[room]; !free.empty()) {
            const Cell cell = free.back();
            free.pop_back();
            return cell;
        }
        for (size_t i = 0;; i++) {
            if (i == Pages.size()) {
                if (i == MostPages)
                    return {};
                Pages.push_back({std::make_shared<Texture>(PageSide, PageSide)});
                Pages.back().Picture->Name = "Ui pictures";
            }
            Page& page = Pages[i];
            // A full shelf, or one too low, is closed and the next begins above it: after a shelf
            // of 32, a cell 48 high opens a new one. If that would leave the page, the old shelf
            // stays open for lower cells.
            if (page.ShelfUsed + room.first > PageSide || room.second > page.ShelfHeight) {
                const int bottom = page.ShelfBottom + page.ShelfHeight;
                if (bottom + room.second > PageSide)
                    continue;
                page.ShelfBottom = bottom;
                page.ShelfHeight = room.second;
                page.ShelfUsed = 0;
            }
            const Cell cell{i, page.ShelfUsed, page.ShelfBottom};
            page.ShelfUsed += room.first;
            return cell;
        }
    }

    void Sweep()    // gives back what nobody shows any more
    {
        std::erase_if(Copies, [this](const auto& entry) {
            const Copy& copy = entry.second;
            if (!copy.Picture.expired())
                return false;
            if (copy.Place.Page)
                Free[copy.Room].push_back(copy.At);
            return true;
        });
    }

    /// A picture that changes after it was copied goes on alone.
    void Drop(const Texture& picture)
    {
        const auto known = Copies.find(&picture);
        if (known == Copies.end() || !known->second.Place.Page)
            return;
        Copy& copy = known->second;
        Free[copy.Room].push_back(copy.At);
        // The record stays, without a page, so that Find does not copy the picture again.
        copy.Place = {};
        Canvas::RedrawAll();
    }
};

Atlas& TheAtlas()
{
    // Never destroyed, so it can be used until the very end of the program.
    static auto& atlas = *new Atlas;
    return atlas;
}

bool Fits(const Texture& picture)
{
    static const bool isDrawn = !Application::IsBatch();
    return isDrawn && picture.Width() <= LargestSide && picture.Height() <= LargestSide && !picture.Mips()
           && picture.Filter == Filter::Bilinear && picture.Wrap == Wrap::Clamp && picture.HasColors()
           && !dynamic_cast<const RenderTexture*>(&picture);
}

/// With its edge repeated around it, as clamped sampling sees it.
Picture Framed(const Picture& picture)
{
    Picture framed(picture.Width + 2, picture.Height + 2);
    // A picture 2 wide becomes 4 wide, with columns 0, 0, 1, 1.
    for (int y = 0; y < framed.Height; y++)
        for (int x = 0; x < framed.Width; x++)
            framed.At(x, y) = picture.At(std::clamp(x - 1, 0, picture.Width - 1), std::clamp(y - 1, 0, picture.Height - 1));
    return framed;
}

}

const Place& Find(const std::shared_ptr<Texture>& picture)
{
    Atlas& atlas = TheAtlas();
    static const Texture* last = nullptr;    // neighbours mostly show the same picture
    static const Copy* lastCopy = nullptr;
    // The address alone is not enough: a new texture may lie where a dead one was.
    if (last == picture.get() && !lastCopy->Picture.expired())
        return lastCopy->Place;
    const auto known = atlas.Copies.find(picture.get());
    if (known != atlas.Copies.end() && !known->second.Picture.expired()) {
        last = picture.get();
        lastCopy = &known->second;
        return lastCopy->Place;
    }
    // Sweeping may erase the remembered record, so it is forgotten first. Sweeping must come
    // before the insertion below, which could otherwise overwrite a dead picture's record at the
    // same address and lose its cell.
    last = nullptr;
    atlas.Sweep();

    Copy copy;
    copy.Picture = picture;
    if (Fits(*picture)) {
        // Room for the edge on both sides, then rounded up: 30 becomes 32, but 31 becomes 48.
        const auto rounded = [](int side) { return (side + 2 + Step - 1) / Step * Step; };
        copy.Room = {rounded(picture->Width()), rounded(picture->Height())};
        if (const std::optional<Cell> cell = atlas.Take(copy.Room)) {
            copy.At = *cell;
            copy.Place.Page = atlas.Pages[cell->Page].Picture;
            copy.Place.Page->SetPixels(cell->X, cell->Y, Framed(picture->Pixels()));
            // Begins one pixel inside the cell, past the repeated edge.
            copy.Place.Uv = {float(cell->X + 1) / PageSide, float(cell->Y + 1) / PageSide, float(picture->Width()) / PageSide,
                             float(picture->Height()) / PageSide};
            picture->Copied = true;
            picture->Rest();
        }
    }
    // Also recorded without a page, so a picture that found no room stays apart while it lives,
    // even if cells become free.
    return atlas.Copies.insert_or_assign(picture.get(), std::move(copy)).first->second.Place;
}

}
