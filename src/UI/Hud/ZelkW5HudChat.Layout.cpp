/*
 * Builds the chat window: the tabs, the log with its grip, the input row and the channel menu.
 * BuildChat comes first and calls BuildChatLog and then BuildChatRow, which moves the legacy input
 * field in and lays the new controls around it. The controls act on the legacy ZelkChatBox, so
 * that one still does the typing and sending, and this code supplies the look and the places.
 * Nothing is built without a legacy chat and its panel.
 */
#include "UI/Hud/ZelkW5HudChat.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/ScrollView.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkChatGfx.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5PictureButton.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using HudTips::Tip;

namespace {

/// On the upper edge of the log: dragging it makes the log higher or lower.
class ZelkW5ChatGrip : public Engine::Component, public Engine::Ui::DragHandler {
public:
    // Set by BuildChatLog right after the component is added; without it a drag does nothing.
    Ref<ZelkW5HudChat> Chat;

    void Dragged(PointerEvent& e) override
    {
        const Ref<HudPlaces> places = HudPlaces::Instance;
        const Ref<Box> root = places ? places->Root() : nullptr;
        if (!Chat || !root)
            return;
        // Both ends of the step are converted to the root's space before they are subtracted, so
        // the edge follows the pointer at any scale of the interface. If either point can't be
        // converted, the step is skipped.
        const auto now = root->FromScreen(e.Position, e.PressCamera()),
                   before = root->FromScreen(e.Position - e.Delta, e.PressCamera());
        if (now && before)
            Chat->ResizeChat(now->Y - before->Y);
    }
};

constexpr float ChannelW = 88, ButtonsW = 68;    // what the input leaves free, left and right

/// Unseen until the pointer is over it.
Ref<Button> LightingButton(const Ref<Box>& box, std::function<void()> action)
{
    Img(box, Color());
    const Ref<Button> button = MakeClickable(box, std::move(action));
    // Selected looks like Normal, so a button that was clicked doesn't stay lit.
    button->SetColors({.Normal = Th().gold.WithAlpha(0),
                       .Highlighted = Th().gold.WithAlpha(0.3f),
                       .Pressed = Th().gold.WithAlpha(0.45f),
                       .Selected = Th().gold.WithAlpha(0)});
    button->ShowState();
    return button;
}

Ref<Button> TinyButton(const Ref<Box>& box, std::function<void()> action)
{
    const ZelkW5HudKit& kit = Kit();
    // Each picture falls back on its own: a kit with buttonTiny but no hover picture takes the
    // hover of chatSubmit.
    return ZelkW5Pieces::PictureButton(box, kit.buttonTiny ? kit.buttonTiny : kit.chatSubmit,
                                       {.Highlighted = kit.buttonTinyHover ? kit.buttonTinyHover : kit.chatSubmitHover,
                                        .Pressed = kit.buttonTinyPress ? kit.buttonTinyPress : kit.chatSubmitPress},
                                       std::move(action));
}

}

Ref<Box> ZelkW5HudChat::BuildChat()
{
    if (!_ui->Chat || !_ui->Chat->Panel)
        return {};
    const ZelkW5Theme& look = Th();
    // The log gets what the tabs and the input row leave: of a height of 200 with 24 and 28 taken,
    // 148. ResizeChat changes it later.
    _chatLogH = look.chatSize.Y - look.chatTabH - look.chatInputH;
    _chat = ZelkW5Ui::BL("Sohbet", _scaled, look.safeEdge, look.baseline, look.chatSize.X, look.chatSize.Y);

    const Ref<Box> strip = ZelkW5Ui::TopStrip("Sekmeler", _chat, 0, 0, 0, look.chatTabH);
    std::vector<std::string> titles;
    for (const char* key : ChatTabKeys)
        titles.push_back(ZelkW5Ui::Capitals(key));
    _chatTabs = ZelkW5TabBar::Create(strip, titles, look.chatTabH);
    for (int tab = 0; tab < _chatTabs->Count(); tab++)
        _labels.push_back(_chatTabs->Caption(tab));
    _hits.push_back(strip);

    const Ref<Box> channels = _chanOpeners[0] = ZelkW5Ui::TR("KanalDugmesi", strip, 4, 0, 30, look.chatTabH);
    ZelkW5UiFx::HoverGlow(LightingButton(channels, [this] { ShowChannelMenu(!ChannelMenuOpen()); }));
    channels->Add<ZelkW5HoverRelay>();
    Caption(Stretch("Yazi", channels), ">>",
            {.size = look.sizeSecondary, .color = look.gold, .bold = true, .align = Align::Midline});

    BuildChatLog();
    BuildChatRow();
    // Comes last, after BuildChatRow has moved the input row out of this panel.
    Hide(_ui->Chat->Panel);
    return _chat;
}

