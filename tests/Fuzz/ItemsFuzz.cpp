/*
 * Says one message made from the input to seven item, war flag and player modules on one link,
 * then calls actions and view models that use the state it left. The payload is also read as item
 * records, and a tip is built from each. The modules must be in the world, and an inspection must
 * be under way, before the message is said.
 */
#include "Features/Forge/ZelkWarFlag.h"
#include "Features/Items/ZelkImpart.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Features/Items/ZelkLottery.h"
#include "Features/Items/ZelkSuperBox.h"
#include "Features/Items/ZelkTransferStone.h"
#include "Features/Items/ZelkUnbind.h"
#include "Features/Social/ZelkPlayerInfo.h"
#include "Fuzz/Fuzz.h"
#include "Fuzz/Messages.h"
#include "TestData/SampleClient.h"
#include "UI/Items/ZelkW5InspectModel.h"
#include "UI/Items/ZelkW5ItemTip.h"

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;

std::vector<std::string> Fuzz::Seeds()
{
    ItemWholeInfo armour;
    armour.Erid = 1;
    armour.ExcelId = 280001;
    armour.Panel = 107;
    armour.DealType = 8;
    armour.CardHoleCount = 2;
    armour.SetEffect(16, 1, 5, 0, 1);
    armour.Gems.emplace_back();
    // The pet starts as a copy, so it keeps the armour's effect, card holes and gem and differs in
    // its ExcelId and Hire.
    ItemWholeInfo pet = armour;
    pet.ExcelId = 490001;
    pet.Hire = {.RandAdEffect = true, .Name = "Kül"};
    // Two records back to back. The seeds that carry them have 2 as their second parameter, and
    // Run reads two from the payload.
    const std::string records = armour.ToArray() + pet.ToArray();

    // Payloads filled with the byte 1 leave no field at zero: a 32-bit number in them reads as
    // 0x01010101, which is 16843009.
    return Inputs({{13324, 107, 2, 1, records},
                   {13325, 1, 0, 0, Pack(107, 0, 0, 1, 0, 0)},
                   {13808, 0, 2, 1, records},
                   {13810, 0, 3, 0},
                   {13809, 5, 0, 0, Pack(440601)},
                   {13286, 0, 2, 0, records},
                   {13286, 4, 17, 0, std::string(68, '\1')},
                   {13286, 7, 2, 0, "a\1b\1c\1"},
                   {13293, 107, 0, 0, std::string(108, '\1')},
                   {13405, 1, 0, 0, std::string(46, '\1')},
                   {FmiCmd::FMI_STOC_ITEM_MUL_TRANSPORT_RET, 0, 1, 6, std::string(56, '\1')},
                   PlayerInfoMessages::State(126, 1, 0, OtherPlayerInfo()),
                   PlayerInfoMessages::State(126, 1, 1, OtherPlayerEquip()),
                   PlayerInfoMessages::OtherItem({7, 3, 0, 0}, armour)});
}

void Fuzz::Run(std::string_view input)
{
    TestData::ModuleLink server;
    Items::ZelkImpart impart(server.Link);
    Items::ZelkLottery lottery(server.Link);
    Items::ZelkSuperBox chest(server.Link);
    Items::ZelkTransferStone stones(server.Link);
    Items::ZelkUnbind unbind(server.Link);
    Ztl::ZelkWarFlag flag(server.Link);
    Social::ZelkPlayerInfo others(server.Link);
    // The modules are built first, so that they are already on the link when the world is entered.
    server.EnterWorld();
    // A true result means that the inspection was turned away. Aborting makes that visible, where
    // a plain return would leave a fuzzer that runs but tests nothing.
    if (others.InspectPlayer(2, 7))
        std::abort();    // refused: what follows would reach nobody

    const SPackMessage m = ToMessage(input);
    server.Say(m);
    // These run after the message whatever it was, so they also meet state that the message didn't
    // touch.
    unbind.Unbind();
    impart.ImpartConfirm();
    chest.WonItem();
    lottery.Close();
    flag.Save();
    UI::ZelkW5InspectModel::Value("hp", others.InspectBasic);
    UI::ZelkW5InspectModel::CellIds(others.InspectEquip);

    // A static setting, so it has to be in place before the first tip is built from the sample
    // client's data.
    Items::ZelkItemTipData::DirOverride = (TestData::SampleClient() / "erdata" / "Data").string();
    // Every record is described as equipment and as a pet, whatever it says that it is.
    for (const ItemWholeInfo& record : Items::ReadItemRecords(m.Data, 2))
        for (const int32_t kind : {280003, 490001})
            UI::ZelkW5ItemTip::Build(kind, UI::ZelkW5ItemTip::Owned(Items::ZelkItem::From(record)));
}
