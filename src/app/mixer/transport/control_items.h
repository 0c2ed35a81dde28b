#pragma once

#include <cstdint>

namespace transport {

// The items of the playback controls. A field's arrows, or its popup of passes, have the number behind it.
enum ControlItem : int16_t {
    kRecordButton = 1,
    kClickButton = 2,
    kPerformanceButton = 4,
    kRewindButton = 5,
    kStepBackButton = 6,
    kStopButton = 7,
    kPlayButton = 8,
    kStepForwardButton = 9,
    kToEndButton = 10,
    kStartInViewRadio = 11,
    kStartAtFieldRadio = 12,
    kStartField = 13,
    kEndWithPieceRadio = 17,
    kEndAtFieldRadio = 18,
    kEndField = 19,
    kCurrentField = 24,
    kBeatPopup = 30,
    kTempoField = 31,
    kVelocityField = 34,
    kSwingLabel = 38,
    kSwingField = 39,
    kSwingPopup = 40,
    kStylePopup = 41,
    kStyleOptionsButton = 48,
    kExportRangeBox = 49,
    kCurrentPassField = 53,
    kStartPassField = 56,
    kEndPassField = 58,
};

}  // namespace transport
