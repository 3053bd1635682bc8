#pragma once

#include <cstdint>
#include <filesystem>
#include <unordered_map>
#include <vector>

namespace Zelk::GameData::Tables {

/// The right answers of the exam (`Answer_table.bin`): options by question, from 1 on.
class AnswerTable {
public:
    static constexpr const char* FileName = "Answer_table.bin";

    static AnswerTable Load(const std::filesystem::path& tablesDir);
    AnswerTable() = default;
    explicit AnswerTable(const std::vector<std::pair<int32_t, int32_t>>& pairs);    // question and answer; the first one counts

    int32_t Count() const { return int32_t(_answers.size()); }
    int32_t Raw(int32_t id) const;    // -1 for a question without an answer

private:
    std::unordered_map<int32_t, int32_t> _answers;
};

}
