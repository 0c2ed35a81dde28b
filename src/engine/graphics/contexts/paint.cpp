#include "engine/graphics/contexts/paint.h"

#include <cmath>
#include <utility>

#include "engine/graphics/contexts/gstate.h"

static bool smooth_barlines = false, smooth_stafflines = false;

bool GetAntiAliasBarlines() { return smooth_barlines; }
void SetAntiAliasBarlines(bool on) { smooth_barlines = on; }
bool GetAntiAliasStafflines() { return smooth_stafflines; }
void SetAntiAliasStafflines(bool on) { smooth_stafflines = on; }

PaintScope::PaintScope(platform::Canvas& canvas, float percent)
    : saved_(std::exchange(HardContext().target_, {})) {
    EGraphicsContextHard::Target& target = HardContext().target_;
    target.canvas = &canvas;
    target.soft = canvas.smooth();
    const platform::Transform t = canvas.transform();
    const double scale = std::sqrt(std::abs(t.xx * t.yy - t.xy * t.yx));
    if (scale > 0) target.dot = 1 / scale;
    if (percent != 0) GState::CurGState.ResetGState(percent);
}

PaintScope::~PaintScope() {
    HardContext().target_.clips.clear();  // they belong to this canvas
    HardContext().target_ = std::move(saved_);
}

ClipScope::ClipScope(const ERECT& rect) : context_(GetGraphicsContext()) { context_.Clip(rect); }

AntialiasScope::AntialiasScope(bool smooth) : before_(HardContext().GetShouldAntialias()) {
    if (GState::CurGState.IsScreen()) HardContext().SetShouldAntialias(smooth);
}
AntialiasScope::~AntialiasScope() { HardContext().SetShouldAntialias(before_); }
