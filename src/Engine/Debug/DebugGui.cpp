/*
 * Builds developer windows with Dear ImGui and hands them to the engine as quads of one
 * CanvasDrawing. Whichever area, row or control comes first calls Begin, which makes the shared
 * state if need be, passes on the input and starts an ImGui frame; later calls in that frame only
 * add to it. Finish, a step in Layout, closes the frame, and Painter turns its triangles into
 * quads. ImGui counts y from the top and the engine from the bottom, so positions are flipped on
 * the way in and out.
 */
#include "Engine/Debug/DebugGui.h"

#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Engine/Render/CanvasDrawing.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Text/Font.h"

#include <imgui/imgui.h>
#include <imgui/imgui_stdlib.h>

namespace Zelk::Engine::DebugGui {

namespace {

constexpr float FontSize = 16;

struct State {
    CanvasDrawing Drawing;
    std::shared_ptr<Texture> Glyphs;
    int64_t Frame = -2;    // the last one that had an area
    // True from the NewFrame in Begin to the Render in Finish, which ImGui wants in pairs.
    bool Building = false;
    // What Input was last told, so that text input is started and stopped only on a change.
    bool TakesText = false;
    Rect Caret;
    int Controls = 0;    // so far in this frame: equal captions are told apart by their number
    int RowDepth = 0;
    float RowNext = -1;    // where the next control of the row stands; below 0: it is the first
};
State* state = nullptr;    // made by the first area; never destroyed

// ---- what goes in

void MoveCaret(float x, float y)
{
    // The lower edge of the caret, counted from the bottom: on a screen 1080 high, a caret at y
    // 100 gets 1080 - 100 - 16 = 964.
    state->Caret = {x, float(Screen::Height()) - y - FontSize, 1, FontSize};
    if (state->TakesText)    // it also tells of a caret that isn't there
        Input::StartTextInput(state->Caret);
}

// Two names of theirs changed with 1.87.
#if IMGUI_VERSION_NUM < 18700
constexpr ImGuiKey PadEnter = ImGuiKey_KeyPadEnter;
void FollowCaret(ImGuiIO& io)
{
    io.ImeSetInputScreenPosFn = [](int x, int y) { MoveCaret(float(x), float(y)); };
}
#else
constexpr ImGuiKey PadEnter = ImGuiKey_KeypadEnter;
void FollowCaret(ImGuiIO& io)
{
    io.SetPlatformImeDataFn = [](ImGuiViewport*, ImGuiPlatformImeData* caret) {
        MoveCaret(caret->InputPos.x, caret->InputPos.y);
    };
}
#endif

void SetKeys(ImGuiIO& io)
{
    // KeyMap holds, for a key of ImGui, its index in KeysDown. TakeInput fills KeysDown by the
    // engine's own key numbers, so those are the indices here. The letters serve the shortcuts of
    // text fields, such as copy and paste.
    const std::pair<ImGuiKey, Key> keys[] = {
        {ImGuiKey_Tab, Key::Tab},
        {ImGuiKey_LeftArrow, Key::Left},
        {ImGuiKey_RightArrow, Key::Right},
        {ImGuiKey_UpArrow, Key::Up},
        {ImGuiKey_DownArrow, Key::Down},
        {ImGuiKey_Home, Key::Home},
        {ImGuiKey_End, Key::End},
        {ImGuiKey_Delete, Key::Delete},
        {ImGuiKey_Backspace, Key::Backspace},
        {ImGuiKey_Enter, Key::Return},
        {ImGuiKey_Escape, Key::Escape},
        {PadEnter, Key::PadEnter},
        {ImGuiKey_A, Key::A},
        {ImGuiKey_C, Key::C},
        {ImGuiKey_V, Key::V},
        {ImGuiKey_X, Key::X},
        {ImGuiKey_Y, Key::Y},
        {ImGuiKey_Z, Key::Z},
    };
    for (const auto& [theirs, ours] : keys)
        io.KeyMap[theirs] = int(ours);
}

void LoadFont(ImGuiIO& io)
{
    // Pairs of first and last character, ended by 0. ImGui keeps the pointer and reads it only
    // when the atlas is built, so the array has to outlive the call that takes it.
    static constexpr ImWchar Letters[] = {0x20, 0x24F, 0x2010, 0x2027, 0x2190, 0x2193, 0};    // with the Turkish ones
    if (const std::string file = Ui::Font::FileOf("dejavu/DejaVuSans.ttf"); !file.empty())
        io.Fonts->AddFontFromFileTTF(file.c_str(), FontSize, nullptr, Letters);
    unsigned char* pixels = nullptr;
    int width = 0, height = 0;
    // This builds the atlas, one byte for a pixel. If no font was added above, ImGui puts in its
    // built-in one, so there are glyphs either way.
    io.Fonts->GetTexDataAsAlpha8(&pixels, &width, &height);
    state->Glyphs = std::make_shared<Texture>(width, height, Texture::Format::Alpha);
    state->Glyphs->Name = "DebugGui";
    state->Glyphs->SetAlpha(0, 0, width, height, {pixels, size_t(width) * size_t(height)});
}

void Open()
{
    state = new State();
    state->Drawing.SortingLayer = INT32_MAX;
    ImGui::CreateContext();
    ImGuiIO& io = ImGui::GetIO();
    // Without a name ImGui neither reads nor writes a settings file.
    io.IniFilename = nullptr;
    io.SetClipboardTextFn = [](void*, const char* text) { Application::SetClipboard(text); };
    // ImGui gets a bare pointer, so the text must outlive the call; it holds until the clipboard
    // is read again.
    io.GetClipboardTextFn = [](void*) {
        static std::string text;
        return (text = Application::Clipboard()).c_str();
    };
    FollowCaret(io);
    SetKeys(io);
    LoadFont(io);
}

void TakeInput(ImGuiIO& io)
{
    io.DisplaySize = {float(Screen::Width()), float(Screen::Height())};
    // ImGui asserts that time has passed between frames, so a delta of 0 is raised a little.
    io.DeltaTime = std::max(Time::UnscaledDelta(), 0.0001f);
    io.MousePos = {Input::Mouse().X, io.DisplaySize.y - Input::Mouse().Y};
    io.MouseWheel = Input::Wheel();
    // Either answer counts as down, so a press is seen even in a frame in which the button is no
    // longer held. The same goes for the keys below.
    for (int button = 0; button < 3; button++)
        io.MouseDown[button] = Input::MouseHeld(button) || Input::MouseDown(button);
    for (int key = 0; key <= int(Key::Last); key++)
        io.KeysDown[key] = Input::KeyHeld(Key(key)) || Input::KeyDown(Key(key));
    io.KeyCtrl = Input::KeyHeld(Key::LeftControl) || Input::KeyHeld(Key::RightControl);
    io.KeyShift = Input::KeyHeld(Key::LeftShift) || Input::KeyHeld(Key::RightShift);
    io.KeyAlt = Input::KeyHeld(Key::LeftAlt) || Input::KeyHeld(Key::RightAlt);
    io.AddInputCharactersUTF8(Input::Typed().c_str());
}

void Begin()
{
    if (!state)
        Open();
    // Only the first call since the last Finish goes on from here.
    if (std::exchange(state->Building, true))
        return;
    state->Frame = Time::Frame();
    // Starting again from 0 gives a control the same number as in the last frame, as long as the
    // same ones come before it. ImGui knows by that number which one is held or written in.
    state->Controls = 0;
    ImGuiIO& io = ImGui::GetIO();
    // NewFrame works with what stands in io, so the input has to be there before it. WantTextInput
    // is set by NewFrame, so it is read after.
    TakeInput(io);
    ImGui::NewFrame();
    if (std::exchange(state->TakesText, io.WantTextInput) != io.WantTextInput)
        io.WantTextInput ? Input::StartTextInput(state->Caret) : Input::StopTextInput();
}

// ---- what comes out

class Painter {
public:
    explicit Painter(const ImDrawData& data) : _top(data.DisplaySize.y)
    {
        for (int i = 0; i < data.CmdListsCount; i++)
            for (const ImDrawCmd& command : data.CmdLists[i]->CmdBuffer)
                Add(*data.CmdLists[i], command);
    }

