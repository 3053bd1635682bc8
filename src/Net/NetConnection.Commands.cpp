/*
 * Turns commands into request messages. HandleCommand passes each to SendCommand, which looks at
 * the record's type, drops it if it needs the world and the phase is another, and otherwise calls
 * the CommandSender overload for that type. An overload packs the fields in the order of the
 * message, adds the result to To.Requests and writes a log line; those of the character screen go
 * to the connection's own functions instead. A message that cannot be built ends as a warning in
 * HandleCommand.
 */
#include "Net/NetConnection.h"

#include "Base/Text.h"
#include "Net/ItemText.h"
#include "Net/ZelkDevLog.h"
#include "Protocol/Game/Core/EnterRoomInfo.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Core/ObjCmd.h"
#include "Protocol/Game/Items/ItemRequests.h"
#include "Protocol/Game/Social/ChatCtoS.h"
#include "Protocol/Game/World/PetMessages.h"
#include "Protocol/Game/World/PkMessages.h"
#include "Protocol/Game/World/RideMessages.h"

namespace Zelk::Net {

using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;
using ArchiveExtensions::Pack;

/// Turns commands into messages: one function for each kind.
struct NetConnection::CommandSender {
    // The sender is made anew for each record and keeps nothing but this reference, so it must not
    // outlive the connection.
    NetConnection& To;

    // ---- the character screen
    void operator()(const CmdListChars&) const { To.ListAll(); }
    void operator()(const CmdCreateChar& c) const { To.CreateCharacter(c); }
    void operator()(const CmdDeleteChar& c) const { To.DeleteCharacter(c); }
    void operator()(const CmdEnterGame& c) const { To.EnterGame(c); }

    void operator()(const CmdLeaveGame& c) const
    {
        constexpr uint16_t ToMenu = 1;
        // The record does not claim to need the world, so this is the only check of its phase. In
        // other phases the command is ignored without a log line.
        if (To._channel->Phase != NetPhase::InWorld && To._channel->Phase != NetPhase::LoadingScene)
            return;
        Add(FMI_CTOS_ER_CLOSE, c.Mode, 0, 0);
        To.Log("GS → 4203 ER_CLOSE ({0})", c.Mode == ToMenu ? "menüye dön" : "çık");
        // Mode 1 leads back to the menu and leaves this false; with another mode it becomes true.
        To._quitting = c.Mode != ToMenu;
        // From here on the check above turns away a second leave command.
        To.SetPhase(NetPhase::Leaving);
    }

    // ---- the scene
    void operator()(const CmdSceneLoaded&) const
    {
        // The mode and the scene are those the connection has noted, not something the command
        // brings along.
        EnterRoomReturn::AddLoaded(To.Requests, To._enterFromMode, To._scene.CurrentScene.Raw);
        To._toldSceneLoaded = true;
        To.Log("GS → 18102 sahne yüklendi");
    }
    void operator()(const CmdRequestObject& c) const
    {
        Add(FMI_CTOS_GS_GET_CREATE_OBJ_DATA, Pack(c.Crid));
        To.Log("GS → 18106 CRID {0} yeniden isteniyor (model yüklendi)", c.Crid);
    }
    void operator()(const CmdQueryOthers&) const { Add(FMI_CTOS_GS_QUERY_OTHER_ACTIVE_OBJ, Pack(Own())); }

    void operator()(const CmdMove& c) const
    {
        constexpr int32_t Steps = 1;
        // Moving and stopping share one body with the target and the height; only the unit
        // differs.
        ObjCmd::Move(Own(), {.TargetX = c.X, .TargetZ = c.Z, .N2 = Steps, .Height = c.Y},
                     c.Stop ? CmdUnit::CMD_UNIT_STOP : CmdUnit::CMD_UNIT_MOVE)
            .AddTo(To.Requests);
    }
    void operator()(const CmdRelive& c) const
    {
        // The type travels in the first para. The other two are filled with NoPara, and there is
        // no body.
        Add(FMI_CTOS_ER_RELIVE, c.Type, NoPara, NoPara);
        To.Log("GS → diriliş isteği (4309) tip {0}", c.Type);
    }

