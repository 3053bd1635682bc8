/*
 * Shows two stacks of short-lived lines at the top centre: drops, with a row of stars if they have
 * any, and news. The Add methods only store a text and call Layout, which builds the boxes of
 * lines that are due and places them. Step advances the clock, removes lines whose time is up and
 * calls Layout again, so a waiting drop moves up in the same step. A line's time starts when Make
 * builds it, not when it is added.
 */
#include "UI/Chat/ZelkW5PublicLines.h"

#include "Base/Log.h"
#include "Base/Regex.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Hud/TopCentre.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <numbers>

namespace Zelk::UI {

using Line = ZelkW5PublicLines::Line;

namespace {

const UiPart publicLinesPart = OnOwnRoot<ZelkW5PublicLines>("W5DuyuruSatirlari");

constexpr float StripMargin = 3;    // above and below its line
constexpr float LineSpacing = 1.3f;

/// Whether a point of the unit square lies in a star of five points: an odd number of its edges pass to the right of it.
bool InStar(Vec2 point)
{
    constexpr int Corners = 10;
    // Worked out once: ten corners, 36 degrees apart, lie in turn 0.48 and 0.2 from the centre,
    // which makes the points and the notches between them.
    static const auto corners = [] {
        std::array<Vec2, Corners> all;
        for (int k = 0; k < Corners; k++) {
            const float angle = std::numbers::pi_v<float> * (float(k) / 5 + 0.5f);
            all[size_t(k)] = Vec2{0.5f, 0.52f} + Vec2{std::cos(angle), std::sin(angle)} * (k % 2 == 0 ? 0.48f : 0.2f);
        }
        return all;
    }();
    bool inside = false;
    for (Vec2 from = corners.back(); const Vec2 to : corners) {
        // Comparing with > on both sides counts a corner shared by two edges once, and skips level
        // edges, which would divide by zero.
        if ((from.Y > point.Y) != (to.Y > point.Y) && point.X < from.X + (to.X - from.X) * (point.Y - from.Y) / (to.Y - from.Y))
            inside = !inside;
        from = to;
    }
    return inside;
}

void Remove(const Line& line)
{
    // Lines of news have no fill, so either box may be null.
    for (const Ref<Box>& box : {line.rect, line.fill})
        if (box)
            box->MyNode().DestroyNow();
}

void RemoveOld(std::deque<Line>& lines, double shownBefore)
{
    // Lines are built in queue order, so the front is the oldest and the loop can stop at the
    // first that is young enough.
    for (; !lines.empty() && lines.front().shownAt < shownBefore; lines.pop_front()) {
        // Not built yet: it is still waiting, and its time hasn't begun.
        if (!lines.front().rect)
            break;
        Remove(lines.front());
    }
}

}

// Chosen by the number of stars: a line with three shows all three in the third colour.
const std::array<Color, 8> ZelkW5PublicLines::StarColors = {
    ZelkW5Theme::H("#A0A0A0"), ZelkW5Theme::H("#FFFFFF"), ZelkW5Theme::H("#468CFF"), ZelkW5Theme::H("#3CD246"),
    ZelkW5Theme::H("#FFE128"), ZelkW5Theme::H("#EB372D"), ZelkW5Theme::H("#AF55EB"), ZelkW5Theme::H("#FFB91E")};

const std::shared_ptr<Sprite>& ZelkW5PublicLines::StarSprite()
{
    static const std::shared_ptr<Sprite> star = [] {
        constexpr int Side = 64;
        Engine::Picture picture(Side, Side);
        for (int y = 0; y < Side; y++)
            for (int x = 0; x < Side; x++) {
                // Four samples in each pixel smooth the edge: two inside give an alpha of 2 * 255
                // / 4 = 127. The picture is white so that the image's colour can tint it.
                int covered = 0;
                for (const Vec2 within : {Vec2{0.25f, 0.25f}, {0.75f, 0.25f}, {0.25f, 0.75f}, {0.75f, 0.75f}})
                    covered += InStar((Vec2{float(x), float(y)} + within) / Side);
                picture.At(x, y) = {255, 255, 255, uint8_t(covered * 255 / 4)};
            }
        const auto texture = std::make_shared<Engine::Texture>(std::move(picture));
        texture->Name = "W5Yildiz";
        return Sprite::Of(texture);
    }();
    return star;
}

void ZelkW5PublicLines::Build() { Base::Log::Info("[W5-DUYURU] satırlar kuruldu"); }
void ZelkW5PublicLines::Update() { Step(Engine::Time::UnscaledDelta()); }

void ZelkW5PublicLines::AddDrop(std::string_view text, int32_t stars)
{
    constexpr int32_t MostStars = 9;
    // The limit includes the drops on show. When it is reached the new one is refused, whereas
    // AddNewPublic gives up its oldest.
    if (text.empty() || _drops.size() >= MaxDropQueued)
        return;
    // A number outside 0 to 9 shows the text without stars.
    _drops.push_back({std::string(text), stars >= 0 && stars <= MostStars ? stars : 0});
    Layout();
}

void ZelkW5PublicLines::AddNewPublic(std::string_view text)
{
    if (text.empty())
        return;
    if (_news.size() >= MaxNewPublic) {
        // The boxes have to go before the entry, which holds the references to them.
        Remove(_news.front());
        _news.pop_front();
    }
    _news.push_back({std::string(text)});
    Layout();
}

void ZelkW5PublicLines::Step(float dt)
{
    _clock += dt;
    RemoveOld(_drops, _clock - DropSeconds);
    RemoveOld(_news, _clock - NewPublicSeconds);
    Layout();    // what they keep clear of comes and goes
}

std::vector<Line> ZelkW5PublicLines::ShownDrops() const
{
    return {_drops.begin(), _drops.begin() + ptrdiff_t(std::min(_drops.size(), MaxDropLines))};
}

void ZelkW5PublicLines::Make(Line& line, float size, const Color& color, const Color& outline)
{
    // Cuts out each "&3" with the ten characters after it, before the rest is formatted.
    static const Base::Regex emoticon("&3.{10}");
    constexpr float Width = 1600;
    line.shownAt = _clock;
    // Stars can be taller than the text, and then they set the height.
    line.height = std::max(size * LineSpacing, line.stars > 0 ? StarH : 0);
    line.rect = ZelkW5Ui::R("Satir", Scaled, TopCenter, {}, {Width, line.height}, TopCenter);
    line.label = ZelkW5Pieces::Caption(ZelkW5Ui::R("Yazi", line.rect, Middle, {}, {Width, size * LineSpacing}),
                                       Game::ZelkTexts::Format(emoticon.Replace(line.text, "")),
                                       {.size = size, .color = color, .align = Align::Center});
    ZelkW5OnWorld::Legible(line.label)->SetOutline(0.2f, outline);
    line.label->SetDilate(0.2f);    // or the outline leaves little of thin strokes
    line.label->Box().SetWidth(line.label->PreferredWidth() + 4);
}

void ZelkW5PublicLines::MakeDrop(Line& line)
{
    line.fill = ZelkW5Ui::R("Zemin", Scaled, TopCenter, {}, {}, TopCenter);
    ZelkW5Ui::Img(line.fill, DropFill);
    Make(line, DropFontPx, DropColor, DropFrame);

    const float textW = line.label->PreferredWidth(), starsW = line.stars > 0 ? Lap + StarW * float(line.stars) : 0;
    const float contentW = textW + Lap + starsW;
    // Can be sized only now, as Make measures the text and sets the height. It is never narrower
    // than FrameW.
    line.fill->SetSize({contentW > FrameW ? contentW + 20 : FrameW, line.height + 2 * StripMargin});
    if (line.stars == 0 || size_t(line.stars) > StarColors.size())
        return;
    // Text and stars are centred as one. If the text were 200 wide, Lap 10 and StarW 20, three
    // stars would take 70: the text moves 35 left and spans -135 to 65, and the stars span 75 to
    // 135.
    line.label->Box().SetPosition({-starsW / 2, 0});
    for (int32_t i = 0; i < line.stars; i++) {
        const float x = (textW - starsW) / 2 + Lap + (float(i) + 0.5f) * StarW;
        ZelkW5Ui::Img(ZelkW5Ui::R(Base::Format("Yildiz{0}", i), line.rect, Middle, {x, 0}, {StarW, StarH}), StarSprite(),
                      StarColors[size_t(line.stars - 1)]);
    }
}

void ZelkW5PublicLines::Layout()
{
    using TopCentre::Row;
    const size_t shown = std::min(_drops.size(), MaxDropLines);
    float height = 0;
    for (size_t i = 0; i < shown; i++) {
        // Built before anything is placed, because Place needs the height of the whole stack.
        if (!_drops[i].rect)
            MakeDrop(_drops[i]);
        height += _drops[i].height + 2 * StripMargin;
    }
    float y = shown > 0 ? TopCentre::Place(Row::Finds, *Scaled, DropTop - StripMargin, height) : 0;
    for (size_t i = 0; i < shown; i++) {
        const Line& line = _drops[i];
        line.rect->SetPosition({0, -y - StripMargin});
        line.fill->SetPosition({0, -y});
        y += line.height + 2 * StripMargin;
    }

    constexpr float NewestTop = 225, NewsStep = 25;
    // Also keeps size() - 1 below from wrapping round at zero.
    if (_news.empty())
        return;
    // The newest line is wanted at 225 and older ones above it: three lines ask for 175, 200 and
    // 225. If Place answers with another top, the whole stack moves with it.
    const float older = NewsStep * float(_news.size() - 1);
    y = TopCentre::Place(Row::News, *Scaled, NewestTop - older, older + NewPublicFontPx * LineSpacing);
    for (Line& line : _news) {
        if (!line.rect)
            Make(line, NewPublicFontPx, NewPublicColor, NewPublicFrame);
        line.rect->SetPosition({0, -y});
        y += NewsStep;
    }
}

}
