/*
 * Clicks the formation row in four team menus, leader or plain member opening the menu of another
 * or of themself, and expects notice 6513 and nothing else: no window, no logged note, no changed
 * slot. Play first stores the live team for restoring, checks texts and key binding, and takes the
 * path without a team. It then runs Menu once per case, and Menu rebuilds the team before opening
 * anything. Menu compares against the window count that Play takes, so that count has to come
 * first.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Base/EnumName.h"
#include "Engine/Core/Keys.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Seconds;
using Social::ZelkTeamMember;
using UI::ZelkW5TeamUi;

namespace {

/// Teams have no formations: whoever asks for one reads that, and nothing else happens.
class Formations final : public TezgahStep {
    static constexpr uint32_t Self = 1001, Second = 1002, Third = 1003, TeamId = 77;

    Engine::Ref<ZelkW5TeamUi> ui = ZelkW5TeamUi::Instance;
    std::string caption = UI::ZelkUiText::T("W5.TEAM.ORDER"), warning = Tx(6513);
    // The number of open windows before the first formation request; Menu expects the same number
    // after its click.
    std::ptrdiff_t windows = 0;

    // Crid is the gid moved up by 900000, so 1001 gets 901001 and the two ids of a test member
    // cannot be mistaken for each other.
    static ZelkTeamMember Member(uint32_t gid, const char* name, int32_t slot)
    {
        ZelkTeamMember member{.Gid = gid, .Crid = gid + 900000, .Name = name, .Level = 30, .Profession = 1, .Slot = slot};
        member.Visible = true;
        member.Hp = member.MaxHp = 1000;
        member.Mp = member.MaxMp = 800;
        return member;
    }
    static std::ptrdiff_t OpenWindows()
    {
        return std::ranges::count_if(Engine::FindAll<UI::ZelkW5Window>(), [](const auto& window) { return window->IsOpen(); });
    }

    Routine Play() override
    {
        Social::ZelkTeam& team = *modules->Team;
        Check(bool(ui), "diziliş: W5 takım arayüzü + ZelkTeam");
        // The old id, leader, name and members are copied into the lambda here, because the
        // TestSet calls below overwrite the fields they come from.
        undo.Later([&team, id = team.TeamId, leader = team.LeaderGid, name = team.Name, members = team.Members] {
            team.TestSet(id, leader, name, members, 0);
        });
        Check(caption == Tx(92581) && caption == "Sıra göster",
              "satır yazısı «" + caption + "» = TxtRes 92581 (MISC_CHENGXU_XIESI_931_2583)");
        Check(warning == "Özellik aktif değil!", "uyarı «" + warning + "» = TxtRes 6513 (LABEL_MIANBAN_0901_021_3093)");
        Engine::Key key{};
        int32_t flags = 0;
        Check(Settings::ZelkKeyBindings::TryGet("TeamZhenFa1", key, flags) && key == Engine::Key::T && flags == 1,
              Format("kısayol TeamZhenFa1 = 1084 → Ctrl+T ({0}, kip {1})", Base::EnumName(key), flags));
        windows = OpenWindows();
        // An empty team with id 0 and no leader puts the request on the path of a player without a
        // team.
        team.TestSet(0, 0, "", {});
        co_await Frames(1);
        Mark();
        ZelkW5TeamUi::ShowZhenFa();
        co_await Frames(1);
        // Told stands first so that back() is read only once the notice has been found.
        Check(Told("6513:TK.42") && since->told.back().Text == warning
                  && since->told.back().Kind == UI::ZelkUiNotify::Kind::Warning,
              "takımsız Ctrl+T yolu → 6513 OPWARN uyarısı (pencere yok)");

        // The last two numbers are the zero-based row expected to hold the caption and the total
        // of rows, so 9 and 10 mean the last row of ten.
        co_await Menu("lider → üye (TK.12, TM:1103)", Self, Second, 9, 10, "zhenfa_menu_lider");
        co_await Menu("lider → kendi (TK.14, TM:1127)", Self, Self, 0, 5);
        co_await Menu("üye → üye (TK.13, TM:1114)", Second, Third, 4, 5);
        co_await Menu("üye → kendi (TK.15, TM:1136)", Second, Self, 0, 3, "zhenfa_menu_uye");
        std::vector<int32_t> slots;
        for (const ZelkTeamMember& member : team.Members)
            slots.push_back(member.Slot);
        // The slots must still be the 0, 1, 2 that the last Menu call handed out, now that its row
        // has been clicked.
        Check(team.TeamId == TeamId && slots == std::vector{0, 1, 2}, "takım sırası değişmedi (istemci yuva değiştirmiyor)");
    }

    Routine Menu(std::string what, uint32_t leader, uint32_t frame, size_t row, size_t rows, std::string shot = {})
    {
        modules->Team->TestSet(TeamId, leader, "Zirir Odorod",
                               {Member(Self, "Ben", 0), Member(Second, "Aybike", 1), Member(Third, "Kutlu", 2)}, Self);
        ui->Redraw();
        co_await Frames(1);
        ui->OpenMenu(frame, {float(width) * 0.24f, float(height) * 0.62f}, client->cam);
        co_await Seconds(0.25f);
        // The row count is compared before the row is indexed, so a shorter menu fails the check
        // instead of being read past its end.
        Check(ui->MenuOpen() && ui->MenuLabels.size() == rows && ui->MenuLabels[row] == caption,
              Format("{0}: {1} satır, {2}. satır «Sıra göster» ({3})", what, rows, row + 1, List(ui->MenuLabels, " · ")));
        if (!shot.empty())
            co_await Shot(shot);
        // The mark comes after the menu and its picture, directly before the click whose notices
        // are judged.
        Mark();
        Check(ui->PressMenuRow(row), what + ": «Sıra göster» satırına tık");
        co_await Seconds(0.2f);
        Check(!ui->MenuOpen() && Told("6513:TK.42") && Noted("diziliş:") == 0 && OpenWindows() == windows,
              Format("{0}: menü kapandı, yalnız 6513 «{1}»; pencere açılmadı ({2}/{3}), 4750 yok", what, warning, OpenWindows(),
                     windows));
        // Cases without a picture name end here; the others take a second picture with the notice
        // in view, such as zhenfa_menu_lider_uyari.
        if (shot.empty())
            co_return;
        co_await ShotWithNotices(shot + "_uyari");
    }
};

const TezgahStep::Entry<Formations> formations(19, "dizilis");

}

}
