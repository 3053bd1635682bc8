#pragma once

#include "Figure.h"

#include <filesystem>
#include <map>

namespace Figures {

/// Writes what the game has to know of figures: how they move, and who looks like which of them.
class Catalogs {
public:
    explicit Catalogs(const std::vector<Figure>& figures);
    void Write(const std::filesystem::path& client, const std::filesystem::path& out) const;

private:
    const Figure& Of(std::string_view name) const;
    const Take* Find(const Figure& figure, std::string_view ending) const;    // null: it doesn't do that
    std::string Clip(const Figure& figure, std::string_view ending) const;
    std::string PlayerController(const Figure& figure, bool rides) const;
    std::string PlainController(const Figure& figure) const;
    std::string Classes() const;
    std::string Npcs() const;
    std::string Equipment() const;
    std::string BareFigures() const;
    std::string NpcMoves(const std::filesystem::path& client) const;
    std::string Stances() const;
    std::string Seats(const Figure& horse, const char* run) const;
    std::string Whips() const;

    const std::vector<Figure>& _figures;
};

}
