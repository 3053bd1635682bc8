// How the UI stands in text assets: its components in trees of nodes, and fonts.

#include "Base/Errors.h"
#include "Base/Format.h"
#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/KnownComponent.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Fitters.h"
#include "Engine/Ui/Grid.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Outline.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/ShapeMask.h"
#include "Engine/Ui/Slider.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"

namespace Zelk::Engine::Ui {

/// "place 12 40 100 24": x, y, width and height from the upper left corner of the parent, y down. Else a record.
void ReadField(FieldReader& in, Placement& place)
{
    // The short form pins both anchors and the pivot to the parent's upper left corner. As y goes
    // up in a Placement, the second number changes sign: "12 40 100 24" gives position (12, -40)
    // and sizeDelta (100, 24).
    if (in.NextIsNumber()) {
        float parts[4];
        in.Numbers(parts, 4, 4);
        place = {{0, 1}, {0, 1}, {0, 1}, {parts[0], -parts[1]}, {parts[2], parts[3]}};
        return;
    }
    in.EachEntry([&](std::string_view name) {
        // The table refers to the members of place itself, so reading a part writes straight into
        // it, and parts that the record doesn't name keep their values.
        const struct {
            std::string_view Name;
            Vec2& Value;
        } parts[] = {{"anchorMin", place.AnchorMin},
                     {"anchorMax", place.AnchorMax},
                     {"pivot", place.Pivot},
                     {"position", place.Position},
                     {"sizeDelta", place.SizeDelta}};
        for (const auto& part : parts)
            if (part.Name == name)
                return ReadField(in, part.Value);
        if (name != "anchor")
            return in.Skip();
        // "anchor" stands for both corners at once: the minimum is read and then copied to the
        // maximum.
        ReadField(in, place.AnchorMin);
        place.AnchorMax = place.AnchorMin;
    });
}

void ReadField(FieldReader& in, Insets& insets)    // left, bottom, right, top; one number stands for all
{
    // Between one and four numbers are asked for. A lone 8 becomes 8, 8, 8, 8.
    float parts[4];
    if (in.Numbers(parts, 1, 4) == 1)
        std::fill(parts, parts + 4, parts[0]);
    insets = {parts[0], parts[1], parts[2], parts[3]};
}

namespace {

// No code here uses these objects by name; they do their work by being constructed.
const KnownComponent<Box> box;
const KnownComponent<Button> button;
const KnownComponent<Canvas> canvas;
const KnownComponent<CoverFitter> coverFitter;
const KnownComponent<Grid> grid;
const KnownComponent<Group> group;
const KnownComponent<Image> image;
const KnownComponent<InputField> inputField;
const KnownComponent<Label> label;
const KnownComponent<Outline> outline;
const KnownComponent<RawImage> rawImage;
const KnownComponent<RectMask> rectMask;
const KnownComponent<ScrollBar> scrollBar;
const KnownComponent<ScrollView> scrollView;
const KnownComponent<ShapeMask> shapeMask;
const KnownComponent<Slider> slider;
const KnownComponent<TextFitter> textFitter;
const KnownComponent<Toggle> toggle;

const Assets::Kind<Font> fonts({
    .Extensions = {".ttf", ".otf", ".ttc"},
    .Read = [](Assets::File& file) -> Assets::Finish<Font> {
        // A part that isn't known is refused here, before any loading is arranged.
        if (!file.Part.empty() && file.Part != "capitals" && file.Part != "turkishCapitals")
            throw Base::DataFormatError(Base::Format("{0}: a font has no part '{1}'", file.Name, file.Part));
        // The loading itself is left to the returned function, which therefore owns copies of the
        // path and name instead of referring to file. The part "capitals" of "ui/a.ttf" is named
        // "ui/a.ttf#capitals".
        return [path = file.FullName, name = file.Part.empty() ? "" : file.Path + "#" + file.Part] {
            const std::shared_ptr<Font> font = Font::Load(path, name);
            // The default font goes to the end of the list, behind any fallbacks the loaded font
            // already has.
            font->Fallbacks.push_back(Font::Default());
            return font;
        };
    },
    .StandIn = [] { return Font::Default(); },
    .PartsInFile = true,
});

}

}
