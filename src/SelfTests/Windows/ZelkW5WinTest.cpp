/*
 * Leads the window test through its sections and holds the helpers that they share. Steps waits
 * for the character's data, fetches items and quests, and then runs the sections one after
 * another, some of them only in the second generation. Data gathers what the windows show in
 * _data, and Conclude hands it to CompareGenerations, which writes it to a file and, in the second
 * generation, compares it with the legacy file. A legacy run therefore has to come first, or the
 * comparison is skipped.
 */
#include "SelfTests/Windows/ZelkW5WinTest.h"

#include "Base/Files.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkQuests.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Judges.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Hud/HudLook.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Services/ZelkW5ServerPanels.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

#include <cmath>
#include <filesystem>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using Items::ZelkInventory;
using Net::NetPhase;

static const Scenario::Entry<ZelkW5WinTest> w5WinTest({.Switch = "-zelkW5WinTest",
                                                       .Tag = "[ZELK-W5WIN]",
                                                       .Form = ReportForm::Lines,
                                                       .Files = "ui_w5win_",
                                                       .Width = 1920,
                                                       .Height = 1080,
                                                       .TimeoutNamesPhase = true});

Routine ZelkW5WinTest::Steps()
{
    // The same tag names the data file in CompareGenerations, so it carries generation, pseudo
    // texts and window size.
    sizeTag = OwnTag(IsLegacy());
    const auto& combat = client->combat;
    // combat is a reference to the client's member, so the wait also notices an object that is
    // created later. The null test has to stay in front of the fields.
    co_await WaitFor([&] { return combat && combat->MaxHp > 0 && combat->ExpKnown; }, 30, "HP/deneyim");
    // Money of 0 counts as known; only a negative value keeps the wait going.
    co_await WaitFor([] { return ZelkInventory::Instance && Inventory().BagLoaded() && Inventory().Money >= 0; }, 20, "çanta");
    co_await Seconds(2);
    co_await ZelkW5PkOnayTest::Kapat(5, [this](const std::string& text) { Step(text); });
    // A legacy run passes without looking for skins. The second generation needs both of these
    // before the sections start.
    const bool hasSkins = IsLegacy() || (Win<UI::ZelkW5BagWin>() && Win<UI::ZelkW5ServerPanels>());
    if (!ZelkInventory::Instance || !Ui().Items || !Ui().Quests || !hasSkins)
        co_return Fail("çanta / karakter / görev pencereleri kurulmadı");

    for (const int32_t item : {150001, 300001, 490001})
        co_await EnsureItem(item);
    Chat(".item 150001 5");    // a stack
    for (const int32_t quest : {TalkQuest, HuntQuest})
        Chat(Format(".mtask {0}", quest));
    // The commands above are only sent; the quests are there once the client lists them as active.
    co_await WaitFor([] { return Quests::ZelkQuests::Instance->Active().size() >= 2; }, 8, "iki görev");

    co_await BagWindow();
    co_await CharacterWindow();
    co_await QuestLog();
    co_await SkillWindow();
    co_await WorldMap();
    co_await NpcShop();
    // These three sections have no legacy counterpart here.
    if (!IsLegacy()) {
        co_await Market();
        co_await ServerPanels();
        co_await EscapeOrder();
    }
    co_await TradeRequests();
    co_await TradeBoxes();
    co_await LocalTrade();
    // Comes last because it leaves the world, and runs only on request.
    if (Engine::Application::HasArgument("-zelkW5WinRelog"))
        co_await Relog();
}

// ---- both generations

bool ZelkW5WinTest::IsLegacy() const { return UI::HudLook::Legacy(); }
UI::ZelkGameUi& ZelkW5WinTest::Ui() const { return *client->ui; }
ZelkInventory& ZelkW5WinTest::Inventory() { return *ZelkInventory::Instance; }

// The comparison waits until here because _data grows while the sections run.
void ZelkW5WinTest::Conclude() { CompareGenerations(); }

