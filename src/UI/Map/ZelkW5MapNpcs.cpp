/*
 * Shows the icons of shops and services of one scene on the world map and runs the panel of
 * filters. Refresh makes the icons anew from the rows of ZelkFindPath only when the scene or the
 * table changes; otherwise it just places, sizes, shows or hides them. The state of the filters
 * lives in the settings, and ReadFilters copies it to _on, which Refresh tests, and to the check
 * marks. The filters for quests and monsters have no icons here: ZelkW5MapLive reads their
 * settings.
 */
#include "UI/Map/ZelkW5MapNpcs.h"

#include "Base/Log.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Settings/ZelkSettings.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Map/ZelkW5MapLive.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
namespace ZelkFindPath = Zelk::World::ZelkFindPath;
namespace ZelkSettings = Settings::ZelkSettings;

namespace {

// The values index Filters and _on, so the table must keep this order. The tenth filter has no
// name here, as no icon refers to it.
enum FilterIndex : int32_t { NoFilter = -1, Money, Smiths, Post, Dungeons, Tasks, Drugs, Storage, Guilds, Events };

struct Icon {
    int32_t Type;
    const char* Picture;
    int32_t Filter = NoFilter;
};
// Found by Type, not by position, as the numbers have gaps. An icon without a filter is shown
// whatever the boxes say.
constexpr Icon Icons[] = {
    {0, "RadarDlgWeaponShop", Smiths},
    {1, "RadarDlgDefendShop", Smiths},
    {2, "RadarDlgStorage", Storage},
    {3, "NpcShiChang"},
    {4, "NpcTanWei"},
    {5, "RadarDlgDakShop", Post},
    {6, "RadarDlgDrugShop", Drugs},
    {7, "RadarDlgBazzarShop"},
    {8, "RadarDlgAlcohol"},
    {9, "NpcMaFan"},
    {10, "Conjure_man"},
    {11, "RadarDlgYellowPic"},
    {32, "RadarDlgMoney", Money},
    {33, "RadarDlgFuBen", Dungeons},
    {34, "RadarDlgHuoDong", Events},
    {35, "RadarDlgCrops", Guilds},
    {ZelkW5MapNpcs::IconGroom, "RadarDlgMoney", Money},
};

Icon IconOf(int32_t type)
{
    const auto found = std::ranges::find(Icons, type, &Icon::Type);
    // An unknown type gets no picture, and Rebuild then makes no mark for it.
    return found == std::end(Icons) ? Icon{type, nullptr} : *found;
}

/// Right above `other` among its siblings, or right below it.
void PutBeside(const Ref<Box>& layer, const Ref<Box>& other, bool above)
{
    if (!layer)
        return;
    Node& node = layer->MyNode();
    // Places can be compared only under one parent. Failing that, a layer meant to be above goes
    // to the very bottom, and one meant to be below stays where it is.
    if (!other || other->MyNode().Parent() != node.Parent()) {
        if (above)
            node.SetFirstSibling();
        return;
    }
    // Taking the layer out moves `other` down by one if the layer came before it. From 2 to above
    // 5: 5 - 1 + 1 = 5, with `other` then at 4. From 6 to below 3: 3 - 0 + 0 = 3, which pushes
    // `other` to 4.
    const int now = node.SiblingIndex(), at = other->MyNode().SiblingIndex();
    if (const int wanted = at - (now < at) + above; wanted != now)
        node.SetSiblingIndex(wanted);
}

}

