/*
 * Drives the legacy login screens through a whole round: login, character list, creation, the
 * village and back to the list. The fixture opens the usual screen, destroys its node and builds
 * ZelkLoginUi over the same Client. From then on Old is the screen to ask, since the node of Ui is
 * gone.
 */
#include "LoginRun.h"

#include "Engine/Ui/Canvas.h"
#include "UI/Login/ZelkLoginUi.h"

namespace Zelk::UI {

/// The legacy screens, in place of the others.
class LegacyLogin : public LoginRun {
protected:
    Ref<ZelkLoginUi> Old;

    void Begin()
    {
        Open();
        Ui->MyNode().DestroyNow();
        Old = ZelkLoginUi::Build(Canvas::Create("Eski"), Client);
        Rest();
    }
    void ReachOld(Screen screen)
    {
        Until("a legacy screen", [&] { return Old->Current() == screen; });
        Frame();
    }
};

TEST_F(LegacyLogin, LeadsIntoTheWorldAndBack)
{
    for (const char* name : {"Alp", "Bilge"})
        Server.AddCharacter("ayla", name, Profession::NanWuJiang);
    Begin();
    ASSERT_TRUE(Old);
    // A name of blanks is refused on the spot, and the phase stays Idle.
    Old->TestLogin("  ");
    EXPECT_EQ(Old->MessageText(), "Hesap adını girin.");
    EXPECT_EQ(Client->Phase, Net::NetPhase::Idle);

    Old->UserField()->SetText("ayla");
    Old->PassField()->SetText("secret");
    Old->OkButton()->Press();
    ReachOld(Screen::Select);
    // Slot 2 is empty and yields the "-", which shows that there are two characters and no more.
    EXPECT_EQ(Old->UnitName(0).value_or("") + Old->UnitName(1).value_or("") + Old->UnitName(2).value_or("-"), "AlpBilge-");
    EXPECT_EQ(Old->SelectedSlot(), 0);

    Old->Show(Screen::Create);
    Old->NameField()->SetText(" x ");
    // Without its blanks the name has one letter, so it is too short.
    Old->NameField()->Submit.Raise(" x ");
    EXPECT_EQ(Old->MessageText(), "Karakter adı en az 2 harf olmalı.");
    Old->PickClass(12);
    EXPECT_EQ(Old->ShownClassBig, 4);
    EXPECT_EQ(Old->StarsShown(1), 4) << "a half one, too";
    Old->NameField()->SetText("Ceren");
    Old->NameField()->Submit.Raise("Ceren");
    Until("a third character", [&] { return Old->UnitCount() == 3; });

    Old->Select(2);
    Old->TestBegin();
    ReachOld(Screen::None);
    Until("the village", [&] { return Client->InTheWorld() && Client->MapLoaded; });
    EXPECT_EQ(Client->EnteredSlot, 2);
    Client->LeaveGame();
    ReachOld(Screen::Select);
}

}
