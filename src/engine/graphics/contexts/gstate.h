#pragma once

#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "engine/records/units.h"

class EGraphicsContext;

// What the engine draws for, and the flags that follow from it. Printing and spacing can be combined with
// kToPostScript.
enum OutputState : uint16_t {
    kOutputNone = 0,
    kOutputScreen = 1,
    kOutputLayout = 2,
    kOutputPrinting = 4,
    kOutputPostScriptFile = 8,
    kOutputPlacedEPS = 12,
    kOutputMeasuring = 16,
    kOutputPostScript = 32,
    kOutputPreview = 64,
    kOutputSpacing = 128,

    kOutputKindBits = 0x80FF,
    kNeverPostScript = 0x0800,
    kToDevice = 0x1000,
    kToPostScript = 0x2000,
};

// The region of the page that needs drawing, in OVPU at the document scaling.
struct CLIPDEF {
    OVPU left, top, right, bottom;
    bool on = false;
};

// The state of drawing: where the page lies on the device, at which scaling, what is drawn for, and which
// context receives it. Everything that turns document units into device units and back goes through here.
//
// Hard units are dots of the device counted from the page's origin, y upwards; device units are the same
// dots in the window, y downwards. Scalings are percentages.
class GState {
public:
    static GState CurGState;

    uint16_t output_state = 0;
    bool bounds_only = false;  // drawing paints nothing and only enlarges the bounds of drawn objects
    DUNIT device_left, device_top;
    HUNIT page_top;
    OVPU music_left;          // added to the positions of entries
    DUNIT scroll_music_left;  // where the music begins in a scroll view
    float document_scaling = 100;
    float horizontal_scaling = 100, vertical_scaling = 100;  // as last applied to conversions
    float font_scaling = 100;
    float view_scaling = 100;  // the document scaling when the drawing of this page began
    float horizontal_stretch = 100;
    CLIPDEF clip_band;
    EGraphicsContext* context = nullptr;

    // Draws for the screen. Conversions answer 0 until a scaling is set.
    GState();

    // ---- output

    // The flags that follow from a kind are set here, and so is the context that draws.
    EGraphicsContext& SetOutputState(uint16_t kind);
    bool IsScreen() const { return output_state & kOutputScreen; }

    // ---- place and scaling

    void SetDeviceUpperLeft(DUNIT left, DUNIT top) { device_left = left, device_top = top; }
    void SetDeviceLeft(DUNIT left) { device_left = left; }
    void SetDeviceTop(DUNIT top) { device_top = top; }
    void SetPageTop(HUNIT top) { page_top = top; }

    // In hundredths of a percent. 0 is ignored; an unchanged scaling is applied again only with `force`.
    void SetOrvenaScaling(int32_t hundredths, bool force);
    void SetOrvenaScaling(int32_t x, int32_t y, bool force);
    void SetFontScaling(int32_t hundredths, bool force) { SetFontScaling_Float(hundredths / 100.f, force); }
    // Answers the stretch before, in whole percent.
    int32_t SetHorzStretchPercent(int32_t hundredths);

    // In percent. A negative one makes one OVPU one dot.
    void SetOrvenaScaling_Float(float x, float y, bool force);
    void SetOrvenaScalingRelative_Float(float percent);
    void SetFontScaling_Float(float percent, bool force);
    void SetFontScalingRelative_Float(float percent) {
        SetFontScaling_Float(percent * font_scaling / 100, false);
    }
    void ResetOrvenaScaling(float percent);
    // Pen and font of the context too.
    void ResetGState(float percent);

    void SetHardConversionRatios(double dots_per_inch_x, double dots_per_inch_y);

    // ---- distances

    HUNIT OVPUtoHUNIT_X(OVPU v) const { return HUNIT(v.value * double(x_.ovpu_to_hard)); }
    HUNIT OVPUtoHUNIT_Y(OVPU v) const { return HUNIT(v.value * double(y_.ovpu_to_hard)); }
    HUNIT OFIXtoHUNIT_X(OFIX v) const { return HUNIT(v.value * double(x_.ofix_to_hard)); }
    HUNIT OFIXtoHUNIT_Y(OFIX v) const { return HUNIT(v.value * double(y_.ofix_to_hard)); }
    OVPU HUNITtoOVPU_X(HUNIT v) const { return OVPU(v.value * double(x_.hard_to_ovpu)); }
    OVPU HUNITtoOVPU_Y(HUNIT v) const { return OVPU(v.value * double(y_.hard_to_ovpu)); }
    OFIX HUNITtoOFIX_X(HUNIT v) const { return OFIX(v.value * double(x_.hard_to_ofix)); }
    OFIX HUNITtoOFIX_Y(HUNIT v) const { return OFIX(v.value * double(y_.hard_to_ofix)); }
    HFIX OFIXtoHFIX_X(OFIX v) const { return HFIX(v.value * double(x_.ovpu_to_hard)); }
    HFIX OFIXtoHFIX_Y(OFIX v) const { return HFIX(v.value * double(y_.ovpu_to_hard)); }
    OFIX HFIXtoOFIX_X(HFIX v) const { return OFIX(v.value * double(x_.hard_to_ovpu)); }
    OFIX HFIXtoOFIX_Y(HFIX v) const { return OFIX(v.value * double(y_.hard_to_ovpu)); }