/// So that the files of both generations can lie side by side.
std::string ZelkW5WinTest::OwnTag(bool legacy) const
{
    // A legacy run at 1920 by 1080 gives eski_1920x1080; the second generation with pseudo texts
    // gives pseudo_1920x1080.
    return Format("{0}{1}{2}x{3}", legacy ? "eski_" : "", UI::ZelkUiText::Pseudo() ? "pseudo_" : "", width, height);
}

void ZelkW5WinTest::CompareGenerations()
{
    constexpr size_t mostTold = 8;
    const auto file = [&](bool legacy) {
        return std::filesystem::path(shotFolder) / Format("ui_w5win_veri_{0}.txt", OwnTag(legacy));
    };
    // Written before the legacy run returns, since this file is all that such a run contributes to
    // the comparison.
    Base::Files::Write(file(IsLegacy()), Base::Join(_data, "\n"));
    if (IsLegacy())
        return;
    // Without the argument, the legacy file with the same size and pseudo setting is taken, so
    // like is compared with like.
    const std::string other = Engine::Application::Argument("-zelkW5WinEski", file(true).string());
    const std::optional<std::string> legacy = Base::Files::TryRead(other);
    if (!legacy)
        return Skip("W5 penceresi eski pencereyle aynı veriyi gösteriyor", "önce -zelkLegacyHud ile çalıştırın");
    const std::vector<std::string_view> before = Base::SplitLines(*legacy);
    size_t differences = 0;
    // Lines are matched by position up to the longer of the two lists, and a missing one reads
    // <yok>. One extra line in either generation therefore shifts all that follow it and makes
    // them count as differences.
    for (size_t i = 0; i < std::max(before.size(), _data.size()); i++) {
        const std::string was(i < before.size() ? before[i] : "<yok>"), is(i < _data.size() ? _data[i] : "<yok>");
        // A line marked with # is passed over but still takes up its position, so both generations
        // have to write it.
        if (was == is || is.starts_with('#'))
            continue;
        // All differences are counted but only the first 8 are listed: with 12, eight are printed
        // and the check reports 12.
        if (++differences <= mostTold)
            Step(Format("  fark: eski '{0}' / W5 '{1}'", was, is));
    }
    Check(differences == 0,
          Format("W5 penceresi eski pencereyle aynı veriyi gösteriyor ({0} satır, {1} fark)", _data.size(), differences));
}

/// Without what only one generation does to its texts: colours, sizes, captions in capitals.
void ZelkW5WinTest::Data(const std::string& line)
{
    // Each call must add exactly one line, because the comparison goes by line number. The line
    // breaks in the shown text therefore become separators, and blank lines are dropped.
    std::vector<std::string> texts;
    const std::string shown = UI::Markup::Trusted(line).Shown();
    for (const std::string_view each : Base::SplitLines(shown))
        if (!Base::IsBlank(each))
            texts.push_back(UI::ZelkW5Ui::Up(each));
    _data.push_back(Base::Join(texts, " | "));
}

std::string ZelkW5WinTest::Line(std::string_view text) { return Base::Replace(text, "\n", " | "); }
// Without a line break find gives npos, and substr then returns the whole text.
std::string ZelkW5WinTest::First(std::string_view text) { return std::string(text.substr(0, text.find('\n'))); }
std::string ZelkW5WinTest::Place(const Ref<Box>& box) { return Judges::Text(Judges::ScreenRect(box)); }

bool ZelkW5WinTest::IsCentred(const Rect& rect) const
{
    // The tolerance is two reference units plus one pixel, so it grows with the window: at one
    // pixel per unit it is 3 pixels, at two it is 5.
    const float off = 2 * UI::ZelkW5Scale::PxPerRef(float(height)) + 1;
    return std::abs(rect.Center().X - float(width) / 2) <= off && std::abs(rect.Center().Y - float(height) / 2) <= off;
}

