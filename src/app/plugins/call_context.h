#pragma once

#include <cstdint>
#include <exception>
#include <type_traits>

#include "engine/records/region.h"

class TmxPlugIn;

// Calls cross the border between the program and a plug-in in both directions. These scopes see to it that a
// command of a plug-in is one step, that the current tool keeps out of it, and that the program finds all as
// it left it.

// A plug-in's code runs until the end of the scope. These nest: a dialog of a running plug-in calls it again.
// When the outermost one ends, steps that were left open are ended, the tool is back, and the document and
// part are those of before, or of the window that was selected meanwhile.
class StPlugInCall {
public:
    StPlugInCall(TmxPlugIn& plug_in, int16_t command);
    ~StPlugInCall();
    StPlugInCall(const StPlugInCall&) = delete;
    StPlugInCall& operator=(const StPlugInCall&) = delete;

    // The plug-in has failed: what it left in open steps goes. Within another call these are the other one's.
    // An exception does the same.
    void take_back() const;

private:
    const int exceptions_ = std::uncaught_exceptions();
    TmxPlugIn* const caller_;
    const int16_t caller_command_;
};

// Null while none runs.
TmxPlugIn* RunningPlugIn();
// What was selected when the outermost call began: without its tool the program may have forgotten it.
TMXREGION SelectionOfPlugIn();

// What a call of a plug-in to the program needs.
enum class PlugInNeeds : uint8_t {
    kNothing,
    kDocument,  // one that is current
    kChanges,   // of that document: the tool makes way, and all that changes belongs to the plug-in's step
};
namespace plugins {
bool provide(PlugInNeeds needs);
// Of how far its work is, when it has left them open.
void end_reports();
}  // namespace plugins

// Does the work of a call to the program and hands on what it answers; 0 when it throws, when a need isn't
// met, and when no plug-in runs.
template <class Work>
std::invoke_result_t<Work> ServePlugIn(PlugInNeeds needs, Work work) noexcept {
    try {
        if (plugins::provide(needs)) return work();
    } catch (...) {
    }
    return std::invoke_result_t<Work>();
}

// ---- Steps of the running plug-in, which leave those of its caller alone

void StartPlugInStep(int32_t undo_name, const char* name = nullptr);
// Both end the innermost one of the current document, and bring the tool back with the outermost one. Whether
// a step was kept, or there was one to cancel.
bool EndPlugInStep();
bool CancelPlugInStep();
// Until the next change.
void ReopenToolForPlugIn();
// What is saved or closed can't have an open step.
void EndAllPlugInSteps();

// ---- Documents by their numbers

bool IsDocumentOpen(int16_t document);
// Makes a document current, in its front window if it has one.
void WorkOnDocument(int16_t document);
