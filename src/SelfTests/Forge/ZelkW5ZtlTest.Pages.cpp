/*
 * Walks through the six pages of the forge window and compares their texts, cells, icons and
 * buttons with expected values. A page test opens its tab with GoTo, checks the empty page, puts
 * items into the matching panel with Lay, waits for Drawn and checks the page again. The items are
 * shared state in _items, so they are taken away before the next case, or they would show up in
 * it. GoTo counts tabs from left to right, whereas Tab() and ShowTab use a different page number.
 * The last test repeats the layout with longer text.
 */
#include "SelfTests/Forge/ZelkW5ZtlTest.h"
#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/SendEvent.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkRepair.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Items::ItemPtr;
using Items::ItemWholeInfo;
using UI::ZelkCursorItem;
using UI::ZelkW5ZtlUi;
using Ztl::ZelkZtl;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

constexpr uint32_t SealStone = 424701, Gem = 423128;
constexpr int32_t IdentifyPanel = ZelkZtl::PanelCheckup, SealPanel = ZelkZtl::PanelCompound, RefinePanel = ZelkZtl::PanelUpdate,
                  DecomposePanel = ZelkZtl::PanelDecompose;
constexpr size_t FirstSeal = Items::ZelkWear::IdentifySlotFirst;

/// A text without its place for a number.
std::string Tx(uint32_t id) { return ZelkTexts::Format(Base::Replace(ZelkTexts::Get(id), "&001", "")).Shown(); }
std::string Money(int64_t copper) { return ZelkTexts::Format(UI::ZelkNoticeOut::MoneyJyt(copper)).Shown(); }
// A missing cell counts as having no icon, so a negated check also passes when the cell isn't
// there.
bool HasIcon(const Engine::Ref<UI::ZtlCell>& cell) { return cell && cell->icon->Enabled(); }
// A missing cell and a cell without a count both read as "", so comparing with a number such as
// "7" proves that the cell exists.
std::string Pieces(const Engine::Ref<UI::ZtlCell>& cell) { return cell ? cell->count->Text() : ""; }

}

// Builds the item description, lets change adjust it and puts it into _items. Because change runs
// last, it can override the basic fields as well. Panel and position are narrowed to eight bits,
// so both must lie in 0 to 255. The returned item is needed only by callers that read its
// definition or take it away singly.
ItemPtr ZelkW5ZtlTest::Lay(uint32_t kind, int32_t panel, int32_t x, int32_t count,
                           const std::function<void(ItemWholeInfo&)>& change)
{
    ItemWholeInfo what;
    what.ExcelId = kind;
    what.Panel = uint8_t(panel);
    what.X = uint8_t(x);
    what.Count = count;
    if (change)
        change(what);
    return _items.Put(what);
}

// Compares the page's text, given as fields joined by "|", with the expected parts; their number
// and order must match exactly. It then looks for labels that hold text but can't be seen. The
// labels come from the page of the current Tab(), so the page under test has to be open.
void ZelkW5ZtlTest::CheckView(const std::string& shown, std::initializer_list<std::string> parts, std::string_view what)
{
    Check(shown == List(parts, "|"), Format("{0} — '{1}'", what, shown));
    std::vector<std::string> hidden;
    // Empty labels are skipped, since a value that is blank on purpose has nothing to show.
    for (const auto& label : _ui->PageOf(_ui->Tab())->MyNode().All<Engine::Ui::Label>())
        if (!Judges::Shown(*label).empty() && !Judges::IsSeen(*label))
            hidden.push_back(Judges::Shown(*label));
    Check(hidden.empty(), Format("{0} — yazılar görünür", what) + Judges::Named(hidden));
}

