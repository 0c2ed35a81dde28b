#pragma once

#include <cstdint>
#include <string_view>

#include "app/dialogs/handle.h"
#include "engine/records/measurement_units.h"
#include "engine/records/units.h"
#include "engine/utility/texts/times.h"
#include "platform/files/files.h"
#include "platform/geometry.h"

struct MTCFrame;
struct ORVENAFONT;
class TEXT_STYLE_MASK;

// Items that hold lengths, measure numbers, MIDI values, times and the like. What is typed outside a value's
// range is read as the nearest value within it.

// ---- lengths, shown in a unit and read in that or in any other that is typed behind the number

void SetDlgItemUser(EDLG dialog, int16_t item, double ovpus, EUNIT unit = kUserUnit);
void SetDlgItemUserShort(EDLG dialog, int16_t item, int16_t ovpus, EUNIT unit = kUserUnit);
void SetDlgItemUserLong(EDLG dialog, int16_t item, OVPU length, EUNIT unit = kUserUnit);
void SetDlgItemUserOFIX(EDLG dialog, int16_t item, OFIX length, EUNIT unit = kUserUnit);
void SetDlgItemUserOSFIX(EDLG dialog, int16_t item, int16_t ofix, EUNIT unit = kUserUnit);
double GetDlgItemUser(EDLG dialog, int16_t item, EUNIT unit = kUserUnit);
int16_t GetDlgItemUserShort(EDLG dialog, int16_t item, EUNIT unit = kUserUnit);
OVPU GetDlgItemUserLong(EDLG dialog, int16_t item, EUNIT unit = kUserUnit);
OFIX GetDlgItemUserOFIX(EDLG dialog, int16_t item, EUNIT unit = kUserUnit);
int16_t GetDlgItemUserOSFIX(EDLG dialog, int16_t item, EUNIT unit = kUserUnit);

// ---- measure numbers; `translate`: as the document shows them. The field's context menu offers the
// bookmarks.

enum EMEASNUM_TYPE : int16_t {
    kNoMeasureField = -1,
    kFirstMeasureField,
    kLastMeasureField,
    kSingleMeasureField
};

void SetDlgItemMeasureNumber(EDLG dialog, int16_t item, int16_t measure, EMEASNUM_TYPE type);
void SetDlgItemMeasureNumber(EDLG dialog, int16_t item, int16_t measure, EMEASNUM_TYPE type, bool translate);
int16_t GetDlgItemMeasureNumber(EDLG dialog, int16_t item);
int16_t GetDlgItemMeasureNumber(EDLG dialog, int16_t item, bool translate);
EMEASNUM_TYPE GetDlgItemMeasureNumberType(EDLG dialog, int16_t item);

// ---- MIDI values. Programs and channels count from 0 and are shown from 1; the wheel's middle is shown as
// 0.

void SetDlgItemMidiNote(EDLG dialog, int16_t item, int16_t key);
int16_t GetDlgItemMidiNote(EDLG dialog, int16_t item);
void SetDlgItemMidiPatch(EDLG dialog, int16_t item, uint8_t program);
uint8_t GetDlgItemMidiPatch(EDLG dialog, int16_t item);
void SetDlgItemMidiController(EDLG dialog, int16_t item, uint8_t controller);
uint8_t GetDlgItemMidiController(EDLG dialog, int16_t item);
void SetDlgItemMidiPitchWheel(EDLG dialog, int16_t item, int16_t value);
int16_t GetDlgItemMidiPitchWheel(EDLG dialog, int16_t item);
void SetDlgItemVirtualChannel(EDLG dialog, int16_t item, int16_t channel);
// `allow_none`: -1 for an empty field or 0.
int16_t GetDlgItemVirtualChannel(EDLG dialog, int16_t item, bool allow_none = false);

// ---- times in milliseconds, tempos in hundredths of a beat a minute, swing as it is stored

void SetDlgItemTime(EDLG dialog, int16_t item, int32_t milliseconds, ETIMEFORMAT format);
int32_t GetDlgItemTime(EDLG dialog, int16_t item);
// Time code is read at the document's frame rate.
void SetDlgItemSMPTETime(EDLG dialog, int16_t item, const MTCFrame& frame);
MTCFrame GetDlgItemSMPTETime(EDLG dialog, int16_t item);
void SetDlgItemBPMValue(EDLG dialog, int16_t item, int32_t hundredths);
int32_t GetDlgItemBPMValue(EDLG dialog, int16_t item);
void SetDlgItemSwing(EDLG dialog, int16_t item, int16_t swing);
int16_t GetDlgItemSwing(EDLG dialog, int16_t item);

// ---- other numbers

// "$00FF", with at least so many digits.
void SetDlgItemHex(EDLG dialog, int16_t item, uint32_t value, int16_t digits);
// "$1f", "0x1F" or "31"; 0 for anything else.
int64_t GetDlgItemHex(EDLG dialog, int16_t item);
// The whole number up to the first blank. `ok`, if given, tells whether it is one and fits.
int32_t ConvertDialogTextToNum(std::string_view text, bool* ok, bool allow_negative);

// ---- the rest

enum TRISTATE : int16_t { kStateOff, kStateOn, kStateMixed };
void SetDlgButton3State(EDLG dialog, int16_t item, TRISTATE state);
TRISTATE GetDlgButton3State(EDLG dialog, int16_t item);

// Of a swatch; black for any other item.
platform::Color GetDlgItemColor(EDLG dialog, int16_t item);

// A character of Roman letters.
void SetDlgItemChar(EDLG dialog, int16_t item, uint16_t character);
void SetDlgItemEFontDescription(EDLG dialog, int16_t item, const ORVENAFONT& font, bool with_size = true,
                                bool with_effects = true);
void SetDlgItemEFontDescription(EDLG dialog, int16_t item, const ORVENAFONT& font,
                                const TEXT_STYLE_MASK& same);
// Shortened in its middle where a label has no room for it.
void SetDlgItemFullPath(EDLG dialog, int16_t item, const FSSpec& path);

// Selects the field and beeps unless it is valid; answers `valid`.
bool ValidField(EDLG dialog, int16_t item, bool valid);
