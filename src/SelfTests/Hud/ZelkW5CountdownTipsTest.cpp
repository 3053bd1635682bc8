/*
 * Plays the server's part for two displays and checks what the player gets to see. For countdowns
 * it feeds start and kill messages, then compares rows, texts and places on the screen with values
 * worked out here. For figures it feeds the message that creates one and follows place, text,
 * bubble, clip and end of life. Server time and the countdowns' clock are replaced, so seconds
 * pass there when PassTime says so, while figures live in real game time. The countdown steps
 * share their rows and build on each other.
 */
#include "UI/Hud/ZelkW5CountdownTips.h"
#include "Base/Text.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Travel/ZelkClientObjCatalog.h"
#include "Features/Travel/ZelkClientObjects.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkCountdowns.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Quests/QuestSamples.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkClientObjBubble.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkClientObjects;
using Game::ZelkCountdowns;
using Protocol::Game::ArchiveExtensions::Pack;
using UI::ZelkW5CountdownTips;
using UI::ZelkW5Pieces::TextOf;

/// Countdowns below the radar, and figures that the server shows to this player alone.
class ZelkW5CountdownTipsTest final : public Scenario {
    struct Countdown {
        int32_t Type;
        uint32_t Id;
        int32_t Seconds;    // left at Now
    };

    Routine Steps() override;
    Routine Follow();
    Routine Grow();
    Routine Refusals();
    Routine Tick();
    Routine End();
    Routine Figures();
    Routine Place();
    Routine Speech();
    Routine Others(Engine::Vec3 player, Vec2 at);

    void Begin(const Countdown& countdown) const;
    void Kill(int32_t type, uint32_t id) const;
    void ShowFigure(uint32_t actor, uint32_t action, uint32_t text, int32_t seconds, Vec2 at, int32_t direction) const;
    std::string Title(const Countdown& countdown) const;
    static std::string TimeOf(int32_t seconds);
    static std::string Text(uint32_t id) { return Game::ZelkTexts::Format(UI::ZelkNoticeOut::T(id)).Shown(); }
    void CheckPlaces(int32_t rows);
    static float RowHeight();
    bool IsTrackerBelow(int32_t rows) const;
    void PassTime(float seconds);

    Engine::Ref<ZelkW5CountdownTips> _tips;
    // Belongs to the game's systems; its clock and server time are replaced during the test.
    ZelkCountdowns* _module = nullptr;
    // In the order they are started, which is the reverse of the order on the screen. It stays
    // empty if Follow fails, and Steps then stops.
    std::vector<Countdown> _all;
    double _clock = 0;
    // The tracker's y before the first row, from which each shift is measured.
    float _trackerHome = 0;
};

