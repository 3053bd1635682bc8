/*
 * Plays membership in a guild through with two characters on a running server. B, a second player
 * whom the test logs in, founds the guild; A, whose screen is tested, is invited, taken in and
 * given points, meets the limits of an ordinary member, hides the own line and leaves. Requests go
 * out through the guild module of one side, and their effect is read from the other side's module,
 * the chat or the line over a head, mostly after a wait for the server. The steps build on each
 * other, so the run stops if either is already in a guild, B does not become leader or A is not
 * taken in.
 */
#include "Engine/Core/Application.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Social/ZelkCorpsBillboard.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/ZelkSystems.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Social/CorpsMessages.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "SelfTests/Records.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Contains;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Social::CorpsApplyInfo;
using Social::ZelkGuild;
using Systems::ZelkSystems;
namespace Billboard = Social::ZelkCorpsBillboard;

/// B founds a guild and takes A in. The screen is A's.
class ZelkW5J61CanliTest final : public Scenario {
    Routine Steps() override;
    Routine Refuse(std::string what);
    Routine Found();
    Routine Join();
    Routine SeeEachOther();
    Routine GetPoints();
    Routine AskForMore();
    Routine HideOwnLine();
    Routine Leave();

    ZelkGuild& A() const { return *ZelkSystems::Modules()->Guild; }
    // Usable only after Steps has made _b.
    ZelkGuild& B() const { return *_b->Modules->Guild; }
    std::string Line(uint32_t crid) const;    // over that head, as A sees it
    // The guild's name is taken from B for both characters, and only the rank is that of the one
    // asked about. The result has the form "j61bozkurt-" followed by the name of the rank.
    std::string Wanted(const ZelkGuild& of) const { return B().Name() + "-" + Billboard::RankName(int32_t(of.Rank)); }

    std::unique_ptr<OtherPlayer> _b;
};

