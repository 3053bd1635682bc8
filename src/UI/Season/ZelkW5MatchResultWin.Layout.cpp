/*
 * Builds the lasting parts of the match result window: a band with the score on top, a column with
 * stats, rewards, progress and buttons on the left, and a scrolling table on the right. BuildBody
 * starts it and the other methods store their parts in members. No match is looked at here, so
 * most texts start empty and many places are provisional; the Fill methods set them later. Table
 * rows aren't built in advance but made by MakeRow when a view needs them.
 */
#include "UI/Season/ZelkW5MatchResultWin.h"

#include "Engine/Ui/ScrollView.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Base::Format;
using TalvorPieces::ArtIcon;

namespace {

constexpr Color FaintLine = ZelkW5Theme::H("#3d3024");

}

void ZelkW5MatchResultWin::BuildBody(const Ref<Box>& body)
{
    // Rows made earlier belong to the former body. If they stayed in the list, FillRows would
    // reuse them instead of making new ones in this body.
    _rows.clear();
    BuildBand(body);
    BuildLeft(TL("Sol", body, 0, BandH, LeftW - 1, GridH));
    Img(TL("SolCizgi", body, LeftW - 1, BandH, 1, GridH), Thm().line);
    BuildTable(TL("Sag", body, LeftW, BandH, InW - LeftW, GridH));
}

void ZelkW5MatchResultWin::BuildBand(const Ref<Box>& body)
{
    const Ref<Box> band = TL("Bant", body, 0, 0, InW, BandH - 1);
    _band = Cover(band, 16 / 3.0f);
    Img(TL("BantCizgi", body, 0, BandH - 1, InW, 1), Thm().line);
    _word = Tc(R("Kelime", band, {0.5f, 0.5f}, {}, {InW, F(64) * 1.2f}), "", 64, Color(), 16, Align::Midline, /*caps*/ true);
    _scorePlate = Img(R("SkorZemin", band, {0.5f, 0}, {0, 2}, {600, 60}, {0.5f, 0}), SoftShadow(), {0, 0, 0, 0.85f}, 0.4f);
    // At least as high as the emblems' 34, even when the font is small.
    _scoreRow = R("Skor", band, {0.5f, 0}, {0, 14}, {InW, std::max(34.0f, F(26) * 1.1f)}, {0.5f, 0});

    // The cells all start at 0; LayoutScore gives them their widths and places once the texts are
    // known.
    const auto cell = [&](const std::string& name, float width) { return TL(name, _scoreRow, 0, 0, width, _scoreRow->Height()); };
    for (size_t i = 0; i < _camps.size(); i++) {
        const std::string side = i == 0 ? "Sol" : "Sag";
        _camps[i] = {ArtIcon(TL("Amblem" + side, _scoreRow, 0, 0, 34, 34), ""),
                     Tc(cell("Ad" + side, 200), "", 13, ZelkW5Theme::H("#e6d8bc"), 14, Align::MidlineLeft, /*caps*/ true),
                     Tb(cell("Sayi" + side, 120), "", 26, Color(), Align::MidlineLeft, /*bold*/ true)};
    }
    _dash = Tb(cell("Cizgi", 40), "—", 26, ZelkW5Theme::H("#8e7a5c"), Align::Midline, /*bold*/ true);
    for (const Ref<Label>& text : {_camps[0].name, _camps[0].score, _dash, _camps[1].score, _camps[1].name})
        text->SetUnderlay({{.Color = {0, 0, 0, 0.85f}, .Offset = {}, .Dilate = 0.4f, .Softness = 0.8f}});
}

void ZelkW5MatchResultWin::BuildLeft(const Ref<Box>& left)
{
    // Three tiles and two gaps of 8 make 429, the same as the two buttons below with their gap:
    // 209.5 + 10 + 209.5.
    constexpr float tileW = 137.6667f;
    const ZelkW5Theme& look = Thm();
    _meTitle = H5(left, "Baslik", 20, 18, 420, "");
    for (size_t i = 0; i < _tiles.size(); i++) {
        // Fills row by row, three to a row: tile 4 lands in the second column of the second row,
        // at about 165.7 and 115.
        const Ref<Box> tile =
            TL(Format("Kutu{0}", i), left, 20 + (tileW + 8) * float(i % 3), 42 + 73 * float(i / 3), tileW, TileH);
        Plate(tile, FaintLine, {1, 1, 1, 0.03f});
        _tiles[i] = {tile, Tb(TL("Sayi", tile, 0, 10, tileW, F(24) + 4), "", 24, Color(), Align::Midline, /*bold*/ true),
                     Tb(TL("Ad", tile, 4, F(24) + 14, tileW - 8, F(11.5f) * 1.35f + 2), "", 11.5f, look.txt2, Align::Midline)};
    }

    _rewardsTitle = H5(left, "OdulBaslik", 20, 191, 420, "");
    // Centres the two lines of text as a block within the reward's height.
    const float boldH = F(13) * 1.3f, subH = F(12) * 1.3f, top = (RewH - boldH - subH) / 2;
    for (size_t i = 0; i < _rewards.size(); i++) {
        const Ref<Box> row = TL(Format("Odul{0}", i), left, 20, 216 + 56 * float(i), InnerW, RewH);
        Plate(row, FaintLine, {1, 1, 1, 0.03f});
        _rewards[i] = {
            row, Tb(TL("B", row, 48, top, 350, boldH), "", 13, ZelkW5Theme::H("#fff0cf"), Align::MidlineLeft, /*bold*/ true),
            Tb(TL("S", row, 48, top + boldH, 350, subH), "", 12, look.txt2), ArtIcon(TL("Simge", row, 6, 6.5f, 34, 34), "")};
    }

    // The text line grows with the font, and the box and the bar are measured from it: the bar
    // starts 16 below lineH and is 8 high, which leaves 12 beneath it.
    const float lineH = std::max(26.0f, F(12.5f) * 1.35f);
    _progress = TL("Ilerleme", left, 20, 388, InnerW, lineH + 36);
    Plate(_progress, FaintLine, {1, 1, 1, 0.02f});
    ZelkW5Pieces::SetDrawn(ArtIcon(TL("Unvan", _progress, 12, 10, 130, 26), ""), Art("Zelk/Icons/unvan_2001"));
    _progressText = Tb(TR("Sayi", _progress, 12, 10, 200, 26), "", 12.5f, ZelkW5Theme::H("#d9c9aa"), Align::MidlineRight);
    const Ref<Box> bar = TL("Cubuk", _progress, 12, lineH + 16, 405, 8);
    Plate(bar, ZelkW5Theme::H("#3a2c20"), ZelkW5Theme::H("#2a2019"));
    // The inset of 1 keeps the bar's border visible around the filling.
    _progressFill = Filled(Stretch("Dolu", bar, 1, 1, 1, 1), HGrad(look.goldLo, look.goldHi), Color());

    // For the arena; a battlefield's note goes below the table instead. Fill moves it under the
    // rewards.
    _leftNote = Tb(TL("Not", left, 20, 314, InnerW, 80), "", 12, look.txt2, Align::TopLeft);
    _leftNote->SetWrap(true);
    // LeftClicked is looked up at the click, so it may be set after the window is built, and
    // nothing happens while it is empty. Tick supplies the button's text.
    LeftButton = Btn(left, "SolDugme", 20, 584, 209.5f, 42, 13, [this] {
        if (LeftClicked)
            LeftClicked();
    });
    CloseBtn = Btn(left, "Kapat", 239.5f, 584, 209.5f, 42, 13, [this] { Hide(); });
    CloseBtn->Set(ZelkW5MatchModel::T("BTN_CLOSE"), EvBtn::Gold);
}

