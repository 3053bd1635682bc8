#pragma once

#include "Features/Items/ZelkBoxSpin.h"
#include "Game/Modules/ZelkModule.h"

namespace Zelk::Items {

/// A treasure chest that is open: its contents lie on a ring, and the server has chosen the prize among them.
class ZelkSuperBox : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;
    using Record = Protocol::Game::ItemWholeInfo;
    using Chest = std::optional<Protocol::Game::ItemBoxInfo>;

    static constexpr int32_t Panel = 148, RingSlots = 16;
    static constexpr uint16_t SubSuccess = 0, SubBeginGuess = 2, SubOverGuess = 3, SubGiveAward = 4, SubOpenBox = 5,
                              SubItemShort = 7, SubMoneyShort = 8, SubDataError = 9, SubNoSpace = 11, SubRepeatOpen = 12,
                              SubExceptGiveFail = 14;
    static constexpr uint32_t ExpendMoney = 0xFFFFFFFF, ExpendSpecial = 0xFFFFFFFE,
                              ExpendNone = 0xFFFFFFFD;    // else a kind of item
    static constexpr uint32_t ConfirmItemText = 2891, ConfirmMoneyText = 2892, CloseConfirmText = 6508, BoxInUseText = 6494;
    static constexpr uint32_t NoBox = UINT32_MAX;
    enum class Confirm { None = 0, Text = 1, EmptyBox = 2, DataError = 3 };

    std::vector<Record> Items;
    bool HasDefault = false;    // the first of them stands in the centre
    int32_t RandPos = 0;
    bool Special = false;
    int32_t SpecialOpenNum = 0;    // today
    uint32_t BoxExcelId = NoBox;
    bool AutoSpin = false, WindowOpen = false, Guessed = false;
    int32_t Opens = 0;
    Base::Event<> Shown, Closed;

    const Record* RingItem(int32_t slot) const;    // null: none
    const Record* DefaultItem() const { return HasDefault && !Items.empty() ? &Items.front() : nullptr; }
    const Record* WonItem() const { return RingItem(RandPos); }
    static int32_t SpecialOpenLimit();
    bool StartHidden() const { return Special && SpecialOpenNum > SpecialOpenLimit(); }

    static Confirm ConfirmOf(const Chest& box, uint32_t& textId, int32_t& number, uint32_t& item);    // what to ask first
    static int32_t OpenCheck(const Chest& box, bool bagHasPlace, int32_t money, const std::function<int32_t(int32_t)>& itemCount,
                             uint32_t& info, uint32_t& missing);
    static std::string LocalData(uint32_t info, uint32_t missing);    // as the server would send it with that code

    void SendOpen(uint32_t erid);
    void BeginGuess();
    void CloseBox();
    void ClearWindow();

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    void Ask(uint16_t code, uint32_t id, std::string_view note);
    void OnContents(const Protocol::Game::SPackMessage& m);
    void OnResult(const Protocol::Game::SPackMessage& m);
};

}
