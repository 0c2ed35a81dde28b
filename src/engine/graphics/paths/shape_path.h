#pragma once

#include <array>
#include <initializer_list>
#include <span>

#include "engine/containers/list.h"
#include "engine/graphics/paths/path_instructions.h"
#include "engine/records/fonts.h"
#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "engine/utility/rotation.h"

struct SHAPEDEF;

// The whole size of an object or group, in its start.
inline constexpr int32_t kPathFullScale = 1000;

// A drawn shape: instructions, and the values that belong to them.
//
//     EGraphicsPath path;
//     path.SetPathFloat(true);
//     path.Append_st_startobject(0, 0);
//     path.Append_st_linewidth(OFIX(224));
//     path.Append_st_rlineto(OVPU(100), OVPU(50));
//     path.Append_st_stroke();
//     path.Append_End();
//     path.ProcessPath(x, y, true);
//
// Indexes are those of instructions; queries that find none answer -1.
class EGraphicsPath {
public:
    EGraphicsPath() = default;
    explicit EGraphicsPath(int16_t shape) { LoadShape(shape); }
    bool operator==(const EGraphicsPath&) const = default;

    int32_t shape_type = 0;

    // ---- of the last ProcessPath

    FPOINT origin;
    EBOUNDRECT bounds;                                 // around all, at the scaling that was in force
    int32_t horizontal_scale = 0, vertical_scale = 0;  // that scaling, in hundredths of a percent

    OVPU GetPathWidth() const;

    // ---- stored shapes

    // False, and the path is empty, when there is none or when it isn't sound.
    bool LoadShape(int16_t shape);
    bool LoadShape(const SHAPEDEF& definition);
    // As a new shape if it is 0. Answers its number; 0, and nothing is stored, when none is free.
    int16_t SaveShape(int16_t shape) const;

    // ---- drawing

    // Draws, or only measures, with the origin at this place. The measured path covers what the drawn one
    // covers. Arrowheads don't count.
    void ProcessPath(EFLOAT x, EFLOAT y, bool draw);

    // ---- hits, where the path was last drawn

    // The last instruction whose lines or characters lie within `tolerance` of the point, or the start of
    // the object whose filled figure holds it.
    int32_t HitTestPath(EPOINT point, OVPU tolerance) const;
    bool HitTestPath(const ERECT& rect) const;  // whether anything touches it
    // Where the level line at y crosses the path, from left to right.
    int32_t CollectPathLineIntersections(TMXLIST<OVPU>& crossings, OVPU y) const;
    // The height of the path at x: 0 left of it; false, and y is left alone, right of it.
    bool GetPlayPathIntersection(OVPU x, OVPU& y) const;
    // Appends the parts of the level line at y that lie inside, each shorter by the margin at both ends.
    struct TEXTISECT {
        OVPU left, right;
        bool operator==(const TEXTISECT&) const = default;
    };
    int32_t PackTextLineIntersections(OVPU y, OFIX margin, TMXLIST<TEXTISECT>& spans) const;

    // ---- building: each answers the new instruction's index, or -1 when the path is full

    int32_t Append_st_startobject(EFLOAT x, EFLOAT y, const EROTATION& rotation = {},
                                  int32_t x_scale = kPathFullScale, int32_t y_scale = kPathFullScale);
    int32_t Append_st_startgroup(EFLOAT x, EFLOAT y, const EROTATION& rotation = {},
                                 int32_t x_scale = kPathFullScale, int32_t y_scale = kPathFullScale);
    int32_t Append_st_endgroup();
    int32_t Append_st_stroke();
    int32_t Append_st_fill();
    int32_t Append_st_fillsolid();

    int32_t Append_st_rmoveto(EFLOAT dx, EFLOAT dy);
    int32_t Append_st_rlineto(EFLOAT dx, EFLOAT dy);
    int32_t Append_st_curve(EFLOAT dx1, EFLOAT dy1, EFLOAT dx2, EFLOAT dy2, EFLOAT dx3, EFLOAT dy3);
    int32_t Append_st_slur(EFLOAT dx1, EFLOAT dy1, EFLOAT dx2, EFLOAT dy2, EFLOAT dx3, EFLOAT dy3);
    int32_t Append_st_tie(EFLOAT dx1, EFLOAT dy1, EFLOAT dx2, EFLOAT dy2, EFLOAT dx3, EFLOAT dy3,
                          EFLOAT start_thickness, EFLOAT end_thickness);
    int32_t Append_st_closepath();
    int32_t Append_st_rectangle(EFLOAT width, EFLOAT height);
    int32_t Append_st_ellipse(EFLOAT width, EFLOAT height);

