/*
 * Builds the layers that a live map lays over its picture, and the marks on them. Create comes
 * first, because the other methods put their boxes into its layers. BuildVips replaces its whole
 * set at each call, while NewMark, AddReliveMark and AddTaskMark add a single mark. Sizes that use
 * _map.MarkScale() are fixed when the mark is made, so the map's size has to be known by then.
 * Hover texts go through AddTip.
 */
#include "UI/Map/ZelkW5MapLive.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Hud/ZelkW5RadarGates.h"
#include "UI/Hud/ZelkW5RadarVips.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/W5Fx/ZelkW5UiGfx.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

constexpr int32_t EnemyAnimation = 223;

}

std::unique_ptr<ZelkW5MapLive> ZelkW5MapLive::Create(const Ref<Box>& map, const Ref<ZelkW5Tooltip>& tip)
{
    if (!map)
        return nullptr;
    // The mask cuts off marks that reach over the edge of the map.
    const auto addLayer = [&](const char* name) {
        const Ref<Box> layer = Stretch(name, map);
        layer->Add<Engine::Ui::RectMask>();
        return layer;
    };
    std::unique_ptr<ZelkW5MapLive> live(new ZelkW5MapLive);
    live->_mapRect = map;
    live->_tip = tip;
    // Layers made later lie above earlier ones, so this order decides which marks cover others;
    // the enemy's comes last and on top.
    live->ObjLayer = addLayer("W5CanliNesneler");
    live->VipLayer = addLayer("W5VipNoktalari");
    live->TeamLayer = addLayer("W5TakimNoktalari");
    live->ReliveLayer = addLayer("W5DirilmeNoktalari");
    live->TaskLayer = addLayer("W5GorevNoktalari");
    live->FlashLayer = addLayer("W5Flaslar");
    live->EnemyLayer = addLayer("W5DusmanIsareti");
    live->_bossPicture = ZelkLayouts::SpriteOf("RADAR_DLG", "PIC_BOSS");
    return live;
}

void ZelkW5MapLive::AddTip(const Ref<Image>& image, std::function<std::string()> text) const
{
    // Without a tooltip the image ignores the pointer, so it doesn't get in the way of the map
    // below.
    image->PointerTarget = bool(_tip);
    if (_tip)
        ZelkW5TipOn::Add(&image->Box(), _tip, std::move(text));
}

std::shared_ptr<ZelkW5MapLive::Mark> ZelkW5MapLive::NewMark(const Ref<Box>& layer, size_t index) const
{
    const auto mark = ZelkW5RadarObjs::NewMark(layer, _bossPicture, int32_t(index));
    // The tip shares ownership of the mark, so the name can be read for as long as the tip exists,
    // and a changed name shows without a new tip.
    AddTip(mark->edge, [mark] { return mark->name; });
    return mark;
}

void ZelkW5MapLive::BuildVips(const VipList* list)
{
    // Boxes and marks go together, since the marks refer to the boxes. A null list therefore just
    // empties the layer.
    VipLayer->MyNode().ClearChildren();
    _vipMarks.clear();
    if (!list)
        return;
    for (const Game::ZelkRadarVipInfo& vip : *list) {
        const char* const name = ZelkW5RadarVips::PictureOf(vip.IconType);
        // Types without a picture are skipped, so an index into _vipMarks need not match one into
        // the list.
        if (!name)
            continue;
        const auto picture = ZelkW5RadarVips::Pic(name);
        VipMark& mark = _vipMarks.emplace_back();
        mark.vip = vip;
        mark.picture = name;
        mark.name = ZelkTexts::Format(ZelkTexts::Get(vip.NameTextId)).Shown();
        mark.image =
            ZelkW5RadarVips::MakeMark(VipLayer, Base::Format("Vip_{0}", vip.Erid), name, picture, _map.MarkScale(), mark.rect);
        // Kept in unscaled units. Without a picture the scale is taken out of the box again: on a
        // map 768 wide the scale is 768 / 512 = 1.5, and a box of 48 gives 32.
        mark.picPx = picture ? picture->Size() : mark.rect->Size() / _map.MarkScale();
        // The text is copied, so the tip doesn't depend on the mark's place in _vipMarks.
        AddTip(mark.image, [text = mark.name] { return text; });
    }
}

void ZelkW5MapLive::AddReliveMark()
{
    if (ReliveTipText.empty())
        ReliveTipText = ZelkW5Wording::Text(ReliveTip).Shown();
    // The last argument makes the box hang from its point by the upper left corner, the way
    // MapProjection::Overlaps reckons.
    const Ref<Box> rect =
        R(Base::Format("Dirilme{0}", _reliveMarks.size()), ReliveLayer, Middle, {}, RelivePx * _map.MarkScale(), {0, 1});
    _reliveMarks.push_back({rect, ZelkW5RadarGates::MakeDoorIcon(rect)});
    AddTip(_reliveMarks.back().image, [text = ReliveTipText] { return text; });
}

void ZelkW5MapLive::AddTaskMark()
{
    constexpr float side = 12;
    // This size isn't scaled with the map. The core is inset by 3 on each side, which leaves 6 of
    // the 12.
    const Ref<Box> rect = R(Base::Format("GorevNoktasi{0}", _taskMarks.size()), TaskLayer, Middle, {}, {side, side});
    TaskMark& mark = _taskMarks.emplace_back();
    mark.rect = rect;
    mark.ring = Img(rect, Ring(55), Th().goldHi);
    mark.core = Img(Stretch("Ic", rect, 3, 3, 3, 3), Circle(), Th().cinnabar);
    mark.arrow = R("Ok", rect, Middle, {}, {side, side});
    ZelkW5Pieces::Caption(Stretch("Glif", mark.arrow), "▲", {.size = side, .color = Th().goldHi, .align = Align::Center});
    // The tip refers to the mark itself and so follows changes of its name. _taskMarks must not
    // move its elements while such tips exist.
    AddTip(mark.ring, [&mark] { return mark.name; });
}

void ZelkW5MapLive::BuildRing(RingMark& mark, const char* name, const Ref<Box>& layer, const Color& color) const
{
    mark.rect = R(name, layer, Middle, {}, {FlashPx, FlashPx});
    // Reaches 2 beyond the coloured ring on every side and is made first, so it lies beneath as an
    // outline.
    Img(Stretch("Kenar", mark.rect, -2, -2, -2, -2), Ring(60), Th().ink);
    mark.ring = Img(Stretch("Halka", mark.rect), Ring(55), color);
}

void ZelkW5MapLive::BuildEnemy()
{
    if (const auto animation = ZelkW5UiGfx::Get(EnemyAnimation)) {
        EnemyMark.rect = R("Dusman", EnemyLayer, Middle, {}, animation->Size);
        ZelkW5UiGfx::Play(Img(Stretch("Gfx", EnemyMark.rect), Color()), EnemyAnimation);
    } else {
        BuildRing(EnemyMark, "Dusman", EnemyLayer, Th().cinnabar);
    }
    // An invisible image over the whole mark takes the pointer, whether the animation or the ring
    // was built. Its tip reads the name through this object, which has to outlive it.
    AddTip(Img(EnemyMark.rect, Color{0, 0, 0, 0}), [this] { return EnemyMark.name; });
}

}
