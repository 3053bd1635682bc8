/*
 * Works the W5 friends window with real clicks and checks what it then shows: captions, row order,
 * colours, the auto-reply list, groups and tabs. The whole list is compared as one string,
 * ListView against the expected headers and names joined by "|", so a missing, extra or misplaced
 * row fails. The routines build on each other's state: CheckGroups expects that only the friends
 * group is open, and CheckTabs ends with friends, contacts and party open, which the menu checks
 * start from.
 */
#include "SelfTests/Social/ZelkW5ArkadasTest.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;

// Takes the colour of the first label below the row. A row without a label gives zeros in all four
// components instead of a crash.
static Engine::Color ColorOf(const Engine::Ui::Box& row)
{
    const auto name = row.MyNode().FindBelow<Engine::Ui::Label>();
    return name ? name->Color() : Engine::Color{0, 0, 0, 0};
}

Routine ZelkW5ArkadasTest::CheckOpening()
{
    constexpr uint32_t friendsTab = 3501, enemiesTab = 92131, searchButton = 7255;
    const auto& window = Window();
    Window().Redraw();
    co_await NextFrame();
    // The old panel still counts as open while its window is hidden, so both are checked. A window
    // that was never made counts as hidden.
    const auto& legacy = *client->ui->Friends;
    Check(window.Open() && legacy.Open() && !(legacy.Win && legacy.Win->MyNode().Active()),
          "Toggle (F / BN_FUNC_9) → W5 pencere açık, eski panel gizli");
    Check(window.TitleText() == UI::ZelkW5Ui::Up(UI::ZelkUiText::T("W5.WIN.ARKADAS")),
          "başlık 58554 «" + window.TitleText() + "»");
    // The middle may be less than 2 pixels off: on a screen 1080 high it has to lie between 538
    // and 542.
    Check(Judges::IsOnScreen(window.WindowRect())
              && std::abs(Judges::ScreenRect(window.WindowRect()).Center().Y - float(height) / 2) < 2,
          "pencere ekranın içinde, dikey ortada");
    Check(window.WindowRect()->Size() == Vec2{480, 730}, "pencere 480×730");
    Check(window.TabCaption(0) == Tx(friendsTab) && window.TabCaption(1) == Tx(enemiesTab) && window.TabSelected(0)
              && !window.TabSelected(1),
          "sekme yazıları W5 metin «Arkadaş» 3501 / «Düşman» 92131, Arkadaş "
          "seçili ("
              + window.TabCaption(0) + ", " + window.TabCaption(1) + ")");

    const auto search = window.ButtonNamed("Ara");
    // A missing button or label ends up as a failed check with an empty text, not as a null
    // access.
    const auto caption = search ? search->MyNode().FindBelow<Engine::Ui::Label>() : nullptr;
    Check(caption && caption->ShownText() == Tx(searchButton),
          "«Ara» düğmesi W5 metin 7255 (" + (caption ? caption->ShownText() : "") + ")");

    // 103, 105 and 101 are online, 102 and 104 are not. Those online come first, and each half is
    // sorted by name, which is why the ids are out of order.
    const std::string expected =
        Base::Join({Header(Grp::Friends, true), Name(103), Name(105), Name(101), Name(102), Name(104),
                    Header(Grp::Contacts, false), Header(Grp::Party, false), Header(Grp::NearParties, false)},
                   "|");
    Check(window.ListView() == expected, "açılış: yalnız Arkadaşlarım açık, sayaçsız başlıklar, çevrimiçi önce "
                                         "sonra ada göre — "
                                             + window.ListView());
    // Only the friends group is open, so every row that isn't a header is a friend. Deleted and
    // Blocked are the two who are offline and therefore grey.
    bool areColoured = true;
    for (const auto& line : window.Lines)
        if (!line.header)
            areColoured &= ColorOf(*line.rect)
                           == (line.gid == Deleted || line.gid == Blocked ? Engine::Color::Of(117, 118, 118) : Engine::Color());
    Check(areColoured, "satır renkleri: çevrimiçi beyaz, çevrimdışı (117,118,118)");
    const auto isBareName = [](const auto& line) {
        // The word template is needed because the type of line is unknown until the lambda is
        // used. A row passes with exactly one label that shows just the name, so an added level or
        // class label fails.
        const auto texts = line.rect->MyNode().template All<Engine::Ui::Label>();
        return line.header || (texts.size() == 1 && texts[0]->ShownText() == line.text);
    };
    Check(std::ranges::all_of(window.Lines, isBareName), "satır yalnız ad (Sv / sınıf / nokta yok, AR.11)");
    // Any digit in a header counts as a counter, so a header ending in "(5)" would fail.
    const auto counts = [](const auto& line) {
        return line.header && line.text.find_first_of("0123456789") != std::string::npos;
    };
    Check(std::ranges::none_of(window.Lines, counts), "grup başlıklarında sayaç yok (KARAR 8)");
    co_await Shot("acilis");
    co_await CheckPanel(window.WindowRect(), "açılış");
}

