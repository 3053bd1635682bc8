/*
 * Stages the social windows: friends, kindred, mail, the player menu, the list of killers and the
 * lock. OpenFriends() and OpenMail() bring the game to a common start, and the pages go on from
 * there by calling the windows directly or by clicking nodes. Modern and Legacy choose which HUD
 * is built, and thus which set of windows a page may use.
 */
#include "Features/Social/ZelkFriends.h"
#include "Features/ZelkSystemSet.h"
#include "Gallery/GamePage.h"
#include "Game/Start/ZelkFeatures.h"
#include "Server/Core/Player.h"
#include "UI/Social/ZelkKindredUi.h"
#include "UI/Social/ZelkMailUi.h"
#include "UI/Social/ZelkPlayerMenuUi.h"
#include "UI/Social/ZelkW5FriendUi.h"
#include "UI/Social/ZelkW5KilledTipsUi.h"
#include "UI/Social/ZelkW5MailUi.h"
#include "UI/Social/ZelkW5PlayerLockUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/ZelkGameUi.h"

#include "Engine/Ui/InputField.h"

using namespace Zelk;
using namespace Zelk::UI;
using namespace Zelk::Protocol::Game;
using Gallery::GamePage;
using Gallery::Must;
using Grp = ZelkW5FriendUi::Grp;

