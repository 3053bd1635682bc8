/*
 * Draws item tips as boxes of text beside an anchor: one main box and up to two that compare it
 * with worn cimelia. Show and ShowText hand their lines to ShowMain, which fills slot 0 through
 * BoxSlot::Lay, copies the results into shared state such as Box, Scale and ShownLines, and places
 * the box; ShowCompanions then relies on that state to line up the others. A slot keeps its rows,
 * pictures and bars in pools and uses them again at the next layout. Once the player is in the
 * world, Boot starts loading the tip data.
 */
#include "UI/Items/ZelkW5ItemTip.h"

#include "Base/Text.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Contest/ZelkSiege.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Protocol/Game/World/SoldierInitData.h"
#include "UI/Items/ItemDescription.h"
#include "UI/W5Kit/ZelkW5Letters.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Watcher.h"

namespace Zelk::UI::ZelkW5ItemTip {

namespace {

using Engine::Rect;
using Items::ItemPtr;
using JiLian::ZelkQianKun;
using TextAlign = Engine::Ui::Align;

constexpr float Gap = 6;    // to the anchor
constexpr float Shade = 0.6f;

float BoxW() { return ZelkW5Skin::On() ? 250 : Width; }
float FS() { return ZelkW5Skin::On() ? 14 : 12.5f; }
float FL() { return ZelkW5Skin::On() ? 15.5f : 14; }

// Measuring and drawing a row's left text both go through here, or the measured width would miss
// the added blanks.
Markup WithoutTabs(const Markup& text) { return Markup::Trusted(Base::Replace(text.Source(), "\t", "    ")); }

/// Where a box lies in a root, from the root's lower left corner.
Rect AreaIn(const UI::Box& root, const UI::Box& box)
{
    // The way goes through the screen because box and root may belong to canvases with different
    // cameras.
    const auto corner = [&](Vec2 local) {
        return root.FromScreen(box.ToScreen(local, box.CanvasCamera()), root.CanvasCamera()).value_or(Vec2());
    };
    const Rect& area = box.Area();
    const Vec2 low = corner({area.X, area.Y}), high = corner({area.Right(), area.Y + area.Height});
    return {low.X - root.Area().X, low.Y - root.Area().Y, high.X - low.X, high.Y - low.Y};
}

/// Small text never has fewer than ten pixels.
float ScaleFor(const UI::Box& root)
{
    const Rect& area = root.Area();
    const float pixels =
        root.ToScreen({0, area.Y + area.Height}, root.CanvasCamera()).Y - root.ToScreen({0, area.Y}, root.CanvasCamera()).Y;
    // Half a pixel per unit gives 10 / 0.5 / 12.5 = 1.6; from 0.8 pixels up the scale stays 1. The
    // lower bounds keep both divisions from zero.
    const float perUnit = (root.Canvas() ? pixels : float(Engine::Screen::Height())) / std::max(1.0f, root.Height());
    return std::max(1.0f, 10 / std::max(0.01f, perUnit) / 12.5f);
}

/// Parts of a box that are made when first needed, and used again by each layout.
template <typename Part>
struct Pool {
    std::vector<Ref<Part>> Made;
    // Parts handed out since the last HideRest. Those before this index are in use; Made itself
    // keeps its size between layouts.
    size_t Used = 0;

    Ref<Part> Next(const auto& make)
    {
        if (Used == Made.size())
            Made.push_back(make(std::to_string(Used)));
        Made[Used]->MyNode().SetActive(true);
        return Made[Used++];
    }
    // Ends a layout: parts beyond those used are hidden, and Used goes back to 0 so that the next
    // layout starts with the first part.
    void HideRest()
    {
        for (size_t i = std::exchange(Used, 0); i < Made.size(); i++)
            Made[i]->MyNode().SetActive(false);
    }
};

/// One box: the main one, or one that compares.
struct BoxSlot {
    Ref<UI::Box> box;
    Ref<Image> icon;
    Pool<Label> pool;
    Pool<Image> pics, bars;

    // Of the last layout.
    float scale = 1, width = 0;
    Rect iconRect;
    int32_t narrowed = 0;
    std::vector<std::pair<float, float>> barWidths;

