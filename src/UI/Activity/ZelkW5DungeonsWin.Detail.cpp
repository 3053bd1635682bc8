/*
 * Builds the page for the selected dungeon and fills it. BuildDetail has to run once before
 * anything else here, as it creates the boxes that the showing and reading methods use. ShowDetail
 * then writes an item into them and stacks the lower sections: each one takes the height where it
 * may start and returns where the next begins. The Det methods read the texts back from the labels
 * rather than from the item.
 */
#include "UI/Activity/ZelkW5DungeonsWin.h"

#include "Base/Text.h"
#include "Engine/Core/Node.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Activity/ZelkW5DungeonUi.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <cmath>

namespace Zelk::UI {

namespace Model = ZelkW5DungeonsModel;
using Base::Format;
using ZelkW5Ui::Img;
using ZelkW5Ui::PlaceTL;
using ZelkW5Ui::TL;

namespace {

// The left edge and the width of the text sections; together they end at 538, as does the row of
// buttons.
constexpr float Margin = 20, ProseW = 518;
constexpr Color Prose = ZelkW5Theme::H("#e6d8bc");

float ArtHeight() { return ZelkW5Mobil::On() ? 112 : 186; }    // larger letters need the room
float FactPitch() { return ZelkW5Mobil::On() ? 27 : 23.5f; }
std::string Read(const Ref<Label>& label) { return ZelkW5ModernWin::Strip(label->ShownText()); }
bool IsOn(const Ref<Box>& box) { return box->MyNode().ActiveSelf(); }

}

// The bonuses are named only beside a real limit; with no limit, or without a bonus flag, the
// limit stands alone.
Markup ZelkW5DungeonsWin::DailyText(const DgItem& item)
{
    std::vector<std::string> bonuses;
    if (item.Vip())
        bonuses.push_back(ZelkW5DungeonsModel::T("BONUS_VIP"));
    if (item.Plat())
        bonuses.push_back(ZelkW5DungeonsModel::T("BONUS_PLAT"));
    const Markup limit = Markup::Plain(Model::LimitText(item.Limit));
    return item.Limit == Model::None || bonuses.empty()
               ? limit
               : limit
                     + Markup(" <color=#A89A80>({0})</color>")
                           .With(ZelkW5DungeonsModel::T("BONUS_INCL", Base::Join(bonuses, ", ")));
}

// The table's price follows struck through only if the season asks for less: 500 against 800 shows
// both, while an equal or higher price stands alone.
Markup ZelkW5DungeonsWin::FeeText(const DgItem& item)
{
    return Markup::Plain(Fee(item.Fee))
           + (item.Known && item.Fee < item.TableFee ? Markup(" <color=#A89A80><s>{0}</s></color>").With(Fee(item.TableFee))
                                                     : Markup());
}

std::string ZelkW5DungeonsWin::DetSmall() const { return Read(_small); }
std::string ZelkW5DungeonsWin::DetTitle() const { return Read(_name); }
// The box is asked first, because ShowDetail writes the number even when it hides the box.
std::string ZelkW5DungeonsWin::DetLeft() const { return IsOn(_left.Rect) ? Read(_left.Caption) + " " + Read(_left.Value) : ""; }
std::string ZelkW5DungeonsWin::DetDesc() const { return _desc.Value->Text(); }
std::string ZelkW5DungeonsWin::DetHow() const { return Strip(Read(_how[0]) + "\n" + Read(_how[1])); }
std::string ZelkW5DungeonsWin::PlatNote() const { return IsOn(_plat.Rect) ? Read(_plat.Value) : ""; }

std::vector<std::string> ZelkW5DungeonsWin::DetFacts() const
{
    std::vector<std::string> facts;
    for (const Pair& fact : _facts)
        if (IsOn(fact.Rect))
            facts.push_back(Read(fact.Caption) + ": " + Read(fact.Value));
    return facts;
}

// Rows beyond the current rewards keep the text of an earlier dungeon, so only those switched on
// count.
std::vector<std::string> ZelkW5DungeonsWin::DetRewards() const
{
    std::vector<std::string> rewards;
    for (const Pair& reward : _rewards)
        if (IsOn(reward.Rect))
            rewards.push_back(reward.Value->Text());
    return rewards;
}

// ---- where things stand

void ZelkW5DungeonsWin::BuildDetailHead()
{
    // Counted upwards from the lower edge of the picture, so that the title stays on it at either
    // picture height and grows upwards with larger letters.
    const float nameY = ArtHeight() - 10 - 1.05f * F(28), leftHeight = F(30) + F(11) + 6;
    _art = Cover(TL("Gorsel", _detail, 0, 0, DetW, ArtHeight()), 2.952381f);
    Img(TL("Golge", _detail, 0, 0, DetW, ArtHeight()), Grad(A(Shade, 0.05f), A(Ink, 0.98f), 0.2f, 0.95f));
    _small = Tc(TL("Ust", _detail, Margin, nameY - F(11) - 8, 360, F(11) + 4), "", 11, Thm().gold, 30, Align::MidlineLeft,
                /*caps*/ true);
    _name = Tc(TL("Ad", _detail, Margin, nameY - 2, 380, 1.05f * F(28) + 4), "", 28, ZelkW5Theme::H("#fff2d6"), 0);
    // A long name shrinks towards the smaller size instead of running out of its box.
    _name->SetAutoSize(F(16), F(28));
    _left.Rect = ZelkW5Ui::TR("Kalan", _detail, 18, ArtHeight() - 14 - leftHeight, 200, leftHeight);
    _left.Caption = Tb(ZelkW5Ui::TopStrip("Ust", _left.Rect, 0, 0, 0, F(11) + 3),
                       ZelkW5Ui::Up(ZelkW5DungeonsModel::T("LEFT_TODAY")), 11, ZelkW5Theme::H("#ffe9b8"), Align::MidlineRight);
    _left.Value = Tb(ZelkW5Ui::TopStrip("Sayi", _left.Rect, 0, 0, F(11) + 3, F(30) + 3), "", 30, Color(), Align::MidlineRight,
                     /*bold*/ true);
}

// Sections whose place depends on the dungeon are created at height 0 and moved by ShowDetail; the
// picture, facts, description and buttons have fixed tops.
void ZelkW5DungeonsWin::BuildDetail(const Ref<Box>& detail)
{
    const auto prose = [this](const Ref<Box>& box) {
        const Ref<Label> text = Tb(box, "", 12.5f, Prose, Align::TopLeft);
        text->SetWrap(true);
        return text;
    };
    const auto heading = [&](const char* name, const char* key) {
        return Tc(TL(name, detail, Margin, 0, 400, F(11) + 3), ZelkW5DungeonsModel::T(key), 11, Thm().gold, 22,
                  Align::MidlineLeft, /*caps*/ true);
    };
    _detail = detail;
    BuildDetailHead();
    for (size_t i = 0; i < _facts.size(); i++) {
        const float height = 1.35f * F(13), labelW = ZelkW5Mobil::On() ? 122 : 84;
        // Facts fill two columns row by row. Fact 3 is in column 1 and row 1: x is 20 + 268 = 288,
        // and y off phones is 186 + 12 + 23.5 = 221.5.
        const Ref<Box> row = TL(Format("Kural{0}", i), detail, Margin + float(i % 2) * 268,
                                ArtHeight() + 12 + float(i / 2) * FactPitch(), 250, height);
        // The value ends at 264, past the row's 250 but still short of the next column at 268. The
        // first fact, the difficulty, gets the brighter gold.
        _facts[i] = {row,
                     Tb(TL("A", row, 0, 0, labelW, height), "", 13, Thm().txt2),
                     Tb(TL("D", row, labelW + 8, 0, 264 - labelW - 8, height), "", 13, i ? Thm().txt : Thm().goldHi),
                     {}};
    }
    // Leaves room for three rows of facts; ShowDetail uses the same sum to find the end of the
    // description.
    _desc.Rect = TL("Aciklama", detail, Margin, ArtHeight() + 16 + 3 * FactPitch(), ProseW, 90);
    Img(_desc.Rect, Mix(Thm().goldHi, 0.06f));
    // The right inset leaves a bar 3 units wide at the left edge.
    Img(ZelkW5Ui::Stretch("Cizgi", _desc.Rect, 0, 0, ProseW - 3), Thm().gold);
    _desc.Value = prose(ZelkW5Ui::Stretch("Yazi", _desc.Rect, 15, 10, 12, 10));
    _desc.Value->SetLineSpacing(12);
    _lootCaption = heading("KazancBaslik", "LOOT");
    for (size_t i = 0; i < _rewards.size(); i++) {
        // The width is provisional; ShowRewards fits it to the phrase.
        const Ref<Box> row = TL(Format("Kazanc{0}", i), detail, Margin, 0, 200, 46);
        Plate(row, ZelkW5Theme::H("#3d3024"), A(Color(), 0.03f));
        _rewards[i] = {row,
                       {},
                       Tb(ZelkW5Ui::Stretch("B", row, 48), "", 13, ZelkW5Theme::H("#fff0cf"), Align::MidlineLeft, /*bold*/ true),
                       Img(TL("Simge", row, 6, 6, 34, 34), Color())};
    }
    _howCaption = heading("NasilBaslik", "HOW");
    for (size_t i = 0; i < _how.size(); i++)
        _how[i] = prose(TL(Format("Nasil{0}", i), detail, Margin, 0, ProseW, 20));
    _plat.Rect = TL("Plat", detail, Margin, 0, ProseW, 22);
    Img(TL("Rozet", _plat.Rect, 0, 0, 22, 22), Picture("plat_rozet"));
    _plat.Value = Tb(TL("Yazi", _plat.Rect, 30, 0, 488, 22), "", 12, ZelkW5Theme::H("#cfd8e3"));

    // Reaches past the solo button by 16 units at the sides, 8 above and 22 below.
    _soloGlow = Glow(TL("Isik", detail, Margin - 16, 784 - 8, 194 + 32, 44 + 30), {0.89f, 0.55f, 0.16f, 0.35f});
    // The three buttons stand 10 units apart: 20 to 214, 224 to 418 and 428 to 538.
    SoloButton = Btn(detail, "TekGir", Margin, 784, 194, 44, 14, [this] { Enter(false); });
    TeamButton = Btn(detail, "TakimlaGir", 224, 784, 194, 44, 14, [this] { Enter(true); });
    GuideButton = Btn(detail, "Rehber", 428, 784, 110, 44, 14, [] {
        // The guide is looked up at the click; while there is none, the click does nothing.
        if (const Ref<ZelkW5GuideUi> guide = ZelkW5GuideUi::Instance) {
            guide->StandAbove(&ZelkW5DungeonUi::Instance->MyNode());
            guide->Open("zindanlar");
        }
    });
    GuideButton->Set(ZelkW5DungeonsModel::T("BTN_GUIDE"), EvBtn::Line);
}

// ---- what it shows

void ZelkW5DungeonsWin::ShowDetail(const DgItem* item)
{
    // Null hides the whole page and leaves its labels as they were.
    _detail->SetActive(item);
    if (!item)
        return;
    // The wide picture is preferred and the card's one is the fallback; if both are missing,
    // ShowArt paints a plain colour.
    ShowArt(_art, Picture("detay_" + item->ArtKey) ? Picture("detay_" + item->ArtKey) : Picture("kart_" + item->ArtKey));
    _small->SetText(ZelkW5DungeonsModel::T("DET_SMALL", item->MinLevel));
    _name->SetText(SC(item->Name));
    _left.Rect->SetActive(item->Known && item->Limit != Model::None && item->State != DgState::Locked);
    // An item without a count has a Left of -1, which must not turn up in the text.
    _left.Value->SetText(ZelkW5DungeonsModel::T("LEFT_NM", std::max(0, item->Left), item->Limit));
    ShowFacts(*item);

    _desc.Value->SetText(item->Desc);
    _desc.Rect->SetActive(!item->Desc.empty());
    // 491 is the width of the text inside its box, 518 less the insets of 15 and 12; the 20 are
    // the insets above and below. The height has to be set before the next line reads it.
    _desc.Rect->SetHeight(std::ceil(_desc.Value->PreferredHeight(491)) + 20);
    const float belowDescription = ArtHeight() + 16 + 3 * FactPitch() + (item->Desc.empty() ? 0 : _desc.Rect->Height() + 10);
    // The inner call runs first: rewards below the description, then the ways to enter, then this
    // note 5 units lower.
    PlaceTL(_plat.Rect, Margin, ShowHow(*item, ShowRewards(*item, belowDescription)) + 5);
    _plat.Value->SetText(ZelkW5DungeonsModel::T(item->Plat() ? "PLAT_ON" : "PLAT_OFF", PlatExtra()));
    ShowButtons(*item);
}

// The order here is the order of the places made in BuildDetail, and there must be an entry for
// each of them. A fact without text is hidden and its place stays empty.
void ZelkW5DungeonsWin::ShowFacts(const DgItem& item)
{
    const std::pair<const char*, Markup> facts[] = {
        {"F_DIFF", StarText(item.Stars)},
        {"F_MODE", Markup::Plain(Model::ModeText(item.TeamMode, /*lower*/ true))},
        {"F_DAILY", DailyText(item)},
        {"F_FEE", FeeText(item)},
        {"F_TIME", Markup::Plain(Model::Hours(item.Seconds))},
        {"F_LEVEL", Markup::Plain(ZelkW5DungeonsModel::T("V_LEVEL", item.MinLevel))},
    };
    for (size_t i = 0; i < _facts.size(); i++) {
        _facts[i].Rect->SetActive(!facts[i].second.Empty());
        _facts[i].Caption->SetText(ZelkW5DungeonsModel::T(facts[i].first));
        _facts[i].Value->SetText(facts[i].second);
    }
}

// Sets the rewards side by side and starts a new line when one doesn't fit. Widths of 250, 200 and
// 150 put the second at 258, where it ends at 458; the third would run from 466 to 616, past 518,
// and goes to the next line. Phrases beyond the rows available are not shown.
float ZelkW5DungeonsWin::ShowRewards(const DgItem& item, float y)
{
    const std::vector<std::string> phrases = Model::Rewards(item.Desc);
    _lootCaption->MyNode().SetActive(!phrases.empty());
    PlaceTL(&_lootCaption->Box(), Margin, y);
    float x = 0, lineY = y + F(11) + 9;
    for (size_t i = 0; i < _rewards.size(); i++) {
        const Pair& reward = _rewards[i];
        reward.Rect->SetActive(i < phrases.size());
        if (i >= phrases.size())
            continue;
        reward.Value->SetText(phrases[i]);
        reward.Icon->SetSprite(Art(Format("Zelk/W5/Modern/Etkinlik/{0}", Model::RewardIcon(phrases[i]))));
        // 48 units for the picture on the left and 10 of space on the right.
        const float width = std::ceil(reward.Value->PreferredWidth()) + 58;
        // Testing x first keeps a phrase wider than the page on the current line instead of
        // leaving an empty line above it.
        if (x > 0 && x + width > ProseW) {
            x = 0;
            lineY += 54;
        }
        PlaceTL(reward.Rect, Margin + x, lineY, width, 46);
        x += width + 8;
    }
    // Without rewards the caption is hidden and takes no room; otherwise the 56 are a row of 46
    // and a gap of 10.
    return phrases.empty() ? y : lineY + 56;
}

// Puts the ways that are allowed into the first labels, solo before team, and hides the others, so
// a dungeon for teams alone leaves no gap. Returns the height below the last line.
float ZelkW5DungeonsWin::ShowHow(const DgItem& item, float y)
{
    const Markup pattern("<color=#fff0cf><b>{0}</b></color> {1}");
    std::vector<Markup> lines;
    if (item.SoloOk())
        lines.push_back(pattern.With(ZelkW5DungeonsModel::T("HOW_SOLO_B"), ZelkW5DungeonsModel::T("HOW_SOLO")));
    if (item.TeamOk())
        lines.push_back(pattern.With(ZelkW5DungeonsModel::T("HOW_TEAM_B"), ZelkW5DungeonsModel::T("HOW_TEAM")));
    PlaceTL(&_howCaption->Box(), Margin, y);
    y += F(11) + 9;
    for (size_t i = 0; i < _how.size(); i++) {
        _how[i]->MyNode().SetActive(i < lines.size());
        if (i >= lines.size())
            continue;
        _how[i]->SetText(lines[i]);
        // Measured after the text is set, since the wrapped height depends on it.
        const float height = std::ceil(_how[i]->PreferredHeight(ProseW));
        PlaceTL(&_how[i]->Box(), Margin, y, ProseW, height + 2);
        y += height + 5;
    }
    return y;
}

// Gold marks the one entry suggested. If both ways are allowed, a player alone gets solo in gold
// and team outlined; a member of a team gets solo switched off and team in gold.
void ZelkW5DungeonsWin::ShowButtons(const DgItem& item)
{
    const bool open = item.State == DgState::Open, either = item.SoloOk() && item.TeamOk();
    const bool solo = open && item.SoloOk() && !(either && InTeam());
    SoloButton->Set(ZelkW5DungeonsModel::T("BTN_SOLO"), solo ? EvBtn::Gold : EvBtn::Off);
    _soloGlow->SetEnabled(solo);
    TeamButton->Set(ZelkW5DungeonsModel::T("BTN_TEAM"), !open || !item.TeamOk() ? EvBtn::Off : solo ? EvBtn::Line : EvBtn::Gold);
}

}
