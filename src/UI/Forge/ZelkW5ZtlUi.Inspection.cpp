/*
 * Reads the forge window back as strings, sprites and rects, and feeds it made-up results. The
 * readers change nothing; they look at the widgets themselves, so they tell what is drawn and not
 * what the modules hold, and they need a built window. Pages are found by tab number or, through
 * Named, by a short name. RelayoutForTest and the two result methods are the ones that act: they
 * run the same layout and result handlers as the window does.
 */
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "Base/Numbers.h"
#include "Engine/Core/Rects.h"
#include "Engine/Ui/Button.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "UI/Forge/ForgeModules.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5LeftPlace.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using ZelkW5Pieces::TextOf;

std::string ZelkW5ZtlUi::TitleText() const { return TextOf(_win->TitleText); }
Ref<Box> ZelkW5ZtlUi::WindowRect() const { return _win->Rect(); }
Engine::Rect ZelkW5ZtlUi::ScreenRect(const Ref<Box>& rect) { return ZelkW5LeftPlace::ScreenRect(rect); }
std::string ZelkW5ZtlUi::TabLabel(int32_t i) const { return TextOf(TabAt(i).Text); }
std::shared_ptr<Sprite> ZelkW5ZtlUi::TabIcon(int32_t i) const
{
    return TabAt(i).Picture ? TabAt(i).Picture->ShownSprite() : nullptr;
}
std::string ZelkW5ZtlUi::IntroText() const { return TextOf(IntroLabel()); }
bool ZelkW5ZtlUi::BlessBoxTicked() const { return _blessTick->Enabled(); }

const ZelkW5ZtlUi::Page* ZelkW5ZtlUi::Named(std::string_view name) const
{
    // The order is that of _pages, since the position found here is used as its index: "ref" is
    // fourth and gives _pages[3]. A name not in the list gives null, which PageRect and FxOf turn
    // into an empty result.
    constexpr std::string_view names[] = {"intro", "card", "cry", "ref", "seal", "chk", "dec"};
    const auto* const found = std::ranges::find(names, name);
    return found == std::end(names) ? nullptr : &_pages[size_t(found - names)];
}

Ref<Box> ZelkW5ZtlUi::PageRect(std::string_view name) const { return Named(name) ? Named(name)->Rect : nullptr; }
ZelkW5ZtlUi::FxPair ZelkW5ZtlUi::FxOf(std::string_view name) const { return Named(name) ? Named(name)->Fx : FxPair(); }
Ref<ZtlCell> ZelkW5ZtlUi::CellAt(int32_t tab, int32_t slot) const
{
    return At(tab).Cells.contains(slot) ? At(tab).Cells.at(slot) : nullptr;
}

Ref<Button> ZelkW5ZtlUi::PageButton(std::string_view name) const
{
    // Searches the current tab's page alone, because names repeat: "Geri" is on several pages. The
    // first match wins.
    for (const Ref<Button>& button : PageOf(Tab())->MyNode().All<Button>())
        if (button->MyNode().Name == name)
            return button;
    return {};
}

std::string ZelkW5ZtlUi::View(int32_t tab) const
{
    const Page& page = At(tab);
    // Joins the parts with bars, and a line's name and value with nothing between. Title A, one
    // line B and C, no heading and About D give "A|BC|D".
    std::string view = TextOf(page.Title);
    for (const auto& [name, value] : page.Lines)
        view += "|" + TextOf(name) + TextOf(value);
    return view + (page.Heading ? "|" + TextOf(page.Heading) : "") + "|" + TextOf(page.About);
}

std::string ZelkW5ZtlUi::HoleCaption(int32_t hole) const
{
    // Holes count from 1, so hole 1 is _holes[0]. The lower bound is tested before the
    // subtraction, which keeps 0 and negative numbers out.
    return hole >= 1 && size_t(hole) <= _holes.size() ? TextOf(_holes[size_t(hole - 1)].Action->label) : "";
}

std::string ZelkW5ZtlUi::HoleState(int32_t n) const
{
    if (n < 1 || size_t(n) > _holes.size())
        return {};
    const Hole& hole = _holes[size_t(n - 1)];
    // Any key other than these two reads as "soket". An occupied hole that can be upgraded gives
    // "kaldir+yukselt".
    const std::string action = hole.Key == "W5.ZTL.REMOVE" ? "kaldir" : hole.Key == "W5.ZTL.EMBED" ? "yerlestir" : "soket";
    return action + (hole.Upgrade->MyNode().ActiveSelf() ? "+yukselt" : "") + (hole.Lock->Enabled() ? "+kilit" : "");
}

std::string ZelkW5ZtlUi::PicWordCheck(std::string_view name) const
{
    const Page* const page = Named(name);
    if (!page || !page->Word)
        return page ? "sözcük yok" : "sayfa yok";
    const Ref<Label>& word = page->Word;
    const float size = word->Style().Size, need = word->PreferredWidth(), room = word->Box().Width(),
                scale = word->MyNode().Scale().X;
    // Compared in screen coordinates, so that parents and scales on the way don't matter.
    const bool touches = std::ranges::any_of(page->Cells, [area = ScreenRect(&word->Box())](const auto& cell) {
        return Overlap(area, ScreenRect(&cell.second->frame->Box()));
    });
    // All four must hold. Half a pixel of excess width is let through: in a room of 90, 90.4
    // passes and 90.6 doesn't.
    if (size >= 15 && need <= room + 0.5f && Base::Approximately(scale, 1) && !touches)
        return "ok";
    return Base::Format("{0}: {1} px, gerek {2:0} / yer {3:0}, ölçek {4}, yuvaya değiyor {5}", TextOf(word), size, need, room,
                        scale, touches);
}

void ZelkW5ZtlUi::RelayoutForTest()
{
    // FixLayout returns at once while this is set, so it has to be cleared for the layout to run
    // again.
    _fixed = false;
    FixLayout();
    Redraw();
}

void ZelkW5ZtlUi::TestCryResult(uint16_t code) { OnCryDone({.Op = Ztl::ZelkCrystalOp::Compose, .Code = code}); }

void ZelkW5ZtlUi::TestCardUpResult(int32_t left)
{
    OnCardDone({.Op = Ztl::ZelkCardOp::UpLevel, .Code = Protocol::Game::EquipCardMessages::UpSuccess, .Blessing = left});
}

}
