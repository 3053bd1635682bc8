#pragma once

#include "Features/Social/ZelkTeam.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// Who is in another team, and a button to ask them in. It opens when the server tells of that team.
class ZelkW5TeamInfoUi : public ZelkW5Feature<ZelkW5TeamInfoUi> {
public:
    static constexpr int32_t Rows = 6;
    static constexpr float RefH = 1080, W = 258, ColName = 33, Name5X = 48, ColLevel = 129, ColPro = 182, RowH = 20, RowStep = 24;
    static float HeadY();
    static float RowY(int32_t i);
    static float BtnY() { return HeadY() + 150; }
    static float H() { return HeadY() + 216; }

    ZelkW5TeamInfoUi();
    static bool ArtLoaded();
    static bool Ready(const ZelkGameUi& ui);
    static int32_t ProfessionTextId(int32_t profession);    // -1: none

    void OnInfo(const Social::TeamInfo& info);
    void Join();
    void Hide();
    void Click(std::string_view name);    // "join" or "close"

    uint32_t JoinGid = 0;    // whom the button asks; 0: nobody
    double OpenedAt = -1;
    bool Open() const;
    Ref<Box> WindowRect() const;
    std::string TeamName() const;
    std::string Row(int32_t i) const;    // "name|level|profession"

    void Build() override;
    void Update() override { _t.Now(); }

private:
    void Place();
    std::array<Ref<Label>, 3> Cells(int32_t row) const;

    ZelkW5Follower<Social::ZelkTeam> _t;
    Ref<ZelkUiWindow> _win;
};

}
