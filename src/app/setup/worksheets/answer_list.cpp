#include "app/setup/worksheets/answer_list.h"

#include <algorithm>

#include "engine/store/options/option_variables.h"
#include "engine/utility/files/ini_file.h"

using Brightplay::HFile;
using Brightplay::INIFile;

namespace {

constexpr std::string_view WorksheetsAnswerFileName = "answers.txt";
// Keeps the section of a list that has no answers.
constexpr char kNoAnswers[] = "This list has no answers.";

WorksheetsAnswers answerList;

std::string GetAnswerKey(int index) { return "answer" + std::to_string(index + 1); }

}  // namespace

std::string WorksheetsAnswers::GetAnswer(int index) const {
    return index >= 0 && index < int(answers.size()) ? answers[index] : std::string();
}

int WorksheetsAnswers::GetCorrectIndex() const {
    const auto found = std::ranges::find(answers, correct);
    return found == answers.end() ? 0 : int(found - answers.begin());
}

void WorksheetsAnswers::SetAnswers(const std::vector<std::string>& texts) {
    if (answers == texts) return;
    answers = texts;
    changed = true;
}

int WorksheetsAnswers::DeleteAnswer(int index) {
    if (index >= 0 && index < int(answers.size())) {
        answers.erase(answers.begin() + index);
        changed = true;
    }
    return std::min(index, int(answers.size()) - 1);
}

int WorksheetsAnswers::MoveAnswer(int index, int by) {
    const int target = index + by, count = int(answers.size());
    if (index < 0 || index >= count || target < 0 || target >= count) return index;
    std::swap(answers[index], answers[target]);
    changed = true;
    return target;
}

bool WorksheetsAnswers::SaveToFile(const HFile& file) {
    INIFile saved(file);
    saved.DeleteSection(name);
    for (int i = 0; i < int(answers.size()); ++i) saved.WriteString(name, GetAnswerKey(i), answers[i]);
    if (answers.empty()) saved.WriteString(name, GetAnswerKey(-1), kNoAnswers);
    changed = !saved.Flush();
    return !changed;
}

HFile WorksheetsAnswerFile() { return {platform::data_folder(), WorksheetsAnswerFileName}; }

std::vector<WorksheetsAnswers> LoadSavedAnswers(const HFile& file) {
    const INIFile saved(file);
    std::vector<WorksheetsAnswers> lists;
    for (const Brightplay::CharString& section : saved.ReadSections()) {
        WorksheetsAnswers& list = lists.emplace_back();
        list.name = section.str();
        const auto keys = saved.ReadSection(section), values = saved.ReadSectionValues(section);
        for (size_t i = 0; i < keys.size(); ++i)
            if (keys[i].str() != GetAnswerKey(-1)) list.answers.push_back(values[i].str());
    }
    return lists;
}

const WorksheetsAnswers& GetWorksheetsAnswerList() { return answerList; }
void SetWorksheetsAnswerList(WorksheetsAnswers list) { answerList = std::move(list); }
void ClearWorksheetsAnswerList() {
    if (!gIsWorksheetsFile) answerList = {};
}
