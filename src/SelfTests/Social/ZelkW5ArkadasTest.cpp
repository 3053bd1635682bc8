/*
 * Tests the friends window without a server. The module is filled with invented lists and a team,
 * and then the checks run in a fixed order, each starting from what the one before left behind.
 * Messages enter through Hear as if they had been received, and what the client wants to send is
 * read back from the records that Mark starts and Asked counts. The older window stays in use as
 * the switch: toggling it is what opens and closes the new one.
 */
#include "SelfTests/Social/ZelkW5ArkadasTest.h"

#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Preview/ZelkW5OlcuDenetim.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
namespace FriendListType = Protocol::Game::FriendListType;
namespace FriendMessages = Protocol::Game::FriendMessages;

namespace {

const Scenario::Entry<ZelkW5ArkadasTest> w5ArkadasTest({.Switch = "-zelkW5ArkadasTest",
                                                        .Tag = "[W5-ARKADAS-TEST]",
                                                        .Kind = ScenarioKind::Offline,
                                                        .World = {.Place = {454, 763}, .Crid = 1001},
                                                        .Form = ReportForm::Lines,
                                                        .Files = "ui_arkadas_",
                                                        .FilesNameLanguage = true,
                                                        .Folder = "b_arkadas",
                                                        .CountsGlyphs = true});

// Online ones come first, then by the alphabet, in which "Ç" stands between "C"
// and "D".
constexpr struct {
    // The GIDs must agree with the enum of the class, through which the steps name these people:
    // Talked is 101, Deleted 102, Clicked 103 and Blocked 104. The friends are out of order on
    // purpose of the rule above, which makes them Cansu, Çınar, Defne, then Bora, Zeynep.
    uint8_t List;
    uint32_t Gid;
    const char* Name;
    bool Online;
} People[] = {{FriendListType::Friend, 101, "Defne", true}, {FriendListType::Friend, 102, "Bora", false},
              {FriendListType::Friend, 103, "Cansu", true}, {FriendListType::Friend, 104, "Zeynep", false},
              {FriendListType::Friend, 105, "Çınar", true}, {FriendListType::Common, 201, "Emre", false},
              {FriendListType::Common, 202, "Gizem", true}, {FriendListType::Black, 301, "Kaan", false},
              {FriendListType::Enemy, 401, "Umut", false},  {FriendListType::Enemy, 402, "Nil", true}};

}    // namespace

Routine ZelkW5ArkadasTest::Steps()
{
    _modules = Systems::ZelkSystems::Modules();
    co_await WaitFor([] { return bool(UI::ZelkW5FriendUi::Instance); }, 6, "W5 arkadaş penceresi");
    Check(UI::ZelkW5FriendUi::Instance && client->ui->Friends && _modules, "W5 arkadaş penceresi + eski pencere + modül kuruldu");
    // A wait that runs out does not end the routine, and Window() dereferences the instance
    // without asking, so the steps stop here if a part is absent.
    if (!UI::ZelkW5FriendUi::Instance || !client->ui->Friends || !_modules)
        co_return;
    const auto legacy = client->ui->Friends;
    Check(legacy->SkinShow && legacy->SkinRoot && legacy->SkinRequest && legacy->SkinHitPanels,
          "eski arkadaş penceresinde W5 kancaları");
    undo.SwitchOff(legacy);
    // The data goes in before the window first opens. It also fills _names, from which Name reads
    // with at(), so a GID that was not entered there throws.
    FillLists();
    co_await OpenFriends(true);
    co_await CheckOpening();
    co_await CheckReply();
    co_await CheckGroups();
    co_await CheckTabs();
    co_await CheckMenus();
    co_await CheckQuestions();
    co_await CheckRequestAndPm();
    co_await CheckDoubleClicks();
    co_await GoOffline();
    co_await Search();
    co_await CheckEscape();
    co_await AnswerRequests();
    co_await StayOpen();
}

