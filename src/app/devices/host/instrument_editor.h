#pragma once

#include <memory>
#include <string>

#include "platform/instruments/instrument.h"
#include "platform/windows/windows.h"

// The window in which a person sets an instrument: with the editor that the instrument brings along, else
// with a form of its controls. It goes before the instrument.
class InstrumentEditor {
public:
    enum Kind : bool { kOwn, kControls };
    InstrumentEditor(platform::Instrument& instrument, const std::string& title, Kind kind = kOwn);
    ~InstrumentEditor();

    platform::Window& window() const { return *window_; }
    // The instrument was set by somebody else.
    void ShowValues();

private:
    class Controls;
    std::unique_ptr<Controls> controls_;
    std::unique_ptr<platform::Window> window_;
};
