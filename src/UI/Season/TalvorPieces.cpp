/*
 * Builds the small parts that the season's boards share, and later refills them in place. The
 * building functions create images, labels, bars and buttons inside a box that the caller supplies
 * and hand back what has to change later. The filling functions take those same references and set
 * text, colour, position and visibility without creating anything. No state is kept here, so a
 * board must hold on to its references and repeat the filling calls whenever its data changes.
 */
#include "UI/Season/TalvorPieces.h"

#include "UI/W5Kit/ZelkW5KitYapi.h"

namespace Zelk::UI::TalvorPieces {

Ref<Image> ArtIcon(const Ref<Box>& box, std::string_view art)
{
    // An empty name skips the lookup and passes a null picture on.
    const Ref<Image> image = ZelkW5Pieces::Drawn(box, art.empty() ? nullptr : TalvorTexts::Art(art));
    image->SetKeepsAspect(true);
    return image;
}

Ref<Box> Plate(const Ref<Box>& box, float alpha, std::string_view line)
{
    Img(box, Th().ink.WithAlpha(alpha));
    Img(ZelkW5Ui::TopStrip(line, box, 0, 0, 0, 1), Th().goldLo);
    return box;
}

Ref<Box> TickPlace(const Ref<Box>& box, float tickSize)
{
    ZelkW5Tick::Add(box, tickSize, Th().jade);
    return box;
}

Ref<ZelkW5Bar> GoldBar(const Ref<Box>& box)
{
    const Ref<ZelkW5Bar> bar = ZelkW5Bar::Create(box, nullptr, Th().gold);
    ZelkW5Ui::Edges(box, Th().goldLo.WithAlpha(0.45f));    // an empty one would vanish on its dark plate
    return bar;
}

Ref<ZelkW5Button> PrimaryButton(const Ref<Box>& parent, std::string_view name, std::string_view text, Vec2 at,
                                std::function<void()> click, float width)
{
    return ZelkW5KitYapi::Button(parent, name, text, /*primary*/ true, std::move(click), at.X, at.Y, width);
}

Ref<ZelkW5Button> GhostButton(const Ref<Box>& parent, std::string_view name, std::string_view text, Vec2 at,
                              std::function<void()> click, float width)
{
    return ZelkW5KitYapi::Button(parent, name, text, /*primary*/ false, std::move(click), at.X, at.Y, width);
}

void Explain(const Ref<Graphic>& graphic, std::function<std::string()> tip)
{
    graphic->PointerTarget = true;
    ZelkW5HoverTip::On(&graphic->Box(), std::move(tip));
}

Ref<Label> StateLine(const Ref<Box>& parent, float y, float height)
{
    return Caption(ZelkW5Ui::TopStrip("Yazi", parent, 20, 20, y, height), "",
                   {.size = 15, .color = Th().txt, .align = Align::Center, .wraps = true});
}

std::pair<Ref<Label>, Ref<Label>> Foot(const Ref<Box>& panel, float width)
{
    using ZelkW5Ui::BL;
    Img(BL("AltTaban", panel, -6, 0, width + 12, 44), Th().inkSolid.WithAlpha(0.92f));
    const Ref<Label> result = Caption(BL("Sonuc", panel, 4, 22, width - 8, 20), "", {.color = Th().cinnabar, .cut = true});
    return {result, Caption(BL("Kural", panel, 4, 2, width - 8, 18), "", {.size = 12, .color = Th().txt2, .cut = true})};
}

void Write(const Ref<Label>& label, std::string_view text, const Color& color)
{
    label->SetText(text);
    label->SetColor(color);
}

void WriteOrHide(const Ref<Label>& label, std::string_view text, const Color& color)
{
    // Written even when empty, so that a hidden label does not keep its former text.
    Write(label, text, color);
    label->Box().SetActive(!text.empty());
}

void SetX(const Ref<Box>& box, float x) { box->SetPosition({x, box->Position().Y}); }

void SetBar(const Ref<ZelkW5Bar>& bar, float share, const Color& color)
{
    // A share may overshoot: 7 done of 5 gives 1.4, which is drawn as a full bar.
    bar->Set(std::clamp(share, 0.0f, 1.0f), /*instant*/ true);
    bar->fill->SetColor(color);
}

// A hidden button still gets its state and its text, so it has nothing stale on it when it is
// shown again.
void SetButton(const Ref<ZelkW5Button>& button, const Offer& offer)
{
    button->Rect()->SetActive(offer.shown);
    button->button->SetInteractable(offer.usable);
    button->label->SetText(Up(offer.text));
}

// Set the label's text first, since the ticked layout measures it. With a text 50.2 wide and a
// tickRoom of 20 the pair is 51 + 20 = 71 wide, so the tick goes to buttonX + 12.5 and the text to
// buttonX + 32.5. Without a tick the label's own box is centred on the button's 96, and may stick
// out on both sides.
void PlaceState(const Ref<Label>& state, const Ref<Box>& tick, float buttonX, float tickRoom, bool ticked)
{
    const float width = ticked ? std::ceil(state->PreferredWidth()) + tickRoom : state->Box().Width();
    const float left = buttonX + (ButtonWidth - width) / 2;
    tick->SetActive(ticked);
    if (ticked)
        SetX(tick, left);
    state->SetAlign(ticked ? Align::MidlineLeft : Align::Midline);
    SetX(&state->Box(), ticked ? left + tickRoom : left);
}

void BarMark::Show(bool shown) const
{
    Line->Box().SetActive(shown);
    Text->Box().SetActive(shown);
}

// The line sits exactly at the share, while the label is pushed back inside the bar. For a bar at
// 10 that is 200 wide, a share of 0.05 and a label 60 wide, the line is centred on 20; the label
// would start at -10, so it is moved to 10.
void BarMark::Set(float barX, float barWidth, float share, std::string_view text, bool reached) const
{
    const float x = barX + barWidth * std::clamp(share, 0.0f, 1.0f);
    const float width = Text->Box().Width(), left = x - width / 2, rightmost = barX + barWidth - width;
    SetX(&Line->Box(), x - Line->Box().Width() / 2);
    Line->SetColor(reached ? Th().goldHi : Th().goldLo);
    // The outer max wins when the label is wider than the bar, so such a label starts at the bar's
    // left end.
    SetX(&Text->Box(), std::max(barX, std::min(left, rightmost)));
    // A label that was pushed back aligns its text towards that end, which keeps the words as near
    // to the line as they can be.
    Text->SetAlign(left < barX ? Align::MidlineLeft : left > rightmost ? Align::MidlineRight : Align::Midline);
    Write(Text, text, reached ? Th().goldHi : Th().txt2);
}

// Visibility counts too: a hidden button is not usable even while it is still interactable.
bool IsUsable(const Ref<ZelkW5Button>& button) { return IsOn(button) && button->button->Interactable(); }
std::string TextOf(const Ref<ZelkW5Button>& button) { return IsOn(button) ? TextOf(button->label) : ""; }
std::string TextIfSeen(const Ref<Label>& label) { return IsSeen(BoxOf(label)) ? TextOf(label) : ""; }
void PressButton(const Ref<ZelkW5Button>& button) { button->button->Clicked.Raise(); }

}