namespace {

// Both have company, since the pages below deal with other players by name; they differ only in
// the HUD.
const PlayOptions Modern{.Company = true}, Legacy{.LegacyHud = true, .Company = true};

void Pause(PlayedGame& game)
{
    // Settling comes first, so that the wait runs after the game has come to rest and not during
    // it.
    game.Settle();
    game.Wait(1);
}

void OpenFriends(PlayedGame& game)    // and somebody asks to be one
{
    // The server sends this list itself, so these four friends need no sessions of their own. The
    // id is taken from the size before the push: Çağla gets 90, Ilgaz 91, Özgür 92 and 小明 93.
    game.OnServer([](Server::Player& player) {
        std::vector<FriendInfo> away;
        for (const char* name : {"Çağla", "Ilgaz", "Özgür", "小明"})
            away.push_back({.GlobalId = uint32_t(90 + away.size()), .Profession = 2, .Level = 31, .Name = name});
        player.Send(FriendMessages::List(FriendListType::Friend, away));
    });
    Must(game.Modules().Friends->AddByName("Ayla", FriendListType::Friend));
    Must(game.Modules().Friends->AddByName("Tarkan", FriendListType::Common));
    // Bora joins as a second session and adds a friend from his side, which is what brings a
    // request to this player.
    Must(game.Join("Bora").Friends->AddByName("Alp", FriendListType::Friend));
    // The request takes its way through the server, so the window is opened only once it has
    // arrived.
    game.Until("the request", [&] { return !game.Modules().Friends->Requests.empty(); });
    game.Press(Engine::Key::F);
    game.Wait(4);
}

void OpenMail(PlayedGame& game)
{
    game.Ui->Mail->Toggle();
    Pause(game);
}

// Needs an inbox that is not empty, because back() on an empty one is undefined. Call it after
// OpenMail(), whose pause leaves time for the mail to come in.
uint32_t LastMail(PlayedGame& game) { return game.Modules().Mail->Inbox.back().Id; }

const GamePage list(
    "game-friends-list",
    [](PlayedGame& game) {
        OpenFriends(game);
        ZelkW5FriendUi& window = *ZelkW5FriendUi::Instance;
        window.ClickGroup(Grp::Contacts);
        window.PickReply(1);
        window.ClickAutoReply(true);
        window.ShowLookup();
        window.LookupField()->SetText("Tarkan");
        window.ClickSearch();
        // 90 is the id that OpenFriends() gave to the first friend in its list, Çağla. Changing
        // the numbering there changes who is chosen here and in the question page.
        window.Select(Grp::Friends, 90);
        window.OpenMenu(Grp::Friends, 90);
        Pause(game);
    },
    Modern);

const GamePage question(
    "game-friends-question",
    [](PlayedGame& game) {
        OpenFriends(game);
        ZelkW5FriendUi& window = *ZelkW5FriendUi::Instance;
        // There is a request to answer because OpenFriends() has waited for one.
        window.AnswerRequest(true, true);
        window.ShowReplyList(true);
        window.AskBlack(Grp::Friends, 90);
        Pause(game);
    },
    Modern);

const GamePage legacyFriends(
    "game-friends-legacy",
    [](PlayedGame& game) {
        OpenFriends(game);
        game.Ui->PlayerMenu->ShowFor(game.Modules().Link.FindPlayer("Ayla"), "Ayla", 300, 500);
        game.Frame();
    },
    Legacy);

const GamePage family(
    "game-friends-family",
    [](PlayedGame& game) {
        // The switch is static and outlives this page, so it is set before the window is toggled
        // and turned off again at the end; otherwise kindred would stay on for whatever runs next
        // in the process.
        Game::ZelkFeatures::SetKindred(true);
        game.Ui->Kindred->Toggle();
        Pause(game);
        game.Click("AilePenceresi/Satir0");
        game.Click("AilePenceresi/Başvur");
        Pause(game);
        Game::ZelkFeatures::SetKindred(false);
    },
    Modern);

const GamePage inbox("game-friends-mail-box", OpenMail, Modern);

const GamePage reading(
    "game-friends-mail-read",
    [](PlayedGame& game) {
        OpenMail(game);
        // The modern window opens whatever is selected, so the selection must come first. The
        // legacy window takes the id in OpenSelected() itself.
        ZelkW5MailUi::Instance->Select(LastMail(game));
        ZelkW5MailUi::Instance->OpenSelected();
        Pause(game);
    },
    Modern);

const GamePage writing(
    "game-friends-mail-write",
    [](PlayedGame& game) {
        Must(game.Modules().Friends->AddByName("Ayla", FriendListType::Friend));
        OpenMail(game);
        ZelkW5MailUi& window = *ZelkW5MailUi::Instance;
        window.ShowTab(/*send*/ true);
        window.SubjectField()->SetText("Av vakti");
        // Turkish letters, a line break and Chinese characters in one body show how the field
        // copes with mixed scripts and a second line.
        window.BodyField()->SetText("Yarın şafakta değirmenin önünde buluşalım mı? İksirleri ben getiririm.\n你好!");
        window.OpenDrop();
        game.Wait(4);
    },
    Modern);

const GamePage legacyMail(
    "game-friends-mail-legacy",
    [](PlayedGame& game) {
        OpenMail(game);
        game.Ui->Mail->OpenSelected(LastMail(game));
        Pause(game);
    },
    Legacy);

const GamePage legacyWriting(
    "game-friends-mail-legacy-write",
    [](PlayedGame& game) {
        OpenMail(game);
        game.Ui->Mail->FillSend("Ayla", "Av vakti", "Yarın şafakta değirmenin önünde buluşalım mı? İksirleri ben getiririm.");
        game.Frame();
    },
    Legacy);

const GamePage letter("game-friends-letter", [](PlayedGame& game) {
    game.Command(".letter");
    game.Wait(5);    // the notices of entering have faded
});

const GamePage target(
    "game-friends-target",
    [](PlayedGame& game) {
        Pause(game);
        ZelkW5PlayerMenuUi& menu = *ZelkW5PlayerMenuUi::Instance;
        // Select() comes first because the next line reads the id to follow back from
        // SelectedCrid.
        menu.Select(game.Modules().Link.FindPlayer("Ayla"));
        menu.StartFollow(menu.SelectedCrid);
        game.Click("OyuncuHedef/Etkilesim");
        // Two killers are reported before the list opens, so it has more than one row to show.
        for (const char* killer : {"Kara Bulut", "Börü"})
            ZelkW5KilledTipsUi::Instance->Killed(killer);
        ZelkW5KilledTipsUi::Instance->OpenList();
        game.Wait(1);
    },
    Modern);

const GamePage locked("game-friends-lock", [](PlayedGame& game) {
    game.Command(".lock kilit1");
    Pause(game);
});

const GamePage lockInfo("game-friends-lock-info", [](PlayedGame& game) {
    ZelkW5PlayerLockUi::Instance->ShowInfo();
    Pause(game);
});

}
