/*
 * Takes soul vessels through their windows on a live server. LiveFurnace opens and closes the
 * furnace window under both states of its permission flag and looks at the tip of a vessel in the
 * bag; LiveVessels turns on the flags, puts a vessel into the furnace and takes it out, wakes one,
 * lays it on the page of refining, then wears it and takes it off. The common base finds vessels
 * and compares the client's view with the server's. Items are followed by their erid, since the
 * objects are replaced, and each stage has to return its vessel to the bag, where the next one
 * looks for it.
 */
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "SelfTests/World/LivePart.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Forge/ZelkJiLianUi.h"
#include "UI/Forge/ZelkW5CimeliaUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5HebiUi.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using Items::ZelkInventory;
using JiLian::ZelkJiLian;
using UI::ZelkMsgBallUi;
using UI::ZelkW5CimeliaUi;
using UI::ZelkW5HebiUi;
namespace ItemTip = UI::ZelkW5ItemTip;

namespace {

/// Parts around soul vessels: a module, the furnace's two windows, and the bag.
class VesselPart : public LivePart {
protected:
    static constexpr int32_t Bag = Items::ZelkPanels::Bag, Young = 495001;
    static constexpr uint16_t Move = Protocol::Game::FmiCmd::FMI_CTOS_ER_UPDATEUIITEMPOS, Furnace = 4557, Answer = 13790,
                              ItemTold = 13324, FlagsTold = 13860;
    // Both windows are looked up once, when the object is made, and may be null. The furnace steps
    // test them before they open anything.
    const Engine::Ref<ZelkW5CimeliaUi> _ui = ZelkW5CimeliaUi::Instance;
    const Engine::Ref<UI::ZelkJiLianUi> _legacy = UI::ZelkJiLianUi::Instance;

    static ZelkJiLian& Module() { return *Systems::ZelkSystems::Modules()->JiLian; }
    // Flags that have not arrived count as 0, so unknown reads as off. With 0x2800, bits 11 and 13
    // are on and bit 14 is off.
    static bool IsSet(int32_t flag) { return ((Module().SpecialFlags.value_or(0) >> flag) & 1) != 0; }
    /// The server makes an item anew again and again.
    static ItemPtr Now(uint32_t erid) { return ZelkInventory::Instance->Find(erid); }
    // False for an item that is gone, so callers can wait on it without a test for null.
    static bool IsIn(uint32_t erid, int32_t panel) { return Now(erid) && Now(erid)->Panel == panel; }
    static std::string Place(uint32_t erid)
    {
        const ItemPtr item = Now(erid);
        return item ? Format("panel {0} ({1}, {2})", item->Panel, item->X, item->Y) : "kayıp";
    }
    // A move can go out as the plain command or as CmdMoveItems. Both are counted, so a check for
    // exactly one move holds whichever form was used.
    static int32_t Moves(const Records& since) { return since.Sent(Move) + since.Sent<Net::CmdMoveItems>(); }

    /// What the server has said about vessels.
    static std::string Heard(const Records& since) { return Answers(since, {ItemTold, Answer, FlagsTold}); }

    /// One from the bag that this character can use; the highest grade comes last.
    static ItemPtr FindVessel(bool isAwake)
    {
        ItemPtr best;
        // The smallest tuple wins: first those that are not IsGod, then the upper row, then the
        // left column. One that is IsGod at (0, 0) loses to another at column 3, row 2. Wear
        // relies on this: if it gets one that is IsGod, the bag has no other that fits.
        const auto rank = [](const ItemPtr& item) { return std::tuple(ZelkW5HebiUi::IsGod(item->ExcelId), item->Y, item->X); };
        for (const ItemPtr& item : ZelkInventory::Instance->Bag())
            if (ZelkJiLian::IsCimelia(item) && ZelkJiLian::IsAwakened(item) == isAwake && Module().CanControl(item)
                && (!best || rank(item) < rank(best)))
                best = item;
        return best;
    }
    /// The kind that a game master would hand out; 0: the game has none.
    static int32_t KindToGrant()
    {
        if (Items::ZelkItemDb::Get(Young))
            return Young;
        // If Young is missing, the lowest id from 495000 upwards is taken. Only when that range is
        // empty does the second round find one from 490000 to 494999.
        for (const int32_t first : {495000, 490000})
            for (int32_t id = first; id <= 499999; id++)
                if (Items::ZelkItemDb::Get(id))
                    return id;
        return 0;
    }

    /// The server's view of a panel, once it had the time to disagree.
    static Routine Settle(int32_t panel, double pause)
    {
        // The client shows a move before the server has agreed. Asking for the panel again and
        // pausing lets a refusal put the item back, so a look at its place after this call tells
        // more than one right after the click.
        Module().Items.RequestPanel(panel);
        co_await Seconds(pause);
    }

