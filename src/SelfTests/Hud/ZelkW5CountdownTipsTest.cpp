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
#include "UI/Hud/ZelkClientObjBubble.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5CountdownTips.h"
#include "UI/Hud/ZelkW5Hud.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkClientObjects;
using Game::ZelkCountdowns;
using Protocol::Game::ArchiveExtensions::Pack;
using UI::ZelkW5CountdownTips;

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
    Routine Speech(uint32_t actor, uint32_t action);

    void Begin(const Countdown& countdown) const;
    void Kill(int32_t type, uint32_t id) const;
    void ShowFigure(uint32_t actor, uint32_t action, uint32_t text, int32_t seconds, Vec2 at, int32_t direction) const;
    std::string Title(const Countdown& countdown) const;
    static std::string TimeOf(int32_t seconds);
    static std::string Text(uint32_t id) { return Game::ZelkTexts::Format(UI::ZelkNoticeOut::T(id)).Source(); }
    void CheckPlaces(int32_t rows);
    void PassTime(float seconds);

    Engine::Ref<ZelkW5CountdownTips> _tips;
    ZelkCountdowns* _module = nullptr;
    std::vector<Countdown> _all;
    float _clock = 0, _trackerHome = 0;
};

namespace {

constexpr int64_t Now = 1790000000, Sent = Now - 60;
constexpr uint16_t None = 0xFFFF;
enum : int32_t { Quest, Dungeon };

const Scenario::Entry<ZelkW5CountdownTipsTest> entry({.Switch = "-zelkW5GeriSayimTest",
                                                      .Kind = ScenarioKind::Hosted,
                                                      .Host = "-zelkW5Offline",
                                                      .Order = 17,
                                                      .Label = "geri sayım: "});

bool Near(float a, float b) { return std::abs(a - b) < 0.6f; }

}

Routine ZelkW5CountdownTipsTest::Steps()
{
    co_await Await([] { return bool(ZelkW5CountdownTips::Instance); }, 10);
    _tips = ZelkW5CountdownTips::Instance;
    _module = Systems::ZelkSystems::Instance->Countdowns();
    Check(_tips && _module && UI::ZelkW5Hud::Instance, Format("pencere {0}, modül {1}", bool(_tips), _module != nullptr));
    if (!_tips || !_module)
        co_return;
    co_await Follow();
    if (_all.empty())
        co_return;
    undo.Set(_module->ServerNow, [] { return Now; });
    undo.Set(_module->Clock, [this] { return _clock; });
    _clock = Systems::ZelkLink::Now() + 100000;    // the game's own ticks are long before it, and count nothing
    _trackerHome = UI::ZelkW5Hud::Instance->TrackerRect()->Position().Y;
    co_await Grow();
    co_await Refusals();
    co_await Tick();
    co_await End();
    co_await Figures();
}

// ---- what the server says

void ZelkW5CountdownTipsTest::Begin(const Countdown& countdown) const
{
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
        Inject(Net::TaskListEvent{.Type = 1, .Tasks = {QuestSamples::Followed(quests[i].Id)}});
        undo.Later([this, id = quests[i].Id] { QuestSamples::Forget(*this, id); });
        co_await Frames(1);
    }
    _all = {
        {Quest, uint32_t(quests[0].Id), 5400}, {Dungeon, 106, 1800}, {Quest, uint32_t(quests[1].Id), 7325}, {Dungeon, 61, 59}};
    Check(std::ranges::all_of(_all, [this](const auto& each) { return Title(each) != Text(each.Type == Quest ? 1183 : 1182); }),
          "görevlerin ve zindanların adı var");
}

std::string ZelkW5CountdownTipsTest::Title(const Countdown& countdown) const
{
    if (countdown.Type == Dungeon)
        return Text(ZelkCountdowns::DungeonLabel) + UI::ZelkMainHud::SceneName(int32_t(countdown.Id), "");
    const auto quest = Quests::ZelkQuests::Instance->Find(int32_t(countdown.Id));
    return Text(ZelkCountdowns::QuestLabel) + (quest ? quest->Name() : "");
}

std::string ZelkW5CountdownTipsTest::TimeOf(int32_t seconds)
{
    std::string time = UI::ZelkNoticeOut::T(ZelkCountdowns::TimeFormat);
    const int32_t parts[] = {seconds / 3600, seconds / 60 % 60, seconds % 60};
    for (size_t i = 0; i < std::size(parts); i++)
        time = Base::Replace(time, Format("&00{0}", i + 1), std::to_string(parts[i]));
    return Game::ZelkTexts::Format(UI::ZelkNoticeOut::T(ZelkCountdowns::LeftLabel) + time).Source();
}

