/*
 * Sends one server message to all the crafting modules and then asks them for previews and texts,
 * so that state left by a damaged message is used and not just stored. The modules share a link
 * and are made before the message is said. The seeds are results and notices of the crafts,
 * followed by messages that put an item into a panel, without which the previews would have little
 * to work on. Two readers also get the input directly, one the raw bytes and one the payload
 * alone.
 */
#include "Features/Forge/ZelkCurse.h"
#include "Features/Forge/ZelkFirstGuide.h"
#include "Features/Forge/ZelkGemCompose.h"
#include "Features/Forge/ZelkNpcCompound.h"
#include "Features/Forge/ZelkPharmacy.h"
#include "Features/Forge/ZelkRepair.h"
#include "Features/Forge/ZelkSuccessBoost.h"
#include "Features/Forge/ZelkWarFlag.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Fuzz/Fuzz.h"
#include "Fuzz/Messages.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "Protocol/Game/Items/ItemMessages.h"

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;

std::vector<std::string> Fuzz::Seeds()
{
    using namespace EquipStoveMessages;
    std::vector<SPackMessage> messages = {
        CheckupReturn(1),
        CompoundReturn(11),
        ItemUpdateReturn(2),
        DecomposeReturn(2),
        SpecialFlag(8, false),
        FirstOperation(3, {290017, 423128}),
        OpenPanel(16, 0, NoPara, NoPara),
        EquipCardMessages::Result(4, 2, 1, 4),
        CrystalMessages::ComposeResult(0),
        CrystalMessages::UpResult(1),
        CrystalMessages::ItemGot(423129),
        GemComposeMessages::Result(2),
        CurseMessages::UndoReturn(1),
        {FmiCmd::FMI_STOC_NPC_COMMONCOMPOUD_BEGINE, 0, 0, 0, Pack(135, -1, 134, 127, -1)},
        {FmiCmd::FMI_STOC_NPC_COMMONCOMPOUD_DEAL, 0, 1234, 1},
        {FmiCmd::FMI_STOC_MATERIAL_COMPOSE_RETURN, 0, 5, 0},
        {FmiCmd::FMI_STOC_SEL_MATERIAL_COMPOSE_PRO_TYPE_RETURN, 2, 0, 0},
        ItemMessages::SetMoneyChanged(17, 100, -20, 0, 0),
        {FmiCmd::FMI_STOC_JINGSHI_SUCCESSRATE_INFO, 0, 0, 0,
         Pack(uint8_t(0), uint8_t(1), 7, 9000, int64_t(1), uint8_t(3)) + "abcdef"},
        {FmiCmd::FMI_STOC_FlagLevelUp_RETURN, 1, 0, 0, std::string(46, '\1')},
    };
    // One message for each panel, each with the same item; only one message is said per run, so a
    // run fills at most the panel of its own message.
    for (const uint8_t panel : {8, 16, 60, 65, 75, 83}) {
        ItemWholeInfo item;
        item.Erid = 1;
        item.ExcelId = 310201;
        item.Panel = panel;
        // The counts and the list must agree: one hole, one gem, and that gem in hole 1.
        item.CardHoleCount = item.GemNumber = 1;
        item.Gems.emplace_back().HoleIndex = 1;
        // One item gives at least one message, and the first is all the seed needs.
        messages.push_back(ItemMessages::UpdateUiItem(panel, {item}, false, false).front());
    }
    return Inputs(messages);
}

/// A number, three parameters and a payload to all modules of the crafts; then they look at what lies in their panels.
void Fuzz::Run(std::string_view input)
{
    // Gets the whole input, number and parameters included, while the reader below gets only what
    // ToMessage left as payload.
    CrystalMessages::ParseCompose(input);
    const SPackMessage m = ToMessage(input);
    Ztl::ZelkSuccessBoost::Read(m.Data);

    TestData::ModuleLink server;
    // Set by hand before the modules are made, so that they find themselves in the world from the
    // start.
    server.Link.InWorld = true;
    Ztl::ZelkZtl forge(server.Link);
    Ztl::ZelkZtlCard cards(server.Link);
    Ztl::ZelkZtlCrystal crystals(server.Link);
    Ztl::ZelkFirstGuide guide(server.Link);
    Ztl::ZelkSuccessBoost boosts(server.Link);
    Ztl::ZelkWarFlag flag(server.Link);
    Repair::ZelkRepair repair(server.Link);
    GemCompose::ZelkGemCompose gems(server.Link);
    Curse::ZelkCurse curse(server.Link);
    Craft::ZelkNpcCompound compound(server.Link);
    Craft::ZelkPharmacy pharmacy(server.Link);
    server.Say(m);

    // The results are thrown away: what counts is that a preview can be worked out and put into
    // words from any state, with empty panels too.
    forge.PreviewRefine().ToString();
    forge.PreviewCompound().ToString();
    crystals.PreviewCompose().ToString();
    gems.Preview().ToString();
    // Equip is passed on as it is, whether or not the message has put an item there.
    Curse::ZelkCurse::TooltipLine(curse.Equip());
    // All four previews are worked out before the first is put into words, as the list is complete
    // before the loop begins.
    for (const auto& preview :
         {cards.PreviewStiletto(2), cards.PreviewEmbed(1), cards.PreviewClear(1), cards.PreviewUpLevel(1, true)})
        preview.ToString();
}
