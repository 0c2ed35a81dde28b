#include "engine/libraries/branches/definitions.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/packets/asks.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/score/pitch/fretted_instruments.h"

namespace {

// What it doesn't set may hold numbers that would name something else in another document.
STAFFSTYLE style_without_leftovers(STAFFSTYLE style) {
    if (!(style.styleItems & kStyleSetsNotation))
        set_bits(style.staffFlags, kStaffIsPercussion | kStaffIsTablature | kStaffHasNoteShapes, false);
    if (!style.is_tablature() && style.GetFloatNoteheadFont() != kStyleOn) style.noteheadFont = 0;
    if (!(style.styleItems & kStyleSetsFullName)) style.fullNameBlock = 0;
    if (!(style.styleItems & kStyleSetsShortName)) style.abbrevNameBlock = 0;
    return style;
}

void write_name_position(LIBFILE& file, int16_t tag, int16_t style) {
    NAMEPOSLIB packet(NAMEPOS(tag, uint16_t(style)), style);
    packet.id = tag;
    file.write(packet);
}

void read_name_of_style(LIBFILE& file, STAFFSTYLE& style, StyleItem item, int16_t& block) {
    if (!(style.styleItems & item)) return;
    if (block) {
        block = int16_t(ReadTextBlock(file));
    } else if (file.take<TEXTBLOCKLIB>()) {
        set_bits(style.styleItems, item, false);
    }
}

void read_note_shapes(LIBFILE& file, int16_t style) {
    constexpr int kMostDegrees = 256;
    NOTESHAPES_LIST shapes;
    while (const auto degree = file.take<NOTESHAPELIB>())
        if (shapes.count() < kMostDegrees) shapes.AddItem(degree->record);
    if (shapes.count()) shapes.Save(uint16_t(style), kStyleNoteShapesTag);
}

void read_percussion_of_style(LIBFILE& file, int16_t style) {
    const auto assignment = file.take<DRUMSTAFFLIB>();
    if (!assignment) return;
    const auto map = file.take<DRUMMAPLIB>();
    if (!map && !file.error) file.error = kFileDamaged;
    if (!map) return;
    DRUMSTAFF staff = assignment->record;
    if (staff.map) map->Save(staff.map = file.claim(GetAvailableDrumLibCmper()));
    staff.SaveDrumStaffAssignment(true, uint16_t(style));
    if (file.reusesEqual && staff.map) DRUMLIB::DeleteDuplicates(staff.map);
}

uint16_t instrument_like(LIBFILE& file, const FRETINSTLIB& packet) {
    for (uint16_t number = 0; KCFretInst::Sweep(number);)
        if (packet.Equals(number)) return number;
    const uint16_t number = file.claim(KCFretInst::GetNextCmper());
    if (number) packet.Save(number);
    return number;
}

}  // namespace

bool WriteStaffStyleLibraryBranch(LIBFILE& file, int16_t number) {
    STAFFSTYLE style;
    if (!style.LoadStaffStyle(number)) return false;
    style = style_without_leftovers(style);
    file.write(STAFFSTYLELIB(style, number));
    if (style.noteheadFont) WriteFontName(file, style.noteheadFont);
    for (const int16_t name : {style.fullNameBlock, style.abbrevNameBlock})
        if (name) WriteTextBlock(file, uint16_t(name));

    if (style.is_percussion()) {
        const DRUMSTAFF staff(true, uint16_t(number));
        file.write(DRUMSTAFFLIB(staff, number));
        file.write(DRUMMAPLIB(staff.map));
    } else if (NOTESHAPES_LIST shapes; !style.is_tablature() && style.has(kStaffHasNoteShapes)) {
        shapes.Load(uint16_t(number), kStyleNoteShapesTag);
        for (const NOTESHAPES& degree : shapes) file.write(NOTESHAPELIB(degree, number));
    }
    if (style.styleItems & kStyleSetsFullNamePosition)
        write_name_position(file, kStyleFullNamePositionTag, number);
    if (style.styleItems & kStyleSetsShortNamePosition)
        write_name_position(file, kStyleShortNamePositionTag, number);
    if (style.is_tablature()) file.write(FRETINSTLIB(uint16_t(style.fretInstrument)));
    return !file.error;
}

int16_t ReadStaffStyleLibraryRecord(LIBFILE& file) {
    const auto packet = file.take<STAFFSTYLELIB>();
    if (!packet) return 0;
    const auto number = int16_t(file.claim(STAFFSTYLE::GetNewStaffStyleCmper()));
    if (file.error) return 0;
    STAFFSTYLE style = packet->record;
    if (file.needs_encoding()) EncodeText(style, file.texts.encoding, file.texts);
    style.noteheadFont = ReadFontLibraryBranch(file).value_or(kMusicFontID);

    // A style can take a name away: it then sets one, and has no block.
    const TEXTBLOCKLIB* name = file.peek<TEXTBLOCKLIB>();
    if (name && name->cmper == uint16_t(style.fullNameBlock))
        read_name_of_style(file, style, kStyleSetsFullName, style.fullNameBlock);
    else
        style.fullNameBlock = 0;
    read_name_of_style(file, style, kStyleSetsShortName, style.abbrevNameBlock);
    if (!(style.styleItems & kStyleSetsFullName)) style.fullNameBlock = 0;
    if (!(style.styleItems & kStyleSetsShortName)) style.abbrevNameBlock = 0;

    read_note_shapes(file, number);
    read_percussion_of_style(file, number);
    if (const auto place = file.take<NAMEPOSLIB>(kStyleFullNamePositionTag))
        place->record.SaveNamePosFullStyle(number);
    if (const auto place = file.take<NAMEPOSLIB>(kStyleShortNamePositionTag))
        place->record.SaveNamePosAbbrvStyle(number);
    if (const auto instrument = file.take<FRETINSTLIB>())
        style.fretInstrument = int16_t(instrument_like(file, *instrument));
    if (file.error) return 0;
    style.SaveStaffStyle(number);
    return number;
}
