/*
 * Starts the dialog test and holds the helpers that its steps share. Steps waits for the window,
 * then either hands over to the live run or prepares the offline stage, which is the table of
 * people, their loaded models and a test NPC, and goes on with the modern or the classic run. The
 * helpers inject made-up dialog events under the test NPC's id, wait for the layout, and read back
 * what is shown or which answer was sent. FindPeople must come before any lookup of a person, and
 * MakeTestNpc before As.
 */
#include "SelfTests/Quests/ZelkW5DiyalogTest.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Renderer.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "Game/Units/ZelkNpcCatalog.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkW5NpcViewer.h"
#include "UI/ZelkGameUi.h"

#include <algorithm>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Node;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkNpcCatalog;
using UI::ZelkW5DialogUi;
using UI::ZelkW5NpcViewer;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

constexpr float PageSeconds = 0.4f;    // until a page is laid out

const Scenario::Entry<ZelkW5DiyalogTest> w5DiyalogTest({.Switch = "-zelkW5DiyalogTest",
                                                        .Tag = "[W5-DIYALOG-TEST]",
                                                        .Kind = ScenarioKind::Offline,
                                                        .LiveSwitch = "-zelkCanli",
                                                        .World = {.Place = {454, 763}, .Detail = "çevrimdışı NPC diyaloğu testi"},
                                                        .Form = ReportForm::Lines,
                                                        .Files = "ui_diyalog_",
                                                        .FilesNameLanguage = true,
                                                        .Folder = "b_diyalog",
                                                        .CountsGlyphs = true});

}

Routine ZelkW5DiyalogTest::Steps()
{
    // The wait can end without a window, so both references are checked before anything uses them.
    co_await Await([] { return bool(ZelkW5DialogUi::Instance); }, 6);
    ui = ZelkW5DialogUi::Instance;
    dw = client->ui->Dialog;
    Check(ui && dw, "W5 NPC diyaloğu + eski diyalog (durum / komutlar) kuruldu");
    if (!ui || !dw)
        co_return;
    // A live run leaves here, without the table of people or the test NPC.
    if (Engine::Application::HasArgument(Spec.LiveSwitch))
        co_return co_await RunLive();
    FindPeople();
    co_await BustModelleri();
    co_await Seconds(1);
    MakeTestNpc();
    co_await (ZelkW5DialogUi::Modern() ? RunModern() : Run());
}

// ---- people

void ZelkW5DiyalogTest::FindPeople()
{
    ZelkTexts::NpcMap table;
    // Without the file the table stays empty, and so does `people`; Who then finds nobody.
    if (const auto file = Engine::Assets::Load<Engine::Assets::TextFile>("Zelk/npc_adlar"))
        ZelkTexts::ParseNpcTable(file->Text, table);
    const auto* const catalog = ZelkNpcCatalog::Instance();
    for (const auto& [id, row] : table) {
        const auto* const entry = catalog ? catalog->Find(row.ArtModelId) : nullptr;
        // A bust takes both a viewer adjustment for the person and a catalog entry that has a
        // model. Whether that model is loaded yet is left to BustModelleri.
        people.push_back(
            {id, row.ArtModelId, ZelkTexts::NpcName(id), ZelkW5NpcViewer::TryAdjust(id) && entry && entry->HasModel()});
    }
    // Steps that take the first fitting person rely on this order to pick the same one in each
    // run.
    std::ranges::sort(people, {}, &Person::Id);
}

// Somebody unknown comes back as a Person with Id 0, which tests as false and which As ignores.
ZelkW5DiyalogTest::Person ZelkW5DiyalogTest::Who(uint32_t id) const
{
    const auto found = std::ranges::find(people, id, &Person::Id);
    return found == people.end() ? Person() : *found;
}

/// Figures that are still on their way would come in the middle of a check.
Routine ZelkW5DiyalogTest::BustModelleri()
{
    // Shared with the callbacks, since one may still arrive after the wait below has given up and
    // this routine has ended.
    const auto pending = std::make_shared<int32_t>(0);
    int32_t asked = 0;
    for (const Person& person : people) {
        // Instance() needs no check of its own: HasBust is set only where FindPeople had a
        // catalog.
        const auto* const entry = person.HasBust ? ZelkNpcCatalog::Instance()->Find(person.Art) : nullptr;
        if (!entry || entry->ModelReady())
            continue;
        asked++;
        // Raised before the request, so that a callback that comes at once does not push the count
        // below zero.
        ++*pending;
        entry->LoadModel([pending](const auto&) { --*pending; });
    }
    co_await Await([pending] { return *pending == 0; }, 60);
    Step(Format("büst modelleri yüklendi: {0} (bekleyen {1})", asked, *pending));
}

