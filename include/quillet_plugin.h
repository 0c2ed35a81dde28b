#ifndef QUILLET_PLUGIN_H
#define QUILLET_PLUGIN_H
/*
 * Plug-ins for Tamsor Quillet. This header is all that their code needs: plain C11, or C++.
 *
 * A plug-in is a folder, NAME.bundle, that lies beside the program and holds two files:
 *
 *     plugin.so         cc -std=c11 -shared -fPIC -Iinclude -o NAME.bundle/plugin.so my_plug_in.c
 *     resources.block   tools/pack-resources NAME.bundle/resources.block my_resources
 *
 * my_resources is a folder that is built like the program's resources/: its texts and dialogs are the
 * plug-in's own. One file must be there, whatever it holds: my_resources/carb/0. Without it no code is
 * loaded. The bundle belongs to root or to the owner of the program, and nobody else can write to it.
 *
 * The program calls plug_in_main once, then Ext_getversion and Ext_init, and Ext_invoke for each command.
 * While the program runs any of the plug-in's functions but the first, these may call back: by name, or
 * through the table that plug_in_main got. All on the program's main thread. Whatever a command changes is
 * one step that the person can undo.
 *
 * Calls never fail loudly: 0, or what the call's comment says, stands for every failure. That includes a null
 * pointer, a missing document and whatever the program didn't hand out.
 *
 * Unless told otherwise, texts are UTF-8 and end with a zero, times count in 1/1024 of a quarter, and lengths
 * in 1/288 inch. Records are packed to 2 bytes.
 */

#include <assert.h>
#include <stddef.h>
#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

#define PX_API __attribute__((visibility("default")))

/* Declares a call of the program, and the type that its place in the table has: PX_NameCall. */
#define PX_CALL(result, name, arguments) \
    typedef result name##Call arguments; \
    PX_API name##Call name

#pragma pack(push, 2)

/* Four characters as a number, the first in the highest byte. */
#define PX_TAG(a, b, c, d) ((uint32_t)(a) << 24 | (uint32_t)(b) << 16 | (uint32_t)(c) << 8 | (uint32_t)(d))

/* ---- Versions of this interface, with the major version in the high byte */

#define PX_VERSION 0x0D000000u        /* of this header and of the program */
#define PX_OLDEST_VERSION 0x05000001u /* that a plug-in can have */

/* With these some records got another layout. */
#define PX_VERSION_5_0_6 0x05000006u
#define PX_VERSION_6 0x06000000u
#define PX_VERSION_8 0x08000000u
#define PX_VERSION_9 0x09000000u
#define PX_VERSION_10 0x0A000000u
#define PX_VERSION_11 0x0B000000u
#define PX_VERSION_13 0x0D000000u

/* ---- Regions of the score */

/* A place on a staff. Slots of a staff list and measures count from 1. List 0 is the score's. */
typedef struct EMUSICPOINT {
    uint16_t list;
    int16_t slot;
    int16_t measure;
    int32_t position; /* in 1/1024 of a quarter, from the start of the measure; 0x7FFFFFFF: its end */
} EMUSICPOINT;

/* From one staff and time to another, both included. All zero: nothing. */
typedef struct EREGION {
    EMUSICPOINT start, end;
} EREGION;
static_assert(sizeof(EREGION) == 20, "as plug-ins have it");

/* ---- Undo */

/* Begins a step of this name; such steps nest, and only the outermost one can be undone. The first change
   without one begins the command's own step: begin yours before it. Answers the id of the outermost one. */
PX_CALL(uint32_t, PX_StartTamsorEdit, (const char* name));
/* Ends the current document's innermost step. Of the outermost one it tells whether it changed anything. */
PX_CALL(int32_t, PX_EndTamsorEdit, (void));
/* The same, but the outermost one is taken back. Answers the id of the step that is open then, or 1. */
PX_CALL(uint32_t, PX_CancelTamsorEdit, (void));

/* ---- Menus */

/* Runs a command of the program by its four characters, as PX_TAG('s', 'a', 'v', 'e'). Answers 1 when it ran;
   0 when there is no such command, or when it can't be chosen now. Saving, closing, Undo and Redo end your
   open steps first. */
PX_CALL(int32_t, PX_ExecuteMenuItem, (uint32_t command));

/* ---- Records: all that a document holds

   A record is named by a tag of four characters and a key. The first two characters say in which form it is
   read, the last two what it is. Some kinds have a form of their own: the tags below, each with its records.
   Every other record has one of these, in which its bytes come as the program keeps them:

       ot..  PXOther, under one number
       os..  the same as a text
       on..  the same as a list of int16_t up to a 0, and at most 256; its size is told in numbers, not bytes
       dt..  PXDetail, under two numbers
       ds..  the same as a text
       ed..  PXDetail of an entry
       O2..  two PXOther that belong together; any number from 1 to 127, as PX_GROUP writes it
       D2..  the same with PXDetail
       E2..  the same with PXDetail of an entry

   Further below stands what the last two characters can be. */

/* 8 bytes. Which part counts depends on the form. When a record is created, -1 in `number`, `first`, `second`
   or `place` asks for a new one, which is then written here; but not the place of an articulation, a measure
   expression or a staff slot. */
typedef union EDataID {
    struct {
        uint16_t number;
        int16_t place;    /* among those of this number, from 0 */
        int32_t position; /* of PX_STAFF_AT alone */
    } other;
    struct {
        uint16_t first, second;
        int16_t place;
        int16_t unused;
    } detail;
    struct {
        int32_t entry; /* its number */
        int16_t place;
        int16_t unused;
    } entry;
} EDataID;

/* The last argument of these calls is the version of this interface that the plug-in was written for: records
   have the layout that they had then. All answer 0 or 1. */

/* Reads a record into a buffer of this size, as much of it as fits; `size` can become that of the record.
   Without a buffer it answers whether there is such a record, and its size. */
PX_CALL(int32_t, PX_LoadEData, (uint32_t tag, EDataID* id, void* buffer, int32_t* size, uint32_t version));
/* Replaces a record, or makes it. The buffer holds all of it. */
PX_CALL(int32_t, PX_SaveEData,
        (uint32_t tag, EDataID* id, const void* buffer, int32_t size, uint32_t version));
/* Makes a new record. Without a buffer it is an empty one, a text "X". With the key of another record it can
   take its place. */
PX_CALL(int32_t, PX_CreateEData,
        (uint32_t tag, EDataID* id, const void* buffer, int32_t size, uint32_t version));
PX_CALL(int32_t, PX_DeleteEData, (uint32_t tag, EDataID* id, uint32_t version));
/* Step to the next record of this kind, or to the one before, and read it if there is a buffer. The forms os,
   on and ds, shapes and styles of text repeats are not read. The first one follows a key of zeros with the
   place -1; staff lists and channels, which count from 0, follow the number -1. */
PX_CALL(int32_t, PX_NextEData, (uint32_t tag, EDataID* id, void* buffer, int32_t size, uint32_t version));
PX_CALL(int32_t, PX_PreviousEData, (uint32_t tag, EDataID* id, void* buffer, int32_t size, uint32_t version));

typedef struct PXOther {
    uint16_t words[6];
} PXOther;
typedef struct PXDetail {
    uint16_t words[5];
} PXDetail;

/* A group of `count` records: PX_GROUP('O', 2, 'F', 'L'). */
#define PX_GROUP(form, count, c, d) PX_TAG(form, count, c, d)

/* Notes. A rest has none, a chord up to 12. */
#define PX_STEP 16 /* of the scale, in a pitch */
typedef struct PXNote {
    int16_t pitch;  /* PX_STEP for each step from the tonic, plus the alteration; one downwards has 8 added */
    uint32_t flags; /* 0x80000000 in each; 0x40000000 a tie starts, 0x20000000 one ends */
} PXNote;
#define PX_ENTRY PX_TAG('e', 't', 0, 0) /* key: entry */
typedef struct PXEntry {
    int32_t number, previous, next; /* the entries of a layer follow one another through all measures */
    int16_t duration;               /* as written, in 1/1024 of a quarter */
    int16_t offset;                 /* moved by hand */
    uint32_t flags; /* 0x80000000 in each; 0x40000000 a note, not a rest; 0x00800000 a grace note */
    uint16_t flags2;
    int16_t count; /* of its notes */
    PXNote notes[12];
} PXEntry;
static_assert(sizeof(PXEntry) == 96, "as plug-ins have it");

/* Texts, under their number: verses, choruses, sections, texts in text blocks, smart shapes, expressions, and
   those of the file info. With their commands for fonts and the like, which begin with "^", and in the
   character sets of these fonts. */
#define PX_VERSE_TEXT PX_TAG('t', 'x', 'v', 'e')
#define PX_CHORUS_TEXT PX_TAG('t', 'x', 'c', 'h')
#define PX_SECTION_TEXT PX_TAG('t', 'x', 's', 'e')
#define PX_BLOCK_TEXT PX_TAG('t', 'x', 'b', 'l')
#define PX_SMART_SHAPE_TEXT PX_TAG('t', 'x', 's', 's')
#define PX_EXPRESSION_TEXT PX_TAG('t', 'x', 'x', 'p')
#define PX_FILE_INFO_TEXT PX_TAG('t', 'x', 'f', 'i')

/* Pages and their systems, in the part that is current. Distances count in 1/288 inch, downwards negative. */
#define PX_PAGE PX_TAG('S', 'O', 'P', 'S') /* key: page */
typedef struct PXPage {
    int32_t height, width;
    int16_t first_system; /* -1: no music; 0: not laid out yet */
    uint16_t flags;
    int16_t top, left, bottom, right; /* margins */
    int16_t percent;
} PXPage;
static_assert(sizeof(PXPage) == 22, "as plug-ins have it");

