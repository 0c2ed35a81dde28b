#pragma once

#include <span>

#include "app/dialogs/handle.h"
#include "engine/records/layout_options.h"

// Walks through the widths of durations, and changes, inserts and deletes them. After OK the table holds each
// duration once, rising; after Cancel it is as it was.
bool DurationAllotmentDialog(WindowRef parent, std::span<Allotment, kMostAllotments> table);
