/*
 * Checks what one press of Escape closes. A layer is registered under a key with an order, a test
 * for being open, a closer and perhaps the time it opened; a press takes Modal before Popup before
 * Window, and the latest one among equals. The Typing and SwallowAll hooks are asked before the
 * layers. The registry and the hooks are static, so the fixture takes its own entries out again.
 */
#include "Engine/Core/Time.h"
#include "Stage.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

struct Esc : KitStage {
    struct Thing {
        bool Open = false;
        float At = 0;
    };
    std::array<Thing, 4> Things;
    std::vector<std::string> Closed;

    void Register(Thing& thing, int32_t order, std::string name, bool stamped = true)
    {
        thing.Open = true;
        // These callbacks outlive the call. The closer therefore copies name, while thing refers
        // to an element of Things, which lives as long as the fixture.
        ZelkW5Esc::Register(
            &thing, order, [&] { return thing.Open; },
            [&, name] {
                thing.Open = false;
                Closed.push_back(name);
                return true;
            },
            stamped ? std::function<float()>([&] { return thing.At; }) : nullptr);
    }
    bool Press()
    {
        // The answer to a press is kept for the whole frame, so a new press needs a new frame.
        Frames();
        return ZelkW5Esc::Press();
    }
    ~Esc() override
    {
        // The address of a Thing is its key, and the callbacks point into Things, so they must
        // leave the registry before the array goes.
        for (Thing& thing : Things)
            ZelkW5Esc::Unregister(&thing);
        ZelkW5Esc::SwallowAll = ZelkW5Esc::Typing = {};
        ZelkW5Esc::CancelTyping = {};
    }
};

TEST_F(Esc, ClosesOneThingAPressInTheirOrder)
{
    Register(Things[0], ZelkW5Esc::Window, "old window");
    Register(Things[1], ZelkW5Esc::Window, "new window");
    Register(Things[2], ZelkW5Esc::Popup, "menu");
    Register(Things[3], ZelkW5Esc::Modal, "box");
    // The old window keeps the time 0, so the new one counts as opened later and closes before it.
    Things[1].At = 12.5f;
    for (int i = 0; i < 4; i++) {
        EXPECT_TRUE(Press());
        EXPECT_TRUE(ZelkW5Esc::Press()) << "the others of this frame get the same answer";
        EXPECT_EQ(Closed.size(), size_t(i + 1));
        // The mark tells the system menu that this frame's press is used up. When nothing was
        // open, as in the last press below, the mark must not be set.
        EXPECT_EQ(ZelkSystemMenuUi::_escUsedFrame, Engine::Time::Frame());
    }
    EXPECT_EQ(Closed, (std::vector<std::string>{"box", "menu", "new window", "old window"}));
    EXPECT_FALSE(Press());
    EXPECT_NE(ZelkSystemMenuUi::_escUsedFrame, Engine::Time::Frame()) << "the system menu may have it";
}

TEST_F(Esc, OneWindowThatStaysKeepsNoOtherOpen)
{
    Register(Things[0], ZelkW5Esc::Window, "old window");
    // This window says it closed but stays open, and with 9.0 it is the latest. CloseWindows must
    // still go on to the old window, and it leaves the modal box alone. The key is &Things[1], so
    // the destructor removes this layer too.
    ZelkW5Esc::Register(&Things[1], ZelkW5Esc::Window, [] { return true; }, [] { return true; }, [] { return 9.0f; });
    Register(Things[2], ZelkW5Esc::Modal, "box");
    ZelkW5Esc::CloseWindows();
    EXPECT_EQ(Closed, std::vector<std::string>{"old window"});
}

TEST_F(Esc, SeesItselfWhatOpenedLast)
{
    Register(Things[0], ZelkW5Esc::Window, "first", false);
    Register(Things[1], ZelkW5Esc::Window, "second", false);
    Things[0].Open = false;
    Frames();
    // Neither window gives a time, so the registry has to notice for itself. Tick sees the first
    // one closed; when it is open again in a later frame, it counts as the latest.
    ZelkW5Esc::Tick();
    Frames();
    Things[0].Open = true;
    EXPECT_TRUE(Press());
    EXPECT_EQ(Closed, std::vector<std::string>{"first"});
}

