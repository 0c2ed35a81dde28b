#include <algorithm>
#include <string>

#include "engine/files/file_header.h"
#include "engine/files/record_intake.h"
#include "engine/files/text_form/text_form.h"
#include "engine/files/text_form/text_sections.h"
#include "engine/files/text_form/text_values.h"
#include "engine/records/tags.h"
#include "engine/records/text_kinds.h"
#include "engine/store/caret_commands.h"
#include "engine/store/file_forms/field_formats.h"
#include "engine/store/file_forms/file_records.h"
#include "engine/store/file_forms/file_texts.h"
#include "engine/store/file_forms/old_entries.h"
#include "engine/store/tables/entry_pool.h"
#include "engine/store/tags.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/files/file_object.h"

namespace {

OXF_SECTION WhichTextType(std::string_view word) {
    if (word.empty()) return kOXFEndOfFile;
    constexpr std::string_view kNames[] = {"^others", "^details", "^entries", "^text",
                                           "^lyrics", "^header",  "^end"};
    const auto* name = std::ranges::find_if(kNames, [&](auto name) { return word.starts_with(name); });
    return OXF_SECTION(kOXFOthers + (name - kNames));
}

bool is_text_section(OXF_SECTION section) { return section == kOXFTexts || section == kOXFLyrics; }
bool opens_text(std::string_view word) {
    const int16_t code = DecodeCaret(word);
    return code >= kVerseText && code <= kFileInfoText;
}

// The two characters behind the caret.
int16_t code_of(std::string_view word) {
    return word.size() < 3 ? 0 : int16_t(uint8_t(word[1]) << 8 | uint8_t(word[2]));
}

// The numbers that a record lies under: "^su(3)", "^MT(3,-1)".
struct Numbers {
    explicit Numbers(std::string_view word) {
        word.remove_prefix(std::min(word.find('('), word.size() - 1) + 1);
        first = mt_getnum(word);
        if (const size_t comma = word.find(','); comma != word.npos)
            second = mt_getnum(word.substr(comma + 1));
    }

    uint32_t first = 0, second = 0;
};

class TextFormReader {
public:
    TextFormReader(std::string_view text, OrvenaFileHeader& header, bool current_form)
        : tokens_(text), header_(header), current_form_(current_form) {}

    ORVENA_ERROR read() {
        do {
            const std::string_view word = tokens_.next_word();
            const OXF_SECTION type = WhichTextType(word);
            if (type == kOXFRecord) {
                read_record(word);
                continue;
            }
            end_section();
            section_ = type;
            oxf_report(section_);
            if (is_text_section(section_)) read_texts();
        } while (!error_ && section_ != kOXFEndOfFile);
        return error_;
    }
    bool lost_texts() const { return lost_texts_; }

private:
    void read_record(std::string_view word) {
        switch (section_) {
            case kOXFHeader:
                return read_header_field(word);
            case kOXFOthers:
                return read_other(word);
            case kOXFDetails:
                return read_detail(word);
            case kOXFEntries:
                return current_form_ ? read_entry(word) : read_old_entry(word);
            default:
                return;
        }
    }

    void end_section() {
        if (section_ == kOXFHeader) {
            versions_ = FileVersions(&header_);
            error_ = CheckFileVersions(versions_);
        } else if (section_ == kOXFDetails && !current_form_) {
            if (lost_beam_breaks_) HardError(kBeamBreaksLost);
            if (lost_symbols_) HardError(kSymbolsLost);
            lost_beam_breaks_ = lost_symbols_ = false;
        } else if (section_ == kOXFEntries && !current_form_) {
            old_entries_.ConvertEntryPool_Tmx30a1();
        }
    }

    void take_values(const OXF_FMT_LIST& format, void* record) {
        if (!tokens_.ReadFormatList(format, record)) error_ = kFileDamaged;
    }

    void read_header_field(std::string_view word) {
        const int number = int(mt_getnum(word.substr(1)));
        if (char* field = oxf_header_field(header_, number))
            take_values(OXFFILE::WhichHeaderFormat(number), field);
    }

    // The layout of a record depends on its place among those of its number, which follow each other.
    int16_t next_inci(std::string_view word) {
        inci_ = word == last_word_ ? int16_t(inci_ + 1) : int16_t(0);
        last_word_ = word;
        return inci_;
    }

    void read_other(std::string_view word) {
        OtherRec record{uint16_t(Numbers(word).first), code_of(word), {}};
        take_values(OXFFILE::which_OTF(OldToNewOtherTag(record.tag), record.cmper, next_inci(word),
                                       versions_.file, versions_.program),
                    &record.record);
        store(record);
    }

