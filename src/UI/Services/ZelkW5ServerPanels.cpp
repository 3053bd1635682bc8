/*
 * Opens windows and starts the guides to things in the bag when the game's modules ask for it. The
 * constructor ties the requests to handlers, and Tick renews those ties before it moves the guides
 * on. A guide runs over several frames: Start reopens the bag and sets _pending, Try takes the
 * target item, sees to the tab and shows the balloon, and WatchBalloon ends it once the item, the
 * bag or the tab no longer fits. The counters and LastGuide record what was done.
 */
#include "UI/Services/ZelkW5ServerPanels.h"

#include "Base/EnumName.h"
#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Running.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Modules/ZelkScriptPanels.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Forge/ZelkJiLianUi.h"
#include "UI/Forge/ZelkW5CimeliaUi.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Settings/ZelkW5ViewModeUi.h"
#include "UI/W5Kit/ZelkW5GuideUser.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Base::Format;
using Game::ZelkRide;
using Game::ZelkScriptPanels;
using Items::ZelkInventory;
using Panels = ZelkW5ServerPanels;
using Guide = Panels::Guide;

namespace {

const UiPart serverPanelsPart = OnWindows<Panels>(ZelkW5Windows::Place::ServerPanels);

// One row for each bag guide. EndsWithTab takes the balloon away when the player changes the tab,
// and EndsAllGuides also ends the inventory's own guides with it. Try uses the row it looks up
// without a null test, so a guide that can reach it must have one here.
constexpr struct BagGuide {
    Guide Kind;
    ZelkW5GuideUser Balloon;
    uint32_t Text;
    bool EndsWithTab, EndsAllGuides;
} BagGuides[] = {
    {Guide::Horse, {Panels::DataHorse}, ZelkRide::HorseGuideTextId, false, false},
    {Guide::BagExtend, {Panels::DataBagExtend}, ZelkInventory::BagExtendGuideTextId, false, false},
    {Guide::SkillBook, {Panels::DataSkillBook}, ZelkInventory::SkillBookGuideTextId, true, true},
    {Guide::FaBaoWakeUp, {Panels::DataFaBaoWakeUp}, ZelkInventory::FaBaoWakeUpGuideTextId, true, true},
    {Guide::FaBaoUpdate, {Panels::DataFaBaoUpdate}, ZelkInventory::FaBaoUpdateGuideTextId, false, true},
};

const BagGuide* FindGuide(const std::function<bool(const BagGuide&)>& fits)
{
    // The pointer leads into the static table, so callers may keep it. Null means that no row
    // fits.
    const auto* guide = std::find_if(std::begin(BagGuides), std::end(BagGuides), fits);
    return guide == std::end(BagGuides) ? nullptr : guide;
}

const BagGuide* ShownGuide()
{
    // Whether a guide is showing is asked of the balloons themselves; no field here has to be kept
    // in step with them.
    return FindGuide([](const BagGuide& guide) { return guide.Balloon.Shown(); });
}
bool IsTreasure(Guide guide) { return guide == Guide::FaBaoWakeUp || guide == Guide::FaBaoUpdate; }

}

// The four followers get functions that look their module up, so one that starts later is found by
// Now() in Tick. The bag clicks need no module and are tied at once.
ZelkW5ServerPanels::ZelkW5ServerPanels(ZelkW5Windows& host)
    : _host(host),
      _inventory([] { return ZelkInventory::Instance.Get(); },
                 [this](ZelkInventory& bag) {
                     return AllOf(bag.BagOpenRequested.Subscribe(std::bind_front(&Panels::OnBagOpen, this)),
                                  bag.BagExtendGuideStarted.Subscribe(std::bind_front(&Panels::OnBagExtend, this)),
                                  bag.SkillBookGuideStarted.Subscribe(std::bind_front(&Panels::OnSkillBook, this)),
                                  bag.FaBaoGuideStarted.Subscribe(std::bind_front(&Panels::OnFaBao, this)));
                 }),
      _forge(Systems::Running<Ztl::ZelkZtl>,
             [this](Ztl::ZelkZtl& forge) { return forge.WindowRequested.Subscribe(std::bind_front(&Panels::OnZtl, this)); }),
      _ride([] { return ZelkRide::Instance.Get(); },
            [this](ZelkRide& ride) { return ride.HorseGuideStarted.Subscribe(std::bind_front(&Panels::OnHorse, this)); }),
      _panels(Systems::Running<ZelkScriptPanels>,
              [this](ZelkScriptPanels& panels) {
                  return AllOf(panels.TaskListRequested.Subscribe(std::bind_front(&Panels::OnTaskList, this)),
                               panels.CharacterRequested.Subscribe([this] { OnCharacter(); }),
                               panels.ViewModeRequested.Subscribe([this] { OnViewMode(); }),
                               panels.JiLianPageRequested.Subscribe(std::bind_front(&Panels::OnJiLianPage, this)),
                               panels.HousecarlListRequested.Subscribe([this] { OnHousecarlList(); }));
              }),
      _bagClicks(ZelkItemCell::BagClicked.Subscribe([this](const auto&) { OnBagItemClick(); }))
{}

