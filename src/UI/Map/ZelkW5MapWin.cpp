/*
 * Ties the window to the legacy map and switches between its pages. Create hooks callbacks into
 * Legacy, and Dispose takes them out again. Tick compares the legacy map's open state with that of
 * the last frame, runs the opening or closing steps on a change, and refreshes the page while the
 * map is open. PowerOpen and WorldOpen decide what is seen: the region's pieces show when both are
 * false, so each flag must be set before ShowRegion is worked out.
 */
#include "UI/Map/ZelkW5MapWin.h"

#include "Engine/Core/Rest.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Features/Social/ZelkFriends.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Map/ZelkW5MapLive.h"
#include "UI/Map/ZelkW5MapNpcs.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

const UiPart mapPart = OnWindows<ZelkW5MapWin>(ZelkW5Windows::Place::Map);

}

std::unique_ptr<ZelkW5MapWin> ZelkW5MapWin::Build(ZelkW5Windows& host)
{
    auto map = host.Ui ? Create(host.Scaled, host.Ui->WorldMap) : nullptr;
    if (map)
        map->Live->Client = host.Ui->client;
    return map;
}

std::unique_ptr<ZelkW5MapWin> ZelkW5MapWin::Create(const Ref<Box>& parent, const Ref<ZelkWorldMapUi>& legacy)
{
    if (!parent || !legacy || !legacy->Win || !legacy->MapRect)
        return nullptr;
    auto made = std::make_unique<ZelkW5MapWin>();
    ZelkW5MapWin* const map = made.get();
    // BuildWindow and its builders read Legacy, so it must be set first.
    map->Legacy = legacy;
    map->BuildWindow(parent);

    // These callbacks hold a plain pointer to the window, which is why Dispose empties them.
    // PowerPage is tested at each call because it is set from outside, after this runs.
    legacy->ClickBlocked = [map](const Ref<Node>& under) {
        return under->IsBelow(map->WorldPage->MyNode()) || (map->PowerPage && under->IsBelow(map->PowerPage->MyNode()));
    };
    legacy->SkinRect = [map] { return map->Win && map->Win->IsOpen() ? map->Rect() : nullptr; };
    legacy->ShownSceneChanged.Subscribe<&ZelkW5MapWin::OnShownSceneChanged>(map);
    ZelkW5Windows::HideLegacy(&legacy->Win->MyNode());
    map->WhenDressed([map] { map->Dress(); });
    return made;
}

// Once _disposed is set the getter yields null, so the follower finds no module to subscribe to
// again.
ZelkW5MapWin::ZelkW5MapWin()
    : _friends([this] { return _disposed ? nullptr : Systems::Running<Social::ZelkFriends>(); },
               [this](Social::ZelkFriends& friends) {
                   return friends.EnemyPosShown.Subscribe(
                       [this](const std::string& name, int32_t scene, int32_t x, int32_t z) { ShowEnemyPos(name, scene, x, z); });
               })
{}

/// Its controls call it, so they must not outlast it.
ZelkW5MapWin::~ZelkW5MapWin()
{
    Dispose();
    if (Win)
        Win->MyNode().SetActive(false);
}

void ZelkW5MapWin::Dispose()
{
    _disposed = true;
    _friends.Leave();
    LeaveAll();
    if (Live)
        Live->Dispose();
    if (!Legacy)
        return;
    Legacy->SkinRect = {};
    Legacy->ClickBlocked = {};
    Legacy->TipRoot = nullptr;
    Legacy->ExtraHitPanels.clear();
}

Ref<Box> ZelkW5MapWin::Rect() const { return Win ? Win->Rect() : nullptr; }
Markup ZelkW5MapWin::Tx(uint32_t textId) { return ZelkW5Wording::Text(textId); }

// ---- a frame

void ZelkW5MapWin::Tick()
{
    // Runs before the early returns, so enemy positions are heard while the map is closed too;
    // ShowEnemyPos then opens it.
    _friends.Now();
    if (!Legacy || !Win)
        return;

    // _wasOpen is updated before the handlers run, so each opening or closing is handled once.
    const bool isOpen = Legacy->Open(), wasOpen = std::exchange(_wasOpen, isOpen);
    Win->Follow(isOpen);
    if (isOpen && !wasOpen)
        OnOpened();
    if (!isOpen && wasOpen) {
        ClosePages();
        Closed.Raise();
    }
    if (!isOpen)
        return Engine::Rest();

    // FillList stores the scene it listed, so this catches a change that came without the event.
    // In one's own scene the finder goes back to the first kind, elsewhere it keeps the chosen
    // one.
    if (ListScene != Legacy->ShownScene())
        SelectListKind(Legacy->OwnScene() ? 0 : ListKind);
    if (!WorldOpen && !PowerOpen)
        RefreshRegion();
    RefreshTitle();
}

void ZelkW5MapWin::OnOpened()
{
    ClosePages();
    ZelkW5Skin::Centre(Win);
    SelectListKind(0);
    Win->BringToFront();
    Npcs->OnMapOpened();
}

