/*
 * Drives the event system with made-up mouse, touch, wheel and key input and checks which nodes
 * hear what, and in which order. Small handler components append pieces such as "Button down, " to
 * one global text. The fixture's helpers put an input, run a frame of 20 ms and hand back what was
 * heard, emptying the text. So an expectation covers what came since the last reading, and a
 * helper whose result is dropped throws its events away. An input has to be put before the frame
 * that is to see it.
 */
#include "Engine/Ui/EventSystem.h"

#include "Base/Clock.h"
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

// Global because the handlers below know their node but not the fixture; the fixture's constructor
// empties it, so nothing is carried from one test into the next.
std::string heard;

void Hear(const Component& who, const char* what) { heard += who.MyNode().Name + " " + what + ", "; }
std::string Heard() { return std::exchange(heard, {}); }

struct Hover : Component, EnterHandler, ExitHandler {
    void PointerEntered(PointerEvent&) override { Hear(*this, "entered"); }
    void PointerLeft(PointerEvent&) override { Hear(*this, "left"); }
};
struct Pressable : Component, DownHandler, UpHandler, ClickHandler {
    void PointerDown(PointerEvent&) override { Hear(*this, "down"); }
    void PointerUp(PointerEvent&) override { Hear(*this, "up"); }
    void PointerClicked(PointerEvent& e) override
    {
        Hear(*this, e.Button == PointerButton::Left ? e.Clicks > 1 ? "double click" : "click" : "other click");
    }
};
struct Draggable : Component, BeginDragHandler, DragHandler, EndDragHandler {
    void DragBegan(PointerEvent&) override { Hear(*this, "begins"); }
    // Delta is what came since the last move, not since the press: pressed at 120 and moved to 125
    // and then 135, the item hears 10.
    void Dragged(PointerEvent& e) override { Hear(*this, Zelk::Base::Format("drags {0}", e.Delta.X).c_str()); }
    void DragEnded(PointerEvent& e) override { Hear(*this, IsCancelled(e) ? "ends cancelled" : "ends"); }
};
struct DropPlace : Component, DropHandler {
    void Dropped(PointerEvent& e) override { Hear(*this, ("gets " + e.Dragged->Name).c_str()); }
};
struct Wheel : Component, ScrollHandler {
    void PointerScrolled(PointerEvent& e) override { Hear(*this, Zelk::Base::Format("scrolls {0}", e.Scroll.Y).c_str()); }
};
struct Selects : Component, SelectHandler, DeselectHandler, SubmitHandler {
    void Selected() override { Hear(*this, "selected"); }
    void Deselected() override { Hear(*this, "deselected"); }
    void Submitted() override { Hear(*this, "submitted"); }
};

// Clean stands first so that it is built before the references and destroyed after them.
struct Events : testing::Test {
    TestData::CleanWorld Clean;
    Ref<Canvas> Root;
    Ref<EventSystem> System;

    Events()
    {
        Screen::PutSize(1000, 1000);
        Root = Canvas::Create("Canvas");
        System = EventSystem::Ensure();
        heard.clear();
    }

    // Positions count from the parent's corner: Button at 10, 10 in Window at 100, 100 covers 110
    // to 160 on the screen. A box placed later lies above its earlier siblings. The Image gives
    // the pointer something to hit.
    Ref<Box> Place(const char* name, float x, float y, float width, float height, Ref<Box> parent = {})
    {
        const Ref<Box> box =
            Box::Create(name, parent ? parent : Ref<Box>(&Root->Box()), {{0, 0}, {0, 0}, {0, 0}, {x, y}, {width, height}});
        box->Add<Image>();
        return box;
    }

    std::string Frame()
    {
        World::Frame(0.02f);
        return Heard();
    }
    std::string MoveTo(float x, float y)
    {
        Input::PutMouse({x, y});
        return Frame();
    }
    std::string Button(bool down, int button = 0)
    {
        Input::PutButton(button, down);
        return Frame();
    }
};

}

// Window covers 100 to 500, Button 110 to 160, and Other 300 to 350 across. Coming from outside
// enters both Button and Window, the inner one first; going from Button to Other stays inside
// Window, which hears nothing.
TEST_F(Events, EnterAndExitReachEveryNodeAbove)
{
    const Ref<Box> window = Place("Window", 100, 100, 400, 400), button = Place("Button", 10, 10, 50, 50, window);
    const Ref<Box> other = Place("Other", 200, 10, 50, 50, window);
    for (const Ref<Box>& box : {window, button, other})
        box->Add<Hover>();
    EXPECT_EQ(MoveTo(50, 50), "");
    EXPECT_EQ(MoveTo(130, 130), "Button entered, Window entered, ");
    EXPECT_EQ(MoveTo(320, 130), "Button left, Other entered, ");
    EXPECT_EQ(MoveTo(320, 300), "Other left, ");
    // Other now covers 280 to 330 in height, under a pointer that rests at 320, 300, so hits must
    // be looked for even in a frame without mouse input.
    other->SetPosition({200, 180});
    EXPECT_EQ(Frame(), "Other entered, ") << "it came under the pointer by itself";
    other->MyNode().Destroy();
    Frame();
    EXPECT_EQ(MoveTo(50, 50), "Window left, ");
}