namespace {

// Messages claim to be a minute old, so a countdown that forgot to take off the time since sending
// would show 60 s too many.
constexpr int64_t Now = 1790000000, Sent = Now - 60;
constexpr uint16_t None = 0xFFFF;
// These numbers are sent as the countdown's type, so their order counts.
enum : int32_t { Quest, Dungeon };
constexpr uint32_t LeftLabel = 1181, DungeonLabel = 1182, QuestLabel = 1183, TimeFormat = 1186;
constexpr uint32_t Actor = 1669, Action = 2, SaidText = 1063;

const Scenario::Entry<ZelkW5CountdownTipsTest>
    w5CountdownTipsTest({.Switch = "-zelkW5GeriSayimTest", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5Offline", .Order = 17});

// Allows for rounding of places on the screen, but not for a whole unit.
bool Near(float a, float b) { return std::abs(a - b) < 0.6f; }

}

// Each step takes over the rows of the one before: Grow leaves 4, Refusals 3, Tick adds one and
// lets it run out, End clears the rest. Leaving out or moving one breaks the counts that the next
// expects.
Routine ZelkW5CountdownTipsTest::Steps()
{
    co_await Await([] { return bool(ZelkW5CountdownTips::Instance); }, 10);
    _tips = ZelkW5CountdownTips::Instance;
    _module = Systems::ZelkSystems::Instance->Countdowns();
    const bool hasHud = bool(UI::HudPlaces::Instance);
    Check(_tips && _module && hasHud,
          Format("geri sayım: pencere {0}, modül {1}, W5 HUD {2}", bool(_tips), _module != nullptr, hasHud));
    if (!_tips || !_module || !hasHud)
        co_return;
    co_await Follow();
    if (_all.empty())
        co_return;
    // Server time stands still, so the seconds left at the start are the same on every run.
    undo.Set(_module->ServerNow, [] { return Now; });
    undo.Set(_module->Clock, [this] { return _clock; });
    _clock = Systems::ZelkLink::Now() + 100000;    // the game's own ticks are long before it, and count nothing
    // Has to be read before Grow, while no row has pushed the tracker down yet.
    _trackerHome = UI::HudPlaces::Instance->TrackerRect()->Position().Y;
    co_await Grow();
    co_await Refusals();
    co_await Tick();
    co_await End();
    co_await Figures();
}

// ---- what the server says

void ZelkW5CountdownTipsTest::Begin(const Countdown& countdown) const
{
    // The message carries the whole life since Sent: 5400 s left are sent as 5460, of which 60
    // have already passed at Now.
    const int32_t life = countdown.Seconds + int32_t(Now - Sent);
    Feed(Protocol::Game::FmiCmd::FMI_STOC_START_COUNTDOWN, uint16_t(countdown.Type), None, None, Pack(Sent, life, countdown.Id));
}

void ZelkW5CountdownTipsTest::Kill(int32_t type, uint32_t id) const
{
    Feed(Protocol::Game::FmiCmd::FMI_STOC_KILL_COUNTDOWN, uint16_t(type), None, None, Pack(id));
}

void ZelkW5CountdownTipsTest::ShowFigure(uint32_t actor, uint32_t action, uint32_t text, int32_t seconds, Vec2 at,
                                         int32_t direction) const
{
    // The actor's number is split over two fields of 16 bits, the lower half first: 1669 goes out
    // as 1669 and 0.
    Feed(Protocol::Game::FmiCmd::FMI_STOC_CREATE_CLIENT_OBJ, uint16_t(actor), uint16_t(actor >> 16), None,
         Pack(action, text, seconds, int32_t(at.X), int32_t(at.Y), direction));
}

// ---- countdowns

/// Two quests that the player has, and two dungeons.
Routine ZelkW5CountdownTipsTest::Follow()
{
    const auto quests = QuestSamples::Named();
    if (quests.size() < 2)
        co_return Fail("adı olan iki görev yok");
    for (size_t i = 0; i < 2; i++) {
        // A quest's title needs its name from the player's list, so both quests are put there
        // first and forgotten again at the end.
        Inject(Net::TaskListEvent{.Type = 1, .Tasks = {QuestSamples::Followed(quests[i].Id)}});
        undo.Later([this, id = quests[i].Id] { QuestSamples::Forget(*this, id); });
        co_await Frames(1);
    }
    // The times cover different forms: 5400 is 1:30:00, 7325 is 2:02:05, and 59 has neither hours
    // nor minutes. Quests and dungeons alternate, so a mix-up of types or order would show in the
    // titles.
    _all = {
        {Quest, uint32_t(quests[0].Id), 5400}, {Dungeon, 106, 1800}, {Quest, uint32_t(quests[1].Id), 7325}, {Dungeon, 61, 59}};
    const auto name = [&](size_t i) {
        const auto quest = Quests::ZelkQuests::Instance->Find(int32_t(quests[i].Id));
        return quest ? quest->Name() : "";
    };
    Check(!name(0).empty() && !name(1).empty(),
          Format("görev listesi: {0} «{1}», {2} «{3}»", quests[0].Id, name(0), quests[1].Id, name(1)));
}

// The title as it should read, put together from the game's own texts, so the test holds in
// whatever language they are.
std::string ZelkW5CountdownTipsTest::Title(const Countdown& countdown) const
{
    if (countdown.Type == Dungeon)
        return Text(DungeonLabel) + UI::ZelkMainHud::SceneName(int32_t(countdown.Id), "");
    const auto quest = Quests::ZelkQuests::Instance->Find(int32_t(countdown.Id));
    return Text(QuestLabel) + (quest ? quest->Name() : "");
}

std::string ZelkW5CountdownTipsTest::TimeOf(int32_t seconds)
{
    std::string time = UI::ZelkNoticeOut::T(TimeFormat);
    // 7325 becomes 2, 2 and 5, which replace &001, &002 and &003 in the text. The result then goes
    // through the same formatting as other texts, which settles what is shown.
    const int32_t parts[] = {seconds / 3600, seconds / 60 % 60, seconds % 60};
    for (size_t i = 0; i < std::size(parts); i++)
        time = Base::Replace(time, Format("&00{0}", i + 1), std::to_string(parts[i]));
    return Game::ZelkTexts::Format(UI::ZelkNoticeOut::T(LeftLabel) + time).Shown();
}

/// Below the radar, at its right edge; the tracker makes room.
void ZelkW5CountdownTipsTest::CheckPlaces(int32_t rows)
{
    const auto hud = UI::HudPlaces::Instance;
    // Screen y grows upwards, so Y is the lower edge: the row's top has to meet the radar's Y.
    const Rect radar = Judges::ScreenRect(hud->RadarRect()), top = Judges::ScreenRect(_tips->Rows[0].Rect);
    Check(Near(top.Top(), radar.Y) && Near(top.Right(), radar.Right()),
          Format("radar altı: ipucu üst {0:0.#} = radar alt {1:0.#}, sağ kenar {2:0.#} = radar sağ {3:0.#}", top.Top(), radar.Y,
                 top.Right(), radar.Right()));
    Check(Near(_tips->Rows[0].Rect->Height(), RowHeight()), Format("ipucu {0:0.#} yüksek", RowHeight()));
    Check(IsTrackerBelow(rows), Format("görev izleyicisi son ipucunun altına indi: y {0:0.#} (taban {1:0.#}, {2} × {3:0.#})",
                                       hud->TrackerRect()->Position().Y, _trackerHome, rows, RowHeight()));
}

bool ZelkW5CountdownTipsTest::IsTrackerBelow(int32_t rows) const
{
    // The tracker moves down by one row's height for each row, and down means a smaller y.
    return Near(UI::HudPlaces::Instance->TrackerRect()->Position().Y, _trackerHome - float(rows) * RowHeight());
}

/// Its plate is made for a radar of 230.
float ZelkW5CountdownTipsTest::RowHeight() { return 53 * UI::HudPlaces::Instance->RadarRect()->Width() / 230; }

Routine ZelkW5CountdownTipsTest::Grow()
{
    // Each new countdown has to appear in row 0 and push the others down, so the top row is
    // checked after every start. Two frames leave time for the layout to follow.
    for (int32_t shown = 1; const Countdown& countdown : _all) {
        Begin(countdown);
        co_await Frames(2);
        const auto& top = _tips->Rows[0];
        Check(_tips->Shown() == shown && TextOf(top.Title) == Title(countdown) && TextOf(top.Time) == TimeOf(countdown.Seconds),
              Format("{0}. ipucu üstte: «{1}» / «{2}» (beklenen «{3}» / «{4}»), görünen {5}", shown, TextOf(top.Title),
                     TextOf(top.Time), Title(countdown), TimeOf(countdown.Seconds), _tips->Shown()));
        CheckPlaces(shown);
        co_await Shot(Format("geri_sayim_{0}", shown++));
    }
    std::vector<std::string> titles;
    bool isNewestFirst = true;
    for (size_t i = 0; i < _all.size(); i++) {
        titles.push_back(TextOf(_tips->Rows[i].Title));
        // Row 0 is compared with the last one started, row 3 with the first.
        isNewestFirst &= titles.back() == Title(_all[_all.size() - 1 - i]);
    }
    Check(isNewestFirst, "sıra: en yeni en üstte (" + Base::Join(titles, " | ") + ")");
    for (size_t i = 1; i < _all.size(); i++) {
        // The lower edge of one row has to be the upper edge of the next, with neither gap nor
        // overlap.
        const float above = Judges::ScreenRect(_tips->Rows[i - 1].Rect).Y, below = Judges::ScreenRect(_tips->Rows[i].Rect).Top();
        Check(Near(above, below), Format("ipucu {0} ile {1} bitişik (y {2:0.#} / {3:0.#})", i, i + 1, above, below));
    }
}

Routine ZelkW5CountdownTipsTest::Refusals()
{
    constexpr int32_t soon = 600, later = 3600, unknownQuest = 999999;
    // All four rows are taken, so a fifth countdown must change nothing.
    Begin({Dungeon, 107, soon});
    co_await Frames(1);
    Check(_tips->Shown() == 4 && _module->Items.size() == 4,
          Format("5. ipucu reddedildi (en çok 4): görünen {0}", _tips->Shown()));
    co_await Shot("geri_sayim_5_sinir");
    // The same type and id again has to renew the time in place: this quest was started third, so
    // it stays in row 1 below the dungeon started last.
    Begin({Quest, _all[2].Id, later});
    co_await Frames(1);
    Check(_module->Items.size() == 4 && TextOf(_tips->Rows[1].Title) == Title(_all[2])
              && TextOf(_tips->Rows[1].Time) == TimeOf(later),
          "aynı görev yeniden: satır eklenmedi, süre «" + TextOf(_tips->Rows[1].Time) + "»");
    // The kill frees a row first; otherwise the unknown quest could be refused just for lack of
    // room, and the check would prove nothing about the quest.
    Kill(Dungeon, _all[3].Id);
    Begin({Quest, unknownQuest, soon});
    co_await Frames(1);
    Check(_tips->Shown() == 3,
          Format("listede olmayan görev → ipucu yok; 13238 zindan 61 → kalktı: görünen {0}", _tips->Shown()));
}

void ZelkW5CountdownTipsTest::PassTime(float seconds)
{
    // Moves the clock and ticks the module at once, so minutes of countdown take no real time.
    _clock += seconds;
    _module->Tick(_clock);
}

/// Once a second, and minutes are rounded down.
Routine ZelkW5CountdownTipsTest::Tick()
{
    // A little over a second, so each step has to take off exactly one: 61, 60, 59.
    constexpr float step = 1.25f;
    const auto left = [this] { return _module->Items.front().Seconds; };
    const auto time = [this] { return TextOf(_tips->Rows[0].Time); };
    // Brings back the dungeon that Refusals killed. As the newest it is the first item and the top
    // row, which is where both helpers look.
    Begin({Dungeon, _all[3].Id, 61});
    co_await Frames(1);
    const std::string first = time();
    PassTime(step);
    co_await Frames(1);
    const std::string second = time();
    const int32_t afterOne = left();
    PassTime(step);
    co_await Frames(1);
    // 61 and 60 have to read alike, since minutes are rounded down. The text alone thus can't show
    // that a second has passed, so the module's own count is checked as well.
    Check(first == TimeOf(61) && second == TimeOf(60) && first == second && afterOne == 60 && time() == TimeOf(59)
              && left() == 59,
          Format("saniye adımı (1 sn'de bir, dakika aşağı yuvarlanır): 61 «{0}» → {1} «{2}» → {3} «{4}»", first, afterOne, second,
                 left(), time()));
    // More than the 59 s left here, but far less than the other three have, so just this one runs
    // out and the rows below move up.
    PassTime(61);
    co_await Frames(2);
    Check(_tips->Shown() == 3 && TextOf(_tips->Rows[0].Title) == Title(_all[2]),
          Format("süre bitti → ipucu kalktı, kalanlar yukarı: görünen {0}, üstte «{1}»", _tips->Shown(),
                 TextOf(_tips->Rows[0].Title)));
    Check(IsTrackerBelow(3), "izleyici 3 ipucunun altında");
    co_await Shot("geri_sayim_bitti");
}

Routine ZelkW5CountdownTipsTest::End()
{
    // A copy, because each kill may take an item out of the list being walked.
    const std::vector<Game::ZelkCountdown> left = _module->Items;
    for (const auto& each : left)
        Kill(each.Type, each.Id);
    co_await Frames(2);
    // Without rows the tracker has to be back exactly where it stood before the test.
    Check(_tips->Shown() == 0 && IsTrackerBelow(0), Format("hepsi 13238 ile kalktı → izleyici yerine döndü (y {0:0.#})",
                                                           UI::HudPlaces::Instance->TrackerRect()->Position().Y));
}

// ---- figures

Routine ZelkW5CountdownTipsTest::Figures()
{
    const auto* const catalog = Game::ZelkClientObjCatalog::Instance();
    const size_t count = catalog ? catalog->entries.size() : 0;
    Check(ZelkClientObjects::Instance && count > 3,
          Format("istemci nesnesi katmanı {0}, katalog {1} aktör", bool(ZelkClientObjects::Instance), count));
    if (!ZelkClientObjects::Instance || count == 0)
        co_return;
    // Every entry needs a model and a controller, or a figure the server asks for would have
    // nothing to show or to play.
    for (const auto& each : catalog->entries)
        Check(each.actorType == "GHOST_NPC" && each.HasModel() && !each.controllerRef.Key.empty(),
              Format("katalog {0}: {1} {2} yuva 2 → «{3}»", each.actorId, each.actorType, each.figure, each.SlotClips(Action)));

    // Registered before the first figure is made, so none stays behind if a step ends early.
    undo.Later([] { ZelkClientObjects::Instance->Clear(); });
    co_await Place();
    // Speech takes an object in the layer as a sign that its own message worked, so the figure
    // from Place has to be gone.
    ZelkClientObjects::Instance->Clear();
    co_await Speech();
}

/// Where the server wants it, for as long as it says.
Routine ZelkW5CountdownTipsTest::Place()
{
    constexpr int32_t life = 8, direction = 4;
    constexpr Vec2 at{309, 330};
    const auto& layer = *ZelkClientObjects::Instance;
    ShowFigure(Actor, Action, SaidText, life, at, direction);
    co_await Await([&] { return !layer.Objects.empty(); }, 10);    // its model may still have to be loaded
    const auto object = layer.Objects.empty() ? nullptr : layer.Last;
    const Engine::Vec3 place = object ? object->go->WorldPosition() : Engine::Vec3();
    // Direction 4 has to leave the figure facing +z. Taken as 4 degrees it would turn the forward
    // vector by about 0.07, well over the 0.01 allowed. Height isn't compared, as the message
    // carries just x and z.
    Check(object && object->spec.ActorId == Actor && (Vec2(place.X, place.Z) - at).Length() < 0.01f
              && std::abs(object->dies - object->born - life) < 0.01f
              && (object->go->Forward() - Engine::Vec3{0, 0, 1}).Length() < 0.01f,
          "13221 1669 → (309, 330), yön 0 (4 / 360), ömür 8 sn: "
              + (object ? Format("({0:0.#}, {1:0.#}, {2:0.#})", place.X, place.Y, place.Z) : "yok"));
}

/// It plays its clips once, says its text, and goes after its time. Others come beside the player, or not at all.
Routine ZelkW5CountdownTipsTest::Speech()
{
    constexpr int32_t life = 8;
    const auto& layer = *ZelkClientObjects::Instance;
    const Engine::Vec3 player = layer.PlayerPosition();
    // The message holds whole numbers and ShowFigure cuts off fractions, so the place is rounded
    // first. Near the player, the bubble can be in view.
    const Vec2 at{std::round(player.X), std::round(player.Z)};
    ShowFigure(Actor, Action, SaidText, life, at, 4);
    co_await Frames(1);
    const auto object = layer.Objects.empty() ? nullptr : layer.Last;
    if (!object)
        co_return Fail("13221 → nesne yok (" + layer.LastRefusal + ")");
    const std::string wanted = Game::ZelkTexts::Format(Game::ZelkTexts::Get(SaidText)).Source();
    Check(!wanted.empty() && object->text.Source() == wanted, "metin 1063 «" + object->text.Source() + "»");
    // Gives the bubble a moment to appear before it is looked for.
    co_await Seconds(0.3f);
    const auto bubbles = UI::ZelkClientObjBubble::Instance;
    const auto bubble = bubbles ? bubbles->Of(object) : nullptr;
    Check(bubble && bubbles->Visible(object) && bubble->text->Text() == wanted,
          "baş üstü balon görünür: «" + (bubble ? bubble->text->Text() : "") + "»");
    Check(object->animator && !object->playedClips.empty(), "hareket 2 (yuva 2) bir kez: «" + object->playedClips + "»");
    co_await Seconds(1.2f);
    co_await Shot("istemci_nesne_balon");
    // Runs while the first figure is still alive, so the checks below also show that adding,
    // removing and refusing others leaves it alone.
    co_await Others(player, at);

    // Measured from the figure's own birth, so the time spent on pictures and on the others
    // doesn't matter. 7.5 s lies just inside its life of 8 s, and 8.4 s below just past it.
    co_await Await([&] { return Engine::Time::Now() > object->born + 7.5f; }, life);
    Check(object->go && bubbles && bubbles->Of(object) && object->frozen,
          "7.5 sn: nesne ve balon yerinde, hareket bitti (son karede durdu)");
    co_await Await([&] { return Engine::Time::Now() > object->born + 8.4f; }, life);
    // Its node, its entry in the layer and its bubble have to go together.
    Check(!object->go && std::ranges::find(layer.Objects, object) == layer.Objects.end() && !(bubbles && bubbles->Of(object)),
          "8 sn sonra nesne ve balonu kalktı");
    co_await Shot("istemci_nesne_kalkti");
}

Routine ZelkW5CountdownTipsTest::Others(Engine::Vec3 player, Vec2 at)
{
    constexpr uint32_t other = 1979, itsText = 1124, unknown = 1;
    auto& layer = *ZelkClientObjects::Instance;
    const auto first = layer.Last;
    ShowFigure(other, Action, itsText, 8, {-1, -1}, 0);
    co_await Frames(1);
    // A negative place means beside the player, up to 5 m away on each axis; the extra 0.01 allows
    // for rounding.
    const Engine::Vec3 off = layer.Last->go->WorldPosition() - player;
    Check(layer.Last != first && std::abs(off.X) < 5.01f && std::abs(off.Z) < 5.01f,
          Format("x/z < 0 → oyuncunun yanında (±5 m): fark ({0:0.#}, {1:0.#})", off.X, off.Z));
    // Taken away before counting, so that the number below stands for the layer without it and a
    // refused actor must leave it unchanged.
    layer.Remove(layer.Last);
    const size_t count = layer.Objects.size();
    ShowFigure(unknown, Action, SaidText, 8, at, 0);
    co_await Frames(1);
    Check(layer.Objects.size() == count && !layer.LastRefusal.empty(),
          "istemci aktörü olmayan 1 → nesne yok (" + layer.LastRefusal + ")");
}

}