// Finds each button by its node name and compares its label with the upper-cased text of the given
// key, then checks fit and size. The height may differ from 28 by less than half a unit, and the
// width must be at least 95.5.
void ZelkW5ZtlTest::CheckButtons(std::initializer_list<Button> buttons)
{
    for (const auto& [name, caption] : buttons) {
        const auto button = _ui->PageButton(name);
        const auto kit = button ? button->MyNode().Find<UI::ZelkW5Button>() : nullptr;
        const std::string label = kit && kit->label ? kit->label->Text() : "";
        // The kit test comes first because a missing button leaves kit null; the && chain then
        // stops before anything is read through it.
        Check(kit && label == UI::ZelkW5Ui::Up(UI::ZelkUiText::T(caption)) && Judges::LabelFits(kit)
                  && kit->Rect()->Width() >= 95.5f && std::abs(kit->Rect()->Height() - 28) < 0.5f,
              Format("«{0}» kit düğmesi, yazı «{1}»", name, label));
    }
}

Routine ZelkW5ZtlTest::Identify()
{
    co_await GoTo(0);
    // Tab position 0 is page number 4, which is why the two numbers in this check differ.
    Check(_ui->Tab() == 4 && _ui->TabSelected(0) && ShowsOnly("chk"), "Tanımlama sekmesi seçili, sayfası açık");
    CheckView(_ui->CheckupView(), {Tx(25203), Tx(92027), Tx(92028), Tx(92029), Tx(73740)},
              "boş: 25203 / 92027 / 92028 / 92029 / 73740, değerler boş");
    CheckButtons({{"Tanımla", "W5.ZTL.IDENTIFY"}, {"Geri", "W5.ZTL.BACK"}});
    const auto cell = _ui->CheckupCell();
    // Dropping needs both: a frame that receives the pointer and a drop handler that can be found
    // from the cell's node.
    Check(cell && cell->frame->PointerTarget && Engine::Ui::FindHandler<Engine::Ui::DropHandler>(&cell->MyNode()),
          "hücre bırakmayı karşılıyor (IDropHandler)");
    co_await Shot("tanimlama_bos");
    const ItemPtr unknown = Lay(_equipment, IdentifyPanel, 0);
    co_await Drawn();
    const int64_t level = unknown->Def()->NeedLevel;
    // The expected fee is worked out here from the item's required level as 3 × level², in copper.
    // Level 40 would give 3 × 1600 = 4800, which Money turns into the displayed form.
    CheckView(_ui->CheckupView(), {Tx(25203), Tx(92027) + Tx(92575), Tx(92028) + Money(3 * level * level), Tx(92029), Tx(73740)},
              "tanımlanmamış: 92575 + ücret «" + Money(3 * level * level) + "»");
    Check(HasIcon(_ui->CheckupCell()), "hücrede eşya simgesi");
    co_await Shot("tanimlama_dolu");
    _items.TakeAll();
    // An effect in the first identify slot is what makes this item count as identified: the status
    // text changes to 92030 and the fee goes blank.
    Lay(_equipment, IdentifyPanel, 0, 1, [](ItemWholeInfo& what) { what.SetEffect(FirstSeal, 1, 1, 1, 1); });
    co_await Drawn();
    CheckView(_ui->CheckupView(), {Tx(25203), Tx(92027) + Tx(92030), Tx(92028), Tx(92029), Tx(73740)},
              "tanımlanmış: 92030, ücret boş");
    _items.TakeAll();
    co_await GoTo(0);
    Check(_ui->Tab() == 4, "aynı sekmeye tık: değişiklik yok");
}

