/*
 * Sends arbitrary messages to three forge modules that share one server link, and arbitrary
 * payloads to the parsers of client requests. Run first gives the modules an item with the id that
 * the seeds mention, then the message from the input, and last calls the functions that work on
 * the resulting state.
 */
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Fuzz/Fuzz.h"
#include "Fuzz/Messages.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/Items/SoulPearlMessages.h"

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;
using JiLian::ZelkQianKun;

// Used both in the seeds and for the item in Run, so that a seed naming this id meets an item that
// is there.
static constexpr uint32_t Vessel = 7;

std::vector<std::string> Fuzz::Seeds()
{
    return Inputs({
        JiLianMessages::RandEffectDone(Vessel),
        JiLianMessages::Return(JiLianOp::Compose, 1, 0, JiLianMessages::Refined{{}, Vessel, 1, 2, 3}.ToArray()),
        JiLianMessages::Return(30, 1, 0, Pack(Vessel)),
        JiLianMessages::Return(39, NoPara, NoPara, ZelkQianKun::InfoBytes(3, 4, 490001, {{16, 73, 1, 20}})),
        HousecarlMessages::PetNums(PetNumType::Defaults()),
        HousecarlMessages::MatchTable({{0, 0, 2, 1, 20, 100, 0, 20}}, {{490001, 3}}),
        SoulPearlMessages::Return(0, 0),
        SPackMessage{FmiCmd::FMI_STOC_ACTIVE_PET_BAG_ITEM, 1, 0, Vessel},
        XingHunMessages::AuguryReturn(2, 9),
        XingHunMessages::Sold(3, 1, 20000),
        XingHunMessages::AuguryNum(35),
        XingHunMessages::ShopResult(3, 7, 8),
    });
}

/// A number, three parameters and a payload: to the three modules, who know of one cimelia, and to the readers of requests.
void Fuzz::Run(std::string_view input)
{
    const SPackMessage m = ToMessage(input);

    TestData::ModuleLink server;
    JiLian::ZelkJiLian cimelia(server.Link);
    ZelkQianKun bag(server.Link);
    XingHun::ZelkXingHun souls(server.Link);
    ItemWholeInfo vessel;
    vessel.Erid = Vessel;
    vessel.ExcelId = 490001;
    vessel.Hire.emplace();
    // Must come before m: the item has to be in the panel when a message refers to it.
    server.Say(ItemMessages::UpdateUiItem(cimelia.Panel, {vessel}, true, false).front());
    server.Say(m);
    cimelia.Slots();
    // Looked up anew because m may have changed the items since they were put in.
    cimelia.RuleOf(cimelia.Items.Find(Vessel));
    bag.BeginHatchAll();
    // The level is read after m, so the cost is asked for whatever level the message left behind.
    souls.CurrentCost(souls.AuguryLevel);

    HPackMessage request;
    request.Data = m.Data;
    uint32_t main = 0, side = 0;
    int32_t x = 0;
    // The same bytes serve two parsers. Each result is dereferenced at once, so Cmd has to be set
    // to the parser's own command before the call.
    request.Cmd = FmiCmd::FMI_CTOS_ER_HOUSECARL_BASE_OPERATOR;
    JiLianRequest::Parse(request)->TryCompose(main, side);
    request.Cmd = FmiCmd::FMI_CTOS_ER_SOULPEARL_BASE_OPERATOR;
    SoulPearlRequest::Parse(request)->TryX(x);
    XingHunMessages::ParsePos(m.Data);
}
