/*
 * Reads the positions written into the texts of the active quests and hands them to the HUD as
 * radar points. Update compares a few noted values four times a second and calls Sync when one
 * differs. Sync works out anew just the quests whose Source changed, using InfoText and Analyze,
 * and drops those no longer active. _read and _sent describe what the HUD in _hud has been told,
 * so Forget clears them together when the HUD or the character changes.
 */
#include "UI/Hud/ZelkW5RadarTasks.h"

#include "Base/Text.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Features/Quests/ZelkQuest.h"
#include "Features/Quests/ZelkQuestText.h"
#include "Features/Quests/ZelkQuests.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Quests::ZelkQuests;

namespace {

// The one stored value that means off. Switching on deletes the entry, so a quest without one
// counts as shown.
constexpr int32_t SwitchedOff = 2;
constexpr std::string_view PositionCode = "&<0014";

const Engine::StartHook radarTasksHook("ZelkW5RadarTasks", Engine::Wave::AfterFirstScene, &ZelkW5RadarTasks::Boot);

}

void ZelkW5RadarTasks::Boot()
{
    if (Instance)
        return;
    Instance = Node::Create("W5RadarGorevleri")->Add<ZelkW5RadarTasks>();
    Instance->MyNode().SurviveSceneLoads();
}

// ---- the player's choice. Each is read and written by itself, so none is lost for a quest that is listed late.

std::string ZelkW5RadarTasks::Key(int32_t questId) const { return Base::Format("zelk.gorevradar.{0}.Task{1}", _who, questId); }
bool ZelkW5RadarTasks::SavedOff(int32_t questId) const
{
    // Until the first successful Sync there is no name to build a key from, and nothing counts as
    // off.
    return !_who.empty() && Engine::Preferences::Int(Key(questId)) == SwitchedOff;
}

void ZelkW5RadarTasks::SetShowInRadar(int32_t questId, bool on)
{
    if (_who.empty())
        return;
    if (on)
        Engine::Preferences::Delete(Key(questId));
    else
        Engine::Preferences::Set(Key(questId), SwitchedOff);
    Engine::Preferences::Save();
    // Without this Sync would find the quest's Source unchanged and skip it, and the new choice
    // would not reach the radar.
    _read.erase(questId);
    Sync();
}

// ---- the radar

void ZelkW5RadarTasks::Update()
{
    if (Engine::Time::Unscaled() < _next)
        return Engine::Rest();
    _next = Engine::Time::Unscaled() + 0.25f;
    const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
    const Ref<ZelkGameClient> client = ui ? ui->client : nullptr;
    // Compares with what the last Sync noted. Without a client in the world this is false, so Sync
    // runs and forgets the marks.
    const bool same = client && client->Phase == Net::NetPhase::InWorld && client->SceneId == _scene && ZelkQuests::Instance
                      && ZelkQuests::Instance->Updates == _updates && _hud == ZelkW5HudTaskMarks::Instance;
    if (!same)
        Sync();
}

void ZelkW5RadarTasks::Forget()
{
    if (_hud && !_sent.empty())
        _hud->RemoveRadarTaskAll();
    _sent.clear();
    _read.clear();
    // Differs from a real update count, so the next Update sees a change and syncs again.
    _updates = -1;
}

void ZelkW5RadarTasks::Sync()
{
    const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
    const Ref<ZelkGameClient> client = ui ? ui->client : nullptr;
    if (!ZelkW5HudTaskMarks::Instance || !ZelkQuests::Instance || !client || client->Phase != Net::NetPhase::InWorld)
        return Forget();
    // The dash stands in until the name is known. When the name arrives it differs from _who, so
    // the choices are read again under the right keys.
    const std::string who = client->SelfInit && !client->SelfInit->PlayerName.empty() ? client->SelfInit->PlayerName : "-";
    // Has to come before _hud and _who are replaced: Forget removes the marks from the HUD that
    // was given them.
    if (who != _who || _hud != ZelkW5HudTaskMarks::Instance)
        Forget();
    _who = who;
    _hud = ZelkW5HudTaskMarks::Instance;
    _scene = client->SceneId;
    _updates = ZelkQuests::Instance->Updates;

    std::map<int32_t, Source> active;
    for (const auto& quest : ZelkQuests::Instance->Active()) {
        const Source& source = active[quest->Id] = {quest->CueId, _scene, quest->Done};
        // Same cue, scene and finished steps give the same points, so the text need not be parsed
        // again.
        if (const auto read = _read.find(quest->Id); read != _read.end() && read->second == source)
            continue;
        const Points points = SavedOff(quest->Id) ? Points() : Analyze(InfoText(*quest), quest->Done, _scene);
        _hud->InsertRadarTask(uint32_t(quest->Id), uint32_t(std::max(0, quest->NameId)), points, quest->Name());
        // A quest stays in this set even if its points run out later; it leaves when it is no
        // longer active.
        if (!points.empty())
            _sent.insert(quest->Id);
    }
    std::erase_if(_sent, [&](int32_t id) {
        if (!active.contains(id))
            _hud->RemoveRadarTask(uint32_t(id));
        return !active.contains(id);
    });
    _read = std::move(active);
}

