#pragma once

// What this room asks of those above it.

// ---- app/mixer

// The first staff of a new document gets an instrument to sound with, and recording its usual settings.
void InitPlaybackOfNewDocument();
