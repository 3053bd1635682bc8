/*
 * Plays the inspection of another player without a server: the events a server would send are
 * injected, and the window, its model and the recorded requests are checked after them. The order
 * of the stages matters. Ask opens the inspection that the later pages belong to, Equipment leaves
 * in _filled the cell that Details points at, and Closing starts from the open window. Info and
 * Equip give the same data on each call, so a stage can send it again or compare with it.
 */
#include "SelfTests/Trade/ZelkW5InceleTest.h"

#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Social/ZelkPlayerInfo.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkModule.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Items/ZelkW5InspectWin.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ZelkItemDb;
using Model = UI::ZelkW5InspectModel;

namespace {

// The two ids of the inspected player differ on purpose of the checks: requests 4395 must carry 5
// and notice 4754 must carry 105, so a mix-up shows in Ask.
constexpr uint32_t Other = 5, OtherGid = 105;
// The first three are pages of the state message, and LookPanel is the panel they are sent under;
// together they form the {126,0}, {126,1} and {126,5} of the check texts.
constexpr uint16_t BasicPage = 0, EquipPage = 1, FashionPage = 5, LookPanel = 126;
// EmptyPlace and Worn are both 3 but unrelated: one is a cell, the other a panel. "panel 3 x 3" in
// Details therefore means the empty cell of the worn equipment.
constexpr int32_t EmptyPlace = 3, Worn = 3, Pets = 29;    // a position, and the panels that are asked about
constexpr const char* OtherName = "Aylin";

// Nothing else here refers to this object; its construction is what enters the test under its
// switch. The own player has ids 1 and 77, distinct from the other player's 5 and 105.
const Scenario::Entry<ZelkW5InceleTest>
    self({.Switch = "-zelkW5InceleTest",
          .Tag = "[W5-INCELE-TEST]",
          .Report = "ui_incele.txt",
          .Kind = ScenarioKind::Offline,
          .World = {.Place = {454, 763}, .Crid = 1, .GlobalId = 77, .Detail = "çevrimdışı inceleme testi"},
          .Form = ReportForm::Lines,
          .Folder = "g_incele",
          .Table = "PlayerAttribDlg_inceleme_metinler.tsv",
          .CountsGlyphs = true});

std::string Tx(uint32_t id) { return Game::ZelkTexts::Format(Game::ZelkTexts::Get(id)).Shown(); }

/// The best that a player of that level can wear there.
uint32_t ItemFor(int32_t position)
{
    // The limit is exclusive: an item that needs level 40 can win, one that needs 41 cannot. On
    // equal levels the first one in the database's order stays. Items without an icon are passed
    // over because Equipment demands an icon in each filled cell.
    constexpr int32_t belowLevel = 41;
    const Items::ZelkItemDef* best = nullptr;
    for (const Items::ZelkItemDef* const item : ZelkItemDb::All())
        if (item->DressPos == position && item->NeedLevel < belowLevel && (!best || item->NeedLevel > best->NeedLevel)
            && ZelkItemDb::Icon(item->Id, true))
            best = item;
    return best ? uint32_t(best->Id) : Model::Nothing;
}

}

// The values differ from each other so that a swapped field shows up in Attributes, which expects
// strings made from these numbers.
OtherPlayerInfo ZelkW5InceleTest::Info()
{
    return {.Level = 38,
            .CridOrGid = OtherGid,
            .Work = 9,
            .Str = 160,
            .Con = 118,
            .Dex = 64,
            .Wisdom = 41,
            .PAtk = 412,
            .PAtkUp = 538,
            .PDef = 377,
            .MAtk = 96,
            .MAtkUp = 121,
            .MDef = 210,
            .Hit = 92,
            .Hide = 6,
            .HpMax = 3120,
            .MpMax = 1480,
            .ElemAttack = {5, 8, 11, 14, 17},
            .ElemResist = {12, 14, 16, 18, 20},
            .Luck = 12,
            .LuckDefeat = 8,
            .LuckDamage = 150,
            .LuckDamageDefeat = 30,
            .FightAbility = 2846,
            .Name = OtherName};
}

