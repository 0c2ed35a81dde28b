#include "engine/libraries/branches/shapes.h"

#include <bit>
#include <map>
#include <set>

#include "engine/files/conversion/early/old_shapes.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/libraries/branches/record_trees.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/libraries/packets/measure_packets.h"
#include "engine/libraries/packets/old_packets.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"

namespace {

// The values of instructions that name something.
constexpr int kPathPictureNumber = 2, kPathTextNumber = 0, kPathTextKind = 1, kPathFirstCapValue = 1;

// An arrowhead is a shape too. Its own lines get none, so that no shape can lead back to itself.
enum class Arrowheads { kWith, kWithout };

template <class Visit>
void for_each_instruction(EGraphicsPath& path, Visit visit) {
    for (int32_t i = 0; const PATHINST* instruction = path.GetPathInst(i); ++i)
        if (PATHDATA* values = path.GetPathData(i)) visit(instruction->code, values);
}

template <class Visit>
void for_each_arrowhead(PATHDATA* values, Visit visit) {
    const LINECAP caps = LineCapsOf(values);
    if (caps.start == kCapCustomArrow) visit(values[kPathFirstCapValue]);
    if (caps.end == kCapCustomArrow) visit(values[kPathFirstCapValue + 1]);
}

bool write_shape(LIBFILE& file, uint16_t shape, Arrowheads arrowheads);
uint16_t read_shape(LIBFILE& file, std::optional<uint16_t> number, Arrowheads arrowheads);

void WriteEmbeddedShapeRecords(LIBFILE& file, uint16_t shape, Arrowheads arrowheads) {
    EGraphicsPath path{int16_t(shape)};
    std::set<int32_t> written;
    for_each_instruction(path, [&](uint16_t code, PATHDATA* values) {
        if (code == kPathFont) {
            WriteFontName(file, int16_t(values->whole));
        } else if (code == kPathGraphic) {
            TGRAPHIC picture;
            if (LoadShapeGraphic(picture, int16_t(values[kPathPictureNumber].whole), 0))
                WritePicture(file, picture, 0, 0);
        } else if (code == kPathTextBlock) {
            NEWTEXTBLOCK block;
            block.rawText = uint16_t(values[kPathTextNumber].whole);
            block.SetTextTag(int16_t(values[kPathTextKind].whole));
            WriteTextBlock(file, 0, block);
        } else if (code == kPathLineCaps && arrowheads == Arrowheads::kWith) {
            for_each_arrowhead(values, [&](const PATHDATA& head) {
                if (written.insert(head.whole).second)
                    write_shape(file, uint16_t(head.whole), Arrowheads::kWithout);
            });
        }
    });
}

bool write_shape(LIBFILE& file, uint16_t shape, Arrowheads arrowheads) {
    SHAPEDEF definition;
    if (!definition.LoadShapeDef(int16_t(shape))) return !file.error;
    file.write(OTLIB(kShapeTag, shape, std::bit_cast<OTHERBLOCK>(definition)));
    WriteLibOthersBasic(file, kShapeInstructionsTag, definition.instructions);
    WriteLibOthersBasic(file, kShapeDataTag, definition.data);
    WriteEmbeddedShapeRecords(file, shape, arrowheads);
    return !file.error;
}

// Only a text that a shape shows is shared: those of text blocks are edited and deleted with them.
uint16_t equal_text_of_a_shape(int16_t kind, std::string_view text, uint16_t but_shape) {
    uint16_t found = 0;
    for (int16_t shape = 0; !found && SHAPEDEF::Sweep(shape);) {
        EGraphicsPath path(shape == but_shape ? int16_t(0) : shape);
        for_each_instruction(path, [&](uint16_t code, const PATHDATA* values) {
            if (code == kPathTextBlock && values[kPathTextKind].whole == kind &&
                get_text(kind, uint16_t(values[kPathTextNumber].whole)) == text)
                found = uint16_t(values[kPathTextNumber].whole);
        });
    }
    return found;
}

uint16_t read_text_of_shape(LIBFILE& file, uint16_t shape) {
    NEWTEXTBLOCK block;
    std::string text;
    if (!ReadTextBlock(file, block, text) || !block.rawText) return 0;
    const uint16_t equal = file.reusesEqual ? equal_text_of_a_shape(block.GetTextTag(), text, shape) : 0;
    return equal ? equal : StoreTextOfLibrary(file, block.GetTextTag(), text);
}

uint16_t read_picture_of_shape(LIBFILE& file, uint16_t number) {
    if (file.current_id() == kShapeGraphicTag) return ReadLibTree(file, kShapeGraphicTag, number);
    const std::optional<TGRAPHIC> picture = ReadPicture(file);
    if (!picture) return 0;
    const uint16_t made = file.claim(GetNewShapeGraphicCmper());
    if (made) SaveShapeGraphic(*picture, int16_t(made), -1);
    return file.reusesEqual ? GiveWayToEqualOthers(kShapeGraphicTag, made) : made;
}

void ReadEmbeddedShapeRecords(LIBFILE& file, uint16_t shape, Arrowheads arrowheads) {
    EGraphicsPath path{int16_t(shape)};
    std::map<int32_t, int32_t> heads;
    bool changed = false;
    const auto set = [&](PATHDATA& value, int32_t number) {
        changed |= value.whole != number;
        value = value.is_float ? PATHDATA(float(number)) : PATHDATA(number);
    };
    for_each_instruction(path, [&](uint16_t code, PATHDATA* values) {
        const TEXTBLOCKLIB* text = file.peek<TEXTBLOCKLIB>();
        if (code == kPathFont) {
            if (const auto font = ReadFontLibraryBranch(file, uint16_t(values->whole))) set(*values, *font);
        } else if (code == kPathGraphic) {
            set(values[kPathPictureNumber],
                read_picture_of_shape(file, uint16_t(values[kPathPictureNumber].whole)));
        } else if (code == kPathTextBlock && text && !text->cmper && !text->record.shape) {
            set(values[kPathTextNumber], read_text_of_shape(file, shape));
        } else if (code == kPathLineCaps) {
            for_each_arrowhead(values, [&](PATHDATA& head) {
                if (arrowheads == Arrowheads::kWith && !heads.contains(head.whole))
                    heads[head.whole] = read_shape(file, uint16_t(head.whole), Arrowheads::kWithout);
                set(head, heads[head.whole]);
            });
        }
    });
    if (changed) path.SaveShape(int16_t(shape));
}

// Without lists it was a rectangle, whose place lay where shapes have other things today.
SHAPEDEF shape_of_release_2(const SHAPEDEF& record) {
    auto old = std::bit_cast<OLDSHAPEDEF>(record);
    ConvertSHAPEDEFBoundBox(old);
    SHAPEDEF shape;
    shape.instructions = old.instructions;
    shape.data = old.data;
    return shape;
}

uint16_t read_shape(LIBFILE& file, std::optional<uint16_t> number, Arrowheads arrowheads) {
    const auto packet = file.take<OTLIB>(kShapeTag, number);
    if (!packet) return 0;
    const uint16_t shape = file.claim(SHAPEDEF::GetNewShapeID());
    auto definition = std::bit_cast<SHAPEDEF>(packet->record);
    definition.instructions = ReadLibOtherBasic(file, kShapeInstructionsTag, definition.instructions);
    definition.data = ReadLibOtherBasic(file, kShapeDataTag, definition.data);
    if (file.error) return 0;
    if (file.version <= kLastOfReleaseTwo) definition = shape_of_release_2(definition);
    definition.SaveShapeDef(int16_t(shape));
    ReadEmbeddedShapeRecords(file, shape, arrowheads);
    return file.reusesEqual ? CheckForExistingShapeRecord(shape, packet->cmper) : shape;
}

// Two descriptors of one file differ only in the number of its name.
uint16_t give_way_to_equal_file(uint16_t descriptor) {
    OTHERBLOCK made, other;
    if (!LoadOther(kFileDescriptorTag, descriptor, 0, &made)) return 0;
    const uint16_t name = std::exchange(made.words[kFileNameWord], 0);
    for (eOtherKey key; key.SweepOthers(kFileDescriptorTag);) {
        LoadOther(key, &other);
        const uint16_t other_name = std::exchange(other.words[kFileNameWord], 0);
        if (key.cmper == descriptor || !std::ranges::equal(made.words, other.words) ||
            !AreOthersEqual(kFileNameTag, name, other_name) ||
            !AreOthersEqual(kFileAliasTag, name, other_name))
            continue;
        DeleteOthersMultiple(kFileDescriptorTag, descriptor);
        if (name) DeleteOthersMultiple(kFileNameTag, name), DeleteOthersMultiple(kFileAliasTag, name);
        return key.cmper;
    }
    return descriptor;
}

}  // namespace

