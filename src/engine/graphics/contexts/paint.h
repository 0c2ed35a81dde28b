#pragma once

#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/active_font.h"

// Draws on this canvas while it lives. Canvas, clip, background, font and scaling are put back when it
// ends; scopes nest without limit.
//
//     platform::Canvas canvas(image);
//     PaintScope paint(canvas, 100);
//     GetGraphicsContext().EGC_Line(...);
class PaintScope {
public:
    // In percent; 0 keeps the scaling, and pen and font too.
    explicit PaintScope(platform::Canvas& canvas, float percent = 0);
    ~PaintScope();
    PaintScope(const PaintScope&) = delete;
    PaintScope& operator=(const PaintScope&) = delete;

private:
    EGraphicsContextHard::Target saved_;
    SAVEFONT font_;  // after the scaling is back, since its size depends on it
    ESCALING scaling_;
};

// Nothing outside of the rectangle is drawn while it lives.
class ClipScope {
public:
    explicit ClipScope(const ERECT& rect);
    ~ClipScope() { context_.RestoreClip(); }
    ClipScope(const ClipScope&) = delete;
    ClipScope& operator=(const ClipScope&) = delete;

private:
    EGraphicsContext& context_;
};

// Lines with soft edges, or without, while it lives. Only the screen knows the difference.
class AntialiasScope {
public:
    explicit AntialiasScope(bool smooth);
    ~AntialiasScope();
    AntialiasScope(const AntialiasScope&) = delete;
    AntialiasScope& operator=(const AntialiasScope&) = delete;

private:
    bool before_;
};

// What people choose for barlines and staff lines; off at first.
bool GetAntiAliasBarlines();
void SetAntiAliasBarlines(bool on);
bool GetAntiAliasStafflines();
void SetAntiAliasStafflines(bool on);
