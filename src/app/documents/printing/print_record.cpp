#include "app/documents/printing/print_record.h"

#include <algorithm>
#include <cstring>

#include "app/documents/printing/print_manager.h"
#include "app/documents/printing/print_settings.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/life/preferences.h"
#include "engine/containers/list.h"
#include "engine/layout/pages/print_state.h"
#include "engine/layout/pages/printed_pages.h"
#include "engine/records/tags.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"

namespace {

// The records begin with the number of bytes that follow, its low word first.
constexpr size_t kFormatCountBytes = 4;

bool show_paper_size_warning = true;
const Preferences kPaperPreferences{Preference(892, show_paper_size_warning)};

}  // namespace

bool GetShowPaperSizeWarning() { return show_paper_size_warning; }
void SetShowPaperSizeWarning(bool show) { show_paper_size_warning = show; }

void KCPrintPageFormat::Validate(const KCPrintSettings& settings) {
    paper = platform::paper_for(settings, paper);
}

bool KCPrintPageFormat::ReadFromOrvenaDatabase() {
    TMXLIST<OTHERBLOCK> records;
    LoadAllOthers(kPageSetupTag, 0, records);
    if (!records.count()) return false;
    const auto bytes =
        std::as_bytes(std::span(&records[0], size_t(records.count()))).subspan(kFormatCountBytes);
    const size_t count = records[0].words[0] | size_t{records[0].words[1]} << 16;
    const auto stored = platform::restore_paper(bytes.first(std::min(count, bytes.size())));
    if (stored) paper = *stored;
    return stored.has_value();
}

void KCPrintPageFormat::WriteToOrvenaDatabase() const {
    const std::vector<std::byte> bytes = platform::save_paper(paper);
    std::vector<OTHERBLOCK> records((kFormatCountBytes + bytes.size() + kOtherSize - 1) / kOtherSize);
    records[0].words[0] = uint16_t(bytes.size());
    std::memcpy(reinterpret_cast<std::byte*>(records.data()) + kFormatCountBytes, bytes.data(), bytes.size());
    const StUndoOff unrecorded;
    SaveAllOthers(kPageSetupTag, 0, records.data(), int(records.size()));
}

int16_t SetMaxResolution(KCPrintPageFormat& format, bool use_device_cap) {
    constexpr int16_t kScreenResolution = 72;
    const int16_t cap = use_device_cap ? MaxDeviceDPI : kScreenResolution;
    return format.resolution =
               cap > 0 ? std::clamp(cap, kScreenResolution, kPrintResolution) : kPrintResolution;
}

KCPrintPageFormat GetPrintPageFormat(Document& document) {
    const StWindowFocus focus(document.front_window());
    double width, height;
    GetPageSizeInPoints(1, width, height);
    KCPrintPageFormat format{{width, height}};
    format.ReadFromOrvenaDatabase();
    SetMaxResolution(format, true);
    return format;
}

void SetPrintPageFormat(Document& document, const KCPrintPageFormat& format) {
    const StWindowFocus focus(document.front_window());
    format.WriteToOrvenaDatabase();
    document.SetModified(true);
    document.show_modified();
}

int16_t PrepPrintRecord(Document& document, uint16_t flags) {
    if (flags & kNeverShowPageSetup || !(flags & kAlwaysShowPageSetup)) return 0;
    KCPrintPageFormat format = GetPrintPageFormat(document);
    if (!platform::ask_paper(format.paper)) return kPrintCancelled;
    SetPrintPageFormat(document, format);
    return 0;
}
