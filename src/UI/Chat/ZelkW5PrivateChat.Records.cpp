/*
 * Shows a private chat's records in a view by its window and saves them as a text file. Both start
 * from win.records: the view gets them joined and converted for its label, the file gets them one
 * by one with the tags taken out. ToggleRecord makes the view when there is none, and on each
 * showing redraws it and places it anew.
 */
#include "UI/Chat/ZelkW5PrivateChat.h"

#include "Base/Files.h"
#include "Base/Regex.h"
#include "Base/Text.h"
#include "Engine/Core/Folders.h"
#include "Engine/Ui/Fitters.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Net/ZelkNetConfig.h"
#include "UI/Chat/ChatKit.h"
#include "UI/Chat/ZelkChatGfx.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

namespace {

constexpr uint32_t SavedAsText = 92125, SavedText = 25395, NotSavedText = 25392;

/// Only a new entry begins at the margin: a partner could write "Alp: I'll pay" on a line of its own.
std::string Indented(std::string entry)
{
    // The pair \r\n has to go first, or \r alone would turn it into two breaks. An entry "a\nb"
    // ends up as "a" and, on the next line, "b" behind four spaces.
    for (const std::string_view end : {"\r\n", "\r", "\v", "\f", "\u0085", "\u2028", "\u2029"})    // for editors, too
        entry = Base::Replace(entry, end, "\n");
    return Base::Replace(entry, "\n", "\r\n    ");
}

}

void ZelkW5PrivateChat::ToggleRecord(Win& win)
{
    if (!win.rec)
        BuildRecord(win);
    if (!win.rec)
        return;
    // The view is switched on before it is placed, because FollowRecord does nothing while it is
    // hidden.
    win.rec->MyNode().SetActive(!win.RecordShown());
    if (!win.RecordShown())
        return;
    RedrawRecord(win);
    FollowRecord(win);
    win.rec->MyNode().SetLastSibling();
}

// A dialog without its list has no text to draw. The fitter runs at once so that the scroll
// position is set for the new height, not the old one.
void ZelkW5PrivateChat::RedrawRecord(Win& win)
{
    if (!win.recText)
        return;
    win.recText->SetText(ZelkChatGfx::ToTmp(Joined(win.records)));
    win.recText->Box().Get<Engine::Ui::TextFitter>()->Fit();
    win.recScroll->SetVerticalPosition(1);
}

/// It hangs under the window as that is seen, scaled or not; at the lower edge of the screen it moves up over it.
void ZelkW5PrivateChat::FollowRecord(Win& win)
{
    if (!win.RecordShown())
        return;
    Box& view = win.rec->Rect();
    const Box& parent = *view.Parent();
    const Vec2 corner = ChatKit::InBox(parent, win.w->Rect().WorldCorners()[0]);
    // The lowest place for the upper edge at which the whole view still fits. With the parent's
    // lower edge at -540 and a view 400 high at scale 1 that is -140, so a window corner at -300
    // gives max(-301, -140) = -140.
    const float lowest = parent.Area().Y + view.Height() * view.MyNode().Scale().Y;
    ZelkW5Ui::Place(&view, {0.5f, 0.5f}, {0, 1}, {corner.X, std::max(corner.Y - 1, lowest)});
}

void ZelkW5PrivateChat::SaveRecord(Win& win)
{
    const Base::DateTime now = Base::DateTime::Now();
    const std::string account = Client() && Client()->config ? Client()->config->user : "", name = OwnName();
    // This goes into lines and not into records, so the note about saving doesn't appear in the
    // saved file.
    win.lines.push_back(ZelkW5Wording::Filled(
        SavedAsText, {account, name, now.Year(), now.Month(), now.Day(), now.Hour(), now.Minute(), now.Second()}));
    Redraw(win);

    static const Base::Regex tag("<[^>]*>");
    std::string content;
    for (const Markup& entry : win.records)
        content += Indented(tag.Replace(entry.Shown(), "")) + "\r\n";
    try {
        const Base::Files::Path file = Base::Files::Path(Engine::Application::PersistentFolder()) / "Chat" / Safe(account)
                                       / Safe(name)
                                       / Base::Format("{0}-{1}-{2}-{3}-{4}-{5}.txt", now.Year(), now.Month(), now.Day(),
                                                      now.Hour(), now.Minute(), now.Second());
        Base::Files::Write(file, content);
        LastSavePath = file.string();
    } catch (const Base::Error&) {
        // Clearing the path picks the notice below and keeps the path of an earlier save from
        // being taken for this one.
        LastSavePath.reset();
    }
    Tell(LastSavePath ? SavedText : NotSavedText);
}

// Makes one folder name of any text. Trailing dots and spaces go, so "abc. " becomes "abc". If
// nothing else is there, as in "..", npos + 1 wraps to 0 and the name becomes "_" and not the
// parent folder.
std::string ZelkW5PrivateChat::Safe(std::string_view name)
{
    name = name.substr(0, name.find_last_not_of(". ") + 1);
    return name.empty() ? "_" : Base::SafeFileName(name);
}

void ZelkW5PrivateChat::TestToggleRecord(uint32_t gid)
{
    if (Win* const win = Find(gid))
        ToggleRecord(*win);
}

void ZelkW5PrivateChat::TestSaveRecord(uint32_t gid)
{
    if (Win* const win = Find(gid))
        SaveRecord(*win);
}

}
