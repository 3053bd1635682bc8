/*
 * Checks how kit windows are laid out, dressed in their skin and rebuilt. Most tests wait for the
 * skin, build windows or buttons under a scaled root and let them be dressed, either by themselves
 * in the next frames or through a direct call, then compare sizes, fonts and colours with what
 * they were. The Modern tests cover a window that builds its body anew for a small screen and the
 * clean-up of header texts.
 */
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Stage.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5ModernWin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

struct KitWindow : KitStage {
    Ref<Box> Root = ZelkW5Scale::Root("W5Deneme", &Game->Box());
};

TEST_F(KitWindow, IsFoundByItsLegacyNamesAndDressesItself)
{
    AwaitSkin();
    const auto window = ZelkW5KitYapi::Window(Root, "MailDlg", {400, 300}, {0.5f, 0.5f}, {0.5f, 0.5f});
    ZelkW5KitYapi::Header(window, "posta", "BN_CLOSE");
    ZelkW5KitYapi::SmallButton(&window->Rect(), "BTN_SEND", "Al", true, {}, 10, 200);
    EXPECT_TRUE(window->Button("BN_CLOSE"));
    EXPECT_EQ(window->Get("BTN_SEND")->Size(), (Vec2{64, 28}));
    // The window is dressed in the frames after it was built. The component that does it removes
    // itself afterwards, so the skin isn't laid on twice.
    Frames(2);
    const Ref<Node> plate = window->MyNode().FindChild("W5Plaka");
    ASSERT_TRUE(plate->FindChild("W5KitKose3"));
    EXPECT_EQ(Box::Of(*plate->FindChild("W5KitKose0"))->Size(), (Vec2{48, 48}));
    EXPECT_FALSE(window->MyNode().Find<ZelkW5KitAuto>()) << "once";
    EXPECT_EQ(window->Get("BTN_SEND")->Size(), (Vec2{64, 28})) << "controls keep their size";
}

TEST_F(KitWindow, RowsOfButtonsAreEven)
{
    // Two buttons of 96 with a gap of 16 take 208. Of 258 that leaves 50, half of it on either
    // side: 25.
    EXPECT_EQ(ZelkW5KitYapi::RowStart(258, 2), 25);
    std::vector<Ref<ZelkW5Button>> buttons;
    for (const char* text : {"Al", "Hepsini birden depoya koy", "Ver"})
        buttons.push_back(ZelkW5KitYapi::Button(Root, text, text, false, {}, 0, 0));
    // The longest caption pushes the common width above 96, and all three buttons take it. They
    // stand 16 apart, and the space left of the first equals the space right of the last.
    const float width = ZelkW5KitYapi::EvenRow(800, 20, buttons);
    EXPECT_GT(width, 96);
    EXPECT_FLOAT_EQ(buttons[1]->Rect()->Position().X - buttons[0]->Rect()->Position().X, width + 16);
    EXPECT_FLOAT_EQ(buttons[0]->Rect()->Position().X + buttons[2]->Rect()->Position().X + width, 800);
}

TEST_F(KitWindow, StandardWindowsGrowByTheirPaintedHeader)
{
    AwaitSkin();
    const auto window = ZelkW5Window::Create(Root, "Pencere", "W5.TEST", {400, 300});
    const Vec2 room = window->Body->Size();
    ZelkW5KitDress::Root(Root);
    // The painted header needs 18 more than the plain one. The window grows from 300 to 318 so
    // that the body keeps its room.
    EXPECT_EQ(window->Rect()->Height(), 318);
    EXPECT_EQ(window->Body->Size(), room);
}

