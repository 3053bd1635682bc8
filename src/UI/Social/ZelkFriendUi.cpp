/*
 * Runs the legacy friends window on top of the friends module. List and online events mark it
 * dirty, and Redraw then reads the module again to rebuild the rows, the counter and the buttons.
 * Additions, deletions and invitations go straight to the modules, with the outcome told as a
 * notice. Requests take a path of their own: OnRequest gives them to a skin if there is one,
 * otherwise they are asked one at a time from the front of the module's queue.
 */
#include "UI/Social/ZelkFriendUi.h"

#include "Base/Turkish.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystems.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Protocol::Game::FriendInfo;
using Social::ZelkFriends;
using Systems::ZelkSystems;
namespace ListType = Protocol::Game::FriendListType;

namespace {

const PlayerAction friendsAction({.Place = 150,
                                  .Menu = ActionMenu::Main,
                                  .Name = "BN_FUNC_9",
                                  .Key = "MAKE_FRIEND_MENU1",
                                  .Usual = Engine::Key::F,
                                  .Listed = KeyHeading::Windows,
                                  .Text = "W5.TIP.FRIENDS",
                                  .GameText = 5238,
                                  .Do =
                                      [](ZelkGameUi& ui) {
                                          if (!ZelkWindowKinds::DeadRefused(ui.client) && ui.Friends)
                                              ui.Friends->Toggle();
                                      },
                                  .ByKey = PlayerAction::Toggles(&ZelkGameUi::Friends)});

Markup RowText(const FriendInfo& entry)
{
    const Markup name = entry.Online ? Markup::Plain(entry.Name) : Markup("<color=#999>{0}</color>").With(entry.Name);
    // Level 0 leaves the level empty, as an unknown class does with its name. Someone online at
    // level 12 gets a green dot, an uncoloured name and the level; someone offline gets a grey dot
    // and a grey name.
    return Markup("<color={0}>●</color> {1}  <size=85%><color=#FFD84A>{2}</color> <color=#aaa>{3}</color></size>")
        .With(entry.Online ? "#5FE05F" : "#777", name, entry.Level == 0 ? "" : ZelkUiText::T("Sv {0}", entry.Level),
              RosterPanel::ClassName(entry.Profession));
}

}

// The pointers lead into `list`, so use the result before that list changes or goes away.
std::vector<const FriendInfo*> InShownOrder(const std::vector<FriendInfo>& list)
{
    std::vector<const FriendInfo*> shown;
    for (const FriendInfo& entry : list)
        shown.push_back(&entry);
    std::ranges::stable_sort(shown, [](const FriendInfo* a, const FriendInfo* b) {
        // Names are compared only between two entries of the same online state. Offline Ali,
        // online Veli and online Ayla come out as Ayla, Veli, Ali.
        return a->Online != b->Online ? a->Online : Base::Turkish::Compare(a->Name, b->Name) < 0;
    });
    return shown;
}

ZelkFriends* ZelkFriendUi::Friends() { return Systems::Running<ZelkFriends>(); }

ZelkFriendUi::ZelkFriendUi()
    : _friends(&Friends, [this](ZelkFriends& friends) {
          return AllOf(friends.ListChanged.Subscribe([this](uint8_t) { MarkDirty(); }),
                       friends.OnlineChanged.Subscribe([this](uint32_t, const std::string&, bool) { MarkDirty(); }),
                       friends.RequestReceived.Subscribe([this](const FriendInfo& request) { OnRequest(request); }));
      })
{}

void ZelkFriendUi::Update()
{
    const ZelkFriends* const friends = _friends.Now();
    // The request being asked about must still be in the module's list, matched by GlobalId. If it
    // or the module is gone, the prompt goes on to the next request or hides.
    if (_pending && (!friends || std::ranges::count(friends->Requests, _pending->GlobalId, &FriendInfo::GlobalId) == 0))
        ShowNextRequest();    // it has gone with the character
    ZelkLegacyWindow::Update();
}

