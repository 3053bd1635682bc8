/*
 * Declares the storage of one connection: reaching it at a keeper or from afar, its password,
 * moving items in and out, and its money, rows and tabs. The items themselves live in the
 * ZelkEcoItems store shared by the modules of the same link, so a change made elsewhere on that
 * link shows here too. Requests give back a refusal with its reason, while the server's messages
 * arrive through OnEvent and results go out by the events. The open flag, one waiting password
 * request and the pacing are private state.
 */
#pragma once

#include "Base/Refusal.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Features/Travel/ZelkNpcPanelOpener.h"
#include "Game/Modules/Requests.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Protocol/Game/Items/DepotMessages.h"

namespace Zelk::Economy {

/// The player's storage: its tabs, money and password. The items are those of ZelkEcoItems.
class ZelkDepot : public Systems::ZelkModule {
public:
    static constexpr int32_t DefaultNpcExcel = 31116, PasswordMin = 1, PasswordMax = 8, FlagFirstOpenDepot = 30;
    // The range is taken from the panel opener rather than written again, so the two cannot drift
    // apart.
    static constexpr float TalkRange = World::ZelkNpcPanelOpener::TalkRange, KeyMapWaitSeconds = 15;
    // Either cap fits 32 bits, but a sum need not: 2000000000 + 2000000000 passes 2147483647,
    // hence the 64-bit type.
    static constexpr int64_t MaxMoneyInPlayer = 2000000000, MaxPointInPlayer = 100000000;
    static constexpr uint32_t FirstOpenTipTextId = 66980, TabOpenedText = 93660;
    static constexpr const char* NotPremiumText = "This action requires premium privilege.";
    static constexpr const char* LockNeedsPremiumText = "This action requires premium privilege";
    static constexpr auto DepotLineGold = Protocol::Game::DepotLimits::LineGold;

    // The store is made here if no module of the link has asked for it before. The link owns it,
    // so the reference must not be used once the link is gone.
    explicit ZelkDepot(Systems::ZelkLink& link) : ZelkModule(link), Items(ZelkEcoItems::For(link)), _keepers(link, "depo") {}

    ZelkEcoItems& Items;
    bool NeedPassword = false, HasPassword = false;
    int32_t OpenTabs = 0, TabSwitch = 2, UserVipLevel = 0, OpenCount = 0;
    int32_t Slots = -1;    // usable cells of the first tab; -1: not told yet
    // Money starts at -1, which sets "unknown" apart from an empty store; points start at 0 and
    // make no such distinction.
    int64_t DepotMoney = -1, DepotPoint = 0;
    int32_t LastMoneyResult = -1, LastPasswordResult = -1, PasswordMenuState = 0;
    uint32_t DepotGuideItem = 0;
    int32_t DepotGuideStep = 0;

    Base::Event<int32_t> Opened, TabOpened;
    Base::Event<> Closed, PasswordRequired;
    Base::Event<bool> PasswordVerified;
    Base::Event<int32_t, const std::string&> PasswordResult, MoneyResult;
    Base::Event<uint32_t> DepotGuideStarted;

    bool IsOpen() const { return _open; }
    Base::Refusal OpenAtNpc(uint32_t npcCrid, int32_t row = 0);    // 0: the nearest keeper
    uint32_t NearestNpc(int32_t excelId) const { return _keepers.Nearest(excelId); }
    Base::Refusal Close();
    void RemoteButton();
    void OpenRemote();

    // ---- The password: ZelkDepot.Password.cpp. A request waits until the server has sent its keypad.
    Base::Refusal Verify(const std::string& password);
    // The optional keeps "no repeat given" apart from a repeat that was entered blank.
    Base::Refusal SetPassword(const std::string& password, std::optional<std::string> repeat = {});
    Base::Refusal ChangePassword(const std::string& oldPassword, const std::string& newPassword, const std::string& repeat);
    Base::Refusal ClearPassword(const std::string& oldPassword);
    void CancelPassword();
    static uint32_t PasswordTextId(int32_t err, int32_t para3, int32_t menuState);
    void Tick(double now) override;

