#pragma once

#include "Base/Refusal.h"
#include "Engine/Ui/Text/Markup.h"
#include "SelfTests/Social/EconomyPart.h"

namespace Zelk::Vip {
class ZelkVip;
}

namespace Zelk::SelfTests {

/// A part that tries a craft or a service of the server: it asks for things to work with, and leaves none of them behind.
class CraftPart : public EconomyPart {
public:
    void Wake() override;

protected:
    using Kinds = std::vector<int32_t>;
    using Request = std::function<Base::Refusal()>;

    Economy::ZelkEcoItems& Mine() const { return ItemsOf(nullptr); }
    Items::ItemPtr InBag(int32_t kind) const;    // the first stack; null: none

    /// Checks what needs no server, then asks it whether it has the craft at all.
    Routine Begin(std::function<void()> rules, std::string command, std::string fragment);

    /// A game master's command; the server's answer is the line with that fragment. None at all is a failure.
    Routine Gm(std::string command, std::string fragment);
    std::string reply;

    Routine Give(int32_t kind, int32_t count = 1);           // `given` is the newest of them
    Routine Wipe(Kinds kinds);                               // out of the bag, and proves it
    Kinds Left(const Kinds& kinds) const;                    // those that are in the bag
    Routine NeedMoney(int64_t copper);                       // at least so much, bound
    Routine ReturnMoney();                                   // he is as rich as he was at the beginning
    int64_t boundBefore = 0, freeBefore = 0;                 // when it began
    static std::string VipAgain(const Vip::ZelkVip& vip);    // the command that makes him the VIP that he is now
    bool HasMoneyBack() const { return Mine().BoundMoney == boundBefore && Mine().FreeMoney == freeBefore; }

    /// Waits for the answer that follows so many in a module's history; the result is empty without one.
    template <typename T>
    Routine NextAnswer(const std::vector<T>& history, size_t before, std::optional<T>& result, std::string what,
                       double timeout = 5)
    {
        co_await WaitFor([&] { return history.size() > before; }, timeout, std::move(what));
        result = history.size() > before ? std::optional(history[before]) : std::nullopt;
    }

    // What the client asks for or refuses; the log has the reason.
    bool Sends(const std::string& text, const Request& request);
    bool Refuses(const std::string& text, const Request& request);
    void Puts(const std::string& text, const Request& request);            // only a refusal is worth a line
    Routine ShotOfWork(std::string name);                                  // the player and his windows, without notices
    Routine ShotWith(std::string name, Engine::Ui::Markup text);           // written over the own head, for the picture alone
    void Mark(std::string_view flag, bool ok, const std::string& text);    // a check that the report names too
    void MarkNext(std::string_view flags, bool ok, const std::string& text);    // one of several flags with one name
    /// What only a whole table shows. An excerpt, as sample data have it, is told by its few rows, and skipped.
    void CheckWhole(size_t rows, size_t all, const std::string& text, bool ok = true);
};

/// Whether two values of items are the same, as the client rounds them.
inline bool ZtlNear(float a, float b, float eps = 0.0001f) { return std::abs(a - b) <= eps; }

}