TEST_F(Events, PressAndClickClimbToTheNearestHandler)
{
    const Ref<Box> button = Place("Button", 100, 100, 100, 100);
    // Icon has no handler and lies over Button from 110 to 160, so the press at 120, 120 hits Icon
    // and climbs to its parent.
    Place("Icon", 10, 10, 50, 50, button);
    button->Add<Pressable>();
    MoveTo(120, 120);
    EXPECT_EQ(Button(true), "Button down, ");
    EXPECT_EQ(Button(false), "Button up, Button click, ");
    EXPECT_EQ(Button(true) + Button(false), "Button down, Button up, Button double click, ");
    Button(true, 1);
    EXPECT_EQ(Button(false, 1), "Button up, Button other click, ");
    for (int i = 0; i < 30; i++)
        Frame();
    // The release goes to the node that took the press, wherever the pointer is by then, but a
    // click needs the pointer to be on it still.
    Button(true);
    MoveTo(300, 300);
    EXPECT_EQ(Button(false), "Button up, ") << "let go elsewhere";
    button->Find<Pressable>()->SetEnabled(false);
    MoveTo(120, 120);
    EXPECT_EQ(Button(true) + Button(false), "") << "disabled handlers hear nothing";
}

TEST_F(Events, WhatComesUpUnderADoubleClickDoesntTakeItsSecondPress)
{
    // Both cover the same square and Wares comes later, so it takes the first click; once hidden,
    // it leaves Question under the resting pointer.
    const Ref<Box> question = Place("Question", 100, 100, 100, 100), wares = Place("Wares", 100, 100, 100, 100);
    question->Add<Pressable>();
    question->Add<FirstPressOnly>();
    wares->Add<Pressable>();
    const auto click = [&] { return Button(true) + Button(false); };
    const auto wait = [&](int frames) {
        for (int i = 0; i < frames; i++)    // of 20 ms
            Frame();
    };
    MoveTo(120, 120);
    EXPECT_EQ(click(), "Wares down, Wares up, Wares click, ");
    wares->MyNode().SetActive(false);
    wait(20);
    EXPECT_EQ(click(), "Question down, Question up, ") << "0.44 s after the first";
    // This press and the next come 0.48 and 0.52 s after the one on Wares. The later one gets
    // through, so the half second runs from the press that opened it and is not begun anew by
    // those held back.
    EXPECT_EQ(click(), "Question down, Question up, ") << "nor does a triple click";
    EXPECT_EQ(click(), "Question down, Question up, Question click, ") << "who goes on clicking gets through twice a second";
    EXPECT_EQ(click(), "Question down, Question up, ");
    wait(30);
    EXPECT_EQ(click(), "Question down, Question up, Question click, ") << "late enough";
    MoveTo(180, 180);
    EXPECT_EQ(click(), "Question down, Question up, Question click, ") << "another place";
    MoveTo(20, 20);
    // Hits no box, yet counts as a press elsewhere: the next one at 180, 180 comes 0.12 s after
    // the last one there and still gets through.
    click();
    MoveTo(180, 180);
    EXPECT_EQ(click(), "Question down, Question up, Question click, ") << "it hit another place in between";
    MoveTo(20, 20);
    Button(true, 1);
    Button(false, 1);
    MoveTo(180, 180);
    // Puts the next left press 0.36 s after the last one at this point, so it is the right press
    // in between that lets it through, not the time.
    wait(12);
    EXPECT_EQ(click(), "Question down, Question up, Question click, ") << "with another button";
    for (int press = 0; press < 2; press++)
        EXPECT_EQ(Button(true, 1) + Button(false, 1), "Question down, Question up, Question other click, ")
            << "a shop's goods are bought quickly by right clicks";

    const auto tap = [&](Vec2 at) {
        Input::PutTouch(0, TouchPhase::Began, at);
        const std::string began = Frame();
        Input::PutTouch(0, TouchPhase::Ended, at);
        return began + Frame();
    };
    EXPECT_EQ(tap({120, 120}), "Question down, Question up, Question click, ");
    // Some 22 pixels from the last tap, which still counts as the same place, while the mouse's 60
    // by 60 above did not.
    EXPECT_EQ(tap({140, 130}), "Question down, Question up, ") << "a thumb doesn't hit the same point twice";
    question->Find<FirstPressOnly>()->SetEnabled(false);
    tap({120, 120});
    EXPECT_EQ(tap({120, 120}), "Question down, Question up, Question double click, ") << "it costs nothing now";
}

