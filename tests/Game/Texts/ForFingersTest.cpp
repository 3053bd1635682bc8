/*
 * Rewords hints for touch screens: clicks become taps, right clicks become holding, and on a
 * desktop the text stays as it is. Each pair is checked in both modes, with the desktop restored
 * before the next one.
 */
#include "Game/Texts/ForFingers.h"

#include "Engine/Core/Application.h"

#include <gtest/gtest.h>

using namespace Zelk;

TEST(ForFingers, PhonesTapAndHoldWhereDesktopsClick)
{
    // "sağ tıkla" has to be taken as a whole, or "sağ" would be left standing before the new verb.
    // "yaratıkları" has "tıkla" in the middle of the word and must stay.
    const struct {
        const char *Mouse, *Finger;
    } cases[] = {
        {"Yürümek için yere tıkla.", "Yürümek için yere dokun."},
        {"Tıkla: hedef seç", "Dokun: hedef seç"},
        {"Bir savaşa tıklayınca açılır; karta sağ tıkla.", "Bir savaşa dokununca açılır; karta basılı tut."},
        {"Çantanda sağ tıkladığın eşya buraya konur.", "Çantanda basılı tuttuğun eşya buraya konur."},
        {"Eşyaya sağ tıklayınız; tıklayarak seçilir, tıklarsan açılır.",
         "Eşyaya basılı tutunuz; dokunarak seçilir, dokunursan açılır."},
        {"Çantada sağ tık: ekle", "Çantada basılı tut: ekle"},
        {"Click the ground, then right-click the card.", "Tap the ground, then hold the card."},
        {"What was clicked", "What was tapped"},
        {"Haritadaki yaratıkları listeler.", "Haritadaki yaratıkları listeler."},
        {"", ""},
    };
    for (const auto& [mouse, finger] : cases) {
        EXPECT_EQ(Game::ForFingers(mouse), mouse);
        Engine::Application::PretendMobile(true);
        EXPECT_EQ(Game::ForFingers(mouse), finger);
        Engine::Application::PretendMobile(false);
    }
}
