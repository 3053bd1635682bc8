/*
 * Builds the window tree of the contest screen once and leaves it hidden. BuildBoxes creates the
 * boxes area by area, stores the labels that change in members, and ties the buttons to handlers
 * by lambda. The lambdas hold this, and row buttons also hold their index by value, so the order
 * of rows here must match the order in which the redraw methods and click handlers count them.
 * Small helpers place texts and buttons, and they treat the vertical axis differently: texts count
 * down from the top, while buttons use the sign the kit expects.
 */
#include "UI/Contest/ZelkContestUi.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Contest/ZelkSiege.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using Contest::ZelkSiege;

using ZelkUiText::T;

namespace {

struct LineLook {
    float size = 13;
    Color color = {};
    Align align = Align::TopLeft;
    bool wrap = false;
};

/// The rectangle's y counts downwards.
Ref<Label> Line(const Ref<Box>& box, std::string_view text, const Engine::Rect& at, const LineLook& look = {})
{
    // The kit counts y upwards, hence the minus: a text given y 44 goes to the kit as -44, which
    // is 44 units below the top edge.
    return ZelkPanelWindowKit::Label(box, text, look.size, look.color, look.align, at.X, -at.Y, at.Width, at.Height, look.wrap);
}

Ref<Label> Heading(const Ref<Box>& box, std::string_view text, float size, float height)
{
    return Line(box, text, {0, 10, box->Width(), height},
                {.size = size, .color = ZelkContestUi::Gold, .align = Align::Top, .wrap = true});
}

// Unlike Line, this hands y on unchanged. A button hung from a top corner needs a negative y to
// move down into its box, and one hung from a bottom corner needs a positive y to move up.
Ref<Button> Control(const Ref<Box>& box, std::string_view label, Vec2 corner, const Engine::Rect& at,
                    std::function<void()> action)
{
    constexpr float FontSize = 13;
    return ZelkPanelWindowKit::Btn(box, label, corner, {at.X, at.Y}, at.Size(), std::move(action), FontSize);
}

void CloseButton(const Ref<Box>& box, std::function<void()> close)
{
    Control(box, "X", TopRight, {-8, -8, 26, 22}, std::move(close));
}

// Here y is the distance up from the bottom edge. The offsets are 116 apart and each button is 100
// wide, which leaves 16 units between yes and no.
void Answers(const Ref<Box>& box, float y, std::function<void()> yes, std::function<void()> no)
{
    Control(box, "Tamam", BottomCenter, {-58, y, 100, 26}, std::move(yes));
    Control(box, "Vazgeç", BottomCenter, {58, y, 100, 26}, std::move(no));
}

// The lines start at 4, 26 and 48 and are 20 high, so the last ends at 68 and fits the boxes 74
// high that use them. The width of 260 is also that of those boxes.
std::array<Ref<Label>, 3> ThreeLines(const Ref<Box>& box, const std::array<Color, 3>& colors)
{
    std::array<Ref<Label>, 3> lines;
    for (size_t i = 0; i < lines.size(); i++)
        lines[i] = Line(box, "", {0, 4 + 22 * float(i), 260, 20}, {.color = colors[i], .align = Align::Center});
    return lines;
}

}

Ref<Box> ZelkContestUi::Win(std::string_view name, const Ref<Box>& parent, Vec2 anchor, Vec2 position, Vec2 size, bool frame)
{
    // One point serves for all three anchor arguments, so the position is an offset from that same
    // point of the parent.
    const Ref<Box> box = ZelkUiKit::Rect(name, parent, anchor, anchor, anchor, position, size);
    ZelkUiKit::Panel(box, ZelkUiKit::PanelColor, frame);
    // Boxes start hidden, because their labels are still empty until a redraw has filled them.
    box->SetActive(false);
    return box;
}

/// Only to be read: clicks go to what lies below.
Ref<Box> ZelkContestUi::Sign(std::string_view name, const Ref<Box>& parent, Vec2 anchor, Vec2 position, Vec2 size)
{
    const Ref<Box> box = Win(name, parent, anchor, position, size);
    box->Add<Engine::Ui::Group>()->SetBlocksPointer(false);
    return box;
}