    // ---- talk
    void operator()(const CmdTouchNpc& c) const
    {
        // Pack's arguments follow each other in the body, so their order is the layout, and the
        // closing 0 is a field of its own that must stay.
        Object(CmdUnit::CMD_UNIT_TOUCH_OFF_EVENT, Pack(c.NpcCrid, c.X, c.Z, 0));
        To.Log("GS → NPC {0}'e tıkla (177) ({1:F1}, {2:F1})", c.NpcCrid, c.X, c.Z);
    }
    void operator()(const CmdSelectInquiry& c) const
    {
        Add(FMI_CTOS_ER_SELECTINQUIRY, Pack(c.Index));
        To.Log("GS → diyalog seçimi satır {0} (4277)", c.Index);
    }
    void operator()(const CmdInquiryEnd&) const
    {
        Add(FMI_CTOS_ER_INQUIRYEND);
        To.Log("GS → diyaloğu kapat (4273)");
    }
    void operator()(const CmdChat& c) const
    {
        constexpr size_t MostUnits = 140;
        if (c.Text.empty())
            return;
        // Counts UTF-16 units, not bytes or characters: of a text with 200 units the first 140 are
        // sent.
        const ChatCtoS chat{.Channel = ChatChannel(c.Channel), .Text = Base::Utf16Substring(c.Text, 0, MostUnits)};
        const std::string data = chat.ToArray();
        // Checked on the finished bytes, since they hold more than the text. Because it comes
        // before Add, a message that is too long leaves nothing behind in the requests.
        if (data.size() > HPackClientHeader::MaxDataSize)
            return To.Warn("sohbet çok uzun ({0} B), gönderilmedi", data.size());
        Add(FMI_CTOS_ER_CHAT, data);
        To.Log("GS → sohbet [{0}] {1} (4223, {2} B)", c.Channel, ZelkDevLog::ChatText(chat.Text), data.size());
    }

    // ---- fights and skills
    void operator()(const CmdUseSkill& c) const
    {
        // The record's plain X and Z are the position here, and its Target pair is the aim. They
        // are floats alike, so the compiler would not notice if they were swapped.
        const UseErItemCmd use{.Erid = c.Erid,
                               .TargetCrid = c.TargetCrid,
                               .TargetX = c.TargetX,
                               .TargetZ = c.TargetZ,
                               .SkillId = c.SkillId,
                               .PosX = c.X,
                               .PosZ = c.Z,
                               .Dir = c.Dir};
        use.ToCmd(Own()).AddTo(To.Requests);
        To.Log("GS → saldırı (212) ERID 0x{0:X} hedef {1} beceri {2} konum ({3:F1}, {4:F1}) yön {5:F2}", c.Erid, c.TargetCrid,
               c.SkillId, c.X, c.Z, c.Dir);
    }
    void operator()(const CmdAttackHit& c) const
    {
        Object(CmdUnit::CMD_UNIT_ATTACK_CMD, Pack(c.Unit));
        To.Log("GS → vuruş anı (213) birim {0}", c.Unit);
    }
    void operator()(const CmdLearnSkill& c) const
    {
        // The panel and a 1 go in the paras; the slot follows in the body with a 0 behind it.
        Add(FMI_CTOS_ER_ADDSKILLSTEP, UiPanel::Skill1, 1, NoPara, Pack(c.Slot, 0));
        To.Log("GS → beceri öğren/yükselt (4219) yuva {0}", c.Slot);
    }
    void operator()(const CmdRequestSkillList&) const
    {
        GetUiItemInfoRequest::AddPanel(To.Requests, UiPanel::Skill1);
        To.Log("GS → beceri paneli (4278 {4,1,−1})");
    }
    void operator()(const CmdPkSwitch& c) const
    {
        PkMessages::AddSwitch(To.Requests, c.Mode);
        To.Log("GS → PK kipi (4357) {0}", c.Mode);
    }

