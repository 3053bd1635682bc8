/*
 * Builds the character window around the legacy equipment window and keeps both in step. Build
 * makes the frame and all pages once and leaves the window inactive. From then on Tick follows the
 * legacy window's open state, refreshes the collection tab and the model, and copies the values
 * over while the window is open. Choosing a tab leads to ShowTab, which switches the pages and
 * asks for the data that the titles and the collection need. The legacy controls remain the source
 * of the header texts and the experience bar.
 */
#include "UI/Character/ZelkW5CharWin.h"

#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkCombatData.h"
#include "Features/Running.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Character/ZelkW5CollectionPanel.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Items/ZelkW5HebiUi.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Season/ZelkW5ProfileFrame.h"
#include "UI/Season/ZelkW5TalvorCollectionUi.h"
#include "UI/Trade/ZelkW5MarketUi.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace Skin = ZelkW5Skin;

namespace {

// Nothing here reads this constant; it exists for the call that initialises it, which ties the
// window to its place among the windows.
const UiPart characterPart = OnWindows<ZelkW5CharWin>(ZelkW5Windows::Place::Character);

}

// Reads host.Ui without a check, so Build tests it first. TitleModule is passed as a function,
// which lets the follower look for the module later, when it may have started.
ZelkW5CharWin::ZelkW5CharWin(ZelkW5Windows& host)
    : _host(&host),
      _legacy(host.Ui->Items),
      _titles(TitleModule, [this](Titles::ZelkTitles& titles) { return JoinTitles(titles); }),
      _tCards([this](size_t i) { return MakeCard(i); }, [](const TCard& card) { return card.r; })
{}

// Returns null if the legacy interface or its equipment window is not there, since the values and
// the open state come from them.
std::unique_ptr<ZelkW5CharWin> ZelkW5CharWin::Build(ZelkW5Windows& host)
{
    if (!host.Ui || !host.Ui->Items || !host.Ui->Items->Equip)
        return nullptr;

    auto self = std::make_unique<ZelkW5CharWin>(host);
    // Comes first: the collection and the titles are hung on pages that must exist by then.
    self->BuildFrame();
    // Runs guarded, so that a failure costs the collection and not the whole window. The treasures
    // below are treated the same way, and Tick tests Hebi before using it.
    Base::Guard::Run("ZelkW5CollectionPanel.Build", [&] { self->BuildCollection(); });
    self->BuildHeader();
    self->BuildModel();
    self->BuildSlots();
    Base::Guard::Run("ZelkW5HebiUi.Build", [&] { self->BuildTreasures(); });
    self->BuildShowBoxes();
    self->BuildAttributes();
    self->BuildTitleKinds();
    self->BuildTitleList();
    self->BuildTitleDetail();
    // The legacy window is hidden after the new one is complete; its controls go on being filled
    // and read.
    ZelkW5Windows::HideLegacy(&self->_legacy->Equip->MyNode());
    self->ShowTab(TabCharacter);
    self->Win->MyNode().SetActive(false);
    return self;
}

ZelkW5CharWin* ZelkW5CharWin::Current()
{
    return ZelkW5Windows::Instance ? ZelkW5Windows::Instance->Find<ZelkW5CharWin>() : nullptr;
}

void ZelkW5CharWin::OpenCharacter(const Ref<ZelkBagUi>& legacy)
{
    // The legacy call is a toggle, so it is made only while the window is closed; otherwise it
    // would close it. The new window follows at its next Tick.
    if (legacy && !legacy->EquipOpen())
        legacy->ToggleEquip();
    if (ZelkW5CharWin* const window = Current())
        window->Tabs->Select(TabCharacter);
}

// If an override is set its answer is final, even when it is null.
Titles::ZelkTitles* ZelkW5CharWin::TitleModule()
{
    if (TitlesOverride)
        return TitlesOverride();
    return Systems::Running<Titles::ZelkTitles>();
}

Ref<ZelkGameClient> ZelkW5CharWin::Client() const { return _host && _host->Ui ? _host->Ui->client : nullptr; }

