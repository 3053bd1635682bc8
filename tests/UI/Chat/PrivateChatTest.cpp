/*
 * Checks private talks: a whisper waits behind a tip, opens in a window named after the partner's
 * global id, can shrink to a tab, and is kept in a record that can be saved. Lines take one of two
 * ways in, through the server from Ayla or straight into the talks from invented senders, and both
 * end in the same queue and windows. The tests also fix the limits on queues, tabs, windows and
 * records, and what survives when the player leaves or changes character. Where windows overlap,
 * they check that a talk is lifted above the others and put back afterwards.
 */
#include "UI/Chat/ZelkW5PrivateChat.h"

#include "Base/Files.h"
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "SelfTests/Eyes.h"
#include "Server/Core/GameServer.h"
#include "Stage/Heard.h"
#include "Stage/PlayedGame.h"
#include "UI/Chat/ZelkW5ChatPortrait.h"
#include "UI/Social/ZelkW5FriendUi.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Base::Contains;
using Engine::Key;

namespace {

struct PrivateChat : testing::Test {
    // Takes the whole way through the server, so Ayla must still be connected and Alp in the
    // world.
    void FromAyla(const std::string& text)
    {
        ayla.Private("Alp", text).Drop();
        game.Settle();
    }
    // Skips the server and hands the line over as if it had just arrived, so the sender needs no
    // character and floods cost little.
    void From(uint32_t who, const std::string& text)
    {
        talks.OnLine({.Channel = Chat::ChatChannel::Private,
                      .Speaker = Base::Format("Kişi{0}", who),
                      .Text = text,
                      .SpeakerGlobalId = who});
    }
    void Press(const std::string& control) { game.Click(Base::Format("OzelSohbet_{0}/{1}", gid, control)); }
    std::string Shown() const { return talks.TextOf(gid)->ShownText(); }
    static std::string LastNotice() { return ZelkUiNotify::Recent().back().TextKey; }

    // Must be declared first: the talks exist only once the game is built, and gid is known only
    // after Ayla has joined.
    PlayedGame game;
    ZelkW5PrivateChat& talks = *ZelkW5PrivateChat::Instance;
    Chat::ZelkChatChannels& ayla = *game.Join("Ayla").Chat;
    const uint32_t gid = ayla.SelfGid();
};

}

TEST_F(PrivateChat, AWhisperWaitsBehindTheTipAndIsAnsweredInItsWindow)
{
    FromAyla("Selam <b>你好");
    From(7, "başkası");
    // A click on the tip opens the talk that has waited longest and leaves the other in the queue.
    game.Click("OzelSohbetIpucu");
    ASSERT_TRUE(talks.IsOpen(gid));
    EXPECT_TRUE(Contains(Shown(), "Selam <b>你好")) << Shown();
    EXPECT_TRUE(talks.TipShown() && talks.Queued() == 1) << "the other one still waits";

    Press("EDIT_MSG");
    game.Type("Aleyküm selam");
    // The control key is held by hand around the Return, and must be let go again or it would
    // colour the keys that follow.
    Engine::Input::PutKey(Key::LeftControl, true);
    game.Press(Key::Return);
    Engine::Input::PutKey(Key::LeftControl, false);
    game.Settle();
    EXPECT_EQ(ayla.All.back()->Text, "Aleyküm selam");
    EXPECT_TRUE(Shown().ends_with("Alp: Aleyküm selam")) << Shown();

    // The portraits are ready only some frames after the window, so this waits for both instead of
    // checking at once.
    game.Until("portraits", [&] { return talks.PortraitMe(gid)->InBreath() && talks.PortraitOther(gid)->InBreath(); });
    EXPECT_EQ(talks.PortraitOther(gid)->Profession, 2);
    game.Press(Key::Escape);
    // Closing the talk also has to release what the portraits were showing.
    EXPECT_FALSE(talks.AnyOpen() || talks.PortraitMe(gid)->HasTarget());
}

