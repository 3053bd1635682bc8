/*
 * Plays the mail windows, the letter, the player lock and the list of deaths through the client.
 * The mail tests cover the modern and the legacy window, going from the envelope or menu button to
 * the list, a letter and its answer, and compare the window with the Mail module behind it. The
 * lock and the death list are also taken through Leave and Enter, because what they show depends
 * on the character who returns. Most steps wait before they click, as a quick second click could
 * count as a double click.
 */
#include "Base/Text.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "Server/Core/GameServer.h"
#include "Stage/PlayedGame.h"
#include "UI/Character/ZelkW5AchievementUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Social/ZelkMailUi.h"
#include "UI/Social/ZelkW5KilledTipsUi.h"
#include "UI/Social/ZelkW5LetterUi.h"
#include "UI/Social/ZelkW5MailUi.h"
#include "UI/Social/ZelkW5PlayerLockUi.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Base::Contains;
using Engine::Key;

namespace {

void Use(PlayedGame& game, std::string_view path)
{
    game.Wait(0.6f);    // windows have opened, and it is no double click
    game.Click(path);
    game.Settle();
}

}

// Goes through a letter's whole life in the modern window: opened by the envelope, read, answered,
// deleted. The company's reply arrives in between, so the final list is not the first one less a
// row.
TEST(MailWindow, AWaitingLetterIsReadAnsweredAndDeleted)
{
    PlayedGame game({.Level = 30, .Company = true});
    ZelkW5MailUi& window = *ZelkW5MailUi::Instance;
    game.Command(".money 50000");
    Use(game, "UI_NEWMAIL_TIP");
    ASSERT_EQ(window.RowCount(), 2);
    EXPECT_TRUE(window.RowView(1).starts_with("Selam!|Ayla|Yabancı|")) << window.RowView(1);
    game.Wait(0.6f);
    game.Play(SelfTests::Hands::DoubleClick("LB_LIST/Satir1"));    // a busy machine's answers could come between two clicks
    game.Settle();
    EXPECT_TRUE(window.ViewText().starts_with("Köye geldiğini")) << window.ViewText();
    EXPECT_EQ(window.RowColor(1), ZelkW5MailUi::M::Read);

    Use(game, "W5Posta/BTN_REPLY");
    // The prefix and the old subject make 13 characters, \"Yanıt: Selam!\", and the field keeps
    // the first 10.
    EXPECT_EQ(window.SubjectField()->Text(), "Yanıt: Sel");
    Use(game, "W5Posta/EDIT_CONTENT");
    game.Type("Olur");
    game.Press(Key::Escape);
    EXPECT_TRUE(window.Open() && window.BodyField()->Text() == "Olur") << "Escape only leaves the field";
    Use(game, "W5Posta/BTN_OK");
    EXPECT_TRUE(window.TipShown()) << "the company writes back";

    window.ShowTab(/*send*/ false);
    Use(game, "W5Posta/BTN_VIEW");
    Use(game, "W5Posta/BTN_DEL");
    ZelkW5Modal::Current->Finish(true);
    game.Settle();
    // Still two rows: one of the two letters was deleted and the company's answer was added.
    ASSERT_EQ(window.RowCount(), 2);
    EXPECT_TRUE(window.RowView(1).starts_with("Sağ ol!|")) << "it came while the window was open: " << window.RowView(1);
}

// The envelope stands for unread letters, not for an unopened window: it hides while the window is
// open and returns if nothing was read.
TEST(MailWindow, TheMenusButtonBlinksAndTheEnvelopeComesBackForWhatIsUnread)
{
    for (const bool phone : {false, true}) {
        SCOPED_TRACE(phone ? "phone" : "desktop");
        PlayedGame game({.Level = 30, .Phone = phone, .Company = true});
        ZelkW5MailUi& window = *ZelkW5MailUi::Instance;
        game.Until("the envelope", [&] { return window.TipShown(); });
        const auto openByMenu = [&] {
            // On a phone the button lies in a menu that has to be tapped open first; on the
            // desktop it can be clicked directly.
            if (phone) {
                game.Play(SelfTests::Hands::Tap("MenuDugmesi"));
                game.Wait(0.3f);
                EXPECT_TRUE(Base::Contains(game.Read("MenuEk"), "Posta"));
                game.Play(SelfTests::Hands::Tap("MenuEk/BTN_MAIL"));
            } else {
                game.Click("MenuEk/BTN_MAIL");
            }
            game.Wait(0.5f);
            EXPECT_TRUE(window.Open());
        };
        // Color() is the emblem's resting colour. Blinking is shown by seeing it leave that colour
        // and come back to it.
        const Ref<Graphic> emblem = game.Find("MenuEk/BTN_MAIL")->Find<Graphic>();
        game.Until("it blinks", [&] { return emblem->Color() != Color(); }, 1);
        game.Until("it blinks", [&] { return emblem->Color() == Color(); }, 1);

        Use(game, "UI_NEWMAIL_TIP");
        EXPECT_TRUE(window.Open() && !window.TipShown());
        const auto close = [&] {
            game.Press(Key::Escape);
            game.Wait(1);
            EXPECT_FALSE(window.Open());
        };
        close();
        EXPECT_TRUE(window.TipShown()) << "nothing has been read";

        openByMenu();
        // Loops over a copy, since opening letters and the answers that arrive in Settle may
        // change the inbox during the loop.
        for (const Social::ZelkMailEntry& letter : std::vector(game.Modules().Mail->Inbox)) {
            EXPECT_FALSE(game.Modules().Mail->Open(letter.Id));
            game.Settle();
        }
        close();
        // Closing the window can leave the opened letter on screen, which takes an Escape of its
        // own.
        if (window.ViewShown())
            close();
        EXPECT_FALSE(window.TipShown());
        game.Wait(1);
        EXPECT_EQ(emblem->Color(), Color());
    }
}