    std::string WrongLocks(int32_t open) const
    {
        std::vector<std::string> wrong;
        // Slots below the open count must be unlocked and the rest locked: with 2 open, slots 0
        // and 1 are free and 2 to 5 locked. Both numbers are compared as unsigned, so a negative
        // count expects no slot to be locked.
        for (int32_t i = 0; i < ZelkW5CimeliaUi::SlotCount; i++)
            if (_ui->SlotLocked(size_t(i)) != (uint32_t(i) >= uint32_t(open)))
                wrong.push_back(Format("{0}: {1}", i, _ui->SlotLocked(size_t(i)) ? "kilitli" : "açık"));
        // Empty when every slot agrees, which callers use as the verdict; otherwise the
        // differences come ready to be appended to a message.
        return wrong.empty() ? "" : " — fark: " + Base::Join(wrong, "; ");
    }
};

/// The window of the furnace opens only with the server's permission; a vessel in the bag explains itself.
class LiveFurnace final : public VesselPart {
    Routine Steps() override
    {
        const bool isBuilt = _ui && _legacy && Systems::ZelkSystems::Modules();
        Check(isBuilt, "9 W5 Pangu penceresi (ZelkW5CimeliaUi) + modül");
        if (!isBuilt)
            co_return;
        // Set up before the first opening, so that the window is hidden whichever way the steps
        // end.
        undo.Later([this] { _ui->Hide(); });
        // The flag goes off first and on last, so the refusal is seen in between and the account
        // is left with the window allowed for the opening that follows.
        if (IsGiven(WithGm)) {    // both ways
            Records since(*this);
            co_await since.Ask(Format(".jilian flag {0} 0", ZelkJiLian::FlagWakeUp), "özel bayrak");
            // WakeFlag may hold no value. Comparing it with false is not the same as negating it:
            // an unknown flag does not pass for a closed one, and the wait goes on.
            co_await WaitFor([] { return Module().WakeFlag() == false; }, 5, "9 bayrak 11 kapalı");
            co_await Open();
            co_await since.Ask(Format(".jilian flag {0} 1", ZelkJiLian::FlagWakeUp), "özel bayrak");
            co_await WaitFor([] { return Module().WakeFlag() == true; }, 5, "9 bayrak 11 açık");
        }
        co_await Open();
        co_await ShowTip();
    }

    Routine Open()
    {
        // Toggle would close a window that is already shown, so it is hidden first and given a
        // frame.
        if (_ui->Shown()) {
            _ui->Hide();
            co_await Frames(1);
        }
        // Read before the toggle, because this state decides which of the two outcomes is right.
        const auto flag = Module().WakeFlag();
        Step(Format("9 13818 yuva sayıları {0}; özel bayraklar {1} (bayrak 11: {2})",
                    Module().PetNums ? Format("geldi: 唤醒 {0}", Module().HatchSlots()) : "gelmedi",
                    Module().SpecialFlags ? Format("0x{0:X}", *Module().SpecialFlags) : "gelmedi",
                    flag ? Format("{0}", *flag) : "bilinmiyor"));
        // Recording starts before the toggle, so that the notice 81113 falls into it.
        Records since(*this);
        _legacy->Toggle();
        co_await Seconds(0.5);
        // Only a known false counts as forbidden. If the flag has not arrived, the optional is not
        // equal to false and the window is expected to open.
        if (flag == false) {
            Step("9 dal: bayrak 11 YOK (pencere açılmaz)");
            Check(!_ui->Shown() && !_legacy->Open() && since.ToldKey("81113:"),
                  "9 bayrak 11 yok → pencere açılmadı + 81113 kaydı");
            co_return;
        }
        Step("9 dal: bayrak 11 VAR (pencere açılır)");
        Check(_ui->Shown() && _legacy->Open() && _ui->TabWakeActive(),
              "9 N düğmesi yolu (ZelkJiLianUi.Toggle) → pencere açık, uyanış sekmesi etkin");
        Check(Judges::IsOnScreen(_ui->WindowRect), "9 pencere ekranın içinde");
        std::vector<int32_t> locked;
        std::vector<std::string> slots;
        for (int32_t i = 0; i < ZelkW5CimeliaUi::SlotCount; i++) {
            slots.push_back(Module().Slot(i).ToString());
            if (_ui->SlotLocked(size_t(i)))
                locked.push_back(i);
        }
        // The lock of each slot is drawn by the window, while the number of open slots comes from
        // the module. The comparison shows whether the window followed it.
        const std::string wrong = WrongLocks(Module().HatchSlots());
        Check(wrong.empty(), Format("9 6 yuvanın kilidi 13818 ile tutarlı (唤醒 {0}; kilitli: {1}){2}", Module().HatchSlots(),
                                    List(locked, ","), wrong));
        Step("9 yuvalardaki eşyalar: " + Base::Join(slots, " | "));
        co_await Shot("9_pangu");
        _legacy->Toggle();
        co_await Seconds(0.3);
        Check(!_ui->Shown() && !_legacy->Open(), "9 ikinci tık kapatır");
    }

    static ItemPtr AnyVessel()
    {
        // Any vessel by its id will do for a tip, awake or not and whether or not this character
        // could use it; FindVessel is stricter.
        const auto is = [](const Items::ZelkItem& item) { return ZelkJiLian::IsCimeliaId(item.ExcelId); };
        const Items::ItemList vessels = ZelkInventory::Instance->Search(Bag, is);
        return vessels.empty() ? nullptr : vessels.front();
    }

