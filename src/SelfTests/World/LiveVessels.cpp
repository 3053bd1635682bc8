#include "Engine/Core/Application.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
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

/// A soul vessel by the windows: it wakes in the furnace, lies on the page of refining, and is worn.
class LiveVessels final : public Scenario {
public:
    static constexpr std::string_view OnlyWorn = "-zelkF2Hebi";

private:
    static constexpr int32_t Kind = 495001, Bag = Items::ZelkPanels::Bag;
    static constexpr uint16_t Move = Protocol::Game::FmiCmd::FMI_CTOS_ER_UPDATEUIITEMPOS, Furnace = 4557;
    const Engine::Ref<ZelkW5CimeliaUi> _ui = ZelkW5CimeliaUi::Instance;
    uint32_t _erid = 0;

    ItemPtr Vessel() const { return ZelkInventory::Instance->Find(_erid); }    // the server makes it anew again and again
    bool IsIn(int32_t panel) const { return Vessel() && Vessel()->Panel == panel; }

    ZelkJiLian& Module() const { return *Systems::ZelkSystems::Modules()->JiLian; }
    static void Toggle() { UI::ZelkJiLianUi::Instance->Toggle(); }
    Routine Reach(int32_t panel, std::string what)
    {
        co_await WaitFor([this, panel] { return IsIn(panel); }, 5, what);
        Module().Items.RequestPanel(panel);
        co_await Seconds(1.5);
        Check(IsIn(panel), what + ": sunucu da öyle görüyor");
    }

    Routine Steps() override
    {
        const bool isBuilt = _ui && UI::ZelkJiLianUi::Instance;
        Check(isBuilt, "9 W5 Pangu penceresi (ZelkW5CimeliaUi) + modül");
        if (!isBuilt)
            co_return;
        undo.Later([this] { _ui->Hide(); });
        co_await EnsureLevel(30);
        co_await ShowTip();
        co_await Flags();
        co_await Awaken();
        if (!Engine::Application::HasArgument(OnlyWorn))
            co_await Refining();
        co_await Wear();
    }

    Routine ShowTip()
    {
        co_await EnsureItem(Kind);
        const ItemPtr vessel = ZelkInventory::Instance->FirstInBag(Kind);
        const auto bag = client->ui->Items;
        if (!vessel || !bag)
            co_return Fail("9 魂器 ipucu: çantada 490000–499999 eşyası yok");
        _erid = vessel->Erid;
        if (!bag->BagOpen())
            bag->ToggleBag();
        bag->Redraw();
        co_await Frames(2);
        const auto cell = bag->FindCell(Bag, vessel->X, vessel->Y);
        Check(cell && cell->Item() == vessel,
              Format("9 çanta hücresi ({0}, {1}) = 魂器 {2}", vessel->X, vessel->Y, vessel->ExcelId));
        if (cell)
            bag->ShowTip(cell);
        co_await Frames(2);
        Check(ItemTip::IsShown() && !ItemTip::ShownLines.empty(),
              Format("9 魂器 ipucu (ZelkW5ItemTip) açık: {0} satır, {1}", ItemTip::ShownLines.size(),
                     ZelkJiLian::IsAwakened(vessel) ? "uyanmış" : "uyanmamış"));
        Check(Judges::IsOnScreen(ItemTip::Box), "9 ipucu ekranın içinde");
        co_await Shot("9_ruh_ipucu");
        bag->HideTip(cell);
        ItemTip::Hide();
        bag->ToggleBag();
    }

