/*
 * Plays a user at an input field: text, keys, mouse and compositions are put into the input, a
 * frame is run, and then text, selection, label and reported events are compared. The fixture
 * builds a field on a canvas and lets its events write words into one global text, which Heard
 * takes and empties. Focus gives the field the focus and throws away what was told until then, so
 * tests that check the focus itself call Activate or press the mouse instead.
 */
#include "Engine/Ui/InputField.h"

#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

// A fixture member declared after Clean would be destroyed before it, too early for a field that
// still speaks up then.
std::string told;    // also while the world ends

struct Fields : testing::Test {
    TestData::CleanWorld Clean;
    Ref<Box> Root;
    Ref<InputField> Field;
    Ref<Label> Hint;

    Fields()
    {
        Screen::PutSize(400, 400);
        Root = &Canvas::Create("Canvas")->Box();
        EventSystem::Ensure();
        Field = Make(100);
        Field->Changed.Add([](const std::string& text) { told += "=" + text + " "; });
        Field->Focused.Add([] { told += "focused "; });
        Field->EndEdit.Add([](const std::string&) { told += "ended "; });
        Field->Left.Add([] { told += "left "; });
        Field->Submit.Add([](const std::string& text) { told += "submit " + text + " "; });
        Frame();
        told.clear();
    }

    // Builds a field 100 wide and 30 high: a masked viewport with a hint and a text stretched over
    // it. Hint is set to the newest field's, so after a second call it no longer belongs to Field.
    Ref<InputField> Make(float y)
    {
        const Ref<Box> box = Box::Create("Field", Root, {{}, {}, {}, {100, y}, {100, 30}});
        box->Add<Image>();
        const Ref<Box> viewport = Box::Create("Viewport", box);
        viewport->Stretch();
        viewport->Add<RectMask>();
        const auto text = [&](const char* name) {
            const Ref<Box> place = Box::Create(name, viewport);
            place->Stretch();
            const Ref<Label> label = place->Add<Label>();
            label->SetAlign(Align::MidlineLeft);
            label->SetFontSize(20);
            return label;
        };
        const Ref<InputField> field = box->Add<InputField>();
        Hint = text("Hint");
        Hint->SetText("Ad");
        field->SetPlaceholder(Hint);
        field->SetTextLabel(text("Text"));
        return field;
    }

    static void Frame() { World::Frame(0.02f); }
    void Type(const char* text)
    {
        Input::PutText(text);
        Frame();
    }
    // The keys go down in one frame and up in the next; without the release, a second Press of the
    // same key would be no new one.
    void Press(std::initializer_list<Key> keys)    // together
    {
        for (const Key key : keys)
            Input::PutKey(key, true);
        Frame();
        for (const Key key : keys)
            Input::PutKey(key, false);
        Frame();
    }
    void Press(Key key) { Press({key}); }
    void Focus()
    {
        Field->Activate();
        Frame();
        told.clear();
    }
    std::string Heard() { return std::exchange(told, {}); }
    // Anchor first, then caret: 7-4 is a selection made leftwards from 7.
    std::string Selection() const { return Zelk::Base::Format("{0}-{1}", Field->SelectionAnchor(), Field->CaretPosition()); }
};

}

TEST_F(Fields, TellWhatHappensToThem)
{
    Type("nobody listens");
    EXPECT_TRUE(Hint->Enabled());
    Input::PutMouse({150, 110});
    Input::PutButton(0, true);
    Frame();
    EXPECT_EQ(Heard(), "focused ");
    EXPECT_TRUE(Input::TakesText());
    Type("ığ");
    EXPECT_EQ(Heard(), "=ığ ");
    EXPECT_FALSE(Hint->Enabled());
    // Put without a frame of its own, so that it meets Return in the same one; the text must be
    // taken in before the submit.
    Input::PutText("ş");
    Press(Key::Return);
    EXPECT_EQ(Heard(), "=ığş ended left submit ığş ") << "typed before the same frame's Return";
    EXPECT_FALSE(Field->IsFocused() || Input::TakesText());

    Field->Activate();
    Field->SetText("code");
    Field->SetText("silent", false);
    // Brings back the text the field had when it was entered and tells of that change, while the
    // silent one before it stays untold.
    Press(Key::Escape);
    EXPECT_EQ(Heard(), "focused =code =ığş ended left ");
    Field->RestoresOnEscape = false;
    Focus();
    // The focus has selected everything, so this replaces the old text instead of adding to it.
    Type("kept");
    Press(Key::Escape);
    EXPECT_EQ(Heard(), "=kept ended left ");
    Field->SetEnabled(false);
    Field->SetEnabled(true);
    EXPECT_EQ(Heard(), "") << "nobody was in it";
    Field->Activate();
    Field->MyNode().SetActive(false);
    EXPECT_EQ(Heard(), "focused ended left ");
}

