#include "SelfTests/Trade/ZelkW5InceleTest.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Items/ZelkW5InspectModel.h"

namespace Zelk::SelfTests {

using Base::Format;
using Model = UI::ZelkW5InspectModel;

namespace {

struct TextRow {
    std::string_view Window, Item, Source;
    std::vector<uint32_t> Ids;    // of game texts
    std::string_view Text, Note;
};

// What the legacy dialogs call the captions of the attributes, in the order of the model.
constexpr std::array<std::string_view, 24> Captions = {"battle_caption",         "label_ShengMing",       "label_JiNeng",
                                                       "label_WuGong",           "label_FaGong",          "label_WuFang",
                                                       "label_FaFang",           "label_MingZhong",       "label_ShanBi",
                                                       "label_LiLiang",          "label_ZhiHui",          "label_TiZhi",
                                                       "label_MinJie",           "Gold_Damage",           "Wood_damage",
                                                       "water_damage",           "fire_damage",           "earth_damage",
                                                       "label_JiangHuaQiangDu",  "label_ChiHuanQiangDu",  "label_ShiDuQiangDu",
                                                       "label_JiangHuaKangXing", "label_ChiHuanKangXing", "label_ShiDuKangXing"};
static_assert(Captions.size() == Model::Rows.size());

std::string_view ValueFormat(std::string_view key)
{
    if (key == "power")
        return "FightAbility %d (sunucu)";
    if (key == "hp" || key == "mp")
        return "%d / %d (görünmeyen: max/max)";
    if (key == "patk" || key == "matk")
        return "alt - üst (int)";
    if (key == "luck" || key == "luckdef")
        return "%0.f";
    if (key == "luckdmg" || key == "luckdmgdef")
        return "(int) %d";
    return key.starts_with("anti") ? "%0.f%% (doldurulmayan int → 0%)" : "%d";
}

const TextRow Others[] = {
    {"PlayerAttribDlg", "gold_defeat … earth_defeat", "TxtRes", {63374}, "", "×5, element savunması"},
    {"PlayerAttribDlg", "text_*Middle", "kod", {}, "/ ve -", "Can / Mana «/», F. / B. Atak «-» (:2410-2413)"},
    {"PlayerAttribDlg",
     "RB_BaseEquip / BN_Chenghao / tab_fuben (+ PIC_RENWU, PIC_PLAYER_CHENGHAO, PIC_GEXING)",
     "resim",
     {},
     "",
     "incelemede gizli (:2233-2240) → W5'de sekme yok"},
    {"PlayerAttribDlg",
     "lable_zonghe / JiBenShuXing / JiChuShuXing / wuxingshuxing / TeShuShuXing",
     "TxtRes",
     {},
     "",
     "bölüm başlıkları gizli (:2403-2407) → W5'de ince ayraç çizgileri"},
    {"NewPlayerEquipDlg", "text_ZhiYe", "TxtRes", {7843, 7844, 7845, 7846, 2305, 19849}, "", "GLB_GetTextInfoByProfession"},
    {"NewPlayerEquipDlg", "text_XingMing / text_DengJi", "veri", {}, "", "sunucudan ad / seviye, 0xffcccccc ortalı"},
    {"NewPlayerEquipDlg",
     "PIC_PLAYER_DIWEN1 (satır başlıkları)",
     "resim",
     {},
     "AD · SN · LV · TP · ŞP",
     "resimden harfi harfine okundu (TxtRes yok) → W5 fontla, altın; AD = ad, SN = sınıf, LV = seviye, TP = tecrübe çubuğu, ŞP = "
     "text_shengyuzhi (incelemede boş)"},
    {"NewPlayerEquipDlg",
     "levelup (btn_palyer_Up)",
     "resim",
     {},
     "Lv UP",
     "resimden okundu; görünür ama pasif (SetWindowActive(FALSE) :2882) → W5 düğme, etkisiz"},
    {"NewPlayerEquipDlg", "expback / progress", "resim", {}, "", "incelemede hiç ayarlanmaz → boş W5 çubuk, yazısız"},
    {"NewPlayerEquipDlg", "ChildWin103-105 (BUTTON_PLAYER1-3)", "resim", {}, "", "yazısız takım taşları → içerik olarak kalır"},
    {"NewPlayerEquipDlg", "text_shengyuzhi / exppercent", "kod", {}, "(boş)", "incelemede hiç yazılmaz (Clear :2895)"},
    {"NewPlayerEquipDlg",
     "PIC_* yuvalar, PIC_Pet1-3",
     "resim",
     {},
     "",
     "yazısız: eşya simgeleri içerik olarak kalır; yuva / kilit W5 kit yuvası"},
    {"NewPlayerEquipDlg",
     "fashion_look_btn / equip_look_btn / *_mode_btn / pic_zhuangbei / pic_shizhuang",
     "resim",
     {},
     "",
     "gizli + pasif (:2851-2861) → W5'de yok"},
    {"NewPlayerEquipDlg", "fashion_enable_text", "TxtRes", {25597}, "", "gizli (:2838)"},
    {"PlayerFashionDressDlg",
     "fashion_mode_text / equip_mode_text",
     "TxtRes",
     {25594, 25599},
     "",
     "pencere hiç çizilmez (Render :3615-3618) → W5'de yok"},
    {"(imleç)", "Alt+C", "TxtRes", {Model::LookBall}, "", "kayan, MSG_BALL_SYSTEM"},
    {"(yasak sahne)", "", "TxtRes", {75926}, "", "SetRollMessage"}};

}

/// The window beside the legacy dialogs that it replaces: where each text comes from, and what became of it.
void ZelkW5InceleTest::ListTexts()
{
    const auto add = [this](const TextRow& row, const std::string& note) {
        std::vector<std::string> texts;
        for (const uint32_t id : row.Ids)
            texts.push_back(UI::ZelkNoticeOut::T(id));
        Check(std::ranges::count(texts, "") == 0, Format("metin tablosu: {0} {1}", row.Window, row.Item));
        Row({std::string(row.Window), std::string(row.Item), std::string(row.Source), List(row.Ids, " / "),
             row.Ids.empty() ? std::string(row.Text) : Base::Join(texts, " / "), note});
    };
    Row({"pencere", "öğe", "kaynak", "TxtRes", "metin", "not"});
    add({"PlayerAttribDlg", "pic_002 (JIAOSETPO)", "resim", {Model::Title}, "", ""},
        "başlık resmi = kendi karakter penceresinin resmi → W5 başlık (W5.WIN.CHARACTER)");
    for (size_t i = 0; i < Captions.size(); i++)
        add({"PlayerAttribDlg", Captions[i], "TxtRes", {Model::Rows[i].Label}, "", ""},
            Format("etiket 0xff99cccc; değer: {0}", ValueFormat(Model::Rows[i].Key)));
    for (const TextRow& row : Others)
        add(row, std::string(row.Note));
}

}
