/*
 * Supplies the question and answer tables of the quiz and the texts shown around it. LoadExam
 * gathers tables and question texts into one Exam, which the static accessors reach through
 * KnownExam. The other functions map server codes and ids to game texts, with a fallback for ids
 * and codes they do not know.
 */
#include "Features/Activity/ZelkKeJu.h"

#include "Base/Text.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Tables/ExcelBinTable.h"
#include <filesystem>

namespace Zelk::KeJu {

namespace ZelkClientData = Game::ZelkClientData;
using Game::ZelkTexts::ByKey;
using GameData::Tables::AnswerTable;
using GameData::Tables::QuestionTable;

namespace {

struct Exam {
    QuestionTable Questions;
    AnswerTable Answers;
    Game::ZelkTexts::TextMap Texts;
    std::string Source;
};

Exam LoadExam()
{
    // Declared outside the try, so whatever was loaded before an error is still returned, and
    // Source then holds the error instead of the counts.
    Exam exam;
    try {
        const auto questions = ZelkClientData::Read("erdata/Data/Question_table.bin");
        if (!questions)
            throw Base::MissingFile(QuestionTable::FileName);
        exam.Questions = QuestionTable::FromBin(GameData::Tables::ExcelBinTable::Parse(*questions));
        // The answers are optional, unlike the questions: without the file the table stays empty.
        // Load wants the folder, hence the parent path.
        if (const auto answers = ZelkClientData::Find("erdata/Data/Answer_table.bin"))
            exam.Answers = AnswerTable::Load(std::filesystem::path(*answers).parent_path());
        // The first file that can be read wins and the other is not merged in, so English serves
        // only when the Chinese one is absent.
        for (const char* file : {"region/ChinesePRC/Question.bin", "region/English/Question.bin"})
            if (const auto texts = ZelkClientData::Read(file)) {
                Game::ZelkTexts::LoadTxtRes(*texts, exam.Texts);
                break;
            }
        exam.Source = Base::Format("Question_table {0} soru, Answer_table {1}, Question.bin {2} metin", exam.Questions.Count(),
                                   exam.Answers.Count(), exam.Texts.size());
    } catch (const Base::Error& error) {
        exam.Source = Base::Format("okuma hatası: {0}", error.what());
    }
    return exam;
}

const Exam& KnownExam()
{
    static ZelkClientData::Cached<Exam> exam(&LoadExam);
    return *exam;
}

}

const QuestionTable& ZelkKeJu::Questions() { return KnownExam().Questions; }
const AnswerTable& ZelkKeJu::Answers() { return KnownExam().Answers; }
const std::string& ZelkKeJu::Source() { return KnownExam().Source; }

std::optional<std::string> ZelkKeJu::TryQuestionText(uint32_t textId)
{
    const auto text = KnownExam().Texts.find(textId);
    return text == KnownExam().Texts.end() ? std::nullopt : std::optional(text->second);
}

std::string ZelkKeJu::QuestionText(int32_t textId)
{
    // The negative test comes first because the id turns unsigned in the call: -1 would be looked
    // up as 4294967295. An unknown id such as 12 shows as "#12".
    return textId < 0 ? "" : TryQuestionText(textId).value_or(Base::Format("#{0}", textId));
}
std::string ZelkKeJu::InviteText() { return ByKey("LABEL_CHENGXU_XITONG_DATI_0605_003_952"); }
std::string ZelkKeJu::QuitConfirmText() { return ByKey("DIALOG_ZHENGLIAOSHI_0325_1011_5421"); }

std::string ZelkKeJu::TokenName()
{
    const std::string name = Game::ZelkTexts::Format(Items::ZelkItemDb::Name(TokenItem)).Shown();
    // A leading '#' is treated like an empty name, so a bare id does not reach the player.
    return name.empty() || name.starts_with('#') ? "Soru Jetonu" : name;
}

std::string ZelkKeJu::HelpText(int32_t code)
{
    // Indexed by distance from AfterAnswer, so the order must follow the codes, and AfterAnswer to
    // NoneLeft may span no more than these five entries. Codes outside that range get the general
    // text below.
    constexpr const char* fromLowestCode[] = {"LABEL_CHENGXU_XITONG_DATI_0605_020_969", "LABEL_CHENGXU_XITONG_DATI_0605_015_964",
                                              "LABEL_CHENGXU_XITONG_DATI_0605_024_973", "LABEL_CHENGXU_XITONG_DATI_0605_022_971",
                                              "LABEL_CHENGXU_XITONG_DATI_0605_007_956"};
    return ByKey(code >= AfterAnswer && code <= NoneLeft ? fromLowestCode[code - AfterAnswer]
                                                         : "LABEL_CHENGXU_XITONG_DATI_0605_026_975");
}

uint32_t ZelkKeJu::TokenTextId(int32_t code)
{
    // Codes start at 1, the array at 0: code 2 gives 10761 and code 8 gives 7810, while 0 and 9
    // give 35511. Code 1 gives 0, which means that there is nothing to say.
    constexpr uint32_t texts[] = {0, 10761, 25130, 10793, 10775, 10755, 6513, 7810}, unknown = 35511;
    return code >= 1 && code <= std::ssize(texts) ? texts[code - 1] : unknown;
}

std::string ZelkKeJu::TokenText(int32_t code)
{
    constexpr int32_t levelTooLow = 6;
    // Text id 0 is turned into an empty string here and not looked up.
    const std::string text = TokenTextId(code) ? UI::ZelkNoticeOut::T(TokenTextId(code)) : "";
    // Only the text of code 6, id 10755, has the required level filled in for its %d; the level
    // comes from the formula settings.
    return code == levelTooLow
               ? Base::Replace(text, "%d", std::to_string(Game::ZelkFormulaCfg::Get("nFetchQuestionItemLevel"_key, 20)))
               : text;
}

}
