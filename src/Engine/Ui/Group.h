#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Engine::Ui {

/// Rules all graphics and controls below it, also those in nested canvases.
class Group : public Component {
public:
    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha);    // at 0 everything below stays active and catches the pointer
    bool Interactable() const { return _interactable; }
    void SetInteractable(bool interactable);    // off: controls below can't be used
    bool BlocksPointer() const { return _blocksPointer; }
    void SetBlocksPointer(bool block);    // off: the pointer passes through

    static bool InteractableAt(const Node& node);    // as all groups around it say
    static inline uint32_t Changed = 0;              // counts up when that may have changed somewhere

    void Attached() override;
    void Enable() override;
    void Disable() override;
    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("alpha", &Group::_alpha);
        visit("interactable", &Group::_interactable);
        visit("blocksPointer", &Group::_blocksPointer);
    }

private:
    float _alpha = 1;
    bool _interactable = true;
    bool _blocksPointer = true;
};

}