void ZelkW5MapWin::RefreshRegion()
{
    Live->Refresh(Legacy->ShownScene(), Legacy->PlayerScene(), Legacy->MapCoverage, Legacy->PlayerMarker->Position());
    Npcs->Refresh(Legacy->ShownScene(), Legacy->MapCoverage);
    // Until Dress has run the switch parts are empty, so the loop is skipped.
    for (size_t i = 0; i < _switches.size() && Dressed(); i++)
        ZelkW5Skin::SetSwitch(_switches[i].parts, Npcs->FilterMarks[i]->Enabled());
    PlaceLine->SetText(Legacy->PlaceText);
    CursorLine->SetText(Legacy->CursorText);
}

void ZelkW5MapWin::RefreshTitle()
{
    constexpr float afterTitle = 38;
    Title->SetText(PowerOpen ? ZelkUiText::T("W5.WIN.MAP_POWER") : Legacy->TitleText());
    if (!_badge || _badgeTitle == Title->Text())
        return;
    _badgeTitle = Title->Text();
    // Moved when the title changes, not in each frame: a title 120 wide puts the badge at x 38 +
    // 120 = 158, an empty one at 38.
    _badge->SetPosition({afterTitle + (_badgeTitle->empty() ? 0 : Title->PreferredWidth()), _badge->Position().Y});
}

// ---- pages

void ZelkW5MapWin::SelectTab(Tab tab) const { Tabs->Select(tab, /*notify*/ false); }

void ZelkW5MapWin::BringForward(const Ref<Box>& page) const
{
    page->MyNode().SetLastSibling();
    _tipRoot->MyNode().SetLastSibling();
}

void ZelkW5MapWin::OnTab(int32_t tab)
{
    ClosePages();
    if (tab == TabPower)
        ShowPower(true);
    else if (tab == TabWorld)
        ShowWorld(true);
    else
        Legacy->ShowScene(-1);
}

/// Back to the region.
void ZelkW5MapWin::ClosePages()
{
    // While PowerOpen is still set, this leaves the region hidden. ShowPower then clears the flag
    // and calls ShowWorld again, which brings the region back.
    ShowWorld(false);
    ShowPower(false);
}

void ZelkW5MapWin::ShowRegion(bool on)
{
    for (const Ref<Box>& piece : {Legacy->MapRect, _mapWell, ListPanel, SidePanel})
        piece->SetActive(on);
    Npcs->ShowFilters(on);
    // What the tip belongs to may just have vanished from under the pointer.
    if (!on && Tip)
        Tip->Hide();
}

void ZelkW5MapWin::ShowWorld(bool on)
{
    WorldPage->SetActive(WorldOpen = on);
    ShowRegion(!on && !PowerOpen);
    if (!on)
        return;
    BringForward(WorldPage);
    SelectTab(TabWorld);
}

bool ZelkW5MapWin::OpenPower()
{
    const Ref<ZelkW5Windows> host = ZelkW5Windows::Instance;
    ZelkW5MapWin* map = host && host->Ui && host->Ui->WorldMap ? host->Find<ZelkW5MapWin>() : nullptr;
    if (!map)
        return false;
    if (!host->Ui->WorldMap->Open())
        host->Ui->WorldMap->Toggle();
    // Toggle may not have opened the map, so its state is read again before the page is shown.
    if (!host->Ui->WorldMap->Open())
        return false;
    map->ShowPower(true);
    return true;
}

void ZelkW5MapWin::ShowPower(bool on)
{
    // Without a siege page the request goes to the legacy power map, and this window stays on the
    // region tab.
    if (!PowerPage) {
        if (on)
            Legacy->OpenPowerMap();
        PowerOpen = false;
        return SelectTab(TabRegion);
    }
    if (on && Legacy->Open() && !_wasOpen)    // opening would close the page again
        Tick();
    // Set before ShowWorld, because ShowRegion is worked out from PowerOpen.
    const bool wasOpen = std::exchange(PowerOpen, on);
    PowerPage->SetActive(on);
    ShowWorld(WorldOpen && !on);
    SelectTab(on ? TabPower : WorldOpen ? TabWorld : TabRegion);
    if (on) {
        PowerPage->SetScale(PowerScale);
        // Centred by its scaled size: on a desktop a page 800 wide becomes 960 and starts at x
        // 160.
        ZelkW5Ui::PlaceTL(PowerPage, (W - PowerPage->Width() * PowerScale) / 2,
                          (BodyH - PowerPage->Height() * PowerScale) / 2 + Top);
        BringForward(PowerPage);
    }
    // ClosePages comes through here even when the page is shut, and then no event is raised.
    if (on || wasOpen)
        PowerChanged.Raise(on);
}

void ZelkW5MapWin::ShowEnemyPos(const std::string& name, int32_t scene, int32_t x, int32_t z)
{
    EnemyEvents++;
    if (_disposed || !Legacy || !Win)
        return;
    const int32_t fills = ListFills;
    // With the map already open, Tick won't run OnOpened, so its steps for the filters and the
    // finder are done here. Otherwise Tick is called at once, so that OnOpened doesn't come a
    // frame later and undo what follows.
    if (Legacy->Open()) {
        Npcs->OnMapOpened();
        ListKind = 0;
        PaintKinds();
    } else {
        Legacy->Toggle();
        Tick();
    }
    ClosePages();
    Legacy->ShowScene(scene);
    // Opening the map or changing the scene may have filled the list already; the count shows
    // whether it still has to be done.
    if (ListFills == fills)
        FillList();
    Live->SetEnemy(name, scene, x, z);
}

}
