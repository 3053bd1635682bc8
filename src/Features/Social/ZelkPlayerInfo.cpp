/*
 * Asks the server about other players, for an inspection and for portraits in private chat. Both
 * use the same query with a different panel number, and OnEvent sorts the answers by that number.
 * Open resets the inspection's state and asks for two pages; OnView stores each page as it
 * arrives, and single items follow through QueryItem and OnItem. For a portrait, QueryPrivateEquip
 * leads to OnChatView or to an error answer, and both end in MakePortrait.
 */
#include "Features/Social/ZelkPlayerInfo.h"

#include "Base/Bytes.h"
#include "Base/Refusal.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Social/ZelkFriends.h"
#include "Game/Modules/PlayerRequests.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/World/SoldierInitData.h"

namespace Zelk::Social {

using Base::Format;
using Base::Load;
using UI::ZelkNotice::Kind;
using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;

namespace {

// Sent with each query and expected back in Para1 of the answer, so the two must differ.
constexpr uint16_t InspectPanel = 126, ChatPanel = 163;
constexpr int32_t FashionDress = 47;
constexpr uint64_t EquipmentFields = 0x7DFF80;
constexpr const char* InspectSource = "inceleme";

using Base::Refusal;

// Lets the reader's exceptions through; OnView and OnChatView catch them and log the page as
// unreadable.
template <typename Page>
Page ReadPage(std::string_view bytes)
{
    ArchiveReader reader(bytes);
    Page page;
    page.Read(reader);
    return page;
}

}

void ZelkPlayerInfo::StartLookCursor()
{
    Tell(Kind::Floating, InspectSource, LookCursorText, "I.INCELE.IMLEC");
    LookCursorActive = true;
}

Refusal ZelkPlayerInfo::LookClick(uint32_t crid)
{
    // One click uses up the cursor, even if the inspection is then refused.
    if (!std::exchange(LookCursorActive, false))
        return "imleç yok";
    return InspectOpen ? Refusal::Told("pencere zaten açık") : InspectUnit(crid);
}

Refusal ZelkPlayerInfo::InspectUnit(uint32_t crid)
{
    const auto* player = Link.Players.Find(crid);
    // The entry found may itself be empty, so both are tested before the gid is taken from it.
    return player && *player ? Open(crid, (*player)->IdCard, false) : "oyuncu değil";
}

Refusal ZelkPlayerInfo::Open(uint32_t crid, uint32_t gid, bool byGid)
{
    if (!Link.InWorld)
        return "oyunda değil";
    // The hook is optional; while it isn't set, no scene forbids inspecting.
    if (SceneDisablesView && SceneDisablesView(Link.Scene)) {
        Tell(Kind::Warning, InspectSource, ViewDisabledText, "I.INCELE");
        return Refusal::Told("sahnede inceleme kapalı");
    }
    InspectOpen = true;
    InspectByGid = byGid;
    InspectCrid = crid;
    InspectGid = gid;
    // Keeps the ids of the last two inspections for OnView. After players {1, 10} and {2, 20},
    // _before is {1, 10} and _newest is {2, 20}.
    _before = std::exchange(_newest, {crid, gid});
    InspectBasic.reset();
    InspectEquip.reset();
    InspectFashion.reset();
    // Asked items count per inspection, so a new one may ask for the same places again.
    _askedItems.clear();

    const auto* seen = Link.Players.Find(crid);
    // A player in view under this crid counts only if his gid matches too; otherwise the prefilled
    // values stay unknown.
    const auto known = seen && *seen && (*seen)->IdCard == gid ? *seen : nullptr;
    PrefillName = known ? std::optional(known->PlayerName) : std::nullopt;
    PrefillLevel = known ? int32_t(known->Level) : -1;
    PrefillProfession = known ? int32_t(known->Profession) : -1;
    // The old pages are gone and the prefilled values set by now, so handlers can draw at once,
    // before anything has been asked.
    InspectOpened.Raise();

    const uint32_t id = byGid ? gid : crid;
    const std::string who = Format("{0} {1}", byGid ? "GID" : "CRID", id);
    Query(InspectPanel, byGid, Basic, id, "4395 inceleme temel " + who);
    // Carries the inspected player's gid and the own one, so it is left out until the own data is
    // there.
    if (Link.SelfInit)
        Link.Raw(FMI_CTOS_ER_FLAUNT_CLUEON, 0, 0, 0, ArchiveExtensions::Pack(gid, Link.SelfInit->IdCard),
                 Format("4754 inceleme bildirimi → GID {0}", gid));
    Query(InspectPanel, byGid, Equipment, id, "4395 inceleme ekipman " + who);
    return {};
}

void ZelkPlayerInfo::Query(uint16_t panel, bool byGid, Part part, uint32_t id, std::string note)
{
    // Only the equipment page asks for particular fields; the others send 0.
    const OtherPlayerQuery query{.Flags = part == Equipment ? EquipmentFields : 0, .Id = id};
    Link.Raw(FMI_CTOS_GET_OTHERPLAYER_STATE, panel, byGid, part, query.Body(), std::move(note));
}

void ZelkPlayerInfo::CloseInspect()
{
    // A second close does nothing, so OnLeftWorld can call this whether or not an inspection is
    // open.
    if (!std::exchange(InspectOpen, false))
        return;
    // _newest is kept, because the next Open needs it to recognize late answers.
    InspectCrid = InspectGid = Nobody;
    _askedItems.clear();
    InspectClosed.Raise();
}

bool ZelkPlayerInfo::QueryItem(int32_t panel, int32_t x)
{
    // The insertion must come last: it marks the place as asked, and a call refused for another
    // reason must not use up the one request.
    if (!InspectOpen || !Link.InWorld || !_askedItems.emplace(panel, x).second)
        return false;
    Link.Raw(FMI_CTOS_ER_GET_OTHER_PLAYER_ITEM, None, None, None, OtherItemQuery{InspectGid, panel, x, 0}.Body(),
             Format("4375 inceleme eşyası panel {0} x {1}", panel, x));
    return true;
}

bool ZelkPlayerInfo::QueryPrivateEquip(uint32_t gid)
{
    // Dropping old entries first makes a plain lookup enough below and keeps the map small. A
    // player asked for at 100 is still held back at 160 and free again just after.
    std::erase_if(_askedAt, [this](const auto& asked) { return Link.Now() - asked.second > QueryInterval; });
    if (gid == 0 || gid == Nobody || _askedAt.contains(gid))
        return false;
    _askedAt[gid] = Link.Now();
    Query(ChatPanel, true, Equipment, gid, Format("4395 özel sohbet portresi GID {0}", gid));
    return true;
}

int32_t ZelkPlayerInfo::ProfessionOf(uint32_t gid, uint32_t& crid) const
{
    constexpr uint8_t unknown = 255;
    // Set only if the player is in view; a profession from the friend lists or the chat leaves it
    // 0.
    crid = 0;
    if (const auto seen = Systems::SeenPlayer::ByGid(Link, gid)) {
        crid = seen->Crid;
        return int32_t((*Link.Players.Find(crid))->Profession);
    }
    // An entry with an unknown profession doesn't end the search, as another list or the chat may
    // still know it.
    for (uint8_t list = 0; Friends && list < FriendListType::Count; list++)
        if (const auto* listed = Friends->Find(gid, list); listed && uint8_t(listed->Profession) != unknown)
            return int32_t(listed->Profession);
    if (Chat)
        for (auto line = Chat->All.rbegin(); line != Chat->All.rend(); ++line)
            if ((*line)->SpeakerGlobalId == gid && !(*line)->Speaker.empty())
                return (*line)->Profession;
    return -1;
}

ZelkPlayerInfo::Dress ZelkPlayerInfo::EquipOf(const OtherPlayerEquip& view)
{
    using namespace Items::ZelkDressPos;
    // Starts from a portrait's default, so positions that no field fills stay at "none".
    Dress dress = Portrait().Equip;
    // The fields are not in the order of the positions: field 6 goes to position 8, and fields 7
    // and 8 go to 6 and 7.
    for (size_t field = 0; field < PosOfField.size(); field++)
        dress[PosOfField[field]] = view.Slots[field].Id;
    dress[SoulAnimalSlot] = view.SoulAnimalId;
    // Written last, so that fashion covers the equipment worn beneath it. The one body piece takes
    // the place of both body and foot.
    if (view.FashionMode) {
        dress[Head] = view.FashionHead;
        dress[Body] = dress[Foot] = view.FashionBody;
    }
    return dress;
}

void ZelkPlayerInfo::OnEvent(const Net::NetEvent& e)
{
    if (!UI::ZelkNoticeOut::Shows(&Link))
        return;
    if (const auto* view = Is(e, FMI_STOC_GET_OTHERPLAYER_STATE); view && !view->Data.empty()) {
        if (view->Para1 == InspectPanel)
            OnView(*view);
        else if (view->Para1 == ChatPanel && view->Para3 == Equipment)
            OnChatView(*view);
    } else if (const auto* error = Is(e, FMI_STOC_GET_OTHERPLAYER_ERR)) {
        // The error brings only the gid. A portrait is still made, without equipment.
        if (error->Para1 == ChatPanel && error->Para2 == 1 && error->Data.size() == sizeof(uint32_t))
            MakePortrait(error->Cmd, Load<uint32_t>(error->Data), {});
    } else if (const auto* item = Is(e, FMI_STOC_GET_OTHER_PLAYER_ITEM)) {
        OnItem(*item);
    } else if (const auto* ban = Is(e, FMI_STOC_ISOPER_VIEW_INFO)) {
        Ev(Format("13234 {{{0}}} sahne {1}", ban->Para1, Link.Scene));
    }
}

void ZelkPlayerInfo::OnView(const Message& m)
{
    const auto isLate = [this](uint32_t id) {    // meant for the window as it was before
        // Someone inspected twice in a row is in both arrays and so isn't late. Nobody is excluded
        // because _before starts out filled with it. Both ids of each inspection are compared, as
        // the basic page may carry either.
        return id != Nobody && std::ranges::count(_before, id) > 0 && std::ranges::count(_newest, id) == 0;
    };
    try {
        switch (m.Para3) {
        case Basic:
            if (const auto view = ReadPage<OtherPlayerInfo>(m.Data); !isLate(view.CridOrGid))
                InspectBasic = view;
            else
                return;
            break;
        case Equipment:
            if (const auto view = ReadPage<OtherPlayerEquip>(m.Data); !isLate(view.GlobalId))
                InspectEquip = view;
            else
                return;
            break;
        case Fashion: InspectFashion = ReadPage<OtherPlayerFashion>(m.Data); break;
        default: return;
        }
    } catch (const std::exception& error) {
        // A page is stored only after it has been read completely, so a failure leaves the stored
        // one unchanged and raises no event.
        return Ev(Format("13313 {{126, {0}}} okunamadı ({1} B): {2}", m.Para3, m.Data.size(), error.what()), true);
    }
    Ev(Format("13313 inceleme {0}", m.Para3));
    InspectChanged.Raise(m.Para3);
}

void ZelkPlayerInfo::OnChatView(const Message& m)
{
    OtherPlayerEquip view;
    try {
        view = ReadPage<OtherPlayerEquip>(m.Data);
    } catch (const std::exception& error) {
        return Ev(Format("13313 {{163}} okunamadı ({0} B): {1}", m.Data.size(), error.what()), true);
    }
    MakePortrait(m.Cmd, view.GlobalId, view);
}

void ZelkPlayerInfo::OnItem(const Message& m)
{
    // The answer begins with the fields of the query, so its gid shows whether it belongs to the
    // player inspected now.
    if (!InspectOpen || m.Data.size() < OtherItemQuery::Size || Load<uint32_t>(m.Data) != InspectGid)
        return;
    const int32_t panel = Load<int32_t>(m.Data, 4), x = Load<int32_t>(m.Data, 8);
    if (panel != Items::ZelkPanels::Equipment && panel != Items::ZelkPanels::HousecarlEquip && panel != FashionDress)
        return;
    int32_t consumed = 0;
    // The item itself starts behind those repeated fields.
    if (const auto item = ItemWholeInfo::TryRead(std::string_view(m.Data).substr(OtherItemQuery::Size), consumed))
        InspectItem.Raise(panel, x, *item);
    else
        Ev(Format("13511 eşya okunamadı ({0} B)", m.Data.size()), true);
}

void ZelkPlayerInfo::MakePortrait(uint16_t cmd, uint32_t gid, const std::optional<OtherPlayerEquip>& view)
{
    Portrait portrait{.GlobalId = gid, .Raw = view};
    portrait.Profession = ProfessionOf(gid, portrait.Crid);
    Ev(Format("{0} portre GID {1} meslek {2}{3}", cmd, gid, portrait.Profession,
              portrait.Crid ? Format(" CRID {0}", portrait.Crid) : ""));
    // Without a profession there is no portrait: Last keeps the former one and no event is raised.
    // The log line above is written in either case.
    if (portrait.Profession < 0)
        return;
    if (view)
        portrait.Equip = EquipOf(*view);
    // Stored before the event, so handlers that look at Last find the new portrait.
    Last = portrait;
    PortraitReady.Raise(portrait);
}

}