    int32_t Append_st_drawchar(uint8_t character);
    // Repeats a character as far as the end of the step.
    int32_t Append_st_clonechar(EFLOAT dx, EFLOAT dy, float carried, int32_t baseline_shift,
                                uint8_t character);
    int32_t Append_st_textblock(int32_t block, int32_t kind, int32_t horizontal, int32_t vertical,
                                int32_t justify);

    int32_t Append_st_linewidth(OFIX width);
    int32_t Append_st_setdash(float dash, float gap);
    int32_t Append_st_setarrowhead(const LINECAP& caps);
    int32_t Append_st_setfont(const ORVENAFONT& font);
    int32_t Append_st_setgray(float percent);  // of white

    int32_t Append_End();

    // One of the preset arrowheads, 1 to 4: a group with its tip at (x, y), that points to the right before
    // it is turned. False for other numbers.
    bool BuildPresetArrowPath(int32_t arrowhead, EFLOAT x, EFLOAT y, const EROTATION& rotation);

    // ---- editing

    void Reset() { *this = EGraphicsPath(); }
    // Before the first instruction that ends the path.
    int32_t CountShapeInstructions() const;
    int32_t CountShapeData(int32_t last = -1) const;  // values up to and with this instruction; -1: all

    PATHINST* GetPathInst(int32_t index) { return instructions.GetItemPtr(index); }
    const PATHINST* GetPathInst(int32_t index) const { return instructions.GetItemPtr(index); }
    // The first of its values; null when it has none.
    PATHDATA* GetPathData(int32_t index);
    const PATHDATA* GetPathData(int32_t index) const;
    PATHDATA* GetPathDataBase() { return values.storage(); }
    const PATHDATA* GetPathDataBaseConst() const { return values.storage(); }

    // With as many zeros as values as the instruction counts.
    int32_t InsertPathInst(int32_t index, const PATHINST& instruction);
    int32_t AppendPathInst(const PATHINST& instruction) {
        return InsertPathInst(instructions.count(), instruction);
    }
    void DeletePathInst(int32_t index);
    // All of the other path but its end, before the end of this one.
    bool AppendPath(const EGraphicsPath& other);
    // In front of all. False, and nothing happens, when they don't fit together.
    bool InsertInstructionList(const PATHINST* new_instructions, int32_t n, const PATHDATA* new_values,
                               int32_t m);

    // Whether distances are kept with their fractions.
    bool IsFloat() const { return is_float_; }
    void SetPathFloat(bool on);

    // Moves a point of an instruction. The points after it stay where they are.
    void SetShapePoint(int32_t index, int32_t point, EFLOAT x, EFLOAT y);

    EBOUNDRECT Get_st_startGroupOrObject(int32_t start) const;  // as last drawn
    void Set_st_startGroupOrObject(int32_t start, const EBOUNDRECT& bounds);

    // The outermost object or group around an instruction, and its end.
    int32_t GetGroupOrObject(int32_t index) const;
    int32_t GetEndGroupOrObject(int32_t start) const;
    // Makes one group of all.
    void GroupPath();

    // A path of an older document becomes one of today.
    void ConvertPath();

    TMXLIST<PATHINST> instructions;
    TMXLIST<PATHDATA> values;  // in the order of the instructions, without gaps

private:
    using StartValues = std::array<PATHDATA, kPathStartValues>;
    StartValues start_values(float x, float y, const EROTATION& rotation, int32_t x_scale,
                             int32_t y_scale) const;
    int32_t append(PathCode code, std::span<const PATHDATA> data);
    int32_t append(PathCode code, std::initializer_list<PATHDATA> data) {
        return append(code, std::span(data.begin(), data.size()));
    }
    PATHDATA distance(float v) const { return is_float_ ? PATHDATA(v) : PATHDATA(int32_t(v)); }

    // Gives each instruction its place among the values. Answers how many values there are, or -1 when an
    // instruction is unknown or has the wrong number of values, or when there are too many values or groups.
    int32_t renumber();
    // `counts`: for the drawn object around it.
    void process(float x, float y, bool draw, bool counts);

    bool is_float_ = false;
};
