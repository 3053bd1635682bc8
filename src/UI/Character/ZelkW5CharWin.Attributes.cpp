/*
 * Builds and fills the attribute column of the character window: the power plate, groups of plain
 * rows and a strip of element cells. BuildAttributes lays out the column and leaves the value
 * labels in _attr and the element defences in _elemDef; FillAttributes later writes texts and
 * colours into them, so it needs the column built first. Values and tips both come from
 * Column::Get, fed with the attributes, the level and, for values, the current hp and mp. Until
 * the attributes are loaded, values are written as empty rows and attribute tips are empty.
 */
#include "UI/Character/ZelkW5CharWin.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkAttrib.h"
#include "Features/Character/ZelkAttribColumn.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Character/ZelkW5TraitPoints.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
namespace Column = Character::ZelkAttribColumn;
namespace Skin = ZelkW5Skin;

// The key names a row, not the text number: el0 to el4 share 63373. The order here is the order in
// which AttrLabels answers.
const std::array<std::pair<uint32_t, std::string_view>, 24> ZelkW5CharWin::AttrRows = {
    {{63372, "power"}, {6995, "hp"},       {6768, "mp"},       {3971, "patk"},        {3979, "matk"},     {4002, "pdef"},
     {3995, "mdef"},   {4000, "hit"},      {3976, "dodge"},    {4001, "str"},         {3996, "wis"},      {3994, "con"},
     {3969, "dex"},    {63373, "el0"},     {63373, "el1"},     {63373, "el2"},        {63373, "el3"},     {63373, "el4"},
     {63375, "luck"},  {63376, "luckdef"}, {63377, "luckdmg"}, {63378, "luckdmgdef"}, {63379, "antifrz"}, {63380, "antipsn"}}};

namespace {

constexpr uint32_t PowerTipText = 64310, ElementDefenceText = 63374;
constexpr float GroupH = 22, CellPitch = 56.8f, CellW = 52.8f, CellH = 58;

/// On phones there is room between the letters, and for a finger where points are given.
float RowHeight(std::string_view key)
{
    // BuildAttributes steps down by this height and BuildAttrRow makes the row with it, so the two
    // must keep asking here or rows would overlap.
    const bool isTrait = key == "str" || key == "wis" || key == "con" || key == "dex";
    return !ZelkW5Mobil::On() ? 20 : isTrait ? 54 : 27;
}

Markup LabelOf(std::string_view key)
{
    // The key must be one of AttrRows, since the found row is read without a check for the end.
    return ZelkW5Wording::Text(
        std::ranges::find(ZelkW5CharWin::AttrRows, key, [](const auto& row) { return row.second; })->first);
}

std::string IconOf(std::string_view key) { return std::string("ikon_") + ZelkW5CharWin::AttrIcon.at(key); }
// "el3" becomes "eld3", the key of the defence against the same element.
std::string DefenceOf(std::string_view element) { return Base::Format("eld{0}", element.substr(2)); }

// Null both when the system is not running and when its data has not come yet, so callers need one
// check for the two.
const Character::ZelkAttrib* LoadedAttributes()
{
    const auto* const attrib = Systems::Running<Character::ZelkAttrib>();
    return attrib && attrib->Loaded ? attrib : nullptr;
}

// A row without a bonus counts as bonus 0 and gets the neutral colour.
void SetRow(Label& label, const Column::Row& row)
{
    label.SetText(row.Text);
    label.SetColor(ZelkW5CharWin::BonusColor(row.Bonus.value_or(0)));
}

// Joins two values in one label, such as "120/500". A label has one colour of its own, so the
// halves carry theirs as markup. With an empty left half the middle goes too, and "500" stands
// alone.
void SetPair(Label& label, const Column::Row& left, std::string_view middle, const Column::Row& right)
{
    const auto coloured = [](const Column::Row& row) {
        return Markup("<color=#{0}>{1}</color>").With(Markup::Hex(ZelkW5CharWin::BonusColor(row.Bonus.value_or(0))), row.Text);
    };
    label.SetText((left.Text.empty() ? Markup() : coloured(left) + Markup::Plain(middle)) + coloured(right));
}

}

Color ZelkW5CharWin::BonusColor(int32_t bonus)
{
    return bonus > 0 ? Color::Of(140, 223, 0) : bonus < 0 ? Color::Of(178, 25, 0) : LabelCol;
}

