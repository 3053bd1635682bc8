/*
 * Lays out the old rank window: a frame, two strips of tabs, a heading, a well of row strips and a
 * footer with the player's own place and the page buttons. Build makes the component, then its
 * widgets, and the part registered below puts the result into ui.Rank. Labels that depend on the
 * list start empty and rows hidden, since Redraw fills them later; the buttons just call Toggle,
 * Show, ShowOwnProfession and Turn.
 */
#include "UI/Contest/ZelkRankUi.h"
#include "Base/Text.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Contest/ZelkRank.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using ZelkUiKit::PlacedButton;
namespace PanelKit = ZelkPanelWindowKit;

const UiPart legacyRankPart =
    OnCanvas<ZelkRankUi>(290, [](ZelkGameUi& ui) { ui.Rank = ZelkRankUi::Build(ui.canvas, ui.client); });

Ref<ZelkRankUi> ZelkRankUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const Ref<Box> root = ZelkW5Ui::Stretch("Siralama", &canvas->Box());
    const Ref<ZelkRankUi> window = root->Add<ZelkRankUi>();
    window->_client = client;
    window->BuildWindow(root);
    // Runs last, so that the labels made by BuildWindow are already under root.
    PanelKit::UseGameFont(&root->MyNode());
    return window;
}

void ZelkRankUi::BuildWindow(const Ref<Box>& root)
{
    Win = ZelkContestUi::Win("SiralamaPenceresi", root, {0.5f, 0.5f}, {0, 30}, {560, 470});
    PanelKit::Label(Win, "SIRALAMALAR", 18, ZelkUiKit::OptionColor, Align::Center, 0, -10, 560, 26);
    PlacedButton(Win, "Kapat", {.corner = {1, 1}, .offset = {-8, -8}, .size = {70, 22}}, [this] { Toggle(); });
    BuildTabs();
    _head = PanelKit::Label(Win, "", 12, {0.85f, 0.75f, 0.5f, 1}, Align::TopLeft, 23, -96, 514, 18);

    const Ref<Box> list = ZelkW5Ui::Stretch("Liste", Win, 12, 118, 12, 52);
    ZelkW5Ui::Img(list, Color{0, 0, 0, 0.35f});
    // Strips for the largest page, 14, are made up front at a pitch of 28. That pitch suits the
    // ten rows of an ordinary page (the last ends at 28 * 9 + 2 + 26 = 280 of 300); Redraw closes
    // it up for longer ones.
    for (size_t i = 0; i < _rows.size(); i++) {
        const Ref<Box> row = ZelkW5Ui::TopStrip("Satir" + std::to_string(i), list, 3, 3, 28 * float(i) + 2, 26);
        ZelkW5Ui::Img(row, i % 2 ? Color{0.10f, 0.08f, 0.07f, 0.55f} : Color{0.15f, 0.12f, 0.10f, 0.55f});
        // Only the label is kept. Redraw finds the strip as the parent of the label's box, so no
        // other box may come between them.
        _rows[i] = ZelkUiKit::Text(ZelkW5Ui::Stretch("Metin", row, 8, 0, 8, 0), "", 13, {}, Align::Left);
        _rows[i]->SetWrap(false);
        row->SetActive(false);
    }

    _my = PanelKit::Label(Win, "", 13, ZelkContestUi::Soft, Align::TopLeft, 14, -438, 300, 20);
    PlacedButton(Win, "<", {.corner = {1, 0}, .offset = {-122, 10}, .size = {30, 24}}, [this] { Turn(-1); });
    _page = PanelKit::Label(Win, "", 13, {}, Align::Center, 452, -438, 50, 20);
    PlacedButton(Win, ">", {.corner = {1, 0}, .offset = {-14, 10}, .size = {30, 24}}, [this] { Turn(1); });
}

void ZelkRankUi::BuildTabs()
{
    using Zelk::Rank::ZelkRank;
    constexpr std::pair<const char*, RankList> Lists[] = {{"Seviye", RankList::Level},
                                                          {"PK", RankList::Pk},
                                                          {"Meslek", RankList::Prof0},
                                                          {"Lonca gücü", RankList::CorpsPower},
                                                          {"Lonca etkinliği", RankList::CorpsActivity}};
    float x = 12;
    for (const auto& [label, list] : Lists) {
        const size_t letters = Base::Utf16Length(label);
        // Counted in UTF-16 units because some Turkish letters take two bytes: "Lonca gücü" is 10
        // units, so 96 wide, where its 12 bytes would give 118.
        const float width = letters < 4 ? 50 : letters < 7 ? 70 : letters < 11 ? 96 : 118;
        // One tab stands for the profession lists together: it opens the player's own, and the
        // second strip picks among them.
        _listTabs.emplace_back(list, PlacedButton(Win, label, {.corner = {0, 1}, .offset = {x, -40}, .size = {width, 24}},
                                                  [this, list] { ZelkRank::IsProf(list) ? ShowOwnProfession() : Show(list); }));
        x += width + 4;
    }
    for (size_t n = 0; n < ProfNames.size(); n++) {
        const RankList list = ZelkRank::ProfList(int32_t(n));
        _profTabs.emplace_back(list, PlacedButton(Win, ProfNames[n],
                                                  {.corner = {0, 1}, .offset = {12 + 106 * float(n), -68}, .size = {102, 22}},
                                                  [this, list] { Show(list); }));
    }
}

}