TEST_F(Events, ADragEndsAfterItsDrop)
{
    const Ref<Box> item = Place("Item", 100, 100, 50, 50), slot = Place("Slot", 300, 100, 50, 50);
    item->Add<Draggable>();
    item->Add<Pressable>();
    slot->Add<DropPlace>();
    MoveTo(120, 120);
    EXPECT_EQ(Button(true), "Item down, ");
    EXPECT_EQ(MoveTo(125, 120), "") << "below the threshold";
    EXPECT_EQ(MoveTo(135, 120), "Item begins, Item drags 10, ");
    EXPECT_EQ(MoveTo(320, 120), "Item drags 185, ");
    // The drop place is served while the drag still lasts, so DragEnded can look at what came of
    // it.
    EXPECT_EQ(Button(false), "Item up, Slot gets Item, Item ends, ");

    MoveTo(120, 120);
    Button(true);
    // 20 pixels are past the threshold but still on the item, which ends at 150, so the release
    // makes a click as well as the end of a drag.
    MoveTo(140, 120);
    EXPECT_EQ(Button(false), "Item up, Item click, Item ends, ") << "a click tells by Dragging that it was a drag";
}

TEST_F(Events, WhoIsHiddenHearsThatTheGestureIsOver)
{
    const Ref<Box> window = Place("Window", 100, 100, 400, 400), item = Place("Item", 10, 10, 50, 50, window);
    Place("Slot", 600, 100, 50, 50)->Add<DropPlace>();
    item->Add<Hover>();
    item->Add<Pressable>();
    MoveTo(120, 120);
    Button(true);
    // The pointer rests and the button stays down: hiding the parent alone ends the press and the
    // hover, and the later release finds nothing left to tell.
    window->SetActive(false);
    EXPECT_EQ(Frame(), "Item up, Item left, ");
    EXPECT_EQ(Button(false), "");

    window->SetActive(true);
    item->Add<Draggable>();
    Frame();
    Button(true);
    MoveTo(140, 120);
    window->SetActive(false);
    EXPECT_EQ(Frame(), "Item up, Item ends cancelled, Item left, ");
    // 620, 120 is on Slot, which would get Item if the drag were still alive.
    EXPECT_EQ(MoveTo(620, 120) + Button(false), "") << "nothing is dropped";
}

TEST_F(Events, ALostFocusNeitherClicksNorDrops)
{
    const Ref<Box> item = Place("Item", 100, 100, 50, 50), slot = Place("Slot", 300, 100, 50, 50);
    item->Add<Draggable>();
    slot->Add<DropPlace>();
    slot->Add<Pressable>();
    const auto loseFocus = [&] {
        // Stands for the lost focus: the button or finger is gone without having been let go.
        Input::Clear();
        return Frame();
    };
    MoveTo(320, 120);
    Button(true);
    EXPECT_EQ(loseFocus(), "Slot up, ");
    MoveTo(120, 120);
    Button(true);
    MoveTo(320, 120);
    heard.clear();
    EXPECT_EQ(loseFocus(), "Item ends cancelled, ");
    Input::PutTouch(0, TouchPhase::Began, {120, 120});
    Frame();
    Input::PutTouch(0, TouchPhase::Moved, {320, 120});
    Frame();
    EXPECT_EQ(loseFocus(), "Item ends cancelled, ") << "a call comes in";
}

