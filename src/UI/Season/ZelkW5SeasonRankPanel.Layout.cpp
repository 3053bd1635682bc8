/*
 * Builds the fixed parts of the season ranking: tabs and rules on top, a table with a reusable set
 * of rows, a footer with the player's own line and the page buttons, and the end-of-season
 * rewards. A wide panel puts those rewards in a column at the right, a narrow one in a text under
 * the table. Most labels start empty and rows start hidden, to be filled later. Tabs, page buttons
 * and the retry button lead to Select and Request.
 */
#include "UI/Season/ZelkW5SeasonRankPanel.h"
#include "Features/Season/TalvorSeasonRules.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5TabBar.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using TalvorSeasonTexts::ListName;
using ZelkW5Ui::TopStrip;
using ZelkW5Ui::TR;

Ref<ZelkW5SeasonRankPanel> ZelkW5SeasonRankPanel::Build(const Ref<Box>& parent, float w, float h, bool wide,
                                                        std::function<Season*()> model)
{
    const Ref<Box> root = TL("SezonSiralama", parent, 0, 0, w, h);
    const auto self = root->Add<ZelkW5SeasonRankPanel>();
    self->_m = std::move(model);
    // This has to be set before BuildHead, which chooses the width of the tabs by it.
    self->_wide = wide;
    // A wide panel gives up 330: 316 for the column and 14 as a gap. The 46 under the tabs hold
    // two lines of 18, and the 34 at the bottom hold the footer, which starts at h - 30.
    const float width = wide ? w - 330 : w, top = ZelkW5TabBar::Height() + 46, height = h - top - 34;
    self->BuildHead(width);
    const float endHeight = ZelkW5Mobil::On() ? 46 : 30;    // two lines, of larger letters on phones
    // In the narrow layout the table ends 2 above the reward text, which itself ends where the
    // footer's space begins at h - 34.
    self->BuildList({0, top, width, wide ? height : height - endHeight - 2});
    self->BuildFooter(width, h - 30);
    if (wide)
        self->BuildEndColumn({w - 316, top, 316, height});
    else
        self->_endText = Caption(root, "SezonSonuSatir", {4, h - 34 - endHeight, width - 8, endHeight}, "",
                                 {.size = 11, .color = Th().txt2, .align = Align::TopLeft, .wraps = true});
    return self;
}

void ZelkW5SeasonRankPanel::BuildHead(float width)
{
    const Ref<Box> root = Box::Of(MyNode()), strip = TopStrip("Listeler", root, 0, 0, 0, ZelkW5TabBar::Height());
    _tabs = ZelkW5TabBar::Create(strip, {ListName(1), ListName(2), ListName(3), ListName(4)}, ZelkW5TabBar::Height(),
                                 _wide ? 120 : 96);
    // Tabs count from 0 and lists from 1, in the same order as the names above. A reordered tab
    // would open the wrong list.
    _tabChanged = _tabs->Changed.Subscribe([this](int k) { Select(uint8_t(k + 1)); });
    Explain(ArtIcon(Pinned("Simge", strip, MiddleRight, {-6, 0}, {24, 24}), "ikon_sezon_siralama"),
            [] { return TalvorSeasonTexts::T("RANK_TITLE"); });
    _rule = Caption(root, "Kural", {4, ZelkW5TabBar::Height() + 6, width - 8, 18}, "", {.color = Th().txt, .cut = true});
    Caption(root, "Ham", {4, ZelkW5TabBar::Height() + 24, width - 8, 18}, TalvorSeasonTexts::T("RAW"),
            {.size = 11, .color = Th().txt2, .cut = true});
}

