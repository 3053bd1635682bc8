/*
 * Declares the lookups that turn ids, sources and result codes of the collection into text from
 * the "KOL" area.
 */
#pragma once

#include "UI/Season/TalvorTextArea.h"

namespace Zelk::Protocol::Game {
// Only pointers to it are used here, so the full message needn't be included.
struct TalvorCatalogTitle;
}

namespace Zelk::Talvor {
struct TalvorLookSource;
}

/// What the things of the collection are called, and how they are earned.
namespace Zelk::UI::TalvorCollectionTexts {

inline constexpr TalvorTextArea T{"KOL"};
// Returns the fallback when the key has no text, which is moved in to spare a copy.
inline std::string Named(std::string_view key, std::string fallback) { return T.Or(key, std::move(fallback)); }

std::string Category(std::string_view key);
std::string TitleName(int32_t id);
std::string FrameName(int32_t id);
std::string BadgeName(int32_t id);

std::string Condition(int32_t titleId);
std::string Source(const Talvor::TalvorLookSource* s);
std::string SourceShort(const Talvor::TalvorLookSource* s);
std::string Progress(const Protocol::Game::TalvorCatalogTitle* t);
std::string Result(uint8_t kind, uint16_t res);

}
