#include "Engine/Core/Ending.h"

#include "Engine/Core/Schedule.h"
#include "Engine/Core/World.h"

#include <vector>

namespace Zelk::Engine {

namespace {

struct Doomed {
    std::function<void()> Destroy;
    double Due;
};

std::vector<Doomed> doomed;
// Never destroyed: templates end with the program, when nobody counts lives any more.
std::vector<std::unique_ptr<Object>>& dead = *new std::vector<std::unique_ptr<Object>>;

}

void Ending::Add(std::function<void()> destroy, float afterSeconds)
{
    doomed.push_back({std::move(destroy), afterSeconds > 0 ? World::Now().Time + afterSeconds : 0});
}

void Ending::Keep(std::unique_ptr<Object> object) { dead.push_back(std::move(object)); }

void Ending::Run()
{
    std::vector<Doomed> due;
    std::erase_if(doomed, [&](Doomed& each) {
        const bool now = each.Due <= World::Now().Time;
        if (now)
            due.push_back(std::move(each));
        return now;
    });
    for (const Doomed& each : due)
        each.Destroy();

    Schedule::Forget();
    std::exchange(dead, {}).clear();    // what dies with them waits for the next round
}

void Ending::Forget() { doomed.clear(); }

}