TEST_F(KitWindow, AListThatIsFilledAgainIsDressedAndTheRestKeepsItsColours)
{
    AwaitSkin();
    const Ref<Box> list = ZelkW5Ui::Stretch("Liste", Root);
    const auto fill = [&] {
        list->MyNode().ClearChildren();
        return ZelkW5Ui::Text(ZelkW5Ui::TL("Satir", list, 0, 0, 200, 20), "satır", 14, {});
    };
    const Ref<Label> first = fill();
    const auto plain = first->Style().Font;
    const Ref<ZelkW5Button> button = ZelkW5Button::Create(Root, "Sil", "sil", ZelkW5Button::Kind::Primary);
    ZelkW5KitKeep::On(Root);
    ASSERT_NE(first->Style().Font, plain);

    const Color red{1, 0, 0, 1}, green{0, 1, 0, 1};
    // These colours are set after the dressing, as a window does to show a state. Dressing the
    // refilled list must not reach the button, or they would be lost.
    button->label->SetColor(red);
    button->button->Target()->SetColor(green);
    const Ref<Label> second = fill();
    // A change in the order of children must not make the root's other contents count as new.
    list->MyNode().SetLastSibling();    // as a window that is raised
    Frames(2);
    EXPECT_NE(second->Style().Font, plain);
    EXPECT_EQ(button->label->Color(), red);
    EXPECT_EQ(button->button->Target()->Color(), green);
}

TEST_F(KitWindow, CaptionsAreDrawnInCapitalsWhateverTheySay)
{
    AwaitSkin();
    Look->body = Engine::Ui::Font::Default();
    const auto window = ZelkW5Window::Create(Root, "Pencere", "W5.TEST", {400, 300});
    const auto button = ZelkW5Button::Create(window->Body, "Al", "", ZelkW5Button::Kind::Ghost);
    const auto name = ZelkW5Button::Create(window->Body, "Ad", "", ZelkW5Button::Kind::Ghost);
    // Marks the label as a name, which keeps its own letters. It has to be done before the root is
    // dressed.
    ZelkW5Ui::PlainName(name->label);
    ZelkW5KitDress::Root(Root);
    const struct {
        Ref<Label> Text;
        bool InCapitals;
    } cases[] = {{window->TitleText, true}, {button->label, true}, {name->label, false}};
    for (const auto& [text, inCapitals] : cases) {
        text->SetText("iğdır");
        const float small = text->PreferredWidth();
        text->SetText("İĞDIR");
        EXPECT_EQ(small == text->PreferredWidth(), inCapitals) << text->MyNode().Parent()->Name;
    }
}

struct Modern : KitWindow {
    struct Win : ZelkW5ModernWin {
        int Built = 0;
        Ref<Label> Text;
        void BuildBody(const Ref<Box>& body) override
        {
            // Runs again on a rebuild, so Text is replaced and must be read from the window
            // afresh.
            Built++;
            Text = Tb(ZelkW5Ui::TL("Yazi", body, 0, 0, 200, 20), "metin", 13, {});
        }
    };
};

TEST_F(Modern, TextsGrowWhereTheScreenIsSmall)
{
    const Ref<Win> window = ZelkW5ModernWin::BuildRoot<Win>(Root, "W5Buyuk");
    EXPECT_FALSE(window->IsShown());
    window->OpenWindow();
    EXPECT_EQ(window->Built, 1);
    EXPECT_EQ(window->Text->Style().Size, 13);
    // The smaller screen makes the window build its body a second time, now with a text size above
    // the 13 that was asked for.
    Engine::Screen::PutSize(853, 480);
    Frames(60);
    EXPECT_EQ(window->Built, 2);
    EXPECT_GT(window->Text->Style().Size, 13);
    int closed = 0;
    const auto hears = window->Closed.Subscribe([&] { closed++; });
    window->Hide();
    // Hiding a hidden window does nothing, so Closed is raised once.
    window->Hide();
    EXPECT_EQ(closed, 1);
}

TEST_F(Modern, HeadersAreReadWithoutTheirTags)
{
    const Ref<Win> window = ZelkW5ModernWin::BuildRoot<Win>(Root, "W5Buyuk");
    // The title is turned into capitals, and the info loses its tags and the space at its end.
    window->SetHeader(nullptr, "cehennem", Markup("<b>3</b> tur "));
    EXPECT_EQ(window->TitleText(), "CEHENNEM");
    EXPECT_EQ(window->HeaderInfo(), "3 tur");
    // The first letter keeps its size and the rest of the word becomes capitals at 80%, i turning
    // into İ. The < is replaced by \1 so that it can't open a tag, and the x after it is shrunk as
    // well.
    EXPECT_EQ(ZelkW5ModernWin::SC("Bilgi <x>").Source(), "B<size=80%>İLGİ</size> \1<size=80%>X</size>>");
}

}
