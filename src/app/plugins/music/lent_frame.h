#pragma once

#include <quillet_plugin.h>

#include <span>
#include <vector>

#include "engine/score/frames/frame.h"

// A frame in the hands of a plug-in: the record that it sees, and the arrays behind it. Their lengths are
// ours.
class LentFrame {
public:
    EXTGFR10a record = {};

    // Null for whatever wasn't lent, or was given back.
    static LentFrame* find(const EXTGFR10a* record);
    static LentFrame& lend();
    void give_back();

    // The clefs must be known.
    void show(const TGRAF& music);
    // As the plug-in has left it. Notes that are shown respelled stay so if they have kept their pitch.
    TGRAF music() const;
    bool insert(int index, int count);
    bool remove(int index, int count);
    std::span<const EXENTRY> entries() const { return {entries_.data(), size_t(count())}; }

private:
    int16_t count() const;
    void point_to_arrays();

    std::vector<EXENTRY> entries_;
    std::vector<EXTUPLET> tuplets_;
};
