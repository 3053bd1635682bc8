/*
 * Feeds public messages to the client by hand and checks where their texts appear, how they queue
 * and when they go. Steps waits for the two screen layers, loads the expected texts and starts one
 * record of what the player was told; the parts then run in a fixed order. They share that record
 * and the layers' queues: what the first three parts queue in the bands and drop lines is still
 * there for LetTimePass to run out, and the ball count in CheckNews covers messages sent before it
 * as well.
 */
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Chat/ZelkW5PublicLines.h"
#include "UI/W5Kit/ZelkW5Scale.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using UI::ZelkW5PublicBand;
using UI::ZelkW5PublicLines;
using Kind = UI::ZelkUiNotify::Kind;

namespace {

constexpr const char *System = "Sistem duyurusu: sunucu bakımı 10 dakika sonra.", *Event = "Etkinlik: Kurt Labirenti açıldı!",
                     *Waiting = "Dördüncü satır: sırada bekler", *News = "Yeni duyuru: çift deneyim başladı",
                     *Ball = "Yalnız top";

/// The server's announcements: two bands, drop lines, news and balls, each with
/// its queue, its place and its time.
class ZelkW5DuyuruTest final : public Scenario {
    Routine Steps() override;
    Routine CheckBands();
    Routine CheckDrops();
    Routine CheckNews();
    Routine LetTimePass();
    Routine ShowAll();

    Routine Say(uint16_t kind, uint16_t show, uint16_t value, std::string text);
    Routine SayId(uint16_t kind, uint16_t show, uint32_t id);
    bool WasTold(Kind kind, std::string_view text) const;
    Vec2 Top(const UI::Ref<UI::Box>& box) const;    // the middle of its upper edge, in
                                                    // pixels from the top of the picture
    bool IsAt(const UI::Ref<UI::Box>& box,
              float units) const;    // so far from there

