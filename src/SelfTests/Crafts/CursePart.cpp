/*
 * Checks the curse's factor, tooltip and message bytes locally, then has the server curse a worn
 * item to level 3 and lifts it with holy water, from 3 to 2 in the window and from 2 to 1 by a
 * direct request. `_erid` finds the item as it moves between the equipment, the bag and panel 75.
 * `_cell` remembers where it was worn, and since the command that sets a level names that cell,
 * Restore puts the item back on before it sets the level to 0.
 */
#include "Features/Forge/ZelkCurse.h"
#include "Features/Items/ZelkInventory.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "UI/Forge/ZelkCurseUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Curse::ZelkCurse;
using Curse::ZelkCurseResult;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using UI::ZelkCurseUi;

namespace {

// The hood is lent to a player who wears nothing that can be cursed, and it is also the uncursed
// item that the panel has to turn down.
constexpr int32_t Water = ZelkCurse::WaterId, Hood = 290001;

/// Something that is worn gets a curse; holy water takes two levels of it off, in the window and without.
class CurseTest final : public CraftPart {
    Routine Play() override;
    void Rules();
    Routine CurseIt();
    Routine LayWater();
    Routine LayItem();
    Routine UndoInWindow();
    Routine WithoutWater();
    Routine UndoAgain();
    Routine Restore();
    Routine SetLevel(int32_t level);

    // `_result` becomes empty if no answer comes, so an older success can't pass for a new one.
    Routine Answer(size_t before) { return NextAnswer(C().History, before, _result, "13202"); }
    std::string Told() const { return _result ? _result->ToString() : std::string(); }
    std::optional<ZelkCurseResult> _result;

