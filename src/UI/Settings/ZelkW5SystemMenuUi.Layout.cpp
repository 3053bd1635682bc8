/*
 * Builds the system menu once: a character card on the left, activities and rewards in a column to
 * its right, and a row of buttons with the clock below. Positions are fixed numbers from the upper
 * left corner, and on phones the right column, the foot and the window all grow by Wider().
 * Labels, bars and buttons that change later are kept in members, which Refresh and RefreshTake
 * fill. Build gives plain colours first; Dress puts the artwork on the same boxes afterwards, from
 * the lists of icons, dividers and headings gathered on the way.
 */
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "Base/Log.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ShapeMask.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Form.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using ZelkW5Pieces::Caption;
using ZelkW5Ui::Img;
using ZelkW5Ui::Th;
using ZelkW5Ui::TL;
namespace Skins = ZelkW5Skin;

// What differs between the cards that BuildRow makes. The word is both the key of the caption and
// the name of its box and tip zone; captionY is the caption's upper edge, which phones move up by
// 5.
struct ZelkW5SystemMenuUi::RowLook {
    const char* word;
    const char* art;
    uint32_t tip;
    float captionY;
};

namespace {

// ColumnX leaves 16 beside the character card, which ends at 24 + 300 = 324.
constexpr float LeastText = 13, ColumnX = 340;

/// On phones, letters are larger and take more room.
float Wider() { return ZelkW5Mobil::On() ? 200 : 0; }
// The column ends at 340 + 536 = 876, just where the foot ends (24 + 852). Both add Wider(), so
// they stay flush on phones.
float ColumnWidth() { return 536 + Wider(); }

Ref<Image> Card(const Ref<Box>& box)    // returns its glow
{
    Img(box, Th().ink.WithAlpha(0.82f));
    const Ref<Image> glow = Img(ZelkW5Ui::Stretch("Isik", box), Th().gold.WithAlpha(0.12f));
    // The glow starts switched off; on reward cards SetTake lights it while the reward waits.
    glow->SetEnabled(false);
    Img(ZelkW5Ui::TopStrip("UstCizgi", box, 0, 0, 0, 1), Th().goldLo);
    return glow;
}

Ref<Image> Medal(const Ref<Box>& box, const std::string& art)
{
    const Ref<Image> medal = Img(box, TalvorTexts::Art(art));
    medal->SetKeepsAspect(true);
    // With no artwork the image is off, but it still exists, so later colour changes need no
    // check.
    medal->SetEnabled(bool(TalvorTexts::Art(art)));
    return medal;
}

Skins::Kademe TierOf(const ZelkW5Button& button)
{
    // The look of a button hangs on its node name, so renaming one in a builder changes its tier.
    // "BN_LingQu2" gets the first tier through its prefix, "BN_TuiChu" the one of its own, and
    // "BN_FindPath0" falls through to Ikincil.
    const std::string& name = button.MyNode().Name;
    if (name == "BN_FanHui" || name.starts_with("BN_LingQu"))
        return Skins::Kademe::Birincil;
    return name == "BN_TuiChu" ? Skins::Kademe::Tehlikeli : Skins::Kademe::Ikincil;
}

}

// BuildRow centres the button by this height: in a reward card of 64 it starts at (64 - 36) / 2 =
// 14, on phones at 10.
float ZelkW5SystemMenuUi::M::CardBtnH() { return ZelkW5Mobil::On() ? 44 : 36; }

void ZelkW5SystemMenuUi::Build()
{
    _win = ZelkW5Window::Create(Scaled, "W5Sistem_Pencere", "W5.WIN.SISTEM", M::Win + Vec2{Wider(), 0});
    _win->Body->Stretch();
    _win->TitleText->SetText(ZelkW5Ui::Capitals("W5.SM.TITLE"));
    _win->CloseRequest = [this] { Close(); };
    _content = _win->Whole();

    const Ref<Box> backdrop = ZelkW5Ui::Stretch("EtkinlikArka", _content, 10, 58, 10, 10);
    const auto picture = TalvorTexts::Art("etkinlik_merkezi");
    // If the picture is missing, alpha 0 keeps the bare image from showing as a plain area.
    Img(backdrop, picture, Color().WithAlpha(picture ? 0.55f : 0));
    Img(ZelkW5Ui::Stretch("Ortu", backdrop), {0.03f, 0.02f, 0.015f, 0.55f});
    BuildCharacter();
    BuildActivities();
    BuildRewards();
    BuildFoot();
    // Needs the buttons and the count that BuildRewards has just made; until then the reward cards
    // have no texts on their buttons.
    RefreshTake();
    Skin();
    WhenDressed(*this, [this] { Dress(); });
    Base::Log::Info("[W5-SISTEM] kuruldu");
}

