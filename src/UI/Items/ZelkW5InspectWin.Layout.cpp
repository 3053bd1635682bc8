/*
 * Builds the widgets of the inspect window once and later puts the skin on them. Build makes the
 * window, then the equipment page with head, model and cells, then the attributes page, and ends
 * by emptying it all through FillEquip. The builders leave their widgets in members, which the
 * Fill methods write to and Dress restyles. Sizes and cell places come from ZelkW5CharWin, so a
 * change there moves this window too. Each cell reports the pointer to MouseOn and MouseOff.
 */
#include "UI/Items/ZelkW5InspectWin.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItem.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5F2ItemCell.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using ZelkW5Pieces::Caption;
using ZelkW5Skin::Gold;
using ZelkW5Skin::GoldHi;
using ZelkW5Ui::Img;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TL;

namespace {

constexpr float EquipW = ZelkW5CharWin::EquipW, AttributesW = 280, CellSize = 52;
constexpr bool Bold = true;

// The image starts disabled; SetCell or FillEquip enables it once there is a sprite and a reason
// to show it.
Ref<Image> Hidden(const Ref<Box>& place, const std::shared_ptr<Sprite>& picture, const Color& color)
{
    const Ref<Image> image = Img(place, picture, color);
    image->SetKeepsAspect(true);
    image->SetEnabled(false);
    return image;
}

// The key must be in Rows: the result of the search is dereferenced as it is, without a test for
// the end.
std::string LabelOf(std::string_view key)
{
    return ZelkNoticeOut::T(std::ranges::find(ZelkW5InspectModel::Rows, key, &ZelkW5InspectModel::Row::Key)->Label);
}

// Without a skin picture of that name the image keeps the look it was built with, so Dress may ask
// for pictures that a skin lacks.
void UseSkinPicture(const Ref<Image>& image, const std::string& name, const Color& color = {})
{
    if (ZelkW5Skin::S(name))
        ZelkW5Skin::Img(&image->Box(), name, color);
}

}

std::unique_ptr<ZelkW5InspectWin> ZelkW5InspectWin::Build(ZelkW5Windows& host)
{
    constexpr float top = 70, pageHeight = ZelkW5CharWin::H - top - 16;
    // MakeCell takes the pet pictures from this legacy window, so it must exist. The test stands
    // before the constructor, which would already set Instance and the tap hook.
    if (!host.Ui->Items || !host.Ui->Items->Equip)
        return nullptr;
    auto made = std::make_unique<ZelkW5InspectWin>(host);
    ZelkW5InspectWin* const self = made.get();
    self->Win = ZelkW5Window::Create(host.Scaled, "W5Incele", "W5.WIN.CHARACTER", {ZelkW5CharWin::W, ZelkW5CharWin::H});
    ZelkW5Skin::Centre(self->Win);
    // The raw pointer stays good when made is returned, since moving a unique_ptr doesn't move the
    // object.
    self->Win->CloseRequest = [self] { self->ExitButton(); };
    self->Win->Body->SetOffsets({}, {});
    // This page spans 18 to 18 + EquipW, and the attributes begin at EquipW + 34, which leaves a
    // gap of 16.
    const Ref<Box> equipment = TL("Ekipman", self->Win->Rect(), 18, top, EquipW, pageHeight);
    self->BuildHead(equipment);
    self->BuildModel(equipment);
    self->BuildCells(equipment);
    self->BuildAttributes(TL("Nitelikler", self->Win->Rect(), EquipW + 34, top, AttributesW, pageHeight));
    // Has to follow the builders of the head, the model and the cells, as it writes to their
    // labels, symbol and slots.
    self->FillEquip({}, {});
    self->WhenDressed([self] { self->Dress(); });
    return made;
}

