#include "UI/W5Kit/ZelkW5Feature.h"

#include "Engine/Core/Rest.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Hud/HudLook.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/W5Kit/ZelkW5BuildGuard.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

std::vector<ZelkW5FeatureType>& Types()
{
    static std::vector<ZelkW5FeatureType> types;
    return types;
}

/// Builds what is missing.
class FeatureWatcher : public Engine::Component {
public:
    void Update() override
    {
        constexpr float every = 0.25f;
        if (Engine::Time::Unscaled() < _next)
            return Engine::Rest();
        _next = Engine::Time::Unscaled() + every;
        const Ref<ZelkGameUi> ui = WholeUi();
        if (!ui)
            return;
        for (const ZelkW5FeatureType& type : Types())
            if (!type.Stands() && (type.WithLegacyHud || !HudLook::Legacy()) && (!type.Ready || type.Ready(*ui)))
                ZelkW5FeatureType::Build(type, ui);
    }

private:
    float _next = 0;
};

const Engine::StartHook featureHook("ZelkW5Feature", Engine::Wave::AfterFirstScene, [] {
    const Ref<Node> node = Node::Create("W5Watcher");
    node->SurviveSceneLoads();
    node->Add<FeatureWatcher>();
});

}

void ZelkW5FeatureBase::KeepDressed(float scale) { ZelkW5KitKeep::On(Scaled, scale); }
bool ZelkW5FeatureBase::KitDressed() const
{
    const Ref<ZelkW5KitKeep> keeper = Scaled ? Scaled->Find<ZelkW5KitKeep>() : nullptr;
    return keeper && keeper->Dressed();
}

void ZelkW5FeatureBase::StandAbove(const Ref<Node>& sibling)
{
    if (!sibling || sibling->Parent() != MyNode().Parent())
        return;
    const int at = sibling->SiblingIndex();
    MyNode().SetSiblingIndex(MyNode().SiblingIndex() < at ? at : at + 1);
}

void ZelkW5FeatureBase::CloseOnEscape(std::function<bool()> isOpen, std::function<void()> close)
{
    ZelkW5Esc::Register(this, ZelkW5Esc::Window, std::move(isOpen), [close = std::move(close)] {
        close();
        return true;
    });
}

void ZelkW5FeatureBase::CountAsLeftWindow(const Ref<Node>& window, std::function<bool()> isOpen, std::function<void()> close)
{
    ZelkWindowKinds::UnregisterLeft(this);
    ZelkWindowKinds::RegisterLeft(
        this, [window](const Ref<Node>& node) { return node == window; }, std::move(isOpen), std::move(close));
}

const std::vector<ZelkW5FeatureType>& ZelkW5FeatureType::All() { return Types(); }

void ZelkW5FeatureType::Add(const ZelkW5FeatureType& type)
{
    const auto byName = [](const ZelkW5FeatureType& a, const ZelkW5FeatureType& b) { return std::string_view(a.Root) < b.Root; };
    Types().insert(std::upper_bound(Types().begin(), Types().end(), type, byName), type);
}

bool ZelkW5FeatureType::Build(const ZelkW5FeatureType& type, const Ref<ZelkGameUi>& ui)
{
    if (ZelkW5BuildGuard::GaveUp(*type.Type))
        return false;
    const Ref<Box> scaled = ZelkW5Scale::Root(type.Root, &ui->canvas->Box()), root = scaled->Parent();
    ZelkW5Front::Raise(&root->MyNode(), ui);
    Ref<ZelkW5FeatureBase> feature;
    try {
        feature = type.Make(root->MyNode());
        feature->Ui = ui;
        feature->Root = root;
        feature->Scaled = scaled;
        feature->Build();
        return true;
    } catch (...) {
        ZelkW5BuildGuard::Failed(*type.Type, feature ? Ref<Engine::Component>(feature) : Ref<Engine::Component>(root),
                                 std::current_exception());
        type.Forget();
        return false;
    }
}

Ref<ZelkGameUi> WholeUi()
{
    const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
    return ui && ui->client && ui->client->ui == ui && ui->canvas ? ui : nullptr;
}

}