    /// Without the first flag the furnace stays closed.
    Routine Flags()
    {
        Records since(*this);
        co_await since.Ask(Format(".jilian flag {0} 0", ZelkJiLian::FlagWakeUp), "özel bayrak");
        co_await WaitFor([this] { return Module().WakeFlag() == false; }, 5, "9a bayrak 11 kapalı");
        Step("9 dal: bayrak 11 YOK (pencere açılmaz)");
        Toggle();
        co_await Seconds(0.5);
        Check(!_ui->Shown() && since.ToldKey("81113:"), "9 bayrak 11 yok → pencere açılmadı + 81113 kaydı");
        for (const int32_t flag : {ZelkJiLian::FlagWakeUp, ZelkJiLian::FlagCompose, ZelkJiLian::FlagEquip}) {
            co_await since.Ask(Format(".jilian flag {0} 1", flag), "özel bayrak");
            const auto isSet = [this, flag] { return ((Module().SpecialFlags.value_or(0) >> flag) & 1) != 0; };
            co_await Await(isSet, 5);
            Check(isSet(), Format("9a «.jilian flag {0} 1» → 13860 geldi, bayraklar 0x{1:X}; sohbet «{2}»", flag,
                                  Module().SpecialFlags.value_or(0), since.answer));
        }
        Step("9 dal: bayrak 11 VAR (pencere açılır)");
        Step(Format("9 13818 yuva sayıları geldi: 唤醒 {0}, 合体 {1}", Module().HatchSlots(), Module().EquipSlots()));
        Toggle();
        co_await Seconds(0.6);
        std::string locks, wanted;
        for (int32_t i = 0; i < ZelkW5CimeliaUi::SlotCount; i++) {
            locks += _ui->SlotLocked(size_t(i)) ? 'x' : 'o';
            wanted += i < Module().HatchSlots() ? 'o' : 'x';
        }
        Check(_ui->Shown() && _ui->TabWakeActive(),
              "9 N düğmesi yolu (ZelkJiLianUi.Toggle) → pencere açık, uyanış sekmesi etkin");
        Check(Judges::IsOnScreen(_ui->WindowRect), "9 pencere ekranın içinde");
        Check(locks == wanted,
              Format("9 6 yuvanın kilidi 13818 ile tutarlı (唤醒 {0}; görülen {1})", Module().HatchSlots(), locks));
        std::vector<std::string> slots;
        for (int32_t i = 0; i < ZelkW5CimeliaUi::SlotCount; i++)
            slots.push_back(Module().Slot(i).ToString());
        Step("9 yuvalardaki eşyalar: " + Base::Join(slots, " | "));
        co_await Shot("9_pangu");
        Toggle();
        co_await Seconds(0.3);
        Check(!_ui->Shown(), "9 ikinci tık kapatır");
    }

    Routine Awaken()
    {
        Toggle();
        co_await Seconds(0.6);
        Records since(*this);
        ZelkW5CimeliaUi::BagClick(Vessel());
        co_await Reach(ZelkJiLian::Panel, "9b yuvaya koyma");
        const auto slot = size_t(Vessel()->X);
        Check(since.Sent(Furnace, 20) == 1,
              Format("9b BagClick ({0} #{1}) → 4212 (→ 46, {2}, 0) + 4557 {{20}} gitti", Kind, _erid, slot));
        const JiLian::ZelkJiLianSlot view = Module().Slot(int32_t(slot));
        Check(_ui->SlotHasIcon(slot), "9b eşya panel 46'da: " + view.ToString());
        Check(_ui->SlotClock(slot) > 0, Format("9b saat örtüsü {0:0.000} (süre {1:0} sn, kalan {2:0} sn)", _ui->SlotClock(slot),
                                               view.Duration, view.Remaining));
        co_await Shot("9b_uyandirma");

        _ui->ClickSlot(int32_t(slot), /*right*/ true);
        co_await Seconds(0.3);
        const bool isAsked = ZelkMsgBallUi::AnswerPending(true);
        Check(isAsked, "9b sağ tık → 40263 onayı");
        co_await Reach(Bag, "9b sağ tık ve onay → eşya çantada");
        ZelkW5CimeliaUi::BagClick(Vessel());
        co_await Reach(ZelkJiLian::Panel, "9b+ yeniden yuvada");
        co_await since.Ask(".jilian ff 200000", "唤醒:");
        std::string why;
        Module().Roll(Vessel(), why, /*force*/ true);
        co_await Await([this] { return ZelkJiLian::IsAwakened(Vessel()); }, 8);
        const auto effects = int32_t(ZelkJiLian::EffectsOf(Vessel()).size());
        Check(ZelkJiLian::IsAwakened(Vessel()) && effects == ZelkJiLian::ExpectedEffectCount(Kind),
              Format("9b+ «.jilian ff» + 4557 {{15}} → uyandı: {0} #{1}, {2} etki", Kind, _erid, effects));
        co_await Shot("9b_uyandi");
        _ui->ClickPutBack();
        co_await Reach(Bag, "9b+ «çantaya al» → uyanmış 法宝 çantada");
    }