    Routine ShowTip()
    {
        const auto bag = client->ui->Items;
        if (!AnyVessel() && IsGiven(WithGm)) {
            // The two obstacles are told apart before a grant is tried: no such kind in the table,
            // or no cell to put it in.
            if (KindToGrant() == 0)
                Step("9 GM: eşya tablosunda 490000–499999 eşyası yok");
            else if (ZelkInventory::Instance->FreeBagCells() == 0)
                Step("9 GM: çantada boş hücre yok");
            else
                co_await GrantItem(KindToGrant(), "9");
            co_await Frames(1);
        }
        const ItemPtr vessel = AnyVessel();
        // With a game master the bag should have been filled above, so an empty one is a failure;
        // without one it is merely a skip.
        if (!vessel && IsGiven(WithGm))
            co_return Fail("9 魂器 ipucu: çantada 490000–499999 eşyası yok (GM .item getirmedi)");
        if (!vessel)
            co_return Skip("9 魂器 ipucu", "çantada 490000–499999 eşyası yok; -zelkF2Gm ile eklenir");
        const bool wasOpen = bag->BagOpen();
        if (!wasOpen)
            bag->ToggleBag();
        co_await Frames(1);
        // The cell is looked up in what the window has drawn, so a vessel granted a moment ago
        // needs a redraw and two frames before FindCell.
        bag->Redraw();
        co_await Frames(2);
        const auto cell = bag->FindCell(Bag, vessel->X, vessel->Y);
        // Position alone is not enough: the cell must hold the very item, by its erid, or the tip
        // would be about another one.
        const bool isShown = cell && cell->Item() && cell->Item()->Erid == vessel->Erid;
        Check(isShown, Format("9 çanta hücresi ({0}, {1}) = 魂器 {2}", vessel->X, vessel->Y, vessel->ExcelId));
        if (isShown) {
            bag->ShowTip(cell);
            co_await Frames(2);
            const auto& lines = ItemTip::ShownLines;
            Check(ItemTip::IsShown() && !lines.empty(),
                  Format("9 魂器 ipucu (ZelkW5ItemTip) açık: {0} satır, {1}, ilk «{2}»", lines.size(),
                         ZelkJiLian::IsAwakened(vessel) ? "uyanmış" : "uyanmamış", Short(ItemTip::ShownText(), 40)));
            Check(Judges::IsOnScreen(ItemTip::Box), "9 ipucu ekranın içinde");
            co_await Shot("9_ruh_ipucu");
            bag->HideTip(cell);
            ItemTip::Hide();
        }
        // The bag is closed only if this routine opened it; one that was open before stays open.
        if (!wasOpen && bag->BagOpen())
            bag->ToggleBag();
    }
};

/// A soul vessel by the windows: it wakes in the furnace, lies on the page of refining, and is worn. A game master helps it along.
class LiveVessels final : public VesselPart {
    Routine Steps() override
    {
        // The steps change the account, so they run only with one of the two switches; without
        // them the part ends quietly.
        if (!IsGiven(WithGm) && !IsGiven(OnlyWorn))
            co_return;
        Check(Systems::ZelkSystems::Modules(), "9a 祭炼炉 modülü");
        if (!Systems::ZelkSystems::Modules())
            co_return;
        // This is registered before WakeUp has tested the window, which is why the undo tests the
        // pointer itself.
        undo.Later([this] {
            if (_ui)
                _ui->Hide();
        });
        co_await EnsureLevel(30);
        co_await Flags();
        // With OnlyWorn the furnace and the page of refining are left out, but the flags, the
        // slots and an awake vessel are still provided, because Wear needs all three.
        if (!IsGiven(OnlyWorn))
            co_await WakeUp();
        Chat(".petequip 3");
        Step("9d GM: «.petequip 3»");
        co_await Seconds(1.5);
        Step(Format("9d 13818 [2] = {0}", Module().EquipSlots()));
        // Runs before Refine and Wear, as both take an awake vessel from the bag and make none
        // themselves.
        co_await Awaken();
        if (!IsGiven(OnlyWorn))
            co_await Refine();
        co_await Wear();
    }

    std::string LastChatLine() const
    {
        const auto chat = client->ui->Chat;
        return chat && chat->LineCount() > 0 ? chat->LineAt(chat->LineCount() - 1).Shown() : "";
    }

    Routine Flags()
    {
        constexpr int32_t flags[] = {ZelkJiLian::FlagWakeUp, ZelkJiLian::FlagCompose, ZelkJiLian::FlagEquip};
        const auto all = [] { return Module().SpecialFlags ? Format("0x{0:X}", *Module().SpecialFlags) : "gelmedi"; };
        Step(Format("9a başlangıç bayrakları {0} (11 uyandırma {1}, 13 arıtma {2}, 14 合体 {3})", all(), IsSet(flags[0]),
                    IsSet(flags[1]), IsSet(flags[2])));
        bool isOpened = false;
        for (const int32_t flag : flags) {
            // A flag that is already on is left alone, so the closing remark about what stays on
            // speaks only of those turned on in this run.
            if (IsSet(flag)) {
                Step(Format("9a bayrak {0} zaten açık", flag));
                continue;
            }
            Records since(*this);
            Chat(Format(".jilian flag {0} 1", flag));
            // The flag is awaited, not the command's echo in the chat: only the server's 13860
            // shows that this session knows of it.
            co_await Await([flag] { return IsSet(flag); }, 5);
            co_await Seconds(0.3);
            // Becomes true with the first flag that really came on and stays so. A flag that fails
            // does not end the loop, since each later stage tests the flags it needs.
            isOpened = isOpened || IsSet(flag);
            Check(IsSet(flag),
                  IsSet(flag)
                      ? Format("9a «.jilian flag {0} 1» → 13860 geldi ({1} ileti), bayraklar {2}; sohbet «{3}»", flag,
                               since.Received(FlagsTold), all(), LastChatLine())
                      : Format("9a bayrak {0}: sunucu yanıtı yok (5 sn): 13860 {1} ileti, gelen [{2}], sohbet «{3}» — komut "
                               "işlendiyse yeniden girişte etkin olur; bu oturum bayrak-yok dalında kalır",
                               flag, since.Received(FlagsTold), Heard(since), LastChatLine()));
        }
        Step(Format("9a bayraklar {0}: 11 {1}, 13 {2}, 14 {3}{4}", all(), IsSet(flags[0]), IsSet(flags[1]), IsSet(flags[2]),
                    isOpened ? " (bu koşuda açılanlar hesapta KALIR; «.jilian flag <bit> 0» kapatır)" : ""));
        Step("9a 13818 yuva sayıları "
             + (Module().PetNums ? Format("[{0}] (唤醒 [4] = {1}, 合体 [2] = {2})", List(*Module().PetNums, ","),
                                          Module().HatchSlots(), Module().EquipSlots())
                                 : "gelmedi"));
    }

