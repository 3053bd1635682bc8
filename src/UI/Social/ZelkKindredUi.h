#pragma once

#include "Base/Refusal.h"
#include "Features/Social/ZelkKindred.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/Kit/ZelkPickList.h"
#include "UI/Social/RosterPanel.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// The family: its members and applications, or for a player without one the families to apply to. It stays shut while the
/// feature is off. What the server refuses is told in the chat.
class ZelkKindredUi : public ZelkLegacyWindow {
public:
    static Ref<ZelkKindredUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);
    static Social::ZelkKindred* Kindred();
    ZelkKindredUi();

    bool AppliesTab = false;
    std::string RowsText;     // "Ayla|Baş\n"
    uint32_t Selected = 0;    // a family or a player

    void Toggle() override;
    void Refresh() override;    // asks the server for all that is shown
    void Redraw();
    void ShowApplies(bool on);
    void SelectId(uint32_t id);
    void CreateKindred(std::string_view name);
    void Press(std::string_view button);    // "kabul", "reddet", "başvur", "ayrıl"; any other word disbands
    std::string HeaderText() const;

    void Update() override;

private:
    using Operation = std::function<Base::Refusal(Social::ZelkKindred& kindred)>;

    void BuildWindow();
    void Do(const Operation& operation);
    void SaveAnnounce();
    void AskDiscard();
    std::vector<ZelkPickList::Line> Rows(const Social::ZelkKindred& kindred);
    void ShowControls(const Social::ZelkKindred& kindred);

    ZelkW5Follower<Social::ZelkKindred> _k;
    Ref<ZelkPickList> _list;
    Ref<Label> _head;
    Ref<InputField> _input, _announce;
    Ref<Button> _tabMembers, _tabApplies, _accept, _refuse, _apply, _create, _leave, _discard, _saveAnn;
    std::optional<std::string> _shownAnnounce;    // as the server last told it
    bool _dirty = true;
};

}
