/*
 * Finds shortcut slots, takes pictures of them and tells whether something lies over them. Look
 * waits for a drawn frame and cuts a box out of what the camera shows. LookForCover repeats that
 * with a grey patch until the slot is clear or time runs out, and leaves its verdict in the shared
 * member cover, which CheckUncovered then turns into a check. CoversOf adds names to the report
 * but has no say in the verdict.
 */
#include "SelfTests/Hud/HudSlots.h"

#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Pixels.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Fx/ZelkW5FxFlash.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Ui::Canvas;

UI::ZelkW5HudBars& HudSlots::Bars() { return *UI::ZelkW5HudBars::Instance; }

// The index counts from 0, while the messages call index 0 slot 1. The slot component is found on
// the parent of the icon's element.
HudSlots::Slot HudSlots::SlotAt(int32_t i) const
{
    return client->ui->MainHud->QuickBar->Get(Format("ICON_{0}", i))->Parent()->Find<UI::ZelkW5Slot>();
}

Routine HudSlots::Look(Slot slot, Picture& icon) const { return Look(Ref<Engine::Ui::Box>(&slot->icon->Box()), icon); }

Routine HudSlots::Look(Ref<Engine::Ui::Box> box, Picture& picture) const
{
    UI::ZelkW5HudChat::Instance->TestChatSnap();
    // Pixels can be read once the frame has been drawn. The picture is filled after this wait, so
    // the caller's variable has to live until then.
    co_await DrawnFrame();
    picture = SlotPixels::Icon(*box, Pixels::SeenBy(*client->cam));
}

// ---- what lies over a slot

Routine HudSlots::CheckUncovered(Slot slot, float most, std::string what)
{
    co_await LookForCover(slot, most);
    Check(cover.IsClear, "J34 ölçüm yeri örtülmüyor (" + what + "): " + cover.Text);
}

/// A flat grey over it has to be seen as it is, and nothing of the slot's own may shine.
Routine HudSlots::LookForCover(Slot slot, float most)
{
    constexpr float grey = 0.5f;
    const float start = Engine::Time::Unscaled();
    std::string first;
    // The slot is looked at once even if no time is given. The limit is tested after each look, so
    // with 5 seconds a look at 4.9 is followed by one more.
    while (true) {
        const auto patch = UI::ZelkW5Ui::Stretch("J34Ortu", slot->Rect(), 6, 6, 6, 6);
        UI::ZelkW5Ui::Img(patch, UI::ZelkW5Ui::White(), {grey, grey, grey, 1})->PointerTarget = false;
        co_await Frames(1);
        Picture picture;
        co_await Look(patch, picture);
        patch->MyNode().Destroy();

        const auto seen = SlotPixels::ReadGrey(picture);
        const bool shines = slot->MyNode().FindBelow<UI::ZelkW5FxFlash>() || slot->finish->Enabled();
        const float past = Engine::Time::Unscaled() - start;
        const std::string covers = CoversOf(slot);
        // A clean grey isn't enough: a flash, the pointer over the slot or a wash would alter the
        // icon as well, so each of them keeps the slot from being clear.
        cover.IsClear = seen.IsClean() && !shines && !slot->Over && slot->PusShown().W == 0;
        cover.Text = Format(
            "gri 128 → G {0:0.0}, ±2 dışı {1}/{2}; hazır parlaması {3}, imleç üstünde {4}, pus {5:0.00}; üstte çizilen: {6}; "
            "{7:0.0} sn",
            seen.Green, seen.Wrong, seen.Count, shines ? "var" : "yok", slot->Over ? "evet" : "hayır", slot->PusShown().W,
            covers.empty() ? "yok" : covers, past);
        if (first.empty())
            first = cover.Text;
        if (cover.IsClear || past >= most)
            break;
        co_await Engine::Seconds(0.25f);
    }
    // The first look tells what was in the way before it went. If there was a single look, the
    // texts are equal and nothing is added.
    if (first != cover.Text)
        cover.Text += " · ilk bakış: " + first;
    // The last patch is destroyed but may still be on screen; this frame lets it go before the
    // caller takes its own picture.
    co_await Frames(1);
}

std::string HudSlots::CoversOf(const Slot& slot)
{
    constexpr float inset = 6, faintest = 0.02f;
    constexpr size_t most = 8;
    // A nested canvas that doesn't override sorting is drawn in its parent's order, so the walk
    // goes up to one that does, or to the root.
    const auto sorted = [](Ref<Canvas> canvas) {    // the one whose order counts
        while (canvas && !canvas->IsRoot() && !canvas->OverridesSorting())
            canvas = canvas->Box().Parent()->Canvas();
        return canvas;
    };
    // Pairs compare by layer first and by order second: layer 1 with order 0 lies above layer 0
    // with order 50.
    const auto rank = [](const Ref<Canvas>& canvas) { return std::pair(canvas->SortingLayer(), canvas->SortingOrder()); };
    const Ref<Canvas> own = sorted(slot->icon->Canvas());
    if (!own)
        return "";
    Engine::Rect inner = Judges::ScreenRect(slot->Rect());
    inner = {inner.X + inset, inner.Y + inset, inner.Width - 2 * inset, inner.Height - 2 * inset};
    std::vector<std::string> covers;
    // Inside one canvas, later graphics are drawn over earlier ones. What the walk meets before
    // the icon is therefore behind it; the flag is consulted for the icon's own canvas alone.
    bool isBehindIcon = true;
    for (const auto& root : Canvas::Roots())
        for (const auto& graphic : root->MyNode().All<Engine::Ui::Graphic>()) {
            if (graphic == slot->icon)
                isBehindIcon = false;
            const Engine::Node& node = graphic->MyNode();
            const float alpha = graphic->Color().A * Judges::Opacity(*graphic);
            const Ref<Canvas> canvas = sorted(graphic->Canvas());
            // The slot's own parts and its ancestors are no covers, nor is what is nearly
            // transparent. Another canvas of equal rank does count, as its order against the icon
            // is not settled by rank.
            if (!graphic->Enabled() || !canvas || alpha < faintest || node.IsBelow(slot->MyNode()) || slot->MyNode().IsBelow(node)
                || (canvas == own ? isBehindIcon : rank(canvas) < rank(own)))
                continue;
            const Engine::Rect area = Judges::ScreenRect(&graphic->Box());
            if (area.Width >= 1 && area.Height >= 1 && !Judges::AreClear(area, inner))
                covers.push_back(Format("{0}/{1} (a {2:0.00})", node.Parent() ? node.Parent()->Name : "", node.Name, alpha));
        }
    // Eight names at most are listed: of 11 covers, 8 are named and "(+3)" stands for the rest.
    const size_t others = covers.size() > most ? covers.size() - most : 0;
    covers.resize(covers.size() - others);
    return Base::Join(covers, ", ") + (others ? Format(" (+{0})", others) : "");
}

}
