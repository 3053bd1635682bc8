/*
 * Checks what a player can do to the people in the friends window: row menus, confirmations,
 * requests, private chat and double clicks, and at the end a friend who goes offline. Mark is
 * called before an action, and afterwards ModuleCalls is compared with _calls and the notes are
 * counted, which shows whether something was sent and how often. CheckMenus needs the three groups
 * of the first tab open and leaves the second tab open, where CheckQuestions begins. Later steps
 * count on earlier ones having closed their chats and undone their changes.
 */
#include "SelfTests/Social/ZelkW5ArkadasTest.h"
#include "Engine/Ui/Box.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Protocol::Game::ChatChannel;
namespace FriendListType = Protocol::Game::FriendListType;
namespace EscOrder = UI::ZelkW5EscOrder;
namespace FriendMessages = Protocol::Game::FriendMessages;

namespace {
// Text ids of the menu items. The enum is unscoped and based on uint32_t, so its values fit the
// list that CheckMenu takes without a cast.
enum : uint32_t {
    PmText = 4937,
    InviteText = 10919,
    RequestText = 7131,
    DeleteText = 3797,
    BlockText = 10569,
    PromoteText = 10567,
    KickText = 7135,
    UnblockText = 10565,
    DropEnemyText = 1192,
    FindEnemyText = 92130,
};
}

// Opens the menu through the window and not by mouse, then compares all items in their order, so
// an extra item fails too. The menu stays open, so the caller can take its picture.
void ZelkW5ArkadasTest::CheckMenu(Grp group, uint32_t gid, std::initializer_list<uint32_t> textIds, const std::string& what)
{
    std::vector<std::string> expected;
    for (const uint32_t id : textIds)
        expected.push_back(Tx(id));
    const bool isOpen = Window().OpenMenu(group, gid);
    Check(isOpen && Window().MenuItems() == expected, what + " — " + Base::Join(Window().MenuItems(), "|"));
    // The group has to match as well as the id, since one player can stand in several groups.
    const auto line = std::ranges::find_if(Window().Lines, [=](const auto& each) { return each.g == group && each.gid == gid; });
    const Engine::Rect menu = Judges::ScreenRect(Window().MenuRect()),
                       row = line == Window().Lines.end() ? Engine::Rect() : Judges::ScreenRect(line->rect);
    // The top left corner of the menu has to lie inside the row it belongs to. If the row isn't
    // found, an empty rectangle stands in for it.
    Check(row.Contains({menu.X, menu.Top()}), what + ": menü satırının yanında (" + Judges::Text(menu) + ")");
}

