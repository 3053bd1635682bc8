/*
 * Builds the dungeon cards and fills them with items. MakeCard creates a card's parts once for a
 * place in the grid; FillCard can then be run on it again for any item. Filling goes from top to
 * bottom, because the height of the name decides where the stars, the chip and the text below them
 * go. The texts for stars and prices are shared with the detail page.
 */
#include "UI/Activity/ZelkW5DungeonsWin.h"

#include "Base/Text.h"
#include "Engine/Core/Node.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <cmath>

namespace Zelk::UI {

namespace Model = ZelkW5DungeonsModel;
using ZelkW5Ui::Img;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TL;

namespace {

// The hard space keeps the parts of a price on one line when a label wraps.
constexpr std::string_view HardSpace = "\u00A0", ArtFolder = "Zelk/W5/Modern/Zindan/";
constexpr float TextX = 10, TextW = ZelkW5DungeonsWin::CardW - 2 * TextX;
constexpr Color Dim = ZelkW5Theme::H("#4a3d30"), NameColour = ZelkW5Theme::H("#fff0cf");

// Rounded up, so that a box sized from it is not a fraction too narrow for its text.
float WidthOf(const Ref<Label>& label) { return std::ceil(label->PreferredWidth()); }

}

std::shared_ptr<Sprite> ZelkW5DungeonsWin::Picture(std::string_view key) { return Art(std::string(ArtFolder).append(key)); }

// Without a picture the image becomes a flat dark brown. The colour is set in both cases, since
// the same image is used again for other dungeons.
void ZelkW5DungeonsWin::ShowArt(const Ref<Image>& image, const std::shared_ptr<Sprite>& art)
{
    image->SetSprite(art);
    image->SetColor(art ? Color() : Color{0.16f, 0.12f, 0.09f, 1});
}

Markup ZelkW5DungeonsWin::StarText(int32_t stars)
{
    // The star takes several bytes in UTF-8, so std::string cannot repeat it as one char;
    // asterisks are repeated and then replaced.
    const auto soMany = [](int32_t count) { return Base::Replace(std::string(size_t(count), '*'), "*", "★"); };
    // Has to come before soMany is called: a negative count would turn into a huge size_t. With 3
    // stars the text is three bright ones and a dim one.
    stars = std::clamp(stars, 0, 4);
    return Markup::Plain(soMany(stars)) + (stars == 4 ? Markup() : Markup("<color=#4a3d30>{0}</color>").With(soMany(4 - stars)));
}

std::string ZelkW5DungeonsWin::Fee(int64_t copper)
{
    return Base::Replace(Base::Trim(ZelkNoticeOut::MoneyJyt(std::max<int64_t>(0, copper))), " ", HardSpace);
}

// The compact form puts the mode on a line of its own and leaves out the daily limit; the full
// form ends with it.
std::string ZelkW5DungeonsWin::Meta(const DgItem& item, bool compact)
{
    const std::string time = Model::Hours(item.Seconds), mode = Model::ModeText(item.TeamMode);
    if (compact)
        return mode + "\n" + Fee(item.Fee) + (time.empty() ? "" : " · " + time);
    return mode + " · " + Fee(item.Fee) + "\n" + (time.empty() ? "" : time + " · ")
           + (item.Limit == Model::None ? ZelkW5DungeonsModel::T("NO_LIMIT") : ZelkW5DungeonsModel::T("PER_DAY", item.Limit));
}

// The handlers keep the index and not the item, so a card that was filled anew selects what it
// holds at the time of the click. The card must therefore stand in _cards at this index.
ZelkW5DungeonsWin::Card ZelkW5DungeonsWin::MakeCard(size_t index)
{
    const auto badgeText = [this](const Ref<Box>& badge, float size, const char* colour) {
        return Tb(Stretch("Y", badge), "", size, ZelkW5Theme::H(colour), Align::Center, /*bold*/ true);
    };
    const float buttonHeight = ZelkW5Mobil::On() ? 36 : 28;
    Card card;
    const Ref<Box> rect = card.rect = TL(Base::Format("Kart{0}", index), _grid, 0, 0, CardW, CardH());
    card.glow = Glow(Stretch("Isik", rect, -26, -26, -26, -26), Thm().goldHi);
    card.frame = Img(Stretch("Cerceve", rect), Thm().line);
    Click(&card.frame->Box(), [this, index] { Select(std::string(_cards.at(index).key)); });
    // One unit smaller on each side, so the frame behind it remains visible as a thin border,
    // which FillCard colours for the selection.
    Img(Stretch("Ic", rect, 1, 1, 1, 1), ZelkW5Theme::H("#120d0a"));
    card.art = Cover(TL("Gorsel", rect, 1, 1, CardW - 2, ArtH), 16.0f / 9);
    Img(TL("Golge", rect, 1, 1, CardW - 2, ArtH), Grad(A(Shade, 0), A(Shade, 0.92f), 0.45f));
    card.lockR = ZelkW5Ui::R("Kilit", rect, {0.5f, 1}, {0, -105}, {120, F(11) * 1.2f + 12});
    Plate(card.lockR, Dim, A(Shade, 0.85f));
    card.lockT = badgeText(card.lockR, 11, "#e9dcc4");
    Img(TL("AmblemGolge", rect, 2, 182, 48, 48), ZelkW5Ui::SoftShadow(), A(Color(), 0.8f));
    card.emblem = Img(TL("Amblem", rect, 8, 186, 36, 36), Color());
    card.emblem->SetKeepsAspect(true);
    card.lvR = ZelkW5Ui::TR("Seviye", rect, 6, 6, 50, F(10.5f) + 7);
    Plate(card.lvR, Thm().goldLo, A(Ink, 0.85f));
    card.lv = badgeText(card.lvR, 10.5f, "#fff1d0");
    card.name = Tc(TL("Ad", rect, TextX, 226, TextW, 34), "", 13.5f, NameColour, 3, Align::TopLeft);
    // Stars, chip and info text start with a height position of 0; FillCard moves them once it
    // knows how tall the name is.
    card.stars = Tb(TL("Zorluk", rect, TextX, 0, 70, F(13) + 4), "", 13, Thm().goldHi);
    card.stars->SetCharacterSpacing(4);
    card.chipR = TL("Bugun", rect, 0, 0, 70, F(10.5f) * 1.2f + 4);
    card.chipLine = Img(card.chipR, Color());
    card.chipBg = Img(Stretch("Ic", card.chipR, 1, 1, 1, 1), Color());
    card.chip = badgeText(card.chipR, 10.5f, "#2a1406");
    card.chip->SetUnderlay({});    // dark letters need no shade
    card.chip->SetCharacterSpacing(4);
    card.meta = Tb(TL("Bilgi", rect, TextX, 0, TextW, 60), "", 11.5f, Thm().txt2, Align::TopLeft);
    card.meta->SetLineSpacing(4);
    card.name->SetWrap(true);
    card.meta->SetWrap(true);
    card.button =
        Btn(rect, "Dugme", TextX, CardH() - buttonHeight - 10, TextW, buttonHeight, 11, [this, index] { ClickCard(index); });
    card.ring = Img(Stretch("Secim", rect, -1, -1, -1, -1), Color{0, 0, 0, 0});
    Lines(&card.ring->Box(), Thm().goldHi);
    return card;
}

// Can be called again on the same card: it sets both the on and the off case of each part, so
// nothing remains from the item before.
void ZelkW5DungeonsWin::FillCard(Card& card, const DgItem& item)
{
    // Indexed by DgState, in the order of that enum.
    constexpr const char* buttonKeys[] = {"BTN_ENTER", "BTN_DONE", "BTN_LOCKED", "BTN_CLOSED"};
    const bool locked = item.State == DgState::Locked, selected = item.Key == SelectedKey;
    const auto picture = [locked](const std::string& key, float brightness, int width, int height) {
        // Only locked dungeons ask for the grey picture; if there is none, the coloured one is
        // shown instead.
        const auto grey = locked ? Gray(std::string(ArtFolder) + key, 0.8f, brightness, width, height) : nullptr;
        return grey ? grey : Picture(key);
    };
    // Stored before PlaceChip runs, which reads the item from the card.
    card.item = item;
    card.key = item.Key;
    ShowArt(card.art, picture("kart_" + item.ArtKey, 0.45f, 480, 270));
    card.emblem->SetSprite(picture(item.TeamMode == 1 ? "amblem_takim" : "amblem_tek", 0.7f, 128, 128));
    card.lv->SetText(ZelkW5DungeonsModel::T("LV_CHIP", item.MinLevel));
    card.lvR->SetWidth(WidthOf(card.lv) + 16);
    card.lockR->SetActive(locked);
    card.lockT->SetText(Model::LockText(item.MinLevel));
    card.lockR->SetWidth(std::min(WidthOf(card.lockT) + 22, CardW - 16));

    card.name->SetText(SC(item.Name));
    card.name->SetColor(locked ? Thm().txt2 : NameColour);
    const float nameHeight = std::ceil(card.name->PreferredHeight(TextW));
    card.name->Box().SetHeight(nameHeight + 2);
    // The name starts at 226, so this leaves 6 units below it: a name 34 high ends at 260 and the
    // stars start at 266.
    float y = nameHeight + 232;
    card.stars->SetText(StarText(item.Stars));
    ZelkW5Ui::PlaceTL(&card.stars->Box(), TextX, y);
    const bool chipBelow = PlaceChip(card, y);
    // PlaceChip moves y below the stars, and below the chip if that took a line of its own, so it
    // has to run before the info text is placed.
    std::string meta = Meta(item, chipBelow || (locked && F(0) > 0));
    // The label serves as its own ruler: it holds the price alone while it is measured, and gets
    // the full text afterwards.
    card.meta->SetText(Fee(item.Fee));
    if (card.meta->PreferredWidth() > TextW)    // on phones: between its coins rather than within a word
        meta = Base::Replace(meta, HardSpace, " ");
    card.meta->SetText(meta);
    ZelkW5Ui::PlaceTL(&card.meta->Box(), TextX, y + 6);
    // Gold needs an open dungeon and a mode that allows entering alone or as a team; otherwise the
    // button looks switched off.
    card.button->Set(ZelkW5DungeonsModel::T(buttonKeys[size_t(item.State)]),
                     item.State == DgState::Open && (item.SoloOk() || item.TeamOk()) ? EvBtn::Gold : EvBtn::Off);

    card.frame->SetColor(selected ? Thm().goldHi : Thm().line);
    card.glow->SetAlpha(selected ? 0.22f : 0);
    card.ring->MyNode().SetActive(selected);
}

/// Beside the stars at `y`, or below them when there is no room; says which. `y` moves on below both.
bool ZelkW5DungeonsWin::PlaceChip(const Card& card, float& y)
{
    // The old y is kept in top, because a chip beside the stars is centred on their line after y
    // has moved on.
    const float starsHeight = card.stars->Box().Height(), height = card.chipR->Height(), top = y;
    const bool done = card.item.ChipDone;
    // Moves on before the early return, so that a card without a chip still gets its text below
    // the stars.
    y += starsHeight;
    card.chipR->SetActive(!card.item.Chip.empty());
    if (card.item.Chip.empty())
        return false;
    card.chip->SetText(ZelkW5Ui::Up(card.item.Chip));
    card.chip->SetColor(ZelkW5Theme::H(done ? "#b9ad97" : "#2a1406"));
    card.chipLine->SetColor(done ? Dim : ZelkW5Theme::H("#ffe7ad"));
    card.chipBg->SetSprite(done ? nullptr : Grad(ZelkW5Theme::H("#ffe39f"), Thm().gold));
    card.chipBg->SetColor(done ? Mix(ZelkW5Theme::H("#1e1a16"), 0.9f) : Color());
    const float width = WidthOf(card.chip) + 16;
    const bool below = width + WidthOf(card.stars) + 2 > TextW;
    // With y 100, stars 17 high and a chip 13 high, the chip goes to 102 beside the stars and y
    // ends at 117; below them it goes to 121 and y ends at 134.
    ZelkW5Ui::PlaceTL(card.chipR, below ? TextX : TextX + TextW - width, below ? y + 4 : top + (starsHeight - height) / 2, width,
                      height);
    if (below)
        y += height + 4;
    return below;
}

}
