/*
 * Hands the rules of a group to its box, which knows the group only while that is enabled, and
 * reports changes: alpha and pointer through a note on the box, interactability through a counter.
 */
#include "Engine/Ui/Group.h"

#include "Engine/Ui/Box.h"

namespace Zelk::Engine::Ui {

void Group::SetAlpha(float alpha)
{
    if (alpha == _alpha)
        return;
    _alpha = alpha;
    // An inactive group just keeps the value, as Enable notes the box anyway.
    if (Active())
        Box::Of(MyNode())->Note(Box::Below);
}

void Group::SetInteractable(bool interactable)
{
    if (interactable == _interactable)
        return;
    _interactable = interactable;
    if (Active())
        Changed++;
}

void Group::SetBlocksPointer(bool block)
{
    if (block == _blocksPointer)
        return;
    _blocksPointer = block;
    if (Active())
        Box::Of(MyNode())->Note(Box::Below);
}

bool Group::InteractableAt(const Node& node)
{
    // A single group that forbids it is enough, however far up; an inner one can't allow it again.
    for (const Node* at = &node; at; at = at->Parent().Get())
        if (const Box* box = Box::Of(*at); box && box->_group && !box->_group->_interactable)
            return false;
    return true;
}

void Group::Attached() { MyNode().Get<Box>(); }

void Group::Enable()
{
    Box::Of(MyNode())->_group = this;
    Box::Of(MyNode())->Note(Box::Below);
    Changed++;
}

void Group::Disable()
{
    Box::Of(MyNode())->_group = nullptr;
    Box::Of(MyNode())->Note(Box::Below);
    Changed++;
}

}
