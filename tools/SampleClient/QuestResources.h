#pragma once

#include "Texts.h"

namespace SampleClient {

/// Writes the client's own texts of quests ("gorev") from the rule table, so that the two agree.
void WriteQuestResources(const Texts& texts, const Path& client, const Path& folder);

}
