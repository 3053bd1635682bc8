#pragma once

#include <atomic>
#include <optional>
#include <utility>

namespace Zelk::Base {

/// What threads leave for another one. Any of them posts and never waits; one at a time takes, in the order of posting.
template <typename T>
class Mailbox {
public:
    Mailbox() = default;
    Mailbox(const Mailbox&) = delete;
    ~Mailbox()
    {
        while (Take())
            ;
    }

    void Post(T item)
    {
        _posted.fetch_add(1, std::memory_order_relaxed);
        Letter* const letter = new Letter{std::move(item), _latest.load(std::memory_order_relaxed)};
        while (!_latest.compare_exchange_weak(letter->Next, letter, std::memory_order_release, std::memory_order_relaxed))
            ;
    }

    std::optional<T> Take()    // none when it is empty
    {
        if (!_oldest)
            Collect();
        if (!_oldest)
            return std::nullopt;
        Letter* const letter = std::exchange(_oldest, _oldest->Next);
        std::optional<T> item(std::move(letter->Item));
        delete letter;
        _taken.store(_taken.load(std::memory_order_relaxed) + 1, std::memory_order_release);
        return item;
    }

    size_t Count() const    // as it was a moment ago
    {
        const size_t taken = _taken.load(std::memory_order_acquire);    // first, or it could be the larger
        return _posted.load(std::memory_order_relaxed) - taken;
    }

private:
    struct Letter {
        T Item;
        Letter* Next;
    };

    void Collect()    // new letters hang together from the latest to the first: turns them round
    {
        for (Letter* letter = _latest.exchange(nullptr, std::memory_order_acquire); letter;) {
            Letter* const earlier = std::exchange(letter->Next, _oldest);
            _oldest = std::exchange(letter, earlier);
        }
    }

    std::atomic<Letter*> _latest = nullptr;    // belongs to those who post
    Letter* _oldest = nullptr;                 // belongs to the one who takes
    std::atomic<size_t> _posted = 0, _taken = 0;
};

}
