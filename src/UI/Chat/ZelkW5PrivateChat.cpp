/*
 * Owns the private talks and decides where each whisper goes. A received line passes through
 * OnLine, which notes what it tells about the speaker, then Route, which puts it into an open or
 * minimised talk or else queues it and raises the tip, and last MaybeAutoReply. The partner's
 * global id ties windows, tabs, waiting lines and kept records together, so names are resolved to
 * ids first and 0 stands for unknown. Closed windows stay in _wins for reuse until LateUpdate lets
 * the surplus go. Update drives the tip, the tabs, the lift and the input of the windows.
 */
#include "UI/Chat/ZelkW5PrivateChat.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Rects.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Fitters.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Running.h"
#include "Features/Social/ZelkFriends.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Chat/ChatKit.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudPart.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Chat::ZelkChatLine;
using Win = ZelkW5PrivateChat::Win;
namespace FriendListType = Protocol::Game::FriendListType;

namespace {

const UiPart privateChatPart = WithHud<ZelkW5PrivateChat>(30, "özel sohbet", &ZelkW5PrivateChat::Attach);

constexpr uint32_t WithOneselfText = 10823, BlackListedText = 25397;
// Marks a missing profession in chat lines and friend lists; it must not overwrite one that is
// already known.
constexpr uint8_t NoProfession = 255;
constexpr size_t MostTalkers = 4096;    // then they are learnt anew

}

bool Win::Shown() const { return w->MyNode().ActiveSelf(); }
bool Win::RecordShown() const { return rec && rec->MyNode().ActiveSelf(); }

ZelkW5PrivateChat::ZelkW5PrivateChat()
    : _chat(ChatModule, [this](Chat::ZelkChatChannels& chat) {
          return AllOf(chat.Received.Subscribe(std::bind_front(&ZelkW5PrivateChat::OnLine, this)),
                       chat.ItemInfo.Subscribe(std::bind_front(&ZelkW5PrivateChat::OnItemInfo, this)),
                       chat.Link.Event.Subscribe(std::bind_front(&ZelkW5PrivateChat::OnNet, this)),
                       chat.Link.LeftWorld.Subscribe([this] { LeaveWorld(); }),
                       chat.Link.EnteredWorld.Subscribe([this] { MyNode().SetActive(true); }),
                       chat.Link.OtherCharacter.Subscribe([this] { Forget(); }));
      })
{}

// Container and _ui are filled in after Add has made the object, so the constructor can't use
// them. BuildTip runs when both are there.
Ref<ZelkW5PrivateChat> ZelkW5PrivateChat::Attach(const Ref<Box>& scaledRoot, const Ref<ZelkGameUi>& ui)
{
    const Ref<Box> container = ZelkW5Ui::Stretch("OzelSohbet", scaledRoot);
    Instance = container->Add<ZelkW5PrivateChat>();
    Instance->Container = container;
    Instance->_ui = ui;
    Instance->BuildTip();
    return Instance;
}

// The Esc layers know a window by the address of its Win, so they are signed off before _wins
// frees them.
void ZelkW5PrivateChat::Destroyed()
{
    for (const auto& win : _wins)
        ZelkW5Esc::Unregister(win.get());
}

void ZelkW5PrivateChat::Update()
{
    _chat.Now();
    TickTip();
    TickMinis();
    TickLift();
    using Engine::Input::MouseDown;
    // The frame in which the tooltip appeared and the one after it don't count, or the click that
    // belongs to its opening could close it. Shown in frame 100, it reacts to a press from frame
    // 102 on.
    if (Engine::Time::Frame() > _itemTipFrame + 1 && (MouseDown(0) || MouseDown(1) || MouseDown(2)))
        HideItemTip();
    for (const auto& win : _wins) {
        KitDress(*win);
        KitDressRecord(*win);
        FollowRecord(*win);
        SendOnCtrlEnter(*win);
    }
}

/// However many lines a frame has brought, each list is measured once.
void ZelkW5PrivateChat::LateUpdate()
{
    // Visibility is tested before the flag is taken, so a hidden window keeps its request and is
    // measured when it is shown again.
    for (const auto& win : _wins)
        if (win->Shown() && std::exchange(win->unscrolled, false) && win->scroll) {
            // The order matters: first the text is cut, then the list is fitted to it, and then it
            // is scrolled, since the scroll position depends on the final height.
            LeaveOutOldest(*win);
            win->text->Box().Get<Engine::Ui::TextFitter>()->Fit();
            win->scroll->SetVerticalPosition(0);
        }
    // Erases from _wins, so it has to wait until the loop above has ended.
    LetGoOfHidden();
}

