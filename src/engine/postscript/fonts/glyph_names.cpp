#include "engine/postscript/fonts/glyph_names.h"

#include <cstdio>
#include <vector>

#include "engine/graphics/fonts/character_set.h"

namespace {

// In the order that font files count them in. From kSpace on come the characters of Mac Roman.
constexpr std::string_view kAllNames =
    ".notdef .null nonmarkingreturn space exclam quotedbl numbersign dollar percent ampersand quotesingle "
    "parenleft parenright asterisk plus comma hyphen period slash zero one two three four five six seven "
    "eight nine colon semicolon less equal greater question at A B C D E F G H I J K L M N O P Q R S T U "
    "V W X Y Z bracketleft backslash bracketright asciicircum underscore grave a b c d e f g h i j k l m "
    "n o p q r s t u v w x y z braceleft bar braceright asciitilde Adieresis Aring Ccedilla Eacute Ntilde "
    "Odieresis Udieresis aacute agrave acircumflex adieresis atilde aring ccedilla eacute egrave "
    "ecircumflex edieresis iacute igrave icircumflex idieresis ntilde oacute ograve ocircumflex odieresis "
    "otilde uacute ugrave ucircumflex udieresis dagger degree cent sterling section bullet paragraph "
    "germandbls registered copyright trademark acute dieresis notequal AE Oslash infinity plusminus "
    "lessequal greaterequal yen mu partialdiff summation product pi integral ordfeminine ordmasculine "
    "Omega ae oslash questiondown exclamdown logicalnot radical florin approxequal Delta guillemotleft "
    "guillemotright ellipsis nonbreakingspace Agrave Atilde Otilde OE oe endash emdash quotedblleft "
    "quotedblright quoteleft quoteright divide lozenge ydieresis Ydieresis fraction currency "
    "guilsinglleft guilsinglright fi fl daggerdbl periodcentered quotesinglbase quotedblbase perthousand "
    "Acircumflex Ecircumflex Aacute Edieresis Egrave Iacute Icircumflex Idieresis Igrave Oacute "
    "Ocircumflex apple Ograve Uacute Ucircumflex Ugrave dotlessi circumflex tilde macron breve dotaccent "
    "ring cedilla hungarumlaut ogonek caron Lslash lslash Scaron scaron Zcaron zcaron brokenbar Eth eth "
    "Yacute yacute Thorn thorn minus multiply onesuperior twosuperior threesuperior onehalf onequarter "
    "threequarters franc Gbreve gbreve Idotaccent Scedilla scedilla Cacute cacute Ccaron ccaron dcroat ";

constexpr char16_t kEuro = 0x20AC, kNoBreakSpace = 0xA0;

// Of a code of Mac Roman; it has none for 0x7F.
std::string_view name_in_mac_roman(int code) {
    constexpr int kSpace = 3, kDelete = 0x7F;
    return StandardGlyphName(uint32_t(code - ' ' + kSpace - (code > kDelete)));
}

}  // namespace

std::string_view StandardGlyphName(uint32_t number) {
    static const auto names = [] {
        std::vector<std::string_view> all;
        for (std::string_view rest = kAllNames; !rest.empty(); rest.remove_prefix(all.back().size() + 1))
            all.push_back(rest.substr(0, rest.find(' ')));
        return all;
    }();
    return number < names.size() ? names[number] : std::string_view();
}

std::string GlyphNameOf(char16_t character) {
    // The set's last addition took the place of another sign.
    if (character == kEuro) return "Euro";
    if (character == kNoBreakSpace) return "space";
    if (const auto code = CharacterSet::of(kMacCharacterSets).from_unicode({&character, 1});
        code && uint8_t(code->front()) >= ' ' && code->front() != 0x7F)
        return std::string(name_in_mac_roman(uint8_t(code->front())));
    return GlyphNameByCode(character);
}

std::string GlyphNameByCode(char16_t character) {
    char name[8];
    std::snprintf(name, sizeof name, "uni%04X", unsigned(character));
    return name;
}
