/*
 * Draws the season pass tab as two plates: the player's look and the pass's status on the left,
 * the perks and a fair play note on the right. Build creates the widgets once, most of them
 * without text, and Refresh fills them from the season that the model callback returns. Refresh
 * condenses its inputs into a key and hands _drawn a lambda that rewrites the labels, the look and
 * the perk cells. The player's name and portrait are read from the HUD, so the tab copes with
 * their absence as well as with a missing season.
 */
#include "UI/Season/ZelkW5PlatPanel.h"

#include "Features/Season/TalvorCollectionData.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Season/TalvorLookArt.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorPlatTexts.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/ZelkW5ProfileFrame.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

namespace Zelk::UI {

using namespace Talvor;
using namespace TalvorPieces;
using ZelkW5Ui::PlaceTL;
using ZelkW5Ui::TopStrip;
using ZelkW5Ui::TR;
namespace Data = TalvorCollectionData;

namespace {

constexpr float NameY = 300, NameW = 200;

// Both BuildStatus and ShowLook ask here, so the width used for centring matches the chip that was
// built as long as the mode stays the same.
float ChipHeight() { return ZelkW5Mobil::On() ? 22 : 20; }

// Works on any list whose items have an id and source.plat. The first match in list order wins,
// and 0 means there is none.
uint16_t FirstOfPass(const auto& looks)
{
    const auto found = std::ranges::find_if(looks, [](const auto& look) { return look.source.plat; });
    return found == looks.end() ? 0 : found->id;
}

void Border(const Ref<Box>& box, const Color& color)
{
    Img(box, {0.07f, 0.075f, 0.09f, 0.92f});
    Img(Stretch("Kenar", box), TalvorTaskTexts::Art9("gun_hucresi", 26), color, 2.4f);
}

// Finds the HUD's label by its node path, so renaming those nodes there makes this return null
// without a compile error. Refresh then draws an empty name.
Ref<Label> OwnName()
{
    const Ref<Box> frame = HudPlaces::Instance ? HudPlaces::Instance->PlayerRect() : nullptr;
    const Ref<Node> name = frame ? frame->MyNode().FindChild("Bilgi/Ad") : nullptr;
    return name ? name->Find<Label>() : nullptr;
}

}

Ref<Box> ZelkW5PlatChip::Create(const Ref<Box>& parent, float x, float y, float h, std::string_view name)
{
    // At h = 20 the chip is about 82.6 wide, the text's insets are about 24.8 and 3.3, and the
    // font size is 14.8. The floor of 10 takes over once h drops below about 13.5.
    const float width = Width(h);
    const Ref<Box> chip = BoxOf(ArtIcon(TL(name, parent, x, y, width, h), "plat_cip"));
    const Ref<Label> text =
        Caption(Stretch("Yazi", chip, 0.3f * width, 0, 0.04f * width, 0), "PLAT",
                {.size = std::max(10.0f, 0.74f * h), .color = {0.16f, 0.08f, 0.05f, 1}, .bold = true, .align = Align::Midline});
    text->SetCharacterSpacing(4);
    text->SetUnderlay({});
    return chip;
}

uint16_t ZelkW5PlatPanel::PlatFrameId() { return FirstOfPass(Data::Frames().frames); }
uint16_t ZelkW5PlatPanel::PlatBadgeId() { return FirstOfPass(Data::Badges().badges); }

// ---- Building

Ref<ZelkW5PlatPanel> ZelkW5PlatPanel::Build(const Ref<Box>& parent, float w, float h, std::function<Season*()> model)
{
    const Ref<Box> root = TL("PlatPanel", parent, 0, 0, w, h);
    const auto self = root->Add<ZelkW5PlatPanel>();
    // The panel keeps the function, not a season, and asks it again on each Refresh. A season that
    // turns up later, or goes away, is therefore noticed.
    self->_m = std::move(model);
    self->BuildStatus(FlatPlate(TL("Durum", root, 0, 0, LeftW, h)));

    const Ref<Box> right = FlatPlate(TL("Ayricaliklar", root, LeftW + 16, 0, w - LeftW - 16, h));
    // Takes off the 16 margin on both sides, then the gap between the two columns. For w = 1200
    // the plate is 804 wide, gridW is 772 and cellW is 382.
    const float gridW = right->Width() - 32, cellW = (gridW - Gap) / 2;
    ArtIcon(TL("Simge", right, 16, 12, 30, 30), "plat_rozet_64");
    Caption(right, "Baslik", {54, 12, right->Width() - 70, 30}, Up(TalvorPlatTexts::T("PERKS")),
            {.size = 17, .color = Th().goldHi, .spacing = 4});
    // 432 is five rows of 80 with four gaps of 8, which is room for ten perks. An eleventh would
    // start at y = 440, below the grid.
    const Ref<Box> grid = TL("Izgara", right, 16, 54, gridW, 432);
    // Cells run left to right, then down. The division stays in integers until the cast: i = 3
    // gives column 1 and row 1, so y is 88.
    for (size_t i = 0; i < TalvorPlatRules::Perks.size(); i++)
        self->BuildPerk(
            TL("Ayricalik" + std::to_string(i), grid, (cellW + Gap) * float(i % 2), (RowH + Gap) * float(i / 2), cellW, RowH),
            TalvorPlatRules::Perks[i]);
    // Shares the grid's place, because ShowPerks hides the cells whenever it has no pass data to
    // show and writes a loading text here instead.
    self->_empty =
        Caption(right, "Yok", {16, 60, gridW, 60}, "", {.size = 14, .color = Th().txt2, .align = Align::TopLeft, .wraps = true});
    // The plate ends 16 above the bottom edge. The grid ends at 54 + 432 = 486, so h must be at
    // least 582 to keep the two apart. _fair has to be set before BuildFairPlay, which draws into
    // it.
    self->_fair = TL("Adil", right, 16, h - 96, gridW, RowH);
    self->BuildFairPlay();
    return self;
}

void ZelkW5PlatPanel::BuildStatus(const Ref<Box>& left)
{
    _cap = Caption(left, "Baslik", {16, 18, LeftW - 32, 24}, "",
                   {.size = 14, .color = Th().gold, .align = Align::Midline, .spacing = 4});
    const Ref<Box> preview = Square("Onizleme", left, 170, {0, -170}, TopCenter), mask = RoundMask("Maske", preview, 0);
    Img(Stretch("Taban", mask), {0.08f, 0.07f, 0.06f, 1});
    _portrait = ArtIcon(Inset("Resim", mask, -8), "");
    // Attached to the preview and not to the round mask, since at 1.62 times 170 the frame is
    // about 275 wide and the mask would cut it off.
    _frame = ZelkW5ProfileFrame::Attach(preview, 1.62f, 46, TopLeft, {4, -4});

    // The badge, name and chip start at x = 0 because their places depend on the name's width.
    // ShowLook centres them as a group.
    _badge = ArtIcon(TL("Rozet", left, 0, NameY, 30, 30), "rozet_plat_rozet_32");
    _name = Caption(left, "Ad", {0, NameY, NameW, 30}, "", {.size = 19, .color = Th().goldHi, .bold = true, .cut = true});
    _chip = ZelkW5PlatChip::Create(left, 0, NameY + 5, ChipHeight(), "PlatCip");

    _head = Caption(left, "Durum", {18, 344, LeftW - 36, 26}, "",
                    {.size = 16, .color = Th().goldHi, .bold = true, .align = Align::Midline, .minSize = 12});
    _detail = Caption(left, "Ayrinti", {18, 374, LeftW - 36, 72}, "", {.color = Th().txt, .align = Align::Top, .wraps = true});
    Img(TopStrip("HowCizgi", left, 40, 40, 454, 1), Th().goldLo.WithAlpha(0.6f));
    _how = Caption(left, "NasilAlinir", {18, 462, LeftW - 36, 48}, TalvorPlatTexts::T("HOW"),
                   {.size = 14.5f, .color = Th().goldHi, .align = Align::Top, .wraps = true});
}

void ZelkW5PlatPanel::BuildPerk(const Ref<Box>& cell, std::string_view key)
{
    Border(cell, {0.7f, 0.74f, 0.82f, 0.55f});
    // The reference holds until _rows grows again, so the cell is completed within this call. Key
    // is a view, so the text behind it must outlive the panel.
    Perk& perk = _rows.emplace_back(Perk{.Key = key, .Rect = cell});
    perk.Icon = ZelkW5Pieces::Drawn(TL("Simge", cell, 10, 14, 52, 52), TalvorPlatTexts::PerkIcon(key));
    perk.Icon->SetKeepsAspect(true);
    perk.Title = Caption(cell, "Ad", {72, 8, cell->Width() - 150, 24}, "", {.size = 15, .bold = true, .minSize = 11});
    perk.Body = Caption(cell, "Yazi", {72, 33, cell->Width() - 82, 43}, "",
                        {.size = 12, .color = Th().txt, .align = Align::TopLeft, .minSize = 9.5f, .wraps = true});
    // Subtracting the height from 30 keeps the pill's lower edge at y = 30 in both sizes: the top
    // is at 6 for a height of 24 and at 10 for 20.
    const Vec2 pill = ZelkW5Mobil::On() ? Vec2{74, 24} : Vec2{66, 20};
    perk.On = BoxOf(Img(TR("Acik", cell, 10, 30 - pill.Y, pill.X, pill.Y), HudParts::Pill(), Th().jade.WithAlpha(0.9f)));
    Caption(perk.On, "Yazi", {2, 0, pill.X - 4, pill.Y - 1}, Up(TalvorPlatTexts::T("PERK_ON")),
            {.size = 10, .align = Align::Midline, .spacing = 2});
    perk.Lock = BoxOf(ArtIcon(TR("Kilit", cell, 12, 10, 18, 18), "kilit"));
    // Stays hidden until ShowPerks has pass data, and until then Perks() leaves the cell out.
    cell->SetActive(false);
}

void ZelkW5PlatPanel::BuildFairPlay()
{
    Border(_fair, {0.82f, 0.68f, 0.38f, 0.6f});
    ArtIcon(TL("Simge", _fair, 14, 12, 56, 56), "plat_denge");
    // Starting at 82 and giving up 202 leaves 120 free on the right, exactly the cap's width of
    // 104 plus its margin of 16.
    _fairText = Caption(_fair, "Yazi", {82, 8, _fair->Width() - 202, 64}, "", {.color = Th().txt, .wraps = true});
    _fairText->SetText(Markup::Trusted(TalvorPlatTexts::T("FAIR")));
    _fairCap = Caption(TR("Sinir", _fair, 16, 0, 104, RowH), TalvorPlatTexts::T("FAIR_CAP"),
                       {.size = 26, .bold = true, .align = Align::MidlineRight});
}

// ---- Filling

void ZelkW5PlatPanel::Refresh()
{
    const Season* const s = _m ? _m() : nullptr;
    const TalvorPlatPhase phase = s ? s->PlatPhase() : TalvorPlatPhase::Off;
    const Ref<Label> name = OwnName();
    const auto portrait = ZelkW5ProfileFrame::OwnPortrait();
    const size_t nameHash = name ? std::hash<std::string>()(name->Text()) : 0;
    // What the lambda draws must be reflected in this key, or a change to it can go unnoticed.
    // Time counts in whole minutes, so 125 and 179 seconds both give 2 and the countdown doesn't
    // force a redraw every second. The lambda captures locals by reference and so must not be kept
    // after this call.
    _drawn.Redraw({s ? s->Version : -1, int32_t(phase), s ? s->PlatSecondsLeft() / 60 : 0, nameHash, portrait.get()}, [&] {
        _cap->SetText(Up(TalvorPlatTexts::T(TalvorPlatRules::IsActive(phase) ? "CAP_MINE" : "CAP_PREVIEW")));
        ShowLook(s, name ? name->ShownText() : "", portrait);
        const auto [head, detail] = TalvorPlatTexts::Status(s);
        Write(_head, head, TalvorPlatTexts::ColorOf(phase));
        _detail->SetText(detail);
        ShowPerks(s);
    });
}

void ZelkW5PlatPanel::ShowLook(const Season* s, const std::string& name, std::shared_ptr<Sprite> portrait)
{
    const TalvorPlatInfo* const plat = s ? s->Plat.get() : nullptr;
    SetDrawn(_portrait, std::move(portrait));
    // A missing or zero id falls back to the first pass frame, so players without the pass get a
    // preview of it. The badge argument is 0 because the badge is drawn beside the name instead.
    _frame->Set(plat && plat->Frame ? plat->Frame : PlatFrameId(), 0);
    SetDrawn(_badge, TalvorLookArt::BadgeSprite(Data::Badge(plat && plat->Badge ? plat->Badge : PlatBadgeId()), /*small*/ true));

    _name->SetText(name);
    // Measured after the new text and badge are set, since both decide the width. With a preferred
    // width of 118, a badge and a chip of 82.6, the group is 36 + 120 + 8 + 82.6 = 246.6 wide, so
    // x is 66.7 and the chip starts at 230.7.
    const float nameW = std::min(NameW, _name->PreferredWidth() + 2), badgeW = _badge->Enabled() ? 36 : 0;
    const float x = (LeftW - (badgeW + nameW + 8 + ZelkW5PlatChip::Width(ChipHeight()))) / 2;
    SetX(&_badge->Box(), x);
    PlaceTL(&_name->Box(), x + badgeW, NameY, nameW, 30);
    SetX(_chip, x + badgeW + nameW + 8);
}

void ZelkW5PlatPanel::ShowPerks(const Season* s)
{
    const TalvorPlatInfo* const plat = s ? s->Plat.get() : nullptr;
    WriteOrHide(_empty, plat ? "" : TalvorTexts::T("LOADING"), Th().txt2);
    _fair->SetActive(plat);
    for (const Perk& perk : _rows) {
        perk.Rect->SetActive(plat);
        // Past this test s can't be null either, since plat was taken from it.
        if (!plat)
            continue;
        // During a trial, reward perks stay locked and their body says so, while other perks
        // follow PlatActive. Without an active pass each perk is locked but keeps its usual
        // description.
        const bool withheld = s->PlatTrial() && TalvorPlatTexts::RewardPerk(perk.Key), on = s->PlatActive() && !withheld;
        perk.Icon->SetColor(on ? Color{} : Color{0.8f, 0.8f, 0.8f, 1});
        perk.Title->SetText(TalvorPlatTexts::PerkTitle(perk.Key, plat));
        perk.Body->SetText(withheld ? TalvorPlatTexts::T("PERK_TRIAL_NO")
                                    : TalvorPlatTexts::PerkBody(perk.Key, plat, s->PlatActive()));
        perk.On->SetActive(on);
        perk.Lock->SetActive(!on);
    }
}

// ---- For checks

std::string ZelkW5PlatPanel::CaptionText() const { return TextOf(_cap); }
std::string ZelkW5PlatPanel::HeadText() const { return TextOf(_head); }
std::string ZelkW5PlatPanel::DetailText() const { return TextOf(_detail); }
std::string ZelkW5PlatPanel::NameText() const { return TextOf(_name); }
std::string ZelkW5PlatPanel::HowText() const { return TextOf(_how); }
std::string ZelkW5PlatPanel::EmptyText() const { return TextOf(_empty); }
// An empty result means the note is hidden. Otherwise the text and the cap are joined by a bar.
std::string ZelkW5PlatPanel::FairText() const { return IsOn(_fair) ? _fairText->Text() + "|" + _fairCap->Text() : ""; }
bool ZelkW5PlatPanel::FrameAnimated() const { return _frame->Animated(); }
bool ZelkW5PlatPanel::FrameShown() const { return _frame->FrameShown(); }
bool ZelkW5PlatPanel::BadgeShown() const { return _badge->Enabled() && _badge->Sprite(); }
bool ZelkW5PlatPanel::ChipShown() const { return IsSeen(_chip); }

// Gives one line per visible cell, its four parts joined by bars. The result is empty while pass
// data is missing, although _rows is already filled.
std::vector<std::string> ZelkW5PlatPanel::Perks() const
{
    std::vector<std::string> lines;
    for (const Perk& perk : _rows)
        if (IsOn(perk.Rect))
            lines.push_back(Base::Format("{0}|{1}|{2}|{3}", perk.Key, perk.Title->Text(), perk.Body->Text(),
                                         IsOn(perk.On) ? "açık" : "kilitli"));
    return lines;
}

}