void ZelkW5CharWin::ShowTab(int tab)
{
    // The attributes stand in a box of their own beside the equipment, so both have to be switched
    // for the character tab.
    _charPage->SetActive(tab == TabCharacter);
    _attrCol->SetActive(tab == TabCharacter);
    _titlePage->SetActive(tab == TabTitle);
    _collPage->SetActive(tab == TabCollection);
    if (tab == TabTitle)
        OpenTitles();
    if (tab == TabCollection)
        OpenCollection();
}

void ZelkW5CharWin::BuildCollection()
{
    Collection = ZelkW5CollectionPanel::Build(_collPage, Talvor::ZelkTalvorCollection::Get, TitleModule,
                                              ZelkW5ProfileFrame::OwnPortrait, [this] { return NameShown(); });
    // Dressing may come after building, so the panel is reached through the member at that time.
    WhenDressed([this] { Collection->Dress(); });
}

void ZelkW5CharWin::OpenCollection()
{
    if (auto* const collection = Talvor::ZelkTalvorCollection::Get())
        collection->RequestFresh();
    // Sends no second request while one is on its way or once the list is there.
    if (Titles::ZelkTitles* const titles = TitleModule(); titles && !titles->ListKnown && !titles->RequestPending)
        titles->Request().Drop();    // asked again when the page opens
    // Opening the page counts as having seen the news, so the number on the tab goes back to zero.
    if (ZelkW5TalvorCollectionUi::Instance)
        ZelkW5TalvorCollectionUi::Instance->Unseen = 0;
    if (Collection)
        Collection->Redraw();
}

void ZelkW5CharWin::SyncCollectionTab()
{
    const auto* const collection = Talvor::ZelkTalvorCollection::Get();
    // The tab needs the running module, its consent and a panel that was really built.
    const bool wanted = collection && collection->Enabled() && Collection;
    if (wanted != CollectionTabShown())
        Tabs->SetVisible(TabCollection, wanted);
    // A hidden tab has no news, so the dot falls to 0 along with it.
    const Ref<ZelkW5TalvorCollectionUi> news = wanted ? ZelkW5TalvorCollectionUi::Instance : nullptr;
    // News arriving while the player is looking at the collection is not counted.
    if (news && Win->IsOpen() && Tabs->Selected == TabCollection)
        news->Unseen = 0;
    // The dot is set only if the number differs, since this runs at each Tick.
    if (const int32_t unseen = news ? news->Unseen : 0; CollectionDot && CollectionDot->Count != unseen)
        CollectionDot->Set(unseen);
}

void ZelkW5CharWin::ShowCollection()
{
    if (CollectionTabShown())
        Tabs->Select(TabCollection);
}

/// It is built by a feature of its own.
void ZelkW5CharWin::DressLevelUp()
{
    // Tried again at each Tick until the window is dressed and the button has appeared; _lvDressed
    // then ends the search.
    if (const Ref<Node> levelUp = Dressed() && !_lvDressed ? _sub->MyNode().FindChild("levelup") : nullptr) {
        Skin::DressButton(levelUp->Find<ZelkW5Button>(), Skin::Kademe::Ikincil, Skin::Boy::S, Box::Of(*levelUp)->Width());
        _lvDressed = true;
    }
}

