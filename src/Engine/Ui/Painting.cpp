/*
 * Keeps what a canvas draws up to date by redoing only what was noted as changed, and tells which
 * graphics lie under a point. Notes climb from the piece that holds the change to the top one;
 * Update follows these marks down again, gathers, replaces or repaints entries, and then assembles
 * the pieces that outgrew their room and settles the list. Place, frame, clip, alpha and hits are
 * passed from parent to child by Enter. HitsAt reads the entries as the last update left them.
 */
#include "Engine/Ui/Painting.h"

#include "Engine/Core/Rects.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Scratch.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Outline.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ShapeMask.h"

namespace Zelk::Engine::Ui {

namespace {

Box* BoxAround(const Node& node)
{
    for (Ref<Node> n = node.Parent(); n; n = n->Parent())
        if (Box* box = Box::Of(*n))
            return box;
    return nullptr;
}

void NoteComing()    // or going
{
    Painting::Comings++;
    Stir();
}

Rect Either(const Rect& a, const Rect& b)
{
    // An empty first rectangle gives way to the second, so that a reach just begun does not pull
    // in the origin.
    if (a.Width <= 0 || a.Height <= 0)
        return b;
    const float left = std::min(a.X, b.X), low = std::min(a.Y, b.Y);
    return {left, low, std::max(a.Right(), b.Right()) - left, std::max(a.Top(), b.Top()) - low};
}

// Leaves out the pieces below, which have a reach of their own; HitsAt asks them separately.
Rect ReachOf(const Piece& piece)
{
    Rect reach;
    for (const Entry& entry : piece.Entries)
        if (entry.Of)
            reach = Either(reach, Common(entry.Around.Place.Around(entry.Of->HitInsets().Within(entry.Of->Box().Area())),
                                         entry.Around.Clip));
    return reach;
}

}

// ---- notes

Piece::~Piece()
{
    // Owners and graphics may belong to a newer piece by now, so only links that still lead here
    // are cut.
    if (Owner && Owner->_piece == this)
        Owner->_piece = nullptr;
    for (const Entry& entry : Entries)
        if (entry.Of && entry.Of->_piece == this)
            entry.Of->_piece = nullptr;
}

void Piece::NoteChange()
{
    // The climb may end at the first marked piece: its mark was already carried up.
    for (Piece* piece = this; piece && !piece->AnyChanged; piece = piece->Above)
        piece->AnyChanged = true;
}

void Painting::Note(Box& box, Box::Change change)
{
    if (change == Box::Below && box._changes & Box::Below)
        return;
    Box* owner = &box;
    // The nearest box at or above this one that owns a piece. Without one, nothing draws the box
    // and the note is dropped.
    while (owner && !owner->_piece)
        owner = BoxAround(owner->MyNode());
    if (!owner)
        return;
    Piece& piece = *owner->_piece;
    // The box itself is not listed here, since the whole piece is gathered anew.
    if (change == Box::Tree) {
        NoteComing();
        piece.TreeChanged = true;
    } else {
        box._changes |= change;
        piece.BelowChanged.push_back(&box);
    }
    piece.NoteChange();
}

void Painting::NotePicture(Graphic& graphic)
{
    graphic._changed = true;
    if (!graphic._piece)
        return;
    graphic._piece->PicturesChanged.push_back(graphic._entry);
    graphic._piece->NoteChange();
}

void Painting::Forget(Graphic& graphic)
{
    Piece* piece = std::exchange(graphic._piece, nullptr);
    if (!piece)
        return;
    // The entry stays, emptied, so that the numbers of the others still hold until the piece is
    // gathered anew.
    piece->Entries[graphic._entry].Of = nullptr;
    NoteComing();
    piece->TreeChanged = true;
    piece->NoteChange();
}

// ---- what reaches a node

Painting::Painting(Canvas& canvas) : _canvas(canvas), _top(std::make_unique<Piece>())
{
    _top->Owner = &canvas.Box();
    _top->Owner->_piece = _top.get();
    _top->Drawing = &Drawing;
    // Marked from the start, so that the first update gathers everything.
    _top->TreeChanged = _top->AnyChanged = true;
}

Painting::~Painting() = default;

void Painting::Surround(const Surroundings& outer)
{
    if (outer == _top->Outer)
        return;
    _top->Outer = outer;
    Note(*_top->Owner, Box::Below);
}

// Own is for the node's graphics, Below for its children: a mask cuts only the latter. Alphas
// multiply, so a group of 0.5 within another of 0.5 gives 0.25, and hits once switched off stay
// off further down.
Painting::Inner Painting::Enter(const Node& node, const Surroundings& outer) const
{
    Inner inner{outer, outer};
    const Box* box = Box::Of(node);
    if (!_canvas.IsRoot() || &node != &_canvas.MyNode())    // the root's own place is that of the whole drawing
        inner.Own.Place = outer.Place * Affine::Of(node);
    if (!box) {
        inner.Below = inner.Own;
        return inner;
    }
    const Rect lies = inner.Own.Place.Around(box->_area);
    // Only a box that is still parallel to the axes is fitted to whole pixels; a turned one keeps
    // its true bounds.
    inner.Own.Frame = {lies, inner.Own.Place.KeepsAxes() ? outer.Frame.Around(lies, outer.PixelsPerUnit) : lies};
    if (box->_canvas)
        inner.Own.Hits = outer.Hits && box->_canvas->CatchesPointer();
    if (box->_group) {
        inner.Own.Alpha *= box->_group->Alpha();
        inner.Own.Hits &= box->_group->BlocksPointer();
    }
    inner.Below = inner.Own;
    if (const RectMask* mask = box->_rectMask) {
        const Rect window = inner.Own.Place.Around(mask->Insets().Within(box->_area));
        // Nested masks can only narrow the clip. A mask without softness keeps that of the outer
        // one; otherwise its own counts, scaled: 4 at twice the size becomes 8.
        inner.Below.Clip = Common(inner.Own.Clip, inner.Own.Frame.Around(window, outer.PixelsPerUnit));
        if (mask->Softness() != Vec2())
            inner.Below.Softness = {inner.Own.Place.Right.Length() * mask->Softness().X,
                                    inner.Own.Place.Up.Length() * mask->Softness().Y};
    }
    if (box->_shapeMask && box->_graphics) {
        inner.Below.Clip = Common(inner.Below.Clip, inner.Own.Place.Around(box->_area));
        inner.Below.Masks++;
    }
    return inner;
}

// Climbs to the piece's owner, then enters each node on the way back down, but not the given one.
// That node must be the owner or lie below it, as a missing parent is not checked.
Surroundings Painting::Around(const Node& node, const Piece& piece) const
{
    if (&node == &piece.Owner->MyNode())
        return piece.Outer;
    const Node& parent = *node.Parent();
    return Enter(parent, Around(parent, piece)).Below;
}

// ---- updates

/// False for a piece that was given up during this update.
bool Painting::IsPart(const Piece& piece) const
{
    const Piece* at = &piece;
    // A piece that was replaced may still point upwards, so each step checks that the entry above
    // really holds it. The index is checked first, since the entries there may have become fewer.
    while (at->Above && at->Index < at->Above->Entries.size() && at->Above->Entries[at->Index].Below.get() == at)
        at = at->Above;
    return at == _top.get();
}

bool Painting::Update()
{
    if (!_top->AnyChanged)
        return false;
    Update(*_top);
    for (Piece* piece : std::exchange(_grown, {}))
        if (IsPart(*piece))
            Assemble(*piece);
    // Pieces given up during this update must leave the list before it is settled.
    std::erase_if(_touched, [this](const Piece* piece) { return !IsPart(*piece); });
    Settle();
    // Freed last, because IsPart has looked into pieces that the lists still named.
    _retired.clear();
    return true;
}

void Painting::Update(Piece& piece)
{
    if (!std::exchange(piece.AnyChanged, false))
        return;
    if (piece.TreeChanged) {
        Gather(piece);
    } else {
        // Works on a copy, so that notes made meanwhile cannot disturb the loop.
        const Scratch<Box*> changed(piece.BelowChanged.begin(), piece.BelowChanged.end());
        piece.BelowChanged.clear();
        for (Box* box : changed)
            if (box->_changes & Box::Below)
                Replace(piece, box->MyNode(), Around(box->MyNode(), piece));
        for (const uint32_t number : piece.PicturesChanged)
            if (Entry& entry = piece.Entries[number]; entry.Of && entry.Of->_changed && !Recolor(piece, entry))
                Paint(piece, number);
        piece.PicturesChanged.clear();
    }
    for (size_t i = 0; i < piece.Entries.size(); i++)
        if (piece.Entries[i].Below)
            Update(*piece.Entries[i].Below);
}

// ---- hits

std::vector<Graphic*> Painting::HitsAt(const Vec2& point)
{
    std::vector<Graphic*> hits;
    const auto look = [&](const auto& self, Piece& piece) -> void {
        constexpr uint8_t steady = 8;    // what changes all the time, as a radar does, needs no reach
        // The first eight questions go through all entries; the ninth finds the reach. Counting
        // stops once there is one.
        if (!piece.Reach && ++piece.Asked > steady) {
            piece.Reach = ReachOf(piece);
            piece.Inside.clear();
            for (const Entry& entry : piece.Entries)
                if (entry.Below)
                    piece.Inside.push_back(entry.Below.get());
        }
        // Outside the reach none of its own graphics can be hit, but pieces below may extend
        // further and are still asked.
        if (piece.Reach && !piece.Reach->Contains(point)) {
            for (size_t i = piece.Inside.size(); i-- > 0;)
                self(self, *piece.Inside[i]);
            return;
        }
        // Backwards, since later entries are drawn over earlier ones.
        for (size_t i = piece.Entries.size(); i-- > 0;) {
            const Entry& entry = piece.Entries[i];
            if (entry.Below) {
                self(self, *entry.Below);
                continue;
            }
            const Graphic* graphic = entry.Around.Hits && entry.Around.Clip.Contains(point) ? entry.Of : nullptr;
            if (!graphic || !graphic->PointerTarget)
                continue;
            // The point goes back into the box's own coordinates, so turned and scaled graphics
            // are tested as plain rectangles before they decide for themselves.
            const Vec2 local = entry.Around.Place.PointBack(point);
            if (graphic->HitInsets().Within(graphic->Box().Area()).Contains(local) && graphic->Hits(local))
                hits.push_back(entry.Of);
        }
    };
    look(look, *_top);
    return hits;
}

}
