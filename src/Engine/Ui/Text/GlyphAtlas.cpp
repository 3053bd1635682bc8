#include "Engine/Ui/Text/GlyphAtlas.h"

#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Shader.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/DistanceField.h"

namespace Zelk::Engine::Ui::GlyphAtlas {

namespace {

constexpr int Width = 4096;
constexpr int FirstHeight = 1024, LastHeight = 4096;    // growing stalls a frame: the first windows must not cause it

/// Frames. Should more letters be shown than there is room for, it doesn't help to begin anew at once.
constexpr int64_t Patience = 600;

bool lacksRoom = false;
int64_t beganAt = -Patience;

struct Shelf {
    int Bottom = 0, Height = 0, Used = 0;
};

struct Atlas {
    std::shared_ptr<Texture> Picture;
    int Height = 0;
    std::vector<Shelf> Shelves;

    Atlas() { Grow(FirstHeight); }

    void Grow(int height)
    {
        const auto old = std::exchange(Picture, std::make_shared<Texture>(Width, height, Texture::Format::Alpha));
        Height = height;
        Picture->Name = "Glyphs";
        if (!Shelves.empty())
            Picture->SetAlpha(0, 0, Width, old->Height(), old->Alpha());
        Shader::Globals().SetTexture("_Glyphs", Picture);
    }

    Shelf* Place(int width, int height)
    {
        // Shelves come in steps, so that letters of nearly one height share them.
        const int step = (height + 7) / 8 * 8;
        for (Shelf& shelf : Shelves)
            if (shelf.Height == step && shelf.Used + width <= Width)
                return &shelf;
        const int bottom = Shelves.empty() ? 0 : Shelves.back().Bottom + Shelves.back().Height;
        if (width > Width || bottom + step > LastHeight)
            return nullptr;
        while (bottom + step > Height)
            Grow(Height * 2);
        return &Shelves.emplace_back(Shelf{bottom, step, 0});
    }

    void BeginAnew()
    {
        Shelves.clear();
        Grow(Height);    // another texture: what is still being drawn keeps the old one
        Edition++;
        Emptied.Raise();
        Canvas::RedrawAll();
    }
};

Atlas& TheAtlas()
{
    static Atlas atlas;
    return atlas;
}

/// Before the frame's texts are drawn. Those in the world notice by themselves.
const FrameStep step("Layout", "A new atlas of letters", {.After = "Fading controls"}, [] {
    if (!lacksRoom || Time::Frame() - beganAt < Patience)
        return;
    lacksRoom = false;
    beganAt = Time::Frame();
    TheAtlas().BeginAnew();
});

}

const std::shared_ptr<Texture>& Picture() { return TheAtlas().Picture; }

std::optional<Rect> Add(const DistanceField& field)
{
    Atlas& atlas = TheAtlas();
    Shelf* shelf = atlas.Place(field.Width, field.Height);
    if (!shelf) {
        lacksRoom = true;
        return {};
    }
    const int x = shelf->Used, y = shelf->Bottom;
    shelf->Used += field.Width;
    atlas.Picture->SetAlpha(x, y, field.Width, field.Height, field.Bytes);
    return Rect{float(x), float(y), float(field.Width), float(field.Height)};
}

}
