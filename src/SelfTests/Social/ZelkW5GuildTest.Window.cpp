/*
 * Drives the guild window through its layout, its closing, its member list and the loss of the
 * guild, and checks what the player would see. The routines run in the order written, and some
 * lean on the one before: ReopenWhileClosing starts by toggling the window that CheckLayout left
 * open, and LeaveGuild takes the guild away at the end. State comes in as fed server messages,
 * input goes through clicks and keys, and results are read back from Window(). Messages sent or
 * shown are counted from the last time _since was replaced.
 */
#include "SelfTests/Social/ZelkW5GuildTest.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Character/ZelkW5AchievementUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Key;
using Engine::Routine;
using Engine::Seconds;
using namespace Protocol::Game;

// Seconds to wait after a toggle, since the window goes through a closing transition before its
// node is at rest.
constexpr float WindowSettles = 0.6f;

Routine ZelkW5GuildTest::CheckLayout()
{
    co_await Become(DemoGuild::Leader);
    co_await Open();
    const auto texts = Judges::TextsIn(*Window().Window_->Rect());
    Check(texts.Faults.empty(), "yazılar pencerede, kesik yok" + Judges::Named(texts.Faults));
    const auto labels = Window().Labels();
    // The count matters as much as the test on each label: none_of is true for an empty list, so a
    // window without labels would pass without it. A label that still begins with "W5." is a text
    // key that was shown as it is.
    Check(labels.size() > 9
              && std::ranges::none_of(
                  labels,
                  [](const std::string& label) { return label.empty() || label.starts_with("W5.") || label.starts_with("#"); }),
          Format("W5 etiketleri ({0}): ", labels.size()) + Base::Join(labels, " | "));
    // A panel that is missing fails like one without its opaque ground, because node is tested
    // before it is searched.
    for (const char* panel :
         {"LoncaPenceresi/Cerceve", "LoncaDiyalog/Kutu", "FonKaydi/Kutu", "LoncaPenceresi/Lonca/AtamaMenusu"}) {
        const auto node = Window().Scaled->MyNode().FindChild(panel);
        Check(node && node->FindChild("OpakZemin"), "opak zemin: pencere, diyalog, fon kaydı, menü (QA b13 P1-1)");
    }
    const auto sizes = Window().CardLabelSizes();
    // The size must be tested first, as min of an empty range is undefined and sizes[2] would
    // reach past the end. The limits sit 0.01 under 11 and 13 to allow for float rounding: 11, 13,
    // 13 passes, while 13, 12, 13 fails on the second.
    Check(sizes.size() == 3 && std::ranges::min(sizes) >= 10.99f && std::min(sizes[1], sizes[2]) >= 12.99f,
          "kart düğmeleri: yalnız sığmayan küçülür (≥ 11), diğerleri ~13: " + List(sizes, " / ", "{0:0.#}"));
    co_await Select(Deputy);
    Check(Window().VisibleButtons().size() > 4 && Window().ActionsFit(),
          Format("lider → yardımcı: {0} düğme satıra sığıyor", Window().VisibleButtons().size()));
    co_await Shot("_demo_b13_eylemler");

    // Taken before the refreshes start, so that rows added to the pool by rebuilding the list show
    // up as a difference afterwards.
    const size_t rows = Window().PooledRows();
    // The test comes in as a parameter and not as a capture: captures live in the lambda object,
    // which is gone after this statement while the routine still runs. The endless loop gives way
    // on each pass because Become waits two frames.
    const auto coming = Run([](ZelkW5GuildTest& play) -> Routine {
        for (;;)    // the list comes anew again and again
            co_await play.Become(DemoGuild::Leader);
    }(*this));
    co_await Press("Liste/Satir8");    // the only one of the last branch
    // Without this the loop would go on feeding the leader's guild into the steps that follow.
    coming->Stop();
    Check(Window().PooledRows() == rows && Window().Selected == Novice,
          Format("yenileme karesinde tık 'Acemi' seçti ({0}), satır havuzu {1} → {2}", Window().Selected, rows,
                 Window().PooledRows()));
}

Routine ZelkW5GuildTest::ReopenWhileClosing()
{
    // Nothing is awaited between the two toggles, so the second meets the window while it is still
    // closing.
    client->ui->Guild->Toggle();
    Check(!Window().Shown(), "kapat: Shown hemen false (kapanma geçişi sayılmıyor)");
    client->ui->Guild->Toggle();
    co_await Seconds(WindowSettles);
    // Both are asked because they can differ: a closing transition that ran to its end would
    // switch the node off although Shown says true.
    Check(Window().Shown() && Window().Window_->MyNode().Active(), "kapanırken yeniden aç → pencere açık kaldı");
}

