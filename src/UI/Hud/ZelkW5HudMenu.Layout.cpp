// The two rows, their buttons and the pictures on these.
#include "UI/Hud/ZelkW5HudMenu.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KeyName.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

constexpr float RingInner = 25.0f / 31;    // share of a spot that its icon may fill
constexpr float ExtraPad = 3, ExtraGap = 3;

// An action's Art, when set, replaces its name in the path, so several actions can share a
// picture.
std::shared_ptr<Sprite> Emblem(const PlayerActionRow& action, const char* state)
{
    const std::string& name = action.Art.empty() ? action.Name : action.Art;
    return Engine::Assets::Load<Sprite>(Base::Format("Zelk/W5/Ikon/Hud/W5Hud_{0}_{1}", name, state));
}

/// What is seen of the picture stands in the middle, and the whole spot takes the click.
void FitInRing(const Ref<Image>& icon, const Box& spot, float fill)
{
    // The scale goes by the visible part, not by the whole picture with its empty margins. In a
    // spot of 62 with a fill of 1, a visible part 100 wide and high gets 62 * 25 / 31 = 50, a
    // scale of 0.5.
    const Engine::Rect content = icon->Sprite()->Visible();
    const float k = spot.Width() * RingInner * fill / std::max(content.Width, content.Height);
    // The shift makes up for a visible part that is off the picture's centre. With a picture 120
    // wide whose visible part is centred at 55, the scale of 0.5 gives a width of 60 and a shift
    // of 30 - 27.5 = 2.5 to the right.
    const Vec2 size = icon->Sprite()->Size() * k, at = size / 2 - content.Center() * k, over = (size - spot.Size()) / 2;
    icon->SetKeepsAspect(true);
    ZelkW5Ui::Place(&icon->Box(), Middle, Middle, at, size);
    // The insets move the click area from the picture's edges to those of the spot; negative ones
    // reach outwards. In the example above the picture spans -27.5 to 32.5 and the spot -31 to 31,
    // so the left inset is -3.5 and the right one 1.5.
    icon->SetHitInsets({over.X - at.X, over.Y - at.Y, over.X + at.X, over.Y + at.Y});
}

void AddKeyBadge(const Ref<Box>& spot, const std::string& key)
{
    if (key.empty())
        return;
    const Ref<Box> badge = Pinned("TusRozet", spot, BottomRight, {}, {15, 15});
    Disc(Inset("Kenar", badge, 0), Th().gold);
    Disc(Inset("Zemin", badge, 1), {0.04f, 0.03f, 0.02f, 0.96f});
    const Ref<Label> text = Caption(Stretch("Harf", badge), "", {.color = Th().key, .align = Align::Midline});
    // The badge starts with no text, and this callback sets everything that depends on the key's
    // name, so it can run again for another name.
    ZelkW5KeyName::Follow(badge, key, [spot, badge, text](const std::string& name) {
        constexpr size_t fits = 3, fitsSmaller = 5;    // "ESC", "Ct+F1"
        const bool letter = name.size() == 1;
        badge->SetPosition({letter ? 1.0f : 2.0f, -1});
        // One letter gets a round badge of 15, "ESC" and "Ct+F1" get 27, and longer names a little
        // more than the width of the spot.
        badge->SetWidth(letter ? 15 : name.size() <= fitsSmaller ? 27 : spot->Width() + 4);
        text->SetText(name);
        text->SetCharacterSpacing(letter ? 0 : -4);
        // A longer name may have turned automatic sizing on before, which would override the fixed
        // size set next.
        text->StopAutoSize();
        text->SetFontSize(letter ? 11.5f : 10.5f);
        if (name.size() > fits)
            text->SetAutoSize(6, 10.5f);
    });
}

}

std::pair<Ref<Box>, Ref<Box>> ZelkW5HudMenu::BuildMenu(bool forFingers)
{
    // The menu has its own buttons for these actions, so the older ones are hidden to keep them
    // from showing twice.
    if (const Ref<Node> settings = _ui->Settings ? _ui->Settings->MyNode().FindChild("AyarlarDugmesi") : nullptr)
        Conceal(Box::Of(*settings));
    for (const Ref<ZelkUiWindow>& window : {_hud->QuickBar, _hud->Radar})    // their buttons do the same
        for (const Ref<PlayerActionButton>& button :
             window ? window->MyNode().All<PlayerActionButton>(true) : std::vector<Ref<PlayerActionButton>>())
            Conceal(BoxOf(button));

    // BuildSpot and Lay read this, so it is set before either runs.
    _forFingers = forFingers;
    const ZelkW5Theme& look = Th();
    const float mainHeight = look.menuButton + 2 * look.menuPad;
    // The rows start with no width; Lay gives them one once it knows which buttons are offered.
    const Ref<Box> main = _rows[Main].Rect = ZelkW5Ui::BR("Menu", _scaled, look.safeEdge, look.baseline, 0, mainHeight);
    const Ref<Box> extra = _rows[Extra].Rect =
        ZelkW5Ui::BR("MenuEk", _scaled, look.safeEdge, look.baseline + mainHeight + RowGap, 0, look.extraButton + 2 * ExtraPad);
    ZelkW5Ui::Panel(Stretch("Plaka", main));
    FlatPlate(Stretch("Plaka", extra));
    _hits = {main, extra};

    for (const PlayerAction* const action : PlayerAction::In(ActionMenu::Main))
        BuildSpot(_rows[Main], "Menu_" + action->Row.Name, *action);
    // A finger finds all here: the radar's buttons are too small for it, and it has no keys.
    for (const ActionMenu kind : {ActionMenu::Extra, ActionMenu::Radar, ActionMenu::PhoneOnly})
        if (kind == ActionMenu::Extra || forFingers)
            for (const PlayerAction* const action : PlayerAction::In(kind))
                BuildSpot(_rows[Extra], "Ek_" + action->Row.Name, *action);
    // Needs the finished spots, because it adds a name to each and looks up its button.
    if (forFingers)
        for (Row& row : _rows)
            BuildForFingers(row);
    Lay();
    return {main, extra};
}

