/*
 * Parses the input as a guide document, searches it for one word and renders the texts of the
 * pages that were found. Nothing is compared; only a crash or an unexpected exception counts.
 */
#include "Fuzz/Fuzz.h"
#include "UI/Guide/ZelkGuideContent.h"

namespace Content = Zelk::UI::ZelkGuideContent;

std::vector<std::string> Fuzz::Seeds()
{
    return {"<!-- a -->\n# Savaş {#s ozellik=sezon yeni=1}\nara: dövüş\n## Kuşatma {#k anim=pk}\n1. [[tus:ITEM1]] tuşuna bas\n"
            "- Şehirler ve köyler **güçlü** birliklerin elindedir, kaleler de öyle.\n[[kisayollar]]\n"};
}

void Fuzz::Run(std::string_view input)
{
    // Both hooks are global and set before parsing: each key label is "B", and there are no key
    // functions.
    Content::KeyLabel = [](std::string_view) { return "B"; };
    Content::KeyFunctions = [] { return std::vector<Content::KeyFunction>(); };
    const Content::Doc doc = Content::Parse(input);
    // The seed contains "kaleler", which holds the searched word.
    for (const Content::Hit& hit : Content::Search("kale", &doc))
        for (const std::string_view text : Content::AllTexts(*hit.Page))
            Content::Rich(text).Shown();
}
