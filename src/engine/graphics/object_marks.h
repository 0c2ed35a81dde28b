#pragma once

#include <cstdint>

// What a record is. Drawing comes first, then changes of the state, then marks around drawn objects.
enum DISPLIST_INSTRUCTION : int32_t {
    DL_NONE = 0,
    DL_LINE = 1,
    DL_LINETO = 2,
    DL_DRAWCHAR = 3,
    DL_FILLSHAPE = 4,
    DL_ELLIPSE = 5,
    DL_RECTANGLE = 6,
    DL_BEAM = 7,
    DL_CURVE = 8,
    DL_DRAWSTRING = 9,
    DL_XGRAPHIC = 10,
    DL_ICON = 11,
    DL_SLUR = 12,
    DL_MULTIPOLYCURVE = 14,
    DL_DRAWPAPER = 15,
    DL_LAST_DRAWING = 16,

    DL_SCALE_XY = 18,
    DL_FONT_SCALING = 19,
    DL_SETHARDISPS = 20,
    DL_COLOR = 21,
    DL_CLIP = 22,
    DL_CLIP_RESTORE = 23,
    DL_MOVETO = 24,

    DL_MARKER_END = 26,
    DLOBJ_FIRST = 27,
    DLOBJ_MEASURE = 28,
    DLOBJ_STAFF_MEASURE = 29,
    DLOBJ_STAFF_MEASURE_LAYER = 30,
    DLOBJ_STAFF_NAME = 31,
    DLOBJ_PAGE_OSSIA = 32,
    DLOBJ_MEASURE_OSSIA = 33,
    DLOBJ_GROUP_NAME = 34,
    DLOBJ_GROUP_BRACKET = 35,
    DLOBJ_PAGE_TEXT = 36,
    DLOBJ_MEASURE_TEXT = 37,
    DLOBJ_MEASURE_EXPRESSION = 38,
    DLOBJ_NOTE_EXPRESSION = 39,
    DLOBJ_KEY_SIGNATURE = 40,
    DLOBJ_TIME_SIGNATURE = 41,
    DLOBJ_CLEF = 42,
    DLOBJ_TUPLET = 43,
    DLOBJ_ARTICULATION = 44,
    DLOBJ_TEXT_REPEAT = 45,
    DLOBJ_REPEAT_BARLINE = 46,
    DLOBJ_ENDING = 47,
    DLOBJ_GRAPHIC = 48,
    DLOBJ_SHAPE_SEGMENT = 49,
    DLOBJ_ENTRY = 50,
    DLOBJ_CHORD = 51,
    DLOBJ_FRETBOARD = 52,
    DLOBJ_LYRIC = 53,
    DLOBJ_TIE = 55,
    DLOBJ_MEASURE_NUMBER = 58,
    DLOBJ_MEASURE_UPDATE = 59,
    DLOBJ_LAST = 61,
};

// Marks what is drawn while it lives as one object of the display list that records, if one does.
class OBJECT_MARKER_ADDER {
public:
    // With the id of an object of before, this one takes its place.
    explicit OBJECT_MARKER_ADDER(DISPLIST_INSTRUCTION kind, uint32_t id = 0)
        : OBJECT_MARKER_ADDER(kind, id, 0, 0, 0) {}
    ~OBJECT_MARKER_ADDER();
    OBJECT_MARKER_ADDER(const OBJECT_MARKER_ADDER&) = delete;
    OBJECT_MARKER_ADDER& operator=(const OBJECT_MARKER_ADDER&) = delete;

    uint32_t id() const { return id_; }

protected:
    OBJECT_MARKER_ADDER(DISPLIST_INSTRUCTION kind, uint32_t id, int16_t staff, int16_t measure,
                        int16_t layer);

private:
    uint32_t id_;
};

struct MEAS_MARKER_ADDER : OBJECT_MARKER_ADDER {
    explicit MEAS_MARKER_ADDER(int16_t measure) : OBJECT_MARKER_ADDER(DLOBJ_MEASURE, 0, 0, measure, 0) {}
};
struct INST_MEAS_MARKER_ADDER : OBJECT_MARKER_ADDER {
    INST_MEAS_MARKER_ADDER(int16_t staff, int16_t measure)
        : OBJECT_MARKER_ADDER(DLOBJ_STAFF_MEASURE, 0, staff, measure, 0) {}
};
struct INST_MEAS_LAYER_MARKER_ADDER : OBJECT_MARKER_ADDER {
    INST_MEAS_LAYER_MARKER_ADDER(int16_t staff, int16_t measure, int16_t layer)
        : OBJECT_MARKER_ADDER(DLOBJ_STAFF_MEASURE_LAYER, 0, staff, measure, layer) {}
};