void ZelkFriendUi::TakeOffSkin()
{
    ZelkLegacyWindow::TakeOffSkin();
    // With the callback empty, OnRequest uses the window's own prompt again.
    SkinRequest = {};
}

void ZelkFriendUi::Redraw()
{
    const ZelkFriends* const friends = Friends();
    if (!friends)
        return;
    const auto& list = friends->Lists.at(Tab);
    std::vector<ZelkPickList::Line> rows;
    RowsText.clear();
    for (const FriendInfo* const entry : InShownOrder(list)) {
        rows.push_back({entry->GlobalId, RowText(*entry)});
        RowsText += entry->Name + (entry->Online ? "+\n" : "-\n");
    }
    RowCount = int32_t(rows.size());
    _list->Show(std::move(rows), Selected);
    // With 3 of 8 entries online the first two values are 3 and 8, and the third is the limit of
    // this tab. The waiting text is added only until a first list has been received.
    _count->SetText(ZelkUiText::T("{0} çevrimiçi / {1} (en çok {2}){3}", std::ranges::count_if(list, &FriendInfo::Online),
                                  RowCount, ListType::Limit(Tab),
                                  friends->ListsReceived == 0 ? " — " + ZelkUiText::T("liste bekleniyor") : ""));
    for (const auto& [type, button] : _tabs)
        RosterPanel::MarkTab(button, type == Tab);
    // The selection is looked up anew in the shown list, so an entry that has left it turns both
    // buttons off.
    const FriendInfo* const selected = friends->Find(Selected, Tab);
    _invite->SetInteractable(selected && selected->Online && Tab == ListType::Friend);
    _delete->SetInteractable(selected);
}

void ZelkFriendUi::ShowTab(uint8_t type)
{
    Tab = type;
    // The old selection belonged to another list. Clearing it also marks the window dirty, which
    // brings up the new tab.
    SelectGid(0);
}

void ZelkFriendUi::SelectGid(uint32_t gid)
{
    Selected = gid;
    MarkDirty();
}

void ZelkFriendUi::AddName(std::string_view name)
{
    // The typed name is cleared only when Tell returns false; otherwise it stays in the field to
    // be corrected.
    if (Friends() && !ZelkNotice::Tell("arkadas", Friends()->AddByName(name, Tab)))
        _name->SetText("");
}

void ZelkFriendUi::InviteSelected()
{
    // The team invites by name, so the selected id is first turned back into its entry.
    const FriendInfo* const selected = Friends() ? Friends()->Find(Selected, Tab) : nullptr;
    if (selected && ZelkSystems::Instance->Team())
        ZelkNotice::Tell("takim", ZelkSystems::Instance->Team()->InvitePlayer(selected->Name));
}

void ZelkFriendUi::DeleteSelected()
{
    if (Selected != 0 && Friends() && !ZelkNotice::Tell("arkadas", Friends()->Delete(Selected, Tab)))
        SelectGid(0);
}

void ZelkFriendUi::OnRequest(const FriendInfo& request)
{
    // Without a skin, a request that comes while another is being asked about is left to wait in
    // the module's queue.
    if (SkinRequest)
        SkinRequest(request);
    else if (!_pending)
        ShowNextRequest();
}

void ZelkFriendUi::ShowNextRequest()
{
    _pending.reset();
    // Copied out of the queue, so the entry stays valid for the answer even if the queue changes.
    if (Friends() && !Friends()->Requests.empty())
        _pending = Friends()->Requests.front();
    if (_pending)
        _ask.Show(ZelkFriends::RequestText(_pending->Name));
    else
        _ask.Hide();
}

void ZelkFriendUi::AnswerPending(bool accept)
{
    if (_pending && Friends())
        ZelkNotice::Tell("arkadas", Friends()->Answer(*_pending, accept, /*mutual*/ true, ListType::Friend));
    // This reads the front of the queue again, so a request still in it after the answer is asked
    // once more.
    ShowNextRequest();
}

}
