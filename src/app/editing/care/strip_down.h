#pragma once

// Reduces the current document to a skeleton that a new score is built in: no staves, linked parts or staff
// lists, and no font or second copy of an expression that nothing needs. Options, definitions and the texts
// of its pages stay. With `remove_measures` it has no measure afterwards, and no audio track.
void StripDownOrvenaFile(bool remove_measures);