OtherPlayerEquip ZelkW5InceleTest::Equip()
{
    OtherPlayerEquip worn;
    worn.GlobalId = OtherGid;
    worn.PetNum = 1;
    // Positions 3 and 9 stay empty and so does anything above 13, which gives the window both
    // filled and empty cells to draw.
    constexpr int32_t last = 13, alsoEmpty = 9;
    for (size_t field = 0; field < worn.Slots.size(); field++)
        if (const int32_t position = OtherPlayerEquip::SlotOfField[field];
            position != EmptyPlace && position != alsoEmpty && position <= last)
            worn.Slots[field].Id = ItemFor(position);
    return worn;
}

// Dereferences the instance without a test, so it may be called only after Steps has seen the
// window built.
UI::ZelkW5InspectWin& ZelkW5InceleTest::Window() const { return *UI::ZelkW5InspectWin::Instance; }
// Wraps the body as a page of the look panel and feeds it in as a raw game event, so it takes the
// way of a received message. The body's type has to suit the page: Info for 0, Equip for 1,
// fashion for 5.
void ZelkW5InceleTest::Tell(uint16_t page, const auto& body) const
{
    Inject(Net::RawGameEvent{.Msg = PlayerInfoMessages::State(LookPanel, 0, page, body)});
}

static Social::ZelkPlayerInfo& Module() { return *Systems::ZelkSystems::Instance->PlayerInfo(); }

Routine ZelkW5InceleTest::Steps()
{
    const auto isBuilt = [] { return UI::ZelkW5InspectWin::Instance && Systems::ZelkSystems::Modules(); };
    // The wait can also end by its limit, which is why the condition is asked again below.
    co_await Await(isBuilt, 8);
    Check(isBuilt(), "W5 inceleme penceresi + R3 modülü (ZelkPlayerInfo) kuruldu");
    // Going on without the window or the modules would dereference null in the stages that follow.
    if (!isBuilt())
        co_return;
    const auto other = std::make_shared<Net::SoldierInitData>();
    other->IdCard = OtherGid;
    other->PlayerName = OtherName;
    other->Level = 38;
    other->Profession = Profession(9);
    // The player has to be known to the link before Ask, because the click there names the target
    // only by its CRID.
    Inject(Net::PlayerObjectEvent{.Crid = Other, .Init = other});
    Check(Systems::ZelkSystems::Modules()->Link.Players.Has(Other), "bağlantı oyunda, ikinci oyuncu görünür (CRID 5, GID 105)");
    co_await Ask();
    co_await Attributes();
    co_await Equipment();
    co_await Details();
    co_await Closing();
    ListTexts();
}

Routine ZelkW5InceleTest::Ask()
{
    // Taken before the first action, so that the counts below cover this stage alone.
    const Records since(*this);
    Window().BeginLook();
    Check(Window().Model.Looking() && since.ToldKey("26729"), "Alt+C: «bak» imleci + 26729 kayan («" + Tx(26729) + "»)");
    // A click on no player must leave the look mode running, since the next click relies on it
    // without a new BeginLook.
    const bool onNobody = Window().LookClickUnit(0);
    Check(!onNobody && Window().Model.Looking(), "oyuncu olmayan yere tık: açılmaz, imleç sürer");
    const bool onOther = Window().LookClickUnit(Other);
    Check(onOther && Module().InspectOpen && !Window().Model.Looking(), "oyuncuya tık: yönetici açıldı, imleç bitti");
    Check(since.Noted("4395 inceleme temel CRID 5") == 1 && since.Noted("4754 inceleme bildirimi → GID 105") == 1
              && since.Noted("4395 inceleme ekipman CRID 5") == 1,
          "gönderilen: 4395 {126,0} + 4754 + 4395 {126,1} bir kez");
    // A frame passes first, so that a window opened by the click itself would be noticed.
    co_await Frames(1);
    Check(!Window().Win->IsOpen(), "13313 {126,0} gelmeden pencere görünmez (RefreshBase gösterir)");
}