    ZelkCurse& C() const { return *SA->Curse; }
    ZelkCurseUi& Window() const { return *ZelkCurseUi::Instance; }
    // Searched anew at each call, as the item changes its panel several times; the test keeps the
    // Erid, not the pointer.
    ItemPtr Cursed() const { return Mine().Find(_erid); }
    int32_t Level() const { return ZelkCurse::LevelOf(Cursed()); }
    int32_t _cell = -1;    // where it is worn
    // True when the test lent the hood, which Restore must then take off and delete.
    bool _woreNothing = false;
    uint32_t _erid = 0;
};

const SocialPart::Entry<CurseTest> curseTest("lanet");

Routine CurseTest::Play()
{
    co_await Begin([this] { Rules(); }, ".lanet", "lanet:");
    co_await EcoClearIfFull(nullptr);
    // LayWater waits for exactly two in the bag, so older water has to go first.
    co_await Wipe({Water});
    co_await CurseIt();
    if (!_erid)
        co_return Fail("A'nın giydiği ekipman yok");
    co_await LayWater();
    co_await LayItem();
    co_await UndoInWindow();
    co_await WithoutWater();
    co_await UndoAgain();
    co_await Restore();
    co_await Wipe({Water});
    Mark("restored", Level() == 0 && Left({Water}).empty() && C().PanelCount() == 0 && !Window().Open(),
         Format("temizlik: lanet {0}, su {1}, panel 75 {2}", Level(), Mine().CountInBag(Water), C().PanelCount()));
    // 0 if the hood was lent, as Restore has deleted it by now.
    json.Set("item", Cursed() ? Cursed()->ExcelId : 0);
}

// ---- without the server

void CurseTest::Rules()
{
    // Each level takes a tenth: 3 leaves 0.7 and 10 leaves 0. Level 12 would come to -0.2 and is
    // held at 0. The comparison allows for float rounding.
    Check(ZtlNear(ZelkCurse::Factor(0), 1) && ZtlNear(ZelkCurse::Factor(3), 0.7f) && ZtlNear(ZelkCurse::Factor(10), 0)
              && ZtlNear(ZelkCurse::Factor(12), 0),
          "çarpan 1 − 0,1·lanet: 0 → 1, 3 → 0,7, 10 → 0 (kırpma)");
    // The item is built from a bare record, so the line can be tried for a given level without the
    // server; no line comes back as an empty text.
    const auto tip = [](uint8_t level) {
        Protocol::Game::ItemWholeInfo record;
        record.ExcelId = Hood;
        record.CurseLevel = level;
        const auto line = ZelkCurse::TooltipLine(Items::ZelkItem::From(record));
        return line ? line->Source() : std::string();
    };
    Check(Base::Contains(tip(4), "4") && Base::Contains(tip(4), "FF0000") && tip(0).empty(), "ipucu satırı: " + tip(4));
    const auto answer = Protocol::Game::CurseMessages::UndoReturn(1);
    Check(answer.Cmd == 13202 && answer.Para1 == 1 && answer.Data == std::string(4, '\xFF'), "bayt: 13202 {1} + u32 −1");
    Check(ZelkCurse::IsEquipment(Hood) && !ZelkCurse::IsEquipment(Water), "ekipman aralığı: 290001 ekipman, 440532 değil");
}

// ---- the curse

Routine CurseTest::SetLevel(int32_t level)
{
    co_await Gm(Format(".lanet set {0} {1}", _cell, level), "lanet:");
    // The command's answer comes from the server, while Level reads the client's item; later steps
    // need the client to have caught up.
    co_await WaitFor([&] { return Level() == level; }, 5, Format("13324 lanet {0}", level));
}

Routine CurseTest::CurseIt()
{
    // Reads the panel at each call, so the same lambda serves before and after the hood is put on.
    // Items there that don't count as equipment are left out.
    const auto worn = [this] {
        Items::ItemList items = Mine().InPanel(Items::ZelkPanels::Equipment);
        std::erase_if(items, [](const ItemPtr& item) { return !ZelkCurse::IsEquipment(item->ExcelId); });
        return items;
    };
    if (worn().empty()) {
        co_await Give(Hood);
        Sends("başlık giyildi", [this] { return inventory->Equip(given); });
        _woreNothing = true;
        co_await WaitFor([&] { return !worn().empty(); }, 5, "başlık ekipmanda");
    }
    if (worn().empty())
        co_return;
    const ItemPtr item = worn()[0];
    // In the equipment panel X is the cell, the number that the command for setting a level
    // expects.
    _cell = item->X;
    _erid = item->Erid;
    Step("lanetlenecek giyili eşya: " + item->ToString());
    // An item that is cursed already may have its line; only one at level 0 must be without.
    Check(!ZelkCurse::TooltipLine(item) || ZelkCurse::LevelOf(item) > 0, "lanetsiz eşyada ipucu satırı yok");
    co_await SetLevel(1);    // from now on the client knows the item, and tells when its curse changes
    int32_t changes = 0;
    // Subscribed after the step to level 1, so the one change counted is that from 1 to 3. Changes
    // to other items add 0.
    const Base::Subscription heard =
        C().CurseChanged.Subscribe([&](const ItemPtr& changed, int32_t, int32_t) { changes += changed->Erid == _erid; });
    co_await SetLevel(3);
    Mark("set3", changes == 1, Format(".lanet set {0} 3 → 13324 lanet baytı 3 (CurseChanged ×{1})", _cell, changes));
    const auto line = ZelkCurse::TooltipLine(Cursed());
    Mark("tooltip",
         line && Base::Contains(line->Source(), "3") && Base::Contains(line->Source(), "FF0000")
             && ZelkCurse::TooltipRed(Cursed()),
         "ipucu: " + (line ? line->Source() : "yok"));
}

Routine CurseTest::LayWater()
{
    co_await Gm(".lanet ver 2", "verildi");
    co_await WaitFor([this] { return Mine().CountInBag(Water) == 2; }, 5, "440532 ×2 çantada");
    Window().ShowWindow();
    co_await Seconds(0.3);
    Mark("window", Window().Open(), "解除诅咒 penceresi açık");
    // Only one of the two is laid in the panel. The other stays in the bag for UndoAgain, so a
    // split that took both would break that step as well.
    Sends("su sağ tık → (75,1)", [this] { return C().AutoPut(InBag(Water)); });
    co_await WaitFor([this] { return C().Water() && C().Water()->Count == 1; }, 5, "(75,1) = 440532 ×1");
    Mark("autoWater", C().Water() && Mine().CountInBag(Water) == 1,
         Format("su bölündü: (75,1) ×{0}, çantada {1}", C().Water() ? C().Water()->Count : 0, Mine().CountInBag(Water)));

    co_await Give(Hood);
    std::string box;
    // Heard before the hood is offered, so that the text is caught. Three things must hold
    // together: the request is refused, the player is told why, and the cell for the item stays
    // empty.
    const Base::Subscription heard = C().MessageBox.Subscribe([&](const std::string& text) { box = text; });
    std::string why;
    const bool refused = given && !Taken(C().AutoPut(given), why);
    Mark("notCursedBox", refused && !box.empty() && !C().Equip(),
         Format("lanetsiz {0} sağ tık → ileti kutusu '{1}', konmadı", Hood, box));
    co_await Wipe({Hood});
}

Routine CurseTest::LayItem()
{
    const auto cell = Mine().FreeCell(Items::ZelkPanels::Bag);
    // A full bag gives no cell, and the text in its place counts as a refusal, so it reaches the
    // log as the reason.
    Sends("giyili eşya → çanta", [&] { return cell ? Mine().Move(Cursed(), cell->Panel, cell->X, cell->Y) : "çanta dolu"; });
    co_await WaitFor([this] { return Cursed() && Cursed()->Panel == Items::ZelkPanels::Bag; }, 4, "eşya çantada");
    Sends("lanetli eşya sağ tık → (75,0)", [this] { return C().AutoPut(Cursed()); });
    co_await WaitFor([this] { return C().Equip() && C().Equip()->Erid == _erid; }, 4, "(75,0) = lanetli eşya");
    // The window gets two frames to take in the new item before its text is read.
    co_await Frames(2);
    Check(Base::Contains(Window().InfoText(), "3"), "pencere bilgisi: " + Window().InfoText());
    co_await ShotOfWork("lanet_pencere");
}

// ---- lifting it

Routine CurseTest::UndoInWindow()
{
    const size_t before = C().History.size();
    // The first click only opens the question; the request goes out with ConfirmOk. The size of
    // History is taken before either.
    Window().OkClicked();
    co_await Frames(2);
    Check(Window().ConfirmOpen(), "onay kutusu: " + ZelkCurse::ConfirmText());
    co_await Shot("lanet_onay");
    Window().ConfirmOk();
    co_await Answer(before);
    co_await WaitFor([this] { return !C().Water(); }, 3, "su harcandı");
    // The server's word for a success is all ones, and the window takes anything but 0 for a fault: it plays that sound.
    MarkNext("undo",
             _result && _result->Success() && _result->Before == 3 && _result->After == 2 && _result->ClientSeesError()
                 && Window().LastSound == 321,
             Format("解除诅咒: {0}; (75,1) {1}, ses {2}", Told(), C().Water() ? "dolu" : "boş", Window().LastSound));
}

Routine CurseTest::WithoutWater()
{
    // The water in the panel was spent in the window and the second one is still in the bag, so
    // the client has to refuse here.
    json.Set("clientNoWater", Refuses("su yok →", [this] { return C().Undo(); }));
    const size_t before = C().History.size();
    // Sent in spite of that refusal. The server stays silent, so an unchanged History and an
    // unchanged level 2 are the proof.
    Try(C().Undo(true));
    co_await Seconds(1.5);
    Mark("silent", C().History.size() == before && Level() == 2, "su yok: 4743 → sunucu sessiz (kod 3), lanet 2");
}

Routine CurseTest::UndoAgain()
{
    // The item still lies in the panel from the first time, so only the water has to be added.
    Sends("2. su → (75,1)", [this] { return C().AutoPut(InBag(Water)); });
    co_await WaitFor([this] { return C().Water() != nullptr; }, 4, "(75,1) dolu");
    const size_t before = C().History.size();
    Sends("4743", [this] { return C().Undo(); });
    co_await Answer(before);
    MarkNext("undo", _result && _result->Success() && _result->After == 1, "2. 解除诅咒: " + Told());
    Sends("4553 {17}", [this] { return C().ReturnToBag(); });
    // An empty panel isn't enough: Restore moves the item out of the bag, so it must have arrived
    // there.
    co_await WaitFor([this] { return C().PanelCount() == 0 && Cursed() && Cursed()->Panel == Items::ZelkPanels::Bag; }, 5,
                     "归包 → eşya çantada");
    Mark("back", C().PanelCount() == 0 && Cursed() && Cursed()->Panel == Items::ZelkPanels::Bag,
         Format("归包: panel 75 {0}, eşya {1}", C().PanelCount(), Cursed() ? Cursed()->ToString() : ""));
}

Routine CurseTest::Restore()
{
    // The cell is compared too, because SetLevel names the cell and would otherwise reach for the
    // wrong place.
    const auto worn = [this] { return Cursed() && Cursed()->Panel == Items::ZelkPanels::Equipment && Cursed()->X == _cell; };
    std::string why;
    // A refusal isn't a failure of its own here; its reason is added to the check below, which
    // goes by where the item really is.
    why = Mine().Move(Cursed(), Items::ZelkPanels::Equipment, _cell, 0).Why();
    co_await WaitFor(worn, 5, Format("yeniden giyildi ({0},{1})", int32_t(Items::ZelkPanels::Equipment), _cell));
    Mark("reequip", worn(), Format("giyim geri: {0} {1}", Cursed() ? Cursed()->ToString() : "", why));
    co_await SetLevel(0);
    if (_woreNothing) {
        Sends("başlık çıkarıldı", [this] { return inventory->Unequip(_cell); });
        // Wipe finds only what is in the bag, so the hood must have left the equipment before it
        // is deleted.
        co_await WaitFor([&] { return !worn(); }, 5, "başlık çantada");
        co_await Wipe({Hood});
    }
    Window().CloseWindow();
    co_await Frames(2);
    Check(!Window().Open(), "pencere kapandı");
}

}

}
