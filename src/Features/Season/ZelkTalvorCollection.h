#pragma once

#include "Features/Season/TalvorModule.h"
#include "Protocol/Game/Season/TalvorProfileMessages.h"

#include <unordered_map>

namespace Zelk::Titles {
class ZelkTitles;
}

namespace Zelk::Talvor {

using Protocol::Game::TalvorCatalogTitle;
using Protocol::Game::TalvorCollectionInfo;
namespace TalvorLookKind = Protocol::Game::TalvorLookKind;

/// What a player wears on his portrait.
struct TalvorLook {
    uint16_t Frame = 0, Badge = 0;
    bool Plat = false;

    static const TalvorLook None;
    bool Any() const { return Frame != 0 || Badge != 0; }
    std::string ToString() const;
    bool operator==(const TalvorLook&) const = default;
};
inline const TalvorLook TalvorLook::None;

/// The player's titles, frames and badges of the season, and what the players in view wear of theirs.
class ZelkTalvorCollection : public TalvorModuleOf<ZelkTalvorCollection, &Systems::ZelkSystemSet::TalvorCollection> {
public:
    explicit ZelkTalvorCollection(Systems::ZelkLink& link);

    static inline float ProbeDelay = 3;
    static constexpr float ResultSeconds = 8;    // so long a result is shown

    std::shared_ptr<TalvorCollectionInfo> Info;
    int32_t Version = 0;
    bool Failed = false;
    bool Loading() const { return bool(_info); }

    Base::Event<uint16_t> TitleUnlocked;
    Base::Event<uint8_t, uint16_t> ItemUnlocked;    // kind, id
    Base::Event<uint32_t, TalvorLook> LookChanged;

    uint32_t SelfCrid() const { return Link.SelfCrid; }
    const std::unordered_map<uint32_t, TalvorLook>& Looks() const { return _looks; }
    TalvorLook Look(uint32_t crid) const;    // without what may not be shown
    uint16_t Equipped(uint8_t kind) const;
    bool OwnsFrame(uint16_t id) const;
    bool OwnsBadge(uint16_t id) const;
    const TalvorCatalogTitle* Title(uint16_t id) const;

    using Selection = Protocol::Game::TalvorProfileMessages::Selection;
    struct SelectResult {
        uint8_t Kind = 0;
        uint16_t Id = 0, Result = 0;
        bool operator==(const SelectResult&) const = default;
    };
    const std::optional<SelectResult>& LastResult() const { return _last; }
    void SetLastResult(std::optional<SelectResult> result);
    float LastResultAge() const;
    std::optional<Selection> PendingSelect() const { return _action ? std::optional(_selected) : std::nullopt; }
    bool IsBusy() const { return bool(_action); }

    bool RequestInfo();
    bool RequestFresh();                                    // for a window that opens: every few seconds at most
    uint16_t CanSelect(uint8_t kind, uint16_t id) const;    // a TalvorCollectionResult
    bool Select(uint8_t kind, uint16_t id);                 // id 0 takes off

    // For whoever plays the server.
    void FollowTitles(Titles::ZelkTitles* titles);
    void InjectEvent(const Net::NetEvent& e) { OnEvent(e); }

    void Tick(double) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnMessage(const SPackMessage& m) override;
    void OnBroken(const SPackMessage& m) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;

private:
    void OnCatalog(const SPackMessage& m);
    void TakeCatalog(TalvorCollectionInfo catalog, const SPackMessage& m);
    void AnnounceUnlocks(const TalvorCollectionInfo& before, const TalvorCollectionInfo& now);
    void AnnounceLook(uint32_t crid, TalvorLook look);
    void OnLook(const SPackMessage& m);
    void HookTitles();

    Request _info, _action;
    Selection _selected;    // what _action asks for
    std::optional<SelectResult> _last;
    double _resultAt = 0, _freshAt = -99, _titleAskAt = -1;
    std::unordered_map<uint32_t, TalvorLook> _looks;    // the own one too
    Titles::ZelkTitles *_titles = nullptr, *_titlesOverride = nullptr;
    Base::Subscription _titleAdded;
};

}