void ZelkContestUi::BuildBoxes(const Ref<Box>& root)
{
    Countdown = Sign("KusatmaGeriSayim", root, TopRight, {-14, -232}, {230, 48});
    _cdPhase = Line(Countdown, "", {0, 4, 230, 20}, {.size = 14, .align = Align::Center});
    _cdMin = Line(Countdown, "", {0, 24, 230, 20}, {.size = 14, .color = Gold, .align = Align::Center});
    BuildSiegeResult(root);
    BuildPowerMap(root);
    Banner = Sign("KusatmaSonucResmi", root, Middle, {0, 160}, {420, 70});
    _banner = Line(Banner, "", {0, 14, 420, 44}, {.size = 30, .color = Gold, .align = Align::Center});
    BuildReport(root);
    BuildArena(root);
    BuildExchange(root);
    BuildPet(root);
    // This comes last because the call gets only the root: labels have to hang below it already.
    ZelkPanelWindowKit::UseGameFont(&root->MyNode());
}

void ZelkContestUi::BuildSiegeResult(const Ref<Box>& root)
{
    // The seven entries match the seven columns of _res. The number is the left edge of the
    // column, and the first has no heading because it names the side.
    constexpr std::pair<const char*, float> Heads[] = {{"", 12},         {"Lonca", 110}, {"Başkan", 230}, {"Puan", 350},
                                                       {"Öldürme", 430}, {"Para", 510},  {"MVP", 590}};
    Result = Win("KusatmaSonuc", root, Middle, {0, 20}, {720, 250});
    _resTitle = Heading(Result, "", 17, 24);
    CloseButton(Result, [this] { CloseResult(); });
    for (size_t column = 0; column < std::size(Heads); column++) {
        const auto [head, x] = Heads[column];
        Line(Result, head, {x, 44, 120, 18}, {.color = Soft});
        for (size_t row = 0; row < _res.size(); row++) {
            // Row 0 is the defender and rows 1 to 3 are the attackers, so the row number doubles
            // as the attacker's number. Only column 0 gets a text now; RedrawResult fills the
            // rest.
            const std::string side = column ? "" : row ? ZelkUiText::T("{0}. saldıran", row) : "Savunan";
            // Rows start at 70, 110, 150 and 190, the last ending at 226 in a box 250 high. The
            // first column is narrower, ending at 12 + 96 = 108, so that it stops before the
            // second at 110.
            _res[row][column] = Line(Result, side, {x, 70 + 40 * float(row), column ? 118.0f : 96, 36},
                                     {.color = column ? Color{} : Gold, .wrap = true});
        }
    }
}

void ZelkContestUi::BuildPowerMap(const Ref<Box>& root)
{
    PowerMap = Win("GucHaritasi", root, Middle, {-200, 20}, {380, 362});
    Heading(PowerMap, "GÜÇ HARİTASI", 17, 24);
    CloseButton(PowerMap, [this] { PowerMap->SetActive(false); });
    Control(PowerMap, "Yenile", BottomLeft, {12, 10, 90, 24}, [this] { RefreshPowerMap(); });
    for (size_t i = 0; i < _pmRow.size(); i++) {
        // The nine rows step down by 30: the last starts 282 below the top and ends at 308, above
        // the refresh button in the bottom corner.
        const auto city = Control(PowerMap, "", TopLeft, {12, -42 - 30 * float(i), 356, 26},
                                  [this, i] { CityClicked(ZelkSiege::FirstScene + int32_t(i)); });
        // The label inside the button is kept so that the row can be rewritten later. Inactive
        // nodes must be searched too, since Win has already hidden the whole box.
        _pmRow[i] = city->MyNode().FindBelow<Label>(/*withInactive*/ true);
        _pmRow[i]->SetAlign(Align::MidlineLeft);
        _pmRow[i]->SetWrap(false);
        _pmRow[i]->Box().Stretch(8);
    }

    PowerInfo = Win("SehirBilgisi", root, Middle, {220, 20}, {330, 250});
    Heading(PowerInfo, "ŞEHİR BİLGİSİ", 17, 24);
    _piText = Line(PowerInfo, "", {14, 42, 302, 160}, {.wrap = true});
    Control(PowerInfo, "Sonuç", BottomLeft, {14, 12, 92, 26}, [this] { AskCityResult(); });
    // Kept in a member because CityClicked locks this button and RedrawPowerInfo sets it again
    // from the siege's state.
    _piReturn = Control(PowerInfo, "Şehre dön", BottomLeft, {118, 12, 100, 26}, [this] { ReturnToCity(); });
    Control(PowerInfo, "Kapat", BottomLeft, {230, 12, 86, 26}, [this] { PowerInfo->SetActive(false); });
}

