/*
 * Reads the modal question on the screen, clicks its answer, and supplies game texts in the same
 * form. Line breaks become spaces on both sides, so that what Asked and Wording give can be
 * compared directly.
 */
#include "SelfTests/Fights/Questions.h"

#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkRelive.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"

namespace Zelk::SelfTests::Questions {

using UI::ZelkW5Modal;

namespace {
std::string InOneLine(const std::string& text) { return Base::Replace(text, "\n", " "); }
}

std::string Asked() { return InOneLine(Judges::Asked()); }
bool HasOneButton() { return ZelkW5Modal::Current && !ZelkW5Modal::Current->cancel; }

Engine::Routine Answer(bool yes)
{
    // With no question up, nothing is clicked. With one button `cancel` is unset, so that even a
    // no has to go to `ok`.
    if (const auto question = ZelkW5Modal::Current)
        co_await Hands::Click(yes || HasOneButton() ? question->ok : question->cancel);
}

std::string Wording(uint32_t id, const std::vector<std::string>& arguments)
{
    return InOneLine(Game::ZelkTexts::Format(Game::ZelkTexts::Get(id), arguments).Shown());
}

int32_t ReliveItem()
{
    for (const auto* const kind : Items::ZelkItemDb::All())
        if (Game::ZelkRelive::IsReliveItem(kind->Id))
            return kind->Id;
    return Game::ZelkRelive::ReliveItemFirst;
}

}
