#include "engine/utility/asks.h"

// The program's folders and their preferences aren't built yet: there are none.
bool GetInitialFolder(FolderSpec&, EFOLDER, bool) { return false; }