#define PX_SYSTEM PX_TAG('S', 'O', 'S', 'S') /* key: system */
/* Always a PXSystemOf6, with a staff height 4 times smaller. */
#define PX_SYSTEM_OF_6 PX_GROUP('O', 2, 'S', 'S')
typedef struct PXSystem {
    int16_t top, left, right, bottom; /* margins */
    int16_t first_measure;
    uint16_t flags;
    int16_t end_measure; /* the first one after the system */
    int32_t stretch;     /* of its measures, in hundredths of a percent */
    int16_t percent;
    int16_t distance;     /* from the system above */
    int16_t staff_height; /* in 1/64 of 1/288 inch */
    int16_t kept[2];
} PXSystem;
static_assert(sizeof(PXSystem) == 28, "as plug-ins have it");
typedef struct PXSystemOf6 { /* from version 6 until 10 */
    int16_t top, left, right, bottom;
    int16_t first_measure;
    uint16_t flags;
    int16_t end_measure;
    int16_t unused;
    int16_t stretch;
    int16_t percent;
    int16_t distance;
    int16_t staff_height;
} PXSystemOf6;
static_assert(sizeof(PXSystemOf6) == 24, "as plug-ins have it");
typedef struct PXSystemBefore6 {
    int16_t top; /* up to 5.0.5 it changes places with the distance */
    int16_t left, right, bottom, first_measure;
    int16_t end_measure;
    int32_t stretch;
    int16_t percent;
    uint16_t flags;
    int16_t distance;
} PXSystemBefore6;
static_assert(sizeof(PXSystemBefore6) == 22, "as plug-ins have it");

/* Measures. Who saves one behind the last makes all before it, too. Who deletes one here leaves the music
   where it is: PX_DeleteMeasures takes it along. */
#define PX_MEASURE PX_TAG('S', 'O', 'M', 'S') /* key: measure */
typedef struct PXMeasure {
    int16_t width;
    uint16_t key; /* mode in the high byte (0 major, 1 minor), sharps in the low one, flats negative */
    uint16_t beats, beat;    /* the metre: so many beats, and how long each is */
    uint16_t flags1, flags2; /* flags2: 4 a backward repeat, 8 a forward one, 0x8000 begins a system */
    uint16_t shown_beats, shown_beat;
    uint16_t flags3;
    uint16_t barline_shape, left_barline_shape;
    int16_t space_before, space_after; /* its music. Not before version 10 */
} PXMeasure;
static_assert(sizeof(PXMeasure) == 26, "as plug-ins have it");
typedef struct PXMeasureBefore10 {
    uint16_t words[11]; /* the first ones of PXMeasure */
    uint16_t unused;
} PXMeasureBefore10;
static_assert(sizeof(PXMeasureBefore10) == 24, "as plug-ins have it");

#define PX_NUMBER_REGION PX_TAG('S', 'O', 'M', 'N') /* key: a number of its own */
typedef struct PXNumberRegion {
    int16_t font, font_size;
    uint16_t font_effects;
    int16_t first_measure, end_measure; /* the second is the first one behind it; 32767: none */
    int16_t interval;
    uint16_t first_character, base;
    int16_t first_number; /* 0 stands for 1 */
    int16_t x, y;
    char prefix[24], suffix[24];
    int16_t enclosure[6];
    uint16_t options;
    int16_t interval_start;
    uint16_t id; /* a new region gets one of its own */
    uint16_t kept[3];
} PXNumberRegion;
static_assert(sizeof(PXNumberRegion) == 94, "as plug-ins have it");

/* Staves. */
typedef struct PXRange {
    int16_t start_measure;
    int32_t start_position;
    int16_t end_measure;
    int32_t end_position;
} PXRange;
/* A new one stands below all with the number -1, else before the slot of the score with this number. Its
   place is 0. Parts get none; out of a part a staff is only taken, and the last one always stays. */
#define PX_STAFF PX_TAG('S', 'O', 'I', 'S') /* key: staff */
/* The same with the staff styles that lie on it there; is only read. */
#define PX_STAFF_AT PX_TAG('S', 'O', 'S', 'C') /* key: staff, measure, position */
typedef struct PXStaff {
    int16_t bottom_barline;
    uint16_t fret_offsets, notation;
    int16_t notehead_font;
    uint16_t notehead_size_effects;
    uint16_t flags;
    uint16_t clefs; /* the first one, and in the high byte that of the transposed staff */
    uint16_t lines_low;
    int16_t lines; /* how many */
    int16_t top_barline;
    uint16_t transposition;
    uint16_t options;
    uint16_t rests_long, rests_short;
    int16_t reference_line;
    int16_t full_name, short_name; /* text blocks; 0: none */
    uint16_t repeat_dots;
    int32_t line_spacing; /* in 1/64 of 1/288 inch, as the offsets below */
    int32_t tablature_offset;
    uint16_t stem_flags;
    int16_t fretted_instrument;
    int32_t stem_offsets[6];
    int16_t number;
    /* The record codes and numbers under which the staff finds what belongs to it. */
    uint16_t note_shapes_code, note_shapes;
    uint16_t percussion_code, percussion;
    uint16_t full_name_place_code, full_name_place;
    uint16_t short_name_place_code, short_name_place;
    PXRange range; /* over which all this holds */
} PXStaff;
static_assert(sizeof(PXStaff) == 102, "as plug-ins have it");
typedef struct PXStaffBefore8 {
    int16_t bottom_barline;
    uint8_t string_pitch; /* of an instrument with one string */
    int8_t tablature_offset;
    uint16_t words[15]; /* the next ones of PXStaff, from `notation` on */
    int16_t unused;
    int16_t number;
    uint16_t note_shapes_code, note_shapes;
    uint16_t percussion_code, percussion;
    uint16_t full_name_place_code, full_name_place;
    uint16_t short_name_place_code, short_name_place;
    PXRange range;
} PXStaffBefore8;
static_assert(sizeof(PXStaffBefore8) == 66, "as plug-ins have it");

/* Steps go from list to list, and keep the place. */
#define PX_STAFF_SLOT PX_TAG('S', 'O', 'I', 'u') /* key: staff list (0: the score's), place */
typedef struct PXStaffSlot {
    int16_t staff;
    int16_t unused[3];
    int32_t distance; /* from the top of the system */
    int16_t kept[6];  /* not touched */
} PXStaffSlot;
static_assert(sizeof(PXStaffSlot) == 24, "as plug-ins have it");

/* The characters of a chord suffix, each a PXOther. */
#define PX_CHORD_SUFFIX PX_TAG('S', 'O', 'I', 'V') /* key: suffix, place */

#define PX_STAFF_GROUP PX_TAG('S', 'D', 'N', 'G') /* key: staff list, group */
typedef struct PXStaffGroup {
    int16_t first_staff, last_staff;
    int16_t full_name, full_name_x, full_name_y; /* a text block and its place */
    int16_t bracket, bracket_x, bracket_top, bracket_bottom;
    uint16_t flags, barline_flags;
    int16_t short_name, short_name_x, short_name_y;
    uint16_t name_flags;
    uint16_t barline_shape;
    uint16_t kept[4]; /* the last one not up to 5.0.5 */
} PXStaffGroup;
static_assert(sizeof(PXStaffGroup) == 40, "as plug-ins have it");

/* What stands on a staff in a measure: its clef, and a frame of entries for each layer. `frames` points to
   room of the plug-in's own for them, also before the record is read; with null they are neither read nor
   saved. */
#define PX_CELL PX_TAG('S', 'D', 'G', 'F') /* key: staff, measure */
typedef struct PXCell {
    int16_t clef; /* or a clef list, with the flag 0x0400 */
    uint16_t flags;
    int16_t clef_percent;
    uint16_t* frames; /* four; 0: empty */
} PXCell;
static_assert(sizeof(PXCell) == 6 + sizeof(void*), "as plug-ins have it");
typedef struct PXCellBefore9 {
    int16_t clef;
    uint16_t flags;
    uint16_t frames[4];
} PXCellBefore9;
static_assert(sizeof(PXCellBefore9) == 12, "as plug-ins have it");

/* A frame: the stretch of a layer's entries that stands in a measure. */
#define PX_FRAME PX_TAG('o', 't', 'F', 'R') /* key: frame */
typedef struct PXFrame {
    int32_t first, last; /* entries */
    uint32_t flags;
} PXFrame;
/* A flag: `first` is the time at which the music starts, and the entries stand in place 1. */
#define PX_FRAME_STARTS_LATER 0x08000000u
static_assert(sizeof(PXFrame) == 12, "as plug-ins have it");

#define PX_CLEF PX_TAG('g', 'b', 'c', 'f') /* key: clef, 0 to 17 */
typedef struct PXClef {
    int16_t middle_c; /* its height, in half line spaces from the top line */
    uint16_t character;
    int16_t height;   /* of the clef itself */
    int16_t baseline; /* in 1/64 of 1/288 inch */
    uint16_t shape;
    int16_t font, font_size;
    uint16_t font_effects;
    uint16_t flags;
} PXClef;
static_assert(sizeof(PXClef) == 18, "as plug-ins have it");
/* Up to 5.0.5 the first four alone, with a baseline 768 times smaller. */

/* What hangs on an entry, or on a staff in a measure. */
#define PX_TUPLET PX_GROUP('E', 3, 'T', 'P') /* key: entry, place */
typedef struct PXTuplet {
    uint16_t count; /* so many notes */
    int16_t duration;
    uint16_t in_count; /* in the time of so many */
    int16_t in_duration;
    uint16_t flags; /* 0 before version 10 */
    int16_t x, y, bracket_x, bracket_y;
    uint16_t style;
    int16_t left_hook, left_extension, right_hook, right_extension;
    int16_t slope;
} PXTuplet;
static_assert(sizeof(PXTuplet) == 30, "as plug-ins have it");

#define PX_ARTICULATION PX_TAG('e', 'd', 'I', 'M') /* key: entry, place; -1 adds one */
typedef struct PXArticulation {
    uint16_t definition;
    int16_t x;
    int16_t stretch;
    int16_t y;
    int16_t lower_end;
} PXArticulation;
static_assert(sizeof(PXArticulation) == 10, "as plug-ins have it");

#define PX_PERFORMANCE PX_TAG('e', 'd', 'a', 'c') /* key: entry, place */
typedef struct PXPerformance {
    int16_t note;       /* its id: bits 16 to 20 of the note's flags */
    int16_t start, end; /* how much later */
    int16_t key;        /* how much higher */
    int16_t velocity;   /* how much louder */
} PXPerformance;
static_assert(sizeof(PXPerformance) == 10, "as plug-ins have it");