void ZelkW5PrivateChat::LetGoOfHidden()
{
    const auto isHidden = [](const std::unique_ptr<Win>& win) { return !win->Shown() && !win->mini; };
    while (size_t(std::ranges::count_if(_wins, isHidden)) > MostHidden) {
        // Windows that are visible or have a tab count as closed at the greatest possible time. Of
        // closing times 12 and 40 beside an open talk, the 12 is chosen; the loop's condition
        // ensures that at least one hidden window exists.
        const auto oldest = std::ranges::min_element(
            _wins, {}, [&](const auto& win) { return isHidden(win) ? win->closedAt : std::numeric_limits<double>::max(); });
        // Moved out before the erase, so the window lives until its records are stored and its
        // nodes are destroyed.
        const std::unique_ptr<Win> win = std::move(*oldest);
        _wins.erase(oldest);
        // What was said outlives the window, kept under the partner's id.
        _records[win->gid] = std::move(win->records);
        ZelkW5Esc::Unregister(win.get());
        win->w->MyNode().Destroy();
        if (win->rec)
            win->rec->MyNode().Destroy();
    }
}

/// All talks wait as they are, with what was not read or sent yet, until the character is back.
void ZelkW5PrivateChat::LeaveWorld()
{
    HideItemTip();
    // The lift is normally undone by TickLift, which depends on this object's own Update, so it is
    // undone here before the node is switched off.
    if (Lifted())
        Lower();
    MyNode().SetActive(false);
}

void ZelkW5PrivateChat::Forget()
{
    _links.Clear();
    for (const auto& win : _wins) {
        // Removing the tab doesn't change win.mini; Close resets it. Both are needed for the next
        // Show to begin with an empty text.
        RemoveMini(win->gid);
        Close(*win);
    }
    _queue.clear();
    if (_tip)
        _tip->MyNode().SetActive(false);
}

// ---- talks

bool ZelkW5PrivateChat::Open(uint32_t gid, const std::string& name, int32_t profession, int32_t level)
{
    // An empty name passes this test, as a caller may know just the id.
    if (!name.empty() && name == ChatKit::OwnName(Client())) {
        ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "ozel", ZelkNoticeOut::T(WithOneselfText), "10823:OM.22");
        return false;
    }
    // The id is settled before the blacklist is asked, which goes by id alone. A name that can't
    // be resolved ends the attempt without a notice.
    if (gid == 0)
        gid = ResolveGid(name);
    if (gid == 0)
        return false;
    if (IsBlackListed(gid)) {
        Tell(BlackListedText, "AR.45");
        return false;
    }
    // The tab goes first, but win.mini stays set until Show, which is how a talk restored from its
    // tab keeps its lines.
    RemoveMini(gid);
    Win* const win = Find(gid) ? Find(gid) : Create(gid);
    if (!win)
        return false;
    if (!name.empty())
        win->name = name;
    // An argument of -1 means that the caller doesn't know the value, and it is filled in from
    // Known. A figure that was given wins, even over a newer one there.
    const Speaker known = Known(gid);
    SetName(*win, profession == -1 ? known.Profession : profession, level == -1 ? known.Level : level);
    win->w->Rect().SetPosition({});
    Show(*win);
    LiftAboveWindows();
    return true;
}

// Tabs, waiting lines and the tip are left alone.
void ZelkW5PrivateChat::CloseAll()
{
    for (const auto& win : _wins)
        if (win->Shown())
            Close(*win);
}

bool ZelkW5PrivateChat::IsOpen(uint32_t gid) const { return Find(gid) && Find(gid)->Shown(); }
bool ZelkW5PrivateChat::AnyOpen() const { return std::ranges::any_of(_wins, &Win::Shown); }

/// Neither a tab nor the tip counts: they may stay for long.
bool ZelkW5PrivateChat::Covers(const Engine::Rect& piece, const Box& space)
{
    // The windows are converted into the given space, so piece must be in the coordinates of that
    // same box.
    const auto liesThere = [&](const Ref<ZelkUiWindow>& window) {
        return Overlap(piece, HudParts::RectIn(window->Rect(), space));
    };
    return Instance && std::ranges::any_of(Instance->_wins, [&](const auto& win) {
               return (win->Shown() && liesThere(win->w)) || (win->RecordShown() && liesThere(win->rec));
           });
}

Ref<Box> ZelkW5PrivateChat::WindowRect(uint32_t gid) const { return Find(gid) ? &Find(gid)->w->Rect() : nullptr; }

