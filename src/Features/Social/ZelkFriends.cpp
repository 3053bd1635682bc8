/*
 * Keeps the friend lists, the open requests and the last search in step with the server, and makes
 * the texts that go with them. OnEvent hands each known command to its handler, which parses the
 * message, changes the state, tells the player and then raises events, so that listeners already
 * see the new state. Upsert is the way entries get into the lists and keeps a player in one list
 * at most. Answers to searches are matched through _lookups, which Lookup fills. OnLeftWorld drops
 * what belongs to the session.
 */
#include "Features/Social/ZelkFriends.h"

#include "Base/Find.h"
#include "Base/Listed.h"
#include "Base/Text.h"
#include "Features/Social/Stranger.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Wire.h"
#include "UI/Hud/ZelkMainHud.h"

namespace Zelk::Social {

using namespace Protocol::Game;
using namespace FmiCmd;
using Base::Format;
using UI::ZelkUiNotify::Kind;
namespace ListType = FriendListType;
namespace ZelkNotice = UI::ZelkNotice;
namespace ZelkNoticeOut = UI::ZelkNoticeOut;

namespace {

constexpr const char* Source = "arkadas";
constexpr const char* RequestRow = "I.ARKADAS.ISTEK";
constexpr uint32_t AsksText = 15380, RemovedText = 15385, CameText = 15386, WentText = 15387, IsFriendText = 15388,
                   FriendWord = 15399, OtherLineText = 92135, InInstanceText = 92136, ProfessionCaption = 92137,
                   LevelCaption = 92138;

// A static inside the function exists from its first use, whatever the order in which other
// statics start. The pointers own nothing: the constructor adds the object and the destructor
// takes it out, so none dangles.
std::vector<const ZelkFriends*>& Everybodys()    // of each connection
{
    static std::vector<const ZelkFriends*> all;
    return all;
}

}

ZelkFriends::ZelkFriends(Systems::ZelkLink& link) : ZelkModule(link) { Everybodys().push_back(this); }
ZelkFriends::~ZelkFriends() { std::erase(Everybodys(), this); }

const ZelkFriends* ZelkFriends::Of(const Systems::ZelkLink& link)
{
    // Compares addresses: it must be the very same link object.
    for (const ZelkFriends* const each : Everybodys())
        if (&each->Link == &link)
            return each;
    return nullptr;
}

// ---- the lists

std::vector<FriendInfo> ZelkFriends::OnlineFriends() const
{
    // Returns copies, which stay valid when the lists change.
    std::vector<FriendInfo> online;
    std::ranges::copy_if(FriendList(), std::back_inserter(online), &FriendInfo::Online);
    return online;
}

// Null for an unknown type as well as for a missing player. The pointer leads into the list's
// vector, so it holds only until that list changes.
const FriendInfo* ZelkFriends::Find(uint32_t gid, uint8_t type) const
{
    return type < ListType::Count ? Base::FindBy(Lists[type], &FriendInfo::GlobalId, gid) : nullptr;
}

const FriendInfo* ZelkFriends::FindByName(std::string_view name, uint8_t type) const
{
    return type < ListType::Count ? Base::FindBy(Lists[type], &FriendInfo::Name, name) : nullptr;
}

void ZelkFriends::Upsert(uint8_t type, const FriendInfo& entry)
{
    if (type >= ListType::Count)
        return;
    // Goes through all lists, not just the target, to keep a player in one of them. If a friend is
    // black-listed, the entry leaves the friends and is appended to the black list. A player
    // already in the target list is overwritten in place and keeps the position. The entry must
    // not be a reference into Lists, since appending or erasing could invalidate it.
    for (auto& list : Lists) {
        const auto listed = std::ranges::find(list, entry.GlobalId, &FriendInfo::GlobalId);
        if (&list == &Lists[type])
            (listed == list.end() ? list.emplace_back() : *listed) = entry;
        else if (listed != list.end())
            list.erase(listed);
    }
}

// ---- texts

void ZelkFriends::Notice(Kind kind, uint32_t id, std::string_view row, ZelkNotice::Values values) const
{
    Tell(kind, Source, id, row, values);
}

Engine::Ui::Markup ZelkFriends::RequestText(std::string_view name)
{
    return Game::ZelkTexts::Format(ZelkNotice::Text(AsksText, {name}));
}
std::string ZelkFriends::LookupLevelText(uint8_t level) { return ZelkNoticeOut::T(LevelCaption) + std::to_string(level); }
std::string ZelkFriends::OfflineText(std::string_view name) { return ZelkNotice::Text(OfflineTextId, {name}); }

std::string ZelkFriends::LookupProfessionText(uint8_t profession)
{
    // Codes 0, 1, 2 and 4 share their text with the code 8 higher. An unknown code leaves just the
    // caption.
    static const std::map<uint8_t, uint32_t> names = {{0, 7844},  {8, 7844}, {1, 7843},  {9, 7843}, {2, 7846},
                                                      {10, 7846}, {4, 7845}, {12, 7845}, {5, 2305}, {14, 19849}};
    const auto name = names.find(profession);
    return ZelkNoticeOut::T(ProfessionCaption) + (name == names.end() ? "" : ZelkNoticeOut::T(name->second));
}

uint32_t ZelkFriends::ErrorTextId(uint16_t code)
{
    constexpr std::array<uint32_t, 4> texts = {15397, 15382, 15381, 35691};
    // The table starts at ErrOffline, which is 3: code 4 gives texts[1], 15382, while 2 and 7 lie
    // outside and give 0, meaning no text.
    return code >= ErrOffline && code < ErrOffline + texts.size() ? texts[code - ErrOffline] : 0;
}

std::string ZelkFriends::ErrorText(uint16_t code, std::string_view name)
{
    if (ErrorTextId(code) == 0)
        return {};
    const std::string text = ZelkNoticeOut::T(ErrorTextId(code));
    // The offline text has a second placeholder for the word "friend". It is replaced before the
    // name goes in, so a name that contains "&002" stays as it is.
    return ZelkNotice::Fill(code == ErrOffline ? Base::Replace(text, "&002", ZelkNoticeOut::T(FriendWord)) : text, {name});
}

std::string ZelkFriends::AddedText(uint8_t type, std::string_view name)
{
    // Only a new friend is announced; for the other lists the text is empty.
    return type == ListType::Friend ? ZelkNotice::Text(IsFriendText, {name}) : "";
}

// ---- what the server says

void ZelkFriends::OnEvent(const Net::NetEvent& e)
{
    // A new server command needs a row here to reach its handler; commands without one are
    // ignored.
    constexpr std::pair<uint16_t, void (ZelkFriends::*)(const Message&)> handlers[] = {
        {FMI_STOC_FIND_ENEMY_POS_RETURN, &ZelkFriends::OnEnemyPos},
        {FMI_STOC_UPDATE_FRIEND_LIST, &ZelkFriends::OnList},
        {FMI_STOC_MAKE_FRIEND_RETURN, &ZelkFriends::OnAddReply},
        {FMI_STOC_LOOKUP_PLAYER_RETURN, &ZelkFriends::OnLookup},
        {FMI_STOC_MAKE_FRIEND, &ZelkFriends::OnRequest},
        {FMI_STOC_ONLINE, &ZelkFriends::OnOnline},
        {FMI_STOC_DELETE_YOUR_FRIEND, &ZelkFriends::OnRemoved},
        {FMI_STOC_UPDATA_FRIENDLEVEL, &ZelkFriends::OnLevel},
        {FMI_STOC_PLAYER_NO_ONLINE, &ZelkFriends::OnNotOnline}};
    if (const auto* const raw = e.As<Net::RawGameEvent>())
        for (const auto& [cmd, handle] : handlers)
            if (raw->Msg.Cmd == cmd)
                return (this->*handle)(raw->Msg);
}

void ZelkFriends::OnLeftWorld()
{
    // Clearing _lookups matters as much as the lists: a search left over from this session would
    // give its name to the first answer of the next. No event is raised here.
    Lists = {};
    Requests.clear();
    _soughtName.clear();
    _lookups.clear();
    _soughtGid = LookupGid = NoGid;
    ListsReceived = 0;
    RejectRequests = LookupFound = false;
}

void ZelkFriends::OnList(const Message& m)
{
    const auto [type, entries] = FriendMessages::ParseList(m);
    if (type >= ListType::Count)
        return;
    // Para2 of 1 starts the list anew, other values add to it. So a long list can come in parts:
    // 50 entries with 1, then 20 others without, make 70.
    if (m.Para2 == 1)
        Lists[type].clear();
    for (const FriendInfo& entry : entries)
        Upsert(type, entry);
    // Counts messages, not lists: a list sent in two parts adds 2.
    ListsReceived++;
    const auto describe = [](const FriendInfo& entry) { return "'" + entry.Name + (entry.Online ? "'*" : "'"); };
    Ev(Format("13347 tür {0}: {1} kayıt [{2}]", type, entries.size(), Base::Listed(entries, describe)));
    ListChanged.Raise(type);
}

void ZelkFriends::OnAddReply(const Message& m)
{
    const FriendInfo player = FriendInfo::FromBytes(m.Data);
    const auto type = uint8_t(m.Para3);
    // Para1 of 1 or 2 means success. Otherwise Para2 holds the error code, the lists stay
    // untouched and listeners get AddFailed instead of Added.
    if (m.Para1 != 1 && m.Para1 != 2) {
        const uint16_t code = m.Para2;
        const std::string text = type == ListType::Friend ? ErrorText(code, player.Name) : "";
        Ev(Format("13349 hata {0}: {1} '{2}'", code, text.empty() ? "(metin yok)" : text, player.Name), /*warn*/ true);
        for (const Kind kind : {Kind::Warning, Kind::Floating})
            Tell(kind, Source, text, ZelkNotice::Key(ErrorTextId(code), RequestRow));
        return AddFailed.Raise(code, text, player);
    }
    // Comes before the events, so their listeners find the player in the list.
    Upsert(type, player);
    Tell(Kind::Floating, Source, AddedText(type, player.Name), ZelkNotice::Key(IsFriendText, RequestRow));
    Ev(Format("13349 eklendi (tür {0}) '{1}' GID {2}{3}", type, player.Name, player.GlobalId, player.Online ? " çevrimiçi" : ""));
    Added.Raise(player, type);
    ListChanged.Raise(type);
}

void ZelkFriends::OnRequest(const Message& m)
{
    const FriendInfo asker = FriendInfo::FromBytes(m.Data);
    const Stranger stranger(Link, asker.GlobalId);
    // A request with Para1 of 0, or from someone whose request still waits, is dropped without a
    // reply, so Requests holds one entry per player.
    if (m.Para1 == 0 || stranger.Waits(Requests, &FriendInfo::GlobalId))
        return Ev(Format("13356 yok sayıldı '{0}' (p1 {1})", asker.Name, m.Para1));
    // Answered with Closed on the spot; the player isn't told and no event is raised.
    if (RejectRequests || stranger.IsBlocked())
        return Link.Raw(FMI_CTOS_ER_MAKE_FRIEND_RETURN, FriendReply::Closed, 0, m.Para3, ArchiveExtensions::Pack(asker.GlobalId),
                        "arkadaşlık isteği otomatik ret '" + asker.Name + "'");
    Requests.push_back(asker);
    Ev(Format("13356 istek '{0}' GID {1} sv {2}", asker.Name, asker.GlobalId, asker.Level));
    // The asker is a local copy, so a listener may call Answer at once, which erases the entry,
    // and the reference still holds.
    RequestReceived.Raise(asker);
}

void ZelkFriends::OnRemoved(const Message& m)
{
    // The id takes four bytes; a shorter body is ignored.
    if (m.Data.size() < sizeof(uint32_t))
        return;
    const uint32_t gid = ArchiveReader(m.Data).U32();
    const auto type = uint8_t(m.Para3);
    // The notice must come before the erase, as it reads the name from the entry. The events below
    // go out even if the player wasn't listed.
    if (const FriendInfo* const listed = Find(gid, type)) {
        if (type == ListType::Friend)
            Notice(Kind::Floating, RemovedText, "AR.66", {listed->Name});
        std::erase_if(Lists[type], [gid](const FriendInfo& each) { return each.GlobalId == gid; });
    }
    Ev(Format("13381 silindi (tür {0}) GID {1}", type, gid));
    Removed.Raise(type, gid);
    ListChanged.Raise(type);
}

void ZelkFriends::OnOnline(const Message& m)
{
    const auto [online, gid, name] = FriendMessages::ParseOnline(m);
    for (auto& list : Lists)
        for (FriendInfo& entry : list)
            if (entry.GlobalId == gid)
                entry.Online = online;
    // The state is updated in whichever list has the player, but only friends get a chat line.
    if (Find(gid, ListType::Friend))
        Notice(Kind::Chat, online ? CameText : WentText, "AR.65", {name});
    Ev("13362 '" + name + "' " + (online ? "girdi" : "çıktı"));
    OnlineChanged.Raise(gid, name, online);
}

void ZelkFriends::OnLevel(const Message& m)
{
    // The id comes split over two 16-bit parameters and is joined before comparing.
    for (auto& list : Lists)
        for (FriendInfo& entry : list)
            if (entry.GlobalId == FeatureWire::Join(m.Para2, m.Para1))
                entry.Level = m.Para3;
}

void ZelkFriends::OnNotOnline(const Message& m)
{
    const std::string name = Protocol::Wire::ReadWString(m.Data, FriendMessages::NameChars);
    Ev("13825 '" + name + "' çevrimiçi değil");
    // This message can be the answer to a search. Its entry then has to go, or the next answer
    // would be taken for this name. Only the front is compared, since answers are matched in the
    // order of asking.
    if (!_lookups.empty() && _lookups.front().Name == name)
        _lookups.pop_front();
    Notice(Kind::Floating, OfflineTextId, "I.OYUNCU.CEVRIMDISI", {name});
    PlayerNotOnline.Raise(name);
}

void ZelkFriends::OnLookup(const Message& m)
{
    constexpr double longestWait = 5;    // else each later answer would get the name before its own
    // Drops searches that waited too long, but keeps the last one, so that a late answer still has
    // a name. At time 20 with searches from 10, 14 and 18, the first two go (10 and 6 seconds) and
    // the answer belongs to the third.
    while (_lookups.size() > 1 && Link.Now() - _lookups.front().At > longestWait)
        _lookups.pop_front();
    // With no search waiting, the name of the last result is kept.
    std::string name = LookupName;
    if (!_lookups.empty()) {
        name = std::move(_lookups.front().Name);
        _lookups.pop_front();
    }
    // An id of four bytes, a profession and a level of one byte each make 6. The entry was taken
    // off the queue above, so an empty answer uses up its search too. LookupResult isn't raised.
    if (m.Data.size() < 6)    // nobody of that name
        return Ev(Format("13350 boy {0} (yok sayıldı)", m.Data.size()), /*warn*/ true);
    ArchiveReader r(m.Data);
    ArchiveFields{r}(LookupGid, LookupProfession, LookupLevel);
    LookupName = std::move(name);
    LookupFound = true;
    Ev(Format("13350 '{0}' GID {1} meslek {2} sv {3}", LookupName, LookupGid, LookupProfession, LookupLevel));
    LookupResult.Raise();
}

void ZelkFriends::OnEnemyPos(const Message& m)
{
    // Exactly three 32-bit numbers: scene, x and y.
    if (m.Data.size() != 12)
        return;
    ArchiveReader r(m.Data);
    const int32_t scene = r.I32(), x = r.I32(), y = r.I32();
    const FriendInfo* const enemy = Find(_soughtGid, ListType::Enemy);
    // Scene -1 or a coordinate below 1 is no usable position. The answer is also dropped when the
    // player is no longer listed as an enemy, or when no search is open.
    if (scene == -1 || x < 1 || y < 1 || !enemy)
        return;
    const std::string name = enemy->Name.empty() ? _soughtName : enemy->Name;
    const std::string place = UI::ZelkMainHud::SceneName(scene, std::to_string(scene));
    const uint16_t line = m.Para1;
    Ev(Format("13204 天眼 {0}: sahne {1} ({2}, {3}) hat {4}", name, scene, x, y, line));
    // Ends the search, so a second answer finds no enemy and shows nothing.
    _soughtGid = NoGid;
    // A line number or a dungeon copy gets a window with text only; EnemyPosShown with the
    // coordinates is raised only when neither applies.
    if (line != None)
        Notice(Kind::Modal, OtherLineText, "AR.FIND", {name, line, place});
    else if (IsCloneScene(scene))
        Notice(Kind::Modal, InInstanceText, "AR.FIND", {name, place});
    else
        EnemyPosShown.Raise(name, scene, x, y);
}

}
