#pragma once

#include <vector>

namespace Zelk::Engine {

/// What takes memory and can be counted: textures, meshes, materials and shaders list themselves while they live.
class Living {
public:
    virtual ~Living();

    /// Every one of a type, in the order of their making. Main thread; don't keep the pointers.
    template <typename T>
    static std::vector<const T*> All()
    {
        std::vector<const T*> all;
        for (const Living* each : Everything())
            if (const auto* one = dynamic_cast<const T*>(each))
                all.push_back(one);
        return all;
    }

protected:
    Living();
    Living(const Living&) : Living() {}
    Living& operator=(const Living&) { return *this; }

private:
    static std::vector<const Living*> Everything();

    Living* _before = nullptr;
    Living* _after = nullptr;
};

}
