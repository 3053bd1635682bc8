/*
 * Receives the server's requests through its On handlers and keeps one guide at a time in
 * _pending. The horse and bag-extend events go straight to Start with their guide, and a click on
 * a bag item ends the balloon. Four followers and the subscription to bag clicks tie it to the
 * modules and the bag.
 */
#pragma once

#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::Game {
class ZelkRide;
class ZelkScriptPanels;
}

namespace Zelk::Items {
class ZelkInventory;
class ZelkItem;
}

namespace Zelk::Ztl {
class ZelkZtl;
}

namespace Zelk::UI {

class ZelkItemCell;

/// Opens the windows that the server asks for, and points at the things in the bag that its guides speak of.
class ZelkW5ServerPanels : public ZelkW5HostedWin {
public:
    enum class Guide : int32_t { None, Horse, BagExtend, SkillBook, FaBaoWakeUp, FaBaoUpdate };
    static constexpr int32_t DataHorse = 7, DataBagExtend = 13211, DataSkillBook = 13212, DataFaBaoWakeUp = 132391,
                             DataFaBaoUpdate = 132392;
    static bool BagGuideData(int32_t data);    // of a balloon

    // The caller owns the result. The host is kept as a reference, so it must outlive the object
    // built here.
    static std::unique_ptr<ZelkW5ServerPanels> Build(ZelkW5Windows& host) { return std::make_unique<ZelkW5ServerPanels>(host); }
    explicit ZelkW5ServerPanels(ZelkW5Windows& host);
    void Tick() override;

    void OnTaskList(uint32_t task);
    void OnCharacter();
    void OnViewMode();
    void OnJiLianPage(uint32_t panel);
    void OnHousecarlList();
    void OnBagOpen(bool second);
    void OnZtl(int32_t page);

    // The number that comes with the event is not used here or in OnBagExtend; the guide alone
    // decides what happens.
    void OnHorse(uint32_t) { Start(Guide::Horse); }
    void OnBagExtend(uint32_t) { Start(Guide::BagExtend); }
    void OnSkillBook(uint32_t item);
    void OnFaBao(int32_t kind, uint32_t value);
    void OnBagItemClick() { EndBalloon(); }

    int32_t QuestOpens = 0, CharacterOpens = 0, ViewModeOpens = 0, JiLianOpens = 0, BagOpens = 0, ZtlOpens = 0;
    int32_t SkillBookGuides = 0, FaBaoGuides = 0;
    std::string LastGuide;    // what came of it

private:
    Ref<ZelkBagUi> Bag() const;
    bool BagOpen() const;
    int32_t BagTab() const;
    void Start(Guide guide);
    void Try(Guide guide);
    // Takes the guide by reference, so a call can change the value that its caller goes on to use.
    static std::shared_ptr<Items::ZelkItem> TakeTarget(Guide& guide);
    void WatchBag();
    void WatchBalloon();
    void EndBalloon();

    ZelkW5Windows& _host;
    ZelkW5Follower<Items::ZelkInventory> _inventory;
    ZelkW5Follower<Ztl::ZelkZtl> _forge;
    ZelkW5Follower<Game::ZelkRide> _ride;
    ZelkW5Follower<Game::ZelkScriptPanels> _panels;
    Base::Subscription _bagClicks;

    // None means that no guide is waiting.
    Guide _pending = Guide::None;
    // Negative at the start, before a frame has been noted.
    int64_t _reopenFrame = -1;    // the guide is tried after it
    Ref<ZelkItemCell> _cell;
    uint32_t _erid = 0;
    int32_t _tab = 0;
    bool _bagWasOpen = false;
};

}
