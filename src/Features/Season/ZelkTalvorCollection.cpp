/*
 * Keeps the player's catalogue of titles, frames and badges, and the looks worn by players around
 * him. A catalogue message can answer both a plain request and a selection, and goes through
 * OnCatalog to TakeCatalog, which stores it and announces what is new against the previous one.
 * Look messages update single players and, for the player himself, the catalogue too. Tick drives
 * the probe, the time-outs and the new request that follows a granted title.
 */
#include "Features/Season/ZelkTalvorCollection.h"

#include "Base/Find.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Season/TalvorCollectionData.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Season/TalvorMessages.h"

namespace Zelk::Talvor {

using namespace Protocol::Game;
using Base::Format;
namespace Data = TalvorCollectionData;
namespace Result = TalvorCollectionResult;

namespace {

bool Owns(const auto& things, uint16_t id)
{
    return std::ranges::any_of(things, [id](const auto& thing) { return thing.Id == id && thing.Owned; });
}

std::string Tally(const auto& things)
{
    return Format("{0}/{1}", std::ranges::count_if(things, [](const auto& thing) { return thing.Owned; }), things.size());
}

TalvorLook LookOf(const TalvorCollectionInfo& catalog) { return {catalog.Frame, catalog.Badge, catalog.Plat}; }

}

std::string TalvorLook::ToString() const { return Format("çerçeve {0}, rozet {1}{2}", Frame, Badge, Plat ? ", PLAT" : ""); }

ZelkTalvorCollection::ZelkTalvorCollection(Systems::ZelkLink& link) : TalvorModuleOf(link, TalvorCmd::ZELK_CTOS_COLLECTION) {}

TalvorLook ZelkTalvorCollection::Look(uint32_t crid) const
{
    if (!Enabled())
        return {};
    TalvorLook look;
    // The player's own look comes from the catalogue when there is one. The test for 0 keeps an
    // unset id from matching an unset SelfCrid.
    if (crid != 0 && crid == SelfCrid() && Info)
        look = LookOf(*Info);
    else if (const auto known = _looks.find(crid); known != _looks.end())
        look = known->second;
    // Frames and badges that are not visible are reported as 0, while the stored look keeps the
    // ids as received.
    return {Data::FrameVisible(look.Frame) ? look.Frame : uint16_t(0), Data::BadgeVisible(look.Badge) ? look.Badge : uint16_t(0),
            look.Plat};
}

uint16_t ZelkTalvorCollection::Equipped(uint8_t kind) const
{
    return !Info ? 0 : kind == TalvorLookKind::Frame ? Info->Frame : kind == TalvorLookKind::Badge ? Info->Badge : 0;
}

bool ZelkTalvorCollection::OwnsFrame(uint16_t id) const { return Info && Owns(Info->Frames, id); }
bool ZelkTalvorCollection::OwnsBadge(uint16_t id) const { return Info && Owns(Info->Badges, id); }

const TalvorCatalogTitle* ZelkTalvorCollection::Title(uint16_t id) const
{
    return Info ? Base::FindBy(Info->Titles, &TalvorCatalogTitle::Id, id) : nullptr;
}

void ZelkTalvorCollection::SetLastResult(std::optional<SelectResult> result)
{
    _last = result;
    _resultAt = Clock();
}

float ZelkTalvorCollection::LastResultAge() const
{
    // Without a result the age is the largest float, so comparisons with a time limit treat it as
    // long past.
    return _last ? float(Clock() - _resultAt) : std::numeric_limits<float>::max();
}

// ---- Requests

bool ZelkTalvorCollection::RequestInfo()
{
    // One catalogue request at a time. Tick relies on the false to try again later.
    if (_info)
        return false;
    Failed = false;
    Probe(_info, TalvorCollectionOp::Catalog, "talvor: koleksiyon kataloğu");
    return true;
}

bool ZelkTalvorCollection::RequestFresh()
{
    constexpr float Pause = 3;
    // An old result is cleared even when the pause below stops the request, but not while a
    // selection awaits its answer.
    if (!_action && LastResultAge() > ResultSeconds)
        SetLastResult({});
    if (!Enabled() || Clock() - _freshAt < Pause)
        return false;
    // Set before asking, so the pause runs even if a request was already under way. After a call
    // at 10.0 the next can pass at 13.0.
    _freshAt = Clock();
    return RequestInfo();
}

uint16_t ZelkTalvorCollection::CanSelect(uint8_t kind, uint16_t id) const
{
    if (!Enabled() || !Info)
        return Result::Unavailable;
    if (kind != TalvorLookKind::Frame && kind != TalvorLookKind::Badge)
        return Result::BadKind;
    const bool owned =
        kind == TalvorLookKind::Frame ? Data::FrameVisible(id) && OwnsFrame(id) : Data::BadgeVisible(id) && OwnsBadge(id);
    // Id 0 takes the item off and needs no ownership. Any other id must be both owned and visible.
    if (id != 0 && !owned)
        return Result::NotOwned;
    // What is already worn is refused with BadKind, so Select sends nothing for it; the same holds
    // for taking off when nothing is worn.
    return id == Equipped(kind) ? Result::BadKind : Result::Ok;
}

bool ZelkTalvorCollection::Select(uint8_t kind, uint16_t id)
{
    if (_action || CanSelect(kind, id) != Result::Ok)
        return false;
    // Kept because both the answer and the time-out build their result from it.
    _selected = {kind, id};
    SetLastResult({});
    Ask(_action, TalvorCollectionOp::Select,
        Format("talvor: {0} {1}", kind == TalvorLookKind::Frame ? "çerçeve" : "rozet", id ? Format("tak {0}", id) : "çıkar"),
        ArchiveExtensions::Pack(kind, id));
    Raise();
    return true;
}

// ---- Answers

void ZelkTalvorCollection::OnEvent(const Net::NetEvent& e)
{
    if (e.As<Net::EnterRoomEvent>()) {
        // A new room brings new players, so all looks but the player's own are forgotten.
        if (std::erase_if(_looks, [this](const auto& known) { return known.first != SelfCrid(); }))
            Raise();
    } else if (const auto* const removed = e.As<Net::ObjRemovedEvent>()) {
        if (removed->Crid != SelfCrid() && _looks.erase(removed->Crid)) {
            Version++;
            Raise();
        }
    } else {
        TalvorModule::OnEvent(e);
    }
}

void ZelkTalvorCollection::OnMessage(const SPackMessage& m)
{
    if (m.Cmd == TalvorCmd::ZELK_STOC_COLLECTION)
        OnCatalog(m);
    else if (m.Cmd == TalvorCmd::ZELK_STOC_PROFILE_LOOK)
        OnLook(m);
}

/// Its request counts as answered, so no time-out would end the wait.
void ZelkTalvorCollection::OnBroken(const SPackMessage&)
{
    // With a catalogue already in hand, a broken message does not count against the server's
    // support.
    if (!Info)
        ProbeFailed();
    Raise();
}

void ZelkTalvorCollection::OnCatalog(const SPackMessage& m)
{
    // Both requests are checked against the message, and the result for a selection is recorded
    // before the branches below, so it is kept even when no catalogue can be read.
    _info.AnsweredBy(m);
    if (_action.AnsweredBy(m))
        SetLastResult(SelectResult{_selected.Kind, _selected.Id, m.Para1});
    if (m.Para1 == Result::Unavailable) {
        // Pending requests are dropped as well, so that none of them can time out after the
        // feature was switched off.
        _info = _action = {};
        Avail = TalvorAvail::Disabled;
        Info = nullptr;
        Version++;
        Ev("14950 {1} → koleksiyon bu sunucuda kapalı (eski davranış)");
    } else if (auto catalog = TalvorProfileMessages::ParseCollection(m)) {
        TakeCatalog(std::move(*catalog), m);
    } else {
        // A bare result code without a catalogue is logged as normal; data that cannot be parsed
        // is logged as a warning. Either way an earlier catalogue stays in use.
        if (m.Data.empty()) {
            Ev(Format("14950 sonuç {0} (istek {1}) verisiz", m.Para1, m.Para2));
            Version++;
        } else {
            Ev(Format("14950 {0} çözülemedi", m.Para1), /*warn*/ true);
        }
        if (!Info)
            ProbeFailed();
    }
    Raise();
}

void ZelkTalvorCollection::TakeCatalog(TalvorCollectionInfo catalog, const SPackMessage& m)
{
    const auto now = std::make_shared<TalvorCollectionInfo>(std::move(catalog));
    // The new catalogue is in place before any event is raised, so handlers that query this module
    // see the new state.
    const auto before = std::exchange(Info, now);
    Failed = false;
    Avail = TalvorAvail::Enabled;
    Version++;
    if (SelfCrid() != 0)
        _looks[SelfCrid()] = LookOf(*now);
    Ev(Format("14950 sonuç {0} (istek {1}): çerçeve {2}, rozet {3}, unvan {4}, çerçeve {5}, rozet {6}, koleksiyon {7}", m.Para1,
              m.Para2, now->Frame, now->Badge, Tally(now->Titles), Tally(now->Frames), Tally(now->Badges), now->Collection));
    // The first catalogue has nothing to compare with; announcing from it would report everything
    // owned as newly unlocked.
    if (before)
        AnnounceUnlocks(*before, *now);
    // OnLook writes pushed looks into Info, so a catalogue that only repeats them is not announced
    // again. A change of Plat alone raises nothing here.
    if (!before || before->Frame != now->Frame || before->Badge != now->Badge)
        AnnounceLook(SelfCrid(), LookOf(*now));
}

void ZelkTalvorCollection::AnnounceUnlocks(const TalvorCollectionInfo& before, const TalvorCollectionInfo& now)
{
    for (const TalvorCatalogTitle& title : now.Titles)
        if (title.Owned && !Owns(before.Titles, title.Id))
            TitleUnlocked.RaiseGuarded("ZelkTalvorCollection.TitleUnlocked", title.Id);
    // The list is given as a member pointer, so that the same one is read from both catalogues. An
    // item counts as new if it is owned now and was missing or not owned before; invisible ones
    // are passed over.
    const auto announce = [&](uint8_t kind, auto list, bool (*visible)(int32_t)) {
        for (const TalvorCatalogItem& item : now.*list)
            if (item.Owned && !Owns(before.*list, item.Id) && visible(item.Id))
                ItemUnlocked.RaiseGuarded("ZelkTalvorCollection.ItemUnlocked", kind, item.Id);
    };
    announce(TalvorLookKind::Frame, &TalvorCollectionInfo::Frames, Data::FrameVisible);
    announce(TalvorLookKind::Badge, &TalvorCollectionInfo::Badges, Data::BadgeVisible);
}

void ZelkTalvorCollection::AnnounceLook(uint32_t crid, TalvorLook look)
{
    LookChanged.RaiseGuarded("ZelkTalvorCollection.LookChanged", crid, look);
}

void ZelkTalvorCollection::OnLook(const SPackMessage& m)
{
    const auto worn = TalvorProfileMessages::ParseLook(m);
    if (!worn)
        return Ev(Format("14952 bozuk ({0} B)", m.Data.size()), /*warn*/ true);
    const TalvorLook look{worn->Frame, worn->Badge, worn->Plat};
    const bool own = worn->Crid == SelfCrid();
    // Keeps the catalogue in step with the pushed look, as Look and Equipped read the player's own
    // items from it.
    if (own && Info)
        std::tie(Info->Frame, Info->Badge, Info->Plat) = std::tuple(look.Frame, look.Badge, look.Plat);
    // A player's first look is always announced; a repeat of the known one ends here without
    // touching Version.
    const auto [known, isNew] = _looks.try_emplace(worn->Crid, look);
    if (!isNew && std::exchange(known->second, look) == look)
        return;
    Version++;
    Ev(Format("14952 {0}: {1}", own ? "kendisi" : Format("CRID {0}", worn->Crid), look.ToString()));
    AnnounceLook(worn->Crid, look);
    Raise();
}

// ---- Time

void ZelkTalvorCollection::FollowTitles(Titles::ZelkTitles* titles)
{
    _titlesOverride = titles;
    HookTitles();
}

void ZelkTalvorCollection::HookTitles()
{
    const Systems::ZelkSystemSet* const running = Systems::ZelkSystems::Modules();
    // The running modules count only if they share this module's link; otherwise the titles given
    // to FollowTitles are used.
    Titles::ZelkTitles* const titles = running && &running->Link == &Link ? running->Title : _titlesOverride;
    // Tick calls this each time, so an unchanged source must return before subscribing again.
    if (std::exchange(_titles, titles) == titles)
        return;
    _titleAdded = {};
    if (titles)
        _titleAdded = titles->Added.Subscribe([this](const Titles::TitleEntry& entry, bool isNew) {
            constexpr float Settle = 0.4f;    // what comes with the title may still be on its way
            if (!isNew || !Enabled())
                return;
            Ev(Format("unvan {0} verildi (13543 {{3}}) → katalog yeniden sorulacak", entry.Id));
            // Each further title moves the time on, so titles at 10.0 and 10.3 lead to one request
            // at 10.7.
            _titleAskAt = Clock() + Settle;
        });
}

void ZelkTalvorCollection::Tick(double)
{
    HookTitles();
    if (ProbeDue() && !Info)
        RequestInfo();
    // If a catalogue request is already under way, tries again a second later, since that answer
    // may have been made before the title was granted. If the feature is not enabled, the plan is
    // dropped.
    if (_titleAskAt >= 0 && Clock() >= _titleAskAt)
        _titleAskAt = Enabled() && !RequestInfo() ? Clock() + 1 : -1;
    if (TimedOut(_info)) {
        // Silence during the first probe means the server lacks the feature; later it only marks
        // this request as failed.
        if (Avail == TalvorAvail::Probing && !Info) {
            ProbeFailed();
            Ev("14950 cevapsız → koleksiyon bu sunucuda kapalı sayıldı (yeni öğe yok)");
        } else {
            Failed = true;
        }
        Raise();
    }
    if (TimedOut(_action)) {
        // Gives whoever shows the result a NoAnswer code in place of the server's.
        SetLastResult(SelectResult{_selected.Kind, _selected.Id, NoAnswer});
        Raise();
    }
}

void ZelkTalvorCollection::OnEnteredWorld()
{
    // A server found to be without the feature is not asked again here, nor is one whose catalogue
    // is already known.
    if (Avail == TalvorAvail::Unknown || (Enabled() && !Info))
        PlanProbe(ProbeDelay);
}

void ZelkTalvorCollection::OnLeftWorld()
{
    // Drops both requests, so that neither can time out after the world was left.
    _info = _action = {};
    _titleAskAt = -1;
    ForgetServer();
    Info = nullptr;
    _looks.clear();
    Version++;
    Raise();
}

}