    std::vector<CanvasVertex> Corners;
    std::vector<CanvasDrawing::Range> Ranges;

private:
    // Makes quads of four corners from a list of triangles. ImGui writes a rectangle as two
    // triangles that share a diagonal: the indices 4 5 6, 4 6 7 become the one quad 4 5 6 7. A
    // triangle without such a partner repeats its last corner, 4 5 6 6, and the other half of that
    // quad has no area.
    void Add(const ImDrawList& list, const ImDrawCmd& command)
    {
        const auto first = uint32_t(Corners.size() / 4);
        // Indices count from the command's own VtxOffset, not from the start of the vertex list.
        const ImDrawIdx* const indices = &list.IdxBuffer[int(command.IdxOffset)];
        const auto corner = [&](unsigned i) { Corners.push_back(Corner(list.VtxBuffer[int(command.VtxOffset) + indices[i]])); };
        for (unsigned i = 0; i + 3 <= command.ElemCount; i += 3) {
            corner(i), corner(i + 1), corner(i + 2);
            const bool half = i + 6 <= command.ElemCount && indices[i + 3] == indices[i] && indices[i + 4] == indices[i + 2];
            // Three indices are skipped here and three by the loop, so the partner isn't drawn
            // twice.
            if (half)    // of a rectangle, and here comes the other one
                corner(i + 5), i += 3;
            else
                Corners.push_back(Corners.back());
        }
        // ImGui gives left, top, right and bottom; Rect takes a lower left corner and a size. With
        // a height of 1080, the clip 10, 120, 370, 580 becomes x 10, y 500, width 360, height 460.
        // One texture serves all ranges, as plain shapes use a white spot in the glyph atlas.
        const ImVec4& clip = command.ClipRect;
        Ranges.push_back({.First = first,
                          .Count = uint32_t(Corners.size() / 4) - first,
                          .Texture = state->Glyphs,
                          .Clip = Rect{clip.x, _top - clip.w, clip.z - clip.x, clip.w - clip.y}});
    }