TEST_F(Fields, SubmitBeforeAllUpdates)
{
    struct Game : Component {
        void Update() override
        {
            if (Input::KeyDown(Key::Return))
                told += "update ";
        }
    };
    Root->Add<Game>();
    const Ref<InputField> next = Make(200);
    Field->Submit.Add([&](const std::string&) { next->Activate(); });
    Focus();
    Press(Key::Return);
    // The text is empty, hence two spaces after submit. Return still counts as down in this frame
    // when next gets the focus, as the update shows, so next has to ignore it to stay focused.
    EXPECT_EQ(Heard(), "ended left submit  update ");
    EXPECT_TRUE(next->IsFocused()) << "the key that moved the focus does not submit the next field too";
}

TEST_F(Fields, EditAtTheCaret)
{
    Focus();
    // Every step starts from what the one before it left, so their order matters. The copied iki
    // is pasted at the end, 9 + 3 = 12; Right then drops the selection 12-0 and stays at its right
    // end instead of moving on by one.
    const struct {
        std::vector<Key> Keys;
        const char *Text, *Selection;
    } steps[] = {
        {{Key::Left}, "bir iki üç", "9-9"},
        {{Key::LeftControl, Key::Left}, "bir iki üç", "8-8"},
        {{Key::Backspace}, "bir ikiüç", "7-7"},
        {{Key::LeftShift, Key::LeftControl, Key::Left}, "bir ikiüç", "7-4"},
        {{Key::LeftControl, Key::C}, "bir ikiüç", "7-4"},
        {{Key::End}, "bir ikiüç", "9-9"},
        {{Key::LeftControl, Key::V}, "bir ikiüçiki", "12-12"},
        {{Key::LeftShift, Key::Home}, "bir ikiüçiki", "12-0"},
        {{Key::Right}, "bir ikiüçiki", "12-12"},
        {{Key::LeftControl, Key::Backspace}, "bir ", "4-4"},
        {{Key::LeftControl, Key::LeftAlt, Key::A}, "bir ", "4-4"},    // AltGr
        {{Key::LeftControl, Key::A}, "bir ", "0-4"},
        {{Key::LeftControl, Key::X}, "", "0-0"},
        {{Key::Delete}, "", "0-0"},
        {{Key::LeftControl, Key::V}, "bir ", "4-4"},
    };
    Type("bir iki üç");
    for (const auto& step : steps) {
        for (const Key key : step.Keys)
            Input::PutKey(key, true);
        Frame();
        // Lets go of the keys, or a held Control would change what the next step's keys mean.
        Input::Clear();
        Frame();
        EXPECT_EQ(Field->Text(), step.Text);
        EXPECT_EQ(Selection(), step.Selection) << Field->Text();
    }
}

TEST_F(Fields, CountPositionsInUtf16Units)
{
    Field->CharacterLimit = 4;
    Focus();
    // 1 + 2 + 1 units fill the limit of 4, so the last emoji, which needs 2, is left out whole.
    // Going left also takes the other one in a single step, from 3 to 1.
    Type("a\U0001F600b😀");
    EXPECT_EQ(Field->Text(), "a\U0001F600b") << "half a character does not fit";
    EXPECT_EQ(Field->CaretPosition(), 4);
    Press(Key::Left);
    Press(Key::Left);
    EXPECT_EQ(Field->CaretPosition(), 1);
    // The limit binds typing, not SetText; a text that is already too long just takes no more.
    Field->SetText("longer than that");
    EXPECT_EQ(Field->Text(), "longer than that");
    Type("x");
    EXPECT_EQ(Field->Text(), "longer than that");
    Field->SetText("ab", false);
    EXPECT_EQ(Field->CaretPosition(), 1);
}

