/*
 * Runs the emoticon panel: opening it beside a text field, paging, marking the icon under the
 * pointer and writing the chosen code into the field. Get builds the single panel hidden, and
 * ShowFor ties it to a field and an opener before showing it. Each icon on the page is an Emoticon
 * that plays its own frames and reports to Hover and Pick. Update closes the panel when the field
 * goes or a press lands elsewhere. Pages and icons keep pointers to the emoticon rows, which
 * therefore have to outlive them.
 */
#include "UI/Hud/ZelkW5ChatGfxPanel.h"

#include <cmath>

#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/PointerEvent.h"
#include "UI/Hud/HudParts.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5PressedBeside.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using namespace HudParts;
using Row = ZelkW5ChatGfxPanel::Row;

namespace {

/// One emoticon of the panel: it plays its frames, and tells of the pointer.
class Emoticon : public Engine::Component,
                 public Engine::Ui::EnterHandler,
                 public Engine::Ui::ExitHandler,
                 public Engine::Ui::ClickHandler {
public:
    void Show(const Ref<ZelkW5ChatGfxPanel>& panel, const Row& row)
    {
        _panel = panel;
        _row = &row;
        _frames = ZelkChatGfx::Frames(row);
        _image = Img(Box::Of(MyNode()), _frames.empty() ? nullptr : _frames.front());
        _image->PointerTarget = true;
    }

    // Advances at most one frame per update and carries the surplus over: with a gap of 40 ms and
    // 50 elapsed, 10 count towards the next frame. Unscaled time keeps the icons playing whatever
    // the game's time scale is.
    void Update() override
    {
        constexpr int32_t shortest = 16, usual = 100;
        if (_frames.size() < 2)
            return;
        // A gap below 16 ms is raised to 16, and a frame without an entry in the list lasts 100.
        const float delay = float(_frame < _row->GapsMs.size() ? std::max(_row->GapsMs[_frame], shortest) : usual);
        _elapsed += Engine::Time::UnscaledDelta() * 1000;
        if (_elapsed < delay)
            return;
        _elapsed -= delay;
        _frame = (_frame + 1) % _frames.size();
        _image->SetSprite(_frames[_frame]);
    }

    void PointerEntered(PointerEvent&) override { _panel->Hover(_row, Box::Of(MyNode())); }
    void PointerLeft(PointerEvent&) override { _panel->Hover(nullptr, nullptr); }

    void PointerClicked(PointerEvent& e) override
    {
        if (e.Button == Engine::Ui::PointerButton::Left)
            _panel->Pick(_row);
    }

private:
    Ref<ZelkW5ChatGfxPanel> _panel;
    const Row* _row = nullptr;
    Ref<Image> _image;
    std::vector<std::shared_ptr<Sprite>> _frames;
    size_t _frame = 0;
    float _elapsed = 0;    // milliseconds
};

}

// When the data or the layout is missing, Instance stays unset, so a later call tries again.
Ref<ZelkW5ChatGfxPanel> ZelkW5ChatGfxPanel::Get(const Ref<Box>& root)
{
    if (Instance)
        return Instance;
    const Ref<ZelkUiWindow> window = ZelkChatGfx::Available() ? ZelkLayouts::Place(root, "ChatGfxDlg", TopLeft, {}) : nullptr;
    if (!window) {
        Base::Log::Warning("[W5-IFADE] ChatGfxDlg / ifade verisi yok (ZelkUiImporter, ZelkChatGfxBaker)");
        return {};
    }
    window->MyNode().Name = "SohbetIfadeleri";
    // The panel sits on the window's own node, so scale and activity set through MyNode() are
    // those of Rect().
    Instance = window->MyNode().Add<ZelkW5ChatGfxPanel>();
    Instance->_window = window;
    // Needs _window from the line above. Hide has to follow Build, since it clears the marks that
    // Build makes.
    Instance->Build();
    Instance->DressKit();
    Instance->Hide();
    // The functions hold their own reference, and the first checks it, so a destroyed panel counts
    // as closed.
    ZelkW5Esc::Register(
        Instance, ZelkW5Esc::Popup, [panel = Instance] { return panel && panel->Open(); },
        [panel = Instance] {
            panel->Hide();
            return true;
        });
    return Instance;
}

