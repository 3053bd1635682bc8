/*
 * Reads the guide book's text into sections and pages and tells which of them are switched on and
 * where they are on the web. Parse() gives the text to a new Reader, which goes through it line by
 * line, keeps what it can read, notes errors and at the end links pages to their sections.
 * Current() hands out the Override if there is one, else a document loaded once for each pair of
 * language and phone mode. On() and Off() judge features by the replaceable Status function, and
 * their answer does not affect which sections are listed.
 */
#include "UI/Guide/ZelkGuideContent.h"

#include "Base/Find.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Features/Season/ZelkTalvorBattle.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Features/Season/ZelkTalvorCorps.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkMobileHud.h"

#include <set>

namespace Zelk::UI {

// A page that is not linked to a section yet gives "/launcher" instead of "baslarken/launcher".
std::string GuidePage::ToString() const { return (Section ? Section->Id : "") + "/" + Id; }

}

namespace Zelk::UI::ZelkGuideContent {

namespace {

// The empty word stands for a missing attribute, so a heading without one gets None and no error.
constexpr std::pair<std::string_view, GuideFeature> FeatureWords[] = {
    {"", GuideFeature::None},        {"etkinlik", GuideFeature::Events}, {"soncatisma", GuideFeature::LastStand},
    {"gorev", GuideFeature::Tasks},  {"veldran", GuideFeature::Corps},   {"koleksiyon", GuideFeature::Collection},
    {"sezon", GuideFeature::Season}, {"plat", GuideFeature::Plat}};

/// The section and the page that are open are the last ones of the document.
class Reader {
public:
    // Good for one call, since the document is moved out at the end and the line count and open
    // page stay behind.
    Doc Read(std::string_view text)
    {
        // In "## Sezon {#sezon yeni=1}" group 1 is "##", group 2 the title and group 4 the text
        // between the braces. One # opens a section, two open a page.
        static const Base::Regex heading(R"(^(#{1,2})\s+(.+?)\s*(\{([^}]*)\})?\s*$)");
        // A comment begins only at the head of a line, and the rest of the line that closes it is
        // skipped with it.
        bool inComment = false;
        for (const std::string_view written : Base::Split(text, '\n')) {
            // Counted before the line is looked at, so comments and empty lines count too and
            // errors name the line as an editor shows it.
            _line++;
            // Headings are matched against the line with its indent, so an indented # is read as
            // body text.
            const std::string_view trimmed = Base::Trim(written);
            if (inComment || trimmed.starts_with("<!--"))
                inComment = !Base::Contains(trimmed, "-->");
            else if (trimmed.starts_with(OnPhones))
                OnPhone(Base::Trim(trimmed.substr(OnPhones.size())));
            else if (const auto match = heading.Find(Base::TrimEnd(written)))
                Heading(match->Groups[1].size() == 1, Base::Trim(match->Groups[2]), Attrs(match->Groups[4]));
            else if (!trimmed.empty())
                Body(trimmed);
        }
        // Runs before the check, so that a section which loses its last page here is reported as
        // having none.
        if (_isPhone)
            LeaveOutKeys();
        // The pages get pointers into the vector of sections. Moving the document keeps that
        // vector's storage, so they stay valid after the return; a copy would point into the old
        // one.
        LinkAndCheckIds();
        return std::move(_doc);
    }

private:
    static constexpr std::string_view OnPhones = "telefon:";

    void OnPhone(std::string_view text)
    {
        // The line replaces the title, paragraph, bullet or step before it: "- Sağ tıkla" followed
        // by "telefon: Dokun" gives the bullet "Dokun" on phones. Elsewhere it is checked but its
        // text is dropped.
        if (!_last)
            Complain("telefon satırının önü boş");
        else if (_isPhone)
            *_last = text;
        // One such line for each text: a second in a row finds nothing to replace and is reported.
        _last = nullptr;
    }

    void LeaveOutKeys()
    {
        for (GuideSection& section : _doc.Sections) {
            std::erase_if(section.Pages, [this](const GuidePage& page) { return _keyPages.contains(page.Id); });
            // An empty text marks both the key table and a block that a bare "telefon:" line has
            // emptied, so neither shows on phones.
            for (GuidePage& page : section.Pages)
                std::erase_if(page.Blocks, [](const GuideBlock& block) { return block.Raw.empty(); });
        }
    }

    void Complain(std::string_view what) { _doc.Errors.push_back(Base::Format("satır {0}: {1}", _line, what)); }

