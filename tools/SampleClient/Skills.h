#pragma once

#include "Fragments.h"
#include "Texts.h"

namespace SampleClient {

/// Writes the skill tables `erdata/Data/newskill*.bin` from "skills.tsv", one line a skill:
///
///     id, "Turkish | English", class, kind of targets (enemy, friend, self), levels, range, MP, MP more a level,
///     seconds of cooldown, seconds of the attack, figure's attack, state that it puts on (-1: none), icon
///
/// Each level gets a unit with one attack and one damage.
void WriteSkills(const Fragments& data, Texts& texts, const Path& client);

}