void ZelkW5SystemMenuUi::Divider(std::string_view name, const Ref<Box>& parent, float x, float y, float width)
{
    // Kept in the list so that Dress can put the artwork on the same box.
    Img(_dividers.emplace_back(TL(name, parent, x, y, width, 5)), Th().gold.WithAlpha(0.35f));
}

void ZelkW5SystemMenuUi::BuildCharacter()
{
    const Ref<Box> card = TL("Karakter", _content, 24, 72, 300, 518);
    Card(card);
    // The ring is 126 wide and the mask 116, set in by 5 on each side, so both centre on x = 150,
    // the middle of the card.
    Img(TL("PortreHalka", card, 87, 13, 126, 126), ZelkW5Ui::Ring(90), Th().gold);
    const Ref<Box> mask = TL("PortreMaske", card, 92, 18, 116, 116);
    Img(mask, ZelkW5Ui::Circle(), {0.09f, 0.07f, 0.05f});
    mask->Add<Engine::Ui::ShapeMask>();
    _portrait = Img(ZelkW5Ui::Stretch("Portre", mask), Color());
    _portrait->SetKeepsAspect(true);
    // Off until SetPortrait finds a picture.
    _portrait->SetEnabled(false);

    const Ref<Box> badge = TL("SeviyeRozet", card, 172, 98, 42, 42);
    Img(badge, ZelkW5Ui::Circle(), {0.12f, 0.08f, 0.03f, 0.96f});
    Img(ZelkW5Ui::Stretch("Kenar", badge, -1, -1, -1, -1), ZelkW5Ui::Ring(86), Th().gold);
    _levelBadge = Caption(badge, "Seviye", {0, 0, 42, 42}, "",
                          {.size = ZelkW5Mobil::Grown(17), .color = Skins::GoldHi, .align = Align::Center, .minSize = LeastText});

    _val[Name] = Caption(card, "Deger0", {12, 146, 276, 34}, "",
                         {.size = 24, .color = Skins::GoldHi, .align = Align::Center, .minSize = LeastText});
    _val[Level] =
        Caption(card, "Deger1", {12, 182, 128, 22}, "",
                {.size = ZelkW5Mobil::Grown(16), .color = Th().gold, .align = Align::MidlineRight, .minSize = LeastText});
    Caption(card, "Nokta", {140, 182, 20, 22}, "·",
            {.size = ZelkW5Mobil::Grown(16), .color = Skins::TextDim, .align = Align::Center, .minSize = LeastText});
    _className = Caption(card, "Meslek", {160, 182, 128, 22}, "",
                         {.size = ZelkW5Mobil::Grown(16), .color = Skins::Text, .minSize = LeastText});
    Divider("KarakterAyrac", card, 20, 216, 260);

    // One entry for each value from Corps up to Values, in the order of that enum. The loop
    // indexes it by row - Corps, so a further value needs a further entry here.
    const std::pair<const char*, const char*> rows[] = {{"SM_Veldran", "tac"}, {"SM_Varlik", "metal"}, {"SM_Savas", "kilic"}};
    for (size_t row = Corps; row < Values; row++) {
        const auto [word, icon] = rows[row - Corps];
        const std::string number = std::to_string(row);
        // The rows start at 228, 314 and 400, so the last ends at 486, inside the card's 518.
        const float top = 228 + 86 * float(row - Corps);
        // Just the place and the icon's name are noted; Dress draws the icon.
        _icons.emplace_back(TL("Ikon", card, 18, top + 26, 34, 34), icon);
        Caption(card, "Satir" + number, {66, top + 12, 216, 20}, WordOf(word),
                {.size = ZelkW5Mobil::Grown(14), .color = Th().txt2, .minSize = LeastText});
        _val[row] = Caption(
            card, "Deger" + number, {66, top + 34, 216, 38}, "",
            {.size = ZelkW5Mobil::Grown(17), .color = Skins::Text, .align = Align::TopLeft, .minSize = LeastText, .wraps = true});
        if (row == Wealth) {
            // The money row is enlarged as a whole on phones, so its width is divided first: 224 /
            // 1.25 = 179.2, which is 224 again once scaled.
            const float larger = ZelkW5Mobil::On() ? 1.25f : 1;
            const Ref<Box> money = TL("Varlik", card, 62, top + 32, 224 / larger, 28);
            money->SetScale(larger);
            _money = ZelkW5MoneyRow::Create(money, "", 0);
        }
        if (row != Power)
            Img(TL("SatirCizgi" + number, card, 18, top + 85, 264, 1), Th().goldLo.WithAlpha(0.45f));
    }
    // The money row shows the wealth instead. The label is hidden, not dropped, because Refresh
    // still writes it and PlayerTexts still reads it.
    _val[Wealth]->MyNode().SetActive(false);
}