void ZelkW5CharWin::BuildAttributes()
{
    _attrCol = ZelkW5Mobil::Page(TL("Nitelikler", Win->Rect(), Pad + EquipW + ColGap, Top, AttrW, PageH), {AttrW, PageH});
    const Ref<Box> power = TL("Satir_power", _attrCol, 0, 0, AttrW, 40);
    SkinImage(power, "guc_zemin", Th().gold.WithAlpha(0.12f), {1, 1, 1, 0.4f});
    SkinImage(TL("Ikon", power, 10, 9, 22, 22), IconOf("power"), Unseen);
    const Ref<Label> caption = SkinText(TL("Ad", power, 38, 0, 140, 40), {17, Skin::Gold, Align::MidlineLeft, true});
    caption->SetText(LabelOf("power"));
    // The tip hangs on the caption, so the caption has to take the pointer.
    caption->PointerTarget = true;
    ZelkW5TipOn::AddRich(&caption->Box(), _host->Tip, [] { return ZelkW5Wording::Text(PowerTipText); });
    _attr["power"] = SkinText(TL("Deger", power, 120, 0, 148, 40), {24, Skin::GoldHi, Align::MidlineRight, true});

    // The power plate is 40 high. From 46 the first heading, set at y - 3, begins 3 below it.
    float y = ZelkW5Mobil::On() ? 52 : 46;
    for (const auto& [title, keys, text] : AttrGroups) {
        const Ref<Label> heading = SkinText(TL(Base::Format("Grup_{0}", title), _attrCol, 4, y - 3, AttrW - 8, 19),
                                            {ZelkW5Mobil::On() ? 14.0f : 13, Skin::Gold, Align::BottomLeft, true});
        heading->SetText(Capitals(text));
        heading->SetCharacterSpacing(3);
        const Ref<Box> divider = TL(Base::Format("Cizgi_{0}", title), _attrCol, 4, y + 18, AttrW - 8, 1);
        // The fade stands in just where the skin left no sprite, so it does not cover the skin's
        // own art.
        if (const Ref<Image> line = SkinImage(divider, "ayrac", Th().gold.WithAlpha(0.45f)); !line->Sprite())
            line->SetSprite(Fade());
        // The dressed line is 5 high instead of 1. Moving it from y + 18 to y + 16 keeps its
        // middle at y + 18.5. y is captured by value because it moves on below.
        WhenDressed([divider, y] { PlaceTL(divider, 4, y + 16, AttrW - 8, 5); });
        y += GroupH;

        // The first key decides for the whole group, so a group must not be empty or mix elements
        // with plain rows.
        const bool elements = keys.front().starts_with("el");
        for (size_t i = 0; i < keys.size(); i++)
            if (elements) {
                // Cells stand side by side, so y stays put until the loop is over and CellH is
                // added once. The fifth starts at 227.2 and ends at 280.
                BuildElementCell(keys[i], CellPitch * float(i), y);
            } else {
                BuildAttrRow(keys[i], y, i % 2 == 0);
                y += RowHeight(keys[i]);
            }
        y += (elements ? CellH : 0) + (ZelkW5Mobil::On() ? 12 : 4);    // its headings are larger
    }
    // Taller rows add up to more on phones, so the column takes the height that was really used.
    if (ZelkW5Mobil::On())
        _attrCol->SetHeight(y);
    ZelkW5TraitPoints::AddTo(_attrCol);
}

void ZelkW5CharWin::BuildAttrRow(std::string_view key, float y, bool even)
{
    const float height = RowHeight(key);
    const Ref<Box> row = TL(Base::Format("Satir_{0}", key), _attrCol, 0, y, AttrW, height);
    // Odd rows get an image with alpha 0 instead of none, because the row still has to take the
    // pointer for its hover and tip.
    Img(row, Color{1, 1, 1, even ? 0.025f : 0})->PointerTarget = true;
    const Ref<Image> plate = SkinImage(Stretch("Vurgu", row), "satir_ustunde", Th().gold.WithAlpha(0.14f));
    plate->SetEnabled(false);
    row->Add<ZelkW5SkinRowHover>()->plate = plate;
    SkinImage(TL("Ikon", row, 6, height / 2 - 8, 16, 16), IconOf(key), Unseen);
    SkinText(TL("Ad", row, 28, 0, ZelkW5Mobil::On() ? 166 : 130, height), {14, Skin::TextDim, Align::MidlineLeft})
        ->SetText(LabelOf(key));
    _attr[key] = SkinText(TL("Deger", row, 120, 0, 154, height), {15, LabelCol, Align::MidlineRight, true});
    // The tip keeps the string_view, not a copy of the letters, so the key's storage must outlive
    // the row. The same holds for element cells.
    if (key.starts_with("luck") || key.starts_with("anti"))
        ZelkW5TipOn::AddRich(row, _host->Tip, [this, key] { return AttrTip(key); });
}

