/*
 * Takes alpha and pointer blocking from nodes through their Group, and gives both back when the
 * last holder of a Part goes. Each cover owns its Parts by shared_ptr, while Part::All keeps weak
 * ones, so that covers over the same node find one Part and one record of the earlier state. Hide
 * and HideChildren both go through Hold.
 */
#include "UI/W5Kit/ZelkW5ScreenCover.h"

#include "Engine/Core/Node.h"
#include "Engine/Ui/Group.h"

namespace Zelk::UI {

/// A node as it was before it was covered; it is given back when nobody holds this any more.
class ZelkW5ScreenCover::Part {
public:
    static inline std::vector<std::weak_ptr<Part>> All;

    explicit Part(Node& node) : Covered(&node), _group(node.Find<Group>())
    {
        if (_group) {
            _alpha = _group->Alpha();
            _blocks = _group->BlocksPointer();
        }
    }
    Part(const Part&) = delete;

    ~Part()
    {
        if (!_group)
            return;
        _group->SetAlpha(_alpha);
        _group->SetBlocksPointer(_blocks);
        // Only a group that was made here goes; one the node had keeps its old values.
        if (_added)
            _group->DestroyNow();
    }

    Ref<Group> ItsGroup()
    {
        if (!_group) {
            _added = !Covered->Find<Group>();
            _group = Covered->Get<Group>();
        }
        return _group;
    }

    const Ref<Node> Covered;

private:
    Ref<Group> _group;
    bool _added = false, _blocks = true;
    float _alpha = 1;
};

Ref<Group> ZelkW5ScreenCover::Hold(Node& node)
{
    // A cover holds a node once, however often it is hidden.
    for (const auto& part : _parts)
        if (part->Covered.Get() == &node)
            return part->ItsGroup();

    // Clears out dead entries first, so that lock() below can't give null.
    std::erase_if(Part::All, [](const auto& part) { return part.expired(); });
    const auto held =
        std::find_if(Part::All.begin(), Part::All.end(), [&](const auto& part) { return part.lock()->Covered.Get() == &node; });
    if (held != Part::All.end())
        return _parts.emplace_back(held->lock())->ItsGroup();
    Part::All.push_back(_parts.emplace_back(std::make_shared<Part>(node)));
    return _parts.back()->ItsGroup();
}

void ZelkW5ScreenCover::Hide(Node& part)
{
    const Ref<Group> group = Hold(part);
    group->SetAlpha(0);
    group->SetBlocksPointer(false);
}

void ZelkW5ScreenCover::HideChildren(Node& parent, std::initializer_list<const Node*> but)
{
    for (const auto& child : parent.Children())
        if (child->ActiveSelf() && std::find(but.begin(), but.end(), child.get()) == but.end())
            Hide(*child);
}

}