/// Returns its count.
Ref<Label> ZelkW5SystemMenuUi::BuildSection(const std::string& name, std::string_view key, const std::string& art, float y)
{
    Medal(TL("Simge", _content, ColumnX, y - 4, 30, 30), art);
    // The heading ends where the count begins: 378 + 298 = 676 = 340 + 536 - 200. A change to the
    // count's width of 200 has to be made in the 238 as well.
    _headings.push_back(Caption(_content, name, {ColumnX + 38, y, ColumnWidth() - 238, 24}, ZelkW5Ui::Capitals(key),
                                {.size = ZelkW5Mobil::Grown(17), .color = Th().goldHi, .minSize = LeastText}));
    Divider(name + "Ayrac", _content, ColumnX, y + 26, ColumnWidth());
    return Caption(_content, name + "Sayi", {ColumnX + ColumnWidth() - 200, y, 200, 24}, "",
                   {.size = ZelkW5Mobil::Grown(15), .color = Th().goldHi, .align = Align::MidlineRight, .minSize = LeastText});
}

/// What the cards of activities and rewards share. Returns the card.
Ref<Box> ZelkW5SystemMenuUi::BuildRow(Row& row, const Ref<Box>& card, const RowLook& look, const std::string& button,
                                      std::function<void()> click)
{
    // Takes the height from the card, so activities (74) and rewards (64) share this code: a medal
    // of 44 starts at 15 in one and at 10 in the other.
    const auto centred = [&](float height) { return (card->Height() - height) / 2; };
    row.glow = Card(card);
    row.medal = Medal(TL("Simge", card, 14, centred(44), 44, 44), look.art);
    const bool isPhone = ZelkW5Mobil::On();
    const Ref<Box> caption =
        TL(look.word, card, 70, isPhone ? look.captionY - 5 : look.captionY, 308 + Wider(), isPhone ? 27 : 22);
    // The caption is made a pointer target since the tooltip is attached to its box.
    Caption(caption, WordOf(look.word),
            {.size = ZelkW5Mobil::LegibleIn(M::Win.Y, 17), .color = Th().goldHi, .minSize = LeastText})
        ->PointerTarget = true;
    // The tip's number is copied into the lambda. The look belongs to a local array of the calling
    // builder and is gone by the time the tooltip asks.
    ZelkW5TipOn::Add(caption, ZelkW5Tooltip::Of(Scaled), [tip = look.tip] { return TextOf(tip); });
    TipZones.emplace_back(look.word, caption);

    // Created without a text: BuildActivities sets it for its rows, SetTake for the rewards.
    row.button = ZelkW5Button::Create(card, button, "", ZelkW5Button::Kind::Ghost, std::move(click), 132, M::CardBtnH());
    // The button ends at 392 + 132 = 524, 12 short of the card's edge. The tick beside it ends at
    // 384, 8 before the button.
    ZelkW5Ui::PlaceTL(row.button->Rect(), 392 + Wider(), centred(M::CardBtnH()), 132, M::CardBtnH());
    row.button->label->SetAutoSize(LeastText, ZelkW5Mobil::Grown(16));
    row.tick = TL("TikYer", card, 362 + Wider(), centred(22), 22, 22);
    ZelkW5Tick::Add(row.tick, 18, Th().jade);
    row.tick->SetActive(false);
    return card;
}

