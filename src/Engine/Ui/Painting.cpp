#include "Engine/Ui/Painting.h"

#include "Engine/Render/Material.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Outline.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ShapeMask.h"

namespace Zelk::Engine::Ui {

namespace {

constexpr size_t LeastPiece = 32;    // entries of a part of the tree that becomes a piece of its own

Box* BoxAround(const Node& node)
{
    for (Ref<Node> n = node.Parent(); n; n = n->Parent())
        if (Box* box = Box::Of(*n))
            return box;
    return nullptr;
}

Rect Both(const Rect& a, const Rect& b)
{
    const float left = std::max(a.X, b.X), low = std::max(a.Y, b.Y);
    return {left, low, std::max(0.0f, std::min(a.Right(), b.Right()) - left), std::max(0.0f, std::min(a.Top(), b.Top()) - low)};
}

Rect Either(const Rect& a, const Rect& b)
{
    if (a.Width <= 0 || a.Height <= 0)
        return b;
    const float left = std::min(a.X, b.X), low = std::min(a.Y, b.Y);
    return {left, low, std::max(a.Right(), b.Right()) - left, std::max(a.Top(), b.Top()) - low};
}

/// Adds a range to the one before it, when they lie side by side and look the same.
bool Join(CanvasDrawing::Range& last, const CanvasDrawing::Range& next)
{
    // Plain colours and texts don't mind which picture lies ready.
    const bool samePicture = last.Texture == next.Texture || (!next.Material && (!next.Texture || !last.Texture));
    if (last.First + last.Count != next.First || !samePicture || last.Material != next.Material || last.Clip != next.Clip
        || last.Softness != next.Softness || last.Mask != CanvasDrawing::Mask::None || next.Mask != CanvasDrawing::Mask::None
        || last.Depth != next.Depth || last.Count == 0)
        return false;
    last.Count += next.Count;
    if (!last.Texture)
        last.Texture = next.Texture;
    return true;
}

Rect ReachOf(const Piece& piece)
{
    Rect reach;
    for (const Entry& entry : piece.Entries)
        if (entry.Of)
            reach = Either(
                reach, Both(entry.Around.Place.Around(entry.Of->HitInsets().Within(entry.Of->Box().Area())), entry.Around.Clip));
    return reach;
}

}

// ---- notes

Piece::~Piece()
{
    if (Owner && Owner->_piece == this)
        Owner->_piece = nullptr;
    for (const Entry& entry : Entries)
        if (entry.Of && entry.Of->_piece == this)
            entry.Of->_piece = nullptr;
}

void Piece::NoteChange()
{
    for (Piece* piece = this; piece && !piece->AnyChanged; piece = piece->Above)
        piece->AnyChanged = true;
}

void Painting::Note(Box& box, Box::Change change)
{
    if (change == Box::Below && box._changes & Box::Below)
        return;
    Box* owner = &box;
    while (owner && !owner->_piece)
        owner = BoxAround(owner->MyNode());
    if (!owner)
        return;
    Piece& piece = *owner->_piece;
    if (change == Box::Tree) {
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
    piece->Entries[graphic._entry].Of = nullptr;
    piece->TreeChanged = true;
    piece->NoteChange();
}

// ---- what reaches a node

Painting::Painting(Canvas& canvas) : _canvas(canvas), _top(std::make_unique<Piece>())
{
    _top->Owner = &canvas.Box();
    _top->Owner->_piece = _top.get();
    _top->Drawing = &Drawing;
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
    if (box->_canvas)
        inner.Own.Hits = outer.Hits && box->_canvas->CatchesPointer();
    if (box->_group) {
        inner.Own.Alpha *= box->_group->Alpha();
        inner.Own.Hits &= box->_group->BlocksPointer();
    }
    inner.Below = inner.Own;
    if (const RectMask* mask = box->_rectMask) {
        inner.Below.Clip = Both(inner.Own.Clip, inner.Own.Place.Around(mask->Insets().Within(box->_area)));
        if (mask->Softness() != Vec2())
            inner.Below.Softness = {inner.Own.Place.Right.Length() * mask->Softness().X,
                                    inner.Own.Place.Up.Length() * mask->Softness().Y};
    }
    if (box->_shapeMask && box->_graphics) {
        inner.Below.Clip = Both(inner.Below.Clip, inner.Own.Place.Around(box->_area));
        inner.Below.Masks++;
    }
    return inner;
}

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
    std::erase_if(_touched, [this](const Piece* piece) { return !IsPart(*piece); });
    Settle();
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
        for (Box* box : std::exchange(piece.BelowChanged, {}))
            if (box->_changes & Box::Below)
                Replace(piece, box->MyNode(), Around(box->MyNode(), piece));
        for (const uint32_t entry : piece.PicturesChanged)
            if (piece.Entries[entry].Of && piece.Entries[entry].Of->_changed)
                Paint(piece, entry);
        piece.PicturesChanged.clear();
    }
    for (size_t i = 0; i < piece.Entries.size(); i++)
        if (piece.Entries[i].Below)
            Update(*piece.Entries[i].Below);
}

