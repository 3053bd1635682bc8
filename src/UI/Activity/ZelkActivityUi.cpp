/*
 * Builds and runs the legacy activity window: one row for a group of activities, the details of
 * the selected one and a button to join it. Followers tie the window to the calendar and exam
 * modules, whose events mark it dirty or leave a result text. Redraw then makes rows, details and
 * button anew from the calendar. Clicks go to the modules, and a refusal is kept in LastJoin or
 * LastToken.
 */
#include "UI/Activity/ZelkActivityUi.h"

#include "Engine/Core/Node.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Activity/ZelkKeJuUi.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Activity::ActivityStatus;
using Activity::ZelkActivity;
using Activity::ZelkActivityEntry;
using Base::Format;

namespace {

const PlayerAction activitiesAction({.Place = 220,
                                     .Name = "BN_ACTIVITY",
                                     .Key = "Activity1",
                                     .Usual = Engine::Key::Slash,
                                     .Listed = KeyHeading::Windows,
                                     .GameText = 36779,
                                     .Do = PlayerAction::Toggles(&ZelkGameUi::Activity)});

constexpr float RedrawSeconds = 30;    // states follow the clock

// Indexed by the numeric value of ActivityStatus, so the order must follow that enum, and a status
// added there needs a row here. The text is also the key for translation, and goes untranslated
// into RowsText.
constexpr struct {
    const char *Text, *Colour;
} States[] = {
    {"Kapalı", "#666666"}, {"Bugün yok", "#777777"}, {"Başlamadı", "#FFD84A"}, {"Sürüyor", "#5FE05F"}, {"Bitti", "#888888"}};

Markup StateOf(const ZelkActivityEntry& entry)
{
    const auto& state = States[size_t(entry.Status)];
    return Markup("<color={0}>{1}</color>").With(state.Colour, ZelkUiText::T(state.Text));
}

// A level below 1 shows as a dash: 0 gives "—" and 35 gives "35+".
std::string LevelText(const ZelkActivityEntry& entry) { return entry.MinLevel() < 1 ? "—" : Format("{0}+", entry.MinLevel()); }

// Keeps one entry for a group, at the place where the group first appears. A running entry
// replaces a kept one that is not running, but not one that is: ended, running, running keeps the
// second.
std::vector<ZelkActivityEntry> OneOfEachGroup(const std::vector<ZelkActivityEntry>& all)    // those that run first
{
    std::vector<ZelkActivityEntry> kept;
    for (const ZelkActivityEntry& entry : all) {
        const auto same = std::ranges::find(kept, entry.Group, &ZelkActivityEntry::Group);
        if (same == kept.end())
            kept.push_back(entry);
        else if (same->Status != ActivityStatus::Running && entry.Status == ActivityStatus::Running)
            *same = entry;
    }
    // Running entries come first, then those not started, then the rest. The sort is stable, so
    // the calendar's order survives within a rank: ended A, running B, not started C, running D
    // becomes B, D, C, A.
    std::ranges::stable_sort(kept, {}, [](const ZelkActivityEntry& entry) {
        return entry.Status == ActivityStatus::Running ? 0 : entry.Status == ActivityStatus::NotStarted ? 1 : 2;
    });
    return kept;
}

Markup RowText(const ZelkActivityEntry& entry)
{
    const Markup dot = entry.Importance() >= 1 ? Markup("<color=#FFD84A>•</color> ") : Markup();
    // The column positions 44, 64 and 78 are repeated in the heading line of BuildWindow; change
    // them together or the columns no longer stand under their headings.
    return Markup("{0}{1}<pos=44%>{2}<pos=64%>{3}<pos=78%>{4}")
        .With(dot, entry.Name(), ZelkUiText::T(entry.TimeText()), LevelText(entry), StateOf(entry));
}

Markup Detail(const ZelkActivityEntry& entry)
{
    // Two negative values are special: -1 means no limit and -2 the dungeon's daily allowance.
    // Other values are printed as they are.
    const int32_t most = entry.MaxDegree();
    const std::string joins = most == -1   ? ZelkUiText::T("sınırsız")
                              : most == -2 ? ZelkUiText::T("zindan günlük hakkı kadar")
                                           : std::to_string(most);
    // Goto is asked first, so an activity that has both a teleport and an NPC position is
    // described as a teleport.
    const std::string way = entry.Goto     ? " · " + ZelkUiText::T("Katıl: ışınlanma (2500 bakır)")
                            : entry.NpcPos ? " · " + ZelkUiText::T("Katıl: NPC'ye yürü")
                                           : "";
    return ZelkUiKit::Own(Markup("<b>{0}</b>  {1}  <size=90%><color=#aaa>{2}</color></size>\n<size=90%>{3}</size>\n"
                                 "<size=85%><color=#aaa>Seviye {4} · En çok katılım: {5}{6}</color></size>"))
        .With(entry.Name(), StateOf(entry), ZelkUiText::T(entry.TimeText()), Game::ZelkTexts::Format(entry.Desc()),
              LevelText(entry), joins, way);
}

}