void ZelkW5InspectWin::BuildHead(const Ref<Box>& page)
{
    constexpr float middle = EquipW / 2;
    _name = Caption(page, "text_XingMing", {12, -2, EquipW - 24, 36}, "",
                    {.size = 24, .color = GoldHi, .bold = Bold, .align = Align::Center});
    // Class and level meet around the middle: the class is right-aligned and ends 12 before it,
    // the level caption starts 4 after it.
    _cls =
        Caption(page, "text_ZhiYe", {12, 32, middle - 24, 22}, "", {.size = 16, .color = HeadCol, .align = Align::MidlineRight});
    _lvlCap = Caption(page, "Baslik_LV", {middle + 4, 32, 28, 22}, "LV", {.size = 14, .color = Gold, .bold = Bold});
    const float number = middle + (ZelkW5Mobil::On() ? 37 : 32);    // the caption's letters grow there
    _lvl = Caption(page, "text_DengJi", {number, 32, EquipW - 12 - number, 22}, "", {.size = 16, .color = Gold, .bold = Bold});

    // The hud theme may be missing; the bar then gets no fill picture, just the xp colour.
    const auto& hud = ZelkW5Ui::Th().hud;
    _exp = ZelkW5Bar::Create(TL("Tecrube", page, 40, 64, EquipW - 188, 16), hud ? hud->xpFill : nullptr, ZelkW5Ui::Th().xp);
    if (hud && hud->xpBackground)
        Img(&_exp->trough->Box(), hud->xpBackground, Color(), 4);
    _exp->Set(0, true);

    PictureTexts = {"LV", ZelkUiText::T("W5.SEVIYE.LVUP")};
    LevelUp = ZelkW5Button::Create(page, "levelup", PictureTexts.back(), ZelkW5Button::Kind::Ghost);
    ZelkW5Ui::PlaceTL(LevelUp->Rect(), EquipW - 136, 58, 96, 28);
    LevelUp->button->SetInteractable(false);
}

void ZelkW5InspectWin::BuildModel(const Ref<Box>& page)
{
    const auto [x, y, width, height] = ZelkW5CharWin::ModelRect;
    // The symbol takes 0.6 of the width but at most 180: a width of 250 gives 150, one of 400
    // gives 180 instead of 240. It is centred across and sits 20 above the middle.
    const float side = std::min(0.6f * width, 180.0f);
    const Ref<Box> model = TL("Model", page, x, y, width, height);
    _glow = Img(Stretch("Isik", model, -20, 20, -20, 60), ZelkW5Ui::SoftShadow(), ZelkW5Ui::Th().gold.WithAlpha(0.1f));
    // The halo is measured from the bottom edge: at a width of 200 it starts 46.8 above it, is
    // 43.2 high and so ends 3.6 above it.
    _halo = Img(TL("Halka", model, 0.05f * width, height - 0.234f * width, 0.9f * width, 0.216f * width), ZelkW5Ui::SoftShadow(),
                {0, 0, 0, 0.55f});
    _symbol = Hidden(TL("Sembol", model, (width - side) / 2, (height - side) / 2 - 20, side, side), nullptr, {1, 1, 1, 0.5f});
}

void ZelkW5InspectWin::BuildCells(const Ref<Box>& page)
{
    for (size_t column = 0; column < ZelkW5CharWin::SideColumns.size(); column++)
        for (size_t row = 0; row < ZelkW5CharWin::SideColumns[column].size(); row++) {
            // A negative place means a pet cell, counted backwards: -1 is pet 0, -2 is pet 1, -3
            // is pet 2. Other places are equipment positions and become the keys of _cells.
            // MakeCell repeats this conversion for x, so the two must change together.
            const int32_t place = ZelkW5CharWin::SideColumns[column][row];
            (place < 0 ? _pets.at(size_t(-1 - place)) : _cells[place]) =
                MakeCell(page, place, ZelkW5CharWin::SlotAt(column, row));
        }
}

