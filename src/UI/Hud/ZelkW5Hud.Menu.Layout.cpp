// The two rows of round buttons.
#include "UI/Hud/ZelkW5Hud.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KeyName.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using HudTips::Tip;

namespace {

using Entry = ZelkW5Hud::MenuEntry;

// Takes the buttons that the legacy quick bar and radar show and sets them into newly made round
// spots, in two rows one above the other. BuildMenu ends by calling BuildExtraRow, which needs the
// finished height of _menu. UseArt swaps in a button's own picture where there is one, and
// FitInRing then scales and centres whatever sprite the button holds. The extra row ends with two
// buttons made here, which take toolbar art or, failing that, a plain icon.
constexpr Entry MainRow[] = {{"BN_FUNC_0", "W5.TIP.CHARACTER", "C", "C"},   {"BN_FUNC_2", "W5.TIP.BAG", "B", "B"},
                             {"BN_FUNC_3", "W5.TIP.SKILLS", "K", "K"},      {"BN_FUNC_5", "W5.TIP.QUEST", "Q", "Q"},
                             {"BN_FUNC_8", "W5.TIP.GUILD", "G", "G"},       {"BN_FUNC_9", "W5.TIP.FRIENDS", "F", "F"},
                             {"BN_FUNC_11", "W5.TIP.ZTL", "V", "V"},        {"BN_FUNC_1", "W5.TIP.PANGU", "", "N"},
                             {"BN_FUNC_12", "W5.TIP.SYSTEM", "ESC", "ESC"}, {"BN_FUNC_6", "W5.TIP.MALL", "P", "P"}};
constexpr Entry ExtraRow[] = {{"BN_gua", "W5.TIP.AUTO"},     {"BTN_VIEW", "W5.TIP.VIEW"},      {"bn_bang", "W5.TIP.RANK"},
                              {"BN_ZhuShou", "W5.TIP.HELP"}, {"BN_ACHIEVE", "W5.TIP.ACHIEVE"}, {"BN_TEAM", "W5.TIP.TEAM"},
                              {"BN_BATTLE", "W5.TIP.BATTLE"}};

/// The buttons of a row that the legacy window has, and shows.
std::vector<std::pair<Entry, Ref<Box>>> Offered(const Ref<ZelkUiWindow>& window, std::span<const Entry> row)
{
    // The rows are sized and filled from this list, so a control that is missing or hidden now
    // gets no spot and leaves no gap.
    std::vector<std::pair<Entry, Ref<Box>>> found;
    for (const Entry& entry : row)
        if (const Ref<Box> control = Control(window, entry.Button); IsOn(control) && control->Find<Button>())
            found.emplace_back(entry, control);
    return found;
}

std::string TipOf(const Entry& entry)
{
    const std::string text = ZelkUiText::T(entry.TipKey);
    const std::string key = ZelkW5KeyName::Now(entry.TipHotkey);
    // The key is looked up at each call, so the tip follows its present name; with an empty name
    // the brackets are left out.
    return key.empty() ? text : Base::Format("{0}({1})", text, key);
}

Ref<Button> RoundButton(const Ref<Box>& spot, std::function<void()> action)
{
    const Ref<Button> button = MakeClickable(spot, std::move(action));
    ZelkW5Button::Style(button, "", ZelkW5Button::Kind::Round, spot->Width(), spot->Height());
    return button;
}

}

const std::span<const Entry> ZelkW5Hud::MenuOrder = MainRow, ZelkW5Hud::RadarTips = ExtraRow;

Ref<Box> ZelkW5Hud::AddSpot(const Ref<Box>& row, std::string_view name, Vec2 at, float size)
{
    const Ref<Box> spot = TL(name, row, at.X, at.Y, size, size);
    Img(spot, Kit().roundButton);
    return spot;
}

void ZelkW5Hud::BuildMenu()
{
    const ZelkW5Theme& look = Th();
    if (const Ref<Node> settings = _ui->Settings ? _ui->Settings->MyNode().FindChild("AyarlarDugmesi") : nullptr)
        Conceal(Box::Of(*settings));

    const auto buttons = Offered(_hud->QuickBar, MenuOrder);
    const float step = look.menuButton + look.menuGap;
    // The last button has no gap after it, and both ends have a pad: 10 buttons of 40 with a gap
    // of 4 and a pad of 6 need 12 + 440 - 4 = 448.
    _menu = ZelkW5Ui::BR("Menu", _scaled, look.safeEdge, look.baseline,
                         2 * look.menuPad + float(buttons.size()) * step - look.menuGap, look.menuButton + 2 * look.menuPad);
    ZelkW5Ui::Panel(Stretch("Plaka", _menu));
    _hits.push_back(_menu);

    for (const auto& [entry, control] : buttons) {
        // MenuAdopted is both the column of the next button and the running total, so it has to be
        // 0 when the loop begins.
        const Vec2 at{look.menuPad + step * float(MenuAdopted++), look.menuPad};
        const Ref<Box> spot = AddSpot(_menu, Base::Format("Menu_{0}", entry.Button), at, look.menuButton);
        // The picture has to be in before FitInRing, which measures the sprite that the image
        // holds at that moment.
        const bool painted = UseArt(Borrow(control));
        FitInRing(control, spot, MenuIconFill);
        if (painted)
            KeyBadge(spot, entry.Badge);
        control->Get<ZelkW5HoverRelay>();
        ZelkW5UiFx::HoverGlow(control->Find<Button>(), spot->Find<Image>());
        // The entry is copied into the tip, because the list that the binding refers to ends with
        // this method.
        Tip(control, [entry] { return TipOf(entry); });
    }
    BuildExtraRow();
}

