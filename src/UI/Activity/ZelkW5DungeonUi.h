#pragma once

#include "Features/Activity/ZelkDungeon.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Modal.h"

namespace Zelk::UI {

class ZelkW5DungeonsWin;

/// The dungeons as cards, in place of the legacy list, and the question to a team's members. While a season counts the entries,
/// it shows the modern window instead of its own.
class ZelkW5DungeonUi : public ZelkW5Feature<ZelkW5DungeonUi> {
public:
    static constexpr float RefH = 1080;
    static inline const Color InfoCol = Color::Of(227, 197, 155), StoryCol = Color::Of(182, 179, 168),
                              LowCol = Color::Of(175, 38, 32);
    struct M {
        static constexpr Vec2 Win{782, 435};
        static constexpr float Step = 83, CardH = 75, ListW = 355;
    };

    /// What the table says for this window alone. -1: nothing.
    struct Info {
        int32_t SmallIcon = -1, BigIcon = -1, Suggest = -1;
        int32_t Difficulty = -1;    // in half stars
        int32_t Story = -1;
    };
    struct Card {
        Dungeon::FubenSceneRow row;
        Ref<Box> rect;
        Ref<Image> back;
        Ref<Label> name, level;
        Ref<Button> enter;
        Ref<Box> sel;
    };

    static const Info* InfoOf(int32_t tableIndex);    // null: no such row
    static int32_t CloseSecondWindows();              // the newest first; returns how many
    static inline std::function<int32_t()> LevelHook;

    // Pictures; null when there is none.
    static std::shared_ptr<Sprite> SmallIcon(int32_t n);
    static std::shared_ptr<Sprite> BigIcon(int32_t n);
    static std::shared_ptr<Sprite> DiffLevel(int32_t grade);

    std::vector<Card> Cards;
    int32_t SelectedIndex = -1;
    double OpenedAt = -1;
    Ref<Button> CloseButton;
    Dungeon::AskPtr AskShown;

    Ref<ZelkW5DungeonsWin> Modern;    // once it was needed

    static bool UseModern();
    bool Open() const { return OldOpen() || ModernOpen(); }
    bool OldOpen() const;
    bool ModernOpen() const;
    Ref<Box> WindowRect() const;
    int32_t Level() const;
    int32_t CurrentLevel() const { return Level(); }
    std::string SuggestText() const;
    std::string FeeText() const;
    std::string StoryText() const;
    int32_t DiffFull() const;
    int32_t DiffEmpty() const;
    int32_t MoneyFull() const;
    bool AskModalShown() const { return bool(_askTicket.Box()); }

    void Show(bool on);
    void RequestClose();
    bool PressEsc();
    void Select(int32_t tableIndex);
    void ClickEnter(int32_t tableIndex, std::optional<int64_t> fee = {});
    void ShowAsk(const Dungeon::AskPtr& ask);
    std::vector<Ref<Box>> HitPanels() const;

    static bool Ready(const ZelkGameUi& ui);
    void Build() override;
    void Update() override;

private:
    // ZelkW5DungeonUi.Layout.cpp
    void BuildWindow();
    void BuildCards();
    Card BuildCard(const Dungeon::FubenSceneRow& row, float y);
    static void Stars(const Ref<Box>& row, int32_t full, int32_t empty);

    bool ShowModern();
    void ShowCards();
    void ColourLevels();
    void Answer(const Dungeon::AskPtr& ask, bool accept);

    Ref<Box> _win, _listContent, _storyContent, _diffStars, _moneyStars;
    Ref<Engine::Ui::ScrollView> _listScroll;
    Ref<Image> _big;
    Ref<Label> _suggest, _fee, _story;
    ZelkW5Ticket _askTicket;
};

}