ZelkW5InspectWin::Cell ZelkW5InspectWin::MakeCell(const Ref<Box>& page, int32_t place, Vec2 at)
{
    const bool pet = place < 0;
    const int32_t x = pet ? -1 - place : place, panel = pet ? Items::ZelkPanels::HousecarlEquip : Items::ZelkPanels::Equipment;
    Cell cell;
    cell.Slot = ZelkW5Slot::Create(page, (pet ? "Hizmetkar_" : "Yuva_") + std::to_string(x), at.X, at.Y, CellSize, {}, true);
    const Ref<Box> box = cell.Slot->Rect(), silhouette = Stretch("Siluet", box, 9, 9, 9, 9);
    // A Lock is made for pet cells alone. Equipment cells leave it null, which is why SetCell
    // tests it before use.
    if (const Ref<ZelkUiWindow> legacy = _host->Ui->Items->Equip; pet) {
        cell.Silhouette = Hidden(silhouette, legacy->SpriteOf("PIC_BACK_HUNQI" + std::to_string(x)), {1, 1, 1, 0.75f});
        cell.Lock = Hidden(Stretch("Kilit", box, 8, 8, 8, 8), legacy->SpriteOf("PET_CLOCK"), Color());
    } else {
        cell.Silhouette = Hidden(silhouette, ZelkW5CharWin::Silhouette(place), ZelkW5Ui::Th().goldHi.WithAlpha(0.28f));
    }
    const Ref<Box> touch = Stretch("Tik", box);
    Img(touch, Unseen)->PointerTarget = true;
    // Goes through Instance, not a captured window, so an event that comes after the window is
    // destroyed finds null and does nothing.
    touch->Add<ZelkW5F2Hover>()->On = [panel, x, box](bool over) {
        if (Instance)
            over ? Instance->MouseOn(panel, x, box) : Instance->MouseOff(panel, x);
    };
    cell.Slot->ListenOn(&touch->MyNode());
    return cell;
}

Ref<Box> ZelkW5InspectWin::AttributeRow(const Ref<Box>& page, std::string_view key, const Engine::Rect& area, const Color& ground,
                                        const Engine::Rect& icon)
{
    const Ref<Box> row = TL("Satir_" + std::string(key), page, area.X, area.Y, area.Width, area.Height);
    Img(row, ground);
    // The icon is remembered with its picture name because the picture itself comes later, in
    // Dress. A key that AttrIcon lacks throws here.
    _attrIcons.emplace_back(Img(TL("Ikon", row, icon.X, icon.Y, icon.Width, icon.Height), Unseen),
                            ZelkW5CharWin::AttrIcon.at(key));
    return row;
}

