#pragma once

struct TMXDLGSTUFF;

// Turns what happens in the dialog's window into messages, from now on.
void listen_to(TMXDLGSTUFF& dialog);
