#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"

namespace Zelk::Engine {

class Component;

/// A routine that the frame steps. Keep it as a Ref: it reads as unset once the routine is over.
class RunningRoutine : public Object {
public:
    void Stop();    // cleans up its locals at once; from inside the routine: at its next wait

    static void StepAll(bool endOfFrame);    // by the frame

private:
    friend class Component;
    friend class World;

    RunningRoutine(Component* owner, Routine routine) : _owner(owner), _routine(std::move(routine)) {}
    static Ref<RunningRoutine> Start(Component* owner, Routine routine);
    static void StopAll(const Component* owner);
    static void StopEveryone();
    void Step(bool endOfFrame);
    void End();

    Component* _owner;    // null: the routine belongs to nobody
    Routine _routine;
    bool _stepping = false;
    bool _over = false;
};

}