void ZelkW5InspectWin::BuildAttributes(const Ref<Box>& region)
{
    // Five tiles with four gaps of 4 fill the page exactly: 5 * 52.8 + 16 = 280, which is
    // AttributesW.
    constexpr float tile = 52.8f;
    const bool isPhone = ZelkW5Mobil::On();    // its letters need more room, and a finger draws the page
    const float rowHeight = isPhone ? 26 : 20, headingHeight = isPhone ? 22 : 16, tileHeight = isPhone ? 66 : 58;
    const Color gold = ZelkW5Ui::Th().gold;
    _attrPage = region;
    const Ref<Box> page = ZelkW5Mobil::Page(region, region->Size());
    const Ref<Box> power = AttributeRow(page, "power", {0, 0, AttributesW, 40}, gold.WithAlpha(0.12f), {10, 9, 22, 22});
    // Finds the ground that AttributeRow has just put on the row, so that Dress can give it a
    // picture.
    _powerBg = power->Find<Image>();
    Caption(power, "Ad", {38, 0, 120, 40}, LabelOf("power"), {.size = 17, .color = Gold, .bold = Bold});
    _attr["power"] =
        Caption(power, "Deger", {120, 0, 148, 40}, "", {.size = 24, .color = GoldHi, .bold = Bold, .align = Align::MidlineRight});

    float y = 46;
    for (const auto& [title, keys, text] : ZelkW5CharWin::AttrGroups) {
        Caption(page, std::string("Grup_") + title, {4, y, 272, headingHeight}, ZelkW5Ui::Capitals(text),
                {.color = Gold, .bold = Bold, .align = Align::BottomLeft})
            ->SetCharacterSpacing(3);
        _dividers.push_back(Img(TL(std::string("Cizgi_") + title, page, 4, y + headingHeight + 2, 272, 1), ZelkW5Ui::Fade(),
                                gold.WithAlpha(0.45f)));
        // y is where the next thing goes. With a heading of 16 the first group has its heading at
        // 46, its line at 64 and its rows from 68.
        y += headingHeight + 6;
        // The first key decides for the whole group, so element keys can't share a group with
        // others.
        const bool elements = keys.front().starts_with("el");
        for (size_t j = 0; j < keys.size(); j++) {
            if (elements) {
                const Ref<Box> row = AttributeRow(page, keys[j], {(tile + 4) * float(j), y, tile, tileHeight}, {0, 0, 0, 0.3f},
                                                  {17.4f, 3, 18, 18});
                Caption(row, "Ad", {0, 0, tile, 1}, LabelOf(keys[j]), {.size = 1, .color = LabelCol})->SetEnabled(false);
                _attr[keys[j]] = Caption(row, "Deger", {0, 21, tile, 20}, "",
                                         {.size = 16, .color = LabelCol, .bold = Bold, .align = Align::Center});
                // FillAttributes uses the index in _elemDef as the element number, so the group
                // must list el0 to el4 in that order or the defences land under the wrong tiles.
                _elemDef.push_back(
                    Caption(row, "Deger2", {0, 39, tile, tileHeight - 41}, "", {.color = LabelCol, .align = Align::Center}));
                // Tiles stand side by side, so y stays put here and moves once, by the tile
                // height, after the loop.
                continue;
            }
            const Ref<Box> row =
                AttributeRow(page, keys[j], {0, y, AttributesW, rowHeight}, {1, 1, 1, j % 2 ? 0 : 0.025f}, {6, 2, 16, 16});
            Caption(row, "Ad", {28, 0, isPhone ? 166.0f : 130, rowHeight}, LabelOf(keys[j]),
                    {.size = 14, .color = ZelkW5Skin::TextDim});
            _attr[keys[j]] = Caption(row, "Deger", {120, 0, 154, rowHeight}, "",
                                     {.size = 15, .color = LabelCol, .bold = Bold, .align = Align::MidlineRight});
            y += rowHeight;
        }
        y += elements ? tileHeight + 4 : 4;
    }
    // The page can be taller than its region on a phone, so it gets the height that the groups
    // have really used.
    if (isPhone)
        page->SetHeight(y);
}

void ZelkW5InspectWin::Dress()
{
    ZelkW5Skin::DressWindow(Win);
    for (const Ref<ZelkW5Slot>& slot : Win->MyNode().All<ZelkW5Slot>(true))
        ZelkW5Skin::DressSlot(slot);
    ZelkW5Ui::PlainName(ZelkW5Skin::TitleStyle(_name, 26, GoldHi, 2))->SetAlign(Align::Center);
    auto labels = _attrPage->MyNode().All<Label>(true);
    // These three stand in the head, outside _attrPage, and would otherwise be missed. The name
    // isn't added, as it has its own title style.
    labels.insert(labels.end(), {_cls, _lvl, _lvlCap});
    for (const Ref<Label>& label : labels)
        ZelkW5Skin::Style(label, ZelkW5Mobil::Legible(label->Style().Size), label->Color(), label->Style().Bold);
    ZelkW5Skin::DressButton(LevelUp, ZelkW5Skin::Kademe::Ikincil, ZelkW5Skin::Boy::S);
    UseSkinPicture(_exp->trough, "cubuk_yol");
    UseSkinPicture(_halo, "halka");
    UseSkinPicture(_glow, "isik", {1, 1, 1, 0.5f});
    UseSkinPicture(_powerBg, "guc_zemin");
    for (const auto& [icon, name] : _attrIcons) {
        UseSkinPicture(icon, std::string("ikon_") + name);
        icon->SetKeepsAspect(true);
    }
    for (const Ref<Image>& divider : _dividers) {
        // The divider grows from 1 to 5 in height, and half of those 4 is the 2 added to its y.
        // The shift starts from the current position, so running Dress again would shift it again.
        UseSkinPicture(divider, "ayrac");
        divider->Box().SetHeight(5);
        divider->Box().SetPosition(divider->Box().Position() + Vec2{0, 2});
    }
}

}