namespace {

const Scenario::Entry<ZelkW5J61CanliTest> w5J61CanliTest({.Switch = "-zelkW5J61Canli",
                                                          .Tag = "[W5-J61-CANLI]",
                                                          .Report = "j61canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .Files = "j61canli_",
                                                          .Pictures = "j61canli_{1}.png",
                                                          .Folder = "j61_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 600});

}

std::string ZelkW5J61CanliTest::Line(uint32_t crid) const
{
    auto& visual = *ZelkSystems::Modules()->Title->Visual;
    // Refreshed first, so that the text read below belongs to the present state. An empty result
    // means that no guild line is drawn over that head.
    visual.Refresh();
    return UI::Markup::Trusted(visual.DrawnCorps(crid)).Shown();
}

Routine ZelkW5J61CanliTest::Steps()
{
    // With either setting on, lines would be missing for a reason that has nothing to do with the
    // guild.
    for (const char* key : {Billboard::HideSelfKey, Billboard::HideOtherKey})
        undo.Setting(key, false);
    co_await WaitFor([this] { return A().Known && UI::ZelkW5GuildUi::Instance; }, 20, "A lonca durumu (12109)");
    Step(Format("A lonca: {0}", A().InGuild() ? Format("#{0} rütbe {1}", A().CorpsId, A().Rank) : "yok"));
    // The account can be given on the command line; without it the second of the known accounts is
    // used.
    _b = std::make_unique<OtherPlayer>(*this, Seat{Engine::Application::Argument("-zelkPeerUser", std::string(Accounts[1])), 0});
    co_await _b->LogIn("Ikinci");
    co_await _b->EnsureLevel(ZelkGuild::CreateMinLevel + 1);
    co_await _b->Goto(client->SceneId);
    // About 2.9 away from A, from 2.5 and 1.5 at a right angle. B has to be near, because the next
    // wait needs B among the players that A sees.
    co_await _b->Tp(Here() + Vec2{2.5f, 1.5f});
    co_await WaitFor([this] { return client->Others.Find(_b->SelfCrid) != nullptr; }, 15,
                     Format("A, B'yi görüyor (CRID {0})", _b->SelfCrid));
    constexpr float near = 9;
    undo.Set(client->camRig, &Game::ZelkFollowCamera::distance, near);
    client->camRig->SnapNow();
    co_await PeerWait([this] { return B().Known; }, 20, "B lonca durumu");
    Step(Format("B lonca: {0}", B().InGuild() ? Format("#{0} rütbe {1}", B().CorpsId, B().Rank) : "yok"));
    // Being refused the window and being invited both need an A without a guild, and founding
    // needs a B without one.
    if (A().InGuild() || B().InGuild())
        co_return Fail("biri zaten bir loncada: katılma denenemez");

    co_await Refuse("A loncasız: lonca düğmesi → modal 9645 «Bir veldrana üye değilsin!», pencere yok");
    co_await Found();
    if (!B().IsLeader())
        co_return;
    co_await Join();
    if (A().CorpsId != B().CorpsId)
        co_return;
    co_await SeeEachOther();
    co_await GetPoints();
    co_await AskForMore();
    co_await HideOwnLine();
    co_await Leave();
    co_await Refuse("ayrıldıktan sonra lonca düğmesi → 9645");
}

Routine ZelkW5J61CanliTest::Refuse(std::string what)
{
    const Records since(*this);
    co_await Hands::Click("BN_FUNC_8");
    co_await Seconds(0.5f);
    // The refusal has to show in three ways: the window stays shut, the notice is given, and the
    // modal box is open.
    Check(!UI::ZelkW5GuildUi::Instance->Shown() && since.ToldKey("9645:I.LONCA.PENCERE") && UI::ZelkMsgBallUi::ModalOpen(), what);
    Check(Line(client->Self->crid).empty(), "A loncasız → kendi başında satır yok");
    co_await Shot("01_loncasiz_9645");
    // Closes the modal box, which would otherwise lie over the steps that follow.
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(2);
}

Routine ZelkW5J61CanliTest::Found()
{
    // Founding uses up an item, so B is given one by command, and the pause lets it arrive before
    // the request.
    _b->Command(Format(".item {0}", ZelkGuild::CreateItem));
    co_await Seconds(2);
    std::string why;
    const bool isAsked = Taken(B().Create("j61bozkurt"), why);
    Check(isAsked, "B loncayı kurar 'j61bozkurt' " + why);
    co_await PeerWait([this] { return B().IsLeader(); }, 20, "B lider");
    Step(Format("B lider: #{0}", B().CorpsId));
    // Wanted is built from the guild's name, so B asks for the guild's data before A's view is
    // compared with it.
    B().QueryInfo();
    co_await WaitFor([this] { return !B().Name().empty() && Line(_b->SelfCrid) == Wanted(B()); }, 15,
                     "B'nin başında lonca satırı");
    Step("A'nın ekranında B'nin başında «" + Line(_b->SelfCrid) + "»");
    co_await Shot("02_b_lider_satiri");
}

Routine ZelkW5J61CanliTest::Join()
{
    const auto window = UI::ZelkW5GuildUi::Instance;
    std::string why;
    const bool isInvited = Taken(B().Invite(A().SelfGid(), client->Self->displayName), why);
    Check(isInvited, "B → A davet (4798) " + why);
    co_await WaitFor([&] { return window->IncomingShown(); }, 10, "A'ya davet geldi (13276)");
    // The box must name the one who invites, which is B and not A.
    Check(Contains(window->DialogText(), _b->Modules->Link.SelfName()),
          "W5 davet kutusu (90740): «" + window->DialogText() + "»");
    co_await Shot("03a_davet");
    // The box takes no click for a short time after it opens; this waits that time out with 0.1 to
    // spare.
    co_await Seconds(UI::ZelkW5GuildUi::DialogClickLock + 0.1f);
    co_await Hands::Click("LoncaDiyalog/Ok_Bn");
    co_await Seconds(1);
    // Accepting the invitation does not make A a member yet. It reaches B as an application, which
    // B has to fetch and approve.
    B().QueryApplies();
    // Exactly one is wanted, so an application that is listed twice does not pass either.
    const auto applied = [this] { return std::ranges::count(B().Applies, A().SelfGid(), &CorpsApplyInfo::RoleId) == 1; };
    co_await PeerWait(applied, 10, "B'de A'nın başvurusu");
    const bool isApproved = Taken(B().Approve(A().SelfGid()), why);
    Check(isApproved, "B başvuruyu onaylar (5) " + why);
    co_await WaitFor([this] { return A().CorpsId == B().CorpsId; }, 15, "A loncaya katıldı");
    Step(Format("A loncaya katıldı #{0} rütbe {1}", A().CorpsId, A().Rank));
}

Routine ZelkW5J61CanliTest::SeeEachOther()
{
    const uint32_t own = client->Self->crid;
    co_await WaitFor([=, this] { return Line(own) == Wanted(A()); }, 10, "A'nın kendi başında «" + Wanted(A()) + "»");
    // B has no screen in this test. What would stand over A's head there is put together below
    // from B's own data: the guild and rank known for A, and the name known for that guild.
    co_await PeerWait([=, this] { return B().Others[own].CorpsId == B().CorpsId; }, 10, "B, A'nın loncasını görür (12109)");
    co_await PeerWait([this] { return !B().CorpsNameOf(B().CorpsId).empty(); }, 12, "B loncanın adını bilir");
    const std::string seen = B().CorpsNameOf(B().Others[own].CorpsId) + "-" + Billboard::RankName(int32_t(B().Others[own].Rank));
    Check(seen == Wanted(A()), Format("B tarafı A'yı 12109 ile görür {{#{0}, {1}}} → B'nin ekranında A'nın başında «{2}»",
                                      B().Others[own].CorpsId, B().Others[own].Rank, seen));
    // The whole line is compared, so a friend mark before or after it would make this fail.
    Check(Line(_b->SelfCrid) == Wanted(B()), "aynı lonca: B'nin satırında [DOST] yok");
    co_await Shot("03_a_uye_satiri");
}

Routine ZelkW5J61CanliTest::GetPoints()
{
    constexpr int32_t points = 5;
    constexpr uint32_t pointsGiven = 91870;
    const auto chat = client->ui->Chat;
    // Cleared so that an older line with the same name and points cannot satisfy the wait below.
    chat->ClearLines();
    B().TypedOp(UI::ZelkW5GuildTexts::OpPointChange, 0,
                UI::ZelkW5GuildTexts::PointOneData(B().CorpsId, B().SelfGid(), A().SelfGid(), points), "J61 katkı +5");
    const std::string line = UI::ZelkNoticeOut::CFormat(UI::ZelkNoticeOut::T(pointsGiven), {client->Self->displayName, points});
    co_await WaitFor([&] { return Contains(chat->LogText(), line); }, 10, "lider +5 katkı → A'nın sohbetinde 91870 (61, sistem)");
    co_await Shot("04_katki_91870");
}

/// An ordinary member runs nothing in the guild's window, and has no office to give up.
Routine ZelkW5J61CanliTest::AskForMore()
{
    constexpr uint32_t giveUp = 10623;
    UI::ZelkW5GuildUi& window = *UI::ZelkW5GuildUi::Instance;
    const Records since(*this);
    client->ui->Guild->Toggle();
    // The window being open is not enough: A's own entry must have come too, since the steps below
    // depend on the own rank and row.
    co_await WaitFor([&] { return window.Shown() && A().OwnInfo(); }, 8, "üye: lonca penceresi açık");
    // A refusal is told by its notice and by no dialog opening. The same two signs are looked for
    // at the points menu.
    window.ClickEditAnnounce();
    Check(since.ToldKey("10666:") && !window.DialogShown(), "canlı üye: «Duyuru düzenleme» → 10666 (istek yok)");
    window.ClickPointMenu();
    Check(since.ToldKey("91923:") && !window.DialogShown(), "canlı üye: «Katkı» yönetimi → 91923 (istek yok)");
    co_await ShotWithNotices("canli_uyari");

    window.SelectId(A().SelfGid());
    co_await Seconds(0.3f);
    const std::vector<std::string> buttons = window.VisibleButtons();
    Check(std::ranges::count(buttons, "SubedenAyril") == 1 && std::ranges::count(buttons, "Atama") == 0,
          "canlı üye kendi satırı: yalnız «Rütbe düşür» (" + Base::Join(buttons, ", ") + ")");
    // Declared before the subscription, so it is destroyed after it and the handler never writes
    // to a variable that is gone. Answers to other operations leave it as it is.
    bool isAnswered = false;
    const Base::Subscription answer = A().OpOk.Subscribe(
        [&](uint16_t op, uint16_t, const std::string&) { isAnswered |= op == Protocol::Game::CorpsOp::LeaveHall; });
    window.ClickLeaveHall();
    Check(Contains(window.DialogText(), Game::ZelkTexts::Format(UI::ZelkNoticeOut::T(giveUp)).Shown()), "canlı: onay 10623");
    window.DialogOk();
    // A has no office, so nothing in the guild changes that could be waited for; the server's
    // answer to the request is the only sign that it went through.
    co_await WaitFor([&] { return isAnswered; }, 5, "canlı: 4685 {17} sunucudan yanıt aldı (durum değişmedi)");
    client->ui->Guild->Toggle();
    co_await Seconds(0.5f);
}

Routine ZelkW5J61CanliTest::HideOwnLine()
{
    constexpr int32_t box = 25;
    const auto window = UI::ZelkW5SettingsUi::Instance;
    client->ui->Settings->Toggle();
    co_await Seconds(0.6f);
    window->ShowTab(UI::ZelkW5SettingsUi::TabPersonal);
    // UserBox flips the box, so the same call hides the line in the first round and brings it back
    // in the second, which leaves the setting as Steps set it. B's line must stay in both rounds,
    // because this setting is about the own head.
    for (const bool isHidden : {true, false}) {
        window->UserBox(box);
        window->ClickApply();
        co_await Seconds(0.3f);
        Check(Settings::ZelkSettings::GetBool(Billboard::HideSelfKey) == isHidden && Line(client->Self->crid).empty() == isHidden
                  && !Line(_b->SelfCrid).empty(),
              isHidden ? "12323 kapalı → A'nın kendi satırı gizli, B'nin satırı duruyor"
                       : "12323 açık → kendi satırım geri geldi");
        if (isHidden)
            co_await Shot("05_ayar_12323_kapali");
    }
    window->ClickOk();
    co_await Seconds(0.4f);
}

Routine ZelkW5J61CanliTest::Leave()
{
    const uint32_t own = client->Self->crid;
    std::string why;
    const bool isAsked = Taken(A().Leave(), why);
    Check(isAsked, "A ayrılır (8) " + why);
    co_await WaitFor([=, this] { return !A().InGuild() && Line(own).empty(); }, 15, "A ayrıldı → kendi satırı kalktı");
    // B must learn of it too: the entry for A stays in B's list, but with NoCorps in place of the
    // guild.
    co_await PeerWait([=, this] { return B().Others[own].CorpsId == Protocol::Game::NoCorps; }, 10,
                      "B tarafı A'nın 12109 {−1} aldı → B'nin ekranında A'nın satırı kalkar");
    co_await Shot("06_ayrildi");
}

}