TEST_F(Fields, TakeOnlyWhatTheyAllow)
{
    // In one line the tab and the inner break turn into spaces, while the control character and
    // the last break vanish. The eight characters of şifre<b> give eight stars, and a number drops
    // the point, the second minus and the letter.
    const struct {
        InputField::Content Kind;
        InputField::Lines Lines;
        const char *Typed, *Text, *Shown;
    } cases[] = {
        {InputField::Content::Standard, InputField::Lines::One, "a\tb\r\nc\x01\r\n", "a b c", "a b c"},
        {InputField::Content::Standard, InputField::Lines::ManyReturnSubmits, "a\r\nb\n", "a\nb\n", "a\nb\n"},
        {InputField::Content::Masked, InputField::Lines::One, "şifre<b>", "şifre<b>", "********"},
        {InputField::Content::Integer, InputField::Lines::One, "-1.2-3x", "-123", "-123"},
    };
    for (const auto& each : cases) {
        Field->SetText("");
        Field->Kind = each.Kind;
        Field->LineMode = each.Lines;
        Focus();
        Type(each.Typed);
        EXPECT_EQ(Field->Text(), each.Text);
        EXPECT_EQ(Field->TextLabel()->ShownText(), each.Shown);
    }
    Field->Kind = InputField::Content::Masked;
    Application::SetClipboard("before");
    Press({Key::LeftControl, Key::A});
    Press({Key::LeftControl, Key::X});
    EXPECT_EQ(Application::Clipboard(), "before") << "a password is never copied";

    Field->Kind = InputField::Content::Standard;
    Field->SetText("");
    // Returns the character to take, or 0 to refuse it. Of axb, a becomes A, x is refused, and b
    // comes at position 1 of a text of size 1. Size counts bytes and position counts units, which
    // agree here because the text is ASCII.
    Field->Validate = [](std::string_view text, int position, char32_t added) -> char32_t {
        return position != int(text.size()) || added == 'x' ? 0 : added == 'a' ? U'A' : added;
    };
    Type("axb");
    EXPECT_EQ(Field->Text(), "Ab");
    Field->ReadOnly = true;
    Type("c");
    Press(Key::Backspace);
    EXPECT_EQ(Field->Text(), "Ab");
}

TEST_F(Fields, AFocusSelectsAllUnlessTheCaretWasSet)
{
    Field->SetText("eski yazı");
    Field->Activate();
    EXPECT_EQ(Selection(), "0-9");
    Field->Deactivate();
    Field->SetText("eski :) yazı");
    // Just after the :) and good for one focus: the second Activate selects all 12 units again.
    Field->SetCaretPosition(7);
    Field->Activate();
    EXPECT_EQ(Selection(), "7-7") << "typing goes on where something was put in";
    Field->Deactivate();
    Field->Activate();
    EXPECT_EQ(Selection(), "0-12");
    Field->Deactivate();
    Field->SelectsAllOnFocus = false;
    Field->Activate();
    EXPECT_EQ(Selection(), "0-12") << "as it was left";
}

TEST_F(Fields, ThePointerPlacesTheCaret)
{
    Field->SetText("iki üç");
    Focus();
    const Label& label = *Field->TextLabel();
    const auto point = [&](int character, bool down) {
        // One pixel inside the left edge, so the caret lands before the character.
        const Rect box = label.BoxOf(character);
        Input::PutMouse(label.Box().ToScreen({box.X + 1, box.Center().Y}, nullptr));
        Input::PutButton(0, down);
        Frame();
    };
    point(1, true);
    EXPECT_EQ(Selection(), "1-1");
    point(5, true);
    EXPECT_EQ(Selection(), "1-5");
    point(5, false);
    for (int i = 0; i < 30; i++)
        Frame();
    for (const bool down : {true, false, true, false})
        point(5, down);
    EXPECT_EQ(Selection(), "4-6") << "a double click takes the word";
}

