/*
 * Declares the legacy guild window, which can show the guild itself or serve as the ear of a skin
 * that does. Toggle and arriving invitations go to the skin's callbacks when these are set, and
 * TakeOffSkin empties them again. Actions reach the module through Do, and its events mark the
 * window for the next Refresh.
 */
#pragma once

#include "Base/Refusal.h"
#include "Protocol/Game/Social/CorpsRequests.h"
#include "UI/Kit/AskPanel.h"
#include "UI/Kit/ZelkPickList.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Social {
class ZelkGuild;
}

namespace Zelk::UI {

/// The legacy guild window. Under a skin it stays hidden, but still hears the key and the invitations.
class ZelkGuildUi : public ZelkAskingWindow {
public:
    using CorpsInvite = Protocol::Game::CorpsInvite;
    using GuildOp = std::function<Base::Refusal(Social::ZelkGuild& guild)>;

    ZelkGuildUi();
    static Ref<ZelkGuildUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);
    static Social::ZelkGuild* Module();    // null while there is none
    static std::string RankName(uint32_t rank);
    static std::string Prof(int32_t profession);

    std::function<void()> SkinToggle;
    std::function<void(const CorpsInvite&)> SkinInvite;
    // When it is empty, the key counts as free to use.
    std::function<bool()> SkinTyping;
    void TakeOffSkin() override;

    bool AppliesTab = false;
    // The role id of a member or, with AppliesTab on, of an applicant; 0 means none.
    uint32_t Selected = 0;
    // One line for each member or applicant, the name before a "|", rebuilt together with the
    // rows.
    std::string RowsText;
    // A copy of the invitation waiting for an answer, whether the skin or the prompt shows it.
    std::optional<CorpsInvite> PendingInvite;
    std::string HeaderText() const;

    void Toggle() override;
    void InviteName(std::string_view name);
    void CreateGuild(const std::string& name);
    void ShowApplies(bool on);
    void SelectId(uint32_t id);
    void AnswerPending(bool accept);
    void Press(std::string_view name);    // "onayla", "reddet", "ayrıl"; any other dissolves the guild
    void AskToPress(const char* name, const char* question);
    void Do(const GuildOp& op);
    void Dirty() { MarkDirty(); }

    void Update() override;

protected:
    void Refresh() override;

private:
    // ZelkGuildUi.Layout.cpp
    void BuildWindow();
    void BuildAsk();

    std::vector<Base::Subscription> Follow(Social::ZelkGuild& guild);
    void OnInvite(const CorpsInvite& invite);
    void ShowInvite(const CorpsInvite& invite);
    Markup Header(const Social::ZelkGuild& guild) const;
    // Not const, since it rewrites RowsText and may clear Selected.
    std::vector<ZelkPickList::Line> Rows(const Social::ZelkGuild& guild);

    ZelkW5Follower<Social::ZelkGuild> _guild;
    Ref<ZelkPickList> _list;
    Ref<Label> _header;
    Ref<InputField> _name;
    Ref<Button> _membersTab, _appliesTab, _approve, _refuse, _invite, _leave, _disband, _create;
};

}
