/* An example of a plug-in. It works on the selected measures: one command only counts their notes, the other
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

static void raise_entry(PXEntry* entry, uint16_t staccato) {
    EDataID id = {0};
    const PXArticulation dot = {staccato, 0, 0, 0, 0};
    for (int i = 0; i < entry->count; ++i) entry->notes[i].pitch = (int16_t)(entry->notes[i].pitch + PX_STEP);
    id.entry.entry = entry->number;
    program->PX_SaveEData(PX_ENTRY, &id, entry, sizeof *entry, PX_VERSION);
    id.entry.place = -1;
    if (staccato) program->PX_CreateEData(PX_ARTICULATION, &id, &dot, sizeof dot, PX_VERSION);
}

/* Answers how many notes there are, and with `raises` changes them. */
static int visit_frame(uint16_t number, int raises, uint16_t staccato) {
    EDataID id = {0};
    PXFrame frame;
    PXEntry entry;
    int32_t size = sizeof frame;
    int notes = 0;
    id.other.number = number;
    do {
        if (!program->PX_LoadEData(PX_FRAME, &id, &frame, &size, PX_VERSION)) return 0;
        ++id.other.place;
    } while (frame.flags & PX_FRAME_STARTS_LATER);
    for (int32_t next = frame.first; next;) {
        EDataID one = {0};
        one.entry.entry = next;
        size = sizeof entry;
        if (!program->PX_LoadEData(PX_ENTRY, &one, &entry, &size, PX_VERSION)) break;
        notes += entry.count;
        if (raises && entry.count) raise_entry(&entry, staccato);
        next = next == frame.last ? 0 : entry.next;
    }
    return notes;
}

static int visit_selection(const EREGION* selection, int raises) {
    const uint16_t staccato = raises ? find_staccato() : 0;
    int notes = 0;
    for (int16_t slot = selection->start.slot; slot <= selection->end.slot; ++slot) {
        EDataID id = {0};
        PXStaffSlot staff;
        int32_t size = sizeof staff;
        id.other.number = selection->start.list;
        id.other.place = (int16_t)(slot - 1);
        if (!program->PX_LoadEData(PX_STAFF_SLOT, &id, &staff, &size, PX_VERSION)) continue;
        for (int16_t measure = selection->start.measure; measure <= selection->end.measure; ++measure) {
            uint16_t frames[4] = {0};
            PXCell cell = {0, 0, 0, frames};
            size = sizeof cell;
            id.detail.first = (uint16_t)staff.staff;
            id.detail.second = (uint16_t)measure;
            id.detail.place = 0;
            if (!program->PX_LoadEData(PX_CELL, &id, &cell, &size, PX_VERSION)) continue;
            for (int layer = 0; layer < 4; ++layer)
                if (frames[layer]) notes += visit_frame(frames[layer], raises, staccato);
        }
    }
    return notes;
}

int32_t plug_in_main(const TamsorFuncs* calls, PXPluginFuncs* plug_in) {
    (void)plug_in;
    program = calls;
    return program->PX_LoadEData != NULL;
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
