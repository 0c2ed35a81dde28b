#pragma once

namespace support {

// What a test program does when its first argument is "judge": opens a document, and says on the terminal
// what is wrong with it. It must hang together, leave the integrity check nothing to mend, and be the same
// when it was saved and opened again.
int judge_command(int argc, char** argv);

}  // namespace support
