#pragma once

#include <string>

#include "engine/libraries/packets/packet.h"
#include "engine/records/placed_graphic.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/measures/repeats.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/score/performance/tempo.h"
#include "engine/text/measure_texts.h"

// ---- What hangs on a measure, under its number

using RepeatBackLib =
    RecordPacket<kBackwardRepeatTag, RepeatBack, words_from_to(1, 6) | words_from_to(9, 10)>;
using RepeatEndingStartLib =
    RecordPacket<kEndingTag, RepeatEndingStart, words_from_to(0, 5) | words_from_to(7, 10)>;
using TEXTREPASSIGNLIB = RecordPacket<kTextRepeatTag, TextRepeatAssign, words_from_to(0, 6)>;
using TempoDefLib = RecordPacket<kTempoTag, TempoDef, kAsOneRecord>;
using SMARTSHAPEMEASMARKLIB = RecordPacket<kSmartShapeMeasureMarkTag, SMARTSHAPEMEASMARK>;

struct MEASEXPRASSIGNLIB : RecordPacket<kMeasureExpressionTag, MeasExprAssign> {
    using RecordPacket::RecordPacket;
    void fields(PacketFields& f) override {
        uint32_t unused = 0;
        f(cmper, unused), f.words(record);
    }
};

// ---- Smart shapes, under their number; a centre has its own as the second

struct SMARTSHAPELIB : LIBPACKET {
    static constexpr int16_t kId = kSmartShapeTag;
    SMARTSHAPE record;

    explicit SMARTSHAPELIB(const SMARTSHAPE& shape = {}) : LIBPACKET(kId, shape.number), record(shape) {}
    void fields(PacketFields& f) override;
};
using CENTERSHAPELIB = RecordPacket<kSmartShapeCentreTag, CENTERSHAPE>;

// ---- Under a measure and a staff

using MidiExprsLib = RecordPacket<kMidiDataTag, MidiExprs, kAsOneRecord>;
using FLOATSLib = RecordPacket<kOwnKeyAndMetreTag, FLOATS>;

// ---- Under a staff and a measure

using MeasNumbIndivPosLib = RecordPacket<kMeasureNumberPositionTag, MeasNumbIndivPos>;
using MEASTEXTASSIGNLIB = RecordPacket<kMeasureTextTag, MeasTextAssign>;

struct MEASOSSIALIB : RecordPacket<kOssiaAssignmentTag, MeasOssiaAssign> {
    OssiaMusic music;
    OssiaHeader header;
    OssiaBounds bounds;

    using RecordPacket::RecordPacket;
    void fields(PacketFields& f) override {
        RecordPacket::fields(f), f.words(music), f.words(header), f.record(bounds);
    }
};

// With the picture's file, when that is a part of the document.
struct MEASGRAPHICASSIGNLIB : RecordPacket<kMeasureGraphicTag, TGRAPHIC> {
    int16_t fileKind = 0;
    std::string data;

    using RecordPacket::RecordPacket;
    void fields(PacketFields& f) override;

    // Takes the file that the record names from the current document.
    ORVENA_ERROR ClipEmbeddedGraphic();
    // Its number in the current document, which gets the file unless it has it; 0 when it can't.
    uint16_t EmbedClippedGraphic() const;
};
