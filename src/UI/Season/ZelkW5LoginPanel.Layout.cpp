/*
 * Builds the calendar's widgets inside a box that the caller provides: head, grid of days, band
 * for today, foot lines and a cover for loading and failure. Texts that depend on the calendar
 * start empty and are filled by Refresh, which Build leaves to others to call. Clicks lead back to
 * the panel's claim and retry methods.
 */
#include "UI/Season/ZelkW5LoginPanel.h"

#include "UI/Season/TalvorTaskTexts.h"

namespace Zelk::UI {

using namespace TalvorPieces;

Ref<ZelkW5LoginPanel> ZelkW5LoginPanel::Build(const Ref<Box>& parent, const Ref<ZelkW5TalvorUi>& u, float width, float)
{
    const Ref<ZelkW5LoginPanel> panel = parent->Add<ZelkW5LoginPanel>();
    panel->Rect = parent;
    panel->_u = u;
    // The background is optional; without the picture its dark veil is left out too.
    if (const std::shared_ptr<Sprite> art = TalvorTexts::Art("giris_takvimi")) {
        ZelkW5Pieces::Drawn(Stretch("Arka", parent, -10, -6, -10, -4), art)->SetAlpha(0.6f);
        Img(Stretch("Ortu", parent, -10, -6, -10, -4), Color{0.03f, 0.02f, 0.015f, 0.5f});
    }
    panel->BuildHead();
    panel->BuildGrid(width);
    panel->BuildToday(width);
    const auto [result, rule] = Foot(parent, width);
    panel->_result = result;
    rule->SetText(TalvorTaskTexts::T("CAL_RULE"));
    panel->BuildState(width);
    return panel;
}

void ZelkW5LoginPanel::BuildHead()
{
    const ZelkW5Theme& look = Th();
    ArtIcon(Area(Rect, "Simge", {4, 0, 40, 40}), "ikon_giris_takvimi");
    Caption(Rect, "Baslik", {52, 0, 420, 24}, Up(TalvorTaskTexts::T("CAL_TITLE")),
            {.size = 18, .color = look.goldHi, .spacing = 3, .minSize = 12});
    _sub = Caption(Rect, "Alt", {52, 24, 420, 18}, "", {.color = look.txt});
    _next = Caption(ZelkW5Ui::TR("YeniGun", Rect, 4, 4, 300, 22), "",
                    {.size = 14, .color = look.goldHi, .align = Align::MidlineRight});
}

void ZelkW5LoginPanel::BuildGrid(float width)
{
    // The last gap is taken off each way: 10 * 88 - 8 = 872 wide, 3 * 100 - 8 = 292 high. A width
    // of 900 puts the grid at 14, and one below 872 at 0.
    constexpr float gridW = Cols * (CellW + Gap) - Gap, gridH = CellCount / Cols * (CellH + Gap) - Gap;
    _grid = Area(Rect, "Izgara", {std::max(0.0f, (width - gridW) / 2), 50, gridW, gridH});
    // Cells run row by row: index 12 is column 2 of row 1, at 176, 100. The division must stay in
    // whole numbers, so the cast comes after it.
    for (size_t i = 0; i < Cells.size(); i++)
        Cells[i] = ZelkW5DayCell::Create(_grid, "Gun" + std::to_string(i + 1), (CellW + Gap) * float(i % Cols),
                                         (CellH + Gap) * float(i / Cols), CellW, CellH, [this](int32_t day) { Claim(day); });
}

void ZelkW5LoginPanel::BuildToday(float width)
{
    const ZelkW5Theme& look = Th();
    const Ref<Box> band = Plate(Area(Rect, "BugunTaban", {0, 354, width, 60}), 0.85f);
    _caption = Caption(band, "BugunYazi", {14, 0, 250, 60}, "", {.size = 14, .color = look.gold, .spacing = 1});
    _rewards = ZelkW5RewardCell::CreateThree(band, "BugunOdul", 270, 6, 48, 56);
    _done = Caption(band, "Alindi", {450, 0, 300, 60}, "", {.size = 14, .color = look.jade});
    _done->Box().SetActive(false);
    _claim = PrimaryButton(band, "Al", TalvorTaskTexts::T("CAL_CLAIM"), {width - 150, 16}, [this] { OnClaimToday(); }, 136);
}

void ZelkW5LoginPanel::BuildState(float width)
{
    _state = Stretch("Durum", Rect, 0, 140, 0, 160);
    // As a pointer target the cover catches clicks while it is shown.
    Img(_state, Th().ink.WithAlpha(0.9f))->PointerTarget = true;
    _stateText = StateLine(_state, 30, 50);
    _retry = PrimaryButton(_state, "TekrarDene", TalvorTexts::T("RETRY"), {(width - 140) / 2, 90}, [this] { OnRetry(); }, 140);
}

}