// ---- the tree

void Painting::Gather(Piece& piece)
{
    Piece before;    // dies last: entries keep their quads from there
    before.Entries = std::move(piece.Entries);
    before.Fresh = std::move(piece.Fresh);
    before.Drawing = piece.Drawing;
    before.Place = piece.Place;
    piece.Entries.clear();
    piece.Fresh.clear();
    piece.BelowChanged.clear();
    piece.PicturesChanged.clear();
    piece.TreeChanged = false;
    _gathered = &piece;
    _before = &before;
    piece.Entries.reserve(before.Entries.size() + 8);
    Walk(piece, piece.Owner->MyNode(), piece.Outer);
    _gathered = _before = nullptr;
    for (const Entry& entry : before.Entries)    // what has moved elsewhere is found there later, and drawn anew
        if (Graphic* graphic = entry.Of;
            graphic && graphic->_piece == &piece
            && (graphic->_entry >= piece.Entries.size() || piece.Entries[graphic->_entry].Of != graphic))
            graphic->_piece = nullptr;
    _fresh.push_back(&piece);
    for (Piece* made : std::exchange(_fresh, {}))
        Assemble(*made);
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
            below->_piece = nullptr;
        }
        const size_t first = piece.Entries.size();
        Walk(piece, *child, inner.Below);
        if (below && piece.Entries.size() - first >= LeastPiece)
            Carve(piece, *below, inner.Below, first);
    }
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
    if (const Piece* from = graphic._piece == _gathered ? _before : graphic._piece; from && !graphic._changed) {
        const Entry& old = from->Entries[graphic._entry];
        if (old.Around == around) {
            entry.Kept = from->Quads() + size_t(old.First) * 4;
            entry.Count = old.Count;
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
    if (below.Above != &piece || below.TreeChanged || below.Entries.size() < LeastPiece / 2)
        return false;
    Entry entry;
    entry.What = Entry::More;
    entry.Below = std::move(_before->Entries[below.Index].Below);
    below.Index = uint32_t(piece.Entries.size());
    piece.Entries.push_back(std::move(entry));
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
            if (entry.Around.Masks != inner.Own.Masks || entry.Around.Softness != inner.Own.Softness
                || inner.Own.Softness != Vec2())
                ChangeRanges(piece);
            entry.Around = inner.Own;
            Paint(piece, graphic->_entry);
        }
    }
    for (const auto& child : node.Children()) {
        const Box* below = Box::Of(*child);
        if (below && below->_canvas && below->_canvas->HasPainting()) {
            if (child->ActiveSelf())
                below->_canvas->Surround(inner.Below);
        } else if (below && below->_piece) {
            if (below->_piece->Outer == inner.Below)
                continue;
            below->_piece->Outer = inner.Below;
            if (!below->_piece->TreeChanged)
                Replace(*below->_piece, *child, inner.Below);
        } else {
            Replace(piece, *child, inner.Below);
        }
    }
}

// ---- hits

std::vector<Graphic*> Painting::HitsAt(const Vec2& point)
{
    std::vector<Graphic*> hits;
    const auto look = [&](const auto& self, Piece& piece) -> void {
        if (!piece.Reach)
            piece.Reach = ReachOf(piece);
        const bool here = piece.Reach->Contains(point);
        for (size_t i = piece.Entries.size(); i-- > 0;) {
            const Entry& entry = piece.Entries[i];
            if (entry.Below) {
                self(self, *entry.Below);
                continue;
            }
            const Graphic* graphic = entry.Of;
            if (!here || !graphic || !graphic->PointerTarget || !entry.Around.Hits || !entry.Around.Clip.Contains(point))
                continue;
            const Vec2 local = entry.Around.Place.PointBack(point);
            if (graphic->HitInsets().Within(graphic->Box().Area()).Contains(local) && graphic->Hits(local))
                hits.push_back(entry.Of);
        }
    };
    look(look, *_top);
    return hits;
}

