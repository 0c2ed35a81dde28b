// The glyphs of a TrueType font: quadratic curves, which Type 1 writes as cubic ones, and glyphs made of
// others.
#include "engine/postscript/fonts/table_reader.h"
#include "engine/postscript/fonts/truetype.h"

namespace {

struct ContourPoint {
    double x = 0, y = 0;
    bool on_curve = true;
};

ContourPoint middle(const ContourPoint& a, const ContourPoint& b) {
    return {(a.x + b.x) / 2, (a.y + b.y) / 2};
}

void curve_to(platform::Path& path, const ContourPoint& from, const ContourPoint& control,
              const ContourPoint& to) {
    const auto towards = [&](const ContourPoint& end) {
        return platform::Point{end.x + (control.x - end.x) * 2 / 3, end.y + (control.y - end.y) * 2 / 3};
    };
    const platform::Point first = towards(from), second = towards(to);
    path.cubic_to(first.x, first.y, second.x, second.y, to.x, to.y);
}

// Between two points off the curve lies one on it that isn't written.
void add_contour(platform::Path& path, std::span<const ContourPoint> points) {
    if (points.size() < 2) return;
    const ContourPoint &first = points.front(), &last = points.back();
    const ContourPoint start = first.on_curve ? first : last.on_curve ? last : middle(first, last);
    path.move_to(start.x, start.y);
    ContourPoint at = start, control;
    bool bent = false;
    const auto go_to = [&](const ContourPoint& to) {
        if (bent)
            curve_to(path, at, control, to);
        else if (to.x != at.x || to.y != at.y)
            path.line_to(to.x, to.y);
        at = to;
        bent = false;
    };
    for (const ContourPoint& point : points) {
        if (point.on_curve) {
            go_to(point);
            continue;
        }
        if (bent) go_to(middle(control, point));
        control = point;
        bent = true;
    }
    if (bent) go_to(start);
    path.close();
}

}  // namespace

std::span<const std::byte> CTTtoT1::data(uint16_t glyph) const {
    if (glyph >= glyphs_) return {};
    CMemoryStream stream(locations_, size_t(glyph) * (long_offsets_ ? 4 : 2));
    const auto next = [&] {
        return long_offsets_ ? size_t(stream.ReadULong()) : size_t(stream.ReadUShort()) * 2;
    };
    const size_t start = next(), end = next();
    if (stream.ended() || start >= end || end > outlines_.size()) return {};
    return std::span(outlines_).subspan(start, end - start);
}

platform::Path CTTtoT1::outline(uint16_t glyph) const {
    constexpr int kDeepest = 8, kMostComponents = 256;
    platform::Path path;
    Budget budget{kDeepest, kMostComponents};
    add_glyph(path, glyph, budget);
    return path;
}

void CTTtoT1::add_glyph(platform::Path& path, uint16_t glyph, Budget& budget) const {
    constexpr size_t kBox = 8;
    CMemoryStream stream(data(glyph));
    const int contours = stream.ReadShort();
    stream.skip(kBox);
    if (contours >= 0)
        add_simple(path, stream, contours);
    else
        add_composite(path, stream, budget);
}

void CTTtoT1::add_simple(platform::Path& path, CMemoryStream& stream, int contours) const {
    enum Flag { kOnCurve = 1, kShortX = 2, kShortY = 4, kRepeated = 8, kSameX = 16, kSameY = 32 };
    std::vector<size_t> ends(static_cast<size_t>(contours));
    for (size_t& end : ends) end = size_t(stream.ReadUShort()) + 1;
    stream.skip(stream.ReadUShort());  // instructions
    if (ends.empty() || stream.ended()) return;

    std::vector<uint8_t> flags;
    while (flags.size() < ends.back() && !stream.ended()) {
        const uint8_t flag = stream.ReadByte();
        flags.insert(flags.end(), 1 + (flag & kRepeated ? stream.ReadByte() : 0), flag);
    }
    std::vector<ContourPoint> points(ends.back());
    // A short step has its sign in the flag that else says that there is none.
    const auto read = [&](double ContourPoint::*coordinate, int short_step, int same) {
        int value = 0;
        for (size_t i = 0; i < points.size() && !stream.ended(); ++i) {
            if (flags[i] & short_step)
                value += flags[i] & same ? stream.ReadByte() : -stream.ReadByte();
            else if (!(flags[i] & same))
                value += stream.ReadShort();
            points[i].*coordinate = value;
        }
    };
    if (stream.ended()) return;
    read(&ContourPoint::x, kShortX, kSameX);
    read(&ContourPoint::y, kShortY, kSameY);
    if (stream.ended()) return;
    for (size_t i = 0; i < points.size(); ++i) points[i].on_curve = flags[i] & kOnCurve;

    size_t start = 0;
    for (const size_t end : ends) {
        if (end <= start || end > points.size()) return;
        add_contour(path, std::span(points).subspan(start, end - start));
        start = end;
    }
}

void CTTtoT1::add_composite(platform::Path& path, CMemoryStream& stream, Budget& budget) const {
    enum Flag { kWords = 1, kOffsets = 2, kScale = 8, kMore = 32, kTwoScales = 64, kMatrix = 128 };
    if (budget.depth == 0) return;
    --budget.depth;
    platform::Transform placed;
    int flags = kMore;
    while (flags & kMore && budget.components-- > 0) {
        flags = stream.ReadUShort();
        const uint16_t glyph = stream.ReadUShort();
        const auto argument = [&] { return flags & kWords ? stream.ReadShort() : int8_t(stream.ReadByte()); };
        const int x = argument(), y = argument();
        // Else they are points that are to meet, and the component lies where the one before does.
        if (flags & kOffsets) placed.dx = x, placed.dy = y;
        const auto factor = [&] { return stream.ReadShort() / 16384.; };
        placed.xx = placed.yy = 1, placed.xy = placed.yx = 0;
        if (flags & kScale) {
            placed.xx = placed.yy = factor();
        } else if (flags & kTwoScales) {
            placed.xx = factor(), placed.yy = factor();
        } else if (flags & kMatrix) {
            placed.xx = factor(), placed.xy = factor(), placed.yx = factor(), placed.yy = factor();
        }
        if (stream.ended()) break;
        platform::Path component;
        add_glyph(component, glyph, budget);
        path.add(component, placed);
    }
    ++budget.depth;
}
