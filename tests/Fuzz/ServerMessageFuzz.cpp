/*
 * Treats arbitrary bytes as a chain of server packs and hands each message to the connection, the
 * client checks and a wide range of payload readers, whatever its command. Seeds builds messages
 * with the same protocol code that the readers have to match. Run keeps one scene state and one
 * connection for the whole input, so earlier messages affect how later ones are handled. Calls
 * that may reject their input are wrapped in MayRefuse one by one; the others have to cope with
 * bad bytes by themselves.
 */
#include "Fuzz/Fuzz.h"
#include "Net/NetConnection.h"
#include "Protocol/Game/Core/ClientCheck.h"
#include "Protocol/Game/Core/EnterRoomInfo.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/SPackChainReader.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/Social/ChatStoC.h"
#include "Protocol/Game/Social/PlayerInfoMessages.h"
#include "Protocol/Game/Social/RoomText.h"
#include "Protocol/Game/World/AppearanceMessages.h"
#include "Protocol/Game/World/AttribMessages.h"
#include "Protocol/Game/World/AutoPathMessages.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/GatherMessages.h"
#include "Protocol/Game/World/NpcChatMessages.h"
#include "Protocol/Game/World/NpcObjectBuilder.h"
#include "Protocol/Game/World/PetMessages.h"
#include "Protocol/Game/World/PkMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Protocol/Game/World/RideMessages.h"
#include "Protocol/Game/World/ShortcutMessages.h"
#include "Protocol/Game/World/SkillMessages.h"
#include "Protocol/Game/World/TaskMessages.h"
#include "Protocol/Game/World/UpdateObjReader.h"

using namespace Zelk::Protocol::Game;

namespace {

// Builds a player with a name, a scene, one piece of equipment and a 32-byte state flag, so that
// the seeds made from it contain these parts with real content and not just defaults.
PlayerSpawn Player()
{
    PlayerSpawn player{.Crid = 7, .Name = "Ali", .Scene = SceneId::Create(5, 1)};
    player.Equipment[3] = EquipmentInfo{.ShapeId = 1};
    player.StateFlag = std::string(32, 'x');
    return player;
}

// Tries the payload as a Record twice: from its first byte, and again from its fifth. Each attempt
// has its own MayRefuse, so a refusal of the first doesn't prevent the second.
template <typename Record>
void Read(const SPackMessage& m)
{
    Fuzz::MayRefuse([&] { ArchiveExtensions::FromBytes<Record>(m.Data); });
    // The size test keeps substr within the payload and leaves it at least one byte: 5 bytes give
    // a view of 1, while 4 would give an empty one and are skipped.
    if (m.Data.size() > 4)    // behind an object's id
        Fuzz::MayRefuse([&] { ArchiveExtensions::FromBytes<Record>(std::string_view(m.Data).substr(4)); });
}

// The fold over the comma operator calls Read for each listed type in order, so a new record type
// is covered by adding its name to a list in Run.
template <typename... Record>
void ReadEach(const SPackMessage& m)
{
    (Read<Record>(m), ...);
}

}

