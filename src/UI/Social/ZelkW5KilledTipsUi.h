#pragma once

#include "Base/DateTime.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/ZelkSystems.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// Who has killed the player: an icon that pulses after such a death, and the list that it opens. Its texts have the game's codes.
class ZelkW5KilledTipsUi : public ZelkW5Feature<ZelkW5KilledTipsUi> {
public:
    static constexpr int32_t IconId = 1242;
    static constexpr size_t MaxRecords = 24;
    static constexpr uint32_t TipText = 79654, RecordText = 21447;
    static constexpr float RefH = 1080, ListW = 311, ListH = 473, IconFromRight = 155, IconFromBottom = 130;

    ZelkW5KilledTipsUi();
    void Build() override;

    void Killed(const std::string& killer);
    void ClickIcon();
    void OpenList();
    void Close();    // and forgets all deaths
    bool IconShown() const;
    bool ListOpen() const;
    std::string Tip() const;
    std::vector<Ref<Box>> HitPanels() const;

    // For tests.
    static inline std::function<Base::DateTime()> ClockHook;
    const std::vector<std::string>& Shown() const { return _shown; }    // the newest first
    size_t Records() const { return _records.size(); }
    Ref<Box> IconRect() const { return _icon; }
    Ref<Box> ListRect() const { return _w; }
    void TipTest(bool on);

    void Update() override;

private:
    void BuildIcon();
    void BuildList();
    void HideIcon();
    void PlaceIcon();

    ZelkW5Follower<Game::ZelkPk> _pk;
    ZelkW5Follower<Systems::ZelkSystemSet> _systems;
    Ref<Box> _icon, _picture, _w;
    Ref<Image> _pulse;
    Ref<ZelkW5List> _list;
    std::string _name;
    std::vector<std::string> _records, _shown;
};

}