TEST_F(PrivateChat, EscapeLeavesTheFieldBeforeItClosesTheTalk)
{
    // Opened by name without an id; the talk must still be found under Ayla's id.
    talks.Open(0, "Ayla");
    game.Wait(0.3f);
    game.Type("merhaba");
    // The first Escape only takes the keys from the field and keeps its text; the second, with no
    // field active, closes the window.
    game.Press(Key::Escape);
    EXPECT_TRUE(talks.IsOpen(gid));
    EXPECT_EQ(talks.Find(gid)->input->Text(), "merhaba");
    game.Press(Key::Escape);
    EXPECT_FALSE(talks.IsOpen(gid));
}

TEST_F(PrivateChat, WhoPressesSendWritesOn)
{
    talks.Open(gid, "Ayla");
    game.Wait(0.3f);
    game.Type("bir");
    Press("BTN_SEND");
    // Typed without clicking the field again, so the button must have given the keys back to it
    // and emptied it.
    game.Type("iki");
    EXPECT_EQ(talks.Find(gid)->input->Text(), "iki");
}

TEST_F(PrivateChat, ANewTalkShowsTheLevelThatThePartnerHasRisenToInSight)
{
    FromAyla("selam");
    // Raised after her whisper has come in, so a level remembered from that moment would be out of
    // date in the title.
    game.OnServer([](Server::Player& player) { player.SetLevel(34); }, "Ayla");
    game.Settle();
    talks.Open(gid, "Ayla");
    EXPECT_EQ(game.Read(Base::Format("OzelSohbet_{0}/LABEL_NAME", gid)), "Ayla  Sv. 34  Şifacı");
}

TEST_F(PrivateChat, ALineThatCannotGoStaysInTheInput)
{
    talks.Open(0, "Ayla");
    InputField& input = *talks.Find(gid)->input;
    // An emptied input is the sign that the line went; otherwise the newest notice tells why it
    // stayed.
    const auto send = [&](size_t length) {
        input.SetText(std::string(length, 'a'));
        Press("BTN_SEND");
        return input.Text().empty() ? "gitti" : LastNotice();
    };
    // 160 letters are the most that fits. The single letter afterwards is refused for another
    // reason, as it follows at once on a line that was sent, so the three calls must stay in this
    // order.
    EXPECT_EQ(send(161), "5064:OZEL");
    EXPECT_EQ(send(160), "gitti");
    EXPECT_EQ(send(1), "5062:OZEL");
}

TEST_F(PrivateChat, TabsKeepTheirLinesUntilAnotherCharacterEnters)
{
    talks.Open(gid, "Ayla");
    Press("BTN_MINI");
    FromAyla("orada mısın");
    // A talk that is already a tab takes the new line itself and does not raise the tip.
    EXPECT_FALSE(talks.TipShown());
    // Ayla's tab and four more fill the row of five, so the fifth stranger brings the notice.
    // Opening Ayla's talk again leaves the four tabs counted below.
    for (uint32_t other = 1; other <= 5; other++) {
        talks.Open(other, "Kişi");
        talks.Minimise(*talks.Find(other));
    }
    EXPECT_EQ(LastNotice(), "25399:OZEL");
    game.Click(Base::Format("OzelSohbetSekme_{0}", gid));
    EXPECT_TRUE(talks.IsOpen(gid) && Contains(Shown(), "orada mısın"));

    From(7, "ilk müşteri");
    const std::string window = Base::Format("OzelSohbet_{0}", gid);
    game.Leave();
    EXPECT_FALSE(game.Find(window) || game.Find("OzelSohbetIpucu"));
    // The same character comes back and finds window, tip, queue and tabs as he left them.
    game.Enter(0);
    EXPECT_TRUE(game.Find(window) && game.Find("OzelSohbetIpucu"));
    EXPECT_EQ(talks.Queued(), 1u);
    EXPECT_EQ(talks.MiniCount(), 4u);
    game.Click("OzelSohbetIpucu");
    EXPECT_TRUE(Contains(talks.TextOf(7)->ShownText(), "ilk müşteri"));

    // A second character for the same player. Entering with it clears windows, tip and tabs, but
    // the record of the talk with Ayla can still be read.
    game.Server().AddCharacter("Alp", "Umay", Protocol::Game::Profession(2));
    game.Leave();
    game.Enter(1);
    EXPECT_FALSE(talks.AnyOpen() || talks.TipShown() || talks.MiniCount() > 0);
    EXPECT_TRUE(Contains(talks.RecordText(gid), "orada mısın"));
}