#define PX_MIDI_EVENT PX_TAG('d', 't', 'M', 'E') /* key: staff, measure, place */
typedef struct PXMidiEvent {
    int32_t time; /* in the measure; below 0: where its music starts */
    int16_t status, data1, data2;
} PXMidiEvent;
static_assert(sizeof(PXMidiEvent) == 10, "as plug-ins have it");

/* Text blocks and expressions. */
#define PX_TEXT_BLOCK PX_TAG('S', 'O', 'T', 'X') /* key: text block */
typedef struct PXTextBlock {
    uint16_t text;         /* under this number */
    int16_t width, height; /* 0: as the text needs it */
    uint16_t shape;
    int16_t line_spacing; /* in percent with the flag 0x1000 */
    int16_t x, y;
    uint16_t flags;
    int16_t inset[2], frame_width[2]; /* in 1/64 of 1/288 inch, the high word first */
    uint16_t text_kind;               /* its code, as in PX_BLOCK_TEXT */
} PXTextBlock;
static_assert(sizeof(PXTextBlock) == 26, "as plug-ins have it");
typedef struct PXTextBlockBefore9 {
    uint16_t words[12]; /* the first ones of PXTextBlock. The text is a PX_BLOCK_TEXT */
    uint16_t unused[12];
} PXTextBlockBefore9;
static_assert(sizeof(PXTextBlockBefore9) == 48, "as plug-ins have it");

typedef struct PXExpression {
    uint16_t content; /* the text block, or the shape */
    uint16_t kept;
    int16_t play_values[3];
    uint16_t flags; /* how it plays in the low byte */
    int16_t measure_alignment, measure_justify, measure_x;
    int16_t note_alignment, note_justify, note_x;
    int16_t measure_reference, measure_y;
    int16_t note_reference, note_y, entry_y;
} PXExpression;
static_assert(sizeof(PXExpression) == 34, "as plug-ins have it");
#define PX_TEXT_EXPRESSION PX_TAG('S', 'O', 'D', 'T') /* key: expression */
typedef struct PXTextExpression {
    PXExpression expression;
    char description[1]; /* as long as it is, with the zero at its end */
} PXTextExpression;
#define PX_SHAPE_EXPRESSION PX_TAG('o', 't', 'D', 'O')      /* key: expression. A PXExpression */
#define PX_SHAPE_EXPRESSION_OF_9 PX_GROUP('O', 3, 'D', 'O') /* the same, for every version */
typedef struct PXExpressionBefore9 {
    uint16_t content; /* the shape; of a text its font in the low byte and the size in the high one */
    uint16_t effects; /* of the text's font */
    int16_t play_values[3];
    uint16_t flags;
} PXExpressionBefore9;
static_assert(sizeof(PXExpressionBefore9) == 12, "as plug-ins have it");
typedef struct PXTextExpressionBefore9 {
    PXExpressionBefore9 expression;
    char text[1]; /* at most 96 characters, with a zero at their end */
} PXTextExpressionBefore9;

/* A new one needs the place -1. Without a buffer reading and saving answer 1, and nothing is saved. */
#define PX_MEASURE_EXPRESSION PX_TAG('o', 't', 'D', 'Y') /* key: measure, place */
typedef struct PXMeasureExpression {
    int16_t expression;
    int16_t x, y;   /* x is a time if the expression is aligned by time */
    int16_t places; /* on single staves, by this number */
    int16_t staff;  /* or a staff list; 0: all staves */
    uint16_t flags; /* 0x2000 a shape expression, 0x1000 one staff */
} PXMeasureExpression;
static_assert(sizeof(PXMeasureExpression) == 12, "as plug-ins have it");
typedef struct PXMeasureExpressionBefore13 {
    int16_t expression;
    int16_t x, y;
    int16_t places;
    int16_t unused;
    uint16_t staff_flags; /* the staff in the low 10 bits, the flags above them */
} PXMeasureExpressionBefore13;
static_assert(sizeof(PXMeasureExpressionBefore13) == 12, "as plug-ins have it");

/* Slurs, hairpins, lines and the like. They are found by marks on measures and entries: who makes a shape or
   moves its ends makes those too. */
#define PX_SMART_SHAPE PX_TAG('o', 't', 'S', 'x') /* key: smart shape */
typedef struct PXShapeOffset {
    int16_t x, y;
    uint16_t flags;
} PXShapeOffset;
typedef struct PXShapeControls {
    int16_t x1, y1, x2, y2;
    uint16_t flags;
} PXShapeControls;
typedef struct PXShapeEnd {
    int16_t staff, measure;
    int32_t position; /* an entry, or a time in the measure */
    PXShapeOffset offset;
    PXShapeControls controls;
    PXShapeOffset break_offset;
} PXShapeEnd;
typedef struct PXSmartShape {
    int16_t kind;
    uint32_t flags; /* 0x40000000: on entries */
    PXShapeEnd start, end;
    PXShapeControls controls;
    int16_t start_note, end_note;
    uint16_t line_style, properties;
    int16_t start_lyric, end_lyric;
    uint16_t start_lyric_code, end_lyric_code; /* of the verse, chorus or section */
} PXSmartShape;
static_assert(sizeof(PXSmartShape) == 92, "as plug-ins have it");

/* Drawn shapes: this, then the instructions, then their values. They can't be deleted. */
#define PX_SHAPE PX_TAG('S', 'O', 'S', 'D') /* key: shape */
typedef struct PXShape {
    int32_t kind;
    float x, y;                       /* where it was drawn last */
    int32_t left, top, right, bottom; /* what it covered then, in 1/64 of 1/288 inch */
    int32_t x_scale, y_scale;         /* and how large it was, in hundredths of a percent */
    uint16_t is_float;                /* the values count as fractions */
    int32_t unused[3];
    int32_t instructions_at, values_at; /* in bytes; not looked at when the shape is saved */
    int32_t instruction_count, value_count;
} PXShape;
static_assert(sizeof(PXShape) == 66, "as plug-ins have it");
typedef struct PXShapeInstruction {
    uint16_t code;   /* two letters */
    uint8_t version; /* 2 */
    uint8_t count;   /* of its values */
    int16_t first;   /* of them */
    uint16_t flags;
} PXShapeInstruction;
static_assert(sizeof(PXShapeInstruction) == 8, "as plug-ins have it");
typedef struct PXShapeValue {
    float fraction;
    int32_t whole;
    uint8_t is_float; /* which of the two counts */
    uint8_t unused;
} PXShapeValue;
static_assert(sizeof(PXShapeValue) == 10, "as plug-ins have it");

/* Repeats. Bits 4 to 6 of `flags` are the action: 0 the usual one, 1 to the measure `target`, 2 so many
   measures on, 3 to a text repeat, 4 stops, 5 none. Bits 10 and 11 are the trigger: 0 every time, 1 on the
   pass, 2 until it. What they hold before version 10 is told behind them. */
#define PX_BACKWARD_REPEAT PX_GROUP('O', 2, 'B', 'R') /* key: measure. The bar is a flag of PXMeasure */
typedef struct PXBackwardRepeat {
    int16_t pass;
    int16_t target;
    int16_t hook_x, hook_y;
    uint16_t flags;
    int16_t staff_list;
    int16_t open_x, open_y;
} PXBackwardRepeat;
static_assert(sizeof(PXBackwardRepeat) == 16, "as plug-ins have it");
typedef struct PXBackwardRepeatBefore10 {
    int16_t unused;
    int16_t pass;
    int16_t target;
    int16_t hook_x, hook_y;
    uint16_t flags;
    int16_t kept[3];
    int16_t open_x, open_y;
    int16_t kept2;
} PXBackwardRepeatBefore10;
static_assert(sizeof(PXBackwardRepeatBefore10) == 24, "as plug-ins have it");

#define PX_ENDING PX_TAG('S', 'O', 'E', 'S') /* key: measure */
typedef struct PXEnding {
    int16_t target;
    int16_t text_x;
    int16_t start_x, start_y;
    uint16_t flags;
    int16_t kept;
    int16_t close_y, text_y;
    int16_t open_x, open_y;
    int16_t pass_count;
    int16_t passes[1]; /* so many; size without any: 24 */
} PXEnding;
typedef struct PXEndingBefore10 {
    int16_t unused;
    int16_t target;
    int16_t text_x;
    int16_t start_x, start_y;
    uint16_t flags;
    int16_t unused2;
    int16_t close_y, text_y;
    int16_t open_x, open_y;
    int16_t unused3;
    int16_t pass_count;
    int16_t passes[1]; /* so many; size without any: 28 */
} PXEndingBefore10;
static_assert(sizeof(PXEnding) == 24 && sizeof(PXEndingBefore10) == 28, "as plug-ins have it");

#define PX_TEXT_REPEAT PX_TAG('S', 'O', 'R', 'U') /* key: measure, place. Also otRU */
typedef struct PXTextRepeat {
    int16_t x;
    int16_t pass;
    int16_t target;
    int16_t definition;
    int16_t y;
    uint16_t flags; /* 8: on the passes of its style */
    int16_t staff_list;
} PXTextRepeat;
static_assert(sizeof(PXTextRepeat) == 14, "as plug-ins have it");
typedef struct PXTextRepeatBefore10 {
    int16_t x; /* 0 leaves it */
    int16_t pass;
    int16_t target;
    int16_t definition;
    int16_t kept;
    uint16_t flags;
} PXTextRepeatBefore10;
static_assert(sizeof(PXTextRepeatBefore10) == 12, "as plug-ins have it");
/* The older flags. */
#define PX_OLD_REPEAT_PLACED 0x0001      /* on single staves */
#define PX_OLD_REPEAT_ON_PASSES 0x0008   /* texts: those of their definition */
#define PX_OLD_REPEAT_RESETS 0x0040      /* not endings */
#define PX_OLD_REPEAT_TO_TEXT 0x0200     /* texts: the action */
#define PX_OLD_REPEAT_ON_PASS 0x0400     /* the trigger */
#define PX_OLD_REPEAT_UNTIL_PASS 0x0800  /* the trigger; not endings */
#define PX_OLD_REPEAT_STOPS 0x0C00       /* endings and bars: the action */
#define PX_OLD_REPEAT_BY_MEASURES 0x1000 /* the action */
#define PX_OLD_REPEAT_ALWAYS 0x2000      /* also when repeats are ignored */

