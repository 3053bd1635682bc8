/*
 * Carries dungeon entry between the player and the server: it sends entry and consent requests and
 * turns the replies into counts, notices and events. OnEvent sorts the messages; OnInfo keeps
 * Counts, Cooldowns and the question in PendingAsk, which Answer or Tick later clears. State is
 * updated before the event that announces it, so listeners read fresh values. Leaving the world
 * drops the counts, cooldowns and pending question.
 */
#include "Features/Activity/ZelkDungeon.h"

#include "Base/Listed.h"
#include "Base/Text.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Social/Stranger.h"
#include "Game/Modules/Requests.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Net/NetEvent.h"
#include "Protocol/Game/Core/ArchiveReader.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::Dungeon {

using namespace Protocol::Game;
using Base::Format;
using Base::Refusal;
using UI::ZelkNotice::Key;
using UI::ZelkNotice::Kind;

namespace {

constexpr const char* DungeonSource = "zindan";
constexpr uint32_t EnteredText = 11535, CountFullText = 11534, CooldownText = 11537, GroupFullText = 25596;

// Reads the scene from the first four bytes; a shorter payload gives nothing, and the handlers
// decide what that means.
std::optional<int32_t> SceneIn(std::string_view payload)
{
    return payload.size() >= 4 ? std::optional(ArchiveReader(payload).I32()) : std::nullopt;
}

}

float ZelkDungeonAsk::SecondsLeft() const { return std::max(0.0f, float(Deadline - Systems::ZelkLink::Now())); }

std::string ZelkDungeonAsk::ToString() const
{
    return Format("takım {0} kayıt {1} zindan {2} başvuran '{3}'", Info.TeamId, Info.AskId, Info.SceneId, Info.Name);
}

ZelkDungeon* ZelkDungeon::Current() { return Systems::Running<ZelkDungeon>(); }

// ---- requests

Refusal ZelkDungeon::Refused(std::string_view line)
{
    Ev(line);
    return Refusal::Told();
}

void ZelkDungeon::PanelState(bool open)
{
    if (Link.InWorld)
        Link.Raw(FmiCmd::FMI_CTOS_ER_PANELSTATE, EntryPanel, open, None, {},
                 Format("zindan paneli {0} (4215 {{157}})", open ? "açık" : "kapalı"));
}

Refusal ZelkDungeon::PanelEnter(int32_t tableIndex, int32_t scene)
{
    if (!Link.InWorld)
        return Refused("zindan girişi: oyunda değil");
    // A row the table does not know is still sent, so entry works without the table; the two
    // checks below apply only to known rows.
    const FubenSceneRow* const row = RowOf(tableIndex);
    if (row && row->SceneId != scene)
        return Refused(Format("zindan girişi: satır {0} sahnesi {1} ≠ {2}", tableIndex, row->SceneId, scene));
    if (row && row->TeamMode == ScriptOnly)
        return Refused("zindan girişi: yalnız betikle açılır");
    if (const auto bag = Items::ZelkInventory::Instance; bag && bag->Shop && !bag->Shop->IsSmith())
        bag->CloseShop();
    Link.Raw(FmiCmd::FMI_CTOS_ER_FUBEN_ENTEY_INFO, 0, FeatureWire::High(tableIndex), FeatureWire::Low(tableIndex),
             DungeonMessages::EntryData(scene), Format("zindan paneli satır {0} sahne {1}", tableIndex, scene));
    return {};
}

Refusal ZelkDungeon::Answer(bool accept, AskPtr ask)
{
    // A null ask means the current one. The pointer is held by value, so the question stays alive
    // when PendingAsk is cleared below. Answered keeps a question from being answered twice.
    if (!ask)
        ask = PendingAsk;
    if (!ask || !Link.InWorld || ask->Answered)
        return Refused("zindan onayı: oyunda değil / soru yok / cevaplandı (sessiz, ZN.64)");
    Link.Raw(FmiCmd::FMI_CTOS_ER_REPLYTO_FUBEN, None, None, None, DungeonMessages::Answer::Data(accept, ask->Info),
             Format("4757 {0} kayıt {1}", accept ? "kabul" : "ret", ask->Info.AskId));
    ask->Answered = true;
    ask->Accepted = accept;
    // An answer to an older question must not clear a newer one that is waiting.
    if (ask == PendingAsk)
        PendingAsk = nullptr;
    return {};
}

void ZelkDungeon::Tick(double now)
{
    // Nothing is sent to the server when time runs out; the question is only forgotten. The
    // exchange clears the field while its result keeps the question alive for the text.
    if (PendingAsk && now > PendingAsk->Deadline)
        Ev("onay sorusu süresi doldu: " + std::exchange(PendingAsk, nullptr)->ToString());
}