void ZelkW5ServerPanels::Tick()
{
    _inventory.Now();
    _forge.Now();
    _ride.Now();
    _panels.Now();
    // Waits for a frame after _reopenFrame: a Start in frame 100 sets 101, so Try runs in 102 at
    // the earliest. The exchange clears _pending before Try runs, so a guide that finds no place
    // is not tried again.
    if (_pending != Guide::None && Engine::Time::Frame() > _reopenFrame)
        Try(std::exchange(_pending, Guide::None));
    // Comes after the pending guide has been handled, so a guide set here is not tried before the
    // next frame.
    WatchBag();
    WatchBalloon();
    Engine::Rest();
}

Ref<ZelkBagUi> ZelkW5ServerPanels::Bag() const { return _host.Ui ? _host.Ui->Items : nullptr; }
bool ZelkW5ServerPanels::BagOpen() const { return Bag() && Bag()->BagOpen(); }

// ---- Windows

void ZelkW5ServerPanels::OnTaskList(uint32_t task)
{
    const Ref<ZelkQuestUi> log = _host.Ui ? _host.Ui->Quests : nullptr;
    if (!log)
        return;
    // Toggle would close a log that is already open, so that one only has its list switched.
    log->Open() ? log->ShowAvailable(false) : log->Toggle();
    const auto& quests = Quests::ZelkQuests::Instance;
    // Both 0 and UINT32_MAX stand for no particular quest. Then, or when the quest is unknown or
    // complete, the log opens without a selection from here.
    if (const auto quest = quests && task != 0 && task != UINT32_MAX ? quests->Find(int32_t(task)) : nullptr;
        quest && !quest->Complete) {
        log->Redraw();    // an opening moves the selection to the quest that changed last: let it, before ours is made
        log->Select(quest->Id);
    }
    QuestOpens++;
}

void ZelkW5ServerPanels::OnCharacter()
{
    if (!Bag())
        return;
    // Only a closed panel is toggled, as the same call would shut an open one. The request is
    // counted either way.
    if (!Bag()->EquipOpen())
        Bag()->ToggleEquip();
    CharacterOpens++;
}

void ZelkW5ServerPanels::OnViewMode()
{
    if (!ZelkW5ViewModeUi::Instance)
        return;
    if (!ZelkW5ViewModeUi::Instance->Shown())
        ZelkW5ViewModeUi::Instance->Show();
    ViewModeOpens++;
}

void ZelkW5ServerPanels::OnJiLianPage(uint32_t panel)
{
    const Ref<ZelkJiLianUi> legacy = _host.Ui ? _host.Ui->JiLian : nullptr;
    // This window goes first when it exists, and the older one is hidden so that the two do not
    // show together.
    if (const auto& window = ZelkW5CimeliaUi::Instance) {
        if (legacy && legacy->Win)
            legacy->Win->SetActive(false);
        // Adds what OpenPage returns, so the counter does not rise when that is 0. Any panel but
        // HousecarlCompose leads to the Wake page.
        JiLianOpens += window->OpenPage(panel == ZelkScriptPanels::HousecarlCompose ? ZelkW5CimeliaUi::Page::Compose
                                                                                    : ZelkW5CimeliaUi::Page::Wake);
        return;
    }
    // Only a flag known to be false refuses. Without a module, or with the flag not yet known, the
    // page still opens.
    if (const auto* module = Systems::Running<JiLian::ZelkJiLian>(); module && module->WakeFlag() == false)
        return ZelkNotice::Tell(ZelkNotice::Kind::Warning, "jilian", ZelkScriptPanels::NoWakeFlagText, "P1-9");
    if (!legacy)
        return;
    // If the window is open already, the bag is opened beside it instead.
    if (!legacy->Open())
        legacy->Toggle();
    else if (Bag())
        Bag()->OpenBag();
    JiLianOpens++;
}

