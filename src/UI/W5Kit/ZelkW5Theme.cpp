/*
 * Loads the theme and the kits on first use and keeps them. Current falls back to the defaults in
 * code if no packaged theme loads, and has Complete fill empty pictures and fonts from the kits.
 */
#include "UI/W5Kit/ZelkW5Theme.h"

#include "Engine/Assets/DataAsset.h"
#include "Engine/Assets/Template.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Text/Font.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Kit.h"

namespace Zelk::UI {

namespace {

const Engine::Assets::Data<ZelkW5Theme> theme;
const Engine::Assets::Data<ZelkW5Kit> kit;
const Engine::Assets::Data<ZelkW5WinKit> winKit;
const Engine::Assets::Data<ZelkW5HudKit> hudKit;

std::shared_ptr<ZelkW5Theme> current;

template <typename Kit>
const std::shared_ptr<Kit>& LoadOnce()
{
    // One static for each kit type. A failed load is kept too, so it isn't tried again.
    static const std::shared_ptr<Kit> kit = Engine::Assets::Load<Kit>(Kit::ResourcePath);
    return kit;
}

void Complete(ZelkW5Theme& theme)
{
    if (!theme.hud)
        theme.hud = ZelkW5HudKit::Load();
    if (!theme.win)
        theme.win = ZelkW5WinKit::Load();
    const std::shared_ptr<ZelkW5Kit>& login = ZelkW5Kit::Load();
    if (!theme.title && login)
        theme.title = login->title;
    // The login kit's font comes first, then that of the game's labels; the title has no such
    // second choice.
    if (!theme.body)
        theme.body = login && login->body ? login->body : Game::ZelkLabel::Font();
}

}

const std::shared_ptr<ZelkW5Kit>& ZelkW5Kit::Load() { return LoadOnce<ZelkW5Kit>(); }
const std::shared_ptr<ZelkW5WinKit>& ZelkW5WinKit::Load() { return LoadOnce<ZelkW5WinKit>(); }
const std::shared_ptr<ZelkW5HudKit>& ZelkW5HudKit::Load() { return LoadOnce<ZelkW5HudKit>(); }

const ZelkW5Theme& ZelkW5Theme::Current()
{
    if (!current) {
        current = Engine::Assets::Load<ZelkW5Theme>(ResourcePath);
        if (!current) {
            current = std::make_shared<ZelkW5Theme>();
            current->Name = "W5Theme (kod)";
        }
        Complete(*current);
    }
    return *current;
}

// Skips Complete. References from Current may dangle afterwards, unless someone else owns the old
// theme.
void ZelkW5Theme::Use(std::shared_ptr<ZelkW5Theme> theme) { current = std::move(theme); }

}