// The first letter goes to a name nobody bears and must leave the form as it was. The second
// reuses the same subject and body, so what reaches Bora also proves that nothing was lost or
// altered.
TEST(MailWindow, ARefusedLetterComesBackAndASentOneArrivesAsTyped)
{
    PlayedGame game({.Level = 30});
    ZelkW5MailUi& window = *ZelkW5MailUi::Instance;
    Social::ZelkMail& bora = *game.Join("Bora").Mail;
    game.Command(".money 50000");
    game.Ui->Mail->Toggle();
    window.ShowTab(/*send*/ true);
    window.ToField()->SetText("Kimse");
    window.SubjectField()->SetText("<b>ığ");
    window.BodyField()->SetText("你好 İı");
    Use(game, "W5Posta/BTN_OK");
    EXPECT_EQ(window.BodyField()->Text(), "你好 İı");

    window.ToField()->SetText("Bora");
    window.ClickSend();
    // Typed before the server has answered. The confirmation that arrives later must not empty the
    // form under the next letter.
    window.BodyField()->SetText("the next one");
    // Waits for both ends, the receiver's sign of new mail and the sender's count, because either
    // may come first.
    game.Until("it has come", [&] { return bora.HasNewMail && game.Modules().Mail->SentCount == 1; });
    EXPECT_EQ(window.BodyField()->Text(), "the next one");
    bora.ShowInbox();
    game.Until("his box", [&] { return bora.Inbox.size() == 1; });
    std::string why;
    // The inbox list comes without the text to rely on; opening the letter asks for it, hence the
    // wait for Content below.
    EXPECT_TRUE(Taken(bora.Open(bora.Inbox[0].Id), why)) << why;
    game.Until("the text", [&] { return bora.Inbox[0].Content == "你好 İı"; });
    EXPECT_EQ(bora.Inbox[0].Subject, "<b>ığ");

    // 2 * 86400 + 5 * 3600 seconds read as two days and five hours. Under a day the days are
    // dropped rather than shown as zero.
    for (const auto& [seconds, text] : {std::pair(2 * 86400 + 5 * 3600, "2 gün 5 saat"), {23 * 3600, "23 saat"}})
        EXPECT_EQ(window.TimeText(seconds), text);
}

// The first click sends and empties the form, so the second one meets empty fields. It must not
// draw a warning about them.
TEST(MailWindow, ADoubleClickSendsALetterAndFindsNoFaultWithTheEmptiedOne)
{
    for (const bool legacy : {false, true}) {
        SCOPED_TRACE(legacy ? "legacy" : "modern");
        PlayedGame game({.Level = 30, .LegacyHud = legacy});
        game.Join("Bora");
        game.Command(".money 50000");
        game.Ui->Mail->Toggle();
        if (legacy) {
            game.Ui->Mail->FillSend("Bora", "Selam", "");
        } else {
            ZelkW5MailUi::Instance->ShowTab(/*send*/ true);
            ZelkW5MailUi::Instance->ToField()->SetText("Bora");
            ZelkW5MailUi::Instance->SubjectField()->SetText("Selam");
        }
        game.Wait(1);
        // Remembers how many notices there were, so that only those caused by the double click are
        // examined.
        const size_t told = ZelkUiNotify::Recent().size();
        game.Play(SelfTests::Hands::DoubleClick(legacy ? "MailDlgSendBox/BTN_OK" : "W5Posta/BTN_OK"));
        game.Until("it is sent", [&] { return game.Modules().Mail->SentCount == 1; });
        game.Settle();
        for (size_t i = told; i < ZelkUiNotify::Recent().size(); i++)
            EXPECT_NE(ZelkUiNotify::Recent()[i].Kind, ZelkUiNotify::Kind::Warning) << ZelkUiNotify::Recent()[i].Text;
    }
}