Ref<Box> ZelkW5ChatGfxPanel::Rect() const { return BoxOf(_window); }
bool ZelkW5ChatGfxPanel::Open() const { return IsOn(Rect()); }

void ZelkW5ChatGfxPanel::ShowFor(const Ref<InputField>& edit, const Ref<Box>& opener, Vec2 topLeft, bool toggle)
{
    _edit = edit;
    _opener = opener;
    // Has to precede the position below, which depends on the scale that this may set.
    DressKit();
    // Turns y upwards and lifts the scaled panel so that its lower edge stays where the unscaled
    // one would be. A height of 200 at scale 1.35 is lifted by 70.
    Rect()->SetPosition({topLeft.X, -topLeft.Y + Rect()->Height() * (MyNode().Scale().Y - 1)});
    if (toggle && Open())
        return Hide();
    MyNode().SetActive(true);
    MyNode().SetLastSibling();
    ZelkW5WindowDrag::KeepInside(Rect());    // a phone's chat stands high
}

void ZelkW5ChatGfxPanel::Hide()
{
    // Clears the marks first; otherwise the old selection and tip would still be there at the next
    // opening.
    Hover(nullptr, nullptr);
    MyNode().SetActive(false);
}

void ZelkW5ChatGfxPanel::Update()
{
    DressKit();
    const bool isLeft = !_edit || !_edit->Active();    // with the chat, or with its character
    // The opener counts as part of the panel. If a press on it closed the panel here, the click
    // that follows would find it closed and a toggle would open it again.
    if (isLeft || PressedBeside({Rect(), _opener}))
        Hide();
}

// ---- pages

ZelkW5ChatGfxPanel::Pages ZelkW5ChatGfxPanel::LayOut(const std::vector<Row>& rows, const Engine::Rect& area)
{
    // Starts with one page, so even an empty list gives a valid page 0, which the clamp in
    // ShowPage relies on.
    Pages pages(1);
    Vec2 at{area.X, area.Y};
    float lineHeight = 0;
    for (const Row& row : rows) {
        // Each icon takes a cell of 24 plus a gap of 8, whatever its own width. In an area from x
        // 5 to 269 that gives 8 per line. The first icon of a page is placed even if the area is
        // too narrow.
        if (!pages.back().empty() && at.X + IconSize > area.Right()) {
            // The next line starts below the tallest icon of this one: for a height of 24, 24 + 8
            // - 2 = 30 further down. The exchange also resets the height for the new line.
            at = {area.X, at.Y + std::exchange(lineHeight, 0) + Gap - 2};
            if (at.Y + IconSize > area.Y + area.Height) {
                pages.emplace_back();
                at.Y = area.Y;
            }
        }
        pages.back().push_back({&row, at});
        lineHeight = std::max(lineHeight, float(row.Height));
        at.X += IconSize + Gap;
    }
    return pages;
}

void ZelkW5ChatGfxPanel::ShowPage(int32_t page)
{
    Page = std::clamp(page, 0, PageCount() - 1);
    // The old icons go at once, and _icons is refilled in the order of the page, so an index means
    // the same emoticon in both.
    for (const Ref<Box>& icon : std::exchange(_icons, {}))
        icon->MyNode().DestroyNow();
    for (const auto& [row, at] : _pages[size_t(Page)]) {
        _icons.push_back(TL(Base::Format("Ifade_{0}", row->Gfx), Rect(), at.X, at.Y, float(row->Width), float(row->Height)));
        _icons.back()->Add<Emoticon>()->Show(this, *row);
    }
    // The icon that the marks stood at is gone, so they are cleared here instead of waiting for
    // the pointer to leave it.
    Hover(nullptr, nullptr);
    if (const Ref<Label> number = _window->Text("LabelPage"))
        number->SetText(Base::Format("{0}/{1}", Page + 1, PageCount()));
}

