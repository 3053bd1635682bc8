/*
 * Takes one character through what a player does with items, and checks client and server against
 * each other on the way. Steps fixes an order in which stages feed later ones: Provide asks for
 * the gear that Dress puts on and the potions that DrinkPotion uses, MeetElite costs the HP that
 * the potion gives back, and Relog comes last to compare the outcome of it all. Stages mostly read
 * a counter or an amount, act, and wait for the change. Refusals by the client come back through
 * Taken with a reason, which goes into the check.
 */
#include "Engine/Render/Camera.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkCountRules.h"
#include "Features/Items/ZelkEquipCatalog.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Records.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using Items::ZelkGroundItem;
using Items::ZelkItemDb;
using Items::ZelkItemDef;
using Items::ZelkShopRow;

namespace {

namespace Panels = Items::ZelkPanels;

// TellTables looks these four up in the item table at the start and fails the test for any that is
// missing there.
constexpr int32_t Weapon = 150001, Helm = 290001, Armour = 280001, Potion = 411000;
constexpr int32_t FightScene = 31, ShopScene = 1, ShopNpc = 30423;
constexpr Base::Vec2 FightPlace{196, 124}, ShopPlace{448, 758};
constexpr uint32_t Elite = 20049;
constexpr float Reach = 2;    // of a hand, to the ground

// Position serves twice: as the place on the body for Equipped and Unequip, and as the slot in
// which PartAt looks for the visible part.
struct Gear {
    int32_t Id, Position;    // of the body
};
constexpr Gear TestGear[] = {{Weapon, 5}, {Helm, 0}, {Armour, 2}};

/// All that a player does with things: the bag, clothes, loot, a potion and a shop; and all of it is there after another log-in.
class ZelkK4AutoTest final : public Scenario {
    Routine Steps() override;
    void TellTables();
    Routine CheckLogin();
    Routine Provide();
    Routine Give(int32_t id, int32_t count = 1);
    Routine LockedCells();
    Routine Sort();
    Routine Dress();
    Routine Change(const Gear& gear, bool on);
    void CheckLooks(const std::string& when);
    Routine Fight();
    Routine MeetElite();
    Routine Loot();
    std::optional<Base::Vec2> TapPoint(const Engine::Ref<ZelkGroundItem>& drop) const;
    Routine StandAsideOf(const ZelkGroundItem& drop);
    Routine PickUp(Engine::Ref<ZelkGroundItem> drop);
    Routine DrinkPotion();
    Routine FindShop();
    Routine TalkToShop(Npc merchant);
    Routine Buy();
    Routine Sell(int32_t id);
    Routine Relog();

    Game::ZelkCombat& Combat() const { return *client->combat; }
    Items::ZelkGroundItems& Ground() const { return *Items::ZelkGroundItems::Instance; }
    std::string Snapshot() const;    // of the bag and of what is worn
    std::string Parts() const;
    std::string PartAt(int32_t slot) const;
    std::string WantedPart(int32_t id) const;

