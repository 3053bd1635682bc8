#include "Features/Quests/ZelkQuests.h"

#include "Base/Bytes.h"
#include "Base/Format.h"
#include "Base/Listed.h"
#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Node.h"
#include "Features/Quests/ZelkQuestText.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::Quests {

using namespace Engine;
using namespace Protocol::Game;
using Base::Load;
using Base::Refusal;
using Net::NetPhase;

namespace {

constexpr uint32_t StepNotice = 15998, AcceptedNotice = 15999, CompletedNotice = 16000;

std::vector<ZelkQuests::Quest> Values(const Base::OrderedMap<int32_t, ZelkQuests::Quest>& quests)
{
    std::vector<ZelkQuests::Quest> values;
    values.reserve(quests.Count());
    for (const auto& [id, quest] : quests)
        values.push_back(quest);
    return values;
}

std::unordered_map<int32_t, ZelkQuestDef> ReadDefs()
{
    constexpr size_t Columns = 6;
    std::unordered_map<int32_t, ZelkQuestDef> defs;
    if (const auto file = Assets::Load<Assets::TextFile>("ZelkUI/gorev"))
        for (const Base::TextRow& row : Base::TextTable(file->Text))
            if (const auto id = row.Int(0); id && row.Count() >= Columns)
                defs[*id] = {
                    *id,          std::string(row.Text(1)), std::string(row.Text(2)), std::string(row.Text(3)), row.Int(4, 0),
                    row.Int(5, 0)};
    return defs;
}

bool OnTheWayIn(NetPhase phase) { return phase == NetPhase::EnteringGame || phase == NetPhase::LoadingScene; }

}

Ref<ZelkQuests> ZelkQuests::Ensure(const Ref<Game::ZelkGameClient>& client)
{
    if (Instance || !client)
        return Instance;
    const Ref<ZelkQuests> quests = client->MyNode().Get<ZelkQuests>();
    quests->client = client;
    return quests;
}

void ZelkQuests::Wake()
{
    Instance = this;
    if (!client)
        client = MyNode().Find<Game::ZelkGameClient>();
}

void ZelkQuests::Enable()
{
    if (client)
        client->NetEventSeen.Subscribe<&ZelkQuests::OnNet>(this);
}

void ZelkQuests::Disable()
{
    if (client)
        client->NetEventSeen.Unsubscribe<&ZelkQuests::OnNet>(this);
}

void ZelkQuests::Destroyed()
{
    if (Instance == this)
        Instance = {};
}

void ZelkQuests::Update()
{
    if (!client || OnTheWayIn(client->Phase))
        return;
    if (!InWorld()) {
        _askedThisEntry = false;
    } else if (!_askedThisEntry && !ListReceived) {
        _askedThisEntry = true;
        RequestList();
    }
}

bool ZelkQuests::InWorld() const { return client && client->Phase == NetPhase::InWorld; }

ZelkQuests::Quest ZelkQuests::Find(int32_t id) const
{
    const Quest* quest = _active.Has(id) ? _active.Find(id) : _done.Find(id);
    return quest ? *quest : nullptr;
}

std::vector<ZelkQuests::Quest> ZelkQuests::Active() const { return Values(_active); }
std::vector<ZelkQuests::Quest> ZelkQuests::Finished() const { return Values(_done); }

std::string ZelkQuests::Summary() const
{
    return "süren ["
           + Base::Listed(
               _active, [](const auto& entry) { return entry.second->ToString(); }, "; ")
           + "] biten [" + Base::Listed(_done, [](const auto& entry) { return entry.first; }, ",") + "]";
}

void ZelkQuests::RequestList()
{
    ListRequests++;
    if (client)
        client->SendNet(Net::CmdQueryTaskList{});
}

void ZelkQuests::SetTrace(int32_t id, bool on)
{
    if (!InWorld())
        return;
    client->SendNet(Net::CmdTaskTrace{id, on});
    if (const Quest* quest = _active.Find(id)) {
        (*quest)->Trace = on;
        Changed();
    }
}

Refusal ZelkQuests::Abandon(int32_t id)
{
    const Quest* quest = _active.Find(id);
    if (!quest)
        return "görev yok";
    if (!(*quest)->CanDel)
        return "bu görev bırakılamaz";
    if (!InWorld())
        return "oyunda değil";
    client->SendNet(Net::CmdDelTask{id});
    return {};
}

void ZelkQuests::Changed()
{
    ListChanged.RaiseGuarded("ZelkQuests.ListChanged");
    onChanged.RaiseGuarded("ZelkQuests.onChanged");
}

void ZelkQuests::OnNet(const Net::NetEvent& e)
{
    if (const auto* list = e.As<Net::TaskListEvent>()) {
        OnTaskList(*list);
    } else if (const auto* guide = e.As<Net::MoveGuideEvent>()) {
        Guide = guide->Mode;
        GuideSeconds = guide->Seconds;
        GuideChanged.RaiseGuarded("ZelkQuests.GuideChanged", Guide, GuideSeconds);
    } else if (const auto* raw = e.As<Net::RawGameEvent>()) {
        OnHint(raw->Msg);
    } else if (e.Is<Net::LeftWorldEvent>()) {
        OnLeftWorld();
    }
}

void ZelkQuests::OnLeftWorld()
{
    ListReceived = false;
    LastChangedId = Guide = -1;
    if (_active.Empty() && _done.Empty())
        return;
    _active.Clear();
    _done.Clear();
    Changed();
}