void ZelkW5HudChat::BuildChatLog()
{
    constexpr float wheelStep = 19;
    _chatLogBox = TL("Gunluk", _chat, 0, Th().chatTabH, Th().chatSize.X, _chatLogH);
    _chatLogBg = Img(_chatLogBox, Kit().chatBackground);
    // Needs _chatLogBg from the line before, as it colours that image.
    SetChatFade(Th().chatAlpha);
    Img(ZelkW5Ui::TopStrip("Kenar", _chatLogBox, 0, 0, 0, 2), Kit().chatBorderTop);
    const Ref<Box> content = ZelkW5Ui::ScrollView(_chatLogBox, _chatScroll, wheelStep);
    _chatText =
        Caption(Stretch("Satirlar", content), "",
                {.size = ZelkW5Mobil::Grown(Th().sizeBody), .color = Th().txt, .align = Align::BottomLeft, .wraps = true});
    ZelkW5OnWorld::Legible(_chatText)->SetOutline(0.2f, {0, 0, 0, 1});    // its ground nearly goes when nobody writes
    _chatText->SetDilate(0.2f);
    _chatText->SetLineSpacing(5);
    ZelkChatGfx::Prepare(_chatText);
    // Made after the scroll view, so it lies over it and gets the drag first. It is higher than
    // the drawn border of 2 units, which makes it easier to grasp.
    Catch(ZelkW5Ui::TopStrip("Tutma", _chatLogBox, 0, 0, -3, 8))->MyNode().Add<ZelkW5ChatGrip>()->Chat = this;
}

void ZelkW5HudChat::BuildChatRow()
{
    const ZelkW5Theme& look = Th();
    const Ref<ZelkChatBox> chat = _ui->Chat;
    _chatRow = ZelkW5Ui::BL("YazmaSatiri", _chat, 0, 0, look.chatSize.X, look.chatInputH);
    Img(_chatRow, Kit().chatInput, look.inkTint);
    // A click anywhere on the row starts writing; one made while writing must not open the chat
    // again.
    MakeClickable(_chatRow, [chat] {
        if (!chat->Typing())
            chat->Open();
    });

    _send = ZelkW5Ui::TR("Gonder", _chatRow, 32, 4, 30, 24);
    // One button for both: it sends while the player writes, and otherwise opens the input.
    TinyButton(_send, [chat] { chat->Typing() ? chat->Submit() : chat->Open(); });
    // The arrow goes only on the plain tiny button; the chatSubmit picture that stands in for it
    // is used without one.
    if (Kit().buttonTiny)
        Img(Pinned("Ok", _send, Middle, {}, {12, 9}), Kit().trackerArrow, look.goldHi)->Box().Turn(90);
    AdoptChatInput();

    // These lie over the borrowed row.
    BuildChatGfxButton();
    _hits.push_back(_chatRow);
    _chatChannel = Caption(_chatRow, "Kanal", {8, 0, 64, look.chatInputH}, "", {.color = look.txt, .bold = true, .cut = true});
    const float arrowX = ZelkW5Mobil::On() ? 82 : 76;    // larger letters fill what room the channel has
    Img(ZelkW5Ui::R("Ok", _chatRow, MiddleLeft, {arrowX, 0}, {10, 7}), Kit().trackerArrow, look.txt2)->Box().Turn(180);
    _chanOpeners[1] = TL("KanalSec", _chatRow, 0, 0, ChannelW, look.chatInputH);
    MakeClickable(_chanOpeners[1], [this] { ShowChannelMenu(!ChannelMenuOpen()); });
    BuildChannelMenu();
}