    CanvasVertex Corner(const ImDrawVert& vertex) const
    {
        const auto part = [&](int shift) { return int(vertex.col >> shift & 255); };
        const Color color =
            Color::Of(part(IM_COL32_R_SHIFT), part(IM_COL32_G_SHIFT), part(IM_COL32_B_SHIFT), part(IM_COL32_A_SHIFT));
        return {{vertex.pos.x, _top - vertex.pos.y}, {vertex.uv.x, vertex.uv.y}, {color, {}}};
    }

    float _top;
};

void Finish()
{
    // Nothing was built since the last time. The drawing still has its old quads, so it is hidden,
    // and a text field that went away with its window gives up the text input.
    if (!state || !std::exchange(state->Building, false)) {
        if (state) {
            state->Drawing.Shown = false;
            if (std::exchange(state->TakesText, false))
                Input::StopTextInput();
        }
        return;
    }
    // Render completes the draw data, which lasts until the next NewFrame; Painter copies out what
    // is needed.
    ImGui::Render();
    Painter painter(*ImGui::GetDrawData());
    state->Drawing.SetQuads(std::move(painter.Corners));
    state->Drawing.Ranges = std::move(painter.Ranges);
    state->Drawing.Shown = true;
}

// Its constructor registers Finish. Layout comes after DebugDraws in the frame, so the windows are
// complete by then.
const FrameStep step("Layout", "Debug windows", {.After = "Canvases"}, &Finish);

// ---- controls

/// Puts the next control in its place, and tells it from others with its caption.
class Control {
public:
    // Lives around exactly one ImGui item: the constructor places it, and the destructor measures
    // it.
    explicit Control(float width) : _width(width)
    {
        Begin();
        if (state->RowNext >= 0)
            ImGui::SameLine(state->RowNext);
        _left = ImGui::GetCursorPosX();
        ImGui::PushID(state->Controls++);
    }
    // In a row, the next control starts behind the width that was asked for, not behind the text.
    // A label of width 250 at 8 with a spacing of 8 puts its neighbour at 8 + 250 + 8 = 266, so
    // columns line up across rows. Without a width, the size of the item just drawn counts, so no
    // other item may come before this.
    ~Control()
    {
        ImGui::PopID();
        if (!state->RowDepth)
            return;
        const float width = _width > 0 ? _width : ImGui::GetItemRectSize().x;
        state->RowNext = _left + width + ImGui::GetStyle().ItemSpacing.x;
    }

