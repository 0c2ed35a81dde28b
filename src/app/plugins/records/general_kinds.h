#pragma once

#include <cstdint>

#include "app/plugins/records/record_kind.h"

// The forms in which plug-ins reach every record of the store. RecordCall::tag says which records are meant.
namespace plugins {

const RecordKind& OtherRecords();
const RecordKind& DetailRecords();
const RecordKind& EntryDetailRecords();
const RecordKind& LyricBaselineRecords();  // the tag is a code below 0
const RecordKind& EntryRecords();
// RecordCall::incis of the store are one record.
const RecordKind& OtherGroups();
const RecordKind& DetailGroups();
const RecordKind& EntryDetailGroups();
// Texts, lists of numbers, and the document's texts, whose kind is the tag.
const RecordKind& OtherTexts();
const RecordKind& DetailTexts();
const RecordKind& NumberLists();
const RecordKind& DocumentTexts();

// What serves old plug-ins in the place of one of these; null when nothing does.
const RecordKind* EntryRecordsBefore506(uint32_t tag, RecordCall& call);

// Both put a new number in its place. False when there is none.
bool choose_other_number(const RecordCall& call, bool first_gap = false);
bool choose_detail_numbers(const RecordCall& call);

// To the next number that has records of the kind, whatever their places.
bool step_to_next_number(const RecordCall& call, bool forward);

// After a detail of an entry came or went: the entry says which kinds it has.
void tell_entry_of_detail(int16_t tag, int32_t entry);

}  // namespace plugins