// The request is only written to the log; no window opens and no counter changes.
void ZelkW5ServerPanels::OnHousecarlList() { Base::Log::Info("[W5-PANEL] 13523 {28} 侍卫 liste penceresi: portta pencere yok"); }

void ZelkW5ServerPanels::OnBagOpen(bool second)
{
    if (!Bag())
        return;
    Bag()->OpenBag();
    // The tab is left with the window as a wish and not selected here. A bag without this window
    // still opens and is counted.
    if (auto* window = _host.Find<ZelkW5BagWin>())
        window->PendingTab = second ? 1 : 0;
    BagOpens++;
}

void ZelkW5ServerPanels::OnZtl(int32_t page)
{
    // Counts the request itself, so it rises even when neither window is there to take it.
    ZtlOpens++;
    if (ZelkW5ZtlUi::Instance) {
        ZelkW5ZtlUi::Instance->ServerTab(page);
    } else if (_host.Ui && _host.Ui->Ztl) {
        _host.Ui->Ztl->OpenAt(page);
    }
}

// ---- Guides to things in the bag

bool ZelkW5ServerPanels::BagGuideData(int32_t data)
{
    // The pointer becomes a bool: true when some row's balloon carries this number.
    return FindGuide([data](const BagGuide& guide) { return guide.Balloon.Data == data; });
}

void ZelkW5ServerPanels::OnSkillBook(uint32_t)
{
    SkillBookGuides++;
    Start(Guide::SkillBook);
}

void ZelkW5ServerPanels::OnFaBao(int32_t kind, uint32_t value)
{
    FaBaoGuides++;
    // Only these two kinds point at something in the bag. Any other is counted and noted in
    // LastGuide, and no balloon is started here.
    if (kind == ZelkInventory::FaBaoWakeUp || kind == ZelkInventory::FaBaoUpdate)
        Start(kind == ZelkInventory::FaBaoUpdate ? Guide::FaBaoUpdate : Guide::FaBaoWakeUp);
    else
        LastGuide = Format("FaBaoAddress {0}: karakter penceresi balonu (ZelkW5FaBaoGuide)", value);
}

void ZelkW5ServerPanels::Start(Guide guide)
{
    if (!Bag())
        return;
    Bag()->HideBag();    // it is drawn afresh
    Bag()->OpenBag();
    // There is room for one guide, so a new one replaces another that is still waiting.
    _pending = guide;
    _reopenFrame = Engine::Time::Frame() + 1;
}

/// Of the two treasure guides, the bag says which it is.
Items::ItemPtr ZelkW5ServerPanels::TakeTarget(Guide& guide)
{
    const auto& bag = ZelkInventory::Instance;
    // The horse guide gets its target from the ride, so it is served before the inventory is
    // tested and works without one.
    if (guide == Guide::Horse)
        return ZelkRide::Instance ? ZelkRide::Instance->TakeHorseGuideTarget() : nullptr;
    if (!bag)
        return nullptr;
    if (!IsTreasure(guide))
        return guide == Guide::BagExtend ? bag->TakeBagExtendGuideTarget() : bag->TakeSkillBookGuideTarget();
    // Any kind but FaBaoUpdate is taken as FaBaoWakeUp, even when no item comes back. The caller's
    // guide may therefore change here, and has to be read after this call.
    int32_t kind = 0;
    const Items::ItemPtr item = bag->TakeFaBaoBagTarget(Engine::Time::Unscaled(), kind);
    guide = kind == ZelkInventory::FaBaoUpdate ? Guide::FaBaoUpdate : Guide::FaBaoWakeUp;
    return item;
}

/// The guide's own, where the bag has no tabs.
int32_t ZelkW5ServerPanels::BagTab() const
{
    const auto* window = _host.Find<ZelkW5BagWin>();
    // Without tabs this equals _tab, so the comparisons in Try and WatchBalloon find no
    // difference.
    return window && window->Tabs ? window->Tabs->Selected : _tab;
}