    Routine Refining()
    {
        constexpr uint16_t closed = 26;
        Check(_ui->Shown() && _ui->TabComposeActive(), "9c pencere açık, arıtma sekmesi etkin (bayrak 13)");
        _ui->ClickCompose();
        co_await Seconds(0.6);
        Check(_ui->Tab == ZelkW5CimeliaUi::Page::Compose && _ui->ComposeShown(),
              Format("9c arıtma sayfası açıldı (açıklama {0} «{1}», sayaç «{2}»)", _ui->ExplainTextId, _ui->ExplainText,
                     _ui->CountText()));
        Check(Judges::IsOnScreen(_ui->ComposeRect), "9c arıtma sayfası ekranın içinde");
        co_await Shot("9c_aritma");
        ZelkW5CimeliaUi::BagClick(Vessel());
        co_await Reach(ZelkW5CimeliaUi::ComposePanel, "9c ana yuvaya koyma");
        Check(_ui->ComposeSlotHasIcon(size_t(Vessel()->X)),
              Format("9c eşya panel 31'de (yuva {0}), simge çizildi; satır {1}, yıldız «{2}»", Vessel()->X, _ui->RowsShown,
                     _ui->StarText()));
        co_await Shot("9c_aritma_yuva");
        _ui->ClickComposePutBack();
        co_await Reach(Bag, "9c «çantaya al» → eşya çantada");
        Records since(*this);
        _ui->SetTab(ZelkW5CimeliaUi::Page::Wake);
        co_await Seconds(0.4);
        Check(!_ui->ComposeShown() && since.Sent(Protocol::Game::FmiCmd::FMI_CTOS_ER_CLOSEDLG, closed) == 1,
              "9c çıkışta uyandırma sayfası, 4553 {26} (arıtma sayfası kapandı)");
        Toggle();
    }

    Routine Wear()
    {
        const auto bag = client->ui->Items;
        const auto panel = ZelkW5HebiUi::Instance;
        Check(bool(panel), "9d 合体 yuvaları (ZelkW5HebiUi, karakter penceresi) + modül");
        if (!panel)
            co_return;
        Chat(".petequip 2");
        co_await WaitFor([this] { return Module().EquipSlots() == 2; }, 5, "9d 13818 [2] = 2");
        if (!bag->EquipOpen())
            bag->ToggleEquip();
        undo.Later([bag] {
            if (bag->EquipOpen())
                bag->ToggleEquip();
        });
        co_await Seconds(0.6);
        Check(!panel->SlotLocked(0) && !panel->SlotLocked(1) && panel->SlotLocked(2),
              Format("9d karakter penceresi açık; 3 合体 yuvasının kilidi 13818 [2] = {0} ile tutarlı", Module().EquipSlots()));
        co_await Shot("9d_hebi_yuvalar");

        const int32_t returns = ZelkW5HebiUi::EquipReturns;
        ZelkW5HebiUi::BagClick(Vessel());
        co_await Seconds(0.3);
        const bool isAsked = ZelkMsgBallUi::AnswerPending(true);
        Check(isAsked, "9d bağsız eşya: 1214 bağlama onayı → «Tamam» (eşya kalıcı bağlanır)");
        co_await Reach(ZelkW5HebiUi::Panel, "9d yuvaya takma");
        const auto slot = size_t(Vessel()->X);
        Check(ZelkW5HebiUi::EquipReturns == returns + 1, "9d 13790 yanıtları: {1,1,0} takma geldi");
        Check(panel->SlotHasIcon(slot), Format("9d eşya panel 29'da (yuva {0}), simge çizildi", slot));
        const auto& root = UI::ZelkW5Windows::Instance->Scaled;
        ItemTip::Show(root, panel->SlotRect(slot), Vessel()->ExcelId, ItemTip::Owned(Vessel(), ItemTip::Viewer()));
        co_await Frames(2);
        Check(ItemTip::IsShown() && !ItemTip::ShownLines.empty(),
              Format("9d takılı 法宝 ipucu kartı: {0} satır", ItemTip::ShownLines.size()));
        co_await Shot("9d_hebi_ipucu");
        ItemTip::Hide();

        ZelkW5HebiUi::ClickSlot(int32_t(slot), /*right*/ false);
        co_await Seconds(0.4);
        Check(UI::ZelkCursorItem::Held() == Vessel(), Format("9d yuvadan sol tık → fare (#{0})", _erid));
        std::string why;
        if (const auto free = ZelkInventory::Instance->FreeBagCell())
            UI::ZelkCursorItem::PutTo(Bag, free->X, free->Y, why);
        co_await Reach(Bag, "9d fareden çantaya geri" + why);
    }
};

const Scenario::Entry<LiveVessels> entry({.Switch = "-zelkF2Gm", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli"});
const Scenario::Entry<LiveVessels>
    onlyWorn({.Switch = LiveVessels::OnlyWorn, .Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli"});

}

}