Routine ZelkW5ArkadasTest::CheckMenus()
{
    auto& window = Window();
    CheckMenu(Grp::Friends, Deleted, {PmText, InviteText, DeleteText, BlockText},
              "Arkadaşlarım menüsü: PM / Parti daveti / Arkadaş Sil / Kara "
              "listeye ekle");
    co_await Shot("menu_arkadas");
    co_await CheckPanel(window.MenuRect(), "Arkadaşlarım menüsü");
    co_await Hands::Press(Engine::Key::Escape);
    // Rows are named after the player's id, here Satir_102. The cast gives Format a plain number
    // instead of an enum.
    const Vec2 at = Eyes::MiddleOf(*Eyes::Find(Format("Satir_{0}", uint32_t(Deleted))));
    co_await Hands::Click(at, Hands::RightButton);
    co_await NextFrame();
    const Engine::Rect menu = Judges::ScreenRect(window.MenuRect());
    // After a real right click the menu belongs at the pointer, less than 2 pixels away, which is
    // stricter than the test in CheckMenu.
    Check(window.MenuShown() && (Vec2{menu.X, menu.Top()} - at).Length() < 2,
          "sağ tık → menü imlecin yanında " + Judges::Text(menu));
    // While a menu is open the whole screen counts as user interface, so a click beside the menu
    // can't make the player walk.
    Check(client->ui->IsOverUi({8, 8}), "menü açıkken ekran köşesi (8,8) dünyaya tıklamıyor");
    CheckMenu(Grp::Contacts, Contact, {PmText, RequestText, InviteText, BlockText},
              "Bağlantılarım menüsü: PM / Arkadaşlık İsteği / Parti daveti / "
              "Kara listeye ekle");
    CheckMenu(Grp::Party, Comrade, {RequestText, PromoteText, KickText},
              "Partim (ben lider): Arkadaşlık İsteği / Terfi et / Partiden At");
    co_await Shot("menu_parti");
    co_await CheckPanel(window.MenuRect(), "Partim menüsü");
    // A's own row has no menu. The call must refuse, and the menu of the step before must not be
    // left standing either.
    const bool opens = window.OpenMenu(Grp::Party, _modules->Team->SelfGid());
    Check(!opens && !window.MenuShown(), "kendi Partim satırımda menü açılmaz (AR.13)");

    co_await Hands::Click("W5Arkadas_Pencere/Sekme1");
    co_await Hands::Click(HeaderOf(Grp::Black));
    co_await Hands::Click(HeaderOf(Grp::Enemy));
    co_await NextFrame();
    CheckMenu(Grp::Black, Black, {UnblockText}, "Karaliste menüsü: Bloğu kaldır");
    CheckMenu(Grp::Enemy, Enemy, {DropEnemyText, FindEnemyText}, "Düşman menüsü: Düşmanları Sil / Konumu kontrol et");
    // Escape has to be taken by the topmost thing only: the menu goes and the window stays.
    const bool isTaken = EscOrder::PressForTest();
    Check(isTaken && !window.MenuShown() && window.Open(), "ESC → yalnız menü kapandı");
}

/// What can't be undone is asked first, and then sent once.
Routine ZelkW5ArkadasTest::Confirm(Grp group, uint32_t gid, int32_t item, uint32_t textId, std::string note, std::string what)
{
    // Goes through the question twice, first cancelling and then agreeing. "item" counts the
    // menu's entries from 0, so 2 in the friends menu is the entry for deleting.
    auto& window = Window();
    // Marked once for both rounds. Cancelling must leave the count as it is, and agreeing must
    // raise it by exactly one, so a late send from the first round would show up as well.
    Mark();
    window.OpenMenu(group, gid);
    co_await Hands::Click(Format("QQ_MENU/Oge{0}", item));
    co_await NextFrame();
    // The menu has to be gone and the question has to be the topmost modal, or Escape and clicks
    // would go to the wrong one.
    Check(window.ConfirmTextId() == textId && window.ConfirmText() == Tx(textId) && !window.MenuShown()
              && EscOrder::TopModalOpen(),
          Format("{0} → onay {1} «{2}»", what, textId, window.ConfirmText()));
    co_await Shot(Format("onay_{0}", textId));
    co_await CheckPanel(window.ConfirmRect(), Format("onay {0}", textId));
    co_await Hands::Click("OnayKutusu/Iptal");
    co_await NextFrame();
    Check(!window.ConfirmShown() && window.ModuleCalls == _calls && Asked(note) == 0, what + ": İPTAL → gönderim yok");
    window.OpenMenu(group, gid);
    co_await Hands::Click(Format("QQ_MENU/Oge{0}", item));
    co_await NextFrame();
    co_await Hands::Click("OnayKutusu/Tamam");
    co_await NextFrame();
    Check(!window.ConfirmShown() && window.ModuleCalls == _calls + 1 && Asked(note) == 1,
          what + ": ONAYLA → modül bir kez (" + window.LastCall + ", «" + note + "»)");
}