TEST_F(Fields, ATapBringsBackTheKeyboardThatWasPutAway)
{
    Input::PutMouse({150, 110});
    for (const bool wasPutAway : {false, true}) {
        if (wasPutAway)
            Input::StopTextInput();
        for (const bool down : {true, false}) {
            Input::PutButton(0, down);
            Frame();
        }
        EXPECT_TRUE(Input::TakesText()) << wasPutAway;
    }
}

TEST_F(Fields, APressThatRollsStillSelectsAnAmount)
{
    Field->SelectsAllOnPress = true;
    Field->SetText("0");
    // The pointer rolls 12 pixels with the button held; if that undid the selection, 10 would be
    // added to the 0 instead of replacing it.
    for (const float y : {115.0f, 103.0f}) {
        Input::PutMouse({101, y});
        Input::PutButton(0, true);
        Frame();
    }
    Input::PutButton(0, false);
    Frame();
    Type("10");
    EXPECT_EQ(Field->Text(), "10");
}

TEST_F(Fields, ALongTextFollowsTheCaret)
{
    Focus();
    const Ref<Box> label = &Field->TextLabel()->Box();
    const Vec2 home = label->Position();
    Type("kısa");
    EXPECT_EQ(label->Position(), home);
    Type(" ama sonra uzayan bir yazı");
    const float scrolled = label->Position().X;
    EXPECT_LT(scrolled, home.X - 50);
    EXPECT_EQ(label->Position().Y, home.Y);
    // One step left keeps the caret inside the 100 pixel view, so the text stands still; Home has
    // to bring it all the way back.
    Press(Key::Left);
    EXPECT_NEAR(label->Position().X, scrolled, 0.01f) << "the caret is still seen";
    Press(Key::Home);
    EXPECT_EQ(label->Position(), home);
    Press(Key::End);
    EXPECT_NEAR(label->Position().X, scrolled, 0.01f);
    Field->Deactivate();
    EXPECT_EQ(label->Position(), home) << "a value is read from its beginning";
}

TEST_F(Fields, LinesWrapAndScroll)
{
    Field->LineMode = InputField::Lines::ManyReturnBreaks;
    Field->TextLabel()->SetAlign(Align::TopLeft);
    Focus();
    Type("bir");
    Press(Key::Return);
    Type("iki");
    EXPECT_EQ(Field->Text(), "bir\niki");
    // Up from the end of iki keeps the column and reaches the end of bir. Later Down goes from 0
    // to 4, just after the break, and in the last line to the end of the text.
    Press(Key::Up);
    EXPECT_EQ(Field->CaretPosition(), 3);
    Press(Key::Home);
    EXPECT_EQ(Field->CaretPosition(), 0);
    Press(Key::Down);
    EXPECT_EQ(Field->CaretPosition(), 4);
    Press(Key::Down);
    EXPECT_EQ(Field->CaretPosition(), 7);
    EXPECT_GT(Field->TextLabel()->Box().Position().Y, 0) << "the second line is seen";
    Type(" üç dört beş altı");
    EXPECT_GT(Field->TextLabel()->Layout().Lines.size(), 2u);
}

TEST_F(Fields, InputMethodsComposeInPlace)
{
    Field->SetText("ab");
    Field->SetCaretPosition(1);
    Focus();
    // Shown at the caret, between a and b, but no part of Text until it is chosen; its < is shown
    // as it is.
    Input::PutComposition("ni<");
    Frame();
    EXPECT_EQ(Field->Text(), "ab");
    EXPECT_EQ(Field->TextLabel()->ShownText(), "ani<b");
    Press(Key::Return);    // chooses; it is not ours
    EXPECT_TRUE(Field->IsFocused());
    Input::PutComposition("");
    Type("你");
    EXPECT_EQ(Field->Text(), "a你b");
    EXPECT_EQ(Field->TextLabel()->ShownText(), "a你b");
    EXPECT_EQ(Field->CaretPosition(), 2);
}