/// From the bag beside it, by hand.
Routine ZelkW5ZtlTest::FromTheCursor()
{
    constexpr int32_t bagPanel = Items::ZelkPanels::Bag;
    const auto bag = client->ui->Items;
    bag->OpenBag();
    const ItemPtr item = Lay(_equipment, bagPanel, 0);
    bag->Redraw();
    // Leaves the bag time to open before its cell is looked up and clicked.
    co_await Engine::Seconds(0.6);
    Check(bag->BagOpen() && _ui->Open(), "çanta sandığın yanında açık");
    co_await Shot("tanimlama_canta");
    // Drops is a running counter, so the checks below compare it with this starting value and not
    // with fixed numbers.
    const int32_t drops = _ui->Drops;
    co_await Hands::Click(bag->FindCell(bagPanel, 0, 0));
    co_await Frames(1);
    Check(ZelkCursorItem::Carrying(), "eşya imleçte");
    // The seal cell belongs to a page that isn't open. The drop must neither be counted nor take
    // the item off the cursor, because the next step still needs it there.
    _ui->DropOn(*_ui->SealMainCell());
    Check(_ui->Drops == drops && ZelkCursorItem::Carrying(), "imleçteki eşya başka sayfanın hücresine → yok sayıldı");
    co_await Hands::Click(_ui->CheckupCell());
    co_await Frames(2);
    // An accepted drop shows in two ways: the counter goes up by one and the cursor is empty
    // afterwards.
    Check(_ui->Drops == drops + 1 && !ZelkCursorItem::Carrying(),
          Format("imleçteki çanta eşyası Tanımlama hücresine → yerine döner, koyma yoluna gitti ({0})", _ui->Drops - drops));
    // The same click with an empty cursor must leave the counter where it was.
    co_await Hands::Click(_ui->CheckupCell());
    co_await Frames(1);
    Check(_ui->Drops == drops + 1, "imleç boşken tık → yok sayıldı");
    _items.TakeAll();
}

Routine ZelkW5ZtlTest::Seal()
{
    co_await GoTo(1);
    Check(_ui->Tab() == 3 && _ui->TabSelected(1) && ShowsOnly("seal"), "Mühürleme sekmesi seçili, sayfası açık");
    CheckView(_ui->SealView(), {Tx(4120), Tx(67895) + Tx(66480), Tx(67894) + Tx(92425), Tx(66438), Tx(66443)},
              "boş: 4120 / 67895+66480 / 67894+92425 / 66438 / 66443");
    CheckButtons({{"Tek", "W5.ZTL.ONE"}, {"Toplu", "W5.ZTL.ALL"}, {"Geri", "W5.ZTL.BACK"}});
    const float mainX = _ui->SealMainCell()->Rect()->Position().X;
    int32_t stones = 0, onLeft = 0;
    // A missing stone cell is skipped and not counted, so stones ends below 5 and the check after
    // the loop reports it.
    for (int32_t stone = 0; stone < 5; stone++)
        if (const auto cell = _ui->SealStoneCell(stone)) {
            stones++;
            onLeft += cell->Rect()->Position().X < mainX;
        }
    Check(stones == 5, "5 taş yuvası + ana yuva");
    Check(onLeft == 5, Format("ana yuva sağda ({0:0}), taşlar solda", mainX));
    co_await Shot("muhurleme_bos");
    // Makes a change function for Lay. The colours are captured by value because the returned
    // function is used after this call has ended.
    const auto sealed = [](uint32_t colours) {
        return [colours](ItemWholeInfo& what) {
            what.SetEffect(FirstSeal, 1, 1, 1, 1);
            what.CompoundStarCount = 2;
            what.SubEffectFlag = colours;
        };
    };
    Lay(_equipment, SealPanel, 0, 1, sealed(0));
    Lay(SealStone, SealPanel, 1, 7);
    Lay(SealStone, SealPanel, 2, 3);
    co_await Drawn();
    // Score needed and cost are taken from the module's own preview, so this compares the page
    // with the module and does not test the calculation itself. The 10 is the sum of the two stone
    // stacks, 7 + 3. A missing cost is expected to be shown like a cost of 0.
    const auto preview = ZelkW5ZtlUi::Z()->PreviewCompound();
    CheckView(
        _ui->SealView(),
        {Tx(4120), Tx(67895) + Format("{0}/{1}", 10, preview.NeedScore), Tx(67894) + Money(preview.CostPerRound.value_or(0)),
         Tx(66438), Tx(66443)},
        Format("ana + taşlar: seviye «{0}/{1}», ücret «{2}»", 10, preview.NeedScore, Money(preview.CostPerRound.value_or(0))));
    // Stone cells count from 0 while panel position 0 belongs to the main item, so the stones laid
    // at positions 1 and 2 appear in cells 0 and 1.
    Check(HasIcon(_ui->SealMainCell()) && Pieces(_ui->SealStoneCell(0)) == "7" && Pieces(_ui->SealStoneCell(1)) == "3"
              && !HasIcon(_ui->SealStoneCell(2)),
          "yuvalar: ana simge, taş 1 ×7, taş 2 ×3, taş 3 boş");
    co_await Shot("muhurleme_dolu");
    _items.TakeAll();
    // 0x1F0000 has the five bits 16 to 20 set. With them the level field shows text 92218 in place
    // of a score.
    Lay(_equipment, SealPanel, 0, 1, sealed(0x1F0000));
    co_await Drawn();
    Check(Base::Contains(_ui->SealView(), Tx(67895) + Tx(92218)), "renk 5 → 92218 «" + Tx(92218) + "»");
    _items.TakeAll();
}