    // Set in the first line of Steps. The other methods dereference it without a test.
    Engine::Ref<Items::ZelkInventory> inventory;
    // _taps counts picks tried by a tap on the screen, _picked those that really arrived. A tap
    // that brings nothing raises the first alone.
    int32_t _picked = 0, _taps = 0;
    bool _lockedRefuses = false;    // cells of the bag, before the server is asked
    uint32_t _killed = 0;           // the kind of the last victim
    bool _fell = false;             // loot, by itself
    size_t _blows = 0;              // taken before the fight
    // Goes into the report as a record. Relog compares with a later snapshot of its own, because
    // the test itself changes the bag in between.
    std::string _snapLogin;
    std::string _via;    // how the shop opened
    // Begun by Buy, completed by Sell with its own fields, then finished and handed to the report
    // by Buy.
    Json _shop;
};

const Scenario::Entry<ZelkK4AutoTest> k4AutoTest({.Switch = "-zelkK4Test", .Tag = "[ZELK-K4]", .Report = "kavo_k4_sonuc.json"});

// Writes items as text that can be compared. The list comes by value, so sorting it here leaves
// the caller's list alone; the order is panel, row, column. Five items of kind 411000 at column 3,
// row 0 of panel 1 become "1:3,0=411000x5".
std::string Listed(Items::ItemList items)
{
    std::ranges::sort(items, {}, [](const ItemPtr& item) { return std::tuple(item->Panel, item->Y, item->X); });
    std::vector<std::string> texts;
    for (const ItemPtr& item : items)
        texts.push_back(Format("{0}:{1},{2}={3}x{4}", item->Panel, item->X, item->Y, item->ExcelId, item->Count));
    return Base::Join(texts, " ");
}

// Two snapshots are equal if the bag and the equipment hold the same kinds and counts in the same
// cells. An item that merely moved makes a difference too, while properties such as the star are
// not compared.
std::string ZelkK4AutoTest::Snapshot() const
{
    return Listed(inventory->Bag()) + " | " + Listed(inventory->InPanel(Panels::Equipment));
}

// An empty text when there is no character or it carries no ZelkEquipVisual, so callers need not
// tell these cases apart.
std::string ZelkK4AutoTest::PartAt(int32_t slot) const
{
    const auto visual = client->Self ? client->Self->MyNode().Find<Items::ZelkEquipVisual>() : nullptr;
    return visual ? visual->PartAt(slot) : "";
}

std::string ZelkK4AutoTest::Parts() const
{
    std::vector<std::string> parts;
    for (int32_t slot = 0; slot < Items::ZelkEquipVisual::Slots; slot++)
        if (const std::string part = PartAt(slot); !part.empty())
            parts.push_back(Format("{0}:{1}", slot, part));
    return Base::Join(parts, ", ");
}

// What the item should look like on this profession, found through its shape. Empty if the item is
// unknown or the table has no part for that profession; CheckLooks treats the empty answer as a
// case of its own.
std::string ZelkK4AutoTest::WantedPart(int32_t id) const
{
    const ZelkItemDef* const def = ZelkItemDb::Get(id);
    const std::string* const part = def ? ZelkItemDb::PartFor(def->ShapeId, Combat().SelfProfession()) : nullptr;
    return part ? *part : "";
}

Routine ZelkK4AutoTest::Steps()
{
    inventory = Items::ZelkInventory::Instance;
    // Hands the camera settings to undo before the first Frame call asks for another view.
    if (const auto& rig = client->camRig) {
        undo.Keep(rig->distance);
        undo.Keep(rig->pitch);
        undo.Keep(rig->minDistance);
    }
    co_await CheckLogin();
    co_await Goto(FightScene);
    co_await Tp(FightPlace);
    // The following stages need monsters and the fight scene, so a failed journey ends the test
    // here.
    if (!fails.empty())
        co_return;
    co_await Provide();
    co_await LockedCells();
    co_await Sort();
    co_await Dress();
    co_await Fight();
    co_await Loot();
    co_await DrinkPotion();
    co_await FindShop();
    // Buy reads the shop's rows at once and must not run without an open shop. FindShop has
    // already reported the failure in that case.
    if (inventory->Shop)
        co_await Buy();
    co_await Relog();
    AddJson("summary", Json::MakeObject()
                           .Set("inventory", inventory->Summary())
                           .Set("groundSpawned", Ground().Spawned)
                           .Set("groundWithModel", Ground().WithModel)
                           .Set("equipBroadcasts", inventory->EquipBroadcasts)
                           .Set("utcEnd", UtcTime()));
    co_await LeaveToMenu();
    Disconnect();
}

// ---- what the server tells at the beginning

void ZelkK4AutoTest::TellTables()
{
    const auto catalog = Items::ZelkEquipCatalog::Instance();
    Step(Format("eşya veritabanı: {0} eşya, {1} şekil, {2} simge; katalog {3}", ZelkItemDb::Count(), ZelkItemDb::ShapeCount(),
                ZelkItemDb::IconCount(),
                catalog ? Format("{0} parça / {1} yer modeli", catalog->parts.size(), catalog->ground.size()) : "YOK"));
    // An item without a definition fails, and its line is left out, since the name and the shape
    // are read from the definition.
    for (const int32_t id : {Weapon, Helm, Armour, Potion}) {
        const ZelkItemDef* const def = ZelkItemDb::Get(id);
        if (!def)
            Fail(Format("eşya tablosunda {0} yok", id));
        else
            Step(Format("{0}: '{1}' yer {2} şekil {3} parça {4} simge {5}", id, def->Name, def->DressPos, def->ShapeId,
                        WantedPart(id), ZelkItemDb::Icon(id, true) ? "var" : "YOK"));
    }
}

// Waits until the bag and the money have come, then records the state at log-in. Money counts as
// known from 0 upwards, so a character without a coin passes. Unreadable item records fail the
// test; a missing depot matrix is just noted.
Routine ZelkK4AutoTest::CheckLogin()
{
    TellTables();
    co_await WaitFor([this] { return inventory->BagLoaded() && inventory->Money >= 0; }, 15,
                     "çanta (13324 panel 1) + para (13012)");
    Step(Format("oyunda: '{0}' sahne {1}; {2}", client->Self->displayName, client->SceneId, inventory->Summary()));
    std::vector<std::string> carried, worn;
    // The log line stops after twelve items, whereas the report below gives the full number.
    for (const ItemPtr& item : inventory->Bag())
        if (carried.size() < 12)
            carried.push_back(Format("{0}×{1}@{2},{3}", item->Name(), item->Count, item->X, item->Y));
    // In the equipment panel the column of an item is its place on the body, which is why X is
    // turned into a name here.
    for (const ItemPtr& item : inventory->InPanel(Panels::Equipment))
        worn.push_back(Items::ZelkDressPos::Name(item->X) + "=" + item->Name());
    Step(Format("açık çanta {0}; çanta: {1}", inventory->OpenBagCount, Base::Join(carried, ", ")));
    Step(Format("ekipman: {0}; görünen parçalar: {1}", Base::Join(worn, ", "), Parts()));
    if (inventory->BadRecords > 0)
        Fail(Format("{0} bozuk eşya kaydı (ItemWholeInfo okunamadı)", inventory->BadRecords));
    if (const auto& keys = inventory->DepotKeyMapBytes)
        Step(Format("13324 bit 1: {0} B depo şifre matrisi ayrıldı ({1}…)", keys->size(), Base::ToHex(keys->substr(0, 4))));
    else
        Step("13324 bit 1 / şifre matrisi gelmedi (sunucu matrisi yollamıyor olabilir)");
    _snapLogin = Snapshot();
    AddJson("login", Json::MakeObject()
                         .Set("scene", client->SceneId)
                         .Set("money", inventory->Money)
                         .Set("freeMoney", inventory->FreeMoney)
                         .Set("bag", int32_t(inventory->Bag().size()))
                         .Set("equip", int32_t(worn.size()))
                         .Set("records", inventory->Records)
                         .Set("bad", inventory->BadRecords)
                         .Set("openBags", inventory->OpenBagCount)
                         .Set("parts", Parts()));
}

// Waits for exactly the old number plus the given one, over the whole bag. With 3 there and 5
// asked for, the wait ends at 8.
Routine ZelkK4AutoTest::Give(int32_t id, int32_t count)
{
    const int32_t before = inventory->CountInBag(id);
    Chat(Format(".item {0} {1}", id, count));
    co_await WaitFor([&] { return inventory->CountInBag(id) == before + count; }, 6, Format(".item {0} {1} → 13324", id, count));
}

Routine ZelkK4AutoTest::Provide()
{
    // Gear that is already worn is not given again, as Dress takes it off and puts it back on. A
    // piece that merely lies in the bag does not count, so another one is asked for.
    for (const auto& [id, position] : TestGear)
        if (!inventory->Equipped(position) || inventory->Equipped(position)->ExcelId != id)
            co_await Give(id);
    co_await Give(Potion, 5);
    // The wait is for the exact sum, so the money has to be read before the command goes out.
    const int64_t before = inventory->Money;
    Chat(".money 5000");
    co_await WaitFor([&] { return inventory->Money == before + 5000; }, 6, ".money → 13012");
}

// ---- the bag

Routine ZelkK4AutoTest::LockedCells()
{
    // Checks first that the cell counts from the server make sense, then that the client itself
    // refuses to use a locked cell. The second part needs a locked cell and a potion to move;
    // without either it is skipped and _lockedRefuses stays false.
    constexpr int32_t width = Panels::Width(Panels::Bag);
    if (!inventory->PanelFlagsKnown)
        co_return Fail("girişte 13852 (çanta hücre sayısı) gelmedi");
    const int32_t open = inventory->OpenCells(Panels::Bag), all = Panels::BagWidth * Panels::BagHeight;
    std::vector<int32_t> more;    // of the other bags
    for (const int32_t panel : inventory->FlagPanels)
        if (panel != Panels::Bag)
            more.push_back(inventory->OpenCells(panel));
    Step(Format("13852: çanta açık hücre {0}/{1} ({2} satır), ek çantalar {3}, güncelleme {4}", open, all,
                inventory->OpenRows(Panels::Bag), List(more, "/"), inventory->CellUpdates));
    for (const ItemPtr& item : inventory->Bag())
        if (inventory->IsCellLocked(Panels::Bag, item->X, item->Y))
            Fail(Format("kilitli hücrede eşya var: {0}@{1},{2}", item->ExcelId, item->X, item->Y));
    if (open < 1 || open > all)
        Fail(Format("çanta hücre sayısı geçersiz: {0}", open));
    // A free cell offered by the bag must be an open one, or the next item placed there would be
    // refused.
    if (const auto free = inventory->FreeBagCell(); free && inventory->IsCellLocked(Panels::Bag, free->X, free->Y))
        Fail("FreeBagCell kilitli hücre döndü");
    const ItemPtr potions = inventory->FirstInBag(Potion);
    if (open == all || !potions)
        co_return Skip("kilitli hücre", "tüm hücreler açık ya da çanta boş: kilitli hücre denetimi atlandı");
    // Open cells are counted row by row from 0, so the number of open cells is also the index of
    // the first locked one. With 20 open cells and a width of 8 that is column 4, row 2.
    const int32_t x = open % width, y = open / width;
    std::string why;
    const bool moved = Taken(inventory->Move(potions, Panels::Bag, x, y), why);
    // The reason is compared as well. A refusal on other grounds, such as a missing item, would
    // otherwise pass for a working lock.
    Check(!moved && why == "kilitli hücre", Format("ilk kilitli hücreye ({0},{1}) taşıma istemcide engellendi: {2}", x, y, why));
    const bool split = Taken(inventory->Split(potions, 1, x, y), why);
    // True if both the move and the split were refused, for whatever reason. Sort writes it into
    // the report as "localBlocked".
    _lockedRefuses = !moved && !split;
    Check(!split && why == "kilitli hücre", "kilitli hücreye bölme istemcide engellendi: " + why);
}

// Lets the server sort the bag and checks the result: items lie from the first cell on without a
// gap, in rising order of ExcelId. It also writes what LockedCells found, so it has to run after
// it.
Routine ZelkK4AutoTest::Sort()
{
    constexpr int32_t width = Panels::Width(Panels::Bag);
    const std::string before = Listed(inventory->Bag());
    // Read before the request, so the wait ends with a panel message that came after it and not
    // with one from log-in.
    const int32_t messages = inventory->PanelMessages;
    co_await Seconds(1.2);    // no faster than that
    std::string why;
    const bool sent = Taken(inventory->SortPanel(Panels::Bag), why);
    Check(sent, "düzenle (4367) " + why);
    co_await WaitFor([&] { return inventory->PanelMessages > messages; }, 8, "4367 düzenle → 13324 panel 1");
    co_await Seconds(0.3);
    Items::ItemList items = inventory->Bag();
    std::ranges::sort(items, {}, [](const ItemPtr& item) { return item->X + item->Y * width; });
    // An empty bag counts as a failure, since it would prove nothing about sorting.
    bool inRow = !items.empty();
    // After sorting by cell, item number i must lie in cell i. Items in cells 0, 1 and 3 fail at
    // the third one, which should be in cell 2.
    for (size_t i = 0; i < items.size(); i++)
        inRow &= items[i]->X + items[i]->Y * width == int32_t(i);
    // Equal neighbours are allowed, so several stacks of one kind do not break the order.
    const bool inOrder = std::ranges::is_sorted(items, {}, &Items::ZelkItem::ExcelId);
    Step(Format("düzenle: önce [{0}]", before));
    Step(Format("sonra [{0}]", Listed(items)));
    Check(inRow && inOrder, "düzenleme: eşyalar 0'dan bitişik, ExcelID artan");
    AddJson("bagcells", Json::MakeObject()
                            .Set("open", inventory->OpenCells(Panels::Bag))
                            .Set("rows", inventory->OpenRows(Panels::Bag))
                            .Set("updates", inventory->CellUpdates)
                            .Set("localBlocked", _lockedRefuses)
                            .Set("before", before)
                            .Set("after", Listed(items))
                            .Set("sortContiguous", inRow)
                            .Set("sortOrdered", inOrder));
    co_await Shot("kavo_k4_canta_duzenle.png");
}

// ---- clothes

Routine ZelkK4AutoTest::Change(const Gear& gear, bool on)
{
    // Putting on goes by the first item of that kind in the bag, taking off by the place on the
    // body. The broadcast counter is read before the request, and there is no wait if the client
    // has refused, as no answer would come.
    const int32_t broadcasts = inventory->EquipBroadcasts;
    std::string why;
    const bool sent =
        on ? Taken(inventory->Equip(inventory->FirstInBag(gear.Id)), why) : Taken(inventory->Unequip(gear.Position), why);
    Check(sent, Format("{0} {1}: {2}", on ? "kuşan" : "çıkar", gear.Id, why));
    if (sent)
        co_await WaitFor([&] { return inventory->EquipBroadcasts > broadcasts; }, 5,
                         Format("{0} {1} → NUCL_CHANGE_EQUIPMENT", on ? "kuşan" : "çıkar", gear.Id));
}

// Compares what the inventory says is worn, and what the model shows, with TestGear. It goes
// through the whole list, so one wrong piece does not hide another. Dress calls it after the
// change, Relog after the new log-in.
void ZelkK4AutoTest::CheckLooks(const std::string& when)
{
    for (const auto& [id, position] : TestGear) {
        const ItemPtr worn = inventory->Equipped(position);
        const std::string wanted = WantedPart(id);
        // If the tables name no part, there is nothing to compare and the piece passes. The weapon
        // is the exception: it must have a part, and that part must be visible.
        const bool looksRight = wanted.empty() ? id != Weapon : PartAt(position) == wanted;    // not each has a look of its own
        Check(worn && worn->ExcelId == id && looksRight,
              Format("{0}: {1} yerinde {2}, görünen parça {3} (beklenen {4})", when, position, id, PartAt(position), wanted));
    }
}

// Clears the three places first, whatever is worn there, so that the pictures and part lists
// before and after differ and each piece is really put on. A piece taken off goes back to the bag,
// where Change looks for it.
Routine ZelkK4AutoTest::Dress()
{
    for (const Gear& gear : TestGear)
        if (inventory->Equipped(gear.Position))
            co_await Change(gear, false);
    co_await Seconds(0.5);
    Frame(4.2f, 18, 25);
    const std::string before = Parts();
    // Counted from after the undressing, so the number in the report covers putting on alone.
    const int32_t broadcasts = inventory->EquipBroadcasts;
    Step("kuşanmadan önce görünen parçalar: " + before);
    co_await Shot("kavo_k4_once.png");
    for (const Gear& gear : TestGear)
        co_await Change(gear, true);
    co_await Seconds(0.5);
    Step(Format("kuşandıktan sonra görünen parçalar: {0}; NUCL_CHANGE_EQUIPMENT {1}", Parts(),
                inventory->EquipBroadcasts - broadcasts));
    // The number of failures before the check. If it is still the same when the report is written,
    // the looks were right, even if earlier stages had failures of their own.
    const size_t failures = fails.size();
    CheckLooks("kuşanınca");
    Json worn = Json::MakeArray();
    for (const ItemPtr& item : inventory->InPanel(Panels::Equipment))
        worn.Add(item->ExcelId);
    co_await Shot("kavo_k4_kusanma.png");
    const auto visual = client->Self->MyNode().Find<Items::ZelkEquipVisual>();
    AddJson("equip", Json::MakeObject()
                         .Set("broadcasts", inventory->EquipBroadcasts - broadcasts)
                         .Set("partsBefore", before)
                         .Set("partsAfter", Parts())
                         .Set("visualOk", fails.size() == failures)
                         .Set("equipped", std::move(worn))
                         .Set("attached", visual ? visual->PartsAttached : 0));
}

// ---- a fight, and what it leaves

Routine ZelkK4AutoTest::Fight()
{
    // Kills an ordinary monster, then an elite, and looks for loot from either. If nothing fell,
    // chat commands make some, because the next stage needs something on the ground.
    constexpr float nearEnough = 8, standOff = 5;
    co_await WaitFor([this] { return !Monsters().empty(); }, 30, "görünür canavar");
    Npc target = NearestMonster();
    if (!target)
        co_return;
    if (DistanceTo(target) > nearEnough) {
        // Puts the character 5 m away, inside the limit of 8, and looks for the nearest monster
        // again. The old target is kept when none is found.
        co_await Tp(PlaceBeside(target, standOff));
        target = NearestMonster() ? NearestMonster() : target;
    }
    Step(Format("hedef: '{0}' CRID {1} D1 {2} Sv {3}", target->displayName, target->crid, target->excelId, target->level));
    // Read before the first attack, and used by the later waits as well, so a drop from the first
    // monster still counts after the elite has died.
    const int32_t spawned = Ground().Spawned;
    // Copied now, because the kind is still needed for the messages and for ".loot" when the
    // monster object may be gone.
    const uint32_t kind = _killed = target->excelId;
    // Marks where the list of blows stands. Loot reports what came after it, including the blows
    // of the elite.
    _blows = Combat().DamageTaken.size();
    std::string why;
    const bool attacked = Taken(Combat().Attack(target), why);
    Check(attacked, "saldırı: " + target->displayName + " " + why);
    co_await WaitFor([&] { return target && target->dead; }, 60, "canavar öldü");
    Step(Format("canavar öldü (D1 {0}); ganimet bekleniyor", kind));
    co_await WaitFor([&] { return Ground().Spawned > spawned; }, 5, "ölümle ganimet (CREATE_OBJ tür 2)", Soft);
    // Comes even if the first monster has left loot, since DrinkPotion needs a character that has
    // lost HP.
    co_await MeetElite();
    const auto hasFallen = [&] { return Ground().Spawned > spawned; };
    co_await WaitFor(hasFallen, 5, "seçkin ganimeti", Soft);
    // Set before the commands below are tried, so "natural" in the report stays false for loot
    // that had to be called.
    _fell = hasFallen();
    if (_fell)
        co_return;
    Warn("öldürülen canavarlardan ganimet düşmedi (düşürme olasılığı) → .loot");
    // By now _killed is the elite if MeetElite ran to its end, and otherwise still the first
    // victim.
    Chat(Format(".loot {0}", _killed));
    co_await WaitFor(hasFallen, 4, Format(".loot {0}", _killed), Soft);
    if (hasFallen())
        co_return;
    Chat(".loot 16018");
    co_await WaitFor(hasFallen, 4, ".loot 16018 (boss tablosu)");
}

/// It hits hard enough for a potion.
Routine ZelkK4AutoTest::MeetElite()
{
    // The list may already hold blows from the first fight. Hits are looked for from this place
    // on, so an old one cannot stand in for the elite's.
    const size_t taken = Combat().DamageTaken.size();
    const auto elite = [this]() -> Npc {
        for (const Npc& npc : Monsters())
            if (npc->excelId == Elite)
                return npc;
        return {};
    };
    // Waits for any monster of this kind to be in view and then looks it up again to get the
    // reference. Without one there is nothing to attack, and the method ends with a failure.
    Chat(Format(".birthmonster {0} 1 3", Elite));
    co_await WaitFor([&] { return bool(elite()); }, 6, Format("seçkin canavar {0} doğdu", Elite));
    const Npc npc = elite();
    if (!npc)
        co_return Fail(".birthmonster cevapsız (sunucu GM komutu yok?)");
    Step(Format("seçkin: '{0}' CRID {1} Sv {2}", npc->displayName, npc->crid, npc->level));
    std::string why;
    const bool attacked = Taken(Combat().Attack(npc), why);
    Check(attacked, "seçkine saldırı " + why);
    const auto isHurt = [&] {    // the first blow may miss
        return std::ranges::any_of(Since(Combat().DamageTaken, taken), [](float damage) { return damage > 0; });
    };
    co_await WaitFor(isHurt, 15, "seçkin canavarın vuruşu (NUCL_DAMAGE bana)");
    Step(Format("aldığım hasar: [{0}], HP {1:0.##}/{2:0.##}", List(Since(Combat().DamageTaken, taken), ", ", "{0:0.###}"),
                Combat().Hp, Combat().MaxHp));
    // The character has been hit by now, which is what it came for, so the attack stops and a
    // command ends the fight.
    Combat().CancelEngage();
    Chat(Format(".kill #{0}", npc->crid));    // a wolf may stand nearer
    co_await WaitFor([&] { return npc && npc->dead; }, 6, ".kill (seçkin)");
    // Set last, so that an early end leaves the kind of the first victim for ".loot".
    _killed = Elite;
}

// Lists what lies there, arranges the drops so that a tap from a distance comes first, and picks
// up three at most. Single failures are warnings; the test fails if nothing at all was picked up,
// or if no pick went by tap.
Routine ZelkK4AutoTest::Loot()
{
    constexpr size_t most = 3;
    co_await Seconds(2);
    std::vector<Engine::Ref<ZelkGroundItem>> drops;
    Json listed = Json::MakeArray();
    for (const auto& [crid, drop] : Ground().Items) {
        // The references are copied out of Ground().Items, because a drop leaves that map as soon
        // as it is picked up and the loop below goes on.
        drops.push_back(drop);
        listed.Add(Json::MakeObject().Set("excel", drop->excelId).Set("name", drop->displayName).Set("star", drop->star));
        Step(Format("yerde '{0}' (eşya {1}, model {2}) {3:0.0} m", drop->displayName, drop->excelId,
                    drop->hasModel ? "var" : "simge", (drop->Pos2() - Here()).Length()));
    }
    if (drops.empty())
        co_return Fail("yerde eşya yok");
    Frame(8, 40, 0);
    co_await Shot("kavo_k4_ganimet.png");
    // Counted before the first pick, for the report, which is written at the end.
    const int32_t withModel = int32_t(std::ranges::count_if(drops, [](const auto& drop) { return drop->hasModel; }));
    const int32_t lying = int32_t(drops.size());
    co_await StandAsideOf(*drops.front());
    // Has to come after StandAsideOf, since what can be tapped depends on where the character and
    // the camera are.
    std::ranges::stable_partition(drops, [this](const auto& drop) { return TapPoint(drop).has_value(); });
    const auto isFar = [this](const auto& drop) { return TapPoint(drop) && (drop->Pos2() - Here()).Length() > Reach; };
    // Two stable passes give the order far and tappable, near and tappable, then the rest. From A
    // that cannot be tapped, B near and C far, the first pass makes B, C, A and this one C, B, A.
    std::ranges::stable_partition(drops, isFar);
    Check(isFar(drops.front()), "menzil dışında dokunulabilir yer eşyası");
    // PickUp asks for the tap point again for each drop, because walking to the one before has
    // changed the view.
    for (size_t i = 0; i < std::min(drops.size(), most); i++)
        co_await PickUp(drops[i]);
    if (_picked == 0)
        Fail("hiçbir yer eşyası toplanamadı");
    Check(_taps > 0, Format("dokunuşla toplama ({0})", _taps));
    co_await Shot("kavo_k4_toplama.png");
    Step(Format("toplandı: {0}/{1}; son bildirim '{2}'", _picked, std::min(drops.size(), most), inventory->LastNotice));
    Json blows = Json::MakeArray();
    for (const float blow : Since(Combat().DamageTaken, _blows))
        blows.Add(F(blow));
    AddJson("loot", Json::MakeObject()
                        .Set("natural", _fell)
                        .Set("killedD1", _killed)
                        .Set("damageTaken", std::move(blows))
                        .Set("onGround", lying)
                        .Set("withModel", withModel)
                        .Set("picked", _picked)
                        .Set("tapPicks", _taps)
                        .Set("pickRequests", Ground().PickRequests)
                        .Set("items", listed));
}

/// So far that a tap on it has to bring the character there first.
Routine ZelkK4AutoTest::StandAsideOf(const ZelkGroundItem& drop)
{
    // Tries twelve directions, 30 degrees apart, at twice the reach, which is 4 m, and takes the
    // first walkable place. If none is walkable the character stays where it is, and just the view
    // is set.
    constexpr float away = 2 * Reach;
    const Vec2 place = drop.Pos2();
    for (float turn = 0; turn < 360; turn += 30)
        if (const Vec2 aside = place + Heading(turn) * away; client->IsWalkable(aside.X, aside.Y)) {
            co_await Tp(aside);
            break;
        }
    Frame(8, 40, 0);
    // Moves the camera to its place at once and gives it two frames, because the caller next asks
    // TapPoint, which projects through this camera.
    client->camRig->SnapNow();
    co_await Frames(2);
}

/// Where a tap picks it up; nowhere when something lies before it, or somebody alive stands there.
std::optional<Base::Vec2> ZelkK4AutoTest::TapPoint(const Engine::Ref<ZelkGroundItem>& drop) const
{
    // Aims a little above the ground, 0.3 up from the item's origin, and asks the game itself what
    // a tap there would hit. It must be this very drop, and on the screen. A corpse on the spot
    // does no harm, a living NPC would take the tap.
    constexpr float middle = 0.3f;
    const Base::Vec3 point = client->cam->WorldToScreen(drop->MyNode().Position() + Base::Vec3{0, middle, 0});
    const Base::Vec2 place{point.X, point.Y};
    const Npc there = client->PickNpc(place);
    return OnScreen(point) && Ground().PickAt(place) == drop && (!there || there->dead) ? std::optional(place) : std::nullopt;
}

/// With a tap, where one reaches it.
Routine ZelkK4AutoTest::PickUp(Engine::Ref<ZelkGroundItem> drop)
{
    // CRID, kind and name are copied first, because the drop may be gone from the ground by the
    // time they are needed.
    const uint32_t crid = drop->crid;
    const int32_t picks = inventory->Picks, requests = Ground().PickRequests;
    const int64_t money = inventory->TotalMoney();
    const bool isMoney = drop->isMoney;
    const std::string name = drop->displayName;
    if (const auto point = TapPoint(drop)) {
        Step(Format("yer eşyasına dokunuş '{0}' ({1:F0}, {2:F0}) px, uzaklık {3:F1} m", name, point->X, point->Y,
                    (drop->Pos2() - Here()).Length()));
        input->Tap(*point);
        // Counted when the tap is sent, whether or not the item arrives afterwards.
        _taps++;
    } else {
        // No free spot to tap, so the inventory is asked directly. The pick still counts for
        // _picked, but not as a tap.
        std::string why;
        const bool sent = Taken(inventory->PickUp(drop), why);
        Check(sent, "'" + name + "' ekranda seçilemedi → PickUp() doğrudan " + why);
    }
    // Gone from the ground is not enough, as somebody else may have taken it, so something must
    // have arrived too. Coins go to the purse and do not raise Picks, hence the two ways to tell.
    const auto isMine = [&] {
        return !Ground().Items.contains(crid) && (isMoney ? inventory->TotalMoney() > money : inventory->Picks > picks);
    };
    // The longer of the two waits, since the character may have to walk to the drop before the
    // request goes out.
    co_await WaitFor([&] { return Ground().PickRequests > requests; }, 20, "'" + name + "' için 167 (menzile yürüme)", Soft);
    co_await WaitFor(isMine, 6, "'" + name + "' toplandı (DESTROY_OBJ + 13525/13012)", Soft);
    if (isMine())
        _picked++;
    else
        Warn("'" + name + "' toplanamadı (sahiplik/menzil?)");
}

// The character must have lost HP, or the potion could show no effect; that is why this comes
// after the fight. It checks three things: the potion is used up, HP rises, and a second one is
// refused while the cooldown runs.
Routine ZelkK4AutoTest::DrinkPotion()
{
    const int32_t count = inventory->CountInBag(Potion), confirmed = inventory->UsesConfirmed;
    const float hp = Combat().Hp;
    Check(hp < Combat().MaxHp, Format("iksir öncesi HP {0:0.##}/{1:0.##}", hp, Combat().MaxHp));
    std::string why;
    const bool used = Taken(inventory->Use(inventory->FirstInBag(Potion)), why);
    Check(used, "iksir: " + why);
    // Both the confirmation and the smaller count are needed. HP has a wait of its own, as it
    // comes with another message.
    co_await WaitFor([&] { return inventory->UsesConfirmed > confirmed && inventory->CountInBag(Potion) == count - 1; }, 5,
                     "iksir kullanımı (13329/13327 neden 0)");
    co_await WaitFor([&] { return Combat().Hp > hp; }, 3, "HP artışı (12109)");
    // Read just before the second attempt, so the check can tell that a cooldown was running when
    // it was refused.
    const float left = inventory->CooldownRemaining(Potion);
    const bool again = Taken(inventory->UsePotion(Potion), why);
    Check(left > 0 && !again,
          Format("iksir sonrası HP {0:0.##}; bekleme {1:0.0} sn; ikinci kullanım engellendi: {2}", Combat().Hp, left, why));
    co_await Shot("kavo_k4_iksir.png");
    AddJson("potion", Json::MakeObject()
                          .Set("hp0", F(hp))
                          .Set("hp1", F(Combat().Hp))
                          .Set("maxHp", F(Combat().MaxHp))
                          .Set("count0", count)
                          .Set("count1", inventory->CountInBag(Potion))
                          .Set("cooldown", F(left))
                          .Set("secondBlocked", !again));
}

// ---- the shop

Routine ZelkK4AutoTest::FindShop()
{
    co_await Goto(ShopScene);
    co_await Tp(ShopPlace - Vec2{2, 2});
    const auto merchant = [this]() -> Npc {
        for (const Npc& npc : Npcs())
            if (npc->excelId == uint32_t(ShopNpc))
                return npc;
        return {};
    };
    co_await WaitFor([&] { return bool(merchant()); }, 10, Format("dükkân NPC'si {0}", ShopNpc));
    if (const Npc npc = merchant()) {
        // Y is the height here, so the place on the ground is X and Z.
        const Base::Vec3 at = npc->MyNode().Position();
        Step(Format("dükkân NPC'si '{0}' CRID {1} ({2:F1}, {3:F1})", npc->displayName, npc->crid, at.X, at.Z));
        co_await TalkToShop(npc);
    }
    // One check for both ways to fail: the merchant was not found, or none of his answers opened
    // the shop.
    if (!inventory->Shop)
        Fail("dükkân diyalogdan açılamadı");
}

/// Tries his answers in turn, but not the last one: that is the farewell.
Routine ZelkK4AutoTest::TalkToShop(Npc merchant)
{
    // Starts a new conversation for each answer, since the one before has been closed. With three
    // options, 0 and 1 are tried; at 2 the test 2 + 1 >= 3 ends the search. A page with a single
    // option is left without trying it.
    for (int32_t choice = 0;; choice++) {
        // Has to exist before TalkTo, so that the page sent in reply is among its records. A new
        // one per round keeps the page of the last round out.
        Records since(*this);
        std::string why;
        const bool talked = Taken(client->TalkTo(merchant), why);
        Check(talked, "konuşma: " + merchant->displayName + " " + why);
        co_await WaitFor([&] { return since.Received<Net::DialogPageEvent>() > 0; }, 8, "diyalog sayfası");
        const auto page =
            std::ranges::find_if(since.received, [](const Net::NetEvent& event) { return event.Is<Net::DialogPageEvent>(); });
        if (page == since.received.end() || choice + 1 >= int32_t(page->As<Net::DialogPageEvent>()->Options.size()))
            co_return;
        client->SelectDialog(choice);
        // A soft wait, because an answer that does not lead to the shop is to be expected and
        // simply means trying the next.
        co_await WaitFor([this] { return inventory->Shop != nullptr; }, 3,
                         Format("diyalog seçeneği {0} → dükkân (13121)", choice), Soft);
        if (inventory->Shop) {
            _via = Format("seçenek {0}", choice);
            co_return;
        }
        client->CloseDialog();
        co_await Seconds(0.5);
    }
}

Routine ZelkK4AutoTest::Buy()
{
    co_await Shot("kavo_k4_dukkan.png");
    // Refers into the open shop, so it may not be used after CloseShop at the end.
    const auto& rows = inventory->Shop->Rows;
    // Looks for goods that stack and may be bought several at a time, since three are bought in
    // one request.
    const auto stacks = std::ranges::find_if(rows, [](const ZelkShopRow& row) {
        return row.Def() && row.Def()->Stackable() && Items::ZelkCountRules::IsMultiBuy(row.Def()->TableType);
    });
    std::vector<std::string> first;
    for (size_t i = 0; i < std::min<size_t>(rows.size(), 5); i++)
        first.push_back(Format("[{0}] {1} {2}", i, ZelkItemDb::Name(rows[i].ItemId), rows[i].UnitPrice));
    Step(Format("dükkân açık ({0}): grup {1}, {2} sayfa, {3} mal; ilk mallar: {4}", _via, inventory->Shop->Group,
                inventory->Shop->Pages, rows.size(), Base::Join(first, ", ")));
    if (stacks == rows.end())
        co_return Fail("satın alma başarısız: istiflenen mal yok");
    constexpr int32_t count = 3;
    // A copy, so that kind and price stay as they were shown when the order was sent.
    const ZelkShopRow row = *stacks;
    const int32_t had = inventory->CountInBag(row.ItemId), errors = inventory->TradeErrors;
    // Widened before the multiplication, so the product is formed in 64 bits: 3 × 1,000,000,000
    // would not fit into 32.
    const int64_t money = inventory->TotalMoney(), price = int64_t(count) * row.UnitPrice;
    std::string why;
    const bool sent = Taken(inventory->ShopBuy(&*stacks, count), why);
    if (!sent)
        co_return Fail("al: " + why);
    Step(Format("al: '{0}' ×{1}, gösterilen fiyat {2}", ZelkItemDb::Name(row.ItemId), count, price));
    // An error ends this wait too, so a refusal does not use up the full time. The next wait is
    // for the goods and the money, which have to change both.
    co_await WaitFor([&] { return inventory->BuysOk > 0 || inventory->TradeErrors > errors; }, 5, "alış sonucu (13129)");
    co_await WaitFor([&] { return inventory->CountInBag(row.ItemId) == had + count && inventory->TotalMoney() < money; }, 3,
                     "alınan çantada");
    const int64_t paid = money - inventory->TotalMoney();
    Step(Format("alındı: +{0}, para {1} → {2} (−{3}; gösterilen {4})", inventory->CountInBag(row.ItemId) - had, money,
                inventory->TotalMoney(), paid, price));
    // The sum must match to the coin: three at 20 have to cost 60. More or less means that the
    // shop shows another price than the server takes.
    if (paid != price)
        Fail(Format("sunucunun düştüğü para ({0}) gösterilen fiyattan ({1}) farklı", paid, price));
    _shop = Json::MakeObject()
                .Set("via", _via)
                .Set("group", inventory->Shop->Group)
                .Set("rows", int32_t(rows.size()))
                .Set("bought", inventory->CountInBag(row.ItemId) - had)
                .Set("moneyBefore", money)
                .Set("moneyAfterBuy", inventory->TotalMoney())
                .Set("shownBuy", price);
    // Sells goods of the kind just bought, while the shop is still open.
    co_await Sell(row.ItemId);
    _shop.Set("buysOk", inventory->BuysOk).Set("sellsOk", inventory->SellsOk).Set("errors", inventory->TradeErrors);
    AddJson("shop", std::move(_shop));
    inventory->CloseShop();
    co_await WaitFor([this] { return !inventory->Shop; }, 4, "dükkân kapandı");
}

// Sells the whole first stack of the kind, which may hold more than was just bought. Count, price
// and money are read before the request, because the stack is gone afterwards. Without such an
// item it fails before anything is sent.
Routine ZelkK4AutoTest::Sell(int32_t id)
{
    const ItemPtr item = inventory->FirstInBag(id);
    const int32_t had = inventory->CountInBag(id), errors = inventory->TradeErrors, count = item ? item->Count : 0;
    const int64_t money = inventory->TotalMoney(), price = item ? ZelkItemDb::SellPrice(item->Def(), count, item->Star) : 0;
    std::string why;
    const bool sent = item && Taken(inventory->ShopSell(item), why);
    if (!sent)
        co_return Fail("sat: " + why);
    co_await WaitFor([&] { return inventory->SellsOk > 0 || inventory->TradeErrors > errors; }, 5, "satış sonucu (13129)");
    co_await WaitFor([&] { return inventory->CountInBag(id) == had - count && inventory->TotalMoney() > money; }, 3,
                     "satış parası (13012)");
    const int64_t got = inventory->TotalMoney() - money;
    Step(Format("satıldı: '{0}' ×{1} → para {2} → {3} (+{4}; gösterilen {5}); geri alım listesi {6}", item->Name(), count, money,
                inventory->TotalMoney(), got, price, inventory->BuyBackList().size()));
    _shop.Set("sold", count).Set("moneyAfterSell", inventory->TotalMoney()).Set("shownSell", price);
    // Like the purchase, an exact comparison, here with the price that the client works out for
    // this count and star.
    if (got != price)
        Fail(Format("satış parası ({0}) gösterilenden ({1}) farklı", got, price));
}

// ---- another log-in

Routine ZelkK4AutoTest::Relog()
{
    // Leaves the world, enters again with the same character slot, and compares bag, equipment,
    // money and open cells with what they were. The state is read before leaving and has to
    // include the changes of the earlier stages, so this runs after them.
    const std::string before = Snapshot();
    Step("çıkıştan önce: " + inventory->Summary());
    const int64_t money = inventory->Money, freeMoney = inventory->FreeMoney;
    const int32_t cells = inventory->OpenCells(Panels::Bag), updates = inventory->CellUpdates;
    co_await LeaveToMenu();
    co_await Seconds(1.5);
    client->EnterGame(client->autoEnterSlot);
    co_await WaitFor([this] { return InWorld(); }, 120, "yeniden giriş");
    // CellUpdates has to grow beyond its old value, so data left over from the first log-in cannot
    // end the wait by itself.
    co_await WaitFor([&] { return inventory->BagLoaded() && inventory->Money >= 0 && inventory->CellUpdates > updates; }, 15,
                     "yeniden girişte çanta + para + 13852");
    co_await Seconds(1);
    // The two kinds of money are compared one by one, as a shift from one to the other would leave
    // their sum unchanged.
    const bool isSame = Snapshot() == before, isMoneySame = inventory->Money == money && inventory->FreeMoney == freeMoney;
    Step(Format(
        "yeniden giriş: {0}; envanter {1}, para {2}; görünen parçalar {3}", inventory->Summary(), isSame ? "AYNI" : "FARKLI",
        isMoneySame ? "aynı" : Format("FARKLI ({0}/{1} → {2}/{3})", money, freeMoney, inventory->Money, inventory->FreeMoney),
        Parts()));
    if (!isSame) {
        // Both snapshots go into the log in this case, so the cell that differs can be found by
        // comparing the two lines.
        Fail("envanter kalıcı değil");
        Step("önce: " + before);
        Step("sonra: " + Snapshot());
    }
    if (!isMoneySame)
        Fail("para kalıcı değil");
    Check(inventory->OpenCells(Panels::Bag) == cells, Format("yeniden girişte 13852: çanta {0} hücre (kalıcı)", cells));
    // The same check as after dressing, now on a character that was built anew from what the
    // server sent.
    CheckLooks("yeniden girişte");
    Frame(4.2f, 18, 25);
    co_await Shot("kavo_k4_yeniden_giris.png");
    AddJson("relog", Json::MakeObject()
                         .Set("same", isSame)
                         .Set("moneySame", isMoneySame)
                         .Set("money", inventory->Money)
                         .Set("freeMoney", inventory->FreeMoney)
                         .Set("parts", Parts())
                         .Set("before", before)
                         .Set("after", Snapshot())
                         .Set("loginSnapshot", _snapLogin));
}

}

}
