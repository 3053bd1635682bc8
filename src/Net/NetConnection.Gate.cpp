/*
 * Carries the connection from the login server's answer to the character list, and from there into
 * the game and back. ConnectGate sends the login, an accepted login starts ListAll, and the last
 * of its replies opens character selection. HandleMPack is the way in for everything received:
 * game data goes on to HandleGame, the rest to HandleReply. _listing holds the characters between
 * the replies that fill it and the requests that look them up.
 */
#include "Net/NetConnection.h"

#include "Base/Bytes.h"
#include "Base/Errors.h"
#include "Base/Sockets.h"
#include "Net/ZelkServerName.h"
#include "Protocol/NetIp.h"

/// The gate: logging in, its list of lines, and the six characters of an account.
namespace Zelk::Net {

using namespace Protocol::Nfx;
using namespace Protocol::Structs;
using Protocol::NetIp::FromRaw;

namespace {
constexpr uint16_t Slots = 6;
constexpr uint16_t CharacterSize = SBaseCharacterInfo::Size;
}

// ---- logging in

void NetConnection::ConnectGate(LsEnter enter)
{
    // Kept in members because ReachGate connects to them and OnGateList hands them on to find the
    // current line.
    _gateAddress = enter.Ip;
    _gatePort = enter.Port;
    SetPhase(NetPhase::ConnectingGate, Base::Format("{0}:{1}", FromRaw(_gateAddress), _gatePort));
    _gate = ReachGate();
    // The ids start over with the new connection, so this has to come before the first command.
    _writer.ResetIds();
    SetPhase(NetPhase::GateLogin);

    // Through the launcher, the account name comes from the login server's answer and replaces the
    // configured one, which EnterGame later builds into _entering.
    if (enter.Launcher) {
        _cfg.user = enter.GateUser;
        _channel->NewUser.Post(enter.GateUser);
    }
    SBaseLoginInfo login{.UserName = _cfg.user,
                         .UserPass = enter.Launcher ? std::move(enter.GatePass) : _cfg.passwordMd5,
                         .TokenId = int32_t(enter.Token),
                         .ClientVerH = 1};
    std::string bytes = login.ToArray();
    // The password now exists twice, in the record and in the packed bytes. The bytes can be wiped
    // only after Command has read them.
    Base::Wipe(login.UserPass);
    Command(NetMiddleCommand::NMC_LOGIN, 0, 0, 0, bytes);
    Base::Wipe(bytes);
    Command(NetMiddleCommand::NMC_QUERY_GLOBAL_INFO);
    Flush();
    Log("Gate → NMC_LOGIN + NMC_QUERY_GLOBAL_INFO");
}

/// The address that the login server names may be one of its own network: then the gate stands beside the login server.
std::shared_ptr<Base::Socket> NetConnection::ReachGate()
{
    const std::string address = FromRaw(_gateAddress);
    try {
        return Connect(address, _gatePort);
    } catch (const Base::Cancelled&) {
        // A cancelled attempt must not turn into a second one, so this handler stands before the
        // general one.
        throw;
    } catch (const std::exception& error) {
        // The fallback would be the same address again, so the first error is the one to report.
        if (_lsAddress == address)
            throw;
        Warn("Gate {0} erişilemedi ({1}); LS ana makinesi deneniyor", address, error.what());
    }
    // Outside the catch block, so a second failure reaches the caller as its own error. The port
    // stays the one named for the gate.
    return Connect(_lsAddress, _gatePort);
}

// Para1 is 1 on success; otherwise Para2 holds the reason, which goes into both the text and the
// failure code.
void NetConnection::OnGateLogin(const MPack& reply)
{
    if (reply.Header.Para1 != 1)
        return Fail(Base::Format("Gate girişi reddedildi (kod {0})", reply.Header.Para2), NetFail::GateReject,
                    reply.Header.Para2);
    const SBaseClientInfo client = SBaseClientInfo::Read(reply.Data);
    Log("Gate ← NMC_LOGIN_RETURN ok: userId={0} clientId={1}", client.UserId, client.ClientId);
    ListAll();
}

void NetConnection::OnGateList(const MPack& reply)
{
    const uint16_t count = reply.Header.Para2;
    const std::string text = Base::Format("Gate ← 221 Gate durumu ({0} kayıt)", count);
    // An unusable list is reported but doesn't end the connection; login and character list go on
    // without it.
    if (ZelkServerName::OnGateList(reply.Header.Para1 != 0, count, reply.Data, _gateAddress, _gatePort))
        return Log("{0}: hat «{1}» sıra {2}", text, ZelkServerName::Child(), ZelkServerName::ChildIndex());
    Warn("{0} — geçersiz", text);
    Post(GateListFailedEvent{});
}

// ---- requests

void NetConnection::Command(uint16_t cmd, uint16_t p1, uint16_t p2, uint16_t p3, std::string_view data)
{
    _writer.SendCommand(cmd, p1, p2, p3, data);
}

void NetConnection::ListAll()
{
    _listing.clear();
    // Counts replies still to come, not characters: OnListed lowers it for empty slots too, so it
    // must match the number of requests sent below.
    _listPending = Slots;
    for (uint16_t slot = 0; slot < Slots; slot++)
        Command(NetMiddleCommand::NMC_LISTCHARACTER, slot, CharacterSize);
    Log("Gate → 6× NMC_LISTCHARACTER");
}

void NetConnection::CreateCharacter(const CmdCreateChar& c)
{
    constexpr uint8_t FirstMale = 8;
    // A sex of 0 or 1 is kept. Any other value is replaced by one that follows from the
    // profession: 7 gives 1, 8 gives 0.
    const uint8_t sex = c.Sex <= 1 ? c.Sex : c.Profession < FirstMale ? 1 : 0;
    SBaseCharacterInfo info{.CharacterName = c.Name, .Profession = c.Profession, .Scenario = c.Scene, .Sex = sex};
    info.SetExtraInfo({.BirthSceneId = c.Scene, .Flag = SChaExtraInfo::FlagNewCha});
    // Raised before the request goes out and lowered by OnCreated or OnDeleted, whether the change
    // succeeded or not.
    _changesCharacters = true;
    Command(NetMiddleCommand::NMC_CREATECHARACTER, uint16_t(c.Slot), 0, 0, info.ToArray());
    Log("Gate → NMC_CREATECHARACTER '{0}' slot {1} meslek {2} cinsiyet {3}", c.Name, c.Slot, c.Profession, sex);
}

void NetConnection::DeleteCharacter(const CmdDeleteChar& c)
{
    constexpr const char* NoPassword = "0";    // where one is needed and none was given
    SBaseCharacterInfo info = c.Info.value_or(SBaseCharacterInfo());
    // A password that came with the record is dropped. One is sent only if the record says that it
    // uses one, and then it's the one given with this command.
    info.CharacterPw.clear();
    if (info.CharacterPwIsUsed)
        info.CharacterPw = c.Password.empty() ? NoPassword : c.Password;
    _changesCharacters = true;
    Command(NetMiddleCommand::NMC_DELETECHARACTER, uint16_t(c.Slot), CharacterSize, 0, info.ToArray());
    Log("Gate → NMC_DELETECHARACTER slot {0}", c.Slot);
}

void NetConnection::EnterGame(const CmdEnterGame& c)
{
    const auto slot = std::ranges::find(_listing, c.Slot, &CharSlot::Slot);
    // Host, port, block, account and character together tell this character from others.
    // OnEnterGame hands the text out with its event. A slot that isn't in _listing is named by its
    // number.
    _entering = Base::Format("{0}:{1}/{2}/{3}/{4}", _cfg.lsHost, _cfg.lsPort, _cfg.launchBlock, _cfg.user,
                             slot == _listing.end() ? std::to_string(c.Slot) : slot->Info.CharacterName);
    _scene.Objects.clear();
    // _itemsRequested is reset here but not on a change of scene, so OnOwnAccepted asks for the
    // login panels once for each entry into the game.
    _ownReady = _itemsRequested = _ownRequeried = _pingOutstanding = false;
    Command(NetMiddleCommand::NMC_ENTERGAME, uint16_t(c.Slot), 0, 0, SEnterGameExtraInfo().ToArray());
    SetPhase(NetPhase::EnteringGame, Base::Format("slot {0}", c.Slot));
    Log("Gate → NMC_ENTERGAME slot {0}", c.Slot);
}

// ---- replies

void NetConnection::HandleMPack(const MPack& mpack)
{
    if (_channel->Stop)
        return;
    // Packs that aren't data are the gate's own replies. Data packs carry game messages, and one
    // pack may yield several or none.
    if (mpack.Header.Type != MPackType::MPT_DATA)
        return HandleReply(mpack);
    // One of them may end the connection. After the farewell only what somebody says still reaches the player: an invitation,
    // a blow or a new scene would be the next character's.
    for (SPackMessage& message : _sreader.Feed(mpack.Data))
        if (!_channel->Stop && (_channel->Phase != NetPhase::Leaving || message.Cmd == Protocol::Game::FmiCmd::FMI_STOC_CHAT))
            HandleGame(std::move(message));
}

void NetConnection::HandleReply(const MPack& reply)
{
    const MPackHeader& h = reply.Header;
    // Para0 names the command that is answered. Heartbeat replies are dropped without a log line;
    // unknown ones are only logged.
    switch (h.Para0) {
    case NetMiddleCommand::NMC_LOGIN_RETURN: return OnGateLogin(reply);
    case NetMiddleCommand::NMC_LISTCHARACTER_RETURN: return OnListed(reply);
    case NetMiddleCommand::NMC_CREATECHARACTER_RETURN: return OnCreated(reply);
    case NetMiddleCommand::NMC_DELETECHARACTER_RETURN: return OnDeleted(reply);
    case NetMiddleCommand::NMC_ENTERGAME_RETURN: return OnEnterGame(reply);
    case NetMiddleCommand::NMC_LEAVEGAME_RETURN: return OnLeftGame(reply);
    case NetMiddleCommand::NMC_QUERY_GAOBAL_INFO_RETURN: return OnGateList(reply);
    case NetMiddleCommand::NMC_HEARTBEAT_RETURN: return;
    }
    Log("Gate ← komut {0} ({1},{2},{3})", h.Para0, h.Para1, h.Para2, h.Para3);
}

void NetConnection::OnListed(const MPack& reply)
{
    // A failed or short reply adds no character but is still counted below, otherwise the list
    // would never be finished.
    if (reply.Header.Para1 == 1 && reply.HasData(CharacterSize))
        _listing.push_back({reply.Header.Para2, SBaseCharacterInfo::Read(reply.Data)});
    // Compares the value before the decrement: with six requests, 6 down to 2 return here and 1,
    // the last reply, goes on.
    if (_listPending-- != 1)
        return;
    // Sorts a copy, since replies needn't come in slot order. _listing stays filled for EnterGame
    // and OnDeleted.
    CharListEvent list{_listing};
    std::stable_sort(list.Slots.begin(), list.Slots.end(), [](const CharSlot& a, const CharSlot& b) { return a.Slot < b.Slot; });
    for (const auto& [slot, info] : list.Slots)
        Log("  slot {0}: '{1}' meslek={2} sv={3} sahne={4}", slot, info.CharacterName, info.Profession, info.Level,
            info.Scenario);
    SetPhase(NetPhase::CharSelect, Base::Format("{0} karakter", list.Slots.size()));
    Post(std::move(list));
}

void NetConnection::OnCreated(const MPack& reply)
{
    // Nothing is added to _listing here; a new character gets into it through ListAll.
    _changesCharacters = false;
    const bool ok = reply.Header.Para1 == 1;
    if (ok)
        Log("Gate ← karakter oluşturuldu (slot {0})", reply.Header.Para2);
    else
        Warn("Gate ← oluşturma BAŞARISIZ kod={0}", reply.Header.Para2);
    Post(CreateCharResultEvent{ok, reply.Header.Para2});
}

void NetConnection::OnDeleted(const MPack& reply)
{
    _changesCharacters = false;
    const bool ok = reply.Header.Para1 == 1;
    if (ok) {
        Log("Gate ← karakter silindi (slot {0})", reply.Header.Para2);
        // Without this, EnterGame could still find the deleted character's name under its slot.
        std::erase_if(_listing, [&](const CharSlot& slot) { return slot.Slot == reply.Header.Para2; });
    } else {
        Warn("Gate ← silme BAŞARISIZ kod={0}", reply.Header.Para2);
    }
    Post(DeleteCharResultEvent{ok, reply.Header.Para2});
}

void NetConnection::OnEnterGame(const MPack& reply)
{
    const MPackHeader& h = reply.Header;
    if (h.Para1 == 1) {
        Log("Gate ← NMC_ENTERGAME_RETURN ok: charId={0} sahne={1}", h.Para2, h.Para3);
        // The phase stays EnteringGame on success; ENTERROOM moves it on to LoadingScene.
        return Post(EnterGameEvent{.Ok = true, .CharId = h.Para2, .Scene = h.Para3, .Character = _entering});
    }
    Warn("Gate ← NMC_ENTERGAME_RETURN BAŞARISIZ kod={0}", h.Para2);
    Post(EnterGameEvent{.ErrorCode = h.Para2});
    SetPhase(NetPhase::CharSelect, Base::Format("oyuna giriş reddedildi ({0})", h.Para2));
}

void NetConnection::OnLeftGame(const MPack& reply)
{
    Log("Gate ← NMC_LEAVEGAME_RETURN para1={0}", reply.Header.Para1);
    _scene.Objects.clear();
    _ownReady = _quitting = false;
    // Leaving the Leaving phase also ends the chat-only filter in HandleMPack, so the objects and
    // flags of the old character are cleared first.
    SetPhase(NetPhase::CharSelect, "menüye dönüldü");
    Post(LeftGameEvent{reply.Header.Para1});
}

}