#define PX_TEXT_REPEAT_STYLE PX_TAG('S', 'O', 'R', 'S') /* key: text repeat */
typedef struct PXTextRepeatStyle {
    int16_t font, font_size;
    uint16_t font_effects, flags;
    uint16_t kept[2];
    int16_t pass_count;
    int16_t passes[1]; /* so many; size without any: 16 */
} PXTextRepeatStyle;
static_assert(sizeof(PXTextRepeatStyle) == 16, "as plug-ins have it");

/* Keys, and how staves and channels play. */
#define PX_KEY_ATTRIBUTES PX_TAG('o', 't', 'K', 'A') /* key: key signature */
typedef struct PXKeyAttributes {
    int16_t tonic_offset, middle_c, font, unused;
    uint16_t symbols;
    uint16_t flags; /* 1: it has PX_..._OCTAVES. Set by the program up to version 10 */
} PXKeyAttributes;
static_assert(sizeof(PXKeyAttributes) == 12, "as plug-ins have it");
#define PX_FLAT_OCTAVES PX_TAG('d', 't', 'C', 'n') /* key: key signature, clef, place. A PXDetail */
#define PX_SHARP_OCTAVES PX_TAG('d', 't', 'C', 'p')

typedef struct PXPlayRoute {
    int16_t instrument; /* from 0; -1: none */
    int16_t velocity;
    uint16_t velocity_flags;
    uint16_t flags; /* 1 plays, 2 solo */
} PXPlayRoute;
#define PX_STAFF_PLAYBACK PX_TAG('o', 't', 'P', 'L') /* key: staff */
typedef struct PXStaffPlayback {
    PXPlayRoute chords, expressions, layers[4];
} PXStaffPlayback;
static_assert(sizeof(PXStaffPlayback) == 48, "as plug-ins have it");
typedef struct PXStaffPlaybackBefore11 {
    int16_t instruments[6]; /* of the four layers, chords and expressions */
    uint16_t flags;         /* two bits each, as in PXPlayRoute: from bit 0, 2, 4, 6, 12 and 14 on */
} PXStaffPlaybackBefore11;
static_assert(sizeof(PXStaffPlaybackBefore11) == 14, "as plug-ins have it");

#define PX_CHANNEL_PLAYBACK PX_TAG('o', 't', 'C', 'P') /* key: channel, 0 to 127 */
typedef struct PXChannelControl {
    int16_t value;
    uint16_t flags; /* 1: on */
} PXChannelControl;
typedef struct PXChannelPlayback {
    PXChannelControl volume, pan, reverb;
} PXChannelPlayback;
static_assert(sizeof(PXChannelPlayback) == 12, "as plug-ins have it");

/* Settings. They are always there, and can only be read and saved. The program's own are kept
   with the person's preferences. */
#define PX_GENERAL_SETTINGS PX_TAG('p', 'f', 'g', 'p')
typedef struct PXGeneralSettings {
    int16_t short_notes;
    int16_t single_voice, soft_syncopation; /* like most here, 0 or 1 */
    int16_t capture_tempo, capture_velocity, capture_durations, capture_midi_data;
    int16_t quantise_to; /* in 1/1024 of a quarter */
    int16_t quantise_mode;
    int16_t unused;
    int16_t quantise_tolerance;
    int16_t split_key;
    int16_t unused2;
    uint16_t rebar_stops;
    int16_t rebeam_on_rebar;
    int16_t unit; /* of lengths in dialogs, 1 to 6 as in PX_GetDlgItemUser */
    int32_t undo; /* is only read */
    int16_t rebar_for_metre;
    int16_t pitches_as_names;
    int16_t octave_of_middle_c; /* 0: key 60 is C4; 12: C5; -12: C3 */
    int16_t show_default_staff_names, show_default_group_names;
    int16_t layout[5]; /* reflow, repage, respace, reset systems, update by itself */
    int16_t unused3[3];
    int16_t dotted_rests_in_simple_metres, dotted_rests_in_compound_metres;
} PXGeneralSettings;
static_assert(sizeof(PXGeneralSettings) == 66, "as plug-ins have it");

#define PX_CHORD_SETTINGS PX_TAG('p', 'f', 'c', 'p')
typedef struct PXChordSettings {
    int16_t style;
    int16_t simple_spelling;
    int16_t alignment;
    int16_t sharp_height, flat_height, natural_height;
} PXChordSettings;
static_assert(sizeof(PXChordSettings) == 12, "as plug-ins have it");

#define PX_LAYER_SETTINGS PX_TAG('p', 'f', 'L', 'A') /* key: layer, 0 to 3 */
typedef struct PXLayerSettings {
    int16_t rest_offset;
    uint16_t flags;
} PXLayerSettings;
static_assert(sizeof(PXLayerSettings) == 4, "as plug-ins have it");

#define PX_DEFAULT_TUPLET PX_TAG('p', 'f', 'T', 'P') /* A PXTuplet; its flags can't be changed */
#define PX_DEFAULT_FONT PX_TAG('p', 'f', 'd', 'f')   /* key: what it writes, 0 to 44; 0 is the music */
typedef struct PXFont {
    int16_t id; /* in the document's table */
    int16_t size;
    uint16_t effects; /* 1 bold, 2 italic, 4 underlined */
} PXFont;
static_assert(sizeof(PXFont) == 6, "as plug-ins have it");

/* Characters of the music font, and how they are moved. */
#define PX_MUSIC_CHARACTERS PX_TAG('p', 'f', 'm', 'c')
typedef struct PXMusicCharacters {
    uint16_t heads[4]; /* quarter, half, whole, double whole */
    uint16_t rests[9]; /* from the 128th to the double whole */
    uint16_t empty_measure_rest;
    uint16_t flags[8];        /* up and down each: the first, the second, a double one, a straight one */
    uint16_t accidentals[10]; /* natural, flat, sharp, double flat, double sharp; the same in parentheses */
    uint16_t chord_accidentals[5];
    uint16_t key_accidentals[5];
    uint16_t slash;
    uint16_t slash_heads[4]; /* quarter, half, whole, double whole */
    uint16_t one_bar_repeat, two_bar_repeat;
    uint16_t dot, repeat_dot, metre_plus;
    int32_t stem_lift;            /* in 1/64 of 1/288 inch, as flag_x and flag_y */
    int16_t rest_drops[5];        /* from the eighth on */
    int16_t flag_x[8], flag_y[8]; /* in the order of `flags` */
    int16_t flag_distance, flag_extra;
    int16_t slash_lift, slash_stem_lift, half_slash_stem_lift;
    int16_t two_bar_number_lift;
    int16_t straight_flags; /* 0 or 1 */
} PXMusicCharacters;
static_assert(sizeof(PXMusicCharacters) == 164, "as plug-ins have it");

/* ---- What the last two characters of a tag can be, as the program calls these records. Further ones are
   kept for old documents. 01 to 99 are the document's options, under the number 65534.

   Other records:
       &s staff style key, AB ossia bounds, AC tempo, AH ossia header, AM ossia music, An key flat amounts,
       Ap key sharp amounts, BC beat chart, BI backward repeat places, BK bookmark, BR backward repeat,
       CE clef list, CP channel playback, DA allotments, DC score staff list, DI expression places,
       DL percussion map, DO shape expression, DS staff percussion, DT text expression,
       DY measure expression, Dc staff list name, De text expression enclosure, EE ending passes,
       EI ending line places, ES ending, ET ending text, FA frame attributes, FB fret suffix,
       FI option groups, FM frozen measures, FN font, FR frame, FY style percussion, Fs frozen split,
       GU guide lines, HE file header, IK suffix playback, IO forced score staff list, IS staff,
       IV chord suffix, IX articulation, Iu staff slot, KA key attributes, KF key format, KM key map,
       LA layer attributes, LI ending text places, MN measure number region, MS measure,
       Mx smart shape measure mark, NS full name position, NY style short name position,
       Ny style full name position, OC output channel, On key flat order, Op key sharp order,
       PD text expression playback, PG part globals, PL staff playback, PM page ossia, PR page setup,
       PS page, Pd shape expression playback, RI text repeat places, RS text repeat definition,
       RT text repeat text, RU text repeat, Rx text repeat enclosure, SD shape, SM split points, SS system,
       SY staff style, Sx smart shape, Sy staff style assignment, TL composite durations,
       TU composite beats, TX text block, Tn key flat tonics, Tp key sharp tonics, XI measure rest,
       XL exec shape list, XS exec shape, dc parts staff list, fI fretted instrument, fg fret group,
       ft fret style, io forced parts staff list, ls line style, ns short name position,
       oc output channel name, pD part definition, pT page text, pd play defaults, pg page graphic,
       rI rehearsal mark places, rM rehearsal mark, rT rehearsal mark text, sL shape instructions,
       sb shape data, sg shape graphic.

   Details:
       AS entry size, Ah accidental alteration, BH up beam, BL down beam, BM hocket, Bc chorus baseline,
       Bs section baseline, Bv verse baseline, CD cross staff, CL chord baseline, Ch chord,
       Cl first system baseline, Cn key flat octaves, Cp key sharp octaves, Cx smart shape centre,
       DE down beam extension, DF percussion note, DN percussion note name, ED note expression,
       Ex smart shape entry mark, FL own key and metre, FO fretboard offset, GF cell, GL fretboard baseline,
       GN tablature string, GT fretboard choices, HH mirror notes, HI staff note shapes,
       HY style note shapes, IM articulation assignment, KS accidental symbol, LE lyric entry,
       LP staff size, Lx smart shape lyric mark, ME midi data, MI measure number position,
       MM ossia assignment, NG staff group, ST stem, SU custom up stem, St beamed stem,
       TA text above baseline, TB text below baseline, TP tuplet, Te tie end, Ts tie start,
       UE up beam extension, XA expression above baseline, XB expression below baseline, ac performance,
       bH up secondary beam, bL down secondary beam, bs bracket list, ch chorus, cn note alteration,
       do dot offset, fb fretboard, gt exact fretboard, hC learned chord, mg measure graphic,
       mt measure text, sB beam break, se section, sl custom down stem, ub beam stub, ve verse. */

