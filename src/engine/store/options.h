#pragma once

// The options of the current document: variables while it is current, records in its store.

// Reads the options again from their records; those without a record take their factory values.
void UnpackGlobals();