    // ---- items and shops
    void operator()(const CmdGetPanel& c) const
    {
        GetUiItemInfoRequest::AddPanel(To.Requests, uint16_t(c.Panel));
        To.Log("GS → 4278 panel {0} isteği", c.Panel);
    }
    void operator()(const CmdGetOpenPanels& c) const { Add(FMI_CTOS_ER_GET_CAN_OPT_ITEM_PANEL, uint16_t(c.Panel), 0, 0); }
    void operator()(const CmdMoveItems& c) const
    {
        // A list that is too long is refused as a whole. Cutting it could carry out one half of a
        // swap.
        if (c.Moves.empty() || c.Moves.size() > UpdateItemPosRequest::MaxMoves)
            return;
        constexpr size_t MostAtOnce = 18;    // a message takes no more; even, since a swap is two moves
        // 30 moves leave as one message of 18 and one of 12. As 18 is even, a swap that begins at
        // an even index stays within one message.
        for (size_t sent = 0; sent < c.Moves.size(); sent += MostAtOnce) {
            const size_t count = std::min(MostAtOnce, c.Moves.size() - sent);
            std::string data;
            // The moves stand end to end with nothing between them; the first para tells how many
            // there are.
            for (size_t i = 0; i < count; i++)
                data += Bytes(c.Moves[sent + i]);
            Add(FMI_CTOS_ER_UPDATEUIITEMPOS, uint16_t(count), 0, 0, data);
        }
        To.Log("GS → 4212 taşı ×{0}: {1}", c.Moves.size(), ToText(c.Moves, "; "));
    }
    void operator()(const CmdUseItem& c) const
    {
        // The item's place goes in the paras, each cut to 16 bits, and the target in the body.
        Add(FMI_CTOS_ER_USEUIITEM, uint16_t(c.Panel), uint16_t(c.X), uint16_t(c.Y), Pack(c.TargetCrid, c.TargetX, c.TargetZ));
        To.Log("GS → 4218 kullan ({0},{1},{2})", c.Panel, c.X, c.Y);
    }
    void operator()(const CmdSplitItem& c) const
    {
        Add(FMI_CTOS_ER_SPLIT_ITEM, Bytes(c.Move) + Pack(c.Count));
        To.Log("GS → 4323 böl {0} ×{1}", Spaced(c.Move), c.Count);
    }
    void operator()(const CmdUniteItem& c) const
    {
        Add(FMI_CTOS_ER_UNITE_ITEM, Bytes(c.Move));
        To.Log("GS → 4325 birleştir {0}", Spaced(c.Move));
    }
    void operator()(const CmdDiscardItem& c) const
    {
        Add(FMI_CTOS_ER_DISCARDUIITEM, 0, 0, 0, Pack(c.X, c.Z));
        To.Log("GS → 4213 yere at ({0:F1}, {1:F1})", c.X, c.Z);
    }
    void operator()(const CmdPickupItem& c) const
    {
        const PickupItemCmd pick{.ItemCrid = c.ItemCrid, .PosX = c.X, .PosZ = c.Z, .Dir = c.Dir};
        pick.ToCmd(Own()).AddTo(To.Requests);
        To.Log("GS → 167 topla: yer eşyası {0} ({1:F1}, {2:F1})", c.ItemCrid, c.X, c.Z);
    }
    void operator()(const CmdNpcTrade& c) const
    {
        enum { Sell = 0, Buy = 2, BuyBack = 3 };
        const bool buys = c.Mode == Buy;
        // Only buying has the longer body with the row and a closing 0. The other modes send the
        // one number, which is an ERID then.
        Add(FMI_CTOS_ER_NPC_TRADEACTION, uint16_t(c.Mode), uint16_t(c.Para2), uint16_t(c.Count),
            buys ? Pack(c.ItemId, c.Row, 0) : Pack(c.ItemId));
        // Serves the log alone: a mode shown as "?" has been added to the requests like the
        // others.
        const char* const mode = c.Mode == Sell ? "sat" : buys ? "al" : c.Mode == BuyBack ? "geri al" : "?";
        To.Log("GS → 4276 dükkân kip {0} ({1}) para2 {2} adet {3} {4}", c.Mode, mode, c.Para2, c.Count,
               buys ? Base::Format("eşya {0} satır {1}", c.ItemId, c.Row) : Base::Format("ERID {0}", c.ItemId));
    }
    void operator()(const CmdNpcTradeEnd&) const
    {
        // Stands where the id of an NPC would go, so the shop can be closed without knowing whose
        // it is.
        constexpr uint32_t AnyNpc = 0xFFFFFFFF;
        Add(FMI_CTOS_ER_NPC_TRADEEND, Pack(AnyNpc));
        To.Log("GS → 4275 dükkânı kapat");
    }

    // ---- mounts and pets
    void operator()(const CmdMount&) const
    {
        MountCmd::Create(Own()).AddTo(To.Requests);
        To.Log("GS → binme hazırlığı (18107 / 137)");
    }
    void operator()(const CmdRideState& c) const
    {
        RideStateRequest::AddTo(To.Requests, RideState(c.State));
        const char* const state = c.State == 0 ? "in" : c.State == 1 ? "bin" : c.State == 2 ? "ekipman yenile" : "?";
        To.Log("GS → binek durumu (4322) {0} ({1})", c.State, state);
    }
    void operator()(const CmdFollowPetMode& c) const
    {
        FollowPetModeRequest::AddTo(To.Requests, c.Mode);
        To.Log("GS → evcil gösterme kipi (4788) {0}", c.Mode);
    }

