/*
 * Draws a map picture under a fixed player mark by moving the picture's UV window, not a box.
 * Build stores callbacks for the map's name, the position and the yaw, and Refresh asks them from
 * LateUpdate: a new name loads another picture, the position then sets the window, and the yaw
 * turns the cone. The scale comes from a table that is read once and kept.
 */
#include "UI/Hud/ZelkRadarView.h"

#include "Base/Text.h"
#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/ShapeMask.h"
#include "UI/Hud/HudParts.h"
#include "UI/Kit/ZelkLayouts.h"

namespace Zelk::UI {

using namespace HudParts;

Ref<ZelkRadarView> ZelkRadarView::Build(const Ref<Box>& view, std::function<std::string_view()> map, std::function<Vec2()> pos,
                                        std::function<float()> yawDeg)
{
    const auto picture = [](std::string_view name) { return ZelkLayouts::SpriteOf("RADAR_DLG", name); };
    const Ref<ZelkRadarView> radar = view->Add<ZelkRadarView>();
    radar->_map = std::move(map);
    radar->_pos = std::move(pos);
    radar->_yaw = std::move(yawDeg);

    const auto shape = picture("Pic_Alpha");
    Img(view, shape, shape ? Color() : Color{0, 0, 0, 0.35f});
    // The shape just cuts the map and stays unseen; without one, the dark fallback is drawn as a
    // background.
    view->Get<Engine::Ui::ShapeMask>()->SetShowsGraphic(!shape);

    radar->_picture = Stretch("RadarHarita", view)->Add<Engine::Ui::RawImage>();
    radar->_picture->PointerTarget = false;
    radar->_picture->SetEnabled(false);

    if (const auto cone = picture("RadarDlgViewDirPic")) {
        radar->_cone = ZelkW5Ui::R("BakisKonisi", view, Middle, {}, cone->Size(), BottomCenter);
        Img(radar->_cone, cone);
    }
    const auto player = picture("RadarDlgPlayerPic");
    Img(Pinned("Oyuncu", view, Middle, {}, player ? player->Size() : Vec2{7, 7}), player,
        player ? Color() : Color::Of(255, 224, 64));
    return radar;
}

float ZelkRadarView::Coverage(std::string_view map)
{
    // Names match whatever their case. A missing file or a row without a number in its second
    // column leaves the map unlisted, which reads as -1.
    static const auto table = [] {
        std::map<std::string, float, Base::LessIgnoreCase> metres;
        const auto file = Engine::Assets::Load<Engine::Assets::TextFile>("ZelkUI/Radar/radar");
        for (const Base::TextRow& row : Base::TextTable(file ? file->Text : std::string()))
            if (const auto value = row.Float(1))
                metres[std::string(Base::Trim(row.Text(0)))] = *value;
        return metres;
    }();
    const auto found = table.find(map);
    return found == table.end() ? -1 : found->second;
}

bool ZelkRadarView::HasMap() const { return _picture && _picture->Texture(); }

void ZelkRadarView::ShowMap(std::string_view name)
{
    // Kept even if no picture is found, so Refresh does not try to load the same name again at
    // every frame.
    MapShown = name;
    _picture->SetTexture(name.empty() ? nullptr : Engine::Assets::Load<Engine::Texture>("ZelkUI/Radar/" + MapShown));
    _picture->SetEnabled(HasMap());
    if (const float listed = Coverage(name); listed > 0)
        _coverage = listed;
}

void ZelkRadarView::Refresh()
{
    if (const std::string_view name = _map ? _map() : std::string_view(); name != MapShown)
        ShowMap(name);
    if (_picture->Enabled() && _pos) {
        const Vec2 center = _pos() / _coverage;
        // UVs are shares of the whole picture. With 200 m in view and 2048 m covered, share is
        // about 0.098; a player at (1024, 512) gives the centre (0.5, 0.25) and a window that
        // starts near (0.451, 0.201).
        const float share = viewMeters / _coverage;
        _picture->SetUv({center.X - share / 2, center.Y - share / 2, share, share});
    }
    // The last yaw is remembered, so the cone is touched only after a change.
    if (const float yaw = _yaw ? _yaw() : 0; _cone && yaw != std::exchange(_coneYaw, yaw))
        _cone->Turn(-yaw);
}

}
