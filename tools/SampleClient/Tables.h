#pragma once

#include "Fragments.h"
#include "Texts.h"

namespace SampleClient {

/// Writes `erdata/Data/X.bin` for each "X.bin.tsv". The first line of such a file tells the columns:
///
///     0:Id*   1:Key:pool   2:Name:text+20000000   31:Price:float
///
/// A column is its number, a name for the reader, and what its cells hold: whole numbers when nothing is said,
///   float       a real number
///   long        a whole number of 8 bytes
///   pool        a text that stands in the table
///   text+N      a text that the client shows, "Turkish | English"; the cell gets its id, N plus the row's id
///   id+N        N plus the number: the id of a text that another table's row brought
/// The star marks the ids by which rows are found; each is given once. An empty cell is absent.
void WriteRuleTables(const Fragments& data, Texts& texts, const Path& client);

}
