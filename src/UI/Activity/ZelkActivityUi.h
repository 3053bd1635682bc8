#pragma once

#include "Features/Activity/ZelkActivity.h"
#include "Features/Activity/ZelkKeJu.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/Kit/ZelkPickList.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// The legacy list of activities, from which the player can join one. Under a skin it keeps the key that opens it.
class ZelkActivityUi : public ZelkLegacyWindow {
public:
    ZelkActivityUi();
    static Ref<ZelkActivityUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);

    std::function<void(int32_t id)> SkinSelect;
    int32_t SelectedId = -1;
    std::string RowsText;               // "id|name|state", a line a row
    std::string LastJoin, LastToken;    // what came of them
    std::string DetailText() const;

    void Toggle() override;
    void AskForList();
    void Select(int32_t id);
    void Redraw();
    void JoinSelected();
    void FetchToken();

    void TakeOffSkin() override;
    void Update() override;

private:
    void BuildWindow();
    void Refresh() override { Redraw(); }
    std::vector<Base::Subscription> Follow(Activity::ZelkActivity& calendar);
    void OnJoinStarted(const std::string& how);
    void Note(const std::string& text) const;

    ZelkW5Follower<Activity::ZelkActivity> _activity;
    ZelkW5Follower<KeJu::ZelkKeJu> _exam;
    Ref<ZelkPickList> _list;
    Ref<Label> _detail;
    Ref<Button> _join;
};

}
