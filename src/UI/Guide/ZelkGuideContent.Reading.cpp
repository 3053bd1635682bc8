/*
 * Remembers which pages and sections of the guide the player has seen and derives from it whether
 * the introduction is due and which sections count as new. The marks go through an IGuideStore,
 * while the switch for the introduction is a setting of its own. Without a store nothing is
 * recorded, due or new.
 */
#include "UI/Guide/ZelkGuideContent.h"

#include "Engine/Core/Preferences.h"
#include "Game/Settings/ZelkSettings.h"
#include "UI/Guide/IGuideStore.h"

namespace Zelk::UI {

namespace {

constexpr const char *PreferencePrefix = "zelk.rehber.", *IntroSetting = "ui_W5GuideIntro";
constexpr const char *IntroShown = "giris", *PageRead = "okundu.", *SectionSeen = "gordu.";

}

bool ZelkGuidePrefsStore::Has(const std::string& key) const
{
    static std::string name;    // asked in every frame
    return Engine::Preferences::Int(name.assign(PreferencePrefix).append(key)) == 1;
}

void ZelkGuidePrefsStore::Add(const std::string& key)
{
    // Spares a write and a save for a mark that is already there.
    if (Has(key))
        return;
    Engine::Preferences::Set(PreferencePrefix + key, 1);
    Engine::Preferences::Save();
}

bool ZelkGuideContent::IntroEnabled() { return Settings::ZelkSettings::GetBool(IntroSetting); }

void ZelkGuideContent::SetIntroEnabled(bool on)
{
    Settings::ZelkSettings::Set(IntroSetting, on);
    Settings::ZelkSettings::Save();
}

// Switching the setting off and on again doesn't bring the introduction back once it is marked as
// shown.
bool ZelkGuideContent::IntroDue(const IGuideStore* store, bool enabled) { return store && enabled && !store->Has(IntroShown); }

void ZelkGuideContent::IntroDone(IGuideStore* store)
{
    if (store)
        store->Add(IntroShown);
}

// Reading one page also marks its section as seen, which ends IsNew for the whole section even if
// other new pages are unread.
void ZelkGuideContent::MarkRead(IGuideStore* store, const GuidePage* page)
{
    if (!store || !page)
        return;
    store->Add(PageRead + page->Id);
    if (page->Section)
        store->Add(SectionSeen + page->Section->Id);
}

bool ZelkGuideContent::Read(const IGuideStore* store, const GuidePage* page)
{
    return store && page && store->Has(PageRead + page->Id);
}

bool ZelkGuideContent::IsNew(const GuideSection* section, const IGuideStore* store)
{
    if (!section || !store || Off(section))
        return false;
    const bool hasNews =
        section->New || std::ranges::any_of(section->Pages, [](const GuidePage& page) { return page.New && !Off(&page); });
    static std::string key;    // asked in every frame
    return hasNews && !store->Has(key.assign(SectionSeen).append(section->Id));
}

}