Routine ZelkW5ZtlTest::Refine()
{
    co_await GoTo(2);
    Check(_ui->TabSelected(2) && ShowsOnly("ref"), "Yükselt sekmesi seçili, sayfası açık");
    CheckView(_ui->RefineView(),
              {Tx(4125), Tx(67896) + Tx(92426), Tx(67897) + Tx(92221), Tx(92219) + Tx(92426), Tx(66439), Tx(66444)},
              "boş: 4125 / 67896+92426 / 67897+92221 / 92219+92426 / 66439 / 66444");
    CheckButtons({{"Geliştir", "W5.ZTL.REFINE"}, {"Geri", "W5.ZTL.BACK"}});
    bool areLeft = true;
    // Cell 0 is the main one and 1 to 3 hold the gems; each gem cell must have a smaller X than
    // the main cell.
    for (int32_t gem = 1; gem <= 3; gem++)
        areLeft &= _ui->RefCell(gem)->Rect()->Position().X < _ui->RefCell(0)->Rect()->Position().X;
    Check(areLeft, "taşlar solda, ana yuva sağda");
    co_await Shot("yukselt_bos");
    Lay(_equipment, RefinePanel, 0, 1, [](ItemWholeInfo& what) { what.LevelupItemLevel = 3; });
    for (int32_t gem = 1; gem <= 3; gem++)
        Lay(Gem, RefinePanel, gem);
    co_await Drawn();
    const float chance = ZelkW5ZtlUi::ClientOdds(ZelkW5ZtlUi::Z()->PreviewRefine());
    // The first threshold reached decides the word: 1 gives 67898, 0.85 gives 67899, 0.4 still
    // gives 67900, and 0.1 falls through to 67902.
    const uint32_t word = chance >= 1 ? 67898 : chance >= 0.8f ? 67899 : chance >= 0.4f ? 67900 : chance >= 0.2f ? 67901 : 67902;
    // The [+3] comes from LevelupItemLevel, set to 3 above. The chance word is looked for right
    // after its caption, so a word elsewhere on the page wouldn't pass.
    Check(Base::Contains(_ui->RefineView(), Tx(67896) + "[+3]") && Base::Contains(_ui->RefineView(), Tx(92219) + Tx(word)),
          Format("ana + 3 taş: [+3], oran sözcüğü {0} «{1}» (p {2:0.00}), ücret — '{3}'", word, Tx(word), chance,
                 _ui->RefineView()));
    Check(HasIcon(_ui->RefCell(0)) && HasIcon(_ui->RefCell(3)), "ana yuvada ve taş 3'te simge");
    co_await Shot("yukselt_dolu");
    _items.TakeAll();
}

