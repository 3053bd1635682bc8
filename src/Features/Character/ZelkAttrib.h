/*
 * Stores base values and bonuses apart in public fields, so a reader such as ZelkAttribColumn
 * picks a pair and adds it up, for whole numbers through Total. Incoming data arrives at OnEvent,
 * and the private handlers split it by kind: protocol messages and property updates. Allot and
 * Wash are the requests the other way and answer with a Base::Refusal. Leaving the world clears
 * Loaded and leaves the numbers standing, so Loaded has to be asked before they are believed.
 */
#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"

#include <array>

namespace Zelk::Character {

/// The own character's numbers. One that ends in a digit is a bonus from equipment and effects: 0 to the value or the lower end
/// of a range, 1 to its upper end.
class ZelkAttrib : public Systems::ZelkModule {
public:
    explicit ZelkAttrib(Systems::ZelkLink& link) : ZelkModule(link, {Hears::Property}) {}

    static constexpr uint32_t HunQiTradeText = 76527, HunQiGainText = 4494;
    static constexpr size_t Elements = 5;    // gold, wood, water, fire, earth
    // A bonus can't be found by adding one to its base: NuplPatk is 46 and NuplPatk0 47, but
    // NuplPatk1 is 177 and the NuplPatkUp it belongs to is 205.
    enum : uint16_t {
        NuplMaxHp = 12,
        NuplMaxHp0 = 13,
        NuplMaxMp = 15,
        NuplMaxMp0 = 16,
        NuplLuck = 35,
        NuplLuck0 = 36,
        NuplPatk = 46,
        NuplPatk0 = 47,
        NuplPdef = 48,
        NuplPdef0 = 49,
        NuplMatk = 50,
        NuplMatk0 = 51,
        NuplMdef = 52,
        NuplMdef0 = 53,
        NuplRateHit = 54,
        NuplRateHit0 = 55,
        NuplRateDog = 56,
        NuplRateDog0 = 57,
        NuplAntiFrz = 70,
        NuplAntiFrz0 = 71,
        NuplAntiPsn = 72,
        NuplAntiPsn0 = 73,
        NuplStr = 91,
        NuplStr0 = 92,
        NuplWisdom = 93,
        NuplWisdom0 = 94,
        NuplDex = 95,
        NuplDex0 = 96,
        NuplCon = 97,
        NuplCon0 = 98,
        NuplFreePoints = 103,
        NuplPatk1 = 177,
        NuplMatk1 = 178,
        NuplElemAtk = 180,
        NuplElemDef = 185,
        NuplLuckDefeat = 200,
        NuplLuckDamage = 201,
        NuplLuckDamage0 = 202,
        NuplLuckDamageDefeat = 203,
        NuplLuckDamageDefeat0 = 204,
        NuplPatkUp = 205,
        NuplMatkUp = 206,
    };

    int32_t Str = 0, Str0 = 0, Wisdom = 0, Wisdom0 = 0, Dex = 0, Dex0 = 0, Con = 0, Con0 = 0;
    int32_t FreePoints = 0, SkillPoints = 0;
    uint64_t HunQiExp = 0;    // of soul vessels
    // Patk and PatkUp are the two ends of one range. Patk0 is added to Patk and Patk1 to PatkUp.
    float Patk = 0, PatkUp = 0, Patk0 = 0, Patk1 = 0, Pdef = 0, Pdef0 = 0;
    float Matk = 0, MatkUp = 0, Matk0 = 0, Matk1 = 0, Mdef = 0, Mdef0 = 0;
    float MaxHp = 0, MaxHp0 = 0, MaxMp = 0, MaxMp0 = 0;
    int32_t RateHit = 0, RateHit0 = 0, RateDog = 0, RateDog0 = 0;
    int32_t Luck = 0, Luck0 = 0, LuckDefeat = 0;
    float LuckDamage = 0, LuckDamage0 = 0, LuckDamageDefeat = 0, LuckDamageDefeat0 = 0;
    int32_t AntiFrz = 0, AntiFrz0 = 0, AntiPsn = 0, AntiPsn0 = 0;
    std::array<float, Elements> ElemAtk{}, ElemDef{};
    // Wash types run from 1 to 4, so five places let a type be the index itself.
    std::array<bool, 5> CanWash{};    // by the types of Wash
    bool Loaded = false;

    // Adds as unsigned because signed overflow is undefined in C++. INT32_MAX plus 1 gives
    // INT32_MIN, and ZelkAttribColumn::Correct takes such a negative for an overflow.
    static int32_t Total(int32_t base, int32_t bonus) { return int32_t(uint32_t(base) + uint32_t(bonus)); }    // wraps
    int32_t StrTotal() const { return Total(Str, Str0); }
    int32_t WisdomTotal() const { return Total(Wisdom, Wisdom0); }
    int32_t DexTotal() const { return Total(Dex, Dex0); }
    int32_t ConTotal() const { return Total(Con, Con0); }

    Base::Event<> Changed, WashListChanged;
    Base::Event<uint64_t> HunQiExpChanged;
    int32_t Updates = 0, AllotsSent = 0, WashesSent = 0;

    Base::Refusal Allot(int32_t str, int32_t wisdom, int32_t dex, int32_t con);
    // The types don't follow the order of Allot's parameters: wisdom is second there but type 4
    // here.
    Base::Refusal Wash(int32_t type);    // takes a point back: 1 strength, 2 dexterity, 3 constitution, 4 wisdom

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override { Loaded = false; }

private:
    void OnWashList(const Protocol::Game::SPackMessage& m);
    void OnHunQiExp(const Protocol::Game::SPackMessage& m);
    void OnSheet(const Protocol::Game::SPackMessage& m);
    void OnProps(const Net::PropUpdateEvent& e);
    bool Apply(const Net::PropValue& prop);
};

}
