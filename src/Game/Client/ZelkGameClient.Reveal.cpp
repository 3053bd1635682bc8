/*
 * Hides what a loaded scene draws and shows it again over several frames. KademeGizle switches
 * terrains and renderers off and records them in a Kademe; KademeAc, a coroutine, brings back the
 * ground first and then the renderers in batches sized by the time the last frame took.
 * KademeHepsi shows whatever is left, so the reveal also finishes when it is stale or takes too
 * long.
 */
#include "Game/Client/ZelkGameClient.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Terrain/Terrain.h"

// A new map appears bit by bit, so that no frame on a weak device has to draw all of it for the first time.
namespace Zelk::Game {

using Engine::NextFrame;
using Engine::Routine;
namespace Application = Engine::Application;

namespace {
constexpr int32_t FirstBatch = 16, LargestBatch = 4096;
}

const Base::Switch revealsInSteps("-zelkM6Kademe", "1: a map shows itself step by step, as on phones; 0: at once", "0|1");

bool ZelkGameClient::KademeAcik()
{
    const std::string value = revealsInSteps.Value();
    // Without a value the platform decides; with one, everything but 0 turns the steps on.
    return value.empty() ? Application::IsMobile() : value != "0";
}

ZelkGameClient::Kademe ZelkGameClient::KademeGizle(const Ref<Engine::Scene>& scene)
{
    Kademe k;
    for (const Ref<Engine::Node>& root : scene ? scene->Roots() : std::vector<Ref<Engine::Node>>()) {
        // Only what was being drawn is recorded, so anything that was off before stays off
        // afterwards. The exchange saves each flag and clears it in one go.
        for (const Ref<Engine::Terrain>& terrain : root->All<Engine::Terrain>(true))
            if (terrain->DrawHeightmap || terrain->DrawTreesAndFoliage)
                k.T.push_back(
                    {terrain, std::exchange(terrain->DrawHeightmap, false), std::exchange(terrain->DrawTreesAndFoliage, false)});
        // Terrain renderers are left alone, since the flags above deal with terrains.
        for (const Ref<Engine::Renderer>& renderer : root->All<Engine::Renderer>(true))
            if (renderer->Enabled() && renderer->RendererKind() != Engine::Renderer::Kind::Terrain) {
                renderer->SetEnabled(false);
                k.R.push_back(renderer);
            }
    }
    return k;
}

Routine ZelkGameClient::KademeAc(std::shared_ptr<Kademe> k, std::function<bool()> stale)
{
    const double start = Engine::Time::Real();
    const size_t whole = k->R.size();
    int32_t steps = 0, batch = FirstBatch;
    float longest = 0;

    ShowGround(*k);
    // An empty list still waits for one frame, because steps is 0 at first.
    for (double before = start; k->Acilan < whole || steps == 0; before = Engine::Time::Real()) {
        co_await NextFrame();
        const double now = Engine::Time::Real();
        const float step = float(now - before);
        longest = std::max(longest, step);
        steps++;
        if (stale())
            break;
        if (now - start > KademeMax) {
            Base::Log::Warning("[M6] kademeli çizim {0:0} sn'yi aştı → kalanlar ({1}) birden açıldı", KademeMax,
                               whole - k->Acilan);
            break;
        }
        // The first frame has drawn no batch yet, so its time says nothing about the batch size.
        if (steps > 1)
            batch = KademeAdim(batch, step);
        Show(*k, std::min(whole, k->Acilan + size_t(batch)));
        // Fills the last tenth of the progress: 500 of 1000 renderers give 0.95.
        LoadProgress = whole == 0 ? 1 : 0.9f + 0.1f * float(k->Acilan) / float(whole);
    }
    // Reached from every way out of the loop; without it a stale reveal would leave renderers
    // hidden.
    KademeHepsi(*k);
    LoadProgress = 1;
    Base::Log::Info("[M6] kademeli çizim: {0} görüntüleyici, {1} kare, en uzun {2:0} ms, toplam {3:0} ms", whole, steps,
                    longest * 1000, (Engine::Time::Real() - start) * 1000);
}

int32_t ZelkGameClient::KademeAdim(int32_t n, float kare)
{
    // Quick frames give 16, 32, 64 and so on up to the largest batch; a slow one turns 16 into 8.
    // The floor of 1 keeps the reveal moving.
    return kare < KademeHizli ? std::min(2 * n, LargestBatch) : kare > KademeYavas ? std::max(1, n / 2) : n;
}

void ZelkGameClient::KademeHepsi(Kademe& k)
{
    ShowGround(k);
    Show(k, k.R.size());
}

void ZelkGameClient::ShowGround(Kademe& k)
{
    // Taking the list out makes a second call harmless, as when KademeHepsi follows KademeAc's own
    // call.
    for (const auto& [terrain, heightmap, treesAndFoliage] : std::exchange(k.T, {}))
        if (terrain) {
            terrain->DrawHeightmap = heightmap;
            terrain->DrawTreesAndFoliage = treesAndFoliage;
        }
}

void ZelkGameClient::Show(Kademe& k, size_t until)
{
    // Acilan remembers how far earlier calls got, so none is shown twice. The caller must keep
    // until within the size of R.
    for (; k.Acilan < until; k.Acilan++)
        if (const Ref<Engine::Renderer>& renderer = k.R[k.Acilan])
            renderer->SetEnabled(true);
}

}