    // For a button, 0 means as wide as its text; -FLT_MIN stretches an item to the right edge.
    float Width() const { return _width > 0 ? _width : state->RowDepth ? 0 : -FLT_MIN; }    // in their terms
    float Left() const { return _left; }

private:
    float _width, _left;
};

bool Field(std::string& text, float width, ImGuiInputTextFlags flags)
{
    const Control control(width);
    ImGui::SetNextItemWidth(control.Width());
    // The caption is empty, so the number pushed by Control is all that tells two fields apart.
    return ImGui::InputText("", &text, flags);
}

}

Area::Area(const Rect& place, Style style)
{
    Begin();
    ImGui::SetNextWindowPos({place.X, place.Y});
    ImGui::SetNextWindowSize({place.Width, place.Height});
    const int look = style == Style::Box ? 0 : ImGuiWindowFlags_NoBackground;
    // ImGui knows a window by its name, here made of its position. Areas at the same place in one
    // frame share a window, and an area that moves becomes a new one, without the old scroll
    // position.
    ImGui::Begin(Base::Format("{0} {1}", place.X, place.Y).c_str(), nullptr,
                 ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoSavedSettings | look);
}
// ImGui wants End for each Begin, even if the window is clipped away; EndChild below likewise.
Area::~Area() { ImGui::End(); }

List::List(float height)
{
    Begin();
    // Counted up before use, as ImGui accepts no child with the id 0.
    ImGui::BeginChild(ImGuiID(++state->Controls), {0, height});
}
List::~List() { ImGui::EndChild(); }

Row::Row()
{
    // A row may be the first thing in a frame, and there is no state before Begin.
    Begin();
    state->RowDepth++;
}
Row::~Row()
{
    // Rows may be nested: an inner one goes on in the same line, and only the end of the outermost
    // starts a new one.
    if (--state->RowDepth == 0)
        state->RowNext = -1;
}

void Label(std::string_view text, float width)
{
    const Control control(width);
    if (state->RowDepth)
        ImGui::AlignTextToFramePadding();    // on one line with buttons
    // ImGui takes an x in the window to wrap at, 0 for the window's edge, and a negative number
    // for no wrapping. A label of width 250 at 8 wraps at 258.
    ImGui::PushTextWrapPos(width > 0 ? control.Left() + width : state->RowDepth ? -1 : 0);
    // With both ends given, the text needs no closing zero, and a '%' in it is plain text.
    ImGui::TextUnformatted(text.data(), text.data() + text.size());
    ImGui::PopTextWrapPos();
}

bool Button(std::string_view text, float width)
{
    const Control control(width);
    return ImGui::Button(std::string(text).c_str(), {control.Width(), 0});
}

bool TextField(std::string& text, float width) { return Field(text, width, 0); }
bool PasswordField(std::string& text, float width) { return Field(text, width, ImGuiInputTextFlags_Password); }

void Space(float height)
{
    Begin();
    ImGui::Dummy({0, height});
}

bool IsActive()
{
    // Windows of the last frame still count, for callers that ask before this frame's are built.
    // Beyond that ImGui would answer with old news, since only NewFrame renews it. Without a state
    // the age is -1, so ImGui isn't asked before it has a context.
    const int64_t age = state ? Time::Frame() - state->Frame : -1;
    return (age == 0 || age == 1) && ImGui::IsAnyItemActive();
}

}
