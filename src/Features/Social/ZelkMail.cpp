/*
 * Holds the player's mailbox and exchanges it with the server. ShowInbox asks for headers, OnList
 * merges them into Inbox, and Refresh sorts and trims the box. Open asks for one letter, whose
 * text OnContent stores; Send and OnSent form the same kind of pair for outgoing mail. _listGid
 * says whose box is loaded, LastSendTime where the next partial list begins, and HasNewMail
 * whether one is due. Local changes by Open and Delete come at once, without waiting for the
 * server.
 */
#include "Features/Social/ZelkMail.h"

#include "Base/Find.h"
#include "Base/Text.h"
#include "Features/Social/Stranger.h"
#include "Features/Social/ZelkFriends.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkWordFilter.h"
#include "Net/ZelkDevLog.h"

namespace Zelk::Social {

using namespace Protocol::Game;
using Base::Format;
using Base::Refusal;
using FmiCmd::FMI_CTOS_ER_MAIL_MSG;
using UI::ZelkUiNotify::Kind;

namespace {

constexpr const char* MailSource = "posta";
constexpr int64_t SecondsADay = 86400;

// One refusal as the player sees it: the kind of display, the text's number and the row name
// handed to Tell with it.
struct Notice {
    Kind Shown;
    uint32_t TextId;
    const char* Row;
};
constexpr Notice SwitchedOff{Kind::Floating, 25674, "PS.40"}, NoSenderToBlock{Kind::Floating, 25664, "PS.62"},
    AlreadyBlocked{Kind::Floating, 25663, "PS.63"}, BlackListFull{Kind::Floating, 10933, "PS.64"},
    NoSenderToAnswer{Kind::Modal, 25698, "PS.66"}, LowLevel{Kind::Modal, 25684, "PS.71"},
    NoSubject{Kind::Warning, 25695, "PS.72"}, LongSubject{Kind::Warning, 25673, "PS.73"},
    LongContent{Kind::Warning, 25670, "PS.74"}, Quotes{Kind::Warning, 92180, "PS.75"},
    DirtySubject{Kind::Warning, 25662, "PS.76"}, DirtyContent{Kind::Warning, 25672, "PS.77"},
    NoRecipient{Kind::Warning, 25700, "PS.78"}, NoMoney{Kind::Warning, 22175, "PS.79"};

// ZelkMail::Now, when set, replaces the system clock for the expiry checks in this code.
int64_t UnixNow() { return ZelkMail::Now ? ZelkMail::Now() : Base::DateTime::UtcNow().UnixSeconds(); }

}

Base::DateTime ZelkMailEntry::SendTimeUtc() const { return Game::ZelkServerClock::FromUnix(SendTime); }
std::string ZelkMailEntry::ToString() const
{
    return Format("#{0} '{1}' ← {2} ({3})", Id, Subject, SenderName, IsRead() ? "okundu" : "yeni");
}

// Takes the notice as auto because its type is local to this source, so the header cannot name it.
Base::ToldNo ZelkMail::Refuse(const auto& notice) const { return Tell(notice.Shown, MailSource, notice.TextId, notice.Row); }

// ---- the box

const ZelkMailEntry* ZelkMail::Find(uint32_t id) const { return Base::FindBy(Inbox, &ZelkMailEntry::Id, id); }

// Finds the mail or adds a bare one with that id and no sender. The reference holds until Inbox
// next grows, shrinks or is sorted. Callers that must not create an entry ask Has first.
ZelkMailEntry& ZelkMail::Entry(uint32_t id)
{
    const auto entry = std::ranges::find(Inbox, id, &ZelkMailEntry::Id);
    return entry != Inbox.end() ? *entry : Inbox.emplace_back(ZelkMailEntry{{.Id = id, .SenderId = NoId}});
}

bool ZelkMail::Has(uint32_t id)
{
    if (Find(id))
        return true;
    Ev(Format("posta #{0} listede yok (sessiz)", id));
    return false;
}

int32_t ZelkMail::UnreadCount() const
{
    // Expired mail may still lie in Inbox, as when OnList logs this count before Refresh has run,
    // so expiry is tested here too.
    return int32_t(std::ranges::count_if(
        Inbox, [](const ZelkMailEntry& mail) { return !mail.IsRead() && (mail.UntilTime < 1 || mail.UntilTime > UnixNow()); }));
}

// NoId stands for a mail without a known sender and is never looked up.
bool ZelkMail::Blacklisted(uint32_t senderId) const { return senderId != NoId && Stranger(Link, senderId).IsBlocked(); }

void ZelkMail::Refresh()
{
    // Oldest first, with the id deciding between equal times. The steps below all cut from the
    // front and depend on this order.
    std::ranges::sort(Inbox, {}, [](const ZelkMailEntry& mail) { return std::pair(mail.SendTime, mail.Id); });
    const auto firstAlive =
        std::ranges::find_if(Inbox, [now = UnixNow()](const ZelkMailEntry& mail) { return mail.UntilTime > now; });
    // Drops the run of expired mail at the front, up to the first one that is still valid. If none
    // is valid, the whole box goes.
    if (firstAlive != Inbox.begin()) {
        Ev(Format("süresi geçen {0} posta listeden düştü", firstAlive - Inbox.begin()));
        Inbox.erase(Inbox.begin(), firstAlive);
    }
    // Counted anew on each call, since the box shrinks meanwhile. The signed size lets it go
    // negative when there is room.
    const auto excess = [this] { return std::ssize(Inbox) - InboxMax; };
    // Read mail goes first, oldest before newer, and is deleted on the server too. With InboxMax +
    // 3 mails of which two are read, both are deleted here and the oldest unread one falls to the
    // step below.
    for (auto mail = Inbox.begin(); mail != Inbox.end() && excess() > 0;)
        if (mail->IsRead()) {
            Request(MailOp::Delete, mail->Id, Format("posta sil #{0} (kutu > {1})", mail->Id, InboxMax));
            // The request above needs the id, so it is sent before the erase; erase then gives the
            // next mail, and the iterator must not be advanced again.
            mail = Inbox.erase(mail);
        } else {
            ++mail;
        }
    // Whatever still exceeds the limit is unread, because the loop has removed every read mail by
    // then.
    if (excess() > 0) {
        Ev(Format("kutu > {0}: en eski {1} okunmamış yalnız yerelde atıldı", InboxMax, excess()));
        Inbox.erase(Inbox.begin(), Inbox.begin() + excess());
    }
    ListChanged.Raise();
}

// ---- requests

void ZelkMail::Request(uint16_t op, uint32_t id, std::string note)
{
    // The mail id is split over two message parameters, so the payload stays empty.
    Link.Raw(FMI_CTOS_ER_MAIL_MSG, op, MailId::Hi(id), MailId::Lo(id), {}, std::move(note));
}

void ZelkMail::ShowInbox()
{
    const uint32_t self = Link.SelfInit ? Link.SelfInit->IdCard : NoId;
    // The box is already loaded for this character, so a partial list is enough, and that just
    // when new mail was announced. Without SelfInit the id is NoId, which never matches and leads
    // to a full request.
    if (_listGid != NoId && _listGid == self) {
        if (HasNewMail)
            RequestList();
        return Refresh();
    }
    _listGid = self;
    // Emptied before the full list comes, so mail loaded for another character is not shown or
    // merged with it.
    Inbox.clear();
    ListChanged.Raise();
    RequestList(/*full*/ true);
}

void ZelkMail::RequestList(bool full)
{
    // A partial request starts from the newest send time accepted so far: after headers with 100,
    // 140 and 120 it sends 140. A full one sends 0.
    const int64_t since = full ? 0 : LastSendTime;
    Link.Raw(FMI_CTOS_ER_MAIL_MSG, MailOp::List, 0, 0, MailMessages::ReceiveRequest(since),
             Format("posta listesi (> {0})", since));
}

Refusal ZelkMail::Open(uint32_t id)
{
    if (!Has(id))
        return Refusal::Told();
    // Remembered because a failed answer may come without data, and OnContent then has no other id
    // to report.
    _pendingOpen = id;
    Request(MailOp::Open, id, Format("posta oku #{0}", id));
    // Marked as read before the answer arrives. The new expiry is set on the first opening alone,
    // so opening a mail again does not prolong it.
    if (ZelkMailEntry& mail = Entry(id); mail.State == ZelkMailEntry::Unread) {
        mail.State = ZelkMailEntry::Read;
        mail.UntilTime = UnixNow() + OpenedKeepDays * SecondsADay;
        // May reorder or erase entries, so the mail reference must not be used after it.
        Refresh();
    }
    return {};
}

Refusal ZelkMail::Delete(uint32_t id)
{
    if (!Has(id))
        return Refusal::Told();
    Request(MailOp::Delete, id, Format("posta sil #{0}", id));
    // The mail goes without waiting for an answer; OnEvent has no case for a delete reply.
    std::erase_if(Inbox, [id](const ZelkMailEntry& mail) { return mail.Id == id; });
    Ev(Format("silindi #{0}", id));
    ListChanged.Raise();
    return {};
}

// True means that the request was sent, not that the sender is blocked already. Without Friends
// the duplicate and full-list checks are skipped and the server decides.
bool ZelkMail::Blacklist(uint32_t id)
{
    constexpr uint8_t Black = FriendListType::Black;
    const ZelkMailEntry* const mail = Find(id);
    if (!mail)
        return false;
    if (mail->Type != MailType::Player)
        return Refuse(NoSenderToBlock);
    if (Friends && Friends->Find(mail->SenderId, Black))
        return Refuse(AlreadyBlocked);
    if (Friends && std::ssize(Friends->Lists[Black]) >= FriendListType::Limit(Black))
        return Refuse(BlackListFull);
    Link.Raw(FmiCmd::FMI_CTOS_ER_MAKE_FRIEND, None, None, Black, ArchiveExtensions::Pack(mail->SenderId),
             Format("posta: gönderen {0} kara listeye", mail->SenderId));
    return true;
}

bool ZelkMail::CanReply(uint32_t id) const
{
    const ZelkMailEntry* const mail = Find(id);
    // An unknown mail gives a plain no, while one not sent by a player also shows the notice.
    return mail && (mail->Type == MailType::Player || Refuse(NoSenderToAnswer));
}

bool ZelkMail::CanToggleWindow(bool isOpen, bool isDead) const
{
    // A dead player can close the window but not open it, and gets no notice for that. With the
    // system switched off both are refused with one.
    return Game::ZelkSystemSwitcher::On("MailSystem"_key, true) ? isOpen || !isDead : Refuse(SwitchedOff);
}

// Stops at the first failed check, so the order decides which notice the player sees. Empty
// content is allowed, an empty subject is not.
Refusal ZelkMail::CanSend(std::string_view to, std::string_view subject, std::string_view content) const
{
    const auto hasQuotes = [](std::string_view text) { return text.find_first_of("\"'\\") != text.npos; };
    const auto isDirty = [](std::string_view text) {
        return Game::ZelkWordFilter::IsHaveDirtyWords(text, MailSource, /*showMsg*/ true);
    };
    // The provider's level comes first, then the one received at login, and 0 if neither exists.
    const int32_t level = LevelProvider ? LevelProvider() : Link.SelfInit ? Link.SelfInit->Level : 0;
    if (level < MinLevel)
        return Refuse(LowLevel);
    if (subject.empty())
        return Refuse(NoSubject);
    if (Base::Utf16Length(subject) > NewMailUnit::MaxSubject)
        return Refuse(LongSubject);
    if (Base::Utf16Length(content) > NewMailUnit::MaxContent)
        return Refuse(LongContent);
    if (hasQuotes(subject) || hasQuotes(content))
        return Refuse(Quotes);
    if (isDirty(subject))
        return Refuse(DirtySubject);
    if (isDirty(content))
        return Refuse(DirtyContent);
    if (Base::IsBlank(to))
        return Refuse(NoRecipient);
    // Having exactly SendCost is enough. Without a MoneyProvider, or for a GM, the money is not
    // checked here.
    if (!IsGm && MoneyProvider && MoneyProvider() < SendCost)
        return Refuse(NoMoney);
    return {};
}

Refusal ZelkMail::Send(const std::string& to, const std::string& subject, const std::string& content, uint32_t toId)
{
    // CanSend has already told the player the reason, so its refusal is just passed on. Once the
    // letter is out, the result comes through OnSent.
    if (Refusal no = CanSend(to, subject, content))
        return no;
    const NewMailUnit letter{.ToId = toId, .Subject = subject, .Content = content, .ToName = to};
    Link.Raw(FMI_CTOS_ER_MAIL_MSG, MailOp::Send, 0, 0, letter.ToArray(),
             Format("posta gönder → '{0}' '{1}'", to, Net::ZelkDevLog::ChatText(subject)));
    return {};
}

// ---- what the server says

uint32_t ZelkMail::SendTextId(uint16_t code)
{
    // Indexed by the result code: 0 gives 25676, 2 gives 92182, and from 3 on the answer is 0,
    // which SendText turns into an empty text.
    constexpr std::array<uint32_t, 3> texts = {25676, 25690, 92182};
    return code < texts.size() ? texts[code] : 0;
}

std::string ZelkMail::SendText(uint16_t code)
{
    constexpr uint16_t RecipientTooLow = 2;
    // This text has a place for the minimum level, so it is filled from the formula settings, or
    // with 20 if they hold none.
    if (code == RecipientTooLow)
        return UI::ZelkNotice::Text(SendTextId(code), {Game::ZelkFormulaCfg::Get("nMinLevelToWritePlayerBaseInfoDB"_key, 20)});
    return SendTextId(code) == 0 ? "" : UI::ZelkNoticeOut::T(SendTextId(code));
}

void ZelkMail::OnEvent(const Net::NetEvent& e)
{
    const Message* const m = Is(e, FmiCmd::FMI_STOC_MAIL_MSG);
    if (!m)
        return;
    switch (m->Para1) {
    case MailOp::List: return OnList(*m);
    case MailOp::Open: return OnContent(*m);
    case MailOp::Send: return OnSent(*m);
    case MailOp::Arrived: return OnArrived(*m);
    }
}

void ZelkMail::OnLeftWorld()
{
    Inbox.clear();
    HasNewMail = false;
    LastSendTime = 0;
    // Makes the next ShowInbox ask for the full list, even for the same character.
    _listGid = NoId;
    _pendingOpen = 0;
}

void ZelkMail::OnList(const Message& m)
{
    // Forgetting the owner makes the next ShowInbox clear the box and begin again with a full
    // request.
    const auto unreadable = [this](const std::string& error) {
        _listGid = NoId;
        Ev("posta listesi parçası okunamadı (" + error + "): kutu bir sonraki açılışta baştan istenir", /*warn*/ true);
    };
    MailList packet;
    try {
        // The whole packet is parsed before Inbox is touched, so an unreadable one leaves the
        // entries as they were.
        packet = MailList::Parse(m.Data);
    } catch (const ArchiveUnderflowException&) {
        return unreadable("ArchiveUnderflowException");
    } catch (const Protocol::ProtocolException&) {
        return unreadable("ProtocolException");
    }
    int32_t skipped = 0;
    // Headers from blocked senders are left out and do not move LastSendTime forward.
    for (const MailListItem& header : packet.Items)
        if (Blacklisted(header.SenderId)) {
            skipped++;
        } else {
            // Assigns the header part alone, so what ZelkMailEntry adds to it survives when a
            // known mail is listed again. Going through Entry also keeps ids from doubling.
            static_cast<MailListItem&>(Entry(header.Id)) = header;
            LastSendTime = std::max(LastSendTime, header.SendTime);
        }
    Ev(Format("liste: {0} kayıt, kara liste {1} (kutu {2}, okunmamış {3})", packet.Items.size(), skipped, Inbox.size(),
              UnreadCount()));
    Refresh();
    HasNewMail = false;
}

void ZelkMail::OnContent(const Message& m)
{
    // The failure is reported with the id remembered by Open, as there is no letter to read it
    // from.
    if (m.Data.empty() || m.Para2 == 1) {
        Ev(Format("okunamadı #{0}", _pendingOpen), /*warn*/ true);
        return OpenFailed.Raise(_pendingOpen);
    }
    const MailSingle letter = MailSingle::Parse(m.Data);
    ZelkMailEntry& mail = Entry(letter.Id);
    mail.Content = letter.Content;
    mail.State = ZelkMailEntry::Read;
    Ev(Format("okundu #{0}: '{1}'", mail.Id, mail.Subject));
    Opened.Raise(ZelkMailEntry(mail));    // a subscriber may change the box
    ListChanged.Raise();
}

void ZelkMail::OnSent(const Message& m)
{
    const uint16_t code = m.Para2;
    // Adds 1 for code 0, which is success, and nothing for other codes.
    SentCount += code == 0;
    const std::string text = SendText(code);
    Ev(Format("gönderim sonucu {0}: {1}", code, text.empty() ? "(metin yok)" : text), /*warn*/ code != 0);
    Tell(Kind::Floating, MailSource, text, UI::ZelkNotice::Key(SendTextId(code), "I.POSTA.SONUC"));
    SendResult.Raise(code, text);
}

void ZelkMail::OnArrived(const Message& m)
{
    const uint32_t sender = MailId::FromParas(m.Para2, m.Para3);
    // Returns before HasNewMail is set, so mail from a blocked sender neither raises NewMail nor
    // causes a list request.
    if (Blacklisted(sender))
        return Ev(Format("yeni posta: gönderen {0} kara listede (sessiz)", sender));
    // No list is requested here; ShowInbox does that when the box is next shown.
    HasNewMail = true;
    Ev("yeni posta (gönderen " + (sender == NoId ? "girişte" : std::to_string(sender)) + ")");
    NewMail.Raise(sender);
}

}
