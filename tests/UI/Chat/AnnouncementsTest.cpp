/*
 * Checks how announcements reach the screen: texts run along a band one after another, finds and
 * news stack up in short lists, shouts push each other out, and a rose message is sent through a
 * form. The displays are reached through static Instance pointers, which the tests read after the
 * fixture has built its game. Texts come in from the server through Publish or straight into a
 * display, and time then moves by Step or by game.Wait. The last test needs no game, as it calls
 * only static functions on text.
 */
#include "Engine/Core/Keys.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystemSet.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "Server/Core/Player.h"
#include "Stage/PlayedGame.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5EnounceUi.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Chat/ZelkW5PublicLines.h"
#include "UI/Chat/ZelkW5TianyinUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using namespace Zelk::Protocol::Game;

namespace {

struct Announcements : testing::Test {
    // Settles after sending, so the display already has the text on return. Kind 0 is read from
    // the band below, kind 3 from the list of finds.
    void Publish(uint16_t kind, const std::string& text, uint16_t value = 0)
    {
        game.OnServer([&](Server::Player& player) {
            player.Send({FmiCmd::FMI_STOC_PUBLIC_MESSAGE, kind, 0, value, FeatureWire::TerminatedText(text)});
        });
        game.Settle();
    }

    PlayedGame game;
};

}

TEST_F(Announcements, TheBandRunsEachTextOnceWithAPauseBetween)
{
    ZelkW5PublicBand& band = *ZelkW5PublicBand::Instance;
    Publish(0, "Bakım 20.00'de");
    EXPECT_TRUE(ZelkW5PublicBand::TryRoute("Başka", "1:X"));
    ASSERT_EQ(band.Queued(), 2u);
    // The text moves 50 units a second, so it is gone after (TextX + TextWidth) / 50 seconds; this
    // stops a tenth short and the next step passes the end.
    band.Step((band.TextX() + band.TextWidth()) / 50 - 0.1f);
    EXPECT_EQ(band.Current(), "Bakım 20.00'de");
    band.Step(0.2f);
    // After 1.9 seconds the band is still up but empty, and 0.2 later the next text runs, so the
    // pause is about two seconds.
    band.Step(1.9f);
    EXPECT_TRUE(band.Shown() && !band.Current());
    band.Step(0.2f);
    EXPECT_EQ(band.Current(), "Başka");
    band.Step(60);
    EXPECT_FALSE(band.Shown());
}

TEST_F(Announcements, AFourthFindWaitsForItsFiveSeconds)
{
    ZelkW5PublicLines& lines = *ZelkW5PublicLines::Instance;
    Publish(3, "bir&30260240001", 5);
    EXPECT_EQ(lines.ShownDrops().at(0).label->ShownText(), "bir");
    EXPECT_EQ(lines.ShownDrops()[0].rect->MyNode().Children().size(), 6u);
    // Makes the first find a second older than the others. At 5.5 seconds it has given up its
    // place to "dört", while "iki" and "üç" are only 4.5 old and stay.
    lines.Step(1);
    for (const char* text : {"iki", "üç", "dört"}) {
        lines.AddDrop(text, 10);
        lines.AddNewPublic(text);
    }
    EXPECT_EQ(lines.ShownNews().at(1).rect->Position().Y, -225);
    EXPECT_EQ(lines.ShownNews()[0].text, "üç");
    lines.Step(4.5f);
    EXPECT_EQ(lines.ShownDrops().at(2).text, "dört");
    lines.Step(4.5f);
    EXPECT_EQ(lines.DropQueued() + lines.NewQueued(), 1u);
}

TEST_F(Announcements, ShoutsPushEachOtherOutAndAFloodIsBounded)
{
    ZelkW5TianyinUi& shouts = *ZelkW5TianyinUi::Instance;
    Chat::ZelkChatChannels& ayla = *game.Join("Ayla").Chat;
    ayla.Enounce("<b>bir", false).Drop();
    ayla.Enounce("uzaklara", true).Drop();
    game.Until("at rest", [&] {
        return shouts.ShoutCount() == 1 && shouts.SuperCount() == 1 && !shouts.ShoutMoving() && !shouts.SuperMoving();
    });
    EXPECT_EQ(shouts.ShoutTextComp(0)->ShownText(), "<b>bir");
    EXPECT_EQ(std::pair(shouts.ShoutItemY(0), shouts.ShoutWindowH()), std::pair(2.0f, 140.0f));
    game.Click("BantOge/Kapat");
    game.Frame();
    EXPECT_EQ(shouts.SuperCount(), 0u);

    // Far more than the queue takes: 50 wait and the rest are dropped.
    for (int i = 0; i < 500; i++)
        shouts.OnLine({.Channel = ChatChannel::Enounce, .Speaker = "Sel", .Text = "sel"});
    EXPECT_EQ(shouts.ShoutQueued(), 50u);
    game.Wait(3);
    EXPECT_EQ(shouts.ShoutCount(), 2u);
    EXPECT_EQ(shouts.ShoutName(0), "Sel:");
    game.Leave();
    EXPECT_EQ(shouts.ShoutCount() + shouts.ShoutQueued(), 0u);
}

TEST_F(Announcements, ARoseGoesFromTheBagToEverybodysScreen)
{
    game.Command(".item 660065 1");
    const auto bag = Items::ZelkInventory::Instance->Bag();
    ASSERT_TRUE(ZelkW5EnounceUi::BagClick(*std::ranges::find(bag, 660065, &Items::ZelkItem::ExcelId)));
    ZelkW5EnounceUi& form = *ZelkW5EnounceUi::Instance;
    game.Wait(0.5f);
    game.Click("content_edit");
    game.Type(std::string(130, 'm'));
    // The recipient is still the hint of an empty field, so this send is refused and the form
    // stays open.
    game.Click("send_btn_rose");
    EXPECT_EQ(form.LastWhy, "25279") << "the hint is no name";
    game.Click("send_to_edit");
    game.Type("Ayla");
    game.Press(Engine::Key::Return);
    EXPECT_FALSE(ZelkChatBox::Current->Typing()) << "the key was the form's";
    game.Click("send_btn_rose");
    game.Settle();
    EXPECT_FALSE(form.Open());
    EXPECT_EQ(Items::ZelkInventory::Instance->CountInBag(660065), 0);

    ZelkW5TianyinUi& shown = *ZelkW5TianyinUi::Instance;
    EXPECT_EQ(shown.RoseName(), "Alp gül gönderdi → Ayla");
    // Of 130 typed letters 120 are left, and the break between the two lines loses none of them.
    EXPECT_EQ(shown.RoseLine1() + shown.RoseLine2(), std::string(120, 'm'));
    EXPECT_LE(shown.RoseLine1Comp()->PreferredWidth(), 334);
    game.Wait(20);
    EXPECT_EQ(shown.RoseAlpha(), 1);
    game.Wait(2.1f);
    EXPECT_FALSE(shown.RoseShown());
}

TEST(Shouts, AreCutBeforeAHalfEmoticon)
{
    // The emoticon code is twelve characters long and the limit falls inside it, so it goes as a
    // whole.
    EXPECT_EQ(ZelkW5TianyinModel::Clip(std::string(135, 'a') + "&30260240001bbb"), std::string(135, 'a'));
    // Ten digits after the sign still pass as a code; nine are a torn one and are cut off.
    EXPECT_EQ(ZelkW5TianyinModel::TrimInvalidGfx("a&3026024000"), "a&3026024000");
    EXPECT_EQ(ZelkW5TianyinModel::TrimInvalidGfx("a&302602400"), "a");
}
