/*
 * Keeps a sorted list of all parts, which enter it in their constructors and leave it in their
 * destructors. A watcher node, made after the first scene, goes through those of the ground
 * Whatever five times a second and builds the ones that don't stand. Failures go to
 * ZelkW5BuildGuard, which also says when to stop trying.
 */
#include "UI/UiPart.h"

#include "Base/TypeName.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Hud/HudLook.h"
#include "UI/W5Kit/ZelkW5BuildGuard.h"
#include "UI/ZelkGameUi.h"

#include <algorithm>
#include <tuple>

namespace Zelk::UI {

namespace {

std::vector<const UiPart*>& Parts()
{
    // Parts are constants in many source files, constructed in no fixed order. A static inside the
    // function exists as soon as the first of them asks, and is destroyed after them, so their
    // destructors can still erase themselves.
    static std::vector<const UiPart*> parts;
    return parts;
}

UiPart::Spec Named(UiPart::Spec part)
{
    // A spec without a name must have a Type, as it is dereferenced here.
    if (part.Name.empty())
        part.Name = Base::TypeName(*part.Type);
    return part;
}

bool Before(const UiPart* a, const UiPart* b)
{
    // Ground first, in the order of the enum, then Place, then Name: place 10 comes before place
    // 90 whatever their names. The name makes the order independent of which source file is
    // initialised first.
    const auto order = [](const UiPart::Spec& part) { return std::tuple(part.Ground, part.Place, part.Name); };
    return order(a->Row) < order(b->Row);
}

/// Builds what is missing and can stand.
class PartKeeper : public Engine::Component {
public:
    void Update() override
    {
        constexpr float every = 0.2f;
        if (Engine::Time::Unscaled() < _next)
            return Engine::Rest();
        // Set before the interface is looked for, so a missing one is also sought only every 0.2
        // seconds.
        _next = Engine::Time::Unscaled() + every;
        const Ref<ZelkGameUi> ui = WholeUi();
        if (!ui)
            return;
        for (const UiPart* part : UiPart::On(UiPart::Ground::Whatever))
            if (const UiPart::Spec& is = part->Row;
                !is.Stands() && (is.InBothLooks || !HudLook::Legacy()) && (!is.Ready || is.Ready(*ui)))
                part->Build(*ui);
    }

private:
    double _next = 0;
};

const Engine::StartHook partsHook("UiPart", Engine::Wave::AfterFirstScene, [] {
    const Ref<Node> node = Node::Create("W5Watcher");
    // The watcher has to outlive scene changes, since it is what builds the parts again
    // afterwards.
    node->SurviveSceneLoads();
    node->Add<PartKeeper>();
});

}

// The list holds the address of this very object. That works with functions such as OnCanvas
// because they return a prvalue, which is constructed in place, and because copying is deleted.
UiPart::UiPart(Spec spec) : Row(Named(std::move(spec))) { Parts().insert(std::ranges::upper_bound(Parts(), this, Before), this); }

UiPart::~UiPart() { std::erase(Parts(), this); }

const std::vector<const UiPart*>& UiPart::All() { return Parts(); }

std::vector<const UiPart*> UiPart::On(UiPart::Ground ground)
{
    std::vector<const UiPart*> parts;
    std::ranges::copy_if(Parts(), std::back_inserter(parts), [ground](const UiPart* part) { return part->Row.Ground == ground; });
    return parts;
}

const UiPart* UiPart::Of(const std::type_info& type)
{
    const auto found =
        std::ranges::find_if(Parts(), [&](const UiPart* part) { return part->Row.Type && *part->Row.Type == type; });
    return found == Parts().end() ? nullptr : *found;
}

bool UiPart::Build(ZelkGameUi& ui) const
{
    if (ZelkW5BuildGuard::GaveUp(*Row.Type))
        return false;
    try {
        // A builder may return without having built anything. That gives false but isn't reported
        // as a failure, so it can go on waiting for what it needs.
        Row.Build(ui);
        return Row.Stands();
    } catch (...) {
        // LetGo empties the part's instance, so that a half-built one doesn't count as standing at
        // the next try.
        ZelkW5BuildGuard::Failed(*Row.Type, Row.LetGo(), std::current_exception());
        return false;
    }
}

Ref<ZelkGameUi> WholeUi()
{
    const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
    // The client must point back to this same interface; one that its client doesn't hold isn't
    // whole.
    return ui && ui->client && ui->client->ui == ui && ui->canvas ? ui : nullptr;
}

}