std::vector<std::string> Fuzz::Seeds()
{
    const PlayerSpawn player = Player();
    ItemWholeInfo item;
    // Hire and Box are optional parts and Gems is a list; filling them puts their bytes into the
    // seed, where a default item would leave them out.
    item.Hire.emplace();
    item.Box.emplace();
    item.Gems.resize(1);
    PropBlock block;
    // Called for its effect on block, which gets a plain number and then the skill flags. The
    // result is dropped, and block itself goes into UpdateObj below.
    SkillMessages::SkillState(block.I32(3, 1), SkillStateFlags().Set(9, true, true));
    std::vector<std::string> seeds;
    // Builders that return a list of messages are indexed with [0], so the seed takes just the
    // first message of each.
    for (const SPackMessage& message : {
             PlayerObjectBuilder::BuildEnterRoom(player).ToSPack(1, 0),
             PlayerObjectBuilder::BuildCreateObj(player, EnterRoomType::FromOutsideGame),
             NpcObjectBuilder::BuildCreateObj({.Kind = NpcKind::Monster, .ObjType = ErActorType::Hireling}),
             NpcObjectBuilder::BuildCreateObj({.Kind = NpcKind::ItemBox}),
             GsMessages::InitPlayerData({}),
             GsMessages::Move(7, {}),
             CombatMessages::DoAttack(7, {}),
             CombatMessages::Death(7, {}),
             CombatMessages::UpdateObj({block, {}}),
             ItemMessages::UpdateUiItem(1, {item}, true, false)[0],
             ItemMessages::CreateItemObj(1, 2, {}, 0, 3),
             ItemMessages::PickItem({}, 0),
             ChatStoC{.Channel = ChatChannel::Near, .Text = "hi", .SpeakerName = "A", .Attachments = {{}}}.ToSPack(
                 ChatShowPos::Chat),
             NpcChatMessages::ShowInquiry({.Options = {{.TextId = 1, .Params = {{1, 2}}}}}, 1),
             TaskMessages::Single({.Placeholders = {1, 2}}, TaskEvent::Accept, 0),
             SkillMessages::AbnormityData(7, 1, 2, {{1, 2, 3}}),
             PkMessages::KilledBy(7, "Ali"),
             RideMessages::Ride(7, 1, RideState::Horse),
             AppearanceMessages::DressMode(7, true),
             GatherMessages::DoCollection(7, 1, 1, 2),
             AttribMessages::WashPointList({true}, true),
             ShortcutMessages::List({{}, {}})[0],
             PlayerInfoMessages::State(126, 1, 0, OtherPlayerInfo{.Name = "Ali"}),
             PlayerInfoMessages::State(126, 1, 1, OtherPlayerEquip()),
         })
        seeds.push_back(message.ToArray());
    return seeds;
}

/// All that the server says goes to every reader: each may refuse it, none may fail in another way.
void Fuzz::Run(std::string_view input)
{
    ClientSceneState state;
    // The connection gets a channel of its own and is driven by HandleGame directly, without a
    // socket being opened here.
    Zelk::Net::NetConnection connection(std::make_shared<Zelk::Net::NetChannel>(), {});
    // One input may hold several messages. As state lives outside the loop, an enter-room message
    // can prepare what a later create or remove message then acts on.
    for (const SPackMessage& m : SPackChainReader().Feed(input)) {
        // A refusal here is caught for this message alone, so the readers below still get to see
        // it.
        MayRefuse([&] { connection.HandleGame(m); });
        ClientCheck::CheckEnterRoom(m, state);
        ClientCheck::CheckCreateObj(m, state);
        ClientCheck::ApplyRemove(m, state);
        ReadEach<SoldierInitData, MonsterInitData, FuncNpcInitData, ItemObjInitData, ItemBoxInitData, PlayerDataInitData>(m);
        ReadEach<MoveInfo, IdleInfo, SetPosInfo, MuRectifyInfo, DoAttackInfo, DamageInfo, DeathInfo, EquipmentInfo, RideInfo>(m);
        ReadEach<CreateObjPayload, EnterRoomInfo, NpcChatInfo, OtherPlayerInfo, OtherPlayerEquip, OtherPlayerFashion>(m);
        MayRefuse([&] { ChatStoC::Parse(m.Data); });
        MayRefuse([&] { UpdateObjReader::Parse(m.Para1, m.Data); });
        MayRefuse([&] { TaskMessages::Parse(m); });
        MayRefuse([&] { SkillMessages::ParseAbnormity(m); });
        MayRefuse([&] { PkMessages::ParseKilledBy(m); });
        MayRefuse([&] { AttribMessages::ParseWashPointList(m); });
        MayRefuse([&] { ShortcutMessages::ParseList(m); });
        // RoomText reads from an open archive and not from a whole message, so the reader is made
        // inside the guarded call, over the same payload.
        MayRefuse([&] {
            ArchiveReader reader(m.Data);
            RoomText::Get(reader, 20);
        });
        // From here on the readers are called without MayRefuse. They have to report bad bytes
        // through their result, as an exception would end the run.
        SkillStateFlags::FromPropValue(m.Data);
        PickItemInfo::Parse(m.Data);
        ChatItemLink::Parse(m.Data);
        AppearanceMessages::TryParseChangeEquipment(m);
        AppearanceMessages::TryParseMode(m, m.Para1);
        AutoPathMessages::ParseFindPathNpcId(m);
        // This and consumed are just places for the readers to write to; Run doesn't use what ends
        // up in them.
        uint32_t crid = 0;
        RideInfo::TryParse(m, crid);
        GatherMessages::TryParseDoCollection(m, crid);
        int32_t consumed = 0;
        ItemWholeInfo::TryRead(m.Data, consumed);
    }
}