void ZelkW5HudChat::BuildChannelMenu()
{
    constexpr float pad = 4;
    const bool isPhone = ZelkMobileHud::Wanted();    // a finger needs higher rows, for which one column has no room
    // Rounds up, so a last row may be part empty. Seven channels on a phone make 2 columns of 4
    // rows, 272 by 232 units with the padding; elsewhere they make one column of 7 rows, 120 by
    // 176.
    const size_t columns = isPhone ? 2 : 1, rows = (ChatChannels.size() + columns - 1) / columns;
    const float width = isPhone ? 136 : 120, rowH = isPhone ? 56 : 24, textSize = isPhone ? Th().sizeName : 13;
    _chanMenu =
        ZelkW5Ui::R("KanalMenu", _chatRow, TopLeft, {0, 4}, {width * float(columns), rowH * float(rows) + 2 * pad}, BottomLeft);
    ZelkW5Ui::Panel(_chanMenu);
    // Moved to the second place among the children, so the rows made below are drawn over it.
    // ChannelMenuBackgroundAlpha finds it by its name.
    Img(Inset("Zemin", _chanMenu, 1), Th().inkSolid)->MyNode().SetSiblingIndex(1);
    for (size_t i = 0; const ChatChannel& entry : ChatChannels) {
        // Fills one column from top to bottom before the next. On a phone with 4 rows, entry 5
        // lands in column 1, row 1, at 140 across and 60 down.
        const Ref<Box> row = TL(Base::Format("Kanal{0}", i), _chanMenu, pad + width * float(i / rows),
                                pad + rowH * float(i % rows), width - 2 * pad, rowH);
        LightingButton(row, [this, channel = entry.Channel] {
            _ui->Chat->SetChannel(Protocol::Game::ChatChannel(channel));
            // Only a player who was already writing goes on with it; choosing a channel doesn't
            // open the input by itself.
            if (_ui->Chat->Typing())
                _ui->Chat->WriteOn();
            ShowChannelMenu(false);
        });
        // Pushed in the order of ChatChannels, as ShowChannelMenu and ChannelMenuMarked match the
        // marks by index.
        _chanMarks.push_back(Img(Pinned("Secili", row, MiddleLeft, {1, 0}, {3, 14}), Th().goldHi));
        _labels.push_back(Caption(Stretch("Yazi", row, 8, 0, 4, 0), ZelkUiText::T(entry.Key),
                                  {.size = textSize, .color = ChannelColor(entry.Channel, Th().txt)}));
        i++;
    }
    _chanMenu->SetActive(false);
    // Tied to the menu being seen. The comma operator lets the action close the menu and still
    // return true.
    ZelkW5Esc::Register(
        this, ZelkW5Esc::Popup, [this] { return IsSeen(_chanMenu); }, [this] { return ShowChannelMenu(false), true; });
}

void ZelkW5HudChat::BuildChatGfxButton()
{
    constexpr uint32_t tipText = 15975;
    const Ref<Box> box = ZelkW5Ui::TR("Ifade", _chatRow, 4, 4, GfxButtonW, 24);
    ChatGfxButton = TinyButton(box, [this] { ToggleChatGfx(); });
    if (const auto face = ZelkLayouts::SpriteOf("QQ_PRIVATE_CHAT", "BN_GFX"))
        Icon(Stretch("Simge", box, 4, 3, 4, 3), face);
    Tip(box, [] { return Game::ZelkTexts::Format(Game::ZelkTexts::Get(tipText)).Shown(); });
    // Without the pictures the button stays in place but switched off.
    box->SetActive(ZelkChatGfx::Available());
    _hits.push_back(box);
}

/// The legacy row keeps its field and its actions; nothing of its own look is left.
void ZelkW5HudChat::AdoptChatInput()
{
    const ZelkChatBox& chat = *_ui->Chat;
    const auto moveIn = [this](const Ref<Box>& legacy, float left, float right) {
        // Whether the part was on is noted before the move and restored after it, so adopting it
        // doesn't open or close the legacy input.
        const bool shown = IsOn(legacy);
        ZelkW5Ui::Adopt(Borrow(legacy), _chatRow, left, 0, right, 0);
        legacy->SetActive(shown);
    };
    if (const Ref<Box> button = BoxOf(chat.ChatButton)) {
        moveIn(button, ChannelW - 4, ButtonsW - 4);
        Hide(button);
    }
    if (!chat.InputRow)
        return;
    moveIn(chat.InputRow, 0, 0);
    Img(chat.InputRow, Unseen);
    for (const char* name : {"Cerceve", "Kanal"})
        if (const Ref<Node> part = chat.InputRow->MyNode().FindChild(name))
            Conceal(Box::Of(*part));
    if (const Ref<Node> send = chat.InputRow->MyNode().FindChild("Gonder")) {
        // Nearly transparent instead of switched off: the legacy send button stays in use, over
        // the drawn one.
        for (const Ref<Graphic>& graphic : send->All<Graphic>(true))
            Borrow(&graphic->Box())->Find<Graphic>()->SetColor({0, 0, 0, 0.01f});
        // Puts it at the place of _send, 32 units from the right edge and 30 by 24 in size. The
        // borrowed row came in after _send and so lies over it.
        ZelkW5Ui::Place(Box::Of(*send), MiddleRight, MiddleRight, {-32, 0}, Vec2{30, 24});
    }

    const Ref<InputField> field = chat.Field;
    if (!field)
        return;
    // Leaves room for the channel on the left and the buttons on the right: in a row of 400 units
    // the field is 244 wide.
    Borrow(BoxOf(field))->Stretch(ChannelW, 3, ButtonsW, 3);
    // The field loses its ground but still catches the pointer.
    Catch(BoxOf(field))->SetColor(Unseen);
    if (field->TextLabel())
        ZelkW5Ui::Body(field->TextLabel(), ZelkW5Mobil::Grown(Th().sizeBody), Th().txt);
    if (const Ref<Graphic> hint = field->Placeholder())
        Borrow(&hint->Box())->Find<Graphic>()->SetColor(Unseen);
    field->CaretColor = Th().goldHi;
    field->SelectionColor = Th().gold.WithAlpha(0.35f);
}

}
