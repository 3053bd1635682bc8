#pragma once

#include "Engine/Ui/Text/Markup.h"
#include "Features/Season/TalvorAvail.h"

#include <algorithm>
#include <array>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Zelk::Protocol::Game {
struct TalvorPlatInfo;
}

namespace Zelk::UI {

class IGuideStore;
struct GuideSection;

enum class GuideFeature : int32_t { None, Events, LastStand, Tasks, Corps, Collection, Season, Plat };

struct GuideBlock {
    static constexpr char16_t Para = u'p', Bullet = u'-', Keys = u'k';

    char16_t Kind = Para;
    std::string Raw;    // with its markup
};

struct GuidePage {
    std::string Id, Title;
    std::string Anim, Art;    // the demo on its stage, or a picture
    std::string Show;         // what its show button points at
    std::string Site;         // anchor in the web guide
    GuideFeature Feature = GuideFeature::None;
    bool New = false;
    int32_t Line = 0;
    const GuideSection* Section = nullptr;
    std::vector<GuideBlock> Blocks;
    std::vector<std::string> Steps;

    bool HasKeyTable() const { return std::ranges::count(Blocks, GuideBlock::Keys, &GuideBlock::Kind) > 0; }
    std::string ToString() const;    // "baslarken/launcher"
};

struct GuideSection {
    std::string Id, Title, Icon;
    std::string Search;    // more words that find it
    std::string Site;
    GuideFeature Feature = GuideFeature::None;
    bool New = false;
    int32_t Line = 0;
    std::vector<GuidePage> Pages;
};

/// The guide book without its window. The head of its text (ResourcePath) tells how that is written.
namespace ZelkGuideContent {

using Engine::Ui::Markup;
using Talvor::TalvorAvail;

constexpr const char* ResourcePath = "Zelk/Rehber/rehber_tr";
std::string SiteUrl();    // the guide book on the web; empty where the publisher has none

// ---- The document: ZelkGuideContent.cpp

struct Doc {
    Doc() = default;
    Doc(Doc&&) = default;    // never copied: pages point to their sections

    std::vector<GuideSection> Sections;
    std::vector<std::string> Errors;

    const GuidePage* Page(std::string_view id) const;    // the first of that id, or null
};

inline std::shared_ptr<const Doc> Override;
const Doc& Current();
Doc Parse(std::string_view text);    // keeps all that can be read
std::map<std::string, std::string> Attrs(std::string_view text);
GuideFeature Feature(std::string_view value, Doc* doc = nullptr, int32_t line = 0);

// A feature that is off marks its pages; it hides none.
TalvorAvail DefaultStatus(GuideFeature feature);
inline std::function<TalvorAvail(GuideFeature)> Status = DefaultStatus;
bool On(GuideFeature feature);
bool Off(const GuideSection* section);
bool Off(const GuidePage* page);
inline bool Visible(const GuideSection* section) { return section && !section->Pages.empty(); }
inline bool Visible(const GuidePage* page) { return page; }
std::vector<const GuideSection*> VisibleSections(const Doc* doc = nullptr);
std::vector<const GuidePage*> VisiblePages(const GuideSection* section);

std::string SiteLink(const GuideSection* section);
std::string SiteLink(const GuidePage* page);
constexpr std::array SiteAnchors{"etkinlikler",  "savas-alani",       "son-catisma", "arenalar", "veldran-sahnesi",
                                 "gorev-panosu", "veldran-gorevleri", "unvanlar",    "sezon",    "gunluk-duzen"};
constexpr std::array SitePageAnchors{"zafer-bayragi", "cehennem-arenasi", "ejder-kaplan", "veldran-sahnesi", "kusatma",
                                     "giris-takvimi", "ekstra-etkinlik",  "koleksiyon",   "sezon-karti",     "siralama",
                                     "plat",          "haftalik-takvim"};

// ---- Keys and numbers in the text: ZelkGuideContent.Values.cpp

struct KeyFunction {
    std::string Label, Binding;
};
struct KeyRow {
    std::string Label, Key, Binding;
};
struct TalvorKey {
    const char *Label, *Binding;
    GuideFeature Feature;
};
constexpr TalvorKey TalvorKeys[] = {{"Oyuncu Rehberi", "HELP1", GuideFeature::None},
                                    {"Etkinlikler", "TalvorEvents1", GuideFeature::Events},
                                    {"Sezon Kartı", "TalvorSeason1", GuideFeature::Season}};
constexpr std::array DataNames{"sezon.gun",      "sezon.kademe",   "sezon.kademe_puan", "sezon.gunluk_sinir", "sezon.alma_gun",
                               "gorev.gunluk",   "takvim.gun",     "veldran.yuva",      "veldran.kisi",       "veldran.min",
                               "veldran.kademe", "bayrak.mesafe",  "bayrak.yerde",      "plat.deneyim",       "plat.altin",
                               "plat.zindan",    "plat.isinlanma", "plat.deneme"};

const Protocol::Game::TalvorPlatInfo* PlatNow();          // null unless the server offers the pass
std::string DefaultKeyLabel(std::string_view binding);    // empty where there is nothing to tell
std::string DefaultDataValue(std::string_view name);      // empty where there is nothing to tell
std::vector<KeyFunction> DefaultKeyFunctions();
inline std::function<std::string(std::string_view)> KeyLabel = DefaultKeyLabel, DataValue = DefaultDataValue;
inline std::function<std::vector<KeyFunction>()> KeyFunctions = DefaultKeyFunctions;

std::string Key(std::string_view binding);    // a dash where there is nothing to tell
std::string Data(std::string_view name);      // a dash where there is nothing to tell
std::string Fallback(int32_t value);          // names a key that the settings can't
std::string Num(int64_t n);                   // empty below 1
float BattleCfg(std::string_view name);       // NaN: unknown
std::vector<KeyRow> KeyRows();

// ---- Markup and search: ZelkGuideContent.Text.cpp

struct Token {
    std::string Kind, Name;
};
struct Hit {
    const GuideSection* Section;
    const GuidePage* Page;
    int32_t Score;
    std::string Snippet;
};

std::string Esc(std::string_view text);
Markup KeyCap(std::string_view label);
Markup Rich(std::string_view raw);
std::string Plain(std::string_view raw);
std::vector<Token> Tokens(std::string_view raw);
std::vector<std::string_view> AllTexts(const GuidePage& page);
std::string
Fold(std::string_view text);    // small letters without marks: a character for each character, though not a byte for each byte
std::vector<Hit> Search(std::string_view query, const Doc* doc = nullptr);    // the best first
std::string Snip(const GuidePage& page, std::string_view term);

// ---- What has been read: ZelkGuideContent.Reading.cpp

bool IntroEnabled();
void SetIntroEnabled(bool on);
bool IntroDue(const IGuideStore* store, bool enabled);
void IntroDone(IGuideStore* store);
void MarkRead(IGuideStore* store, const GuidePage* page);
bool Read(const IGuideStore* store, const GuidePage* page);
bool IsNew(const GuideSection* section, const IGuideStore* store);

}

}
