#pragma once

#include <cstdint>

// What a drawn object is.
enum DISPLIST_INSTRUCTION : int32_t {
    DLOBJ_NONE = 0,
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
    DLOBJ_SYSTEM = 56,
    DLOBJ_PAGE_ITEMS = 57,  // all of a page that belongs to no system
    DLOBJ_MEASURE_NUMBER = 58,
    DLOBJ_MEASURE_UPDATE = 59,
    DLOBJ_LAST = 61,
};

// Marks what is drawn while it lives as one object of the display list that records, if one does.
class OBJECT_MARKER_ADDER {
public:
    // With the id of an object of before, this one takes its place.
    explicit OBJECT_MARKER_ADDER(DISPLIST_INSTRUCTION kind, uint32_t id = 0)
        : OBJECT_MARKER_ADDER(kind, id, 0, 0, -1) {}
    ~OBJECT_MARKER_ADDER();
    OBJECT_MARKER_ADDER(const OBJECT_MARKER_ADDER&) = delete;
    OBJECT_MARKER_ADDER& operator=(const OBJECT_MARKER_ADDER&) = delete;

    uint32_t id() const { return id_; }

protected:
    OBJECT_MARKER_ADDER(DISPLIST_INSTRUCTION kind, uint32_t id, int16_t staff, int16_t measure,
                        int16_t layer);

private:
    uint32_t id_;
    bool begun_;
};

// All that is drawn of a measure, of one staff in it, or of one layer of that staff. Such objects are found
// by their place in the score.
struct MEAS_MARKER_ADDER : OBJECT_MARKER_ADDER {
    explicit MEAS_MARKER_ADDER(int16_t measure) : OBJECT_MARKER_ADDER(DLOBJ_MEASURE, 0, 0, measure, -1) {}
};
struct INST_MEAS_MARKER_ADDER : OBJECT_MARKER_ADDER {
    INST_MEAS_MARKER_ADDER(int16_t staff, int16_t measure)
        : OBJECT_MARKER_ADDER(DLOBJ_STAFF_MEASURE, 0, staff, measure, -1) {}
};
struct INST_MEAS_LAYER_MARKER_ADDER : OBJECT_MARKER_ADDER {
    INST_MEAS_LAYER_MARKER_ADDER(int16_t staff, int16_t measure, int16_t layer)
        : OBJECT_MARKER_ADDER(DLOBJ_STAFF_MEASURE_LAYER, 0, staff, measure, layer) {}
};
