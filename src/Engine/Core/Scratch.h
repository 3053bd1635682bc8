#pragma once

#include <vector>

namespace Zelk::Engine {

/// A list for what is gathered anew in every frame: it takes over the memory of one that has ended, so that nothing is
/// allocated after the first time. Main thread only.
template <typename T>
class Scratch : public std::vector<T> {
public:
    Scratch()
    {
        if (Spares().empty())
            return;
        this->swap(Spares().back());
        Spares().pop_back();
    }
    template <typename Iterator>
    Scratch(Iterator first, Iterator end) : Scratch()
    {
        this->assign(first, end);
    }
    Scratch(const Scratch& other) : Scratch(other.begin(), other.end()) {}
    Scratch(Scratch&& other) noexcept { this->swap(other); }
    Scratch& operator=(Scratch other) noexcept
    {
        this->swap(other);
        return *this;
    }
    ~Scratch()
    {
        this->clear();
        if (this->capacity() > 0)
            Spares().emplace_back().swap(*this);
    }

private:
    static std::vector<std::vector<T>>& Spares()
    {
        static auto& spares = *new std::vector<std::vector<T>>();    // lists may end after everything else
        return spares;
    }
};

}
