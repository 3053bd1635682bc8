/*
 * Tells the player who has killed them. Each death adds a finished line of text to _records and
 * shows a pulsing icon; a click on the icon copies the records into _shown, newest first, and
 * opens the list on that copy. Closing the list forgets both. Update connects to the sources of
 * these events and moves the icon, so nothing is recorded before it has run.
 */
#include "UI/Social/ZelkW5KilledTipsUi.h"

#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Modules/Requests.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudSigns.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5List.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;

namespace {

const UiPart killedTipsPart = OnOwnRoot<ZelkW5KilledTipsUi>("W5Oldurulme");

// Put before the record and the tip as a code of the game's texts. Strings that carry it must pass
// through ZelkTexts::Format before they are shown.
constexpr const char* Red = "&2255000000";

}

// Each follower gets a way to find its source and a way to subscribe to it. The handlers use _icon
// and _w unchecked, so Build must have run before the followers are first asked, which Update
// does.
ZelkW5KilledTipsUi::ZelkW5KilledTipsUi()
    : _pk([] { return Game::ZelkPk::Instance.Get(); },
          [this](Game::ZelkPk& pk) { return pk.KilledBy.Subscribe([this](const std::string& killer) { Killed(killer); }); }),
      _systems(&Systems::ZelkSystems::Modules, [this](Systems::ZelkSystemSet& systems) {
          // Leaving the world hides only the icon. The records stay, so entering again can bring
          // it back if there are deaths the player has not looked at.
          return AllOf(systems.Link.LeftWorld.Subscribe([this] { _icon->SetActive(false); }),
                       systems.Link.EnteredWorld.Subscribe([this] { _icon->SetActive(!_records.empty() && !ListOpen()); }),
                       systems.Link.OtherCharacter.Subscribe([this] {    // who has other enemies
                           HideIcon();
                           Close();
                       }));
      })
{}

void ZelkW5KilledTipsUi::Build()
{
    BuildIcon();
    BuildList();
    // The tip is made when it is asked for, so it names the latest killer and not the one known
    // when this was built.
    ZelkW5TipOn::AddRich(_picture, ZelkW5Tooltip::Of(Scaled), [this] { return Game::ZelkTexts::Format(Tip()); });
    ZelkW5Esc::Register(this, ZelkW5Esc::Window, [this] { return ListOpen(); }, [this] { return Close(), true; });
    KeepDressed();
}

void ZelkW5KilledTipsUi::BuildIcon()
{
    _icon = BR("SpecialTipIcon", Scaled, IconFromRight, IconFromBottom, 50, 50);
    _pulse = Img(Stretch("Parilti", _icon), Th().gold);
    Img(Stretch("Cizgi", _icon, 4, 4, 4, 4), Th().line);
    _picture = Stretch("picture", _icon, 5, 5, 5, 5);
    Img(_picture, Items::ZelkItemDb::IconById(IconId))->SetKeepsAspect(true);
    MakeClickable(_picture, [this] { ClickIcon(); });
    _icon->SetActive(false);
}

void ZelkW5KilledTipsUi::BuildList()
{
    using namespace ZelkW5KitYapi;
    const Ref<ZelkUiWindow> window = Window(Scaled, "KilledTip", {ListW, ListH}, {0.5f, 0.5f}, {0.5f, 0.5f});
    _w = &window->Rect();
    ZelkW5KitYapi::Header(window, ZelkUiText::T("W5.KILLTIP.TITLE"), "BN_Close")->Clicked.Add([this] { Close(); });
    const float top = HeaderH() + Pad;
    _list = ZelkW5List::Create(TL("List_Killed", _w, Pad, top, ListW - 2 * Pad, ListH - top - Pad), 40);
    // Reads _shown by position, and at() throws outside it. The list's count must therefore match
    // the size of _shown, which OpenList and Close see to.
    _list->Bind = [this](ZelkW5List::Row& row, int i) {
        row.text->SetWrap(true);
        row.text->SetText(Game::ZelkTexts::Format(_shown.at(size_t(i))));
    };
    _w->SetActive(false);
}

// The followers are asked before the early return, because a death or a change of character must
// also be noticed while the icon is hidden. The alpha of the pulse runs from 0 to 0.7, about once
// in 1.6 seconds.
void ZelkW5KilledTipsUi::Update()
{
    _pk.Now();
    _systems.Now();
    if (!IconShown())
        return Engine::Rest();
    _pulse->SetAlpha(float(0.35f + 0.35f * std::sin(4 * Engine::Time::Unscaled())));
    PlaceIcon();
}

// Done each frame while the icon is visible, always starting from the same fixed distances, as the
// things it has to keep away from can come and go.
void ZelkW5KilledTipsUi::PlaceIcon()
{
    constexpr float fromBottomOnPhones = 188;
    HudPlaces::LiftAboveMenu(_icon, ZelkW5Mobil::On() ? fromBottomOnPhones : IconFromBottom);
    ZelkMobileHud::KeepClear(_icon, IconFromRight);
    HudSigns::StandApart(_icon);
}

// The time is written into the record at once, so the list later shows when the death happened and
// not when it was opened. Month and day have no leading zeros, hours and minutes do.
void ZelkW5KilledTipsUi::Killed(const std::string& killer)
{
    _name = killer;
    const Base::DateTime now = ClockHook ? ClockHook() : Base::DateTime::Now();
    Systems::Remember(_records, Red + ZelkNotice::Text(RecordText, {killer}) + Base::Format("{0:yyyy-M-d HH:mm}", now),
                      MaxRecords);
    _icon->SetActive(true);
    ZelkW5Front::Raise(&MyNode(), Ui);
}

void ZelkW5KilledTipsUi::ClickIcon()
{
    OpenList();
    HideIcon();
}

void ZelkW5KilledTipsUi::HideIcon()
{
    _icon->SetActive(false);
    _name.clear();
}

// The records stand oldest first, so A, B, C is shown as C, B, A. _shown must be filled before
// SetCount, since the rows take their text from it.
void ZelkW5KilledTipsUi::OpenList()
{
    _shown.assign(_records.rbegin(), _records.rend());
    _list->SetCount(int(_shown.size()));
    _w->SetPosition({});
    _w->SetActive(true);
    ZelkW5Front::ToTop(&_w->MyNode());
}

// Clears the records as well as the shown copy, so opening again without a new death gives an
// empty list.
void ZelkW5KilledTipsUi::Close()
{
    _w->SetActive(false);
    _shown.clear();
    _records.clear();
    _list->SetCount(0);
}

// These two may be asked before Build: without a box the answer is no.
bool ZelkW5KilledTipsUi::IconShown() const { return _icon && _icon->MyNode().ActiveSelf(); }
bool ZelkW5KilledTipsUi::ListOpen() const { return _w && _w->MyNode().ActiveSelf(); }
std::string ZelkW5KilledTipsUi::Tip() const { return Red + ZelkNotice::Text(TipText, {_name}); }

std::vector<Ref<Box>> ZelkW5KilledTipsUi::HitPanels() const
{
    std::vector<Ref<Box>> panels;
    if (IconShown())
        panels.push_back(_icon);
    if (ListOpen())
        panels.push_back(_w);
    return panels;
}

void ZelkW5KilledTipsUi::TipTest(bool on)
{
    if (on)
        ZelkW5Tooltip::Of(Scaled)->Show(_picture, Game::ZelkTexts::Format(Tip()));
    else
        ZelkW5Tooltip::Of(Scaled)->Hide();
}

}
