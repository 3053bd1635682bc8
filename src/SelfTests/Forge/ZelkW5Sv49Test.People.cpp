/*
 * Puts made-up players around the own character and drives two social features with them. The
 * first part lists the teams nearby, asks to join one or to see its members, and feeds the answer
 * back as a server message that fills the team window. The second part feeds an offer of revival
 * and moves a shifted clock to see it count down, be accepted, lapse, or be ignored. Both write
 * into the shared table of players in sight and hand the removal of their entries to a Restores
 * object, so that later steps don't meet these people.
 */
#include "SelfTests/Forge/ZelkW5Sv49Test.h"
#include "Engine/Ui/Box.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Social/TeamMessages.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Hud/ZelkW5ReliveAskUi.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/Social/ZelkW5FriendUi.h"
#include "UI/Social/ZelkW5TeamInfoUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using namespace FmiCmd;
using Base::Format;
using Engine::Routine;
using UI::ZelkW5FriendUi;
using UI::ZelkW5ReliveAskUi;
using UI::ZelkW5TeamInfoUi;

namespace {

// Healer is also one of the People below, and the revival offer uses the same id for its own
// entry.
constexpr uint32_t Eagles = 7001, Wolves = 7002, NoTeam = UINT32_MAX, Healer = 90002;

struct Someone {
    uint32_t Crid, Gid;
    const char* Name;
    uint32_t Team;
    const char* TeamName;
};
// Deniz and Ege share a team, so a list with one row per player would show Kartallar twice. The
// order matters too: Deniz comes first and is the one whom the join request must reach.
constexpr Someone People[] = {{90001, 5001, "Deniz", Eagles, "Kartallar"},
                              {Healer, 5002, "Ege", Eagles, "Kartallar"},
                              {90003, 5003, "Ipek", Wolves, "Kurtlar"},
                              {90004, 5004, "Tek", NoTeam, ""}};

TeamMemberRecord Member(uint32_t gid, const char* name, uint16_t level, uint8_t profession)
{
    return {.Crid = 0, .GlobalId = gid, .Profession = profession, .Level = level, .Slot = 0, .Name = name};
}

}

