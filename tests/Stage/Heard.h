/*
 * Collects the numbers of the sound boxes from the notes that the audio module writes, so a test
 * can count what was played.
 */
#pragma once

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Presentation/Audio/ZelkAudio.h"

#include <algorithm>
#include <string>
#include <vector>

/// The sound boxes that the player hears while it lives, by their numbers.
class Heard : public Zelk::Base::Subscriber {
public:
    Heard() { Zelk::Audio::ZelkAudio::Instance->Note.Subscribe<&Heard::OnLine>(this); }

    std::vector<int32_t> Boxes;

    int64_t Count(int32_t box) const { return std::ranges::count(Boxes, box); }

private:
    void OnLine(const std::string& line)
    {
        // "efekt sesi: kutu 42 ..." gives 42: the word after the prefix. Without a number there,
        // value() throws.
        constexpr std::string_view played = "efekt sesi: kutu ";
        if (line.starts_with(played))
            Boxes.push_back(
                Zelk::Base::ParseInt(Zelk::Base::Split(std::string_view(line).substr(played.size()), ' ')[0]).value());
    }
};
