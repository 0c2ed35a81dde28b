#pragma once

#include <string>
#include <string_view>

#include "engine/records/tags.h"
#include "engine/records/units.h"
#include "engine/score/marks/expressions.h"

// What text and shape expressions keep in the same way.

// The tags of the records that stand under an expression's number.
struct ExpressionKind {
    int16_t definition, playback;
    int16_t enclosure = 0;  // 0: they have none

    bool is_shape() const { return definition == kShapeExpressionTag; }

    // These leave texts and shapes alone. Whether there were any records.
    bool delete_records(int16_t number) const;
    bool move_records(int16_t from, int16_t to) const;
    void copy_records(int16_t from, int16_t to) const;
    // The expressions behind a deleted one move down; their assignments follow them.
    void close_gap(int16_t deleted) const;
    // Where an edit measures an expression from somewhere else, what was moved by hand goes back.
    void ClearManualPosIfDifferent(const ExpressionDefinition& before, const ExpressionDefinition& after,
                                   int16_t number) const;
};
inline constexpr ExpressionKind kTextExpressions{kTextExpressionTag, kTextExpressionPlaybackTag,
                                                 kTextExpressionEnclosureTag};
inline constexpr ExpressionKind kShapeExpressions{kShapeExpressionTag, kShapeExpressionPlaybackTag};

// What an expression has beside its definition and its looks.
class ExpressionExtras {
public:
    static constexpr size_t kLongestDescription = 96;

    int16_t number = 0;  // that it was loaded from
    PLAYDUMP playData;

    const std::string& description() const { return description_; }
    void SetDescription(std::string_view text) { description_ = text.substr(0, kLongestDescription); }

protected:
    void load_extras(const ExpressionKind& kind, int16_t from);
    void save_extras(const ExpressionKind& kind, int16_t to) const;  // after the definition
    bool has_extras_of(const ExpressionExtras& other) const;

private:
    std::string description_;
};

// How far left of its point something of this width begins.
constexpr OVPU justified(OVPU width, HORZ_EXPR_ALIGN justify) {
    return justify == kExprCentre ? width / 2 : justify == kExprRight ? width : OVPU();
}