Routine ZelkW5InceleTest::Attributes()
{
    Tell(BasicPage, Info());
    co_await Seconds(0.6f);
    // The centre may be off by less than 2 on each axis. The size is turned into a float before
    // halving, so a width of 1365 gives 682.5 and not 682.
    const Engine::Vec2 middle = Judges::ScreenRect(Window().Win->Rect()).Center();
    Check(Window().Win->IsShown() && Window().Model.DialogShown() && std::abs(middle.X - float(width) / 2) < 2
              && std::abs(middle.Y - float(height) / 2) < 2,
          Format("13313 {{126,0}} → pencere ortada açıldı (merkez {0:0},{1:0})", middle.X, middle.Y));
    // Expected strings for the numbers in Info: PAtk 412 and PAtkUp 538 become "412 - 538", and
    // HpMax stands on both sides of the slash. Info sets nothing for antifrz, hence 0%. el3 counts
    // from zero, so it is the fourth attack value, 14.
    const std::pair<const char*, const char*> wanted[] = {{"power", "2846"},    {"hp", "3120 / 3120"}, {"patk", "412 - 538"},
                                                          {"matk", "96 - 121"}, {"antifrz", "0%"},     {"el3", "14"}};
    std::vector<std::string> faults;
    for (const auto& [key, value] : wanted)
        if (Window().AttrShown(key) != value)
            faults.push_back(Format("{0} «{1}»", key, Window().AttrShown(key).value_or("")));
    Check(faults.empty() && Window().ElemDefShown(3) == "18", "nitelik sütunu RefreshBase biçimleriyle" + Judges::Named(faults));
    // This can be checked only now, before Equipment sends the page that fills the name and the
    // cells.
    Check(Window().NameShown().empty() && Window().CellState(0) == "boş", "ekipman başlığı / hücreler ekipman gelmeden boş");
    co_await Shot("sonra_temel.png");
}

Routine ZelkW5InceleTest::Equipment()
{
    const OtherPlayerEquip worn = Equip();
    Tell(EquipPage, worn);
    co_await Frames(1);
    // The class must also be non-empty, or a missing game text would make both sides equal and
    // pass.
    Check(Window().NameShown() == OtherName && Window().LevelShown() == "38" && Window().ClassShown() == Tx(7843)
              && !Window().ClassShown().empty(),
          Format("13313 {{126,1}} → ad / sınıf «{0}» / seviye", Window().ClassShown()));
    const auto emblem = Eyes::Find("W5Incele/Sembol");
    const auto drawn = emblem ? emblem->MyNode().Find<Engine::Ui::Image>()->ShownSprite() : nullptr;
    Check(drawn && drawn->Name == "muhafiz", "sınıf amblemi «" + (drawn ? drawn->Name : "") + "»");
    const auto ids = Model::CellIds(worn);
    int32_t filled = 0, shown = 0;
    // Runs from the last cell down, so _filled ends as the lowest filled cell. Details needs it
    // for its requests and its tip.
    for (int32_t place = Model::Cells - 1; place >= 0; place--)
        if (Model::Filled(ids[size_t(place)])) {
            _filled = place;
            filled++;
            shown += Window().CellState(place) == "dolu" && Window().CellIcon(place) && !Window().SilhouetteShown(place);
        }
    // The lower bound keeps the check from passing with 0 of 0, and it ensures that _filled was
    // really set.
    Check(filled > 5 && shown == filled && Window().CellState(EmptyPlace) == "boş",
          Format("dolu hücreler simgeli ({0}/{1}), boş yuva boş", shown, filled));
    Check(Window().CellCount() == Model::Cells, "20 ekipman yuvası (NewPlayerEquipDlg yerleşimi)");
    Check(Window().SilhouetteShown(EmptyPlace) && !Window().SilhouetteShown(_filled), "boş yuvada siluet, dolu yuvada yok");
    bool pets = true;
    // With PetNum 1 only index 0 is open: it is empty, with its background and no lock. Indexes 1
    // and 2 must be locked, with the lock and without the background.
    for (size_t i = 0; i < Model::Pets; i++)
        pets &= Window().PetState(i) == (i == 0 ? "boş" : "kilitli") && Window().PetLockShown(i) == (i > 0)
                && Window().PetBackShown(i) == (i == 0);
    Check(pets, "hizmetkâr hücreleri: PetNum 1 → 2. ve 3. kilitli, kilit resmi (PET_CLOCK) görünür");
    Check(Base::Join(Window().PictureTexts, ",") == "LV,Lv UP" && !Window().LevelUp->button->Usable()
              && UI::ZelkW5Ui::Up(Window().LevelUp->label->ShownText()) == "LV UP",
          "resim yazıları kit fontla (LV, «Lv UP» pasif; U3 kit v2 düzeni)");
}