TEST_F(PrivateChat, AFloodPushesOutOnlyItsOwn)
{
    From(7, "dost");
    for (int i = 0; i < 150; i++)
        From(9, "sel");
    // The limit holds for one sender at a time: one line from 7 and the last 100 of 150 from 9.
    EXPECT_EQ(talks.Queued(), 101u) << "all of the first one, and the last hundred of a chatterbox";
    game.Click("OzelSohbetIpucu");
    EXPECT_TRUE(talks.IsOpen(7) && Contains(talks.TextOf(7)->ShownText(), "dost"));
}

TEST_F(PrivateChat, AutomaticAnswersEndAndShowOnlyTheirOwnTexts)
{
    const Heard heard;
    // 8 is blacklisted: the line must be neither queued nor answered.
    game.Modules().Friends->Lists[Protocol::Game::FriendListType::Black].push_back({.GlobalId = 8});
    ZelkW5FriendUi::Instance->ClickAutoReply(true);
    ZelkW5FriendUi::Instance->PickReply(1);
    talks.Open(gid, "Ayla");
    // A known number in the marker is replaced by its text; 25395 is not one of the automatic
    // answers, so that line stays as it was written.
    FromAyla("&autoreply70090&end");
    EXPECT_TRUE(Shown().ends_with("[Otomatik yanıt] \nŞu anda meşgulüm, sonra yazarım.")) << Shown();
    FromAyla("&autoreply25395&end");
    EXPECT_TRUE(Shown().ends_with("Ayla: &autoreply25395&end")) << Shown();
    From(8, "kara listeden");
    EXPECT_EQ(talks.AutoReplyAttempts + talks.Queued(), 0u);

    EXPECT_EQ(heard.Count(Audio::ZelkAudio::UiFriendMessage), 0);
    // Until now Ayla was no friend, and her lines brought neither sound nor answer. From here on
    // both happen.
    game.Modules().Friends->Lists[Protocol::Game::FriendListType::Friend].push_back({.GlobalId = gid, .Name = "Ayla"});
    FromAyla("bir");
    EXPECT_EQ(heard.Count(Audio::ZelkAudio::UiFriendMessage), 1);
    FromAyla("iki");
    EXPECT_EQ(talks.AutoReplyAttempts, 2) << "each line is answered";
    game.Settle();
    EXPECT_EQ(std::ranges::count_if(ayla.All, [](const auto& line) { return line->Text == "&autoreply70091&end"; }), 2);
}

TEST_F(PrivateChat, RecordsAreSavedWithoutTags)
{
    talks.Open(gid, "Ayla");
    FromAyla("a <b> c &30260240001");
    Press("BTN_RECORD");
    EXPECT_TRUE(talks.RecordShown(gid));
    Press("BTN_SAVE_RECORD");
    // The tag is taken out and leaves its two spaces, while the emoticon code is written as it is.
    EXPECT_TRUE(Base::Files::Read(talks.LastSavePath.value()).ends_with("\r\nAyla: a  c &30260240001\r\n"));
    Base::Files::Delete(*talks.LastSavePath);
    FromAyla("(tarih)\nAlp: 500 altın veririm");
    Press("BTN_SAVE_RECORD");
    // The second line of her message imitates one of Alp's; the four spaces in front show that it
    // still belongs to hers.
    EXPECT_TRUE(Contains(Base::Files::Read(talks.LastSavePath.value()), "\r\nAyla: (tarih)\r\n    Alp: 500 altın veririm\r\n"))
        << "one who speaks for another";

    // Fills both lists to their limits. A message takes more than one line: 602 of them would
    // otherwise run past 1000.
    for (int i = 0; i < 600; i++)
        From(gid, "sel");
    EXPECT_EQ(talks.Find(gid)->records.size(), 998u);
    EXPECT_EQ(talks.Find(gid)->lines.size(), 1000u);
    // Slashes of both kinds become underscores and dots and spaces at the end are cut. What is
    // then empty, such as "..", turns into a single underscore.
    for (const auto& [name, safe] : {std::pair{"../a\\b. ", ".._a_b"}, {"..", "_"}, {"", "_"}})
        EXPECT_EQ(ZelkW5PrivateChat::Safe(name), safe);
}

