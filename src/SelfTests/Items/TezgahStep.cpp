/*
 * Keeps the register of steps, plays the chosen ones in order and gives each the same prepared
 * world. Static entries fill the register through Add; PlayThem picks from it by order and name,
 * and Steps then sets up the modules, an empty bag and the records before it hands over to the
 * step's own Play. The other methods put items into the bag, feed commands, and read back what the
 * windows show. What was told or noted is counted from the last Mark, so Mark has to run before
 * those are asked.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Base/Regex.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Chosen.h"
#include "SelfTests/Judges.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Ui::Label;
using Items::ZelkItemDb;
using Items::ZelkItemDef;
using Systems::ZelkSystems;
using UI::ZelkItemCell;
using UI::ZelkMsgBallUi;

namespace {

std::map<int32_t, std::pair<std::string_view, TezgahStep::Player>>& Registered()    // by their order
{
    // A local static is built on first use. Entries in other sources register during static
    // initialisation, whose order between sources isn't fixed, so a global map might not exist
    // yet.
    static std::map<int32_t, std::pair<std::string_view, TezgahStep::Player>> steps;
    return steps;
}

}

// The order is the key, so it has to be unique: a second step with the same number replaces the
// first.
void TezgahStep::Add(int32_t order, std::string_view name, Player play) { Registered()[order] = {name, std::move(play)}; }

Routine TezgahStep::PlayThem(Scenario& by, int32_t first, int32_t last, std::string argument)
{
    std::vector<std::string_view> names;
    for (const auto& [order, step] : Registered())
        if (order >= first && order <= last)
            names.push_back(step.first);
    // Gets just the names within the range, so the argument chooses among these and not among
    // steps of another run.
    const Chosen plays(by, argument, names);
    for (const auto& [order, step] : Registered())
        if (order >= first && order <= last && plays(step.first)) {
            by.Step(Format("---- {0}", step.first));
            // Awaited one by one, since the steps share the bag and the link.
            co_await step.second(by);
        }
}

/// The player is in the world and has nothing. Moves go out as they are, since no server would answer them.
Routine TezgahStep::Steps()
{
    constexpr double enough = 10;
    co_await WaitFor([] { return UI::ZelkW5StallUi::Instance && ZelkSystems::Modules(); }, enough, "W5 tezgâh + modül kuruldu");
    constexpr size_t mostKinds = 20;    // that a step puts into the bag
    // Asks for the last of twenty, index 19. Once that exists, a step can use any lower index
    // without testing for null.
    if (!ZelkSystems::Modules() || !AnyIcon(mostKinds - 1))
        co_return Fail("modül ya da deneme eşyası yok");
    modules = ZelkSystems::Modules();
    stall = modules->Stall;
    link = &modules->Link;
    bag = Items::ZelkInventory::Instance;
    // Set up before the first change, so that the bag is emptied and the world left again when the
    // step is undone.
    undo.Later([this] {
        CloseNotices();
        bag->Table.Clear();
        link->InWorld = false;
    });
    undo.Set(bag, &Items::ZelkInventory::client, {});
    bag->Table.Clear();
    CloseNotices();
    link->InWorld = true;
    co_await Frames(2);
    // Mark works on this object, so it must exist first. Mark then creates the notes, and only
    // after that can Play ask for either.
    since = std::make_unique<Records>(*this);
    Mark();
    co_await Play();
}

// ---- what the player has

Items::ItemPtr TezgahStep::Put(int32_t excelId, Items::ZelkCell cell, uint32_t erid, int32_t count) const
{
    // The kind's id goes both into this record and into the item itself. The caller gets the same
    // object as the table and may change it later or compare it with what a cell holds.
    const auto record = std::make_shared<Items::ItemWholeInfo>();
    record->ExcelId = uint32_t(excelId);
    const auto item = std::make_shared<Items::ZelkItem>();
    item->Erid = erid;
    item->ExcelId = excelId;
    item->Panel = cell.Panel;
    item->X = cell.X;
    item->Y = cell.Y;
    item->Count = count;
    item->Raw = record;
    bag->Table.Put(item);
    return item;
}

Items::ItemPtr TezgahStep::At(int32_t panel, int32_t x, int32_t y) const { return bag->At(panel, x, y); }

void TezgahStep::Drop(const ItemPtr& item) const
{
    // A null item is accepted and leaves the table alone.
    if (item)
        bag->Table.Remove(*item);
}

void TezgahStep::DropPanels(std::initializer_list<int32_t> panels) const
{
    for (const int32_t panel : panels)
        for (const ItemPtr& item : bag->InPanel(panel))
            bag->Table.Remove(*item);
}

const ZelkItemDef* TezgahStep::AnyIcon(size_t skip)
{
    std::vector<const ZelkItemDef*> kinds = ZelkItemDb::All();
    std::erase_if(kinds, [](const ZelkItemDef* kind) { return kind->Name.empty() || !ZelkItemDb::Icon(kind->Id, true); });
    // Sorted by id so that an index means the same kind at every call: 0 is the lowest id that has
    // both a name and a picture.
    std::ranges::sort(kinds, {}, &ZelkItemDef::Id);
    return skip < kinds.size() ? kinds[skip] : nullptr;
}

Engine::Ref<ZelkItemCell> TezgahStep::BagCell(int32_t x, int32_t y)
{
    for (const auto& cell : Engine::FindAll<ZelkItemCell>(true))
        if (cell->panel == Items::ZelkPanels::Bag && cell->x == x && cell->y == y)
            return cell;
    return {};
}

void TezgahStep::RedrawBag()
{
    for (const auto& cell : Engine::FindAll<ZelkItemCell>())
        if (cell->panel == Items::ZelkPanels::Bag)
            cell->Refresh();
}

// ---- what happens

void TezgahStep::Mark()
{
    // Both are restarted together, so messages and notes cover the same stretch of time.
    since->Mark();
    notes = std::make_unique<LinesSince>(link->Log);
}

void TezgahStep::Say(uint16_t cmd, uint16_t p1, uint16_t p2, uint16_t p3, std::string data) const
{
    // Plays the server's part. A parameter that the caller leaves out goes in as 0xFFFF.
    Feed(cmd, p1, p2, p3, std::move(data));
}

void TezgahStep::CloseNotices()
{
    ZelkMsgBallUi::ClearFloating();
    ZelkMsgBallUi::EscCancel();
}

void TezgahStep::OpenOther(int32_t kind)
{
    // The node merely stands for the window that opened. It is destroyed at once, so nothing of it
    // stays for later checks.
    const auto other = Engine::Node::Create("BaskaPencere");
    UI::ZelkWindowKinds::Opened(client->ui, UI::ZelkWindowKinds::Kind(kind), other);
    other->Destroy();
}

// ---- what is seen

std::string TezgahStep::Plain(std::string_view raw) { return Game::ZelkTexts::Format(raw).Shown(); }
std::string TezgahStep::Bare(std::string_view shown) { return Engine::Ui::Markup::Trusted(std::string(shown)).Shown(); }
std::string TezgahStep::Line(std::string_view text) { return Base::Replace(text, "\n", " / "); }
std::string TezgahStep::ShownTip() { return UI::ZelkW5ItemTip::ShownText(); }
std::string TezgahStep::Upper(std::string_view text) { return UI::ZelkW5Ui::Up(text); }

std::string TezgahStep::Tx(uint32_t id)
{
    const auto text = Game::ZelkTexts::TryGet(id);
    // An unknown id gives an empty text, which a caller has to rule out before using it as a
    // prefix or a search text.
    return text ? Plain(*text) : "";
}

std::string TezgahStep::Caption(const Engine::Ref<Engine::Ui::Button>& button)
{
    // No button and a button without a label both give an empty caption.
    const auto label = button ? button->MyNode().FindBelow<Label>(true) : nullptr;
    return label ? label->ShownText() : "";
}

std::vector<std::string> TezgahStep::RawIds(const Engine::Node& window)
{
    // Matches a number such as #3950. A colour such as =#123456 is left out by the sign before it,
    // and #12ab by the hex digit that follows the digits.
    static const Base::Regex rawId(R"((?<![=\w])#\d+(?![0-9a-fA-F]))");
    std::vector<std::string> raw;
    for (const auto& label : window.All<Engine::Ui::Label>(true))
        if (rawId.Find(label->Text()))
            raw.push_back(label->MyNode().Name + "=«" + label->ShownText() + "»");
    return raw;
}

/// The smallest letters of the look are readable on every screen, since the whole layout grows on a small one.
void TezgahStep::CheckTexts(const Engine::Ui::Box& panel, const std::string& what)
{
    namespace Scale = UI::ZelkW5Scale;
    constexpr float least = 9.95f, smallScreen = 720, squeezed = 0.99f;
    Judges::Texts texts = Judges::TextsIn(panel);
    // Converts to the layout's own unit and from there to a screen 720 high. If 15 px were shown
    // at 1.5 px per unit, that is 10 units, and at 1 px per unit 10 px, just above the limit.
    const float smallest = texts.Smallest / Scale::PxPerRef(float(height)) * Scale::PxPerRef(smallScreen);
    Check(smallest >= least, Format("{0}: en küçük yazı {1:0.0} px @720p ({2})", what, smallest, texts.SmallestIs));
    for (const auto& label : panel.MyNode().All<Label>()) {
        const Engine::Vec3 scale = label->MyNode().WorldScale();
        // Compares width with height, so even shrinking passes: 0.5 / 0.5 is 1. A label at 0.9 / 1
        // gives 0.9 and is reported.
        if (const float narrow = scale.X / scale.Y; Judges::IsSeen(*label) && narrow < squeezed)
            texts.Faults.push_back(Format("{0} sıkıştırılmış ×{1:0.00}", label->MyNode().Name, narrow));
    }
    Check(texts.Faults.empty(), what + ": sıkıştırılmış / kesik yazı yok" + Judges::Named(texts.Faults));
}

void TezgahStep::CheckTip(const std::string& what)
{
    namespace Tip = UI::ZelkW5ItemTip;
    // Without a box there is nothing to measure, so that itself is entered as a fault and fails
    // the check.
    const Judges::Texts texts = Tip::Box ? Judges::TextsIn(*Tip::Box) : Judges::Texts{.Faults = {"kutu yok"}};
    Check(texts.Faults.empty(), "ipucu (" + what + "): bütün satırlar kutunun içinde" + Judges::Named(texts.Faults));
}

}