void ZelkW5SeasonRankPanel::BuildList(const Engine::Rect& at)
{
    const Ref<Box> list = FlatPlate(Area(Box::Of(MyNode()), "Liste", at));
    // The columns share the width by fractions, and the rest is cut to fit between them. At 670
    // the class starts at 281.4 and the guild at 402; the name gets 205.4, the class 114.6 and the
    // guild 154, which ends at 556, just before the score at 560.
    const float classX = 0.42f * at.Width, guildX = 0.6f * at.Width;
    const float nameW = classX - 76, classW = guildX - classX - 6, guildW = at.Width - guildX - 114;

    const Ref<Box> head = BoxOf(Img(TopStrip("Basliklar", list, 0, 0, 0, 24), {0, 0, 0, 0.35f}));
    const ZelkW5Pieces::TextLook heading{.size = 12, .color = Th().gold}, main{.color = Th().txt, .cut = true},
        second{.size = 12, .color = Th().txt2, .cut = true};
    Caption(head, "H1", {10, 0, 56, 24}, TalvorSeasonTexts::T("COL_RANK"), heading);
    _hName = Caption(head, "H2", {70, 0, nameW, 24}, TalvorSeasonTexts::T("COL_NAME"), heading);
    _hClass = Caption(head, "H3", {classX, 0, classW, 24}, TalvorSeasonTexts::T("COL_CLASS"), heading);
    _hGuild = Caption(head, "H4", {guildX, 0, guildW, 24}, TalvorSeasonTexts::T("COL_GUILD"), heading);
    const ZelkW5Pieces::TextLook lastHeading{.size = heading.size, .color = heading.color, .align = Align::MidlineRight},
        score{.color = Th().goldHi, .bold = true, .align = Align::MidlineRight};
    Grown(Caption(TR("H5", head, 20, 0, 90, 24), TalvorSeasonTexts::T("COL_SCORE"), lastHeading), lastHeading);

    _content = ZelkW5Ui::ScrollView(Stretch("Govde", list, 0, 26, 0, 2), _scroll, RowH, /*fromTop*/ true);
    // The content has its full height from the start, as a page never holds more rows than are
    // made here. Later pages reuse these rows instead of creating new ones.
    _content->SetHeight(RowH * Talvor::TalvorSeasonRules::RowsPerPage);
    for (int32_t j = 0; j < Talvor::TalvorSeasonRules::RowsPerPage; j++) {
        // Positions in a row count from the scrolled content and are 10 less than those of the
        // headings, such as 60 against 70 for the name. Whoever moves a column has to change both.
        const Ref<Box> row = TopStrip("Satir" + std::to_string(j), _content, 0, 0, RowH * float(j), 23);
        _rows.push_back(
            {.Ground = Img(row, Unseen),
             .Medal = ArtIcon(TL("Madalya", row, 4, 0, 22, 22), ""),
             .Rank = Caption(row, "Sira", {0, 0, 50, 23}, "", {.color = Th().txt, .bold = true, .align = Align::Midline}),
             .Name = Caption(row, "Ad", {60, 0, nameW, 23}, "", main),
             .Class = Caption(row, "Meslek", {classX - 10, 0, classW, 23}, "", second),
             .Guild = Caption(row, "Veldran", {guildX - 10, 0, guildW, 23}, "", second),
             .Score = Grown(Caption(TR("Puan", row, 4, 0, 90, 23), "", score), score)});
        row->SetActive(false);
    }

    // This layer lies over the rows, below the headings, and holds a message with a retry button.
    // It starts hidden.
    _state = Stretch("Durum", list, 0, 30);
    _stateText = Caption(TopStrip("Yazi", _state, 20, 20, 60, 60), "",
                         {.size = 15, .color = Th().txt, .align = Align::Center, .wraps = true});
    // Retrying asks for the current page again, so the player keeps his place. The button is
    // centred by its width of 140.
    _retry = PrimaryButton(
        _state, "TekrarDene", TalvorTexts::T("RETRY"), {(at.Width - 140) / 2, 130}, [this] { Request(CurPage()); }, 140);
    _state->SetActive(false);
}

void ZelkW5SeasonRankPanel::BuildFooter(float width, float y)
{
    const Ref<Box> root = Box::Of(MyNode());
    // The player's line takes 45 percent of the width and the page buttons start at 47, so they
    // can't touch: at 670 the line ends at 305.5 and the buttons begin at 314.9. The time of the
    // update fills the rest up to 4 before the edge.
    const float x = 0.47f * width;
    _myW = 0.45f * width;
    // The medal and the text start at the same x, so the text has to move aside when the medal is
    // shown.
    _myMedal = ArtIcon(TL("BenimMadalya", root, 4, y + 1, 24, 24), "");
    _my = Caption(root, "Benim", {4, y, _myW, 26}, "", {.size = 14, .color = Th().goldHi, .cut = true});
    // The page is read at the click, so the button steps from the page that is current then and
    // not from the one at building time.
    _prevPage =
        ZelkW5KitYapi::Button(root, "OncekiSayfa", "‹", /*primary*/ false, [this] { Request(CurPage() - 1); }, x, y, 30, 26);
    _page = Caption(root, "Sayfa", {x + 34, y, 60, 26}, "", {.color = Th().txt, .align = Align::Midline});
    _nextPage = ZelkW5KitYapi::Button(
        root, "SonrakiSayfa", "›", /*primary*/ false, [this] { Request(CurPage() + 1); }, x + 98, y, 30, 26);
    _updated = Caption(root, "Guncel", {x + 136, y, width - x - 140, 26}, "",
                       {.size = 11, .color = Th().txt2, .align = Align::MidlineRight, .cut = true});
}

void ZelkW5SeasonRankPanel::BuildEndColumn(const Engine::Rect& at)
{
    const Ref<Box> column = FlatPlate(Area(Box::Of(MyNode()), "SezonSonu", at));
    ZelkW5Ui::Section(column, TalvorSeasonTexts::T("END_TITLE"), 6, 30);
    // The strips start at 46, 138 and 230; each is 86 high, which leaves 6 between them.
    for (int i = 0; i < 3; i++) {
        const Ref<Box> strip = TL("Odul" + std::to_string(i), column, 14, 46 + 92 * float(i), 288, 86);
        _ends.push_back({.Rect = strip,
                         .Medal = ArtIcon(TL("Madalya", strip, 0, 2, EndMedal, EndMedal), ""),
                         .Title = ArtIcon(TL("Serit", strip, EndTextX, 46, 234, 36), ""),
                         .Text = Caption(strip, "Yazi", {EndTextX, 0, 238, 44}, "",
                                         {.color = Th().txt, .align = Align::TopLeft, .wraps = true})});
    }
    // This label shares the place of the first strip, so the two can't be read at the same time.
    // In the narrow layout Build creates the same field as a line under the table and makes no
    // strips.
    _endText = Caption(column, "Yok", {14, 50, 288, 40}, "", {.color = Th().txt2, .align = Align::TopLeft, .wraps = true});
}

}
