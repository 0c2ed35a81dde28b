#include <string>

#include "engine/files/file_header.h"
#include "engine/files/file_kind.h"
#include "engine/files/text_form/text_form.h"
#include "engine/files/text_form/text_sections.h"
#include "engine/files/text_form/text_values.h"
#include "engine/records/tags.h"
#include "engine/store/caret_commands.h"
#include "engine/store/file_forms/field_formats.h"
#include "engine/store/file_forms/file_records.h"
#include "engine/store/file_forms/file_texts.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/tags.h"
#include "engine/text/caret_text.h"
#include "engine/text/syllables.h"
#include "engine/utility/files/file_object.h"

namespace {

constexpr std::string_view kLineEnd = "\r", kEmptyLine = "\r\r";

// "^Pp(1) ", and for details "^MT(1,2) ".
std::string line_of(int16_t code, auto... numbers) {
    std::string line = {'^', char(code >> 8), char(code), '('};
    ((line += std::to_string(numbers) + ','), ...);
    line.back() = ')';
    return line + ' ';
}

// Short commands are made of numbers that any other program would take for line ends.
std::string with_words(int16_t kind, std::string_view text) {
    TEXTSTYLE style;
    style.font = GetDefaultSyllFont(kind);
    std::string result;
    for (CaretTextReader piece(text, style); piece.next();) {
        const int16_t code = DecodeCaret(piece.source);
        const bool is_short = piece.source.starts_with('^') && code >= 0x80 && code <= 0xFF;
        const std::string word =
            is_short ? GetCaret(code, {.style = piece.style, .insert = piece.insert}, true) : "";
        if (piece.source != "^")  // at the end, and would take part in what follows
            result += word.empty() ? piece.source : word;
    }
    return result;
}

class TextFormWriter {
public:
    TextFormWriter(ORVENAFILE& file, bool report) : file_(file), report_(report) {}

    ORVENA_ERROR write_records() {
        write(GetOrvenaFileHeaderString(kTransportableFile));
        write(kEmptyLine);
        begin(kOXFHeader, "^header", kLineEnd);
        write_header();
        begin(kOXFOthers, "^others", kLineEnd);
        write_others();
        write(kEmptyLine);
        begin(kOXFDetails, "^details", kEmptyLine);
        write_details();
        write(kEmptyLine);
        begin(kOXFEntries, "^entries", kEmptyLine);
        write_entries();
        write(kEmptyLine);
        return error_;
    }
    ORVENA_ERROR write_texts() {
        begin(kOXFTexts, "^text", kEmptyLine);
        for (const int16_t kind : {kBlockText, kSmartShapeText, kExpressionText, kFileInfoText})
            write_texts(kind);
        begin(kOXFLyrics, "^lyrics", kEmptyLine);
        for (const int16_t kind : {kVerseText, kChorusText, kSectionText}) write_texts(kind);
        return error_;
    }

private:
    void write(std::string_view text) {
        if (!error_) error_ = file_.WriteOrvenaFileBuf(text.data(), int32_t(text.size()));
    }
    void begin(OXF_SECTION section, std::string_view name, std::string_view end) {
        if (report_) oxf_report(section);
        write(name);
        write(end);
    }

    void write_header() {
        OrvenaFileHeader header;
        header.GetOrvenaFileHeader();
        header.UpdateOrvenaFileHeader(false, kDocumentFile);
        for (int number = 1; number <= kHeaderFields; ++number) {
            std::string line = {'^', char('0' + number / 10), char('0' + number % 10), ' '};
            if (const char* field = oxf_header_field(header, number))
                WriteOXFFormat(line, OXFFILE::WhichHeaderFormat(number), field);
            write(line += kLineEnd);
        }
        write(kEmptyLine);
    }

    void write_others() {
        int16_t code;
        for (int i = 0; (code = GetOldOtherTag(i)) && !error_; ++i) {
            const int16_t tag = OldToNewOtherTag(code);
            if (IsWorkingTag(tag) || tag == kFileHeaderTag) continue;
            OtherRec record{0, tag, {}};
            for (int16_t inci = -1; (inci = NextOther(record, inci)) >= 0 && record.tag == tag;) {
                std::string line = line_of(code, record.cmper);
                WriteOXFFormat(
                    line,
                    OXFFILE::which_OTF(tag, record.cmper, inci, kCurrentFileVersion, kCurrentProgramVersion),
                    &record.record);
                write(line += kLineEnd);
            }
        }
    }

    void write_details() {
        int16_t code;
        for (int i = 0; (code = GetOldDetailTag(i)) && !error_; ++i) {
            const int16_t tag = OldToNewDetailTag(code);
            if (IsWorkingTag(tag)) continue;
            DetailRec record{0, 0, tag, {}};
            for (int16_t inci = -1; (inci = NextDetail(record, inci)) >= 0 && record.tag == tag;) {
                std::string line = line_of(code, record.cmper1, record.cmper2);
                WriteOXFFormat(line, OXFFILE::which_DTF(tag, inci, true), &record.record);
                write(line += kLineEnd);
            }
        }
    }

    void write_entries() {
        for (int32_t number = 0; (number = GetNextEntryNumber(number)) && !error_;) {
            const HENTRY entry(number);
            const OXFEntryHead head{entry.prev,  entry.next,   entry.duration, entry.posOffset,
                                    entry.flags, entry.flags2, entry.numNotes};
            std::string lines = "^eE(" + std::to_string(number) + ") ";
            WriteOXFFormat(lines, OXFFILE::entry_format(), &head);
            lines += kLineEnd;
            for (int i = 0; i < entry.numNotes; ++i) {
                lines += "    ";
                WriteOXFFormat(lines, OXFFILE::note_format(), &entry.notes[i]);
                lines += kLineEnd;
            }
            write(lines);
        }
    }

    void write_texts(int16_t kind) {
        for (FileText text{kind, 0, {}}; text.NextText() && text.kind == kind && !error_;) {
            write(std::string_view(text.bytes).substr(0, text.bytes.find(')') + 1));
            write(with_words(kind, get_text(kind, text.number)));
            write("^end\r");
        }
        write(kLineEnd);
    }

    ORVENAFILE& file_;
    const bool report_;
    ORVENA_ERROR error_ = 0;
};

}  // namespace

ORVENA_ERROR WriteOXF(ORVENAFILE& file, bool report_progress, bool texts_only) {
    TextFormWriter writer(file, report_progress);
    const ORVENA_ERROR error = texts_only ? 0 : writer.write_records();
    return error ? error : writer.write_texts();
}