/// Escape never answers what others ask.
Routine ZelkW5GuildTest::CloseInOrder()
{
    const auto Escape = [] { return Hands::Press(Key::Escape); };
    const auto& menu = *UI::ZelkW5SystemMenuUi::Instance;
    co_await Open(false);
    const CorpsInvite invite{.LeaderRoleId = 77, .LeaderName = "Davetci", .Level = 40};
    // Replaced before the invitation arrives, so that the count of refusals below covers the whole
    // stretch of Escapes. Up to that count keys go through Hands::Press, since this test's own
    // Press would start new records.
    _since = std::make_unique<Records>(*this);
    Feed(FmiCmd::FMI_STOC_GET_ADD_CORPS_APPLY, NoPara, NoPara, NoPara, invite.ToArray());
    // The window opens after the question, the order in which it could cover the question's
    // buttons.
    co_await Open();
    Check(Window().IncomingShown() && Window().OverlaysOnTop() && Eyes::IsUncovered(*Window().DialogOkRect()),
          "davet açıkken pencere açıldı → soru üstte, «Tamam» tıklanabilir (QA b13 P1-2)");
    co_await Shot("_demo_b13_soru_ustte");
    co_await Escape();
    co_await Seconds(WindowSettles);
    Check(!Window().Shown() && Window().IncomingShown() && !menu.Open(),
          "ESC soru açıkken: soru açık kaldı, ret gönderilmedi, ESC sonraki katmana geçti (lonca penceresi kapandı)");
    co_await Escape();
    co_await Seconds(WindowSettles);
    Check(Window().IncomingShown() && menu.Open(), "yalnız soru açık: ESC tüketilmedi (sistem menüsüne geçer), soru açık kaldı");
    // Closes the system menu that the last Escape opened; the check after the achievements window
    // needs it shut.
    co_await Escape();
    co_await Seconds(WindowSettles);
    const auto achievements = UI::ZelkW5AchievementUi::Instance;
    achievements->OpenWindow();
    co_await Seconds(WindowSettles);
    co_await Escape();
    co_await Seconds(WindowSettles);
    Check(!achievements->Open() && !menu.Open(),
          "soru + başarım penceresi açık: ESC başarım penceresini kapattı, soru açık kaldı");
    // Has to come before Answer, whose click replaces _since and sends the refusal on purpose.
    Check(Window().IncomingShown() && _since->Sent(FmiCmd::FMI_CTOS_ER_ANSWER_APPLY_CORPS_ADD) == 0, "ret gönderilmedi");
    co_await Answer(false);
    Check(!Window().DialogShown(), "soru düğmeyle yanıtlandı");

    co_await Open();
    co_await Press("DuyuruDuzenle");
    Check(Window().PlayerDialogShown(), "oyuncu kutusu açık");
    co_await Escape();
    co_await Frames(2);
    Check(!Window().DialogShown() && Window().Shown() && Asked().empty(),
          "oyuncu kutusu (duyuru) açık: ESC kutuyu kapattı (geri çağrısız, gönderim yok), pencere açık");
    // Raising the overlays on each frame would add to this count while nothing changes, so it must
    // stand still for ten frames.
    const int32_t raises = Window().OverlayRaises;
    co_await Frames(10);
    Check(Window().OverlayRaises == raises,
          Format("üstte tutma yalnız sıra bozulunca: 10 karede {0} değişiklik", Window().OverlayRaises - raises));

    // Opens the fund menu and from it the money log, then closes and reopens the window beneath
    // the log. The Escapes after that must take away one layer at a time: log, menu, window.
    co_await Press("Fon");
    co_await Press("Menu_BagisKaydi");
    co_await Open(false);
    co_await Open();
    Check(Window().MoneyLogShown() && Window().OverlaysOnTop(), "fon kaydı açıkken pencere kapat / aç → kayıt üstte");
    co_await Escape();
    co_await Frames(2);
    Check(!Window().MoneyLogShown() && Window().Shown(), "ESC 1 → fon kaydı kapandı, pencere açık");
    co_await Press("Fon");
    co_await Escape();
    co_await Frames(2);
    Check(!Window().AppointMenuShown() && Window().Shown(), "ESC 2 → menü kapandı, pencere açık");
    co_await Escape();
    co_await Seconds(WindowSettles);
    Check(!Window().Shown(), "ESC 3 → pencere kapandı");
}

