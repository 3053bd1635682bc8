// What a painting draws, in what order, and where: the tree of nodes becomes entries and pieces.

#include "Engine/Ui/Painting.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"

namespace Zelk::Engine::Ui {

constexpr size_t LeastPiece = 32;    // entries of a part of the tree that becomes a piece of its own

void Painting::Gather(Piece& piece)
{
    Piece before;    // dies last: entries keep their quads from there
    before.Entries = std::move(piece.Entries);
    before.Fresh = std::move(piece.Fresh);
    // Drawing and Place go along so that Quads still finds the old quads, wherever they lie.
    before.Drawing = piece.Drawing;
    before.Place = piece.Place;
    piece.Entries.clear();
    piece.Reach.reset();
    piece.Asked = 0;
    piece.Fresh.clear();
    piece.BelowChanged.clear();
    piece.PicturesChanged.clear();
    piece.TreeChanged = false;
    _gathered = &piece;
    _before = &before;
    piece.Entries.reserve(before.Entries.size() + 8);
    Walk(piece, piece.Owner->MyNode(), piece.Outer);
    _gathered = _before = nullptr;
    // A graphic that the walk has not put here again must lose its piece, or its index would later
    // lead to an entry of another.
    for (const Entry& entry : before.Entries)    // what has moved elsewhere is found there later, and drawn anew
        if (Graphic* graphic = entry.Of;
            graphic && graphic->_piece == &piece
            && (graphic->_entry >= piece.Entries.size() || piece.Entries[graphic->_entry].Of != graphic))
            graphic->_piece = nullptr;
    // Pieces carved out during the walk wait there already. All are assembled while before is
    // alive, as their entries may point to its quads.
    _fresh.push_back(&piece);
    for (Piece* made : std::exchange(_fresh, {}))
        Assemble(*made);
    // Pieces that were not taken over are kept for now: a graphic that went to another part of the
    // tree may still look for its quads there.
    for (Entry& entry : before.Entries)
        if (entry.Below)
            _retired.push_back(std::move(entry.Below));
}

void Painting::Walk(Piece& piece, Node& node, const Surroundings& outer)
{
    if (!node.ActiveSelf())
        return;
    const Inner inner = Enter(node, outer);
    Box* box = Box::Of(node);
    size_t mask = SIZE_MAX;
    if (box) {
        box->_changes = 0;
        for (Graphic* graphic = box->_graphics; graphic; graphic = graphic->_next) {
            // Only the first graphic makes the mask; the others of the box are pictures between it
            // and its end.
            const bool cuts = box->_shapeMask && graphic == box->_graphics;
            if (cuts)
                mask = piece.Entries.size();
            AddGraphic(piece, *graphic, cuts ? Entry::Mask : Entry::Picture, inner.Own);
        }
    }
    for (const auto& child : node.Children()) {
        Box* below = Box::Of(*child);
        if (below && below->_canvas && below->_canvas->HasPainting()) {
            if (child->ActiveSelf())
                below->_canvas->Surround(inner.Below);
            continue;
        }
        if (below && below->_piece) {
            if (TakeOver(piece, *below, inner.Below))
                continue;
            // The piece is given up: its graphics are walked into this one, and may be carved out
            // again below.
            below->_piece = nullptr;
        }
        const size_t first = piece.Entries.size();
        Walk(piece, *child, inner.Below);
        // Children are carved before their parents, and a carved one counts as a single entry: 40
        // and 5 beside it make 6, too few for the parent.
        if (below && piece.Entries.size() - first >= LeastPiece)
            Carve(piece, *below, inner.Below, first);
    }
    // After all children, so that what they draw lies between the two ends.
    if (mask != SIZE_MAX) {
        Entry& end = piece.Entries.emplace_back();
        end.What = Entry::MaskEnd;
        end.Begin = uint32_t(mask);
        end.Around = inner.Own;
    }
}

void Painting::AddGraphic(Piece& piece, Graphic& graphic, Entry::Kind what, const Surroundings& around)
{
    Entry entry;
    // The entries of the gathered piece have moved to _before, where the index of the graphic
    // still counts.
    if (const Piece* from = graphic._piece == _gathered ? _before : graphic._piece; from && !graphic._changed) {
        const Entry& old = from->Entries[graphic._entry];
        // Place, alpha and clip are worked into the quads, so they serve again only where the
        // surroundings are equal.
        if (old.Around == around) {
            entry.Kept = from->Quads() + size_t(old.First) * 4;
            entry.Count = old.Count;
            entry.OneColor = old.OneColor;
            entry.Texture = old.Texture;
            entry.Source = old.Source;
            entry.Material = old.Material;
        }
    }
    entry.What = what;
    entry.Of = &graphic;
    entry.Around = around;
    graphic._piece = &piece;
    graphic._entry = uint32_t(piece.Entries.size());
    piece.Entries.push_back(std::move(entry));
}

/// A child's own piece goes on as it is, unless it changes anyway.
bool Painting::TakeOver(Piece& piece, Box& owner, const Surroundings& outer)
{
    Piece& below = *owner._piece;
    // Carved from 32 entries on but given up only below 16, a piece doesn't come and go with a few
    // nodes.
    if (below.Above != &piece || below.TreeChanged || below.Entries.size() < LeastPiece / 2)
        return false;
    Entry entry;
    entry.What = Entry::More;
    // Taken out of the old entries, or Gather would retire it. Index still counts in those, so it
    // is read before it is set.
    entry.Below = std::move(_before->Entries[below.Index].Below);
    below.Index = uint32_t(piece.Entries.size());
    piece.Entries.push_back(std::move(entry));
    // Nothing is drawn here; the new surroundings are only noted.
    if (below.Outer != outer) {
        below.Outer = outer;
        below.BelowChanged.push_back(&owner);
        below.AnyChanged = true;
        owner._changes |= Box::Below;
    }
    return true;
}

void Painting::Carve(Piece& piece, Box& owner, const Surroundings& outer, size_t first)
{
    auto below = std::make_unique<Piece>();
    below->Owner = &owner;
    below->Above = &piece;
    below->Drawing = &Drawing;
    below->Index = uint32_t(first);
    below->Outer = outer;
    below->Entries.reserve(piece.Entries.size() - first);
    for (size_t i = first; i < piece.Entries.size(); i++) {
        Entry& entry = below->Entries.emplace_back(std::move(piece.Entries[i]));
        // A mask and its end come from the same walk, so both are moved: with first 10, Begin 12
        // becomes 2. Other entries don't use Begin.
        entry.Begin -= uint32_t(first);
        if (entry.Of) {
            entry.Of->_piece = below.get();
            entry.Of->_entry = uint32_t(i - first);
        }
        if (entry.Below) {
            entry.Below->Above = below.get();
            entry.Below->Index = uint32_t(i - first);
            below->AnyChanged |= entry.Below->AnyChanged;
        }
    }
    piece.Entries.resize(first + 1);
    owner._piece = below.get();
    _fresh.push_back(below.get());
    piece.Entries[first] = Entry();
    piece.Entries[first].What = Entry::More;
    piece.Entries[first].Below = std::move(below);
}

// ---- places

void Painting::Replace(Piece& piece, Node& node, const Surroundings& outer)
{
    if (!node.ActiveSelf())
        return;
    const Inner inner = Enter(node, outer);
    if (Box* box = Box::Of(node)) {
        box->_changes = 0;
        for (Graphic* graphic = box->_graphics; graphic; graphic = graphic->_next) {
            Entry& entry = piece.Entries[graphic->_entry];
            if (entry.Around == inner.Own && !graphic->_changed)
                continue;
            // A range depends on Masks, Softness and, when soft, the clip. A hard clip that moves
            // changes only the quads.
            if (entry.Around.Masks != inner.Own.Masks || entry.Around.Softness != inner.Own.Softness
                || inner.Own.Softness != Vec2())
                ChangeRanges(piece);
            entry.Around = inner.Own;
            Paint(piece, graphic->_entry);
        }
    }
    for (const auto& child : node.Children())    // one wait for all
        __builtin_prefetch(&child->Keeper);
    for (const auto& child : node.Children()) {
        const Box* below = Box::Of(*child);
        if (below && below->_canvas && below->_canvas->HasPainting()) {
            if (child->ActiveSelf())
                below->_canvas->Surround(inner.Below);
        } else if (below && below->_piece) {
            // Nothing has moved for this piece, so its nodes need no visit.
            if (below->_piece->Outer == inner.Below)
                continue;
            below->_piece->Outer = inner.Below;
            // After a change of the tree the entries no longer fit the nodes, so this is left to
            // Gather, which reads the new Outer.
            if (!below->_piece->TreeChanged)
                Replace(*below->_piece, *child, inner.Below);
        } else {
            Replace(piece, *child, inner.Below);
        }
    }
}

}
