/*
 * Writes item records as short text for the log, with a place as (panel,x,y) and a move as two
 * places joined by an arrow. CommandSender's Spaced looks for that very arrow, so both must change
 * together.
 */
#include "Net/ItemText.h"

namespace Zelk::Net {

using Base::Format;

std::string ToText(const Protocol::Game::ItemMove& m)
{
    return Format("({0},{1},{2})→({3},{4},{5})", m.SrcPanel, m.SrcX, m.SrcY, m.DstPanel, m.DstX, m.DstY);
}

std::string ToText(const Protocol::Game::ItemWholeInfo& i) { return Format("{0}@{1},{2}×{3}", i.ExcelId, i.X, i.Y, i.Count); }

std::string ToText(const Protocol::Game::ItemSlotRef& s) { return Format("({0},{1},{2}) ERID {3}", s.Panel, s.X, s.Y, s.Erid); }

std::string ToText(const Protocol::Game::ItemCountRef& c)
{
    return Format("ERID {0} ({1},{2},{3}) → {4}", c.Erid, c.Panel, c.X, c.Y, c.Count);
}

}