// In the same order as FilterIndex. The fifth key has the opposite sense: true means shown.
const std::array<ZelkW5MapNpcs::Filter, 10> ZelkW5MapNpcs::Filters{{
    {"CHECKBOX_QIANZHUANG", 92016, "ui_HideQianZhuangNPCRaderMark"},
    {"CHECKBOX_WUQI", 92017, "ui_HideWuQiNPCRaderMark"},
    {"CHECKBOX_YIZHAN", 92018, "ui_HideYiZhanNPCRaderMark"},
    {"CHECKBOX_FUBEN", 92019, "ui_HideFubenNPCRaderMark"},
    {.Name = "CHECKBOX_RENWU", .TextId = 92020, .Key = "ui_ShowMapTaskNPC", .Hides = false},
    {"CHECKBOX_YAODIAN", 92021, "ui_HideYaoNPCradarMark"},
    {"CHECKBOX_CANGKU", 92022, "ui_HideCangKuRerarMark"},
    {"CHECKBOX_BANGPAI", 92023, "ui_HideBangPaiRerarMark"},
    {"CHECKBOX_HUODONG", 92024, "ui_HideHuoDongRerarMark"},
    {"CHECKBOX_GUAIWU", 92025, "ui_HideMonsterRadarMark"},
}};

std::unique_ptr<ZelkW5MapNpcs> ZelkW5MapNpcs::Create(const Ref<Box>& map)
{
    if (!map)
        return nullptr;
    auto npcs = std::make_unique<ZelkW5MapNpcs>();
    npcs->Layer = Stretch("W5NpcIkonlar", map);
    // MapPoint lets icons through that are seen only in part; the mask cuts off what reaches past
    // the picture.
    npcs->Layer->Add<Engine::Ui::RectMask>();
    return npcs;
}

bool ZelkW5MapNpcs::MapPoint(float x, float z, const MapProjection& map, Vec2 picPx, Vec2& point)
{
    // The point is set even when the answer is false.
    point = map.ToMap({x, z});
    return map.Overlaps(point, picPx);
}

void ZelkW5MapNpcs::Order(const Ref<Box>& over, Ref<Box> under, const ZelkW5MapLive* live, const Ref<Box>& npcs)
{
    // A layer just placed becomes the new `under`, so the list below runs from top to bottom. A
    // null layer is passed over without breaking the chain.
    const auto putBelow = [&](const Ref<Box>& layer) {
        PutBeside(layer, under, /*above*/ false);
        if (layer)
            under = layer;
    };
    if (!live)
        return putBelow(npcs);
    // From bottom to top: over, objects, VIPs, team, relive points, quests, flashes, icons, enemy,
    // under. These three calls build on each other and must keep their order.
    PutBeside(live->ObjLayer, over, /*above*/ true);
    PutBeside(live->VipLayer, live->ObjLayer, /*above*/ true);
    PutBeside(live->TeamLayer, live->VipLayer, /*above*/ true);
    for (const Ref<Box>& layer : {live->EnemyLayer, npcs, live->FlashLayer, live->TaskLayer, live->ReliveLayer})
        putBelow(layer);
}

// ---- icons

const char* ZelkW5MapNpcs::PictureOf(int32_t iconType) { return IconOf(iconType).Picture; }
int32_t ZelkW5MapNpcs::FilterOf(int32_t iconType) { return IconOf(iconType).Filter; }

const char* ZelkW5MapNpcs::HideKeyOf(int32_t iconType)
{
    return FilterOf(iconType) == NoFilter ? nullptr : Filters[size_t(FilterOf(iconType))].Key;
}

bool ZelkW5MapNpcs::Drawn(int32_t iconType, const std::function<bool(std::string_view)>& hidden)
{
    // Types 0 to 50 can be drawn, -1 can't. An empty `hidden` hides nothing, and it isn't asked
    // about a type without a key.
    return iconType >= 0 && iconType < IconMax && !(hidden && HideKeyOf(iconType) && hidden(HideKeyOf(iconType)));
}

std::shared_ptr<Sprite> ZelkW5MapNpcs::Pic(const char* picture) const
{
    return !picture ? nullptr : Sprites ? Sprites(picture) : ZelkLayouts::SpriteOf("RADAR_DLG", picture);
}

