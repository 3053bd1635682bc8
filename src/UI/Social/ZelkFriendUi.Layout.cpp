/*
 * Builds the legacy friends window and its request prompt, and registers them for the canvas. The
 * controls hold no logic: their clicks call methods of ZelkFriendUi, and the pointers stored here
 * are what Redraw later fills, marks and enables.
 */
#include "UI/Social/ZelkFriendUi.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace RosterPanel;
using ZelkUiKit::PlacedButton;
using ZelkW5Ui::TL;
namespace ListType = Protocol::Game::FriendListType;

const UiPart legacyFriendPart =
    OnCanvas<ZelkFriendUi>(180, [](ZelkGameUi& ui) { ui.Friends = ZelkFriendUi::Build(ui.canvas, ui.client); });

Ref<ZelkFriendUi> ZelkFriendUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const auto window = Hold<ZelkFriendUi>("Arkadaslar", canvas, client);
    window->BuildWindow();
    window->BuildAsk();
    // The font comes last, after the window and the prompt have been built.
    ZelkPanelWindowKit::UseGameFont(&window->MyNode());
    return window;
}

void ZelkFriendUi::BuildWindow()
{
    UsePanel("ArkadasPenceresi", {1, 0.5f}, {-230, 40}, {300, 480});
    Title = Line(TL("Baslik", Win, 0, 10, 300, 24), "ARKADAŞLAR", 18, ZelkUiKit::OptionColor, Align::Center);
    PlacedButton(Win, "Kapat", {.corner = TopRight, .offset = {-8, -8}, .size = {70, 22}, .fontSize = 12}, [this] { Toggle(); });
    constexpr std::pair<uint8_t, const char*> tabs[] = {
        {ListType::Friend, "Arkadaş"}, {ListType::Enemy, "Düşman"}, {ListType::Black, "Kara liste"}};
    for (const auto& [type, caption] : tabs) {
        // The number of tabs made so far gives the column: x is 12, then 106, then 200. With a
        // width of 90 that leaves 4 between neighbours.
        const Vec2 place{12 + 94 * float(_tabs.size()), -40};
        _tabs.emplace_back(type, PlacedButton(Win, caption, {TopLeft, place, {90, 24}}, [this, type] { ShowTab(type); }));
    }
    // The list hands back the id that Redraw gave the row. It was a 32-bit GlobalId, so narrowing
    // it loses nothing.
    _list = ZelkPickList::Create(Win, 70, 120, [this](int64_t gid) { SelectGid(uint32_t(gid)); });
    _count = Line(TL("Sayi", Win, 12, 362, 276, 18), "", 12, {0.7f, 0.7f, 0.7f, 1}, Align::MidlineLeft);
    _invite = PlacedButton(Win, "Takıma davet", {BottomLeft, {12, 74}, {130, 24}}, [this] { InviteSelected(); });
    _delete = PlacedButton(Win, "Sil", {BottomRight, {-12, 74}, {80, 24}}, [this] { DeleteSelected(); });
    _name = Field(ZelkW5Ui::BL("AdKutusu", Win, 12, 42, 190, 24), "oyuncu adı", 16, Align::MidlineLeft);
    PlacedButton(Win, "Ekle", {BottomRight, {-12, 42}, {80, 24}}, [this] { AddName(_name->Text()); });
    Line(TL("Ipucu", Win, 0, 452, 300, 16), "Ad yazıp ekle (arkadaşta karşıya istek gider)", 11, Faint, Align::Center);
}

void ZelkFriendUi::BuildAsk()
{
    // The prompt hangs on the window's own node and not on Win, so a request can be asked about
    // while the window itself is closed.
    _ask = AskPanel::Create(Box::Of(MyNode()),
                            {.Name = "ArkadaslikIstegi",
                             .Position = {0, 120},
                             .Size = {400, 110},
                             .Accept = {BottomCenter, {-95, 14}, {150, 30}, 15}},
                            [this](bool accept) { AnswerPending(accept); });
}

}
