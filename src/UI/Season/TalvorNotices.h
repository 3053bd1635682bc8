#pragma once

#include <string>
#include <vector>

/// How the season tells the player something.
namespace Zelk::UI::TalvorNotices {

struct Where {
    bool band = false;    // the scroller of activities
    bool chat = true;     // or, without a chat box, the log of notices
};

/// Shown letter by letter. `said` keeps the last 50; an empty text is dropped.
void Say(std::vector<std::string>& said, const std::string& text, Where where = {});

}
