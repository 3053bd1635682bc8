/*
 * Builds the small chat box and carries the player through typing a line. The state is whether the
 * input row is active: Open shows the row in place of the chat button, and CancelTyping swaps them
 * back for Submit and PutAside. A line that was refused or interrupted is kept with its items and
 * returns at the next Open. The log is set anew in LateUpdate when LogVersion has moved on.
 */
#include "UI/Chat/ZelkChatBox.h"

#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatGfx.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

constexpr float WindowTextSize = 18, Width = 560, Margin = 12;
constexpr size_t LinesInView = 12;    // more never fit into the panel

Ref<Box> InCorner(std::string_view name, const Ref<Box>& canvas, float y, Vec2 size)
{
    return ZelkUiKit::Rect(name, canvas, BottomLeft, BottomLeft, BottomLeft, {Margin, y}, size);
}

Box& BoxOf(const Ref<Button>& button) { return *Box::Of(button->MyNode()); }

ZelkUiKit::ButtonPlace Place(std::string_view name, Vec2 corner, Vec2 at, Vec2 size)
{
    return {corner, at, size, WindowTextSize, name, /*tight*/ true};
}

Ref<Label> FieldText(std::string_view name, const Ref<Box>& area, std::string_view text, float alpha)
{
    const Ref<Label> label =
        ZelkUiKit::Text(ZelkUiKit::Stretch(name, area, 0, 0, 0, 0), text, WindowTextSize, Color().WithAlpha(alpha), Align::Left);
    label->SetWrap(false);
    return label;
}

// Runs after the step of the text fields, so SeeHands reads the focus as this frame's input has
// left it.
const Engine::FrameStep unfinishedLineStep("Ui events", "Unfinished chat line", {.After = "Text fields"}, &ZelkChatBox::SeeHands);

}

const UiPart legacyChatBoxPart =
    OnCanvas<ZelkChatBox>(20, [](ZelkGameUi& ui) { ui.Chat = ZelkChatBox::Build(&ui.canvas->Box(), ui.client); });

Ref<ZelkChatBox> ZelkChatBox::Build(const Ref<Box>& canvas, const Ref<ZelkGameClient>& client)
{
    // The input row takes 12 to 48 above the bottom edge (Margin plus its height of 36), so the
    // panel starts at 52.
    const Ref<Box> panel = InCorner("SohbetKutusu", canvas, 52, {Width, 230});
    const Ref<ZelkChatBox> box = Current = panel->Add<ZelkChatBox>();
    box->_client = client;
    box->Panel = panel;
    box->BuildLog();
    box->BuildInputRow(canvas);
    // Shares its corner with the input row, so one of the two has to be hidden while the other
    // shows.
    box->ChatButton = ZelkUiKit::PlacedButton(canvas, "Sohbet", Place("SohbetDugmesi", BottomLeft, {Margin, Margin}, {96, 34}));
    box->ChatButton->Clicked.Subscribe<&ZelkChatBox::OnChatKey>(box.Get());
    if (client)
        client->NetEventSeen.Subscribe<&ZelkChatBox::OnNet>(box.Get());
    box->_chat.Now();
    box->AddHint(
        ZelkUiText::T("Sohbet: Enter ile yaz. Kanal düğmesi ya da ön ek: ! takım, ~ lonca, @ sahne, !~ dünya, özel: /ad metin."));
    return box;
}

void ZelkChatBox::BuildLog()
{
    ZelkUiKit::Panel(Panel, {0, 0, 0, 0.55f}, /*frame=*/false)->PointerTarget = false;    // clicks on it are meant for the world
    const Ref<Box> clip = ZelkUiKit::Stretch("Kirpma", Panel, 0, 0, 0, 0);
    clip->Add<Engine::Ui::RectMask>();
    // The text sits on the bottom edge, so older lines that do not fit are cut off at the top by
    // the mask.
    Log = ZelkUiKit::Text(ZelkUiKit::Stretch("Satirlar", clip, 10, 10, 6, 6), "", WindowTextSize, Color(), Align::BottomLeft);
    ZelkChatGfx::Prepare(Log);
}

void ZelkChatBox::BuildInputRow(const Ref<Box>& canvas)
{
    InputRow = InCorner("YazmaSatiri", canvas, Margin, {Width, 36});
    ZelkUiKit::Panel(InputRow, ZelkUiKit::PanelColor, /*frame=*/true);

    // Leaves room for the buttons: 4 + 80 on the left and 4 + 88 on the right, with a gap of 4
    // beside each.
    const Ref<Box> ground = ZelkUiKit::Stretch("Yazi", InputRow, 88, 96, 3, 3);
    ground->Add<Image>()->SetColor({0.12f, 0.10f, 0.08f, 0.95f});
    const Ref<Box> area = ZelkUiKit::Stretch("Alan", ground, 8, 8, 0, 0);
    area->Add<Engine::Ui::RectMask>();
    Field = ground->Add<InputField>();
    const Ref<Label> hint = FieldText("Ipucu", area, "Enter: gönder · ! takım ~ lonca !~ dünya /ad özel", 0.4f);
    hint->SetAutoSize(10, WindowTextSize);
    Field->SetPlaceholder(hint);
    Field->SetTextLabel(FieldText("Metin", area, "", 1));
    Field->CharacterLimit = int(Chat::ZelkChatChannels::MaxTextChars);
    Keep(Field->Submit.Subscribe([this](const std::string&) { Submit(); }));

    const Ref<Button> channel = ZelkUiKit::PlacedButton(InputRow, "Yakın", Place("Kanal", MiddleLeft, {4, 0}, {80, 30}));
    _channelLabel = channel->MyNode().FindBelow<Label>();
    _channelLabel->SetFontSize(15);
    _channelLabel->SetColor(Color());
    // The click takes the focus from the field, so WriteOn has to give it back.
    Keep(channel->Clicked.Subscribe([this] {
        NextChannel();
        WriteOn();
    }));
    ZelkUiKit::PlacedButton(InputRow, "Gönder", Place("Gonder", MiddleRight, {-4, 0}, {88, 30}))
        ->Clicked.Subscribe<&ZelkChatBox::Submit>(this);
    InputRow->SetActive(false);
}