    float EFLOATtoHFLOAT_X(EFLOAT v) const { return v * x_.ovpu_to_hard; }
    float EFLOATtoHFLOAT_Y(EFLOAT v) const { return v * y_.ovpu_to_hard; }
    float HFLOATtoEFLOAT_X(float v) const { return v * x_.hard_to_ovpu; }
    float HFLOATtoEFLOAT_Y(float v) const { return v * y_.hard_to_ovpu; }
    double EDOUBLEtoHDOUBLE_X(double v) const { return v * x_.ovpu_to_hard; }
    double EDOUBLEtoHDOUBLE_Y(double v) const { return v * y_.ovpu_to_hard; }
    double HDOUBLEtoEDOUBLE_X(double v) const { return v * x_.hard_to_ovpu; }
    double HDOUBLEtoEDOUBLE_Y(double v) const { return v * y_.hard_to_ovpu; }
    float OFIXtoHFLOAT_X(OFIX v) const { return EFLOATtoHFLOAT_X(v); }
    OFIX HFLOATtoOFIX_X(float v) const { return to_ofix(HFLOATtoEFLOAT_X(v)); }
    OFIX HFLOATtoOFIX_Y(float v) const { return to_ofix(HFLOATtoEFLOAT_Y(v)); }
    float HUNITtoEFLOAT_X(HUNIT v) const { return HFLOATtoEFLOAT_X(float(v)); }
    float HUNITtoEFLOAT_Y(HUNIT v) const { return HFLOATtoEFLOAT_Y(float(v)); }

    // ---- places on the device

    HUNIT DUNITtoHUNIT_Y(DUNIT v) const { return page_top + device_top - v; }
    DUNIT HUNITtoDUNIT_Y(HUNIT v) const { return page_top + device_top - v; }
    double DDOUBLEtoHDOUBLE_Y(double v) const { return page_top.value - (v - device_top.value); }

    OVPU DUNITtoOVPU_X(DUNIT v) const { return HUNITtoOVPU_X(v - device_left); }
    OVPU DUNITtoOVPU_Y(DUNIT v) const { return HUNITtoOVPU_Y(DUNITtoHUNIT_Y(v)); }
    OFIX DUNITtoOFIX_X(DUNIT v) const { return HUNITtoOFIX_X(v - device_left); }
    OFIX DUNITtoOFIX_Y(DUNIT v) const { return HUNITtoOFIX_Y(DUNITtoHUNIT_Y(v)); }
    float DUNITtoEFLOAT_X(DUNIT v) const { return HUNITtoEFLOAT_X(v - device_left); }
    float DUNITtoEFLOAT_Y(DUNIT v) const { return HUNITtoEFLOAT_Y(DUNITtoHUNIT_Y(v)); }
    DUNIT OVPUtoDUNIT_X(OVPU v) const { return OVPUtoHUNIT_X(v) + device_left; }
    DUNIT OVPUtoDUNIT_Y(OVPU v) const { return HUNITtoDUNIT_Y(OVPUtoHUNIT_Y(v)); }
    DUNIT OFIXtoDUNIT_X(OFIX v) const { return OFIXtoHUNIT_X(v) + device_left; }
    DUNIT OFIXtoDUNIT_Y(OFIX v) const { return HUNITtoDUNIT_Y(OFIXtoHUNIT_Y(v)); }
    DUNIT EFLOATtoDUNIT_X(EFLOAT v) const { return DUNIT(EFLOATtoHFLOAT_X(v)) + device_left; }
    DUNIT EFLOATtoDUNIT_Y(EFLOAT v) const { return HUNITtoDUNIT_Y(HUNIT(EFLOATtoHFLOAT_Y(v))); }

    EHRECT ERECTtoEHRECT(const ERECT& r) const {
        return {OVPUtoDUNIT_Y(r.top), OVPUtoDUNIT_X(r.left), OVPUtoDUNIT_Y(r.bottom), OVPUtoDUNIT_X(r.right)};
    }
    ERECT EHRECTtoERECT(const EHRECT& r) const {
        return {DUNITtoOVPU_X(r.left), DUNITtoOVPU_Y(r.top), DUNITtoOVPU_X(r.right), DUNITtoOVPU_Y(r.bottom)};
    }
    EHPOINT EPOINTtoEHPOINT(EPOINT p) const { return {OVPUtoDUNIT_Y(p.y), OVPUtoDUNIT_X(p.x)}; }
    EPOINT EHPOINTtoEPOINT(EHPOINT p) const { return {DUNITtoOVPU_X(p.h), DUNITtoOVPU_Y(p.v)}; }

    // ---- whether a range, its ends in any order, lies outside the clip band: kInBand, or on which side

    enum ClipAnswer { kInBand = 0, kAbove = 1, kBelow = 2, kLeftOf = 3, kRightOf = 4 };
    ClipAnswer IsInVertClip(EFLOAT a, EFLOAT b) const;
    ClipAnswer IsInHorzClip(EFLOAT a, EFLOAT b) const;

private:
    struct Ratios {
        float hard_to_ofix = 0, hard_to_ovpu = 0, ovpu_to_hard = 0, ofix_to_hard = 0;
    };
    static Ratios ratios(double dots_per_inch);
    Ratios x_, y_;
};

// The context that receives drawing.
EGraphicsContext& GetGraphicsContext();

// value * numerator / denominator, halves away from zero.
double ScaleValueDoubleRound(double value, double numerator, double denominator);
