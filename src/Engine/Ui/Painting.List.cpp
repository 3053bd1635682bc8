// How a painting keeps its quads: those of a piece side by side, all pieces in the one list that the device draws.

#include "Engine/Ui/Painting.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/ShapeMask.h"

namespace Zelk::Engine::Ui {

namespace {

/// Adds a range to the one before it, when they lie side by side and look the same.
bool Join(CanvasDrawing::Range& last, const CanvasDrawing::Range& next)
{
    // Plain colours and texts don't mind which picture lies ready, unless it is a rendered one: those are blended otherwise.
    const Engine::Texture* const only = !next.Texture ? last.Texture.get() : !last.Texture ? next.Texture.get() : nullptr;
    // With no material, a quad without texture and one with an ordinary texture count as the same,
    // so picture, plain colour and the same picture again make one range. With a material, the
    // textures must be equal.
    const bool samePicture =
        last.Texture == next.Texture || (!next.Material && only && !dynamic_cast<const RenderTexture*>(only));
    // Mask ranges stay single. A count of 0 is no range but the place of a piece below, which has
    // to keep its position in the order.
    if (last.First + last.Count != next.First || !samePicture || last.Material != next.Material || last.Clip != next.Clip
        || last.Softness != next.Softness || last.Mask != CanvasDrawing::Mask::None || next.Mask != CanvasDrawing::Mask::None
        || last.Depth != next.Depth || last.Count == 0)
        return false;
    last.Count += next.Count;
    if (!last.Texture)
        last.Texture = next.Texture;
    return true;
}

}

// Draws one entry again within the room it already has, without moving its neighbours. If the new
// quads don't fit, nothing is written and the piece is noted in _grown.
void Painting::Paint(Piece& piece, uint32_t index)
{
    Entry& entry = piece.Entries[index];
    const Engine::Texture* texture = entry.Texture.get();
    const Engine::Material* material = entry.Material.get();
    Draw(entry);
    piece.Reach.reset();
    piece.Asked = 0;
    if (_quads.Count() > entry.Count) {
        if (std::find(_grown.begin(), _grown.end(), &piece) == _grown.end())
            _grown.push_back(&piece);
        entry.Of->_changed = true;    // Assemble draws it again, with more room
        return;
    }
    const std::span<CanvasVertex> room = RoomOf(piece, entry);
    Pack(_quads.Vertices(), room.data());
    // The range still counts the whole room, so quads left from before would be seen.
    std::fill(room.begin() + ptrdiff_t(_quads.Count() * 4), room.end(), CanvasVertex());
    // Ranges hold their own texture and material, so new quads alone would be drawn with the old
    // ones.
    if (texture != entry.Texture.get() || material != entry.Material.get())
        ChangeRanges(piece);
}

std::span<CanvasVertex> Painting::RoomOf(Piece& piece, const Entry& entry)
{
    // Until Settle copies them, the quads of an assembled piece count in Fresh, and a change to
    // the list would be overwritten.
    return piece.Assembled ? std::span(piece.Fresh).subspan(size_t(entry.First) * 4, size_t(entry.Count) * 4)
                           : Drawing.Edit(piece.Place + entry.First, entry.Count);
}

void Painting::ChangeRanges(Piece& piece)
{
    // A piece goes into _touched with the first of its two flags, RangesChanged or Assembled, so
    // it stands there once.
    if (!std::exchange(piece.RangesChanged, true) && !piece.Assembled)
        _touched.push_back(&piece);
}

/// Lays the quads of all entries side by side: drawn anew, or from where they are kept.
void Painting::Assemble(Piece& piece)
{
    std::vector<CanvasVertex> quads;
    quads.reserve(size_t(piece.Used) * 4 + 64);
    piece.Reach.reset();
    piece.Asked = 0;
    for (Entry& entry : piece.Entries) {
        if (!entry.Of || entry.Of->_piece != &piece)
            continue;
        const CanvasVertex* kept = std::exchange(entry.Kept, nullptr);
        // An entry that was here before has its quads at its old First, which must be read before
        // it is set below.
        if (!kept && !entry.New)
            kept = piece.Quads() + size_t(entry.First) * 4;
        const size_t first = quads.size();
        if (kept && !entry.Of->_changed) {
            quads.insert(quads.end(), kept, kept + size_t(entry.Count) * 4);
        } else {
            Draw(entry);
            // 10 quads get 6 more and make 16, 16 get 8 and make 24, 9 get none.
            const size_t drawn = _quads.Count(), spare = drawn > 9 ? 8 - drawn % 8 : 0;    // texts get some room to grow
            quads.resize(first + (drawn + spare) * 4);
            Pack(_quads.Vertices(), quads.data() + first);
        }
        entry.New = false;
        entry.First = uint32_t(first / 4);
        entry.Count = uint32_t((quads.size() - first) / 4);
    }
    piece.Fresh = std::move(quads);
    if (!std::exchange(piece.Assembled, true) && !piece.RangesChanged)
        _touched.push_back(&piece);
    piece.RangesChanged = true;
}

void Painting::FindRanges(Piece& piece)
{
    using Mask = CanvasDrawing::Mask;
    piece.Ranges.clear();
    piece.RangesChanged = false;
    _rangesChanged = true;
    const auto add = [&](const Entry& entry, Mask mask) {
        if (entry.Count == 0)
            return;
        const Surroundings& around = entry.Around;
        CanvasDrawing::Range range;
        range.First = entry.First;
        range.Count = entry.Count;
        range.Material = entry.Material;
        range.Texture = entry.Texture;
        // Hard clips are already cut into the quads by Draw, so only soft ones keep ranges apart.
        if (around.Softness != Vec2()) {
            range.Clip = around.Clip;
            range.Softness = around.Softness;
        }
        range.Mask = mask;
        // With Masks at 2, a mask is added at depth 2 and removed at 3.
        range.Depth = uint8_t(around.Masks + (mask == Mask::Remove));
        if (piece.Ranges.empty() || !Join(piece.Ranges.back(), range))
            piece.Ranges.push_back(std::move(range));
    };
    for (const Entry& entry : piece.Entries) {
        switch (entry.What) {
        case Entry::Picture:
            if (entry.Of)
                add(entry, Mask::None);
            break;
        case Entry::Mask:
            if (!entry.Of)
                break;
            if (entry.Of->Box()._shapeMask->ShowsGraphic())
                add(entry, Mask::None);
            add(entry, Mask::Add);
            break;
        case Entry::MaskEnd:
            // The end draws the quads of the mask's first entry again; when that has lost its
            // graphic, nothing was added and nothing is to be removed.
            if (piece.Entries[entry.Begin].Of)
                add(piece.Entries[entry.Begin], Mask::Remove);
            break;
        case Entry::More: {    // here come the ranges of that piece
            CanvasDrawing::Range& place = piece.Ranges.emplace_back();
            // First holds the index of the entry instead of a quad, and CollectRanges follows it
            // to the piece.
            place.First = uint32_t(&entry - piece.Entries.data());
            break;
        }
        }
    }
}

void Painting::Settle()
{
    // First the pieces get their room, then the quads are copied, because SettleAnew may still
    // move them all in between.
    for (Piece* piece : _touched) {
        FindRanges(*piece);
        const auto quads = uint32_t(piece->Fresh.size() / 4);
        if (!piece->Assembled || quads <= piece->Room)
            continue;
        // 100 quads get room for 125. The old room stays unused until SettleAnew lays everything
        // out again.
        piece->Room = quads + quads / 4;
        piece->Place = _end;
        piece->Used = 0;
        _end += piece->Room;
    }
    if (size_t(_end) * 4 > Drawing.Quads().size())
        SettleAnew();
    for (Piece* piece : _touched) {
        if (!std::exchange(piece->Assembled, false))
            continue;
        const auto quads = uint32_t(piece->Fresh.size() / 4);
        const std::span<CanvasVertex> room = Drawing.Edit(piece->Place, std::max(quads, piece->Used));
        std::copy(piece->Fresh.begin(), piece->Fresh.end(), room.begin());
        std::fill(room.begin() + ptrdiff_t(piece->Fresh.size()), room.end(), CanvasVertex());    // ranges run over it
        piece->Used = quads;
        piece->Fresh = {};
    }
    _touched.clear();
    if (std::exchange(_rangesChanged, false))
        CollectRanges();
}

/// Those of all pieces in their order. Where pieces lie side by side, ranges go on from one to the next.
void Painting::CollectRanges()
{
    std::vector<CanvasDrawing::Range>& ranges = Drawing.Ranges;
    ranges.clear();
    const auto add = [&](CanvasDrawing::Range range, uint32_t place) {
        // Ranges of a piece count from its own start, so it can move without FindRanges.
        range.First += place;
        if (ranges.empty() || !Join(ranges.back(), range))
            ranges.push_back(std::move(range));
    };
    const auto collect = [&](const auto& self, const Piece& piece) -> void {
        for (const CanvasDrawing::Range& range : piece.Ranges)
            if (range.Count > 0)
                add(range, piece.Place);
            else
                self(self, *piece.Entries[range.First].Below);
        // The last range runs on over the spare room, whose quads are blank, so that it touches a
        // piece lying next to it: with Place 0, 80 used and room for 100, it ends at 100, where
        // Join can go on.
        if (!ranges.empty() && ranges.back().First + ranges.back().Count == piece.Place + piece.Used
            && ranges.back().Mask == CanvasDrawing::Mask::None)
            ranges.back().Count += piece.Room - piece.Used;
    };
    collect(collect, *_top);
}

/// All pieces move together, and the list gets room to grow.
void Painting::SettleAnew()
{
    std::vector<CanvasVertex> quads;
    _end = 0;
    const auto place = [&](const auto& self, Piece& piece) -> void {
        const uint32_t used = piece.Assembled ? uint32_t(piece.Fresh.size() / 4) : piece.Used;
        const bool keepsQuads = !piece.Assembled && piece.Used > 0;    // else its place may lie beyond the list
        const auto old =
            Drawing.Quads().subspan(keepsQuads ? size_t(piece.Place) * 4 : 0, keepsQuads ? size_t(piece.Used) * 4 : 0);
        piece.Room = used + used / 4;
        piece.Place = _end;
        piece.Used = piece.Assembled ? 0 : piece.Used;
        _end += piece.Room;
        quads.insert(quads.end(), old.begin(), old.end());
        quads.resize(size_t(_end) * 4);
        for (const Entry& entry : piece.Entries)
            if (entry.Below)
                self(self, *entry.Below);
    };
    // A piece comes before those below it, in the order of their entries, so that what is drawn
    // one after another tends to lie side by side.
    place(place, *_top);
    // Half as much again in whole quads, and 64 quads more: 400 vertices become 400 + 200 + 256 =
    // 856.
    quads.resize(quads.size() + quads.size() / 2 / 4 * 4 + 256);
    Drawing.SetQuads(std::move(quads));
    // Collected ranges still count from the old places.
    _rangesChanged = true;
}

}
