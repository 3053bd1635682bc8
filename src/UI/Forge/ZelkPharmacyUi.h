/*
 * Declares a window that shows a stretch of the recipe list in a fixed set of rows, with one
 * recipe selected. The list holds pointers, and both the selection and the first row shown are
 * indexes into it, so they mean something only for the list as it stands.
 */
#pragma once

#include "Base/Refusal.h"
#include "Features/Forge/ZelkPharmacy.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

/// The recipes of the character's profession, what the selected one needs, and the button that makes it.
class ZelkPharmacyUi : public ZelkLegacyWindow {
public:
    static constexpr int32_t MostRows = 14;
    // This must stay at or below MostRows, because _rows has exactly that many entries; at 9, the
    // entries from 9 to 13 lie beyond the count.
    static int32_t RowCount() { return ZelkW5Mobil::On() ? 9 : MostRows; }    // higher ones for fingers

    static Ref<ZelkPharmacyUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);
    static Craft::ZelkPharmacy* Pharmacy();
    static Markup Product(int32_t id, std::string_view fallback);
    static std::string ProName(uint8_t profession);
    static std::string TypeName(int32_t type);
    ZelkPharmacyUi();

    int32_t Selected = 0;
    std::string LastResult;    // with tags
    std::string ListText;      // "index:product", a line each
    std::string DetailText() const { return ZelkW5Pieces::TextOf(_detail); }
    // The cast turns a negative index into a huge one, so a single comparison covers both ends: -1
    // gives null, and so does 0 while the list is empty.
    const Craft::Recipe* Current() const { return size_t(Selected) < _recipes.size() ? _recipes[size_t(Selected)] : nullptr; }

    void Toggle() override;
    void Show();    // whether or not the character may produce
    void Reload();
    void Select(int32_t index);
    void Scroll(int32_t by);
    void ComposeSelected();

    void Update() override;
    void Destroyed() override;

private:
    struct Row {
        Ref<Image> Ground;
        Ref<Label> Text;
    };

    void BuildWindow();    // ZelkPharmacyUi.Layout.cpp
    void Refresh() override;
    void ShowRows();
    Markup Detail(const Craft::Recipe& recipe, int32_t skillLevel) const;
    void Tell(const Base::Refusal& refusal);
    void OnSkillChanged();
    int32_t PlayerLevel() const;
    int32_t Count() const { return int32_t(_recipes.size()); }

    ZelkW5Follower<Craft::ZelkPharmacy> _module;
    // These are borrowed: clearing the list frees no recipe, and each pointer is good only while
    // its recipe lives elsewhere.
    std::vector<const Craft::Recipe*> _recipes;
    int32_t _first = 0;    // of those shown
    std::array<Row, MostRows> _rows;
    Ref<Label> _page, _detail, _info;
    Ref<Button> _produce;
};

}
