#include "engine/score/marks/lyrics.h"

#include <algorithm>
#include <optional>

#include "engine/engraving/items/drawn_item.h"
#include "engine/engraving/items/syllable_places.h"
#include "engine/engraving/part_listener.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawing_state.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/find_cells.h"
#include "engine/score/marks/baselines.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/lyric_assignments.h"
#include "engine/text/syllables.h"

// The syllables under an entry. Hyphens and extension lines are smart shapes, unless the document has them
// drawn with the text.

namespace {

std::optional<TEXTRACK> text_of(const LYRICS& lyric) {
    return LockSyllable(lyric_text_kind(lyric.tag), uint16_t(lyric.data.lyric_number()), lyric.data.syllable);
}

// The block of syllables under an entry that stands at x.
struct Block {
    Block(int32_t entry, OVPU x, bool at_system_start)
        : left(float(x)),
          right(left + GetGraphicsContext().GetStroke()),
          syllables(GetMaxSyllableWidth(entry)),
          alignment(GetResolvedLyricAlignJustify(entry, syllables, at_system_start)) {}

    float start_of(float width) const {
        return CalcLyricStartPos(left, right, syllables.width, width, alignment);
    }
    float start_of(const LYRICS& lyric, TEXTRACK text) const {
        const SAVEFONT font;
        return start_of(PrintSyllable(text.syllable, 0, 0, text.style, false, true)) + lyric.data.horzOffset;
    }

    float left, right;  // of the notehead
    SyllableBlock syllables;
    LyricAlignment alignment;
};

// ---- where hyphens end

// Where the entry's syllable of the same line begins. Syllables on the other side of the line don't count.
std::optional<float> start_on_same_line(const TENTRY& entry, OVPU x, const LYRICS& before) {
    LYRICS lyric;
    for (int16_t i = 0;
         (entry.flags & kHasLyrics) && lyric.GetLyricAssignment(entry.entnum, i, 0, before.tag); ++i) {
        if (lyric.data.lyric_number() != before.data.lyric_number()) continue;
        if (lyric.data.vertOffset * before.data.vertOffset < 0) continue;
        if (const auto text = text_of(lyric)) return Block(entry.entnum, x, false).start_of(lyric, *text);
    }
    return std::nullopt;
}

// From the scale of the system to that of the staff.
OVPU on_staff(OVPU x, const IMTRACKER& cell) { return scaled(x, cell.systemScale, cell.staffScale); }

// The start of the next syllable in this system.
std::optional<float> FindSylPos(const LTGRAF& frame, int16_t index, const ORVENASTATE& state,
                                const LYRICS& lyric) {
    for (int16_t i = int16_t(index + 1); i < frame.CountEntries(); ++i) {
        const TENTRY& entry = *frame.entry(i);
        if (entry.visibility & kLeavesNoReport) continue;
        if (const auto x = start_on_same_line(entry, entry.hpos + GState::CurGState.music_left, lyric))
            return x;
    }
    IMTRACKER cell;
    for (int16_t measure = int16_t(state.measure + 1); measure < state.endMeasure; ++measure) {
        TGRAF later;
        if (FindSysIMT(state.system, state.staff, measure, &cell) < 0) continue;
        if (!later.fetch_GHFRAME(state.staff, measure, state.layer, true, nullptr, true)) continue;
        for (int16_t i = 0; i < later.CountEntries() && later.entry(i)->elldur <= cell.IMTEndODU(); ++i) {
            const TENTRY& entry = *later.entry(i);
            const OVPU place =
                on_staff(cell.x + cell.IMTOduToOvpu(entry.elldur, false), cell) + entry.posOffset;
            if (const auto x = start_on_same_line(entry, place, lyric)) return x;
        }
    }
    return std::nullopt;
}

float end_of_system(const ORVENASTATE& state) {
    SSYSTRACKER system;
    IMTRACKER cell;
    if (!find_systrk(state.system, system) || FindSysIMT(state.system, state.staff, state.measure, &cell) < 0)
        return 0;
    return float(on_staff(system.right(), cell));
}

// ---- drawing

// Answers its right end.
float draw_extension(float x, float y, int16_t length) {
    if (UseSmartWordExtensions || !length) return x;
    const float end = x + length * GState::CurGState.horizontal_stretch / 100;
    const SuspendObjects unmeasured;
    const SAVEPEN pen;
    GetGraphicsContext().CreateOrvenaPen(kPenWithDocument, DefWordExtLineWidth);
    GetGraphicsContext().EGC_Line(x, y, end, y);
    return end;
}

class LyricsOfEntry {
public:
    LyricsOfEntry(const LTGRAF& frame, int16_t index, const EntryPass& pass)
        : frame_(frame),
          index_(index),
          entry_(*frame.entry(index)),
          pass_(pass),
          block_(entry_.entnum, entry_.hpos + GState::CurGState.music_left,
                 IsEntrySystemStart(frame, pass.state, index)) {}