/// Teams of the players around, and who is in one.
Routine ZelkW5Sv49Test::NearbyTeams()
{
    using Group = ZelkW5FriendUi::Grp;
    co_await Built<ZelkW5TeamInfoUi>("Parti Bilgisi + diriltme kutusu kuruldu");
    const auto info = ZelkW5TeamInfoUi::Instance;
    const auto friends = ZelkW5FriendUi::Instance;
    if (!info || !friends)
        co_return Fail("parti bilgisi ya da arkadaş penceresi yok");
    // Closes window after window until ESC finds nothing more to close, so that none is left over
    // the friends window.
    while (UI::ZelkW5Esc::PressForTest())
        co_await Frames(1);
    auto& players = Systems::ZelkSystems::Modules()->Link.Players;
    Restores kept;
    // The removal is queued before the first player goes in, so whatever the loop adds is already
    // covered.
    kept.Later([&players] {
        for (const Someone& each : People)
            players.Remove(each.Crid);
    });
    for (const Someone& each : People) {
        const auto player = std::make_shared<Net::SoldierInitData>();
        player->IdCard = each.Gid;
        player->PlayerName = each.Name;
        player->TeamId = each.Team;
        player->TeamName = each.TeamName;
        players.Set(each.Crid, player);
    }
    client->ui->Friends->ShowWin(true);
    co_await Engine::Seconds(0.6);
    Check(friends->Open() && Judges::IsOnScreen(friends->WindowRect()), "QQ penceresi ekranda");
    friends->ClickTab(0);
    // A click on the group switches it, so it is clicked just when it is still folded.
    if (!friends->Expanded(Group::NearParties))
        friends->ClickGroup(Group::NearParties);
    friends->Redraw();
    co_await Frames(1);
    const std::string list = friends->ListView();
    // Whole parts are compared, so a team name inside a longer text doesn't count as a row.
    const auto parts = Base::Split(std::string_view(list), '|');
    Check(std::ranges::count(parts, "Kartallar") == 1 && std::ranges::count(parts, "Kurtlar") == 1,
          "Etraftaki Partiler: takım başına bir satır, karşılaşma sırası («" + list + "»)");

    Records since(*this);
    // The menu is opened anew for each choice, with a frame for it to appear and one for the click
    // to take effect. The closure has to stay a named local, because the coroutine reads its
    // captures through it while it is suspended.
    const auto choose = [&](int32_t item) -> Routine {
        friends->OpenMenu(Group::NearParties, Eagles);
        co_await Frames(1);
        friends->ClickMenuItem(item);
        co_await Frames(1);
    };
    friends->OpenMenu(Group::NearParties, Eagles);
    Check(friends->MenuItems() == std::vector{Said(7295), Said(10566)},
          "sağ tık menüsü: «" + Base::Join(friends->MenuItems(), " / ") + "» (7295 / 10566)");
    co_await Shot("b38_etraftaki_partiler");
    co_await choose(0);
    const Net::CmdRaw* const join = since.LastSent(FMI_CTOS_ER_ASKTEAM);
    // The request carries a player's id and not the team's: 5001 is the first Eagles member in
    // People, while 5002 would mean that the later one was taken.
    Check(join && Base::Contains(join->Data, ArchiveExtensions::Pack(People[0].Gid)),
          "«Partiye Katıl» → 4234 (ilk görülen üyeye, GID 5001)");
    co_await choose(1);
    Check(since.Sent(FMI_CTOS_ER_GET_TEAM_INFO) == 1, "«Parti Bilgisi» → 4737 + takım kimliği");

    // TeamInfo builds the body, then the command is replaced, so the message arrives as the
    // information on another player's team.
    const auto tell = [this](uint32_t team, const char* name, std::vector<TeamMemberRecord> members) {
        SPackMessage message = TeamMessages::TeamInfo({.TeamId = team, .Name = name}, members);
        message.Cmd = FMI_STOC_OTHERPLAYER_TEAM_INFO;
        Inject(Net::RawGameEvent{.Msg = std::move(message)});
    };
    // Uzak is not among the players nearby, so his row can come from the message alone. His
    // profession 13 has no text, which leaves the last field empty: "Uzak|29|".
    tell(Eagles, "Kartallar", {Member(5001, "Deniz", 33, 9), Member(5002, "Ege", 31, 2), Member(5005, "Uzak", 29, 13)});
    co_await Engine::Seconds(0.4);
    Check(info->Open() && info->Row(0) == "Deniz|33|" + Said(7843) && info->Row(1) == "Ege|31|" + Said(7846)
              && info->Row(2) == "Uzak|29|" && info->JoinGid == 5001,
          Format("13352 → Parti Bilgisi açıldı: «{0}» «{1}» «{2}» (13 → meslek metni yok), Katıl GID {3}", info->Row(0),
                 info->Row(1), info->Row(2), info->JoinGid));
    const Engine::Rect shown = Judges::ScreenRect(info->WindowRect()), beside = Judges::ScreenRect(friends->WindowRect());
    // The window may stand on either side, so one matching pair of edges is enough, with 2 px of
    // slack for rounding. The check below also asks that the two don't overlap.
    const bool touches = std::abs(shown.X - beside.Right()) <= 2 || std::abs(shown.Right() - beside.X) <= 2;
    Check(touches && Judges::AreClear(shown, beside, 2) && Judges::IsOnScreen(info->WindowRect()),
          Format("QQ penceresinin yanında (sağında, sığmazsa solunda): {0}; {1}", Judges::Text(shown), Judges::Text(beside)));
    const auto heading = info->WindowRect()->MyNode().FindDeep("Baslik_Sinif");
    const auto helmet = info->WindowRect()->MyNode().FindChild("PIC_DUIZHANG");
    Check(heading && Eyes::Read(*heading) == "SINIF" && helmet
              && std::abs(Engine::Ui::Box::Of(*helmet)->Position().X - 10) < 0.1f,
          "sütun başı «SINIF», miğfer x 10");
    const Judges::Texts texts = Judges::TextsIn(*info->WindowRect());
    Check(texts.Faults.empty(), "parti bilgisi: yazılar yerinde" + Judges::Named(texts.Faults));
    co_await Shot("b38_parti_bilgisi");
    // One member after three shows whether the old rows are wiped. An emptied row keeps its two
    // separators and reads "||", and the join target moves to the new first member.
    tell(Wolves, "Kurtlar", {Member(5003, "Ipek", 40, 4)});
    co_await Frames(1);
    Check(info->Row(0) == "Ipek|40|" + Said(7845) && info->Row(1) == "||" && info->JoinGid == 5003,
          Format("tek üyeli takım: satır 0 «{0}», eski satır 1 silindi «{1}»", info->Row(0), info->Row(1)));
    // The join request from the menu is already on record. Without a new mark the click below
    // would make the count 2.
    since.Mark();
    info->Click("join");
    Check(since.Sent(FMI_CTOS_ER_ASKTEAM) == 1, "«Katıl» → 4234 (0. kayıt GID)");
    info->Click("close");
    co_await Frames(1);
    Check(!info->Open(), "Kapat → gizlendi");
    client->ui->Friends->ShowWin(false);
    co_await Engine::Seconds(0.6);
}