// Fills line with what the cell shows whether or not it matches, so the caller can report or
// record it either way.
bool ZelkW5WinTest::CellMatches(const UI::ZelkItemCell& cell, const Items::ItemPtr& item, std::string& line) const
{
    const auto picture = cell.icon->Enabled() ? cell.icon->ShownSprite() : nullptr;
    const std::string count = cell.count ? cell.count->Text() : "", icon = picture ? picture->Name : "-";
    const bool isLocked = cell.locker && cell.locker->Enabled();
    line = item ? Format("{0} '{1}' adet '{2}' yıldız {3} +{4} simge={5}{6}", item->ExcelId, item->Name(), count, item->Star,
                         item->Upgrade, icon, isLocked ? " kilitli" : "")
                : Format("boş{0} simge={1}", isLocked ? " kilitli" : "", icon);
    // A count is written only from 2 upwards: a single item must leave the label empty, while a
    // stack of 5 must show 5.
    const bool isCounted = item && item->Count >= 2;
    // An empty cell must show no picture at all. The lock is compared only where the cell has a
    // locker, and until the panel flags are known such a cell must look unlocked.
    return picture == (item ? item->Icon() : nullptr) && count == (isCounted ? std::to_string(item->Count) : "")
           && (!cell.locker || isLocked == (Inventory().PanelFlagsKnown && Inventory().IsCellLocked(cell.panel, cell.x, cell.y)));
}

/// A pointer on the cell reaches it.
void ZelkW5WinTest::RayCheck(const Ref<UI::ZelkItemCell>& cell, const std::string& what)
{
    // Brings the layout up to date first, so that the centre is taken from where the cell is now.
    // The topmost node may be a child of the cell, which is why the cell is looked for upwards
    // from the hit.
    Engine::Ui::Canvas::UpdateAll();
    const Engine::Ref<Engine::Node> hit =
        Engine::Ui::EventSystem::Current()->TopHit(Judges::ScreenRect(cell->Rect()).Center()).Node;
    Check(hit && hit->FindAbove<UI::ZelkItemCell>() == cell,
          Format("{0}: imleç hücreye ulaşıyor (en üst: {1})", what, hit ? hit->Name : "boşluk"));
}

UI::Ref<UI::Box> ZelkW5WinTest::TipBox() const
{
    // The second generation's tip goes first; if it isn't shown, the node of the older tip is
    // tried in either generation.
    if (!IsLegacy() && UI::ZelkW5ItemTip::IsShown())
        return UI::ZelkW5ItemTip::Box;
    const Engine::Ref<Engine::Node> box = Ui().Items->CanvasRoot->MyNode().FindDeep("EsyaIpucu");
    return box && box->Active() ? Box::Of(*box) : nullptr;
}

std::string ZelkW5WinTest::TipText() const
{
    if (!IsLegacy() && UI::ZelkW5ItemTip::IsShown())
        return UI::ZelkW5ItemTip::ShownText();
    const Ref<Box> box = TipBox();
    const auto label = box ? box->MyNode().FindBelow<UI::Label>() : nullptr;
    // No tip gives an empty text, so a check that looks for a name in it fails without needing a
    // null test.
    return label ? label->ShownText() : "";
}

// ---- out and in again

Routine ZelkW5WinTest::Relog()
{
    const auto& quests = *Quests::ZelkQuests::Instance;
    // Both values are copied before leaving, since they are needed for entering again and for the
    // count afterwards.
    const int32_t slot = client->EnteredSlot, requests = quests.ListRequests;
    client->LeaveGame();
    co_await WaitFor([this] { return client->Phase == NetPhase::CharSelect; }, 20, "karakter seçimi");
    // The flag has to be down here, or the wait for the list below could be met by the one from
    // before.
    Check(client->Phase == NetPhase::CharSelect && !quests.ListReceived, "karakter seçimine dönüldü, liste bayrağı sıfır");
    co_await Seconds(1);
    client->EnterGame(slot);
    co_await WaitFor([&] { return InWorld() && quests.ListReceived; }, 40, "yeniden giriş");
    // Exactly one more request is allowed: if 3 had gone out before, there must now be 4. A second
    // one on entering would fail.
    Check(quests.ListRequests == requests + 1,
          Format("yeniden giriş: 4301 bir kez daha gitti ({0} → {1}), liste geldi", requests, quests.ListRequests));
}

}