size_t ZelkW5MapNpcs::ShownOf(int32_t iconType) const
{
    // Spare marks past Count keep their old type but are inactive, so they don't count.
    return size_t(std::ranges::count_if(
        _marks, [&](const Mark& mark) { return mark.row.IconType == iconType && mark.rect->MyNode().ActiveSelf(); }));
}

void ZelkW5MapNpcs::Rebuild()
{
    // Refresh must have set Scene and _rows before. Marks are only filled here; Refresh then
    // places them and switches them on.
    Rebuilds++;
    Count = 0;
    for (const ZelkFindPath::Row& row : *_rows) {
        const auto picture =
            row.Kind != ZelkFindPath::Kind::Monster && row.Scene == Scene ? Pic(PictureOf(row.IconType)) : nullptr;
        if (!picture)
            continue;
        if (Count == _marks.size()) {
            Mark& added = _marks.emplace_back();
            added.rect = R("Npc", Layer, {}, {}, {OrigPx, OrigPx});
            added.image = Img(added.rect, Color());
        }
        Mark& mark = _marks[Count++];
        mark.row = row;
        mark.picture = PictureOf(row.IconType);
        // The sprite's own size decides whether the icon overlaps the picture; it is drawn at
        // OrigPx times the scale.
        mark.picPx = picture->Size();
        mark.image->SetSprite(picture);
    }
    for (size_t i = Count; i < _marks.size(); i++)
        _marks[i].rect->SetActive(false);
}

void ZelkW5MapNpcs::Refresh(int32_t scene, float coverage)
{
    if (!Layer)
        return;
    // Compares the pointers, not the rows. Holding _rows keeps the old table alive, so a new one
    // can't turn up at the same address. Scene starts empty, so the first call builds.
    if (scene != Scene || ZelkFindPath::Rows() != _rows) {
        Scene = scene;
        _rows = ZelkFindPath::Rows();
        Rebuild();
    }
    KeepOrder();
    // Read at each refresh, so a setting changed elsewhere takes effect without SetFilter.
    ReadFilters();

    const MapProjection map{coverage, Layer->Size()};
    Shown = 0;
    for (const Mark& mark : std::span(_marks).first(Count)) {
        const int32_t filter = FilterOf(mark.row.IconType);
        Vec2 point;
        const bool isShown =
            (filter == NoFilter || _on[size_t(filter)]) && MapPoint(float(mark.row.X), float(mark.row.Z), map, mark.picPx, point);
        mark.rect->SetActive(isShown);
        if (!isShown)
            continue;
        // The map point goes in unshifted, unlike in ZelkW5MapLive::Put, whose marks are anchored
        // in the middle.
        mark.rect->SetPosition(point);
        mark.rect->SetSize(Vec2{OrigPx, OrigPx} * map.MarkScale());
        Shown++;
    }
}

// ---- filters

bool ZelkW5MapNpcs::FilterOn(int32_t index)
{
    // A negative index turns huge as size_t and gives false. With Hides true, a setting of false
    // means on; with Hides false, a setting of true does.
    return size_t(index) < Filters.size() && ZelkSettings::GetBool(Filters[size_t(index)].Key) != Filters[size_t(index)].Hides;
}

void ZelkW5MapNpcs::SetFilter(int32_t index, bool on)
{
    if (size_t(index) >= Filters.size())
        return;
    // The inverse of FilterOn: switching on a filter with Hides true stores false, and one with
    // Hides false stores true.
    ZelkSettings::Set(Filters[size_t(index)].Key, on != Filters[size_t(index)].Hides);
    // A failed save is only logged; the new value still takes effect below.
    if (SaveOnChange && !ZelkSettings::Save())
        Base::Log::Warning("[W5-HARITA] süzgeç kaydedilemedi: {0}", ZelkSettings::LastNote);
    ReadFilters();
}

void ZelkW5MapNpcs::ReadFilters()
{
    for (size_t i = 0; i < Filters.size(); i++) {
        _on[i] = FilterOn(int32_t(i));
        // FilterMarks is empty until BuildFilters has run, but Refresh may call this earlier.
        if (i < FilterMarks.size() && FilterMarks[i])
            FilterMarks[i]->SetEnabled(_on[i]);
    }
}