// Lost focus alone does not put the line aside, since the channel button takes it too; a click on
// the world, another field in focus or a key must come with it.
void ZelkChatBox::SeeHands()
{
    if (const Ref<ZelkChatBox> chat = Current;
        chat && chat->Typing() && !chat->Field->IsFocused() && (chat->WorldClicked() || WritesElsewhere() || PressesKey()))
        chat->PutAside();
}

/// However many lines a frame has brought, the text is set once, and only while it is seen.
void ZelkChatBox::LateUpdate()
{
    // While the log is hidden the version is not noted, so the text is brought up to date once it
    // shows again.
    if (_shownVersion == LogVersion || !Log || !Log->MyNode().Active())
        return;
    _shownVersion = LogVersion;
    Log->SetText(LastLines(LinesInView));
}

bool ZelkChatBox::Typing() const { return InputRow && InputRow->MyNode().ActiveSelf(); }

void ZelkChatBox::Open()
{
    InputRow->SetActive(true);
    ChatButton->MyNode().SetActive(false);
    // The exchange empties what was kept, so a line returns once. Its items must return with it,
    // or their labels would be sent as mere text.
    Field->SetText(std::exchange(_refused, {}));
    Attached = std::exchange(_refusedItems, {});
    if (std::exchange(_unfinished, false))
        Field->SetCaretPosition(INT32_MAX);    // else all of it is selected, and lost with the next letter
    Field->Activate();
}

/// Once a button beside the field has taken its focus.
void ZelkChatBox::WriteOn()
{
    Field->SetCaretPosition(Field->CaretPosition());    // else the focus selects what was typed so far
    Field->Activate();
}

bool ZelkChatBox::WorldClicked() const
{
    return (Engine::Input::MouseDown(0) || Engine::Input::MouseDown(1)) && _client && _client->ui
           && !_client->ui->IsOverUi(Engine::Input::Mouse());
}

bool ZelkChatBox::WritesElsewhere()
{
    const Ref<InputField> field = InputField::Current();
    return field && field != Current->Field && field->IsFocused();
}

/// It reaches no field: to the player the row looks shut, and W walks. Enter still sends the line, Escape drops it.
bool ZelkChatBox::PressesKey()
{
    // The modifiers are taken as a range of the enum, RightShift to AltGr, so its order matters
    // here. Shift alone does not put a line aside.
    return std::ranges::any_of(Engine::Input::KeysDown(), [](Engine::Key key) {
        return key != Engine::Key::Return && key != Engine::Key::PadEnter && key != Engine::Key::Escape
               && !(key >= Engine::Key::RightShift && key <= Engine::Key::AltGr);
    });
}

/// The player has turned to something else. Keys are meant for that now; the line waits for the next time.
void ZelkChatBox::PutAside()
{
    _refused = Field->Text();
    _refusedItems = Attached;
    _unfinished = true;
    CancelTyping();
}

// Saves nothing: the next Open overwrites the field's text and Attached, so a caller who wants
// them back must copy them into _refused and _refusedItems.
void ZelkChatBox::CancelTyping()
{
    Field->Deactivate();
    _closedFrame = Engine::Time::Frame();
    InputRow->SetActive(false);
    ChatButton->MyNode().SetActive(true);
}

void ZelkChatBox::Submit()
{
    std::string text(Base::Trim(Field->Text()));
    // Copied before Send, because Say empties Attached. The row shuts in either case; an empty
    // line counts as sent and leaves nothing to bring back.
    std::vector<ItemRef> items = Attached;
    CancelTyping();
    if (Send(text))
        return;
    _refused = std::move(text);
    _refusedItems = std::move(items);
}

void ZelkChatBox::OnChatKey()
{
    if (_closedFrame == Engine::Time::Frame())    // the press that has just sent a line begins none
        return;
    if (Typing())
        Submit();
    else
        Open();
}

bool ZelkChatBox::InsertItemLink(const ItemRef& item)
{
    if (!item || !Field)
        return false;
    // From a shut row the link starts a new line, and one kept from before is dropped.
    if (!Typing()) {
        _refused.clear();
        _refusedItems.clear();
        Open();
    }
    std::string text = Field->Text();
    const std::string label = LinkLabel(item);
    // The caret counts UTF-16 units, the string bytes: after "ş", caret 1 is byte 2. Once "[A]" is
    // put in there, the first 5 bytes make caret 4.
    const size_t at = Base::Utf16ToByte(text, size_t(std::max(0, Field->CaretPosition())));
    Field->SetText(text.insert(at, label));
    Field->SetCaretPosition(int(Base::Utf16Length(text.substr(0, at + label.size()))));
    if (std::ranges::count(Attached, item) == 0)
        Attached.push_back(item);
    Field->Activate();
    return true;
}

// The log panel is left out, since clicks on it are meant for the world.
std::vector<Ref<Box>> ZelkChatBox::HitPanels() const
{
    if (Typing())
        return {InputRow};
    if (ChatButton && ChatButton->MyNode().Active())
        return {&BoxOf(ChatButton)};
    return {};
}

}
