/*
 * Writes the text table of the inspection test, one row per legacy control or group of controls,
 * with its source, its game text ids and the wording they give. The attribute captions are paired
 * by index with the model's rows and also compared with the labels in the live window; the
 * remaining rows are fixed data. ListTexts reads the window through Window(), so it can run only
 * once that window has been built, and Steps calls it last.
 */
#include "SelfTests/Trade/ZelkW5InceleTest.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "SelfTests/Judges.h"
#include "UI/Items/ZelkW5InspectModel.h"
#include "UI/Items/ZelkW5InspectWin.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::SelfTests {

using Base::Format;
using Model = UI::ZelkW5InspectModel;

namespace {

struct TextRow {
    std::string_view Window, Item, Source;
    // When this has entries, the table shows the looked-up wordings and Text is ignored; when it
    // is empty, Text is printed as it stands.
    std::vector<uint32_t> Ids;    // of game texts
    // Note is read only for the rows in Others. The title and caption rows leave it empty and hand
    // their note to add separately.
    std::string_view Text, Note;
};

// What the legacy dialogs call the captions of the attributes, in the order of the model, and what they say.
constexpr std::array<std::pair<std::string_view, uint32_t>, 24> Captions = {
    {{"battle_caption", 63372},        {"label_ShengMing", 6995},
     {"label_JiNeng", 6768},           {"label_WuGong", 3971},
     {"label_FaGong", 3979},           {"label_WuFang", 4002},
     {"label_FaFang", 3995},           {"label_MingZhong", 4000},
     {"label_ShanBi", 3976},           {"label_LiLiang", 4001},
     {"label_ZhiHui", 3996},           {"label_TiZhi", 3994},
     {"label_MinJie", 3969},           {"Gold_Damage", 63373},
     {"Wood_damage", 63373},           {"water_damage", 63373},
     {"fire_damage", 63373},           {"earth_damage", 63373},
     {"label_JiangHuaQiangDu", 63375}, {"label_ChiHuanQiangDu", 63376},
     {"label_ShiDuQiangDu", 63377},    {"label_JiangHuaKangXing", 63378},
     {"label_ChiHuanKangXing", 63379}, {"label_ShiDuKangXing", 63380}}};
// This guards the length, not the order. Swapped entries still compile and are caught only by the
// caption comparison in ListTexts, which can't tell the five entries sharing 63373 apart.
static_assert(Captions.size() == Model::Rows.size());

// The result is only wording for the note column; no value is ever formatted with it. Keys without
// a case of their own reach the last line, where antifrz gets the percent form by its prefix and
// el3 the plain %d.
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
    // The note is a parameter of its own because the caption notes are put together at run time,
    // while the row holds only views.
    const auto add = [this](const TextRow& row, const std::string& note) {
        std::vector<std::string> texts;
        for (const uint32_t id : row.Ids)
            texts.push_back(UI::ZelkNoticeOut::T(id));
        // An id that gives an empty text fails here, but its row is still written. Rows without
        // ids have nothing to look up and pass.
        Check(std::ranges::count(texts, "") == 0, Format("metin tablosu: {0} {1}", row.Window, row.Item));
        // Ids and wordings are joined with the same separator, so the second id in "25594 / 25599"
        // belongs to the second wording in the next column.
        Row({std::string(row.Window), std::string(row.Item), std::string(row.Source), List(row.Ids, " / "),
             row.Ids.empty() ? std::string(row.Text) : Base::Join(texts, " / "), note});
    };
    // The six headings must keep the order in which add fills its cells.
    Row({"pencere", "öğe", "kaynak", "TxtRes", "metin", "not"});
    add({"PlayerAttribDlg", "pic_002 (JIAOSETPO)", "resim", {Model::Title}, "", ""},
        "başlık resmi = kendi karakter penceresinin resmi → W5 başlık (W5.WIN.CHARACTER)");
    // Faulty keys are collected first, so that a single check can name them together.
    std::vector<std::string> wrong;
    for (size_t i = 0; i < Captions.size(); i++) {
        const auto& [control, text] = Captions[i];
        const std::string key(Model::Rows[i].Key);
        add({"PlayerAttribDlg", control, "TxtRes", {text}, "", ""}, Format("etiket 0xff99cccc; değer: {0}", ValueFormat(key)));
        // The row is found by its node name, "Satir_" and the model's key. If the row or its "Ad"
        // child is missing, the key counts as wrong.
        const auto line = Window().Win->Rect()->MyNode().FindDeep("Satir_" + key);
        const auto caption = line ? line->FindChild("Ad") : nullptr;
        // Both sides come from the game's text table, so a change of wording there does not break
        // the check; a label with another id's text does.
        if (!caption || caption->Find<Engine::Ui::Label>()->ShownText() != UI::ZelkNoticeOut::T(text))
            wrong.push_back(key);
    }
    Check(wrong.empty(), "nitelik satırlarının adları" + Judges::Named(wrong));
    for (const TextRow& row : Others)
        add(row, std::string(row.Note));
}

}
