#include "app/plugins/records/record_tags.h"

#include <map>

#include "app/plugins/records/general_kinds.h"
#include "engine/records/text_kinds.h"
#include "engine/store/tags.h"

namespace plugins {

namespace {

constexpr uint32_t kLowestFourCharacters = 0x10000;  // below it tags are those of the store

constexpr uint16_t form_code(const char (&form)[3]) { return uint16_t(form[0] << 8 | form[1]); }
uint16_t form_of(uint32_t tag) { return uint16_t(tag >> 16); }
char first_letter(uint32_t tag) { return char(tag >> 24); }

bool is_other(uint32_t tag) {
    switch (form_of(tag)) {
        case form_code("on"):
        case form_code("os"):
        case form_code("ot"):
        case form_code("SO"):
            return true;
        default:
            return first_letter(tag) == 'O';
    }
}

bool is_detail(uint32_t tag) {
    switch (form_of(tag)) {
        case form_code("ds"):
        case form_code("dt"):
        case form_code("SD"):
        case form_code("Sd"):
        case form_code("ed"):
            return true;
        default:
            return first_letter(tag) == 'D' || first_letter(tag) == 'E';
    }
}

int16_t text_kind_of(uint32_t tag) {
    switch (tag) {
        case PX_VERSE_TEXT:
            return kVerseText;
        case PX_CHORUS_TEXT:
            return kChorusText;
        case PX_SECTION_TEXT:
            return kSectionText;
        case PX_BLOCK_TEXT:
            return kBlockText;
        case PX_SMART_SHAPE_TEXT:
            return kSmartShapeText;
        case PX_EXPRESSION_TEXT:
            return kExpressionText;
        case PX_FILE_INFO_TEXT:
            return kFileInfoText;
        default:
            return 0;
    }
}

// Filled before main(), from files whose order nobody knows.
std::map<uint32_t, const RecordKind*>& kinds_with_own_form() {
    static std::map<uint32_t, const RecordKind*> kinds;
    return kinds;
}

const RecordKind* own_form(uint32_t tag) {
    const auto found = kinds_with_own_form().find(tag);
    return found == kinds_with_own_form().end() ? nullptr : found->second;
}

const RecordKind* general_form(uint32_t tag, const RecordCall& call) {
    switch (form_of(tag)) {
        case form_code("et"):
            return &EntryRecords();
        case form_code("ot"):
            return &OtherRecords();
        case form_code("os"):
            return &OtherTexts();
        case form_code("on"):
            return &NumberLists();
        case form_code("dt"):
            return call.tag < 0 ? &LyricBaselineRecords() : &DetailRecords();
        case form_code("ds"):
            return &DetailTexts();
        case form_code("ed"):
            return &EntryDetailRecords();
        case form_code("tx"):
            return &DocumentTexts();
        default:
            break;
    }
    if (call.incis < 1 || call.incis > 127) return nullptr;
    switch (first_letter(tag)) {
        case 'O':
            return &OtherGroups();
        case 'D':
            return &DetailGroups();
        case 'E':
            return &EntryDetailGroups();
        default:
            return nullptr;
    }
}

int16_t store_tag(uint32_t tag) {
    const auto code = int16_t(tag);
    if (is_other(tag)) return OldToNewOtherTag(code);
    if (is_detail(tag)) return code < 0 ? code : OldToNewDetailTag(code);
    return text_kind_of(tag);
}

}  // namespace

static const RecordKind* look_up(uint32_t tag, RecordCall& call) {
    call.tag = store_tag(tag);
    call.incis = int(tag >> 16 & 0xFF);
    if (tag < kLowestFourCharacters || IsWorkingTag(call.tag)) return nullptr;
    if (const RecordKind* kind = own_form(tag)) return kind;
    if (const RecordKind* kind = EntryRecordsBefore506(tag, call)) return kind;
    if (call.tag > 0)
        if (const RecordKind* kind = own_form(uint32_t(call.tag))) return kind;
    const bool needs_no_tag = form_of(tag) == form_code("et");
    return call.tag || needs_no_tag ? general_form(tag, call) : nullptr;
}

// Plug-ins go through many records of one kind.
const RecordKind* FindRecordKind(uint32_t tag, RecordCall& call) {
    static struct {
        uint32_t tag, version;
        int16_t store_tag;
        int incis;
        const RecordKind* kind;
    } last = {};
    if (last.tag != tag || last.version != call.version) {
        const RecordKind* kind = look_up(tag, call);
        last = {tag, call.version, call.tag, call.incis, kind};
    }
    call.tag = last.store_tag, call.incis = last.incis;
    return last.kind;
}

}  // namespace plugins

void RegisterRecords(uint32_t tag, const RecordKind& kind) { plugins::kinds_with_own_form()[tag] = &kind; }
