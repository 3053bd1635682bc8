/*
 * Plays four two-player scenarios: friendship, team, family and guild. Side A mostly acts through
 * its windows, while side B mostly calls its social modules directly. A step sends a request,
 * waits with a time limit for the modules' state to change, lets the window redraw and then
 * compares its text. SA and SB hold the two players' modules, and the scenarios share no other
 * state. Friendships and teams are undone at the end, but a family or guild stays, so those
 * scenarios first look whether one exists and go on from there.
 */
#include "Base/Find.h"
#include "Base/Text.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkKindred.h"
#include "Features/Social/ZelkTeam.h"
#include "SelfTests/Social/ZelkTradeAutoTest.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Social/ZelkKindredUi.h"
#include "UI/Social/ZelkTeamUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

namespace {

/// B asks for A's friendship; A takes him, sees him online and drops him again.
class FriendTest final : public ZelkTradeAutoTest {
    static constexpr uint8_t Friend = Protocol::Game::FriendListType::Friend;
    Routine Play() override;
    Routine Part();
    // Searches the list afresh at each call, so a wait can poll it. Null means that B isn't in A's
    // list.
    const Protocol::Game::FriendInfo* BOfA() const { return SA->Friends->FindByName(NameB(), Friend); }
    const Protocol::Game::FriendInfo* AOfB() const { return SB->Friends->FindByName(NameA(), Friend); }
};

const Scenario::Entry<FriendTest> friends(ZelkTradeAutoTest::SpecOf("-zelkFriendTest"));

/// On both sides.
Routine FriendTest::Part()
{
    // The entry is found by name but deleted by GlobalId. Either list may hold a leftover without
    // the other, so the two sides are tested separately, and B's list is read only after the pause
    // for A's deletion.
    if (const auto* const b = BOfA()) {
        Try(SA->Friends->Delete(b->GlobalId, Friend));
        co_await Seconds(1);
    }
    if (const auto* const a = AOfB()) {
        Try(SB->Friends->Delete(a->GlobalId, Friend));
        co_await Seconds(1);
    }
}

Routine FriendTest::Play()
{
    Check(Ui().Friends && SA->Friends && SB->Friends, "arkadaş penceresi + ZelkFriends");
    auto& window = *Ui().Friends;
    std::string why;
    // Without this HUD the window steps below can't be played, so the scenario ends here before it
    // sends anything.
    if (!NeedsLegacyHud())
        co_return;
    // Both lists must have come at least once. Before that, a failed lookup in Part() wouldn't
    // prove that there is no old friendship.
    co_await WaitFor([this] { return SA->Friends->ListsReceived > 0 && SB->Friends->ListsReceived > 0; }, 8, "arkadaş listeleri");
    co_await Part();    // an earlier run may have ended too soon
    // Taken() leaves the reason of a refusal in why, and the failure message carries it.
    if (!Taken(SB->Friends->AddByName(NameA(), Friend), why))
        co_return Fail("B ekle: " + why);
    co_await WaitFor([&] { return window.AskOpen(); }, 10, "A: '" + NameB() + " seni arkadaş olarak eklemek istiyor' kutusu");
    window.AnswerPending(true);
    // The wait can also end by its time limit, so BOfA() is tested again before its GlobalId is
    // read.
    co_await WaitFor([this] { return BOfA() != nullptr; }, 10, "A listesinde B");
    if (!BOfA())
        co_return;
    window.Toggle();
    // DeleteSelected() further down works on this selection.
    window.SelectGid(BOfA()->GlobalId);
    co_await Redrawn();
    // The plus sign directly after the name marks B as online. A row with his name alone fails
    // here.
    Check(window.Open() && Base::Contains(window.RowsText, NameB() + "+"),
          Format("arkadaş listesi: {0} satır, '{1}' (B çevrimiçi)", window.RowCount, OneLine(window.RowsText)));
    co_await Shot("ui_arkadas");
    window.DeleteSelected();
    co_await WaitFor([this] { return !BOfA(); }, 10, "Sil");
    co_await Redrawn();
    Check(!Base::Contains(window.RowsText, NameB()), "Sil → listeden çıktı");
    // The window deleted B from A's list. This second round also removes A from B's list if he is
    // still there, so the next run begins without either entry.
    co_await Part();
    window.Toggle();
}

/// B invites A into his team; A joins, sees B's frame and leaves.
class TeamTest final : public ZelkTradeAutoTest {
    Routine Play() override;
};

const Scenario::Entry<TeamTest> team(ZelkTradeAutoTest::SpecOf("-zelkTeamTest"));

Routine TeamTest::Play()
{
    Check(Ui().Team && SA->Team, "takım arayüzü + ZelkTeam");
    const auto& window = *Ui().Team;
    std::string why;
    if (!NeedsLegacyHud())
        co_return;
    // A team left from an earlier run would spoil the invitation. B's state is read after the
    // pause that follows A's leaving, so if that already ended the team, B has nothing to leave.
    for (const auto* const set : {SA, SB})
        if (set->Team->InTeam()) {
            Try(set->Team->Leave());
            co_await Seconds(1);
        }
    if (!Taken(SB->Team->InvitePlayer(NameA()), why))
        co_return Fail("B davet: " + why);
    co_await WaitFor([&] { return window.AskOpen(); }, 10, "A: '" + NameB() + " seni takımına davet ediyor' soru kutusu");
    Ui().Team->AnswerPending(true);
    // Membership and picture are awaited together. In a team of two A sees one frame, B's, because
    // his own isn't counted in Shown.
    co_await WaitFor([&] { return SA->Team->InTeam() && window.Shown == 1; }, 10, "A takımda, 1 üye çerçevesi");
    co_await Redrawn();
    Check(window.Shown == 1 && Base::Contains(window.FirstName(), NameB()),
          Format("üye çerçevesi: '{0}' (takım {1} kişi)", window.FirstName(), SA->Team->Members.size()));
    co_await Shot("ui_takim");
    Try(SA->Team->Leave());
    co_await WaitFor([&] { return !SA->Team->InTeam() && window.Shown == 0; }, 10, "takımdan ayrıl → çerçeveler gitti");
}

/// A community into which A takes B.
class BondTest : public ZelkTradeAutoTest {
protected:
    /// In A's window, once B's application has come.
    template <typename Window, typename Application>
    Routine TakeIn(Engine::Ref<Window> window, const std::vector<Application>* applications, const char* button)
    {
        // TakeIn() needs the list of applications on show, since it reads B's row and selects in
        // it. It leaves the window in this view, and the callers switch back to the members.
        window->ShowApplies(true);
        // Looks into the live vector at each call instead of keeping a pointer to an element,
        // which could dangle when the vector changes during a wait. The vector itself must outlive
        // the routine.
        const auto his = [=, this] { return Base::FindBy(*applications, &Application::Name, NameB()); };
        co_await WaitFor([&] { return his() != nullptr; }, 10, "A başvurularda B");
        co_await Redrawn();
        Check(Base::Contains(window->RowsText, NameB() + "|başvuru"), "Başvurular: '" + OneLine(window->RowsText) + "'");
        if (!his())
            co_return;
        // Selection comes before the button, with a redraw between them, because Press() is told
        // only which button to use and not whom it concerns.
        window->SelectId(his()->RoleId);
        co_await Redrawn();
        window->Press(button);
    }
};

/// A founds a family in his window and takes B in.
class KindredTest final : public BondTest {
    Routine Play() override;
    Routine Join();
    // Dereferences without a test, so SA->Kindred must exist before anybody calls this.
    Social::ZelkKindred& A() const { return *SA->Kindred; }
    Social::ZelkKindred& B() const { return *SB->Kindred; }
    UI::ZelkKindredUi& Window() const { return *Ui().Kindred; }
};

const Scenario::Entry<KindredTest> kindred(ZelkTradeAutoTest::SpecOf("-zelkKindredTest"));

Routine KindredTest::Play()
{
    Check(Ui().Kindred && SA->Kindred && SB->Kindred, "aile penceresi + ZelkKindred");
    Window().Toggle();
    // Until the server has spoken, InKindred() being false doesn't mean that A has no family, and
    // founding one would be premature.
    co_await WaitFor([this] { return A().ServerSeen; }, 8, "sunucunun aile mesajı");
    if (!A().ServerSeen)
        co_return;
    if (!A().InKindred()) {    // it outlasts a run
        // The item and the money are provided first, as founding a family uses them.
        co_await EnsureItem(Social::ZelkKindred::CreateItem);
        co_await AddMoney(30000);
        Window().CreateKindred("macaile");
        co_await WaitFor([this] { return A().IsShaikh(); }, 10, "aile kuruldu");
    }
    // Covers a family kept from an earlier run too, in which A might be a plain member who can't
    // accept B.
    Check(A().IsShaikh(), Format("A aile başı: '{0}' #{1}", A().Name(), A().KindredId));
    if (B().InKindred())
        Step("B zaten ailede (" + B().Name() + ")");
    else
        co_await Join();

    Window().ShowApplies(false);
    A().QueryMembers();
    A().QueryInfo(A().KindredId);
    // A list with A alone in it doesn't end the wait: with B taken in there must be at least two
    // members.
    co_await WaitFor([this] { return A().Members.size() > 1 && !A().Name().empty(); }, 10, "üye listesi");
    co_await Redrawn();
    Check(B().InKindred() && B().KindredId == A().KindredId && Base::Contains(Window().RowsText, NameB() + "|Üye"),
          "Üyeler: '" + OneLine(Window().RowsText) + "'");
    co_await Shot("ui_aile");
    Window().Toggle();
}

Routine KindredTest::Join()
{
    // B has to see A's family in the list of names first, and he then applies by its id, not by
    // its name.
    B().QueryNameList();
    co_await WaitFor(
        [this] { return Base::FindBy(B().NameList, &Protocol::Game::KindredWire::Named::Id, A().KindredId) != nullptr; }, 8,
        "B aile listesinde A'nın ailesi");
    std::string why;
    if (!Taken(B().Apply(A().KindredId), why))
        co_return Fail("B başvur: " + why);
    co_await Seconds(1);
    co_await TakeIn(Ui().Kindred, &A().Applies, "kabul");
    // Pressing the button proves nothing yet. B's own module has to report the membership.
    co_await WaitFor([this] { return B().InKindred(); }, 10, "B aileye katıldı");
}

/// A founds a guild in his window and takes B in.
class GuildTest final : public BondTest {
    Routine Play() override;
    Routine Join();
    Social::ZelkGuild& A() const { return *SA->Guild; }
    Social::ZelkGuild& B() const { return *SB->Guild; }
    UI::ZelkGuildUi& Window() const { return *Ui().Guild; }
};

const Scenario::Entry<GuildTest> guild(ZelkTradeAutoTest::SpecOf("-zelkGuildTest"));

Routine GuildTest::Play()
{
    Check(Ui().Guild && SA->Guild && SB->Guild, "lonca penceresi + ZelkGuild");
    // Both states must be known, because A's decides whether to found a guild and B's whether he
    // still has to join.
    co_await WaitFor([this] { return A().Known && B().Known; }, 8, "lonca durumu (12109)");
    Window().Toggle();
    if (!A().InGuild()) {    // it outlasts a run
        co_await EnsureItem(Social::ZelkGuild::CreateItem);
        co_await Redrawn();
        // This text can be tested only before the founding, so a run that finds an old guild
        // passes it by.
        Check(Base::Contains(Window().HeaderText(), "loncada değilsin"), "loncasız: 'Bir loncada değilsin' + Lonca kur");
        Window().CreateGuild("maczel");
        co_await WaitFor([this] { return A().IsLeader(); }, 10, "lonca kuruldu");
    }
    Check(A().IsLeader(), Format("A lider: '{0}' #{1}", A().Name(), A().CorpsId));
    if (B().InGuild())
        Step("B zaten loncada (" + B().Name() + ") — önceki koşudan (48 sa ayrılma beklemesi nedeniyle kalıcı)");
    else
        co_await Join();

    Window().ShowApplies(false);
    A().QueryInfo();
    A().QueryStructure();
    co_await WaitFor([this] { return A().Members.size() > 1 && A().OwnInfo(); }, 10, "üye listesi");
    co_await Redrawn();
    const std::string header = Window().HeaderText();
    // The message shows the first line of the header. With no line break find() gives npos, and
    // substr() then takes the whole text.
    Check(B().CorpsId == A().CorpsId && Base::Contains(Window().RowsText, NameB() + "|Üye") && Base::Contains(header, A().Name()),
          "Üyeler: '" + OneLine(Window().RowsText) + "'; başlık '" + header.substr(0, header.find('\n')) + "'");
    co_await Shot("ui_lonca");
    Window().Toggle();
}

Routine GuildTest::Join()
{
    // The way in differs from the family's: A invites, B accepts, and this acceptance arrives as
    // an application that A still has to approve in TakeIn().
    Window().InviteName(NameB());
    co_await WaitFor([this] { return !B().Invites.empty(); }, 10, "B'ye lonca daveti");
    std::string why;
    // The test for an empty list comes first, since Invites[0] would otherwise be read out of
    // range.
    if (B().Invites.empty() || !Taken(B().AnswerInvite(B().Invites[0], true), why))
        co_return Fail("B kabul: " + why);
    co_await Seconds(1);
    co_await TakeIn(Ui().Guild, &A().Applies, "onayla");
    co_await WaitFor([this] { return B().InGuild(); }, 10, "B loncaya katıldı");
}

}

}
