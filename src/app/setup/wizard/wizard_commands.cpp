#include "app/setup/wizard/wizard_commands.h"

#include "app/documents/commands.h"
#include "app/documents/opening.h"
#include "app/editing/mass_edit.h"
#include "app/editing/measures/signatures.h"
#include "app/mixer/transport/controls.h"
#include "app/settings/config_file.h"
#include "app/setup/score/instrument_staves.h"
#include "app/setup/score/new_score.h"
#include "app/setup/wizard/file_info_page.h"
#include "app/setup/wizard/instruments_page.h"
#include "app/setup/wizard/metre_tiles.h"
#include "app/setup/wizard/score_settings_page.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/auto_backup.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/life/preferences.h"
#include "app/shell/music_view.h"
#include "app/shell/notices.h"
#include "app/tools/staves/handle_commands.h"
#include "engine/layout/update.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/store/passing_document.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/1000-staff-edits.h"
#include "texts/29260-wizard.h"
#include "texts/308-sheets.h"
#include "texts/4600-edits.h"

namespace {

bool CheckDefaultFile() {
    if (ORVENAFILE file; GetDefaultFile(file)) return true;
    TmxMessageBox(nullptr, kNoteSign, kComponentMissing, GetDefaultFileName());
    return false;
}

std::optional<ScorePlan> ask_for_new_score(const InstrumentCatalogue& catalogue,
                                           const Brightplay::INIFile& page_sizes) {
    // The pictures of the pages need a document's fonts and options. Where none is open, one without a
    // window has them.
    std::optional<StPassingDocument> host;
    if (!CurrOrvenaDocClass::CurrentOrvenaDocument) host.emplace([] { return NewTamsorFile(true); });
    SetupWizardFileInfo file_info(page_sizes);
    SetupWizardInstruments instruments(catalogue, 0);
    SetupWizardScoreSettings settings;
    KCWizardSheet wizard(kHeadingOfNewScore);
    wizard.AddPage(&file_info), wizard.AddPage(&instruments), wizard.AddPage(&settings);
    if (!CurrOrvenaDocClass::CurrentOrvenaDocument || !wizard.DoModal()) return {};
    return ScorePlan{file_info.texts(), file_info.score_page(), file_info.parts_page(), instruments.chosen(),
                     settings.settings};
}

bool make_planned_document(const InstrumentCatalogue& catalogue, const ScorePlan& plan) {
    const StPauseAutoBackup paused;
    const StNoWindowSelected building;
    Document* document = DoNew(true);
    if (!document) return false;
    bool built;
    if (const StNoPainting unseen; true) {
        ActivateOrvenaDocument(document->number());
        built = BuildNewScore(catalogue, plan);
    }
    if (!built) return document->Close(), false;
    document->SetModified(false);
    notices::document_opened();
    gPlaySpecHandler.Init();
    const StWindowFocus focus(document->front_window());
    document->front_window().GetMusicView().Reset();
    return true;
}

void show_changed_score(Edit& edit) {
    Force_UpdateLayout(true);
    edit.end();
    gPlaySpecHandler.Init();
    notices::times_settled(false);
    SetTamsorScrollRange();
    PlaybackControls_AdjustContent();
    NewUpdateMusicView(kUpdateSoon);
}

// The page begins with what the template has.
ScoreSettings settings_of_template() {
    ScoreSettings settings;
    settings.metre.type = TileOfMetre(GetShownTimeSig(0, 1));
    settings.key.key = GetKeySig(0, 1);
    settings.measures = CountMeasures();
    return settings;
}

// What nobody has changed stays, also where the template goes on in another key or metre.
ScoreSettings changed_settings(ScoreSettings wanted, const ScoreSettings& before) {
    if (wanted.metre.type == before.metre.type) wanted.metre.type.reset();
    if (wanted.key.key == before.key.key) wanted.key.key.reset();
    return wanted;
}

const Preferences kWizardSettings{Preference(918, UseTemplateSetupWizard)};

const Commands kWizardCommands{
    {.code = command("NewW"), .run = DoSetupWizard},
    {.code = command("NewT"), .run = DoTemplateSetupWizard},
    {.code = command("stNW"),
     .run = [] { DoInstSetupWizard(GetInsertSlot()); },
     .enabled = [] { return !CurrOrvenaDocClass::CurrentOrvenaPart; }},
};

}  // namespace

void OpenPlannedScore(const InstrumentCatalogue& catalogue, const ScorePlan& plan) {
    if (make_planned_document(catalogue, plan)) SetCurrentTool(TTID_SimpleEntry);
}

void DoSetupWizard() {
    const TmxConfigFile instruments(kInstrumentsFileName), page_sizes(kPageSizesFileName);
    if (!CheckDefaultFile() || !instruments.VerifyConfigFile() || !page_sizes.VerifyConfigFile()) return;
    const InstrumentCatalogue catalogue(instruments.file);
    if (const auto plan = ask_for_new_score(catalogue, Brightplay::INIFile(page_sizes.file)))
        OpenPlannedScore(catalogue, *plan);
}

void DoTemplateSetupWizard() {
    if (!DoOpen(true) || !UseTemplateSetupWizard) return;
    SetupWizardScoreSettings page;
    const ScoreSettings before = page.settings = settings_of_template();
    page.most_measures = std::max(page.most_measures, before.measures);  // a long template stays whole
    KCWizardSheet wizard(kHeadingOfNewScore);
    wizard.AddPage(&page);
    if (!wizard.DoModal()) return;
    if (const StSuspendTool suspended; true) {
        CancellableEdit edit(kUndoSetUpScore);
        if (SetupScoreSettings(changed_settings(page.settings, before), false)) show_changed_score(edit);
    }
    SetCurrentTool(TTID_SimpleEntry);
}

void DoInstSetupWizard(int16_t slot) {
    const TmxConfigFile instruments(kInstrumentsFileName);
    if (!instruments.VerifyConfigFile() || !TmxConfigFile(kPageSizesFileName).VerifyConfigFile() ||
        !TmxConfigFile(kEnsemblesFileName).VerifyConfigFile())
        return;
    const InstrumentCatalogue catalogue(instruments.file);
    SetupWizardInstruments page(catalogue, CountInstruments(kScoreStaves));
    KCWizardSheet wizard(kHeadingOfNewStaves);
    wizard.AddPage(&page);
    if (!wizard.DoModal() || page.chosen().empty()) return;
    const StSuspendTool suspended;
    CancellableEdit edit(kUndoAddInstruments);
    if (SetupWizardAddStaves(catalogue, page.chosen(), {.slot = slot, .new_document = false}))
        show_changed_score(edit);
}