/* ---- Frames: the entries of one staff, layer and measure */

/* Steps count from the tonic of the key that the notes are written in, alterations from its signature. */
typedef struct EXNOTE {
    int16_t step, alteration;
    int16_t id;     /* 1 to 30, by which records name the note; 0: it gets one */
    uint32_t flags; /* as in PXNote */
} EXNOTE;

typedef struct EXENTRY {
    int32_t number; /* 0: a new entry. Once it is saved, the frame that is loaded next has its number */
    int16_t duration, offset;
    uint32_t flags; /* up to `count` as in PXEntry */
    uint16_t flags2;
    int16_t count;
    EXNOTE notes[12]; /* a note without 0x80000000 ends them */
    int32_t position; /* in the measure; this and what follows is only read */
    int32_t length;   /* what it really lasts, in a tuplet for instance */
    int16_t clef;
} EXENTRY;
static_assert(offsetof(EXENTRY, position) == 136 && sizeof(EXENTRY) == 146, "as plug-ins have it");

typedef struct EXTUPLET {
    int16_t first, last; /* of the frame's entries, from 0 */
    int16_t place;       /* among the tuplets of the first one */
    int32_t length;
    PXTuplet tuplet;
} EXTUPLET;
static_assert(sizeof(EXTUPLET) == 40, "as plug-ins have it");

/* What plug-ins up to version 10.0 know of a frame. */
typedef struct EXTGF {
    uint16_t list;
    int16_t slot;
    int16_t staff, measure, layer; /* where it is saved */
    int16_t is_mirror;             /* it shows entries of other places */
    uint16_t frame;                /* its number as a PX_FRAME; 0: none */
    EXENTRY* entries;              /* null: none */
    int16_t count;
} EXTGF;
static_assert(sizeof(EXTGF) == 24, "as plug-ins have it");

typedef struct EXTGFR10a {
    uint16_t list;
    int16_t slot, staff, measure, layer, is_mirror;
    uint16_t frame;
    EXENTRY* entries;
    int16_t count;
    EXTUPLET* tuplets; /* as they were when the frame was loaded; null: none, or an entry was taken out */
    int16_t tuplet_count;
} EXTGFR10a;
static_assert(offsetof(EXTGFR10a, tuplets) == sizeof(EXTGF) && sizeof(EXTGFR10a) == 34,
              "as plug-ins have it");

/* Answers a copy of the frame, which belongs to the program: PX_FreeTGF gives it back. Layers count from 0.
   Mirrors are empty unless `mirrors_too`. */
PX_CALL(EXTGFR10a*, PX_LoadTGF,
        (uint16_t list, int16_t slot, int16_t measure, int16_t layer, int32_t mirrors_too, uint32_t version));
/* Makes it the music of its staff, measure and layer. Entries that were taken out are deleted then, and those
   that stand elsewhere are copied; empty ones are left out. Mirrors can't be saved. */
PX_CALL(int32_t, PX_SaveTGF, (EXTGFR10a * frame, uint32_t version));
/* Always answers 0. */
PX_CALL(int32_t, PX_FreeTGF, (EXTGFR10a * frame, uint32_t version));
/* Puts empty entries before the one at `index`, or takes some out. `entries` is another array afterwards. */
PX_CALL(int32_t, PX_InsertEXENTRY, (EXTGFR10a * frame, int16_t index, int16_t count, uint32_t version));
PX_CALL(int32_t, PX_DeleteEXENTRY, (EXTGFR10a * frame, int16_t index, int16_t count, uint32_t version));
/* Where its last entry ends. */
PX_CALL(int32_t, PX_GetTGFDuration, (const EXTGFR10a* frame, uint32_t version));
/* Writes its rhythm as the metre asks for it, and saves it. `entries` is another array afterwards. */
PX_CALL(void, PX_ReduceEntries, (EXTGFR10a * frame, uint32_t version));

/* ---- Questions about the music */

/* How lyrics look. Distances count in 1/288 inch. */
typedef struct PXTextStyle {
    int16_t font, size; /* size 0: as such texts begin */
    uint16_t effects;   /* as in PXFont */
    uint16_t red, green, blue;
    int32_t tracking; /* in thousandths of the size */
    int32_t baseline_shift, superscript;
} PXTextStyle;
static_assert(sizeof(PXTextStyle) == 24, "as plug-ins have it");

/* The kind of lyrics, in the next three calls. */
#define PX_VERSE PX_TAG(0, 0, 'v', 'e')
#define PX_CHORUS PX_TAG(0, 0, 'c', 'h')
#define PX_SECTION PX_TAG(0, 0, 's', 'e')

/* A syllable of a lyric, counted from 1 as entries name it: its text, cut to `size` with its end, how long it
   is, the style behind it, whether a hyphen follows, and how wide it is in 1/288 inch. Each can be null. */
PX_CALL(int32_t, PX_SyllableInfo,
        (uint32_t lyric, uint16_t number, int16_t syllable, char* text, int16_t size, int16_t* length,
         PXTextStyle* style, int16_t* hyphen, int32_t* width));
/* Answers the text behind so many syllables, null at its end. The style, which can be null, follows. */
PX_CALL(const char*, PX_GetSyllable, (const char* text, int16_t count, uint32_t lyric, PXTextStyle* style));
/* Answers the text behind the command that it begins with; null if there is none. `literal` becomes 1 for
   "^^", which stands for the character. */
PX_CALL(const char*, PX_ParseCaretCommand,
        (const char* text, int16_t* literal, uint32_t lyric, PXTextStyle* style));

#define PX_FONT_NAME_SIZE 256 /* of the buffer that gets a name */
PX_CALL(int32_t, PX_FontNumToName, (int16_t font, char* name));
/* Adds the font to the document if it must. Answers -1 for an empty name. */
PX_CALL(int32_t, PX_FontNameToNum, (const char* name));

/* The staff in a slot of a staff list, and the other way round. */
PX_CALL(int32_t, PX_SlotToInst, (int16_t slot, uint16_t list));
PX_CALL(int32_t, PX_InstToSlot, (int16_t staff, uint16_t list));
/* Keys are written as in PXMeasure. */
PX_CALL(int32_t, PX_NoteToMidi, (const EXNOTE* note, uint16_t key));
/* C4 is 60; `offset` is added before: with 12 it is called C5. */
PX_CALL(int32_t, PX_MidiNoteToString, (int16_t key, char* text, int16_t size, int16_t offset));
/* Reads a name, as the person has chosen to call octaves, or a number. */
PX_CALL(int32_t, PX_StringToMidiNote, (const char* text));
/* Answers the key of a staff; staff 0 stands for the measure. `transposed`: as the staff shows it, and how
   far its notes are moved then. */
PX_CALL(int32_t, PX_GetKeySig, (int16_t measure, int16_t staff, int32_t transposed, int16_t* interval));
PX_CALL(int32_t, PX_GetMeasureDuration, (uint16_t beats, uint16_t beat));
/* Whether a layer, from 0, can be seen now. */
PX_CALL(int32_t, PX_GetShowLayer, (int16_t layer));

/* How an entry was drawn on its page, at 100 %. Rectangles are left, top, right and bottom from the page's
   top left corner, in 1/288 inch, upwards positive; without any the sides are INT32_MAX or INT32_MIN. */
typedef struct EEntryMetrics {
    int16_t layer;
    int32_t position;
    int16_t duration, count;
    uint32_t flags;
    int32_t notes_area[4], stem_area[4];
    int16_t stem_kind;
    int32_t accidentals_x, dots_x;
    struct {
        int32_t height; /* at the scale of the staff */
        int32_t left;
        int16_t width;
        int16_t id;
    } notes[12]; /* only `count` of them are written */
} EEntryMetrics;
static_assert(offsetof(EEntryMetrics, notes) == 56 && sizeof(EEntryMetrics) == 200, "as plug-ins have it");

/* How its staff was, in that measure. */
typedef struct EMeasureMetrics {
    int16_t system;
    uint16_t list;
    int16_t slot;
    int32_t x; /* of the measure behind clef, key and metre */
    int16_t width, music_width;
    int32_t system_scale, staff_scale, stretch; /* in hundredths of a percent */
    int32_t system_y, reference_y, top_line, bottom_line;
    uint16_t flags;
    int16_t clef;
    uint16_t key;
    int32_t top_dot, left_dot, bottom_dot, right_dot, top_line_dot; /* downwards positive */
} EMeasureMetrics;
static_assert(offsetof(EMeasureMetrics, top_dot) == 48 && sizeof(EMeasureMetrics) == 68,
              "as plug-ins have it");

/* The page is drawn once, and again with `clear`: after a change, for instance. `of_measure` can be null. */
PX_CALL(int32_t, PX_GetEntryMetrics,
        (int16_t staff, int16_t measure, int32_t entry, EEntryMetrics* metrics, EMeasureMetrics* of_measure,
         int32_t clear));
/* The same for all entries of a frame; `metrics` has room for each. Ends with 0 at the first one that isn't
   drawn. */
PX_CALL(int32_t, PX_GetTGFEntryMetrics,
        (const EXTGFR10a* frame, EEntryMetrics* metrics, EMeasureMetrics* of_measure, int32_t clear));

/* ---- The program's own edits */

/* Before a measure; behind the last one, they are added. `shows`: the pages are laid out and drawn at once.
   Both calls are only for plug-ins of version 11 and later. */
PX_CALL(int32_t, PX_InsertMeasures, (int16_t measure, int16_t count, int32_t shows, uint32_t version));
/* On all staves. */
PX_CALL(int32_t, PX_DeleteMeasures, (int16_t measure, int16_t count, int32_t shows, uint32_t version));

