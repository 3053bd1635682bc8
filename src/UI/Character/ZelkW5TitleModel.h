#pragma once

#include "Features/Character/ZelkTitles.h"

namespace Zelk::UI {

/// What the title page shows: the owned titles in two columns (0 honour, 1 world), and in each what is worn and what is picked.
class ZelkW5TitleModel {
public:
    using Markup = Engine::Ui::Markup;

    static constexpr int32_t None = -2;    // stands for wearing no title
    static constexpr int32_t Invalid = -1, Rows = 7;

    struct Node {
        int32_t Id = 0, Column = -1;
        std::string Name = {};
        std::optional<Zelk::Titles::TitleEntry> Data = {};
    };

    struct Col {
        int32_t User = Invalid, Sel = Invalid;    // worn; picked
        std::array<std::string, Rows> Caption;
        std::array<int32_t, Rows> LabelId{};
        int32_t Bak = -1;    // the row that shows Sel
        int32_t Pos = 0, Max = 0;
        std::string Worn, Attr, Account;
    };

    enum class SetResult { NoSelection, AlreadySet, Hide, Select };

    std::vector<Node> Array;
    std::array<Col, 2> Cols;
    std::string NoneName, NoTitle;
    std::function<std::string(const Node&)> AttrOf, AccountOf;
    int32_t Redraws = 0;

    int32_t Find(int32_t id) const;    // -1: not listed
    int32_t Count(int32_t col) const;
    std::vector<const Node*> Titles(int32_t col) const;    // good until the list changes

    // What the server has said. UpdateData follows.
    void OnList(std::vector<Node> entries, int32_t worn0, int32_t worn1);
    void OnSelect(int32_t col, int32_t id);
    void OnHide(int32_t col);
    bool OnAdded(Node entry, bool temporary);
    void OnRemoved(int32_t id);
    void Clear();
    void UpdateData();

    // What the player does.
    void Scroll(int32_t col, int32_t pos);
    void Click(int32_t col, int32_t row);
    void Pick(int32_t col, int32_t id);
    SetResult Set(int32_t col, int32_t& id) const;
    void Fill(int32_t col, const Node& entry);

private:
    static bool IsColumn(int32_t col) { return col == 0 || col == 1; }
    void FillRows(int32_t col);
};

}