Routine ZelkW5ArkadasTest::CheckQuestions()
{
    constexpr uint32_t unblock = 15291, dropEnemy = 92132, drop = 15290, block = 25396, promote = 92537;
    auto& window = Window();
    // These two need the second tab with both groups open, as CheckMenus leaves it, so they come
    // before the change of tab.
    co_await Confirm(Grp::Black, Black, 0, unblock, "arkadaş sil (tür 3) GID 301", "«Bloğu kaldır»");
    co_await Confirm(Grp::Enemy, Enemy, 0, dropEnemy, "arkadaş sil (tür 1) GID 402", "«Düşmanları Sil»");
    co_await Hands::Click("W5Arkadas_Pencere/Sekme0");
    // The change of tab has closed the groups. A click on a header toggles it, so one that is
    // already open must be left alone.
    for (const Grp group : {Grp::Friends, Grp::Contacts, Grp::Party})
        if (!window.Expanded(group))
            co_await Hands::Click(HeaderOf(group));
    co_await NextFrame();
    co_await Confirm(Grp::Friends, Deleted, 2, drop, "arkadaş sil (tür 0) GID 102", "«Arkadaş Sil»");

    // Tries Escape in place of the cancel button. Blocked is still in the list afterwards, so the
    // full question can be asked about him next.
    Mark();
    window.OpenMenu(Grp::Friends, Blocked);
    co_await Hands::Click("QQ_MENU/Oge3");
    co_await NextFrame();
    // This time the right corner is tested: the question covers the whole screen just as the menu
    // does.
    Check(client->ui->IsOverUi({float(width) - 8, 8}), "onay açıkken ekran köşesi dünyaya tıklamıyor (tam ekran tutucu)");
    const bool isTaken = EscOrder::PressForTest();
    Check(isTaken && !window.ConfirmShown() && window.Open() && window.ModuleCalls == _calls,
          "ESC → yalnız onay kapandı (pencere açık, gönderim yok)");
    co_await Confirm(Grp::Friends, Blocked, 3, block, "arkadaş ekle (tür 3) GID 104", "«Kara listeye ekle»");

    // Confirm can't be used here, since it expects the bare text, while this question has the
    // player's name put into it. It is only cancelled, so the party keeps its leader.
    Mark();
    window.OpenMenu(Grp::Party, Comrade);
    co_await Hands::Click("QQ_MENU/Oge1");
    co_await NextFrame();
    Check(window.ConfirmTextId() == promote
              && window.ConfirmText() == Game::ZelkTexts::Format(Game::ZelkTexts::Get(92537), {Name(Comrade)}).Shown(),
          "«Terfi et» → onay 92537 adla «" + window.ConfirmText() + "»");
    co_await Hands::Click("OnayKutusu/Iptal");
    co_await NextFrame();
    Check(window.ModuleCalls == _calls, "«Terfi et» İPTAL → gönderim yok");
}

Routine ZelkW5ArkadasTest::CheckRequestAndPm()
{
    auto& window = Window();
    const auto talks = UI::ZelkW5PrivateChat::Instance;
    Mark();
    window.OpenMenu(Grp::Contacts, Contact);
    // Entry 1 of the contacts menu is the friend request. It goes out without a question, so the
    // count rises right after this one click.
    co_await Hands::Click("QQ_MENU/Oge1");
    co_await NextFrame();
    Check(window.ModuleCalls == _calls + 1 && Asked("arkadaş ekle (tür 0) GID 202") == 1 && _since->ToldKey("24414:AR.56"),
          "Bağlantılarım «Arkadaşlık İsteği» → AddById, 4251 + modülün 24414 "
          "uyarısı");
    window.OpenMenu(Grp::Friends, Talked);
    co_await Hands::Click("QQ_MENU/Oge0");
    co_await NextFrame();
    Check(talks && talks->IsOpen(Talked), "«PM» → 1:1 özel sohbet penceresi (" + Name(Talked) + ")");
    // CheckDoubleClicks asks whether any chat is open at all, so none may be left over from here.
    talks->CloseAll();
    co_await NextFrame();
}