// ---- quads

void Painting::Paint(Piece& piece, uint32_t index)
{
    Entry& entry = piece.Entries[index];
    const Engine::Texture* texture = entry.Texture.get();
    const Engine::Material* material = entry.Material.get();
    Draw(entry);
    piece.Reach.reset();
    if (_quads.Count() > entry.Count) {
        if (std::find(_grown.begin(), _grown.end(), &piece) == _grown.end())
            _grown.push_back(&piece);
        entry.Of->_changed = true;    // Assemble draws it again, with more room
        return;
    }
    const std::span<CanvasVertex> room = piece.Assembled
                                             ? std::span(piece.Fresh).subspan(size_t(entry.First) * 4, size_t(entry.Count) * 4)
                                             : Drawing.Edit(piece.Place + entry.First, entry.Count);
    Pack(_quads.Vertices(), room.data());
    std::fill(room.begin() + ptrdiff_t(_quads.Count() * 4), room.end(), CanvasVertex());
    if (texture != entry.Texture.get() || material != entry.Material.get())
        ChangeRanges(piece);
}

void Painting::ChangeRanges(Piece& piece)
{
    if (!std::exchange(piece.RangesChanged, true) && !piece.Assembled)
        _touched.push_back(&piece);
}

/// Lays the quads of all entries side by side: drawn anew, or from where they are kept.
void Painting::Assemble(Piece& piece)
{
    std::vector<CanvasVertex> quads;
    quads.reserve(size_t(piece.Used) * 4 + 64);
    piece.Reach.reset();
    for (Entry& entry : piece.Entries) {
        if (!entry.Of || entry.Of->_piece != &piece)
            continue;
        const CanvasVertex* kept = std::exchange(entry.Kept, nullptr);
        if (!kept && !entry.New)
            kept = piece.Quads() + size_t(entry.First) * 4;
        const size_t first = quads.size();
        if (kept && !entry.Of->_changed) {
            quads.insert(quads.end(), kept, kept + size_t(entry.Count) * 4);
        } else {
            Draw(entry);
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
        if (around.Softness != Vec2()) {
            range.Clip = around.Clip;
            range.Softness = around.Softness;
        }
        range.Mask = mask;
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
            if (piece.Entries[entry.Begin].Of)
                add(piece.Entries[entry.Begin], Mask::Remove);
            break;
        case Entry::More: {    // here come the ranges of that piece
            CanvasDrawing::Range& place = piece.Ranges.emplace_back();
            place.First = uint32_t(&entry - piece.Entries.data());
            break;
        }
        }
    }
}

// ---- the device's list

void Painting::Settle()
{
    for (Piece* piece : _touched) {
        FindRanges(*piece);
        const auto quads = uint32_t(piece->Fresh.size() / 4);
        if (!piece->Assembled || quads <= piece->Room)
            continue;
        piece->Room = quads + quads / 4;
        piece->Place = _end;
        piece->Used = 0;
        _end += piece->Room;
    }
    if (size_t(_end) * 4 > Drawing.Quads().size())
        SettleAnew();
    for (Piece* piece : std::exchange(_touched, {})) {
        if (!std::exchange(piece->Assembled, false))
            continue;
        const auto quads = uint32_t(piece->Fresh.size() / 4);
        const std::span<CanvasVertex> room = Drawing.Edit(piece->Place, std::max(quads, piece->Used));
        std::copy(piece->Fresh.begin(), piece->Fresh.end(), room.begin());
        std::fill(room.begin() + ptrdiff_t(piece->Fresh.size()), room.end(), CanvasVertex());    // ranges run over it
        piece->Used = quads;
        piece->Fresh = {};
    }
    if (std::exchange(_rangesChanged, false))
        CollectRanges();
}

/// Those of all pieces in their order. Where pieces lie side by side, ranges go on from one to the next.
void Painting::CollectRanges()
{
    std::vector<CanvasDrawing::Range>& ranges = Drawing.Ranges;
    ranges.clear();
    const auto add = [&](CanvasDrawing::Range range, uint32_t place) {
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
        const auto old = Drawing.Quads().subspan(size_t(piece.Place) * 4, piece.Assembled ? 0 : size_t(piece.Used) * 4);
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
    place(place, *_top);
    quads.resize(quads.size() + quads.size() / 2 / 4 * 4 + 256);
    Drawing.SetQuads(std::move(quads));
    _rangesChanged = true;
}

}
