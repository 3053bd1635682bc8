/*
 * Summons a talking monster in a running session and checks that its words stand in a bubble over
 * it and not in the chat. OnNet records speech events with their time all along, while the
 * routines only wait and read that record. Spawn has to run first: it clears the record, notes the
 * length of the chat and finds the monster, and Steps then takes the speaker from the first
 * speech. Walk compares the bubble with the speaker's head frame by frame, and Silence measures
 * how long it stays after the last words. At the end chat commands remove the monster.
 */
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Quests/SpeechBubbles.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Engine::Time::Now;
namespace Bubbles = SpeechBubbles;
namespace ZelkTexts = Game::ZelkTexts;

/// A monster that talks when it appears or is hit: its words stand over it while the player walks past, and never in the chat.
class ZelkW5J50CanliTest final : public Scenario {
    Routine Steps() override;
    void OnNet(const Net::NetEvent& event) override;
    Routine Spawn();
    Routine Walk();
    Routine Silence();
    bool IsInChat(const Engine::Ui::Markup& words) const;
    std::string NewLines() const;

    // Holds the words of every speaker, not just the monster's, so readers filter by Crid where it
    // matters.
    std::vector<std::pair<float, Net::NpcSayEvent>> _says;    // and when
    Npc _monster;
    // Zero means that nobody has spoken; the bubble checks are then left out.
    uint32_t _speaker = 0;
    // Lines from this index on count as new.
    size_t _lines = 0;    // of the chat, before
};

namespace {

const Scenario::Entry<ZelkW5J50CanliTest> w5J50CanliTest({.Switch = "-zelkW5J50CanliTest",
                                                          .Tag = "[W5-J50-CANLI]",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Files = "j50canli_",
                                                          .Folder = "j50_canli",
                                                          .Width = 1920,
                                                          .Height = 1080});

constexpr const char* UsualKind = "HuoWu";

// A text id of 0 means that the event carries the words themselves; otherwise they are looked up
// by id. Both go through Format, so that the result can be compared with what bubble and chat
// show.
Engine::Ui::Markup Shown(const Net::NpcSayEvent& said)
{
    return ZelkTexts::Format(said.TextId == 0 ? said.Text : ZelkTexts::Get(said.TextId));
}

}

// The event is copied, since only a reference to it arrives here.
void ZelkW5J50CanliTest::OnNet(const Net::NetEvent& event)
{
    if (const auto* const said = event.As<Net::NpcSayEvent>())
        _says.emplace_back(Now(), *said);
}

// Looks for the words anywhere in a line, so a line with the speaker's name in front is found too.
bool ZelkW5J50CanliTest::IsInChat(const Engine::Ui::Markup& words) const
{
    const auto& chat = *client->ui->Chat;
    for (size_t i = _lines; i < chat.LineCount(); i++)
        if (chat.LineAt(i).Shown().find(words.Shown()) != std::string::npos)
            return true;
    return false;
}

std::string ZelkW5J50CanliTest::NewLines() const
{
    std::vector<std::string> lines;
    for (size_t i = _lines; i < client->ui->Chat->LineCount(); i++)
        lines.push_back(client->ui->Chat->LineAt(i).Shown());
    return Base::Join(lines, " | ");
}

Routine ZelkW5J50CanliTest::Steps()
{
    Step(Format("oyunda '{0}' sahne {1} ({2:0},{3:0})", client->Self->displayName, client->SceneId, Here().X, Here().Y));
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    // Without the argument, or with 0, the run stays in the current scene.
    if (const int32_t scene = IntArg("-zelkSahne", 0); scene != 0) {
        co_await Goto(scene, 5);
        Step(Format("sahne {0} ({1:0},{2:0})", client->SceneId, Here().X, Here().Y));
    }
    // Set before Spawn, which places the monster along the camera's yaw.
    client->camRig->distance = 13;
    client->camRig->SnapNow();
    // The same flag guards the command at the end, so the mode is only switched off if it was
    // switched on here.
    const bool isUsualKind = Engine::Application::Argument("-zelkKonusan", UsualKind) == UsualKind;
    if (isUsualKind)
        Chat(".god 1");
    co_await Spawn();
    if (!_monster)
        co_return;
    _speaker = _says.empty() ? 0 : _says.front().second.Crid;
    const Npc speaker = client->FindNpc(_speaker);
    // Silence is a failure but doesn't end the run, because the monster still has to be removed
    // below.
    if (_says.empty())
        Fail(Engine::Application::Argument("-zelkKonusan", UsualKind) + ": 13797 NPCSAY gelmedi");
    else
        Step(Format("13797: CRID {0} metin kimliği {1} «{2}» → NPC «{3}» ({4})", _speaker, _says.front().second.TextId,
                    _says.front().second.Text, speaker ? speaker->displayName : "?",
                    speaker ? Format("({0:0}, {1:0})", speaker->Pos2().X, speaker->Pos2().Y) : "-"));
    // Some other NPC that happens to talk first fails this check.
    Check(speaker && speaker == _monster, "konuşan NPC sahnede");
    if (_speaker != 0) {
        co_await Frames(2);
        // The newest words are taken, as a later speech may have come during the two frames.
        const Engine::Ui::Markup words = Shown(_says.back().second);
        Check(Bubbles::IsShown(_speaker) && Bubbles::Text(_speaker) == words.Source(),
              "balon NPC'nin başında: «" + Bubbles::Text(_speaker) + "» (" + Bubbles::State(_speaker) + ")");
        Check(!IsInChat(words), "sohbete NPC satırı eklenmedi (yeni satırlar: " + NewLines() + ")");
        co_await Shot("1_soz");
        co_await Walk();
        co_await Silence();
    }
    // Starts with the monster's id, or the speaker's if the monster is gone. The argument adds
    // more, separated by commas; empty pieces are dropped, so "12,,34" adds 12 and 34.
    std::vector<std::string> rest{Format("{0}", _monster ? _monster->crid : _speaker)};
    const std::string given = Engine::Application::Argument("-zelkTemizle", "");
    for (const std::string_view crid : Base::Split(given, ','))
        if (!crid.empty())
            rest.emplace_back(crid);
    for (const std::string& crid : rest) {
        Chat(".kill #" + crid);
        co_await Seconds(0.5);
    }
    if (isUsualKind)
        Chat(".god 0");
    co_await Seconds(1);
}