    /// Into the furnace, and out again before it woke.
    Routine WakeUp()
    {
        const bool isBuilt = _ui && _legacy && ZelkInventory::Instance;
        Check(isBuilt, "9b W5 Pangu penceresi + modül + envanter");
        // Missing windows and a missing flag end here alike; the check above tells which of the
        // two it was.
        if (!isBuilt || !IsSet(ZelkJiLian::FlagWakeUp))
            co_return Fail("9b uyandırma: bayrak 11 yok (9a açamadı)");
        // Toggles only a hidden window, as toggling an open one would close it.
        if (!_ui->Shown())
            _legacy->Toggle();
        co_await Seconds(0.6);
        Check(_ui->Shown() && _ui->TabWakeActive() && _ui->Tab != ZelkW5CimeliaUi::Page::Compose,
              Format("9b bayrak 11 ile N yolu → pencere açık, uyandırma sayfası (sayfa {0})", int32_t(_ui->Tab)));
        if (!_ui->Shown())
            co_return;
        const int32_t hatch = Module().HatchSlots();
        const std::string wrong = WrongLocks(hatch);
        Check(wrong.empty(), Format("9b 6 yuvanın kilidi 13818 [4] = {0} ile tutarlı{1}", hatch, wrong));
        // The bag is searched first and a grant made only if it has no sleeping vessel. The search
        // is repeated afterwards, so the one found has passed the same tests for use.
        if (!FindVessel(/*isAwake*/ false)) {
            co_await GrantItem(KindToGrant(), "9b");
            co_await Seconds(0.5);
        }
        const ItemPtr vessel = FindVessel(false);
        if (!vessel)
            co_return Fail("9b yuvaya koyma: çantada bu seviyenin kullanabildiği uyanmamış 魂器 yok (GM .item de getirmedi)");
        // Without a free slot the click could send nothing, and the report would blame the client;
        // this case is named separately.
        const auto free = Module().FreeSlot(ZelkW5CimeliaUi::SlotCount);
        if (!free)
            co_return Fail(Format("9b yuvaya koyma: açık boş uyandırma yuvası yok (açık {0})", hatch));
        // The erid is kept, not the pointer: after the server's answer the item is looked up anew
        // with Now.
        const uint32_t erid = vessel->Erid;
        Records since(*this);
        bool isRejected = false;
        // Subscribed before the click, or an early refusal would be missed. The handler writes to
        // the local above by reference; that local is declared first, so it outlives the
        // subscription. Refusals of other items are left out by their erid.
        const Base::Subscription rejection = Module().PlaceRejected.Subscribe(
            [&isRejected, erid](const ItemPtr& item, int32_t) { isRejected = isRejected || item->Erid == erid; });
        const bool isTaken = ZelkW5CimeliaUi::BagClick(vessel);
        co_await Frames(1);
        // Putting a vessel in takes two messages, the move and then 4557 with 20. Either one
        // missing or sent twice is a failure on the client's side.
        const int32_t moves = Moves(since), begins = since.Sent(Furnace, 20);
        if (!isTaken || moves != 1 || begins != 1)
            co_return Fail(
                Format("9b yuvaya koyma: istemci göndermedi (BagClick {0}, 4212 {1}, 4557 {{20}} {2}); son bildirim: {3}",
                       isTaken, moves, begins, LastNotice()));
        Check(true, Format("9b BagClick ({0} #{1}) → 4212 (→ 46, {2}, 0) + 4557 {{20}} gitti", vessel->ExcelId, erid, *free));
        // A refusal ends this wait early; without one the 1.5 seconds simply pass, and the panel
        // is then asked for.
        co_await Await([&] { return isRejected; }, 1.5);
        co_await Settle(ZelkJiLian::Panel, 2);
        if (isRejected || !IsIn(erid, ZelkJiLian::Panel))
            co_return Fail(Format("9b yuvaya koyma: sunucu reddetti: eşya {0}, PlaceRejected {1}, gelen [{2}], son bildirim: {3}",
                                  Place(erid), isRejected, Heard(since), LastNotice()));
        // The slot comes from where the item lies now, not from the free one found before the
        // click.
        const auto slot = size_t(Now(erid)->X);
        _ui->Refresh();
        co_await Frames(2);
        const JiLian::ZelkJiLianSlot view = Module().Slot(int32_t(slot));
        Check(view.Item && view.Item->Erid == erid && _ui->SlotHasIcon(slot),
              Format("9b eşya panel 46'da: {0} (13324 {1} ileti, gelen [{2}])", view.ToString(), since.Received(ItemTold),
                     Heard(since)));
        // The clock can be judged only if the duration is known. With 0 its cover has no meaning,
        // and the failure names the source of the configuration instead.
        if (view.Duration > 0)
            Check(_ui->SlotClock(slot) > 0, Format("9b saat örtüsü {0:0.000} (süre {1:0} sn, kalan {2:0} sn)",
                                                   _ui->SlotClock(slot), view.Duration, view.Remaining));
        else
            Fail("9b saat örtüsü denetlenmedi: uyandırma süresi bilinmiyor (cfg " + ZelkJiLian::CfgSource() + ")");
        co_await Shot("9b_uyandirma");

        // From here the count holds only the way out. Without it the move into the furnace would
        // make it 2.
        since.Mark();
        _ui->ClickSlot(int32_t(slot), /*right*/ true);
        co_await Seconds(0.3);
        // Answers the open question with yes and tells whether there was one. Without the answer
        // the vessel would stay in its slot.
        const bool isAsked = ZelkMsgBallUi::AnswerPending(true);
        co_await Await([erid] { return IsIn(erid, Bag); }, 5);
        // A late refusal would put the vessel back into the furnace, so the panel is asked for
        // before the place is judged.
        co_await Settle(ZelkJiLian::Panel, 1);
        Check(isAsked && IsIn(erid, Bag) && Moves(since) == 1,
              Format("9b sağ tık → 40263 onayı ({0}) → eşya çantada ({1}, 4212 {2}, gelen [{3}])", isAsked, Place(erid),
                     Moves(since), Heard(since)));
        _ui->Hide();
    }