    void Heading(bool ofSection, std::string_view title, std::map<std::string, std::string> attrs)
    {
        // Fills what sections and pages have in common. The attributes are a copy of their own, so
        // reading a missing one with [] just yields an empty string.
        const auto fill = [&](auto& part, const char* withoutId) {
            part.Id = attrs["#"];
            part.Title = title;
            part.Site = attrs["site"];
            part.Feature = Feature(attrs["ozellik"], &_doc, _line);
            part.New = attrs["yeni"] == "1";
            part.Line = _line;
            // This points into an element of a vector, which may move when the vector grows. Code
            // that adds a section, page, block or step therefore has to set _last again or clear
            // it.
            _last = &part.Title;
            if (part.Id.empty())
                Complain(withoutId);
        };
        if (ofSection) {
            GuideSection& section = _doc.Sections.emplace_back();
            fill(section, "bölüm kimliksiz");
            section.Icon = attrs["ikon"];
        } else if (_doc.Sections.empty()) {
            // The page is not kept, so the lines below it are reported as well until a section
            // begins.
            Complain("sayfa bölümsüz");
        } else {
            GuidePage& page = _doc.Sections.back().Pages.emplace_back();
            fill(page, "sayfa kimliksiz");
            page.Anim = attrs["anim"];
            page.Art = attrs["resim"];
            page.Show = attrs["goster"];
            if (attrs["klavye"] == "1")
                _keyPages.insert(page.Id);
        }
    }

    void Body(std::string_view line)
    {
        // Search words count only between a section's heading and its first page. After that, a
        // line that starts with "ara:" is ordinary text of the page.
        GuideSection* section = _doc.Sections.empty() ? nullptr : &_doc.Sections.back();
        if (section && !section->Pages.empty())
            PageLine(section->Pages.back(), line);
        else if (section && line.starts_with("ara:"))
            section->Search = Base::Trim(line.substr(4));
        else
            Complain(Base::Format("sayfa dışında metin «{0}»", line));
    }

    void PageLine(GuidePage& page, std::string_view line)
    {
        static const Base::Regex step(R"(^(\d+)\.\s+(.+)$)");
        if (const auto match = step.Find(line)) {
            _last = &page.Steps.emplace_back(match->Groups[2]);
            // The written number is only checked, not stored. A second step written as "3." is
            // reported and still kept as step 2.
            if (Base::ParseInt(match->Groups[1]) != int32_t(page.Steps.size()))
                Complain("adım sırası");
        } else if (line.starts_with("- ")) {
            _last = &page.Blocks.emplace_back(GuideBlock::Bullet, std::string(Base::Trim(line.substr(2)))).Raw;
        } else if (line == "[[kisayollar]]") {
            // The table has no text that a phone could replace, so _last is cleared and a
            // "telefon:" line after it is reported.
            page.Blocks.push_back({GuideBlock::Keys, ""});
            _last = nullptr;
        } else {
            _last = &page.Blocks.emplace_back(GuideBlock::Para, std::string(line)).Raw;
        }
    }

    void LinkAndCheckIds()
    {
        // Sections and pages share one set, so a page can't have the id of a section either.
        std::set<std::string> ids;
        for (GuideSection& section : _doc.Sections) {
            if (!ids.insert(section.Id).second)
                _doc.Errors.push_back("bölüm kimliği iki kez: " + section.Id);
            if (section.Pages.empty())
                _doc.Errors.push_back("bölüm sayfasız: " + section.Id);
            for (GuidePage& page : section.Pages) {
                // The address holds only while the vector of sections no longer grows, which is
                // why linking waits until all lines are read.
                page.Section = &section;
                if (!ids.insert(page.Id).second)
                    _doc.Errors.push_back("sayfa kimliği iki kez: " + page.Id);
            }
        }
    }

