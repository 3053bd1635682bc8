/*
 * Offers an item in a small window in the middle of the screen when a step of the player leads
 * into the circle of a ShowTrigger row. Update compares the last position with the present one,
 * asks Find for a row and hands it to Show, which keeps it in Current. A right click on the icon
 * ends in Use, which sends the row's line and the item's place to the server. Current has to hold
 * a row while the window is shown, since Update reads it unasked.
 */
#include "UI/Hud/ZelkW5TriggerUi.h"

#include "Engine/Ui/PointerEvent.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkQuest.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Running.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Units/ZelkAvatar.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "UI/Hud/HudParts.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

constexpr uint16_t UseAtTrigger = 4751, NoParameter = 0xFFFF;

const UiPart triggerPart = OnInterface<ZelkW5TriggerUi>([](ZelkGameUi& ui) {
    if (const Ref<ZelkW5Windows> windows = ZelkW5Windows::Instance)
        ZelkW5TriggerUi::Build(windows->Scaled, &ui);
});

std::vector<ZelkW5TriggerUi::Row> ReadRows()
{
    std::vector<ZelkW5TriggerUi::Row> rows;
    // Looks for the file first, so that a client without it gets an empty list and no trigger.
    const auto table =
        Game::ZelkClientData::Find("erdata/Data/ShowTrigger.bin") ? Game::ZelkClientData::Table("ShowTrigger") : nullptr;
    for (int32_t line = 0; table && line < table->RowCount(); line++) {
        // The fallback of -1 keeps a row without a target or an item out of Find, and makes a
        // missing quest mean that none is needed.
        const auto cell = [&](int32_t column) { return table->GetInt(line, column, -1); };
        rows.push_back({line, cell(0), cell(1), float(cell(2)), float(cell(3)), float(cell(4)), cell(5), cell(6)});
    }
    return rows;
}

}

class ZelkW5TriggerUi::Click : public Engine::Component,
                               public Engine::Ui::ClickHandler,
                               public Engine::Ui::EnterHandler,
                               public Engine::Ui::ExitHandler {
public:
    void PointerClicked(PointerEvent& e) override
    {
        if (e.Button == Engine::Ui::PointerButton::Right)
            Instance->Use();
    }

    void PointerEntered(PointerEvent&) override
    {
        if (const auto item = Instance->Item())
            ZelkW5ItemTip::Show(Instance->_win->Parent(), Instance->_cell, item->ExcelId, {});
    }

    void PointerLeft(PointerEvent&) override { ZelkW5ItemTip::Hide(); }
};

Ref<ZelkW5TriggerUi> ZelkW5TriggerUi::Build(const Ref<Box>& scaled, const Ref<ZelkGameUi>& ui)
{
    const Ref<ZelkW5TriggerUi> trigger = Instance = scaled->Add<ZelkW5TriggerUi>();
    trigger->_ui = ui;
    trigger->_win = SolidPlate(Pinned("W5Tetik", scaled, Middle, {}, {85, 61}));
    ZelkUiKit::Ornament(trigger->_win, "rim");
    trigger->_cell = ZelkW5KitYapi::CellFrame(trigger->_win, "ZhenFaPic", 25, 1);
    trigger->_cell->SetSize({41, 42});
    trigger->_icon = Icon(Inset("Simge", trigger->_cell, 2), nullptr);
    Catch(&trigger->_icon->Box())->MyNode().Add<Click>();
    trigger->_win->SetActive(false);
    return trigger;
}

const std::vector<ZelkW5TriggerUi::Row>& ZelkW5TriggerUi::Rows()
{
    static Game::ZelkClientData::Cached<std::vector<ZelkW5TriggerUi::Row>> rows(ReadRows);
    return *rows;
}

// The rim counts as inside. With a row at (10, 10) and Dist 5, the position (13, 14) gives 9 + 16
// = 25, which is not more than 25.
bool ZelkW5TriggerUi::Inside(Vec2 position, const ZelkW5TriggerUi::Row& row)
{
    const Vec2 away = position - Vec2{row.X, row.Z};
    return away.X * away.X + away.Y * away.Y <= row.Dist * row.Dist;
}

