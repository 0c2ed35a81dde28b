#include "engine/text/inserts.h"

#include <algorithm>

#include "engine/graphics/contexts/gstate.h"
#include "engine/score/pages/pages.h"
#include "engine/store/caret_commands.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "engine/text/asks.h"
#include "engine/text/file_info.h"
#include "engine/text/styled_text.h"
#include "engine/utility/texts/texts.h"
#include "texts/10260-parts.h"
#include "texts/304-messages.h"

namespace {

// Where the user is to put something shows what belongs there, on paper too; only an empty copyright doesn't.
std::string file_info(int16_t insert) {
    struct Missing {
        int16_t insert;
        int32_t text;
    };
    constexpr Missing kMissing[] = {
        {kCaretTitle, kTitleInsert},         {kCaretComposer, kComposerInsert},
        {kCaretCopyright, kCopyrightInsert}, {kCaretDescription, kDescriptionInsert},
        {kCaretLyricist, kLyricistInsert},   {kCaretArranger, kArrangerInsert},
        {kCaretSubtitle, kSubtitleInsert},
    };
    std::string text = GetFileInfoString(insert);
    if (!text.empty() || (insert == kCaretCopyright && !GState::CurGState.IsScreen())) return text;
    for (const Missing& missing : kMissing)
        if (missing.insert == insert) return HardGetString(missing.text);
    return text;
}

struct Accidental {
    int16_t insert;
    TextAccidental place;
    std::u16string_view sign;
};
const Accidental* find_accidental(int16_t insert) {
    static constexpr Accidental kAccidentals[] = {
        {kCaretSharp, kTextSharp, u"♯"},           {kCaretFlat, kTextFlat, u"♭"},
        {kCaretNatural, kTextNatural, u"♮"},       {kCaretDoubleSharp, kTextDoubleSharp, u"𝄪"},
        {kCaretDoubleFlat, kTextDoubleFlat, u"𝄫"},
    };
    const auto* found = std::ranges::find(kAccidentals, insert, &Accidental::insert);
    return found == std::end(kAccidentals) ? nullptr : found;
}

std::string or_else(std::string text, std::string_view otherwise) {
    return text.empty() ? std::string(otherwise) : text;
}

}  // namespace

std::string GetEmbedChars(const EMBEDINFO& insert, const TEXT_BLOCK_ENVIRON& environ, bool calc_time) {
    switch (insert.tag) {
        case kCaretTitle:
        case kCaretComposer:
        case kCaretCopyright:
        case kCaretDescription:
        case kCaretLyricist:
        case kCaretArranger:
        case kCaretSubtitle:
            return file_info(insert.tag);
        case kCaretDate:
            return FormatCurrentOrvenaDate(EDATEFORM(insert.dateFormat));
        case kCaretFileDate:
            return or_else(FormatOrvenaFileModifiedDate(EDATEFORM(insert.dateFormat)),
                           HardGetString(kNoFileDate));
        case kCaretTime:
            return FormatCurrentOrvenaTime(insert.withSeconds);
        case kCaretFileName:
            return or_else(GetDocumentFileName(), HardGetString(kNoFileName));
        case kCaretPageNumber:
            return environ.pageNumber ? std::to_string(environ.pageNumber + insert.pageOffset) : "#";
        case kCaretTotalPages:
            return std::to_string(CountPages());
        case kCaretPerformanceTime:
            return or_else(calc_time ? FormatPerformanceTime(insert.timeFormat) : "", "[#]");
        case kCaretPartName:
            return GetPartName(CurrOrvenaDocClass::CurrentOrvenaPart, true);
        case kCaretCopyrightSign:
            return "©";
        case kCaretValue:
            return std::to_string(int16_t(environ.value));
        case kCaretControl:
            return std::to_string(environ.control);
        case kCaretPass:
            return std::to_string(environ.pass);
        default:
            return "E";
    }
}

const NewInsertSymInfo* FindInsertSymbol(int16_t insert) {
    const Accidental* found = find_accidental(insert);
    return found ? &gInsertSymInfo[found->place] : nullptr;
}

std::u16string_view GetInsertSign(int16_t insert) {
    const Accidental* found = find_accidental(insert);
    return found ? found->sign : std::u16string_view();
}

std::string GetPartName(int16_t part, bool with_default) {
    KCPartDefinition definition;
    STYLED_TEXT_STREAM name;
    if (definition.LoadPartDefinition(uint16_t(part)) && name.LoadTextBlock(definition.name) && name.length())
        return name.GetUnicode(0, name.length());
    return with_default ? platform::fill_text(HardGetString(kPartByNumber), {part}) : std::string();
}