/// Below the radar, at its right edge; the tracker makes room.
void ZelkW5CountdownTipsTest::CheckPlaces(int32_t rows)
{
    const auto hud = UI::ZelkW5Hud::Instance;
    const Rect radar = Judges::ScreenRect(hud->RadarRect());
    bool isRight = true;
    for (int32_t i = 0; i < rows; i++) {
        const Rect row = Judges::ScreenRect(_tips->Rows[size_t(i)].Rect);
        const float above = i == 0 ? radar.Y : Judges::ScreenRect(_tips->Rows[size_t(i - 1)].Rect).Y;
        isRight = isRight && Near(row.Top(), above) && Near(row.Right(), radar.Right());
    }
    Check(isRight, Format("{0} ipucu radarın altında, bitişik, sağ kenarda", rows));
    const float tracker = hud->TrackerRect()->Position().Y, wanted = _trackerHome - float(rows) * _tips->TipH();
    Check(Near(tracker, wanted),
          Format("görev izleyicisi {0} ipucunun altında: y {1:0.#} (beklenen {2:0.#})", rows, tracker, wanted));
}

Routine ZelkW5CountdownTipsTest::Grow()
{
    for (int32_t shown = 1; const Countdown& countdown : _all) {
        Begin(countdown);
        co_await Frames(2);
        const auto& top = _tips->Rows[0];
        Check(_tips->Shown() == shown && top.Title->Text() == Title(countdown) && top.Time->Text() == TimeOf(countdown.Seconds),
              Format("{0}. ipucu üstte: «{1}» / «{2}»", shown, top.Title->Text(), top.Time->Text()));
        CheckPlaces(shown++);
    }
    co_await Shot("geri_sayim_4");
}

Routine ZelkW5CountdownTipsTest::Refusals()
{
    constexpr int32_t soon = 600, later = 3600, unknownQuest = 999999;
    Begin({Dungeon, 107, soon});
    co_await Frames(1);
    Check(_tips->Shown() == 4 && _module->Items.size() == ZelkCountdowns::Max, "5. ipucu reddedildi (en çok 4)");
    Begin({Quest, _all[2].Id, later});
    co_await Frames(1);
    Check(_module->Items.size() == ZelkCountdowns::Max && _tips->Rows[1].Title->Text() == Title(_all[2])
              && _tips->Rows[1].Time->Text() == TimeOf(later),
          "aynı görev yeniden: satır eklenmedi, süre «" + _tips->Rows[1].Time->Text() + "»");
    Kill(Dungeon, _all[3].Id);
    Begin({Quest, unknownQuest, soon});
    co_await Frames(1);
    Check(_tips->Shown() == 3,
          Format("listede olmayan görev → ipucu yok; 13238 zindan 61 → kalktı: görünen {0}", _tips->Shown()));
}

void ZelkW5CountdownTipsTest::PassTime(float seconds)
{
    _clock += seconds;
    _module->Tick(_clock);
}

/// Once a second, and minutes are rounded down.
Routine ZelkW5CountdownTipsTest::Tick()
{
    constexpr float step = 1.5f;
    const auto top = [this] { return std::pair(_module->Items.front().Seconds, _tips->Rows[0].Time->Text()); };
    Begin({Dungeon, _all[3].Id, 61});
    co_await Frames(1);
    std::vector<std::string> wrong;
    for (const int32_t left : {61, 60, 59}) {
        if (top() != std::pair(left, TimeOf(left)))
            wrong.push_back(Format("{0}: {1} «{2}»", left, top().first, top().second));
        PassTime(step);
        co_await Frames(1);
    }
    Check(wrong.empty(), "saniye adımı (1 sn'de bir, dakika aşağı yuvarlanır)" + Judges::Named(wrong));
    PassTime(61);
    co_await Frames(2);
    Check(_tips->Shown() == 3 && _tips->Rows[0].Title->Text() == Title(_all[2]), "süre bitti → ipucu kalktı, kalanlar yukarı");
    CheckPlaces(3);
    co_await Shot("geri_sayim_bitti");
}

Routine ZelkW5CountdownTipsTest::End()
{
    const std::vector<Game::ZelkCountdown> left = _module->Items;
    for (const auto& each : left)
        Kill(each.Type, each.Id);
    co_await Frames(2);
    Check(_tips->Shown() == 0, "hepsi 13238 ile kalktı");
    CheckPlaces(0);
}

