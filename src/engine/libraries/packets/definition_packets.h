#pragma once

#include <string>
#include <vector>

#include "engine/graphics/fonts/document_fonts.h"
#include "engine/libraries/packets/packet.h"
#include "engine/records/text_kinds.h"
#include "engine/score/entries/note_shapes.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/expressions.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/name_positions.h"
#include "engine/score/staves/staff_styles.h"

// The packets of definitions, under their number in the document that they came from. What a definition names
// follows in packets of its own: engine/libraries/branches writes and reads them together.

using TextRepeatDefLib = RecordPacket<kTextRepeatDefinitionTag, TextRepeatDef>;
using EXECSHAPELIB = RecordPacket<kExecShapeTag, EXECSHAPE>;
using DRUMSTAFFLIB = RecordPacket<kStylePercussionTag, DRUMSTAFF>;  // or that of a staff

// Of a staff or a style, full or short: four tags.
using NAMEPOSLIB = RecordPacket<kFullNamePositionTag, NAMEPOS, kAsOneRecord>;

// One degree of a style's list, or of a staff's.
struct NOTESHAPELIB : RecordPacket<kStyleNoteShapesTag, NOTESHAPES> {
    using RecordPacket::RecordPacket;
    void fields(PacketFields& f) override { f(cmper), f.words(record); }
};

struct STAFFSTYLELIB : RecordPacket<kStaffStyleTag, STAFFSTYLE, kAsOneRecord> {
    using RecordPacket::RecordPacket;
    void fields(PacketFields& f) override;
};

// `cmper` is the staff.
struct SSASSIGNLIB : LIBPACKET {
    static constexpr int16_t kId = kStyleAssignmentPacket;
    STAFFSTYLE_ASSIGN record;
    ODU duration;  // of its range

    SSASSIGNLIB() : LIBPACKET(kId) {}
    SSASSIGNLIB(int16_t staff, const STAFFSTYLE_ASSIGN& assignment);
    void fields(PacketFields& f) override { f(cmper), f.record(record), f(duration.value); }
};

struct SSLINESTYLELIB : LIBPACKET {
    static constexpr int16_t kId = kLineStyleTag;
    SSLINESTYLE record;

    SSLINESTYLELIB() : LIBPACKET(kId) {}
    void fields(PacketFields& f) override;
};

struct SSLINESTYLE_TEXT_LIB : LIBPACKET {
    static constexpr int16_t kId = kSmartShapeText;
    std::string text;

    SSLINESTYLE_TEXT_LIB() : LIBPACKET(kId) {}
    void fields(PacketFields& f) override { f(cmper), f.counted_text(text); }
};

struct TEXTBLOCKLIB : RecordPacket<kTextBlockTag, NEWTEXTBLOCK> {
    std::string text;  // with its zero; empty when the block has none

    using RecordPacket::RecordPacket;
    void fields(PacketFields& f) override;
};

struct FONTNAMELIB : RecordPacket<kFontTag, EFONTINFO> {
    static constexpr int16_t kId = kFontNamePacket;
    static constexpr size_t kLongestName = 96;
    std::string name;  // in the font's own letters

    explicit FONTNAMELIB(int16_t font = 0) : RecordPacket(font) { id = kId; }
    void LoadFontInfo();
    void fields(PacketFields& f) override { RecordPacket::fields(f), f.counted_text(name, kLongestName); }
};

struct DRUMMAPLIB : LIBPACKET {
    static constexpr int16_t kId = kPercussionMapPacket;
    std::string name;  // with its zero
    std::vector<DRUMITEM> items;

    DRUMMAPLIB() : LIBPACKET(kId) {}
    explicit DRUMMAPLIB(uint16_t map);
    void fields(PacketFields& f) override;
    void Save(uint16_t map) const;
};

// A fretted instrument as it is stored: five incis, then two bytes for each string.
struct FRETINSTLIB : LIBPACKET {
    static constexpr int16_t kId = kFretInstrumentPacket;
    uint16_t words[6] = {};
    char name[48] = {};
    std::string strings;

    FRETINSTLIB() : LIBPACKET(kId) {}
    explicit FRETINSTLIB(uint16_t number);
    void fields(PacketFields& f) override;
    bool Equals(uint16_t number) const;
    void Save(uint16_t number) const;
};

struct ArticDefLib : RecordPacket<kArticulationTag, ARTICULATION> {
    int16_t incident = -1;  // old files have a packet for each of the four incis

    using RecordPacket::RecordPacket;
    void fields(PacketFields& f) override;
};

// Neither the text block nor the shape travels by its number.
struct ExpressionPacket : LIBPACKET {
    static constexpr size_t kLongestDescription = 96;
    ExpressionDefinition record;
    std::string description;

    using LIBPACKET::LIBPACKET;
    void fields(PacketFields& f) override;
};

struct TEXTEXPRLIB : ExpressionPacket {
    static constexpr int16_t kId = kTextExpressionTag;
    // Old files have the record in one packet, and the text in further ones of the same number.
    enum Form { kWhole, kOldRecord, kOldText } form = kWhole;
    OTHERBLOCK old;

    explicit TEXTEXPRLIB(int number = 0) : ExpressionPacket(kId, number) {}
    void fields(PacketFields& f) override;
};

struct SHAPEEXPRLIB : ExpressionPacket {
    static constexpr int16_t kId = kShapeExpressionTag;

    explicit SHAPEEXPRLIB(int number = 0) : ExpressionPacket(kId, number) {}
    void fields(PacketFields& f) override;
};
