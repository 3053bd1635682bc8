#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"

namespace Zelk::Protocol::Game {

/// The own character's numbers, in wire order. A digit at the end marks a base value, `Wash` the points that were reset,
/// `Rate`, `Anti` and `Intens` the chance, resistance and strength of stunning, freezing and poison.
struct PlayerDataInitData : ArchiveRecord<PlayerDataInitData> {
    static constexpr size_t WireSize = 474;
    static constexpr uint32_t CurrentVersion = 1000;
    static constexpr size_t ExpAt = 20, MoneyAt = 308, DepotMoneyAt = 312, EquipAt = 320;    // for who needs no more

    uint32_t Version = CurrentVersion, InfoId = 0, Cachet = 0, WrestleVictoryNum = 0, WrestleTotalNum = 0;
    uint64_t Exp = 0, DebtExp = 0;
    float Stamina = 0, StaminaMax = 0, StaminaMax0 = 0, Hunger = 0;
    int32_t Luck = 0, Luck0 = 0, Luck1 = 0, MagicLuck = 0, MagicLuck0 = 0, MagicLuck1 = 0;
    float Patk = 0, PatkUp = 0, Patk0 = 0, Pdef = 0, Pdef0 = 0, Matk = 0, MatkUp = 0, Matk0 = 0, Mdef = 0, Mdef0 = 0;
    int32_t RateHit = 0, RateHit0 = 0, MagicRateHit = 0, MagicRateHit0 = 0, RateDog = 0, RateDog0 = 0, MagicRateDog = 0,
            MagicRateDog0 = 0;
    float Amag = 0, Amag0 = 0, GbhCus = 0, GbhCus0 = 0;
    bool FightState = false, FightState0 = false;
    int32_t RateStn = 0, RateStn0 = 0, RateStn1 = 0, RateFrz = 0, RateFrz0 = 0, RateFrz1 = 0, RatePsn = 0, RatePsn0 = 0,
            RatePsn1 = 0, AntiStn = 0, AntiStn0 = 0, AntiFrz = 0, AntiFrz0 = 0, AntiPsn = 0, AntiPsn0 = 0, Str = 0, Str0 = 0,
            Wisdom = 0, Wisdom0 = 0, Dex = 0, Dex0 = 0, Con = 0, Con0 = 0, StrWash = 0, WisdomWash = 0, DexWash = 0, ConWash = 0,
            Sex = 0, Race = 0, Pro = 0, Kind = 0, AttribPoint = 0, SkillPoint = 0, SkillPointWash = 0;
    uint32_t Money = 0;
    uint64_t DepotMoney = 0;
    uint32_t Equip = 0;
    int32_t IntensStn0 = 0, IntensFrz0 = 0, IntensPsn0 = 0;
    float Patk1 = 0, Matk1 = 0, GoldAttack = 0, WoodAttack = 0, WaterAttack = 0, FireAttack = 0, EarthAttack = 0, GoldDefeat = 0,
          WoodDefeat = 0, WaterDefeat = 0, FireDefeat = 0, EarthDefeat = 0;
    int32_t LuckDefeat = 0;
    float LuckDamage = 0, LuckDamage0 = 0, LuckDamageDefeat = 0, LuckDamageDefeat0 = 0;
    uint64_t HunQiExp = 0;
    uint32_t AchievementNum = 0, MasterVal = 0, LieHunActiveNum = 0, HunQiUpLevelNum = 0, WinNum = 0, DefeatNum = 0;
    int32_t FlagLevelUpNum = 0, AuguryLevel = 0, ShoppingScore = 0, AuguryNum = 0, BlessingNum = 0;
    uint16_t WarehouseTabSwitch = 0;
    uint32_t EmptySASwallowDegreeNum = 0;
    int32_t ReputationNum = 0, IsFirstIntoReputation = 0, IsFirstIntoNeedDelItem = 0;

    void Fields(ArchiveFields& f);
};

}
