#pragma once

#include "Base/Errors.h"

#include <string>
#include <string_view>
#include <vector>

/// Each file NameFuzz.cpp in this folder is a program that feeds damaged data to one reader. It defines these two functions
/// and needs no entry in any list.
namespace Fuzz {

std::vector<std::string> Seeds();              // sound inputs, which the damaged ones are made from
std::string AsFile(std::string_view input);    // its path; good until the next one

void Run(std::string_view input);    // reads the input and uses what came of it; a crash or a check that fails is a find

/// A reader may refuse its input in these ways; any other exception is a find. Run stands in one of these already.
template <typename Read>
void MayRefuse(const Read& read)
{
    try {
        read();
    } catch (const Zelk::Base::DataFormatError&) {
    } catch (const Zelk::Base::UnsupportedFormat&) {
    } catch (const Zelk::Base::EndOfData&) {
    } catch (const Zelk::Base::ProtocolError&) {}
}

}
