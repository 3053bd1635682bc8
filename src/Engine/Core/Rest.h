#pragma once

namespace Zelk::Engine {

/// What an Update or LateUpdate says that finds nothing to do, such as that of a closed window: `return Rest();`
/// It is called again a few frames later, or as soon as something stirs. Most of the interface waits like this, and each
/// piece that is asked costs more for its way through the memory than for its answer.
void Rest();

/// Nobody rests in this frame and the next: something was pressed, or a piece of the interface came, went or was pointed at.
void Stir();

}