TEST_F(Events, AFingerTapsWhereItEndsUnlessItPinches)
{
    const Ref<Box> map = Place("Map", 0, 0, 500, 500), mark = Place("Mark", 10, 10, 50, 50, map),
                   button = Place("Button", 600, 0, 50, 50);
    for (const Ref<Box>& box : {map, mark, button})
        box->Add<Pressable>();
    const auto put = [&](int finger, TouchPhase phase, Vec2 at) {
        Input::PutTouch(finger, phase, at);
        return Frame();
    };
    put(0, TouchPhase::Began, {100, 100});
    put(0, TouchPhase::Moved, {105, 100});
    EXPECT_EQ(put(0, TouchPhase::Ended, {105, 100}), "Map up, Map click, ") << "a trembling finger";
    put(0, TouchPhase::Began, {610, 10});
    // Rolls 30 pixels, more than begins a drag in the test above, but Button has no drag handler
    // and the finger ends on it, so the click stands.
    put(0, TouchPhase::Moved, {640, 10});
    EXPECT_EQ(put(0, TouchPhase::Ended, {640, 10}), "Button up, Button click, ") << "a thumb that rolls";

    put(0, TouchPhase::Began, {100, 100});
    // Mark is a child of Map, so both fingers work on the same map and neither clicks; Button
    // below lies outside it, and its finger does.
    EXPECT_EQ(put(1, TouchPhase::Began, {30, 30}), "Mark down, ");
    EXPECT_EQ(put(1, TouchPhase::Ended, {30, 30}) + put(0, TouchPhase::Ended, {100, 100}), "Mark up, Map up, ") << "a pinch";
    put(0, TouchPhase::Began, {100, 100});
    put(1, TouchPhase::Began, {620, 30});
    EXPECT_EQ(put(1, TouchPhase::Ended, {620, 30}), "Button up, Button click, ") << "the other thumb";
}

// What the hands do comes with its time; how much of it falls into one frame is the machine's matter.
TEST_F(Events, GesturesMeanTheSameOnSlowMachines)
{
    const Ref<Box> button = Place("Button", 100, 100, 50, 50), item = Place("Item", 300, 100, 50, 50);
    const Ref<Box> slot = Place("Slot", 500, 100, 50, 50), list = Place("List", 700, 100, 50, 50);
    button->Add<Pressable>();
    item->Add<Draggable>();
    slot->Add<DropPlace>();
    list->Add<Wheel>();
    // At is the second at which the hands did it, counted from the start of the case; Put is told
    // how long before the frame's end that was.
    struct Act {
        double At;
        std::function<void(float secondsAgo)> Put;
    };
    // A move has no age to give, but its place in the order counts: "a click, and away" must hit
    // Button although the pointer has reached 5, 5 when a slow frame runs.
    const auto move = [](double at, Vec2 to) { return Act{at, [=](float) { Input::PutMouse(to); }}; };
    const auto press = [](double at, bool down) { return Act{at, [=](float ago) { Input::PutButton(0, down, ago); }}; };
    const struct {
        const char* What;
        // In rising order of At, since the loop below walks through them once. The presses lie 0.4
        // s apart for two single clicks and 0.19 s for a double click.
        std::vector<Act> Acts;
        const char* Heard;
    } cases[] = {
        {"a click, and away", {move(0, {120, 120}), press(0.01, true), press(0.06, false), move(0.07, {5, 5})}, "Button click, "},
        {"two single clicks",
         {move(0, {120, 120}), press(0.01, true), press(0.06, false), press(0.41, true), press(0.45, false)},
         "Button click, Button click, "},
        {"a double click",
         {move(0, {120, 120}), press(0.01, true), press(0.06, false), press(0.2, true), press(0.25, false)},
         "Button click, Button double click, "},
        {"a drag",
         {move(0, {320, 120}), press(0.01, true), move(0.1, {400, 120}), move(0.15, {520, 120}), press(0.2, false),
          press(0.25, true), move(0.26, {5, 5}), press(0.3, false)},
         "Slot gets Item, Item ends, "},
        {"the wheel, and on",
         {move(0, {720, 120}), {0.05, [](float) { Input::PutWheel(-1); }}, move(0.1, {5, 5})},
         "List scrolls -1, "}};
    // At 60 frames a second the acts are spread over many frames; at one frame a second a whole
    // case falls into its first frame, where the presses differ just by their ages.
    for (const float frame : {1 / 60.0f, 1 / 4.0f, 1.0f})
        for (const auto& [what, acts, expected] : cases) {
            const Zelk::Base::Clock::Stopped onlyFramesPass;
            std::string heardNow;
            size_t next = 0;
            // Here now is the end of the coming frame. A press at 0.2 is put with an age of 0.8 s
            // when frames last 1 s, and of 0.05 s when they last 0.25 s.
            for (double now = frame; now < 5; now += frame) {
                Zelk::Base::Clock::Skip(frame);
                for (; next < acts.size() && acts[next].At < now; next++)
                    acts[next].Put(float(now - acts[next].At));
                World::Frame(frame);
                const std::string all = Heard();
                for (const std::string_view part : Zelk::Base::Split(all, ',')) {
                    const std::string_view event = Zelk::Base::Trim(part);
                    // Keeps the outcome of a gesture; downs, ups, begins and single drags are left
                    // out of the comparison.
                    if (event.ends_with("click") || event.starts_with("Slot") || event.ends_with("ends")
                        || event.starts_with("List"))
                        heardNow += std::string(event) + ", ";
                }
            }
            EXPECT_EQ(heardNow, expected) << what << ", " << frame << " s a frame";
        }
}