void ZelkW5ArkadasTest::FillLists()
{
    // A message carries one whole list, so the people are gathered by list type first and then
    // sent as one message for each type.
    std::map<uint8_t, std::vector<FriendInfo>> lists;
    for (const auto& [list, gid, name, isOnline] : People) {
        lists[list].push_back({.GlobalId = gid, .Online = isOnline, .Profession = 1, .Level = 30, .Name = name});
        _names[gid] = name;
    }
    for (const auto& [type, entries] : lists)
        Hear(FriendMessages::List(type, entries));

    Social::ZelkTeam& team = *_modules->Team;
    const uint32_t self = team.SelfGid();
    // Both names have to be entered before the team is built, because Name looks them up in the
    // lines below.
    _names[self] = _modules->Link.SelfName();
    _names[Comrade] = "Partili";
    team.TestSet(1, self, "",
                 {{.Gid = self, .Name = Name(self), .Level = 40, .Slot = 0, .IsLeader = true},
                  {.Gid = Comrade, .Name = Name(Comrade), .Level = 33, .Slot = 1}});
    // Counted in the module and not in the local map, which proves that the messages arrived: 5 +
    // 2 + 1 + 2 makes the 10 rows of People.
    size_t entries = 0;
    for (const auto& list : _modules->Friends->Lists)
        entries += list.size();
    Check(entries == std::size(People) && team.IsLeader(),
          "modüle 4 liste (5 + 2 + 1 + 2) ve takım (ben lider + 1 üye) beslendi");
}

void ZelkW5ArkadasTest::Hear(const Protocol::Game::SPackMessage& message) const
{
    Feed(message.Cmd, message.Para1, message.Para2, message.Para3, message.Data);
}

Routine ZelkW5ArkadasTest::OpenFriends(bool on)
{
    constexpr float opens = 0.6f;
    // Toggle knows no direction, so it is called only if the window is not yet as wanted. Asking
    // twice for the same state is harmless, but the wait is spent in either case.
    if (Window().Open() != on)
        client->ui->Friends->Toggle();
    co_await Seconds(opens);
}

// Both arguments are taken by value, so they live in the routine's own frame while it is
// suspended. The frame that passes first lets the panel settle before its texts and the sizes of
// its buttons and tabs are measured.
Routine ZelkW5ArkadasTest::CheckPanel(Engine::Ref<Engine::Ui::Box> panel, std::string what)
{
    co_await Engine::NextFrame();
    const auto texts = Judges::TextsIn(*panel);
    Check(texts.Faults.empty(), what + ": bütün yazılar panelin içinde, kesilmiyor" + Judges::Named(texts.Faults));
    std::vector<std::string> found;
    for (const ZelkW5OlcuDenetim::Bulgu& fault : ZelkW5OlcuDenetim::Scan(&panel->MyNode()))
        found.push_back(fault.ToString());
    Check(found.empty(), Format("ölçü {0}: düğmeler ve sekmeler yeterince büyük{1}", what, Judges::Named(found)));
}

std::string ZelkW5ArkadasTest::Tx(uint32_t id) { return UI::ZelkW5Wording::Text(id).Shown(); }

std::string ZelkW5ArkadasTest::Header(Grp group, bool isOpen)
{
    // The sign at the end tells the state: a group whose text is "Abc" gives "#Abc+" when open and
    // "#Abc-" when closed.
    return "#" + Tx(UI::ZelkW5FriendUi::GroupText.at(size_t(group))) + (isOpen ? "+" : "-");
}

const char* ZelkW5ArkadasTest::HeaderOf(Grp group)
{
    // Indexed by the value of the group, so the order here has to follow Grp.
    constexpr const char* names[] = {"Grup_Friends",     "Grup_Contacts", "Grup_Party",
                                     "Grup_NearParties", "Grup_Black",    "Grup_Enemy"};
    return names[size_t(group)];
}

void ZelkW5ArkadasTest::Mark()
{
    // Replaces the earlier records, so requests noted before this moment no longer count. The
    // window's own count of calls is stored with them, for checks that nothing at all was called.
    _since = std::make_unique<Records>(*this);
    _calls = Window().ModuleCalls;
}

// Needs a Mark before it, since _since is empty until then.
int32_t ZelkW5ArkadasTest::Asked(const std::string& note) const { return _since->Noted(note); }

}    // namespace Zelk::SelfTests