    // Both accessors dereference Instance without testing it, so they may be used only after Steps
    // has seen both layers.
    static ZelkW5PublicBand& Bands() { return *ZelkW5PublicBand::Instance; }
    static ZelkW5PublicLines& Lines() { return *ZelkW5PublicLines::Instance; }
    // Made once in Steps and not replaced afterwards, so a check also finds what was told during
    // an earlier part.
    std::unique_ptr<Records> _since;
    std::string _first, _second, _drop, _otherDrop;
};

const Scenario::Entry<ZelkW5DuyuruTest> w5DuyuruTest({.Switch = "-zelkW5DuyuruTest",
                                                      .Tag = "[W5-DUYURU]",
                                                      .Kind = ScenarioKind::Offline,
                                                      .World = {.Crid = 1001},
                                                      .Form = ReportForm::Lines,
                                                      .Files = "duyuru_"});

// Sends the text as UTF-16 with a closing zero unit. This is an ordinary function, not a
// coroutine: the message goes in at the call, and the returned frame is what the caller awaits
// before it looks at the screen.
Routine ZelkW5DuyuruTest::Say(uint16_t kind, uint16_t show, uint16_t value, std::string text)
{
    Protocol::Game::ArchiveWriter data;
    data.Utf16(text);
    data.U16(0);
    Feed(Protocol::Game::FmiCmd::FMI_STOC_PUBLIC_MESSAGE, kind, show, value, std::string(data.WrittenSpan()));
    return Frames(1);
}

// Carries a packed 32-bit number in place of the text. Kind 13 also gets a star value of 12, which
// must come out as no stars: CheckDrops expects 0 for it.
Routine ZelkW5DuyuruTest::SayId(uint16_t kind, uint16_t show, uint32_t id)
{
    constexpr uint16_t tooManyStars = 12;
    Feed(Protocol::Game::FmiCmd::FMI_STOC_PUBLIC_MESSAGE, kind, show, kind == 13 ? tooManyStars : 0,
         Protocol::Game::ArchiveExtensions::Pack(id));
    return Frames(1);
}

bool ZelkW5DuyuruTest::WasTold(Kind kind, std::string_view text) const
{
    return std::ranges::any_of(_since->told, [&](const auto& entry) { return entry.Kind == kind && entry.Text == text; });
}

Base::Vec2 ZelkW5DuyuruTest::Top(const UI::Ref<UI::Box>& box) const
{
    const Engine::Rect rect = Judges::ScreenRect(box);
    // The rectangle counts upwards from the bottom edge, so the height is turned round: in a
    // picture 1080 high, an upper edge at 1080 gives 0 and one at 810 gives 270.
    return {rect.Center().X, float(height) - rect.Top()};
}

bool ZelkW5DuyuruTest::IsAt(const UI::Ref<UI::Box>& box, float units) const
{
    // Units are scaled to pixels by the picture's height, and the result may be off by less than 2
    // pixels. At 1.5 pixels per unit, 50 units would mean 75 pixels.
    return std::abs(Top(box).Y - units * UI::ZelkW5Scale::PxPerRef(float(height))) < 2;
}

Routine ZelkW5DuyuruTest::Steps()
{
    co_await WaitFor([] { return ZelkW5PublicBand::Instance && ZelkW5PublicLines::Instance; }, 10, "katmanlar: bant, satırlar");
    // The wait can end without the layers, and the parts below would then go through a null
    // Instance.
    if (!ZelkW5PublicBand::Instance || !ZelkW5PublicLines::Instance)
        co_return;
    _first = UI::ZelkNoticeOut::T(21653);
    _second = UI::ZelkNoticeOut::T(21655);
    _drop = UI::ZelkNoticeOut::CFormat(UI::ZelkNoticeOut::T(73770), {"Ece", "Ejder Vadisi", "Mert"});
    _otherDrop = "Nehir [Ejder Kılıcı] düşürdü";
    // WasTold compares a kind and a text and nothing else, so two equal texts could let one
    // message pass for the other.
    Check(!_first.empty() && !_second.empty() && !_drop.empty() && _first != _second, "duyuru metinleri");
    _since = std::make_unique<Records>(*this);
    co_await CheckBands();
    co_await CheckDrops();
    co_await CheckNews();
    co_await LetTimePass();
    co_await ShowAll();
}

Routine ZelkW5DuyuruTest::CheckBands()
{
    constexpr uint32_t guild = 2100000007;
    const auto& ad = Bands().Ad;
    const auto& activity = Bands().Activity;
    co_await Say(0, 0, 0, System);
    co_await SayId(10, 2, 21653);
    co_await SayId(12, 0, guild);
    // Queued counts the text on show too: three messages went in, the first is still current, and
    // the count is 3.
    Check(ad.Shown() && ad.Current() == System && ad.Queued() == 3,
          Format("① üst bant: «{0}», sırada {1} (0 / 10 / 12)", ad.Current().value_or(""), ad.Queued()));
    const Vec2 top = Top(ad.Band);
    Check(std::abs(top.Y) < 1.5f && std::abs(top.X - float(width) / 2) < 1.5f, Format("① üst ortada (y 0): {0:0.#}", top.Y));
    Check(WasTold(Kind::Status, _first) && WasTold(Kind::Chat, _first), "kind 10 show 2 → bant + sohbet");

    co_await Say(4, 0, 0, Event);
    co_await SayId(14, 2, 21655);
    Check(activity.Shown() && activity.Current() == Event && activity.Queued() == 2,
          Format("② etkinlik bandı: «{0}», sırada {1}", activity.Current().value_or(""), activity.Queued()));
    // The second band hangs a quarter of the way down, at 270 in a picture 1080 high.
    const Vec2 quarter = Top(activity.Band);
    Check(std::abs(quarter.Y - float(height) / 4) < 1.5f && std::abs(quarter.X - float(width) / 2) < 1.5f,
          Format("② üst kenar ekran yüksekliğinin 1/4'ünde ({0:0.#}): {1:0.#}", float(height) / 4, quarter.Y));
    Check(activity.Label->Color() == ZelkW5PublicBand::CueColor && activity.Label->Effects().OutlineWidth == 0,
          "② beyaz, kenarsız (CHARFRAME yok)");
    // This ball is the first of the three that CheckNews counts.
    Check(WasTold(Kind::Floating, _second), "kind 14 show 2 → top da");
}

Routine ZelkW5DuyuruTest::CheckDrops()
{
    // Four messages for three places. The stars read 3, 7 and 0, the last from the value 12; the
    // fourth line, sent with 1, waits and is therefore missing from the list.
    co_await Say(3, 0, 3, _drop);
    co_await Say(3, 2, 7, _otherDrop);
    co_await SayId(13, 0, 73770);
    co_await Say(3, 0, 1, Waiting);
    const std::vector<ZelkW5PublicLines::Line> shown = Lines().ShownDrops();
    std::vector<int32_t> stars;
    for (const auto& line : shown)
        stars.push_back(line.stars);
    Check(Lines().DropQueued() == 4 && stars == std::vector{3, 7, 0},
          Format("③ düşürme satırları: {0} sırada, {1} görünür, yıldız {2} (12 → 0)", Lines().DropQueued(), shown.size(),
                 List(stars, "/")));
    // The checks below index the first line, so they need at least one.
    if (shown.empty())
        co_return;
    Check(IsAt(shown[0].rect, 50) && IsAt(shown[0].fill, 47),
          Format("③ ilk satır y 50, zemin y 47: {0:0.#}", Top(shown[0].rect).Y));
    const auto strip = shown[0].fill->MyNode().Find<Engine::Ui::Image>();
    Check(shown[0].label->Color() == ZelkW5PublicLines::DropColor && strip && strip->Color() == ZelkW5PublicLines::DropFill,
          "③ yazı (255,210,71), zemin ARGB(150,70,100,133)");
    // One label and the three stars that the first message asked for.
    constexpr size_t textAndStars = 4;
    Check(shown[0].fill->Width() >= ZelkW5PublicLines::FrameW && shown[0].rect->MyNode().Children().size() == textAndStars,
          Format("③ zemin ≥ 400 ({0:0}), 3 yıldız", shown[0].fill->Width()));
    Check(WasTold(Kind::Chat, _otherDrop), "kind 3 show 2 → satır + sohbet");
}

Routine ZelkW5DuyuruTest::CheckNews()
{
    // Three of these four messages make a line, but only two lines fit: the first is pushed out
    // and News and _second remain. The last message, with show 0, makes a ball and no line.
    co_await SayId(15, 0, 21653);
    co_await Say(5, 1, 0, News);
    co_await SayId(15, 2, 21655);
    co_await Say(5, 0, 0, Ball);
    const std::vector<ZelkW5PublicLines::Line> shown = Lines().ShownNews();
    std::vector<std::string> texts;
    for (const auto& line : shown)
        texts.push_back(line.text);
    Check(texts == std::vector<std::string>{News, _second}, "④ en çok 2, eskisi düşer: " + Base::Join(texts, " | "));
    if (shown.size() == 2) {
        Check(IsAt(shown[0].rect, 200) && IsAt(shown[1].rect, 225),
              Format("④ y 200 / 225: {0:0.#} / {1:0.#}", Top(shown[0].rect).Y, Top(shown[1].rect).Y));
        Check(shown[0].label->Color() == ZelkW5PublicLines::NewPublicColor, "④ renk (200,200,10)");
    }
    Check(WasTold(Kind::Floating, Ball), "kind 5 show 0 → yalnız top");
    // Counts over the whole record, so a new message in an earlier part that also makes a ball
    // changes this number.
    const auto balls = std::ranges::count(_since->told, Kind::Floating, &UI::ZelkUiNotify::Entry::Kind);
    Check(balls == 3, Format("top sayısı 3 (14 show 2, 15 show 2, 5 show 0): {0} "
                             "— Status satırları topa gitmedi",
                             balls));
    // Moves the bands on by hand; LetTimePass goes on from this point.
    Bands().Step(3);
    co_await Shot("hepsi");
}

Routine ZelkW5DuyuruTest::LetTimePass()
{
    // A line lasts 5 seconds, and 5.05 lands just past that. The step limit ends the loop below
    // after 4000 × 0.05 = 200 seconds if a band never empties.
    constexpr float lasts = 5.05f, step = 0.05f;
    constexpr int32_t mostSteps = 4000;
    // The fourth line's time starts only when it gets a place. It outlives this step, moves up to
    // 50, and needs the second step to go.
    Lines().Step(lasts);
    co_await NextFrame();
    const std::vector<ZelkW5PublicLines::Line> shown = Lines().ShownDrops();
    Check(shown.size() == 1 && shown[0].text == Waiting && IsAt(shown[0].rect, 50),
          Format("③ 5 sn sonra üçü gitti, dördüncü yukarı: {0}", shown.size()));
    Check(Lines().NewQueued() == 0, "④ 5 sn sonra gitti");
    Lines().Step(lasts);
    co_await NextFrame();
    Check(Lines().DropQueued() == 0, "③ dördüncü de 5 sn sonra gitti");
    // Small steps let the bands take up their queued texts one after another until both queues are
    // empty.
    for (int32_t i = 0; i < mostSteps && (Bands().Ad.Queued() > 0 || Bands().Activity.Queued() > 0); i++)
        Bands().Step(step);
    // Three texts went to the upper band and two to the other; a higher count passes too.
    Check(!Bands().Ad.Shown() && !Bands().Activity.Shown() && Bands().Ad.Played >= 3 && Bands().Activity.Played >= 2,
          Format("① {0} / ② {1} oynadı, bantlar gizli", Bands().Ad.Played, Bands().Activity.Played));
}

// Takes pictures and checks nothing. It sends its own messages, because LetTimePass has left the
// bands and drop lines empty.
Routine ZelkW5DuyuruTest::ShowAll()
{
    co_await Say(0, 0, 0, System);
    co_await Say(4, 0, 0, Event);
    Bands().Step(6);
    co_await Shot("bantlar");
    co_await Say(3, 0, 5, _drop);
    co_await Say(3, 0, 0, _otherDrop);
    co_await SayId(15, 0, 21655);
    co_await Shot("satirlar");
}

}    // namespace

}    // namespace Zelk::SelfTests