Routine ZelkW5ArkadasTest::CheckDoubleClicks()
{
    auto& window = Window();
    const auto talks = UI::ZelkW5PrivateChat::Instance;
    // Looks the row up anew at each use and returns a copy, so no reference is kept into a list
    // that may be rebuilt. The row has to be there, as the result isn't tested.
    const auto row = [&] {
        return *std::ranges::find_if(window.Lines, [](const auto& line) { return line.gid == Clicked && !line.header; });
    };
    // The count must not change: selecting a row marks the existing one and builds no new ones.
    const int32_t rebuilds = window.Rebuilds;
    co_await Hands::DoubleClick(row().rect);
    co_await Frames(2);
    Check(talks->IsOpen(Clicked) && window.Rebuilds == rebuilds && window.Selected == std::pair(Grp::Friends, uint32_t(Clicked))
              && row().selected,
          Format("gerçek çift tık → 1:1 pencere ({0}); seçim listeyi yeniden "
                 "kurmadı ({1})",
                 Name(Clicked), window.Rebuilds - rebuilds));
    const auto marks = [&](const char* name) { return row().rect->MyNode().FindDeep(name)->Active(); };
    Check(row().selected && marks("W5Secili") && marks("W5Vurgu"), "seçili satır: işaret + çizgi (AR.11)");
    talks->CloseAll();

    // Puts a friend on the black list directly in the module, without the server, so he stands in
    // both lists until the entry is taken out below.
    auto& blackList = _modules->Friends->Lists[FriendListType::Black];
    blackList.push_back({.GlobalId = Clicked, .Name = Name(Clicked)});
    UI::ZelkChatBox& chat = *client->ui->Chat;
    // Starts from the world channel, so that a switch to the private one would be noticed.
    chat.SetChannel(ChatChannel::World);
    Mark();
    // Calls the window directly, unlike the real double click above. A blocked player gives a
    // notice and no chat.
    window.DoubleClick(Grp::Friends, Clicked);
    co_await NextFrame();
    Check(_since->ToldKey("25397:AR.14") && chat.Channel != ChatChannel::Private && !talks->AnyOpen(),
          "kara listedeki oyuncuya çift tık → 25397, özel kanala geçmedi");
    // The same wish through the menu also opens no chat.
    window.OpenMenu(Grp::Friends, Clicked);
    co_await Hands::Click("QQ_MENU/Oge0");
    co_await NextFrame();
    Check(chat.Channel != ChatChannel::Private && !talks->AnyOpen(), "kara listedeki oyuncuya «PM» → sessiz");
    // Takes the made-up entry out again, because GoOffline needs this player as an ordinary
    // friend.
    std::erase_if(blackList, [](const FriendInfo& each) { return each.GlobalId == Clicked; });

    Mark();
    // Both calls share one mark and one check, so neither A's own row nor a blocked one may send
    // or open anything.
    window.DoubleClick(Grp::Party, _modules->Team->SelfGid());
    window.DoubleClick(Grp::Black, Black);
    co_await NextFrame();
    Check(window.ModuleCalls == _calls && !talks->AnyOpen(),
          "kendi Partim satırımda ve Karaliste satırında çift tık sessiz (AR.14, "
          "1:1 pencere yok)");
}

Routine ZelkW5ArkadasTest::GoOffline()
{
    auto& window = Window();
    Mark();
    // Feeds in the message that the server would send, so the module handles it as real news while
    // the friend himself does nothing.
    Hear(FriendMessages::Online(false, Clicked, Name(Clicked)));
    window.Redraw();
    co_await NextFrame();
    std::vector<std::string> names;
    bool isGrey = false;
    // Collects only the friends, in the order shown. The colour comes from the line's own field
    // here, not from the drawn label as in CheckOpening.
    for (const auto& line : window.Lines)
        if (line.g == Grp::Friends && !line.header) {
            names.push_back(line.text);
            isGrey |= line.gid == Clicked && line.color == Engine::Color::Of(117, 118, 118);
        }
    // 103 was first among those online. Now 105 and 101 lead, and he stands by name between 102
    // and 104, so the order changes from 103, 105, 101, 102, 104 to 105, 101, 102, 103, 104.
    Check(names == std::vector{Name(105), Name(101), Name(102), Name(103), Name(104)} && isGrey && _since->ToldKey("15387:AR.65"),
          Name(Clicked) + " çevrimdışı (13362) → çevrimdışılara geçti, gri, sohbete 15387 — " + Base::Join(names, ","));
    co_await Shot("cevrimdisi");
}

}    // namespace Zelk::SelfTests