    bool Shown() const { return box && box->MyNode().ActiveSelf(); }
    void Hide() const
    {
        if (box)
            box->SetActive(false);
    }
    void Lay(const Ref<UI::Box>& root, int32_t id, const std::vector<Line>& lines, bool withIcon);
    // Takes the top left corner of the box, with top counted upwards from the root's lower edge.
    void Put(float x, float top) const { ZelkW5Ui::Place(box, {0, 0}, {0, 1}, {x, top}); }

private:
    void Fill(const UI::Box& root, int32_t id, const std::vector<Line>& lines, bool withIcon);
    void Make(const Ref<UI::Box>& root);
    void Dress();
    Ref<Label> NextRow();
    float FontSize(const Line& line) const { return scale * (line.Font == 1 ? FL() : FS()); }
    float WidthOf(const Markup& text, float size);
    float TextRow(const Line& line, float y, bool withIcon);
    void PictureRow(const Line& line, float y);
    void Bar(float x, float y, float room, float share);
};

std::array<BoxSlot, 3> slots;

void BoxSlot::Make(const Ref<UI::Box>& root)
{
    constexpr int32_t aboveQuestions = 20;
    // A box under another root is given up. Resetting the slot also empties the pools, whose parts
    // hang in the old box and would otherwise be handed out again.
    if (box) {
        Hide();
        box->MyNode().Destroy();
    }
    *this = {};
    box = ZelkW5Ui::TL("W5EsyaIpucu", root, 0, 0, Width, 10);
    ZelkW5OverlayLayer::Make(box, aboveQuestions, false);
    box->Add<ZelkW5LettersExempt>();
    ZelkW5Ui::Img(box, Back);
    icon = ZelkW5Ui::Img(ZelkW5Ui::TL("Simge", box, 160, 0, IconSize, IconSize), Color());
    icon->SetKeepsAspect(true);
}

void UseSkinFont(const Ref<Label>& row)
{
    if (const auto font = ZelkW5Skin::On() ? ZelkW5Skin::BodyFont() : nullptr; font && row->Style().Font != font) {
        row->SetFont(font);
        ZelkW5Ui::Soft(row, Shade);
    }
}

// Lay repeats this, since the skin may come on after the box was made. The tests for frame and
// child avoid dressing a box twice, and the ground becomes the first sibling so that it lies
// behind icon and text.
void BoxSlot::Dress()
{
    if (!ZelkW5Skin::On())
        return;
    if (const auto frame = ZelkW5Skin::S("ipucu"); frame && box->Find<Image>()->Sprite() != frame)
        ZelkW5Ui::Img(box, frame, Color(), 1);
    if (!box->MyNode().FindChild("W5KitZemin"))
        ZelkW5Ui::Img(ZelkW5Ui::Stretch("W5KitZemin", box, 3, 3, 3, 3), Color::Of(14, 12, 10, 240))->MyNode().SetFirstSibling();
    std::ranges::for_each(pool.Made, UseSkinFont);
}

Ref<Label> BoxSlot::NextRow()
{
    return pool.Next([this](const std::string& number) {
        const auto row = ZelkW5Pieces::Caption(ZelkW5Ui::TL("Satir" + number, box, 8, 0, 204, 18), "",
                                               {.size = 12.5f, .align = TextAlign::TopLeft});
        ZelkW5Ui::Wrap(row, true);
        UseSkinFont(row);
        return row;
    });
}

/// Measured on the row that is used next.
float BoxSlot::WidthOf(const Markup& text, float size)
{
    // The row is taken and given back at once, so its text lasts until the next NextRow. Rows
    // already taken stay untouched, which lets TextRow measure in the middle of a line.
    const Ref<Label> row = NextRow();
    row->SetText(text);
    row->SetFontSize(size);
    pool.Used--;
    return row->PreferredWidth();
}

void BoxSlot::PictureRow(const Line& line, float y)
{
    float x = 8 * scale;
    for (const Picture& picture : line.Pics) {
        const Ref<Image> image = pics.Next([this](const std::string& number) {
            const Ref<Image> made = ZelkW5Ui::Img(ZelkW5Ui::TL("Resim" + number, box, 0, 0, 24, 24), Color());
            made->SetKeepsAspect(true);
            return made;
        });
        image->SetSprite(picture);
        image->SetEnabled(bool(picture));
        ZelkW5Ui::PlaceTL(&image->Box(), x, y, scale * line.PicW, scale * line.PicH);
        x += scale * line.PicStep;
    }
}

void BoxSlot::Bar(float x, float y, float room, float share)
{
    const float filled = room * std::clamp(share, 0.0f, 1.0f);
    // The full length comes first and the filled part lies over it. With room 120 and a share of
    // 0.25 the lengths are 120 and 30.
    for (const auto& [length, color] : {std::pair(room, ZelkW5Ui::Th().line), std::pair(filled, ZelkW5Ui::Th().gold)}) {
        const Ref<Image> image = bars.Next([this](const std::string& number) {
            return ZelkW5Ui::Img(ZelkW5Ui::TL("Cubuk" + number, box, 0, 0, 10, 6), Color());
        });
        image->SetColor(color);
        image->SetEnabled(length > 0);
        ZelkW5Ui::PlaceTL(&image->Box(), x, y, length, 6 * scale);
    }
    barWidths.emplace_back(room, filled);
}

/// Gives its height.
float BoxSlot::TextRow(const Line& line, float y, bool withIcon)
{
    const float left = 8 * scale, small = scale * FS();
    const Ref<Label> row = NextRow();
    row->SetText(WithoutTabs(line.Text));
    row->SetColor(line.Color);
    row->SetFontSize(FontSize(line));
    row->SetAlign(line.Align == Align::Left ? TextAlign::TopLeft : TextAlign::Top);
    // The width has to be set before the height is asked for, as the text wraps to it. A row is at
    // least 16 units high.
    const auto heightAt = [&](float rowWidth) {
        ZelkW5Ui::PlaceTL(&row->Box(), left, y, rowWidth, 18 * scale);
        row->Box().SetHeight(std::max(16 * scale, row->PreferredHeight()));
        return row->Box().Height();
    };
    // Laid over the full width first, to learn whether the row reaches the icon's height. In a box
    // of 250 at scale 1 the room then shrinks from 234 to 178, so the text ends at 186, left of
    // the icon at 190.
    float room = width - 2 * left, height = heightAt(room);
    if (withIcon && y < iconRect.Y + iconRect.Height && iconRect.Y < y + height) {
        room = width - 72 * scale;
        // The left text leaves 12 units before the right one but keeps at least two fifths of the
        // room: with 178, a right text of 60 leaves it 106, one of 150 leaves it 71.2.
        height = heightAt(line.Right ? std::max(0.4f * room, room - WidthOf(*line.Right, small) - 12 * scale) : room);
        narrowed++;
    }
    if (line.Bar >= 0) {
        // At scale 1, text of 80 in a room of 234 puts the bar at 96 with length 146, so it ends
        // at 242, the right margin. Text wider than half the room counts as half.
        const float text = std::min(room / 2, row->PreferredWidth());
        Bar(2 * left + text, y + (height - 6 * scale) / 2, std::max(left, room - text - left), line.Bar);
    }
    if (line.Right) {
        const Ref<Label> right = NextRow();
        right->SetText(*line.Right);
        right->SetColor(line.RightColor);
        right->SetFontSize(small);
        right->SetAlign(TextAlign::TopRight);
        ZelkW5Ui::PlaceTL(&right->Box(), left, y, room, height);
    }
    return height;
}

void BoxSlot::Lay(const Ref<UI::Box>& root, int32_t id, const std::vector<Line>& lines, bool withIcon)
{
    if (lines.empty())
        return Hide();
    if (!box || box->Parent() != root)
        Make(root);
    Dress();
    box->SetActive(true);
    const float least = ScaleFor(*root);
    scale = ZelkW5Mobil::On() ? std::max(least, ZelkW5Letters::Smallest * root->Height() / FS()) : least;
    Fill(*root, id, lines, withIcon);
    // A scale of 2 with a box of 1200 in a root of 900 becomes 1.5. It does not go below least, so
    // a very long tip can still be higher than the root.
    if (scale > least && box->Height() > root->Height()) {    // a phone shows all of a long one, in smaller letters
        scale = std::max(least, scale * root->Height() / box->Height());
        Fill(*root, id, lines, withIcon);
    }
    box->MyNode().SetLastSibling();
}

void BoxSlot::Fill(const UI::Box& root, int32_t id, const std::vector<Line>& lines, bool withIcon)
{
    barWidths.clear();
    narrowed = 0;
    // Widens the box until the longest pair fits on one line; 28 is two margins of 8 and a gap of
    // 12. The width stops 32 short of the root's, unless the usual box is wider than that: a need
    // of 410 in a root of 400 gives 368.
    float need = scale * BoxW();
    for (const Line& line : lines)
        if (line.Right && !line.Separator && line.Pics.empty())
            need = std::max(need, std::ceil(28 * scale + WidthOf(WithoutTabs(line.Text), FontSize(line))
                                            + WidthOf(*line.Right, scale * FS())));
    width = std::min(need, std::max(scale * BoxW(), root.Width() - 32));

    const Picture picture = withIcon ? Items::ZelkItemDb::Icon(id) : nullptr;
    const float offset = float(IconOffset(BuilderOf(id, Items::ZelkItemTipData::Get(id))) + 2);
    iconRect = {width - 60 * scale, scale * offset, IconSize * scale, IconSize * scale};
    icon->SetSprite(picture);
    icon->SetEnabled(bool(picture));
    ZelkW5Ui::PlaceTL(&icon->Box(), iconRect.X, iconRect.Y, iconRect.Width, iconRect.Height);

    float y = 6 * scale;
    for (const Line& line : lines) {
        if (line.Separator) {
            y += 10 * scale;
        } else if (!line.Pics.empty()) {
            PictureRow(line, y);
            y += scale * (line.PicH + 2);
        } else {
            y += TextRow(line, y, bool(picture)) + scale;
        }
    }
    // Has to follow the last row: it hides what a longer earlier layout left and rewinds the
    // pools.
    pool.HideRest();
    pics.HideRest();
    bars.HideRest();
    // A box of few lines still holds its icon.
    box->SetSize({width, std::max(y, picture ? iconRect.Y + iconRect.Height : 0) + 6 * scale});
}

void HideCompanions()
{
    CompanionTitles.clear();
    slots[1].Hide();
    slots[2].Hide();
}

// Keeps the box inside the root: a wanted top of 300 for a height of 500 becomes 500. If the box
// is higher than the root, its upper part is the one that shows.
float TopFor(float wanted, float height, const UI::Box& root) { return std::min(std::max(wanted, height), root.Height()); }

void ShowMain(const Ref<UI::Box>& root, const Ref<UI::Box>& at, int32_t id, std::vector<Line> lines, bool withIcon)
{
    HideCompanions();
    BoxSlot& main = slots[0];
    ShownLines = std::move(lines);
    main.Lay(root, id, ShownLines, withIcon);
    Box = main.box;
    if (!main.Shown())
        return;
    Scale = main.scale;
    LastWidth = main.width;
    IconRect = main.iconRect;
    Narrowed = main.narrowed;
    ShownBars = main.barWidths;

    const Rect anchor = AreaIn(*root, *at);
    // The right side is taken when it fits: in a root of 800, a box of 250 beside an anchor ending
    // at 500 reaches 756.
    const bool fitsRight = anchor.Right() + Gap + main.width <= root->Width();
    main.Put(fitsRight ? anchor.Right() + Gap : anchor.X - Gap - main.width,
             TopFor(anchor.Y + anchor.Height, main.box->Height(), *root));
}

/// The equipped cimelia that one in a bag could take the place of.
Items::ItemList Rivals(int32_t id, const Ctx& ctx)
{
    const auto awakened = [](const ItemWholeInfo* record) { return record && record->Hire && record->Hire->RandAdEffect; };
    Items::ItemList rivals;
    // The test for awakened comes before TrainEnough, which is given the Hire read through
    // Instance.
    if (!ItemDescription::IsPet(id) || !awakened(ctx.Instance.get()) || !ctx.Panel || !Items::ZelkPanels::IsBagLike(*ctx.Panel)
        || !ZelkQianKun::TrainEnough(ctx.Instance->Hire) || !Items::ZelkInventory::Instance)
        return rivals;
    for (int32_t x = 0; x < 3 && rivals.size() < 2; x++)
        if (const ItemPtr worn = Items::ZelkInventory::Instance->At(Items::ZelkPanels::HousecarlEquip, x, 0))
            if (awakened(worn->Raw.get()) && ZelkQianKun::WuXingOf(worn->ExcelId) == ZelkQianKun::WuXingOf(id))
                rivals.push_back(worn);
    return rivals;
}

/// All boxes in one row, the main one next to the anchor.
void ShowCompanions(const Ref<UI::Box>& root, const Ref<UI::Box>& at, const Items::ItemList& rivals, const Ctx& ctx)
{
    float total = slots[0].width, tallest = Box->Height();
    for (size_t k = 1; k <= rivals.size(); k++) {
        const ItemPtr& rival = rivals[k - 1];
        // Just the viewer's facts are passed on. Price and panel belong to the item pointed at,
        // and Owned adds the worn one's own.
        const auto lines = Build(rival->ExcelId, Owned(rival, {.PlayerLevel = ctx.PlayerLevel,
                                                               .PlayerProBit = ctx.PlayerProBit,
                                                               .PlayerSex = ctx.PlayerSex,
                                                               .CityLord = ctx.CityLord,
                                                               .PlayerRepute = ctx.PlayerRepute,
                                                               .PlayerGid = ctx.PlayerGid}));
        slots[k].Lay(root, rival->ExcelId, lines, true);
        slots[k].box->MyNode().Name = "W5EsyaIpucu_Karsilastirma" + std::to_string(k);
        CompanionTitles.push_back(lines.front().Text.Shown());
        total += slots[k].width;
        tallest = std::max(tallest, slots[k].box->Height());
    }
    const Rect anchor = AreaIn(*root, *at);
    const float top = TopFor(Box->Position().Y, tallest, *root);
    const bool toTheRight = anchor.X + anchor.Width / 2 < root->Width() / 2;
    // x is the left edge when the row runs right and the right edge when it runs left. With a root
    // of 1000, an anchor ending at 300 and a total of 750, it starts at 250 instead of 306, so
    // that the row fits.
    float x = toTheRight               ? std::max(0.0f, std::min(anchor.Right() + Gap, root->Width() - total))
              : anchor.X - Gap < total ? std::min(root->Width(), total)
                                       : anchor.X - Gap;
    for (size_t k = 0; k <= rivals.size(); k++) {
        slots[k].Put(toTheRight ? x : x - slots[k].width, top);
        x += toTheRight ? slots[k].width : -slots[k].width;
    }
    // Lay put the companions in front, so the main box goes back on top.
    Box->MyNode().SetLastSibling();
}

const Engine::StartHook itemTipHook("ZelkW5ItemTip", Engine::Wave::AfterFirstScene, &Boot);

}

void Boot()
{
    // Looks again at intervals until the own link is in the world, then starts the loading and
    // removes itself.
    ZelkW5Watcher::Keep("W5EsyaIpucuOnYukleme", 0.5f, [](ZelkW5Watcher& watcher) {
        if (Preloaded || !Systems::OwnLink() || !Systems::OwnLink()->InWorld)
            return;
        Preloaded = true;
        Items::ZelkItemTipData::PreloadAsync();
        watcher.MyNode().Destroy();
    });
}

void Show(const Ref<UI::Box>& root, const Ref<UI::Box>& at, int32_t id, const Ctx& ctx)
{
    ShowMain(root, at, id, Build(id, ctx), true);
    // Companions are placed by the main box, so they need it shown.
    if (const Items::ItemList rivals = Rivals(id, ctx); IsShown() && !rivals.empty())
        ShowCompanions(root, at, rivals, ctx);
}

void Show(const Ref<UI::Box>& root, const Ref<UI::Box>& at, int32_t id, const Ctx&, const std::vector<Line>& lines)
{
    ShowMain(root, at, id, lines, true);
}

// The id still sets the icon's offset, but no picture is drawn and rows keep their full width.
void ShowText(const Ref<UI::Box>& root, const Ref<UI::Box>& at, int32_t id, const std::vector<Line>& lines)
{
    ShowMain(root, at, id, lines, false);
}

void Hide()
{
    HideCompanions();
    slots[0].Hide();
    ShownLines.clear();
}

/// The leader of a guild that holds a city, as far as the map of power has told who holds them.
bool IsCityLord()
{
    const auto& modules = *Systems::ZelkSystems::Instance->Set;
    // Cities and guild are matched by name; HasOwner comes first so that a name without an owner
    // does not count.
    return modules.Guild->IsLeader() && std::ranges::any_of(modules.Siege->Cities, [&](const auto& city) {
               return city.second.HasOwner && city.second.OwnerName == modules.Guild->Name();
           });
}

Ctx Viewer()
{
    // What is not known yet keeps the default of Ctx. PlayerGid is left to Owned.
    Ctx ctx;
    if (const Systems::ZelkLink* link = Systems::OwnLink()) {
        ctx.PlayerName = link->SelfName();
        if (const auto& client = Systems::ZelkSystems::Instance->client; client && client->combat)
            ctx.PlayerLevel = client->combat->Level;
        if (link->SelfInit) {
            ctx.PlayerProBit = int32_t(link->SelfInit->Profession);
            ctx.PlayerSex = Game::ZelkClassCatalog::SexOf(ctx.PlayerProBit);
        }
        ctx.PlayerRepute = Systems::ZelkSystems::Instance->Set->Repute->Repute;
        ctx.CityLord = IsCityLord();
    }
    return ctx;
}

// Works on its own copy, so the given facts survive where the item adds none. A null item returns
// them unchanged, a count below 1 becomes 1, and a PlayerGid already set is kept.
Ctx Owned(const ItemPtr& it, Ctx c)
{
    if (!it)
        return c;
    c.Count = std::max(1, it->Count);
    if (it->Raw) {
        c.DealType = it->DealType;
        c.Wear = it->Wear;
        c.Upgrade = it->Upgrade;
        c.Star = it->Star;
        c.Instance = it->Raw;
        c.Panel = it->Panel;
    }
    if (const Systems::ZelkLink* link = Systems::OwnLink(); !c.PlayerGid && link && link->SelfInit && link->SelfInit->IdCard != 0)
        c.PlayerGid = link->SelfInit->IdCard;
    return c;
}

bool IsShown() { return slots[0].Shown(); }
bool IconShown() { return slots[0].icon && slots[0].icon->Enabled(); }

std::string Line::ToString() const
{
    // The first kind that matches wins, so a line with a bar leaves out its right text. Two
    // pictures, the second null, read like [resim ×2: name,-].
    if (Separator)
        return "----";
    if (Bar >= 0)
        return Base::Format("{0} [çubuk {1:0.##}]", Text.Shown(), Bar);
    if (Pics.empty())
        return Right ? Text.Shown() + " »" + Right->Shown() : Text.Shown();
    std::vector<std::string> names;
    for (const Picture& picture : Pics)
        names.push_back(picture ? picture->Name : "-");
    return Base::Format("[resim ×{0}: {1}]", names.size(), Base::Join(names, ","));
}

std::string ShownText()
{
    std::vector<std::string> texts;
    for (const Line& line : ShownLines)
        texts.push_back(line.ToString());
    return Base::Join(texts, "\n");
}

std::vector<Ref<UI::Box>> VisibleBoxes()
{
    std::vector<Ref<UI::Box>> boxes;
    for (const BoxSlot& slot : slots)
        if (slot.box && slot.box->MyNode().Active())
            boxes.push_back(slot.box);
    return boxes;
}

std::vector<std::pair<Rect, std::string>> RowRects()
{
    std::vector<std::pair<Rect, std::string>> rows;
    if (!slots[0].box)
        return rows;
    for (const Ref<Label>& row : slots[0].pool.Made) {
        if (!row->MyNode().ActiveSelf() || Base::Trim(row->ShownText()).empty())
            continue;
        const Rect ink = row->Ink();
        const Vec2 corner = row->Box().Position();
        // Turns the upward y of the ink into a distance down from the box's top: corner -40, ink y
        // -18 and height 14 give 40 + 18 - 14 = 44.
        if (ink.Width > 0)
            rows.emplace_back(Rect{corner.X + ink.X, -corner.Y - ink.Y - ink.Height, ink.Width, ink.Height}, row->ShownText());
    }
    return rows;
}

}
