/*
 * Writes the text files that tie figures and their clips to professions, people, monsters, mounts
 * and items. The tables Classes, Locals and Mounts drive the work: their figure names are looked
 * up with Of, and clips by the ending of their name with Find or Clip. Write makes the controllers
 * and gathers the mount rows in loops, then saves the catalogs, most of them built by a method of
 * their own. Some numbers have to agree between the files, such as the ids 900 to 902 in Stances
 * and Seats.
 */
#include "Catalogs.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Text.h"
#include "Beast.h"
#include "GameData/Tables/NpcTable.h"

#include <algorithm>

namespace Figures {

namespace Base = Zelk::Base;
using Base::Format;

namespace {

// Several professions may share a row, and the first of them is the one that can get a button. The
// numbers are also indexes in Whips, so they have to stay from 0 to 15, and a profession belongs
// in one row.
struct Class {
    const char* Figure;
    std::vector<int> Professions;
    const char *Key, *Name;
    bool Woman, Playable;
    float Range;
};
const std::vector<Class> Classes{
    {"C_ZhuJue_NanZhanShi_001", {9}, "bn_huben_nan", "Muhafız", false, true, 2.5f},
    {"C_ZhuJue_NanFaShi_001", {12}, "bn_jitian_nan", "Gök Büyücüsü", false, true, 14},
    {"C_ZhuJue_NvYiSheng_001", {2}, "bn_luosha_nv", "Şifacı", true, true, 12},
    {"C_ZhuJue_HuoFaShi_001", {5, 13}, "bn_moushi_nv", "Kızıl Büyücü", true, true, 14},
    {"C_ZhuJue_NvQuanShi_001", {0, 8}, "bn_fengying_nv", "Dövüşçü", true, true, 2},
    {"C_ZhuJue_NvZhanShi_001", {1}, "bn_hubenn_nv", "Muhafız", true, false, 2.5f},
    {"C_ZhuJue_NvFaShi_001", {4}, "bn_jitian_nv", "Gök Büyücüsü", true, false, 14},
    {"C_ZhuJue_NanYiSheng_001", {10}, "bn_luosha_nan", "Şifacı", false, false, 12},
};

// Art is the number that rows of the NPC table refer to. A figure can stand under several, as
// Ruh_001 does under 217, 309 and 1669, with another type or speed.
struct Local {
    int Art;
    const char *Figure, *Type;
    float Height, Walk, Run;    // metres a second that its clips go by themselves
};
const std::vector<Local> Locals{
    {201, "Sakin_Hanci_001", "FUNC_NPC", 1.8f, 1.7f, 5.4f},
    {202, "Sakin_Tuccar_001", "FUNC_NPC", 1.8f, 1.7f, 5.4f},
    {203, "Sakin_Ihtiyar_001", "FUNC_NPC", 1.75f, 1.7f, 5.4f},
    {204, "Sakin_Cicekci_001", "FUNC_NPC", 1.7f, 1.7f, 5.4f},
    {205, "Sakin_Nobetci_001", "FUNC_NPC", 1.85f, 1.7f, 5.4f},
    {206, "Sakin_Ciftci_001", "FUNC_NPC", 1.8f, 1.7f, 5.4f},
    {207, "Sakin_Demirci_001", "FUNC_NPC", 1.85f, 1.7f, 5.4f},
    {208, "Sakin_Otaci_001", "FUNC_NPC", 1.7f, 1.7f, 5.4f},
    {209, "Sakin_Zanaatkar_001", "FUNC_NPC", 1.7f, 1.7f, 5.4f},
    {210, "Sakin_Depocu_001", "FUNC_NPC", 1.7f, 1.7f, 5.4f},
    {211, "Sakin_Katip_001", "FUNC_NPC", 1.8f, 1.7f, 5.4f},
    {212, "Sakin_SenlikBasi_001", "FUNC_NPC", 1.8f, 1.7f, 5.4f},
    {213, "Sakin_Muneccim_001", "FUNC_NPC", 2.0f, 1.7f, 5.4f},
    {214, "Sakin_Tellal_001", "FUNC_NPC", 1.85f, 1.7f, 5.4f},
    {215, "Sakin_KilicUstasi_001", "FUNC_NPC", 1.85f, 1.7f, 5.4f},
    {216, "Sakin_Usta_001", "FUNC_NPC", 1.85f, 1.7f, 5.4f},
    {217, "Ruh_001", "FUNC_NPC", 1.7f, 1.7f, 5.4f},
    {218, "Masal_Tunel_001", "FUNC_NPC", 2.7f, 1, 1},
    {301, "Canavar_Kurt_001", "MONSTER", 1.0f, 0.7f, 5.5f},
    {302, "Canavar_YabanDomuzu_001", "MONSTER", 0.95f, 0.6f, 4.6f},
    {303, "Canavar_Haydut_001", "MONSTER", 1.85f, 1.7f, 5.4f},
    {304, "Canavar_Reis_001", "MONSTER", 1.85f, 1.7f, 5.4f},
    {305, "Canavar_Golge_001", "MONSTER", 1.85f, 1.7f, 5.4f},
    {306, "Canavar_Talebe_001", "MONSTER", 1.85f, 1.7f, 5.4f},
    {307, "Canavar_AtesDansci_001", "MONSTER", 1.75f, 1.7f, 5.4f},
    {308, "Canavar_TasDev_001", "MONSTER", 1.9f, 1.7f, 5.4f},
    {309, "Ruh_001", "MONSTER", 1.7f, 1.7f, 5.4f},
    {310, "Karabasan_001", "MONSTER", 1.7f, 1.7f, 5.4f},
    {311, "Evcil_Tilki_001", "MONSTER", 0.55f, 0.4f, 3.4f},
    {312, "Kervan_Araba_001", "MONSTER", 2.1f, 1.6f, 7},
    {313, "Masal_DevGozu_001", "MONSTER", 1.4f, 1, 1},
    {314, "Masal_DevBurnu_001", "MONSTER", 1.7f, 1, 1},
    {315, "Masal_DevKulagi_001", "MONSTER", 1.7f, 1, 1},
    {316, "Masal_DevAgzi_001", "MONSTER", 1.4f, 1, 1},
    {317, "Masal_Gong_001", "MONSTER", 1.8f, 1, 1},
    {318, "Canavar_Solucan_001", "MONSTER", 0.5f, 0.5f, 2},
    {1472, "Canavar_Haydut_001", "MONSTER", 1.85f, 1.7f, 5.4f},
    {1669, "Ruh_001", "GHOST_NPC", 1.7f, 0, 0},
    {3069, "Evcil_Tilki_001", "MONSTER", 0.55f, 0.4f, 3.4f},
};

// Run is an ending for Clip to match: a mount that flies names the clip made by AddWings. RunLevel
// is written as it stands, without the conversion from metres a second that NpcMoves does.
struct Mount {
    int Whip;
    const char *Figure, *Run;    // how the clip of its fastest pace ends
    int RunLevel;
    float Seconds;    // to get on
    bool Flies;
};
const std::vector<Mount> Mounts{
    {450006, "Binek_Tulpar_001", "_FeiXing_001", 24, 2, true},
    {450009, "Binek_At_001", "_Pao_001", 18, 3, false},
    {450010, "Binek_Yagiz_001", "_Pao_001", 22, 2, false},
    {450020, "Binek_Tulpar_001", "_FeiXing_001", 24, 2, true},
};
constexpr int RiderActor = 190;    // as high as somebody in the saddle

// References in the catalogs and the controller files that Write saves both use this path, so they
// agree. A rider keeps the path of the figure on foot and has a name of its own for controller and
// stances.
std::string Path(const Figure& figure) { return "Figures/" + figure.Name; }
std::string Rider(const Figure& figure) { return figure.Name + "_Binici"; }

}

Catalogs::Catalogs(const std::vector<Figure>& figures) : _figures(figures) {}

// Compares whole names. A wrong name in the tables throws, which stops the export instead of
// leaving a dead reference in a catalog.
const Figure& Catalogs::Of(std::string_view name) const
{
    const auto figure = std::find_if(_figures.begin(), _figures.end(), [&](const Figure& each) { return each.Name == name; });
    if (figure == _figures.end())
        throw Base::MissingKey("no figure " + std::string(name));
    return *figure;
}

// Returns the first clip that ends this way, or null. Begin the ending with an underscore:
// _HuXi_001 then doesn't match a name that ends in _QiChengHuXi_001.
const Take* Catalogs::Find(const Figure& figure, std::string_view ending) const
{
    for (const Take& take : figure.Takes)
        if (take.Name.ends_with(ending))
            return &take;
    return nullptr;
}

// For clips that have to exist, where Find is for those that may be absent.
std::string Catalogs::Clip(const Figure& figure, std::string_view ending) const
{
    const Take* take = Find(figure, ending);
    if (!take)
        throw Base::MissingKey(Format("{0} has no clip {1}", figure.Name, ending));
    return take->Name;
}

// ---- controllers

std::string Catalogs::PlayerController(const Figure& figure, bool rides) const
{
    std::string text = "bools [Kos]\nstates [\n";
    // Doubled braces in a Format string come out as single ones. next is passed as an argument, so
    // its text is written with single braces.
    const auto state = [&](const char* name, const char* clip, const char* next) {
        text += Format("    {{ name {0}, clip \"{1}#{2}\", next [{3}] }}\n", name, Path(figure), Clip(figure, clip), next);
    };
    // Shared by the three attacks: Kos breaks one off, otherwise it goes back to Bekle after 0.86.
    constexpr const char* over = "{ to Kos, when Kos, fade 0.12 }, { to Bekle, after 0.86, fade 0.2 }";
    state("Bekle", rides ? "_QiChengHuXi_001" : "_ZhanDouHuXi", "{ to Kos, when Kos, fade 0.12 }");
    state("Kos", rides ? "_QiChengPao_001" : "_Pao_001", "{ to Bekle, unless Kos, fade 0.15 }");
    state("Bin", "_QiCheng_001", "");
    // A rider shares the model but gets seated clips above, and neither attacks nor the state
    // Olum.
    if (!rides) {
        state("Saldir1", "_GongJi_001", over);
        state("Saldir2", "_GongJi_002", over);
        state("Saldir3", "_GongJi_003", over);
        state("Olum", "_SiWang_001", "");
    }
    return text
           + Format("]\nclips [\"{0}\"]\nafterClips [{{ to Kos, when Kos, fade 0.12 }}, {{ to Bekle, after 1, fade 0.15 }}]\n",
                    Path(figure));
}

/// Who chooses the clips himself only needs their states, and one to stand still in.
std::string Catalogs::PlainController(const Figure& figure) const
{
    // The first clip counts as the resting one, here and in Npcs, so the order of Takes matters
    // and a figure needs one clip at least.
    const std::string first = figure.Takes.front().Name;
    return Format("states [{{ name {1}, clip \"{0}#{1}\" }}, {{ name Zelk_Durgun }}]\nclips [\"{0}\"]\n", Path(figure), first);
}

// ---- catalogs

std::string Catalogs::Classes() const
{
    std::string text = "// The figures of the professions.\nentries [\n";
    // The qualified name is needed because inside the class plain Classes means this method and
    // not the table.
    for (const Class& one : Figures::Classes)
        for (const int profession : one.Professions) {
            const Figure& figure = Of(one.Figure);
            std::string parts;
            // Piece names have the form name|kind. The name goes into defaultParts, and
            // BareFigures uses the kind.
            for (const Figure::Piece& piece : figure.Pieces)
                parts += (parts.empty() ? "" : ", ") + piece.Name.substr(0, piece.Name.find('|'));
            // The row with professions 5 and 13 gives two entries: 5 gets artModelId 106 and
            // button true, 13 gets 114 and button false. A row that isn't playable gets no button
            // at all.
            text += Format("    {{ profession {0}, sex {1}, key {2}, name \"{3}\", button {2}, playable {4}, artModelId {5}, "
                           "figure {6}, templateRef \"{7}\", controllerRef \"{7}\", "
                           "attackUnits [10, 11, 12], attackAnims [{8}, {9}, {10}], attackRange {11}, defaultParts [{12}] }}\n",
                           profession, int(one.Woman), one.Key, one.Name,
                           one.Playable && profession == one.Professions[0] ? "true" : "false", 101 + profession, figure.Name,
                           Path(figure), Clip(figure, "_GongJi_001"), Clip(figure, "_GongJi_002"), Clip(figure, "_GongJi_003"),
                           one.Range, parts);
        }
    return text + "]\n";
}

/// Items name a part by its piece and grade alone, "Shen_002"; each figure has its own one of that name.
std::string Catalogs::Equipment() const
{
    std::string text = "parts [\n";
    // A look X_Shen_002 of a figure F becomes Shen_002__F. Without an underscore find gives npos,
    // npos + 1 wraps to 0, and the name stays whole.
    for (const Figure& figure : _figures)
        for (const Figure& look : figure.Looks)
            text += Format("    {{ name {0}__{1}, templateRef \"{2}\" }}\n", look.Name.substr(look.Name.find('_') + 1),
                           figure.Name, Path(look));
    text += "]\nground [\n";
    for (const Figure& figure : _figures)
        if (figure.Name.starts_with("Yerde_"))
            text += Format("    {{ name {0}, templateRef \"{1}\" }}\n", figure.Name, Path(figure));
    return text + "]\n";
}

std::string Catalogs::BareFigures() const
{
    const std::map<std::string, size_t> positionOfPiece{{"Fa", 0},   {"Tou", 1},  {"Shen", 2},
                                                        {"WuQi", 5}, {"Jiao", 8}, {"Jian", 13}};
    std::string text = "# figure, its own pieces by the positions of equipment\n";
    for (const Class& one : Figures::Classes) {
        // One field for each position from 0 to 13, empty where the figure has no piece. A piece
        // that ends in |Shen fills field 2. An unknown kind makes at throw, so a new kind needs an
        // entry in the map first.
        std::vector<std::string> pieces(14);
        for (const Figure::Piece& piece : Of(one.Figure).Pieces) {
            const size_t bar = piece.Name.find('|');
            pieces.at(positionOfPiece.at(piece.Name.substr(bar + 1))) = piece.Name.substr(0, bar);
        }
        text += Format("{0}\t{1}\n", one.Figure, Base::Join(pieces, ","));
    }
    return text;
}

std::string Catalogs::Npcs() const
{
    constexpr int KeepsDirection = 512;    // who talks to a rock doesn't turn it
    std::string text = "// The figures of people and monsters, by the numbers of their actors.\nentries [\n";
    for (const Local& local : Locals)
        text += Format("    {{ artModelId {0}, actorType {1}, figure {2}, templateRef \"Figures/{2}\", controllerRef "
                       "\"Figures/{2}\", height {3}, idleClip {4}, actorFlags {5} }}\n",
                       local.Art, local.Type, local.Figure, local.Height, Of(local.Figure).Takes.front().Name,
                       std::string_view(local.Figure).starts_with("Masal_") ? KeepsDirection : 0);
    return text + "]\n";
}

// ---- who moves how

std::string Catalogs::NpcMoves(const std::filesystem::path& client) const
{
    // This is 0.51. The wolf's walk of 0.7 becomes level 1.37 and its run of 5.5 becomes 10.78,
    // rounded to 11. A Scaling of 2 makes that 2.75 and 22.
    constexpr float FastestLevel = 15.3f / 30;    // metres a second that a level of speed stands for
    std::string text = "# Clips of people and monsters: the slots of a model, then what each attack id of a figure plays.\n";
    // The slots in their order, and the attack id that is given to each.
    const std::vector<std::pair<int, const char*>> slots{{0, "_Zou_001"},     {1, "_Pao_001"},      {2, "_HuXi_001"},
                                                         {3, "_XiuXian_001"}, {4, "_XiuXian_002"},  {8, "_ShouJi_001"},
                                                         {10, "_DaoDi_001"},  {11, "_JiTui_001"},   {12, "_SiWang_001"},
                                                         {13, "_ZhanQi_001"}, {15, "_ZhanDouHuXi"}, {19, "_ChuSheng_001"}};
    std::map<std::string, int> written;
    for (const Local& local : Locals) {
        const Figure& figure = Of(local.Figure);
        std::string row;
        // The row has twenty fields: 100 + slot where the figure has the clip, otherwise -1. Slots
        // 5, 6, 7, 9, 14, 16, 17 and 18 aren't in the list, so they are -1 for everyone.
        for (int slot = 0; slot < 20; slot++) {
            const auto has = std::find_if(slots.begin(), slots.end(),
                                          [&](const auto& each) { return each.first == slot && Find(figure, each.second); });
            row += (slot ? "," : "") + std::to_string(has == slots.end() ? -1 : 100 + slot);
        }
        text += Format("A\t{0}\t{1}\t14\n", local.Art, row);
        // A rows are due for each model number, but F rows describe the figure and are written at
        // its first appearance. Ruh_001 gets three A rows and one set of F rows.
        if (written[figure.Name]++)
            continue;
        // A missing clip is passed over, which fits the -1 in the A row. The ids 100 + slot have
        // to be formed alike in both places.
        const auto clip = [&](int attack, std::string_view ending) {
            if (const Take* take = Find(figure, ending))
                text += Format("F\t{0}\t{1}\t{2}:{3:0.####}\n", figure.Name, attack, take->Name, take->Length());
        };
        for (const auto& [slot, ending] : slots)
            clip(100 + slot, ending);
        clip(21, "_GongJi_001");
        clip(22, "_GongJi_002");
        clip(23, "_GongJi_003");
    }
    // Pairs 10, 11 and 12, which Classes lists as attackUnits, with the ids 21, 22 and 23 of the
    // attack clips above.
    text += "U\t10\t21\t-1\t0\nU\t11\t22\t-1\t0\nU\t12\t23\t-1\t0\n";
    // Numbers in Locals don't repeat, so a row of the table gives one line at most. Rows with
    // other models are left out.
    for (const auto& row : Zelk::GameData::Tables::NpcTable::Load(client / "erdata/Data/NPC_NPC_YiBan.bin").Rows)
        for (const Local& local : Locals)
            if (uint32_t(local.Art) == uint32_t(row.ArtModelId))
                text += Format("N\t{0}\t{1:0.##}\t{2}\t0.4\t6\n", row.Id, local.Walk * row.Scaling / FastestLevel,
                               int(std::lround(local.Run * row.Scaling / FastestLevel)));    // long legs take long steps
    return text;
}

std::string Catalogs::Stances() const
{
    std::string text = "# figure, stance, attack id of its effects, clips, seconds\n";
    for (const Class& one : Figures::Classes) {
        const Figure& figure = Of(one.Figure);
        // who is separate from the figure because a rider's rows carry the rider's name but take
        // their clips from the figure on foot.
        const auto row = [&](const std::string& who, const char* stance, const char* ending, int attack = -1) {
            const Take* take = Find(figure, ending);
            text += Format("{0}\t{1}\t{2}\t{3}\t{4:0.####}\n", who, stance, attack, Clip(figure, ending), take->Length());
        };
        for (const auto& [stance, ending] : std::vector<std::pair<const char*, const char*>>{{"N_BREATH", "_HuXi_001"},
                                                                                             {"N_BREATH_S", "_ZhanDouHuXi"},
                                                                                             {"N_WALK", "_Zou_001"},
                                                                                             {"N_RUN", "_Pao_001"},
                                                                                             {"F_WALK", "_Zou_001"},
                                                                                             {"F_RUN", "_Pao_001"},
                                                                                             {"JUMP", "_TiaoYue_001"},
                                                                                             {"STAND_JUMP", "_TiaoYue_001"},
                                                                                             {"S_SIT_DOWN", "_ZuoXia_001"},
                                                                                             {"S_BREATH", "_ZuoHuXi_001"},
                                                                                             {"S_STAND_UP", "_ZhanQi_001"}})
            row(figure.Name, stance, ending);
        // Six kinds of gathering in three phases give 18 rows on three clips: FISHING2 and MINE2
        // both play _CaiJi_002.
        for (const std::string gathers : {"COLLECTION", "MINE", "CUT_FUR", "EXPLORE", "FISHING", "CATCH_INSECT"})
            for (const std::string phase : {"1", "2", "3"})
                row(figure.Name, (gathers + phase).c_str(), ("_CaiJi_00" + phase).c_str());
        row(figure.Name, "N_BREATH01", "_XiuXian_001");
        row(figure.Name, "N_BREATH02", "_XiuXian_002");
        row(figure.Name, "MOUNT", "_Islik_001");
        row(figure.Name, "WINDUP", "_BaDao_001");
        row(figure.Name, "WINDUP_S", "_ShouDao_001");
        // Seats writes places for these same ids, so change them together. Walk and run share one
        // clip and the id 901.
        row(Rider(figure), "MOUNT", "_QiCheng_001", 902);
        row(Rider(figure), "N_BREATH", "_QiChengHuXi_001", 900);
        row(Rider(figure), "N_WALK", "_QiChengPao_001", 901);
        row(Rider(figure), "N_RUN", "_QiChengPao_001", 901);
    }
    return text;
}

/// Riders stand with their hips as high as on foot: so far they have to be lifted to sit, frame by frame.
std::string Catalogs::Seats(const Figure& horse, const char* run) const
{
    constexpr Vec3 Saddle{0, 1.43f, -0.03f};
    std::string text;
    for (const auto& [attack, ending] :
         std::vector<std::pair<int, const char*>>{{900, "_HuXi_001"}, {901, run}, {902, "_HuXi_001"}}) {
        std::string row;
        // Write takes both endings through Clip before it calls Seats, so the clips are known to
        // exist by then. Keep that order.
        const Take& take = *Find(horse, ending);
        // Stops one frame short because the last frame of a loop repeats the first: 17 frames give
        // 16 places.
        for (size_t i = 0; i + 1 < take.Frames.size(); i++) {
            const Take::Frame& frame = take.Frames[i];
            Vec3 at = frame.Hips;    // follow the bones to the one below the saddle
            Quat turn = frame.Turns[BeastBip];
            // A bone's offset is turned by the bones above it, so it is added before the bone's
            // own turn joins the product. The other way round, each joint would bend one bone too
            // early.
            for (const int bone : {BeastPelvis, BeastSpine})
                at += turn * horse.Skeleton.Offset(bone), turn = turn * frame.Turns[size_t(bone)];
            // The saddle is measured from the spine bone at rest and then turned with it. If the
            // chain ends at that resting place without a turn, the rider is lifted by 1.43 - 0.9 =
            // 0.53.
            at += turn * (Saddle - horse.Skeleton.Bones[BeastSpine].At) - Vec3{0, 0.9f, 0};
            row += Format("{0}{1:0.###},{2:0.###},{3:0.###}", i ? ";" : "", at.X, at.Y, at.Z);
        }
        text += Format("{0}\t{1}\t-\t{2}\n", horse.Name, attack, row);
    }
    return text;
}

std::string Catalogs::Whips() const
{
    constexpr size_t professions = 16;
    // Professions that no row of Classes names keep -1: 3, 6, 7, 11, 14 and 15.
    std::vector<std::string> riders(professions, "-1");
    for (const Class& one : Figures::Classes)
        for (const int profession : one.Professions)
            riders[size_t(profession)] = Format("{0}:{1}", RiderActor, Rider(Of(one.Figure)));

    std::string text = "# whip, levels of walk, run and turn, kind, seconds to mount, flies, riders and horses by profession\n";
    // The constants are walk level 6, turn level 4 and kind 0. A mount looks the same for each
    // profession, so its name is repeated 16 times to match the list of riders.
    for (const Mount& mount : Mounts)
        text += Format("{0}\t6\t{1}\t4\t0\t{2}\t{3}\t{4}\t{5}\n", mount.Whip, mount.RunLevel, mount.Seconds, int(mount.Flies),
                       Base::Join(riders, ","), Base::Join(std::vector(professions, Format("1:{0}", mount.Figure)), ","));
    return text;
}

// client is read just for the table in NpcMoves. Files are saved as they are made, so an exception
// on the way leaves the earlier ones on the disk.
void Catalogs::Write(const std::filesystem::path& client, const std::filesystem::path& out) const
{
    const auto write = [&](const std::string& file, const std::string& text) { Base::Files::Write(out / file, text); };
    std::string mounts = "// Who is ridden, and how each figure rides.\nfigures [\n";
    std::string seats = "# horse, attack id of the rider's stance, -, where the rider is in each frame\n";
    for (const Mount& mount : Mounts) {
        const Figure& horse = Of(mount.Figure);
        const std::string idle = Clip(horse, "_HuXi_001"), run = Clip(horse, mount.Run);
        mounts += Format("    {{ figure {0}, kind horse, templateRef \"{1}\", controllerRef \"{1}\", runClip {2}, idleClip {3}, "
                         "height 1.9 }}\n",
                         horse.Name, Path(horse), run, idle);
        seats += Seats(horse, mount.Run);
        // Horse and rider controllers both switch on a bool named Kos, so the two can change
        // between rest and run together. Keep the name the same in PlayerController.
        write(Path(horse) + ".controller",
              Format("bools [Kos]\nstates [\n    {{ name Bekle, clip \"{0}#{1}\", next [{{ to Kos, when Kos, fade 0.15 }}] }}\n"
                     "    {{ name Kos, clip \"{0}#{2}\", next [{{ to Bekle, unless Kos, fade 0.2 }}] }}\n]\nclips [\"{0}\"]\n",
                     Path(horse), idle, run));
    }
    for (const Class& one : Figures::Classes) {
        const Figure& figure = Of(one.Figure);
        write(Path(figure) + ".controller", PlayerController(figure, false));
        // The file name has to match controllerRef in the row below, while templateRef stays with
        // the figure on foot.
        write("Figures/" + Rider(figure) + ".controller", PlayerController(figure, true));
        mounts += Format("    {{ figure {0}, kind rider, templateRef \"{1}\", controllerRef \"Figures/{0}\", runClip {2}, "
                         "idleClip {3}, height 1.8 }}\n",
                         Rider(figure), Path(figure), Clip(figure, "_QiChengPao_001"), Clip(figure, "_QiChengHuXi_001"));
    }
    // A figure with several numbers is written again with the same text, since its controller
    // depends on the figure alone.
    for (const Local& local : Locals)
        write(Path(Of(local.Figure)) + ".controller", PlainController(Of(local.Figure)));
    write("Zelk/ClassCatalog.asset", Classes());
    write("Zelk/NpcCatalog.asset", Npcs());
    write("Zelk/MountCatalog.asset", mounts + "]\n");
    // These entries are plain text that goes through neither Of nor Clip, so a renamed figure has
    // to be changed here by hand. The same holds for the ghosts below.
    write("Zelk/WorldModels.asset",
          "entries [\n    { kind itembox, id 401, name Sandik, templateRef \"Figures/Kutu_Sandik_001\", height 0.6 }\n"
          "    { kind itembox, id 402, name \"Şifalı Ot\", templateRef \"Figures/Kutu_SifaliOt_001\", height 0.6 }\n"
          "    { kind itembox, id 403, name Sancak, templateRef \"Figures/Kutu_Sancak_001\", height 3.4 }\n"
          "    { kind stallHox, id 1, name Tezgah, templateRef \"Figures/Tezgah_001\", height 2.1 }\n"
          "    { kind stallHox, id 30046, name Tezgah, templateRef \"Figures/Tezgah_001\", height 2.1 }\n"
          "    { kind stallHox, id 30047, name Tezgah, templateRef \"Figures/Tezgah_001\", height 2.1 }\n]\n");
    write("Zelk/EquipCatalog.asset", Equipment());
    write("Zelk/esya_figur.txt", BareFigures());
    std::string ghosts = "entries [\n";
    // Four actors share one figure, with its resting clip in all three slots. Their controller is
    // the one saved for Ruh_001 in the loop over Locals.
    for (const int actor : {1669, 1979, 1980, 1981})
        ghosts += Format("    {{ actorId {0}, actorType GHOST_NPC, figure Ruh_001, slotClips [Ruh_HuXi_001, Ruh_HuXi_001, "
                         "Ruh_HuXi_001], templateRef \"Figures/Ruh_001\", controllerRef \"Figures/Ruh_001\", height 1.7 }}\n",
                         actor);
    write("Zelk/ClientObjCatalog.asset", ghosts + "]\n");
    write("Zelk/canavar_anim.txt", NpcMoves(client));
    write("Zelk/durus_eylem.txt", Stances());
    write("Zelk/binek_ofset.txt", seats);
    write("Zelk/binek.txt", Whips());
}

}
