#pragma once

#include "app/mixer/transport/field.h"

namespace transport {

// The items of the playback controls that say how the music is played: tempo, velocity, swing and style.
class PerformanceFields {
public:
    explicit PerformanceFields(EDLG dialog);

    Field tempo, velocity, swing;

    void show_document();
    void show_nothing();
    // Enables the style and the swing as the plug-in and the document's style allow.
    void CheckDependencies();

    // What the arrows of the tempo and of the velocity do.
    void step(Field& field, int by);
    void beat_chosen();
    void swing_chosen();
    void style_chosen();

private:
    void SetSwing(int16_t amount);

    const EDLG dialog_;
};

}  // namespace transport