TEST_F(PrivateChat, AVeryLongTalkGoesOnShowingWhatIsNew)
{
    talks.Open(gid, "Ayla");
    // Sixty thousand letters, more than the window shows at once. Old lines have to give way so
    // that the last character laid out is the m of the newest line.
    for (int i = 0; i < 30; i++)
        From(gid, std::string(2000, 'a'));
    From(gid, "buradayım");
    game.Frame();
    EXPECT_EQ(talks.TextOf(gid)->Layout().Characters.back().Code, U'm');
    EXPECT_GT(talks.Find(gid)->lines.size(), 40u) << "no more goes than has to";
}

TEST_F(PrivateChat, AHundredCustomersLeaveTenWindowsAndAllRecords)
{
    for (uint32_t customer = 1; customer <= 100; customer++) {
        talks.Open(customer, Base::Format("Müşteri{0}", customer));
        From(customer, "kaça?");
        talks.CloseAll();
        game.Frame();
    }
    // The oldest windows are really destroyed, not just hidden, but a talk that is opened again
    // still has its record.
    EXPECT_EQ(talks.WindowCount(), 10u);
    EXPECT_FALSE(game.Find("OzelSohbet_1"));
    talks.Open(1, "Müşteri1");
    EXPECT_TRUE(Contains(talks.RecordText(1), "kaça?"));
}

TEST_F(PrivateChat, ItStandsAboveAWindowAsLongAsThatWantsIt)
{
    // The parent is remembered before the lift, to see that the container returns to exactly this
    // place.
    const Ref<Box> home = talks.Container->Parent(), window = ZelkW5Ui::Stretch("Pencere", home->Parent()->Parent());
    bool wanted = true;
    talks.Open(gid, "Ayla");
    const Vec3 corner = talks.WindowRect(gid)->WorldCorners()[0];
    talks.LiftAbove(window, [&] { return wanted; });
    game.Frame();
    // The layer comes directly after the window among its siblings and so is drawn over it, while
    // the talk itself must not move on the screen.
    EXPECT_EQ(talks.LiftLayer()->Parent()->MyNode().SiblingIndex(), window->MyNode().SiblingIndex() + 1);
    EXPECT_LT((talks.WindowRect(gid)->WorldCorners()[0] - corner).Length(), 0.01f);
    // The condition is asked again as frames pass, so one frame is enough to put the talk back.
    wanted = false;
    game.Frame();
    EXPECT_EQ(talks.Container->Parent(), home);
}

TEST_F(PrivateChat, ANewTalkOpensAboveTheWindowsThatAreOpen)
{
    game.Press(Key::F);
    game.Wait(0.5f);
    ASSERT_TRUE(talks.Open(gid, "Ayla"));
    game.Frame();
    // Being open is not enough: the input could still lie under the friend window and take no
    // click.
    EXPECT_TRUE(SelfTests::Eyes::IsUncovered(*talks.Find(gid)->input));
    ZelkW5FriendUi::Instance->Close();
    game.Wait(0.5f);
    EXPECT_FALSE(talks.Lifted());
}

TEST(PrivateChatCompany, AnswersAWhisper)
{
    // Tarkan is there without being joined, as part of the company this option brings.
    PlayedGame game({.Company = true});
    ASSERT_TRUE(ZelkW5PrivateChat::Instance->Open(0, "Tarkan"));
    Chat::ZelkChatChannels& chat = *game.Modules().Chat;
    chat.Private("Tarkan", "selam").Drop();
    game.Until("the answer", [&] { return !chat.All.empty() && chat.All.back()->Speaker == "Tarkan"; });
}