/// Each item is asked for once, when the pointer first comes to it.
Routine ZelkW5InceleTest::Details()
{
    const Records since(*this);
    // The filled cell is visited twice to show that the second visit sends no new request; the
    // empty one must send none at all.
    for (const int32_t place : {_filled, _filled, EmptyPlace}) {
        Window().MouseOn(Worn, place, Window().CellRect(place));
        Window().MouseOff(Worn, place);
    }
    // Index 2 is a locked cell, yet a request is expected for it, unlike for an empty equipment
    // cell.
    Window().MouseOn(Pets, 2, Window().PetRect(2));
    Window().MouseOff(Pets, 2);
    Check(since.Noted(Format("4375 inceleme eşyası panel 3 x {0}", _filled)) == 1 && since.Noted("panel 3 x 3") == 0
              && since.Noted("panel 29 x 2") == 1,
          "4375: dolu hücre bir kez, boş ekipman hücresi sormaz, kilitli hizmetkâr hücresi sorar");

    ItemWholeInfo item;
    // Equip is built anew, but it picks the same items as before, so this is the id already shown
    // in that cell.
    item.ExcelId = Model::CellIds(Equip())[size_t(_filled)];
    // The pointer returns before the reply comes and stays until the picture is taken, so that the
    // tip has a cell to belong to.
    Window().MouseOn(Worn, _filled, Window().CellRect(_filled));
    Inject(Net::RawGameEvent{
        .Msg = PlayerInfoMessages::OtherItem({.GlobalId = OtherGid, .Panel = Worn, .X = _filled, .Y = 0}, item)});
    co_await Seconds(0.3f);
    Check(Window().TipShown, "13511 → eşya ipucu");
    co_await Shot("sonra_ekipman_ipucu.png");
    Window().MouseOff(Worn, _filled);
    OtherPlayerFashion fashion;
    fashion.ExcelIds[0] = item.ExcelId;
    Tell(FashionPage, fashion);
    // The page is only stored: the window stays open and keeps its number of cells.
    Check(Module().InspectFashion && Window().Win->IsShown() && Window().CellCount() == Model::Cells,
          "13313 {126,5} saklandı, moda penceresi çizilmez");
    const Judges::Texts texts = Judges::TextsIn(*Window().Win->Rect());
    Check(texts.Faults.empty(), "bütün yazılar panelin içinde ve kesilmiyor" + Judges::Named(texts.Faults));
}

Routine ZelkW5InceleTest::Closing()
{
    // Goes through the button itself, while the end of this stage closes the window by
    // RequestClose.
    co_await Hands::Click(Window().Win->CloseButton);
    co_await Seconds(0.6f);
    Check(!Window().Win->IsOpen() && !Module().InspectOpen, "Button_exit: pencere ve inceleme kapandı (F11 B-2)");

    const Records since(*this);
    {
        // The block limits the override of the scene rule. If it lasted longer, the reopening
        // below would be refused as well.
        Restores scene;
        scene.Set(Social::ZelkPlayerInfo::SceneDisablesView, [](int32_t) { return true; });
        Window().BeginLook();
        const bool taken = Window().LookClickUnit(Other);
        Check(!taken && since.ToldKey("75926") && !Module().InspectOpen, "yasak sahne → 75926 («" + Tx(75926) + "»)");
    }
    // Repeats the whole way after a close and a refusal, so state left over from either would keep
    // the window from showing.
    Window().BeginLook();
    Window().LookClickUnit(Other);
    Tell(BasicPage, Info());
    Tell(EquipPage, Equip());
    co_await Seconds(0.6f);
    Check(Window().Win->IsShown(), "yeniden açılış: pencere yine 13313 {126,0} ile");
    co_await Shot("sonra_PlayerAttribDlg.png");
    // ListTexts runs after this and still looks up the caption labels, so the closed window has to
    // keep its nodes.
    Window().Win->RequestClose();
    co_await Seconds(0.6f);
}

}