/* Pours the music of the region's staves into the measures as they are now. `stops` says where that ends: 1
   at a change of key, 2 of metre, 4 at the region's end, 8 at a special barline, 0x60 at an empty measure. */
PX_CALL(int32_t, PX_RebarRegion,
        (const EREGION* region, uint16_t stops, int32_t rebeams, int32_t fills_empty_measures,
         int32_t accidentals)); /* the last one has no effect: accidentals are always right */
typedef struct PXMetre {
    uint16_t beats, beat, flags; /* flags: 0 */
} PXMetre;
/* Without a metre by that of each measure. */
PX_CALL(int32_t, PX_RebeamRegion, (const EREGION* region, const PXMetre* metre));

/* Lays out the pages from a measure on. */
PX_CALL(int32_t, PX_UpdateLayout, (int16_t measure, int16_t without_spacing));
/* Draws the document's windows, as it is done behind every command that answers more than 0. */
PX_CALL(int32_t, PX_RedrawMusic, (void));

/* Reports long work in the window, and takes a key for cancelling it. Answers a handle. Without a count the
   work is that of all layers of the region. */
PX_CALL(void*, PX_StartMassEdit, (const EREGION* region, int32_t count));
/* So much more is done; then staff, measure and layer. Answers 0 when the person cancelled. */
PX_CALL(int32_t, PX_MassEditProgress,
        (void* handle, int16_t work, int16_t staff, int16_t measure, int16_t layer));
/* `cancel` is a PX_CancelTamsorEdit, too. */
PX_CALL(int32_t, PX_EndMassEdit, (void* handle, int16_t cancel));

/* Picks notes for the next PX_NoteMover: one of the entry, from 0, or all with -1. Null: those that were
   picked no longer are. */
PX_CALL(int32_t, PX_SelectNote, (const EXENTRY* entry, int16_t index));
typedef struct PXCellPlace {
    uint16_t list;
    int16_t slot, measure;
} PXCellPlace;
/* Moves them to another place; all music with `whole`, or when PX_SelectNote wasn't called. 1 copies, 2 adds
   copies to what is there, 3 moves, 4 moves and adds, 5 shows picked notes on the other staff. Layer -1: all.
   Afterwards nothing is selected. */
PX_CALL(int32_t, PX_NoteMover,
        (const PXCellPlace* from, const PXCellPlace* to, int16_t operation, int16_t layer, int16_t whole));

PX_CALL(int32_t, PX_SetCurERegionMac, (const EREGION* selection));
/* Answers whether anything is selected. */
PX_CALL(int32_t, PX_GetCurERegions, (void* window, EREGION* selection, EREGION* score));
/* Staff 0: any. */
PX_CALL(int32_t, PX_ScrollTo, (int16_t measure, int16_t staff));
/* Plays until a click. Last measure 0: to the end; staff 0: all of the list. */
PX_CALL(int32_t, PX_Playback, (int16_t first_measure, int16_t last_measure, int16_t staff, uint16_t list));

#pragma pack(push, 1)
typedef struct PXMidiMessage {
    int16_t channel; /* 0 to 127, in groups of 16 for each device */
    uint8_t status, data[2];
} PXMidiMessage;
#pragma pack(pop)
static_assert(sizeof(PXMidiMessage) == 5, "as plug-ins have it");
/* Asks the person to play something. */
PX_CALL(int32_t, PX_ListenToMidi, (void* window, PXMidiMessage* message));

/* Copies music, or cuts it, and answers a token of the copy; 0 is none. Whole measures that are cut on all
   staves go, too. Tokens last until the program ends. */
PX_CALL(int32_t, PX_CopyCutMusic, (const EREGION* region, int32_t cut));
/* Puts the copy at the start of the region, in the place of the music there or with `insert` before it. */
PX_CALL(int32_t, PX_InsertMergeMusic, (int32_t token, const EREGION* region, int32_t insert));
PX_CALL(int32_t, PX_DisposeTmxClipFileToken, (int32_t token));

/* Analyses nothing in this program, and answers 0. */
PX_CALL(int32_t, PX_AnalyzeChord, (const EREGION* region, void* chord, void* key, uint32_t version));

/* The chord symbols of a region as two for each measure, cut to 31 bytes; each lasts until the next one. */
#define PX_MOST_CHORD_MEASURES 96
typedef struct PXChordList {
    int16_t measures;
    char chords[PX_MOST_CHORD_MEASURES][2][32];
} PXChordList;
static_assert(sizeof(PXChordList) == 6146, "as plug-ins have it");
/* Answers 0; 1 for too many measures, 2 when one isn't a whole note long, 3 without a region. */
PX_CALL(int32_t, PXP_GetAcPRGChordListMac, (const EREGION* region, PXChordList* chords));
PX_API PXP_GetAcPRGChordListMacCall PXP_GetAcPRGChordList; /* the same */

/* ---- Dialogs. They come from the plug-in's own resources, in the form of the program's (dialogs/), or as
   classic resources: plain files DLOG/NUMBER, DITL/NUMBER, CNTL/NUMBER and dftb/NUMBER in the byte order of
   this machine, with texts in UTF-8. Their pictures are icons/NUMBER.png. A classic control that the program
   doesn't have leaves its place empty. Handles are good while the dialog is open. */

/* Gets every message of its dialog. Answers 1 when it has dealt with it; 0 leaves it to the program. */
typedef intptr_t PXDialogProc(void* dialog, uint32_t message, intptr_t first, intptr_t second, void* data);
#define PX_DIALOG_ENDS 2     /* nothing comes afterwards */
#define PX_KEY_DOWN 256      /* first: the character typed; second: a PXKeyEvent */
#define PX_DIALOG_BEGINS 272 /* second: the data. 0: the procedure has chosen the item that gets the keys */
#define PX_ITEM_HIT 273      /* first: the item; second: why, in the high word, 0 for a click */
#define PX_DIALOG_CLOSES 274 /* first: 0xF060. Left to the program, it hits Cancel */
#define PX_TIMER 275         /* first: its id */
/* Plug-ins up to version 7.0.2.1 get its modifiers alone. */
typedef struct PXKeyEvent {
    uint16_t key;       /* letters as capitals, digits and signs as in ASCII */
    uint16_t modifiers; /* 0x100 Ctrl, 0x200 Shift, 0x800 Alt */
} PXKeyEvent;

/* What PX_Dialog opens. */
#define PX_SHOWN_DIALOG 0
#define PX_MODAL_DIALOG 1
#define PX_HIDDEN_DIALOG 2
/* Answers the dialog's handle; 0 when there is no such dialog. A modal one answers 0, too, when it has ended.
   No button ends a dialog, and no check box or radio button turns by itself: its procedure does that, with
   PX_EndDialog and PX_SetDlgItemVal. The parent is ignored. */
PX_CALL(intptr_t, PX_Dialog,
        (int16_t number, PXDialogProc* procedure, void* parent, uint16_t kind, void* data, uint32_t version));
PX_CALL(int32_t, PX_EndDialog, (void* dialog, uint32_t version));
/* By name only: null when the dialog has no such item. What else it answers has no use. */
PX_CALL(void*, PX_GetDlgCntl, (void* dialog, int16_t item, uint32_t version));

/* The state of a check box or radio button, the number in a text, or another control's value. A text comes
   along if there is a buffer. */
PX_CALL(int32_t, PX_GetDlgCntlVal, (void* dialog, int16_t item, char* text, int16_t size, uint32_t version));
/* Without a text the value is written. */
PX_CALL(int32_t, PX_SetDlgCntlVal,
        (void* dialog, int16_t item, const char* text, int32_t value, uint32_t version));
/* What the next two calls take an item for. */
#define PX_POPUP_ENTRY 0 /* from 1 */
#define PX_CHECK_BOX 1
#define PX_RADIO_BUTTON 2
#define PX_NUMBER 3 /* in a text */
#define PX_CONTROL_VALUE 4
#define PX_CHECK_BOX_STATE 5 /* 2: neither on nor off. Is only read */
PX_CALL(int32_t, PX_GetDlgItemVal, (void* dialog, int16_t item, int16_t type, uint32_t version));
PX_CALL(int32_t, PX_SetDlgItemVal,
        (void* dialog, int16_t item, int16_t type, int32_t value, uint32_t version));
PX_CALL(int32_t, PX_GetDlgString, (void* dialog, int16_t item, char* text, int16_t size, uint32_t version));
PX_CALL(int32_t, PX_SetDlgString, (void* dialog, int16_t item, const char* text, uint32_t version));
/* A length in 1/288 inch, shown in a unit: 0 the person's, 1 1/288 inch, 2 inches, 3 centimetres, 4 points,
   5 picas, 6 spaces of a staff, 7 eighths of an inch. */
PX_CALL(int32_t, PX_GetDlgItemUser,
        (void* dialog, int16_t item, int16_t unit, double* length, uint32_t version));
PX_CALL(int32_t, PX_SetDlgItemUser,
        (void* dialog, int16_t item, int16_t unit, double length, uint32_t version));
PX_CALL(int32_t, PX_EnableDlgItem, (void* dialog, int16_t item, int16_t enable, uint32_t version));
PX_CALL(int32_t, PX_ShowHideDlgItem, (void* dialog, int16_t item, int16_t show, uint32_t version));
/* Item 0: none has the keys. */
PX_CALL(int32_t, PX_SetDlgFocus, (void* dialog, int16_t item, uint32_t version));
/* A dialog has one timer at most, which ticks until it is killed or the dialog ends. */
PX_CALL(int32_t, PX_SetTimer, (void* dialog, int16_t id, uint32_t milliseconds, uint32_t version));
PX_CALL(int32_t, PX_KillTimer, (void* dialog, int16_t id, uint32_t version));

/* Shows a text, or the plug-in's own of this number: its list in the high word, its place in the low one.
   Buttons: 0 OK, 1 OK and Cancel, 3 Yes, No and Cancel, 4 Yes and No, 5 Retry and Cancel. Answers 1 for OK,
   2 Cancel, 4 Retry, 6 Yes, 7 No; up to version 7.0.2.1 1 for the first button and 2 for the other. */
PX_CALL(int32_t, PX_AlertMessage,
        (void* window, uint16_t buttons, int32_t number, const char* text, uint32_t version));

