#include "Features/Forge/ZelkJiLian.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Refusal.h"
#include "Base/Text.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/World/PlayerDataInitData.h"

namespace Zelk::JiLian {

using Base::Format;
using Base::Refusal;
using UI::ZelkNoticeOut::T;
using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;
namespace ZelkNotice = UI::ZelkNotice;

namespace {

using CodeTexts = std::initializer_list<std::pair<int32_t, uint32_t>>;

uint32_t TextIdIn(CodeTexts texts, int32_t code, uint32_t otherwise = 0)
{
    const auto found = std::ranges::find(texts, code, &std::pair<int32_t, uint32_t>::first);
    return found == texts.end() ? otherwise : found->second;
}

}

int32_t ZelkJiLian::CompLevel(int32_t id, int32_t starLevel, int32_t& sideStarLevel, int32_t& composeCount, int32_t& masterLevel,
                              int32_t& expUsed)
{
    return HousecarlRules::CompLevel(MatchRows, MatchSpirits, id, starLevel, sideStarLevel, composeCount, masterLevel, expUsed);
}

ZelkJiLian::StarRule ZelkJiLian::RuleOf(const ItemPtr& cimelia)
{
    StarRule rule;
    if (const ItemHireInfo* pet = HireOf(cimelia))
        CompLevel(cimelia->ExcelId, pet->StarLevel, rule.SideStar, rule.Refinings, rule.MasterLevel, rule.ExpUsed);
    return rule;
}

void ZelkJiLian::SetMatchTable(std::vector<HousecarlMatchRow> rows, HousecarlSpirits spirits)
{
    MatchRows = std::move(rows);
    MatchSpirits = std::move(spirits);
}

int32_t ZelkJiLian::RollbackLimit() { return Game::ZelkFormulaCfg::Get("CimeliaCompRollbackLimit"_key, 0); }

Refusal ZelkJiLian::Compose(const ItemPtr& main, const ItemPtr& side)
{
    if (!Link.InWorld)
        return "oyunda değil";
    if (!IsCimelia(main) || !IsCimelia(side))
        return "iki ruh kabı gerekli";
    if (main->Erid == side->Erid)
        return "ana ve yan aynı";
    if (ComposeFlag() == false)
        return "arıtma açılmadı (özel bayrak 13 yok)";
    SendCompose(main->Erid, side->Erid);
    Ev(Format("COMPOSE #{0} + #{1} (sunucuda veri yok → sessiz ret beklenir)", main->Erid, side->Erid));
    return {};
}

bool ZelkJiLian::ComposeRaw(uint32_t main, uint32_t side)
{
    if (!Link.InWorld)
        return false;
    SendCompose(main, side);
    Ev(Format("COMPOSE #{0} + #{1}", main, side));
    return true;
}

void ZelkJiLian::SendCompose(uint32_t main, uint32_t side)
{
    Link.Raw(FMI_CTOS_ER_HOUSECARL_BASE_OPERATOR, JiLianOp::Compose, None, None, ArchiveExtensions::Pack(main, side),
             Format("arıtma #{0} + #{1}", main, side));
}

void ZelkJiLian::CloseCompose()
{
    if (Link.InWorld)
        Link.Raw(FMI_CTOS_ER_CLOSEDLG, ComposeCloseDlg, None, None, {}, "祭炼 sayfası kapandı (4553 {26})");
}

void ZelkJiLian::OnRefiningMessage(const Message& m)
{
    if (m.Cmd == FMI_STOC_HOUSECARL_MATCHING_DATA) {
        try {
            std::tie(MatchRows, MatchSpirits) = HousecarlMessages::ParseMatchRows(m.Data);
            Ev(Format("13817 eşleme tablosu: {0} satır, {1} ruh", MatchRows.size(), MatchSpirits.size()));
        } catch (const std::exception& error) {
            Base::Log::Info("[ZELK-SYS] 13817 eşleme tablosu okunamadı: {0}", error.what());
        }
    } else if (m.Cmd == FMI_STOC_INIT_PLAYERDATA) {
        try {
            ArchiveReader r(m.Data);
            PlayerDataInitData sheet;
            sheet.Read(r);
            HunQiUpLevelNum = int32_t(sheet.HunQiUpLevelNum);
        } catch (const std::exception&) {    // the character's own module tells of it
        }
    } else if (m.Cmd == FMI_STOC_GS_UPDATEHUNQIUNLEVELNUM) {
        HunQiUpLevelNum = m.Para1;
        Ev(Format("13260 günlük 祭炼 sayacı {0}", HunQiUpLevelNum));
    } else if (m.Cmd == FMI_STOC_CIMELIA_COMPRB_RESULT) {
        const std::string text = RollbackText(m.Para1);
        Ev(Format("13902 {{{0}}} {1}", m.Para1, text), m.Para1 != 0);
        Tell(ZelkNotice::Kind::Floating, "jilian", text, ZelkNotice::Key(RollbackTextId(m.Para1), "I.SAFLASTIRMA_GERI.SONUC"));
    }
}

void ZelkJiLian::OnRefined(const Message& m)
{
    const bool counts = m.Para1 == JiLianOp::Compose;
    if (m.Data.size() < JiLianMessages::Refined::Size) {
        HunQiUpLevelNum += counts;
        return;
    }
    const auto refined = JiLianMessages::Refined::FromBytes(m.Data);
    const ItemPtr item = Items.Find(refined.Erid);
    ItemHireInfo* const pet = HireOf(item);
    if (!pet)
        return;
    pet->ComposeSucNumb = refined.Successes;
    pet->ComposeTotalNumb = refined.Total;
    pet->PiPeiNum = refined.Matches;
    pet->EfMatchNum = refined.EffectMatches;
    Ev(Format("13790 {{{0}}} 祭炼 sonucu #{1}: {2}/{3}, eşleşme {4}", m.Para1, item->Erid, refined.Successes, refined.Total,
              refined.Matches));
    HunQiUpLevelNum += counts;
    ComposeDone.Raise(item);
}

void ZelkJiLian::OnStar(const JiLianMessages::Reply& reply)
{
    const ItemPtr item = reply.Erid ? Items.Find(*reply.Erid) : nullptr;
    ItemHireInfo* const pet = HireOf(item);
    if (!pet || pet->StarLevel == INT32_MAX)
        return;
    pet->StarLevel++;
    pet->ComposeSucNumb = 0;
    pet->EfMatchNum = {};
    Ev(Format("13790 {{{0}}} yıldız #{1} → {2}", reply.Op, item->Erid, pet->StarLevel));
    const bool pastLimit = reply.Op == OpNoStarLevelLimit;
    StarUp.Raise(item, pastLimit);
    if (pastLimit)
        Tell(ZelkNotice::Kind::Warning, "pangu", NoLimitStarText(item->ExcelId, pet->StarLevel),
             ZelkNotice::Key(NoLimitStarTextId, "I.PANGU.YILDIZ"));
}

std::string ZelkJiLian::NoLimitStarText(int32_t id, int32_t star)
{
    const Items::ZelkItemTipRow* row = Items::ZelkItemTipData::Get(id);
    const std::string type = row && row->AttackParam > 0 ? Game::ZelkTexts::NpcName(uint32_t(row->AttackParam)) : "";
    return ZelkNotice::Text(NoLimitStarTextId, {ZelkNotice::Text(TypeDesFormatId, {type}), star, int64_t(star) + 1});
}

uint32_t ZelkJiLian::RollbackTextId(int32_t code) { return TextIdIn({{0, 21271}, {1, 42900}, {2, 21274}}, code); }

std::string ZelkJiLian::RollbackText(int32_t code, int32_t limit)
{
    return Base::Replace(T(RollbackTextId(code)), "&001", std::to_string(limit < 0 ? RollbackLimit() : limit));
}

uint32_t ZelkJiLian::ErrorTextId(int32_t error)
{
    return TextIdIn({{1, 3286},    {2, 3309},    {3, 3334},    {4, 3330},    {9, 3273},    {10, 3932},   {11, 3915},
                     {12, 3931},   {13, 3916},   {14, 3912},   {15, 4078},   {16, 6741},   {17, 6756},   {18, 6740},
                     {19, 6778},   {20, 6745},   {21, 6758},   {22, 6759},   {23, 6764},   {24, 6760},   {25, 6728},
                     {26, 6774},   {27, 7353},   {28, 7347},   {29, 8570},   {125, 53313}, {126, 53327}, {127, 53322},
                     {128, 53315}, {129, 53325}, {130, 53249}, {131, 53321}, {132, 53243}, {139, 10697}, {140, 10699},
                     {141, 10709}, {142, 25088}},
                    error);
}

uint32_t ZelkJiLian::ComposeErrorTextId(int32_t error)
{
    constexpr uint32_t anyOther = 3786;
    return TextIdIn({{0, 0},      {101, 3285},  {102, 3325},  {103, 3305}, {104, 3278}, {105, 3297}, {106, 3322}, {107, 3326},
                     {108, 3335}, {109, 3316},  {110, 3287},  {111, 3337}, {112, 3317}, {113, 3302}, {114, 4112}, {115, 4109},
                     {116, 4074}, {117, 6738},  {118, 6780},  {119, 6722}, {120, 6735}, {121, 6795}, {122, 6752}, {123, 4079},
                     {124, 7050}, {133, 53244}, {134, 53242}, {135, 9344}, {136, 9343}, {137, 9340}, {147, 9340}},
                    error, anyOther);
}

std::string ZelkJiLian::ErrorText(int32_t error) { return T(ErrorTextId(error)); }
std::string ZelkJiLian::ComposeErrorText(int32_t error)
{
    return Base::Replace(T(ComposeErrorTextId(error)), "%d", std::to_string(error));
}

ZelkJiLian::Notice ZelkJiLian::ReturnText(int32_t op, int32_t success, int32_t error)
{
    if ((success == 1 && error == 0) || ZelkQianKun::IsBagOp(op))
        return {};
    if (op == JiLianOp::Compose || op == JiLianOp::GetMatchingInfo)
        return {ComposeErrorText(error), ComposeErrorTextId(error), "I.PANGU.ARITMA"};
    return {ErrorText(error), ErrorTextId(error), "I.PANGU.HATA"};
}

void ZelkJiLian::ShowReturnText(int32_t op, int32_t success, int32_t error)
{
    const Notice notice = ReturnText(op, success, error);
    UI::ZelkNoticeOut::Show(ZelkNotice::Kind::Warning, "pangu", notice.Text, ZelkNotice::Key(notice.TextId, notice.Rule));
}

}
