/*
 * Keeps the packaged tables of items, shapes, icons, figures, shop rows and star colours in memory
 * and answers lookups in them. Db() runs Load, which fills the shared tables through one reader
 * function per file, called row by row. An icon is found step by step: the item's id gives its
 * definition, that its shape, the shape an icon id, and the icon id a place on a sheet, from which
 * a sprite is cut on first request. Prices are worked out by ItemPricing from a second form of the
 * definition that Shared builds.
 */
#include "Features/Items/ZelkItemDb.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/Texture.h"
#include "GameData/Items/ItemPricing.h"

namespace Zelk::Items {

using Base::Format;
using Base::TextRow;
using Engine::Color;
using Engine::Sprite;
using GameData::Items::ItemValueCalc;

namespace {

// Sheets are numbered 0 to 7 and stars 0 to 20.
constexpr int32_t Sheets = 8, Stars = 21;
// Place types 0 to 7 use the icons 959 to 966.
constexpr int32_t FirstPlaceIcon = 959, PlaceTypes = 8;    // icons for items that have none of their own

// Cut stays empty until IconById first needs it, and is then shared by later requests.
struct IconPlace {
    int32_t Sheet = 0;
    Engine::Rect Area;
    std::shared_ptr<Sprite> Cut = {};
};

// ShopGroups holds copies of the rows in Shop, so a change to a row has to be made in both. The
// names in Figures are matched without regard to case.
struct ItemTables {
    Base::OrderedMap<int32_t, ZelkItemDef> Defs;
    std::unordered_map<int32_t, ZelkItemShape> Shapes;
    std::unordered_map<int32_t, IconPlace> Icons;
    std::map<std::string, std::vector<std::string>, Base::LessIgnoreCase> Figures;
    std::vector<ZelkShopRow> Shop;
    std::map<int32_t, std::vector<ZelkShopRow>> ShopGroups;
    std::array<Color, Stars> StarColors;
};

// Never destroyed: its sprites must not go after the graphics device, when the program ends.
std::optional<ItemTables>& tables = *new std::optional<ItemTables>();

// A file that isn't there leaves its table empty, without a message from here. Rows with fewer
// than leastCells cells are skipped. The readers write straight into tables, which must exist by
// then.
void ReadRows(const char* name, size_t leastCells, void (*read)(const TextRow&))
{
    const auto file = Engine::Assets::Load<Engine::Assets::TextFile>(std::string(ZelkItemDb::Res) + name);
    if (!file)
        return;
    for (const TextRow& row : Base::TextTable(file->Text))
        if (row.Count() >= leastCells)
            read(row);
}

std::string Unescape(std::string_view cell)
{
    if (!Base::Contains(cell, "\\"))
        return std::string(cell);
    return Base::Replace(Base::Replace(Base::Replace(cell, "\\n", "\n"), "\\t", "\t"), "\\\\", "\\");
}

void ReadDef(const TextRow& row)
{
    using Def = ZelkItemDef;
    // Pairs a column with the whole-number field it fills, so a new field of that kind needs just
    // a line here. Columns 1, 2, 3, 16, 18 and 23 need other types or a conversion and are read
    // below.
    static constexpr std::pair<size_t, int32_t Def::*> numbers[] = {{0, &Def::Id},
                                                                    {4, &Def::DressPos},
                                                                    {5, &Def::Level},
                                                                    {6, &Def::NeedLevel},
                                                                    {7, &Def::NeedProfession},
                                                                    {8, &Def::NeedSex},
                                                                    {9, &Def::UseCooldown},
                                                                    {10, &Def::SuitId},
                                                                    {11, &Def::WearMax},
                                                                    {12, &Def::ShapeId},
                                                                    {13, &Def::PlaceType},
                                                                    {14, &Def::DealFlags},
                                                                    {15, &Def::MaxStack},
                                                                    {17, &Def::ContainNum},
                                                                    {19, &Def::IsMatching},
                                                                    {20, &Def::PreciousValue},
                                                                    {21, &Def::InstantImbibeRate},
                                                                    {22, &Def::SkillId}};
    Def def;
    // The fallback is -1 for these fields, whatever default the struct gives them. A MaxStack of
    // -1 still counts as not stackable.
    for (const auto& [column, field] : numbers)
        def.*field = row.Int(column, -1);
    def.Name = Unescape(row.Text(1));
    def.Desc = Unescape(row.Text(2));
    def.TableType = ItemTableType(row.Int(3, -1));
    def.Price = row.Float(16, 0);
    def.EffectTime = row.Float(18, 0);
    // ReadRows lets rows of 23 cells through, which end at column 22. The fallback of -1 then
    // allows the depot; a 0 in the cell forbids it.
    def.CanInDepot = row.Int(23, -1) != 0;
    tables->Defs.Set(def.Id, def);
}

void ReadShape(const TextRow& row)
{
    ZelkItemShape shape;
    shape.Id = row.Int(0, -1);
    shape.IconId = row.Int(1, -1);
    shape.IconExId = row.Int(2, -1);
    // An empty cell leaves GroundMesh without a value, rather than with an empty name.
    if (!row.Text(3).empty())
        shape.GroundMesh = row.Text(3);
    shape.DropFxId = row.Int(4, -1);
    // The cell lists parts by profession: "2:a,3:b" gives part a to 2 and b to 3. An entry with no
    // colon, or with nothing before it, is skipped; one whose profession isn't a number goes under
    // -1.
    for (const std::string_view entry : Base::Split(row.Text(5), ','))
        if (const size_t colon = entry.find(':'); colon != entry.npos && colon > 0)
            shape.Parts[Base::ParseInt(entry.substr(0, colon)).value_or(-1)] = entry.substr(colon + 1);
    tables->Shapes[shape.Id] = shape;
}

// Stores just where the icon lies. No sheet is loaded here, so reading the table costs no
// textures.
void ReadIcon(const TextRow& row)
{
    const auto pixels = [&](size_t column) { return float(row.Int(column, -1)); };
    tables->Icons[row.Int(0, -1)] = {.Sheet = row.Int(1, -1), .Area = {pixels(2), pixels(3), pixels(4), pixels(5)}};
}

void ReadFigure(const TextRow& row)
{
    const std::vector<std::string_view> parts = Base::Split(row.Text(1), ',');
    // The parts are views that own no text, so they are copied into strings that can outlive the
    // file.
    tables->Figures[std::string(row.Text(0))] = {parts.begin(), parts.end()};
}

// The row goes into both lists: Shop serves ShopRow, and ShopGroups keeps the rows of one group
// together in file order.
void ReadShopRow(const TextRow& row)
{
    const ZelkShopRow line{.Row = row.Int(0, -1),
                           .Group = row.Int(1, -1),
                           .Page = row.Int(2, -1),
                           .ItemId = row.Int(3, -1),
                           .PricePara = row.Float(4, 0),
                           .BuyCooldown = row.Int(5, -1),
                           .UnitPrice = row.Int(6, -1)};
    tables->Shop.push_back(line);
    tables->ShopGroups[line.Group].push_back(line);
}

void ReadStarColor(const TextRow& row)
{
    // The fallback of -1 becomes 255 in the cast, so a channel without a number is at full
    // strength.
    const auto channel = [&](size_t column) { return uint8_t(row.Int(column, -1)); };
    // Other stars would fall outside the array. Stars without a row keep the default colour.
    if (const int32_t star = row.Int(0, -1); star >= 0 && star < Stars)
        tables->StarColors[size_t(star)] = Color::Of(channel(1), channel(2), channel(3));
}

// Lookups call this before they touch tables directly, as in their comparisons with end(), because
// tables is empty until Load has run.
ItemTables& Db()
{
    ZelkItemDb::Load();
    return *tables;
}

// Gives 0 for a null item and also when the calculation throws a Base::Error, so 0 may mean that
// there is no price. A count below 1 is priced as 1.
int32_t PriceOf(const ZelkItemDef* d, int32_t count, int32_t star, ItemValueCalc kind)
{
    try {
        return d ? GameData::Items::ItemPricing::Calc(d->Shared(), std::max(1, count), kind, star) : 0;
    } catch (const Base::Error&) {
        return 0;
    }
}

}

// Built on the first call and kept in the definition, so later changes to the fields here don't
// reach it. A field that the price rules come to need must be copied here too; Name, Desc,
// TableType, DressPos and CanInDepot are not.
const GameData::Items::ItemDef& ZelkItemDef::Shared() const
{
    if (_shared)
        return *_shared;
    GameData::Items::ItemDef& shared = _shared.emplace();
    shared.Id = Id;
    shared.Level = Level;
    shared.NeedLevel = NeedLevel;
    shared.NeedProfession = NeedProfession;
    shared.NeedSex = NeedSex;
    shared.UseCooldown = UseCooldown;
    shared.SuitId = SuitId;
    shared.WearMax = WearMax;
    shared.ShapeId = ShapeId;
    shared.PlaceType = PlaceType;
    shared.DealFlags = DealFlags;
    shared.FoldNum = MaxStack;
    shared.ContainNum = ContainNum;
    shared.Stackable = Stackable();
    shared.PreciousValue = PreciousValue;
    shared.IsMatching = IsMatching;
    shared.EffectTime = EffectTime;
    shared.Price = Price;
    shared.InstantImbibeRate = InstantImbibeRate;
    shared.SkillId = SkillId;
    return shared;
}

std::string ZelkItemDef::ToString() const { return Format("{0} '{1}'", Id, Name); }
// Looks the item up anew on each call, so a copied row still finds its item after Reload. Null for
// an unknown id.
const ZelkItemDef* ZelkShopRow::Def() const { return ZelkItemDb::Get(ItemId); }

void ZelkItemDb::Load()
{
    if (tables)
        return;
    // Has to come before the readers, which write into it. It also marks the load as done: files
    // that were missing are not tried again until Reload.
    tables.emplace();
    // The numbers are the fewest cells a row must have to be read.
    ReadRows("esya", 23, ReadDef);
    ReadRows("esya_sekil", 6, ReadShape);
    ReadRows("esya_simge", 6, ReadIcon);
    ReadRows("esya_figur", 2, ReadFigure);
    ReadRows("dukkan", 7, ReadShopRow);
    ReadRows("esya_renk", 4, ReadStarColor);
    if (tables->Defs.Empty())
        Base::Log::Warning("[ZELK] eşya tablosu yok ({0}esya): tools/SampleClient ile üretin", Res);
}

// Sprites that callers still hold live on through their shared pointers; later requests cut new
// ones.
void ZelkItemDb::Reload()
{
    tables.reset();
    Load();
}

// Asks tables directly, since Db() would load them. A load that found no items counts as not
// loaded.
bool ZelkItemDb::Loaded() { return tables && !tables->Defs.Empty(); }
int32_t ZelkItemDb::Count() { return int32_t(Db().Defs.Count()); }
int32_t ZelkItemDb::ShapeCount() { return int32_t(Db().Shapes.size()); }
int32_t ZelkItemDb::IconCount() { return int32_t(Db().Icons.size()); }
const ZelkItemDef* ZelkItemDb::Get(int32_t id) { return Db().Defs.Find(id); }

std::vector<const ZelkItemDef*> ZelkItemDb::All()
{
    std::vector<const ZelkItemDef*> all;
    for (const auto& [id, def] : Db().Defs)
        all.push_back(&def);
    return all;
}

std::string ZelkItemDb::Name(int32_t id)
{
    const ZelkItemDef* def = Get(id);
    // An item whose name is empty is shown by its number too.
    return def && !def->Name.empty() ? def->Name : Format("#{0}", id);
}

const ZelkItemShape* ZelkItemDb::Shape(int32_t shapeId)
{
    const auto found = Db().Shapes.find(shapeId);
    return found == tables->Shapes.end() ? nullptr : &found->second;
}

// Null both for an unknown shape and for a shape that has no part for this profession.
const std::string* ZelkItemDb::PartFor(int32_t shapeId, int32_t profession)
{
    const ZelkItemShape* shape = Shape(shapeId);
    return shape && shape->Parts.contains(profession) ? &shape->Parts.at(profession) : nullptr;
}

const std::vector<std::string>* ZelkItemDb::FigureDefaults(std::string_view figure)
{
    const auto found = Db().Figures.find(figure);
    return figure.empty() || found == tables->Figures.end() ? nullptr : &found->second;
}

// A star outside 0 to 20 gets the default colour, without loading the tables.
Color ZelkItemDb::StarColor(int32_t star) { return star >= 0 && star < Stars ? Db().StarColors[size_t(star)] : Color(); }

std::shared_ptr<Sprite> ZelkItemDb::Icon(int32_t excelId, bool equipView, bool inHand)
{
    const ZelkItemDef* def = Get(excelId);
    const ZelkItemShape* shape = def ? Shape(def->ShapeId) : nullptr;
    // An item in hand without a shape gets no icon, provided that shapes were read at all. With an
    // empty shape table it goes on to the icon of its place.
    if (!def || (!shape && inHand && ShapeCount() > 0))
        return nullptr;
    if (shape) {
        // With IconId 10 and IconExId 20 the bag shows 10 and the equipment view 20. If one of the
        // two is negative, the other serves both views.
        const bool worn = shape->IconId < 0 || (equipView && shape->IconExId >= 0);
        if (auto icon = IconById(worn ? shape->IconExId : shape->IconId))
            return icon;
    }
    // Reached when there is no shape or its icon can't be had. Place type 3 gives icon 959 + 3 =
    // 962.
    return def->PlaceType >= 0 && def->PlaceType < PlaceTypes ? IconById(FirstPlaceIcon + def->PlaceType) : nullptr;
}

std::shared_ptr<Sprite> ZelkItemDb::IconById(int32_t iconId)
{
    const auto found = Db().Icons.find(iconId);
    // ReadIcon files a row without a usable id under -1, so a negative id is refused even if it is
    // found.
    if (iconId < 0 || found == tables->Icons.end())
        return nullptr;
    IconPlace& icon = found->second;
    // The sheet is asked for just while there is no sprite yet. If it can't be loaded, Cut stays
    // null and the next call tries again.
    if (const auto sheet = icon.Cut ? nullptr : Sheet(icon.Sheet)) {
        icon.Cut = Sprite::Of(sheet, icon.Area);
        icon.Cut->Name = Format("esya_simge_{0}", iconId);
    }
    return icon.Cut;
}

std::shared_ptr<Engine::Texture> ZelkItemDb::Sheet(int32_t i)
{
    return i >= 0 && i < Sheets ? Engine::Assets::Load<Engine::Texture>(Format("{0}Icons/esya_atlas_{1}", Res, i)) : nullptr;
}

const std::vector<ZelkShopRow>& ZelkItemDb::ShopGroup(int32_t group)
{
    // Lives as long as the program, so that a reference can be returned for an unknown group.
    static const std::vector<ZelkShopRow> none;
    const auto found = Db().ShopGroups.find(group);
    return found == tables->ShopGroups.end() ? none : found->second;
}

const ZelkShopRow* ZelkItemDb::ShopRow(int32_t row)
{
    const std::vector<ZelkShopRow>& rows = Db().Shop;
    // Tries the row's own number as its index first: row 12 is found at once if it stands at index
    // 12. Otherwise the list is searched, and a negative number, huge as size_t, goes that way
    // too.
    if (size_t(row) < rows.size() && rows[size_t(row)].Row == row)
        return &rows[size_t(row)];
    const auto found = std::ranges::find(rows, row, &ZelkShopRow::Row);
    return found == rows.end() ? nullptr : &*found;
}

int32_t ZelkItemDb::SellPrice(const ZelkItemDef* d, int32_t count, int32_t star)
{
    return PriceOf(d, count, star, ItemValueCalc::PlayerSell);
}

int32_t ZelkItemDb::BuyBackPrice(const ZelkItemDef* d, int32_t count, int32_t star)
{
    return PriceOf(d, count, star, ItemValueCalc::BuyBack);
}

}
