#pragma once

#include "Engine/Core/Scene.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Modules/ZelkModule.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "SelfTests/Scenario.h"

namespace Zelk::Items {
class ZelkInventory;
}

namespace Zelk::SelfTests {

class ZelkK7SocialTest;

/// A part of the social self-test, played by the own character A and two other players, B and C. It stands in its own source, and
/// runs alone as well as among the others:
///
///     class GiftTest final : public SocialPart {
///         Routine Play() override
///         {
///             co_await SocialPlace();
///             Check(SA->Gift->Send(NameB(), why), "A → B hediye (" + why + ")");
///             …
///             json.Set("gifts", count);
///         }
///     };
///     const SocialPart::Entry<GiftTest> entry("hediye");    // ./play -zelkK8Test -zelkK8Parts hediye
class SocialPart : public Scenario {
public:
    template <typename T>
    struct Entry {
        explicit Entry(std::string_view name)
        {
            Add(name, [](Scenario& by) { return by.Play<T>(); });
        }
    };
    using Player = std::function<Routine(Scenario& by)>;
    static const Player* Find(std::string_view name);    // null: there is no such part

    void Wake() override;

protected:
    virtual Routine Play() = 0;

    // ---- Who plays
    Engine::Ref<ZelkK7SocialTest> test;
    Engine::Ref<Items::ZelkInventory> inventory;    // A's
    OtherPlayer* PB = nullptr;
    OtherPlayer* PC = nullptr;    // null when only two accounts could enter
    Systems::ZelkSystemSet *SA = nullptr, *SB = nullptr;
    Systems::ZelkSystemSet* SC = nullptr;
    std::string NameA() const { return SA->Link.SelfName(); }
    std::string NameB() const { return SB->Link.SelfName(); }
    std::string NameC() const { return SC ? SC->Link.SelfName() : std::string(); }
    static uint32_t Gid(const Systems::ZelkSystemSet* set);    // of its character; 0: there is none
    bool HasC() const { return PC && PC->InWorld(); }
    bool CReady() const { return HasC() && SC->Link.InWorld && !NameC().empty(); }

    // ---- What it reports
    Base::Json json;        // its own object; "part" stands at its beginning, and "ok" comes behind it
    bool hasJson = true;    // false: this end of the part reports nothing
    size_t FailCount() const;
    Routine Shot(std::string name);    // "depo": "morva_k7s_depo.png"

    Routine Repeat(std::string name);    // another part, here

    // ---- Where they meet
    Routine SocialPlace(bool withC = false);    // a safe place, at levels that allow all that friends do
    Routine Together(int32_t scene, Vec2 place, bool withC = false);
    Routine CcNearA(OtherPlayer* player, float dx);
    void LookAt(Vec2 place, float distance, float pitch, float turn = 0);    // the camera, from behind A

private:
    static void Add(std::string_view name, Player play);
    Routine Steps() final;
};

}