    void read_detail(std::string_view word) {
        const Numbers numbers(word);
        DetailRec record{uint16_t(numbers.first), uint16_t(numbers.second), code_of(word), {}};
        if (word.starts_with("^#")) record.tag = lyric_code(word);
        const int16_t tag = record.tag < 0 ? record.tag : OldToNewDetailTag(record.tag);
        take_values(OXFFILE::which_DTF(tag, next_inci(word), current_form_), &record.record);
        lost_beam_breaks_ |= tag == kBeamBreakTag;
        lost_symbols_ |= tag == kAccidentalSymbolTag;
        constexpr int kOfOldPrograms = '+';  // such records served programs while they ran
        if (record.tag >> 8 != kOfOldPrograms) store(record);
    }

    // "^#v12(...)" is verse 12: binary files have it as one number.
    static int16_t lyric_code(std::string_view word) {
        const char kind = word.size() > 2 ? word[2] : '\0';
        const int lyrics = kind == 'v' ? 0 : kind == 'c' ? 1 : kind == 's' ? 2 : 3;
        return int16_t(0x8000 | lyrics << 12 |
                       (mt_getnum(word.substr(std::min<size_t>(3, word.size()))) & 0x0FFF));
    }

    template <class Record>
    void store(const Record& record) {
        if (!error_ && !RecordIntake(versions_, false).take(record)) error_ = kRecordNotStored;
    }

    void read_entry(std::string_view word) {
        OXFEntryHead head;
        take_values(OXFFILE::entry_format(), &head);
        const uint32_t number = Numbers(word).first;
        if (head.numNotes < 0 || head.numNotes > kMostNotes || number - 1 >= EntryPool::kHighestInFiles)
            error_ = kFileDamaged;
        if (error_) return;
        HENTRY entry;
        entry.prev = head.prev;
        entry.next = head.next;
        entry.duration = head.duration;
        entry.posOffset = head.posOffset;
        entry.flags = head.flags;
        entry.flags2 = head.flags2;
        entry.numNotes = head.numNotes;
        for (int i = 0; i < entry.numNotes; ++i) take_values(OXFFILE::note_format(), &entry.notes[i]);
        if (!error_ && !entry.CreateEntry(int32_t(number))) error_ = kRecordNotStored;
    }

    void read_old_entry(std::string_view word) {
        OLDENTRY piece;
        take_values(OXFFILE::old_entry_format(), &piece);
        const auto number = int32_t(Numbers(word).first);
        if (number < 0) error_ = kFileDamaged;
        if (!error_) old_entries_.take(number, piece);
    }

    // Up to the next section of records. The words around the texts go, the commands within them stay.
    void read_texts() {
        std::string texts;
        for (bool is_open = false;;) {
            const OXFTokens before = tokens_;
            texts += before.rest().substr(0, before.rest().find('^'));
            const std::string_view word = tokens_.next_word();
            const OXF_SECTION type = WhichTextType(word);
            if (word == "^" && tokens_.rest().starts_with('^')) {
                texts += "^^";
                tokens_.skip(1);
            } else if (type == kOXFRecord) {
                texts += word;
                is_open |= opens_text(word);
            } else if (type == kOXFEnd || is_text_section(type)) {
                is_open = false;
                tokens_.skip_space();
                oxf_report(type);
            } else {
                tokens_ = before;
                lost_texts_ = is_open;
                break;
            }
        }
        put_text_extended(texts, kTextsInLines);
    }

    OXFTokens tokens_;
    OrvenaFileHeader& header_;
    const bool current_form_;
    OXF_SECTION section_ = kOXFEnd;
    ORVENA_ERROR error_ = 0;
    FileVersions versions_;
    std::string_view last_word_;
    int16_t inci_ = 0;
    OldEntries old_entries_;
    bool lost_beam_breaks_ = false, lost_symbols_ = false;
    bool lost_texts_ = true;  // until they were read
};

}  // namespace

ORVENA_ERROR ReadOXF(ORVENAFILE& file, OrvenaFileHeader& header, bool current_form, bool& lost_records) {
    int32_t length = 0;
    ORVENA_ERROR error = file.GetOrvenaFileLen(length);
    if (!error) error = file.SetOrvenaFilePos(0);
    std::string text(size_t(length), '\0');
    if (!error) error = file.ReadOrvenaFileBuf(text.data(), length);
    if (error) return error;

    header.UpdateOrvenaFileHeader(false, kDocumentFile);
    std::ranges::fill(header.versions, EFILEVERSIONINFO());
    TextFormReader reader(text, header, current_form);
    error = reader.read();
    header.flags &= ~FileHeaderFields::kBigEndian;  // means nothing in a text
    file.version = header.versions[kLastSavedRecord].file_version;
    file.application = header.GetApplication(kLastSavedRecord);
    file.platform = header.GetPlatform(kLastSavedRecord);
    lost_records = reader.lost_texts();
    return error;
}