    void draw(DrawnItems items) {
        const SAVECOLOR color;
        LYRICS lyric;
        int16_t count = 0;
        for (; (entry_.flags & kHasLyrics) && lyric.GetLyricAssignment(entry_.entnum, count); ++count)
            if (const auto text = text_of(lyric)) draw_syllable(lyric, count, *text, items);
        if (!gPartListener) return;
        const float left = block_.start_of(block_.syllables.width);
        gPartListener->syllable(told(kLyricEntryTag, count, left, left + block_.syllables.width, highest_));
    }

private:
    void draw_syllable(const LYRICS& lyric, int16_t number, TEXTRACK text, DrawnItems items) {
        const ORVENASTATE& state = pass_.state;
        const OVPU y =
            GetLyricBaseline(entry_.stemReversalLine, lyric.tag, int16_t(lyric.data.lyric_number()),
                             state.system, state.staff, OVPU(lyric.data.vertOffset));
        highest_ = std::max(highest_, y);
        const float x = block_.start_of(lyric, text);
        SetItemColor(ECI_LYRICS, false,
                     [&] { return LYRDATA::GetLinkState(lyric.tag, entry_.entnum, lyric.inci); });

        Lyric_Object report;
        report.item = number, report.lyric = int16_t(lyric.data.lyric_number()), report.tag = lyric.tag;
        float end = x;
        DrawItem(DLOBJ_LYRIC, kObjectLyric, report, items,
                 [&] { end = PrintSyllable(text.syllable, x, float(y), text.style, false); });

        const EPOINT from{OVPU(end) + WordExtHorzOffset, y + WordExtVertOffset};
        const float to = draw_extension(float(from.x), float(from.y), lyric.data.wordExt);
        if (gPartListener) {
            DrawnSyllable drawn = told(lyric.tag, number, x, end, y);
            drawn.lyric = &lyric.data, drawn.inci = lyric.inci;
            drawn.hasExtension = lyric.data.wordExt != 0;
            drawn.extensionStart = from, drawn.extensionEnd = {OVPU(to), from.y};
            gPartListener->syllable(drawn);
        }
        draw_behind(lyric, text, end, float(y));
    }

    // Hyphens; an entry that is measured alone gets the room for one, or for a blank.
    void draw_behind(const LYRICS& lyric, TEXTRACK rest, float x, float y) const {
        const bool hyphen = is_hyphen(rest.style, rest.syllable);
        const SAVEFONT font;
        if (pass_.flags & kPassAlone) {
            setfont(rest.style.font);
            GetGraphicsContext().EGC_Char(hyphen ? '-' : ' ', x, y);
        } else if (hyphen && !UseSmartHyphens) {
            const std::optional<float> next = FindSylPos(frame_, index_, pass_.state, lyric);
            DrawHyphenDashes(x, next ? *next : end_of_system(pass_.state), y, rest.style, !next);
        }
    }

    DrawnSyllable told(int16_t tag, int16_t number, float left, float right, OVPU y) const {
        return {.entry = entry_.entnum,
                .tag = tag,
                .index = number,
                .align = block_.alignment.align,
                .justify = block_.alignment.justify,
                .alignOfDocument = block_.alignment.alignOfDocument,
                .justifyOfDocument = block_.alignment.justifyOfDocument,
                .left = OVPU(left),
                .right = OVPU(right),
                .baseline = y,
                .noteCentre = OVPU((block_.left + block_.right) / 2),
                .staff = pass_.state.staff,
                .measure = pass_.state.measure};
    }

    const LTGRAF& frame_;
    int16_t index_;
    const TENTRY& entry_;
    const EntryPass& pass_;
    Block block_;
    OVPU highest_ = OVPU::min();
};

}  // namespace

void DrawLyrics(const LTGRAF& frame, int16_t entry, const EntryPass& pass, DrawnItems items) {
    if ((frame.entry(entry)->flags & kHasLyrics) || gPartListener)
        LyricsOfEntry(frame, entry, pass).draw(items);
}
