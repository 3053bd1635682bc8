#pragma once

namespace Zelk::Engine {

/// Four numbers that are reckoned with at once.
using Four = float __attribute__((vector_size(16)));

}
