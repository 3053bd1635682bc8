/*
 * Times what items cost: a full bag redrawn, tooltips shown, people with equipment animated, and
 * frames with items lying on the ground. The bag, tooltip and ground benchmarks play in a
 * PlayedGame, while DressedPeople builds a bare world with a camera and resets it before and
 * after.
 */
#include "Engine/Animation/Animator.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Ui/Text/Markup.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Stage/AtTheArtisan.h"
#include "Stage/PlayedGame.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/ZelkGameUi.h"

#include <benchmark/benchmark.h>

using namespace Zelk;

namespace {

void FullBagRefreshed(benchmark::State& state)
{
    PlayedGame game;
    game.Press(Engine::Key::B);
    game.Settle();
    Items::ItemList items;
    for (int32_t i = 0; i < 80; i++) {
        // Fills 10 rows of 8 cells with four kinds of item in turn: number 13 goes to column 5 of
        // row 1.
        items.push_back(std::make_shared<Items::ZelkItem>(Items::ZelkItem{
            .Erid = uint32_t(9000 + i), .ExcelId = 412100 + i % 4, .Panel = 1, .X = i % 8, .Y = i / 8, .Count = 2, .Raw = {}}));
        Items::ZelkInventory::Instance->Table.Put(items.back());
    }
    for (auto _ : state) {
        // The counts switch between 2 and 3, so that no cell shows what it showed before. The list
        // keeps the pointers that the table was given, so nothing has to be put in again.
        for (const Items::ItemPtr& item : items)
            item->Count ^= 1;
        game.Ui->Items->Redraw();
    }
}
BENCHMARK(FullBagRefreshed)->Unit(benchmark::kMicrosecond)->Iterations(2000);

/// Two items in turn, so that every row changes.
void TooltipBuiltAndLaidOut(benchmark::State& state)
{
    PlayedGame game;
    const AtTheArtisan shop(game);
    const Items::ItemPtr items[] = {shop.InBag(shop.Sword), shop.InBag(shop.Mail)};
    // Both tips are shown for the sword's cell, so that only their content differs.
    const Engine::Ref<UI::Box> cell = &shop.CellOf(shop.Sword);
    size_t turn = 0;
    for (auto _ : state)
        game.Ui->Items->ShowItemTip(items[turn++ % 2], cell, {}, true, {});
}
BENCHMARK(TooltipBuiltAndLaidOut)->Unit(benchmark::kMicrosecond)->Iterations(1000);

/// Guardians of six skinned parts each, two of them equipment: a frame with their animation.
void DressedPeople(benchmark::State& state)
{
    const std::string figure = "Figures/C_ZhuJue_NanZhanShi_001";
    Engine::World::Reset();
    Engine::Node::Create("Camera")->Add<Engine::Camera>()->MyNode().SetPosition({0, 10, -60});
    for (int i = 0; i < state.range(0); i++) {
        const auto person = Engine::Assets::Load<Engine::Template>(figure)->Clone();
        // Rows of 40 people: the last of 150 stands at x = 9 in the fourth row, at z = 3.
        person->SetPosition({float(i % 40) - 20, 0, float(i / 40)});
        person->Add<Engine::Animator>()->SetController(Engine::Assets::Load<Engine::AnimationController>(figure));
        const auto visual = person->Add<Items::ZelkEquipVisual>();
        visual->SetShape(Items::ZelkDressPos::Body, 280003);
        visual->SetShape(Items::ZelkDressPos::RightHand, 150003);
        // Summed over all people, so that the table shows whether the equipment was really
        // attached.
        state.counters["fitted parts"] += visual->PartsAttached;
    }
    for (auto _ : state)
        Engine::World::Frame(0.016f);
    // Read before the reset, while the people are still in the world.
    state.counters["draws"] = Engine::Graphics::Counted().DrawCalls;
    Engine::World::Reset();
}
BENCHMARK(DressedPeople)->Arg(150)->Unit(benchmark::kMicrosecond);

/// A whole frame of the game: what the items cost is the difference between the two.
void FrameWithItemsOnTheGround(benchmark::State& state)
{
    PlayedGame game;
    // With the argument 0 nothing is dropped, which gives the frame to compare with. The 300 items
    // lie in 15 rows of 20 around the player, from -10 to 9 in x and from -5 to 9 in z.
    for (uint32_t i = 0; i < state.range(0); i++) {
        Net::GroundItemEvent drop{.Crid = 900000 + i, .ExcelId = 412100 + i % 4};
        drop.Init.emplace().PosX = game.Client->Self->Pos2().X + float(i % 20) - 10;
        drop.Init->PosZ = game.Client->Self->Pos2().Y + float(i / 20) - 5;
        game.Client->InjectNet(drop);
    }
    game.Wait(1);
    for (auto _ : state)
        game.Frame();
}
BENCHMARK(FrameWithItemsOnTheGround)->Arg(0)->Arg(300)->Unit(benchmark::kMicrosecond)->Iterations(500);

}
