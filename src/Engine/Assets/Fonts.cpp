/*
 * Makes font files loadable as assets: each gets the default font added to its Fallbacks, and the
 * default font itself stands in for a damaged one.
 */
#include "Engine/Assets/AssetKind.h"
#include "Engine/Ui/Text/Font.h"

namespace Zelk::Engine {

namespace {

const Assets::Kind<Ui::Font> fonts({
    .Extensions = {".ttf", ".otf", ".ttc"},
    .Read = [](Assets::File& file) -> Assets::Finish<Ui::Font> {
        // The name is copied into the closure, which runs after Read has returned.
        return [name = file.FullName] {
            const std::shared_ptr<Ui::Font> font = Ui::Font::Load(name);
            font->Fallbacks.push_back(Ui::Font::Default());
            return font;
        };
    },
    .StandIn = [] { return Ui::Font::Default(); },
});

}

}
