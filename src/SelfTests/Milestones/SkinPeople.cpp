/*
 * Plays four pages: the friend window with its panels, a private chat with the player menu, the
 * achievements, and the inspection of another player. Each page brings its own data where it needs
 * some, opens its window, lets it settle, judges it with the helpers of SkinPage, takes shots and
 * checks that it closes. Within a page the steps build on each other: what one step opens is put
 * away before the next shot, and the sub-routines rely on the window that Play has opened.
 */
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Protocol/Game/Social/FriendMessages.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Milestones/SkinPage.h"
#include "SelfTests/Trade/ZelkW5InceleTest.h"
#include "UI/Character/ZelkW5AchievementUi.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Items/ZelkW5InspectWin.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/Social/ZelkW5FriendUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5FriendUi;
namespace FriendMessages = Protocol::Game::FriendMessages;

namespace {

// Play opens the window and leaves it open while Panels and Team run, since Team checks that its
// box stands above it.
class SkinFriends final : public SkinPage {
    Routine Play() override;
    void Meet() const;
    Routine Panels();
    Routine Team();

    // Empty until Appear fills it at the start of Play; Panels uses it without asking again.
    Ref<ZelkW5FriendUi> _ui;
};

// Menu runs while the chat is still open, so the menu is shown together with a window.
class SkinPrivateChat final : public SkinPage {
    Routine Play() override;
    Routine Menu();
};

class SkinAchievements final : public SkinPage {
    Routine Play() override;
};

class SkinInspect final : public SkinPage {
    Routine Play() override;
};

// Orders 203, 208, 209 and 210 within the range of the tour.
const TezgahStep::Entry<SkinFriends> friendsEntry(SkinPage::First + 3, "arkadas");
const TezgahStep::Entry<SkinPrivateChat> chatEntry(SkinPage::First + 8, "ozel");
const TezgahStep::Entry<SkinAchievements> achievementsEntry(SkinPage::First + 9, "basarim");
const TezgahStep::Entry<SkinInspect> inspectEntry(SkinPage::First + 10, "incele");

// ---- friends

void SkinFriends::Meet() const
{
    struct Person {
        uint8_t List;
        uint32_t Gid;
        const char* Name;
        bool IsOnline;
    };
    // Some ids are used again further on: Play selects 103, and Panels opens the row menus of 101
    // and 102. Those three have to stay in list 0, which holds the friends.
    constexpr Person people[] = {{0, 101, "Defne", true},   {0, 102, "Bora", false}, {0, 103, "Cansu", true},
                                 {0, 104, "Zeynep", false}, {0, 105, "Çınar", true}, {0, 106, "Uzunadlıarkadaşım", true},
                                 {2, 201, "Emre", false},   {2, 202, "Gizem", true}, {3, 301, "Kaan", false},
                                 {1, 401, "Umut", false}};
    // Gathers the people by list first, because one message carries the entries of one list. The
    // map also sends the lists in rising order, whatever the order of the table.
    std::map<uint8_t, std::vector<Protocol::Game::FriendInfo>> lists;
    for (const auto& [list, gid, name, isOnline] : people)
        lists[list].push_back({.GlobalId = gid, .Online = isOnline, .Profession = 1, .Level = 30, .Name = name});
    for (const auto& [list, entries] : lists)
        Inject(Net::RawGameEvent{.Msg = FriendMessages::List(list, entries)});
    // Makes the player the leader of a party of two, under the id that the team module itself
    // reports.
    const uint32_t self = modules->Team->SelfGid();
    modules->Team->TestSet(1, self, "",
                           {{.Gid = self, .Name = link->SelfName(), .Level = 49, .Slot = 0, .IsLeader = true},
                            {.Gid = 501, .Name = "Partili", .Level = 33, .Slot = 1}});
}

Routine SkinFriends::Play()
{
    co_await Appear(_ui, "arkadaş penceresi");
    CloseOthers();
    undo.SwitchOff(client->ui->Friends);
    Meet();
    // Opened through the old friend window. Toggle would shut a window that is already open, so it
    // is asked first.
    if (!_ui->Open())
        client->ui->Friends->Toggle();
    co_await Settle();
    // Changes the groups and the selection, then redraws and waits two frames, so that the checks
    // and the shot see the new list.
    _ui->ClickGroup(ZelkW5FriendUi::Grp::Party);
    _ui->Select(ZelkW5FriendUi::Grp::Friends, 103);
    _ui->Redraw();
    co_await Frames(2);
    Check(_ui->Open() && _ui->TabSelected(0), "a1 açık, Arkadaş sekmesi: " + _ui->ListView());
    // 480 wide and 730 high: a narrow window with the height of a medium one. It has to be
    // centred, as IsCentred is left at its default.
    CheckLook("arkadaş", {.Window = _ui->WindowRect(), .IsDressed = UI::IsDressed(*_ui), .Size = {Narrow, Medium.Y}});
    CheckReading("a1", _ui->WindowRect());
    // Points at the first line that isn't a group heading, so that the shot shows a person's row
    // under the pointer. At least one such line has to be listed, because the result is used
    // directly.
    co_await Hands::Point(std::ranges::find(_ui->Lines, false, &ZelkW5FriendUi::Line::header)->rect);
    co_await Shot("a1_arkadas");
    co_await Panels();
    co_await Team();
    _ui->Close();
    co_await Settle();
    Check(!_ui->Open(), "arkadaş: kapandı");
}

Routine SkinFriends::Panels()
{
    constexpr auto friends = ZelkW5FriendUi::Grp::Friends;
    // The place of the entry in the row menu, counted from 0, and the id of the question that it
    // should bring up. Reordering the menu breaks this step.
    constexpr int32_t remove = 2;
    constexpr uint32_t askRemove = 15290;
    _ui->ToggleLookup();
    // The lookup panel and the row menu are open at the same time, so that one shot covers both.
    const bool hasMenu = _ui->OpenMenu(friends, 101);
    co_await Frames(4);
    Check(_ui->LookupShown() && Judges::IsOnScreen(_ui->LookupRect()), "a2 arama paneli açık, ekranda");
    Check(hasMenu && !_ui->MenuItems().empty(), "a2 satır menüsü: " + Base::Join(_ui->MenuItems(), " / "));
    CheckReading("a2 arama", _ui->LookupRect());
    CheckReading("a2 menü", _ui->MenuRect());
    co_await Shot("a2_arkadas");
    // Both are put away before the next menu opens, or they would still be in the a3 shot.
    _ui->PressEscMenu();
    _ui->HideLookup();

    _ui->OpenMenu(friends, 102);
    _ui->ClickMenuItem(remove);
    co_await Frames(4);
    Check(_ui->ConfirmTextId() == askRemove, "a3 onay kutusu 15290 «" + _ui->ConfirmText() + "»");
    CheckReading("a3", _ui->ConfirmRect());
    co_await Shot("a3_arkadas");
    // The question is declined, so the friend isn't removed.
    _ui->ConfirmCancel();
}

/// The box in which a leader shares out what the team finds stands over the friends.
Routine SkinFriends::Team()
{
    const Ref<UI::ZelkW5TeamUi> team = UI::ZelkW5TeamUi::Instance;
    if (!team)
        co_return Fail("a4: ZelkW5TeamUi yok");
    team->OpenDistrib();
    co_await Settle();
    Check(team->DistribOpen() && team->Dressed, "a4 dağılım kutusu açık, kit giydirildi");
    Check(IsCentred(team->DistribRect()), "a4 dağılım kutusu ekran ortasında");
    // Asks what a pointer would hit in the middle of the box. The topmost node has to belong to
    // the box; if the friend window covered it, the hit would lie in another branch of the tree.
    const Engine::Vec2 middle = Judges::ScreenRect(team->DistribRect()).Center();
    const auto hit = Engine::Ui::EventSystem::Current()->TopHit(middle).Node;
    Check(hit && hit->IsBelow(team->DistribRect()->MyNode()), "a4 dağılım kutusu Arkadaş penceresinin üstünde");
    CheckReading("a4", team->DistribRect());
    co_await Shot("a4_arkadas");
    // Leaves the friend window alone on the screen again for Play, which closes it.
    team->CloseBoxes();
}

// ---- talks

Routine SkinPrivateChat::Play()
{
    // The key of this talk: its rectangle, dressing, records and state are all asked for by this
    // id.
    constexpr uint32_t partner = 777;
    const Ref<UI::ZelkW5PrivateChat> chat = UI::ZelkW5PrivateChat::Instance;
    if (!chat)
        co_return Fail("özel sohbet yok");
    CloseOthers();
    undo.Set(chat, &UI::ZelkW5PrivateChat::TestOwnProfession, 9);
    Check(chat->Open(partner, "Ayla Demir", 9, 34), "p1 özel sohbet açıldı");
    co_await Settle();
    CheckLook("p1 özel sohbet",
              {.Window = chat->WindowRect(partner), .IsDressed = chat->KitDressed(partner), .IsCentred = false});
    CheckReading("p1", chat->WindowRect(partner));
    co_await Shot("p1_ozel");
    chat->TestToggleRecord(partner);
    co_await Frames(10);
    Check(chat->RecordShown(partner), "p2 kayıtlar açık");
    co_await Shot("p2_ozel_kayit");
    // The second toggle hides the records again before the menu is shown.
    chat->TestToggleRecord(partner);
    co_await Menu();
    chat->CloseAll();
    co_await Frames(10);
    Check(!chat->IsOpen(partner), "özel sohbet: kapandı");
}

/// Six rows of the kit, above all windows.
Routine SkinPrivateChat::Menu()
{
    const Ref<UI::ZelkW5PlayerMenuUi> menu = UI::ZelkW5PlayerMenuUi::Instance;
    if (!menu)
        co_return Fail("p3: oyuncu menüsü yok");
    UI::ZelkW5PlayerMenuUi::Rows rows;
    for (const char* text : {"Sohbet", "Parti At", "Ticaret", "Arkadaş Ekle", "Takip Et", "Veldrana Al"})
        rows.emplace_back(text, nullptr);
    // Taken from the menu's own measures, so it follows when they change. With rows of 30 and a
    // padding of 8, six rows would make 6 * 30 + 2 * 8 = 196.
    const float wanted = float(rows.size()) * menu->KitRowH + 2 * menu->KitPad;
    // Placed as a share of the screen, so it doesn't depend on the resolution: at 1920×1080 this
    // is about 1382, 648.
    menu->ShowTexts(rows, {0.72f * float(width), 0.6f * float(height)}, "test");
    co_await Frames(4);
    const Ref<Box> rect = menu->MenuRect();
    Check(menu->MenuOpen() && rect && std::abs(rect->Height() - wanted) < 0.5f,
          "p3 oyuncu menüsü kit satırları (" + Base::Join(menu->MenuLabels, " / ") + ")");
    // The menu needs a canvas with a sorting order of its own above 0; without the override it
    // would be sorted along with its parent canvas.
    const Ref<Engine::Ui::Canvas> layer = rect->Canvas();
    Check(layer && layer->OverridesSorting() && layer->SortingOrder() > 0, "p3 menü pencerelerin üstünde (kendi katman tuvali)");
    // The row is found by its node name, which therefore has to stay as it is.
    co_await Hands::Point(*Box::Of(*rect->MyNode().FindChild("Satir1")));
    CheckReading("p3", rect);
    co_await Shot("p3_oyuncumenu");
    menu->CloseMenu();
}

// ---- achievements, and another player

Routine SkinAchievements::Play()
{
    Ref<UI::ZelkW5AchievementUi> ui;
    co_await Appear(ui, "başarım penceresi");
    CloseOthers();
    ui->OpenWindow();
    co_await Settle();
    CheckLook("h1 başarım", {.Window = ui->WindowRect(), .IsDressed = UI::IsDressed(*ui), .Size = Medium, .IsCentred = false});
    // Captions have to be real text, not pictures. The empty list is tested separately, since
    // none_of is true when there is nothing to look at.
    const std::vector<std::string> tabs = ui->TabCaptions();
    Check(!tabs.empty() && std::ranges::none_of(tabs, Base::IsBlank),
          "h1 sekme başlıkları yazı (resim yazı yok): " + Base::Join(tabs, " / "));
    // Page 0 gives the shot h1 and page 2 the shot h2; page 1 isn't shown.
    for (const int page : {0, 2}) {
        const std::string name = Format("h{0}", page == 0 ? 1 : 2);
        ui->ShowPage(page);
        co_await Seconds(0.5);
        CheckReading(name, ui->WindowRect());
        co_await Shot(name + "_basarim");
    }
    // Back to the first page, so that the window isn't left on page 2 when it closes.
    ui->ShowPage(0);
    ui->CloseWindow();
    co_await Settle();
    Check(!ui->Open(), "başarımlar: kapandı");
}

Routine SkinInspect::Play()
{
    UI::ZelkW5InspectWin* const ui = UI::ZelkW5InspectWin::Instance;
    if (!ui)
        co_return Fail("incele penceresi yok");
    CloseOthers();
    // Kept in a variable because the name and the power shown are compared with it below.
    const auto other = ZelkW5InceleTest::Info();
    ui->TestShow(other, ZelkW5InceleTest::Equip());
    co_await Settle();
    CheckLook("i1 incele", {.Window = ui->Win->Rect(), .IsDressed = ui->Dressed(), .Size = Medium});
    // An attribute that isn't shown becomes an empty text, which can't equal a number, so the
    // check below fails and the run goes on.
    const std::string power = ui->AttrShown("power").value_or("");
    Check(ui->NameShown() == other.Name && ui->CellCount() == 20 && power == std::to_string(other.FightAbility),
          Format("i1 ad «{0}», {1} yuva, Kar.Gücü {2}", ui->NameShown(), ui->CellCount(), power));
    // The opaque plate is looked for by name inside the frame; if either node is missing, the
    // check fails.
    const auto frame = ui->Win->MyNode().FindChild("Cerceve");
    Check(frame && frame->FindChild("W5KitOpak"), "i1 kit plaka opak (alt zemin)");
    CheckReading("i1", ui->Win->Rect());
    co_await Shot("i1_incele");
    ui->TestHide();
    co_await Settle();
    Check(!ui->Win->IsOpen(), "incele: kapandı");
}

}

}
