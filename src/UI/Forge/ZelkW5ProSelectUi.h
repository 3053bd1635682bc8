#pragma once

#include "Features/Forge/ZelkPharmacy.h"
#include "Game/Modules/ZelkScriptPanels.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

class ZelkUiWindow;

/// The two production professions side by side, and a page about the picked one on which it is learned. An NPC opens it.
class ZelkW5ProSelectUi : public ZelkW5Feature<ZelkW5ProSelectUi> {
public:
    static constexpr uint8_t ProGuiShou = GameData::Items::MaterialCompose::ProGuiShou,
                             ProHuaTuo = GameData::Items::MaterialCompose::ProHuaTuo,
                             ProNone = GameData::Items::MaterialCompose::ProNone;
    static constexpr uint32_t TitleText = 10917, PickText = 10910, BackText = 10906, ClosedText = 10916;
    static constexpr uint32_t LearnText[] = {10896, 10903}, DetailText[] = {53585, 53586};    // by profession
    static constexpr const char* NameKey[] = {"DIALOG_ZHENGLIAOSHI_0407_616_6738", "DIALOG_RENWU_DUIHUA_36_049_1191"};
    static constexpr Vec2 Size{540, 330};

    static std::string ProName(uint8_t pro);    // empty when the game has none
    ZelkW5ProSelectUi();

    void Build() override;
    void Update() override;
    void Destroyed() override;
    std::vector<Ref<Box>> HitPanels() const { return ZelkW5Pieces::ShownOf({WindowRect()}); }

    void Show();
    void Hide();
    void Reset();    // back to the list
    void Pick(uint8_t pro);
    void Learn();
    void OnProSelectResult(int32_t code, const std::string& text);

    uint8_t Pro = ProNone;    // the picked one
    int32_t Sent = 0;
    std::function<void(uint8_t pro)> SendOverride;    // instead of asking the server

    bool Shown() const { return ZelkW5Pieces::IsShown(WindowRect()); }
    Ref<Box> WindowRect() const;
    bool ListShown() const { return _list->MyNode().ActiveSelf(); }
    std::string NameShown() const { return ListShown() ? "" : _name->ShownText(); }
    std::string DetailShown() const { return ListShown() ? "" : _text->ShownText(); }
    std::string LearnCaption() const;
    std::string PickCaption(int32_t i) const;

private:
    void BuildColumn(uint8_t pro);
    void BuildDetail();

    ZelkW5Follower<Game::ZelkScriptPanels> _panels;
    ZelkW5Follower<Craft::ZelkPharmacy> _pharmacy;
    Ref<ZelkUiWindow> _w;
    Ref<Box> _list, _detail;
    Ref<Label> _name, _text;
    std::vector<Ref<ZelkW5Button>> _choices;    // learn, back
    std::array<Ref<ZelkW5Button>, 2> _pick;
};

}
