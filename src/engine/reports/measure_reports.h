#pragma once

#include "engine/reports/entry_items.h"

// Reports of what stands in a measure of one staff, beside its entries.

class Clef_Object : public ReportOf<Clef_Object, IMT_Attached_Report_Obj, kReportClef, TTID_Clef> {
public:
    bool midMeasure = false;    // a change inside the measure; `item` is its index in the clef list
    int16_t ownerMeasure = -1;  // where the clef belongs when it is drawn before that measure's barline

    auto key() const { return std::tie(midMeasure, ownerMeasure, item); }
    bool SharesAnchor(const Clef_Object& other) const { return midMeasure == other.midMeasure; }
};

class Key_Sig_Object
    : public ReportOf<Key_Sig_Object, IMT_Attached_Report_Obj, kReportKey, TTID_KeySignature> {
public:
    int16_t announcedMeasure = -1;  // of a courtesy signature at the end of the measure before

    auto key() const { return std::tie(announcedMeasure, item); }
};

class Time_Sig_Object
    : public ReportOf<Time_Sig_Object, IMT_Attached_Report_Obj, kReportMetre, TTID_TimeSignature> {
public:
    int16_t announcedMeasure = -1;

    auto key() const { return std::tie(announcedMeasure, item); }
};

enum Repeat_Object_Type : int32_t {
    kForwardRepeatObject = 0,
    kBackwardRepeatObject = 1,
    kEndingStartObject = 2,
    kEndingEndObject = 3,
    kTextRepeatObject = 4,
};

class Repeat_Object : public ReportOf<Repeat_Object, IMT_Attached_Report_Obj, kReportRepeat, TTID_Repeat> {
public:
    Repeat_Object_Type type = kBackwardRepeatObject;
    int16_t textRepeat = 0;   // the definition that a text repeat shows; `item` is its assignment
    bool individual = false;  // has places of its own on single staves

    Repeat_Object() = default;
    Repeat_Object(Repeat_Object_Type type, int16_t text_repeat, bool individual)
        : type(type), textRepeat(text_repeat), individual(individual) {}
    auto key() const { return std::tie(type, textRepeat, item); }
    bool SharesAnchor(const Repeat_Object& other) const { return type == other.type; }
};

class Meas_Att_Text_Object
    : public ReportOf<Meas_Att_Text_Object, IMT_Attached_Report_Obj, kReportText, TTID_Text> {
public:
    auto key() const { return item; }
};

class Meas_Att_Ossia_Object
    : public ReportOf<Meas_Att_Ossia_Object, IMT_Attached_Report_Obj, kReportOssia, TTID_Ossia> {
public:
    auto key() const { return item; }
};

class Meas_Att_Expression_Object : public ReportOf<Meas_Att_Expression_Object, IMT_Attached_Report_Obj,
                                                   kReportExpression, TTID_Expression> {
public:
    int16_t expression = 0, horzOffset = 0, vertOffset = 0;  // as the assignment has them
    ObjectPosition position;

    auto key() const { return std::tie(expression, item); }
};

class Meas_Number_Object
    : public ReportOf<Meas_Number_Object, IMT_Attached_Report_Obj, kReportMeasureNumber, TTID_Measure> {
public:
    int16_t region = 0;  // of measure numbers

    auto key() const { return std::tie(region, item); }
};

class AudioClip_Object
    : public ReportOf<AudioClip_Object, IMT_Attached_Report_Obj, kReportAudioClip, TTID_Selection> {
public:
    int16_t staff = 0, attachment1 = 0, attachment2 = 0;
    int16_t clip = 0;

    auto key() const { return std::tie(staff, attachment1, attachment2, clip, item); }
};