// ---- what the server says

void ZelkDungeon::OnEvent(const Net::NetEvent& e)
{
    // m is reassigned down the chain, and the conditions secure what the handlers rely on: a code
    // with a text for OnWarning, and twelve bytes for OnDangerPanel, which reads three numbers
    // without checking.
    if (const auto* m = Is(e, FmiCmd::FMI_STOC_PLAYER_FBINFO_RETRUN))
        OnInfo(*m);
    else if ((m = Is(e, FmiCmd::FMI_STOC_FUBEN_ENTEY_INFO)))
        OnEntryResult(*m);
    else if ((m = Is(e, FmiCmd::FMI_STOC_ERRO)) && WarningTextId(m->Para1))
        OnWarning(*m);
    else if ((m = Is(e, FmiCmd::FMI_STOC_ENTER_DANGER_ROOM)) && m->Para1 == 0 && m->Para2 == 0 && m->Data.size() >= 12)
        OnDangerPanel(m->Data);
    else if ((m = Is(e, FmiCmd::FMI_STOC_CHANGSCENE_FAILED)))
        OnSceneFailed(*m);
    else if ((m = Is(e, FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL)) && m->Para1 == EntryPanel) {
        Ev("13523 {157} zindan penceresi");
        WindowRequested.Raise();
    }
}

void ZelkDungeon::OnLeftWorld()
{
    PendingAsk = nullptr;
    Cooldowns.clear();
    InitListArrived = false;
    // Emptied before the event, which is raised only if there were counts to lose.
    if (!std::exchange(Counts, {}).empty())
        CountsChanged.Raise();
}

void ZelkDungeon::OnInfo(const SPackMessage& m)
{
    // Read up front although only some kinds need it; an entry count or a full notice without a
    // scene matches no branch and is ignored.
    const auto scene = SceneIn(m.Data);
    if (m.Para1 == DungeonMessages::InfoInitList) {
        OnInitList(m.Data);
    } else if (m.Para1 == DungeonMessages::InfoAsk) {
        OnAsk(m.Data);
    } else if (m.Para1 == InfoEnterCount && scene) {
        // Para3 is the day's total, so it replaces the count and is not added to it.
        Counts[*scene] = m.Para3;
        Ev(Format("13815 {{2}} sahne {0} bugün {1}", *scene, m.Para3));
        std::string text = UI::ZelkNoticeOut::T(EnteredText);
        // The number goes in before the name, so a "%d" inside a scene name would not be replaced.
        if (const size_t count = text.find("%d"); count != text.npos)
            text.replace(count, 2, std::to_string(m.Para3));
        Tell(Kind::Floating, DungeonSource, Base::Replace(text, "%s", SceneNameOf(*scene)), Key(EnteredText, "ZN.45"));
        CountsChanged.Raise();
    } else if (m.Para1 == DungeonMessages::InfoCountReset) {
        Counts.clear();
        Resets++;
        Ev("13815 {3} günlük sayılar sıfırlandı");
        CountsChanged.Raise();
    } else if (m.Para1 == InfoCountFull && scene) {
        Systems::Remember(FullScenes, *scene);
        Ev(Format("13815 {{6}} sahne {0} günlük hak doldu", *scene));
        Tell(Kind::Warning, DungeonSource, CountFullText, "ZN.46");
        CountFull.Raise(*scene);
    } else if (m.Para1 == InfoCooldown) {
        Ev("13815 {7} soğuma");
        Tell(Kind::Warning, DungeonSource, CooldownText, "ZN.47");
    } else if (m.Para1 == InfoGroupFull) {
        Ev("13815 {8} grup toplamı doldu");
        Tell(Kind::Warning, DungeonSource, GroupFullText, "ZN.47");
    }
}

void ZelkDungeon::OnInitList(std::string_view payload)
{
    std::vector<DungeonMessages::FbInfoEntry> entries;
    try {
        // Parsed in full before anything is cleared, so a broken message leaves the old counts and
        // cooldowns.
        entries = ParseInitList(payload);
    } catch (const Base::Error& error) {
        return Ev(Format("13815 {{0}} çözülemedi: {0}", error.what()), true);
    }
    Counts.clear();
    Cooldowns.clear();
    for (const auto& entry : entries) {
        Counts[int32_t(entry.Scene)] = entry.Count;
        // A scene without a cooldown gets no entry, so being in Cooldowns means there were seconds
        // left when the list came.
        if (entry.CoolSeconds)
            Cooldowns[int32_t(entry.Scene)] = entry.CoolSeconds;
    }
    InitListArrived = true;
    InitLists++;
    const auto describe = [](const auto& entry) { return Format("{0}:{1}", entry.Scene, entry.Count); };
    Ev("13815 {0} giriş listesi [" + Base::Listed(entries, describe) + "]");
    CountsChanged.Raise();
}