// The legacy window keeps the selected and the shown letter apart; the buttons of an open letter
// must act on the shown one.
TEST(MailWindow, TheLegacyOneTakesItsLetterAlongWhenItCloses)
{
    PlayedGame game({.LegacyHud = true, .Company = true});
    ZelkMailUi& window = *game.Ui->Mail;
    Use(game, "BTN_MAIL");
    ASSERT_EQ(window.RowCount(), 2);
    Use(game, "MailDlgReceBoxItem/LB_SENDER");
    Use(game, "PostaPenceresi/BTN_VIEW");
    EXPECT_TRUE(window.ViewOpen() && window.ViewText().starts_with("Otuzuncu"));
    // Moves the selection to the last letter while the first is open. Deleting by selection would
    // remove \"Selam!\", which has to survive.
    window.Selected = window.Mail()->Inbox.back().Id;
    Use(game, "BTN_DEL");
    EXPECT_EQ(window.Mail()->Inbox.at(0).Subject, "Selam!") << "the one that was shown goes";

    window.OpenSelected(window.Mail()->Inbox.at(0).Id);
    game.Settle();
    ASSERT_TRUE(window.ViewOpen());
    window.Layout->Button("BN_CLOSE")->Press();
    EXPECT_FALSE(window.Open() || window.ViewOpen());
}

// Thirty letters don't fit the list at once, so the newest must be scrolled to.
TEST(MailWindow, TheLegacyOneScrollsToItsNewestLetterAndStaysThere)
{
    PlayedGame game({.LegacyHud = true});
    for (int i = 1; i <= 30; i++)
        game.Command(Base::Format(".mail Konu{0} metin{0}", i));
    ZelkMailUi& window = *game.Ui->Mail;
    Use(game, "BTN_MAIL");
    ASSERT_EQ(window.RowCount(), 30);
    for (int notch = 0; notch < 30; notch++)
        game.Play(SelfTests::Hands::Wheel("LB_LIST", -1));
    // Looks the subject up on screen before each of the two clicks. Nothing scrolls between the
    // two reads, so Konu29 has to be in sight after Konu30 is deleted.
    const auto read = [&](const char* subject) {
        game.Wait(0.6f);
        game.Click(game.SeeText(subject));
        game.Click(game.SeeText(subject));
        game.Settle();
        return window.ViewText();
    };
    EXPECT_EQ(read("Konu30"), "metin30");
    Use(game, "BTN_DEL");
    EXPECT_EQ(read("Konu29"), "metin29");
}

TEST(Letter, PagesTurnWithinTheirBounds)
{
    PlayedGame game;
    ZelkW5LetterUi& letter = *ZelkW5LetterUi::Instance;
    game.Command(".letter");
    EXPECT_EQ(letter.TitleText(), "Kurucunun Mektubu");
    EXPECT_TRUE(letter.ArtLoaded() && !letter.LeftActive());
    Use(game, "Page_RIGHT");
    // A second turn to the right on the last page must change nothing: the label stays at 2 / 2.
    letter.Click("right");
    EXPECT_EQ(letter.PageLabel(), "2 / 2");
    EXPECT_TRUE(letter.PageText().starts_with("Sana tek") && !letter.RightActive());
    game.Press(Key::Escape);
    EXPECT_FALSE(letter.Shown());
    // A letter that comes without content must clear the page number and text of the one before.
    letter.OnLetter(50021102, {});
    EXPECT_EQ(letter.PageLabel() + letter.PageText(), "");
}

// The lock is tried without a password, with one in the wrong case and with the right one, and
// across leaving and entering.
TEST(PlayerLock, TheBoxStaysUntilThePasswordIsRightAndIsNotNeededAgain)
{
    PlayedGame game;
    ZelkW5PlayerLockUi& box = *ZelkW5PlayerLockUi::Instance;
    Social::ZelkPlayerLock& lock = *game.Modules().PlayerLock;
    game.Command(".lock");
    game.Wait(1);
    EXPECT_FALSE(box.Open()) << "nobody could open it";
    game.Command(".lock Kilit1");
    // Escape must not get round the box.
    game.Press(Key::Escape);
    ASSERT_TRUE(box.Open() && box.Dimmed());
    game.Leave();
    EXPECT_FALSE(box.Dimmed());
    game.Enter();
    game.Until("the box", [&] { return box.Open(); });

    lock.Unlock("kilit1");
    // Gives the answer to the wrong password time to arrive; checked at once, the box would be
    // open in either case.
    game.Wait(1);
    game.Settle();
    EXPECT_TRUE(box.Open());
    lock.Unlock("Kilit1");
    game.Until("unlocked", [&] { return !box.Open(); });

    // Counts the unlock events. Waiting for one before looking at the box matters: just after
    // Enter it could be closed merely because it hadn't opened yet.
    int unlocks = 0;
    const auto counting = lock.Unlocked.Subscribe([&] { unlocks++; });
    game.Leave();
    game.Enter();
    game.Until("unlocked by itself", [&] { return unlocks > 0; });
    game.Settle();
    EXPECT_FALSE(box.Open());
}