// The followers get a way to look a module up instead of a pointer, because there may be none yet;
// what the second function returns are the subscriptions to it.
ZelkActivityUi::ZelkActivityUi()
    : _activity(&ZelkActivity::Current, [this](ZelkActivity& calendar) { return Follow(calendar); }),
      _exam(&ZelkKeJuUi::Mod, [this](KeJu::ZelkKeJu& exam) {
          return exam.TokenResult.Subscribe([this](int32_t code) { LastToken = KeJu::ZelkKeJu::TokenText(code); });
      })
{}

std::string ZelkActivityUi::DetailText() const { return _detail->Text(); }

// Stores the window in ui.Activity, the member that the key action above toggles.
const UiPart legacyActivityPart =
    OnCanvas<ZelkActivityUi>(340, [](ZelkGameUi& ui) { ui.Activity = ZelkActivityUi::Build(ui.canvas, ui.client); });

// ---- where things stand

Ref<ZelkActivityUi> ZelkActivityUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const auto window = Hold<ZelkActivityUi>("Etkinlik", canvas, client);
    window->BuildWindow();
    window->RefreshEvery(RedrawSeconds);
    // Comes after BuildWindow, so that the labels already exist below the node that is passed.
    ZelkPanelWindowKit::UseGameFont(&window->MyNode());
    return window;
}

void ZelkActivityUi::BuildWindow()
{
    using ZelkUiKit::PlacedButton;
    UsePanel("EtkinlikPenceresi", {0.5f, 0.5f}, {0, 20}, {600, 520});
    Title = ZelkUiKit::Text(ZelkW5Ui::TopStrip("Baslik", Win, 0, 0, 10, 24), "ETKİNLİKLER", 18, ZelkUiKit::OptionColor,
                            Align::Center);
    PlacedButton(Win, "Kapat", {{1, 1}, {-8, -8}, {66, 22}}, [this] { Toggle(); });
    PlacedButton(Win, "Yenile", {{0, 1}, {12, -10}, {66, 22}}, [this] { AskForList(); });
    ZelkUiKit::Text(ZelkW5Ui::TopStrip("Sutunlar", Win, 23, 23, 40, 20),
                    ZelkUiKit::Own(Markup("Etkinlik<pos=44%>Saat<pos=64%>Seviye<pos=78%>Durum")), 12, ZelkPickList::HeadingColor,
                    Align::MidlineLeft);
    _list = ZelkPickList::Create(Win, 62, 138, [this](int64_t id) { Select(int32_t(id)); });
    _detail = ZelkUiKit::Text(ZelkUiKit::Rect("Ayrinti", Win, {0, 0}, {1, 0}, {0.5f, 0}, {-60, 12}, {-150, 112}), "", 12, Color(),
                              Align::TopLeft);
    _join = PlacedButton(Win, "Katıl", {{1, 0}, {-14, 12}, {100, 28}}, [this] { JoinSelected(); });
    PlacedButton(Win, "Soru jetonu al", {{1, 0}, {-14, 46}, {120, 24}}, [this] { FetchToken(); });
}

// ---- what it does