// ---- figures

Routine ZelkW5CountdownTipsTest::Figures()
{
    const auto* const catalog = Game::ZelkClientObjCatalog::Instance();
    if (!ZelkClientObjects::Instance || !catalog || catalog->entries.empty())
        co_return Fail("istemci nesnesi katmanı ya da kataloğu yok");
    std::vector<std::string> wrong;
    for (const auto& each : catalog->entries)
        if (each.actorType != "GHOST_NPC" || !each.HasModel() || each.slotClips.empty())
            wrong.push_back(std::to_string(each.actorId));
    Check(wrong.empty(), Format("katalog {0} aktör: tür, model, hareketler", catalog->entries.size()) + Judges::Named(wrong));

    const auto& figure = catalog->entries.front();
    const auto moves = std::ranges::find_if(figure.slotClips, [](const std::string& clips) { return !clips.empty(); });
    const auto action = uint32_t(moves - figure.slotClips.begin());
    undo.Later([] { ZelkClientObjects::Instance->Clear(); });
    co_await Speech(figure.actorId, action);

    const auto& layer = *ZelkClientObjects::Instance;
    constexpr uint32_t text = 1124, unknownActor = 1;
    const Engine::Vec3 player = layer.PlayerPosition();
    ShowFigure(figure.actorId, action, text, 8, {-1, -1}, 0);
    co_await Frames(1);
    const Engine::Vec3 off = layer.Last->go->WorldPosition() - player;
    Check(layer.Objects.size() == 1 && std::abs(off.X) < 5.01f && std::abs(off.Z) < 5.01f,
          Format("x/z < 0 → oyuncunun yanında (±5 m): fark ({0:0.#}, {1:0.#})", off.X, off.Z));
    ShowFigure(unknownActor, action, text, 8, {309, 330}, 0);
    co_await Frames(1);
    Check(layer.Objects.size() == 1 && !layer.LastRefusal.empty(),
          "istemci aktörü olmayan 1 → nesne yok (" + layer.LastRefusal + ")");
}

/// It plays its clips once, says its text, and goes after its time.
Routine ZelkW5CountdownTipsTest::Speech(uint32_t actor, uint32_t action)
{
    constexpr uint32_t text = 1063;
    constexpr int32_t life = 8, direction = 4;
    const auto& layer = *ZelkClientObjects::Instance;
    const Engine::Vec3 player = layer.PlayerPosition();
    const Vec2 at{std::round(player.X), std::round(player.Z)};
    ShowFigure(actor, action, text, life, at, direction);
    co_await Await([&] { return !layer.Objects.empty(); }, 10);    // its model may still have to be loaded
    const auto object = layer.Last;
    if (!object || layer.Objects.empty())
        co_return Fail("13221 → nesne yok (" + layer.LastRefusal + ")");
    const Engine::Vec3 place = object->go->WorldPosition();
    Check(Vec2(place.X, place.Z) == at && std::abs(object->dies - object->born - life) < 0.01f
              && (object->go->Forward() - Engine::Vec3{0, 0, 1}).Length() < 0.01f,
          Format("13221 {0} → ({1:0.#}, {2:0.#}), yön 0 (4 / 360), ömür 8 sn", actor, place.X, place.Z));

    co_await Seconds(0.3f);
    const auto bubbles = UI::ZelkClientObjBubble::Instance;
    const auto bubble = bubbles ? bubbles->Of(object) : nullptr;
    const std::string wanted = Game::ZelkTexts::Format(Game::ZelkTexts::Get(text)).Source();
    Check(bubble && bubbles->Visible(object) && !wanted.empty() && bubble->text->Text() == wanted,
          "baş üstü balon görünür: «" + (bubble ? bubble->text->Text() : "") + "»");
    Check(object->animator && !object->playedClips.empty(), "hareket bir kez: «" + object->playedClips + "»");
    co_await Shot("istemci_nesne_balon");

    co_await Await([&] { return Engine::Time::Now() > object->born + life - 0.5f; }, life);
    Check(object->go && bubbles && bubbles->Of(object) && object->frozen,
          "7.5 sn: nesne ve balon yerinde, hareket bitti (son karede durdu)");
    co_await Seconds(1);
    Check(!object->go && layer.Objects.empty() && !(bubbles && bubbles->Of(object)), "8 sn sonra nesne ve balonu kalktı");
}

}