void ZelkW5SystemMenuUi::BuildActivities()
{
    // The order must match the indices in ActivityCounts, which fills these rows.
    const RowLook looks[] = {
        {"SM_Bugun", "gorev_zindan", 73517, 6}, {"SM_Giris1", "gorev_gunluk", 73518, 6}, {"SM_Bolge", "gorev_haftalik", 1118, 6}};
    const Vec2 lineAt = ZelkW5Mobil::On() ? Vec2{25, 27} : Vec2{28, 18};    // its upper edge and its height
    // On phones the line reaches from 25 to 52 and the count starts at 47, so the line stops 66
    // earlier, at 70 + 508 - 66 = 512, where the count begins. Elsewhere it ends at 46, above the
    // count, and needs no cut.
    const float lineEnd = ZelkW5Mobil::On() ? 66 : 0;                       // there it reaches down to the count
    _todayCount = BuildSection("YapilacakBaslik", "W5.SM.TODAY_TODO", "ikon_giris_takvimi", 72);
    // Cards start at 104, 186 and 268; the last ends at 342, just above the rewards' icon at 350.
    for (size_t i = 0; i < Rows; i++) {
        Row& row = _activities[i];
        const std::string number = std::to_string(i);
        const Ref<Box> card = BuildRow(row, TL("Aktivite" + number, _content, ColumnX, 104 + 82 * float(i), ColumnWidth(), 74),
                                       looks[i], "BN_FindPath" + number, [this] { ClickFind(); });
        row.button->label->SetText(ZelkUiText::T("W5.SM.FIND"));
        row.line = Caption(TL("Aciklama" + number, card, 70, lineAt.X, 308 + Wider() - lineEnd, lineAt.Y),
                           FirstLine(TextOf(looks[i].tip)),
                           {.size = ZelkW5Mobil::LegibleIn(M::Win.Y, 13), .color = Th().txt2, .minSize = LeastText});
        row.track = TL("Cubuk" + number, card, 70, 54, 234 + Wider(), 9);
        Img(row.track, {0, 0, 0, 0.65f});
        // Full width for now; RefreshActivities moves its right anchor to the share that is done.
        row.fill = ZelkW5Ui::Stretch("Dolgu", row.track, 1, 1, 1, 1);
        Img(row.fill, Th().gold);
        row.count =
            Caption(card, "AktiviteSayi" + number, {312 + Wider(), 47, 66, 22}, "",
                    {.size = ZelkW5Mobil::Grown(15), .color = Th().txt, .align = Align::MidlineRight, .minSize = LeastText});
    }
}

void ZelkW5SystemMenuUi::BuildRewards()
{
    // The position in this list is the number that ClickTake and SetTake go by, so the two daily
    // rewards must come first.
    const RowLook looks[] = {
        {"SM_Paket", "odul_sandik", 73519, 9}, {"SM_Maas", "odul_para", 73520, 9}, {"SM_Giris2", "gorev_sure", 4500, 9}};
    _prizeCount = BuildSection("OdulBaslik", "W5.SM.PRIZES", "odul_sandik", 354);
    // Cards start at 386, 456 and 526. The last ends at 590, level with the lower edge of the
    // character card (72 + 518).
    for (size_t k = 0; k < Rows; k++) {
        const std::string number = std::to_string(k);
        const Ref<Box> card =
            BuildRow(_rewards[k], TL("Odul" + number, _content, ColumnX, 386 + 70 * float(k), ColumnWidth(), 64), looks[k],
                     "BN_LingQu" + number, [this, k] { ClickTake(int32_t(k)); });
        _rewards[k].line = Caption(card, "Durum" + number, {70, 33, 308 + Wider(), 20}, "",
                                   {.size = ZelkW5Mobil::Grown(14), .color = Th().txt2, .minSize = LeastText});
    }
}

