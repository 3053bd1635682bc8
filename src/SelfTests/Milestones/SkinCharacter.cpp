/*
 * Plays three pages of the character's window without a server: equipment, titles and the season's
 * collection. The shared base opens the window, lets the page do its part, then goes back to the
 * first tab and closes it. Pages feed the client with messages made here, operate the window
 * through its own methods, and check what it then shows and which requests it sends. The steps
 * within a page build on each other, as a title must be worn before it can be taken off. The
 * collection page also checks that two modules agree on the titles worn.
 */
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "GameData/Tables/TitleTable.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Season/TalvorProfileMessages.h"
#include "Protocol/Game/World/PlayerDataInitData.h"
#include "Protocol/Game/World/TitleMessages.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Milestones/SkinPage.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Character/ZelkW5CollectionPanel.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using GameData::Tables::TitleRow;
using Protocol::Game::TitleWire;
using Titles::ZelkTitles;
using UI::ZelkW5CharWin;
namespace TitleMessages = Protocol::Game::TitleMessages;

namespace {

/// A page of the character's window, which opens with his equipment.
class CharacterPage : public SkinPage {
protected:
    // The page's own part. It runs with the window open and settled, and may leave any tab
    // selected.
    virtual Routine Show() = 0;
    // Hands a message to the client as a raw game event, the way the pages play the server's side.
    void Say(const Protocol::Game::SPackMessage& message) const { Inject(Net::RawGameEvent{.Msg = message}); }
    // Set by Play before Show runs, so pages use it without a test for null.
    ZelkW5CharWin* window = nullptr;

private:
    // Final, so that no page can skip the opening or closing. A page that gives up early with
    // co_return ends only its own Show; the steps after it belong to this routine.
    Routine Play() final
    {
        window = ZelkW5CharWin::Current();
        if (!window)
            co_return Fail("karakter penceresi yok");
        CloseOthers();
        client->ui->Items->ToggleEquip();
        co_await Settle();
        co_await Show();
        // The page may have ended on another tab. The window goes back to the one it was opened
        // with before the same toggle is used to close it.
        window->ShowTab(window->TabCharacter);
        client->ui->Items->ToggleEquip();
        co_await Settle();
        Check(!window->Win->IsOpen(), "karakter: kapandı");
    }
};

class SkinCharacter final : public CharacterPage {
    Routine Show() override;
    int32_t Dress() const;
};

/// What the character is called: none, worn ones, and a change.
class SkinTitles final : public CharacterPage {
    Routine Show() override;
    void Collect();
    Routine Wear();
    Routine TakeOff();
    void CheckCards(const std::string& what, std::optional<size_t> worn);

    // Filled by Collect with pointers into the title table, which owns the rows.
    std::vector<const TitleRow*> _honour, _world;
    // Indices, not ids. At first _worn points into _honour; once Show has found the worn card,
    // both count cards of the window. Wear sets _other before using it.
    size_t _worn = 1, _other = 0;
};

class SkinCollection final : public CharacterPage {
    Routine Show() override;
    void Answer();

