#pragma once

#include <cmath>
#include <cstdint>

/// The lands of the nine cities. The power map's picture and the bitmap that tells them apart are both made from this.
namespace Realm {

constexpr int Width = 686, Height = 516;

struct Seat {
    float X, Y;
};
constexpr Seat Seats[] = {{200, 160}, {190, 300}, {285, 385}, {445, 345}, {595, 345},
                          {435, 205}, {360, 100}, {580, 58},  {555, 155}};

/// 1 to 9, as the bitmap counts them; 0 is the sea. y counts downwards.
inline uint8_t LandAt(float x, float y)
{
    constexpr float Reach = 112, Shore = 12;
    const float bentX = x + 11 * std::sin(y / 27) + 4 * std::sin(y / 8.5f + x / 31),
                bentY = y + 9 * std::sin(x / 33) + 4 * std::sin(x / 9.5f - y / 23);
    if (bentX > Width - 2 * Shore || bentY < Shore)
        return 0;
    uint8_t land = 0, number = 0;
    float nearest = Reach;
    for (const Seat& seat : Seats) {
        number++;
        if (const float distance = std::hypot(bentX - seat.X, bentY - seat.Y); distance < nearest) {
            nearest = distance;
            land = number;
        }
    }
    return land;
}

}