void ZelkW5SystemMenuUi::BuildFoot()
{
    using Menu = ZelkW5SystemMenuUi;
    constexpr float gap = 10, height = 40;
    // Six buttons with five gaps: (852 - 50) / 6 is about 133.7, and on phones (1052 - 50) / 6 =
    // 167. Another button changes both numbers.
    const float all = 852 + Wider(), width = (all - 5 * gap) / 6;
    const struct {
        const char *name, *word;
        void (Menu::*click)();
    } buttons[] = {{"BN_FanHui", "SM_FanHuiYouXi", &Menu::ClickBack},      {"BN_ZhiZuo", "SM_ZhiZuoQun", &Menu::ClickCredits},
                   {"Bn_XueZe", "SM_JueSeXuanZe", &Menu::ClickCharSelect}, {"BN_SheZhi", "SM_SheZhiYouXi", &Menu::ClickSettings},
                   {"BN_TuiChu", "SM_TuiChuYouXi", &Menu::ClickQuit},      {"BN_QieXian", "SM_QieHuanXianLu", &Menu::ClickLogin}};
    _buttonRow = TL("Dugmeler", _content, 24, 606, all, height);
    for (const auto& each : buttons) {
        // The click handler is copied into the lambda, because the table lives no longer than this
        // method.
        const auto button = ZelkW5Button::Create(
            _buttonRow, each.name, WordOf(each.word), ZelkW5Button::Kind::Ghost, [this, click = each.click] { (this->*click)(); },
            width, height);
        // The place comes from how many buttons are in the list already, so the list must be empty
        // at the start and a button is added after it is placed.
        ZelkW5Ui::PlaceTL(button->Rect(), (width + gap) * float(Buttons.size()), 0, width, height);
        button->label->SetAutoSize(LeastText, ZelkW5Mobil::Grown(15));
        Buttons.push_back({each.name, each.word, button});
    }
    Divider("AltAyrac", _content, 24, 658, all);
    Caption(_content, "SYSTEM_TIMER_TITLE", {26, 666, 150, 26}, WordOf("SM_Saat"),
            {.size = ZelkW5Mobil::Grown(14), .color = Th().gold, .minSize = LeastText});
    _clock = Caption(_content, "SYSTEM_TIMER", {182, 666, 420, 26}, "",
                     {.size = ZelkW5Mobil::Grown(15), .color = Th().txt2, .minSize = LeastText});
}

void ZelkW5SystemMenuUi::Dress()
{
    Skins::DressWindow(_win, "ESC");
    for (const auto& [place, icon] : _icons)
        Skins::Img(place, "ikon_" + icon, Skins::Gold)->SetKeepsAspect(true);
    for (const Ref<Box>& divider : _dividers)
        Skins::Img(divider, "ayrac");
    // Reward cards have no track or fill, so just the activities get bar artwork. These are the
    // boxes that RefreshActivities sizes and colours.
    for (const Row& row : _activities) {
        Img(row.track, Skins::S("cubuk_yol"), {}, 4);
        Img(row.fill, Skins::S("cubuk_dolgu"), {}, 4);
    }
    // Gives the buttons below _content their tier by name, through TierOf.
    ZelkW5KitDress::Area(_content, 1, TierOf);
    ZelkW5Ui::PlainName(Skins::TitleStyle(_val[Name], 24, Skins::GoldHi, 2))->SetAutoSize(16, 24);
    for (const Ref<Label>& heading : _headings)
        Skins::TitleStyle(heading, ZelkW5Mobil::Grown(17), Skins::Gold, 2);
    Skins::Style(_levelBadge, 17, Skins::GoldHi, /*bold*/ true);
    // The card already forms the background, so the money row's own ground is made invisible if it
    // has one.
    if (const Ref<Image> ground = _money->MyNode().Find<Image>())
        ground->SetColor({0, 0, 0, 0});
}

}
