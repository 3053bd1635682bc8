#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Game {

/// Hears which panel a script of the server wants open, and tells the window that has it. Some are read by others.
class ZelkScriptPanels : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    enum Panel : int32_t {
        HonorActive = 7,    // the character window
        HousecarlItem = 28,
        HousecarlCompose = 31,
        ComposeSelPro = 44,
        CimeliaHatch = 46,
        Lottery = 103,
        TaskList = 131,
        SuperBox = 148,
        TeamFbLevel = 158,
        ViewMode = 166,
    };
    static constexpr uint32_t NoWakeFlagText = 81113;

    Base::Event<uint32_t> TaskListRequested;    // the task, or 0xFFFFFFFF
    Base::Event<> CharacterRequested;
    Base::Event<> ViewModeRequested;
    Base::Event<> HousecarlListRequested;
    Base::Event<> ProSelectRequested;
    Base::Event<uint32_t> JiLianPageRequested;    // the panel
    Base::Event<int32_t, uint16_t, uint16_t> UnhandledPanel;

    struct Request {
        int32_t Panel;
        uint16_t Para2, Para3;
        bool operator==(const Request&) const = default;
    };
    static constexpr size_t MostKept = 200;
    std::deque<Request> Unhandled;    // the last ones
    std::deque<int32_t> Opened;       // the last ones
    int32_t DeadPanels = 0;           // asked for, but there is no such window

    static bool TakenElsewhere(int32_t panel);

protected:
    void OnEvent(const Net::NetEvent& e) override;

private:
    void Open(int32_t panel, const std::string& line);
    void OnUnhandled(const Protocol::Game::SPackMessage& m);
};

}
