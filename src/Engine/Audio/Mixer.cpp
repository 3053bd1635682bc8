/*
 * Sums the voices as floats and cuts the total to 16 bits only at the end, so voices may exceed
 * the range on the way.
 */
#include "Engine/Audio/Mixer.h"

#include "Engine/Audio/Voice.h"

namespace Zelk::Engine {

void Mixer::Add(std::shared_ptr<Sound> voice)
{
    const std::lock_guard hold(_lock);
    _voices.push_back(std::move(voice));
}

void Mixer::Mix(std::span<int16_t> out)
{
    std::vector<std::shared_ptr<Sound>> over;    // end outside the lock: that may take a while
    {
        const std::lock_guard hold(_lock);
        _sum.assign(out.size(), 0);
        for (std::shared_ptr<Sound>& voice : _voices) {
            // Read before mixing: a voice that ends in this call stays for one more, in which it
            // fades out.
            const bool last = voice->Over;
            voice->Mix(_sum);
            if (last)
                over.push_back(std::move(voice));
        }
        std::erase(_voices, nullptr);
    }
    for (size_t i = 0; i < out.size(); i++)
        out[i] = int16_t(std::clamp(_sum[i], -32768.0f, 32767.0f));
}

}
