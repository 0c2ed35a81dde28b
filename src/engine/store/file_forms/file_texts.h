#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The texts of the current document as files have them, one after another: "^verse(3)", the text, "^end".
//
//     for (FileText text; text.NextText();) ... write text.bytes ...
//
//     put_text_extended(all that was written, kTextsAsStored)

struct FileText {
    int16_t kind = 0;
    uint16_t number = 0;
    std::string bytes;  // with what stands around the text

    // Steps to the next text of the document, from a new one to the first.
    bool NextText();
};

enum TextsForm {
    kTextsAsStored,  // every byte between opening and end belongs to the text
    kTextsInLines,   // from a file that people read: lines were broken, and an end can be missing
};
// Stores all texts that the bytes hold; whether there were any.
bool put_text_extended(std::string_view bytes, TextsForm form);