    Doc _doc;
    int32_t _line = 0;
    const bool _isPhone = ZelkMobileHud::Wanted();
    std::string* _last = nullptr;    // what a phone may say in other words
    std::set<std::string> _keyPages;
};

std::shared_ptr<Engine::Assets::TextFile> FileIn(const std::string& language)
{
    // A language without a file of its own gets the Turkish one.
    const auto translated = Engine::Assets::Load<Engine::Assets::TextFile>("Zelk/Rehber/rehber_" + language);
    return translated ? translated : Engine::Assets::Load<Engine::Assets::TextFile>(ResourcePath);
}

Doc Load(const std::string& language)
{
    const auto file = FileIn(language);
    // Without a file the result is an empty document. The error is added before the loop below, so
    // it is logged with the others.
    Doc doc = Parse(file ? file->Text : "");
    if (!file)
        doc.Errors.push_back(Base::Format("rehber dosyası yok: Resources/{0}", ResourcePath));
    for (const std::string& error : doc.Errors)
        Base::Log::Warning("[W5-REHBER] {0}", error);
    return doc;
}

const Base::Switch siteAddress("-zelkGuideUrl", "the guide book's page on the web", "URL", Base::Switch::Players);

std::string LinkTo(const std::string& anchor)
{
    const std::string site = SiteUrl();
    // The anchor "plat" gives the site's address followed by "#rehber-plat". Without a site or an
    // anchor there is no link.
    return anchor.empty() || site.empty() ? "" : Base::Format("{0}#rehber-{1}", site, anchor);
}

}

const GuidePage* Doc::Page(std::string_view id) const
{
    for (const GuideSection& section : Sections)
        if (const GuidePage* page = Base::FindBy(section.Pages, &GuidePage::Id, id))
            return page;
    return nullptr;
}

const Doc& Current()
{
    // The reference is good only as long as Override holds this document.
    if (Override)
        return *Override;
    // Entries are never removed and a map does not move them, so references handed out earlier
    // stay valid when another language is loaded. A failed load is kept too and not tried again.
    static std::map<std::pair<std::string, bool>, const Doc> shipped;    // by language, and for phones
    const std::pair wanted(ZelkUiText::Language(), ZelkMobileHud::Wanted());
    const auto known = shipped.find(wanted);
    return known != shipped.end() ? known->second : shipped.emplace(wanted, Load(wanted.first)).first->second;
}

// A new Reader each time, as it carries state from line to line.
Doc Parse(std::string_view text) { return Reader().Read(Base::ValidUtf8(text)); }

std::map<std::string, std::string> Attrs(std::string_view text)
{
    std::map<std::string, std::string> attrs;
    // "#plat ozellik=plat yeni=1" gives "#" = "plat", "ozellik" = "plat" and "yeni" = "1". Values
    // can't hold spaces, the last of two equal names wins, and a piece without a name and an
    // equals sign is skipped silently.
    for (const std::string_view piece : Base::Split(text, ' ', true)) {
        if (piece.starts_with('#'))
            attrs["#"] = piece.substr(1);
        else if (const size_t equals = piece.find('='); equals != piece.npos && equals > 0)
            attrs[std::string(piece.substr(0, equals))] = piece.substr(equals + 1);
    }
    return attrs;
}

GuideFeature Feature(std::string_view value, Doc* doc, int32_t line)
{
    for (const auto& [word, feature] : FeatureWords)
        if (word == Base::Trim(value))
            return feature;
    // An unknown word is reported if there is a document to note it in. The result is None either
    // way, so a misspelled feature counts as on.
    if (doc)
        doc->Errors.push_back(Base::Format("satır {0}: bilinmeyen özellik «{1}»", line, value));
    return GuideFeature::None;
}

TalvorAvail DefaultStatus(GuideFeature feature)
{
    using namespace Talvor;
    // A module that does not exist counts as Unknown, which On() then decides by the events.
    const auto of = [](const TalvorModule* module) { return module ? module->Avail : TalvorAvail::Unknown; };
    const TalvorAvail battle = of(ZelkTalvorBattle::Get()), season = of(ZelkTalvorSeason::Get());
    switch (feature) {
    case GuideFeature::Events: return of(ZelkTalvorEvents::Get());
    case GuideFeature::LastStand:    // it is only asked about on the battlefield
        // Without a clear yes or no from the battle, the state of the events is used.
        return battle == TalvorAvail::Enabled || battle == TalvorAvail::Disabled ? battle : of(ZelkTalvorEvents::Get());
    case GuideFeature::Tasks: return of(ZelkTalvorTasks::Get());
    case GuideFeature::Corps: return of(ZelkTalvorCorps::Get());
    case GuideFeature::Collection: return of(ZelkTalvorCollection::Get());
    case GuideFeature::Season: return season;
    // The season can be Enabled only if its module exists, so the pointer is not null here.
    case GuideFeature::Plat: return season == TalvorAvail::Enabled ? ZelkTalvorSeason::Get()->PlatAvail : season;
    default: return TalvorAvail::Enabled;
    }
}

bool On(GuideFeature feature)
{
    if (feature == GuideFeature::None)
        return true;
    // Enabled and Disabled are final. With any other status the events decide: unknown corps count
    // as on while the events are Enabled, and as off if those are unknown too.
    const TalvorAvail status = Status(feature);
    if (status == TalvorAvail::Enabled || status == TalvorAvail::Disabled)
        return status == TalvorAvail::Enabled;
    // A server that runs the events is taken to run the rest, until it says otherwise.
    return Status(GuideFeature::Events) == TalvorAvail::Enabled;
}

bool Off(const GuideSection* section) { return section && !On(section->Feature); }

// A page is off through its own feature or through that of its section. A null page is not off.
bool Off(const GuidePage* page) { return page && (!On(page->Feature) || Off(page->Section)); }

std::vector<const GuideSection*> VisibleSections(const Doc* doc)
{
    std::vector<const GuideSection*> sections;
    // Only sections without pages are left out; those whose feature is off stay in. The pointers
    // last as long as the document.
    for (const GuideSection& section : (doc ? *doc : Current()).Sections)
        if (Visible(&section))
            sections.push_back(&section);
    return sections;
}

std::vector<const GuidePage*> VisiblePages(const GuideSection* section)
{
    std::vector<const GuidePage*> pages;
    if (section)
        for (const GuidePage& page : section->Pages)
            pages.push_back(&page);
    return pages;
}

std::string SiteUrl() { return siteAddress.Value(); }
std::string SiteLink(const GuideSection* section) { return section ? LinkTo(section->Site) : ""; }

std::string SiteLink(const GuidePage* page)
{
    if (!page)
        return {};
    // A page without an anchor of its own links to that of its section.
    return page->Site.empty() ? SiteLink(page->Section) : LinkTo(page->Site);
}

}