/// The choice outlasts the window, but not the program.
Routine ZelkW5ArkadasTest::CheckReply()
{
    // The choice is the second in the list. It has to agree with the row name Satir1 that is
    // clicked below.
    constexpr int32_t chosen = 1, scrollFrames = 12;
    auto& window = Window();
    const auto chat = UI::ZelkW5PrivateChat::Instance;
    const std::vector<uint32_t> ids = UI::ZelkW5FriendUi::ReplyIds();
    Check(ids == std::vector<uint32_t>{70090, 70091, 70092, 70095, 70096},
          "yanıt listesi cfg AutoReplyIDArray'den (−1'ler atlandı): " + List(ids, ","));
    Check(!window.AutoReplyOn() && window.AutoReplySel() == -1 && window.ReplyInfoText().empty() && !window.ReplyListShown(),
          "açılışta Oto-Cevap kapalı, yanıt seçili değil, liste kapalı");
    co_await Hands::Click("W5Arkadas_Pencere/BN_POP");
    co_await NextFrame();
    // Throws if the list has fewer than two ids, which also makes the index in the next check
    // valid once the sizes are equal.
    const std::string text = Tx(ids.at(chosen));
    Check(window.ReplyListShown() && window.ReplyChoices().size() == ids.size() && window.ReplyChoices()[chosen] == text,
          "BN_POP → liste: " + Base::Join(window.ReplyChoices(), " / "));
    co_await Shot("otocevap_liste");
    co_await Hands::Click("LIST_AUTO_REPLY/Satir1");
    co_await NextFrame();
    Check(!window.ReplyListShown() && window.ReplyInfoText() == text && chat && chat->AutoReplySel == chosen,
          "satır seçildi → etiket «" + window.ReplyInfoText() + "», liste kapandı, 1:1 sohbete AutoReplySel 1");
    // Taken before the box is ticked. The label scrolls slowly, so some frames pass before the new
    // position is compared with this one.
    const float before = window.ReplyScroll();
    co_await Hands::Click("W5Arkadas_Pencere/CHECKBOX");
    co_await Frames(scrollFrames);
    Check(window.AutoReplyOn() && chat && chat->AutoReply && window.ReplyScroll() != before,
          Format("kutu işaretli → AutoReply açık, etiket kayıyor (kayma {0})", window.ReplyScroll()));
    co_await Shot("otocevap_acik");
    // Closing and opening again shows that the choice and the tick belong to the session and not
    // to the window, while the drop-down list must not come back.
    co_await OpenFriends(false);
    co_await OpenFriends(true);
    Check(window.AutoReplyOn() && window.AutoReplySel() == chosen && !window.ReplyListShown(),
          "pencere kapanıp açılınca Oto-Cevap durumu korunuyor (oturumluk, "
          "kaydedilmiyor), liste kapalı");
    // Because the state outlasts the window, the tick is taken away here, or auto-reply would stay
    // on for the checks that follow.
    co_await Hands::Click("W5Arkadas_Pencere/CHECKBOX");
    co_await NextFrame();
    Check(!window.AutoReplyOn() && chat && !chat->AutoReply, "kutu kaldırıldı → AutoReply kapalı");
}

