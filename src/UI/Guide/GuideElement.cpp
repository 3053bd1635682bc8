/*
 * Turns one row of a demo's table into interface parts and finds the setter behind a property
 * word. MakeElement looks up the kind, lets Placed take the place off the front of the arguments,
 * checks that enough are left and hands the rest to the kind's maker. A maker fills just those
 * fields of Element that its kind has. Setters that need an optional field reach it through Needed
 * or Colored, so a property that doesn't fit the kind ends in a DataFormatError. New words go into
 * the two tables, Kinds and Setters.
 */
#include "UI/Guide/GuideElement.h"

#include "Base/Errors.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/Season/ZelkW5ProfileFrame.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI::ZelkW5GuideDemos {

using namespace ZelkW5Ui;
using GuideFormula::Value;
using GuideFormula::Values;
using ZelkW5Pieces::Caption;

namespace {

// These are pointers to members, not pictures, because the kit is read from the theme only when
// Art is called.
constexpr std::pair<std::string_view, std::shared_ptr<Sprite> ZelkW5HudKit::*> HudPictures[] = {
    {"hud.player", &ZelkW5HudKit::targetPlayerIcon},
    {"hud.monster", &ZelkW5HudKit::targetMonsterIcon},
    {"hud.skull", &ZelkW5HudKit::levelSkull},
    {"hud.flame", &ZelkW5HudKit::iconFlame}};

/// Of the player's own profession, counted from 0.
std::shared_ptr<Sprite> SkillPicture(int32_t index)
{
    // Slots without a skill or without a picture are not counted: the decrement runs only once a
    // picture is there. With index 1 and the slots empty, A, B, the empty one leaves 1, A lowers
    // it to 0 and B is returned. An index past the last picture gives null.
    for (const Skills::ZelkSkillSlotRow& slot : Skills::ZelkSkillDb::Slots())
        if (auto picture = slot.hasSkill ? Skills::ZelkSkillDb::SkillIcon(slot.skillId, 1) : nullptr; picture && index-- == 0)
            return picture;
    return nullptr;
}

// Tries the fixed names first. What is left is a path for the asset loader if it has a slash, and
// otherwise a name for TalvorTexts.
std::shared_ptr<Sprite> Art(const std::string& name)
{
    constexpr std::string_view skill = "skill.";
    // A rest that is no number counts as 0 and so gives the first skill picture.
    if (name.starts_with(skill))
        return SkillPicture(Base::ParseInt(name.substr(skill.size())).value_or(0));
    for (const auto& [known, picture] : HudPictures)
        if (known == name)
            return Th().hud ? *Th().hud.*picture : nullptr;
    if (name == "kit.circle")
        return Circle();
    if (name == "kit.fade")
        return Fade();
    return Base::Contains(name, "/") ? Engine::Assets::Load<Sprite>(name) : TalvorTexts::Art(name);
}

// Returns the same reference that it was given, so that a check can stand in the middle of an
// expression.
template <typename Part>
const Part& Needed(const Part& part)
{
    if (!part)
        throw Base::DataFormatError("the element has no such property");
    return part;
}

// The picture goes before the label. On an element that has both, "color" and "alpha" change the
// picture, and the label's colour is reached with "ink".
Graphic& Colored(const Element& e) { return e.picture ? static_cast<Graphic&>(*e.picture) : *Needed(e.label); }

// The text goes in as markup, so whatever must appear literally has to be escaped earlier, as
// KeyRow does.
void Write(const Element& e, const Value& value)
{
    const std::string text = value.Text();
    Needed(e.label)->SetText(Markup::Trusted(text));
    // Up to three UTF-16 units are shown whole even if the box is too narrow: "100" may stick out,
    // "1000" gets an ellipsis. Button texts are exempt. This is chosen anew at each call, since
    // the text may have changed its length.
    e.label->SetOverflow(Base::Utf16Length(text) > 3 && !e.button.r ? Engine::Ui::Overflow::Ellipsis
                                                                    : Engine::Ui::Overflow::Show);
}

// ---- kinds

/// How the first arguments of a row place its box.
enum class Placing {
    Corner,      // x, y, width, height
    Square,      // x, y, size
    Centered,    // middle, size
    Token,       // middle
    Cursor,      // size; a track moves it
    Whole,       // over all of the parent
};

// Makers read their required arguments without a check, so LeastArguments must cover the highest
// index that Make reads unconditionally.
struct Kind {
    Placing Place;
    size_t LeastArguments;    // behind those of the place
    Element (*Make)(const Rect& r, Values a);
};

/// Takes the arguments of the place off the front.
Rect Placed(Placing placing, std::string_view name, const Rect& parent, Values& arguments)
{
    // The span is the caller's, so each call shortens what the maker gets later. For a box with
    // 10, 20, 30, 40, gold, four are taken and gold becomes a[0].
    const auto next = [&]() -> const Value& {
        if (arguments.empty())
            throw Base::DataFormatError("the place is incomplete");
        return std::exchange(arguments, arguments.subspan(1)).front();
    };
    if (placing == Placing::Whole)
        return Stretch(name, parent);
    const bool centered = placing == Placing::Centered || placing == Placing::Token;
    // The braces matter: they guarantee that x is read before y, which the arguments of an
    // ordinary call would not.
    const Vec2 at = placing == Placing::Cursor ? Vec2() : centered ? next().Point() : Vec2{next().Number(), next().Number()};
    // Width is taken before height. All places but Corner are square, and a token has a fixed size
    // and takes no argument for it.
    const float width = placing == Placing::Token ? 44 : next().Number(),
                height = placing == Placing::Corner ? next().Number() : width;
    // TL wants the top left corner, so a middle is moved back by half the size: (100, 60) with
    // size 40 becomes (80, 40).
    const float shift = centered ? width / 2 : 0;
    return TL(name, parent, at.X - shift, at.Y - shift, width, height);
}

// The title is optional. Only the box is kept, so properties of a picture or a label throw for a
// plate.
Element MakePlate(const Rect& r, Values a)
{
    Plate(r);
    if (!a.empty())
        Head(r, a[0].Text());
    return {r};
}

// The caption starts empty and is filled by Write, so that the first text follows the same
// overflow rule as later ones.
Element MakeLabel(const Rect& r, Values a)
{
    const Element e{.r = r, .label = Caption(r, "", {.size = a[1].Number(), .color = a[2].Color()})};
    Write(e, a[0]);
    return e;
}

// The kind is placed over the whole parent first; Place then replaces that with a box of its own.
// The text doesn't go through Write, so no overflow is chosen here.
Element MakePop(const Rect& r, Values a)
{
    Place(r, {0, 1}, {0.5f, 0.5f}, {}, Vec2{160, 30});
    return {.r = r,
            .label = Caption(r, Markup::Trusted(a[0].Text()),
                             {.size = a[1].Number(), .color = a[2].Color(), .bold = true, .align = Align::Midline})};
}

// Whether the key is hidden is decided once, when it is made. A "shown" property applied later
// overrides it.
Element MakeKey(const Rect& r, Values a)
{
    const Element e{.r = r, .cap = Key(r, a[0].Text())};
    r->SetActive(!ZelkMobileHud::Wanted());
    return e;
}

// Keeping the button in the element is what lets "glow" work and exempts its text from the
// ellipsis in Write.
template <bool Primary>
Element MakeButton(const Rect& r, Values a)
{
    const Btn button = Button(r, a[0].Text(), Primary);
    return {.r = r, .picture = r->Find<Image>(), .label = button.t, .button = button};
}

// The name is the optional second argument. The whole token is kept because SetHeight needs its
// shadow.
template <bool Monster>
Element MakeToken(const Rect& r, Values a)
{
    const Token token = Hero(r, a[0].Color(), Monster, a.size() > 1 ? a[1].Text() : "");
    return {.r = r, .picture = token.body, .label = token.name, .token = token};
}

Element MakeCursor(const Rect& r, Values)
{
    r->SetPivot({0.15f, 0.85f});
    return {r, Img(r, Color())};
}

// The second argument names a still picture, drawn only if the animation can't be set.
Element MakeFlipbook(const Rect& r, Values a)
{
    if (!ZelkW5Flipbook::Create(Stretch("Anim", r))->Set(a[0].Text()))
        Ico(r, Art(a[1].Text()));
    return {r};
}

Element MakeScreen(const Rect& r, Values)
{
    Screen(r);
    return {r};
}

// The number is the least count of arguments after the place. Kinds may share a maker and differ
// in their place, as "label" and "caption" do. Theme colours are read inside the makers, not while
// this table is built. A ripple starts with alpha 0 and stays unseen until a property changes
// that.
const std::map<std::string_view, Kind> Kinds{
    {"group", {Placing::Corner, 0, [](const Rect& r, Values) { return Element{r}; }}},
    {"box", {Placing::Corner, 1, [](const Rect& r, Values a) { return Element{r, Img(r, a[0].Color())}; }}},
    {"veil", {Placing::Whole, 1, [](const Rect& r, Values a) { return Element{r, Img(r, a[0].Color())}; }}},
    {"plate", {Placing::Corner, 0, MakePlate}},
    {"screen", {Placing::Corner, 0, MakeScreen}},
    {"frame", {Placing::Corner, 0, [](const Rect& r, Values) { return Element{r, Frame(r)}; }}},
    {"label", {Placing::Corner, 3, MakeLabel}},
    {"caption", {Placing::Whole, 3, MakeLabel}},
    {"pop", {Placing::Whole, 3, MakePop}},
    {"key", {Placing::Corner, 1, MakeKey}},
    {"button", {Placing::Corner, 1, MakeButton<true>}},
    {"ghost", {Placing::Corner, 1, MakeButton<false>}},
    {"bar", {Placing::Corner, 1, [](const Rect& r, Values a) { return Element{r, Bar(r, a[0].Color()).fill}; }}},
    {"ico", {Placing::Square, 1, [](const Rect& r, Values a) { return Element{r, Ico(r, Art(a[0].Text()))}; }}},
    {"flipbook", {Placing::Square, 2, MakeFlipbook}},
    {"dot", {Placing::Centered, 1, [](const Rect& r, Values a) { return Element{r, Ico(r, Circle(), a[0].Color())}; }}},
    {"halo",
     {Placing::Centered, 2, [](const Rect& r, Values a) { return Element{r, Ico(r, Ring(int(a[1].Number())), a[0].Color())}; }}},
    {"question", {Placing::Centered, 0, [](const Rect& r, Values) { return Element{r, QBtn(r)}; }}},
    {"hero", {Placing::Token, 1, MakeToken<false>}},
    {"monster", {Placing::Token, 1, MakeToken<true>}},
    {"hand", {Placing::Cursor, 0, [](const Rect& r, Values) { return Element{r, Hand(r)}; }}},
    {"cursor", {Placing::Cursor, 0, MakeCursor}},
    {"ripple",
     {Placing::Cursor, 0, [](const Rect& r, Values) { return Element{r, Ico(r, Ring(92), Th().goldHi.WithAlpha(0))}; }}},
};

// ---- properties

void SetArt(const Element& e, const Value& name)
{
    Needed(e.picture)->SetSprite(Art(name.Text()));
    // A name without a picture switches the image off, and a later name that has one switches it
    // on again.
    e.picture->SetEnabled(bool(e.picture->Sprite()));
}

void SetRadial(const Element& e, const Value& clockwise)
{
    // White stands in for a missing sprite, so that the radial fill has something to cut. An art
    // that was set before is kept.
    if (!Needed(e.picture)->Sprite())
        e.picture->SetSprite(White());
    e.picture->SetFill({.From = Image::Side::Top, .Radial = true, .Clockwise = clockwise.Holds()});
}

/// The shadow of a token that jumps stays on the ground.
void SetHeight(const Element& e, const Value& height)
{
    // The offset grows with the jump to make up for it: at height 40 it is 62, and the alpha is
    // 0.45 * 0.5 = 0.225. At 80 the shadow is gone.
    At(&Needed(e.token.shadow)->Box(), {0, 22 + height.Number()});
    e.token.shadow->SetAlpha(0.45f * (1 - height.Number() / 80));
}

// The value is ignored. A later "text" chooses the overflow again, so the order of the two counts.
void SetWrapped(const Element& e, const Value&)
{
    Wrap(Needed(e.label), true);
    e.label->SetOverflow(Engine::Ui::Overflow::Show);
}

// Setters without a named value, such as "clips" or "center", act whatever the cell holds and
// can't be turned off by 0. In "press" and "glow" the part before the comma only checks that the
// field is there. "spread" and "rise" take a point and a third number; with just two parts the
// third reads as 0.
const std::map<std::string_view, Setter> Setters{
    {"at", [](const Element& e, const Value& v) { At(e.r, v.Point()); }},
    {"size", [](const Element& e, const Value& v) { e.r->SetSize(v.Point()); }},
    {"scale", [](const Element& e, const Value& v) { e.r->SetScale(v.Number()); }},
    {"turn", [](const Element& e, const Value& v) { e.r->Turn(v.Number()); }},
    {"shown", [](const Element& e, const Value& v) { e.r->SetActive(v.Holds()); }},
    {"fade", [](const Element& e, const Value& v) { FadeR(e.r, v.Number()); }},
    {"clips", [](const Element& e, const Value&) { e.r->Get<Engine::Ui::RectMask>(); }},
    {"behind", [](const Element& e, const Value&) { e.r->MyNode().SetFirstSibling(); }},
    {"color", [](const Element& e, const Value& v) { Colored(e).SetColor(v.Color()); }},
    {"alpha", [](const Element& e, const Value& v) { Colored(e).SetAlpha(v.Number()); }},
    {"art", SetArt},
    {"aspect", [](const Element& e, const Value&) { Needed(e.picture)->SetKeepsAspect(true); }},
    {"radial", SetRadial},
    {"fill", [](const Element& e, const Value& v) { Needed(e.picture)->SetFillAmount(v.Number()); }},
    {"text", Write},
    {"ink", [](const Element& e, const Value& v) { Needed(e.label)->SetColor(v.Color()); }},
    {"bold", [](const Element& e, const Value& v) { Needed(e.label)->SetBold(v.Holds()); }},
    {"center", [](const Element& e, const Value&) { Needed(e.label)->SetAlign(Align::Midline); }},
    {"right", [](const Element& e, const Value&) { Needed(e.label)->SetAlign(Align::MidlineRight); }},
    {"top", [](const Element& e, const Value&) { Needed(e.label)->SetAlign(Align::TopLeft); }},
    {"wrap", SetWrapped},
    {"outline", [](const Element& e, const Value& v) { Needed(e.label)->SetOutline(0.25f, v.Color()); }},
    {"press", [](const Element& e, const Value& v) { Needed(e.cap.r), Press(e.cap, v.Number()); }},
    {"glow", [](const Element& e, const Value& v) { Needed(e.button.r), Glow(e.button, v.Number()); }},
    {"height", SetHeight},
    {"spread", [](const Element& e, const Value& v) { RippleAt(Needed(e.picture), v.Point(), v.Parts[2]); }},
    {"rise", [](const Element& e, const Value& v) { PopAt(Needed(e.label), v.Point(), v.Parts[2]); }},
    {"lit", [](const Element& e, const Value& v) { LightFrame(Needed(e.picture), v.Number()); }},
};

}

// The arguments are counted only after Placed has shortened them, because LeastArguments doesn't
// include the place.
Element MakeElement(std::string_view kind, std::string_view name, const Rect& parent, Values arguments)
{
    const auto found = Kinds.find(kind);
    if (found == Kinds.end())
        throw Base::DataFormatError(Base::Format("unknown kind «{0}»", kind));
    const Rect r = Placed(found->second.Place, name, parent, arguments);
    if (arguments.size() < found->second.LeastArguments)
        throw Base::DataFormatError("too few arguments");
    return found->second.Make(r, arguments);
}

// Returns a plain function pointer, so a caller can look the word up once and apply it to many
// values.
Setter SetterOf(std::string_view property)
{
    const auto found = Setters.find(property);
    if (found == Setters.end())
        throw Base::DataFormatError(Base::Format("unknown property «{0}»", property));
    return found->second;
}

}
