#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "engine/records/rectangles.h"
#include "engine/records/units.h"
#include "engine/utility/files/file_object.h"

class CFontMetrics;

// The size that annotations are for: in points, and in OFIX as their lengths are.
inline constexpr int16_t kAnnotatedPoints = 96;
inline constexpr float kAnnotatedSize = float(OFIX(kAnnotatedPoints * kOvpuPerPoint));

// What a glyph of a music font really covers. A text font's ascent, descent and advances say that well
// enough; a clef or a flag reaches far out of that cell. Lengths are those at 96 points, y upwards.
struct CharAnnotation {
    OFIX reference_y, reference_x;  // two guide lines for the person who edits annotations
    OFIX top, bottom, right, left;  // added to the edges of the cell

    bool operator==(const CharAnnotation&) const = default;
    bool IsEmpty() const { return *this == CharAnnotation(); }
};
static_assert(sizeof(CharAnnotation) == 24);

// The annotations of one font, and the file that holds them.
class FontAnnotation {
public:
    static constexpr size_t kMostNameBytes = 31;

    FontAnnotation() = default;
    explicit FontAnnotation(std::string_view font) : name(font.substr(0, kMostNameBytes)) {}

    // They answer 0 or an engine error; after one, the annotations and the name are as before.
    ORVENA_ERROR ReadFile();
    ORVENA_ERROR WriteFile();
    // The same for the bytes that follow the file's header.
    ORVENA_ERROR Read(std::string_view segment, bool swapped = false);
    std::string Write() const;

    bool operator==(const FontAnnotation& other) const { return characters == other.characters; }

    ORVENAFILE file;
    std::string name;  // of the font, in the case it was written in
    std::array<CharAnnotation, 256> characters;
};

// All annotations that the program knows, by the names of their fonts; their case doesn't matter.
class FontAnnotationList {
public:
    // Begins with that of our own music font.
    FontAnnotationList();

    // Adds those of the folder's files; what can't be read is left out.
    void LoadFiles(const FolderSpec& folder);
    // Replaces the one of the same font.
    void SetFontAnnotation(FontAnnotation annotation);
    // Null when the font has none.
    const FontAnnotation* GetFontAnnotation(std::string_view font) const;

private:
    std::map<std::string, FontAnnotation> fonts_;
};

// The program's one list.
FontAnnotationList& font_annotations();

// What a character covers around its origin on the baseline, in the unit of the size, y upwards: as it is
// annotated, else its ink in a music font and its place in the line in a text font.
EFRECT GetCharBox(const CFontMetrics& font, uint16_t code, float size);
// The same as this annotation has it.
EFRECT GetCharBox(const CFontMetrics& font, uint16_t code, float size, const CharAnnotation& annotation);

// What the list holds for a font, else an annotation with the boxes that its characters have without one.
FontAnnotation AnnotationToEdit(std::string_view name, const CFontMetrics& font);