Routine ZelkW5ArkadasTest::CheckGroups()
{
    auto& window = Window();
    // Friends is left out because it is already open, and a click on its header would close it.
    for (const Grp group : {Grp::Contacts, Grp::Party, Grp::NearParties})
        co_await Hands::Click(HeaderOf(group));
    co_await NextFrame();
    const std::string own = Name(_modules->Team->SelfGid());
    // A's own row leads the party, and the group of nearby parties has no members, so it shows
    // only its header.
    const std::string expected = Base::Join({Header(Grp::Friends, true), Name(103), Name(105), Name(101), Name(102), Name(104),
                                             Header(Grp::Contacts, true), Name(202), Name(201), Header(Grp::Party, true), own,
                                             Name(Comrade), Header(Grp::NearParties, true)},
                                            "|");
    Check(window.ListView() == expected, "Bağlantılarım / Partim / Etraftaki Partiler açıldı (boş grup: yalnız "
                                         "başlık) — "
                                             + window.ListView());
    // Party members keep the default colour whether they are online or not, unlike friends.
    const auto isGrey = [](const auto& line) {
        return line.g == Grp::Party && !line.header && ColorOf(*line.rect) != Engine::Color();
    };
    Check(std::ranges::none_of(window.Lines, isGrey), "Partim satırları hep beyaz");
    // Gives an empty text when the header isn't there. The checks below also ask for a text that
    // isn't empty, so two missing headers can't pass as equal.
    const auto arrowOf = [&](Grp group) {
        const auto line = std::ranges::find_if(window.Lines, [=](const auto& each) { return each.header && each.g == group; });
        return line == window.Lines.end() ? "" : line->arrow->ShownText();
    };
    const std::string opened = arrowOf(Grp::Friends);
    Check(!opened.empty() && arrowOf(Grp::NearParties) == opened, "açık grup oku «" + opened + "»");
    co_await Shot("gruplar");
    co_await CheckPanel(window.WindowRect(), "gruplar");
    co_await Hands::Click(HeaderOf(Grp::Friends));
    co_await NextFrame();
    // Only the start of the list is compared: with friends closed, the contacts header has to
    // follow at once.
    Check(window.ListView().starts_with(Header(Grp::Friends, false) + "|" + Header(Grp::Contacts, true)),
          "Arkadaşlarım tıkı → kapandı");
    // "opened" still holds the arrow from before the click, so the arrow must have changed and not
    // just be present.
    Check(!arrowOf(Grp::Friends).empty() && arrowOf(Grp::Friends) != opened, "kapalı grup oku «" + arrowOf(Grp::Friends) + "»");
}

Routine ZelkW5ArkadasTest::CheckTabs()
{
    auto& window = Window();
    // A change of tab closes the groups, so the headers have to be clicked open again before their
    // rows can be seen.
    co_await Hands::Click("W5Arkadas_Pencere/Sekme1");
    co_await NextFrame();
    Check(window.Tab() == 1 && window.TabSelected(1)
              && window.ListView() == Header(Grp::Black, false) + "|" + Header(Grp::Enemy, false),
          "Düşman sekmesi: Karaliste / Düşman başlıkları, hepsi kapalı — " + window.ListView());
    co_await Hands::Click(HeaderOf(Grp::Black));
    co_await Hands::Click(HeaderOf(Grp::Enemy));
    co_await NextFrame();
    Check(window.ListView()
              == Base::Join({Header(Grp::Black, true), Name(Black), Header(Grp::Enemy, true), Name(402), Name(401)}, "|"),
          "Karaliste + Düşman açık — " + window.ListView());
    co_await Shot("dusman");
    co_await CheckPanel(window.WindowRect(), "düşman sekmesi");
    co_await Hands::Click("W5Arkadas_Pencere/Sekme0");
    co_await NextFrame();
    // Contacts and party were open before the tab was left, so finding them closed shows that the
    // change of tab reset them.
    Check(window.ListView()
              == Base::Join({Header(Grp::Friends, false), Header(Grp::Contacts, false), Header(Grp::Party, false),
                             Header(Grp::NearParties, false)},
                            "|"),
          "Arkadaş sekmesine dönüş → bütün gruplar kapalı (AR.31)");
    // Opening the window anew differs from coming back to the tab: friends is open again and the
    // other groups are closed.
    co_await OpenFriends(false);
    Check(!window.Open() && !client->ui->Friends->Open(), "X yolu → kapandı");
    co_await OpenFriends(true);
    Check(window.Open() && window.Tab() == 0 && window.Expanded(Grp::Friends) && !window.Expanded(Grp::Contacts),
          "yeniden açılış: Arkadaş sekmesi, yalnız Arkadaşlarım açık");
    // Leaves contacts and party open next to friends, because CheckMenus looks for rows in all
    // three.
    co_await Hands::Click(HeaderOf(Grp::Contacts));
    co_await Hands::Click(HeaderOf(Grp::Party));
    window.Redraw();
    co_await NextFrame();
}

}    // namespace Zelk::SelfTests
