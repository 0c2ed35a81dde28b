#pragma once

#include <cstdint>
#include <string>

class EPage;

namespace support {

// Draws a page of the current document and saves the picture as build/check/pictures/NAME.png. The page then
// tells what lies where. Page 0 is the scroll view: all music in one line. False when there is no such page.
bool draw_page(EPage& page, int16_t number, float percent, const std::string& name);

// While it lives, pictures look as on paper: black, with smooth lines.
class StPaperLook {
public:
    StPaperLook();
    ~StPaperLook();

private:
    bool colors_, barlines_, staff_lines_;
};

// While it lives, the options are those of a new document in place of the factory's: its lines, fonts and
// page.
class StNewDocumentOptions {
public:
    StNewDocumentOptions();
    ~StNewDocumentOptions();
};

// Of a file in the lines of score_text.h.
std::string read_score(const std::string& path);

// Spaces all measures of the current part by notes, as a person asks for it.
void space_music();

// The second one of a measure on the top staff gets half its length, as one step of undo.
void shorten_a_note(int16_t measure, int32_t undo_name = 1);

// What a test program does when its first argument is "draw": see tools/draw-score.
int draw_command(int argc, char** argv);

}  // namespace support
