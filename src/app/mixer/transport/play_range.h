#pragma once

#include "app/mixer/transport/field.h"
#include "engine/playback/time/tempo_map.h"

namespace transport {

using Place = MeasPointAndPass;

// How often a point is played. An end on a barline counts as the end of the measure before it.
int16_t PBC_CalcRepeatPassesForMeasPoint(MEASPOINT point, bool is_end);

// Where the controls start, where they are and where they end. Their fields alone hold these; the document
// keeps the start and the end.
class PlayRange {
public:
    explicit PlayRange(EDLG dialog);

    struct Fields {
        Field measure, pass;
        Place place() const { return {measure.GetMeasPoint(), pass.whole()}; }
    };
    Fields start, current, end;
    // Null for any other item. Arrows and popups count with their fields.
    Fields* fields_of(int16_t item);

    Place CalcStartingMeasPoint() const;
    Place CalcEndingMeasPoint() const;  // isn't played any more
    // The same as a run needs it, for which a pass is that of the measure in which it ends.
    Place last_played() const;
    bool starts_in_view() const;
    bool IsEndWithLastMeasure() const;

    void SetCurrentMeasPoint(Place place, bool move_movie = true);
    void choose_start(bool in_view);
    void choose_end(bool with_piece);
    // What the arrows of a measure field do.
    void step(Fields& fields, int measures);
    void offer_passes(Fields& fields);
    // After the fields were changed.
    void store(Fields& fields);

    void show_document();
    // After an edit: the length of a piece that is played to its end, as one is that has lost the end of its
    // range; and the passes that there still are.
    void follow_score();
    void show_nothing();

    // Whether it can be played; if not, the person is told and the field at fault has the keys. Brings the
    // current point into the range.
    bool IsValid();

    std::function<void()> on_new_start;

private:
    bool has_pass(Fields& fields, Place place);
    bool refuse_start(int32_t message);

    const EDLG dialog_;
};

}  // namespace transport
