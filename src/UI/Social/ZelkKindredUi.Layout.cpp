/*
 * Builds the family window for the game's canvas and stores it in the game UI. Build creates the
 * window, has BuildWindow lay out its controls, and then applies the font, the drawn frame and the
 * Esc handling to the finished tree. The buttons hold short callbacks into the class, so what they
 * do is decided in its other source. Visibility is not settled here: a later redraw picks the
 * controls that fit the player's standing, which is why some of them share one place.
 */
#include "UI/Social/ZelkKindredUi.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OldBoxes.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace RosterPanel;
using ZelkUiKit::PlacedButton;
using ZelkW5Ui::TL;

const UiPart legacyKindredPart =
    OnCanvas<ZelkKindredUi>(200, [](ZelkGameUi& ui) { ui.Kindred = ZelkKindredUi::Build(ui.canvas, ui.client); });

Ref<ZelkKindredUi> ZelkKindredUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const auto window = Hold<ZelkKindredUi>("Aile", canvas, client);
    window->BuildWindow();
    ZelkPanelWindowKit::UseGameFont(&window->MyNode());
    ZelkW5OldBoxes::Drawn(*window, window->Title, {window->Win});
    // Esc gets two callbacks: whether the window is open, and how to close it. The comma drops
    // what CloseWindow gives and answers true.
    ZelkW5Esc::Register(
        window, ZelkW5Esc::Window, [window] { return window->Open(); }, [window] { return window->CloseWindow(), true; });
    return window;
}

void ZelkKindredUi::BuildWindow()
{
    UsePanel("AilePenceresi", Middle, {-40, 30}, {440, 520});
    Title = Line(TL("Yazi", Win, 0, 10, 440, 24), "AİLE", 18, ZelkUiKit::OptionColor, Align::Center);
    PlacedButton(Win, "Kapat", {TopRight, {-8, -8}, {70, 22}}, [this] { Toggle(); });
    _head = ZelkUiKit::Text(TL("Yazi", Win, 16, 40, 408, 50), "", 13, Color(), Align::TopLeft);
    _announce = Field(TL("Kutu", Win, 16, 94, 316, 40), "Bildiri", 60, Align::TopLeft);
    _saveAnn = PlacedButton(Win, "Kaydet", {TopRight, {-14, -102}, {84, 24}}, [this] { SaveAnnounce(); });
    // On a phone the tabs cover 158 to 182 and the list starts at 202; elsewhere they cover 142 to
    // 166 and the list starts at 170. The list moves by twice the gap so that it stays clear of
    // the tabs.
    const float apart = ZelkW5Mobil::On() ? 16 : 0;    // a finger needs room above and below the tabs
    _tabMembers = PlacedButton(Win, "Üyeler", {TopLeft, {14, -142 - apart}, {100, 24}}, [this] { ShowApplies(false); });
    _tabApplies = PlacedButton(Win, "Başvurular", {TopLeft, {118, -142 - apart}, {110, 24}}, [this] { ShowApplies(true); });
    // Ids come back as 64 bits and are narrowed to the 32 bits of Selected. The placeholder row of
    // an empty list carries 0, which means no choice.
    _list = ZelkPickList::Create(Win, 170 + 2 * apart, 106, [this](int64_t id) { SelectId(uint32_t(id)); });
    _accept = PlacedButton(Win, "Kabul", {BottomLeft, {12, 78}, {100, 24}}, [this] { Press("kabul"); });
    _refuse = PlacedButton(Win, "Reddet", {BottomLeft, {116, 78}, {100, 24}}, [this] { Press("reddet"); });
    // Shares its place with Kabul: this one is for players without a family, the other for the
    // applications tab.
    _apply = PlacedButton(Win, "Başvur", {BottomLeft, {12, 78}, {100, 24}}, [this] { Press("başvur"); });
    _input = Field(ZelkW5Ui::BL("Kutu", Win, 12, 44, 200, 24), "aile adı", 9, Align::TopLeft);
    _create = PlacedButton(Win, "Aile kur", {BottomLeft, {218, 44}, {90, 24}}, [this] { CreateKindred(_input->Text()); });
    const bool isPhone = ZelkW5Mobil::On();
    const Vec2 size{110, isPhone ? 28.0f : 24};
    const float letters = isPhone ? 16.2f : 13, footHeight = isPhone ? 36 : 16;
    _leave = PlacedButton(Win, "Ayrıl", {BottomRight, {-12, 44}, size, letters}, [this] { Press("ayrıl"); });
    // Lies exactly over Ayrıl. ShowControls shows Dağıt to the head and Ayrıl to other members, so
    // a change to one place must be made to both.
    _discard = PlacedButton(Win, "Dağıt", {BottomRight, {-12, 44}, size, letters}, [this] { AskDiscard(); });
    // The lower edge stays at 512 whatever the height: 496 + 16, or 476 + 36 on a phone, where the
    // larger height leaves room for wrapped text.
    Line(TL("Yazi", Win, 0, 512 - footHeight, 440, footHeight), "En çok 10 kişi · kurmak: Sv 20, 2 altın, Aile Belgesi (590471)",
         11, Faint, Align::Center)
        ->SetWrap(isPhone);
}

}
