#pragma once

#include "Game/Texts/ZelkUiText.h"
#include "UI/W5Kit/ZelkW5ModernWin.h"

namespace Zelk::UI {

/// The way into the hell arena: alone, with the team or with the guild, and for which camp. Its owner sends the request.
class ZelkW5HellEntryWin : public ZelkW5ModernWin {
public:
    static constexpr float TopH = 170, CampW = 360, StepsH = 674, KindW = 343.33334f, KindH = 612, PicH = 360;
    static constexpr int32_t KillFame = 100, DeathFame = 100, MinFame = 100, BuyMoney = 100, BuyFame = 500;
    static constexpr int32_t NoFame = INT32_MIN, UsualLevel = 30;

    static Ref<ZelkW5HellEntryWin> Build(const Ref<Box>& scaled)
    {
        return BuildRoot<ZelkW5HellEntryWin>(scaled, "W5Cehennem_Modern");
    }
    ZelkW5HellEntryWin();

    std::function<bool()> InTeam, GuildLeader;
    std::function<int32_t()> Fame, DailyRank = [] { return 0; }, MinLevel = [] { return UsualLevel; };
    std::function<void(int32_t camp, int32_t type)> Enter;

    int32_t Kind = 0;    // one that isn't allowed can be chosen too: its card then says why not
    bool RedSelected = true;
    int32_t CampToSend() const;
    bool KindOk(int32_t k) const;

    void Show(int32_t type);
    void SelectKind(int32_t k);
    void SelectCamp(bool red);
    void Go();
    void Refresh();

    // What it shows.
    struct KindCard {
        Ref<Box> r;
        Ref<Image> frame, glow, art, ring;
        Ref<Label> h, p, who;
        Ref<ZelkW5EvButton> btn;
    };
    struct Side {
        Ref<Box> r;
        Ref<Image> bg, flag, glow;
        EdgeLines edges;
        Ref<Label> b, s;
    };
    std::array<KindCard, 3> KindCards;
    Side RedSide, BlueSide;
    Ref<ZelkW5EvButton> GoButton;
    std::vector<Ref<ZelkW5EvButton>> KindButtons() const;
    std::vector<std::string> KindTexts() const;
    std::vector<std::string> SideTexts() const;
    std::string FameText() const;
    std::string RankText() const;
    std::string TitleValue() const;
    std::string RulesText() const;

    void BuildBody(const Ref<Box>& body) override;
    void AfterBuild() override;
    void Tick() override { Refresh(); }

private:
    static constexpr float TextW = KindW - 28;

    struct Figure {
        Ref<Label> label, value;
    };

    template <typename... Args>
    static std::string T(std::string_view key, const Args&... args)
    {
        return ZelkUiText::T(std::string("W5.CEH.").append(key), args...);
    }

    void BuildTop(const Ref<Box>& top);
    Figure FameRow(const Ref<Box>& top, const std::string& name, std::string_view key, bool asTitle, float& y);
    KindCard BuildKind(const Ref<Box>& steps, int32_t kind);
    void BuildCamps(const Ref<Box>& panel);
    Side BuildSide(const Ref<Box>& panel, bool red);

    void ShowFigures();
    void ShowKind(int32_t kind);
    void ShowSide(const Side& side, bool red);
    void ShowRules();

    float SideHeight() const { return 90 - _cut / 9; }
    float SideTop(int32_t place) const { return 42 + float(place) * (SideHeight() + 12 - _cut / 40); }    // below both: the rules
    float GoTop() const { return 610 - _cut; }
    float KindTop() const { return 568 - _cut; }    // of the button in a card

    float _cut = 0;    // on phones: how much lower the page is
    Figure _fame, _rank, _title;
    Ref<Label> _rules;
};

}
