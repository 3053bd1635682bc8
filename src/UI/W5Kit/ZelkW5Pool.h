#pragma once

#include "Engine/Ui/Box.h"

#include <functional>
#include <vector>

namespace Zelk::UI {

/// Rows, icons and the like, made when they are first needed. Those that are not are hidden and wait.
///
///     ZelkW5Pool<Row> _rows{[this](size_t i) { return MakeRow(i); }, [](const Row& row) { return row.Root; }};
///     _rows.Show(mails.size(), [&](Row& row, size_t i) { row.Title->SetText(mails[i].Title); });
template <typename Item>
class ZelkW5Pool {
public:
    using Box = Engine::Ref<Engine::Ui::Box>;
    ZelkW5Pool(std::function<Item(size_t index)> make, std::function<Box(const Item& item)> root)
        : _make(std::move(make)), _root(std::move(root))
    {}

    template <typename Fill>
    void Show(size_t count, Fill fill)
    {
        while (_items.size() < count)
            _items.push_back(_make(_items.size()));
        for (size_t i = 0; i < _items.size(); i++) {
            _root(_items[i])->SetActive(i < count);
            if (i < count)
                fill(_items[i], i);
        }
        _count = count;
    }

    size_t Count() const { return _count; }    // that are shown
    Item& operator[](size_t i) { return _items.at(i); }
    const std::vector<Item>& Made() const { return _items; }

private:
    std::function<Item(size_t index)> _make;
    std::function<Box(const Item& item)> _root;
    std::vector<Item> _items;
    size_t _count = 0;
};

}
