#include "app/pictures/foreign/scanned_score.h"

#include "app/pictures/foreign/import_note.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/music_symbols.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/measures/measure.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/exceptions.h"
#include "engine/utility/files/chunk_file.h"

using ImportDocumentLibrary::ImportNote;

// ---- the file

void SmartScoreDocument::Read(void* bytes, int32_t count) {
    if (!file_ || file_->Read(bytes, count) != count) throw KCException("The file ends too early.");
}

int16_t SmartScoreDocument::Read16bit() {
    uint8_t b[2];
    Read(b, sizeof b);
    return little_endian ? int16_t(b[1] << 8 | b[0]) : int16_t(b[0] << 8 | b[1]);
}

int32_t SmartScoreDocument::Read32bit() {
    uint8_t b[4];
    Read(b, sizeof b);
    return int32_t(little_endian ? Brightplay::MAKEuint32(b[3], b[2], b[1], b[0])
                                 : Brightplay::MAKEuint32(b[0], b[1], b[2], b[3]));
}

uint32_t SmartScoreDocument::ReadIDType() {
    uint8_t b[4];
    Read(b, sizeof b);
    return Brightplay::MAKEuint32(b[0], b[1], b[2], b[3]);
}

// ---- what the file says once

OVPU SmartScoreDocument::to_ovpu(int32_t length) const {
    if (units < kInches || resolution < 1) return 0;
    const int per_unit = units == kInches ? 288 : units == kCentimetres ? 113 : units == kPoints ? 4 : 1;
    return OVPU(scaled(length, per_unit, resolution));
}

ODU SmartScoreDocument::Rational2Odus(uint32_t fraction) {
    return ODU(scaled(kWholeNote.value, fraction >> 16, int16_t(fraction & 0xFFFF)));
}

std::optional<std::string_view> SmartScoreDocument::text_at(int16_t offset) const {
    if (offset < 0 || size_t(offset) >= texts.size()) return {};
    const std::string_view rest = std::string_view(texts).substr(size_t(offset));
    return rest.substr(0, rest.find('\0'));
}

std::optional<ORVENAFONT> SmartScoreDocument::GetOrvenaFont(int16_t description, bool is_scaled) {
    if (description < 0 || size_t(description) >= fonts.size()) return {};
    const SSFontDescription& found = fonts[size_t(description)];
    const int16_t id = AddOrvenaFontName(text_at(found.name).value_or(""), 1);
    if (id < 0) return {};
    constexpr int kTwentieths = 20;
    const int size =
        is_scaled ? scaled(found.size, font_percent, 100 * kTwentieths) : found.size / kTwentieths;
    return ORVENAFONT{id, saturated<int16_t>(size), found.effects};
}

PAGEFORMAT SmartScoreDocument::GetPageFormat() const {
    return ImportDocumentLibrary::PlainPageFormat({0, 0, 0, 0});
}

// ---- music

void SmartScoreDocument::SetCurrentEntry(const TENTRY& entry, const ENOTE* note) {
    entry_ = entry.entnum;
    note_id_ = note ? int16_t(note->id()) : int16_t(kNoNoteID);
}

ENOTE* SmartScoreDocument::GetCurrentNote() const {
    TENTRY* entry = note_id_ ? current_entry() : nullptr;
    const int16_t index = entry ? entry->FindNoteID(note_id_) : int16_t(-1);
    return index < 0 ? nullptr : &entry->notes[index];
}

namespace {

// 0 where the duration has that head by itself.
uint16_t notehead_character(int type, ODU duration) {
    constexpr ODU kHalfNote = 2048, kLongNote = 8192;
    constexpr uint8_t kOthers[] = {0xE1, 0xE2, 0xC0, 0xC0, 0xD5, 0xD5, 0xD0, 0xAD, 0xE0, 0xC6};
    constexpr int kFirstOther = 5;
    const auto head = [](MusicSymbol symbol, bool is_needed) {
        return is_needed ? MusicSymbols[symbol] : uint16_t(0);
    };
    const auto lasts = [&](ODU from, ODU to) { return from <= duration && duration <= to; };
    switch (type) {
        case 0:
            return 0;
        case 1:
            return head(kSymbolDoubleWholeHead, duration > kLongNote);
        case 2:
            return head(kSymbolWholeHead, !lasts(kWholeNote, kLongNote));
        case 3:
            return head(kSymbolHalfHead, !lasts(kHalfNote, kWholeNote));
        case 4:
            return head(kSymbolQuarterHead, duration >= kHalfNote);
        default:
            return size_t(type - kFirstOther) < std::size(kOthers) ? kOthers[type - kFirstOther] : 0;
    }
}

}  // namespace

// Behind the voice's last note, unless something sounds together with it.
ODU SmartScoreDocument::position_of(int16_t voice, const SSTimeSlice& slice, const SSNoteEvent& event) const {
    if (event.grace) return slice.positions[voice];
    for (int16_t other = 0; other < HeldStaff::kVoices; ++other)
        if (const TENTRY* together = FindEntry(staff, measure, other, event.key, true))
            return together->elldur;
    const TENTRY* last = FindLastEntry(staff, measure, voice);
    return last ? last->end() : slice.positions[voice];
}

TENTRY* SmartScoreDocument::CreateNote(int16_t on_staff, int16_t in_measure, int16_t voice, bool rest,
                                       const SSTimeSlice& slice, const SSNoteEvent& event, TENTRY* join) {
    constexpr int16_t kLastLayer = 3, kLowestLine = 2;
    if (voice < 0 || voice >= HeldStaff::kVoices) return nullptr;
    staff = on_staff, measure = in_measure;
    const ODU duration = Rational2Odus(event.duration);
    ImportNote note{.document = *this,
                    .staff = staff,
                    .measure = measure,
                    .voice = voice,
                    .height = int16_t(event.height + kLowestLine),
                    .position = position_of(voice, slice, event),
                    .duration = duration,
                    .rest = rest,
                    .grace = event.grace,
                    .key = event.key,
                    .notehead = rest ? uint16_t(0) : notehead_character(event.notehead, duration)};
    TENTRY* placed = join ? note.Join(*join) : note.Create(true);
    if (!placed && !rest && voice != kLastLayer) {
        note.voice = kLastLayer;
        placed = note.Create(true);
    }
    if (placed) ImportPostItems(false);
    return placed;
}

bool SmartScoreDocument::CreateDynamic(int16_t expression, int16_t on_staff, int16_t in_measure, ODU time,
                                       OVPU height) const {
    if (!MSPEC::Exist(in_measure)) return false;
    MeasExprAssign assignment;
    assignment.SetExprDefID(expression);
    assignment.assignFlags = kExpressionOnOneStaff;
    assignment.staffOrList = staves.Staff2Inst(on_staff);
    assignment.SetHorzOffset(saturated<int16_t>(time.value));
    assignment.vertOffset = saturated<int16_t>(height.value);
    return assignment.CreateExprAssignAndUpdateMeasFlag(in_measure) >= 0;
}