void ZelkW5Hud::BuildExtraRow()
{
    // Has to match the number of spots added after the loop, since the plate's width is worked out
    // before they exist.
    constexpr size_t ownButtons = 2;
    const float size = Th().extraButton, step = size + 3;
    const auto buttons = Offered(_hud->Radar, RadarTips);
    // The 9 makes both side margins 6, as the last step already includes a gap of 3. With a size
    // of 28 and 7 borrowed buttons the plate is 31 * 9 + 9 = 288 wide; the last button ends at 6 +
    // 8 * 31 + 28 = 282.
    _menuExtra = ZelkW5Ui::BR("MenuEk", _scaled, Th().safeEdge, Th().baseline + _menu->Height() + 6,
                              step * float(buttons.size() + ownButtons) + 9, size + 6);
    FlatPlate(Stretch("Plaka", _menuExtra));
    _hits.push_back(_menuExtra);

    float x = 6;
    const auto addSpot = [&](std::string_view name) {
        // Hands out the present x and moves it one step on, so the order of the calls is the order
        // from left to right.
        return AddSpot(_menuExtra, Base::Format("Ek_{0}", name), {std::exchange(x, x + step), 3}, size);
    };
    for (const auto& [entry, control] : buttons) {
        const Ref<Box> spot = addSpot(entry.Button);
        const bool painted = UseArt(Borrow(control));
        FitInRing(control, spot, ExtraIconFill);
        if (painted)
            ZelkW5UiFx::HoverGlow(control->Find<Button>(), spot->Find<Image>());
        Tip(control, [entry] { return TipOf(entry); });
    }

    const Ref<Box> flag = addSpot("SavasYaziti");
    WarFlagButton = RoundButton(flag, [this] { WarFlagClick(); });
    if (!ToolbarArt(WarFlagButton, flag, "BTN_JIE_NAN"))
        Icon(Inset("Simge", flag, 5), Kit().targetMonsterIcon ? Kit().targetMonsterIcon : Kit().iconBook, Th().goldHi);
    Tip(flag, [] { return ZelkNoticeOut::T(WarFlagTipText); });

    const Ref<Box> star = addSpot("YildizRuhu");
    StarSoulButton = RoundButton(star, [this] { StarSoulClick(); });
    _starGround = star->Find<Image>();
    if (!ToolbarArt(StarSoulButton, star, "BTN_CHENG_JIU"))
        _starFallback = Icon(Inset("Simge", star, 1), Kit().iconStar ? Kit().iconStar : Kit().iconBook);
    Tip(star, [] { return ZelkUiText::T("W5.TIP.STARSOUL"); });
    // Dimmed until UpdateStarSoul decides. It has to come after _starGround and _starFallback are
    // set, for SetStarSoul colours both.
    SetStarSoul(false);
}

// ---- pictures

std::shared_ptr<Sprite> ZelkW5Hud::Art(std::string_view button, bool gray)
{
    return Engine::Assets::Load<Sprite>(Base::Format("{0}{1}{2}", ArtPath, button, gray ? "_GRAY" : "_UP"));
}

bool ZelkW5Hud::UseArt(const Ref<Box>& button)
{
    // The node's name is the key to the picture, so a borrowed control must keep its legacy name.
    // Without art or an image nothing is changed, and the caller learns it from the false.
    const auto art = Art(button->MyNode().Name, false);
    const Ref<Image> image = button->Find<Image>();
    if (!art || !image)
        return false;
    image->SetSprite(art);
    image->SetOverrideSprite(nullptr);
    image->SetColor({});
    SetArtStates(button->Find<Button>(), Art(button->MyNode().Name, true));
    return true;
}

void ZelkW5Hud::SetArtStates(const Ref<Button>& button, std::shared_ptr<Sprite> gray)
{
    if (button)
        button->SetPictures({.Disabled = std::move(gray)});
}

Engine::Rect ZelkW5Hud::SpriteContent(const Sprite& sprite) { return sprite.Visible(); }