/// Another player offers to bring the own character back to life.
Routine ZelkW5Sv49Test::ReliveOffer()
{
    // The stranger's id is never put into the table of players, which is what the last step relies
    // on.
    constexpr uint32_t skill = 30101, stranger = 99999, text = 64899;
    co_await Built<ZelkW5ReliveAskUi>("diriltme kutusu kuruldu");
    const auto box = ZelkW5ReliveAskUi::Instance;
    if (!box)
        co_return;
    auto& players = Systems::ZelkSystems::Modules()->Link.Players;
    const auto healer = std::make_shared<Net::SoldierInitData>();
    healer->PlayerName = "Ege";
    players.Set(Healer, healer);
    Restores kept;
    kept.Later([&players] { players.Remove(Healer); });
    // Seconds added to the real clock. Being static, it can be read by the hook without a capture,
    // and it keeps its value after the routine ends, so each offer sets it back to 0 first.
    static float later = 0;
    kept.Set(ZelkW5ReliveAskUi::NowHook, [] { return Systems::ZelkLink::Now() + later; });
    const auto offer = [this](uint32_t by) -> Routine {
        later = 0;
        Tell(FMI_STOC_BEUSERRELIVESKILL_INFO, {by, skill});
        co_await Frames(1);
    };
    Records since(*this);
    co_await offer(Healer);
    Check(box->Open() && Engine::Ui::Markup::Trusted(box->Text()).Shown() == Said(text, {"Ege", "10"}),
          "13200 → kutu ortada, «" + Short(box->Text()) + "»");
    // Of the 10 seconds 6.8 are left, which the box shows as 7. The spare 0.8 leaves room for the
    // real time that the frames take.
    later = 3.2f;
    co_await Frames(1);
    Check(Engine::Ui::Markup::Trusted(box->Text()).Shown() == Said(text, {"Ege", "7"}),
          "3 sn sonra &002 = 7 «" + Short(box->Text()) + "»");
    const Judges::Texts texts = Judges::TextsIn(*box->WindowRect());
    const Vec2 ground = box->BackRect()->Size();
    Check((ground - box->WindowRect()->Size()).Length() < 0.1f && std::abs(ground.X - 324) < 0.1f,
          Format("diriltme zemini W5 paneli, pencere boyunda {0:0}×{1:0} (genişlik orijinal 324)", ground.X, ground.Y));
    Check(box->ButtonText("BN_OK") == "BURADA" && box->ButtonText("BN_COLSE") == "İPTAL",
          Format("W5 düğmeler «{0}» / «{1}» (resim yazıları «Burada» / «İPTAL»)", box->ButtonText("BN_OK"),
                 box->ButtonText("BN_COLSE")));
    Check(texts.Faults.empty(), "metin ve düğmeler zeminin içinde" + Judges::Named(texts.Faults));
    co_await Shot("b38_diriltme");
    box->Click("ok");
    co_await Frames(1);
    Check(!box->Open() && since.Sent(FMI_CTOS_ER_ONRELIVE) == 1, "Tamam → 4741 + beceri kimliği, kapandı");
    co_await offer(Healer);
    // 11.1 seconds lie past the limit of 10. The count of 1 expected below is the answer to the
    // earlier offer, so the lapse itself must send nothing.
    later = 11.1f;
    co_await Frames(2);
    Check(!box->Open() && since.Sent(FMI_CTOS_ER_ONRELIVE) == 1, "10 sn geçince kendiliğinden kapandı, gönderim yok");
    // The offer resets the clock first, so the box stays shut for want of a known player and not
    // because time has run out.
    co_await offer(stranger);
    Check(!box->Open(), "diriltici görüşte değil → sessiz");
}

}
