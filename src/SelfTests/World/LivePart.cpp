/*
 * Steps shared by the scenarios that act in the live world: finding an NPC by its id, walking by
 * auto-path, obtaining an item by chat command and turning recorded answers into text. The two
 * routines report through Step and not through Check, so a walk or a grant that fails is logged
 * but isn't judged here. A scenario that awaits them has to test the outcome itself.
 */
#include "SelfTests/World/LivePart.h"

#include "Base/Clock.h"
#include "Base/EnumName.h"
#include "Engine/Core/Application.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using World::AutoPathState;

bool LivePart::IsGiven(std::string_view option) { return Engine::Application::HasArgument(option); }

LivePart::Npc LivePart::FindKind(uint32_t excelId) const
{
    for (const Npc& npc : Npcs())
        if (npc->excelId == excelId)
            return npc;
    return {};
}

// Starts the path, then asks isEnough once a frame but looks at the path's state only at 2-second
// intervals. It ends when isEnough holds, when `most` seconds are over, when the path has stopped
// within 8 m of the target, or when the restarts are used up. The path isn't cancelled here: after
// the first two endings it may still be running, and the caller has to stop it.
Routine LivePart::WalkUntil(Vec2 target, Condition isEnough, double most, std::string tag)
{
    constexpr double lookEvery = 2;
    constexpr float arrived = 8;
    constexpr int32_t mostRestarts = 5;
    World::ZelkAutoPath& path = *Systems::ZelkSystems::Modules()->AutoPath;
    const int32_t scene = client->SceneId;
    // Starts or restarts the path and returns the outcome as text. A refused start doesn't end the
    // walk; the next look finds the path idle and tries again.
    const auto begin = [&] {
        std::string why;
        return Taken(path.GoToPos(scene, target.X, target.Y), why) ? Format("başladı ({0})", Base::EnumName(path.State))
                                                                   : "başlamadı: " + why;
    };
    const auto left = [&] { return (target - Here()).Length(); };
    const float way = left();
    Step(Format("{0} oto-yol → ({1:0}, {2:0}), {3:0} m: {4}", tag, target.X, target.Y, way, begin()));
    const Base::Clock::Stopwatch watch;
    double nextLook = lookEvery;
    // The frame wait stands in the loop's increment so that each `continue` passes through it;
    // otherwise the loop would spin without letting the game advance.
    for (int32_t restarts = 0; watch.Elapsed() < most && !isEnough(); co_await Engine::NextFrame()) {
        if (watch.Elapsed() < nextLook)
            continue;
        nextLook += lookEvery;
        const AutoPathState state = path.State;
        if (state == AutoPathState::Walking || state == AutoPathState::ChangingScene || state == AutoPathState::WaitingNpc)
            continue;
        // Only a path that has stopped gets this far. Being near enough counts as arrival whatever
        // state it stopped in.
        if (left() <= arrived)
            co_return Step(Format("{0} oto-yol {1}, hedefe {2:0.#} m → varıldı", tag, Base::EnumName(state), left()));
        // Copied before begin() runs, since a new start may replace the error and the order in
        // which call arguments are evaluated isn't fixed.
        const std::string error = path.LastError;
        if (restarts == mostRestarts)
            co_return Step(Format("{0} oto-yol {1}, kalan {2:0} m, 5 yeniden başlatma tükendi (son hata «{3}»)", tag,
                                  Base::EnumName(state), left(), error));
        restarts++;
        Step(Format("{0} oto-yol {1} (kalan {2:0} m, {3:0} sn, son hata «{4}») → yeniden başlat {5}/5: {6}", tag,
                    Base::EnumName(state), left(), watch.Elapsed(), error, restarts, begin()));
    }
}

Routine LivePart::GrantItem(int32_t excelId, std::string tag)
{
    const auto bag = Items::ZelkInventory::Instance;
    const int32_t before = bag->CountInBag(excelId);
    // Compares with the count from before the command, so items already carried don't pass for the
    // granted one: with 3 in the bag, only 4 or more will do.
    const auto has = [&] { return bag->CountInBag(excelId) > before; };
    Chat(Format(".item {0} 1", excelId));
    Step(Format("{0} GM: «.item {1} 1» ({2})", tag, excelId, Items::ZelkItemDb::Name(excelId)));
    co_await Await(has, 8);
    Step(Format("{0} GM .item {1}: {2}", tag, excelId, has() ? "çantaya geldi" : "8 sn içinde çantaya GELMEDİ"));
}

// Keeps the order of receipt and repeats; events that aren't raw game messages are passed over.
// Doubled braces in the pattern print as single ones.
std::string LivePart::Answers(const Records& since, std::initializer_list<uint16_t> messages)
{
    std::vector<std::string> answers;
    for (const Net::NetEvent& event : since.received)
        if (const auto* const raw = event.As<Net::RawGameEvent>(); raw && std::ranges::count(messages, raw->Msg.Cmd) > 0)
            answers.push_back(Format("{0}{{{1},{2},{3}}}", raw->Msg.Cmd, raw->Msg.Para1, raw->Msg.Para2, raw->Msg.Para3));
    return answers.empty() ? "yok" : Base::Join(answers, " ");
}

std::string LivePart::LastNotice()
{
    const auto& all = UI::ZelkUiNotify::Recent();
    return all.empty() ? "yok" : all.back().ToString();
}

}