Routine ZelkW5J50CanliTest::Spawn()
{
    const std::string kind = Engine::Application::Argument("-zelkKonusan", UsualKind);
    // The place lies 3.5 units from the player, in the direction of the camera.
    const Vec2 ahead = Heading(client->camRig->yaw), place = Here() + ahead * 3.5f;
    // The list of NPCs, the chat length and the cleared record all come before the command, so
    // that a monster speaking as it appears is already counted.
    const std::vector<Npc> before = Npcs();
    _lines = client->ui->Chat->LineCount();
    _says.clear();
    Chat(Format(".mob {0} 1 0 {1:0.0} {2:0.0}", kind, place.X, place.Y));
    // Takes a monster that wasn't there before and stands less than 3 units from the requested
    // place: 2.9 counts, 3 doesn't. This keeps out others that come into view elsewhere meanwhile.
    const auto appeared = [&] {
        for (const Npc& npc : Monsters())
            if (std::ranges::find(before, npc) == before.end() && (npc->Pos2() - place).Length() < 3)
                _monster = npc;
        return bool(_monster);
    };
    co_await WaitFor(appeared, 15, ".mob " + kind);
    Step("doğan: "
         + (_monster ? Format("CRID {0} «{1}» ({2:0},{3:0})", _monster->crid, _monster->displayName, _monster->Pos2().X,
                              _monster->Pos2().Y)
                     : "yok"));
    // Soft, because silence is no failure yet: some monsters only talk when hit, so a silent one
    // is attacked next.
    co_await WaitFor([this] { return !_says.empty(); }, 4, "ilk söz", Soft);
    if (_says.empty() && _monster) {
        std::string why;
        client->combat->SelectTarget(_monster);
        // An empty reason means that the attack was sent.
        why = client->combat->Attack(_monster).Why();
        Step(Format("saldırı → {0}: {1}", _monster->crid, why.empty() ? "gönderildi" : why));
        co_await WaitFor([this] { return !_says.empty(); }, 25, kind + ": 13797 NPCSAY");
    }
}

Routine ZelkW5J50CanliTest::Walk()
{
    constexpr float far = 4, legSeconds = 1.8f;
    const Vec2 home = Here();
    int32_t measured = 0, atEdge = 0, off = 0;
    std::string example;
    for (const float side : {far, -far}) {
        // Both targets are measured from the starting point, so the second leg leads back past it
        // to the other side.
        WalkTo(home + Vec2{side, 0});
        for (const double begun = Now(); Now() < begun + legSeconds; co_await NextFrame()) {
            // Read at the end of the frame, so that bubble and head are compared after both have
            // had their turn to move.
            co_await Engine::EndOfFrame();
            const Engine::Rect place = Bubbles::Place(_speaker);
            // Near a screen edge the bubble is pushed inwards and can't stand over the head. Such
            // frames are counted apart and not judged.
            const bool isAtEdge = place.X <= Bubbles::Margin || place.Right() >= float(width) - Bubbles::Margin;
            const auto over = Bubbles::OverHead(*client, _speaker);
            // Without a point over the head there is nothing to compare, and the frame counts for
            // neither number.
            if (!over)
                continue;
            atEdge += isAtEdge;
            measured += !isAtEdge;
            if (isAtEdge || Bubbles::IsInPlace(over, height))
                continue;
            off++;
            if (example.empty())
                example = Format(" (ör. {0:0.0}, {1:0.0})", over->X, over->Y);
        }
        if (side > 0)
            co_await Shot("2_yuruyus");
    }
    // At least one measured frame is required, so a walk spent entirely at the edge, with 0
    // measured and 0 off, fails.
    Check(measured > 0 && off == 0, Format("yürürken balon plakanın üstünde: {0} kare (+{1} ekran kenarında içeri kaymış), sapan "
                                           "{2}{3} (beklenen dy {4:0.0} px)",
                                           measured, atEdge, off, example, Bubbles::Gap(height)));
}

/// The bubble stays for ten seconds after his last words.
Routine ZelkW5J50CanliTest::Silence()
{
    co_await WaitFor([this] { return !Bubbles::IsShown(_speaker); }, 40, "balonun kalkması");
    float last = 0;
    bool isWritten = false;
    // The record is in order of arrival, so the last match leaves the time of the speaker's latest
    // words, including those said during the walk.
    for (const auto& [at, said] : _says) {
        if (said.Crid == _speaker)
            last = at;
        isWritten |= IsInChat(Shown(said));
        Step(Format("yeni söz @{0:0.0}: «{1}»", at, Shown(said).Shown()));
    }
    // The loop above doesn't wait, so it adds no frames to the measured time. With last words at
    // 100.0 and the bubble gone at 110.1, life is 10.1 and passes.
    const float life = float(Now() - last);
    Check(life >= 9.6f && life <= 10.6f,
          Format("balon son sözden ~10 sn sonra kalktı ({0:0.00} sn; {1} söz)", life, _says.size()));
    Check(!isWritten, "canlı sözlerin hiçbiri sohbete yazılmadı (yeni satırlar yalnız GM yanıtları: " + NewLines() + ")");
    co_await Shot("3_kalkti");
}

}
