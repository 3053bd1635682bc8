/*
 * Sorts each connection event to the branch that keeps the client's own state in step with it: the
 * phase, the character list and the units in view. An event without a branch here changes nothing.
 * Units are kept in Others and Npcs under the server's crid, and moves and removals look them up
 * there. A lost connection and a left game both go through ClearWorld, which also makes a running
 * map load stale. A created character asks for a new list, and OnCharList may then enter the game
 * by itself.
 */
#include "Game/Client/ZelkGameClient.h"
#include "Base/Format.h"
#include "Engine/Core/Background.h"
#include "Engine/Core/Node.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Net/ZelkServerName.h"

// What the connection's events do to the client itself, before anybody else hears of them.
namespace Zelk::Game {

using Base::Format;
using Net::NetPhase;

void ZelkGameClient::OnNetCore(const NetEvent& event)
{
    if (const auto* move = event.As<Net::ObjMoveEvent>())    // by far the most frequent
        OnMove(*move);
    else if (const auto* log = event.As<Net::LogEvent>())
        AddLog(log->Text, log->Warning);
    else if (event.Is<Net::GateListFailedEvent>())
        UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Modal, "giris",
                                ZelkTexts::TryGet(Net::ZelkServerName::ListFailedText).value_or(""),
                                Format("{0}:G.GATE.LISTE", Net::ZelkServerName::ListFailedText));
    else if (const auto* phase = event.As<Net::PhaseEvent>())
        OnPhase(*phase);
    else if (const auto* characters = event.As<Net::CharListEvent>())
        OnCharList(*characters);
    else if (const auto* deleted = event.As<Net::DeleteCharResultEvent>())
        OnDeleted(*deleted);
    else if (const auto* created = event.As<Net::CreateCharResultEvent>())
        OnCreated(*created);
    else if (const auto* room = event.As<Net::EnterRoomEvent>())
        OnEnterRoom(*room);
    else if (const auto* self = event.As<Net::SelfObjectEvent>())
        OnSelf(*self);
    else if (const auto* player = event.As<Net::PlayerObjectEvent>())
        OnOtherPlayer(*player);
    else if (const auto* npc = event.As<Net::NpcObjectEvent>())
        OnNpc(*npc);
    else if (const auto* pos = event.As<Net::ObjPosEvent>())
        OnPos(*pos);
    else if (const auto* removed = event.As<Net::ObjRemovedEvent>())
        OnRemoved(*removed);
    else if (const auto* ping = event.As<Net::PingEvent>())
        PingMs = ping->RttMs;
    else if (const auto* page = event.As<Net::DialogPageEvent>())
        FaceForDialog(DialogNpcCrid = uint32_t(page->NpcCrid));
    else if (event.Is<Net::DialogEndEvent>())
        DialogNpcCrid = 0;
    else if (event.Is<Net::LeftGameEvent>()) {
        // ClearWorld leaves EnteredSlot as it is; OnCharList enters a slot by itself only while
        // that is negative.
        ClearWorld();
        ListCharacters();    // with what the character has become
    }
}

void ZelkGameClient::OnPhase(const Net::PhaseEvent& event)
{
    Phase = event.Phase;
    PhaseDetail = event.Detail;
    PhaseFail = event.Fail;
    PhaseCode = event.Code;
    if (Phase == NetPhase::Closed || Phase == NetPhase::Failed)
        ClearWorld();
    if (Phase == NetPhase::Failed)
        AddLog("BAŞARISIZ: " + event.Detail, true);
}

// ---- characters

void ZelkGameClient::OnCharList(const Net::CharListEvent& event)
{
    Characters = event.Slots;
    if (autoEnterSlot < 0 || EnteredSlot >= 0)    // once; after a return the player chooses
        return;
    const auto isIt = [this](const Net::CharSlot& slot) { return slot.Slot == autoEnterSlot; };
    // With autoEnterSlot 2 and slots 0 and 2 taken, slot 2 is entered. With only slot 0 taken, a
    // character is made in slot 2 if there is a name for it; else a warning is all.
    if (std::any_of(Characters.begin(), Characters.end(), isIt))
        EnterGame(autoEnterSlot);
    else if (!autoCreateName.empty())
        CreateCharacter(autoCreateName, autoEnterSlot, AutoCreateVillage());    // and then there is a new list
    else
        AddLog(Format("slot {0} boş", autoEnterSlot), true);
}

