#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/utility/files/hfile.h"

// The answers that a worksheet offers to choose from. Named lists can be kept in a file, so that other
// worksheets can use them; that doesn't hold which answer is correct.
struct WorksheetsAnswers {
    std::string name = {};
    std::string correct = {};  // the text of the correct answer
    std::vector<std::string> answers = {};
    bool changed = false;  // since it was saved in the file

    // Empty when there is no such answer.
    std::string GetAnswer(int index) const;
    void SetCorrectByIndex(int index) { correct = GetAnswer(index); }
    int GetCorrectIndex() const;  // 0 when no answer is
    void SetAnswers(const std::vector<std::string>& texts);
    // Answers which one to select next; -1 when none is left.
    int DeleteAnswer(int index);
    // Changes places with the answer before it (-1) or behind it (1); answers where it stands then.
    int MoveAnswer(int index, int by);

    // In the place of the saved list of this name. When that fails, the list stays changed.
    bool SaveToFile(const Brightplay::HFile& file);
};

Brightplay::HFile WorksheetsAnswerFile();
std::vector<WorksheetsAnswers> LoadSavedAnswers(const Brightplay::HFile& file);

// The answers of the worksheet that is being edited. They outlive its document.
const WorksheetsAnswers& GetWorksheetsAnswerList();
void SetWorksheetsAnswerList(WorksheetsAnswers list);
// Unless the current document is a worksheet.
void ClearWorksheetsAnswerList();