    /// There is an awakened one in the bag, if need be by turning the server's clocks on.
    Routine Awaken()
    {
        const std::string what = "9b+ uyanmış 法宝 üretme: ";
        // One that is already awake spares the grant and the change of the server's clocks.
        if (const ItemPtr awake = FindVessel(/*isAwake*/ true))
            co_return Step(Format("9b+ çantada uyanmış 法宝 var: {0} #{1} → üretim gerekmedi", awake->ExcelId, awake->Erid));
        if (!IsSet(ZelkJiLian::FlagWakeUp))
            co_return Fail(what + "bayrak 11 yok");
        std::string why;
        // The module is opened and given time, so that the count below is about the server's
        // furnace and not about an unfilled panel.
        Try(Module().Open());
        co_await Seconds(1.5);
        const auto sleeping =
            std::ranges::count_if(Module().InHatch(), [](const ItemPtr& item) { return !ZelkJiLian::IsAwakened(item); });
        // The command that moves the clocks would act on whatever lies in the furnace, so a vessel
        // of the player's that is still asleep there stops this routine.
        if (sleeping > 0)
            co_return Fail(what + Format("panel 46'da sayan {0} eşya var; «.jilian ff» onları da ilerletirdi", sleeping));
        if (!FindVessel(false))
            co_await GrantItem(KindToGrant(), "9b+");
        const ItemPtr vessel = FindVessel(false);
        if (!vessel)
            co_return Fail(what + "çantada uyanmamış 魂器 yok");
        const uint32_t erid = vessel->Erid;
        Records since(*this);
        // Kept to report how many answers came during this attempt alone: 4 before and 6 after are
        // 2.
        const int32_t returns = Module().Returns;
        if (!Taken(Module().Place(vessel), why))
            co_return Fail(what + "yuvaya konamadı: " + why);
        // Place has moved the vessel on the client's side; what counts before the clocks are
        // touched is whether the server left it there.
        co_await Settle(ZelkJiLian::Panel, 1.5);
        if (!IsIn(erid, ZelkJiLian::Panel))
            co_return Fail(what + "sunucu yuvaya koymayı reddetti (gelen [" + Heard(since) + "])");
        Chat(".jilian ff 200000");
        co_await Seconds(1.2);
        Step("9b+ GM: «.jilian ff 200000» → sohbet «" + LastChatLine() + "»");
        // The item is looked up again for the roll, since it may have been replaced when it was
        // put in.
        const bool isSent = Taken(Module().Roll(Now(erid), /*force*/ true), why);
        const auto isAwake = [erid] { return Now(erid) && ZelkJiLian::IsAwakened(Now(erid)); };
        // Success is read from the item itself. The answers are kept for the report and don't
        // decide.
        co_await Await(isAwake, 8);
        const auto& last = Module().LastReturn;
        const std::string answer = last ? Format("{{{0},{1},{2}}}", last->Op, last->Success, last->Error) : "yok";
        if (!isAwake()) {
            Fail(what
                 + Format("sunucu yanıtı yok / ret (8 sn): 4557 {{15}} {0}, 13790 {1} yanıt (son {2}), gelen [{3}]",
                          isSent ? "gitti" : "gitmedi: " + why, Module().Returns - returns, answer, Heard(since)));
            // The vessel is taken out again after a failure. Left asleep in the furnace, it would
            // be counted at the start of the next run and stop it.
            Try(Module().TakeOut(Now(erid)));
            co_return co_await Seconds(1);
        }
        const auto effects = int32_t(ZelkJiLian::EffectsOf(Now(erid)).size());
        // An awake item with the wrong number of effects fails here; the expected number depends
        // on its kind.
        Check(effects == ZelkJiLian::ExpectedEffectCount(Now(erid)->ExcelId),
              Format("9b+ «.jilian ff» + 4557 {{15}} → uyandı: {0} #{1}, {2} etki (13790 son {3})", Now(erid)->ExcelId, erid,
                     effects, answer));
        if (!_ui->Shown())
            _ui->Show();
        co_await Seconds(0.4);
        co_await Shot("9b_uyandi");
        // Back to the bag, because FindVessel searches nowhere else and the next stages would not
        // see it in the furnace.
        _ui->ClickPutBack();
        co_await Await([erid] { return IsIn(erid, Bag); }, 5);
        Check(IsIn(erid, Bag), "9b+ «çantaya al» → uyanmış 法宝 çantada (" + Place(erid) + ")");
        _ui->Hide();
    }

