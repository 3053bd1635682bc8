/*
 * Builds the legacy guild window and its invitation prompt, and registers them for the canvas. The
 * controls are created once; Refresh later switches them on and off by membership and rank, which
 * lets some of them share a place. Clicks go to methods of ZelkGuildUi, several of them as action
 * words for Press.
 */
#include "UI/Social/ZelkGuildUi.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Social/RosterPanel.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace RosterPanel;
using ZelkUiKit::OptionColor;
using ZelkW5Ui::BL;
using ZelkW5Ui::TL;

const UiPart legacyGuildPart =
    OnCanvas<ZelkGuildUi>(190, [](ZelkGameUi& ui) { ui.Guild = ZelkGuildUi::Build(ui.canvas, ui.client); });

Ref<ZelkGuildUi> ZelkGuildUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const auto window = Hold<ZelkGuildUi>("Lonca", canvas, client);
    window->BuildWindow();
    window->BuildAsk();
    ZelkPanelWindowKit::UseGameFont(&window->MyNode());
    return window;
}

void ZelkGuildUi::BuildWindow()
{
    UsePanel("LoncaPenceresi", Middle, {-60, 30}, {460, 500});
    // Fixes the height at 24 for the buttons below. The close button has its own size and font and
    // so goes to PlacedButton directly.
    const auto button = [this](const char* caption, Vec2 corner, Vec2 offset, float width, std::function<void()> action) {
        return ZelkUiKit::PlacedButton(Win, caption, {.corner = corner, .offset = offset, .size = {width, 24}},
                                       std::move(action));
    };
    Title = Line(TL("Baslik", Win, 0, 10, 460, 24), "LONCA", 18, OptionColor, Align::Center);
    ZelkUiKit::PlacedButton(Win, "Kapat", {.corner = TopRight, .offset = {-8, -8}, .size = {70, 22}, .fontSize = 12},
                            [this] { Toggle(); });
    // Made with Text and not with Line, because the header runs over several lines and Line turns
    // wrapping off.
    _header = ZelkUiKit::Text(TL("Bilgi", Win, 16, 40, 428, 64), "", 13, Color(), Align::TopLeft);
    _membersTab = button("Üyeler", TopLeft, {14, -108}, 100, [this] { ShowApplies(false); });
    _appliesTab = button("Başvurular", TopLeft, {118, -108}, 110, [this] { ShowApplies(true); });
    _list = ZelkPickList::Create(Win, 136, 114, [this](int64_t id) { SelectId(uint32_t(id)); });
    // Press compares these words letter by letter, so a change here needs the same change there.
    // The captions are independent of them.
    _approve = button("Onayla", BottomLeft, {12, 78}, 100, [this] { Press("onayla"); });
    _refuse = button("Reddet", BottomLeft, {116, 78}, 100, [this] { Press("reddet"); });
    // One field serves two buttons: it holds the player to invite or the name of the guild to
    // found, read at the click.
    _name = Field(BL("AdKutusu", Win, 12, 44, 220, 24), "ad", 16, Align::MidlineLeft);
    _invite = button("Davet et", BottomLeft, {238, 44}, 90, [this] { InviteName(_name->Text()); });
    // Lies exactly on the invite button. Refresh shows this one only outside a guild and the other
    // only inside one.
    _create = button("Lonca kur", BottomLeft, {238, 44}, 90, [this] { CreateGuild(_name->Text()); });
    _leave = button("Ayrıl", BottomRight, {-12, 44}, 110, [this] { AskToPress("ayrıl", "Loncadan ayrılmak istiyor musun?"); });
    // Shares its place with the leave button: the leader sees this one, other members the other.
    // Both ask before they act.
    _disband = button("Dağıt", BottomRight, {-12, 44}, 110,
                      [this] { AskToPress("dağıt", "Loncayı dağıtmak istiyor musun? Fonundaki altın da gider."); });
    Line(TL("Ipucu", Win, 0, 476, 460, 16), "Ayrılma/atılma/dağıtma 48 saat kurma-katılma beklemesi getirir.", 11, Faint,
         Align::Center);
}

void ZelkGuildUi::BuildAsk()
{
    // Hung on the window's own node and not on Win, so an invitation can be asked about while the
    // window is closed.
    _ask = AskPanel::Create(
        Box::Of(MyNode()),
        {.Name = "LoncaDaveti", .Position = {0, 120}, .Size = {420, 110}, .Accept = {BottomCenter, {-95, 14}, {150, 30}, 15}},
        [this](bool accept) { AnswerPending(accept); });
}

}