    // ---- Items. A negative cell is the first free one.
    Base::Refusal Deposit(const ItemPtr& item, int32_t tab = 0, int32_t dx = -1, int32_t dy = -1);
    Base::Refusal Withdraw(const ItemPtr& item, int32_t bx = -1, int32_t by = -1);
    Base::Refusal Split(const ItemPtr& item, int32_t dstPanel, int32_t dx, int32_t dy, int32_t count);
    bool Sort(int32_t tab);
    // An unknown tab is mapped to panel -1 and looked up under that number.
    ItemList Tab(int32_t tab) const { return Items.InPanel(PanelOfTab(tab)); }
    bool IsUsableCell(int32_t panel, int32_t x, int32_t y) const;
    std::optional<ZelkCell> FreeCell(int32_t tab) const;
    static int32_t PanelOfTab(int32_t tab);    // -1: no such tab
    static bool IsDepotCellPanel(int32_t panel) { return Items::ZelkPanels::IsDepot(panel); }
    static bool IsBagSource(int32_t panel) { return Items::ZelkPanels::IsBagSource(panel); }
    static bool IsActiveAmulet(const ItemPtr& item);

    // ---- Money, rows and tabs
    Base::Refusal DepositMoney(int64_t money, int64_t points = 0);
    Base::Refusal WithdrawMoney(int64_t money, int64_t points = 0);
    void WithdrawMoneyUnchecked(int32_t money);
    int64_t PlayerPoints() const;    // -1: not known
    // Stores the figure as it comes, without a check or an event; -1 puts it back to unknown.
    void SetPlayerPoints(int64_t points) { _points = points; }
    static int32_t LineGold(int32_t cells);    // the price of the next row; -1: there is none
    bool AddLineConfirmed();
    bool AwaitsLine() const { return _line.Waits(Link.Now()); }
    Base::Refusal OpenNextTab();
    bool TabOpenAllowed(int32_t tabNumber) const;
    static bool AddWearHouseOn();
    // True for 1, 4, 8, 16, 32 and 64. 6 fails for having two bits, 128 for its size, and 2 is
    // left out by name. The last test matters for the lowest int32_t, which is below 64 and has a
    // single bit once cast.
    static bool IsTabResultBit(int32_t v) { return v != 2 && v <= 64 && std::has_single_bit(uint32_t(v)) && v > 0; }
    static uint32_t MoneyTextId(int32_t r);
    static UI::ZelkUiNotify::Kind MoneyKind(int32_t r)
    {
        // 7 still gives a modal notice and 8 a floating one; negative results count as modal too.
        return r <= 7 ? UI::ZelkUiNotify::Kind::Modal : UI::ZelkUiNotify::Kind::Floating;
    }
    static std::string MoneyText(int32_t r, std::string_view data, int32_t lineGold);

    ItemPtr TakeFirstOpenTip(std::optional<uint64_t> specialFlags, int32_t panel = -1);
    // Resets the step alone; DepotGuideItem keeps its value.
    void EndDepotGuide() { DepotGuideStep = 0; }

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    using Message = Protocol::Game::SPackMessage;

    // Declaring the destructor takes away the implicit move, so moving a request would copy both
    // strings. It is therefore held by pointer, which can be handed on or reset without a copy.
    struct PasswordRequest {
        uint16_t Cmd;
        std::string New, Old;
        double At;
        ~PasswordRequest();
    };
    Base::Refusal Queue(uint16_t cmd, const std::string& fresh, const std::string& old);
    Base::Refusal Change(const std::string& old, const std::string& fresh, const std::string& repeat);
    void Send(const PasswordRequest& request);
    void OnPasswordAnswer(int32_t error, uint16_t code);

    static Base::ToldNo Warn(uint32_t text, std::string_view rule, std::initializer_list<Base::FormatValue> values = {},
                             NoticeKind kind = NoticeKind::Warning);    // on any connection
    Base::Refusal MoveMoney(bool deposit, int64_t money, int64_t points);
    void Shut();
    void OnMessage(const Message& m);
    void OnPanel(const Message& m);
    void OnMoney(const Message& m);
    void OnTabBit(uint16_t bit);
    void Report(const Message& m, int32_t lineGold);

    World::ZelkNpcPanelOpener _keepers;
    // Room for one request; putting another in destroys the one before.
    std::unique_ptr<PasswordRequest> _waiting;
    Systems::Pace _sortPace{1}, _line{Systems::AnswerWithin};
    int64_t _points = -1;
    bool _open = false, _tipSent = false;
};

}