    Routine Refine()
    {
        constexpr uint16_t closed = 26;
        const bool isBuilt = _ui && _legacy;
        Check(isBuilt, "9c W5 Pangu penceresi + modül");
        if (!isBuilt)
            co_return;
        // The page lies inside the furnace window, so flag 13 for the page is not enough: without
        // flag 11 the window does not open.
        if (!IsSet(ZelkJiLian::FlagCompose) || !IsSet(ZelkJiLian::FlagWakeUp))
            co_return Fail(std::string("9c arıtma sayfası: ")
                           + (IsSet(ZelkJiLian::FlagCompose) ? "bayrak 11 yok: pencere açılmaz" : "bayrak 13 yok (9a açamadı)"));
        if (!_ui->Shown())
            _legacy->Toggle();
        co_await Seconds(0.6);
        const bool isOpen = _ui->Shown() && _ui->TabComposeActive();
        Check(isOpen, "9c pencere açık, arıtma sekmesi etkin (bayrak 13)");
        if (!isOpen)
            co_return;
        // This record spans the whole visit, from before the page opens to after the window has
        // closed. LayMain keeps one of its own for the moves.
        Records visit(*this);
        _ui->ClickCompose();
        co_await Seconds(0.6);
        Check(_ui->Tab == ZelkW5CimeliaUi::Page::Compose && _ui->ComposeShown(),
              Format("9c arıtma sayfası açıldı (açıklama {0} «{1}», sayaç «{2}»)", _ui->ExplainTextId, _ui->ExplainText,
                     _ui->CountText()));
        Check(Judges::IsOnScreen(_ui->ComposeRect), "9c arıtma sayfası ekranın içinde");
        co_await Shot("9c_aritma");
        // LayMain may give up at several points; the way out of the page is checked all the same.
        co_await LayMain();
        _ui->SetTab(ZelkW5CimeliaUi::Page::Wake);
        co_await Seconds(0.4);
        const auto closings = [&visit, closed] { return visit.Sent(Protocol::Game::FmiCmd::FMI_CTOS_ER_CLOSEDLG, closed); };
        Check(_ui->Tab == ZelkW5CimeliaUi::Page::Wake && !_ui->ComposeShown(), "9c çıkışta uyandırma sayfası");
        // Leaving the page must send exactly one 4553 with 26. Both places in the text take the
        // same number.
        Check(closings() == 1, Format("9c 4553 {{26}} (arıtma sayfası kapandı) sayımı: {0} (toplam {0})", closings()));
        if (_ui->Shown())
            _legacy->Toggle();
        co_await Seconds(0.3);
        // The total is told once more but not judged: it shows whether closing the window sent
        // another one.
        Step(Format("9c pencere kapandıktan sonra 4553 {{26}} toplam {0}", closings()));
    }

    Routine LayMain()
    {
        const ItemPtr vessel = FindVessel(/*isAwake*/ true);
        if (!vessel)
            co_return Fail("9c ana yuvaya koyma: uyanmış 法宝 yok (GM ile de üretilemedi)");
        const uint32_t erid = vessel->Erid;
        Records since(*this);
        // The same click that fills the furnace in WakeUp has to lead to panel 31 here, because
        // the page of refining is the one shown.
        const bool isTaken = ZelkW5CimeliaUi::BagClick(vessel);
        co_await Frames(1);
        if (!isTaken || Moves(since) != 1)
            co_return Fail(Format("9c ana yuvaya koyma: istemci göndermedi (BagClick {0}, 4212 {1}); son bildirim: {2}", isTaken,
                                  Moves(since), LastNotice()));
        // The client has already moved the item at this point, before the server could answer.
        // This check covers that half, the one after Settle the other.
        Check(IsIn(erid, ZelkW5CimeliaUi::ComposePanel),
              Format("9c BagClick ({0} #{1}) → 4212 (→ 31, {2}, 0) gitti", vessel->ExcelId, erid, Now(erid) ? Now(erid)->X : -1));
        co_await Settle(ZelkW5CimeliaUi::ComposePanel, 2);
        if (!IsIn(erid, ZelkW5CimeliaUi::ComposePanel))
            co_return Fail(Format("9c ana yuvaya koyma: sunucu reddetti: eşya {0}, gelen [{1}], son bildirim: {2}", Place(erid),
                                  Heard(since), LastNotice()));
        _ui->RefreshCompose();
        co_await Frames(2);
        const auto slot = size_t(Now(erid)->X);
        Check(_ui->ComposeSlotHasIcon(slot),
              Format("9c eşya panel 31'de (yuva {0}), simge çizildi; satır {1}, yıldız «{2}» (13324 {3} ileti, gelen [{4}])",
                     slot, _ui->RowsShown, _ui->StarText(), since.Received(ItemTold), Heard(since)));
        co_await Shot("9c_aritma_yuva");
        // Counts only the move back; together with the first one it would be 2.
        since.Mark();
        _ui->ClickComposePutBack();
        co_await Await([erid] { return IsIn(erid, Bag); }, 5);
        // The page's panel is asked for again, so that a refused return shows as an item that is
        // no longer in the bag.
        co_await Settle(ZelkW5CimeliaUi::ComposePanel, 1);
        Check(IsIn(erid, Bag) && Moves(since) == 1, "9c «çantaya al» → eşya çantada (" + Place(erid) + ")");
    }

