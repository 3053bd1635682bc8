/*
 * Runs announcements through two bands: each Scroller keeps a queue whose front text moves
 * leftwards through a masked area, and its band is hidden while the queue is empty. Add starts an
 * idle band; Step moves the text, ends the run once it has left, and starts the next after Gap
 * seconds. Messages of ZelkScreenMsgs are shared out by OnPublicMessage between both bands and
 * ZelkW5PublicLines, while TryAdd and TryRoute reach the first band. Build must come before any
 * text, because Begin writes to the label.
 */
#include "UI/Chat/ZelkW5PublicBand.h"

#include "Base/Log.h"
#include "Base/TypeName.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Chat/ZelkW5PublicLines.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/TopCentre.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Game::ZelkScreenMsgs;
using Scroller = ZelkW5PublicBand::Scroller;

namespace {

const UiPart publicBandPart = OnOwnRoot<ZelkW5PublicBand>("W5DuyuruBandi");

// The width the second band is built with, and the one it asks TopCentre::Room for at each step.
constexpr float ActivityWidth = 408;

struct BandLook {
    const char* Name;
    float Height;    // share of the screen below its top edge
    Vec2 Size;
    Engine::Rect TextArea;
    Color TextColor;
};

void BuildBand(Scroller& scroller, const Ref<Box>& parent, const BandLook& look)
{
    using namespace ZelkW5Ui;
    constexpr float LongestText = 4000;
    const Ref<Box> band = scroller.Band = R(look.Name, parent, {0.5f, look.Height}, {}, look.Size, {0.5f, 1});
    Img(Stretch("PIC_BAK", band), Th().inkSolid);
    Img(TopStrip("UstCizgi", band, 0, 0, 0, 1), Th().gold);
    Img(Box::Create("AltCizgi", band, {BottomLeft, BottomRight, BottomLeft, {}, {0, 1}}), Th().gold);
    const Ref<Box> area = TL("LABEL_Text", band, look.TextArea.X, look.TextArea.Y, look.TextArea.Width, look.TextArea.Height);
    // The label's box is far wider than the area and starts beyond its right edge, so the mask has
    // to cut off what lies outside.
    area->Add<Engine::Ui::RectMask>();
    scroller.labelW = area->Width();
    scroller.Label = ZelkW5Pieces::Caption(TL("Yazi", area, 0, 0, LongestText, area->Height()), "",
                                           {.size = ZelkW5PublicBand::FontPx, .color = look.TextColor, .align = Align::Left});
    band->SetActive(false);
}

}

void Scroller::Add(std::string_view text)
{
    // A full queue keeps its older texts and refuses the new one.
    if (text.empty() || _queue.size() >= MaxQueued)
        return;
    _queue.emplace_back(text);
    if (!_rendering)
        Begin();
}

void Scroller::SetWidth(float width)
{
    // The text area changes by as much as the band, so its margins stay: a band going from 408 to
    // 300 takes an area of 352 to 244. This needs the band's old width, so it is worked out before
    // the band is resized.
    labelW += width - Band->Width();
    Label->Box().Parent()->SetWidth(labelW);
    Band->SetWidth(width);
}

void Scroller::Begin()
{
    // Goes on until a text can be formatted or none is left. One that throws is taken out of the
    // queue, or the loop would meet it again for ever.
    while (!_queue.empty() && !_rendering)
        try {
            Label->SetText(Game::ZelkTexts::Format(_queue.front()));
            _textW = Label->PreferredWidth();
            _rendering = true;
            _x = labelW;
            Band->SetActive(true);
            Label->Box().SetPosition({_x, 0});
        } catch (const std::exception& error) {
            Base::Log::Warning("[ZELK] kamu bandı: duyuru biçimlenemedi, atlandı ({0})", Base::TypeName(typeid(error)));
            DropFirst();
        }
}

void Scroller::Step(float dt)
{
    _clock += dt;
    if (!_rendering) {
        if (_clock - _finishedAt >= Gap)
            Begin();
        return;
    }
    _x -= PxPerSecond * dt;
    Label->Box().SetPosition({_x, 0});
    // The text has left when its right end reaches the area's left edge. In an area of 594, a text
    // of 406 covers 1000 units, which takes 20 seconds at 50 a second.
    if (_x <= -_textW)
        Finish();
}

void Scroller::Finish()
{
    _finishedAt = _clock;
    // Counts finished runs only, not texts that Begin skipped.
    Played++;
    DropFirst();
}