void ZelkW5CharWin::BuildElementCell(std::string_view key, float x, float y)
{
    const Ref<Box> cell = TL(Base::Format("Satir_{0}", key), _attrCol, x, y, CellW, CellH);
    Img(cell, Color{0, 0, 0, 0.3f})->PointerTarget = true;
    SkinImage(TL("Ikon", cell, 17.4f, 3, 18, 18), IconOf(key), Unseen);
    ZelkW5Pieces::Caption(cell, "Ad", {0, 0, CellW, 1}, LabelOf(key), {.size = 1, .color = LabelCol, .align = Align::Center})
        ->SetEnabled(false);    // only read by AttrLabels
    _attr[key] = SkinText(TL("Deger", cell, 0, 21, CellW, 20), {16, LabelCol, Align::Center, true});
    // Kept by position, not by key: FillAttributes counts through them while it walks _attr, so
    // cells must be built in the order in which _attr yields their keys.
    _elemDef.push_back(SkinText(TL("Deger2", cell, 0, 39, CellW, 17), {13, LabelCol, Align::Center}));
    ZelkW5TipOn::AddRich(cell, _host->Tip, [this, key] {
        // Without attributes the two tips are empty and the word between them would stand alone,
        // so the whole tip is left empty.
        return LoadedAttributes()
                   ? Markup("{0}\n{1} {2}").With(AttrTip(key), ZelkW5Wording::Text(ElementDefenceText), AttrTip(DefenceOf(key)))
                   : Markup();
    });
}

void ZelkW5CharWin::FillAttributes()
{
    const Character::ZelkAttrib* const attrib = LoadedAttributes();
    const Ref<Game::ZelkCombat> combat = Client() ? Client()->combat : nullptr;
    // -1 means unknown. SetPair then gets an empty left half and shows just the maximum, where
    // "-1/500" would mislead.
    const float hp = combat ? combat->Hp : -1, mp = combat ? combat->Mp : -1;
    const int32_t level = combat ? std::max(1, combat->Level) : 1;
    const auto get = [&](std::string_view key) { return attrib ? Column::Get(*attrib, key, hp, mp, level) : Column::Row(); };

    size_t element = 0;
    for (const auto& [key, label] : _attr) {
        if (key.starts_with("el"))
            SetRow(*_elemDef[element++], get(DefenceOf(key)));
        if (attrib && (key == "hp" || key == "mp")) {
            SetPair(*label, (key == "hp" ? hp : mp) >= 0 ? get(key) : Column::Row(), "/", get(std::string(key) + "Max"));
        } else if (attrib && (key == "patk" || key == "matk")) {
            // A range from least to most, such as "30-45"; the upper end has its own key, patkMax
            // or matkMax.
            SetPair(*label, get(key), "-", get(std::string(key) + "Max"));
        } else if (!attrib || key != "power") {
            // Without attributes power lands here as well and its label is emptied.
            SetRow(*label, get(key));
        } else if (_power.Due() || label->Text().empty()) {
            // Power is renewed when _power is due, or at once when its label is empty, so it need
            // not wait after the attributes arrive.
            const Column::Row power = get(key);
            label->SetText(power.Text);
            label->SetColor(Dressed() ? Skin::GoldHi : BonusColor(power.Bonus.value_or(0)));
        }
    }
}

// Just the tip text is used, so hp and mp can be passed as 0. The level still counts, and is at
// least 1.
Markup ZelkW5CharWin::AttrTip(std::string_view key) const
{
    const Character::ZelkAttrib* const attrib = LoadedAttributes();
    const int32_t level = Client() && Client()->combat ? std::max(1, Client()->combat->Level) : 1;
    return attrib ? Game::ZelkTexts::Format(Column::Get(*attrib, key, 0, 0, level).TipText) : Markup();
}

// Null for a key that has no label; the readers below turn that into Unseen or nullopt.
Ref<Label> ZelkW5CharWin::AttrValue(std::string_view key) const { return _attr.contains(key) ? _attr.at(key) : nullptr; }
Color ZelkW5CharWin::AttrColor(std::string_view key) const { return AttrValue(key) ? AttrValue(key)->Color() : Unseen; }

std::optional<std::string> ZelkW5CharWin::AttrShown(std::string_view key) const
{
    return AttrValue(key) ? std::optional(AttrValue(key)->ShownText()) : std::nullopt;
}

std::optional<std::string> ZelkW5CharWin::AttrRich(std::string_view key) const
{
    return AttrValue(key) ? std::optional(AttrValue(key)->Text()) : std::nullopt;
}

std::optional<std::string> ZelkW5CharWin::ElemDefShown(size_t i) const
{
    return i < _elemDef.size() ? std::optional(_elemDef[i]->Text()) : std::nullopt;
}

std::vector<std::string> ZelkW5CharWin::AttrLabels() const
{
    std::vector<std::string> labels;
    // Climbs from the value label to its row and reads the child "Ad" there. Each key of AttrRows
    // must therefore have been built with both, which is why even element cells carry a hidden
    // caption.
    for (const auto& [text, key] : AttrRows)
        labels.push_back(Read(AttrValue(key)->Box().Parent()->MyNode().FindChild("Ad")->Find<Label>()));
    return labels;
}

}
