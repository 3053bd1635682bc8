#pragma once

#include "Engine/Render/CanvasDrawing.h"
#include "Engine/Ui/Affine.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/PixelFrame.h"
#include "Engine/Ui/Quads.h"

#include <memory>
#include <vector>

namespace Zelk::Engine::Ui {

/// What reaches a graphic from above it. Lengths and places are those of the root canvas.
struct Surroundings {
    static constexpr float Far = 1e9f;

    float Alpha = 1;
    float PixelsPerUnit = 1;
    Affine Place;    // from the graphic's box
    Rect Clip{-Far, -Far, 2 * Far, 2 * Far};
    Vec2 Softness;        // of the clip's edges
    PixelFrame Frame;     // of the nearest box, the graphic's own included
    uint8_t Masks = 0;    // shapes that it lies in
    bool Hits = true;
    bool operator==(const Surroundings&) const = default;
};

/// One thing that is drawn, in order: a graphic, the end of what its shape cuts, or a piece with more of them.
struct Entry {
    enum Kind : uint8_t { Picture, Mask, MaskEnd, More };

    Kind What = Picture;
    bool OneColor = false;            // all around its quads: that of the graphic
    bool New = true;                  // never drawn yet
    Graphic* Of = nullptr;            // null once it is gone
    uint32_t First = 0, Count = 0;    // quads of the piece; some may be empty
    Surroundings Around;
    std::unique_ptr<Piece> Below;                // of More
    uint32_t Begin = 0;                          // of MaskEnd: the entry of the mask
    std::shared_ptr<Engine::Texture> Texture;    // that is drawn with: mostly the atlas,
    std::shared_ptr<Engine::Texture> Source;     // where it lies as long as somebody holds this
    std::shared_ptr<Engine::Material> Material;
    const CanvasVertex* Kept = nullptr;    // while a piece is put together: where its quads are now
};

/// A part of the tree whose graphics are drawn and changed together: a window, mostly. Its quads lie side by side, in order.
struct Piece {
    Piece() = default;
    Piece(Piece&&) = default;
    ~Piece();
    void NoteChange();
    const CanvasVertex* Quads() const { return Fresh.empty() ? Drawing->Quads().data() + size_t(Place) * 4 : Fresh.data(); }

    Box* Owner = nullptr;    // at its top
    Piece* Above = nullptr;
    uint32_t Index = 0;    // of its entry there
    Surroundings Outer;    // of the owner
    std::vector<Entry> Entries;
    std::vector<CanvasDrawing::Range> Ranges;
    std::optional<Rect> Reach;     // around all that the pointer may hit; found when somebody asks
    std::vector<Piece*> Inside;    // the pieces of its entries; found together with the reach
    uint8_t Asked = 0;             // so often for what the pointer hits, since its reach may have changed

    CanvasDrawing* Drawing = nullptr;
    uint32_t Place = 0, Used = 0, Room = 0;    // quads there
    std::vector<CanvasVertex> Fresh;           // all its quads, until they get there

    // Changes since the last update.
    bool AnyChanged = false;    // here or in the pieces below
    bool TreeChanged = false;
    std::vector<Box*> BelowChanged;
    std::vector<uint32_t> PicturesChanged;
    bool RangesChanged = false;
    bool Assembled = false;    // Fresh holds its quads, even when there are none
};

/// What a canvas draws. Only what has changed is looked at again.
class Painting {
public:
    explicit Painting(Canvas& canvas);
    ~Painting();

    static void Note(Box& box, Box::Change change);
    static void NotePicture(Graphic& graphic);
    static void Forget(Graphic& graphic);    // it is no longer active

    void Surround(const Surroundings& outer);
    bool Update();                                      // false when nothing had changed
    std::vector<Graphic*> HitsAt(const Vec2& point);    // topmost first; up to date only after an update
    CanvasDrawing Drawing;

    static inline uint32_t Comings = 0;    // how often something came or went

private:
    struct Inner {
        Surroundings Own;      // for the graphics of a node
        Surroundings Below;    // for what lies below it
    };
    Inner Enter(const Node& node, const Surroundings& outer) const;
    Surroundings Around(const Node& node, const Piece& piece) const;

    void Update(Piece& piece);
    bool IsPart(const Piece& piece) const;

    // After changes of the tree: the entries anew.
    void Gather(Piece& piece);
    void Walk(Piece& piece, Node& node, const Surroundings& outer);
    bool TakeOver(Piece& piece, Box& owner, const Surroundings& outer);
    void AddGraphic(Piece& piece, Graphic& graphic, Entry::Kind what, const Surroundings& around);
    void Carve(Piece& piece, Box& owner, const Surroundings& outer, size_t first);

    // After changes of places, clips and alphas.
    void Replace(Piece& piece, Node& node, const Surroundings& outer);

    // Quads.
    void Paint(Piece& piece, uint32_t entry);
    bool Recolor(Piece& piece, Entry& entry);    // false: it has to be painted
    std::span<CanvasVertex> RoomOf(Piece& piece, const Entry& entry);
    void Assemble(Piece& piece);
    void Draw(Entry& entry);    // into _quads
    static Engine::Color ColorOf(const Entry& entry);
    const std::shared_ptr<Texture>& UseAtlas(const std::shared_ptr<Texture>& picture);
    static void Pack(std::span<const Vertex> quads, CanvasVertex* into);
    void ChangeRanges(Piece& piece);
    void FindRanges(Piece& piece);

    // The device's list.
    void Settle();
    void SettleAnew();
    void CollectRanges();

    Canvas& _canvas;
    std::unique_ptr<Piece> _top;
    std::vector<Piece*> _touched;                    // assembled anew, or with other ranges
    std::vector<Piece*> _fresh;                      // gathered, not assembled yet
    std::vector<Piece*> _grown;                      // whose room has become too small
    std::vector<std::unique_ptr<Piece>> _retired;    // until the end of an update: lists may still name them
    Piece* _gathered = nullptr;                      // the piece that is gathered anew,
    Piece* _before = nullptr;                        // and what it was
    uint32_t _end = 0;                               // quads of the list that are taken
    bool _rangesChanged = true;
    Quads _quads;
};

}
