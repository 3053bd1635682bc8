// The menu's two buttons that are not borrowed from the legacy HUD.
#include "UI/Hud/ZelkW5Hud.h"
#include "Base/Text.h"
#include "Engine/Render/Sprite.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Character/ZelkStarChartUi.h"
#include "UI/Hud/HudParts.h"
#include "UI/Services/ZelkW5WarFlagUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

// Gives the war flag and star soul buttons their behaviour, and reads the finished rows back for
// tests. UpdateStarSoul settles whether the star soul button is active, SetStarSoul records and
// paints the answer, and StarSoulClick obeys it. LevelOf gives 0 while the client, its Self or its
// combat part is absent, and the decision waits for a level of at least 1.
int32_t LevelOf(const Ref<ZelkGameClient>& client)
{
    return client && client->Self && client->combat ? client->combat->Level : 0;
}

}

void ZelkW5Hud::WarFlagClick()
{
    if (ZelkW5WarFlagUi::Instance)
        ZelkW5WarFlagUi::Instance->Toggle();
}

void ZelkW5Hud::StarSoulClick()
{
    if (!StarSoulActive)
        return;
    // The level is read again at the click, apart from the decision made on entering, so an active
    // button may still answer with the warning alone.
    if (LevelOf(_ui->client) < StarSoulMinLevel)
        ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "yildiz", ZelkNoticeOut::T(StarSoulLowLevelText), "79179:YH.91");
    else if (_ui->StarChart)
        _ui->StarChart->Toggle();
}

/// Decided once each time that the player enters the world.
void ZelkW5Hud::UpdateStarSoul(bool inWorld)
{
    // While the level is below 1 nothing is recorded, so a later call tries again. Leaving the
    // world needs no level and switches the button off at once.
    if (inWorld == _starSoulDecided || (inWorld && LevelOf(_ui->client) < 1))
        return;
    _starSoulDecided = inWorld;
    SetStarSoul(inWorld && StarSoulEnabledAtInit(Game::ZelkSystemSwitcher::On("XingHunEquipSwitch", true), LevelOf(_ui->client)));
}

void ZelkW5Hud::SetStarSoul(bool active)
{
    if (!StarSoulButton)
        return;
    StarSoulActive = active;
    StarSoulButton->SetInteractable(active);
    _starGround->SetColor(active ? Color() : Color{0.45f, 0.45f, 0.45f, 0.85f});
    // Exists only where ToolbarArt found no picture for the button.
    if (_starFallback)
        _starFallback->SetColor(active ? Color() : Color{0.5f, 0.5f, 0.5f, 0.55f});
}

// ---- for tests

std::vector<ZelkW5Hud::RingFit> ZelkW5Hud::RingFits() const
{
    std::vector<RingFit> fits;
    for (const Ref<Box>& row : {_menu, _menuExtra})
        for (const Ref<Image>& icon : row ? row->MyNode().All<Image>(true) : std::vector<Ref<Image>>()) {
            const Box& box = icon->Box();
            const Ref<Box> spot = box.Parent();
            const std::string& name = spot->MyNode().Name;
            if (!icon->Sprite() || box.MyNode().Name == "Parlama" || !(name.starts_with("Menu_") || name.starts_with("Ek_")))
                continue;
            const Vec2 whole = icon->Sprite()->Size();
            const Engine::Rect content = SpriteContent(*icon->Sprite());
            // Works back from the finished layout to what FitInRing was asked for: an icon that it
            // placed gives its fill again as Fill, and an Offset of zero.
            const float k = std::min(box.Width() / whole.X, box.Height() / whole.Y);
            fits.push_back({.Name = box.MyNode().Name,
                            .Fill = std::max(content.Width, content.Height) * k / (spot->Width() * RingInner),
                            .Offset = box.Position() + (content.Center() - whole / 2) * k,
                            .HitSize = icon->HitInsets().Within(box.Area()).Size()});
        }
    return fits;
}

std::string ZelkW5Hud::MenuBadges() const
{
    std::vector<std::string> keys;
    // KeyBadge names its text node "Harf", which tells the badges from other labels in the row.
    for (const Ref<Label>& label : _menu ? _menu->MyNode().All<Label>(true) : std::vector<Ref<Label>>())
        if (label->MyNode().Name == "Harf")
            keys.push_back(label->Text());
    return Base::Join(keys, " ");
}

std::shared_ptr<Sprite> ZelkW5Hud::WarFlagIconSprite() const
{
    // Null when the button's target is something other than an image.
    const auto* const image = WarFlagButton ? dynamic_cast<const Image*>(WarFlagButton->Target().Get()) : nullptr;
    return image ? image->Sprite() : nullptr;
}

}
