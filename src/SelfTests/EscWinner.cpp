/*
 * Names what took the last Escape: the type of the owner's object if it has one, then a matching
 * marker text, else "Layer" or "yok".
 */
#include "SelfTests/EscWinner.h"

#include "Base/TypeName.h"
#include "UI/W5Kit/ZelkW5Esc.h"

std::string Zelk::SelfTests::EscWinner()
{
    namespace Esc = UI::ZelkW5Esc;
    const Esc::Owner& winner = Esc::LastWinner();
    if (const Engine::Object* const object = winner.Object())
        return std::string(Base::TypeNameOf(*object));
    for (const char* const marker : {Esc::Swallowed, Esc::Typed})
        if (winner == marker)
            return marker;
    return winner ? "Layer" : "yok";
}
