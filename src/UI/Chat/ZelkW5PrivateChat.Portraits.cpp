/*
 * Keeps the two portraits of a private chat dressed as their players are. The own figure follows
 * the inventory, while the partner's equipment is asked for over the link at intervals. OnNet
 * takes the answer or the error and passes it to OnPrivateEquip, which builds the partner's
 * figure. Question and answer carry the same ChatPanel number, so answers for other panels are
 * left alone.
 */
#include "UI/Chat/ZelkW5PrivateChat.h"

#include "Base/Bytes.h"
#include "Base/Log.h"
#include "Engine/Core/Time.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItem.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/PlayerRequests.h"
#include "Protocol/Game/Social/PlayerInfoMessages.h"
#include "UI/Chat/ZelkW5ChatPortrait.h"

namespace Zelk::UI {

using namespace Protocol::Game;

namespace {

// The question for what a partner wears.
constexpr uint16_t ChatPanel = 163, ByGlobalId = 1, EquipmentPage = 1;
constexpr uint64_t EquipmentFlags = 0x7DFF80;

// Nothing stands for a missing inventory, an empty position and a negative ExcelId alike.
uint32_t WornAt(int32_t position)
{
    const auto item = Items::ZelkInventory::Instance ? Items::ZelkInventory::Instance->Equipped(position) : nullptr;
    return item && item->ExcelId >= 0 ? uint32_t(item->ExcelId) : ZelkW5ChatPortrait::Nothing;
}

}

// TestOwnProfession counts while there is no client or the client has no profession yet.
int32_t ZelkW5PrivateChat::OwnProfession() const
{
    return Client() && Client()->SelfProfession() >= 0 ? Client()->SelfProfession() : TestOwnProfession;
}

// The own figure is rebuilt only when the profession differs from the built one, but dressed at
// each call, so changed equipment shows.
void ZelkW5PrivateChat::ShowPortraits(Win& win)
{
    if (win.me && OwnProfession() >= 0 && win.me->Profession != OwnProfession())
        win.me->Build(OwnProfession(), ZelkW5ChatPortrait::Empty());
    if (win.me && win.me->HasActor())
        win.me->Dress(ZelkW5ChatPortrait::OwnArray(WornAt, Link() && Link()->SelfInit && Link()->SelfInit->DressMode == 1));

    // Each window waits more than QueryEquipEvery between questions. The time is noted before the
    // link is checked, so without a link the next try waits as long.
    if (Engine::Time::Unscaled() - win.lastQuery <= QueryEquipEvery)
        return;
    win.lastQuery = Engine::Time::Unscaled();
    PortraitQueries++;
    if (Link())
        Link()->Raw(FmiCmd::FMI_CTOS_GET_OTHERPLAYER_STATE, ChatPanel, ByGlobalId, EquipmentPage,
                    OtherPlayerQuery{.Flags = EquipmentFlags, .Id = win.gid}.Body(),
                    Base::Format("özel sohbet ekipmanı {0} (4395 {{163,1,1}})", win.gid));
}

void ZelkW5PrivateChat::OnNet(const Net::NetEvent& e)
{
    const auto* const raw = e.As<Net::RawGameEvent>();
    if (!raw || raw->Msg.Para1 != ChatPanel)
        return;
    const SPackMessage& m = raw->Msg;
    // An error holds just the gid, so only a body of exactly 4 bytes counts. The null view stands
    // for unknown equipment.
    if (m.Cmd == FmiCmd::FMI_STOC_GET_OTHERPLAYER_ERR && m.Para2 == ByGlobalId && m.Data.size() == sizeof(uint32_t)) {
        Got13315++;
        return OnPrivateEquip(Base::Load<uint32_t>(m.Data), nullptr);
    }
    if (m.Cmd != FmiCmd::FMI_STOC_GET_OTHERPLAYER_STATE || m.Para3 != EquipmentPage || m.Data.empty())
        return;
    // An unreadable body is logged and dropped before the counter and LastEquipInfo change, and
    // the portrait keeps what it had.
    OtherPlayerEquip view;
    try {
        view = ArchiveExtensions::FromBytes<OtherPlayerEquip>(m.Data);
    } catch (const Base::Error& error) {
        return Base::Log::Warning("[W5-OZEL] 13313 okunamadı: {0}", error.what());
    }
    Got13313++;
    LastEquipInfo =
        Base::Format("GID {0}, kip {1}, gövde {2}, baş {3}", view.GlobalId, view.FashionMode, view.Slots[2].Id, view.Slots[0].Id);
    OnPrivateEquip(view.GlobalId, &view);
}

// Without a portrait or a known profession for gid nothing happens. A null view builds the figure
// with empty equipment.
void ZelkW5PrivateChat::OnPrivateEquip(uint32_t gid, const OtherPlayerEquip* view)
{
    const Ref<ZelkW5ChatPortrait> portrait = PortraitOther(gid);
    if (const int32_t profession = portrait ? PartnerProfession(gid) : -1; profession >= 0)
        portrait->Build(profession, view ? ZelkW5ChatPortrait::OtherArray(*view) : ZelkW5ChatPortrait::Empty());
}

// The player's own gid is answered from SelfInit; another one is turned into a Crid first, as
// Players is keyed by that. The pointer is borrowed, so use it at once and don't keep it.
const Net::SoldierInitData* ZelkW5PrivateChat::Seen(uint32_t gid)
{
    if (!Link())
        return nullptr;
    if (Link()->SelfInit && Link()->SelfInit->IdCard == gid)
        return Link()->SelfInit.get();
    const auto seen = Systems::SeenPlayer::ByGid(*Link(), gid);
    return seen ? Link()->Players.At(seen->Crid).get() : nullptr;
}

/// -1 when nobody knows it, or there is no figure for it.
int32_t ZelkW5PrivateChat::PartnerProfession(uint32_t gid) const
{
    // What is seen now goes before what Known remembers. A remembered profession of an unseen
    // partner must also have a figure, or the result is -1.
    const Net::SoldierInitData* const seen = Seen(gid);
    if (seen && int32_t(seen->Profession) >= 0)
        return int32_t(seen->Profession);
    const int32_t heard = Known(gid).Profession;
    return seen || ZelkW5ChatPortrait::HasActorId(heard) ? heard : -1;
}

}
