#pragma once

#include "Texts.h"

namespace SampleClient {

/// Writes the client's own tables of items ("esya", "esya_sekil", "dukkan") from the rule tables, so that the two agree.
/// "item-icons.tsv" tells the icons: an id from which a row holds, and the icons that the ids from there on get in turn.
void WriteItemResources(const Fragments& data, const Texts& texts, const Path& client, const Path& folder);

}