/// With three plates: an ordinary one, one that its owner has hidden, and one that is to be hidden during the film.
void ZelkW5DiyalogTest::MakeTestNpc()
{
    using Game::ZelkLabel;
    const auto node = Node::Create("TestNpc");
    npc = node->Add<Game::ZelkNpc>();
    npc->displayName = ZelkTexts::Get(1002);
    // Registered under the same id that Page writes into its events.
    client->Npcs[NpcCrid] = node;
    mainPlate = ZelkLabel::Create(node, 2, ZelkLabel::NpcRich(npc->displayName, "", false));
    const auto title = mainPlate->MyNode().AddChild("Unvan")->Add<Engine::Ui::WorldLabel>();
    title->SetFont(ZelkLabel::Font());
    title->SetText("Unvan");
    petPlate = ZelkLabel::Create(node, 1, UI::Markup("<color=#FFE569>Evcil</color>\n<size=85%>Sahip</size>"));
    // The renderers are switched off, not the node: the plate exists but is already hidden before
    // any film starts.
    for (const auto& renderer : petPlate->MyNode().All<Engine::Renderer>(true))
        renderer->SetEnabled(false);
    midPlate = ZelkLabel::Create(node, 3, UI::Markup("<color=#86E04E>Ortada gizlenen</color>"));
}

// Changes the NPC's own data; the plates keep their first texts. hasModel is independent of
// person.HasBust, so a caller can ask for the look without a figure even for somebody who has one.
void ZelkW5DiyalogTest::As(const Person& person, bool hasModel) const
{
    if (!person)
        return;
    npc->displayName = person.Name;
    npc->excelId = person.Id;
    npc->artModelId = person.Art;
    npc->hasModel = hasModel;
}

// ---- pages

Net::DialogPageEvent ZelkW5DiyalogTest::Page(uint32_t reply, int32_t chatType, uint8_t mode, const std::vector<uint32_t>& options)
{
    Net::DialogPageEvent page{.NpcCrid = NpcCrid, .ChatType = chatType, .DispMode = mode, .ReplyTextId = reply};
    for (const uint32_t text : options)
        page.Options.push_back({text});
    return page;
}

/// A long text, and a quest among the choices.
Net::DialogPageEvent ZelkW5DiyalogTest::QuestPage(int32_t quest)
{
    constexpr uint32_t noText = 0xFFFFFFFF;
    constexpr uint8_t questName = 1;
    Net::DialogPageEvent page = Page(1039, 0, 0, {noText, 1872, 1198});
    // The first choice has no text id of its own; the quest comes in as its parameter.
    page.Options[0].Params.push_back({questName, quest});
    return page;
}

Routine ZelkW5DiyalogTest::Send(Net::DialogPageEvent page, int32_t frames)
{
    Inject(page);
    co_await Seconds(PageSeconds);
    co_await Frames(frames);
    // Comes last, so that changes from the frames just waited for are included when the caller
    // measures.
    Engine::Ui::Canvas::UpdateAll();
}

Routine ZelkW5DiyalogTest::End()
{
    Inject(Net::DialogEndEvent{});
    co_await Seconds(PageSeconds);
}

// ---- looks

int32_t ZelkW5DiyalogTest::Chosen(const Records& since)
{
    int32_t chosen = -1;
    for (const Net::NetCommand& command : since.sent)
        if (const auto* const choice = command.As<Net::CmdSelectInquiry>())
            chosen = choice->Index;
    // The loop keeps the last index, and the count decides whether it is valid: after answers 0
    // and 2, `chosen` is 2 but the result is -1.
    return since.Sent<Net::CmdSelectInquiry>() == 1 ? chosen : -1;
}

void ZelkW5DiyalogTest::Inside(const Ref<Box>& panel, const std::string& what)
{
    const Judges::Texts texts = Judges::TextsIn(*panel);
    // The smallest allowed letter size grows with the screen: 9.5 at a height of 1080, about 6.3
    // at 720.
    Check(texts.Faults.empty() && texts.Smallest >= 9.5f * float(height) / 1080,
          what + ": yazılar yerinde, taşan yok" + Judges::Named(texts.Faults));
}

std::string ZelkW5DiyalogTest::Reply() const { return ui->ReplyLabel()->ShownText(); }

bool ZelkW5DiyalogTest::Scrolls(const Ref<Engine::Ui::ScrollView>& view)
{
    // One unit of slack against rounding: content of 301 in a viewport of 300 does not count as
    // scrolling, 302 does.
    return view->Content()->Height() > view->Viewport()->Height() + 1;
}

bool ZelkW5DiyalogTest::LastRowInView(const Ref<Engine::Ui::ScrollView>& view, const std::vector<DialogUi::Row>& rows) const
{
    const Engine::Rect seen = Judges::ScreenRect(view->Viewport());
    const Engine::Rect row = rows.empty() ? Engine::Rect() : Judges::ScreenRect(rows.back().rect);
    // Judges the upper and lower edge alone, with 1.5 pixels of slack: in a view from 100 to 400,
    // a row that starts at 99 is still inside. An empty list fails.
    return !rows.empty() && row.Y >= seen.Y - 1.5f && row.Top() <= seen.Top() + 1.5f;
}

// ---- the pointer

Routine ZelkW5DiyalogTest::DragWindow(Vec2 by)
{
    constexpr float inset = 8;    // of a place where nothing but the window takes the press
    const Engine::Rect at = Judges::ScreenRect(ui->WindowRect);
    // Just inside the upper left corner, as y grows upwards: a window with X 200 and Top 900 is
    // taken at 208, 892.
    const Vec2 from{at.X + inset, at.Top() - inset};
    return Hands::Drag(from, from + by);
}

Routine ZelkW5DiyalogTest::Leave()
{
    constexpr Vec2 corner{2, 2};
    co_await Hands::Point(corner);
    // After the move, so that the hover state settles with the pointer already in the corner.
    ui->SnapHover();
}

}