void Scroller::DropFirst()
{
    _rendering = false;
    _queue.pop_front();
    Label->SetText("");
    // With more texts waiting, the band stays up, empty, through the gap.
    Band->SetActive(!_queue.empty());
}

bool Scroller::Shown() const { return Band && Band->MyNode().ActiveSelf(); }
std::optional<std::string> Scroller::Current() const { return _rendering ? std::optional(_queue.front()) : std::nullopt; }

ZelkW5PublicBand::ZelkW5PublicBand()
    : _messages(Systems::Running<ZelkScreenMsgs>, [this](ZelkScreenMsgs& module) {
          return module.PublicMessage.Subscribe(std::bind_front(&ZelkW5PublicBand::OnPublicMessage, this));
      })
{}

void ZelkW5PublicBand::Build()
{
    BuildBand(Ad, Scaled, {"QX_Advertisement", 1, {604, 23}, {5, 2, 594, 20}, TextColor});
    Ad.Label->SetOutline(0.18f, Color::Of(0, 0, 0, 230));
    BuildBand(Activity, Scaled, {"QX_ActivityScrollCueDlg", 0.75f, {ActivityWidth, 35}, {30, 3, 352, 23}, CueColor});
    // Comes after both bands are built, since a message leads to Add, which uses them.
    _messages.Now();
    Base::Log::Info("[W5-DUYURU] bantlar kuruldu");
}

bool ZelkW5PublicBand::TryAdd(std::string_view text)
{
    if (!Instance || text.empty())
        return false;
    Instance->Announce(text);
    return true;
}

void ZelkW5PublicBand::Announce(std::string_view text)
{
    // Placed only while hidden, so that a running text doesn't jump.
    if (!Shown())
        StandBesideMenu();
    Ad.Add(text);
}

/// On phones, whose menu has its button in the middle of the upper edge.
void ZelkW5PublicBand::StandBesideMenu()
{
    constexpr float gap = 10;
    const Ref<HudPlaces> hud = HudPlaces::Instance;
    const Ref<ZelkMobileHud> touch = hud ? hud->Touch() : nullptr;
    if (!touch || !hud->RadarRect())
        return;
    const float left = HudParts::RectIn(*touch->MenuButton, *Scaled).Right() + gap,
                width = HudParts::RectIn(*hud->RadarRect(), *Scaled).X - gap - left;
    // Keeps the old width for now: SetWidth takes the change of the text area from it.
    ZelkW5Ui::PlaceTL(Ad.Band, left - Scaled->Area().X, 0, Ad.Band->Width(), Ad.Band->Height());
    Ad.SetWidth(width);
}

bool ZelkW5PublicBand::TryRoute(std::string_view text, std::string_view key)
{
    // Such a notice counts as taken but isn't queued, or its text would run twice.
    const bool hasComeAlready = key.starts_with("13402:");    // as a public message
    return Instance && (hasComeAlready || TryAdd(text));
}

void ZelkW5PublicBand::Step(float dt)
{
    Ad.Step(dt);
    Activity.Step(dt);
    if (Activity.Shown()) {
        Activity.SetWidth(TopCentre::Room(*Scaled, ActivityWidth));
        // The anchor measures from the bottom, Place from the top: at 0.75 and a height of 720,
        // 180 is wanted. If Place gives 200, the offset is -20, which moves the band down.
        const float wanted = (1 - Activity.Band->Place().AnchorMin.Y) * Scaled->Height();
        Activity.Band->SetPosition(
            {0, wanted - TopCentre::Place(TopCentre::Row::Events, *Scaled, wanted, Activity.Band->Height())});
    }
}

void ZelkW5PublicBand::Update()
{
    _messages.Now();
    Step(Engine::Time::UnscaledDelta());
}

void ZelkW5PublicBand::OnPublicMessage(ZelkScreenMsgs::PublicKind kind, const std::string& text, uint16_t value)
{
    using enum ZelkScreenMsgs::PublicKind;
    const Ref<ZelkW5PublicLines> lines = ZelkW5PublicLines::Instance;
    if (kind == Publish)
        Announce(text);
    else if (kind == ActivityScroll)
        Activity.Add(text);
    else if (kind == DropItem && lines)
        lines->AddDrop(text, value);
    else if (kind == NewPublic && lines)
        lines->AddNewPublic(text);
}

}
