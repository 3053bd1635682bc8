#include "Engine/Assets/AssetKind.h"
#include "Engine/Ui/Text/Font.h"

namespace Zelk::Engine {

namespace {

const Assets::Kind<Ui::Font> fonts({
    .Extensions = {".ttf", ".otf", ".ttc"},
    .Read = [](Assets::File& file) -> Assets::Finish<Ui::Font> {
        return [name = file.FullName] { return Ui::Font::Load(name); };
    },
    .StandIn = [] { return Ui::Font::Default(); },
});

}

}