bool WriteShapeDefLibraryBranch(LIBFILE& file, uint16_t shape) {
    return write_shape(file, shape, Arrowheads::kWith);
}

uint16_t ReadShapeDefLibraryBranch(LIBFILE& file, std::optional<uint16_t> number) {
    return read_shape(file, number, Arrowheads::kWith);
}

uint16_t CheckForExistingShapeRecord(uint16_t shape, uint16_t number_in_file) {
    const EGraphicsPath made{int16_t(shape)};
    const auto is_equal = [&](int16_t other) {
        return other != shape && SHAPEDEF::Exist(other) && EGraphicsPath(other) == made;
    };
    auto other = int16_t(number_in_file);
    bool found = is_equal(other);
    if (!found)
        for (other = 0; !found && SHAPEDEF::Sweep(other);) found = is_equal(other);
    if (!found) return shape;
    SHAPEDEF::DeleteDeep(int16_t(shape));
    return uint16_t(other);
}

bool WritePicture(LIBFILE& file, const TGRAPHIC& picture, int16_t staff, int16_t measure) {
    MEASGRAPHICASSIGNLIB packet(picture, staff, measure);
    if (const ORVENA_ERROR error = packet.ClipEmbeddedGraphic()) file.error = error;
    file.write(packet);
    WriteLibOthers(file, kFileDescriptorTag, picture.fileRef);
    return !file.error;
}

std::optional<TGRAPHIC> ReadPicture(LIBFILE& file) {
    const auto packet = file.take<MEASGRAPHICASSIGNLIB>();
    if (!packet) return {};
    TGRAPHIC picture = packet->record;
    if (picture.embedNumber && !(picture.embedNumber = packet->EmbedClippedGraphic())) return {};
    picture.fileRef = ReadLibTree(file, kFileDescriptorTag, picture.fileRef);
    if (file.reusesEqual && picture.fileRef) picture.fileRef = give_way_to_equal_file(picture.fileRef);
    if (!picture.embedNumber && !picture.fileRef) return {};
    return picture;
}
