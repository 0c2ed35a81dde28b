#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The question that a worksheet asks, and the text in tags that documents keep it as:
//
//     <question>Which interval is this?</question><type>M</type><numPlays>3</numPlays> ...
//
// That text is no XML: nothing in it is escaped. A question may hold "<" and "&", but none of the tags.

enum WorksheetType : int32_t { NotationType, TrueFalse, MultChoice };

struct WorksheetsData {
    static constexpr int32_t kAnyNumberOfPlays = -1;

    std::string question, comment;
    WorksheetType type = NotationType;
    int32_t plays = kAnyNumberOfPlays;  // how often the music can be heard
    bool playEntry = false;
    bool tempo = false;
    bool isTrue = true;  // the answer of a TrueFalse question

    std::string GetTypeStr() const;
    void SetTypeByStr(std::string_view text);

    bool operator==(const WorksheetsData&) const = default;
};

// UTF-8 both ways. The answers of a MultChoice question are those of GetWorksheetsAnswerList, which reading
// replaces.
std::string ConvertWorksheetsDataToXML(const WorksheetsData& data);
WorksheetsData ConvertXMLToWorksheetsData(std::string_view text);

// Whether a text holds one of the tags, and so can't be written between them.
bool HoldsWorksheetTag(std::string_view text);