    // ---- worn

    Routine Wear()
    {
        const auto bag = client->ui->Items;
        const auto panel = ZelkW5HebiUi::Instance;
        Check(bag && panel, "9d 合体 yuvaları (ZelkW5HebiUi, karakter penceresi) + modül");
        if (!bag || !panel)
            co_return;
        if (!IsSet(ZelkJiLian::FlagEquip))
            co_return Fail("9d 合体: bayrak 14 yok (9a açamadı)");
        // The window is closed at the end only if it was opened here. The undo asks again whether
        // it is open, since toggling a closed one would open it.
        if (!bag->EquipOpen()) {
            bag->ToggleEquip();
            undo.Later([bag] {
                if (bag->EquipOpen())
                    bag->ToggleEquip();
            });
        }
        co_await Seconds(0.6);
        panel->Refresh();
        co_await Frames(1);
        const int32_t open = Module().EquipSlots();
        std::vector<std::string> wrong;
        for (int32_t i = 0; i < ZelkW5HebiUi::SlotCount; i++)
            if (panel->SlotLocked(size_t(i)) != (i >= open))
                wrong.push_back(Format("{0}: {1}", i, panel->SlotState(size_t(i))));
        Check(bag->EquipOpen() && wrong.empty(),
              Format("9d karakter penceresi açık; 3 合体 yuvasının kilidi 13818 [2] = {0} ile tutarlı{1}", open,
                     wrong.empty() ? "" : " — fark: " + Base::Join(wrong, "; ")));
        co_await Shot("9d_hebi_yuvalar");

        const std::string what = "9d yuvaya takma: ";
        const ItemPtr vessel = FindVessel(/*isAwake*/ true);
        if (open == 0)
            co_return Fail(what + "açık 合体 yuvası yok (13818 [2] = 0)");
        if (!vessel)
            co_return Fail(what + "uyanmış 法宝 yok (GM ile de üretilemedi)");
        // Such a vessel would be turned away by the slot. FindVessel ranks them last, so getting
        // one means that no other awake and usable vessel is in the bag.
        if (ZelkW5HebiUi::IsGod(vessel->ExcelId))
            co_return Fail(
                what
                + Format("çantadaki tek uyanmış 法宝 bir tanrı biçimi ({0}); 合体 yuvasına girmez (91530)", vessel->ExcelId));
        co_await PutOn(vessel, what);
        // The item's place decides, not how PutOn ended. It also returns early when the answer is
        // missing and the client still shows the vessel as worn; taking it off is tried then too.
        if (IsIn(vessel->Erid, ZelkW5HebiUi::Panel))
            co_await TakeOff(vessel->Erid);
    }

