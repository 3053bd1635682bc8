#pragma once

#include "Features/Skills/ZelkSkillDef.h"

#include <memory>
#include <unordered_map>

namespace Zelk::Engine {
struct Sprite;
}

namespace Zelk::Skills {

/// The rows of a list by their ids. Of two with one id the later counts. The list must outlast it.
template <typename Row>
class RowsById {
public:
    explicit RowsById(const std::vector<Row>& rows)
    {
        for (const Row& row : rows)
            _rows[row.id] = &row;
    }

    int32_t Count() const { return int32_t(_rows.size()); }
    const Row* Find(int32_t id) const
    {
        const auto found = _rows.find(id);
        return found == _rows.end() ? nullptr : found->second;
    }

private:
    std::unordered_map<int32_t, const Row*> _rows;
};

/// Icons on numbered sheets; each is cut out once, when it is first asked for.
class IconSheets {
public:
    IconSheets(std::string prefix, const std::vector<ZelkSkillIconRow>& rows) : _prefix(std::move(prefix)), _rows(rows) {}

    int32_t Count() const { return _rows.Count(); }
    std::shared_ptr<Engine::Sprite> Get(int32_t iconId);    // null without its row or its sheet

private:
    std::string _prefix;
    RowsById<ZelkSkillIconRow> _rows;
    std::unordered_map<int32_t, std::shared_ptr<Engine::Sprite>> _cut;
};

}
