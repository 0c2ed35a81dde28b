#pragma once

// Moves staves and systems apart where notes of the first layer reach so far out that they could meet.
void MakeRoomForLedgerLines();