Routine ZelkW5GuildTest::ScrollMembers()
{
    constexpr uint32_t first = 910000;
    std::vector<CorpsMemberInfo> members{
        {.RoleId = Me, .CorpsId = DemoGuild::Id, .HallType = 0, .Rank = 0, .Level = 42, .Online = true, .Name = "Gökçe"}};
    // With the player these make 40 members. The values vary by index to give mixed rows: i = 5
    // gives role 910005, profession 2, level 25 and online, while 0, 3, 6 and so on are offline.
    for (uint32_t i = 0; i < 39; i++)
        members.push_back({.RoleId = first + i,
                           .CorpsId = DemoGuild::Id,
                           .HallType = CorpsHallType::Common,
                           .Rank = DemoGuild::Common,
                           .Profession = uint8_t(i % 4 + 1),
                           .Level = uint8_t(20 + i),
                           .Online = i % 3 != 0,
                           .Name = Format("Uye{0:00}", i)});
    Hear(CorpsMessages::Members(1, members));
    co_await Open();
    const auto list = Eyes::Find("LoncaPenceresi/Liste");
    const auto scroll = list ? list->MyNode().FindBelow<Engine::Ui::ScrollView>() : nullptr;
    // If all rows fit, no wheel or drag could move the list, and the checks below would blame the
    // input instead.
    if (!scroll || scroll->Content()->Height() <= scroll->Viewport()->Height())
        co_return Fail("40 üye: liste kaydırılamıyor");
    Step(Format("40 üye: liste kaydırılabilir ({0:0} > {1:0})", scroll->Content()->Height(), scroll->Viewport()->Height()));
    // The position is 1 at the top and falls as the list moves down; 0.99 keeps rounding from
    // counting as movement.
    const auto IsMoved = [&] { return scroll->Position().Y < 0.99f; };
    scroll->SetVerticalPosition(1);
    co_await Hands::Wheel(list, -3);
    co_await Frames(2);
    Check(IsMoved(), Format("satırın üstünde fare tekerleği listeyi kaydırdı (1 → {0:0.00})", scroll->Position().Y));
    // Back to the top, or the wheel's movement would let the drag pass without having done
    // anything.
    scroll->SetVerticalPosition(1);
    // Clears the selection, so that a drag wrongly taken as a click on a row shows up as a
    // selected member.
    co_await Select(0);
    const Vec2 middle = Eyes::MiddleOf(*list);
    co_await Hands::Drag(middle, middle + Vec2{0, 150});
    co_await Seconds(1);
    Check(IsMoved() && Window().Selected == 0,
          Format("satırın üstünden sürükleme listeyi kaydırdı (1 → {0:0.00})", scroll->Position().Y));
    co_await Shot("_demo_b13_40_uye");

    co_await Hands::Click(middle);
    co_await Frames(2);
    // The selected member's name must stand within 30 of the click's height. This catches a
    // scrolled row that selects a member drawn elsewhere. With no selection, shown stays null and
    // the check fails without a dereference.
    const auto* const selected = Window().SelectedMember();
    const auto shown = selected ? Eyes::FindText(selected->Name) : nullptr;
    Check(shown && std::abs(Eyes::MiddleOf(*shown).Y - middle.Y) < 30, "kaydırılmış listede tıklanan satır seçilir");
}

Routine ZelkW5GuildTest::LeaveGuild()
{
    // No rank and no members: the player is now outside any guild, so steps that need one must
    // come before this routine.
    DemoGuild::Tell(Guild().Link, {}, {});
    co_await Seconds(WindowSettles);
    const auto& all = Window().Scaled->MyNode();
    Check(!Guild().InGuild() && !Window().Shown() && !all.FindDeep("Kur") && !all.FindDeep("LoncaYok"),
          "loncasız: pencere kapandı, «Veldran kur» bölümü yok");
    _since = std::make_unique<Records>(*this);
    client->ui->Guild->Toggle();
    co_await Frames(2);
    // May be null, and the message below is built even when the check fails, hence the second test
    // of told there.
    const auto* const told = _since->ToldKey("9645:");
    Check(!Window().Shown() && told && UI::ZelkMsgBallUi::ModalOpen(),
          "loncasız aç → modal 9645 '" + (told ? told->Text : "") + "'");
    co_await Shot("_demo_loncasiz_9645");
    UI::ZelkMsgBallUi::HideBox();
}

}