void ZelkW5HudMenu::BuildSpot(Row& row, std::string_view name, const PlayerAction& action)
{
    // The kind of row is told by its address, so the argument must be an element of _rows itself,
    // not a copy.
    const bool isMain = &row == &_rows[Main];
    const float size = isMain ? Th().menuButton : Th().extraButton;
    const Ref<Box> place = TL(name, row.Rect, 0, 0, size, size);
    const Ref<Image> ring = Img(place, Kit().roundButton);
    // The spot keeps the action's address, and the tooltip below a reference to it, so the actions
    // must outlive the menu. The name stays null unless BuildForFingers fills it in.
    row.Spots.push_back({&action, place, nullptr, action.IsOffered()});

    // An action's own picture goes before the emblem from the assets. It has no grey version, so
    // the button then gets no picture for its disabled state.
    const auto emblem = action.Row.Picture ? action.Row.Picture() : Emblem(action.Row, "UP");
    const Ref<Box> control = Square(action.Row.Name, place, size);
    const Ref<Button> button = MakeClickable(control, {});
    if (emblem) {
        const Ref<Image> icon = Img(control, emblem, action.Row.Gilded ? Th().goldHi : Color());
        icon->PointerTarget = true;
        FitInRing(icon, *place, isMain ? MenuIconFill : ExtraIconFill);
        button->SetPictures({.Disabled = action.Row.Picture ? nullptr : Emblem(action.Row, "GRAY")});
    } else {
        // A missing picture still leaves a button that can be seen and clicked.
        Caption(Stretch("Glif", control), "?", {.size = 16, .color = Th().goldHi, .bold = true, .align = Align::Midline});
    }
    PlayerActionButton::Make(button, action, _ui);
    control->Get<ZelkW5HoverRelay>();
    ZelkW5UiFx::HoverGlow(button, ring);
    if (!_forFingers) {
        HudTips::Tip(control, [&action] { return action.Tip(); });
        if (isMain)
            AddKeyBadge(place, action.UsualLetter());
    }
}

/// A finger sees no tooltips and knows no keys: the buttons are as large as it needs, with their names below.
void ZelkW5HudMenu::BuildForFingers(Row& row)
{
    constexpr float letters = 13, leastLetters = 11;
    for (Spot& spot : row.Spots) {
        // The name hangs on the row and not on the spot, so the scale that LayNamed gives the spot
        // doesn't change the size of its letters.
        spot.Name = Caption(row.Rect, "Ad", {0, 0, 0, 0}, spot.Action->Title(),
                            {.size = letters, .color = Th().goldHi, .align = Align::Center});
        spot.Name->SetWrap(true);
        spot.Name->SetAutoSize(leastLetters, letters);
        const Ref<Button> button = spot.Place->MyNode().FindBelow<Button>();
        spot.Name->PointerTarget = true;
        // A tap on the name counts as a click on the button, so it runs the same handlers,
        // including the one that closes the menu.
        spot.Name->MyNode().Add<ZelkClickRelay>()->onLeft = [button] { Engine::Ui::Click(&button->MyNode()); };
        button->Clicked.Add([] {
            // The check matters because toggling a closed menu would open it.
            if (const Ref<ZelkW5Hud>& hud = ZelkW5Hud::Instance; hud && hud->MobileMenuOpen())
                hud->ToggleMobileMenu();
        });
    }
    ZelkW5Ui::Place(row.Rect, TopCenter, TopCenter, {});
    row.Rect->SetScale(MobileMenuScale);
    const Ref<Canvas> layer = row.Rect->Add<Canvas>();
    // The row lies one step below the overlays, so these still cover it.
    layer->SetSortingOrder(Th().overlaySortingOrder - 1);
    layer->SetCatchesPointer(true);
    ZelkW5UiPost::Nested(layer);
    Catch(row.Rect);    // a tap between two buttons isn't one on the window behind
    // The row starts hidden.
    ShowAsGroup(row.Rect, false);
}

