#pragma once

#include "Engine/Core/Math.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace Zelk::Engine {

class Node;

/// Walks through a text asset; docs/assets.md shows how they are written. Every mistake throws DataFormatError with file
/// and line. Types that have Fields are read by ReadFields.h; this is for those that read themselves.
class FieldReader {
public:
    FieldReader(std::string_view text, std::string_view file);    // both must outlast it

    template <typename Each>
    void EachEntry(Each each);    // of a record: each(name) reads the value, or skips it. The name lasts until then
    template <typename Each>
    void EachItem(Each each);    // of a list; without brackets it is the rest of the entry
    void Skip();                 // the rest of the entry

    // The next value of the entry.
    bool More();                // whether there is one
    bool NextIs(char first);    // '{': a record, '[': a list
    bool NextIsNumber();
    bool TakeNull();            // true when it was null
    std::string_view Text();    // lasts until something else is read
    double Number();
    int64_t Integer(int64_t least, int64_t most);
    int Numbers(float* into, int least, int most);    // in a row, or a list; returns how many there were
    Color ReadColor();                                // #RRGGBB, #RRGGBBAA, or three or four numbers

    [[noreturn]] void Fail(std::string_view what) const;    // about the last value
    void Warn(std::string_view what) const;                 // to the log
    void Finish();                                          // the text must end here

    // For files of node trees.
    std::function<Node*(std::string_view path)> FindNode;    // unset: there are none
    Node& NodeAt(std::string_view path) const;
    size_t Place() const { return size_t(_at - _begin); }
    void Return(size_t place) { _at = _begin + place; }

private:
    std::string Where() const;
    void SkipBlanks();    // within the line, and comments
    void SkipLines();     // line ends and commas too
    void SkipValue();
    bool Closes(char bracket);
    void Enter(char bracket);    // 0: there is none
    bool NextName(bool wholeText, std::string_view& name);
    void EndEntry();
    std::string_view Word(bool isName);
    std::string_view Quoted();
    char32_t Escaped();

    const char* const _begin;
    const char* const _end;
    const char* _at;
    const char* _last;    // where the last name or value began
    std::string_view _file;
    std::string _text;    // of the last value, where it had escapes
    int _depth = 0;
};

template <typename Each>
void FieldReader::EachEntry(Each each)
{
    const bool wholeText = _depth == 0 && !NextIs('{') && !NextIs('[');    // does without brackets
    Enter(wholeText ? '\0' : '{');
    for (std::string_view name; NextName(wholeText, name); EndEntry())
        each(name);
    _depth--;
}

template <typename Each>
void FieldReader::EachItem(Each each)
{
    if (!NextIs('[')) {
        while (More())
            each();
        return;
    }
    Enter('[');
    while (!Closes(']'))
        each();
    _depth--;
}

}
