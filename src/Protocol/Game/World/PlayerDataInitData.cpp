#include "Protocol/Game/World/PlayerDataInitData.h"

namespace Zelk::Protocol::Game {

void PlayerDataInitData::Fields(ArchiveFields& f)
{
    f(Version, InfoId, Cachet, WrestleVictoryNum, WrestleTotalNum, Exp, DebtExp, Stamina, StaminaMax, StaminaMax0, Hunger);
    f(Luck, Luck0, Luck1, MagicLuck, MagicLuck0, MagicLuck1, Patk, PatkUp, Patk0, Pdef, Pdef0, Matk, MatkUp, Matk0, Mdef);
    f(Mdef0, RateHit, RateHit0, MagicRateHit, MagicRateHit0, RateDog, RateDog0, MagicRateDog, MagicRateDog0, Amag, Amag0);
    f(GbhCus, GbhCus0);
    f.Bool32(FightState);
    f.Bool32(FightState0);
    f(RateStn, RateStn0, RateStn1, RateFrz, RateFrz0, RateFrz1, RatePsn, RatePsn0, RatePsn1, AntiStn, AntiStn0, AntiFrz);
    f(AntiFrz0, AntiPsn, AntiPsn0, Str, Str0, Wisdom, Wisdom0, Dex, Dex0, Con, Con0, StrWash, WisdomWash, DexWash, ConWash);
    f(Sex, Race, Pro, Kind, AttribPoint, SkillPoint, SkillPointWash, Money, DepotMoney, Equip, IntensStn0, IntensFrz0);
    f(IntensPsn0, Patk1, Matk1, GoldAttack, WoodAttack, WaterAttack, FireAttack, EarthAttack, GoldDefeat, WoodDefeat);
    f(WaterDefeat, FireDefeat, EarthDefeat, LuckDefeat, LuckDamage, LuckDamage0, LuckDamageDefeat, LuckDamageDefeat0);
    f(HunQiExp, AchievementNum, MasterVal, LieHunActiveNum, HunQiUpLevelNum, WinNum, DefeatNum, FlagLevelUpNum, AuguryLevel);
    f(ShoppingScore, AuguryNum, BlessingNum, WarehouseTabSwitch, EmptySASwallowDegreeNum, ReputationNum);
    f(IsFirstIntoReputation, IsFirstIntoNeedDelItem);
}

}
