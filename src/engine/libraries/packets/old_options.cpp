#include <algorithm>

#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/options/curve_steps.h"
#include "engine/files/conversion/playback/chord_steps.h"
#include "engine/files/conversion/playback/playback_steps.h"
#include "engine/files/conversion/steps.h"
#include "engine/files/conversion/texts/text_steps.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/libraries/packets/old_packets.h"
#include "engine/store/current_document.h"
#include "engine/store/document_store.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"

namespace {

// A document for a moment, beside the one that is open. It begins with the options of a new one.
class StDocumentOfOptions {
public:
    StDocumentOfOptions() { DeleteAllDocumentRecords(), ResetGlobals(); }
    ~StDocumentOfOptions() { DeleteAllDocumentRecords(); }
    StDocumentOfOptions(const StDocumentOfOptions&) = delete;
    StDocumentOfOptions& operator=(const StDocumentOfOptions&) = delete;

private:
    static constexpr int16_t kNumber = INT16_MAX;  // which no open document reaches
    const StUndoOff no_undo_{UndoSettings::kSuspended};
    const StCurrentDocument current_{kNumber};
    const StCurrentPart score_{0};
};

// Options that began as a part of others.
constexpr struct {
    int16_t tag;
    int16_t before;
    uint32_t last_version;
} kMovedOptions[] = {
    {38, 16, 0x02FFFFFF},  {38, 40, 0x02FFFFFF},                         // fonts
    {64, 73, 0x07000102},                                                // the thickness of slurs
    {98, 65, 0x03800205},  {99, 65, 0x03800205}, {100, 65, 0x03800205},  // ties
    {109, 42, 0x06000009},                                               // clefs
};

}  // namespace

OptionRecords ConvertOldLibraryOptions(const LIBFILE& file, const OptionRecords& old) {
    OptionRecords converted;
    const StDocumentOfOptions document;
    for (const auto& [tag, records] : old) conversion::save_records(tag, kOptionsCmper, records);

    ORVENAFILE none;
    Conversion conversion{.file = none, .platform = file.platform};
    conversion.versions.file = file.version;
    conversion.versions.compatibility = file.headerVersion;
    conversion.versions.program = file.programVersion;
    // The names of fonts and the letters of texts aren't there. Single packets of later files came up to date
    // when they were read, but for these.
    constexpr ConversionAct kNotForOptions[] = {ConvertChords_TmxR6, ConvertMacCharSet_TmxR7b16};
    constexpr ConversionAct kLaterActs[] = {ConvertInsertInfo_TmxR6, ConvertSlurThickness_TmxR7a3};
    const auto is_needed = [&](ConversionAct act) {
        return file.version <= kLastVersionOfFixedBodies ? !std::ranges::count(kNotForOptions, act)
                                                         : std::ranges::count(kLaterActs, act) > 0;
    };
    for (const ConversionStep& step : conversion_steps())
        if (step.gate.holds(conversion.versions) && is_needed(step.act)) step.act(conversion);

    const auto take = [&converted](int16_t tag) {
        if (ExistOther(tag, kOptionsCmper)) converted[tag] = conversion::records_of(tag, kOptionsCmper);
    };
    for (const auto& [tag, records] : old) take(tag);
    for (const auto& moved : kMovedOptions)
        if (file.version <= moved.last_version && old.contains(moved.before)) take(moved.tag);
    return converted;
}
