/*
 * Keeps the latest notices in memory and tells subscribers about new ones. Post appends to one
 * shared list, drops the oldest beyond Keep and then raises Posted; Recent and Find read the same
 * list.
 */
#include "Game/Notices/ZelkUiNotify.h"

#include "Base/EnumName.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Text.h"

namespace Zelk::UI {

namespace {
std::deque<ZelkUiNotify::Entry> recent;
}

Base::Event<const ZelkUiNotify::Entry&> ZelkUiNotify::Posted;

std::string ZelkUiNotify::Entry::ToString() const
{
    return Base::Format("{0:HH:mm:ss} [{1}/{2}]{3} {4}", Utc, Base::EnumName(Kind), Source, TextKey.empty() ? "" : " #" + TextKey,
                        Text);
}

void ZelkUiNotify::Post(ZelkUiNotify::Kind kind, std::string_view source, std::string_view text, std::string_view textKey)
{
    // An empty text leaves no entry and raises nothing.
    if (text.empty())
        return;
    recent.push_back({Base::DateTime::UtcNow(), kind, std::string(source), std::string(text), std::string(textKey)});
    if (recent.size() > Keep)
        recent.pop_front();
    // The list already holds the entry when handlers run, and the copy outlasts it should their
    // own posts push it out.
    const Entry entry = recent.back();    // subscribers may post too
    Base::Guard::Run("ZelkUiNotify.Posted", [&] { Posted.Raise(entry); });
}

const std::deque<ZelkUiNotify::Entry>& ZelkUiNotify::Recent() { return recent; }

// The pointer leads into the shared list and holds only until later posts push that entry out.
const ZelkUiNotify::Entry* ZelkUiNotify::Find(std::string_view fragment)
{
    for (auto entry = recent.rbegin(); entry != recent.rend(); ++entry)
        if (Base::FindIgnoreCase(entry->Text, fragment) != std::string_view::npos)
            return &*entry;
    return nullptr;
}

std::string_view ZelkUiNotify::Form(ZelkUiNotify::Kind kind)
{
    switch (kind) {
    case Kind::Chat: return "sohbet";
    case Kind::Modal: return "modal";
    case Kind::Floating: return "kayan";
    case Kind::Green: return "yesil";
    case Kind::Warning: return "uyari";
    case Kind::Scene: return "sahne";
    default: return "durum";
    }
}

}
