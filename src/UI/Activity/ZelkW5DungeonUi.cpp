#include "UI/Activity/ZelkW5DungeonUi.h"

#include "Base/Log.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "UI/Activity/ZelkDungeonUi.h"
#include "UI/Activity/ZelkW5DungeonsWin.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::UI {

using Dungeon::ZelkDungeon;

namespace {

const UiPart dungeonPart = OnOwnRoot<ZelkW5DungeonUi>("W5Zindan");

constexpr uint32_t TeamAskText = 91880;
constexpr int32_t RewardStars = 4, MostHalfStars = 12;

std::map<int32_t, ZelkW5DungeonUi::Info> LoadInfos()
{
    std::map<int32_t, ZelkW5DungeonUi::Info> infos;
    const auto table = Game::ZelkClientData::Table("FubenSceneTable");
    for (int32_t row = 0; table && row < table->RowCount(); row++) {
        const auto cell = [&](int32_t column) { return table->GetInt(row, column, -1); };
        infos[cell(0)] = {.SmallIcon = cell(4), .BigIcon = cell(5), .Suggest = cell(7), .Difficulty = cell(8), .Story = cell(9)};
    }
    return infos;
}

int32_t CountNamed(const Ref<Box>& row, std::string_view name)
{
    return int32_t(std::ranges::count_if(row->MyNode().Children(), [&](const auto& child) { return child->Name == name; }));
}

}

const ZelkW5DungeonUi::Info* ZelkW5DungeonUi::InfoOf(int32_t tableIndex)
{
    static Game::ZelkClientData::Cached<std::map<int32_t, Info>> infos(&LoadInfos);
    return infos->contains(tableIndex) ? &infos->at(tableIndex) : nullptr;
}

bool ZelkW5DungeonUi::OldOpen() const { return _win->MyNode().ActiveSelf() && !ZelkW5UiFx::IsClosing(_win); }
int32_t ZelkW5DungeonUi::Level() const { return LevelHook ? LevelHook() : Ui->client->combat ? Ui->client->combat->Level : 0; }
std::string ZelkW5DungeonUi::SuggestText() const { return _suggest->Text(); }
std::string ZelkW5DungeonUi::FeeText() const { return _fee->Text(); }
std::string ZelkW5DungeonUi::StoryText() const { return _story->Text(); }
int32_t ZelkW5DungeonUi::DiffFull() const { return CountNamed(_diffStars, "Tam"); }
int32_t ZelkW5DungeonUi::DiffEmpty() const { return CountNamed(_diffStars, "Bos"); }
int32_t ZelkW5DungeonUi::MoneyFull() const { return CountNamed(_moneyStars, "Tam"); }
std::vector<Ref<Box>> ZelkW5DungeonUi::HitPanels() const { return Open() ? std::vector{WindowRect()} : std::vector<Ref<Box>>(); }
bool ZelkW5DungeonUi::UseModern() { return Talvor::ZelkTalvorEvents::Get() && Talvor::ZelkTalvorEvents::Get()->DungeonsOn(); }
bool ZelkW5DungeonUi::ModernOpen() const { return Modern && Modern->IsShown(); }
Ref<Box> ZelkW5DungeonUi::WindowRect() const { return ModernOpen() ? Modern->Rect : _win; }

bool ZelkW5DungeonUi::Ready(const ZelkGameUi& ui) { return bool(ui.Dungeon); }

void ZelkW5DungeonUi::Build()
{
    BuildWindow();
    KeepDressed();
    const Ref<ZelkDungeonUi> legacy = Ui->Dungeon;
    legacy->Wear(*this, &_win->MyNode());
    legacy->SkinAsk = [this](const Dungeon::AskPtr& ask) { ShowAsk(ask); };
    ZelkW5EscOrder::DunWin.Set(*this);
    Base::Log::Info("[W5-ZINDAN] kuruldu");
}

void ZelkW5DungeonUi::Update()
{
    if (Ui && OldOpen())
        ColourLevels();
    if (AskShown && !AskShown->Waits()) {
        AskShown = nullptr;
        _askTicket.Withdraw();
    }
    Engine::Rest();
}

// ---- the cards

void ZelkW5DungeonUi::Show(bool on)
{
    if (on && Talvor::ZelkTalvorEvents::Get())
        Talvor::ZelkTalvorEvents::Get()->RequestDungeons();
    if (on && UseModern() && ShowModern())
        return;
    if (ModernOpen())
        Modern->Hide();
    if (on)
        ShowCards();
    else if (OldOpen())
        ZelkW5UiFx::Close(_win);
}

