/*
 * Decides whether a shortcut may be set, and places the first ones by profession. Validate turns
 * the text from Reason into an optional, with an empty text meaning valid. The defaults go
 * straight into the bar, without passing through Validate.
 */
#include "Protocol/Game/World/ShortcutRules.h"

#include "Base/Format.h"

namespace Zelk::Protocol::Game {

namespace {

template <typename... T>
bool IsOneOf(int32_t value, T... values)
{
    return ((value == values) || ...);
}

// The caller builds the reason in either case; a valid entry just drops it.
std::string ReasonUnless(bool valid, std::string reason) { return valid ? std::string() : std::move(reason); }

std::string Reason(const ShortcutEntry& e)
{
    using namespace ShortcutPanel;
    if (!IsShortcut(e.ShortPanel))
        return Base::Format("kısayol paneli değil ({0})", e.ShortPanel);
    // Must come before the source list below, which does not contain Action1 and would refuse it.
    // Columns 0 to 20 of row 0 are legal.
    if (e.Panel == Action1)
        return ReasonUnless(e.Y == 0 && e.X < 21, Base::Format("ifade konumu geçersiz ({0}, {1})", e.X, e.Y));
    // The left button takes only skills, at x 0 to 77 and y 0.
    if (e.ShortPanel == LButton)
        return ReasonUnless(e.Panel == Skill1 && IsPosLegal(Skill1, e.X, e.Y), "sol tuş yalnız beceri alır");
    if (e.ShortPanel == Housecarl)
        return ReasonUnless(IsOneOf(e.Panel, HousecarlItem, HousecarlActive, HousecarlCompose, HousecarlWait),
                            Base::Format("yardımcı kısayolunda kaynak panel {0}", e.Panel));
    if (!IsOneOf(e.Panel, Mouse, Item1, ItemSpecial, Skill1, PrivateHome1, Item4))
        return Base::Format("kaynak panel {0} kısayola konamaz", e.Panel);
    // The slot is checked against the size of its own panel: ShortX 13 on Bar1 fails, as the last
    // column is 12.
    if (!IsPosLegal(e.ShortPanel, e.ShortX, e.ShortY))
        return Base::Format("kısayol konumu geçersiz ({0}, {1})", e.ShortX, e.ShortY);
    return ReasonUnless(IsPosLegal(e.Panel, e.X, e.Y), Base::Format("kaynak konumu geçersiz ({0}, {1})", e.X, e.Y));
}

ShortcutEntry Skill(uint8_t shortPanel, uint8_t shortX, uint8_t skill)
{
    // ShortY, Y and Id keep their defaults.
    return {.ShortPanel = shortPanel, .ShortX = shortX, .Panel = ShortcutPanel::Skill1, .X = skill};
}

}

std::optional<std::string> ShortcutRules::Validate(const ShortcutEntry& entry)
{
    std::string reason = Reason(entry);
    return reason.empty() ? std::nullopt : std::optional(std::move(reason));
}

bool ShortcutDefaults::IsRangedFill(int32_t profession) { return IsOneOf(profession, 2, 3, 4, 10, 11, 12); }
// Profession 14 differs between the two: ApplyNew gives it CastSkill, FillRButton gives it
// CloseSkill.
bool ShortcutDefaults::IsRangedNew(int32_t profession) { return IsRangedFill(profession) || profession == 14; }

void ShortcutDefaults::ApplyNew(ShortcutBar& bar, int32_t profession)
{
    const uint8_t attack = IsRangedNew(profession) ? CastSkill : CloseSkill;
    // Add replaces, so what these three slots held is lost; other slots stay.
    bar.Add(Skill(ShortcutPanel::RButton, 0, attack));
    bar.Add(Skill(ShortcutPanel::Bar1, 0, attack));
    bar.Add(Skill(ShortcutPanel::Bar1, 9, BackSchoolSkill));
}

bool ShortcutDefaults::FillRButton(ShortcutBar& bar, int32_t profession)
{
    // Without this check Add would overwrite the player's own choice.
    if (bar.Has(ShortcutPanel::RButton, 0, 0))
        return false;
    return bar.Add(Skill(ShortcutPanel::RButton, 0, IsRangedFill(profession) ? CastSkill : CloseSkill));
}

}