void ZelkDungeon::OnAsk(std::string_view payload)
{
    const auto ask = std::make_shared<ZelkDungeonAsk>();
    try {
        ask->Info = DungeonMessages::AskInfo::FromBytes(payload);
    } catch (const Base::Error& error) {
        return Ev(Format("13815 {{5}} çözülemedi: {0}", error.what()), true);
    }
    ask->ReceivedAt = Link.Now();
    ask->Deadline = ask->ReceivedAt + AskWaitSeconds;
    // A newer question takes the place of an unanswered one, to which nothing is sent.
    Systems::Remember(Asks, PendingAsk = ask);
    Ev("13815 {5} onay sorusu: " + ask->ToString());
    // A blocked player is refused at once and AskReceived is not raised. PendingAsk has to be set
    // before this, because Answer clears it; set afterwards, the refused question would stay
    // pending.
    if (Social::Stranger::Named(Link, ask->Info.Name).IsBlocked())
        return Answer(false, ask).Drop();
    AskReceived.Raise(ask);
}

void ZelkDungeon::OnEntryResult(const SPackMessage& m)
{
    const int32_t scene = SceneIn(m.Data).value_or(0);
    Systems::Remember(EntryResults, Result{m.Para1, m.Para2, uint32_t(scene)});
    if (m.Para1 == DungeonMessages::EntryOk) {
        Ev("13856 {0} girildi");
        // An empty value reports success; a refusal carries its code.
        return EntryResult.Raise(std::nullopt);
    }
    const std::string text = PanelErrorText(m.Para2, scene);
    Ev(Format("13856 {{2, {0}}} {1}{2}", m.Para2, text.empty() ? "(metin yok)" : text,
              scene ? Format(" (sahne {0})", scene) : ""),
       true);
    Tell(Kind::Warning, DungeonSource, text, Key(PanelErrorTextId(m.Para2), "I.ZINDAN.GIRIS.RET"));
    EntryResult.Raise(m.Para2);
}

void ZelkDungeon::OnWarning(const SPackMessage& m)
{
    const std::string text = WarningText(m.Para1, m.Data), key = Key(WarningTextId(m.Para1), "I.ZINDAN.UYARI");
    // OnEvent lets through only codes with a text, so above ErrCloneClose this can only be 201. It
    // is told twice, as chat and as a modal notice.
    if (m.Para1 > ErrCloneClose) {    // an item is missing
        Tell(Kind::Chat, DungeonSource, text, key);
        Tell(Kind::Modal, DungeonSource, text, key);
    } else {
        Tell(Kind::Warning, DungeonSource, text, key);
    }
    Warning.Raise(m.Para1, text);
    if (const auto scene = SceneIn(m.Data); scene && m.Para1 == ErrCloneClose) {
        Systems::Remember(ClosedScenes, *scene);
        Ev(Format("13798 {{107}} örnek kapandı (sahne {0})", *scene));
        InstanceClosed.Raise(*scene);
    }
}

void ZelkDungeon::OnDangerPanel(std::string_view payload)
{
    ArchiveReader r(payload);
    // Braces evaluate their parts from left to right, so the three reads follow the order of the
    // message; as function arguments their order would not be fixed.
    const Panel panel{r.U32(), r.U32(), r.U32()};
    Systems::Remember(Panels, panel);
    Ev(Format("13836 bitiş paneli resim {0} metin {1} efekt {2}", panel.Picture, panel.Text, panel.Effect));
    DangerPanel.Raise(panel.Picture, panel.Text, panel.Effect);
}

void ZelkDungeon::OnSceneFailed(const SPackMessage& m)
{
    // The scene is in Para1 and the error in Para3. An unknown scene is logged but not told to the
    // player. The key below must choose between the same two texts as ChangeSceneFailedText.
    const auto text = ChangeSceneFailedText(m.Para3, m.Para1, &UI::ZelkNoticeOut::T);
    Ev(Format("12127 sahne değişimi başarısız: sahne {0}, hata {1}{2}", m.Para1, m.Para3, text ? "" : " (sahne tabloda yok)"));
    if (text)
        Tell(Kind::Warning, DungeonSource, *text,
             Key(m.Para3 == GameServerFull ? SceneFullText : SceneClosedText, "SAHNE.BASARISIZ"));
}

}
