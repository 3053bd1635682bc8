/*
 * Builds the standing parts of the character window: frame, tabs and pages, the header with its
 * experience bar, the equipment slots and the treasures. BuildFrame has to run first, because the
 * other builders hang their pieces on _sub, which it makes. Pieces get a plain look at once, and
 * callbacks given to WhenDressed exchange it for the skin's look. Slots and treasures draw on
 * _legacy for item cells and sprites, so it must be there before they are built.
 */
#include "UI/Character/ZelkW5CharWin.h"

#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5HebiUi.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using ZelkUiText::T;
using ZelkW5Pieces::Caption;
namespace Skin = ZelkW5Skin;

namespace {

// Looks the position up in SideColumns and turns its column and row into a point. Negative
// positions are valid too: BuildTreasures asks for -1, -2 and so on. One that is in no column
// throws, so a new slot needs an entry there.
Vec2 PlaceOf(int32_t position)
{
    for (size_t column = 0; column < ZelkW5CharWin::SideColumns.size(); column++) {
        const std::vector<int32_t>& rows = ZelkW5CharWin::SideColumns[column];
        if (const auto row = std::ranges::find(rows, position); row != rows.end())
            return ZelkW5CharWin::SlotAt(column, size_t(row - rows.begin()));
    }
    throw Base::ArgumentError(Base::Format("no place for equipment position {0}", position));
}

}

std::shared_ptr<Sprite> ZelkW5CharWin::Silhouette(int32_t position)
{
    using Kit = ZelkW5WinKit;
    // Holds pointers to members, not sprites, so the table can be static while the picture is read
    // from the present theme at each call. Positions 6 and 7 share the finger, 3 and 11 the
    // bracers; one that is not listed gets the trinket. Without a window kit the answer is null.
    static const std::map<int32_t, std::shared_ptr<Sprite> Kit::*> shapes = {
        {0, &Kit::eqHead},   {1, &Kit::eqNecklace},   {2, &Kit::eqChest},  {3, &Kit::eqBracers}, {4, &Kit::eqShield},
        {5, &Kit::eqWeapon}, {6, &Kit::eqFinger},     {7, &Kit::eqFinger}, {8, &Kit::eqBoots},   {11, &Kit::eqBracers},
        {12, &Kit::eqBelt},  {13, &Kit::eqShoulders}, {17, &Kit::eqShirt}};
    return Th().win ? (*Th().win).*(shapes.contains(position) ? shapes.at(position) : &Kit::eqTrinket) : nullptr;
}

Ref<Label> ZelkW5CharWin::SkinText(const Ref<Box>& box, const TextLook& look)
{
    const float size = ZelkW5Mobil::Legible(look.size);
    const Ref<Label> label = Caption(box, "", {.size = size, .color = look.color, .bold = look.bold, .align = look.align});
    WhenDressed([label, look, size] {
        // The skin's style would replace alignment, wrapping and overflow, so they are noted first
        // and put back. The colour is read from the label here, not from look, so one that was set
        // since the label was made survives the dressing.
        const Engine::Ui::TextStyle before = label->Style();
        Skin::Style(label, size, label->Color(), look.bold);
        label->SetAlign(before.Align);
        label->SetWrap(before.Wrap);
        label->SetOverflow(before.Overflow);
    });
    return label;
}

Ref<Image> ZelkW5CharWin::SkinImage(const Ref<Box>& box, std::string sprite, const Color& plain, const Color& dressed)
{
    const Ref<Image> image = Img(box, plain);
    WhenDressed([image, sprite, dressed] {
        const std::shared_ptr<Sprite> art = Skin::S(sprite);
        // Without art the image keeps its plain look, so a missing sprite does not leave a hole.
        if (!art)
            return;
        image->SetSprite(art);
        image->SetKind(art->Sliced() ? Engine::Ui::ImageKind::Sliced : Engine::Ui::ImageKind::Simple);
        // Icons keep their proportions; grounds and lines are stretched to their box.
        image->SetKeepsAspect(sprite.starts_with("ikon_"));
        image->SetPixelsPerUnit(Th().panelPpu);
        image->SetColor(dressed);
    });
    return image;
}

void ZelkW5CharWin::BuildFrame()
{
    Win = ZelkW5Window::Create(_host->Scaled, "W5Karakter", "W5.WIN.CHARACTER", {W, H});
    Win->MyNode().SetActive(true);
    Skin::Centre(Win);
    // Closing goes through the legacy window, which holds the open state. ToggleEquip would open a
    // closed one, hence the question first.
    Win->CloseRequest = [legacy = _legacy] {
        if (legacy && legacy->EquipOpen())
            legacy->ToggleEquip();
    };
    Win->Body->Stretch();

    Tabs = Skin::Tabs(Win->Rect(), {Pad, TabY}, PageW, {T("W5.WIN.TAB_CHARACTER"), T("W5.WIN.TAB_TITLE"), T("W5.TALVOR.KOL.TAB")},
                      120);
    // The three pages share one rectangle, so ShowTab has to see that one of them shows at a time.
    _charPage = TL("KarakterSayfasi", Win->Rect(), Pad, Top, PageW, PageH);
    _titlePage = TL("UnvanSayfasi", Win->Rect(), Pad, Top, PageW, PageH);
    _collPage = TL("KoleksiyonSayfasi", Win->Rect(), Pad, Top, PageW, PageH);
    _sub = TL("Ekipman", _charPage, 0, 0, EquipW, PageH);
    // The dot needs the tab's own node and is left out when there is none, so CollectionDot may be
    // empty.
    if (const Ref<Node> tab = Tabs->MyNode().FindChild("Sekme2"))
        CollectionDot = ZelkW5NotifyDot::Add(Box::Of(*tab), 14, {-3, -3});
    Tabs->SetVisible(TabCollection, false);
    _tabChange = Tabs->Changed.Subscribe([this](int tab) { ShowTab(tab); });
    WhenDressed([this] {
        Skin::DressWindow(Win, "C");
        Skin::DressTabs(Tabs);
    });
}