    // Owns the stage that _module lives on; the plain pointer below is valid only as long as this
    // is.
    std::unique_ptr<SeasonStage> _season;
    Talvor::ZelkTalvorCollection* _module = nullptr;
};

const TezgahStep::Entry<SkinCharacter> characterEntry(SkinPage::First + 15, "karakter");
const TezgahStep::Entry<SkinTitles> titlesEntry(SkinPage::First + 16, "unvan");
const TezgahStep::Entry<SkinCollection> collectionEntry(SkinPage::First + 17, "koleksiyon");

std::string Ui(std::string_view key) { return UI::ZelkUiText::T(key); }

/// One thing for each place that has any, and the numbers that go with them.
int32_t SkinCharacter::Dress() const
{
    Protocol::Game::PlayerDataInitData data;
    data.Exp = 1204880;
    data.Patk = 4000;
    data.PatkUp = 4700;
    data.Pdef = 7000;
    // The window shows the sum of these two: 300 + 83 = 383, which Show expects as the text for
    // strength.
    data.Str = 300;
    data.Str0 = 83;
    data.Dex = 700;
    data.Con = 350;
    data.Wisdom = 52;
    data.Pro = 9;
    Say(Protocol::Game::GsMessages::InitPlayerData(data));
    std::vector<const Items::ZelkItemDef*> kinds = Items::ZelkItemDb::All();
    // With the items in order of id, each place gets the lowest one that fits and has an icon, so
    // the pictures are alike from run to run.
    std::ranges::sort(kinds, {}, &Items::ZelkItemDef::Id);
    int32_t worn = 0;
    for (const auto& [name, position] : UI::ZelkBagUi::EquipSlots)
        for (const Items::ZelkItemDef* kind : kinds)
            if (kind->DressPos == position && Items::ZelkItemDb::Icon(kind->Id, true)) {
                // The position serves as the column in the equipment panel, and Show reads it back
                // from the item's X. It also keeps the last argument different from place to
                // place.
                Put(kind->Id, {Items::ZelkPanels::Equipment, position, 0}, 7000 + uint32_t(position));
                worn++;
                break;
            }
    client->ui->Items->Redraw();
    return worn;
}

Routine SkinCharacter::Show()
{
    const int32_t worn = Dress();
    // The model may take a while to appear, so this waits for it with a limit; whether it really
    // came is checked further down.
    co_await Await([this] { return window->ModelShown(); }, 5);
    co_await Seconds(1);
    const Ref<Box> rect = window->Win->Rect();
    CheckLook("karakter", {.Window = rect, .IsDressed = window->Dressed(), .Size = Medium, .Legacy = client->ui->Items->Equip});
    Check(window->SlotsAdopted == 20 && worn > 3,
          Format("20 ekipman hücresi ({0}), giyilen eşya: {1}", window->SlotsAdopted, worn));
    Check(window->ModelShown(), "model ortada gösteriliyor");
    const std::string strength = window->AttrShown("str").value_or("");
    Check(!window->NameShown().empty() && strength == "383", "ad «" + window->NameShown() + "», Güç «" + strength + "»");
    CheckReading("k1", rect, OnBadges);
    co_await Shot("k1_karakter");
    // Needs at least one worn item, as at(0) throws on an empty list. Dress used the position as
    // X, so X leads to the cell to point at.
    const ItemPtr item = bag->InPanel(Items::ZelkPanels::Equipment).at(0);
    co_await Hands::Point(client->ui->Items->FindCell(Items::ZelkPanels::Equipment, item->X, 0));
    co_await Frames(10);
    Check(!ShownTip().empty(), "k2 eşya ipucu «" + Short(Line(ShownTip()), 60) + "»");
    co_await Shot("k2_ipucu");
}

// ---- titles

/// The finest of each kind.
void SkinTitles::Collect()
{
    constexpr size_t honours = 5, worlds = 3;
    constexpr int32_t ofTheSeason = 2001;
    // Counts only effects with a value above zero, so empty entries of a row don't make it look
    // richer.
    const auto effects = [](const TitleRow* row) {
        return std::ranges::count_if(row->Effects, [](const auto& effect) { return effect.second > 0; });
    };
    for (const TitleRow& row : ZelkTitles::Table()->All()) {
        if (row.NameId < 1 || row.Id >= ofTheSeason || ZelkTitles::NameOf(row.Id).Shown().empty())
            continue;
        // Types 1 and 4 go to the first list, 2 and 5 to the second; a row of another type is in
        // neither.
        if (row.Type == 1 || row.Type == 4)
            _honour.push_back(&row);
        else if (row.Type == 2 || row.Type == 5)
            _world.push_back(&row);
    }
    // Descending by number of effects, then by stars. The negated id turns the last step round: of
    // 12 and 30 with equal values, 12 comes first, because -12 is greater than -30.
    for (auto* const list : {&_honour, &_world})
        std::ranges::sort(*list, std::greater(),
                          [&](const TitleRow* row) { return std::tuple(effects(row), row->StarLevel, -row->Id); });
    // The minimum matters: resizing a shorter list to the full number would append null pointers.
    _honour.resize(std::min(_honour.size(), honours));
    _world.resize(std::min(_world.size(), worlds));
}

// Compares the whole list of worn cards, so a second badge fails just like a missing or misplaced
// one. Without a value no card may be worn.
void SkinTitles::CheckCards(const std::string& what, std::optional<size_t> worn)
{
    std::vector<size_t> shown;
    for (size_t i = 0; i < window->TitleCardCount(); i++)
        if (window->TitleCardWorn(i))
            shown.push_back(i);
    Check(shown == (worn ? std::vector{*worn} : std::vector<size_t>()), what + ": takılı kartlar " + List(shown, ", "));
}

Routine SkinTitles::Show()
{
    constexpr int32_t forever = -1;
    // An empty list with nothing worn: the first number is the honour title, the second the world
    // title, and -1 stands for none.
    Say(TitleMessages::List(-1, -1, {}));
    window->Tabs->Select(window->TabTitle);
    window->ShowTitleKind(0);
    co_await Seconds(0.5);
    // Only the first ten bytes of the expected text are looked for, so the rest of the sentence
    // may differ.
    Check(window->TitleCardCount() == 0 && Base::Contains(window->TitleEmptyText(), Ui("W5.WIN.TITLE_EMPTY").substr(0, 10)),
          Format("t1 boş: kart {0}, «{1}»", window->TitleCardCount(), window->TitleEmptyText()));
    Check(!window->AttributesShown() && !window->TitleActionShown() && !window->TitleDetailNone().empty(),
          "t1 nitelik sütunu gizli, ayrıntı boş durumu «" + window->TitleDetailNone() + "»");
    CheckReading("t1", window->Win->Rect());
    co_await Shot("u6_t1_unvan_bos");

    Collect();
    // Three honours are needed because Wear moves to index 2 when the worn card is the first one;
    // a world title is needed for the second list.
    if (_honour.size() < 3 || _world.empty())
        co_return Fail(Format("unvan: tabloda yeterli unvan yok (onur {0}, politik {1})", _honour.size(), _world.size()));
    std::vector<TitleWire> owned;
    for (const auto* const list : {&_honour, &_world})
        for (const TitleRow* row : *list)
            owned.push_back({row->Id, row->NameId, row->InfoId, forever});
    // The id is taken now, while _worn still is an index into _honour. The search below turns it
    // into an index of a card.
    const int32_t worn = _honour[_worn]->Id;
    Say(TitleMessages::List(worn, -1, owned));
    co_await Seconds(0.4);
    Check(window->TitleKind() == 0 && window->TitleCardCount() == _honour.size(),
          Format("t2 onur kartları {0}/{1}", window->TitleCardCount(), _honour.size()));
    const auto isWorn = [&](size_t i) { return window->TitleCardWorn(i); };
    // The window's cards need not be in the order of _honour, so the worn one is searched for.
    // From 1 with five cards it tries 1, 2, 3, 4, 0. If none is worn it comes back to its start
    // after a full round, and CheckCards reports it.
    for (size_t looked = 0; looked < _honour.size() && !isWorn(_worn); looked++)
        _worn = (_worn + 1) % _honour.size();
    CheckCards("t2 takılı unvan: tek «TAKILI» rozeti", _worn);
    Check(window->TitleCardSelected(_worn) && window->TitleSelectedId(0) == worn, "t2 açılışta takılı seçili");
    Check(Bare(window->TitleDetailName()) == ZelkTitles::Plain(ZelkTitles::NameOf(worn))
              && window->TitleActionText() == Upper(Ui("W5.WIN.TITLE_UNEQUIP")),
          "t2 ayrıntı «" + window->TitleDetailName() + "», düğme «" + window->TitleActionText() + "»");
    CheckReading("t2", window->Win->Rect(), OnBadges);
    co_await Shot("u6_t2_unvan_onur");
    // These two belong together in this order: TakeOff removes the title that Wear has put on and
    // left selected.
    co_await Wear();
    co_await TakeOff();
    window->ShowTitleKind(1);
    co_await Frames(2);
    Check(window->TitleKind() == 1 && window->TitleCardCount() == _world.size()
              && window->TitleActionText() == Upper(Ui("W5.WIN.TITLE_EQUIP")),
          Format("t5 politik kartları {0}/{1}", window->TitleCardCount(), _world.size()));
    CheckReading("t5", window->Win->Rect());
    co_await Shot("u6_t5_unvan_politik");
    window->ShowTitleKind(0);
    window->Tabs->Select(window->TabCharacter);
    co_await Frames(1);
    Check(window->AttributesShown(), "KARAKTER sekmesinde nitelik sütunu yine görünür");
}

Routine SkinTitles::Wear()
{
    constexpr uint32_t effects = 25150;
    // Any card but the worn one: 0 as a rule, 2 if 0 is worn. Both exist, since Show gave up with
    // fewer than three.
    _other = _worn == 0 ? 2 : 0;
    window->ClickTitleCard(_other);
    co_await Frames(2);
    // Read after the click has settled; the answer and the checks below use this id instead of
    // asking the window again.
    const int32_t title = window->TitleSelectedId(0);
    // The detail shows the heading in capitals and without its colon, so the expected text is
    // brought into that form first.
    Check(Base::Contains(window->TitleDetailBody(), Base::Trim(Upper(UI::ZelkNoticeOut::T(effects)), " :")),
          "t3 ayrıntı nitelik başlıklı");
    Check(window->TitleCardSelected(_other) && window->TitleActionText() == Upper(Ui("W5.WIN.TITLE_EQUIP")),
          "t3 seçim → «" + window->TitleActionText() + "»: " + Short(Line(Bare(window->TitleDetailBody())), 80));
    CheckReading("t3", window->Win->Rect(), OnBadges);
    co_await Shot("u6_t3_unvan_sec");
    // Set right before the click, so that the count below belongs to it. Exactly one request is
    // wanted: none and a double one both fail.
    Mark();
    window->ClickTitleActionForTest();
    co_await Frames(1);
    Check(Noted("4383") == 1, Format("t4 TAK → tek 4383 ({0})", Noted("4383")));
    // The answer carries the title's NameId, not its id, so the next check also proves that the
    // client gets from the name back to the right title.
    Say(TitleMessages::Selected(0, ZelkTitles::Row(title)->NameId));
    co_await Seconds(0.3);
    Check(modules->Title->Main() == title && window->TitleActionText() == Upper(Ui("W5.WIN.TITLE_UNEQUIP")),
          Format("t4 cevap 13543 {{0}} → takılı {0}, düğme «{1}»", modules->Title->Main(), window->TitleActionText()));
    CheckCards("t4 rozet yeni unvanda", _other);
    co_await Shot("u6_t4_unvan_takildi");
}

Routine SkinTitles::TakeOff()
{
    // The button still belongs to the title put on by Wear and now takes it off, so the same click
    // sends the opposite request.
    Mark();
    window->ClickTitleActionForTest();
    co_await Frames(1);
    Check(Noted("4383") == 1, "ÇIKAR → tek 4383 (gizle)");
    // Until this answer comes the title counts as worn. Afterwards no card may have the badge,
    // while the selected one offers to be put on again.
    Say(TitleMessages::Hidden(0));
    co_await Seconds(0.3);
    CheckCards("13543 {7} → takılı yok", {});
    Check(window->TitleActionText() == Upper(Ui("W5.WIN.TITLE_EQUIP")), "13543 {7} → düğme TAK");
}

// ---- the season's collection

void SkinCollection::Answer()
{
    struct Title {
        uint16_t Id;
        uint32_t Progress, Target;
        bool IsOwned = false;
    };
    // Titles 2001, 2002 and 2011 are owned, the others are at different stages. Title 2008 stands
    // at 4100 of 10000, or 41 percent, and is the locked one that Show selects.
    Protocol::Game::TalvorCollectionInfo info;
    info.Collection = 8;
    info.Frame = 2;
    info.Badge = 1;
    for (const auto& [id, progress, target, isOwned] : {Title{2001, 20, 20, true},
                                                        {2002, 50, 50, true},
                                                        {2003, 9, 25},
                                                        {2004, 4, 30},
                                                        {2005, 21, 50},
                                                        {2006, 6, 30},
                                                        {2007, 0, 0},
                                                        {2008, 4100, 10000},
                                                        {2009, 47, 300},
                                                        {2010, 0, 500},
                                                        {2011, 5, 5, true},
                                                        {2012, 8, 10},
                                                        {2013, 0, 0}})
        info.Titles.push_back({id, isOwned, progress, target});
    // Frames 1 and 2 of five are owned, and badges 1, 4 and 6 of ten. Show expects one of each
    // kind to be left out of the panel.
    for (uint16_t id = 1; id <= 5; id++)
        info.Frames.push_back({id, id <= 2});
    for (uint16_t id = 1; id <= 10; id++)
        info.Badges.push_back({id, id == 1 || id == 4 || id == 6});
    // Answers the latest request by its id, so a request has to be made before this is called.
    _module->Inject(Protocol::Game::TalvorProfileMessages::Collection(0, _module->LastRequestId(), info));
}

Routine SkinCollection::Show()
{
    constexpr int32_t honour = 2001, world = 2002, forever = -1, locked = 2008;
    _season = std::make_unique<SeasonStage>(*this, SeasonStage::Player{.GlobalId = 900772, .Level = 49, .Crid = 2129457665});
    _module = &_season->Put<Talvor::ZelkTalvorCollection>();
    // Ties the collection to the client's title module, so the list sent next has to show up in
    // both; the c5 checks compare them.
    _module->FollowTitles(modules->Title);
    Say(TitleMessages::List(honour, world, {{honour, 0, 0, forever}, {world, 0, 0, forever}, {2011, 0, 0, forever}}));
    _module->RequestInfo();
    Answer();
    co_await Frames(20);
    Check(_module->Enabled() && window->CollectionTabShown(), "koleksiyon: aşama 6 açık → üçüncü sekme");
    window->ShowCollection();
    co_await Frames(1);
    // Answers once more now that the panel is open. The request id is read anew, so this fits even
    // if opening the tab has asked again.
    Answer();
    co_await Seconds(0.5);

    UI::ZelkW5CollectionPanel& panel = *window->Collection;
    const auto check = [&](const std::string& step) {
        Check(panel.Truncated().empty(), step + " kesik yazı yok" + Judges::Named(panel.Truncated()));
    };
    Check(panel.Sub() == panel.TabTitles && !panel.Rows().empty() && !window->AttributesShown(),
          Format("c1 Unvanlar: {0} satır, nitelik sütunu gizli", panel.Rows().size()));
    check("c1");
    CheckReading("c1", window->Win->Rect());
    co_await Shot("u6_c1_koleksiyon_unvan");
    panel.SelectCategory("pve");
    panel.SelectTitle(locked);
    co_await Frames(2);
    // A locked title can be looked at but not put on: the preview has its progress bar and the
    // button is off.
    Check(!panel.EquipOn() && panel.PreviewBarShown(), "c2 kilitli unvan: ilerleme çubuğu, «Tak» pasif");
    check("c2");
    co_await Shot("u6_c2_koleksiyon_kilitli");
    panel.ShowSub(panel.TabFrames);
    co_await Frames(2);
    // Five frames were sent and number 4 must be missing, which leaves 5 - 1 = 4 cells. For the
    // badges below it is number 10, leaving 9.
    Check(panel.Cells().size() == 4 && !panel.CellOf(4),
          Format("c3 çerçeveler {0} (PLAT 4 aşama 7b'ye dek gizli)", panel.Cells().size()));
    co_await Shot("u6_c3_koleksiyon_cerceve");
    panel.ShowSub(panel.TabBadges);
    co_await Frames(2);
    Check(panel.Cells().size() == 9 && !panel.CellOf(10),
          Format("c4 rozetler {0} (PLAT rozeti 10 aşama 7b'ye dek gizli)", panel.Cells().size()));
    check("c4");
    CheckReading("c4", window->Win->Rect());
    co_await Shot("u6_c4_koleksiyon_rozet");
    panel.ShowSub(panel.TabTitles);

    window->Tabs->Select(window->TabTitle);
    window->ShowTitleKind(0);
    co_await Seconds(0.4);
    const auto name = [](int32_t title) { return ZelkTitles::Plain(ZelkTitles::NameOf(title)); };
    const std::string first = Bare(window->TitleShown(0)), second = Bare(window->TitleShown(1));
    // The title module and the names on the title tab must both agree with what the collection was
    // given: 2001 as honour, 2002 as world title.
    Check(modules->Title->Main() == honour && modules->Title->Jh() == world && first == name(honour) && second == name(world),
          Format("c5 Unvan sekmesi = Koleksiyon: onur «{0}» / «{1}», politik «{2}» / «{3}»", first, name(honour), second,
                 name(world)));
    // Adds up booleans, one for each worn card. Only the honour list is open, so the worn world
    // title must not add to it and the sum has to be 1.
    int32_t worn = 0;
    for (size_t i = 0; i < window->TitleCardCount(); i++)
        worn += window->TitleCardWorn(i);
    Check(worn == 1, "c5 onur: tek «TAKILI» kart (Koleksiyon'daki ile aynı)");
    co_await Shot("u6_c5_unvan_koleksiyonla_ayni");
}

}

}