Routine ZelkW5ZtlTest::Decompose()
{
    co_await GoTo(3);
    Check(_ui->TabSelected(3) && ShowsOnly("dec"), "Ayrıştırma sekmesi seçili, sayfası açık");
    CheckView(_ui->DecomposeView(), {Tx(67903), Tx(67904), Tx(66440), Tx(66445)}, "67903 / 67904 / 66440 / 66445");
    CheckButtons({{"Ayır", "W5.ZTL.SPLIT"}, {"Geri", "W5.ZTL.BACK"}});
    Lay(_equipment, DecomposePanel, 0);
    Lay(_equipment, DecomposePanel, 1);
    // Positions are left empty on purpose between the items: cells must keep their panel position
    // and not close up, so 2 and 4 have to stay without an icon.
    Lay(SealStone, DecomposePanel, 3, 4);
    Lay(Gem, DecomposePanel, 9, 2);
    co_await Drawn();
    Check(HasIcon(_ui->DecCell(0)) && HasIcon(_ui->DecCell(1)) && !HasIcon(_ui->DecCell(2)) && Pieces(_ui->DecCell(3)) == "4"
              && Pieces(_ui->DecCell(9)) == "2" && !HasIcon(_ui->DecCell(4)),
          "malzeme 1-2 dolu, 3 boş; ürünler panel konumunda (3 ×4, 9 ×2), ara hücreler boş");
    // Y grows upwards here, so the lower row has the smaller value.
    Check(_ui->DecCell(9)->Rect()->Position().Y < _ui->DecCell(3)->Rect()->Position().Y, "ürün 9 ikinci satırda");
    co_await Shot("ayristirma_dolu");
    _items.TakeAll();
}

Routine ZelkW5ZtlTest::Cards()
{
    const auto holes = [this] {
        std::vector<std::string> states;
        for (int32_t hole = 1; hole <= 4; hole++)
            states.push_back(_ui->HoleState(hole));
        return states;
    };
    using States = std::vector<std::string>;
    // Fixes the number of blessings at 3, because the expected text below is built with that
    // number.
    undo.Set(ZelkW5ZtlUi::CardMod()->BlessingLeft, 3);
    co_await GoTo(4);
    Check(_ui->TabSelected(4) && ShowsOnly("card"), "Efsun sekmesi seçili, sayfası açık");
    const std::string blessings = ZelkTexts::Format(Base::Replace(ZelkTexts::Get(90848), "&001", "3")).Shown();
    CheckView(_ui->CardView(), {Tx(67911), Tx(92209), blessings, Tx(4184)}, "67911 / 92209 / 90848 «…: 3» / 4184");
    Check(holes() == States(4, "soket"), "ekipman yok: dört düğme «Soket Aç», «Yükselt» yok, kilit yok: " + List(holes(), " "));
    CheckButtons({{"Geri", "W5.ZTL.BACK"}});
    co_await Shot("efsun_bos");
    // Two holes are open and hole 1 holds a stone. That covers each state at once: hole 1 can be
    // emptied or upgraded, hole 2 is open and waits for a card, and holes 3 and 4 are closed and
    // locked.
    Lay(_equipment, CardPanel, 0, 1, [](ItemWholeInfo& what) {
        what.CardHoleCount = 2;
        what.CardHoleIndex[0] = 1;
        what.Gems.emplace_back();
        what.Gems.back().HoleIndex = 1;
        what.Gems.back().ExcelId = SoulStone;
    });
    Lay(SoulStone, CardPanel, 2);
    co_await Drawn();
    Check(holes() == States{"kaldir+yukselt", "yerlestir", "soket+kilit", "soket+kilit"},
          "delik 1 kakılı → «Kaldır» + «Yükselt»; 2 açık → «Yerleştir»; 3-4 kapalı → «Soket Aç» + kilit: " + List(holes(), " "));
    // Cell 0 is the equipment, cell 1 the stone already set in it, and cell 2 the card laid at
    // panel position 2.
    Check(HasIcon(_ui->CardCell(0)) && HasIcon(_ui->CardCell(1)) && HasIcon(_ui->CardCell(2)),
          "ekipman, kakılı taş ve bekleyen kart simgeleri");
    co_await Shot("efsun_dolu");
    _items.TakeAll();
}