void ZelkW5MapNpcs::ForceOpenDefaults()
{
    constexpr std::pair<const char*, bool> wanted[] = {
        {"ui_HidePlayerRadarMark", false}, {"ui_HideNPCRadarMark", false}, {"ui_ShowMapTaskNPC", true}};
    // Nothing is saved here. ui_ShowMapTaskNPC is also the key of a filter, so that box is ticked
    // again at each opening, while the other nine stay as they were.
    for (const auto& [key, value] : wanted)
        if (ZelkSettings::GetBool(key) != value)
            ZelkSettings::Set(key, value);
}

void ZelkW5MapNpcs::OnMapOpened()
{
    ForceOpenDefaults();
    // Must come after the forced values, or _on and the check marks would lag behind until the
    // next refresh.
    ReadFilters();
}

void ZelkW5MapNpcs::ShowFilters(bool on)
{
    if (FilterPanel)
        FilterPanel->SetActive(on);
}

Ref<Box> ZelkW5MapNpcs::BuildFilters(const Ref<Box>& window, float x, float y)
{
    // Two columns of 116 and two margins of 9 make PanelW, 250; five rows of 26 and the margins
    // make PanelH, 148. An eleventh filter would need a higher panel.
    constexpr float columnW = 116, markInset = 3.96f;
    FilterPanel = Panel(R("W5HaritaSuzgec", window, {0, 1}, {x, -y}, {PanelW, PanelH}, {1, 1}), /*shadow*/ true, /*opaque*/ true);
    FilterPanel->Get<Image>()->PointerTarget = true;
    const auto& own = Th().win;
    // The window's own picture comes first, then the kit's. With neither, the box is a plain area
    // in the ink colour.
    const auto boxPicture = own && own->checkBg ? own->checkBg
                            : ZelkW5Kit::Load() ? ZelkW5Kit::Load()->checkboxBackground
                                                : nullptr;
    const auto markPicture = own && own->checkMark ? own->checkMark
                             : ZelkW5Kit::Load()   ? ZelkW5Kit::Load()->checkboxMark
                                                   : nullptr;

    for (int32_t i = 0; i < int32_t(Filters.size()); i++) {
        const Filter& filter = Filters[size_t(i)];
        // Filled row by row: filter 5 is in the second column and third row, at x = 9 + 116 = 125
        // and y = 9 + 52 = 61.
        const Ref<Box> row =
            TL(filter.Name, FilterPanel, PanelPad + columnW * float(i % 2), PanelPad + RowH * float(i / 2), columnW, RowH);
        // The index is copied into the handler, but `this` is only held, so the object must
        // outlive the panel's clicks.
        FilterBoxes.push_back(MakeClickable(row, [this, i] { SetFilter(i, !FilterOn(i)); }));
        const Ref<Box> box = TL("Kutu", row, 0, 2, BoxPx, BoxPx);
        Img(box, boxPicture, boxPicture ? Color() : Th().ink.WithAlpha(0.9f))->SetKeepsAspect(true);
        const Ref<Image> mark = Img(Stretch("Isaret", box, markInset, markInset, markInset, markInset), markPicture, Th().goldHi);
        mark->SetKeepsAspect(true);
        const Ref<Label> label = ZelkW5Pieces::Caption(row, "Yazi", {26, 0, 88, RowH}, ZelkW5Wording::Text(filter.TextId),
                                                       {.size = Th().sizeSecondary, .color = Th().txt, .minSize = 10});

        row->Add<ZelkW5HoverRelay>();
        // Added in the order of Filters, as ReadFilters pairs them by index. Building the panel
        // twice would break that pairing.
        FilterMarks.push_back(mark);
        FilterLabels.push_back(label);
    }
    ReadFilters();
    return FilterPanel;
}

}