void ZelkW5CharWin::BuildHeader()
{
    // The width between the margins of 12, split in three. The outer labels are aligned towards
    // the middle one, so the three read as one line whatever their lengths.
    constexpr float third = (EquipW - 24) / 3;
    _header = {Caption(_sub, HeaderNames[0], {12, -2, EquipW - 24, 36}, "",
                       {.size = 24, .color = Skin::GoldHi, .bold = true, .align = Align::Center}),
               SkinText(TL(HeaderNames[1], _sub, 12, 32, third, 22), {16, Skin::Text, Align::MidlineRight}),
               SkinText(TL(HeaderNames[2], _sub, 12 + third, 32, third, 22), {16, Skin::Gold, Align::Center, true}),
               SkinText(TL(HeaderNames[3], _sub, 12 + 2 * third, 32, third, 22), {16, Skin::Text, Align::MidlineLeft})};

    const Ref<Box> bar = TL("Tecrube", _sub, 40, 64, EquipW - 80, ZelkW5Mobil::On() ? 26 : 16);
    _exp = ZelkW5Bar::Create(bar, Th().hud->xpFill, Th().xp, 12, 1)->Fx(ZelkW5UiFx::BarKind::Xp);
    // Used for the theme's art now and for the skin's when dressed. Missing art changes nothing,
    // so the trough keeps what it had.
    const auto lineTrough = [this](const std::shared_ptr<Sprite>& art, float pixelsPerUnit) {
        if (!art)
            return;
        _exp->trough->SetSprite(art);
        _exp->trough->SetKind(Engine::Ui::ImageKind::Sliced);
        _exp->trough->SetPixelsPerUnit(pixelsPerUnit);
        _exp->trough->SetColor({});
    };
    lineTrough(Th().hud->xpBackground, 4);
    _exp->trough->PointerTarget = true;
    ZelkW5TipOn::Add(bar, _host->Tip, [this] { return ExpTip(); });

    WhenDressed([this, lineTrough] {
        PlainName(Skin::TitleStyle(_header[0], 26, Skin::GoldHi, 2))->SetAlign(Align::Center);
        lineTrough(Skin::S("cubuk_yol"), Th().panelPpu);
        Skin::Style(_exp->label, ZelkW5Mobil::Legible(12), {}, true);
    });
}

void ZelkW5CharWin::BuildSlots()
{
    constexpr int32_t equipPanel = 3;
    // Positions for which the legacy window has no cell are skipped, so _slots can be shorter than
    // EquipSlots and must not be indexed by position.
    for (const auto& [control, position] : ZelkBagUi::EquipSlots) {
        const Ref<ZelkItemCell> cell = _legacy->FindCell(equipPanel, position, 0);
        if (!cell)
            continue;
        const Vec2 at = PlaceOf(position);
        const Ref<ZelkW5Slot> slot = ZelkW5Slot::Create(_sub, Base::Format("Yuva_{0}", position), at.X, at.Y, Slot, {}, false);
        // The new slot takes over the legacy cell's icon and count instead of making its own, so
        // the item is not kept twice.
        slot->AdoptItem(cell->Rect(), cell->icon, cell->count, 3, 13);
        const Ref<Image> silhouette =
            Img(Stretch("Siluet", slot->Rect(), 9, 9, 9, 9), Silhouette(position), Th().goldHi.WithAlpha(0.28f));
        silhouette->SetKeepsAspect(true);
        // Straight after the ground in the order of siblings, so the silhouette lies over the
        // ground and beneath what follows.
        silhouette->MyNode().SetSiblingIndex(slot->bg->MyNode().SiblingIndex() + 1);

        _slots.push_back({slot, cell, silhouette});
        WhenDressed([slot] { Skin::DressSlot(slot); });
    }
    // Counts the slots that really found a cell, not the length of EquipSlots.
    SlotsAdopted = int32_t(_slots.size());
}

void ZelkW5CharWin::BuildTreasures()
{
    std::array<Engine::Rect, ZelkW5HebiUi::SlotCount> rects;
    std::vector<std::shared_ptr<Sprite>> backs;
    for (int32_t i = 0; i < ZelkW5HebiUi::SlotCount; i++) {
        // Treasure 0 sits at position -1, treasure 2 at -3. Just the height comes from the column;
        // x is 0 for all of them. rects and backs share the index i.
        rects[size_t(i)] = {0, PlaceOf(-1 - i).Y, Slot, Slot};
        backs.push_back(_legacy->Equip->SpriteOf(Base::Format("PIC_BACK_HUNQI{0}", i)));
    }
    Hebi = ZelkW5HebiUi::Build(_sub, _host->Scaled, rects, _legacy->Equip->SpriteOf("PET_CLOCK"), backs);
    // A static hook, so the latest build sets it for everyone. It captures the legacy window
    // instead of this, and so does not depend on this window's life.
    ZelkW5HebiUi::OpenCharacter = [legacy = _legacy] { OpenCharacter(legacy); };
}

}
