#pragma once

struct TM_KEYDOWN_DATA;

// Command, Shift and a digit from 6 to 9 let a person set one of four kept intervals. False for other keys.
bool ProgramTransposition(const TM_KEYDOWN_DATA& key);