/// What is seen of the picture stands in the middle, and the whole spot takes the click.
void ZelkW5Hud::FitInRing(const Ref<Box>& icon, const Ref<Box>& spot, float fill)
{
    const float room = spot->Width() * RingInner;
    const Ref<Image> image = icon->Find<Image>();
    // Without a sprite the icon becomes a square as wide as the ring's inside, right in the
    // middle.
    Vec2 size{room, room}, at;
    if (image && image->Sprite()) {
        const Engine::Rect content = SpriteContent(*image->Sprite());
        // The longer side of the visible part fills the room, and the shift brings that part's
        // centre to the middle. A sprite of 64 by 64 whose visible part is 40 by 32 around (36,
        // 32), with a room of 30 and a fill of 1, gives k = 0.75, a size of 48 by 48 and a shift
        // of (-3, 0).
        const float k = room * fill / std::max(content.Width, content.Height);
        size = image->Sprite()->Size() * k;
        at = size / 2 - content.Center() * k;
        image->SetKind(Engine::Ui::ImageKind::Simple);
        image->SetKeepsAspect(true);
    }
    ZelkW5Ui::Adopt(icon, spot);
    ZelkW5Ui::Place(icon, Middle, Middle, at, size);
    // Insets bring the click area from the icon's edges to those of the spot. With the icon of 48
    // shifted by -3 in a spot of 40, the left inset is 4 + 3 = 7 and the right one 4 - 3 = 1. An
    // icon smaller than its spot gets negative insets, which reach outwards.
    if (const Vec2 over = (size - spot->Size()) / 2; image)
        image->SetHitInsets({over.X - at.X, over.Y - at.Y, over.X + at.X, over.Y + at.Y});
}

std::string ZelkW5Hud::MenuKey(std::string_view button)
{
    // Only the main row is searched, and the badge comes as the table has it, without going
    // through ZelkW5KeyName. An unknown button gives an empty string.
    const auto found = std::ranges::find(MenuOrder, button, &Entry::Button);
    return found == MenuOrder.end() ? "" : found->Badge;
}

void ZelkW5Hud::KeyBadge(const Ref<Box>& spot, std::string_view key)
{
    if (key.empty())
        return;
    const Ref<Box> badge = Pinned("TusRozet", spot, BottomRight, {}, {15, 15});
    Disc(Inset("Kenar", badge, 0), Th().gold);
    Disc(Inset("Zemin", badge, 1), {0.04f, 0.03f, 0.02f, 0.96f});
    const Ref<Label> text = Caption(Stretch("Harf", badge), "", {.color = Th().key, .align = Align::Midline});
    // The badge is fitted anew for each name it is given: "B" gets a width of 15, "ESC" and
    // "Ct+F1" get 27, and anything longer gets the spot's width plus 4. Names of more than three
    // characters may also shrink.
    ZelkW5KeyName::Follow(badge, key, [spot, badge, text](const std::string& name) {
        constexpr size_t fits = 3, fitsSmaller = 5;    // "ESC", "Ct+F1"
        const bool letter = name.size() == 1;
        badge->SetPosition({letter ? 1.0f : 2.0f, -1});
        badge->SetWidth(letter ? 15 : name.size() <= fitsSmaller ? 27 : spot->Width() + 4);
        text->SetText(name);
        text->SetCharacterSpacing(letter ? 0 : -4);
        // A longer name may have switched auto sizing on before, so it is stopped before the fixed
        // size is set.
        text->StopAutoSize();
        text->SetFontSize(letter ? 11.5f : 10.5f);
        if (name.size() > fits)
            text->SetAutoSize(6, 10.5f);
    });
}

Ref<Image> ZelkW5Hud::ToolbarArt(const Ref<Button>& button, const Ref<Box>& spot, std::string_view name)
{
    constexpr const char* toolbar = "NUI_TOOLBAR_NEW";
    // The button's own art goes before the legacy toolbar's sprite. With neither, the empty result
    // tells the caller to put in an icon itself.
    const auto own = Art(name, false), sprite = own ? own : ZelkLayouts::SpriteOf(toolbar, name);
    if (!sprite)
        return {};
    const Ref<Image> icon = Icon(Square("Simge", spot, spot->Width()), sprite);
    FitInRing(&icon->Box(), spot, 1);
    // The icon, not the round ground, becomes the button's target; WarFlagIconSprite reads the
    // sprite back from there.
    button->SetTarget(icon);
    if (own) {
        SetArtStates(button, Art(name, true));
        ZelkW5UiFx::HoverGlow(button, spot->Find<Image>());
    } else {
        const Ref<Button> legacy = ZelkLayouts::Control(toolbar, name)->Find<Button>();
        button->SetPictures(legacy ? legacy->Pictures() : Selectable::Sprites());
    }
    return icon;
}

}
