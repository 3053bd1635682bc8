/*
 * Puts one numbered guide step into either of the two shared balloons and later recognises it
 * there by that number, so a step object keeps no record of what is on screen.
 */
#include "UI/W5Kit/ZelkW5GuideUser.h"

#include "Game/Texts/ZelkTexts.h"

namespace Zelk::UI {

bool ZelkW5GuideUser::Show(const Ref<Box>& target, uint32_t textId, const Look& look) const
{
    return Show(target, Game::ZelkTexts::TryGet(textId).value_or(""), look);
}

bool ZelkW5GuideUser::Show(const Ref<Box>& target, std::string_view gameText, const Look& look) const
{
    if (!target)
        return false;
    const ZelkW5GuideBalloon::Step step{
        Game::ZelkTexts::Format(gameText).Shown(), look.dir, look.hint, Data, look.pulse, look.fx, look.avoid};
    return bool(Balloon == Main ? ZelkW5GuideBalloon::Show(target, step) : ZelkW5GuideBalloon::ShowOther(target, step));
}

bool ZelkW5GuideUser::Shown() const
{
    const auto& balloon = Balloon == Main ? ZelkW5GuideBalloon::Current : ZelkW5GuideBalloon::Other;
    return balloon && balloon->IsShown() && balloon->Data() == Data;
}

void ZelkW5GuideUser::Hide() const
{
    // Another step may have taken the balloon meanwhile; its number then differs, and this call
    // leaves it alone.
    if (Shown())
        Balloon == Main ? ZelkW5GuideBalloon::Hide() : ZelkW5GuideBalloon::HideOther();
}

}