/* The program's dialogs for choosing a font, a character, and a definition of the document: 1 articulations,
   3 shapes, 4 expressions, 6 shapes for playback. `changed` tells whether one was edited. */
PX_CALL(int32_t, PX_FontDialog,
        (void* window, PXFont* font, const char* sample, int16_t fixed_size, int16_t fixed_effects));
PX_CALL(int32_t, PX_SymbolDialog, (void* window, uint16_t* character, const PXFont* font));
PX_CALL(int32_t, PX_SelectionDialog, (void* window, int16_t kind, int16_t* number, int16_t* changed));
PX_CALL(int32_t, PX_SelectExpressionDialog,
        (void* window, int16_t* number, int16_t* changed, int16_t* is_text));

/* ---- Documents, by their numbers. None gets a number that another one had; 0 is none. Paths are absolute,
   in UTF-8, and end with a zero within PX_PATH_SIZE bytes; so long is a buffer that gets one. Documents
   aren't opened, saved, printed or closed while music plays. */

#define PX_PATH_SIZE 1024

/* The document that all other calls work on. When the command returns, it is that of the selected window. */
PX_CALL(int32_t, PX_GetCurrentOrvenaDocument, (void));
/* Answers the one before; below 0, and nothing happens, when there is no such document. */
PX_CALL(int32_t, PX_SetCurrentOrvenaDocument, (int16_t document));
/* Steps through all that are open: the first one follows 0, and 0 the last. */
PX_CALL(int32_t, PX_GetNextOrvenaDocument, (int16_t document));

/* Both answer the number of the document, which is current then. A new one has no window, and nothing in it,
   not even measures. */
PX_CALL(int32_t, PX_NewOrvenaDocument, (void));
/* `template_mode`: 1 opens an untitled copy, 2 does so for templates (.ttm). With `renames_converted` a file
   of an older version becomes untitled, too; without a window it always does. `unused` is ignored. */
PX_CALL(int32_t, PX_OpenDocument,
        (const char* path, int16_t renames_converted, int16_t template_mode, int16_t shows_progress,
         int16_t unused, int16_t with_window));
/* Saves into the document's own file, or into another one, which is its own from then on. An untitled
   document without a path asks for a name. `as_midi` writes a MIDI file, and needs a path; the document keeps
   its own. */
PX_CALL(int32_t, PX_SaveDocument, (const char* path, int16_t document, int16_t as_midi));
/* With its windows. Asks nothing: changes that weren't saved are lost. */
PX_CALL(int32_t, PX_CloseOrvenaDocument, (int16_t document));

/* Whether there are changes that weren't saved. */
PX_CALL(int32_t, PX_IsOrvenaDocumentDirty, (int16_t document));
PX_CALL(int32_t, PX_SetOrvenaDocumentDirty, (int16_t document, int16_t dirty));
/* Only a name, without folders, for an untitled document. */
PX_CALL(int32_t, PX_GetDocumentPathMac, (int16_t document, char* path));
PX_API PX_GetDocumentPathMacCall PX_GetDocumentPath; /* the same */

/* ---- MIDI files, written down in music that is there. Keys and metres stay; what the staves hold in these
   measures goes. Both calls answer 0. Paths are as of PX_OpenDocument. */

typedef struct PXMidiData {
    EREGION region; /* its first measure is the file's; its staves take the file's tracks, from the top */
    char path[PX_PATH_SIZE];
} PXMidiData;
static_assert(sizeof(PXMidiData) == 20 + PX_PATH_SIZE, "as plug-ins have it");
/* By name only. */
PX_CALL(int32_t, PX_ProcessMidiData, (const PXMidiData* data));

/* An accompaniment has up to three tracks, named "Piano", "Bass" and "Drums". What becomes of each: */
#define PX_TRACK_LEFT_OUT 0
#define PX_TRACK_NOTES 1
#define PX_TRACK_NOTES_AND_CHORDS 2   /* the region's chord symbols are copied, but not to drums */
#define PX_TRACK_SLASHES_AND_CHORDS 3 /* the notes are there, too, but the staff shows slashes */
typedef struct PxpAcPRGMidiData {
    EREGION region;
    char path[PX_PATH_SIZE];
    uint8_t new_staves; /* 0: into the staves that are named here */
    uint8_t unused;
    int16_t piano_staff;
    int32_t piano;
    int16_t bass_staff;
    int32_t bass;
    int16_t drums_staff;
    int32_t drums;
    int32_t unused2;
} PxpAcPRGMidiData;
static_assert(sizeof(PxpAcPRGMidiData) == 44 + PX_PATH_SIZE, "as plug-ins have it");
PX_CALL(int32_t, PXP_ProcessAcPRGMidiDataMac, (const PxpAcPRGMidiData* data));
PX_API PXP_ProcessAcPRGMidiDataMacCall PXP_ProcessAcPRGMidiData; /* the same */

/* ---- Windows of documents */

typedef struct EXDocWindow {
    char path[PX_PATH_SIZE]; /* as of PX_GetDocumentPath */
    void* window;
    int16_t document;
    int16_t is_active; /* it is the selected one */
    int16_t is_page_view;
    int16_t percent; /* how large it is shown */
    int16_t page;
    int16_t measure; /* at the left, in scroll view */
} EXDocWindow;
static_assert(sizeof(EXDocWindow) == PX_PATH_SIZE + sizeof(void*) + 12, "as plug-ins have it");

PX_CALL(int32_t, PX_GetWindowCount, (void));
/* Describes as many as there is room for, from front to back. Always answers 0. */
PX_CALL(int32_t, PX_GetWindowInfoList, (EXDocWindow * list, int16_t size));
/* The selected one: where the person works. */
PX_CALL(int32_t, PX_GetCurrentWindowInfo, (EXDocWindow * info));
PX_CALL(void*, PX_GetCurrentWindow, (void));
/* Brings it to the front, and makes its document current. */
PX_CALL(int32_t, PX_SetCurrentWindow, (void* window));
/* Like the menu's Close: may ask about changes. Always answers 0. */
PX_CALL(int32_t, PX_CloseCurrentDocumentWindow, (void));

/* ---- Printing */

typedef struct TmxPrintSettings {
    int16_t copies, first_page, last_page; /* last page -1: to the end */
    char page_ranges[256];                 /* "1, 7-5"; then neither parity nor reverse order counts */
    int16_t parity;                        /* 0 all pages, 1 odd ones, 2 even ones */
    int16_t reverse;                       /* this and what follows, but for numbers, is 0 or 1 */
    int16_t crop_marks, registration_marks, page_labels;
    int16_t tile_pages;      /* a large page on several sheets ... */
    int16_t pages_per_sheet; /* 1, 2 or 4 */
    int32_t tile_overlap;    /* ... that share so much, in 1/288 inch */
    int16_t in_colour;
    int16_t inside_printable_area;
} TmxPrintSettings;
static_assert(sizeof(TmxPrintSettings) == 284, "as plug-ins have it");

/* As the person chose them last. */
PX_CALL(int32_t, PX_GetPrintSettings, (TmxPrintSettings * settings));
/* Prints the score of a document that has a window. With settings the usual printer gets it at once; without,
   the person is asked. */
PX_CALL(int32_t, PX_PrintDocument, (int16_t document, const TmxPrintSettings* settings));
PX_CALL(int32_t, PX_PrintCurrentDocument, (const TmxPrintSettings* settings));
/* Answers 0 if any of them failed. */
PX_CALL(int32_t, PX_PrintDocuments,
        (const int16_t* documents, int16_t count, const TmxPrintSettings* settings));

/* ---- Linked parts. Part 0 is the score. */

PX_CALL(int32_t, PX_GetCurrentPartID, (void));
/* Records are read and changed as this part has them. */
PX_CALL(int32_t, PX_SetCurrentPartID, (int16_t part));
/* -1 stands before the score, and is the answer after the last part. */
PX_CALL(int32_t, PX_GetNextPartID, (int16_t part));
/* Without the score. */
PX_CALL(int32_t, PX_CountParts, (void));

/* ---- The rest */

/* Where the program's files lie: 1 the file that new scores begin with, 2 help, 3 context help, 4 the
   person's music, 5 libraries, 6 backups, 7 automatic copies, 8 plug-ins, 9 templates, 10 temporary files, 11
   font annotations, 12 components, 13 the program itself, 14 document styles. */
PX_CALL(int32_t, PX_GetTamsorPathMac, (int16_t kind, char* path));

/* The MIDI data of notes. 0 stands for all staves, or for all measures. */
PX_CALL(int32_t, PX_DeleteMidiExpressions, (uint16_t staff, uint16_t measure));
/* The tempo changes of a measure, or with 0 of all. */
PX_CALL(int32_t, PX_DeleteTempoRecords, (int16_t measure));
/* By name only; the same as saving the first PX_DEFAULT_FONT. */
PX_CALL(int32_t, PX_SetDefaultMusicFont, (int16_t font, int16_t size, uint16_t effects));
PX_CALL(int32_t, PX_GetMaxLayers, (void));

/* These do nothing in this program. The answers are 0, but 1 for the last three. */
PX_CALL(int32_t, PX_QuerySamplerSlot,
        (int32_t bank, int32_t slot, int32_t* id, uint32_t* flags, char* name, int32_t size));
PX_CALL(int32_t, PX_CopyMidi, (void));
PX_CALL(int32_t, PX_PasteMidi, (void));
PX_CALL(void, PX_RebuildMenuSystem, (void));
PX_CALL(int32_t, PX_MassMoverMac, (void));
PX_CALL(int32_t, PX_EnableBusyDetection, (void));
PX_CALL(int32_t, PX_IsMachO, (void)); /* by name only */

/* ---- The table of all calls */

/* A call that this program doesn't have: its place holds null. */
typedef void PXCall(void);

