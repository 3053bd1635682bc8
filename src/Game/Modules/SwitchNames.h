#pragma once

#include <array>
#include <string_view>

namespace Zelk::Game {

/// The switches of a server, in the order in which it numbers them.
inline constexpr std::array<std::string_view, 240> SwitchNames = {
    "Kindred", "Shop", "Corps", "Gather_System", "IsWriteLogToMySql", "IsOpenFB", "IsReaseFB", "BuyBack_System", "ChatAll",
    "ChatTeam", "ChatCorps", "ChatKindred", "ChatShout", "ChatGate", "ChatZone", "ChatEnounce", "ChatEnounceEx", "DropByPK",
    "ChangeGate", "BroadcastBossAppear", "SendBigPack", "SendMoveStopMsg", "FuwenSend", "MaterialCompose", "canStall",
    "OfflineExp", "Stimulation", "PriseEnergy", "OnlinePrise", "QuestionItem", "OpenHufu", "EnableSaveFile", "AutoItemUnit",
    "OpenPetSys", "SendWarnningFromGate", "OpenAfterEnterRoomMsg", "IsOpenSuberBox", "OpenGiftByMainDB", "IsOpenTrade",
    "OpenHonorSort", "IsRecordGMPlayerInfo", "OpenChangeGold", "OpenHugeAward", "ZTLUpdateItem", "ZTLCompoundItem",
    "ZTLDecompouseItem", "ZTLCheckupItem", "AutoKill", "BroadcastTVMsg", "PlayerSkillStudy", "PlayerTeam", "ApplyFriend",
    "CanTradeMoney", "CanTradeGold", "CanIndulge", "OpenNetLog", "OpenDropMaxControl", "QuestionGame", "RebuildWorldserver",
    "SendSaveFileWarning", "OpenChangeSys", "OpenBindGold", "OpenBindShop", "FashionDressEffectEnable", "RecordAllNetLog",
    "ResetSkillPoint", "UniversalBag", "DealBattleData", "OpenBattleGame", "OpenTeamNeedPick", "OpenTeamTurnPick",
    "OpenHPMaxCalc", "OpenMPMaxCalc", "OptimizeRideCmd", "OpenBattlePublicMessage", "OpenBattlePublicMessgaeOver3",
    "AutoKillMonster", "BattleSubScore", "OpenUpDateBoundBoxInserver", "CORPSCHATOVERSERVER", "OpenImprintItem",
    "UseSimpleQuestionGame", "PetBag", "OpenHireTeam", "BattleScoreExchangeItem", "GameCurrencyDBStatistic", "OccupyNpc",
    "Curseitem", "PurifyItem", "SmeltStoneCompose", "EquipDissolve", "CloneSceneLoadBuilding", "CorpsPeriod2", "TransferItem",
    "MulTransferItem", "ShenHuaSys", "DelEffectByDie", "CityBattle", "DepotOpMoney", "CorpsActivitySort", "CorpsGiveLeader",
    "EquipRefineCopy", "SubEffectLevelComp", "EquipAdvanceUpdate", "EnounceEXLargeRose", "LinsShiSuccessUp",
    "JingShiSuccessUp", "MoonFestival", "NationalDay", "CheckCityBattleOldData", "LgcMaterialCompose", "LgcComposeSword",
    "CimeliaComposeRollback", "FollowPet", "AllotRollPoint", "AddHpLock", "EquipCard", "OccupyBoss", "CheckPackageNum",
    "BufferBegetSkill", "ServerEvent", "ResetInvalidEffect", "SPLEvent", "ActiveDefense", "SequencePacketCheck",
    "EnterGameRestrictCheck", "PetTask", "VipCardFun", "HonorSortProf", "HonorSortCorps", "ReputeSystem",
    "ReputeMedalOperate", "OccuptBossReEngage", "LockPlayerFun", "MailSystem", "Horse_LevelUp", "CorpsScene",
    "TianMo_Transmittal", "BOSSTrumpBuy", "ForceSoftKey", "CrossBattle", "ClearCardEx", "DepotPwdKick",
    "NiTianShenDianHuoDong", "NewYearEvent_SnowMan", "NewYearEvent_JiXiangRuYi", "NewYearEvent_NianShou",
    "NewYearEvent_XinNianZhiSheng", "NewYearEvent_YaSuiQian", "SceneFirework", "NewYearEvent_Snow", "HeartBeatCheck",
    "LimitePlayerAttribute", "MasterTaskSwitch", "ZhenFaSwitch", "NewFuBenStrategy", "OpenCorpsHousecarl", "JiuDianSwitch",
    "KeZhanSwitch", "MiJingShiLianSwitch", "FengYaoSwitch", "TaoFanSwitch", "DaTiSwitch", "HaiDaoDuoBaoSwitch",
    "CangKuKuoChongSwitch", "PayPerDaySwitch", "GiftPerDaySwitch", "GemComposeSwitch", "LieHunZhilvSwitch", "QIMaHuanZhuang",
    "MasterExchange", "QXCityBattle", "QXShaPoLang", "QXJingShiUpLevel", "HonorZCUpdateName", "MoZuRuQinSwitch",
    "WuXingZhenSwitch", "LaoBingRongYuSwitch", "DianShiChengJinSwitch", "YeWaiBossSwitch", "KuaZhanQuChatSwitch",
    "WaBaoSwitch", "QXImpartSwitch", "TermlessSingleCloneSwitch", "DragonTigerPKSwitch", "FollowPetSentMsg",
    "HuoDongCaiDengMi", "HuoDongYueBingZhiZuo", "HuoDongBaoXiangLuanDou", "HuoDongKuaiLeQianDao", "GuoQingActivity",
    "JingShiZhuLingSwitch", "VipPetSwitch", "PetShowSwitch", "VipPetChangNameSwitch", "FlagLevelUp", "MirrorOfTown",
    "XingHunUpLevelSwitch", "XingHunEquipSwitch", "ChristEvent_All", "ChristEvent_Snowman", "ChristEvent_Orison",
    "ChristEvent_Card", "ChristEvent_Boss", "ChristEvent_Cook", "LookStarSwitch", "ResetADEffect", "MainTaskTrans",
    "SpringFestivalPoker", "SpringFestivalMonster", "SpringFestivalNian", "SpringFestivalPacket", "HaiTanShiBeiSwitch",
    "SceneLimit", "NpcCommonCompoud", "WingUpdate", "GemBlessingLeveUp", "Mirror7", "SpiderSilk", "DragonBoatFestival",
    "RealEquipUpdate", "RealEquipReupdate", "LetteryDraw", "NewZoneNewPlayer", "NewZoneNewPlayer2", "AwardWords",
    "SA_Growing", "SA_COMPOUD", "SA_EVOLVE", "Tortoise_jiangdu", "Tortoise_xiangmota", "UnbindItem", "LittleBossForExp",
    "SoulAnimal", "StarPlan", "WearHouse", "AddWearHouse", "OpenApex", "SAbdge_Equip", "EXP_Store",
};

}
