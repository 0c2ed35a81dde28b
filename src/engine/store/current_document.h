#pragma once

#include <cstdint>
#include <string>
#include <utility>

enum EDIRTYFLAG : int32_t { kDocumentClean = 0, kDocumentChanged = 2 };

// What all calls of the record store work on. Main thread only.
struct CurrOrvenaDocClass {
    inline static int16_t CurrentOrvenaDocument = 0;  // from 1; 0 = none
    inline static int16_t CurrentOrvenaPart = 0;      // 0 = the score
};

// Whether the current document was changed since it was saved; its windows are told of a new state.
void SetCurrentOrvenaDocumentDirtyFlag(EDIRTYFLAG flag);
EDIRTYFLAG GetCurrentOrvenaDocumentDirtyFlag();

// Makes another part of the score current and reads its options; with `show` its windows show it.
void SetCurrentOrvenaPart(int16_t part, bool show);

// Of the document's file; UTF-8.
std::string GetCurrentOrvenaDocumentName();

// Reads and writes the records of another part, or of another document, until the end of the scope.
// Neither the views nor the options in use take notice.
class StCurrentPart {
public:
    explicit StCurrentPart(int16_t part)
        : before_(std::exchange(CurrOrvenaDocClass::CurrentOrvenaPart, part)) {}
    ~StCurrentPart() { CurrOrvenaDocClass::CurrentOrvenaPart = before_; }
    StCurrentPart(const StCurrentPart&) = delete;
    StCurrentPart& operator=(const StCurrentPart&) = delete;

private:
    int16_t before_;
};

class StCurrentDocument {
public:
    explicit StCurrentDocument(int16_t document)
        : before_(std::exchange(CurrOrvenaDocClass::CurrentOrvenaDocument, document)) {}
    ~StCurrentDocument() { CurrOrvenaDocClass::CurrentOrvenaDocument = before_; }
    StCurrentDocument(const StCurrentDocument&) = delete;
    StCurrentDocument& operator=(const StCurrentDocument&) = delete;

private:
    int16_t before_;
};
