#pragma once

#include "Fragments.h"

namespace SampleClient {

/// What the things of the game are called. A text that gives one of them a second name ends the program, as other faults of a
/// data file do.
class Words {
public:
    explicit Words(const Path& list);

    void Check(const Fragment& from, size_t row, std::string_view turkish, std::string_view english) const;

private:
    struct Forbidden {
        std::string Word, Instead;
    };
    std::vector<Forbidden> _turkish, _english;
};

}
