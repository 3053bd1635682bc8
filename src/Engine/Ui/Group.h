#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Engine::Ui {

/// Rules all graphics and controls below it, also those in nested canvases.
class Group : public Component {
public:
    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha);                     // at 0 everything below stays active and catches the pointer
    bool Interactable() const { return _interactable; }
    void SetInteractable(bool interactable);        // controls below can't be used
    bool BlocksPointer() const { return _blocksPointer; }
    void SetBlocksPointer(bool block);              // off: the pointer passes through

    static bool InteractableAt(const Engine::Node& node);    // as all groups above say

    void Enable() override;
    void Disable() override;

private:
    float _alpha = 1;
    bool _interactable = true;
    bool _blocksPointer = true;
};

}
