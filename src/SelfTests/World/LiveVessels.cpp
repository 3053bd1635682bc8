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
        undo.Later([this] { _ui->Hide(); });
        co_await EnsureLevel(30);
        co_await ShowTip();
        co_await Flags();
        co_await Awaken();
        co_await Refining();
        co_await Wear();
    }

    Routine ShowTip()
    {
        co_await EnsureItem(Kind);
        const ItemPtr vessel = ZelkInventory::Instance->FirstInBag(Kind);
        const auto bag = client->ui->Items;
        if (!vessel || !bag)
            co_return Fail("9 çantada 魂器 yok");
        _erid = vessel->Erid;
        if (!bag->BagOpen())
            bag->ToggleBag();
        bag->Redraw();
        co_await Frames(2);
        const auto cell = bag->FindCell(Bag, vessel->X, vessel->Y);
        Check(cell && cell->Item() == vessel, "9 çanta hücresi 魂器'i gösteriyor");
        if (cell)
            bag->ShowTip(cell);
        co_await Frames(2);
        Check(ItemTip::IsShown() && !ItemTip::ShownLines.empty() && Judges::IsOnScreen(ItemTip::Box),
              Format("9 魂器 ipucu açık: {0} satır, ekranın içinde", ItemTip::ShownLines.size()));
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
        Toggle();
        co_await Seconds(0.5);
        Check(!_ui->Shown() && since.ToldKey("81113:"), "9 bayrak 11 yok → pencere açılmadı + 81113");
        for (const int32_t flag : {ZelkJiLian::FlagWakeUp, ZelkJiLian::FlagCompose, ZelkJiLian::FlagEquip})
            co_await since.Ask(Format(".jilian flag {0} 1", flag), "özel bayrak");
        co_await WaitFor(
            [this] { return Module().WakeFlag() == true && Module().ComposeFlag() == true && Module().EquipFlag() == true; }, 5,
            "9a 13860 → bayrak 11, 13, 14 açık");
        Toggle();
        co_await Seconds(0.6);
        std::string locks, wanted;
        for (int32_t i = 0; i < ZelkW5CimeliaUi::SlotCount; i++) {
            locks += _ui->SlotLocked(size_t(i)) ? 'x' : 'o';
            wanted += i < Module().HatchSlots() ? 'o' : 'x';
        }
        Check(_ui->Shown() && _ui->TabWakeActive() && locks == wanted && Judges::IsOnScreen(_ui->WindowRect),
              Format("9 N düğmesi yolu → pencere açık; yuva kilitleri {0} = 13818 [4] = {1}", locks, Module().HatchSlots()));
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
        co_await Reach(ZelkJiLian::Panel, "9b BagClick → eşya uyandırma yuvasında");
        Check(since.Sent(Furnace, 20) == 1, "9b 4557 {20} gitti");
        const auto slot = size_t(Vessel()->X);
        Check(_ui->SlotHasIcon(slot) && _ui->SlotClock(slot) > 0,
              Format("9b simge ve saat örtüsü {0:0.00}", _ui->SlotClock(slot)));
        co_await Shot("9b_uyandirma");

        _ui->ClickSlot(int32_t(slot), /*right*/ true);
        co_await Seconds(0.3);
        const bool isAsked = ZelkMsgBallUi::AnswerPending(true);
        Check(isAsked, "9b sağ tık → 40263 onayı");
        co_await Reach(Bag, "9b eşya çantada");
        ZelkW5CimeliaUi::BagClick(Vessel());
        co_await Reach(ZelkJiLian::Panel, "9b+ yeniden yuvada");
        co_await since.Ask(".jilian ff 200000", "唤醒:");
        std::string why;
        Module().Roll(Vessel(), why, /*force*/ true);
        co_await WaitFor([this] { return ZelkJiLian::IsAwakened(Vessel()); }, 8, "9b+ 4557 {15} → uyandı");
        Check(int32_t(ZelkJiLian::EffectsOf(Vessel()).size()) == ZelkJiLian::ExpectedEffectCount(Kind),
              Format("9b+ {0} etki", ZelkJiLian::EffectsOf(Vessel()).size()));
        co_await Shot("9b_uyandi");
        _ui->ClickPutBack();
        co_await Reach(Bag, "9b+ «çantaya al» → uyanmış 法宝 çantada");
    }

    Routine Refining()
    {
        constexpr uint16_t closed = 26;
        _ui->ClickCompose();
        co_await Seconds(0.6);
        Check(_ui->Tab == ZelkW5CimeliaUi::Page::Compose && _ui->ComposeShown() && Judges::IsOnScreen(_ui->ComposeRect),
              Format("9c arıtma sayfası açıldı, sayaç «{0}»", _ui->CountText()));
        ZelkW5CimeliaUi::BagClick(Vessel());
        co_await Reach(ZelkW5CimeliaUi::ComposePanel, "9c BagClick → eşya arıtma yuvasında");
        Check(_ui->ComposeSlotHasIcon(size_t(Vessel()->X)), Format("9c simge çizildi; {0} satır", _ui->RowsShown));
        co_await Shot("9c_aritma_yuva");
        _ui->ClickComposePutBack();
        co_await Reach(Bag, "9c «çantaya al» → eşya çantada");
        Records since(*this);
        _ui->SetTab(ZelkW5CimeliaUi::Page::Wake);
        co_await Seconds(0.4);
        Check(!_ui->ComposeShown() && since.Sent(Protocol::Game::FmiCmd::FMI_CTOS_ER_CLOSEDLG, closed) == 1,
              "9c çıkışta uyandırma sayfası, 4553 {26}");
        Toggle();
    }

    Routine Wear()
    {
        const auto bag = client->ui->Items;
        const auto panel = ZelkW5HebiUi::Instance;
        if (!panel)
            co_return Fail("9d 合体 yuvaları yok");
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
              "9d 3 合体 yuvasının kilidi 13818 ile tutarlı");

        const int32_t returns = ZelkW5HebiUi::EquipReturns;
        ZelkW5HebiUi::BagClick(Vessel());
        co_await Seconds(0.3);
        const bool isAsked = ZelkMsgBallUi::AnswerPending(true);
        Check(isAsked, "9d bağsız eşya: 1214 bağlama onayı");
        co_await Reach(ZelkW5HebiUi::Panel, "9d eşya 合体 yuvasında");
        const auto slot = size_t(Vessel()->X);
        Check(ZelkW5HebiUi::EquipReturns == returns + 1 && panel->SlotHasIcon(slot), "9d 13790 {1,1,0}, simge çizildi");
        const auto& root = UI::ZelkW5Windows::Instance->Scaled;
        ItemTip::Show(root, panel->SlotRect(slot), Vessel()->ExcelId, ItemTip::Owned(Vessel(), ItemTip::Viewer()));
        co_await Frames(2);
        Check(ItemTip::IsShown() && !ItemTip::ShownLines.empty(),
              Format("9d takılı 法宝 ipucu kartı: {0} satır", ItemTip::ShownLines.size()));
        co_await Shot("9d_hebi_ipucu");
        ItemTip::Hide();

        ZelkW5HebiUi::ClickSlot(int32_t(slot), /*right*/ false);
        co_await Seconds(0.4);
        Check(UI::ZelkCursorItem::Held() == Vessel(), "9d yuvadan sol tık → farede");
        std::string why;
        if (const auto free = ZelkInventory::Instance->FreeBagCell())
            UI::ZelkCursorItem::PutTo(Bag, free->X, free->Y, why);
        co_await Reach(Bag, "9d fareden çantaya " + why);
    }
};

const Scenario::Entry<LiveVessels> entry({.Switch = "-zelkF2Gm", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli"});

}

}