void ZelkContestUi::BuildReport(const Ref<Box>& root)
{
    // Placed to follow the countdown on the same edge: that one starts at 232 and is 48 high, so
    // it ends at 280 and leaves a gap of 6.
    RankButton = ZelkUiKit::Rect("SavasSiralamaDugmesi", root, TopRight, TopRight, TopRight, {-14, -286}, {150, 28});
    Control(RankButton, "Savaş raporu", TopLeft, {0, 0, 150, 28}, [this] { ShowReport(!ReportVisible()); });
    RankButton->SetActive(false);

    Report = Win("SavasRaporu", root, Middle, {0, 20}, {560, 470});
    _rpHead = Heading(Report, "", 14, 64);
    CloseButton(Report, [this] { ShowReport(false); });
    // Six cells go with five places, because the first cell starts the line and has no place of
    // its own.
    Line(Report, "", {16, 80, 530, 18}, {.color = Soft})
        ->SetText(Columns(ReportColumns, {T("Sıra"), T("Ad"), T("Kamp"), T("Öldürme"), "NPC", T("Puan")}));
    for (size_t i = 0; i < _rpRow.size(); i++)
        _rpRow[i] = Line(Report, "", {16, 104 + 34 * float(i), 530, 30});
}

void ZelkContestUi::BuildArena(const Ref<Box>& root)
{
    // The waiting box and the match sign below take the same spot and size. Only this one reacts
    // to clicks.
    Wait = Win("EjderKaplanBekleme", root, TopRight, {-300, -10}, {260, 74});
    _waitLines = ThreeLines(Wait, {Color{}, Color{}, Gold});
    MakeClickable(Wait, [this] { WaitClicked(); });

    Confirm = Win("EjderKaplanOnay", root, Middle, {0, 60}, {330, 110});
    _cText = Line(Confirm, "", {10, 14, 310, 50}, {.size = 14, .align = Align::Center, .wrap = true});
    Answers(Confirm, 12, [this] { AnswerArena(true); }, [this] { AnswerArena(false); });

    Tip = Sign("EjderKaplanMac", root, TopRight, {-300, -10}, {260, 74});
    _tipLines = ThreeLines(Tip, {Gold, Color{1, 0.55f, 0.45f, 1}, Soft});

    ArenaResult = Win("EjderKaplanSonuc", root, Middle, {0, 20}, {520, 420});
    _arHead = Heading(ArenaResult, "", 15, 44);
    CloseButton(ArenaResult, [this] { CloseArenaResult(); });
    // The first function tells whether there is anything to close. In the second, the comma runs
    // CloseArenaResult, which returns nothing, and then yields the true that the callback has to
    // give back.
    ZelkW5Esc::Register(
        ArenaResult, ZelkW5Esc::Window, [this] { return ZelkW5Pieces::IsShown(ArenaResult); },
        [this] { return CloseArenaResult(), true; });
    Line(ArenaResult, "", {16, 60, 490, 18}, {.color = Soft})
        ->SetText(Columns(ArenaColumns, {T("Ad"), T("Kamp"), T("Öldürme"), T("Ölüm"), T("Puan")}));
    for (size_t i = 0; i < _arRow.size(); i++)
        _arRow[i] = Line(ArenaResult, "", {16, 84 + 32 * float(i), 490, 28});
}