void ZelkW5MatchResultWin::BuildTable(const Ref<Box>& right)
{
    const ZelkW5Theme& look = Thm();
    _tableTitle = H5(right, "Baslik", 20, 18, 600, "");
    TableRect = TL("Tablo", right, 20, 40, TableW, ThH + RowsH);
    const Ref<Box> head = TL("Basliklar", TableRect, 0, 0, TableW, ThH);
    Img(TL("Cizgi", head, 0, ThH - 1, TableW, 1), look.line);
    // Names and camps are aligned left and numbers right, in the same split as in MakeRow and
    // PlaceCell. The width of 120 lasts until FillRows places the headings.
    for (size_t i = 0; i < _headings.size(); i++)
        _headings[i] = Tc(TL(Format("S{0}", i), head, 0, 0, 120, ThH - 1), "", 11, look.txt2, 14,
                          i < 3 ? Align::MidlineLeft : Align::MidlineRight, /*caps*/ true);

    _rowsArea = TL("Satirlar", TableRect, 0, ThH, TableW, RowsH);
    _rowsContent = ZelkW5Ui::ScrollView(_rowsArea, _scroll, 60, /*fromTop*/ true);
    _scroll->SetVerticalBar(_scroll->VerticalBar(), Engine::Ui::ScrollView::Show::WhenNeeded);
    // An unseen image lets the pointer hit the viewport between and below the rows too.
    Img(_scroll->Viewport(), Unseen)->PointerTarget = true;
    _tableNote = Tb(TL("Not", right, 20, 0, TableW, F(12) * 1.35f * 2 + 2), "", 12, look.txt2, Align::TopLeft);
    _tableNote->SetWrap(true);
    // Lies inside the scrolled content, so it moves with the rows, unlike _tableNote, which stands
    // below the table.
    _rowsNote = Tb(TL("Bos", _rowsContent, 10, 10, TableW - 20, 60), "", 13, look.txt2, Align::TopLeft);
    _rowsNote->SetWrap(true);
}

// Makes an empty row at the top of the content; FillRows places it and FillRow gives it its texts.
// It may later serve for different kinds of rows, so it has every part that any of them needs.
ZelkW5MatchResultWin::Row ZelkW5MatchResultWin::MakeRow(size_t index)
{
    Row row;
    row.r = TL(Format("Satir{0}", index), _rowsContent, 0, 0, TableW, RowH);
    row.bg = Img(Stretch("Zemin", row.r, 0, 0, 0, 1), Mix(Thm().goldHi, 0.1f));
    row.bar = Img(TL("Isaret", row.r, 0, 0, 3, RowH - 1), Thm().goldHi);
    // Anchored to the lower edge, so it stays there when the row takes another height for a medal
    // or a gap.
    row.line = Img(Box::Create("Cizgi", row.r, {{0, 0}, {1, 0}, {0.5f, 0}, {}, {0, 1}}), ZelkW5Theme::H("#241c15"));
    row.medal = ArtIcon(TL("Madalya", row.r, 10, 8, 26, 26), "");
    row.dot = Img(TL("Kamp", row.r, 0, 0, 10, 10), Circle());
    for (size_t i = 0; i < row.cells.size(); i++)
        row.cells[i] = Tb(TL(Format("H{0}", i), row.r, 0, 0, 100, RowH - 1), "", 13.5f, Thm().txt,
                          i < 3 ? Align::MidlineLeft : Align::MidlineRight, /*bold*/ i >= 3);
    // The name has no fixed length, so it is cut with an ellipsis rather than running into the
    // camp column.
    row.cells[1]->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    return row;
}

}