typedef struct TamsorFuncs {
    uint32_t size;    /* of this table in bytes */
    uint32_t version; /* of the program: PX_VERSION */
    PX_LoadTGFCall* PX_LoadTGF;
    PX_SaveTGFCall* PX_SaveTGF;
    PX_FreeTGFCall* PX_FreeTGF;
    PX_InsertEXENTRYCall* PX_InsertEXENTRY;
    PX_DeleteEXENTRYCall* PX_DeleteEXENTRY;
    PX_RebeamRegionCall* PX_RebeamRegion;
    PX_RebarRegionCall* PX_RebarRegion;
    PX_LoadEDataCall* PX_LoadEData;
    PX_SaveEDataCall* PX_SaveEData;
    PX_CreateEDataCall* PX_CreateEData;
    PX_DeleteEDataCall* PX_DeleteEData;
    PX_PreviousEDataCall* PX_PreviousEData;
    PX_NextEDataCall* PX_NextEData;
    PX_DialogCall* PX_Dialog;
    PX_EndDialogCall* PX_EndDialog;
    PX_GetDlgCntlValCall* PX_GetDlgCntlVal;
    PX_SetDlgCntlValCall* PX_SetDlgCntlVal;
    PX_SlotToInstCall* PX_SlotToInst;
    PX_InstToSlotCall* PX_InstToSlot;
    PX_ScrollToCall* PX_ScrollTo;
    PX_ListenToMidiCall* PX_ListenToMidi;
    PX_PlaybackCall* PX_Playback;
    PX_GetCurERegionsCall* PX_GetCurERegions;
    PX_FontNumToNameCall* PX_FontNumToName;
    PX_FontNameToNumCall* PX_FontNameToNum;
    PX_RedrawMusicCall* PX_RedrawMusic;
    PX_CopyMidiCall* PX_CopyMidi;
    PX_PasteMidiCall* PX_PasteMidi;
    PX_NoteToMidiCall* PX_NoteToMidi;
    PX_NoteMoverCall* PX_NoteMover;
    PX_SelectNoteCall* PX_SelectNote;
    PX_GetKeySigCall* PX_GetKeySig;
    PX_SetTimerCall* PX_SetTimer;
    PX_EnableDlgItemCall* PX_EnableDlgItem;
    PX_SetDlgFocusCall* PX_SetDlgFocus;
    PX_MidiNoteToStringCall* PX_MidiNoteToString;
    PX_StringToMidiNoteCall* PX_StringToMidiNote;
    PX_GetDlgItemUserCall* PX_GetDlgItemUser;
    PX_SetDlgItemUserCall* PX_SetDlgItemUser;
    PX_GetSyllableCall* PX_GetSyllable;
    PX_ParseCaretCommandCall* PX_ParseCaretCommand;
    PX_UpdateLayoutCall* PX_UpdateLayout;
    PX_GetEntryMetricsCall* PX_GetEntryMetrics;
    PX_GetTGFEntryMetricsCall* PX_GetTGFEntryMetrics;
    PX_FontDialogCall* PX_FontDialog;
    PX_SymbolDialogCall* PX_SymbolDialog;
    PX_SelectionDialogCall* PX_SelectionDialog;
    PX_SyllableInfoCall* PX_SyllableInfo;
    PX_GetMeasureDurationCall* PX_GetMeasureDuration;
    PX_GetTGFDurationCall* PX_GetTGFDuration;
    PX_ReduceEntriesCall* PX_ReduceEntries;
    PX_StartMassEditCall* PX_StartMassEdit;
    PX_EndMassEditCall* PX_EndMassEdit;
    PX_MassEditProgressCall* PX_MassEditProgress;
    PX_AlertMessageCall* PX_AlertMessage;
    PX_GetDlgItemValCall* PX_GetDlgItemVal;
    PX_SetDlgItemValCall* PX_SetDlgItemVal;
    PX_GetDlgStringCall* PX_GetDlgString;
    PX_SetDlgStringCall* PX_SetDlgString;
    PX_GetShowLayerCall* PX_GetShowLayer;
    PXCall* empty60;
    PX_SetCurERegionMacCall* PX_SetCurERegionMac;
    PX_SetCurrentOrvenaDocumentCall* PX_SetCurrentOrvenaDocument;
    PX_GetCurrentOrvenaDocumentCall* PX_GetCurrentOrvenaDocument;
    PX_GetNextOrvenaDocumentCall* PX_GetNextOrvenaDocument;
    PX_GetTamsorPathMacCall* PX_GetTamsorPathMac;
    PX_StartTamsorEditCall* PX_StartTamsorEdit;
    PX_EndTamsorEditCall* PX_EndTamsorEdit;
    PX_CancelTamsorEditCall* PX_CancelTamsorEdit;
    PX_GetDocumentPathMacCall* PX_GetDocumentPathMac;
    PX_SelectExpressionDialogCall* PX_SelectExpressionDialog;
    PX_MassMoverMacCall* PX_MassMoverMac;
    PX_RebuildMenuSystemCall* PX_RebuildMenuSystem;
    PX_EnableBusyDetectionCall* PX_EnableBusyDetection;
    PX_ExecuteMenuItemCall* PX_ExecuteMenuItem;
    PXP_GetAcPRGChordListMacCall* PXP_GetAcPRGChordListMac;
    PXP_ProcessAcPRGMidiDataMacCall* PXP_ProcessAcPRGMidiDataMac;
    PX_NewOrvenaDocumentCall* PX_NewOrvenaDocument;
    PX_CloseOrvenaDocumentCall* PX_CloseOrvenaDocument;
    PX_IsOrvenaDocumentDirtyCall* PX_IsOrvenaDocumentDirty;
    PX_SetOrvenaDocumentDirtyCall* PX_SetOrvenaDocumentDirty;
    PX_GetPrintSettingsCall* PX_GetPrintSettings;
    PX_PrintCurrentDocumentCall* PX_PrintCurrentDocument;
    PX_PrintDocumentCall* PX_PrintDocument;
    PX_PrintDocumentsCall* PX_PrintDocuments;
    PX_OpenDocumentCall* PX_OpenDocument;
    PX_SaveDocumentCall* PX_SaveDocument;
    PXCall* empty87;
    PX_GetMaxLayersCall* PX_GetMaxLayers;
    PXCall* empty89;
    PX_DeleteMidiExpressionsCall* PX_DeleteMidiExpressions;
    PX_DeleteTempoRecordsCall* PX_DeleteTempoRecords;
    PX_GetWindowCountCall* PX_GetWindowCount;
    PX_GetWindowInfoListCall* PX_GetWindowInfoList;
    PX_GetCurrentWindowInfoCall* PX_GetCurrentWindowInfo;
    PX_GetCurrentWindowCall* PX_GetCurrentWindow;
    PX_SetCurrentWindowCall* PX_SetCurrentWindow;
    PX_CloseCurrentDocumentWindowCall* PX_CloseCurrentDocumentWindow;
    PX_KillTimerCall* PX_KillTimer;
    PX_AnalyzeChordCall* PX_AnalyzeChord;
    PX_InsertMeasuresCall* PX_InsertMeasures;
    PX_DeleteMeasuresCall* PX_DeleteMeasures;
    PX_ShowHideDlgItemCall* PX_ShowHideDlgItem;
    PX_QuerySamplerSlotCall* PX_QuerySamplerSlot;
    PXCall* empty104;
    PX_GetCurrentPartIDCall* PX_GetCurrentPartID;
    PX_SetCurrentPartIDCall* PX_SetCurrentPartID;
    PX_GetNextPartIDCall* PX_GetNextPartID;
    PX_CountPartsCall* PX_CountParts;
    PX_CopyCutMusicCall* PX_CopyCutMusic;
    PX_InsertMergeMusicCall* PX_InsertMergeMusic;
    PX_DisposeTmxClipFileTokenCall* PX_DisposeTmxClipFileToken;
} TamsorFuncs;
static_assert(sizeof(TamsorFuncs) == 904, "as plug-ins have it");

/* ---- What a plug-in defines */

typedef uint32_t Ext_getversionCall(uint32_t program_version);
typedef int16_t Ext_initCall(void* window, int32_t* data);
typedef void Ext_enumerateCall(void);
typedef int16_t Ext_invokeCall(void* window, int16_t command, const EREGION* selection, const EREGION* score);
typedef void Ext_terminateCall(void* window);
typedef void Ext_getmenustatusCall(void);

/* The plug-in's own table. The program fills it with the functions below. */
typedef struct PXPluginFuncs {
    uint32_t size;    /* of this table in bytes */
    uint32_t version; /* as Ext_getversion answers it */
    Ext_getversionCall* getversion;
    Ext_initCall* init;
    Ext_enumerateCall* enumerate;
    Ext_invokeCall* invoke;
    Ext_terminateCall* terminate;
    Ext_getmenustatusCall* getmenustatus;
} PXPluginFuncs;
static_assert(sizeof(PXPluginFuncs) == 56, "as plug-ins have it");

/* Called first, with the table of calls, which stays where it is. 0 refuses. The symbol's name is "main",
   which C has other plans for. */
typedef int32_t PXMainCall(const TamsorFuncs* calls, PXPluginFuncs* plug_in);
PX_API PXMainCall plug_in_main __asm__("main");

/* Answers the version of this interface that the plug-in was written for. */
PX_API Ext_getversionCall Ext_getversion;
/* Answers 0 when the plug-in can't be used. The window is null; the word at `data` is the plug-in's own. */
PX_API Ext_initCall Ext_init;
/* Runs a command. The window is null, and so is the selection when nothing is selected. Below 0 the command
   has failed, and all that it changed is taken back, but for steps that it has ended itself; above 0 the
   music is drawn anew. */
PX_API Ext_invokeCall Ext_invoke;
/* Called last, once; also when Ext_init has answered 0. */
PX_API Ext_terminateCall Ext_terminate;
/* These must be there, and are never called. */
PX_API Ext_enumerateCall Ext_enumerate;
PX_API Ext_getmenustatusCall Ext_getmenustatus;

/* Only plug-ins that read files of another form have this: it reads one into the current document, which is
   new. 0 when that fails. The first argument is 0, the last 1. */
typedef uint8_t ImportXmlCall(int32_t, const char* path, int32_t);
PX_API ImportXmlCall ImportXml;

#pragma pack(pop)

#ifdef __cplusplus
}
#endif
#endif
