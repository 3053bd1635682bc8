/*
 * Turns what the player asks on the character screen, in talk and in chat into commands for the
 * server. Talk alone takes several steps: TalkTo touches an NPC in range at once, or has WalkTo
 * start a walk and note the NPC in PendingTalk. Each FollowPendingTalk then waits, touches, walks
 * again or gives up. Both ways end in SendTouch, which clears PendingTalk.
 */
#include "Game/Client/ZelkGameClient.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Node.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/NearSpots.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkFollow.h"
#include "Game/Units/ZelkNpc.h"

// Characters, talk and chat.
namespace Zelk::Game {

using Base::Format;
using Base::Refusal;

// ---- the character screen

void ZelkGameClient::ListCharacters() { Queue(Net::CmdListChars{}); }

void ZelkGameClient::EnterGame(int32_t slot)
{
    // SelfProfession looks the character up by this slot until SelfInit is there.
    EnteredSlot = slot;
    SendNet(Net::CmdEnterGame{.Slot = slot});
}

void ZelkGameClient::CreateCharacter(const std::string& name, int32_t slot, uint16_t scene)
{
    // TestCreateScene, when set, overrides the caller's scene.
    SendNet(Net::CmdCreateChar{.Name = name, .Slot = slot, .Scene = TestCreateScene.value_or(scene)});
}

void ZelkGameClient::CreateCharacter(const std::string& name, int32_t slot, uint8_t profession, uint16_t scene)
{
    SendNet(Net::CmdCreateChar{.Name = name,
                               .Slot = slot,
                               .Profession = profession,
                               .Sex = ZelkClassCatalog::SexOf(profession),
                               .Scene = TestCreateScene.value_or(scene)});
}

const Base::Switch birthVillage("-zelkVillage", "where a character that is made at the start is born", "SCENE");

uint16_t ZelkGameClient::AutoCreateVillage()
{
    const std::vector<std::string>& arguments = Engine::Application::Arguments();
    // Stops one short of the end, as a value must follow the name. A value that is no number or
    // above 65535, such as 70000, is passed over and the search goes on.
    for (size_t i = 0; i + 1 < arguments.size(); i++)
        if (const auto scene = Base::ParseUInt(arguments[i + 1]);
            arguments[i] == birthVillage.Name && scene && *scene <= UINT16_MAX)
            return uint16_t(*scene);
    return Net::CmdCreateChar::NoBirthScene;
}

// Goes by the slot number that a character carries, not by its place in the list.
const Net::CharSlot* ZelkGameClient::FindSlot(int32_t slot) const
{
    for (const Net::CharSlot& character : Characters)
        if (character.Slot == slot)
            return &character;
    return nullptr;
}

void ZelkGameClient::DeleteCharacter(int32_t slot, const std::string& password)
{
    // The command carries the character's own Info, so for a slot without a character nothing is
    // sent.
    if (const Net::CharSlot* character = FindSlot(slot))
        SendNet(Net::CmdDeleteChar{.Slot = slot, .Info = character->Info, .Password = password});
}

void ZelkGameClient::LeaveGame() { Queue(Net::CmdLeaveGame{.Mode = 1}); }

int32_t ZelkGameClient::SelfProfession() const
{
    // SelfInit has precedence over the list of characters; -1 means that neither knows.
    if (SelfInit)
        return int32_t(SelfInit->Profession);
    const Net::CharSlot* character = EnteredSlot >= 0 ? FindSlot(EnteredSlot) : nullptr;
    return character ? int32_t(character->Info.Profession) : -1;
}

// ---- talk

Refusal ZelkGameClient::TalkTo(Ref<ZelkNpc> npc, bool serverNamed)
{
    if (!npc || !Self || !SelfReady)
        return "oyunda değil";
    // When the server has named the NPC, one that can't be talked to otherwise is accepted too,
    // unless it is a pet.
    if (!npc->CanTalk() && (!serverNamed || npc->isPet))
        return Format("'{0}' canavar (tıklama saldırıdır)", npc->displayName);
    // Handled before the distance is looked at: the handler decides, and an empty refusal reports
    // that it took the tap.
    if (npc->actorType == "ITEMBOX") {
        if (npcTapHandler && npcTapHandler(*npc))
            return {};
        return "toplama nesnesi: toplama yolundan";
    }
    if ((npc->Pos2() - Self->Pos2()).Length() > TalkRange)
        return WalkTo(npc);
    SendTouch(*npc);
    return {};
}

/// To a place near the NPC: nearer ones first, and among them those towards the player.
Refusal ZelkGameClient::WalkTo(const Ref<ZelkNpc>& npc)
{
    // Six rings from 4.5 to 7 m with 18 directions each make 108 places. Steps of 0.5 are exact in
    // a float, so the ring at 7 is included.
    constexpr float nearest = 4.5f, farthest = 7, ringStep = 0.5f;
    static constexpr float directions[] = {0, 20, 40, 60, 80, 100, 120, 140, 160, 180, 200, 220, 240, 260, 280, 300, 320, 340};
    NearSpots spots(*this, npc->Pos2());
    for (float radius = nearest; radius <= farthest; radius += ringStep)
        spots.Ring(radius, directions);

    const float distance = (npc->Pos2() - Self->Pos2()).Length();
    // The reason is replaced, but whether the player has been told is carried over, so that he
    // isn't told twice.
    if (const Refusal no = spots.Walk(Errand::Talk))
        return no.NeedsTelling() ? Refusal("NPC'ye yol yok", CannotWalkThere) : Refusal::Told("NPC'ye yol yok");
    // Noted only once the walk is accepted; FollowPendingTalk finishes it from here.
    PendingTalk = npc;
    AddLog(Format("NPC '{0}'e yürünüyor ({1:F1} m)", npc->displayName, distance));
    return {};
}

/// The talk that the player is walking to.
void ZelkGameClient::FollowPendingTalk()
{
    if (!PendingTalk || !Self)
        return;
    constexpr float strayed = 2 * TalkRange;    // so far a villager may have walked on meanwhile
    // A reference of its own: PendingTalk is cleared below, also within SendTouch, while the NPC
    // is still in use.
    const Ref<ZelkNpc> npc = PendingTalk;
    const float distance = (npc->Pos2() - Self->Pos2()).Length();
    if (!IsOn(Errand::Talk)) {
        // Another errand has taken over, so the talk is dropped without a notice.
        PendingTalk = nullptr;
    } else if (CommandsBlocked()) {
        AddLog("NPC'ye yürüme bırakıldı: pencere açık / ölü (sessiz, DP.78)");
        PendingTalk = nullptr;
        GiveUp(Errand::Talk);
    } else if (OnTheWay()) {
        return;
    } else if (distance <= TalkRange) {
        // Here the walk is over, and the distance is measured to where the NPC stands now, not to
        // where it stood at the start.
        SendTouch(*npc);
    } else if (distance > strayed || WalkTo(npc)) {
        // Either the NPC is beyond twice TalkRange, or a new walk was refused. An accepted one
        // sets PendingTalk again, and the waiting goes on.
        PendingTalk = nullptr;
        UI::ZelkNotice::Tell("konuşma:", {Format("NPC '{0}' menzile girilemedi", npc->displayName), CannotWalkThere});
    }
}

void ZelkGameClient::SendTouch(const ZelkNpc& npc)
{
    PendingTalk = nullptr;
    ZelkFollow::Stop("NPC'ye dokunma");
    Begin(Errand::Talk);
    StandStill();
    // Read after StandStill, so the command names the place where the character stops. The Y of a
    // Point is the world's z.
    const Point here = Self->Pos2();
    Queue(Net::CmdTouchNpc{.NpcCrid = npc.crid, .X = here.X, .Z = here.Y});
    TouchesSent++;
    AddLog(Format("NPC '{0}' (CRID {1}) tıklandı, uzaklık {2:F1} m", npc.displayName, npc.crid, (npc.Pos2() - here).Length()));
}

void ZelkGameClient::SelectDialog(int32_t index) { SendNet(Net::CmdSelectInquiry{.Index = index}); }

void ZelkGameClient::CloseDialog() { SendNet(Net::CmdInquiryEnd{}); }

void ZelkGameClient::FaceForDialog(uint32_t npcCrid)
{
    const Ref<ZelkNpc> npc = FindNpc(npcCrid);
    if (!Self || !npc)
        return;
    // An NPC with chatHoldDir keeps its direction; the player's character turns to it all the
    // same.
    if (!npc->chatHoldDir)
        npc->FaceTo(Self->Pos2());
    constexpr float samePlace = 0.01f;
    // With x before z, an angle of 0 looks along +z and a way of (1, 0) gives a quarter turn.
    // Within a centimetre there is no direction, and the old one stays.
    if (const Point way = npc->Pos2() - Self->Pos2(); way.Length() > samePlace)
        Self->SetDir(std::atan2(way.X, way.Y));
}

void ZelkGameClient::SendChat(const std::string& text, uint16_t channel)
{
    Queue(Net::CmdChat{.Channel = channel, .Text = text});
}

}