    // ---- tasks
    void operator()(const CmdQueryTaskList& c) const
    {
        Add(FMI_CTOS_QUERY_TASKLIST, c.Kind, NoPara, NoPara);
        To.Log("GS → görev listesi iste (4301 tür {0})", c.Kind);
    }
    void operator()(const CmdTaskTrace& c) const
    {
        // The id has 32 bits and a para 16, so the lower half goes first and the upper half
        // second: 70000 becomes 4464 and 1. The cast to unsigned comes before the shift so that a
        // negative id does not drag its sign along. On becomes 1 or 0.
        Add(FMI_CTOS_MODIFY_TASKCUE_TRACE, uint16_t(c.TaskId), uint16_t(uint32_t(c.TaskId) >> 16), c.On);
        To.Log("GS → görev izleme (4305) {0} {1}", c.TaskId, c.On ? "aç" : "kapat");
    }
    void operator()(const CmdDelTask& c) const
    {
        Add(FMI_CTOS_ER_DEL_TASK, Pack(c.TaskId));
        To.Log("GS → görevi bırak (4379) {0}", c.TaskId);
    }

    // ---- what has no record of its own
    void operator()(const CmdRaw& c) const
    {
        // A raw message may be meant for either side of the world, so the record decides. Unlike
        // SendCommand, this check warns when it drops something.
        if (To._channel->Phase != NetPhase::InWorld && !c.AllowOutsideWorld)
            return To.Warn("ham {0} oyunda değilken gönderilmedi", c.Cmd);
        Add(c.Cmd, c.P1, c.P2, c.P3, c.Data);
        To.Log("GS → {0} {{{1}, {2}, {3}}} {4} B{5}", c.Cmd, c.P1, c.P2, c.P3, c.Data.size(), Note(c.Note));
    }
    void operator()(const CmdRawObj& c) const
    {
        // Object puts in the own CRID, so a raw command of this kind cannot speak for another
        // object.
        Object(c.Unit, c.Payload);
        To.Log("GS → OBJ_CMD {0} {1} B{2}", c.Unit, c.Payload.size(), Note(c.Note));
    }

private:
    // Asked for anew with each message, so a CRID that has changed since the last one is picked
    // up.
    uint32_t Own() const { return To._scene.CurrentPlayerCrid; }
    void Add(uint16_t cmd, uint16_t p1, uint16_t p2, uint16_t p3, std::string_view data = {}) const
    {
        To.Requests.Add(cmd, p1, p2, p3, data);
    }
    // Fills the paras with NoPara. That is not the same as the zeros which some overloads pass, so
    // the two forms must not be exchanged.
    void Add(uint16_t cmd, std::string_view data = {}) const { Add(cmd, NoPara, NoPara, NoPara, data); }
    void Object(uint32_t unit, std::string payload) const
    {
        ObjCmd{.Cmd = unit, .Crid = Own(), .Payload = std::move(payload)}.AddTo(To.Requests);
    }

    // Source first, then destination. Moving, splitting and uniting share this layout, so a change
    // here reaches all three.
    static std::string Bytes(const ItemMove& m) { return Pack(m.SrcPanel, m.SrcX, m.SrcY, m.DstPanel, m.DstX, m.DstY); }
    // For the log only. It finds the arrow that ToText writes; if that changes, the text stays
    // unspaced.
    static std::string Spaced(const ItemMove& move) { return Base::Replace(ToText(move), "→", " → "); }
    // Brings its own space, so that a line without a note does not end in one.
    static std::string Note(const std::string& note) { return note.empty() ? "" : " " + note; }
};

void NetConnection::HandleCommand(const NetCommand& command)
{
    // Only this kind of error is caught, and others go on to the caller. The overloads log after
    // they add, so the log does not claim a message that failed.
    try {
        SendCommand(command);
    } catch (const Base::ArgumentError& error) {
        Warn("{0} gönderilemedi: {1}", command.TypeName(), error.what());    // too long for a message
    }
}

void NetConnection::SendCommand(const NetCommand& command)
{
    command.Visit([this]<typename T>(const T& record) {
        // The phase is read now and not when the command was given, so an order from inside the
        // world is dropped if the connection has left it since. Nothing is logged then. As this is
        // a plain if, an overload must exist for each record type, whatever its NeedsWorld says.
        if (!T::NeedsWorld || _channel->Phase == NetPhase::InWorld)
            CommandSender{*this}(record);
    });
}

}
