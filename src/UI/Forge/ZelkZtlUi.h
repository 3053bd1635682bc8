#pragma once

#include "Base/Refusal.h"
#include "Engine/Ui/Text/Markup.h"
#include "Features/Forge/ZelkZtlPages.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/W5Kit/ZelkW5Follower.h"

#include <array>

namespace Zelk::Engine::Ui {
class Toggle;
}
namespace Zelk::Ztl {
class ZelkZtl;
class ZelkZtlCard;
class ZelkZtlCrystal;
}
namespace Zelk::Repair {
class ZelkRepair;
}

namespace Zelk::UI {

class ZelkItemCell;

/// The legacy forge window. It keeps the page, opens and closes, and puts items on the pages, also while ZelkW5ZtlUi draws it.
class ZelkZtlUi : public ZelkLegacyWindow {
public:
    using ItemPtr = std::shared_ptr<Items::ZelkItem>;
    using Op = std::function<Base::Refusal()>;    // a request to a module

    static constexpr int32_t TabIntro = Ztl::ZelkZtlPages::Intro, TabRefine = Ztl::ZelkZtlPages::Refine,
                             TabCompound = Ztl::ZelkZtlPages::Compound, TabCheckup = Ztl::ZelkZtlPages::Checkup,
                             TabDecompose = Ztl::ZelkZtlPages::Decompose;
    static constexpr int32_t SkinStones = 5;    // the skin's seal page has a cell less than the server's
    static constexpr float Cell = ZelkPanelWindowKit::Cell;

    ZelkZtlUi();
    static Ref<ZelkZtlUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag);
    static inline Ref<ZelkZtlUi> Instance;

    // Null without a connection.
    static Ztl::ZelkZtl* RefMod();
    static Ztl::ZelkZtlCard* CardMod();
    static Ztl::ZelkZtlCrystal* CryMod();
    static Repair::ZelkRepair* RepairMod();

    int32_t Tab = TabRefine, SelectedHole = 1;
    bool Bless = false, CrystalUpMode = false;
    std::string HolesText, LastResult;
    Ref<Button> DecomposeButton;

    void Toggle() override;
    void CloseWindow() override;
    void ShowWin(bool on) override;
    void ShowTab(int32_t tab);
    void OpenAt(int32_t tab);    // as the server asks; one that is open closes
    void SelectHole(int32_t hole);
    void SetCrystalMode(bool up);
    bool Takes(const Ref<ZelkItemCell>& cell) const;
    bool HandleUse(const Ref<ZelkItemCell>& cell);
    void Put(const ItemPtr& item);

    Ref<Button> TabButton(int32_t tab) const;
    Ref<Button> PageButton(std::string_view label) const;    // a shown one, by its name or its caption
    std::string PreviewText() const;
    static Markup Caption(uint32_t id, std::string_view fallback = {});

    /// Asks for the forge module, in either look. The question goes with the window.
    static bool Confirm(uint32_t textId, const std::vector<std::string>& lines, std::function<void()> onOk);

    void Hook();    // follows the modules of the present connection
    void Redraw();
    void Update() override;

protected:
    void Refresh() override { Redraw(); }

private:
    using Slot = ZelkPanelWindowKit::SlotView;
    struct Page {
        Ref<Button> Tab;
        Ref<Box> Rect;
        std::vector<Slot> Cells;    // the equipment first
        Ref<Label> Info;
    };

    // ZelkZtlUi.Layout.cpp
    void BuildTabs();
    void BuildCard();
    void BuildCrystal();
    void BuildRefine();
    void BuildCompound();
    void BuildCheckup();
    void BuildDecompose();
    void AddHoleRow(int32_t hole, const Markup& text);
    void RefreshCaptions();

    // ZelkZtlUi.Pages.cpp; each gives the line of the preview.
    Markup DrawCard();
    Markup DrawCrystal();
    Markup DrawRefine();
    Markup DrawCompound();
    Markup DrawCheckup();
    Markup DrawDecompose();

    void Run(const Op& op);
    void RunRef(const Op& op);
    void RunChk(const Op& op);
    void Try(const Op& op);
    Base::Refusal PutOnPage(const ItemPtr& item);
    static void Tell(const Base::Refusal& refusal);
    void OnResult(std::string text);

    Ref<ZelkBagUi> _bag;
    std::array<Page, 6> _pages;
    Ref<Box> _holeList, _cmpBar;
    Ref<Button> _modeCompose, _modeUp;
    Ref<Engine::Ui::Toggle> _bless;
    Ref<Label> _preview;
    std::string _cryTip;
    static inline int64_t _question = -1;

    ZelkW5Follower<Ztl::ZelkZtl> _z;
    ZelkW5Follower<Ztl::ZelkZtlCard> _card;
    ZelkW5Follower<Ztl::ZelkZtlCrystal> _cry;
    ZelkW5Follower<Repair::ZelkRepair> _rep;
};

}
