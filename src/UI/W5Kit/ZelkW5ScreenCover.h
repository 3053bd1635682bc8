#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>
#include <vector>

namespace Zelk::UI {

/// Makes parts of the interface unseen and untouchable while a film plays. Several covers may lie over the same part: it comes
/// back, as it was before the first, when the last one is lifted or gone.
class ZelkW5ScreenCover {
public:
    void Hide(Node& part);
    void HideChildren(Node& parent, std::initializer_list<const Node*> but);    // the active ones
    Ref<Group> Hold(Node& part);    // for who sets its alpha himself; it is given back all the same
    void Lift() { _parts.clear(); }
    bool Empty() const { return _parts.empty(); }

private:
    class Part;
    std::vector<std::shared_ptr<Part>> _parts;
};

}
