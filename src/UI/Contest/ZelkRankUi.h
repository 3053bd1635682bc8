#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Rank {
class ZelkRank;
struct ZelkRankEntry;
enum class RankList : int32_t;
}

namespace Zelk::UI {

/// The legacy rank lists, ten rows a page. While a newer window wears it, it stays hidden and hands on what it is asked.
class ZelkRankUi : public Engine::Component {
public:
    using RankList = Zelk::Rank::RankList;

    static constexpr int32_t PageSize = 10;
    static constexpr std::array<const char*, 5> ProfNames = {"Muhafız", "Gök Büyücüsü", "Dövüşçü", "Şifacı", "Kızıl Büyücü"};

    static Ref<ZelkRankUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);
    static Zelk::Rank::ZelkRank* Rank();
    ZelkRankUi();

    Ref<Box> Win;
    RankList Current{};
    int32_t PageNo = 1;
    std::string RowsText;    // "1:Alp\n" for each row drawn

    // Of the window that wears it.
    std::function<void(bool)> SkinShow;
    std::function<bool()> SkinOpen;
    std::function<std::vector<Ref<Box>>()> SkinHitPanels;
    Ref<Node> SkinRoot;

    bool Open() const;
    void Toggle();
    void Show(RankList list);
    void Turn(int32_t step);
    void Redraw();
    std::string MyText() const;
    std::vector<Ref<Box>> HitPanels() const;
    void Update() override;

    static std::string TrName(RankList list);
    static std::string Prof(int32_t code);
    static std::string Money(int64_t copper);
    static void Tint(const Ref<Button>& button, bool on);

private:
    static constexpr float ListH = 298;
    using Tabs = std::vector<std::pair<RankList, Ref<Button>>>;

    void BuildWindow(const Ref<Box>& root);
    void BuildTabs();
    void ShowOwnProfession();
    Markup Heading() const;
    Markup Line(const Zelk::Rank::ZelkRankEntry& entry) const;

    Ref<ZelkGameClient> _client;
    ZelkW5Follower<Zelk::Rank::ZelkRank> _rank;
    Tabs _listTabs, _profTabs;
    Ref<Label> _head, _my, _page;
    std::array<Ref<Label>, 14> _rows;    // as many as a page of guilds has
    bool _dirty = true;
};

}