    // Both parameters are copies, held in the routine's frame while it waits.
    Routine PutOn(ItemPtr vessel, std::string what)
    {
        const auto panel = ZelkW5HebiUi::Instance;
        const uint32_t erid = vessel->Erid;
        // EquipReturns is shared by the whole window class and keeps growing, so only a rise above
        // this value belongs to the click below.
        const int32_t returns = ZelkW5HebiUi::EquipReturns;
        Records since(*this);
        const bool isTaken = ZelkW5HebiUi::BagClick(vessel);
        co_await Seconds(0.3);
        // An item that is not bound yet raises a question first, and the move goes out only after
        // the yes. The moves are therefore counted after this block.
        if (ZelkMsgBallUi::AnswerPending(true)) {
            Step("9d bağsız eşya: 1214 bağlama onayı → «Tamam» (eşya kalıcı bağlanır)");
            co_await Seconds(0.2);
        }
        if (!isTaken || Moves(since) != 1)
            co_return Fail(
                what
                + Format("istemci göndermedi (BagClick {0}, 4212 {1}); son bildirim: {2}", isTaken, Moves(since), LastNotice()));
        Check(IsIn(erid, ZelkW5HebiUi::Panel),
              Format("9d BagClick ({0} #{1}) → 4212 (→ 29, {2}, 0) gitti", vessel->ExcelId, erid, Now(erid) ? Now(erid)->X : -1));
        const auto isWorn = [returns] { return ZelkW5HebiUi::EquipReturns > returns; };
        co_await Await(isWorn, 5);
        // Comes after up to 5 seconds of waiting and adds 2, which are the 7 seconds named in the
        // failure text below.
        co_await Settle(ZelkW5HebiUi::Panel, 2);
        std::vector<std::string> answers;
        // Collects the 13790 answers since the click with their three numbers, so that the report
        // shows what was said and not just that something was.
        for (const Net::NetEvent& event : since.received)
            if (const auto* const raw = event.As<Net::RawGameEvent>(); raw && raw->Msg.Cmd == Answer)
                answers.push_back(Format("{{{0},{1},{2}}}", raw->Msg.Para1, raw->Msg.Para2, raw->Msg.Para3));
        // Only the rise of the counter is judged. Whether an answer with 26 came as well is told
        // in the text and has no say.
        Check(isWorn(), Format("9d 13790 yanıtları: {0} ({{1,1,0}} takma {1}, {{26,1,0}} {2})",
                               answers.empty() ? "yok" : Base::Join(answers, " "), isWorn() ? "geldi" : "GELMEDİ",
                               since.Received(Answer, 26) > 0 ? "geldi" : "gelmedi"));
        // Two different failures: here the server has put the vessel back. In the next test it
        // still lies in the panel, but no answer confirms it, so only the client believes in it.
        if (!IsIn(erid, ZelkW5HebiUi::Panel))
            co_return Fail(
                what
                + Format("sunucu reddetti: eşya {0}, gelen [{1}], son bildirim: {2}", Place(erid), Heard(since), LastNotice()));
        if (!isWorn())
            co_return Fail(what
                           + Format("sunucu yanıtı yok (7 sn): giden 4212 {0}, gelen [{1}] — eşya yalnız istemcide panel 29'da "
                                    "görünüyor",
                                    Moves(since), Heard(since)));
        const auto slot = size_t(Now(erid)->X);
        panel->Refresh();
        co_await Frames(1);
        Check(panel->SlotHasIcon(slot), Format("9d eşya panel 29'da (yuva {0}), simge çizildi", slot));

        const auto& root = UI::ZelkW5Windows::Instance->Scaled;
        // The tip is called up directly at the slot's rectangle, with the data of the item as it
        // is now and of the one who looks at it.
        ItemTip::Show(root, panel->SlotRect(slot), Now(erid)->ExcelId, ItemTip::Owned(Now(erid), ItemTip::Viewer()));
        co_await Frames(2);
        const std::string title = Game::ZelkTexts::Format(Game::ZelkTexts::Get(9378)).Shown();
        // A card with lines is enough to pass. Whether the title is among them is only reported.
        Check(ItemTip::IsShown() && !ItemTip::ShownLines.empty(),
              Format("9d takılı 法宝 ipucu kartı: {0} satır, «9378» başlığı («{1}») {2}", ItemTip::ShownLines.size(), title,
                     !title.empty() && Base::Contains(ItemTip::ShownText(), title) ? "VAR" : "YOK"));
        co_await Shot("9d_hebi_ipucu");
        ItemTip::Hide();
    }

    Routine TakeOff(uint32_t erid)
    {
        Records since(*this);
        // The item is read without a test for null. Wear has just found it in the panel, with no
        // wait in between, and any other caller must make sure of the same.
        ZelkW5HebiUi::ClickSlot(Now(erid)->X, /*right*/ false);
        co_await Seconds(0.4);
        const ItemPtr held = UI::ZelkCursorItem::Held();
        // The text for a full bag; Taken gets the same string to fill in if the move itself is
        // tried.
        std::string why = "boş hücre yok";
        const auto free = ZelkInventory::Instance->FreeBagCell();
        // The chain stops at the first thing missing: something on the cursor, the right item, a
        // free cell. PutTo runs only when all three are there, so no other item is dropped by
        // mistake.
        const bool isPut = held && held->Erid == erid && free && Taken(UI::ZelkCursorItem::PutTo(Bag, free->X, free->Y), why);
        co_await Await([erid] { return IsIn(erid, Bag); }, 5);
        co_await Settle(ZelkW5HebiUi::Panel, 1);
        // A sent move is not enough and neither is the place alone: the vessel must have been put
        // down here and still be in the bag after the server's view came.
        const bool isBack = isPut && IsIn(erid, Bag);
        Check(isBack, Format("9d yuvadan sol tık → fare ({0}) → çantaya geri ({1}, 4212 {2}{3})",
                             held ? Format("#{0}", held->Erid) : "boş", Place(erid), Moves(since),
                             isBack ? "" : ", PutTo: " + why + " / son bildirim: " + LastNotice()));
    }
};

const Scenario::Entry<LiveFurnace> furnace({.Kind = ScenarioKind::Hosted, .Host = LivePart::Host, .Order = 9});
// Carries order 10, although its messages are numbered 9a to 9d as a continuation of the furnace
// part.
const Scenario::Entry<LiveVessels> vessels({.Kind = ScenarioKind::Hosted, .Host = LivePart::Host, .Order = 10});
// The same class once more, bound to its own switch and given no order. The steps see that switch
// through IsGiven and leave out the furnace and the refining.
const Scenario::Entry<LiveVessels> onlyWorn({.Switch = LivePart::OnlyWorn, .Kind = ScenarioKind::Hosted, .Host = LivePart::Host});

}

}