// Null if there is no such talk; a hidden or minimised one is found, too. The pointer holds until
// the window is let go of, as _wins owns the Win objects through unique_ptr and adding others
// doesn't move them.
Win* ZelkW5PrivateChat::Find(uint32_t gid) const
{
    const auto win = std::ranges::find(_wins, gid, &Win::gid);
    return win == _wins.end() ? nullptr : win->get();
}

// Asks the friend module's lists first, then the speakers heard so far, then the players in sight.
// The first exact match with a usable id decides, and 0 means that none was found.
uint32_t ZelkW5PrivateChat::ResolveGid(const std::string& name) const
{
    if (Friends())
        for (const auto& list : Friends()->Lists)
            for (const auto& listed : list)
                if (listed.Name == name && listed.GlobalId != 0)
                    return listed.GlobalId;
    if (const auto speaker = ZelkChatBox::SpeakerGids.find(name); speaker != ZelkChatBox::SpeakerGids.end())
        return speaker->second;
    if (Link())
        for (const auto& [crid, player] : Link()->Players)
            if (player->PlayerName == name && player->IdCard != 0)
                return player->IdCard;
    return 0;
}

/// The list of friends knows better than the last line that was heard, and a figure in sight shows each level that it rises to.
/// Of a stranger who hasn't said a word, his looks tell the profession, too.
ZelkW5PrivateChat::Speaker ZelkW5PrivateChat::Known(uint32_t gid) const
{
    // Later sources overwrite earlier ones only with values they really have. Heard at level 30,
    // listed at 32 and seen at 33 gives 33; a listed level of 0 leaves the 30 standing. The
    // profession in sight merely fills a gap.
    Speaker known = _speakers.contains(gid) ? _speakers.at(gid) : Speaker();
    if (const auto* const listed = Friends() ? Friends()->Find(gid, FriendListType::Friend) : nullptr) {
        if (listed->Profession != NoProfession)
            known.Profession = listed->Profession;
        if (listed->Level != 0)
            known.Level = int32_t(listed->Level);
    }
    if (const Net::SoldierInitData* const seen = Seen(gid)) {
        if (known.Profession < 0)
            known.Profession = int32_t(seen->Profession);
        if (seen->Level > 0)
            known.Level = int32_t(seen->Level);
    }
    return known;
}

std::vector<Ref<Box>> ZelkW5PrivateChat::HitPanels() const
{
    std::vector<Ref<Box>> panels;
    for (const auto& win : _wins) {
        if (win->Shown())
            panels.push_back(&win->w->Rect());
        if (win->RecordShown())
            panels.push_back(&win->rec->Rect());
    }
    for (const Mini& mini : _minis)
        panels.push_back(&mini.w->Rect());
    if (TipShown())
        panels.push_back(&_tip->Rect());
    return panels;
}

// ---- whispers

void ZelkW5PrivateChat::OnLine(const ZelkChatLine& line)
{
    // Emptied before the new entry is made, so the present speaker is remembered. This happens for
    // lines of any channel, ahead of the filter for private ones.
    if (_speakers.size() >= MostTalkers)
        _speakers.clear();
    if (line.SpeakerGlobalId != 0) {
        Speaker& speaker = _speakers[line.SpeakerGlobalId];
        if (line.Level != 0)
            speaker.Level = line.Level;
        if (line.Profession != NoProfession)
            speaker.Profession = line.Profession;
    }
    if (line.Channel != ChatChannel::Private || line.Error != 0)
        return;
    const bool mine = !line.Speaker.empty() && line.Speaker == OwnName();
    const std::exception_ptr failure = [&]() -> std::exception_ptr {    // the partner gets his answer all the same
        try {
            Route(line, mine);
            return nullptr;
        } catch (...) {
            return std::current_exception();
        }
    }();
    if (!mine)
        MaybeAutoReply(line);
    // Passed on after the reply, so the error still reaches the caller.
    if (failure)
        std::rethrow_exception(failure);
}

void ZelkW5PrivateChat::Route(const ZelkChatLine& line, bool mine)
{
    // The partner is the listener of one's own line and the speaker of any other, so both
    // directions land in the same talk.
    const std::string& name = mine ? line.Listener : line.Speaker;
    uint32_t gid = mine ? line.ListenerGlobalId : line.SpeakerGlobalId;
    if (gid == 0 || gid == Chat::ZelkChatChannels::NoGlobalId)
        gid = ResolveGid(name);
    // A closed window doesn't take the line although it still exists: Show would clear it. Such a
    // line goes to the queue, one's own included.
    if (Win* const win = Find(gid); win && (win->Shown() || win->mini)) {
        Append(*win, line, mine);
        Flash(gid);
        return;
    }
    if (gid == 0 || (!mine && IsBlackListed(gid)))
        return;
    _queue.push_back({gid, name, Base::Format("{0:HH: mm:ss}", Base::DateTime::Now()), line.DisplayText(), mine});
    // The limit holds for each partner separately. One line too many drops that partner's oldest,
    // and nobody else's lines are touched.
    if (size_t(std::ranges::count(_queue, gid, &Waiting::Gid)) > MaxQueue)
        _queue.erase(std::ranges::find(_queue, gid, &Waiting::Gid));
    ShowTip();
}

