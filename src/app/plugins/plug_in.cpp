#include "app/plugins/plug_in.h"

#include <algorithm>

#include "app/documents/commands.h"
#include "app/editing/current_region.h"
#include "app/plugins/call_context.h"
#include "app/plugins/dialogs/open_dialogs.h"
#include "app/plugins/host_table.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/plugin_asks.h"
#include "app/tools/regions/full_measures.h"
#include "engine/playback/notices.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/store/notices.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/message_box.h"
#include "engine/utility/scoped_value.h"
#include "engine/utility/texts/texts.h"
#include "platform/files/shared_library.h"
#include "texts/10236-plug-in-commands.h"

namespace {

EMUSICPOINT public_point(const TMXMUSICPOINT& point) {
    return {point.list, point.slot, point.measure, point.odu.value};
}
EREGION public_region(const TMXREGION& region) {
    return {public_point(region.start), public_point(region.end)};
}

}  // namespace

RegionsForPlugIn PXMI_GetRegions() {
    if (!CurrOrvenaDocClass::CurrentOrvenaDocument) return {};
    TMXREGION selection = PXMI_GetLeftTamsorTool() ? SelectionOfPlugIn() : GetCurrentRegion(false);
    TMXREGION score;
    RemoveStudioOnlyStavesFromRegion(selection, true);
    const bool in_studio = GetTmxView() == kStudioView;
    SetRegionToEntireDocument(score, in_studio ? uint16_t(kScoreStaves) : GetViewStaffList(), false);
    return {public_region(selection), public_region(score)};
}

std::optional<TMXREGION> RegionOfPlugIn(const EREGION* given) {
    if (!given) return {};
    const auto point = [](const EMUSICPOINT& from) {
        return TMXMUSICPOINT{from.list, from.slot, from.measure, ODU(std::max<int>(+from.position, 0))};
    };
    TMXREGION region{point(given->start), point(given->end)};
    region.end.list = region.start.list;
    NormalizeMusicRegion(region);
    const auto slots = int16_t(IULIST(region.start.list).count());
    if (region.end.slot > slots) region.end.slot = slots;
    if (region.end.measure > CountMeasures())
        region.end.measure = CountMeasures(), region.end.odu = kMeasureEnd;
    const bool is_there = region.start.slot >= 1 && region.start.slot <= region.end.slot &&
                          region.start.measure >= 1 && region.start.measure <= region.end.measure;
    return is_there ? std::optional(region) : std::nullopt;
}

void ShowWhatPlugInsChanged() {
    FreeBeatChartArray();
    notices::times_settled(false);
    UpdateDocumentViews(CurrOrvenaDocClass::CurrentOrvenaDocument);
    notices::play_setting_changed({});
}

TmxPlugIn::TmxPlugIn(platform::FilePath bundle) : bundle_(std::move(bundle)) {}
TmxPlugIn::~TmxPlugIn() { Terminate(); }

const TmxPlugInMenuItem* TmxPlugIn::GetMenuItem(int16_t number) const {
    const auto found = std::ranges::find(items, number, &TmxPlugInMenuItem::number);
    return found == items.end() ? nullptr : &*found;
}

// Loading runs code, so all that can be known before is looked at first.
bool TmxPlugIn::Load() {
    const platform::FilePath code = bundle_ / "plugin.so", block = bundle_ / "resources.block";
    for (const platform::FilePath& path : {bundle_, code, block})
        if (!platform::only_owner_can_change(path)) return false;
    std::string bytes;
    if (platform::read_file(block, bytes)) return false;
    resources_ = bytes;
    if (!resources_.find("carb/0").data()) return false;

    auto library = std::make_unique<platform::SharedLibrary>(code);
    PXMainCall* start = nullptr;
    functions_.size = sizeof functions_;
    if (!library->bind(start, "main") || !start(&HostTable(), &functions_)) return false;
    if (!library->bind(functions_.getversion, "Ext_getversion") ||
        !library->bind(functions_.init, "Ext_init") ||
        !library->bind(functions_.enumerate, "Ext_enumerate") ||
        !library->bind(functions_.invoke, "Ext_invoke") ||
        !library->bind(functions_.terminate, "Ext_terminate") ||
        !library->bind(functions_.getmenustatus, "Ext_getmenustatus"))
        return false;
    library_ = std::move(library);
    return true;
}

bool TmxPlugIn::InitPlugin() {
    if (!library_ && !Load()) return false;
    const StPlugInCall call(*this, 0);
    functions_.version = functions_.getversion(PX_VERSION);
    return functions_.version >= PX_OLDEST_VERSION && functions_.version <= PX_VERSION &&
           functions_.init(nullptr, &data_);
}

void TmxPlugIn::Terminate() {
    EndDialogsOf(this);
    if (!library_) return;
    const StPlugInCall call(*this, 0);
    functions_.terminate(nullptr);
}

int16_t TmxPlugIn::Run(int16_t command) {
    const RegionsForPlugIn regions = PXMI_GetRegions();
    const StPlugInCall call(*this, command);
    const EREGION* selection = regions.is_any_selected() ? &regions.selection : nullptr;
    const int16_t answer = functions_.invoke(nullptr, command, selection, &regions.score);
    if (answer < 0) call.take_back();
    return answer;
}

bool TmxPlugIn::Invoke(int16_t command) {
    const TmxPlugInMenuItem* item = GetMenuItem(command);
    if (item) {
        const bool has_document = CurrOrvenaDocClass::CurrentOrvenaDocument;
        if (!has_document && !item->runs_without_document) return false;
        if (has_document && item->needs_selection && IsCurrentRegionEmpty()) {
            TmxMessageBox(nullptr, kExclamationSign, kNothingSelectedForPlugIn);
            return true;
        }
        if (!library_ && !InitPlugin()) return false;
    }
    if (!library_) return false;
    const bool works_on_parts_of_measures = item && item->title == "Mid Measure Repeats";
    const StValue warning(ShowFullMeasureMessage, ShowFullMeasureMessage && !works_on_parts_of_measures);
    const int16_t answer = Run(command);
    if (answer > 0) ShowWhatPlugInsChanged();
    return answer >= 0;
}

bool TmxPlugIn::Import(const ORVENAFILE& file) {
    ImportXmlCall* import = nullptr;
    Document* document = library_ && library_->bind(import, "ImportXml") ? DoNew(true) : nullptr;
    const auto is_read = [&] {
        const StPlugInCall call(*this, 0);
        return import(0, file.GetFullPath().c_str(), 1);
    };
    if (document && is_read()) {
        ShowWhatPlugInsChanged();
        return true;
    }
    HardError(kFileNotRead, &file);
    if (document) document->Close();
    return false;
}
