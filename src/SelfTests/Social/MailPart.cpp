/*
 * Follows one letter from A to B over both sessions. Prepare gives A money and clears matching old
 * letters from B's box, CheckDrafts tries two bad subjects and then sends the real letter, and the
 * later steps check the send result, B's notice, the list entry, the opened text and the deletion.
 * Two subscriptions in Play fill _result, _notices and _sender, which the later steps poll, so
 * they are made before the letter goes out.
 */
#include "Features/Social/ZelkMail.h"
#include "SelfTests/Social/SocialPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Social::ZelkMail;
using Social::ZelkMailEntry;

namespace {

// Also the search key of Letter(), together with A's name.
constexpr const char* Subject = "P17 deneme";

/// A writes to B, who reads the letter and throws it away.
class MailPart final : public SocialPart {
    Routine Play() override;
    Routine Prepare();
    bool CheckDrafts();
    Routine Send();
    Routine Arrive();
    Routine ReadAndDelete();
    const ZelkMailEntry* Letter() const;

    // The body as sent; ReadAndDelete compares it exactly with what B reads.
    std::string _text;
    std::optional<uint16_t> _result;    // of the last letter sent
    int32_t _notices = 0;               // that B got
    uint32_t _sender = 0;
};

const SocialPart::Entry<MailPart> mailPart("posta");

Routine MailPart::Play()
{
    co_await Prepare();
    // Subscribed after Prepare, so notices that came in before this point are not counted.
    const Base::Subscription arrived = SB->Mail->NewMail.Subscribe([this](uint32_t sender) {
        _notices++;
        _sender = sender;
    });
    const Base::Subscription sent = SA->Mail->SendResult.Subscribe([this](uint16_t code, const std::string&) { _result = code; });
    // If the letter was not accepted for sending, there is nothing to report or to wait for.
    hasJson = CheckDrafts();
    if (!hasJson)
        co_return;
    co_await Send();
    co_await Arrive();
    // ReadAndDelete uses Letter() without a null check, so it may run only while the letter is in
    // the box.
    if (Letter())
        co_await ReadAndDelete();
}

Routine MailPart::Prepare()
{
    co_await SocialPlace();
    _text = "merhaba " + NameB() + ", P17 posta testi";
    // Twice the cost, because Send may have to post the letter a second time.
    Chat(Format(".money {0}", 2 * ZelkMail::SendCost));
    SB->Mail->RequestList(true);
    co_await Seconds(2);
    // Nothing is awaited in this loop, so it relies on Delete taking the letter out of Inbox at
    // once; otherwise Letter() would find the same one again.
    while (const ZelkMailEntry* const old = Letter())
        Try(SB->Mail->Delete(old->Id));
}

bool MailPart::CheckDrafts()
{
    std::string why;
    // CanSend is only asked here, nothing is posted. Recipient and body are plain, which leaves
    // the subject as the reason for a refusal.
    const bool takesLong = Taken(SA->Mail->CanSend(NameB(), "çok uzun bir konu satırı", "x"), why);
    Check(!takesLong, "ön denetim: uzun konu reddedildi (" + why + ")");
    const bool takesQuotes = Taken(SA->Mail->CanSend(NameB(), "tırnak'lı", "x"), why);
    Check(!takesQuotes, "ön denetim: tırnak reddedildi (" + why + ")");
    const bool isSent = Taken(SA->Mail->Send(NameB(), Subject, _text), why);
    Check(isSent, "A → '" + NameB() + "' posta gönder (" + why + ")");
    return isSent;
}

Routine MailPart::Send()
{
    constexpr uint16_t unknownRecipient = 2;
    co_await WaitFor([this] { return _result.has_value(); }, 8, "13909 {2} gönderim sonucu");
    if (_result == unknownRecipient) {
        Warn("alıcı bulunamadı (PlayerBaseInfo'ya yazılmamış olabilir) → B yeniden girip bir kez daha");
        co_await PB->Relog();
        co_await SocialPlace();
        // Without this reset the next wait would end at once on the old code 2.
        _result.reset();
        Try(SA->Mail->Send(NameB(), Subject, _text));
        co_await WaitFor([this] { return _result.has_value(); }, 8, "13909 {2} ikinci deneme");
    }
    // An empty _result is not equal to 0, so a missing answer fails here just like an error code;
    // the message then shows "-".
    Check(_result == 0, Format("gönderim sonucu {0}: {1}", _result ? Format("{0}", *_result) : "",
                               _result ? ZelkMail::SendText(*_result) : "-"));
}

const ZelkMailEntry* MailPart::Letter() const
{
    const auto& box = SB->Mail->Inbox;
    const auto letter = std::ranges::find_if(
        box, [this](const ZelkMailEntry& mail) { return mail.Subject == Subject && mail.SenderName == NameA(); });
    // The pointer leads into B's Inbox, so don't keep it across a wait: the box may change. Null
    // means that no such letter is there.
    return letter == box.end() ? nullptr : &*letter;
}

Routine MailPart::Arrive()
{
    co_await PeerWait([this] { return _notices > 0; }, 8, "B'de 13909 {4} yeni posta bildirimi");
    // The sender is compared with A's GID, since a letter from someone else would raise _notices
    // too.
    Check(_notices > 0 && _sender == Gid(SA),
          Format("B yeni posta uyarısı: gönderen GID {0} (A = {1}), HasNewMail {2}", _sender, Gid(SA), SB->Mail->HasNewMail));
    SB->Mail->RequestList();
    co_await PeerWait([this] { return Letter() != nullptr; }, 8, "B listesinde A'nın postası");
    const ZelkMailEntry* const letter = Letter();
    Check(letter, Format("B gelen kutusu: {0} posta, okunmamış {1}; {2}", SB->Mail->Inbox.size(), SB->Mail->UnreadCount(),
                         letter ? letter->ToString() : ""));
    if (letter)
        Check(letter->State == ZelkMailEntry::Unread && letter->Type == Protocol::Game::MailType::Player
                  && letter->SenderId == Gid(SA),
              Format("liste kaydı: durum {0}, tür {1}, gönderen {2}, {3:u}", letter->State, letter->Type, letter->SenderId,
                     letter->SendTimeUtc()));
}

Routine MailPart::ReadAndDelete()
{
    // The id is kept rather than the pointer, and the letter is looked up again after each wait.
    const uint32_t id = Letter()->Id;
    Try(SB->Mail->Open(id));
    co_await PeerWait(
        [=, this] {
            const ZelkMailEntry* const letter = SB->Mail->Find(id);
            // An entry can be in the list before its content has come, so both are needed.
            return letter && letter->Content;
        },
        6, "13909 {1} içerik");
    const ZelkMailEntry* const letter = SB->Mail->Find(id);
    const std::string content = letter ? letter->Content.value_or("") : "";
    Check(letter && content == _text && letter->IsRead(), "B postayı okudu: '" + content + "'");

    Try(SB->Mail->Delete(id));
    co_await Seconds(1);
    // The list is fetched again so that the letter's absence is judged after a new answer. A fixed
    // pause is used because a letter that is merely gone locally would end a polling wait too
    // early.
    SB->Mail->RequestList(true);
    co_await Seconds(2.5);
    Check(!SB->Mail->Find(id), "silinen posta yeni listede yok (sunucu durumu 2)");
    json.Set("mailId", id);
}

}

}