// Weighs the first row entered and no later one, even if its item or quest is missing. A step from
// (10, 16) to (10, 14) enters a circle of radius 5 round (10, 10), as 36 is more than 25 and 16 is
// not. A step that starts inside does not count.
std::optional<ZelkW5TriggerUi::Row> ZelkW5TriggerUi::Find(const std::vector<ZelkW5TriggerUi::Row>& rows, int32_t scene, Vec2 from,
                                                          Vec2 to, const Test& hasItem, const Test& hasQuest)
{
    const auto entered = std::ranges::find_if(rows, [&](const ZelkW5TriggerUi::Row& row) {
        return row.Scene == scene && Inside(to, row) && !Inside(from, row) && row.Target >= 0 && row.Item >= 0;
    });
    return entered != rows.end() && hasItem(entered->Item) && (entered->Quest < 0 || hasQuest(entered->Quest))
               ? std::optional(*entered)
               : std::nullopt;
}

std::shared_ptr<Items::ZelkItem> ZelkW5TriggerUi::ItemById(int32_t id)
{
    if (const auto inventory = Items::ZelkInventory::Instance)
        for (const int32_t panel : {1, 23, 24, 25, 2})    // the bags, then that of quests
            for (const auto& item : inventory->InPanel(panel))
                if (item->ExcelId == id)
                    return item;
    return {};
}

bool ZelkW5TriggerUi::QuestActive(int32_t id)
{
    return Quests::ZelkQuests::Instance
           && std::ranges::count(Quests::ZelkQuests::Instance->Active(), id, &Quests::ZelkQuest::Id) > 0;
}

bool ZelkW5TriggerUi::Shown() const { return IsOn(_win); }

void ZelkW5TriggerUi::Update()
{
    const Ref<ZelkGameClient> client = _ui ? _ui->client : nullptr;
    if (!client || !client->Self || client->Phase != Net::NetPhase::InWorld) {
        // Without a last position, the first frame back in the world counts as an arrival, not as
        // a step.
        _last.reset();
        Current.reset();
        return Hide();
    }
    const Vec2 now = client->Self->Pos2();
    const std::optional<Vec2> before = std::exchange(_last, now);
    // A new scene or a first position gives no step to judge, so arriving inside a circle does not
    // open the window.
    if (std::exchange(_lastScene, client->SceneId) != client->SceneId || !before)
        return Hide();
    if (*before == now)
        return;
    // While one row is shown no other is looked for, even where circles overlap.
    if (Shown() && !Inside(now, *Current))
        Hide();
    else if (const auto row =
                 Shown() ? std::nullopt
                         : Find(Rows(), _lastScene, *before, now, [](int32_t id) { return bool(ItemById(id)); }, QuestActive))
        Show(*row);
}

void ZelkW5TriggerUi::Show(const ZelkW5TriggerUi::Row& row)
{
    constexpr int32_t sparks = 80304;
    constexpr bool asWorn = true, circle = false, repeat = true;
    Current = row;
    ShowSprite(*_icon, Items::ZelkItemDb::Icon(row.Item, asWorn));
    _win->SetActive(true);
    _win->MyNode().SetLastSibling();
    _fx = ZelkW5UiHox::Create(sparks, _cell, {24.5f, 25}, 10, 8, 1, 1, circle, repeat);
}

// Leaves Current as it is, because Use still reads it after hiding. The tip is closed here too, as
// the window may go away under the pointer.
void ZelkW5TriggerUi::Hide()
{
    if (!Shown())
        return;
    ZelkW5UiHox::Delete(_fx);
    _win->SetActive(false);
    ZelkW5ItemTip::Hide();
}

bool ZelkW5TriggerUi::Use()
{
    // The item is found only if Current holds a row, so the check below also covers the reads of
    // Current. The window goes away even when nothing can be sent.
    const auto item = Item();
    Hide();
    if (!item || !Systems::OwnLink())
        return false;
    Systems::OwnLink()->Raw(
        UseAtTrigger, uint16_t(Current->Line), NoParameter, NoParameter,
        Protocol::Game::ArchiveExtensions::Pack(item->Panel, item->X, item->Y),
        Base::Format("4751 tetik satır {0} eşya {1} ({2},{3},{4})", Current->Line, item->ExcelId, item->Panel, item->X, item->Y));
    Uses++;
    return true;
}

}