void ZelkGameClient::OnDeleted(const Net::DeleteCharResultEvent& event)
{
    // SlotOrCode is the freed slot on success and an error code otherwise, so Ok must be looked at
    // first.
    if (event.Ok)
        std::erase_if(Characters, [&](const Net::CharSlot& slot) { return slot.Slot == event.SlotOrCode; });
    else
        AddLog(Format("karakter silinemedi (kod {0})", event.SlotOrCode), true);
}

void ZelkGameClient::OnCreated(const Net::CreateCharResultEvent& event)
{
    if (event.Ok)
        return ListCharacters();
    // Without a name the next list can't start another attempt; it ends in the warning of
    // OnCharList.
    autoCreateName.clear();    // once is enough
    AddLog(Format("karakter oluşturulamadı (kod {0})", event.SlotOrCode), true);
}

// ---- objects

void ZelkGameClient::OnMove(const Net::ObjMoveEvent& event)
{
    const auto& move = event.Move;
    const Point from{move.PosX, move.PosZ}, to{move.DestX, move.DestZ};
    // A crid that is in neither table is passed over in silence.
    if (const auto* other = Others.Find(event.Crid)) {
        (*other)->MoveFromTo(from, to);
    } else if (const Ref<ZelkNpc> npc = FindNpc(event.Crid)) {
        npc->MoveFromTo(from, to, move.IsRunning);
        NpcMoves++;
    }
}

// The unit is forgotten at once, but the node of a killed monster stays for a while as a corpse
// that later events for this crid no longer reach.
void ZelkGameClient::OnRemoved(const Net::ObjRemovedEvent& event)
{
    constexpr uint16_t atOnce = 3;
    constexpr float longestCorpse = 60;
    SelfAttackPos.erase(event.Crid);
    if (const auto* other = Others.Find(event.Crid)) {
        if (*other)
            (*other)->MyNode().Destroy();
        Others.Remove(event.Crid);
    }

    const auto* found = Npcs.Find(event.Crid);
    // Copied before the removal, after which found must not be used.
    const Ref<Engine::Node> node = found ? *found : nullptr;
    Npcs.Remove(event.Crid);
    if (!node)
        return;
    const Ref<ZelkNpc> npc = node->Find<ZelkNpc>();
    const bool isKilled = event.Destroy && npc && npc->isMonster;
    RemovedMonsters += isKilled;
    // Whoever wasn't killed, and whoever was killed with mode 3, goes without leaving a corpse.
    if (!isKilled || event.Mode == atOnce)
        return node->Destroy();
    npc->Die();
    node->Destroy(npc->CorpseRunsOwnTimeline() ? longestCorpse : corpseFallbackSeconds);
}

// _mapScene and MapName stay, so a return to the same map needs no new load.
void ZelkGameClient::ClearWorld()
{
    OncelikGuvenli("dünya temizlendi");
    // A running MapLoad now holds an older number and finds itself stale at its next check.
    _mapGen++;
    if (_worldRoot)
        _worldRoot->Destroy();
    _worldRoot = nullptr;
    SceneId = -1;
    Self = nullptr;
    SelfInit = nullptr;
    SelfReady = false;
    ForgetOthers();
    if (camRig)
        camRig->target = nullptr;
}

// Lets go of the entries only. The nodes are the caller's business: ClearWorld destroys the world
// root, OnEnterRoom each unit.
void ZelkGameClient::ForgetOthers()
{
    Others.Clear();
    Npcs.Clear();
    SelfAttackPos.clear();
    PendingTalk = nullptr;
    DialogNpcCrid = 0;
}

}