Routine ZelkW5ZtlTest::Crystals()
{
    constexpr uint16_t made = 1, noRecipe = 2;
    co_await GoTo(5);
    Check(_ui->TabSelected(5) && ShowsOnly("cry"), "Birleştir sekmesi seçili, sayfası açık");
    CheckView(_ui->CrystalView(), {Tx(70295), Tx(92228), Tx(92432), Tx(66442), Tx(66447)},
              "boş: 70295 / 92228 / 92432 / 66442 / 66447");
    co_await Shot("birlestir_bos");
    CheckButtons(
        {{"Birleştir", "W5.ZTL.COMPOSE"}, {"Geri", "W5.ZTL.BACK"}, {"Yükselt", "W5.ZTL.UPGRADE"}, {"Büyüle", "W5.ZTL.ENCHANT"}});
    // A hidden cell is returned as null, so asking for cell 3 is itself the test.
    Check(!_ui->CryCell(3) && _ui->CryCell(4), "hücre 3 (ek taş) gizli, hücre 4 var");
    Lay(Gem, CrystalPanel, 0);
    co_await Drawn();
    // The last condition reads the page's own nodes too, so the message must have reached the
    // screen and not just the composed view string.
    Check(Base::Contains(_ui->CrystalView(), Tx(92228) + Tx(25456)) && Base::Contains(_ui->CrystalView(), Tx(92432))
              && Base::Contains(Eyes::Read(_ui->PageRect("cry")->MyNode()), Tx(25456)),
          "eksik tarif → 25456 + 92432 — '" + _ui->CrystalView() + "'");
    co_await Shot("birlestir_eksik");
    _items.TakeAll();
    // Hands the window a result code directly, so both outcomes can be tested without combining
    // anything.
    _ui->TestCryResult(noRecipe);
    co_await Drawn();
    Check(Base::Contains(_ui->CrystalView(), Tx(92228) + Tx(25457)), "13896 {2} → 25457 — '" + _ui->CrystalView() + "'");
    _ui->TestCryResult(made);
    co_await Drawn();
    Check(Base::Contains(_ui->CrystalView(), Tx(92222)), "13896 {1} → 92222 — '" + _ui->CrystalView() + "'");
    // Leaving the page and coming back must clear the last result, or it would be read as the
    // outcome of whatever is laid in next.
    co_await GoTo(4);
    co_await GoTo(5);
    Check(!Base::Contains(_ui->CrystalView(), Tx(92222)), "sekme değişince sonuç yazısı silindi");
}

/// Other languages need more room.
Routine ZelkW5ZtlTest::Longer()
{
    // The numbers are those ShowTab takes, not tab positions: "ref" is 2 in both, but "card" is 0
    // here and tab 4 in GoTo.
    constexpr std::pair<int32_t, std::string_view> pages[] = {{2, "ref"}, {5, "dec"}, {0, "card"},
                                                              {1, "cry"}, {4, "chk"}, {3, "seal"}};
    for (const std::string_view page : {"seal", "ref", "cry"}) {
        const std::string verdict = _ui->PicWordCheck(page);
        Check(verdict == "ok", Format("sayfa sözcüğü {0}: {1}", page, verdict));
    }
    // The stretch is a static value and stays in force until it is set back to 0 at the end. The
    // layout has to be rebuilt after each change for it to show.
    ZelkW5ZtlUi::TextStretch = 0.4f;
    _ui->RelayoutForTest();
    for (const auto& [number, name] : pages) {
        _legacy->ShowTab(number);
        co_await Drawn();
        const auto texts = Judges::TextsIn(*_ui->WindowRect());
        Check(texts.Faults.empty(), Format("+%40 metin, {0}: paragraflar sığıyor", name) + Judges::Named("taşan", texts.Faults));
        if (name == "cry" || name == "ref")
            co_await Shot(Format("uzun_{0}", name));
    }
    bool areClear = true;
    std::vector<std::string> labels;
    for (int32_t tab = 0; tab < 6; tab++) {
        const auto label = _ui->TabLabelText(tab);
        labels.push_back(label->ShownText());
        // Each label must be uncut and clear of its left neighbour. Tab 0 has no neighbour, and
        // testing for it first keeps tab - 1 from becoming -1.
        areClear &=
            !label->CutOff()
            && (tab == 0 || Judges::AreClear(Judges::InkOnScreen(*_ui->TabLabelText(tab - 1)), Judges::InkOnScreen(*label)));
    }
    Check(areClear, "+%40 metin: sekme etiketleri birbirine binmiyor: " + Base::Join(labels, " · "));
    ZelkW5ZtlUi::TextStretch = 0;
    _ui->RelayoutForTest();
    co_await Drawn();
}

}