// ---- where the buttons stand

void ZelkW5HudMenu::Lay()
{
    if (_forFingers) {
        for (Row& row : _rows)
            LayNamed(row);
        // Comes after the loop, when both rows have their new sizes.
        HangFrom(_top);
        return;
    }
    LayLine(_rows[Main], Th().menuPad, Th().menuButton + Th().menuGap, Th().menuGap);
    LayLine(_rows[Extra], 2 * ExtraPad, Th().extraButton + ExtraGap, ExtraGap);
}

void ZelkW5HudMenu::LayLine(Row& row, float pad, float step, float gap) const
{
    // The step less the gap is the size of a button, which centres the line in the height of the
    // row.
    const float down = (row.Rect->Height() - (step - gap)) / 2;
    float x = pad;
    for (const Spot& spot : row.Spots) {
        spot.Place->SetActive(spot.Offered);
        // Only an offered button moves x on, so the others leave no hole. With a pad of 6, buttons
        // of 30 and a gap of 3, three buttons stand at 6, 39 and 72.
        if (spot.Offered)
            spot.Place->SetPosition({std::exchange(x, x + step), -down});
    }
    // x has gone one gap too far after the last button. In the example it is 105, and the width
    // becomes 105 - 3 + 6 = 108.
    row.Rect->SetWidth(x - gap + pad);
}

void ZelkW5HudMenu::LayNamed(Row& row) const
{
    constexpr float step = 62, size = 48, pad = 6, nameHeight = 34, overhang = 4.5f;
    constexpr size_t most = 10;    // side by side
    // Both divisions round up, which spreads the buttons evenly: 13 make two lines of 7 and 6, not
    // 10 and 3. With none offered, columns is 0, and the loop below skips each spot before it
    // divides by it.
    const size_t count = size_t(std::ranges::count(row.Spots, true, &Spot::Offered)), lines = (count + most - 1) / most,
                 columns = lines ? (count + lines - 1) / lines : 0;
    size_t i = 0;
    for (const Spot& spot : row.Spots) {
        spot.Place->SetActive(spot.Offered);
        spot.Name->Box().SetActive(spot.Offered);
        if (!spot.Offered)
            continue;
        // i counts offered spots only, so hidden ones take no cell.
        const float x = pad + step * float(i % columns), y = pad + (size + nameHeight) * float(i / columns);
        // Scaling instead of resizing takes the ring and the icon inside along.
        spot.Place->SetScale(size / spot.Place->Width());
        // The button is centred in its column, 7 from either side. SetPosition takes y upwards,
        // while PlaceTL below takes it downwards.
        spot.Place->SetPosition({x + (step - size) / 2, -y});
        const float beyond = Base::Contains(spot.Name->Text(), " ") ? 0 : overhang;    // a single long word has no line to go on
        ZelkW5Ui::PlaceTL(&spot.Name->Box(), x - beyond, y + size, step + 2 * beyond, nameHeight);
        // A widened name reaches 4.5 into the columns beside it; the insets keep its click area
        // within its own.
        spot.Name->SetHitInsets({beyond, 0, beyond, 0});
        i++;
    }
    // 13 buttons in 7 columns and 2 lines give 12 + 434 = 446 by 6 + 164 + 2 = 172.
    row.Rect->SetSize({2 * pad + step * float(columns), pad + (size + nameHeight) * float(lines) + 2});
}

// ---- for tests

std::vector<ZelkW5HudMenu::RingFit> ZelkW5HudMenu::RingFits() const
{
    std::vector<RingFit> fits;
    for (const Row& row : _rows)
        for (const Spot& spot : row.Spots) {
            // The search includes hidden buttons, so spots that aren't offered are measured too.
            const Ref<Image> icon = spot.Place->MyNode().FindBelow<Button>(true)->MyNode().Find<Image>();
            if (!icon || !icon->Sprite())
                continue;
            const Box& box = icon->Box();
            const Vec2 whole = icon->Sprite()->Size();
            const Engine::Rect content = icon->Sprite()->Visible();
            // Works back from the placed picture to what FitInRing was given: Fill should equal
            // its fill, Offset should be zero, and HitSize should be the size of the spot.
            const float k = std::min(box.Width() / whole.X, box.Height() / whole.Y);
            fits.push_back({.Name = box.MyNode().Name,
                            .Fill = std::max(content.Width, content.Height) * k / (spot.Place->Width() * RingInner),
                            .Offset = box.Position() + (content.Center() - whole / 2) * k,
                            .HitSize = icon->HitInsets().Within(box.Area()).Size()});
        }
    return fits;
}

std::string ZelkW5HudMenu::MenuBadges() const
{
    std::vector<std::string> keys;
    // Badge letters are told from other labels by their node name. A menu for fingers has no
    // badges and gives an empty text.
    for (const Ref<Label>& label : _rows[Main].Rect->MyNode().All<Label>(true))
        if (label->MyNode().Name == "Harf")
            keys.push_back(label->Text());
    return Base::Join(keys, " ");
}

}
