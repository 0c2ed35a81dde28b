#pragma once

#include "engine/records/units.h"

// The scalings of the current graphics state. SetScaling answers false, and changes nothing, where a
// scaling would be 0.
struct EScaleValues {
    float horizontal = 0, vertical = 0, document = 0, font = 0, view = 0;

    void GetScaling();
    bool SetScaling() const;               // all as they were saved
    bool SetScaling(float percent) const;  // document and fonts at this percentage
};

// A length among the document's options that belongs to music characters, where fonts are scaled and the
// document isn't, or less.
OFIX ScaledWithFonts(OFIX length);

// Puts the scalings back when it ends.
class ESCALING {
public:
    ESCALING() { saved_.GetScaling(); }
    explicit ESCALING(float percent) : ESCALING() { saved_.SetScaling(percent); }
    ~ESCALING() { saved_.SetScaling(); }
    ESCALING(const ESCALING&) = delete;
    ESCALING& operator=(const ESCALING&) = delete;

private:
    EScaleValues saved_;
};

using TMXPAINT = ESCALING;  // around what is painted at a scaling of its own

// Draws at the device's origin while it lives; puts place and scaling back when it ends.
class GrafGlobals {
public:
    GrafGlobals();
    ~GrafGlobals();
    GrafGlobals(const GrafGlobals&) = delete;
    GrafGlobals& operator=(const GrafGlobals&) = delete;

private:
    float document_scaling_, font_scaling_;
    HUNIT page_top_;
    DUNIT device_left_, device_top_;
    OVPU music_left_;
};

// Paints nothing while it lives: drawing only enlarges the bounds of drawn objects.
class MeasureScope {
public:
    MeasureScope();
    ~MeasureScope();
    MeasureScope(const MeasureScope&) = delete;
    MeasureScope& operator=(const MeasureScope&) = delete;

private:
    bool before_;
};