/// An automatic answer gets none: two players who are both away would answer each other for ever.
void ZelkW5PrivateChat::MaybeAutoReply(const ZelkChatLine& line)
{
    if (!AutoReply || Base::Contains(line.Text, AutoReplyCommand) || IsBlackListed(line.SpeakerGlobalId))
        return;
    const std::vector<uint32_t> ids = AutoReplyIds();
    // AutoReplySel is a position in the filtered list, not a text id. Anything outside it, such as
    // a negative value, sends no answer.
    if (AutoReplySel < 0 || AutoReplySel >= std::ssize(ids))
        return;
    // Carries the number alone; the receiving side turns it into text through AutoReplyId.
    LastAutoReply = Base::Format("{0}{1}{2}", AutoReplyCommand, ids[size_t(AutoReplySel)], AutoReplyEnd);
    AutoReplyAttempts++;
    if (auto* const chat = ChatModule())
        chat->Private(line.Speaker, LastAutoReply).Drop();    // nobody has asked for this answer
}

std::vector<uint32_t> ZelkW5PrivateChat::AutoReplyIds()
{
    constexpr int32_t Most = 20;
    std::vector<uint32_t> ids;
    // Entries of 0 or less are dropped and the rest move up: 101, -1, 102 becomes 101, 102, where
    // position 1 means 102. A missing setting gives an empty list.
    for (const int32_t id : Game::ZelkFormulaCfg::GetIntArray("AutoReplyIDArray"_key, Most, -1).value_or(std::vector<int32_t>()))
        if (id > 0)
            ids.push_back(uint32_t(id));
    return ids;
}

/// Anybody can type such a text, so it may show no other text of the game than those that are meant for it.
uint32_t ZelkW5PrivateChat::AutoReplyId(std::string_view text)
{
    const size_t command = text.find(AutoReplyCommand);
    if (command == text.npos || !Base::Contains(text, AutoReplyEnd))
        return 0;
    const std::string_view rest = text.substr(command + AutoReplyCommand.size());
    // Reads the digits right behind the command: from "102" followed by the end mark it takes 102.
    // No digits or an unreadable number give 0, which is never in the list, as AutoReplyIds keeps
    // positive ids only.
    const uint32_t id = Base::ParseUInt(rest.substr(0, rest.find_first_not_of("0123456789"))).value_or(0);
    return std::ranges::count(AutoReplyIds(), id) > 0 ? id : 0;
}

// ---- what all its sources ask

Markup ZelkW5PrivateChat::Joined(const std::deque<Markup>& lines)
{
    Markup joined;
    for (const Markup& line : lines) {
        // Compares addresses, not texts, so a line that reads the same as the first still gets its
        // break.
        if (&line != &lines.front())
            joined += Markup("\n");
        joined += line;
    }
    return joined;
}

void ZelkW5PrivateChat::Tell(uint32_t textId, std::string_view tag)
{
    ZelkNoticeOut::Show(ZelkUiNotify::Kind::Floating, "ozel", ZelkNoticeOut::T(textId), Base::Format("{0}:{1}", textId, tag));
}
// Null while there is no chat module, which is why callers test it before use.
Systems::ZelkLink* ZelkW5PrivateChat::Link() { return ChatModule() ? &ChatModule()->Link : nullptr; }
Social::ZelkFriends* ZelkW5PrivateChat::Friends() { return Systems::Running<Social::ZelkFriends>(); }
bool ZelkW5PrivateChat::IsBlackListed(uint32_t gid) { return Friends() && Friends()->Find(gid, FriendListType::Black); }
Ref<ZelkGameClient> ZelkW5PrivateChat::Client() const { return _ui ? _ui->client : nullptr; }

std::string ZelkW5PrivateChat::OwnName() const
{
    const std::string name = ChatKit::OwnName(Client());
    // The name in the HUD steps in while the client gives none, so one's own lines can still be
    // told from the partner's.
    return name.empty() && ZelkW5HudPlayer::Instance ? ZelkW5HudPlayer::Instance->NameText() : name;
}

}