void ZelkW5CharWin::Tick()
{
    DressLevelUp();
    const bool open = _legacy && _legacy->EquipOpen();
    // The exchange stands first so that the state is stored on each pass. The block runs only on
    // the change from closed to open and starts with the first tab, a centred window and fresh
    // values.
    if (!std::exchange(_wasOpen, open) && open) {
        Tabs->Select(TabCharacter);
        Skin::Centre(Win);
        _values.Mark();
    }
    Win->Follow(open);
    SyncCollectionTab();
    if (Hebi)
        Hebi->Tick(open);
    const auto& mall = ZelkW5MarketUi::Instance;    // there is one figure, and who tries a dress on looks there
    // Called even when the model is not wanted, with false, so that it learns of a closed window
    // or another tab as well.
    TickModel(open && Win->IsShown() && Tabs->Selected == TabCharacter && !(mall && mall->RoomShown()));
    Engine::Rest();
    // What follows reads and fills visible controls and is skipped for a closed window.
    if (!Win->IsOpen() || !_legacy)
        return;

    ZelkW5BagWin::Beside(Win);
    TickShowBoxes();
    if (_values.Due()) {
        // Must come before Mirror, which copies the texts written here.
        _legacy->FillCharacterRows();    // experience changes nothing in the bag
        Mirror();
        FillAttributes();
    }
    // The result is not needed; the call lets the follower keep up with the module while the
    // window is open, whichever tab is shown.
    _titles.Now();
    // The tab is tested first, so a mark set while another tab is shown is still there when the
    // titles are opened.
    if (Tabs->Selected == TabTitle && _tRefresh.Due())
        PaintTitles();
}

void ZelkW5CharWin::Mirror()
{
    ZelkUiWindow& equip = *_legacy->Equip;
    // A control that the legacy window lacks gives an empty text instead of stopping the copy.
    const auto shownIn = [&](const char* control) { return equip.Text(control) ? equip.Text(control)->ShownText() : ""; };
    // Label i belongs to name i, so both arrays must keep the same order.
    for (size_t i = 0; i < _header.size(); i++)
        _header[i]->SetText(shownIn(HeaderNames[i]));
    if (const Ref<ZelkUiBar> progress = equip.Bar("progress"))
        _exp->Set(progress->value);
    _exp->SetText(shownIn("exppercent"));

    for (const auto& [slot, cell, silhouette] : _slots) {
        const ItemPtr item = cell->Item();
        // The quality is derived from the colour of the item's name. An empty cell has none, and
        // its silhouette is switched on in its place.
        slot->ItemState(!item, item ? ZelkW5Slot::QualityOf(item->NameColor()) : std::nullopt, false, false);
        silhouette->SetEnabled(!item);
    }
}

std::string ZelkW5CharWin::ExpTip() const
{
    const std::string caption = ZelkUiText::T("W5.TIP.EXP");
    const Ref<Game::ZelkCombat> combat = Client() ? Client()->combat : nullptr;
    if (!combat || !combat->ExpKnown)
        return caption;
    // Both figures count from the start of the present level. If it begins at 1000 and the next at
    // 3000, 1500 points give "500/2000".
    const int64_t from = Game::ZelkCombatData::ExpToReach(combat->Level),
                  to = Game::ZelkCombatData::ExpToReach(combat->Level + 1);
    // If the table has no proper range, as with a negative start or an end not above it, the bare
    // caption is returned.
    return from >= 0 && from < to ? caption + Base::Format(" {0}/{1}", combat->Exp - from, to - from) : caption;
}

// Null while the window is closed, so that it offers no area to hit.
Ref<Box> ZelkW5CharWin::HitRect() const { return Win && Win->IsOpen() ? Win->Rect() : nullptr; }
bool ZelkW5CharWin::CollectionTabShown() const { return Tabs && Tabs->IsVisible(TabCollection); }
bool ZelkW5CharWin::AttributesShown() const { return _attrCol && _attrCol->MyNode().ActiveSelf(); }
std::string ZelkW5CharWin::ExpShown() const { return Read(_exp->label); }
std::string ZelkW5CharWin::Read(const Ref<Label>& label) { return label ? label->Text() : ""; }
// These four read what the player can see, not merely what the label holds.
std::string ZelkW5CharWin::TitleEmptyText() const { return ZelkW5Pieces::ReadIfShown(_tEmpty); }
std::string ZelkW5CharWin::TitleDetailNone() const { return ZelkW5Pieces::ReadIfShown(_tDNone); }
std::string ZelkW5CharWin::TitleDetailName() const { return ZelkW5Pieces::ReadIfShown(_tDName); }
std::string ZelkW5CharWin::TitleDetailBody() const { return ZelkW5Pieces::ReadIfShown(_tDBody); }

}
