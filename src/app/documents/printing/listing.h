#pragma once

// Writes score or parts as PostScript, after asking what and where. The document is as before afterwards.
void DoCompilePostScriptListing();