TEST_F(Esc, HooksComeFirst)
{
    Register(Things[0], ZelkW5Esc::Modal, "box");
    bool typing = true;
    ZelkW5Esc::Typing = [&] { return typing; };
    ZelkW5Esc::CancelTyping = [&] { typing = false; };
    // This press ends the typing and the next one is swallowed, so the box behind them stays open
    // through both.
    EXPECT_TRUE(Press());
    EXPECT_FALSE(typing);
    EXPECT_EQ(ZelkW5Esc::LastWinner(), ZelkW5Esc::Owner(ZelkW5Esc::Typed));
    ZelkW5Esc::SwallowAll = [] { return true; };
    EXPECT_TRUE(Press());
    EXPECT_EQ(ZelkW5Esc::LastWinner(), ZelkW5Esc::Owner(ZelkW5Esc::Swallowed));
    EXPECT_TRUE(Closed.empty());
}

TEST_F(Esc, ForgetsWindowsThatAreGone)
{
    Press();    // those of other tests
    const Ref<Box> window = ZelkW5Ui::TL("Window", &Game->Box(), 0, 0, 10, 10);
    // The layer reports itself open forever and has no closer. It has to vanish with its box:
    // after DestroyNow a press finds nothing, and the count drops by one.
    ZelkW5Esc::Register(window, ZelkW5Esc::Window, [] { return true; }, {});
    const size_t before = ZelkW5Esc::Layers().size();
    window->MyNode().DestroyNow();
    EXPECT_FALSE(Press());
    EXPECT_EQ(ZelkW5Esc::Layers().size(), before - 1);
}

TEST_F(Esc, TellsWatchingWindowsWhetherThePressWasTheirs)
{
    const auto take = [&](bool thingOpen) {
        Engine::Input::PutKey(Engine::Key::Escape, true);
        Frames();
        // Track says whether the thing is open in this frame, and Take then tells whether the
        // press belongs to it, so the order matters. A closed thing gets no press.
        ZelkW5Esc::Track(&Things[0], thingOpen);
        const bool taken = ZelkW5Esc::Take(&Things[0]);
        Engine::Input::PutKey(Engine::Key::Escape, false);
        Frames();
        return taken;
    };
    EXPECT_FALSE(take(false));
    EXPECT_TRUE(take(true));
    // The word of Track wears off: two silent frames later the thing still gets the press, after a
    // third it doesn't.
    ZelkW5Esc::Track(&Things[0], true);
    Frames(2);
    EXPECT_TRUE(ZelkW5Esc::PressForTest());
    Frames(1);
    EXPECT_FALSE(ZelkW5Esc::PressForTest()) << "it said nothing for three frames";
}

TEST_F(Esc, RemembersWhenAQuestionOfAWindowWasClosed)
{
    bool box = true, window = true;
    // The comma expression closes the box and then returns true. Box and window are both open, the
    // box goes first, and ModalEscFrame is marked for its press but not for the window's.
    ZelkW5EscOrder::DepotBox.Set(&box, [&] { return box; }, [&] { return box = false, true; });
    ZelkW5EscOrder::DepotWin.Set(&window, [&] { return window; }, [&] { return window = false, true; });
    Frames();
    EXPECT_TRUE(ZelkW5EscOrder::Press());
    EXPECT_FALSE(box);
    EXPECT_TRUE(window);
    EXPECT_EQ(ZelkW5EscOrder::ModalEscFrame, Engine::Time::Frame());
    Frames();
    EXPECT_TRUE(ZelkW5EscOrder::Press());
    EXPECT_NE(ZelkW5EscOrder::ModalEscFrame, Engine::Time::Frame());
    EXPECT_FALSE(window);
    // The slots are static and their callbacks refer to locals of this test, so they are emptied
    // before it returns.
    ZelkW5EscOrder::DepotBox.Set({}, {}, {});
    ZelkW5EscOrder::DepotWin.Set({}, {}, {});
}

}