// Deaths are raised as events, without a fight. The list holds 24 entries with the newest first,
// and the second character is there to show that they aren't shared.
TEST(KillTips, TheNewestDeathsAreListedUntilTheListIsClosed)
{
    PlayedGame game;
    game.Server().AddCharacter("Alp", "Umay", Protocol::Game::Profession(2));
    ZelkW5KilledTipsUi& tips = *ZelkW5KilledTipsUi::Instance;
    // Stops the clock at 2025-04-03 09:05 UTC, which is the time expected in the rows. The hook is
    // emptied again after the last of these deaths.
    ZelkW5KilledTipsUi::ClockHook = [] { return Base::DateTime::FromUnixSeconds(1'743'671'100); };
    for (int i = 1; i <= 24; i++)
        Game::ZelkPk::Instance->KilledBy.Raise("K" + std::to_string(i));
    // The 25th record pushes out K1, so K2 is the last row. The tag in the name is shown with a
    // zero-width space after its bracket, which keeps it from being read as markup.
    Game::ZelkPk::Instance->KilledBy.Raise("&2000255000<b>");
    ZelkW5KilledTipsUi::ClockHook = {};
    Use(game, "SpecialTipIcon/picture");
    ASSERT_EQ(tips.Shown().size(), 24u);
    EXPECT_TRUE(Contains(tips.Shown().back(), "K2 ") && tips.Shown().back().ends_with("2025-4-3 09:05")) << tips.Shown().back();
    EXPECT_TRUE(game.Read("List_Killed/Satir0").starts_with("&2000255000<\u200Bb> ")) << game.Read("List_Killed/Satir0");
    game.Wait(1);    // what a finger touches is laid out anew once a second
    Use(game, "KilledTip/BN_Close");
    EXPECT_TRUE(tips.Records() == 0 && !tips.IconShown());

    Game::ZelkPk::Instance->KilledBy.Raise("K25");
    EXPECT_TRUE(tips.IconShown());
    Use(game, "SpecialTipIcon/picture");
    game.Press(Key::Escape);
    EXPECT_FALSE(tips.ListOpen());

    // Left unread on purpose: the sign must vanish on leaving, return for the same character and
    // be gone for the other.
    Game::ZelkPk::Instance->KilledBy.Raise("K26");
    game.Leave();
    EXPECT_FALSE(tips.IconShown());
    game.Enter(0);
    EXPECT_TRUE(tips.IconShown()) << "it was not read yet";
    game.Leave();
    game.Enter(1);
    EXPECT_TRUE(tips.Records() == 0 && !tips.IconShown()) << "another character has other enemies";
}

TEST(KillTips, TheSignCoversNeitherTheMenuNorNewAchievements)
{
    for (const bool phone : {false, true}) {
        // The desktop run takes a small screen, 1024 by 640, where the controls lie closest
        // together. The phone run sets no size of its own.
        PlayedGame game({.Phone = phone, .Screen = phone ? std::optional<Engine::Vec2>() : Engine::Vec2{1024, 640}});
        game.Wait(1);
        game.Command(".lv 3");
        game.Until("the hint", [] { return ZelkW5AchievementUi::Instance->HintShown(); }, 5);
        Game::ZelkPk::Instance->KilledBy.Raise("K");
        game.Wait(0.2f);
        for (const char* const control : {"SpecialTipIcon/picture", "W5BasarimIpucu/Simge"})
            EXPECT_TRUE(SelfTests::Eyes::IsUncovered(game.See(control))) << control << (phone ? " on a phone" : "");
        // Checked only on the desktop, since on a phone these buttons sit behind the menu button.
        // Children whose name doesn't start with Ek_ pass unexamined.
        if (!phone)
            for (const auto& spot : game.See("MenuEk").MyNode().Children())
                EXPECT_TRUE(!spot->Name.starts_with("Ek_") || SelfTests::Eyes::IsUncovered(*Engine::Ui::Box::Of(*spot)))
                    << spot->Name;
    }
}
