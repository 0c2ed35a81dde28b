#include <algorithm>

#include "engine/engraving/items/chord_suffixes.h"
#include "engine/engraving/items/drawn_item.h"
#include "engine/engraving/items/fretboards.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/pitch/key.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr OVPU kLeftOfEntry = 12;  // of symbols that aren't centred
constexpr OVPU kAboveLine = 4;     // the line between chord and bass has this much room on both sides

class ChordSymbol {
public:
    ChordSymbol(const ChordAssign& chord, const EKeySig& key) : chord_(chord), key_(key) {
        if ((chord.rootWord & kChordShowsSuffix) && chord.suffix) suffix_ = LoadChordSuffixList(chord.suffix);
        setfont(kFontChords);
        ascent_ = OVPU(GetGraphicsContext().font.metrics().ascent);
    }

    // At its entry and baseline.
    void chorder(OVPU x, OVPU y) const {
        x += OVPU(chord_.chordHorz), y += OVPU(chord_.chordVert);
        const SuffixExtent size = subchord(0, 0, true);
        x -= DefChordAlignment ? size.right / 2 : kLeftOfEntry;
        if (shows_bass(kBassUnderLine) || shows_bass(kBassAfterBar))
            y += kAboveLine - size.lowest + ascent_ / (shows_bass(kBassUnderLine) ? 2 : 4);
        subchord(x, y, false);
    }

private:
    bool shows_bass(uint16_t where) const {
        return (chord_.bassWord & kChordShowsBass) &&
               (chord_.bassWord & (kBassUnderLine | kBassAfterBar)) == where;
    }

    // A bass behind a slash on the baseline doesn't count for the extent.
    SuffixExtent subchord(OVPU x, OVPU y, bool measure) const {
        const ChordPen pen{measure, chord_.UseItalicText()};
        const OVPU behind_root = chord_.rootWord & kChordShowsRoot
                                     ? DrawChordLetter(ChordTone::of(chord_, false, key_), key_, x, y, pen)
                                     : x;
        SuffixExtent extent = DrawChordSuffix(suffix_, behind_root, y, pen);
        if (!(chord_.bassWord & kChordShowsBass)) return extent;

        const ChordTone bass = ChordTone::of(chord_, true, key_);
        if (shows_bass(kBassUnderLine)) {
            extent.right = draw_bass_under_line(bass, x, extent, pen);
        } else if (shows_bass(kBassAfterBar)) {
            const OVPU drop = (ascent_ + 2 * kAboveLine) / 4;
            const OVPU behind_slash = DrawChordText("/", extent.right, extent.lowest - drop, pen);
            extent.right = DrawChordLetter(bass, key_, behind_slash, extent.lowest - 2 * drop, pen);
        } else {
            extent.right = DrawChordText("/", extent.right, y, pen);
            DrawChordLetter(bass, key_, extent.right, y, pen);
        }
        return extent;
    }

    OVPU draw_bass_under_line(ChordTone bass, OVPU left, SuffixExtent above, ChordPen pen) const {
        const OVPU width = DrawChordLetter(bass, key_, 0, 0, {true, pen.italic});
        const OVPU x = above.right == left ? left : (left + above.right - width) / 2;
        const OVPU line = above.lowest - kAboveLine;
        const OVPU right =
            std::max(above.right, DrawChordLetter(bass, key_, x, line - kAboveLine - ascent_, pen));
        if (pen.measure) return right;
        const SAVEPEN saved;
        GetGraphicsContext().CreateOrvenaPen(kPenWithDocument, DefStafflineWidth);
        GetGraphicsContext().EGC_Line(left, line, right, line);
        return right;
    }

    const ChordAssign& chord_;
    const EKeySig& key_;
    std::vector<CHSUFFIX> suffix_;
    OVPU ascent_;
};

void transpose_for_staff(ChordAssign& chord, const ItemAnchor& anchor, const EKeySig& shown) {
    if (anchor.staff == ORVENASTATE::kNoRealStaff) return;
    int16_t interval = 0;
    bool chromatic = false;
    GetKeySig(anchor.staff, anchor.measure, true, &interval, nullptr, nullptr, &chromatic);
    if (chromatic) chord.TransposeForDisplay(interval, true, EKeySig(anchor.staff, anchor.measure), shown);
}

}  // namespace

void DrawChords(const ItemAnchor& anchor, const EKeySig& key, bool symbols, bool fretboards,
                DrawnItems items) {
    const auto baseline = [&](int16_t kind) {
        return anchor.middleLine + FetchBaselineDisp(0, anchor.system, anchor.staff, kind);
    };
    ChordAssign chord;
    for (int16_t i = 0; chord.LoadChordAssign(anchor.entnum, i); ++i) {
        transpose_for_staff(chord, anchor, key);
        const auto colour = [&](bool hidden, bool symbol) {
            SetItemColor(ECI_CHORDS, hidden,
                         [&] { return ChordAssign::GetLinkState(anchor.entnum, i, symbol, !symbol); });
            return !hidden || GState::CurGState.IsScreen();
        };
        if (symbols) {
            Chord_Object report;
            report.item = i;
            DrawItem(DLOBJ_CHORD, kObjectChord, report, items, [&] {
                if (colour(chord.GetHidden(), true))
                    ChordSymbol(chord, key).chorder(anchor.x, baseline(kChordBaselineTag));
            });
        }
        if (fretboards && gFretboardOptions) {
            Fretboard_Object report;
            report.item = i;
            DrawItem(DLOBJ_FRETBOARD, kObjectFretboard, report, items, [&] {
                if (HasFretboard(anchor.entnum, i) && colour(!(chord.rootWord & kChordShowsFretboard), false))
                    fingerboard(chord, key, anchor.x, baseline(kFretboardBaselineTag));
            });
        }
    }
}
