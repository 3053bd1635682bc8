/*
 * Serves one client at the gate, from his login through the character screen into the game.
 * Incoming bytes become packs: commands go to OnCommand, and the rest is split into requests for
 * the world. Replies to commands leave at once, while the world's messages gather in _game until
 * Flush. _account and _player show how far the client has come, and Retire undoes both. The
 * account points back to its line, by which a new login finds the old one and ends it.
 */
#include "Server/Core/GateLine.h"

#include "Base/Text.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Core/HPackChain.h"
#include "Protocol/NetIp.h"
#include "Protocol/Structs/GateRecords.h"
#include "Server/Core/Player.h"
#include "Server/Social/People.h"

namespace Server {

using namespace Zelk::Protocol;
using namespace Zelk::Protocol::Nfx;
using namespace Zelk::Protocol::Structs;

namespace {

// Sent as the second parameter of a reply whose first is 0.
enum Refusal : uint16_t { NameTaken = 1011, Busy = 1014, NotVerified = 1015, WrongPassword = 1018 };

// Counted in UTF-16 units and not in bytes: "Şükrü" has 5, though it takes 8 bytes in UTF-8.
constexpr size_t LongestName = 14;
constexpr std::string_view OwnName = "Sunucu";    // as the server signs its lines

/// How the character screen shows a character.
SBaseCharacterInfo Describe(const Character& who)
{
    // The screen learns only whether there is a password, not the password itself.
    SBaseCharacterInfo info{.CharacterName = who.Name,
                            .CharacterPwIsUsed = !who.Password.empty(),
                            .Profession = uint8_t(who.Profession),
                            .Scenario = who.Scene,
                            .Level = uint16_t(who.Level),
                            .Sex = who.Sex,
                            .Money = who.Money,
                            .Exp = who.Exp,
                            .CharacterId = int32_t(who.GlobalId),
                            .GlobleCharacterId = int32_t(who.GlobalId)};
    info.SetExtraInfo({.HairType = who.Hair, .FaceType = who.Face});
    return info;
}

}

GateLine::GateLine(std::unique_ptr<Zelk::Base::Socket> socket, const Tamper& tamper, Accounts& accounts, GameWorld& world,
                   uint16_t port)
    : ServerLine(std::move(socket), tamper), _accounts(accounts), _world(world), _port(port)
{}

GateLine::~GateLine() { Retire(); }

void GateLine::Retire()
{
    // The pointer is null before the world is called, so a second Retire, as from the destructor
    // after Dismiss, does not leave twice.
    if (_player)
        _world.Leave(*std::exchange(_player, nullptr));
    if (_account)
        std::exchange(_account, nullptr)->Line = nullptr;
    Close();
}

/// Else he would look for the fault in his network.
void GateLine::Dismiss()
{
    constexpr uint16_t cameInElsewhere = 1;
    try {
        if (_player)
            _player->SayWhyItEnds(cameInElsewhere);
        // The farewell only waits in _game so far, and Retire closes the line: it has to go out
        // now.
        Flush();
    } catch (const std::exception&) {}    // the line may be broken already
    Retire();
}

void GateLine::OnBytes(std::string_view bytes)
{
    _in.Append(bytes);
    // One read may bring several packs or a part of one; the reader keeps the rest. A pack may
    // also close the line, and those after it are then left alone.
    for (std::optional<MPack> mpack = _in.TryRead(); mpack && !Closed(); mpack = _in.TryRead())
        if (mpack->Header.Type == MPackType::MPT_COMMAND)
            OnCommand(*mpack);
        else
            OnGameData(mpack->Data);
}

void GateLine::OnCommand(const MPack& command)
{
    const MPackHeader& h = command.Header;
    if (h.Para0 == NetMiddleCommand::NMC_LOGIN)
        return Login(command);
    if (h.Para0 == NetMiddleCommand::NMC_HEARTBEAT)
        return Reply(NetMiddleCommand::NMC_HEARTBEAT_RETURN, 0, 0);
    // Login and heartbeat are answered without an account. The commands below rely on one, as
    // CharacterAt does not check.
    if (!_account)
        return;
    switch (h.Para0) {
    case NetMiddleCommand::NMC_QUERY_GLOBAL_INFO: return SendLines();
    case NetMiddleCommand::NMC_LISTCHARACTER: return List(h.Para1);
    case NetMiddleCommand::NMC_CREATECHARACTER: return Create(command);
    case NetMiddleCommand::NMC_DELETECHARACTER: return Delete(command);
    case NetMiddleCommand::NMC_ENTERGAME: return Enter(h.Para1);
    }
    _world.Log(Zelk::Base::Format("{0} asks the gate for {1}: ignored", _account->Name, h.Para0));
}

// Overtakes game messages that still wait in _game; where the order matters, Flush has to come
// first, as in Leave.
void GateLine::Reply(uint16_t command, uint16_t p1, uint16_t p2, uint16_t p3, std::string_view data)
{
    _out.SendCommand(command, p1, p2, p3, data);
    Send({.FromGate = true, .Number = command, .Bytes = _out.Flush()});
}

// ---- the account

void GateLine::Login(const MPack& command)
{
    const auto login = SBaseLoginInfo::Read(command.Data);
    Account* const account = _accounts.Redeem(uint32_t(login.TokenId), login.UserName, login.UserPass);
    // A line that already has an account is refused too: it keeps the one it has.
    if (!account || _account)
        return Reply(NetMiddleCommand::NMC_LOGIN_RETURN, 0, NotVerified);
    // Before the account is taken over: the old line saves its player into the character and sets
    // Line to null, which would otherwise wipe out the pointer to this one.
    if (account->Line)
        account->Line->Dismiss();
    _account = account;
    _account->Line = this;
    const SBaseClientInfo client{.ClientId = 1, .UserName = _account->Name, .UserId = 1};
    Reply(NetMiddleCommand::NMC_LOGIN_RETURN, 1, 0, 0, client.ToArray());
}

void GateLine::SendLines()
{
    // 4 bytes of address, three numbers of 2 and 32 for the name make 42.
    Game::ArchiveWriter line(42);
    line.U32(NetIp::ToRaw("127.0.0.1"));
    line.U16(_port);
    line.U16(1);
    line.U16(1);
    Wire::WriteAnsi(line.Window(32), 32, Name);
    Reply(NetMiddleCommand::NMC_QUERY_GAOBAL_INFO_RETURN, 1, 1, 0, line.WrittenSpan());
}

Character* GateLine::CharacterAt(uint16_t slot) const
{
    // A slot out of range looks the same as an empty one.
    return slot < Account::Slots ? _account->Characters[slot].get() : nullptr;
}

void GateLine::List(uint16_t slot)
{
    const Character* const who = CharacterAt(slot);
    if (who)
        People::Meet(_world, *who);
    Reply(NetMiddleCommand::NMC_LISTCHARACTER_RETURN, who != nullptr, slot, 0, who ? Describe(*who).ToArray() : "");
}

void GateLine::Create(const MPack& command)
{
    const uint16_t slot = command.Header.Para1;
    const auto wanted = SBaseCharacterInfo::Read(command.Data);
    // Trimmed first, so a name of blanks has length 0 and is refused.
    const std::string name(Zelk::Base::Trim(wanted.CharacterName));
    const size_t length = Zelk::Base::Utf16Length(name);
    if (length < 1 || length > LongestName || Zelk::Base::EqualsIgnoreCase(name, OwnName) || _accounts.FindCharacter(name))
        return Reply(NetMiddleCommand::NMC_CREATECHARACTER_RETURN, 0, NameTaken);
    // The range needs its own test, as CharacterAt gives null beyond it and the slot would pass
    // for free. The profession is tested before the cast below.
    if (slot >= Account::Slots || CharacterAt(slot) || wanted.Profession > uint8_t(Game::Profession::NanYuLiu2))
        return Reply(NetMiddleCommand::NMC_CREATECHARACTER_RETURN, 0, Busy);

    auto who = _world.NewCharacter(name, Game::Profession(wanted.Profession), wanted.Scenario);
    // Replaces the sex that NewCharacter derived from the profession.
    who->Sex = wanted.Sex;
    who->Hair = wanted.ExtraInfo().HairType;
    who->Face = wanted.ExtraInfo().FaceType;
    _account->Characters[slot] = std::move(who);
    Reply(NetMiddleCommand::NMC_CREATECHARACTER_RETURN, 1, slot);
}

void GateLine::Delete(const MPack& command)
{
    const uint16_t slot = command.Header.Para1;
    const Character* const who = CharacterAt(slot);
    // Not during a game, because the player in the world works on a Character held by one of these
    // slots.
    if (!who || _player)
        return Reply(NetMiddleCommand::NMC_DELETECHARACTER_RETURN, 0, Busy);
    if (!who->Password.empty() && SBaseCharacterInfo::Read(command.Data).CharacterPw != who->Password)
        return Reply(NetMiddleCommand::NMC_DELETECHARACTER_RETURN, 0, WrongPassword);
    // Before the reset, which frees the character and his id with him.
    People::Forget(_world, who->GlobalId);
    _account->Characters[slot].reset();
    Reply(NetMiddleCommand::NMC_DELETECHARACTER_RETURN, 1, slot);
}

// ---- the game

void GateLine::Enter(uint16_t slot)
{
    Character* const who = CharacterAt(slot);
    if (!who || _player)
        return Reply(NetMiddleCommand::NMC_ENTERGAME_RETURN, 0, Busy);
    // Leaves at once, while what the world says on his arrival waits for Flush: the client hears
    // that he is in before the first game message.
    Reply(NetMiddleCommand::NMC_ENTERGAME_RETURN, 1, uint16_t(who->GlobalId), who->Scene);
    // The function holds this line, so the player must not outlive it; the destructor sees to that
    // through Retire.
    _player = &_world.Enter(*who, [this](const SPackMessage& message) { _game.Add(message); });
}

void GateLine::Leave(uint16_t mode)
{
    constexpr uint16_t ToMenu = 1;
    _world.Leave(*std::exchange(_player, nullptr));
    // Sends the last messages of the game before the line closes or the menu is confirmed. On the
    // way to the menu the account stays, and he may enter again.
    Flush();
    if (mode != ToMenu)
        return Close();
    Reply(NetMiddleCommand::NMC_LEAVEGAME_RETURN, mode, 0);
}

void GateLine::OnGameData(std::string_view block)
{
    for (const Game::HPackMessage& request : Game::HPackChain::Parse(block)) {
        // Asked anew for each request, since a close in the middle of a block leaves no player for
        // the rest.
        if (!_player)
            return;
        if (request.Cmd == Game::FmiCmd::FMI_CTOS_ER_CLOSE)
            Leave(request.Para1);
        else
            _world.Handle(*_player, request);
    }
}

void GateLine::Flush()
{
    for (const std::string& block : _game.Flush())
        _out.Push(Game::SPackChainWriter::ToMPack(block));
    // All blocks of the round go out in one send, and a round without any sends nothing.
    if (_out.HasPending())
        Send({.FromGate = true, .IsGameData = true, .Bytes = _out.Flush()});
}

}