// ---- positions in texts

std::string ZelkW5RadarTasks::InfoText(const Quests::ZelkQuest& quest)
{
    const Quests::ZelkQuestDef* const def = quest.Def();
    return Quests::ZelkQuestText::RepairSteps(def && !def->Cue.empty() ? def->Cue
                                              : quest.CueId >= 0       ? Game::ZelkTexts::Get(uint32_t(quest.CueId))
                                                                       : "");
}

bool ZelkW5RadarTasks::HasLink(const Quests::ZelkQuest& quest) { return Base::Contains(InfoText(quest), PositionCode); }

// Walks the text with a step counter: -1 in the head, one more at each "|||" or passed "!~".
// Positions count in steps that are not done. With done 0, "|||Go &<0014 5,120,-30)" gives scene
// 5, x 120, z -30; with bit 0 set, step 0 is done and the result is empty.
ZelkW5RadarTasks::Points ZelkW5RadarTasks::Analyze(std::string_view text, uint8_t done, int32_t playerScene)
{
    // The mask holds eight steps. Step -1 and steps from 8 on count as not done, which also keeps
    // the shift in range.
    const auto isDone = [done](int32_t step) { return step >= 0 && step < 8 && (done >> step & 1); };
    Points points;
    int32_t step = -1;    // the head of the text
    for (size_t at = 0; at < text.size();) {
        const auto take = [&](std::string_view code) {
            const bool here = text.substr(at).starts_with(code);
            at += here ? code.size() : 0;
            return here;
        };
        if (take("|||")) {
            step++;
        } else if (step >= 0 && take("!~")) {
            // With done 1, a "!~" met in step 1 ends the walk, as step 0 is done and 1 and 2 are
            // open; points already found in step 1 stay. In step 0 it can't end the walk, because
            // step -1 is not done.
            if (isDone(step - 1) && !isDone(step) && !isDone(step + 1))    // what follows has not been reached yet
                break;
            step++;
        } else if (step >= 0 && !isDone(step) && take(PositionCode)) {
            if (points.size() == MaxTaskNumInRadar)
                break;
            // Each declarator is finished before the next one starts, so the numbers are read in
            // text order. As arguments of one function call their order would not be fixed.
            const int32_t scene = ScanNumber(text, at, U",，"), x = ScanNumber(text, at, U",，"),
                          z = ScanNumber(text, at, U")）,，");
            points.push_back({scene == -1 ? playerScene : scene, float(x), float(z)});
        } else {
            // Moving by bytes is enough: the codes are ASCII, and such bytes don't occur inside a
            // longer UTF-8 character.
            at++;
        }
    }
    return points;
}

// Leaves index behind the end mark, ready for the next number. "a-1b2," gives -12; a stretch
// without digits gives 0, and a text that stops early gives what was read so far.
int32_t ZelkW5RadarTasks::ScanNumber(std::string_view text, size_t& index, std::u32string_view ends)
{
    int64_t value = 0;
    bool negative = false;
    while (index < text.size()) {
        // Whole code points are needed because some end marks are full-width and take several
        // bytes.
        const char32_t letter = Base::NextCodePoint(text, index);
        if (ends.find(letter) != ends.npos)
            break;
        negative |= letter == '-';
        // Capping after each digit keeps the next multiplication far inside 64 bits, however long
        // the number is.
        if (letter >= '0' && letter <= '9')
            value = std::min<int64_t>(value * 10 + (letter - '0'), INT32_MAX);
    }
    return int32_t(negative ? -value : value);
}

}
