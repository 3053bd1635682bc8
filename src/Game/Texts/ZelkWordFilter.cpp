/*
 * Checks a text against a list of forbidden words and can return a copy with the words starred
 * out. The first check loads the list from the client's folder, else from the packaged file, else
 * leaves it empty. Single words are sought in the lower-case text as it stands; a group hits when
 * all its words occur somewhere once the blanks are gone. IsHaveDirtyWords adds a notice box. The
 * list is shared and has no lock.
 */
#include "Game/Texts/ZelkWordFilter.h"

#include "Base/Bytes.h"
#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientPaths.h"
#include "Game/Notices/ZelkNoticeOut.h"

namespace Zelk::Game {

namespace {

constexpr char Scrambled = '\x80';    // the first byte of a file that is
constexpr char16_t ScrambleKey = 0x5A5A;
constexpr size_t LongestShown = 400;    // characters

std::optional<ZelkWordFilter::List> list;
std::string source = "yok";

std::u16string ToLower(std::u16string text)    // A to Z only, as the list is written
{
    for (char16_t& c : text)
        if (c >= u'A' && c <= u'Z')
            c += u'a' - u'A';
    return text;
}

ZelkWordFilter::Words SplitGroup(std::u16string_view text)
{
    constexpr std::u16string_view separator = u"&&";
    ZelkWordFilter::Words words;
    // Empty parts are dropped: "ab&&&&cd" gives ab and cd.
    while (!text.empty()) {
        const size_t end = std::min(text.find(separator), text.size());
        if (end > 0)
            words.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + separator.size(), text.size()));
    }
    return words;
}

}

/// A word a line, and groups as "{word&&word}".
std::optional<ZelkWordFilter::List> ZelkWordFilter::Parse(std::string_view bytes)
{
    if (bytes.empty())
        return std::nullopt;
    // A scrambled file has one byte before its 16-bit units, and these are XORed with the key. A
    // plain file starts with the units.
    const size_t start = bytes[0] == Scrambled ? 1 : 0;
    std::u16string text;
    for (size_t unit = 0; unit + start < bytes.size() / 2; unit++)
        text += char16_t(Base::Load<char16_t>(bytes, start + 2 * unit) ^ (start ? ScrambleKey : 0));
    if (text.starts_with(u'\xFFFE'))    // the bytes the other way round
        return std::nullopt;

    List parsed;
    std::u16string pending;
    const auto endWord = [&] {
        if (!pending.empty())
            parsed.Single.push_back(std::exchange(pending, {}));
    };
    // "ab", a line end and "{cd&&ef}" give the single word ab and a group of cd and ef. The result
    // of starts_with serves as 1 or 0 to skip a byte order mark.
    for (const char16_t c : std::u16string_view(text).substr(text.starts_with(u'\xFEFF')))
        if (c == u'\n' || c == u'\r' || c == u'{')
            endWord();
        else if (c != u'}')
            pending += c;
        else if (!pending.empty())
            parsed.Groups.push_back(SplitGroup(std::exchange(pending, {})));
    // The last word may have no line end behind it.
    endWord();
    return parsed;
}

void ZelkWordFilter::Load()
{
    const auto file = Formats::IO::InAnyCase(ZelkClientPaths::Default(), "region/ChinesePRC/WordFilter/Hardcore.txt");
    // An empty result gives no list, which leads on to the packaged file.
    list = Parse(Base::Files::TryRead(file).value_or(""));
    if (list) {
        source = "istemci";
        return;
    }
    if (const auto packaged = Engine::Assets::Load<Engine::Assets::ByteFile>("Zelk/kelime_hardcore"))
        list = Parse(packaged->Bytes);
    // With neither file an empty list is set, so that IsHardcore doesn't load again at every call.
    if (list)
        source = "gömülü";
    else
        list.emplace();
}

void ZelkWordFilter::SetList(std::optional<std::vector<std::string>> words)
{
    list.reset();
    source = words ? "test" : "yok";
    if (!words)
        return;
    list.emplace();
    // Words must come in lower case, as IsHardcore lowers only the text.
    for (const std::string& word : *words)
        list->Single.push_back(Base::ToUtf16(word));
}

std::string ZelkWordFilter::Source() { return source; }

bool ZelkWordFilter::IsHardcore(std::string_view text, std::string* starred)
{
    if (starred)
        starred->clear();
    if (!list)
        Load();
    std::u16string shown = Base::ToUtf16(text.substr(0, text.find('\0')));
    if (shown.empty() || list->Single.empty())
        return false;
    const size_t length = shown.size();

    bool isHit = false;
    const std::u16string lower = ToLower(shown);
    // Words are sought in the copy without stars, so overlaps count: ab and bc turn "abc" into
    // "***". Places in it fit shown because ToLower keeps the length. A word's first place is the
    // one starred.
    for (const std::u16string& word : list->Single)
        if (const size_t at = lower.find(word); at != lower.npos) {
            std::fill_n(shown.begin() + ptrdiff_t(at), word.size(), u'*');
            isHit = true;
        }

    // From here on places in lower no longer fit shown, and the starred text loses its blanks too.
    std::erase(shown, u' ');    // blanks hide no group
    const std::u16string close = ToLower(shown);
    for (const Words& group : list->Groups) {
        if (group.empty())
            break;
        isHit =
            isHit || std::all_of(group.begin(), group.end(), [&](const auto& word) { return close.find(word) != close.npos; });
    }
    // length was taken before the blanks went. A hit in a longer text is still reported, but
    // starred stays empty.
    if (isHit && starred && length < LongestShown)
        *starred = Base::FromUtf16(shown);
    return isHit;
}

bool ZelkWordFilter::IsHaveDirtyWords(std::string_view text, std::string_view source, bool showMsg)
{
    std::string starred;
    const bool isHit = IsHardcore(text, &starred);
    // source is the argument here and hides the file's string of that name.
    if (isHit && showMsg)
        UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Modal, source,
                                Base::Format("{0}\n{1}\n{2}", UI::ZelkNoticeOut::T(DirtyBoxTextId), text, starred),
                                Base::Format("{0}:kirli", DirtyBoxTextId));
    return isHit;
}

}
