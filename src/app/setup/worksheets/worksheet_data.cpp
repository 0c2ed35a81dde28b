#include "app/setup/worksheets/worksheet_data.h"

#include <algorithm>
#include <cctype>

#include "app/setup/worksheets/answer_list.h"
#include "engine/files/file_header.h"
#include "engine/utility/texts/char_string.h"

namespace {

struct XmlTag {
    std::string GetStartTag() const { return '<' + name + '>'; }
    std::string GetEndTag() const { return "</" + name + '>'; }
    std::string name;
};

const XmlTag fileSegmentTag{"VizuvivSegment"}, versionTag{"version"}, questionTag{"question"},
    commentTag{"comment"}, typeTag{"type"}, numPlaysTag{"numPlays"}, playEntryTag{"playEntry"},
    tempoTag{"tempo"}, TFAnswerTag{"TFAnswer"}, multChoiceTag{"multChoice"}, answerListNameTag{"listName"},
    correctAnswerTag{"correct"};
const XmlTag* const kTags[] = {&fileSegmentTag, &versionTag,    &questionTag,       &commentTag,
                               &typeTag,        &numPlaysTag,   &playEntryTag,      &tempoTag,
                               &TFAnswerTag,    &multChoiceTag, &answerListNameTag, &correctAnswerTag};
constexpr std::string_view answerTagStr = "answer";

XmlTag GetAnswerXMLTag(size_t index) { return {std::string(answerTagStr) + std::to_string(index)}; }

bool is_tag_name(std::string_view name) {
    if (std::ranges::any_of(kTags, [&](const XmlTag* tag) { return tag->name == name; })) return true;
    return name.size() > answerTagStr.size() && name.starts_with(answerTagStr) &&
           std::ranges::all_of(name.substr(answerTagStr.size()), [](uint8_t c) { return std::isdigit(c); });
}

std::string MakeXMLElement(const XmlTag& tag, std::string_view data) {
    return tag.GetStartTag() + std::string(data) + tag.GetEndTag();
}

std::string BoolToString(bool on) { return on ? "T" : "F"; }

// What stands between the first start tag and the first end tag; false, and nothing changes, without them.
bool ParseXMLDataFromString(std::string_view text, const XmlTag& tag, std::string& data) {
    const std::string start_tag = tag.GetStartTag();
    const size_t start = text.find(start_tag), end = text.find(tag.GetEndTag());
    if (start == text.npos || end == text.npos || end < start) return false;
    data = text.substr(start + start_tag.size(), end - start - start_tag.size());
    return true;
}

}  // namespace

std::string WorksheetsData::GetTypeStr() const {
    return type == MultChoice ? "M" : type == TrueFalse ? "T" : "N";
}

void WorksheetsData::SetTypeByStr(std::string_view text) {
    type = text == "M" ? MultChoice : text == "T" ? TrueFalse : NotationType;
}

std::string ConvertWorksheetsDataToXML(const WorksheetsData& data) {
    OrvenaFileHeader header;
    header.GetOrvenaFileHeader();
    const WorksheetsAnswers& list = GetWorksheetsAnswerList();
    std::string answers =
        MakeXMLElement(answerListNameTag, list.name) + MakeXMLElement(correctAnswerTag, list.correct);
    for (size_t i = 0; i < list.answers.size(); ++i)
        answers += MakeXMLElement(GetAnswerXMLTag(i), list.answers[i]);
    return MakeXMLElement(
        fileSegmentTag,
        MakeXMLElement(versionTag, header.CreateDocumentInformationString(kLastSavedRecord)) +
            MakeXMLElement(questionTag, data.question) + MakeXMLElement(commentTag, data.comment) +
            MakeXMLElement(typeTag, data.GetTypeStr()) +
            MakeXMLElement(numPlaysTag, std::to_string(data.plays)) +
            MakeXMLElement(playEntryTag, BoolToString(data.playEntry)) +
            MakeXMLElement(tempoTag, BoolToString(data.tempo)) +
            MakeXMLElement(TFAnswerTag, BoolToString(data.isTrue)) + MakeXMLElement(multChoiceTag, answers));
}

WorksheetsData ConvertXMLToWorksheetsData(std::string_view text) {
    WorksheetsData data;
    ParseXMLDataFromString(text, questionTag, data.question);
    ParseXMLDataFromString(text, commentTag, data.comment);
    std::string value;
    if (ParseXMLDataFromString(text, typeTag, value)) data.SetTypeByStr(value);
    if (ParseXMLDataFromString(text, numPlaysTag, value)) data.plays = Brightplay::CharString(value).to_int();
    if (ParseXMLDataFromString(text, playEntryTag, value)) data.playEntry = value == BoolToString(true);
    if (ParseXMLDataFromString(text, tempoTag, value)) data.tempo = value == BoolToString(true);
    if (ParseXMLDataFromString(text, TFAnswerTag, value)) data.isTrue = value == BoolToString(true);

    WorksheetsAnswers list;
    ParseXMLDataFromString(text, answerListNameTag, list.name);
    ParseXMLDataFromString(text, correctAnswerTag, list.correct);
    while (ParseXMLDataFromString(text, GetAnswerXMLTag(list.answers.size()), value))
        list.answers.push_back(value);
    list.changed = !list.answers.empty();
    SetWorksheetsAnswerList(list);
    return data;
}

bool HoldsWorksheetTag(std::string_view text) {
    for (size_t at = 0; (at = text.find('<', at)) != text.npos; ++at) {
        std::string_view name = text.substr(at + 1);
        if (name.starts_with('/')) name.remove_prefix(1);
        const size_t end = name.find('>');
        if (end != name.npos && is_tag_name(name.substr(0, end))) return true;
    }
    return false;
}
