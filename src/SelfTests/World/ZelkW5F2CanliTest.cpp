/*
 * Makes a character in the world ready for the live parts and then hands over to them. It waits
 * for health and bag, closes the boxes that may open at the start, and checks that windows, HUD
 * and modules exist. Only then do the parts run, since they would otherwise work with empty data
 * or behind an open box.
 */
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/World/LivePart.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Season/ZelkW5LoginPopup.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

namespace {

/// What a player finds in the world: the radar, the finder, the map, quests, the chat, the lottery, a team, an amulet, and soul
/// vessels. "-zelkF2Takim" brings a second player for the team, "-zelkF2Gm" lets a game master hand out what is missing, and
/// with "-zelkF2Hebi" a vessel is only worn.
class ZelkW5F2CanliTest final : public LivePart {
    Routine Steps() override
    {
        const auto combat = client->combat;
        // Maximum health stays at 0 until the server's values have come, so it serves as the sign
        // that the character's data is there.
        const auto hasHp = [combat] { return combat && combat->MaxHp > 0; };
        co_await Await(hasHp, 30);
        if (!hasHp())
            Fail("HP 30 sn içinde gelmedi");
        co_await WaitFor([] { return Items::ZelkInventory::Instance->BagLoaded(); }, 20, "çanta geldi");
        co_await Seconds(2);
        Step(Format("oyunda: '{0}' sv {1} sahne {2} → {3} konum ({4:0}, {5:0})", client->Self->displayName, combat->Level,
                    client->SceneId, client->MapName, Here().X, Here().Y));
        // The boxes are closed one after another: this one first, then whatever modal is still
        // open, then the season's popup.
        co_await ZelkW5PkOnayTest::Kapat(5, [this](const std::string& line) { Step(line); });
        if (UI::ZelkMsgBallUi::ModalOpen()) {
            // The text is written down before the answer, as the box is gone afterwards.
            Step("girişte açık kutu «" + client->ui->MsgBalls->LastModal() + "» → Tamam");
            UI::ZelkMsgBallUi::AnswerPending(true);
            co_await Frames(1);
        }
        if (const auto season = UI::ZelkW5TalvorUi::Instance; season && season->LoginPopup)
            season->LoginPopup->Hide();
        Check(UI::ZelkW5Windows::Instance && UI::HudPlaces::Instance && Systems::ZelkSystems::Modules(),
              "W5 pencereleri + HUD + modüller kuruldu");
        // Just one of the two routines is made and awaited, by whether the switch for wearing only
        // was given.
        co_await (IsGiven(OnlyWorn) ? PlayAsked() : PlayParts());
        // A walk that a part has started could still be under way, and it is stopped before the
        // run ends.
        Systems::ZelkSystems::Modules()->AutoPath->Cancel("F2 canlı tezgâh bitti");
    }
};

const Scenario::Entry<ZelkW5F2CanliTest> w5F2CanliTest({.Switch = LivePart::Host,
                                                        .Tag = "[ZELK-W5F2C]",
                                                        .Form = ReportForm::Lines,
                                                        .Passed = "SONUÇ: {0} hata, {2} atlanan adım",
                                                        .Failed = "SONUÇ: {0} hata, {2} atlanan adım",
                                                        .Files = "ui_w5f2canli_",
                                                        .Folder = "f2_canli",
                                                        .Width = 1920,
                                                        .Height = 1080,
                                                        .Who = "A ",
                                                        .MostSeconds = 1500,
                                                        .LogInNamesSlot = true});

}

}