void ZelkW5ChatGfxPanel::PrevPage()
{
    // Stops at the first page instead of wrapping, and spares rebuilding the icons there.
    if (Page > 0)
        ShowPage(Page - 1);
}

void ZelkW5ChatGfxPanel::NextPage()
{
    if (Page < PageCount() - 1)
        ShowPage(Page + 1);
}

// ---- the pointer

void ZelkW5ChatGfxPanel::Hover(const Row* row, const Ref<Box>& icon)
{
    HoverTip = row ? ZelkChatGfx::Tooltip(*row) : std::string();
    if (_selection) {
        _selection->SetActive(bool(icon));
        // Icons are created anew with each page, so the frame is moved in front of them here;
        // ShowTip then puts the tip in front of the frame.
        _selection->MyNode().SetLastSibling();
        if (icon)
            ZelkW5Ui::Place(_selection, TopLeft, TopLeft, icon->Position() + Vec2{-1, 1}, icon->Size() + Vec2{2, 2});
    }
    ShowTip(icon, HoverTip);
}

void ZelkW5ChatGfxPanel::ShowTip(const Ref<Box>& icon, std::string_view text)
{
    constexpr float fromEdge = 10;
    _tip->SetActive(icon && !text.empty());
    if (!TipShown())
        return;
    _tipText->SetText(text);
    // The text has to be set before it is measured.
    const float width = std::ceil(_tipText->PreferredWidth()) + 8;
    _tip->SetWidth(width);
    // Centres the tip on the icon: a width of 40 over an icon of 24 starts 8 further left. Its
    // upper edge is 24 above the icon's, which leaves 6 free below a tip 18 high.
    _tip->SetPosition(
        {std::max(icon->Position().X + (IconSize - width) / 2, fromEdge - Rect()->Position().X), icon->Position().Y + IconSize});
    _tip->MyNode().SetLastSibling();
}

void ZelkW5ChatGfxPanel::Pick(const Row* row)
{
    if (!row || !_edit)
        return;
    const std::string code = ZelkChatGfx::InsertText(*row);
    std::string text = _edit->Text();
    // The caret counts UTF-16 units while the string holds UTF-8 bytes. In "şa" a caret of 1 is
    // byte 2; after a code of 3 units is inserted there, the caret becomes 4.
    const size_t caret = std::min(size_t(std::max(_edit->CaretPosition(), 0)), Base::Utf16Length(text));
    _edit->SetText(text.insert(Base::Utf16ToByte(text, caret), code));
    _edit->SetCaretPosition(int(caret + Base::Utf16Length(code)));
    // Holding Shift keeps the panel open for picking several in a row.
    if (!Engine::Input::KeyHeld(Engine::Key::LeftShift) && !Engine::Input::KeyHeld(Engine::Key::RightShift))
        Hide();
    _edit->Activate();
}

// ---- for tests

bool ZelkW5ChatGfxPanel::TipShown() const { return IsOn(_tip); }
Engine::Rect ZelkW5ChatGfxPanel::TipRect() const
{
    return {_tip->Position().X, -_tip->Position().Y, _tip->Width(), _tip->Height()};
}

void ZelkW5ChatGfxPanel::TestHover(size_t i)
{
    // IconAt is unset beyond the current page, which also keeps the index into _pages in range.
    if (IconAt(i))
        Hover(_pages[size_t(Page)][i].Emoticon, IconAt(i));
}

void ZelkW5ChatGfxPanel::TestPick(size_t i)
{
    if (IconAt(i))
        Pick(_pages[size_t(Page)][i].Emoticon);
}

}