void ZelkContestUi::BuildExchange(const Ref<Box>& root)
{
    constexpr int32_t RowsInColumn = 15;
    Exchange = Win("SavasPuaniTakas", root, Middle, {0, 10}, {1060, 560});
    _exHead = Heading(Exchange, "", 14, 40);
    // The box isn't hidden here. The arena is told to close, and Update compares its ExchangeOpen
    // with the visible box to decide on a redraw.
    CloseButton(Exchange, [this] {
        if (Contest::ZelkArena* arena = _arena.Now())
            arena->CloseExchange();
    });
    for (int32_t k = 0; k < int32_t(_exLines.size()); k++) {
        // Fills the left column first, then the right one. Row 17, for example, gives 17 / 15 = 1
        // and 17 % 15 = 2, so x is 520 and y is 56 + 60 = 116.
        const float x = 520 * float(k / RowsInColumn), y = 56 + 30 * float(k % RowsInColumn);
        // The text takes y and the button takes -y, which puts both at the same height.
        _exLines[size_t(k)] = {Line(Exchange, "", {x + 16, y, 420, 26}, {.align = Align::MidlineLeft}),
                               Control(Exchange, "Takas", TopLeft, {x + 436, -y, 88, 26}, [this, k] { ExchangeClicked(k); })};
    }
    Control(Exchange, "<", BottomCenter, {-70, 10, 40, 24}, [this] { TurnExchange(false); });
    // Counted from the top of a box 560 high, 526 lies level with the two arrows, which are
    // counted from the bottom.
    _exPage = Line(Exchange, "", {480, 526, 100, 22}, {.align = Align::Center});
    Control(Exchange, ">", BottomCenter, {70, 10, 40, 24}, [this] { TurnExchange(true); });

    // A child of the exchange box, so hiding the exchange takes the question off the screen as
    // well.
    _exConfirm = Win("TakasOnayi", Exchange, Middle, {}, {340, 150});
    _exConfirmText = Line(_exConfirm, "", {10, 10, 320, 96}, {.align = Align::Center, .wrap = true});
    Answers(_exConfirm, 10, [this] { ExchangeOk(); }, [this] { CancelExchange(); });
}

void ZelkContestUi::BuildPet(const Ref<Box>& root)
{
    PetWin = Win("VipEvcil", root, Middle, {0, 20}, {460, 330});
    _petHead = Line(PetWin, "", {14, 10, 420, 44}, {.size = 14, .color = Gold, .wrap = true});
    CloseButton(PetWin, [this] { PetWin->SetActive(false); });
    for (int32_t k = 0; k < int32_t(_petLines.size()); k++) {
        const float y = 62 + 32 * float(k);
        _petLines[size_t(k)] = {Line(PetWin, "", {14, y, 330, 28}, {.align = Align::MidlineLeft}),
                                Control(PetWin, "Kullan", TopLeft, {358, -y, 88, 26}, [this, k] { PetFunClicked(k); })};
    }
    // The words must stay in the order of the operations in PetOp, because a button passes on
    // nothing but its index.
    for (int32_t k = 0; const char* operation : {"Besle", "Göster", "Gizle", "Hepsini al", "Sal"}) {
        Control(PetWin, operation, BottomLeft, {14 + 88 * float(k), 12, 84, 26}, [this, k] { PetOp(k); });
        // Counting up after the call is enough, as the lambda has already copied k.
        k++;
    }

    PetButton = ZelkUiKit::Rect("VipEvcilDugmesi", root, TopLeft, TopLeft, TopLeft, {250, -96}, {64, 26});
    Control(PetButton, "Evcil", TopLeft, {0, 0, 64, 26}, [this] { TogglePet(); });
    ZelkW5OnWorld::KeepBelowWindows(PetButton);
    PetButton->SetActive(false);
}

}
