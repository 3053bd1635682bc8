#pragma once

#include "Texts.h"

namespace SampleClient {

/// Writes the client's own texts of quests ("gorev") from the rule table, so that the two agree.
void WriteQuestResources(const Texts& texts, const Path& client, const Path& folder);

/// Writes how the client names the scenes ("sahne_adlari").
void WriteSceneNames(const Fragments& data, const Texts& texts, const Path& folder);

}
