/* An example of a plug-in. It works on the selected music: one command only counts the notes, the other
   moves each of them up a step and gives it a staccato dot. quillet_plugin.h tells how to build it. */
#include <quillet_plugin.h>

enum { kCountNotes = 1, kRaiseNotes = 2 };

static const TamsorFuncs* program;

/* The articulation that shows the music font's staccato dot; 0 when the document has none. */
static uint16_t find_staccato(void) {
    const uint16_t dot = 111;
    const uint32_t articulations = PX_GROUP('O', 4, 'I', 'X');
    EDataID id = {0};
    PXOther record[4];
    while (program->PX_NextEData(articulations, &id, record, sizeof record, PX_VERSION))
        if ((record[0].words[0] & 0xFF) == dot) return id.other.number;
    return 0;
}

static void add_staccato(int32_t entry, uint16_t staccato) {
    EDataID id = {0};
    const PXArticulation dot = {staccato, 0, 0, 0, 0};
    id.entry.entry = entry;
    id.entry.place = -1;
    program->PX_CreateEData(PX_ARTICULATION, &id, &dot, sizeof dot, PX_VERSION);
}

static int is_within(const EREGION* selection, int16_t measure, int32_t position) {
    return (measure > selection->start.measure || position >= selection->start.position) &&
           (measure < selection->end.measure || position <= selection->end.position);
}

/* Answers how many notes of the frame are selected, and with `raises` changes them. */
static int visit_frame(EXTGFR10a* frame, const EREGION* selection, int raises, uint16_t staccato) {
    int notes = 0;
    for (EXENTRY* entry = frame->entries; entry < frame->entries + frame->count; ++entry) {
        if (!is_within(selection, frame->measure, entry->position)) continue;
        notes += entry->count;
        for (int i = 0; i < entry->count; ++i) entry->notes[i].step += raises;
    }
    if (!raises || !notes || !program->PX_SaveTGF(frame, PX_VERSION)) return notes;
    /* Only now, since saving an entry also saves which kinds of marks it had. */
    for (EXENTRY* entry = frame->entries; staccato && entry < frame->entries + frame->count; ++entry)
        if (entry->count && is_within(selection, frame->measure, entry->position))
            add_staccato(entry->number, staccato);
    return notes;
}

static int visit_selection(const EREGION* selection, int raises) {
    const uint16_t staccato = raises ? find_staccato() : 0;
    int notes = 0;
    for (int16_t slot = selection->start.slot; slot <= selection->end.slot; ++slot)
        for (int16_t measure = selection->start.measure; measure <= selection->end.measure; ++measure)
            for (int16_t layer = 0; layer < 4; ++layer) {
                EXTGFR10a* frame =
                    program->PX_LoadTGF(selection->start.list, slot, measure, layer, 0, PX_VERSION);
                if (!frame) continue;
                notes += visit_frame(frame, selection, raises, staccato);
                program->PX_FreeTGF(frame, PX_VERSION);
            }
    return notes;
}

int32_t plug_in_main(const TamsorFuncs* calls, PXPluginFuncs* plug_in) {
    (void)plug_in;
    program = calls;
    return program->PX_LoadTGF != NULL;
}

uint32_t Ext_getversion(uint32_t program_version) {
    (void)program_version;
    return PX_VERSION;
}

int16_t Ext_init(void* window, int32_t* data) {
    (void)window, (void)data;
    return 1;
}

int16_t Ext_invoke(void* window, int16_t command, const EREGION* selection, const EREGION* score) {
    (void)window, (void)score;
    switch (command) {
        case kCountNotes:
            return selection && visit_selection(selection, 0) ? 0 : -1;
        case kRaiseNotes:
            return selection && visit_selection(selection, 1) ? 1 : -1;
        default:
            return 0;
    }
}

void Ext_terminate(void* window) { (void)window; }
void Ext_enumerate(void) {}
void Ext_getmenustatus(void) {}
