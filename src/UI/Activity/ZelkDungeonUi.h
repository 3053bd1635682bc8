#pragma once

#include "Features/Activity/ZelkDungeon.h"
#include "UI/Kit/AskPanel.h"
#include "UI/Kit/ZelkPickList.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// The legacy list of dungeons, with the question to a team's members. Under a skin it still follows the module and tells the
/// server when the window opens and closes.
class ZelkDungeonUi : public ZelkAskingWindow {
public:
    using AskPtr = Zelk::Dungeon::AskPtr;
    using ZelkDungeon = Zelk::Dungeon::ZelkDungeon;

    ZelkDungeonUi();
    static Ref<ZelkDungeonUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);
    static ZelkDungeon* Dungeon() { return ZelkDungeon::Current(); }
    static Markup DungeonName(const Zelk::Dungeon::FubenSceneRow& row);
    static const char* ModeText(int32_t mode);

    std::function<void(const AskPtr&)> SkinAsk;
    std::string RowsText;    // "scene|name|entries left", a line a row
    int32_t SelectedScene = -1;
    std::string LastError;

    std::string AskText() const;

    void Toggle() override;
    void SelectScene(int32_t scene);
    void EnterSelected();
    void AnswerPending(bool accept);
    void Redraw();

    void TakeOffSkin() override;
    void Update() override;

private:
    void BuildWindow();
    void BuildAsk();
    void Refresh() override { Redraw(); }
    std::vector<Base::Subscription> Follow(ZelkDungeon& dungeon);
    void OnAsk(const AskPtr& ask);
    void OnEntry(std::optional<uint16_t> code);

    ZelkW5Follower<ZelkDungeon> _d;
    Ref<ZelkPickList> _list;
    Ref<Label> _askTimer;
    Ref<Button> _enter;
};

}