std::vector<Base::Subscription> ZelkActivityUi::Follow(ZelkActivity& calendar)
{
    return AllOf(calendar.ListChanged.Subscribe([this] { MarkDirty(); }),
                 calendar.JoinStarted.Subscribe([this](int32_t, const std::string& how) { OnJoinStarted(how); }),
                 calendar.Announced.Subscribe([this](uint32_t textId, int32_t id) {
                     Note(Format("13402 duyuru {0}: {1}", id, Game::ZelkTexts::Get(textId)));
                     MarkDirty();
                 }));
}

void ZelkActivityUi::Update()
{
    // The results are dropped on purpose: the calls let the followers find their modules and
    // subscribe, before the base class has its turn to redraw.
    _activity.Now();
    _exam.Now();
    ZelkLegacyWindow::Update();
}

void ZelkActivityUi::Toggle()
{
    const bool open = !Open();
    ShowWin(open);
    // A query goes out on opening but not on closing, and not while SkinShow is set.
    if (open && !SkinShow)
        AskForList();
}

void ZelkActivityUi::AskForList()
{
    if (_activity.Now())
        ZelkNotice::Log("etkinlik", _activity.Now()->Query());
    MarkDirty();
}

void ZelkActivityUi::Select(int32_t id)
{
    // With a skin's handler in place the choice belongs to the skin: SelectedId stays as it was
    // and nothing is redrawn.
    if (SkinSelect)
        return SkinSelect(id);
    SelectedId = id;
    MarkDirty();
}

void ZelkActivityUi::Redraw()
{
    const ZelkActivity* const calendar = _activity.Now();
    if (!calendar)
        return;
    // Looked up by id first, because the selected entry may have lost its row to another of its
    // group. Its details then still show, though no row carries its id.
    std::optional<ZelkActivityEntry> selected = calendar->Get(SelectedId);
    std::vector<ZelkPickList::Line> lines;
    RowsText.clear();
    for (const ZelkActivityEntry& entry : OneOfEachGroup(calendar->Entries())) {
        lines.push_back({entry.Id, RowText(entry)});
        RowsText += Format("{0}|{1}|{2}\n", entry.Id, entry.Name(), States[size_t(entry.Status)].Text);
        if (entry.Id == SelectedId)
            selected = entry;
    }
    _list->Show(lines, SelectedId);
    _detail->SetText(selected ? Detail(*selected)
                              : Markup("<color=#999>{0}</color>")
                                    .With(ZelkUiText::T(lines.empty() ? "Etkinlik listesi bekleniyor…" : "Bir etkinlik seçin.")));
    // Without a selection, or with one that is not running, the button stays disabled.
    _join->SetInteractable(selected && selected->Status == ActivityStatus::Running);
}

void ZelkActivityUi::JoinSelected()
{
    // SelectedId is -1 until something is chosen.
    if (!_activity.Now() || SelectedId < 0)
        return;
    // Just the refusal is stored here. A join that goes ahead reports through JoinStarted, and
    // OnJoinStarted then overwrites LastJoin.
    if (const Base::Refusal refusal = _activity.Now()->Join(SelectedId); ZelkNotice::Log("etkinlik", refusal))
        LastJoin = refusal.Why();
}

void ZelkActivityUi::OnJoinStarted(const std::string& how)
{
    LastJoin = how;
    Note(how == "4769" ? "ışınlanma (4769)" : "NPC'ye yürüme");
    // Hidden directly and not by Toggle, which would open a window that is already closed.
    Win->SetActive(false);
}

void ZelkActivityUi::FetchToken()
{
    if (!_exam.Now())
        return;
    if (const Base::Refusal refusal = _exam.Now()->FetchToken(); ZelkNotice::Log("etkinlik", refusal))
        LastToken = refusal.Why();
}

void ZelkActivityUi::Note(const std::string& text) const
{
    if (client && !text.empty())
        client->AddLog("[etkinlik] " + text);
}

void ZelkActivityUi::TakeOffSkin()
{
    ZelkLegacyWindow::TakeOffSkin();
    // Cleared so that Select works on this window's own list again instead of calling into the
    // skin that was taken off.
    SkinSelect = {};
}

}
