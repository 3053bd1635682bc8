#pragma once

namespace Zelk::Engine::Ui {
class Label;
}

namespace Gallery {

/// Whether a player reads Turkish there that isn't the words or the name of somebody: it has Turkish letters, or a word that our
/// own texts have only in Turkish.
bool IsOurTurkish(const Zelk::Engine::Ui::Label& label);

}
