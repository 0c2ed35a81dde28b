#pragma once

// For PostScript that other programs open to edit it (kOutputPostScript).
struct ILLUSTRATOR_OPTS {
    bool areaText = false;  // a text is one object, with its frame, and not a drawing of its lines
};
inline ILLUSTRATOR_OPTS gIllustratorOpts;