bool ZelkW5DungeonUi::ShowModern()    // false when it can't be built
{
    if (!Modern && !Base::Guard::Run("ZelkW5DungeonsWin", [this] { Modern = ZelkW5DungeonsWin::Build(Scaled, this); }))
        return false;
    _win->SetActive(false);
    if (!ModernOpen())
        OpenedAt = Engine::Time::Unscaled();
    Modern->Show();
    return true;
}

void ZelkW5DungeonUi::ShowCards()
{
    if (!OldOpen()) {
        OpenedAt = Engine::Time::Unscaled();
        _win->SetPosition({});
        ZelkW5UiFx::Open(_win);
    }
    ZelkW5Front::ToTop(&_win->MyNode());
    BuildCards();
    ColourLevels();
    const bool stillListed =
        std::ranges::any_of(Cards, [this](const Card& card) { return card.row.TableIndex == SelectedIndex; });
    if (!Cards.empty())
        Select(stillListed ? SelectedIndex : Cards.front().row.TableIndex);
    _listScroll->SetVerticalPosition(1);
}

void ZelkW5DungeonUi::RequestClose()
{
    if (Open() && Ui->Dungeon)
        Ui->Dungeon->Toggle();    // which tells the server
    else
        Show(false);
}

bool ZelkW5DungeonUi::PressEsc()
{
    const bool open = Open();
    RequestClose();
    return open;
}

void ZelkW5DungeonUi::ColourLevels()
{
    for (const Card& card : Cards) {
        const bool reached = Level() >= card.row.MinLevel;
        card.level->SetColor(reached ? StoryCol : LowCol);
        card.enter->SetInteractable(reached);
    }
}

void ZelkW5DungeonUi::Select(int32_t tableIndex)
{
    SelectedIndex = tableIndex;
    for (const Card& card : Cards)
        card.sel->SetActive(card.row.TableIndex == tableIndex);
    const Dungeon::FubenSceneRow* const row = ZelkDungeon::RowOf(tableIndex);
    const Info info = InfoOf(tableIndex) ? *InfoOf(tableIndex) : Info();
    _big->SetSprite(BigIcon(info.BigIcon));
    _big->SetEnabled(_big->Sprite() != nullptr);
    const int32_t halves = std::clamp(info.Difficulty, 0, MostHalfStars);
    Stars(_diffStars, halves / 2, halves % 2);
    Stars(_moneyStars, RewardStars, 0);
    _suggest->SetText(info.Suggest < 0 ? "" : std::to_string(info.Suggest));
    _fee->SetText(row ? ZelkNoticeOut::MoneyJyt(std::max(0, row->Money)) : "");
    _story->SetText(ZelkW5Wording::Text(info.Story));
    _storyContent->SetHeight(std::ceil(_story->PreferredHeight(306)) + 2);
}

void ZelkW5DungeonUi::ClickEnter(int32_t tableIndex, std::optional<int64_t> fee)
{
    const Dungeon::FubenSceneRow* const row = ZelkDungeon::Current() ? ZelkDungeon::RowOf(tableIndex) : nullptr;
    const std::string question = row && Level() >= row->MinLevel ? ZelkDungeon::Current()->EnterConfirmText(tableIndex, fee) : "";
    if (question.empty())
        return;
    const auto enter = [tableIndex, scene = row->SceneId] {
        if (ZelkDungeon::Current())
            ZelkNotice::Tell("zindan", ZelkDungeon::Current()->PanelEnter(tableIndex, scene));
    };
    ZelkW5Modal::Show(Scaled,
                      ZelkW5Modal::YesOrNo(Game::ZelkTexts::Format(question), ZelkW5Modal::OrCancel("W5.ASK.ENTER"), enter));
}

// ---- the question to a team's members

void ZelkW5DungeonUi::ShowAsk(const Dungeon::AskPtr& ask)
{
    if (!ask)
        return;
    _askTicket.Withdraw();    // an older question can't be answered any more
    AskShown = ask;
    const std::string scene = ZelkMainHud::SceneName(ask->Info.SceneId, "");
    auto question = ZelkW5Modal::FromOthers(
        ZelkW5Wording::Filled(TeamAskText, {ask->Info.Name, scene, scene, scene}), [this, ask] { Answer(ask, true); },
        [this, ask] { Answer(ask, false); });
    question.valid = [ask] { return ask->Waits(); };
    _askTicket = ZelkW5Modal::Show(Scaled, std::move(question));
}

int32_t ZelkW5DungeonUi::CloseSecondWindows() { return ZelkW5Esc::CloseWindows(); }

void ZelkW5DungeonUi::Answer(const Dungeon::AskPtr& ask, bool accept)
{
    if (AskShown == ask)
        AskShown = nullptr;
    if (accept)
        CloseSecondWindows();
    if (ZelkDungeon::Current())
        ZelkNotice::Tell("zindan", ZelkDungeon::Current()->Answer(accept, ask));
}

}