TEST_F(Events, HitsFollowOrderMasksAndGroups)
{
    const Ref<Box> low = Place("Low", 0, 0, 100, 100), high = Place("High", 0, 0, 100, 100);
    const auto top = [&](float x = 50, float y = 50) {
        const Hit hit = System->TopHit({x, y});
        return hit ? hit.Node->Name : std::string();
    };
    EXPECT_EQ(top(), "High");
    EXPECT_EQ(System->HitsAt({50, 50}).size(), 2u);
    low->MyNode().SetLastSibling();
    EXPECT_EQ(top(), "Low");
    low->Find<Image>()->SetColor({0, 0, 0, 0});
    EXPECT_EQ(top(), "Low") << "transparent ones are hit";
    // The 60 takes the point 50, 50 out of the 100 wide box, and the negative inset lets it be hit
    // at 110, beyond its height.
    low->Find<Image>()->SetHitInsets({0, 0, 60, -20});
    EXPECT_EQ(top(), "High");
    EXPECT_EQ(top(30, 110), "Low");
    low->Find<Image>()->PointerTarget = false;
    high->Add<Group>()->SetBlocksPointer(false);
    EXPECT_EQ(top(), "");

    const Ref<Box> window = Place("Window", 200, 200, 100, 100);
    window->Add<RectMask>();
    // Covers 250 to 350 in height, while Window's mask ends at 300: 290 is seen, 320 is not.
    Place("Row", 0, 50, 100, 100, window);
    EXPECT_EQ(top(250, 290), "Row");
    EXPECT_EQ(top(250, 320), "") << "cut off";

    const Ref<Box> nested = Place("Nested", 0, 0, 100, 100, window);
    nested->Add<Canvas>()->SetSortingOrder(5);
    EXPECT_EQ(top(250, 250), "Row") << "it does not say that it catches the pointer";
    nested->Find<Canvas>()->SetCatchesPointer(true);
    EXPECT_EQ(top(250, 250), "Nested");
    // The sorting order outweighs the order of siblings, by which Nested, placed after Row, would
    // be on top.
    nested->Find<Canvas>()->SetSortingOrder(-5);
    EXPECT_EQ(top(250, 250), "Row");
}

TEST_F(Events, TheSelectedNodeHearsOfKeysUntilAPressElsewhere)
{
    const Ref<Box> field = Place("Field", 0, 0, 100, 100);
    field->Add<Selects>();
    System->Select(&field->MyNode());
    EXPECT_EQ(Heard(), "Field selected, ");
    Input::PutKey(Key::Return, true);
    EXPECT_EQ(Frame(), "Field submitted, ");
    System->Navigates = false;
    // Return has to be let go first, or putting it down again would be no new press.
    Input::PutKey(Key::Return, false);
    Frame();
    Input::PutKey(Key::Return, true);
    EXPECT_EQ(Frame(), "");
    MoveTo(50, 50);
    EXPECT_EQ(Button(true) + Button(false), "");
    MoveTo(500, 500);
    EXPECT_EQ(Button(true), "Field deselected, ");
    EXPECT_FALSE(System->SelectedNode());
}

TEST_F(Events, FingersAreToldApart)
{
    const Ref<Box> a = Place("A", 10, 0, 90, 100), b = Place("B", 200, 0, 100, 100);
    for (const Ref<Box>& box : {a, b}) {
        box->Add<Pressable>();
        box->Add<Hover>();
        box->Add<Wheel>();
    }
    Input::PutTouch(0, TouchPhase::Began, {50, 50});
    Input::PutTouch(1, TouchPhase::Began, {250, 50});
    // A finger has no place before it touches, so entering and pressing come in one frame, and
    // leaving follows the release.
    EXPECT_EQ(Frame(), "A entered, A down, B entered, B down, ");
    Input::PutTouch(1, TouchPhase::Cancelled, {250, 50});
    EXPECT_EQ(Frame(), "B up, B left, ");
    Input::PutTouch(0, TouchPhase::Ended, {50, 50});
    EXPECT_EQ(Frame(), "A up, A click, A left, ");
    MoveTo(250, 50);
    Input::PutWheel(-2);
    EXPECT_EQ(Frame(), "B scrolls -2, ");
    // Plays a whole click on the node without any input or frame, so nothing is entered or left.
    Click(&a->MyNode());
    EXPECT_EQ(Heard(), "A down, A up, A click, ");
}