void ZelkW5ServerPanels::Try(Guide guide)
{
    auto* const window = _host.Find<ZelkW5BagWin>();
    // Leaves before TakeTarget, so the target is not used up when there is no open bag to show it
    // in.
    if (!BagOpen() || !window)
        return;
    const Items::ItemPtr item = TakeTarget(guide);
    // Holds guide by reference, so LastGuide names the guide as TakeTarget left it.
    const auto outcome = [&](const std::string& what) { LastGuide = Format("{0}: {1}", Base::EnumName(guide), what); };
    if (!item)
        return outcome("eşya yok (sessiz)");
    // Has to be set before BagTab() is asked, which falls back on it.
    _tab = item->Panel == Items::ZelkPanels::Special ? 1 : 0;
    // The treasure guides do not change the tab for the player; they end instead. The inventory is
    // there, since their item has just come from it.
    if (BagTab() != _tab && IsTreasure(guide)) {
        ZelkInventory::Instance->EndBagGuides();
        return outcome("eşya öbür sekmede (sekme değişmez, sessiz)");
    }
    // A difference can only come from real tabs, so Tabs is not null here. The tab is changed
    // before the cell is looked up.
    if (BagTab() != _tab)
        window->Tabs->Select(_tab);

    const Ref<ZelkItemCell> cell = Bag()->FindCell(item->Panel, item->X, item->Y);
    const Ref<Box> slot = window->SlotOf(cell);
    const std::string place = Format("({0},{1},{2})", item->Panel, item->X, item->Y);
    const BagGuide& shown = *FindGuide([guide](const BagGuide& each) { return each.Kind == guide; });
    // Fails when the balloon cannot be shown at the slot. _cell and _erid are then left as they
    // were.
    if (!shown.Balloon.Show(slot, shown.Text,
                            {.hint = ZelkW5GuideBalloon::Hint::RightClick,
                             .pulse = true,
                             .fx = ZelkW5GuideBalloon::TipFx::Fitted(ZelkW5GuideUser::SquareFx, slot, 0, 11, 8)}))
        return outcome("hücre " + place + " W5 çantada yok");
    // Remembered only once the balloon is up. WatchBalloon needs both: the cell to look into and
    // the erid to notice that another item has taken the place.
    _cell = cell;
    _erid = item->Erid;
    outcome(Format("{0} {1}", place, shown.Text));
}

/// The treasure guides wait for the player to open the bag.
void ZelkW5ServerPanels::WatchBag()
{
    // After this line _bagWasOpen holds the present state and wasOpen that of the last tick. It is
    // updated before the early return, or an opening could be missed or seen twice.
    const bool wasOpen = std::exchange(_bagWasOpen, BagOpen());
    if (!_bagWasOpen || !ZelkInventory::Instance || _pending != Guide::None)
        return;
    Items::ZelkFaBaoGuide& treasure = ZelkInventory::Instance->FaBao;
    // Only the tick in which the bag goes from shut to open can start a guide. If both stand at
    // step 1, the update goes first.
    if (!wasOpen && (treasure.UpdateStep == 1 || treasure.WakeUpStep == 1)) {
        _pending = treasure.UpdateStep == 1 ? Guide::FaBaoUpdate : Guide::FaBaoWakeUp;
        _reopenFrame = Engine::Time::Frame();
    } else {
        // While the bag stays open, or opens with neither guide at step 1, the treasure guide is
        // told the time instead.
        treasure.BagDrawn(Engine::Time::Unscaled());
    }
}

void ZelkW5ServerPanels::WatchBalloon()
{
    // Without a remembered cell there is nothing to watch, and the balloons are not asked.
    const BagGuide* const guide = _cell ? ShownGuide() : nullptr;
    // Item() is tested before its erid is read, as the cell may have been emptied. A change of tab
    // counts only for guides that end with their tab.
    if (guide && (!_cell->Item() || _cell->Item()->Erid != _erid || !BagOpen() || (guide->EndsWithTab && BagTab() != _tab)))
        EndBalloon();
}

void ZelkW5ServerPanels::EndBalloon()
{
    const BagGuide* const guide = ShownGuide();
    // With no balloon up nothing happens, so the inventory's guides are not ended by a call that
    // had nothing to hide.
    if (!guide)
        return;
    guide->Balloon.Hide();
    _cell = {};
    // The horse and bag extension guides have this off, so hiding their balloon leaves the
    // inventory's guides running.
    if (guide->EndsAllGuides && ZelkInventory::Instance)
        ZelkInventory::Instance->EndBagGuides();
}

}
