/*
 * Tests the mail window and the chat box by letting A work through the interface while B mostly
 * uses the modules behind it. Results are read from the window, from A's data or from B's side,
 * depending on which way the message went. The mail test needs B's letter to arrive before it can
 * be read, deleted and answered. The chat test whispers both ways, founds a guild to talk in, and
 * ends with the channel button. Both put the time of day into their texts to tell them from older
 * ones.
 */
#include "Base/DateTime.h"
#include "Base/Text.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkMail.h"
#include "SelfTests/Records.h"
#include "SelfTests/Social/ZelkTradeAutoTest.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Social/ZelkMailUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::ChatChannel;
using Social::ZelkMailEntry;

namespace {

/// A reads B's letter in the window, throws it away and writes back.
class MailTest final : public ZelkTradeAutoTest {
    Routine Play() override;
    Routine ReadLetter();
    Routine DeleteLetter();
    Routine Answer();

    const ZelkMailEntry* Letter() const;
    UI::ZelkMailUi& Window() const { return *Ui().Mail; }
    // Set in Play before B sends; Letter finds the mail by it.
    std::string _subject;
};

const Scenario::Entry<MailTest> mail(ZelkTradeAutoTest::SpecOf("-zelkMailTest"));

// Searches the inbox anew on each call and gives null while the letter is not there. The pointer
// leads into the inbox itself, so ask again after a wait instead of keeping it.
const ZelkMailEntry* MailTest::Letter() const
{
    const auto& box = SA->Mail->Inbox;
    const auto letter = std::ranges::find(box, _subject, &ZelkMailEntry::Subject);
    return letter == box.end() ? nullptr : &*letter;
}

Routine MailTest::Play()
{
    constexpr int32_t level = 30;
    Check(Ui().Mail && SA->Mail, "posta penceresi + ZelkMail");
    if (!NeedsLegacyHud())
        co_return;
    co_await PB->EnsureLevel(level);
    PB->Command(".money 50000");
    co_await PB->Relog();    // his mail module knows the level with which he came
    // At 14:37 UTC the text 1437 is cut to 143, which makes the subject MacTest143, ten characters
    // long.
    _subject = "MacTest" + Format("{0:HHmm}", Base::DateTime::UtcNow()).substr(0, 3);
    std::string why;
    if (!Taken(SB->Mail->Send(NameA(), _subject, "Mac posta testi: merhaba!"), why))
        Fail("B gönderemedi: " + why);
    co_await Seconds(2);
    Window().Toggle();
    co_await WaitFor([this] { return Letter() != nullptr; }, 10, "A gelen kutusunda");
    // The inbox can hold the letter before the window has a row for it, so the rows are counted
    // after a redraw.
    co_await Redrawn();
    Check(Letter() && Window().RowCount() == int32_t(SA->Mail->Inbox.size()),
          Format("gelen kutusu: {0} satır (konu '{1}')", Window().RowCount(), _subject));
    co_await Shot("ui_posta");
    // ReadLetter uses the result of Letter() without a null check, so this condition must stay in
    // front of it. Reading comes before deleting, because the letter is gone afterwards.
    if (Letter()) {
        co_await ReadLetter();
        co_await DeleteLetter();
        co_await Answer();
    }
    Window().Toggle();
}

Routine MailTest::ReadLetter()
{
    Window().OpenSelected(Letter()->Id);
    co_await WaitFor([this] { return Window().ViewOpen(); }, 10, "posta okundu");
    Check(Base::Contains(Window().ViewText(), "merhaba"), "okuma penceresi: '" + Window().ViewText() + "'");
    co_await Shot("ui_posta_oku");
}

Routine MailTest::DeleteLetter()
{
    const size_t before = SA->Mail->Inbox.size();
    // Deletes through the button itself instead of calling the mail module, so the window's own
    // handling is tested too. The button is found by its node name; renaming that node means
    // changing it here as well.
    for (const auto& button : Window().MyNode().All<Engine::Ui::Button>(true))
        if (button->MyNode().Name == "BTN_DEL") {
            Engine::Ui::Click(&button->MyNode());
            // Stops after one click, even if another button has the same name, and does not go on
            // through the list after the click has had its effect.
            break;
        }
    co_await Seconds(0.5);
    Check(SA->Mail->Inbox.size() == before - 1, Format("sil: {0} → {1}", before, SA->Mail->Inbox.size()));
}

Routine MailTest::Answer()
{
    co_await AddMoney(20000);
    // The arrival is judged by the size of B's inbox, not by the subject, so the count must be
    // taken before sending: from 2 it has to reach at least 3.
    const size_t before = SB->Mail->Inbox.size();
    Window().FillSend(NameB(), "deneme", "sv sınaması");
    Window().SendNow();
    co_await Seconds(1);
    // B has no window in this test that would load the list, so it is requested here before the
    // wait looks at it.
    SB->Mail->RequestList(true);
    const auto arrived = [&] { return SB->Mail->Inbox.size() > before; };
    co_await WaitFor(arrived, 10, "B'de A'nın postası");
    Check(arrived(), Format("A (sv {0}) → B posta ulaştı: B gelen kutusu {1} → {2} ('{3}')", client->combat->Level, before,
                            SB->Mail->Inbox.size(), Window().LastMessage));
}

/// Whispers both ways, a line to the guild, and the button for the next channel.
class ChatBoxTest final : public ZelkTradeAutoTest {
    Routine Play() override;
    Routine Whisper();
    Routine TalkToGuild();
    UI::ZelkChatBox& Box() const { return *Ui().Chat; }
    // Hours, minutes and seconds of the start, added to the whispers and the guild line so that
    // the searches find this run's texts.
    std::string _tag;
};

const Scenario::Entry<ChatBoxTest> chat(ZelkTradeAutoTest::SpecOf("-zelkChatTest"));

Routine ChatBoxTest::Play()
{
    Check(Ui().Chat && SA->Chat && SB->Chat, "sohbet kutusu + ZelkChatChannels");
    _tag = Format("{0:HHmmss}", Base::DateTime::UtcNow());
    co_await Whisper();
    co_await TalkToGuild();
    // The whisper has left the box on another channel. Starting from Near gives the button a known
    // place to step from.
    Box().SetChannel(ChatChannel::Near);
    Box().NextChannel();
    Check(Box().Channel == ChatChannel::Team, "kanal düğmesi: Yakın → Takım");
    Box().SetChannel(ChatChannel::Near);
    co_await Seconds(0.3);
    co_await Shot("ui_sohbet");
}

Routine ChatBoxTest::Whisper()
{
    // Made before the line is sent, so that B's side is already being recorded when it arrives.
    const Records heard(*this, *PB);
    Box().Send("/" + NameB() + " ozel " + _tag);
    co_await WaitFor([&] { return heard.Heard(ChatChannel::Private, "ozel " + _tag) != nullptr; }, 8, "B özel satırı");
    // Addressing a player with a slash must also leave the box set for the next whisper: private
    // channel, with B as the recipient.
    Check(Box().Channel == ChatChannel::Private && Box().WhisperTo == NameB(),
          "/w → kanal özel, alıcı '" + Box().WhisperTo + "'");
    SB->Chat->Private(NameA(), "geri " + _tag).Drop();
    co_await WaitFor([this] { return Base::Contains(Box().LogText(), "geri " + _tag); }, 8, "A kutusunda özel");
    const std::string log = Box().LogText();
    // An echo of A's own whisper would stand in the log with A's name before the arrow, so the
    // check wants B's name there and A's absent.
    Check(Base::Contains(log, NameB() + " → sen") && !Base::Contains(log, NameA() + " → sen"),
          "A: '[Özel] B → sen: geri …', kendi yansıması yok");
}

Routine ChatBoxTest::TalkToGuild()
{
    Chat(".lonca kur maczel");
    co_await WaitFor([this] { return SA->Guild->IsLeader(); }, 10, "A lonca kurdu");
    Try(SA->Guild->InvitePlayer(NameB()));
    co_await WaitFor([this] { return !SB->Guild->Invites.empty(); }, 10, "B'ye lonca daveti");
    // The wait may end without an invitation, and the first entry of an empty list must not be
    // read.
    if (!SB->Guild->Invites.empty())
        Try(SB->Guild->AnswerInvite(SB->Guild->Invites[0], true));
    co_await Seconds(1);
    Try(SA->Guild->Approve(SB->Guild->SelfGid()));
    // Being in a guild is not enough, since it could be a different one; the same CorpsId on both
    // sides shows that B has joined A's.
    co_await WaitFor([this] { return SB->Guild->InGuild() && SB->Guild->CorpsId == SA->Guild->CorpsId; }, 10, "B loncada");

    const Records heard(*this, *PB);
    Box().Send("~lonca " + _tag);
    co_await WaitFor([&] { return heard.Heard(ChatChannel::Corps, "lonca " + _tag) != nullptr; }, 8,
                     "/l → B lonca kanalında aldı");
}

}

}