void ZelkQuests::OnHint(const SPackMessage& m)
{
    if (m.Cmd == FmiCmd::FMI_STOC_FIRST_TIP_EX || m.Cmd == FmiCmd::FMI_STOC_FIRST_TIP)
        FirstTipRequested.RaiseGuarded("ZelkQuests.FirstTipRequested",
                                       FirstTipOf(m.Cmd == FmiCmd::FMI_STOC_FIRST_TIP_EX, int16_t(m.Para1)));
    else if (m.Cmd == FmiCmd::FMI_STOC_OPENPANLE_MOVIESCREEN && m.Data.size() == 12)
        MovieScreenRequested.RaiseGuarded("ZelkQuests.MovieScreenRequested", Load<uint32_t>(m.Data), Load<uint32_t>(m.Data, 4),
                                          Load<uint32_t>(m.Data, 8));
    else if (m.Cmd == FmiCmd::FMI_STOC_PUT_ITEM_ICON_TO_SHORTCUT && m.Data.size() >= 4)
        ShortcutItemTip.RaiseGuarded("ZelkQuests.ShortcutItemTip", Load<uint32_t>(m.Data));
}

void ZelkQuests::OnTaskList(const Net::TaskListEvent& list)
{
    Updates++;
    if (TaskEvent(list.Type) == TaskEvent::Update && list.Para3 == 0)
        ListReceived = true;

    // The list is sent only once: it is taken in whole before anybody, who might fail, hears of it.
    std::vector<std::pair<uint32_t, Quest>> taken;
    for (const TaskListEntry& entry : list.Tasks) {
        const uint32_t notice =
            NoticeTextId(list.Type, list.Para3, entry.IsDel, Find(entry.Id) != nullptr, entry.Complete, entry.RollMsg);
        taken.emplace_back(notice, Take(entry));
    }
    for (size_t i = 0; i < taken.size(); i++) {
        const auto& [notice, quest] = taken[i];
        Base::Guard::Run("ZelkQuests.ShowNotice",
                         [textId = notice, nameId = list.Tasks[i].NameId] { ShowNotice(textId, nameId); });
        if (quest)
            Announce(list, quest);
        else
            Removed.RaiseGuarded("ZelkQuests.Removed", list.Tasks[i].Id);
    }
    Changed();
}

/// Null for an entry that is deleted.
ZelkQuests::Quest ZelkQuests::Take(const TaskListEntry& entry)
{
    if (entry.IsDel) {
        _active.Remove(entry.Id);
        _done.Remove(entry.Id);
        return nullptr;
    }
    Quest quest = Find(entry.Id);
    if (!quest)
        quest = std::make_shared<ZelkQuest>();
    quest->Apply(entry);
    (quest->Complete ? _active : _done).Remove(entry.Id);
    (quest->Complete ? _done : _active).Set(entry.Id, quest);
    return quest;
}

void ZelkQuests::Announce(const Net::TaskListEvent& list, const Quest& quest)
{
    const auto type = TaskEvent(list.Type);
    if (type == TaskEvent::Accept || type == TaskEvent::RefreshCue) {
        quest->IsNew = true;
        LastChangedId = quest->Id;
    }
    if (type == TaskEvent::Accept)
        Accepted.RaiseGuarded("ZelkQuests.Accepted", quest);
    else if (type == TaskEvent::RefreshCue)
        StepChanged.RaiseGuarded("ZelkQuests.StepChanged", quest, list.Para3);
    else if (type == TaskEvent::CountChange)
        CountChanged.RaiseGuarded("ZelkQuests.CountChanged", quest);
    else if (type == TaskEvent::Complete)
        Completed.RaiseGuarded("ZelkQuests.Completed", quest);
}

const ZelkQuestDef* ZelkQuests::Def(int32_t id)
{
    static const auto defs = ReadDefs();
    const auto def = defs.find(id);
    return def == defs.end() ? nullptr : &def->second;
}

ZelkFirstTip ZelkQuests::FirstTipOf(bool ex, int32_t type)
{
    constexpr uint32_t HealthText = 67062;
    constexpr uint32_t Texts[] = {0, 67233, 0, 0, 0, 67231, 66971, 67234, 75636};
    constexpr int32_t Forge = 8;
    if (ex)
        return {true, type, HealthText, "HpBar"};
    if (type < 0 || type > Forge)
        return {false, type, 0, "Hide"};
    return {false, type, Texts[type], type == Forge ? "BN_FUNC_11" : "FirstTipWindow"};
}

uint32_t ZelkQuests::NoticeTextId(uint16_t type, uint16_t para3, bool deleted, bool existed, bool complete, bool announce)
{
    const auto event = TaskEvent(type);
    if (deleted)
        return event == TaskEvent::Update && para3 == 1 ? CompletedNotice : 0;
    if (!existed)
        return announce && event == TaskEvent::Accept ? AcceptedNotice : 0;
    if (event == TaskEvent::Complete && para3 == 0xFFFF && complete)
        return CompletedNotice;
    return event == TaskEvent::RefreshCue && (para3 == 0 || para3 == 2) ? StepNotice : 0;
}

std::string ZelkQuests::NoticeText(uint32_t textId, int32_t nameId)
{
    const std::string name = textId == 0 || nameId < 0 ? "" : ZelkQuestText::Tx(uint32_t(nameId), "");
    return name.empty() ? name : Base::Replace(UI::ZelkNoticeOut::T(textId), "&001", name);
}

void ZelkQuests::ShowNotice(uint32_t textId, int32_t nameId)
{
    if (textId != 0)
        UI::ZelkNoticeOut::Show(UI::ZelkNoticeOut::Kind::Chat, "gorev", NoticeText(textId, nameId),
                                Base::Format("{0}:I.GOREV.BILDIRIM", textId));
}

}
